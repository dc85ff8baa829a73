// Noise has corners and edges everywhere. These functions are measured on boxes with a little noise, or their outlines.
#pragma once

#include <algorithm>
#include <vector>

#include "support.h"

// Draws only what is not there yet, so that the fastest run is without it. Tells whether it drew.
inline bool drawOnce(ImageSize size, const Plane<uint8_t>& image, auto pixel) {
    static std::vector<uint8_t> drawn;  // the last row
    const uint8_t* const last = image + image.step * (size.height - 1);
    if (!drawn.empty() && std::equal(drawn.begin(), drawn.end(), last)) return false;
    for (int y = 0; y < size.height; ++y) {
        for (int x = 0; x < size.width; ++x) image[y * image.step + x] = pixel(x, y);
    }
    drawn.assign(last, last + size.width);
    return true;
}

template <int width = 50, int height = 40>
bool drawScene(ImageSize size, const Plane<uint8_t>& image) {
    return drawOnce(size, image, [random = 1u](int x, int y) mutable {
        const uint32_t box = (x / width * 7919u + y / height * 104729u) * 2654435761u;
        random = random * 1664525 + 1013904223;
        return (box >> 24) * 3 / 4 + (random >> 28);
    });
}

inline void drawOutlines(ImageSize size, const Plane<uint8_t>& image) {
    drawOnce(size, image, [](int x, int y) { return (x % 50 == 0) != (y % 40 == 0); });
}
