// Canny edges: the ridges of the gradient's magnitude that connect to a strong one.
#include <smmintrin.h>

#include <bit>
#include <cmath>
#include <cstring>

#include "core/float_control.h"
#include "core/lanes.h"
#include "features/derivative.h"

namespace {

// What has become of a pixel; 0 is no edge.
constexpr int Weak = 1, Strong = 2, Edge = 3;

// Which way the gradients of four pixels lie. The first that is true counts; a gradient with none is falling.
struct Directions {
    // Each lane is all ones or all zeros, so the masks can both select between vectors and be
    // combined with & and |.
    __v4si vertical, horizontal, rising;
};

// Clears the sign bits, so -0 becomes 0.
__v4sf absolute(__v4sf values) { return (__v4sf)((__v4si)values & INT32_MAX); }

// A gradient is vertical where its y derivative is above `steep`.
Directions directionsBySlope(__v4sf dx, __v4sf dy, __v4sf steep) {
    // With dx = 100 and a `steep` of 241.4, a |dy| of 250 is vertical, 30 is horizontal (below
    // 41.4) and 100 is diagonal. The XOR of the bit patterns is negative where the signs differ;
    // as y grows downwards, such a gradient rises to the right. A zero gradient fails all three
    // tests.
    return {absolute(dy) > steep, absolute(dy) < absolute(dx) * 0.41421357f, ((__v4si)dx ^ (__v4si)dy) < 0};
}

// Adds half a turn to negative angles, so that opposite gradients get the same direction. `rising`
// also covers the vertical and some horizontal angles, which does no harm as those masks are asked
// first. For dx = 1, dy = -1 the angle is -0.785 + 3.142 = 2.356: past the vertical range, short
// of the horizontal one, hence rising.
Directions directionsByAngle(__v4sf dx, __v4sf dy) {
    const X87Control standard;
    __v4sf angle;
    for (int i = 0; i < 4; ++i) angle[i] = std::atan2(double{dy[i]}, double{dx[i]});
    angle = angle < 0 ? angle + 3.1415927f : angle;
    const auto rising = angle > 1.1780972f;
    return {rising & (angle < 1.9634955f), (angle < 0.3926991f) | (angle > 2.7488937f), rising};
}

__v4sf floats(const float* row) { return load<__v4sf>(row); }
__v4sf floats(const int16_t* row) {
    // Reads exactly eight bytes, the four values, and widens them with their signs.
    return _mm_cvtepi32_ps(_mm_cvtepi16_epi32(_mm_loadl_epi64(reinterpret_cast<const __m128i*>(row))));
}

// For rows of the caller's, which may hold no more than `count`.
template <class T>
__v4sf floats(const T* row, int count) {
    // Near the end of a row its last value is repeated and the fourth lane is 0: a count of 2
    // gives row[0], row[1], row[1], 0. The made-up lanes don't matter, for their magnitudes are 0
    // and thin() drops them. `count` must be at least 1.
    if (count >= 4) return floats(row);
    const auto at = [=](int i) -> float { return row[std::min(i, count - 1)]; };
    return __v4sf{at(0), at(1), at(2)};
}

// Both get their arguments already converted to the type of the magnitudes, so |-32768| is 32768
// here and doesn't wrap in 16 bits.
constexpr auto absoluteSum = [](auto a, auto b) { return std::abs(a) + std::abs(b); };
constexpr auto squareSum = [](auto a, auto b) { return a * a + b * b; };

// Takes the rows of magnitudes in turn. A magnitude of 0 is no edge, and so is all outside the image.
template <class T>
class EdgeFinder {
public:
    // Splits the caller's buffer into three rows of magnitudes, a stack with one entry per pixel
    // and a map of one byte per pixel with a margin. Nothing is allocated or freed, so the buffer
    // must outlive the finder.
    EdgeFinder(ImageSize size, uint8_t* pBuffer)
        : size(size),
          length(size.width + 4),  // one before and three after the pixels, as thin() takes four at once
          ring(reinterpret_cast<T*>(pBuffer)),
          stack(reinterpret_cast<uint32_t*>(ring + 3 * length)),
          map(reinterpret_cast<uint8_t*>(stack + size_t{1} * size.width * size.height)) {
        // The one element more is the start of the stack. With a width of 4n + 1 the last load of
        // the right neighbours in the third row ends there, and it has to read 0. The stack is
        // first written in trace(), after all thinning.
        std::memset(ring, 0, (3 * length + 1) * sizeof *ring);  // as far as thin() looks
        // The margin stays 0 for good, which lets trace() look at all eight neighbours without
        // checking bounds.
        std::memset(map, 0, length * (size.height + 2));
    }

