// Makes a layer smaller: smooths it, then keeps every second pixel or samples it between the pixels. Rows go straight
// through to the destination, so the work area holds no more than a window of them.
#include "filters/row_ring.h"
#include "pyramid/smoothing.h"

namespace {

bool nearTwo(float rate) { return rate > 1.99998 && rate < 2.00002; }

// What callers provide; it counts on a work area for the whole smoothed image.
template <class T, int channels>
int64_t stateSize(ImageSize size, float rate, int64_t k) {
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
    if (Status status = firstOf({nonNull(pStateSize, pLevelBufferSize), positive(size), validRate(rate),
                                 oddKernel(kernelSize), moderate(size.width, size.height, kernelSize)})) {
        return status;
    }
    if (Status status = storeSize(stateSize<T, channels>(size, rate, kernelSize), pStateSize)) return status;
    if (kernelSize < size.width && kernelSize < size.height) {
        *pLevelBufferSize = static_cast<int32_t>(levelBufferSize(size));
    }
    return StatusOk;
}

template <class T>
Status storeDownKernel(const T* taps, int size, T* kernel, int fractionBits) {
    if constexpr (std::is_same_v<T, float>) {
        return storeKernel(taps, size, kernel);
    } else {
        int64_t sum = taps[size / 2];
        for (int i = 0; i < size / 2; ++i) sum += 2 * taps[i];
        return storeKernel(taps, size, kernel, [=](int tap) {
            return static_cast<T>(sum == 0 ? tap : (tap * 16384 / sum) >> (14 - fractionBits));
        });
    }
}

template <class T>
Status init(PyramidLayerDownState** ppState, ImageSize size, float rate, const TapOf<T>* pKernel, int32_t kernelSize,
            int32_t mode, uint8_t* pStateBuffer, uint8_t* pLevelBuffer) {
    const bool small = kernelSize >= size.width || kernelSize >= size.height;
    if (Status status = firstOf({failIf(mode != smoothMode, StatusBadArgument), nonNull(ppState, pKernel, pStateBuffer),
                                 small ? StatusOk : nonNull(pLevelBuffer), positive(size), validRate(rate),
                                 oddKernel(kernelSize)})) {
        return status;
    }
    auto* const state = reinterpret_cast<PyramidLayerDownState*>(pStateBuffer);
    auto* const kernel = alignUp<TapOf<T>>(state + 1, 32);
    auto* const levels = reinterpret_cast<ImageSize*>(alignUp<void>(kernel + kernelSize, 4));
    const int32_t last = small ? 0 : levelsAbove(size, rate);
    const bool binomial = sizeof(T) < 4 && kernelSize == 5 && pKernel[0] == 1 && pKernel[1] == 4 && pKernel[2] == 6;
    const Status status = storeDownKernel(pKernel, kernelSize, kernel, sizeof(T) == 1 ? 13 : 12);
    *state = {{kernel, alignUp<uint8_t>(levels + last + 1, 32), nullptr, small ? nullptr : levels, last, kernelSize,
               typeOf<T>, size.width, size.height, mode, rate, 1, binomial}};
    for (int32_t i = 0; !small && i <= last; ++i, size = sizeDown(size, rate)) levels[i] = size;
    *ppState = state;
    return status;
}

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

    bool needs(int y) const { return y % 2 == 0; }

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

    Position(int i, float rate) {
        const float exact = static_cast<float>(i) * rate;
        first = static_cast<int>(exact);
        a = exact - static_cast<float>(first);
        b = 1 - a;
    }
};

template <class T>
float between(float first, float second, float a, float b) {
    if constexpr (std::is_same_v<T, float>) return second * a + b * first;
    return __builtin_truncf(second * a + 0.5f + first * b);
}

template <class T, int channels>
struct Resampling {
    Image<T> dst;
    ImageSize size, srcSize;
    float rate;
    float* rows[2];  // the last two, sampled along the row
    int next = 0;    // the destination row to make

    bool needs(int y) const { return next < size.height && y >= Position(next, rate).first; }

    void take(int y, const float* smoothed) {
        float* const row = rows[y % 2];
        for (int x = 0; x < size.width; ++x) {
            const Position p(x, rate);
            const float* const first = smoothed + p.first * channels;
            const bool beyond = p.first + 1 >= srcSize.width;
            for (int c = 0; c < channels; ++c) {
                row[x * channels + c] = beyond ? first[c] : between<T>(first[c], first[c + channels], p.a, p.b);
            }
        }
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
                return;
            }
        }
    }
};

