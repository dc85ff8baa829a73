// Flat erosion and dilation: the smallest or largest of the pixels that a mask selects from an image and its border.
#pragma once

#include <algorithm>
#include <bit>
#include <cstring>
#include <iterator>
#include <limits>
#include <type_traits>

#include "core/lanes.h"
#include "image/border.h"
#include "morphology/mask.h"
#include "morphology/records.h"

// Of equal values (zeros have signs) and beside a NaN the later value counts, as the processor has it.
struct Dilation {
    template <class T>
    static constexpr T neutral = std::numeric_limits<T>::lowest();
    static auto extreme(auto value, auto next) { return value > next ? value : next; }
};
struct Erosion {
    template <class T>
    static constexpr T neutral = std::numeric_limits<T>::max();
    static auto extreme(auto value, auto next) { return value < next ? value : next; }
};

// Element by element the extreme of the lines that are added, in their order. It may begin with the neutral value.
template <class Operation, class T>
class Extremes {
public:
    Extremes(T* dst, int length, bool fromNeutral) : dst(dst), length(length), fromNeutral(fromNeutral) {}

    void add(const T* line) {
        if (count == std::size(lines)) {
            finish();
            lines[0] = dst;
            count = 1;
            fromNeutral = false;
        }
        lines[count++] = line;
    }

    void finish() const { count == 3 && !fromNeutral ? run<3>() : run<0>(); }

private:
    // `known` is the number of lines that the loops are made for, or 0 for any number.
    template <size_t known>
    [[gnu::noinline]] void run() const {
        constexpr int lanes = 16 / sizeof(T);
        int i = 0;
        for (; i <= length - 4 * lanes; i += 4 * lanes) block<Lanes<T>, 4, known>(i);
        for (; i <= length - lanes; i += lanes) block<Lanes<T>, 1, known>(i);
        if (i < length && length > lanes) {
            block<Lanes<T>, 1, known>(length - lanes);  // a second time for some: that changes nothing
        } else {
            for (; i < length; ++i) block<T, 1, known>(i);
        }
    }

    template <class V, int size, size_t known>
    void block(int offset) const {
        constexpr int lanes = sizeof(V) / sizeof(T);
        V values[size];
        const bool neutral = !known && fromNeutral;
        for (int i = 0; i < size; ++i) {
            values[i] = neutral ? V{} + Operation::template neutral<T> : load<V>(lines[0] + offset + i * lanes);
        }
        for (size_t line = neutral ? 0 : 1; line < (known ? known : count); ++line) {
            const T* pixels = lines[line] + offset;
            asm("" : "+r"(pixels));  // one address: with four offsets the compiler runs out of registers
            for (int i = 0; i < size; ++i) values[i] = Operation::extreme(values[i], load<V>(pixels + i * lanes));
        }
        T* const results = dst + offset;
        for (int i = 0; i < size; ++i) std::memcpy(results + i * lanes, &values[i], sizeof(V));
    }

    T* dst;
    int length;
    bool fromNeutral;
    size_t count = 0;
    const T* lines[64];
};

// Where finished rows go: into an image, as they are or as the difference from another one.
template <class T>
struct Output {
    Image<T> dst;
    Image<const T> other = {};
    T* row = nullptr;  // room for a row, for differences
    bool otherIsMinuend = false, keepNegative = false;

    void put(int y, int length, auto computeRow) const {
        if (!other.data) return computeRow(dst.row(y));
        computeRow(row);
        const T *minuend = row, *subtrahend = other.row(y);
        if (otherIsMinuend) std::swap(minuend, subtrahend);
        if (keepNegative) {
            mapRow(length, difference<true>, dst.row(y), minuend, subtrahend);
        } else {
            mapRow(length, difference<false>, dst.row(y), minuend, subtrahend);
        }
    }

private:
    template <bool keepNegative>
    static T difference(T a, T b) {
        if constexpr (std::is_unsigned_v<T>) {
            return std::max(a, b) - b;
        } else if constexpr (std::is_floating_point_v<T>) {
            return keepNegative || a - b > 0 ? a - b : 0;
        } else {
            return std::clamp<int>(a - b, keepNegative ? INT16_MIN : 0, INT16_MAX);
        }
    }
};

