// Canny edges: the ridges of the gradient's magnitude that connect to a strong one.
#include <smmintrin.h>

#include <bit>
#include <cmath>
#include <cstring>

#include "image/rect.h"

namespace {

// What the map tells of a pixel: first the direction of its gradient, then what has become of it.
constexpr int Horizontal = 1, Rising = 2, Vertical = 3, Falling = 4;
constexpr int Weak = 1, Strong = 3, Edge = 4;

uint8_t direction(float a, float b, float steep, bool opposite) {
    return b > steep ? Vertical : b < a * 0.41421357f ? Horizontal : opposite ? Rising : Falling;
}

bool oppositeSigns(int dx, int dy) { return (dx ^ dy) < 0; }
bool oppositeSigns(float dx, float dy) { return oppositeSigns(std::bit_cast<int>(dx), std::bit_cast<int>(dy)); }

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

    // Keeps the ridges among the pixels from .. to-1 of a row, once the next row is there.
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

// As integers' limits, NaN and all that no magnitude reaches become the highest one.
int wholeLimit(float limit) { return limit < 0x1p31f ? static_cast<int>(limit) : INT32_MAX; }

struct Thresholds {
    float low, high;
    GradientNorm norm;
    bool keepLow;  // whether a float magnitude that equals the low threshold counts
};

// Integer magnitudes depend on the place in two rare cases: |-32768| + |-32768| is one less in whole groups of eight
// pixels, and outside whole groups of four and in the last two rows the high threshold is compared with a rounded one.
void fillRow(const EdgeFinder<int>& finder, int y, int width, const int16_t* dx, const int16_t* dy,
             const Thresholds& thresholds) {
    const int low = wholeLimit(thresholds.low), grouped = width & ~7;
    const auto fill = [&](int from, int to, auto magnitude) {
        const auto above = [=](int a, int b) {
            const int m = magnitude(a, b);
            return m > low ? m : 0;
        };
        mapRow(to - from, above, finder.magnitudes(y) + from, dx + from, dy + from);
    };
    if (thresholds.norm == GradientNormL1) {
        fill(0, grouped, [](int a, int b) { return std::min(std::abs(a) + std::abs(b), 65535); });
        fill(grouped, width, [](int a, int b) { return std::abs(a) + std::abs(b); });
    } else {
        fill(0, width, [](int a, int b) {
            a = std::max(a, -32767);
            b = std::max(b, -32767);
            return a * a + b * b;
        });
    }
}

void fillRow(const EdgeFinder<float>& finder, int y, int width, const float* dx, const float* dy,
             const Thresholds& thresholds) {
    const auto fill = [&](auto magnitude) {
        const auto above = [=, low = thresholds.low, keepLow = thresholds.keepLow](float a, float b) {
            const float m = magnitude(a, b);
            return m > low || (keepLow && !(m < low)) ? m : 0;
        };
        mapRow(width, above, finder.magnitudes(y), dx, dy);
    };
    if (thresholds.norm == GradientNormL1) {
        fill([](float a, float b) { return std::abs(a) + std::abs(b); });
    } else {
        fill([](float a, float b) { return a * a + b * b; });
    }
}

void thinRow(const EdgeFinder<int>& finder, int y, ImageSize size, const Thresholds& thresholds) {
    const int grouped = y < size.height - 2 ? size.width & ~3 : 0;
    finder.thin(y, 0, grouped, [high = wholeLimit(thresholds.high)](auto m) { return m > high; });
    finder.thin(y, grouped, size.width,
                [high = thresholds.high](auto m) { return __builtin_convertvector(m, __v4sf) > high; });
}

void thinRow(const EdgeFinder<float>& finder, int y, ImageSize size, const Thresholds& thresholds) {
    finder.thin(y, 0, size.width, [high = thresholds.high](auto m) { return m > high; });
}

template <class T>
Status findEdges(const T* pSrcDx, int32_t srcDxStep, const T* pSrcDy, int32_t srcDyStep, uint8_t* pDstEdges,
                 int32_t dstEdgeStep, ImageSize roi, Thresholds thresholds, uint8_t* pBuffer) {
    if (Status status = firstOf(
            {nonNull(pSrcDx, pSrcDy, pDstEdges, pBuffer), positive(roi), holdRow<T>(roi.width, srcDxStep, srcDyStep),
             holdRow<uint8_t>(roi.width, dstEdgeStep), wholeElements<T>(srcDxStep, srcDyStep),
             failIf(thresholds.low < 0 || thresholds.low > thresholds.high, StatusBadArgument),
             failIf(thresholds.norm != GradientNormL1 && thresholds.norm != GradientNormL2, StatusBadNorm)})) {
        return status;
    }
    if (thresholds.norm == GradientNormL2) {  // without the square roots
        thresholds.low *= thresholds.low;
        thresholds.high *= thresholds.high;
    }
    using Magnitude = std::conditional_t<std::is_same_v<T, float>, float, int>;
    const EdgeFinder<Magnitude> finder(roi, pBuffer);
    const Image<const T> dx = {pSrcDx, srcDxStep}, dy = {pSrcDy, srcDyStep};
    const auto way = [](T x, T y) {
        const float a = std::abs(static_cast<float>(x)), b = std::abs(static_cast<float>(y));
        return direction(a, b, a * 2.4142137f, oppositeSigns(x, y));
    };
    for (int y = 0; y < roi.height; ++y) {
        fillRow(finder, y, roi.width, dx.row(y), dy.row(y), thresholds);
        mapRow(roi.width, way, finder.directions(y), dx.row(y), dy.row(y));
        if (y > 0) thinRow(finder, y - 1, roi, thresholds);
    }
    std::fill_n(finder.magnitudes(roi.height), roi.width, 0);
    thinRow(finder, roi.height - 1, roi, thresholds);
    finder.trace({pDstEdges, dstEdgeStep});
    return StatusOk;
}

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
        return findEdges(pSrcDx, srcDxStep, pSrcDy, srcDyStep, pDstEdges, dstEdgeStep, roi,                            \
                         {lowThreshold, highThreshold, GradientNormL1, true}, pBuffer);                                \
    }                                                                                                                  \
    VEMCV_STATUS vemiCanny_##types##_C1R_L(const T* pSrcDx, int32_t srcDxStep, const T* pSrcDy, int32_t srcDyStep,     \
                                           uint8_t* pDstEdges, int32_t dstEdgeStep, ImageSize roi, float lowThreshold, \
                                           float highThreshold, int32_t norm, uint8_t* pBuffer) {                      \
        return findEdges(pSrcDx, srcDxStep, pSrcDy, srcDyStep, pDstEdges, dstEdgeStep, roi,                            \
                         {lowThreshold, highThreshold, norm, false}, pBuffer);                                         \
    }

CANNY(16s8u, int16_t)
CANNY(32f8u, float)
