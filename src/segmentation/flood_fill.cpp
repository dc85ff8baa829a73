/*
 * Fills the connected region around a seed with a new value and reports its area, value and
 * bounding rectangle. What joins is a pixel equal to the seed, one within fixed bounds around the
 * seed, or one that differs little from its neighbour in the region. Each kind checks its
 * arguments, builds a criterion and hands it to grow in a field. Where painted pixels fail the
 * criterion, the paint itself shows what is taken; otherwise marks in the caller's buffer do.
 */
#include <cmath>
#include <cstring>
#include <limits>
#include <type_traits>

#include "segmentation/buffer_size.h"
#include "segmentation/grow.h"

namespace {

template <int channels, class T>
Status check(Image<T> image, ImageSize size, ImagePoint seed, auto*... pointers) {
    // Compares coordinates only and reads nothing from the image, so it can come before the
    // pointers are tested.
    const bool inside = seed.x >= 0 && seed.x < size.width && seed.y >= 0 && seed.y < size.height;
    return firstOf({nonNull(image.data, pointers...), positive(size),
                    holdRow<T>(int64_t{channels} * size.width, image.step), wholeElements<T>(image.step),
                    failIf(!inside, StatusOutOfRange)});
}

// The region's right and bottom are its last column and row, hence the + 1: columns 3 to 7 make a
// width of 5.
template <int channels, class T>
Status report(const Region& region, const T* value, FloodFillRegion* pRegion) {
    *pRegion = {static_cast<double>(region.area),
                {},
                {region.left, region.top, region.right - region.left + 1, region.bottom - region.top + 1}};
    std::copy_n(value, channels, pRegion->value);
    return StatusOk;
}

// Splits the buffer: one mark for each pixel comes first, without padding between rows, and the
// runs that wait in grow follow. The marks must be cleared on every call, since zero is what the
// field takes for a free pixel.
template <bool diagonals, int channels, class T, class Criterion>
Region fillMarked(Image<T> image, ImageSize size, ImagePoint seed, const T* value, const Criterion& criterion,
                  uint8_t* pBuffer) {
    // Widened before the product, which might not fit an int.
    const size_t pixels = static_cast<size_t>(size.width) * size.height;
    memset(pBuffer, 0, pixels);
    const MarkedField<T, channels, Criterion> field = {image, value, criterion, {pBuffer, size.width}};
    return grow<diagonals>(field, size, seed, pBuffer + pixels);
}

template <class T>
const T* pixelAt(Image<T> image, ImagePoint point, int channels) {
    return image.row(point.y) + ptrdiff_t{channels} * point.x;
}

template <bool diagonals, int channels, class T>
Status fillEqual(Image<T> image, ImageSize size, ImagePoint seed, const T* value, FloodFillRegion* pRegion,
                 uint8_t* pBuffer) {
    if (Status status = check<channels>(image, size, seed, value, pRegion, pBuffer)) return status;
    const T* const start = pixelAt(image, seed, channels);
    // Leaves *pRegion as it was. Going on would also break the rule of PaintedField: painted
    // pixels would still equal the seed's old value and be taken again without end.
    if (std::equal(start, start + channels, value)) return StatusOk;
    Within<T, channels> within;
    // Copies are needed because the seed's pixel is itself painted while the region still grows.
    // With both bounds the same, the range test becomes a test for equality.
    std::copy_n(start, channels, within.lower);
    std::copy_n(start, channels, within.upper);
    const PaintedField<T, channels> field = {image, value, within};
    return report<channels>(grow<diagonals>(field, size, seed, pBuffer), value, pRegion);
}

template <bool diagonals, int channels, class T>
Status fillRange(Image<T> image, ImageSize size, ImagePoint seed, const T* value, const T* lowerDiff,
                 const T* upperDiff, FloodFillRegion* pRegion, uint8_t* pBuffer) {
    if (Status status = check<channels>(image, size, seed, value, lowerDiff, upperDiff, pRegion, pBuffer)) {
        return status;
    }
    const T* const start = pixelAt(image, seed, channels);
    // Only this one of the range fills takes it for nothing to do.
    if (diagonals && channels == 1 && std::is_same_v<T, uint8_t> && *value == *start) return StatusOk;
    Within<T, channels> within;
    for (int c = 0; c < channels; ++c) {
        // The sums are formed in int and then cut to the type's range. For uint8_t, a start of 250
        // with an upper difference of 10 gives 255 instead of wrapping to 4, and a start of 5 with
        // a lower one of 10 gives 0. The lower limit of 0 suits unsigned types only.
        if constexpr (std::is_integral_v<T>) {
            within.lower[c] = std::max(start[c] - lowerDiff[c], 0);
            within.upper[c] = std::min<int>(start[c] + upperDiff[c], std::numeric_limits<T>::max());
        } else {
            within.lower[c] = start[c] - lowerDiff[c];
            within.upper[c] = start[c] + upperDiff[c];
        }
    }
    // If the new value lies within the bounds, a painted pixel would still pass and join again, so
    // marks have to record what is taken. Otherwise painting at once is enough and the marks are
    // spared. The first argument is null because Within ignores the neighbour.
    const Region region = within(nullptr, value)
                              ? fillMarked<diagonals, channels>(image, size, seed, value, within, pBuffer)
                              : grow<diagonals>(PaintedField<T, channels>{image, value, within}, size, seed, pBuffer);
    return report<channels>(region, value, pRegion);
}

// A step from one pixel to the next may go down and up by at most so much in each channel.
template <class T, int channels>
struct SmallStep {
    using Integer = std::conditional_t<sizeof(T) == 1, uint16_t, uint32_t>;  // wraps, but tells all steps apart
    using Number = std::conditional_t<std::is_integral_v<T>, Integer, float>;
    // Turn the two limits of a step into a single comparison for each channel: the step is shifted
    // first, then held against the reach.
    Number shift[channels], reach[channels];

