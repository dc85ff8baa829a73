// Filters down the columns of rows that the caller gives as an array of pointers. Channels never mix, so a row of three
// is just a longer row.
#include <smmintrin.h>

#include <iterator>
#include <numeric>

#include "core/lanes.h"
#include "core/operand.h"
#include "filters/eight_floats.h"
#include "filters/pipeline_sizes.h"
#include "filters/reduced_precision.h"

namespace {

using Floats = Lanes<float>;
using Doubles = Lanes<double>;
using Integers = Lanes<int32_t>;
using Words = Lanes<uint16_t>;

// Reads just 8 bytes, that is four 16-bit pixels, from any alignment.
__m128i loadHalf(const void* p) { return _mm_loadl_epi64(static_cast<const __m128i*>(p)); }

// Sums groups of `count` vectors of columns in the order of the taps, as long as whole groups fit before `end`; the
// sums stay in registers over all rows. product(row, tap, i) is vector i of the row times the tap.
template <int count, class T>
size_t sumGroups(const T* const* rows, size_t x, size_t end, const T* kernel, int taps, auto product, auto finish) {
    using Vector = decltype(product(rows[0], kernel[0], 0));
    // The lanes are counted in the vector that product returns, not in T: four vectors of four
    // floats make 16 columns even when the pixels are shorts, and four of two doubles make 8.
    constexpr size_t columns = count * sizeof(Vector) / sizeof(Vector{}[0]);
    for (; x + columns <= end; x += columns) {
        Vector sums[count];
        // Starts from the first product rather than from zero, so at least one tap is required;
        // filterColumns checks that.
        for (int i = 0; i < count; ++i) sums[i] = product(rows[0] + x, kernel[0], i);
#pragma GCC unroll 2
        for (int j = 1; j < taps; ++j) {
            for (int i = 0; i < count; ++i) sums[i] += product(rows[j] + x, kernel[j], i);
        }
        finish(x, sums);
    }
    // The first column not yet done, from which the next narrower pass or the loop over single
    // columns goes on.
    return x;
}

// Sums a single column in tap order. The type that product returns is the type of the sum, so the
// caller decides between float, double and wrapping unsigned arithmetic.
template <class T>
auto sumColumn(const T* const* rows, size_t x, const T* kernel, int taps, auto product) {
    auto sum = product(rows[0][x], kernel[0]);
    for (int j = 1; j < taps; ++j) sum += product(rows[j][x], kernel[j]);
    return sum;
}

// A base of the filters, so it is filled before their own member initialisers, such as 1.0f /
// divisor, read it. The kernel is only pointed to and must outlive the filter.
template <class T>
struct Arguments {
    const T* kernel;
    int taps, divisor, height;
};

// The kinds of filter. Each makes destination row y from the rows under the kernel. Where it adds floats, the order is
// fixed: it decides the last bit.

struct Filter32f : Arguments<float> {
    void operator()(const float* const* rows, float* dst, size_t width, int) const {
        if (taps == 3) return filter3(rows, dst, width);
        if (taps == 5) return filter5(rows, dst, width);
        const auto product = [](const float* row, float k, int i) { return k * Floats(_mm_loadu_ps(row + 4 * i)); };
        const auto finish = [dst](size_t x, const auto& sums) {
            for (size_t i = 0; i < std::size(sums); ++i) _mm_storeu_ps(dst + x + 4 * i, sums[i]);
        };
        // Seven taps do whole eights here. Fewer than eight columns then remain, too few for the
        // groups below, so they go straight to the single columns.
        size_t x = taps == 7 ? filter7(rows, dst, width & ~7) : 0;
        x = sumGroups<4>(rows, x, width, kernel, taps, product, finish);
        x = sumGroups<2>(rows, x, width, kernel, taps, product, finish);
        for (; x < width; ++x) {
            // Single columns add whole eights of taps upwards and the rest from the last tap down.
            // With 11 taps the order is 0 to 7, then 10, 9, 8; with 7 taps it is 6 down to 0.
            const int ascending = taps & ~7;
            float sum = 0;
            for (int j = 0; j < ascending; ++j) sum += kernel[j] * rows[j][x];
            for (int j = taps; j-- > ascending;) sum += kernel[j] * rows[j][x];
            dst[x] = sum;
        }
    }

