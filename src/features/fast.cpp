// FAST corners: pixels that an arc of the circle around them outshines, or falls below, by more than a threshold.
#include <smmintrin.h>

#include <array>
#include <bit>
#include <cmath>
#include <cstring>
#include <optional>

#include "core/float_control.h"
#include "core/lanes.h"
#include "filters/row_ring.h"
#include "image/rect.h"

namespace {

struct Circle {
    int radius, length;
    ImagePoint points[52];  // from straight below on, clockwise as seen
};

// `heights` tells how far below the centre the first eighth lies; the others mirror it.
constexpr Circle circle(int radius, int length, const char* heights) {
    // For "332" and length 16 a quarter has 4 points. Those for i = 0, 1, 2 come straight from the
    // digits: (0, 3), (-1, 3), (-2, 2). For i = 3 the digit at mirrored = 1 is used with the
    // coordinates swapped: (-3, 1).
    Circle result = {radius, length, {}};
    const int quarter = length / 4;
    for (int i = 0; i < quarter; ++i) {
        const int mirrored = quarter - i;
        ImagePoint p =
            i < mirrored + 1 ? ImagePoint{-i, heights[i] - '0'} : ImagePoint{'0' - heights[mirrored], mirrored};
        // A quarter turn takes (x, y) to (-y, x), so (0, 3) also yields (-3, 0), (0, -3) and (3,
        // 0), each a quarter of the circle further on.
        for (int j = i; j < length; j += quarter) {
            result.points[j] = p;
            p = {-p.y, p.x};
        }
    }
    return result;
}

// A string needs length / 8 + 1 digits. The longest circle, 52 points, sets the size of the fixed
// arrays here and in Detector, which have to grow with it.
constexpr Circle circles[] = {circle(1, 8, "11"),    circle(2, 12, "22"),     circle(3, 16, "332"),
                              circle(5, 28, "5554"), circle(7, 40, "777665"), circle(9, 52, "9999887")};

// Gives null for a radius that is not in the table. The Detector follows the result unchecked, so
// checkArc() has to come first.
const Circle* findCircle(int radius) {
    for (const Circle& circle : circles) {
        if (circle.radius == radius) return &circle;
    }
    return nullptr;
}

// Bins run from 0 to 63 at most, which is why checkOption() accepts no more than 64 of them.
constexpr int binMask = 63;  // of a corner; the other bits have names in the header

constexpr uint32_t specTag = 0x4B617390;
// One divided by a full turn of 2 pi: an angle times this times the number of bins is the bin,
// before it is cut to a whole number.
constexpr double binsPerRadian = 0.15915494309189535;

// Filled by vemiFastNInit and only read by detection. As it points into the static table of
// circles, it is of no use to another process.
struct Spec {
    uint32_t tag;
    int32_t dataType, channels;
    ImageSize size;
    int32_t radius, arc, bins;
    FastNOptions option;
    int32_t reserved;
    float threshold;
    int32_t level;  // the threshold as it is used
    const ImagePoint* circle;
    float angles[];  // the sines and cosines of the circle's points, then the bins in a radian; for the caller
};

// The first byte tells where the aligned contents begin.
const Spec& contents(const FastNSpec* pSpec) {
    // The offset is 1 to 8, so the contents never cover the byte that holds it.
    const auto* start = reinterpret_cast<const uint8_t*>(pSpec);
    return *reinterpret_cast<const Spec*>(start + *start);
}

float angleStep(const Circle& circle) { return 6.2831855f / circle.length; }

Status checkFormat(int32_t dataType, int32_t channels) {
    return firstOf(
        {failIf(dataType != DataType8u, StatusBadDataType), failIf(channels != 1, StatusUnsupportedChannelCount)});
}

Status checkOption(FastNOptions option, int32_t bins) {
    // Once the three flags are taken away, exactly FastNOptionCorner has to remain. Suppression
    // without scores is refused, as it compares scores and writes them out. The bins matter only
    // with orientation.
    const bool known = (option & ~(FastNOptionOrientation | FastNOptionNms | FastNOptionScore)) == FastNOptionCorner;
    const bool unscored = (option & (FastNOptionNms | FastNOptionScore)) == FastNOptionNms;
    return firstOf({failIf(!known || unscored, StatusBadArgument),
                    failIf((option & FastNOptionOrientation) && (bins < 1 || bins > 64), StatusOutOfRange)});
}

// Accepts arcs of more than half the circle, for 16 points 9 to 16. Detection builds on that: such
// an arc meets every pair of opposite points, and a brighter and a darker one cannot exist around
// the same pixel.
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
    // Expects a spec that has passed checkArc(). The offsets hold for images of this step alone.
    Detector(const Spec& spec, ptrdiff_t step)
        : length(findCircle(spec.radius)->length),
          arc(spec.arc),
          level(std::clamp(spec.level, 0, 255)),
          withBin(spec.option & FastNOptionOrientation),
          binFactor(spec.bins * binsPerRadian) {
        const Circle& circle = *findCircle(spec.radius);
        for (int i = 0; i < length; ++i) {
            // The second round lets an arc run past the last point without a modulo.
            offsets[i] = offsets[length + i] = circle.points[i].y * step + circle.points[i].x;
            if (!withBin) continue;
            const float angle = i * angleStep(circle);
            sines[i] = std::sin(double{angle});
            cosines[i] = std::cos(double{angle});
        }
    }

