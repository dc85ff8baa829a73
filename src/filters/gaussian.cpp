// The Gaussian filters: every row is weighted into a ring of float rows, then the ring's rows into the result. The
// order of the float sums is part of the result.
#include <cerrno>
#include <cmath>

#include "core/float_control.h"
#include "filters/pipeline_sizes.h"
#include "filters/row_ring.h"
#include "filters/symmetric_taps.h"

// The specifications' layout is public. Behind the header, at an address that depends on where the caller put the
// record, lie the weights of half the kernel, the centre last.
struct FilterGaussianSpecL {
    // smooth finds the weights again from the address of this header, so an initialised record may
    // only be copied to an address with the same remainder modulo 64. kernelSize is read on every
    // filter call and checked again there.
    int32_t kernelSize, alignment;
    DataTypeCode dataType;
    int32_t unused, fractionBits;
};

// Behind this header lie the whole kernel and, past the prefix, a FilterGaussianSpecL.
struct FilterGaussianSpec {
    // The filters here take the kernel size, data type and border from this header, the first two
    // to find the FilterGaussianSpecL behind it. Their weights come from that record.
    int32_t kernelSize, headerSize;
    DataTypeCode dataType;
    BorderType border;
    int32_t fractionBits;
};

#if defined(__GLIBC__) && defined(__i386__)
asm(".symver exp, exp@GLIBC_2.0");  // the current one gives the same bits, but systems from before 2019 lack it
#endif

