/*
 * Filters an image with a 3x3 or 5x5 mask, first along rows and then down columns. The exported
 * functions go through checkAndFilter, which rejects bad arguments and picks the mask type, to
 * filter. There the caller's buffer becomes a ring of rows of sums, and RowRing::run gets three
 * callbacks: one sums a source row, one makes the sums of a constant border row, one turns a
 * window of ring rows into an output row. A mask's row, column and tapSums must agree on the
 * number, order and length of the planes in a ring row.
 */
#include <iterator>

#include "filters/pipeline_sizes.h"
#include "filters/pixel_sums.h"
#include "filters/row_ring.h"

namespace {

// A mask sums along rows, whose outputs `each` goes through, then down the ring rows of a window; `tapSums` makes the
// rows of a constant border. The order of float additions decides the last bit and is part of the result, even where it
// depends on the place.
constexpr int narrow = 10;  // rows of floats up to this width are summed in another order

// Ring rows, and the planes in them, are whole cache lines.
template <class T>
size_t planeLength(int width) {
    // Counts elements, not bytes: 16 floats or 32 shorts fill a line, so a width of 17 takes 32 of
    // either.
    constexpr size_t line = 64 / sizeof(T);
    return (width + line - 1) / line * line;
}

// The pointer is there only to choose the overload by the type of the sums; it is not read.
bool isWide(const Axis& x, const float*) { return x.size > narrow; }
bool isWide(const Axis&, const int16_t*) { return false; }  // integers may be summed in any order

// The outputs before `first` and from `last` on see pixels beyond the real ones. `left` and `right` tell which real
// pixels stand for all those under them.
template <int radius>
struct RowEnds {
    // An end has at most `radius` outputs of 2 * radius + 1 taps, so output i and tap j meet at
    // entry i + j, which stays below 3 * radius.
    int first, last, size, left[3 * radius], right[3 * radius];

    // A negative x.begin, or an x.end beyond the size, means that pixels past that end are read
    // directly, so that end is left empty. The max keeps the two ends apart in narrow rows: for
    // width 3, radius 2 and no such pixels, first and last are both 2, so outputs 0 and 1 belong
    // to the left end and 2 to the right.
    explicit RowEnds(const Axis& x)
        : first(x.begin < 0 ? 0 : std::min(radius, x.size)),
          last(x.end > x.size ? x.size : std::max(x.size - radius, first)),
          size(x.size) {
        for (int j = 0; j < 3 * radius; ++j) {
            left[j] = x(j - radius);
            right[j] = x(last + j - radius);
        }
    }
};

// Calls make(i, at) for every output i of a row, where at(j) is the pixel under tap j, or eight of them.
template <int radius, class T>
struct Outputs {
    const T* pixels;
    T value;
    const RowEnds<radius>& ends;

    // For bytes, `at` yields a single pixel or EightShorts, so `make` has to be generic. The last
    // group of a walk may repeat outputs of the one before, so `make` must store its result and
    // not add to what is there.
    void operator()(auto make) const {
        nearEnd(0, ends.first, ends.left, make);
        walk(pixels - radius, ends.first, ends.last, make);
        nearEnd(ends.last, ends.size, ends.right, make);
    }
    // Gathers the pixels under the whole end first, with `value` where no real pixel stands for
    // one, so that `make` sees plain neighbours. The test against `to` stops early when a narrow
    // row leaves this end fewer than `radius` outputs.
    void nearEnd(int from, int to, const int* sources, auto make) const {
        if (from == to) return;
        T under[3 * radius] = {};
        for (int j = 0; j < 3 * radius; ++j) under[j] = sources[j] == Axis::none ? value : pixels[sources[j]];
        for (int i = 0; i < radius; ++i) {
            if (from + i < to) make(from + i, [&](int j) { return under[i + j]; });
        }
    }
    // Makes output i straight from the row, without regard to the ends, so all pixels from i -
    // radius to i + radius must be readable.
    void one(int i, auto make) const {
        make(i, [&](int j) { return pixels[i - radius + j]; });
    }
};

// The weights along a row are 1, 0, -1 and add up to zero, hence the 0 in tapSums. The middle ring
// row has no weight and is not read.
struct SobelCross3 {
    static constexpr int radius = 1, tapSums[] = {0};

