/*
 * Measures image arithmetic on whole planes: absolute differences between two images or against a
 * constant, and accumulation into a float plane. Each entry pairs a label with a lambda whose
 * parameter types say which planes the call needs, and the lambda returns the library's status.
 */
#include "support.h"

static const Measure arithmetic[] = {
    {"AbsDiff_8u_C1R",
     [](ImageSize size, Plane<uint8_t> a, Plane<uint8_t> b, Plane<uint8_t> dst) {
         return vemiAbsDiff_8u_C1R(a, a.step, b, b.step, dst, dst.step, size);
     }},
    {"AbsDiff_16u_C1R",
     [](ImageSize size, Plane<uint16_t> a, Plane<uint16_t> b, Plane<uint16_t> dst) {
         return vemiAbsDiff_16u_C1R(a, a.step, b, b.step, dst, dst.step, size);
     }},
    {"AbsDiff_32f_C1R",
     [](ImageSize size, Plane<float> a, Plane<float> b, Plane<float> dst) {
         return vemiAbsDiff_32f_C1R(a, a.step, b, b.step, dst, dst.step, size);
     }},
    {"AbsDiffC_8u_C1R",
     [](ImageSize size, Plane<uint8_t> src, Plane<uint8_t> dst) {
         // The constant 100 takes the place of the second image.
         return vemiAbsDiffC_8u_C1R(src, src.step, dst, dst.step, size, 100);
     }},
    {"Add_8u32f_C1IR", [](ImageSize size, Plane<uint8_t> src,
                          Plane<float> sum) { return vemiAdd_8u32f_C1IR(src, src.step, sum, sum.step, size); }},
    {"AddSquare_16u32f_C1IMR",
     [](ImageSize size, Plane<uint16_t> src, Plane<uint8_t> mask, Plane<float> sum) {
         return vemiAddSquare_16u32f_C1IMR(src, src.step, mask, mask.step, sum, sum.step, size);
     }},
    {"AddProduct_32f_C1IR",
     [](ImageSize size, Plane<float> a, Plane<float> b, Plane<float> sum) {
         return vemiAddProduct_32f_C1IR(a, a.step, b, b.step, sum, sum.step, size);
     }},
    {"AddWeighted_8u32f_C1IR",
     [](ImageSize size, Plane<uint8_t> src, Plane<float> mean) {
         // The float plane is both input and result, as in the sums above, so a run continues from
         // what the last one left unless the plane is refilled.
         return vemiAddWeighted_8u32f_C1IR(src, src.step, mean, mean.step, size, 0.1f);
     }},
};
