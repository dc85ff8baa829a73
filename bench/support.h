// Measures functions on images that fit the cache and on images far larger. Each takes a line or two:
//     {"AbsDiff_8u_C1R", [](ImageSize size, Plane<uint8_t> a, Plane<uint8_t> b, Plane<uint8_t> dst) {
//          return vemiAbsDiff_8u_C1R(a, a.step, b, b.step, dst, dst.step, size); }},
#pragma once

#include <cstddef>
#include <cstdint>
#include <functional>
#include <string>
#include <tuple>

#include "vemcv.h"

template <class T, int channelCount = 1>
struct Plane {
    static constexpr int channels = channelCount, pixelBytes = channelCount * sizeof(T);

    // Takes its place from the free memory.
    Plane(uint8_t*& free, ImageSize size) : data(reinterpret_cast<T*>(free)), step(size.width * pixelBytes) {
        free += ptrdiff_t{step} * size.height + planeGap;
    }
    operator T*() const { return data; }

    // Keeps planes from starting at the same offset in a page, which would slow any loop over several.
    static constexpr int planeGap = 1088;
    T* data;
    int step;
};

// Memory for specifications and work buffers; it lasts until the next call.
uint8_t* scratch(size_t bytes);

class Measure {
public:
    template <class Function>
    Measure(const std::string& name, Function function) {
        add("vemi" + name, function, &Function::operator());
    }

private:
    using Call = std::function<Status(ImageSize size, uint8_t* memory)>;

    template <class Function, class... Planes>
    void add(const std::string& name, Function function, Status (Function::*)(ImageSize, Planes...) const) {
        constexpr int channels[] = {Planes::channels...};
        add(name, (Planes::pixelBytes + ...), channels[sizeof...(Planes) - 1], [=](ImageSize size, uint8_t* memory) {
            return std::apply(function, std::tuple<ImageSize, Planes...>{size, Planes(memory, size)...});
        });
    }
    static void add(const std::string& name, int pixelBytes, int dstChannels, Call call);
};
