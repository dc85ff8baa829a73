/*
 * Computes how much memory morphology records and their work buffers need, and fills those records
 * in memory the caller provides. A size query checks its arguments, adds up the size as a double
 * and stores it only if it fits; initialisers reckon with the same formulas before they write. The
 * general record keeps a mask padded to odd sides plus tables of its rows, the bit-packed one
 * keeps the mask as it came, and larger records nest these, also for two passes with a mask and
 * its rotation. Records point into their own memory, so a filled one must not be moved.
 */
#include "morphology/records.h"

#include <algorithm>
#include <cmath>
#include <cstring>

#include "core/operand.h"

namespace {

// Sizes are computed as doubles: exact wherever they fit into 31 bits, and too large otherwise, but never wrapped.
using Size = double;

// A width and height in doubles. Converting an ImageSize to it before adding or multiplying keeps
// the arithmetic from wrapping in int.
struct Extent {
    Size width, height;

    // Implicit on purpose of use: the size functions below take a caller's ImageSize or an already
    // enlarged region alike.
    Extent(ImageSize size) : width(size.width), height(size.height) {}
    Extent(Size width, Size height) : width(width), height(height) {}
};

// The units passed here are 16 and 32. Dividing a double by a power of two is exact, so ceil never
// adds a unit to a size that is already a multiple: 64 stays 64, and 65 becomes 96 with unit 32.
Size roundUp(Size size, int unit) { return std::ceil(size / unit) * unit; }

bool fits(Size size) { return size <= INT32_MAX; }

Status store(Size size, int32_t* pSize) {
    // On failure the caller's variable keeps its old value.
    if (!fits(size)) return StatusSizeAboveLimit;
    *pSize = static_cast<int32_t>(size);
    return StatusOk;
}

// Stores both sizes or neither. The record size is tested first but written last, after the buffer
// size has been accepted, so the final store cannot fail.
Status store(Size specSize, int32_t* pSpecSize, Size bufferSize, int32_t* pBufferSize) {
    if (!fits(specSize)) return StatusSizeAboveLimit;
    if (Status status = store(bufferSize, pBufferSize)) return status;
    return store(specSize, pSpecSize);
}

// Bytes per element, where 0 marks a type that these functions don't take; supported() turns it
// into an error. One-bit data counts as a whole byte.
int elementSize(DataTypeCode type) {
    switch (type) {
        case DataType1u:
        case DataType8u:
            return 1;
        case DataType16u:
        case DataType16s:
            return 2;
        case DataType32f:
            return 4;
        default:
            return 0;
    }
}

Status supported(DataTypeCode type, int32_t channels) {
    return firstOf({failIf(elementSize(type) == 0, StatusBadDataType),
                    failIf(channels != 1 && channels != 3 && channels != 4, StatusBadChannelCount)});
}

// Setting the lowest bit raises an even side to the next odd one and leaves an odd side alone: 4
// and 5 both give 5. An odd mask has a centre element and reaches equally far to both sides.
ImageSize padded(ImageSize mask) { return {mask.width | 1, mask.height | 1}; }

// The region with the reach of so many masks around it.
Extent enlarged(ImageSize roi, ImageSize mask, int masks) {
    // An odd mask of width w reaches (w - 1) / 2 beyond either edge, so one mask adds w - 1. A
    // region 100 wide with a mask 4 wide, padded to 5, becomes 108 wide for two masks.
    const Extent odd = padded(mask);
    return {roi.width + masks * (odd.width - 1), roi.height + masks * (odd.height - 1)};
}

Size area(Extent size) { return size.width * size.height; }

// Must cover what build() lays behind the header: the padded mask in bytes, then 16-bit tables of
// (width + 1) * height element entries and 2 * height run entries. For 3 x 3 that is 9 + 48 bytes,
// of which the tables fill 24 + 12. At width 1 the runs take exactly the second half.
Size generalSpecSize(ImageSize mask) {
    const Extent odd = padded(mask);
    return sizeof(MorphologyBorderSpec) + area(odd) + 4 * (odd.width + 1) * odd.height;
}

// For a region of 100 x 50, a 3 x 3 mask and one byte per pixel, the bordered image is 102 x 52.
// Rows need 102 * 3 = 306 and columns 52 * 3 = 156, so 306 rounds up to 320. With 128 * 3 for the
// lines, 32 for the mask's width and 80 at the end, the result is 816.
Size generalBufferSize(Extent roi, ImageSize mask, int element, int channels) {
    const Extent odd = padded(mask), bordered = {roi.width + odd.width - 1, roi.height + odd.height - 1};
    const Size reachX = (odd.width - 1) / 2, reachY = (odd.height - 1) / 2;
    const int pixel = element * channels;
    // A mask one element high reaches no rows above or below and needs no space here; likewise for
    // the columns with a mask one element wide.
    const Size rows = reachY > 0 ? bordered.width * (reachY + odd.height - 1) : 0;
    const Size columns = reachX > 0 ? bordered.height * (reachX + odd.width - 1) : 0;
    // Once the mask is as wide or as high as the region, space for the whole bordered image is
    // taken instead of strips. So a smaller region can need a larger buffer, and the size doesn't
    // simply grow with the region.
    const bool whole = odd.width >= roi.width || odd.height >= roi.height;
    return roundUp((whole ? area(bordered) : std::max(rows, columns)) * pixel, 32) +
           roundUp(roi.width * pixel, 32) * odd.height + roundUp(odd.width * pixel, 32) + 16 * element + 64;
}

// Unlike the general record, this one holds the mask unpadded, so an even side stays even.
Size bitPackedSpecSize(ImageSize mask) { return sizeof(MorphologyBorderSpec1u) + roundUp(area(mask), 16); }

// Depends on the region's width as well as on the mask, because the space behind the general
// record is reckoned with bitPackedBufferSize.
Size specSizeL(Extent roi, ImageSize mask) {
    return sizeof(ErodeDilateSpecL) + generalSpecSize(mask) + bitPackedBufferSize(roi.width, mask);
}

Size bufferSizeL(Extent roi, ImageSize mask, DataTypeCode type, int channels) {
    // The larger of the two needs, so one buffer does for either of the nested records.
    return std::max(generalBufferSize(roi, mask, elementSize(type), channels), bitPackedBufferSize(roi.width, mask));
}

// Header, one record for each pass, then room for the rotated mask. The padded area is enough for
// a mask stored with or without padding.
Size twoPassSpecSize(Size passSpecSize, ImageSize mask) {
    return 2 * passSpecSize + sizeof(TwoPassSpec) + area(padded(mask));
}

Size tempImageSize(Extent size, int pixel) { return size.height * roundUp(size.width * pixel, 32); }

using Unaligned16 [[gnu::aligned(1)]] = uint16_t;

// An even width or height gains an empty column or row at the beginning or at the end.
void copyPadded(const uint8_t* mask, ImageSize size, bool padAtEnd, uint8_t* dst) {
    const ImageSize odd = padded(size);
    std::memset(dst, 0, odd.width * odd.height);
    // Skipping the added row and column moves the padding to the beginning. A 2 x 2 mask in 3 x 3
    // starts at 1 * 3 + 1 = 4 and fills elements 4, 5, 7 and 8.
    if (!padAtEnd) dst += (odd.height - size.height) * odd.width + odd.width - size.width;
    for (int y = 0; y < size.height; ++y) std::memcpy(dst + y * odd.width, mask + y * size.width, size.width);
}

// Whether `count` mask elements, `step` apart, are all set or all zero.
bool uniform(const uint8_t* elements, int count, int step, bool set) {
    for (int i = 0; i < count; ++i) {
        // Any nonzero value counts as set, so this also works on a mask still holding the caller's
        // values.
        if ((elements[i * step] != 0) != set) return false;
    }
    return true;
}

// Looks for the first full row and the first full column, then demands that an element is set
// exactly if it lies on one of them. The two may meet anywhere, not just in the centre. The
// outputs mean something only if the result is true: a search without success leaves them at size.
bool findCross(const uint8_t* mask, int size, int& row, int& column) {
    for (row = 0; row < size && !uniform(mask + row * size, size, 1, true);) ++row;
    for (column = 0; column < size && !uniform(mask + column, size, size, true);) ++column;
    for (int i = 0; i < size * size; ++i) {
        if ((mask[i] != 0) != (i / size == row || i % size == column)) return false;
    }
    // Needed even after the loop: a mask with one full row and nothing else passes it with column
    // == size.
    return row < size && column < size;
}

// The code of a disc 3, 5 or 7 elements wide, or 0.
int builtinShape(const uint8_t* mask, int width, int height) {
    static constexpr uint8_t shapes[][7] = {{2, 7, 2}, {4, 14, 31, 14, 4}, {8, 62, 62, 127, 62, 62, 8}};
    // Widths come from a padded mask and are odd, so 3, 5 and 7 remain and (width - 3) / 2 picks
    // table 0, 1 or 2.
    if (width != height || width < 3 || width > 7) return 0;
    for (int i = 0; i < width * width; ++i) {
        // Bit x of a row's number stands for the element in column x.
        if ((mask[i] != 0) != (shapes[(width - 3) / 2][i / width] >> i % width & 1)) return 0;
    }
    // Gives 0x100, 0x300 or 0x500, which build() merges into the mask flags.
    return 0x100 * (width - 2);
}

// Fills the header and, directly behind it, the padded mask, the element table and the run table,
// in the order and sizes that generalSpecSize reserves. The caller's mask is copied and isn't
// needed afterwards.
void build(const uint8_t* callersMask, ImageSize size, bool padAtEnd, MorphologyBorderSpec* spec) {
    const auto [width, height] = padded(size);
    const int area = width * height;
    auto* const mask = reinterpret_cast<uint8_t*>(spec + 1);
    copyPadded(callersMask, size, padAtEnd, mask);
    // From here on the stored mask holds 0 or 255, whatever nonzero values the caller used.
    for (int i = 0; i < area; ++i) mask[i] = mask[i] ? 255 : 0;

    // Both sides are odd, so the area is odd too and the 16-bit tables start at an odd distance
    // behind the header. Their type therefore has an alignment of 1.
    auto* const elements = reinterpret_cast<Unaligned16*>(mask + area);
    Unaligned16* const runs = elements + (width + 1) * height;
    bool singleRuns = true;
    for (int y = 0; y < height; ++y) {
        // A row's entry is its number of set elements followed by their columns; the places after
        // these stay unwritten. The row 0 1 1 0 1 gives 3, 1, 2, 4.
        Unaligned16* const row = elements + y * (width + 1);
        int count = 0, first = 0xFFFF, run = 0;
        for (int x = 0; x < width; ++x) {
            if (!mask[y * width + x]) continue;
            if (count == 0) first = x;
            // The run grows only while set elements follow without a gap. In 0 1 1 0 1 it starts
            // at 1 and reaches length 2; column 4 isn't 1 + 2, so run stays 2 while count becomes
            // 3, and the row has several runs. An empty row has run and count 0 and still passes
            // as single, with 0xFFFF as its start.
            if (x == first + run) ++run;
            row[++count] = x;
        }
        row[0] = count;
        if (!singleRuns) continue;  // the runs end with the first row that has several
        runs[2 * y] = run;
        runs[2 * y + 1] = first;
        singleRuns = run == count;
    }
    int row, column;
    const bool cross = width == height && width >= 3 && findCross(mask, width, row, column);
    // The cross takes over the first pair of the run table, which then no longer describes the
    // first row. A reader has to look at the cross flag before using the runs.
    if (cross) {
        runs[0] = row;
        runs[1] = column;
    }
    const int shape = builtinShape(mask, width, height);
    // Tests the padded mask, so a mask with an even side always has an empty edge.
    const bool emptyEdge = uniform(mask, width, 1, false) || uniform(mask + area - width, width, 1, false) ||
                           uniform(mask, height, width, false) || uniform(mask + width - 1, height, width, false);

    using Spec = MorphologyBorderSpec;
    spec->mask = mask;
    spec->maskWidth = width;
    spec->maskHeight = height;
    // The centre of the padded mask. For a caller's width of 4 that is 2 of 5; less the empty
    // column in front it is the caller's element 1, the same that anchorOf gives.
    spec->anchorX = width / 2;
    spec->anchorY = height / 2;
    spec->rowElements = elements;
    spec->singleRunRows = singleRuns;
    spec->rowRuns = runs;
    spec->maskFlags = (uniform(mask, area, 1, true) ? Spec::allSet : 0) |
                      (uniform(mask, area, 1, false) ? Spec::allZero : 0) | (emptyEdge ? Spec::emptyEdgeLine : 0) |
                      (singleRuns ? Spec::singleRuns : 0) | (cross ? Spec::cross : 0) | shape;
    spec->isCross = cross;
    spec->isBuiltinShape = shape != 0;
}

// Fills the bit-packed record with the mask behind it. The region's width is stored too, so the
// record belongs to that width.
void build(int roiWidth, const uint8_t* callersMask, ImageSize size, ImagePoint anchor, MorphologyBorderSpec1u* spec) {
    const int area = size.width * size.height;
    auto* const mask = reinterpret_cast<uint8_t*>(spec + 1);
    std::memcpy(mask, callersMask, area);
    // Comes before the assignments, which it would otherwise wipe out. Members from unused18 on
    // keep what the memory held.
    std::memset(spec, 0, offsetof(MorphologyBorderSpec1u, unused18));
    spec->mask = mask;
    spec->maskWidth = size.width;
    spec->maskHeight = size.height;
    spec->reserved14 = 1;
    spec->roiWidth = roiWidth;
    spec->reserved16 = -1;
    // An all-zero mask is recorded by its kind and emptyMask alone; the anchor, extents, row
    // stride and the masks for eroding and dilating are not assigned.
    if (uniform(mask, area, 1, false)) {
        spec->emptyMask = mask;
        spec->maskKind = MorphologyBorderSpec1u::allZero;
        return;
    }
    spec->erodeMask = spec->dilateMask = mask;
    spec->anchorX = anchor.x;
    spec->anchorY = anchor.y;
    // Left part, anchor and right part add up to the width: 4 elements with anchor 1 leave 2 to
    // the right.
    spec->rightExtent = size.width - anchor.x - 1;
    spec->bottomExtent = size.height - anchor.y - 1;
    // The next multiple of 16, such as 112 for 100. The unsigned 15u keeps the sum from
    // overflowing int for widths near the limit.
    spec->rowStride = (roiWidth + 15u) & ~15u;
}

// With an even side there is no centre, and the element before the middle is taken: 4 gives 1, 5
// gives 2.
ImagePoint anchorOf(ImageSize mask) { return {(mask.width - 1) >> 1, (mask.height - 1) >> 1}; }

// Places the general record behind the header and the bit-packed one behind that, at the distance
// generalSpecSize tells. Both are built from the same mask and anchored at the same element of it.
void build(int roiWidth, const uint8_t* mask, ImageSize size, ErodeDilateSpecL* spec) {
    auto* const general = reinterpret_cast<MorphologyBorderSpec*>(spec + 1);
    auto* const bitPacked =
        reinterpret_cast<MorphologyBorderSpec1u*>(advance(general, static_cast<ptrdiff_t>(generalSpecSize(size))));
    spec->general = general;
    spec->bitPacked = bitPacked;
    build(mask, size, false, general);
    // Has to follow build(), which sets the two values copied here.
    general->paddedMaskWidth = general->maskWidth;
    general->paddedMaskHeight = general->maskHeight;
    build(roiWidth, mask, size, anchorOf(size), bitPacked);
}

// Places the passes' specifications behind the header. Returns where the rotated mask goes.
uint8_t* layOut(TwoPassSpec* spec, Size passSpecSize) {
    const auto size = static_cast<ptrdiff_t>(passSpecSize);
    spec->mask = spec + 1;
    // By default the second pass takes the rotated mask and negatives aren't kept. Initialising
    // thus resets the mode, so vemiMorphSetMode has to be called afterwards.
    spec->secondPass = spec->rotated = advance(spec->mask, size);
    spec->keepNegative = 0;
    return static_cast<uint8_t*>(spec->rotated) + size;
}

Status checkQuery(ImageSize roi, ImageSize mask, auto*... pSizes) {
    return firstOf({nonNull(pSizes...), positive(roi), positive(mask)});
}

// The size is worked out before the sides are known to be positive, which does no harm in doubles.
// Since it includes the mask's area, passing this check also means that width * height fits into
// an int in the code that follows.
Status checkInit(Size size, ImageSize roi, ImageSize mask, auto*... pointers) {
    return firstOf({nonNull(pointers...), positive(roi), positive(mask), failIf(!fits(size), StatusSizeAboveLimit)});
}

// The region and the buffer are only checked; nothing of them enters the record.
Status init(ImageSize roi, const uint8_t* pMask, ImageSize mask, MorphologyBorderSpec* pSpec, uint8_t* pBuffer) {
    if (Status status = checkInit(generalSpecSize(mask), roi, mask, pMask, pSpec, pBuffer)) return status;
    build(pMask, mask, false, pSpec);
    return StatusOk;
}

Status init(ImageSize roi, const uint8_t* pMask, ImageSize mask, MorphAdvSpec* pSpec, uint8_t* pBuffer) {
    const Size specSize = generalSpecSize(mask);
    if (Status status = checkInit(twoPassSpecSize(specSize, mask), roi, mask, pMask, pSpec, pBuffer)) return status;
    uint8_t* const rotated = layOut(pSpec, specSize);
    // Reversing the order of all elements turns the mask by 180 degrees: rows 1 2 3 and 4 5 6
    // become 6 5 4 and 3 2 1.
    std::reverse_copy(pMask, pMask + mask.width * mask.height, rotated);
    build(pMask, mask, false, static_cast<MorphologyBorderSpec*>(pSpec->mask));
    // Turning a padded mask carries its empty row or column from the beginning to the end. Padding
    // the turned mask at the end gives the same elements, so the two passes stay exact mirror
    // images.
    build(rotated, mask, true, static_cast<MorphologyBorderSpec*>(pSpec->rotated));
    return StatusOk;
}

}  // namespace

