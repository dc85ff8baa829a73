/*
 * Numbers the connected groups of nonzero pixels in an image and writes each group's label into
 * its pixels, zero elsewhere. A first pass turns each row into runs and joins them with the runs
 * they touch in the row above, which leaves a forest of run indices in the buffer. The forest is
 * rewritten as labels in place, then a second pass finds the same runs again and paints them.
 * Source and destination may be the same image.
 */
#include <emmintrin.h>

#include <algorithm>
#include <limits>

#include "core/lanes.h"
#include "core/operand.h"

namespace {

// Nonzero pixels of a row without a gap between them.
struct Run {
    // `end` is the column after the last pixel: nonzero pixels 3, 4 and 5 make {3, 6}.
    int32_t first, end;
};
constexpr Run noRun = {INT32_MAX, INT32_MAX};  // beyond any row

// Which of 32 pixels are nonzero.
uint32_t nonzero(const uint8_t* row) {
    const auto zeros = [=](int i) { return _mm_cmpeq_epi8(load<__m128i>(row + i), _mm_setzero_si128()); };
    const auto bits = [=](int i) { return static_cast<uint32_t>(_mm_movemask_epi8(zeros(i))); };
    return ~(bits(0) | bits(16) << 16);
}
uint32_t nonzero(const uint16_t* row) {
    const auto zeros = [=](int i) { return _mm_cmpeq_epi16(load<__m128i>(row + i), _mm_setzero_si128()); };
    const auto bits = [=](int i) {
        // Packing with saturation turns a 16-bit -1 into an 8-bit -1 and keeps 0, so a pixel gives
        // one bit here too.
        return static_cast<uint32_t>(_mm_movemask_epi8(_mm_packs_epi16(zeros(i), zeros(i + 8))));
    };
    return ~(bits(0) | bits(16) << 16);
}

// Lists a row's runs, with one beyond the row at the end. Returns how many there are.
template <class T>
int findRuns(const T* row, int width, Run* runs) {
    int32_t* const edges = reinterpret_cast<int32_t*>(runs);
    int32_t* edge = edges;
    uint32_t inside = 0;
    for (int x = 0; x < width; x += 32) {
        uint32_t pixels = 0;
        if (width - x >= 32) {
            pixels = nonzero(row + x);
        } else {
            // Bits beyond the width stay 0, so a run at the right edge ends within this block:
            // with width 40 and pixel 39 set, bit 8 changes and gives the edge 40.
            for (int i = x; i < width; ++i) pixels |= uint32_t{row[i] != 0} << (i - x);
        }
        // A bit is set where a pixel differs from the one before it; `inside` is the last pixel of
        // the previous block. Pixels 01110 against 11100 give 10010, hence the edges 1 and 4.
        for (uint32_t changes = pixels ^ (pixels << 1 | inside); changes != 0; changes &= changes - 1) {
            *edge++ = x + __builtin_ctz(changes);
        }
        inside = pixels >> 31;
    }
    // Happens only when the width is a multiple of 32 and the last pixel is nonzero; it keeps the
    // number of edges even.
    if (inside) *edge++ = width;
    const int count = (edge - edges) / 2;
    // This end mark stops both loops over the upper row in joinRuns without a check of the count.
    // It needs one place more than the runs.
    runs[count] = noRun;
    return count;
}

// Runs that belong together form a tree, whose root is the first of them.
int32_t rootOf(int32_t* parents, int32_t run) {
    while (parents[run] != run) run = parents[run] = parents[parents[run]];
    return run;
}

// Joins the runs of all rows that touch. Returns how many runs there are.
template <class T>
int32_t joinRuns(Image<const T> src, ImageSize size, int reach, int32_t* parents, Run* runs, Run* above) {
    int32_t count = 0, countAbove = 0;
    *above = noRun;
    for (int y = 0; y < size.height; ++y) {
        const int found = findRuns(src.row(y), size.width, runs);
        const Run* upper = above;
        for (int i = 0; i < found; ++i) {
            // A new run is its own root. With reach 0 it must share a column with an upper run,
            // with 1 a corner is enough: {2, 4} above {4, 6} joins only with reach 1.
            int32_t root = parents[count + i] = count + i;
            while (upper->end <= runs[i].first - reach) ++upper;
            while (upper->first < runs[i].end + reach) {
                const int32_t other = rootOf(parents, countAbove + (upper - above));
                // The smaller index becomes the parent, which label relies on; equal roots stay as
                // they are.
                parents[std::max(root, other)] = std::min(root, other);
                root = std::min(root, other);
                if (upper->end > runs[i].end) break;  // it may reach the next run too
                ++upper;
            }
        }
        countAbove = count;
        count += found;
        std::swap(above, runs);
    }
    return count;
}

template <class Src, class T>
void label(Image<const Src> src, Image<T> dst, ImageSize size, int minLabel, int maxLabel, int norm, int32_t* pNumber,
           uint8_t* pBuffer) {
    // The buffer has room for the parents of all runs and the lists of two rows; if there is but one, of one row.
    const int most = (size.width + 1) / 2;
    // A zero separates two runs, so a row of 5 pixels has at most 3. The parents come first, then
    // the two lists, each with one more place for its end mark.
    int32_t* const parents = reinterpret_cast<int32_t*>(pBuffer);
    Run* const runs = reinterpret_cast<Run*>(parents + static_cast<size_t>(most) * size.height);
    const int32_t count = joinRuns(src, size, norm == DistanceNormInf, parents, runs, runs + most + 1);

    // A parent comes before its children, so that labels can take the parents' place one by one.
    int32_t* const labels = parents;
    int32_t next = minLabel;
    *pNumber = 0;
    for (int32_t run = 0; run < count; ++run) {
        if (parents[run] != run) {
            // The parent has a smaller index, so its entry already holds a label.
            labels[run] = labels[parents[run]];
        } else {
            labels[run] = next;
            // After maxLabel the labels start over, while the number goes on: with labels 1 to 3 a
            // fourth group gets 1, and the number is 4.
            next = next < maxLabel ? next + 1 : minLabel;
            ++*pNumber;
        }
    }
    const int32_t* nextLabel = labels;
    for (int y = 0; y < size.height; ++y) {
        T* const row = dst.row(y);
        // Must come before the fill, which erases the source pixels when working in place.
        const int found = findRuns(src.row(y), size.width, runs);
        std::fill_n(row, size.width, 0);
        for (int i = 0; i < found; ++i) {
            const auto [first, end] = runs[i];
            const T label = *nextLabel++;
            row[first] = row[end - 1] = label;
            if (end - first > 2) std::fill(row + first, row + end, label);  // a call, too slow for the shortest runs
        }
    }
}

template <class T>
Status checkLabels(int minLabel, int maxLabel, int norm) {
    // 0 marks the background, and the greatest value of the type stays unused: 8-bit labels go up
    // to 254.
    const bool valid = minLabel >= 1 && minLabel <= maxLabel && maxLabel < std::numeric_limits<T>::max() &&
                       (norm == DistanceNormL1 || norm == DistanceNormInf);
    return failIf(!valid, StatusBadArgument);
}

template <class T>
Status labelInPlace(T* pSrcDst, int32_t srcDstStep, ImageSize size, int minLabel, int maxLabel, int norm,
                    int32_t* pNumber, uint8_t* pBuffer) {
    if (Status status = firstOf({nonNull(pSrcDst, pNumber, pBuffer), positive(size), holdRow<T>(size.width, srcDstStep),
                                 wholeElements<T>(srcDstStep), checkLabels<T>(minLabel, maxLabel, norm)})) {
        return status;
    }
    label<T, T>({pSrcDst, srcDstStep}, {pSrcDst, srcDstStep}, size, minLabel, maxLabel, norm, pNumber, pBuffer);
    return StatusOk;
}

}  // namespace

