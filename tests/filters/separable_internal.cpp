/*
 * Finds out in which order filterRow and filterColumns add their products, since float addition
 * rounds at each step and another grouping can give another last digit. The tests pick taps and
 * pixels whose products are large enough to round, work out the sum for the candidate groupings,
 * and let recognise turn the filtered values into a string with one letter per output element.
 * filterFlatRow and columnOrders feed constant input, so a change of letter along a row comes from
 * the position and not from the data. Two further tests cover the sign of zero and the conversion
 * of sums to integers.
 */
#include <gtest/gtest.h>

#include <cmath>
#include <string>
#include <vector>

#include "filters/separable_passes.h"
#include "image/border.h"

namespace {

// Letters for the orders of summation, with what each gives for the products of a test.
using Orders = std::vector<std::pair<char, float>>;

// An output that matches no sum stays '?', and where two sums are equal the later entry in orders
// wins, as it overwrites the letter. The sums are cast to the type of the output first, so for
// integer outputs they must lie in its range and still differ there.
std::string recognise(const auto& outputs, const Orders& orders) {
    std::string letters;
    for (auto output : outputs) {
        letters += '?';
        for (auto [letter, sum] : orders) {
            if (output == static_cast<decltype(output)>(sum)) letters.back() = letter;
        }
    }
    return letters;
}

// Filters a row of equal pixels, so that only the order can make a difference.
template <class T, int channels>
std::vector<float> filterFlatRow(float pixel, const std::vector<float>& taps, int width) {
    constexpr bool scaled = std::is_same_v<T, uint8_t> || std::is_same_v<T, int16_t>;
    // A window of n taps reaches n - 1 pixels past the last output: 5 pixels of 3 channels with 3
    // taps need (5 + 2) * 3 = 21 values. They are floats whatever T is; T only chooses the variant
    // of the filter.
    std::vector<float> row((width + taps.size() - 1) * channels, pixel);
    filterRow<T, channels>(Kernel<scaled, const float*>{taps.data(), static_cast<int>(taps.size()), 1}, row.data(),
                           width);
    // The row is filtered in place, so the results are its first width * channels values, and what
    // remains of the input behind them has to go.
    row.resize(width * channels);
    return row;
}

TEST(SeparableRow, AddsThreeProductsInTurnButForOnePixel) {
    const std::vector<float> taps = {23063, -31927, 13013};
    const float pixel = 32767, a = taps[0] * pixel, b = taps[1] * pixel, c = taps[2] * pixel;
    // The sums are 135950304 in turn, 135950272 for 'o' and 135950336 for 'r'. In 'o', for
    // instance, a + c is 1182102304, which lies beyond 2^30, where floats are 128 apart, and so
    // loses 32.
    const Orders orders = {{'.', (a + b) + c}, {'o', (a + c) + b}, {'r', a + (b + c)}};
    // Here the first pixel alone departs from the order in turn, and its channels differ among
    // themselves. The calls below with one channel, four channels or float show no such exception.
    EXPECT_EQ(recognise(filterFlatRow<int16_t, 3>(pixel, taps, 5), orders), "oro............");
    EXPECT_EQ(recognise(filterFlatRow<int16_t, 3>(pixel, taps, 1), orders), "oro");
    EXPECT_EQ(recognise(filterFlatRow<int16_t, 1>(pixel, taps, 9), orders), ".........");
    EXPECT_EQ(recognise(filterFlatRow<int16_t, 4>(pixel, taps, 2), orders), "........");
    EXPECT_EQ(recognise(filterFlatRow<float, 3>(pixel, taps, 3), orders), ".........");
}

TEST(SeparableRow, AddsFiveProductsByPosition) {
    const std::vector<float> taps = {-15985, -26972, -30978, 7054, -23949};
    const auto orders = [&](float pixel) {
        float q[5];
        for (int j = 0; j < 5; ++j) q[j] = taps[j] * pixel;
        // Five floats of this size add up in double without rounding, so 'e' is rounded once, in
        // the cast.
        const double exact = double{q[0]} + q[1] + q[2] + q[3] + q[4];
        // At 255 the products add up to -90830 * 255 = -23161650, which a float can hold. 'A'
        // misses it by 2: its first four products make -17054655, odd and beyond 2^24, which
        // becomes -17054656, and the last step rounds once more, to -23161652.
        return Orders{{'e', static_cast<float>(exact)},  // for bytes; shorts may have it in common with C
                      {'C', ((q[1] + q[2]) + q[4]) + (q[0] + q[3])},
                      {'B', ((q[0] + q[2]) + (q[1] + q[3])) + q[4]},
                      {'A', ((q[0] + q[1]) + (q[2] + q[3])) + q[4]}};
    };
    // The string is the expectation and also sets the size: its length divided by channels is the
    // width. The integral_constant carries no data and is there so that channels can be deduced.
    const auto expectOrders = [&]<class T, int channels>(T pixel, std::integral_constant<int, channels>,
                                                         std::initializer_list<std::string> rows) {
        for (const std::string& row : rows) {
            EXPECT_EQ(recognise(filterFlatRow<T, channels>(pixel, taps, row.size() / channels), orders(pixel)), row);
        }
    };
    // The grouping depends on the width as well as on the position: one pixel alone is 'B', two
    // are 'A', and a third adds a 'B'. A change in how a row is split into blocks shows up in
    // these strings.
    expectOrders(int16_t{32767}, constant<1>, {"B", "AA", "AAB", "AABBBB", "AAAAAABB", "AAAAAAAAAABBB"});
    expectOrders(uint16_t{32767}, constant<1>, {"B", "AA", "AAB", "AABBBB", "AAAAAABB"});
    expectOrders(32767.f, constant<1>, {"B", "CC", "CCB", "CCBBBB", "CCAAAABB"});
    expectOrders(
        int16_t{32767}, constant<3>,
        {"CCB", "CCCCCC", "CCCCCCAAA", "CCCCCCBBBAAAAAA", "CCCCCCAAAABBAAAAAA", "CCCCCCAAAAAAAAAAAAAAAABBAAAAAA"});
    expectOrders(uint16_t{32767}, constant<3>, {"BBB", "AAAABB", "AAAABBAAA", "AAAABBBBBAAAAAA"});
    expectOrders(32767.f, constant<3>, {"BBB", "AAAABB", "AAAABBBBBAAAAAA"});
    expectOrders(int16_t{32767}, constant<4>, {"BBBBBBBBBBBB"});
    expectOrders(32767.f, constant<4>, {"BBBBBBBBBBBB"});
    expectOrders(uint8_t{255}, constant<1>, {"eeeeeeeee"});
    expectOrders(uint8_t{255}, constant<3>, {"eeeeeeeee"});
    expectOrders(uint8_t{255}, constant<4>, {"eeeeeeeeeeee"});
}

TEST(SeparableRow, AddsManyProductsInPartialSums) {
    // Seventeen taps leave one product over after groups of four or eight, and both orders add
    // q(16) last.
    const std::vector<float> taps = {21018, 26097, 27038, 31075, 31012, 23059, 25027, 27034, 22046,
                                     26045, 20084, 32087, 26030, 26016, 24045, 22029, 21035};
    const float pixel = 255;
    const auto q = [&](int j) { return taps[j] * pixel; };
    // Product j goes into partial sum j % 4, or j % 8 below, so four(1) is q(1) + q(5) + q(9) +
    // q(13) from left to right. The even partial sums are then joined apart from the odd ones,
    // which affects the rounding too.
    const auto four = [&](int j) { return ((q(j) + q(j + 4)) + q(j + 8)) + q(j + 12); };
    const auto eight = [&](int j) { return q(j) + q(j + 8); };
    const Orders orders = {
        {'4', ((four(0) + four(2)) + (four(1) + four(3))) + q(16)},
        {'8',
         (((eight(0) + eight(4)) + (eight(2) + eight(6))) + ((eight(1) + eight(5)) + (eight(3) + eight(7)))) + q(16)}};
    EXPECT_EQ(recognise(filterFlatRow<uint8_t, 1>(pixel, taps, 9), orders), "888888888");
    EXPECT_EQ(recognise(filterFlatRow<int16_t, 1>(pixel, taps, 9), orders), "888888888");
    EXPECT_EQ(recognise(filterFlatRow<uint16_t, 1>(pixel, taps, 9), orders), "444444444");
    EXPECT_EQ(recognise(filterFlatRow<float, 1>(pixel, taps, 9), orders), "444444444");
    EXPECT_EQ(recognise(filterFlatRow<uint8_t, 3>(pixel, taps, 3), orders), "444444444");
    EXPECT_EQ(recognise(filterFlatRow<int16_t, 4>(pixel, taps, 3), orders), "444444444444");
    // Sixteen sums, which with these few taps add up like eight, for whole groups of pixels near the left end.
    EXPECT_EQ(recognise(filterFlatRow<int16_t, 3>(pixel, taps, 7), orders), std::string(21, '4'));
    // Eight pixels make a whole group, 24 letters, and the ninth is left over with four sums. The
    // seven above do not fill a group.
    EXPECT_EQ(recognise(filterFlatRow<int16_t, 3>(pixel, taps, 9), orders), std::string(24, '8').append(3, '4'));
}

TEST(SeparableRow, KeepsTheSignOfZeroForFewTapsOnly) {
    for (auto [taps, negative] : {std::pair{3, true}, {5, true}, {7, false}, {1, false}}) {
        // Zero taps times -1 give products of -0. Their sum stays -0 as long as nothing else is
        // added, but a single +0, such as a cleared accumulator, makes it +0. The two compare
        // equal, hence signbit.
        EXPECT_EQ(std::signbit((filterFlatRow<float, 1>(-1, std::vector<float>(taps), 1)[0])), negative) << taps;
    }
    EXPECT_FALSE(std::signbit((filterFlatRow<float, 4>(-1, std::vector<float>(3), 1)[0])));
}

// Makes 13 elements from rows that each hold one value.
template <class T>
std::string columnOrders(const std::vector<float>& p, int tail, const Orders& orders) {
    using Tap = std::conditional_t<std::is_same_v<T, float> || std::is_same_v<T, uint16_t>, float, int16_t>;
    // Taps of 1 make the products equal to the values in p, which alone decide the rounding.
    const std::vector<Tap> taps(p.size(), 1);
    std::vector<std::vector<float>> rows;
    for (float value : p) rows.emplace_back(13, value);
    std::vector<const float*> window;
    for (const auto& row : rows) window.push_back(row.data());
    std::vector<T> dst(13);
    const Kernel<std::is_integral_v<Tap>, const Tap*> kernel{taps.data(), static_cast<int>(taps.size()), 1};
    // For a given p and T, tail is the one argument that varies between calls, so a change of
    // letter can be traced to it.
    filterColumns(kernel, window.data(), tail, dst.data(), 13);
    return recognise(dst, orders);
}

TEST(SeparableColumns, AddInAnOrderThatDependsOnTheRing) {
    const std::string all(13, '.');  // in turn
    const auto every = [](char letter) { return std::string(13, letter); };

    const std::vector<float> p = {-147483056, -103109160, 250592352};
    // The true sum is 136. In turn, the first two make -250592216, halfway between multiples of
    // 16, and round to -250592224, which leaves 128; 'r' gives 144. Both fit into a byte.
    const Orders three = {{'.', (p[0] + p[1]) + p[2]}, {'r', p[0] + (p[1] + p[2])}};
    for (int tail = 0; tail < 3; ++tail) {
        EXPECT_EQ(columnOrders<uint8_t>(p, tail, three), tail == 2 ? every('r') : all) << tail;
        EXPECT_EQ(columnOrders<int16_t>(p, tail, three), tail == 2 ? every('r') : all) << tail;
        EXPECT_EQ(columnOrders<uint16_t>(p, tail, three), all) << tail;
        EXPECT_EQ(columnOrders<float>(p, tail, three), all) << tail;
    }

    const std::vector<float> q = {242143392, -40098120, -243721840, 53135428, -11458842};
    // The true sum is 18, and the orders give 26, 22, 18, 24 and 16 as listed: all different and
    // small enough for a byte.
    const Orders five = {{'.', (((q[0] + q[1]) + q[2]) + q[3]) + q[4]},
                         {'A', ((q[0] + q[1]) + (q[2] + q[3])) + q[4]},
                         {'B', ((q[0] + q[2]) + (q[1] + q[3])) + q[4]},
                         {'2', ((q[0] + q[1]) + q[2]) + (q[3] + q[4])},
                         {'4', q[0] + ((q[1] + q[3]) + (q[2] + q[4]))}};
    const std::string split = "BB2A4";
    for (int tail = 0; tail < 5; ++tail) {
        EXPECT_EQ(columnOrders<uint8_t>(q, tail, five), every(split[tail])) << tail;
        EXPECT_EQ(columnOrders<int16_t>(q, tail, five), every(split[tail])) << tail;
        EXPECT_EQ(columnOrders<float>(q, tail, five), tail < 2 ? every('B') : all) << tail;
        // The uint16_t filter changes its grouping within the row: after eight elements for tail
        // 0, and for the last element after twelve for tail 1.
        EXPECT_EQ(columnOrders<uint16_t>(q, tail, five), tail == 0   ? "........BBBBB"
                                                         : tail == 1 ? "AAAAAAAAAAAAB"
                                                                     : all)
            << tail;
    }

    const std::vector<float> s = {-86477096, 164620768, -244260272, 137222544, -167705712, 51497204, 145102704};
    const Orders seven = {{'.', (((((s[0] + s[1]) + s[2]) + s[3]) + s[4]) + s[5]) + s[6]},
                          {'0', (((s[0] + s[2]) + s[4]) + ((s[1] + s[3]) + s[5])) + s[6]},
                          {'3', (((s[0] + s[2]) + (s[1] + s[3])) + (s[4] + s[5])) + s[6]},
                          {'6', s[0] + (((s[1] + s[3]) + s[5]) + ((s[2] + s[4]) + s[6]))}};
    // Seven rows are tried with tail at both ends of its range and in the middle. For uint16_t the
    // split order starts after eight elements.
    for (auto [tail, letter] : {std::pair{0, '0'}, {3, '3'}, {6, '6'}}) {
        EXPECT_EQ(columnOrders<int16_t>(s, tail, seven), every(letter));
        EXPECT_EQ(columnOrders<float>(s, tail, seven), every(letter));
        EXPECT_EQ(columnOrders<uint16_t>(s, tail, seven), std::string(8, '.').append(5, letter));
    }
}

TEST(SeparableColumns, ClampThenTruncate) {
    const auto result = [](auto zero, float sum) {
        using T = decltype(zero);
        const std::vector<float> row(9, sum);  // eight at once and one by itself
        // One tap of 1 makes the sum equal to the row value, so the cases below reach the
        // conversion unchanged.
        const float *window = row.data(), tap = 1;
        T dst[9];
        filterColumns(Kernel<true, const float*>{&tap, 1, 1}, &window, 0, dst, 9);
        // Catches a difference between converting a block and converting the element left over.
        EXPECT_EQ(dst[0], dst[8]) << sum;
        return dst[0];
    };
    const float nan = std::numeric_limits<float>::quiet_NaN(), infinity = std::numeric_limits<float>::infinity();
    // Fractions are dropped towards zero, so -1.9 becomes -1 as a short, but 0 where the lower
    // limit is 0. NaN has to end at the lower limit like minus infinity, so the order of operands
    // in a minimum or maximum matters.
    for (auto [sum, byte, word, unsignedWord] : {std::tuple{-0.7f, 0, 0, 0},
                                                 {-1.9f, 0, -1, 0},
                                                 {254.99f, 254, 254, 254},
                                                 {255.5f, 255, 255, 255},
                                                 {65535.9f, 255, 32767, 65535},
                                                 {1e20f, 255, 32767, 65535},
                                                 {-infinity, 0, -32768, 0},
                                                 {nan, 0, -32768, 0}}) {
        EXPECT_EQ(result(uint8_t{}, sum), byte) << sum;
        EXPECT_EQ(result(int16_t{}, sum), word) << sum;
        EXPECT_EQ(result(uint16_t{}, sum), unsignedWord) << sum;
    }
}

}  // namespace
