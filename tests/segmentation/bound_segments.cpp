/*
 * Checks the in-place drawing of zero-valued borders between labelled segments, for bytes and
 * 16-bit words, and the order of argument checks. Label maps are written as digit strings through
 * Picture, which also reports writes outside the image.
 */
#include <gtest/gtest.h>

#include "picture.h"

namespace {

// A pixel becomes 0 if a neighbour above or to the left has another label that is still nonzero.
// With L1, "21" over "11" gives "20" over "01": both neighbours of the last 1 are already 0. The
// infinity norm also looks at the upper diagonals, sees the 2 and clears it.
TEST(BoundSegments, DrawsOnTheLowerAndRightSide) {
    const struct {
        int width, norm;
        std::string_view labels, expected;
    } cases[] = {
        {6, DistanceNormL1, "112222112222333344", "110222110222003000"},
        {6, DistanceNormInf, "112222112222333344", "110222110222000000"},
        {2, DistanceNormL1, "2111", "2001"},
        {2, DistanceNormInf, "2111", "2000"},
        {5, DistanceNormInf, "1111111211111110011022022", "1111111011111110011020000"},
        {1, DistanceNormInf, "11223", "11020"},
    };
    for (const auto& c : cases) {
        const Picture<uint8_t> bytes(c.labels, c.width);
        const Picture<uint16_t> words(c.labels, c.width);
        EXPECT_EQ(vemiBoundSegments_8u_C1IR(bytes.data(), bytes.step(), bytes.size, 0, c.norm), StatusOk);
        EXPECT_EQ(bytes.text(), c.expected);
        EXPECT_EQ(vemiBoundSegments_16u_C1IR(words.data(), words.step(), words.size, 0, c.norm), StatusOk);
        EXPECT_EQ(words.text(), c.expected);
    }
}

// Each call cures one fault and leaves the later ones in place, so the status shows which check
// comes first.
TEST(BoundSegments, ChecksArgumentsInOrder) {
    uint16_t labels[4] = {};
    EXPECT_EQ(vemiBoundSegments_16u_C1IR(nullptr, 1, {0, 1}, 0, 2), StatusNullPointer);
    EXPECT_EQ(vemiBoundSegments_16u_C1IR(labels, 1, {0, 1}, 0, 2), StatusBadSize);
    EXPECT_EQ(vemiBoundSegments_16u_C1IR(labels, 3, {2, 1}, 0, 2), StatusBadStep);
    EXPECT_EQ(vemiBoundSegments_16u_C1IR(labels, 5, {2, 1}, 0, 2), StatusMisalignedStep);
    EXPECT_EQ(vemiBoundSegments_16u_C1IR(labels, 4, {2, 1}, 0, 2), StatusBadArgument);
}

}  // namespace
