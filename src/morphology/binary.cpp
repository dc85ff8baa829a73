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
    Status checkBorder(std::initializer_list<int> kinds, int limit = 0xFFF) const {
        return firstOf({failIf(border < 0 || border > limit, StatusBadBorder), acceptBorder(border, kinds)});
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
                                 call.checkBorder({BorderReplicate, BorderNeutral, BorderConstant}),
                                 erode ? call.checkValue() : StatusOk, call.checkInPlace(), call.checkValue()})) {
        return status;
    }
    const MorphologyBorderSpec1u& spec = bitPacked(pSpec);
    if (Status status = call.checkRegion(spec, false)) return status;
    walk<erode>(call.source(), call.destination(), call.size, Mask(spec), call.border & 0xFF, call.value, call.buffer);
    return StatusOk;
}

enum Operation { Open, Close, TopHat, BlackHat, Gradient };

// The second pass reads real pixels only from the temporary image, so on the sides that are in memory for both passes
// the first one makes as many more as the second mask reaches.
template <Operation operation>
Status compose(const Arguments& call, const MorphologyBorderSpec1u& maskSpec, const MorphologyBorderSpec1u& secondSpec,
               TwoPassBorder border) {
    const Mask first(maskSpec), second(secondSpec);
    const bool enlarge = operation != Gradient;
    const int left = enlarge && border.inMemory & BorderInMemoryLeft ? second.left : 0;
    const int right = enlarge && border.inMemory & BorderInMemoryRight ? second.right : 0;
    const int top = enlarge && border.inMemory & BorderInMemoryTop ? second.top : 0;
    const int bottom = enlarge && border.inMemory & BorderInMemoryBottom ? second.bottom : 0;
    const ImageSize size = {left + call.size.width + right, top + call.size.height + bottom};

    uint8_t* const data =
        std::max(Layout(size.width, first, call.buffer).end, Layout(size.width, second, call.buffer).end);
    const BitImage<uint8_t> temp = {{data, (size.width + 7) / 8}, 0};
    const BitImage<const uint8_t> made = {{data, temp.step}, 0};
    const BorderType both = border.kind | border.inMemory;
    if (operation == Gradient) {
        const Difference dilatedOnly = {made, false};
        walk<true>(call.source(), temp, size, second, both, call.value, call.buffer);
        walk<false>(call.source(), call.destination(), size, first, both, call.value, call.buffer, &dilatedOnly);
    } else {
        constexpr bool opening = operation == Open || operation == TopHat;
        const Difference hat = {call.source(), opening};
        walk<opening>(call.source().moved(-left, -top), temp, size, first, both | border.firstPassOnly, call.value,
                      call.buffer);
        walk<!opening>(made.moved(left, top), call.destination(), call.size, second, both, call.value, call.buffer,
                       operation == TopHat || operation == BlackHat ? &hat : nullptr);
    }
    return StatusOk;
}

template <Operation operation>
Status composed(const Arguments& call, const MorphAdvSpec* pSpec) {
    constexpr bool offsetsLast = operation == Close || operation == BlackHat;
    const Status offsets = call.checkOffsets();
    if (Status status =
            firstOf({call.checkPointers(pSpec), offsetsLast ? StatusOk : offsets, positive(call.size),
                     call.checkSteps(), offsets,
                     operation == Gradient ? call.checkBorder({BorderReplicate, BorderConstant}, 0xFF)
                                           : call.checkBorder({BorderReplicate, BorderNeutral, BorderConstant}),
                     operation == Gradient ? call.checkInPlace() : StatusOk})) {
        return status;
    }
    const auto& mask = *static_cast<const MorphologyBorderSpec1u*>(pSpec->mask);
    const auto& second = *static_cast<const MorphologyBorderSpec1u*>(pSpec->secondPass);
    if (Status status = call.checkRegion(mask, true)) return status;
    TwoPassBorder border(call.border);
    if (operation != Gradient) border.firstPassOnly = std::exchange(border.inMemory, 0);
    return compose<operation>(call, mask, operation == Gradient ? mask : second, border);
}

template <Operation operation>
Status composed(const Arguments& call, const MorphSpecL* pSpec) {
    constexpr bool limitFirst = operation != Open && operation != Close;
    const TwoPassBorder border(call.border);
    if (Status status = firstOf(
            {limitFirst ? call.checkLimit() : StatusOk, call.checkPointers(pSpec),
             operation == Gradient ? call.checkOffsets() : StatusOk, call.checkValue(), positive(call.size),
             call.checkSteps(),
             operation == Gradient ? call.checkBorder({BorderReplicate, BorderNeutral, BorderConstant}) : border.status,
             operation == Gradient ? call.checkInPlace() : call.checkLimit()})) {
        return status;
    }
    const auto& mask = bitPacked(static_cast<const ErodeDilateSpecL*>(pSpec->mask));
    const auto& second = bitPacked(static_cast<const ErodeDilateSpecL*>(pSpec->secondPass));
    // The first pass reads so many columns more on the sides that are in memory for both passes.
    const int64_t left = border.inMemory & BorderInMemoryLeft ? second.anchorX : 0;
    const int64_t right = border.inMemory & BorderInMemoryRight ? second.maskWidth - second.anchorX - 1 : 0;
    const int64_t width = operation == Gradient ? call.size.width : left + call.size.width + right;
    if (Status status =
            firstOf({failIf(call.srcOffset < 0, StatusBadSize), holdRow<uint8_t>((width + 7) / 8, call.srcStep),
                     failIf(border.kind == BorderMirror, StatusBadBorder), call.checkOffsets(),
                     call.checkRegion(mask, true)})) {
        return status;
    }
    return compose<operation>(call, mask, second, border);
}

}  // namespace

#define EXPORT(name, Value, pValue, Spec, function)                                                                   \
    VEMCV_STATUS name(const uint8_t* pSrc, int32_t srcStep, int32_t srcBitOffset, uint8_t* pDst, int32_t dstStep,     \
                      int32_t dstBitOffset, ImageSize roiSize, BorderType borderType, Value borderValue,              \
                      const Spec* pSpec, uint8_t* pBuffer) {                                                          \
        return function(                                                                                              \
            {pSrc, srcStep, srcBitOffset, pDst, dstStep, dstBitOffset, roiSize, borderType, pValue, pBuffer}, pSpec); \
    }
#define EXPORT_BOTH(name, ClassicSpec, Spec, function)                              \
    EXPORT(vemi##name##Border_1u_C1R, uint8_t, &borderValue, ClassicSpec, function) \
    EXPORT(vemi##name##_1u_C1R_L, const uint8_t*, borderValue, Spec, function)

EXPORT_BOTH(Erode, MorphologyBorderSpec1u, ErodeDilateSpecL, flat<true>)
EXPORT_BOTH(Dilate, MorphologyBorderSpec1u, ErodeDilateSpecL, flat<false>)
EXPORT_BOTH(MorphOpen, MorphAdvSpec, MorphSpecL, composed<Open>)
EXPORT_BOTH(MorphClose, MorphAdvSpec, MorphSpecL, composed<Close>)
EXPORT_BOTH(MorphTophat, MorphAdvSpec, MorphSpecL, composed<TopHat>)
EXPORT_BOTH(MorphBlackhat, MorphAdvSpec, MorphSpecL, composed<BlackHat>)
EXPORT_BOTH(MorphGradient, MorphAdvSpec, MorphSpecL, composed<Gradient>)
