/*
 * Measures separable filters given as a row and a column of taps. Taps are stored as integers with
 * a divisor; on each run the filter factory converts them to the type the library wants,
 * initialises a spec and filters. Means, bell shapes and a Sobel derivative pass through the same
 * path.
 */
#include <type_traits>
#include <vector>

#include "support.h"

// Integer taps with a divisor for each pass, float taps with none.
struct Taps {
    std::vector<int> row, column;
    int divisor;
};
// Equal taps divided by their count: mean(5) is five ones over 5.
static Taps mean(int count) { return {std::vector(count, 1), std::vector(count, 1), count}; }
// The taps add up to 64 and 128, the divisors used with them below, so brightness is kept. Both
// lists must be defined above the table that copies them, because statics in a file are
// initialised from top to bottom.
static const std::vector<int> seven = {1, 6, 15, 20, 15, 6, 1},
                              fifteen = {1, 2, 4, 7, 10, 13, 16, 22, 16, 13, 10, 7, 4, 2, 1};

// Images of one channel take the border value itself, others a pointer.
template <int channels, class Src, class Dst, class Value>
static auto filter(Status(VEMCV_CALL* function)(const Src*, int32_t, Dst*, int32_t, ImageSize, int32_t, Value,
                                                const SeparableSpec*, uint8_t*),
                   Taps taps) {
    // 16-bit unsigned images use float taps as well, though their pixels are integers; 8u and 16s
    // use 16-bit taps.
    constexpr bool floatTaps = std::is_same_v<Src, float> || std::is_same_v<Src, uint16_t>;
    constexpr DataTypeCode type = floatTaps ? DataType32f : DataType16s;
    return [=](ImageSize size, Plane<Src, channels> src, Plane<Dst, channels> dst) {
        // Value is a pixel or a pointer to one, and stripping the pointer gives the element type
        // in both cases. Four zeros are enough for up to four channels.
        static constexpr std::remove_pointer_t<Value> border[4] = {};
        // The row's length is the kernel's width, the column's length its height.
        const ImageSize kernelSize = {static_cast<int>(taps.row.size()), static_cast<int>(taps.column.size())};
        int specSize, bufferSize;
        vemiFilterSeparableGetSpecSize(kernelSize, type, channels, &specSize);
        vemiFilterSeparableGetBufferSize(size, kernelSize, type, type, channels, &bufferSize);
        uint8_t* const buffer = scratch(bufferSize + specSize);
        const auto spec = reinterpret_cast<SeparableSpec*>(buffer + bufferSize);
        using Tap = std::conditional_t<floatTaps, float, int16_t>;
        // Float taps take in the divisor here, once for each direction: mean(5) becomes 0.2 five
        // times, which adds up to 1. Integer taps stay as they are, and their divisor goes to the
        // init call.
        const Tap scale = floatTaps ? Tap(1) / taps.divisor : Tap(1);
        std::vector<Tap> row, column;
        for (int tap : taps.row) row.push_back(tap * scale);
        for (int tap : taps.column) column.push_back(tap * scale);
        if constexpr (floatTaps) {
            vemiFilterSeparableInit_32f(row.data(), column.data(), kernelSize, type, channels, spec);
        } else {
            vemiFilterSeparableInit_16s(row.data(), column.data(), kernelSize, taps.divisor, 0, type, channels, spec);
        }
        if constexpr (channels == 1) {
            return function(src, src.step, dst, dst.step, size, BorderReplicate, 0, spec, buffer);
        } else {
            return function(src, src.step, dst, dst.step, size, BorderReplicate, border, spec, buffer);
        }
    };
}

static const Measure separable[] = {
    {"FilterSeparable_8u_C1R/3", filter<1>(vemiFilterSeparable_8u_C1R, mean(3))},
    {"FilterSeparable_8u_C1R/5", filter<1>(vemiFilterSeparable_8u_C1R, mean(5))},
    {"FilterSeparable_8u_C1R/7", filter<1>(vemiFilterSeparable_8u_C1R, mean(7))},
    {"FilterSeparable_8u_C1R/15", filter<1>(vemiFilterSeparable_8u_C1R, mean(15))},
    {"FilterSeparable_8u_C1R/7 binomial", filter<1>(vemiFilterSeparable_8u_C1R, {seven, seven, 64})},
    {"FilterSeparable_8u_C1R/15 bell", filter<1>(vemiFilterSeparable_8u_C1R, {fifteen, fifteen, 128})},
    {"FilterSeparable_8u_C3R/5", filter<3>(vemiFilterSeparable_8u_C3R, mean(5))},
    {"FilterSeparable_8u16s_C1R/3", filter<1>(vemiFilterSeparable_8u16s_C1R, mean(3))},
    {"FilterSeparable_8u16s_C1R/Sobel", filter<1>(vemiFilterSeparable_8u16s_C1R, {{-1, 0, 1}, {1, 2, 1}, 1})},
    {"FilterSeparable_16s_C1R/5", filter<1>(vemiFilterSeparable_16s_C1R, mean(5))},
    {"FilterSeparable_16u_C1R/7", filter<1>(vemiFilterSeparable_16u_C1R, mean(7))},
    {"FilterSeparable_32f_C1R/3", filter<1>(vemiFilterSeparable_32f_C1R, mean(3))},
    {"FilterSeparable_32f_C1R/5", filter<1>(vemiFilterSeparable_32f_C1R, mean(5))},
    {"FilterSeparable_32f_C1R/7", filter<1>(vemiFilterSeparable_32f_C1R, mean(7))},
    {"FilterSeparable_32f_C1R/15", filter<1>(vemiFilterSeparable_32f_C1R, mean(15))},
    {"FilterSeparable_32f_C4R/5", filter<4>(vemiFilterSeparable_32f_C4R, mean(5))},
};
