// The covariance of the gradient in double precision, pixel by pixel, and images to take it from.
#pragma once

#include <vector>

#include "support/border_rule.h"
#include "support/guarded.h"

struct GradientMask {
    std::vector<int> smooth, difference;  // across each other
};
inline const GradientMask sobel3{{1, 2, 1}, {-1, 0, 1}}, sobel5{{1, 4, 6, 4, 1}, {-1, -2, 0, 2, 1}},
    scharr{{3, 10, 3}, {-1, 0, 1}}, plain{{0, 1, 0}, {-1, 0, 1}};

struct CovarianceAt {
    double xx = 0, xy = 0, yy = 0;
};

// A region of a guarded image that ends where the pixels end that the border declares to be in memory.
template <class T>
struct Region {
    ImageSize size;
    int border, before, after;  // pixels in memory on such sides
    T value;
    GuardedImage<T> image;

    Region(ImageSize size, int border, int before, int after, T value)
        : size(size),
          border(border),
          before(before),
          after(after),
          value(value),
          image(size.width + beside(BorderInMemoryLeft, BorderInMemoryRight),
                size.height + beside(BorderInMemoryTop, BorderInMemoryBottom), 1,
                {.padding = 2 * sizeof(T), .guard = size.width % 2 ? Guard::After : Guard::Before, .gap = 1}) {
        image.randomize(size.width + border, 0, 255);
    }

    const T* data() const { return &image.at(left(), top()); }

    // The product sums of a window round (x, y). Beyond the border the products follow the kind `repeat`.
    CovarianceAt covariance(int x, int y, int side, const GradientMask& mask, int repeat,
                            CovarianceAt outside = {}) const {
        CovarianceAt sum;
        for (int i = 0; i < side * side; ++i) {
            const int column = place(x + i % side - (side - 1) / 2, size.width, repeat & BorderInMemoryLeft,
                                     repeat & BorderInMemoryRight, repeat & 15);
            const int row = place(y + i / side - (side - 1) / 2, size.height, repeat & BorderInMemoryTop,
                                  repeat & BorderInMemoryBottom, repeat & 15);
            const CovarianceAt product = column == none || row == none ? outside : products(column, row, mask);
            sum.xx += product.xx;
            sum.xy += product.xy;
            sum.yy += product.yy;
        }
        return sum;
    }

private:
    int beside(int first, int last) const { return (border & first ? before : 0) + (border & last ? after : 0); }
    int left() const { return border & BorderInMemoryLeft ? before : 0; }
    int top() const { return border & BorderInMemoryTop ? before : 0; }

    CovarianceAt products(int x, int y, const GradientMask& mask) const {
        const int taps = mask.smooth.size();
        double dx = 0, dy = 0;
        for (int i = 0; i < taps; ++i) {
            const int row = place(y + i - taps / 2, size.height, border & BorderInMemoryTop,
                                  border & BorderInMemoryBottom, border & 15);
            for (int k = 0; k < taps; ++k) {
                const int column = place(x + k - taps / 2, size.width, border & BorderInMemoryLeft,
                                         border & BorderInMemoryRight, border & 15);
                const double pixel = column == none || row == none ? value : image.at(column + left(), row + top());
                dx += mask.difference[k] * mask.smooth[i] * pixel;
                dy += mask.smooth[k] * mask.difference[i] * pixel;
            }
        }
        return {dx * dx, dx * dy, dy * dy};
    }
};
