// Lines by the Hough transform: every set pixel votes for the lines through it, one for each angle.
#include <algorithm>
#include <bit>
#include <cmath>
#include <cstring>
#include <tuple>
#include <utility>

#include "core/float_control.h"
#include "core/operand.h"

namespace {

constexpr int64_t most = 1'000'000'000;  // more cells than any buffer holds

// Lines x * cos(theta) + y * sin(theta) = rho. Cell k of an angle stands for rho = (k - offset) * step.rho.
struct Grid {
    int64_t angles, cells;

    // The same in every rounding mode, as buffers are sized in one call and used in another. Out of line and by
    // reference, as no calculation may leave the scope.
    [[gnu::noipa]] Grid(const ImageSize& size, const PolarPoint& step) {
        const FloatControl standard(FloatControl::settings, FloatControl::masked);
        // Steps of 0.0174533 fit 179.9998 times, which is cut to 179 and makes 180 angles with the
        // one at 0. The limit also catches a quotient too large for an int64_t.
        angles = static_cast<int64_t>(std::min<double>(3.14159 / step.theta, most)) + 1;
        // Distances lie within width + height on either side of 0. An image of 100 x 50 with a rho
        // step of 1 gets 301 cells, and offset() gives 150 as the one for rho = 0.
        cells = std::min<float>(static_cast<float>(2 * (int64_t{size.width} + size.height) + 1) / step.rho, most);
    }

    int offset() const { return static_cast<int>((cells - 1) >> 1); }
};

// The limit keeps buffer sizes within 64 bits: in segmentBufferSize(), 9 * 10^16 for the pixels
// and some 4 * 10^18 for the votes stay below 2^63.
int64_t area(ImageSize size) { return std::min(int64_t{size.width} * size.height, most * most / 100); }

Status positive(PolarPoint step) { return failIf(!(step.rho > 0 && step.theta > 0), StatusBadArgument); }

int64_t lineBufferSize(ImageSize size, PolarPoint step, int32_t maxLineCount) {
    const Grid grid(size, step);
    // Has to cover what LineSearch::run() lays out: three rows of cells + 2 votes, 12 bytes for
    // each line that may be kept and 4 for each pixel.
    return 16 * grid.cells + int64_t{16} * maxLineCount + 256 + 8 * grid.angles + 4 * area(size) +
           int64_t{48} * size.height;
}

struct Line {
    int32_t votes, angle, cell;

    // Of as many votes, the line of the lower angle comes first, then that of the lower cell.
    bool operator<(const Line& other) const {
        return std::tuple(-votes, angle, cell) < std::tuple(-other.votes, other.angle, other.cell);
    }
};

// Both ends belong to the range. firstCell may be -1, the spare cell in front of a row.
struct Bounds {
    int firstCell, lastCell;
    float firstTheta, lastTheta;
};

// Inlined, it would not be vectorised.
[[gnu::noinline]] int32_t mostOfSixteen(const int32_t* votes) {
    int32_t most = 0;
    for (int i = 0; i < 16; ++i) most = std::max(most, votes[i]);
    return most;
}

// Floats are rounded to the nearest whole number in the current mode. The unsigned sum keeps its
// bits, so that a negative one reappears as such.
int toWhole(float sum) { return __builtin_irintf(sum); }
int toWhole(uint32_t sum) { return sum; }

// Number is the type of the sums: rounded floats, or integers that wrap.
template <class Number>
struct LineSearch {
    Image<const uint8_t> src;
    ImageSize size;
    PolarPoint step;
    Grid grid;
    Bounds bounds;
    // Enough bits for any x: a width of 640 takes 10, and the pixel x = 5, y = 3 is listed as 3 <<
    // 10 | 5 = 3077.
    int columnBits = std::bit_width(static_cast<uint32_t>(size.width));

