// Element-wise operations on images: differences and products with a scale factor, levels and replacements.
#pragma once

#include <algorithm>
#include <array>
#include <cmath>
#include <limits>

#include "core/operand.h"
#include "core/rounding.h"

// Channel c of every pixel goes through operations[c]; channels without one keep what the destination holds.
template <int channels, class T, class Operation, size_t count>
void mapChannels(ImageSize size, const std::array<Operation, count>& operations, Image<T> dst, Image<const T> src) {
    static_assert(count <= channels);
    for (int y = 0; y < size.height; ++y) {
        for (size_t c = 0; c < count; ++c) {
            const T* from = src.row(y) + c;
            T* to = dst.row(y) + c;
            for (ptrdiff_t x = 0; x < size.width; ++x) to[x * channels] = operations[c](from[x * channels]);
        }
    }
}

// value / 2^scaleFactor to the nearest integer, halves to even, saturated. |value| is at most 2^30.
template <class T>
T scaled(int32_t value, int scaleFactor) {
    if (scaleFactor > 31) return 0;
    if (scaleFactor > 0) {
        value = (value + ((1 << (scaleFactor - 1)) - 1) + ((value >> scaleFactor) & 1)) >> scaleFactor;
    }
    constexpr int32_t lowest = std::numeric_limits<T>::min(), highest = std::numeric_limits<T>::max();
    if (scaleFactor < 0) {
        return std::clamp<int64_t>(int64_t{value} * (int64_t{1} << std::min(-scaleFactor, 31)), lowest, highest);
    }
    return std::clamp(value, lowest, highest);
}

// The second source minus the first.
template <class T>
auto scaledDifference(int scaleFactor) {
    return [=](T a, T b) { return scaled<T>(int32_t{b} - a, scaleFactor); };
}

inline auto scaledProduct(int16_t factor, int scaleFactor) {
    return [=](int16_t a) { return scaled<int16_t>(int32_t{a} * factor, scaleFactor); };
}

// At least (at most) the level; for floats the level also stands for a NaN and for zeros of either sign.
template <class T>
auto raisedTo(T level) {
    return [=](T a) { return a > level ? a : level; };
}
template <class T>
auto loweredTo(T level) {
    return [=](T a) { return a < level ? a : level; };
}

template <class T>
struct Replacement {
    T threshold, value;
};

template <class T>
auto replaceAbove(Replacement<T> above) {
    return [=](T a) { return a > above.threshold ? above.value : a; };
}
template <class T>
auto replaceBelow(Replacement<T> below) {  // a NaN counts as below
    return [=](T a) { return a >= below.threshold ? a : below.value; };
}
template <class T>
auto replaceOutside(Replacement<T> below, Replacement<T> above) {
    return [=](T a) { return a > above.threshold ? above.value : replaceBelow(below)(a); };
}

template <class T>
T halfUp(float value) {  // without the rounding that value + 0.5 would bring
    value = saturated<T>(value);
    const float whole = std::floor(value);
    return truncated<T>(value - whole >= 0.5f ? whole + 1 : whole);
}
