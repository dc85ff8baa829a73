// The loop of every filter along rows of any border and kernel length. A filter is a few formulas, each of which turns
// the pixels under the kernel into an output; where the first and last outputs differ from the others, or how many are
// made at a time, is the filter's to say, for its order of additions and its rounding are part of its results.
#pragma once

#include <algorithm>

#include "filters/eight_floats.h"
#include "image/border.h"

// The pixels under the kernel, for makeOutputs.
template <int channels, class S>
struct Pixels {
    const S* first;  // under the first tap for the first output

    const S* operator()(int tap) const { return first + tap * channels; }
};

// Adds the products of every step-th tap to a sum, one after the other.
inline auto addProducts(auto sum, auto pixels, const auto* taps, int from, int to, int step = 1) {
#pragma GCC unroll 2
    for (int t = from; t < to; t += step) sum = sum + pixels[t] * taps[t];
    return sum;
}
inline auto sumProducts(auto pixels, const auto* taps, int from, int to, int step = 1) {
    return addProducts(decltype(pixels[0]){}, pixels, taps, from, to, step);
}

// Exact sums are rounded once. Eight of them must fit 32 bits.
template <class Taps>
inline double unroundedSum(OneOutput<Taps> pixels, const auto* taps, int from, int to) {
    double sum = 0;
    for (int t = from; t < to; ++t) sum += static_cast<double>(taps[t]) * pixels[t];
    return sum;
}
template <class Taps>
inline float exactSum(OneOutput<Taps> pixels, const int16_t* taps, int from, int to) {
    return static_cast<float>(unroundedSum(pixels, taps, from, to));
}
template <int channels, class S>
inline EightFloats exactSum(EightOutputs<Pixels<channels, S>> pixels, const int16_t* taps, int from, int to) {
    const S* const first = pixels.taps(0) + pixels.i;
    __m128i low{}, high{};
    const auto add = [&](__m128i pixels, __m128i nextPixels, __m128i pair) {
        pair = _mm_shuffle_epi32(pair, 0);
        low = _mm_add_epi32(low, _mm_madd_epi16(_mm_unpacklo_epi16(pixels, nextPixels), pair));
        high = _mm_add_epi32(high, _mm_madd_epi16(_mm_unpackhi_epi16(pixels, nextPixels), pair));
    };
    int t = from;
#pragma GCC unroll 2
    for (; t + 1 < to; t += 2) {
        add(loadShorts(first + t * channels), loadShorts(first + (t + 1) * channels), _mm_loadu_si32(taps + t));
    }
    if (t < to) add(loadShorts(first + t * channels), __m128i{}, _mm_cvtsi32_si128(static_cast<uint16_t>(taps[t])));
    return toFloats(low, high);
}

// Sums that wrap, a single one to 32 bits and eight to 16.
template <class Taps>
inline uint32_t wrappedSum(OneOutput<Taps> pixels, const int16_t* taps, int count) {
    uint32_t sum = 0;
    for (int t = 0; t < count; ++t) sum += static_cast<uint32_t>(taps[t] * pixels.taps(t)[pixels.i]);
    return sum;
}
template <int channels, class S>
inline __m128i wrappedSum(EightOutputs<Pixels<channels, S>> pixels, const int16_t* taps, int count) {
    const S* const first = pixels.taps(0) + pixels.i;
    __m128i sum{};
#pragma GCC unroll 2
    for (int t = 0; t < count; ++t) {
        sum = _mm_add_epi16(sum, _mm_mullo_epi16(loadShorts(first + t * channels), _mm_set1_epi16(taps[t])));
    }
    return sum;
}

// Outputs from .. to-1, in every row the same unless a function of the row takes its place.
struct Range {
    int from, to;

    Range operator()(int) const { return *this; }
};

template <int channels, class S, class T, class Tap>
struct RowFilter {
    using P = PixelOf<S, channels>;

    Image<const S> src;
    T* const* dst;
    ImageSize size;
    const Tap* taps;
    int tapCount, anchor;
    BorderType border;
    const S* borderValue;
    uint8_t* buffer;  // for 2 x (tapCount - 1) pixels, then perhaps the taps as floats

    const float* scaledTaps(float scale) const {
        float* const scaled = reinterpret_cast<float*>(buffer + 2 * (tapCount - 1) * sizeof(P));
        for (int t = 0; t < tapCount; ++t) scaled[t] = taps[t] * scale;
        return scaled;
    }

    // The outputs in the middle of a row, which see none but its own pixels.
    int middle() const { return std::max(0, size.width - tapCount + 1); }

    // The formulas of the outputs near the ends of a row, and of those in the middle: `main` makes the ones that
    // range(y) gives for row y, `rest` the others.
    Status run(auto left, auto right, auto main, auto rest, auto range) const {
        const Axis axis = rowAxis(size.width, anchor, tapCount - 1 - anchor, border);
        const int start = std::min(anchor, size.width), end = start + middle();
        for (int y = 0; y < size.height; ++y) {
            const S* const row = src.row(y);
            const auto nearEnd = [&](int first, int last, auto formula) {
                if (first == last) return;
                extendRow(reinterpret_cast<const P*>(row), axis, first - anchor, last - anchor + tapCount - 1,
                          reinterpret_cast<const P*>(borderValue), reinterpret_cast<P*>(buffer));
                makeOutputs(Pixels<channels, S>{reinterpret_cast<const S*>(buffer)}, 0, (last - first) * channels,
                            dst[y] + first * channels, formula);
            };
            const auto inMiddle = [&](int first, int last, auto formula) {
                makeOutputs(Pixels<channels, S>{row}, first * channels, last * channels, dst[y] + start * channels,
                            formula);
            };
            const Range mainRange = range(y);
            nearEnd(0, start, left);
            inMiddle(0, mainRange.from, rest);
            inMiddle(mainRange.from, mainRange.to, main);
            inMiddle(mainRange.to, middle(), rest);
            nearEnd(end, size.width, right);
        }
        return StatusOk;
    }

    Status run(auto end, auto main, auto rest, auto range) const { return run(end, end, main, rest, range); }
    Status run(auto end, auto main) const { return run(end, main, main, Range{0, middle()}); }
};
