// Gradient vectors: the derivatives of an image with their magnitude and angle.
#pragma once

#include "core/vector_math.h"
#include "features/derivative.h"

// The masks of gradients; the float sums of Sobel's are added in an order of their own, and their dx grows to the left.
struct GradientSobel3 {
    static constexpr int radius = 1;
    static constexpr auto smoothDown = Sobel3::Framed::smoothDown;
    static constexpr auto smoothAcross = [](auto a, auto b, auto c) { return a + b + b + c; };
    static constexpr auto differenceDown = Sobel3::differenceDown;
    static constexpr auto differenceAcross = [](auto a, auto, auto c) { return a - c; };
};

struct GradientSobel5 {
    static constexpr int radius = 2;
    static constexpr auto smoothDown = Sobel5::Framed::smoothDown;
    static constexpr auto smoothAcross = [](auto a, auto b, auto c, auto d, auto e) {
        return a + 6 * c + 4 * (b + d) + e;
    };
    static constexpr auto differenceDown = [](auto a, auto b, auto, auto d, auto e) { return 2 * (d - b) - a + e; };
    static constexpr auto differenceAcross = [](auto a, auto b, auto, auto d, auto e) { return 2 * (b - d) + a - e; };
};

struct PlainDifference3 {
    static constexpr int radius = 1;
    static constexpr auto smoothDown = [](auto, auto b, auto) { return b; };
    static constexpr auto smoothAcross = smoothDown;
    static constexpr auto differenceDown = GradientSobel3::differenceAcross;  // dy grows upwards
    static constexpr auto differenceAcross = Sobel3::differenceAcross;
};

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
