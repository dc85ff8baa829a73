/*
 * Checks a separable image filter, one that runs a row of taps and then a column of taps, through
 * its public C functions. The calls go in a fixed order: two queries give the sizes of the
 * specification and the work buffer, an init call writes the taps into the specification, and the
 * filter call reads it. A small wrapper does this for any set of sample types, and a typed test
 * compares its output with a slow model in doubles. The remaining tests pin down rounding,
 * saturation, reported sizes, the layout of the specification, the order of error checks and the
 * floating-point control register.
 */
#include <gtest/gtest.h>
#include <xmmintrin.h>

#include <algorithm>
#include <climits>
#include <cmath>
#include <limits>
#include <vector>

#include "support/border_rule.h"
#include "support/guarded.h"
#include "vemcv.h"

namespace {

template <class S, class D, class T>
struct Types {
    using Src = S;
    using Dst = D;
    using Tap = T;
    // Follows the tap type, not the samples: 16-bit unsigned images are filtered with float taps
    // here.
    static constexpr DataTypeCode kernelType = std::is_same_v<T, float> ? DataType32f : DataType16s;
};

// Left undefined, so that a combination of types without a FUNCTIONS line below fails to compile.
template <class T>
struct Functions;
// Pastes the name into six entry points: one, three and four channels, each with and without the
// _L suffix.
#define FUNCTIONS(name, Src, Dst, Tap)                                                                               \
    template <>                                                                                                      \
    struct Functions<Types<Src, Dst, Tap>> {                                                                         \
        static constexpr auto one = vemiFilterSeparable_##name##_C1R, oneL = vemiFilterSeparable_##name##_C1R_L;     \
        static constexpr auto three = vemiFilterSeparable_##name##_C3R, threeL = vemiFilterSeparable_##name##_C3R_L, \
                              four = vemiFilterSeparable_##name##_C4R, fourL = vemiFilterSeparable_##name##_C4R_L;   \
    };
using Bytes = Types<uint8_t, uint8_t, int16_t>;
using BytesToShorts = Types<uint8_t, int16_t, int16_t>;
using Shorts = Types<int16_t, int16_t, int16_t>;
using Words = Types<uint16_t, uint16_t, float>;
using Floats = Types<float, float, float>;
FUNCTIONS(8u, uint8_t, uint8_t, int16_t)
FUNCTIONS(8u16s, uint8_t, int16_t, int16_t)
FUNCTIONS(16s, int16_t, int16_t, int16_t)
FUNCTIONS(16u, uint16_t, uint16_t, float)
FUNCTIONS(32f, float, float, float)

// A specification and a work buffer of just the size they need, at odd addresses.
template <class T>
class Filter {
public:
    using Src = typename T::Src;
    using Dst = typename T::Dst;
    using Taps = std::vector<typename T::Tap>;

    // The memory is sized in the initializers, before the body writes the taps into it. The width
    // must be at least that of the images filtered later, because the work buffer is sized for it.
    Filter(const Taps& row, const Taps& column, int divisor, int channels, int width)
        : channels(channels),
          kernelSize{static_cast<int>(row.size()), static_cast<int>(column.size())},
          specMemory(specSize(), 1),
          buffer(bufferSize(width), 3) {
        // gtest's ASSERT macros cannot be used in a constructor, so a failed init is reported and
        // the object still comes into being.
        EXPECT_EQ(init(row.data(), column.data(), divisor), StatusOk);
    }

    const SeparableSpec* spec() const { return reinterpret_cast<const SeparableSpec*>(specMemory.data()); }

