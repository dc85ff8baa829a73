#include <gtest/gtest.h>

#include <string>
#include <vector>

#include "filters/row_filter.h"

namespace {

TEST(RowExtension, FollowsTheBorderRule) {
    // The row begins at A.
    const std::string memory = "rstuvwxyzABCDEFGHIJKLMNOP";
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
        std::string extended(c.expected.size(), '?');
        extendRow(reinterpret_cast<const Pixel<1>*>(&memory[9]), rowAxis(c.width, c.anchor, after, c.border), -c.anchor,
                  c.width + after, &value, reinterpret_cast<Pixel<1>*>(extended.data()));
        EXPECT_EQ(extended, c.expected) << "width " << c.width << ", anchor " << c.anchor << ", border " << c.border;
    }
}

// Filters one row with a kernel centred on its pixels.
template <class S>
std::vector<int16_t> filterRow(std::vector<S> row, const std::vector<int16_t>& taps, BorderType border, auto formula) {
    const int width = row.size(), count = taps.size();
    std::vector<int16_t> result(width);
    int16_t* const dst = result.data();
    const S value = 0;
    std::vector<uint8_t> buffer(2 * count * sizeof(S));
    const RowFilter<1, S, int16_t, int16_t> filter(Image<const S>{row.data(), 0}, &dst, ImageSize{width, 1},
                                                   taps.data(), count, count / 2, border, &value, buffer.data());
    filter.run(formula, formula);
    return result;
}

TEST(RowFilter, TakesEveryKindOfBorder) {
    const std::vector<uint8_t> row = {1, 2, 4, 8, 16, 32, 64, 128, 255, 3, 5, 7};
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
        const auto result =
            filterRow(row, c.taps, c.border, [=](auto p) { return rounded<int16_t>(p.exactSum(taps, 0, count)); });
        EXPECT_EQ(result[0], c.first) << "border " << c.border;
        EXPECT_EQ(result[1], c.second) << "border " << c.border;
        EXPECT_EQ(result.back(), c.last) << "border " << c.border;
    }
}

// A kind of its own: sums that wrap in whole eights, then scaled by one of two factors in turn.
TEST(RowFilter, TellsTheFormulaItsPlace) {
    const std::vector<int16_t> taps = {1, 4, 6, 4, 1}, row(11, 3000);
    const int16_t* const k = taps.data();
    const auto result = filterRow(row, taps, BorderReplicate, [=](OneWindow<1, int16_t> p) {
        const int32_t sum = p.wrappedSum(k, 5);
        if (p.x >= 8) return static_cast<int16_t>(lrint(sum * 0.0625));
        return rounded<int16_t>(static_cast<int16_t>(sum) * (p.x % 2 == 0 ? 0.0625 : 0.125));
    });
    EXPECT_EQ(result, (std::vector<int16_t>{-1096, -2192, -1096, -2192, -1096, -2192, -1096, -2192, 3000, 3000, 3000}));
}

}  // namespace
