/*
 * Reads an image at places between its pixels, each result being the weighted mean of the four
 * pixels around it. One template shifts a whole region by the fractions of two offsets; the other
 * centres a window on a point, continues the image's edge pixels where the window leaves it, and
 * reports which part lay between image pixels. Both check their arguments, turn the fractions into
 * fixed or float weights according to the pixel types, and leave the sums to bilinear.h. The
 * exported functions at the end only choose types and pass a scale factor on.
 */
#include <cmath>

#include "geometry_motion/bilinear.h"

namespace {

// The distance from the next lower whole number: 2.25 gives 0.25 and -0.25 gives 0.75. The whole
// part is dropped, so a caller moves the source pointer by it. A tiny negative offset can round to
// exactly 1, and an infinite one gives a NaN.
float fractionOf(float offset) {
    const float fraction = offset - std::trunc(offset);
    return fraction < 0 ? 1 + fraction : fraction;
}

// Reads one column and one row beyond size, which the caller must provide even where the fractions
// are 0.
template <class Src, class Dst>
Status copySubpix(Image<const Src> src, Image<Dst> dst, ImageSize size, float dx, float dy, auto... scaleFactor) {
    if (Status status =
            firstOf({nonNull(src.data, dst.data), positive(size), holdRow<Src>(size.width, src.step),
                     holdRow<Dst>(size.width, dst.step), wholeElements<Src>(src.step), wholeElements<Dst>(dst.step)})) {
        return status;
    }
    const float x = fractionOf(dx), y = fractionOf(dy);
    if constexpr (std::is_integral_v<Dst>) {
        interpolate(src, dst, size, WeightsFor<Dst, Src>(x, y, scaleFactor...));
    } else if constexpr (std::is_integral_v<Src>) {
        // The second row of a pair multiplies shared sums by upper / lower (0.75 / 0.25 = 3 for y
        // = 0.25), so y has to stay above 0. The floor under x shows in the results too: at x = 0
        // the right neighbour still weighs 1e-6.
        interpolate(src, dst, size, FloatWeights(atLeast(1e-6f, x), atLeast(1e-9f, y)),
                    size.width > 128 || size.height > 3);
    } else {
        interpolate(src, dst, size, FloatWeights(atLeast(1e-6f, x), atLeast(1e-6f, y)), smallWindow(size));
    }
    return StatusOk;
}

template <class Src, class Dst>
Status copySubpixIntersect(Image<const Src> src, ImageSize size, Image<Dst> dst, ImageSize window, ImagePoint32f centre,
                           ImagePoint* pMin, ImagePoint* pMax, auto... scaleFactor) {
    if (Status status = firstOf({nonNull(src.data, dst.data, pMin, pMax), positive(size), positive(window),
                                 holdRow<Src>(size.width, src.step), holdRow<Dst>(window.width, dst.step),
                                 wholeElements<Src>(src.step), wholeElements<Dst>(dst.step)})) {
        return status;
    }
    // With a centre at 0, a window of 4 and an image of 10, the window starts at -1.5: first is
    // -2, the fraction 0.5, begin 2 and end 4. pMin is then 2 and pMax, which is inclusive, 3. If
    // no pixel lies between two of the image, pMax is one less than pMin.
    const WindowAxis x(centre.x, window.width, size.width), y(centre.y, window.height, size.height);
    *pMin = {x.begin, y.begin};
    *pMax = {x.end - 1, y.end - 1};
    // The fractions need no lower bound here, as copyWindow never interpolates in pairs of rows.
    copyWindow(src, size, dst, window, x, y, WeightsFor<Dst, Src>(x.fraction, y.fraction, scaleFactor...));
    return StatusOk;
}

}  // namespace

#define COPY_SUBPIX(types, Src, Dst)                                                                                \
    VEMCV_STATUS vemiCopySubpix_##types##_C1R(const Src* pSrc, int32_t srcStep, Dst* pDst, int32_t dstStep,         \
                                              ImageSize roiSize, float dx, float dy) {                              \
        return copySubpix<Src, Dst>({pSrc, srcStep}, {pDst, dstStep}, roiSize, dx, dy);                             \
    }                                                                                                               \
    VEMCV_STATUS vemiCopySubpixIntersect_##types##_C1R(const Src* pSrc, int32_t srcStep, ImageSize srcRoiSize,      \
                                                       Dst* pDst, int32_t dstStep, ImageSize dstRoiSize,            \
                                                       ImagePoint32f point, ImagePoint* pMin, ImagePoint* pMax) {   \
        return copySubpixIntersect<Src, Dst>({pSrc, srcStep}, srcRoiSize, {pDst, dstStep}, dstRoiSize, point, pMin, \
                                             pMax);                                                                 \
    }
COPY_SUBPIX(8u, uint8_t, uint8_t)
COPY_SUBPIX(8u32f, uint8_t, float)
COPY_SUBPIX(16u, uint16_t, uint16_t)
COPY_SUBPIX(16u32f, uint16_t, float)
COPY_SUBPIX(32f, float, float)

VEMCV_STATUS vemiCopySubpix_8u16u_C1R_Sfs(const uint8_t* pSrc, int32_t srcStep, uint16_t* pDst, int32_t dstStep,
                                          ImageSize roiSize, float dx, float dy, int32_t scaleFactor) {
    // A scale factor of -8 multiplies by 256, and 255 * 256 = 65280 still fits the 16 bits of a
    // result.
    return copySubpix<uint8_t, uint16_t>({pSrc, srcStep}, {pDst, dstStep}, roiSize, dx, dy, scaleFactor);
}
VEMCV_STATUS vemiCopySubpixIntersect_8u16u_C1R_Sfs(const uint8_t* pSrc, int32_t srcStep, ImageSize srcRoiSize,
                                                   uint16_t* pDst, int32_t dstStep, ImageSize dstRoiSize,
                                                   ImagePoint32f point, ImagePoint* pMin, ImagePoint* pMax,
                                                   int32_t scaleFactor) {
    return copySubpixIntersect<uint8_t, uint16_t>({pSrc, srcStep}, srcRoiSize, {pDst, dstStep}, dstRoiSize, point, pMin,
                                                  pMax, scaleFactor);
}
