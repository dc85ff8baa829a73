#include <gtest/gtest.h>

#include <algorithm>
#include <cstring>
#include <optional>
#include <vector>

#include "support/guarded.h"
#include "vemcv.h"

namespace {

// A state for a mask, in memory that is exactly large enough.
class Inpainting {
public:
    Inpainting(const GuardedImage<uint8_t>& mask, ImageSize size, float radius, int32_t flags, int32_t channels)
        : size(size), channels(channels), distances(size.width, size.height) {
        int32_t bytes = 0;
        vemiFastMarchingGetBufferSize_8u32f_C1R(size, &bytes);
        vemiFastMarching_8u32f_C1R(mask.data(), mask.step(), distances.data(), distances.step(), size, 0,
                                   GuardedBuffer(bytes).data());
        EXPECT_EQ(vemiInpaintGetSize(mask.data(), mask.step(), size, radius, flags, channels, &stateSize, &bufferSize),
                  StatusOk);
        memory.emplace(stateSize, 1);
        buffer.emplace(bufferSize, 1);
        const auto init = channels == 1 ? vemiInpaintInit_8u_C1R : vemiInpaintInit_8u_C3R;
        EXPECT_EQ(init(&state, distances.data(), distances.step(), mask.data(), mask.step(), size, radius, flags,
                       memory->data(), buffer->data()),
                  StatusOk);
    }

    std::vector<uint8_t> fill(const GuardedImage<uint8_t>& src) const {
        const GuardedImage<uint8_t> dst(size.width, size.height, channels, {.padding = 5});
        const auto function = channels == 1 ? vemiInpaint_8u_C1R : vemiInpaint_8u_C3R;
        EXPECT_EQ(function(src.data(), src.step(), dst.data(), dst.step(), size, state, buffer->data()), StatusOk);
        EXPECT_TRUE(dst.paddingIntact());
        EXPECT_EQ(function(src.data(), src.step(), src.data(), src.step(), size, state, buffer->data()), StatusOk);
        EXPECT_EQ(src.values(), dst.values()) << "in place";
        return dst.values();
    }

