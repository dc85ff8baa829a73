// Opening, closing, top-hat, black-hat and gradient: two flat passes with an image between them in the work buffer.
#include "core/float_control.h"
#include "morphology/arguments.h"

namespace {

// What the passes leave of the work buffer.
template <class T>
struct Rest {
    T* row;
    Image<T> image;

    Rest(uint8_t* buffer, ImageSize size, int channels, const MorphologyBorderSpec& spec) {
        // Rounded up to 16 so that each row of the image starts aligned: 5 float pixels take 20
        // bytes and get 32.
        const size_t step = (size.width * channels * sizeof(T) + 15) & ~15;
        // Both passes use the start of the same work buffer for their ring and spare line, one
        // after the other. The image has to outlive the first pass, so it begins behind that room.
        // The room is measured with `spec` alone, so the other pass's mask must not need more.
        buffer += flatBufferSize(size, spec, channels * sizeof(T));
        buffer = alignUp<uint8_t>(buffer, 16);
        row = reinterpret_cast<T*>(buffer);
        image = {reinterpret_cast<T*>(buffer + step), static_cast<ptrdiff_t>(step)};
    }
};

// Where the second pass reads pixels beside the region, the first one makes them: its region is that much larger.
struct FirstRegion {
    int left, top;
    int64_t width, height;

