// Means and standard deviations of the selected pixels.
#include <cmath>

#include "statistics/selection.h"

namespace {

// Feeds the selected pixels of one channel to any of the accumulators below, which need an add for
// a piece of a row and an endRow.
template <class T, int channels>
struct Pixels {
    Image<const T> src;  // at the channel of interest
    Mask mask;
    ImageSize size;

    // Passes the values to the accumulator, `other` for pixels that are not selected, and counts the selected ones.
    int feed(auto& sums, auto other) const {
        int selected = 0;
        forPieces(
            size, mask.data || channels > 1 ? copied : direct,
            [&](int x, int y, int count) {
                // A null pointer means that there is no mask, and then all pixels of the piece
                // count as selected.
                const uint8_t* mask = this->mask.at(x, y);
                // Pixels that are not selected still reach the accumulator as `other`, so the
                // caller must choose a value that adds nothing: zero for plain sums, the middle
                // for distances.
                addSelected<channels>(sums, mask, count, other, std::identity(), src.row(y) + x * channels);
                selected += mask ? selectedIn(mask, count) : count;
            },
            [&] { sums.endRow(); });
        return selected;
    }
};

// Integer sums do not depend on the order of the additions; rounding can happen only in the
// conversion to double at the end.
template <class T>
struct ExactSum {
    using Value = T;
    uint64_t total = 0;

    void add(Sums sums) { total += sums.values; }
    void add(const T* values, int count) { add(sumsOf(values, count)); }
    void endRow() {}
    double sum() const { return total; }
};

// Each value is widened before it is added, one after another, so no float sum is ever rounded.
struct DoubleSum {
    using Value = float;
    double total = 0;

    void add(const float* values, int count) {
        for (int i = 0; i < count; ++i) total += values[i];
    }
    void endRow() {}
    double sum() const { return total; }
};

// Float sums of blocks of eight, moved to double now and then; the order of the additions is part of the contract.
struct BlockSum {
    using Value = float;
    // The number of steps after which the float lanes are emptied, which limits how large they
    // grow against the values still to be added.
    static constexpr int mostSteps = 240;
    FourFloats blocks = {};
    // The values of a row that do not fill a block of eight, summed in float until the row ends.
    float rest = 0;
    double even = 0, odd = 0;
    int steps = 1;  // blocks and starts of rows

    // Lanes 0 and 2 go to one double and lanes 1 and 3 to the other. The two meet only in sum(),
    // and changing this order can change the last digits of the result.
    void flush() {
        even = even + blocks[0] + blocks[2];
        odd = odd + blocks[1] + blocks[3];
        blocks = FourFloats{};
        steps = 0;
    }
    void add(const float* values, int count) {
        while (count >= 8) {
            // Flushing first leaves room for at least one block, so the loop always advances. If
            // 4000 values arrive first and in one call, 239 blocks are added, as the start of the
            // row took one step, then 240 after a flush and the last 21 after another.
            if (steps >= mostSteps) flush();
            const int length = std::min(count / 8, mostSteps - steps) * 8;
            FourFloats sum = blocks;
            for (int i = 0; i < length; i += 4) sum += load<FourFloats>(values + i);
            blocks = sum;
            steps += length / 8;
            values += length;
            count -= length;
        }
        for (int i = 0; i < count; ++i) rest += values[i];
    }
    // The rest goes straight to a double and not through the lanes, yet the row still counts as a
    // step and so moves the next flush.
    void endRow() {
        even += rest;
        rest = 0;
        ++steps;
    }
    // The lanes still hold the blocks since the last flush, so they must be emptied before the
    // doubles are joined.
    double sum() {
        flush();
        return even + odd;
    }
};

template <class T>
struct ExactSums {
    using Value = T;
    uint64_t total = 0, totalSquares = 0;

    void add(Sums sums) {
        total += sums.values;
        totalSquares += sums.squares;
    }
    void add(const T* values, int count) { add(sumsOf(values, count)); }
    void endRow() {}
};

// Sums of the values and of the squares of their distances from `middle`: floats over some rows, then doubles.
struct FloatSums {
    using Value = float;
    // Used as a divisor, so it must not be zero.
    const int rowsTogether;
    // Zero in the first pass, which gives plain squares; the second pass sets it to the mean found
    // by the first.
    const float middle = 0;
    FourFloats part = {}, partSquares = {};
    double total = 0, totalSquares = 0;
    int rows = 0;

