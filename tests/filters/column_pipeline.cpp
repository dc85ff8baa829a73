/*
 * Checks filters that take an array of row pointers and make each output row from as many
 * consecutive source rows as there are taps, weighted, summed and, for integers, divided. One
 * helper uses varied pixels with small sums to cover widths, tap counts and layouts. The other
 * fills each row with a single value, so that a difference between columns can only come from how
 * the columns are grouped. The tests built on it fix the order of additions, the rounding, the
 * saturation and the wrapping; the last ones cover the argument checks and buffer sizes.
 */
#include <gtest/gtest.h>

#include <algorithm>
#include <climits>
#include <numeric>
#include <vector>

#include "support/guarded.h"
#include "vemcv.h"

namespace {

// It must still be a real address: ReportsTheFirstFault expects a null buffer to be refused.
uint8_t buffer[1];  // no kind needs more

// The pointers lead into the image itself, so the image has to outlive them.
template <class T>
std::vector<const T*> rowPointers(const GuardedImage<T>& image, int height) {
    std::vector<const T*> rows;
    for (int y = 0; y < height; ++y) rows.push_back(&image.at(0, y));
    return rows;
}

// Filters rows of one value each, so that results differ only where the place decides. Source rows begin at a 16-byte
// boundary, destination rows `offset` bytes after one.
template <class D, class S>
std::vector<D> filterFlat(auto pipeline, std::vector<S> values, std::vector<S> kernel, int divisor, int width,
                          size_t offset = 0) {
    // With this height the last output row ends on the last source row: 6 values and 3 taps give 4
    // rows.
    const int taps = kernel.size(), rows = values.size(), height = rows - taps + 1;
    // The product is unsigned, so its negation wraps and the remainder is the padding up to the
    // next multiple of 16: 13 floats take 52 bytes and get 12 more. With signed numbers the
    // remainder would be negative.
    const auto toBoundary = [&](size_t valueBytes) { return static_cast<int>(-(width * valueBytes) % 16); };
    const GuardedImage<S> src(width, rows, 1, {toBoundary(sizeof(S)), Guard::Before});
    const GuardedImage<D> dst(width, height, 1, {toBoundary(sizeof(D)), Guard::Before, offset});
    for (int y = 0; y < rows; ++y) std::fill_n(&src.at(0, y), width, values[y]);
    EXPECT_EQ(pipeline(rowPointers(src, rows).data(), dst.data(), dst.step(), {width, height}, kernel.data(), taps,
                       divisor, buffer),
              StatusOk);
    return dst.values();
}

// Float filters take no divisor. This adapter accepts one and drops it, which gives them the
// parameter list that both helpers call.
Status column32f(const float* const* rows, float* dst, int step, ImageSize size, const float* kernel, int taps, int,
                 uint8_t* work) {
    return vemiFilterColumnPipeline_32f_C1R(rows, dst, step, size, kernel, taps, work);
}
Status column32fC3(const float* const* rows, float* dst, int step, ImageSize size, const float* kernel, int taps, int,
                   uint8_t* work) {
    return vemiFilterColumnPipeline_32f_C3R(rows, dst, step, size, kernel, taps, work);
}

// Sums so small that all kinds must give them exactly, whatever their arithmetic. `unit` multiplies the taps and is
// divided by again: large taps may take another way.
template <class S, class D>
void expectPlainSums(const char* kind, int channels, auto pipeline, int unit = 1) {
    // The taps are 0, 1, 2, 0, 1, 2 and so on, so 11 of them add up to 10. Squares modulo 7 are at
    // most 4, hence no sum is above 40 and even int8_t holds them all without saturation.
    for (int taps : {1, 2, 3, 4, 5, 8, 11}) {
        for (int width : {1, 3, 7, 8, 19, 37}) {
            for (const Layout& layout : {Layout{}, Layout{0, Guard::After, 1}, Layout{4, Guard::Before, 3}}) {
                SCOPED_TRACE(testing::Message()
                             << kind << " C" << channels << ", " << taps << " taps, width " << width);
                const int height = 3, rows = height + taps - 1;
                const GuardedImage<S> src(width, rows, channels, layout);
                const GuardedImage<D> dst(width, height, channels, layout);
                // The third index runs on past the channels of the first pixel, so it counts the
                // values along the whole row.
                for (int i = 0; i < width * channels * rows; ++i) src.at(0, i % rows, i / rows) = i * i % 7;
                std::vector<S> kernel(taps);
                for (int j = 0; j < taps; ++j) kernel[j] = j % 3 * unit;
                ASSERT_EQ(pipeline(rowPointers(src, rows).data(), dst.data(), dst.step(), {width, height},
                                   kernel.data(), taps, unit, buffer),
                          StatusOk);
                for (int y = 0; y < height; ++y) {
                    for (int i = 0; i < width * channels; ++i) {
                        int sum = 0;
                        for (int j = 0; j < taps; ++j) sum += j % 3 * src.at(0, y + j, i);
                        ASSERT_EQ(dst.at(0, y, i), sum) << "value " << i << " of row " << y;
                    }
                }
                ASSERT_TRUE(dst.paddingIntact());
            }
        }
    }
}

TEST(ColumnPipeline, FiltersRowsOfAnyWidthAndAddress) {
    expectPlainSums<int16_t, int16_t>("16s", 1, vemiFilterColumnPipeline_16s_C1R);
    expectPlainSums<int16_t, int16_t>("16s", 3, vemiFilterColumnPipeline_16s_C3R);
    expectPlainSums<int16_t, uint8_t>("16s8u", 1, vemiFilterColumnPipeline_16s8u_C1R);
    expectPlainSums<int16_t, uint8_t>("16s8u", 3, vemiFilterColumnPipeline_16s8u_C3R);
    expectPlainSums<int16_t, int8_t>("16s8s", 1, vemiFilterColumnPipeline_16s8s_C1R);
    expectPlainSums<int16_t, int8_t>("16s8s", 3, vemiFilterColumnPipeline_16s8s_C3R);
    expectPlainSums<uint16_t, uint16_t>("16u", 1, vemiFilterColumnPipeline_16u_C1R);
    // The taps reach 2 * 20000 = 40000 here, which uint16_t holds and int16_t would not.
    expectPlainSums<uint16_t, uint16_t>("16u", 3, vemiFilterColumnPipeline_16u_C3R, 20000);
    expectPlainSums<float, float>("32f", 1, column32f);
    expectPlainSums<float, float>("32f", 3, column32fC3);
    expectPlainSums<int16_t, int16_t>("Low", 1, vemiFilterColumnPipeline_Low_16s_C1R);
    expectPlainSums<int16_t, int16_t>("Low", 3, vemiFilterColumnPipeline_Low_16s_C3R);
}

// The values are chosen so that a 1 disappears when it is added to `big` or `-big` alone, but
// survives if the two large terms cancel first or if it meets another 1 first. The result
// therefore tells which additions came first.
TEST(ColumnPipeline, AddsFloatsInTheirFixedOrder) {
    const float big = 1 << 24;  // big + 1 is big
    // In the first case 1 survives because the equal outer taps are added first: (big - big) + 1.
    // The second has unequal outer taps and runs in order, (big + 1) - big = 0. In the third, the
    // grouped columns add the ones to `big` separately and lose both, while the last column joins
    // them to 2 first. In the sixth, 1 - big is exact, so the single columns keep the 1.
    const struct {
        std::vector<float> kernel, values;
        int grouped;  // columns, of 13
        float inGroup, single;
    } cases[] = {
        {{1, 1, 1}, {big, 1, -big}, 13, 1, 1},
        {{1, 1, .5f}, {big, 1, -2 * big}, 13, 0, 0},
        {{1, 1, 1, 1, 1}, {big, 1, 1, 0, 0}, 12, big, big + 2},
        {{1, 1, 1, 2, 1}, {big, 1, 1, 0, -big}, 12, 1, 0},
        {{1, 1, 1, 1}, {big, 1, -big, 0}, 8, 0, 1},
        {{1, 1, 1, 1, 1, 1, 1, 1, 1, 1}, {big, 0, 0, 0, 0, 0, 0, 0, 1, -big}, 8, 0, 1},
    };
    for (const auto& c : cases) {
        // All columns first get the value of the leftover ones, then the leading `grouped` columns
        // are overwritten.
        std::vector<float> expected(13, c.single);
        std::fill_n(expected.begin(), c.grouped, c.inGroup);
        EXPECT_EQ(filterFlat<float>(column32f, c.values, c.kernel, 1, 13), expected) << c.kernel.size() << " taps";
    }
}

TEST(ColumnPipeline, RoundsAndSaturates16s) {
    const auto to16s = vemiFilterColumnPipeline_16s_C1R;
    const auto to8u = vemiFilterColumnPipeline_16s8u_C1R;
    const auto to8s = vemiFilterColumnPipeline_16s8s_C1R;
    // Wrapping to 32 bits would flip the sign in the long cases. Four products of 32767 * 32767
    // add up to 4294705156, which would wrap to -262140 and saturate at the wrong end. In the last
    // case 15 / 6 is exactly 2.5, so the tiny error of the float additions decides between 2 and
    // 3.
    const struct {
        std::vector<int16_t> kernel, values;
        int divisor, as16s, as8u, as8s;
    } cases[] = {
        {{1}, {3}, 2, 2, 2, 2},  // to even
        {{1}, {-5}, 2, -2, 0, -2},
        {{1}, {-32768}, -1, 32767, 255, 127},
        {{32767, 32767, 32767}, {32767, 32767, 32767}, 1, 32767, 255, 127},  // beyond 32 bits
        {{32767, 32767, 32767, 32767}, {32767, 32767, 32767, 32767}, 1, 32767, 255, 127},
        {{32767, 32767, 32767, 32767}, {-32768, -32768, -32768, -32768}, 1, -32768, 0, -128},
        {{1, 1, 1, 1, 1}, {0, 1, 5, 8, 1}, 6, 2, 2, 2},  // 3 in another order of summation
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(testing::Message() << c.kernel.size() << " taps on " << c.values[0] << " / " << c.divisor);
        // These are two whole groups of eight columns and one left over, which must agree.
        const int width = 17;
        EXPECT_EQ(filterFlat<int16_t>(to16s, c.values, c.kernel, c.divisor, width),
                  std::vector<int16_t>(width, c.as16s));
        EXPECT_EQ(filterFlat<uint8_t>(to8u, c.values, c.kernel, c.divisor, width), std::vector<uint8_t>(width, c.as8u));
        EXPECT_EQ(filterFlat<int8_t>(to8s, c.values, c.kernel, c.divisor, width), std::vector<int8_t>(width, c.as8s));
    }
}

// Equal outer taps are paired from the second row on, in whole groups of eight columns: 2.5 there, else a little more.
TEST(ColumnPipeline, Pairs16sTapsBelowTheFirstRow) {
    // The column repeats after three rows, so each of the four output rows sums to 15, and 15 / 6
    // is 2.5. Rows 0 and 3 even see the same values in the same order, so only their place can
    // make them differ.
    const std::vector<int16_t> column = {1, 0, 14, 1, 0, 14};
    const auto result = filterFlat<int16_t>(vemiFilterColumnPipeline_16s_C1R, column, {1, 1, 1}, 6, 9);
    const auto row = [&](int y) { return std::vector(result.begin() + 9 * y, result.begin() + 9 * (y + 1)); };
    EXPECT_EQ(row(0), std::vector<int16_t>(9, 3));
    EXPECT_EQ(row(3), (std::vector<int16_t>{2, 2, 2, 2, 2, 2, 2, 2, 3}));
}

TEST(ColumnPipeline, Sums16uExactly) {
    // The taps run from 65000 to 65299 and add up to 300 * 65000 + 44850 = 19544850. That is the
    // divisor used below, so equal pixels of 40000 must come back unchanged, though the sum before
    // the division is far beyond 32 bits.
    const std::vector<uint16_t> ramp300 = [] {
        std::vector<uint16_t> taps(300);
        std::iota(taps.begin(), taps.end(), 65000);
        return taps;
    }();
    // Halves go to the even neighbour: 5 / 2 gives 2 and 7 / 2 gives 4. The two cases around the
    // 32-bit limit have sums of 32768 * 65535 = 2147450880, just below 2^31, and 32769 * 65535 =
    // 2147516415, just above it.
    const struct {
        std::vector<uint16_t> kernel, values;
        int divisor, expected;
    } cases[] = {
        {{1}, {5}, 2, 2},
        {{1}, {7}, 2, 4},
        {{1, 1}, {65535, 65535}, 1, 65535},
        {{1, 1}, {65535, 65535}, -1, 0},
        {{0, 65535, 0}, {7, 32769, 7}, 65535, 32769},
        {{65535, 65535, 65535}, {65535, 65535, 65535}, 196605, 65535},
        {{0, 32768, 0}, {7, 65535, 7}, 32768, 65535},
        {{16384, 16384}, {65535, 65535}, 32768, 65535},  // the last to fit 32 bits
        {{16385, 16384}, {65535, 65535}, 32769, 65535},
        {ramp300, std::vector<uint16_t>(300, 40000), 19544850, 40000},
    };
    for (const auto& c : cases) {
        EXPECT_EQ(filterFlat<uint16_t>(vemiFilterColumnPipeline_16u_C1R, c.values, c.kernel, c.divisor, 17),
                  std::vector<uint16_t>(17, c.expected))
            << c.kernel.size() << " taps of " << c.kernel[0] << " / " << c.divisor;
    }
}

// Sums beyond 16 bits wrap before the division in groups of columns, and after it in the columns that remain.
TEST(ColumnPipeline, WrapsLow16sSumsByGroups) {
    // Taps 1, 2, 1 on 20000 make 80000, which wraps to 14464 and gives 3616 after division by 4;
    // without wrapping it is 20000. Likewise 16 * 3000 = 48000 wraps to -17536, and a sixteenth of
    // that is -1096. How many columns are grouped depends on the taps, the height and the
    // destination offset, where 2 bytes means one value past a 16-byte boundary.
    const struct {
        std::vector<int16_t> kernel;
        int16_t value;
        int divisor, height, width, offset, grouped;
        int16_t inGroup, single;
    } cases[] = {
        {{1, 2, 1}, 20000, 4, 1, 30, 0, 16, 3616, 20000},       {{1, 2, 1}, 20000, 4, 1, 30, 2, 24, 3616, 20000},
        {{1, 1, 1, 1}, 20000, 4, 1, 30, 2, 16, 3616, 20000},    {{1, 4, 6, 4, 1}, 3000, 16, 2, 30, 0, 16, -1096, 3000},
        {{1, 4, 6, 4, 1}, 3000, 16, 3, 30, 2, 30, -1096, 3000},
    };
    for (const auto& c : cases) {
        const std::vector<int16_t> values(c.kernel.size() + c.height - 1, c.value);
        std::vector<int16_t> expected;
        // The column decides which value is expected, and it is the same in each row.
        for (int i = 0; i < c.width * c.height; ++i) expected.push_back(i % c.width < c.grouped ? c.inGroup : c.single);
        EXPECT_EQ(
            filterFlat<int16_t>(vemiFilterColumnPipeline_Low_16s_C1R, values, c.kernel, c.divisor, c.width, c.offset),
            expected)
            << c.kernel.size() << " taps, height " << c.height << ", offset " << c.offset;
    }
}

// Sources, sizes and the row pointers are checked before the step, and the scratch buffer and
// divisor come last. Each case holds later faults too, so that only this order gives the expected
// status.
TEST(ColumnPipeline, ReportsTheFirstFault) {
    int16_t pixels[8] = {}, result[16], kernel[3] = {1, 1, 1};
    const int16_t* rows[] = {pixels, pixels, pixels, nullptr};
    // Height plus taps minus 1 row pointers are examined. A height of 2 with 3 taps reaches the
    // null fourth row, while a height of 1 with 0 taps examines none, so there the tap count is
    // reported instead. A width of 2^30 makes rows of 2^31 bytes, more than an int step can state.
    const struct {
        const int16_t* const* rows;
        int step;
        ImageSize size;
        int taps, divisor;
        uint8_t* buffer;
        Status expected;
    } cases[] = {
        {rows, 16, {8, 1}, 3, 1, buffer, StatusOk},  // the fourth row is never looked at
        {nullptr, 0, {0, 0}, 0, 0, nullptr, StatusNullPointer},
        {rows, 0, {0, 1}, 0, 0, nullptr, StatusBadSize},
        {rows, 0, {8, 2}, 3, 0, nullptr, StatusNullPointer},
        {rows + 3, 0, {8, 3}, 0, 0, nullptr, StatusNullPointer},
        {rows + 3, 0, {8, 1}, 0, 0, nullptr, StatusBadSize},
        {rows, 0, {8, 2}, INT_MAX, 0, nullptr, StatusBadSize},  // more rows than memory has pointers
        {rows, 15, {8, 1}, 3, 0, nullptr, StatusBadStep},
        {rows, 16, {1 << 30, 1}, 3, 0, nullptr, StatusBadStep},
        {rows, 17, {8, 1}, 3, 0, nullptr, StatusMisalignedStep},
        {rows, 16, {8, 1}, 3, 0, nullptr, StatusNullPointer},
        {rows, 16, {8, 1}, 3, 0, buffer, StatusBadArgument},
    };
    // The loop variable has to be a reference, because the case number printed on failure is its
    // distance from the start of the array.
    for (const auto& c : cases) {
        EXPECT_EQ(vemiFilterColumnPipeline_16s_C1R(c.rows, result, c.step, c.size, kernel, c.taps, c.divisor, c.buffer),
                  c.expected)
            << "case " << &c - cases;
    }
}

TEST(ColumnPipeline, ReportsBufferSizes) {
    const struct {
        decltype(&vemiFilterColumnPipelineGetBufferSize_16s_C1R) query;
        int width, expected;
    } cases[] = {
        {vemiFilterColumnPipelineGetBufferSize_16s_C1R, 5, 160},
        {vemiFilterColumnPipelineGetBufferSize_16s8u_C3R, 1, 208},
        {vemiFilterColumnPipelineGetBufferSize_16s8s_C1R, 1, 112},
        {vemiFilterColumnPipelineGetBufferSize_16u_C3R, 1000, 32},
        {vemiFilterColumnPipelineGetBufferSize_32f_C1R, 1000, 32},
        {vemiFilterColumnPipelineGetBufferSize_Low_16s_C1R, 9, 256},
        {vemiFilterColumnPipelineGetBufferSize_Low_16s_C3R, 1, 352},
    };
    for (const auto& c : cases) {
        int size = 0;
        EXPECT_EQ(c.query({c.width, 1}, 3, &size), StatusOk);
        EXPECT_EQ(size, c.expected) << "case " << &c - cases;
    }
    const auto query = vemiFilterColumnPipelineGetBufferSize_16s_C1R;
    // The 7 must survive all three failing queries, as a failure may not write a size.
    int size = 7;
    EXPECT_EQ(query({0, 1}, 3, nullptr), StatusNullPointer);
    EXPECT_EQ(query({1, 1}, 0, &size), StatusBadSize);
    EXPECT_EQ(query({200000000, 1}, 3, &size), StatusSizeAboveLimit);
    EXPECT_EQ(size, 7);
}

}  // namespace