namespace {

// Weights, ring rows and the row step go by the cache line, the whole kernel of the prefix by 16
// bytes.
constexpr int cacheLine = 64, tapAlignment = 16;

Status supported(int32_t kernelSize, DataTypeCode type, int32_t channels) {
    const bool known = type == DataType8u || type == DataType16u || type == DataType16s || type == DataType32f;
    return firstOf({oddKernel(kernelSize), failIf(!known, StatusBadDataType),
                    failIf(channels != 1 && channels != 3, StatusBadChannelCount)});
}

// With all four sides in memory the kind does not matter.
Status anyBorder(BorderType border) { return (border & ~0xF) == BorderInMemory ? StatusOk : filterBorder(border); }

// An odd kernel has (kernelSize + 1) / 2 different weights of four bytes. The 128 bytes hold the
// header and the gap up to the next cache line: a kernel of 5 takes 12 + 128 = 140.
int64_t specSize(int64_t kernelSize) { return 4 * ((kernelSize + 1) / 2) + 128; }

// Size queries, initialisation and filters must all get the same number here, as it is the only
// way to the record behind the prefix. A kernel of 5 is rounded up to 8 taps, which gives 32 + 32
// = 64 bytes for floats and 36 + 16 = 52 for the integer types.
int64_t prefixSize(int64_t kernelSize, DataTypeCode type) {
    const int64_t taps = roundUp(kernelSize, 4);
    return type == DataType32f ? 32 + 4 * taps : 36 + 2 * taps;
}

// Bytes from one ring row to the next. Rounding up keeps every row at a multiple of 64, which
// AlignedRows promises the compiler: 100 values take 448 bytes, not 400.
int64_t ringStep(int64_t values) { return roundUp(4 * values, cacheLine); }

// Room for kernelSize ring rows and one extended row. The latter is kernelSize - 1 pixels longer
// than the image, each of at most three floats, hence the 12 bytes per tap; the last term pays for
// aligning the start. Width 100, kernel 5 and one channel give 60 + 6 * 448 + 64 = 2812.
int64_t bufferSize(int64_t width, int64_t kernelSize, int32_t channels) {
    // The limit keeps sizes that are too large anyway from overflowing.
    return 12 * kernelSize + (kernelSize + 1) * std::min<int64_t>(ringStep(width * channels), INT32_MAX) + cacheLine;
}

// What the two pipelines would need for the same work: callers know this size.
int64_t pipelinesSize(ImageSize size, int64_t kernelSize, DataTypeCode type, int32_t channels) {
    const bool isFloat = type == DataType32f;
    const int64_t values = roundUp((kernelSize + size.width) * channels, 8);
    const int64_t rows = kernelSize + std::min<int64_t>(size.height, kernelSize);
    // The column pipeline is asked for 16-bit signed rows where the source has bytes, which makes
    // its share grow with the width; for 16u and 32f it is a constant.
    return 192 + 4 * values * (isFloat ? kernelSize : kernelSize / 2) + (isFloat ? 4 : 2) * values * rows +
           4 * (isFloat ? rows : kernelSize + size.height) + rowPipelineSize(type, channels, kernelSize) +
           columnPipelineSize(type == DataType8u ? DataType16s : type, channels, size.width);
}

// The height of the bell curve before normalisation, exp(-d² / 2σ²): distance 1 and sigma 1 give
// exp(-0.5), about 0.6065. The exponent is calculated in float and only then widened, and
// regrouping it could change the last bits of the weights. Where the divisor underflows to zero,
// the exponent is minus infinity and the result 0.
float bell(int distance, float sigma) {
    if (distance == 0) return 1;  // also where the smallest sigmas leave no divisor
    const float d = static_cast<float>(distance), exponent = -(d * d) / ((sigma + sigma) * sigma);
    return static_cast<float>(std::exp(double{exponent}));
}

// Keeps the caller's x87 settings out of the exponentials, and their underflow out of his errno.
void shielded(auto write) {
    // errno is saved before anything runs and put back last, after the inner block has ended.
    const int error = errno;
    {
        // It has to be a named object: a temporary would be gone before write() is called.
        const X87Control standard;
        write();
    }
    errno = error;
}

// Writes the outer half of the kernel and its centre; weights[i] belongs to the pixels at distance
// radius - i. For kernel 3 and sigma 1 the heights 0.6065 and 1 add up to 2.2131 over the whole
// kernel, so the weights become about 0.2741 and 0.4519.
void writeSpec(int32_t kernelSize, float sigma, DataTypeCode type, FilterGaussianSpecL* pSpec) {
    float* const weights = alignUp<float>(pSpec + 1, cacheLine);
    const int radius = kernelSize / 2;
    float sum = 0;
    for (int i = 0; i < radius; ++i) {
        weights[i] = bell(radius - i, sigma);
        // Each of these weights stands for two taps, one on either side of the centre. The
        // centre's 1 joins the sum only in the scale below.
        sum += weights[i] + weights[i];
    }
    weights[radius] = 1;
    const float scale = 1 / (sum + 1);
    for (int i = 0; i <= radius; ++i) weights[i] *= scale;
    pSpec->kernelSize = kernelSize;
    pSpec->alignment = cacheLine;
    pSpec->dataType = type;
    pSpec->fractionBits = 0;
}

// Writes the whole kernel, as floats or as integers with 12 or 15 fraction bits. Here the sum runs
// from end to end and every tap is divided by it, whereas writeSpec multiplies by a reciprocal, so
// the last bits of the two kernels can differ.
void writePrefix(int32_t kernelSize, float sigma, BorderType border, DataTypeCode type, FilterGaussianSpec* pSpec) {
    const int radius = kernelSize / 2, fractionBits = type == DataType32f ? 0 : type == DataType8u ? 12 : 15;
    void* const taps = alignUp<void>(pSpec + 1, tapAlignment);
    float sum = 0;
    for (int i = -radius; i <= radius; ++i) sum += bell(i, sigma);
    for (int i = 0; i < kernelSize; ++i) {
        const float tap = bell(i - radius, sigma) / sum;
        if (type == DataType32f) {
            static_cast<float*>(taps)[i] = tap;
        } else {
            // Adding a half and cutting off rounds to nearest whatever the rounding mode, as no
            // tap is negative. Each tap is rounded alone, so their sum can miss the power of two:
            // kernel 3 and sigma 1 give 1123, 1851 and 1123 for bytes, 4097 in all. A centre of 1
            // becomes 32768 with 15 bits, which fits uint16_t but not int16_t.
            const double scaled = tap * static_cast<float>(1 << fractionBits);
            static_cast<uint16_t*>(taps)[i] = static_cast<uint16_t>(static_cast<int>(scaled + 0.5));
        }
    }
    *pSpec = {kernelSize, sizeof *pSpec, type, border, fractionBits};
}

// Five taps on 16-bit rows: next to a border that is not in memory the products are added in orders of their own.
// `row` is the first pixel of the extended row.
void reorderRowEnds(const float* row, const Axis& x, const float* weights, float* dst) {
    // Makes output i anew from the same three products. Only the order of the two additions
    // differs, which can change the last bit of a float.
    const auto add = [&](int i, bool nearPairFirst) {
        const float far = (row[i - 2] + row[i + 2]) * weights[0], near = (row[i - 1] + row[i + 1]) * weights[1],
                    centre = row[i] * weights[2];
        dst[i] = nearPairFirst ? (centre + near) + far : (centre + far) + near;
    };
    // With a constant border the outermost output on either side adds the far pair first and its
    // neighbour the near pair. With the other kinds both outputs on the left add the near pair
    // first, the second last on the right the far pair, and the last one stays as filterRow made
    // it.
    const bool constant = x.kind == BorderConstant;
    if (x.begin == 0) {
        add(0, !constant);
        add(1, true);
    }
    if (x.end == x.size) {
        add(x.size - 2, constant);
        if (constant) add(x.size - 1, false);
    }
}

// Relies on the checks made by filter: the kernel size is odd, the image is not empty, and
// pBorderValue may be null only where the border needs no value.
template <int channels, class T>
void smooth(Image<const T> src, Image<T> dst, ImageSize size, BorderType border, const T* pBorderValue,
            const FilterGaussianSpecL* pSpec, uint8_t* pBuffer) {
    const int radius = pSpec->kernelSize / 2, values = size.width * channels;
    // The same calculation as in writeSpec; the two must change together.
    const float* const weights = alignUp<const float>(pSpec + 1, cacheLine);
    const Axis x = rowAxis(size.width, radius, radius, border), y = columnAxis(size.height, radius, radius, border);

    const size_t step = ringStep(values);
    char* const rows = alignUp<char>(pBuffer, cacheLine);
    // The buffer has no room for both an extended row and the window; they are needed in turn.
    float* const extended = reinterpret_cast<float*>(rows + pSpec->kernelSize * step);
    // Each extended row overwrites these pointers, so they must be set again after the last row is
    // filtered and before filterColumns reads them.
    const float** const window = reinterpret_cast<const float**>(extended);

    // Smooths source row i into a ring row. The copy it works on has radius more pixels at either
    // end, from the image's surroundings or made up according to the border: 104 pixels for width
    // 100 and kernel 5.
    const auto filterRow = [&](int i, float* row) {
        const auto filterExtended = [&](auto* pixels) {
            extendRow<T, channels>(src.row(i), x, -radius, size.width + radius, pBorderValue, pixels);
            addSymmetric(RowTaps{pixels, channels}, radius, weights, row, values);
        };
        // Few bytes are faster added before they become floats, many after.
        if (sizeof(T) == 1 && radius <= fewPairs) {
            filterExtended(reinterpret_cast<uint8_t*>(extended));
        } else {
            filterExtended(extended);
        }
        // 16-bit pixels never take the byte path above, so `extended` holds floats here. A width
        // of at least 4 keeps the two outputs on the left apart from the two on the right.
        if (channels == 1 && sizeof(T) == 2 && radius == 2 && size.width >= 4)
            reorderRowEnds(extended + radius, x, weights, row);
    };
    // A row of nothing but the border value needs no smoothing, as the weights add up to 1 but for
    // rounding. It is stored as floats like any other ring row.
    const auto constantRow = [&](float* row) {
        for (int i = 0; i < values; i += channels) std::copy_n(pBorderValue, channels, row + i);
    };
    // Weights the ring rows around result row i; only here do the floats become pixels of type T.
    const auto filterColumns = [&](const float* const* taps, int i) {
        addSymmetric(AlignedRows<float>{taps}, radius, weights, dst.row(i), values);
    };
    RowRing<float>{rows, step, window, radius, radius}.run(size.height, y, filterRow, constantRow, filterColumns);
}

template <int channels, class T>
Status filter(const T* pSrc, int32_t srcStep, T* pDst, int32_t dstStep, ImageSize size, BorderType border,
              const T* pBorderValue, const FilterGaussianSpecL* pSpec, uint8_t* pBuffer) {
    // The low four bits are the kind of border, the flags for sides in memory lie above. A
    // constant border needs its value as soon as one side is not in memory.
    const bool needsValue = (border & 0xF) == BorderConstant && (border & BorderInMemory) != BorderInMemory;
    // All entries of the list are evaluated before firstOf is called, so none of them may read
    // through a pointer. That is why the kernel size is checked in a statement of its own.
    if (Status status =
            firstOf({nonNull(pSrc, pDst, pBuffer, pSpec), holdRow<T>(int64_t{size.width} * channels, srcStep, dstStep),
                     positive(size), wholeElements<T>(srcStep, dstStep), anyBorder(border),
                     needsValue ? nonNull(pBorderValue) : StatusOk})) {
        return status;
    }
    if (Status status = oddKernel(pSpec->kernelSize)) return status;
    smooth<channels>(Image{pSrc, srcStep}, Image{pDst, dstStep}, size, border, needsValue ? pBorderValue : nullptr,
                     pSpec, pBuffer);
    return StatusOk;
}

// The variant for records with a prefix. It checks only what must hold before the inner record can
// be located, and what has to be reported ahead of a bad kernel size; the other overload then
// checks everything else.
template <int channels, class T>
Status filter(const T* pSrc, int32_t srcStep, T* pDst, int32_t dstStep, ImageSize size, BorderType border,
              const T* pBorderValue, const FilterGaussianSpec* pSpec, uint8_t* pBuffer) {
    if (Status status = firstOf(
            {nonNull(pSrc, pDst, pSpec, pBuffer), failIf(srcStep < 1 || dstStep < 1, StatusBadStep), positive(size)})) {
        return status;
    }
    if (Status status = oddKernel(pSpec->kernelSize)) return status;
    // Data type and kernel size come from the record, not from T, since they decided the distance
    // when it was initialised.
    const auto* const rest =
        advance(reinterpret_cast<const FilterGaussianSpecL*>(pSpec), prefixSize(pSpec->kernelSize, pSpec->dataType));
    return filter<channels>(pSrc, srcStep, pDst, dstStep, size, border, pBorderValue, rest, pBuffer);
}

// Callers have checked both pointers. If the size does not fit, pInitBufferSize is left as it was.
Status storeSpecSize(int64_t size, int32_t* pSpecSize, int32_t* pInitBufferSize) {
    if (Status status = storeSize(size, pSpecSize)) return status;
    *pInitBufferSize = 64;  // callers know this size; the initialisation needs none
    return StatusOk;
}

// The border comes as a finished status because the two initialisations accept different kinds.
// Writing !(sigma > 0) also turns away a NaN, which sigma <= 0 would let through.
Status initialisable(ImageSize size, int32_t kernelSize, float sigma, Status border, DataTypeCode type,
                     int32_t channels) {
    return firstOf(
        {positive(size), supported(kernelSize, type, channels), failIf(!(sigma > 0), StatusBadArgument), border});
}

}  // namespace

