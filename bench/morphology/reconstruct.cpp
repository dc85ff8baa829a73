/*
 * Times morphological reconstruction, where the marker is both input and result, so a repeated
 * call starts from what the last one left there. In the table's names 4 goes with the L1 norm and
 * 8 with the Inf norm.
 */
#include "support.h"

template <class T>
static auto reconstruct(Status(VEMCV_CALL* function)(const T*, int32_t, T*, int32_t, ImageSize, uint8_t*, int32_t),
                        int32_t norm) {
    return [=](ImageSize size, Plane<T> mask, Plane<T> marker) {
        // The work memory grows with the pixel type and both sides: 8u at 1000 x 49 asks for 2 *
        // (4000 + 49 + 168) = 8434 bytes.
        return function(mask, mask.step, marker, marker.step, size,
                        scratch(2 * (4 * sizeof(T) * size.width + size.height + 168)), norm);
    };
}

static const Measure morphReconstruct[] = {
    {"MorphReconstructDilate_8u_C1IR/4", reconstruct(vemiMorphReconstructDilate_8u_C1IR, DistanceNormL1)},
    {"MorphReconstructDilate_8u_C1IR/8", reconstruct(vemiMorphReconstructDilate_8u_C1IR, DistanceNormInf)},
    {"MorphReconstructErode_16u_C1IR/8", reconstruct(vemiMorphReconstructErode_16u_C1IR, DistanceNormInf)},
    {"MorphReconstructDilate_32f_C1IR/8", reconstruct(vemiMorphReconstructDilate_32f_C1IR, DistanceNormInf)},
    {"MorphReconstructErode_64f_C1IR/8", reconstruct(vemiMorphReconstructErode_64f_C1IR, DistanceNormInf)},
};
