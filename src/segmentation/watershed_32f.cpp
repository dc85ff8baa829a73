// Watersheds of float images. A path costs the highest value on it and then its length since it came to that level.
// Passes over the image carry costs and labels from pixel to pixel until nothing changes.
#include <bit>
#include <cmath>
#include <cstring>

#include "segmentation/buffer_size.h"
#include "segmentation/directions.h"
#include "segmentation/mark_boundaries.h"

namespace {

// What a pass does to a pixel: take the best neighbour's label, take it if there was none, or only if it is better.
enum Rule { Take, TakeFirst, Improve };

// Compares bit patterns, so a NaN equals an identical NaN, which == would deny, and 0.0 differs
// from -0.0. The test for change in apply relies on this: with ==, an unchanged NaN level would
// count as a change on each visit.
bool sameBits(float a, float b) { return std::bit_cast<uint32_t>(a) == std::bit_cast<uint32_t>(b); }

// Distances wrap.
int32_t sum(int32_t a, int32_t b) { return static_cast<int32_t>(static_cast<uint32_t>(a) + static_cast<uint32_t>(b)); }

// What a neighbour can pass on: its own cost, with the step to this pixel added except for one.
// That last one is added when apply takes the offer. Label 0 marks a neighbour that no label has
// reached yet, and its cost then means nothing.
struct Offer {
    float level;
    int32_t distance;  // less one
    uint16_t label;
    uint8_t from;

    // A lower level wins outright, and at the same level the shorter distance. Equal offers are
    // not better, so the one considered first stays.
    bool betterThan(const Offer& other) const {
        return other.level > level || (sameBits(other.level, level) && distance < other.distance);
    }
};

// Whether a row of labels shares memory with a row of the source. Between those it may lie.
bool overlap(Image<const float> src, Image<uint16_t> labels, ImageSize size) {
    const auto address = [](const void* pointer) { return static_cast<int64_t>(reinterpret_cast<uintptr_t>(pointer)); };
    for (int y = 0; y < size.height; ++y) {
        // Both are offsets in bytes from the start of the source, negative if the labels lie
        // before it.
        const int64_t begin = address(labels.row(y)) - address(src.data), end = begin + int64_t{2} * size.width;
        // The last row of the source that begins before this one's end.
        const int64_t row = std::min<int64_t>((end - 1) / src.step, size.height - 1);
        // With a step of 32 and 4 pixels per row, labels at bytes 16 to 23 fit behind row 0 of the
        // source, since 0 + 16 > 16 fails. Labels at bytes 40 to 47 meet row 1, since 32 + 16 >
        // 40.
        if (end > 0 && row * src.step + int64_t{4} * size.width > begin) return true;
    }
    return false;
}

struct Watershed {
    Image<const float> src;
    Image<uint16_t> labels;
    ImageSize size;
    int32_t straight, diagonal;  // steps, less one
    Image<float> levels;
    Image<int32_t> distances;
    Image<uint8_t> origins;
    uint8_t* unsettled;  // rows
    // The work arrays are packed at the image's width while rows of labels may be padded, so the
    // same direction needs a different offset in each.
    Directions toPixel, toLabel;

    Watershed(Image<const float> src, Image<uint16_t> labels, ImageSize size, int32_t straight, int32_t diagonal,
              uint8_t* buffer)
        : src(src),
          labels(labels),
          size(size),
          straight(straight),
          diagonal(diagonal),
          toPixel(size.width),
          toLabel(labels.step / ptrdiff_t{sizeof(uint16_t)}) {
        // The buffer holds levels, distances, origins and row flags in this order. For 100 x 50
        // pixels they begin at bytes 0, 20000, 40000 and 45000. The cast comes before the product,
        // which might not fit an int.
        const size_t pixels = static_cast<size_t>(size.width) * size.height;
        levels = {reinterpret_cast<float*>(buffer), ptrdiff_t{sizeof(float)} * size.width};
        distances = {reinterpret_cast<int32_t*>(buffer + 4 * pixels), levels.step};
        origins = {buffer + 8 * pixels, size.width};
        // One flag lies before row 0 and one after the last row, so flagRow can write to both
        // neighbours of a row without checking for the border.
        unsettled = buffer + 9 * pixels + 1;
        memset(distances.data, 0, 4 * pixels);
        memset(unsettled - 1, 0, size.height + 2);
        for (int y = 0; y < size.height; ++y) {
            for (int x = 0; x < size.width; ++x) {
                const bool seed = labels.row(y)[x] != 0;
                // A seed costs its own value at distance 0. Its origin keeps run from ever
                // changing it, so its label lasts through all passes.
                levels.row(y)[x] = seed ? src.row(y)[x] : std::numeric_limits<float>::max();
                origins.row(y)[x] = seed ? Seed : Unreached;
            }
        }
    }