    // Each in-memory side adds the anchor's offset, the reach that FlatPass gives its axes. A
    // 100x50 region with the anchor at (1, 1) and all four sides in memory becomes 102x52.
    FirstRegion(ImageSize roi, BorderType second, const MorphologyBorderSpec& secondMask)
        : left(second & BorderInMemoryLeft ? secondMask.anchorX : 0),
          top(second & BorderInMemoryTop ? secondMask.anchorY : 0),
          width(int64_t{roi.width} + left + (second & BorderInMemoryRight ? secondMask.anchorX : 0)),
          height(int64_t{roi.height} + top + (second & BorderInMemoryBottom ? secondMask.anchorY : 0)) {}
};

// With a hat the result is the difference between the source and its opening or closing.
template <class First, class Second, int channels, bool hat, class T, class Spec>
void openOrClose(const FlatCall<T, Spec>& call, const FirstRegion& region, BorderType first, BorderType second,
                 const MorphologyBorderSpec& mask, const MorphologyBorderSpec& secondMask, bool keepNegative) {
    const NoTraps scope;  // where a mask finds no pixel, differences overflow
    const ImageSize size = {static_cast<int>(region.width), static_cast<int>(region.height)};
    const Rest<T> rest(call.pBuffer, size, channels, mask);
    // Moves the origin back, so that pixel (0, 0) of the enlarged region is source pixel (-left,
    // -top). The caller's memory must hold these pixels.
    const Image<const T> src = {call.src().row(-region.top) - region.left * channels, call.srcStep};
    FlatPass<First, channels, T>(src, size, first, call.pBorderValue, mask, call.pBuffer).run({rest.image});

    Output<T> output = {call.dst()};
    // A top-hat ends with the dilation and is source minus opening, 9 - 4 = 5; a black-hat is
    // closing minus source, 12 - 9 = 3. The source is read again here, row by row, while the
    // result is written.
    if (hat) output = {call.dst(), call.src(), rest.row, std::is_same_v<Second, Dilation>, keepNegative};
    // Steps back in to the caller's region: what the second pass reads at row or column -1 under
    // an in-memory border is then a result of the first pass.
    const Image<const T> between = {rest.image.row(region.top) + region.left * channels, rest.image.step};
    FlatPass<Second, channels, T>(between, call.roiSize, second, call.pBorderValue, secondMask, call.pBuffer)
        .run(output);
}

template <int channels, class T, class Spec>
void gradient(const FlatCall<T, Spec>& call, BorderType border, const MorphologyBorderSpec& dilationMask,
              const MorphologyBorderSpec& erosionMask, bool keepNegative) {
    const NoTraps scope;
    const Rest<T> rest(call.pBuffer, call.roiSize, channels, dilationMask);
    // Both passes read the source, so the erosion goes to the work buffer and dst isn't written
    // before the second pass. There it is the subtrahend: extremes 10 and 3 give 7.
    FlatPass<Erosion, channels, T>(call.src(), call.roiSize, border, call.pBorderValue, erosionMask, call.pBuffer)
        .run({rest.image});
    FlatPass<Dilation, channels, T>(call.src(), call.roiSize, border, call.pBorderValue, dilationMask, call.pBuffer)
        .run({call.dst(), {rest.image.data, rest.image.step}, rest.row, false, keepNegative});
}

// The classic generation.

const MorphologyBorderSpec& specOf(const void* pass) { return *static_cast<const MorphologyBorderSpec*>(pass); }

template <class First, class Second, int channels, bool hat, class T>
Status run(const FlatCall<T, MorphAdvSpec>& call) {
    if (Status status = checkClassic<channels>(call, 0xFFF, allKinds)) return status;
    // The image between the passes has no pixels beside the region, so a second pass with
    // BorderInMemory would read outside of it; the neutral value stands there instead. Other
    // borders keep the low four bits, where FlatPass looks for the kind.
    const BorderType second = call.border == BorderInMemory ? BorderType{BorderNeutral} : call.border & 0xF;
    const MorphologyBorderSpec& secondMask = specOf(call.pSpec->secondPass);
    // The last argument matters where a difference falls below zero, such as 5 - 7: signed
    // integers keep the -2, floats become 0, and unsigned values end at 0 either way.
    openOrClose<First, Second, channels, hat>(call, FirstRegion(call.roiSize, second, secondMask),
                                              classicBorder<First, channels, T>(call.border), second,
                                              specOf(call.pSpec->mask), secondMask, std::is_integral_v<T>);
    return StatusOk;
}

template <int channels, class T>
Status runGradient(const FlatCall<T, MorphAdvSpec>& call) {
    if (Status status = firstOf({checkClassic<channels>(call, 0xFF, {BorderReplicate, BorderMirror, BorderConstant}),
                                 checkInPlace<Dilation>(call)})) {
        return status;
    }
    const MorphologyBorderSpec& mask = specOf(call.pSpec->mask);
    gradient<channels>(call, call.border, mask, mask, std::is_integral_v<T>);
    return StatusOk;
}

// The _L generation.

const MorphologyBorderSpec& specOfL(const void* pass) { return *static_cast<const ErodeDilateSpecL*>(pass)->general; }

Status belowLimit(ImageSize size) {
    return failIf(size.width == INT32_MAX || size.height == INT32_MAX, StatusSizeAboveLimit);
}

template <class First, class Second, int channels, bool hat, class T>
Status run(const FlatCall<T, MorphSpecL>& call) {
    const TwoPassBorder border(call.border);
    // The whole list is evaluated before firstOf chooses, so no check may count on an earlier one
    // having passed. The order decides which failure is reported: a hat tests the size limit ahead
    // of the pointers, the others test it last.
    if (Status status = firstOf({hat ? belowLimit(call.roiSize) : StatusOk, checkPointers(call), checkValue(call),
                                 checkSizes<channels>(call), border.status, belowLimit(call.roiSize)})) {
        return status;
    }
    const BorderType second = border.kind | border.inMemory;
    const MorphologyBorderSpec& secondMask = specOfL(call.pSpec->secondPass);
    const FirstRegion region(call.roiSize, second, secondMask);
    // These need the enlarged region, which depends on the spec's second mask, so they can't join
    // the list above that tests the pointers.
    if (Status status =
            firstOf({holdRow<T>(region.width * channels, call.srcStep),
                     checkLimits<First, channels, T>(region.width, region.height, call.srcStep),
                     checkLimits<Second, channels, T>(call.roiSize.width, call.roiSize.height, call.dstStep)})) {
        return status;
    }
    openOrClose<First, Second, channels, hat>(call, region, second | border.firstPassOnly, second,
                                              specOfL(call.pSpec->mask), secondMask, call.pSpec->keepNegative);
    return StatusOk;
}

template <int channels, class T>
Status runGradient(const FlatCall<T, MorphSpecL>& call) {
    const TwoPassBorder border(call.border);
    const BorderType passed = call.border & 0xFF;
    constexpr bool isFloat = std::is_floating_point_v<T>;
    if (Status status = firstOf({belowLimit(call.roiSize), checkPointers(call), isFloat ? StatusOk : checkValue(call),
                                 isFloat && channels > 1 ? border.status : StatusOk, checkSizes<channels>(call),
                                 border.status, checkL<Dilation, channels>(call, passed)})) {
        return status;
    }
    // Unlike the classic gradient, this one has a separate mask for the erosion, and floats keep
    // negative differences.
    gradient<channels>(call, passed, specOfL(call.pSpec->mask), specOfL(call.pSpec->secondPass), true);
    return StatusOk;
}

}  // namespace

// The spec type in the FlatCall selects the overload of run or runGradient. The function comes
// last, as __VA_ARGS__, because the commas between its template arguments would split a macro
// argument.
#define DEFINE_BOTH(name, suffix, T, Value, ...)                                       \
    DEFINE_FLAT(vemiMorph##name##Border_##suffix, T, Value, MorphAdvSpec, __VA_ARGS__) \
    DEFINE_FLAT(vemiMorph##name##_##suffix##_L, T, const T*, MorphSpecL, __VA_ARGS__)
#define DEFINE(suffix, T, channels, Value)                                          \
    DEFINE_BOTH(Open, suffix, T, Value, run<Erosion, Dilation, channels, false>)    \
    DEFINE_BOTH(Close, suffix, T, Value, run<Dilation, Erosion, channels, false>)   \
    DEFINE_BOTH(Tophat, suffix, T, Value, run<Erosion, Dilation, channels, true>)   \
    DEFINE_BOTH(Blackhat, suffix, T, Value, run<Dilation, Erosion, channels, true>) \
    DEFINE_BOTH(Gradient, suffix, T, Value, runGradient<channels>)
FOR_EACH_MORPHOLOGY_TYPE(DEFINE)
