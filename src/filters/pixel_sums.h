// For filters that add pixels in place of weighting them one by one: eight 16-bit integers that calculate like one, a
// walk along a row that makes one or eight sums at a time, and the rows of a ring, whose alignment is known.
#pragma once

#include "filters/eight_floats.h"

// Calls make(i) for every group of `size` from i on, the last of which may overlap the one before it. False where there
// is not even one.
template <int size>
bool inGroups(int count, auto make) {
    int i = 0;
    for (; i + size <= count; i += size) make(i);
    if (i > 0 && i < count) make(count - size);
    return i > 0;
}

struct EightShorts {
    __m128i values;
};

inline EightShorts operator+(EightShorts a, EightShorts b) { return {_mm_add_epi16(a.values, b.values)}; }
inline EightShorts operator-(EightShorts a, EightShorts b) { return {_mm_sub_epi16(a.values, b.values)}; }
inline EightShorts operator*(int a, EightShorts b) { return {_mm_mullo_epi16(_mm_set1_epi16(a), b.values)}; }
inline EightShorts operator+(EightShorts a, int b) { return a + EightShorts{_mm_set1_epi16(b)}; }
inline EightShorts operator>>(EightShorts a, int bits) { return {_mm_srli_epi16(a.values, bits)}; }

inline void store(int16_t* dst, EightShorts sums) { store(dst, sums.values); }
inline void store(int16_t* dst, int sum) { *dst = sum; }
inline void store(float* dst, float sum) { *dst = sum; }

// Calls make(i, at) for from <= i < to, where at(j) is pixel i + j, or eight from there on. What is made may not
// overlap the pixels.
void walk(const uint8_t* pixels, int from, int to, auto make) {
    const auto makeEight = [=](int i) { make(i, [=](int j) { return EightShorts{loadShorts(pixels + i + j)}; }); };
    const int last = to - 8;
    if (last >= from) {
        // Sums go to rows that begin at a cache line: groups at multiples of eight never straddle two, which would slow
        // down the Laplacian of large images. The first and the last group may overlap others.
        makeEight(from);
        for (int i = (from | 7) + 1; i < last; i += 8) makeEight(i);
        return makeEight(last);
    }
    for (int i = from; i < to; ++i) make(i, [=](int j) { return pixels[i + j]; });
}
void walk(const float* pixels, int from, int to, auto make) {
    asm("" : "+r"(pixels));  // where it comes from would tempt the compiler to calculate each address anew
#pragma GCC ivdep
    for (int i = from; i < to; ++i) make(i, [under = pixels + i](int j) { return under[j]; });
}

// dst[i] = formula(sums[i]...), which gives bytes.
void mapToBytes(int count, auto formula, uint8_t* dst, const auto*... sums) {
    const auto eight = [=](int i) { return formula(EightShorts{loadShorts(sums + i)}...).values; };
    const auto makeSixteen = [=](int i) { store(dst + i, _mm_packus_epi16(eight(i), eight(i + 8))); };
    if (inGroups<16>(count, makeSixteen)) return;
    for (int i = 0; i < count; ++i) dst[i] = formula(int{sums[i]}...);
}

// Rows that begin at multiples of 64 bytes.
template <class T>
struct AlignedRows {
    const T* const* rows;

    const T* operator[](int j) const { return static_cast<const T*>(__builtin_assume_aligned(rows[j], 64)); }
};
