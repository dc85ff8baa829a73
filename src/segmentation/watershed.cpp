// Watersheds of 8-bit images: by flooding from the markers, or by passes that find the cheapest path to each pixel.
#include <array>
#include <cstring>

#include "image/rect.h"
#include "segmentation/buffer_size.h"
#include "segmentation/directions.h"
#include "segmentation/level_queues.h"
#include "segmentation/mark_boundaries.h"

namespace {

// The greatest value of the label type, 255 or 65535, so labels must stay below it.
template <class T>
constexpr T boundary = std::numeric_limits<T>::max();

// The one label, boundaries apart, among the first `count` neighbours; without one, or with several, the boundary.
template <class T>
T onlyLabel(const T* label, const Neighbours& neighbours, int count) {
    // 0 stands for none so far. Neighbours 0, 5, boundary, 5 give 5; neighbours 5 and 7 give the
    // boundary.
    T only = 0;
    for (int i = 0; i < count; ++i) {
        const T other = label[neighbours[i]];
        if (other == 0 || other == boundary<T> || other == only) continue;
        if (only != 0) return boundary<T>;
        only = other;
    }
    return only != 0 ? only : boundary<T>;
}

// Floods from the markers by grey level. A pixel gets its label when it is queued, not when its
// turn comes, so it is queued at most once and one entry per pixel is enough memory.
template <class T>
void flood(Image<const uint8_t> src, Image<T> marker, ImageSize size, int32_t norm, int32_t flag, uint8_t* pBuffer) {
    LevelQueues queues(pBuffer);
    const ptrdiff_t pitch = size.width + 2;
    // The labels stand after the queue, in a frame one pixel wide. The frame's value is neither
    // empty nor a label, so neighbours outside the image need no test.
    const Image<T> framed = {reinterpret_cast<T*>(pBuffer + sizeof(WaitingPixel) * size.width * size.height),
                             pitch * ptrdiff_t{sizeof(T)}};
    const Image<T> labels = {framed.row(1) + 1, framed.step};
    fill({size.width + 2, size.height + 2}, framed, boundary<T>);
    copy<T>(size, labels, {marker.data, marker.step});

    const Neighbours toLabel(1, pitch), toSource(1, src.step);
    const int reach = norm == DistanceNormL1 ? 4 : 8;
    // With both flags the markers are compared with 8 neighbours and all other pixels with 4: callers know the results.
    const int comparedAtFirst = flag & SegmentBounds8 ? 8 : flag & SegmentBounds4 ? 4 : 0;
    const int compared = flag & SegmentBounds4 ? 4 : comparedAtFirst;
    for (int y = 0; y < size.height; ++y) {
        for (int x = 0; x < size.width; ++x) {
            T* const label = labels.row(y) + x;
            if (*label == 0) continue;
            const uint8_t* const source = src.row(y) + x;
            // A marker pixel waits only if it has an empty neighbour to pass its label to.
            for (int i = 0; i < reach; ++i) {
                if (label[toLabel[i]] != 0) continue;
                queues.push(*source, label - labels.data, source - src.data);
                break;
            }
            // Of two touching markers only the pixel that the scan meets first changes: a 3 beside
            // a 5 becomes boundary, and the 5 then finds a boundary, not another label.
            for (int i = 0; i < comparedAtFirst && *label != boundary<T>; ++i) {
                const T other = label[toLabel[i]];
                if (other != 0 && other != boundary<T> && other != *label) *label = boundary<T>;
            }
        }
    }
    while (const WaitingPixel* pixel = queues.pop()) {
        const int level = queues.level();
        T* const label = labels.data + pixel->marker;
        const uint8_t* const source = src.data + pixel->source;
        for (int i = 0; i < reach; ++i) {
            T* const next = label + toLabel[i];
            if (*next != 0) continue;
            const uint8_t* const nextSource = source + toSource[i];
            // The level does not sink on the way: from level 90, a neighbour of grey 40 waits at
            // 90, so a pit fills only after its rim.
            queues.push(std::max<int>(level, *nextSource), next - labels.data, nextSource - src.data);
            *next = compared ? onlyLabel(next, toLabel, compared) : *label;
        }
    }
    copy<T>(size, marker, {labels.data, labels.step});
}

// What two neighbours of like distance save over one, in 64ths of a pixel.
constexpr std::array<uint8_t, 64> eikonalSavings = [] {
    std::array<uint8_t, 64> savings = {};
    // From two neighbours that differ by d, a pixel costs half of d plus the root of 8192 - d * d
    // more than the nearer one, instead of 64. For d = 0 that is 45.25, which saves 19 when
    // rounded; for d = 63 nothing is saved.
    for (int d = 0; d < 64; ++d) savings[d] = 64 - (d + __builtin_sqrt(8192 - d * d)) / 2 + 0.5;
    return savings;
}();

// A path costs, from bit 23 up, the highest grey level on it and, below, its length since it came to that level. Passes
// over the image carry costs and labels from pixel to pixel until nothing changes; after the first two they only look
// at pixels beside a change. Which of several cheapest paths wins depends on every step's order.
template <class T>
class DistanceWatershed {
public:
    // Lays out the buffer: four bytes of cost per pixel, one of origin, then the pending flags
    // between two spare rows, then the row flags between two spare bytes. The spare places take
    // the writes that improve and improveRow make beyond the first and last row.
    DistanceWatershed(Image<const uint8_t> src, Image<T> labels, ImageSize size, uint32_t straight, uint32_t diagonal,
                      uint8_t* buffer)
        : src(src),
          labels(labels),
          size(size),
          straight(straight),
          diagonal(diagonal),
          toPixel(size.width),
          toLabel(labels.step / ptrdiff_t{sizeof(T)}) {
        const size_t width = size.width, pixels = width * size.height;
        costs = {reinterpret_cast<uint32_t*>(buffer), ptrdiff_t{sizeof(uint32_t)} * size.width};
        origins = {buffer + 4 * pixels, size.width};
        pending = {origins.data + pixels + width, size.width};
        unsettled = pending.data + pixels + width + 1;
        memset(pending.data - width, 0, pixels + 2 * width);
        memset(unsettled - 1, 1, size.height + 2);
    }