// Runs the rows of the image, extended at both ends, through the filter; column(window, y) gets each window of its
// sums.
template <int channels, class Sum, class T>
void runRows(Image<const T> src, ImageSize size, int radius, size_t sumsLength, WorkArea& work, auto row, auto column) {
    using P = PixelOf<T, channels>;
    const int taps = 2 * radius + 1;
    const size_t step = roundUp(sumsLength * sizeof(Sum), 16);
    P* const extended = work.take<P>(size.width + 2 * radius);
    const Axis x = rowAxis(size.width, 0, 0, BorderMirror), y = columnAxis(size.height, 0, 0, BorderMirror);
    const RowRing<Sum> ring{work.take<char>(step * taps), step, work.take<const Sum*>(taps), radius, radius};
    const auto filterRow = [&](int i, Sum* sums) {
        extendRow<P>(reinterpret_cast<const P*>(src.row(i)), x, -radius, size.width + radius, nullptr, extended);
        row(reinterpret_cast<const T*>(extended), sums);
    };
    ring.run(
        size.height, y, filterRow, [](Sum*) {}, column);
}

template <int channels, class Smooth, class T>
void smoothAndSample(Image<const T> src, ImageSize size, const LayerState& state, WorkArea work, auto sampling) {
    using Sum = typename Smooth::Sum;
    const int radius = state.kernelSize / 2, values = size.width * channels;
    const Smooth smooth(static_cast<const TapOf<T>*>(state.kernel), radius, size.width, work);
    float* const smoothed = work.take<float>(values);
    runRows<channels, Sum>(
        src, size, radius, values, work, [&](const T* pixels, Sum* sums) { smooth.row(pixels, sums); },
        [&](const Sum* const* window, int y) {
            if (!sampling.needs(y)) return;
            smooth.column(window, smoothed);
            sampling.take(y, smoothed);
        });
}

// Bytes with five taps are smoothed and halved at once, as integers.
void halveBytes(Image<const uint8_t> src, ImageSize size, Image<uint8_t> dst, const LayerState& state, WorkArea work) {
    const int width = (size.width + 1) / 2, grouped = size.width / 2 & ~7;
    const int16_t* const kernel = static_cast<const int16_t*>(state.kernel);
    const int centre = kernel[2], near = kernel[1], far = kernel[0];

    // The sums around every second pixel. A pair of bytes is read as one number.
    const auto sumRows = [&](auto formula) {
        return [=](const uint8_t* pixels, int16_t* sums) {
            const uint16_t* const pairs = reinterpret_cast<const uint16_t*>(pixels);
            for (int i = 0; i < width; ++i) {
                const int16_t a = pairs[i] & 255, b = pairs[i] >> 8, c = pairs[i + 1] & 255, d = pairs[i + 1] >> 8,
                              e = pairs[i + 2] & 255;
                sums[i] = formula(static_cast<int16_t>(a + e), static_cast<int16_t>(b + d), c);
            }
        };
    };
    if (state.binomial) {
        const auto row = sumRows([](int16_t far, int16_t near, int16_t centre) { return far + 4 * near + 6 * centre; });
        const auto formula = [](uint16_t a, uint16_t b, uint16_t c, uint16_t d, uint16_t e) {
            return static_cast<uint16_t>(a + e + 4 * (b + d) + 6 * c + 128) >> 8;
        };
        runRows<1, int16_t>(src, size, 2, width, work, row, [&](const int16_t* const* r, int y) {
            if (y % 2 == 0) mapRow(width, formula, dst.row(y / 2), r[0], r[1], r[2], r[3], r[4]);
        });
        return;
    }

    const auto row = sumRows([=](int16_t farPair, int16_t nearPair, int16_t c) {
        return (c * centre + nearPair * near + farPair * far) >> 8;
    });
    constexpr int shift = 18, offset = 3 << 16;
    // Groups of eight add the low and the high halves of the products apart and in pairs of lanes, so that carries are
    // lost or reach a neighbour. The results show it.
    const auto eight = [&](const int16_t* const* r, int i) {
        const auto load = [=](int j) { return loadShorts(r[j] + i); };
        __m128i low{}, high{};
        const auto add = [&](__m128i sums, int tap) {
            low = _mm_add_epi32(low, _mm_mullo_epi16(sums, _mm_set1_epi16(tap)));
            high = _mm_add_epi32(high, _mm_mulhi_epi16(sums, _mm_set1_epi16(tap)));
        };
        add(load(2), centre);
        add(_mm_add_epi32(load(1), load(3)), near);
        add(_mm_add_epi32(load(0), load(4)), far);
        const auto scaled = [=](__m128i sums) {
            return _mm_srai_epi32(_mm_add_epi32(sums, _mm_set1_epi32(offset)), shift);
        };
        const __m128i words =
            _mm_packs_epi32(scaled(_mm_unpacklo_epi16(low, high)), scaled(_mm_unpackhi_epi16(low, high)));
        return _mm_packus_epi16(words, words);
    };
    runRows<1, int16_t>(src, size, 2, width, work, row, [&](const int16_t* const* r, int y) {
        if (y % 2 != 0) return;
        uint8_t* const out = dst.row(y / 2);
        for (int i = 0; i < grouped; i += 8) _mm_storel_epi64(reinterpret_cast<__m128i*>(out + i), eight(r, i));
        for (int i = grouped; i < width; ++i) {
            const int64_t sum =
                int64_t{r[2][i]} * centre + int64_t{r[1][i] + r[3][i]} * near + int64_t{r[0][i] + r[4][i]} * far;
            out[i] = static_cast<uint8_t>(std::clamp<int64_t>((sum + offset) >> shift, 0, 255));
        }
    });
}

