#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <vector>

#include "support/guarded.h"
#include "vemcv.h"

namespace {

constexpr float edge = -1e-10f;  // of the pixels just outside the region

std::vector<float> march(const GuardedImage<uint8_t>& mask, ImageSize size, float radius) {
    int32_t bytes = 0;
    EXPECT_EQ(vemiFastMarchingGetBufferSize_8u32f_C1R(size, &bytes), StatusOk);
    const GuardedBuffer buffer(bytes, 1);
    const GuardedImage<float> dst(size.width, size.height, 1, {.gap = 1});
    EXPECT_EQ(vemiFastMarching_8u32f_C1R(mask.data(), mask.step(), dst.data(), dst.step(), size, radius, buffer.data()),
              StatusOk);
    EXPECT_TRUE(dst.paddingIntact());
    return dst.values();
}

// The distance at a pixel whose nearest neighbours along and across have these.
float solve(float a, float b) {
    if (std::fabs(a - b) >= 1) return std::min(a, b) + 1;
    return (a + b + std::sqrt(2 - (a - b) * (a - b))) * 0.5f;
}

// Every pixel follows from its neighbours, so nothing is left to change.
TEST(FastMarching, SettlesEveryPixel) {
    for (const ImageSize size : {ImageSize{2, 2}, {3, 9}, {30, 4}, {41, 37}}) {
        const GuardedImage<uint8_t> mask(size.width, size.height);
        for (int y = 0; y < size.height; ++y) {
            for (int x = 0; x < size.width; ++x) mask.at(x, y) = (x * 7919 + y * 4729 + 13) % 10007 % 50 % 40 != 0;
        }
        mask.at(0, 0) = 0;
        for (const float radius : {0.f, 3.f}) {
            const std::vector<float> distances = march(mask, size, radius);
            const auto at = [&](int x, int y) { return std::max(distances[y * size.width + x], 0.f); };
            for (int y = 0; y < size.height; ++y) {
                for (int x = 0; x < size.width; ++x) {
                    const float up = at(x, std::max(y - 1, 0)), down = at(x, std::min(y + 1, size.height - 1));
                    const float left = at(std::max(x - 1, 0), y), right = at(std::min(x + 1, size.width - 1), y);
                    const float expected = mask.at(x, y) ? solve(std::min(up, down), std::min(left, right)) : 0;
                    ASSERT_FLOAT_EQ(at(x, y), expected) << size.width << "x" << size.height << " at " << x << ", " << y;
                }
            }
        }
    }
}

TEST(FastMarching, MeasuresABandOutsideTheRegion) {
    const struct {
        ImageSize size;
        float radius;
        std::vector<int> mask;
        std::vector<float> expected;
    } cases[] = {
        {{10, 1}, 2, {0, 0, 0, 0, 1, 1, 1, 0, 0, 0}, {0, -2, -1, edge, 1, 2, 1, edge, -1, -2}},
        {{1, 5}, 1, {1, 0, 0, 0, 0}, {1, edge, -1, 0, 0}},
        {{1, 6}, 5, {1, 0, 0, 0, 0, 1}, {1, edge, -1, -1, edge, 1}},
        {{2, 2}, 1, {1, 0, 0, 0}, {0.70710677f, edge, edge, -0.70710677f}},
        {{2, 2}, 0.5f, {1, 0, 0, 0}, {0.70710677f, edge, edge, 0}},
        {{2, 2}, NAN, {1, 0, 0, 0}, {0.70710677f, edge, edge, 0}},
        {{2, 2}, -0.f, {1, 0, 0, 0}, {0.70710677f, 0, 0, 0}},
        {{3, 1}, 0, {1, 1, 1}, {999999, 1000000, 1000001}},  // no edge in reach
    };
    for (const auto& c : cases) {
        const GuardedImage<uint8_t> mask(c.size.width, c.size.height);
        for (size_t i = 0; i < c.mask.size(); ++i) mask.at(i % c.size.width, i / c.size.width) = c.mask[i];
        EXPECT_EQ(march(mask, c.size, c.radius), c.expected) << "radius " << c.radius;
    }
}

TEST(FastMarching, ChecksRadiusAndSize) {
    const GuardedImage<uint8_t> mask(4, 4);
    const GuardedImage<float> dst(4, 4);
    const GuardedBuffer buffer(2000);
    const auto call = [&](int dstStep, float radius) {
        return vemiFastMarching_8u32f_C1R(mask.data(), 4, dst.data(), dstStep, {4, 4}, radius, buffer.data());
    };
    EXPECT_EQ(call(16, -1), StatusBadArgument);
    EXPECT_EQ(call(18, -1), StatusMisalignedStep);
    EXPECT_EQ(call(12, -1), StatusBadStep);

    int32_t bytes = -1;
    EXPECT_EQ(vemiFastMarchingGetBufferSize_8u32f_C1R({33, 5}, &bytes), StatusOk);
    EXPECT_EQ(bytes, 39 * 69 + 40);
    EXPECT_EQ(vemiFastMarchingGetBufferSize_8u32f_C1R({65536, 65536}, &bytes), StatusSizeAboveLimit);
}

}  // namespace