    uint8_t* end() const { return map + length * (size.height + 2); }
    // Row -1 has the first slot, rows 0 and 1 the next two, and row 2 takes the slot of row -1
    // again. So just three consecutive rows exist at a time, and row y - 1 must be thinned before
    // row y + 2 is set.
    T* magnitudes(int y) const { return ring + (y + 1) % 3 * length + 1; }
    uint8_t* pixels(int y) const { return map + (y + 1) * length + 1; }

    void setMagnitudes(int y, int from, int to, const auto* dx, const auto* dy, T low, auto magnitude) const {
        // The comparison is strict: a magnitude equal to `low` becomes 0 and can't be part of an
        // edge.
        const auto aboveLow = [=](T a, T b) {
            const T m = magnitude(a, b);
            return m > low ? m : 0;
        };
        mapRow(to - from, aboveLow, magnitudes(y) + from, dx + from, dy + from);
    }

    // Calls thin(y) for the rows that are complete with row y.
    void finishRow(int y, auto thin) const {
        // A row can be thinned only once the magnitudes below it are known, so thinning lags one
        // row behind. Rows must therefore come in ascending order from 0, without gaps.
        if (y > 0) thin(y - 1);
        if (y + 1 < size.height) return;
        // The slot for the row below the image may still hold the magnitudes of row height - 3,
        // which would suppress ridges in the last row.
        std::fill_n(magnitudes(y + 1), size.width, 0);
        thin(y);
    }

    // Keeps the ridges among the pixels from .. to-1 of a row. directionsFrom(x) are those of four.
    void thin(int y, int from, int to, auto directionsFrom, auto isStrong) const {
        const T *const above = magnitudes(y - 1), *const row = magnitudes(y), *const below = magnitudes(y + 1);
        for (int x = from; x < to; x += 4) {  // the last four may be partly past the row, where all is 0
            const auto at = [x](const T* p) { return load<Lanes<T>>(p + x); };
            const Lanes<T> m = at(row);
            // Four zeros can't be ridges, and their bytes in the map are 0 already, so the
            // directions needn't be computed.
            if (!_mm_movemask_epi8((__m128i)(m != 0))) continue;
            const auto [vertical, horizontal, rising] = directionsFrom(x);
            const auto pick = [&](const T* up, const T* left, const T* rightUp, const T* leftUp) {
                // Picks lane by lane the neighbour along the gradient, that is, across the edge.
                // All four candidates are loaded whichever is chosen, hence the margins around the
                // rows. A rising gradient has its neighbours at the upper right and lower left.
                return vertical ? at(up) : horizontal ? at(left) : rising ? at(rightUp) : at(leftUp);
            };
            const Lanes<T> before = pick(above, row - 1, above + 1, above - 1);
            const Lanes<T> after = pick(below, row + 1, below - 1, below + 1);
            // Of two equal pixels across an edge the upper or left one stays, with a diagonal gradient neither.
            const auto ridge = (m > before) & ((m > after) | ((m == after) & (vertical | horizontal)));
            const auto fate = (__m128i)(ridge & (isStrong(m) ? __v4si{} + Strong : __v4si{} + Weak));
            // The values are 0 to 2, so the saturating packs only narrow them, leaving the four
            // fates in the lowest four bytes. In the last group up to three bytes land in the
            // spare columns, as zeros.
            const int32_t bytes = _mm_cvtsi128_si32(_mm_packs_epi16(_mm_packs_epi32(fate, fate), fate));
            std::memcpy(pixels(y) + x, &bytes, sizeof bytes);
        }
    }

