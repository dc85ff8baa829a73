// Grayscale erosion and dilation: the extreme of pixel plus mask value under a mask of numbers.
#include <emmintrin.h>

#include <cfloat>
#include <cstring>

#include "core/lanes.h"
#include "image/border.h"

// Caller memory at any address; the mask values follow it.
struct [[gnu::packed]] MorphGraySpec {
    // Points at the values right behind the record in its original place, so a copy of the record
    // depends on the original's memory.
    const void* values;
    ImageSize maskSize;
    ImagePoint anchor;
    ImageSize largestRegion;
};

namespace {

int64_t specSize(ImageSize maskSize) {
    const int64_t values = int64_t{maskSize.width} * maskSize.height;
    // Four bytes for each value, integer or float. The count is capped before it is multiplied:
    // two sides near INT32_MAX would give about 1.8e19 bytes, more than int64_t holds, while the
    // capped size is still above INT32_MAX and fails the limit in init.
    return sizeof(MorphGraySpec) + 4 * std::min<int64_t>(values, INT32_MAX);
}

Status getSize(ImageSize roiSize, const void* pMask, ImageSize maskSize, int32_t* pSize) {
    if (Status status = firstOf({nonNull(pMask, pSize), positive(roiSize), positive(maskSize)})) return status;
    return storeSize(specSize(maskSize), pSize);
}

Status init(MorphGraySpec* pSpec, ImageSize roiSize, const void* pMask, ImageSize maskSize, ImagePoint anchor) {
    const bool inside = anchor.x >= 0 && anchor.x < maskSize.width && anchor.y >= 0 && anchor.y < maskSize.height;
    if (Status status =
            firstOf({nonNull(pMask, pSpec), positive(roiSize), positive(maskSize), failIf(!inside, StatusBadAnchor),
                     failIf(specSize(maskSize) > INT32_MAX, StatusSizeAboveLimit)})) {
        return status;
    }
    *pSpec = {pSpec + 1, maskSize, anchor, roiSize};
    // The copy makes the spec independent of pMask. size_t{4} comes first so that the product
    // isn't computed in int.
    std::memcpy(pSpec + 1, pMask, size_t{4} * maskSize.width * maskSize.height);
    return StatusOk;
}

enum Operation { Erode, Dilate };

// A register of results, folded by one mask value at a time. `registers` of them fit the processor's eight.
template <Operation operation>
struct FloatExtreme {
    using Pixel = float;
    using MaskValue = float;
    static constexpr int lanes = 4, registers = 6;
    // The fold starts from the far end of the finite range, so a dilation can't return less than
    // -FLT_MAX: that is the result where each term is NaN or -infinity.
    __m128 extreme = _mm_set1_ps(operation == Dilate ? -FLT_MAX : FLT_MAX);

    // The order of the operands leaves NaN terms out.
    void fold(const float* pixels, float value) {
        const __m128 term = _mm_add_ps(_mm_loadu_ps(pixels), _mm_set1_ps(value));
        extreme = operation == Dilate ? _mm_max_ps(term, extreme) : _mm_min_ps(term, extreme);
    }
    void store(float* dst) const { _mm_storeu_ps(dst, extreme); }
};

// Terms may saturate: the result is clamped to the same range.
template <Operation operation>
struct ByteExtreme {
    using Pixel = uint8_t;
    using MaskValue = int32_t;
    static constexpr int lanes = 16, registers = 4;
    __m128i extreme = _mm_set1_epi8(operation == Dilate ? 0 : -1);

