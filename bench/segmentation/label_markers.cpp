#include "support.h"

// Blobs of 20 x 20 pixels, or every other pixel at random: all that is nonzero is labelled anew by each call.
static bool blobs(int x, int y) { return x % 40 < 20 && y % 40 < 20; }
static bool noise(int x, int y) {
    const uint32_t mixed = (x + 7919u * y) * 2654435761u;
    return (mixed ^ mixed >> 15) * 2246822519u >> 31 || x + y == 0;
}

template <class T>
static auto label(bool (*drawn)(int x, int y), auto function) {
    return [=](ImageSize size, Plane<uint8_t, 8> buffer, Plane<T> image) {
        if (image[0] != 1) {
            for (int i = 0; i < size.width * size.height; ++i) image[i] = drawn(i % size.width, i / size.width);
        }
        int32_t count;
        return function(image, image.step, size, 1, 200, DistanceNormL1, &count, buffer.data);
    };
}

static const Measure labelMarkers[] = {
    {"LabelMarkers_8u_C1IR/blobs", label<uint8_t>(blobs, vemiLabelMarkers_8u_C1IR)},
    {"LabelMarkers_8u_C1IR/noise", label<uint8_t>(noise, vemiLabelMarkers_8u_C1IR)},
    {"LabelMarkers_16u_C1IR/blobs", label<uint16_t>(blobs, vemiLabelMarkers_16u_C1IR)},
};
