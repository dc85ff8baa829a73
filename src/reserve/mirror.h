// Mirrors and transposes of whole images.
#pragma once

#include <algorithm>

#include "core/operand.h"

// Flips an image top to bottom, left to right or both ways, or transposes it about either
// diagonal. mirror handles the transposes first and refuses them when holdsCorner finds that the
// images overlap. The other axes go row by row, by copying between two images or by reversing and
// swapping within one.
enum class MirrorAxis { Rows, Columns, Both, MainDiagonal, SecondDiagonal };

// Whether a row of the first image holds a corner of the second.
template <class P>
bool holdsCorner(Image<const P> a, ImageSize aSize, Image<const P> b, ImageSize bSize) {
    // Each row's range ends at its last pixel, so a corner in the padding between rows doesn't
    // count. mirror asks both ways round, because a small image inside a larger one holds none of
    // the larger one's corners.
    for (int y = 0; y < aSize.height; ++y) {
        for (const P* left : {b.row(0), b.row(bSize.height - 1)}) {
            for (const P* corner : {left, left + bSize.width - 1}) {
                if (corner >= a.row(y) && corner < a.row(y) + aSize.width) return true;
            }
        }
    }
    return false;
}

// `size` is the destination's. In place the images must coincide; a transpose needs images apart.
template <class P>
Status mirror(Image<const P> src, Image<P> dst, ImageSize size, MirrorAxis axis) {
    const int last = size.height - 1;
    if (axis == MirrorAxis::MainDiagonal || axis == MirrorAxis::SecondDiagonal) {
        const ImageSize srcSize{size.height, size.width};
        const Image<const P> result{dst.data, dst.step};
        if (holdsCorner(src, srcSize, result, size) || holdsCorner(result, size, src, srcSize)) {
            return StatusUnsupportedMode;
        }
        const bool second = axis == MirrorAxis::SecondDiagonal;
        // Each source row becomes a destination column. About the second diagonal, with a
        // destination 3 wide and 2 high, pixel (0, 0) comes from source row 2, element 1.
        for (int x = 0; x < size.width; ++x) {
            const P* column = src.row(second ? size.width - 1 - x : x);
            for (int y = 0; y < size.height; ++y) dst.row(y)[x] = column[second ? last - y : y];
        }
        return StatusOk;
    }
    const bool rows = axis != MirrorAxis::Columns, columns = axis != MirrorAxis::Rows;
    if (src.data != dst.data) {
        for (int y = 0; y < size.height; ++y) {
            const P* from = src.row(y);
            P* to = dst.row(rows ? last - y : y);
            columns ? std::reverse_copy(from, from + size.width, to) : std::copy_n(from, size.width, to);
        }
        return StatusOk;
    }
    for (int y = 0; columns && y < size.height; ++y) std::reverse(dst.row(y), dst.row(y) + size.width);
    // Half the height is enough, as each swap settles two rows: of 5 rows, 0 and 4, then 1 and 3
    // change places, and row 2 stays.
    for (int y = 0; rows && y < size.height / 2; ++y) {
        std::swap_ranges(dst.row(y), dst.row(y) + size.width, dst.row(last - y));
    }
    return StatusOk;
}