#define LABEL_MARKERS(type, T)                                                                                        \
    VEMCV_STATUS vemiLabelMarkers_##type##_C1IR(T* pSrcDst, int32_t srcDstStep, ImageSize roiSize, int32_t minLabel,  \
                                                int32_t maxLabel, int32_t norm, int32_t* pNumber, uint8_t* pBuffer) { \
        return labelInPlace(pSrcDst, srcDstStep, roiSize, minLabel, maxLabel, norm, pNumber, pBuffer);                \
    }
LABEL_MARKERS(8u, uint8_t)
LABEL_MARKERS(16u, uint16_t)

VEMCV_STATUS vemiLabelMarkers_8u32s_C1R(const uint8_t* pSrc, int32_t srcStep, int32_t* pDst, int32_t dstStep,
                                        ImageSize roiSize, int32_t minLabel, int32_t maxLabel, int32_t norm,
                                        int32_t* pNumber, uint8_t* pBuffer) {
    if (Status status = firstOf({nonNull(pSrc, pDst, pNumber, pBuffer), positive(roiSize),
                                 holdRow<uint8_t>(roiSize.width, srcStep), holdRow<int32_t>(roiSize.width, dstStep),
                                 wholeElements<int32_t>(dstStep), checkLabels<int32_t>(minLabel, maxLabel, norm)})) {
        return status;
    }
    label<uint8_t, int32_t>({pSrc, srcStep}, {pDst, dstStep}, roiSize, minLabel, maxLabel, norm, pNumber, pBuffer);
    return StatusOk;
}

// The size is the same for each pixel type, because the buffer holds only run indices and runs.
#define BUFFER_SIZE(type)                                                                              \
    VEMCV_STATUS vemiLabelMarkersGetBufferSize_##type##_C1R(ImageSize roiSize, int32_t* pBufferSize) { \
        return vemiFloodFillGetSize(roiSize, pBufferSize);                                             \
    }
BUFFER_SIZE(8u)
BUFFER_SIZE(16u)
BUFFER_SIZE(8u32s)
