/*
 * Times dilation of packed 1u images beside 8u ones, with masks of the same shapes. dilate1u and
 * dilate8u hand their own sizing, set-up and processing functions to dilate, whose callable builds
 * the mask, asks for the sizes, initialises the spec and then processes, in that order. All of
 * this happens in each call, so the set-up counts in the measured time.
 */
#include <vector>

#include "support.h"

// Bit-packed images with as many pixels as the 8u image beside them, which must not be faster.
template <class Spec>
static auto dilate(Status(VEMCV_CALL* getSize)(ImageSize, ImageSize, int32_t*, int32_t*),
                   Status(VEMCV_CALL* init)(ImageSize, const uint8_t*, ImageSize, Spec*, uint8_t*), auto process,
                   int width, bool full) {
    return [=](ImageSize size, Plane<uint8_t> src, Plane<uint8_t> dst) {
        std::vector<uint8_t> mask(width * width, 1);
        // Clearing the even indexes of a mask of odd width leaves a checkerboard: at width 3 the
        // indexes 1, 3, 5 and 7 stay set and the centre, 4, is a hole.
        for (size_t i = 0; i < mask.size() && !full; i += 2) mask[i] = 0;
        int32_t specSize, bufferSize;
        getSize(size, {width, width}, &specSize, &bufferSize);
        // One request covers both parts, since scratch returns the same start each time and a
        // second block would overlap the first. The buffer takes the front and the spec begins at
        // bufferSize.
        uint8_t* const memory = scratch(specSize + bufferSize);
        auto* spec = reinterpret_cast<Spec*>(memory + bufferSize);
        init(size, mask.data(), {width, width}, spec, memory);
        return process(size, src, dst, spec, memory);
    };
}

static auto dilate1u(int width, bool full) {
    return dilate(
        vemiMorphologyBorderGetSize_1u_C1R, vemiMorphologyBorderInit_1u_C1R,
        [](ImageSize size, auto src, auto dst, auto spec, uint8_t* buffer) {
            return vemiDilateBorder_1u_C1R(src, src.step, 3, dst, dst.step, 5, size, BorderReplicate, 0, spec, buffer);
        },
        width, full);
}

static auto dilate8u(int width, bool full) {
    return dilate(
        vemiMorphologyBorderGetSize_8u_C1R, vemiMorphologyBorderInit_8u_C1R,
        [](ImageSize size, auto src, auto dst, auto spec, uint8_t* buffer) {
            return vemiDilateBorder_8u_C1R(src, src.step, dst, dst.step, size, BorderReplicate, 0, spec, buffer);
        },
        width, full);
}

static const Measure binaryMorphology[] = {
    {"DilateBorder_1u_C1R/3x3", dilate1u(3, true)},    {"DilateBorder_8u_C1R/3x3", dilate8u(3, true)},
    {"DilateBorder_1u_C1R/9x9", dilate1u(9, true)},    {"DilateBorder_8u_C1R/9x9", dilate8u(9, true)},
    {"DilateBorder_1u_C1R/gaps3", dilate1u(3, false)}, {"DilateBorder_8u_C1R/gaps3", dilate8u(3, false)},
    {"DilateBorder_1u_C1R/gaps9", dilate1u(9, false)}, {"DilateBorder_8u_C1R/gaps9", dilate8u(9, false)},
};
