// From which neighbour a pixel took its label, for the distance passes of the watersheds.
#pragma once

#include <cstddef>

enum Direction { Seed, E, NE, N, NW, W, SW, S, SE, Unreached };

// Where the neighbours lie in an image with that many elements a row. Seeds and unreached pixels lead to themselves.
struct Directions {
    ptrdiff_t offsets[10];

    explicit Directions(ptrdiff_t row) : offsets{0, 1, 1 - row, -row, -row - 1, -1, row - 1, row, row + 1, 0} {}
    ptrdiff_t operator[](int direction) const { return offsets[direction]; }
};
