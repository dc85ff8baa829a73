// Morphology of bit-packed images. Bit 0 of a byte is the first of its eight pixels.
#include <emmintrin.h>

#include <cstring>
#include <utility>

#include "image/border.h"
#include "morphology/border.h"
#include "morphology/mask.h"
#include "morphology/records.h"

namespace {

// A view that does not own its pixels. moved() keeps `offset` within 0 to 7, and the shifts and
// spare bits further down are laid out for that range.
template <class Byte>
struct BitImage : Image<Byte> {
    int offset;  // of the first pixel in its byte

    BitImage moved(int x, int y) const {
        // Shift and mask round down for negative positions too: offset 3 moved by -5 gives bit -2,
        // which is bit 6 of the byte before.
        const int bit = offset + x;
        return {{this->row(y) + (bit >> 3), this->step}, bit & 7};
    }
    operator BitImage<const Byte>() const { return {{this->data, this->step}, offset}; }
};

__m128i load(const uint8_t* bytes) { return _mm_loadu_si128(reinterpret_cast<const __m128i*>(bytes)); }
void store(uint8_t* bytes, __m128i pixels) { _mm_storeu_si128(reinterpret_cast<__m128i*>(bytes), pixels); }

// The pixels that begin at a bit. Reads one byte more.
__m128i load(const uint8_t* row, int bit) {
    // The shifts work on 32-bit lanes and would lose the bits that cross from one lane to the
    // next. The second load, one byte further on, brings those in; where both loads supply a bit
    // they agree, so the OR does no harm. `bit` must not be negative.
    return _mm_or_si128(_mm_srl_epi32(load(row + bit / 8), _mm_cvtsi32_si128(bit % 8)),
                        _mm_sll_epi32(load(row + bit / 8 + 1), _mm_cvtsi32_si128(8 - bit % 8)));
}

constexpr int block = 32, overrun = block + 1;  // the kernels touch up to so many bytes behind a row

template <bool erode>
__m128i join(__m128i a, __m128i b) {
    // The operators on __m128i are a compiler extension of GCC and Clang, not part of the
    // intrinsics.
    return erode ? a & b : a | b;
}

// Every pixel is joined with the count - 1 pixels after it.
template <bool erode>
void widen(uint8_t* row, int bytes, int count) {
    // Each pass joins the row with itself moved by `step`, so the reach grows by doubling: for a
    // count of 5 it goes 1, 2, 4, 5. The last step is cut short, and the overlap is harmless
    // because joining a pixel twice changes nothing.
    for (int reached = 1; reached < count;) {
        const int step = std::min(reached, count - reached);
        // Works in place because it goes upwards: both loads come before the store, and the bytes
        // ahead still hold the previous pass. The last store may run past `bytes`, into the
        // beginning of the next row, which walk lays only afterwards.
        for (int i = 0; i < bytes; i += 16) store(row + i, join<erode>(load(row + i), load(row + i, step)));
        reached += step;
    }
}

// Joins the pixels under the mask. Its first element lies on `bit` of `rows` for the first pixel of `dst`.
template <bool erode>
void fold(const uint8_t* rows, int stride, int bit, const FlatMask& mask, int bytes, uint8_t* dst) {
    // After widen, the pixel at the mask's first column already holds the join of the whole mask
    // row, so one load per row is enough.
    const int columns = mask.full ? 1 : mask.width();  // widened rows hold the others
    for (int i = 0; i < bytes; i += block, rows += block) {
        // Starts from the value that changes nothing in a join: all ones for AND, all zeros for
        // OR.
        __m128i low = _mm_set1_epi8(erode ? -1 : 0), high = low;
        for (int y = 0; y < mask.height(); ++y) {
            for (int x = 0; x < columns; ++x) {
                if (!mask.full && !mask.elements[y * mask.pitch + x]) continue;
                low = join<erode>(low, load(rows + y * stride, bit + x));
                high = join<erode>(high, load(rows + y * stride + 16, bit + x));
            }
        }
        // Whole blocks are written, up to 31 bytes beyond `bytes`. So `dst` has to be the results
        // row of the work buffer, not a row of the caller's image.
        store(dst + i, low);
        store(dst + i + 16, high);
    }
}

// Sets the bits from .. to-1 of a byte to those of `bits`.
void blend(uint8_t& byte, int bits, int from, int to) { byte ^= (byte ^ bits) & (0xFF << from) & (0xFF >> (8 - to)); }

void fill(uint8_t* row, int from, int to, bool value) {
    // One byte per turn. Bits 6 to 16 take three: 6 and 7 of byte 0, the whole of byte 1, then bit
    // 0 of byte 2. An empty range writes nothing.
    for (int next; from < to; from = next) {
        next = std::min(to, (from | 7) + 1);
        blend(row[from / 8], value ? 0xFF : 0, from % 8, (next - 1) % 8 + 1);
    }
}

// The result keeps the pixels that only one of the two images has: `other` or what the mask made.
struct Difference {
    BitImage<const uint8_t> other;
    // True gives other & ~made, false made & ~other.
    bool ofOther;
};

// The caller's work buffer. Its size is the one reported for the region initialised for, which may be narrower.
struct Work {
    uint8_t* buffer;
    int64_t size;
};

// How it is used: a row of results, one of the other image, and a band of bordered rows.
struct Layout {
    int origin;  // bit of the first pixel in its bordered row, in a source without offset
    int64_t stride, other, rows, band;