    // Lists the set pixels: x in the low bits, y above. Both fit, as no buffer holds more than 2^29 pixels.
    int list(int32_t* pixels) const {
        int count = 0;
        for (int y = 0; y < size.height; ++y) {
            const uint8_t* const row = src.row(y);
            for (int x = 0; x < size.width; ++x) {
                // Written for every pixel but kept only if the count moves on, which saves a
                // branch. The count never exceeds the pixels already seen, so the index stays
                // within the area.
                pixels[count] = y << columnBits | x;
                count += row[x] != 0;
            }
        }
        return count;
    }

    // Adds one vote for each listed pixel to the row of a single angle. Sums are in 1/1024 of a
    // cell, so adding 512 and shifting by 10 rounds to the nearest one: at angle 0 with a rho step
    // of 1, x = 7 gives 7168 + 512, then cell 7 from the middle.
    void vote(double angle, const int32_t* pixels, int count, int32_t* votes) const {
        const double scale = double{1.0f / step.rho} * 1024;
        const Number cosine = static_cast<int64_t>(std::cos(angle) * scale);
        const Number sine = static_cast<int64_t>(std::sin(angle) * scale);
        // Cells count from the first one here. That after the last takes what is out of bounds.
        const int start = grid.offset() - bounds.firstCell, beyond = bounds.lastCell + 1 - bounds.firstCell;
        votes += bounds.firstCell;
        for (int begin = 0; begin < count; begin += 64) {  // in two steps, as the first can be vectorised
            uint32_t cells[64];
            const int length = std::min(count - begin, 64);
            for (int i = 0; i < length; ++i) {
                const int pixel = pixels[begin + i];
                const Number x = pixel & ((1 << columnBits) - 1), y = pixel >> columnBits;
                const uint32_t sum = toWhole(x * cosine + y * sine);
                // A cell before the first one is negative and becomes a huge unsigned number, so a
                // single minimum sends both sides to `beyond`.
                cells[i] = std::min<uint32_t>((static_cast<int>(sum + 512) >> 10) + start, beyond);
            }
            for (int i = 0; i < length; ++i) ++votes[cells[i]];
        }
        // The collecting cell is also the right neighbour of the last one, and must not outvote
        // it.
        votes[beyond] = 0;
    }

