/*
 * Builds Haar classifiers in memory of the reported size, inspects the record that the library
 * writes there, and applies them to integral tables. A helper flattens features into the parallel
 * arrays the init functions take and keeps the returned status, so tests can expect refusals as
 * well. The apply tests compare the remaining mask and window count with slow sums over the pixels
 * themselves, for float and integer classifiers, upright and tilted. Further tests cover the order
 * of the stored features, turning them, integer scaling and windows that the mask excludes.
 */
#include <gtest/gtest.h>

#include <algorithm>
#include <array>
#include <vector>

#include "support/guarded.h"
#include "vemcv.h"

namespace {

// Maps the number type to the library's functions and state type, so that the helpers below can be
// written once. Just float and int32_t are defined; another type fails to compile.
template <class T>
struct Functions;
template <>
struct Functions<float> {
    using State = HaarClassifierState_32f;
    static constexpr int type = DataType32f;
    static constexpr auto init = vemiHaarClassifierInit_32f, initTilted = vemiTiltedHaarClassifierInit_32f;
    static constexpr auto tilt = vemiTiltHaarFeatures_32f;
    static constexpr auto windowSize = vemiGetHaarClassifierSize_32f;
};
template <>
struct Functions<int32_t> {
    using State = HaarClassifierState_32s;
    static constexpr int type = DataType32s;
    static constexpr auto init = vemiHaarClassifierInit_32s, initTilted = vemiTiltedHaarClassifierInit_32s;
    static constexpr auto tilt = vemiTiltHaarFeatures_32s;
    static constexpr auto windowSize = vemiGetHaarClassifierSize_32s;
};

template <class T>
struct Rect {
    ImageRect place;
    T weight;
};
// A feature adds below to a window's total if its weighted sum is less than threshold times the
// window's norm, and notBelow otherwise, so equality counts as notBelow.
template <class T>
struct Feature {
    std::vector<Rect<T>> rects;
    T threshold, below, notBelow;
};

// In a block of exactly the reported size.
template <class T>
struct Classifier : Functions<T> {
    using F = Functions<T>;
    // Must stay declared before memory: members are initialised in this order, and the size of
    // memory comes from counts(), which reads this vector.
    std::vector<Feature<T>> features;
    Status status;
    GuardedBuffer memory;

    // Rectangles of all features go into one array in feature order; counts() tells the library
    // where each feature's share ends. Thresholds and the two results have one entry for each
    // feature.
    Classifier(std::vector<Feature<T>> features, bool tilted, size_t misalignment = 1)
        : features(features), memory(size(counts()), misalignment) {
        std::vector<ImageRect> places;
        std::vector<T> weights, thresholds, below, notBelow;
        for (const auto& feature : features) {
            thresholds.push_back(feature.threshold);
            below.push_back(feature.below);
            notBelow.push_back(feature.notBelow);
            for (const auto& rect : feature.rects) {
                places.push_back(rect.place);
                weights.push_back(rect.weight);
            }
        }
        // The status is stored rather than checked, because some tests build classifiers that must
        // be refused.
        status = (tilted ? F::initTilted : F::init)(state(), places.data(), weights.data(), thresholds.data(),
                                                    below.data(), notBelow.data(), counts().data(), features.size());
    }

    typename F::State* state() const { return reinterpret_cast<typename F::State*>(memory.data()); }

    std::vector<int32_t> counts() const {
        std::vector<int32_t> counts;
        for (const auto& feature : features) counts.push_back(feature.rects.size());
        return counts;
    }
    static int32_t size(const std::vector<int32_t>& counts) {
        int32_t size = 0;
        EXPECT_EQ(vemiHaarClassifierGetSize(F::type, {1, 1}, counts.data(), counts.size(), &size), StatusOk);
        return size;
    }