    static void row(auto each, const Axis&, auto* sums) {
        each([=](int i, auto at) { store(sums + i, at(0) - at(2)); });
    }
    static void column(auto r, int, ImageSize size, auto* dst) {
        const auto formula = [](auto a, auto c) { return c - a; };
        mapRow(size.width, formula, dst, r[0], r[2]);
    }
};

// Rows weigh 1, 2, 0, -2, -1 and columns the reverse. From bytes a row sum stays within 3 * 255 =
// 765 and an output within 6 * 765 = 4590, which fits 16 bits.
struct SobelCross5 {
    static constexpr int radius = 2, tapSums[] = {0};

    static void row(auto each, const Axis&, auto* sums) {
        each([=](int i, auto at) { store(sums + i, at(0) - at(4) + 2 * (at(1) - at(3))); });
    }
    static void column(auto r, int, ImageSize size, auto* dst) {
        const auto formula = [](auto a, auto b, auto d, auto e) { return e - a + 2 * (d - b); };
        mapRow(size.width, formula, dst, r[0], r[1], r[3], r[4]);
    }
};

// One plane holds the sums of the corners, the other the centre.
struct Laplacian3 {
    // In plane order: a constant row of v has corner sums 2v and centres 8v. On a flat area the
    // columns then give 2 * (2v + 2v) - 8v = 0.
    static constexpr int radius = 1, tapSums[] = {2, 8};

    template <class T>
    static void row(auto each, const Axis& x, T* sums) {
        T* const centre = sums + planeLength<T>(x.size);
        each([=](int i, auto at) {
            store(sums + i, at(0) + at(2));
            store(centre + i, 8 * at(1));
        });
    }
    template <class T>
    static void column(AlignedRows<T> r, int, ImageSize size, T* dst) {
        // The corners come from the first plane of the outer rows, the centre from the second
        // plane of the middle row, where it already carries its factor 8.
        const auto formula = [](auto a, auto b, auto c) { return 2 * (a + c) - b; };
        mapRow(size.width, formula, dst, r[0], r[1] + planeLength<T>(size.width), r[2]);
    }
};

// The second derivative of the smoothed rows plus the smoothed second derivatives of the rows, a plane for each.
struct Laplacian5 {
    // Smoothing weighs 1, 4, 6, 4, 1, which adds up to 16; the second derivative weighs 1, 0, -2,
    // 0, 1, which adds up to 0.
    static constexpr int radius = 2, tapSums[] = {16, 0};

    static void row(auto each, const Axis& x, float* smooth) {
        float* const curved = smooth + planeLength<float>(x.size);
        const bool wide = x.size > narrow;
        each([=](int i, auto at) {
            const float a = at(0), b = at(1), c = at(2), d = at(3), e = at(4);
            // Both branches are equal in exact arithmetic but may round differently, so neither
            // can be simplified into the other.
            smooth[i] = wide ? a + e + 6 * c + 4 * (b + d) : 4 * (b + d) + a + 6 * c + e;
            curved[i] = wide ? a + e - 2 * c : a - 2 * c + e;
        });
    }
    static void column(AlignedRows<float> r, int, ImageSize size, float* dst) {
        const auto sum = [=](int from, int to, auto smoothed) {
            const auto formula = [=](float s0, float s2, float s4, auto... curved) {
                return smoothed(curved...) + (s0 + s4 - 2 * s2);
            };
            // Leads to the second plane of a ring row, already moved on to output `from`.
            const size_t plane = planeLength<float>(size.width) + from;
            mapRow(to - from, formula, dst + from, r[0] + from, r[2] + from, r[4] + from, r[0] + plane, r[1] + plane,
                   r[2] + plane, r[3] + plane, r[4] + plane);
        };
        // The order of additions depends on where dst lies. For width 10 and a dst on a 16-byte
        // boundary, outputs 0 to 7 take the first order and 8 and 9 the second; off the boundary,
        // all ten take the second.
        const int grouped = reinterpret_cast<uintptr_t>(dst) % 16 == 0 ? size.width & ~3 : 0;
        sum(0, grouped, [](auto a, auto b, auto c, auto d, auto e) { return a + e + (6 * c + 4 * (b + d)); });
        sum(grouped, size.width, [](auto a, auto b, auto c, auto d, auto e) { return 6 * c + a + 4 * (b + d) + e; });
    }

