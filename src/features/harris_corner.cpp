/*
 * Computes the Harris measure of each pixel, the determinant of the gradient covariance minus k
 * times its squared trace, for float and 8-bit images. The exported functions check their
 * arguments through harrisCorner(), which leaves derivatives and averaging to Covariance and
 * receives its rows piece by piece in a callback. That callback writes straight to the
 * destination, so the caller's buffer only serves the covariance.
 */
#include "features/covariance.h"

namespace {

template <class Src>
Status harrisCorner(const Src* pSrc, int32_t srcStep, float* pDst, int32_t dstStep, ImageSize size,
                    DerivFilterType filter, MaskSizeCode mask, int side, float k, float scale, BorderType border,
                    Src value, uint8_t* pBuffer) {
    const bool inPlace = static_cast<const void*>(pSrc) == pDst && std::is_same_v<Src, float>;
    if (Status status = firstOf({nonNull(pSrc, pDst, pBuffer), positive(size), wholeElements<Src>(srcStep),
                                 wholeElements<float>(dstStep), knownGradient(filter, mask), filterBorder(border),
                                 failIf(side < 1, StatusBadSize), failIf(srcStep < 1 || dstStep < 0, StatusBadStep),
                                 failIf(inPlace, StatusInPlaceNotSupported)})) {
        return status;
    }
    const double area = double(side) * side;  // turns means into sums
    // The measure is of second degree in the sums, so the area enters squared: a side of 3 gives
    // 81 * scale.
    const float factor = area * area * scale;
    // Both lambdas compute the same measure but subtract in a different order, which can change
    // the last bits. For a = 5, c = 2, b = 2 and k = 0.04 it is 6 - 1.96 = 4.04 before the factor.
    // The middle parameter is xy.
    const auto inFours = [=](float a, float c, float b) { return (a * b - c * c - (a + b) * (k * (a + b))) * factor; };
    const auto alone = [=](float a, float c, float b) { return (a * b - (a + b) * (k * (a + b)) - c * c) * factor; };

    const Image<float> dst{pDst, dstStep};
    const Covariance<Src> covariance{{pSrc, srcStep}, size, filter, mask, side, border, value, pBuffer};
    covariance.forEachRow([&](int x, int y, int count, const float* xx, const float* xy, const float* yy) {
        float* const row = dst.row(y) + x;
        // A piece of 10 pixels is split into 8 and 2. The split starts anew with each piece, so
        // where the pieces begin decides which formula a pixel gets.
        const int grouped = count & ~3;
        mapRow(grouped, inFours, row, xx, xy, yy);
        mapRow(count - grouped, alone, row + grouped, xx + grouped, xy + grouped, yy + grouped);
    });
    return StatusOk;
}

}  // namespace

#define HARRIS_CORNER(types, Src)                                                                                \
    VEMCV_STATUS vemiHarrisCorner_##types##_C1R(const Src* pSrc, int32_t srcStep, float* pDst, int32_t dstStep,  \
                                                ImageSize roiSize, int32_t filterType, int32_t filterMask,       \
                                                int32_t avgWndSize, float k, float scale, int32_t borderType,    \
                                                Src borderValue, uint8_t* pBuffer) {                             \
        return harrisCorner(pSrc, srcStep, pDst, dstStep, roiSize, filterType, filterMask, avgWndSize, k, scale, \
                            borderType, borderValue, pBuffer);                                                   \
    }

HARRIS_CORNER(32f, float)
HARRIS_CORNER(8u32f, uint8_t)

VEMCV_STATUS vemiHarrisCornerGetBufferSize(ImageSize roiSize, int32_t filterMask, int32_t avgWndSize, int32_t dataType,
                                           int32_t numChannels, int32_t* pBufferSize) {
    return covarianceBufferSize(roiSize, filterMask, avgWndSize, dataType, numChannels, pBufferSize);
}
