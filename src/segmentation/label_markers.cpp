#include <limits>

#include "segmentation/grow.h"

namespace {

template <class T>
Status checkLabels(int minLabel, int maxLabel, int norm) {
    const bool valid = minLabel >= 1 && minLabel <= maxLabel && maxLabel < std::numeric_limits<T>::max() &&
                       (norm == DistanceNormL1 || norm == DistanceNormInf);
    return failIf(!valid, StatusBadArgument);
}

// Markers first take the highest value, which is no label, then one component after the other gets its own.
template <class Src, class T>
void label(Image<const Src> src, Image<T> dst, ImageSize size, int minLabel, int maxLabel, int norm, int32_t* pNumber,
           uint8_t* pBuffer) {
    constexpr T unlabelled = std::numeric_limits<T>::max();
    map(
        size, [](Src marker) -> T { return marker != 0 ? unlabelled : 0; }, dst, src);
    T next = minLabel;
    *pNumber = 0;
    const PaintedField<T, 1> field = {dst, &next, {{unlabelled}, {unlabelled}}};
    for (int y = 0; y < size.height; ++y) {
        const T* const row = dst.row(y);
        for (int x = 0; x < size.width; ++x) {
            if (row[x] != unlabelled) continue;
            const auto component =
                norm == DistanceNormL1 ? grow<false, PaintedField<T, 1>> : grow<true, PaintedField<T, 1>>;
            component(field, size, {x, y}, pBuffer);
            next = next < maxLabel ? next + 1 : minLabel;
            ++*pNumber;
        }
    }
}

template <class T>
Status labelInPlace(T* pSrcDst, int32_t srcDstStep, ImageSize size, int minLabel, int maxLabel, int norm,
                    int32_t* pNumber, uint8_t* pBuffer) {
    if (Status status = firstOf({nonNull(pSrcDst, pNumber, pBuffer), positive(size), holdRow<T>(size.width, srcDstStep),
                                 wholeElements<T>(srcDstStep), checkLabels<T>(minLabel, maxLabel, norm)})) {
        return status;
    }
    label<T, T>({pSrcDst, srcDstStep}, {pSrcDst, srcDstStep}, size, minLabel, maxLabel, norm, pNumber, pBuffer);
    return StatusOk;
}

}  // namespace

#define LABEL_MARKERS(type, T)                                                                                        \
    VEMCV_STATUS vemiLabelMarkers_##type##_C1IR(T* pSrcDst, int32_t srcDstStep, ImageSize roiSize, int32_t minLabel,  \
                                                int32_t maxLabel, int32_t norm, int32_t* pNumber, uint8_t* pBuffer) { \
        return labelInPlace(pSrcDst, srcDstStep, roiSize, minLabel, maxLabel, norm, pNumber, pBuffer);                \
    }
LABEL_MARKERS(8u, uint8_t)
LABEL_MARKERS(16u, uint16_t)

VEMCV_STATUS vemiLabelMarkers_8u32s_C1R(const uint8_t* pSrc, int32_t srcStep, int32_t* pDst, int32_t dstStep,
                                        ImageSize roiSize, int32_t minLabel, int32_t maxLabel, int32_t norm,
                                        int32_t* pNumber, uint8_t* pBuffer) {
    if (Status status = firstOf({nonNull(pSrc, pDst, pNumber, pBuffer), positive(roiSize),
                                 holdRow<uint8_t>(roiSize.width, srcStep), holdRow<int32_t>(roiSize.width, dstStep),
                                 wholeElements<int32_t>(dstStep), checkLabels<int32_t>(minLabel, maxLabel, norm)})) {
        return status;
    }
    label<uint8_t, int32_t>({pSrc, srcStep}, {pDst, dstStep}, roiSize, minLabel, maxLabel, norm, pNumber, pBuffer);
    return StatusOk;
}

#define BUFFER_SIZE(type)                                                                              \
    VEMCV_STATUS vemiLabelMarkersGetBufferSize_##type##_C1R(ImageSize roiSize, int32_t* pBufferSize) { \
        return vemiFloodFillGetSize(roiSize, pBufferSize);                                             \
    }
BUFFER_SIZE(8u)
BUFFER_SIZE(16u)
BUFFER_SIZE(8u32s)
