/*
 * Times norms of one masked image, and of the difference between two. Each macro makes a whole
 * table entry from the function's name, which serves as the label and, after vemi, as the function
 * to call.
 */
#include "support.h"

// Further arguments go between the size and the result, so a final 2 gives "size, 2, &norm".
// Without them the ## removes the comma before, which would otherwise leave an empty argument.
#define ONE_IMAGE(name, T, channels, ...)                                              \
    Measure(#name, [](ImageSize size, Plane<T, channels> src, Plane<uint8_t> mask) {   \
        double norm;                                                                   \
        return vemi##name(src, src.step, mask, mask.step, size, ##__VA_ARGS__, &norm); \
    })
// Both images must have the same type and channel count; the mask has one byte per pixel whatever
// the channels.
#define TWO_IMAGES(name, T, channels, ...)                                                               \
    Measure(#name, [](ImageSize size, Plane<T, channels> a, Plane<T, channels> b, Plane<uint8_t> mask) { \
        double norm;                                                                                     \
        return vemi##name(a, a.step, b, b.step, mask, mask.step, size, ##__VA_ARGS__, &norm);            \
    })

static const Measure norms[] = {
    ONE_IMAGE(Norm_Inf_8u_C1MR, uint8_t, 1),      ONE_IMAGE(Norm_L1_8u_C1MR, uint8_t, 1),
    ONE_IMAGE(Norm_L2_8u_C1MR, uint8_t, 1),       ONE_IMAGE(Norm_L2_16u_C1MR, uint16_t, 1),
    ONE_IMAGE(Norm_L2_32f_C1MR, float, 1),        ONE_IMAGE(Norm_Inf_32f_C1MR, float, 1),
    ONE_IMAGE(Norm_L1_8u_C3CMR, uint8_t, 3, 2),   TWO_IMAGES(NormDiff_L1_8u_C1MR, uint8_t, 1),
    TWO_IMAGES(NormDiff_L2_8u_C1MR, uint8_t, 1),  TWO_IMAGES(NormDiff_L2_32f_C3CMR, float, 3, 2),
    TWO_IMAGES(NormRel_L2_16u_C1MR, uint16_t, 1),
};