    // The best lines, best first. A line has more votes than its neighbours in angle and distance.
    int run(int32_t threshold, int32_t maxLineCount, PolarPoint* pLine, uint8_t* pBuffer) const {
        const int cells = grid.cells, angles = grid.angles;
        const size_t length = cells + 2;  // one more on either side
        int32_t* const ring = reinterpret_cast<int32_t*>(pBuffer);
        Line* const lines = reinterpret_cast<Line*>(ring + 3 * length);
        int32_t* const pixels = reinterpret_cast<int32_t*>(lines + maxLineCount);
        // Rows return every three angles, so votesOf(angle + 1) still holds angle - 2 until the
        // next round clears it.
        const auto votesOf = [&](int angle) { return ring + (angle + 1) % 3 * length + 1; };

        const X87Control standard;
        const int pixelCount = list(pixels);
        std::memset(ring, 0, 3 * length * sizeof *ring);
        int count = 0;
        float theta = 0;
        // One round more than there are angles, with an empty row, so that the last angle is
        // judged too. Votes use the running sum `theta`, while the range test and the result use
        // angle * step.theta; the two can differ slightly by rounding.
        for (int angle = 0; angle <= angles; ++angle, theta += step.theta) {
            int32_t* const after = votesOf(angle);
            std::memset(after - 1, 0, length * sizeof *after);
            const float sampled = angle * step.theta;
            if (angle < angles && bounds.firstTheta <= sampled && sampled <= bounds.lastTheta) {
                vote(theta, pixels, pixelCount, after);
            }
            if (angle == 0) continue;
            const int32_t *const votes = votesOf(angle - 1), *const before = votesOf(angle + 1);
            for (int cell = 0; cell < cells; ++cell) {
                // Passes over 16 cells at once if none has more votes than the threshold. The loop
                // adds the last one itself.
                if (cell % 16 == 0 && mostOfSixteen(votes + cell) <= threshold) {  // may look past the row
                    cell += 15;
                    continue;
                }
                const int32_t v = votes[cell];
                // Of two equal neighbours only the one with the lower cell or angle counts: it may
                // equal the one after but not the one before. A line needs more votes than the
                // threshold, not just as many.
                if (v <= threshold || v <= votes[cell - 1] || v < votes[cell + 1] || v <= before[cell] ||
                    v < after[cell]) {
                    continue;
                }
                // A heap with the worst line in front.
                const Line line = {v, angle - 1, cell};
                // When the list is full, a line that ranks no better than the worst is dropped.
                // Otherwise the worst moves to the end and is overwritten.
                if (count == maxLineCount) {
                    if (!(line < lines[0])) continue;
                    std::pop_heap(lines, lines + count--);
                }
                lines[count++] = line;
                std::push_heap(lines, lines + count);
            }
        }
        // Sorting the heap puts the best line first, as operator< ranks better lines lower.
        std::sort_heap(lines, lines + count);
        for (int i = 0; i < count; ++i) {
            pLine[i] = {(lines[i].cell - grid.offset()) * step.rho, lines[i].angle * step.theta};
        }
        return count;
    }
};

// What the search relies on: these limits keep each sum within an int, and the buffer limit does
// the same for the number of cells and for the packed pixels.
Status checkSearch(int32_t srcStep, ImageSize size, PolarPoint step, int32_t threshold, int32_t maxLineCount) {
    const float sides = static_cast<float>(int64_t{size.width} + size.height);
    const bool overflow = sides * 1024.0 >= step.rho * 0x1p31;  // of the sums that find a cell
    if (Status status =
            firstOf({failIf(srcStep < 1, StatusBadStep), positive(size), failIf(maxLineCount < 1, StatusBadSize),
                     positive(step), failIf(step.rho > sides || overflow, StatusBadArgument),
                     failIf(step.theta > 3.14159, StatusBadArgument), failIf(threshold < 1, StatusBadArgument)})) {
        return status;
    }
    // Only computed after the checks above, as Grid divides by the steps.
    return failIf(lineBufferSize(size, step, maxLineCount) > INT32_MAX, StatusSizeAboveLimit);
}

}  // namespace

VEMCV_STATUS vemiHoughLineGetSize_8u_C1R(ImageSize roiSize, PolarPoint delta, int32_t maxLineCount, int32_t* pBufSize) {
    if (Status status = firstOf({nonNull(pBufSize), positive(roiSize), positive(delta)})) return status;
    const int64_t size = lineBufferSize(roiSize, delta, maxLineCount);
    *pBufSize = static_cast<int32_t>(size);
    return failIf(size > INT32_MAX, StatusSizeTruncated);
}

VEMCV_STATUS vemiHoughLine_8u32f_C1R(const uint8_t* pSrc, int32_t srcStep, ImageSize roiSize, PolarPoint delta,
                                     int32_t threshold, PolarPoint* pLine, int32_t maxLineCount, int32_t* pLineCount,
                                     uint8_t* pBuffer) {
    if (Status status = firstOf({nonNull(pSrc, pLine, pLineCount, pBuffer),
                                 checkSearch(srcStep, roiSize, delta, threshold, maxLineCount)})) {
        return status;
    }
    const Grid grid(roiSize, delta);
    // Starting at -1 counts votes just before the grid in the spare cell. That is never a line
    // itself but is compared with cell 0.
    const Bounds everywhere = {-1, static_cast<int>(grid.cells) - 1, 0, HUGE_VALF};
    const LineSearch<float> search = {{pSrc, srcStep}, roiSize, delta, grid, everywhere};
    *pLineCount = search.run(threshold, maxLineCount, pLine, pBuffer);
    return StatusOk;
}