    // Members are initialised in the order of their declaration, and each later one uses earlier
    // ones, so that order must stay. `origin` is a multiple of 8 so that source bytes can be
    // copied unshifted: a left reach of 3 gives 16, and 16 - 3 - 7 still is not negative. The
    // stride leaves 7 bits for the source offset, and `band` is what remains after the rows that
    // the mask needs above and below.
    Layout(int64_t width, const FlatMask& mask, const Work& work)
        : origin((mask.left + 14) & ~7),  // a result may lie up to 7 bits later in its byte than the source
          stride((origin + 7 + width + mask.right) / 8 + 1),
          other(width / 8 + 2 + block),
          rows(other + width / 8 + 3 + overrun),
          band((work.size - rows - overrun - mask.width() / 8) / stride - mask.top - mask.bottom) {
        // A mask 3 rows high gives at most 18 result rows per band, for which 20 bordered rows are
        // laid.
        band = std::min<int64_t>(band, 6 * mask.height());
    }
};

// Has to pass before walk runs: walk advances by `band`, and with 0 its loop would never end.
Status checkWidth(int64_t width, const FlatMask& mask, const Work& work) {
    return failIf(Layout(width, mask, work).band < 1, StatusBadSize);
}

// Goes through the image band by band: lays the bordered source rows into the work buffer, folds
// them into one results row, subtracts if asked, and copies that row to the destination. Later
// bands read source rows again, so the source must not be overwritten by the results.
template <bool erode>
void walk(BitImage<const uint8_t> src, BitImage<uint8_t> dst, ImageSize size, const FlatMask& mask, BorderType border,
          const uint8_t* pValue, const Work& work, const Difference* difference = nullptr) {
    const Axis x = rowAxis(size.width, mask.left, mask.right, border);
    const Axis y = columnAxis(size.height, mask.top, mask.bottom, border);
    // Outside a constant border pValue is not read, and the value is the neutral one: 1 for
    // erosion, 0 for dilation.
    const bool value = x.kind == BorderConstant ? *pValue != 0 : erode;
    const Layout layout(size.width, mask, work);
    uint8_t *const results = work.buffer, *const otherRow = results + layout.other, *const rows = results + layout.rows;
    const int stride = layout.stride, band = layout.band;
    // The source offset is kept in the bordered row, so that bits need no shifting until fold.
    const int origin = layout.origin + src.offset, end = origin + size.width + mask.right;

    const auto layRow = [&](int source, uint8_t* row) {
        if (source == Axis::none) return fill(row, 0, end, value);
        // Only the bytes that hold real pixels are read. The first is rounded down, also for a
        // negative begin, and the last is rounded up.
        const int from = (src.offset + x.begin) >> 3, to = (src.offset + x.end + 7) >> 3;
        std::memcpy(row + layout.origin / 8 + from, src.row(source) + from, to - from);
        const auto edge = [&](int bit) { return x.kind == BorderReplicate ? row[bit / 8] >> bit % 8 & 1 : value; };
        // Overwrites the stray bits that came along with the copied bytes, so it has to follow the
        // memcpy. On a side in memory the range is empty.
        fill(row, origin - mask.left, origin + x.begin, edge(origin + x.begin));
        fill(row, origin + x.end, end, edge(origin + x.end - 1));
    };

    // With offset 3 and width 10 the row touches 2 bytes and the last one holds 5 pixels, bits 0
    // to 4.
    const int bytes = (dst.offset + size.width + 7) / 8, lastBits = (dst.offset + size.width - 1) % 8 + 1;
    const auto subtract = [&](int i) {
        const BitImage<const uint8_t>& other = difference->other;
        // The copy starts one byte in, so that the bit position 8 + other.offset - dst.offset
        // below is at least 1. It also keeps the wide loads from reading past the caller's row.
        std::memcpy(otherRow + 1, other.row(i), (other.offset + size.width + 7) / 8);
        for (int k = 0; k < bytes; k += 16) {
            const __m128i made = load(results + k), given = load(otherRow + k, 8 + other.offset - dst.offset);
            store(results + k, difference->ofOther ? given & ~made : made & ~given);
        }
    };

    for (int begin = 0; begin < size.height; begin += band) {
        const int count = std::min(band, size.height - begin);
        for (int i = 0; i < mask.top + count + mask.bottom; ++i) {
            uint8_t* const row = rows + i * stride;
            // Row i of the band is source row begin - top + i, which the axis maps back into the
            // image or to none. The last mask.top + mask.bottom rows of a band are laid again for
            // the next one.
            layRow(y(begin - mask.top + i), row);
            if (mask.full) widen<erode>(row, stride, mask.width());
        }
        for (int i = 0; i < count; ++i) {
            uint8_t* const row = dst.row(begin + i);
            // Taking off dst.offset puts the first pixel at the destination's own bit, so results
            // can be copied as bytes. With a left reach of 1, source offset 2 and destination
            // offset 5, the origin is 10 and the fold begins at bit 4.
            fold<erode>(rows + i * stride, stride, origin - mask.left - dst.offset, mask, bytes, results);
            // Reads its row of the other image before the copy below writes the destination row. A
            // hat whose source and destination rows coincide depends on this order.
            if (difference) subtract(begin + i);
            // Neighbouring pixels that share the first or last byte with the region are taken from
            // the destination, so the byte copy leaves them as they were.
            blend(results[0], row[0], 0, dst.offset);
            blend(results[bytes - 1], row[bytes - 1], lastBits, 8);
            std::memcpy(row, results, bytes);
        }
    }
}

// What the exports take, but for the specification. `value` is a pointer in both generations here.
struct Arguments {
    // EXPORT fills these members by position, so their order is tied to its brace list.
    const uint8_t* src;
    int32_t srcStep, srcOffset;
    uint8_t* dst;
    int32_t dstStep, dstOffset;
    ImageSize size;
    BorderType border;
    const uint8_t* value;
    uint8_t* buffer;

