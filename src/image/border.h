// The border rule of the whole library, and copies of rows that reach past their edges.
#pragma once

#include <algorithm>
#include <climits>
#include <cstdlib>

#include "core/operand.h"

// The borders that all filters accept: replicate, mirror and constant with any sides in memory, and all sides in
// memory.
inline Status filterBorder(BorderType border) {
    const int kind = border & 0xF;
    const bool known = kind == BorderReplicate || kind == BorderMirror || kind == BorderConstant;
    return failIf(border != BorderInMemory && !(known && (border & ~0xFF) == 0), StatusBadBorder);
}

// Tells which real coordinate stands for any coordinate along a row or column.
struct Axis {
    static constexpr int none = INT_MIN;  // the border value stands there

    int begin, end;  // real pixels; those in memory beside the image widen them
    int size;        // of the image alone
    int kind;

    bool real(int i) const { return i >= begin && i < end; }

    int operator()(int i) const {
        if (real(i)) return i;
        const int extent = end - begin, offset = i - begin;
        switch (kind) {
            case BorderMirror: {
                if (extent == 1) return begin;
                const unsigned period = 2u * (extent - 1), m = std::abs(offset) % period;
                return begin + std::min(m, period - m);
            }
            case BorderReplicate:
                return i < begin ? begin : end - 1;
            default:
                return none;
        }
    }
};

// `before` and `after` pixels are real on a side that the border code says is in memory.
inline Axis rowAxis(int width, int before, int after, BorderType border) {
    return {border & BorderInMemoryLeft ? -before : 0, border & BorderInMemoryRight ? width + after : width, width,
            border & 0xF};
}
inline Axis columnAxis(int height, int before, int after, BorderType border) {
    return {border & BorderInMemoryTop ? -before : 0, border & BorderInMemoryBottom ? height + after : height, height,
            border & 0xF};
}

// Pixels are moved as bytes: no address is too odd and no float changes on its way.
template <size_t Size>
struct Pixel {
    uint8_t bytes[Size];
};

template <class T, int channels>
using PixelOf = Pixel<sizeof(T) * channels>;

// Writes the pixels from .. to-1 of the extended row, of `channels` elements each, and converts them on the way.
// `value` is read only where the axis maps to none.
template <class S, int channels = 1, class T>
void extendRow(const S* row, const auto& x, int from, int to, const S* value, T* dst) {
    const auto frame = [&](int first, int last) {
        for (int i = first; i < last; ++i) {
            const int source = x(i);
            const S* const pixel = source == x.none ? value : row + source * channels;
            for (int c = 0; c < channels; ++c) dst[(i - from) * channels + c] = pixel[c];
        }
    };
    const int first = std::clamp(x.begin, from, to), last = std::clamp(x.end, first, to);
    frame(from, first);
    // In place it meets itself.
    std::copy_n(row + first * channels, (last - first) * channels, dst + (first - from) * channels);
    frame(last, to);
}
