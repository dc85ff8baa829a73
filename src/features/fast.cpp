// FAST corners: pixels that an arc of the circle around them outshines, or falls below, by more than a threshold.
#include <array>
#include <cmath>

#include "filters/row_ring.h"
#include "image/rect.h"

namespace {

struct Circle {
    int radius, length;
    ImagePoint points[52];  // from straight below on, clockwise as seen
};

// `heights` tells how far below the centre the first eighth lies; the others mirror it.
constexpr Circle circle(int radius, int length, const char* heights) {
    Circle result = {radius, length, {}};
    const int quarter = length / 4;
    for (int i = 0; i < quarter; ++i) {
        const int mirrored = quarter - i;
        ImagePoint p =
            i < mirrored + 1 ? ImagePoint{-i, heights[i] - '0'} : ImagePoint{'0' - heights[mirrored], mirrored};
        for (int j = i; j < length; j += quarter) {
            result.points[j] = p;
            p = {-p.y, p.x};
        }
    }
    return result;
}

constexpr Circle circles[] = {circle(1, 8, "11"),    circle(2, 12, "22"),     circle(3, 16, "332"),
                              circle(5, 28, "5554"), circle(7, 40, "777665"), circle(9, 52, "9999887")};

const Circle* findCircle(int radius) {
    for (const Circle& circle : circles) {
        if (circle.radius == radius) return &circle;
    }
    return nullptr;
}

enum { WithBin = 1, Suppress = 2, Corners = 4, WithScore = 32 };
enum : uint8_t { Brighter = 64, Darker = 128, BinMask = 63 };

constexpr uint32_t specTag = 0x4B617390;
constexpr double binsPerRadian = 0.15915494309189535;

struct Spec {
    uint32_t tag;
    int32_t dataType, channels;
    ImageSize size;
    int32_t radius, arc, bins, option, reserved;
    float threshold;
    int32_t level;  // the threshold as it is used
    const ImagePoint* circle;
    float angles[];  // the sines and cosines of the circle's points, then the bins in a radian; for the caller
};

// The first byte tells where the aligned contents begin.
const Spec& contents(const FastNSpec* pSpec) {
    const auto* start = reinterpret_cast<const uint8_t*>(pSpec);
    return *reinterpret_cast<const Spec*>(start + *start);
}

float angleStep(const Circle& circle) { return 6.2831855f / circle.length; }

Status checkFormat(int32_t dataType, int32_t channels) {
    return firstOf(
        {failIf(dataType != DataType8u, StatusBadDataType), failIf(channels != 1, StatusUnsupportedChannelCount)});
}

Status checkOption(int32_t option, int32_t bins) {
    const bool known = (option & ~(WithBin | Suppress | WithScore)) == Corners;
    return firstOf({failIf(!known || (option & (Suppress | WithScore)) == Suppress, StatusBadArgument),
                    failIf((option & WithBin) && (bins < 1 || bins > 64), StatusOutOfRange)});
}

Status checkArc(int32_t radius, int32_t arc) {
    const Circle* const circle = findCircle(radius);
    if (!circle) return StatusBadArgument;
    return failIf(arc <= circle->length / 2 || arc > circle->length, StatusOutOfRange);
}

Status checkContents(const Spec& spec) {
    if (spec.tag != specTag) return StatusBadSpecTag;
    return checkFormat(spec.dataType, spec.channels);
}

class Detector {
public:
    Detector(const Spec& spec, ptrdiff_t step)
        : length(findCircle(spec.radius)->length),
          arc(spec.arc),
          level(std::clamp(spec.level, 0, 255)),
          withBin(spec.option & WithBin),
          binFactor(spec.bins * binsPerRadian) {
        const Circle& circle = *findCircle(spec.radius);
        for (int i = 0; i < length; ++i) {
            offsets[i] = circle.points[i].y * step + circle.points[i].x;
            if (!withBin) continue;
            const float angle = i * angleStep(circle);
            sines[i] = std::sin(double{angle});
            cosines[i] = std::cos(double{angle});
        }
    }

