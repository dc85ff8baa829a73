/*
 * Keeps an image of time stamps up to date in place. Pixels with a nonzero silhouette get the
 * current timestamp, others keep their stamp until it is older than duration and then become 0.
 * The arguments are checked first, so a rejected call leaves the history untouched.
 */
#include "core/operand.h"

namespace {

template <class T>
Status updateMotionHistory(Image<const T> silhouette, Image<float> history, ImageSize size, float timestamp,
                           float duration) {
    if (Status status =
            firstOf({nonNull(silhouette.data, history.data), positive(size), holdRow<T>(size.width, silhouette.step),
                     holdRow<float>(size.width, history.step), wholeElements<T>(silhouette.step),
                     wholeElements<float>(history.step), failIf(duration < 0, StatusOutOfRange)})) {
        return status;
    }
    // With timestamp 10 and duration 3 this is 7: a stamp of 6.5 is cleared, one of exactly 7
    // stays. A negative duration, refused above, would put the limit after the timestamp itself.
    const float oldest = timestamp - duration;
    const auto update = [=](float stamp, T moving) {
        const float kept = stamp < oldest ? 0 : stamp;
        return moving != 0 ? timestamp : kept;
    };
    map(size, update, history, history, silhouette);
    return StatusOk;
}

}  // namespace

#define MOTION_HISTORY(name, T)                                                                                \
    VEMCV_STATUS name(const T* pSilhouette, int32_t silhStep, float* pMHI, int32_t mhiStep, ImageSize roiSize, \
                      float timestamp, float duration) {                                                       \
        return updateMotionHistory<T>({pSilhouette, silhStep}, {pMHI, mhiStep}, roiSize, timestamp, duration); \
    }
MOTION_HISTORY(vemiUpdateMotionHistory_8u32f_C1IR, uint8_t)
MOTION_HISTORY(vemiUpdateMotionHistory_16u32f_C1IR, uint16_t)
MOTION_HISTORY(vemiUpdateMotionHistory_32f_C1IR, float)
