// Builds the stages of Haar cascades in their caller's memory.
#include "statistics/haar_classifier.h"

#include <algorithm>

#include "core/operand.h"

namespace {

// The rectangles of all features, or 0 if one has none. More than fit a classifier count as INT32_MAX.
int64_t totalOf(const int32_t* counts, int32_t length) {
    int64_t total = 0;
    for (int32_t i = 0; i < length; ++i) {
        if (counts[i] < 1) return 0;
        // Limiting the sum at each step keeps it within an int32_t. The loop still goes on to the
        // end, because a later count below 1 must turn the result into 0.
        total = std::min<int64_t>(total + counts[i], INT32_MAX);
    }
    return total;
}

template <class T>
void setUpright(HaarRect<T>& rect, int64_t x, int64_t y, int64_t width, int64_t height) {
    // Right and bottom corners lie just outside the rectangle: x 2, y 3, width 4 and height 5 end
    // at (6, 8). The sums are made in 64 bits, where they cannot overflow.
    rect.bottomRight = {int32_t(x + width), int32_t(y + height)};
    rect.bottomLeft = {int32_t(x), int32_t(y + height)};
    rect.topRight = {int32_t(x + width), int32_t(y)};
    rect.topLeft = {int32_t(x), int32_t(y)};
}

// From the top corner, `right` steps down to the right and `left` steps down to the left.
template <class T>
void setTilted(HaarRect<T>& rect, int64_t x, int64_t y, int64_t right, int64_t left) {
    // The names keep the roles that the corners have in the sum, so bottomRight is the lowest one.
    // From (5, 0) with 3 steps right and 2 left, topRight is (8, 3), bottomLeft (3, 2) and
    // bottomRight (6, 5).
    rect.bottomRight = {int32_t(x + right - left), int32_t(y + right + left)};
    rect.bottomLeft = {int32_t(x - left), int32_t(y + left)};
    rect.topRight = {int32_t(x + right), int32_t(y + right)};
    rect.topLeft = {int32_t(x), int32_t(y)};
}

template <bool tilted, class State, class T>
Status build(State* state, const ImageRect* sources, const T* weights, const T* thresholds, const T* below,
             const T* notBelow, const int32_t* counts, int32_t length) {
    if (Status status = nonNull(state, sources, weights, thresholds, below, notBelow, counts)) return status;
    const int64_t total = totalOf(counts, length);
    if (total == 0) return StatusBadSize;

    *state = {};
    state->featureCount = length;
    state->rectCount = state->placedRects = static_cast<int32_t>(total);
    // The caller's memory holds the state, then all features, then all rectangles and last the
    // table of offsets. Features point to their rectangles, so the block cannot be copied
    // elsewhere as it is.
    state->features = reinterpret_cast<HaarFeature<T>*>(state + 1);
    state->tilted = tilted;
    HaarFeature<T>* feature = state->features;
    HaarRect<T>* const rects = reinterpret_cast<HaarRect<T>*>(feature + length);
    HaarRect<T>* rect = rects;

    // Upright features of two rectangles come first, then those of three.
    const auto groupOf = [](int32_t count) { return tilted || count < 2 || count > 3 ? 2 : count - 2; };
    int32_t placed[3];
    bool minusOne = !tilted && std::is_same_v<T, float>;
    // Goes over all features once per group, which sorts them without extra memory and keeps their
    // order within a group. Tilted features all fall into the last one.
    for (int group = 0; group < 3; ++group) {
        // `first` moves past the rectangles of skipped features too, since the sources and weights
        // stay in the caller's order.
        for (int32_t i = 0, first = 0; i < length; first += counts[i++]) {
            if (groupOf(counts[i]) != group) continue;
            *feature++ = {counts[i], rect, thresholds[i], {below[i], notBelow[i]}, int32_t(uint32_t(i) << 8 | tilted)};
            // Looks at the first weight of each feature only, and one that is not -1 clears the
            // flag for the whole stage.
            minusOne &= weights[first] == -1;
            for (int32_t k = first; k < first + counts[i]; ++k, ++rect) {
                const auto [x, y, width, height] = sources[k];
                // A tilted rectangle may reach column -1 but no further: x 2 allows a height of 3,
                // not 4. MixedCorners begins tilted windows one column later, which makes up for
                // it. An error here leaves the state half built.
                if (x < 0 || y < 0 || width < 1 || height < 1 || (tilted && height - 1 > x)) return StatusBadArgument;
                (tilted ? setTilted<T> : setUpright<T>)(*rect, x, y, width, height);
                rect->weight = weights[k];
            }
        }
        // These are running ends, not sizes of groups. Counts of 3, 2, 5 and 2 place the features
        // in the order 1, 3, 0, 2, so twoRects becomes 2 and upToThreeRects 3.
        placed[group] = static_cast<int32_t>(feature - state->features);
    }
    state->twoRects = placed[0];
    state->upToThreeRects = placed[1];
    if constexpr (std::is_same_v<T, float>) state->firstWeightsMinusOne = minusOne;

    // There is at least one rectangle, because totalOf gave 0 for an empty list or a count below
    // 1.
    HaarCorner least = rects->topLeft, most = rects->bottomRight;
    for (const HaarRect<T>* r = rects; r < rect; ++r) {
        least = {std::min(least.x, r->topLeft.x), std::min(least.y, r->topLeft.y)};
        most = {std::max(most.x, r->bottomRight.x), std::max(most.y, r->bottomRight.y)};
    }
    state->x = least.x;
    state->y = least.y;
    state->width = most.x - least.x;
    state->height = most.y - least.y;
    // Rounds up to a multiple of 64, so address 1000 becomes 1024. The table is only given its
    // place here, and storeOffsets fills it once the row length is known.
    state->offsets = reinterpret_cast<int32_t*>((reinterpret_cast<uintptr_t>(rect) + 63) & ~uintptr_t{63});
    return StatusOk;
}

// Float features keep their two sides, integer features take the width for both. They turn about their top left corner,
// or so that their bottom left corner becomes the lowest.
void turn(HaarRect<float>& rect, int64_t x, int64_t y, int64_t width, int64_t height, bool aboutTop) {
    if (aboutTop) {
        setTilted(rect, x, y, width, height);
    } else {
        // The lowest corner then comes out at (x, y + height), the old bottom left. For x 10, y
        // 10, width 4 and height 2 the top goes to (12, 6) and the lowest corner to (10, 12).
        setTilted(rect, x + width - height, y - width, height, width);
    }
}
void turn(HaarRect<int32_t>& rect, int64_t x, int64_t y, int64_t width, int64_t height, bool aboutTop) {
    // With equal sides the lowest corner lies 2 * width straight below the top, hence the start at
    // y + height - 2 * width.
    setTilted(rect, x, aboutTop ? y : y + height - 2 * width, width, width);
}

template <class State>
Status turnFeatures(const uint8_t* mask, bool aboutTop, State* state) {
    if (Status status = nonNull(state, mask)) return status;
    // Turning reads the corners as upright ones, so a state with any tilted feature is refused.
    // That includes one in which an earlier call turned something.
    if (state->tilted & 1) return StatusBadArgument;
    for (int32_t i = 0; i < state->featureCount; ++i) {
        auto& feature = state->features[i];
        // The mask follows the caller's order, while build has sorted the features, so the index
        // stored with each one is used. The shift is unsigned because large indices reach the sign
        // bit.
        if (!mask[static_cast<uint32_t>(feature.indexAndTilt) >> 8]) continue;
        // This drops the index, which is not needed again, as the state now refuses another turn.
        feature.indexAndTilt = 1;
        state->tilted |= 1;
        for (auto* rect = feature.rects; rect < feature.rects + feature.rectCount; ++rect) {
            // Copies the corner, since turn overwrites the rectangle. Width and height are
            // recovered from the opposite corner.
            const auto [x, y] = rect->topLeft;
            turn(*rect, x, y, int64_t{rect->bottomRight.x} - x, int64_t{rect->bottomRight.y} - y, aboutTop);
        }
    }
    return StatusOk;
}

template <class State>
Status windowSize(const State* state, ImageSize* pSize) {
    if (Status status = nonNull(state, pSize)) return status;
    ImageSize size = {0, 0};
    for (int32_t i = 0; i < state->featureCount; ++i) {
        const auto& feature = state->features[i];
        for (const auto* rect = feature.rects; rect < feature.rects + feature.rectCount; ++rect) {
            // These corners reach furthest right and furthest down in upright and tilted
            // rectangles alike. The size counts from the window's origin, so it includes empty
            // space before the first rectangle.
            size = {std::max(size.width, rect->topRight.x), std::max(size.height, rect->bottomRight.y)};
        }
    }
    *pSize = size;
    return StatusOk;
}

}  // namespace

