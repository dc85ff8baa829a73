/*
 * Measures the Harris corner response for growing windows, while the derivative mask stays 3x3.
 */
#include "support.h"

template <class Src>
static auto harris(Status(VEMCV_CALL* measure)(const Src*, int32_t, float*, int32_t, ImageSize, int32_t, int32_t,
                                               int32_t, float, float, int32_t, Src, uint8_t*),
                   int32_t window) {
    return [=](ImageSize size, Plane<Src> src, Plane<float> dst) {
        int32_t bytes;
        // The pixel size picks the data type: one byte means 8u, anything else 32f. A third pixel
        // type would need a case of its own, or the buffer would be sized for float.
        vemiHarrisCornerGetBufferSize(size, MaskSize3x3, window, sizeof(Src) == 1 ? DataType8u : DataType32f, 1,
                                      &bytes);
        return measure(src, src.step, dst, dst.step, size, DerivFilterSobel, MaskSize3x3, window, 0.04f, 1,
                       BorderReplicate, 0, scratch(bytes));
    };
}

static const Measure corners[] = {
    {"HarrisCorner_32f_C1R/3", harris(vemiHarrisCorner_32f_C1R, 3)},
    {"HarrisCorner_8u32f_C1R/3", harris(vemiHarrisCorner_8u32f_C1R, 3)},
    {"HarrisCorner_8u32f_C1R/5", harris(vemiHarrisCorner_8u32f_C1R, 5)},
    {"HarrisCorner_8u32f_C1R/9", harris(vemiHarrisCorner_8u32f_C1R, 9)},
};
