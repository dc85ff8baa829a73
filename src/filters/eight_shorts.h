// Eight 16-bit integers that calculate like one, so that a formula for sums of bytes serves eight neighbours at a time.
#pragma once

#include <cstdint>

#include "filters/eight_floats.h"

struct EightShorts {
    __m128i values;
};

inline EightShorts operator+(EightShorts a, EightShorts b) { return {_mm_add_epi16(a.values, b.values)}; }
inline EightShorts operator-(EightShorts a, EightShorts b) { return {_mm_sub_epi16(a.values, b.values)}; }
inline EightShorts operator*(int a, EightShorts b) { return {_mm_mullo_epi16(_mm_set1_epi16(a), b.values)}; }

inline void store(int16_t* dst, EightShorts sums) { store(dst, sums.values); }
inline void store(auto* dst, auto sum) { *dst = sum; }

// Calls make(i, at) for from <= i < to, where at(j) is pixel i + j: one, or eight from there on. What is made may not
// overlap the pixels.
void walk(const uint8_t* pixels, int from, int to, auto make) {
    const auto group = [=](int i) { make(i, [=](int j) { return EightShorts{loadShorts(pixels + i + j)}; }); };
    const int last = to - 8;
    if (last >= from) {
        for (int i = from; i < last; i += 8) group(i);
        return group(last);  // may overlap the one before it
    }
    for (int i = from; i < to; ++i) make(i, [=](int j) { return pixels[i + j]; });
}
void walk(const float* pixels, int from, int to, auto make) {
#pragma GCC ivdep
    for (int i = from; i < to; ++i) make(i, [=](int j) { return pixels[i + j]; });
}
