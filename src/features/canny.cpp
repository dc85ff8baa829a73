// Canny edges: the ridges of the gradient's magnitude that connect to a strong one.
#include <smmintrin.h>

#include <bit>
#include <cmath>
#include <cstring>

#include "core/float_control.h"
#include "features/derivative.h"

namespace {

// What the map tells of a pixel: first the direction of its gradient, then what has become of it.
constexpr int Horizontal = 1, Rising = 2, Vertical = 3, Falling = 4;
constexpr int Weak = 1, Strong = 3, Edge = 4;

// Of a gradient whose y derivative counts as steep above `steep`.
uint8_t direction(float dx, float dy, float steep) {
    const float x = std::abs(dx), y = std::abs(dy);
    const bool opposite = (std::bit_cast<int>(dx) ^ std::bit_cast<int>(dy)) < 0;
    return y > steep ? Vertical : y < x * 0.41421357f ? Horizontal : opposite ? Rising : Falling;
}

uint8_t directionByAngle(float dx, float dy) {
    float angle = static_cast<float>(std::atan2(double{dy}, double{dx}));
    if (angle < 0) angle += 3.1415927f;
    if (angle < 0.3926991f || angle > 2.7488937f) return Horizontal;
    return angle <= 1.1780972f ? Falling : angle < 1.9634955f ? Vertical : Rising;
}

constexpr auto absoluteSum = [](auto a, auto b) { return std::abs(a) + std::abs(b); };
constexpr auto squareSum = [](auto a, auto b) { return a * a + b * b; };

// Takes the rows of magnitudes and directions in turn. A magnitude of 0 is no edge, and so is all outside the image.
template <class T>
class EdgeFinder {
public:
    EdgeFinder(ImageSize size, uint8_t* pBuffer)
        : size(size),
          length(size.width + 2),
          ring(reinterpret_cast<T*>(pBuffer)),
          stack(reinterpret_cast<uint32_t*>(ring + 3 * length)),
          map(reinterpret_cast<uint8_t*>(stack + size_t{1} * size.width * size.height)) {
        std::memset(ring, 0, 3 * length * sizeof *ring);
        std::memset(map, 0, length * (size.height + 2));
    }

    uint8_t* end() const { return map + length * (size.height + 2); }
    T* magnitudes(int y) const { return ring + (y + 1) % 3 * length + 1; }
    uint8_t* directions(int y) const { return map + (y + 1) * length + 1; }

    void setMagnitudes(int y, int from, int to, const auto* dx, const auto* dy, T low, auto magnitude) const {
        const auto aboveLow = [=](T a, T b) {
            const T m = magnitude(a, b);
            return m > low ? m : 0;
        };
        mapRow(to - from, aboveLow, magnitudes(y) + from, dx + from, dy + from);
    }

    // Calls thin(y) for the rows that are complete with row y.
    void finishRow(int y, auto thin) const {
        if (y > 0) thin(y - 1);
        if (y + 1 < size.height) return;
        std::fill_n(magnitudes(y + 1), size.width, 0);
        thin(y);
    }

    // Keeps the ridges among the pixels from .. to-1 of a row.
    void thin(int y, int from, int to, auto isStrong) const {
        const T *const above = magnitudes(y - 1), *const row = magnitudes(y), *const below = magnitudes(y + 1);
        uint8_t* const pixels = directions(y);
        typedef T Lanes __attribute__((vector_size(16)));
        const auto load = [](const T* p) {
            Lanes lanes;
            std::memcpy(&lanes, p, sizeof lanes);
            return lanes;
        };
        // The last four may be partly past the row, but not past the buffer.
        for (int x = from; x < to; x += 4) {
            int32_t bytes = 0;
            const Lanes m = load(row + x);
            if (_mm_movemask_epi8((__m128i)(m != 0))) {
                std::memcpy(&bytes, pixels + x, sizeof bytes);
                const auto way = (__v4si)_mm_cvtepu8_epi32(_mm_cvtsi32_si128(bytes));
                const auto pick = [&](const T* horizontal, const T* vertical, const T* falling, const T* rising) {
                    return way == Horizontal ? load(horizontal + x)
                           : way == Vertical ? load(vertical + x)
                           : way == Falling  ? load(falling + x)
                                             : load(rising + x);
                };
                const Lanes before = pick(row - 1, above, above - 1, above + 1);
                const Lanes after = pick(row + 1, below, below + 1, below - 1);
                const auto ridge = (m > before) & ((m > after) | ((m == after) & -(way & 1)));
                const auto fate = (__m128i)(ridge & (isStrong(m) ? __v4si{} + Strong : __v4si{} + Weak));
                bytes = _mm_cvtsi128_si32(_mm_packs_epi16(_mm_packs_epi32(fate, fate), fate));
            }
            std::memcpy(pixels + x, &bytes, std::min(to - x, 4));
        }
    }

