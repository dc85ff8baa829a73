// Norms of the selected pixels of an image, of a difference, and of a difference relative to its second image.
#include <bit>
#include <cmath>
#include <limits>

#include "statistics/selection.h"

namespace {

// The macros below paste these names into the exported functions, so renaming one changes the
// interface. Inf keeps the greatest magnitude, L1 adds the magnitudes and L2 adds their squares.
enum Norm { Inf, L1, L2 };
// OneImage fills only the reference in computeNorm, Difference only the difference, and Relative
// both in one pass.
enum Subject { OneImage, Difference, Relative };

template <Norm norm, class T>
struct Exact {
    // Magnitudes of floats compare like their bits, and a NaN is the greatest.
    using Value = std::conditional_t<std::is_same_v<T, float>, int32_t, T>;
    // Holds an integer, or the bits of a float when Inf is taken of floats: 1.0f is 0x3F800000 and
    // so below 2.0f at 0x40000000. Starting from 0 suits both, as these are also the bits of 0.0f.
    uint64_t total = 0;

    void add(const Value* values, int count) {
        if constexpr (norm == Inf) {
            Value most = 0;
            for (int i = 0; i < count; ++i) most = std::max(most, values[i]);
            total = std::max<uint64_t>(total, most);
        } else {
            add(sumsOf(values, count));
        }
    }
    // addSelected looks for this overload and then sums masked bytes without copying them. Hiding
    // it for Inf keeps the maximum on the path that hands over single values, since Sums carries
    // no maximum.
    void add(Sums sums) requires(norm != Inf) { total += norm == L1 ? sums.values : sums.squares; }
    void endRow() {}
    double result() const {
        if constexpr (std::is_same_v<T, float>) return std::bit_cast<float>(static_cast<Value>(total));
        return total;
    }
};

// The order of the additions decides the last bits of the other sums, so it is part of each function's contract.

// Of floats or their squares: four or eight sums a row, added up in double.
template <Norm norm, Subject subject, int channels>
struct FloatSum {
    using Value = float;
    // One channel of one image keeps two running groups of four, which meet at the end of the row
    // or before an L1 rest. The other cases add both fours of a block to low, one after the other.
    static constexpr bool halvesApart = subject == OneImage && channels == 1;
    static constexpr int block =
        subject == OneImage || (channels == 3 && !(subject == Difference && norm == L1)) ? 8 : 4;

    const int channel;
    FourFloats low = {}, high = {};
    double even = 0, odd = 0;

    static auto term(auto value) { return norm == L2 ? value * value : value; }
    // Emptying high lets endRow join again after add has done so, without counting anything twice.
    void joinHalves() {
        low += high;
        high = FourFloats{};
    }
    void add(const float* values, int count) {
        for (; count >= block; values += block, count -= block) {
            low += term(load<FourFloats>(values));
            if (block == 8) (halvesApart ? high : low) += term(load<FourFloats>(values + 4));
        }
        // Only the last piece of a row can have a rest, as those before it are 512 long. L1 joins
        // the halves before adding the rest, L2 leaves that to endRow, and the two round
        // differently.
        if (halvesApart && norm == L1 && count > 0) joinHalves();
        if (halvesApart && count >= 4) {
            low += term(load<FourFloats>(values));
            values += 4, count -= 4;
        }
        // The rest goes to lane 0, except for L1 differences, where the channel picks the lane: 2
        // for a coi of 3.
        for (int i = 0; i < count; ++i) low[subject == Difference && norm == L1 ? channel : 0] += term(values[i]);
    }
    // The float lanes live for one row, which limits their rounding error. They reach the result
    // only through this call, so a row that is not ended is missing from it.
    void endRow() {
        joinHalves();
        even += low[0] + low[2];
        odd += low[1] + low[3];
        low = FourFloats{};
    }
    // Rounding to float comes before computeNorm divides or takes the root, so both start from 24
    // significant bits.
    double result() const { return static_cast<float>(even + odd); }
};

// Of the squares of 16-bit values: small groups of float squares, added up in double.
template <Subject subject, int channels>
struct GroupedSquares {
    using Value = float;
    const int channel;
    double sums[4] = {};

