// The row half of a separable filter. Which outputs are rounded and which truncated, and in what order floats are
// added, shows in the results, so callers rely on it: the formulas are not free to change.
#include <bit>
#include <cstdlib>

#include "filters/pipeline_sizes.h"
#include "filters/reduced_precision.h"
#include "filters/row_filter.h"

namespace {

// The kinds of filter differ in what they check last.
template <int channels, class S, class T, class Tap>
Status check(const RowFilter<channels, S, T, Tap>& f, Status last, Status veryLast = StatusOk) {
    // This list is checked on its own first because the next one reads f.dst: std::count walks
    // size.height row pointers, and every entry of a braced list is evaluated before firstOf sees
    // the result.
    if (Status status = firstOf({nonNull(f.src.data, f.dst, f.taps, f.buffer), positive(f.size)})) return status;
    return firstOf(
        {failIf(std::count(f.dst, f.dst + f.size.height, nullptr) != 0, StatusNullPointer), nonNull(f.borderValue),
         failIf(f.tapCount < 1, StatusBadSize), failIf(f.anchor < 0 || f.anchor >= f.tapCount, StatusBadAnchor),
         holdRow<S>(int64_t{f.size.width} * channels, f.src.step), wholeElements<S>(f.src.step), last, veryLast});
}

// Made one at a time: eight sums of this size would not fit their lanes.
auto singly(auto formula) {
    return [=]<class Taps>(OneOutput<Taps> p) { return formula(p); };
}

// The sum of the absolute taps, which times the largest magnitude of a pixel bounds the filter's
// sum. A tap is widened to int before std::abs, so -32768 counts as 32768, and 64 bits hold the
// total for any count.
int64_t weight(const int16_t* taps, int count) {
    int64_t sum = 0;
    for (int t = 0; t < count; ++t) sum += std::abs(taps[t]);
    return sum;
}

// Pixels that are made in fours for as long as more than four remain.
int fours(int count) { return (count - 1) / 4 * 4; }

// Float addition is not associative, so the lambdas below can differ in the last bits even where
// their algebra is the same. Tap count, channels, width, anchor and border choose between them,
// and merging two that look alike changes outputs.
template <int channels>
Status filter_32f(const RowFilter<channels, float, float, float>& f) {
    if (Status status = check(f, filterBorder(f.border))) return status;
    const int size = f.tapCount, middle = f.middle();

    if (size == 3) {
        const float a = f.taps[0], b = f.taps[1], c = f.taps[2];
        const auto inOrder = [=](auto p) { return p[0] * a + p[1] * b + p[2] * c; };
        if (channels == 1) return f.run(inOrder, inOrder);
        const auto backwards = [=](auto p) { return p[2] * c + p[1] * b + p[0] * a; };
        // With middle at 9 the range ends at 8; at 4, fours gives 0 and std::max lifts it to 4;
        // below 4 it is empty. Pixels of the middle past the range fall to backwards.
        return f.run(inOrder, inOrder, backwards, Range{0, middle < 4 ? 0 : std::max(4, fours(middle))});
    }

    if (size == 5) {
        const float a = f.taps[0], b = f.taps[1], c = f.taps[2], d = f.taps[3], e = f.taps[4];
        const bool symmetric = a == e && b == d;
        const auto inOrder = [=](auto p) { return p[0] * a + p[1] * b + p[2] * c + p[3] * d + p[4] * e; };
        if (channels == 3 || f.size.width < 17) return f.run(inOrder, inOrder);
        if (f.anchor == 2 && f.border <= 0xF) {
            const auto pairs = [=](auto p) { return p[2] * c + (p[0] + p[4]) * a + (p[1] + p[3]) * b; };
            const auto evenAndOdd = [=](auto p) { return (p[0] * a + p[2] * c + p[4] * e) + (p[1] * b + p[3] * d); };
            return symmetric ? f.run(pairs, pairs) : f.run(evenAndOdd, evenAndOdd);
        }
        if (symmetric) {
            return f.run(inOrder, [=](auto p) { return (p[0] + p[4]) * e + (p[1] + p[3]) * d + p[2] * c; });
        }
        const auto inFours = [=](auto p) { return (p[0] * a + p[3] * d + p[4] * e) + (p[1] * b + p[2] * c); };
        const auto single = [=](auto p) { return (p[2] * c + p[3] * d) + (p[0] * a + p[1] * b + p[4] * e); };
        // With middle at 18 the range ends at 12: the last whole four joins the 2 pixels left
        // over, and single makes all 6 of them.
        return f.run(inOrder, inFours, single, Range{0, middle / 4 * 4 - 4});
    }

    const float* const k = f.taps;
    if (channels == 1) {
        const auto inOrder = [=](auto p) { return sumProducts(p, k, 0, size); };
        return f.run(inOrder, inOrder);
    }
    const auto single = [=](auto p) {  // whole eights of taps, then the others from the last down
        const int eights = size / 8 * 8;
        auto sum = sumProducts(p, k, 0, eights);
        for (int t = size; t-- > eights;) sum = sum + p[t] * k[t];
        return sum;
    };
    const auto inFours = [=](auto p) { return addProducts(p[0] * k[0], p, k, 1, size); };
    return f.run(single, inFours, single, [=](int y) {
        // The fours begin where a pixel of the destination lies on a 16-byte boundary, if one ever does.
        const uintptr_t start = reinterpret_cast<uintptr_t>(f.dst[y] + channels * std::min(f.anchor, f.size.width));
        // Three channels of floats take 12 bytes, 4 short of 16, so each pixel moves the address
        // back by 4 modulo 16. A start at 8 modulo 16 gives 2, and 8 + 2 * 12 = 32 is a multiple
        // of 16. An address that is no multiple of 4 never gets there: from is then middle, and
        // fours(0) leaves an empty range.
        const int from = start % 4 != 0 ? middle : std::min<int>(middle, start / 4 % 4);
        return Range{from, from + fours(middle - from)};
    });
}

template <int channels>
Status filter_16s(const RowFilter<channels, int16_t, int16_t, int16_t>& f, int32_t divisor) {
    // When both are wrong, one channel reports the zero divisor and three channels the border;
    // filter_8u16s has it the other way round.
    const Status zero = failIf(divisor == 0, StatusBadArgument), border = filterBorder(f.border);
    if (Status status = channels == 1 ? check(f, zero, border) : check(f, border, zero)) return status;
    const int16_t* const k = f.taps;
    const int size = f.tapCount, middle = f.middle();
    const float r = 1.0f / divisor;

    const auto sum = [=](auto p) { return sumProducts(p, k, 0, size) * r; };
    const auto truncatedSum = [=](auto p) { return truncated<int16_t>(sum(p)); };
    const float* const scaled = f.scaledTaps(r);
    const auto scaledSum = [=](auto p) { return rounded<int16_t>(sumProducts(p, scaled, 0, size)); };
    if (channels == 3) return f.run(truncatedSum, scaledSum, truncatedSum, Range{0, fours(middle)});
    if (size == 3 || size == 5) {
        // A pixel is at most 32768 in magnitude, and 65534 * 32768 = 2147418112 still fits an
        // int32_t, so below this limit the products can be added in integers and rounded only when
        // scaled.
        if (weight(k, size) >= 65535) return f.run(truncatedSum, scaledSum);
        return f.run(truncatedSum, [=](auto p) { return rounded<int16_t>(exactSum(p, k, 0, size) * r); });
    }

    const auto evenAndOdd = [=](auto p) {
        const int even = size / 2 * 2;
        const auto pairs = sumProducts(p, scaled, 0, even, 2) + sumProducts(p, scaled, 1, even, 2);
        return truncated<int16_t>(addProducts(pairs, p, scaled, even, size));
    };
    if (middle <= 16) return f.run(evenAndOdd, evenAndOdd);
    if (std::count(k, k + size, INT16_MIN) != 0) return f.run(evenAndOdd, scaledSum);
    const auto groups = [=](auto p) {
        // Only four products at a time have to fit an integer. With 10 taps the groups are 0 to 3
        // and 4 to 7, and taps 8 and 9 are added after them.
        auto sum = decltype(p[0]){};
        int t = 0;
        for (; t + 4 <= size; t += 4) sum = sum + exactSum(p, k, t, t + 4);
        return rounded<int16_t>(addProducts(sum, p, k, t, size) * r);
    };
    const auto roundedSum = [=](auto p) { return rounded<int16_t>(sum(p)); };
    bool fits = true;
    // 65535 * 32768 = 2147450880 fits 32 signed bits, 65536 * 32768 does not. Taps after the last
    // whole four are not tested, as groups never passes them to exactSum.
    for (int t = 0; t + 4 <= size; t += 4) fits = fits && weight(k + t, 4) < 65536;
    const int inEights = middle / 8 * 8 - 8;
    return fits ? f.run(evenAndOdd, groups, roundedSum, Range{0, inEights})
                : f.run(evenAndOdd, singly(groups), roundedSum, Range{0, inEights});
}

template <int channels>
Status filter_8u16s(const RowFilter<channels, uint8_t, int16_t, int16_t>& f, int32_t divisor) {
    const Status zero = failIf(divisor == 0, StatusBadArgument), border = filterBorder(f.border);
    if (Status status = channels == 1 ? check(f, border, zero) : check(f, zero, border)) return status;
    const int16_t* const k = f.taps;
    const int size = f.tapCount, middle = f.middle();
    const float r = 1.0f / divisor;

    const auto roundedSum = [=](auto p) { return rounded<int16_t>(exactSum(p, k, 0, size) * r); };
    const auto truncatedSum = [=](auto p) { return truncated<int16_t>(exactSum(p, k, 0, size) * r); };
    // With three channels, 7 taps and a middle of 10, this is 8 and the last two pixels are
    // truncated, not rounded: 2.75 becomes 2 there and 3 before.
    const int to = channels == 1 || size == 3 || size == 5 ? middle : middle / 4 * 4;
    // INT32_MAX / 255 is 8421504, so only kernels of 258 taps or more can pass it: 257 taps of
    // -32768 weigh 8421376.
    if (weight(k, size) <= INT32_MAX / UINT8_MAX) return f.run(truncatedSum, roundedSum, truncatedSum, Range{0, to});
    const auto alone = singly(truncatedSum);
    return f.run(alone, singly(roundedSum), alone, Range{0, to});
}

// The nearest float, ties to even, in any rounding mode: drops the 29 bits that a float has no room for.
float nearest(double value) {
    // Adding 2^28 - 1 carries into the kept bits when the dropped ones exceed 2^28, which is half;
    // at exactly half, the lowest kept bit supplies the missing 1 if it is set. So 16777217
    // becomes 16777216 and 16777219 becomes 16777220. Within the normal range of a float, the cast
    // then finds nothing left to round.
    const auto bits = std::bit_cast<uint64_t>(value);
    return static_cast<float>(std::bit_cast<double>((bits + 0xFFFFFFF + (bits >> 29 & 1)) >> 29 << 29));
}

template <int channels>
Status filter_16u(const RowFilter<channels, uint16_t, uint16_t, uint16_t>& f, int32_t divisor) {
    if (Status status = check(f, failIf(divisor < 1, StatusBadArgument), filterBorder(f.border))) return status;
    const float* const k = f.scaledTaps(1);
    const int size = f.tapCount;
    const float r = 1.0f / divisor;

    if (channels == 1 && size >= 8) {
        const auto inEightParts = [=](auto p) {
            // With 19 taps, eights is 16: part(0) adds taps 0 and 8, part(7) adds 7 and 15, and
            // taps 16 to 18 follow the joined parts. Eight taps at least are needed, as each part
            // starts from a product of its own.
            const int eights = size / 8 * 8;
            const auto part = [=](int t) { return addProducts(p[t] * k[t], p, k, t + 8, eights, 8); };
            const auto parts =
                ((part(0) + part(4)) + (part(2) + part(6))) + ((part(1) + part(5)) + (part(3) + part(7)));
            return truncated<uint16_t>(addProducts(parts, p, k, eights, size) * r);
        };
        return f.run(inEightParts, inEightParts);
    }
    const auto inOrder = [=](auto p) { return truncated<uint16_t>(addProducts(p[0] * k[0], p, k, 1, size) * r); };
    if (channels == 3 || size != 5) return f.run(inOrder, inOrder);
    // The sum is rounded to a float once, at the end, where inOrder rounds as it goes.
    const auto exact = singly([=](auto p) { return truncated<uint16_t>(nearest(unroundedSum(p, k, 0, size)) * r); });
    return f.run(exact, inOrder, inOrder, inOrder, Range{0, f.middle()});
}

template <int channels>
Status filter_Low_16s(const RowFilter<channels, int16_t, int16_t, int16_t>& f, int32_t divisor) {
    if (Status status = check(f, failIf(divisor == 0, StatusBadArgument), filterBorder(f.border))) return status;
    const int16_t* const k = f.taps;
    const int size = f.tapCount, scale = lowScale(divisor);

    const auto lanes = [=](auto p) { return lowLanes(wrappedSum(p, k, size), scale); };
    const auto single = singly([=](auto p) { return lowSingle(wrappedSum(p, k, size), scale); });
    if (channels == 1 && size == 5 && k[0] == k[4] && k[1] == k[3] && divisor == 16 && f.anchor == 2 &&
        f.border == BorderReplicate && f.size.width > 10) {
        // Lanes from the start of the row, in whole eights.
        const int to = (f.size.width - 2) / 8 * 8;
        return f.run(singly(lanes), single, lanes, single, Range{0, to - 2});
    }
    return f.run(single, lanes);
}

// ROW_FILTER builds these names from NAME, so each kind of filter needs one. They run before
// reportSize sees the arguments and must cope with a kernelSize of zero or less.
int64_t bufferSize_8u16s(int channels, int taps) { return rowPipelineSize(DataType8u, channels, taps); }
int64_t bufferSize_16s(int channels, int taps) { return rowPipelineSize(DataType16s, channels, taps); }
int64_t bufferSize_16u(int channels, int taps) { return rowPipelineSize(DataType16u, channels, taps); }
int64_t bufferSize_32f(int channels, int taps) { return rowPipelineSize(DataType32f, channels, taps); }
int64_t bufferSize_Low_16s(int channels, int taps) { return lowRowPipelineSize(channels, taps); }

}  // namespace

