/*
 * Writes the square root of each float by two methods. Exact roots run until dst reaches a 16-byte
 * boundary, blocks of 16 try the estimate, and exact roots finish the rest, all under one NoTraps.
 */
#include "core/vector_math.h"

#include <xmmintrin.h>

#include <algorithm>
#include <cmath>
#include <limits>

#include "core/float_control.h"
#include "core/operand.h"

namespace {

// Four roots by estimate; `normal` loses the lanes whose input is not normal and positive.
__m128 estimatedRoots(const float* src, __m128& normal) {
    const __m128 x = _mm_loadu_ps(src), r = _mm_rsqrt_ps(x), p = _mm_mul_ps(x, r);
    const __m128 half = _mm_mul_ps(p, _mm_set1_ps(-0.5f));
    // Zero, subnormals, negative numbers, infinity and NaN make half either NaN or minus infinity,
    // so the comparison clears their lanes.
    normal = _mm_and_ps(normal, _mm_cmpgt_ps(half, _mm_set1_ps(-std::numeric_limits<float>::infinity())));
    return _mm_mul_ps(_mm_sub_ps(_mm_mul_ps(r, p), _mm_set1_ps(3)), half);
}

}  // namespace

void squareRoots(const float* src, float* dst, size_t count) {
    const NoTraps scope;
    const auto exactRoots = [](const float* from, float* to, size_t n) {
        mapRow(
            n, [](float x) { return std::sqrt(x); }, to, from);
    };
    const size_t head = std::min<size_t>(-(reinterpret_cast<uintptr_t>(dst) >> 2) & 3, count);
    exactRoots(src, dst, head);
    size_t i = head;
    for (; count - i >= 16; i += 16) {
        __m128 normal = _mm_castsi128_ps(_mm_set1_epi32(-1)), roots[4];
        for (int k = 0; k < 4; ++k) roots[k] = estimatedRoots(src + i + 4 * k, normal);
        // The block is stored only after this loop, since in place the exact roots still need the
        // input.
        for (int k = 0; k < 4 && _mm_movemask_ps(normal) != 0xF; ++k) {
            roots[k] = _mm_sqrt_ps(_mm_loadu_ps(src + i + 4 * k));
        }
        for (int k = 0; k < 4; ++k) _mm_storeu_ps(dst + i + 4 * k, roots[k]);
    }
    exactRoots(src + i, dst + i, count - i);
}
