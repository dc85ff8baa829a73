// Morphological reconstruction: the marker spreads under the mask, along the rows and from row to row, in down and up
// passes over the image until a pass changes nothing. One flag per row says where to look; there is no queue of pixels.
#include <emmintrin.h>

#include <algorithm>
#include <cstring>
#include <limits>

#include "core/lanes.h"
#include "core/operand.h"

namespace {

// The greater of two values, or the lesser; also of two vectors. Of equal operands, and with a NaN, the second is the
// result. That settles the signs of zeros, so the order of the operands counts in all that follows.
template <bool lesser, class V>
V extreme(V a, V b) {
    if constexpr (lesser) return a < b ? a : b;
    return a > b ? a : b;
}

// The value that never wins. A mask is read as the extreme of itself and this one: a NaN, which would keep its row
// changing for ever, then is a wall.
template <bool lesser, class T, class Limits = std::numeric_limits<T>>
constexpr T weakest = std::is_integral_v<T> ? (lesser ? Limits::max() : Limits::min())
                                            : (lesser ? Limits::infinity() : -Limits::infinity());

// Carries the values of the source along the row under the mask and tells whether the row changed. The source may be
// the row itself.
//
// One pixel turns the value c carried to it into spread(bound(c, limit), value), and two such steps are again one. So
// within a vector each lane joins itself with the lanes before it and then holds the whole way from the first one.
// Backward, zeros would get other signs: from the first zero on a row of floats goes pixel by pixel.
template <bool erode, bool backward, class T>
[[gnu::noinline]] bool runAlong(const T* source, const T* mask, T* row, ptrdiff_t width) {
    using Vector = Lanes<T>;
    using Integers = decltype(Vector{} != Vector{});
    constexpr int count = 16 / sizeof(T), last = backward ? 0 : count - 1;
    constexpr bool isFloat = std::is_floating_point_v<T>;

    const auto spread = [](auto a, auto b) { return extreme<erode>(a, b); };
    const auto bound = [](auto a, auto b) { return extreme<!erode>(a, b); };
    const auto splat = [](T value) { return value - Vector{}; };
    const auto any = [](Integers lanes) { return _mm_movemask_epi8((__m128i)lanes) != 0; };
    Integers lane;
    for (int i = 0; i < count; ++i) lane[i] = i;
    const auto before = [&](Vector lanes, T outside, Integers distance) {
        return backward ? __builtin_shuffle(lanes, splat(outside), lane + distance)
                        : __builtin_shuffle(splat(outside), lanes, lane - distance + count);
    };

    Vector carried = splat(weakest<erode, T>);
    Integers differs = {};
    ptrdiff_t done = 0;
    for (; done + count <= width; done += count) {
        const ptrdiff_t x = backward ? width - count - done : done;
        const Vector old = load<Vector>(row + x);
        Vector limit = spread(load<Vector>(mask + x), splat(weakest<erode, T>));
        Vector value = bound(load<Vector>(source + x), limit);
        Integers distance = Integers{} + 1;
#pragma GCC unroll 4
        for (int joined = 1; joined < count; joined *= 2, distance *= 2) {
            value = spread(bound(before(value, weakest<erode, T>, distance), limit), value);
            limit = bound(before(limit, weakest<!erode, T>, distance), limit);
        }
        const Vector result = spread(bound(carried, limit), value);
        if (backward && isFloat && any(result == Vector{})) break;
        memcpy(row + x, &result, sizeof result);
        differs |= result != old;
        // Either way the last result; doubles needn't wait for all of it.
        carried = sizeof(T) == 8 ? spread(bound(carried, splat(limit[last])), splat(value[last])) : splat(result[last]);
    }

    bool changed = any(differs);
    for (T carry = carried[0]; done < width; ++done) {
        const ptrdiff_t x = backward ? width - 1 - done : done;
        const T limit = spread(mask[x], weakest<erode, T>);
        carry = backward ? bound(limit, spread(source[x], carry)) : bound(spread(carry, source[x]), limit);
        changed |= row[x] != carry;
        row[x] = carry;
    }
    return changed;
}

// The extreme of every element and its neighbours.
template <bool lesser, class T>
[[gnu::noinline]] void slideWindow(const T* __restrict row, T* __restrict out, ptrdiff_t width) {
    // Doubles take their operands in the other order than floats.
    const auto pick = [](T a, T b) { return sizeof(T) == 8 ? extreme<lesser>(b, a) : extreme<lesser>(a, b); };
    const ptrdiff_t last = width - 1;
    out[0] = out[last] = pick(row[0], row[std::min<ptrdiff_t>(last, 1)]);
    if (width < 3) return;
    for (ptrdiff_t x = 1; x < last; ++x) out[x] = pick(pick(row[x - 1], row[x]), row[x + 1]);
    // Where zeros of both signs meet, these elements take another one.
    if (sizeof(T) == 8) {
        for (ptrdiff_t x = 3; x < last; x += 2) out[x] = extreme<lesser>(out[x], row[x + 1]);
    }
    out[last] = pick(row[last], row[last - 1]);
    if (width % 2 == 0) out[last - 1] = pick(out[last], row[last - 2]);
}

// How the rows are run along: only in the direction of the pass, or both ways. In between, both ways and the first row
// of the pass in its direction, whatever its flag. Other modes would give the same values, but other signs of zeros.
enum { OneWay = 1, BothWaysAndFirstRow = 0, BothWays = -1 };

template <bool erode, class T>
struct Reconstruction {
    Image<const T> mask;
    Image<T> marker;
    ImageSize size;
    bool diagonals;
    T* candidate;        // a row
    uint8_t* unsettled;  // a flag for each row

