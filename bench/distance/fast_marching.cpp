
/*
 * Measures fast marching over a mask of regular blocks, with radius 0 and 5.
 */
#include "support.h"

// Regions of 30 x 15 pixels.
static auto fastMarching(float radius) {
    return [=](ImageSize size, Plane<uint8_t> src, Plane<float> dst) {
        for (int y = 0; y < size.height; ++y) {
            // Writes 1 inside a block and 0 elsewhere: in row 0, x = 0 to 29 is set, 30 to 59 is
            // clear, and 60 starts the next block.
            for (int x = 0; x < size.width; ++x) src[y * src.step + x] = x % 60 < 30 && y % 30 < 15;
        }
        int32_t bytes;
        vemiFastMarchingGetBufferSize_8u32f_C1R(size, &bytes);
        return vemiFastMarching_8u32f_C1R(src, src.step, dst, dst.step, size, radius, scratch(bytes));
    };
}

static const Measure fastMarchings[] = {
    {"FastMarching_8u32f_C1R", fastMarching(0)},
    {"FastMarching_8u32f_C1R/band", fastMarching(5)},
};
