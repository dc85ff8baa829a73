/*
 * Checks the Gaussian filters against a slow model that extends the borders, sums along the rows
 * and then down the columns in plain float arithmetic. Each filtering test queries sizes or
 * supplies fixed memory, lets Init fill a specification, and passes that specification with a work
 * buffer to the filter. The model reads its weights from the same specification, so that
 * comparison covers the filtering alone; the values of the weights are checked by the test of the
 * record. The other tests cover agreement between the entry points, rounding at row ends, reported
 * sizes and which fault is reported first.
 */
#include <gtest/gtest.h>

#include <algorithm>
#include <cerrno>
#include <climits>
#include <iterator>
#include <limits>
#include <vector>

#include "support/border_rule.h"
#include "support/guarded.h"
#include "vemcv.h"

namespace {

// Maps a pixel type to its entry points, so that the typed tests can choose by type at compile
// time and by channel count at run time. The latter works because the two variants that filterL or
// filter chooses between share one signature.
template <class T>
struct Functions;
// border1 and border3 stay separate members because their signatures differ: the first takes the
// border value itself, the second a pointer to one value per channel.
#define FUNCTIONS(name, T)                                                                                \
    template <>                                                                                           \
    struct Functions<T> {                                                                                 \
        static constexpr DataTypeCode type = DataType##name;                                              \
        static auto filterL(int channels) {                                                               \
            return channels == 1 ? vemiFilterGaussian_##name##_C1R_L : vemiFilterGaussian_##name##_C3R_L; \
        }                                                                                                 \
        static auto filter(int channels) {                                                                \
            return channels == 1 ? vemiFilterGaussian_##name##_C1R : vemiFilterGaussian_##name##_C3R;     \
        }                                                                                                 \
        static constexpr auto border1 = vemiFilterGaussianBorder_##name##_C1R;                            \
        static constexpr auto border3 = vemiFilterGaussianBorder_##name##_C3R;                            \
    };
FUNCTIONS(8u, uint8_t)
FUNCTIONS(16u, uint16_t)
FUNCTIONS(16s, int16_t)
FUNCTIONS(32f, float)

// The half kernel, centre last, where the record keeps it.
float* weightsOf(void* spec) {
    // Rounds the address 20 bytes past the start of the record up to a multiple of 64, so the
    // offset depends on where the record lies. A record on a 64-byte boundary has its weights 64
    // bytes in; one that starts 44 bytes past a boundary has them 20 bytes in.
    return reinterpret_cast<float*>((reinterpret_cast<uintptr_t>(spec) + 20 + 63) / 64 * 64);
}

// The sum over the taps -radius .. radius.
float weigh(int radius, const float* weights, auto tap) {
    // weights[0] belongs to the outermost pair and weights[radius] to the centre. Float sums
    // depend on their order and the tests compare exactly, so pairs are added from the outside in,
    // the centre last. Small integer taps are added as int, hence without loss. The radius must be
    // at least 1, since this pair is taken before the loop.
    float sum = static_cast<float>(tap(-radius) + tap(radius)) * weights[0];
    // For radius 2 this runs once, with d = 1 and weights[1], and leaves weights[2] to the centre.
    for (int d = radius - 1; d > 0; --d) sum += static_cast<float>(tap(-d) + tap(d)) * weights[radius - d];
    return sum + static_cast<float>(tap(0)) * weights[radius];
}

// One channel, filtered pixel by pixel; pixel(x, y) may lie beside the image.
template <class T>
std::vector<T> model(ImageSize size, BorderType border, T value, int radius, const float* weights, auto pixel) {
    // Holds the row sums of radius rows above the image, of the image and of radius rows below, so
    // column x of row y is at (y + radius) * width + x. The sums stay unrounded; rounding them
    // here would change the results of the columns.
    std::vector<float> rows;
    for (int y = -radius; y < size.height + radius; ++y) {
        // The low four bits of border choose the rule and the InMemory bits say which sides have
        // real pixels. The result is the row to read, which may lie outside the image on a real
        // side, or none where the border value applies.
        const int row = place(y, size.height, border & BorderInMemoryTop, border & BorderInMemoryBottom, border & 15);
        for (int x = 0; x < size.width; ++x) {
            const auto tap = [&](int d) {
                const int i =
                    place(x + d, size.width, border & BorderInMemoryLeft, border & BorderInMemoryRight, border & 15);
                return i == none ? value : pixel(i, row);
            };
            // A row made of the border value enters as that value and bypasses weigh, because
            // weights that miss a sum of 1 by a float's last bit would alter it.
            rows.push_back(row == none ? value : weigh(radius, weights, tap));
        }
    }
    std::vector<T> result;
    for (int i = 0; i < size.width * size.height; ++i) {
        // The index is the same column, d rows away. With width 3 and radius 2, pixel 4 is x = 1,
        // y = 1; its centre tap reads entry 4 + 2 * 3 = 10, which is x = 1 of the image's row 1.
        float sum = weigh(radius, weights, [&](int d) { return rows[i + (radius + d) * size.width]; });
        if (std::is_integral_v<T>) {
            // nearbyint follows the current rounding mode, by default to nearest with halves to
            // even, so 2.5 gives 2. The clamp must precede the cast below, because converting a
            // float that does not fit T is undefined.
            sum = std::clamp<float>(std::nearbyint(sum), std::numeric_limits<T>::min(), std::numeric_limits<T>::max());
        }
        result.push_back(static_cast<T>(sum));
    }
    return result;
}

template <class T>
struct GaussianFilter : testing::Test {};
using Types = testing::Types<uint8_t, uint16_t, int16_t, float>;
TYPED_TEST_SUITE(GaussianFilter, Types);

TYPED_TEST(GaussianFilter, EqualsItsModelAlsoInPlace) {
    using T = TypeParam;
    // Some images are smaller than the radius, so that a mirrored coordinate bounces several
    // times: with 7 taps and width 2, x = -3 becomes 3, then -1, then 1.
    constexpr struct {
        int kernelSize;
        ImageSize size;
        BorderType border;
    } cases[] = {
        {3, {1, 1}, BorderReplicate},
        {3, {21, 9}, BorderMirror},
        {5, {22, 7}, BorderConstant},
        {5, {3, 2}, BorderMirror},
        {5, {9, 5}, BorderReplicate | BorderInMemoryBottom | BorderInMemoryRight},
        {7, {2, 2}, BorderMirror},
        {7, {20, 10}, BorderConstant | BorderInMemoryTop | BorderInMemoryLeft},
        {7, {1, 1}, BorderMirror | BorderInMemoryBottom | BorderInMemoryLeft},
        {9, {19, 12}, BorderInMemory},
        {9, {5, 4}, BorderInMemory | 2},  // the kind does not matter
        {11, {1100, 3}, BorderReplicate},
        {13, {8, 3}, BorderMirror},
        {33, {16, 4}, BorderConstant},  // leaves no byte of the work buffer free
    };
    for (const auto& [kernelSize, size, border] : cases) {
        for (int channels : {1, 3}) {
            SCOPED_TRACE(testing::Message() << kernelSize << " taps, " << size.width << " x " << size.height
                                            << ", border " << border << ", channels " << channels);
            const DataTypeCode type = Functions<T>::type;
            int specSize, initSize, bufferSize;
            ASSERT_EQ(vemiFilterGaussianGetSpecSize_L(kernelSize, type, channels, &specSize, &initSize), StatusOk);
            ASSERT_EQ(vemiFilterGaussianGetBufferSize_L(size, kernelSize, type, border, channels, &bufferSize),
                      StatusOk);
            // The memory is allocated with the sizes the queries returned, so the filter has to
            // manage with what it reports.
            const GuardedBuffer specMemory(specSize, 48), initBuffer(initSize), buffer(bufferSize, 1);
            const auto spec = reinterpret_cast<FilterGaussianSpecL*>(specMemory.data());
            ASSERT_EQ(vemiFilterGaussianInit_L(size, kernelSize, kernelSize / 4.f, border, type, channels, spec,
                                               initBuffer.data()),
                      StatusOk);

            // Only the pixels that the border declares real are there.
            const int radius = kernelSize / 2;
            // A side gets extra pixels when its flag is set and none otherwise. For 7 taps on 20 x
            // 10 with top and left in memory, the radius is 3 and the source is 23 x 13, with the
            // image starting at (3, 3).
            const int left = border & BorderInMemoryLeft ? radius : 0,
                      right = border & BorderInMemoryRight ? radius : 0;
            const int top = border & BorderInMemoryTop ? radius : 0,
                      bottom = border & BorderInMemoryBottom ? radius : 0;
            const GuardedImage<T> src(left + size.width + right, top + size.height + bottom, channels, {.gap = 1});
            const GuardedImage<T> dst(size.width, size.height, channels, {.guard = Guard::Before, .gap = 1});
            src.randomize(kernelSize);
            const T value[] = {7, 100, 33};
            std::vector<T> expected(size.width * size.height * channels);
            for (int c = 0; c < channels; ++c) {
                // Must follow Init, which writes the weights that weightsOf finds. Negative
                // coordinates are valid here on an in-memory side, since left and top shift them
                // into the source.
                const auto channel = model(size, border, value[c], radius, weightsOf(spec),
                                           [&](int x, int y) { return src.at(left + x, top + y, c); });
                // The model yields one channel at a time, while the image stores the channels of a
                // pixel next to each other.
                for (size_t i = 0; i < channel.size(); ++i) expected[i * channels + c] = channel[i];
            }

            const auto filter = Functions<T>::filterL(channels);
            T* const first = &src.at(left, top);
            ASSERT_EQ(filter(first, src.step(), dst.data(), dst.step(), size, border, value, spec, buffer.data()),
                      StatusOk);
            EXPECT_EQ(dst.values(), expected);
            EXPECT_TRUE(dst.paddingIntact());
            // The in-place run comes last because it overwrites the source from which expected was
            // computed. The rows are then compared one by one, since the result lies inside the
            // larger source and keeps its step.
            ASSERT_EQ(filter(first, src.step(), first, src.step(), size, border, value, spec, buffer.data()), StatusOk);
            for (int y = 0; y < size.height; ++y) {
                const T* row = &src.at(left, top + y);
                EXPECT_TRUE(std::equal(row, row + size.width * channels, &expected[y * size.width * channels])) << y;
            }
        }
    }
}

TYPED_TEST(GaussianFilter, IsTheSameThroughEveryFunction) {
    using F = Functions<TypeParam>;
    constexpr ImageSize size = {12, 7};
    constexpr int kernelSize = 5;
    const TypeParam value[] = {90, 5, 40};
    for (int channels : {1, 3}) {
        // A specification made for another type serves as well.
        for (DataTypeCode type : {DataType8u, DataType32f}) {
            SCOPED_TRACE(testing::Message() << "channels " << channels << ", specification of type " << type);
            int specSize, initSize, bufferSize;
            // This also writes specSize, for a specification of F::type. The next query replaces
            // it with the size for the type that Init is given below.
            ASSERT_EQ(vemiFilterGaussianGetBufferSize(size, kernelSize, F::type, channels, &specSize, &bufferSize),
                      StatusOk);
            const GuardedBuffer buffer(bufferSize);
            ASSERT_EQ(vemiFilterGaussianGetSpecSize(kernelSize, type, channels, &specSize, &initSize), StatusOk);
            const GuardedBuffer specMemory(specSize, 40), specLMemory(specSize), initBuffer(initSize);
            const auto spec = reinterpret_cast<FilterGaussianSpec*>(specMemory.data());
            const auto specL = reinterpret_cast<FilterGaussianSpecL*>(specLMemory.data());
            // The two specifications are made with different borders, yet the calls below pass
            // either border with either of them. So the border argument decides wherever a
            // function has one.
            ASSERT_EQ(
                vemiFilterGaussianInit(size, kernelSize, 1.5f, BorderConstant, type, channels, spec, initBuffer.data()),
                StatusOk);
            ASSERT_EQ(vemiFilterGaussianInit_L(size, kernelSize, 1.5f, BorderMirror, type, channels, specL,
                                               initBuffer.data()),
                      StatusOk);

            const GuardedImage<TypeParam> src(size.width, size.height, channels),
                dst(size.width, size.height, channels);
            src.randomize(1);
            // The pack takes the arguments that differ between the entry points and puts them
            // between the size and the work buffer. The pixels are returned by value, so a result
            // outlives the next call, which writes to the same dst.
            const auto filtered = [&](auto function, auto... border) {
                EXPECT_EQ(function(src.data(), src.step(), dst.data(), dst.step(), size, border..., buffer.data()),
                          StatusOk);
                return dst.values();
            };
            const auto constant = filtered(F::filterL(channels), BorderConstant, value, specL);
            EXPECT_EQ(filtered(F::filter(channels), BorderConstant, value, spec), constant);
            // These functions take no border type, so they have to get it from the specification.
            // They match constant because spec was initialised with BorderConstant.
            EXPECT_EQ(channels == 1 ? filtered(F::border1, value[0], spec) : filtered(F::border3, value, spec),
                      constant);
            // Mirroring reads no border value, so a null pointer is accepted for it.
            EXPECT_EQ(filtered(F::filter(channels), BorderMirror, nullptr, spec),
                      filtered(F::filterL(channels), BorderMirror, nullptr, specL));
        }
    }
}

// With these weights many sums lie at a half, so that the last bit of a row's sums shows.
TEST(Gaussian, AddsFiveTapsInOrdersOfTheirOwnAtTheEndsOf16BitRows) {
    constexpr ImageSize size = {4, 1};
    alignas(64) uint8_t spec[192], buffer[1024];
    const auto specL = reinterpret_cast<FilterGaussianSpecL*>(spec);
    ASSERT_EQ(vemiFilterGaussianInit_L(size, 5, 1, BorderMirror, DataType16u, 1, specL, buffer), StatusOk);
    // Has to follow Init, which would overwrite these weights. The full kernel becomes 0.1, 0.2,
    // 0.4, 0.2, 0.1, which adds up to 1.
    std::copy_n((const float[]){0.1f, 0.2f, 0.4f}, 3, weightsOf(spec));

    // The first pixel of the first row sees 591, 591, 591, 441 and 6, which give 413.7 + 88.2 +
    // 0.6 = 502.5. An exact half would go to the even 502, but the float sum gives 503, while the
    // last pixel's 238.5 gives 238. The other results are halves too, so a different order of
    // additions can change them.
    const struct {
        BorderType border;
        uint16_t row[4], expected[4];
    } cases[] = {
        {BorderReplicate, {591, 441, 6, 276}, {503, 383, 233, 238}},
        {BorderConstant | BorderInMemoryTop | BorderInMemoryBottom, {718, 104, 404, 878}, {351, 354, 430, 445}},
    };
    for (const auto& [border, row, expected] : cases) {
        uint16_t src[5][4], dst[4], value = 7;
        // With five equal rows the column pass sees the same sum in each tap, whether the rows
        // above and below are replicated or read from memory. The image is the middle row, so two
        // real rows lie on either side.
        for (auto& copy : src) std::copy_n(row, 4, copy);
        ASSERT_EQ(vemiFilterGaussian_16u_C1R_L(src[2], 8, dst, 8, size, border, &value, specL, buffer), StatusOk);
        EXPECT_TRUE(std::equal(dst, dst + 4, expected)) << border;
    }
}

TEST(Gaussian, ReportsPublicSizes) {
    // The first two rows differ in height alone: bufferL stays at 2812, while buffer falls from
    // 5136 to 4500.
    constexpr struct {
        ImageSize size;
        int kernelSize;
        DataTypeCode type;
        int channels, specL, bufferL, spec, buffer;
    } cases[] = {
        {{100, 50}, 5, DataType8u, 1, 140, 2812, 192, 5136},
        {{100, 3}, 5, DataType8u, 1, 140, 2812, 192, 4500},
        {{100, 50}, 5, DataType32f, 1, 140, 2812, 204, 7400},
        {{1000, 1}, 3, DataType16u, 1, 136, 16228, 180, 16228},
    };
    for (const auto& c : cases) {
        int specL, bufferL, spec, specAgain, buffer, init;
        EXPECT_EQ(vemiFilterGaussianGetSpecSize_L(c.kernelSize, c.type, c.channels, &specL, &init), StatusOk);
        EXPECT_EQ(vemiFilterGaussianGetBufferSize_L(c.size, c.kernelSize, c.type, 0xF2, c.channels, &bufferL),
                  StatusOk);
        EXPECT_EQ(vemiFilterGaussianGetSpecSize(c.kernelSize, c.type, c.channels, &specAgain, &init), StatusOk);
        EXPECT_EQ(vemiFilterGaussianGetBufferSize(c.size, c.kernelSize, c.type, c.channels, &spec, &buffer), StatusOk);
        // c.spec stands twice because both queries of the other interface report the size of the
        // specification and must agree.
        EXPECT_EQ((std::vector{specL, bufferL, spec, specAgain, buffer}),
                  (std::vector{c.specL, c.bufferL, c.spec, c.spec, c.buffer}));
    }

    int spec = 1, buffer = 2;
    // 600 million pixels of three channels are 1.8 billion samples, which still fit an int; three
    // taps make it 5.4 billion, which do not.
    for (int kernelSize : {3, INT_MAX}) {  // beyond 32 and beyond 64 bits
        EXPECT_EQ(vemiFilterGaussianGetBufferSize({600'000'000, 1}, kernelSize, DataType8u, 3, &spec, &buffer),
                  StatusSizeAboveLimit);
        EXPECT_EQ(vemiFilterGaussianGetBufferSize_L({600'000'000, 1}, kernelSize, DataType8u, BorderMirror, 3, &buffer),
                  StatusSizeAboveLimit);
    }
    EXPECT_EQ(vemiFilterGaussianGetSpecSize_L(INT_MAX, DataType8u, 1, &spec, &buffer), StatusSizeAboveLimit);
    EXPECT_EQ(vemiFilterGaussianGetBufferSize({9, 9}, -3, DataType8u, 1, &spec, &buffer), StatusBadArgument);
    // The failing calls above share these two variables, so one check at the end covers them all.
    EXPECT_EQ((std::vector{spec, buffer}), (std::vector{1, 2})) << "a failure writes nothing";
}

TEST(Gaussian, WritesThePublicRecord) {
    alignas(64) int32_t spec[64];
    uint8_t buffer[64];
    const auto init = [&](int kernelSize, BorderType border, DataTypeCode type) {
        ASSERT_EQ(vemiFilterGaussianInit({9, 9}, kernelSize, 1, border, type, 1,
                                         reinterpret_cast<FilterGaussianSpec*>(spec), buffer),
                  StatusOk);
    };
    init(3, 0xF1, DataType8u);
    // The record repeats the kernel size in its first field and the border in its fourth, here 3
    // and 0xF1, and below 5 and BorderMirror.
    EXPECT_EQ(std::vector(spec, spec + 5), (std::vector{3, 20, 1, 0xF1, 12}));
    const auto taps = reinterpret_cast<uint16_t*>(spec + 8);
    // The integer taps are the weights times 4096, rounded: 0.27406862 gives 1122.6, so 1123, and
    // 0.45186275 gives 1850.8, so 1851. Each is rounded by itself, so they add up to 4097.
    EXPECT_EQ(std::vector(taps, taps + 3), (std::vector<uint16_t>{1123, 1851, 1123}));
    // A second record with the float weights follows inside the first, here at byte 44. Adding 20
    // gives exactly 64, so its weights start at byte 64 of spec.
    const int32_t* const second = spec + 44 / 4;
    EXPECT_EQ(std::vector(second, second + 3), (std::vector{3, 64, 1}));
    EXPECT_EQ(second[4], 0);
    const float* weights = weightsOf(spec + 44 / 4);
    EXPECT_EQ(std::vector(weights, weights + 2), (std::vector{0.27406862f, 0.45186275f}));

    init(5, BorderMirror, DataType32f);
    EXPECT_EQ(std::vector(spec, spec + 5), (std::vector{5, 20, 13, 3, 0}));
    // For floats the second record starts at byte 64, and 84 rounds up to 128, where its weights
    // lie.
    weights = weightsOf(spec + 64 / 4);
    EXPECT_EQ(std::vector(weights, weights + 3), (std::vector{0.054488685f, 0.24420135f, 0.40261996f}));
    for (int i = 0; i < 5; ++i) {
        // The first record keeps the whole kernel and the second half of it, so the index folds at
        // the centre: 0, 1, 2, 1, 0.
        EXPECT_FLOAT_EQ(reinterpret_cast<float*>(spec + 8)[i], weights[std::min(i, 4 - i)]) << i;
    }
}

TEST(Gaussian, KeepsOutOfTheCallersFloatingPointSettingsAndErrno) {
    // Both arrays start zeroed because they are compared whole, including bytes that Init may
    // leave alone.
    alignas(64) int32_t expected[64] = {}, spec[64] = {};
    uint8_t buffer[64];
    const auto init = [&](int32_t* spec, float sigma) {
        return vemiFilterGaussianInit({9, 9}, 9, sigma, BorderMirror, DataType32f, 1,
                                      reinterpret_cast<FilterGaussianSpec*>(spec), buffer);
    };
    ASSERT_EQ(init(expected, 0.1f), StatusOk);
    // Control words of the x87 unit: they differ in the precision field, which is single in the
    // first and extended in the second.
    const uint16_t singlePrecision = 0x007F, standard = 0x037F;
    errno = 0;
    asm volatile("fldcw %0" ::"m"(singlePrecision));
    // With sigma 0.1 the outermost weight is exp(-16 / 0.02) = exp(-800), too small even for a
    // double, where the exp of the C library may set errno.
    const Status status = init(spec, 0.1f);
    // The setting is restored before any check, because a failing assertion that leaves the test
    // would carry single precision into the following ones.
    asm volatile("fldcw %0" ::"m"(standard));
    EXPECT_EQ(errno, 0) << "though the outer weights underflow";
    EXPECT_EQ(status, StatusOk);
    EXPECT_TRUE(std::equal(spec, std::end(spec), expected));

    // The square of 1e-30 is 1e-60, which is zero as a float, and the centre would become 0 / 0.
    // The expected 1 rules that out.
    ASSERT_EQ(init(spec, 1e-30f), StatusOk);
    const float* const taps = reinterpret_cast<float*>(spec + 8);
    EXPECT_EQ(std::vector(taps, taps + 9), (std::vector<float>{0, 0, 0, 0, 1, 0, 0, 0, 0}));
}

TEST(Gaussian, ReportsTheFirstFaultInItsOrder) {
    // evenSpec serves as a record with an even kernel size, 4, which the filters must refuse,
    // though later than most other faults.
    alignas(64) int32_t spec[64], evenSpec[64] = {4};
    uint8_t buffer[2048];
    const float nan = std::numeric_limits<float>::quiet_NaN();
    const auto init = [&](int kernelSize, float sigma, BorderType border) {
        return vemiFilterGaussianInit({9, 9}, kernelSize, sigma, border, DataType16s, 1,
                                      reinterpret_cast<FilterGaussianSpec*>(spec), buffer);
    };
    const auto initL = [&](int kernelSize, float sigma, BorderType border) {
        return vemiFilterGaussianInit_L({9, 9}, kernelSize, sigma, border, DataType16s, 1,
                                        reinterpret_cast<FilterGaussianSpecL*>(spec), buffer);
    };
    // Border 0 is a fault as well, so this also shows that sigma is examined first. NaN needs its
    // own case, since it compares false with everything.
    for (float sigma : {0.f, -1.f, nan}) {
        EXPECT_EQ(init(3, sigma, 0), StatusBadArgument) << sigma;
        EXPECT_EQ(initL(3, sigma, 0), StatusBadArgument) << sigma;
    }
    EXPECT_EQ(init(-3, 1, BorderMirror), StatusBadArgument);
    EXPECT_EQ(init(3, 1, 0xF2), StatusBadBorder);
    EXPECT_EQ(initL(3, 1, 0x12), StatusBadBorder);
    ASSERT_EQ(initL(3, 1, 0xF2), StatusOk);

    int16_t image[100] = {};
    // Most calls carry several faults at once, and the expected status tells which comes first.
    // The border value is null throughout.
    const auto filterL = [&](int step, ImageSize size, BorderType border, const void* spec) {
        return vemiFilterGaussian_16s_C1R_L(image, step, image, 20, size, border, nullptr,
                                            static_cast<const FilterGaussianSpecL*>(spec), buffer);
    };
    EXPECT_EQ(filterL(0, {4, 0}, 0, nullptr), StatusNullPointer);
    // Four 16-bit pixels take 8 bytes, so a step of 7 is too short, and that is reported before
    // the empty height.
    EXPECT_EQ(filterL(7, {4, 0}, 0, evenSpec), StatusBadStep);
    // The row takes 0x80000002 bytes, which is negative as a signed 32-bit number; a comparison in
    // 32 bits would accept the step of 20.
    EXPECT_EQ(filterL(20, {0x40000001, 1}, 0, evenSpec), StatusBadStep) << "a row size beyond 32 bits";
    EXPECT_EQ(filterL(9, {4, 0}, 0, evenSpec), StatusBadSize);
    EXPECT_EQ(filterL(9, {4, 1}, 0, evenSpec), StatusMisalignedStep);
    EXPECT_EQ(filterL(8, {4, 1}, 0x106, evenSpec), StatusBadBorder);
    EXPECT_EQ(filterL(8, {4, 1}, BorderConstant, evenSpec), StatusNullPointer);
    // With all four sides in memory the null border value is no longer reported, which leaves the
    // even kernel size.
    EXPECT_EQ(filterL(8, {4, 1}, 0xF6, evenSpec), StatusBadArgument);

    const auto filter = [&](int step, ImageSize size, const void* spec) {
        return vemiFilterGaussian_16s_C1R(image, step, image, 20, size, 0, nullptr,
                                          static_cast<const FilterGaussianSpec*>(spec), buffer);
    };
    // Here the step is examined twice: whether it is positive comes before the size, whether it
    // holds a row comes after the specification. So a step of 1 passes until the specification is
    // valid.
    EXPECT_EQ(filter(0, {4, 0}, nullptr), StatusNullPointer);
    EXPECT_EQ(filter(0, {4, 0}, evenSpec), StatusBadStep);
    EXPECT_EQ(filter(1, {4, 0}, evenSpec), StatusBadSize);
    EXPECT_EQ(filter(1, {4, 1}, evenSpec), StatusBadArgument);
    // spec last received a record from initL, so it must be written again before filter can use
    // it.
    ASSERT_EQ(init(3, 1, BorderMirror), StatusOk);
    EXPECT_EQ(filter(1, {4, 1}, spec), StatusBadStep);
    EXPECT_EQ(filter(8, {4, 1}, spec), StatusBadBorder);
    EXPECT_EQ(vemiFilterGaussianBorder_16s_C1R(image, 0, image, 0, {0, 0}, 0, nullptr, buffer), StatusNullPointer);
}

}  // namespace
