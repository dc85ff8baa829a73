// The separable filter: every row is weighted into a ring of float rows, then the ring's rows into the result.
#include "core/float_control.h"
#include "filters/row_ring.h"
#include "filters/separable_integers.h"
#include "filters/separable_passes.h"

// The record's layout is public. It and the taps behind it may lie at any address.
struct SeparableSpec {
    int32_t isFloat, rowTaps, columnTaps, divisor, reserved;
    uint32_t rowKernel16s, rowKernel32f, columnKernel16s, columnKernel32f;  // addresses
    int32_t numChannels;
    // The taps follow, those of a row first.
    static constexpr int headerSize = 64;
};

namespace {

Status oneOf(int32_t code, Status status, auto... codes) { return failIf(((code != codes) && ...), status); }
Status knownType(DataTypeCode type, auto... types) { return oneOf(type, StatusBadDataType, types...); }
Status knownKernel(DataTypeCode type) { return knownType(type, DataType16s, DataType32f); }
Status knownChannels(int32_t channels) { return oneOf(channels, StatusBadChannelCount, 1, 3, 4); }

int64_t tapSize(DataTypeCode kernelType) { return kernelType == DataType16s ? 2 : 4; }

template <class Tap>
Status init(const Tap* pRowKernel, const Tap* pColumnKernel, ImageSize kernelSize, int32_t divisor, int32_t reserved,
            Status dataType, int32_t numChannels, SeparableSpec* pSpec) {
    // Nothing is written to pSpec until every argument has passed.
    if (Status status = firstOf({nonNull(pRowKernel, pSpec, pColumnKernel), positive(kernelSize), dataType,
                                 knownChannels(numChannels), failIf(divisor == 0, StatusZeroDivisor)})) {
        return status;
    }
    constexpr bool isFloat = std::is_same_v<Tap, float>;
    const size_t rowSize = kernelSize.width * sizeof(Tap);
    uint8_t* const taps = reinterpret_cast<uint8_t*>(pSpec) + SeparableSpec::headerSize;
    // The taps are copied, so the caller may free its kernels afterwards. The column's lie
    // directly behind the row's without padding: with three 16-bit row taps they start at byte 64
    // + 6 = 70.
    std::memcpy(taps, pRowKernel, rowSize);
    std::memcpy(taps + rowSize, pColumnKernel, kernelSize.height * sizeof(Tap));

    const uint32_t row = static_cast<uint32_t>(reinterpret_cast<uintptr_t>(taps)), column = row + rowSize;
    const SeparableSpec spec = {
        .isFloat = isFloat,
        .rowTaps = kernelSize.width,
        .columnTaps = kernelSize.height,
        .divisor = divisor,
        .reserved = reserved,
        .rowKernel16s = isFloat ? 0 : row,
        .rowKernel32f = isFloat ? row : 0,
        .columnKernel16s = isFloat ? 0 : column,
        .columnKernel32f = isFloat ? column : 0,
        .numChannels = numChannels,
    };
    // The record is built aside and copied as bytes, since pSpec may be misaligned. It takes 40 of
    // the header's 64 bytes; the other 24 are left as they were.
    std::memcpy(pSpec, &spec, sizeof spec);
    return StatusOk;
}

// Both passes in floats, for any taps. The taps of a row wait as floats in `weights`.
template <int channels, class Tap, class Src, class Dst>
struct FloatPasses {
    using Sum = float;
    static constexpr bool scaled = std::is_integral_v<Tap>;

    int width;
    // Has to stay above the two kernels: members are initialised in the order of declaration, and
    // both kernels compute 1 / divisor from this one.
    float divisor;
    Kernel<scaled, float*> rowKernel;
    Kernel<scaled, Taps<Tap>> columnKernel;

    FloatPasses(const SeparableSpec& spec, Taps<Tap> taps, int width, float* weights)
        : width(width),
          divisor(spec.divisor),
          rowKernel{weights, spec.rowTaps, 1 / divisor},
          columnKernel{taps.from(spec.rowTaps), spec.columnTaps, 1 / divisor} {
        for (int j = 0; j < spec.rowTaps; ++j) rowKernel.weights[j] = taps[j];
    }