// The room that a pass needs, whatever the mask's elements: the ring and a spare line, or less where the mask has one
// row.
inline size_t flatBufferSize(ImageSize roi, const MorphologyBorderSpec& spec, size_t pixelSize) {
    const size_t line = (roi.width + spec.maskWidth - 1) * pixelSize;
    const size_t spare = spec.maskHeight > 1 ? line : (2 * spec.maskWidth + 16) * pixelSize;
    return 15 + ((line + 15) & ~15) * spec.maskHeight + spare;
}

// One erosion or dilation. The rows under the mask are kept in a ring: extended by the border or, where the mask has no
// gaps, reduced to the extremes along the row. All that a row of the result needs has been read before it is written,
// so it may replace its source.
template <class Operation, int channels, class T>
class FlatPass {
public:
    FlatPass(Image<const T> src, ImageSize roi, BorderType border, const T* pValue, const MorphologyBorderSpec& spec,
             uint8_t* buffer)
        : src(src),
          roi(roi),
          border(border),
          spec(spec),
          mask(spec),
          x(rowAxis(roi.width, spec.anchorX, spec.anchorX, border)),
          y(columnAxis(roi.height, spec.anchorY, spec.anchorY, border)),
          // With gaps floats begin with the neutral value, which shows beside infinities.
          separable(mask.full && (!isFloat || spec.maskFlags & (spec.allSet | spec.allZero))),
          length(roi.width * channels),
          extended(length + (mask.left + mask.right) * channels),
          // Rows below the image mirror rows that lie up to twice the reach before them.
          lines(2 * std::max(mask.top, mask.bottom) + 1),
          first(-mask.top) {
        for (int i = 0; i < channels; ++i) {
            value[i] = (border & 0xF) == BorderConstant ? pValue[i] : Operation::template neutral<T>;
        }
        lineSize = ((separable ? length : extended) * sizeof(T) + 15) & ~15;
        nested = !separable && order.find(mask);
        ring = alignUp<uint8_t>(buffer, 16);
        spare = reinterpret_cast<T*>(ring + lines * lineSize);
    }

    void run(const Output<T>& output) {
        for (int row = first; row < mask.bottom; ++row) keep(row);
        for (int row = 0; row < roi.height; ++row) {
            keep(row + mask.bottom);
            output.put(row, length, [&](T* dst) { combine(row, dst); });
            ++first;
            firstLine = firstLine + 1 < lines ? firstLine + 1 : 0;
        }
    }

private:
    using P = PixelOf<T, channels>;
    static constexpr bool isFloat = std::is_floating_point_v<T>;

    T* lineOf(int row) const {
        int line = firstLine + row - first;
        if (line < 0) line += lines;
        if (line >= lines) line -= lines;
        return reinterpret_cast<T*>(ring + line * lineSize);
    }

    void keep(int row) {
        const int source = y(row);
        T* const line = lineOf(row);
        if (source == Axis::none) {
            std::fill_n(reinterpret_cast<P*>(line), lineSize / sizeof(P), *reinterpret_cast<const P*>(value));
        } else if (row >= y.end && source >= 0) {
            int twin = row - 1;  // its source may be overwritten already
            while (y(twin) != source) --twin;
            std::memcpy(line, lineOf(twin), lineSize);
        } else if (separable) {
            reduce(source, line);
        } else {
            extend(source, -mask.left, roi.width + mask.right, line);
        }
        if constexpr (isFloat) {
            if (nested && !ordinary(line)) lastOdd = row;
        }
    }

    // Whether the order in which they are compared can't show: there is no NaN, no -0 and no denormal, which some
    // callers have count as zero.
    bool ordinary(const T* line) const {
        uint32_t odd = 0;
        for (int i = 0; i < extended; ++i) {
            const uint32_t bits = std::bit_cast<uint32_t>(line[i]);
            odd |= 2 * bits - 0x01000000 > 0xFE000000 ? bits : 0;
        }
        return odd == 0;
    }

    void extend(int row, int from, int to, T* dst) const {
        extendRow(reinterpret_cast<const P*>(src.row(row)), x, from, to, reinterpret_cast<const P*>(value),
                  reinterpret_cast<P*>(dst));
    }

