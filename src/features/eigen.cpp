/*
 * Computes for each pixel the eigenvalues of the 2x2 covariance matrix of the gradient around it,
 * either the smaller one alone or both with their vectors. The functions that EIGEN generates lead
 * into eigen(), which checks its arguments, fills three planes with products of derivatives,
 * smooths them and turns them row by row into results through the static row() of its Result type.
 * Intermediate planes live in the caller's buffer, so bufferSize() has to agree with the layout
 * that CovariancePlanes makes. Filling must come before smoothing, as both use the same scratch
 * memory.
 */
#include <cfloat>
#include <cmath>

#include "core/float_control.h"
#include "features/derivative.h"

namespace {

Status knownWindow(int window) { return failIf(window != 3 && window != 5, StatusBadSize); }

// Scharr is accepted with aperture 3 alone, the Sobel kernels with 3 or 5. An unknown kernel is
// reported before the aperture is looked at.
Status knownKernel(EigenKernelType kernel, int aperture) {
    if (kernel != EigenKernelSobelLeftward && kernel != EigenKernelScharr && kernel != EigenKernelSobel) {
        return StatusBadArgument;
    }
    return kernel == EigenKernelScharr ? failIf(aperture != 3, StatusBadSize) : knownWindow(aperture);
}

// The covariance of the gradient in three planes. The smoothing works in place, in `work`.
struct CovariancePlanes {
    Image<float> xx, xy, yy;
    uint8_t* work;

    CovariancePlanes(uint8_t* buffer, ImageSize size) {
        // Rows are padded to 16 floats, so that each row keeps the 64-byte alignment of the first:
        // a width of 20 gives 32 floats, or 128 bytes.
        const int step = roundUp(size.width, 16) * sizeof(float);
        float* const start = alignUp<float>(buffer, 64);
        xx = {start, step};
        // A plane starts where the row after the last of the one before would be; `work` follows
        // the third in the same way.
        xy = {xx.row(size.height), step};
        yy = {xy.row(size.height), step};
        work = reinterpret_cast<uint8_t*>(yy.row(size.height));
    }

    // `work` holds one row of dx, one of dy and then the scratch memory of derivatives(). The step
    // of 0 puts each new row of derivatives on top of the last, so the callback has to use up row
    // y at once.
    template <class Mask, class Src>
    void fill(Image<const Src> src, ImageSize size, BorderType border, Src value) const {
        using Derivative = std::conditional_t<std::is_same_v<Src, float>, float, int16_t>;
        Derivative *const dx = reinterpret_cast<Derivative*>(work), *const dy = dx + size.width;
        derivatives<Mask>(src, size, border, value, Image<Derivative>{dx, 0}, Image<Derivative>{dy, 0}, dy + size.width,
                          [&](int y) {
                              const auto product = [](float a, float b) { return a * b; };
                              mapRow(size.width, product, xx.row(y), dx, dx);
                              mapRow(size.width, product, yy.row(y), dy, dy);
                              mapRow(size.width, product, xy.row(y), dx, dy);
                          });
    }

    void smooth(ImageSize size, int window, BorderType border, float value) const {
        // This overwrites the derivative rows that fill() left in `work`, which are used up by
        // now. The factor 11 writes the window's digit twice: 33 or 55.
        for (Image<float> plane : {xx, xy, yy}) {
            vemiFilterLowpassBorder_32f_C1R(plane.data, plane.step, plane.data, plane.step, size, 11 * window, border,
                                            value, work);
        }
    }
};

// Solves the characteristic equation of the matrix (a b; b c) for its smaller root. Eigenvalues
// grow in proportion to the matrix, so the scale can wait until the end: a = 5, b = 2, c = 2 gives
// (7 - sqrt(9 + 16)) * 0.5 = 1 at scale 1. The unnamed parameter takes the sign that only the
// vectors need, as eigen() calls both Result types alike.
struct SmallerValue {
    static constexpr int floats = 1;

