/*
 * Validates a call and carries it out as a single erosion or dilation, for both generations of
 * entry points. The spec type selects the run overload that does the checks; it returns a failed
 * check's status or passes the border and the plain mask record on to the shared run, which builds
 * the FlatPass.
 */
#include "morphology/flat.h"

#include "morphology/arguments.h"

namespace {

template <class Operation, int channels, class T, class Spec>
Status run(const FlatCall<T, Spec>& call, BorderType border, const MorphologyBorderSpec& spec) {
    // An Output with nothing but dst has no image to subtract, so the pass computes its rows
    // directly in the destination.
    FlatPass<Operation, channels, T>(call.src(), call.roiSize, border, call.pBorderValue, spec, call.pBuffer)
        .run({call.dst()});
    return StatusOk;
}

template <class Operation, int channels, class T>
Status run(const FlatCall<T, MorphologyBorderSpec>& call) {
    if (Status status = firstOf({checkClassic<channels>(call, 0xFFF, allKinds), checkInPlace<Operation>(call)})) {
        return status;
    }
    return run<Operation, channels>(call, classicBorder<Operation, channels, T>(call.border), *call.pSpec);
}

template <class Operation, int channels, class T>
Status run(const FlatCall<T, ErodeDilateSpecL>& call) {
    const BorderType border = foldFlags(call.border);
    if (Status status = checkL<Operation, channels>(call, border)) return status;
    return run<Operation, channels>(call, border, *call.pSpec->general);
}

}  // namespace

#define DEFINE(suffix, T, channels, Value)                                                          \
    DEFINE_FLAT(vemiDilateBorder_##suffix, T, Value, MorphologyBorderSpec, run<Dilation, channels>) \
    DEFINE_FLAT(vemiErodeBorder_##suffix, T, Value, MorphologyBorderSpec, run<Erosion, channels>)   \
    DEFINE_FLAT(vemiDilate_##suffix##_L, T, const T*, ErodeDilateSpecL, run<Dilation, channels>)    \
    DEFINE_FLAT(vemiErode_##suffix##_L, T, const T*, ErodeDilateSpecL, run<Erosion, channels>)
FOR_EACH_MORPHOLOGY_TYPE(DEFINE)
