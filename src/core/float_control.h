// Floating-point settings for a scope; afterwards the caller's settings and exception flags are as they were.
#pragma once

#include <xmmintrin.h>

class FloatControl {
public:
    static constexpr unsigned masked = 0x1F80;    // no exception traps
    static constexpr unsigned settings = 0xFFC0;  // all but the exception flags

    // Replaces the bits of `changed` by those of `bits`.
    FloatControl(unsigned changed, unsigned bits) : caller(_mm_getcsr()) { load((caller & ~changed) | bits); }
    ~FloatControl() { load(caller); }
    FloatControl(const FloatControl&) = delete;

private:
    // No load or store, and so no arithmetic between them, may move across the change.
    static void load(unsigned control) {
        asm volatile("" ::: "memory");
        _mm_setcsr(control);
        asm volatile("" ::: "memory");
    }

    const unsigned caller;
};