    // Returns how many corners there are. `scores`, if any, is only written at them.
    int findInRow(const uint8_t* pixels, int width, uint8_t* corners, uint8_t* scores) const {
        // An arc of more than half the circle holds two neighbours of these four points.
        const auto quick = [level = level](uint8_t pixel, uint8_t a, uint8_t b, uint8_t c, uint8_t d) -> uint8_t {
            const uint8_t high = std::min(std::max(a, c), std::max(b, d));
            const uint8_t low = std::max(std::min(a, c), std::min(b, d));
            const uint8_t above = std::max(high, pixel) - pixel, below = pixel - std::min(low, pixel);
            return (above > level ? Brighter : 0) | (below > level ? Darker : 0);
        };
        const int quarter = length / 4;
        mapRow(width, quick, corners, pixels, pixels + offsets[0], pixels + offsets[quarter],
               pixels + offsets[2 * quarter], pixels + offsets[3 * quarter]);
        int count = 0;
        for (int x = 0; x < width; ++x) {
            if (corners[x] == 0) continue;
            uint8_t corner = 0;
            for (const uint8_t kind : {Brighter, Darker}) {
                if (!(corners[x] & kind)) continue;
                const int score = bestArc(pixels + x, kind == Darker ? 255 : 0);
                if (score <= level) continue;
                corner = withBin ? kind | bin(pixels + x) : kind;
                if (scores) scores[x] = score;
                ++count;
                break;
            }
            corners[x] = corner;
        }
        return count;
    }

private:
    // By how much the whole of an arc outshines the centre, at the best; darker arcs do so in the negative.
    int bestArc(const uint8_t* centre, uint8_t negative) const {
        uint8_t excess[2 * 52 + 32] = {};
        const uint8_t pixel = *centre ^ negative;
        for (int i = 0; i < length; ++i) {
            const uint8_t other = centre[offsets[i]] ^ negative;
            excess[i] = excess[length + i] = std::max(other, pixel) - pixel;
        }
        const auto join = [&](int distance) {
            for (int i = 0; i < ((2 * length + 15) & ~15); ++i) excess[i] = std::min(excess[i], excess[i + distance]);
        };
        int joined = 1;
        for (; 2 * joined <= arc; joined *= 2) join(joined);
        join(arc - joined);
        return *std::max_element(excess, excess + length);
    }

    // The order of the additions decides the last bit of the sums, and so the bin.
    int bin(const uint8_t* centre) const {
        const auto point = [&](int i) -> int { return centre[offsets[i]]; };
        float x = 0, y = 0;
        const auto add = [&](int i, int across, int down) {
            x += static_cast<float>(sines[i] * across);
            y += static_cast<float>(cosines[i] * down);
        };
        if (length == 16) {
            x = point(4) - point(12);
            y = point(0) - point(8);
            for (int i = 1; i < 4; ++i) {
                const int a = point(i), b = point(8 - i), c = point(8 + i), d = point(16 - i);
                add(i, a + b - (c + d), a - b - (c - d));
            }
            x = static_cast<float>(x + 0.000001);
        } else {
            for (int i = 0; i < length; ++i) add(i, point(i) - *centre, point(i) - *centre);
        }
        float angle = static_cast<float>(std::atan2(double{y}, double{x}));
        if (angle < 0) angle = static_cast<float>(angle + 6.283185307179586);
        return static_cast<int>(angle * binFactor) & BinMask;
    }