    // The record is public: a header of 13 words, 6 for each feature, 9 for each rectangle.
    int32_t word(int i) const { return reinterpret_cast<const int32_t*>(memory.data())[i]; }
    // The index follows the stored order, which can differ from the order given. With two
    // features, rectangle 1 starts at word 13 + 12 + 9 = 34; its first eight words are four x, y
    // pairs, and the ninth is left out.
    std::array<int32_t, 8> corners(int rect) const {
        std::array<int32_t, 8> corners;
        for (int i = 0; i < 8; ++i) corners[i] = word(13 + 6 * features.size() + 9 * rect + i);
        return corners;
    }
};

// For tests in which the outcome hardly matters: such a feature adds 2 or 3 to the total, whatever
// the pixels are.
template <class T>
Feature<T> featureOf(std::vector<ImageRect> places) {
    Feature<T> feature = {{}, 1, 2, 3};
    for (ImageRect place : places) feature.rects.push_back({place, -1});
    return feature;
}

TEST(HaarClassifier, ReportsItsSizes) {
    const auto size = [](int32_t type, std::vector<int32_t> counts) {
        int32_t size = 0;
        const Status status = vemiHaarClassifierGetSize(type, {1, 1}, counts.data(), counts.size(), &size);
        return status == StatusOk ? size : status;
    };
    EXPECT_EQ(size(DataType32s, {2}), 244);
    EXPECT_EQ(size(DataType32f, {2}), 656);
    EXPECT_EQ(size(DataType64f, {2}), StatusBadDataType);
    // Both the type and the second count are bad; the count must be reported first.
    EXPECT_EQ(size(DataType64f, {2, 0}), StatusBadSize);
    // The counts add up to 2^32 + 1, which would wrap to a harmless 1 in 32 bits.
    EXPECT_EQ(size(DataType32f, {INT32_MAX, INT32_MAX, 3}), StatusSizeAboveLimit);
}

TEST(HaarClassifier, PlacesPairsAndTriplesFirst) {
    const ImageRect a = {0, 0, 10, 5}, b = {3, 2, 4, 4};
    const Classifier<float> classifier(
        {featureOf<float>({a, b, a}), featureOf<float>({a, b}), featureOf<float>({b}), featureOf<float>({b, b})},
        false);
    ASSERT_EQ(classifier.status, StatusOk);
    // Four features have 3 + 2 + 1 + 2 = 8 rectangles. The window must hold them all: a reaches x
    // = 10 and b reaches y = 2 + 4 = 6. Word 2 is compared with itself, so its value is left open.
    const int header[] = {4, 8, classifier.word(2), 0, 0, 10, 6, 0, 2, 3, 8, 1};
    for (int i = 0; i < 12; ++i) EXPECT_EQ(classifier.word(i), header[i]) << i;
    // The two pairs, features 1 and 3, come first, then the triple 0, then the single 2. The last
    // word of each stored feature keeps the original index above its low 8 bits.
    const int indices[] = {1, 3, 0, 2};
    for (int i = 0; i < 4; ++i) EXPECT_EQ(classifier.word(13 + 6 * i + 5), indices[i] << 8);
    // Stored rectangle 1 is b of the first pair. Its corners run bottom right, bottom left, top
    // right, top left, with right = 3 + 4 = 7 and bottom = 2 + 4 = 6.
    EXPECT_EQ(classifier.corners(1), (std::array{7, 6, 3, 6, 7, 2, 3, 2}));
    ImageSize window;
    EXPECT_EQ(vemiGetHaarClassifierSize_32f(classifier.state(), &window), StatusOk);
    EXPECT_EQ(window.width, 10);
    EXPECT_EQ(window.height, 6);
}

TEST(HaarClassifier, RefusesRectanglesOutOfRange) {
    const auto status = [](bool tilted, ImageRect place) {
        return Classifier<int32_t>({featureOf<int32_t>({place})}, tilted).status;
    };
    EXPECT_EQ(status(false, {0, 0, 0, 1}), StatusBadArgument);
    EXPECT_EQ(status(false, {0, -1, 1, 1}), StatusBadArgument);
    // Nine rows are accepted although the size was asked for with a window of {1, 1}.
    EXPECT_EQ(status(false, {0, 0, 1, 9}), StatusOk);
    EXPECT_EQ(status(true, {0, 0, 9, 1}), StatusOk);
    // By the tilted rule in sumOf, the leftmost pixel lies at x + 1 - height: 1 + 1 - 3 = -1 here,
    // but 0 + 1 - 1 = 0 in the case above.
    EXPECT_EQ(status(true, {1, 0, 9, 3}), StatusBadArgument) << "it would reach too far left";
}

template <class T>
void expectTurned(bool aboutTop, std::array<int32_t, 8> expected) {
    const Classifier<T> classifier({featureOf<T>({{1, 1, 1, 1}}), featureOf<T>({{5, 6, 3, 2}, {5, 6, 3, 2}})}, false);
    // The flags follow the order in which the features were given, though the pair is stored
    // first. Any value but zero selects a feature.
    const uint8_t none[] = {0, 0}, second[] = {0, 9};
    EXPECT_EQ(classifier.tilt(none, aboutTop, classifier.state()), StatusOk);
    EXPECT_EQ(classifier.tilt(second, aboutTop, classifier.state()), StatusOk);
    EXPECT_EQ(classifier.corners(1), expected);  // the pair comes first
    // The single feature was not selected and keeps its upright corners.
    EXPECT_EQ(classifier.corners(2), (std::array{2, 2, 1, 2, 2, 1, 1, 1}));
    EXPECT_EQ(classifier.tilt(second, aboutTop, classifier.state()), StatusBadArgument) << "only once";
}

TEST(HaarClassifier, TurnsFeatures) {
    // With true, the top left corner (5, 6) stays put and the width leads to (8, 9); with false,
    // the bottom left corner (5, 8) stays and the width leads to (8, 5). The other side takes two
    // diagonal steps for floats, to (3, 8) or (3, 6), but three for integers, to (2, 9) or (2, 5).
    expectTurned<float>(true, {6, 11, 3, 8, 8, 9, 5, 6});
    expectTurned<float>(false, {5, 8, 3, 6, 8, 5, 6, 3});
    expectTurned<int32_t>(true, {5, 12, 2, 9, 8, 9, 5, 6});
    expectTurned<int32_t>(false, {5, 8, 2, 5, 8, 5, 5, 2});
}

// Small whole numbers, so that all functions agree with sums over the pixels themselves.
class ApplyHaarClassifier : public testing::Test {
protected:
    static constexpr int width = 30, height = 12;
    static constexpr ImageSize places = {19, 6};  // whole groups of windows and a rest

