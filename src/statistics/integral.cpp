// Tables from which four entries give the sum of any rectangle of pixels, upright or turned by 45 degrees.
#include <smmintrin.h>

#include <algorithm>

#include "core/lanes.h"
#include "core/operand.h"

namespace {

// A table of 32-bit integers is unsigned here: its sums may wrap around.
template <class T>
using EntryOf = std::conditional_t<std::is_same_v<T, int32_t>, uint32_t, T>;

template <class T, bool ofSquares>
struct Table {
    Image<T> entries;
    T constant;  // what all entries start from
};

// An int32_t table comes back as uint32_t, in which an overflowing addition wraps instead of being
// undefined.
template <bool ofSquares, class T, class Entry = EntryOf<T>>
Table<Entry, ofSquares> table(T* data, int32_t step, T constant) {
    return {{reinterpret_cast<Entry*>(data), step}, static_cast<Entry>(constant)};
}

// The casts and shuffles only move bits, so integer lanes pass through the float registers
// unchanged.
template <class V>
void transpose(V (&block)[4]) {
    __m128 a = (__m128)block[0], b = (__m128)block[1], c = (__m128)block[2], d = (__m128)block[3];
    _MM_TRANSPOSE4_PS(a, b, c, d);
    block[0] = (V)a, block[1] = (V)b, block[2] = (V)c, block[3] = (V)d;
}

// Four columns of four rows.
void loadColumns(Image<const float> src, Lanes<float> (&columns)[4]) {
    for (int row = 0; row < 4; ++row) columns[row] = load<Lanes<float>>(src.row(row));
    transpose(columns);
}
void loadColumns(Image<const uint8_t> src, Lanes<uint32_t> (&columns)[4]) {
    const auto four = [&](int row) { return load<int>(src.row(row)); };
    // Byte k of each row goes to group k: bytes 0, 4, 8 and 12 form the first column. Each turn of
    // the loop then widens the lowest four bytes and shifts the next column down.
    const __m128i byColumns = _mm_setr_epi8(0, 4, 8, 12, 1, 5, 9, 13, 2, 6, 10, 14, 3, 7, 11, 15);
    __m128i pixels = _mm_shuffle_epi8(_mm_setr_epi32(four(0), four(1), four(2), four(3)), byColumns);
    for (auto& column : columns) {
        column = (Lanes<uint32_t>)_mm_cvtepu8_epi32(pixels);
        pixels = _mm_srli_si128(pixels, 4);
    }
}

// Every entry is the one above it plus the sum of the row so far.
struct Upright {
    // One row and one column of the constant lie before the first pixel, so pixel (x, y) first
    // counts in entry (x + 1, y + 1) and no entry lacks one above it.
    static constexpr int margin = 1;

    // The additions of a row wait for one another, so four rows go side by side. Sums of long rows outgrow 32 bits.
    template <int rows, bool isLong, class Src, class T, bool ofSquares>
    static void fillRows(Image<const Src> src, int width, Table<T, ofSquares> table, int y) {
        using ExactSum = std::conditional_t<sizeof(T) == 8 || (isLong && std::is_same_v<T, float>), double, uint32_t>;
        using Sum = std::conditional_t<std::is_integral_v<Src>, ExactSum, Src>;
        using Signed = std::conditional_t<std::is_integral_v<Sum>, int32_t, Sum>;  // quicker to convert
        src.data = src.row(y);
        // Because of the margin, table row y belongs to pixel row y - 1. It must be finished
        // before these rows are started.
        const Image<T> above = {table.entries.row(y), table.entries.step};
        for (int row = 1; row <= rows; ++row) *above.row(row) = table.constant;

        Sum sums[rows] = {};
        int x = 0;
        // Only 32-bit sums fit four rows into one register; with double sums the loop below does
        // the whole width.
        if constexpr (rows == 4 && sizeof(Sum) == 4) {
            Lanes<Sum> sum = {};
            for (; x + 4 <= width; x += 4) {
                Lanes<Sum> block[4];
                loadColumns({src.data + x, src.step}, block);
                // Lane i is the running sum of row i. A row 1, 2, 3, 4 leaves 1, 3, 6, 10 in its
                // lane of the four columns, and the transposition puts these side by side.
                for (Lanes<Sum>& column : block) column = sum += ofSquares ? column * column : column;
                transpose(block);
                Lanes<T> entries = load<Lanes<T>>(above.data + x + 1);
                for (int row = 0; row < 4; ++row) {
                    // The entries are carried down: after each row they are the row above for the
                    // next one. The signed conversion keeps the value of a float table's integer
                    // sums, which stay within INT32_MAX here, and the bits of an integer table's.
                    entries += __builtin_convertvector((Lanes<Signed>)block[row], Lanes<T>);
                    memcpy(above.row(row + 1) + x + 1, &entries, sizeof entries);
                }
            }
            memcpy(sums, &sum, sizeof sum);
        }
        for (; x < width; ++x) {
            T entry = above.data[x + 1];
            for (int row = 0; row < rows; ++row) {
                const Src pixel = src.row(row)[x];
                sums[row] += ofSquares ? pixel * pixel : pixel;
                entry += static_cast<T>(static_cast<Signed>(sums[row]));
                above.row(row + 1)[x + 1] = entry;
            }
        }
    }

