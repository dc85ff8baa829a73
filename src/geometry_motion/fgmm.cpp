// Each pixel of a video keeps a few Gaussian components, the strongest first. The order of the float operations is part
// of the result.
#include <algorithm>
#include <cstring>
#include <utility>

#include "core/float_control.h"
#include "core/operand.h"
#include "core/rounding.h"

// Three floats without padding: buffer sizes count 12 bytes for each, and the background is
// rounded as a plain row of floats.
struct Colour {
    float a, b, c;
};

// Buffer sizes count 8 bytes for each.
struct Spread {
    float weight, variance;
};

// Callers know this layout, and that of the arrays behind it.
struct FGMMState {
    // Calls that updated the components, this one included; it stops at the largest value.
    uint32_t frames;
    float* unused;
    Colour* means;
    Spread* spreads;
    uint8_t* counts;  // the components that each pixel has
    uint32_t history;
    // varInit is the variance of a new component; varMin and varMax bound it after a match. A
    // squared distance must be below Tb variances for background and below Tg variances for a
    // match. Components count as background while the weights before them sum to less than
    // bgRatio. CT times the learning rate is the weight each component loses in a frame.
    float varInit, varMin, varMax, Tb, bgRatio, Tg, CT;
    uint32_t nGauss;  // slots for the components of a pixel
    uint8_t shadowValue, shadowOn;
    // The darkest shade, as a fraction of the mean, that can still be a shadow.
    float tau;
    // What the arrays were laid out for; nGauss may change but must not exceed it.
    uint32_t maxNGauss;
    uint32_t pixels;  // that the arrays have room for

    // Moves the components of each pixel to where they lie with `slots` a pixel, as many as fit.
    void resize(uint32_t slots) {
        if (slots == nGauss) return;
        for (size_t i = 0; i < pixels; ++i) {  // in the order in which none lands on one that has yet to move
            // Growing from 2 to 3 slots moves pixel 1 from place 2 to places 3 and 4, and place 4
            // is where pixel 2 began, so the last pixel goes first. Shrinking moves everything
            // down, so the first goes first.
            const size_t pixel = slots < nGauss ? i : pixels - 1 - i;
            // The strongest come first, so shrinking drops the weakest.
            const size_t count = std::min<uint32_t>(counts[pixel], slots);
            std::memmove(means + pixel * slots, means + pixel * nGauss, count * sizeof(Colour));
            std::memmove(spreads + pixel * slots, spreads + pixel * nGauss, count * sizeof(Spread));
            counts[pixel] = static_cast<uint8_t>(count);
        }
        nGauss = slots;
    }

    void adopt(const FGMMParams& p) {
        resize(p.nGauss);
        history = p.history;
        varInit = p.varInit;
        varMin = p.varMin;
        varMax = p.varMax;
        Tb = p.Tb;
        bgRatio = p.bgRatio;
        Tg = p.Tg;
        CT = p.CT;
        shadowValue = p.shadowValue;
        shadowOn = p.shadowOn;
        tau = p.tau;
    }

    // A smaller region passes as well. Pixels are numbered row by row without gaps, so components
    // stay with their places only if the width is the same in each call.
    Status holds(ImageSize size) const {
        return firstOf({positive(size), failIf(int64_t{size.width} * size.height > pixels, StatusBadSize)});
    }
};

