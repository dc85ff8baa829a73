// Tells which windows of an image pass one stage of a Haar cascade.
#include <algorithm>
#include <bit>

#include "core/lanes.h"
#include "core/operand.h"
#include "statistics/haar_classifier.h"

namespace {

// What the pixels of a rectangle add to the sum of its feature, in one window or in four neighbouring ones, which cost
// little more. Integer sums may wrap around.
float weigh(float pixels, float weight) { return pixels * weight; }
// Differences of unsigned entries wrap, so they are read as signed before they become a float:
// 0xFFFFFFFF counts as -1, not as 4294967295.
float weigh(uint32_t pixels, float weight) { return static_cast<float>(static_cast<int32_t>(pixels)) * weight; }
// The product of two 32-bit values fits 64 bits. It is returned unsigned so that adding up many of
// them wraps instead of being undefined.
uint64_t weigh(uint32_t pixels, int32_t weight) { return int64_t{static_cast<int32_t>(pixels)} * weight; }
Lanes<float> weigh(Lanes<float> pixels, float weight) { return pixels * weight; }
Lanes<float> weigh(Lanes<uint32_t> pixels, float weight) {
    // The cast to signed lanes keeps the bits, and only __builtin_convertvector changes the values
    // into floats. Both are needed for negative sums to survive.
    return __builtin_convertvector((Lanes<int32_t>)pixels, Lanes<float>) * weight;
}

// Finds the entries at the corners of one rectangle after another, for the window at (x, y).
template <class Entry>
struct UprightCorners {
    // Each window gets a new object, which therefore starts at the head of the offset table.
    const Entry* window;
    const int32_t* offset;  // the offsets of all corners, worked out once for all windows

    UprightCorners(Image<const Entry> image, const int32_t* offsets, int x, int y)
        : window(image.row(y) + x), offset(offsets) {}
    void enter(const auto&) {}
    // Ignores the corner it is asked for and hands out the next entry of the table. This works
    // only while passes asks for corners in the order in which storeOffsets wrote them, and skips
    // none.
    const Entry* next(HaarCorner) { return window + *offset++; }
};

template <class Entry>
struct MixedCorners {
    // Points to an array of the caller, which must outlive this object. The tilt bit of a feature
    // is the index into it.
    const Image<const Entry>* images;  // upright and tilted
    int x, y;
    Image<const Entry> window{};

    void enter(const auto& feature) {
        const int tilted = feature.indexAndTilt & 1;  // such windows begin one row and one column further
        window = {images[tilted].row(y + tilted) + x + tilted, images[tilted].step};
    }
    // Works out the address from the corner itself, so unlike UprightCorners it needs no table and
    // no fixed order of calls.
    const Entry* next(HaarCorner corner) const { return window.row(corner.y) + corner.x; }
};

// Cuts off the unselected windows at the end of a row, so that the last one left is selected, or
// none is left. For the mask 0 1 0 0 0 0 0 the end goes from 7 to 3 by the group of four, then to
// 2.
int endOfSelection(const uint8_t* selected, int end) {
    while (end >= 4 && load<uint32_t>(selected + end - 4) == 0) end -= 4;
    while (end > 0 && !selected[end - 1]) --end;
    return end;
}

template <class T>
struct Stage {
    const HaarHeader<T>& classifier;
    T threshold;
    int shift;  // of integer feature sums