    void addFour(FourFloats group) {
        for (int i = 0; i < 4; ++i) sums[i] += group[i];
    }
    // Lanes 0 and 2 meet in float before they are widened, as do 1 and 3, while addFour widens
    // each lane by itself. The cases that come here leave sums[2] and sums[3] at 0.
    void addPairs(FourFloats group) {
        sums[0] += group[0] + group[2];
        sums[1] += group[1] + group[3];
    }
    void add(const float* values, int count) {
        const auto square = [&](int four) {
            const auto group = load<FourFloats>(values + 4 * four);
            return group * group;
        };
        const auto sixteen = [&](int i) { return (square(i) + square(i + 2)) + (square(i + 1) + square(i + 3)); };
        // Moves values and count on after each group, and square reads through the moved pointer.
        // Of 60 values of one image's only channel, the steps below take one 32, one 16, one 8 and
        // one 4.
        const auto blocks = [&](int length, auto add) {
            for (; count >= length; values += length, count -= length) add();
        };
        if constexpr (channels == 3) {
            blocks(8, [&] { subject == OneImage ? addFour(square(0) + square(1)) : addPairs(square(0) + square(1)); });
        } else if constexpr (subject == Relative) {
            blocks(16, [&] { addPairs((square(0) + square(1)) + (square(2) + square(3))); });
            blocks(4, [&] { addPairs(square(0)); });
        } else {
            if constexpr (subject == OneImage) {
                blocks(32, [&] { addFour(sixteen(4) + sixteen(0)); });
                blocks(16, [&] { addFour(sixteen(0)); });
            } else {
                blocks(16, [&] { addFour(((square(0) + square(1)) + square(2)) + square(3)); });
            }
            blocks(8, [&] { addFour(square(0) + square(1)); });
            blocks(4, [&] { addFour(square(0)); });
        }
        blocks(1, [&] {
            if (channels == 3 && subject != OneImage) {
                // In double the square is exact: 65535 gives 4294836225. The float product in the
                // other branch rounds it to 4294836224.
                sums[channel & 1] += double{*values} * *values;
            } else {
                sums[channels == 3 ? channel : subject == OneImage ? 2 : 0] += *values * *values;
            }
        });
    }
    void endRow() {}
    double result() const { return (sums[0] + sums[2]) + (sums[1] + sums[3]); }
};

// Sums of floats and squares of 16-bit values depend on the order of additions and have their own
// types; the remaining cases are exact in integers. computeNorm needs Value, add, endRow and
// result from each of them, which is why some endRow are empty.
template <Norm norm, Subject subject, int channels, class T>
auto accumulator(int channel) {
    if constexpr (norm != Inf && std::is_same_v<T, float>) {
        return FloatSum<norm, subject, channels>{channel};
    } else if constexpr (norm == L2 && sizeof(T) == 2) {
        return GroupedSquares<subject, channels>{channel};
    } else {
        return Exact<norm, T>{};
    }
}

// Of a value or of the difference of two.
template <class Value>
struct Magnitude {
    // Clearing the sign makes the bits a non-negative integer, which Exact relies on when Value is
    // int32_t. For a float Value the cast changes nothing.
    Value operator()(float a, float b = 0) const { return std::bit_cast<Value>(std::fabs(a - b)); }
    template <class T>  // also sixteen bytes
    T operator()(T a, T b = T()) const {
        // The greater less the smaller cannot wrap around in unsigned types: 3 and 200 give 197 in
        // either order.
        return (a > b ? a : b) - (a < b ? a : b);  // vectorised at its best
    }
};

// The norm of one image is that of `src2`.
template <Norm norm, Subject subject, int channels, class T>
Status computeNorm(Image<const T> src1, Image<const T> src2, Mask mask, ImageSize size, int32_t coi, double* pNorm) {
    // With several faults, one image reports a misaligned step before a short mask step, and two
    // images do it the other way round.
    const First first = subject == OneImage ? First::Alignment : First::MaskStep;
    if (Status status = firstOf({nonNull(src1.data, src2.data, mask.data, pNorm),
                                 checkRegion<T>(first, size, channels, coi, mask, src1.step, src2.step)})) {
        return status;
    }
    const int channel = coi - 1;
    auto difference = accumulator<norm, subject, channels, T>(channel), reference = difference;
    const Magnitude<typename decltype(difference)::Value> magnitude;
    // The pieces must be of the copied kind, because addSelected gathers values in a buffer of 512
    // and a longer piece would run past its end.
    forPieces(
        size, copied,
        [&](int x, int y, int count) {
            const uint8_t* selected = mask.at(x, y);
            // x counts pixels: for pixel 5 and channel 2 of three the first value is element 17,
            // and addSelected goes on in strides of three.
            const T *a = src1.row(y) + x * channels + channel, *b = src2.row(y) + x * channels + channel;
            if (subject != OneImage) addSelected<channels>(difference, selected, count, zero, magnitude, a, b);
            if (subject != Difference) addSelected<channels>(reference, selected, count, zero, magnitude, b);
        },
        [&] {
            difference.endRow();
            reference.endRow();
        });

    const auto root = [](double x) { return norm == L2 ? std::sqrt(x) : x; };
    if (subject != Relative) {
        *pNorm = root((subject == OneImage ? reference : difference).result());
        return StatusOk;
    }
    // Dividing before the root needs only one root for L2: sums of squares 9 and 4 give the root
    // of 2.25, which is 1.5, as 3 / 2 would.
    const double numerator = difference.result(), denominator = reference.result();
    // Nothing is divided by 0, as that would raise a floating-point exception. A NaN denominator
    // passes this test and gives NaN with StatusOk.
    if (denominator != 0) {
        *pNorm = root(numerator / denominator);
        return StatusOk;
    }
    // Stands in for the quotient: NaN for 0 / 0 and infinity for a numerator above 0. As
    // magnitudes are not negative, only a NaN numerator gets as far as the last case.
    constexpr double infinity = std::numeric_limits<double>::infinity();
    *pNorm = numerator == 0 ? -std::numeric_limits<double>::quiet_NaN() : numerator > 0 ? infinity : -infinity;
    return StatusZeroDenominator;
}

}  // namespace

