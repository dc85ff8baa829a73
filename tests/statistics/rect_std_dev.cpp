/*
 * Checks the functions that turn integral images of sums and squares into the standard deviation
 * of a window, upright or tilted, at every place. Random pixels go through the library's integral
 * functions, whose two outputs feed the deviation function, and a direct loop over the window's
 * pixels gives the expected value. Integral images written by hand then show rounding, the order
 * of combining corners and the order of argument checks.
 */
#include <gtest/gtest.h>

#include <cmath>

#include "support/guarded.h"
#include "vemcv.h"

namespace {

constexpr ImageSize source = {30, 14};

// size counts the places that the window is moved to, and window is its position at place (0, 0).
// It must still fit into source at the last place: 24 + 2 + 4 = 30 columns in the first upright
// case.
struct Places {
    ImageSize size;
    ImageRect window;
};
// Each with a rest after whole groups of eight places, or nothing but a rest.
constexpr Places uprightPlaces[] = {{{25, 9}, {2, 3, 4, 2}}, {{7, 1}, {0, 0, 23, 14}}, {{19, 13}, {7, 1, 4, 1}}};
constexpr Places tiltedPlaces[] = {{{21, 6}, {3, 0, 4, 3}}, {{7, 2}, {8, 2, 1, 1}}, {{20, 5}, {5, 0, 1, 5}}};

// The deviation of the pixels that `inside` picks.
double deviationOf(const GuardedImage<uint8_t>& src, auto inside) {
    double sum = 0, squares = 0, count = 0;
    for (int y = 0; y < source.height; ++y) {
        for (int x = 0; x < source.width; ++x) {
            if (!inside(x, y)) continue;
            sum += src.at(x, y);
            squares += src.at(x, y) * src.at(x, y);
            ++count;
        }
    }
    return std::sqrt(std::max(0.0, squares / count - sum * sum / (count * count)));
}

double uprightDeviation(const GuardedImage<uint8_t>& src, ImageRect r, int i, int j) {
    return deviationOf(src, [&](int x, int y) {
        return x >= i + r.x && x < i + r.x + r.width && y >= j + r.y && y < j + r.y + r.height;
    });
}

double tiltedDeviation(const GuardedImage<uint8_t>& src, ImageRect r, int i, int j) {
    const int row = j + r.x + r.y, column = i + r.x - r.y;  // of the top corner's entry
    return deviationOf(src, [&](int x, int y) {
        // x + y may take 2 * width values and x - y 2 * height; as both are odd or both even, 2 *
        // width * height pixels remain. Window {8, 2, 1, 1} at place (0, 0) picks (5, 10) and (6,
        // 10).
        const int right = x + y - (column + row - 2), left = x - y - (column - row + 1);
        return right > 0 && right <= 2 * r.width && left < 0 && left >= -2 * r.height;
    });
}

template <class T, class Sqr, class Dst, class... Scale>
void expectDeviations(int margin, const Places (&cases)[3], auto expected, double tolerance,
                      Status(VEMCV_CALL* integral)(const uint8_t*, int32_t, T*, int32_t, Sqr*, int32_t, ImageSize, T,
                                                   Sqr),
                      Status(VEMCV_CALL* function)(const T*, int32_t, const Sqr*, int32_t, Dst*, int32_t, ImageSize,
                                                   ImageRect, Scale...),
                      Scale... scale) {
    const GuardedImage<uint8_t> src(source.width, source.height);
    src.randomize(5);
    const GuardedImage<T> sums(source.width + margin, source.height + margin, 1, {.gap = 1});
    const GuardedImage<Sqr> squares(source.width + margin, source.height + margin, 1, {.gap = 1});
    // The direct loop knows nothing of the 3 and 4 passed here, so the deviations must not depend
    // on them.
    ASSERT_EQ(integral(src.data(), src.step(), sums.data(), sums.step(), squares.data(), squares.step(), source, 3, 4),
              StatusOk);
    for (const auto& [size, window] : cases) {
        const GuardedImage<Dst> dst(size.width, size.height, 1, {.gap = 1});
        ASSERT_EQ(function(sums.data(), sums.step(), squares.data(), squares.step(), dst.data(), dst.step(), size,
                           window, scale...),
                  StatusOk);
        for (int y = 0; y < size.height; ++y) {
            for (int x = 0; x < size.width; ++x) {
                // Without a scale the factor is 1; a scale of -3 makes it 8 and a scale of 1 makes
                // it 1/2.
                const double factor = std::ldexp(1, -(0 + ... + scale));
                ASSERT_NEAR(dst.at(x, y), factor * expected(src, window, x, y), tolerance) << x << "," << y;
            }
        }
        EXPECT_TRUE(dst.paddingIntact());
    }
}

TEST(RectStdDev, MeasuresTheWindowAtEveryPlace) {
    const auto &up = uprightPlaces, &tilted = tiltedPlaces;
    expectDeviations(1, up, uprightDeviation, 0.01, vemiSqrIntegral_8u32f64f_C1R, vemiRectStdDev_32f_C1R);
    expectDeviations(1, up, uprightDeviation, 0.1, vemiSqrIntegral_8u32s64f_C1R, vemiRectStdDev_32s32f_C1R);
    expectDeviations(1, up, uprightDeviation, 0.51, vemiSqrIntegral_8u32s_C1R, vemiRectStdDev_32s_C1RSfs, -3);
    expectDeviations(2, tilted, tiltedDeviation, 0.01, vemiTiltedSqrIntegral_8u32f64f_C1R,
                     vemiTiltedRectStdDev_32f_C1R);
    expectDeviations(2, tilted, tiltedDeviation, 0.01, vemiTiltedSqrIntegral_8u32s64f_C1R,
                     vemiTiltedRectStdDev_32s32f_C1R);
    expectDeviations(2, tilted, tiltedDeviation, 0.51, vemiTiltedSqrIntegral_8u32s_C1R, vemiTiltedRectStdDev_32s_C1RSfs,
                     1);
}

TEST(RectStdDev, RoundsHalvesUp) {
    // The mean is 1 and the variance 4 / 2 - 1 = 1, so the unscaled deviation is 1.
    const int32_t sums[] = {0, 0, 0, 0, 0, 2}, squares[] = {0, 0, 0, 0, 0, 4};  // of the pixels 0 and 2
    const auto scaled = [&](int32_t scaleFactor) {
        int32_t deviation;
        EXPECT_EQ(vemiRectStdDev_32s_C1RSfs(sums, 12, squares, 12, &deviation, 4, {1, 1}, {0, 0, 2, 1}, scaleFactor),
                  StatusOk);
        return deviation;
    };
    EXPECT_EQ(scaled(0), 1);
    // 0.5 goes up to 1, where rounding to even would give 0; the 0.25 of the next line goes down.
    EXPECT_EQ(scaled(1), 1);
    EXPECT_EQ(scaled(2), 0);
    EXPECT_EQ(scaled(-1), 2);
}

TEST(RectStdDev, CombinesSquaresInAnotherOrderAfterTheLastGroupOfEight) {
    constexpr int places = 9;
    const int32_t sums[4 * places] = {};
    double squares[4 * places];
    // In two rows of 18 entries, the window at place x has its corners at x, 9 + x, 18 + x and 27
    // + x. They combine to exactly 2 - 1 = 1, and with all sums zero the deviation over nine
    // pixels is sqrt(1 / 9).
    for (int x = 0; x < places; ++x) {
        squares[x] = 0;
        squares[places + x] = 1;
        squares[2 * places + x] = 0x1p24;
        squares[3 * places + x] = 0x1p24 + 2;
    }
    float deviations[places];
    ASSERT_EQ(vemiRectStdDev_32s32f_C1R(sums, 8 * places, squares, 16 * places, deviations, 4 * places, {places, 1},
                                        {0, 0, places, 1}),
              StatusOk);
    // In float, -1 - 2^24 becomes -2^24, so adding the last corner leaves 2 instead of 1. Place 8
    // comes after the group of eight and keeps the 1.
    EXPECT_EQ(deviations[7], std::sqrt(2.0f / 9)) << "0 - 1 - 2^24 is rounded";
    EXPECT_EQ(deviations[8], std::sqrt(1.0f / 9));
}

TEST(RectStdDev, ChecksTheWindowAfterTheSteps) {
    float sums[64] = {}, dst[4];
    double squares[64] = {};
    const auto upright = [&](int step, int sqrStep, ImageRect window) {
        return vemiRectStdDev_32f_C1R(sums, step, squares, sqrStep, dst, 8, {2, 1}, window);
    };
    const auto tilted = [&](int step, int sqrStep, ImageRect window) {
        return vemiTiltedRectStdDev_32f_C1R(sums, step, squares, sqrStep, dst, 8, {2, 1}, window);
    };
    // The window's right edge at the last place is entry 1 + 1 + 1 = 3, so a row needs four
    // entries: 16 bytes of floats and 32 of doubles.
    EXPECT_EQ(upright(16, 32, {1, 0, 1, 1}), StatusOk);
    EXPECT_EQ(upright(15, 32, {1, 0, 1, 1}), StatusBadStep);
    EXPECT_EQ(upright(17, 31, {1, 0, 1, 1}), StatusBadStep);
    EXPECT_EQ(upright(17, 32, {1, 0, 1, 1}), StatusMisalignedStep);
    EXPECT_EQ(upright(16, 32, {1, 0, 1, 0}), StatusBadSize);
    EXPECT_EQ(upright(16, 32, {-1, 0, 1, 1}), StatusBadSize);
    // The row would need 2^32 entries, a count that wraps to 0 in 32 bits and would let any step
    // pass.
    EXPECT_EQ(upright(16, 32, {INT32_MAX, 0, INT32_MAX, 1}), StatusBadStep) << "a row size beyond 32 bits";
    EXPECT_EQ(tilted(16, 32, {1, 0, 1, 1}), StatusOk);
    // In a tilted window y also adds to the row needed, so 16 bytes no longer suffice.
    EXPECT_EQ(tilted(16, 32, {1, 1, 1, 1}), StatusBadStep);
    EXPECT_EQ(tilted(20, 40, {1, -1, 1, 1}), StatusBadSize);
}

}  // namespace
