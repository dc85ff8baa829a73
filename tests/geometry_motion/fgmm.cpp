/*
 * Shows small videos to the Gaussian mixture background model and checks its mask and background
 * after chosen frames. A Video owns the memory of one model: its constructor asks for the size and
 * initialises the state, frame shows it one flat picture and returns the mask value, and
 * background reads back the learnt colour. The model lives on between calls, so the order of the
 * frames matters, and parameters passed with one frame stay in force for later ones. Where pixels
 * must differ or arguments are wrong, the tests call the library directly on the state of a Video.
 */
#include <gtest/gtest.h>

#include <array>
#include <cfenv>
#include <memory>
#include <vector>

#include "support/guarded.h"
#include "vemcv.h"

namespace {

// Differs from 0 for background and 255 for foreground, so the mask tells the three outcomes
// apart.
constexpr int shadow = 127;
// Tb and Tg limit the squared distance in units of the variance: Tb for counting as background, Tg
// for joining a component. At the initial variance of 15 these limits are 16 * 15 = 240 and 9 * 15
// = 135.
const FGMMParams defaults = {.history = 100,
                             .nGauss = 3,
                             .varInit = 15,
                             .varMin = 4,
                             .varMax = 75,
                             .Tb = 16,
                             .bgRatio = 0.9f,
                             .Tg = 9,
                             .CT = 0.01f,
                             .shadowValue = shadow,
                             .shadowOn = 1,
                             .tau = 0.5f};

using Colour = std::array<int, 3>;

// A video in which all pixels have the same colour.
class Video {
public:
    // The room for components is fixed here; later frames may ask for fewer through nGauss but not
    // for more.
    explicit Video(int components = 3, ImageSize size = {5, 3}) : size(size), memory(bytes(size, components), 5) {
        EXPECT_EQ(vemiFGMMInit_8u_C3R(size, components, &defaults, state()), StatusOk);
    }

    // Const as far as the members go, but the model behind the state pointer changes with the
    // frame. A rate of -1 asks the model to derive one.
    int frame(Colour colour, double rate = -1, const FGMMParams* params = nullptr) const {
        const GuardedImage<uint8_t> src(size.width, size.height, 3), mask(size.width, size.height);
        for (int y = 0; y < size.height; ++y) {
            for (int x = 0; x < size.width; ++x) {
                for (int c = 0; c < 3; ++c) src.at(x, y, c) = colour[c];
            }
        }
        EXPECT_EQ(
            vemiFGMMForeground_8u_C3R(src.data(), src.step(), mask.data(), mask.step(), size, state(), params, rate),
            StatusOk);
        return same(mask, 0);
    }

    Colour background() const {
        const GuardedImage<uint8_t> dst(size.width, size.height, 3);
        EXPECT_EQ(vemiFGMMBackground_8u_C3R(dst.data(), dst.step(), size, state()), StatusOk);
        return {same(dst, 0), same(dst, 1), same(dst, 2)};
    }

    FGMMState* state() const { return reinterpret_cast<FGMMState*>(memory.data()); }

private:
    // Static, as it runs while the members are still being initialised.
    static int32_t bytes(ImageSize size, int components) {
        int32_t bytes = 0;
        EXPECT_EQ(vemiFGMMGetBufferSize_8u_C3R(size, components, &bytes), StatusOk);
        return bytes;
    }

    // A flat picture must give a flat result, so the pixels are compared with the first one, whose
    // value then speaks for the image.
    int same(const GuardedImage<uint8_t>& image, int channel) const {
        for (int y = 0; y < size.height; ++y) {
            for (int x = 0; x < size.width; ++x) EXPECT_EQ(image.at(x, y, channel), image.at(0, 0, channel));
        }
        EXPECT_TRUE(image.paddingIntact());
        return image.at(0, 0, channel);
    }

