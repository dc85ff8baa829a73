/*
 * Finds pixels whose magnitude exceeds a threshold and which no neighbour surpasses, and lists
 * their coordinates row by row. The search runs inside the border in short blocks: a cheap scan
 * drops blocks without a large enough value, the others get one flag per pixel, and the flags are
 * then turned into points until the list is full. The norm chooses between all eight neighbours
 * and the four direct ones.
 */
#include <cfloat>
#include <cmath>

#include "core/operand.h"

namespace {

float magnitude(float value) { return std::abs(value); }
// Subtracting from 0u is unsigned arithmetic, so the lowest value wraps round instead of
// overflowing.
int32_t magnitude(int32_t value) { return value < 0 ? 0u - value : value; }  // the lowest value stays negative

// Floats closer than the smallest normal one are equal; a NaN or two infinities are not.
bool same(float a, float b) { return std::abs(a - b) <= FLT_MIN; }
bool same(int32_t a, int32_t b) { return a == b; }

// Makes minima maxima: positive pixels are tested as maxima, the others as minima.
float turned(float value, bool positive) { return value * (positive ? 1.0f : -1.0f); }
// Flipping all bits gives -value - 1, which reverses the order and cannot overflow: -7 becomes 6
// and 5 becomes -6.
int32_t turned(int32_t value, bool positive) { return value ^ (positive ? 0 : -1); }

// Which value a NaN hides depends on the order of the comparisons, so that is fixed.
template <class T>
T greater(T a, T b) {
    // With a NaN the comparison is false and a is returned, so a NaN in b is dropped and one in a
    // stays.
    return a < b ? b : a;
}

template <class T>
T greatest(T left, T middle, T right, int fromRight) {
    const T first = greater(left, greater(middle, right)), last = greater(right, greater(left, middle));
    return std::is_same_v<T, float> && fromRight ? last : first;
}

// Marks the peaks among row[0 .. count-1].
template <class T, bool square>
void markPeaks(const T* above, const T* row, const T* below, int count, T threshold, int32_t* peaks) {
#pragma GCC ivdep
    for (int i = 0; i < count; ++i) {
        // Only zero or not zero matters. With count 5, pixels 0 and 2 compare from the left, and
        // 1, 3 and 4 from the right.
        const int fromRight = (i & 1) + (i == count - 1);  // in pairs, and a last one alone
        const bool positive = row[i] > 0;
        const auto across = [=](const T* p) {
            return greatest(turned(p[-1], positive), turned(p[0], positive), turned(p[1], positive), fromRight);
        };
        const T upper = square ? across(above + i) : turned(above[i], positive);
        const T lower = square ? across(below + i) : turned(below[i], positive);
        // The centre takes part too, so the extreme equals it exactly when no neighbour is
        // greater. Equal neighbours do not rule each other out: a flat top is marked at each of
        // its pixels.
        const T extreme = greater(greater(across(row + i), upper), lower);
        peaks[i] = (magnitude(row[i]) > threshold) & same(turned(row[i], positive), extreme);
    }
}

template <class T>
bool anyAbove(const T* row, int count, T threshold) {
    int32_t any = 0;
    for (int i = 0; i < count; ++i) any |= magnitude(row[i]) > threshold;
    return any;
}

template <class T>
Status findPeaks(const T* pSrc, int32_t srcStep, ImageSize size, T threshold, ImagePoint* pPeak, int32_t maxPeakCount,
                 int32_t* pPeakCount, DistanceNorm norm, int32_t border, uint8_t* pBuffer) {
    // A border of at least 1 is what lets the marking read one pixel beyond on all four sides.
    if (Status status =
            firstOf({nonNull(pSrc, pPeak, pPeakCount, pBuffer), positive(size),
                     failIf(maxPeakCount < 1 || border < 1 || border > size.width / 2 || border > size.height / 2,
                            StatusBadSize),
                     holdRow<T>(size.width, srcStep), wholeElements<T>(srcStep),
                     failIf(norm != DistanceNormInf && norm != DistanceNormL1, StatusBadArgument)})) {
        return status;
    }
    const Image<const T> src{pSrc, srcStep};
    const auto mark = norm == DistanceNormInf ? markPeaks<T, true> : markPeaks<T, false>;
    // Becomes 0 when the border is half the width; the loops then find nothing and the count stays
    // 0.
    const int length = size.width - 2 * border;
    // Being even, the block length keeps the pairs of markPeaks where an unbroken row would have
    // them, so cutting a row into blocks does not change which value a NaN hides.
    constexpr int block = 64;
    int32_t peaks[block];
    *pPeakCount = 0;
    for (int y = border; y < size.height - border; ++y) {
        for (int start = 0; start < length; start += block) {
            const int x = border + start, count = std::min(block, length - start);
            if (!anyAbove(src.row(y) + x, count, threshold)) continue;
            mark(src.row(y - 1) + x, src.row(y) + x, src.row(y + 1) + x, count, threshold, peaks);
            for (int i = 0; i < count; ++i) {
                if (!peaks[i]) continue;
                pPeak[(*pPeakCount)++] = {x + i, y};
                // Checked after storing, which is enough because maxPeakCount is at least 1. Later
                // peaks are left out without an error.
                if (*pPeakCount == maxPeakCount) return StatusOk;
            }
        }
    }
    return StatusOk;
}

}  // namespace

#define FIND_PEAKS(type, T)                                                                                      \
    VEMCV_STATUS vemiFindPeaks3x3GetBufferSize_##type##_C1R(int32_t roiWidth, int32_t* pBufferSize) {            \
        if (Status status = firstOf({nonNull(pBufferSize), failIf(roiWidth < 1, StatusBadSize)})) return status; \
        return storeSize(32 * ((int64_t{roiWidth} + 5) & ~3) + 32, pBufferSize);                                 \
    }                                                                                                            \
    VEMCV_STATUS vemiFindPeaks3x3_##type##_C1R(const T* pSrc, int32_t srcStep, ImageSize roiSize, T threshold,   \
                                               ImagePoint* pPeak, int32_t maxPeakCount, int32_t* pPeakCount,     \
                                               int32_t norm, int32_t borderWidth, uint8_t* pBuffer) {            \
        return findPeaks(pSrc, srcStep, roiSize, threshold, pPeak, maxPeakCount, pPeakCount, norm, borderWidth,  \
                         pBuffer);                                                                               \
    }

FIND_PEAKS(32f, float)
FIND_PEAKS(32s, int32_t)
