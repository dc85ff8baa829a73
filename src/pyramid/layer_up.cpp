// Makes a layer larger: every pixel is spread over the destination with the kernel, along the rows and then down the
// columns, and every result is divided by the weight that reached it.
#include "core/lanes.h"
#include "filters/eight_floats.h"
#include "filters/integer_sums.h"
#include "filters/row_ring.h"
#include "pyramid/layer_state.h"

namespace {

// The pixels of the source that make a column of the destination.
struct Column {
    uint16_t skipped, count;  // from the first one of the column before
    float reciprocal;         // of their weight
};

// What lies behind a state. All but the kernel serves one call. The source is spread one row or four at a time.
template <class T, int channels, int together = 1>
struct UpMemory {
    using Extended = std::conditional_t<together == 1, T, float>;
    TapOf<T>* kernel;
    PixelOf<Extended, channels * together>* extended;  // rows of the source side by side, with mirrored ends
    Column* columns;
    float* weights;
    int* halves;   // 1 if a half is added to a byte's product before it is truncated
    int ringRows;  // of the source, in use at a time
    char* ring;
    int64_t end;

    UpMemory(const LayerState* state, ImageSize size, float rate, int64_t kernelSize) {
        if (std::isnan(rate)) rate = 2;  // no image will come
        const int64_t columnCount = largestUp(size.width, rate), extendedWidth = size.width + kernelSize - 1;
        WorkArea block(state + 1, 32);
        kernel = block.take<TapOf<T>>(kernelSize);
        extended = block.take<PixelOf<Extended, channels * together>>(extendedWidth);
        columns = block.take<Column>(columnCount);
        weights = block.take<float>(extendedWidth * kernelSize);
        halves = block.take<int>(sizeof(T) == 1 ? extendedWidth : 0);
        const int64_t reached = static_cast<int64_t>(static_cast<float>(kernelSize - 1) / rate) + 2;
        ringRows = static_cast<int>(std::min(roundUp(size.height, together), reached + together - 1));
        ring = block.take<char>(ringRows * roundUp(columnCount * channels * sizeof(float), 16));
        end = block.end;
    }
};

// The public formula counts on rates up to 2 and on a work area for whole images.
template <class T, int channels>
int64_t stateSize(ImageSize size, float rate, int64_t k) {
    constexpr bool isFloat = sizeof(T) == 4;
    const int64_t w = size.width, h = size.height, longest = std::max(w, h), area = (w + k - 1) * (h + k - 1);
    const int64_t formula =
        isFloat ? 4 * channels * area + 2 * (4 * k + 4 * channels * (area + k + longest - 1) + 116) + 32
                : 2 * channels * area + 2 * (2 * k + 4 * channels * (area + 2 * (k + longest) - 2) + 116) + 32;
    return blockSize(formula, UpMemory<T, channels>(nullptr, size, rate, k).end);
}

// Here a rate that is no number passes; layer-up itself refuses it.
Status initialisable(ImageSize size, float rate, int32_t kernelSize) {
    return firstOf({positive(size), failIf(rate <= 1 || rate > 10, StatusBadArgument), oddKernel(kernelSize)});
}

template <class T, int channels>
Status getSize(ImageSize size, float rate, int32_t kernelSize, int32_t* pStateSize) {
    if (Status status = firstOf({initialisable(size, rate, kernelSize), nonNull(pStateSize),
                                 moderate(size.width, size.height, kernelSize)})) {
        return status;
    }
    return storeSize(stateSize<T, channels>(size, rate, kernelSize), pStateSize);
}

// Integer taps get 13 fractional bits, rounded.
template <class T>
auto normalisation(const TapOf<T>* taps, int size) {
    if constexpr (std::is_same_v<T, float>) {
        return toSumOne(taps, size);
    } else {
        float sum = taps[size / 2];
        for (int i = 0; i < size / 2; ++i) sum += static_cast<float>(2 * taps[i]);
        return [=](int tap) {
            if (sum == 0) return tap;
            return static_cast<int>(static_cast<float>(tap) / sum * 16384.0f + 0.5f) >> 1;
        };
    }
}

template <class T, int channels>
Status init(PyramidLayerUpState** ppState, ImageSize size, float rate, const TapOf<T>* pKernel, int32_t kernelSize,
            PyramidMode mode, uint8_t* pStateBuffer) {
    if (Status status = firstOf({initialisable(size, rate, kernelSize), nonNull(ppState, pKernel, pStateBuffer),
                                 failIf(mode != PyramidModeSmooth, StatusBadArgument)})) {
        return status;
    }
    constexpr int binomial[] = {1, 4, 6, 4, 1};
    auto* const state = reinterpret_cast<PyramidLayerUpState*>(pStateBuffer);
    const UpMemory<T, channels> memory(state, size, rate, kernelSize);
    const bool isBinomial = sizeof(T) < 4 && kernelSize == 5 && std::equal(binomial, binomial + 5, pKernel);
    const Status status = storeKernel(pKernel, kernelSize, memory.kernel, normalisation<T>(pKernel, kernelSize));
    *state = {{memory.kernel, memory.extended, nullptr, nullptr, 0, kernelSize, typeOf<T>, size.width, size.height,
               mode, rate, 0, isBinomial, channels}};
    *ppState = state;
    return status;
}

// Where the pixels or rows of the source land.
template <class Tap>
struct Spreading {
    const Tap* kernel;
    int radius;
    float rate;

