// What every function of the library starts from: the argument checks, access to rows, and the element-wise walk.
#pragma once

#include <cstddef>
#include <cstdint>
#include <initializer_list>
#include <type_traits>

#include "vemcv.h"

// The checks are plain values, listed in the order that decides which status a call with several faults returns:
//     if (Status status = firstOf({nonNull(pSrc, pDst), positive(roiSize), ...})) return status;
inline Status firstOf(std::initializer_list<Status> checks) {
    for (Status status : checks) {
        if (status != StatusOk) return status;
    }
    return StatusOk;
}

inline Status failIf(bool condition, Status status) { return condition ? status : StatusOk; }

inline Status nonNull(auto*... pointers) { return failIf(((pointers == nullptr) || ...), StatusNullPointer); }

inline Status positive(ImageSize size) { return failIf(size.width < 1 || size.height < 1, StatusBadSize); }

// Steps that hold a row of `values` elements of type T (width x channels; more than 32 bits can tell).
template <class T>
Status holdRow(int64_t values, auto... steps) {
    return failIf(((steps < values * int64_t{sizeof(T)}) || ...), StatusBadStep);
}

template <class T>
Status wholeElements(auto... steps) {
    return failIf(((steps % int{sizeof(T)} != 0) || ...), StatusMisalignedStep);
}

inline Status oddKernel(int32_t size) { return failIf(size < 3 || size % 2 == 0, StatusBadArgument); }

// Larger lengths need blocks beyond 31 bits, and products of smaller ones fit 64.
inline Status moderate(auto... lengths) { return failIf(((lengths > 1 << 27) || ...), StatusSizeAboveLimit); }

// A size for the caller, or StatusSizeAboveLimit where it does not fit.
inline Status storeSize(int64_t size, int32_t* pSize) {
    if (size > INT32_MAX) return StatusSizeAboveLimit;
    *pSize = static_cast<int32_t>(size);
    return StatusOk;
}

template <class T>
constexpr DataTypeCode typeOf = std::is_same_v<T, float>     ? DataType32f
                                : std::is_same_v<T, int16_t> ? DataType16s
                                : sizeof(T) == 1             ? DataType8u
                                                             : DataType16u;

template <class T>
T* advance(T* pointer, ptrdiff_t bytes) {
    using Byte = std::conditional_t<std::is_const_v<T>, const char, char>;
    return reinterpret_cast<T*>(reinterpret_cast<Byte*>(pointer) + bytes);
}

// Work buffers and specifications may start anywhere; what lies in them begins at multiples of a power of two.
inline int64_t roundUp(int64_t size, int unit) { return (size + unit - 1) / unit * unit; }

template <class T>
T* alignUp(auto* pointer, uintptr_t alignment) {
    return reinterpret_cast<T*>((reinterpret_cast<uintptr_t>(pointer) + alignment - 1) & ~(alignment - 1));
}

// Hands out the caller's memory piece by piece. Counting in 64 bits, it also measures what no block can hold.
struct WorkArea {
    int64_t end;  // of what is taken, as an address
    int unit;

    explicit WorkArea(const void* start, int unit = 16) : end(reinterpret_cast<uintptr_t>(start)), unit(unit) {}

    template <class T>
    T* take(int64_t count) {
        const int64_t start = roundUp(end, unit);
        end = start + count * int64_t{sizeof(T)};
        return reinterpret_cast<T*>(static_cast<uintptr_t>(start));
    }
};

template <class T>
struct Image {
    T* data;
    ptrdiff_t step;  // in bytes

    T* row(ptrdiff_t y) const { return advance(data, y * step); }
};

template <class T>
Image(T*, int32_t) -> Image<T>;

// dst[i] = operation(sources[i]...). The destination may be one of the sources.
template <class Operation, class Dst, class... Src>
void mapRow(size_t count, Operation operation, Dst* dst, const Src*... sources) {
#pragma GCC ivdep
    for (size_t i = 0; i < count; ++i) dst[i] = operation(sources[i]...);
}

// The same for images. Two steps at a time, as counting takes long beside the short operations that end up here.
template <class Operation, class Dst, class... Src>
void map(ImageSize size, Operation operation, Image<Dst> dst, Image<Src>... sources) {
    const auto mapTwos = [=](Dst* to, Src*... from) {
#pragma GCC ivdep
#pragma GCC unroll 2
        for (int i = 0; i < size.width; ++i) to[i] = operation(from[i]...);
    };
    for (ptrdiff_t y = 0; y < size.height; ++y) mapTwos(dst.row(y), sources.row(y)...);
}
