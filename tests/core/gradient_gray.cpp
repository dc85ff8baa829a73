/*
 * Checks how three-channel pixels are reduced to one gray value under norms 0, 1 and 2. Single
 * pixels with fixed results go through expectGray, while expectRoots compares rows of random
 * pixels with a double-precision formula. The last test combines an invalid norm with other bad
 * arguments to pin which status wins.
 */
#include <gtest/gtest.h>

#include <cmath>
#include <vector>

#include "support/guarded.h"
#include "vemcv.h"

namespace {

template <class T>
struct Case {
    int norm;
    T a, b, c;
    T expected;
};

template <class T>
void expectGray(auto function, std::vector<Case<T>> cases) {
    for (const Case<T>& one : cases) {
        const T src[] = {one.a, one.b, one.c};
        T dst;
        ASSERT_EQ(function(src, sizeof src, &dst, sizeof dst, {1, 1}, one.norm), StatusOk);
        // NaN compares unequal to itself, so it needs its own check.
        if (std::isnan(static_cast<float>(one.expected))) {
            EXPECT_TRUE(std::isnan(static_cast<float>(dst)));
        } else {
            // Unary plus promotes uint8_t to int, which prints as a number instead of a character.
            EXPECT_EQ(dst, one.expected) << one.norm << ": " << +one.a << ' ' << +one.b << ' ' << +one.c;
        }
    }
}

TEST(GradientColorToGray, ReducesThreeChannels) {
    // Norm 0 takes the largest channel, norm 1 the rounded mean and norm 2 the root mean square:
    // 2, 0, 0 gives sqrt(4 / 3) = 1.15, hence 1.
    expectGray<uint8_t>(vemiGradientColorToGray_8u_C3C1R, {{0, 3, 200, 7, 200},
                                                           {1, 0, 0, 1, 0},
                                                           {1, 0, 1, 1, 1},
                                                           {1, 255, 255, 255, 255},
                                                           {2, 3, 0, 0, 2},
                                                           {2, 2, 0, 0, 1},
                                                           {2, 255, 255, 255, 255}});
    // The 16-bit mean is pinned slightly below an exact third: 8195 / 3 is 2731.67, yet 2731 is
    // expected, so exact division would fail here.
    expectGray<uint16_t>(vemiGradientColorToGray_16u_C3C1R, {{0, 1, 2, 65535, 65535},
                                                             {1, 1, 1, 0, 1},
                                                             {1, 2731, 2732, 2732, 2731},
                                                             {1, 65535, 65535, 65535, 65531},
                                                             {2, 40000, 40000, 40000, 40000},
                                                             {2, 65535, 65535, 65535, 65535}});
    // For floats norm 1 is the undivided sum of magnitudes, 1 + 2 + 3 = 6. Under norm 0 a NaN
    // survives only from the first channel.
    expectGray<float>(vemiGradientColorToGray_32f_C3C1R, {{0, -5, 3, 4, 5},
                                                          {0, NAN, 1, 2, NAN},
                                                          {0, 1, NAN, 2, 2},
                                                          {0, 1, 2, NAN, 2},
                                                          {1, -1, 2, -3, 6},
                                                          {2, 3, 4, 0, std::sqrt(25 / 3.0f)}});
}

template <class T>
void expectRoots(auto function, int width) {
    SCOPED_TRACE(width);
    const GuardedImage<T> src(width, 1, 3), dst(width, 1);
    src.randomize(width, 0, 255);
    ASSERT_EQ(function(src.data(), src.step(), dst.data(), dst.step(), {width, 1}, 2), StatusOk);
    for (int x = 0; x < width; ++x) {
        const T* const pixel = &src.at(x, 0);
        // No root lies exactly halfway between integers, as the squares would then sum to 3k² + 3k
        // + 0.75, so the treatment of ties cannot matter.
        ASSERT_EQ(dst.at(x, 0), std::lround(std::hypot(pixel[0], pixel[1], pixel[2]) / std::sqrt(3.0))) << x;
    }
    EXPECT_TRUE(dst.paddingIntact());
}

TEST(GradientColorToGray, TakesRootsInRowsOfAnyWidth) {
    for (int width : {4, 5, 6, 11, 300}) {
        expectRoots<uint8_t>(vemiGradientColorToGray_8u_C3C1R, width);
        expectRoots<uint16_t>(vemiGradientColorToGray_16u_C3C1R, width);
    }
}

TEST(GradientColorToGray, TestsTheNormLast) {
    // A source row takes 4 * 3 * 2 = 24 bytes and a gray row 8. Step 6 is too short and 25 is odd,
    // so the calls pin the order null, short step, misaligned step, norm.
    uint16_t pixels[12] = {};
    EXPECT_EQ(vemiGradientColorToGray_16u_C3C1R(pixels, 24, nullptr, 8, {4, 1}, 3), StatusNullPointer);
    EXPECT_EQ(vemiGradientColorToGray_16u_C3C1R(pixels, 25, pixels, 6, {4, 1}, 3), StatusBadStep);
    EXPECT_EQ(vemiGradientColorToGray_16u_C3C1R(pixels, 25, pixels, 8, {4, 1}, 3), StatusMisalignedStep);
    EXPECT_EQ(vemiGradientColorToGray_16u_C3C1R(pixels, 24, pixels, 8, {4, 1}, 3), StatusBadArgument);
}

}  // namespace
