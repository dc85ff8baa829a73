// The covariance of the gradient in a square window round each pixel, on which the measures of corners and lines rest.
#pragma once

#include "core/float_control.h"
#include "features/derivative.h"
#include "features/window_sums.h"

// Sobel masks whose float sums are added in an order of their own; dx grows to the left.
struct GradientSobel3 {
    static constexpr int radius = 1;
    static constexpr auto smoothDown = Sobel3::Framed::smoothDown;
    static constexpr auto smoothAcross = [](auto a, auto b, auto c) { return a + b + b + c; };
    static constexpr auto differenceDown = Sobel3::differenceDown;
    static constexpr auto differenceAcross = [](auto a, auto, auto c) { return a - c; };
};

struct GradientSobel5 {
    static constexpr int radius = 2;
    static constexpr auto smoothDown = Sobel5::Framed::smoothDown;
    static constexpr auto smoothAcross = [](auto a, auto b, auto c, auto d, auto e) {
        return a + 6 * c + 4 * (b + d) + e;
    };
    static constexpr auto differenceDown = [](auto a, auto b, auto, auto d, auto e) { return 2 * (d - b) - a + e; };
    static constexpr auto differenceAcross = [](auto a, auto b, auto, auto d, auto e) { return 2 * (b - d) + a - e; };
};

// As derivativeRow, but without any smoothing; dy grows upwards. Reads no pixel diagonally.
template <class Src, class Dst>
void plainDifferences(const Src* const* window, int width, Dst* dx, Dst* dy) {
    const auto difference = [](Dst a, Dst b) -> Dst { return a - b; };
    mapRow(width, difference, dx, window[1] + 2, window[1]);
    mapRow(width, difference, dy, window[0] + 1, window[2] + 1);
}

inline Status knownGradient(DerivFilterType filter, MaskSizeCode mask) {
    if (filter != DerivFilterSobel && filter != DerivFilterScharr && filter != DerivFilterPlain) {
        return StatusBadFilterKind;
    }
    return failIf(mask != MaskSize3x3 && (mask != MaskSize5x5 || filter != DerivFilterSobel), StatusBadMaskSize);
}

// Work memory for covariances of 8-bit or float images.
Status covarianceBufferSize(ImageSize size, MaskSizeCode mask, int side, DataTypeCode source, int channels,
                            int32_t* pSize);

// An image is done in strips along its synthesised borders, and in tiles between them. The window sums start anew in
// each block, so the blocks decide last bits.
ImageSize covarianceTile(ImageSize interior, int side, DataTypeCode source);

struct Strips {
    int top, bottom, left, right;  // the first takes all where nothing lies between them

    Strips(ImageSize size, int side, int radius, BorderType border) {
        const int lead = (side - 1) / 2 + radius, trail = side / 2 + radius;
        const bool all = int64_t{lead} + trail >= std::min(size.width, size.height);
        top = all ? size.height : border & BorderInMemoryTop ? 0 : lead;
        bottom = all || border & BorderInMemoryBottom ? 0 : trail;
        left = all || border & BorderInMemoryLeft ? 0 : lead;
        right = all || border & BorderInMemoryRight ? 0 : trail;
    }
};

inline void forEachBlock(ImageSize size, int side, int radius, BorderType border, DataTypeCode source, auto useBlock) {
    const auto [top, bottom, left, right] = Strips(size, side, radius, border);
    const ImageSize interior{size.width - left - right, size.height - top - bottom};
    useBlock(ImageRect{0, 0, size.width, top});
    useBlock(ImageRect{0, top, left, interior.height});
    useBlock(ImageRect{size.width - right, top, right, interior.height});
    useBlock(ImageRect{0, size.height - bottom, size.width, bottom});

    const ImageSize tile = covarianceTile(interior, side, source);
    for (int y = 0; y < interior.height; y += tile.height) {
        for (int x = 0; x < interior.width; x += tile.width) {
            useBlock(ImageRect{left + x, top + y, std::min(tile.width, interior.width - x),
                               std::min(tile.height, interior.height - y)});
        }
    }
}

template <class Src>
struct Covariance {
    Image<const Src> src;
    ImageSize size;
    DerivFilterType filter;
    MaskSizeCode mask;
    int side;  // of the window
    BorderType border;
    Src value;
    uint8_t* buffer;

    // Calls useRow(x, y, count, xx, xy, yy) with the means of dx * dx, dx * dy and dy * dy for `count` pixels from
    // (x, y) on. Beyond synthesised borders the products themselves are repeated or mirrored, or 0.
    void forEachRow(auto useRow) const {
        const NoTraps scope;
        const float scale = 1 / (float(side) * float(side));
        if constexpr (std::is_same_v<Src, uint8_t>) {
            if (isExact()) return sumExactly(scale, useRow);
        }
        forEachBlock(size, side, radius(), border, typeOf<Src>, [&](ImageRect block) {
            if (block.width > 0 && block.height > 0) sumBlock(block, scale, useRow);
        });
    }

private:
    using Derivative = std::conditional_t<std::is_same_v<Src, float>, float, int16_t>;

    int radius() const { return mask == MaskSize5x5 ? 2 : 1; }
    int before() const { return (side - 1) / 2; }

    // Floats hold sums up to 9 x 1020 x 1020 exactly: their order is free, and no row needs to be cut into tiles.
    bool isExact() const { return side == 3 && mask == MaskSize3x3 && filter != DerivFilterScharr; }