    void filter3(const float* const* rows, float* dst, size_t width) const {
        const float k0 = kernel[0], k1 = kernel[1], k2 = kernel[2];
        const auto filter = [&](auto formula) { makeOutputs(FewTaps<3, float>(rows), 0, width, dst, formula); };
        // Equal outer taps share one multiplication, with their rows added first. This rounds
        // differently from the general formula below, so the test affects results and not just
        // speed.
        if (k0 == k2) return filter([=](auto p) { return p[1] * k1 + (p[0] + p[2]) * k0; });
        filter([=](auto p) { return (p[0] * k0 + p[1] * k1) + p[2] * k2; });
    }

    // Not inlined, since only then do all taps stay in registers.
    [[gnu::noinline]] void filter5(const float* const* rows, float* dst, size_t width) const {
        const float k0 = kernel[0], k1 = kernel[1], k2 = kernel[2], k3 = kernel[3], k4 = kernel[4];
        // Takes two formulas, because columns in whole fours and the last one to three add in
        // different orders. At width 10, columns 0 to 7 use the first and 8 and 9 the second.
        const auto filter = [&](auto fours, auto rest) {
            makeOutputs(FewTaps<5, float>(rows), 0, width & ~3, dst, fours);
            makeOutputs(FewTaps<5, float>(rows), width & ~3, width, dst, rest);
        };
        // Both pairs must match; a kernel with only its outer taps equal takes the general
        // formulas.
        if (k0 == k4 && k1 == k3) {
            return filter([=](auto p) { return (p[1] + p[3]) * k1 + (p[2] * k2 + (p[0] + p[4]) * k0); },
                          [=](auto p) { return (p[2] * k2 + (p[1] + p[3]) * k1) + (p[0] + p[4]) * k0; });
        }
        filter([=](auto p) { return (p[2] * k2 + p[3] * k3) + (p[4] * k4 + (p[0] * k0 + p[1] * k1)); },
               [=](auto p) { return p[0] * k0 + p[1] * k1 + p[2] * k2 + p[3] * k3 + p[4] * k4; });
    }

    size_t filter7(const float* const* rows, float* dst, size_t end) const {
        // The copy is captured by value. Read through the kernel pointer, the taps might have to
        // be loaded again after each store, since dst is float as well and could overlap them.
        float k[7];
        std::copy_n(kernel, 7, k);
        makeOutputs(FewTaps<7, float>(rows), 0, end, dst, [=](auto p) {
            auto sum = p[0] * k[0];
            // Adds strictly in tap order, unlike the single columns in operator(), which take
            // seven taps from the last to the first.
            for (int j = 1; j < 7; ++j) sum = sum + p[j] * k[j];
            return sum;
        });
        return end;
    }
};

template <class D>
struct Filter16s : Arguments<int16_t> {
    // Each tap is multiplied by this before it meets a pixel, so the sums are already divided: tap
    // 3 with divisor 8 becomes 0.375, and a pixel of 10 adds 3.75.
    float scale = 1.0f / divisor;

    void operator()(const int16_t* const* rows, D* dst, size_t width, int y) const {
        size_t x = 0;
        // Destination row 0 takes the general sum even for a symmetric kernel. The pairing adds in
        // another order, so dropping the test on y could change the rounding in that row.
        if (taps == 3 && kernel[0] == kernel[2] && y > 0) x = filterPaired3(rows, dst, width & ~7);
        if (taps == 5) x = filter5(rows, dst, width);
        x = sumGroups<4>(
            rows, x, width, kernel, taps,
            [this](const int16_t* row, int16_t k, int i) {
                // k * scale is formed first, as in the single columns below. Multiplying the pixel
                // by k first would round differently.
                return k * scale * Floats(_mm_cvtepi32_ps(_mm_cvtepi16_epi32(loadHalf(row + 4 * i))));
            },
            [dst](size_t x, const Floats(&sums)[4]) {
                storeEight(dst + x, roundedWords<int16_t>(sums[0], sums[1]));
                storeEight(dst + x + 8, roundedWords<int16_t>(sums[2], sums[3]));
            });
        for (; x < width; ++x) {
            dst[x] = rounded<D>(sumColumn(rows, x, kernel, taps, [this](int p, int k) { return k * scale * p; }));
        }
    }

    // Expects a symmetric kernel: the third tap is never read. The caller passes a multiple of
    // eight as end, and the columns after it are left to the general code.
    size_t filterPaired3(const int16_t* const* rows, D* dst, size_t end) const {
        const float outer = kernel[0] * scale, centre = kernel[1] * scale;
        makeOutputs(FewTaps<3, int16_t>(rows), 0, end, dst,
                    [=](auto p) { return rounded<D>(p[1] * centre + (p[0] + p[2]) * outer); });
        return end;
    }