    SmallStep(const T* lowerDiff, const T* upperDiff) {
        for (int c = 0; c < channels; ++c) {
            if constexpr (std::is_integral_v<T>) {
                // A step below the lower limit wraps to a large number and fails. For uint8_t with
                // differences 5 down and 10 up, the reach is 15: from 100, a pixel of 95 gives 0
                // and 110 gives 15, which pass, while 94 gives 65535.
                shift[c] = lowerDiff[c];
                reach[c] = lowerDiff[c] + upperDiff[c];
            } else {
                // Centres the allowed interval on zero, so that the absolute value can be tested.
                // With 1 down and 3 up, shift is -1 and reach 2: steps of -1 and 3 both come to 2
                // and pass, a step of 4 comes to 3 and fails.
                shift[c] = (lowerDiff[c] - upperDiff[c]) * 0.5f;
                reach[c] = (lowerDiff[c] + upperDiff[c]) * 0.5f;
            }
        }
    }

    // The order of the arguments matters: `from` is the pixel in the region and `to` the
    // candidate, and the limits down and up may differ. All channels are tested without an early
    // exit, to keep the test free of branches for grow's block loop.
    bool operator()(const T* from, const T* to) const {
        bool all = true;
        for (int c = 0; c < channels; ++c) {
            const Number step = to[c] + shift[c] - from[c];
            if constexpr (std::is_integral_v<T>) {
                all &= step <= reach[c];
            } else {
                all &= std::fabs(step) <= reach[c];
            }
        }
        return all;
    }
};

template <bool diagonals, int channels, class T>
Status fillGradient(Image<T> image, ImageSize size, ImagePoint seed, const T* value, const T* lowerDiff,
                    const T* upperDiff, FloodFillRegion* pRegion, uint8_t* pBuffer) {
    if (Status status = check<channels>(image, size, seed, value, lowerDiff, upperDiff, pRegion, pBuffer)) {
        return status;
    }
    for (int c = 0; c < channels; ++c) {
        // Matters for float alone, as the integer types used here are unsigned.
        if (lowerDiff[c] < 0 || upperDiff[c] < 0) return StatusOutOfRange;
    }
    const SmallStep<T, channels> step(lowerDiff, upperDiff);
    // Marks are needed whatever the new value is, because steps are measured between old values.
    // MarkedField paints a run only after its neighbours have been examined.
    return report<channels>(fillMarked<diagonals, channels>(image, size, seed, value, step, pBuffer), value, pRegion);
}

}  // namespace