namespace {

constexpr int unit = 32;  // the state and its arrays start at multiples of it
// A multiple of unit, so that what follows the head is aligned as well.
constexpr int headSize = 96;
static_assert(sizeof(FGMMState) <= headSize);

// Each call finds the state again by the same rounding of the caller's pointer. As the state holds
// absolute addresses, the buffer must stay where it was initialised.
template <class T>
T& aligned(T* state) {
    return *alignUp<T>(state, unit);
}

int64_t padded(int64_t bytes) { return roundUp(bytes, unit); }

float squaredLength(float a, float b, float c) { return a * a + b * b + c * c; }

Status bufferSize(ImageSize size, int32_t maxNGauss, int32_t* pSize) {
    if (Status status = firstOf({nonNull(pSize), positive(size), failIf(maxNGauss < 1, StatusBadArgument)})) {
        return status;
    }
    // Capped at 2^31, a product can be multiplied again without overflowing 64 bits, while the
    // total still exceeds an int32_t.
    const auto product = [](int64_t a, int64_t b) { return std::min<int64_t>(a * b, int64_t{1} << 31); };
    const int64_t pixels = product(size.width, size.height), slots = product(pixels, maxNGauss);
    // These sizes must match the layout made at initialisation. Reaching a multiple of 32 takes up
    // to 31 bytes and the head 96, together 127 of the 384 extra bytes.
    return storeSize(padded(pixels) + 128 + padded(12 * product(size.width, maxNGauss)) + padded(12 * slots) +
                         padded(8 * slots) + 256,
                     pSize);
}

struct Rates {
    float learning, keep, prune;
};

// Fits a colour into the components of its pixel and tells what the mask shows.
uint8_t update(const FGMMState& state, const Rates& rates, Colour colour, Colour* means, Spread* spreads, int& count) {
    // Puts a component before all that are no stronger and returns its place.
    const auto moveUp = [=](int k, float weight) {
        // Equal weights change places too, so the component just strengthened goes before an older
        // equal.
        for (; k > 0 && spreads[k - 1].weight <= weight; --k) {
            std::swap(spreads[k - 1], spreads[k]);
            std::swap(means[k - 1], means[k]);
        }
        return k;
    };
    bool matched = false, background = false;
    float total = 0;
    int kept = count;
    for (int k = 0; k < kept; ++k) {
        // With a weight of 0.5, a rate of 0.01 and a CT of 0.05 this is 0.495 - 0.0005 = 0.4945.
        float weight = spreads[k].weight * rates.keep + rates.prune;
        int place = k;
        if (!matched) {
            Colour& mean = means[k];
            float& variance = spreads[k].variance;
            const Colour d = {mean.a - colour.a, mean.b - colour.b, mean.c - colour.c};
            const float distance = squaredLength(d.a, d.b, d.c);
            // Here total still holds only the weights of the stronger components. The test is
            // separate from the match, since Tb and Tg may differ.
            background |= state.bgRatio > total && state.Tb * variance > distance;
            if (state.Tg * variance > distance) {
                matched = true;
                weight += rates.learning;
                // The lighter the component, the further it moves: a rate of 0.01 and a new weight
                // of 0.1 take it a tenth of the way to the colour.
                const float share = weight == 0 ? 0 : rates.learning / weight;
                mean = {mean.a - d.a * share, mean.b - d.b * share, mean.c - d.c * share};
                variance = std::min(std::max(variance + (distance - variance) * share, state.varMin), state.varMax);
                // mean and variance refer to slot k, so they are set before the swaps. Afterwards
                // slot k may hold another component, hence the weight is stored at place.
                place = moveUp(k, weight);
            }
        }
        // The threshold is rate * CT. Each component dropped also ends the loop one sooner.
        if (weight < -rates.prune) {
            weight = 0;
            --kept;
        }
        total += weight;
        spreads[place].weight = weight;
    }
    // Decay and pruning lower the sum of the weights; this brings it back to 1.
    if (total > 0) {
        for (int k = 0; k < kept; ++k) spreads[k].weight /= total;
    }

    if (!matched) {
        // The first free slot, or the weakest component if all are taken: with 5 slots, a count of
        // 3 gives slot 3 and a count of 5 slot 4. Counts are bytes, hence the limit of 255.
        const int last = std::min<int>(count, std::min<uint32_t>(state.nGauss, UINT8_MAX) - 1);
        for (int k = 0; k < last; ++k) spreads[k].weight *= rates.keep;
        spreads[last] = {last == 0 ? 1 : rates.learning, state.varInit};
        means[last] = colour;
        moveUp(last, rates.learning);
        count = last + 1;
    }
    if (background) return 0;
    if (!state.shadowOn) return UINT8_MAX;

    total = 0;
    for (int k = 0; k < count; ++k) {  // a shadow is a darker shade of the background
        const Colour mean = means[k];
        const float along = colour.a * mean.a + colour.b * mean.b + colour.c * mean.c;
        const float length = squaredLength(mean.a, mean.b, mean.c);
        // A black mean has no shades, and the division below would be 0 / 0.
        if (length == 0) break;
        if (along <= length && along >= state.tau * length) {
            // The colour's projection on the mean: (60, 60, 60) against (100, 100, 100) gives
            // 18000 / 30000 = 0.6. The variance is then scaled by the square of the shade, as
            // distances shrink with it.
            const float shade = along / length;
            const float distance =
                squaredLength(mean.a * shade - colour.a, mean.b * shade - colour.b, mean.c * shade - colour.c);
            if (spreads[k].variance * state.Tb * shade * shade > distance) return state.shadowValue;
        }
        total += spreads[k].weight;
        if (total > state.bgRatio) break;
    }
    return UINT8_MAX;
}

uint8_t nearestEven(float value) {  // 0 for a NaN
    value = saturated<uint8_t>(value);
    // Rounds halves up, then takes 1 from an odd result that came from a half: 2.5 becomes 3, then
    // 2, while 3.5 stays 4.
    const int up = (static_cast<int>(2 * value) + 1) >> 1;
    return static_cast<uint8_t>(up - (up & (up - value == 0.5f)));
}

Colour background(const FGMMState& state, const Colour* means, const Spread* spreads, int count) {
    float total = 0;
    Colour sum = {0, 0, 0};
    for (int k = 0; k < count; ++k) {
        const float weight = spreads[k].weight;
        total += weight;
        sum = {sum.a + means[k].a * weight, sum.b + means[k].b * weight, sum.c + means[k].c * weight};
        // The component that passes the ratio is still included: weights 0.6, 0.3 and 0.1 with a
        // ratio of 0.7 use the first two, divided by 0.9.
        if (total > state.bgRatio) break;
    }
    // A pixel that has no components yet becomes black.
    const float scale = total == 0 ? 0 : 1 / total;
    return {sum.a * scale, sum.b * scale, sum.c * scale};
}

Status positiveSteps(auto... steps) { return failIf(((steps < 1) || ...), StatusBadStep); }

}  // namespace