    BitImage<const uint8_t> source() const { return BitImage<const uint8_t>{{src, srcStep}, 0}.moved(srcOffset, 0); }
    BitImage<uint8_t> destination() const { return BitImage<uint8_t>{{dst, dstStep}, 0}.moved(dstOffset, 0); }

    Status checkPointers(const void* pSpec) const { return nonNull(src, dst, pSpec, buffer); }
    Status checkOffsets() const { return failIf(srcOffset < 0 || dstOffset < 0, StatusBadSize); }
    // Widened before 7 is added, since the sum would overflow an int near the largest width.
    Status checkSteps() const { return holdRow<uint8_t>((int64_t{size.width} + 7) / 8, srcStep, dstStep); }
    Status checkBorder() const {
        return firstOf({failIf(border < 0 || border > 0xFFF, StatusBadBorder),
                        acceptBorder(border, {BorderReplicate, BorderNeutral, BorderConstant})});
    }
    // Compares the starting addresses alone; different bit offsets do not make equal ones
    // acceptable.
    Status checkInPlace() const { return failIf(src == dst, StatusInPlaceNotSupported); }
    Status checkValue() const { return failIf((border & 0xF) == BorderConstant && !value, StatusNullPointer); }
    Status checkLimit() const {
        return failIf(size.width == INT32_MAX || size.height == INT32_MAX, StatusSizeAboveLimit);
    }
};

// This pair lets flat serve both generations. Both follow the pointer, so checkPointers comes
// first.
const MorphologyBorderSpec1u& bitPacked(const MorphologyBorderSpec1u* spec) { return *spec; }
const MorphologyBorderSpec1u& bitPacked(const ErodeDilateSpecL* spec) { return *spec->bitPacked; }

template <bool erode>
Status flat(const Arguments& call, const auto* pSpec) {
    // All checks in the list are evaluated, even after one fails, so none of them may read through
    // pSpec. Their order decides which status wins: erosion reports a missing value before an
    // in-place call, dilation after it.
    if (Status status = firstOf({call.checkPointers(pSpec), call.checkOffsets(), positive(call.size), call.checkSteps(),
                                 call.checkBorder(), erode ? call.checkValue() : StatusOk, call.checkInPlace(),
                                 call.checkValue()})) {
        return status;
    }
    const MorphologyBorderSpec1u& spec = bitPacked(pSpec);
    const FlatMask mask(spec);
    // The caller passes no buffer size, so it is computed again from the width in the
    // specification. A wider call is accepted as long as checkWidth still finds room for one band.
    const int64_t workSize = bitPackedBufferSize(spec.roiWidth, {spec.maskWidth, spec.maskHeight});
    const Work work = {call.buffer, workSize};
    if (Status status = checkWidth(call.size.width, mask, work)) return status;
    // checkBorder lets bits 8 to 11 through, and the mask drops them here.
    walk<erode>(call.source(), call.destination(), call.size, mask, call.border & 0xFF, call.value, work);
    return StatusOk;
}

// The image between two passes lies at the beginning of the work buffer. The passes share the rest.
struct Between {
    int64_t step, size;
    BitImage<uint8_t> image;
    Work rest;
    Status status;

