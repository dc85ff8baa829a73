/*
 * Checks pyramidal Lucas-Kanade optical flow for three pixel types on pictures whose motion is
 * known. Layers draws a pyramid from a formula, Flow picks the functions of a pixel type, and
 * follow() runs the needed sequence: ask for the state size, allocate, initialise the state, track
 * one point. The typed tests compare the returned place with a known shift or with a least squares
 * step computed in double, and check the status of points that get lost. The plain tests pin state
 * sizes, the order of the argument checks and sums at high contrast.
 */
#include <gtest/gtest.h>

#include <algorithm>
#include <memory>
#include <vector>

#include "support/guarded.h"
#include "vemcv.h"

namespace {

// Two smooth pictures, the second moved by `shift`, in layers that halve.
struct Scene {
    static constexpr ImageSize size = {90, 70};
    static constexpr ImagePoint32f shift = {3.3f, -2.6f};
};

// Owns the layers of one picture and describes them in `pyramid`. That description only borrows
// the arrays of the private vectors, so it must not be used after this object is gone.
template <class T>
class Layers {
public:
    Layers(ImagePoint32f shift, int levels) {
        for (int level = 0; level < levels; ++level) {
            // Halves by shifting and rounds down: 90 x 70, then 45 x 35, then 22 x 17.
            const ImageSize size = {Scene::size.width >> level, Scene::size.height >> level};
            images.push_back(std::make_unique<GuardedImage<T>>(size.width, size.height, 1, Layout{.gap = 1}));
            for (int y = 0; y < size.height; ++y) {
                for (int x = 0; x < size.width; ++x) {
                    // Maps a pixel back to full size, so every layer samples the same formula:
                    // pixel (10, 5) of layer 2 stands for (40, 20). Subtracting the shift moves
                    // the content by plus `shift`.
                    const double u = (x << level) - shift.x, v = (y << level) - shift.y;
                    // The two waves add at most 50 each, so values stay within 20 to 220 and fit
                    // even 8 bits.
                    images[level]->at(x, y) =
                        120 + 50 * std::sin(u * 0.21) * std::cos(v * 0.17) + 50 * std::sin(u * 0.09 - v * 0.13 + 1);
                }
            }
            data.push_back(reinterpret_cast<uint8_t*>(images[level]->data()));
            sizes.push_back(size);
            // Size of the layer relative to the bottom one: 1, 0.5, 0.25.
            scales.push_back(1.0 / (1 << level));
            steps.push_back(images[level]->step());
        }
        // Filled in after the loop, because each push_back may move the arrays that these pointers
        // refer to. The top level is an index, so a single layer gives 0.
        pyramid = {data.data(), sizes.data(), scales.data(), steps.data(), nullptr, levels - 1};
    }

