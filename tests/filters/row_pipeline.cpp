/*
 * Tests the row pipeline filters, which write each row through its own destination pointer.
 * filterRows asks a filter's size query for the work buffer and hides the differences between
 * signatures. On top of it, expectPlainSums compares small exact sums with a simple border model,
 * and filterFlat filters rows of equal pixels and returns the results as runs. In such a row the
 * exact result is the same everywhere, so a change of value reveals where the filter switches to
 * another arithmetic, and the expected runs fix those places.
 */
#include <gtest/gtest.h>
#include <xmmintrin.h>

#include <climits>
#include <type_traits>
#include <utility>
#include <vector>

#include "support/guarded.h"
#include "vemcv.h"

namespace {

// A filter with its size query, as arguments.
#define FILTER(KIND) vemiFilterRowBorderPipeline_##KIND, vemiFilterRowBorderPipelineGetBufferSize_##KIND

// Calls any of the filters, with no more work buffer than it asks for.
template <int channels, class S, class T, class K>
Status filterRows(auto filter, auto sizeQuery, const S* src, int step, T* const* dst, ImageSize size,
                  const std::vector<K>& kernel, int anchor, BorderType border, const S* value, int divisor) {
    const int taps = kernel.size();
    int32_t bytes = 0;
    // EXPECT rather than ASSERT, because ASSERT returns without a value and this function has to
    // return a Status.
    EXPECT_EQ(sizeQuery(size, taps, &bytes), StatusOk);
    const GuardedBuffer buffer(bytes, 1);
    const auto call = [&](auto... last) {
        return filter(src, step, dst, size, kernel.data(), taps, anchor, border, last..., buffer.data());
    };
    // Float kernels have no divisor argument, so divisor is ignored for them.
    const auto callWith = [&](auto borderValue) {
        if constexpr (std::is_same_v<K, float>)
            return call(borderValue);
        else
            return call(borderValue, divisor);
    };
    // Single-channel filters take the border value itself, three-channel ones a pointer to one
    // value per channel.
    if constexpr (channels == 1)
        return callWith(*value);
    else
        return callWith(value);
}

// Lies far outside any index that the tests can produce, so it cannot be mistaken for a real pixel
// beside the row.
constexpr int none = INT_MIN;

// Where the pixel at i comes from when the row has none there.
int sourceOf(int i, int width, BorderType border) {
    // Mirroring may overshoot the other end of a narrow row, so it repeats until the index lies
    // inside: with width 3, -4 becomes 4 and then 2 * 2 - 4 = 0.
    while (i < 0 || i >= width) {
        const bool left = i < 0;
        if (border & (left ? BorderInMemoryLeft : BorderInMemoryRight)) return i;
        switch (border & 0xF) {
            case BorderReplicate:
                return left ? 0 : width - 1;
            case BorderConstant:
                return none;
            default:
                // With a single pixel the reflections would swap i and -i forever, so that pixel
                // is returned at once.
                if (width == 1) return 0;
                i = left ? -i : 2 * (width - 1) - i;
        }
    }
    return i;
}

// Sums so small that all kinds must give them exactly, whatever their arithmetic. The source has no pixels but those
// that the border promises.
template <int channels, class S, class T, class K>
void expectPlainSums(auto filter, auto sizeQuery, int taps, int width, BorderType border, Layout layout) {
    const S value[3] = {4, 5, 6};
    for (int anchor : {0, taps / 2, taps - 1}) {
        SCOPED_TRACE(testing::Message() << "C" << channels << ", " << taps << " taps, anchor " << anchor << ", width "
                                        << width << ", border " << std::hex << border << ", gap " << layout.gap);
        // Real pixels beside the row are provided just as far as the kernel reaches: anchor on the
        // left, taps - 1 - anchor on the right.
        const int before = border & BorderInMemoryLeft ? anchor : 0;
        const int after = border & BorderInMemoryRight ? taps - 1 - anchor : 0, height = 2;
        const GuardedImage<S> src(before + width + after, height, channels, layout);
        const GuardedImage<T> dst(width, height, channels, layout);
        for (int y = 0; y < height; ++y) {
            // Runs over samples rather than pixels, with the channel index counting through the
            // whole row. The values stay between 0 and 6.
            for (int i = 0; i < (before + width + after) * channels; ++i) src.at(0, y, i) = (i * i + i / 5 + y) % 7;
        }
        std::vector<K> kernel(taps);
        // The taps repeat 1, 2, 3, 0. For 11 taps they add up to 18, so no sum exceeds 18 * 6 =
        // 108, which fits every type used here and is exact in float.
        for (int j = 0; j < taps; ++j) kernel[j] = (j + 1) % 4;

        T* const rows[] = {&dst.at(0, 0), &dst.at(0, 1)};
        ASSERT_EQ((filterRows<channels, S>(filter, sizeQuery, &src.at(before, 0), src.step(), rows, {width, height},
                                           kernel, anchor, border, value, 1)),
                  StatusOk);
        for (int y = 0; y < height; ++y) {
            for (int i = 0; i < width * channels; ++i) {
                const int x = i / channels, c = i % channels;
                int sum = 0;
                for (int j = 0; j < taps; ++j) {
                    // from may be negative on an in-memory side; before shifts it to the real
                    // pixel.
                    const int from = sourceOf(x - anchor + j, width, border);
                    sum += kernel[j] * (from == none ? value[c] : src.at(before + from, y, c));
                }
                ASSERT_EQ(T{dst.at(x, y, c)}, sum) << "at " << x << ", " << y << ", channel " << c;
            }
        }
        ASSERT_TRUE(dst.paddingIntact());
    }
}

TEST(RowPipeline, ExtendsRowsOfAnyWidthAndAddress) {
    for (int taps : {1, 3, 4, 5, 11}) {
        for (int width : {1, 4, 7, 46}) {
            for (BorderType border : {0x03, 0x41, 0x86, 0xF0}) {
                // The four widths give each combination of guard side and gap once: 1 is After
                // with gap 1, 4 After without, 7 Before with gap 1 and 46 Before without.
                const Layout layout = {
                    .padding = 4, .guard = width % 4 < 2 ? Guard::After : Guard::Before, .gap = size_t(width % 2)};
                expectPlainSums<1, int16_t, int16_t, int16_t>(FILTER(16s_C1R), taps, width, border, layout);
                expectPlainSums<3, int16_t, int16_t, int16_t>(FILTER(16s_C3R), taps, width, border, layout);
                expectPlainSums<1, uint16_t, uint16_t, uint16_t>(FILTER(16u_C1R), taps, width, border, layout);
                expectPlainSums<3, uint16_t, uint16_t, uint16_t>(FILTER(16u_C3R), taps, width, border, layout);
                expectPlainSums<1, uint8_t, int16_t, int16_t>(FILTER(8u16s_C1R), taps, width, border, layout);
                expectPlainSums<3, uint8_t, int16_t, int16_t>(FILTER(8u16s_C3R), taps, width, border, layout);
                expectPlainSums<1, int16_t, int16_t, int16_t>(FILTER(Low_16s_C1R), taps, width, border, layout);
                expectPlainSums<3, int16_t, int16_t, int16_t>(FILTER(Low_16s_C3R), taps, width, border, layout);
                expectPlainSums<1, float, float, float>(FILTER(32f_C1R), taps, width, border, layout);
                expectPlainSums<3, float, float, float>(FILTER(32f_C3R), taps, width, border, layout);
            }
        }
    }
}

// Filters a row of equal pixels, so that results differ only where the place decides. Gives them as runs: value, count.
using Runs = std::vector<std::pair<double, int>>;
// T comes before S so that callers name the destination type and may leave the source type to be
// deduced. width * channels must not exceed the 256 elements of dst.
template <int channels, class T, class S, class K>
Runs filterFlat(auto filter, auto sizeQuery, S value, const std::vector<K>& kernel, int divisor, int width,
                BorderType border = BorderReplicate) {
    // A full kernel of equal pixels lies on either side of the row, so borders in memory read the
    // same value too.
    const int beside = kernel.size() * channels;
    const std::vector<S> src(width * channels + 2 * beside, value);
    // The alignment is fixed because some filters change their arithmetic where the destination
    // reaches a boundary; otherwise the runs could vary from build to build.
    alignas(16) T dst[256];
    T* const row = dst;
    EXPECT_EQ((filterRows<channels>(filter, sizeQuery, &src[beside], int(width * channels * sizeof(S)), &row,
                                    {width, 1}, kernel, int(kernel.size() / 2), border, &value, divisor)),
              StatusOk);
    Runs runs;
    for (int x = 0; x < width; ++x) {
        // Looks at the last channel of each pixel alone.
        const double result = dst[x * channels + channels - 1];
        if (runs.empty() || runs.back().first != result) runs.push_back({result, 0});
        ++runs.back().second;
    }
    return runs;
}

using Shorts = std::vector<int16_t>;
using Words = std::vector<uint16_t>;
using Floats = std::vector<float>;

TEST(RowPipeline, Rounds16sInTheMiddleAndTruncatesAtTheEnds) {
    // In the first case the sum is 3 and 3 / 2 = 1.5. The end pixels, whose taps reach beside the
    // row, are truncated to 1, the two in the middle are rounded to 2. Seven taps leave three such
    // pixels at each end, so width 22 has 16 in the middle and width 23 has 17. In the last case
    // the exact quotient is about -15040.5, so tiny errors of the arithmetic decide between the
    // neighbours.
    const struct {
        Shorts kernel;
        int value, divisor, width;
        Runs expected;
    } cases[] = {
        {{1, 1, 1}, 1, 2, 4, {{1, 1}, {2, 2}, {1, 1}}},
        {{1, 1, 1}, -1, 2, 4, {{-1, 1}, {-2, 2}, {-1, 1}}},
        {{1, 1, 1, 1, 1}, 1, -3, 7, {{-1, 2}, {-2, 3}, {-1, 2}}},
        {{30000, 30000, 30000}, 3, 180000, 5, {{1, 1}, {2, 3}, {1, 1}}},  // too much for integers
        {{1, 1, 1, 1, 1, 1, 1}, 1, 2, 22, {{3, 22}}},                     // 16 in the middle count as ends
        {{1, 1, 1, 1, 1, 1, 1}, 1, 2, 23, {{3, 3}, {4, 17}, {3, 3}}},
        {{-32768, 0, 0, 0, 0, 0, 0}, -1, 21845, 23, {{1, 3}, {2, 17}, {1, 3}}},
        {{32767, 32767, 32767, 32767}, 32767, 131068, 20, {{32767, 20}}},  // beyond 32 bits
        {{-258, -136, 186, 219}, 65, 11, 8, {{64, 8}}},                    // even and odd taps apart; else 65
        {{-2628, 4837, -3924, 211}, 30001, 3000, 23, {{-15040, 2}, {-15041, 8}, {-15040, 13}}},  // four taps at once
    };
    for (const auto& c : cases) {
        EXPECT_EQ((filterFlat<1, int16_t, int16_t>(FILTER(16s_C1R), c.value, c.kernel, c.divisor, c.width)), c.expected)
            << c.kernel.size() << " taps from " << c.kernel[0] << ", width " << c.width;
    }
    // Three channels go in fours of pixels while more than four remain.
    const auto flat3 = [](int width) {
        return filterFlat<3, int16_t, int16_t>(FILTER(16s_C3R), 1, Shorts{1, 1, 1}, 2, width);
    };
    // Width 6 leaves four pixels between the ends, which is not more than four, so all are
    // truncated. Width 7 leaves five: four are rounded to 2, and the fifth joins the right end.
    EXPECT_EQ(flat3(6), (Runs{{1, 6}}));
    EXPECT_EQ(flat3(7), (Runs{{1, 1}, {2, 4}, {1, 2}}));
}

// Products of two such pixels and taps fill 32 bits.
TEST(RowPipeline, HoldsTheLargestSumsOf16s) {
    const ImageSize size = {40, 1};
    const std::vector<int16_t> src(size.width, INT16_MIN);
    const int16_t border = 0;
    const auto centre = [&](const std::vector<int16_t>& kernel, int divisor) {
        std::vector<int16_t> dst(size.width);
        int16_t* const row = dst.data();
        EXPECT_EQ(
            filterRows<1>(FILTER(16s_C1R), src.data(), 80, &row, size, kernel, 1, BorderReplicate, &border, divisor),
            StatusOk);
        return dst[size.width / 2];
    };
    // Three products of -32768 and 32767 make -3221127168, beyond 32 bits signed; divided by
    // 131072 that is -24575.25.
    EXPECT_EQ(centre({INT16_MAX, INT16_MAX, INT16_MAX}, 1 << 17), -24575);
    // Two products of -32768 with itself make 2147483648, one more than a signed 32-bit integer
    // holds; divided by 131072 that is 16384.
    EXPECT_EQ(centre({INT16_MIN, INT16_MIN, 0, 0, 0, 0, 0}, 1 << 17), 16384);
}

TEST(RowPipeline, RoundsSumsOfBytes) {
    const auto one = [](const Shorts& kernel, uint8_t value, int divisor, int width) {
        return filterFlat<1, int16_t>(FILTER(8u16s_C1R), value, kernel, divisor, width);
    };
    // 7 / 2 = 3.5 is truncated to 3 at the ends and rounded to 4 between them. A single tap has no
    // ends, so in the next check -3.5 becomes -4 throughout.
    EXPECT_EQ(one({2, 2, 3}, 1, 2, 5), (Runs{{3, 1}, {4, 3}, {3, 1}}));
    EXPECT_EQ(one({7}, 1, -2, 9), (Runs{{-4, 9}}));
    // The sum is about 25 million and saturates at the largest 16-bit value instead of wrapping.
    EXPECT_EQ(one({32767, 32767, 32767}, 255, 1, 9), (Runs{{32767, 9}}));
    EXPECT_EQ(one(Shorts(300, 32767), 255, 300 * 32767, 20), (Runs{{255, 20}}));  // beyond 32 bits
    EXPECT_EQ(one(Shorts(300, 32767), 255, 300 * 32767, 255), (Runs{{255, 255}}));
    // The last pixels that fill no group of four are truncated.
    EXPECT_EQ((filterFlat<3, int16_t, uint8_t>(FILTER(8u16s_C3R), 1, Shorts{2, 2, 2, 1}, 2, 9)),
              (Runs{{3, 2}, {4, 4}, {3, 3}}));
}

TEST(RowPipeline, TruncatesWords) {
    // Except in the saturating case the taps add up to the divisor, so the exact quotient is the
    // pixel itself. Results one lower come from a float quotient that falls just short and is then
    // truncated. One and three channels have separate columns because they can differ in this.
    const struct {
        Words kernel;
        int value, divisor;
        Runs expected, expected3;
    } cases[] = {
        {{1, 39, 1}, 1, 41, {{0, 20}}, {{0, 20}}},  // the reciprocal is a little small
        {{1, 39, 1}, 2, 41, {{1, 20}}, {{1, 20}}},
        {{65535, 65535, 65535}, 65535, 1, {{65535, 20}}, {{65535, 20}}},
        {{27909, 8544, 57651, 1842, 61374}, 47354, 157320, {{47353, 2}, {47354, 18}}, {{47354, 20}}},
        {{19621, 52347, 5819, 2377, 65290, 50294, 36939, 33511, 34669}, 58975, 300867, {{58975, 20}}, {{58974, 20}}},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.kernel[0]);
        EXPECT_EQ((filterFlat<1, uint16_t, uint16_t>(FILTER(16u_C1R), c.value, c.kernel, c.divisor, 20)), c.expected);
        EXPECT_EQ((filterFlat<3, uint16_t, uint16_t>(FILTER(16u_C3R), c.value, c.kernel, c.divisor, 20)), c.expected3);
    }

