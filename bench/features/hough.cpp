/*
 * Measures three Hough line searches on the outlines of boxes: the standard one, one limited to a
 * region, and the probabilistic one.
 */
#include "scene.h"

// The second value is pi / 180, one degree in radians.
static const PolarPoint delta = {1, 0.017453292f};
using Unused = Plane<float, 4>;  // makes the images smaller: nobody looks for lines in 200 megapixels

static const Measure hough[] = {
    {"HoughLine_8u32f_C1R",
     [](ImageSize size, Unused, Plane<uint8_t> src) {
         drawOutlines(size, src);
         static PolarPoint lines[100];
         int32_t bytes, count;
         vemiHoughLineGetSize_8u_C1R(size, delta, 100, &bytes);
         return vemiHoughLine_8u32f_C1R(src, src.step, size, delta, 100, lines, 100, &count, scratch(bytes));
     }},
    {"HoughLine_Region_8u32f_C1R",
     [](ImageSize size, Unused, Plane<uint8_t> src) {
         drawOutlines(size, src);
         // The region is wide enough to shut nothing out: its upper angle, 4, lies beyond pi.
         static PolarPoint lines[100], all[] = {{-1e6, 0}, {1e6, 4}};
         int32_t bytes, count;
         vemiHoughLineGetSize_8u_C1R(size, delta, 100, &bytes);
         return vemiHoughLine_Region_8u32f_C1R(src, src.step, size, lines, all, 100, &count, delta, 100,
                                               scratch(bytes));
     }},
    {"HoughProbLine_8u32f_C1R",
     [](ImageSize size, Unused, Plane<uint8_t> src) {
         drawOutlines(size, src);
         // Static storage keeps the 10000 segments off the stack.
         static LineSegment lines[10000];
         int32_t specBytes, bytes, count;
         vemiHoughProbLineGetSize_8u_C1R(size, delta, &specBytes, &bytes);
         uint8_t* const buffer = scratch(specBytes + bytes);
         // The spec lies behind the work buffer in the same block, so it starts at bytes, and both
         // stay valid during the search.
         const auto spec = reinterpret_cast<HoughProbLineSpec*>(buffer + bytes);
         vemiHoughProbLineInit_8u32f_C1R(size, delta, 0, spec);
         return vemiHoughProbLine_8u32f_C1R(src, src.step, size, 30, 20, 2, lines, 10000, &count, buffer, spec);
     }},
};