    void row(const Src* pixels, const Axis& x, const Src* value, float* sums) const {
        // With 4 taps the row is extended by 1 pixel on the left and 2 on the right. extendRow
        // lays the width + count - 1 pixels in sums as floats, and filterRow then works in that
        // same memory, which is why a ring row must be longer than the result.
        const int left = (rowKernel.count - 1) / 2, right = rowKernel.count / 2;
        extendRow<Src, channels>(pixels, x, -left, width + right, value, sums);
        filterRow<Src, channels>(rowKernel, sums, width);
    }

    void constantRow(const Src* value, float* sums) const {
        // In a row of one repeated pixel each window gives the same result, so the value times the
        // sum of the taps, made once per channel, fills it.
        const float sum = lanes<rowLanes<Src, channels>>(rowKernel.count, [&](int j) { return rowKernel.weights[j]; });
        for (int c = 0; c < channels; ++c) {
            float filtered = sum * value[c];
            // Dividing and multiplying by the rounded reciprocal can differ in the last bit, so
            // the branch on channels is part of the result.
            if (scaled) filtered = channels == 1 ? filtered / divisor : filtered * rowKernel.scale;
            for (int x = 0; x < width; ++x) sums[x * channels + c] = filtered;
        }
    }

    void columns(const float* const* window, int tail, Dst* dst) const {
        filterColumns(columnKernel, window, tail, dst, width * channels);
    }
};

// Bytes whose rows are exact in integers, with any divisor and any taps of a column.
template <int channels, class Dst>
struct MixedPasses : FloatPasses<channels, int16_t, uint8_t, Dst> {
    ByteRows<channels> rows;

