/*
 * Times segmentation that grows labels from scattered markers until they meet. The callable sows
 * the markers, then runs the function with a norm and flags from the table, using a work plane of
 * 20 bytes per pixel. The labels are written over the markers, so they must be sown again before
 * each run, and that sowing is part of the measured time.
 */
#include "support.h"

// Markers grow from one pixel in 37 of a noisy image, or from fewer: the further labels travel, the longer it takes.
template <class T, class Label, int channels>
static auto segment(Status(VEMCV_CALL* function)(const T*, int32_t, Label*, int32_t, ImageSize, int32_t, int32_t,
                                                 uint8_t*),
                    int32_t norm, int32_t flag, int spacing = 37) {
    return [=](ImageSize size, Plane<uint8_t, 20> buffer, Plane<T, channels> src, Plane<Label> marker) {
        // Labels run from 1 to 253, which fits 8 bits and keeps 0 for unmarked pixels: pixel 37
        // gets 38, and pixel 259 gets 1 + 6 = 7. At a width of 1000 a spacing of 1009 puts the
        // second marker in row 1, column 9, so there is about one to a row.
        for (int i = 0; i < size.width * size.height; ++i) marker[i] = i % spacing == 0 ? 1 + i % 253 : 0;
        return function(src, src.step, marker, marker.step, size, norm, flag, buffer.data);
    };
}

// mark is combined with flood or passes by a bitwise or, or passed alone, as the last
// SegmentGradient entry does.
constexpr int flood = SegmentByFlooding, passes = SegmentByPasses, mark = SegmentBounds4;

static const Measure segmentWatershed[] = {
    {"SegmentWatershed_8u_C1IR/flood",
     segment<uint8_t, uint8_t, 1>(vemiSegmentWatershed_8u_C1IR, DistanceNormL1, flood)},
    {"SegmentWatershed_8u16u_C1IR/flood+mark",
     segment<uint8_t, uint16_t, 1>(vemiSegmentWatershed_8u16u_C1IR, DistanceNormInf, flood | mark)},
    {"SegmentWatershed_8u_C1IR/L1", segment<uint8_t, uint8_t, 1>(vemiSegmentWatershed_8u_C1IR, DistanceNormL1, passes)},
    {"SegmentWatershed_8u_C1IR/L1/few markers",
     segment<uint8_t, uint8_t, 1>(vemiSegmentWatershed_8u_C1IR, DistanceNormL1, passes, 1009)},
    {"SegmentWatershed_8u_C1IR/L2+mark",
     segment<uint8_t, uint8_t, 1>(vemiSegmentWatershed_8u_C1IR, DistanceNormL2, passes | mark)},
    {"SegmentWatershed_8u_C1IR/eikonal",
     segment<uint8_t, uint8_t, 1>(vemiSegmentWatershed_8u_C1IR, DistanceNormEikonal, passes)},
    {"SegmentWatershed_32f16u_C1IR/L1",
     segment<float, uint16_t, 1>(vemiSegmentWatershed_32f16u_C1IR, DistanceNormL1, passes)},
    {"SegmentWatershed_32f16u_C1IR/L1/few markers",
     segment<float, uint16_t, 1>(vemiSegmentWatershed_32f16u_C1IR, DistanceNormL1, passes, 1009)},
    {"SegmentWatershed_32f16u_C1IR/L2",
     segment<float, uint16_t, 1>(vemiSegmentWatershed_32f16u_C1IR, DistanceNormL2, passes)},
    {"SegmentGradient_8u_C1IR", segment<uint8_t, uint8_t, 1>(vemiSegmentGradient_8u_C1IR, DistanceNormL1, 0)},
    {"SegmentGradient_8u_C3IR", segment<uint8_t, uint8_t, 3>(vemiSegmentGradient_8u_C3IR, DistanceNormInf, mark)},
};