    GuardedImage<uint8_t> src{width, height}, mask{places.width, places.height};

    ApplyHaarClassifier() {
        src.randomize(1, 0, 3);
        mask.randomize(2, 0, 255);
        for (int y = 0; y < places.height; ++y) {
            for (int x = 0; x < places.width; ++x) {
                // The first row keeps all its values, the sixth just multiples of 6. A 12 survives
                // in each row but the fifth, as 12 % 5 is 2.
                if (mask.at(x, y) % (y + 1) != 0) mask.at(x, y) = 0;  // fewer from row to row
            }
        }
    }

    template <class T>
    static std::vector<Feature<T>> features() {
        // One, three and two rectangles, so the stored order differs from this one. A total lies
        // between 1 - 2 - 1 = -2 and 4 + 3 + 5 = 12.
        return {{{{{1, 0, 3, 2}, -1}}, -9, 1, 4},
                {{{{2, 1, 2, 2}, -1}, {{3, 0, 1, 2}, 2}, {{1, 1, 1, 1}, 1}}, 1, 3, -2},
                {{{{3, 0, 3, 2}, -1}, {{2, 2, 2, 1}, 2}}, 0, 5, -1}};
    }

    // Visits the whole picture and tests each pixel, without any table. Tilted, a 1 x 1 rectangle
    // covers the two pixels at offsets (0, 1) and (1, 1), and in general 2 x width x height
    // pixels.
    int sumOf(ImageRect r, bool tilted, int left, int top) const {
        int sum = 0;
        for (int y = 0; y < height; ++y) {
            for (int x = 0; x < width; ++x) {
                const int dx = x - left - r.x, dy = y - top - r.y;
                const bool inside =
                    tilted ? dx + dy > 0 && dx + dy <= 2 * r.width && dx - dy <= 0 && dx - dy > -2 * r.height
                           : dx >= 0 && dx < r.width && dy >= 0 && dy < r.height;
                if (inside) sum += src.at(x, y);
            }
        }
        return sum;
    }

    // What remains of the mask, and with it the count of windows.
    std::vector<uint8_t> expected(bool tilted, const auto& norms, int threshold, int& count) const {
        std::vector<uint8_t> remaining = mask.values();
        count = 0;
        for (int i = 0; i < places.width * places.height; ++i) {
            int total = 0;
            for (const auto& feature : features<int>()) {
                int sum = 0;
                for (const auto& [place, weight] : feature.rects) {
                    sum += weight * sumOf(place, tilted, i % places.width, i / places.width);
                }
                total += sum < feature.threshold * norms[i] ? feature.below : feature.notBelow;
            }
            // A window that passes keeps its mask value, whatever it is; one that was zero before
            // stays zero and is not counted.
            if (total < threshold) remaining[i] = 0;
            count += remaining[i] != 0;
        }
        return remaining;
    }

