/*
 * Measures FAST corner detection on large boxes and on a fine texture, with and without scores and
 * suppression.
 */
#include "scene.h"

constexpr int strongest = FastNOptionCorner | FastNOptionScore | FastNOptionNms;

static auto fastN(int radius, int arc, int option, auto draw) {
    return [=](ImageSize size, Plane<uint8_t> src, Plane<uint8_t> corners, Plane<uint8_t> scores) {
        draw(size, src);
        // One block holds both parts: the spec must fit in the first 500 bytes, and the work
        // buffer has the remaining 500 + 6 * width.
        uint8_t* const memory = scratch(1000 + 6 * size.width);
        const auto spec = reinterpret_cast<FastNSpec*>(memory);
        int32_t count;
        vemiFastNInit(size, radius, arc, 16, option, 20, DataType8u, 1, spec);
        return vemiFastN_8u_C1R(src, src.step, corners, corners.step, scores, scores.step, &count, {0, 0}, size, spec,
                                memory + 500);
    };
}

// Boxes are 50 x 40 pixels by default; the texture uses 4 x 3, which gives far more corners.
static const auto boxes = drawScene<>, texture = drawScene<4, 3>;

static const Measure fast[] = {
    {"FastN_8u_C1R/3", fastN(3, 9, FastNOptionCorner, boxes)},
    {"FastN_8u_C1R/3/suppressed", fastN(3, 9, strongest, boxes)},
    {"FastN_8u_C1R/3/suppressed/bins", fastN(3, 9, strongest | FastNOptionOrientation, boxes)},
    {"FastN_8u_C1R/9/suppressed", fastN(9, 27, strongest, boxes)},
    {"FastN_8u_C1R/3/texture", fastN(3, 9, FastNOptionCorner, texture)},
    {"FastN_8u_C1R/3/suppressed/texture", fastN(3, 9, strongest, texture)},
};
