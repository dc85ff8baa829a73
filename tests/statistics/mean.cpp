/*
 * Compares the mean functions, masked and unmasked, with sums that a plain loop takes in double,
 * and pins down how their float sums round. One helper checks the forms of a pixel type over
 * random samples; the other tests build data by hand whose results follow from arithmetic. Several
 * of these put 2^24 beside a 1, because a float sum that has reached 2^24 loses a 1 added to it.
 */
#include "statistics/forms.h"

namespace {

constexpr float nan = std::numeric_limits<float>::quiet_NaN();

template <class T>
void checkMeans(const Sample<T>& sample, auto mean, auto deviation, auto maskedDeviation) {
    const auto check = [&] {
        double sum = 0, squares = 0, count = 0, result, again, spread;
        sample.eachSelected([&](int, int, double a, double) {
            sum += a;
            squares += a * a;
            ++count;
        });
        // With nothing selected, the functions have to give 0 for the mean and the deviation and
        // still return StatusOk.
        const double expected = count ? sum / count : 0;
        EXPECT_EQ(sample.masked(mean, &result), StatusOk);
        EXPECT_EQ(sample.masked(maskedDeviation, &again, &spread), StatusOk);
        EXPECT_EQ(result, expected);
        EXPECT_EQ(again, expected);
        EXPECT_NEAR(spread, count ? std::sqrt(std::fabs(squares / count - expected * expected)) : 0, 1e-5);
        return std::pair(again, spread);
    };
    check();
    // Mask values from 1 to 255 select every pixel, so the masked results can be held against the
    // unmasked form below.
    sample.mask.randomize(1, 1, 255);
    const auto all = check();
    double result, spread;
    EXPECT_EQ(sample.one(deviation, &result, &spread), StatusOk);
    EXPECT_EQ(result, all.first);
    EXPECT_NEAR(spread, all.second, 1e-5);
}

TEST(Mean, EqualsAPlainLoop) {
#define CHECK(type, T)                                                                       \
    forSamples<T>([](const Sample<T>& sample) {                                              \
        for (int y = 0; y < 3; ++y) {                                                        \
            for (int x = 0; x < sample.width; ++x) {                                         \
                T& value = sample.a.at(x, y, sample.coi - 1);                                \
                value = static_cast<int>(value); /* sums of whole numbers are exact */       \
            }                                                                                \
        }                                                                                    \
        checkMeans(sample, FORM(vemiMean_##type##_, MR), FORM(vemiMean_StdDev_##type##_, R), \
                   FORM(vemiMean_StdDev_##type##_, MR));                                     \
    });
    CHECK(8u, uint8_t)
    CHECK(16u, uint16_t)
    CHECK(32f, float)
}

TEST(Mean, StaysExactWhereSumsExceed32Bits) {
    // 70000 * 65535 = 4587450000 is beyond 2^32. The bytes add up to 2295000000, beyond a signed
    // 32-bit sum, and their squares to 585225000000.
    const std::vector<uint16_t> words(70000, 65535);
    const std::vector<uint8_t> bytes(9000000, 255);
    double mean, deviation;
    vemiMean_StdDev_16u_C1R(words.data(), 140000, {70000, 1}, &mean, &deviation);
    EXPECT_EQ(std::pair(mean, deviation), std::pair(65535.0, 0.0));
    vemiMean_StdDev_8u_C1R(bytes.data(), 9000000, {9000000, 1}, &mean, &deviation);
    EXPECT_EQ(std::pair(mean, deviation), std::pair(255.0, 0.0));
    vemiMean_8u_C1MR(bytes.data(), 9000000, bytes.data(), 9000000, {9000000, 1}, &mean);
    EXPECT_EQ(mean, 255);
}

TEST(Mean, PassesOverUnselectedPixelsAndOutputsNotAskedFor) {
    const float values[] = {nan, 3, 5, nan};
    const uint8_t mask[] = {0, 1, 255, 0}, none[4] = {};
    // Only 3 and 5 count: the mean is 4 and the deviation sqrt(34 / 2 - 16) = 1. A NaN that got
    // into the sums would spoil both.
    double mean, deviation;
    EXPECT_EQ(vemiMean_StdDev_32f_C1MR(values, 16, mask, 4, {4, 1}, &mean, nullptr), StatusOk);
    EXPECT_EQ(vemiMean_StdDev_32f_C1MR(values, 16, mask, 4, {4, 1}, nullptr, &deviation), StatusOk);
    EXPECT_EQ(std::pair(mean, deviation), std::pair(4.0, 1.0));
    EXPECT_EQ(vemiMean_StdDev_32f_C1MR(values, 16, none, 4, {4, 1}, &mean, &deviation), StatusOk);
    EXPECT_EQ(std::pair(mean, deviation), std::pair(0.0, 0.0));
    EXPECT_EQ(vemiMean_32f_C1MR(values, 16, none, 4, {4, 1}, &mean), StatusOk);
    EXPECT_EQ(mean, 0);
}

TEST(MeanStdDev, FindsASmallDeviationBesideALargeMean) {
    std::vector<float> values(6000);
    // The mean is 10000 and each value is 1 away from it. Squares held in float would lose this:
    // 99980001 and 100020001 become 99980000 and 100020000, whose mean less 10000^2 is 0.
    for (size_t i = 0; i < values.size(); ++i) values[i] = i % 2 ? 10001 : 9999;
    double deviation;
    vemiMean_StdDev_32f_C1R(values.data(), 400, {100, 60}, nullptr, &deviation);
    EXPECT_NEAR(deviation, 1, 1e-3);
}

// A large value swallows the small one of another row only while both are summed up in float.
TEST(MeanStdDev, AddsFloatsOfAFixedNumberOfRows) {
    constexpr int large = 1 << 24;
    const auto swallowed = [](ImageSize size, int row, int padding, int channels) {
        const Sample<float> sample(size.width, size.height, channels, 1, {.padding = padding});
        sample.a.randomize(1, 0, 0);
        sample.a.at(0, 0) = large;
        sample.a.at(0, row) = 1;
        double mean;
        sample.one(FORM(vemiMean_StdDev_32f_, R), &mean, static_cast<double*>(nullptr));
        // Multiplying by the pixel count undoes the division and lround drops its error: 16777216
        // means that the 1 was lost, 16777217 that it was kept.
        return std::lround(mean * size.width * size.height) == large;
    };
    EXPECT_TRUE(swallowed({100, 50}, 49, 0, 1));
    EXPECT_FALSE(swallowed({100, 50}, 49, 0, 3));
    // With one row more than above, the 1 survives even in row 1. Padding of 4 bytes makes the
    // step 404 instead of 400, and then rows 0 and 1 meet in float again, but row 2 does not.
    EXPECT_FALSE(swallowed({100, 51}, 1, 0, 1));
    EXPECT_TRUE(swallowed({100, 51}, 1, 4, 1)) << "a step that is no multiple of 16";
    EXPECT_FALSE(swallowed({100, 51}, 2, 4, 1));
    EXPECT_TRUE(swallowed({100, 1000}, 1, 0, 1));
    EXPECT_TRUE(swallowed({3, 2000}, 1999, 4, 1));
}

TEST(Mean, AddsFloatsInAFixedOrder) {
    // Returns how many ones are missing from the exact sum, 2^24 + width - 1.
    const auto lost = [](int width, int channels) {
        const Sample<float> sample(width, 1, channels);
        for (int x = 0; x < width; ++x) {
            sample.a.at(x, 0) = x ? 1 : 1 << 24;
            sample.mask.at(x, 0) = 1;
        }
        double mean;
        sample.masked(FORM(vemiMean_32f_, MR), &mean);
        return (1 << 24) + width - 1 - std::lround(mean * width);
    };
    // Two pixels of each block of eight reach the sum that holds 2^24. In 8 pixels these are the
    // large one and a single 1, so one is lost; a ninth pixel adds no loss, while 7 pixels fill no
    // block and lose all six ones.
    EXPECT_EQ(lost(8, 1), 1);
    EXPECT_EQ(lost(9, 1), 1);
    EXPECT_EQ(lost(7, 1), 6);
    EXPECT_EQ(lost(8 * 239, 1), 2 * 239 - 1) << "the sums move to double after 239 blocks of the first row";
    EXPECT_EQ(lost(8 * 300, 1), 2 * 239 - 1);
    EXPECT_EQ(lost(8 * 300, 3), 0);
}

TEST(Mean, ReportsTheFirstFaultInItsOrder) {
    const uint16_t s[16] = {};
    const float f[16] = {};
    const uint8_t mask[4] = {};
    double mean = 7;
    // Each call but the last has several faults, and the status tells which of them is looked for
    // first.
    EXPECT_EQ(vemiMean_16u_C1MR(s, 0, mask, 0, {0, 0}, nullptr), StatusNullPointer);
    EXPECT_EQ(vemiMean_StdDev_16u_C1MR(s, 0, nullptr, 0, {0, 0}, nullptr, nullptr), StatusNullPointer);
    EXPECT_EQ(vemiMean_16u_C1MR(s, 0, mask, 0, {1, 0}, &mean), StatusBadSize);
    // For words, an odd source step is reported before a mask step too short for 2 pixels; for
    // floats it is the other way round.
    EXPECT_EQ(vemiMean_16u_C3CMR(s, 13, mask, 1, {2, 1}, 0, &mean), StatusMisalignedStep);
    EXPECT_EQ(vemiMean_32f_C3CMR(f, 25, mask, 1, {2, 1}, 0, &mean), StatusBadStep);
    EXPECT_EQ(vemiMean_32f_C3CMR(f, 25, mask, 2, {2, 1}, 0, &mean), StatusMisalignedStep);
    EXPECT_EQ(vemiMean_StdDev_16u_C3CMR(s, 13, mask, 1, {2, 1}, 0, &mean, &mean), StatusMisalignedStep);
    EXPECT_EQ(vemiMean_StdDev_32f_C3CMR(f, 25, mask, 1, {2, 1}, 0, &mean, &mean), StatusBadStep);
    EXPECT_EQ(vemiMean_StdDev_32f_C3CR(f, 24, {2, 1}, 4, &mean, &mean), StatusBadChannelOfInterest);
    EXPECT_EQ(mean, 7);
}

}  // namespace
