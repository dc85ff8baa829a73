/*
 * Times erosion, dilation and the operations composed of them, with square and disc masks. flat
 * serves the functions that take an ErodeDilateSpecL and composed those that take a MorphSpecL.
 * Both return a callable that asks for two sizes, places buffer and spec in one scratch block,
 * initialises the spec from the mask and runs the function.
 */
#include <vector>

#include "support.h"

namespace {

// A square of that side, or the disc within it.
std::vector<uint8_t> shape(int side, bool disc) {
    std::vector<uint8_t> mask(side * side);
    for (int i = 0; i < side * side; ++i) {
        const int x = i % side - side / 2, y = i / side - side / 2;
        // The limit is an integer division. Side 5 gives 25 / 4 = 6, so (2, 1) with 5 is in and
        // the corner (2, 2) with 8 is out, which leaves 21 of 25 pixels.
        mask[i] = !disc || x * x + y * y <= side * side / 4;
    }
    return mask;
}

// This is a function type, not a pointer, so its users add the star. Each of them also fixes Spec,
// so a function made for the other spec does not compile.
template <class T, class Spec>
using Function = Status VEMCV_CALL(const T*, int32_t, T*, int32_t, ImageSize, BorderType, const T*, const Spec*,
                                   uint8_t*);

// The channel count comes first so that flat<3>(...) can set it while T is still deduced from the
// function.
template <int channels = 1, class T>
auto flat(Function<T, ErodeDilateSpecL>* function, DataTypeCode type, int side, bool disc = false) {
    // The mask is made once, when the table is built, and is kept inside the callable; only the
    // sizes and the spec are worked out anew in each call.
    return [=, mask = shape(side, disc)](ImageSize size, Plane<T, channels> src, Plane<T, channels> dst) {
        int32_t specSize, bufferSize;
        vemiErodeGetSpecSize_L(size, {side, side}, &specSize);
        vemiErodeGetBufferSize_L(size, {side, side}, type, channels, &bufferSize);
        uint8_t* const buffer = scratch(specSize + bufferSize);
        auto* const spec = reinterpret_cast<ErodeDilateSpecL*>(buffer + bufferSize);
        vemiErodeInit_L(size, mask.data(), {side, side}, spec);
        return function(src, src.step, dst, dst.step, size, BorderReplicate, nullptr, spec, buffer);
    };
}

template <class T>
auto composed(Function<T, MorphSpecL>* function, DataTypeCode type, int side) {
    return [=, mask = shape(side, false)](ImageSize size, Plane<T> src, Plane<T> dst) {
        int32_t specSize, bufferSize;
        // Type and channel count go into both sizes and into the init below, and the three calls
        // must agree on them.
        vemiMorphGetSpecSize_L(size, {side, side}, type, 1, &specSize);
        vemiMorphGetBufferSize_L(size, {side, side}, type, 1, &bufferSize);
        uint8_t* const buffer = scratch(specSize + bufferSize);
        auto* const spec = reinterpret_cast<MorphSpecL*>(buffer + bufferSize);
        vemiMorphInit_L(size, mask.data(), {side, side}, type, 1, spec);
        return function(src, src.step, dst, dst.step, size, BorderReplicate, nullptr, spec, buffer);
    };
}

// With side 1 a dilation has only the pixel itself to choose from, so the first entry shows what a
// plain copy costs by this route.
const Measure flatMorphology[] = {
    {"Dilate_8u_C1R/copy", flat(vemiDilate_8u_C1R_L, DataType8u, 1)},
    {"Dilate_8u_C1R/3x3", flat(vemiDilate_8u_C1R_L, DataType8u, 3)},
    {"Erode_8u_C1R/3x3", flat(vemiErode_8u_C1R_L, DataType8u, 3)},
    {"Dilate_8u_C1R/15x15", flat(vemiDilate_8u_C1R_L, DataType8u, 15)},
    {"Dilate_8u_C1R/disc5", flat(vemiDilate_8u_C1R_L, DataType8u, 5, true)},
    {"Dilate_8u_C1R/disc9", flat(vemiDilate_8u_C1R_L, DataType8u, 9, true)},
    {"Dilate_8u_C1R/disc15", flat(vemiDilate_8u_C1R_L, DataType8u, 15, true)},
    {"Dilate_8u_C1R/disc31", flat(vemiDilate_8u_C1R_L, DataType8u, 31, true)},
    {"Dilate_8u_C3R/3x3", flat<3>(vemiDilate_8u_C3R_L, DataType8u, 3)},
    {"Erode_16u_C1R/3x3", flat(vemiErode_16u_C1R_L, DataType16u, 3)},
    {"Erode_32f_C1R/3x3", flat(vemiErode_32f_C1R_L, DataType32f, 3)},
    {"Erode_32f_C1R/15x15", flat(vemiErode_32f_C1R_L, DataType32f, 15)},
    {"Erode_32f_C1R/disc5", flat(vemiErode_32f_C1R_L, DataType32f, 5, true)},
    {"MorphOpen_8u_C1R/3x3", composed(vemiMorphOpen_8u_C1R_L, DataType8u, 3)},
    {"MorphTophat_8u_C1R/3x3", composed(vemiMorphTophat_8u_C1R_L, DataType8u, 3)},
    {"MorphGradient_16s_C1R/3x3", composed(vemiMorphGradient_16s_C1R_L, DataType16s, 3)},
    {"MorphGradient_32f_C1R/3x3", composed(vemiMorphGradient_32f_C1R_L, DataType32f, 3)},
};

}  // namespace
