// Weighted sums of lines of integers, sixteen bytes at a time, so there must be as many. Nothing here saturates: the
// sums must fit.
#pragma once

#include <algorithm>
#include <cstdlib>

#include "core/lanes.h"
#include "filters/pixel_sums.h"

// The taps of a kernel that are not zero. A zero follows them, to make pairs.
struct IntegerTaps {
    static constexpr int most = 32;

    int count = 0;  // beyond `most` the kernel is too long
    int magnitude = 0, lowest = 0, highest = 0;
    struct {
        int place, value;
    } taps[most + 1] = {};

    IntegerTaps(const auto& kernel, int size) {
        for (int j = 0; j < size && count <= most; ++j) {
            const int tap = kernel[j];
            if (tap == 0) continue;
            if (count < most) taps[count] = {j, tap};
            ++count;
            magnitude += std::abs(tap);
            lowest = std::min(lowest, tap);
            highest = std::max(highest, tap);
        }
    }
};

// Calls use(count), as a constant if it is one of a few: then taps and addresses wait in registers.
template <int... few>
void withCount(int count, auto use) {
    const auto isOne = [&](auto constant) {
        if (count != constant) return false;
        use(constant);
        return true;
    };
    if (!(isOne(std::integral_constant<int, few>{}) || ...)) use(count);
}

// The kernels of Sobel filters are constants as a whole, so that additions take the place of their products.
template <int... values>
struct KnownTaps : std::integral_constant<int, sizeof...(values)> {
    static constexpr int known[] = {values...};
};

template <int... few>
void withTaps(const IntegerTaps& kernel, auto use) {
    const auto isKnown = [&]<int... values>(KnownTaps<values...> taps) {
        int j = 0;
        if (kernel.count != taps || !((kernel.taps[j++].value == values) && ...)) return false;
        use(taps);
        return true;
    };
    if (!isKnown(KnownTaps<1, 2, 1>()) && !isKnown(KnownTaps<-1, 1>())) withCount<few...>(kernel.count, use);
}

template <int count>
void repeat(std::integral_constant<int, count>, auto make) {
    for (int j = 0; j < count; ++j) make(j);
}
inline void repeat(int count, auto make) {
#pragma GCC unroll 1
    for (int j = 0; j < count; ++j) make(j);
}

// The sums of lines: line(j) is where the elements under tap j begin. The functions are not inlined, so that their
// loops have all registers.

// Bytes with taps of eight bits give sums of 16, and 16-bit integers sums of 32. Two lines meet their taps in one
// instruction. finish(i, low, high) gets the sums from i in two halves.
template <class T, class Count>
[[gnu::noinline]] void sumPairs(Count pairs, const IntegerTaps& kernel, auto line, int elements, auto finish) {
    struct {
        const T *first, *second;
        __m128i taps;
    } lines[(IntegerTaps::most + 1) / 2];
    for (int p = 0; p < pairs; ++p) {
        const auto first = kernel.taps[2 * p], second = kernel.taps[2 * p + 1];
        const __m128i taps = sizeof(T) == 1 ? _mm_set1_epi16((first.value & 0xFF) | second.value << 8)
                                            : _mm_set1_epi32((first.value & 0xFFFF) | second.value << 16);
        lines[p] = {line(first.place), line(second.place), taps};
    }
    inGroups<16 / sizeof(T)>(elements, [&](int i) {
        __m128i low{}, high{};
        repeat(pairs, [&](int p) {
            const __m128i a = load<__m128i>(lines[p].first + i);
            const __m128i b = load<__m128i>(lines[p].second + i);
            if constexpr (sizeof(T) == 1) {
                low = _mm_add_epi16(low, _mm_maddubs_epi16(_mm_unpacklo_epi8(a, b), lines[p].taps));
                high = _mm_add_epi16(high, _mm_maddubs_epi16(_mm_unpackhi_epi8(a, b), lines[p].taps));
            } else {
                low = _mm_add_epi32(low, _mm_madd_epi16(_mm_unpacklo_epi16(a, b), lines[p].taps));
                high = _mm_add_epi32(high, _mm_madd_epi16(_mm_unpackhi_epi16(a, b), lines[p].taps));
            }
        });
        finish(i, low, high);
    });
}

// Sums of 16-bit integers in 16 bits; finish(i, sums) gets eight.
template <class Count>
[[gnu::noinline]] void sumShorts(Count count, const IntegerTaps& kernel, auto line, int elements, auto finish) {
    const int16_t* lines[IntegerTaps::most];
    __m128i taps[IntegerTaps::most];
    for (int j = 0; j < count; ++j) {
        lines[j] = line(kernel.taps[j].place);
        int value = kernel.taps[j].value;
        if constexpr (requires { count.known; }) value = count.known[j];
        taps[j] = _mm_set1_epi16(value);
    }
    inGroups<8>(elements, [&](int i) {
        __m128i sum{};
        repeat(count, [&](int j) { sum = _mm_add_epi16(sum, _mm_mullo_epi16(loadShorts(lines[j] + i), taps[j])); });
        finish(i, sum);
    });
}