    // At the left end the exact sum becomes the nearest float in any rounding mode.
    const Words kernel{129, 261, 466, 261, 129};
    // The exact sum is 36713 * 1246 = 45744398, halfway between the floats 45744396 and 45744400.
    // To nearest it becomes the upper one and yields 36713; toward zero the lower one yields
    // 36712.
    _MM_SET_ROUNDING_MODE(_MM_ROUND_TOWARD_ZERO);
    const Runs towardZero = filterFlat<1, uint16_t, uint16_t>(FILTER(16u_C1R), 36713, kernel, 1246, 20);
    // The mode belongs to the thread, so it is restored before the comparison and for the tests
    // that follow.
    _MM_SET_ROUNDING_MODE(_MM_ROUND_NEAREST);
    EXPECT_EQ(towardZero, (Runs{{36713, 2}, {36712, 18}}));
}

TEST(RowPipeline, WrapsAndShiftsReducedPrecision) {
    // In the middle the sum wraps to 16 bits before the division: 4 * 10000 = 40000 becomes
    // -25536, and a quarter of that is -6384, while the ends keep 10000. Powers of two round
    // downward, as a shift does: 17 * 3000 = 51000 becomes -14536, and -908.5 gives -909. With
    // divisor 3 the quotient of 9 comes out as 2.
    const struct {
        Shorts kernel;
        int value, divisor, width;
        Runs expected;
    } cases[] = {
        {{1, 2, 1}, 10000, 4, 8, {{10000, 1}, {-6384, 6}, {10000, 1}}},
        {{1, 1, 1}, 20000, 1, 8, {{-5536, 8}}},
        {{1, 1, 1}, 3, 3, 12, {{2, 12}}},
        {{1}, -3, 2, 12, {{-2, 12}}},
        {{0, 1, 0}, -32768, -1, 12, {{-32768, 1}, {32767, 10}, {-32768, 1}}},
        {{0, 1, 0}, 5, 16385, 12, {{0, 12}}},
        {{1, 4, 6, 4, 1}, 3000, 16, 11, {{-1096, 8}, {3000, 3}}},
        {{1, 4, 6, 4, 1}, 3000, 16, 10, {{3000, 2}, {-1096, 6}, {3000, 2}}},
        {{1, 4, 6, 4, 2}, 3000, 16, 11, {{3187, 2}, {-909, 7}, {3187, 2}}},
    };
    for (const auto& c : cases) {
        EXPECT_EQ((filterFlat<1, int16_t, int16_t>(FILTER(Low_16s_C1R), c.value, c.kernel, c.divisor, c.width)),
                  c.expected)
            << c.kernel.size() << " taps, divisor " << c.divisor << ", width " << c.width;
    }
}