    // Spreads from the strong pixels.
    void trace(Image<uint8_t> dst) const {
        const ptrdiff_t down = length, around[] = {-down - 1, -down, 1 - down, -1, 1, down - 1, down, down + 1};
        for (uint8_t* next = map; (next = static_cast<uint8_t*>(std::memchr(next, Strong, end() - next)));) {
            *next = Edge;
            stack[0] = next - map;
            for (size_t count = 1; count > 0;) {
                const uint32_t pixel = stack[--count];
                for (ptrdiff_t offset : around) {
                    uint8_t& neighbour = map[pixel + offset];
                    if (neighbour != Weak && neighbour != Strong) continue;
                    neighbour = Edge;
                    stack[count++] = pixel + offset;
                }
            }
        }
        for (int y = 0; y < size.height; ++y) {
            mapRow(
                size.width, [](uint8_t fate) -> uint8_t { return fate == Edge ? 255 : 0; }, dst.row(y), directions(y));
        }
    }

private:
    ImageSize size;
    size_t length;
    T* ring;
    uint32_t* stack;
    uint8_t* map;
};

struct Thresholds {
    float low, high;
};

// As integers' limits, NaN and all that no magnitude reaches become the highest one.
int wholeLimit(float limit) { return limit < 0x1p31f ? static_cast<int>(limit) : INT32_MAX; }

// Integer magnitudes depend on the place in two rare cases: |-32768| + |-32768| is one less in whole groups of eight
// pixels, and outside whole groups of four and in the last two rows the high threshold is compared with a rounded one.
void setRow(const EdgeFinder<int>& finder, int y, int width, const int16_t* dx, const int16_t* dy, float threshold,
            GradientNorm norm) {
    const int low = wholeLimit(threshold), grouped = width & ~7;
    if (norm == GradientNormL1) {
        const auto saturated = [](int a, int b) { return std::min(absoluteSum(a, b), 65535); };
        finder.setMagnitudes(y, 0, grouped, dx, dy, low, saturated);
        finder.setMagnitudes(y, grouped, width, dx, dy, low, absoluteSum);
    } else {
        const auto saturated = [](int a, int b) { return squareSum(std::max(a, -32767), std::max(b, -32767)); };
        finder.setMagnitudes(y, 0, width, dx, dy, low, saturated);
    }
}

void setRow(const EdgeFinder<float>& finder, int y, int width, const float* dx, const float* dy, float threshold,
            GradientNorm norm) {
    if (norm == GradientNormL1) {
        finder.setMagnitudes(y, 0, width, dx, dy, threshold, absoluteSum);
    } else {
        finder.setMagnitudes(y, 0, width, dx, dy, threshold, squareSum);
    }
}

void thinRow(const EdgeFinder<int>& finder, int y, ImageSize size, float threshold) {
    const int grouped = y < size.height - 2 ? size.width & ~3 : 0;
    finder.thin(y, 0, grouped, [high = wholeLimit(threshold)](auto m) { return m > high; });
    finder.thin(y, grouped, size.width, [=](auto m) { return __builtin_convertvector(m, __v4sf) > threshold; });
}

void thinRow(const EdgeFinder<float>& finder, int y, ImageSize size, float threshold) {
    finder.thin(y, 0, size.width, [=](auto m) { return m > threshold; });
}

Status checkThresholds(Thresholds thresholds) {
    return failIf(thresholds.low < 0 || thresholds.low > thresholds.high, StatusBadArgument);
}

Status checkNorm(GradientNorm norm, Status status) {
    return failIf(norm != GradientNormL1 && norm != GradientNormL2, status);
}

template <class T>
Status findFromDerivatives(const T* pSrcDx, int32_t srcDxStep, const T* pSrcDy, int32_t srcDyStep, uint8_t* pDstEdges,
                           int32_t dstEdgeStep, ImageSize roi, Thresholds thresholds, GradientNorm norm, bool keepLow,
                           uint8_t* pBuffer) {
    if (Status status = firstOf({nonNull(pSrcDx, pSrcDy, pDstEdges, pBuffer), positive(roi),
                                 holdRow<T>(roi.width, srcDxStep, srcDyStep), holdRow<uint8_t>(roi.width, dstEdgeStep),
                                 wholeElements<T>(srcDxStep, srcDyStep), checkThresholds(thresholds),
                                 checkNorm(norm, StatusBadNorm)})) {
        return status;
    }
    auto [low, high] = thresholds;
    if (norm == GradientNormL2) {  // without the square roots
        low *= low;
        high *= high;
    }
    if (keepLow) low = low > 0 ? std::bit_cast<float>(std::bit_cast<int>(low) - 1) : -1;  // the next lower one
    using Magnitude = std::conditional_t<std::is_same_v<T, float>, float, int>;
    const EdgeFinder<Magnitude> finder(roi, pBuffer);
    const Image<const T> dx = {pSrcDx, srcDxStep}, dy = {pSrcDy, srcDyStep};
    for (int y = 0; y < roi.height; ++y) {
        setRow(finder, y, roi.width, dx.row(y), dy.row(y), low, norm);
        const auto way = [](float x, float y) { return direction(x, y, std::abs(x) * 2.4142137f); };
        mapRow(roi.width, way, finder.directions(y), dx.row(y), dy.row(y));
        finder.finishRow(y, [&](int y) { thinRow(finder, y, roi, high); });
    }
    finder.trace({pDstEdges, dstEdgeStep});
    return StatusOk;
}

template <class Mask>
void findInImage(Image<const uint8_t> src, Image<uint8_t> dst, ImageSize size, BorderType border, uint8_t value,
                 Thresholds thresholds, GradientNorm norm, uint8_t* pBuffer) {
    const int width = size.width;
    const EdgeFinder<float> finder(size, pBuffer);
    int16_t *const dx = reinterpret_cast<int16_t*>(finder.end()), *const dy = dx + width;
    const auto set = [&](int y, auto magnitude) {
        finder.setMagnitudes(y, 0, width, dx, dy, thresholds.low, magnitude);
    };
    derivatives<Mask>(src, size, border, value, Image<int16_t>{dx, 0}, Image<int16_t>{dy, 0}, dy + width, [&](int y) {
        if (norm == GradientNormL1) {
            set(y, absoluteSum);
        } else {
            set(y, [](float a, float b) { return std::sqrt(squareSum(a, b)); });
        }
        if (size.height < 4) {  // this differs from the other rule for a few steep or flat gradients
            const X87Control standard;
            mapRow(width, directionByAngle, finder.directions(y), dx, dy);
        } else {
            const auto way = [](float x, float y) {
                const float a = std::abs(x);
                return direction(x, y, a + a + a * 0.41421357f);
            };
            mapRow(width, way, finder.directions(y), dx, dy);
        }
        finder.finishRow(y, [&](int y) { thinRow(finder, y, size, thresholds.high); });
    });
    finder.trace(dst);
}

Status checkMask(MaskSizeCode mask) { return failIf(mask != MaskSize3x3 && mask != MaskSize5x5, StatusBadMaskSize); }

}  // namespace

