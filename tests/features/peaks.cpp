/*
 * Checks a search for local extremes in 3x3 neighbourhoods, where positive pixels count as maxima,
 * negative ones as minima, and the magnitude has to exceed a threshold. All tests but the last go
 * through one helper, which sizes the scratch buffer, runs the search and turns the points into a
 * string, so that an expectation fixes both their coordinates and their order. The last test calls
 * the functions directly, because it needs calls that fail.
 */
#include <gtest/gtest.h>

#include <cmath>
#include <string>
#include <vector>

#include "support/guarded.h"
#include "vemcv.h"

namespace {

struct Options {
    int norm = DistanceNormInf, border = 1, room = 100;
};

// "x,y x,y ..."
template <class T>
std::string peaks(Status(VEMCV_CALL* find)(const T*, int32_t, ImageSize, T, ImagePoint*, int32_t, int32_t*, int32_t,
                                           int32_t, uint8_t*),
                  int width, const std::vector<T>& pixels, T threshold, Options options = {}) {
    const int height = pixels.size() / width;
    const GuardedImage<T> image(width, height, 1, {.gap = 1});
    for (size_t i = 0; i < pixels.size(); ++i) image.at(i % width, i / width) = pixels[i];
    // Each point is read back as two int32 values, x before y, and there is space for exactly
    // `room` points.
    const GuardedImage<int32_t> points(2 * options.room, 1);
    int32_t count = -1, bytes = 0;
    EXPECT_EQ(vemiFindPeaks3x3GetBufferSize_32f_C1R(width, &bytes), StatusOk);
    const GuardedBuffer work(bytes, 3);
    EXPECT_EQ(find(image.data(), image.step(), {width, height}, threshold, reinterpret_cast<ImagePoint*>(points.data()),
                   options.room, &count, options.norm, options.border, work.data()),
              StatusOk);
    std::string all;
    for (int i = 0; i < count; ++i) {
        all += std::to_string(points.at(2 * i, 0)) + "," + std::to_string(points.at(2 * i + 1, 0)) + " ";
    }
    return all;
}

TEST(FindPeaks3x3, ListsExtremesAboveTheThreshold) {
    const std::vector<int32_t> pixels = {9, 9, 9,  9, 9, 9, 9,  //
                                         9, 5, 0,  0, 0, 7, 9,  //
                                         9, 0, 6,  0, 0, 7, 9,  //
                                         0, 0, 0,  0, 0, 0, 0,  //
                                         0, 0, -8, 3, 0, 0, 0,  //
                                         0, 0, 0,  0, 0, 0, 0};
    const auto find = vemiFindPeaks3x3_32s_C1R;
    EXPECT_EQ(peaks(find, 7, pixels, 2), "2,2 2,4 3,4 ") << "negative pixels are minima";
    // The threshold is strict: the 3 at 3,4 passes a threshold of 2 but not one of 3.
    EXPECT_EQ(peaks(find, 7, pixels, 3), "2,2 2,4 ");
    EXPECT_EQ(peaks(find, 7, pixels, 2, {.norm = DistanceNormL1}), "2,2 2,4 3,4 ");
    // Two pixels off each side of the 7x6 image leave columns 2 to 4 and rows 2 to 3, so both
    // extremes in row 4 drop out.
    EXPECT_EQ(peaks(find, 7, pixels, 2, {.border = 2}), "2,2 ");
    EXPECT_EQ(peaks(find, 7, pixels, 2, {.room = 2}), "2,2 2,4 ") << "the first ones";
    // Three rows from the top and three from the bottom use up all 6, which still is a valid call.
    EXPECT_EQ(peaks(find, 7, pixels, 2, {.border = 3}), "") << "nothing is left to test";
    std::vector<int32_t> wide(3 * 80);
    wide[80 + 70] = 9;
    EXPECT_EQ(peaks(find, 80, wide, 2), "70,1 ");
}

TEST(FindPeaks3x3, IgnoresDiagonalsInTheL1Norm) {
    const std::vector<float> pixels = {9, 0, 0,  //
                                       0, 5, 0,  //
                                       0, 0, 0};
    // The 9 touches the 5 only at a corner: it rules the 5 out when all eight neighbours count,
    // but not when only the four beside it do.
    EXPECT_EQ(peaks(vemiFindPeaks3x3_32f_C1R, 3, pixels, 1.0f), "");
    EXPECT_EQ(peaks(vemiFindPeaks3x3_32f_C1R, 3, pixels, 1.0f, {.norm = DistanceNormL1}), "1,1 ");
}

TEST(FindPeaks3x3, TakesEveryPixelOfAPlateau) {
    EXPECT_EQ(peaks(vemiFindPeaks3x3_32f_C1R, 5, std::vector<float>(15, 2), 1.0f), "1,1 2,1 3,1 ");
    // A threshold of -1 lets even a magnitude of 0 pass.
    EXPECT_EQ(peaks(vemiFindPeaks3x3_32s_C1R, 5, std::vector<int32_t>(15, 0), -1), "1,1 2,1 3,1 ");
    EXPECT_EQ(peaks(vemiFindPeaks3x3_32s_C1R, 3, std::vector<int32_t>(9, INT32_MIN), -1), "") << "has no magnitude";
    // Two values closer than the smallest normal float are one height.
    EXPECT_EQ(peaks(vemiFindPeaks3x3_32f_C1R, 4, {0, 0, 0, 0, 0, 1e-38f, 1.05e-38f, 0, 0, 0, 0, 0}, 0.0f), "1,1 2,1 ");
}

TEST(FindPeaks3x3, FindsNoInfinities) {
    EXPECT_EQ(peaks(vemiFindPeaks3x3_32f_C1R, 3, {0, 0, 0, 0, INFINITY, 0, 0, 0, 0}, 1.0f), "");
    // Pixels are compared in pairs from the left: whether a NaN hides its neighbour depends on the side.
    std::vector<float> row(18, 0);
    // In rows of six, index 7 is column 1 of the middle row, so the pairs are columns 1 and 2,
    // then 3 and 4. The 5 is the first of its pair here and the second once it moves to index 8.
    row[7] = 5;
    row[8] = NAN;
    EXPECT_EQ(peaks(vemiFindPeaks3x3_32f_C1R, 6, row, 1.0f), "1,1 ") << "on the right of the first of a pair";
    row[8] = 5;
    row[9] = NAN;
    row[7] = 0;
    EXPECT_EQ(peaks(vemiFindPeaks3x3_32f_C1R, 6, row, 1.0f), "") << "on the right of the second";
}

TEST(FindPeaks3x3, ChecksItsArgumentsInOrder) {
    float src[25] = {};
    ImagePoint peak;
    int32_t count = 7, bytes = 0;
    uint8_t work[400];
    const auto find = [&](int step, int width, int room, int border, int norm) {
        return vemiFindPeaks3x3_32f_C1R(src, step, {width, 5}, 0, &peak, room, &count, norm, border, work);
    };
    EXPECT_EQ(vemiFindPeaks3x3_32f_C1R(src, 0, {0, 0}, 0, &peak, 0, nullptr, 9, 0, work), StatusNullPointer);
    EXPECT_EQ(find(0, 0, 1, 1, 9), StatusBadSize);
    EXPECT_EQ(find(0, 5, 0, 1, 9), StatusBadSize);
    EXPECT_EQ(find(0, 5, 1, 0, 9), StatusBadSize);
    EXPECT_EQ(find(0, 3, 1, 2, 9), StatusBadSize) << "more border than columns";
    EXPECT_EQ(find(0, 7, 1, 3, 9), StatusBadSize) << "more border than rows";
    // A row of 5 floats takes 20 bytes: 18 is too short, while 22 is long enough but no multiple
    // of 4.
    EXPECT_EQ(find(18, 5, 1, 2, 9), StatusBadStep);
    EXPECT_EQ(find(22, 5, 1, 2, 9), StatusMisalignedStep);
    EXPECT_EQ(find(20, 5, 1, 2, 2), StatusBadArgument);
    EXPECT_EQ(count, 7) << "untouched by failures";
    EXPECT_EQ(find(20, 5, 1, 2, 1), StatusOk);
    // A border of 2 leaves one pixel of the 5x5 image, and its 0 does not exceed the threshold of
    // 0.
    EXPECT_EQ(count, 0);

    EXPECT_EQ(vemiFindPeaks3x3GetBufferSize_32s_C1R(2, &bytes), StatusOk);
    EXPECT_EQ(bytes, 160);
    EXPECT_EQ(vemiFindPeaks3x3GetBufferSize_32s_C1R(3, &bytes), StatusOk);
    EXPECT_EQ(bytes, 288);
    EXPECT_EQ(vemiFindPeaks3x3GetBufferSize_32s_C1R(0, &bytes), StatusBadSize);
    EXPECT_EQ(vemiFindPeaks3x3GetBufferSize_32s_C1R(INT32_MAX, &bytes), StatusSizeAboveLimit);
}

}  // namespace