    size_t filter5(const int16_t* const* rows, D* dst, size_t end) const {
        const float k0 = kernel[0] * scale, k1 = kernel[1] * scale, k2 = kernel[2] * scale, k3 = kernel[3] * scale,
                    k4 = kernel[4] * scale;
        makeOutputs(FewTaps<5, int16_t>(rows), 0, end, dst, [=](auto p) {
            // Row 4 joins rows 0 and 1 before the sum of rows 2 and 3 is added. Every column is
            // done this way, so nothing remains for the caller.
            return rounded<D>(((p[0] * k0 + p[1] * k1) + p[4] * k4) + (p[2] * k2 + p[3] * k3));
        });
        return end;
    }
};

// The sums are exact: in 32 bits while the taps allow it, else in double.
struct Filter16u : Arguments<uint16_t> {
    float scale = 1.0f / divisor;
    // The int64_t start value makes the whole addition 64 bits wide, so many large taps cannot
    // overflow it.
    int64_t weight = std::accumulate(kernel, kernel + taps, int64_t{0});

    void operator()(const uint16_t* const* rows, uint16_t* dst, size_t width, int) const {
        size_t x = 0;
        // At this limit the largest sum is 65535 * 32768 = 2147450880, just below 2^31. It also
        // keeps each tap at 32768 or less, so its negative fits a signed 16-bit factor.
        if (weight <= 32768) {
            x = sumIntegers<2>(rows, x, width, dst);
            x = sumIntegers<1>(rows, x, width, dst);
        } else {
            x = sumDoubles(rows, dst, width);
        }
        for (; x < width; ++x) {
            // The double holds the sum exactly and is rounded to float once, before scaling, just
            // as the vector paths do.
            const double sum = sumColumn(rows, x, kernel, taps, [](double p, double k) { return k * p; });
            dst[x] = rounded<uint16_t>(static_cast<float>(sum) * scale);
        }
    }

    // Two rows at a time. The processor multiplies signed numbers, so the factors are -tap and 32767 - pixel, and the
    // sums begin with what that takes away.
    template <int eights>
    size_t sumIntegers(const uint16_t* const* rows, size_t x, size_t width, uint16_t* dst) const {
        const __m128i highest = _mm_set1_epi16(INT16_MAX);
        // Flipping the low 15 bits gives 32767 - pixel as a signed number over the whole range: 0
        // becomes 32767, 32768 becomes -1 and 65535 becomes -32768.
        const auto belowHighest = [&](const uint16_t* row, int i) {
            __m128i pixels = loadShorts(row + x + 8 * i);
            asm("pxor %1, %0" : "+x"(pixels) : "m"(highest));  // in a register it would displace a sum
            return pixels;
        };
        for (; x + 8 * eights <= width; x += 8 * eights) {
            Integers low[eights], high[eights];
            // Each tap contributes tap * 32767 in advance. For tap 2 and pixel 100, 65534 + (-2 *
            // 32667) = 200, the product wanted.
            for (int i = 0; i < eights; ++i) low[i] = high[i] = Integers{} + static_cast<int>(INT16_MAX * weight);
            const auto add = [&](const uint16_t* row, const uint16_t* next, __m128i pair) {
                // Negates both taps and repeats the pair in all four places. A tap of 32768 stays
                // the same bits, which read as signed are already -32768.
                pair = _mm_shuffle_epi32(_mm_sign_epi16(pair, _mm_set1_epi16(-1)), 0);
                for (int i = 0; i < eights; ++i) {
                    const __m128i a = belowHighest(row, i), b = belowHighest(next, i);
                    low[i] += Integers(_mm_madd_epi16(_mm_unpacklo_epi16(a, b), pair));
                    high[i] += Integers(_mm_madd_epi16(_mm_unpackhi_epi16(a, b), pair));
                }
            };
            // An odd number of taps leaves row 0 without a partner. It is paired with itself, and
            // the upper half of the loaded value gives it a second tap of zero. Five taps then run
            // as row 0, rows 1 and 2, rows 3 and 4.
            if (taps % 2) add(rows[0], rows[0], _mm_cvtsi32_si128(kernel[0]));
            for (int j = taps % 2; j < taps; j += 2) add(rows[j], rows[j + 1], _mm_loadu_si32(kernel + j));
            const auto scaled = [this](Integers sums) {  // below 2^31 before and after
                return _mm_cvtps_epi32(Floats(_mm_cvtepi32_ps(__m128i(sums))) * scale);
            };
            for (int i = 0; i < eights; ++i) {
                // The pack clamps each result to 0 to 65535, so a negative one, as from a negative
                // divisor, is stored as 0.
                store(dst + x + 8 * i, _mm_packus_epi32(scaled(low[i]), scaled(high[i])));
            }
        }
        return x;
    }