VEMCV_STATUS vemiCannyGetSize(ImageSize roi, int32_t* pBufferSize) {
    if (Status status = firstOf({nonNull(pBufferSize), positive(roi)})) return status;
    const int64_t length = int64_t{roi.width} + 2, area = length * (int64_t{roi.height} + 2);
    if (area > INT32_MAX) return StatusSizeAboveLimit;
    return storeSize(area * (std::max(roi.width, roi.height) < 65533 ? 5 : 9) + 16 * length + 128, pBufferSize);
}

VEMCV_STATUS vemiCannyGetSize_L(ImageSize roi, int32_t* pBufferSize) { return vemiCannyGetSize(roi, pBufferSize); }

#define CANNY(types, T)                                                                                                \
    VEMCV_STATUS vemiCanny_##types##_C1R(const T* pSrcDx, int32_t srcDxStep, const T* pSrcDy, int32_t srcDyStep,       \
                                         uint8_t* pDstEdges, int32_t dstEdgeStep, ImageSize roi, float lowThreshold,   \
                                         float highThreshold, uint8_t* pBuffer) {                                      \
        return findFromDerivatives(pSrcDx, srcDxStep, pSrcDy, srcDyStep, pDstEdges, dstEdgeStep, roi,                  \
                                   {lowThreshold, highThreshold}, GradientNormL1, std::is_same_v<T, float>, pBuffer);  \
    }                                                                                                                  \
    VEMCV_STATUS vemiCanny_##types##_C1R_L(const T* pSrcDx, int32_t srcDxStep, const T* pSrcDy, int32_t srcDyStep,     \
                                           uint8_t* pDstEdges, int32_t dstEdgeStep, ImageSize roi, float lowThreshold, \
                                           float highThreshold, int32_t norm, uint8_t* pBuffer) {                      \
        return findFromDerivatives(pSrcDx, srcDxStep, pSrcDy, srcDyStep, pDstEdges, dstEdgeStep, roi,                  \
                                   {lowThreshold, highThreshold}, norm, false, pBuffer);                               \
    }

