
/*
 * Measures the search for 3x3 peaks, with a threshold that hardly any pixel value can reach and
 * with one of 0.
 */
#include "support.h"

template <class T>
static auto peaks(Status(VEMCV_CALL* find)(const T*, int32_t, ImageSize, T, ImagePoint*, int32_t, int32_t*, int32_t,
                                           int32_t, uint8_t*),
                  T threshold) {
    return [=](ImageSize size, Plane<T> src) {
        // Room for one point per pixel, so the list can't overflow however many peaks there are.
        const int32_t room = size.width * size.height;
        int32_t count;
        return find(src, src.step, size, threshold, reinterpret_cast<ImagePoint*>(scratch(room * sizeof(ImagePoint))),
                    room, &count, DistanceNormInf, 1, scratch(1));
    };
}

static const Measure findPeaks[] = {
    {"FindPeaks3x3_32f_C1R/none", peaks<float>(vemiFindPeaks3x3_32f_C1R, 1e30f)},
    {"FindPeaks3x3_32f_C1R/many", peaks<float>(vemiFindPeaks3x3_32f_C1R, 0)},
    {"FindPeaks3x3_32s_C1R/many", peaks<int32_t>(vemiFindPeaks3x3_32s_C1R, 0)},
};