// A single channel takes its new value by value. Its address serves as the one-element array that
// the templates expect, and stays valid for the whole call.
#define FILL(name, diagonals, type, T)                                                                        \
    VEMCV_STATUS vemiFloodFill_##name##_##type##_C1IR(T* pSrcDst, int32_t srcDstStep, ImageSize roiSize,      \
                                                      ImagePoint seed, T newVal, FloodFillRegion* pRegion,    \
                                                      uint8_t* pBuffer) {                                     \
        return fillEqual<diagonals, 1>(Image{pSrcDst, srcDstStep}, roiSize, seed, &newVal, pRegion, pBuffer); \
    }
#define FILL_C3(name, diagonals, type, T)                                                                          \
    VEMCV_STATUS vemiFloodFill_##name##_##type##_C3IR(T* pSrcDst, int32_t srcDstStep, ImageSize roiSize,           \
                                                      ImagePoint seed, const T* pNewVal, FloodFillRegion* pRegion, \
                                                      uint8_t* pBuffer) {                                          \
        return fillEqual<diagonals, 3>(Image{pSrcDst, srcDstStep}, roiSize, seed, pNewVal, pRegion, pBuffer);      \
    }
// Defines the entries for one and for three channels together; `function` is the template to call,
// fillRange or fillGradient.
#define FILL_BY_DIFFERENCE(name, function, diagonals, type, T)                                                     \
    VEMCV_STATUS vemiFloodFill_##name##_##type##_C1IR(T* pSrcDst, int32_t srcDstStep, ImageSize roiSize,           \
                                                      ImagePoint seed, T newVal, T lowerDiff, T upperDiff,         \
                                                      FloodFillRegion* pRegion, uint8_t* pBuffer) {                \
        return function<diagonals, 1>(Image{pSrcDst, srcDstStep}, roiSize, seed, &newVal, &lowerDiff, &upperDiff,  \
                                      pRegion, pBuffer);                                                           \
    }                                                                                                              \
    VEMCV_STATUS vemiFloodFill_##name##_##type##_C3IR(                                                             \
        T* pSrcDst, int32_t srcDstStep, ImageSize roiSize, ImagePoint seed, const T* pNewVal, const T* pLowerDiff, \
        const T* pUpperDiff, FloodFillRegion* pRegion, uint8_t* pBuffer) {                                         \
        return function<diagonals, 3>(Image{pSrcDst, srcDstStep}, roiSize, seed, pNewVal, pLowerDiff, pUpperDiff,  \
                                      pRegion, pBuffer);                                                           \
    }
#define ALL_FILLS(type, T)                                     \
    FILL(4Con, false, type, T)                                 \
    FILL(8Con, true, type, T)                                  \
    FILL_C3(4Con, false, type, T)                              \
    FILL_C3(8Con, true, type, T)                               \
    FILL_BY_DIFFERENCE(Range4Con, fillRange, false, type, T)   \
    FILL_BY_DIFFERENCE(Range8Con, fillRange, true, type, T)    \
    FILL_BY_DIFFERENCE(Grad4Con, fillGradient, false, type, T) \
    FILL_BY_DIFFERENCE(Grad8Con, fillGradient, true, type, T)

// These three types get every kind of fill. int32_t gets only the fills by equality, for one
// channel.
ALL_FILLS(8u, uint8_t)
ALL_FILLS(16u, uint16_t)
ALL_FILLS(32f, float)
FILL(4Con, false, 32s, int32_t)
FILL(8Con, true, 32s, int32_t)

VEMCV_STATUS vemiFloodFillGetSize(ImageSize roiSize, int32_t* pBufferSize) {
    // Enough for fixed bounds: the marks take a byte a pixel, and runs of eight bytes, at most one
    // for every other pixel of a row, about four more. An image of 10 by 10 needs 632 bytes.
    return reportBufferSize(roiSize, pBufferSize,
                            [](int64_t width, int64_t height) { return 6 * width * height + 32; });
}

// Here neighbouring pixels may each be a run of their own, since a step between them can be too
// large, so there must be room for eight bytes a pixel besides the marks. An image of 10 by 10
// gives 144 + 1600 + 64 = 1808 bytes.
VEMCV_STATUS vemiFloodFillGetSize_Grad(ImageSize roiSize, int32_t* pBufferSize) {
    return reportBufferSize(roiSize, pBufferSize, [](int64_t width, int64_t height) {
        return (width + 2) * (height + 2) + 16 * width * height + 64;
    });
}
