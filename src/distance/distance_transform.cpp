// Chamfer distances: the cheapest way to a zero pixel by moves of fixed costs. A pass down the image and one up lower
// every row by the rows already visited, then carry the distances along it.
#include <smmintrin.h>

#include <algorithm>
#include <array>
#include <cmath>
#include <cstdlib>
#include <limits>

#include "core/float_control.h"
#include "core/lanes.h"
#include "core/operand.h"

namespace {

// Where no zero pixel is in reach. As a cost it stands for a move that is not made.
template <class T>
constexpr T farthest = std::numeric_limits<T>::max();

// Integers stop at the farthest distance; floats may pass it, until a minimum brings them back. Traps are off.
template <class T>
T plus(T distance, T cost) {
    if (std::is_floating_point_v<T>) return distance + cost;
    return std::min<T>(distance, farthest<T> - cost) + cost;
}

// Of moves by so many rows and columns.
template <class T>
using Costs = std::array<std::array<T, 3>, 3>;

// The diagonal from this column to its neighbour 1 - column has a cost of its own. Columns count from the nearer edge.
template <class T>
struct EdgeDiagonal {
    int column = -1;
    T cost = 0;
};

// Lowers a row by another one. The costs are those of moves that go 0, 1 and 2 columns aside.
template <int reach, class T>
void lower(const T* __restrict from, T* __restrict row, int width, std::array<T, 3> costs, EdgeDiagonal<T> edge = {}) {
    const auto lowerEnds = [&](int begin, int end) {
        const auto column = [=](int i) { return std::min(i, width - 1 - i); };
        for (int x = begin; x < end; ++x) {
            for (int i = std::max(x - reach, 0); i <= std::min(x + reach, width - 1); ++i) {
                const int aside = std::abs(i - x);
                const bool special = aside == 1 && column(x) == edge.column && column(i) == 1 - edge.column;
                row[x] = std::min(row[x], plus(from[i], special ? edge.cost : costs[aside]));
            }
        }
    };
    const auto [straight, one, two] = costs;
    const int begin = std::min(reach, width), end = std::max(begin, width - reach);
    lowerEnds(0, begin);
    for (int x = begin; x < end; ++x) {
        T distance = std::min(row[x], plus(from[x], straight));
        distance = std::min(distance, plus(std::min(from[x - 1], from[x + 1]), one));
        if (reach > 1) distance = std::min(distance, plus(std::min(from[x - 2], from[x + 2]), two));
        row[x] = distance;
    }
    lowerEnds(end, width);
}

// Carries the distances along the row, by moves of one and of two pixels, from the pixel `first` on.
template <bool backward, class T>
void carry(T* row, int first, int width, T one, T two) {
    const auto at = [=](int i) -> T& { return row[backward ? width - 1 - i : i]; };
    T last = first > 0 ? at(first - 1) : farthest<T>, beforeLast = first > 1 ? at(first - 2) : farthest<T>;
    for (int i = first; i < width; ++i) {
        // Branches spare most pixels the wait for their neighbours.
        T distance = at(i);
        const T far = plus(beforeLast, two), near = plus(last, one);
        if (two < farthest<T> && far < distance) at(i) = distance = far;
        if (near < distance) at(i) = distance = near;
        beforeLast = last;
        last = distance;
    }
}

// The lanes, moved on by some bytes in the direction of the pass.
template <bool backward, int bytes>
__m128i moved(__m128i lanes) {
    return backward ? _mm_srli_si128(lanes, bytes) : _mm_slli_si128(lanes, bytes);
}

// The same for integers, a vector at a time. Vectors hold how far the pixels are below the farthest distance: so sums
// saturate and shifts bring in unreached pixels.
template <bool backward, class T>
void carryVectors(T* row, int width, T one, T two) {
    constexpr int bytes = sizeof(T), count = 16 / bytes;
    const auto minus = [](__m128i a, __m128i b) { return bytes == 1 ? _mm_subs_epu8(a, b) : _mm_subs_epu16(a, b); };
    const auto greater = [](__m128i a, __m128i b) { return bytes == 1 ? _mm_max_epu8(a, b) : _mm_max_epu16(a, b); };
    const auto all = [](T value) { return bytes == 1 ? _mm_set1_epi8(value) : _mm_set1_epi16(value); };
    const auto lane = [=](int i) {  // as a shuffle that spreads the pixel over the vector
        const int place = backward ? count - 1 - i : i;
        return all(bytes == 1 ? place : 0x202 * place + 0x100);
    };
    two = std::min(two, plus(one, one));
    const T four = plus(two, two), eight = plus(four, four);
    T fromLast[count], fromBeforeLast[count];  // to the pixels of the next vector
    for (int i = 0; i < count; ++i) {
        const auto cost = [=](int n) { return std::min(n / 2 * two + n % 2 * one, +farthest<T>); };
        const int place = backward ? count - 1 - i : i;
        fromLast[place] = cost(i + 1);
        fromBeforeLast[place] = cost(i + 2);
    }
    const __m128i lastCosts = load<__m128i>(fromLast), beforeLastCosts = load<__m128i>(fromBeforeLast);
    const __m128i ones = _mm_set1_epi8(-1);

    __m128i reached = _mm_setzero_si128();
    int done = 0;
    for (; done + count <= width; done += count) {
        T* const place = row + (backward ? width - count - done : done);
        __m128i own = _mm_xor_si128(load<__m128i>(place), ones);
        own = greater(own, minus(moved<backward, bytes>(own), all(one)));
        own = greater(own, minus(moved<backward, 2 * bytes>(own), all(two)));
        own = greater(own, minus(moved<backward, 4 * bytes>(own), all(four)));
        if (count > 8) own = greater(own, minus(moved<backward, 8>(own), all(eight)));
        own = greater(own, minus(_mm_shuffle_epi8(reached, lane(count - 2)), beforeLastCosts));
        reached = greater(own, minus(_mm_shuffle_epi8(reached, lane(count - 1)), lastCosts));
        _mm_storeu_si128(reinterpret_cast<__m128i*>(place), _mm_xor_si128(reached, ones));
    }
    carry<backward>(row, done, width, one, two);
}

// Floats add a cost for every pixel, but for groups of four from the fifth pixel on: these are reached only from the
// last pixel before them and from their own zeros, at sums made in advance.
void carryGroups(float* row, int width, int end, float one) {
    const int first = std::min(width, 4);
    carry<false>(row, 0, first, one, farthest<float>);
    const float two = one + one, three = two + one;
    const __m128 ramp = _mm_setr_ps(one, two, three, three + one), cost = _mm_set1_ps(one);
    const __m128 unreached = _mm_set1_ps(farthest<float>);
    __m128 reached = _mm_set1_ps(row[first - 1]);
    int x = first;
    for (; x + 4 <= end; x += 4) {
        const __m128 own = _mm_loadu_ps(row + x);
        __m128 fromZeros = _mm_and_ps(_mm_cmpneq_ps(own, _mm_setzero_ps()), unreached);
        for (int i = 0; i < 3; ++i) {
            const __m128i moved = _mm_alignr_epi8(_mm_castps_si128(fromZeros), _mm_castps_si128(unreached), 12);
            fromZeros = _mm_min_ps(fromZeros, _mm_add_ps(_mm_castsi128_ps(moved), cost));
        }
        const __m128 last = _mm_shuffle_ps(reached, reached, 0xFF);
        reached = _mm_min_ps(_mm_min_ps(own, fromZeros), _mm_add_ps(last, ramp));
        _mm_storeu_ps(row + x, reached);
    }
    carry<false>(row, x, width, one, farthest<float>);
}

// On the way back a cost is added for every pixel. Two steps do for a group of four; into the next one, the way is
// followed only as long as it is the shorter one.
void carryBack(float* row, int width, float one) {
    const __m128 cost = _mm_set1_ps(one);
    float last = farthest<float>;
    int x = width;
    for (; x >= 4; x -= 4) {
        const __m128 own = _mm_loadu_ps(row + x - 4);
        const __m128 next = _mm_shuffle_ps(own, own, _MM_SHUFFLE(3, 3, 2, 1));
        const __m128 ofTwo = _mm_min_ps(_mm_add_ps(next, cost), own);
        const __m128 afterNext = _mm_shuffle_ps(ofTwo, ofTwo, _MM_SHUFFLE(3, 3, 3, 2));
        _mm_storeu_ps(row + x - 4, _mm_min_ps(_mm_add_ps(_mm_add_ps(afterNext, cost), cost), ofTwo));
        for (int i = x - 1; i >= x - 4 && last + one < row[i]; --i) row[i] = last = last + one;
        last = row[x - 4];
    }
    carry<true>(row, width - x, width, one, farthest<float>);
}

template <int reach, class T>
struct Transform {
    Image<const uint8_t> src;
    Image<T> dst;
    ImageSize size;
    Costs<T> costs;

