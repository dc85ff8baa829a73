// The record behind both directions: callers keep it, and the kernel behind it, in a block of their own.
#pragma once

#include <cmath>
#include <cstddef>

#include "pyramid/layer_size.h"

// Callers know the order of all but the last.
struct LayerState {
    void* kernel;  // normalised
    void* work;
    void* unused;
    ImageSize* levels;  // from the first size down to 1 x 1, of a layer-down state for images larger than the kernel
    int32_t lastLevel, kernelSize;
    DataTypeCode type;
    int32_t width, height;
    PyramidMode mode;
    float rate;
    int32_t ready;
    bool binomial;  // integers, and the caller's kernel was 1 4 6 4 1
    uint8_t channels;
};
struct PyramidLayerDownState : LayerState {};
struct PyramidLayerUpState : LayerState {};
static_assert(sizeof(void*) != 4 || (offsetof(LayerState, levels) == 12 && offsetof(LayerState, type) == 24 &&
                                     offsetof(LayerState, rate) == 40 && offsetof(LayerState, binomial) == 48));

// What callers provide: by the public formulas, which count on a work area for whole images, or what is needed where
// they say less or more than a block can hold. `end` is that of a block at address 0.
constexpr int64_t blockSize(int64_t formula, int64_t end) {
    const int64_t needed = end + 31;  // blocks start anywhere
    return formula > INT32_MAX ? needed : std::max(formula, needed);
}

template <class T>
using TapOf = std::conditional_t<std::is_same_v<T, float>, float, int16_t>;

constexpr float smallestNormal = 0x1p-126f;

// scale(tap) for the left half and the centre, mirrored. The right half is only compared.
template <class Tap>
Status storeKernel(const Tap* taps, int size, Tap* kernel, auto scale) {
    Status status = StatusOk;
    for (int i = 0; i <= size / 2; ++i) {
        const Tap left = taps[i], right = taps[size - 1 - i];
        const bool differs = std::is_same_v<Tap, float> ? std::abs(left - right) > smallestNormal : left != right;
        if (differs) status = StatusKernelNotSymmetric;
        Tap& tap = kernel[i];
        if constexpr (std::is_same_v<Tap, float>) {
            tap = scale(left);
        } else {
            tap = static_cast<Tap>(std::clamp<int64_t>(scale(left), INT16_MIN, INT16_MAX));
        }
        kernel[size - 1 - i] = tap;
    }
    return status;
}

// The scale that makes the sum of a float kernel 1.
inline auto toSumOne(const float* taps, int size) {
    float sum = taps[size / 2];
    for (int i = 0; i < size / 2; ++i) sum += 2 * taps[i];
    return [=](float tap) { return std::abs(sum) > smallestNormal ? tap / sum : tap; };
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
    const bool another = pState->type != typeOf<T> || pState->channels != channels;
    return firstOf({validRate(pState->rate), failIf(another, StatusBadArgument)});
}
