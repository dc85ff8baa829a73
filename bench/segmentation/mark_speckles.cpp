#include "support.h"

// Nothing is small enough to be painted, so that the image stays as it is.
template <class T>
static auto markSpeckles(auto function, T maxStep) {
    return [=](ImageSize size, Plane<uint8_t, 13> buffer, Plane<T> image) {
        return function(image, image.step, size, 0, 0, maxStep, DistanceNormL1, buffer.data);
    };
}

static const Measure speckles[] = {
    {"MarkSpeckles_8u_C1IR/noise", markSpeckles<uint8_t>(vemiMarkSpeckles_8u_C1IR, 5)},
    {"MarkSpeckles_8u_C1IR/one", markSpeckles<uint8_t>(vemiMarkSpeckles_8u_C1IR, 255)},
    {"MarkSpeckles_16s_C1IR/half", markSpeckles<int16_t>(vemiMarkSpeckles_16s_C1IR, 20000)},
    {"MarkSpeckles_32f_C1IR/one", markSpeckles<float>(vemiMarkSpeckles_32f_C1IR, 1000)},
};
