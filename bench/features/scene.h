// Noise has corners and edges everywhere. These functions are measured on boxes with a little noise, or their outlines.
#pragma once

#include "support.h"

// Draws only what is not there yet, so that the fastest run is without it. Tells whether it drew.
inline bool drawOnce(ImageSize size, const Plane<uint8_t>& image, auto pixel) {
    static const uint8_t* drawn;
    static int drawnHeight;
    if (drawn == image.data && drawnHeight == size.height) return false;
    drawn = image.data;
    drawnHeight = size.height;
    for (int y = 0; y < size.height; ++y) {
        for (int x = 0; x < size.width; ++x) image[y * image.step + x] = pixel(x, y);
    }
    return true;
}

inline bool drawScene(ImageSize size, const Plane<uint8_t>& image) {
    return drawOnce(size, image, [random = 1u](int x, int y) mutable {
        const uint32_t box = (x / 50 * 7919u + y / 40 * 104729u) * 2654435761u;
        random = random * 1664525 + 1013904223;
        return (box >> 24) * 3 / 4 + (random >> 28);
    });
}

inline void drawOutlines(ImageSize size, const Plane<uint8_t>& image) {
    drawOnce(size, image, [](int x, int y) { return (x % 50 == 0) != (y % 40 == 0); });
}
