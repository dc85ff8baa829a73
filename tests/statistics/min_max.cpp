/*
 * Checks the functions that find the least and greatest pixel and where they stand. A plain loop
 * gives the expected answer for random samples, first under a random mask and then with all pixels
 * selected, where the unmasked form is called. Short rows then settle ties, NaN, infinities,
 * signed zeros, null outputs and faulty arguments.
 */
#include "statistics/forms.h"

namespace {

constexpr float infinity = std::numeric_limits<float>::infinity();
constexpr float nan = std::numeric_limits<float>::quiet_NaN();

// The zeros it starts with are also the answer expected when the mask selects nothing.
struct Extremes {
    float least = 0, greatest = 0;
    ImagePoint leastAt = {}, greatestAt = {};

    auto tie() const { return std::tuple(least, leastAt.x, leastAt.y, greatest, greatestAt.x, greatestAt.y); }
};

template <class T>
void checkExtremes(const Sample<T>& sample, auto whole, auto masked) {
    const auto expected = [&] {
        Extremes result = {infinity, -infinity};
        sample.eachSelected([&](int x, int y, float value, float) {
            if (value < result.least) result.least = value, result.leastAt = {x, y};
            if (value > result.greatest) result.greatest = value, result.greatestAt = {x, y};
        });
        // The samples hold finite pixels only, so a least value that is still infinite means that
        // no pixel was visited.
        return result.least == infinity ? Extremes() : result;
    };
    Extremes found;
    const auto results = [&](auto call) {
        return call(&found.least, &found.greatest, &found.leastAt, &found.greatestAt);
    };
    const Extremes some = expected();
    // Pixels are 1 or more here, so a greatest value of 0 can come only from the default for an
    // empty mask.
    EXPECT_EQ(results([&](auto*... result) { return sample.masked(masked, result...); }),
              some.greatest == 0 ? StatusEmptyMask : StatusOk);
    EXPECT_EQ(found.tie(), some.tie());
    sample.mask.randomize(1, 1, 255);
    EXPECT_EQ(results([&](auto*... result) { return sample.one(whole, result...); }), StatusOk);
    EXPECT_EQ(found.tie(), expected().tie());
}

TEST(MinMaxIndx, FindsTheFirstOfEqualPixels) {
// One level makes all pixels equal, so that only the first place is right; more levels bring fewer
// ties.
#define CHECK(type, T)                                                                                    \
    forSamples<T>([](const Sample<T>& sample) {                                                           \
        for (int levels : {1, 4, 200}) {                                                                  \
            sample.a.randomize(levels, 1, levels);                                                        \
            sample.mask.randomize(levels, 0, 1);                                                          \
            checkExtremes(sample, FORM(vemiMinMaxIndx_##type##_, R), FORM(vemiMinMaxIndx_##type##_, MR)); \
        }                                                                                                 \
    });
    CHECK(8u, uint8_t)
    CHECK(16u, uint16_t)
    CHECK(32f, float)
}

TEST(MinMaxIndx, KnowsTheEndsOfEveryType) {
    const auto extremes = [](auto function, auto... values) {
        // The row takes the common type of its values, so words have to be passed as Word; plain
        // ints would make a row of int.
        const std::common_type_t<decltype(values)...> row[] = {values...};
        Extremes e;
        EXPECT_EQ(function(row, sizeof row, ImageSize{sizeof...(values), 1}, &e.least, &e.greatest, &e.leastAt,
                           &e.greatestAt),
                  StatusOk);
        return e.tie();
    };
    using Word = uint16_t;
    // Read as a signed word, 32768 would be -32768 and beat the 0.
    EXPECT_EQ(extremes(vemiMinMaxIndx_16u_C1R, Word{32768}, Word{65535}, Word{0}), std::tuple(0, 2, 0, 65535, 1, 0));
    EXPECT_EQ(extremes(vemiMinMaxIndx_32f_C1R, infinity, infinity), std::tuple(infinity, 0, 0, infinity, 0, 0));
    EXPECT_EQ(extremes(vemiMinMaxIndx_32f_C1R, -infinity, -1.f), std::tuple(-infinity, 0, 0, -1, 1, 0));
    EXPECT_EQ(extremes(vemiMinMaxIndx_32f_C1R, 1.f, nan, 3.f, nan, 0.f), std::tuple(0, 4, 0, 3, 2, 0));
}

TEST(MinMaxIndx, KeepsTheSignOfAnEarlierZero) {
    // -0 is not less than 0, so the zero at place 6 stays the least. The two compare equal in
    // tie(), which is why the sign bit is looked at separately.
    std::vector<float> row(17, 1);
    row[6] = 0;
    row[16] = -0.0f;
    Extremes e;
    EXPECT_EQ(vemiMinMaxIndx_32f_C1R(row.data(), 68, {17, 1}, &e.least, &e.greatest, &e.leastAt, &e.greatestAt),
              StatusOk);
    EXPECT_EQ(e.tie(), std::tuple(0, 6, 0, 1, 0, 0));
    EXPECT_FALSE(std::signbit(e.least));
}

TEST(MinMaxIndx, WritesOnlyWhatBelongsToTheValuesAskedFor) {
    const uint8_t row[] = {5, 1, 9}, mask[] = {1, 0, 0}, none[3] = {};
    const ImagePoint untouched = {-1, -1};
    ImagePoint least = untouched, greatest = untouched;
    float value;
    // With neither value asked for, the unmasked form writes the least position only, while the
    // masked form further down writes both. Asking for the greatest value alone brings just its
    // own position.
    EXPECT_EQ(vemiMinMaxIndx_8u_C1R(row, 3, {3, 1}, nullptr, nullptr, &least, &greatest), StatusOk);
    EXPECT_EQ(least.x, 1);
    EXPECT_EQ(greatest.x, -1);
    least = untouched;
    EXPECT_EQ(vemiMinMaxIndx_8u_C1R(row, 3, {3, 1}, nullptr, &value, &least, &greatest), StatusOk);
    EXPECT_EQ(least.x, -1);
    EXPECT_EQ(greatest.x, 2);
    EXPECT_EQ(vemiMinMaxIndx_8u_C1MR(row, 3, mask, 3, {3, 1}, nullptr, nullptr, &least, &greatest), StatusOk);
    EXPECT_EQ(least.x, 0);
    EXPECT_EQ(greatest.x, 0);
    // value still holds 9 from the earlier call, so the 0 has to be written in spite of the
    // status.
    EXPECT_EQ(vemiMinMaxIndx_8u_C1MR(row, 3, none, 3, {3, 1}, &value, nullptr, nullptr, nullptr), StatusEmptyMask);
    EXPECT_EQ(value, 0);
}

TEST(MinMaxIndx, ReportsTheFirstFaultInItsOrder) {
    const uint16_t s[16] = {};
    const uint8_t mask[4] = {};
    const auto masked = [&](const uint8_t* mask, int step, int maskStep) {
        return vemiMinMaxIndx_16u_C3CMR(s, step, mask, maskStep, {2, 1}, 4, nullptr, nullptr, nullptr, nullptr);
    };
    // Two pixels of three words take 12 bytes, so a step of 13 is long enough but odd. The short
    // mask step is reported before that, and channel 4 only once both steps are right.
    EXPECT_EQ(masked(nullptr, 0, 0), StatusNullPointer);
    EXPECT_EQ(masked(mask, 13, 1), StatusBadStep);
    EXPECT_EQ(masked(mask, 13, 2), StatusMisalignedStep);
    EXPECT_EQ(masked(mask, 12, 2), StatusBadChannelOfInterest);
}

}  // namespace
