// Where a lens put the pixels of an undistorted picture, and that picture made from a distorted one.
#include <smmintrin.h>

#include <algorithm>
#include <utility>

#include "core/float_control.h"
#include "core/lanes.h"
#include "core/operand.h"

namespace {

// How the squares and the polynomial are grouped. It decides the last bits, which callers know by function and by
// whether they pass a buffer; the buffer itself has no use.
enum class Grouping { Unbuffered, Buffered, BufferedFloat };

struct Lens {
    float fx, fy, cx, cy, k1, k2;
    // Worked out where the lens is built, which for `undistort` is before it checks fx and fy and
    // before it changes the rounding.
    float squareX = 1 / (fx * fx), squareY = 1 / (fy * fy);
};

// Positions of the pixels x .. x + count - 1 of row y in the distorted picture.
template <Grouping grouping>
void radialPositions(const Lens& lens, int x, int y, int count, float* xs, float* ys) {
    // Local copies, which writes through xs and ys can't change, so they needn't be read again for
    // each pixel.
    const auto [fx, fy, cx, cy, k1, k2, squareX, squareY] = lens;
    // The same value, rounded at different points: (scale * d) * d or (d * d) * scale.
    constexpr auto squared = [](float d, float scale, bool scaledFirst) {
        return scaledFirst ? scale * d * d : d * d * scale;
    };
    const float dy = y - cy, y2 = squared(dy, squareY, grouping != Grouping::BufferedFloat);
    // With r2 = x2 + y2 the polynomial k2 * r2 * r2 + k1 * r2 splits into a part of x2 alone (c),
    // one of y2 alone (b) and the mixed one a * x2, so a and b are computed once per row. For k1 =
    // k2 = 1, x2 = 2 and y2 = 3 the parts are 6, 12 and 6 * 2, together 30, as 25 + 5.
    const float a = (k2 + k2) * y2, b = (k2 * y2 + k1) * y2;
#pragma GCC ivdep
    for (int i = 0; i < count; ++i) {
        const float column = x + i, dx = column - cx, x2 = squared(dx, squareX, grouping == Grouping::Unbuffered);
        const float c = (k2 * x2 + k1) * x2;
        const float p = grouping == Grouping::BufferedFloat ? a * x2 + (c + b) : c + (a * x2 + b);
        xs[i] = dx * p + column;
        ys[i] = dy * p + y;
    }
}

// A pixel and the one to its right as floats. Those of three channels are vectors with an idle lane at the end.
template <int channels, class T>
auto neighbours(const T* values) {
    if constexpr (channels == 1) {
        return std::pair<float, float>(values[0], values[1]);
    } else {
        const auto four = [](const T* from) {
            if constexpr (std::is_same_v<T, float>) {
                return load<__m128>(from);
            } else if constexpr (sizeof(T) == 1) {
                return _mm_cvtepi32_ps(_mm_cvtepu8_epi32(_mm_cvtsi32_si128(load<int>(from))));
            } else {
                return _mm_cvtepi32_ps(_mm_cvtepu16_epi32(_mm_loadl_epi64(reinterpret_cast<const __m128i*>(from))));
            }
        };
        // Holds values 2 to 5, of which the shuffle moves 3, 4 and 5 to the front as the right
        // pixel.
        const __m128 last = four(values + 2);  // a seventh value may not exist
        return std::pair(four(values), _mm_shuffle_ps(last, last, _MM_SHUFFLE(3, 3, 2, 1)));
    }
}

template <class T, int channels, Grouping grouping>
void undistortRow(Image<const T> src, ImageSize size, const Lens& lens, int y, T* dst) {
    // Positions, weights and pixels are worked out in separate loops over a block, with the arrays
    // on the stack.
    constexpr int block = 128;
    float xs[block], ys[block];
    int left[block], top[block];  // left is -1 where a pixel comes from outside
    float w00[block], w01[block], w10[block], w11[block];
    const float right = size.width - 1, bottom = size.height - 1;
    for (int x = 0; x < size.width; x += block) {
        const int count = std::min(block, size.width - x);
        radialPositions<grouping>(lens, x, y, count, xs, ys);
        for (int i = 0; i < count; ++i) {
            // Strictly less, so that the pixel to the right and the row below exist: with width
            // 640, left is at most 638. The & evaluates all comparisons without branching.
            const bool inside = (std::min(xs[i], ys[i]) >= 0) & (xs[i] < right) & (ys[i] < bottom);
            // Only positions inside are converted, because converting a float beyond the range of
            // int is undefined.
            left[i] = static_cast<int>(inside ? xs[i] : -1);
            top[i] = static_cast<int>(inside ? ys[i] : 0);
            const float a = xs[i] - left[i], b = ys[i] - top[i];
            // Each pixel weighs as much as the area opposite to it: a = 0.25 and b = 0.5 give
            // 0.375, 0.125, 0.375 and 0.125.
            w00[i] = (1 - a) * (1 - b);
            w01[i] = a * (1 - b);
            w10[i] = (1 - a) * b;
            w11[i] = a * b;
        }
        for (int i = 0; i < count; ++i) {
            // The destination keeps its old contents here, so callers who want a background must
            // fill it beforehand.
            if (left[i] < 0) continue;
            const T* const upper = src.row(top[i]) + ptrdiff_t{left[i]} * channels;
            const auto [upperLeft, upperRight] = neighbours<channels>(upper);
            const auto [lowerLeft, lowerRight] = neighbours<channels>(advance(upper, src.step));
            const auto p00 = upperLeft * w00[i], p01 = upperRight * w01[i];
            const auto p10 = lowerLeft * w10[i], p11 = lowerRight * w11[i];
            // Writes just the channels, so the idle lane never reaches the next pixel.
            const auto store = [to = dst + ptrdiff_t{x + i} * channels](auto pixel) {
                if constexpr (channels == 1) {
                    *to = static_cast<T>(pixel);
                } else {
                    for (int c = 0; c < channels; ++c) to[c] = static_cast<T>(pixel[c]);
                }
            };
            if constexpr (!std::is_same_v<T, float>) {
                // The cast cuts off the fraction, so adding a half rounds to nearest. At full
                // brightness 255 + 0.5 is cut to 255 and can't overflow.
                store((p00 + p10) + (p01 + p11) + 0.5f);
            } else if (grouping == Grouping::BufferedFloat && channels == 3 && x + i >= (size.width & ~3)) {
                store(p00 + p01 + p10 + p11);
            } else {
                store((p00 + p01) + (p10 + p11));
            }
        }
    }
}

// Everything rounds toward zero, so the weights never add up to more than 1. Not inlined, lest arithmetic move out.
template <class T, int channels, Grouping grouping>
[[gnu::noinline]] void undistortRows(Image<const T> src, Image<T> dst, ImageSize size, const Lens& lens) {
    for (int y = 0; y < size.height; ++y) {
        undistortRow<T, channels, grouping>(src, size, lens, y, dst.row(y));
    }
}

template <int channels, class T>
Status undistort(Image<const T> src, Image<T> dst, ImageSize size, const Lens& lens, bool buffered) {
    if (Status status =
            firstOf({nonNull(src.data, dst.data), positive(size),
                     holdRow<T>(int64_t{size.width} * channels, src.step, dst.step),
                     wholeElements<T>(src.step, dst.step), failIf(lens.fx == 0 || lens.fy == 0, StatusBadArgument)})) {
        return status;
    }
    constexpr Grouping withBuffer = std::is_same_v<T, float> ? Grouping::BufferedFloat : Grouping::Buffered;
    // Must be in force before the first row is computed, and lasts for either call below.
    const FloatControl towardZero(FloatControl::rounding, FloatControl::rounding);
    if (buffered) {
        undistortRows<T, channels, withBuffer>(src, dst, size, lens);
    } else {
        undistortRows<T, channels, Grouping::Unbuffered>(src, dst, size, lens);
    }
    return StatusOk;
}

// Adds the terms p1 and p2 to the radial ones. Used for maps only.
struct TangentialLens {
    float fx, fy, cx, cy, k1, k2, p1, p2;
    float inverseX = 1 / fx, inverseY = 1 / fy;

