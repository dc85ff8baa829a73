// The standard deviation in a window around every place, from the integral images of the pixels and of their squares.
#include <cmath>

#include "core/float_control.h"
#include "core/operand.h"

namespace {

struct Corner {
    ptrdiff_t x, y;
};

// A window has four corners, whose entries a formula takes in their order here.
struct Upright {
    static constexpr int pixels = 1;  // times width x height
    // The last place is width - 1 and its right corners lie r.x + r.width further on, so a row
    // needs this many entries. Adding in int64_t keeps large sizes from overflowing before they
    // are checked.
    static int64_t entries(int64_t width, ImageRect r) { return r.x + width + r.width; }

    // Top left, top right, bottom left, bottom right, so a sum is a - b - c + d. A 7 x 7 window at
    // {0, 0} has (0, 0), (7, 0), (0, 7) and (7, 7).
    explicit Upright(ImageRect r)
        : corners{{r.x, r.y}, {r.x + r.width, r.y}, {r.x, r.y + r.height}, {r.x + r.width, r.y + r.height}} {}
    const Corner corners[4];
};

struct Tilted {
    // The sides run along (width, width) and (-height, height), which enclose twice width x
    // height: 6 for 3 x 1.
    static constexpr int pixels = 2;
    static int64_t entries(int64_t width, ImageRect r) { return r.x + width + r.y + r.width + r.height - 1; }

    explicit Tilted(ImageRect r) : Tilted({r.x - r.y, r.x + r.y}, r.width, r.height) {}
    // Top, right, bottom, left, so a sum is a - b + c - d. The rectangle {4, 0, 3, 1} gives (4,
    // 4), (7, 7), (6, 8) and (3, 5).
    Tilted(Corner top, int width, int height)
        : corners{top,
                  {top.x + width, top.y + width},
                  {top.x + width - height, top.y + width + height},
                  {top.x - height, top.y + height}} {}
    const Corner corners[4];
};

// formula(area) makes the function of the four sums and four squares.
template <class Window, class Sum, class Sqr, class Dst>
Status deviations(Image<const Sum> sums, Image<const Sqr> squares, Image<Dst> dst, ImageSize size, ImageRect rect,
                  auto formula) {
    const int64_t entries = Window::entries(size.width, rect);
    // The first fault in this order is the one reported, so moving a check changes the status of
    // calls that have several.
    if (Status status =
            firstOf({nonNull(sums.data, squares.data, dst.data), positive(size), holdRow<Sum>(entries, sums.step),
                     holdRow<Dst>(size.width, dst.step), holdRow<Sqr>(entries, squares.step),
                     wholeElements<Sum>(sums.step, dst.step), wholeElements<Sqr>(squares.step),
                     failIf(rect.x < 0 || rect.y < 0, StatusBadSize), positive({rect.width, rect.height})})) {
        return status;
    }
    const NoTraps scope;  // rounding leaves variances below 0
    const Window window(rect);
    // Multiplied in double, since an int would overflow from 65536 x 32768 on. The formula's
    // parameter then decides whether the area is rounded to float.
    const auto deviation = formula(double{Window::pixels} * rect.width * rect.height);
    for (ptrdiff_t y = 0; y < size.height; ++y) {
        const auto fill = [&](int from, int to, auto order) {
            // Corners are offsets from a place, so adding y and from slides the window over the
            // integral images.
            const auto at = [&](auto image, int i) {
                return image.row(y + window.corners[i].y) + window.corners[i].x + from;
            };
            mapRow(
                to - from, [=](auto... values) { return deviation(order, values...); }, dst.row(y) + from, at(sums, 0),
                at(sums, 1), at(sums, 2), at(sums, 3), at(squares, 0), at(squares, 1), at(squares, 2), at(squares, 3));
        };
        // A width of 45 splits into 40 places and 5. The tag tells the formula which part it is
        // in, because upright32s32f adds the squares in another order in each.
        const int whole = size.width & ~7;
        fill(0, whole, std::true_type{});
        fill(whole, size.width, std::false_type{});
    }
    return StatusOk;
}

// Sums that wrapped around still give the right difference.
float difference(uint32_t a, uint32_t b, uint32_t c, uint32_t d) {
    // If an integral passed 2^32 and wrapped to 5, then 5 less 4294967290 still gives 11. This
    // holds as long as the true result fits int32_t.
    return static_cast<float>(static_cast<int32_t>(a - b + c - d));
}

// A NaN compares false and passes through, unlike in upright32f, which turns it into 0.
template <class T>
T notNegative(T variance) {
    return variance < 0 ? 0 : variance;
}

// Adds a half and cuts off the fraction, so 2.5 at a factor of 1 gives 3. A NaN or a value out of
// range fails the comparison and gives INT32_MIN, because converting it would be undefined.
int32_t scaledRoot(double root, double factor) {
    const double scaled = root * factor + 0.5;
    return std::fabs(scaled) < 0x1p31 ? static_cast<int32_t>(scaled) : INT32_MIN;
}

// 2^-scaleFactor; beyond 30 either way the shift wraps around.
double scaleOf(int32_t scaleFactor) {
    // A scaleFactor of 3 gives 1/8, -3 gives 8 and 33 gives 1/2; at 31 the cast makes the power
    // negative. Negating in unsigned avoids an overflow for INT32_MIN.
    const auto power = [](uint32_t exponent) { return static_cast<int32_t>(1u << exponent % 32); };
    return scaleFactor < 0 ? power(0u - scaleFactor) : 1.0 / power(scaleFactor);
}

// The precision and the order of every step count: each function has its own.
const auto upright32f = [](float area) {
    return [scale = 1.0 / area](auto, float a, float b, float c, float d, double a2, double b2, double c2, double d2) {
        // The sums are subtracted in float and widened only for the scale, while the squares stay
        // in double until the variance is rounded.
        const double mean = ((a - b) + (d - c)) * scale;
        const float variance = static_cast<float>(((a2 - b2) + (d2 - c2)) * scale - mean * mean);
        return variance > 0 ? std::sqrt(variance) : 0.0f;
    };
};

const auto upright32s32f = [](float area) {
    // The squares come as double and are rounded to float by these parameters, before anything is
    // subtracted.
    return [=](auto inEights, int32_t a, int32_t b, int32_t c, int32_t d, float a2, float b2, float c2, float d2) {
        const float mean = difference(a, b, d, c) / area;
        const float squares = inEights ? a2 - b2 - c2 + d2 : (a2 - b2) + (d2 - c2);
        return std::sqrt(notNegative(squares / area - mean * mean));
    };
};

const auto tilted32f = [](double area) {
    return [=](auto, double a, double b, double c, double d, double a2, double b2, double c2, double d2) {
        const double mean = (a - b + c - d) / area;
        return std::sqrt(static_cast<float>(notNegative((a2 - b2 + c2 - d2) / area - mean * mean)));
    };
};

const auto tilted32s32f = [](float area) {
    return [=](auto, int32_t a, int32_t b, int32_t c, int32_t d, double a2, double b2, double c2, double d2) {
        const double mean = difference(a, b, c, d) / area;
        return std::sqrt(static_cast<float>(notNegative((a2 - b2 + c2 - d2) / area - mean * mean)));
    };
};

// Called in two steps: the first fixes the scale, the second, made by deviations, the area.
// Passing d before c fits the upright corners to the alternating signs of difference.
auto upright32s(int32_t scaleFactor) {
    return [factor = scaleOf(scaleFactor)](float area) {
        return [=](auto, int32_t a, int32_t b, int32_t c, int32_t d, int32_t a2, int32_t b2, int32_t c2, int32_t d2) {
            const float mean = difference(a, b, d, c) / area;
            const float variance = notNegative(difference(a2, b2, d2, c2) / area - mean * mean);
            return scaledRoot(std::sqrt(double{variance}), factor);
        };
    };
}

auto tilted32s(int32_t scaleFactor) {
    return [factor = scaleOf(scaleFactor)](float area) {
        return [=](auto, int32_t a, int32_t b, int32_t c, int32_t d, int32_t a2, int32_t b2, int32_t c2, int32_t d2) {
            const double mean = difference(a, b, c, d) / area;
            const double variance = notNegative(difference(a2, b2, c2, d2) / area - mean * mean);
            // The variance is rounded to float before its root here, while upright32s takes the
            // root in double.
            return scaledRoot(std::sqrt(static_cast<float>(variance)), factor);
        };
    };
}

}  // namespace

