// Two more ways to go on beyond the edges of an image. extendRow takes them in place of an Axis.
#pragma once

#include "image/border.h"

struct WrappedAxis {  // on from the opposite edge
    static constexpr int none = Axis::none;
    int begin, end, size;

    int operator()(int i) const { return i >= begin && i < end ? i : (i % size + size) % size; }
};

struct EdgeMirroredAxis {  // mirrored with the edge pixel twice
    static constexpr int none = Axis::none;
    int begin, end;

    int operator()(int i) const {
        const int extent = end - begin, offset = i - begin;
        const unsigned period = 2u * extent, m = (offset < 0 ? -1 - offset : offset) % period;
        return begin + std::min(m, period - 1 - m);
    }
};
