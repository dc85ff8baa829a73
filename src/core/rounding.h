// Float results as 8- and 16-bit integers, saturated; a NaN gives the lowest value.
#pragma once

#include <smmintrin.h>

#include <algorithm>
#include <cstdint>
#include <limits>
#include <type_traits>

template <class T>
float saturated(float value) {
    constexpr float lowest = std::numeric_limits<T>::min(), highest = std::numeric_limits<T>::max();
    value = value > lowest ? value : lowest;
    return value < highest ? value : highest;
}

template <class T>
T rounded(float value) {  // in the caller's rounding mode
    constexpr float highest = std::numeric_limits<T>::max();
    constexpr int lowest = std::numeric_limits<T>::min();
    return static_cast<T>(std::max(__builtin_irintf(highest < value ? highest : value), lowest));
}

// Eight of them for a 16-bit type: the compiler does not find the saturating instructions.
template <class T>
__m128i roundedWords(__m128 a, __m128 b) {
    const __m128 highest = _mm_set1_ps(std::numeric_limits<T>::max());  // beyond int32 the conversion has but one value
    const __m128i low = _mm_cvtps_epi32(_mm_min_ps(highest, a)), high = _mm_cvtps_epi32(_mm_min_ps(highest, b));
    return std::is_signed_v<T> ? _mm_packs_epi32(low, high) : _mm_packus_epi32(low, high);
}

template <class T>
void roundRow(const float* src, int count, T* dst) {
    int i = 0;
    for (; i + 8 <= count; i += 8) {
        const __m128 low = _mm_loadu_ps(src + i), high = _mm_loadu_ps(src + i + 4);
        __m128i* const to = reinterpret_cast<__m128i*>(dst + i);
        if constexpr (sizeof(T) == 2) {
            _mm_storeu_si128(to, roundedWords<T>(low, high));
        } else {
            const __m128i words = roundedWords<int16_t>(low, high);
            _mm_storel_epi64(to, _mm_packus_epi16(words, words));
        }
    }
    for (; i < count; ++i) dst[i] = rounded<T>(src[i]);
}

template <class T>
T truncated(float value) {
    return static_cast<T>(static_cast<int>(saturated<T>(value)));
}
