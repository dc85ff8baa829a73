// Floating-point settings for a scope; afterwards the caller's settings and exception flags are as they were.
#pragma once

#include <xmmintrin.h>

class FloatControl {
public:
    static constexpr unsigned masked = 0x1F80;    // no exception traps
    static constexpr unsigned rounding = 0x6000;  // 0 is to nearest
    static constexpr unsigned settings = 0xFFC0;  // all but the exception flags

    // Replaces the bits of `changed` by those of `bits`. Where none of `watched` differ in the end, the exception flags
    // raised in between stay.
    FloatControl(unsigned changed, unsigned bits, unsigned watched = ~0u) : caller(_mm_getcsr()), watched(watched) {
        load((caller & ~changed) | bits);
    }
    ~FloatControl() {
        asm volatile("" ::: "memory");
        if ((_mm_getcsr() ^ caller) & watched) load(caller);
    }
    FloatControl(const FloatControl&) = delete;

private:
    // No load or store, and so no arithmetic between them, may move across the change.
    static void load(unsigned control) {
        asm volatile("" ::: "memory");
        _mm_setcsr(control);
        asm volatile("" ::: "memory");
    }

    const unsigned caller, watched;
};

// Some programs trap exceptions. The compiler may calculate a value before it is known that no one uses it, so that
// plain images would stop them.
struct NoTraps : FloatControl {
    NoTraps() : FloatControl(0, masked) {}
};

// Standard settings for the x87 unit, in which the C library may calculate: some callers lower its precision.
class X87Control {
public:
    X87Control() { asm volatile("fnstenv %0\n\tfninit" : "=m"(environment)::"memory"); }
    ~X87Control() { asm volatile("fldenv %0" ::"m"(environment) : "memory"); }
    X87Control(const X87Control&) = delete;

private:
    char environment[28];
};
