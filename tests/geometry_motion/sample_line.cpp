/*
 * Checks that sampling a line copies the right pixels in the right order, for three pixel types
 * with one and three channels. The first test hands a table of end points and expected pixels to
 * expectLine(), and the second pins the order of the argument checks.
 */
#include <gtest/gtest.h>

#include "support/guarded.h"
#include "vemcv.h"

namespace {

constexpr ImageSize size = {8, 6};

// The destination has exactly one pixel for each expected point, so a longer line would damage the
// padding checked at the end.
template <class T, int channels>
void expectLine(auto sample, ImagePoint from, ImagePoint to, const std::vector<ImagePoint>& points) {
    const GuardedImage<T> src(size.width, size.height, channels, {.gap = 1});
    const GuardedImage<T> line(points.size(), 1, channels);
    src.randomize(1, 0, 255);
    ASSERT_EQ(sample(src.data(), src.step(), size, line.data(), from, to), StatusOk);
    for (size_t i = 0; i < points.size(); ++i) {
        for (int c = 0; c < channels; ++c) EXPECT_EQ(line.at(i, 0, c), src.at(points[i].x, points[i].y, c)) << i;
    }
    EXPECT_TRUE(line.paddingIntact());
}

// A line has max(|dx|, |dy|) + 1 pixels, both ends included. A tie goes to the side of the start,
// so direction matters: (0, 0) to (2, 1) passes (1, 0), the way back passes (1, 1).
TEST(SampleLine, VisitsThePixelsNearestToTheLine) {
    const struct {
        ImagePoint from, to;
        std::vector<ImagePoint> points;
    } cases[] = {
        {{7, 5}, {7, 5}, {{7, 5}}},
        {{0, 0}, {2, 1}, {{0, 0}, {1, 0}, {2, 1}}},
        {{2, 1}, {0, 0}, {{2, 1}, {1, 1}, {0, 0}}},
        {{0, 3}, {3, 0}, {{0, 3}, {1, 2}, {2, 1}, {3, 0}}},
        {{0, 0}, {5, 2}, {{0, 0}, {1, 0}, {2, 1}, {3, 1}, {4, 2}, {5, 2}}},
        {{3, 5}, {2, 1}, {{3, 5}, {3, 4}, {3, 3}, {2, 2}, {2, 1}}},
        {{6, 2}, {3, 2}, {{6, 2}, {5, 2}, {4, 2}, {3, 2}}},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(testing::Message() << c.from.x << ", " << c.from.y << " to " << c.to.x << ", " << c.to.y);
        expectLine<uint8_t, 1>(vemiSampleLine_8u_C1R, c.from, c.to, c.points);
        expectLine<uint8_t, 3>(vemiSampleLine_8u_C3R, c.from, c.to, c.points);
        expectLine<uint16_t, 1>(vemiSampleLine_16u_C1R, c.from, c.to, c.points);
        expectLine<uint16_t, 3>(vemiSampleLine_16u_C3R, c.from, c.to, c.points);
        expectLine<float, 1>(vemiSampleLine_32f_C1R, c.from, c.to, c.points);
        expectLine<float, 3>(vemiSampleLine_32f_C3R, c.from, c.to, c.points);
    }
}

TEST(SampleLine, ChecksItsArgumentsInOrder) {
    uint16_t src[64] = {}, line[8];
    const auto sample = [&](int step, int width, ImagePoint from, ImagePoint to, uint16_t* dst) {
        return vemiSampleLine_16u_C3R(src, step, {width, 2}, dst, from, to);
    };
    // Two pixels of three 16-bit channels take 12 bytes: a step of 11 is too short, 13 is odd. The
    // points are looked at last.
    EXPECT_EQ(sample(1, 0, {-1, 0}, {0, 0}, nullptr), StatusNullPointer);
    EXPECT_EQ(sample(1, 0, {-1, 0}, {0, 0}, line), StatusBadSize);
    EXPECT_EQ(sample(11, 2, {-1, 0}, {0, 0}, line), StatusBadStep);
    EXPECT_EQ(sample(13, 2, {-1, 0}, {0, 0}, line), StatusMisalignedStep);
    EXPECT_EQ(sample(12, 2, {-1, 0}, {0, 0}, line), StatusOutOfRange);
    EXPECT_EQ(sample(12, 2, {0, 0}, {0, 2}, line), StatusOutOfRange);
    EXPECT_EQ(sample(12, 2, {2, 0}, {0, 0}, line), StatusOutOfRange);
}

}  // namespace