    // The neighbour must exist, as nothing here checks for the border. Callers leave out
    // directions that would lead outside the image.
    Offer offer(int x, int y, Direction from, int32_t step) const {
        const uint16_t label = (labels.row(y) + x)[toLabel[from]];
        if (label == 0) return {std::numeric_limits<float>::max(), INT32_MAX, 0, Unreached};
        return {(levels.row(y) + x)[toPixel[from]], sum((distances.row(y) + x)[toPixel[from]], step), label, from};
    }

    // At equal levels the distance is worked out from both neighbours together, while label and
    // origin come from the nearer one, or from the one beside on a tie. At different levels the
    // lower one counts alone.
    static Offer combined(Offer beside, const Offer& vertical) {
        if (vertical.label == 0) return beside;
        if (beside.level > vertical.level) return vertical;
        if (!sameBits(beside.level, vertical.level)) return beside;
        const int32_t low = std::min(beside.distance, vertical.distance);
        const int32_t high = std::max(beside.distance, vertical.distance);
        if (vertical.distance < beside.distance) beside = vertical;
        const int64_t difference = int64_t{high} - low;
        // Further apart than this, the nearer neighbour counts alone. The limit also keeps the
        // root real, as 131072 - 255 * 255 is still positive.
        if (difference <= 255) {
            // Two offers of 255 give a root of 362.04, then (510 + 362.04) / 2 + 0.5, cut to 436,
            // and 181 after the subtraction. Either offer alone would have stayed at 255.
            const double root = std::sqrt(static_cast<double>(131072 - difference * difference));
            beside.distance = static_cast<int32_t>((sum(low, high) + root) * 0.5 + 0.5) - 255;
        }
        return beside;
    }

    // A run knows the neighbour that it comes from, and those in the row that the pass comes from.
    template <Family family, bool up, bool backward>
    Offer best(int x, int y) const {
        const Offer vertical = offer(x, y, up ? S : N, straight);
        // The first pixel of a run has no neighbour behind it in its row.
        if (x == (backward ? size.width - 1 : 0)) return vertical;
        Offer best = offer(x, y, backward ? E : W, straight);
        if constexpr (family == Eikonal) return combined(best, vertical);
        const auto consider = [&](const Offer& other) {
            // Without the test for a label, the finite level of an unlabelled neighbour would beat
            // a labelled one whose level is infinite.
            if (other.label != 0 && other.betterThan(best)) best = other;
        };
        constexpr Direction left = up ? SW : NW, right = up ? SE : NE;
        // On a tie the pixel behind in the row wins, then the diagonal behind, the vertical and
        // the diagonal ahead. Another order would move the borders between equally near labels.
        if (family == EightNeighbours) consider(offer(x, y, backward ? right : left, diagonal));
        consider(vertical);
        if (family == EightNeighbours && x != (backward ? 0 : size.width - 1)) {
            consider(offer(x, y, backward ? left : right, diagonal));
        }
        return best;
    }

