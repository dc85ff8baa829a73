// The arithmetic of the Low_16s pipelines: a 16-bit sum times the divisor's reciprocal in 14 fraction bits.
#pragma once

#include <smmintrin.h>

#include <cstdint>

inline int lowScale(int32_t divisor) { return 16384 / divisor; }

// Eight sums that have wrapped to 16 bits; the results saturate.
inline __m128i lowLanes(__m128i sums, int scale) {
    const __m128i factor = _mm_set1_epi16(static_cast<int16_t>(scale));
    const __m128i low = _mm_mullo_epi16(sums, factor), high = _mm_mulhi_epi16(sums, factor);
    return _mm_packs_epi32(_mm_srai_epi32(_mm_unpacklo_epi16(low, high), 14),
                           _mm_srai_epi32(_mm_unpackhi_epi16(low, high), 14));
}

inline int16_t lowLanes(uint32_t sum, int scale) {  // as one of the eight
    return static_cast<int16_t>(_mm_cvtsi128_si32(lowLanes(_mm_cvtsi32_si128(sum), scale)));
}

// A single 32-bit sum; the result wraps.
inline int16_t lowSingle(uint32_t sum, int scale) {
    return static_cast<int16_t>(static_cast<int32_t>(sum * static_cast<uint32_t>(scale)) >> 14);
}