    // Steps are in bytes. The border value must point to a sample even where the border kind has
    // no use for it, since the one-channel case reads it here.
    Status operator()(const Src* src, int srcStep, Dst* dst, int dstStep, ImageSize size, BorderType border,
                      const Src* value, bool classic = true) const {
        using F = Functions<T>;
        // The parameter value hides the outer one on purpose: it is a single sample for one
        // channel and a pointer to one sample per channel otherwise, and the generic lambda takes
        // both.
        const auto call = [&](auto function, auto value) {
            return function(src, srcStep, dst, dstStep, size, border, value, spec(), buffer.data());
        };
        if (channels == 1) return call(classic ? F::one : F::oneL, *value);
        if (channels == 3) return call(classic ? F::three : F::threeL, value);
        return call(classic ? F::four : F::fourL, value);
    }

private:
    int specSize() const {
        int size = 0;
        EXPECT_EQ(vemiFilterSeparableGetSpecSize(kernelSize, T::kernelType, channels, &size), StatusOk);
        return size;
    }
    // Asks for a height of 1 and for 8-bit samples whatever the image is, so taller images and
    // wider samples have to manage with the same buffer.
    int bufferSize(int width) const {
        int size = 0;
        EXPECT_EQ(vemiFilterSeparableGetBufferSize({width, 1}, kernelSize, DataType8u, T::kernelType, channels, &size),
                  StatusOk);
        return size;
    }
    // Overload resolution on the tap pointer picks between the two init functions.
    Status init(const int16_t* row, const int16_t* column, int divisor) {
        return vemiFilterSeparableInit_16s(row, column, kernelSize, divisor, 0, DataType8u, channels,
                                           reinterpret_cast<SeparableSpec*>(specMemory.data()));
    }
    // Float taps have no divisor, so the argument is dropped. The model has to use a scale of 1
    // for them.
    Status init(const float* row, const float* column, int) {
        return vemiFilterSeparableInit_32f(row, column, kernelSize, DataType8u, channels,
                                           reinterpret_cast<SeparableSpec*>(specMemory.data()));
    }

