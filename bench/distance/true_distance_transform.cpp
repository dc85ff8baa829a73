/*
 * Measures the true distance transform on an image with zeros sown every 16 rows and 31 columns,
 * shifted from row to row.
 */
#include "support.h"

static const Measure trueDistanceTransform = {
    "TrueDistanceTransform_8u32f_C1R", [](ImageSize size, Plane<uint8_t> src, Plane<float> dst) {
        for (int y = 0; y < size.height; y += 16) {
            for (int x = y % 31; x < size.width; x += 31) src[y * src.step + x] = 0;
        }
        int32_t bytes;
        vemiTrueDistanceTransformGetBufferSize_8u32f_C1R(size, &bytes);
        return vemiTrueDistanceTransform_8u32f_C1R(src, src.step, dst, dst.step, size, scratch(bytes));
    }};
