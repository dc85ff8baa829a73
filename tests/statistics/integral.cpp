/*
 * Checks integral tables, upright and tilted, plain and squared, against direct sums over the
 * source pixels. For a range of picture sizes, one template fills a plain table and a plain and
 * squared pair, each with its own starting constant, and compares each entry with a reference
 * function for the upright or the tilted shape. Separate tests pin down the order of float
 * additions, wrapping and rounding, row sums beyond 32 bits and the order in which faults are
 * reported.
 */
#include <gtest/gtest.h>

#include <cmath>
#include <vector>

#include "support/guarded.h"
#include "vemcv.h"

namespace {

// A single pixel, a column and a row come first, as tilted sums are cut off by the picture's edges
// there.
constexpr ImageSize sizes[] = {{1, 1}, {1, 6}, {7, 1}, {7, 4}, {21, 11}};

// What the entry of column c and row r adds to its constant.
double uprightSum(const GuardedImage<uint8_t>& src, ImageSize, int c, int r, int power) {
    double sum = 0;
    for (int y = 0; y < r; ++y) {
        for (int x = 0; x < c; ++x) sum += std::pow(src.at(x, y), power);
    }
    return sum;
}

double tiltedSum(const GuardedImage<uint8_t>& src, ImageSize size, int c, int r, int power) {
    double sum = 0;
    for (int y = 0; y <= r - 2; ++y) {
        // The lowest row that counts is r - 2, with columns c - 1 and c; each row further up is
        // wider by one pixel on both sides.
        const int reach = r - 2 - y;
        for (int x = 0; x < size.width; ++x) {
            if (x < c - 1 - reach || x > c + reach) continue;
            // The left edge misses every other entry of the cone beyond it.
            if (x > 0 || c > reach + 1 || (reach + c) % 2 == 1) sum += std::pow(src.at(x, y), power);
        }
    }
    return sum;
}

template <class T>
void expectSums(const GuardedImage<T>& table, ImageSize size, int margin, double constant, auto sum) {
    for (int r = 0; r < size.height + margin; ++r) {
        for (int c = 0; c < size.width + margin; ++c) {
            // Exact equality is fair: the largest sum of squares, 21 x 11 x 65025 = 15,020,775, is
            // below 2^24, so even a float holds these whole numbers.
            ASSERT_EQ(table.at(c, r), constant + sum(c, r))
                << size.width << "x" << size.height << " at " << c << "," << r;
        }
    }
    EXPECT_TRUE(table.paddingIntact());
}

template <class T, class Sqr>
void expectTables(int margin, auto sumOf,
                  Status(VEMCV_CALL* integral)(const uint8_t*, int32_t, T*, int32_t, ImageSize, T),
                  Status(VEMCV_CALL* integrals)(const uint8_t*, int32_t, T*, int32_t, Sqr*, int32_t, ImageSize, T,
                                                Sqr)) {
    for (ImageSize size : sizes) {
        const GuardedImage<uint8_t> src(size.width, size.height, 1, {.padding = 3});
        src.randomize(size.width);
        const Layout odd = {.gap = 1};
        const GuardedImage<T> alone(size.width + margin, size.height + margin, 1, odd);
        const GuardedImage<T> sums(size.width + margin, size.height + margin, 1, odd);
        const GuardedImage<Sqr> squares(size.width + margin, size.height + margin, 1, odd);
        // The constants 5, 6 and 7 differ so that a table mixed up with another one, or a constant
        // added to the wrong one, shows.
        ASSERT_EQ(integral(src.data(), src.step(), alone.data(), alone.step(), size, 5), StatusOk);
        ASSERT_EQ(
            integrals(src.data(), src.step(), sums.data(), sums.step(), squares.data(), squares.step(), size, 6, 7),
            StatusOk);
        expectSums(alone, size, margin, 5, [&](int c, int r) { return sumOf(src, size, c, r, 1); });
        expectSums(sums, size, margin, 6, [&](int c, int r) { return sumOf(src, size, c, r, 1); });
        expectSums(squares, size, margin, 7, [&](int c, int r) { return sumOf(src, size, c, r, 2); });
    }
}

TEST(Integral, SumsWhatLiesAboveAndLeft) {
    // Margin 1: the first row and column have nothing above or to the left and hold just the
    // constant.
    expectTables(1, uprightSum, vemiIntegral_8u32f_C1R, vemiSqrIntegral_8u32f64f_C1R);
    expectTables(1, uprightSum, vemiIntegral_8u32s_C1R, vemiSqrIntegral_8u32s64f_C1R);
    expectTables(1, uprightSum, vemiIntegral_8u32s_C1R, vemiSqrIntegral_8u32s_C1R);
}

TEST(TiltedIntegral, SumsTheConeAbove) {
    // Margin 2, as the cone of an entry ends two rows above it.
    expectTables(2, tiltedSum, vemiTiltedIntegral_8u32f_C1R, vemiTiltedSqrIntegral_8u32f64f_C1R);
    expectTables(2, tiltedSum, vemiTiltedIntegral_8u32s_C1R, vemiTiltedSqrIntegral_8u32s64f_C1R);
    expectTables(2, tiltedSum, vemiTiltedIntegral_8u32s_C1R, vemiTiltedSqrIntegral_8u32s_C1R);
}

TEST(Integral, AddsFloatsFromTheLeftAndThenFromAbove) {
    // Five rows: four that are summed side by side and one alone.
    constexpr int width = 6, height = 5;
    const GuardedImage<float> src(width, height), sums(width + 1, height + 1);
    src.randomize(1);
    ASSERT_EQ(vemiIntegral_32f_C1R(src.data(), src.step(), sums.data(), sums.step(), {width, height}), StatusOk);
    for (int y = 0; y < height; ++y) {
        // Float addition depends on its order, so the row is summed from zero and then added once
        // to the entry above. Adding pixels straight to the table could round differently.
        float row = 0;
        EXPECT_EQ(sums.at(0, y), 0);
        for (int x = 0; x < width; ++x) {
            row += src.at(x, y);
            EXPECT_EQ(sums.at(x + 1, y + 1), sums.at(x + 1, y) + row) << x << "," << y;
        }
    }
}

TEST(Integral, WrapsIntegersAndRoundsFloats) {
    const uint8_t src[] = {255, 1};
    int32_t sums[6], squares[6];
    // The last entry adds 255 + 1 = 256 to INT32_MAX, which wraps to INT32_MIN + 255. The squares
    // start at -255 x 255, so just the 1 of the second pixel remains.
    ASSERT_EQ(vemiSqrIntegral_8u32s_C1R(src, 2, sums, 12, squares, 12, {2, 1}, INT32_MAX, -65025), StatusOk);
    EXPECT_EQ(sums[5], INT32_MIN + 255);
    EXPECT_EQ(squares[5], 1);
    float rounded[6];
    // From 2^25 on, floats are 4 apart; 255 lies between 252 and 256 and goes to the nearer one.
    ASSERT_EQ(vemiIntegral_8u32f_C1R(src, 2, rounded, 12, {2, 1}, 0x1p25f), StatusOk);
    EXPECT_EQ(rounded[4], 0x1p25f + 256) << "255 lies between two floats";
}

TEST(Integral, SumsRowsBeyond32Bits) {
    // 255 x 8421512 = 2,147,485,560, just above INT32_MAX.
    constexpr int width = 8421512;
    const std::vector<uint8_t> src(width, 255);
    std::vector<float> sums(2 * (width + 1));
    const int step = sums.size() / 2 * sizeof(float);
    ASSERT_EQ(vemiIntegral_8u32f_C1R(src.data(), width, sums.data(), step, {width, 1}, 0), StatusOk);
    // The width is exact as a float, so the expected value is rounded just once, in the product.
    EXPECT_EQ(sums.back(), 255.0f * width);
}

TEST(Integral, ReportsTheFirstFaultInItsOrder) {
    uint8_t src[8] = {};
    float sums[20];
    double squares[20];
    const auto status = [&](double* sqr, int srcStep, int dstStep, int sqrStep, ImageSize size) {
        return vemiSqrIntegral_8u32f64f_C1R(src, srcStep, sums, dstStep, sqr, sqrStep, size, 0, 0);
    };
    EXPECT_EQ(status(nullptr, 0, 0, 0, {0, 0}), StatusNullPointer);
    EXPECT_EQ(status(squares, 0, 0, 0, {3, 0}), StatusBadSize);
    // For a width of 3, sums need 4 x 4 = 16 bytes a row and squares 4 x 8 = 32. The 31 is
    // reported before the misaligned 17.
    EXPECT_EQ(status(squares, 3, 17, 31, {3, 1}), StatusBadStep);
    EXPECT_EQ(status(squares, 3, 17, 32, {3, 1}), StatusMisalignedStep);
    // 36 is a multiple of 4, but squares are doubles and need a multiple of 8.
    EXPECT_EQ(status(squares, 3, 16, 36, {3, 1}), StatusMisalignedStep);
    EXPECT_EQ(status(squares, 3, 16, 32, {3, 1}), StatusOk);
    // A row needs 0x40000004 x 4 = 2^32 + 16 bytes. Computed in 32 bits this would be 16 and match
    // the step.
    EXPECT_EQ(vemiIntegral_8u32f_C1R(src, INT32_MAX, sums, 16, {0x40000003, 1}, 0), StatusBadStep) << "beyond 32 bits";
    // A tilted row has 3 + 2 = 5 entries, or 20 bytes.
    EXPECT_EQ(vemiTiltedIntegral_8u32f_C1R(src, 3, sums, 16, {3, 1}, 0), StatusBadStep) << "one column more";
    EXPECT_EQ(vemiIntegral_32f_C1R(sums, 8, sums + 4, 16, {3, 1}), StatusBadStep);
    EXPECT_EQ(vemiIntegral_32f_C1R(sums, 13, sums + 4, 16, {3, 1}), StatusMisalignedStep);
}

}  // namespace
