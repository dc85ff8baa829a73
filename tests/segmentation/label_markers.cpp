/*
 * Checks the labelling of connected nonzero pixels, in place for bytes and words and from bytes
 * into 32-bit labels. One test uses a small picture with known labels, another compares generated
 * images with labels made by repeated flood fills. The others fix the accepted label range and the
 * step checks. The in-place calls destroy their input, so each variant gets its own copy.
 */
#include <gtest/gtest.h>

#include "picture.h"

namespace {

constexpr int width = 6;
// Nonzero values need not be equal to belong together: the 1 and 2 at the start form one
// component. The 2 touches the 1 below it only diagonally, so the norm decides whether that pixel
// joins.
constexpr std::string_view markers =
    "120030"
    "001003"
    "900000"
    "909990";

TEST(LabelMarkers, CountsComponentsAndStartsLabelsAnew) {
    // Labels follow the order in which components are first met, row by row, and start again at
    // minLabel after maxLabel. Four components with labels 2 to 3 get 2, 3, 2, 3, and the count
    // stays 4. With 5 to 5 all share one label.
    const struct {
        int norm, minLabel, maxLabel, count;
        std::string_view expected;
    } cases[] = {
        {DistanceNormL1, 1, 9, 6, "110020003004500000506660"},
        {DistanceNormInf, 2, 3, 4, "220030002003200000203330"},
        {DistanceNormInf, 5, 5, 4, "550050005005500000505550"},
    };
    const ImageSize size = {width, 4};
    int32_t bytes;
    vemiLabelMarkersGetBufferSize_8u_C1R(size, &bytes);
    // One buffer, sized by the 8-bit query, serves all three variants in turn.
    const GuardedBuffer buffer(bytes);
    for (const auto& c : cases) {
        const Picture<uint8_t> bytesImage(markers, width), source(markers, width);
        const Picture<uint16_t> words(markers, width);
        const Picture<int32_t> labels(markers, width);
        int32_t count = 0;
        EXPECT_EQ(vemiLabelMarkers_8u_C1IR(bytesImage.data(), bytesImage.step(), size, c.minLabel, c.maxLabel, c.norm,
                                           &count, buffer.data()),
                  StatusOk);
        EXPECT_EQ(bytesImage.text(), c.expected);
        EXPECT_EQ(count, c.count);
        EXPECT_EQ(vemiLabelMarkers_16u_C1IR(words.data(), words.step(), size, c.minLabel, c.maxLabel, c.norm, &count,
                                            buffer.data()),
                  StatusOk);
        EXPECT_EQ(words.text(), c.expected);
        EXPECT_EQ(vemiLabelMarkers_8u32s_C1R(source.data(), source.step(), labels.data(), labels.step(), size,
                                             c.minLabel, c.maxLabel, c.norm, &count, buffer.data()),
                  StatusOk);
        EXPECT_EQ(labels.text(), c.expected);
        // The variant with a separate destination must leave its source as it was.
        EXPECT_EQ(source.text(), markers);
    }
}

// The same labels as by filling one component after the other.
TEST(LabelMarkers, FindsWhateverIsConnected) {
    for (const ImageSize size : {ImageSize{1, 50}, {95, 1}, {31, 20}, {32, 20}, {33, 20}, {64, 9}, {101, 40}}) {
        for (const int norm : {DistanceNormL1, DistanceNormInf}) {
            SCOPED_TRACE(testing::Message() << size.width << "x" << size.height << ", norm " << norm);
            const GuardedImage<uint8_t> markers(size.width, size.height, 1, {.padding = 3});
            const GuardedImage<uint16_t> words(size.width, size.height, 1, {.gap = 1});
            const GuardedImage<int32_t> labels(size.width, size.height), expected(size.width, size.height);
            markers.randomize(size.width, 0, norm == DistanceNormL1 ? 2 : 1);
            for (int i = 0; i < size.width * size.height; ++i) {
                const int x = i % size.width, y = i / size.width;
                // The value moves to the high byte and the low byte is 0, so a test of the low
                // byte alone would take every marker for background.
                words.at(x, y) = markers.at(x, y) << 8;
                // -1 stands for a marker that has no label yet. It can't clash with the labels,
                // which count up from 1.
                expected.at(x, y) = markers.at(x, y) ? -1 : 0;
            }
            int32_t bytes, count, wordCount, expectedCount = 0;
            vemiLabelMarkersGetBufferSize_8u32s_C1R(size, &bytes);
            const GuardedBuffer buffer(bytes, 1);
            const auto fill = norm == DistanceNormL1 ? vemiFloodFill_4Con_32s_C1IR : vemiFloodFill_8Con_32s_C1IR;
            for (int i = 0; i < size.width * size.height; ++i) {
                const ImagePoint seed = {i % size.width, i / size.width};
                FloodFillRegion region;
                // Skips background and pixels that an earlier fill has reached. What remains is
                // the first pixel of a new component in row order, so the numbers match those of
                // the labelling and not just the shapes.
                if (expected.at(seed.x, seed.y) != -1) continue;
                fill(expected.data(), expected.step(), size, seed, ++expectedCount, &region, buffer.data());
            }
            // The largest image has 101 * 40 = 4040 pixels, so 10000 labels can't run out and no
            // label is used twice.
            EXPECT_EQ(vemiLabelMarkers_8u32s_C1R(markers.data(), markers.step(), labels.data(), labels.step(), size, 1,
                                                 10000, norm, &count, buffer.data()),
                      StatusOk);
            EXPECT_EQ(
                vemiLabelMarkers_16u_C1IR(words.data(), words.step(), size, 1, 10000, norm, &wordCount, buffer.data()),
                StatusOk);
            EXPECT_EQ(count, expectedCount);
            EXPECT_EQ(wordCount, expectedCount);
            EXPECT_EQ(labels.values(), expected.values());
            // Widened to 32 bits, so that the words compare directly with the expected labels.
            const std::vector<uint16_t> wordLabels = words.values();
            EXPECT_EQ(std::vector<int32_t>(wordLabels.begin(), wordLabels.end()), expected.values());
            EXPECT_TRUE(labels.paddingIntact() && words.paddingIntact());
        }
    }
}

TEST(LabelMarkers, TakesLabelsBelowTheHighestValue) {
    uint8_t image = 1, buffer[100];
    int32_t count;
    // 0 is refused as the lowest label, since it marks background, and so is 255, the highest byte
    // value; 254 is the last one accepted. A range that runs backwards and an unknown norm give
    // the same status.
    const struct {
        int minLabel, maxLabel, norm;
        Status expected;
    } cases[] = {
        {0, 9, 1, StatusBadArgument}, {1, 255, 1, StatusBadArgument}, {3, 2, 1, StatusBadArgument},
        {1, 9, 2, StatusBadArgument}, {1, 254, 1, StatusOk},
    };
    for (const auto& c : cases) {
        EXPECT_EQ(vemiLabelMarkers_8u_C1IR(&image, 1, {1, 1}, c.minLabel, c.maxLabel, c.norm, &count, buffer),
                  c.expected);
    }
}

// Two words need a step of 4 bytes and two 32-bit labels need 8. Steps below that are too short; 5
// and 9 are long enough but not multiples of the element size.
TEST(LabelMarkers, ChecksTheSteps) {
    uint8_t src[8] = {}, buffer[100];
    uint16_t words[4] = {};
    int32_t labels[4] = {}, count;
    const auto inPlace = [&](int step) {
        return vemiLabelMarkers_16u_C1IR(words, step, {2, 1}, 1, 9, DistanceNormL1, &count, buffer);
    };
    const auto apart = [&](int srcStep, int dstStep) {
        return vemiLabelMarkers_8u32s_C1R(src, srcStep, labels, dstStep, {2, 1}, 1, 9, DistanceNormL1, &count, buffer);
    };
    EXPECT_EQ(inPlace(3), StatusBadStep);
    EXPECT_EQ(inPlace(5), StatusMisalignedStep);
    EXPECT_EQ(apart(1, 8), StatusBadStep);
    EXPECT_EQ(apart(2, 7), StatusBadStep);
    EXPECT_EQ(apart(2, 9), StatusMisalignedStep);
}

}  // namespace
