// The loop of every filter along rows of any border and kernel length. A filter is a few formulas, each of which turns
// the pixels under the kernel into an output; where the first and last outputs differ from the others, or how many are
// made at a time, is the filter's to say, for its order of additions and its rounding are part of its results.
#pragma once

#include <algorithm>
#include <type_traits>

#include "filters/eight_floats.h"
#include "image/border.h"

// The pixels under the kernel for output x ...
template <int channels, class S>
struct OneWindow {
    const S* first;
    int x;

    float operator[](int tap) const { return first[tap * channels]; }
    static float zero() { return 0; }

    double unroundedSum(const auto* taps, int from, int to) const {
        double sum = 0;
        for (int t = from; t < to; ++t) sum += static_cast<double>(taps[t]) * first[t * channels];
        return sum;
    }
    float exactSum(const auto* taps, int from, int to) const {
        return static_cast<float>(unroundedSum(taps, from, to));
    }

    uint32_t wrappedSum(const int16_t* taps, int count) const {
        uint32_t sum = 0;
        for (int t = 0; t < count; ++t) sum += static_cast<uint32_t>(taps[t] * first[t * channels]);
        return sum;
    }
};

// ... and for eight neighbouring ones.
template <int channels, class S>
struct EightWindows {
    const S* first;

    EightFloats operator[](int tap) const { return loadFloats(first + tap * channels); }
    static EightFloats zero() { return {}; }

    EightFloats exactSum(const int16_t* taps, int from, int to) const {  // where 32 bits hold it
        __m128i low{}, high{};
        const auto add = [&](__m128i pixels, __m128i nextPixels, uint16_t tap, uint16_t nextTap) {
            const __m128i pair = _mm_set1_epi32(tap | nextTap << 16);
            low = _mm_add_epi32(low, _mm_madd_epi16(_mm_unpacklo_epi16(pixels, nextPixels), pair));
            high = _mm_add_epi32(high, _mm_madd_epi16(_mm_unpackhi_epi16(pixels, nextPixels), pair));
        };
        int t = from;
        for (; t + 1 < to; t += 2) {
            add(loadShorts(first + t * channels), loadShorts(first + (t + 1) * channels), taps[t], taps[t + 1]);
        }
        if (t < to) add(loadShorts(first + t * channels), __m128i{}, taps[t], 0);
        return toFloats(low, high);
    }

    __m128i wrappedSum(const int16_t* taps, int count) const {
        __m128i sum{};
        for (int t = 0; t < count; ++t) {
            sum = _mm_add_epi16(sum, _mm_mullo_epi16(loadShorts(first + t * channels), _mm_set1_epi16(taps[t])));
        }
        return sum;
    }
};

// Adds the products of every step-th tap to a sum, one after the other.
auto addProducts(auto sum, auto pixels, const auto* taps, int from, int to, int step = 1) {
    for (int t = from; t < to; t += step) sum = sum + pixels[t] * taps[t];
    return sum;
}

// The outputs from .. to-1 of a row. `src` holds the pixels under the first of them.
template <int channels, class S, class T>
void makeOutputs(const S* src, T* dst, int from, int to, auto formula) {
    const int count = (to - from) * channels;
    int i = 0;
    dst += from * channels;
    if constexpr (std::is_invocable_v<decltype(formula), EightWindows<channels, S>>) {
        for (; i + 8 <= count; i += 8) store(dst + i, formula(EightWindows<channels, S>{src + i}));
    }
    for (; i < count; ++i) dst[i] = formula(OneWindow<channels, S>{src + i, from + i / channels});
}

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

    // `end` makes the outputs near the ends of the rows. Of those in the middle `main` makes from .. to-1, `rest` the
    // others.
    Status run(auto end, auto main, auto rest, int to, int from = 0) const {
        const Axis axis = rowAxis(size.width, anchor, tapCount - 1 - anchor, border);
        const int left = std::min(anchor, size.width), right = left + middle();
        for (int y = 0; y < size.height; ++y) {
            const S* const row = src.row(y);
            const auto nearEnd = [&](int first, int last) {
                if (first == last) return;
                extendRow(reinterpret_cast<const P*>(row), axis, first - anchor, last - anchor + tapCount - 1,
                          reinterpret_cast<const P*>(borderValue), reinterpret_cast<P*>(buffer));
                makeOutputs<channels>(reinterpret_cast<const S*>(buffer), dst[y], first, last, end);
            };
            const auto inMiddle = [&](int first, int last, auto formula) {
                makeOutputs<channels>(row + first * channels, dst[y], left + first, left + last, formula);
            };
            nearEnd(0, left);
            inMiddle(0, from, rest);
            inMiddle(from, to, main);
            inMiddle(to, right - left, rest);
            nearEnd(right, size.width);
        }
        return StatusOk;
    }

    Status run(auto end, auto main) const { return run(end, main, main, middle()); }
};
