#include <type_traits>

#include "core/operand.h"

// The coefficients of (1 + x)^(size - 1 - order) * (x - 1)^order, the lowest power first.
template <class T>
static Status sobelKernel(T* pDst, int32_t size, int32_t order, int32_t sign) {
    if (Status status = firstOf({nonNull(pDst), failIf(size < 1 || size % 2 == 0 || order < 0 || order >= size,
                                                       StatusBadSize)})) {
        return status;
    }
    // A factor at a time: the polynomial grows to the left from the last element. 16 bits wrap.
    mapRow(size, [](T) { return 0; }, pDst, pDst);
    pDst[size - 1] = 1;
    for (int factor = 1; factor < size; ++factor) {
        const int first = size - 1 - factor;
        if (factor < size - order) {
            mapRow(factor, [](T a, T b) { return a + b; }, pDst + first, pDst + first, pDst + first + 1);
        } else {
            mapRow(factor, [](T a, T b) { return a - b; }, pDst + first, pDst + first, pDst + first + 1);
        }
    }
    if (sign < 0) mapRow(size, [](T a) { return -a; }, pDst, pDst);
    return StatusOk;
}

VEMCV_STATUS vemiGenSobelKernel_16s(int16_t* pDst, int32_t kernelSize, int32_t order, int32_t sign) {
    return sobelKernel(pDst, kernelSize, order, sign);
}
VEMCV_STATUS vemiGenSobelKernel_32f(float* pDst, int32_t kernelSize, int32_t order, int32_t sign) {
    return sobelKernel(pDst, kernelSize, order, sign);
}