    // The integers lie where no float overwrites them before its turn: at the end of the row, above the extended bytes.
    void row(const uint8_t* pixels, const Axis& x, const uint8_t* value, float* sums) const {
        // Take one channel, a width of 16 and 3 taps: end is 18, the extended pixels fill bytes 0
        // to 17, the integers 40 to 71 and the floats 0 to 63. Float i ends at byte 4i + 3, before
        // integer i + 1 at 42 + 2i, for each i up to 15.
        const int count = rows.width * channels, end = (rows.width + rows.tapCount - 1) * channels;
        int16_t* const integers = reinterpret_cast<int16_t*>(sums + end) - count;
        rows.sum(pixels, x, value, reinterpret_cast<uint8_t*>(sums), integers);
        const float scale = this->rowKernel.scale;
        // Needs to run from the first value to the last. Written first, float 15 at bytes 60 to 63
        // of that example would destroy integers 10 and 11.
        makeOutputs([=](int) { return integers; }, 0, count, sums, [=](auto sum) { return sum[0] * scale; });
    }
};

template <class Src, class Dst>
void filterImage(const auto& passes, Image<const Src> src, Image<Dst> dst, ImageSize size, BorderType border,
                 const Src* value, const SeparableSpec& spec, int channels, WorkArea memory) {
    using Sum = typename std::decay_t<decltype(passes)>::Sum;
    const int rowTaps = spec.rowTaps, columnTaps = spec.columnTaps;

    // The rows of the ring have room for extended rows of floats. Integers need less, and keep to multiples of 16.
    const size_t room = (size.width + rowTaps - 1) * channels * sizeof(float);
    // Integer passes use 2 bytes a value for sums and 1 for the extended row behind them. With one
    // channel, a width of 20 and 3 taps, 40 + 22 bytes fit the 80 left of 88. ByteRows::exact asks
    // for 16 values or more, which keeps enough room after the rounding down.
    const size_t step = std::is_integral_v<Sum> ? room & ~15 : room;
    const auto window = memory.take<const Sum*>(columnTaps);
    // With 4 column taps a window has 1 row above and 2 below its own; the two always add up to
    // columnTaps - 1, so the ring has exactly columnTaps rows.
    const RowRing<Sum> ring{memory.take<char>(step * columnTaps), step, window, (columnTaps - 1) / 2, columnTaps / 2};

    // A mirror on one side of a row reaches the real pixels in memory on the other, one of a column does not.
    const Axis x = rowAxis(size.width, rowTaps / 2, rowTaps / 2, border), y = columnAxis(size.height, 0, 0, border);
    // The flag for the side is tested first: when it is set, row -1 stands for itself and is read
    // from the memory in front of the image. Otherwise y names the row that replaces it, or none
    // where the border value does.
    const auto rowFor = [&](int i) { return border & (i < 0 ? BorderInMemoryTop : BorderInMemoryBottom) ? i : y(i); };
    ring.run(
        size.height, rowFor, [&](int i, Sum* sums) { passes.row(src.row(i), x, value, sums); },
        [&](Sum* sums) { passes.constantRow(value, sums); },
        [&](const Sum* const* window, int i) { passes.columns(window, i % columnTaps, dst.row(i)); });
}

template <int channels, class Src, class Dst>
Status filter(const Src* pSrc, int32_t srcStep, Dst* pDst, int32_t dstStep, ImageSize size, BorderType border,
              const Src* pBorderValue, const SeparableSpec* pSpec, uint8_t* pBuffer) {
    constexpr unsigned denormalMask = 0x100, denormalFlag = 2;
    // Named so that it lives until filter returns, through both passes; a temporary would end with
    // its own statement.
    const FloatControl noDenormalTraps(denormalMask, denormalMask, denormalMask | denormalFlag);

    const int64_t values = int64_t{size.width} * channels;
    if (Status status = firstOf({nonNull(pSrc, pDst, pBuffer, pSpec), positive(size), nonNull(pBorderValue),
                                 holdRow<Src>(values, srcStep), holdRow<Dst>(values, dstStep),
                                 wholeElements<Src>(srcStep), wholeElements<Dst>(dstStep), filterBorder(border)})) {
        return status;
    }
    using Tap = std::conditional_t<std::is_same_v<Src, float> || std::is_same_v<Src, uint16_t>, float, int16_t>;
    SeparableSpec spec;
    std::memcpy(&spec, pSpec, sizeof spec);
    // Unsigned 16-bit and float sources take float taps, bytes and signed 16-bit ones take integer
    // taps. The taps are raw bytes behind the header, so reading one kind as the other would give
    // garbage.
    if (spec.isFloat != std::is_same_v<Tap, float>) return StatusBadArgument;
    const Taps<Tap> taps{reinterpret_cast<const uint8_t*>(pSpec) + SeparableSpec::headerSize};
    WorkArea memory(pBuffer);
    // Has to be taken before run, which hands memory on by value: filterImage then takes the
    // window and the ring from what is left.
    float* const weights = memory.take<float>(spec.rowTaps);
    const auto run = [&](const auto& passes) {
        filterImage(passes, Image{pSrc, srcStep}, Image{pDst, dstStep}, size, border, pBorderValue, spec, channels,
                    memory);
        return StatusOk;
    };
    const FloatPasses<channels, Tap, Src, Dst> floats(spec, taps, size.width, weights);
    if constexpr (sizeof(Src) == 1) {
        const ByteRows<channels> rows{{taps, spec.rowTaps}, spec.rowTaps, size.width};
        const IntegerPasses<channels> integers{rows, {taps.from(spec.rowTaps), spec.columnTaps}, spec.divisor};
        // The stricter test goes first: integers.exact() includes rows.exact(), so the other order
        // would never reach it. For byte rows of 16 values or more with taps 1 2 1 both ways, a
        // divisor of 4 runs in integers and 3 in MixedPasses; a row tap of 200 leaves floats.
        if (integers.exact()) return run(integers);
        if (rows.exact()) return run(MixedPasses<channels, Dst>{floats, rows});
    }
    return run(floats);
}

}  // namespace

VEMCV_STATUS vemiFilterSeparableGetSpecSize_L(ImageSize kernelSize, int32_t kernelType, int32_t numChannels,
                                              int32_t* pSpecSize) {
    if (Status status =
            firstOf({positive(kernelSize), nonNull(pSpecSize), knownKernel(kernelType), knownChannels(numChannels)})) {
        return status;
    }
    // The sum is 64-bit from the first addition, so large kernels reach storeSize unwrapped. Five
    // by five 16-bit taps give 10 * 2 + 127 = 147 bytes: 64 of header, 20 of taps and 63 to spare.
    return storeSize((int64_t{kernelSize.width} + kernelSize.height) * tapSize(kernelType) + 127, pSpecSize);
}

VEMCV_STATUS vemiFilterSeparableGetSpecSize(ImageSize kernelSize, int32_t kernelType, int32_t numChannels,
                                            int32_t* pSpecSize) {
    // A null pointer is reported here before a bad kernel size; the _L function alone checks the
    // size first.
    if (!pSpecSize) return StatusNullPointer;
    return vemiFilterSeparableGetSpecSize_L(kernelSize, kernelType, numChannels, pSpecSize);
}

