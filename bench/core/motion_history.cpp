/*
 * Measures updating a float motion history in place from an 8-bit silhouette image.
 */
#include "support.h"

static const Measure motionHistory = {
    "UpdateMotionHistory_8u32f_C1IR", [](ImageSize size, Plane<uint8_t> silhouette, Plane<float> history) {
        return vemiUpdateMotionHistory_8u32f_C1IR(silhouette, silhouette.step, history, history.step, size, 50, 10);
    }};
