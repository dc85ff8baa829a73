// First derivatives of images, not normalised: dx grows to the right, dy downwards.
#pragma once

#include <array>
#include <utility>

#include "filters/row_ring.h"

// A mask smooths along one axis and takes the difference along the other. The order of its float additions decides the
// last bit and is part of the result; beside synthesised borders it is that of `Framed`.
struct Scharr3 {
    static constexpr int radius = 1;
    static constexpr auto smoothDown = [](auto a, auto b, auto c) { return 10 * b + 3 * (a + c); };
    static constexpr auto smoothAcross = smoothDown;
    static constexpr auto differenceDown = [](auto a, auto, auto c) { return c - a; };
    static constexpr auto differenceAcross = differenceDown;
    using Framed = Scharr3;
};

struct Sobel3 {
    static constexpr int radius = 1;
    static constexpr auto smoothDown = [](auto a, auto b, auto c) { return a + c + 2 * b; };
    static constexpr auto smoothAcross = smoothDown;
    static constexpr auto differenceDown = Scharr3::differenceDown;
    static constexpr auto differenceAcross = differenceDown;
    struct Framed {
        static constexpr int radius = 1;
        static constexpr auto smoothDown = [](auto a, auto b, auto c) { return 2 * b + a + c; };
        static constexpr auto smoothAcross = Sobel3::smoothAcross;
        static constexpr auto differenceDown = Scharr3::differenceDown;
        static constexpr auto differenceAcross = differenceDown;
    };
};

struct Sobel5 {
    static constexpr int radius = 2;
    static constexpr auto smoothDown = [](auto a, auto b, auto c, auto d, auto e) {
        return a + e + 6 * c + 4 * (b + d);
    };
    static constexpr auto smoothAcross = smoothDown;
    static constexpr auto differenceDown = [](auto a, auto b, auto, auto d, auto e) { return e - a + 2 * (d - b); };
    static constexpr auto differenceAcross = differenceDown;
    struct Framed {
        static constexpr int radius = 2;
        static constexpr auto smoothDown = [](auto a, auto b, auto c, auto d, auto e) {
            return a + e + 4 * (b + d) + 6 * c;
        };
        static constexpr auto smoothAcross = smoothDown;
        static constexpr auto differenceDown = [](auto a, auto b, auto, auto d, auto e) {
            return e - a + (d - b) + (d - b);
        };
        static constexpr auto differenceAcross = differenceDown;
    };
};

// The same with dx growing to the left. Changing the sign afterwards would not do: rounding up or down depends on it.
template <class Mask>
struct Leftward : Mask {
    static constexpr auto differenceAcross = [](auto... values) {
        const std::array mirrored{values...};
        return [&]<size_t... k>(std::index_sequence<k...>) {
            return Mask::differenceAcross(mirrored[2 * Mask::radius - k]...);
        }
        (std::make_index_sequence<sizeof...(values)>());
    };
    using Framed = Leftward<typename Mask::Framed>;
};

// A row of both derivatives. `window` are the 2 * radius + 1 rows around it, top first; each begins `radius` pixels
// before the first result. 8-bit sources give exact 16-bit results.
template <class Mask, class Src, class Dst>
void derivativeRow(const Src* const* window, int width, Dst* dx, Dst* dy) {
    constexpr int block = 256, reach = 2 * Mask::radius;
    Dst smooth[block + reach], difference[block + reach];
    const auto run = [&]<size_t... k>(std::index_sequence<k...>, int x, int count) {
        mapRow(count + reach, Mask::smoothDown, smooth, (window[k] + x)...);
        mapRow(count + reach, Mask::differenceDown, difference, (window[k] + x)...);
        mapRow(count, Mask::differenceAcross, dx + x, (smooth + k)...);
        mapRow(count, Mask::smoothAcross, dy + x, (difference + k)...);
    };
    for (int x = 0; x < width; x += block) {
        run(std::make_index_sequence<reach + 1>(), x, std::min(block, width - x));
    }
}

