/*
 * Times dilation with a mask of gray values, on whole images and on narrow strips. The callable
 * initialises one spec for the full size, then runs the process function over the image from left
 * to right with that same spec.
 */
#include <vector>

#include "support.h"

// The goal: x_madd no larger than the number of mask values.
template <class T, class MaskValue>
static auto gray(Status(VEMCV_CALL* init)(MorphGraySpec*, ImageSize, const MaskValue*, ImageSize, ImagePoint),
                 Status(VEMCV_CALL* process)(const T*, int32_t, T*, int32_t, ImageSize, BorderType,
                                             const MorphGraySpec*),
                 int width, int strip = 0) {  // with a strip's width the image is processed as so many narrow ones
    return [=](ImageSize size, Plane<T> src, Plane<T> dst) {
        const std::vector<MaskValue> values(width * width, 3);
        // No size is asked for here: the room is 64 bytes and 4 for each mask value, so 100 bytes
        // for 3x3 and 388 for 9x9.
        auto* spec = reinterpret_cast<MorphGraySpec*>(scratch(64 + 4 * values.size()));
        init(spec, size, values.data(), {width, width}, {width / 2, width / 2});
        const int columns = strip ? strip : size.width;
        Status status = StatusOk;
        // Without a strip's width this runs once over the full width. With 10 it makes 100 calls
        // on a width of 1000; a remainder narrower than a strip would be left out.
        for (int x = 0; x + columns <= size.width; x += columns) {
            status = process(src + x, src.step, dst + x, dst.step, {columns, size.height}, BorderReplicate, spec);
        }
        return status;
    };
}

static const Measure grayMorphology[] = {
    {"GrayDilateBorder_8u_C1R/3x3", gray(vemiMorphGrayInit_8u_C1R, vemiGrayDilateBorder_8u_C1R, 3)},
    {"GrayDilateBorder_8u_C1R/9x9", gray(vemiMorphGrayInit_8u_C1R, vemiGrayDilateBorder_8u_C1R, 9)},
    {"GrayDilateBorder_8u_C1R/3x3/narrow", gray(vemiMorphGrayInit_8u_C1R, vemiGrayDilateBorder_8u_C1R, 3, 10)},
    {"GrayDilateBorder_32f_C1R/3x3", gray(vemiMorphGrayInit_32f_C1R, vemiGrayDilateBorder_32f_C1R, 3)},
    {"GrayDilateBorder_32f_C1R/9x9", gray(vemiMorphGrayInit_32f_C1R, vemiGrayDilateBorder_32f_C1R, 9)},
};
