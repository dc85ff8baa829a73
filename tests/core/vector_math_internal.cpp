#include <gtest/gtest.h>

#include <cmath>
#include <limits>

#include "core/rounding.h"
#include "core/vector_math.h"

namespace {

constexpr float infinity = std::numeric_limits<float>::infinity();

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

TEST(Rounding, SaturatesAndBreaksTiesByItsRule) {
    struct Case {
        float value;
        int down, even;
    };
    for (const Case& one : {Case{2.5f, 2, 2},
                            {3.5f, 3, 4},
                            {0.49999997f, 0, 0},
                            {-0.7f, 0, 0},
                            {255.5f, 255, 255},
                            {3e9f, 255, 255},
                            {-infinity, 0, 0},
                            {std::nanf(""), 0, 0}}) {
        EXPECT_EQ(truncated<uint8_t>(one.value), one.down) << one.value;
        EXPECT_EQ(rounded<uint8_t>(one.value), one.even) << one.value;
    }
}

}  // namespace
