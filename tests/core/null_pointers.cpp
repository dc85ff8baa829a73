#include <gtest/gtest.h>

#include "vemcv.h"

namespace {

template <class... Arguments>
Status withZeros(Status(VEMCV_CALL* function)(Arguments...)) {
    return function(Arguments{}...);
}

TEST(NullPointers, AreRefusedBeforeAnythingElse) {
#define EXPECT_REFUSED(function) EXPECT_EQ(withZeros(function), StatusNullPointer) << #function
    EXPECT_REFUSED(vemiAbsDiff_8u_C1R);
    EXPECT_REFUSED(vemiAbsDiffC_8u_C1R);
    EXPECT_REFUSED(vemiAdd_8u32f_C1IR);
    EXPECT_REFUSED(vemiAddWeighted_32f_C1R);
    EXPECT_REFUSED(vemiGradientColorToGray_8u_C3C1R);
    EXPECT_REFUSED(vemiUpdateMotionHistory_8u32f_C1IR);
    EXPECT_REFUSED(vemiErodeBorder_8u_C1R);
    EXPECT_REFUSED(vemiErodeBorder_1u_C1R);
    EXPECT_REFUSED(vemiErode_8u_C1R_L);
    EXPECT_REFUSED(vemiMorphOpenBorder_8u_C1R);
    EXPECT_REFUSED(vemiMorphGradient_8u_C1R_L);
    EXPECT_REFUSED(vemiMorphSetMode);
    EXPECT_REFUSED(vemiGrayErodeBorder_8u_C1R);
    EXPECT_REFUSED(vemiMorphReconstructErode_8u_C1IR);
    EXPECT_REFUSED(vemiFilterGaussianInit);
    EXPECT_REFUSED(vemiFilterGaussianBorder_8u_C1R);
    EXPECT_REFUSED(vemiFilterGaussian_8u_C1R);
    EXPECT_REFUSED(vemiFilterSeparableInit_16s);
    EXPECT_REFUSED(vemiFilterSeparable_8u_C1R);
    EXPECT_REFUSED(vemiFilterLaplacianBorder_32f_C1R);
    EXPECT_REFUSED(vemiFilterSobelCrossBorder_32f_C1R);
    EXPECT_REFUSED(vemiFilterRowBorderPipeline_16s_C1R);
    EXPECT_REFUSED(vemiFilterRowBorderPipeline_Low_16s_C1R);
    EXPECT_REFUSED(vemiFilterColumnPipeline_16s_C1R);
    EXPECT_REFUSED(vemiGenSobelKernel_16s);
    EXPECT_REFUSED(vemiCanny_16s8u_C1R);
    EXPECT_REFUSED(vemiCannyBorderGetSize);
    EXPECT_REFUSED(vemiEigenValsVecs_32f_C1R);
    EXPECT_REFUSED(vemiMinEigenValBorder_32f_C1R);
    EXPECT_REFUSED(vemiHarrisCorner_32f_C1R);
    EXPECT_REFUSED(vemiLineSuppression_8u_C1R);
    EXPECT_REFUSED(vemiFindPeaks3x3_32f_C1R);
    EXPECT_REFUSED(vemiFastN_8u_C1R);
    EXPECT_REFUSED(vemiFastN2DToVec_8u);
    EXPECT_REFUSED(vemiHoughLine_8u32f_C1R);
    EXPECT_REFUSED(vemiHoughLine_Region_8u32f_C1R);
    EXPECT_REFUSED(vemiHoughProbLine_8u32f_C1R);
    EXPECT_REFUSED(vemiMean_8u_C1MR);
    EXPECT_REFUSED(vemiMean_StdDev_8u_C1R);
    EXPECT_REFUSED(vemiMinMaxIndx_8u_C1R);
    EXPECT_REFUSED(vemiNorm_L1_8u_C1MR);
    EXPECT_REFUSED(vemiNormDiff_L2_8u_C1MR);
    EXPECT_REFUSED(vemiNormRel_Inf_8u_C1MR);
    EXPECT_REFUSED(vemiIntegral_32f_C1R);
    EXPECT_REFUSED(vemiTiltedIntegral_8u32f_C1R);
    EXPECT_REFUSED(vemiTiltedSqrIntegral_8u32f64f_C1R);
    EXPECT_REFUSED(vemiRectStdDev_32f_C1R);
    EXPECT_REFUSED(vemiHaarClassifierInit_32f);
    EXPECT_REFUSED(vemiApplyHaarClassifier_32f_C1R);
    EXPECT_REFUSED(vemiPyramidInit);
    EXPECT_REFUSED(vemiPyramidLayerDown_8u_C1R);
    EXPECT_REFUSED(vemiPyramidLayerUp_8u_C1R);
    EXPECT_REFUSED(vemiGetPyramidDownROI);
    EXPECT_REFUSED(vemiCopySubpix_8u_C1R);
    EXPECT_REFUSED(vemiCopySubpixIntersect_8u_C1R);
    EXPECT_REFUSED(vemiSampleLine_8u_C1R);
    EXPECT_REFUSED(vemiUndistortRadial_8u_C1R);
    EXPECT_REFUSED(vemiCreateMapCameraUndistort_32f_C1R);
    EXPECT_REFUSED(vemiFGMMForeground_8u_C3R);
    EXPECT_REFUSED(vemiFGMMBackground_8u_C3R);
    EXPECT_REFUSED(vemiOpticalFlowPyrLK_8u_C1R);
    EXPECT_REFUSED(vemiDistanceTransform_3x3_8u_C1R);
    EXPECT_REFUSED(vemiTrueDistanceTransform_8u32f_C1R);
    EXPECT_REFUSED(vemiFastMarching_8u32f_C1R);
    EXPECT_REFUSED(vemiInpaintInit_8u_C1R);
    EXPECT_REFUSED(vemiInpaint_8u_C1R);
    EXPECT_REFUSED(vemiFloodFill_4Con_8u_C1IR);
    EXPECT_REFUSED(vemiFloodFill_Range4Con_8u_C1IR);
    EXPECT_REFUSED(vemiFloodFill_Grad4Con_8u_C1IR);
    EXPECT_REFUSED(vemiLabelMarkers_8u_C1IR);
    EXPECT_REFUSED(vemiMarkSpeckles_8u_C1IR);
    EXPECT_REFUSED(vemiBoundSegments_8u_C1IR);
    EXPECT_REFUSED(vemiSegmentGradient_8u_C1IR);
    EXPECT_REFUSED(vemiSegmentWatershed_8u_C1IR);
}

}  // namespace
