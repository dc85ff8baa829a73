/*
 * Tests the Harris corner response against a plain computation from the covariance of the
 * gradients. expectResponse() does this for one combination of pixel type, size, border, filter
 * and window: it asks for the buffer size, runs the function in guarded memory and compares each
 * pixel. The other tests pin down what such a comparison with a tolerance can't show: equal
 * results for bytes and floats, the pixels read, buffer sizes, rounding, and the order of the
 * argument checks.
 */
#include <gtest/gtest.h>
#include <xmmintrin.h>

#include "covariance_reference.h"
#include "vemcv.h"

namespace {

struct Filter {
    int type, code;
    const GradientMask& mask;
};
const Filter filters[] = {{DerivFilterSobel, MaskSize3x3, sobel3},
                          {DerivFilterSobel, MaskSize5x5, sobel5},
                          {DerivFilterScharr, MaskSize3x3, scharr},
                          {DerivFilterPlain, MaskSize3x3, plain}};

template <class T>
void expectResponse(auto harris, ImageSize size, int border, const Filter& filter, int side) {
    const int radius = filter.code == 55 ? 2 : 1;
    // A response depends on pixels up to half a window plus the mask's radius away. Windows of
    // even side are lopsided: side 4 needs 1 + radius one way and 2 + radius the other.
    const Region<T> region(size, border, (side - 1) / 2 + radius, side / 2 + radius, 20);
    const GuardedImage<float> dst(size.width, size.height);
    int32_t bytes = 0;
    ASSERT_EQ(
        vemiHarrisCornerGetBufferSize(size, filter.code, side, sizeof(T) == 1 ? DataType8u : DataType32f, 1, &bytes),
        StatusOk);
    const GuardedBuffer work(bytes, 5);
    const float k = 0.04f, scale = 1e-6f;
    ASSERT_EQ(harris(region.data(), region.image.step(), dst.data(), dst.step(), size, filter.type, filter.code, side,
                     k, scale, border, region.value, work.data()),
              StatusOk);
    EXPECT_TRUE(dst.paddingIntact());
    for (int y = 0; y < size.height; ++y) {
        for (int x = 0; x < size.width; ++x) {
            const auto [a, c, b] = region.covariance(x, y, side, filter.mask, border);
            // This is determinant minus k times the squared trace, where c is the mixed term. The
            // two parts can nearly cancel, so the tolerance follows the squared trace and not the
            // result. Where there is no gradient at all, it is 0 and the response must be exactly
            // 0.
            const double expected = (a * b - c * c - k * (a + b) * (a + b)) * scale;
            ASSERT_NEAR(dst.at(x, y), expected, (a + b) * (a + b) * scale * 5e-5) << x << ", " << y;
        }
    }
}

TEST(HarrisCorner, MeasuresTheGradientCovariance) {
    for (ImageSize size : {ImageSize{1, 1}, {1, 9}, {7, 1}, {4, 6}, {13, 12}, {21, 7}}) {
        for (int border : {0x01, 0x03, 0x06, 0x51, 0xA3, 0x36, 0xF0}) {
            for (const Filter& filter : filters) {
                for (int side : {1, 2, 3, 4}) {
                    SCOPED_TRACE(testing::Message() << size.width << 'x' << size.height << " border " << border
                                                    << " filter " << filter.type << " side " << side);
                    expectResponse<uint8_t>(vemiHarrisCorner_8u32f_C1R, size, border, filter, side);
                    expectResponse<float>(vemiHarrisCorner_32f_C1R, size, border, filter, side);
                    // An ASSERT leaves only expectResponse(), so without this line a failure would
                    // be repeated for the remaining combinations.
                    if (HasFatalFailure()) return;
                }
            }
        }
    }
}

TEST(HarrisCorner, TakesWindowsAndImagesOfAnySize) {
    for (int side : {5, 6, 7, 8, 9, 10, 11, 13}) {
        SCOPED_TRACE(side);
        expectResponse<uint8_t>(vemiHarrisCorner_8u32f_C1R, {27, 23}, BorderMirror, filters[0], side);
        // Here the windows outgrow the image: side 13 reaches 6 pixels each way, in an image 5
        // pixels high.
        expectResponse<uint8_t>(vemiHarrisCorner_8u32f_C1R, {8, 5}, BorderReplicate, filters[0], side);
    }
    expectResponse<float>(vemiHarrisCorner_32f_C1R, {104, 80}, BorderReplicate, filters[0], 3);
}

TEST(HarrisCorner, GivesTheSameForBytesAndFloats) {
    constexpr ImageSize size = {23, 9};
    const GuardedImage<uint8_t> bytes(23, 9);
    const GuardedImage<float> floats(23, 9), ofBytes(23, 9), ofFloats(23, 9);
    bytes.randomize(1);
    for (int i = 0; i < 23 * 9; ++i) floats.at(i % 23, i / 23) = bytes.at(i % 23, i / 23);
    uint8_t work[20000];
    for (const Filter& filter : filters) {
        const auto measure = [&](auto function, const auto& src, const auto& dst) {
            return function(src.data(), src.step(), dst.data(), dst.step(), size, filter.type, filter.code, 3, 0.04f, 1,
                            BorderReplicate, 0, work);
        };
        // Bytes convert to floats exactly, so both functions start from equal numbers and must
        // agree to the last bit, even in a rounding mode other than the usual. The mode is reset
        // before the checks, so a failure can't leave it changed.
        _MM_SET_ROUNDING_MODE(_MM_ROUND_DOWN);
        const Status first = measure(vemiHarrisCorner_8u32f_C1R, bytes, ofBytes);
        const Status second = measure(vemiHarrisCorner_32f_C1R, floats, ofFloats);
        _MM_SET_ROUNDING_MODE(_MM_ROUND_NEAREST);
        EXPECT_EQ(first | second, StatusOk);
        EXPECT_EQ(ofBytes.values(), ofFloats.values()) << filter.type << ' ' << filter.code;
    }
}

TEST(HarrisCorner, ReadsNothingDiagonallyForPlainDifferences) {
    const GuardedImage<uint8_t> memory(15, 1);  // 4 x 4 pixels but for the last
    memory.randomize(1);
    float dst[6];
    uint8_t work[4000];
    // Rows are 4 pixels apart and the image starts in the second. Its last pixel is then at index
    // 10, with neighbours 11 to the right and 14 below; the diagonal one would be 15, just past
    // the 15 pixels there are. A window of side 1 adds no reach of its own.
    const auto harris = [&](int left, int width, int border) {
        return vemiHarrisCorner_8u32f_C1R(&memory.at(4 + left, 0), 4, dst, 12, {width, 2}, DerivFilterPlain,
                                          MaskSize3x3, 1, 0, 1, border, 0, work);
    };
    EXPECT_EQ(harris(1, 2, BorderInMemory), StatusOk);
    EXPECT_EQ(harris(0, 3, BorderReplicate | (BorderInMemory & ~BorderInMemoryLeft)), StatusOk);
}

TEST(HarrisCorner, ReportsBufferSizes) {
    int32_t size = 0;
    const auto query = [&](ImageSize roi, int mask, int side, int type, int channels) {
        return vemiHarrisCornerGetBufferSize(roi, mask, side, type, channels, &size);
    };
    EXPECT_EQ(query({1000, 1000}, 33, 3, DataType32f, 1), StatusOk);
    EXPECT_EQ(size, 1002 * 5 * 32 + 1002 * 32 + 40216 + 64) << "the strips at the sides need most";
    EXPECT_EQ(query({4, 4}, 33, 3, DataType8u, 1), StatusOk);
    EXPECT_EQ(size, 960 + 192 + 480 + 64) << "one block";
    EXPECT_EQ(query({INT32_MAX, INT32_MAX}, 33, INT32_MAX, DataType8u, 1), StatusSizeAboveLimit);
    // From here on the arguments are put right one by one, which shows the order of the checks.
    // The window's side comes last and shares its status with an empty image.
    EXPECT_EQ(query({0, 1}, 0, 0, 0, 0), StatusBadSize);
    EXPECT_EQ(query({1, 1}, 44, 0, 0, 0), StatusBadMaskSize);
    EXPECT_EQ(query({1, 1}, 33, 0, DataType16s, 0), StatusBadDataType);
    EXPECT_EQ(query({1, 1}, 33, 0, DataType8u, 3), StatusUnsupportedChannelCount);
    EXPECT_EQ(query({1, 1}, 33, 0, DataType8u, 1), StatusBadSize);
}

// Upwards, 1 - tiny becomes 1, but tiny - 1 comes short of -1.
TEST(HarrisCorner, RoundsDerivativesAsTheCallerDoes) {
    // The response squares the derivatives and so hides their sign; rounding upwards brings it
    // out. There is no gradient the other way and k is -1, so the response is the derivative to
    // the fourth power: Sobel's weights 1 + 2 + 1 give 4 and thus 256, the plain difference gives
    // 1. Subtracting in the other order would end below these.
    const float src[3] = {1, 0, 0x1p-30f};
    float across[3], down[3];
    uint8_t work[4000];
    _MM_SET_ROUNDING_MODE(_MM_ROUND_UP);
    vemiHarrisCorner_32f_C1R(src, 12, across, 12, {3, 1}, 2, 33, 1, -1, 1, BorderReplicate, 0, work);
    vemiHarrisCorner_32f_C1R(src, 4, down, 4, {1, 3}, 8, 33, 1, -1, 1, BorderReplicate, 0, work);
    _MM_SET_ROUNDING_MODE(_MM_ROUND_NEAREST);
    EXPECT_EQ(across[1], 256) << "Sobel's is left minus right";
    EXPECT_EQ(down[1], 1) << "the plain one is upper minus lower";
}

// Each call still has faults that are checked later than the one reported. A step that is no
// multiple of 4 is refused early, but a negative or zero one only after filter, mask, border and
// window.
TEST(HarrisCorner, ChecksItsArgumentsInOrder) {
    float src[4] = {}, dst[4];
    uint8_t work[4000];
    const auto call = [&](int srcStep, int dstStep, int width, int type, int mask, int border, int side, float* to) {
        return vemiHarrisCorner_32f_C1R(src, srcStep, to, dstStep, {width, 1}, type, mask, side, 0, 1, border, 0, work);
    };
    EXPECT_EQ(call(-3, -3, 0, 3, 44, 0, 0, nullptr), StatusNullPointer);
    EXPECT_EQ(call(-3, -3, 0, 3, 44, 0, 0, src), StatusBadSize);
    EXPECT_EQ(call(-4, -3, 1, 3, 44, 0, 0, src), StatusMisalignedStep);
    EXPECT_EQ(call(-4, -4, 1, 3, 44, 0, 0, src), StatusBadFilterKind);
    EXPECT_EQ(call(-4, -4, 1, 8, 55, 0, 0, src), StatusBadMaskSize);
    EXPECT_EQ(call(-4, -4, 1, 2, 55, 5, 0, src), StatusBadBorder);
    EXPECT_EQ(call(-4, -4, 1, 2, 55, 1, 0, src), StatusBadSize);
    EXPECT_EQ(call(-4, 4, 1, 2, 55, 1, 1, src), StatusBadStep);
    EXPECT_EQ(call(0, 4, 1, 2, 55, 1, 1, src), StatusBadStep);
    EXPECT_EQ(call(4, 4, 1, 2, 55, 1, 1, src), StatusInPlaceNotSupported);
    EXPECT_EQ(call(4, 4, 1, 2, 55, 1, 1, dst), StatusOk);
}

}  // namespace
