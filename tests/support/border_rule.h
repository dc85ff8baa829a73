// The border rule, pixel by pixel.
#pragma once

#include "vemcv.h"

// The pixel that stands at place i of an extended row or column, or `none` for the border value. `before` and `after`
// tell whether real pixels lie in memory there.
constexpr int none = -1000;
inline int place(int i, int size, bool before, bool after, int kind) {
    if ((i >= 0 || before) && (i < size || after)) return i;
    if (kind == BorderConstant) return none;
    if (kind == BorderReplicate || (size == 1 && !before && !after)) return i < 0 ? 0 : size - 1;
    return place(i < 0 ? -i : 2 * (size - 1) - i, size, before, after, kind);
}
