// Copies and fills of rectangles of pixels, for the families that need them as a step. Source and destination may be
// the same image.
#pragma once

#include <algorithm>
#include <cstring>

#include "core/operand.h"

template <class T>
void copy(ImageSize size, Image<T> dst, Image<const T> src) {
    for (int y = 0; y < size.height; ++y) std::memmove(dst.row(y), src.row(y), size.width * sizeof(T));
}

template <class T>
void fill(ImageSize size, Image<T> dst, T value) {
    for (int y = 0; y < size.height; ++y) std::fill_n(dst.row(y), size.width, value);
}