    // Scores are only written where there is memory for them.
    void findInRow(const uint8_t* pixels, int width, uint8_t* corners, uint8_t* scores) const {
        // Handles one pixel or a whole group, by the type of its first argument. A comparison
        // leaves 255 in a lane where it holds and 0 elsewhere, so masks can be combined with flags
        // and scores by bitwise operations.
        const auto find = [=, this]<class Pixels>(Pixels, int x) {
            const Pixels above = bestArc<false, Pixels>(pixels + x), below = bestArc<true, Pixels>(pixels + x);
            const Pixels brighter = (Pixels)(above > level), darker = (Pixels)(below > level);
            const Pixels found = (brighter & uint8_t{FastNBrighterAround}) | (darker & uint8_t{FastNDarkerAround});
            std::memcpy(corners + x, &found, sizeof found);
            // At most one of the two masks is set in a lane, so this picks the excess of the arc
            // that was found, and 0 where there is none.
            const Pixels score = (brighter & above) | (darker & below);
            if (scores) std::memcpy(scores + x, &score, sizeof score);
            if (!withBin) return;
            // Visits the lanes with a corner, clearing the lowest set bit each time. The bin goes
            // into the low six bits, below the flags.
            for (unsigned left = lanes((Pixels)(found != 0)); left; left &= left - 1) {
                const int i = x + std::countr_zero(left);
                corners[i] |= bin(pixels + i);
            }
        };
        constexpr int group = sizeof(Group);
        if (width < group) {
            for (int x = 0; x < width; ++x) find(Single(), x);
        } else {  // the last group may meet the one before
            // A width of 20 is done as the groups at 0 and 4. Pixels 4 to 15 are then computed
            // twice, which does no harm: the flags are stored anew before the bins are added
            // again.
            for (int x = 0; x < width; x += group) find(Group(), std::min(x, width - group));
        }
    }

private:
    using Group = Lanes<uint8_t>;
    typedef uint8_t Single __attribute__((vector_size(1)));

    // A bit for each pixel of a mask.
    static unsigned lanes(Group mask) { return _mm_movemask_epi8((__m128i)mask); }
    // Masks are 255 or 0, so the lowest bit is enough.
    static unsigned lanes(Single mask) { return mask[0] & 1; }

