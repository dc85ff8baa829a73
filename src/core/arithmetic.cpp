// Absolute differences, and accumulation into float images.
#include <algorithm>
#include <cmath>

#include "core/operand.h"

namespace {

// Takes the smaller value from the larger, so that unsigned types do not wrap: 3 and 250 give 247
// in either order, where 3 - 250 would end as 9 in 8 bits.
template <class T>
T absoluteDifference(T a, T b) {
    return std::max(a, b) - std::min(b, a);  // in this order both become single instructions
}
// Clearing the sign keeps the difference as the caller's rounding mode made it.
template <>
float absoluteDifference(float a, float b) {
    return std::fabs(a - b);
}

template <class T>
Status absDiff(Image<const T> a, Image<const T> b, Image<T> dst, ImageSize size, int channels = 1) {
    // Channels do not influence each other, so a row counts as width * channels single values. The
    // product is taken in 64 bits because the width is still unchecked: 1,000,000,000 pixels of
    // three channels exceed 32.
    const int64_t values = int64_t{size.width} * channels;
    if (Status status =
            firstOf({nonNull(a.data, b.data, dst.data), positive(size), holdRow<T>(values, a.step, b.step, dst.step),
                     wholeElements<T>(a.step, b.step, dst.step)})) {
        return status;
    }
    // The cast loses nothing, as holdRow has shown that a row fits its step, and the exported
    // functions take steps as int32_t. dst may be a or b itself but must not overlap them shifted:
    // map tells the compiler that iterations are independent.
    map({static_cast<int32_t>(values), size.height}, absoluteDifference<T>, dst, a, b);
    return StatusOk;
}

// value arrives as a T. The exported integer functions clamp their int32_t first, so with 8-bit
// images 300 counts as 255 and does not wrap to 44.
template <class T>
Status absDiffC(Image<const T> src, Image<T> dst, ImageSize size, T value) {
    if (Status status = firstOf({nonNull(src.data, dst.data), positive(size),
                                 holdRow<T>(size.width, src.step, dst.step), wholeElements<T>(src.step, dst.step)})) {
        return status;
    }
    map(
        size, [=](T x) { return absoluteDifference(x, value); }, dst, src);
    return StatusOk;
}

// sum = update(sum, a, b) where the mask, if there is one, is set. Functions of one source pass it as a and b.
template <class T>
Status accumulate(auto update, ImageSize size, Image<float> sum, Image<const T> a, Image<const T> b, auto... mask) {
    // Used twice below, which fixes the status when several steps are bad. With an odd 16-bit
    // source step and too short a step for sum, the call returns StatusMisalignedStep; a float
    // source whose step is no multiple of 4 gives StatusBadStep there, as the lengths of all steps
    // come first.
    const Status wholeSources = wholeElements<T>(a.step, b.step);
    // Without a mask the packs are empty, and a check over no steps yields StatusOk, so one list
    // serves both kinds of function.
    if (Status status = firstOf({nonNull(a.data, b.data, sum.data, mask.data...), positive(size),
                                 holdRow<T>(size.width, a.step, b.step),
                                 std::is_integral_v<T> ? wholeSources : StatusOk,  // float images are tested together
                                 holdRow<uint8_t>(size.width, mask.step...), holdRow<float>(size.width, sum.step),
                                 wholeSources, wholeElements<float>(sum.step)})) {
        return status;
    }
    // sum is both destination and first source, so each old value is read before its place is
    // written. Unselected pixels are stored too, with their old value; no other thread may change
    // them meanwhile.
    map(
        size,
        [=](float old, T x, T y, auto... selected) {
            const float updated = update(old, static_cast<float>(x), static_cast<float>(y));
            // Any nonzero mask byte selects the pixel. With no mask the fold over nothing is true,
            // and every pixel is updated.
            return (selected && ...) ? updated : old;
        },
        sum, sum, a, b, mask...);
    return StatusOk;
}

constexpr auto add = [](float sum, float a, float) { return sum + a; };
// Squares come from this as well: the macros then pass the one source as both a and b.
constexpr auto addProduct = [](float sum, float a, float b) { return sum + a * b; };
// Moves the mean towards a by the share alpha: mean 10, a 20 and alpha 0.25 give 12.5. Where a
// equals a finite mean, any finite alpha leaves it exactly as it was.
auto weighted(float alpha) {
    return [alpha](float mean, float a, float) { return (a - mean) * alpha + mean; };
}

}  // namespace