    const ImageSize size;
    const GuardedBuffer memory;
};

TEST(BackgroundModel, TellsForegroundFromShadowsAndBackground) {
    const Video video;
    EXPECT_EQ(video.background(), (Colour{0, 0, 0})) << "nothing seen yet";
    EXPECT_EQ(video.frame({100, 150, 200}), shadow) << "the first colour is a shade of itself";
    for (int i = 0; i < 20; ++i) EXPECT_EQ(video.frame({100 + i % 2, 150, 200}), 0);
    // The same colour darkened evenly counts as a shadow down to tau: 70 / 100 = 0.7 is above 0.5,
    // while 40 / 100 = 0.4 in the next line is below.
    EXPECT_EQ(video.frame({70, 105, 140}), shadow);
    EXPECT_EQ(video.frame({40, 60, 80}), 255) << "too dark for a shadow";
    EXPECT_EQ(video.frame({200, 150, 100}), 255);
    EXPECT_EQ(video.frame({100, 150, 200}), 0) << "still known";
    EXPECT_EQ(video.background(), (Colour{100, 150, 200}));

    FGMMParams params = defaults;
    params.shadowOn = 0;
    EXPECT_EQ(video.frame({70, 105, 140}, -1, &params), 255);
}

TEST(BackgroundModel, HeedsItsParameters) {
    // A gray of 108 lies 3 * 8 * 8 = 192 from 100 in squared distance, inside Tb * varInit = 240.
    // A variance of 10 allows just 160 and a Tb of 10 just 150, so it falls out. 109 lies 243
    // away, barely outside, and comes in once varMin raises the limit to 16 * 20 = 320.
    const struct {
        const char* what;
        void (*change)(FGMMParams&);
        int gray, usual, changed;  // after two frames of 100, and what the mask shows for it
    } cases[] = {
        {"varInit", [](FGMMParams& p) { p.varInit = 10; }, 108, 0, 255},
        {"varMin", [](FGMMParams& p) { p.varMin = 20; }, 109, 255, 0},
        {"varMax", [](FGMMParams& p) { p.varMax = 10; }, 108, 0, 255},
        {"Tb", [](FGMMParams& p) { p.Tb = 10; }, 108, 0, 255},
        {"tau", [](FGMMParams& p) { p.tau = 0.8f; }, 70, shadow, 255},
        {"shadowValue", [](FGMMParams& p) { p.shadowValue = 9; }, 70, shadow, 9},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.what);
        FGMMParams params = defaults;
        // The first pass runs with the defaults, and the change at its end takes effect in the
        // second, which starts with a new model so that nothing learnt carries over.
        for (int expected : {c.usual, c.changed}) {
            const Video video(3, {1, 1});
            for (int gray : {100, 100}) video.frame({gray, gray, gray}, 0.05, &params);
            EXPECT_EQ(video.frame({c.gray, c.gray, c.gray}, 0.05, &params), expected);
            c.change(params);
        }
    }
}

TEST(BackgroundModel, LearnsAtTheGivenOrDerivedRate) {
    const Video given, derived;
    for (const Video* video : {&given, &derived}) {
        video->frame({100, 100, 100}, 0.1);
        EXPECT_EQ(video->background(), (Colour{100, 100, 100})) << "the first frame is all there is";
    }
    given.frame({104, 96, 108}, 0.5);
    derived.frame({104, 96, 108});
    // At rate 0.5 the mean goes half of the way, from 100 to 102 for 104. The derived rate comes
    // to 1/4 in this second frame: 104 gives 101, 96 gives 99 and 108 gives 102.
    EXPECT_EQ(given.background(), (Colour{102, 98, 104}));
    EXPECT_EQ(derived.background(), (Colour{101, 99, 102}));
}

TEST(BackgroundModel, RoundsAsTheCallerSets) {
    FGMMParams params = defaults;
    // A Tg this large lets black join the component of the first colour instead of starting
    // another.
    params.Tg = 1e6f;
    params.CT = 0.4f;
    const Video video;
    std::fesetround(FE_UPWARD);
    video.frame({66, 154, 242}, -1, &params);
    // No parameters are passed, yet the result rests on the CT of 0.4 from the frame before. The
    // weight becomes 0.7 + 0.3 - 0.3 * 0.4 = 0.88, the colour moves by 0.3 / 0.88 = 15 / 44
    // towards black, and 66 * 29 / 44 is 43.5.
    video.frame({0, 0, 0}, 0.3);
    // Read before the mode is reset, as turning the means into bytes rounds too.
    const Colour background = video.background();
    std::fesetround(FE_TONEAREST);
    EXPECT_EQ(background, (Colour{44, 102, 160})) << "43.5, 101.5 and 159.5, or just less if a step rounds down";
}

