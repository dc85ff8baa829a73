// Eight floats that calculate like one, so that a formula serves eight neighbouring outputs as well as a single one.
#pragma once

#include <smmintrin.h>

#include <cstdint>
#include <limits>
#include <type_traits>

#include "core/rounding.h"

struct EightFloats {
    __m128 low{}, high{};
};

inline EightFloats operator+(EightFloats a, EightFloats b) {
    return {_mm_add_ps(a.low, b.low), _mm_add_ps(a.high, b.high)};
}
inline EightFloats operator*(EightFloats a, float b) {
    return {_mm_mul_ps(a.low, _mm_set1_ps(b)), _mm_mul_ps(a.high, _mm_set1_ps(b))};
}

inline __m128i loadShorts(const void* src) { return _mm_loadu_si128(static_cast<const __m128i*>(src)); }
inline __m128i loadShorts(const uint8_t* src) {
    return _mm_cvtepu8_epi16(_mm_loadl_epi64(reinterpret_cast<const __m128i*>(src)));
}

inline EightFloats toFloats(__m128i low, __m128i high) { return {_mm_cvtepi32_ps(low), _mm_cvtepi32_ps(high)}; }
inline EightFloats loadFloats(const float* src) { return {_mm_loadu_ps(src), _mm_loadu_ps(src + 4)}; }
inline EightFloats loadFloats(const int16_t* src) {
    const __m128i values = loadShorts(src);
    return toFloats(_mm_cvtepi16_epi32(values), _mm_srai_epi32(_mm_unpackhi_epi16(values, values), 16));
}
inline EightFloats loadFloats(const uint16_t* src) {
    const __m128i values = loadShorts(src);
    return toFloats(_mm_cvtepu16_epi32(values), _mm_unpackhi_epi16(values, __m128i{}));
}

inline void store(float* dst, EightFloats values) {
    _mm_storeu_ps(dst, values.low);
    _mm_storeu_ps(dst + 4, values.high);
}
inline void store(void* dst, __m128i values) { _mm_storeu_si128(static_cast<__m128i*>(dst), values); }

// Integers come as 16-bit ones, and saturate where they are stored as bytes.
inline void storeEight(float* dst, EightFloats values) { store(dst, values); }
template <class T>
void storeEight(T* dst, __m128i shorts) {
    if constexpr (sizeof(T) == 2) {
        store(dst, shorts);
    } else {
        const __m128i bytes = std::is_signed_v<T> ? _mm_packs_epi16(shorts, shorts) : _mm_packus_epi16(shorts, shorts);
        _mm_storel_epi64(reinterpret_cast<__m128i*>(dst), bytes);
    }
}

// The counterparts of rounding.h, packed to 16 bits.
template <class T>
EightFloats saturated(EightFloats values) {
    const __m128 lowest = _mm_set1_ps(std::numeric_limits<T>::min()),
                 highest = _mm_set1_ps(std::numeric_limits<T>::max());
    return {_mm_min_ps(_mm_max_ps(values.low, lowest), highest), _mm_min_ps(_mm_max_ps(values.high, lowest), highest)};
}

template <class T>
__m128i rounded(EightFloats values) {
    return roundedWords<T>(values.low, values.high);
}

template <class T>
__m128i truncated(EightFloats values) {
    values = saturated<T>(values);
    const __m128i low = _mm_cvttps_epi32(values.low), high = _mm_cvttps_epi32(values.high);
    return std::is_signed_v<T> ? _mm_packs_epi32(low, high) : _mm_packus_epi32(low, high);
}

// Where the values under each of a few taps begin, which may then wait in registers.
template <int count, class T>
struct FewTaps {
    const T* starts[count];

    explicit FewTaps(const auto& rows) {
        for (int j = 0; j < count; ++j) starts[j] = rows[j];
    }
    const T* operator()(int j) const { return starts[j]; }
};

// taps(j) is where the values under tap j begin; a formula sees those of one output, or of eight.
template <class Taps>
struct OneOutput {
    Taps taps;
    int i;

    float operator[](int j) const { return taps(j)[i]; }
};
template <class Taps>
struct EightOutputs {
    Taps taps;
    int i;

    EightFloats operator[](int j) const { return loadFloats(taps(j) + i); }
};

// Makes dst[from .. to-1] by one formula: eight outputs at a time, if it takes them, then single ones.
template <class Taps>
void makeOutputs(Taps taps, int from, int to, auto* dst, auto formula) {
    if constexpr (std::is_invocable_v<decltype(formula), EightOutputs<Taps>>) {
        for (; from + 8 <= to; from += 8) storeEight(dst + from, formula(EightOutputs<Taps>{taps, from}));
    }
    for (; from < to; ++from) dst[from] = formula(OneOutput<Taps>{taps, from});
}
