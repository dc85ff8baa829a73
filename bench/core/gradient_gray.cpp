/*
 * Measures the reduction of three-channel gradients to one gray channel, for three pixel types and
 * three ways to combine the channels.
 */
#include "support.h"

// T is deduced from the function pointer, so the planes always fit the function.
template <class T>
static auto toGray(Status(VEMCV_CALL* function)(const T*, int32_t, T*, int32_t, ImageSize, int32_t), int32_t norm) {
    // Function and norm are captured by value because the lambda runs after toGray has returned;
    // references would dangle.
    return [=](ImageSize size, Plane<T, 3> src, Plane<T> dst) {
        return function(src, src.step, dst, dst.step, size, norm);
    };
}

static const Measure gradientGray[] = {
    {"GradientColorToGray_8u_C3C1R/largest", toGray(vemiGradientColorToGray_8u_C3C1R, 0)},
    {"GradientColorToGray_8u_C3C1R/mean", toGray(vemiGradientColorToGray_8u_C3C1R, 1)},
    {"GradientColorToGray_8u_C3C1R/root", toGray(vemiGradientColorToGray_8u_C3C1R, 2)},
    {"GradientColorToGray_16u_C3C1R/largest", toGray(vemiGradientColorToGray_16u_C3C1R, 0)},
    {"GradientColorToGray_16u_C3C1R/mean", toGray(vemiGradientColorToGray_16u_C3C1R, 1)},
    {"GradientColorToGray_16u_C3C1R/root", toGray(vemiGradientColorToGray_16u_C3C1R, 2)},
    {"GradientColorToGray_32f_C3C1R/largest", toGray(vemiGradientColorToGray_32f_C3C1R, 0)},
    {"GradientColorToGray_32f_C3C1R/mean", toGray(vemiGradientColorToGray_32f_C3C1R, 1)},
    {"GradientColorToGray_32f_C3C1R/root", toGray(vemiGradientColorToGray_32f_C3C1R, 2)},
};