// For a region 100 wide and a 3 x 3 mask, the rows need 2 * 3 * 416 + 16 = 2512 bytes and the
// scratch 1608, so 2512 is returned.
double bitPackedBufferSize(double roiWidth, ImageSize maskSize) {
    const Extent mask = maskSize;
    const Size rows = 2 * mask.height * roundUp((roiWidth + mask.width) * 4, 16) + 16;
    const Size scratch = std::max(roundUp(mask.height * (roiWidth + mask.width - 1), 32) +
                                      mask.height * roundUp(roiWidth, 32) + roundUp(mask.width, 32) + 32,
                                  20 * mask.height + (mask.height * mask.height + 1) * (roiWidth + 32) + 36) +
                         roundUp(24 * mask.height, 16) + roundUp(area(mask), 16) + 16 * mask.height + 48;
    // Nothing uses the scratch any more, and it grows with the square of the mask's height: it must not refuse a mask.
    // A limit keeps the sizes growing with the mask and the region, so that the largest ones hold all others.
    return std::max(rows, std::min<Size>(scratch, 1 << 26));
}

// The element type and channel count matter only for the buffer sizes; the initialisers do the
// same for every suffix. The two-pass buffer holds two buffers for single passes and an image
// enlarged by the reach of one mask.
#define DEFINE_GENERAL(suffix, T, channels, ...)                                                                      \
    VEMCV_STATUS vemiMorphologyBorderGetSize_##suffix(ImageSize roiSize, ImageSize maskSize, int32_t* pSpecSize,      \
                                                      int32_t* pBufferSize) {                                         \
        if (Status status = checkQuery(roiSize, maskSize, pSpecSize, pBufferSize)) return status;                     \
        return store(generalSpecSize(maskSize), pSpecSize, generalBufferSize(roiSize, maskSize, sizeof(T), channels), \
                     pBufferSize);                                                                                    \
    }                                                                                                                 \
    VEMCV_STATUS vemiMorphologyBorderInit_##suffix(ImageSize roiSize, const uint8_t* pMask, ImageSize maskSize,       \
                                                   MorphologyBorderSpec* pSpec, uint8_t* pBuffer) {                   \
        return init(roiSize, pMask, maskSize, pSpec, pBuffer);                                                        \
    }                                                                                                                 \
    VEMCV_STATUS vemiMorphAdvGetSize_##suffix(ImageSize roiSize, ImageSize maskSize, int32_t* pSpecSize,              \
                                              int32_t* pBufferSize) {                                                 \
        if (Status status = checkQuery(roiSize, maskSize, pSpecSize, pBufferSize)) return status;                     \
        return store(twoPassSpecSize(generalSpecSize(maskSize), maskSize), pSpecSize,                                 \
                     2 * generalBufferSize(roiSize, maskSize, sizeof(T), channels) +                                  \
                         tempImageSize(enlarged(roiSize, maskSize, 1), sizeof(T) * channels),                         \
                     pBufferSize);                                                                                    \
    }                                                                                                                 \
    VEMCV_STATUS vemiMorphAdvInit_##suffix(ImageSize roiSize, const uint8_t* pMask, ImageSize maskSize,               \
                                           MorphAdvSpec* pSpec, uint8_t* pBuffer) {                                   \
        return init(roiSize, pMask, maskSize, pSpec, pBuffer);                                                        \
    }