    // Goes down and up over the whole image, then repeats both for flagged pixels. Only changes on
    // the way up ask for another round, since those on the way down leave their flags for the way
    // up that follows.
    template <Family family>
    void run() {
        sweepFirstRow();
        if (size.height == 1) return;
        for (int y = 1; y < size.height; ++y) reachRow<family>(y);
        for (int y = size.height - 2; y >= 0; --y) improveRow<family, true, false>(y);
        bool changed;
        do {
            for (int y = 1; y < size.height; ++y) {
                if (unsettled[y]) improveRow<family, false, true>(y);
            }
            changed = false;
            for (int y = size.height - 2; y >= 0; --y) {
                if (unsettled[y]) changed |= improveRow<family, true, true>(y);
            }
        } while (changed);
    }

    // Must follow run, whose costs decide which pixel of a pair becomes boundary.
    void mark(bool diagonals) const {
        markBoundaries(labels, size, diagonals,
                       [&](int x1, int y1, int x2, int y2) { return costs.row(y1)[x1] > costs.row(y2)[x2]; });
    }

private:
    static constexpr uint32_t unreached = 0xC0000000;  // leaves room on both sides for very long paths
    static constexpr uint32_t twoSteps = 128;          // of the dearest

    struct Offer {
        uint32_t cost;
        Direction from;
    };

    Image<const uint8_t> src;
    Image<T> labels;
    ImageSize size;
    uint32_t straight, diagonal;  // the costs of a step, less one
    Directions toPixel, toLabel;
    Image<uint32_t> costs;
    // `origins` tells from which neighbour a pixel took its label; `pending` flags pixels beside a
    // change that have not been examined since.
    Image<uint8_t> origins, pending;
    uint8_t* unsettled;  // rows

    Offer offer(const uint32_t* cost, Direction from, uint32_t step) const {
        return {cost[toPixel[from]] + step, from};
    }

    // On a tie the first argument stays, so the order of the calls below decides which label wins.
    static Offer cheaper(Offer a, Offer b) { return b.cost < a.cost ? b : a; }

    // Two neighbours that cost 1000 each offer 1063. Their difference of 0 saves 19, and with the
    // one added in costWith the pixel costs 1045 instead of 1064. From a difference of 64 on the
    // cheaper one counts alone; the label comes from it in either case.
    static Offer combined(Offer a, Offer b) {
        Offer best = cheaper(a, b);
        const uint32_t difference = std::max(a.cost, b.cost) - best.cost;
        if (difference < eikonalSavings.size()) best.cost -= eikonalSavings[difference];
        return best;
    }

    // The neighbours for a run to the right: the one before and those in the row that the pass comes from.
    template <Family family, bool up, bool update>
    Offer offerForward(const uint32_t* cost, int x) const {
        const Offer vertical = offer(cost, up ? S : N, straight);
        if (x == 0) return vertical;
        Offer best = offer(cost, W, straight);
        if constexpr (family == Eikonal) return combined(best, vertical);
        if constexpr (family == FourNeighbours) return cheaper(best, vertical);
        const Offer before = offer(cost, up ? SW : NW, diagonal);
        if (x == size.width - 1) return cheaper(cheaper(best, before), vertical);
        const Offer after = offer(cost, up ? SE : NE, diagonal);
        // The same four offers in another order, which matters only for ties: an equal `after`
        // wins over `vertical` here and loses to it below.
        if (up && update) return cheaper(cheaper(cheaper(best, after), vertical), before);
        return cheaper(cheaper(cheaper(best, before), vertical), after);
    }

