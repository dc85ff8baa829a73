/*
 * Checks grey-scale erosion and dilation with weighted masks on 8-bit and float pixels. Functions
 * ties a pixel type to its library calls and Spec builds the record that those calls need, so the
 * same templates serve both types. run filters an image with a record, and compareWithDefinition
 * holds the output against expected, a slow evaluation of the mask at one pixel. The other tests
 * pin saturation, NaN and infinities, and which fault is reported first.
 */
#include <gtest/gtest.h>

#include <algorithm>
#include <cfloat>
#include <climits>
#include <cmath>
#include <random>
#include <vector>

#include "vemcv.h"

namespace {

template <class T>
struct Functions;
template <>
struct Functions<uint8_t> {
    using MaskValue = int32_t;
    static constexpr auto getSize = vemiMorphGrayGetSize_8u_C1R;
    static constexpr auto init = vemiMorphGrayInit_8u_C1R;
    static constexpr auto erode = vemiGrayErodeBorder_8u_C1R;
    static constexpr auto dilate = vemiGrayDilateBorder_8u_C1R;
};
template <>
struct Functions<float> {
    using MaskValue = float;
    static constexpr auto getSize = vemiMorphGrayGetSize_32f_C1R;
    static constexpr auto init = vemiMorphGrayInit_32f_C1R;
    static constexpr auto erode = vemiGrayErodeBorder_32f_C1R;
    static constexpr auto dilate = vemiGrayDilateBorder_32f_C1R;
};

template <class T>
struct Spec {
    ImageSize size;
    ImagePoint anchor;
    std::vector<typename Functions<T>::MaskValue> values;
    std::vector<char> memory;

