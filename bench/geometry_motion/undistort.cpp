/*
 * Times the undistortion of whole images and the making of coordinate maps for it. The template
 * turns a library function into a callable that takes an image size and two planes, and the table
 * pairs each callable with its name.
 */
#include "support.h"

template <class T, int channels>
static auto undistort(Status(VEMCV_CALL* function)(const T*, int32_t, T*, int32_t, ImageSize, float, float, float,
                                                   float, float, float, uint8_t*)) {
    return [=](ImageSize size, Plane<T, channels> src, Plane<T, channels> dst) {
        // Both halves are integer divisions done before the conversion to float, so 1000 x 49
        // gives 500 and 24, not 24.5.
        return function(src, src.step, dst, dst.step, size, size.width, size.height, size.width / 2, size.height / 2,
                        0.01f, 0.001f, nullptr);
    };
}

static const Measure lenses[] = {
    {"UndistortRadial_8u_C1R", undistort<uint8_t, 1>(vemiUndistortRadial_8u_C1R)},
    {"UndistortRadial_8u_C3R", undistort<uint8_t, 3>(vemiUndistortRadial_8u_C3R)},
    {"UndistortRadial_32f_C1R", undistort<float, 1>(vemiUndistortRadial_32f_C1R)},
    {"UndistortRadial_32f_C3R", undistort<float, 3>(vemiUndistortRadial_32f_C3R)},
    {"CreateMapCameraUndistort_32f_C1R",
     [](ImageSize size, Plane<float> x, Plane<float> y) {
         return vemiCreateMapCameraUndistort_32f_C1R(x, x.step, y, y.step, size, 1000, 1000, 500, 500, 0.01f, 0.001f,
                                                     0.01f, 0.01f, nullptr);
     }},
};
