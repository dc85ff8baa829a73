// Float results as 8- and 16-bit integers, saturated; a NaN gives the lowest value.
#pragma once

#include <smmintrin.h>

#include <cmath>
#include <cstdint>
#include <limits>
#include <type_traits>

template <class T>
float saturated(float value) {
    constexpr float lowest = std::numeric_limits<T>::min(), highest = std::numeric_limits<T>::max();
    value = value > lowest ? value : lowest;
    return value < highest ? value : highest;
}

// In the caller's rounding mode. Unlike lrintf, irintf lets loops vectorise in 64-bit builds (the benchmarks) too.
template <class T>
T rounded(float value) {
    return static_cast<T>(__builtin_irintf(saturated<T>(value)));
}

// A row of them: the compiler does not find the saturating instructions.
template <class T>
void roundRow(const float* src, int count, T* dst) {
    const __m128 highest = _mm_set1_ps(std::numeric_limits<T>::max());
    const auto four = [&](int i) { return _mm_cvtps_epi32(_mm_min_ps(highest, _mm_loadu_ps(src + i))); };
    int i = 0;
    for (; i + 8 <= count; i += 8) {
        const __m128i low = four(i), high = four(i + 4);
        if constexpr (std::is_same_v<T, uint16_t>) {
            _mm_storeu_si128(reinterpret_cast<__m128i*>(dst + i), _mm_packus_epi32(low, high));
        } else if constexpr (std::is_same_v<T, int16_t>) {
            _mm_storeu_si128(reinterpret_cast<__m128i*>(dst + i), _mm_packs_epi32(low, high));
        } else {
            const __m128i words = _mm_packs_epi32(low, high);
            _mm_storel_epi64(reinterpret_cast<__m128i*>(dst + i), _mm_packus_epi16(words, words));
        }
    }
    for (; i < count; ++i) dst[i] = rounded<T>(src[i]);
}

template <class T>
T truncated(float value) {
    return static_cast<T>(static_cast<int>(saturated<T>(value)));
}