    // Spreads from the strong pixels.
    void trace(Image<uint8_t> dst) const {
        // The offsets are signed, as half of them lead backwards in the map.
        const ptrdiff_t down = length, around[] = {-down - 1, -down, 1 - down, -1, 1, down - 1, down, down + 1};
        // Each search resumes at the pixel just marked as Edge, so it only moves forwards. Strong
        // pixels that were reached from an earlier one are Edge by now and aren't found again.
        for (uint8_t* next = map; (next = static_cast<uint8_t*>(std::memchr(next, Strong, end() - next)));) {
            *next = Edge;
            stack[0] = next - map;
            for (size_t count = 1; count > 0;) {
                const uint32_t pixel = stack[--count];
                for (ptrdiff_t offset : around) {
                    uint8_t& neighbour = map[pixel + offset];
                    if (neighbour != Weak && neighbour != Strong) continue;
                    // Marking before pushing puts each pixel on the stack at most once, which is
                    // why an entry per pixel is enough.
                    neighbour = Edge;
                    stack[count++] = pixel + offset;
                }
            }
        }
        // Only now are weak pixels without a connection to a strong one dropped, for a connection
        // may come from any side.
        for (int y = 0; y < size.height; ++y) {
            mapRow(
                size.width, [](uint8_t fate) -> uint8_t { return fate == Edge ? 255 : 0; }, dst.row(y), pixels(y));
        }
    }

private:
    // Members are initialised in the order of these declarations, and each pointer is computed
    // from those above it, so the order must stay.
    ImageSize size;
    size_t length;
    T* ring;
    uint32_t* stack;
    uint8_t* map;
};

struct Thresholds {
    float low, high;
};

// As integers' limits, NaN and all that no magnitude reaches become the highest one.
int wholeLimit(float limit) { return limit < 0x1p31f ? static_cast<int>(limit) : INT32_MAX; }

// Integer magnitudes depend on the place in two rare cases: |-32768| + |-32768| is one less in whole groups of eight
// pixels, and outside whole groups of four and in the last two rows the high threshold is compared with a rounded one.
void setRow(const EdgeFinder<int>& finder, int y, int width, const int16_t* dx, const int16_t* dy, float threshold,
            GradientNorm norm) {
    // Cutting off the fraction changes nothing for whole magnitudes: above 10.7 and above 10 both
    // mean 11 or more. A width of 21 gives 16 grouped pixels.
    const int low = wholeLimit(threshold), grouped = width & ~7;
    if (norm == GradientNormL1) {
        const auto saturated = [](int a, int b) { return std::min(absoluteSum(a, b), 65535); };
        finder.setMagnitudes(y, 0, grouped, dx, dy, low, saturated);
        finder.setMagnitudes(y, grouped, width, dx, dy, low, absoluteSum);
    } else {
        // Two squares of -32768 add up to 2^31, one more than an int holds. With -32767 the sum is
        // at most 2147352578.
        const auto saturated = [](int a, int b) { return squareSum(std::max(a, -32767), std::max(b, -32767)); };
        finder.setMagnitudes(y, 0, width, dx, dy, low, saturated);
    }
}

void setRow(const EdgeFinder<float>& finder, int y, int width, const float* dx, const float* dy, float threshold,
            GradientNorm norm) {
    if (norm == GradientNormL1) {
        finder.setMagnitudes(y, 0, width, dx, dy, threshold, absoluteSum);
    } else {
        finder.setMagnitudes(y, 0, width, dx, dy, threshold, squareSum);
    }
}

void thinRow(const EdgeFinder<int>& finder, int y, ImageSize size, float threshold, auto directionsFrom) {
    // In an image of 10 x 10, rows 0 to 7 compare their first eight pixels as integers; the rest
    // is compared as floats. That matters above 2^24: 16777217 exceeds a threshold of 16777216 as
    // an integer, but is rounded to 16777216 as a float and doesn't.
    const int grouped = y < size.height - 2 ? size.width & ~3 : 0;
    finder.thin(y, 0, grouped, directionsFrom, [high = wholeLimit(threshold)](auto m) { return m > high; });
    finder.thin(y, grouped, size.width, directionsFrom,
                [=](auto m) { return __builtin_convertvector(m, __v4sf) > threshold; });
}

void thinRow(const EdgeFinder<float>& finder, int y, ImageSize size, float threshold, auto directionsFrom) {
    finder.thin(y, 0, size.width, directionsFrom, [=](auto m) { return m > threshold; });
}

Status checkThresholds(Thresholds thresholds) {
    return failIf(thresholds.low < 0 || thresholds.low > thresholds.high, StatusBadArgument);
}

// The caller chooses the status, as the entry points report a bad norm differently.
Status checkNorm(GradientNorm norm, Status status) {
    return failIf(norm != GradientNormL1 && norm != GradientNormL2, status);
}

// Sets the magnitudes row by row, thins each row as soon as the one below is there, and traces
// once the whole map is filled. The directions are computed anew from the caller's derivatives
// while thinning.
template <class T>
Status findFromDerivatives(const T* pSrcDx, int32_t srcDxStep, const T* pSrcDy, int32_t srcDyStep, uint8_t* pDstEdges,
                           int32_t dstEdgeStep, ImageSize roi, Thresholds thresholds, GradientNorm norm, bool keepLow,
                           uint8_t* pBuffer) {
    if (Status status = firstOf({nonNull(pSrcDx, pSrcDy, pDstEdges, pBuffer), positive(roi),
                                 holdRow<T>(roi.width, srcDxStep, srcDyStep), holdRow<uint8_t>(roi.width, dstEdgeStep),
                                 wholeElements<T>(srcDxStep, srcDyStep), checkThresholds(thresholds),
                                 checkNorm(norm, StatusBadNorm)})) {
        return status;
    }
    auto [low, high] = thresholds;
    // The squared magnitudes are compared with squared thresholds, 100 becoming 10000. As neither
    // is negative, their order stays the same.
    if (norm == GradientNormL2) {  // without the square roots
        low *= low;
        high *= high;
    }
    // Makes the strict comparison in setMagnitudes() let a magnitude equal to `low` through. For a
    // positive float, the bit pattern less one is the next lower float. Zero has none that way, so
    // -1 stands in.
    if (keepLow) low = low > 0 ? std::bit_cast<float>(std::bit_cast<int>(low) - 1) : -1;  // the next lower one
    using Magnitude = std::conditional_t<std::is_same_v<T, float>, float, int>;
    const EdgeFinder<Magnitude> finder(roi, pBuffer);
    const Image<const T> dx = {pSrcDx, srcDxStep}, dy = {pSrcDy, srcDyStep};
    for (int y = 0; y < roi.height; ++y) {
        setRow(finder, y, roi.width, dx.row(y), dy.row(y), low, norm);
        // The inner y is the row to be thinned, the one above the outer y except in the last call.
        finder.finishRow(y, [&](int y) {
            thinRow(finder, y, roi, high, [=, dx = dx.row(y), dy = dy.row(y)](int x) {
                const __v4sf a = floats(dx + x, roi.width - x), b = floats(dy + x, roi.width - x);
                return directionsBySlope(a, b, absolute(a) * 2.4142137f);
            });
        });
    }
    finder.trace({pDstEdges, dstEdgeStep});
    return StatusOk;
}

template <class Mask>
void findInImage(Image<const uint8_t> src, Image<uint8_t> dst, ImageSize size, BorderType border, uint8_t value,
                 Thresholds thresholds, GradientNorm norm, uint8_t* pBuffer) {
    const int width = size.width;
    const EdgeFinder<float> finder(size, pBuffer);
    int16_t* const gradients = reinterpret_cast<int16_t*>(finder.end());  // of this row and the one before
    // Two rows suffice, since thinning lags by one: dx and dy of even rows come first, then those
    // of odd rows.
    const auto dx = [=](int y) { return gradients + y % 2 * 2 * width; };
    const auto dy = [=](int y) { return dx(y) + width; };
    const auto set = [&](int y, auto magnitude) {
        finder.setMagnitudes(y, 0, width, dx(y), dy(y), thresholds.low, magnitude);
    };
    const auto useWindow = [&](int y, const uint8_t* const* window) {
        derivativeRow<Mask>(window, width, dx(y), dy(y));
        // Here the magnitudes of GradientNormL2 are true square roots, so the thresholds are used
        // unsquared, unlike in findFromDerivatives().
        if (norm == GradientNormL1) {
            set(y, absoluteSum);
        } else {
            set(y, [](float a, float b) { return std::sqrt(squareSum(a, b)); });
        }
        finder.finishRow(y, [&](int y) {
            thinRow(finder, y, size, thresholds.high, [&](int x) {
                // These loads may run up to three values past a row into what follows in the
                // buffer; the magnitudes of those lanes are 0, so they have no effect.
                const __v4sf a = floats(dx(y) + x), b = floats(dy(y) + x), along = absolute(a);
                // The two rules differ for a few steep or flat gradients.
                return size.height < 4 ? directionsByAngle(a, b)
                                       : directionsBySlope(a, b, along + along + along * 0.41421357f);
            });
        });
    };
    // The work area for the windows starts behind the four rows of derivatives.
    forEachWindow<Mask::radius>(src, size, border, value, gradients + 4 * width, useWindow);
    finder.trace(dst);
}

Status checkMask(MaskSizeCode mask) { return failIf(mask != MaskSize3x3 && mask != MaskSize5x5, StatusBadMaskSize); }

}  // namespace

