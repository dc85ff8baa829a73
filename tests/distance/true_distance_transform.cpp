/*
 * Checks the distance transform against answers worked out directly: by trying every zero for
 * every pixel of small images, and from the two zeros placed in one long row. Both go through a
 * helper that asks for the buffer size and then hands over a buffer of just that size. The last
 * test pins that size and what a refused request leaves behind.
 */
#include <gtest/gtest.h>

#include <algorithm>
#include <cfloat>
#include <cmath>
#include <vector>

#include "support/guarded.h"
#include "vemcv.h"

namespace {

std::vector<float> transform(const GuardedImage<uint8_t>& src, ImageSize size) {
    int32_t bytes = 0;
    EXPECT_EQ(vemiTrueDistanceTransformGetBufferSize_8u32f_C1R(size, &bytes), StatusOk);
    const GuardedBuffer buffer(bytes, 1);
    const GuardedImage<float> dst(size.width, size.height, 1, {.gap = 1});
    EXPECT_EQ(vemiTrueDistanceTransform_8u32f_C1R(src.data(), src.step(), dst.data(), dst.step(), size, buffer.data()),
              StatusOk);
    EXPECT_TRUE(dst.paddingIntact());
    return dst.values();
}

TEST(TrueDistanceTransform, FindsTheNearestZeroPixel) {
    for (const ImageSize size : {ImageSize{1, 1}, {1, 9}, {9, 1}, {3, 4}, {20, 7}, {61, 33}}) {
        for (const int rarity : {2, 40, 300}) {
            const GuardedImage<uint8_t> src(size.width, size.height);
            std::vector<ImagePoint> zeros;
            for (int y = 0; y < size.height; ++y) {
                for (int x = 0; x < size.width; ++x) {
                    // The cap matters for rarity 300, where a remainder of 256 would wrap to 0 in
                    // a byte and add a zero. Pixel (0, 0) gets 13 % rarity, which is not 0 for
                    // these three, so the 1x1 image has no zero at all.
                    src.at(x, y) = std::min((x * 7919 + y * 4729 + 13) % 10007 % rarity, 255);
                    if (!src.at(x, y)) zeros.push_back({x, y});
                }
            }
            const std::vector<float> distances = transform(src, size);
            for (int y = 0; y < size.height; ++y) {
                for (int x = 0; x < size.width; ++x) {
                    double nearest = FLT_MAX;  // where there is none at all
                    for (const auto& [zx, zy] : zeros) {
                        nearest = std::min<double>(nearest, (zx - x) * (zx - x) + (zy - y) * (zy - y));
                    }
                    const double expected = std::sqrt(nearest);
                    // The tolerance is relative: a zero pixel must give exactly 0, and an image
                    // without zeros about 1.8447e19, the root of FLT_MAX.
                    ASSERT_NEAR(distances[y * size.width + x], expected, expected * 3e-7)
                        << size.width << "x" << size.height << ", zeros 1/" << rarity << " at " << x << ", " << y;
                }
            }
        }
    }
}

TEST(TrueDistanceTransform, ReachesAcrossLongRows) {
    const ImageSize size = {9000, 1};
    const GuardedImage<uint8_t> src(size.width, size.height);
    src.randomize(0, 0, 0);
    EXPECT_EQ(transform(src, size), std::vector<float>(size.width));
    src.randomize(0, 1, 1);
    // Pixel 4500 is farthest, 4460 from both zeros; its square, 19891600, is beyond 2^24, up to
    // which a float holds every whole number.
    src.at(40, 0) = src.at(8960, 0) = 0;
    const std::vector<float> distances = transform(src, size);
    for (int x = 0; x < size.width; ++x) {
        ASSERT_FLOAT_EQ(distances[x], std::min(std::abs(x - 40), std::abs(x - 8960))) << x;
    }
}

TEST(TrueDistanceTransform, ReportsTheBufferSize) {
    int32_t bytes = -1;
    EXPECT_EQ(vemiTrueDistanceTransformGetBufferSize_8u32f_C1R({5, 9}, &bytes), StatusOk);
    EXPECT_EQ(bytes, 12 * 52 + 84);
    EXPECT_EQ(vemiTrueDistanceTransformGetBufferSize_8u32f_C1R({1, INT32_MAX}, &bytes), StatusSizeAboveLimit);
    // Still the size from the first call: a refused size leaves the output alone.
    EXPECT_EQ(bytes, 12 * 52 + 84);
}

}  // namespace
