/*
 * Checks internal helpers of an image library against tables of inputs and expected results:
 * arctangents and magnitudes over arrays, rounding and saturating scalars, rows extended past
 * their ends, mirroring and per-channel mapping. The tests don't depend on each other; they share
 * little more than the bit cast, the infinity constant and the two letter views, which let a
 * string serve as a one-byte image. Most expectations are literals, so a change in rounding, NaN
 * handling or the sign of zero fails a row of its own.
 */
#include <gtest/gtest.h>
#include <xmmintrin.h>

#include <bit>
#include <cmath>
#include <limits>
#include <string>
#include <vector>

#include "reserve/border.h"
#include "reserve/mirror.h"
#include "reserve/pixels.h"
#include "reserve/vectors.h"

namespace {

constexpr float infinity = std::numeric_limits<float>::infinity();

// Comparing bits tells 0 from -0.0, which are equal as floats, and allows no tolerance.
uint32_t bits(float value) { return std::bit_cast<uint32_t>(value); }

TEST(Arctangents, MatchTheirBitsUnderAnySettings) {
    struct Case {
        float y, x;
        uint32_t angle;
    };
    // The first angle is one unit in the last place below 0x3F490FDB, the float nearest to pi/4:
    // the table pins the routine's own result, not the ideal one.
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
    // 0x6000 selects rounding towards zero. If denormals were read as zero, the pair 1e-40, 1e-40
    // would give 0 instead of pi/4, and the tiny angle 0x000116C2 would be flushed, so the results
    // must not depend on these settings.
    const unsigned towardZeroWithTraps = 0x6000 | 0x8040;  // denormals flushed, every exception unmasked
    _mm_setcsr(towardZeroWithTraps);
    arctangents(y.data(), x.data(), angles.data(), y.size());
    const unsigned after = _mm_getcsr();
    // Restored before the first expectation, because test code that does inexact float work with
    // unmasked exceptions would trap.
    _mm_setcsr(caller);

    // The register also holds the sticky exception flags in its low six bits, so equality demands
    // that they are still clear, too.
    EXPECT_EQ(after, towardZeroWithTraps);
    for (size_t i = 0; i < y.size(); ++i) EXPECT_EQ(bits(angles[i]), cases[i].angle) << y[i] << ' ' << x[i];
}

TEST(Magnitudes, AreTheNearestInteger) {
    struct Case {
        int16_t a, b;
        int scaleFactor;
        int16_t expected;
    };
    // The expected value is sqrt(a² + b²) / 2^scaleFactor, rounded with ties to even and then
    // limited to 32767. Scaling comes before rounding: 1, 1 with factor -14 gives 1.41421 * 16384
    // = 23170, where rounding first would give 16384. The ties are 1/2 to 0, 3/2 to 2, 5/2 to 2
    // and 10/4 to 2.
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

TEST(Gradients, HaveMagnitudesAndAngles) {
    const int16_t dx[] = {3, -12, 0}, dy[] = {-4, 0, 9};
    int16_t magnitudes[3];
    float angles[3];
    // The L1 norm adds absolute values, |3| + |-4| = 7, while L2 gives the Euclidean length 5. The
    // other two vectors lie on an axis, where both norms agree.
    gradientMagnitudes(dx, dy, 3, GradientNormL1, magnitudes);
    EXPECT_EQ(std::vector(magnitudes, magnitudes + 3), (std::vector<int16_t>{7, 12, 9}));
    gradientMagnitudes(dx, dy, 3, GradientNormL2, magnitudes);
    EXPECT_EQ(std::vector(magnitudes, magnitudes + 3), (std::vector<int16_t>{5, 12, 9}));
    gradientAngles(dx, dy, 3, angles);
    for (int i = 0; i < 3; ++i) EXPECT_FLOAT_EQ(angles[i], std::atan2(dy[i], dx[i]));
}

TEST(HalfUp, BreaksTiesUpwards) {
    // Adding 0.5 in float and truncating would fail for 0.49999997, since that sum rounds to 1.
    // Limiting to 0..255 must also cover 3e9, which doesn't fit a 32-bit signed integer, and NaN,
    // which becomes 0.
    for (const auto& [value, expected] : std::vector<std::pair<float, int>>{{2.5f, 3},
                                                                            {3.5f, 4},
                                                                            {0.49999997f, 0},
                                                                            {-0.7f, 0},
                                                                            {255.5f, 255},
                                                                            {3e9f, 255},
                                                                            {-infinity, 0},
                                                                            {std::nanf(""), 0}}) {
        EXPECT_EQ(halfUp<uint8_t>(value), expected) << value;
    }
}

TEST(ExtendRow, WrapsAndMirrorsWithTheEdge) {
    const struct {
        std::string row;
        int from, to;
        std::string wrapped, mirrored;
    } cases[] = {{"abc", -5, 8, "bcabcabcabcab", "bccbaabccbaab"}, {"a", -2, 3, "aaaaa", "aaaaa"}};
    for (const auto& [row, from, to, wrapped, mirrored] : cases) {
        const int size = row.size();
        // The output holds the positions from..to-1, so its first character belongs to a negative
        // coordinate. For "abc", position -5 wraps to 1, a 'b'. Mirroring repeats the edge pixel:
        // -1 is 'a', -2 'b', -3 and -4 both 'c', and -5 'b' again.
        std::string extended(to - from, '?');
        extendRow(row.data(), WrappedAxis{0, size, size}, from, to, row.data(), extended.data());
        EXPECT_EQ(extended, wrapped);
        extendRow(row.data(), EdgeMirroredAxis{0, size}, from, to, row.data(), extended.data());
        EXPECT_EQ(extended, mirrored);
    }
    // Position -2 is already inside this axis, so it is kept and not moved by the period 3 to 1.
    EXPECT_EQ((WrappedAxis{-2, 3, 3}(-2)), -2) << "real pixels come first";
}

using Letter = Pixel<1>;
// The view points into the string's own storage, so the string must outlive it and must not be
// resized meanwhile. Constness of the string picks the overload and with it the pixel type.
Image<const Letter> letters(const std::string& text, int step) {
    return {reinterpret_cast<const Letter*>(text.data()), step};
}
Image<Letter> letters(std::string& text, int step) { return {reinterpret_cast<Letter*>(text.data()), step}; }

TEST(Mirror, MapsEveryAxisApartAndInPlace) {
    const std::string image = "abcdef";  // 3 x 2
    // The size is that of the result, which is why the diagonal cases pass 2 x 3 while the source
    // keeps its step of 3. The result's step equals its width, as its rows are packed into six
    // characters.
    const auto mirrored = [&](ImageSize size, MirrorAxis axis) {
        std::string result(6, '?');
        EXPECT_EQ(mirror(letters(image, 3), letters(result, size.width), size, axis), StatusOk);
        return result;
    };
    EXPECT_EQ(mirrored({3, 2}, MirrorAxis::Rows), "defabc");
    EXPECT_EQ(mirrored({3, 2}, MirrorAxis::Columns), "cbafed");
    EXPECT_EQ(mirrored({3, 2}, MirrorAxis::Both), "fedcba");
    // The main diagonal swaps x and y: the rows abc, def become the columns of ad, be, cf. The
    // second diagonal also reverses both directions, giving fc, eb, da.
    EXPECT_EQ(mirrored({2, 3}, MirrorAxis::MainDiagonal), "adbecf");
    EXPECT_EQ(mirrored({2, 3}, MirrorAxis::SecondDiagonal), "fcebda");

    for (MirrorAxis axis : {MirrorAxis::Rows, MirrorAxis::Columns, MirrorAxis::Both}) {
        std::string same = image;
        const Image<Letter> dst = letters(same, 3);
        // Source and destination are the same memory here, so a plain row copy would overwrite
        // pixels that are still to be read.
        EXPECT_EQ(mirror(Image<const Letter>{dst.data, 3}, dst, {3, 2}, axis), StatusOk);
        EXPECT_EQ(same, mirrored({3, 2}, axis));
    }
    std::string same = image;
    // A diagonal flip changes the shape and is refused in place. The const cast selects the
    // read-only overload for the same string.
    EXPECT_EQ(mirror(letters(std::as_const(same), 3), letters(same, 2), {2, 3}, MirrorAxis::MainDiagonal),
              StatusUnsupportedMode);
}

TEST(Scaled, RoundsHalvesToEvenAndSaturates) {
    struct Case {
        int difference, scaleFactor, expected;
    };
    // The value is difference / 2^scaleFactor with ties to even, limited to the target type. 32768
    // / 65536 is exactly one half and gives 0, 32769 lies just above and gives 1. The factors 31
    // and -40 reach the limits of a 32-bit shift and go beyond them: -1 still saturates, and 0
    // stays 0.
    for (const Case& one : {Case{1, 1, 0},
                            {3, 1, 2},
                            {5, 1, 2},
                            {-3, 1, -2},
                            {65535, 1, 32767},
                            {-65535, 1, -32768},
                            {32768, 16, 0},
                            {32769, 16, 1},
                            {-32768, 16, 0},
                            {-32769, 16, -1},
                            {65535, 17, 0},
                            {1 << 30, 30, 1},
                            {1 << 30, 31, 0},
                            {1, -15, 32767},
                            {-1, -40, -32768},
                            {0, -40, 0}}) {
        EXPECT_EQ(scaled<int16_t>(one.difference, one.scaleFactor), one.expected)
            << one.difference << ' ' << one.scaleFactor;
    }
    EXPECT_EQ(scaledDifference<uint8_t>(0)(200, 100), 0) << "second minus first";
    // 1 - 0 scaled by 2^16 is 65536, one more than the type holds.
    EXPECT_EQ(scaledDifference<uint16_t>(-16)(0, 1), 65535);
    // -1 * -32768 = 32768 has no 16-bit signed counterpart and saturates.
    EXPECT_EQ(scaledProduct(-1, 0)(-32768), 32767);
}

TEST(Levels, TreatNaNAndZerosByTheirRules) {
    const float nan = std::numeric_limits<float>::quiet_NaN();
    // NaN yields to the limit in both directions, and -0.0 raised to 0 must lose its sign.
    EXPECT_EQ(raisedTo(0.0f)(nan), 0);
    EXPECT_FALSE(std::signbit(raisedTo(0.0f)(-0.0f)));
    EXPECT_EQ(loweredTo(1.0f)(nan), 1);
    // The pairs are a threshold and its replacement. NaN passes through the upper test unchanged
    // but is replaced by the lower one; a value equal to the threshold stays.
    EXPECT_TRUE(std::isnan(replaceAbove<float>({1, 9})(nan)));
    EXPECT_EQ(replaceBelow<float>({1, 9})(nan), 9);
    EXPECT_EQ(replaceBelow<float>({1, 9})(1), 1);
    // Thresholds that cross: a value beyond both takes the upper one's replacement.
    const auto outside = replaceOutside<uint8_t>({100, 1}, {50, 2});
    // 75 is below 100 and above 50, so 2 wins; 30 is only below 100 and gives 1.
    EXPECT_EQ(outside(75), 2);
    EXPECT_EQ(outside(30), 1);
}

TEST(MapChannels, KeepsChannelsWithoutAnOperation) {
    const uint8_t src[] = {1, 2, 3, 4, 5, 6, 7, 8};
    uint8_t dst[] = {0, 0, 0, 99, 0, 0, 0, 98};
    // Three operations for four channels: the fourth byte of each pixel must keep what the
    // destination held, 99 and 98, and not take the source's 4 and 8.
    const std::array limits{raisedTo<uint8_t>(4), raisedTo<uint8_t>(0), raisedTo<uint8_t>(5)};
    mapChannels<4>({2, 1}, limits, Image{dst, 8}, Image{src, 8});
    EXPECT_EQ(std::vector(dst, dst + 8), (std::vector<uint8_t>{4, 2, 5, 99, 5, 6, 7, 98}));
}

}  // namespace
