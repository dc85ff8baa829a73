#include "support.h"

// Blobs of 20 x 20 pixels, or dots: all that is nonzero is labelled anew by each call.
template <class T>
static auto label(int blob, auto function) {
    return [=](ImageSize size, Plane<uint8_t, 8> buffer, Plane<T> image) {
        if (image[0] != 1 || image[1] > 200) {  // not yet drawn
            for (int i = 0; i < size.width * size.height; ++i) {
                const int x = i % size.width, y = i / size.width;
                image[i] = x % (2 * blob) < blob && y % (2 * blob) < blob;
            }
        }
        int32_t count;
        return function(image, image.step, size, 1, 200, DistanceNormL1, &count, buffer.data);
    };
}

static const Measure labelMarkers[] = {
    {"LabelMarkers_8u_C1IR/blobs", label<uint8_t>(20, vemiLabelMarkers_8u_C1IR)},
    {"LabelMarkers_8u_C1IR/dots", label<uint8_t>(1, vemiLabelMarkers_8u_C1IR)},
    {"LabelMarkers_16u_C1IR/blobs", label<uint16_t>(20, vemiLabelMarkers_16u_C1IR)},
};
