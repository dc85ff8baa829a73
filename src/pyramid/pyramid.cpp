/*
 * Works out how large an image becomes one level up or down a pyramid, and lays out the descriptor
 * of a whole pyramid in memory that the caller brings. A caller first asks pyramidSize for the
 * byte counts, then hands buffers of those sizes to initPyramid with the same image size, rate and
 * level count, as both derive the number of levels from levelsAbove. Nothing is allocated here and
 * no pixel is touched.
 */
#include "pyramid/layer_size.h"

namespace {

// Limits before the cast, since casting a double beyond the range of int32_t is undefined: 3e9
// becomes 2147483647.
int32_t limited(double length) { return static_cast<int32_t>(std::min<double>(length, INT32_MAX)); }

Status sizesUp(ImageSize size, ImageSize* pMin, ImageSize* pMax, float rate) {
    if (Status status = firstOf({nonNull(pMin, pMax), positive(size), validRate(rate)})) return status;
    *pMin = {limited(smallestUp(size.width, rate)), limited(smallestUp(size.height, rate))};
    *pMax = {limited(largestUp(size.width, rate)), limited(largestUp(size.height, rate))};
    return StatusOk;
}

Status storeSizeDown(ImageSize size, ImageSize* pDst, float rate) {
    if (Status status = firstOf({nonNull(pDst), positive(size), validRate(rate)})) return status;
    *pDst = sizeDown(size, rate);
    return StatusOk;
}

Status pyramidSize(int32_t* pPyramidSize, int32_t* pLevelBufferSize, int32_t maxLevel, ImageSize size, float rate) {
    if (Status status = firstOf({nonNull(pPyramidSize, pLevelBufferSize), positive(size),
                                 failIf(maxLevel < 1, StatusBadArgument), validRate(rate)})) {
        return status;
    }
    // Tested before either output is written, so that a level buffer that is too large leaves both
    // as they were.
    if (levelBufferSize(size) > INT32_MAX) return StatusSizeAboveLimit;
    // With pointers of 8 bytes, initPyramid uses 28 bytes a level: size 8, pointer 8, scale 8,
    // step 4. A change to its layout must stay within what is counted here. The product is made in
    // 64 bits so that it cannot overflow.
    if (Status status = storeSize(112 + int64_t{44} * levelsAbove(size, rate, maxLevel), pPyramidSize)) return status;
    return storeSize(levelBufferSize(size), pLevelBufferSize);
}

Status initPyramid(Pyramid** ppPyramid, int32_t maxLevel, ImageSize size, float rate, uint8_t* pPyramidBuffer,
                   uint8_t* pLevelBuffer) {
    if (Status status = firstOf({nonNull(ppPyramid, pPyramidBuffer, pLevelBuffer), positive(size), validRate(rate),
                                 failIf(maxLevel < 1, StatusBadArgument)})) {
        return status;
    }
    // Callers know this layout, with the gaps between the arrays.
    const int32_t top = levelsAbove(size, rate, maxLevel);
    ImageSize* const sizes = advance(alignUp<ImageSize>(pPyramidBuffer, 8), sizeof(Pyramid));
    uint8_t** const images = reinterpret_cast<uint8_t**>(sizes + top + 2);
    // The last pointer is images[top], and the + 1 steps over it: with top 2 and pointers of 8
    // bytes, images takes bytes 0 to 23 and scales begins at 24.
    double* const scales = alignUp<double>(images + top, 8) + 1;
    int32_t* const steps = reinterpret_cast<int32_t*>(scales + top + 2);

    double scale = 1;
    // Level 0 is the image itself, so top + 1 entries are written. Each size is made from the one
    // before it, not from the first; at rate 2 the scales are 1, 0.5, 0.25.
    for (int32_t i = 0; i <= top; ++i, size = sizeDown(size, rate), scale *= 1.0 / rate) {
        sizes[i] = size;
        images[i] = nullptr;
        scales[i] = scale;
        steps[i] = 0;
    }
    *ppPyramid = reinterpret_cast<Pyramid*>(pPyramidBuffer);
    **ppPyramid = {images, sizes, scales, steps, nullptr, top};
    return StatusOk;
}

}  // namespace

// Both suffixes share parameter types and the code behind them; an empty one gives the plain
// names.
#define PYRAMID(L)                                                                                                    \
    VEMCV_STATUS vemiGetPyramidUpROI##L(ImageSize srcRoi, ImageSize* pDstRoiMin, ImageSize* pDstRoiMax, float rate) { \
        return sizesUp(srcRoi, pDstRoiMin, pDstRoiMax, rate);                                                         \
    }                                                                                                                 \
    VEMCV_STATUS vemiGetPyramidDownROI##L(ImageSize srcRoi, ImageSize* pDstRoi, float rate) {                         \
        return storeSizeDown(srcRoi, pDstRoi, rate);                                                                  \
    }                                                                                                                 \
    VEMCV_STATUS vemiPyramidGetSize##L(int32_t* pPyramidSize, int32_t* pLevelBufferSize, int32_t maxLevel,            \
                                       ImageSize srcRoi, float rate) {                                                \
        return pyramidSize(pPyramidSize, pLevelBufferSize, maxLevel, srcRoi, rate);                                   \
    }                                                                                                                 \
    VEMCV_STATUS vemiPyramidInit##L(Pyramid** ppPyramid, int32_t maxLevel, ImageSize srcRoi, float rate,              \
                                    uint8_t* pPyramidBuffer, uint8_t* pLevelBuffer) {                                 \
        return initPyramid(ppPyramid, maxLevel, srcRoi, rate, pPyramidBuffer, pLevelBuffer);                          \
    }

PYRAMID()
PYRAMID(_L)