    // Integers may be added in any order. With the sum of both planes in the first, the columns read two rows less.
    static void row(auto each, const Axis& x, int16_t* both) {
        // The first plane holds 2, 4, 4, 4, 2, which is smoothing plus second derivative. These
        // weights also add up to 16, so tapSums holds for this plane too.
        int16_t* const curved = both + planeLength<int16_t>(x.size);
        each([=](int i, auto at) {
            const auto ends = at(0) + at(4), centre = at(2);
            store(both + i, 2 * (ends + 2 * (at(1) + centre + at(3))));
            store(curved + i, ends - 2 * centre);
        });
    }
    static void column(AlignedRows<int16_t> r, int, ImageSize size, int16_t* dst) {
        const size_t plane = planeLength<int16_t>(size.width);
        // b0 and b4 bring in the curved sums of the outer rows with weight 1. The -2 * b2 also
        // takes away twice the curved middle row, so c2 gets 8 here to end up with the 6 that
        // smoothing needs.
        const auto formula = [](int b0, int b2, int b4, int c1, int c2, int c3) {
            return b0 + b4 - 2 * b2 + 4 * (c1 + c3 + 2 * c2);
        };
        mapRow(size.width, formula, dst, r[0], r[2], r[4], r[1] + plane, r[2] + plane, r[3] + plane);
    }
};

// sum * factor / 65536
int scaled(int sum, int factor) { return sum * factor >> 16; }
// Keeps the upper halves of unsigned 32-bit products, so it matches the int version for sums from
// 0 to 65535, not for negative ones.
EightShorts scaled(EightShorts sums, int factor) { return {_mm_mulhi_epu16(sums.values, _mm_set1_epi16(factor))}; }

struct Lowpass3 {
    static constexpr int radius = 1, tapSums[] = {3};

    static void row(auto each, const Axis& x, auto* sums) {
        const bool wide = isWide(x, sums);
        each([=](int i, auto at) { store(sums + i, wide ? at(0) + at(2) + at(1) : at(0) + at(1) + at(2)); });
    }
    static void column(AlignedRows<float> r, int, ImageSize size, float* dst) {
        const auto formula = [](float a, float b, float c) { return (a + b + c) * 0.11111111f; };
        mapRow(size.width, formula, dst, r[0], r[1], r[2]);
    }
    static void column(AlignedRows<int16_t> r, int, ImageSize size, uint8_t* dst) {
        // Divides by 9 to the nearest. 7280 is a little below 65536 / 9, so a sum of 4 gives 9 *
        // 7280 = 65520 and thus 0, while 5 gives 72800 and thus 1. The largest sum, 9 * 255 =
        // 2295, gives 255.
        const auto formula = [](auto a, auto b, auto c) { return scaled(a + b + c + 5, 7280); };
        mapToBytes(size.width, formula, dst, r[0], r[1], r[2]);
    }
};

struct Lowpass5 {
    static constexpr int radius = 2, tapSums[] = {5};

