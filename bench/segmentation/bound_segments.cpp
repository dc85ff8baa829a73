/*
 * Times the bounding of segments in place, so a repeated call works on the image that the last one
 * left.
 */
#include "support.h"

static const Measure boundSegments[] = {
    {"BoundSegments_8u_C1IR/4",
     [](ImageSize size, Plane<uint8_t> image) {
         return vemiBoundSegments_8u_C1IR(image, image.step, size, 0, DistanceNormL1);
     }},
    {"BoundSegments_16u_C1IR/8",
     [](ImageSize size, Plane<uint16_t> image) {
         return vemiBoundSegments_16u_C1IR(image, image.step, size, 0, DistanceNormInf);
     }},
};
