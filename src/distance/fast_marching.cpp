// Distances from the edge of a region by fast marching: passes down and up the image work pixels out from a neighbour
// in the row before and one beside them, until nothing changes.
#include <algorithm>
#include <cmath>
#include <cstring>

#include "core/operand.h"

namespace {

enum class Pass { FirstDown, FirstUp, Down, Up };

// Without a band only the pixels inside the region have distances. A band gives some outside it negative ones.
template <bool band>
struct Marching {
    static constexpr float boundary = -1e-10f;  // outside, but next to the region

    Image<const uint8_t> mask;
    Image<float> distances;
    ImageSize size;
    float lowest;  // at the far side of the band
    // Bits for the runs that have to look at a pixel again: forward and backward in a pass down, the same in one up.
    // Rows lie around these, and a column that begins a row and ends the one before.
    uint8_t* due;
    uint8_t* dueRows;

    // Works a pixel out from two neighbours and tells whether it changed.
    template <Pass pass, bool overwrite>
    bool update(bool inside, float& distance, float a, float b) const {
        const auto mean = [](float sum, float difference, float sign) {
            return (sum + sign * std::sqrt(2 - difference * difference)) * 0.5f;
        };
        if (inside) {
            if (band) a = std::max(a, 0.f), b = std::max(b, 0.f);
            const float next = std::fabs(a - b) >= 1 ? std::min(a, b) + 1 : mean(a + b, a - b, 1);
            if (!overwrite && !(distance > next)) return false;
            distance = next;
            return true;
        }
        if (band && (a > 0 || b > 0)) {
            distance = boundary;
            return pass == Pass::FirstUp;
        }
        if (band && (a < 0 || b < 0)) {
            const float next = a == 0 || b == 0        ? std::min(a, b) - 1
                               : std::fabs(a - b) >= 1 ? std::max(a, b) - 1
                                                       : mean(a + b, a - b, -1);
            if (next >= lowest && (overwrite || distance == 0 || next > distance)) {
                distance = next;
                return true;
            }
        }
        if (overwrite) distance = 0;
        return false;
    }

    static float none(bool inside) { return inside ? INFINITY : 0; }  // for a missing neighbour

    ptrdiff_t dueStep() const { return ptrdiff_t{size.width} + 1; }

    // Looks at the pixels that are due, and at those after one that changed.
    template <Pass pass>
    bool visitRow(int y, bool& changed) const {
        constexpr bool up = pass == Pass::FirstUp || pass == Pass::Up;
        constexpr int forward = up ? 4 : 1, backward = 2 * forward, otherForward = up ? 1 : 4;
        const uint8_t* const inside = mask.row(y);
        float* const row = distances.row(y);
        const float* const before = pass == Pass::FirstDown && y == 0 ? nullptr : distances.row(up ? y + 1 : y - 1);
        uint8_t* const marks = due + y * dueStep();
        const ptrdiff_t onward = up ? -dueStep() : dueStep();
        bool rowChanged = false;

        const auto visit = [&]<bool overwrite>(std::bool_constant<overwrite>, int x, int run, float beside) {
            const bool everywhere = pass == Pass::FirstDown || pass == Pass::FirstUp;
            if (!everywhere && !changed && !(marks[x] & run)) return;
            marks[x] &= ~run;
            changed = update<pass, overwrite>(inside[x], row[x], before ? before[x] : none(inside[x]), beside);
            if (!changed || pass == Pass::FirstDown) return;
            rowChanged = true;
            marks[x + 1] |= otherForward;
            marks[x - 1] |= 2 * otherForward;
            marks[x - onward] |= 3 * otherForward;
            marks[x + onward] |= 3 * forward;
        };
        constexpr std::bool_constant<pass == Pass::FirstDown> overwrite;
        if (before) {
            visit(overwrite, 0, forward, none(inside[0]));
        } else {
            row[0] = inside[0] ? 999999 : 0;
        }
        for (int x = 1; x < size.width; ++x) visit(overwrite, x, forward, row[x - 1]);
        for (int x = size.width - 2; x >= 0; --x) visit(std::false_type{}, x, backward, row[x + 1]);
        return rowChanged;
    }

    template <Pass pass>
    bool visitRows() const {
        constexpr bool up = pass != Pass::Down;
        bool anyChanged = false, changed = false;
        for (int i = 1; i < size.height; ++i) {
            const int y = up ? size.height - 1 - i : i;
            if (!dueRows[y]) continue;
            const bool rowChanged = visitRow<pass>(y, changed);
            dueRows[y - 1] |= rowChanged;
            dueRows[y + 1] |= rowChanged;
            dueRows[y] = rowChanged;
            anyChanged |= rowChanged;
        }
        return anyChanged;
    }

    void march() const {
        const int last = size.height - 1;
        bool changed = false;
        for (int y = 0; y <= last; ++y) visitRow<Pass::FirstDown>(y, changed);
        std::fill_n(dueRows, last, 1);
        if (!visitRows<Pass::FirstUp>()) return;
        do {
            dueRows[0] = false;
            if (!visitRows<Pass::Down>()) return;
            dueRows[last] = false;
        } while (visitRows<Pass::Up>());
    }
};

}  // namespace

VEMCV_STATUS vemiFastMarchingGetBufferSize_8u32f_C1R(ImageSize roiSize, int32_t* pBufferSize) {
    if (Status status = firstOf({nonNull(pBufferSize), positive(roiSize)})) return status;
    const int64_t columns = (int64_t{roiSize.width} + 31) / 32 * 32;
    return storeSize((int64_t{roiSize.height} + 34) * (columns + 5) + 40, pBufferSize);
}

VEMCV_STATUS vemiFastMarching_8u32f_C1R(const uint8_t* pSrc, int32_t srcStep, float* pDst, int32_t dstStep,
                                        ImageSize roiSize, float radius, uint8_t* pBuffer) {
    if (Status status = firstOf({nonNull(pSrc, pDst, pBuffer), positive(roiSize),
                                 holdRow<uint8_t>(roiSize.width, srcStep), holdRow<float>(roiSize.width, dstStep),
                                 wholeElements<float>(dstStep), failIf(radius < 0, StatusBadArgument)})) {
        return status;
    }
    const size_t columns = size_t{1} + roiSize.width, rows = size_t{2} + roiSize.height;
    uint8_t* const dueRows = pBuffer + 1 + columns * rows;
    memset(pBuffer, 0, 1 + columns * rows + rows);
    const auto march = [&]<bool band>(std::bool_constant<band>) {
        const float lowest = -(radius + 1e-5f);
        Marching<band>{{pSrc, srcStep}, {pDst, dstStep}, roiSize, lowest, pBuffer + 1 + columns, dueRows + 1}.march();
    };
    radius == 0 ? march(std::false_type{}) : march(std::true_type{});
    return StatusOk;
}
