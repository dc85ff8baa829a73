#include <gtest/gtest.h>

#include "picture.h"

namespace {

constexpr int width = 6;
constexpr std::string_view markers =
    "120030"
    "001003"
    "900000"
    "909990";

TEST(LabelMarkers, CountsComponentsAndStartsLabelsAnew) {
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
        EXPECT_EQ(source.text(), markers);
    }
}

TEST(LabelMarkers, TakesLabelsBelowTheHighestValue) {
    uint8_t image = 1, buffer[100];
    int32_t count;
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

}  // namespace
