#include <gtest/gtest.h>
#include <xmmintrin.h>

#include <bit>
#include <cmath>
#include <limits>
#include <vector>

#include "core/rounding.h"
#include "core/vector_math.h"

namespace {

constexpr float infinity = std::numeric_limits<float>::infinity();

uint32_t bits(float value) { return std::bit_cast<uint32_t>(value); }

TEST(SquareRoots, EstimateOnlyWholeBlocksOfNormalNumbers) {
    alignas(16) float values[21];
    const auto roots = [&](int special, float value) {
        for (int i = 0; i < 21; ++i) values[i] = i < 17 ? 4 : 9;
        values[special] = value;
        squareRoots(values + 1, values + 1, 20);  // three exact, a block of 16, one exact
    };
    roots(0, 4);
    for (int i = 1; i < 17; ++i) EXPECT_NEAR(values[i], 2, 2e-6) << i;
    EXPECT_EQ(values[1], 2);
    EXPECT_EQ(values[20], 3);
    for (float special : {0.0f, -0.0f, -1.0f, 1e-42f, infinity, std::nanf("")}) {
        roots(9, special);
        for (int i = 1; i < 21; ++i) {
            const float root = i == 9 ? std::sqrt(special) : i < 17 ? 2 : 3;
            EXPECT_TRUE(values[i] == root || (std::isnan(values[i]) && std::isnan(root))) << i << ' ' << special;
        }
    }
}

TEST(Arctangents, MatchTheirBitsUnderAnySettings) {
    struct Case {
        float y, x;
        uint32_t angle;
    };
    const Case cases[] = {
        {1, 1, 0x3F490FDA},         {1e-40f, 1e-40f, 0x3F490FDB},
        {1, -1, 0x4016CBE4},        {-1, -1, 0xC016CBE4},
        {0.001f, -1, 0x4048FF79},   {0, 0, 0},
        {-0.0f, 0, 0x80000000},     {0, -0.0f, 0x40490FDB},
        {-0.0f, -0.0f, 0xC0490FDB}, {1, -0.0f, 0x3FC90FDB},
        {-1, 0, 0xBFC90FDB},        {infinity, infinity, 0x3F490FDB},
        {infinity, 5, 0x3FC90FDB},  {infinity, -infinity, 0x4016CBE4},
        {3, infinity, 0},           {-3, -infinity, 0xC0490FDB},
        {1e-40f, 1, 0x000116C2},    {1e30f, 1e-10f, 0x3FC90FDB},
    };
    std::vector<float> y, x;
    for (const Case& one : cases) y.push_back(one.y), x.push_back(one.x);
    std::vector<float> angles(y.size());

    const unsigned caller = _mm_getcsr();
    const unsigned towardZeroWithTraps = 0x6000 | 0x8040;  // denormals flushed, every exception unmasked
    _mm_setcsr(towardZeroWithTraps);
    arctangents(y.data(), x.data(), angles.data(), y.size());
    const unsigned after = _mm_getcsr();
    _mm_setcsr(caller);

    EXPECT_EQ(after, towardZeroWithTraps);
    for (size_t i = 0; i < y.size(); ++i) EXPECT_EQ(bits(angles[i]), cases[i].angle) << y[i] << ' ' << x[i];
}

TEST(Magnitudes, AreTheNearestInteger) {
    struct Case {
        int16_t a, b;
        int scaleFactor;
        int16_t expected;
    };
    const Case cases[] = {{3, 4, 0, 5},
                          {1, 2, 0, 2},
                          {2, 2, 0, 3},
                          {-32768, 0, 0, 32767},
                          {-32768, -32768, 1, 23170},
                          {-32768, -32768, 15, 1},
                          {1, 0, 1, 0},
                          {3, 0, 1, 2},
                          {5, 0, 1, 2},
                          {6, 8, 2, 2},
                          {1, 1, -14, 23170},
                          {2, 0, -14, 32767}};
    for (const Case& one : cases) {
        int16_t result;
        magnitudes(&one.a, &one.b, &result, 1, one.scaleFactor);
        EXPECT_EQ(result, one.expected) << one.a << ' ' << one.b << ' ' << one.scaleFactor;
    }
}

TEST(Rounding, SaturatesAndBreaksTiesByItsRule) {
    struct Case {
        float value;
        int down, even, up;
    };
    for (const Case& one : {Case{2.5f, 2, 2, 3},
                            {3.5f, 3, 4, 4},
                            {0.49999997f, 0, 0, 0},
                            {-0.7f, 0, 0, 0},
                            {255.5f, 255, 255, 255},
                            {3e9f, 255, 255, 255},
                            {-infinity, 0, 0, 0},
                            {std::nanf(""), 0, 0, 0}}) {
        EXPECT_EQ(truncated<uint8_t>(one.value), one.down) << one.value;
        EXPECT_EQ(rounded<uint8_t>(one.value), one.even) << one.value;
        EXPECT_EQ(halfUp<uint8_t>(one.value), one.up) << one.value;
    }
}

}  // namespace
