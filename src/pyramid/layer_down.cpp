// Makes a layer smaller: smooths it, then keeps every second pixel or samples it between the pixels. Rows go straight
// through to the destination, so the work area holds no more than a window of them.
#include "filters/row_ring.h"
#include "pyramid/halving.h"
#include "pyramid/smoothing.h"

namespace {

// The range is open and only about 0.00002 wide on either side. A rate inside it can be treated as
// exactly 2, so that pixel x comes from pixel 2x without any blending.
bool nearTwo(float rate) { return rate > 1.99998 && rate < 2.00002; }

// One side no longer than the kernel is enough. Such images get no list of levels, skip the
// integer halving and go through SmallSmoothing.
bool isSmall(ImageSize size, int32_t kernelSize) { return kernelSize >= size.width || kernelSize >= size.height; }

// Index of the 1 x 1 entry in the list of levels, so the list has one entry more. 640 x 480 at
// rate 2 takes 10 steps, as the width needs 10 and the height only 9.
int32_t lastLevel(ImageSize size, float rate, int32_t kernelSize) {
    return isSmall(size, kernelSize) ? 0 : levelsAbove(size, rate);
}

// What lies behind a state. The rows serve one call: a smaller image than the state's takes shorter ones.
template <class T, int channels>
struct DownMemory {
    TapOf<T>* kernel;
    ImageSize* levels;
    PixelOf<T, channels>* extended;  // a row of the source, with mirrored ends
    PixelOf<T, channels>* split;     // its even pixels, then the odd ones
    float* ring;                     // of rows of sums
    void* window;
    float *taps, *smoothed, *sampled[2];
    int64_t end;