VEMCV_STATUS vemiFGMMGetBufferSize_8u_C3R(ImageSize roiSize, int32_t maxNGauss, int32_t* pBufferSize) {
    return bufferSize(roiSize, maxNGauss, pBufferSize);
}

VEMCV_STATUS vemiFGMMInit_8u_C3R(ImageSize roiSize, int32_t maxNGauss, const FGMMParams* pParams, FGMMState* pState) {
    if (Status status = nonNull(pParams, pState)) return status;
    int32_t size;
    if (Status status = bufferSize(roiSize, maxNGauss, &size)) return status;
    // Zeroed counts mean that no pixel has components, so the arrays need no other start values.
    std::memset(static_cast<void*>(pState), 0, size);

    FGMMState& state = aligned(pState);
    const int64_t slots = int64_t{roiSize.width} * roiSize.height * maxNGauss;
    // pixels is still 0, so resize moves nothing through the null pointers. The slot count it sets
    // is replaced by maxNGauss next.
    state.adopt(*pParams);
    state.nGauss = state.maxNGauss = maxNGauss;
    state.pixels = roiSize.width * roiSize.height;
    state.unused = reinterpret_cast<float*>(advance(&state, headSize));
    state.means = reinterpret_cast<Colour*>(advance(state.unused, padded(int64_t{12} * roiSize.width * maxNGauss)));
    state.spreads = reinterpret_cast<Spread*>(advance(state.means, padded(12 * slots)));
    state.counts = reinterpret_cast<uint8_t*>(advance(state.spreads, padded(8 * slots)));
    return StatusOk;
}

VEMCV_STATUS vemiFGMMForeground_8u_C3R(const uint8_t* pSrc, int32_t srcStep, uint8_t* pDst, int32_t dstStep,
                                       ImageSize roiSize, FGMMState* pState, const FGMMParams* pParams, double rate) {
    if (Status status = firstOf({nonNull(pSrc, pDst, pState), positiveSteps(srcStep, dstStep)})) return status;
    FGMMState& state = aligned(pState);
    if (Status status = state.holds(roiSize)) return status;
    if (pParams != nullptr) {
        // Tested before anything is adopted, so a bad slot count leaves the state as it was.
        if (pParams->nGauss < 1 || pParams->nGauss > state.maxNGauss) return StatusBadArgument;
        state.adopt(*pParams);
    }
    // Wrapping to 0 would lead to a division by zero below.
    if (state.frames < UINT32_MAX) ++state.frames;
    // A negative rate or a NaN asks for the automatic one, which the first frame always takes.
    // With a history of 500 it is 1/2, then 1/4, and stays at 1/500 from frame 250 on.
    if (!(rate >= 0) || state.frames == 1) {
        rate = 1.0 / std::min<int64_t>(int64_t{2} * state.frames, std::max(state.history, 1u));
    }
    // Named so that it lasts until the return; a temporary would end at once.
    const NoTraps scope;
    const float learning = static_cast<float>(rate);
    const Rates rates = {learning, 1 - learning, static_cast<float>(-rate * state.CT)};

    const Image<const uint8_t> src{pSrc, srcStep};
    const Image<uint8_t> mask{pDst, dstStep};
    size_t pixel = 0;
    for (int y = 0; y < roiSize.height; ++y) {
        const uint8_t* colour = src.row(y);
        for (int x = 0; x < roiSize.width; ++x, ++pixel, colour += 3) {
            const size_t slot = pixel * state.nGauss;
            int count = state.counts[pixel];
            mask.row(y)[x] = update(state, rates, {float(colour[0]), float(colour[1]), float(colour[2])},
                                    state.means + slot, state.spreads + slot, count);
            // update keeps the count within 255, so the cast loses nothing.
            state.counts[pixel] = static_cast<uint8_t>(count);
        }
    }
    return StatusOk;
}

VEMCV_STATUS vemiFGMMBackground_8u_C3R(uint8_t* pDst, int32_t dstStep, ImageSize roiSize, const FGMMState* pState) {
    if (Status status = firstOf({nonNull(pDst, pState), positiveSteps(dstStep)})) return status;
    const FGMMState& state = aligned(pState);
    if (Status status = state.holds(roiSize)) return status;
    const NoTraps scope;
    const Image<uint8_t> dst{pDst, dstStep};
    size_t pixel = 0;
    for (int y = 0; y < roiSize.height; ++y) {
        constexpr int block = 64;
        Colour colours[block];
        for (int x = 0; x < roiSize.width; x += block) {
            const int count = std::min(block, roiSize.width - x);
            for (int i = 0; i < count; ++i, ++pixel) {
                const size_t slot = pixel * state.nGauss;
                colours[i] = background(state, state.means + slot, state.spreads + slot, state.counts[pixel]);
            }
            // A block of up to 64 colours is rounded as one row of 192 floats.
            mapRow(3 * count, nearestEven, dst.row(y) + ptrdiff_t{3} * x, reinterpret_cast<const float*>(colours));
        }
    }
    return StatusOk;
}
