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

inline void forEachBlock(ImageSize size, int side, int radius, BorderType border, DataTypeCode source, auto useBlock) {
    const int lead = (side - 1) / 2 + radius, trail = side / 2 + radius;
    if (int64_t{lead} + trail >= std::min(size.width, size.height)) {
        return useBlock(ImageRect{0, 0, size.width, size.height});
    }
    const int top = border & BorderInMemoryTop ? 0 : lead, bottom = border & BorderInMemoryBottom ? 0 : trail;
    const int left = border & BorderInMemoryLeft ? 0 : lead, right = border & BorderInMemoryRight ? 0 : trail;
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
        forEachBlock(size, side, radius(), border, typeOf<Src>, [&](ImageRect block) {
            if (block.width > 0 && block.height > 0) sumBlock(block, useRow);
        });
    }

private:
    using Derivative = std::conditional_t<std::is_same_v<Src, float>, float, int16_t>;

    int radius() const { return mask == MaskSize5x5 ? 2 : 1; }
    int before() const { return (side - 1) / 2; }

    void sumBlock(ImageRect block, auto useRow) const {
        const int width = block.width, length = width + side - 1, kept = std::min(side, block.height);
        float* const products = reinterpret_cast<float*>(buffer);
        float* const totals = products + 3 * length;
        float* const sums = totals + 3 * width;
        void* const free = side == 1 ? totals : sums + 3 * width * kept;

        const bool small = width <= 4 || block.height == 1;
        const float scale = 1 / (float(side) * float(side));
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
        const int source = columnAxis(size.height, before(), side / 2, border)(y);
        if (source == Axis::none) {
            std::fill_n(products, 3 * length, 0.0f);
            return;
        }
        const Axis x = rowAxis(size.width, before(), side / 2, border);
        const int from = std::max(left, x.begin), to = std::min(left + length, x.end), count = to - from;
        Derivative *const dx = static_cast<Derivative*>(free), *const dy = dx + count;
        fillDerivatives(from, source, count, dx, dy);

        const auto fill = [&](const Derivative* a, const Derivative* b) {
            mapRow(
                count, [](float a, float b) { return a * b; }, products + (from - left), a, b);
            const float outside = 0;
            if (count < length) extendRow<float>(products - left, x, left, left + length, &outside, products);
            products += length;
        };
        fill(dx, dx);
        fill(dx, dy);
        fill(dy, dy);
    }

    void fillDerivatives(int from, int row, int count, Derivative* dx, Derivative* dy) const {
        const int r = radius(), length = count + 2 * r;
        const Axis x = rowAxis(size.width, before() + r, side / 2 + r, border);
        const Axis y = columnAxis(size.height, before() + r, side / 2 + r, border);
        Src* free = reinterpret_cast<Src*>(dy + count);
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
