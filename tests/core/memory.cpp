/*
 * Runs four image functions over guarded buffers of many widths and three layouts, checking some
 * results and that the padding of the written images survives. The calls share buffers: sum is
 * updated twice in place, and mask is first an input and later an output, so their order matters.
 */
#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>

#include "support/guarded.h"
#include "vemcv.h"

namespace {

// Widths around the vector sizes, at any address, right at either end of the accessible memory.
TEST(Memory, IsTouchedOnlyInsideTheImages) {
    // Steps by 1 up to width 18, then by 2 from 20 to 34.
    for (int width = 1; width <= 35; width += 1 + width / 18) {
        for (const Layout& layout : {Layout{}, Layout{0, Guard::After, 1}, Layout{4, Guard::Before, 3}}) {
            SCOPED_TRACE(width);
            const ImageSize size = {width, 3};
            const GuardedImage<uint8_t> bytes(width, 3, 1, layout), mask(width, 3, 1, layout);
            const GuardedImage<uint16_t> words(width, 3, 1, layout), colour(width, 3, 3, layout);
            const GuardedImage<uint16_t> gray(width, 3, 1, layout);
            const GuardedImage<float> sum(width, 3, 1, layout);
            bytes.randomize(1);
            mask.randomize(2, 0, 1);
            words.randomize(3);
            colour.randomize(4);
            sum.randomize(5);

            // The update overwrites sum, so the old values are saved first, indexed as y * width +
            // x without row padding.
            const auto before = sum.values();
            ASSERT_EQ(vemiAddWeighted_16u32f_C1IMR(words.data(), words.step(), mask.data(), mask.step(), sum.data(),
                                                   sum.step(), size, 0.25f),
                      StatusOk);
            for (int i = 0; i < 3 * width; ++i) {
                const int x = i % width, y = i / width;
                // A set mask moves the old value a quarter of the way to the word: 20 and 100 give
                // 40. The comparison is exact, so rearranging this formula may change its rounding
                // and fail.
                EXPECT_EQ(sum.at(x, y), mask.at(x, y) ? (words.at(x, y) - before[i]) * 0.25f + before[i] : before[i]);
            }

            ASSERT_EQ(
                vemiGradientColorToGray_16u_C3C1R(colour.data(), colour.step(), gray.data(), gray.step(), size, 0),
                StatusOk);
            EXPECT_EQ(gray.at(width - 1, 2),
                      std::max({colour.at(width - 1, 2, 0), colour.at(width - 1, 2, 1), colour.at(width - 1, 2, 2)}));
            ASSERT_EQ(
                vemiUpdateMotionHistory_8u32f_C1IR(bytes.data(), bytes.step(), sum.data(), sum.step(), size, 9, 1),
                StatusOk);
            // Overwrites mask, so this must follow the weighted sum and its check.
            ASSERT_EQ(vemiAbsDiffC_8u_C1R(bytes.data(), bytes.step(), mask.data(), mask.step(), size, 7), StatusOk);
            EXPECT_EQ(mask.at(0, 0), std::abs(bytes.at(0, 0) - 7));
            EXPECT_TRUE(sum.paddingIntact() && gray.paddingIntact() && mask.paddingIntact());
        }
    }
}

}  // namespace
