/*
 * Copies the pixels on a straight line between two points of an image, both ends included, into a
 * dense row. The line advances one pixel at a time along its longer direction, and an integer
 * remainder decides when it also steps across. The destination needs room for max(|dx|, |dy|) + 1
 * pixels, and both points must lie inside the image.
 */
#include <cstdlib>
#include <utility>

#include "image/border.h"

namespace {

template <int channels, class T>
Status sampleLine(Image<const T> src, ImageSize size, T* dst, ImagePoint from, ImagePoint to) {
    const auto outside = [size](ImagePoint p) { return p.x < 0 || p.y < 0 || p.x >= size.width || p.y >= size.height; };
    if (Status status =
            firstOf({nonNull(src.data, dst), positive(size), holdRow<T>(int64_t{size.width} * channels, src.step),
                     wholeElements<T>(src.step), failIf(outside(from) || outside(to), StatusOutOfRange)})) {
        return status;
    }
    using Pixel = PixelOf<T, channels>;
    const auto pixel = reinterpret_cast<const Pixel*>(src.row(from.y)) + from.x;
    const auto line = reinterpret_cast<Pixel*>(dst);

    uint32_t length = std::abs(to.x - from.x), drift = std::abs(to.y - from.y);
    // Both strides are in bytes and signed, so one loop serves all directions once the longer one
    // is `along`.
    ptrdiff_t along = to.x < from.x ? -ptrdiff_t{sizeof(Pixel)} : sizeof(Pixel);
    ptrdiff_t across = to.y < from.y ? -src.step : src.step;
    if (length <= drift) {
        std::swap(length, drift);
        std::swap(along, across);
    }
    ptrdiff_t offset = 0;
    uint32_t rest = length;  // until the next step across, in halves of a pixel
    for (uint32_t i = 0; i <= length; ++i, offset += along) {
        line[i] = *advance(pixel, offset);
        // Compared before subtracting, so the unsigned remainder never wraps. For length 4 and
        // drift 2 it runs 4, 0, 4, 0, and the pixels lie 0, 0, 1, 1 and 2 across. Equal points
        // have length 0 and give one pixel.
        if (rest < 2 * drift) {
            rest += 2 * length;
            offset += across;
        }
        rest -= 2 * drift;
    }
    return StatusOk;
}

}  // namespace

#define SAMPLE_LINE(types, T, channels)                                                                              \
    VEMCV_STATUS vemiSampleLine_##types##_C##channels##R(const T* pSrc, int32_t srcStep, ImageSize roiSize, T* pDst, \
                                                         ImagePoint pt1, ImagePoint pt2) {                           \
        return sampleLine<channels, T>({pSrc, srcStep}, roiSize, pDst, pt1, pt2);                                    \
    }
SAMPLE_LINE(8u, uint8_t, 1)
SAMPLE_LINE(8u, uint8_t, 3)
SAMPLE_LINE(16u, uint16_t, 1)
SAMPLE_LINE(16u, uint16_t, 3)
SAMPLE_LINE(32f, float, 1)
SAMPLE_LINE(32f, float, 3)