    // Only computes addresses and touches no memory, so getSize can pass a null state and read the
    // size from `end`. The kernel and the levels come first because their places must not depend
    // on `width`: layerDown lays the block out again for narrower images and must not put rows
    // over them.
    DownMemory(const LayerState* state, int64_t width, int64_t kernelSize, int64_t lastLevel) {
        // Of integers, whole groups of eight are read and written.
        constexpr bool isFloat = sizeof(T) == 4;
        // An extended row needs kernelSize - 1 pixels beyond the width, half of them at each end.
        const int64_t values = roundUp(width * channels, 8), pixels = width + kernelSize + (isFloat ? 0 : 32);
        WorkArea block(state + 1, 32);
        kernel = block.take<TapOf<T>>(kernelSize);
        levels = block.take<ImageSize>(lastLevel + 1);
        extended = block.take<PixelOf<T, channels>>(pixels);
        split = block.take<PixelOf<T, channels>>(isFloat ? 0 : pixels);
        // One row for each tap, whatever the height of the image. Integer sums use the same
        // memory, as none is wider than a float.
        ring = block.take<float>(kernelSize * values);
        window = block.take<void*>(kernelSize);
        taps = block.take<float>(kernelSize / 2 + 1);
        smoothed = block.take<float>(values);
        for (float*& row : sampled) row = block.take<float>(values);
        end = block.end;
    }
};

// The public formula. It counts on a work area for the whole smoothed image.
template <class T, int channels>
int64_t publicSize(ImageSize size, float rate, int64_t k) {
    // For one channel of bytes, 640 x 480, rate 2 and five taps: 5 * (12 + 2560 + 112 + 2) + 1280
    // * 480 + 2560 + 544 + 8 * 10 = 631014.
    constexpr int bytes = sizeof(T), tapBytes = sizeof(TapOf<T>), pixelBytes = bytes * channels;
    constexpr bool isFloat = bytes == 4;
    const int64_t w = size.width, h = size.height, r = k / 2;
    if (k >= w || k >= h) {
        const int64_t row = roundUp(w * channels, isFloat ? 4 : 8);
        return k * (4 * row + 52 + tapBytes) + 4 * (k + h) * (k + row) + 4 * channels * std::max(row, h) +
               2 * pixelBytes * k * (k + r) + 248;
    }
    const int64_t values = channels * std::max(w, 2 * k), rows = std::max(h, 2 * k), row = roundUp(values, 4);
    return k * (2 * pixelBytes * (k + r - 1) + 4 * row + 112 + tapBytes) +
           (bytes == 1 ? 2 * roundUp(values, 8) : 4 * row) * rows + 4 * std::max(row, rows) +
           (isFloat ? 112 * r + 368 : 96 * r + 352) + 8 * levelsAbove(size, rate);
}

template <class T, int channels>
Status getSize(ImageSize size, float rate, int32_t kernelSize, int32_t* pStateSize, int32_t* pLevelBufferSize) {
    // The size must be positive before levels are counted, since the count ends only at 1 x 1 and
    // a length of 0 never gets there.
    if (Status status = firstOf({nonNull(pStateSize, pLevelBufferSize), positive(size), validRate(rate),
                                 oddKernel(kernelSize), moderate(size.width, size.height, kernelSize)})) {
        return status;
    }
    // Laid out from address 0, so `end` is the number of bytes including the state itself. The
    // arguments must match those in init, or the block would be too short for what init places in
    // it.
    const DownMemory<T, channels> memory(nullptr, size.width, kernelSize, lastLevel(size, rate, kernelSize));
    const int64_t bytes = blockSize(publicSize<T, channels>(size, rate, kernelSize), memory.end);
    // If the size can't be stored, the size of the level buffer stays unwritten.
    if (Status status = storeSize(bytes, pStateSize)) return status;
    *pLevelBufferSize = static_cast<int32_t>(levelBufferSize(size));
    return StatusOk;
}

// Integer taps get 13 fractional bits for bytes and 12 for words.
template <class T>
auto normalisation(const TapOf<T>* taps, int size) {
    // Both branches read the left half and the centre only, and count each left tap twice for its
    // mirror image.
    if constexpr (std::is_same_v<T, float>) {
        return toSumOne(taps, size);
    } else {
        int64_t sum = taps[size / 2];
        for (int i = 0; i < size / 2; ++i) sum += 2 * taps[i];
        // The taps are scaled to a sum of 16384 and then halved or quartered. 1 4 6 4 1 has the
        // sum 16, so for bytes 1 becomes 1024 >> 1 = 512, 4 becomes 2048 and 6 becomes 3072. The
        // division drops fractions towards zero, the shift rounds down. Taps with the sum 0 stay
        // as they are.
        return [=](int tap) { return sum == 0 ? tap : (tap * 16384 / sum) >> (sizeof(T) == 1 ? 1 : 2); };
    }
}

template <class T, int channels>
Status init(PyramidLayerDownState** ppState, ImageSize size, float rate, const TapOf<T>* pKernel, int32_t kernelSize,
            PyramidMode mode, uint8_t* pStateBuffer, uint8_t* pLevelBuffer) {
    // Decides whether a level buffer is demanded and whether levels are listed. The level buffer
    // is only checked for null; the list itself goes into the state's block.
    const bool small = isSmall(size, kernelSize);
    if (Status status = firstOf({failIf(mode != PyramidModeSmooth, StatusBadArgument),
                                 nonNull(ppState, pKernel, pStateBuffer), small ? StatusOk : nonNull(pLevelBuffer),
                                 positive(size), validRate(rate), oddKernel(kernelSize)})) {
        return status;
    }
    const auto scale = normalisation<T>(pKernel, kernelSize);
    // A tap may be one too large for 16 bits. What lost more would change flat images.
    const auto fits = [=](auto tap) { return sizeof(T) == 4 || std::abs(scale(tap)) <= 1 << 15; };
    // Comes before the first write, so a refused kernel leaves the state buffer and *ppState
    // untouched. The right half needs no check because storeKernel replaces it with the mirrored
    // left one.
    if (!std::all_of(pKernel, pKernel + kernelSize / 2 + 1, fits)) return StatusBadArgument;

    auto* const state = reinterpret_cast<PyramidLayerDownState*>(pStateBuffer);
    const int32_t last = lastLevel(size, rate, kernelSize);
    const DownMemory<T, channels> memory(state, size.width, kernelSize, last);
    // Looks at the caller's taps before scaling: 2 8 12 8 2 is stored as the same kernel but
    // doesn't set the flag. For one channel of bytes the flag chooses between halveBinomially and
    // weighFive, which round differently.
    const bool binomial = sizeof(T) < 4 && kernelSize == 5 && pKernel[0] == 1 && pKernel[1] == 4 && pKernel[2] == 6;
    // An asymmetric kernel is no reason to stop. The state is completed with the mirrored left
    // half and works, and the status is handed back at the end.
    const Status status = storeKernel(pKernel, kernelSize, memory.kernel, scale);
    *state = {{memory.kernel, memory.extended, nullptr, small ? nullptr : memory.levels, last, kernelSize, typeOf<T>,
               size.width, size.height, mode, rate, 1, binomial, channels}};
    // Entry 0 is the size given here and entry `last` is 1 x 1. A small image leaves the list
    // null, which layerDown has to allow for.
    for (int32_t i = 0; !small && i <= last; ++i, size = sizeDown(size, rate)) memory.levels[i] = size;
    *ppState = state;
    return status;
}

// Smoothed integers count eighths of a pixel. Adding 4 before the division rounds halves up: 12
// gives 16 / 8 = 2, while 11 gives 1.875 and is cut to 1. The clamp must precede the conversion to
// int, as kernels with negative taps can leave the range of T at either end.
template <class T>
T toPixel(float smoothed) {
    if constexpr (std::is_same_v<T, float>) return smoothed;
    constexpr float highest = std::numeric_limits<T>::max();
    const float pixel = (smoothed + 4) * 0.125f;
    return static_cast<T>(static_cast<int>(pixel < 0 ? 0 : pixel < highest ? pixel : highest));
}

// Takes every second pixel of every second row.
template <class T, int channels>
struct Halving {
    Image<T> dst;
    ImageSize size;