    // By how much the whole of an arc is brighter than the centre, or darker, at the best. Stops where the level is out
    // of reach.
    template <bool darker, class Pixels>
    Pixels bestArc(const uint8_t* centre) const {
        const auto lower = [](Pixels a, Pixels b) { return a < b ? a : b; };
        const auto higher = [](Pixels a, Pixels b) { return a > b ? a : b; };
        const auto weaker = [=](Pixels a, Pixels b) { return darker ? higher(a, b) : lower(a, b); };
        const auto stronger = [=](Pixels a, Pixels b) { return darker ? lower(a, b) : higher(a, b); };
        const auto at = [=, this](int i) { return load<Pixels>(centre + offsets[i]); };
        const Pixels pixel = load<Pixels>(centre);
        // The bytes would wrap if `a` were on the wrong side of the centre. Both callers first
        // take the stronger of their value and the pixel itself, so the lowest result is 0.
        const auto excess = [=](Pixels a) { return darker ? pixel - a : a - pixel; };

        // An arc of more than half the circle holds two neighbours of these four points.
        const int quarter = length / 4;
        // Whatever the arc, it holds one of points 0 and half, and one of the two between them.
        // Its weakest point therefore cannot be better than `reach`, and a group in which no lane
        // gets above the level this way is done. The zeros returned are never above a level
        // either.
        const Pixels reach = weaker(stronger(at(0), at(2 * quarter)), stronger(at(quarter), at(3 * quarter)));
        if (!lanes((Pixels)(excess(stronger(reach, pixel)) > level))) return Pixels();

        // Starting from the centre itself means an excess of 0 if no arc is better.
        Pixels best = pixel, tails[52];
        // Finds the weakest point of each arc without going through all its points. The arcs that
        // begin in one stretch of `arc` points share the point `last`: each consists of a tail up
        // to it and a head from it on. With 16 points and arcs of 9, the arc from 3 is the tail 3
        // to 8 and the head 8 to 11. The stretches begin at 0 and 9.
        for (int begin = 0; begin < length; begin += arc) {
            const int last = begin + arc - 1;  // in all arcs that begin from here to there
            Pixels tail = at(last), head = tail;
            // Runs backwards, so that tails[i] covers the points from begin + i to `last`.
            for (int i = arc; i-- > 0;) tails[i] = tail = weaker(tail, at(begin + i));
            // The second condition ends the last stretch after one round, as later arcs would
            // repeat the first ones. The highest index read is below 2 * length.
            for (int i = 0; i < arc && begin + i < length; ++i) {
                head = weaker(head, at(last + i));
                best = stronger(best, weaker(tails[i], head));
            }
        }
        return excess(best);
    }

    // The order of the additions decides the last bit of the sums, and so the bin.
    int bin(const uint8_t* centre) const {
        const auto point = [&](int i) -> int { return centre[offsets[i]]; };
        float x = 0, y = 0;
        const auto add = [&](int i, int across, int down) {
            x += static_cast<float>(sines[i] * across);
            y += static_cast<float>(cosines[i] * down);
        };
        // The points i, 8 - i, 8 + i and 16 - i share their sine and cosine but for the sign, so
        // three multiplications for each sum replace twelve. The centre need not be subtracted, as
        // it cancels out.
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
        // The mask keeps the result within six bits, so that it cannot touch the flags of the
        // corner.
        return static_cast<int>(angle * binFactor) & binMask;
    }

    int length, arc;
    uint8_t level;
    bool withBin;
    float binFactor;
    ptrdiff_t offsets[2 * 52];  // twice round the circle
    double sines[52], cosines[52];
};

// Keeps the corners that none of their neighbours outscores. The region may lie inside a larger `band` of pixels that
// can be corners; those just outside it count as neighbours.
void findStrongest(const Detector& detector, Image<const uint8_t> src, ImageRect region, const Axis& columns,
                   const Axis& rows, Image<uint8_t> corners, Image<uint8_t> scores, uint8_t* pBuffer) {
    // A row of the ring holds the corners and then the scores, both with one more cell at either
    // end: 2 * 102 bytes for a width of 100. Cell x + 1 belongs to pixel x.
    const int width = region.width, length = width + 2;
    const uint8_t* window[3];
    const RowRing<uint8_t> ring{reinterpret_cast<char*>(pBuffer), size_t{2} * length, window, 1, 1};
    const auto clear = [&](uint8_t* row) { std::fill_n(row, 2 * length, 0); };
    const auto find = [&](int y, uint8_t* row) {
        clear(row);
        // With columns.begin at -1 this is the extra cell on the left. Cells that are not computed
        // stay 0 from clear() and so suppress nothing.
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
            // The scores of the eight pixels around x, whose own score is b[x + 1].
            const uint8_t neighbours =
                highest(highest(a[x], a[x + 1], a[x + 2]), highest(c[x], c[x + 1], c[x + 2]), std::max(b[x], b[x + 2]));
            // Equal neighbours do not suppress each other: two adjacent corners that both score 30
            // are both kept. A suppressed one loses its flags, its bin and its score.
            const uint8_t kept = b[x + 1] >= neighbours ? 255 : 0;
            corner[x] = found[x] & kept;
            score[x] = b[x + 1] & kept;
        }
    };
    ring.run(region.height, rows, find, clear, suppress);
}