    int length, arc;
    uint8_t level;
    bool withBin;
    float binFactor;
    ptrdiff_t offsets[52];
    double sines[52], cosines[52];
};

// Keeps the corners that none of their neighbours outscores. The region may lie inside a larger `band` of pixels that
// can be corners; those just outside it count as neighbours.
int findStrongest(const Detector& detector, Image<const uint8_t> src, ImageRect region, const Axis& columns,
                  const Axis& rows, Image<uint8_t> corners, Image<uint8_t> scores, uint8_t* pBuffer) {
    const int width = region.width, length = width + 2;
    const uint8_t* window[3];
    const RowRing<uint8_t> ring{reinterpret_cast<char*>(pBuffer), size_t{2} * length, window, 1, 1};
    int count = 0;
    const auto clear = [&](uint8_t* row) { std::fill_n(row, 2 * length, 0); };
    const auto find = [&](int y, uint8_t* row) {
        clear(row);
        uint8_t* const first = row + 1 + columns.begin;
        detector.findInRow(src.row(region.y + y) + region.x + columns.begin, columns.end - columns.begin, first,
                           first + length);
    };
    const auto highest = [](uint8_t a, uint8_t b, uint8_t c) { return std::max(std::max(a, b), c); };
    const auto suppress = [&](const uint8_t* const* window, int y) {
        const uint8_t *const found = window[1] + 1, *const a = window[0] + length, *const b = window[1] + length,
                             *const c = window[2] + length;
        uint8_t *const corner = corners.row(y), *const score = scores.row(y);
#pragma GCC ivdep
        for (int x = 0; x < width; ++x) {
            const uint8_t neighbours =
                highest(highest(a[x], a[x + 1], a[x + 2]), highest(c[x], c[x + 1], c[x + 2]), std::max(b[x], b[x + 2]));
            const uint8_t kept = b[x + 1] >= neighbours ? 255 : 0;
            corner[x] = found[x] & kept;
            score[x] = b[x + 1] & kept;
        }
        count += width - std::count(corner, corner + width, 0);
    };
    ring.run(region.height, rows, find, clear, suppress);
    return count;
}

// Only pixels whose whole circle lies inside the image can be corners. The maps begin at the region's first pixel.
int find(const Spec& spec, Image<const uint8_t> src, ImageRect region, Image<uint8_t> corners, Image<uint8_t> scores,
         uint8_t* pBuffer) {
    const int left = std::max(region.x, spec.radius), right = spec.size.width - spec.radius;
    const int top = std::max(region.y, spec.radius), bottom = spec.size.height - spec.radius;
    const int width = std::min(region.x + region.width, right) - left;
    const int height = std::min(region.y + region.height, bottom) - top;
    if (width < 1 || height < 1) return 0;

    const auto from = [&](Image<uint8_t> map) {
        return Image<uint8_t>{map.row(top - region.y) + (left - region.x), map.step};
    };
    const Detector detector(spec, src.step);
    if (spec.option & Suppress) {
        const Axis columns = {left > spec.radius ? -1 : 0, left + width < right ? width + 1 : width, width, 0};
        const Axis rows = {top > spec.radius ? -1 : 0, top + height < bottom ? height + 1 : height, height, 0};
        return findStrongest(detector, src, {left, top, width, height}, columns, rows, from(corners), from(scores),
                             pBuffer);
    }
    int count = 0;
    for (int y = 0; y < height; ++y) {
        count += detector.findInRow(src.row(top + y) + left, width, from(corners).row(y),
                                    spec.option & WithScore ? from(scores).row(y) : nullptr);
    }
    return count;
}

}  // namespace

VEMCV_STATUS vemiFastNGetSize(ImageSize srcSize, int32_t circleRadius, int32_t N, int32_t orientationBins,
                              int32_t option, int32_t dataType, int32_t nChannels, int32_t* pSpecSize) {
    if (Status status = firstOf({nonNull(pSpecSize), positive(srcSize), checkFormat(dataType, nChannels),
                                 checkOption(option, orientationBins), checkArc(circleRadius, N)})) {
        return status;
    }
    constexpr int alignment = 8;
    *pSpecSize = alignment + sizeof(Spec) + (2 * findCircle(circleRadius)->length + 1) * sizeof(float);
    return StatusOk;
}

VEMCV_STATUS vemiFastNInit(ImageSize srcSize, int32_t circleRadius, int32_t N, int32_t orientationBins, int32_t option,
                           float threshold, int32_t dataType, int32_t nChannels, FastNSpec* pSpec) {
    if (Status status = firstOf({nonNull(pSpec), positive(srcSize), failIf(threshold < 0, StatusBadThreshold),
                                 checkFormat(dataType, nChannels), checkOption(option, orientationBins),
                                 checkArc(circleRadius, N)})) {
        return status;
    }
    auto* const start = reinterpret_cast<uint8_t*>(pSpec);
    *start = 8 - reinterpret_cast<uintptr_t>(pSpec) % 8;
    Spec& spec = *reinterpret_cast<Spec*>(start + *start);
    const Circle& circle = *findCircle(circleRadius);
    spec.tag = specTag;
    spec.dataType = dataType;
    spec.channels = nChannels;
    spec.size = srcSize;
    spec.radius = circleRadius;
    spec.arc = N;
    spec.bins = orientationBins;
    spec.option = option;
    spec.threshold = threshold;
    spec.level = threshold < 0x1p31f ? static_cast<int32_t>(threshold) : INT32_MAX;  // a NaN finds no corners
    spec.circle = circle.points;
    if (option & WithBin) {
        for (int i = 0; i < circle.length; ++i) {
            const double angle = i * angleStep(circle);
            spec.angles[i] = std::sin(angle);
            spec.angles[circle.length + i] = std::cos(angle);
        }
        spec.angles[2 * circle.length] = orientationBins * binsPerRadian;
    }
    return StatusOk;
}

