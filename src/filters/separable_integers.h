// The two passes of the separable filter over bytes, in integers: the same results in a fraction of the time, for
// kernels whose sums floats hold exactly.
#pragma once

#include "filters/eight_floats.h"
#include "filters/integer_sums.h"
#include "image/border.h"

template <int channels>
struct IntegerPasses {
    using Sum = int16_t;

    IntegerTaps rowTaps, columnTaps;
    int left, right, width, divisor;

    bool exact() const {
        return width * channels >= 16 && divisor > 0 && divisor <= 4096 && (divisor & (divisor - 1)) == 0 &&
               rowTaps.count <= IntegerTaps::most && rowTaps.highest <= INT8_MAX && rowTaps.magnitude <= 128 &&
               columnTaps.count <= IntegerTaps::most && columnTaps.magnitude <= 512;
    }

    // The extended row lies behind the sums: a row of the ring has room for as many floats.
    void row(const uint8_t* pixels, const Axis& x, const uint8_t* value, int16_t* sums) const {
        const int count = width * channels;
        uint8_t* const extended = reinterpret_cast<uint8_t*>(sums + count);
        extendRow<uint8_t, channels>(pixels, x, -left, width + right, value, extended);
        const auto line = [=](int j) { return extended + j * channels; };
        withCount<1, 2, 3>((rowTaps.count + 1) / 2, [&](auto pairs) {
            sumPairs<uint8_t>(pairs, rowTaps, line, count, [=](int i, __m128i low, __m128i high) {
                store(sums + i, low);
                store(sums + i + 8, high);
            });
        });
    }

    void constantRow(const uint8_t* value, int16_t* sums) const {
        row(nullptr, Axis{0, 0, width, BorderConstant}, value, sums);
    }

    template <class T>
    void columns(const int16_t* const* window, int, T* dst) const {
        const int count = width * channels, largest = UINT8_MAX * rowTaps.magnitude * columnTaps.magnitude;
        const __m128i shift = _mm_cvtsi32_si128(2 * __builtin_ctz(divisor));
        const auto line = [=](int j) { return window[j]; };
        if (divisor == 1 ? largest <= INT16_MAX : rowTaps.lowest + columnTaps.lowest == 0 && largest <= UINT16_MAX) {
            return withCount<1, 2, 3, 5>(columnTaps.count, [&](auto taps) {
                sumShorts(taps, columnTaps, line, count,
                          [=](int i, __m128i sums) { store(dst + i, _mm_srl_epi16(sums, shift)); });
            });
        }
        const auto divided = [=](__m128i sums) {  // towards zero
            return _mm_sign_epi32(_mm_srl_epi32(_mm_abs_epi32(sums), shift), sums);
        };
        withCount<1, 2, 3>((columnTaps.count + 1) / 2, [&](auto pairs) {
            sumPairs<int16_t>(pairs, columnTaps, line, count, [=](int i, __m128i low, __m128i high) {
                store(dst + i, _mm_packs_epi32(divided(low), divided(high)));
            });
        });
    }
};
