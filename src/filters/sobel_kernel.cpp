#include <algorithm>
#include <functional>

#include "core/operand.h"

// The coefficients of (1 + x)^(size - 1 - order) * (x - 1)^order, the lowest power first.
template <class T>
static Status sobelKernel(T* pDst, int32_t size, int32_t order, int32_t sign) {
    if (Status status =
            firstOf({nonNull(pDst), failIf(size < 1 || size % 2 == 0 || order < 0 || order >= size, StatusBadSize)})) {
        return status;
    }
    // A factor at a time: the polynomial grows to the left from the last element. 16 bits wrap.
    std::fill_n(pDst, size, T{0});
    pDst[size - 1] = 1;
    for (int factor = 1; factor < size; ++factor) {
        const bool smooths = factor < size - order;
        for (int i = size - 1 - factor; i < size - 1; ++i)
            pDst[i] = smooths ? pDst[i] + pDst[i + 1] : pDst[i] - pDst[i + 1];
    }
    if (sign < 0) std::transform(pDst, pDst + size, pDst, std::negate<T>());
    return StatusOk;
}

VEMCV_STATUS vemiGenSobelKernel_16s(int16_t* pDst, int32_t kernelSize, int32_t order, int32_t sign) {
    return sobelKernel(pDst, kernelSize, order, sign);
}
VEMCV_STATUS vemiGenSobelKernel_32f(float* pDst, int32_t kernelSize, int32_t order, int32_t sign) {
    return sobelKernel(pDst, kernelSize, order, sign);
}