    static void row(const float* xx, const float* xy, const float* yy, int width, float scale, float, float* dst) {
        const auto formula = [half = scale * 0.5f](float a, float b, float c) {
            return (a + c - std::sqrt((a - c) * (a - c) + b * b * 4)) * half;
        };
        mapRow(width, formula, dst, xx, xy, yy);
    }
};

// Works through blocks of up to 64 pixels: first into one array for each component, then
// interleaved to six floats a pixel.
struct ValuesAndVectors {
    static constexpr int floats = 6;  // the larger value, the smaller one, the vector of each

    static void row(const float* xx, const float* xy, const float* yy, int width, float scale, float sign, float* dst) {
        constexpr int block = 64;
        float results[floats][block];
        for (int x = 0; x < width; x += block) {
            const int count = std::min(block, width - x);
            for (int i = 0; i < count; ++i) {
                // The scale has to come first here, as the tests against `tiny` compare values
                // with a product of values and so depend on it.
                const float a = xx[x + i] * scale, b = xy[x + i] * scale, c = yy[x + i] * scale;
                const float root = std::sqrt(4 * b * b + (a - c) * (a - c));
                const float larger = (a + c + root) * 0.5f, smaller = (a + c - root) * 0.5f;

                const float tiny = std::max(a, c) * 0.001f;
                // `line` marks a nearly singular matrix, with the smaller diagonal element or the
                // determinant below a thousandth of the larger diagonal element; all six results
                // become 0. `axes` marks a nearly diagonal one, whose vectors are the axes.
                const int line = (tiny > std::min(a, c)) | (tiny > a * c - b * b), axes = tiny > std::abs(b);
                const auto vector = [=](float value, float axisX, float axisY) {
                    // (b, value - a) solves the first row of the eigenvector equation. For a = 5,
                    // b = 2, c = 2 and the value 6 it is (2, 1), or (0.894, 0.447) at length 1; a
                    // sign of -1 mirrors x. FLT_EPSILON keeps the divisor above 0 where u and v
                    // both vanish.
                    const float u = value - a, v = b * sign;
                    const float factor = 1 / std::max(FLT_EPSILON, std::sqrt(u * u + v * v));
                    const float x = axes ? axisX : v * factor, y = axes ? axisY : u * factor;
                    return std::pair(line ? 0 : x, line ? 0 : y);
                };
                // With a = 4, b = 0, c = 1 the larger value is a itself, so u and v would both be
                // 0. The axes give (1, 0) for it and (0, 1) for the smaller one. If a equals c,
                // the larger value gets the y axis.
                const float alongX = a > c ? 1 : 0, alongY = a > c ? 0 : 1;
                const auto [x1, y1] = vector(larger, alongX, alongY);
                const auto [x2, y2] = vector(smaller, alongY, alongX);
                results[0][i] = line ? 0 : larger;
                results[1][i] = line ? 0 : smaller;
                results[2][i] = x1;
                results[3][i] = y1;
                results[4][i] = x2;
                results[5][i] = y2;
            }
            for (int i = 0; i < count; ++i) {
                for (const auto& result : results) *dst++ = result[i];
            }
        }
    }
};

template <class Result, class Src>
Status eigen(const Src* pSrc, int32_t srcStep, float* pDst, int32_t dstStep, ImageSize size, EigenKernelType kernel,
             int aperture, int window, BorderType border, Src value, uint8_t* pBuffer) {
    if (Status status = firstOf({nonNull(pSrc, pDst, pBuffer), positive(size), holdRow<Src>(size.width, srcStep),
                                 holdRow<float>(int64_t{size.width} * Result::floats, dstStep),
                                 wholeElements<Src>(srcStep), wholeElements<float>(dstStep),
                                 knownKernel(kernel, aperture), knownWindow(window), filterBorder(border)})) {
        return status;
    }
    const NoTraps scope;  // flat areas divide by 0 in values that are not used
    const CovariancePlanes covariance(pBuffer, size);
    // The argument is an empty object that only carries the mask's type into the choice of an
    // instantiation.
    const auto sobel = [=]<class Mask>(Mask) {
        return kernel == EigenKernelSobelLeftward ? &CovariancePlanes::fill<Leftward<Mask>, Src>
                                                  : &CovariancePlanes::fill<Mask, Src>;
    };
    const auto fill = kernel == EigenKernelScharr ? &CovariancePlanes::fill<Scharr3, Src>
                      : aperture == 3             ? sobel(Sobel3())
                                                  : sobel(Sobel5());
    (covariance.*fill)({pSrc, srcStep}, size, border, value);
    // The planes have no pixels beyond their edges, so a border in memory, which only the source
    // can have, becomes a mirrored one. Of other types the low four bits are passed on.
    covariance.smooth(size, window, border == BorderInMemory ? BorderMirror : border & 0xF, value);

    // Aperture 3 divides by 255 << 4 = 4080, aperture 5 by 255 << 8 = 65280.
    const float scale = 1.0f / (255 << (2 * aperture - 2)) * (kernel == EigenKernelScharr ? 0.6125f : 1);
    const Image<float> dst{pDst, dstStep};
    for (int y = 0; y < size.height; ++y) {
        Result::row(covariance.xx.row(y), covariance.xy.row(y), covariance.yy.row(y), size.width, scale,
                    kernel == EigenKernelScharr ? 1 : -1, dst.row(y));
    }
    return StatusOk;
}

Status bufferSize(ImageSize size, int aperture, int window, DataTypeCode source, int32_t* pSize) {
    if (Status status = firstOf({nonNull(pSize), positive(size), knownWindow(aperture), knownWindow(window)})) {
        return status;
    }
    int32_t smoothing;
    if (Status status = vemiFilterLowpassGetBufferSize_32f_C1R(size, 11 * window, &smoothing)) return status;
    // The planes take 12 bytes a pixel. The other 4, or 8 for floats, cover the rows of dx and dy
    // even if the image is one row high. Smoothing and derivatives run one after the other, so the
    // larger need is enough.
    const int64_t pixels = roundUp(size.width, 16) * size.height;
    return storeSize(pixels * (source == DataType8u ? 16 : 20) + 224 +
                         std::max<int64_t>(smoothing, derivativeBufferSize(size, aperture / 2, source)),
                     pSize);
}

}  // namespace

