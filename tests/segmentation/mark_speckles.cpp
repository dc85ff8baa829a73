/*
 * Checks the painting of small regions, whose neighbouring pixels differ by at most a given step,
 * with a chosen value. One template runs the same digit picture through four pixel types; further
 * tests cover differences that never qualify and the order of argument checks.
 */
#include <gtest/gtest.h>

#include "picture.h"

namespace {

constexpr int width = 6;
constexpr std::string_view image =
    "123456"
    "990007"
    "111408"
    "119448";

template <class T>
void expectMarked(Status(VEMCV_CALL* function)(T*, int32_t, ImageSize, T, int32_t, T, int32_t, uint8_t*),
                  DataTypeCode type) {
    const struct {
        int speckle, maxSize, maxStep;
        // With size 3 and step 1, the pair of 9s, the single 9 and the three 4s vanish, while the
        // five 1s stay. At size 2 the 4s survive. With step 0 only equal pixels join, so each
        // pixel of the ramp's first row is a speckle of one.
        std::string_view expected;
    } cases[] = {
        {0, 3, 1, "123456000007111008110008"},  // the ramp of nine goes down the right side
        {0, 2, 1, "123456000007111408110448"}, {0, 0, 1, image},
        {7, 1, 0, "777777990007111408117448"}, {9, 4, 9, "123456990007111408119448"},
    };
    int32_t bytes;
    EXPECT_EQ(vemiMarkSpecklesGetBufferSize({width, 4}, type, 1, &bytes), StatusOk);
    // 13 bytes for each of the 24 pixels plus 64, whatever the pixel type.
    EXPECT_EQ(bytes, 13 * 24 + 64);
    const GuardedBuffer buffer(bytes, 1);
    for (const auto& c : cases) {
        const Picture<T> pixels(image, width);
        EXPECT_EQ(function(pixels.data(), pixels.step(), {width, 4}, c.speckle, c.maxSize, c.maxStep, DistanceNormL1,
                           buffer.data()),
                  StatusOk);
        EXPECT_EQ(pixels.text(), c.expected) << "speckles of " << c.maxSize << ", steps of " << c.maxStep;
    }
}

TEST(MarkSpeckles, PaintsSmallRegionsOfSmallSteps) {
    expectMarked<uint8_t>(vemiMarkSpeckles_8u_C1IR, DataType8u);
    expectMarked<uint16_t>(vemiMarkSpeckles_16u_C1IR, DataType16u);
    expectMarked<int16_t>(vemiMarkSpeckles_16s_C1IR, DataType16s);
    expectMarked<float>(vemiMarkSpeckles_32f_C1IR, DataType32f);
}

TEST(MarkSpeckles, KeepsValuesApartThatHaveNoDifference) {
    float row[] = {1, NAN, 1, 1};
    int16_t alike[] = {5, 5, 5};
    uint8_t buffer[200];
    // No difference to NaN is within the step, so it parts the first 1 from the other two. Both
    // single pixels are painted, the pair is larger than 1 and stays.
    vemiMarkSpeckles_32f_C1IR(row, 16, {4, 1}, 8, 1, 100, DistanceNormL1, buffer);
    EXPECT_EQ(std::vector(row, row + 4), (std::vector<float>{8, 8, 1, 1}));
    // Even equal pixels differ by 0, which exceeds a step of -1, so each stands alone.
    vemiMarkSpeckles_16s_C1IR(alike, 6, {3, 1}, -1, 1, -1, DistanceNormL1, buffer);
    EXPECT_EQ(std::vector(alike, alike + 3), (std::vector<int16_t>{-1, -1, -1}));
}

TEST(MarkSpeckles, ChecksArgumentsInOrder) {
    uint8_t pixel = 1, buffer[100];
    EXPECT_EQ(vemiMarkSpeckles_8u_C1IR(&pixel, 1, {0, 1}, 0, 1, 1, DistanceNormInf, nullptr), StatusNullPointer);
    EXPECT_EQ(vemiMarkSpeckles_8u_C1IR(&pixel, 1, {0, 1}, 0, 1, 1, DistanceNormInf, buffer), StatusBadSize);
    EXPECT_EQ(vemiMarkSpeckles_8u_C1IR(&pixel, 1, {1, 1}, 0, 1, 1, DistanceNormInf, buffer), StatusBadNorm);
    int32_t bytes;
    EXPECT_EQ(vemiMarkSpecklesGetBufferSize({1, 1}, DataType32s, 3, &bytes), StatusBadDataType);
    EXPECT_EQ(vemiMarkSpecklesGetBufferSize({1, 1}, DataType8u, 3, &bytes), StatusUnsupportedChannelCount);
    // 2^28 pixels at 13 bytes are about 3.5e9, beyond a 32-bit size.
    EXPECT_EQ(vemiMarkSpecklesGetBufferSize({1 << 14, 1 << 14}, DataType8u, 1, &bytes), StatusSizeAboveLimit);
}

}  // namespace