    void sumExactly(float scale, auto useRow) const {
        const int width = size.width, length = width + 2, step = roundUp(length, 4);
        float *const sums = reinterpret_cast<float*>(buffer), *const means = sums + 3 * step;
        int16_t* const gradients = reinterpret_cast<int16_t*>(means + 3 * step);  // of three rows
        const Strips strips(size, side, radius(), border);
        for (int y = -2; y < size.height; ++y) {
            fillGradient(-1, y + 1, length, gradients + (y + 2) % 3 * 2 * length, gradients + 6 * step);
            if (y < 0) continue;
            sumProducts(gradients, length, sums, step);
            const auto mean = [=](float a, float b, float c) { return (a + b + c) * scale; };
            mapRow(3 * step - 2, mean, means, sums, sums + 1, sums + 2);

            // The caller may round the last pixels of a block in another way, so the strips stay apart.
            const bool whole = y < strips.top || y >= size.height - strips.bottom;
            const int ends[] = {0, whole ? 0 : strips.left, whole ? width : width - strips.right, width};
            for (int i = 0; i < 3; ++i) {
                const float* const xx = means + ends[i];
                useRow(ends[i], y, ends[i + 1] - ends[i], xx, xx + step, xx + 2 * step);
            }
        }
    }

    void sumBlock(ImageRect block, float scale, auto useRow) const {
        const int width = block.width, length = width + side - 1, kept = std::min(side, block.height);
        float* const products = reinterpret_cast<float*>(buffer);
        float* const totals = products + 3 * length;
        float* const sums = totals + 3 * width;
        void* const free = side == 1 ? totals : sums + 3 * width * kept;

        const bool small = width <= 4 || block.height == 1;
        // A row's sums are kept until the window has passed it.
        const auto slot = [&](int row) {
            return sums + 3 * width * (kept < side ? std::min(row, kept - 1) : row % kept);
        };
        for (int i = 0; i < block.height + side - 1; ++i) {
            fillProducts(block.x - before(), block.y - before() + i, length, products, free);
            const int y = i - (side - 1);
            if (side == 1) {
                useRow(block.x, block.y + y, width, products, products + length, products + 2 * length);
                continue;
            }
            float* const entering = slot(i);
            for (int plane = 0; plane < 3; ++plane) {
                const float* const values = products + plane * length;
                if (small) {
                    runningSums(values, width, side, entering + plane * width);
                } else {
                    windowSums(values, width, side, i == block.height + side - 2, entering + plane * width);
                }
            }
            if (i == 0) {
                std::copy_n(entering, 3 * width, totals);
            } else if (y < 0) {
                mapRow(
                    3 * width, [](float a, float b) { return a + b; }, totals, totals, entering);
            } else {
                float* const leaving = slot(y);  // gives its place to the means
#pragma GCC ivdep
                for (int x = 0; x < 3 * width; ++x) {
                    const float sum = totals[x] + entering[x];
                    totals[x] = sum - leaving[x];
                    leaving[x] = sum * scale;
                }
                useRow(block.x, block.y + y, width, leaving, leaving + width, leaving + 2 * width);
            }
        }
    }

    // Three rows of products for the pixels from (left, y) on.
    void fillProducts(int left, int y, int length, float* products, void* free) const {
        Derivative *const dx = static_cast<Derivative*>(free), *const dy = dx + length;
        fillGradient(left, y, length, dx, dy + length);
        const auto product = [](float a, float b) { return a * b; };
        mapRow(length, product, products, dx, dx);
        mapRow(length, product, products + length, dx, dy);
        mapRow(length, product, products + 2 * length, dy, dy);
    }

    // A row of dx, then one of dy, for the pixels from (left, y) on.
    void fillGradient(int left, int y, int length, Derivative* dx, void* free) const {
        const int source = columnAxis(size.height, before(), side / 2, border)(y);
        if (source == Axis::none) {
            std::fill_n(dx, 2 * length, Derivative{});
            return;
        }
        const Axis x = rowAxis(size.width, before(), side / 2, border);
        const int from = std::max(left, x.begin), to = std::min(left + length, x.end);
        Derivative* const dy = dx + length;
        fillDerivatives(from, source, to - from, dx + (from - left), dy + (from - left), free);
        if (to - from == length) return;
        const Derivative outside = 0;
        for (Derivative* row : {dx, dy}) extendRow(row - left, x, left, left + length, &outside, row);
    }

    void fillDerivatives(int from, int row, int count, Derivative* dx, Derivative* dy, void* work) const {
        const int r = radius(), length = count + 2 * r;
        const Axis x = rowAxis(size.width, before() + r, side / 2 + r, border);
        const Axis y = columnAxis(size.height, before() + r, side / 2 + r, border);
        Src* free = static_cast<Src*>(work);
        const Src* window[5];
        for (int i = 0; i <= 2 * r; ++i) {
            const int source = y(row - r + i);
            const int reach = filter == DerivFilterPlain && i != r ? 0 : r;
            if (source != Axis::none && from - reach >= x.begin && from + count + reach <= x.end) {
                window[i] = src.row(source) + from - r;
                continue;
            }
            window[i] = free;
            if (source == Axis::none) {
                std::fill_n(free, length, value);
            } else {
                extendRow(src.row(source), x, from - reach, from + count + reach, &value, free + r - reach);
            }
            free += length;
        }
        const auto derivatives = filter == DerivFilterScharr  ? derivativeRow<Scharr3, Src, Derivative>
                                 : filter == DerivFilterPlain ? plainDifferences<Src, Derivative>
                                 : r == 1                     ? derivativeRow<GradientSobel3, Src, Derivative>
                                                              : derivativeRow<GradientSobel5, Src, Derivative>;
        derivatives(window, count, dx, dy);
    }
};
