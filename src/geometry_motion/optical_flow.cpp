// Follows points from one image to the next: from the coarsest pyramid layer down, a window of the second image moves
// until it looks like the surroundings of the point in the first.
#include <cfloat>
#include <cmath>

#include "core/lanes.h"
#include "features/derivative.h"
#include "geometry_motion/bilinear.h"

// Callers know this layout.
struct OpticalFlowPyrLKState {
    ImageSize region;  // layers smaller than it have their gradients computed once for all points
    int32_t workSets;
    DataTypeCode type;
    int32_t reserved, hint, side;
    // An absolute address inside the buffer that also holds this struct, so a state copied
    // elsewhere would go on using the old buffer.
    uint8_t* work;
};

namespace {

// What windows hold: pixels and their derivatives, those of 8-bit images times 128.
template <class Src>
using Value = std::conditional_t<std::is_same_v<Src, uint8_t>, int16_t, float>;

// Half open: `end` is the first index that no longer belongs to it, and begin == end means empty.
struct Range {
    int begin, end;
    bool operator==(const Range&) const = default;
};
// Disjoint ranges give an empty one instead of a negative length: {0, 5} and {7, 9} have begin 7
// and min(5, 9) = 5, which is raised to 7, so the result is {7, 7}.
Range common(Range a, Range b) {
    const int begin = std::max(a.begin, b.begin);
    return {begin, std::max(begin, std::min(a.end, b.end))};
}

// Counts from the upper left corner of the side x side window, not of the image. One area
// therefore cuts matching parts out of the difference and both gradients.
struct Area {
    Range x, y;
    bool operator==(const Area&) const = default;
    // Equality is enough as a test because `common` never lets an end fall before its begin.
    bool empty() const { return x.begin == x.end || y.begin == y.end; }
    ImageSize size() const { return {x.end - x.begin, y.end - y.begin}; }
    template <class T>
    Image<T> of(Image<T> image) const {
        // The step stays that of the whole window, so row(0) of the result is row y.begin of
        // `image`.
        return {image.row(y.begin) + x.begin, image.step};
    }
};

struct Vector {
    double x, y;
};

ImagePoint32f scaled(ImagePoint32f p, double factor) {
    return {static_cast<float>(p.x * factor), static_cast<float>(p.y * factor)};
}
// Divides instead of multiplying by the reciprocal, which could round differently in the last bit.
ImagePoint32f unscaled(ImagePoint32f p, double factor) {
    return {static_cast<float>(p.x / factor), static_cast<float>(p.y / factor)};
}
ImagePoint32f moved(ImagePoint32f p, double x, double y) {
    return {static_cast<float>(p.x + x), static_cast<float>(p.y + y)};
}

// The sums of a * x and a * y. For floats their order is part of the result.
Vector products(ImageSize size, Image<float> a, Image<float> x, Image<float> y) {
    Vector sum = {0, 0};
    for (int i = 0; i < size.height; ++i) {
        const float *const rowA = a.row(i), *const rowX = x.row(i), *const rowY = y.row(i);
        for (int j = 0; j < size.width; ++j) {
            // Widened before multiplying: the product of two 24-bit mantissas fits a double
            // exactly, so only the additions round.
            sum.x += double{rowA[j]} * rowX[j];
            sum.y += double{rowA[j]} * rowY[j];
        }
    }
    return sum;
}
// Integer sums don't depend on their order, so this overload may add eight columns at a time. The
// lanes are gathered in 64 bits and turned into a double only at the end.
Vector products(ImageSize size, Image<int16_t> a, Image<int16_t> x, Image<int16_t> y) {
    __m128i sumX = _mm_setzero_si128(), sumY = sumX;
    const auto add = [](__m128i& sum, __m128i pairs) {  // two products fit 32 bits, more may not
        // Widens the lower two of the four 32-bit sums; the shift by 8 bytes in the next statement
        // brings down the upper two.
        sum = _mm_add_epi64(sum, _mm_cvtepi32_epi64(pairs));
        sum = _mm_add_epi64(sum, _mm_cvtepi32_epi64(_mm_srli_si128(pairs, 8)));
    };
    // Loaded from offset n, this gives a mask whose last n lanes are ones. For width 13 the loop
    // covers columns 0 to 7, the last load starts at column 5, and offset 5 masks out columns 5 to
    // 7, which were already added. For a multiple of 8 the mask is all zeros and nothing is added
    // twice.
    alignas(16) static constexpr int16_t lastOnes[16] = {0, 0, 0, 0, 0, 0, 0, 0, -1, -1, -1, -1, -1, -1, -1, -1};
    int64_t restX = 0, restY = 0;
    for (int i = 0; i < size.height; ++i) {
        const int16_t *const rowA = a.row(i), *const rowX = x.row(i), *const rowY = y.row(i);
        const auto eight = [&](int j, __m128i factors) {
            add(sumX, _mm_madd_epi16(factors, load<__m128i>(rowX + j)));
            add(sumY, _mm_madd_epi16(factors, load<__m128i>(rowY + j)));
        };
        // A row this short has no eight values to load, and `last` below would be negative,
        // reading before the row.
        if (size.width < 8) {
            for (int j = 0; j < size.width; ++j) {
                restX += rowA[j] * rowX[j];
                restY += rowA[j] * rowY[j];
            }
            continue;
        }
        for (int j = 0; j + 8 <= size.width; j += 8) eight(j, load<__m128i>(rowA + j));
        const int last = size.width - 8;  // of these the sums lack no more than the last ones
        eight(last, _mm_and_si128(load<__m128i>(rowA + last), load<__m128i>(lastOnes + size.width % 8)));
    }
    const auto total = [](__m128i sum, int64_t rest) {
        int64_t halves[2];
        _mm_storeu_si128(reinterpret_cast<__m128i*>(halves), sum);
        return static_cast<double>(halves[0] + halves[1] + rest);
    };
    return {total(sumX, restX), total(sumY, restY)};
}

// The derivatives by the pixel, dx to the right and dy downwards.
template <class T>
struct Gradients {
    Image<T> dx, dy;
};

// `pixels` reaches one pixel further on every side.
template <class T>
void windowGradients(Image<T> pixels, ImageSize size, Image<T> dx, Image<T> dy) {
    // The weights are 3/32, 10/32 and 3/32. They add up to one half, which makes up for
    // differences being taken over two pixels: a ramp rising by 1 per pixel gives differences of 2
    // and a derivative of 1.
    constexpr auto smooth = [](float a, float b, float c) { return 0.09375f * a + 0.3125f * b + 0.09375f * c; };
    for (int y = 0; y < size.height; ++y) {
        // Because of the margin, output (x, y) is centred on input (x + 1, y + 1), so indices from
        // 0 to 2 further on are read and none is negative.
        const T *const a = pixels.row(y), *const b = pixels.row(y + 1), *const c = pixels.row(y + 2);
        T *const toX = dx.row(y), *const toY = dy.row(y);
#pragma GCC ivdep
        for (int x = 0; x < size.width; ++x) {
            const auto difference = [x](const T* row) { return static_cast<float>(row[x + 2] - row[x]); };
            const auto mean = [=](const T* row) { return smooth(row[x], row[x + 1], row[x + 2]); };
            toX[x] = stored<T>(smooth(difference(a), difference(b), difference(c)));
            toY[x] = stored<T>(mean(c) - mean(a));
        }
    }
}

// Follows single points through single layers; `opticalFlow` decides the order. The methods are
// const but write through the pointers: all points share one set of windows, which `follow` fills
// anew, so two points can't be followed at the same time with one tracker. The pyramids are held
// by reference and must outlive it.
template <class Src>
struct Tracker {
    using T = Value<Src>;
    static constexpr bool isByte = std::is_same_v<Src, uint8_t>, isFloat = std::is_same_v<Src, float>;