CANNY(16s8u, int16_t)
CANNY(32f8u, float)

VEMCV_STATUS vemiCannyBorderGetSize(ImageSize roiSize, int32_t, int32_t mask, int32_t, int32_t* pBufferSize) {
    if (Status status = firstOf({nonNull(pBufferSize), positive(roiSize), checkMask(mask)})) return status;
    const int taps = mask == MaskSize3x3 ? 3 : 5;
    const int64_t width = int64_t{roiSize.width} + taps - 1, area = width * (int64_t{roiSize.height} + taps - 1);
    if (area > INT32_MAX) return StatusSizeAboveLimit;
    const bool small = std::min(roiSize.width, roiSize.height) < taps;
    return storeSize(roundUp(16 * width, 32) + roundUp(area, 32) * (small ? 2 : 1) + roundUp(4 * area, 32) + 64,
                     pBufferSize);
}

VEMCV_STATUS vemiCannyBorder_8u_C1R(const uint8_t* pSrc, int32_t srcStep, uint8_t* pDst, int32_t dstStep,
                                    ImageSize roiSize, int32_t filterType, int32_t mask, int32_t borderType,
                                    uint8_t borderValue, float lowThresh, float highThresh, int32_t norm,
                                    uint8_t* pBuffer) {
    const int kind = borderType & 0xF;
    const bool knownBorder = (borderType & ~0xFF) == 0 && (kind == BorderReplicate || kind == BorderConstant);
    const Thresholds thresholds = {lowThresh, highThresh};
    if (Status status =
            firstOf({failIf(filterType == DerivFilterScharr && mask == MaskSize5x5, StatusBadMaskSize), checkMask(mask),
                     nonNull(pSrc, pDst, pBuffer), positive(roiSize),
                     failIf(filterType != DerivFilterSobel && filterType != DerivFilterScharr, StatusBadArgument),
                     checkNorm(norm, StatusBadArgument), checkThresholds(thresholds),
                     failIf(!knownBorder && borderType != BorderInMemory, StatusBadBorder)})) {
        return status;
    }
    const auto find = filterType == DerivFilterScharr ? findInImage<Scharr3>
                      : mask == MaskSize3x3           ? findInImage<Sobel3>
                                                      : findInImage<Sobel5>;
    find({pSrc, srcStep}, {pDst, dstStep}, roiSize, borderType, borderValue, thresholds, norm, pBuffer);
    return StatusOk;
}
