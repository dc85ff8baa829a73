// What flat morphology needs to know of a mask.
#pragma once

#include <algorithm>
#include <cstdint>
#include <numeric>

// The smallest rectangle that holds the anchor and all set elements. The empty mask copies the source, like a single
// element on the anchor.
struct FlatMask {
    const uint8_t* elements;  // of the rectangle; with gaps
    int pitch;
    int left = 0, right = 0, top = 0, bottom = 0;  // how far it reaches from the anchor
    int selected = 0;
    bool full;  // no gaps

    explicit FlatMask(const auto& spec) : pitch(spec.maskWidth) {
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

// The columns of a disc, an ellipse or a diamond contain each other: in a certain order of the rows, each column has
// its elements in the first ones.
struct NestedColumns {
    static constexpr int most = 512;       // columns or rows
    int16_t columns[most], heights[most];  // from the lowest column on
    int16_t rows[most];                    // from the widest row on

    // False also where it wouldn't pay. For masks of one row it must be: their work memory has no room for the whole
    // spare line that this order takes.
    bool find(const FlatMask& mask) {
        const int width = mask.width(), height = mask.height();
        if (mask.selected < 2 * (width + height) || std::max(width, height) > most) return false;
        const auto set = [&](int x, int y) { return mask.elements[y * mask.pitch + x] != 0; };
        int16_t widths[most] = {};
        std::fill_n(heights, width, 0);
        for (int y = 0; y < height; ++y) {
            for (int x = 0; x < width; ++x) {
                widths[y] += set(x, y);
                heights[x] += set(x, y);
            }
        }
        std::iota(columns, columns + width, 0);
        std::iota(rows, rows + height, 0);
        std::sort(columns, columns + width, [&](int a, int b) { return heights[a] < heights[b]; });
        std::sort(rows, rows + height, [&](int a, int b) { return widths[a] > widths[b]; });
        std::sort(heights, heights + width);
        for (int i = 0; i < width; ++i) {
            for (int k = 0; k < heights[i]; ++k) {
                if (!set(columns[i], rows[k])) return false;
            }
        }
        return true;
    }
};
