/*
 * Tests the templates beneath the row filters directly: first the extension of a row beyond its
 * ends, then the filter that applies one formula near the ends and others in the middle. filterRow
 * joins source, kernel, border and formulas into one call and returns both output rows in a single
 * vector.
 */
#include <gtest/gtest.h>

#include <string>
#include <vector>

#include "filters/row_filter.h"

namespace {

TEST(RowExtension, FollowsTheBorderRule) {
    // The row begins at A.
    const std::string memory = "rstuvwxyzABCDEFGHIJKLMNOP";
    // The expected text covers positions -anchor to width - 1 + after, hence width + taps - 1
    // letters. For width 3, 5 taps, anchor 3 and border 0x43 that is xyz from memory on the left,
    // ABC, and B mirrored on the right.
    const struct {
        int width, taps, anchor;
        BorderType border;
        std::string expected;
    } cases[] = {
        {10, 3, 1, BorderReplicate, "AABCDEFGHIJJ"},
        {10, 3, 1, BorderMirror, "BABCDEFGHIJI"},
        {10, 3, 1, BorderConstant, ".ABCDEFGHIJ."},
        {10, 3, 1, 0x41, "zABCDEFGHIJJ"},
        {10, 3, 1, 0x83, "BABCDEFGHIJK"},
        {10, 3, 1, 0xF0, "zABCDEFGHIJK"},
        {10, 4, 3, BorderConstant, "...ABCDEFGHIJ"},
        // Rows narrower than the kernel: the rules go on as far as it takes.
        {3, 9, 4, BorderReplicate, "AAAAABCCCCC"},
        {3, 9, 4, BorderMirror, "ABCBABCBABC"},
        {3, 9, 4, BorderConstant, "....ABC...."},
        {4, 9, 6, BorderMirror, "ABCDCBABCDCB"},
        {2, 9, 5, BorderMirror, "BABABABABA"},
        {1, 5, 2, BorderMirror, "AAAAA"},
        // Mirrored into the real pixels of the other side, but no further than the kernel reaches.
        {1, 5, 2, 0x43, "yzAzy"},
        {3, 5, 3, 0x43, "xyzABCB"},
        {2, 5, 1, 0x83, "BABCDE"},
        {1, 5, 0, 0x43, "AAAAA"},
        {1, 5, 3, 0x83, "BABAB"},
    };
    for (const auto& c : cases) {
        const int after = c.taps - 1 - c.anchor;
        const Pixel<1> value = {'.'};
        // Filled with a character found in no expected text, so a position left unwritten shows
        // up.
        std::string extended(c.expected.size(), '?');
        extendRow(reinterpret_cast<const Pixel<1>*>(&memory[9]), rowAxis(c.width, c.anchor, after, c.border), -c.anchor,
                  c.width + after, &value, reinterpret_cast<Pixel<1>*>(extended.data()));
        EXPECT_EQ(extended, c.expected) << "width " << c.width << ", anchor " << c.anchor << ", border " << c.border;
    }
}

// Filters one row, twice, with a kernel centred on its pixels.
std::vector<int16_t> filterRow(const std::vector<uint8_t>& row, const std::vector<int16_t>& taps, BorderType border,
                               auto... formulas) {
    const int width = row.size(), count = taps.size();
    std::vector<int16_t> result(2 * width);
    int16_t* const dst[] = {result.data(), result.data() + width};
    const uint8_t value = 0;
    std::vector<uint8_t> buffer(2 * count);
    // The source step is 0, so both output rows are computed from the same input row.
    const RowFilter<1, uint8_t, int16_t, int16_t> filter(Image<const uint8_t>{row.data(), 0}, dst, ImageSize{width, 2},
                                                         taps.data(), count, count / 2, border, &value, buffer.data());
    filter.run(formulas...);
    return result;
}

TEST(RowFilter, TakesEveryKindOfBorder) {
    const std::vector<uint8_t> row = {1, 2, 4, 8, 16, 32, 64, 128, 255, 3, 5, 7};
    // Taps are applied in the order given, without reversal. At the first pixel the replicated row
    // reads 1, 1, 1, 2, 4, and 1, 2, 0, -2, -1 give 1 + 2 - 4 - 4 = -5. last comes from the second
    // output row.
    const struct {
        std::vector<int16_t> taps;
        BorderType border;
        int first, second, last;
    } cases[] = {
        {{1, 1, 1}, BorderReplicate, 4, 7, 19},
        {{1, 2, 0, -2, -1}, BorderReplicate, -5, -13, -8},
        {{3, 10, 3}, BorderConstant, 16, 35, 85},
        {{1, 2, 0, -2, -1}, BorderMirror, 0, -12, 0},
    };
    for (const auto& c : cases) {
        const int16_t* const taps = c.taps.data();
        const int count = c.taps.size();
        const auto formula = [=](auto p) { return rounded<int16_t>(exactSum(p, taps, 0, count)); };
        const auto result = filterRow(row, c.taps, c.border, formula, formula);
        EXPECT_EQ(result[0], c.first) << "border " << c.border;
        EXPECT_EQ(result[1], c.second) << "border " << c.border;
        EXPECT_EQ(result.back(), c.last) << "border " << c.border;
    }
}

TEST(RowFilter, UsesEachFormulaInItsPlace) {
    const auto always = [](int16_t value) { return [=]<class Taps>(OneOutput<Taps>) { return value; }; };
    // The range counts from the first pixel whose taps all lie inside the row, and its end is
    // excluded. With 8 pixels, 4 taps and anchor 2, pixels 0 and 1 take the first formula, pixel 7
    // the second. Of the five between, {1, 4} gives pixels 3 to 5 the third and pixels 2 and 6 the
    // fourth.
    const auto range = [](int y) { return y == 0 ? Range{1, 4} : Range{0, 5}; };
    EXPECT_EQ(filterRow(std::vector<uint8_t>(8), {0, 0, 0, 0}, BorderReplicate, always(1), always(2), always(3),
                        always(4), range),
              (std::vector<int16_t>{1, 1, 4, 3, 3, 3, 4, 2, 1, 1, 3, 3, 3, 3, 3, 2}));
}

}  // namespace