VEMCV_STATUS vemiHoughLine_Region_8u32f_C1R(const uint8_t* pSrc, int32_t srcStep, ImageSize roiSize, PolarPoint* pLine,
                                            PolarPoint* dstRoi, int32_t maxLineCount, int32_t* pLineCount,
                                            PolarPoint delta, int32_t threshold, uint8_t* pBuffer) {
    if (Status status = firstOf({nonNull(pSrc, pLine, pLineCount, pBuffer, dstRoi),
                                 checkSearch(srcStep, roiSize, delta, threshold, maxLineCount)})) {
        return status;
    }
    *pLineCount = 0;
    // The two corners of the wanted range, lowest first. A NaN in either fails the comparison too.
    // Limiting theta changes the caller's dstRoi.
    PolarPoint &from = dstRoi[0], &to = dstRoi[1];
    if (!(from.theta <= to.theta && from.rho <= to.rho)) return StatusInvertedRange;
    for (float* theta : {&from.theta, &to.theta}) *theta = std::clamp(*theta, 0.0f, 3.14159f);

    const Grid grid(roiSize, delta);
    const auto cell = [&](float rho) {
        const float last = grid.cells - 1;
        // The limits keep the conversion to int valid and lie one step outside what `bounds`
        // allows. A range wholly below the grid thus gives -1 and -2, one wholly above it gives
        // cells and cells - 1, and both count as empty.
        return static_cast<int>(std::clamp(rho / delta.rho + static_cast<float>(grid.offset()), -2.0f, last + 1));
    };
    const Bounds bounds = {std::max(cell(from.rho), -1), std::min<int>(cell(to.rho), grid.cells - 1), from.theta,
                           to.theta};
    if (bounds.firstCell > bounds.lastCell) return StatusOk;
    const LineSearch<uint32_t> search = {{pSrc, srcStep}, roiSize, delta, grid, bounds};
    *pLineCount = search.run(threshold, maxLineCount, pLine, pBuffer);
    return StatusOk;
}

// Init fills the table and the search only reads it. The number of angles follows from the theta
// step alone, so one spec serves images of any size.
struct HoughProbLineSpec {
    PolarPoint step;
    int32_t hint;  // unused
    struct {
        float cosine, sine;  // divided by the rho step
    } angles[];
};

namespace {

// Draws the set pixels at random, always in the same order, until one makes enough votes for a line. Then follows that
// line both ways to its ends.
struct SegmentSearch {
    Image<const uint8_t> src;
    ImageSize size;
    const HoughProbLineSpec& spec;
    Grid grid;
    int32_t* votes;      // the cells of each angle
    uint8_t* mask;       // 1 for the pixels that belong to no segment yet
    ImagePoint* points;  // all set pixels not yet drawn

    // The mask has no padding between rows, unlike the source.
    uint8_t& maskAt(ImagePoint p) const { return mask[size_t{1} * p.y * size.width + p.x]; }

    // Adds to the votes of a pixel's lines. Returns the angle of the one that now has the most, if as many as wanted.
    int vote(ImagePoint p, int change, int wanted) const {
        const int angles = grid.angles, offset = grid.offset();
        const unsigned count = grid.cells;
        const float x = p.x, y = p.y;
        int best = -1;
        int32_t* cells = votes;
        for (int begin = 0; begin < angles; begin += 64) {  // in two steps, as the first can be vectorised
            unsigned cellOf[64];
            const int end = std::min(begin + 64, angles);
            for (int i = begin; i < end; ++i) {
                // Cut towards 0, not rounded, before the offset is added.
                cellOf[i - begin] = static_cast<int>(x * spec.angles[i].cosine + y * spec.angles[i].sine) + offset;
            }
            for (int i = begin; i < end; ++i, cells += count) {
                const unsigned cell = cellOf[i - begin];
                // A negative cell is a huge unsigned number, so this catches both ends.
                if (cell >= count) continue;  // with steps of many pixels
                cells[cell] += change;
                if (cells[cell] < wanted) continue;
                // From here on only more votes can win, so among equals the lowest angle stays. If
                // 5 are wanted and an angle reaches 7, a later one needs 8.
                wanted = cells[cell] + 1;
                best = i;
            }
        }
        return best;
    }

    int list() const {
        int count = 0;
        for (int y = 0; y < size.height; ++y) {
            for (int x = 0; x < size.width; ++x) {
                const bool set = src.row(y)[x] != 0;
                maskAt({x, y}) = set;
                if (set) points[count++] = {x, y};
            }
        }
        return count;
    }

