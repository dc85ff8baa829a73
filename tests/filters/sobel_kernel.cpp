/*
 * Checks the coefficients that the integer and the float generator write for several sizes, orders
 * and signs, and the arguments that the integer one refuses.
 */
#include <gtest/gtest.h>

#include <cmath>
#include <vector>

#include "vemcv.h"

namespace {

TEST(GenSobelKernel, WritesTheCoefficients) {
    // The expected row is the product of order factors (-1, 1) and size - 1 - order factors (1,
    // 1), negated for a negative sign; a sign of 0 counts as positive.
    const struct {
        int order, sign;
        std::vector<int16_t> expected;
    } cases[] = {{0, 1, {1}},
                 {1, -1, {1, 0, -1}},
                 {1, 0, {-1, 0, 1}},
                 {4, 1, {1, -4, 6, -4, 1}},
                 {2, -1, {-1, -2, 1, 4, 1, -2, -1}},
                 {3, 1, {-1, 0, 3, 0, -3, 0, 1}},
                 // From 19 on 16 bits wrap: 43758, 48620 and 43758 in the middle.
                 {0,
                  1,
                  {1, 18, 153, 816, 3060, 8568, 18564, 31824, -21778, -16916, -21778, 31824, 18564, 8568, 3060, 816,
                   153, 18, 1}}};
    for (const auto& [order, sign, expected] : cases) {
        const int size = expected.size();
        std::vector<int16_t> whole(size);
        std::vector<float> floats(size);
        ASSERT_EQ(vemiGenSobelKernel_16s(whole.data(), size, order, sign), StatusOk);
        ASSERT_EQ(vemiGenSobelKernel_32f(floats.data(), size, order, sign), StatusOk);
        EXPECT_EQ(whole, expected);
        for (int i = 0; i < size; ++i) {
            // The cast undoes the wrap, -21778 + 65536 = 43758, as the floats hold the true value.
            EXPECT_EQ(floats[i], size == 19 ? uint16_t(expected[i]) : expected[i]);
            // Zeros compare equal whatever their sign, so this checks separately that a negative
            // sign makes them -0.
            EXPECT_EQ(std::signbit(floats[i]), floats[i] < 0 || (floats[i] == 0 && sign < 0));
        }
    }
}

TEST(GenSobelKernel, RefusesBadSizesAndOrders) {
    int16_t kernel[3] = {7, 7, 7};
    EXPECT_EQ(vemiGenSobelKernel_16s(nullptr, 0, 0, 1), StatusNullPointer);
    // Order 3 is one too many for three coefficients.
    for (auto [size, order] : {std::pair{0, 0}, {2, 0}, {-1, -2}, {3, -1}, {3, 3}}) {
        EXPECT_EQ(vemiGenSobelKernel_16s(kernel, size, order, 1), StatusBadSize) << size << ' ' << order;
    }
    EXPECT_EQ(kernel[0] + kernel[1] + kernel[2], 21);
}

}  // namespace
