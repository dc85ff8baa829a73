/*
 * Zeroes feature pixels around which the gradients point mainly along one direction and copies the
 * rest to the destination. Once the arguments pass, a covariance object working in the caller's
 * buffer hands over runs of gradient product sums, and each run is combined with the matching
 * stretch of the feature row. The size query simply forwards to the covariance code.
 */
#include "features/covariance.h"

VEMCV_STATUS vemiLineSuppression_8u_C1R(const uint8_t* pSrc, int32_t srcStep, const uint8_t* pFeature,
                                        int32_t featureStep, uint8_t* pDst, int32_t dstStep, ImageSize roiSize,
                                        int32_t filterType, int32_t filterMask, int32_t avgWndSize, float threshold,
                                        int32_t borderType, uint8_t borderValue, uint8_t* pBuffer) {
    const bool mirrored = borderType != BorderInMemory && (borderType & 0xF) == BorderMirror;
    if (Status status =
            firstOf({nonNull(pSrc, pDst, pFeature, pBuffer), positive(roiSize), knownGradient(filterType, filterMask),
                     filterBorder(borderType), failIf(mirrored, StatusBadBorder), failIf(avgWndSize < 1, StatusBadSize),
                     failIf(srcStep < 1 || featureStep < 0 || dstStep < 0, StatusBadStep),
                     failIf(pFeature == pDst, StatusInPlaceNotSupported)})) {
        return status;
    }
    const Image<const uint8_t> features{pFeature, featureStep};
    const Image<uint8_t> dst{pDst, dstStep};
    const Covariance<uint8_t> covariance{{pSrc, srcStep}, roiSize,    filterType,  filterMask,
                                         avgWndSize,      borderType, borderValue, pBuffer};
    covariance.forEachRow([&](int x, int y, int count, const float* xx, const float* xy, const float* yy) {
        // Compares squared trace over determinant with the threshold without dividing, so a zero
        // determinant needs no special case. With threshold 10, sums 2, 0, 2 give 16 against 40
        // and keep the feature; 4, 0, 0 give 16 against 0 and clear it.
        const auto keepCorner = [=](float a, float c, float b, uint8_t feature) {
            return (a + b) * (a + b) > (a * b - c * c) * threshold ? 0 : feature;
        };
        mapRow(count, keepCorner, dst.row(y) + x, xx, xy, yy, features.row(y) + x);
    });
    return StatusOk;
}

VEMCV_STATUS vemiLineSuppressionGetBufferSize(ImageSize roiSize, int32_t filterMask, int32_t avgWndSize,
                                              int32_t dataType, int32_t numChannels, int32_t* pBufferSize) {
    return covarianceBufferSize(roiSize, filterMask, avgWndSize, dataType, numChannels, pBufferSize);
}
