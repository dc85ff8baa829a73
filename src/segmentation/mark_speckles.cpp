/*
 * Paints over small patches of an image: connected pixels, alike within a given step, whose number
 * does not exceed a limit. The image is scanned row by row; from a pixel that is neither marked
 * nor painted a region is grown and measured, and if it is small it is grown a second time with
 * paint. The marks of regions already seen fill the front of the caller's buffer, and grow gets
 * the rest.
 */
#include <cmath>
#include <cstring>

#include "segmentation/buffer_size.h"
#include "segmentation/grow.h"

namespace {

// Neighbours that differ by at most maxStep belong together; speckles painted before belong to nothing.
template <class T>
struct Similar {
    T speckle, maxStep;

    // Small integers are promoted to int, so 3 against 250 differs by 247 and does not wrap. A NaN
    // fails the comparison and so joins nothing.
    bool operator()(const T* from, const T* to) const { return (*to != speckle) & (std::abs(*from - *to) <= maxStep); }
};

template <class T>
Status markSpeckles(T* pSrcDst, int32_t srcDstStep, ImageSize size, T speckle, int32_t maxSize, T maxStep, int32_t norm,
                    uint8_t* pBuffer) {
    if (Status status =
            firstOf({nonNull(pSrcDst, pBuffer), positive(size), failIf(norm != DistanceNormL1, StatusBadNorm)})) {
        return status;
    }
    const size_t pixels = static_cast<size_t>(size.width) * size.height;
    // Zero means not yet seen, so stale marks would make the scan skip pixels.
    memset(pBuffer, 0, pixels);
    const Image image = {pSrcDst, srcDstStep};
    const Image marks = {pBuffer, size.width};
    const Similar<T> similar = {speckle, maxStep};
    const MarkedField<T, 1, Similar<T>> fresh = {image, nullptr, similar, marks},
                                        small = {image, &speckle, similar, marks, 1};
    for (int y = 0; y < size.height; ++y) {
        // In the last row `below` lies beyond the image; the test of y keeps it unread.
        const auto row = fresh.row(y), below = fresh.row(y + 1);
        for (int x = 0; x < size.width; ++x) {
            if (row.marks[x] || row.pixels[x] == speckle) continue;
            // What lies before this pixel would have joined it already.
            const bool goesOn = (x < size.width - 1 && fresh.joins(row, x, row, x + 1)) ||
                                (y < size.height - 1 && fresh.joins(row, x, below, x));
            // A pixel alone has area 1, so the limit is checked directly and no region is grown.
            if (!goesOn) {
                if (maxSize >= 1) row.pixels[x] = speckle;
            } else if (grow<false>(fresh, size, {x, y}, pBuffer + pixels).area <= maxSize) {
                grow<false>(small, size, {x, y}, pBuffer + pixels);  // the same way again, now with paint
            }
        }
    }
    return StatusOk;
}

}  // namespace

#define MARK_SPECKLES(type, T)                                                                                    \
    VEMCV_STATUS vemiMarkSpeckles_##type##_C1IR(T* pSrcDst, int32_t srcDstStep, ImageSize roiSize, T speckleVal,  \
                                                int32_t maxSpeckleSize, T maxPixDiff, int32_t norm,               \
                                                uint8_t* pBuffer) {                                               \
        return markSpeckles(pSrcDst, srcDstStep, roiSize, speckleVal, maxSpeckleSize, maxPixDiff, norm, pBuffer); \
    }
MARK_SPECKLES(8u, uint8_t)
MARK_SPECKLES(16u, uint16_t)
MARK_SPECKLES(16s, int16_t)
MARK_SPECKLES(32f, float)

VEMCV_STATUS vemiMarkSpecklesGetBufferSize(ImageSize roiSize, int32_t dataType, int32_t numChannels,
                                           int32_t* pBufferSize) {
    const bool known =
        dataType == DataType8u || dataType == DataType16u || dataType == DataType16s || dataType == DataType32f;
    if (Status status = firstOf({nonNull(pBufferSize), positive(roiSize), failIf(!known, StatusBadDataType),
                                 failIf(numChannels != 1, StatusUnsupportedChannelCount)})) {
        return status;
    }
    // One byte per pixel for the marks and 12 for grow, plus 64: an image of 10 by 10 needs 1364
    // bytes, of which the marks take 100.
    return reportBufferSize(roiSize, pBufferSize,
                            [](int64_t width, int64_t height) { return 13 * width * height + 64; });
}