TEST(RowPipeline, AddsFloatsInTheirFixedOrder) {
    const float big = 1 << 24;  // big + 1 is big
    // general adds up to 4 exactly, but from left to right the first 1 is lost in big, leaving 0 +
    // 2 + 1 = 3. symmetric is exactly 2 and gives 1 in that order, and four is exactly 1 and gives
    // 0. Each result therefore tells in which order the taps were added.
    const Floats general{big, 1, -big, 2, 1}, symmetric{big, 1, -2 * big, 1, big}, four{big, 1, -big, 0};
    // Width 16 against 17 and border 0x01 against 0x11 give other orders for the same kernel. With
    // general, width 17 gives 4 throughout for 0x01 but four different runs for 0x11.
    const struct {
        int channels;
        Floats kernel;
        int width;
        BorderType border;
        Runs expected;
    } cases[] = {
        {1, general, 16, 0x01, {{3, 16}}},
        {1, general, 17, 0x01, {{4, 17}}},
        {1, general, 17, 0x11, {{3, 2}, {5, 8}, {2, 5}, {3, 2}}},
        {1, symmetric, 16, 0x01, {{1, 16}}},
        {1, symmetric, 17, 0x01, {{2, 17}}},
        {1, symmetric, 17, 0x11, {{1, 2}, {0, 13}, {1, 2}}},
        {1, four, 40, 0x01, {{0, 40}}},
        {3, {1, big, -big}, 6, 0x01, {{0, 6}}},
        {3, {1, big, -big}, 7, 0x01, {{0, 5}, {1, 1}, {0, 1}}},
        {3, general, 17, 0x01, {{3, 17}}},
        // Two pixels until the destination lies on a boundary, two fours, three pixels.
        {3, four, 16, 0x01, {{1, 4}, {0, 8}, {1, 4}}},
    };
    for (const auto& c : cases) {
        EXPECT_EQ(c.channels == 1 ? (filterFlat<1, float>(FILTER(32f_C1R), 1.0f, c.kernel, 1, c.width, c.border))
                                  : (filterFlat<3, float>(FILTER(32f_C3R), 1.0f, c.kernel, 1, c.width, c.border)),
                  c.expected)
            << "C" << c.channels << ", " << c.kernel.size() << " taps, width " << c.width << ", border " << c.border;
    }
}

