// Exact distances: for every row, the squared distances along the columns are parabolas whose lower envelope gives the
// squared distances in the plane.
#include <algorithm>
#include <cfloat>

#include "core/float_control.h"
#include "core/operand.h"
#include "core/vector_math.h"

namespace {

// In doubles, for the squares of columns beyond 4096 don't fit a float.
struct Envelope {
    double* sums;          // heights[p] + p^2
    double* breaks;        // where the parabolas give way to each other
    int32_t* centres;      // their columns
    const double* halves;  // 0.5 / n

    // The least of heights[p] + (x - p)^2 for every x.
    void lowest(const float* heights, float* dst, int width) const {
        for (int q = 0; q < width; ++q) sums[q] = heights[q] + double(q) * q;
        int k = 0;
        centres[0] = 0;
        breaks[0] = -FLT_MAX;
        for (int q = 1; q < width; ++q) {
            const auto meet = [&](int p) { return (sums[q] - sums[p]) * halves[q - p]; };
            double place = meet(centres[k]);
            while (!(place > breaks[k])) place = meet(centres[--k]);
            ++k;
            centres[k] = q;
            breaks[k] = place;
        }
        breaks[k + 1] = FLT_MAX;
        k = 0;
        for (int x = 0; x < width; ++k) {
            const int centre = centres[k], end = static_cast<int>(std::clamp<double>(breaks[k + 1] + 1, 0, width));
            const float height = heights[centre];
            for (; x < end; ++x) {
                const float aside = x - centre;
                dst[x] = aside * aside + height;
            }
        }
    }
};

}  // namespace

VEMCV_STATUS vemiTrueDistanceTransformGetBufferSize_8u32f_C1R(ImageSize roiSize, int32_t* pBufferSize) {
    if (Status status = firstOf({nonNull(pBufferSize), positive(roiSize)})) return status;
    return storeSize((int64_t{std::max(roiSize.width, roiSize.height)} + 3) / 4 * 4 * 52 + 84, pBufferSize);
}

VEMCV_STATUS vemiTrueDistanceTransform_8u32f_C1R(const uint8_t* pSrc, int32_t srcStep, float* pDst, int32_t dstStep,
                                                 ImageSize roiSize, uint8_t* pBuffer) {
    if (Status status =
            firstOf({nonNull(pSrc, pDst, pBuffer), positive(roiSize), holdRow<uint8_t>(roiSize.width, srcStep),
                     holdRow<float>(roiSize.width, dstStep), wholeElements<float>(dstStep)})) {
        return status;
    }
    const NoTraps scope;  // where no zero pixel is in reach
    const int width = roiSize.width, height = roiSize.height;
    const Image src = {pSrc, srcStep};
    const Image dst = {pDst, dstStep};
    WorkArea work{pBuffer};
    float* const heights = work.take<float>(width);
    double* const halves = work.take<double>(width);
    const Envelope envelope = {work.take<double>(width), work.take<double>(width + 1), work.take<int32_t>(width),
                               halves};
    const auto steps = work.take<int32_t>(width);  // to a zero pixel in the column; without one, height or more
    for (int i = 1; i < width; ++i) halves[i] = 0.5 / i;

    // Upwards the image itself takes the steps to the zero pixels below.
    const Image below = {reinterpret_cast<int32_t*>(pDst), dstStep};
    const auto count = [](uint8_t pixel, int32_t next) { return pixel ? next + 1 : 0; };
    std::fill_n(steps, width, height - 1);
    for (int y = height - 1; y >= 0; --y) {
        mapRow(width, count, below.row(y), src.row(y), y == height - 1 ? steps : below.row(y + 1));
    }
    for (int y = 0; y < height; ++y) {
        const int32_t* const up = below.row(y);
        for (int x = 0; x < width; ++x) {
            const int32_t least = std::min(steps[x] + 1, up[x]);
            const float distance = static_cast<float>(least);
            steps[x] = least;
            heights[x] = least < height ? distance * distance : FLT_MAX;
        }
        envelope.lowest(heights, dst.row(y), width);
        squareRoots(dst.row(y), dst.row(y), width);
    }
    return StatusOk;
}
