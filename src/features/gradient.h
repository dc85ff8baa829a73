// The derivatives whose covariance measures corners and lines.
#pragma once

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
