// Windows whose pixels lie between those of an image. Callers get these bits: the order of the sums is fixed.
#pragma once

#include <smmintrin.h>

#include <algorithm>

#include "core/operand.h"

// Weights of the four pixels around a place that lies x to the right of the upper left one and y below it.
struct FloatWeights {
    float left, right, upper, lower, upperLeft, upperRight, lowerLeft, lowerRight;

    FloatWeights(float x, float y)
        : left(1 - x),
          right(x),
          upper(1 - y),
          lower(y),
          upperLeft(left * upper),
          upperRight(upper * right),
          lowerLeft(left * lower),
          lowerRight(right * lower) {}

    float corner(float a) const { return a * (left + right); }
    float across(float a, float b) const { return a * left + b * right; }
    float down(float a, float c) const { return a * upper + c * lower; }
    float operator()(float a, float b, float c, float d) const {
        return (a * upperLeft + b * upperRight) + (c * lowerLeft + d * lowerRight);
    }
};

// The same in 14 fraction bits, for 8-bit pixels; results are divided by 2^scaleFactor.
struct FixedWeights {
    int16_t left, right, upper, lower, upperLeft, upperRight, lowerLeft, lowerRight;
    int half, shift;

    // Up to a scale factor of -8 all results fit 16 bits, from 9 on all are 0.
    FixedWeights(float x, float y, int scaleFactor = 0)
        : right(fixed(x)), lower(fixed(y)), shift(14 + std::clamp(scaleFactor, -8, 9)) {
        left = one - right;
        upper = one - lower;
        half = 1 << (shift - 1);
        const auto product = [](int a, int b) { return static_cast<int16_t>((a * b + one) >> 14); };
        int16_t weights[] = {product(left, upper), product(left, lower), product(right, upper), product(right, lower)};
        *std::max_element(weights, weights + 4) -= weights[0] + weights[1] + weights[2] + weights[3] - one;
        upperLeft = weights[0];
        lowerLeft = weights[1];
        upperRight = weights[2];
        lowerRight = weights[3];
    }

    int corner(int16_t a) const { return (a * one + half) >> shift; }
    int across(int16_t a, int16_t b) const { return (a * left + b * right + half) >> shift; }
    int down(int16_t a, int16_t c) const { return (a * upper + c * lower + half) >> shift; }
    int operator()(int16_t a, int16_t b, int16_t c, int16_t d) const {
        return (a * upperLeft + b * upperRight + (c * lowerLeft + d * lowerRight) + half) >> shift;
    }

private:
    static constexpr int one = 1 << 14;

    static int16_t fixed(float fraction) {
        return fraction > 0 ? static_cast<int16_t>(std::min(fraction, 1.0f) * one + 0.5f) : 0;
    }
};

// 8-bit pixels that stay integers take the fixed weights.
template <class Dst, class Src>
using WeightsFor =
    std::conditional_t<std::is_same_v<Src, uint8_t> && std::is_integral_v<Dst>, FixedWeights, FloatWeights>;

template <class Dst>
Dst stored(int value) {
    return static_cast<Dst>(value);
}
template <class Dst>
Dst stored(float value) {  // means of pixels fit their type
    if constexpr (std::is_same_v<Dst, float>) return value;
    return static_cast<Dst>(__builtin_irintf(value));
}

// A row between two; the compiler does not find the instruction that adds two products.
template <class Dst>
void interpolateRow(const uint8_t* above, const uint8_t* below, int count, const FixedWeights& w, Dst* dst) {
    const auto pair = [](int16_t left, int16_t right) { return _mm_set1_epi32((left & 0xFFFF) | right << 16); };
    const __m128i upper = pair(w.upperLeft, w.upperRight), lower = pair(w.lowerLeft, w.lowerRight);
    const __m128i half = _mm_set1_epi32(w.half), shift = _mm_cvtsi32_si128(w.shift), zero = _mm_setzero_si128();
    const auto eight = [=](int x) {
        const auto neighbours = [x](const uint8_t* row) {
            const auto from = reinterpret_cast<const __m128i*>(row + x);
            return _mm_unpacklo_epi8(_mm_loadl_epi64(from), _mm_loadl_epi64(advance(from, 1)));
        };
        const __m128i a = neighbours(above), c = neighbours(below);
        const auto mean = [=](__m128i a, __m128i c) {
            const __m128i sum = _mm_add_epi32(_mm_madd_epi16(a, upper), _mm_madd_epi16(c, lower));
            return _mm_srl_epi32(_mm_add_epi32(sum, half), shift);
        };
        const __m128i means = _mm_packus_epi32(mean(_mm_unpacklo_epi8(a, zero), _mm_unpacklo_epi8(c, zero)),
                                               mean(_mm_unpackhi_epi8(a, zero), _mm_unpackhi_epi8(c, zero)));
        return sizeof(Dst) == 1 ? _mm_packus_epi16(means, means) : means;
    };
    const auto store = [=](int x, __m128i means) {
        if (sizeof(Dst) == 1) {
            _mm_storel_epi64(reinterpret_cast<__m128i*>(dst + x), means);
        } else {
            _mm_storeu_si128(reinterpret_cast<__m128i*>(dst + x), means);
        }
    };
    if (count < 8) {
        mapRow(
            count, [w](uint8_t a, uint8_t b, uint8_t c, uint8_t d) { return static_cast<Dst>(w(a, b, c, d)); }, dst,
            above, above + 1, below, below + 1);
        return;
    }
    const __m128i last = eight(count - 8);  // it overlaps those before it
    for (int x = 0; x < count - 8; x += 8) store(x, eight(x));
    store(count - 8, last);
}

