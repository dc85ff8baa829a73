// What the statistics share: a region whose pixels a mask may select, taken a piece of a row at a time.
#pragma once

#include <algorithm>
#include <cstring>

#include "core/operand.h"

// Sums of 8- and 16-bit values and of 8-bit squares over a piece fit 32 bits.
constexpr int pieceLength = 512;

template <class T>
struct Lanes {
    typedef T Vector __attribute__((vector_size(16)));
};
using FourFloats = Lanes<float>::Vector;

template <class T>
auto load(const T* values) {
    typename Lanes<T>::Vector lanes;
    memcpy(&lanes, values, sizeof lanes);
    return lanes;
}

// Without data it selects every pixel.
struct Mask : Image<const uint8_t> {
    const uint8_t* at(int x, int y) const { return data ? row(y) + x : nullptr; }
};

// The checks after the null pointers. Families differ in which of two faults they report.
enum class First { MaskStep, Alignment };

template <class T>
Status checkRegion(First first, ImageSize size, int channels, int32_t coi, Mask mask, auto... steps) {
    const Status maskStep = mask.data ? holdRow<uint8_t>(size.width, mask.step) : StatusOk;
    const Status alignment = wholeElements<T>(steps...);
    return firstOf({positive(size), holdRow<T>(int64_t{size.width} * channels, steps...),
                    first == First::MaskStep ? maskStep : alignment, alignment, maskStep,
                    failIf(coi < 1 || coi > 3, StatusBadChannelOfInterest)});
}

// The last fewer than 16 pixels of a row are a piece of their own; all others are whole sixteens.
void forPieces(ImageSize size, auto piece, auto endRow) {
    for (int y = 0; y < size.height; ++y) {
        for (int x = 0, count; x < size.width; x += count) {
            const int left = size.width - x;
            count = left < 16 ? left : std::min(pieceLength, left & ~15);
            piece(x, y, count);
        }
        endRow();
    }
}

template <class V>
struct As {
    V operator()(auto value) const { return value; }
};

// Fills values[i] with term(sources[i]...), or `other` where the mask is zero and up to the next multiple of 16 values.
// Returns them, or the source itself where they would be a mere copy.
template <int channels, class V, class Term, class... T>
[[gnu::noinline]] const V* select(const uint8_t* mask, int count, V other, V* __restrict values, Term term,
                                  const T*... sources) {
    if constexpr (channels == 1 && std::is_same_v<Term, As<V>> && std::is_same_v<void(V), void(T...)>) {
        if (!mask && count % 16 == 0) return (sources, ...);
    }
    if (mask) {
#pragma GCC ivdep
        for (int i = 0; i < count; ++i) {
            const V value = term(sources[i * channels]...);
            values[i] = mask[i] ? value : other;
        }
    } else {
#pragma GCC ivdep
        for (int i = 0; i < count; ++i) values[i] = term(sources[i * channels]...);
    }
    for (; count % 16 != 0; ++count) values[count] = other;
    return values;
}

template <class V>
uint32_t sum(const V* values, int count) {
    uint32_t sum = 0;
    for (int i = 0; i < count; ++i) sum += values[i];
    return sum;
}

// 8-bit values come as int16_t, for which there is a multiply-add.
inline uint64_t sumOfSquares(const int16_t* values, int count) {
    int sum = 0;
    for (int i = 0; i < count; ++i) sum += values[i] * values[i];
    return sum;
}
inline uint64_t sumOfSquares(const uint16_t* values, int count) {
    uint64_t sum = 0;
    for (int i = 0; i < count; ++i) sum += uint32_t{values[i]} * values[i];
    return sum;
}
