// Morphology of bit-packed images. Bit 0 of a byte is the first of its eight pixels.
#include <emmintrin.h>

#include <utility>

#include "image/border.h"
#include "morphology/border.h"
#include "morphology/records.h"

namespace {

template <class Byte>
struct BitImage : Image<Byte> {
    int offset;  // of the first pixel in its byte

    BitImage moved(int x, int y) const {
        const int bit = offset + x;
        return {{this->row(y) + (bit >> 3), this->step}, bit & 7};
    }
    operator BitImage<const Byte>() const { return {{this->data, this->step}, offset}; }
};

struct Mask {
    const uint8_t* elements;  // from the first column and row that have one set, up to the last
    int pitch;
    ImageSize size;
    ImagePoint first;              // relative to the anchor
    int left, right, top, bottom;  // how far it reaches from the anchor
    bool full;

    explicit Mask(const MorphologyBorderSpec1u& spec) {
        int minX = spec.maskWidth, maxX = 0, minY = 0, maxY = 0, count = 0;
        for (int y = 0; y < spec.maskHeight; ++y) {
            for (int x = 0; x < spec.maskWidth; ++x) {
                if (!spec.mask[y * spec.maskWidth + x]) continue;
                if (count++ == 0) minY = y;
                minX = std::min(minX, x);
                maxX = std::max(maxX, x);
                maxY = y;
            }
        }
        elements = spec.mask + minY * spec.maskWidth + minX;
        if (count == 0) {  // the anchor alone copies the source
            static constexpr uint8_t anchorAlone = 1;
            elements = &anchorAlone;
            minX = maxX = spec.anchorX;
            minY = maxY = spec.anchorY;
            count = 1;
        }
        pitch = spec.maskWidth;
        size = {maxX - minX + 1, maxY - minY + 1};
        first = {minX - spec.anchorX, minY - spec.anchorY};
        left = std::max(0, -first.x);
        right = std::max(0, maxX - spec.anchorX);
        top = std::max(0, -first.y);
        bottom = std::max(0, maxY - spec.anchorY);
        full = count == size.width * size.height;
    }
};

__m128i load(const uint8_t* bytes) { return _mm_loadu_si128(reinterpret_cast<const __m128i*>(bytes)); }
void store(uint8_t* bytes, __m128i pixels) { _mm_storeu_si128(reinterpret_cast<__m128i*>(bytes), pixels); }

// The pixels that begin at a bit. Reads one byte more.
__m128i load(const uint8_t* row, int bit) {
    return _mm_or_si128(_mm_srl_epi32(load(row + bit / 8), _mm_cvtsi32_si128(bit % 8)),
                        _mm_sll_epi32(load(row + bit / 8 + 1), _mm_cvtsi32_si128(8 - bit % 8)));
}

constexpr int block = 32, overrun = block + 1;  // the kernels touch up to so many bytes behind a row

template <bool erode>
__m128i join(__m128i a, __m128i b) {
    return erode ? a & b : a | b;
}

// Every pixel is joined with the count - 1 pixels after it.
template <bool erode>
void widen(uint8_t* row, int bytes, int count) {
    for (int reached = 1; reached < count;) {
        const int step = std::min(reached, count - reached);
        for (int i = 0; i < bytes; i += 16) store(row + i, join<erode>(load(row + i), load(row + i, step)));
        reached += step;
    }
}

// Joins the pixels under the mask. Its first element lies on `bit` of `rows` for the first pixel of `dst`.
template <bool erode>
void fold(const uint8_t* rows, int stride, int bit, const Mask& mask, int columns, int bytes, uint8_t* dst) {
    for (int i = 0; i < bytes; i += block, rows += block) {
        __m128i low = _mm_set1_epi8(erode ? -1 : 0), high = low;
        for (int y = 0; y < mask.size.height; ++y) {
            for (int x = 0; x < columns; ++x) {
                if (!mask.elements[y * mask.pitch + x]) continue;
                low = join<erode>(low, load(rows + y * stride, bit + x));
                high = join<erode>(high, load(rows + y * stride + 16, bit + x));
            }
        }
        store(dst + i, low);
        store(dst + i + 16, high);
    }
}

// Sets the bits from .. to-1 of a byte to those of `bits`.
void blend(uint8_t& byte, int bits, int from, int to) { byte ^= (byte ^ bits) & (0xFF << from) & (0xFF >> (8 - to)); }

void fill(uint8_t* row, int from, int to, bool value) {
    for (int next; from < to; from = next) {
        next = std::min(to, (from | 7) + 1);
        blend(row[from / 8], value ? 0xFF : 0, from % 8, (next - 1) % 8 + 1);
    }
}

// The result keeps the pixels that only one of the two images has: `other` or what the mask made.
struct Difference {
    BitImage<const uint8_t> other;
    bool ofOther;
};

// The work buffer: a row of results, one of the other image, and a band of bordered rows.
struct Layout {
    int origin;  // bit of the first pixel in its bordered row, in a source without offset
    int stride, band;
    uint8_t *results, *other, *rows;
    uint8_t* end;

