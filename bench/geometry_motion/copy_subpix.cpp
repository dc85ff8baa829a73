/*
 * Measures copying at fractional positions: a plain copy with a fixed offset, and one that cuts a
 * patch around a centre and reports where it meets the image.
 */
#include "support.h"

template <class Src, class Dst>
static auto copy(Status(VEMCV_CALL* function)(const Src*, int32_t, Dst*, int32_t, ImageSize, float, float)) {
    return [=](ImageSize size, Plane<Src> src, Plane<Dst> dst) {
        // Interpolation also reads the pixel to the right and below, so the copy is one smaller
        // each way: at width 100, column 98 blends source columns 98 and 99.
        return function(src, src.step, dst, dst.step, {size.width - 1, size.height - 1}, 0.3f, 0.6f);
    };
}

template <class Src, class Dst>
static auto intersect(Status(VEMCV_CALL* function)(const Src*, int32_t, ImageSize, Dst*, int32_t, ImageSize,
                                                   ImagePoint32f, ImagePoint*, ImagePoint*)) {
    return [=](ImageSize size, Plane<Src> src, Plane<Dst> dst) {
        ImagePoint min, max;
        // The 0.3 keeps the centre off whole and half rows.
        const ImagePoint32f centre = {size.width * 0.5f, size.height * 0.5f + 0.3f};
        return function(src, src.step, size, dst, dst.step, size, centre, &min, &max);
    };
}

static const Measure copies[] = {
    {"CopySubpix_8u_C1R", copy(vemiCopySubpix_8u_C1R)},
    {"CopySubpix_8u32f_C1R", copy(vemiCopySubpix_8u32f_C1R)},
    {"CopySubpix_16u_C1R", copy(vemiCopySubpix_16u_C1R)},
    {"CopySubpix_32f_C1R", copy(vemiCopySubpix_32f_C1R)},
    {"CopySubpixIntersect_8u_C1R", intersect(vemiCopySubpixIntersect_8u_C1R)},
    {"CopySubpixIntersect_32f_C1R", intersect(vemiCopySubpixIntersect_32f_C1R)},
};
