// Sums of the pixels under a symmetric kernel, along a row or down a column of rows. The products of the pairs of taps
// are added from the outermost in, that of the centre last; this order is part of the filters' results.
#pragma once

#include <algorithm>
#include <type_traits>

#include "filters/pixel_sums.h"

// Bytes, and sums of two of them, become floats only when they are weighted.
inline EightFloats operator*(EightShorts a, float b) {
    return toFloats(_mm_unpacklo_epi16(a.values, __m128i{}), _mm_unpackhi_epi16(a.values, __m128i{})) * b;
}

struct SixteenFloats {
    EightFloats low, high;
};
inline SixteenFloats operator+(SixteenFloats a, SixteenFloats b) { return {a.low + b.low, a.high + b.high}; }
inline SixteenFloats operator*(SixteenFloats a, float b) { return {a.low * b, a.high * b}; }

inline EightShorts loadEight(const uint8_t* src) { return {loadShorts(src)}; }
inline EightFloats loadEight(const float* src) { return loadFloats(src); }
inline SixteenFloats loadSixteen(const float* src) { return {loadFloats(src), loadFloats(src + 8)}; }

template <class T>
void storeRounded(T* dst, float sum) {
    if constexpr (std::is_same_v<T, float>) {
        *dst = sum;
    } else {
        *dst = rounded<T>(sum);
    }
}
template <class T>
void storeRounded(T* dst, EightFloats sums) {
    if constexpr (std::is_same_v<T, float>) {
        storeEight(dst, sums);
    } else {
        storeEight(dst, rounded<std::conditional_t<sizeof(T) == 1, int16_t, T>>(sums));
    }
}
template <class T>
void storeRounded(T* dst, SixteenFloats sums) {
    storeRounded(dst, sums.low);
    storeRounded(dst + 8, sums.high);
}

// The taps of a row lie in it, a pixel apart.
template <class T>
struct RowTaps {
    T* first;
    int channels;

    const T* operator[](int j) const { return first + j * channels; }
};

// A radius that is a constant makes outputs eight at a time, any other sixteen.
template <class T>
void addPairs(const auto& taps, auto radius, const auto& weights, T* dst, int count) {
    const auto sum = [&](auto load) {
        const auto product = [&](int j) { return (load(taps[j]) + load(taps[2 * radius - j])) * weights[j]; };
        auto sum = product(0);
        for (int j = 1; j < radius; ++j) sum = sum + product(j);
        return sum + load(taps[radius]) * weights[radius];
    };
    const auto make = [=](auto load) {
        return [=](int i) { storeRounded(dst + i, sum([=](auto* tap) { return load(tap + i); })); };
    };
    if constexpr (std::is_same_v<decltype(radius), int>) {
        if (inGroups<16>(count, make(loadSixteen))) return;
    }
    if (inGroups<8>(count, make([](auto* tap) { return loadEight(tap); }))) return;
    for (int i = 0; i < count; ++i) storeRounded(dst + i, sum([=](auto* tap) { return tap[i]; }));
}

constexpr int fewPairs = 3;  // so many may come as bytes, too

// Makes `count` values of dst, which overlaps none of the taps.
template <class T>
[[gnu::noinline, gnu::flatten]] void addSymmetric(auto taps, int radius, const float* weights, T* dst, int count) {
    using Tap = std::decay_t<decltype(taps[0])>;
    const auto addFew = [=]<int few>(std::integral_constant<int, few> radius) {
        Tap starts[2 * few + 1];  // these and the weights wait in registers
        for (int j = 0; j <= 2 * few; ++j) starts[j] = taps[j];
        float ownWeights[few + 1];
        std::copy_n(weights, few + 1, ownWeights);
        addPairs(starts, radius, ownWeights, dst, count);
    };
    switch (radius) {
        case 1:
            return addFew(std::integral_constant<int, 1>());
        case 2:
            return addFew(std::integral_constant<int, 2>());
        case fewPairs:
            return addFew(std::integral_constant<int, fewPairs>());
    }
    if constexpr (std::is_same_v<Tap, const float*>) addPairs(taps, radius, weights, dst, count);
}