    // `rest` needs `size`, and `status` needs `rest`, so the declaration order matters. An image
    // of 100 by 50 takes 13 * 50 = 650 bytes. If it does not fit, the rest gets a negative size,
    // no band fits and the status is StatusBadSize; it must be checked before `image` is used.
    Between(int64_t width, int64_t height, const FlatMask& first, const FlatMask& second, const Work& work)
        : step((width + 7) / 8),
          size(step * height),
          image{{work.buffer, static_cast<ptrdiff_t>(step)}, 0},
          rest{work.buffer + size, work.size - size},
          status(firstOf({checkWidth(width, first, rest), checkWidth(width, second, rest)})) {}
};

// A hat is the difference between the source and its opening or closing.
template <bool opening, bool hat>
Status openOrClose(const Arguments& call, const FlatMask& first, const FlatMask& second, const TwoPassBorder& border,
                   int64_t workSize) {
    // Where the second pass reads pixels beside the region, the first one makes them: its region is that much larger.
    const int left = border.inMemory & BorderInMemoryLeft ? second.left : 0;
    const int right = border.inMemory & BorderInMemoryRight ? second.right : 0;
    const int top = border.inMemory & BorderInMemoryTop ? second.top : 0;
    const int bottom = border.inMemory & BorderInMemoryBottom ? second.bottom : 0;
    // With 64 columns, a second mask reaching 1 to each side and both sides in memory, the first
    // pass makes 66 columns.
    const int64_t width = int64_t{left} + call.size.width + right, height = int64_t{top} + call.size.height + bottom;
    const Between between(width, height, first, second, {call.buffer, workSize});
    if (between.status) return between.status;

    const ImageSize size = {static_cast<int>(width), static_cast<int>(height)};
    const BorderType code = border.kind | border.inMemory;
    // Starting at -left, -top lines the enlarged region up with the source. Only this pass gets
    // the firstPassOnly flags; on those sides the region is not enlarged and the second pass
    // applies its border.
    walk<opening>(call.source().moved(-left, -top), between.image, size, first, code | border.firstPassOnly, call.value,
                  between.rest);
    // An opening lies on the subtracting side, source & ~opening; a closing on the other, closing
    // & ~source.
    const Difference difference = {call.source(), opening};
    // The view moved by left, top has the second pass's neighbours in memory around it, which is
    // what the flags in `code` promise.
    walk<!opening>(between.image.moved(left, top), call.destination(), call.size, second, code, call.value,
                   between.rest, hat ? &difference : nullptr);
    return StatusOk;
}

// Erodes into the image between, then dilates the source and removes the eroded pixels row by row.
// The source is read in both passes, so the callers refuse to work in place.
Status gradient(const Arguments& call, const FlatMask& dilation, const FlatMask& erosion, int64_t workSize) {
    const Between between(call.size.width, call.size.height, dilation, erosion, {call.buffer, workSize});
    if (between.status) return between.status;
    const Work& work = between.rest;
    const BorderType border = call.border & 0xFF;
    walk<true>(call.source(), between.image, call.size, erosion, border, call.value, work);
    const Difference difference = {between.image, false};
    walk<false>(call.source(), call.destination(), call.size, dilation, border, call.value, work, &difference);
    return StatusOk;
}

// The classic generation.

FlatMask maskOf(const void* pass) { return FlatMask(*static_cast<const MorphologyBorderSpec1u*>(pass)); }

// The 64-bit factor keeps the doubled size from overflowing.
int64_t workSizeOf(const MorphAdvSpec* pSpec) { return int64_t{2} * pSpec->passBufferSize + pSpec->tempAreaSize; }

template <bool opening, bool hat>
Status openOrClose(const Arguments& call, const MorphAdvSpec* pSpec) {
    // An opening reports a negative offset before a bad step, a closing after it.
    if (Status status = firstOf({call.checkPointers(pSpec), opening ? call.checkOffsets() : StatusOk,
                                 positive(call.size), call.checkSteps(), call.checkOffsets(), call.checkBorder()})) {
        return status;
    }
    TwoPassBorder border(call.border);
    // Here in-memory flags count for the first pass alone. Clearing inMemory keeps the region at
    // its own size and makes the second pass use the border kind on all sides; code 240 has become
    // neutral by then. Whatever bits 8 to 11 held is replaced.
    border.firstPassOnly = std::exchange(border.inMemory, 0);
    return openOrClose<opening, hat>(call, maskOf(pSpec->mask), maskOf(pSpec->secondPass), border, workSizeOf(pSpec));
}

Status gradient(const Arguments& call, const MorphAdvSpec* pSpec) {
    // Stricter than erosion and dilation, which take the neutral border and bits 8 to 11.
    if (Status status = firstOf({call.checkPointers(pSpec), call.checkOffsets(), positive(call.size), call.checkSteps(),
                                 failIf(call.border > 0xFF || (call.border & 0xF) == BorderNeutral, StatusBadBorder),
                                 call.checkBorder(), call.checkInPlace()})) {
        return status;
    }
    return gradient(call, maskOf(pSpec->mask), maskOf(pSpec->mask), workSizeOf(pSpec));
}

// The _L generation.

const MorphologyBorderSpec1u& specOfL(const void* pass) {
    return *static_cast<const ErodeDilateSpecL*>(pass)->bitPacked;
}

// At least so much was reported. The mask may have been smaller by a column and a row before it got its odd size.
int64_t workSizeOf(const MorphSpecL* pSpec, int height) {
    const MorphologyBorderSpec1u& spec = specOfL(pSpec->mask);
    const ImageSize mask = {std::max(1, spec.maskWidth - 1), std::max(1, spec.maskHeight - 1)};
    // 1.0 makes the sum and product double, so large sizes do not overflow an int. Height 50, a
    // mask 3 rows high and width 100 add 52 * 100 = 5200. The height is that of the call.
    return 2 * bitPackedBufferSize(spec.roiWidth, mask) + (height + spec.maskHeight - 1.0) * spec.roiWidth;
}

template <bool opening, bool hat>
Status openOrClose(const Arguments& call, const MorphSpecL* pSpec) {
    const TwoPassBorder border(call.border);
    // Hats report a size at the limit before null pointers, plain opening and closing only after
    // the other checks.
    if (Status status = firstOf({hat ? call.checkLimit() : StatusOk, call.checkPointers(pSpec), call.checkValue(),
                                 positive(call.size), call.checkSteps(), border.status, call.checkLimit()})) {
        return status;
    }
    const MorphologyBorderSpec1u& second = specOfL(pSpec->secondPass);
    // The source row must also hold what the second pass's mask reaches in memory. For 96 pixels
    // and a mask 5 wide with its anchor at 2, both sides make that 100 pixels, or 13 bytes instead
    // of 12. This reads the specification, so it waits for the first group of checks.
    const int64_t left = border.inMemory & BorderInMemoryLeft ? second.anchorX : 0;
    const int64_t right = border.inMemory & BorderInMemoryRight ? second.maskWidth - second.anchorX - 1 : 0;
    if (Status status = firstOf({failIf(call.srcOffset < 0, StatusBadSize),
                                 holdRow<uint8_t>((left + call.size.width + right + 7) / 8, call.srcStep),
                                 failIf(border.kind == BorderMirror, StatusBadBorder), call.checkOffsets()})) {
        return status;
    }
    return openOrClose<opening, hat>(call, FlatMask(specOfL(pSpec->mask)), FlatMask(second), border,
                                     workSizeOf(pSpec, call.size.height));
}

Status gradient(const Arguments& call, const MorphSpecL* pSpec) {
    if (Status status = firstOf({call.checkLimit(), call.checkPointers(pSpec), call.checkOffsets(), call.checkValue(),
                                 positive(call.size), call.checkSteps(), call.checkBorder(), call.checkInPlace()})) {
        return status;
    }
    // Dilation takes the first mask and erosion the second; the classic form above gives one mask
    // to both.
    return gradient(call, FlatMask(specOfL(pSpec->mask)), FlatMask(specOfL(pSpec->secondPass)),
                    workSizeOf(pSpec, call.size.height));
}

}  // namespace

