/*
 * Measures line suppression with a 3x3 Sobel mask; the size query must get the same mask, window
 * and type as the call.
 */
#include "support.h"

static const Measure lines{
    "LineSuppression_8u_C1R/3", [](ImageSize size, Plane<uint8_t> src, Plane<uint8_t> feature, Plane<uint8_t> dst) {
        int32_t bytes;
        vemiLineSuppressionGetBufferSize(size, MaskSize3x3, 3, DataType8u, 1, &bytes);
        return vemiLineSuppression_8u_C1R(src, src.step, feature, feature.step, dst, dst.step, size, DerivFilterSobel,
                                          MaskSize3x3, 3, 10, BorderReplicate, 0, scratch(bytes));
    }};