    void positions(int y, int count, float* xs, float* ys) const {
        // A local copy for the same reason as in `radialPositions`: the compiler can see that the
        // output doesn't alter it.
        const auto lens = *this;
        const float dy = y - lens.cy, yn = dy * lens.inverseY, y2 = yn * yn, tangentY = yn * (lens.p1 + lens.p1);
        const float shiftX = lens.fx * lens.p2, shiftY = lens.fy * lens.p1;
#pragma GCC ivdep
        for (int x = 0; x < count; ++x) {
            const float dx = x - lens.cx, xn = dx * lens.inverseX, r2 = xn * xn + y2;
            // Gathers all that multiplies both dx and dy; what remains of the tangential part is a
            // shift that grows with r2. For fx = 100, dx = 50, dy = 0 and p2 = 0.01 alone, r2 is
            // 0.25 and q 0.01, so x moves by 0.5 + 0.25 = 0.75.
            const float q = (lens.k2 * r2 + lens.k1) * r2 + xn * (lens.p2 + lens.p2) + tangentY;
            xs[x] = q * dx + (shiftX * r2 + x);
            ys[x] = q * dy + (shiftY * r2 + y);
        }
    }
};

}  // namespace

VEMCV_STATUS vemiUndistortGetSize(ImageSize roiSize, int32_t* pBufferSize) {
    if (Status status = firstOf({nonNull(pBufferSize), positive(roiSize)})) return status;
    // The width is rounded up to a multiple of four in 64 bits: 10 becomes 12 and gives 12 * 24 +
    // 32 = 320.
    return storeSize(((int64_t{roiSize.width} + 3) & ~3) * 24 + 32, pBufferSize);
}