    template <Family family, bool up, bool first>
    Offer offerBackward(const uint32_t* cost) const {
        const Offer after = offer(cost, E, straight), vertical = offer(cost, up ? S : N, straight);
        if constexpr (family == Eikonal) return combined(after, vertical);
        return family == EightNeighbours && first ? cheaper(after, vertical) : after;
    }

    // Adds the one that the step costs lack. A higher grey level replaces the whole sum, so the
    // length starts again: an offer of level 5 and length 7 becomes length 8 on a pixel of level
    // 5, but level 9 and length 0 on one of level 9.
    uint32_t costWith(Offer offer, uint8_t level) const { return std::max(offer.cost + 1, uint32_t{level} << 23); }

    void take(int x, int y, Offer offer, uint32_t cost) {
        T* const label = labels.row(y) + x;
        *label = label[toLabel[offer.from]];
        // A path is held at 0xBFFFFF80 at most, so that a further step of up to 64 stays below
        // `unreached`. Costs from `unreached` on are held at 0xFFFFFF80, where such a step still
        // fits in 32 bits.
        if (cost > unreached - twoSteps) [[unlikely]] {
            // However long a path, it costs less than none, and whatever follows from none does not wrap.
            cost = std::min(cost, (cost < unreached ? unreached : 0) - twoSteps);
        }
        costs.row(y)[x] = cost;
        origins.row(y)[x] = offer.from;
    }

    // A seed costs its own grey level with length 0. Since costWith never returns less than the
    // level of the pixel, no offer can undercut a seed.
    void initializeRow(int y) {
        for (int x = 0; x < size.width; ++x) {
            const bool seed = labels.row(y)[x] != 0;
            costs.row(y)[x] = seed ? uint32_t{src.row(y)[x]} << 23 : unreached;
            origins.row(y)[x] = seed ? Seed : Unreached;
        }
    }

    // The first time, any way to a pixel will do on the way forward.
    void reach(int y, int firstX, auto forward, auto backward) {
        initializeRow(y);
        uint32_t* const cost = costs.row(y);
        const uint8_t *const levels = src.row(y), *const origin = origins.row(y);
        for (int x = firstX; x < size.width; ++x) {
            if (origin[x] == Seed) continue;
            const Offer best = forward(cost + x, x);
            take(x, y, best, costWith(best, levels[x]));
        }
        for (int x = size.width - 2; x >= 0; --x) {
            if (origin[x] == Seed) continue;
            const Offer best = backward(cost + x);
            const uint32_t newCost = costWith(best, levels[x]);
            // Only a lower cost is taken, so on a tie the label from the way forward stays.
            if (newCost < cost[x]) take(x, y, best, newCost);
        }
    }

    void sweepFirstRow() {
        reach(
            0, 1, [&](const uint32_t* cost, int) { return offer(cost, W, straight); },
            [&](const uint32_t* cost) { return offer(cost, E, straight); });
    }

    template <Family family>
    void reachRow(int y) {
        reach(
            y, 0, [&](const uint32_t* cost, int x) { return offerForward<family, false, false>(cost, x); },
            [&](const uint32_t* cost) { return offerBackward<family, false, true>(cost); });
    }

    template <Family family>
    bool improve(int x, int y, Offer best) {
        uint8_t* const flag = pending.row(y) + x;
        *flag = 0;
        const uint32_t cost = costWith(best, src.row(y)[x]);
        if (cost < costs.row(y)[x]) {
            take(x, y, best, cost);
        } else {
            T* const label = labels.row(y) + x;
            // Even at an unchanged cost, the neighbour that the path came from may have got
            // another label since, and the pixel follows it.
            const T parent = label[toLabel[origins.row(y)[x]]];
            if (parent == *label) return false;
            *label = parent;
        }
        flag[toPixel[N]] = flag[toPixel[S]] = 1;
        // Rows lie without a gap, so a step past either end would flag a pixel of another row.
        // Above and below, the spare rows make a test needless.
        if (x > 0) flag[toPixel[W]] = 1;
        if (x < size.width - 1) flag[toPixel[E]] = 1;
        if constexpr (family == EightNeighbours) {
            if (x > 0) flag[toPixel[NW]] = flag[toPixel[SW]] = 1;
            if (x < size.width - 1) flag[toPixel[NE]] = flag[toPixel[SE]] = 1;
        }
        return true;
    }

