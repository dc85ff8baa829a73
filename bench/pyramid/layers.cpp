/*
 * Times the steps between two layers of an image pyramid, for several rates and kernels. down and
 * up each return a callable that derives the smaller layer's size, prepares a state in scratch
 * memory and runs the function from one layer to the other. Size query, init and run must follow
 * in that order and agree on size, rate and kernel. The macros build both the name and the
 * callable of a table entry from one set of arguments.
 */
#include <vector>

#include "support.h"

// The plane given is the larger layer, for both directions.
template <int channels, class T, class Tap>
static auto down(Status(VEMCV_CALL* getSize)(ImageSize, float, int32_t, int32_t*, int32_t*),
                 Status(VEMCV_CALL* init)(PyramidLayerDownState**, ImageSize, float, const Tap*, int32_t, int32_t,
                                          uint8_t*, uint8_t*),
                 Status(VEMCV_CALL* run)(const T*, int32_t, ImageSize, T*, int32_t, ImageSize, PyramidLayerDownState*),
                 float rate, const std::vector<int>& taps) {
    // The integer taps are converted once to the type that init takes, so one list serves integer
    // and float kernels alike.
    return [=, kernel = std::vector<Tap>(taps.begin(), taps.end())](ImageSize size, Plane<T, channels> src,
                                                                    Plane<T, channels> dst) {
        int stateSize, levelsSize;
        getSize(size, rate, kernel.size(), &stateSize, &levelsSize);
        // State and levels share one block because a second scratch call would return the same
        // start again. The levels begin right after the state.
        uint8_t* const memory = scratch(stateSize + levelsSize);
        PyramidLayerDownState* state;
        // init sets the state pointer, which run then needs; the caller only provides the memory.
        init(&state, size, rate, kernel.data(), kernel.size(), PyramidModeSmooth, memory, memory + stateSize);
        ImageSize smaller;
        // Going down, the size given is the source, and this call supplies the size of the
        // destination.
        vemiGetPyramidDownROI(size, &smaller, rate);
        return run(src, src.step, size, dst, dst.step, smaller, state);
    };
}

template <int channels, class T, class Tap>
static auto up(Status(VEMCV_CALL* getSize)(ImageSize, float, int32_t, int32_t*),
               Status(VEMCV_CALL* init)(PyramidLayerUpState**, ImageSize, float, const Tap*, int32_t, int32_t,
                                        uint8_t*),
               Status(VEMCV_CALL* run)(const T*, int32_t, ImageSize, T*, int32_t, ImageSize, PyramidLayerUpState*),
               float rate, const std::vector<int>& taps) {
    return [=, kernel = std::vector<Tap>(taps.begin(), taps.end())](ImageSize size, Plane<T, channels> src,
                                                                    Plane<T, channels> dst) {
        ImageSize smaller;
        // Going up, the smaller layer is the source. Its size has to be known first, since the
        // size query and init both work from it.
        vemiGetPyramidDownROI(size, &smaller, rate);
        int stateSize;
        getSize(smaller, rate, kernel.size(), &stateSize);
        PyramidLayerUpState* state;
        init(&state, smaller, rate, kernel.data(), kernel.size(), PyramidModeSmooth, scratch(stateSize));
        return run(src, src.step, smaller, dst, dst.step, size, state);
    };
}

// The rate and the kernel enter the name as they are written, so 1.5f with binomial ends in
// "/1.5f/binomial". Renaming a kernel variable therefore renames its benchmarks.
#define DOWN(name, channels, rate, kernel)                                                      \
    {                                                                                           \
        "PyramidLayerDown_" #name "/" #rate "/" #kernel,                                        \
            down<channels>(vemiPyramidLayerDownGetSize_##name, vemiPyramidLayerDownInit_##name, \
                           vemiPyramidLayerDown_##name, rate, kernel)                           \
    }
#define UP(name, channels, rate, kernel)                                                                             \
    {                                                                                                                \
        "PyramidLayerUp_" #name "/" #rate "/" #kernel,                                                               \
            up<channels>(vemiPyramidLayerUpGetSize_##name, vemiPyramidLayerUpInit_##name, vemiPyramidLayerUp_##name, \
                         rate, kernel)                                                                               \
    }

// These must stand above the table: statics of one file are initialised from top to bottom, and
// the table's entries copy the taps while it is being built. The sums are 16, 4, 12 and 16, so
// five is the one whose sum is not a power of two.
static const std::vector<int> binomial = {1, 4, 6, 4, 1}, three = {1, 2, 1}, five = {1, 3, 4, 3, 1},
                              seven = {1, 2, 3, 4, 3, 2, 1};

static const Measure layers[] = {
    DOWN(8u_C1R, 1, 2, binomial),  DOWN(8u_C1R, 1, 2, five),        DOWN(8u_C1R, 1, 2, three),
    DOWN(8u_C1R, 1, 2, seven),     DOWN(8u_C1R, 1, 1.5f, binomial), DOWN(8u_C3R, 3, 2, binomial),
    DOWN(8u_C3R, 3, 2, three),     DOWN(16u_C1R, 1, 2, binomial),   DOWN(16u_C3R, 3, 1.5f, binomial),
    DOWN(32f_C1R, 1, 2, binomial), DOWN(32f_C1R, 1, 2, seven),      DOWN(32f_C3R, 3, 2, binomial),
    UP(8u_C1R, 1, 2, binomial),    UP(8u_C1R, 1, 2, three),         UP(8u_C3R, 3, 2, binomial),
    UP(16u_C1R, 1, 2, binomial),   UP(16u_C1R, 1, 1.5f, binomial),  UP(32f_C1R, 1, 2, binomial),
    UP(32f_C3R, 3, 2, binomial),   UP(16u_C3R, 3, 2, binomial),     UP(8u_C3R, 3, 1.5f, binomial),
};