    // V holds the entries of one window or of four.
    template <class V>
    auto passes(const T* norm, auto corners) const {
        using Sum = decltype(weigh(V{}, T{}));
        // The type that weigh returns decides between one window and four, and T between integer
        // and float arithmetic.
        constexpr bool four = std::is_same_v<Sum, Lanes<float>>, integers = std::is_integral_v<T>;
        const auto n = load<std::conditional_t<four, Sum, T>>(norm);
        // Integer totals are unsigned so that they wrap, and are read as signed again for the last
        // comparison.
        std::conditional_t<integers, uint32_t, Sum> total = {};
        const HaarFeature<T>* const end = classifier.features + classifier.featureCount;
        for (const HaarFeature<T>* feature = classifier.features; feature < end; ++feature) {
            corners.enter(*feature);
            Sum sum = {};
            for (int32_t i = 0; i < feature->rectCount; ++i) {
                const HaarRect<T>& rect = feature->rects[i];
                // The entries are running sums over the image, so four corners give the sum of a
                // rectangle. If they were 6, 2, 3 and 1 in the order read here, the pixels would
                // add up to 6 - 2 - 3 + 1 = 2.
                V pixels = load<V>(corners.next(rect.bottomRight));
                pixels -= load<V>(corners.next(rect.bottomLeft));
                pixels -= load<V>(corners.next(rect.topRight));
                pixels += load<V>(corners.next(rect.topLeft));
                sum += weigh(pixels, rect.weight);
            }
            const auto& values = feature->values;
            if constexpr (four) {
                // The comparison works lane by lane, so each window picks its own value. Adding a
                // scalar to Sum{} spreads it over all lanes.
                total += sum >= feature->threshold * n ? Sum{} + values[1] : Sum{} + values[0];
            } else if constexpr (integers) {
                // The shift scales the feature's sum, not the threshold: with a shift of 2 a sum
                // of 5 is compared as 20. The threshold is widened first so that its product with
                // the norm cannot overflow.
                total += values[static_cast<int64_t>(sum << shift) >= int64_t{feature->threshold} * n];
            } else {
                // The second value belongs to sums that reach the threshold. A NaN on either side
                // fails the comparison and picks the first.
                total += values[sum >= feature->threshold * n];
            }
        }
        if constexpr (integers)
            return static_cast<T>(total) >= threshold;
        else
            return total >= threshold;
    }

    // Clears the mask of the windows that fail and returns how many remain.
    template <class Entry>
    int32_t sift(Image<uint8_t> mask, Image<const T> norm, ImageSize size, auto cornersAt) const {
        int32_t positive = 0;
        for (int y = 0; y < size.height; ++y) {
            uint8_t* const selected = mask.row(y);
            const T* const norms = norm.row(y);
            // Since the last window before `end` is selected, unselected ones in a group that
            // begins with a selected one lie between selected ones.
            const int end = endOfSelection(selected, size.width);
            int x = 0;
            if constexpr (std::is_same_v<T, float>) {
                // Only between selected windows do the entries of unselected ones surely exist.
                while (x + 4 <= end) {
                    const uint32_t four = load<uint32_t>(selected + x);
                    if (four == 0) {
                        x += 4;
                        continue;
                    }
                    // Moves on to the first selected window of the group. Mask bytes 0 0 1 0 load
                    // as 0x00010000, whose 16 trailing zero bits make 2 windows. This counts on
                    // the first byte being the lowest.
                    x += std::countr_zero(four) / 8;
                    // After the move fewer than four windows may be left, and these go to the loop
                    // for single ones.
                    if (x + 4 > end) break;
                    const Lanes<int32_t> pass = passes<Lanes<Entry>>(norms + x, cornersAt(x, y));
                    // A lane is -1 for a pass and 0 for a failure, so the mask byte keeps its
                    // value or is cleared. Windows that were not selected stay 0 whatever their
                    // lane says.
                    for (int i = 0; i < 4; ++i) positive += (selected[x + i] &= pass[i]) != 0;
                    x += 4;
                }
            }
            // Takes what the groups of four left over, and whole rows for integer classifiers.
            for (; x < end; ++x) {
                if (selected[x] && !passes<Entry>(norms + x, cornersAt(x, y))) selected[x] = 0;
                positive += selected[x] != 0;
            }
        }
        return positive;
    }
};

// Turns corners into distances from a window's first entry: with 100 entries per row, the corner
// at x 3 and y 2 becomes 203. They hold for one row length only, so each call of apply writes them
// again.
template <class T>
void storeOffsets(const HaarHeader<T>& classifier, int entriesPerRow, int32_t* offset) {
    for (int32_t i = 0; i < classifier.featureCount; ++i) {
        const HaarFeature<T>& feature = classifier.features[i];
        for (const HaarRect<T>* rect = feature.rects; rect < feature.rects + feature.rectCount; ++rect) {
            // This order has to match the reads in passes.
            for (HaarCorner corner : {rect->bottomRight, rect->bottomLeft, rect->topRight, rect->topLeft}) {
                *offset++ = corner.y * entriesPerRow + corner.x;
            }
        }
    }
}

// `tilted` is one image or none.
template <class Entry, class T, class State>
Status apply(ImageSize size, Image<uint8_t> mask, Image<const T> norm, int32_t* pPositive, T threshold, State* state,
             int32_t scaleFactor, Image<const Entry> upright, auto... tilted) {
    constexpr bool mixed = sizeof...(tilted) > 0;
    // T stands for the entries too when steps are checked, since both take four bytes in all uses
    // below.
    if (Status status = firstOf(
            {nonNull(upright.data, norm.data, mask.data, tilted.data..., pPositive, state), positive(size),
             holdRow<T>(size.width, upright.step, tilted.step..., norm.step), holdRow<uint8_t>(size.width, mask.step),
             wholeElements<T>(upright.step, tilted.step..., norm.step), failIf(scaleFactor > 0, StatusBadArgument)})) {
        return status;
    }
    // The scale factor is at most 0 here and the shift must stay below 64, so -70 gives 63.
    // Limiting it before the change of sign also keeps the smallest int32_t from overflowing.
    const Stage<T> stage{*state, threshold, -std::max(scaleFactor, -63)};
    if constexpr (mixed) {
        const Image<const Entry> images[] = {upright, tilted...};
        *pPositive = stage.template sift<Entry>(mask, norm, size, [&](int x, int y) {
            return MixedCorners<Entry>{images, x, y};
        });
    } else {
        int32_t* const offsets = state->offsets;
        if (offsets == nullptr) return StatusNullPointer;
        // The count is input as well as output here. If it comes in as 0 for float images, the
        // mask is left as it is. Integer images do not look at the old count.
        if (std::is_same_v<Entry, float> && *pPositive == 0) return StatusOk;  // no window was left
        storeOffsets(*state, upright.step / int{sizeof(Entry)}, offsets);
        *pPositive = stage.template sift<Entry>(
            mask, norm, size, [&](int x, int y) { return UprightCorners<Entry>(upright, offsets, x, y); });
    }
    return StatusOk;
}

}  // namespace

