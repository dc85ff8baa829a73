/*
 * Measures Gaussian smoothing over pixel types, channel counts and kernel sizes. Each run asks for
 * the sizes, initialises the spec and then filters, so the times include the setup.
 */
#include "support.h"

// T and the planes follow from the function, but type and channels are stated by hand. They must
// match the function, because the compiler can't check them.
template <int channels, class T>
static auto smooth(Status(VEMCV_CALL* filter)(const T*, int32_t, T*, int32_t, ImageSize, int32_t, const T*,
                                              const FilterGaussianSpec*, uint8_t*),
                   DataTypeCode type, int kernelSize) {
    return [=](ImageSize size, Plane<T, channels> src, Plane<T, channels> dst) {
        int specSize, bufferSize;
        vemiFilterGaussianGetBufferSize(size, kernelSize, type, channels, &specSize, &bufferSize);
        uint8_t* const buffer = scratch(bufferSize + specSize);
        // The spec sits right behind the work buffer, in the same block.
        const auto spec = reinterpret_cast<FilterGaussianSpec*>(buffer + bufferSize);
        // Sigma grows with the kernel: 0.5 for 3 taps, 2.5 for 15.
        vemiFilterGaussianInit(size, kernelSize, kernelSize / 6.f, BorderReplicate, type, channels, spec, buffer);
        // No border value is needed, since the border repeats the edge pixels.
        return filter(src, src.step, dst, dst.step, size, BorderReplicate, nullptr, spec, buffer);
    };
}

static const Measure gaussian[] = {
    {"FilterGaussian_8u_C1R/3", smooth<1>(vemiFilterGaussian_8u_C1R, DataType8u, 3)},
    {"FilterGaussian_8u_C1R/5", smooth<1>(vemiFilterGaussian_8u_C1R, DataType8u, 5)},
    {"FilterGaussian_8u_C1R/7", smooth<1>(vemiFilterGaussian_8u_C1R, DataType8u, 7)},
    {"FilterGaussian_8u_C1R/15", smooth<1>(vemiFilterGaussian_8u_C1R, DataType8u, 15)},
    {"FilterGaussian_8u_C3R/5", smooth<3>(vemiFilterGaussian_8u_C3R, DataType8u, 5)},
    {"FilterGaussian_16u_C1R/5", smooth<1>(vemiFilterGaussian_16u_C1R, DataType16u, 5)},
    {"FilterGaussian_16s_C1R/5", smooth<1>(vemiFilterGaussian_16s_C1R, DataType16s, 5)},
    {"FilterGaussian_32f_C1R/3", smooth<1>(vemiFilterGaussian_32f_C1R, DataType32f, 3)},
    {"FilterGaussian_32f_C1R/5", smooth<1>(vemiFilterGaussian_32f_C1R, DataType32f, 5)},
    {"FilterGaussian_32f_C1R/15", smooth<1>(vemiFilterGaussian_32f_C1R, DataType32f, 15)},
    {"FilterGaussian_32f_C3R/5", smooth<3>(vemiFilterGaussian_32f_C3R, DataType32f, 5)},
};