    const ImageSize size;
    const int32_t channels;
    const GuardedImage<float> distances;
    int32_t stateSize = 0, bufferSize = 0;
    std::optional<GuardedBuffer> memory, buffer;
    InpaintState* state = nullptr;
};

// One hole inside the image and one at its corner.
void drawHoles(const GuardedImage<uint8_t>& mask, ImageSize size) {
    for (int y = 0; y < size.height; ++y) {
        for (int x = 0; x < size.width; ++x) {
            mask.at(x, y) = (x >= 3 && x <= 5 && y >= 2 && y <= 4) || (x == size.width - 1 && y < 2);
        }
    }
}

// The expected values come from a plain model that follows the definition step by step.
TEST(Inpaint, WeighsTheKnownNeighbours) {
    const ImageSize size = {9, 7};
    const GuardedImage<uint8_t> mask(size.width, size.height);
    drawHoles(mask, size);
    const struct {
        int32_t flags;
        float radius;
        std::vector<int> expected;
    } cases[] = {
        {InpaintAlongDistance, 1.5f, {187, 145, 78, 126, 180, 83, 134, 191, 97, 136, 211}},
        {InpaintAlongDistance, 3, {188, 158, 76, 126, 161, 95, 124, 144, 103, 132, 157}},
        {InpaintAlongEdges, 1.5f, {122, 86, 79, 132, 176, 82, 129, 183, 94, 128, 177}},
        {InpaintAlongEdges, 3, {163, 123, 79, 126, 171, 86, 125, 166, 95, 126, 165}},
    };
    for (const auto& c : cases) {
        const GuardedImage<uint8_t> src(size.width, size.height);
        for (int y = 0; y < size.height; ++y) {
            for (int x = 0; x < size.width; ++x) src.at(x, y) = x * x * 3 + y * 17 + (x > y) * 60;
        }
        const std::vector<uint8_t> before = src.values(), masked = mask.values();
        const std::vector<uint8_t> after = Inpainting(mask, size, c.radius, c.flags, 1).fill(src);
        std::vector<int> filled;
        for (size_t i = 0; i < after.size(); ++i) {
            if (masked[i]) {
                filled.push_back(after[i]);
            } else {
                EXPECT_EQ(after[i], before[i]);
            }
        }
        EXPECT_EQ(filled, c.expected) << "flags " << c.flags << ", radius " << c.radius;
    }
}

TEST(Inpaint, TreatsEachChannelAsAnImage) {
    const ImageSize size = {31, 23};
    const GuardedImage<uint8_t> mask(size.width, size.height);
    mask.randomize(1, 0, 3);
    for (int y = 0; y < size.height; ++y) {
        for (int x = 0; x < size.width; ++x) mask.at(x, y) = mask.at(x, y) == 0 && x > 8;
    }
    for (const int32_t flags : {InpaintAlongDistance, InpaintAlongEdges}) {
        const GuardedImage<uint8_t> colour(size.width, size.height, 3), gray(size.width, size.height);
        const Inpainting one(mask, size, 4, flags, 1), three(mask, size, 4, flags, 3);
        colour.randomize(2);
        const std::vector<uint8_t> source = colour.values(), result = three.fill(colour);
        for (int c = 0; c < 3; ++c) {
            for (size_t i = 0; i < source.size() / 3; ++i) gray.at(i % size.width, i / size.width) = source[3 * i + c];
            std::vector<uint8_t> channel;
            for (size_t i = c; i < result.size(); i += 3) channel.push_back(result[i]);
            EXPECT_EQ(channel, one.fill(gray)) << "flags " << flags << ", channel " << c;
        }
    }
}

TEST(Inpaint, TakesAnyStepForASingleRow) {
    const ImageSize size = {9, 1};
    const GuardedImage<uint8_t> mask(size.width, size.height), src(size.width, size.height);
    for (int x = 0; x < size.width; ++x) {
        mask.at(x, 0) = x == 4;
        src.at(x, 0) = mask.at(x, 0) ? 0 : 100;
    }
    const Inpainting inpainting(mask, size, 3, InpaintAlongEdges, 1);
    constexpr int32_t step = INT32_MAX;
    EXPECT_EQ(vemiInpaint_8u_C1R(src.data(), step, src.data(), step, size, inpainting.state, inpainting.buffer->data()),
              StatusOk);
    EXPECT_EQ(src.values(), std::vector<uint8_t>(size.width, 100));
}

TEST(Inpaint, ContinuesAPlainSurface) {
    const ImageSize size = {20, 14};
    const GuardedImage<uint8_t> mask(size.width, size.height), src(size.width, size.height);
    drawHoles(mask, size);
    for (int y = 0; y < size.height; ++y) {
        for (int x = 0; x < size.width; ++x) src.at(x, y) = mask.at(x, y) ? 7 * x : 100;
    }
    EXPECT_EQ(Inpainting(mask, size, 5, InpaintAlongEdges, 1).fill(src), std::vector<uint8_t>(20 * 14, 100));
}

// Callers may look into the state: 26 words, then the specifications and, from a multiple of 64 on, the images.
TEST(Inpaint, LaysOutItsState) {
    const ImageSize size = {100, 90};
    const GuardedImage<uint8_t> mask(size.width, size.height);
    for (int y = 0; y < size.height; ++y) std::fill_n(&mask.at(0, y), size.width, 0);
    mask.at(50, 40) = 1;
    const Inpainting inpainting(mask, size, 1, InpaintAlongDistance, 1);
    EXPECT_EQ(inpainting.stateSize, 448 + 256 + 64 + 2 * 5 * 64 + 3 * 5 * 64 + 64);
    int32_t words[26];
    memcpy(words, inpainting.state, sizeof words);
    const int32_t start = reinterpret_cast<intptr_t>(inpainting.state), data = (start + 448 + 63) & -64;
    EXPECT_EQ(
        std::vector<int32_t>(words, words + 26),
        (std::vector<int32_t>{data + 320,  data + 640,  data + 1280, data + 1600, data + 960, data + 256, data,
                              start + 104, start + 264, 100,         90,          5,          5,          1,
                              0,           1,           48,          38,          5,          5,          0x3F800000,
                              4,           64,          64,          64,          64}));
}

TEST(Inpaint, ChecksWhatItIsGiven) {
    const ImageSize size = {9, 7};
    const GuardedImage<uint8_t> mask(size.width, size.height), image(size.width, size.height, 3);
    drawHoles(mask, size);
    int32_t stateSize = -1, bufferSize = -1;
    const auto getSize = [&](float radius, int32_t flags, int32_t channels) {
        return vemiInpaintGetSize(mask.data(), mask.step(), size, radius, flags, channels, &stateSize, &bufferSize);
    };
    EXPECT_EQ(getSize(0.999f, 2, 2), StatusBadArgument);
    EXPECT_EQ(getSize(NAN, 0, 1), StatusBadArgument);
    EXPECT_EQ(getSize(1, 2, 2), StatusBadArgument);
    EXPECT_EQ(getSize(1, 0, 2), StatusBadChannelCount);
    EXPECT_EQ(getSize(1e30f, 0, 1), StatusSizeAboveLimit);
    EXPECT_EQ(stateSize, -1);
    EXPECT_EQ(bufferSize, -1);

    const Inpainting gray(mask, size, 2, InpaintAlongDistance, 1);
    const auto init = [&](int distanceStep, int maskStep) {
        InpaintState* state;
        return vemiInpaintInit_8u_C1R(&state, gray.distances.data(), distanceStep, mask.data(), maskStep, size, 2,
                                      InpaintAlongDistance, gray.memory->data(), gray.buffer->data());
    };
    EXPECT_EQ(init(36, 8), StatusBadStep);
    EXPECT_EQ(init(35, 9), StatusBadStep);
    EXPECT_EQ(init(37, 9), StatusMisalignedStep);

    const auto fill = [&](auto function, ImageSize imageSize, int step, uint8_t* buffer) {
        return function(image.data(), step, image.data(), step, imageSize, gray.state, buffer);
    };
    uint8_t* const buffer = gray.buffer->data();
    EXPECT_EQ(fill(vemiInpaint_8u_C1R, {9, 6}, 1, nullptr), StatusBadSize);
    EXPECT_EQ(fill(vemiInpaint_8u_C1R, size, 8, nullptr), StatusBadStep);
    EXPECT_EQ(fill(vemiInpaint_8u_C1R, size, 9, nullptr), StatusNullPointer);
    EXPECT_EQ(fill(vemiInpaint_8u_C3R, size, 27, buffer), StatusBadChannelCount);
}

TEST(Inpaint, FillsOnlyWhatHasADistance) {
    const ImageSize size = {9, 7};
    const GuardedImage<uint8_t> mask(size.width, size.height), src(size.width, size.height);
    drawHoles(mask, size);
    src.randomize(1);
    const std::vector<uint8_t> before = src.values();
    Inpainting inpainting(mask, size, 2, InpaintAlongDistance, 1);
    const auto restart = [&](uint8_t* buffer) {
        return vemiInpaintInit_8u_C1R(&inpainting.state, inpainting.distances.data(), inpainting.distances.step(),
                                      mask.data(), mask.step(), size, 2, InpaintAlongDistance,
                                      inpainting.memory->data(), buffer);
    };
    for (int y = 0; y < size.height; ++y) std::fill_n(&inpainting.distances.at(0, y), size.width, 0.f);
    EXPECT_EQ(restart(inpainting.buffer->data()), StatusOk);
    EXPECT_EQ(inpainting.fill(src), before);

    // Without a mask there is nothing to do, and no buffer is needed.
    for (int y = 0; y < size.height; ++y) std::fill_n(&mask.at(0, y), size.width, 0);
    EXPECT_EQ(restart(nullptr), StatusOk);
    EXPECT_EQ(inpainting.fill(src), before);
}

TEST(Inpaint, RemembersNothingOfTheLastImage) {
    const ImageSize size = {9, 7};
    const GuardedImage<uint8_t> mask(size.width, size.height);
    drawHoles(mask, size);
    Inpainting inpainting(mask, size, 2, InpaintAlongEdges, 1);
    // Distances beyond the mask lead to pixels whose surroundings have no gradients yet.
    for (int y = 0; y < size.height; ++y) std::fill_n(&inpainting.distances.at(0, y), size.width, 1.f);
    vemiInpaintInit_8u_C1R(&inpainting.state, inpainting.distances.data(), inpainting.distances.step(), mask.data(),
                           mask.step(), size, 2, InpaintAlongEdges, inpainting.memory->data(),
                           inpainting.buffer->data());
    const auto fill = [&](unsigned seed) {
        const GuardedImage<uint8_t> src(size.width, size.height);
        src.randomize(seed);
        return inpainting.fill(src);
    };
    const std::vector<uint8_t> first = fill(1);
    fill(2);
    EXPECT_EQ(fill(1), first);
}

}  // namespace