VEMCV_STATUS vemiHaarClassifierGetSize(int32_t dataType, ImageSize roiSize, const int32_t* pNum, int32_t length,
                                       int32_t* pSize) {
    if (Status status = firstOf({nonNull(pNum, pSize), failIf(length < 1, StatusBadSize), positive(roiSize)})) {
        return status;
    }
    // The sizes below are summed in 64 bits. They have to cover everything build lays out,
    // including 16 bytes of offsets per rectangle and up to 63 bytes lost by rounding up their
    // start.
    const int64_t features = length, rects = totalOf(pNum, length);
    if (rects == 0) return StatusBadSize;
    switch (dataType) {  // callers know these sizes, which leave some room
        case DataType32s:
            return storeSize(
                sizeof(HaarClassifierState_32s) + sizeof(HaarFeature<int32_t>) * features + 52 * rects + 64, pSize);
        case DataType32f:
            return storeSize(
                sizeof(HaarClassifierState_32f) + (sizeof(HaarFeature<float>) + 12) * features + 60 * rects + 448,
                pSize);
        default:
            return StatusBadDataType;
    }
}

// pVal1 holds the values for sums below the threshold, pVal2 those for sums that reach it.
#define BUILD(name, type, T, tilted)                                                                              \
    VEMCV_STATUS name(HaarClassifierState_##type* pState, const ImageRect* pFeature, const T* pWeight,            \
                      const T* pThreshold, const T* pVal1, const T* pVal2, const int32_t* pNum, int32_t length) { \
        return build<tilted>(pState, pFeature, pWeight, pThreshold, pVal1, pVal2, pNum, length);                  \
    }
// Features can be built tilted from the start, or built upright and turned later by mask. A flag
// other than 0 turns them about their top left corner.
#define CLASSIFIER(type, T)                                                                                            \
    BUILD(vemiHaarClassifierInit_##type, type, T, false)                                                               \
    BUILD(vemiTiltedHaarClassifierInit_##type, type, T, true)                                                          \
    VEMCV_STATUS vemiTiltHaarFeatures_##type(const uint8_t* pMask, int32_t flag, HaarClassifierState_##type* pState) { \
        return turnFeatures(pMask, flag != 0, pState);                                                                 \
    }                                                                                                                  \
    VEMCV_STATUS vemiGetHaarClassifierSize_##type(const HaarClassifierState_##type* pState, ImageSize* pSize) {        \
        return windowSize(pState, pSize);                                                                              \
    }
CLASSIFIER(32f, float)
CLASSIFIER(32s, int32_t)
