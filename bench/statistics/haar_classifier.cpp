/*
 * Times Haar classifiers run over tables of sums. Each call builds a small classifier in scratch
 * memory and applies it to every window position that windows allows, so building it is part of
 * the time. The mask is passed on from run to run in the same memory, which is why the windows
 * have to keep passing.
 */
#include <vector>

#include "support.h"

// Ten features of two and three rectangles; all windows pass, so that the next run finds them again.
template <class T, class State>
static State* classifier(Status(VEMCV_CALL* init)(State*, const ImageRect*, const T*, const T*, const T*, const T*,
                                                  const int32_t*, int32_t)) {
    constexpr int features = 10;
    std::vector<ImageRect> rects;
    std::vector<T> weights;
    std::vector<int32_t> counts;
    for (int i = 0; i < features; ++i) {
        // The counts alternate 2, 3, 2 and so on, so ten features have 25 rectangles and as many
        // weights, stored one feature after the other.
        counts.push_back(2 + i % 2);
        for (int k = 0; k < counts[i]; ++k) {
            // The rectangles reach at most column 6 and row 4 from the window's origin, as with i
            // = 4 (4 + 2) and i = 1 (2 + 2).
            rects.push_back({i % 5, k, 1 + i % 3, 1 + i % 2});
            weights.push_back(k == 0 ? -1 : 2);
        }
    }
    // One array of ten ones serves as all three arrays of values, so these cannot make one feature
    // differ from another.
    const std::vector<T> values(features, 1);
    // The state lies in scratch memory, so it holds only until the next scratch call. The vectors
    // are gone on return, and only what init wrote remains.
    State* const state = reinterpret_cast<State*>(scratch(4096));
    init(state, rects.data(), weights.data(), values.data(), values.data(), values.data(), counts.data(), features);
    return state;
}

// The 8 columns and 5 rows given up leave room for the rectangles, so that the last window still
// reads inside the tables.
static ImageSize windows(ImageSize size) { return {size.width - 8, size.height - 5}; }

static const Measure applyHaarClassifier[] = {
    {"ApplyHaarClassifier_32f_C1R",
     [](ImageSize size, Plane<float> sums, Plane<float> norm, Plane<uint8_t> mask) {
         int32_t count = 1;
         return vemiApplyHaarClassifier_32f_C1R(sums, sums.step, norm, norm.step, mask, mask.step, windows(size),
                                                &count, 0, classifier(vemiHaarClassifierInit_32f));
     }},
    {"ApplyHaarClassifier_32s_C1RSfs",
     [](ImageSize size, Plane<int32_t> sums, Plane<int32_t> norm, Plane<uint8_t> mask) {
         int32_t count = 1;
         return vemiApplyHaarClassifier_32s_C1RSfs(sums, sums.step, norm, norm.step, mask, mask.step, windows(size),
                                                   &count, 0, classifier(vemiHaarClassifierInit_32s), 0);
     }},
    {"ApplyMixedHaarClassifier_32f_C1R",
     [](ImageSize size, Plane<float> sums, Plane<float> tilted, Plane<float> norm, Plane<uint8_t> mask) {
         int32_t count = 1;
         return vemiApplyMixedHaarClassifier_32f_C1R(sums, sums.step, tilted, tilted.step, norm, norm.step, mask,
                                                     mask.step, windows(size), &count, 0,
                                                     classifier(vemiHaarClassifierInit_32f));
     }},
};
