// One gradient value from the three channels of a colour image.
#include <smmintrin.h>

#include <algorithm>
#include <cmath>

#include "core/float_control.h"
#include "core/lanes.h"
#include "core/operand.h"
#include "core/rounding.h"
#include "core/vector_math.h"

namespace {

template <class T>
T largest(T a, T b, T c) {
    return std::max(std::max(a, b), c);
}
template <>
float largest(float a, float b, float c) {  // passes over a NaN in b and c
    // std::max keeps its first argument when a comparison fails, as it does with a NaN. So 2, NaN,
    // 3 gives 3, but a NaN in a is returned; swapping arguments would change this.
    return std::max(std::max(std::fabs(a), std::fabs(b)), std::fabs(c));
}

uint8_t mean(uint8_t a, uint8_t b, uint8_t c) {  // (a + b + c + 1) / 3
    const uint16_t sum = a + b + c + 1;
    // 21846 is slightly more than 65536 / 3, so that exact multiples of three do not fall short:
    // for 1, 2, 2 the sum is 6 and the result 2, where 21845 would give 1.
    return (sum * 21846u) >> 16;
}
// Adding 8192, half of 1 << 14, rounds to nearest. 5461 is slightly less than a third of 1 << 14,
// so high values come out lower: three times 65535 gives 65531.
uint16_t mean(uint16_t a, uint16_t b, uint16_t c) { return ((a + b + c) * 5461u + 8192) >> 14; }
// For floats this is the sum of the magnitudes, without a division: 1, -2, 3 gives 6.
float mean(float a, float b, float c) { return std::fabs(a) + std::fabs(b) + std::fabs(c); }

template <class T>
void mapPixels(size_t count, auto operation, const T* src, auto* dst) {
#pragma GCC unroll 2  // loads the many constants that part the channels only half as often
    for (size_t x = 0; x < count; ++x) dst[x] = operation(src[3 * x], src[3 * x + 1], src[3 * x + 2]);
}

void rootMeanSquares(size_t count, const float* src, float* dst) {
    mapPixels(
        count, [](float a, float b, float c) { return (a * a + b * b + c * c) / 3.0f; }, src, dst);
    squareRoots(dst, dst, count);
}

void rootMeanSquares(size_t count, const uint16_t* src, uint16_t* dst) {
    const auto meanSquare = [](double a, double b, double c) {  // of a sum of 34 bits, rounded once
        return static_cast<float>(a * a + b * b + c * c) / 3.0f;
    };
    // The 16-bit destination cannot hold the float means, so they pass through a small buffer: a
    // row of 600 pixels goes in pieces of 256, 256 and 88.
    constexpr size_t most = 256;
    alignas(16) float piece[most];
    for (size_t done = 0; done < count; done += most) {
        const size_t n = std::min(most, count - done);
        mapPixels(n, meanSquare, src + 3 * done, piece);
        squareRoots(piece, piece, n);
        // roundRow follows the current rounding mode. Declared only here, this covers the rounding
        // alone and ends with each piece, so the means and roots are calculated in the caller's
        // mode.
        const FloatControl nearest(FloatControl::rounding, 0);
        roundRow(piece, n, dst + done);
    }
}

// No root of bytes lies so close to a half that the last digits or the rounding mode could matter.
void rootMeanSquares(size_t count, const uint8_t* src, uint8_t* dst) {
    constexpr float third = 1 / 3.0f;
    // Each step uses 12 bytes but reads 16, so the vector loop needs at least six pixels left, or
    // it would read past the row. Up to five remain for root.
    size_t x = 0;
    // Four pixels from sixteen bytes: the compiler's own way to part the channels takes 1.7 times as long.
    for (; 3 * (count - x) >= 16; x += 4) {
        const __m128i pixels = load<__m128i>(src + 3 * x);
        const __m128i ab =
            _mm_shuffle_epi8(pixels, _mm_setr_epi8(0, -1, 1, -1, 3, -1, 4, -1, 6, -1, 7, -1, 9, -1, 10, -1));
        const __m128i c =
            _mm_shuffle_epi8(pixels, _mm_setr_epi8(2, -1, -1, -1, 5, -1, -1, -1, 8, -1, -1, -1, 11, -1, -1, -1));
        // Each 32-bit lane becomes a * a + b * b + c * c of one pixel, at most 195075, which a
        // float holds exactly.
        const __m128i sums = _mm_add_epi32(_mm_madd_epi16(ab, ab), _mm_madd_epi16(c, c));
        const __m128 roots = _mm_sqrt_ps(_mm_cvtepi32_ps(sums) * third);
        // Adding a half and truncating does not depend on the rounding mode for the conversion:
        // 10, 20, 30 has a root of 21.6 and gives 22. root below must keep the same formula, or
        // the last pixels of a row would differ.
        const __m128i nearest = _mm_cvttps_epi32(roots + 0.5f);
        _mm_storeu_si32(dst + x, _mm_shuffle_epi8(nearest, _mm_set1_epi32(0x0C080400)));
    }
    const auto root = [](int a, int b, int c) {
        return static_cast<uint8_t>(static_cast<int>(std::sqrt((a * a + b * b + c * c) * third) + 0.5f));
    };
    mapPixels(count - x, root, src + 3 * x, dst + x);
}

template <class T>
Status gradientColorToGray(Image<const T> src, Image<T> dst, ImageSize size, int32_t norm) {
    if (Status status =
            firstOf({nonNull(src.data, dst.data), positive(size), holdRow<T>(int64_t{size.width} * 3, src.step),
                     holdRow<T>(size.width, dst.step), wholeElements<T>(src.step, dst.step),
                     failIf(norm < ColorToGrayLargest || norm > ColorToGrayRootMeanSquare, StatusBadArgument)})) {
        return status;
    }
    for (int y = 0; y < size.height; ++y) {
        const T* from = src.row(y);
        T* to = dst.row(y);
        if (norm == ColorToGrayLargest) {
            mapPixels(size.width, largest<T>, from, to);
        } else if (norm == ColorToGrayMean) {
            mapPixels(
                size.width, [](T a, T b, T c) { return mean(a, b, c); }, from, to);
        } else {
            // Takes every norm that is neither of the two above, relying on the range check for
            // the rest.
            rootMeanSquares(size.width, from, to);
        }
    }
    return StatusOk;
}

}  // namespace

#define GRADIENT_COLOR_TO_GRAY(name, T)                                                                            \
    VEMCV_STATUS name(const T* pSrc, int32_t srcStep, T* pDst, int32_t dstStep, ImageSize roiSize, int32_t norm) { \
        return gradientColorToGray<T>({pSrc, srcStep}, {pDst, dstStep}, roiSize, norm);                            \
    }
GRADIENT_COLOR_TO_GRAY(vemiGradientColorToGray_8u_C3C1R, uint8_t)
GRADIENT_COLOR_TO_GRAY(vemiGradientColorToGray_16u_C3C1R, uint16_t)
GRADIENT_COLOR_TO_GRAY(vemiGradientColorToGray_32f_C3C1R, float)
