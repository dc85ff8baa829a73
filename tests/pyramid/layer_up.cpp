/*
 * Checks the functions that enlarge an image by one pyramid layer: pixel values, rounding, state
 * sizes and the order in which faults are reported. Use takes three steps: a size function reports
 * the bytes, Init builds a state in that memory, and the layer function works with that state.
 * UpState bundles the first two steps for most tests. The typed test compares results with a slow
 * floating-point model made of tapAt and mirrored, while the others pin exact numbers where
 * borders, rounding or negative taps need closer attention.
 */
#include <cmath>
#include <limits>

#include "pyramid/layers.h"

namespace {

// GoogleTest registers the typed suite as LayerUp/0, LayerUp/1 and so on, so the plain
// TEST(LayerUp, ...) cases below can share the name without mixing fixtures.
template <class L>
struct LayerUp : testing::Test {};
TYPED_TEST_SUITE(LayerUp, AllLayers);

// The kernel between its taps.
double tapAt(const std::vector<int>& kernel, double distance) {
    // Rounding down rather than towards zero keeps the fraction between 0 and 1 for negative
    // distances. With taps 1 2 1, distance -0.25 splits into whole -1 and fraction 0.75, which
    // gives 0.25 * 1 + 0.75 * 2 = 1.75.
    const int radius = kernel.size() / 2, whole = std::floor(distance);
    const double fraction = distance - whole;
    const auto tap = [&](int i) { return std::abs(i) > radius ? 0 : kernel[radius + i]; };
    // The kernel ends sharply at its outer taps. Without this line it would fade out over one more
    // pixel: taps 1 2 1 would give 0.5 at distance 1.5 instead of 0. A distance of exactly the
    // radius still counts.
    if (fraction > 0 && std::abs(distance) > radius) return 0;
    return (1 - fraction) * tap(whole) + fraction * tap(whole + 1);
}

TYPED_TEST(LayerUp, SpreadsThePixels) {
    using T = typename TypeParam::Value;
    // The peaks sit at 0, 10, ... 230, so the kernel reads the same from both ends, as Init
    // requires for a plain StatusOk.
    std::vector<int> manyTaps(231, 1);
    for (int i = 0; i < 231; i += 10) manyTaps[i] = 60;
    const struct {
        ImageSize size;
        float rate;
        bool smallest;  // of the sizes allowed
        std::vector<int> kernel;
    } cases[] = {
        {{17, 9}, 2, false, {1, 2, 1}},
        {{60, 3}, 2, true, {1, 3, 4, 3, 1}},
        {{2, 3}, 2, false, {1, 2, 3, 4, 5, 6, 5, 4, 3, 2, 1}},
        {{1, 1}, 2, false, {1, 2, 1}},
        {{9, 12}, 1.5f, false, {1, 4, 6, 4, 1}},
        {{12, 7}, 1.1f, true, {1, 2, 3, 2, 1}},
        {{7, 5}, 3, false, {0, 1, 2, 3, 2, 1, 0}},
        {{5, 1}, 10, false, std::vector(21, 1)},  // needs more memory than rates up to 2
        {{4, 1}, 10, false, {1, 2, 1}},           // leaves gaps
        {{2, 1}, 1.5f, false, manyTaps},          // the first pixels land before -100
    };
    constexpr int channels = TypeParam::channels;
    for (const auto& c : cases) {
        SCOPED_TRACE(testing::Message() << c.size.width << " x " << c.size.height << " by " << c.rate << ", "
                                        << c.kernel.size() << " taps");
        const UpState<TypeParam> state(c.size, c.rate, {c.kernel.begin(), c.kernel.end()});
        ASSERT_EQ(state.initStatus, StatusOk);
        ImageSize least, up;
        // The call yields the smallest and largest size that shrink back to c.size. At rate 2 a
        // length of 4 allows 7 and 8, so both ends of the range get tested.
        ASSERT_EQ(vemiGetPyramidUpROI(c.size, &least, &up, c.rate), StatusOk);
        if (c.smallest) up = least;
        const GuardedImage<T> src(c.size.width, c.size.height, channels, {.gap = 1});
        const GuardedImage<T> dst(up.width, up.height, channels, {.guard = Guard::Before, .gap = 1});
        src.randomize(1);
        ASSERT_EQ(TypeParam::up(src.data(), src.step(), c.size, dst.data(), dst.step(), up, state.state), StatusOk);
        EXPECT_TRUE(dst.paddingIntact());

        const int radius = c.kernel.size() / 2;
        // Runs over channel values, not pixels. With 3 channels and width 4, i = 17 belongs to
        // pixel 5, hence x = 1, y = 1, channel 2.
        for (int i = 0; i < up.width * up.height * channels; ++i) {
            const int x = i / channels % up.width, y = i / channels / up.width, channel = i % channels;
            double sum = 0, weight = 0;
            // Source row r lies at r * rate in the enlarged image. As the rate exceeds 1, radius
            // extra rows on both sides are more than the kernel can reach, and mirrored maps them
            // back into the image.
            for (int row = -radius; row < c.size.height + radius; ++row) {
                const double down = tapAt(c.kernel, y - row * c.rate);
                if (down == 0) continue;
                for (int column = -radius; column < c.size.width + radius; ++column) {
                    const double w = down * tapAt(c.kernel, x - column * c.rate);
                    sum += w * src.at(mirrored(column, c.size.width), mirrored(row, c.size.height), channel);
                    weight += w;
                }
            }
            // Dividing by the weights that really took part keeps flat areas flat, whatever the
            // position between source pixels. Where no tap reaches, as at x = 5 for rate 10 and
            // taps 1 2 1, the result must be 0.
            const double expected = weight == 0 ? 0 : sum / weight;
            // The element size selects the tolerance: 4 bytes are floats, 2 bytes are words, and
            // the rest are bytes, which may be off by little more than rounding to the nearest
            // value.
            ASSERT_NEAR(dst.at(x, y, channel), expected,
                        sizeof(T) == 4   ? 0.01
                        : sizeof(T) == 2 ? 30
                                         : 0.55)
                << x << ", " << y << ", " << channel;
        }
    }
}

template <class L>
std::vector<int> enlarged(ImageSize size, const std::vector<typename L::Value>& src, ImageSize up,
                          const std::vector<typename L::Tap>& kernel = {1, 4, 6, 4, 1}, float rate = 2) {
    const UpState<L> state(size, rate, kernel);
    std::vector<typename L::Value> dst(up.width * up.height * L::channels);
    // Steps are in bytes, and the rows here follow one another without padding.
    const int pixel = L::channels * sizeof dst[0];
    EXPECT_EQ(L::up(src.data(), size.width * pixel, size, dst.data(), up.width * pixel, up, state.state), StatusOk);
    // Widening to int lets byte and word results be compared with plain int lists. Float results
    // would lose their fractions here.
    return {dst.begin(), dst.end()};
}

// At rate 2 the kernel 1 4 6 4 1 has exact results: 1 6 1 and 4 4 in both directions.
TEST(LayerUp, DoublesIntegersExactly) {
    using Gray = Layer<uint8_t, 1>;
    // The pixel before the first is the second, the one after the last is the last.
    EXPECT_EQ(enlarged<Gray>({2, 2}, {0, 64, 128, 255}, {4, 4}),
              (std::vector{52, 72, 102, 112, 88, 112, 148, 160, 142, 172, 216, 231, 160, 192, 239, 255}));
    // Even pixels use (previous + 6 * own + next) / 8, odd ones the mean of two neighbours. Pixel
    // 0 is (100 + 0 + 100) / 8 = 25, pixel 1 is (0 + 100) / 2 = 50, and pixel 4 is (100 + 1200 +
    // 200) / 8 = 187.5, rounded up to 188.
    EXPECT_EQ(enlarged<Gray>({3, 1}, {0, 100, 200}, {5, 1}), (std::vector{25, 50, 100, 150, 188}));
    EXPECT_EQ(enlarged<Gray>({1, 3}, {0, 100, 200}, {2, 5}),
              (std::vector{25, 25, 50, 50, 100, 100, 150, 150, 188, 188}));
    EXPECT_EQ(enlarged<Gray>({1, 1}, {255}, {2, 2}), (std::vector{255, 255, 255, 255}));
    // All others mirror at both ends; words round down.
    EXPECT_EQ((enlarged<Layer<uint8_t, 3>>({2, 1}, {0, 255, 10, 100, 0, 11}, {4, 1})),
              (std::vector{25, 191, 10, 50, 128, 11, 75, 64, 11, 50, 128, 11}));
    // Row 2 is (0 + 606 + 65535) / 8 = 8267.6, stored as 8267. Row 5 averages the last pixel with
    // its mirror image 101, which gives 32818; repeating the last pixel would give 65535.
    EXPECT_EQ((enlarged<Layer<uint16_t, 1>>({1, 3}, {0, 101, 65535}, {1, 6})),
              (std::vector{25, 50, 8267, 32818, 49176, 32818}));
}

TEST(LayerUp, SaturatesBytesFarTooBright) {
    // Index 12 is the centre of the 5 x 5 result. Only the taps -2, 9, -2 meet source pixels
    // there, so the exact value is 190 * (9 / 5) * (9 / 5) = 615.6.
    EXPECT_EQ((enlarged<Layer<uint8_t, 1>>({3, 3}, {0, 0, 0, 0, 190, 0, 0, 0, 0}, {5, 5}, {-2, 4, 9, 4, -2})[12]), 255);
}

// Kernels that sharpen show each rounding and limit. Callers know these results.
TEST(LayerUp, RoundsAndClampsBytesOnTheWay) {
    using Gray = Layer<uint8_t, 1>;
    EXPECT_EQ(enlarged<Gray>({3, 2}, {102, 48, 165, 11, 119, 184}, {4, 3}, {2, -1, 1, -1, 2}, 1.25f),
              (std::vector{255, 255, 134, 134, 0, 0, 0, 0, 87, 115, 75, 75}));
    // Pixel 2 has the weights 8, -2.5, -1 and 5, so 210.5 / 9.5 = 22.2 becomes 22. At pixel 1 the
    // sum 258.5 meets the weight -1.5, and the negative quotient ends as 0. At pixel 4 both are
    // negative: -120 / -1.5 = 80.
    EXPECT_EQ(enlarged<Gray>({4, 1}, {14, 233, 99, 156}, {5, 1}, {8, -4, 2, -4, 8}, 1.25f),
              (std::vector{0, 0, 22, 155, 80}));
    // At pixel 0 the weights 2, -1 and -1 cancel, so exact arithmetic has no quotient to offer.
    // The 12 therefore pins the rounding of the function itself.
    EXPECT_EQ(enlarged<Gray>({4, 1}, {14, 14, 177, 187}, {5, 1}, {8, -4, 2, -4, 8}, 1.25f),
              (std::vector{12, 0, 88, 89, 174}));
    // The position of pixel 30 counts as 63.
    EXPECT_EQ(enlarged<Gray>({31, 1}, std::vector<uint8_t>(31, 9), {65, 1}, {1, 2, 1}, 2.1f)[62], 0);
}

TEST(LayerUp, DoublesFloats) {
    const auto doubled = [](ImageSize size, const std::vector<float>& src, ImageSize up) {
        // These taps are twice 1 4 6 4 1, and normalising removes the factor. The state comes from
        // the plain Init but is used by the _L function, so both must agree on its layout.
        const UpState<Layer<float, 1>> state(size, 2, {2, 8, 12, 8, 2});
        std::vector<float> dst(up.width * up.height);
        EXPECT_EQ(
            vemiPyramidLayerUp_32f_C1R_L(src.data(), 4 * size.width, size, dst.data(), 4 * up.width, up, state.state),
            StatusOk);
        return dst;
    };
    // Images mirror at all sides, single rows and columns repeat their last pixel.
    EXPECT_EQ(doubled({2, 2}, {0, 64, 0, 64}, {4, 3}),
              (std::vector<float>{16, 32, 48, 32, 16, 32, 48, 32, 16, 32, 48, 32}));
    // Pixel 2 is (0 + 6 * 64 + 64) / 8 = 56 because the last pixel repeats. Mirroring, as in the 2
    // x 2 image above, would give 48.
    EXPECT_EQ(doubled({2, 1}, {0, 64}, {3, 2}), (std::vector<float>{16, 32, 56, 16, 32, 56}));
    EXPECT_EQ(doubled({1, 2}, {0, 64}, {1, 4}), (std::vector<float>{16, 32, 56, 64}));
    EXPECT_EQ(doubled({1, 1}, {3}, {2, 1}), (std::vector<float>{3, 3}));
}

TEST(LayerUpState, ReportsPublicSizes) {
    // Takes the taps before the rate, while the functions it calls expect the rate first.
    const auto size = [](auto function, ImageSize size, int taps, float rate) {
        int bytes = 0;
        EXPECT_EQ(function(size, rate, taps, &bytes), StatusOk);
        return bytes;
    };
    EXPECT_EQ(size(vemiPyramidLayerUpGetSize_8u_C1R, {100, 100}, 5, 2), 110108);
    EXPECT_EQ(size(vemiPyramidLayerUpGetSize_16u_C3R, {100, 100}, 5, 10), 329756);
    EXPECT_EQ(size(vemiPyramidLayerUpGetSize_32f_C1R, {100, 100}, 5, 1.5f), 130928);
    EXPECT_EQ(size(vemiPyramidLayerUpGetSize_32f_C1R_L, {1, 1}, 3, 2), 420);
    EXPECT_EQ(size(vemiPyramidLayerUpGetSize_8u_C1R, {640, 480}, 7, std::numeric_limits<float>::quiet_NaN()), 3150188);
    int bytes = 1;
    // The public formula exceeds 31 bits; the functions need far less.
    EXPECT_LT(size(vemiPyramidLayerUpGetSize_8u_C3R, {8500, 8500}, 3, 2), 2 << 20);
    // Both values are odd, since Init refuses an even number of taps. The failing calls must leave
    // bytes at the 1 set above.
    for (int huge : {(1 << 28) - 1, INT32_MAX}) {
        EXPECT_EQ(vemiPyramidLayerUpGetSize_32f_C3R({huge, huge}, 2, huge, &bytes), StatusSizeAboveLimit);
    }
    EXPECT_EQ(bytes, 1);
}

// Beyond 31 bits a state has no more memory than its own size needs.
TEST(LayerUpState, OfHugeImagesServesSmallerOnes) {
    const UpState<Layer<uint8_t, 3>> state({8500, 8500}, 2, {1, 2, 1});
    const std::vector<uint8_t> src(8500 * 9 * 3, 200);
    std::vector<uint8_t> dst(17000 * 18 * 3);
    EXPECT_EQ(vemiPyramidLayerUp_8u_C3R(src.data(), 25500, {8500, 9}, dst.data(), 51000, {17000, 18}, state.state),
              StatusOk);
    // Normalised weights keep a flat image flat, so a value other than 200 reveals a wrong row or
    // border.
    EXPECT_EQ(dst, std::vector<uint8_t>(dst.size(), 200));
}

// Taps are scaled to a sum of 8192 and cut towards zero: 8192 / 3 gives 2730. The sum counts the
// left half twice plus the middle, so 1 2 3 2 2 is divided by 9, not 10, and stored symmetrically
// despite its status. A zero sum leaves the taps alone, and 32768 is limited to 32767.
TEST(LayerUpState, NormalisesTheLeftHalfOfTheKernel) {
    const struct {
        std::vector<int16_t> kernel, stored;
        Status status;
    } cases[] = {
        {{1, 4, 6, 4, 1}, {512, 2048, 3072, 2048, 512}, StatusOk},
        {{1, 1, 1}, {2730, 2730, 2730}, StatusOk},
        {{1, 2, 3, 2, 2}, {910, 1820, 2730, 1820, 910}, StatusKernelNotSymmetric},
        {{1, -2, 1}, {1, -2, 1}, StatusOk},
        {{-1, 4, -1}, {-4096, 16384, -4096}, StatusOk},
        {{-3, 8, -3}, {-12288, 32767, -12288}, StatusOk},
    };
    for (const auto& c : cases) {
        const UpState<Layer<uint16_t, 1>> state({9, 9}, 2, c.kernel);
        EXPECT_EQ(state.initStatus, c.status);
        const int16_t* const kernel = kernelOf<int16_t>(state.state);
        EXPECT_EQ(std::vector(kernel, kernel + c.kernel.size()), c.stored);
    }
}

// Calls carry several faults at once and then drop the one just reported, which reveals the order:
// for Init size, rate and taps, null kernel, mode. Reordering the checks breaks this test even if
// they all remain.
TEST(LayerUp, ReportsTheFirstFaultInItsOrder) {
    uint16_t src[64] = {}, dst[256];
    const int16_t kernel[] = {1, 2, 1};
    uint8_t memory[4096];
    PyramidLayerUpState* state = nullptr;
    const auto init = [&](ImageSize size, float rate, int taps, const int16_t* pKernel, int mode) {
        return vemiPyramidLayerUpInit_16u_C1R(&state, size, rate, pKernel, taps, mode, memory);
    };
    EXPECT_EQ(init({4, 0}, 0, 0, nullptr, 0), StatusBadSize);
    EXPECT_EQ(init({4, 4}, 1, 3, nullptr, 0), StatusBadArgument);
    EXPECT_EQ(init({4, 4}, 2, 4, nullptr, 0), StatusBadArgument);
    EXPECT_EQ(init({4, 4}, 2, 3, nullptr, 0), StatusNullPointer);
    EXPECT_EQ(init({4, 4}, 2, 3, kernel, 0), StatusBadArgument);
    EXPECT_EQ(state, nullptr);

    const auto up = [&](int srcStep, ImageSize size, int dstStep, ImageSize dstSize) {
        return vemiPyramidLayerUp_16u_C1R(src, srcStep, size, dst, dstStep, dstSize, state);
    };
    EXPECT_EQ(up(0, {0, 0}, 0, {0, 0}), StatusNullPointer);
    // Init accepts a NaN rate; the fault only surfaces when the layer function runs.
    ASSERT_EQ(init({4, 4}, std::numeric_limits<float>::quiet_NaN(), 3, kernel, 2), StatusOk);
    EXPECT_EQ(up(8, {4, 4}, 16, {8, 8}), StatusBadArgument);
    ASSERT_EQ(init({4, 4}, 2, 3, kernel, 2), StatusOk);
    EXPECT_EQ(up(7, {4, 0}, 16, {8, 9}), StatusBadSize);
    // A destination row needs 8 * 2 = 16 bytes, so 15 is too short. That outranks the odd source
    // step 9, which in turn outranks the wrong destination height 9.
    EXPECT_EQ(up(9, {4, 4}, 15, {8, 9}), StatusBadStep);
    EXPECT_EQ(up(9, {4, 4}, 16, {8, 9}), StatusMisalignedStep);
    for (ImageSize size : {ImageSize{8, 9}, {8, 6}, {6, 8}}) EXPECT_EQ(up(8, {4, 4}, 16, size), StatusBadSize);
    EXPECT_EQ(up(16, {8, 8}, 32, {16, 16}), StatusBadSize) << "larger than the state was made for";
    EXPECT_EQ(up(8, {4, 4}, 16, {7, 8}), StatusOk);
    ASSERT_EQ(init({2, 4}, 2, 3, kernel, 2), StatusOk);
    EXPECT_EQ(up(8, {4, 2}, 16, {8, 4}), StatusOk) << "another shape that needs no more memory";
}

}  // namespace