    void fold(const uint8_t* pixels, int32_t value) {
        // Saturates to 16 bits, so that large values don't wrap: 70000 becomes 32767, and then 255
        // in `up`.
        const __m128i words = _mm_packs_epi32(_mm_set1_epi32(value), _mm_set1_epi32(value));
        const __m128i up = _mm_packus_epi16(words, words);
        // Saturating again: -32768 turns into 32767 and not back into itself.
        const __m128i negative = _mm_subs_epi16(_mm_setzero_si128(), words);
        const __m128i down = _mm_packus_epi16(negative, negative);
        const __m128i source = load<__m128i>(pixels);
        // Unsigned bytes can't hold a signed value, so it is split into an addition and a
        // subtraction, at least one of them of zero. For -20, `up` is 0 and `down` is 20: pixel 15
        // ends at 0, pixel 50 at 30.
        const __m128i term = _mm_subs_epu8(_mm_adds_epu8(source, up), down);
        extreme = operation == Dilate ? _mm_max_epu8(term, extreme) : _mm_min_epu8(term, extreme);
    }
    void store(uint8_t* dst) const { _mm_storeu_si128(reinterpret_cast<__m128i*>(dst), extreme); }
};

// Walks blocks of output pixels, each through the whole mask. `Extreme` is one of the above.
template <class Extreme, int registers, class T = typename Extreme::Pixel>
void walk(Image<const T> src, Image<T> dst, ImageSize size, const MorphGraySpec& spec) {
    constexpr int block = registers * Extreme::lanes, piece = 64;
    const Axis columns = rowAxis(size.width, 0, 0, BorderReplicate);
    const ImagePoint anchor = spec.anchor;
    const ImageSize mask = spec.maskSize;
    T extended[block + piece] = {};  // the results behind a row that is narrower than a block come from any numbers

    for (int y = 0; y < size.height; ++y) {
        for (int next = 0; next < size.width; next += block) {
            // With blocks of 64, a row of 70 pixels is done at x = 0 and x = 6. A row narrower
            // than a block starts at 0.
            const int x = std::max(0, std::min(next, size.width - block));  // the last block overlaps the one before
            Extreme extremes[registers];
            // Wide masks are taken in pieces of 64 columns, so that `extended` can have a fixed
            // size: a piece needs count - 1 pixels beyond the block, at most block + 63 in all.
            for (int j = 0; j < mask.width; j += piece) {
                const int count = std::min(piece, mask.width - j);
                // `to` is exclusive. With x = 24, a block of 24, a mask 5 wide and anchor.x = 2,
                // the range is 22 to 50.
                const int from = x + j - anchor.x, to = from + std::min(block, size.width) + count - 1;
                // fold loads whole registers, up to from + block + count - 1, so the row is read
                // directly only if it contains all of that.
                const bool inside = from >= 0 && to <= size.width && size.width >= block;
                for (int i = 0; i < mask.height; ++i) {
                    const T* row = src.row(std::clamp(y + i - anchor.y, 0, size.height - 1));
                    const T* pixels = inside ? row + from : extended;
                    if (!inside) extendRow<T>(row, columns, from, to, nullptr, extended);

                    // Counted in bytes and read through load, since the spec may lie at any
                    // address.
                    const char* value = static_cast<const char*>(spec.values) + 4 * (i * mask.width + j);
                    for (int k = 0; k < count; ++k, value += 4) {
                        const auto number = load<typename Extreme::MaskValue>(value);
                        // The mask isn't mirrored, for either operation: the value in column j + k
                        // meets the pixel j + k - anchor.x to the right of the result's.
                        for (int r = 0; r < registers; ++r) extremes[r].fold(pixels + k + r * Extreme::lanes, number);
                    }
                }
            }

            // Whole registers would write past the end of a row narrower than the block, so they
            // go here and only size.width elements are copied.
            T narrow[block];
            // Later blocks and rows still read src, so dst must not overlap it.
            T* results = size.width < block ? narrow : dst.row(y) + x;
            for (int r = 0; r < registers; ++r) extremes[r].store(results + r * Extreme::lanes);
            if (results == narrow) std::memcpy(dst.row(y), narrow, size.width * sizeof(T));
        }
    }
}

template <class Extreme, class T>
Status process(const T* pSrc, int32_t srcStep, T* pDst, int32_t dstStep, ImageSize roiSize, BorderType border,
               const MorphGraySpec* pSpec) {
    if (Status status =
            firstOf({nonNull(pSrc, pDst, pSpec), positive(roiSize), holdRow<T>(roiSize.width, srcStep, dstStep),
                     wholeElements<T>(srcStep, dstStep), failIf(border != BorderReplicate, StatusBadArgument)})) {
        return status;
    }
    const ImageSize largest = pSpec->largestRegion;
    if (roiSize.width > largest.width || roiSize.height > largest.height) return StatusBadSize;
    // Up to 8 floats or 32 bytes: 8 floats take two blocks of 4 instead of one of 24.
    const bool narrow = roiSize.width <= 2 * Extreme::lanes;  // most of a wide block would be for nothing
    const auto run = narrow ? walk<Extreme, 1> : walk<Extreme, Extreme::registers>;
    run(Image(pSrc, srcStep), Image(pDst, dstStep), roiSize, *pSpec);
    return StatusOk;
}

}  // namespace

// getSize and init take the mask as void* and count four bytes for each value, so a MaskValue of
// another size needs changes there. The type also has to agree with the one that Extreme loads.
#define GRAY_MORPHOLOGY(suffix, T, MaskValue, Extreme)                                                             \
    VEMCV_STATUS vemiMorphGrayGetSize_##suffix(ImageSize roiSize, const MaskValue* pMask, ImageSize maskSize,      \
                                               int32_t* pSize) {                                                   \
        return getSize(roiSize, pMask, maskSize, pSize);                                                           \
    }                                                                                                              \
    VEMCV_STATUS vemiMorphGrayInit_##suffix(MorphGraySpec* pSpec, ImageSize roiSize, const MaskValue* pMask,       \
                                            ImageSize maskSize, ImagePoint anchor) {                               \
        return init(pSpec, roiSize, pMask, maskSize, anchor);                                                      \
    }                                                                                                              \
    VEMCV_STATUS vemiGrayErodeBorder_##suffix(const T* pSrc, int32_t srcStep, T* pDst, int32_t dstStep,            \
                                              ImageSize roiSize, BorderType border, const MorphGraySpec* pSpec) {  \
        return process<Extreme<Erode>>(pSrc, srcStep, pDst, dstStep, roiSize, border, pSpec);                      \
    }                                                                                                              \
    VEMCV_STATUS vemiGrayDilateBorder_##suffix(const T* pSrc, int32_t srcStep, T* pDst, int32_t dstStep,           \
                                               ImageSize roiSize, BorderType border, const MorphGraySpec* pSpec) { \
        return process<Extreme<Dilate>>(pSrc, srcStep, pDst, dstStep, roiSize, border, pSpec);                     \
    }

GRAY_MORPHOLOGY(8u_C1R, uint8_t, int32_t, ByteExtreme)
GRAY_MORPHOLOGY(32f_C1R, float, float, FloatExtreme)
