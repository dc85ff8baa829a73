/*
 * Grows numbered markers over small digit pictures and compares the labels, which are written in
 * place, with expected pictures. The first test asks for the buffer size, runs the one-channel
 * form, then runs the three-channel form on a fresh copy of the markers and expects the same
 * picture from both. The other tests cover markers without room to grow and the order in which bad
 * arguments are reported.
 */
#include <gtest/gtest.h>

#include "picture.h"

namespace {

constexpr int width = 10;
constexpr std::string_view values =
    "0000000000"
    "0123398750"
    "0113398850"
    "0223457990"
    "0123388770"
    "0133498660"
    "0000000000";
// Besides the digits, the fourth row holds a '.' that spreads like a digit and a '#' that stays in
// place in each expected picture.
constexpr std::string_view markers =
    "0000000000"
    "0100000020"
    "0000000000"
    "0000.00#00"
    "0000000000"
    "0300000000"
    "0000000000";

TEST(SegmentGradient, GrowsAlongTheSmallestDifferences) {
    const struct {
        int norm, flag;
        std::string_view expected;
    } cases[] = {
        {DistanceNormInf, 0, "###########11112222##11112222##331...#2##3311....##3111....###########"},
        {DistanceNormL1, 0, "###########11..2222##11..2222##33...2#2##33..2222##3...2222###########"},
        {DistanceNormL1, 64, "###########11..2222##11..2222##.....2#2##33..2222##3...2222###########"},
        {DistanceNormInf, 128, "###########1111.222##1111.222##..1...#2##3.11....##3.11....###########"},
    };
    for (const auto& c : cases) {
        const Picture<uint8_t> src(values, width), labels(markers, width), sameLabels(markers, width);
        const GuardedImage<uint8_t> colours(width, src.size.height, 3);
        for (int i = 0; i < width * src.size.height; ++i) {
            const int x = i % width, y = i / width;
            // A constant channel differs by 0, so channel 1 alone sets the largest difference: 9
            // beside 5 gives 0, 4 and 4 - 2 = 2.
            colours.at(x, y, 0) = 7;
            colours.at(x, y, 1) = src.at(x, y);
            colours.at(x, y, 2) = src.at(x, y) / 2;  // never differs more than the second channel
        }
        int32_t bytes;
        EXPECT_EQ(vemiSegmentGradientGetBufferSize_8u_C1R(src.size, &bytes), StatusOk);
        // The picture has 10 x 7 = 70 pixels, so this is 910 + 103 = 1013 bytes.
        EXPECT_EQ(bytes, 13 * 70 + 103);
        const GuardedBuffer buffer(bytes, 1);
        EXPECT_EQ(vemiSegmentGradient_8u_C1IR(src.data(), src.step(), labels.data(), labels.step(), src.size, c.norm,
                                              c.flag, buffer.data()),
                  StatusOk);
        EXPECT_EQ(labels.text(), c.expected) << "norm " << c.norm << ", flag " << c.flag;
        // The call above has overwritten labels, hence the second copy. The buffer still holds
        // what that call left in it, which must not matter.
        EXPECT_EQ(vemiSegmentGradient_8u_C3IR(colours.data(), colours.step(), sameLabels.data(), sameLabels.step(),
                                              src.size, c.norm, c.flag, buffer.data()),
                  StatusOk);
        EXPECT_EQ(sameLabels.text(), c.expected);
    }
}

TEST(SegmentGradient, LeavesMarkersThatCannotGrow) {
    uint8_t buffer[1000];
    for (const std::string_view untouched : {"120000000000", "111102220333", "000000000012"}) {
        const Picture<uint8_t> src(untouched, 4), labels(untouched, 4);
        // With two rows, each pixel lies on the outer edge. The labels must come back as they
        // were, without the '#' frame of the test above.
        const ImageSize size = {4, untouched[4] == '0' ? 2 : 3};
        EXPECT_EQ(vemiSegmentGradient_8u_C1IR(src.data(), src.step(), labels.data(), labels.step(), size,
                                              DistanceNormInf, 0, buffer),
                  StatusOk);
        EXPECT_EQ(labels.text(), untouched);
    }
}

TEST(SegmentGradient, ChecksArgumentsInOrder) {
    uint8_t image[30] = {}, buffer[200];
    // Each call mends the fault reported before it and keeps the later ones. Two pixels of three
    // channels need a source step of 6, and their labels a step of 2.
    EXPECT_EQ(vemiSegmentGradient_8u_C3IR(image, 1, image, 1, {0, 1}, 2, 0, nullptr), StatusNullPointer);
    EXPECT_EQ(vemiSegmentGradient_8u_C3IR(image, 1, image, 1, {0, 1}, 2, 0, buffer), StatusBadSize);
    EXPECT_EQ(vemiSegmentGradient_8u_C3IR(image, 5, image, 2, {2, 1}, 2, 0, buffer), StatusBadStep);
    EXPECT_EQ(vemiSegmentGradient_8u_C3IR(image, 6, image, 1, {2, 1}, 2, 0, buffer), StatusBadStep);
    EXPECT_EQ(vemiSegmentGradient_8u_C3IR(image, 6, image, 2, {2, 1}, 2, 0, buffer), StatusBadArgument);
    int32_t bytes;
    // These are 2^28 pixels; at the 13 bytes a pixel expected above they would need more than an
    // int32_t holds.
    EXPECT_EQ(vemiSegmentGradientGetBufferSize_8u_C3R({1 << 14, 1 << 14}, &bytes), StatusSizeAboveLimit);
}

}  // namespace
