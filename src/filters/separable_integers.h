// The passes of the separable filter over bytes, in integers where floats would hold every sum exactly: the same
// results in a fraction of the time.
#pragma once

#include "filters/eight_floats.h"
#include "filters/integer_sums.h"
#include "image/border.h"

template <int channels>
struct ByteRows {
    IntegerTaps taps;
    int tapCount, width;

    bool exact() const {
        return width * channels >= 16 && taps.count <= IntegerTaps::most && taps.highest <= INT8_MAX &&
               taps.magnitude <= 128;
    }

    // `extended` has room for the pixels that the kernel reaches.
    void sum(const uint8_t* pixels, const Axis& x, const uint8_t* value, uint8_t* extended, int16_t* sums) const {
        extendRow<uint8_t, channels>(pixels, x, -((tapCount - 1) / 2), width + tapCount / 2, value, extended);
        const auto line = [=](int j) { return extended + j * channels; };
        withCount<1, 2, 3, 4>((taps.count + 1) / 2, [&](auto pairs) {
            sumPairs<uint8_t>(pairs, taps, line, width * channels, [=](int i, __m128i low, __m128i high) {
                store(sums + i, low);
                store(sums + i + 8, high);
            });
        });
    }
};

template <int channels>
struct IntegerPasses {
    using Sum = int16_t;

    ByteRows<channels> rows;
    IntegerTaps columnTaps;
    int divisor;

    bool exact() const {
        return rows.exact() && columnTaps.count <= IntegerTaps::most && columnTaps.magnitude <= 512 && divisor > 0 &&
               divisor <= 4096 && (divisor & (divisor - 1)) == 0;
    }

    // The extended row lies behind the sums: a row of the ring has room for as many floats.
    void row(const uint8_t* pixels, const Axis& x, const uint8_t* value, int16_t* sums) const {
        rows.sum(pixels, x, value, reinterpret_cast<uint8_t*>(sums + rows.width * channels), sums);
    }

    void constantRow(const uint8_t* value, int16_t* sums) const {
        row(nullptr, Axis{0, 0, rows.width, BorderConstant}, value, sums);
    }

    template <class T>
    void columns(const int16_t* const* window, int, T* dst) const {
        const int count = rows.width * channels, largest = UINT8_MAX * rows.taps.magnitude * columnTaps.magnitude;
        const __m128i shift = _mm_cvtsi32_si128(2 * __builtin_ctz(divisor));
        const auto line = [=](int j) { return window[j]; };
        if (divisor == 1 ? largest <= INT16_MAX : rows.taps.lowest + columnTaps.lowest == 0 && largest <= UINT16_MAX) {
            return withTaps<1, 2, 3, 4, 5>(columnTaps, [&](auto taps) {
                sumShorts(taps, columnTaps, line, count,
                          [=](int i, __m128i sums) { storeEight(dst + i, _mm_srl_epi16(sums, shift)); });
            });
        }
        const auto divided = [=](__m128i sums) {  // towards zero
            return _mm_sign_epi32(_mm_srl_epi32(_mm_abs_epi32(sums), shift), sums);
        };
        withCount<1, 2, 3, 4>((columnTaps.count + 1) / 2, [&](auto pairs) {
            sumPairs<int16_t>(pairs, columnTaps, line, count, [=](int i, __m128i low, __m128i high) {
                storeEight(dst + i, _mm_packs_epi32(divided(low), divided(high)));
            });
        });
    }
};