// Writes size.width x size.height pixels from one row and one column more.
template <class Dst>
void interpolate(Image<const uint8_t> src, Image<Dst> dst, ImageSize size, const FixedWeights& weights, bool = false) {
    for (int y = 0; y < size.height; ++y) interpolateRow(src.row(y), src.row(y + 1), size.width, weights, dst.row(y));
}

// In pairs of rows the second one scales the sums that the first took from the source row they share.
template <class Dst, class Src>
void interpolate(Image<const Src> src, Image<Dst> dst, ImageSize size, const FloatWeights& weights,
                 bool inPairs = false) {
    const auto direct = [w = weights](float a, float b, float c, float d) { return stored<Dst>(w(a, b, c, d)); };
    const float ratio = weights.upper / (inPairs ? weights.lower : 1);  // only pairs need a lower weight above 0
    const auto second = [w = weights, ratio](float a, float b, float c, float d) {
        return stored<Dst>((a * w.lowerLeft + b * w.lowerRight) * ratio + (c * w.lowerLeft + d * w.lowerRight));
    };
    for (int y = 0; y < size.height; ++y) {
        const Src *const a = src.row(y), *const c = src.row(y + 1);
        const auto row = [&](auto mean) { mapRow(size.width, mean, dst.row(y), a, a + 1, c, c + 1); };
        if (inPairs && y % 2 == 1) {
            row(second);
        } else {
            row(direct);
        }
    }
}

// Fractions for rows in pairs, which need one above 0. A NaN becomes the least. With a plain comparison the compiler
// would work out 1 - least itself, rounded to nearest whatever the caller's mode.
inline float atLeast(float least, float fraction) {
    return _mm_cvtss_f32(_mm_max_ss(_mm_set_ss(fraction), _mm_set_ss(least)));
}

inline bool smallWindow(ImageSize size) { return size.width <= 64 && size.height <= 64; }

// Where the pixels of a window lie along one axis of an image: number i between the image's first + i and the next.
struct WindowAxis {
    int64_t first;
    float fraction;
    int begin, end;  // of the pixels between two of the image

    WindowAxis(float centre, int length, int imageLength) {
        constexpr float far = 0x1p31f;  // nothing of an image lies there, nor at a NaN
        float start = centre - (length - 1) * 0.5f;
        start = start > -far ? std::min(start, far) : -far;
        first = static_cast<int64_t>(length + start) - length;
        fraction = start - first;
        begin = static_cast<int>(std::clamp<int64_t>(-first, 0, length));
        end = static_cast<int>(std::clamp<int64_t>(imageLength - 1 - first, 0, length));
    }
};

// A whole window; outside the image its edge pixels continue.
template <class Dst, class Src, class Weights>
void copyWindow(Image<const Src> src, ImageSize size, Image<Dst> dst, ImageSize window, const WindowAxis& x,
                const WindowAxis& y, const Weights& weights) {
    const int width = x.end - x.begin, height = y.end - y.begin;
    const ptrdiff_t left = width > 0 ? x.first + x.begin : 0, top = height > 0 ? y.first + y.begin : 0;
    if (width > 0 && height > 0) {
        interpolate(Image<const Src>{src.row(top) + left, src.step}, Image<Dst>{dst.row(y.begin) + x.begin, dst.step},
                    {width, height}, weights);
    }
    const auto sides = [&](Dst* row, auto pixel) {
        std::fill_n(row, x.begin, stored<Dst>(pixel(0)));
        std::fill_n(row + x.end, window.width - x.end, stored<Dst>(pixel(size.width - 1)));
    };
    for (int i = 0; i < height; ++i) {
        const Src *const above = src.row(top + i), *const below = src.row(top + i + 1);
        sides(dst.row(y.begin + i), [&](int column) { return weights.down(above[column], below[column]); });
    }
    const auto beyond = [&](const Src* edge, int from, int to) {
        if (from == to) return;
        Dst* const row = dst.row(from);
        sides(row, [&](int column) { return weights.corner(edge[column]); });
        mapRow(
            width, [weights](Src a, Src b) { return stored<Dst>(weights.across(a, b)); }, row + x.begin, edge + left,
            edge + left + 1);
        for (int i = from + 1; i < to; ++i) std::copy_n(row, window.width, dst.row(i));
    };
    beyond(src.row(0), 0, y.begin);
    beyond(src.row(size.height - 1), y.end, window.height);
}