TEST(BackgroundModel, ForgetsAndRelearns) {
    const Video video;
    for (int i = 0; i < 10; ++i) video.frame({10, 20, 30});
    // Counts up to the first frame with a mask of 0 and gives up at 100. Leaving CT aside, the old
    // colour keeps 0.95 of its weight per frame: 0.9025 after two, still above bgRatio, and 0.857
    // after three.
    int frames = 1;
    while (video.frame({200, 10, 90}, 0.05) != 0 && frames < 100) ++frames;
    EXPECT_GT(frames, 2);
    EXPECT_LT(frames, 60);
    // 0.95^50 is about 0.08, so the new colour by itself now holds more than the 0.9 of bgRatio,
    // and the old one no longer mixes into the background.
    for (int i = 0; i < 50; ++i) video.frame({200, 10, 90}, 0.05);
    EXPECT_EQ(video.background(), (Colour{200, 10, 90})) << "alone, as it has overtaken the old colour";
}

TEST(BackgroundModel, RelearnsAfterExtremeFrames) {
    FGMMParams params = defaults;
    params.nGauss = 5;
    params.CT = 0.05f;
    FGMMParams forgetful = params;
    forgetful.history = 0;
    // A rate of 1 leaves nothing of the old weights, and a rate of 0 gives new colours no weight.
    // The third case derives its rate from a history of 0.
    const struct {
        const char* what;
        const FGMMParams& params;
        double rate;
    } cases[] = {{"all weights pruned", params, 1}, {"nothing learnt", params, 0}, {"no history", forgetful, -1}};
    for (const auto& c : cases) {
        SCOPED_TRACE(c.what);
        const Video video(5, {1, 1});
        for (int gray : {100, 200, 50, 50, 100, 200}) video.frame({gray, gray, gray}, c.rate, &c.params);
        // Forty frames at rate 0.2 shrink earlier weights to 0.8^40, about 0.0001. A NaN left by
        // the extreme frames would not fade like that and would show in the checks below.
        for (int i = 0; i < 40; ++i) video.frame({50, 60, 70}, 0.2, &params);
        EXPECT_EQ(video.frame({50, 60, 70}, 0.2), 0);
        EXPECT_EQ(video.background(), (Colour{50, 60, 70}));
    }
}

TEST(BackgroundModel, KeepsComponentsWithoutWeight) {
    FGMMParams params = defaults;
    params.bgRatio = 1;  // takes all of them in
    const Video video(3, {1, 1});
    // The first frame counts in full even at rate 0. The 200 that follows has no weight, so it
    // adds nothing to the mean although bgRatio takes it in.
    for (int gray : {100, 200, 200}) video.frame({gray, gray, gray}, 0, &params);
    EXPECT_EQ(video.background(), (Colour{100, 100, 100}));
}

TEST(BackgroundModel, ShowsTheFirstComponentWhateverTheRatio) {
    const Video video;
    FGMMParams params = defaults;
    // This ratio is met before a component is counted, yet the first has to be used, or there
    // would be no colour to show.
    params.bgRatio = -1;
    EXPECT_EQ(video.frame({100, 150, 200}, -1, &params), shadow);
    EXPECT_EQ(video.background(), (Colour{100, 150, 200}));
}

TEST(BackgroundModel, TakesFewerOrMoreComponentsLater) {
    const Video video(3, {1, 1});
    for (int gray : {100, 100, 0, 200}) video.frame({gray, gray, gray});
    FGMMParams params = defaults;
    // Going down to 2 and to 1 leaves room for fewer components, and the one for 100 has to
    // survive.
    for (int components : {2, 3, 1}) {
        params.nGauss = components;
        EXPECT_EQ(video.frame({100, 100, 100}, -1, &params), 0) << "the most frequent colour stays known";
    }
    // nGauss is still 1 from the last frame above, so each new colour, at least 40 from the one
    // before in some channel, takes over the single component.
    for (int i = 0; i < 6; ++i) {
        video.frame({0, i * 40, 100});
        EXPECT_EQ(video.background(), (Colour{0, i * 40, 100}));
    }
}

