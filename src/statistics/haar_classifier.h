// The record of one stage of a cascade. Callers know its layout; it is used where it was built.
#pragma once

#include <cstdint>

struct HaarCorner {
    int32_t x, y;
};

template <class T>
struct HaarRect {
    HaarCorner bottomRight, bottomLeft, topRight, topLeft;  // from the window's first pixel
    T weight;
};

template <class T>
struct HaarFeature {
    int32_t rectCount;
    HaarRect<T>* rects;
    T threshold, values[2];  // the first value if the sum is below the threshold
    int32_t indexAndTilt;    // the caller's index x 256, and 1 if tilted
};

template <class T>
struct HaarHeader {
    int32_t featureCount, rectCount;
    HaarFeature<T>* features;  // all rectangles follow them in their order
    int32_t x, y, width, height, tilted;
};

struct HaarClassifierState_32f : HaarHeader<float> {
    int32_t twoRects, upToThreeRects, placedRects, firstWeightsMinusOne;
    int32_t* offsets;
};

struct HaarClassifierState_32s : HaarHeader<int32_t> {
    int32_t placedRects, twoRects, upToThreeRects, unused;
    int32_t* offsets;
};