    template <bool isLong>
    static void fillAll(auto src, ImageSize size, auto... tables) {
        int y = 0;
        for (; y + 4 <= size.height; y += 4) (fillRows<4, isLong>(src, size.width, tables, y), ...);
        for (; y < size.height; ++y) (fillRows<1, isLong>(src, size.width, tables, y), ...);
    }
    static void fill(auto src, ImageSize size, auto... tables) {
        // 255 x 8421504 is 2147483520 and still fits int32_t; one more pixel of 255 would not.
        // Wider rows are summed in double for float tables.
        if (size.width > INT32_MAX / 255) {
            fillAll<true>(src, size, tables...);
        } else {
            fillAll<false>(src, size, tables...);
        }
    }
};

// An entry sums the pixels above it between the two diagonals that meet there.
struct Tilted {
    static constexpr int margin = 2;

    // The triangles of the left and right entries one row up overlap in that of the entry two rows
    // up, which is therefore subtracted once; two pixels of the current row are new. The starting
    // constant c survives, since c - c + c is c.
    template <class T, bool ofSquares>
    static void fillRow(const uint8_t* src, int width, Table<T, ofSquares> table, int y) {
        using Wide = std::conditional_t<std::is_same_v<T, float>, double, T>;
        const T *const twoAbove = table.entries.row(y), *const above = table.entries.row(y + 1);
        T* const row = table.entries.row(y + 2);
        const auto entry = [](Wide left, Wide top, Wide right, int a, int b) {
            return static_cast<T>(ofSquares ? a * a + b * b + left - top + right : left - top + right + a + b);
        };
        row[0] = above[1];
        mapRow(width - 1, entry, row + 1, above, twoAbove + 1, above + 2, src, src + 1);
        const int last = src[width - 1];
        // Only the left one of the two new pixels exists here. Wide keeps the sum of a float table
        // in double until the final cast.
        row[width] = static_cast<T>((ofSquares ? last * last : last) + Wide{above[width - 1]} + above[width + 1] -
                                    twoAbove[width]);
        // This column lies past the end of the row, so no pixel of the row falls between its
        // diagonals, and the entry up and to the left already has the whole sum.
        row[width + 1] = above[width];
    }

    static void fill(Image<const uint8_t> src, ImageSize size, auto... tables) {
        for (int y = 0; y < size.height; ++y) (fillRow(src.row(y), size.width, tables, y), ...);
    }
};

template <class Shape, class Src, class... T, bool... ofSquares>
Status integral(Image<const Src> src, ImageSize size, Table<T, ofSquares>... tables) {
    // 64 bits, since a width near INT32_MAX plus the margin would overflow.
    const int64_t width = int64_t{size.width} + Shape::margin;
    if (Status status = firstOf({nonNull(src.data, tables.entries.data...), positive(size),
                                 holdRow<Src>(size.width, src.step), holdRow<T>(width, tables.entries.step)...,
                                 wholeElements<Src>(src.step), wholeElements<T>(tables.entries.step)...})) {
        return status;
    }
    // The first pixel row reads these entries, so they must be filled before the shape runs.
    // Nothing is written until the checks have passed.
    for (int y = 0; y < Shape::margin; ++y) (std::fill_n(tables.entries.row(y), width, tables.constant), ...);
    Shape::fill(src, size, tables...);
    return StatusOk;
}

}  // namespace

VEMCV_STATUS vemiIntegral_32f_C1R(const float* pSrc, int32_t srcStep, float* pDst, int32_t dstStep, ImageSize roiSize) {
    return integral<Upright>(Image{pSrc, srcStep}, roiSize, table<false>(pDst, dstStep, 0.0f));
}

#define SUMS(name, Shape, T)                                                                                      \
    VEMCV_STATUS name(const uint8_t* pSrc, int32_t srcStep, T* pDst, int32_t dstStep, ImageSize roiSize, T val) { \
        return integral<Shape>(Image{pSrc, srcStep}, roiSize, table<false>(pDst, dstStep, val));                  \
    }
#define SUMS_AND_SQUARES(name, Shape, T, Sqr)                                                                     \
    VEMCV_STATUS name(const uint8_t* pSrc, int32_t srcStep, T* pDst, int32_t dstStep, Sqr* pSqr, int32_t sqrStep, \
                      ImageSize roiSize, T val, Sqr valSqr) {                                                     \
        return integral<Shape>(Image{pSrc, srcStep}, roiSize, table<false>(pDst, dstStep, val),                   \
                               table<true>(pSqr, sqrStep, valSqr));                                               \
    }
// Squares of 255 exceed 32 bits from 66052 pixels on. The 32s tables of squares then wrap, but a
// combination of four entries is still right modulo 2^32.
#define INTEGRALS(prefix, Shape)                                               \
    SUMS(prefix##Integral_8u32f_C1R, Shape, float)                             \
    SUMS(prefix##Integral_8u32s_C1R, Shape, int32_t)                           \
    SUMS_AND_SQUARES(prefix##SqrIntegral_8u32f64f_C1R, Shape, float, double)   \
    SUMS_AND_SQUARES(prefix##SqrIntegral_8u32s64f_C1R, Shape, int32_t, double) \
    SUMS_AND_SQUARES(prefix##SqrIntegral_8u32s_C1R, Shape, int32_t, int32_t)

INTEGRALS(vemi, Upright)
INTEGRALS(vemiTilted, Tilted)