VEMCV_STATUS vemiFilterGaussianGetSpecSize_L(int32_t kernelSize, int32_t dataType, int32_t numChannels,
                                             int32_t* pSpecSize, int32_t* pInitBufferSize) {
    if (Status status = firstOf({nonNull(pInitBufferSize, pSpecSize), supported(kernelSize, dataType, numChannels)})) {
        return status;
    }
    return storeSpecSize(specSize(kernelSize), pSpecSize, pInitBufferSize);
}

// Prefix and inner record together: a kernel of 5 takes 52 + 140 = 192 bytes for 8u and 64 + 140 =
// 204 for 32f.
VEMCV_STATUS vemiFilterGaussianGetSpecSize(int32_t kernelSize, int32_t dataType, int32_t numChannels,
                                           int32_t* pSpecSize, int32_t* pInitBufferSize) {
    if (Status status = firstOf({nonNull(pInitBufferSize, pSpecSize), supported(kernelSize, dataType, numChannels)})) {
        return status;
    }
    return storeSpecSize(prefixSize(kernelSize, dataType) + specSize(kernelSize), pSpecSize, pInitBufferSize);
}

// Height and border are checked but do not count, as the ring holds no more rows than the kernel
// has taps.
VEMCV_STATUS vemiFilterGaussianGetBufferSize_L(ImageSize roiSize, int32_t kernelSize, int32_t dataType,
                                               int32_t borderType, int32_t numChannels, int32_t* pBufferSize) {
    if (Status status = firstOf({nonNull(pBufferSize), positive(roiSize), supported(kernelSize, dataType, numChannels),
                                 anyBorder(borderType)})) {
        return status;
    }
    return storeSize(bufferSize(roiSize.width, kernelSize, numChannels), pBufferSize);
}