    // The inner pixels come straight from the source. Those beside a border go one by one or, where the mask reaches
    // beyond the next pixel, at least as many together as a register holds.
    void reduce(int row, T* dst) const {
        const bool single = std::max(mask.left, mask.right) <= 1;
        const int edge = single ? 1 : std::max<int>({mask.left, mask.right, 16 / sizeof(T)});
        const int from = x.real(-mask.left) ? 0 : std::min(edge, roi.width);
        const int to = x.real(roi.width + mask.right - 1) ? roi.width : std::max(from, roi.width - edge);
        const T* const source = src.row(row);
        const int ends[] = {0, from, to, roi.width};
        for (int part = 0; part < 3; ++part) {
            const int begin = ends[part], end = ends[part + 1];
            if (begin == end) continue;
            const bool inner = part == 1;
            if (single && !inner) {
                reducePixel(source, begin, dst + begin * channels);
                continue;
            }
            if (!inner) extend(row, begin - mask.left, end + mask.right, spare);
            const T* const line = inner ? source + (begin - mask.left) * channels : spare;
            Extremes<Operation, T> extremes(dst + begin * channels, (end - begin) * channels, false);
            for (int i = 0; i < mask.width(); ++i) extremes.add(line + i * channels);
            extremes.finish();
        }
    }

    void reducePixel(const T* source, int i, T* dst) const {
        const auto pixel = [&](int i) {
            const int column = i < 0 ? before : i < roi.width ? i : after;
            return column == Axis::none ? value : source + column * channels;
        };
        const T *const left = pixel(i - mask.left), *const centre = pixel(i), *const right = pixel(i + mask.right);
        for (int c = 0; c < channels; ++c) {
            dst[c] = Operation::extreme(Operation::extreme(left[c], centre[c]), right[c]);
        }
    }

    void combine(int row, T* dst) const {
        if (nested && lastOdd < first) return combineNested(dst);
        Extremes<Operation, T> extremes(dst, length, isFloat && !separable);
        if (separable) {
            const int start = isFloat ? firstCompared(row) : 0;
            for (int i = start; i < mask.height(); ++i) extremes.add(lineOf(first + i));
            for (int i = 0; i < start; ++i) extremes.add(lineOf(first + i));
        } else {
            for (int i = 0; i < mask.height(); ++i) {
                const T* const line = lineOf(first + i);
                for (int j = 0; j < mask.width(); ++j) {
                    if (mask.elements[i * mask.pitch + j]) extremes.add(line + j * channels);
                }
            }
        }
        extremes.finish();
    }

    // The spare line holds the extremes under one column of the mask and grows to those of the next.
    void combineNested(T* dst) const {
        for (int i = 0, height = 0; i < mask.width();) {
            Extremes<Operation, T> column(spare, extended, i == 0);
            if (i > 0) column.add(spare);
            for (; height < order.heights[i]; ++height) column.add(lineOf(first + order.rows[height]));
            column.finish();

            Extremes<Operation, T> result(dst, length, false);
            if (i > 0) result.add(dst);
            for (; i < mask.width() && order.heights[i] == height; ++i) result.add(spare + order.columns[i] * channels);
            result.finish();
        }
    }

    // The order in which floats are compared shows (NaN, signed zeros) and is fixed: as if the image were cut into
    // stripes along its borders, each with a ring of its own, and every row began with the ring's first line.
    int firstCompared(int row) const {
        const int height = mask.height();
        const bool top = border & BorderInMemoryTop, bottom = border & BorderInMemoryBottom;
        const bool columns = spec.maskWidth == 1 || (border & BorderInMemoryLeft && border & BorderInMemoryRight);
        const bool stripes = roi.width > spec.maskWidth && roi.height > height && !(top && bottom && columns);
        int stripe = 0;
        if (stripes && !bottom && row >= roi.height - spec.anchorY) {
            stripe = roi.height - spec.anchorY;
        } else if (stripes && !top && row >= spec.anchorY) {
            stripe = spec.anchorY;
        }
        const int later = (row - stripe) % height;
        return later > 0 ? height - later : 0;
    }

    const Image<const T> src;
    const ImageSize roi;
    const BorderType border;
    const MorphologyBorderSpec& spec;
    const FlatMask mask;
    const Axis x, y;
    const int before = x(-1), after = x(roi.width);  // the columns that stand for the next ones outside
    const bool separable;
    const int length, extended, lines;  // `extended` by the reach of the mask
    int lastOdd = INT_MIN;              // the last row that isn't ordinary
    int first, firstLine = 0;           // the first row under the mask, and its line in the ring
    T value[channels];
    size_t lineSize;
    uint8_t* ring;
    T* spare;  // a line behind the ring
    bool nested;
    NestedColumns order;
};
