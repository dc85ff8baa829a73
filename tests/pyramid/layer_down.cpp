/*
 * Checks the pyramid step that smooths an image with a symmetric kernel and samples it at a
 * smaller size. The broad test runs the types of AllLayers through five levels and compares them
 * with sample, a model in doubles that does not round. Narrower tests pin what its tolerance
 * hides: halves rounded by column, the byte formulas for halving and the last bits of floats. The
 * rest covers the state: reported sizes, stored kernel, accepted images and the order of faults. A
 * state has to be initialised before a layer call uses it.
 */
#include <xmmintrin.h>

#include <algorithm>
#include <cmath>

#include "pyramid/layers.h"

namespace {

template <class L>
struct LayerDown : testing::Test {};
TYPED_TEST_SUITE(LayerDown, AllLayers);

// One channel, smoothed and sampled between the pixels, without any rounding on the way.
double sample(const std::vector<int>& kernel, ImageSize size, float rate, int x, int y, auto pixel) {
    const int radius = kernel.size() / 2;
    double weight = 0;
    for (int tap : kernel) weight += tap;
    // The kernel is applied along rows and columns, so the sum is divided by the weight twice.
    // Positions beyond an edge are mirrored back inside.
    const auto smoothed = [&](int x, int y) {
        double sum = 0;
        for (int i = -radius; i <= radius; ++i) {
            for (int j = -radius; j <= radius; ++j) {
                sum += pixel(mirrored(x + j, size.width), mirrored(y + i, size.height)) * kernel[radius + i] *
                       kernel[radius + j];
            }
        }
        return sum / (weight * weight);
    };
    // The position is cut to a whole pixel and the rest blends it with the next one. At rate 1.5,
    // x = 1 lies at 1.5, half of column 1 and half of column 2; at rate 2 the rest is 0 and one
    // pixel decides. The last row and column blend with themselves.
    const double px = x * double{rate}, py = y * double{rate};
    const int x0 = px, y0 = py, x1 = std::min(x0 + 1, size.width - 1), y1 = std::min(y0 + 1, size.height - 1);
    const double a = px - x0, b = py - y0;
    return (1 - b) * ((1 - a) * smoothed(x0, y0) + a * smoothed(x1, y0)) +
           b * ((1 - a) * smoothed(x0, y1) + a * smoothed(x1, y1));
}

TYPED_TEST(LayerDown, SmoothsAndSamplesEveryLevelAlsoInPlace) {
    using T = typename TypeParam::Value;
    const struct {
        ImageSize size;
        float rate;
        std::vector<int> kernel;
    } cases[] = {
        {{37, 22}, 2, {1, 2, 1}},
        {{38, 21}, 2, {1, 4, 6, 4, 1}},
        {{37, 12}, 2, {1, 3, 4, 3, 1}},
        {{24, 19}, 2, {1, 2, 3, 4, 3, 2, 1}},
        {{1, 30}, 2, {1, 2, 4, 2, 1}},
        {{30, 2}, 1.5f, {1, 2, 1}},
        {{23, 17}, 1.5f, {1, 4, 6, 4, 1}},
        {{300, 4}, 1.5f, {1, 2, 1}},  // rows longer than a block
        {{19, 16}, 3, {1, 2, 1}},
        {{9, 40}, 1.1f, {1, 1, 2, 2, 3, 2, 2, 1, 1}},
        {{8, 8}, 1.99999f, {1, 4, 6, 4, 1}},  // needs one more row and column than halving gives
        {{40, 33}, 10, std::vector(21, 1)},
    };
    constexpr int channels = TypeParam::channels;
    // The taps of 16-bit pixels lose up to a thousandth.
    constexpr double tolerance = sizeof(T) == 4 ? 0.01 : sizeof(T) == 2 ? 130 : 1.3;
    for (const auto& c : cases) {
        // One state, made for the first size, serves all five levels.
        const DownState<TypeParam> state(c.size, c.rate, {c.kernel.begin(), c.kernel.end()});
        ASSERT_EQ(state.initStatus, StatusOk);
        ImageSize size = c.size, down;
        // Each result size becomes the next source size, though the pixels are drawn anew. At rate
        // 2 a width of 37 goes on to 19, 10, 5 and 3, so five taps end up wider than the image and
        // mirroring has to cope.
        for (int level = 0; level < 5; ++level, size = down) {
            SCOPED_TRACE(testing::Message() << size.width << " x " << size.height << " / " << c.rate << ", "
                                            << c.kernel.size() << " taps");
            ASSERT_EQ(vemiGetPyramidDownROI(size, &down, c.rate), StatusOk);
            const GuardedImage<T> src(size.width, size.height, channels, {.gap = 1});
            const GuardedImage<T> dst(down.width, down.height, channels, {.guard = Guard::Before, .gap = 1});
            src.randomize(level);
            const GuardedImage<T> same(size.width, size.height, channels);
            // The same seed gives this image the pixels of src, which makes the two results
            // comparable.
            same.randomize(level);
            ASSERT_EQ(TypeParam::down(src.data(), src.step(), size, dst.data(), dst.step(), down, state.state),
                      StatusOk);
            // The result goes to the upper left corner of its own source, under the source's step.
            // Output stored before those pixels were read would spoil later rows.
            ASSERT_EQ(TypeParam::down(same.data(), same.step(), size, same.data(), same.step(), down, state.state),
                      StatusOk);
            EXPECT_TRUE(dst.paddingIntact());
            for (int i = 0; i < down.width * down.height * channels; ++i) {
                const int x = i / channels % down.width, y = i / channels / down.width, channel = i % channels;
                const double expected =
                    sample(c.kernel, size, c.rate, x, y, [&](int x, int y) { return double(src.at(x, y, channel)); });
                ASSERT_NEAR(dst.at(x, y, channel), expected, tolerance) << x << ", " << y << ", " << channel;
                ASSERT_EQ(same.at(x, y, channel), dst.at(x, y, channel)) << x << ", " << y << ", " << channel;
            }
        }
    }
}

// Draws single points on an even background and returns the result row by row. values needs an
// entry for each point, and rows are packed without padding.
template <class L>
std::vector<int> layerDown(ImageSize size, float rate, const std::vector<typename L::Tap>& kernel,
                           const std::vector<ImagePoint>& points, const std::vector<int>& values, int background = 0) {
    std::vector<typename L::Value> src(size.width * size.height, background);
    for (size_t i = 0; i < points.size(); ++i) src[points[i].y * size.width + points[i].x] = values[i];
    ImageSize down;
    vemiGetPyramidDownROI(size, &down, rate);
    std::vector<typename L::Value> dst(down.width * down.height);
    const DownState<L> state(size, rate, kernel);
    EXPECT_EQ(L::down(src.data(), size.width * sizeof src[0], size, dst.data(), down.width * sizeof src[0], down,
                      state.state),
              StatusOk);
    return {dst.begin(), dst.end()};
}

// Halves round to even in whole groups of eight columns, and up in those after them.
TEST(LayerDown, RoundsByColumn) {
    using Bytes = Layer<uint8_t, 1>;
    // The second row lies at 1.5, between source rows 1 and 2, and row 2 is empty. In column 9 the
    // 77 leaves 77 / 16 = 4.8, rounded to 5; half of it is 2.5 and becomes 3, as the column comes
    // after the first eight. In column 6 the 205 leaves 12.8, rounded to 13; half of it is 6.5 and
    // becomes 6.
    EXPECT_EQ(layerDown<Bytes>({12, 4}, 1.5f, {1, 2, 1}, {{7, 0}, {10, 0}}, {205, 77}),
              (std::vector{0, 0, 0, 0, 26, 39, 10, 19, 0, 0, 0, 0, 6, 10, 3, 5, 0, 0, 0, 0, 0, 0, 0, 0}));
    const auto wide = layerDown<Bytes>({12, 8}, 1.5f, {1, 1, 1, 2, 1, 1, 1}, {{1, 1}, {8, 1}}, {34, 52});
    EXPECT_EQ(std::vector(&wide[24], &wide[32]), (std::vector{1, 1, 0, 0, 0, 1, 1, 1}));
    const auto words = layerDown<Layer<uint16_t, 1>>({12, 4}, 1.5f, {1, 2, 1}, {{7, 3}, {10, 3}}, {1997, 1325});
    EXPECT_EQ(std::vector(&words[8], &words[24]),
              (std::vector{0, 0, 0, 0, 62, 94, 42, 83, 0, 0, 0, 0, 250, 375, 166, 331}));
}

TEST(LayerDown, HalvesBytesWithFiveTapsInItsOwnWay) {
    using Bytes = Layer<uint8_t, 1>;
    // 1 4 6 4 1 is exact. The same kernel by other numbers rounds up from a quarter.
    EXPECT_EQ(layerDown<Bytes>({6, 6}, 2, {1, 4, 6, 4, 1}, {{0, 0}}, {2})[0], 0);
    // Both kernels give 2 * 36 / 256 = 0.28 for this pixel, yet one result is 0 and the other 1,
    // so the choice hangs on the taps as passed and not on their ratios.
    EXPECT_EQ(layerDown<Bytes>({6, 6}, 2, {2, 8, 12, 8, 2}, {{0, 0}}, {2})[0], 1);
    EXPECT_EQ(layerDown<Bytes>({6, 6}, 2, {1, 4, 6, 4, 1}, {{0, 0}}, {255})[0], 36);
    // Groups of eight lose carries between the halves of their products.
    for (int width : {15, 16}) {
        std::vector<ImagePoint> row;
        for (int x = 0; x < width; ++x) row.push_back({x, 2});
        // The taps sum to 11. The first result row is (17 * 11 - 6 * 43) / 11, below zero and cut
        // to 0. The second is (4 * 11 + 7 * 43) / 11 = 31.4, which comes out as 31 or 32 depending
        // on the width. The third is (14 * 11 - 3 * 43) / 11 = 2.3.
        const auto dst = layerDown<Bytes>({width, 6}, 2, {-3, 5, 7, 5, -3}, row, std::vector(width, 43), 11);
        EXPECT_EQ((std::vector{dst[0], dst[8], dst[23]}), (std::vector{0, width == 16 ? 31 : 32, 2}));
    }
}

// (sum + half) / weight, where `half` lets sums up to that of a pixel's eighth rounded up go up.
template <int channels>
void expectHalved(const std::vector<int16_t>& kernel, int half, int weight) {
    using L = Layer<uint8_t, channels>;
    const int radius = kernel.size() / 2;
    // Running through all widths up to 59 covers whole groups of columns and each length of
    // remainder after them.
    for (int width = kernel.size() + 1; width < 60; ++width) {
        const ImageSize size = {width, 7}, down = {(width + 1) / 2, 4};
        const GuardedImage<uint8_t> src(size.width, size.height, channels, {.padding = 0}),
            dst(down.width, down.height, channels, {.padding = 0});
        src.randomize(width, 0, 20);
        const DownState<L> state(size, 2, kernel);
        ASSERT_EQ(L::down(src.data(), src.step(), size, dst.data(), dst.step(), down, state.state), StatusOk);
        for (int i = 0; i < down.width * down.height * channels; ++i) {
            const int x = i / channels % down.width, y = i / channels / down.width, c = i % channels;
            // With half 9 and weight 16 a sum of 7 gives 16 / 16 = 1 and a sum of 6 gives 0, so
            // 7/16 already goes up. With 128 and 256 only true halves do, and 144 lets 112 / 256,
            // again 7/16, go up.
            int sum = half;
            for (int n = 0; n < int(kernel.size() * kernel.size()); ++n) {
                const int row = n / kernel.size(), column = n % kernel.size();
                sum += kernel[row] * kernel[column] *
                       src.at(mirrored(2 * x + column - radius, width), mirrored(2 * y + row - radius, 7), c);
            }
            ASSERT_EQ(dst.at(x, y, c), sum / weight) << width << " wide: " << x << ", " << y << ", " << c;
        }
    }
}

TEST(LayerDown, HalvesBytesExactly) {
    expectHalved<1>({1, 2, 1}, 9, 16);
    expectHalved<3>({1, 2, 1}, 9, 16);
    expectHalved<1>({1, 4, 6, 4, 1}, 128, 256);
    expectHalved<3>({1, 4, 6, 4, 1}, 144, 256);

    // 7/16: the caller's rounding decides whether it becomes a half.
    const auto halved = [] {
        // Element 5 is the second pixel of the second row, centred on source pixel (2, 2). The
        // three ones weigh 4, 2 and 1 there, which makes 7/16.
        return layerDown<Layer<uint8_t, 1>>({8, 6}, 2, {1, 2, 1}, {{2, 2}, {1, 2}, {1, 1}}, {1, 1, 1})[5];
    };
    EXPECT_EQ(halved(), 1);
    // The rounding mode belongs to the thread and outlives the test, so it has to be set back to
    // nearest before other tests run.
    _MM_SET_ROUNDING_MODE(_MM_ROUND_DOWN);
    EXPECT_EQ(halved(), 0);
    _MM_SET_ROUNDING_MODE(_MM_ROUND_NEAREST);
}

// With ones for pixels and taps far below the centre's, each order of additions loses other bits.
template <int channels>
std::vector<int> lastBits(int width, const std::vector<int>& taps) {
    using L = Layer<float, channels>;
    const int radius = taps.size(), height = 2 * radius + 2;
    const ImageSize size = {width, height}, down = {(width + 1) / 2, (height + 1) / 2};
    const DownState<L> state(size, 2, std::vector<float>(2 * radius + 1, 1));
    // The kernel is written into the state after initialisation, because initialisation would
    // normalise it. The ones passed above only reserve room for the right number of taps.
    float* const kernel = kernelOf<float>(state.state);
    kernel[radius] = 1;
    // A float just above 1 has steps of 2^-23, so a tap t is worth t/16 of a step. Both sides get
    // the same tap, and adding it alone to 1 can vanish where adding the pair does not.
    for (int j = 1; j <= radius; ++j) kernel[radius - j] = kernel[radius + j] = std::ldexp(taps[j - 1], -27);
    const std::vector<float> src(width * height * channels, 1);
    std::vector<float> dst(down.width * down.height * channels);
    EXPECT_EQ(L::down(src.data(), 4 * channels * width, size, dst.data(), 4 * channels * down.width, down, state.state),
              StatusOk);
    std::vector<int> bits;
    // Counts steps above 1, for the first row only. Subtracting 1 and scaling by a power of two
    // loses nothing, so the number is exact.
    for (int i = 0; i < down.width * channels; ++i) bits.push_back(std::ldexp(dst[i] - 1, 23));
    return bits;
}

TEST(LayerDown, AddsFloatsInAnOrderThatDependsOnThePlace) {
    // Exact sums would give 2.25 steps in each column: 18/16 from the taps, once for rows and once
    // for columns. The 3s and 4s are rounding alone, and since all pixels are equal, changes along
    // the row show a change in the order of additions.
    EXPECT_EQ(lastBits<1>(8, {5, 4}), (std::vector{3, 4, 4, 3}));
    EXPECT_EQ(lastBits<1>(14, {5, 4, 7}), (std::vector{5, 5, 4, 4, 4, 4, 5}));
    EXPECT_EQ(lastBits<1>(38, {3, 7, 4, 4, 2, 5, 1, 3}),
              (std::vector{7, 7, 7, 7, 6, 6, 6, 6, 6, 6, 6, 6, 8, 8, 8, 7, 7, 7, 7}));
    EXPECT_EQ(lastBits<3>(9, {6}), (std::vector{2, 2, 2, 1, 1, 1, 1, 1, 1, 2, 2, 2, 2, 2, 2}));
    EXPECT_EQ(lastBits<3>(12, {7, 2, 4}), (std::vector{3, 3, 3, 3, 3, 3, 4, 4, 4, 4, 4, 4, 4, 3, 3, 3, 3, 3}));
    // The order changes by value and not by pixel: index 27 is the first channel of pixel 9 and
    // gets 5, while its other two channels get 6.
    std::vector<int> expected(42, 7);
    std::fill_n(&expected[12], 16, 5);
    std::fill_n(&expected[28], 2, 6);
    EXPECT_EQ(lastBits<3>(27, {4, 6, 4, 3, 2, 1, 3, 6}), expected);
}

TEST(LayerDownState, ReportsPublicSizes) {
    // Returns the size of the state and then that of the level buffer.
    const auto sizes = [](auto function, ImageSize size, int taps, float rate = 2) {
        int bytes = 0, levelBytes = 0;
        EXPECT_EQ(function(size, rate, taps, &bytes, &levelBytes), StatusOk);
        return std::vector{bytes, levelBytes};
    };
    EXPECT_EQ(sizes(vemiPyramidLayerDownGetSize_16u_C1R, {40, 30}, 5), (std::vector{7042, 320}));
    EXPECT_EQ(sizes(vemiPyramidLayerDownGetSize_8u_C1R, {40, 30}, 5), (std::vector{4582, 320}));
    EXPECT_EQ(sizes(vemiPyramidLayerDownGetSize_32f_C3R, {640, 480}, 5), (std::vector{3734452, 5120}));
    EXPECT_EQ(sizes(vemiPyramidLayerDownGetSize_16u_C1R, {5, 5}, 5), (std::vector{1370, 40}));
    EXPECT_EQ(sizes(vemiPyramidLayerDownGetSize_16u_C1R, {4, 30}, 5), (std::vector{2758, 240}));
    int bytes = 1, levelBytes = 2;
    EXPECT_EQ(vemiPyramidLayerDownGetSize_32f_C3R({INT32_MAX, 9}, 2, 3, &bytes, &levelBytes), StatusSizeAboveLimit);
    EXPECT_EQ(vemiPyramidLayerDownGetSize_32f_C3R({9, 9}, 2, INT32_MAX, &bytes, &levelBytes), StatusSizeAboveLimit);
    // Four taps have no centre and are refused. The sentinels 1 and 2 checked below have to
    // survive all three failures.
    EXPECT_EQ(vemiPyramidLayerDownGetSize_8u_C1R({9, 9}, 2, 4, &bytes, &levelBytes), StatusBadArgument);
    EXPECT_EQ((std::vector{bytes, levelBytes}), (std::vector{1, 2})) << "a failure writes nothing";
    // The public formula exceeds 31 bits; the functions need far less.
    EXPECT_LT(sizes(vemiPyramidLayerDownGetSize_32f_C3R, {30000, 30000}, 3)[0], 4 << 20);
}

TEST(LayerDownState, NormalisesTheLeftHalfOfTheKernel) {
    const struct {
        std::vector<int16_t> kernel, words;
        Status status;
    } cases[] = {
        {{1, 4, 6, 4, 1}, {256, 1024, 1536, 1024, 256}, StatusOk},
        {{1, 2, 3, 4, 5}, {455, 910, 1365, 910, 455}, StatusKernelNotSymmetric},
        {{-3, 7, 10, 7, -3}, {-683, 1592, 2275, 1592, -683}, StatusOk},
        {{1, -1, 0, -1, 1}, {1, -1, 0, -1, 1}, StatusOk},
    };
    // 16-bit taps are stored in units of 1/4096 and rounded down: -3 * 4096 / 18 = -682.7 becomes
    // -683, and 7 gives 1592 from 1592.9. The weight comes from the left half, mirrored: 1 2 3 4 5
    // counts as 1 2 3 2 1, weight 9, and is stored that way despite its error status. A kernel of
    // weight 0 cannot be divided and is kept as it is.
    for (const auto& c : cases) {
        const DownState<Layer<uint16_t, 3>> state({9, 9}, 2, c.kernel);
        EXPECT_EQ(state.initStatus, c.status);
        const int16_t* const kernel = kernelOf<int16_t>(state.state);
        EXPECT_EQ(std::vector(kernel, kernel + 5), c.words);
    }
    // The centre reaches 4, which is one too many for 16 bits; with 12 the kernel would lose its weight.
    const DownState<Layer<uint8_t, 1>> sharp({9, 9}, 2, {-3, 8, -3});
    EXPECT_EQ(kernelOf<int16_t>(sharp.state)[1], 32767);
    // An even image must come out unchanged even though the centre tap was cut by one. With the
    // middle pixel at 0 the exact result is 100 * (4 - 64) / 4 = -1500, so the byte stops at 0
    // instead of wrapping.
    EXPECT_EQ((layerDown<Layer<uint8_t, 1>>({9, 9}, 2, {-3, 8, -3}, {}, {}, 100)), std::vector(25, 100));
    EXPECT_EQ((layerDown<Layer<uint8_t, 1>>({9, 9}, 2, {-3, 8, -3}, {{4, 4}}, {0}, 100)[12]), 0);
    EXPECT_EQ((DownState<Layer<uint8_t, 1>>({9, 9}, 2, {-5, 12, -5}).initStatus), StatusBadArgument);

    const DownState<Layer<uint8_t, 1>> bytes({9, 9}, 2, {1, 4, 6, 4, 1});
    // Byte taps have twice the resolution of 16-bit ones: 4 / 16 is 2048 out of 8192. Floats store
    // the quotient itself.
    EXPECT_EQ(kernelOf<int16_t>(bytes.state)[1], 2048);
    const DownState<Layer<float, 1>> floats({9, 9}, 2, {1, 4, 6, 4, 1});
    EXPECT_EQ(kernelOf<float>(floats.state)[1], 0.25f);
}

TEST(LayerDownState, ServesImagesUpToItsWidth) {
    const DownState<Layer<uint8_t, 1>> state({40, 30}, 2, {1, 2, 1});
    std::vector<uint8_t> src(60 * 60), dst(30 * 30);
    const auto down = [&](ImageSize from, ImageSize to) {
        return vemiPyramidLayerDown_8u_C1R(src.data(), 60, from, dst.data(), 30, to, state.state);
    };
    // The state was made for 40 x 30. Smaller images are accepted whether or not halving leads to
    // their size, and so is a height of 60; a width of 41 is refused. The result size has to match
    // as well: 30 columns give 15, not 16.
    EXPECT_EQ(down({20, 15}, {10, 8}), StatusOk);
    EXPECT_EQ(down({30, 20}, {15, 10}), StatusOk) << "no level of its own";
    EXPECT_EQ(down({30, 20}, {16, 10}), StatusBadSize);
    EXPECT_EQ(down({1, 1}, {1, 1}), StatusOk);
    EXPECT_EQ(down({40, 60}, {20, 30}), StatusOk);
    EXPECT_EQ(down({41, 30}, {21, 15}), StatusBadSize);
}

TEST(LayerDownState, ServesItsTypeAndChannelsOnly) {
    // The state remembers its type and channel count. Without that check a float or three-channel
    // call would read byte taps and one-channel tables as its own.
    const DownState<Layer<uint8_t, 1>> state({8, 8}, 2, {1, 2, 1});
    float src[64] = {}, dst[16];
    EXPECT_EQ(vemiPyramidLayerDown_32f_C1R(src, 32, {8, 8}, dst, 16, {4, 4}, state.state), StatusBadArgument);
    const uint8_t colours[192] = {};
    uint8_t smaller[48];
    EXPECT_EQ(vemiPyramidLayerDown_8u_C3R(colours, 24, {8, 8}, smaller, 12, {4, 4}, state.state), StatusBadArgument);
}

TEST(LayerDown, ReportsTheFirstFaultInItsOrder) {
    uint16_t image[64] = {};
    int16_t kernel[] = {1, 2, 1};
    uint8_t memory[4096];
    PyramidLayerDownState* state = nullptr;
    const auto init = [&](ImageSize size, float rate, int taps, int mode, uint8_t* levels) {
        return vemiPyramidLayerDownInit_16u_C1R(&state, size, rate, kernel, taps, mode, memory, levels);
    };
    // Nearly all arguments are wrong here, and mode 3 is reported before the null pointers. The
    // calls after it use mode 2 and repair one fault at a time: the missing level buffer comes
    // before the rate, and an empty image is reported although that buffer is missing too.
    EXPECT_EQ(vemiPyramidLayerDownInit_16u_C1R(nullptr, {0, 0}, 0, nullptr, 0, 3, nullptr, nullptr), StatusBadArgument);
    EXPECT_EQ(init({8, 8}, 0, 3, 2, nullptr), StatusNullPointer);
    EXPECT_EQ(init({8, 0}, 0, 3, 2, nullptr), StatusBadSize);
    EXPECT_EQ(init({8, 8}, 1, 3, 2, memory), StatusBadArgument);
    EXPECT_EQ(init({8, 8}, 2, 1, 2, memory), StatusBadArgument);
    // The failed calls must leave the caller's pointer alone.
    EXPECT_EQ(state, nullptr);
    ASSERT_EQ(init({8, 3}, 2, 3, 2, nullptr), StatusOk) << "small images need no level buffer";

    const auto down = [&](int srcStep, ImageSize size, int dstStep, ImageSize dstSize) {
        return vemiPyramidLayerDown_16u_C1R(image, srcStep, size, image, dstStep, dstSize, state);
    };
    EXPECT_EQ(vemiPyramidLayerDown_16u_C1R(image, 0, {0, 0}, image, 0, {0, 0}, nullptr), StatusNullPointer);
    // The source size comes before the steps and the result size after them. Eight 16-bit pixels
    // take 16 bytes and four take 8, so 15 and 7 are too short, and short steps win over the odd
    // 17. The height of 9 is reported once both steps are right.
    EXPECT_EQ(down(0, {0, 3}, 0, {4, 2}), StatusBadSize);
    EXPECT_EQ(down(15, {8, 3}, 8, {4, 2}), StatusBadStep);
    EXPECT_EQ(down(17, {8, 3}, 7, {4, 9}), StatusBadStep);
    EXPECT_EQ(down(17, {8, 3}, 8, {4, 9}), StatusMisalignedStep);
    EXPECT_EQ(down(16, {8, 3}, 8, {4, 9}), StatusBadSize);
    EXPECT_EQ(down(16, {8, 3}, 8, {4, 2}), StatusOk);
}

}  // namespace