    Layout(int width, const Mask& mask, uint8_t* buffer)
        : origin((mask.left + 14) & ~7),  // a result may lie up to 7 bits later in its byte than the source
          stride((origin + 7 + width + mask.right) / 8 + 1),
          band(6 * mask.size.height),
          results(buffer),
          other(results + width / 8 + 2 + block),
          rows(other + width / 8 + 3 + overrun),
          end(rows + (band + mask.top + mask.bottom) * stride + overrun + mask.size.width / 8) {}
};

template <bool erode>
void walk(BitImage<const uint8_t> src, BitImage<uint8_t> dst, ImageSize size, const Mask& mask, BorderType border,
          const uint8_t* pValue, uint8_t* buffer, const Difference* difference = nullptr) {
    const Axis x = rowAxis(size.width, mask.left, mask.right, border);
    const Axis y = columnAxis(size.height, mask.top, mask.bottom, border);
    const bool value = x.kind == BorderConstant ? *pValue != 0 : erode;
    const Layout work(size.width, mask, buffer);
    const int origin = work.origin + src.offset, end = origin + size.width + mask.right;

    const auto layRow = [&](int source, uint8_t* row) {
        if (source == Axis::none) return fill(row, 0, end, value);
        const int from = (src.offset + x.begin) >> 3, to = (src.offset + x.end + 7) >> 3;
        std::memcpy(row + work.origin / 8 + from, src.row(source) + from, to - from);
        const auto edge = [&](int bit) { return x.kind == BorderReplicate ? row[bit / 8] >> bit % 8 & 1 : value; };
        fill(row, origin - mask.left, origin + x.begin, edge(origin + x.begin));
        fill(row, origin + x.end, end, edge(origin + x.end - 1));
    };

    const int bytes = (dst.offset + size.width + 7) / 8, lastBits = (dst.offset + size.width - 1) % 8 + 1;
    uint8_t* const results = work.results;
    const auto subtract = [&](int i) {
        const BitImage<const uint8_t>& other = difference->other;
        std::memcpy(work.other + 1, other.row(i), (other.offset + size.width + 7) / 8);
        for (int k = 0; k < bytes; k += 16) {
            const __m128i made = load(results + k), given = load(work.other + k, 8 + other.offset - dst.offset);
            store(results + k, difference->ofOther ? given & ~made : made & ~given);
        }
    };

    for (int begin = 0; begin < size.height; begin += work.band) {
        const int count = std::min(work.band, size.height - begin);
        for (int i = 0; i < mask.top + count + mask.bottom; ++i) {
            uint8_t* const row = work.rows + i * work.stride;
            layRow(y(begin - mask.top + i), row);
            if (mask.full) widen<erode>(row, work.stride, mask.size.width);
        }
        for (int i = 0; i < count; ++i) {
            uint8_t* const row = dst.row(begin + i);
            fold<erode>(work.rows + (i + mask.top + mask.first.y) * work.stride, work.stride,
                        origin + mask.first.x - dst.offset, mask, mask.full ? 1 : mask.size.width, bytes, results);
            if (difference) subtract(begin + i);
            blend(results[0], row[0], 0, dst.offset);
            blend(results[bytes - 1], row[bytes - 1], lastBits, 8);
            std::memcpy(row, results, bytes);
        }
    }
}

// What the exports take, but for the specification. `value` is a pointer in both generations here.
struct Arguments {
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
    Status checkSteps() const { return holdRow<uint8_t>((int64_t{size.width} + 7) / 8, srcStep, dstStep); }
    Status checkBorder() const {
        return firstOf({failIf(border < 0 || border > 0xFFF, StatusBadBorder),
                        acceptBorder(border, {BorderReplicate, BorderNeutral, BorderConstant})});
    }
    Status checkInPlace() const { return failIf(src == dst, StatusInPlaceNotSupported); }
    Status checkValue() const { return failIf((border & 0xF) == BorderConstant && !value, StatusNullPointer); }
    Status checkLimit() const {
        return failIf(size.width == INT32_MAX || size.height == INT32_MAX, StatusSizeAboveLimit);
    }
    // Against the region initialised for, which two passes enlarge by the mask.
    Status checkRegion(const MorphologyBorderSpec1u& spec, bool enlarged) const {
        return failIf(size.width > spec.roiWidth - (enlarged ? spec.maskWidth - 1 : 0), StatusBadSize);
    }
};

const MorphologyBorderSpec1u& bitPacked(const MorphologyBorderSpec1u* spec) { return *spec; }
const MorphologyBorderSpec1u& bitPacked(const ErodeDilateSpecL* spec) { return *spec->bitPacked; }

template <bool erode>
Status flat(const Arguments& call, const auto* pSpec) {
    if (Status status = firstOf({call.checkPointers(pSpec), call.checkOffsets(), positive(call.size), call.checkSteps(),
                                 call.checkBorder(), erode ? call.checkValue() : StatusOk, call.checkInPlace(),
                                 call.checkValue()})) {
        return status;
    }
    const MorphologyBorderSpec1u& spec = bitPacked(pSpec);
    if (Status status = call.checkRegion(spec, false)) return status;
    walk<erode>(call.source(), call.destination(), call.size, Mask(spec), call.border & 0xFF, call.value, call.buffer);
    return StatusOk;
}

uint8_t* endOfWork(int width, const Mask& first, const Mask& second, uint8_t* buffer) {
    return std::max(Layout(width, first, buffer).end, Layout(width, second, buffer).end);
}

// A hat is the difference between the source and its opening or closing.
template <bool opening, bool hat>
void openOrClose(const Arguments& call, const Mask& first, const Mask& second, const TwoPassBorder& border) {
    // Where the second pass reads pixels beside the region, the first one makes them: its region is that much larger.
    const int left = border.inMemory & BorderInMemoryLeft ? second.left : 0;
    const int right = border.inMemory & BorderInMemoryRight ? second.right : 0;
    const int top = border.inMemory & BorderInMemoryTop ? second.top : 0;
    const int bottom = border.inMemory & BorderInMemoryBottom ? second.bottom : 0;
    const ImageSize size = {left + call.size.width + right, top + call.size.height + bottom};
    const BorderType code = border.kind | border.inMemory;

    const BitImage<uint8_t> temp = {{endOfWork(size.width, first, second, call.buffer), (size.width + 7) / 8}, 0};
    walk<opening>(call.source().moved(-left, -top), temp, size, first, code | border.firstPassOnly, call.value,
                  call.buffer);
    const Difference difference = {call.source(), opening};
    walk<!opening>(temp.moved(left, top), call.destination(), call.size, second, code, call.value, call.buffer,
                   hat ? &difference : nullptr);
}

void gradient(const Arguments& call, const Mask& dilation, const Mask& erosion) {
    const BorderType border = call.border & 0xFF;
    const BitImage<uint8_t> eroded = {
        {endOfWork(call.size.width, dilation, erosion, call.buffer), (call.size.width + 7) / 8}, 0};
    walk<true>(call.source(), eroded, call.size, erosion, border, call.value, call.buffer);
    const Difference difference = {eroded, false};
    walk<false>(call.source(), call.destination(), call.size, dilation, border, call.value, call.buffer, &difference);
}

// The classic generation.

const MorphologyBorderSpec1u& specOf(const void* pass) { return *static_cast<const MorphologyBorderSpec1u*>(pass); }

template <bool opening, bool hat>
Status openOrClose(const Arguments& call, const MorphAdvSpec* pSpec) {
    if (Status status = firstOf({call.checkPointers(pSpec), opening ? call.checkOffsets() : StatusOk,
                                 positive(call.size), call.checkSteps(), call.checkOffsets(), call.checkBorder()})) {
        return status;
    }
    const MorphologyBorderSpec1u& mask = specOf(pSpec->mask);
    if (Status status = call.checkRegion(mask, true)) return status;
    TwoPassBorder border(call.border);
    border.firstPassOnly = std::exchange(border.inMemory, 0);
    openOrClose<opening, hat>(call, Mask(mask), Mask(specOf(pSpec->secondPass)), border);
    return StatusOk;
}

Status gradient(const Arguments& call, const MorphAdvSpec* pSpec) {
    if (Status status = firstOf({call.checkPointers(pSpec), call.checkOffsets(), positive(call.size), call.checkSteps(),
                                 failIf(call.border > 0xFF || (call.border & 0xF) == BorderNeutral, StatusBadBorder),
                                 call.checkBorder(), call.checkInPlace()})) {
        return status;
    }
    const MorphologyBorderSpec1u& mask = specOf(pSpec->mask);
    if (Status status = call.checkRegion(mask, true)) return status;
    gradient(call, Mask(mask), Mask(mask));
    return StatusOk;
}

// The _L generation.

const MorphologyBorderSpec1u& specOfL(const void* pass) {
    return *static_cast<const ErodeDilateSpecL*>(pass)->bitPacked;
}

template <bool opening, bool hat>
Status openOrClose(const Arguments& call, const MorphSpecL* pSpec) {
    const TwoPassBorder border(call.border);
    if (Status status = firstOf({hat ? call.checkLimit() : StatusOk, call.checkPointers(pSpec), call.checkValue(),
                                 positive(call.size), call.checkSteps(), border.status, call.checkLimit()})) {
        return status;
    }
    const MorphologyBorderSpec1u &mask = specOfL(pSpec->mask), &second = specOfL(pSpec->secondPass);
    const int64_t left = border.inMemory & BorderInMemoryLeft ? second.anchorX : 0;
    const int64_t right = border.inMemory & BorderInMemoryRight ? second.maskWidth - second.anchorX - 1 : 0;
    if (Status status = firstOf({failIf(call.srcOffset < 0, StatusBadSize),
                                 holdRow<uint8_t>((left + call.size.width + right + 7) / 8, call.srcStep),
                                 failIf(border.kind == BorderMirror, StatusBadBorder), call.checkOffsets(),
                                 call.checkRegion(mask, true)})) {
        return status;
    }
    openOrClose<opening, hat>(call, Mask(mask), Mask(second), border);
    return StatusOk;
}

Status gradient(const Arguments& call, const MorphSpecL* pSpec) {
    if (Status status = firstOf({call.checkLimit(), call.checkPointers(pSpec), call.checkOffsets(), call.checkValue(),
                                 positive(call.size), call.checkSteps(), call.checkBorder(), call.checkInPlace()})) {
        return status;
    }
    const MorphologyBorderSpec1u& mask = specOfL(pSpec->mask);
    if (Status status = call.checkRegion(mask, true)) return status;
    gradient(call, Mask(mask), Mask(specOfL(pSpec->secondPass)));
    return StatusOk;
}

}  // namespace

#define EXPORT(name, Value, pValue, Spec, ...)                                                                        \
    VEMCV_STATUS name(const uint8_t* pSrc, int32_t srcStep, int32_t srcBitOffset, uint8_t* pDst, int32_t dstStep,     \
                      int32_t dstBitOffset, ImageSize roiSize, BorderType borderType, Value borderValue,              \
                      const Spec* pSpec, uint8_t* pBuffer) {                                                          \
        return __VA_ARGS__(                                                                                           \
            {pSrc, srcStep, srcBitOffset, pDst, dstStep, dstBitOffset, roiSize, borderType, pValue, pBuffer}, pSpec); \
    }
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
