// The rows of halving bytes in integers: sums around every second pixel first, then down the columns.
#pragma once

#include <smmintrin.h>

#include <algorithm>
#include <cstdlib>

#include "core/lanes.h"
#include "core/operand.h"

// The sums of 1 2 1 or 1 4 6 4 1 around every second pixel of a row that mirrors at its ends. Up to two values beyond
// them are overwritten.
template <int taps, int channels>
void sumBinomially(const uint8_t* row, int width, uint16_t* sums) {
    constexpr int weights[] = {1, taps == 3 ? 2 : 4, taps == 3 ? 1 : 6, 4, 1}, radius = taps / 2;
    constexpr int together = channels == 1 ? 8 : 2;
    const auto single = [=](int x) {
        for (int c = 0; c < channels; ++c) {
            int sum = 0;
            for (int j = 0; j < taps; ++j) {
                const int i = std::abs(2 * x + j - radius);
                sum += weights[j] * row[std::min(i, 2 * (width - 1) - i) * channels + c];
            }
            sums[x * channels + c] = sum;
        }
    };
    const auto several = [=](int x) {
        const auto weigh = [=](int j, int a, int b) {  // two neighbouring pixels, channel by channel
            __m128i bytes = load<__m128i>(row + (2 * x + j - radius) * channels);
            if constexpr (channels == 3) {
                bytes = _mm_shuffle_epi8(bytes, _mm_setr_epi8(0, 3, 1, 4, 2, 5, 6, 9, 7, 10, 8, 11, -1, -1, -1, -1));
            }
            return _mm_maddubs_epi16(bytes, _mm_set1_epi16(a + 256 * b));
        };
        __m128i sum = _mm_add_epi16(weigh(0, weights[0], weights[1]), weigh(2, weights[2], taps == 3 ? 0 : weights[3]));
        if constexpr (taps == 5) sum = _mm_add_epi16(sum, weigh(4, 1, 0));
        _mm_storeu_si128(reinterpret_cast<__m128i*>(sums + x * channels), sum);
    };
    const int count = (width + 1) / 2, last = (width - (channels == 1 ? 16 : 6) - radius) / 2;  // read inside the row
    int x = 1;
    single(0);
    if (last >= x) {
#pragma GCC unroll 2
        for (; x < last; x += together) several(x);
        several(last);
        x = last + together;
    }
    for (; x < count; ++x) single(x);
}

// The same down the columns. `half` is added before the division. Not inlined, to leave its loop all registers.
template <int taps>
[[gnu::noinline]] void weighBinomially(const uint16_t* const* r, int count, int half, uint8_t* dst) {
    if constexpr (taps == 3) {
        const auto formula = [=](uint16_t a, uint16_t b, uint16_t c) {
            return static_cast<uint16_t>(a + 2 * b + c + half) >> 4;
        };
        mapRow(count, formula, dst, r[0], r[1], r[2]);
    } else {
        const auto formula = [=](uint16_t a, uint16_t b, uint16_t c, uint16_t d, uint16_t e) {
            return static_cast<uint16_t>(a + e + 4 * (b + d) + 6 * c + half) >> 8;
        };
        mapRow(count, formula, dst, r[0], r[1], r[2], r[3], r[4]);
    }
}

// Any five taps, with 13 fractional bits; the sums keep 5. `taps` begins with the centre.
inline void sumFive(const uint8_t* pixels, const int16_t* taps, int count, int16_t* sums) {
    const int centre = taps[0], near = taps[1], far = taps[2];
    const uint16_t* const pairs = reinterpret_cast<const uint16_t*>(pixels);  // of bytes
    for (int i = 0; i < count; ++i) {
        const int16_t a = pairs[i] & 255, b = pairs[i] >> 8, c = pairs[i + 1] & 255, d = pairs[i + 1] >> 8,
                      e = pairs[i + 2] & 255, farPair = a + e, nearPair = b + d;
        sums[i] = (c * centre + nearPair * near + farPair * far) >> 8;
    }
}

// Makes a row from the five rows of sums around it. `grouped` is a multiple of eight: groups add the low and the high
// halves of the products apart and in pairs of lanes, so that carries are lost or reach a neighbour. The results show
// it.
inline void weighFive(const int16_t* const* rows, const int16_t* taps, int grouped, int count, uint8_t* dst) {
    constexpr int shift = 18, offset = 3 << 16;
    const int centre = taps[0], near = taps[1], far = taps[2];
    const auto eight = [&](int i) {
        const auto row = [=](int j) { return load<__m128i>(rows[j] + i); };
        __m128i low{}, high{};
        const auto add = [&](__m128i sums, int tap) {
            low = _mm_add_epi32(low, _mm_mullo_epi16(sums, _mm_set1_epi16(tap)));
            high = _mm_add_epi32(high, _mm_mulhi_epi16(sums, _mm_set1_epi16(tap)));
        };
        add(row(2), centre);
        add(_mm_add_epi32(row(1), row(3)), near);
        add(_mm_add_epi32(row(0), row(4)), far);
        const auto scaled = [=](__m128i sums) {
            return _mm_srai_epi32(_mm_add_epi32(sums, _mm_set1_epi32(offset)), shift);
        };
        const __m128i words =
            _mm_packs_epi32(scaled(_mm_unpacklo_epi16(low, high)), scaled(_mm_unpackhi_epi16(low, high)));
        return _mm_packus_epi16(words, words);
    };
    for (int i = 0; i < grouped; i += 8) _mm_storel_epi64(reinterpret_cast<__m128i*>(dst + i), eight(i));
    for (int i = grouped; i < count; ++i) {
        const int64_t sum = int64_t{rows[2][i]} * centre + int64_t{rows[1][i] + rows[3][i]} * near +
                            int64_t{rows[0][i] + rows[4][i]} * far;
        dst[i] = static_cast<uint8_t>(std::clamp<int64_t>((sum + offset) >> shift, 0, 255));
    }
}