    // Tells whether the pixel changed.
    template <Rule rule>
    bool apply(int x, int y, const Offer& best) const {
        uint16_t* const label = labels.row(y) + x;
        float* const level = levels.row(y) + x;
        int32_t* const distance = distances.row(y) + x;
        uint8_t* const origin = origins.row(y) + x;
        const float own = src.row(y)[x], oldLevel = *level;
        const int32_t oldDistance = *distance;
        const auto changed = [&] { return !sameBits(*level, oldLevel) || *distance != oldDistance; };
        const auto take = [&](float newLevel, int32_t newDistance) {
            *label = best.label;
            *origin = best.from;
            *level = newLevel;
            *distance = newDistance;
            return rule == Take || changed();
        };

        // A pixel above the offered level raises the path to its own value and starts a new
        // distance: own 5 against level 3 gives 5 at distance 0. Own 2 against level 3 at distance
        // 4 gives 3 at distance 5.
        const auto takeAll = [&] { return own > best.level ? take(own, 0) : take(best.level, sum(best.distance, 1)); };
        if (rule == Take || (rule == TakeFirst && *label == 0)) return takeAll();
        // Unlabelled neighbours have nothing to give, even if the pixel's level is infinite.
        if (best.label != 0) {
            if (*level > best.level) {
                // A path cannot cost less than the pixel's own value. Once there, a lower
                // neighbour only serves to bring a distance above 1 back to 0. Otherwise a lower
                // way in has been found, and the cost is worked out anew.
                if (!sameBits(*level, own)) return takeAll();
                if (*distance > 1) return take(own, 0);
            } else if (sameBits(*level, best.level) && sum(best.distance, 1) < *distance) {
                return take(*level, sum(best.distance, 1));
            }
        }

        // Without a better offer the pixel still follows the neighbour it was labelled from. If
        // that one has gone over to another label, the pixel goes too and derives its cost from it
        // again, even if the cost rises.
        const uint16_t parent = label[toLabel[*origin]];
        if (parent == *label) return false;
        *label = parent;
        const float parentLevel = level[toPixel[*origin]];
        if (sameBits(*level, parentLevel)) {
            *distance = sum(distance[toPixel[*origin]], 1);
        } else {
            *level = own > parentLevel ? own : parentLevel;
            *distance = 0;
        }
        // The new label has to spread further even if level and distance came out as before.
        return true;
    }

    // Goes from `first` towards `end`, which is left out, in either direction. Each pixel sees
    // what the run has just done to the one before, so a label can cross the whole row in one run.
    template <Rule rule>
    bool run(int y, int first, int end, auto best) const {
        bool changed = false;
        for (int x = first; x != end; x += first < end ? 1 : -1) {
            if (origins.row(y)[x] != Seed) changed |= apply<rule>(x, y, best(x));
        }
        return changed;
    }

    void flagRow(int y, bool changed) const {
        // Neighbours only gain flags here, since they may still await a pass for another reason.
        // The row itself has just been passed, so its old flag is replaced.
        unsettled[y - 1] |= changed;
        unsettled[y] = changed;
        unsettled[y + 1] |= changed;
    }

    template <Rule rule>
    void sweepFirstRow() const {
        bool changed = false;
        if (size.width > 1) {
            // Row 0 has no row above, so labels only move sideways. Each sweep leaves out the
            // pixel at its start, which has no neighbour behind it.
            changed = run<rule>(0, 1, size.width, [&](int x) { return offer(x, 0, W, straight); });
            changed |= run<TakeFirst>(0, size.width - 2, -1, [&](int x) { return offer(x, 0, E, straight); });
        }
        unsettled[0] = changed;
        unsettled[1] |= changed;
    }

    template <Family family, bool up, Rule first, Rule second>
    void passRow(int y) const {
        const auto forward = [&](int x) { return best<family, up, false>(x, y); };
        const auto backward = [&](int x) { return best<family, up, true>(x, y); };
        bool changed;
        // Either order lets labels cross the row both ways. The flags are set after both runs, so
        // that a change in the first is not lost when the second finds nothing to do.
        if constexpr (up) {
            changed = run<first>(y, size.width - 1, -1, backward);
            changed |= run<second>(y, 0, size.width, forward);
        } else {
            changed = run<first>(y, 0, size.width, forward);
            changed |= run<second>(y, size.width - 1, -1, backward);
        }
        flagRow(y, changed);
    }