    // Spares the column pass for odd rows.
    bool needs(int y) const { return y % 2 == 0; }

    // The destination has (width + 1) / 2 pixels, so 2 * x stays inside the smoothed row: a width
    // of 5 gives pixels 0, 2 and 4.
    void take(int y, const float* smoothed) const {
        T* const row = dst.row(y / 2);
        for (int x = 0; x < size.width; ++x) {
            for (int c = 0; c < channels; ++c) row[x * channels + c] = toPixel<T>(smoothed[2 * x * channels + c]);
        }
    }
};

// Samples between two pixels or rows: a of the second, b of the first.
struct Position {
    int first;
    float a, b;

    // At rate 1.5, i = 3 is at 4.5: first = 4, a = 0.5, b = 0.5. The product is in single
    // precision like those in layer_size.h, which keeps `first` inside the source for every i
    // below the size from sizeDown.
    Position(int i, float rate) {
        const float exact = static_cast<float>(i) * rate;
        first = static_cast<int>(exact);
        a = exact - static_cast<float>(first);
        b = 1 - a;
    }
};

// Integers stay whole eighths after each of the two directions. With first = 8, second = 16 and a
// = 0.25 the sum is 4 + 0.5 + 6 = 10.5, which becomes 10.
template <class T>
float between(float first, float second, float a, float b) {
    if constexpr (std::is_same_v<T, float>) return second * a + b * first;
    return __builtin_truncf(second * a + 0.5f + first * b);
}

// Takes source rows from top to bottom and makes each destination row as soon as its second source
// row is there. It carries `next` and two rows from call to call, so each image needs a fresh one.
template <class T, int channels>
struct Resampling {
    Image<T> dst;
    ImageSize size, srcSize;
    float rate;
    float* rows[2];  // the last two, sampled along the row
    int next = 0;    // the destination row to make

    // Also true for the row that is only the first of a pair, since it must be in `rows` when its
    // successor comes. At rates above 2 the rows between pairs are not smoothed at all.
    bool needs(int y) const { return next < size.height && y >= Position(next, rate).first; }