// Calls useWindow(y, window) for every row of an image, with windows as derivativeRow takes them. `buffer` holds
// 2 * radius + 1 rows, `radius` pixels longer on either side, at any address.
template <int radius, class T>
void forEachWindow(Image<const T> src, ImageSize size, BorderType border, T value, void* buffer, auto useWindow) {
    const Axis x = rowAxis(size.width, radius, radius, border);
    const int length = size.width + 2 * radius;
    const T* window[2 * radius + 1];
    const RowRing<T> ring{static_cast<char*>(buffer), length * sizeof(T), window, radius, radius};
    const auto extend = [&](int y, T* row) { extendRow(src.row(y), x, -radius, size.width + radius, &value, row); };
    ring.run(
        size.height, columnAxis(size.height, radius, radius, border), extend,
        [&](T* row) { std::fill_n(row, length, value); }, [&](const T* const* window, int y) { useWindow(y, window); });
}

// As derivativeRow, for the results from .. to-1: along the rows first, then down.
template <class Mask, class T>
void framedDerivatives(const T* const* window, int from, int to, T* dx, T* dy) {
    const auto run = [&]<size_t... k>(std::index_sequence<k...>) {
#pragma GCC ivdep
        for (int x = from; x < to; ++x) {
            const auto across = [x](auto operation, const T* row) { return operation(row[x + k]...); };
            dx[x] = Mask::smoothDown(across(Mask::differenceAcross, window[k])...);
            dy[x] = Mask::differenceDown(across(Mask::smoothAcross, window[k])...);
        }
    };
    run(std::make_index_sequence<2 * Mask::radius + 1>());
}

// Both derivatives of a whole image. afterRow(y) runs when row y is there; with a step of 0 the next row takes its
// place. `buffer` is that of forEachWindow(), which derivativeBufferSize() covers.
template <class Mask, class Src, class Dst>
void derivatives(Image<const Src> src, ImageSize size, BorderType border, Src value, Image<Dst> dx, Image<Dst> dy,
                 void* buffer, auto afterRow) {
    constexpr int radius = Mask::radius;
    forEachWindow<radius>(src, size, border, value, buffer, [&](int y, const Src* const* window) {
        derivativeRow<Mask>(window, size.width, dx.row(y), dy.row(y));
        if constexpr (std::is_same_v<Src, float>) {
            const auto frame = [&](int from, int to) {
                framedDerivatives<typename Mask::Framed>(window, from, to, dx.row(y), dy.row(y));
            };
            const auto synthesised = [&](int side) { return border & side ? 0 : radius; };
            const int shorter = std::min(size.width, size.height);
            const bool small =
                shorter < 4 && (radius == 2 || shorter == 1) && (border & BorderInMemory) != BorderInMemory;
            if (small || src.step < 16 || y < synthesised(BorderInMemoryTop) ||
                y >= size.height - synthesised(BorderInMemoryBottom)) {
                frame(0, size.width);
            } else {
                frame(0, synthesised(BorderInMemoryLeft));
                frame(size.width - synthesised(BorderInMemoryRight), size.width);
            }
        }
        afterRow(y);
    });
}

template <class Mask, class Src, class Dst>
void derivatives(Image<const Src> src, ImageSize size, BorderType border, Src value, Image<Dst> dx, Image<Dst> dy,
                 void* buffer) {
    derivatives<Mask>(src, size, border, value, dx, dy, buffer, [](int) {});
}

// What public buffer sizes count for the derivatives of 8-bit or float images.
inline int64_t derivativeBufferSize(ImageSize size, int radius, DataTypeCode source) {
    const int64_t block = (std::max(size.width, size.height) + int64_t{2} * radius) * (radius == 1 ? 3 : 7);
    if (source == DataType8u) return roundUp(block, 32) + 32;
    return roundUp(4 * block, 32) + roundUp(8 * radius * (int64_t{size.width} + size.height), 32) +
           2 * radius * roundUp(int64_t{4} * size.width, 32) + 32;
}