// Only pixels whose whole circle lies inside the image can be corners. The maps begin at the region's first pixel.
int find(const Spec& spec, Image<const uint8_t> src, ImageRect region, Image<uint8_t> corners, Image<uint8_t> scores,
         uint8_t* pBuffer) {
    // In an image 100 wide, radius 3 allows the columns 3 to 96. A region from 0 with width 50
    // then leaves left = 3 and width = 47.
    const int left = std::max(region.x, spec.radius), right = spec.size.width - spec.radius;
    const int top = std::max(region.y, spec.radius), bottom = spec.size.height - spec.radius;
    const int width = std::min(region.x + region.width, right) - left;
    const int height = std::min(region.y + region.height, bottom) - top;
    if (width < 1 || height < 1) return 0;

    // Moves a map on by what was cut off at the top and left, so that results stay where the
    // region has them.
    const auto from = [&](Image<uint8_t> map) {
        return Image<uint8_t>{map.row(top - region.y) + (left - region.x), map.step};
    };
    const Image<uint8_t> found = from(corners), scored = from(scores);
    // Set up before the Detector, whose constructor already computes sines, and kept until the
    // function returns, as bin() calls atan2 for each corner.
    std::optional<X87Control> standard;
    if (spec.option & FastNOptionOrientation) standard.emplace();
    const Detector detector(spec, src.step);
    if (spec.option & FastNOptionNms) {
        // Where the image has possible corners just outside the region, one more column or row is
        // searched for comparison. Regions side by side thus keep the same corners at their seam
        // as one large region would.
        const Axis columns = {left > spec.radius ? -1 : 0, left + width < right ? width + 1 : width, width, 0};
        const Axis rows = {top > spec.radius ? -1 : 0, top + height < bottom ? height + 1 : height, height, 0};
        findStrongest(detector, src, {left, top, width, height}, columns, rows, found, scored, pBuffer);
    } else {
        for (int y = 0; y < height; ++y) {
            detector.findInRow(src.row(top + y) + left, width, found.row(y),
                               spec.option & FastNOptionScore ? scored.row(y) : nullptr);
        }
    }
    int count = 0;
    // Counts what is not 0 in the part that was searched. The margins around it hold no corners,
    // as the caller has cleared the maps.
    for (int y = 0; y < height; ++y) count += width - std::count(found.row(y), found.row(y) + width, 0);
    return count;
}

}  // namespace

