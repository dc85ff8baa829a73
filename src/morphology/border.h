// How morphology reads border codes.
#pragma once

#include <initializer_list>

#include "core/operand.h"

// The code 240, all sides in memory, needs no kind.
inline Status acceptBorder(BorderType code, std::initializer_list<int> kinds) {
    if (code == BorderInMemory) return StatusOk;
    for (int kind : kinds) {
        if ((code & 0xF) == kind) return StatusOk;
    }
    return StatusBadBorder;
}

// Bits 8 to 11 repeat the in-memory flags.
inline BorderType foldFlags(BorderType code) { return (code & 0xFF) | (code >> 4 & BorderInMemory); }

// Opening, closing, hats and gradient of the _L generation: bits 8 to 11 are in-memory flags for the first pass alone.
struct TwoPassBorder {
    Status status;
    int kind, inMemory, firstPassOnly;  // the last two consist of in-memory flags

    explicit TwoPassBorder(BorderType code)
        : status(StatusOk),
          kind(code & 0xF),
          inMemory(code & BorderInMemory),
          firstPassOnly(code >> 4 & BorderInMemory & ~inMemory) {
        const bool known =
            acceptBorder(kind, {BorderReplicate, BorderMirror, BorderNeutral, BorderConstant}) == StatusOk;
        if (code < 0 || code > 0xFFF || (!known && (inMemory != BorderInMemory || firstPassOnly))) {
            status = StatusBadBorder;
        } else if (!known) {
            kind = BorderNeutral;
        }
    }
};