    size_t sumDoubles(const uint16_t* const* rows, uint16_t* dst, size_t width) const {
        return sumGroups<4>(
            rows, 0, width, kernel, taps,
            [](const uint16_t* row, uint16_t k, int i) {
                // Vectors 0 and 1 share the four pixels at row, 2 and 3 those at row + 4. The odd
                // one shifts its upper two pixels down, so vector 3 holds pixels 6 and 7.
                const __m128i four = _mm_cvtepu16_epi32(loadHalf(row + i / 2 * 4));
                return static_cast<double>(k) * Doubles(_mm_cvtepi32_pd(i % 2 ? _mm_srli_si128(four, 8) : four));
            },
            [this, dst](size_t x, const Doubles(&sums)[4]) {
                const auto scaled = [&](int i) {
                    // Joins two pairs of doubles into four floats. Scaling comes after the
                    // narrowing, the same order as for single columns.
                    return Floats(_mm_movelh_ps(_mm_cvtpd_ps(sums[i]), _mm_cvtpd_ps(sums[i + 1]))) * scale;
                };
                store(dst + x, roundedWords<uint16_t>(scaled(0), scaled(2)));
            });
    }
};

struct FilterLow16s : Arguments<int16_t> {
    int scale = lowScale(divisor);
    // The filter of this one kernel keeps 16 bits of every sum.
    bool wraps = taps == 5 && kernel[0] == kernel[4] && kernel[1] == kernel[3] && divisor == 16 && height >= 3;

    void operator()(const int16_t* const* rows, int16_t* dst, size_t width, int) const {
        const auto product = [](const int16_t* row, int16_t k, int i) {
            // Products and sums keep their low 16 bits, which are the same for signed and unsigned
            // factors: 300 * 300 = 90000 becomes 24464.
            return static_cast<uint16_t>(k) * Words(loadShorts(row + 8 * i));
        };
        const auto finish = [this, dst](size_t x, const auto& sums) {
            for (size_t i = 0; i < std::size(sums); ++i) store(dst + x + 8 * i, lowLanes(__m128i(sums[i]), scale));
        };
        size_t x = sumGroups<2>(rows, 0, width, kernel, taps, product, finish);
        // Has to follow the groups of 16, as it takes at most one more group of eight from what
        // they leave.
        if (endsInEights(rows, dst)) x = sumGroups<1>(rows, x, width, kernel, taps, product, finish);
        for (; x < width; ++x) {
            // Unsigned, so a large sum wraps instead of overflowing; negative pixels and taps
            // still give the right low 32 bits.
            const uint32_t sum = sumColumn(rows, x, kernel, taps, [](uint32_t p, uint32_t k) { return k * p; });
            // With wraps set, a single column is cut to 16 bits like the vectors: a sum of 40000
            // becomes -25536. Otherwise it keeps its 32 bits.
            dst[x] = lowSingle(wraps ? static_cast<int16_t>(sum) : sum, scale);
        }
    }

    // Where sums leave 16 bits, results tell vectors from single columns, and so how far the vectors reach: to a
    // multiple of 16 columns, or of 8 when a short kernel meets a misaligned row.
    bool endsInEights(const int16_t* const* rows, const int16_t* dst) const {
        // Combining the addresses with OR leaves a low bit set if any one of them has it, so a
        // single misaligned row is enough. The rows change with each destination row, and the
        // answer may too.
        uintptr_t addresses = reinterpret_cast<uintptr_t>(dst);
        for (int j = 0; j < taps; ++j) addresses |= reinterpret_cast<uintptr_t>(rows[j]);
        return (taps == 3 || taps == 5) && addresses % 16 != 0;
    }
};

Status nonNullRows(const void* const* rows, int64_t count) {
    if (count > static_cast<int64_t>(SIZE_MAX / sizeof(*rows))) return StatusBadSize;  // no array is that long
    // A count of zero or less passes without reading anything; a kernel size below 1 is reported
    // by a check of its own.
    for (int64_t i = 0; i < count; ++i) {
        if (rows[i] == nullptr) return StatusNullPointer;
    }
    return StatusOk;
}

template <class Filter, class S, class D>
Status filterColumns(const S* const* ppSrc, D* pDst, int32_t dstStep, ImageSize size, int channels, const S* pKernel,
                     int32_t kernelSize, int32_t divisor, const uint8_t* pBuffer) {
    // Must stay apart from the checks that follow: all conditions in a list are evaluated before
    // one is picked, and nonNullRows already reads through ppSrc.
    if (Status status = firstOf({nonNull(ppSrc, pDst, pKernel), positive(size)})) return status;
    // Channels are counted as columns. The product is taken in 64 bits, as three times a large
    // width may not fit in 32.
    const int64_t width = int64_t{size.width} * channels;
    if (Status status =
            firstOf({nonNullRows(reinterpret_cast<const void* const*>(ppSrc), int64_t{size.height} + kernelSize - 1),
                     failIf(kernelSize < 1, StatusBadSize), holdRow<D>(width, dstStep), wholeElements<D>(dstStep),
                     nonNull(pBuffer), failIf(divisor == 0, StatusBadArgument)}))
        return status;
    const Filter filter{{pKernel, kernelSize, divisor, size.height}};
    const Image dst{pDst, dstStep};
    // Moves the window of row pointers down by one each time. Height 4 with 3 taps needs 6
    // pointers, and the last destination row uses numbers 3 to 5.
    for (int y = 0; y < size.height; ++y) filter(ppSrc + y, dst.row(y), width, y);
    return StatusOk;
}

}  // namespace