// One model of 140 pixels and 140 models of one pixel see the same frames and must agree.
// Components that slipped from one pixel to another as their number changes would break the match.
TEST(BackgroundModel, KeepsPixelsApartWhileTheirComponentsChange) {
    constexpr int width = 70, height = 2;
    const Video whole(5, {width, height});
    std::vector<std::unique_ptr<Video>> pixels;  // each as a video of its own
    for (int i = 0; i < width * height; ++i) pixels.push_back(std::make_unique<Video>(5, ImageSize{1, 1}));

    const struct { GuardedImage<uint8_t> mask{width, height}, background{width, height, 3}; } ofWhole, ofPixels;
    const GuardedImage<uint8_t> src(width, height, 3);
    FGMMParams params = defaults;
    int frames = 0;
    for (int components : {3, 3, 5, 5, 5, 2, 2, 4, 4, 4, 1, 5, 5}) {
        SCOPED_TRACE(testing::Message() << "frame " << frames);
        params.nGauss = components;
        src.randomize(frames++ % 4);  // the colours come back
        // The results go to (x, y) of a full-sized image in both cases, so that whole images can
        // be compared after the frame.
        const auto next = [&](const Video& video, ImageSize size, int x, int y, const auto& out) {
            ASSERT_EQ(vemiFGMMForeground_8u_C3R(&src.at(x, y), src.step(), &out.mask.at(x, y), out.mask.step(), size,
                                                video.state(), &params, 0.2),
                      StatusOk);
            ASSERT_EQ(vemiFGMMBackground_8u_C3R(&out.background.at(x, y), out.background.step(), size, video.state()),
                      StatusOk);
        };
        next(whole, {width, height}, 0, 0, ofWhole);
        for (int i = 0; i < width * height; ++i) next(*pixels[i], {1, 1}, i % width, i / width, ofPixels);
        ASSERT_EQ(ofWhole.mask.values(), ofPixels.mask.values());
        ASSERT_EQ(ofWhole.background.values(), ofPixels.background.values());
    }
}

TEST(BackgroundModel, TakesMoreComponentsThanItCanCount) {
    const Video video(300, {1, 1});
    // The closest colours differ by 12 in one channel, 144 in squared distance and just over the
    // 135 of Tg, so none matches another at the initial variance. At this rate the first colour
    // keeps about 0.97 of its weight over 300 frames.
    for (int i = 0; i < 300; ++i) video.frame({i % 16 * 16, i / 16 * 12, 0}, 0.0001);
    EXPECT_EQ(video.frame({0, 0, 0}, 0.0001), 0) << "the first colour is still known";
}

TEST(BackgroundModel, ReportsBufferSizesAndChecksArguments) {
    const struct {
        ImageSize size;
        int components, bytes;
    } cases[] = {{{1, 1}, 1, 512}, {{3, 2}, 2, 768}, {{320, 240}, 5, 7776384}};
    int32_t size = 0;
    for (const auto& c : cases) {
        EXPECT_EQ(vemiFGMMGetBufferSize_8u_C3R(c.size, c.components, &size), StatusOk);
        EXPECT_EQ(size, c.bytes);
    }
    // Null is checked first, then the size, then the components; the calls carry the later errors
    // along to show it.
    EXPECT_EQ(vemiFGMMGetBufferSize_8u_C3R({0, 1}, 0, nullptr), StatusNullPointer);
    EXPECT_EQ(vemiFGMMGetBufferSize_8u_C3R({0, 1}, 0, &size), StatusBadSize);
    EXPECT_EQ(vemiFGMMGetBufferSize_8u_C3R({1, 1}, 0, &size), StatusBadArgument);
    // The true size is far beyond 32 bits and must be refused instead of wrapping to a small
    // number.
    EXPECT_EQ(vemiFGMMGetBufferSize_8u_C3R({INT32_MAX, INT32_MAX}, INT32_MAX, &size), StatusSizeAboveLimit);

    const Video video;
    uint8_t src[3] = {}, mask;
    FGMMParams params = defaults;
    const auto call = [&](int srcStep, int width, int components, uint8_t* dst) {
        params.nGauss = components;
        return vemiFGMMForeground_8u_C3R(src, srcStep, dst, 1, {width, 1}, video.state(), &params, -1);
    };
    // Here the step is checked between the pointers and the size, and the number of components
    // comes last.
    EXPECT_EQ(call(0, 0, 4, nullptr), StatusNullPointer);
    EXPECT_EQ(call(0, 0, 4, &mask), StatusBadStep);
    EXPECT_EQ(call(1, 0, 4, &mask), StatusBadSize);
    EXPECT_EQ(call(1, 16, 4, &mask), StatusBadSize) << "the model has 15 pixels";
    // 4 x 4 makes 16 pixels as well, one more than the model holds.
    EXPECT_EQ(vemiFGMMBackground_8u_C3R(src, 1, {4, 4}, video.state()), StatusBadSize);
    // The model has room for 3 components, so 4 is too many, and 0 is too few.
    EXPECT_EQ(call(1, 1, 4, &mask), StatusBadArgument);
    EXPECT_EQ(call(1, 1, 0, &mask), StatusBadArgument);
    EXPECT_EQ(vemiFGMMBackground_8u_C3R(src, 0, {0, 0}, video.state()), StatusBadStep);
}

}  // namespace