// The list supplies suffix, type and channels for each variant; further arguments it may pass are
// swallowed by the macro's ellipsis.
FOR_EACH_MORPHOLOGY_TYPE(DEFINE_GENERAL)

VEMCV_STATUS vemiMorphologyBorderGetSize_1u_C1R(ImageSize roiSize, ImageSize maskSize, int32_t* pSpecSize,
                                                int32_t* pBufferSize) {
    if (Status status = checkQuery(roiSize, maskSize, pSpecSize, pBufferSize)) return status;
    return store(bitPackedSpecSize(maskSize), pSpecSize, bitPackedBufferSize(roiSize.width, maskSize), pBufferSize);
}

VEMCV_STATUS vemiMorphologyBorderInit_1u_C1R(ImageSize roiSize, const uint8_t* pMask, ImageSize maskSize,
                                             MorphologyBorderSpec1u* pSpec, uint8_t* pBuffer) {
    if (Status status = checkInit(bitPackedSpecSize(maskSize), roiSize, maskSize, pMask, pSpec, pBuffer)) return status;
    build(roiSize.width, pMask, maskSize, anchorOf(maskSize), pSpec);
    return StatusOk;
}

VEMCV_STATUS vemiMorphAdvGetSize_1u_C1R(ImageSize roiSize, ImageSize maskSize, int32_t* pSpecSize,
                                        int32_t* pBufferSize) {
    if (Status status = checkQuery(roiSize, maskSize, pSpecSize, pBufferSize)) return status;
    return store(twoPassSpecSize(bitPackedSpecSize(maskSize), maskSize), pSpecSize,
                 2 * bitPackedBufferSize(roiSize.width, maskSize) + tempImageSize(enlarged(roiSize, maskSize, 1), 1),
                 pBufferSize);
}