VEMCV_STATUS vemiFastNGetBufferSize(const FastNSpec* pSpec, ImageSize roiSize, int32_t* pBufferSize) {
    if (Status status = firstOf({nonNull(pSpec, pBufferSize), positive(roiSize)})) return status;
    return storeSize(6 * (int64_t{roiSize.width} + 2) + 624, pBufferSize);
}

VEMCV_STATUS vemiFastN_8u_C1R(const uint8_t* pSrc, int32_t srcStep, uint8_t* pDstCorner, int32_t dstCornerStep,
                              uint8_t* pDstScore, int32_t dstScoreStep, int32_t* pNumCorner, ImagePoint srcRoiOffset,
                              ImageSize roiSize, const FastNSpec* pSpec, uint8_t* pBuffer) {
    if (Status status = firstOf({nonNull(pSrc, pDstCorner, pSpec, pBuffer, pNumCorner), positive(roiSize)})) {
        return status;
    }
    const Spec& spec = contents(pSpec);
    const bool withScore = spec.option & WithScore;
    if (Status status =
            firstOf({checkContents(spec), positive(spec.size), checkOption(spec.option, spec.bins),
                     failIf(withScore && !pDstScore, StatusNullPointer), checkArc(spec.radius, spec.arc)})) {
        return status;
    }
    const auto clip = [](int offset, int length, int limit) {
        const int begin = std::clamp(offset, 0, limit);
        return std::array{begin, static_cast<int>(std::clamp<int64_t>(int64_t{offset} + length, begin, limit)) - begin};
    };
    const auto [x, width] = clip(srcRoiOffset.x, roiSize.width, spec.size.width);
    const auto [y, height] = clip(srcRoiOffset.y, roiSize.height, spec.size.height);
    if (width < 1 || height < 1) return StatusRoiClipped;

    const Image corners = {pDstCorner, dstCornerStep}, scores = {pDstScore, dstScoreStep};
    const ImageSize size = {width, height};
    fill<uint8_t>(size, corners, 0);
    if (withScore) fill<uint8_t>(size, scores, 0);
    *pNumCorner = find(spec, {pSrc, srcStep}, {x, y, width, height}, corners, scores, pBuffer);
    return width == roiSize.width && height == roiSize.height ? StatusOk : StatusRoiClipped;
}

VEMCV_STATUS vemiFastN2DToVec_8u(const uint8_t* pSrcCorner, int32_t srcCornerStep, const uint8_t* pSrcScore,
                                 int32_t srcScoreStep, FastNCornerRecord* pDst, ImageSize roiSize, int32_t maxLen,
                                 int32_t* pNumCorner, const FastNSpec* pSpec) {
    if (Status status = firstOf(
            {nonNull(pSrcCorner, pDst, pNumCorner, pSpec), positive(roiSize), failIf(maxLen < 0, StatusBadSize)})) {
        return status;
    }
    const Spec& spec = contents(pSpec);
    const bool withScore = spec.option & WithScore, withBin = spec.option & WithBin;
    if (Status status = firstOf({checkContents(spec), checkOption(spec.option, spec.bins),
                                 failIf(withScore && !pSrcScore, StatusNullPointer)})) {
        return status;
    }
    const Image corners = {pSrcCorner, srcCornerStep}, scores = {pSrcScore, srcScoreStep};
    const float binWidth = 360.0f / spec.bins;
    int count = 0;
    for (int y = 0; y < roiSize.height; ++y) {
        for (int x = 0; x < roiSize.width; ++x) {
            const uint8_t corner = corners.row(y)[x];
            if (corner == 0) continue;
            if (count < maxLen) {
                const int bin = withBin ? corner & BinMask : -1;
                pDst[count] = {
                    x, y, corner >> 7, bin, withBin ? bin * binWidth : -1.0f, withScore ? scores.row(y)[x] : -1.0f};
            }
            ++count;
        }
    }
    *pNumCorner = count;
    return StatusOk;
}
