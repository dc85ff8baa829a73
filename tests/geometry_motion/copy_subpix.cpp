/*
 * Compares bilinear copies at fractional offsets with sums worked out pixel by pixel. For the
 * plain copies the results are held to exact integer weights or to the exact order of float
 * operations, so that even the last bit counts. The Intersect functions take the size of the image
 * and a centre instead, continue the edges outwards and report which part of the window lay
 * inside; they are compared within a tolerance. Further tests cover rounding modes, floating-point
 * traps and the order of the argument checks.
 */
#include <gtest/gtest.h>
#include <xmmintrin.h>

#include <algorithm>
#include <cfenv>

#include "support/guarded.h"
#include "vemcv.h"

namespace {

TEST(CopySubpix, WeighsIntegersSoThatFlatAreasStay) {
    constexpr struct {
        float dx, dy;
        int weights[2][2];
    } cases[] = {
        {3, -2, {{16381, 1}, {1, 1}}},
        {0.5f, 0.5f, {{4093, 4097}, {4097, 4097}}},
        {0.25f, 0.5f, {{6141, 2049}, {6145, 2049}}},
        {0.75f, 0.5f, {{2049, 6141}, {2049, 6145}}},
        {-0.25f, 0.5f, {{2049, 6141}, {2049, 6145}}},
        {0.5f, 0.75f, {{2049, 2049}, {6141, 6145}}},
        {0.25f, 0.75f, {{3073, 1025}, {9213, 3073}}},
        {-1e-9f, 0, {{1, 16381}, {1, 1}}},
    };
    for (const auto& c : cases) {
        for (int width : {1, 7, 8, 21}) {
            SCOPED_TRACE(testing::Message() << c.dx << ", " << c.dy << " width " << width);
            // One column and one row more than the output, for the neighbours to the right and
            // below.
            const GuardedImage<uint8_t> src(width + 1, 4, 1, {.gap = 1});
            const GuardedImage<uint8_t> same(width, 3);
            const GuardedImage<uint16_t> finest(width, 3, 1, {.gap = 1});
            src.randomize(width);
            ASSERT_EQ(vemiCopySubpix_8u_C1R(src.data(), src.step(), same.data(), same.step(), {width, 3}, c.dx, c.dy),
                      StatusOk);
            ASSERT_EQ(vemiCopySubpix_8u16u_C1R_Sfs(src.data(), src.step(), finest.data(), finest.step(), {width, 3},
                                                   c.dx, c.dy, -8),
                      StatusOk);
            for (int y = 0; y < 3; ++y) {
                for (int x = 0; x < width; ++x) {
                    int sum = 0;
                    for (int i = 0; i < 4; ++i) sum += src.at(x + i % 2, y + i / 2) * c.weights[i / 2][i % 2];
                    ASSERT_EQ(same.at(x, y), (sum + 8192) >> 14);
                    // A scale factor of -8 multiplies by 256, so 8 of the 14 fraction bits stay
                    // and 6 are rounded off. The largest result, 255 * 256 = 65280, still fits.
                    ASSERT_EQ(finest.at(x, y), (sum + 32) >> 6);
                }
            }
            EXPECT_TRUE(same.paddingIntact() && finest.paddingIntact());
        }
    }
}

// Every second row of some windows reuses the scaled sums of the row above, which shows in the last bits.
template <class Src, class Dst>
void expectExact(auto copy, ImageSize size, bool inPairs) {
    SCOPED_TRACE(testing::Message() << size.width << " x " << size.height);
    const GuardedImage<Src> src(size.width + 1, size.height + 1, 1, {.gap = 1});
    const GuardedImage<Dst> dst(size.width, size.height);
    src.randomize(size.width);
    const float fx = 0.3f, fy = 0.7f, p = 1 - fx, q = 1 - fy;
    ASSERT_EQ(copy(src.data(), src.step(), dst.data(), dst.step(), size, fx, fy), StatusOk);
    for (int y = 0; y < size.height; ++y) {
        for (int x = 0; x < size.width; ++x) {
            const float a = src.at(x, y), b = src.at(x + 1, y), c = src.at(x, y + 1), d = src.at(x + 1, y + 1);
            // In the second row of a pair, a and b were the lower neighbours of the row above and
            // were weighted by fy there. Multiplying that sum by q / fy gives the same value in
            // exact arithmetic but rounds differently. The parentheses set the order of
            // operations, so regrouping them changes the expected bits.
            const float upper =
                inPairs && y % 2 == 1 ? (a * (p * fy) + b * (fx * fy)) * (q / fy) : a * (p * q) + b * (q * fx);
            const float expected = upper + (c * (p * fy) + d * (fx * fy));
            // Halves go to even under the default rounding mode, unlike in the shifts of the test
            // above, which round them up.
            ASSERT_EQ(dst.at(x, y), std::is_integral_v<Dst> ? std::nearbyint(expected) : expected) << x << ", " << y;
        }
    }
    EXPECT_TRUE(dst.paddingIntact());
}

TEST(CopySubpix, KeepsTheOrderOfFloatSums) {
    for (ImageSize size : {ImageSize{1, 1}, {5, 3}, {128, 4}, {129, 2}, {300, 5}}) {
        // 128 x 4 is paired for its height and 129 x 2 for its width, while 5 x 3 stays below both
        // limits.
        const bool inPairs = size.width > 128 || size.height > 3;
        expectExact<uint8_t, float>(vemiCopySubpix_8u32f_C1R, size, inPairs);
        expectExact<uint16_t, float>(vemiCopySubpix_16u32f_C1R, size, inPairs);
        expectExact<uint16_t, uint16_t>(vemiCopySubpix_16u_C1R, size, false);
    }
    // Float sources are paired at 64 x 64, but not with a width or a height of 65.
    expectExact<float, float>(vemiCopySubpix_32f_C1R, {64, 64}, true);
    expectExact<float, float>(vemiCopySubpix_32f_C1R, {65, 2}, false);
    expectExact<float, float>(vemiCopySubpix_32f_C1R, {2, 65}, false);
}

TEST(CopySubpix, RoundsAsTheCallerSets) {
    const float src[4] = {1, 0, 0, 0};
    float dst;
    std::fesetround(FE_UPWARD);
    // The status is kept until the mode is back, since a failing ASSERT leaves the function at
    // once and later tests would inherit the mode.
    const Status status = vemiCopySubpix_32f_C1R(src, 8, &dst, 4, {1, 1}, 0, 0);
    std::fesetround(FE_TONEAREST);
    ASSERT_EQ(status, StatusOk);
    // A millionth is 16.8 steps of 2^-24. Rounded upwards, 1 minus a millionth lies 16 steps below
    // 1, and its square, a trace less than 32 steps below, goes up to 31. Rounding to nearest
    // would give 17 and then 34.
    EXPECT_EQ(dst, 1 - 31 * 0x1p-24f) << "whole offsets leave a millionth to the neighbours";
}

template <class Src, class Dst>
void expectWindow(auto copy, ImageSize size, ImageSize window, ImagePoint32f centre, double tolerance, double scale,
                  auto... scaleFactor) {
    const GuardedImage<Src> src(size.width, size.height, 1, {.gap = 1});
    const GuardedImage<Dst> dst(window.width, window.height);
    src.randomize(size.width, 0, 200);
    ImagePoint min, max;
    // scaleFactor is empty except for the _Sfs function, which takes it last. scale is the
    // matching multiplier, 128 for a factor of -7.
    ASSERT_EQ(copy(src.data(), src.step(), size, dst.data(), dst.step(), window, centre, &min, &max, scaleFactor...),
              StatusOk);
    // A window 5 wide around 28.5 starts at 28.5 - 2 = 26.5, so its first pixel lies halfway
    // between columns 26 and 27.
    const double left = centre.x - (window.width - 1) / 2.0, top = centre.y - (window.height - 1) / 2.0;
    const auto pixel = [&](double x, double y) -> double {
        // Clamping repeats the border pixels outside the image, and doing so in double brings a
        // coordinate near 1e9 into range before it becomes an index.
        return src.at(std::clamp<double>(x, 0, size.width - 1), std::clamp<double>(y, 0, size.height - 1));
    };
    for (int y = 0; y < window.height; ++y) {
        for (int x = 0; x < window.width; ++x) {
            const double column = std::floor(left + x), row = std::floor(top + y);
            const double a = left + x - column, b = top + y - row;
            const double expected = (pixel(column, row) * (1 - a) + pixel(column + 1, row) * a) * (1 - b) +
                                    (pixel(column, row + 1) * (1 - a) + pixel(column + 1, row + 1) * a) * b;
            ASSERT_NEAR(dst.at(x, y), expected * scale, tolerance * scale) << x << ", " << y;
            // The range covers pixels whose two neighbours both lie in the image. For the window
            // from 26.5 in an image 30 wide, columns 26, 27 and 28 qualify, so x runs from 0 to 2.
            // An image one pixel wide has no such column, and the range must be empty.
            EXPECT_EQ(column >= 0 && column < size.width - 1, x >= min.x && x <= max.x);
            EXPECT_EQ(row >= 0 && row < size.height - 1, y >= min.y && y <= max.y);
        }
    }
    EXPECT_TRUE(dst.paddingIntact());
}

TEST(CopySubpixIntersect, ContinuesTheEdgesOfTheImage) {
    for (ImageSize size : {ImageSize{1, 1}, {1, 9}, {30, 12}}) {
        for (ImageSize window : {ImageSize{1, 1}, {5, 5}, {12, 9}}) {
            for (float x : {-100.f, -3.25f, 0.f, 4.75f, 28.5f, 29.f, 1e9f}) {
                for (float y : {-2.5f, 5.f, 300.f}) {
                    SCOPED_TRACE(testing::Message() << size.width << " x " << size.height << ", window " << window.width
                                                    << " at " << x << ", " << y);
                    const ImagePoint32f centre = {x, y};
                    // Bytes may be off by half from rounding and by a little more from weights in
                    // whole numbers.
                    expectWindow<uint8_t, uint8_t>(vemiCopySubpixIntersect_8u_C1R, size, window, centre, 0.6, 1);
                    expectWindow<uint8_t, uint16_t>(vemiCopySubpixIntersect_8u16u_C1R_Sfs, size, window, centre, 0.1,
                                                    128, -7);
                    expectWindow<uint8_t, float>(vemiCopySubpixIntersect_8u32f_C1R, size, window, centre, 1e-4, 1);
                    expectWindow<uint16_t, uint16_t>(vemiCopySubpixIntersect_16u_C1R, size, window, centre, 0.51, 1);
                    expectWindow<uint16_t, float>(vemiCopySubpixIntersect_16u32f_C1R, size, window, centre, 1e-4, 1);
                    expectWindow<float, float>(vemiCopySubpixIntersect_32f_C1R, size, window, centre, 1e-4, 1);
                    // An ASSERT in expectWindow leaves just that helper, so without this line the
                    // remaining combinations would run on and report as well.
                    if (HasFailure()) return;
                }
            }
        }
    }
}

TEST(CopySubpixIntersect, FindsNothingAtNowhere) {
    const float values[4] = {1, 2, 3, 4};
    for (float nowhere : {NAN, INFINITY, -INFINITY}) {
        float window[4];
        ImagePoint min, max;
        ASSERT_EQ(vemiCopySubpixIntersect_32f_C1R(values, 8, {2, 2}, window, 8, {2, 2}, {nowhere, nowhere}, &min, &max),
                  StatusOk);
        // An empty range has a maximum one less than its minimum, and the call still succeeds.
        EXPECT_EQ(min.x, max.x + 1);
        EXPECT_EQ(min.y, max.y + 1);
    }
}

TEST(CopySubpix, StopsNoProgramThatTrapsDivisionByZero) {
    const uint16_t src[] = {1, 2, 3, 4, 5, 6, 7, 8, 9};
    uint16_t dst[4], window[4];
    ImagePoint min, max;
    const unsigned caller = _mm_getcsr();
    // Under this control word a division by zero raises a signal and ends the program instead of
    // failing an expectation.
    _mm_setcsr(0x1900);
    vemiCopySubpix_16u_C1R(src, 6, dst, 4, {2, 2}, 0, 0);
    // A window two wide around 0.5 starts at 0.5 - 0.5 = 0, so both calls copy the pixels 1, 2, 4
    // and 5.
    vemiCopySubpixIntersect_16u_C1R(src, 6, {3, 3}, window, 4, {2, 2}, {0.5f, 0.5f}, &min, &max);
    _mm_setcsr(caller);
    for (int i = 0; i < 4; ++i) {
        EXPECT_EQ(dst[i], src[i / 2 * 3 + i % 2]);
        EXPECT_EQ(window[i], dst[i]);
    }
}

TEST(CopySubpix, ChecksItsArgumentsInOrder) {
    uint16_t src[16] = {};
    float dst[9];
    const auto copy = [&](int srcStep, int dstStep, int width, float* to) {
        return vemiCopySubpix_16u32f_C1R(src, srcStep, to, dstStep, {width, 1}, 0, 0);
    };
    // Several arguments are wrong at once, and the status tells which check comes first.
    EXPECT_EQ(copy(1, 1, 0, nullptr), StatusNullPointer);
    EXPECT_EQ(copy(1, 1, 0, dst), StatusBadSize);
    // Two floats take 8 bytes, so 7 is too short, and this is reported ahead of the odd source
    // step. With 9 the row fits, and the odd 5 counts as misaligned.
    EXPECT_EQ(copy(5, 7, 2, dst), StatusBadStep);
    EXPECT_EQ(copy(5, 9, 2, dst), StatusMisalignedStep);
    EXPECT_EQ(copy(6, 9, 2, dst), StatusMisalignedStep);

    ImagePoint min = {7, 7};
    const auto intersect = [&](int srcStep, ImageSize size, int dstStep, int width, ImagePoint* pMax) {
        return vemiCopySubpixIntersect_16u32f_C1R(src, srcStep, size, dst, dstStep, {width, 1}, {0, 0}, &min, pMax);
    };
    EXPECT_EQ(intersect(3, {2, 0}, 0, 0, nullptr), StatusNullPointer);
    // min is passed for both ends of the range, as a failing call writes neither.
    EXPECT_EQ(intersect(3, {2, 0}, 0, 1, &min), StatusBadSize);
    EXPECT_EQ(intersect(3, {2, 1}, 0, 0, &min), StatusBadSize);
    EXPECT_EQ(intersect(3, {2, 1}, 9, 2, &min), StatusBadStep);
    EXPECT_EQ(intersect(5, {2, 1}, 7, 2, &min), StatusBadStep);
    EXPECT_EQ(intersect(5, {2, 1}, 8, 2, &min), StatusMisalignedStep);
    EXPECT_EQ(intersect(4, {2, 1}, 9, 2, &min), StatusMisalignedStep);
    EXPECT_EQ(min.x, 7) << "a failure writes nothing";
}

}  // namespace