VEMCV_STATUS vemiFastNGetSize(ImageSize srcSize, int32_t circleRadius, int32_t N, int32_t orientationBins,
                              int32_t option, int32_t dataType, int32_t nChannels, int32_t* pSpecSize) {
    if (Status status = firstOf({nonNull(pSpecSize), positive(srcSize), checkFormat(dataType, nChannels),
                                 checkOption(option, orientationBins), checkArc(circleRadius, N)})) {
        return status;
    }
    // Room for moving the contents on to a multiple of 8. The table of angles is counted in with
    // or without orientation: 33 floats for 16 points.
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
    // An address that leaves 5 when divided by 8 gets the offset 3. One that is aligned already
    // gets 8, not 0, as the first byte is taken.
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
    // Cutting off the fraction changes nothing, as differences of bytes are whole: above 40.7
    // means above 40. Values from 2^31 on are caught first because their conversion to an int is
    // undefined.
    spec.level = threshold < 0x1p31f ? static_cast<int32_t>(threshold) : INT32_MAX;  // a NaN finds no corners
    spec.circle = circle.points;
    if (option & FastNOptionOrientation) {
        const X87Control standard;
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
    // Three rows of corners and scores with two extra cells each, as findStrongest() lays them
    // out, make 6 * (width + 2).
    return storeSize(6 * (int64_t{roiSize.width} + 2) + 624, pBufferSize);
}

VEMCV_STATUS vemiFastN_8u_C1R(const uint8_t* pSrc, int32_t srcStep, uint8_t* pDstCorner, int32_t dstCornerStep,
                              uint8_t* pDstScore, int32_t dstScoreStep, int32_t* pNumCorner, ImagePoint srcRoiOffset,
                              ImageSize roiSize, const FastNSpec* pSpec, uint8_t* pBuffer) {
    if (Status status = firstOf({nonNull(pSrc, pDstCorner, pSpec, pBuffer, pNumCorner), positive(roiSize)})) {
        return status;
    }
    // pSrc is the first pixel of the whole image, not of the region, and the spec holds that
    // image's size.
    const Spec& spec = contents(pSpec);
    const bool withScore = spec.option & FastNOptionScore;
    if (Status status =
            firstOf({checkContents(spec), positive(spec.size), checkOption(spec.option, spec.bins),
                     failIf(withScore && !pDstScore, StatusNullPointer), checkArc(spec.radius, spec.arc)})) {
        return status;
    }
    // Cuts a range to the image: offset -5 and length 20 become begin 0 and length 15. The end is
    // computed in 64 bits, as the sum may not fit an int.
    const auto clip = [](int offset, int length, int limit) {
        const int begin = std::clamp(offset, 0, limit);
        return std::array{begin, static_cast<int>(std::clamp<int64_t>(int64_t{offset} + length, begin, limit)) - begin};
    };
    const auto [x, width] = clip(srcRoiOffset.x, roiSize.width, spec.size.width);
    const auto [y, height] = clip(srcRoiOffset.y, roiSize.height, spec.size.height);
    // Nothing is written in this case, not even the count.
    if (width < 1 || height < 1) return StatusRoiClipped;

    const Image corners = {pDstCorner, dstCornerStep}, scores = {pDstScore, dstScoreStep};
    const ImageSize size = {width, height};
    // find() skips pixels too near the image's edge, so the maps have to be cleared first. They
    // begin at the first pixel of the clipped region.
    fill<uint8_t>(size, corners, 0);
    if (withScore) fill<uint8_t>(size, scores, 0);
    *pNumCorner = find(spec, {pSrc, srcStep}, {x, y, width, height}, corners, scores, pBuffer);
    // A clipped region is still searched; the status only reports that the maps cover less than
    // was asked for.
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
    const bool withScore = spec.option & FastNOptionScore, withBin = spec.option & FastNOptionOrientation;
    if (Status status = firstOf({checkContents(spec), checkOption(spec.option, spec.bins),
                                 failIf(withScore && !pSrcScore, StatusNullPointer)})) {
        return status;
    }
    const Image corners = {pSrcCorner, srcCornerStep}, scores = {pSrcScore, srcScoreStep};
    // Bins are not checked without orientation and may be 0 or less, hence the lower limit. The
    // angle given is where the bin begins: with 36 bins, bin 7 gives 70 degrees.
    const float binWidth = 360.0f / std::max(spec.bins, 1);
    int count = 0;
    for (int y = 0; y < roiSize.height; ++y) {
        for (int x = 0; x < roiSize.width; ++x) {
            const uint8_t corner = corners.row(y)[x];
            if (corner == 0) continue;
            // Corners beyond maxLen are counted but not stored, so a maxLen of 0 just asks how
            // many there are.
            if (count < maxLen) {
                const int bin = withBin ? corner & binMask : -1;
                pDst[count] = {
                    x, y, corner >> 7, bin, withBin ? bin * binWidth : -1.0f, withScore ? scores.row(y)[x] : -1.0f};
            }
            ++count;
        }
    }
    *pNumCorner = count;
    return StatusOk;
}