VEMCV_STATUS vemiFilterGaussianGetBufferSize(ImageSize roiSize, int32_t kernelSize, int32_t dataType,
                                             int32_t numChannels, int32_t* pSpecSize, int32_t* pBufferSize) {
    if (Status status = firstOf(
            {nonNull(pBufferSize, pSpecSize), positive(roiSize), supported(kernelSize, dataType, numChannels)})) {
        return status;
    }
    int64_t size = bufferSize(roiSize.width, kernelSize, numChannels);
    // The condition keeps huge widths and kernels away from pipelinesSize, whose products could
    // overflow even 64 bits. For 100 x 50 bytes, one channel and kernel 5, the pipelines' 5136
    // bytes win over 2812.
    if (size <= INT32_MAX) size = std::max(size, pipelinesSize(roiSize, kernelSize, dataType, numChannels));
    if (Status status = storeSize(size, pBufferSize)) return status;
    return storeSize(prefixSize(kernelSize, dataType) + specSize(kernelSize), pSpecSize);  // always the smaller one
}

// Image size, channels and border are checked but not stored, so one record serves images of any
// size. pBuffer must not be null although nothing is written to it.
VEMCV_STATUS vemiFilterGaussianInit_L(ImageSize roiSize, int32_t kernelSize, float sigma, int32_t borderType,
                                      int32_t dataType, int32_t numChannels, FilterGaussianSpecL* pSpec,
                                      uint8_t* pBuffer) {
    if (Status status =
            firstOf({nonNull(pSpec, pBuffer),
                     initialisable(roiSize, kernelSize, sigma, anyBorder(borderType), dataType, numChannels)})) {
        return status;
    }
    shielded([=] { writeSpec(kernelSize, sigma, dataType, pSpec); });
    return StatusOk;
}

