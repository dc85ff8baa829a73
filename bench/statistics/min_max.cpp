/*
 * Times the search for the least and greatest value of an image. The macro writes the entries that
 * differ only in pixel type, and the masked one is spelled out.
 */
#include "support.h"

// The type is pasted into both the name and the function, while the results are float for each
// pixel type.
#define MIN_MAX(type, T)                                                                                   \
    Measure("MinMaxIndx_" #type "_C1R", [](ImageSize size, Plane<T> src) {                                 \
        float least, greatest;                                                                             \
        ImagePoint leastAt, greatestAt;                                                                    \
        return vemiMinMaxIndx_##type##_C1R(src, src.step, size, &least, &greatest, &leastAt, &greatestAt); \
    })

static const Measure extremes[] = {
    MIN_MAX(8u, uint8_t),
    MIN_MAX(16u, uint16_t),
    MIN_MAX(32f, float),
    {"MinMaxIndx_8u_C3CMR",
     [](ImageSize size, Plane<uint8_t, 3> src, Plane<uint8_t> mask) {
         float least, greatest;
         // Null is passed for both positions, so this entry asks for the values alone.
         return vemiMinMaxIndx_8u_C3CMR(src, src.step, mask, mask.step, size, 2, &least, &greatest, nullptr, nullptr);
     }},
};
