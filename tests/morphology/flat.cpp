/*
 * Compares dilation and erosion of each type with a slow reference: extreme collects the pixels
 * under the mask one by one, and settle decides which pixel stands at a coordinate outside the
 * region. The main test crosses masks, borders and sizes, and rotates through both generations of
 * functions, both operations and in-place calls. The other tests fix what that comparison leaves
 * open: the order of float comparisons, which memory is read, one border flag, and which of
 * several faults is reported.
 */
#include <bit>
#include <cmath>

#include "morphology/forms.h"

namespace {

// Which pixel stands at i along an axis where the region has `size` pixels; false: the border value.
bool settle(int& i, int size, BorderType border, BorderType before, BorderType after) {
    // Real pixels run from begin up to but not including end, and a side gains `margin` of them if
    // its flag is set. As no mask of the tests using this reaches further than margin, an
    // in-memory side does not run out.
    const int begin = border & before ? -margin : 0, end = border & after ? size + margin : size;
    if (i >= begin && i < end) return true;
    if ((border & 0xF) == BorderReplicate) i = std::clamp(i, begin, end - 1);
    if ((border & 0xF) != BorderMirror) return (border & 0xF) == BorderReplicate;
    // Reflection about a single pixel would never end: with begin 0 and end 1, i goes from 1 to -1
    // and back. With two pixels, i = 3 becomes 2 * 1 - 3 = -1 and then 1; the edge pixel itself is
    // not repeated, and a far coordinate may need several turns.
    if (end - begin == 1) i = begin;
    while (i < begin || i >= end) i = i < begin ? 2 * begin - i : 2 * (end - 1) - i;
    return true;
}

template <class T>
T extreme(const GuardedImage<T>& scene, ImageSize size, BorderType border, T value, const Mask& mask, bool eroding,
          ImagePoint at, int channel) {
    // A neutral border must never win, so it takes the value at the far end of the type: for
    // uint8_t, 255 when eroding and 0 when dilating.
    if ((border & 0xF) == BorderNeutral) {
        value = eroding ? std::numeric_limits<T>::max() : std::numeric_limits<T>::lowest();
    }
    std::vector<T> selected;
    for (int i = 0; i < mask.size.width * mask.size.height; ++i) {
        // Any nonzero element selects its pixel, so 7 and 255 in the masks below count like 1.
        if (!mask.elements[i]) continue;
        // The anchor is (width - 1) / 2, rounded down: a mask 4 wide covers one pixel to the left
        // and two to the right, one 3 wide covers one on each side.
        int x = at.x + i % mask.size.width - (mask.size.width - 1) / 2;
        int y = at.y + i / mask.size.width - (mask.size.height - 1) / 2;
        // One axis outside the real pixels is enough for the border value to stand in, even if the
        // other axis is inside.
        const bool pixel = settle(x, size.width, border, BorderInMemoryLeft, BorderInMemoryRight) &
                           settle(y, size.height, border, BorderInMemoryTop, BorderInMemoryBottom);
        selected.push_back(pixel ? scene.at(margin + x, margin + y, channel) : value);
    }
    // A mask that selects nothing leaves the pixel as it is, rather than giving the border value
    // or an extreme of the type.
    if (selected.empty()) return scene.at(margin + at.x, margin + at.y, channel);
    return eroding ? std::ranges::min(selected) : std::ranges::max(selected);
}

// As many elements as a disc, but no columns that contain each other, and none in the first one.
const Mask irregular = {{8, 6}, {0, 1, 1, 1, 1, 1, 1, 0,  //
                                 0, 0, 1, 1, 1, 1, 1, 1,  //
                                 0, 1, 0, 1, 1, 1, 1, 1,  //
                                 0, 1, 1, 0, 1, 1, 1, 1,  //
                                 0, 1, 1, 1, 0, 1, 1, 1,  //
                                 0, 1, 1, 1, 1, 0, 1, 1}};

TEST(FlatMorphology, FindsTheExtremesUnderTheMaskOfTheExtendedImage) {
    // A mask 18 wide reaches 8 pixels left and 9 right, which uses up margin; a larger one needs a
    // larger margin. The 13 x 15 mask is bigger than two of the regions, so it crosses opposite
    // borders at once.
    const Mask masks[] = {Mask::full(3, 3),
                          Mask::full(5, 1),
                          Mask::full(18, 1),
                          Mask::full(4, 2),
                          {{3, 3}, {0, 7, 0, 255, 0, 1, 0, 0, 1}},
                          {{2, 5}, {0, 0, 1, 0, 0, 0, 0, 1, 0, 0}},
                          {{3, 2}, {0, 0, 0, 0, 0, 0}},
                          Mask::full(13, 15),
                          nested,
                          irregular};
    const BorderType borders[] = {BorderReplicate,
                                  BorderMirror,
                                  BorderNeutral,
                                  BorderConstant,
                                  BorderInMemory,
                                  BorderMirror | BorderInMemoryTop | BorderInMemoryRight,
                                  BorderConstant | BorderInMemoryBottom | BorderInMemoryLeft};
    forEachForm([&]<class T, int channels>(const Flat<T, channels>& form, const auto&) {
        int number = 0;
        for (const Mask& mask : masks) {
            for (const BorderType border : borders) {
                for (const ImageSize size : {ImageSize{23, 9}, {5, 7}, {1, 2}}) {
                    // The first declarator increments number and the later ones use the new value.
                    // Cases 1 to 4 are newer dilation, classic erosion, newer erosion and classic
                    // dilation, then the pattern repeats; each fifth case is in place. `eroding`
                    // also serves as the index of the function, so dilation must stay 0 and
                    // erosion 1.
                    const bool isNewer = ++number % 2, eroding = number / 2 % 2, inPlace = number % 5 == 0;
                    const GuardedImage<T> scene(size.width + 2 * margin, size.height + 2 * margin, channels,
                                                {.gap = 1});
                    scene.randomize(number);
                    // An in-place call overwrites scene, so the reference reads this second image,
                    // filled from the same number.
                    const GuardedImage<T> original(size.width + 2 * margin, size.height + 2 * margin, channels);
                    original.randomize(number);
                    const GuardedImage<T> separate(size.width, size.height, channels);
                    T* const dst = inPlace ? regionOf(scene) : separate.data();
                    const int dstStep = inPlace ? scene.step() : separate.step();
                    const T value[] = {100, 20, 30, 99};
                    const Status status = form.run(isNewer, eroding, regionOf(scene), scene.step(), dst, dstStep, size,
                                                   border, value, mask);
                    SCOPED_TRACE(form.name + " case " + std::to_string(number));
                    // In place, int16_t is refused for both operations and uint16_t for erosion
                    // only. No result exists to compare then.
                    if (inPlace && (std::is_same_v<T, int16_t> || (std::is_same_v<T, uint16_t> && eroding))) {
                        ASSERT_EQ(status, StatusInPlaceNotSupported);
                        continue;
                    }
                    ASSERT_EQ(status, StatusOk);
                    // i counts channel values row by row: at width 23 with 3 channels, i = 70 is
                    // pixel 23, hence x = 0, y = 1, c = 1.
                    for (int i = 0; i < size.width * size.height * channels; ++i) {
                        const int x = i / channels % size.width, y = i / channels / size.width, c = i % channels;
                        const T result = inPlace ? scene.at(margin + x, margin + y, c) : separate.at(x, y, c);
                        ASSERT_EQ(result, extreme(original, size, border, value[c], mask, eroding, {x, y}, c))
                            << "at " << x << ", " << y;
                    }
                    ASSERT_TRUE(separate.paddingIntact());
                }
            }
        }
    });
}

// Two equal zeros or a NaN make the order of the comparisons visible: rows first, each from left to right, then the
// rows as they lie in a ring that starts anew in every stripe along a border.
TEST(FlatMorphology, ComparesFloatsInAFixedOrder) {
    constexpr float inf = INFINITY, lowest = std::numeric_limits<float>::lowest();
    // The outer elements of gaps are empty because `around` has just one pixel on each side of the
    // result.
    const Mask full = Mask::full(3, 1), column = Mask::full(1, 3), gaps = {{5, 1}, {0, 1, 1, 1, 0}};
    Mask notched = Mask::full(3, 9);
    notched.elements[1] = 0;
    Mask tall = Mask::full(3, 999);  // more rows than can be ordered
    tall.elements[1] = 0;
    // The results fit a running value that survives only if it is greater than the next one. 5,
    // NaN, 3 goes to NaN and then 3, while 5, 3, NaN ends as NaN; of two equal zeros the later one
    // stays. With gaps, three times -inf gives the lowest finite value, as if the comparison had
    // started from it.
    struct {
        // This has to be a reference, since the loop recognises `column` by its address.
        const Mask& mask;
        std::vector<float> around;  // the pixels under the masks of the results
        std::vector<float> results;
    } const cases[] = {
        {full, {5, NAN, 3}, {3}},
        {full, {5, 3, NAN}, {NAN}},
        {full, {NAN, 5, 3}, {5}},
        {full, {0.0f, -0.0f, -1}, {-0.0f}},
        {full, {-0.0f, 0.0f, -1}, {0.0f}},
        {full, {-inf, -inf, -inf}, {-inf}},
        {gaps, {5, NAN, 3}, {3}},
        {gaps, {-inf, -inf, -inf}, {lowest}},
        {column, {1, NAN, 2, 5}, {2, 2}},
        {notched, {NAN, 5, 3}, {5}},
        {notched, {0.0f, -0.0f, -1}, {-0.0f}},
        {tall, {4, 5, 3}, {5}},
    };
    const auto form = FLAT_FORM(32f_C1R, float, 1, DataType32f);
    for (const auto& one : cases) {
        const bool isColumn = &one.mask == &column;
        const int height = one.results.size(), step = isColumn ? 4 : 100;
        std::vector<float> results(height);
        // The columns read their neighbours above and below from `around`. The other cases have a
        // single row, which is replicated vertically, and take the left and right neighbours from
        // memory.
        const BorderType border =
            isColumn ? BorderInMemory : BorderReplicate | BorderInMemoryLeft | BorderInMemoryRight;
        ASSERT_EQ(
            form.run(false, dilation, &one.around[1], step, results.data(), 4, {1, height}, border, &lowest, one.mask),
            StatusOk);
        for (int y = 0; y < height; ++y) {
            // Comparing bits tells 0 from -0 and lets a NaN match, neither of which == would do.
            EXPECT_EQ(std::bit_cast<uint32_t>(results[y]), std::bit_cast<uint32_t>(one.results[y]))
                << "case " << &one - cases << ": " << results[y];
        }
    }

    // The notch is in the first row of the mask, the NaN in the first row of the image.
    const float falling[] = {NAN, 8, 7, 6, 5, 4, 3, 2, 1};
    float under[9];
    ASSERT_EQ(form.run(false, dilation, falling, 4, under, 4, {1, 9}, BorderReplicate, &lowest, notched), StatusOk);
    // Only at row 4 does the mask of nine rows cover exactly the nine rows of the image, without
    // replicated ones.
    EXPECT_EQ(under[4], 8);

    // Between the stripes of one row along the upper and lower border the ring starts with the first row. So the second
    // and third result compare rows 0, 1, 2 and rows 3, 1, 2.
    const float src[] = {1, 1, 5, 5, NAN, NAN, 2, 2, 3, 3}, results[] = {5, NAN, NAN, NAN, 3};
    float dst[10];
    ASSERT_EQ(form.run(false, dilation, src, 8, dst, 8, {2, 5}, BorderReplicate, &lowest, column), StatusOk);
    // Both columns hold the same values, hence i / 2. As text, NaN can equal NaN.
    for (int i = 0; i < 10; ++i) EXPECT_EQ(std::to_string(dst[i]), std::to_string(results[i / 2])) << i;
}

// The caller may own no pixels under the empty column and row that extend an even mask.
TEST(FlatMorphology, ReadsInMemoryOnlyWhatTheMaskSelects) {
    const Mask mask = Mask::full(4, 2);  // reaches one pixel to the left, two to the right, one down
    for (const Guard guard : {Guard::Before, Guard::After}) {
        // The scene is just the 5 x 3 region plus what the mask reaches: one column left, two
        // right and one row below. The guard lies before it in one round and after it in the
        // other.
        const GuardedImage<uint8_t> scene(1 + 5 + 2, 3 + 1, 1, {.padding = 0, .guard = guard});
        scene.randomize(1);
        uint8_t dst[15];
        const auto form = FLAT_FORM(8u_C1R, uint8_t, 1, DataType8u);
        ASSERT_EQ(form.run(true, dilation, &scene.at(1, 0), scene.step(), dst, 5, {5, 3}, BorderInMemory, dst, mask),
                  StatusOk);
        // The last result is at column 5, row 2 of the scene, so its mask spans columns 4 to 7 and
        // rows 2 to 3.
        EXPECT_EQ(dst[14], std::max({scene.at(4, 2), scene.at(5, 2), scene.at(6, 2), scene.at(7, 2), scene.at(4, 3),
                                     scene.at(5, 3), scene.at(6, 3), scene.at(7, 3)}));
    }
}

TEST(FlatMorphology, TakesBit8ForTheRowsAboveInSomeForms) {
    forEachForm([]<class T, int channels>(const Flat<T, channels>& form, const auto&) {
        const std::vector<T> above(channels, 9), value(channels);
        std::vector<T> src(above), dst(channels);
        src.resize(2 * channels, 5);
        for (const bool isNewer : {false, true}) {
            const int step = channels * sizeof(T);
            ASSERT_EQ(form.run(isNewer, dilation, &src[channels], step, dst.data(), step, {1, 1},
                               0x100 | BorderReplicate, value.data(), Mask::full(1, 3)),
                      StatusOk);
            // The pixel is 5 and the row above it 9. If the bit counts, the 9 is read and wins;
            // otherwise the 5 is replicated upwards and stays.
            EXPECT_EQ(dst == above, isNewer || form.name == "8u_C1R") << form.name;
        }
    });
}

TEST(FlatMorphology, ReportsTheFirstOfSeveralFaults) {
    const ImageSize none = {0, 1}, wide = {4, 1}, high = {1, INT32_MAX};
    EXPECT_EQ(call(vemiErodeBorder_8u_C3R, none, 0, 0xF006), StatusNullPointer);
    EXPECT_EQ(call(vemiErodeBorder_16u_C1R, none, 0, 2), StatusBadSize);
    EXPECT_EQ(call(vemiErodeBorder_16u_C1R, wide, 7, 2), StatusBadStep);
    // The row needs 2^31 bytes, one more than int32_t can hold, and still has to be recognised as
    // longer than the step.
    EXPECT_EQ(call(vemiErodeBorder_16u_C1R, {1 << 30, 1}, 8, 1), StatusBadStep);
    EXPECT_EQ(call(vemiErodeBorder_16u_C1R, wide, 9, 2), StatusMisalignedStep);
    // These calls are in place too, which erosion of 16u refuses, but a bad border is reported
    // before that.
    EXPECT_EQ(call(vemiErodeBorder_16u_C1R, wide, 8, 2, true), StatusBadBorder);
    EXPECT_EQ(call(vemiErodeBorder_16u_C1R, wide, 8, 0x1F0, true), StatusBadBorder);
    EXPECT_EQ(call(vemiErodeBorder_16u_C1R, wide, 8, 0x1001, true), StatusBadBorder);
    EXPECT_EQ(call(vemiErodeBorder_16u_C1R, wide, 8, 0xF01, true), StatusInPlaceNotSupported);

    EXPECT_EQ(call(vemiErode_8u_C3R_L, none, 0, 6), StatusNullPointer);
    EXPECT_EQ(call(vemiErode_8u_C1R_L, none, 0, 6), StatusBadSize);
    EXPECT_EQ(call(vemiErode_16s_C1R_L, wide, 8, 0xF2, true), StatusBadBorder);
    EXPECT_EQ(call(vemiErode_16s_C1R_L, wide, 8, 0x11F0, true), StatusInPlaceNotSupported);
    // Erosion and dilation answer the same arguments differently, here and for the huge step
    // below, so their statuses cannot be derived from each other.
    EXPECT_EQ(call(vemiErode_16s_C1R_L, high, 8, 6), StatusSizeAboveLimit);
    EXPECT_EQ(call(vemiDilate_16s_C1R_L, high, 8, 6), StatusBadSize);
    EXPECT_EQ(call(vemiErode_8u_C3R_L, wide, INT32_MAX, 1), StatusBadStep);
    EXPECT_EQ(call(vemiDilate_8u_C3R_L, wide, INT32_MAX, 1), StatusSizeAboveLimit);
    EXPECT_EQ(call(vemiDilate_16s_C1R_L, wide, 8, 6), StatusNullPointer);
}

}  // namespace
