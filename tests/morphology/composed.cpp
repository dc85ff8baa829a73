/*
 * Checks opening, closing, top-hat, black-hat and gradient by relations between their results
 * instead of a reference implementation. The noise passes through apply, which runs a function out
 * of place and then in place on its own copy, and difference rebuilds the subtracting functions
 * from simpler results. Further tests fix what happens to negative differences and to a region
 * inside a larger scene. The last one combines several bad arguments in a call and fixes which
 * status wins.
 */
#include "morphology/forms.h"

namespace {

constexpr ImageSize size = {47, 13};

template <class T, int channels>
std::vector<T> noise() {
    const GuardedImage<T> image(size.width, size.height, channels);
    image.randomize(5, 0, 200);
    return image.values();
}

// The result of a function; unless it refuses to, it makes the same in place.
template <class T, int channels, class Spec, class SpecL>
std::vector<T> apply(const Form<T, channels, Spec, SpecL>& form, bool isNewer, int function, std::vector<T> src,
                     BorderType border, const Mask& mask, int mode = 0) {
    T value[channels];
    std::fill_n(value, channels, 100);
    const int step = size.width * channels * sizeof(T);
    std::vector<T> dst(src.size());
    EXPECT_EQ(form.run(isNewer, function, src.data(), step, dst.data(), step, size, border, value, mask, mode),
              StatusOk);
    // This second run overwrites src, so it has to follow the first. src is a by-value copy, which
    // leaves the caller's image intact for further runs.
    const Status status =
        form.run(isNewer, function, src.data(), step, src.data(), step, size, border, value, mask, mode);
    if (status != StatusInPlaceNotSupported) {
        EXPECT_EQ(src, dst) << form.name << ' ' << function;
    }
    return dst;
}

template <class T>
std::vector<T> difference(const std::vector<T>& a, const std::vector<T>& b, bool keepNegative) {
    std::vector<T> result(a.size());
    // The subtraction happens in a wider type for the small integers and is narrowed on storing.
    // Without keepNegative, 10 - 30 gives 0; with it, an int16_t or float result is -20.
    for (size_t i = 0; i < a.size(); ++i) result[i] = a[i] > b[i] || keepNegative ? a[i] - b[i] : 0;
    return result;
}

TEST(ComposedMorphology, OpensAndClosesSoThatASecondTimeChangesNothing) {
    // Even and lopsided masks are the hard cases: the bounds checked below hold only if the second
    // pass uses the mask turned by 180 degrees. A 4 wide mask reaches one pixel left and two
    // right, so its turned form reaches two left and one right.
    const Mask masks[] = {Mask::full(3, 3), Mask::full(4, 2), {{4, 3}, {0, 0, 1, 0, 1, 0, 0, 1, 0, 0, 1, 1}}, nested};
    forEachForm([&]<class T, int channels>(const auto&, const Composed<T, channels>& form) {
        const std::vector<T> src = noise<T, channels>();
        for (const Mask& mask : masks) {
            for (const bool isNewer : {false, true}) {
                SCOPED_TRACE(form.name + " mask " + std::to_string(mask.size.width) + (isNewer ? " _L" : ""));
                const auto run = [&](int function, const std::vector<T>& image) {
                    return apply(form, isNewer, function, image, BorderNeutral, mask);
                };
                const std::vector<T> opened = run(opening, src), closed = run(closing, src);
                EXPECT_EQ(run(opening, opened), opened);
                EXPECT_EQ(run(closing, closed), closed);
                // Functions that merely copied their input would pass the two checks above, but
                // not this one.
                EXPECT_NE(opened, closed);
                for (size_t i = 0; i < src.size(); ++i) ASSERT_TRUE(opened[i] <= src[i] && src[i] <= closed[i]);
                EXPECT_EQ(run(topHat, src), difference(src, opened, false));
                EXPECT_EQ(run(blackHat, src), difference(closed, src, false));
            }
        }
    });
}

TEST(ComposedMorphology, SubtractsErosionFromDilation) {
    // Turning by 180 degrees moves element i to 8 - i, so 0 and 3 become 8 and 5. Neither mask
    // selects the centre.
    const Mask mask = {{3, 3}, {1, 0, 0, 1, 0, 0, 0, 0, 0}}, rotated = {{3, 3}, {0, 0, 0, 0, 0, 1, 0, 0, 1}};
    forEachForm([&]<class T, int channels>(const Flat<T, channels>& flat, const Composed<T, channels>& form) {
        const std::vector<T> src = noise<T, channels>();
        constexpr bool isSigned = std::is_signed_v<T>, isFloat = std::is_floating_point_v<T>;
        for (const BorderType border : {BorderMirror, BorderConstant}) {
            const std::vector<T> dilated = apply(flat, false, dilation, src, border, mask);
            const std::vector<T> eroded = apply(flat, false, erosion, src, border, mask);
            const std::vector<T> erodedRotated = apply(flat, false, erosion, src, border, rotated);
            // Both extremes come from the same pixels here, so no difference is negative. Below,
            // the newer gradient erodes with the turned mask, and the erosion can exceed the
            // dilation: unsigned types then give 0, signed ones keep the negative value.
            EXPECT_EQ(apply(form, false, gradient, src, border, mask), difference(dilated, eroded, !isFloat));
            EXPECT_EQ(apply(form, true, gradient, src, border, mask), difference(dilated, erodedRotated, isSigned));
            EXPECT_EQ(apply(form, true, gradient, src, border, mask, MorphModeSameMask),
                      difference(dilated, eroded, false));
        }
    });
}

// Both passes see a border of -1000 around zeros, so the closing is -1000 at the edge.
TEST(ComposedMorphology, KeepsNegativeDifferencesWhereAsked) {
    const auto corner = []<class T>(const Composed<T, 1>& form, bool isNewer, int mode) {
        const T src[9] = {}, value = -1000;
        T dst[9];
        EXPECT_EQ(form.run(isNewer, blackHat, src, 3 * sizeof(T), dst, 3 * sizeof(T), {3, 3}, BorderConstant, &value,
                           Mask::full(3, 3), mode),
                  StatusOk);
        // The mask at the centre covers just the nine zeros, so the border cannot reach this
        // pixel.
        EXPECT_EQ(dst[4], 0);
        return dst[0];
    };
    const auto words = COMPOSED_FORM(16s_C1R, int16_t, 1, DataType16s);
    const auto floats = COMPOSED_FORM(32f_C1R, float, 1, DataType32f);
    EXPECT_EQ(corner(words, false, 0), -1000);
    // The classic 16s function keeps the negative value without being asked, and the classic float
    // one drops it even when asked. The newer functions follow the mode.
    EXPECT_EQ(corner(words, true, 0), 0);
    EXPECT_EQ(corner(words, true, MorphModeKeepNegative), -1000);
    EXPECT_EQ(corner(floats, false, MorphModeKeepNegative), 0);
    EXPECT_EQ(corner(floats, true, 0), 0);
    EXPECT_EQ(corner(floats, true, MorphModeKeepNegative), -1000);
}

// The _L functions continue on the real pixels beside the region, as if the whole scene were opened.
TEST(ComposedMorphology, OpensARegionLikeTheWholeImage) {
    const Mask mask = Mask::full(4, 3);
    forEachForm([&]<class T, int channels>(const auto&, const Composed<T, channels>& form) {
        const std::vector<T> scene = noise<T, channels>(),
                             whole = apply(form, true, opening, scene, BorderNeutral, mask);
        const ImageSize region = {11, 5};
        // The region covers columns 5 to 15 and rows 4 to 8. The two passes together reach three
        // columns and two rows beyond it, which stays inside the 47 x 13 scene, so the border of
        // the scene has no influence.
        const int rowValues = size.width * channels, first = 4 * rowValues + 5 * channels;
        std::vector<T> dst(whole);
        // Clearing just the region proves that the call fills it again. The pixels around it keep
        // their values from whole, so the comparison also notices a write outside the region.
        for (int y = 0; y < region.height; ++y) std::fill_n(&dst[first + y * rowValues], region.width * channels, 0);
        const int step = rowValues * sizeof(T);
        EXPECT_EQ(
            form.run(true, opening, &scene[first], step, &dst[first], step, region, BorderInMemory, &scene[0], mask),
            StatusOk);
        EXPECT_EQ(dst, whole) << form.name;
    });
}

TEST(ComposedMorphology, ReportsTheFirstOfSeveralFaults) {
    const ImageSize none = {0, 1}, wide = {4, 1}, high = {1, INT32_MAX};
    EXPECT_EQ(call(vemiMorphOpenBorder_8u_C3R, none, 0, 0xF006), StatusNullPointer);
    // Four 16-bit pixels need 8 bytes: 7 is too short as well as odd, and shortness is reported
    // first. 9 is long enough and merely odd.
    EXPECT_EQ(call(vemiMorphOpenBorder_16u_C1R, wide, 7, 2), StatusBadStep);
    EXPECT_EQ(call(vemiMorphOpenBorder_16u_C1R, wide, 9, 2), StatusMisalignedStep);
    EXPECT_EQ(call(vemiMorphOpenBorder_16u_C1R, wide, 8, 0x1F0), StatusBadBorder);
    EXPECT_EQ(call(vemiMorphGradientBorder_16u_C1R, wide, 8, BorderNeutral), StatusBadBorder);
    EXPECT_EQ(call(vemiMorphGradientBorder_16u_C1R, wide, 8, 0x106), StatusBadBorder);
    EXPECT_EQ(call(vemiMorphGradientBorder_16s_C1R, wide, 8, 1, true), StatusInPlaceNotSupported);

    EXPECT_EQ(call(vemiMorphOpen_8u_C1R_L, none, 0, 6), StatusNullPointer);
    EXPECT_EQ(call(vemiMorphOpen_8u_C1R_L, high, 1, 0x1E0), StatusBadBorder);
    // The pointer missing here is the border value. For the same tall region opening reports that
    // pointer, while top-hat reports the size, so the order of the checks differs between
    // functions.
    EXPECT_EQ(call(vemiMorphOpen_8u_C1R_L, high, 1, 6), StatusNullPointer);
    EXPECT_EQ(call(vemiMorphTophat_8u_C1R_L, high, 1, 6), StatusSizeAboveLimit);
    EXPECT_EQ(call(vemiMorphGradient_8u_C1R_L, high, 0, 6), StatusSizeAboveLimit);
    EXPECT_EQ(call(vemiMorphGradient_8u_C1R_L, none, 0, 6), StatusNullPointer);
    EXPECT_EQ(call(vemiMorphGradient_32f_C1R_L, none, 0, 2), StatusBadSize);
    EXPECT_EQ(call(vemiMorphGradient_32f_C3R_L, none, 0, 2), StatusBadBorder);
    EXPECT_EQ(call(vemiMorphGradient_32f_C3R_L, none, 0, 6), StatusBadSize);
    EXPECT_EQ(call(vemiMorphGradient_32f_C1R_L, wide, 16, 6), StatusNullPointer);
    EXPECT_EQ(call(vemiMorphGradient_16u_C1R_L, wide, 8, 0xF2), StatusBadBorder);
    EXPECT_EQ(call(vemiMorphGradient_16s_C1R_L, wide, 8, 1, true), StatusInPlaceNotSupported);
}

}  // namespace