// The last argument is the divisor, where there is one.
#define ROW_FILTER(NAME, CHANNELS, SRC, DST, TAP, VALUE, VALUE_POINTER, ...)                                      \
    VEMCV_STATUS vemiFilterRowBorderPipeline_##NAME##_C##CHANNELS##R(                                             \
        const SRC* pSrc, int32_t srcStep, DST* const* ppDst, ImageSize roiSize, const TAP* pKernel,               \
        int32_t kernelSize, int32_t xAnchor, BorderType borderType, VALUE,                                        \
        __VA_OPT__(int32_t __VA_ARGS__, ) uint8_t* pBuffer) {                                                     \
        const RowFilter<CHANNELS, SRC, DST, TAP> filter(Image<const SRC>{pSrc, srcStep}, ppDst, roiSize, pKernel, \
                                                        kernelSize, xAnchor, borderType, VALUE_POINTER, pBuffer); \
        return filter_##NAME(filter __VA_OPT__(, ) __VA_ARGS__);                                                  \
    }                                                                                                             \
    VEMCV_STATUS vemiFilterRowBorderPipelineGetBufferSize_##NAME##_C##CHANNELS##R(                                \
        ImageSize roiSize, int32_t kernelSize, int32_t* pBufferSize) {                                            \
        return reportSize(roiSize, kernelSize, bufferSize_##NAME(CHANNELS, kernelSize), pBufferSize);             \
    }
// One channel passes the address of its own parameter, valid until the call returns; three
// channels take a pointer. Without a divisor the last argument is empty and __VA_OPT__ drops the
// parameter.
#define ROW_FILTERS(NAME, SRC, DST, TAP, ...)                                      \
    ROW_FILTER(NAME, 1, SRC, DST, TAP, SRC borderValue, &borderValue, __VA_ARGS__) \
    ROW_FILTER(NAME, 3, SRC, DST, TAP, const SRC* pBorderValue, pBorderValue, __VA_ARGS__)

ROW_FILTERS(8u16s, uint8_t, int16_t, int16_t, divisor)
ROW_FILTERS(16s, int16_t, int16_t, int16_t, divisor)
ROW_FILTERS(16u, uint16_t, uint16_t, uint16_t, divisor)
ROW_FILTERS(32f, float, float, float)
ROW_FILTERS(Low_16s, int16_t, int16_t, int16_t, divisor)
