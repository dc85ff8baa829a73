/*
 * Checks the norms of one image, of the difference of two, and of that difference relative to the
 * second image. A plain loop over the selected pixels gathers magnitudes, on data chosen so that
 * sums are exact and results can be compared without tolerance. Further tests use values that do
 * round, which shows which pixels are added to which and where squares are taken in single
 * precision.
 */
#include <bit>

#include "statistics/forms.h"

namespace {

constexpr float infinity = std::numeric_limits<float>::infinity();
constexpr float nan = std::numeric_limits<float>::quiet_NaN();

// The norm's function, its sum or maximum of magnitudes, and what becomes of it.
template <class T>
void checkNorms(const Sample<T>& sample, auto norm, auto difference, auto relative, auto gather, auto finish) {
    double ofA = 0, ofB = 0, ofDifference = 0, result;
    sample.eachSelected([&](int, int, double a, double b) {
        gather(ofA, std::fabs(a));
        gather(ofB, std::fabs(b));
        gather(ofDifference, std::fabs(a - b));
    });
    EXPECT_EQ(sample.masked(norm, &result), StatusOk);
    EXPECT_EQ(result, finish(ofA));
    EXPECT_EQ(sample.two(difference, &result), StatusOk);
    EXPECT_EQ(result, finish(ofDifference));
    EXPECT_EQ(sample.two(relative, &result), ofB ? StatusOk : StatusZeroDenominator);
    // The quotient is taken before finish, so L2 is one root of a ratio of squares; a ratio of two
    // roots could differ in the last bit.
    EXPECT_TRUE(ofB == 0 || result == finish(ofDifference / ofB)) << result;
}

#define NORM(norm, type)                                                              \
    FORM(vemiNorm_##norm##_##type##_, MR), FORM(vemiNormDiff_##norm##_##type##_, MR), \
        FORM(vemiNormRel_##norm##_##type##_, MR)

TEST(Norm, EqualsAPlainLoopWhereverTheSumsAreExact) {
    const auto largest = [](double& most, double value) { most = std::max(most, value); };
    const auto sum = [](double& sum, double value) { sum += value; };
    const auto squares = [](double& sum, double value) { sum += value * value; };
    const auto same = [](double value) { return value; };
    const auto root = [](double value) { return std::sqrt(value); };
    forSamples<uint8_t>([&](const Sample<uint8_t>& sample) {
        checkNorms(sample, NORM(Inf, 8u), largest, same);
        checkNorms(sample, NORM(L1, 8u), sum, same);
        checkNorms(sample, NORM(L2, 8u), squares, root);
    });
    forSamples<uint16_t>([&](const Sample<uint16_t>& sample) {
        // L2 goes before 65535 is put into the middle column: words are squared in single
        // precision, where 65535^2 = 4294836225 becomes 4294836224, and the comparison is exact.
        checkNorms(sample, NORM(L2, 16u), squares, root);
        for (int y = 0; y < 3; ++y) sample.a.at(sample.width / 2, y, sample.coi - 1) = 65535;
        checkNorms(sample, NORM(Inf, 16u), largest, same);
        checkNorms(sample, NORM(L1, 16u), sum, same);
    });
    forSamples<float>([&](const Sample<float>& sample) {
        for (int y = 0; y < 3; ++y) {
            for (int x = 0; x < sample.width; ++x) {
                for (int c = 0; c < sample.channels; ++c) {  // whole numbers of few digits, and what must not count
                    const bool counts = sample.mask.at(x, y) && c == sample.coi - 1;
                    // Negative values in one image make the magnitude matter. A NaN or infinity
                    // taken from an unselected pixel or another channel would spoil the sums.
                    sample.a.at(x, y, c) = counts ? -std::floor(sample.a.at(x, y, c) / 5) : nan;
                    sample.b.at(x, y, c) = counts ? std::floor(sample.b.at(x, y, c) / 5) : infinity;
                }
            }
        }
        checkNorms(sample, NORM(Inf, 32f), largest, same);
        checkNorms(sample, NORM(L1, 32f), sum, same);
        checkNorms(sample, NORM(L2, 32f), squares, root);
    });
}

// 2^24 swallows every 1 that it meets alone, so what is missing tells which values were added to which.
TEST(Norm, AddsFloatsInAFixedOrder) {
    // Returns how many ones the result has kept; an exact sum would give width - 1.
    const auto sumOfOnes = [](int width, int channels, float first, auto measure) {
        const Sample<float> sample(width, 1, channels);
        for (int x = 0; x < width; ++x) {
            sample.a.at(x, 0) = x ? 1 : first;
            sample.b.at(x, 0) = 0;
            sample.mask.at(x, 0) = 1;
        }
        double result;
        measure(sample, &result);
        return result - (1 << 24);
    };
    // Of the 15 ones at width 16 the norm loses one and the difference three. The 16 at width 17
    // comes from rounding too: in float, 2^24 + 14 + 1 is a tie that goes up to 2^24 + 16, while
    // 2^24 + 12 + 1 falls back to 2^24 + 12.
    const struct {
        int width, channels;
        double one, difference;
    } cases[] = {{5, 1, 2, 2}, {7, 3, 0, 2}, {16, 1, 14, 12}, {17, 1, 16, 12}};
    for (const auto& c : cases) {
        SCOPED_TRACE(c.width);
        const auto sum = [&](auto measure) { return sumOfOnes(c.width, c.channels, 1 << 24, measure); };
        EXPECT_EQ(sum([](auto& sample, double* result) { sample.masked(FORM(vemiNorm_L1_32f_, MR), result); }), c.one);
        EXPECT_EQ(sum([](auto& sample, double* result) { sample.two(FORM(vemiNormDiff_L1_32f_, MR), result); }),
                  c.difference);
    }
    // 4096^2 is 2^24, so the squares meet as the plain values do above. Squaring and rounding the
    // norm restores the sum, which lacks two of the 16 ones.
    EXPECT_EQ(sumOfOnes(17, 1, 1 << 12,
                        [](auto& sample, double* result) {
                            sample.masked(FORM(vemiNorm_L2_32f_, MR), result);
                            *result = std::round(*result * *result);
                        }),
              14);
}

TEST(Norm, SquaresWordsInSinglePrecision) {
    const auto squares = [](int channels, int x, auto measure) {
        const Sample<uint16_t> sample(9, 1, channels);
        for (int i = 0; i < 9; ++i) {
            sample.a.at(i, 0) = i == x ? 4097 : 0;
            sample.b.at(i, 0) = 0;
            sample.mask.at(i, 0) = 128;
        }
        double norm;
        measure(sample, &norm);
        return norm;
    };
    const auto norm = [](auto& sample, double* result) { sample.masked(FORM(vemiNorm_L2_16u_, MR), result); };
    const auto difference = [](auto& sample, double* result) { sample.two(FORM(vemiNormDiff_L2_16u_, MR), result); };
    // 4097^2 = 16785409 is odd and above 2^24, where floats are even, so it rounds to 16785408.
    // Squared in double, the norm would be exactly 4097.
    const double rounded = std::sqrt(16785408.0);
    for (int x : {0, 8}) {
        EXPECT_EQ(squares(1, x, norm), rounded);
        EXPECT_EQ(squares(3, x, norm), rounded);
        EXPECT_EQ(squares(1, x, difference), rounded);
        EXPECT_EQ(squares(3, x, difference), x == 8 ? 4097 : rounded) << "the rest of a row is squared in double";
    }
}

TEST(Norm, DependsOnNoAddress) {
    double norms[2];
    // Guard::Before starts the pixels gap bytes behind a page boundary, so the second sample lies
    // 2 bytes off the alignment of the first. Both need the same pixels for the norms to be
    // comparable.
    for (size_t gap : {0, 2}) {
        const Sample<uint16_t> sample(16, 1, 1, 1, {.guard = Guard::Before, .gap = gap});
        sample.a.randomize(1);
        EXPECT_EQ(sample.masked(FORM(vemiNorm_L2_16u_, MR), &norms[gap / 2]), StatusOk);
    }
    EXPECT_EQ(norms[0], norms[1]);
}

TEST(NormRel, TellsOfAZeroDenominator) {
    const uint8_t zero = 0, some = 9, selected = 1;
    const auto relative = [&](const uint8_t* a, const uint8_t* mask) {
        double norm;
        EXPECT_EQ(vemiNormRel_L2_8u_C1MR(a, 1, &zero, 1, mask, 1, {1, 1}, &norm), StatusZeroDenominator);
        // Compared as bits, since a NaN does not even equal itself and its sign counts here. 9 / 0
        // gives infinity; 0 / 0 gives a quiet NaN with the sign bit set, also when the mask
        // selects nothing.
        return std::bit_cast<uint64_t>(norm);
    };
    EXPECT_EQ(relative(&some, &selected), 0x7FF0000000000000u);
    EXPECT_EQ(relative(&zero, &selected), 0xFFF8000000000000u);
    EXPECT_EQ(relative(&some, &zero), 0xFFF8000000000000u);
}

TEST(Norm, ReportsTheFirstFaultInItsOrder) {
    const uint16_t s[16] = {};
    const uint8_t mask[4] = {};
    double norm = 7;
    const auto one = [&](int step, int maskStep, int coi) {
        return vemiNorm_L1_16u_C3CMR(s, step, mask, maskStep, {2, 1}, coi, &norm);
    };
    const auto two = [&](int step, int maskStep, int coi) {
        return vemiNormDiff_L1_16u_C3CMR(s, 12, s, step, mask, maskStep, {2, 1}, coi, &norm);
    };
    EXPECT_EQ(vemiNorm_L1_16u_C1MR(s, 0, mask, 0, {0, 0}, nullptr), StatusNullPointer);
    EXPECT_EQ(vemiNorm_L1_16u_C1MR(s, 0, mask, 0, {0, 1}, &norm), StatusBadSize);
    EXPECT_EQ(one(11, 1, 0), StatusBadStep);
    // With one image the odd step is reported before the short mask step; with two images the mask
    // step comes first.
    EXPECT_EQ(one(13, 1, 0), StatusMisalignedStep);
    EXPECT_EQ(two(13, 1, 0), StatusBadStep);
    EXPECT_EQ(two(13, 2, 0), StatusMisalignedStep);
    EXPECT_EQ(one(12, 1, 0), StatusBadStep);
    EXPECT_EQ(one(12, 2, 0), StatusBadChannelOfInterest);
    EXPECT_EQ(two(12, 2, 4), StatusBadChannelOfInterest);
    EXPECT_EQ(norm, 7);
}

}  // namespace
