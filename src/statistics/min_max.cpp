// The least and the greatest selected pixel and where each occurs first.
#include <emmintrin.h>

#include "statistics/selection.h"

namespace {

template <int channels, class T>
struct Pixels {
    Image<const T> src;  // at the channel of interest
    Mask mask;
    ImageSize size;

    T value(ImagePoint at) const { return src.row(at.y)[at.x * channels]; }
    bool selected(ImagePoint at) const { return !mask.data || *mask.at(at.x, at.y); }

    // Scans row by row, so the hit is the first in reading order. If there is none, `at` ends up
    // below the last row and must not be read.
    bool findSelected(ImagePoint& at) const {
        for (at = {0, 0}; at.y < size.height; at = {0, at.y + 1}) {
            for (; at.x < size.width; ++at.x) {
                if (selected(at)) return true;
            }
        }
        return false;
    }
};

template <class T>
struct Extreme {
    using Vector = Lanes<T>;
    T value;
    ImagePoint at;  // the first pixel, or the start of the piece of a row that holds it

    // Subtracting a zero vector spreads the value over all lanes.
    Vector lanes() const { return value - Vector{}; }

    // The best of all pixels up to the end of a piece: each lane is at least as good as the value.
    void take(Vector best, ImagePoint piece, auto better) {
        // A NaN taken from the first pixel stays. If no lane differs, the piece only equals the
        // value, and the earlier place is kept; this is what makes the reported place the first
        // one.
        if (value != value || _mm_movemask_epi8((__m128i)(best != lanes())) == 0) return;
        at = piece;
        // The lanes may have improved by different amounts, so the best of them is picked here.
        for (size_t i = 0; i < sizeof best / sizeof value; ++i) value = better(value, T{best[i]});
    }

    void locate(const auto& pixels) {
        // NaN equals nothing, so the search below would not end; its place is already exact.
        if (value != value) return;
        while (!pixels.selected(at) || pixels.value(at) != value) ++at.x;
    }
};

// A NaN counts only as the first selected pixel.
template <int channels, class T>
Status minMax(Image<const T> src, Mask mask, ImageSize size, int32_t coi, float* pMinVal, float* pMaxVal,
              ImagePoint* pMinIndex, ImagePoint* pMaxIndex) {
    if (Status status =
            firstOf({nonNull(src.data), checkRegion<T>(First::MaskStep, size, channels, coi, mask, src.step)})) {
        return status;
    }
    const Pixels<channels, T> pixels = {{src.data + coi - 1, src.step}, mask, size};
    Extreme<T> least = {}, greatest = {};
    ImagePoint first;
    // The search starts from a real pixel, so no artificial limit is needed that could show up in
    // the result.
    const bool found = pixels.findSelected(first);
    if (found) {
        const T value = pixels.value(first);
        least = greatest = {value, first};
        // The pieces decide which of two zeros with different signs is the extreme.
        constexpr Pieces ofFloats = {copiedLength, 15};
        // Pixels can be used in place only if they lie side by side and none has to be replaced.
        const Pieces ofIntegers = mask.data || channels > 1 ? copied : direct;
        forPieces(
            {size.width, size.height - first.y}, std::is_same_v<T, float> ? ofFloats : ofIntegers,
            [&](int x, int y, int count) {
                // The rows above the first selected pixel are skipped, so y counts from there:
                // with first.y = 3, y = 0 means row 3.
                y += first.y;
                alignas(16) T room[copiedLength];
                // Pixels that are not selected are replaced by the first selected value, which can
                // never beat an extreme that started from it.
                const T* values = select<channels>(mask.at(x, y), count, value, room, std::identity(),
                                                   pixels.src.row(y) + x * channels);
                auto low = least.lanes(), high = greatest.lanes();
                for (int i = 0; i < count; i += sizeof low / sizeof value) {
                    const auto next = load<Lanes<T>>(values + i);
                    // A comparison with NaN is false, so a NaN pixel leaves the lane as it was,
                    // and lanes that started as NaN stay so.
                    low = next < low ? next : low;
                    high = next > high ? next : high;
                }
                // Taking the result after each piece ties an improvement to the start of its
                // piece, which is all that locate needs.
                least.take(low, {x, y}, [](T a, T b) { return std::min(a, b); });
                greatest.take(high, {x, y}, [](T a, T b) { return std::max(a, b); });
            },
            [] {});
        // Until now only the piece is known. The walk to the right ends within it, because the
        // value came from one of its selected pixels; the mask is checked again since an
        // unselected pixel may have the same value.
        least.locate(pixels);
        greatest.locate(pixels);
    }
    // Without a mask, who asks for one value alone gets only the place that belongs to it.
    if (!mask.data && !pMaxVal) pMaxIndex = nullptr;
    // If neither value is asked for, the place of the least one is still given.
    if (!mask.data && !pMinVal && pMaxVal) pMinIndex = nullptr;
    // All integer inputs here have at most 16 bits, so float holds them exactly.
    if (pMinVal) *pMinVal = least.value;
    if (pMaxVal) *pMaxVal = greatest.value;
    if (pMinIndex) *pMinIndex = least.at;
    if (pMaxIndex) *pMaxIndex = greatest.at;
    // With an empty mask the outputs are still written, as value 0 and place (0, 0), before this
    // status is returned.
    return found ? StatusOk : StatusEmptyMask;
}

}  // namespace

#define RESULTS float *pMinVal, float *pMaxVal, ImagePoint *pMinIndex, ImagePoint *pMaxIndex
// The masked functions refuse a null mask here, because minMax would treat it as no mask and
// search the whole image.
#define MIN_MAX(type, T)                                                                                               \
    VEMCV_STATUS vemiMinMaxIndx_##type##_C1R(const T* pSrc, int32_t srcStep, ImageSize roiSize, RESULTS) {             \
        return minMax<1, T>({pSrc, srcStep}, {}, roiSize, 1, pMinVal, pMaxVal, pMinIndex, pMaxIndex);                  \
    }                                                                                                                  \
    VEMCV_STATUS vemiMinMaxIndx_##type##_C3CR(const T* pSrc, int32_t srcStep, ImageSize roiSize, int32_t coi,          \
                                              RESULTS) {                                                               \
        return minMax<3, T>({pSrc, srcStep}, {}, roiSize, coi, pMinVal, pMaxVal, pMinIndex, pMaxIndex);                \
    }                                                                                                                  \
    VEMCV_STATUS vemiMinMaxIndx_##type##_C1MR(const T* pSrc, int32_t srcStep, const uint8_t* pMask, int32_t maskStep,  \
                                              ImageSize roiSize, RESULTS) {                                            \
        if (Status status = nonNull(pSrc, pMask)) return status;                                                       \
        return minMax<1, T>({pSrc, srcStep}, {{pMask, maskStep}}, roiSize, 1, pMinVal, pMaxVal, pMinIndex, pMaxIndex); \
    }                                                                                                                  \
    VEMCV_STATUS vemiMinMaxIndx_##type##_C3CMR(const T* pSrc, int32_t srcStep, const uint8_t* pMask, int32_t maskStep, \
                                               ImageSize roiSize, int32_t coi, RESULTS) {                              \
        if (Status status = nonNull(pSrc, pMask)) return status;                                                       \
        return minMax<3, T>({pSrc, srcStep}, {{pMask, maskStep}}, roiSize, coi, pMinVal, pMaxVal, pMinIndex,           \
                            pMaxIndex);                                                                                \
    }

MIN_MAX(8u, uint8_t)
MIN_MAX(16u, uint16_t)
MIN_MAX(32f, float)