    // These two must stay ahead of the buffers: members are initialized in the order of
    // declaration, and the size queries read both.
    int channels;
    ImageSize kernelSize;
    // The const call operator still writes to the work buffer, so one Filter cannot serve two
    // calls at the same time.
    GuardedBuffer specMemory, buffer;
};

template <class T>
struct SeparableFilter : testing::Test {};
using AllTypes = testing::Types<Bytes, BytesToShorts, Shorts, Words, Floats>;
TYPED_TEST_SUITE(SeparableFilter, AllTypes);

// All numbers here are exact in floats, so that the order of summation does not matter.
TYPED_TEST(SeparableFilter, EqualsItsModelAlsoInPlace) {
    using Src = typename TypeParam::Src;
    using Dst = typename TypeParam::Dst;
    // The divisor is applied to the row sum and again to the column sum, so 8 divides by 64 in
    // total and -4 by 16. Its values are powers of two, which keeps the quotients exact. Several
    // kernels are larger than their image, so a border position may have to be reflected more than
    // once.
    constexpr struct {
        ImageSize kernel, size;
        BorderType border;
        int divisor;
    } cases[] = {
        {{1, 1}, {9, 3}, BorderConstant, 1},
        {{3, 3}, {21, 9}, BorderMirror, 1},
        {{3, 3}, {34, 3}, BorderConstant, 1},
        {{3, 5}, {7, 3}, BorderReplicate, 1},
        {{3, 3}, {1, 1}, BorderConstant, 2},
        {{5, 5}, {22, 7}, BorderConstant, 8},
        {{5, 5}, {2, 3}, BorderMirror, 8},
        {{5, 3}, {9, 5}, BorderReplicate | BorderInMemoryBottom | BorderInMemoryRight, -4},
        {{2, 4}, {17, 6}, BorderReplicate, 4},
        {{4, 2}, {10, 1}, BorderMirror, 4},
        {{6, 6}, {5, 8}, BorderConstant | BorderInMemoryTop | BorderInMemoryLeft, 8},
        {{7, 7}, {2, 2}, BorderMirror | BorderInMemoryBottom | BorderInMemoryLeft, 8},
        {{7, 7}, {1, 1}, BorderMirror | BorderInMemoryTop | BorderInMemoryRight, 8},
        {{11, 9}, {3, 2}, BorderMirror, 16},
        {{8, 7}, {40, 3}, BorderReplicate, 8},
        {{15, 15}, {33, 12}, BorderInMemory, 16},
        {{1, 31}, {5, 4}, BorderMirror, 8},
        {{31, 1}, {5, 4}, BorderReplicate, 8},
    };
    constexpr bool floatTaps = std::is_same_v<typename TypeParam::Tap, float>;
    for (const auto& [kernel, size, border, divisor] : cases) {
        for (int channels : {1, 3, 4}) {
            SCOPED_TRACE(testing::Message()
                         << kernel.width << " x " << kernel.height << " taps, " << size.width << " x " << size.height
                         << ", border " << border << ", channels " << channels);
            typename Filter<TypeParam>::Taps row, column;
            // Gives -1, 4, 2, 0, 5, 3, 1 and then repeats. The lack of symmetry would expose taps
            // applied in reverse.
            for (int j = 0; j < kernel.width; ++j) row.push_back(j * 5 % 7 - 1);
            // Odd widths get 1, 2, 1, 2 and so on, even widths -1, 0, 1, 2, so both plain and
            // partly cancelling columns occur.
            for (int j = 0; j < kernel.height; ++j) column.push_back(size.width % 2 ? 1 + j % 2 : j - 1);
            const Filter<TypeParam> filter(row, column, divisor, channels, size.width);
            const int scale = floatTaps ? 1 : divisor;

            // Only the pixels that the border declares real are there.
            const int anchorX = (kernel.width - 1) / 2, anchorY = (kernel.height - 1) / 2;
            // For an even kernel the anchor is left of the middle: 4 taps put it at 1, with one
            // pixel needed before it and two after. The 6 x 6 case with real pixels above and to
            // the left gets an anchor of 2, so its 5 x 8 image is stored as 7 x 10.
            const int left = border & BorderInMemoryLeft ? anchorX : 0, top = border & BorderInMemoryTop ? anchorY : 0;
            const int right = border & BorderInMemoryRight ? kernel.width - 1 - anchorX : 0;
            const int bottom = border & BorderInMemoryBottom ? kernel.height - 1 - anchorY : 0;
            const GuardedImage<Src> src(left + size.width + right, top + size.height + bottom, channels, {.gap = 1});
            const GuardedImage<Dst> dst(size.width, size.height, channels, {.guard = Guard::Before, .gap = 1});
            src.randomize(kernel.width, 0, 200);
            for (int y = 0; y < top + size.height + bottom; ++y) {
                for (int i = 0; i < (left + size.width + right) * channels; ++i) {
                    // Whole numbers keep float sums exact, while integer samples are unchanged.
                    // The channel index runs across the entire row from x = 0, which works because
                    // channels are interleaved.
                    src.at(0, y, i) = std::floor(src.at(0, y, i));
                }
            }

            // Different for each channel, so that a mixed-up channel shows in the result.
            const Src value[] = {7, 100, 33, 64};
            std::vector<Dst> expected;
            // Models the first pass for one output column. The row y may lie outside the image,
            // but x is inside it, and both passes stay unrounded.
            const auto rowSum = [&](int x, int y, int c) {
                const int realY = place(y, size.height, false, false, border & 15);
                // Rows inside the image also go through the bottom test, which does no harm, as y
                // is then a valid row either way.
                const bool inMemory = border & (y < 0 ? BorderInMemoryTop : BorderInMemoryBottom);
                double sum = 0;
                for (int j = 0; j < kernel.width; ++j) {
                    const int i = place(x - anchorX + j, size.width, border & BorderInMemoryLeft,
                                        border & BorderInMemoryRight, border & 15);
                    // A row beyond a constant border consists of the border value throughout, even
                    // at columns that exist. If the rows there are in memory, just the columns
                    // without a real pixel take the value.
                    const bool constant = i == none || (!inMemory && realY == none);
                    sum += row[j] * (constant ? value[c] : src.at(left + i, top + (inMemory ? y : realY), c));
                }
                return sum / scale;
            };
            // Splits a flat index into channel, column and row. With a width of 9 and 3 channels,
            // 32 is channel 2 of pixel 10, which is column 1 of row 1.
            for (int i = 0; i < size.width * size.height * channels; ++i) {
                double sum = 0;
                for (int j = 0; j < kernel.height; ++j) {
                    sum += column[j] *
                           rowSum(i / channels % size.width, i / channels / size.width - anchorY + j, i % channels);
                }
                sum /= scale;
                if (std::is_integral_v<Dst>) {
                    // Clamping has to come before the cast, because converting a double that does
                    // not fit an integer type is undefined. The cast then truncates toward zero.
                    sum = std::clamp<double>(sum, std::numeric_limits<Dst>::min(), std::numeric_limits<Dst>::max());
                }
                expected.push_back(static_cast<Dst>(sum));
            }

            Src* const first = &src.at(left, top);
            ASSERT_EQ(filter(first, src.step(), dst.data(), dst.step(), size, border, value), StatusOk);
            EXPECT_EQ(dst.values(), expected);
            EXPECT_TRUE(dst.paddingIntact());
            // The in-place run must come last, since it overwrites the source from which the
            // expected values were computed. It goes through the _L functions, whereas the run
            // above uses the others.
            if constexpr (std::is_same_v<Src, Dst>) {
                ASSERT_EQ(filter(first, src.step(), first, src.step(), size, border, value, false), StatusOk);
                for (int y = 0; y < size.height; ++y) {
                    const Dst* result = &src.at(left, top + y);
                    const int values = size.width * channels;
                    EXPECT_TRUE(std::equal(result, result + values, &expected[y * values])) << "in place, row " << y;
                }
            }
        }
    }
}

// A white image with a replicated border gives the same sum at every pixel. The row taps lie
// around the limit of 16 bits: 128 x 255 = 32640 still fits, 129 x 255 = 32895 does not. The
// largest pair, 32767 x 255 x 639 = 5339218815, also exceeds 32 bits.
TEST(Separable, HoldsTheLargestSumsOfBytes) {
    const std::vector<uint8_t> white(32, 255);
    for (auto [left, right] : {std::pair{127, 1}, {128, 0}, {-128, 0}, {-1, -127}, {64, 65}, {127, 0}, {32767, 0}}) {
        for (auto [upper, lower] : {std::pair{512, 0}, {-256, -256}, {3, -515}, {1, 0}, {3, 0}, {1, 1}, {639, 0}}) {
            for (const int divisor : {1, 32, 64}) {
                const Filter<BytesToShorts> filter({static_cast<int16_t>(left), static_cast<int16_t>(right)},
                                                   {static_cast<int16_t>(upper), static_cast<int16_t>(lower)}, divisor,
                                                   1, 16);
                std::vector<int16_t> dst(32);
                ASSERT_EQ(filter(white.data(), 16, dst.data(), 32, {16, 2}, BorderReplicate, white.data()), StatusOk);
                const float sum = 255.0f * (left + right) * (upper + lower);  // may be too long for a float
                // Divides by the square because both passes divide. For 128 and 512 with divisor
                // 32, 16711680 / 1024 = 16320 is in range, while divisor 1 saturates at 32767.
                const auto result = std::clamp<float>(sum / (divisor * divisor), INT16_MIN, INT16_MAX);
                EXPECT_EQ(dst, std::vector<int16_t>(32, static_cast<int16_t>(result)))
                    << left << ' ' << right << ", " << upper << ' ' << lower << " by " << divisor;
            }
        }
    }
}

// What the row above a one-pixel image contributes, which is the border value or, as a replicated pixel, the same
// value.
template <class T>
typename T::Dst rowAbove(const typename Filter<T>::Taps& row, typename T::Tap tap, int divisor, int channels,
                         typename T::Src value, BorderType border) {
    // With three column taps the anchor is the middle one, so the first tap falls on the row
    // above. The zeros remove the pixel's own row and the one below.
    const Filter<T> filter(row, {tap, 0, 0}, divisor, channels, 1);
    const typename T::Src values[4] = {value, value, value, value};
    typename T::Dst dst[4];
    EXPECT_EQ(filter(values, sizeof values, dst, sizeof dst, {1, 1}, border, values), StatusOk);
    return dst[0];
}

// 13 / 5 and 13 x (1 / 5) differ in the last bit, and truncation makes it visible.
TEST(Separable, DividesOnlyConstantRowsOfOneChannel) {
    // The exact result is 13 x 175 / 25 = 91. As floats, 13 / 5 lands just below 2.6 and ends as
    // 90 after truncation, whereas 13 times the rounded 1 / 5 lands just above and gives 91.
    for (int channels : {1, 3, 4}) {
        EXPECT_EQ(rowAbove<BytesToShorts>({0, 1, 0}, 175, 5, channels, 13, BorderConstant), channels == 1 ? 90 : 91);
        EXPECT_EQ(rowAbove<Shorts>({0, 1, 0}, 175, 5, channels, 13, BorderConstant), channels == 1 ? 90 : 91);
        EXPECT_EQ(rowAbove<Shorts>({0, 1, 0}, 175, 5, channels, 13, BorderReplicate), 91);
        // Added from left to right, 1e8 + 1 stays 1e8 in a float and the total would be 2. Getting
        // 3 requires the large terms to cancel before any 1 is added to them.
        EXPECT_EQ(rowAbove<Floats>({1e8f, 1, -1e8f, 1, 1}, 1, 1, channels, 1, BorderConstant), 3) << "in four sums";
    }
}

TEST(Separable, IgnoresTheUpperBitsOfABorderValue) {
    using Wide = Status(VEMCV_CALL*)(const uint8_t*, int32_t, uint8_t*, int32_t, ImageSize, int32_t, uint32_t,
                                     const SeparableSpec*, uint8_t*);
    // Views the function as taking a 32-bit border value, so that the caller can fill the bits
    // above the byte that the function declares.
    const auto wide = reinterpret_cast<Wide>(reinterpret_cast<void*>(vemiFilterSeparable_8u_C1R));
    const Filter<Bytes> filter({1, 1, 1}, {1}, 1, 1, 1);
    uint8_t pixel = 1, dst, buffer[256];
    ASSERT_EQ(wide(&pixel, 1, &dst, 1, {1, 1}, BorderConstant, 0xFFFFFF05, filter.spec(), buffer), StatusOk);
    // The pixel 1 has a border value of 5 on each side, the low byte of the argument: 5 + 1 + 5 =
    // 11.
    EXPECT_EQ(dst, 11);
}

TEST(Separable, ReportsPublicSizes) {
    int size = 0;
    const auto specSize = [&](ImageSize kernel, DataTypeCode type) {
        EXPECT_EQ(vemiFilterSeparableGetSpecSize_L(kernel, type, 3, &size), StatusOk);
        return size;
    };
    // Without its eight taps each size is 127 bytes: 143 - 8 x 2 here and 159 - 8 x 4 for floats.
    EXPECT_EQ(specSize({3, 5}, DataType16s), 143);
    EXPECT_EQ(specSize({3, 5}, DataType32f), 159);

    const auto bufferSize = [&](int width, ImageSize kernel, DataTypeCode type, int channels) {
        EXPECT_EQ(vemiFilterSeparableGetBufferSize_L({width, 9}, kernel, DataType16u, type, channels, &size), StatusOk);
        return size;
    };
    EXPECT_EQ(bufferSize(100, {3, 5}, DataType32f, 1), 2172);
    EXPECT_EQ(bufferSize(100, {3, 5}, DataType32f, 3), 6348);
    EXPECT_EQ(bufferSize(1, {1, 1}, DataType16s, 1), 80);
    EXPECT_EQ(bufferSize(640, {5, 5}, DataType16s, 4), 51764);

    // A marker that the failing calls below must leave alone. For the second kernel, 2^12 columns
    // times 2^18 rows are 2^30 values, which at four bytes each come to 2^32 bytes and wrap in 32
    // bits.
    size = 1;
    for (ImageSize kernel :
         {ImageSize{INT_MAX, INT_MAX}, {1, 1 << 18}}) {  // the second one's size wraps to a small one
        EXPECT_EQ(vemiFilterSeparableGetBufferSize({1 << 12, 1}, kernel, DataType8u, DataType16s, 1, &size),
                  StatusSizeAboveLimit);
    }
    EXPECT_EQ(vemiFilterSeparableGetSpecSize({INT_MAX, 1}, DataType16s, 1, &size), StatusSizeAboveLimit);
    EXPECT_EQ(size, 1) << "a failure writes nothing";
}

TEST(Separable, WritesThePublicRecord) {
    constexpr int untouched = 0x55555555;
    // 24 words are 96 bytes: 64 before the taps, then room for exactly eight floats. The fill
    // pattern shows which words init leaves alone.
    std::vector<int32_t> spec(24, untouched);
    const auto pSpec = reinterpret_cast<SeparableSpec*>(spec.data());
    const int32_t address = static_cast<int32_t>(reinterpret_cast<uintptr_t>(pSpec));
    // Copies the ten words of the record and the one after it, which must keep the fill pattern.
    const auto header = [&] { return std::vector(spec.begin(), spec.begin() + 11); };

    const int16_t shorts[] = {1, -2, 3, 4, 5};
    ASSERT_EQ(vemiFilterSeparableInit_16s(shorts, shorts, {3, 5}, -3, 77, DataType16s, 4, pSpec), StatusOk);
    // Words 5 to 8 are 32-bit addresses: row taps as shorts, row taps as floats, then the same for
    // the column, with 0 for the kind not in use. The column follows the row directly, at 64 + 3 x
    // 2 = 70.
    EXPECT_EQ(header(), (std::vector{0, 3, 5, -3, 77, address + 64, 0, address + 70, 0, 4, untouched}));
    const auto taps = reinterpret_cast<const int16_t*>(&spec[16]);
    EXPECT_EQ(std::vector(taps, taps + 8), (std::vector<int16_t>{1, -2, 3, 1, -2, 3, 4, 5}));

    const float floats[] = {1, -2, 3, 4, 5};
    ASSERT_EQ(vemiFilterSeparableInit_32f_L(floats, floats, {3, 5}, DataType16u, 1, pSpec), StatusOk);
    // The same memory is used again, so init must also reset what floats do not need: the divisor
    // goes from -3 to 1, the 77 to 0 and the short addresses to 0.
    EXPECT_EQ(header(), (std::vector{1, 3, 5, 1, 0, 0, address + 64, 0, address + 76, 1, untouched}));
    const auto floatTaps = reinterpret_cast<const float*>(&spec[16]);
    EXPECT_EQ(std::vector(floatTaps, floatTaps + 8), (std::vector<float>{1, -2, 3, 1, -2, 3, 4, 5}));
}

TEST(Separable, ReportsTheFirstFaultInItsOrder) {
    int size;
    // Most calls in this test have several faults at once, and the expected status tells which is
    // checked first. The _L query looks at the size before the pointer, the other one at the
    // pointer first.
    EXPECT_EQ(vemiFilterSeparableGetSpecSize_L({0, 1}, 0, 0, nullptr), StatusBadSize);
    EXPECT_EQ(vemiFilterSeparableGetSpecSize({0, 1}, 0, 0, nullptr), StatusNullPointer);
    EXPECT_EQ(vemiFilterSeparableGetSpecSize({1, 1}, DataType8u, 2, &size), StatusBadDataType);
    EXPECT_EQ(vemiFilterSeparableGetBufferSize_L({1, 1}, {1, 0}, 0, 0, 0, nullptr), StatusBadSize);
    EXPECT_EQ(vemiFilterSeparableGetBufferSize({1, 1}, {1, 0}, 0, 0, 0, nullptr), StatusNullPointer);
    EXPECT_EQ(vemiFilterSeparableGetBufferSize({1, 1}, {1, 1}, 0, DataType16s, 2, &size), StatusBadDataType);
    EXPECT_EQ(vemiFilterSeparableGetBufferSize({1, 1}, {1, 1}, DataType8u, DataType16s, 2, &size),
              StatusBadChannelCount);

    uint8_t spec[256], buffer[256];
    const auto pSpec = reinterpret_cast<SeparableSpec*>(spec);
    const int16_t taps[] = {0, 1, 0};
    const float floatTaps[] = {0, 1, 0};
    const auto init = [&](ImageSize kernel, int divisor, DataTypeCode type, int channels) {
        return vemiFilterSeparableInit_16s(taps, taps, kernel, divisor, 0, type, channels, pSpec);
    };
    EXPECT_EQ(vemiFilterSeparableInit_16s(taps, nullptr, {0, 3}, 0, 0, 0, 0, pSpec), StatusNullPointer);
    // From here each call mends one fault of the previous one, which gives the order size, data
    // type, channel count, divisor.
    EXPECT_EQ(init({0, 3}, 0, DataType32f, 2), StatusBadSize);
    EXPECT_EQ(init({3, 3}, 0, DataType32f, 2), StatusBadDataType);
    EXPECT_EQ(init({3, 3}, 0, DataType8u, 2), StatusBadChannelCount);
    EXPECT_EQ(init({3, 3}, 0, DataType8u, 1), StatusZeroDivisor);
    EXPECT_EQ(vemiFilterSeparableInit_32f(floatTaps, floatTaps, {3, 3}, DataType16s, 1, pSpec), StatusBadDataType);
    // Leaves a valid specification with float taps, which the filter calls below depend on.
    ASSERT_EQ(vemiFilterSeparableInit_32f(floatTaps, floatTaps, {3, 3}, DataType8u, 1, pSpec), StatusOk);

    int16_t src[12] = {}, dst[12] = {1}, value[3] = {};
    // The parameters value and pSpec hide the outer variables so that a call can pass null for
    // either.
    const auto filter = [&](int srcStep, int dstStep, ImageSize size, BorderType border, const int16_t* value,
                            const SeparableSpec* pSpec) {
        return vemiFilterSeparable_16s_C3R(src, srcStep, dst, dstStep, size, border, value, pSpec, buffer);
    };
    EXPECT_EQ(filter(0, 0, {0, 1}, 0, nullptr, nullptr), StatusNullPointer);
    EXPECT_EQ(filter(0, 0, {2, 0}, 0, nullptr, pSpec), StatusBadSize);
    EXPECT_EQ(filter(0, 0, {2, 1}, BorderReplicate, nullptr, pSpec), StatusNullPointer) << "whatever the border";
    // A row takes 2 x 3 x 2 = 12 bytes. The destination step of 11 is too short, and that is
    // reported ahead of the odd source step.
    EXPECT_EQ(filter(13, 11, {2, 1}, 0, value, pSpec), StatusBadStep);
    // 0x2AAAAAAB pixels of 6 bytes are 2^32 + 2 bytes. In 32 bits that wraps to 2, and the step of
    // 24 would wrongly seem long enough.
    EXPECT_EQ(filter(24, 24, {0x2AAAAAAB, 1}, 0, value, pSpec), StatusBadStep) << "a row size beyond 32 bits";
    EXPECT_EQ(filter(12, 13, {2, 1}, 0, value, pSpec), StatusMisalignedStep);
    // The specification does not suit this function either, as the last call shows, so the border
    // is checked before the kind of taps.
    for (BorderType border : {0, 0x70, 2, 0xF2, 4, 0x101, -1}) {
        EXPECT_EQ(filter(12, 12, {2, 1}, border, value, pSpec), StatusBadBorder) << border;
    }
    EXPECT_EQ(filter(12, 12, {2, 1}, BorderReplicate, value, pSpec), StatusBadArgument) << "float taps for integers";
    // The marker from the initializer is still there, so none of the refused calls wrote to the
    // first sample.
    EXPECT_EQ(dst[0], 1);
}

// The constants are bits of the SSE control register MXCSR: with 0x1F80 every exception is masked
// and no flag is set.
TEST(Separable, RestoresTheControlOfDenormalsButKeepsOtherFlags) {
    constexpr unsigned noTraps = 0x1F80, denormalMask = 0x100, denormalFlag = 2, inexactFlag = 0x20;
    const unsigned caller = _mm_getcsr();
    const auto controlAfter = [&](unsigned control, auto pixel, float tap = 0.1f) {
        const Filter<std::conditional_t<sizeof pixel == 4, Floats, Words>> filter({tap}, {1}, 1, 1, 1);
        auto dst = pixel;
        // The filter is built before the switch, and the caller's state returns before any check,
        // so the filter call is what runs under the test's control value.
        _mm_setcsr(control);
        const Status status = filter(&pixel, 4, &dst, 4, {1, 1}, BorderReplicate, &pixel);
        const unsigned after = _mm_getcsr();
        _mm_setcsr(caller);
        EXPECT_EQ(status, StatusOk);
        return after;
    };
    EXPECT_EQ(controlAfter(noTraps, 0.3f), noTraps | inexactFlag);
    // With denormal exceptions unmasked on entry, the register comes back exactly as it was, so
    // even the inexact flag of 0.3 x 0.1 is gone.
    EXPECT_EQ(controlAfter(noTraps & ~denormalMask, 0.3f), noTraps & ~denormalMask);
    // A denormal pixel would trap if the filter computed with the caller's mask. The test passes
    // if the exception is masked during the work and unmasked again afterwards.
    EXPECT_EQ(controlAfter(noTraps & ~denormalMask, 1e-40f), noTraps & ~denormalMask);
    EXPECT_EQ(controlAfter(noTraps | denormalFlag, 0.3f), noTraps | denormalFlag | inexactFlag);
    // 65535 x 65536 = 4294901760 is exact in a float, so no inexact flag is due. Converting it to
    // a signed 32-bit integer would raise the invalid flag, so the sum must be limited before
    // that.
    EXPECT_EQ(controlAfter(noTraps, uint16_t{65535}, 65536), noTraps) << "a sum beyond 32 bits";
}

}  // namespace