    const Pyramid &first, &second;
    const ImagePoint32f* points;
    ImagePoint32f* results;
    int8_t* statuses;
    float* errors;
    int32_t side, iterations;
    double shortestStep;  // squared
    Image<T> pixels;      // the first image around a point, one pixel further on every side than the other windows
    Image<T> difference;  // from the second image
    Gradients<T> gradients;
    WorkArea work;

    static Image<const Src> layer(const Pyramid& pyramid, int level) {
        return {reinterpret_cast<const Src*>(pyramid.layerImages[level]), pyramid.layerSteps[level]};
    }

    // Layers are checked when a point reaches them, so a bad one makes points get lost instead of
    // failing the call. The size is read from the first pyramid alone and applied to both.
    bool usable(int level) const {
        const Image<const Src> a = layer(first, level), b = layer(second, level);
        const ImageSize size = first.layerSizes[level];
        return firstOf({nonNull(a.data, b.data), positive(size), holdRow<Src>(size.width, a.step, b.step),
                        wholeElements<Src>(a.step, b.step)}) == StatusOk;
    }

    // Derivatives of a whole layer, for `follow` to cut windows from. For an unusable layer the
    // images are empty, but `follow` makes the same check before it touches them.
    Gradients<T> layerGradients(int level) const {
        if (!usable(level)) return {};
        const ImageSize size = first.layerSizes[level];
        // Taking from a copy leaves `work` where it was, so the next layer reuses the same memory.
        // The gradients of one layer are thus valid only until this is called again.
        WorkArea free = work;
        const auto plane = [&] {
            return Image<T>{free.take<T>(size.width * size.height), ptrdiff_t{size.width} * ptrdiff_t{sizeof(T)}};
        };
        const Gradients<T> all{plane(), plane()};
        // Taken last and with no length: it marks where the remaining memory begins, after both
        // planes.
        void* const buffer = free.take<char>(0);
        derivatives<Scharr3, Src>(layer(first, level), size, BorderReplicate, 0, all.dx, all.dy, buffer, [&](int y) {
            // Brings the raw sums to the scale of `windowGradients`. A ramp of 1 per pixel gives a
            // Scharr sum of 2 * (3 + 10 + 3) = 32; times 1/32 that is 1, and for bytes times 4 it
            // is 128. The largest byte sum, 255 * 16 * 4 = 16320, still fits int16_t.
            const auto normalised = [](T sum) { return static_cast<T>(isByte ? sum * 4 : sum * (1 / 32.0f)); };
            for (T* row : {all.dx.row(y), all.dy.row(y)}) mapRow(size.width, normalised, row, row);
        });
        return all;
    }

