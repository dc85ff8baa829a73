// What the statistics share: a region whose pixels a mask may select, taken a piece of a row at a time.
#pragma once

#include <smmintrin.h>

#include <algorithm>
#include <functional>

#include "core/lanes.h"
#include "core/operand.h"

// How rows are cut: sums over the longest piece fit 32 bits. Only whole sixteens can do without a copy, so the last few
// pixels of rows that don't stay undivided are a piece of their own.
struct Pieces {
    int longest, undivided;
};

// Where a mask or other channels leave out values, which takes a copy, and elsewhere.
constexpr int copiedLength = 512;
constexpr Pieces copied = {copiedLength, copiedLength}, direct = {2048, 64};

using FourFloats = Lanes<float>;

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

void forPieces(ImageSize size, Pieces pieces, auto piece, auto endRow) {
    for (int y = 0; y < size.height; ++y) {
        for (int x = 0, count; x < size.width; x += count) {
            const int left = size.width - x;
            count = left <= pieces.undivided ? left : std::min(pieces.longest, left & ~15);
            piece(x, y, count);
        }
        endRow();
    }
}

// What usually stands for values that are not selected; as a constant it makes quicker code.
constexpr std::integral_constant<int, 0> zero;

// Fills values[i] with term(sources[i]...), or `other` where the mask is zero and up to the next multiple of 16 values.
template <int channels, class V, class... T>
[[gnu::noinline]] void copySelected(const uint8_t* mask, int count, auto other, V* __restrict values, auto term,
                                    const T*... sources) {
    if (mask) {
#pragma GCC ivdep
        for (int i = 0; i < count; ++i) {
            const V value = term(sources[i * channels]...);
            values[i] = mask[i] ? value : V(other);
        }
    } else {
#pragma GCC ivdep
        for (int i = 0; i < count; ++i) values[i] = term(sources[i * channels]...);
    }
    for (; count % 16 != 0; ++count) values[count] = other;
}

// Returns such values, or the source itself where they would be a mere copy.
template <int channels, class V, class Term, class... T>
const V* select(const uint8_t* mask, int count, auto other, V* values, Term term, const T*... sources) {
    if constexpr (channels == 1 && std::is_same_v<Term, std::identity>) {
        if (!mask && count % 16 == 0) return (sources, ...);
    }
    copySelected<channels>(mask, count, other, values, term, sources...);
    return values;
}

struct Sums {
    uint64_t values, squares;
};

inline uint32_t joined(Lanes<uint32_t> sums) { return sums[0] + sums[1] + sums[2] + sums[3]; }

// Exact sums of a piece. Those that the caller does not use are not calculated. sixteen(i) gives the bytes from i on.
Sums sumsOfBytes(int count, auto sixteen) {
    Lanes<uint32_t> sum = {}, squares = {};
#pragma GCC unroll 2
    for (int i = 0; i < count; i += 16) {
        const __m128i none = {}, bytes = (__m128i)sixteen(i);
        const __m128i low = _mm_unpacklo_epi8(bytes, none), high = _mm_unpackhi_epi8(bytes, none);
        sum += (Lanes<uint32_t>)_mm_sad_epu8(bytes, none);
        squares += (Lanes<uint32_t>)_mm_madd_epi16(low, low);
        squares += (Lanes<uint32_t>)_mm_madd_epi16(high, high);
    }
    return {joined(sum), joined(squares)};
}
inline Sums sumsOf(const uint8_t* values, int count) {
    return sumsOfBytes(count, [=](int i) { return load<__m128i>(values + i); });
}
inline Sums sumsOf(const uint16_t* values, int count) {
    const auto add = [](Lanes<uint32_t>& sum, __m128i words) {
        const auto pairs = (Lanes<uint32_t>)words;
        sum += (pairs & 0xFFFF) + (pairs >> 16);
    };
    Lanes<uint32_t> sum = {}, low = {}, high = {};  // the halves of the squares
    for (int i = 0; i < count; i += 8) {
        const __m128i words = load<__m128i>(values + i);
        add(sum, words);
        add(low, _mm_mullo_epi16(words, words));
        add(high, _mm_mulhi_epu16(words, words));
    }
    return {joined(sum), joined(low) + (uint64_t{joined(high)} << 16)};
}

// Adds the selected values of a piece to the accumulator, without a copy of those bytes that need nothing but sums.
template <int channels, class Accumulator, class... T>
void addSelected(Accumulator& to, const uint8_t* mask, int count, auto other, auto term, const T*... sources) {
    using Value = typename Accumulator::Value;
    int done = 0;
    if constexpr (channels == 1 && sizeof(Value) == 1 && requires { to.add(Sums()); }) {
        if (mask) {
            done = count & ~15;
            to.add(sumsOfBytes(done, [=](int i) {
                using Bytes = Lanes<Value>;
                return load<Bytes>(mask + i) != 0 ? term(load<Bytes>(sources + i)...) : Bytes{};
            }));
            if (done == count) return;
            mask += done;
        }
    }
    alignas(16) Value room[copiedLength];
    to.add(select<channels>(mask, count - done, other, room, term, sources + done...), count - done);
}

inline int selectedIn(const uint8_t* mask, int count) {
    Lanes<uint32_t> some = {};
    int i = 0, rest = 0;
    for (; i + 16 <= count; i += 16) {
        some += (Lanes<uint32_t>)_mm_sad_epu8(_mm_min_epu8(load<__m128i>(mask + i), _mm_set1_epi8(1)), __m128i{});
    }
    for (; i < count; ++i) rest += mask[i] != 0;
    return joined(some) + rest;
}