// The braces become an Arguments, and the type of pSpec selects the overload for the generation.
// The variadic tail lets a name such as openOrClose<true, false> keep its comma.
#define EXPORT(name, Value, pValue, Spec, ...)                                                                        \
    VEMCV_STATUS name(const uint8_t* pSrc, int32_t srcStep, int32_t srcBitOffset, uint8_t* pDst, int32_t dstStep,     \
                      int32_t dstBitOffset, ImageSize roiSize, BorderType borderType, Value borderValue,              \
                      const Spec* pSpec, uint8_t* pBuffer) {                                                          \
        return __VA_ARGS__(                                                                                           \
            {pSrc, srcStep, srcBitOffset, pDst, dstStep, dstBitOffset, roiSize, borderType, pValue, pBuffer}, pSpec); \
    }
// The classic form takes the value itself and passes the address of its parameter, so checkValue
// cannot fail there. The _L form passes the caller's pointer, which may be null.
#define EXPORT_BOTH(name, ClassicSpec, Spec, ...)                                      \
    EXPORT(vemi##name##Border_1u_C1R, uint8_t, &borderValue, ClassicSpec, __VA_ARGS__) \
    EXPORT(vemi##name##_1u_C1R_L, const uint8_t*, borderValue, Spec, __VA_ARGS__)

EXPORT_BOTH(Erode, MorphologyBorderSpec1u, ErodeDilateSpecL, flat<true>)
EXPORT_BOTH(Dilate, MorphologyBorderSpec1u, ErodeDilateSpecL, flat<false>)
EXPORT_BOTH(MorphOpen, MorphAdvSpec, MorphSpecL, openOrClose<true, false>)
EXPORT_BOTH(MorphClose, MorphAdvSpec, MorphSpecL, openOrClose<false, false>)
EXPORT_BOTH(MorphTophat, MorphAdvSpec, MorphSpecL, openOrClose<true, true>)
EXPORT_BOTH(MorphBlackhat, MorphAdvSpec, MorphSpecL, openOrClose<false, true>)
EXPORT_BOTH(MorphGradient, MorphAdvSpec, MorphSpecL, gradient)