    // Works in whole groups of four: lanes past `count` are added too, so they must hold values
    // that add nothing.
    void add(const float* values, int count) {
        for (int i = 0; i < count; i += 4) {
            const FourFloats value = load<FourFloats>(values + i);
            part += value;
            partSquares += (value - middle) * (value - middle);
        }
    }
    void endRow() {
        if (++rows % rowsTogether == 0) flush();
    }
    // Also to be called after the last row: with two rows together and five rows in all, the fifth
    // is still in the float lanes.
    void flush() {
        const auto joined = [](FourFloats p) { return (p[1] + p[3]) + (p[0] + p[2]); };
        total += joined(part);
        totalSquares += joined(partSquares);
        part = partSquares = FourFloats{};
    }
};

template <int channels, class T>
Status mean(Image<const T> src, Mask mask, ImageSize size, int32_t coi, double* pMean) {
    constexpr bool isFloat = std::is_same_v<T, float>;
    if (Status status =
            firstOf({nonNull(src.data, mask.data, pMean), checkRegion<T>(isFloat ? First::MaskStep : First::Alignment,
                                                                         size, channels, coi, mask, src.step)})) {
        return status;
    }
    // Integers are summed exactly. Floats go through blocks for one channel and straight to double
    // for three, so the same values may differ in the last digits between the two.
    std::conditional_t<!isFloat, ExactSum<T>, std::conditional_t<channels == 1, BlockSum, DoubleSum>> sums;
    // The channel of interest counts from 1, so channel 3 starts two values into the pixel.
    const int count = Pixels<T, channels>{{src.data + coi - 1, src.step}, mask, size}.feed(sums, zero);
    *pMean = count == 0 ? 0 : sums.sum() / count;
    // A mask that selects nothing is no error here: the mean is 0.
    return StatusOk;
}

// How many rows are summed up in float, which shows in the result.
int rowsTogether(int channels, Image<const float> src, bool masked, ImageSize size) {
    const int64_t pixels = int64_t{size.width} * size.height;
    if (masked) return 1;
    // Exactly 5000 pixels give two rows here but the whole height for a single channel below.
    if (channels == 3) return pixels < 5000 ? size.height : 2;
    if (pixels <= 5000 || size.width < 4) return size.height;
    // The address and the step matter as well: 200 x 100 pixels with a step of 800 bytes are
    // summed row by row, with a step of 804 two rows at a time.
    return pixels < 100000 && uintptr_t(src.data) % 4 == 0 && src.step % 16 == 0 ? 1 : 2;
}

template <int channels, class T>
Status meanAndDeviation(Image<const T> src, Mask mask, ImageSize size, int32_t coi, double* pMean, double* pStdDev) {
    constexpr bool isFloat = std::is_same_v<T, float>;
    if (Status status = firstOf({nonNull(src.data), checkRegion<T>(isFloat ? First::MaskStep : First::Alignment, size,
                                                                   channels, coi, mask, src.step)})) {
        return status;
    }
    const Pixels<T, channels> pixels = {{src.data + coi - 1, src.step}, mask, size};
    double mean = 0, deviation = 0;
    // The variance is the mean of the squares less the square of the mean. Rounding can push it
    // just below zero, where the root would be NaN, hence fabs. Without selected pixels both
    // results stay 0.
    const auto result = [&](int count, double sum, double squares) {
        if (count == 0) return;
        mean = sum / count;
        deviation = std::sqrt(std::fabs(squares / count - mean * mean));
    };
    if constexpr (isFloat) {
        FloatSums sums = {rowsTogether(channels, src, mask.data, size)};
        const int count = pixels.feed(sums, zero);
        sums.flush();
        result(count, sums.total, sums.totalSquares);
        // True when the deviation is below about 22% of the mean: for a mean of 100, a deviation
        // of 10 gives 500 > 100 and a second pass, while 30 gives 500 < 900 and none. With a count
        // of 0 both sides are 0, so the division below is not reached.
        if (0.05 * mean * mean > deviation * deviation) {  // the difference of the squares has lost its digits
            FloatSums distances = {size.height, static_cast<float>(mean)};
            // Pixels that are not selected become the middle itself and have a distance of zero.
            pixels.feed(distances, distances.middle);
            distances.flush();
            deviation = std::sqrt(distances.totalSquares / count);
        }
    } else {
        ExactSums<T> sums;
        const int count = pixels.feed(sums, zero);
        double squares = sums.totalSquares;
        if (sizeof(T) == 2) {  // rounded as the squares of the distances from 32768 are
            // The sum of (v - 32768)^2 is the sum of v^2 less this offset, taken over all pixels,
            // with unselected ones as 0. For a single pixel of 40000 the offset is 1547698176, and
            // 1600000000 less that is 52301824, or 7232^2. Subtracting and adding it back changes
            // only the rounding.
            const double offset = 65536.0 * sums.total - int64_t{size.width} * size.height * 0x1p30;
            squares = (squares - offset) + offset;
        }
        result(count, sums.total, squares);
    }
    // Either result may be left out by passing null.
    if (pMean) *pMean = mean;
    if (pStdDev) *pStdDev = deviation;
    return StatusOk;
}

}  // namespace