    struct Landing {
        int first, last;  // in the destination
        float fraction;   // the kernel lies between two places
        bool exact;       // or not
        int firstTap;
    };

    Landing operator[](int i) const {
        const float position = static_cast<float>(i) * rate;
        // The sum's rounding lifts positions just below a whole number, and results show it.
        const int whole = static_cast<int>(std::floor(position + 100.0f)) - 100;
        const float fraction = position - static_cast<float>(whole);
        if (std::abs(fraction) > smallestNormal) return {whole + 1 - radius, whole + radius, fraction, false, 0};
        const int skipped = kernel[0] == 0;
        return {whole - radius + skipped, whole + radius - skipped, 0, true, skipped};
    }

    float weight(const Landing& landing, int place) const {
        const int tap = place - landing.first + landing.firstTap;
        if (landing.exact) return kernel[tap];
        return kernel[tap] * landing.fraction + (1 - landing.fraction) * kernel[tap + 1];
    }

    int start() const { return -static_cast<int>(static_cast<double>(static_cast<float>(radius) / rate) + 0.5); }

    // Calls add(i, weight, exact) for all that reach a place. `first` is the first of them, kept from place to place.
    // Returns the reciprocal of their weight, times the scale.
    float gather(int place, int& first, float scale, auto add) const {
        while ((*this)[first].last < place) ++first;
        float sum = 0;
        for (int i = first;; ++i) {
            const Landing landing = (*this)[i];
            if (landing.first > place) break;
            const float weight = this->weight(landing, place);
            add(i, weight, landing.exact);
            sum += weight;
        }
        return std::abs(sum) > smallestNormal ? scale / sum : sum;
    }
};

template <class To>
Lanes<To> convert(auto values) {
    return __builtin_convertvector(values, Lanes<To>);
}

// The arithmetic of a type. Bytes go with integers: rows hold 128 times the pixel. What remains to do for a pixel is to
// limit and truncate it.
template <class T>
struct Format {
    using Sum = float;
    static constexpr float scale = 1;

    static auto along(auto pixels, float weight, float) { return pixels * weight; }
    static auto normalised(auto sums, float reciprocal) { return sums * reciprocal; }
    static auto down(auto values, float weight, int) { return values * weight; }
    static auto unlimited(auto sums, float reciprocal) { return sums * reciprocal; }
};
template <>
struct Format<uint8_t> {
    using Sum = uint32_t;  // of signed values; strange kernels may wrap
    static constexpr float scale = 32768;

