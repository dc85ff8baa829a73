// What the distance passes of both watersheds share.
#pragma once

#include <cstddef>

// Which neighbours offer a path: those at the edges, all, or two at the edges that count together.
enum Family { FourNeighbours, EightNeighbours, Eikonal };

// From where a pixel took its label.
enum Direction { Seed, E, NE, N, NW, W, SW, S, SE, Unreached };

// Where the neighbours lie in an image with that many elements a row. Seeds and unreached pixels lead to themselves.
struct Directions {
    ptrdiff_t offsets[10];

    explicit Directions(ptrdiff_t row) : offsets{0, 1, 1 - row, -row, -row - 1, -1, row - 1, row, row + 1, 0} {}
    ptrdiff_t operator[](int direction) const { return offsets[direction]; }
};
