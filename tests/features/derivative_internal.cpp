/*
 * Pins the exact rounding of the float derivatives and window sums, not just their value. The
 * inputs are chosen so that another order of additions shows up in the last bits, and the expected
 * expressions spell out the order with parentheses, so these must not be simplified. A separate
 * test with small whole numbers, where order cannot matter, checks that each window covers the
 * right elements.
 */
#include <gtest/gtest.h>

#include "features/derivative.h"
#include "features/window_sums.h"
#include "support/guarded.h"

namespace {

float uneven(int i) { return std::tan(i + 688); }  // almost every order of additions gives another sum

TEST(Derivatives, AddFloatsInTheOrderOfThePlace) {
    // Beside synthesised borders along the rows first, elsewhere down the columns first.
    float image[9][9], dx[9][9], dy[9][9], work[5 * 13];
    for (int i = 0; i < 81; ++i) image[i / 9][i % 9] = uneven(i);
    derivatives<Sobel5>(Image<const float>{image[0], 36}, {9, 9}, BorderReplicate, 0.0f, Image<float>{dx[0], 36},
                        Image<float>{dy[0], 36}, work);
    // The 5x5 mask at row 1 reaches row -1, which has to be made up; at row 4 it stays within rows
    // 2 to 6.
    for (int y : {1, 4}) {
        float down[9], across[5];
        for (int x = 2; x < 7; ++x) {
            const auto at = [&](int row, int column) { return image[std::max(y + row, 0)][column]; };
            for (int c = 0; c < 9; ++c) {
                down[c] = ((at(-2, c) + at(2, c)) + 6 * at(0, c)) + 4 * (at(-1, c) + at(1, c));
            }
            for (int r = -2; r <= 2; ++r) {
                const float inner = at(r, x + 1) - at(r, x - 1);
                // Adding inner twice can round differently from adding 2 * inner, which is what
                // the columns-first formula does.
                across[r + 2] = ((at(r, x + 2) - at(r, x - 2)) + inner) + inner;
            }
            const float columnsFirst = (down[x + 2] - down[x - 2]) + 2 * (down[x + 1] - down[x - 1]);
            const float rowsFirst = ((across[0] + across[4]) + 4 * (across[1] + across[3])) + 6 * across[2];
            EXPECT_EQ(dx[y][x], y == 1 ? rowsFirst : columnsFirst) << x << ", " << y;
        }
    }
}

// Sums of whole numbers are exact in any order.
TEST(WindowSums, CoverEveryWindow) {
    for (int side = 2; side <= 17; ++side) {
        for (int count = 5; count <= 13; ++count) {
            // The sums have one element more than there are windows; its -1 must survive, which
            // shows that nothing is written past the end.
            std::vector<float> values(count + side - 1 + 8), sums(count + 1, -1), running(count);
            for (size_t i = 0; i < values.size(); ++i) values[i] = i * i % 101;
            std::vector<float> expected;
            for (int x = 0; x < count; ++x) {
                expected.push_back(0);
                for (int i = 0; i < side; ++i) expected[x] += values[x + i];
            }
            runningSums(values.data(), count, side, running.data());
            EXPECT_EQ(running, expected);
            expected.push_back(-1);
            for (bool last : {false, true}) {
                windowSums(values.data(), count, side, last, sums.data());
                EXPECT_EQ(sums, expected) << side << " of " << count;
            }
        }
    }
}

TEST(WindowSums, AddInTheOrderOfThePlace) {
    float s[40], sums[11];
    for (int i = 0; i < 40; ++i) s[i] = uneven(i);
    const auto expect = [&](int side, bool last, int x, float expected) {
        windowSums(s, 11, side, last, sums);
        EXPECT_EQ(sums[x], expected) << "side " << side << (last ? " last row " : " ") << x;
    };
    const auto four = [&](int i) { return (s[i] + s[i + 1]) + (s[i + 2] + s[i + 3]); };
    expect(3, false, 10, (s[10] + s[11]) + s[12]);
    expect(3, true, 7, (s[7] + s[8]) + s[9]);
    // In the last row the grouping changes for the final three windows: 8 adds from the right,
    // while 7 still adds from the left.
    expect(3, true, 8, s[8] + (s[9] + s[10]));
    expect(5, false, 9, (s[9] + s[10]) + ((s[11] + s[12]) + s[13]));
    expect(5, false, 10, ((s[10] + s[11]) + (s[12] + s[13])) + s[14]);
    expect(7, false, 3, four(3) + ((s[7] + s[8]) + s[9]));
    expect(7, false, 4, (((s[4] + s[5]) + s[6]) + s[7]) + ((s[8] + s[9]) + s[10]));
    expect(7, true, 10, (((s[10] + s[11]) + s[12]) + s[13]) + ((s[15] + s[16]) + s[14]));
    // The window at 5 is reached from the one at 1 by adding and subtracting blocks of four, so
    // the rounding left by four(1) stays in the result.
    expect(8, false, 5, (four(1) + four(5) - four(1)) + four(9));
    expect(9, false, 1, (four(1) + four(5)) + s[9]);
    expect(9, true, 1, (four(1) + s[5]) + ((s[6] + s[9]) + (s[7] + s[8])));
    // Slides by four: six covers 2 to 7, next is left with 6 to 9, and the last pair completes 6
    // to 11.
    const float six = four(2) + (s[6] + s[7]), next = (six + (s[8] + s[9])) - four(2);
    expect(6, false, 6, next + (s[10] + s[11]));
    const float eleven = ((four(2) + four(6)) + s[12]) + (s[10] + s[11]);
    expect(11, false, 6, (((eleven + s[13]) - four(2)) + s[16]) + (s[14] + s[15]));
}

}  // namespace
