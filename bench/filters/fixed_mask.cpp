/*
 * Measures filters with fixed 3x3 and 5x5 masks. Macros build the label and the function names
 * from the same words, so the two can't drift apart.
 */
#include "support.h"

template <class Src, class Dst>
static auto fixedMask(Status(VEMCV_CALL* filter)(const Src*, int32_t, Dst*, int32_t, ImageSize, int32_t, int32_t, Src,
                                                 uint8_t*),
                      Status(VEMCV_CALL* bufferSize)(ImageSize, int32_t, int32_t*), int32_t mask) {
    return [=](ImageSize size, Plane<Src> src, Plane<Dst> dst) {
        int32_t bytes;
        bufferSize(size, mask, &bytes);
        return filter(src, src.step, dst, dst.step, size, mask, BorderReplicate, 0, scratch(bytes));
    };
}

// WITH_MASK(Lowpass, 8u, 3x3) gives the label Lowpass_8u/3x3, the functions
// vemiFilterLowpassBorder_8u_C1R and vemiFilterLowpassGetBufferSize_8u_C1R, and MaskSize3x3.
#define WITH_MASK(name, types, size)                                                      \
    Measure(#name "_" #types "/" #size, fixedMask(vemiFilter##name##Border_##types##_C1R, \
                                                  vemiFilter##name##GetBufferSize_##types##_C1R, MaskSize##size))
#define BOTH(name, types) WITH_MASK(name, types, 3x3), WITH_MASK(name, types, 5x5)

static const Measure fixedMasks[] = {
    BOTH(Laplacian, 32f),   BOTH(Lowpass, 32f), BOTH(SobelCross, 32f),
    BOTH(Laplacian, 8u16s), BOTH(Lowpass, 8u),  BOTH(SobelCross, 8u16s),
};