// The extra arguments become trailing parameters, and formula is pasted into the body, so
// upright32s(scaleFactor) can name one of them.
#define DEVIATIONS(name, Window, Sum, Sqr, Dst, formula, ...)                                                         \
    VEMCV_STATUS name(const Sum* pSrc, int32_t srcStep, const Sqr* pSqr, int32_t sqrStep, Dst* pDst, int32_t dstStep, \
                      ImageSize roiSize, ImageRect rect __VA_OPT__(, ) __VA_ARGS__) {                                 \
        return deviations<Window>(Image{pSrc, srcStep}, Image{pSqr, sqrStep}, Image{pDst, dstStep}, roiSize, rect,    \
                                  formula);                                                                           \
    }
DEVIATIONS(vemiRectStdDev_32f_C1R, Upright, float, double, float, upright32f)
DEVIATIONS(vemiRectStdDev_32s32f_C1R, Upright, int32_t, double, float, upright32s32f)
DEVIATIONS(vemiRectStdDev_32s_C1RSfs, Upright, int32_t, int32_t, int32_t, upright32s(scaleFactor), int32_t scaleFactor)
DEVIATIONS(vemiTiltedRectStdDev_32f_C1R, Tilted, float, double, float, tilted32f)
DEVIATIONS(vemiTiltedRectStdDev_32s32f_C1R, Tilted, int32_t, double, float, tilted32s32f)
DEVIATIONS(vemiTiltedRectStdDev_32s_C1RSfs, Tilted, int32_t, int32_t, int32_t, tilted32s(scaleFactor),
           int32_t scaleFactor)