VEMCV_STATUS vemiMorphAdvInit_1u_C1R(ImageSize roiSize, const uint8_t* pMask, ImageSize maskSize, MorphAdvSpec* pSpec,
                                     uint8_t* pBuffer) {
    const Size specSize = bitPackedSpecSize(maskSize), passBufferSize = bitPackedBufferSize(roiSize.width, maskSize);
    // Uses the mask's own sides, while the size query pads them first. For a mask 4 wide this adds
    // 3 and the query 4, so the area fits into the queried buffer.
    const Extent temp = {Extent(roiSize).width + maskSize.width - 1, Extent(roiSize).height + maskSize.height - 1};
    const Size tempSize = tempImageSize(temp, 1);
    // The record and the buffer are both written or addressed here, so the larger of their sizes
    // has to fit. This also keeps temp.width within int for the build below.
    if (Status status = checkInit(std::max(twoPassSpecSize(specSize, maskSize), 2 * passBufferSize + tempSize), roiSize,
                                  maskSize, pMask, pSpec, pBuffer)) {
        return status;
    }
    uint8_t* const rotated = layOut(pSpec, specSize);
    const ImagePoint anchor = anchorOf(maskSize);
    std::reverse_copy(pMask, pMask + maskSize.width * maskSize.height, rotated);
    // The first pass covers the temporary image with its border, the second only the region.
    build(temp.width, pMask, maskSize, anchor, static_cast<MorphologyBorderSpec1u*>(pSpec->mask));
    // The anchor turns with the mask: element 1 of 4 becomes 4 - 1 - 1 = 2.
    build(roiSize.width, rotated, maskSize, {maskSize.width - 1 - anchor.x, maskSize.height - 1 - anchor.y},
          static_cast<MorphologyBorderSpec1u*>(pSpec->rotated));
    pSpec->passBufferSize = passBufferSize;
    pSpec->tempAreaSize = tempSize;
    // The area lies behind two pass buffers, and the record keeps its address. Unlike the other
    // initialisers, this one therefore ties the record to the buffer, which has to outlive it.
    pSpec->tempArea = pBuffer + 2 * pSpec->passBufferSize;
    std::memset(pSpec->tempArea, 0, pSpec->tempAreaSize);
    return StatusOk;
}