    template <Family family, bool up, bool update>
    bool improveRow(int y) {
        const uint32_t* const cost = costs.row(y);
        const auto examined = [&](int x) { return update ? pending.row(y)[x] != 0 : origins.row(y)[x] != Seed; };
        bool changed = false;
        // improve flags the next pixel before its turn, so a change travels right within this run,
        // and left within the run back.
        for (int x = 0; x < size.width; ++x) {
            if (examined(x)) changed |= improve<family>(x, y, offerForward<family, up, update>(cost + x, x));
        }
        for (int x = size.width - 2; x >= 0; --x) {
            if (examined(x)) changed |= improve<family>(x, y, offerBackward<family, up, false>(cost + x));
        }
        unsettled[y - 1] |= changed;
        unsettled[y + 1] |= changed;
        unsettled[y] = 0;
        return changed;
    }
};

// With all passes inlined, their members stay in registers instead of being read again after every byte written.
template <class T>
[[gnu::flatten]] Status segment(const uint8_t* pSrc, int32_t srcStep, T* pMarker, int32_t markerStep, ImageSize size,
                                int32_t norm, int32_t flag, uint8_t* pBuffer) {
    // If both methods are asked for, flooding wins. It accepts no norm beyond L1.
    const bool flooding = flag & SegmentByFlooding;
    const int lastNorm = flooding ? DistanceNormL1 : DistanceNormEikonal;
    if (Status status = firstOf({nonNull(pSrc, pMarker, pBuffer), positive(size), holdRow<uint8_t>(size.width, srcStep),
                                 holdRow<T>(size.width, markerStep), wholeElements<T>(markerStep),
                                 failIf(!(flag & (SegmentByFlooding | SegmentByPasses)), StatusBadArgument),
                                 failIf(norm < DistanceNormInf || norm > lastNorm, StatusBadArgument)})) {
        return status;
    }
    const Image src = {pSrc, srcStep};
    const Image marker = {pMarker, markerStep};
    if (flooding) {
        flood(src, marker, size, norm, flag, pBuffer);
        return StatusOk;
    }
    // In a single column the only steps are vertical, so the family without diagonals covers all
    // paths.
    if (size.width == 1) norm = DistanceNormL1;
    // With the one added later, a step costs 1; for L2 it costs 11 straight and 15 diagonally, a
    // ratio of 1.36 for the root of 2; for Eikonal 64.
    const uint32_t straight = norm == DistanceNormL2 ? 10 : norm == DistanceNormEikonal ? 63 : 0;
    DistanceWatershed<T> watershed(src, marker, size, straight, norm == DistanceNormL2 ? 14 : 0, pBuffer);
    if (norm == DistanceNormL1) {
        watershed.template run<FourNeighbours>();
    } else if (norm == DistanceNormEikonal) {
        watershed.template run<Eikonal>();
    } else {
        watershed.template run<EightNeighbours>();
    }
    // Boundaries come last here, because they need the final costs, while flood sets them as it
    // goes.
    if (flag & (SegmentBounds4 | SegmentBounds8)) {
        watershed.mark(!(flag & SegmentBounds4) && size.width > 1);  // with both flags 4 neighbours, floats 8
    }
    return StatusOk;
}

template <class T>
int64_t bufferBytes(int64_t width, int64_t height) {
    constexpr int64_t labelBytes = sizeof(T);
    // The flag is not known here, so the size must do for either method. Flooding takes a queue
    // entry of 12 bytes per pixel and the framed labels.
    const int64_t flooding = 12 * width * height + labelBytes * (width + 2) * (height + 2) + 36;
    // The passes use six bytes per pixel, two spare rows and height + 2 row flags. For 10 by 10
    // pixels that is 632 bytes, well within the 2060 that this line gives.
    const int64_t passes = (6 * height + 2) * roundUp(labelBytes * width, 32) + height + 66;
    return std::max(flooding, passes);
}

}  // namespace

#define SEGMENT_WATERSHED(type, T)                                                                                     \
    VEMCV_STATUS vemiSegmentWatershed_##type##_C1IR(const uint8_t* pSrc, int32_t srcStep, T* pMarker,                  \
                                                    int32_t markerStep, ImageSize roiSize, int32_t norm, int32_t flag, \
                                                    uint8_t* pBuffer) {                                                \
        return segment(pSrc, srcStep, pMarker, markerStep, roiSize, norm, flag, pBuffer);                              \
    }                                                                                                                  \
    VEMCV_STATUS vemiSegmentWatershedGetBufferSize_##type##_C1R(ImageSize roiSize, int32_t* pBufferSize) {             \
        return reportBufferSize(roiSize, pBufferSize, bufferBytes<T>);                                                 \
    }
SEGMENT_WATERSHED(8u, uint8_t)
SEGMENT_WATERSHED(8u16u, uint16_t)