VEMCV_STATUS vemiFilterSeparableGetBufferSize_L(ImageSize roiSize, ImageSize kernelSize, int32_t dataType,
                                                int32_t kernelType, int32_t numChannels, int32_t* pBufferSize) {
    if (Status status = firstOf({positive(roiSize), positive(kernelSize), nonNull(pBufferSize),
                                 knownType(dataType, DataType8u, DataType16u, DataType16s, DataType32f),
                                 knownKernel(kernelType), knownChannels(numChannels)})) {
        return status;
    }
    const int64_t rowTaps = kernelSize.width, columnTaps = kernelSize.height;
    // The cap keeps the products below within 64 bits, and a capped ring still gives a total far
    // above INT32_MAX.
    const int64_t ring = std::min<int64_t>((roiSize.width + rowTaps - 1) * columnTaps, INT32_MAX);
    // For a width of 100, 3 by 3 16-bit taps and one channel, the ring counts 102 * 3 = 306
    // values, and the size is 4 * (6 + 306) + 24 + 64 = 1336 bytes with 8-byte pointers. The
    // height of the image plays no part beyond its check.
    return storeSize(4 * (tapSize(kernelType) * rowTaps + ring) * numChannels + int{sizeof(void*)} * columnTaps + 64,
                     pBufferSize);
}

VEMCV_STATUS vemiFilterSeparableGetBufferSize(ImageSize roiSize, ImageSize kernelSize, int32_t dataType,
                                              int32_t kernelType, int32_t numChannels, int32_t* pBufferSize) {
    if (!pBufferSize) return StatusNullPointer;
    return vemiFilterSeparableGetBufferSize_L(roiSize, kernelSize, dataType, kernelType, numChannels, pBufferSize);
}

// The data type is only checked, not stored. Float taps pass a divisor of 1, so they cannot fail
// with StatusZeroDivisor.
#define INITIALISATIONS(suffix)                                                                                     \
    VEMCV_STATUS vemiFilterSeparableInit_16s##suffix(const int16_t* pRowKernel, const int16_t* pColumnKernel,       \
                                                     ImageSize kernelSize, int32_t divisor, int32_t reserved,       \
                                                     int32_t dataType, int32_t numChannels, SeparableSpec* pSpec) { \
        return init(pRowKernel, pColumnKernel, kernelSize, divisor, reserved,                                       \
                    knownType(dataType, DataType16s, DataType8u), numChannels, pSpec);                              \
    }                                                                                                               \
    VEMCV_STATUS vemiFilterSeparableInit_32f##suffix(const float* pRowKernel, const float* pColumnKernel,           \
                                                     ImageSize kernelSize, int32_t dataType, int32_t numChannels,   \
                                                     SeparableSpec* pSpec) {                                        \
        return init(pRowKernel, pColumnKernel, kernelSize, 1, 0,                                                    \
                    knownType(dataType, DataType8u, DataType16u, DataType32f), numChannels, pSpec);                 \
    }
INITIALISATIONS()
INITIALISATIONS(_L)

#define FILTER(name, Src, Dst, channels, borderParameter, borderPointer)                                           \
    VEMCV_STATUS vemiFilterSeparable_##name(const Src* pSrc, int32_t srcStep, Dst* pDst, int32_t dstStep,          \
                                            ImageSize roiSize, int32_t borderType, borderParameter,                \
                                            const SeparableSpec* pSpec, uint8_t* pBuffer) {                        \
        return filter<channels>(pSrc, srcStep, pDst, dstStep, roiSize, borderType, borderPointer, pSpec, pBuffer); \
    }
#define FILTERS(type, Src, Dst)                                              \
    FILTER(type##_C1R, Src, Dst, 1, Src borderValue, &borderValue)           \
    FILTER(type##_C1R_L, Src, Dst, 1, Src borderValue, &borderValue)         \
    FILTER(type##_C3R, Src, Dst, 3, const Src* pBorderValue, pBorderValue)   \
    FILTER(type##_C3R_L, Src, Dst, 3, const Src* pBorderValue, pBorderValue) \
    FILTER(type##_C4R, Src, Dst, 4, const Src* pBorderValue, pBorderValue)   \
    FILTER(type##_C4R_L, Src, Dst, 4, const Src* pBorderValue, pBorderValue)
FILTERS(8u, uint8_t, uint8_t)
FILTERS(8u16s, uint8_t, int16_t)
FILTERS(16s, int16_t, int16_t)
FILTERS(16u, uint16_t, uint16_t)
FILTERS(32f, float, float)
