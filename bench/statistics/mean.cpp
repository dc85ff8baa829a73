/*
 * Times means and standard deviations, with and without a mask. Each entry calls its function
 * directly and drops the results, as only the status is returned. A mask comes from the noise that
 * measure writes, whose words all have 0x42 as their top byte, so most of its pixels are counted.
 */
#include "support.h"

static const Measure means[] = {
    {"Mean_8u_C1MR",
     [](ImageSize size, Plane<uint8_t> src, Plane<uint8_t> mask) {
         double mean;
         return vemiMean_8u_C1MR(src, src.step, mask, mask.step, size, &mean);
     }},
    {"Mean_32f_C1MR",
     [](ImageSize size, Plane<float> src, Plane<uint8_t> mask) {
         double mean;
         return vemiMean_32f_C1MR(src, src.step, mask, mask.step, size, &mean);
     }},
    {"Mean_StdDev_8u_C1R",
     [](ImageSize size, Plane<uint8_t> src) {
         double mean, deviation;
         return vemiMean_StdDev_8u_C1R(src, src.step, size, &mean, &deviation);
     }},
    {"Mean_StdDev_8u_C3CMR",
     [](ImageSize size, Plane<uint8_t, 3> src, Plane<uint8_t> mask) {
         // Three channels go in, but one mean and one deviation come out, so single variables are
         // enough here too.
         double mean, deviation;
         return vemiMean_StdDev_8u_C3CMR(src, src.step, mask, mask.step, size, 2, &mean, &deviation);
     }},
    {"Mean_StdDev_16u_C1R",
     [](ImageSize size, Plane<uint16_t> src) {
         double mean, deviation;
         return vemiMean_StdDev_16u_C1R(src, src.step, size, &mean, &deviation);
     }},
    {"Mean_StdDev_32f_C1R",
     [](ImageSize size, Plane<float> src) {
         double mean, deviation;
         return vemiMean_StdDev_32f_C1R(src, src.step, size, &mean, &deviation);
     }},
};