    // Lowers a row by those above it, or below it on the way back, and along itself.
    template <bool backward>
    void visit(int y, EdgeDiagonal<T> edge = {}) const {
        const auto& [along, near, far] = costs;
        const auto neighbour = [&](int rows) { return dst.row(backward ? y + rows : y - rows); };
        const int visited = backward ? size.height - 1 - y : y;
        T* const row = dst.row(y);
        if (visited > 0) lower<reach>(neighbour(1), row, size.width, near, edge);
        if (reach == 2 && visited > 1) {
            const bool onlyKnight = far[0] == farthest<T> && far[2] == farthest<T>;
            (onlyKnight ? lower<1, T> : lower<2, T>)(neighbour(2), row, size.width, far, {});
        }
        if constexpr (std::is_integral_v<T>) {
            carryVectors<backward>(row, size.width, along[1], along[2]);
        } else if (!backward && visited >= reach && along[2] == farthest<T>) {
            carryGroups(row, size.width, size.width - reach, along[1]);
        } else if (backward && along[2] == farthest<T> && size.width >= 12) {  // less doesn't pay
            carryBack(row, size.width, along[1]);
        } else {
            carry<backward>(row, 0, size.width, along[1], along[2]);
        }
    }

    void reset(int y) const {
        mapRow(
            size.width, [](uint8_t pixel) { return pixel ? farthest<T> : T{}; }, dst.row(y), src.row(y));
    }
};

// Costs are derived and compared in a type that holds their sums.
template <class T>
using Sum = std::conditional_t<std::is_integral_v<T>, int64_t, float>;

template <class T>
T asCost(Sum<T> cost) {
    return std::min<Sum<T>>(cost, farthest<T>);
}

template <class T>
void transform3x3(Image<const uint8_t> src, Image<T> dst, ImageSize size, Sum<T> a, Sum<T> b) {
    const T none = farthest<T>, side = asCost<T>(a), diagonal = a + a <= b ? none : asCost<T>(b);
    const Transform<1, T> work = {src, dst, size, {{{none, side, none}, {side, diagonal, none}}}};
    // Where a diagonal move is cheaper than a straight one, two of them may pass below the last row.
    Transform<1, T> bottom = work;
    if (a > b && size.height > 1) bottom.costs[0][2] = asCost<T>(b + b);
    const int last = size.height - 1;
    for (int y = 0; y <= last; ++y) {
        work.reset(y);
        (y == last ? bottom : work).template visit<false>(y);
    }
    for (int y = last; y >= 0; --y) (y == last ? bottom : work).template visit<true>(y);
}

// Lowers the pixels of a strip, up to four wide, by all within two pixels until nothing moves. Lines lie across the
// strip; the cost is that of a move to pixel j of line i from one that lies so many lines and pixels further.
template <class T, class Cost>
void settle(T* pixels, ptrdiff_t along, ptrdiff_t across, int length, int breadth, Cost cost) {
    using Distance = decltype(T{} + T{});  // holds sums
    const auto sweep = [&](int direction) {
        bool changed = false;
        Distance window[3][2 + 4 + 2], costs[3][5][4];  // this line and the two before it; the strip's sides are far
        for (auto& line : window) std::fill(std::begin(line), std::end(line), farthest<T>);
        for (int visited = 0; visited < length; ++visited) {
            const int i = direction > 0 ? visited : length - 1 - visited;
            T* const line = pixels + i * along;
            std::copy_backward(window[0], window[2], window[3]);
            for (int j = 0; j < breadth; ++j) window[0][2 + j] = line[j * across];
            for (int lines = 0; visited < 3 && lines < 3; ++lines) {  // all later lines cost the same
                for (int dj = -2; dj <= 2; ++dj) {
                    for (int j = 0; j < 4; ++j) costs[lines][2 + dj][j] = cost(i, j, -direction * lines, dj);
                }
            }
            for (int lines = 2; lines >= 0; --lines) {
                Distance least[4];
                std::copy_n(window[0] + 2, 4, least);
                for (int dj = -2; dj <= 2; ++dj) {
                    for (int j = 0; j < 4; ++j) {
                        least[j] = std::min(least[j], window[lines][2 + j + dj] + costs[lines][2 + dj][j]);
                    }
                }
                std::copy_n(least, breadth, window[0] + 2);
            }
            for (int j = 0; j < breadth; ++j) {
                changed |= window[0][2 + j] < line[j * across];
                line[j * across] = window[0][2 + j];
            }
        }
        return changed;
    };
    sweep(-1);
    for (int direction = 1; sweep(direction); direction = -direction) continue;
}

template <class T>
void transform5x5(Image<const uint8_t> src, Image<T> dst, ImageSize size, Sum<T> a, Sum<T> b, Sum<T> c) {
    // Floats may miss a limit by their rounding.
    const auto notNegative = [](double difference, Sum<T> scale) {
        return difference >= 0 || (!std::is_integral_v<T> && difference > -1e-7 * std::fabs(scale));
    };
    const Sum<T> m = std::min(a + a, b);
    if (notNegative((c - a) - m, a + m)) return transform3x3(src, dst, size, a, b);  // no need for knights

    // Else two passes may miss ways that turn to and fro.
    const bool regular = !notNegative(a - m, m) && !notNegative((a + a) - c, c) && !notNegative(1.5 * m - c, c);
    const bool small = size.width < 4 || size.height < 4;
    Sum<T> side = a, diagonal = m, twoSides = a + a, twoDiagonals = m + m;
    if (!small && regular) {
        twoSides = twoDiagonals = farthest<T>;
    } else if (!small) {
        // Two or three moves make a shorter one, even if they pass outside the image.
        side = std::min(3 * c, a);
        diagonal = std::min(c + c, m);
        twoSides = std::min(c + c, std::min(diagonal + diagonal, side + side));
        twoDiagonals = std::min(c + side, diagonal + diagonal);
    }
    const T none = farthest<T>, plainDiagonal = asCost<T>(m);
    const T s = asCost<T>(side), d = asCost<T>(diagonal), k = asCost<T>(c);
    const T ss = asCost<T>(twoSides), dd = asCost<T>(twoDiagonals);
    const Transform<2, T> work = {src, dst, size, {{{none, s, ss}, {s, d, k}, {ss, k, dd}}}};
    const int last = size.height - 1;
    const ptrdiff_t step = dst.step / ptrdiff_t{sizeof(T)};
    if (small && !regular) {
        for (int y = 0; y <= last; ++y) work.reset(y);
        const bool upright = size.width < 4;
        settle(dst.data, upright ? step : 1, upright ? 1 : step, upright ? size.height : size.width,
               upright ? size.width : size.height,
               [&](int, int, int di, int dj) { return work.costs[std::abs(di)][std::abs(dj)]; });
        return;
    }

    const auto edge = [&](int column) { return regular ? EdgeDiagonal<T>{} : EdgeDiagonal<T>{column, plainDiagonal}; };
    for (int y = 0; y <= last; ++y) {
        work.reset(y);
        work.template visit<false>(y, edge(y == 1 ? 1 : y == last ? 0 : -1));
    }
    int y = last;
    if (!regular) {
        y -= 4;
        settle(dst.row(y + 1), 1, step, size.width, 4, [&](int x, int j, int dx, int dj) {
            // Diagonal moves have the plain cost: down the image all but those out of the first column, upwards only
            // those out of the two bottom corners.
            const bool nextToEdge = x == (dx < 0 ? 1 : size.width - 2);  // from which the move comes
            const bool plain = dj < 0 ? !nextToEdge || dx > 0 : nextToEdge && j == 2;
            const int columns = std::abs(dx), rows = std::abs(dj);
            return columns == 1 && rows == 1 && plain ? plainDiagonal : work.costs[columns][rows];
        });
    }
    for (; y >= 0; --y) work.template visit<true>(y, edge(y == 0 ? 0 : -1));
}

template <class T, class Metric>
Status check(const uint8_t* pSrc, int32_t srcStep, T* pDst, int32_t dstStep, ImageSize size, const Metric* pMetrics,
             int count) {
    if (Status status = firstOf({nonNull(pSrc, pDst, pMetrics), positive(size), holdRow<uint8_t>(size.width, srcStep),
                                 holdRow<T>(size.width, dstStep), wholeElements<T>(dstStep)})) {
        return status;
    }
    return failIf(std::any_of(pMetrics, pMetrics + count, [](Metric cost) { return cost <= 0; }),
                  StatusBadDistanceMetrics);
}

}  // namespace

