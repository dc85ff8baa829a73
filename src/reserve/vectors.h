// Angles and lengths of rows of vectors.
#pragma once

#include <algorithm>
#include <cstddef>
#include <cstdint>
#include <cstdlib>

#include "core/operand.h"
#include "core/vector_math.h"

// The angles of the vectors (x, y) in radians, whatever the caller's floating-point settings.
void arctangents(const float* y, const float* x, float* dst, size_t count);

// sqrt(a * a + b * b) / 2^scaleFactor to the nearest integer, halves to even, saturated.
void magnitudes(const int16_t* a, const int16_t* b, int16_t* dst, size_t count, int scaleFactor = 0);

// |dx| + |dy| or the root of dx * dx + dy * dy.
template <class T>
void gradientMagnitudes(const T* dx, const T* dy, int count, GradientNorm norm, T* dst) {
    if (norm == GradientNormL1) {
        mapRow(
            count, [](T a, T b) { return std::abs(a) + std::abs(b); }, dst, dx, dy);
    } else if constexpr (std::is_same_v<T, float>) {
        mapRow(
            count, [](float a, float b) { return a * a + b * b; }, dst, dx, dy);
        squareRoots(dst, dst, count);
    } else {
        magnitudes(dx, dy, dst, count);
    }
}

template <class T>
void gradientAngles(const T* dx, const T* dy, int count, float* dst) {
    constexpr int block = 256;
    float x[block], y[block];
    for (int i = 0; i < count; i += block) {
        const int n = std::min(block, count - i);
        std::copy_n(dx + i, n, x);
        std::copy_n(dy + i, n, y);
        arctangents(y, x, dst + i, n);
    }
}
