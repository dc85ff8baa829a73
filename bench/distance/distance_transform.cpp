
/*
 * Measures distance transforms with 3x3 and 5x5 masks for several output types. One factory sows
 * zero pixels in the source, gathers the step costs and calls the function under test.
 */
#include "support.h"

// A zero pixel here and there, so that distances stay within 8 bits but run over many pixels.
template <class T, class Metric>
static auto distance(Status(VEMCV_CALL* function)(const uint8_t*, int32_t, T*, int32_t, ImageSize, const Metric*),
                     Metric a, Metric b, Metric c = 0) {
    return [=](ImageSize size, Plane<uint8_t> src, Plane<T> dst) {
        for (int y = 0; y < size.height; y += 16) {
            // The start shifts with the row, so zeros don't line up in columns: row 16 has them at
            // x = 16, 47, 78 and row 32 at x = 1, 32, 63.
            for (int x = y % 31; x < size.width; x += 31) src[y * src.step + x] = 0;
        }
        // The 3x3 entries give two costs and leave c at 0; the 5x5 entries need all three.
        const Metric costs[] = {a, b, c};
        return function(src, src.step, dst, dst.step, size, costs);
    };
}

static const Measure distanceTransform[] = {
    {"DistanceTransform_3x3_8u_C1R", distance(vemiDistanceTransform_3x3_8u_C1R, 2, 3)},
    {"DistanceTransform_3x3_8u16u_C1R", distance(vemiDistanceTransform_3x3_8u16u_C1R, 2, 3)},
    {"DistanceTransform_3x3_8u32f_C1R", distance(vemiDistanceTransform_3x3_8u32f_C1R, 0.955f, 1.3693f)},
    {"DistanceTransform_5x5_8u_C1R", distance(vemiDistanceTransform_5x5_8u_C1R, 5, 7, 11)},
    {"DistanceTransform_5x5_8u_C1R/irregular", distance(vemiDistanceTransform_5x5_8u_C1R, 4, 6, 9)},
    {"DistanceTransform_5x5_8u16u_C1R", distance(vemiDistanceTransform_5x5_8u16u_C1R, 5, 7, 11)},
    {"DistanceTransform_5x5_8u32f_C1R", distance(vemiDistanceTransform_5x5_8u32f_C1R, 1.f, 1.4f, 2.1969f)},
    {"DistanceTransform_5x5_8u32f_C1R/irregular", distance(vemiDistanceTransform_5x5_8u32f_C1R, 4.f, 6.f, 9.f)},
};