    template <Family family>
    void segment() const {
        const int height = size.height;
        sweepFirstRow<Take>();
        // These two passes visit all rows below and then above the border row, whatever their
        // flags. They leave the flags that the loop below starts from.
        for (int y = 1; y < height; ++y) passRow<family, false, Take, TakeFirst>(y);
        for (int y = height - 2; y >= 0; --y) passRow<family, true, TakeFirst, TakeFirst>(y);
        for (;;) {
            bool changed = false;
            if (unsettled[0]) {
                sweepFirstRow<TakeFirst>();
                changed = unsettled[-1];
            }
            if (height == 1) return;
            for (int y = 1; y < height; ++y) {
                // Only rows that changed, or lie next to one that did, need another pass. A change
                // in row y flags row y + 1 just in time, so it can travel to the bottom within one
                // pass.
                if (!unsettled[y]) continue;
                passRow<family, false, Improve, Improve>(y);
                changed |= unsettled[y];
            }
            if (!changed) return;
            changed = false;
            for (int y = height - 2; y >= 0; --y) {
                if (!unsettled[y]) continue;
                passRow<family, true, Improve, Improve>(y);
                changed |= unsettled[y];
            }
            if (!changed) return;
        }
    }

    void mark(bool diagonals) const {
        // Compares by the cost the passes worked with, so segment has to run first. Pixels of
        // equal cost give false both ways round.
        markBoundaries(labels, size, diagonals, [&](int x1, int y1, int x2, int y2) {
            const float a = levels.row(y1)[x1], b = levels.row(y2)[x2];
            return a > b || (sameBits(a, b) && distances.row(y1)[x1] > distances.row(y2)[x2]);
        });
    }
};

}  // namespace

// With all passes inlined, their members stay in registers instead of being read again after every byte written.
[[gnu::flatten]] VEMCV_STATUS vemiSegmentWatershed_32f16u_C1IR(const float* pSrc, int32_t srcStep, uint16_t* pMarker,
                                                               int32_t markerStep, ImageSize roiSize, int32_t norm,
                                                               int32_t flag, uint8_t* pBuffer) {
    // The constructor divides the step of the labels by their size, so it must hold whole
    // elements: 7 bytes would be cut to 3 labels.
    if (Status status =
            firstOf({nonNull(pSrc, pMarker, pBuffer), positive(roiSize), holdRow<float>(roiSize.width, srcStep),
                     holdRow<uint16_t>(roiSize.width, markerStep), wholeElements<uint16_t>(markerStep),
                     wholeElements<float>(srcStep), failIf(flag & SegmentByFlooding, StatusUnsupportedMode),
                     failIf(!(flag & SegmentByPasses), StatusBadArgument),
                     failIf(norm < DistanceNormInf || norm > DistanceNormEikonal, StatusBadArgument)})) {
        return status;
    }
    // Levels that change with the labels might never settle.
    if (overlap({pSrc, srcStep}, {pMarker, markerStep}, roiSize)) return StatusInPlaceNotSupported;
    // One column has only vertical neighbours, so each step then counts one, whatever norm was
    // asked for.
    if (roiSize.width == 1) norm = DistanceNormL1;
    // With the one added in apply, steps count 11 straight and 15 diagonally for L2, 256 for the
    // Eikonal norm and 1 for the others.
    const int straight = norm == DistanceNormL2 ? 10 : norm == DistanceNormEikonal ? 255 : 0;
    const Watershed watershed({pSrc, srcStep}, {pMarker, markerStep}, roiSize, straight,
                              norm == DistanceNormL2 ? 14 : 0, pBuffer);
    if (norm == DistanceNormL1) {
        watershed.segment<FourNeighbours>();
    } else if (norm == DistanceNormEikonal) {
        watershed.segment<Eikonal>();
    } else {
        watershed.segment<EightNeighbours>();
    }
    if (flag & (SegmentBounds4 | SegmentBounds8)) {
        watershed.mark(flag & SegmentBounds8 && roiSize.width > 1);  // with both flags 8 neighbours, bytes 4
    }
    return StatusOk;
}

VEMCV_STATUS vemiSegmentWatershedGetBufferSize_32f16u_C1R(ImageSize roiSize, int32_t* pBufferSize) {
    // Covers the 9 bytes per pixel and the height + 2 flags that the constructor lays out, with
    // room to spare. For 5 x 3 pixels it reports 9 * 8 * 3 + 3 + 66 = 285 bytes, of which 140 are
    // used.
    return reportBufferSize(roiSize, pBufferSize,
                            [](int64_t width, int64_t height) { return 9 * roundUp(width, 4) * height + height + 66; });
}
