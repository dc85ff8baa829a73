#include <type_traits>
#include <vector>

#include "support.h"

// A square kernel over images of one channel takes the border value itself, others a pointer.
template <int channels, class Src, class Dst, class Value>
static auto filter(Status(VEMCV_CALL* function)(const Src*, int32_t, Dst*, int32_t, ImageSize, int32_t, Value,
                                                const SeparableSpec*, uint8_t*),
                   int taps) {
    constexpr bool floatTaps = std::is_same_v<Src, float> || std::is_same_v<Src, uint16_t>;
    constexpr DataTypeCode type = floatTaps ? DataType32f : DataType16s;
    return [=](ImageSize size, Plane<Src, channels> src, Plane<Dst, channels> dst) {
        static constexpr std::remove_pointer_t<Value> border[4] = {};
        const ImageSize kernelSize = {taps, taps};
        int specSize, bufferSize;
        vemiFilterSeparableGetSpecSize(kernelSize, type, channels, &specSize);
        vemiFilterSeparableGetBufferSize(size, kernelSize, type, type, channels, &bufferSize);
        uint8_t* const buffer = scratch(bufferSize + specSize);
        const auto spec = reinterpret_cast<SeparableSpec*>(buffer + bufferSize);
        if constexpr (floatTaps) {
            const std::vector<float> kernel(taps, 1.f / taps);
            vemiFilterSeparableInit_32f(kernel.data(), kernel.data(), kernelSize, type, channels, spec);
        } else {
            const std::vector<int16_t> kernel(taps, 1);
            vemiFilterSeparableInit_16s(kernel.data(), kernel.data(), kernelSize, taps, 0, type, channels, spec);
        }
        if constexpr (channels == 1) {
            return function(src, src.step, dst, dst.step, size, BorderReplicate, 0, spec, buffer);
        } else {
            return function(src, src.step, dst, dst.step, size, BorderReplicate, border, spec, buffer);
        }
    };
}

static const Measure separable[] = {
    {"FilterSeparable_8u_C1R/3", filter<1>(vemiFilterSeparable_8u_C1R, 3)},
    {"FilterSeparable_8u_C1R/5", filter<1>(vemiFilterSeparable_8u_C1R, 5)},
    {"FilterSeparable_8u_C1R/7", filter<1>(vemiFilterSeparable_8u_C1R, 7)},
    {"FilterSeparable_8u_C1R/15", filter<1>(vemiFilterSeparable_8u_C1R, 15)},
    {"FilterSeparable_8u_C3R/5", filter<3>(vemiFilterSeparable_8u_C3R, 5)},
    {"FilterSeparable_8u16s_C1R/3", filter<1>(vemiFilterSeparable_8u16s_C1R, 3)},
    {"FilterSeparable_16s_C1R/5", filter<1>(vemiFilterSeparable_16s_C1R, 5)},
    {"FilterSeparable_16u_C1R/7", filter<1>(vemiFilterSeparable_16u_C1R, 7)},
    {"FilterSeparable_32f_C1R/3", filter<1>(vemiFilterSeparable_32f_C1R, 3)},
    {"FilterSeparable_32f_C1R/5", filter<1>(vemiFilterSeparable_32f_C1R, 5)},
    {"FilterSeparable_32f_C1R/15", filter<1>(vemiFilterSeparable_32f_C1R, 15)},
    {"FilterSeparable_32f_C4R/5", filter<4>(vemiFilterSeparable_32f_C4R, 5)},
};