VEMCV_STATUS vemiErodeGetSpecSize_L(ImageSize roiSize, ImageSize maskSize, int32_t* pSpecSize) {
    if (Status status = checkQuery(roiSize, maskSize, pSpecSize)) return status;
    return store(specSizeL(roiSize, maskSize), pSpecSize);
}

VEMCV_STATUS vemiErodeGetBufferSize_L(ImageSize roiSize, ImageSize maskSize, DataTypeCode dataType, int32_t numChannels,
                                      int32_t* pBufferSize) {
    if (Status status = firstOf({checkQuery(roiSize, maskSize, pBufferSize), supported(dataType, numChannels)})) {
        return status;
    }
    return store(bufferSizeL(roiSize, maskSize, dataType, numChannels), pBufferSize);
}

VEMCV_STATUS vemiErodeInit_L(ImageSize roiSize, const uint8_t* pMask, ImageSize maskSize, ErodeDilateSpecL* pSpec) {
    if (Status status = checkInit(specSizeL(roiSize, maskSize), roiSize, maskSize, pMask, pSpec)) return status;
    build(roiSize.width, pMask, maskSize, pSpec);
    return StatusOk;
}

// The record has nothing that depends on the operation, so dilation shares the sizes and the
// initialiser of erosion.
VEMCV_STATUS vemiDilateGetSpecSize_L(ImageSize roiSize, ImageSize maskSize, int32_t* pSpecSize) {
    return vemiErodeGetSpecSize_L(roiSize, maskSize, pSpecSize);
}

