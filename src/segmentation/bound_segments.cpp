/*
 * Draws boundaries between labelled segments, in place and in one pass from top to bottom. Each
 * row is first compared with the finished row above, then with itself from left to right. Pixels
 * that have already become boundary don't count as neighbours, which keeps the lines thin.
 */
#include "core/operand.h"

namespace {

// A pixel becomes boundary if a neighbour above or to its left has another label. Boundary itself is no label.
template <class T>
Status boundSegments(T* pMarker, int32_t markerStep, ImageSize size, T boundary, int32_t norm) {
    if (Status status =
            firstOf({nonNull(pMarker), positive(size), holdRow<T>(size.width, markerStep), wholeElements<T>(markerStep),
                     failIf(norm != DistanceNormInf && norm != DistanceNormL1, StatusBadArgument)})) {
        return status;
    }
    const auto bound = [=](T label, T neighbour) {
        return (neighbour != boundary) & (neighbour != label) ? boundary : label;
    };
    const Image<T> image = {pMarker, markerStep};
    const int width = size.width;
    for (int y = 0; y < size.height; ++y) {
        T* const row = image.row(y);
        if (y > 0) {
            const T* const above = image.row(y - 1);
            mapRow(width, bound, row, row, above);
            if (norm == DistanceNormInf) {
                mapRow(width - 1, bound, row, row, above + 1);
                // The upper left neighbours, after the upper right ones. Both calls leave out the
                // one pixel whose diagonal neighbour would lie outside the row.
                mapRow(width - 1, bound, row + 1, row + 1, above);
            }
        }
        // Holds the label from before this loop, so `marked` must tell whether that pixel has
        // become boundary since. With boundary 0, the row 1 1 2 3 becomes 1 1 0 3: the 3 stays
        // because its left neighbour was just marked.
        T left = row[0];
        bool marked = false;
        for (int x = 1; x < width; ++x) {
            const T label = row[x];
            marked = !marked & (bound(label, left) != label);
            row[x] = marked ? boundary : label;
            left = label;
        }
    }
    return StatusOk;
}

}  // namespace

#define BOUND_SEGMENTS(type, T)                                                                            \
    VEMCV_STATUS vemiBoundSegments_##type##_C1IR(T* pMarker, int32_t markerStep, ImageSize roiSize, T val, \
                                                 int32_t norm) {                                           \
        return boundSegments(pMarker, markerStep, roiSize, val, norm);                                     \
    }
BOUND_SEGMENTS(8u, uint8_t)
BOUND_SEGMENTS(16u, uint16_t)