    struct Direction {
        int x, y;  // in 1/65536 pixels, a whole one along the longer side
    };

    // A line runs at right angles to its normal (cosine, sine), hence (-sine, cosine). Dividing by
    // the longer side cancels the rho step inside the table. Theta 0 gives (0, 65536), straight
    // down.
    Direction along(int angle) const {
        const auto [cosine, sine] = spec.angles[angle];
        const float x = -sine, y = cosine;
        if (std::abs(x) > std::abs(y)) return {x > 0 ? 65536 : -65536, static_cast<int>(y * 65536 / std::abs(x))};
        return {static_cast<int>(x * 65536 / std::abs(y)), y > 0 ? 65536 : -65536};
    }

    // Calls visit(pixel) along a line until it returns false or the image ends.
    void walk(ImagePoint from, Direction step, auto visit) const {
        // Starts in the middle of the pixel and visits `from` itself first. The shift rounds down,
        // so a position just left of the image becomes column -1 and ends the walk.
        int64_t x = from.x * int64_t{65536} + 32768, y = from.y * int64_t{65536} + 32768;
        for (;; x += step.x, y += step.y) {
            const int64_t column = x >> 16, row = y >> 16;
            if (column < 0 || row < 0 || column >= size.width || row >= size.height) return;
            if (!visit(ImagePoint{static_cast<int>(column), static_cast<int>(row)})) return;
        }
    }

    // Finds the last pixel of the mask that can be reached without crossing more than lineGap
    // missing ones in a row. With lineGap = 2 two are bridged and the third ends the search.
    ImagePoint findEnd(ImagePoint from, Direction step, int lineGap) const {
        ImagePoint end = from;
        int gap = 0;
        walk(from, step, [&](ImagePoint p) {
            if (!maskAt(p)) return ++gap <= lineGap;
            gap = 0;
            end = p;
            return true;
        });
        return end;
    }

    // Takes the same path as findEnd(), so it is sure to meet `end`. A pixel leaves the mask right
    // after its votes are withdrawn; the drawn pixel, where both directions start, is thus
    // withdrawn only once.
    void remove(ImagePoint from, Direction step, ImagePoint end, bool withVotes) const {
        walk(from, step, [&](ImagePoint p) {
            if (maskAt(p) && withVotes) vote(p, -1, INT32_MAX);
            maskAt(p) = 0;
            return p.x != end.x || p.y != end.y;
        });
    }

    Status run(int threshold, int lineLength, int lineGap, LineSegment* pLine, int maxLineCount,
               int32_t* pLineCount) const {
        *pLineCount = 0;
        std::memset(votes, 0, sizeof *votes * grid.angles * grid.cells);
        uint32_t random = UINT32_MAX, carry = UINT32_MAX;
        for (uint32_t left = list(); left > 0; --left) {
            // A multiply-with-carry generator with a fixed start, so equal input gives equal
            // segments. The sum cannot overflow 64 bits.
            const uint64_t product = uint64_t{4164903690} * random + carry;
            random = static_cast<uint32_t>(product);
            carry = product >> 32;
            // The last point fills the gap of the drawn one, so the remaining ones stay together
            // at the front and each is drawn once.
            const ImagePoint drawn = std::exchange(points[random % left], points[left - 1]);
            // Pixels taken by an earlier segment, accepted or not, are still in the list but no
            // longer vote.
            if (!maskAt(drawn)) continue;
            const int angle = vote(drawn, 1, threshold);
            if (angle < 0) continue;

            const Direction there = along(angle), back = {-there.x, -there.y};
            const ImagePoint a = findEnd(drawn, there, lineGap), b = findEnd(drawn, back, lineGap);
            // The length is the larger distance between the ends along x or y: 10 needs at least
            // 11 pixels from end to end.
            const bool accepted = std::abs(b.x - a.x) >= lineLength || std::abs(b.y - a.y) >= lineLength;
            // A line that is too short still loses its pixels from the mask but keeps its votes.
            remove(drawn, there, a, accepted);
            remove(drawn, back, b, accepted);
            if (!accepted) continue;
            // Reported only when one more segment is found than fits; exactly maxLineCount
            // segments are no error.
            if (*pLineCount >= maxLineCount) return StatusOutputFull;
            pLine[(*pLineCount)++] = {a.x, a.y, b.x, b.y};
        }
        return StatusOk;
    }
};

int64_t segmentSpecSize(const Grid& grid) { return sizeof(HoughProbLineSpec) + 8 * grid.angles; }

// For each pixel one byte of the mask and 8 for a point, then 4 bytes for every cell of every
// angle.
int64_t segmentBufferSize(ImageSize size, const Grid& grid) { return 9 * area(size) + 4 * grid.cells * grid.angles; }

}  // namespace