// The deviation functions with a mask check its pointer themselves, because meanAndDeviation takes
// a null mask to mean that all pixels are selected.
#define MEANS(type, T)                                                                                                 \
    VEMCV_STATUS vemiMean_##type##_C1MR(const T* pSrc, int32_t srcStep, const uint8_t* pMask, int32_t maskStep,        \
                                        ImageSize roiSize, double* pMean) {                                            \
        return mean<1, T>({pSrc, srcStep}, {{pMask, maskStep}}, roiSize, 1, pMean);                                    \
    }                                                                                                                  \
    VEMCV_STATUS vemiMean_##type##_C3CMR(const T* pSrc, int32_t srcStep, const uint8_t* pMask, int32_t maskStep,       \
                                         ImageSize roiSize, int32_t coi, double* pMean) {                              \
        return mean<3, T>({pSrc, srcStep}, {{pMask, maskStep}}, roiSize, coi, pMean);                                  \
    }                                                                                                                  \
    VEMCV_STATUS vemiMean_StdDev_##type##_C1R(const T* pSrc, int32_t srcStep, ImageSize roiSize, double* pMean,        \
                                              double* pStdDev) {                                                       \
        return meanAndDeviation<1, T>({pSrc, srcStep}, {}, roiSize, 1, pMean, pStdDev);                                \
    }                                                                                                                  \
    VEMCV_STATUS vemiMean_StdDev_##type##_C3CR(const T* pSrc, int32_t srcStep, ImageSize roiSize, int32_t coi,         \
                                               double* pMean, double* pStdDev) {                                       \
        return meanAndDeviation<3, T>({pSrc, srcStep}, {}, roiSize, coi, pMean, pStdDev);                              \
    }                                                                                                                  \
    VEMCV_STATUS vemiMean_StdDev_##type##_C1MR(const T* pSrc, int32_t srcStep, const uint8_t* pMask, int32_t maskStep, \
                                               ImageSize roiSize, double* pMean, double* pStdDev) {                    \
        if (Status status = nonNull(pSrc, pMask)) return status;                                                       \
        return meanAndDeviation<1, T>({pSrc, srcStep}, {{pMask, maskStep}}, roiSize, 1, pMean, pStdDev);               \
    }                                                                                                                  \
    VEMCV_STATUS vemiMean_StdDev_##type##_C3CMR(const T* pSrc, int32_t srcStep, const uint8_t* pMask,                  \
                                                int32_t maskStep, ImageSize roiSize, int32_t coi, double* pMean,       \
                                                double* pStdDev) {                                                     \
        if (Status status = nonNull(pSrc, pMask)) return status;                                                       \
        return meanAndDeviation<3, T>({pSrc, srcStep}, {{pMask, maskStep}}, roiSize, coi, pMean, pStdDev);             \
    }

MEANS(8u, uint8_t)
MEANS(16u, uint16_t)
MEANS(32f, float)
