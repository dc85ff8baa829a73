/*
 * Checks the size rules of image pyramids and the record that describes their layers. The first
 * tests cover the functions that compute the next smaller size and the range of larger sizes, and
 * show that the two directions agree. The later ones follow the order a caller needs:
 * vemiPyramidGetSize reports two buffer sizes, then vemiPyramidInit fills the record in that
 * memory. Rejected calls are checked for their status and for leaving their outputs untouched.
 */
#include <gtest/gtest.h>

#include <climits>
#include <limits>
#include <vector>

#include "support/guarded.h"
#include "vemcv.h"

namespace {

TEST(PyramidSizes, FollowTheRoundedProducts) {
    constexpr struct {
        float rate;
        int length, down;
    } cases[] = {
        {2, 1, 1},
        {2, 2, 1},
        {2, 3, 2},
        {2, 481, 241},
        {1.5f, 5, 4},
        {1.5f, 640, 427},
        {3, 4, 2},
        {3, 7, 3},
        {10, 11, 2},
        {10, 640, 64},
        {1.1f, 2, 1},
        {1.1f, 5, 4},
        {1.1f, 20, 19},
        {1.1f, 100, 91},
        {2.5f, 6, 3},
        {1.0031f, 640, 639},
        {1.0032f, 640, 638},
        {2, INT_MAX, 1073741792},
        {1.5f, INT_MAX, 1431655745},
    };
    for (const auto& c : cases) {
        ImageSize down;
        ASSERT_EQ(vemiGetPyramidDownROI({c.length, 1}, &down, c.rate), StatusOk);
        EXPECT_EQ((std::vector{down.width, down.height}), (std::vector{c.down, 1})) << c.length << " / " << c.rate;
    }
    // The ranges up follow one another without a gap.
    for (float rate : {1.01f, 1.5f, 2.f, 2.5f, 10.f}) {
        // Holds the first length not yet covered. At rate 2, n = 4 covers 7 and 8, so the range
        // for n = 5 must start at 9. Every length in a range must also shrink back to its n.
        // Heights go up and widths come down, so both dimensions get used.
        int next = 1;
        for (int n = 1; n < 300; ++n) {
            ImageSize least, most, down;
            ASSERT_EQ(vemiGetPyramidUpROI_L({1, n}, &least, &most, rate), StatusOk);
            ASSERT_EQ(least.height, next) << n << " x " << rate;
            for (; next <= most.height; ++next) {
                ASSERT_EQ(vemiGetPyramidDownROI_L({next, 1}, &down, rate), StatusOk);
                ASSERT_EQ(down.width, n) << next << " / " << rate;
            }
        }
    }
}

TEST(PyramidSizes, RejectBadArguments) {
    ImageSize a = {7, 7}, b = {7, 7};
    EXPECT_EQ(vemiGetPyramidUpROI({0, 0}, &a, nullptr, 0), StatusNullPointer);
    EXPECT_EQ(vemiGetPyramidUpROI({1, 0}, &a, &b, 0), StatusBadSize);
    // The rate must be above 1 and at most 10. NaN is refused here, although Init of a layer state
    // accepts it.
    for (float rate : {1.f, 10.001f, std::numeric_limits<float>::quiet_NaN()}) {
        EXPECT_EQ(vemiGetPyramidUpROI({9, 9}, &a, &b, rate), StatusBadArgument);
        EXPECT_EQ(vemiGetPyramidDownROI({9, 9}, &a, rate), StatusBadArgument);
    }
    EXPECT_EQ(a.width + b.height, 14) << "a failure writes nothing";
}

// Layers shrink from the previous one until maxLevel or 1 x 1 is reached, so 100 rows end at level
// 7 even if 20 are allowed. The bytes follow the layers that exist, not maxLevel: they come to 68
// + 44 per layer, such as 244 for four layers and 112 for one.
TEST(Pyramid, DescribesItsLayers) {
    const struct {
        ImageSize size;
        int maxLevel;
        float rate;
        int bytes;
        std::vector<int> widths, heights;
    } cases[] = {
        {{640, 480}, 3, 2, 244, {640, 320, 160, 80}, {480, 240, 120, 60}},
        {{1, 100}, 20, 2, 420, {1, 1, 1, 1, 1, 1, 1, 1}, {100, 50, 25, 13, 7, 4, 2, 1}},
        {{9, 8}, INT_MAX, 3, 200, {9, 3, 1}, {8, 3, 1}},
        {{9, 8}, 1, 3, 156, {9, 3}, {8, 3}},
        {{1, 1}, 5, 3, 112, {1}, {1}},
    };
    for (const auto& c : cases) {
        for (size_t misalignment : {0, 5}) {
            SCOPED_TRACE(testing::Message() << c.size.width << " x " << c.size.height << " at " << misalignment);
            int size, levelSize;
            ASSERT_EQ(vemiPyramidGetSize(&size, &levelSize, c.maxLevel, c.size, c.rate), StatusOk);
            EXPECT_EQ(size, c.bytes);
            EXPECT_EQ(levelSize, 8 * std::max(c.size.width, c.size.height));

            const GuardedBuffer memory(size, misalignment), levels(levelSize);
            Pyramid* pyramid;
            ASSERT_EQ(vemiPyramidInit(&pyramid, c.maxLevel, c.size, c.rate, memory.data(), levels.data()), StatusOk);
            // The record starts at the very first byte of the buffer, even if that address is
            // misaligned.
            EXPECT_EQ(reinterpret_cast<uint8_t*>(pyramid), memory.data());
            EXPECT_EQ(pyramid->layerState, nullptr);
            // topLevel is the index of the last layer, one less than their number. A mismatch must
            // stop the test, since the loop below indexes the expected lists with it.
            ASSERT_EQ(pyramid->topLevel + 1u, c.widths.size());
            double scale = 1;
            // The comparison of scales is exact, so the expected value is built by repeated
            // multiplication in double. Dividing by a power of the rate could differ in the last
            // bit for rate 3.
            for (int i = 0; i <= pyramid->topLevel; ++i, scale *= 1.0 / c.rate) {
                EXPECT_EQ(pyramid->layerSizes[i].width, c.widths[i]);
                EXPECT_EQ(pyramid->layerSizes[i].height, c.heights[i]);
                EXPECT_EQ(pyramid->layerScales[i], scale);
                // Init only describes the layers; their images and steps start out empty.
                EXPECT_EQ(pyramid->layerImages[i], nullptr);
                EXPECT_EQ(pyramid->layerSteps[i], 0);
            }
        }
    }
}

// Null pointers are reported before bad sizes, and those before a bad rate or level. A maxLevel of
// 0 is an error even for a 1 x 1 image, which has just one layer.
TEST(Pyramid, RejectsBadArguments) {
    int size = 1, levelSize = 2;
    uint8_t buffer[512];
    Pyramid* pyramid = nullptr;
    EXPECT_EQ(vemiPyramidGetSize(&size, nullptr, 0, {0, 0}, 0), StatusNullPointer);
    EXPECT_EQ(vemiPyramidGetSize(&size, &levelSize, 0, {1, 0}, 0), StatusBadSize);
    EXPECT_EQ(vemiPyramidGetSize(&size, &levelSize, 0, {1, 1}, 2), StatusBadArgument);
    // At 8 bytes per pixel of the longer side, the level buffer size would not fit in an int.
    EXPECT_EQ(vemiPyramidGetSize(&size, &levelSize, 1, {INT_MAX, 1}, 2), StatusSizeAboveLimit);
    EXPECT_EQ(vemiPyramidInit(&pyramid, 1, {0, 0}, 2, buffer, nullptr), StatusNullPointer);
    EXPECT_EQ(vemiPyramidInit(&pyramid, 1, {0, 1}, 2, buffer, buffer), StatusBadSize);
    EXPECT_EQ(vemiPyramidInit(&pyramid, 1, {1, 1}, 1, buffer, buffer), StatusBadArgument);
    EXPECT_EQ(vemiPyramidInit(&pyramid, 0, {1, 1}, 2, buffer, buffer), StatusBadArgument);
    EXPECT_EQ((std::vector{size, levelSize}), (std::vector{1, 2})) << "a failure writes nothing";
    EXPECT_EQ(pyramid, nullptr);
}

}  // namespace