    static auto toInt(auto values) {
        const Lanes<float> limit = _mm_set1_ps(0x1p31f - 128);  // the last float below it
        return convert<int>(_mm_max_ps(_mm_min_ps(values, limit), -limit));
    }
    // Counts in halves: floats might round the sum with 0.5.
    static auto along(auto pixels, float weight, int half) {
        return convert<Sum>((convert<int>(pixels * (2 * weight)) + half) / 2);
    }
    static auto normalised(auto sums, float reciprocal) {
        return convert<Sum>(toInt(convert<float>(convert<int>(sums)) * reciprocal + 128.0f) >> 8);
    }
    static auto down(auto values, float weight, int whole) {
        if (whole) return values * whole;
        return convert<Sum>(toInt(convert<float>(convert<int>(values)) * weight));
    }
    static auto unlimited(auto sums, float reciprocal) {
        return (convert<float>(convert<int>(sums)) * reciprocal + 0x1p21f) * 0x1p-22f;
    }
};

// The functions below that walk along rows are not inlined, so that their loops have all registers.

// Spreads a few rows of the source, which lie side by side from pixel `first` on.
template <class T, int channels, int together>
[[gnu::noinline]] void spreadAlong(const UpMemory<T, channels, together>& memory, int first, int width,
                                   typename Format<T>::Sum* const* to) {
    using Extended = typename UpMemory<T, channels, together>::Extended;
    constexpr int lanes = channels * together;
    const Extended* const extended = reinterpret_cast<const Extended*>(memory.extended);
    const float* weight = memory.weights;
    for (int x = 0; x < width; ++x) {
        const Column column = memory.columns[x];
        first += column.skipped;
        for (int c = 0; c < channels; ++c) {
            const Extended* const pixels = extended + first * lanes + c * together;
            Lanes<typename Format<T>::Sum> sums{};
            for (int i = 0; i < column.count; ++i) {
                const Extended* const pixel = pixels + i * lanes;
                const auto values =
                    together == 1 ? Lanes<float>{static_cast<float>(*pixel)} : load<Lanes<float>>(pixel);
                sums += Format<T>::along(values, weight[i], sizeof(T) == 1 ? memory.halves[first + i] : 0);
            }
            sums = Format<T>::normalised(sums, column.reciprocal);
            for (int r = 0; r < together; ++r) to[r][x * channels + c] = sums[r];
        }
        weight += column.count;
    }
}

// A spread row that reaches one of the destination.
template <class Sum>
struct Reaching {
    const Sum* values;
    float weight;
    int whole;  // the weight of bytes whose row lies on a place
};

// Makes a row of the destination from those that reach it, which are padded to whole fours.
template <class T, class Sum>
[[gnu::noinline]] void addDown(auto count, const Reaching<Sum>* rows, float reciprocal, int values, T* dst) {
    const int lastFour = (values - 1) / 4 * 4;
    for (int x = 0; x < values; x += 8) {
        Lanes<Sum> low{}, high{};
        for (int j = 0; j < count; ++j) {
            const auto [row, weight, whole] = rows[j];
            low += Format<T>::down(load<Lanes<Sum>>(row + x), weight, whole);
            high += Format<T>::down(load<Lanes<Sum>>(row + std::min(x + 4, lastFour)), weight, whole);
        }
        const EightFloats sums{Format<T>::unlimited(low, reciprocal), Format<T>::unlimited(high, reciprocal)};
        const auto put = [&](T* to) {
            if constexpr (std::is_same_v<T, float>) {
                storeEight(to, sums);
            } else {
                storeEight(to, truncated<T>(sums));
            }
        };
        if (x + 8 <= values) {
            put(dst + x);
        } else {
            T last[8];
            put(last);
            std::copy_n(last, values - x, dst + x);
        }
    }
}

template <class T, int channels, int together>
void spread(Image<const T> src, ImageSize srcSize, Image<T> dst, ImageSize dstSize, const LayerState& state,
            const UpMemory<T, channels, together>& memory) {
    using Sum = typename Format<T>::Sum;
    using Extended = typename UpMemory<T, channels, together>::Extended;
    constexpr int lanes = channels * together;
    const int radius = state.kernelSize / 2, values = dstSize.width * channels;
    const Spreading<TapOf<T>> spreading{static_cast<const TapOf<T>*>(state.kernel), radius, state.rate};
    const int start = spreading.start(), rows = memory.ringRows;
    Extended* const extended = reinterpret_cast<Extended*>(memory.extended + radius);
    const Image<Sum> ring{reinterpret_cast<Sum*>(memory.ring),
                          static_cast<ptrdiff_t>(roundUp(values * sizeof(Sum), 16))};

    float* weight = memory.weights;
    for (int x = 0, first = start; x < dstSize.width; ++x) {
        const int before = first;
        const float* const begin = weight;
        Column& column = memory.columns[x];
        column.reciprocal = spreading.gather(x, first, Format<T>::scale, [&](int i, float value, bool exact) {
            *weight++ = value;
            if (sizeof(T) == 1) memory.halves[radius + i] = !exact;
        });
        column.skipped = static_cast<uint16_t>(first - before);
        column.count = static_cast<uint16_t>(weight - begin);
    }

    const Axis axisX = rowAxis(srcSize.width, 0, 0, BorderMirror),
               axisY = columnAxis(srcSize.height, 0, 0, BorderMirror);
    const auto spreadRows = [&](int y) {
        Sum* rowsOut[together];
        for (int r = 0; r < together; ++r) {
            const T* const row = src.row(std::min(y + r, srcSize.height - 1));
            const auto copy = [&](int x, int from) {
                for (int c = 0; c < channels; ++c) extended[x * lanes + c * together + r] = row[from * channels + c];
            };
            for (int x = -radius; x < 0; ++x) copy(x, axisX(x));
            for (int x = 0; x < srcSize.width; ++x) copy(x, x);
            for (int x = srcSize.width; x < srcSize.width + radius; ++x) copy(x, axisX(x));
            rowsOut[r] = ring.row((y + r) % rows);
        }
        spreadAlong(memory, radius + start, dstSize.width, rowsOut);
        for (Sum* row : rowsOut) std::fill(row + values, row + roundUp(values, 4), 0);
    };

    // More rows fit behind the weights: pixels beyond the borders use about half of theirs.
    Reaching<Sum> few[16], *const reaching = state.kernelSize < 16 ? few : alignUp<Reaching<Sum>>(weight, 8);
    int made = 0;
    for (int y = 0, first = start; y < dstSize.height; ++y) {
        int count = 0;
        const float reciprocal = spreading.gather(y, first, Format<T>::scale, [&](int i, float weight, bool exact) {
            const int row = axisY(i);
            for (; made <= row; made += together) spreadRows(made);
            reaching[count++] = {ring.row(row % rows), weight, sizeof(T) == 1 && exact ? static_cast<int>(weight) : 0};
        });
        withCount<1, 2, 3, 4>(count, [&](auto count) { addDown(count, reaching, reciprocal, values, dst.row(y)); });
    }
}

// Twice the size with the kernel 1 4 6 4 1: 1 6 1 on the pixels and 4 4 between them. Single bytes repeat the last
// pixel beyond the end, all others mirror it.
template <class T, int channels>
[[gnu::noinline]] void spreadTwice(Image<const T> src, ImageSize srcSize, Image<T> dst, ImageSize dstSize,
                                   const UpMemory<T, channels>& memory) {
    constexpr bool isFloat = std::is_same_v<T, float>, bytes = sizeof(T) == 1, repeats = bytes && channels == 1;
    using Sum = std::conditional_t<isFloat, float, std::conditional_t<bytes, uint16_t, uint32_t>>;
    using P = PixelOf<T, channels>;
    const auto inside = [](int length) {
        return [=](int i) {
            return i < 0 ? std::min(1, length - 1) : i < length ? i : std::max(0, length - (repeats ? 1 : 2));
        };
    };
    const int width = srcSize.width, values = dstSize.width * channels;
    P* const extended = memory.extended + 1;
    const Sum* window[3];
    const size_t step = roundUp(2 * width * channels * sizeof(Sum), 16);
    char* const rows = reinterpret_cast<char*>(memory.columns);  // from there on nothing else is in use
    const RowRing<Sum> ring{rows, step, window, 1, 1};

    const auto spreadRow = [&](int y, Sum* sums) {
        const P* const row = reinterpret_cast<const P*>(src.row(y));
        std::copy_n(row, width, extended);
        extended[-1] = row[inside(width)(-1)];
        extended[width] = row[inside(width)(width)];
        const T* const pixels = reinterpret_cast<const T*>(extended);
#pragma GCC ivdep
        for (int x = 0; x < width; ++x) {
            for (int c = 0; c < channels; ++c) {
                const int i = x * channels + c, to = i + x * channels;
                const Sum before = pixels[i - channels], here = pixels[i], after = pixels[i + channels];
                sums[to] = here * 6 + before + after;
                sums[to + channels] = (here + after) * 4;
            }
        }
    };
    const auto toPixel = [](Sum sum, int weight) -> T {
        if constexpr (isFloat) return sum * (1.0f / weight);
        return static_cast<Sum>(sum + (bytes ? weight / 2 : 0)) / weight;
    };
    const auto onRow = [=](Sum above, Sum here, Sum below) { return toPixel(here * 6 + above + below, 64); };
    const auto between = [=](Sum here, Sum below) { return toPixel(here + below, 16); };
    ring.run(
        srcSize.height, inside(srcSize.height), spreadRow, [](Sum*) {},
        [&](const Sum* const* r, int y) {
            mapRow(values, onRow, dst.row(2 * y), r[0], r[1], r[2]);
            if (2 * y + 1 < dstSize.height) mapRow(values, between, dst.row(2 * y + 1), r[1], r[2]);
        });
}

// A single row or column of floats repeats its last pixel as well, and adds in other orders at its ends.
void spreadLineTwice(int length, auto pixel, auto put) {
    for (int i = 0; i < length; ++i) {
        const bool last = i + 1 == length;
        const float here = pixel(i), after = pixel(last ? i : i + 1);
        const float sum = i == 0 ? 6 * here + 2 * after
                          : last ? 6 * here + here + pixel(i - 1)
                                 : 6 * here + pixel(i - 1) + after;
        put(2 * i, sum * 0.125f);
        put(2 * i + 1, (here + after) * 4 * 0.125f);
    }
}

template <class T, int channels>
Status layerUp(const T* pSrc, int32_t srcStep, ImageSize srcSize, T* pDst, int32_t dstStep, ImageSize dstSize,
               const PyramidLayerUpState* pState) {
    if (Status status = checkLayers<channels>(pSrc, srcStep, srcSize, pDst, dstStep, dstSize, pState)) return status;
    const LayerState& state = *pState;
    const auto fits = [&](int32_t length, int32_t up) {
        return up >= smallestUp(length, state.rate) && up <= largestUp(length, state.rate);
    };
    const auto room = [&] { return stateSize<T, channels>({state.width, state.height}, state.rate, state.kernelSize); };
    // An image of another shape than the state's may do with the same memory.
    const auto fitsState = [&] {
        return (srcSize.width <= state.width && srcSize.height <= state.height) ||
               (moderate(srcSize.width, srcSize.height) == StatusOk &&
                stateSize<T, channels>(srcSize, state.rate, state.kernelSize) <= room());
    };
    if (!fits(srcSize.width, dstSize.width) || !fits(srcSize.height, dstSize.height) || !fitsState()) {
        return StatusBadSize;
    }

    const Image src{pSrc, srcStep};
    const Image dst{pDst, dstStep};
    const UpMemory<T, channels> memory(pState, srcSize, state.rate, state.kernelSize);
    bool binomial = state.binomial;
    if constexpr (channels == 1 && std::is_same_v<T, float>) {
        constexpr float taps[] = {0.0625f, 0.25f, 0.375f, 0.25f, 0.0625f};
        binomial = state.kernelSize == 5 && std::equal(taps, taps + 5, static_cast<const float*>(state.kernel));
        if (binomial && state.rate == 2 && (srcSize.width == 1 || srcSize.height == 1)) {
            const bool column = srcSize.height > 1;
            const auto pixel = [&](int i) { return column ? *src.row(i) : src.data[i]; };
            const auto put = [&](int i, float value) {
                for (int n = 0; n < (column ? dstSize.width : dstSize.height); ++n) {
                    const ImagePoint at = column ? ImagePoint{n, i} : ImagePoint{i, n};
                    if (at.x < dstSize.width && at.y < dstSize.height) dst.row(at.y)[at.x] = value;
                }
            };
            spreadLineTwice(std::max(srcSize.width, srcSize.height), pixel, put);
            return StatusOk;
        }
    }
    if (binomial && state.rate == 2) {
        spreadTwice(src, srcSize, dst, dstSize, memory);
        return StatusOk;
    }
    // The states of low images have no room for four rows at a time.
    const UpMemory<T, channels, 4> larger(pState, srcSize, state.rate, state.kernelSize);
    if (larger.end - static_cast<int64_t>(reinterpret_cast<uintptr_t>(pState)) <= room()) {
        spread(src, srcSize, dst, dstSize, state, larger);
    } else {
        spread(src, srcSize, dst, dstSize, state, memory);
    }
    return StatusOk;
}

}  // namespace

