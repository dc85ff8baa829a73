// Grows the connected region of pixels around a seed, run by run. What joins, and how pixels are marked as taken, is up
// to a field:
//     row(y)                        a row, in whatever form the others want it
//     joins(from, x, to, toX)       whether a pixel, not yet taken, joins from a neighbour in the region
//     enter(row, left, count)       takes a run
//     leave(row, left, count)       the run's neighbours are known: nothing will be compared with it any more
//     Mask                          the integer that collects results of joins(); a wide one saves packing those of
//                                   32-bit values
#pragma once

#include <algorithm>

#include "core/operand.h"
#include "image/border.h"

struct Region {
    int area, left, top, right, bottom;
};

// Moves on from x, by blocks of a few vectors, as long as a test, free of branches, holds nowhere in the next one. Not
// inlined, so that the test's constants stay in registers; for the same reason its lambdas capture them by value.
constexpr int block = 32;
template <class Mask, class Test>
[[gnu::noinline]] int skipBlocks(int x, int end, Test test) {
    for (; x + block <= end; x += block) {
        Mask found = 0;
        for (int i = 0; i < block; ++i) found |= test(x + i);
        if (found) break;
    }
    return x;
}

// The buffer needs eight bytes for each run that waits at a time. There is at most one for each pixel; where runs end
// only at pixels that can't join, as with fixed bounds, at most every other pixel of a row has one.
template <bool diagonals, class Field>
Region grow(const Field& field, ImageSize size, ImagePoint seed, uint8_t* buffer) {
    struct Run {
        int32_t first, last;  // pixels, counted row by row
    };
    Run* const waiting = reinterpret_cast<Run*>(buffer);
    int count = 0;
    constexpr bool vectors = Field::channels == 1;

    const auto takeRun = [&](auto row, int x, int y) __attribute__((noinline)) {
        const auto joinsFrom = [=, &field](int i) { return field.joins(row, i, row, i + 1); };
        int left = x, right = x;
        while (left > 0 && field.joins(row, left, row, left - 1)) --left;
        while (right < size.width - 1 && joinsFrom(right)) {
            ++right;
            if (!vectors || right != x + 8) continue;  // most runs are short
            right = skipBlocks<typename Field::Mask>(right, size.width - 1, [=](int i) { return !joinsFrom(i); });
        }
        field.enter(row, left, right - left + 1);
        waiting[count++] = {y * size.width + left, y * size.width + right};
        return right;
    };

    takeRun(field.row(seed.y), seed.x, seed.y);
    Region region = {0, seed.x, seed.y, seed.x, seed.y};
    while (count > 0) {
        const Run& run = waiting[--count];
        const int y = run.first / size.width, left = run.first - y * size.width, right = run.last - y * size.width;
        region = {region.area + right - left + 1, std::min(region.left, left), std::min(region.top, y),
                  std::max(region.right, right), std::max(region.bottom, y)};
        const auto row = field.row(y);
#pragma GCC unroll 1
        for (int nextY = y - 1; nextY <= y + 1; nextY += 2) {
            if (nextY < 0 || nextY >= size.height) continue;
            const auto next = field.row(nextY);
            const auto reached = [=, &field](int x) -> bool {
                if constexpr (!diagonals) return field.joins(row, x, next, x);
                return field.joins(row, std::clamp(x - 1, left, right), next, x) |
                       field.joins(row, std::clamp(x, left, right), next, x) |
                       field.joins(row, std::clamp(x + 1, left, right), next, x);
            };
            const int end = std::min(right + diagonals, size.width - 1) + 1;
            for (int x = std::max(left - diagonals, 0); x < end;) {
                if (vectors && end - x >= block) x = skipBlocks<typename Field::Mask>(x, end, reached);
                const int stop = vectors ? std::min(x + block, end) : end;
                for (; x < stop; ++x) {
                    if (reached(x)) x = takeRun(next, x, nextY);
                }
            }
        }
        field.leave(row, left, right - left + 1);
    }
    return region;
}

template <int channels, class T>
void paint(T* row, int left, int count, const T* value) {
    if constexpr (channels == 1) {
        std::fill_n(row + left, count, *value);
    } else {
        using P = PixelOf<T, channels>;
        std::fill_n(reinterpret_cast<P*>(row) + left, count, *reinterpret_cast<const P*>(value));
    }
}

template <class T, int channels>
struct Within {  // fixed bounds, whatever the neighbour
    T lower[channels], upper[channels];

    bool operator()(const T*, const T* to) const {
        bool all = true;
        for (int c = 0; c < channels; ++c) {
            if constexpr (std::is_integral_v<T>) {  // one comparison, in the type's own width
                using Distance = std::make_unsigned_t<T>;
                const auto above = [&](uint32_t value) { return value - static_cast<uint32_t>(lower[c]); };
                all &= static_cast<Distance>(above(to[c])) <= static_cast<Distance>(above(upper[c]));
            } else {
                all &= (to[c] >= lower[c]) & (to[c] <= upper[c]);
            }
        }
        return all;
    }
};

// Pixels are painted as they are taken. Their new value must not lie within the bounds.
template <class T, int channelCount>
struct PaintedField {
    static constexpr int channels = channelCount;
    using Mask = std::conditional_t<sizeof(T) == 4, uint32_t, uint8_t>;
    Image<T> image;
    const T* value;
    Within<T, channels> within;

    T* row(int y) const { return image.row(y); }
    bool joins(const T*, int, const T* to, int x) const { return within(nullptr, to + x * channels); }
    void enter(T* row, int left, int count) const { paint<channels>(row, left, count, value); }
    void leave(T*, int, int) const {}
};

// Pixels are taken when their mark changes, and painted, if there is a value, when they are no longer needed.
template <class T, int channelCount, class Criterion>
struct MarkedField {
    static constexpr int channels = channelCount;
    using Mask = uint8_t;
    Image<T> image;
    const T* value;
    Criterion criterion;
    Image<uint8_t> marks;
    uint8_t free = 0;

    struct Row {
        T* pixels;
        uint8_t* marks;
    };
    Row row(int y) const { return {image.row(y), marks.row(y)}; }
    bool joins(Row from, int x, Row to, int toX) const {
        return (to.marks[toX] == free) & criterion(from.pixels + x * channels, to.pixels + toX * channels);
    }
    void enter(Row row, int left, int count) const { std::fill_n(row.marks + left, count, free + 1); }
    void leave(Row row, int left, int count) const {
        if (value) paint<channels>(row.pixels, left, count, value);
    }
};