// The argument bytes is pasted in as text inside the function, so the expressions passed below can
// use its parameter roiSize.
#define BUFFER_SIZE(kind, channels, bytes)                                                                            \
    VEMCV_STATUS vemiFilterColumnPipelineGetBufferSize_##kind##_C##channels##R(ImageSize roiSize, int32_t kernelSize, \
                                                                               int32_t* pBufferSize) {                \
        return reportSize(roiSize, kernelSize, bytes, pBufferSize);                                                   \
    }

#define PIPELINE(kind, channels, S, D, Filter)                                                                       \
    VEMCV_STATUS vemiFilterColumnPipeline_##kind##_C##channels##R(                                                   \
        const S* const* ppSrc, D* pDst, int32_t dstStep, ImageSize dstRoiSize, const S* pKernel, int32_t kernelSize, \
        int32_t divisor, uint8_t* pBuffer) {                                                                         \
        return filterColumns<Filter>(ppSrc, pDst, dstStep, dstRoiSize, channels, pKernel, kernelSize, divisor,       \
                                     pBuffer);                                                                       \
    }

// The float functions take no divisor. The 1 passed instead satisfies the check against zero, and
// Filter32f does not read it.
#define PIPELINE_32F(channels)                                                                                        \
    VEMCV_STATUS vemiFilterColumnPipeline_32f_C##channels##R(const float* const* ppSrc, float* pDst, int32_t dstStep, \
                                                             ImageSize dstRoiSize, const float* pKernel,              \
                                                             int32_t kernelSize, uint8_t* pBuffer) {                  \
        return filterColumns<Filter32f>(ppSrc, pDst, dstStep, dstRoiSize, channels, pKernel, kernelSize, 1, pBuffer); \
    }

// The channel number becomes part of the function names and is also the factor on the width, so it
// has to be a plain literal.
#define ONE_AND_THREE_CHANNELS(channels)                                                   \
    BUFFER_SIZE(16s, channels, columnPipelineSize(DataType16s, channels, roiSize.width))   \
    BUFFER_SIZE(16s8u, channels, columnPipelineSize(DataType16s, channels, roiSize.width)) \
    BUFFER_SIZE(16s8s, channels, columnPipelineSize(DataType16s, channels, roiSize.width)) \
    BUFFER_SIZE(16u, channels, columnPipelineSize(DataType16u, channels, roiSize.width))   \
    BUFFER_SIZE(32f, channels, columnPipelineSize(DataType32f, channels, roiSize.width))   \
    BUFFER_SIZE(Low_16s, channels, lowColumnPipelineSize(channels, roiSize.width))         \
    PIPELINE(16s, channels, int16_t, int16_t, Filter16s<int16_t>)                          \
    PIPELINE(16s8u, channels, int16_t, uint8_t, Filter16s<uint8_t>)                        \
    PIPELINE(16s8s, channels, int16_t, int8_t, Filter16s<int8_t>)                          \
    PIPELINE(16u, channels, uint16_t, uint16_t, Filter16u)                                 \
    PIPELINE(Low_16s, channels, int16_t, int16_t, FilterLow16s)                            \
    PIPELINE_32F(channels)

ONE_AND_THREE_CHANNELS(1)
ONE_AND_THREE_CHANNELS(3)
