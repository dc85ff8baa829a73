/*
 * Measures corner strength from eigenvalues, with the library's size query and the measuring
 * function passed in as a pair.
 */
#include "support.h"

// results is the number of floats per pixel in dst: 1 for the smallest eigenvalue, 6 for two
// eigenvalues and two vectors. The pointer type is float* either way, so the compiler won't catch
// a wrong count.
template <class Src, int results = 1>
static auto eigen(Status(VEMCV_CALL* measure)(const Src*, int32_t, float*, int32_t, ImageSize, int32_t, int32_t,
                                              int32_t, uint8_t*),
                  Status(VEMCV_CALL* bufferSize)(ImageSize, int32_t, int32_t, int32_t*), int32_t window) {
    return [=](ImageSize size, Plane<Src> src, Plane<float, results> dst) {
        int32_t bytes;
        bufferSize(size, window, window, &bytes);
        return measure(src, src.step, dst, dst.step, size, EigenKernelSobel, window, window, scratch(bytes));
    };
}

static const Measure eigenvalues[] = {
    {"MinEigenVal_32f_C1R/3x3", eigen(vemiMinEigenVal_32f_C1R, vemiMinEigenValGetBufferSize_32f_C1R, 3)},
    {"MinEigenVal_32f_C1R/5x5", eigen(vemiMinEigenVal_32f_C1R, vemiMinEigenValGetBufferSize_32f_C1R, 5)},
    {"MinEigenVal_8u32f_C1R/3x3", eigen(vemiMinEigenVal_8u32f_C1R, vemiMinEigenValGetBufferSize_8u32f_C1R, 3)},
    {"EigenValsVecs_8u32f_C1R/3x3",
     eigen<uint8_t, 6>(vemiEigenValsVecs_8u32f_C1R, vemiEigenValsVecsGetBufferSize_8u32f_C1R, 3)},
};