VEMCV_STATUS vemiDilateGetBufferSize_L(ImageSize roiSize, ImageSize maskSize, DataTypeCode dataType,
                                       int32_t numChannels, int32_t* pBufferSize) {
    return vemiErodeGetBufferSize_L(roiSize, maskSize, dataType, numChannels, pBufferSize);
}

VEMCV_STATUS vemiDilateInit_L(ImageSize roiSize, const uint8_t* pMask, ImageSize maskSize, ErodeDilateSpecL* pSpec) {
    return vemiErodeInit_L(roiSize, pMask, maskSize, pSpec);
}

VEMCV_STATUS vemiMorphGetSpecSize_L(ImageSize roiSize, ImageSize maskSize, DataTypeCode dataType, int32_t numChannels,
                                    int32_t* pSpecSize) {
    if (Status status = firstOf({checkQuery(roiSize, maskSize, pSpecSize), supported(dataType, numChannels)})) {
        return status;
    }
    // Reserves for a region widened by two masks, more than vemiMorphInit_L uses to place the
    // records.
    return store(twoPassSpecSize(specSizeL(enlarged(roiSize, maskSize, 2), padded(maskSize)), maskSize), pSpecSize);
}

VEMCV_STATUS vemiMorphGetBufferSize_L(ImageSize roiSize, ImageSize maskSize, DataTypeCode dataType, int32_t numChannels,
                                      int32_t* pBufferSize) {
    if (Status status = firstOf({checkQuery(roiSize, maskSize, pBufferSize), supported(dataType, numChannels)})) {
        return status;
    }
    Size passBufferSize = 0;
    // All three regions have to be tried, as the largest need not take the most. With one byte per
    // pixel, a region of 5 x 1000 and a 5 x 5 mask, the unwidened region needs its whole bordered
    // image, 9 * 1004 = 9036 bytes, but the widened ones only columns, 1008 * 6 = 6048 and 1012 *
    // 6 = 6072.
    for (int masks = 0; masks <= 2; ++masks) {
        const Extent roi = enlarged(roiSize, maskSize, masks);
        passBufferSize = std::max(passBufferSize, bufferSizeL(roi, maskSize, dataType, numChannels));
    }
    const Extent temp = enlarged(roiSize, maskSize, 2);
    return store(2 * passBufferSize + tempImageSize(temp, elementSize(dataType) * numChannels), pBufferSize);
}