    void take(int y, const float* smoothed) {
        // Odd and even rows alternate, so this overwrites the row before the last and leaves row y
        // - 1 in the other place.
        float* const row = rows[y % 2];
        for (int x = 0; x < size.width; ++x) {
            const Position p(x, rate);
            const float* const first = smoothed + p.first * channels;
            // The last source pixel has no right neighbour, so it is taken unblended.
            const bool beyond = p.first + 1 >= srcSize.width;
            for (int c = 0; c < channels; ++c) {
                row[x * channels + c] = beyond ? first[c] : between<T>(first[c], first[c + channels], p.a, p.b);
            }
        }
        // One source row can complete two destination rows at the lower end. With 5 rows at rate
        // 1.5 the positions are 0, 1.5, 3 and 4.5: source row 4 is the second of the pair for 3,
        // and stands alone for 4.5.
        for (; next < size.height; ++next) {
            const Position p(next, rate);
            if (p.first + 1 >= srcSize.height && p.first == y) {
                mapRow(size.width * channels, toPixel<T>, dst.row(next), row);
            } else if (p.first + 1 == y) {
                const auto formula = [=](float first, float second) {
                    return toPixel<T>(between<T>(first, second, p.a, p.b));
                };
                mapRow(size.width * channels, formula, dst.row(next), rows[1 - y % 2], row);
            } else {
                // Row `next` still waits for a later source row, and so do all after it, as
                // positions only grow.
                return;
            }
        }
    }
};

// Runs the rows of the image through the filter; column(window, y) gets each window of their sums.
template <class Sum, class T, int channels>
void runRows(Image<const T> src, ImageSize size, int radius, int sumsLength, const DownMemory<T, channels>& memory,
             auto row, auto column) {
    // The ring was sized for floats, so neither the sums nor their rounded number may take more
    // room than a row of `values` floats.
    const size_t step = roundUp(sumsLength, 8) * sizeof(Sum);
    const RowRing<Sum> ring{reinterpret_cast<char*>(memory.ring), step, static_cast<const Sum**>(memory.window), radius,
                            radius};
    ring.run(
        size.height, columnAxis(size.height, 0, 0, BorderMirror), [&](int i, Sum* sums) { row(src.row(i), sums); },
        [](Sum*) {}, column);
}

// The same with rows that are extended at both ends.
template <class Sum, class T, int channels>
void runExtendedRows(Image<const T> src, ImageSize size, int radius, int sumsLength,
                     const DownMemory<T, channels>& memory, auto row, auto column) {
    using P = PixelOf<T, channels>;
    // The row function gets a pointer to pixel -radius, not to pixel 0. There is a single extended
    // row, so the sums must be finished before the next source row is extended.
    const Axis x = rowAxis(size.width, 0, 0, BorderMirror);
    const auto extended = [&](const T* pixels, Sum* sums) {
        extendRow<P>(reinterpret_cast<const P*>(pixels), x, -radius, size.width + radius, nullptr, memory.extended);
        row(reinterpret_cast<const T*>(memory.extended), sums);
    };
    runRows<Sum>(src, size, radius, sumsLength, memory, extended, column);
}

template <class Smooth, class T, int channels>
void smoothAndSample(Image<const T> src, ImageSize size, const LayerState& state, const DownMemory<T, channels>& memory,
                     auto sampling) {
    using Sum = typename Smooth::Sum;
    // The smoothing here yields every pixel of a row, since resampling may need any of them.
    const int radius = state.kernelSize / 2, values = size.width * channels;
    // Halving loads values in pairs; nothing else writes the last partner.
    std::fill(memory.smoothed + values, memory.smoothed + roundUp(values, 8), 0.0f);
    const Smooth smooth(static_cast<const TapOf<T>*>(state.kernel), radius, size.width, memory.taps);
    runExtendedRows<Sum>(
        src, size, radius, values, memory, [&](const T* pixels, Sum* sums) { smooth.row(pixels, sums); },
        [&](const Sum* const* window, int y) {
            // `window` is only combined into a smoothed row when the sampling asks for it. Rows
            // must still arrive in order, because Resampling relies on it.
            if (!sampling.needs(y)) return;
            smooth.column(window, memory.smoothed);
            sampling.take(y, memory.smoothed);
        });
}

template <int taps, int channels>
void halveBinomially(Image<const uint8_t> src, ImageSize size, Image<uint8_t> dst,
                     const DownMemory<uint8_t, channels>& memory, int half) {
    // Counts values, not pixels. The ring rows get two more because sumBinomially writes eight
    // sums at a time, of which three channels use six.
    const int count = (size.width + 1) / 2 * channels;
    runRows<uint16_t>(
        src, size, taps / 2, count + 2, memory,
        [=](const uint8_t* row, uint16_t* sums) { sumBinomially<taps, channels>(row, size.width, sums); },
        [=](const uint16_t* const* window, int y) {
            if (y % 2 == 0) weighBinomially<taps>(window, count, half, dst.row(y / 2));
        });
}

// Halves bytes without floats where that is exact, or the rule.
template <int channels>
bool halveBytes(Image<const uint8_t> src, ImageSize size, Image<uint8_t> dst, const LayerState& state,
                const DownMemory<uint8_t, channels>& memory) {
    // Kernels as normalisation leaves them for bytes: 1 2 1 and 1 4 6 4 1, or any multiple of
    // these.
    constexpr int16_t three[] = {2048, 4096, 2048}, five[] = {512, 2048, 3072, 2048, 512};
    const int16_t* const kernel = static_cast<const int16_t*>(state.kernel);
    // Floats round to an eighth of a pixel first, so that pixels go up from 7/16 on.
    const bool toNearest = _MM_GET_ROUNDING_MODE() == _MM_ROUND_NEAREST;
    // The 9 imitates the rounding in eighths: 7/16 is 3.5 eighths, goes to the even 4 and then up,
    // and (7 + 9) >> 4 is 1 as well. The 144 below does the same in 256ths, as 112 + 144 = 256.
    // Other rounding modes would break the match, hence the test.
    if (state.kernelSize == 3 && toNearest && std::equal(three, three + 3, kernel)) {
        halveBinomially<3>(src, size, dst, memory, 9);
    } else if (channels == 3 && state.kernelSize == 5 && toNearest && std::equal(five, five + 5, kernel)) {
        halveBinomially<5>(src, size, dst, memory, 144);
    } else if (channels == 3 || state.kernelSize != 5) {
        // Nothing has been written yet, so the caller can start over with floats.
        return false;
    } else if (state.binomial) {
        halveBinomially<5>(src, size, dst, memory, 128);
    } else {
        // The group limit comes from width / 2, not from `count`: a width of 31 has 16 results but
        // only 8 in groups. Grouped and single pixels can differ, so moving the limit changes the
        // output.
        const int count = (size.width + 1) / 2, grouped = size.width / 2 & ~7;
        runExtendedRows<int16_t>(
            src, size, 2, count, memory,
            [=](const uint8_t* pixels, int16_t* sums) { sumFive(pixels, kernel + 2, count, sums); },
            [=](const int16_t* const* window, int y) {
                if (y % 2 == 0) weighFive(window, kernel + 2, grouped, count, dst.row(y / 2));
            });
    }
    return true;
}

// Halves integers, and smooths only the pixels that stay.
template <class T, int channels>
void halve(Image<const T> src, ImageSize size, Image<T> dst, const LayerState& state,
           const DownMemory<T, channels>& memory) {
    if constexpr (sizeof(T) == 1) {
        if (halveBytes(src, size, dst, state, memory)) return;
    }
    const int radius = state.kernelSize / 2;
    const HalfSmoothing<T, channels> smooth(static_cast<const int16_t*>(state.kernel), radius, size.width, memory.taps);
    // Pixels in each half of the split row. Twice as many are read from the extended row and
    // written to `split`, so both must have room for them beyond the mirrored end.
    const int half = roundUp(smooth.padded() / channels + 1 + radius, channels == 1 ? 8 : 1);
    T *const even = reinterpret_cast<T*>(memory.split), *const odd = even + half * channels;
    runExtendedRows<float>(
        src, size, radius, smooth.count, memory,
        [&](const T* pixels, float* sums) {
#pragma GCC ivdep
            // Even and odd count from the start of the extended row, which is pixel -radius. With
            // a radius of 1, even[0] is pixel -1 and odd[0] is pixel 0.
            for (int i = 0; i < half; ++i) {
                for (int c = 0; c < channels; ++c) {
                    even[i * channels + c] = pixels[2 * i * channels + c];
                    odd[i * channels + c] = pixels[(2 * i + 1) * channels + c];
                }
            }
            smooth.row(even, half * channels, sums);
        },
        [&](const float* const* window, int y) {
            // Row y of the source becomes row y / 2, so odd rows are passed over before the costly
            // column pass.
            if (y % 2 != 0) return;
            smooth.column(window, memory.smoothed);
            mapRow(smooth.count, toPixel<T>, dst.row(y / 2), memory.smoothed);
        });
}

template <class T, int channels>
Status layerDown(const T* pSrc, int32_t srcStep, ImageSize srcSize, T* pDst, int32_t dstStep, ImageSize dstSize,
                 const PyramidLayerDownState* pState) {
    if (Status status = checkLayers<channels>(pSrc, srcStep, srcSize, pDst, dstStep, dstSize, pState)) return status;
    const LayerState& state = *pState;
    // A null list gives an empty range. Otherwise the range stops before the 1 x 1 entry, which
    // has no layer below it.
    const ImageSize* const end = state.levels + (state.levels ? state.lastLevel : 0);
    // Sizes outside the list are accepted too as long as `ready` is 1, which init sets. The height
    // is not compared with the state's, because the work area holds a fixed number of rows.
    const bool listed = std::find(static_cast<const ImageSize*>(state.levels), end, srcSize) != end;
    // The work area is as wide as the image that the state was made for.
    if (Status status = firstOf({failIf(!(dstSize == sizeDown(srcSize, state.rate)), StatusBadSize),
                                 failIf(!listed && state.ready != 1, StatusBadArgument),
                                 failIf(srcSize.width > state.width, StatusBadSize)})) {
        return status;
    }

    const Image src{pSrc, srcStep};
    const Image dst{pDst, dstStep};
    // Row buffers lie in the caller's state and are overwritten here, so one state can't serve two
    // calls at the same time.
    const DownMemory<T, channels> memory(pState, srcSize.width, state.kernelSize, state.lastLevel);
    // Judged by this image, not by the one the state was made for: a state with a list of levels
    // may be used on an image smaller than its kernel.
    const bool small = isSmall(srcSize, state.kernelSize);
    // Other rates near 2 may need a row or column more than halving gives.
    const bool halves = nearTwo(state.rate) && dstSize == ImageSize{(srcSize.width + 1) / 2, (srcSize.height + 1) / 2};
    if constexpr (sizeof(T) < 4) {
        if (halves && !small) {
            halve(src, srcSize, dst, state, memory);
            return StatusOk;
        }
    }
    // Each call gets its own copy of the sampling, whose `next` starts at 0.
    const auto sample = [&](auto sampling) {
        small ? smoothAndSample<SmallSmoothing<T, channels>>(src, srcSize, state, memory, sampling)
              : smoothAndSample<Smoothing<T, channels>>(src, srcSize, state, memory, sampling);
    };
    if (halves) {
        sample(Halving<T, channels>{dst, dstSize});
    } else {
        sample(Resampling<T, channels>{dst, dstSize, srcSize, state.rate, {memory.sampled[0], memory.sampled[1]}});
    }
    return StatusOk;
}

}  // namespace