#define UNDISTORT(types, T, channels)                                                                              \
    VEMCV_STATUS vemiUndistortRadial_##types##_C##channels##R(                                                     \
        const T* pSrc, int32_t srcStep, T* pDst, int32_t dstStep, ImageSize roiSize, float fx, float fy, float cx, \
        float cy, float k1, float k2, uint8_t* pBuffer) {                                                          \
        return undistort<channels, T>({pSrc, srcStep}, {pDst, dstStep}, roiSize, {fx, fy, cx, cy, k1, k2},         \
                                      pBuffer != nullptr);                                                         \
    }
UNDISTORT(8u, uint8_t, 1)
UNDISTORT(8u, uint8_t, 3)
UNDISTORT(16u, uint16_t, 1)
UNDISTORT(16u, uint16_t, 3)
UNDISTORT(32f, float, 1)
UNDISTORT(32f, float, 3)

VEMCV_STATUS vemiCreateMapCameraUndistort_32f_C1R(float* pxMap, int32_t xMapStep, float* pyMap, int32_t yMapStep,
                                                  ImageSize roiSize, float fx, float fy, float cx, float cy, float k1,
                                                  float k2, float p1, float p2, uint8_t*) {
    if (Status status =
            firstOf({nonNull(pxMap, pyMap), positive(roiSize), holdRow<float>(roiSize.width, xMapStep, yMapStep),
                     wholeElements<float>(xMapStep, yMapStep), failIf(fx == 0 || fy == 0, StatusBadArgument)})) {
        return status;
    }
    const Image<float> xMap{pxMap, xMapStep}, yMap{pyMap, yMapStep};
    const Lens radial{fx, fy, cx, cy, k1, k2};
    const TangentialLens tangential{fx, fy, cx, cy, k1, k2, p1, p2};
    // No rounding mode is set here, so positions follow the caller's and may differ in the last
    // bits from those `undistort` computes.
    for (int y = 0; y < roiSize.height; ++y) {
        // Without tangential terms the radial formula is used, with the grouping of the buffered
        // float functions, whether or not a buffer is passed.
        if (p1 == 0 && p2 == 0) {
            radialPositions<Grouping::BufferedFloat>(radial, 0, y, roiSize.width, xMap.row(y), yMap.row(y));
        } else {
            tangential.positions(y, roiSize.width, xMap.row(y), yMap.row(y));
        }
    }
    return StatusOk;
}