VEMCV_STATUS vemiMorphInit_L(ImageSize roiSize, const uint8_t* pMask, ImageSize maskSize, DataTypeCode dataType,
                             int32_t numChannels, MorphSpecL* pSpec) {
    const ImageSize odd = padded(maskSize);
    const Extent roi = enlarged(roiSize, maskSize, 1);
    // The same sum as in vemiMorphGetSpecSize_L, so a mask that is too large for the query is
    // refused here too.
    const Size reserved = twoPassSpecSize(specSizeL(enlarged(roiSize, maskSize, 2), odd), maskSize);
    if (Status status = firstOf({nonNull(pMask, pSpec), positive(roiSize), positive(maskSize),
                                 supported(dataType, numChannels), failIf(!fits(reserved), StatusSizeAboveLimit)})) {
        return status;
    }
    // The second record follows at the distance for one mask's reach, and the working copy of the
    // mask comes behind both.
    uint8_t* const mask = layOut(pSpec, specSizeL(roi, odd));
    copyPadded(pMask, maskSize, false, mask);
    build(roi.width, mask, odd, static_cast<ErodeDilateSpecL*>(pSpec->mask));
    // The first build has already copied the mask, so it can be turned in place for the second.
    // Its padding turns with it.
    std::reverse(mask, mask + odd.width * odd.height);
    build(roi.width, mask, odd, static_cast<ErodeDilateSpecL*>(pSpec->rotated));
    return StatusOk;
}

// Both settings are replaced on each call: leaving out a flag switches it off again.
VEMCV_STATUS vemiMorphSetMode(MorphMode mode, void* pSpec) {
    constexpr int known = MorphModeSameMask | MorphModeKeepNegative;
    if (Status status = firstOf({nonNull(pSpec), failIf((mode & ~known) != 0, StatusUnsupportedMode)})) return status;
    auto* const spec = static_cast<TwoPassSpec*>(pSpec);
    // Picks between pointers that initialising has set, so the record must be filled before.
    spec->secondPass = mode & MorphModeSameMask ? spec->mask : spec->rotated;
    spec->keepNegative = (mode & MorphModeKeepNegative) != 0;
    return StatusOk;
}

VEMCV_STATUS vemiMorphSetMode_L(MorphMode mode, void* pSpec) { return vemiMorphSetMode(mode, pSpec); }
