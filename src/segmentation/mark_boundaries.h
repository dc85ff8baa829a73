// Marks the boundaries between the segments that distance passes made.
#pragma once

#include <limits>

#include "core/operand.h"

// Of two neighbours with different labels the costlier one becomes boundary, else the later one. The marks of earlier
// pairs count in later ones, so the order of the pairs is part of the result.
// costlier(x1, y1, x2, y2) tells whether the first pixel costs more than the second.
template <class T>
void markBoundaries(Image<T> labels, ImageSize size, bool diagonals, auto costlier) {
    constexpr T boundary = std::numeric_limits<T>::max();
    const int last = size.width - 1;
    for (int y = 0; y < size.height; ++y) {
        T* const row = labels.row(y);
        // Each tells whether it marked the later pixel.
        const auto withNext = [&](int x) {
            if (row[x] == row[x + 1]) return false;
            const bool first = costlier(x, y, x + 1, y);
            row[first ? x : x + 1] = boundary;
            return !first;
        };
        const auto withAbove = [&](int x, int aboveX) {
            T& above = labels.row(y - 1)[aboveX];
            if (above == boundary || above == row[x]) return false;
            const bool first = costlier(aboveX, y - 1, x, y);
            (first ? above : row[x]) = boundary;
            return !first;
        };

        int x = 0;
        while (x < last) {
            if (y > 0 && withAbove(x, x)) {
                ++x;
            } else {
                x += withNext(x) ? 2 : 1;
            }
        }
        if (y == 0) continue;
        if (x == last) withAbove(x, x);
        for (x = 0; diagonals && x <= last; ++x) {
            if (row[x] == boundary || (x > 0 && withAbove(x, x - 1))) continue;
            if (x < last) withAbove(x, x + 1);
        }
    }
}