#define ABS_DIFF(name, T, channels)                                                                                 \
    VEMCV_STATUS name(const T* pSrc1, int32_t src1Step, const T* pSrc2, int32_t src2Step, T* pDst, int32_t dstStep, \
                      ImageSize roiSize) {                                                                          \
        return absDiff<T>({pSrc1, src1Step}, {pSrc2, src2Step}, {pDst, dstStep}, roiSize, channels);                \
    }
ABS_DIFF(vemiAbsDiff_8u_C1R, uint8_t, 1)
ABS_DIFF(vemiAbsDiff_8u_C3R, uint8_t, 3)
ABS_DIFF(vemiAbsDiff_16u_C1R, uint16_t, 1)
ABS_DIFF(vemiAbsDiff_32f_C1R, float, 1)

#define ABS_DIFF_C(name, T, Value, clamped)                                                                       \
    VEMCV_STATUS name(const T* pSrc, int32_t srcStep, T* pDst, int32_t dstStep, ImageSize roiSize, Value value) { \
        return absDiffC<T>({pSrc, srcStep}, {pDst, dstStep}, roiSize, static_cast<T>(clamped));                   \
    }
ABS_DIFF_C(vemiAbsDiffC_8u_C1R, uint8_t, int32_t, std::clamp(value, 0, 255))
ABS_DIFF_C(vemiAbsDiffC_16u_C1R, uint16_t, int32_t, std::clamp(value, 0, 65535))
ABS_DIFF_C(vemiAbsDiffC_32f_C1R, float, float, value)

#define ONE_SOURCE(T) const T *pSrc1, int32_t src1Step
#define TWO_SOURCES(T) ONE_SOURCE(T), const T *pSrc2, int32_t src2Step
#define UNMASKED(name, T, SOURCES, second, update, ...)                                 \
    VEMCV_STATUS name##_C1IR(SOURCES(T), float* pSrcDst, int32_t srcDstStep,            \
                             ImageSize roiSize __VA_OPT__(, ) __VA_ARGS__) {            \
        return accumulate<T>(update, roiSize, {pSrcDst, srcDstStep}, {pSrc1, src1Step}, \
                             {pSrc##second, src##second##Step});                        \
    }
#define MASKED(name, T, SOURCES, second, update, ...)                                                                 \
    VEMCV_STATUS name##_C1IMR(SOURCES(T), const uint8_t* pMask, int32_t maskStep, float* pSrcDst, int32_t srcDstStep, \
                              ImageSize roiSize __VA_OPT__(, ) __VA_ARGS__) {                                         \
        return accumulate<T>(update, roiSize, {pSrcDst, srcDstStep}, {pSrc1, src1Step},                               \
                             {pSrc##second, src##second##Step}, Image<const uint8_t>{pMask, maskStep});               \
    }
#define BOTH(...) UNMASKED(__VA_ARGS__) MASKED(__VA_ARGS__)
#define ACCUMULATE(types, T)                                    \
    MASKED(vemiAdd_##types, T, ONE_SOURCE, 1, add)              \
    BOTH(vemiAddSquare_##types, T, ONE_SOURCE, 1, addProduct)   \
    BOTH(vemiAddProduct_##types, T, TWO_SOURCES, 2, addProduct) \
    BOTH(vemiAddWeighted_##types, T, ONE_SOURCE, 1, weighted(alpha), float alpha)

ACCUMULATE(8u32f, uint8_t)
ACCUMULATE(16u32f, uint16_t)
ACCUMULATE(32f, float)
UNMASKED(vemiAdd_8u32f, uint8_t, ONE_SOURCE, 1, add)
UNMASKED(vemiAdd_16u32f, uint16_t, ONE_SOURCE, 1, add)

VEMCV_STATUS vemiAddWeighted_32f_C1R(const float* pSrc1, int32_t src1Step, const float* pSrc2, int32_t src2Step,
                                     float* pDst, int32_t dstStep, ImageSize roiSize, float alpha) {
    if (Status status = firstOf({nonNull(pSrc1, pSrc2, pDst), positive(roiSize),
                                 holdRow<float>(roiSize.width, src1Step, src2Step, dstStep),
                                 wholeElements<float>(src1Step, src2Step, dstStep)})) {
        return status;
    }
    // map hands over the values in the order of its sources, pSrc1 and then pSrc2, while the
    // update wants the mean first. So pSrc2 is the old mean and pSrc1 the new value; the second a
    // only fills the parameter that weighted ignores.
    const auto blend = [update = weighted(alpha)](float a, float mean) { return update(mean, a, a); };
    map(roiSize, blend, Image{pDst, dstStep}, Image{pSrc1, src1Step}, Image{pSrc2, src2Step});
    return StatusOk;
}
