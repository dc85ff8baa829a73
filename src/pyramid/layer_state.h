// The record behind both directions: callers keep it, and the kernel behind it, in a block of their own.
#pragma once

#include <cmath>

#include "pyramid/layer_size.h"

struct LayerState {
    void* kernel;  // normalised
    uint8_t* work;
    void* unused;
    ImageSize* levels;  // from the first size down to 1 x 1, of a layer-down state for images larger than the kernel
    int32_t lastLevel, kernelSize;
    DataTypeCode type;
    int32_t width, height, mode;
    float rate;
    int32_t ready;
    bool binomial;  // integers, and the caller's kernel was 1 4 6 4 1
};
struct PyramidLayerDownState : LayerState {};
struct PyramidLayerUpState : LayerState {};

template <class T>
using TapOf = std::conditional_t<std::is_same_v<T, float>, float, int16_t>;

constexpr int smoothMode = 2;  // the only one

constexpr float smallestNormal = 0x1p-126f;

// scale(tap) for the left half and the centre, mirrored. The right half is only compared.
template <class Tap>
Status storeKernel(const Tap* taps, int size, Tap* kernel, auto scale) {
    Status status = StatusOk;
    for (int i = 0; i <= size / 2; ++i) {
        const Tap left = taps[i], right = taps[size - 1 - i];
        const bool differs = std::is_same_v<Tap, float> ? std::abs(left - right) > smallestNormal : left != right;
        if (differs) status = StatusKernelNotSymmetric;
        kernel[i] = kernel[size - 1 - i] = scale(left);
    }
    return status;
}

inline Status storeKernel(const float* taps, int size, float* kernel) {
    float sum = taps[size / 2];
    for (int i = 0; i < size / 2; ++i) sum += 2 * taps[i];
    const bool scalable = std::abs(sum) > smallestNormal;
    return storeKernel(taps, size, kernel, [=](float tap) { return scalable ? tap / sum : tap; });
}

// What layer-down and layer-up check first.
template <int channels, class T>
Status checkLayers(const T* pSrc, int32_t srcStep, ImageSize srcSize, const T* pDst, int32_t dstStep, ImageSize dstSize,
                   const LayerState* pState) {
    if (Status status = firstOf(
            {nonNull(pSrc, pDst, pState), positive(srcSize), holdRow<T>(int64_t{srcSize.width} * channels, srcStep),
             holdRow<T>(int64_t{dstSize.width} * channels, dstStep), wholeElements<T>(srcStep, dstStep)})) {
        return status;
    }
    return validRate(pState->rate);
}