// Unlike the _L variant this one stores the border, for the functions with Border in their name;
// the others are given one with each call.
VEMCV_STATUS vemiFilterGaussianInit(ImageSize roiSize, int32_t kernelSize, float sigma, int32_t borderType,
                                    int32_t dataType, int32_t numChannels, FilterGaussianSpec* pSpec,
                                    uint8_t* pBuffer) {
    if (Status status =
            firstOf({nonNull(pSpec, pBuffer),
                     initialisable(roiSize, kernelSize, sigma, filterBorder(borderType), dataType, numChannels)})) {
        return status;
    }
    shielded([=] {
        writePrefix(kernelSize, sigma, borderType, dataType, pSpec);
        // The distance must be the one that filter calculates from the stored kernel size and data
        // type.
        writeSpec(kernelSize, sigma, dataType,
                  advance(reinterpret_cast<FilterGaussianSpecL*>(pSpec), prefixSize(kernelSize, dataType)));
    });
    return StatusOk;
}

// Three entry points per pixel format; the type of pSpec selects the overload of filter. The
// Border variant has to test pSpec itself, because it reads the border from it before filter can
// check anything.
#define GAUSSIAN(name, T, channels, borderParameter, borderPointer)                                                   \
    VEMCV_STATUS vemiFilterGaussian_##name##_L(const T* pSrc, int32_t srcStep, T* pDst, int32_t dstStep,              \
                                               ImageSize roiSize, int32_t borderType, const T* pBorderValue,          \
                                               const FilterGaussianSpecL* pSpec, uint8_t* pBuffer) {                  \
        return filter<channels>(pSrc, srcStep, pDst, dstStep, roiSize, borderType, pBorderValue, pSpec, pBuffer);     \
    }                                                                                                                 \
    VEMCV_STATUS vemiFilterGaussian_##name(const T* pSrc, int32_t srcStep, T* pDst, int32_t dstStep,                  \
                                           ImageSize roiSize, int32_t borderType, const T* pBorderValue,              \
                                           const FilterGaussianSpec* pSpec, uint8_t* pBuffer) {                       \
        return filter<channels>(pSrc, srcStep, pDst, dstStep, roiSize, borderType, pBorderValue, pSpec, pBuffer);     \
    }                                                                                                                 \
    VEMCV_STATUS vemiFilterGaussianBorder_##name(const T* pSrc, int32_t srcStep, T* pDst, int32_t dstStep,            \
                                                 ImageSize roiSize, borderParameter, const FilterGaussianSpec* pSpec, \
                                                 uint8_t* pBuffer) {                                                  \
        if (!pSpec) return StatusNullPointer;                                                                         \
        return filter<channels>(pSrc, srcStep, pDst, dstStep, roiSize, pSpec->border, borderPointer, pSpec, pBuffer); \
    }
// One channel takes its border value by value and passes the parameter's address, which is valid
// until the call returns; three channels take a pointer.
#define GAUSSIANS(type, T)                                  \
    GAUSSIAN(type##_C1R, T, 1, T borderValue, &borderValue) \
    GAUSSIAN(type##_C3R, T, 3, const T* pBorderValue, pBorderValue)

// Each line defines six functions, three for one channel and three for three.
GAUSSIANS(8u, uint8_t)
GAUSSIANS(16u, uint16_t)
GAUSSIANS(16s, int16_t)
GAUSSIANS(32f, float)
