// Flat morphology of every type under one signature, with memory that ends where the reported sizes do.
#pragma once

#include <gtest/gtest.h>

#include <algorithm>
#include <string>
#include <vector>

#include "support/guarded.h"
#include "vemcv.h"

// A rectangle of elements stored row by row, where nonzero means selected. `elements` must hold
// width * height entries, because the library receives only a pointer to them and the size.
struct Mask {
    ImageSize size;
    std::vector<uint8_t> elements;

    static Mask full(int width, int height) { return {{width, height}, std::vector<uint8_t>(width * height, 1)}; }
};

// Its columns contain each other like those of a disc, in another order.
inline const Mask nested = {{7, 5}, {0, 1, 1, 1, 1, 0, 1,  //
                                     1, 1, 1, 1, 1, 1, 1,  //
                                     0, 0, 1, 0, 0, 0, 1,  //
                                     1, 1, 1, 1, 1, 0, 1,  //
                                     1, 1, 1, 1, 1, 1, 1}};

// This is a function type, not a pointer, so the lists below add the `*`. `Value` and `Spec` vary
// because the classic functions take a single channel's border value directly and the others take
// a pointer.
template <class T, class Value, class Spec>
using FlatFunction = Status VEMCV_CALL(const T* pSrc, int32_t srcStep, T* pDst, int32_t dstStep, ImageSize roiSize,
                                       BorderType borderType, Value value, const Spec* pSpec, uint8_t* pBuffer);

// One type. `Spec` and `SpecL` belong to flat erosion and dilation or to what is composed of them.
template <class T, int channelCount, class Spec, class SpecL>
struct Form {
    static constexpr int channels = channelCount;
    using Value = std::conditional_t<channels == 1, T, const T*>;

    // The macros below fill these members by position, so their order must match the macros. Tests
    // also compare `name` with suffixes such as "8u_C1R".
    std::string name;
    DataTypeCode type;
    // The 8u function merely supplies the signature, which the size functions of the other types
    // have to share.
    decltype(&vemiMorphologyBorderGetSize_8u_C1R) getSize;
    // The enums below index both lists, so an entry must have the same place in each.
    std::vector<FlatFunction<T, Value, Spec>*> classic;
    std::vector<FlatFunction<T, const T*, SpecL>*> newer;

    // The function of that number in both lists.
    Status run(bool isNewer, int function, const T* pSrc, int srcStep, T* pDst, int dstStep, ImageSize size,
               BorderType border, const T* pValue, const Mask& mask, int mode = 0) const {
        int specSize, bufferSize;
        if (isNewer) {
            // The null pointer is never read; its type picks the overload for flat or composed
            // functions.
            getSizes(size, mask.size, static_cast<SpecL*>(nullptr), specSize, bufferSize);
        } else {
            EXPECT_EQ(getSize(size, mask.size, &specSize, &bufferSize), StatusOk);
        }
        // Both buffers have exactly the size the library reported and are made anew for each run,
        // so nothing carries over between calls. They live until the function has returned.
        const GuardedBuffer spec(specSize, 1), buffer(bufferSize, 3);
        if (isNewer) {
            auto* const pSpec = reinterpret_cast<SpecL*>(spec.data());
            // The specification must be initialised with the same region and mask sizes that were
            // used to ask for its size. The newer initialisation needs no work buffer, unlike the
            // classic one below.
            init(size, mask, mode, pSpec);
            return newer[function](pSrc, srcStep, pDst, dstStep, size, border, pValue, pSpec, buffer.data());
        }
        auto* const pSpec = reinterpret_cast<Spec*>(spec.data());
        init(size, mask, mode, pSpec, buffer.data());
        Value value;
        if constexpr (channels == 1) {
            // A single-channel classic call reads the value here, so pValue must point to one even
            // when the border type has no use for it.
            value = *pValue;
        } else {
            value = pValue;
        }
        return classic[function](pSrc, srcStep, pDst, dstStep, size, border, value, pSpec, buffer.data());
    }

private:
    void getSizes(ImageSize size, ImageSize mask, ErodeDilateSpecL*, int& specSize, int& bufferSize) const {
        EXPECT_EQ(vemiErodeGetSpecSize_L(size, mask, &specSize), StatusOk);
        EXPECT_EQ(vemiErodeGetBufferSize_L(size, mask, type, channels, &bufferSize), StatusOk);
    }
    void getSizes(ImageSize size, ImageSize mask, MorphSpecL*, int& specSize, int& bufferSize) const {
        EXPECT_EQ(vemiMorphGetSpecSize_L(size, mask, type, channels, &specSize), StatusOk);
        EXPECT_EQ(vemiMorphGetBufferSize_L(size, mask, type, channels, &bufferSize), StatusOk);
    }