template <class T, int channels>
Status layerDown(const T* pSrc, int32_t srcStep, ImageSize srcSize, T* pDst, int32_t dstStep, ImageSize dstSize,
                 const PyramidLayerDownState* pState) {
    if (Status status = checkLayers<channels>(pSrc, srcStep, srcSize, pDst, dstStep, dstSize, pState)) return status;
    const LayerState& state = *pState;
    const ImageSize* const end = state.levels + (state.levels ? state.lastLevel : 0);
    const bool listed = std::find(static_cast<const ImageSize*>(state.levels), end, srcSize) != end;
    // The work area is as wide as the image that the state was made for.
    if (Status status = firstOf({failIf(!(dstSize == sizeDown(srcSize, state.rate)), StatusBadSize),
                                 failIf(!listed && state.ready != 1, StatusBadArgument),
                                 failIf(srcSize.width > state.width, StatusBadSize)})) {
        return status;
    }

    const Image src{pSrc, srcStep};
    const Image dst{pDst, dstStep};
    const bool small = state.kernelSize >= srcSize.width || state.kernelSize >= srcSize.height;
    // Other rates near 2 may need a row or column more than halving gives.
    const bool halves = nearTwo(state.rate) && dstSize == ImageSize{(srcSize.width + 1) / 2, (srcSize.height + 1) / 2};
    WorkArea work{state.work};
    if constexpr (sizeof(T) == 1 && channels == 1) {
        if (halves && !small && state.kernelSize == 5) {
            halveBytes(src, srcSize, dst, state, work);
            return StatusOk;
        }
    }
    const auto sample = [&](auto sampling) {
        small ? smoothAndSample<channels, SmallSmoothing<T, channels>>(src, srcSize, state, work, sampling)
              : smoothAndSample<channels, Smoothing<T, channels>>(src, srcSize, state, work, sampling);
    };
    if (halves) {
        sample(Halving<T, channels>{dst, dstSize});
    } else {
        const int values = dstSize.width * channels;
        float* const rows[] = {work.take<float>(values), work.take<float>(values)};
        sample(Resampling<T, channels>{dst, dstSize, srcSize, state.rate, {rows[0], rows[1]}});
    }
    return StatusOk;
}

}  // namespace

#define LAYER_DOWN(name, T, channels)                                                                            \
    VEMCV_STATUS vemiPyramidLayerDownGetSize_##name(ImageSize srcRoi, float rate, int32_t kernelSize,            \
                                                    int32_t* pStateSize, int32_t* pLevelBufferSize) {            \
        return getSize<T, channels>(srcRoi, rate, kernelSize, pStateSize, pLevelBufferSize);                     \
    }                                                                                                            \
    VEMCV_STATUS vemiPyramidLayerDownInit_##name(PyramidLayerDownState** ppState, ImageSize srcRoi, float rate,  \
                                                 const TapOf<T>* pKernel, int32_t kernelSize, int32_t mode,      \
                                                 uint8_t* pStateBuffer, uint8_t* pLevelBuffer) {                 \
        return init<T>(ppState, srcRoi, rate, pKernel, kernelSize, mode, pStateBuffer, pLevelBuffer);            \
    }                                                                                                            \
    VEMCV_STATUS vemiPyramidLayerDown_##name(const T* pSrc, int32_t srcStep, ImageSize srcRoi, T* pDst,          \
                                             int32_t dstStep, ImageSize dstRoi, PyramidLayerDownState* pState) { \
        return layerDown<T, channels>(pSrc, srcStep, srcRoi, pDst, dstStep, dstRoi, pState);                     \
    }

LAYER_DOWN(8u_C1R, uint8_t, 1)
LAYER_DOWN(8u_C3R, uint8_t, 3)
LAYER_DOWN(16u_C1R, uint16_t, 1)
LAYER_DOWN(16u_C3R, uint16_t, 3)
LAYER_DOWN(32f_C1R, float, 1)
LAYER_DOWN(32f_C3R, float, 3)
LAYER_DOWN(32f_C1R_L, float, 1)
