// The arguments that flat erosion, dilation and all that is composed of them share, and their checks.
#pragma once

#include "core/operand.h"
#include "morphology/border.h"
#include "morphology/flat.h"

// An aggregate that DEFINE_FLAT fills by position, so its members must keep the order of the brace
// list there. It owns nothing: the pointers are the caller's.
template <class T, class Spec>
struct FlatCall {
    const T* pSrc;
    int32_t srcStep;
    T* pDst;
    int32_t dstStep;
    ImageSize roiSize;
    BorderType border;
    const T* pBorderValue;
    const Spec* pSpec;
    uint8_t* pBuffer;

    Image<const T> src() const { return {pSrc, srcStep}; }
    Image<T> dst() const { return {pDst, dstStep}; }
};

// The classic one-channel functions take the border value itself.
template <class T>
const T* pointerTo(const T& value) {
    // The address stays good for the whole call, because DEFINE_FLAT passes the exported
    // function's own parameter.
    return &value;
}
// Overload resolution prefers this more specialised template for a pointer argument. Null passes
// through and is left to checkValue.
template <class T>
const T* pointerTo(const T* pValue) {
    return pValue;
}

// The target comes last, as variadic arguments, so that commas between its template arguments do
// not split it.
#define DEFINE_FLAT(name, T, Value, Spec, ...)                                                         \
    VEMCV_STATUS name(const T* pSrc, int32_t srcStep, T* pDst, int32_t dstStep, ImageSize roiSize,     \
                      BorderType borderType, Value borderValue, const Spec* pSpec, uint8_t* pBuffer) { \
        return __VA_ARGS__(FlatCall<T, Spec>{pSrc, srcStep, pDst, dstStep, roiSize, borderType,        \
                                             pointerTo(borderValue), pSpec, pBuffer});                 \
    }

template <class T, class Spec>
Status checkPointers(const FlatCall<T, Spec>& call) {
    return nonNull(call.pSrc, call.pDst, call.pSpec, call.pBuffer);
}

// Only a constant border needs the value, so null is accepted with the other kinds.
template <class T, class Spec>
Status checkValue(const FlatCall<T, Spec>& call) {
    return failIf((call.border & 0xF) == BorderConstant && !call.pBorderValue, StatusNullPointer);
}

template <int channels, class T, class Spec>
Status checkSizes(const FlatCall<T, Spec>& call) {
    // The 64-bit product cannot overflow where an int would: 2^30 pixels of 4 channels are 2^32
    // elements.
    return firstOf({positive(call.roiSize),
                    holdRow<T>(int64_t{call.roiSize.width} * channels, call.srcStep, call.dstStep),
                    wholeElements<T>(call.srcStep, call.dstStep)});
}

constexpr std::initializer_list<int> allKinds = {BorderReplicate, BorderMirror, BorderNeutral, BorderConstant};

template <int channels, class T, class Spec>
Status checkClassic(const FlatCall<T, Spec>& call, uint32_t maxBorder, std::initializer_list<int> kinds) {
    // The cast makes a negative code huge, -1 becoming 4294967295, so a single comparison with
    // maxBorder refuses both ends.
    return firstOf({checkPointers(call), checkValue(call), checkSizes<channels>(call),
                    failIf(static_cast<uint32_t>(call.border) > maxBorder, StatusBadBorder),
                    acceptBorder(call.border, kinds)});
}

// One form takes bits 8 to 11 for in-memory flags, the others ignore them.
template <class Operation, int channels, class T>
BorderType classicBorder(BorderType code) {
    // Only dilation of one-byte pixels folds: code 0x103 becomes 0x13, bit 8 turning into the flag
    // at bit 4.
    return std::is_same_v<Operation, Dilation> && sizeof(T) * channels == 1 ? foldFlags(code) : code;
}

// Some forms refuse to work in place, and callers may rely on it.
template <class Operation, class T, class Spec>
Status checkInPlace(const FlatCall<T, Spec>& call) {
    // int16_t is refused for both operations, uint16_t for erosion alone.
    constexpr bool refused =
        std::is_same_v<T, int16_t> || (std::is_same_v<T, uint16_t> && std::is_same_v<Operation, Erosion>);
    return failIf(refused && call.pSrc == call.pDst, StatusInPlaceNotSupported);
}

// The _L generation refuses the largest 32-bit size and step, with one of two pairs of statuses.
template <class Operation, int channels, class T>
Status checkLimits(int64_t width, int64_t height, auto... steps) {
    // For example, a one-channel dilation with a step of INT32_MAX gets StatusBadStep, a
    // three-channel one StatusSizeAboveLimit.
    constexpr bool named = std::is_same_v<Operation, Dilation> ? channels > 1 : sizeof(T) > 1 || channels == 4;
    return firstOf({failIf(width >= INT32_MAX || height >= INT32_MAX, named ? StatusSizeAboveLimit : StatusBadSize),
                    failIf(((steps == INT32_MAX) || ...), named ? StatusSizeAboveLimit : StatusBadStep)});
}

template <class Operation, int channels, class T, class Spec>
Status checkL(const FlatCall<T, Spec>& call, BorderType border) {
    // With several channels a missing border value is reported before bad sizes, with one channel
    // after everything else. `border` is the code to accept, while checkValue reads the one in
    // `call`.
    return firstOf(
        {checkPointers(call), channels > 1 ? checkValue(call) : StatusOk, checkSizes<channels>(call),
         acceptBorder(border, allKinds), checkInPlace<Operation>(call),
         checkLimits<Operation, channels, T>(call.roiSize.width, call.roiSize.height, call.srcStep, call.dstStep),
         checkValue(call)});
}