    static void row(auto each, const Axis& x, auto* sums) {
        const bool wide = isWide(x, sums);
        each([=](int i, auto at) {
            store(sums + i,
                  wide ? at(0) + at(4) + at(2) + (at(1) + at(3)) : inOrder(at(0), at(1), at(2), at(3), at(4)));
        });
        // Replaces one output that `each` has already made, the last but one, by the same sum in
        // another order, so it must come after it. It reads one pixel past the row, hence the test
        // of x.end. Integers never get here, as `wide` is false for them.
        if (wide && x.kind == BorderMirror && x.end > x.size) {
            each.one(x.size - 2, [=](int i, auto at) { store(sums + i, at(0) + at(2) + at(4) + (at(1) + at(3))); });
        }
    }
    // Rows come in pairs that share the sum of four ring rows. Of an odd height the third row from below is alone.
    static void column(AlignedRows<float> r, int y, ImageSize size, float* dst) {
        // With height 7, rows 0 and 1, 2 and 3, 5 and 6 are pairs and row 4 is alone. After the
        // lone row the parity of y turns round, which the added 1 makes up for. With height 1 the
        // max makes row 0 the lone one.
        const bool odd = size.height % 2 != 0, alone = odd && y == std::max(size.height - 3, 0);
        const bool second = !alone && (y + (odd && y > size.height - 3)) % 2 != 0;
        // The first of a pair shares its lower four ring rows, the second its upper four, which
        // are the same source rows. For a pair at y = 0 and 1 these are rows -1 to 2, and the rows
        // of their own are -2 and 3.
        const float* const own = r[second ? 4 : 0];
        const AlignedRows<float> shared{second ? r.rows : r.rows + 1};
        const auto sum = [=](int from, int to, auto order) {
            mapRow(
                to - from, [=](auto... values) { return order(values...) * 0.04f; }, dst + from, own + from,
                shared[0] + from, shared[1] + from, shared[2] + from, shared[3] + from);
        };
        const int grouped = size.width & ~3;
        if (alone) {
            sum(0, grouped, [](auto a, auto b, auto c, auto d, auto e) { return d + e + (b + c + a); });
        } else {
            // The shared four are added by themselves before the own row joins, so both rows of a
            // pair round that part alike.
            sum(0, grouped, [](auto a, auto b, auto c, auto d, auto e) { return a + (b + c + (d + e)); });
        }
        sum(grouped, size.width, inOrder);
    }
    static void column(AlignedRows<int16_t> r, int, ImageSize size, uint8_t* dst) {
        // Divides by 25 to the nearest, as 5243 / 131072 is just above 1 / 25. A sum of 12 gives
        // 0, and 13 gives 25 * 5243 = 131075, which is 2 after the first shift and 1 after the
        // second.
        const auto formula = [](auto... values) { return scaled(inOrder(values...) + 12, 5243) >> 1; };
        mapToBytes(size.width, formula, dst, r[0], r[1], r[2], r[3], r[4]);
    }
    static constexpr auto inOrder = [](auto a, auto b, auto c, auto d, auto e) { return a + b + c + d + e; };
};

// 16 bits hold the row sums of bytes: the largest, in the first plane of Laplacian5, is 16 * 255 =
// 4080.
template <class Src>
using SumOf = std::conditional_t<std::is_same_v<Src, float>, float, int16_t>;

template <class Mask, class Src, class Dst>
void filter(Image<const Src> src, Image<Dst> dst, ImageSize size, BorderType border, Src value, uint8_t* pBuffer) {
    using Sum = SumOf<Src>;
    constexpr int radius = Mask::radius, rows = 2 * radius + 1;
    // `plane` counts sums, while `step`, the distance between ring rows, counts bytes and spans
    // all planes of the mask.
    const size_t plane = planeLength<Sum>(size.width), step = std::size(Mask::tapSums) * plane * sizeof(Sum);

    const Sum* window[rows] = {};
    const RowRing<Sum> ring{alignUp<char>(pBuffer, 64), step, window, radius, radius};
    const Axis x = rowAxis(size.width, radius, radius, border);
    // Outputs keeps only a reference to this, so it has to live until the ring has run.
    const RowEnds<radius> ends(x);

    const auto filterRow = [&](int y, Sum* sums) { Mask::row(Outputs<radius, Src>{src.row(y), value, ends}, x, sums); };
    const auto constantRow = [&](Sum* sums) {
        // Fills the planes in the order of tapSums, which must be the order in which row() lays
        // them out.
        for (int taps : Mask::tapSums) {
            std::fill_n(sums, size.width, static_cast<Sum>(value * taps));
            sums += plane;
        }
    };
    const auto filterColumns = [&](const Sum* const* r, int y) {
        Mask::column(AlignedRows<Sum>{r}, y, size, dst.row(y));
    };
    ring.run(size.height, columnAxis(size.height, radius, radius, border), filterRow, constantRow, filterColumns);
}

Status knownMask(MaskSizeCode mask) { return failIf(mask != MaskSize3x3 && mask != MaskSize5x5, StatusBadMaskSize); }

template <class Mask3, class Mask5, class Src, class Dst>
Status checkAndFilter(const Src* pSrc, int32_t srcStep, Dst* pDst, int32_t dstStep, ImageSize size, MaskSizeCode mask,
                      BorderType border, Src value, uint8_t* pBuffer) {
    // All checks in the braces are evaluated before firstOf sees their results, so each must cope
    // with arguments that another one rejects.
    if (Status status = firstOf({nonNull(pSrc, pDst, pBuffer), positive(size), holdRow<Src>(size.width, srcStep),
                                 holdRow<Dst>(size.width, dstStep), wholeElements<Src>(srcStep),
                                 wholeElements<Dst>(dstStep), filterBorder(border), knownMask(mask)})) {
        return status;
    }
    // knownMask has left 5x5 as the only other choice.
    const auto run = mask == MaskSize3x3 ? filter<Mask3, Src, Dst> : filter<Mask5, Src, Dst>;
    run({pSrc, srcStep}, {pDst, dstStep}, size, border, value, pBuffer);
    return StatusOk;
}

// Room for 2 taps + 15 rows of sums, for 12 bytes a tap and plane, for both pipelines and for `rest`.
template <class Mask, class Src>
Status bufferSize(ImageSize size, MaskSizeCode mask, int rest, int32_t* pSize) {
    if (Status status = firstOf({nonNull(pSize), positive(size), knownMask(mask)})) return status;
    using Sum = SumOf<Src>;
    // Sized by the type of the sums, so byte sources count two bytes a pixel.
    constexpr int planes = std::size(Mask::tapSums), pixelBytes = sizeof(Sum);
    const int taps = mask == MaskSize3x3 ? 3 : 5;
    return storeSize(planes * (roundUp(size.width, 16) * pixelBytes * (2 * taps + 15) + 12 * taps) +
                         rowPipelineSize(typeOf<Src>, 1, taps) + columnPipelineSize(typeOf<Sum>, 1, size.width) + rest,
                     pSize);
}

}  // namespace