    // Bytes take fixed-point weights that leave the result 128 times larger: 255 becomes 32640,
    // which just fits int16_t.
    static auto weights(float x, float y) {
        if constexpr (isByte) {
            return FixedWeights(x, y, -7);
        } else {
            return FloatWeights(x, y);
        }
    }

    void cutGradients(const Gradients<T>& all, const WindowAxis& x, const WindowAxis& y, const Area& area) const {
        constexpr float least = isByte ? 0 : 1e-6f;
        // Float weights even for 8-bit images, since the gradients already carry their factor of
        // 128.
        const FloatWeights weights(atLeast(least, x.fraction), atLeast(least, y.fraction));
        const auto cut = [&](Image<T> from, Image<T> to) {
            // `x` and `y` describe the window of side + 2, which starts one pixel before the one
            // that `area` counts from, hence the + 1.
            const T* const start = from.row(y.first + 1 + area.y.begin) + x.first + 1 + area.x.begin;
            interpolate(Image<const T>{start, from.step}, area.of(to), area.size(), weights,
                        !isByte && smallWindow(area.size()));
        };
        cut(all.dx, gradients.dx);
        cut(all.dy, gradients.dy);
    }

    // Interpolates all of the window that lies in the second image, but subtracts the first image
    // only within `area`. Outside `area` the window then holds plain pixels, so readers must keep
    // to `area`.
    void cutDifference(Image<const Src> src, const WindowAxis& x, const WindowAxis& y, const Area& area) const {
        const Area inside{{x.begin, x.end}, {y.begin, y.end}};
        interpolate(Image<const Src>{src.row(y.first + y.begin) + x.first + x.begin, src.step}, inside.of(difference),
                    inside.size(), weights(x.fraction, atLeast(isFloat ? 1e-6f : 1e-9f, y.fraction)),
                    !isFloat || smallWindow(inside.size()));
        // The sign of this difference decides which way the step in `follow` points, so the two
        // belong together.
        const auto minus = [](T a, T b) { return static_cast<T>(a - b); };
        const Image<T> dst = area.of(difference);
        // row(1) + 1 skips the margin of `pixels`, so that both windows count from the same
        // corner.
        map(area.size(), minus, dst, area.of(Image<T>{pixels.row(1) + 1, pixels.step}), dst);
    }