// The image goes in twice to satisfy the checks of both sources, but only the second is measured.
// A single channel passes 1 as its coi, which becomes channel 0.
#define ONE_IMAGE(norm, type, T)                                                                                     \
    VEMCV_STATUS vemiNorm_##norm##_##type##_C1MR(const T* pSrc, int32_t srcStep, const uint8_t* pMask,               \
                                                 int32_t maskStep, ImageSize roiSize, double* pNorm) {               \
        const Image src = {pSrc, srcStep};                                                                           \
        return computeNorm<norm, OneImage, 1, T>(src, src, {{pMask, maskStep}}, roiSize, 1, pNorm);                  \
    }                                                                                                                \
    VEMCV_STATUS vemiNorm_##norm##_##type##_C3CMR(const T* pSrc, int32_t srcStep, const uint8_t* pMask,              \
                                                  int32_t maskStep, ImageSize roiSize, int32_t coi, double* pNorm) { \
        const Image src = {pSrc, srcStep};                                                                           \
        return computeNorm<norm, OneImage, 3, T>(src, src, {{pMask, maskStep}}, roiSize, coi, pNorm);                \
    }
#define TWO_IMAGES(name, subject, norm, type, T)                                                                       \
    VEMCV_STATUS vemi##name##_##norm##_##type##_C1MR(const T* pSrc1, int32_t src1Step, const T* pSrc2,                 \
                                                     int32_t src2Step, const uint8_t* pMask, int32_t maskStep,         \
                                                     ImageSize roiSize, double* pNorm) {                               \
        return computeNorm<norm, subject, 1, T>({pSrc1, src1Step}, {pSrc2, src2Step}, {{pMask, maskStep}}, roiSize, 1, \
                                                pNorm);                                                                \
    }                                                                                                                  \
    VEMCV_STATUS vemi##name##_##norm##_##type##_C3CMR(const T* pSrc1, int32_t src1Step, const T* pSrc2,                \
                                                      int32_t src2Step, const uint8_t* pMask, int32_t maskStep,        \
                                                      ImageSize roiSize, int32_t coi, double* pNorm) {                 \
        return computeNorm<norm, subject, 3, T>({pSrc1, src1Step}, {pSrc2, src2Step}, {{pMask, maskStep}}, roiSize,    \
                                                coi, pNorm);                                                           \
    }
// Makes six functions for a norm and a type, such as vemiNormRel_L2_16u_C3CMR, so the three types
// below come to 54.
#define SUBJECTS(norm, type, T)                     \
    ONE_IMAGE(norm, type, T)                        \
    TWO_IMAGES(NormDiff, Difference, norm, type, T) \
    TWO_IMAGES(NormRel, Relative, norm, type, T)
#define NORMS(type, T)     \
    SUBJECTS(Inf, type, T) \
    SUBJECTS(L1, type, T)  \
    SUBJECTS(L2, type, T)

NORMS(8u, uint8_t)
NORMS(16u, uint16_t)
NORMS(32f, float)