VEMCV_STATUS vemiCannyGetSize(ImageSize roi, int32_t* pBufferSize) {
    if (Status status = firstOf({nonNull(pBufferSize), positive(roi)})) return status;
    // In 64 bits, as the product of two large sides doesn't fit 32.
    const int64_t length = int64_t{roi.width} + 2, area = length * (int64_t{roi.height} + 2);
    if (area > INT32_MAX) return StatusSizeAboveLimit;
    // Per pixel the stack takes four bytes and the map one; the rest covers the margins and the
    // three rows of magnitudes. For 100 x 100 the finder needs 51856 bytes and this gives 53780.
    return storeSize(area * (std::max(roi.width, roi.height) < 65533 ? 5 : 9) + 16 * length + 128, pBufferSize);
}

VEMCV_STATUS vemiCannyGetSize_L(ImageSize roi, int32_t* pBufferSize) { return vemiCannyGetSize(roi, pBufferSize); }

// Defines two entry points per type. The first has a fixed norm and, for floats, counts magnitudes
// equal to the low threshold; the one with _L takes the norm and leaves them out.
#define CANNY(types, T)                                                                                                \
    VEMCV_STATUS vemiCanny_##types##_C1R(const T* pSrcDx, int32_t srcDxStep, const T* pSrcDy, int32_t srcDyStep,       \
                                         uint8_t* pDstEdges, int32_t dstEdgeStep, ImageSize roi, float lowThreshold,   \
                                         float highThreshold, uint8_t* pBuffer) {                                      \
        return findFromDerivatives(pSrcDx, srcDxStep, pSrcDy, srcDyStep, pDstEdges, dstEdgeStep, roi,                  \
                                   {lowThreshold, highThreshold}, GradientNormL1, std::is_same_v<T, float>, pBuffer);  \
    }                                                                                                                  \
    VEMCV_STATUS vemiCanny_##types##_C1R_L(const T* pSrcDx, int32_t srcDxStep, const T* pSrcDy, int32_t srcDyStep,     \
                                           uint8_t* pDstEdges, int32_t dstEdgeStep, ImageSize roi, float lowThreshold, \
                                           float highThreshold, int32_t norm, uint8_t* pBuffer) {                      \
        return findFromDerivatives(pSrcDx, srcDxStep, pSrcDy, srcDyStep, pDstEdges, dstEdgeStep, roi,                  \
                                   {lowThreshold, highThreshold}, norm, false, pBuffer);                               \
    }

