/*
 * Checks a filter that copies feature values but sets to 0 those lying on a line, judged by the
 * covariance of the source gradients around each pixel. The first test recomputes that covariance
 * through the reference region and applies the same rule to the features. The second passes
 * several faults in one call to pin down which is reported first.
 */
#include <gtest/gtest.h>

#include <cmath>

#include "covariance_reference.h"
#include "vemcv.h"

namespace {

TEST(LineSuppression, KeepsWhatIsNoLine) {
    const ImageSize size = {37, 23};
    for (int border : {0x01, 0x56, 0xF0}) {
        const Region<uint8_t> region(size, border, 3, 3, 20);
        for (int y = 0; y < 23; ++y) {
            for (int x = 0; x < 20; ++x) region.image.at(x, y) = y > 12 ? 200 : 10;  // an edge, flat on both sides
        }
        const GuardedImage<uint8_t> features(37, 23), dst(37, 23);
        features.randomize(1, 1, 255);
        int32_t bytes = 0;
        ASSERT_EQ(vemiLineSuppressionGetBufferSize(size, MaskSize3x3, 5, DataType8u, 1, &bytes), StatusOk);
        const GuardedBuffer work(bytes, 5);
        // With a = b and c = 0 the squared trace is 4 times the determinant, the lowest ratio
        // there is. A threshold of 4.5 thus keeps a pixel only if its gradients vary about equally
        // in both directions, or not at all.
        const float threshold = 4.5;
        ASSERT_EQ(vemiLineSuppression_8u_C1R(region.data(), region.image.step(), features.data(), features.step(),
                                             dst.data(), dst.step(), size, DerivFilterSobel, MaskSize3x3, 5, threshold,
                                             border, region.value, work.data()),
                  StatusOk);
        EXPECT_TRUE(dst.paddingIntact());
        int kept = 0;
        for (int y = 0; y < size.height; ++y) {
            for (int x = 0; x < size.width; ++x) {
                const auto [a, c, b] = region.covariance(x, y, 5, sobel3, border);
                const double trace = (a + b) * (a + b), excess = trace - threshold * (a * b - c * c);
                // A flat pixel has an excess of exactly 0 and is kept, so it must still be
                // compared; only near ties are skipped.
                if (excess != 0 && std::abs(excess) < 1e-5 * trace) continue;  // rounding decides
                EXPECT_EQ(dst.at(x, y), excess > 0 ? 0 : features.at(x, y)) << x << ", " << y << " border " << border;
                kept += excess <= 0;
            }
        }
        EXPECT_GT(kept, 100);
        EXPECT_LT(kept, 700);
    }
}

TEST(LineSuppression, ChecksItsArgumentsInOrder) {
    uint8_t src[4] = {}, feature[4] = {9}, dst[4], work[4000];
    const auto call = [&](int srcStep, int step, int width, int type, int border, int side, uint8_t* to) {
        return vemiLineSuppression_8u_C1R(src, srcStep, feature, step, to, 4, {width, 1}, type, 33, side, 1, border, 0,
                                          work);
    };
    // Each call mends the fault reported before it and leaves later ones in, so a changed order of
    // checks shows up as another status.
    EXPECT_EQ(call(4, -1, 0, 3, 3, 0, nullptr), StatusNullPointer);
    EXPECT_EQ(call(4, -1, 0, 3, 3, 0, feature), StatusBadSize);
    EXPECT_EQ(call(4, -1, 1, 3, 3, 0, feature), StatusBadFilterKind);
    // The value 0xF3 is refused here, although the lowpass filter in fixed_mask.cpp takes it.
    for (int border : {0x03, 0xF3, 0x20, 0x101}) {
        EXPECT_EQ(call(4, -1, 1, 2, border, 0, feature), StatusBadBorder) << border;
    }
    EXPECT_EQ(call(4, -1, 1, 2, 1, 0, feature), StatusBadSize);
    EXPECT_EQ(call(4, -1, 1, 2, 1, 1, feature), StatusBadStep);
    EXPECT_EQ(call(0, 0, 1, 2, 1, 1, feature), StatusBadStep);
    EXPECT_EQ(call(4, 0, 1, 2, 1, 1, feature), StatusInPlaceNotSupported);
    EXPECT_EQ(call(4, 0, 1, 2, 1, 1, dst), StatusOk);
    EXPECT_EQ(dst[0], 9);
}

}  // namespace
