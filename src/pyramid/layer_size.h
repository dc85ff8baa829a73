// How large the layers of a pyramid are. The single-precision products decide, so callers get the same sizes
// everywhere.
#pragma once

#include <algorithm>
#include <cmath>

#include "core/operand.h"

inline Status validRate(float rate) { return failIf(!(rate > 1 && rate <= 10), StatusBadArgument); }

// The largest length that a layer of length n has one level down, towards the larger images. Such lengths can take more
// than 32 bits. They are doubles, always whole, as 32-bit programs are slow to convert 64-bit integers.
inline double largestUp(double n, float rate) {
    return std::max<double>(n + 1, std::trunc(static_cast<float>(n) * rate));
}
inline double smallestUp(double n, float rate) { return n == 1 ? 1 : largestUp(n - 1, rate) + 1; }

// The one length whose range of lengths up holds n.
inline int32_t lengthDown(int32_t n, float rate) {
    double down = std::max(1.0f, std::trunc(static_cast<float>(n) / rate + 0.5f));
    while (n < smallestUp(down, rate)) --down;
    while (n > largestUp(down, rate)) ++down;
    return static_cast<int32_t>(down);
}

inline ImageSize sizeDown(ImageSize size, float rate) {
    return {lengthDown(size.width, rate), lengthDown(size.height, rate)};
}

inline bool operator==(ImageSize a, ImageSize b) { return a.width == b.width && a.height == b.height; }

// The steps down to 1 x 1, or `most` if there are more.
inline int32_t levelsAbove(ImageSize size, float rate, int32_t most = INT32_MAX) {
    int32_t count = 0;
    for (; count < most && !(size == ImageSize{1, 1}); ++count) size = sizeDown(size, rate);
    return count;
}

// What callers must provide for all sizes down to 1 x 1; none of the functions needs it.
inline int64_t levelBufferSize(ImageSize size) { return int64_t{8} * std::max(size.width, size.height); }