#define TRANSFORM(type, T, Metric)                                                                                    \
    VEMCV_STATUS vemiDistanceTransform_3x3_##type##_C1R(const uint8_t* pSrc, int32_t srcStep, T* pDst,                \
                                                        int32_t dstStep, ImageSize roiSize, const Metric* pMetrics) { \
        if (Status status = check(pSrc, srcStep, pDst, dstStep, roiSize, pMetrics, 2)) return status;                 \
        const NoTraps scope;                                                                                          \
        transform3x3<T>({pSrc, srcStep}, {pDst, dstStep}, roiSize, pMetrics[0], pMetrics[1]);                         \
        return StatusOk;                                                                                              \
    }                                                                                                                 \
    VEMCV_STATUS vemiDistanceTransform_5x5_##type##_C1R(const uint8_t* pSrc, int32_t srcStep, T* pDst,                \
                                                        int32_t dstStep, ImageSize roiSize, const Metric* pMetrics) { \
        if (Status status = check(pSrc, srcStep, pDst, dstStep, roiSize, pMetrics, 3)) return status;                 \
        const NoTraps scope;                                                                                          \
        transform5x5<T>({pSrc, srcStep}, {pDst, dstStep}, roiSize, pMetrics[0], pMetrics[1], pMetrics[2]);            \
        return StatusOk;                                                                                              \
    }
