#include <gtest/gtest.h>

#include <cmath>
#include <vector>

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
        if (std::isnan(static_cast<float>(one.expected))) {
            EXPECT_TRUE(std::isnan(static_cast<float>(dst)));
        } else {
            EXPECT_EQ(dst, one.expected) << one.norm << ": " << +one.a << ' ' << +one.b << ' ' << +one.c;
        }
    }
}

TEST(GradientColorToGray, ReducesThreeChannels) {
    expectGray<uint8_t>(vemiGradientColorToGray_8u_C3C1R, {{0, 3, 200, 7, 200},
                                                           {1, 0, 0, 1, 0},
                                                           {1, 0, 1, 1, 1},
                                                           {1, 255, 255, 255, 255},
                                                           {2, 3, 0, 0, 2},
                                                           {2, 2, 0, 0, 1},
                                                           {2, 255, 255, 255, 255}});
    expectGray<uint16_t>(vemiGradientColorToGray_16u_C3C1R, {{0, 1, 2, 65535, 65535},
                                                             {1, 1, 1, 0, 1},
                                                             {1, 2731, 2732, 2732, 2731},
                                                             {1, 65535, 65535, 65535, 65531},
                                                             {2, 40000, 40000, 40000, 40000},
                                                             {2, 65535, 65535, 65535, 65535}});
    expectGray<float>(vemiGradientColorToGray_32f_C3C1R, {{0, -5, 3, 4, 5},
                                                          {0, NAN, 1, 2, NAN},
                                                          {0, 1, NAN, 2, 2},
                                                          {0, 1, 2, NAN, 2},
                                                          {1, -1, 2, -3, 6},
                                                          {2, 3, 4, 0, std::sqrt(25 / 3.0f)}});
}

TEST(GradientColorToGray, HandlesRowsLongerThanOnePiece) {
    constexpr int n = 300;
    std::vector<uint8_t> src(3 * n), dst(n + 1, 77);
    for (int i = 0; i < n; ++i) src[3 * i] = src[3 * i + 1] = src[3 * i + 2] = i % 251;
    ASSERT_EQ(vemiGradientColorToGray_8u_C3C1R(src.data(), 3 * n, dst.data(), n, {n, 1}, 2), StatusOk);
    for (int i = 0; i < n; ++i) ASSERT_EQ(dst[i], i % 251);
    EXPECT_EQ(dst[n], 77);
}

TEST(GradientColorToGray, TestsTheNormLast) {
    uint16_t pixels[12] = {};
    EXPECT_EQ(vemiGradientColorToGray_16u_C3C1R(pixels, 24, nullptr, 8, {4, 1}, 3), StatusNullPointer);
    EXPECT_EQ(vemiGradientColorToGray_16u_C3C1R(pixels, 25, pixels, 6, {4, 1}, 3), StatusBadStep);
    EXPECT_EQ(vemiGradientColorToGray_16u_C3C1R(pixels, 25, pixels, 8, {4, 1}, 3), StatusMisalignedStep);
    EXPECT_EQ(vemiGradientColorToGray_16u_C3C1R(pixels, 24, pixels, 8, {4, 1}, 3), StatusBadArgument);
}

}  // namespace