CANNY(16s8u, int16_t)
CANNY(32f8u, float)

VEMCV_STATUS vemiCannyBorderGetSize(ImageSize roiSize, int32_t, int32_t mask, int32_t, int32_t* pBufferSize) {
    if (Status status = firstOf({nonNull(pBufferSize), positive(roiSize), checkMask(mask)})) return status;
    const int taps = mask == MaskSize3x3 ? 3 : 5;
    // The area includes the mask's margin: 640 x 480 with a 5x5 mask counts as 644 x 484.
    const int64_t width = int64_t{roiSize.width} + taps - 1, area = width * (int64_t{roiSize.height} + taps - 1);
    if (area > INT32_MAX) return StatusSizeAboveLimit;
    const bool small = std::min(roiSize.width, roiSize.height) < taps;
    return storeSize(roundUp(16 * width, 32) + roundUp(area, 32) * (small ? 2 : 1) + roundUp(4 * area, 32) + 64,
                     pBufferSize);
}

VEMCV_STATUS vemiCannyBorder_8u_C1R(const uint8_t* pSrc, int32_t srcStep, uint8_t* pDst, int32_t dstStep,
                                    ImageSize roiSize, int32_t filterType, int32_t mask, int32_t borderType,
                                    uint8_t borderValue, float lowThresh, float highThresh, int32_t norm,
                                    uint8_t* pBuffer) {
    const int kind = borderType & 0xF;
    // Bits 4 to 7 may accompany the two kinds and are passed on with borderType, but any higher
    // bit is refused. BorderInMemory has to match exactly.
    const bool knownBorder = (borderType & ~0xFF) == 0 && (kind == BorderReplicate || kind == BorderConstant);
    const Thresholds thresholds = {lowThresh, highThresh};
    if (Status status =
            firstOf({failIf(filterType == DerivFilterScharr && mask == MaskSize5x5, StatusBadMaskSize), checkMask(mask),
                     nonNull(pSrc, pDst, pBuffer), positive(roiSize),
                     failIf(filterType != DerivFilterSobel && filterType != DerivFilterScharr, StatusBadArgument),
                     checkNorm(norm, StatusBadArgument), checkThresholds(thresholds),
                     failIf(!knownBorder && borderType != BorderInMemory, StatusBadBorder)})) {
        return status;
    }
    // Scharr needs no look at the mask, for its combination with 5x5 has been refused above.
    const auto find = filterType == DerivFilterScharr ? findInImage<Scharr3>
                      : mask == MaskSize3x3           ? findInImage<Sobel3>
                                                      : findInImage<Sobel5>;
    find({pSrc, srcStep}, {pDst, dstStep}, roiSize, borderType, borderValue, thresholds, norm, pBuffer);
    return StatusOk;
}