// The last argument is for the size of the work buffer.
#define FILTER(name, types, Src, Dst, rest)                                                                           \
    VEMCV_STATUS vemiFilter##name##GetBufferSize_##types##_C1R(ImageSize roiSize, int32_t mask,                       \
                                                               int32_t* pBufferSize) {                                \
        return bufferSize<name##5, Src>(roiSize, mask, rest, pBufferSize);                                            \
    }                                                                                                                 \
    VEMCV_STATUS vemiFilter##name##Border_##types##_C1R(const Src* pSrc, int32_t srcStep, Dst* pDst, int32_t dstStep, \
                                                        ImageSize roiSize, int32_t mask, int32_t borderType,          \
                                                        Src borderValue, uint8_t* pBuffer) {                          \
        return checkAndFilter<name##3, name##5>(pSrc, srcStep, pDst, dstStep, roiSize, mask, borderType, borderValue, \
                                                pBuffer);                                                             \
    }

// The buffer size counts the planes of the 5x5 type for either mask. That holds because both types
// of a name have equally many: two for Laplacian, one for the others.
FILTER(Laplacian, 32f, float, float, 336)
FILTER(Laplacian, 8u16s, uint8_t, int16_t, 336)
FILTER(Lowpass, 32f, float, float, 184)
FILTER(Lowpass, 8u, uint8_t, uint8_t, 248)
FILTER(SobelCross, 32f, float, float, 248)
FILTER(SobelCross, 8u16s, uint8_t, int16_t, 248)
