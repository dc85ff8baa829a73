/*
 * Times the standard deviation within a window at each place of an image, read from tables of sums
 * and squares. Scale is empty for the float results and one integer for the Sfs functions, so one
 * template fits both.
 */
#include "support.h"

template <class Sum, class Sqr, class Dst, class... Scale>
static auto deviations(Status(VEMCV_CALL* function)(const Sum*, int32_t, const Sqr*, int32_t, Dst*, int32_t, ImageSize,
                                                    ImageRect, Scale...),
                       ImageRect window, Scale... scale) {
    return [=](ImageSize size, Plane<Sum> sums, Plane<Sqr> squares, Plane<Dst> dst) {
        // With 1000 columns there are 992 places, and the last, 991, reads up to 991 + 8 = 999,
        // the last column. The two rows given up work likewise.
        const ImageSize places = {size.width - 8, size.height - 2};
        return function(sums, sums.step, squares, squares.step, dst, dst.step, places, window, scale...);
    };
}

static const Measure rectStdDev[] = {
    {"RectStdDev_32f_C1R", deviations(vemiRectStdDev_32f_C1R, {0, 0, 8, 2})},
    {"RectStdDev_32s32f_C1R", deviations(vemiRectStdDev_32s32f_C1R, {0, 0, 8, 2})},
    {"RectStdDev_32s_C1RSfs", deviations(vemiRectStdDev_32s_C1RSfs, {0, 0, 8, 2}, 0)},
    {"TiltedRectStdDev_32f_C1R", deviations(vemiTiltedRectStdDev_32f_C1R, {1, 0, 1, 1})},
    {"TiltedRectStdDev_32s32f_C1R", deviations(vemiTiltedRectStdDev_32s32f_C1R, {1, 0, 1, 1})},
    {"TiltedRectStdDev_32s_C1RSfs", deviations(vemiTiltedRectStdDev_32s_C1RSfs, {1, 0, 1, 1}, 0)},
};