#define LAYER_UP(name, T, channels)                                                                                    \
    VEMCV_STATUS vemiPyramidLayerUpGetSize_##name(ImageSize srcRoi, float rate, int32_t kernelSize,                    \
                                                  int32_t* pStateSize) {                                               \
        return getSize<T, channels>(srcRoi, rate, kernelSize, pStateSize);                                             \
    }                                                                                                                  \
    VEMCV_STATUS vemiPyramidLayerUpInit_##name(PyramidLayerUpState** ppState, ImageSize srcRoi, float rate,            \
                                               const TapOf<T>* pKernel, int32_t kernelSize, PyramidMode mode,          \
                                               uint8_t* pStateBuffer) {                                                \
        return init<T, channels>(ppState, srcRoi, rate, pKernel, kernelSize, mode, pStateBuffer);                      \
    }                                                                                                                  \
    VEMCV_STATUS vemiPyramidLayerUp_##name(const T* pSrc, int32_t srcStep, ImageSize srcRoi, T* pDst, int32_t dstStep, \
                                           ImageSize dstRoi, PyramidLayerUpState* pState) {                            \
        return layerUp<T, channels>(pSrc, srcStep, srcRoi, pDst, dstStep, dstRoi, pState);                             \
    }

LAYER_UP(8u_C1R, uint8_t, 1)
LAYER_UP(8u_C3R, uint8_t, 3)
LAYER_UP(16u_C1R, uint16_t, 1)
LAYER_UP(16u_C3R, uint16_t, 3)
LAYER_UP(32f_C1R, float, 1)
LAYER_UP(32f_C3R, float, 3)
LAYER_UP(32f_C1R_L, float, 1)