TEST(RowPipeline, ReportsTheFirstFault) {
    int16_t pixels[12] = {}, value[3] = {};
    // The third pointer is null, so a height of 3 adds a null-pointer fault to a call.
    int16_t* const rows[] = {pixels, pixels, nullptr};
    uint8_t buffer[1000];
    // The defaults form a call that succeeds, so each case names just what it breaks. A step of 12
    // exactly holds two pixels of three 16-bit channels.
    struct Call {
        int width = 2, height = 2, taps = 3, anchor = 1, step = 12, border = BorderReplicate, divisor = 1;
        bool noValue = false;
    };
    // Cases combine faults to show which is reported first. Without a border value and with 0
    // taps, the single-channel filters report the taps, -6, and the three-channel one the null
    // pointer, -8. With a bad border and divisor 0, the former report the divisor, -5, and the
    // latter the border, -225. A width of 0x55555556 makes 0x200000004 bytes, whose low 32 bits
    // are 4 and would pass as a row shorter than the step.
    const struct {
        Call call;
        Status expected16s, expected16s3, expected16u, expectedLow;
    } cases[] = {
        {{}, StatusOk, StatusOk, StatusOk, StatusOk},
        {{.width = 0, .height = 3}, -6, -6, -6, -6},
        {{.height = 3, .taps = 0}, -8, -8, -8, -8},
        {{.taps = 0, .noValue = true}, -6, -8, -6, -6},
        {{.anchor = 3, .step = 1}, -34, -34, -34, -34},
        {{.anchor = -1}, -34, -34, -34, -34},
        {{.step = 3, .divisor = 0}, -16, -16, -16, -16},
        {{.width = 0x55555556}, -16, -16, -16, -16},  // three channels of two bytes: 4, were it 32 bits
        {{.step = 13, .divisor = 0}, -108, -108, -108, -108},
        {{.border = 2, .divisor = 0}, -5, -225, -5, -5},
        {{.border = 0xF2}, -225, -225, -225, -225},
        {{.border = 0x101}, -225, -225, -225, -225},
        {{.divisor = -1}, StatusOk, StatusOk, -5, StatusOk},
    };
    for (const auto& [c, expected16s, expected16s3, expected16u, expectedLow] : cases) {
        SCOPED_TRACE(testing::Message() << "before " << expected16s << " with divisor " << c.divisor);
        // src also serves as the kernel, which is possible because pixels and taps have the same
        // type in these filters.
        const auto call = [&c, &buffer](auto filter, auto* src, auto* const* dst, auto borderValue) {
            return filter(src, c.step, dst, {c.width, c.height}, src, c.taps, c.anchor, c.border, borderValue,
                          c.divisor, buffer);
        };
        const int16_t* const value3 = c.noValue ? nullptr : value;
        EXPECT_EQ(call(vemiFilterRowBorderPipeline_16s_C1R, pixels, rows, 0), expected16s);
        EXPECT_EQ(call(vemiFilterRowBorderPipeline_16s_C3R, pixels, rows, value3), expected16s3);
        EXPECT_EQ(call(vemiFilterRowBorderPipeline_16u_C1R, reinterpret_cast<uint16_t*>(pixels),
                       reinterpret_cast<uint16_t* const*>(rows), 0),
                  expected16u);
        EXPECT_EQ(call(vemiFilterRowBorderPipeline_Low_16s_C1R, pixels, rows, 0), expectedLow);
    }

    // Bytes: the other way round, and any step.
    const uint8_t bytes[20] = {};
    EXPECT_EQ(vemiFilterRowBorderPipeline_8u16s_C1R(bytes, 3, rows, {2, 2}, pixels, 3, 1, 2, 0, 0, buffer), -225);
    EXPECT_EQ(vemiFilterRowBorderPipeline_8u16s_C3R(bytes, 7, rows, {2, 2}, pixels, 3, 1, 2, bytes, 0, buffer), -5);
    // The odd step of 7 is accepted, since two pixels of three bytes need 6.
    EXPECT_EQ(vemiFilterRowBorderPipeline_8u16s_C3R(bytes, 7, rows, {2, 1}, pixels, 3, 1, 1, bytes, 1, buffer), 0);
    // Floats: steps in whole ones.
    float floats[9] = {};
    float* const floatRow[] = {floats};
    // The border is bad here too, so a step that is no multiple of 4 is reported before it; the
    // next call has a valid step and gets to the border.
    EXPECT_EQ(vemiFilterRowBorderPipeline_32f_C1R(floats, 10, floatRow, {2, 1}, floats, 3, 1, 2, 0, buffer), -108);
    EXPECT_EQ(vemiFilterRowBorderPipeline_32f_C1R(floats, 8, floatRow, {2, 1}, floats, 3, 1, 2, 0, buffer), -225);
}