    template <bool backward>
    bool run(const T* source, ptrdiff_t y) const {
        return runAlong<erode, backward>(source, mask.row(y), marker.row(y), size.width);
    }

    bool differsFromMask(ptrdiff_t y) const {
        bool differs = false;
        for (ptrdiff_t x = 0; x < size.width; ++x) {
            differs |= marker.row(y)[x] != extreme<erode>(mask.row(y)[x], weakest<erode, T>);
        }
        return differs;
    }

    // Visits the rows that are unsettled or follow one that just changed, and returns how many changed.
    template <bool up>
    int pass(int mode) const {
        constexpr ptrdiff_t step = up ? -1 : 1;
        const ptrdiff_t first = up ? size.height - 1 : 0;
        bool changed = false;
        int count = 0;
        if (mode == OneWay && unsettled[first]) {
            unsettled[first] = changed = run<up>(marker.row(first), first);
            count = changed;
        } else if (mode == BothWaysAndFirstRow) {
            const bool moved = run<up>(marker.row(first), first);
            unsettled[first] |= up ? moved : differsFromMask(first);
        }
        for (ptrdiff_t y = first + step; y >= 0 && y < size.height; y += step) {
            if (!unsettled[y] && !changed) continue;
            T* const row = marker.row(y);
            const T* neighbour = marker.row(y - step);
            if (diagonals) {
                slideWindow<erode>(neighbour, candidate, size.width);
                neighbour = candidate;
            }
            mapRow(size.width, extreme<erode, T>, candidate, neighbour, row);
            if (mode == OneWay) {
                changed = run<up>(candidate, y);
            } else {
                changed = run<false>(candidate, y);
                changed |= run<true>(row, y);
            }
            unsettled[y] = changed;
            unsettled[y - step] |= changed;
            count += changed;
        }
        return count;
    }

    void reconstruct() const {
        const auto unsettleAll = [&] { memset(unsettled, 1, size.height); };
        run<false>(marker.row(0), 0);
        run<true>(marker.row(0), 0);
        unsettleAll();
        pass<false>(BothWays);
        unsettleAll();
        pass<true>(BothWays);
        unsettleAll();
        for (int mode = OneWay;;) {
            const int down = pass<false>(mode);
            if (down == 0) return;
            const int up = pass<true>(mode);
            if (up == 0) return;
            if (up > 0.9 * down && mode > BothWays) --mode;  // as much travels back as forward
        }
    }
};

template <bool erode, class T>
Status reconstruct(const T* pSrc, int32_t srcStep, T* pSrcDst, int32_t srcDstStep, ImageSize roiSize, uint8_t* pBuffer,
                   DistanceNorm norm) {
    if (Status status = firstOf({nonNull(pSrc, pSrcDst, pBuffer), positive(roiSize),
                                 holdRow<T>(roiSize.width, srcStep, srcDstStep), wholeElements<T>(srcStep, srcDstStep),
                                 failIf(norm != DistanceNormInf && norm != DistanceNormL1, StatusBadArgument)})) {
        return status;
    }
    const Image mask = {pSrc, srcStep};
    const Image marker = {pSrcDst, srcDstStep};
    T* const candidate = reinterpret_cast<T*>(pBuffer);
    uint8_t* const unsettled = pBuffer + sizeof(T) * roiSize.width;
    const Reconstruction<erode, T> work = {mask, marker, roiSize, norm == DistanceNormInf, candidate, unsettled};
    work.reconstruct();
    return StatusOk;
}

}  // namespace

#define RECONSTRUCT(name, erode, type, T)                                                                            \
    VEMCV_STATUS vemiMorphReconstruct##name##_##type##_C1IR(const T* pSrc, int32_t srcStep, T* pSrcDst,              \
                                                            int32_t srcDstStep, ImageSize roiSize, uint8_t* pBuffer, \
                                                            DistanceNorm norm) {                                     \
        return reconstruct<erode>(pSrc, srcStep, pSrcDst, srcDstStep, roiSize, pBuffer, norm);                       \
    }
#define DILATE_AND_ERODE(type, T)       \
    RECONSTRUCT(Dilate, false, type, T) \
    RECONSTRUCT(Erode, true, type, T)

DILATE_AND_ERODE(8u, uint8_t)
DILATE_AND_ERODE(16u, uint16_t)
DILATE_AND_ERODE(32f, float)
DILATE_AND_ERODE(64f, double)

VEMCV_STATUS vemiMorphReconstructGetBufferSize(ImageSize roiSize, DataTypeCode dataType, int32_t numChannels,
                                               int32_t* pBufferSize) {
    const int bytes = dataType == DataType8u || dataType == DataType16u ? 1
                      : dataType == DataType32f                         ? 4
                      : dataType == DataType64f                         ? 8
                                                                        : 0;
    if (Status status = firstOf({nonNull(pBufferSize), positive(roiSize), failIf(bytes == 0, StatusBadDataType),
                                 failIf(numChannels != 1, StatusUnsupportedChannelCount)})) {
        return status;
    }
    const int64_t size = int64_t{4} * bytes * roiSize.width + roiSize.height + 160 + bytes;
    return storeSize(dataType == DataType16u ? 2 * size : size, pBufferSize);
}
