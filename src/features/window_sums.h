// Sums in a row or down a few, as the steps of a box filter.
#pragma once

#include <cstdint>

// sums[x] = values[x] + ... + values[x + side - 1]. The order of the additions depends on the side, on the place in the
// row, and on whether the row is the last that the filter reads. Up to 8 floats past the last value are read, and do
// not matter.
void windowSums(const float* values, int count, int side, bool lastRow, float* sums);

// The same, each from the sum before it.
void runningSums(const float* values, int count, int side, float* sums);

// Of three rows of dx and dy, one after the other: the sums of dx * dx, `step` floats further those of dx * dy, then
// those of dy * dy. Whole groups of four are read and written.
void sumProducts(const int16_t* gradients, int count, float* sums, int step);
