/*
 * Times integral images: plain, squared and tilted. sums serves the functions with one table and
 * squares those that fill a second one with squares; both shrink the source by a margin so that
 * the larger table still fits its plane.
 */
#include "support.h"

// The table fills its plane, so the source is a little smaller.
template <int margin, class Src, class T>
static auto sums(Status(VEMCV_CALL* integral)(const Src*, int32_t, T*, int32_t, ImageSize, T)) {
    // With a margin of 1, a plane of 1000 x 49 takes a source of 999 x 48. The tilted tables need
    // 2, hence 998 x 47.
    return [=](ImageSize size, Plane<Src> src, Plane<T> dst) {
        return integral(src, src.step, dst, dst.step, {size.width - margin, size.height - margin}, 0);
    };
}

template <int margin, class T, class Sqr>
static auto squares(Status(VEMCV_CALL* integral)(const uint8_t*, int32_t, T*, int32_t, Sqr*, int32_t, ImageSize, T,
                                                 Sqr)) {
    return [=](ImageSize size, Plane<uint8_t> src, Plane<T> dst, Plane<Sqr> sqr) {
        const ImageSize part = {size.width - margin, size.height - margin};
        return integral(src, src.step, dst, dst.step, sqr, sqr.step, part, 0, 0);
    };
}

// The first entry is written out because its function takes no start value and so does not fit
// sums.
static const Measure integrals[] = {
    {"Integral_32f_C1R",
     [](ImageSize size, Plane<float> src, Plane<float> dst) {
         return vemiIntegral_32f_C1R(src, src.step, dst, dst.step, {size.width - 1, size.height - 1});
     }},
    {"Integral_8u32f_C1R", sums<1>(vemiIntegral_8u32f_C1R)},
    {"Integral_8u32s_C1R", sums<1>(vemiIntegral_8u32s_C1R)},
    {"SqrIntegral_8u32f64f_C1R", squares<1>(vemiSqrIntegral_8u32f64f_C1R)},
    {"SqrIntegral_8u32s_C1R", squares<1>(vemiSqrIntegral_8u32s_C1R)},
    {"TiltedIntegral_8u32f_C1R", sums<2>(vemiTiltedIntegral_8u32f_C1R)},
    {"TiltedIntegral_8u32s_C1R", sums<2>(vemiTiltedIntegral_8u32s_C1R)},
    {"TiltedSqrIntegral_8u32f64f_C1R", squares<2>(vemiTiltedSqrIntegral_8u32f64f_C1R)},
};