VEMCV_STATUS vemiHoughProbLineGetSize_8u_C1R(ImageSize roiSize, PolarPoint delta, int32_t* pSpecSize,
                                             int32_t* pBufSize) {
    if (Status status = firstOf({nonNull(pSpecSize, pBufSize), positive(roiSize), positive(delta)})) return status;
    const Grid grid(roiSize, delta);
    const int64_t specSize = segmentSpecSize(grid), bufferSize = segmentBufferSize(roiSize, grid);
    if (std::max(specSize, bufferSize) > INT32_MAX) return StatusSizeAboveLimit;
    *pSpecSize = specSize;
    *pBufSize = bufferSize;
    return StatusOk;
}

VEMCV_STATUS vemiHoughProbLineInit_8u32f_C1R(ImageSize roiSize, PolarPoint delta, int32_t hint,
                                             HoughProbLineSpec* pSpec) {
    if (Status status = firstOf({positive(roiSize), positive(delta), nonNull(pSpec)})) return status;
    // Only the number of angles is used here, so the image size does not shape the table.
    const Grid grid(roiSize, delta);
    if (segmentSpecSize(grid) > INT32_MAX) return StatusSizeAboveLimit;
    pSpec->step = delta;
    pSpec->hint = hint;
    const X87Control standard;
    const double scale = 1.0f / delta.rho;
    float angle = 0;
    // The angle is a running float sum, as in LineSearch::run(), and not i * delta.theta.
    for (int i = 0; i < grid.angles; ++i, angle += delta.theta) {
        pSpec->angles[i] = {static_cast<float>(std::cos(double{angle}) * scale),
                            static_cast<float>(std::sin(double{angle}) * scale)};
    }
    return StatusOk;
}

VEMCV_STATUS vemiHoughProbLine_8u32f_C1R(const uint8_t* pSrc, int32_t srcStep, ImageSize roiSize, int32_t threshold,
                                         int32_t lineLength, int32_t lineGap, LineSegment* pLine, int32_t maxLineCount,
                                         int32_t* pLineCount, uint8_t* pBuffer, const HoughProbLineSpec* pSpec) {
    if (Status status = firstOf({nonNull(pSrc, pLine, pLineCount, pBuffer, pSpec), positive(roiSize),
                                 failIf(threshold < 1 || lineLength < 0 || lineGap < 0, StatusBadArgument)})) {
        return status;
    }
    // Rebuilt from the step in the spec, so that it has as many angles as the table.
    const Grid grid(roiSize, pSpec->step);
    if (segmentBufferSize(roiSize, grid) > INT32_MAX) return StatusSizeAboveLimit;
    // The buffer holds the votes first, then the mask and then the points, together as many bytes
    // as segmentBufferSize() counts.
    int32_t* const votes = reinterpret_cast<int32_t*>(pBuffer);
    uint8_t* const mask = reinterpret_cast<uint8_t*>(votes + grid.angles * grid.cells);
    ImagePoint* const points = reinterpret_cast<ImagePoint*>(mask + area(roiSize));
    const SegmentSearch search = {{pSrc, srcStep}, roiSize, *pSpec, grid, votes, mask, points};
    return search.run(threshold, lineLength, lineGap, pLine, maxLineCount, pLineCount);
}