    // The root of the mean square, in units of the image: bytes that differ by 2 everywhere are
    // stored as 256, and 256 / 128 gives 2 again. An area one pixel wide or high leaves nothing to
    // sum, and the test for a positive sum returns before the division by zero.
    float meanError(Area area) const {  // without the last row and column
        const ImageSize size = {area.size().width - 1, area.size().height - 1};
        const Image<T> values = area.of(difference);
        const double sum = products(size, values, values, values).x;
        if (!(sum > 0)) return 0;
        return static_cast<float>(std::sqrt(sum / (double(size.width) * size.height)) * (isByte ? 1 / 128.0 : 1));
    }

    // A lost point keeps level + 1 and a followed one has level, so 0 means followed down to the
    // finest layer. Always returns false so that `follow` can return its result directly.
    bool lose(int i, int level) const {
        statuses[i] = static_cast<int8_t>(level + 1);
        errors[i] = 0;
        return false;
    }

    // Moves `place` to where the surroundings of point i lie in the second image, unless they get lost.
    bool follow(int i, int level, const Gradients<T>* ofLayer, ImagePoint32f& place) const {
        statuses[i] = static_cast<int8_t>(level);
        if (!usable(level)) return lose(i, level);

        const ImageSize size = first.layerSizes[level];
        const double scale = first.layerScales[level];
        const ImagePoint32f point = scaled(points[i], scale);
        const WindowAxis x(point.x, side + 2, size.width), y(point.y, side + 2, size.height);
        copyWindow(layer(first, level), size, pixels, {side + 2, side + 2}, x, y, weights(x.fraction, y.fraction));
        // Moves the visible part from the coordinates of the larger window to those of the inner
        // one. With side 5, columns 3 to 7 of the larger window become {2, 6} and are cut to {2,
        // 5}.
        const Area inside = {common({x.begin - 1, x.end - 1}, {0, side}), common({y.begin - 1, y.end - 1}, {0, side})};
        // A point that leaves the image still reports where it was last. The other losses leave
        // results[i] as it was.
        const auto vanish = [&] {
            results[i] = unscaled(place, scale);
            return lose(i, level);
        };
        if (inside.empty()) return vanish();
        if (ofLayer != nullptr) {
            cutGradients(*ofLayer, x, y, inside);
        } else {
            // The same offset in `pixels` lies one pixel further up and left, which is just the
            // margin `windowGradients` expects.
            windowGradients(inside.of(pixels), inside.size(), inside.of(gradients.dx), inside.of(gradients.dy));
        }

        Area area = {};
        // The first step is larger than the image, so that the test for going back and forth has
        // nothing plausible to cancel in the first round.
        Vector xx = {}, yy = {}, step = {double(size.width) + size.height, double(size.width) + size.height};
        for (int k = 0; k < iterations; ++k) {
            const WindowAxis toX(place.x, side, size.width), toY(place.y, side, size.height);
            const Area last =
                std::exchange(area, {common(inside.x, {toX.begin, toX.end}), common(inside.y, {toY.begin, toY.end})});
            if (area.empty()) return vanish();
            cutDifference(layer(second, level), toX, toY, area);

            const Image<T> dx = area.of(gradients.dx), dy = area.of(gradients.dy);
            // The gradients stay put while the second window moves, so these sums change only with
            // the visible area. `area` starts out empty and an empty one has returned above, so
            // the first round always computes them.
            if (area != last) {
                xx = products(area.size(), dx, dx, dy);
                yy = products(area.size(), dy, dx, dy);
            }
            const Vector b = products(area.size(), area.of(difference), dx, dy);
            // Close to zero where the surroundings are flat or change in one direction only; the
            // step then has no unique solution.
            const double determinant = xx.x * yy.y - xx.y * xx.y;
            if (determinant < DBL_EPSILON) return lose(i, level);
            // Solves the 2 x 2 system for the step by Cramer's rule. With xx = {4, 0}, yy = {0, 2}
            // and b = {2, 1} the determinant is 8 and the step {0.5, 0.5}. The factor 128 of bytes
            // occurs to the fourth power above and below the line, so the step is in pixels.
            const Vector previous =
                std::exchange(step, {(yy.y * b.x - xx.y * b.y) / determinant, (xx.x * b.y - xx.y * b.x) / determinant});
            place = moved(place, step.x, step.y);
            // Tested after moving, so the last short step still counts. With a threshold of 0 this
            // never ends the loop.
            if (step.x * step.x + step.y * step.y < shortestStep) break;
            const float tiny = std::sqrt(FLT_EPSILON);
            if (std::abs(previous.x + step.x) < tiny && std::abs(previous.y + step.y) < tiny) {  // back and forth
                // Settles halfway between the two places: after steps of 0.2 and -0.2 the point is
                // back where it began, and taking back half of the last step puts it at 0.1.
                place = moved(place, -0.5 * step.x, -0.5 * step.y);
                break;
            }
        }
        // `difference` was cut before the last step, so the error belongs to the place just before
        // it.
        if (level == 0) errors[i] = meanError(area);
        return true;
    }
};

// On entry pNext holds the guesses where the search begins, in coordinates of the full image, and
// it receives the results. Small layers are handled one at a time for all points, so that they
// share the gradients; from the first large layer on, each point goes down to layer 0 by itself.
template <class Src>
Status opticalFlow(const Pyramid* pPyr1, const Pyramid* pPyr2, const ImagePoint32f* pPrev, ImagePoint32f* pNext,
                   int8_t* pStatus, float* pError, int32_t count, int32_t side, int32_t maxLevel, int32_t iterations,
                   float threshold, const OpticalFlowPyrLKState* pState) {
    // Comes before the other checks because the next line already reads both pyramids.
    if (Status status = nonNull(pPyr1, pPyr2, pState, pPrev, pNext, pStatus, pError)) return status;
    const int32_t coarsest = std::min({pPyr1->topLevel, pPyr2->topLevel, INT8_MAX - 1});  // statuses go one further
    if (Status status =
            firstOf({failIf(count < 1 || side < 1 || side != pState->side, StatusBadSize),
                     failIf(maxLevel < 0 || maxLevel > coarsest || iterations < 1 || threshold < 0, StatusBadArgument),
                     failIf(pState->type != typeOf<Src>, StatusBadArgument)})) {
        return status;
    }
    using T = Value<Src>;
    // The four windows are taken from here while the tracker is initialised. Initialisers run in
    // the order of the members, so `.work` comes last and holds what the windows left over.
    WorkArea work{pState->work};
    const auto window = [&] {
        return Image<T>{work.take<T>((side + 2) * (side + 2)), ptrdiff_t{side + 2} * ptrdiff_t{sizeof(T)}};
    };
    const Tracker<Src> tracker = {.first = *pPyr1,
                                  .second = *pPyr2,
                                  .points = pPrev,
                                  .results = pNext,
                                  .statuses = pStatus,
                                  .errors = pError,
                                  .side = side,
                                  .iterations = iterations,
                                  .shortestStep = threshold * threshold,
                                  .pixels = window(),
                                  .difference = window(),
                                  .gradients = {window(), window()},
                                  .work = work};

    const auto scale = [&](int level) { return pPyr1->layerScales[level]; };
    // Reaching the region in one direction is enough. Whole-layer gradients are thus computed only
    // for layers that are smaller in both, for which the state was sized.
    const auto large = [&](int level) {
        const ImageSize size = pPyr1->layerSizes[level];
        return size.width >= pState->region.width || size.height >= pState->region.height;
    };
    // Makes all points look as if they had just come through the layer above. A layer takes only
    // points whose status is its level + 1: with maxLevel 3 all start at 4, and one lost in layer
    // 2 keeps 3, while layer 1 looks for 2 and passes over it.
    std::fill_n(pStatus, count, static_cast<int8_t>(maxLevel + 1));
    int top = maxLevel;
    for (; top >= 0 && !large(top); --top) {
        const auto gradients = tracker.layerGradients(top);
        for (int i = 0; i < count; ++i) {
            if (pStatus[i] != top + 1) continue;
            ImagePoint32f place = scaled(pNext[i], scale(top));
            if (tracker.follow(i, top, &gradients, place)) pNext[i] = unscaled(place, scale(top));
        }
    }
    for (int i = 0; i < count; ++i) {
        // With top below 0 the loop above has finished all layers, and there is no scale to look
        // up.
        if (top < 0 || pStatus[i] != top + 1) continue;
        ImagePoint32f place = scaled(pNext[i], scale(top));
        int level = top;
        while (tracker.follow(i, level, nullptr, place) && level > 0) {
            // From one layer to the next finer one, using the scale of layer 1 for every stage:
            // this relies on all layers shrinking by the same factor. If that is 0.5, a place at
            // 10 goes on at 20.
            place = scaled(place, 1 / scale(1));
            --level;
        }
        // Points lost on the way keep what `follow` or the loop over small layers wrote.
        if (pStatus[i] == 0) pNext[i] = place;
    }
    return StatusOk;
}

Status flowStateSize(int32_t side, ImageSize region, DataTypeCode type, int32_t* pSize) {
    if (Status status =
            firstOf({failIf(side < 1, StatusBadSize), positive(region),
                     failIf(type != DataType8u && type != DataType16u && type != DataType32f, StatusBadDataType),
                     nonNull(pSize), moderate(side, region.width, region.height)})) {
        return status;
    }
    // The 64-bit 3 widens the sums and the product before they can overflow.
    const int64_t window = (side + int64_t{3}) * (side + 3);
    const ImageSize size = {region.width + 5, region.height + 5};
    // Of the multiples of `layer` below, 4 bytes per pixel hold two int16_t gradients and 8 hold
    // two float ones, as `layerGradients` takes them.
    const int64_t layer = int64_t{size.width} * size.height, derivative = derivativeBufferSize(size, 1, type);
    if (type == DataType8u) return storeSize(40 * window + 2 * derivative + 4 * layer + 90, pSize);
    return storeSize(48 * window + 4 * derivative + (type == DataType16u ? 12 : 8) * layer + 84, pSize);
}

// Allocates nothing: the state and its work memory both lie in pStateBuf, which must have the size
// computed for the same region, side and type and must live as long as the state.
Status initFlow(OpticalFlowPyrLKState** ppState, ImageSize region, int32_t side, int32_t hint, uint8_t* pStateBuf,
                DataTypeCode type) {
    if (Status status = firstOf({failIf(side < 1, StatusBadSize), positive(region), nonNull(ppState, pStateBuf)})) {
        return status;
    }
    const auto state = reinterpret_cast<OpticalFlowPyrLKState*>(pStateBuf);
    state->region = region;
    state->workSets = 1;
    state->type = type;
    state->hint = hint;
    state->side = side;
    state->work = alignUp<uint8_t>(state + 1, 16);
    *ppState = state;
    return StatusOk;
}

}  // namespace

