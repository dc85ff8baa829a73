// The layer functions by element type and channels, and a state in memory of exactly the reported size.
#pragma once

#include <gtest/gtest.h>

#include <vector>

#include "support/guarded.h"
#include "vemcv.h"

// Only declared, so a combination without a LAYER line below fails to compile instead of testing
// nothing.
template <class T, int channelCount>
struct Layer;
// Pastes the suffix onto the function names, so a typed test reaches the right function through
// L::up or L::down without branching on the type. Tap differs from Value: byte and word layers
// both take int16_t taps, only float layers take float ones.
#define LAYER(name, T, C, TapType)                                           \
    template <>                                                              \
    struct Layer<T, C> {                                                     \
        using Value = T;                                                     \
        using Tap = TapType;                                                 \
        static constexpr int channels = C;                                   \
        static constexpr auto downSize = vemiPyramidLayerDownGetSize_##name; \
        static constexpr auto downInit = vemiPyramidLayerDownInit_##name;    \
        static constexpr auto down = vemiPyramidLayerDown_##name;            \
        static constexpr auto upSize = vemiPyramidLayerUpGetSize_##name;     \
        static constexpr auto upInit = vemiPyramidLayerUpInit_##name;        \
        static constexpr auto up = vemiPyramidLayerUp_##name;                \
    };
// A new combination needs a line here and an entry in AllLayers; without the latter the typed
// tests skip it.
LAYER(8u_C1R, uint8_t, 1, int16_t)
LAYER(8u_C3R, uint8_t, 3, int16_t)
LAYER(16u_C1R, uint16_t, 1, int16_t)
LAYER(16u_C3R, uint16_t, 3, int16_t)
LAYER(32f_C1R, float, 1, float)
LAYER(32f_C3R, float, 3, float)
using AllLayers = testing::Types<Layer<uint8_t, 1>, Layer<uint8_t, 3>, Layer<uint16_t, 1>, Layer<uint16_t, 3>,
                                 Layer<float, 1>, Layer<float, 3>>;

template <class L>
class DownState {
public:
    // The memory is sized and allocated before the body calls Init. Its second argument, 21, goes
    // where pyramid.cpp passes a misalignment.
    DownState(ImageSize size, float rate, const std::vector<typename L::Tap>& kernel)
        : memory(reportedSize(size, rate, kernel.size()), 21) {
        // The functions need no level buffer, whatever they report.
        initStatus = L::downInit(&state, size, rate, kernel.data(), kernel.size(), PyramidModeSmooth, memory.data(),
                                 memory.data());
    }

    // Kept for the test to check, as a constructor cannot use the ASSERT macros, which return from
    // a void function.
    Status initStatus;
    PyramidLayerDownState* state = nullptr;

private:
    static int reportedSize(ImageSize size, float rate, int taps) {
        // The size function also reports a level buffer size, which is dropped here.
        int bytes = 0, levelBytes;
        EXPECT_EQ(L::downSize(size, rate, taps, &bytes, &levelBytes), StatusOk);
        return bytes;
    }
    GuardedBuffer memory;
};

template <class L>
class UpState {
public:
    UpState(ImageSize size, float rate, const std::vector<typename L::Tap>& kernel)
        : memory(reportedSize(size, rate, kernel.size()), 21) {
        initStatus = L::upInit(&state, size, rate, kernel.data(), kernel.size(), PyramidModeSmooth, memory.data());
    }

    Status initStatus;
    // Init built this state with the memory owned by this object, so the object must outlive every
    // use of the pointer.
    PyramidLayerUpState* state = nullptr;

private:
    static int reportedSize(ImageSize size, float rate, int taps) {
        int bytes = 0;
        // EXPECT rather than ASSERT, because this function returns a value.
        EXPECT_EQ(L::upSize(size, rate, taps, &bytes), StatusOk);
        return bytes;
    }
    GuardedBuffer memory;
};

// Both states are public records. They begin with the address of the normalised kernel.
template <class Tap>
Tap* kernelOf(void* state) {
    // Reads the first pointer of the record. Nothing checks the type, so Tap must be the one of
    // the layer that made the state, such as int16_t for words.
    return *static_cast<Tap**>(state);
}

// Reflects without repeating the edge pixel: for length 4, -1 becomes 1 and 4 becomes 2. Far
// positions bounce several times, so for length 3, -5 goes to 5, -1 and then 1.
inline int mirrored(int i, int length) {
    // With a single pixel the loop below would swap 1 and -1 forever.
    if (length == 1) return 0;
    while (i < 0 || i >= length) i = i < 0 ? -i : 2 * (length - 1) - i;
    return i;
}
