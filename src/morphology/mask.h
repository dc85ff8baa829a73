// What flat morphology needs to know of a mask.
#pragma once

#include <algorithm>
#include <cstdint>

// The smallest rectangle that holds the anchor and all set elements. The empty mask copies the source, like a single
// element on the anchor.
struct FlatMask {
    const uint8_t* elements;  // of the rectangle; with gaps
    int pitch;
    int left = 0, right = 0, top = 0, bottom = 0;  // how far it reaches from the anchor
    bool full;                                     // no gaps

    explicit FlatMask(const auto& spec) : pitch(spec.maskWidth) {
        int selected = 0;
        for (int y = 0; y < spec.maskHeight; ++y) {
            for (int x = 0; x < spec.maskWidth; ++x) {
                if (!spec.mask[y * pitch + x]) continue;
                ++selected;
                left = std::max(left, spec.anchorX - x);
                right = std::max(right, x - spec.anchorX);
                top = std::max(top, spec.anchorY - y);
                bottom = std::max(bottom, y - spec.anchorY);
            }
        }
        elements = spec.mask + (spec.anchorY - top) * pitch + spec.anchorX - left;
        full = selected == 0 || selected == width() * height();
    }

    int width() const { return left + 1 + right; }
    int height() const { return top + 1 + bottom; }
};