// The variant without a border names Src explicitly, since the literal 0 would otherwise be
// deduced as an int and clash with the type of pSrc.
#define EIGEN(name, Result, types, Src)                                                                              \
    VEMCV_STATUS vemi##name##Border_##types##_C1R(                                                                   \
        const Src* pSrc, int32_t srcStep, float* pDst, int32_t dstStep, ImageSize roiSize, int32_t kernType,         \
        int32_t apertureSize, int32_t avgWindow, int32_t borderType, Src borderValue, uint8_t* pBuffer) {            \
        return eigen<Result>(pSrc, srcStep, pDst, dstStep, roiSize, kernType, apertureSize, avgWindow, borderType,   \
                             borderValue, pBuffer);                                                                  \
    }                                                                                                                \
    VEMCV_STATUS vemi##name##_##types##_C1R(const Src* pSrc, int32_t srcStep, float* pDst, int32_t dstStep,          \
                                            ImageSize roiSize, int32_t kernType, int32_t apertureSize,               \
                                            int32_t avgWindow, uint8_t* pBuffer) {                                   \
        return eigen<Result, Src>(pSrc, srcStep, pDst, dstStep, roiSize, kernType, apertureSize, avgWindow,          \
                                  BorderReplicate, 0, pBuffer);                                                      \
    }                                                                                                                \
    VEMCV_STATUS vemi##name##GetBufferSize_##types##_C1R(ImageSize roiSize, int32_t apertureSize, int32_t avgWindow, \
                                                         int32_t* pBufferSize) {                                     \
        return bufferSize(roiSize, apertureSize, avgWindow, typeOf<Src>, pBufferSize);                               \
    }

EIGEN(EigenValsVecs, ValuesAndVectors, 32f, float)
EIGEN(EigenValsVecs, ValuesAndVectors, 8u32f, uint8_t)
EIGEN(MinEigenVal, SmallerValue, 32f, float)
EIGEN(MinEigenVal, SmallerValue, 8u32f, uint8_t)
