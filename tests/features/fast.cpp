/*
 * Tests FastN by building a spec, running the detector on small images and comparing its corner
 * map, score map and count with expected ones. The detector tests go through find(), which sizes
 * and initialises a spec from a Detector, asks that spec for the scratch size, and then detects in
 * one region; the steps need this order, as each uses what the earlier ones gave. The later tests
 * turn corner maps into records and check the order in which bad arguments are refused.
 */
#include <gtest/gtest.h>
#include <xmmintrin.h>

#include <algorithm>
#include <cmath>
#include <string_view>
#include <utility>
#include <vector>

#include "support/guarded.h"
#include "vemcv.h"

namespace {

constexpr int corners = FastNOptionCorner, scored = corners | FastNOptionScore, strongest = scored | FastNOptionNms;

struct Detector {
    int radius, arc, option;
    float threshold = 0;
    int bins = 0;
};

class Spec {
public:
    // The size query sits in the initialiser list because memory must exist before init writes
    // into it. Failures use EXPECT, since the ASSERT macros return from the function and so can't
    // stand in a constructor or in a function with a result.
    Spec(ImageSize size, Detector d) : memory(specSize(size, d), 3) {
        EXPECT_EQ(vemiFastNInit(size, d.radius, d.arc, d.bins, d.option, d.threshold, DataType8u, 1, get()), StatusOk);
    }
    FastNSpec* get() const { return reinterpret_cast<FastNSpec*>(memory.data()); }

private:
    static int specSize(ImageSize size, Detector d) {
        int32_t bytes = 0;
        EXPECT_EQ(vemiFastNGetSize(size, d.radius, d.arc, d.bins, d.option, DataType8u, 1, &bytes), StatusOk);
        return bytes;
    }
    GuardedBuffer memory;
};

struct Maps {
    std::vector<uint8_t> corners, scores;
    // Stays -1 if the library writes no count, which tells "not written" from "no corners".
    int32_t count = -1;
    bool operator==(const Maps&) const = default;
};

// The maps have the size of the region asked for, even if the library clips it, so callers index
// them with region.width. The expected status concerns the detection alone; the calls before it
// must succeed.
Maps find(const GuardedImage<uint8_t>& src, ImageSize size, Detector detector, ImageRect region,
          Status expected = StatusOk) {
    const Spec spec(size, detector);
    int32_t bytes = 0;
    EXPECT_EQ(vemiFastNGetBufferSize(spec.get(), {region.width, region.height}, &bytes), StatusOk);
    const GuardedBuffer buffer(bytes, 1);
    const GuardedImage<uint8_t> corners(region.width, region.height), scores(region.width, region.height);
    Maps maps;
    EXPECT_EQ(
        vemiFastN_8u_C1R(src.data(), src.step(), corners.data(), corners.step(), scores.data(), scores.step(),
                         &maps.count, {region.x, region.y}, {region.width, region.height}, spec.get(), buffer.data()),
        expected);
    EXPECT_TRUE(corners.paddingIntact() && scores.paddingIntact());
    maps.corners = corners.values();
    maps.scores = scores.values();
    return maps;
}

// When all pixels of the circle must be brighter, each of them can spoil the corner, and no other.
TEST(FastN, LooksAtTheCircle) {
    // The quarter is mirrored to give the whole circle of length pixels. Its rows have r + 1
    // characters and a space, so they start r + 2 apart: for radius 2, offset (-1, 2) reads index
    // 2 * 4 + 1 = 9, a '#'.
    const struct {
        int radius, length;
        std::string_view quarter;  // rows from the centre's down, columns from the centre's on
    } circles[] = {
        {1, 8, ".# ##"},
        {2, 12, "..# ..# ##."},
        {3, 16, "...# ...# ..#. ##.."},
        {5, 28, ".....# .....# .....# ....#. ...#.. ###..."},
        {7, 40, ".......# .......# .......# ......#. ......#. .....#.. ...##... ###....."},
        {9, 52,
         ".........# .........# .........# .........# ........#. ........#. .......#.. ......#... ....##.... "
         "####......"},
    };
    for (const auto& circle : circles) {
        const int r = circle.radius, side = 2 * r + 1;
        const GuardedImage<uint8_t> image(side, side);
        for (int y = 0; y < side; ++y) std::fill_n(&image.at(0, y), side, 9);
        image.at(r, r) = 1;
        for (int y = 0; y < side; ++y) {
            for (int x = 0; x < side; ++x) {
                if (x == r && y == r) continue;
                // The centre is 1 and the rest 9, with threshold 0 and an arc as long as the
                // circle. A single 0 is not brighter than the centre, so it turns the result from
                // 64 to 0 exactly where the detector looks.
                image.at(x, y) = 0;
                const Maps maps = find(image, {side, side}, {r, circle.length, corners}, {r, r, 1, 1});
                const bool onCircle = circle.quarter[std::abs(y - r) * (r + 2) + std::abs(x - r)] == '#';
                EXPECT_EQ(maps.corners[0], onCircle ? 0 : 64) << x - r << ", " << y - r << " of radius " << r;
                image.at(x, y) = 9;
            }
        }
    }
}

// The circle of radius 3 from straight below on, clockwise.
constexpr ImagePoint circle[] = {{3, 6}, {2, 6}, {1, 5}, {0, 4}, {0, 3}, {0, 2}, {1, 1}, {2, 0},
                                 {3, 0}, {4, 0}, {5, 1}, {6, 2}, {6, 3}, {6, 4}, {5, 5}, {4, 6}};

// The score is the smallest difference within an arc of 9, taken for the best arc. In the fifth
// case pixels 10 to 15 join 0 to 2 across the end of the list, and the smallest of the nine is 21.
// In the sixth, nine of the ten 50s form an arc without the 30s, so the score is 50.
TEST(FastN, ScoresTheBestArc) {
    const struct {
        // A difference has to exceed the threshold: 21 passes 20.9, but 20 fails 20. No two bytes
        // differ by 300, and 3e9 does not even fit an int; both must simply give no corner.
        float threshold;
        std::vector<int> excess;  // over the centre
        int corner, score;
    } cases[] = {
        {20, {21, 21, 21, 21, 21, 21, 21, 21, 21}, 64, 21},
        {20.9, {21, 21, 21, 21, 21, 21, 21, 21, 21}, 64, 21},
        {20, {21, 21, 21, 21, 20, 21, 21, 21, 21}, 0, 0},
        {20, {21, 21, 21, 21, 21, 21, 21, 21}, 0, 0},
        {20, {21, 25, 30, 0, 0, -99, 0, 0, 0, 0, 40, 40, 40, 40, 40, 40}, 64, 21},
        {20, {30, 50, 50, 50, 50, 50, 50, 50, 50, 50, 50, 30}, 64, 50},
        {0, {-7, -9, -8, -8, -8, -8, -8, -8, -8, -8, -8}, 128, 8},
        {99, {-100, -100, -100, -100, -100, -100, -100, -100, -100}, 128, 100},
        {300, {100, 100, 100, 100, 100, 100, 100, 100, 100}, 0, 0},
        {3e9, {100, 100, 100, 100, 100, 100, 100, 100, 100}, 0, 0},
    };
    for (const auto& c : cases) {
        const GuardedImage<uint8_t> image(7, 7);
        for (int i = 0; i < 16; ++i) {
            image.at(circle[i].x, circle[i].y) = 100 + (i < int(c.excess.size()) ? c.excess[i] : 0);
        }
        image.at(3, 3) = 100;
        for (const int option : {scored, strongest}) {
            const Maps maps = find(image, {7, 7}, {3, 9, option, c.threshold}, {3, 3, 1, 1});
            EXPECT_EQ(maps.corners[0], c.corner) << testing::PrintToString(c.excess);
            EXPECT_EQ(maps.scores[0], c.score) << testing::PrintToString(c.excess);
            EXPECT_EQ(maps.count, c.corner != 0);
        }
    }
}

TEST(FastN, BinsTheDirectionOfTheGradient) {
    // These go round by quarter turns, which are 15 of the 60 bins. A bin spans 6 degrees, so the
    // 45 degrees of the first direction fall between 42 and 48, in bin 7. The bin is added to the
    // 64 of a bright corner: 71, 86, 101 and 116.
    constexpr ImagePoint brightest[] = {{-1, 1}, {1, 1}, {1, -1}, {-1, -1}};
    for (const auto& [radius, arc] : {std::pair(2, 7), {3, 9}, {5, 15}}) {
        const int side = 2 * radius + 1;
        for (int i = 0; i < 4; ++i) {
            const GuardedImage<uint8_t> image(side, side);
            for (int y = 0; y < side; ++y) {
                for (int x = 0; x < side; ++x) {
                    // The bright side begins at -1, just past the middle. On the circle of radius
                    // 2 this makes 8 of 12 pixels bright, enough for an arc of 7, where a start at
                    // 0 would leave 6.
                    const int along = (x - radius) * brightest[i].x + (y - radius) * brightest[i].y;
                    image.at(x, y) = along >= -1 ? 150 + along : 100;
                }
            }
            image.at(radius, radius) = 100;
            const Detector detector = {radius, arc, corners | FastNOptionOrientation, 20, 60};
            const Maps maps = find(image, {side, side}, detector, {radius, radius, 1, 1});
            EXPECT_EQ(maps.corners[0], 64 + 7 + 15 * i) << "radius " << radius;
        }
    }
}

// Blocks of a few brightnesses give corners of all kinds, many with equal scores.
void drawBlocks(const GuardedImage<uint8_t>& image, ImageSize size) {
    const GuardedImage<uint8_t> blocks(size.width, size.height);
    blocks.randomize(1, 0, 7);
    for (int y = 0; y < size.height; ++y) {
        for (int x = 0; x < size.width; ++x) image.at(x, y) = 30 * blocks.at(x / 5, y / 4);
    }
}

TEST(FastN, KeepsWhatNoNeighbourOutscores) {
    constexpr ImageSize size = {60, 50};
    const GuardedImage<uint8_t> image(size.width, size.height);
    drawBlocks(image, size);
    const ImageRect all = {0, 0, size.width, size.height};
    const Maps found = find(image, size, {3, 9, scored, 10}, all);
    Maps expected = found;
    expected.count = 0;
    for (int i = 0; i < size.width * size.height; ++i) {
        bool kept = found.corners[i] != 0;
        // These are the eight neighbours in rows of 60 pixels. Pixels without a corner never use
        // the index, as && stops at false, so the edges of the map are no problem. Equal scores
        // don't suppress each other.
        for (int neighbour : {-61, -60, -59, -1, 1, 59, 60, 61}) {
            kept = kept && found.scores[i] >= found.scores[i + neighbour];  // none is on the frame
        }
        if (!kept) expected.corners[i] = expected.scores[i] = 0;
        expected.count += kept;
    }
    // Without corners left over and others suppressed, the comparison below would prove little.
    EXPECT_GT(expected.count, 20);
    EXPECT_LT(expected.count, found.count);
    EXPECT_EQ(find(image, size, {3, 9, strongest, 10}, all), expected);
}

TEST(FastN, FindsTheSameInARegion) {
    constexpr ImageSize size = {60, 50};
    const GuardedImage<uint8_t> image(size.width, size.height);
    drawBlocks(image, size);
    const struct {
        ImageRect region, clipped;
    } cases[] = {{{7, 9, 20, 17}, {7, 9, 20, 17}},
                 {{-2, -3, 30, 40}, {0, 0, 28, 37}},
                 {{40, 30, 100, 100}, {40, 30, 20, 20}},
                 {{2, 0, 5, 50}, {2, 0, 5, 50}},
                 {{0, 0, 3, 50}, {0, 0, 3, 50}}};
    for (const int option : {scored, strongest}) {
        const Detector detector = {3, 9, option, 10};
        const Maps whole = find(image, size, detector, {0, 0, size.width, size.height});
        for (const auto& [region, clipped] : cases) {
            const bool inside = region.width == clipped.width && region.height == clipped.height;
            const Maps maps = find(image, size, detector, region, inside ? StatusOk : StatusRoiClipped);
            int count = 0;
            for (int y = 0; y < clipped.height; ++y) {
                for (int x = 0; x < clipped.width; ++x) {
                    // Output of a clipped region starts at the first pixel of the maps, with rows
                    // still region.width apart. With suppression on, pixels at the region's edge
                    // must match too, so neighbours just outside it have to count.
                    const int i = y * region.width + x, j = (clipped.y + y) * size.width + clipped.x + x;
                    ASSERT_EQ(maps.corners[i], whole.corners[j]) << x << ", " << y << " from " << region.x;
                    ASSERT_EQ(maps.scores[i], whole.scores[j]) << x << ", " << y << " from " << region.x;
                    count += whole.corners[j] != 0;
                }
            }
            EXPECT_EQ(maps.count, count);
        }
        EXPECT_EQ(find(image, size, detector, {60, 0, 5, 5}, StatusRoiClipped).count, -1) << "beyond the image";
        EXPECT_EQ(find(image, size, detector, {0, -5, 5, 5}, StatusRoiClipped).count, -1) << "above the image";
    }
}

TEST(FastN2DToVec, ListsTheCorners) {
    constexpr ImageSize size = {3, 2};
    // A corner byte is 64 or 128 plus the bin: 69 is bright in bin 5, 131 dark in bin 3. Twelve
    // bins of 30 degrees make that 150 and 90 degrees.
    const uint8_t corners[] = {0, 69, 0, 131, 0, 64}, scores[] = {0, 37, 0, 255, 0, 1};
    const Spec plain(size, {3, 9, ::corners}), full(size, {3, 9, scored | FastNOptionOrientation, 0, 12});
    const auto list = [&](const Spec& spec, int maxLen) {
        std::vector<FastNCornerRecord> records(3, {-7, -7, -7, -7, -7, -7});
        int32_t count = -1;
        EXPECT_EQ(vemiFastN2DToVec_8u(corners, 3, scores, 3, records.data(), size, maxLen, &count, spec.get()),
                  StatusOk);
        // All corners are counted, even those that maxLen keeps out of the list.
        EXPECT_EQ(count, 3);
        std::vector<std::vector<float>> values;
        for (const auto& r : records) {
            if (r.x != -7) values.push_back({float(r.x), float(r.y), float(r.darker), float(r.bin), r.angle, r.score});
        }
        return values;
    };
    const unsigned usual = _mm_getcsr();
    // With this exception unmasked, an SSE division by zero raises a signal instead of quietly
    // giving infinity. The setting holds for the whole thread, so it is put back right after the
    // call.
    _mm_setcsr(usual & ~_MM_MASK_DIV_ZERO);
    list(plain, 9);  // no angle, and no division by no bins
    _mm_setcsr(usual);
    using Records = std::vector<std::vector<float>>;
    EXPECT_EQ(list(full, 9), (Records{{1, 0, 0, 5, 150, 37}, {0, 1, 1, 3, 90, 255}, {2, 1, 0, 0, 0, 1}}));
    EXPECT_EQ(list(plain, 1), (Records{{1, 0, 0, -1, -1, -1}}));
    EXPECT_EQ(list(plain, 0), Records());
}

TEST(FastNArguments, AreCheckedInOrder) {
    // The rows lead from all arguments wrong to none. Those further on are still wrong when one is
    // refused, so the status shows which check comes first.
    const struct {
        int width, radius, arc, bins, option, dataType, channels;
        float threshold;
        Status expected;
    } cases[] = {
        {0, 4, 0, 0, 0, 0, 0, -1, StatusBadSize},     {1, 4, 0, 0, 0, 0, 0, -1, StatusBadThreshold},
        {1, 4, 0, 0, 0, 0, 0, 0, StatusBadDataType},  {1, 4, 0, 0, 0, 1, 0, 0, StatusUnsupportedChannelCount},
        {1, 4, 0, 0, 1, 1, 1, 0, StatusBadArgument},  {1, 4, 0, 0, 6, 1, 1, 0, StatusBadArgument},
        {1, 4, 0, 0, 12, 1, 1, 0, StatusBadArgument}, {1, 4, 0, 0, 5, 1, 1, 0, StatusOutOfRange},
        {1, 4, 0, 65, 39, 1, 1, 0, StatusOutOfRange}, {1, 4, 0, 1, 39, 1, 1, 0, StatusBadArgument},
        {1, 3, 8, 0, 4, 1, 1, 0, StatusOutOfRange},   {1, 3, 17, 0, 4, 1, 1, 0, StatusOutOfRange},
        {1, 3, 9, 0, 38, 1, 1, -0.0f, StatusOk},
    };
    uint8_t memory[500];
    const auto spec = reinterpret_cast<FastNSpec*>(memory);
    // The last row has to be the one that succeeds, because the calls after the loop run with the
    // spec it leaves in memory.
    for (const auto& c : cases) {
        EXPECT_EQ(
            vemiFastNInit({c.width, 1}, c.radius, c.arc, c.bins, c.option, c.threshold, c.dataType, c.channels, spec),
            c.expected);
    }
    uint8_t pixel = 0, buffer[700];
    int32_t count;
    const auto run = [&](uint8_t* scores) {
        return vemiFastN_8u_C1R(&pixel, 1, &pixel, 1, scores, 1, &count, {0, 0}, {1, 1}, spec, buffer);
    };
    EXPECT_EQ(run(&pixel), StatusOk);
    EXPECT_EQ(run(nullptr), StatusNullPointer);
    std::fill_n(memory, 500, 0);
    EXPECT_EQ(run(&pixel), StatusBadSpecTag);
}

}  // namespace
