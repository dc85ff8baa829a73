// The specifications that morphology keeps in the caller's memory. Callers know their sizes and contents to the byte.
// They may start anywhere and lie inside each other, hence the packed structures.
#pragma once

#include <cstdint>

#include "vemcv.h"

// Of 8u, 16u, 16s and 32f images. The mask is extended to an odd width and height, and its centre is the anchor.
struct [[gnu::packed]] MorphologyBorderSpec {
    enum Flags {
        allSet = 0x2,
        allZero = 0x4,
        emptyEdgeLine = 0x8,
        singleRuns = 0x10,
        cross = 0x20,
    };

    const uint8_t* mask;  // maskHeight rows of maskWidth bytes, 255 or 0
    int32_t unused1[4];
    int32_t maskWidth, maskHeight, anchorX, anchorY;
    int32_t unused9[6];
    int32_t paddedMaskWidth, paddedMaskHeight;  // only inside an ErodeDilateSpecL
    int32_t unused17;
    void* rowElements;
    int32_t singleRunRows;
    void* rowRuns;
    int32_t maskFlags, isCross, isBuiltinShape;
};

// Of bit-packed images. The mask keeps its size and its bytes.
struct [[gnu::packed]] MorphologyBorderSpec1u {
    enum Kind { general = 0, allZero = 3 };

    const uint8_t* mask;  // maskHeight rows of maskWidth bytes, nonzero or 0
    const uint8_t *erodeMask, *dilateMask;
    int32_t reserved3;
    const uint8_t* emptyMask;
    int32_t maskWidth, maskHeight, anchorX, anchorY, rightExtent, bottomExtent;  // the last four are 0 for allZero
    int32_t rowStride, reserved12, reserved13, reserved14;
    int32_t roiWidth;
    int32_t reserved16;
    int32_t maskKind;
    int32_t unused18[6];
};

// What the queries report for one pass over bit-packed images; not rounded and perhaps beyond 31 bits.
double bitPackedBufferSize(double roiWidth, ImageSize maskSize);

struct [[gnu::packed]] ErodeDilateSpecL {
    MorphologyBorderSpec* general;
    MorphologyBorderSpec1u* bitPacked;
};

// Begins the specifications of opening, closing, hats and gradient. The two passes each have a specification for
// erosion and dilation of the same generation and type.
struct [[gnu::packed]] TwoPassSpec {
    void* mask;
    void* secondPass;  // as vemiMorphSetMode chose: `rotated` or `mask`
    void* tempArea;
    int32_t tempAreaSize, passBufferSize;
    void* rotated;
    int32_t keepNegative;
    int32_t unused7;
};
struct MorphAdvSpec : TwoPassSpec {};
struct MorphSpecL : TwoPassSpec {};

// Suffix of the exports, element type, channels, and how the classic functions take the border value.
#define FOR_EACH_MORPHOLOGY_TYPE(X)       \
    X(8u_C1R, uint8_t, 1, uint8_t)        \
    X(8u_C3R, uint8_t, 3, const uint8_t*) \
    X(8u_C4R, uint8_t, 4, const uint8_t*) \
    X(16u_C1R, uint16_t, 1, uint16_t)     \
    X(16s_C1R, int16_t, 1, int16_t)       \
    X(32f_C1R, float, 1, float)           \
    X(32f_C3R, float, 3, const float*)    \
    X(32f_C4R, float, 4, const float*)