VEMCV_STATUS vemiOpticalFlowPyrLKGetSize(int32_t winSize, ImageSize roiSize, int32_t dataType, int32_t,
                                         int32_t* pStateSize) {
    return flowStateSize(winSize, roiSize, dataType, pStateSize);
}

// Init records the type of its pixels in the state, and the tracking function of another type
// refuses that state.
#define OPTICAL_FLOW(types, Src)                                                                                       \
    VEMCV_STATUS vemiOpticalFlowPyrLKInit_##types##_C1R(OpticalFlowPyrLKState** ppState, ImageSize roiSize,            \
                                                        int32_t winSize, int32_t hint, uint8_t* pStateBuf) {           \
        return initFlow(ppState, roiSize, winSize, hint, pStateBuf, typeOf<Src>);                                      \
    }                                                                                                                  \
    VEMCV_STATUS vemiOpticalFlowPyrLK_##types##_C1R(const Pyramid* pPyr1, const Pyramid* pPyr2,                        \
                                                    const ImagePoint32f* pPrev, ImagePoint32f* pNext, int8_t* pStatus, \
                                                    float* pError, int32_t numFeat, int32_t winSize, int32_t maxLev,   \
                                                    int32_t maxIter, float threshold, OpticalFlowPyrLKState* pState) { \
        return opticalFlow<Src>(pPyr1, pPyr2, pPrev, pNext, pStatus, pError, numFeat, winSize, maxLev, maxIter,        \
                                threshold, pState);                                                                    \
    }
OPTICAL_FLOW(8u, uint8_t)
OPTICAL_FLOW(16u, uint16_t)
OPTICAL_FLOW(32f, float)