    // memory must reach the size that getSize reports before init fills it through get(). Inside
    // this body values is the parameter, which hides the member. A 3 x 3 mask takes 28 + 4 * 9 =
    // 64 bytes.
    Spec(ImageSize roi, ImageSize size, ImagePoint anchor, std::vector<typename Functions<T>::MaskValue> values)
        : size(size), anchor(anchor), values(values) {
        int32_t bytes = 0;
        EXPECT_EQ(Functions<T>::getSize(roi, values.data(), size, &bytes), StatusOk);
        EXPECT_EQ(bytes, 28 + 4 * size.width * size.height);
        memory.resize(bytes);
        EXPECT_EQ(Functions<T>::init(get(), roi, values.data(), size, anchor), StatusOk);
    }
    MorphGraySpec* get() { return reinterpret_cast<MorphGraySpec*>(memory.data()); }
};

// T is deduced from the record when src is a braced list, which offers nothing to deduce from.
// Rows are packed without padding.
template <class T>
std::vector<T> run(auto function, const std::vector<T>& src, ImageSize size, Spec<T>& spec) {
    const int step = size.width * sizeof(T);
    std::vector<T> dst(src.size());
    EXPECT_EQ(function(src.data(), step, dst.data(), step, size, BorderReplicate, spec.get()), StatusOk);
    return dst;
}

// The definition, for integers small enough for any type.
template <class T>
T expected(const std::vector<T>& src, ImageSize size, const Spec<T>& spec, int x, int y, bool dilate) {
    double extreme = dilate ? -DBL_MAX : DBL_MAX;
    for (int i = 0; i < spec.size.height; ++i) {
        for (int j = 0; j < spec.size.width; ++j) {
            // Positions outside the image take the nearest edge pixel. With anchor column 2,
            // element 0 at x = 0 asks for column -2 and reads column 0.
            const int row = std::clamp(y + i - spec.anchor.y, 0, size.height - 1);
            const int column = std::clamp(x + j - spec.anchor.x, 0, size.width - 1);
            // Erosion adds the mask value as well instead of subtracting it, and neither operation
            // turns the mask.
            const double term = src[row * size.width + column] + double(spec.values[i * spec.size.width + j]);
            extreme = dilate ? std::max(extreme, term) : std::min(extreme, term);
        }
    }
    // Doubles hold these small sums exactly, so bytes alone need a limit: 200 + 100 becomes 255.
    return sizeof(T) == 1 ? std::clamp(extreme, 0.0, 255.0) : extreme;
}

template <class T>
void compareWithDefinition() {
    std::mt19937 random(1);
    for (ImageSize size : {ImageSize{1, 1}, {5, 2}, {15, 3}, {16, 3}, {30, 3}, {63, 2}, {64, 2}, {150, 4}}) {
        std::vector<T> src(size.width * size.height);
        for (T& pixel : src) pixel = random() % 256;
        // The mask of 70 columns is wider than every image but the last, so a window can hang over
        // both edges.
        for (ImageSize mask : {ImageSize{1, 1}, {3, 3}, {4, 1}, {1, 9}, {70, 2}}) {
            std::vector<typename Functions<T>::MaskValue> values(mask.width * mask.height);
            // The cast comes first because random() is unsigned, and subtracting 300 from it could
            // wrap.
            for (auto& value : values) value = static_cast<int>(random() % 601) - 300;
            const ImagePoint anchor = {static_cast<int>(random() % mask.width), mask.height - 1};
            Spec<T> spec(size, mask, anchor, values);
            const std::vector<T> dilated = run(Functions<T>::dilate, src, size, spec);
            const std::vector<T> eroded = run(Functions<T>::erode, src, size, spec);
            for (int i = 0; i < size.width * size.height; ++i) {
                const int x = i % size.width, y = i / size.width;
                ASSERT_EQ(dilated[i], expected(src, size, spec, x, y, true)) << size.width << ' ' << mask.width;
                ASSERT_EQ(eroded[i], expected(src, size, spec, x, y, false)) << size.width << ' ' << mask.width;
            }
        }
    }
}

TEST(GrayMorphology, TakesTheExtremeOfPixelPlusMaskValue) {
    compareWithDefinition<uint8_t>();
    compareWithDefinition<float>();
}

TEST(GrayMorphology, SaturatesHugeMaskValues) {
    // 9 + INT_MAX does not fit 32 bits. If it wrapped to a negative number, dilation would give 0
    // here instead of 255.
    Spec<uint8_t> spec({2, 1}, {2, 1}, {0, 0}, {INT_MIN, INT_MAX});
    EXPECT_EQ(run(vemiGrayDilateBorder_8u_C1R, {9, 9}, {2, 1}, spec), (std::vector<uint8_t>{255, 255}));
    EXPECT_EQ(run(vemiGrayErodeBorder_8u_C1R, {9, 9}, {2, 1}, spec), (std::vector<uint8_t>{0, 0}));
}

TEST(GrayMorphology, IgnoresNanAndStaysFinite) {
    Spec<float> pair({4, 1}, {2, 1}, {0, 0}, {0, 0}), alone({4, 1}, {1, 1}, {0, 0}, {0});
    EXPECT_EQ(run(vemiGrayDilateBorder_32f_C1R, {NAN, 3, NAN, 5}, {4, 1}, pair), (std::vector<float>{3, 3, 5, 5}));
    const std::vector<float> special = {NAN, -INFINITY, INFINITY, 1};
    // A single element shows where the search starts: dilation at -FLT_MAX, which neither NaN nor
    // -infinity exceeds, and erosion at FLT_MAX.
    EXPECT_EQ(run(vemiGrayDilateBorder_32f_C1R, special, {4, 1}, alone),
              (std::vector<float>{-FLT_MAX, -FLT_MAX, INFINITY, 1}));
    EXPECT_EQ(run(vemiGrayErodeBorder_32f_C1R, special, {4, 1}, alone),
              (std::vector<float>{FLT_MAX, -INFINITY, FLT_MAX, 1}));
}

TEST(GrayMorphology, ReportsTheFirstFault) {
    float pixels[100] = {};
    Spec<float> spec({10, 5}, {1, 1}, {0, 0}, {0});
    const auto dilate = [&](int srcStep, int dstStep, ImageSize size, BorderType border) {
        return vemiGrayDilateBorder_32f_C1R(pixels, srcStep, pixels + 50, dstStep, size, border, spec.get());
    };
    EXPECT_EQ(dilate(0, 0, {0, 1}, 0), StatusBadSize);
    // Ten floats take 40 bytes. The short step 39 is reported before the 42, which is no multiple
    // of 4.
    EXPECT_EQ(dilate(42, 39, {10, 5}, 0), StatusBadStep);
    EXPECT_EQ(dilate(42, 40, {10, 5}, 0), StatusMisalignedStep);
    EXPECT_EQ(dilate(44, 44, {11, 5}, BorderReplicate | BorderInMemoryTop), StatusBadArgument);
    EXPECT_EQ(dilate(44, 44, {11, 5}, BorderReplicate), StatusBadSize) << "wider than initialised";

    int32_t bytes = 5;
    // 2^30 elements of 4 bytes exceed an int32_t. Both calls have to refuse before they read the
    // mask, since pixels holds 100 floats.
    EXPECT_EQ(vemiMorphGrayGetSize_32f_C1R({1, 1}, pixels, {1 << 16, 1 << 14}, &bytes), StatusSizeAboveLimit);
    EXPECT_EQ(bytes, 5);
    EXPECT_EQ(vemiMorphGrayInit_32f_C1R(spec.get(), {1, 1}, pixels, {1 << 16, 1 << 14}, {0, 0}), StatusSizeAboveLimit);
    // Valid columns are 0 to 2. The record has 32 bytes and this mask would need 52, so the anchor
    // must be refused before values are stored.
    EXPECT_EQ(vemiMorphGrayInit_32f_C1R(spec.get(), {1, 1}, pixels, {3, 2}, {3, 0}), StatusBadAnchor);
    EXPECT_EQ(vemiMorphGrayInit_32f_C1R(spec.get(), {1, 1}, pixels, {3, 2}, {0, -1}), StatusBadAnchor);
}

}  // namespace
