// Mathematics on rows of numbers, used by several families.
#pragma once

#include <cstddef>

// Whole blocks of 16 normal positive values take the processor's estimate and one Newton step, all others the exact
// root. In place is fine.
void squareRoots(const float* src, float* dst, size_t count);