    // The specifications are the same for all types.
    static void init(ImageSize size, const Mask& mask, int, MorphologyBorderSpec* pSpec, uint8_t* pBuffer) {
        EXPECT_EQ(vemiMorphologyBorderInit_8u_C1R(size, mask.elements.data(), mask.size, pSpec, pBuffer), StatusOk);
    }
    static void init(ImageSize size, const Mask& mask, int mode, MorphAdvSpec* pSpec, uint8_t* pBuffer) {
        EXPECT_EQ(vemiMorphAdvInit_8u_C1R(size, mask.elements.data(), mask.size, pSpec, pBuffer), StatusOk);
        // The mode goes into the specification, so it can be set only after the initialisation.
        // The flat overloads have no mode and ignore the argument.
        EXPECT_EQ(vemiMorphSetMode(mode, pSpec), StatusOk);
    }
    static void init(ImageSize size, const Mask& mask, int, ErodeDilateSpecL* pSpec) {
        EXPECT_EQ(vemiErodeInit_L(size, mask.elements.data(), mask.size, pSpec), StatusOk);
    }
    static void init(ImageSize size, const Mask& mask, int mode, MorphSpecL* pSpec) {
        // The form's own type and channels went into the size queries, but the initialisation is
        // told 8u and one channel for each form.
        EXPECT_EQ(vemiMorphInit_L(size, mask.elements.data(), mask.size, DataType8u, 1, pSpec), StatusOk);
        EXPECT_EQ(vemiMorphSetMode_L(mode, pSpec), StatusOk);
    }
};

template <class T, int channels>
using Flat = Form<T, channels, MorphologyBorderSpec, ErodeDilateSpecL>;
// The numbers are positions in the lists of FLAT_FORM; reordering one without the other would
// silently test the wrong function.
enum { dilation, erosion };

// Builds a form from a suffix, which is pasted into the names of the library functions and also
// becomes the text of `name`. `type` and `channels` have to agree with the suffix, as they are
// passed on to the size queries of the _L functions.
#define FLAT_FORM(suffix, T, channels, type)                                                                           \
    Flat<T, channels> {                                                                                                \
#suffix, type, vemiMorphologyBorderGetSize_##suffix, {vemiDilateBorder_##suffix, vemiErodeBorder_##suffix }, { \
            vemiDilate_##suffix##_L, vemiErode_##suffix##_L                                                            \
        }                                                                                                              \
    }

template <class T, int channels>
using Composed = Form<T, channels, MorphAdvSpec, MorphSpecL>;
// As with the flat functions, this order has to match both lists in COMPOSED_FORM.
enum { opening, closing, topHat, blackHat, gradient };

#define COMPOSED_FORM(suffix, T, channels, type)                                                          \
    Composed<T, channels> {                                                                               \
#suffix, type, vemiMorphAdvGetSize_##suffix,                                                      \
            {vemiMorphOpenBorder_##suffix, vemiMorphCloseBorder_##suffix, vemiMorphTophatBorder_##suffix, \
             vemiMorphBlackhatBorder_##suffix, vemiMorphGradientBorder_##suffix },                        \
        {                                                                                                 \
            vemiMorphOpen_##suffix##_L, vemiMorphClose_##suffix##_L, vemiMorphTophat_##suffix##_L,        \
                vemiMorphBlackhat_##suffix##_L, vemiMorphGradient_##suffix##_L                            \
        }                                                                                                 \
    }

// Calls test once per type with the flat and the composed form of that type. A lambda can deduce T
// and channels from either argument, so a test that needs one form may take the other as `const
// auto&`.
void forEachForm(auto test) {
#define TEST_FORM(...) test(FLAT_FORM(__VA_ARGS__), COMPOSED_FORM(__VA_ARGS__))
    TEST_FORM(8u_C1R, uint8_t, 1, DataType8u);
    TEST_FORM(8u_C3R, uint8_t, 3, DataType8u);
    TEST_FORM(8u_C4R, uint8_t, 4, DataType8u);
    TEST_FORM(16u_C1R, uint16_t, 1, DataType16u);
    TEST_FORM(16s_C1R, int16_t, 1, DataType16s);
    TEST_FORM(32f_C1R, float, 1, DataType32f);
    TEST_FORM(32f_C3R, float, 3, DataType32f);
    TEST_FORM(32f_C4R, float, 4, DataType32f);
}

// Calls with a border value of 0, or none at all, to see a status.
template <class T, class Value, class Spec>
Status call(FlatFunction<T, Value, Spec>* function, ImageSize size, int step, BorderType border, bool inPlace = false) {
    // One block of zeros serves as source, destination, specification and buffer at once. That
    // suits only calls that are refused before any work starts, so this helper is no way to obtain
    // pixels.
    static T pixels[64];
    // Unless inPlace is set, the destination starts one element after the source, which is enough
    // to make the two pointers differ.
    return function(pixels, step, pixels + !inPlace, step, size, border, Value{}, reinterpret_cast<Spec*>(pixels),
                    reinterpret_cast<uint8_t*>(pixels));
}

// `scene` holds the region and `margin` real pixels on every side of it.
constexpr int margin = 9;

// Gives the first pixel of the region inside the margin. The pointer is writable although the
// image is const, which lets the in-place cases use it as their destination.
template <class T>
T* regionOf(const GuardedImage<T>& scene) {
    return &scene.at(margin, margin);
}
