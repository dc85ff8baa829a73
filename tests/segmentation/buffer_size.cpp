/*
 * Asks the buffer size functions of several segmentation routines about huge images and expects a
 * refusal with the output left untouched.
 */
#include <gtest/gtest.h>

#include "vemcv.h"

namespace {

// Too small a buffer with a good status would be overrun.
TEST(SegmentationBufferSize, IsRefusedWhereItsFormulaLeaves64Bits) {
    int32_t bytes = -1;
    // INT32_MAX squared, about 4.6e18, still fits a signed 64-bit integer, but three bytes per
    // pixel would not. 2^30 x 3 passes only the 32-bit limit.
    for (const ImageSize size : {ImageSize{1333886974, 1860359082}, {INT32_MAX, INT32_MAX}, {1 << 30, 3}}) {
        EXPECT_EQ(vemiFloodFillGetSize(size, &bytes), StatusSizeAboveLimit);
        EXPECT_EQ(vemiFloodFillGetSize_Grad(size, &bytes), StatusSizeAboveLimit);
        EXPECT_EQ(vemiLabelMarkersGetBufferSize_8u_C1R(size, &bytes), StatusSizeAboveLimit);
        EXPECT_EQ(vemiMarkSpecklesGetBufferSize(size, DataType8u, 1, &bytes), StatusSizeAboveLimit);
        EXPECT_EQ(vemiSegmentWatershedGetBufferSize_8u_C1R(size, &bytes), StatusSizeAboveLimit);
        EXPECT_EQ(vemiSegmentWatershedGetBufferSize_32f16u_C1R(size, &bytes), StatusSizeAboveLimit);
        EXPECT_EQ(vemiSegmentGradientGetBufferSize_8u_C1R(size, &bytes), StatusSizeAboveLimit);
    }
    // Still the initial value: a refused request writes no size.
    EXPECT_EQ(bytes, -1);
}

}  // namespace
