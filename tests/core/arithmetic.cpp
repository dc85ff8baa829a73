/*
 * Checks pixel arithmetic and accumulation through the public functions, on images small enough to
 * work out by hand. The tests fill local arrays, call the functions and compare exactly, because
 * the rounding is part of what they check. Accumulators keep their values from one call to the
 * next, so the order of such calls matters. Calls with several faults at once pin down which of
 * them is reported.
 */
#include <gtest/gtest.h>

#include <cmath>
#include <limits>
#include <vector>

#include "vemcv.h"

namespace {

constexpr float infinity = std::numeric_limits<float>::infinity();
constexpr float nan = std::numeric_limits<float>::quiet_NaN();

TEST(AbsDiff, IsExactForEveryTypeAndClampsTheConstant) {
    const uint8_t a8[] = {0, 255, 7, 100, 3, 200}, b8[] = {255, 0, 7, 101, 1, 100};
    uint8_t d8[6];
    ASSERT_EQ(vemiAbsDiff_8u_C3R(a8, 3, b8, 3, d8, 3, {1, 2}), StatusOk);
    EXPECT_EQ(std::vector(d8, d8 + 6), (std::vector<uint8_t>{255, 255, 0, 1, 2, 100}));
    // 300 is clamped to 255, so 3 gives 252; the -5 below becomes 0 and leaves the source as it
    // is.
    ASSERT_EQ(vemiAbsDiffC_8u_C1R(a8, 6, d8, 6, {6, 1}, 300), StatusOk);
    EXPECT_EQ(std::vector(d8, d8 + 6), (std::vector<uint8_t>{255, 0, 248, 155, 252, 55}));
    ASSERT_EQ(vemiAbsDiffC_8u_C1R(a8, 6, d8, 6, {6, 1}, -5), StatusOk);
    EXPECT_EQ(std::vector(d8, d8 + 6), std::vector(a8, a8 + 6));

    const uint16_t a16[] = {0, 65535, 40000}, b16[] = {65535, 1, 30000};
    uint16_t d16[3];
    ASSERT_EQ(vemiAbsDiff_16u_C1R(a16, 6, b16, 6, d16, 6, {3, 1}), StatusOk);
    EXPECT_EQ(std::vector(d16, d16 + 3), (std::vector<uint16_t>{65535, 65534, 10000}));
    ASSERT_EQ(vemiAbsDiffC_16u_C1R(a16, 6, d16, 6, {3, 1}, 70000), StatusOk);
    EXPECT_EQ(std::vector(d16, d16 + 3), (std::vector<uint16_t>{65535, 0, 25535}));

    // Infinity less minus infinity stays infinity. The NaN is tested apart, since it equals
    // nothing, and even it has to come out without a sign.
    const float a32[] = {1, 2, infinity, nan}, b32[] = {1, 5, -infinity, 1};
    float d32[4];
    ASSERT_EQ(vemiAbsDiff_32f_C1R(a32, 16, b32, 16, d32, 16, {4, 1}), StatusOk);
    EXPECT_EQ(std::vector(d32, d32 + 3), (std::vector<float>{0, 3, infinity}));
    EXPECT_TRUE(std::isnan(d32[3]));
    for (float d : d32) EXPECT_FALSE(std::signbit(d));
}

TEST(Arithmetic, ReportsTheFirstFaultInItsOrder) {
    uint16_t s[16] = {};
    uint8_t bytes[16] = {};
    float f[16] = {};
    const auto absDiff = [&](uint16_t* dst, int step1, int dstStep, ImageSize size) {
        return vemiAbsDiff_16u_C1R(s, step1, s, 8, dst, dstStep, size);
    };
    // The null pointer wins over the empty size, the empty size over the zero steps, and a
    // destination step of 7, too short for 8 bytes, over the misaligned 9.
    EXPECT_EQ(absDiff(nullptr, 0, 0, {0, 0}), StatusNullPointer);
    EXPECT_EQ(absDiff(s, 0, 0, {0, 1}), StatusBadSize);
    EXPECT_EQ(absDiff(s, 9, 7, {4, 1}), StatusBadStep);
    EXPECT_EQ(absDiff(s, 9, 8, {4, 1}), StatusMisalignedStep);
    EXPECT_EQ(absDiff(s, 8, 8, {0x40000001, 1}), StatusBadStep) << "a row size beyond 32 bits";
    EXPECT_EQ(vemiAbsDiff_8u_C3R(bytes, 11, bytes, 12, bytes, 12, {4, 1}), StatusBadStep);
    // Three channels make 0x100000002 bytes, which would wrap to 2 in 32 bits and seem to fit a
    // step of 12.
    EXPECT_EQ(vemiAbsDiff_8u_C3R(bytes, 12, bytes, 12, bytes, 12, {0x55555556, 1}), StatusBadStep);

    // 16u sources are tested whole before the accumulator, float sources together with it.
    EXPECT_EQ(vemiAdd_16u32f_C1IR(s, 9, f, 8, {4, 1}), StatusMisalignedStep);
    // A mask step of 3 is too short for 4 pixels and outranks the misaligned 17, which the next
    // call reports once the mask fits.
    EXPECT_EQ(vemiAdd_32f_C1IMR(f, 17, bytes, 3, f, 16, {4, 1}), StatusBadStep);
    EXPECT_EQ(vemiAdd_32f_C1IMR(f, 17, bytes, 4, f, 16, {4, 1}), StatusMisalignedStep);
    EXPECT_EQ(vemiAddProduct_16u32f_C1IR(s, 9, s, 8, f, 8, {4, 1}), StatusMisalignedStep);
    EXPECT_EQ(vemiAddProduct_8u32f_C1IMR(bytes, 4, bytes, 4, nullptr, 4, f, 16, {4, 1}), StatusNullPointer);
    EXPECT_EQ(vemiAddWeighted_32f_C1R(f, 16, f, 18, f, 12, {4, 1}, 1), StatusBadStep);
}

TEST(Accumulate, RoundsEveryOperationOnce) {
    const uint8_t a8[] = {255, 0, 3}, b8[] = {255, 9, 2};
    float sum[] = {0.5f, 1, 2};
    // The last element goes from 2 to 5, 14 and 20. The first ends at 130305.5, which a float
    // holds exactly.
    ASSERT_EQ(vemiAdd_8u32f_C1IR(a8, 3, sum, 12, {3, 1}), StatusOk);
    ASSERT_EQ(vemiAddSquare_8u32f_C1IR(a8, 3, sum, 12, {3, 1}), StatusOk);
    ASSERT_EQ(vemiAddProduct_8u32f_C1IR(a8, 3, b8, 3, sum, 12, {3, 1}), StatusOk);
    EXPECT_EQ(std::vector(sum, sum + 3), (std::vector<float>{255.5f + 2 * 65025, 1, 20}));

    const uint16_t a16 = 65535;
    float square = 0;
    ASSERT_EQ(vemiAddSquare_16u32f_C1IR(&a16, 2, &square, 4, {1, 1}), StatusOk);
    // The square is 4294836225, but floats lie 256 apart there.
    EXPECT_EQ(square, 4294836224.0f);

    const float one = 1;
    float mean = 30000000;
    ASSERT_EQ(vemiAddWeighted_32f_C1IR(&one, 4, &mean, 4, {1, 1}, 1), StatusOk);
    // Floats lie 2 apart there, so 1 - 30000000 becomes -30000000 and adding the mean gives 0
    // instead of 1.
    EXPECT_EQ(mean, 0) << "the difference is rounded before the mean is added back";
    const float other[] = {2, 4}, old[] = {4, 8};
    float blend[2];
    ASSERT_EQ(vemiAddWeighted_32f_C1R(other, 8, old, 8, blend, 8, {2, 1}, 0.25f), StatusOk);
    EXPECT_EQ(std::vector(blend, blend + 2), (std::vector<float>{3.5f, 7}));
}

TEST(Accumulate, LeavesUnselectedPixelsAlone) {
    // Long enough for whole vectors and a rest; what lies under a zero mask byte must not leak.
    constexpr int n = 23;
    float bad[n], sum[n];
    uint8_t mask[n];
    for (int i = 0; i < n; ++i) {
        // Any nonzero byte selects, so these run through 1, 4, 7 and on to 22. The NaNs and
        // infinities elsewhere would show even if they were multiplied by 0 and added.
        mask[i] = i % 3 == 0 ? 1 + i : 0;
        bad[i] = mask[i] ? 2 : i % 2 ? nan : infinity;
    }
    // From sums of 1 and sources of 2 the calls below make 1 + 2, 1 + 2 x 2 and 1 + 0.5 x (2 - 1).
    const auto expectSums = [&](float selected) {
        for (int i = 0; i < n; ++i) EXPECT_EQ(sum[i], mask[i] ? selected : 1) << i;
    };
    std::fill_n(sum, n, 1.0f);
    ASSERT_EQ(vemiAdd_32f_C1IMR(bad, 4 * n, mask, n, sum, 4 * n, {n, 1}), StatusOk);
    expectSums(3);
    std::fill_n(sum, n, 1.0f);
    ASSERT_EQ(vemiAddProduct_32f_C1IMR(bad, 4 * n, bad, 4 * n, mask, n, sum, 4 * n, {n, 1}), StatusOk);
    expectSums(5);
    std::fill_n(sum, n, 1.0f);
    ASSERT_EQ(vemiAddWeighted_32f_C1IMR(bad, 4 * n, mask, n, sum, 4 * n, {n, 1}, 0.5f), StatusOk);
    expectSums(1.5f);
}

}  // namespace
