// Mathematics on rows of numbers, used by several families.
#pragma once

#include <cmath>
#include <cstddef>
#include <cstdint>

// Whole blocks of 16 normal positive values take the processor's estimate and one Newton step, all others the exact
// root. In place is fine.
void squareRoots(const float* src, float* dst, size_t count);

// The angles of the vectors (x, y) in radians, whatever the caller's floating-point settings.
void arctangents(const float* y, const float* x, float* dst, size_t count);

// sqrt(a * a + b * b) / 2^scaleFactor to the nearest integer, halves to even, saturated.
void magnitudes(const int16_t* a, const int16_t* b, int16_t* dst, size_t count, int scaleFactor = 0);

inline float exponential(float x) { return static_cast<float>(std::exp(static_cast<double>(x))); }
