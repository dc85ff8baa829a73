/*
 * Checks 3x3 and 5x5 filters with fixed weights on bytes and floats. One helper computes the
 * weighted sums directly, resolving pixels beyond the region by the border rule, and compares them
 * with the filter's output, also in place where source and destination types agree; a sweep runs
 * it over small sizes and border combinations. Further tests put uneven floats into a single row
 * or column, so that the exact order of the float additions shows in the result. The last two
 * cover buffer sizes and the order of argument checks.
 */
#include <gtest/gtest.h>

#include <cmath>
#include <vector>

#include "support/border_rule.h"
#include "support/guarded.h"
#include "vemcv.h"

namespace {

using Weights = std::vector<int>;  // row by row

// Only the sides that the border declares to be in memory have pixels beside the region.
template <class Src, class Dst>
void expectSums(auto filter, auto bufferSize, ImageSize size, int border, const Weights& weights, auto finish) {
    // The filters take the mask as a two-digit number, 33 or 55, which is the number of taps times
    // 11.
    const int taps = weights.size() == 9 ? 3 : 5, radius = taps / 2, mask = taps * 11;
    const bool top = border & 0x10, bottom = border & 0x20, left = border & 0x40, right = border & 0x80;
    // The image grows by the radius only on the sides that are in memory: a 3x2 region with a 5x5
    // mask and all four sides becomes 7x6.
    const int width = size.width + (left + right) * radius, height = size.height + (top + bottom) * radius;
    const Layout odd{.padding = 2 * sizeof(Src), .guard = border & 1 ? Guard::After : Guard::Before, .gap = 1};
    const GuardedImage<uint8_t> pixels(width, height);
    const GuardedImage<Src> src(width, height, 1, odd);
    const GuardedImage<Dst> dst(size.width, size.height, 1, {.gap = 3});
    pixels.randomize(size.width + border);
    // Float sources are filled from bytes as well, so they hold whole numbers and their sums can
    // be compared exactly.
    for (int y = 0; y < height; ++y) std::copy_n(&pixels.at(0, y), width, &src.at(0, y));
    const Src value = 77, *const region = &src.at(left * radius, top * radius);

    // These sums have to be taken before the in-place run below, which overwrites the source.
    std::vector<Dst> expected;
    for (int y = 0; y < size.height; ++y) {
        for (int x = 0; x < size.width; ++x) {
            int sum = 0;
            for (int i = 0; i < taps * taps; ++i) {
                // The weights are numbered row by row: for 5 taps, i = 7 is column offset 7 % 5 -
                // 2 = 0 and row offset 7 / 5 - 2 = -1. The low four bits of the border say how a
                // position outside is resolved.
                const int column = place(x + i % taps - radius, size.width, left, right, border & 15);
                const int row = place(y + i / taps - radius, size.height, top, bottom, border & 15);
                const bool outside = column == none || row == none;
                // A column in memory left of the region is negative, down to -radius. Adding the
                // margin turns it into a valid index of the larger image.
                sum += weights[i] * (outside ? value : src.at(column + left * radius, row + top * radius));
            }
            expected.push_back(finish(sum, taps));
        }
    }

    int32_t bytes = 0;
    ASSERT_EQ(bufferSize(size, mask, &bytes), StatusOk);
    const GuardedBuffer work(bytes, 5);
    ASSERT_EQ(filter(region, src.step(), dst.data(), dst.step(), size, mask, border, value, work.data()), StatusOk);
    EXPECT_EQ(dst.values(), expected);
    EXPECT_TRUE(dst.paddingIntact());
    // Filtering in place needs one pixel type on both sides, so the 8u16s filters are not
    // instantiated with it.
    if constexpr (std::is_same_v<Src, Dst>) {
        Src* const own = const_cast<Src*>(region);
        ASSERT_EQ(filter(own, src.step(), own, src.step(), size, mask, border, value, work.data()), StatusOk);
        std::vector<Dst> inPlace;
        // The region can be smaller than the image around it, so its rows are gathered one by one,
        // without the margins.
        for (int y = 0; y < size.height; ++y) {
            const Dst* const row = &src.at(left * radius, y + top * radius);
            inPlace.insert(inPlace.end(), row, row + size.width);
        }
        EXPECT_EQ(inPlace, expected) << "in place";
    }
}

// Covers all 16 combinations of sides with each of the three border kinds. Several sizes are
// smaller than the radius of a 5x5 mask, so one pixel may need border values on opposite sides at
// once.
void forAllBorders(auto expect) {
    for (ImageSize size : {ImageSize{1, 1}, {2, 1}, {1, 3}, {3, 2}, {4, 5}, {12, 6}, {37, 9}}) {
        for (int sides = 0; sides < 0x100; sides += 0x10) {
            for (int kind : {BorderReplicate, BorderMirror, BorderConstant}) {
                SCOPED_TRACE(testing::Message() << size.width << 'x' << size.height << " border " << (sides | kind));
                expect(size, sides | kind);
                // A failed ASSERT leaves only the function it stands in, so the sweep has to stop
                // itself.
                if (testing::Test::HasFailure()) return;
            }
        }
        expect(size, BorderInMemory);
    }
}

// Whole numbers are exact in floats too, whatever the order of the additions.
void expectBothTypes(auto filter8u, auto size8u, auto filter32f, auto size32f, std::vector<Weights> masks) {
    const auto same = [](int sum, int) { return sum; };
    forAllBorders([&](ImageSize size, int border) {
        for (const Weights& weights : masks) {
            expectSums<uint8_t, int16_t>(filter8u, size8u, size, border, weights, same);
            expectSums<float, float>(filter32f, size32f, size, border, weights, same);
        }
    });
}

TEST(FilterLaplacian, WeighsTheNeighbourhood) {
    // Both masks add up to 0, so a flat neighbourhood gives 0. The positive weights of the 5x5
    // mask add up to 56, so no sum of bytes goes beyond 56 * 255 = 14280, which int16_t holds.
    expectBothTypes(vemiFilterLaplacianBorder_8u16s_C1R, vemiFilterLaplacianGetBufferSize_8u16s_C1R,
                    vemiFilterLaplacianBorder_32f_C1R, vemiFilterLaplacianGetBufferSize_32f_C1R,
                    {{2, 0, 2, 0, -8, 0, 2, 0, 2},
                     {2, 4, 4, 4, 2, 4, 0, -8, 0, 4, 4, -8, -24, -8, 4, 4, 0, -8, 0, 4, 2, 4, 4, 4, 2}});
}

TEST(FilterSobelCross, WeighsTheNeighbourhood) {
    // The 5x5 mask is the row -1, -2, 0, 2, 1 multiplied by the column 1, 2, 0, -2, -1. Its
    // positive weights add up to 18, so the sums stay within 4590.
    expectBothTypes(vemiFilterSobelCrossBorder_8u16s_C1R, vemiFilterSobelCrossGetBufferSize_8u16s_C1R,
                    vemiFilterSobelCrossBorder_32f_C1R, vemiFilterSobelCrossGetBufferSize_32f_C1R,
                    {{-1, 0, 1, 0, 0, 0, 1, 0, -1},
                     {-1, -2, 0, 2, 1, -2, -4, 0, 4, 2, 0, 0, 0, 0, 0, 2, 4, 0, -4, -2, 1, 2, 0, -2, -1}});
}

TEST(FilterLowpass, AveragesTheNeighbourhood) {
    forAllBorders([](ImageSize size, int border) {
        for (int taps : {3, 5}) {
            const Weights ones(taps * taps, 1);
            // A sum divided by 9 or 25 never ends in exactly one half, so the way halves are
            // rounded cannot matter here.
            expectSums<uint8_t, uint8_t>(vemiFilterLowpassBorder_8u_C1R, vemiFilterLowpassGetBufferSize_8u_C1R, size,
                                         border, ones,
                                         [](int sum, int taps) { return std::lround(sum / double(taps * taps)); });
            // The float mean is a multiplication by a rounded reciprocal. Dividing by 9 or 25
            // could differ in the last bit and fail the exact comparison.
            expectSums<float, float>(vemiFilterLowpassBorder_32f_C1R, vemiFilterLowpassGetBufferSize_32f_C1R, size,
                                     border, ones,
                                     [](int sum, int taps) { return sum * (taps == 3 ? 0.11111111f : 0.04f); });
        }
    });
}

TEST(FilterLowpass, RoundsEverySum) {
    // A single row between rows of zeros, whose three or five equal pixels are the sum.
    uint8_t work[4000], mean;
    for (int taps : {3, 5}) {
        for (int sum = 0; sum <= 255 * taps * taps; ++sum) {
            uint8_t pixels[25];
            // This spreads the sum over the pixels as evenly as possible. For 13 over nine pixels,
            // the first five get 1 and the last four get 2, and 5 + 8 is 13 again.
            for (int i = 0; i < taps * taps; ++i) pixels[i] = (sum + i) / (taps * taps);
            // The offset is the centre of the mask, index 4 of 9 or 12 of 25. With rows of `taps`
            // bytes, the array is exactly the neighbourhood of one pixel.
            vemiFilterLowpassBorder_8u_C1R(pixels + taps * taps / 2, taps, &mean, 1, {1, 1}, taps * 11, BorderInMemory,
                                           0, work);
            ASSERT_EQ(mean, std::lround(sum / double(taps * taps))) << sum;
        }
    }
}

// The order of float additions is part of the results. Rows and columns of zeros around a single one isolate it.
float uneven(int i) { return std::tan(i + 688); }  // almost every order gives another sum

using Order = float (*)(float a, float b, float c, float d, float e);

float inOrder(float a, float b, float c, float d, float e) { return (((a + b) + c) + d) + e; }

// Only the middle source row is filled, so the additions down the columns merely add zeros and the
// result shows the order along the row.
TEST(FilterLowpass, AddsAlongRowsInTheOrderOfThePlace) {
    const Order endsFirst = [](float a, float b, float c, float d, float e) { return ((a + e) + c) + (b + d); };
    const Order everySecond = [](float a, float b, float c, float d, float e) { return ((a + c) + e) + (b + d); };
    const Order three = [](float, float b, float c, float d, float) { return (b + c) + d; };
    const Order centreLast = [](float, float b, float c, float d, float) { return (b + d) + c; };
    // The order changes with the width: 3 taps start from the left at width 10 but add the centre
    // last at width 11. At width 14 the first twelve columns use one order and column 12 another.
    // Columns from `from` up to but not including `to` are compared.
    const struct {
        int mask, border, width, from, to;
        Order order;
    } cases[] = {{33, 0xF1, 10, 0, 10, three},     {33, 0xF1, 11, 0, 11, centreLast},
                 {55, 0xF3, 10, 0, 10, inOrder},   {55, 0xF1, 11, 0, 11, endsFirst},
                 {55, 0xF3, 14, 0, 12, endsFirst}, {55, 0xF3, 14, 12, 13, everySecond}};
    for (const auto& [mask, border, width, from, to, order] : cases) {
        SCOPED_TRACE(testing::Message() << mask << ", border " << border << ", width " << width);
        float src[5][18] = {}, dst[14];
        uint8_t work[8000];
        for (int i = 0; i < 18; ++i) src[2][i] = uneven(i);
        ASSERT_EQ(vemiFilterLowpassBorder_32f_C1R(&src[2][2], 72, dst, 56, {width, 1}, mask, border, 0, work),
                  StatusOk);
        for (int x = from; x < to; ++x) {
            // The filter starts at column 2 of the source, so p[2] is the pixel below the centre
            // of the mask.
            const float* const p = &src[2][x];
            EXPECT_EQ(dst[x], order(p[0], p[1], p[2], p[3], p[4]) * (mask == 33 ? 0.11111111f : 0.04f)) << x;
        }
    }
}

TEST(FilterLowpass, AddsDownTheColumnsInTheOrderOfThePlace) {
    // Output rows can be computed in pairs that share four source rows. The bracket of `first`,
    // rows 1 to 4 of its window, is the same sum as that of `second`, whose window starts one row
    // lower; each then adds its own outer row.
    const auto first = [](float a, float b, float c, float d, float e) { return a + ((b + c) + (d + e)); };
    const auto second = [](float a, float b, float c, float d, float e) { return e + ((a + b) + (c + d)); };
    const auto alone = [](float a, float b, float c, float d, float e) { return (d + e) + ((b + c) + a); };
    const auto lastFirst = [](float a, float b, float c, float d, float e) { return (((e + a) + b) + c) + d; };
    // Each list gives the expected order per output row, for heights 1 to 5. An odd height leaves
    // one row without a partner, and that is row 0 at height 3 but row 2 at height 5.
    for (const std::vector<Order>& rows : std::vector<std::vector<Order>>{{alone},
                                                                          {first, second},
                                                                          {alone, first, second},
                                                                          {first, second, first, second},
                                                                          {first, second, alone, first, second}}) {
        const int height = rows.size();
        float src[9][11] = {}, dst[5][7];
        uint8_t work[8000];
        // Source columns 4 and 7 are centred under output columns 2 and 5. They are three apart,
        // so neither reaches the 5-wide window of the other.
        for (int i = 0; i < 9; ++i) src[i][4] = src[i][7] = uneven(i);
        ASSERT_EQ(vemiFilterLowpassBorder_32f_C1R(&src[2][2], 44, dst[0], 28, {7, height}, 55, 0xF0, 0, work),
                  StatusOk);
        for (int y = 0; y < height; ++y) {
            const auto expected = [&](Order order) {
                return order(src[y][4], src[y + 1][4], src[y + 2][4], src[y + 3][4], src[y + 4][4]) * 0.04f;
            };
            EXPECT_EQ(dst[y][2], expected(rows[y])) << y << " of " << height;
            // Output columns after the first four use other orders: the second row of a pair
            // starts with its last source row, and the others run from top to bottom.
            EXPECT_EQ(dst[y][5], expected(rows[y] == Order(second) ? Order(lastFirst) : inOrder)) << "past the fours";
        }
    }
}

TEST(FilterLaplacian, AddsAlongRowsInTheOrderOfTheirWidth) {
    // One pass weighs with 1, 4, 6, 4, 1 and the other with 1, 0, -2, 0, 1. Widths 10 and 11 lead
    // to different orders in both.
    const struct {
        int width;
        Order smooth, curved;
    } cases[] = {{10, [](float a, float b, float c, float d, float e) { return ((4 * (b + d) + a) + 6 * c) + e; },
                  [](float a, float, float c, float, float e) { return (a - 2 * c) + e; }},
                 {11, [](float a, float b, float c, float d, float e) { return ((a + e) + 6 * c) + 4 * (b + d); },
                  [](float a, float, float c, float, float e) { return (a + e) - 2 * c; }}};
    for (const auto& [width, smooth, curved] : cases) {
        float src[5][15] = {}, dst[11];
        uint8_t work[8000];
        for (int i = 0; i < 15; ++i) src[2][i] = uneven(i);
        ASSERT_EQ(vemiFilterLaplacianBorder_32f_C1R(&src[2][2], 60, dst, 44, {width, 1}, 55, 0xF0, 0, work), StatusOk);
        for (int x = 0; x < width; ++x) {
            const float* const p = &src[2][x];
            // The 5x5 mask is the smoothing of one axis times the second difference of the other,
            // added for both axes. On the only filled row the vertical weights are 6 and -2, which
            // gives 4, -8, -24, -8, 4, the middle row of the mask.
            EXPECT_EQ(dst[x], 6 * curved(p[0], p[1], p[2], p[3], p[4]) - 2 * smooth(p[0], p[1], p[2], p[3], p[4])) << x;
        }
    }
}

TEST(FilterLaplacian, AddsDownTheColumnsInTheOrderOfTheAlignment) {
    float src[9][8] = {};
    // Shifted by one float, four rows of four end at element 16, the first of the fifth row, so
    // `dst` needs that extra row.
    alignas(16) float dst[5][4];
    uint8_t work[8000];
    for (int i = 0; i < 9; ++i) src[i][4] = uneven(i);
    for (int shift : {0, 1}) {
        ASSERT_EQ(vemiFilterLaplacianBorder_32f_C1R(&src[2][2], 32, dst[0] + shift, 16, {4, 4}, 55, 0xF0, 0, work),
                  StatusOk);
        for (int y = 0; y < 4; ++y) {
            // Along the row the smoothed pixel is 6 v, its second derivative -2 v.
            float smooth[5], curved[5];
            for (int i = 0; i < 5; ++i) {
                smooth[i] = 6 * src[y + i][4];
                curved[i] = -2 * src[y + i][4];
            }
            // The destination address decides the order: on a 16-byte boundary the outer rows are
            // added to each other first, one float past it they are added separately, at either
            // end of the sum.
            const float inner = 4 * (curved[1] + curved[3]), centre = 6 * curved[2];
            const float sum =
                shift ? ((centre + curved[0]) + inner) + curved[4] : (curved[0] + curved[4]) + (centre + inner);
            EXPECT_EQ(dst[y][2 + shift], sum + ((smooth[0] + smooth[4]) - 2 * smooth[2])) << y;
        }
    }
}

TEST(FixedMask, ReportsBufferSizes) {
    const struct {
        decltype(&vemiFilterLowpassGetBufferSize_8u_C1R) query;
        int32_t size3, size5;
    } cases[] = {
        {vemiFilterLaplacianGetBufferSize_32f_C1R, 112 * 8 * 21 + 728, 112 * 8 * 25 + 904},
        {vemiFilterLaplacianGetBufferSize_8u16s_C1R, 112 * 4 * 21 + 1924, 112 * 4 * 25 + 2044},
        {vemiFilterLowpassGetBufferSize_32f_C1R, 112 * 4 * 21 + 540, 112 * 4 * 25 + 692},
        {vemiFilterLowpassGetBufferSize_8u_C1R, 112 * 2 * 21 + 1800, 112 * 2 * 25 + 1896},
        {vemiFilterSobelCrossGetBufferSize_32f_C1R, 112 * 4 * 21 + 604, 112 * 4 * 25 + 756},
        {vemiFilterSobelCrossGetBufferSize_8u16s_C1R, 112 * 2 * 21 + 1800, 112 * 2 * 25 + 1896},
    };
    for (const auto& [query, size3, size5] : cases) {
        int32_t size = 0;
        EXPECT_EQ(query({100, 1}, 33, &size), StatusOk);
        EXPECT_EQ(size, size3);
        EXPECT_EQ(query({100, 9}, 55, &size), StatusOk);
        EXPECT_EQ(size, size5);
        // The checks run from the null pointer through the image size and the mask to the size
        // limit, so the earlier fault wins whenever a query holds two.
        EXPECT_EQ(query({0, 0}, 0, nullptr), StatusNullPointer);
        EXPECT_EQ(query({0, 1}, 44, &size), StatusBadSize);
        EXPECT_EQ(query({1, 1}, 44, &size), StatusBadMaskSize);
        EXPECT_EQ(query({INT32_MAX, 1}, 55, &size), StatusSizeAboveLimit);
        EXPECT_EQ(size, size5) << "untouched by failures";
    }
}

// Each call carries faults that belong to later checks. In the first BadStep case the source step
// of 18 is misaligned, yet the short destination step of 12 is reported, so both lengths are
// checked before either alignment.
TEST(FixedMask, ChecksBothStepsThenTheBorderThenTheMask) {
    float a[8] = {}, b[8];
    uint8_t work[4000];
    const auto filter = [&](int srcStep, int dstStep, int width, int mask, int border) {
        return vemiFilterLowpassBorder_32f_C1R(a, srcStep, b, dstStep, {width, 1}, mask, border, 0, work);
    };
    EXPECT_EQ(vemiFilterLowpassBorder_32f_C1R(a, 0, b, 0, {0, 0}, 0, 0, 0, nullptr), StatusNullPointer);
    EXPECT_EQ(filter(0, 0, 0, 0, 0), StatusBadSize);
    EXPECT_EQ(filter(18, 12, 4, 0, 0), StatusBadStep);
    // Such a row takes 2^32 + 16 bytes. Cut to 32 bits that would be 16, which both steps would
    // satisfy.
    EXPECT_EQ(filter(16, 16, (1 << 30) + 4, 0, 0), StatusBadStep) << "the row size is past 32 bits";
    EXPECT_EQ(filter(16, 18, 4, 0, 0), StatusMisalignedStep);
    // Among these are sides without a kind, such as 0x10 and 0xE0, unknown kinds, and bits above
    // the lowest eight. The mask of 44 is wrong as well but must not be reported yet.
    for (int border : {0, 2, 4, 5, 0x10, 0xE0, 0xF2, 0x106, -1}) {
        EXPECT_EQ(filter(16, 16, 4, 44, border), StatusBadBorder) << border;
    }
    EXPECT_EQ(filter(16, 16, 4, 44, BorderInMemory), StatusBadMaskSize);

    int16_t c[8];
    const uint8_t* const bytes = work;
    // Byte rows may have an odd step, while int16_t rows may not. The source is the start of
    // `work`, so the scratch space begins 16 bytes later to leave those pixels alone.
    EXPECT_EQ(vemiFilterLaplacianBorder_8u16s_C1R(bytes, 5, c, 9, {4, 1}, 33, 1, 0, work + 16), StatusMisalignedStep);
    EXPECT_EQ(vemiFilterLaplacianBorder_8u16s_C1R(bytes, 5, c, 8, {4, 1}, 33, 1, 0, work + 16), StatusOk);
}

}  // namespace