TRANSFORM(8u, uint8_t, int32_t)
TRANSFORM(8u16u, uint16_t, int32_t)
TRANSFORM(8u32f, float, float)

VEMCV_STATUS vemiDistanceTransform_3x3_8u_C1IR(uint8_t* pSrcDst, int32_t srcDstStep, ImageSize roiSize,
                                               const int32_t* pMetrics) {
    return vemiDistanceTransform_3x3_8u_C1R(pSrcDst, srcDstStep, pSrcDst, srcDstStep, roiSize, pMetrics);
}
VEMCV_STATUS vemiDistanceTransform_5x5_8u_C1IR(uint8_t* pSrcDst, int32_t srcDstStep, ImageSize roiSize,
                                               const int32_t* pMetrics) {
    return vemiDistanceTransform_5x5_8u_C1R(pSrcDst, srcDstStep, pSrcDst, srcDstStep, roiSize, pMetrics);
}

namespace {

// The costs in use for 3x3 and 5x5 masks and each norm.
template <class T>
Status getMask(int32_t size, DistanceNorm norm, T* pMetrics, const std::type_identity_t<T> (&masks)[2][3][3]) {
    if (Status status = firstOf({nonNull(pMetrics), failIf(size != 3 && size != 5, StatusBadSize),
                                 failIf(norm < DistanceNormInf || norm > DistanceNormL2, StatusBadArgument)})) {
        return status;
    }
    std::copy_n(masks[size == 5][norm], size == 5 ? 3 : 2, pMetrics);
    return StatusOk;
}

}  // namespace

VEMCV_STATUS vemiGetDistanceTransformMask_32f(int32_t kerSize, DistanceNorm norm, float* pMetrics) {
    return getMask(kerSize, norm, pMetrics,
                   {{{1, 1}, {1, 2}, {0.955f, 1.3693f}}, {{1, 1, 2}, {1, 2, 3}, {1, 1.4f, 2.1969f}}});
}

VEMCV_STATUS vemiGetDistanceTransformMask_32s(int32_t kerSize, DistanceNorm norm, int32_t* pMetrics) {
    return getMask(kerSize, norm, pMetrics, {{{1, 1}, {1, 2}, {2, 3}}, {{1, 1, 2}, {1, 2, 3}, {5, 7, 11}}});
}

// maskCode is ten times the size plus the norm.
VEMCV_STATUS vemiGetDistanceTransformMask(DistanceMaskCode maskCode, float* pMetrics) {
    const int32_t norm = maskCode % 10;
    if (norm < DistanceNormInf || norm > DistanceNormL2) return StatusBadArgument;
    return vemiGetDistanceTransformMask_32f(maskCode / 10, norm, pMetrics);
}