    Pyramid pyramid;

private:
    std::vector<std::unique_ptr<GuardedImage<T>>> images;
    std::vector<uint8_t*> data;
    std::vector<ImageSize> sizes;
    std::vector<double> scales;
    std::vector<int32_t> steps;
};

// What one tracking call wrote for its single point.
struct Result {
    ImagePoint32f place;
    int status;
    float error;
};

// Maps a pixel type to its two functions and its data type code, so that one test body serves all
// three types.
template <class T>
struct Flow;
template <>
struct Flow<uint8_t> {
    static constexpr auto init = vemiOpticalFlowPyrLKInit_8u_C1R;
    static constexpr auto follow = vemiOpticalFlowPyrLK_8u_C1R;
    static constexpr int type = DataType8u;
};
template <>
struct Flow<uint16_t> {
    static constexpr auto init = vemiOpticalFlowPyrLKInit_16u_C1R;
    static constexpr auto follow = vemiOpticalFlowPyrLK_16u_C1R;
    static constexpr int type = DataType16u;
};
template <>
struct Flow<float> {
    static constexpr auto init = vemiOpticalFlowPyrLKInit_32f_C1R;
    static constexpr auto follow = vemiOpticalFlowPyrLK_32f_C1R;
    static constexpr int type = DataType32f;
};

template <class T>
Result follow(const Pyramid& first, const Pyramid& second, ImagePoint32f point, ImagePoint32f guess, ImageSize region,
              int side = 11, int iterations = 30, float threshold = 0.001f) {
    int32_t bytes;
    // EXPECT rather than ASSERT, which can't be used in a function that returns a value.
    EXPECT_EQ(vemiOpticalFlowPyrLKGetSize(side, region, Flow<T>::type, 0, &bytes), StatusOk);
    const GuardedBuffer block(bytes, 5);
    OpticalFlowPyrLKState* state;
    EXPECT_EQ(Flow<T>::init(&state, region, side, 0, block.data()), StatusOk);
    // Start values that the tests don't accept as results, so an output that was never written
    // shows up.
    int8_t status = 99;
    float error = -1;
    // `guess` goes in as the start of the search in the second picture and comes out as the place
    // found. The level comes from the first pyramid, so the second one needs at least as many
    // layers.
    EXPECT_EQ(Flow<T>::follow(&first, &second, &point, &guess, &status, &error, 1, side, first.topLevel, iterations,
                              threshold, state),
              StatusOk);
    return {guess, status, error};
}

template <class T>
class OpticalFlow : public testing::Test {};
using Types = testing::Types<uint8_t, uint16_t, float>;
TYPED_TEST_SUITE(OpticalFlow, Types);

TYPED_TEST(OpticalFlow, FollowsPoints) {
    for (int levels : {1, 3}) {
        const Layers<TypeParam> first({0, 0}, levels), second(Scene::shift, levels);
        // Gradients of all layers at once, of the upper ones, and around each point.
        for (ImageSize region : {ImageSize{91, 71}, {50, 40}, {1, 1}}) {
            // The last two points lie so near the edge that their 11 x 11 windows stick out:
            // around x = 85 the window reaches x = 90, one past the last column.
            for (ImagePoint32f point : {ImagePoint32f{40.25f, 30}, {20, 44.5f}, {85, 4}, {2, 60}}) {
                SCOPED_TRACE(testing::Message() << levels << " levels, region " << region.width << ", point " << point.x
                                                << ", " << point.y);
                // The guess is the starting point itself, so the whole shift has to be found.
                const Result result = follow<TypeParam>(first.pyramid, second.pyramid, point, point, region);
                ASSERT_EQ(result.status, OpticalFlowFound);
                EXPECT_NEAR(result.place.x, point.x + Scene::shift.x, 0.1);
                EXPECT_NEAR(result.place.y, point.y + Scene::shift.y, 0.1);
                EXPECT_GE(result.error, 0);
                EXPECT_LT(result.error, 0.6);
            }
        }
    }
}

// One step solves the least squares of the differences against the gradients.
TYPED_TEST(OpticalFlow, TakesTheLeastSquaresStep) {
    ImageSize size = {21, 21};
    const GuardedImage<TypeParam> image(size.width, size.height);
    // A bowl with its lowest point at (10, 10) and values from 0 to 200. Clamping repeats the edge
    // pixels, which the gradients of the reference need at the border: pixel(-1, 10) equals
    // pixel(0, 10), which is 100.
    const auto pixel = [](int x, int y) {
        x = std::clamp(x, 0, 20) - 10;
        y = std::clamp(y, 0, 20) - 10;
        return x * x + y * y;
    };
    for (int y = 0; y < 21; ++y) {
        for (int x = 0; x < 21; ++x) image.at(x, y) = pixel(x, y);
    }
    uint8_t* data = reinterpret_cast<uint8_t*>(image.data());
    double scale = 1;
    int32_t step = image.step();
    const Pyramid pyramid = {&data, &size, &scale, &step, nullptr, 0};

    for (int side : {5, 9, 19}) {
        for (ImagePoint p : {ImagePoint{9, 12}, {2, 17}, {18, 3}}) {
            double xx = 0, xy = 0, yy = 0, bx = 0, by = 0;
            // Clips the window so that y and x + 1 stay at 19 or less. Side 19 around (9, 12)
            // gives x from 0 to 18 and y from 3 to 19.
            for (int y = std::max(0, p.y - side / 2); y <= std::min(19, p.y + side / 2); ++y) {
                for (int x = std::max(0, p.x - side / 2); x <= std::min(18, p.x + side / 2); ++x) {
                    // The guess lies one pixel to the right, so first picture (x, y) is held
                    // against second picture (x + 1, y). At (9, 12) that is 5 - 4 = 1.
                    const double change = pixel(x, y) - pixel(x + 1, y);
                    double dx = 0, dy = 0;
                    for (int i = -1; i <= 1; ++i) {
                        // Scharr weights. They sum to 16 / 32 over a distance of two pixels, which
                        // gives the slope per pixel: at x = 12 in the bowl (9 - 1) / 2 = 4, the
                        // derivative of the square at 2.
                        const double weight = (i == 0 ? 10 : 3) / 32.0;
                        dx += weight * (pixel(x + 1, y + i) - pixel(x - 1, y + i));
                        dy += weight * (pixel(x + i, y + 1) - pixel(x + i, y - 1));
                    }
                    xx += dx * dx;
                    xy += dx * dy;
                    yy += dy * dy;
                    bx += dx * change;
                    by += dy * change;
                }
            }
            // The step solves the 2 x 2 system of the gradient sums by Cramer's rule, and its two
            // parts are the fractions added to the guess below.
            const double determinant = xx * yy - xy * xy;
            // The first region is larger than the image, the second smaller. Both have to give the
            // same step.
            for (ImageSize region : {ImageSize{22, 22}, {1, 1}}) {
                SCOPED_TRACE(testing::Message() << "side " << side << ", region " << region.width << ", at " << p.x);
                const Result result = follow<TypeParam>(pyramid, pyramid, {float(p.x), float(p.y)},
                                                        {float(p.x + 1), float(p.y)}, region, side, 1);
                EXPECT_NEAR(result.place.x, p.x + 1 + (yy * bx - xy * by) / determinant, 2e-3);
                EXPECT_NEAR(result.place.y, p.y + (xx * by - xy * bx) / determinant, 2e-3);
                // Allows 30 iterations but with a threshold of 100 pixels. The first step stays
                // below it, so the search has to stop exactly where the single iteration did.
                const Result patient = follow<TypeParam>(pyramid, pyramid, {float(p.x), float(p.y)},
                                                         {float(p.x + 1), float(p.y)}, region, side, 30, 100);
                EXPECT_EQ(patient.place.x, result.place.x) << "no step is worth another try";
            }
        }
    }
}

// Each kind of loss has its own status: 3 for a position outside or not a number, 2 for a layer
// without an image, 1 for a window without any gradient. Where the place is checked, the guess
// comes back unchanged.
TYPED_TEST(OpticalFlow, TellsWherePointsGetLost) {
    const Layers<TypeParam> first({0, 0}, 3), second({0, 0}, 3);
    for (ImageSize region : {ImageSize{91, 71}, {1, 1}}) {
        SCOPED_TRACE(region.width);
        const Result outside = follow<TypeParam>(first.pyramid, second.pyramid, {40, 30}, {400, 30}, region);
        EXPECT_EQ(outside.status, 3);
        EXPECT_EQ(outside.error, 0);
        EXPECT_EQ(outside.place.x, 400);
        const Result nowhere = follow<TypeParam>(first.pyramid, second.pyramid, {NAN, 30}, {40, 30}, region);
        EXPECT_EQ(nowhere.status, 3);

        // The copy shares its arrays with `second`, so the image list is replaced as a whole
        // rather than edited. Just the middle layer is missing, in the second pyramid first and
        // then in the first one.
        Pyramid missing = second.pyramid;
        uint8_t* images[] = {missing.layerImages[0], nullptr, missing.layerImages[2]};
        missing.layerImages = images;
        EXPECT_EQ(follow<TypeParam>(first.pyramid, missing, {40, 30}, {40, 30}, region).status, 2);
        EXPECT_EQ(follow<TypeParam>(missing, second.pyramid, {40, 30}, {40, 30}, region).status, 2);

        const GuardedImage<TypeParam> flat(90, 70);
        // A range from 7 to 7 makes every pixel equal. All gradient sums are then 0, and so is the
        // determinant, so no step can be solved.
        flat.randomize(0, 7, 7);
        uint8_t* image = reinterpret_cast<uint8_t*>(flat.data());
        int32_t step = flat.step();
        // Borrows the size and scale of the 90 x 70 bottom layer. The top level must drop to 0,
        // since the new lists have one entry.
        Pyramid same = first.pyramid;
        same.layerImages = &image;
        same.layerSteps = &step;
        same.topLevel = 0;
        const Result uniform = follow<TypeParam>(same, same, {40, 30}, {41, 31}, region);
        EXPECT_EQ(uniform.status, 1);
        EXPECT_EQ(uniform.error, 0);
        EXPECT_EQ(uniform.place.x, 41);
    }
}

TYPED_TEST(OpticalFlow, TakesStatesOfItsOwnTypeOnly) {
    const Layers<TypeParam> layers({0, 0}, 1);
    // The three functions share one signature, which lets a plain list hold them. A state is good
    // for the tracking function of the same pixel type and refused by the other two.
    for (auto init : {Flow<uint8_t>::init, Flow<uint16_t>::init, Flow<float>::init}) {
        uint8_t block[4000];
        OpticalFlowPyrLKState* state;
        ASSERT_EQ(init(&state, {1, 1}, 3, 0, block), StatusOk);
        ImagePoint32f point = {9, 9};
        int8_t status;
        float error;
        EXPECT_EQ(Flow<TypeParam>::follow(&layers.pyramid, &layers.pyramid, &point, &point, &status, &error, 1, 3, 0, 1,
                                          0, state),
                  init == Flow<TypeParam>::init ? StatusOk : StatusBadArgument);
    }
}

// Stripes two pixels wide make x - 1 and x + 1 differ at each pixel inside a band of rows. With
// weights that sum to 16 a gradient reaches 16 * 255 = 4080, and its square over 27 * 27 pixels
// adds up to about 1.2e10, more than 32 bits hold.
TEST(OpticalFlow, SumsTheLargestContrasts) {
    const GuardedImage<uint8_t> first(64, 40), second(64, 40);
    for (int y = 0; y < 40; ++y) {
        for (int x = 0; x < 64; ++x) {
            first.at(x, y) = (x / 2 + y / 8) % 2 * 255;
            // Half the contrast, 127 instead of 255, keeps large differences between the pictures
            // even at the right place.
            second.at(x, y) = (x / 2 + y / 8) % 2 * 255 / 2;
        }
    }
    ImageSize size = {64, 40};
    double scale = 1;
    int32_t step = first.step();
    uint8_t *a = first.data(), *b = second.data();
    const Pyramid from = {&a, &size, &scale, &step, nullptr, 0}, to = {&b, &size, &scale, &step, nullptr, 0};
    const Result result = follow<uint8_t>(from, to, {32, 20}, {32, 20}, {1, 1}, 27);
    EXPECT_EQ(result.status, OpticalFlowFound);
    // The pictures differ in brightness, so no exact match exists. The point just has to stay
    // near.
    EXPECT_NEAR(result.place.x, 32, 1.5);
    EXPECT_NEAR(result.place.y, 20, 1.5);
}

TEST(OpticalFlow, ReportsStateSizes) {
    int32_t size = 0;
    const struct { int type, bytes; } cases[] = {{DataType8u, 1002}, {DataType16u, 2436}, {DataType32f, 2292}};
    for (const auto& c : cases) {
        EXPECT_EQ(vemiOpticalFlowPyrLKGetSize(1, {1, 1}, c.type, 0, &size), StatusOk);
        EXPECT_EQ(size, c.bytes);
        EXPECT_EQ(vemiOpticalFlowPyrLKGetSize(INT32_MAX, {1, 1}, c.type, 0, &size), StatusSizeAboveLimit);
        // 900 million pixels: at three bytes or more for each, the size no longer fits an int32_t.
        EXPECT_EQ(vemiOpticalFlowPyrLKGetSize(1, {30000, 30000}, c.type, 0, &size), StatusSizeAboveLimit);
    }
    // Each of these calls mends the fault reported before it, which shows the order: window size,
    // data type, pointer.
    EXPECT_EQ(vemiOpticalFlowPyrLKGetSize(0, {1, 1}, 7, 0, nullptr), StatusBadSize);
    EXPECT_EQ(vemiOpticalFlowPyrLKGetSize(1, {1, 1}, 7, 0, nullptr), StatusBadDataType);
    EXPECT_EQ(vemiOpticalFlowPyrLKGetSize(1, {1, 1}, 1, 0, nullptr), StatusNullPointer);
}

TEST(OpticalFlow, ChecksItsArgumentsInOrder) {
    uint8_t block[4000];
    OpticalFlowPyrLKState* state;
    EXPECT_EQ(vemiOpticalFlowPyrLKInit_8u_C1R(nullptr, {0, 5}, 3, 0, nullptr), StatusBadSize);
    EXPECT_EQ(vemiOpticalFlowPyrLKInit_8u_C1R(nullptr, {5, 5}, 3, 0, block), StatusNullPointer);
    ASSERT_EQ(vemiOpticalFlowPyrLKInit_8u_C1R(&state, {5, 5}, 3, 0, block), StatusOk);

    const Layers<uint8_t> layers({0, 0}, 1);
    ImagePoint32f point = {9, 9};
    int8_t status = 99;
    float error;
    const auto call = [&](int count, int side, int maxLevel, int iterations, float threshold, float* pError) {
        return vemiOpticalFlowPyrLK_8u_C1R(&layers.pyramid, &layers.pyramid, &point, &point, &status, pError, count,
                                           side, maxLevel, iterations, threshold, state);
    };
    // Faults are removed from the front one by one: pointer, point count, then the even window
    // side.
    EXPECT_EQ(call(0, 4, -1, 0, -1, nullptr), StatusNullPointer);
    EXPECT_EQ(call(0, 3, -1, 0, -1, &error), StatusBadSize);
    EXPECT_EQ(call(1, 4, -1, 0, -1, &error), StatusBadSize);
    // Level, iterations and threshold share one status, so from here each call has a single fault.
    EXPECT_EQ(call(1, 3, -1, 1, 0, &error), StatusBadArgument);
    EXPECT_EQ(call(1, 3, 1, 1, 0, &error), StatusBadArgument) << "the pyramids have one layer";
    EXPECT_EQ(call(1, 3, 0, 0, 0, &error), StatusBadArgument);
    EXPECT_EQ(call(1, 3, 0, 1, -1, &error), StatusBadArgument);
    EXPECT_EQ(status, 99) << "a failure writes nothing";
}

}  // namespace