// The state is const inside layerDown, yet the rows behind it change with each call. Kernels are
// int16_t for integer images and float for float images.
#define LAYER_DOWN(name, T, channels)                                                                            \
    VEMCV_STATUS vemiPyramidLayerDownGetSize_##name(ImageSize srcRoi, float rate, int32_t kernelSize,            \
                                                    int32_t* pStateSize, int32_t* pLevelBufferSize) {            \
        return getSize<T, channels>(srcRoi, rate, kernelSize, pStateSize, pLevelBufferSize);                     \
    }                                                                                                            \
    VEMCV_STATUS vemiPyramidLayerDownInit_##name(PyramidLayerDownState** ppState, ImageSize srcRoi, float rate,  \
                                                 const TapOf<T>* pKernel, int32_t kernelSize, PyramidMode mode,  \
                                                 uint8_t* pStateBuffer, uint8_t* pLevelBuffer) {                 \
        return init<T, channels>(ppState, srcRoi, rate, pKernel, kernelSize, mode, pStateBuffer, pLevelBuffer);  \
    }                                                                                                            \
    VEMCV_STATUS vemiPyramidLayerDown_##name(const T* pSrc, int32_t srcStep, ImageSize srcRoi, T* pDst,          \
                                             int32_t dstStep, ImageSize dstRoi, PyramidLayerDownState* pState) { \
        return layerDown<T, channels>(pSrc, srcStep, srcRoi, pDst, dstStep, dstRoi, pState);                     \
    }

// The _L variant runs the same code as 32f_C1R, and their states are interchangeable.
LAYER_DOWN(8u_C1R, uint8_t, 1)
LAYER_DOWN(8u_C3R, uint8_t, 3)
LAYER_DOWN(16u_C1R, uint16_t, 1)
LAYER_DOWN(16u_C3R, uint16_t, 3)
LAYER_DOWN(32f_C1R, float, 1)
LAYER_DOWN(32f_C3R, float, 3)
LAYER_DOWN(32f_C1R_L, float, 1)
