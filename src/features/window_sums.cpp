/*
 * Computes sliding sums over a row of floats and, from 16-bit gradients, sums of products over
 * three rows. Sides 3, 5 and 7 have formulas of their own, while other sides go to a template
 * chosen by the remainder of the side by four, which carries a running sum from group to group.
 * Float additions round, so regrouping any expression here can change the last bit of a result.
 */
#include "features/window_sums.h"

#include <smmintrin.h>

#include <cstring>

#include "core/operand.h"

namespace {

void threeSums(const float* values, int count, bool lastRow, float* sums) {
    // In the last row the one to three sums after the whole fours add their right pair first. With
    // count 10, sums 8 and 9 do so.
    const int grouped = lastRow ? count & ~3 : count;
    mapRow(
        grouped, [](float a, float b, float c) { return a + b + c; }, sums, values, values + 1, values + 2);
    for (int x = grouped; x < count; ++x) sums[x] = values[x] + (values[x + 1] + values[x + 2]);
}

void fiveSums(const float* values, int count, float* sums) {
    const auto formula = [](float a, float b, float c, float d, float e) { return a + b + (c + d + e); };
    mapRow(count, formula, sums, values, values + 1, values + 2, values + 3, values + 4);
    // An odd count leaves one sum without a partner; it is overwritten with the same five values
    // grouped differently.
    if (count % 2) {
        const float* const v = values + count - 1;
        sums[count - 1] = v[0] + v[1] + (v[2] + v[3]) + v[4];
    }
}

void sevenSums(const float* values, int count, bool lastRow, float* sums) {
    const auto formula = [](float a, float b, float c, float d, float e, float f, float g) {
        return a + b + c + d + (e + f + g);
    };
    mapRow(count, formula, sums, values, values + 1, values + 2, values + 3, values + 4, values + 5, values + 6);
    // Redoes the first four sums in another grouping. All four are written even if count is
    // smaller, so `sums` needs room for them.
    for (int x = 0; x < 4; ++x) {
        const float* const v = values + x;
        sums[x] = v[0] + v[1] + (v[2] + v[3]) + (v[4] + v[5] + v[6]);
    }
    // Must follow the loop above, since with count 1 or 3 both write this sum and this order has
    // to win.
    if (lastRow && count % 2) {
        const float* const v = values + count - 1;
        sums[count - 1] = v[0] + v[1] + v[2] + v[3] + (v[5] + v[6] + v[4]);
    }
}

// Each group of four sums comes from the group before it. A running sum covers whole fours of values, `rest` values
// remain.
template <int rest>
void groupedSums(const float* values, int count, int side, bool lastRow, float* sums) {
    const int whole = side - rest;
    const auto at = [=](int i) { return _mm_loadu_ps(values + i); };
    const auto two = [=](int i) { return at(i) + at(i + 1); };
    const auto four = [=](int i) { return two(i) + two(i + 2); };
    const bool regrouped = rest == 1 && lastRow;  // the last four and the rest are one sum

    __m128 running{};
    // Lane n of a vector belongs to the window starting n values further on, so four windows grow
    // at once. Regrouped with side 9, running covers values 0 to 4 and the remaining ones are 5 to
    // 8.
    for (int i = 0; i < whole - 4 * regrouped; i += 4) running += four(i);
    if (regrouped) running += at(whole - 4);

    const auto remaining = [=](int x) {
        const int i = x + whole;
        if (regrouped) return at(i - 3) + at(i) + two(i - 2);
        return rest == 1 ? at(i) : rest == 2 ? two(i) : two(i) + at(i + 2);
    };
    int x = 0;
    for (; x + 4 <= count; x += 4) {
        const int end = x + side;
        __m128 sum = running;
        if (rest == 3) {
            sum = running + at(end - 1) + two(end - 3);
        } else if (rest) {
            sum = running + remaining(x);
        }
        _mm_storeu_ps(sums + x, sum);
        if (regrouped) {
            // Dropping the first four of side values leaves side - 4, exactly what running held at
            // the start, so nothing is added.
            running = sum - four(x);
        } else if (rest < 2) {
            running = sum - four(x) + (rest ? two(end + 1) + at(end) : four(end));
        } else {
            // Here the new values come in before the old ones go. With side 10, running covers
            // values 0 to 7 and sum 0 to 9; adding 10 and 11 and removing 0 to 3 leaves 4 to 11.
            running = sum + (rest == 2 ? two(end) : at(end)) - four(x);
        }
    }
    if (x == count) return;

    // Two sums, then one, whose running sum has had its remaining values added and taken away by then.
    const __m128 others = remaining(x);
    __m128 sum = rest ? running + others : running, single = sum;
    if (rest && !regrouped) {
        if (count - x == 3) running = sum - others;
        single = rest == 3 && lastRow ? running + at(x + side - 1) + two(x + side - 3) : running + others;
    }
    // Gives 2 when two or three sums are left and 0 for one, so it is both the number copied and
    // the lane of the single sum.
    const int pairs = (count - x) & 2;
    std::memcpy(sums + x, &sum, pairs * sizeof(float));
    if (count % 2) sums[count - 1] = single[pairs];
}

}  // namespace

void windowSums(const float* values, int count, int side, bool lastRow, float* sums) {
    if (side == 3) return threeSums(values, count, lastRow, sums);
    if (side == 5) return fiveSums(values, count, sums);
    if (side == 7) return sevenSums(values, count, lastRow, sums);
    constexpr decltype(&groupedSums<0>) grouped[] = {groupedSums<0>, groupedSums<1>, groupedSums<2>, groupedSums<3>};
    grouped[side % 4](values, count, side, lastRow, sums);
}

void runningSums(const float* values, int count, int side, float* sums) {
    float sum = 0;
    for (int i = 0; i < side; ++i) sum += values[i];
    sums[0] = sum;
    // Each rounding error is carried into the sums after it. For side 3, values 1, 2, 3, 4 give 6,
    // then 6 - 1 + 4 = 9.
    for (int x = 1; x < count; ++x) sums[x] = sum = sum - values[x - 1] + values[x + side - 1];
}

void sumProducts(const int16_t* gradients, int count, float* sums, int step) {
    for (int x = 0; x < count; x += 4) {
        const auto four = [=](int row) {
            return _mm_loadl_epi64(reinterpret_cast<const __m128i*>(gradients + row * count + x));
        };
        // Rows 0, 2 and 4 hold dx, and 1, 3 and 5 dy. Interleaving two rows lets one multiply-add
        // handle both; the third is paired with zeros. dx of 3, -2 and 1 give 9 + 4, then 1, so
        // 14.
        const __m128i dx = _mm_unpacklo_epi16(four(0), four(2)), lastDx = _mm_cvtepu16_epi32(four(4));
        const __m128i dy = _mm_unpacklo_epi16(four(1), four(3)), lastDy = _mm_cvtepu16_epi32(four(5));
        const auto store = [=](int plane, __m128i a, __m128i b, __m128i lastA, __m128i lastB) {
            const __m128i sum = _mm_add_epi32(_mm_madd_epi16(a, b), _mm_madd_epi16(lastA, lastB));
            _mm_storeu_ps(sums + plane * step + x, _mm_cvtepi32_ps(sum));
        };
        store(0, dx, dx, lastDx, lastDx);
        store(1, dx, dy, lastDx, lastDy);
        store(2, dy, dy, lastDy, lastDy);
    }
}