    template <class Entry, class T>
    void expectSame(bool tilted, auto integral, auto tiltedIntegral, auto apply) {
        const Classifier<T> classifier(features<T>(), tilted);
        // The upright table has one row and one column more than the picture, the tilted one two
        // of each.
        const GuardedImage<Entry> sums(width + 1, height + 1, 1, {.gap = 1}),
            cones(width + 2, height + 2, 1, {.gap = 1});
        ASSERT_EQ(integral(src.data(), src.step(), sums.data(), sums.step(), {width, height}, 1), StatusOk);
        ASSERT_EQ(tiltedIntegral(src.data(), src.step(), cones.data(), cones.step(), {width, height}, 1), StatusOk);
        const GuardedImage<T> norm(places.width, places.height);
        norm.randomize(1, 1, 3);
        // Totals end at 12, so 99 rejects each window, while the other values fall within the
        // range of totals.
        for (int threshold : {0, 4, 8, 99}) {
            // Applying clears rejected windows in place, so each threshold starts from a new copy.
            const GuardedImage<uint8_t> remaining(places.width, places.height);
            for (int y = 0; y < places.height; ++y) std::copy_n(&mask.at(0, y), places.width, &remaining.at(0, y));
            // The count is also an input: the upright float form leaves the mask alone if it comes
            // in as zero, as a test below expects. It must start above zero here.
            int32_t count = 1, expectedCount;
            ASSERT_EQ(apply(sums, cones, norm, remaining, &count, T(threshold), classifier.state()), StatusOk);
            // This call also sets expectedCount, so it has to come before the comparison of the
            // counts.
            EXPECT_EQ(remaining.values(), expected(tilted, norm.values(), threshold, expectedCount)) << threshold;
            EXPECT_EQ(count, expectedCount);
        }
    }
};

// Gives an upright function the parameters that expectSame passes, dropping the tilted table.
// Further macro arguments, such as a scale factor, go to the end. The lambda captures nothing and
// takes places from the fixture, so the macro works just within its tests.
#define UPRIGHT(function, ...)                                                                                       \
    [](auto& sums, auto&, auto& norm, auto& mask, int32_t* count, auto threshold, auto* state) {                     \
        return function(sums.data(), sums.step(), norm.data(), norm.step(), mask.data(), mask.step(), places, count, \
                        threshold, state __VA_OPT__(, ) __VA_ARGS__);                                                \
    }
#define MIXED(function, ...)                                                                                         \
    [](auto& sums, auto& cones, auto& norm, auto& mask, int32_t* count, auto threshold, auto* state) {               \
        return function(sums.data(), sums.step(), cones.data(), cones.step(), norm.data(), norm.step(), mask.data(), \
                        mask.step(), places, count, threshold, state __VA_OPT__(, ) __VA_ARGS__);                    \
    }

TEST_F(ApplyHaarClassifier, KeepsTheWindowsThatPass) {
    const auto all = [&](bool tilted) {
        expectSame<float, float>(tilted, vemiIntegral_8u32f_C1R, vemiTiltedIntegral_8u32f_C1R,
                                 MIXED(vemiApplyMixedHaarClassifier_32f_C1R));
        expectSame<int32_t, float>(tilted, vemiIntegral_8u32s_C1R, vemiTiltedIntegral_8u32s_C1R,
                                   MIXED(vemiApplyMixedHaarClassifier_32s32f_C1R));
        expectSame<int32_t, int32_t>(tilted, vemiIntegral_8u32s_C1R, vemiTiltedIntegral_8u32s_C1R,
                                     MIXED(vemiApplyMixedHaarClassifier_32s_C1RSfs, 0));
    };
    all(false);
    all(true);
    // These functions take no tilted table, so they are run with upright features alone.
    expectSame<float, float>(false, vemiIntegral_8u32f_C1R, vemiTiltedIntegral_8u32f_C1R,
                             UPRIGHT(vemiApplyHaarClassifier_32f_C1R));
    expectSame<int32_t, float>(false, vemiIntegral_8u32s_C1R, vemiTiltedIntegral_8u32s_C1R,
                               UPRIGHT(vemiApplyHaarClassifier_32s32f_C1R));
    expectSame<int32_t, int32_t>(false, vemiIntegral_8u32s_C1R, vemiTiltedIntegral_8u32s_C1R,
                                 UPRIGHT(vemiApplyHaarClassifier_32s_C1RSfs, 0));
}

TEST(ApplyHaar, ScalesIntegerSumsAndChecksInItsOrder) {
    // The table describes a single pixel of value 3. The window scores 1 if its scaled sum reaches
    // 12 and 0 otherwise, against a threshold of 1.
    const Classifier<int32_t> classifier({{{{{0, 0, 1, 1}, 1}}, 12, 0, 1}}, false);
    const int32_t sums[] = {0, 0, 0, 3}, norm = 1;
    uint8_t mask = 7;
    int32_t count = 0;
    const auto apply = [&](int32_t* pCount, int srcStep, int normStep, int maskStep, int scaleFactor) {
        return vemiApplyHaarClassifier_32s_C1RSfs(sums, srcStep, &norm, normStep, &mask, maskStep, {1, 1}, pCount, 1,
                                                  classifier.state(), scaleFactor);
    };
    EXPECT_EQ(apply(nullptr, 0, 0, 0, 1), StatusNullPointer);
    // The source step 9 is misaligned, but the mask step 0 is too short, and short steps are
    // reported first.
    EXPECT_EQ(apply(&count, 9, 4, 0, 1), StatusBadStep);
    EXPECT_EQ(apply(&count, 8, 5, 1, 1), StatusMisalignedStep);
    // With the steps in order, the positive scale factor is what gets refused.
    EXPECT_EQ(apply(&count, 8, 4, 1, 1), StatusBadArgument);
    // A factor of -2 multiplies by 2^2. The count goes in as 0 here and must still come out as 1,
    // unlike in the float form tested last.
    EXPECT_EQ(apply(&count, 8, 4, 1, -2), StatusOk);
    EXPECT_EQ(count, 1) << "3 x 4 is not below 12";
    EXPECT_EQ(mask, 7);
    // Now 3 x 2 = 6 is below 12, the window scores 0 and its mask is cleared.
    EXPECT_EQ(apply(&count, 8, 4, 1, -1), StatusOk);
    EXPECT_EQ(count, 0);
    EXPECT_EQ(mask, 0);
}

// Callers exclude windows whose features reach beyond the picture.
TEST(ApplyHaar, ReadsNothingForExcludedWindows) {
    const ImageSize places = {9, 1};
    const float norm[9] = {};
    const auto expectCount = [&](const Classifier<float>& classifier, Guard guard, std::array<uint8_t, 9> mask) {
        // The contents don't matter: each feature adds 2 or 3, which passes the threshold 0, so
        // the count must equal the number of selected windows.
        const GuardedImage<float> sums(9, 5, 1, {.guard = guard});
        const int selected = std::ranges::count(mask, 1);
        int32_t count = 1;
        EXPECT_EQ(vemiApplyMixedHaarClassifier_32f_C1R(sums.data(), sums.step(), sums.data(), sums.step(), norm, 36,
                                                       mask.data(), 9, places, &count, 0, classifier.state()),
                  StatusOk);
        EXPECT_EQ(count, selected);
    };
    // The corners of window x lie in columns x and x + 4. Window 4 still reads the last entry,
    // column 8 of row 4; window 5 would read past the end of the table, where the guard is.
    const Classifier<float> wide({featureOf<float>({{0, 0, 4, 4}})}, false);
    expectCount(wide, Guard::After, {1, 1, 0, 1, 1, 0, 0, 0, 0});
    expectCount(wide, Guard::After, {0, 0, 1, 1, 1, 0, 0, 0, 0});
    const Classifier<float> turned({featureOf<float>({{0, 0, 1, 3}})}, false);
    const uint8_t all = 1;
    // Turned about its lower corner, the rectangle reaches left of its window. The first two
    // windows are therefore masked out, with the guard in front of the table.
    ASSERT_EQ(turned.tilt(&all, 0, turned.state()), StatusOk);
    expectCount(turned, Guard::Before, {0, 0, 1, 1, 0, 1, 1, 0, 0});
}

TEST(ApplyHaar, LeavesTheMaskWhenNoWindowWasLeft) {
    const Classifier<float> classifier({featureOf<float>({{0, 0, 1, 1}})}, false);
    const float sums[4] = {}, norm = 1;
    uint8_t mask = 7;
    int32_t count = 0;
    // A feature adds at most 3, so a threshold of 99 would clear the mask if the window were
    // evaluated. The incoming count of zero prevents that.
    EXPECT_EQ(vemiApplyHaarClassifier_32f_C1R(sums, 8, &norm, 4, &mask, 1, {1, 1}, &count, 99, classifier.state()),
              StatusOk);
    EXPECT_EQ(mask, 7);
    EXPECT_EQ(count, 0);
}

}  // namespace
