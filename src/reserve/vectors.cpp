/*
 * Computes the angles and the scaled lengths of rows of vectors. arctangents works in blocks: a
 * polynomial runs over the whole block, then elements with an unusual operand are computed again
 * in double precision, and only then is the block copied out. magnitudes needs one pass, in double
 * precision throughout.
 */
#include "reserve/vectors.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "core/float_control.h"
#include "core/operand.h"

namespace {

// The order of the operations fixes the result to the bit.
float ordinaryArctangent(float y, float x) {
    constexpr float a[] = {-0.3333304226398468f,   0.1999192088842392f,   -0.1419752836227417f,
                           0.1061486303806305f,    -0.07444412261247635f, 0.041934505105018616f,
                           -0.015573070384562016f, 0.0027187317609786987f};
    constexpr float pi = std::numbers::pi_v<float>;
    const float ay = std::fabs(y), ax = std::fabs(x);
    const bool flat = ay < ax;
    // Keeps the ratio within -1 and 1, where the polynomial is used. For y = 2, x = 1 it is -0.5,
    // whose arctangent of about -0.464 plus pi / 2 gives 1.107.
    const float r = (flat ? ay : -ax) / (flat ? ax : ay), z = r * r, w = z * z;
    const float even = ((a[7] * w + a[5]) * w + a[3]) * w + a[1], odd = ((a[6] * w + a[4]) * w + a[2]) * w + a[0];
    const float angle = r * ((w * even + 1) + z * odd) + (flat ? 0 : pi / 2);
    // The angle so far belongs to the first quadrant. For y = x = -1 it is pi / 4, becomes 3 pi /
    // 4 because x is negative, and takes the sign of y.
    return std::copysign(x < 0 ? pi - angle : angle, y);
}

// Zero, tiny, huge, infinite or NaN: the ordinary way would lose its accuracy.
bool special(float v) { return !(std::fabs(v) >= 0x1p-125f && std::fabs(v) < 0x1p123f); }

float exactArctangent(float y, float x) {
    const X87Control standard;
    return static_cast<float>(std::atan2(static_cast<double>(y), static_cast<double>(x)));
}

}  // namespace

void arctangents(const float* y, const float* x, float* dst, size_t count) {
    const FloatControl standard(FloatControl::settings, FloatControl::masked);
    constexpr size_t most = 64;
    float angles[most];  // the destination may be a source
    for (size_t done = 0; done < count; done += most) {
        const size_t n = std::min(most, count - done);
        const float *py = y + done, *px = x + done;
        mapRow(n, ordinaryArctangent, angles, py, px);
        // Collected without branches, so that a block of ordinary values skips the slow loop
        // altogether.
        int specials = 0;
        for (size_t i = 0; i < n; ++i) specials |= special(py[i]) | special(px[i]);
        for (size_t i = 0; specials && i < n; ++i) {
            if (special(py[i]) || special(px[i])) angles[i] = exactArctangent(py[i], px[i]);
        }
        std::copy_n(angles, n, dst + done);
    }
}

void magnitudes(const int16_t* a, const int16_t* b, int16_t* dst, size_t count, int scaleFactor) {
    const double scale = std::ldexp(1.0, -scaleFactor);
    const auto magnitude = [=](int16_t p, int16_t q) {
        const double x = p, y = q;  // a single-precision root is not exact enough
        // The limit comes before the conversion, since two components of -32768 have a length of
        // about 46341, too much for int16_t. With a scale factor of 1, (3, 4) gives 2.5 and so 2.
        return static_cast<int16_t>(
            static_cast<int>(std::min(__builtin_roundeven(std::sqrt(x * x + y * y) * scale), 32767.0)));
    };
    mapRow(count, magnitude, dst, a, b);
}