// The sizes are compared exactly, so a change in what a filter reserves per tap shows here even if
// the filter still works.
TEST(RowPipeline, ReportsItsWorkBuffer) {
    const struct {
        Status(VEMCV_CALL* query)(ImageSize, int32_t, int32_t*);
        int one, ten;
    } cases[] = {
        {vemiFilterRowBorderPipelineGetBufferSize_16s_C1R, 160, 592},
        {vemiFilterRowBorderPipelineGetBufferSize_16s_C3R, 136, 496},
        {vemiFilterRowBorderPipelineGetBufferSize_16u_C1R, 128, 560},
        {vemiFilterRowBorderPipelineGetBufferSize_16u_C3R, 192, 1200},
        {vemiFilterRowBorderPipelineGetBufferSize_32f_C1R, 160, 736},
        {vemiFilterRowBorderPipelineGetBufferSize_32f_C3R, 256, 1984},
        {vemiFilterRowBorderPipelineGetBufferSize_8u16s_C1R, 180, 504},
        {vemiFilterRowBorderPipelineGetBufferSize_8u16s_C3R, 204, 744},
        {vemiFilterRowBorderPipelineGetBufferSize_Low_16s_C1R, 120, 336},
        {vemiFilterRowBorderPipelineGetBufferSize_Low_16s_C3R, 304, 2176},
    };
    for (const auto& c : cases) {
        int32_t size = 0;
        EXPECT_EQ(c.query({1, 1}, 1, &size), StatusOk);
        EXPECT_EQ(size, c.one);
        EXPECT_EQ(c.query({1, 1}, 10, &size), StatusOk);
        EXPECT_EQ(size, c.ten);
        EXPECT_EQ(c.query({1, 1}, INT_MAX, &size), StatusSizeAboveLimit);
        EXPECT_EQ(c.query({1, 1}, 0, &size), StatusBadSize);
        EXPECT_EQ(c.query({1, 0}, 1, &size), StatusBadSize);
        // The width of 0 is a fault as well, so the null pointer is found before the size is
        // examined.
        EXPECT_EQ(c.query({0, 1}, 1, nullptr), StatusNullPointer);
    }
}

}  // namespace
