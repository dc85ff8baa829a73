// Float results as 8- and 16-bit integers, saturated; a NaN gives the lowest value.
#pragma once

#include <smmintrin.h>

#include <algorithm>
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

template <class T>
T rounded(float value) {  // in the caller's rounding mode
    constexpr float highest = std::numeric_limits<T>::max();
    constexpr int lowest = std::numeric_limits<T>::min();
    return static_cast<T>(std::max(__builtin_irintf(highest < value ? highest : value), lowest));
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

template <class T>
T halfUp(float value) {  // without the rounding that value + 0.5 would bring
    value = saturated<T>(value);
    const float whole = std::floor(value);
    return truncated<T>(value - whole >= 0.5f ? whole + 1 : whole);
}