// Defines the upright and the mixed function for one set of types. Without a name for the scale
// factor the argument shrinks to 0, otherwise it becomes 0 + scaleFactor. The upright function
// writes offsets into the state, so only the mixed one can take it as const.
#define APPLY(types, Entry, PublicEntry, T, type, ...)                                                                \
    VEMCV_STATUS vemiApplyHaarClassifier_##types(                                                                     \
        const PublicEntry* pSrc, int32_t srcStep, const T* pNorm, int32_t normStep, uint8_t* pMask, int32_t maskStep, \
        ImageSize roiSize, int32_t* pPositive, T threshold,                                                           \
        HaarClassifierState_##type* pState __VA_OPT__(, int32_t) __VA_ARGS__) {                                       \
        return apply<Entry, T>(roiSize, {pMask, maskStep}, {pNorm, normStep}, pPositive, threshold, pState,           \
                               0 __VA_OPT__(+) __VA_ARGS__, {reinterpret_cast<const Entry*>(pSrc), srcStep});         \
    }                                                                                                                 \
    VEMCV_STATUS vemiApplyMixedHaarClassifier_##types(                                                                \
        const PublicEntry* pSrc, int32_t srcStep, const PublicEntry* pTilt, int32_t tiltStep, const T* pNorm,         \
        int32_t normStep, uint8_t* pMask, int32_t maskStep, ImageSize roiSize, int32_t* pPositive, T threshold,       \
        const HaarClassifierState_##type* pState __VA_OPT__(, int32_t) __VA_ARGS__) {                                 \
        return apply<Entry, T>(roiSize, {pMask, maskStep}, {pNorm, normStep}, pPositive, threshold, pState,           \
                               0 __VA_OPT__(+) __VA_ARGS__, {reinterpret_cast<const Entry*>(pSrc), srcStep},          \
                               Image{reinterpret_cast<const Entry*>(pTilt), tiltStep});                               \
    }
APPLY(32f_C1R, float, float, float, 32f)
APPLY(32s32f_C1R, uint32_t, int32_t, float, 32f)
APPLY(32s_C1RSfs, uint32_t, int32_t, int32_t, 32s, scaleFactor)
