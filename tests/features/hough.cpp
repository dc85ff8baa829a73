/*
 * Tests the two Hough line finders. For the standard one, search() counts votes in a plain table
 * and picks the peaks, and the library has to return the same lines in the same order, for the
 * whole plane and for regions of it. For the probabilistic one, findSegments() turns rows of text
 * into an image, runs size query, init and search in that order, and returns status and end points
 * to compare. The rest covers clamped bounds, rounding modes, buffer sizes and argument checks.
 */
#include <gtest/gtest.h>
#include <xmmintrin.h>

#include <algorithm>
#include <cmath>
#include <string_view>
#include <vector>

#include "support/guarded.h"
#include "vemcv.h"

namespace {

struct Line {
    int votes;
    float rho, theta;
    // The library returns no votes, so they don't take part. The floats must match exactly.
    bool operator==(const Line& other) const { return rho == other.rho && theta == other.theta; }
};

void PrintTo(const Line& line, std::ostream* out) { *out << line.rho << " at " << line.theta; }

// All cells at once. Sums of votes are small enough to be the same in floats.
std::vector<Line> search(const GuardedImage<uint8_t>& image, ImageSize size, PolarPoint step, int threshold,
                         PolarPoint from, PolarPoint to) {
    const int angles = int(3.14159 / step.theta) + 1;
    // For 40 by 30 pixels and a rho step of 1 this gives 141 cells with rho 0 in cell 70. The
    // table has an empty rim one cell wide, so the peak test can look at neighbours without
    // checking bounds.
    const int cells = int((2 * (size.width + size.height) + 1) / step.rho), offset = (cells - 1) / 2;
    std::vector<std::vector<int>> votes(angles + 2, std::vector<int>(cells + 2));
    // The angle for sine and cosine is summed up in floats, while the reported theta is a product.
    // The two can differ in the last bits, so they are not interchangeable.
    float angle = 0;
    for (int i = 0; i < angles; ++i, angle += step.theta) {
        if (i * step.theta < from.theta || i * step.theta > to.theta) continue;
        const int cosine = std::cos(double{angle}) * (1024 / step.rho);
        const int sine = std::sin(double{angle}) * (1024 / step.rho);
        for (int y = 0; y < size.height; ++y) {
            for (int x = 0; x < size.width; ++x) {
                // Sine and cosine are whole numbers in units of 1/1024 cell; adding 512 before the
                // shift rounds to the nearest cell. At angle 0 and a rho step of 0.5 the cosine is
                // 2048, so x = 5 lands 10 cells from the offset, which is rho 5 again.
                const int cell = ((x * cosine + y * sine + 512) >> 10) + offset;
                if (cell < int(from.rho / step.rho + offset) || cell > int(to.rho / step.rho + offset)) continue;
                if (image.at(x, y)) ++votes[i + 1][cell + 1];
            }
        }
    }
    std::vector<Line> lines;
    for (int i = 1; i <= angles; ++i) {
        for (int j = 1; j <= cells; ++j) {
            const int v = votes[i][j];
            // Comparing strictly on one side and with >= on the other lets two equal neighbours
            // yield one peak, the earlier. Diagonal neighbours are not compared.
            if (v > threshold && v > votes[i][j - 1] && v >= votes[i][j + 1] && v > votes[i - 1][j] &&
                v >= votes[i + 1][j]) {
                lines.push_back({v, (j - 1 - offset) * step.rho, (i - 1) * step.theta});
            }
        }
    }
    // Being stable, the sort leaves lines with equal votes in order of angle, then rho. This
    // decides which ones remain when room is short.
    std::stable_sort(lines.begin(), lines.end(), [](const Line& a, const Line& b) { return a.votes > b.votes; });
    return lines;
}

TEST(HoughLine, FindsTheStrongestPeaksOfTheVotes) {
    const struct {
        ImageSize size;
        PolarPoint step;
        int threshold;
    } cases[] = {{{40, 30}, {1, 0.017453292f}, 9}, {{40, 30}, {0.5f, 0.1f}, 5},
                 {{3, 50}, {2, 0.05f}, 3},         {{1, 1}, {1, 1}, 1},
                 {{40, 1}, {1, 0.5f}, 1},          {{25, 25}, {50, 3.1415f}, 1}};
    for (const auto& [size, step, threshold] : cases) {
        const GuardedImage<uint8_t> image(size.width, size.height);
        image.randomize(size.width, 0, 9);
        for (int y = 0; y < size.height; ++y) {
            // Besides the random pixels, two straight lines are drawn so that there are clear
            // peaks.
            for (int x = 0; x < size.width; ++x) image.at(x, y) = image.at(x, y) == 0 || x == 2 * y || x + y == 20;
        }
        const auto expectLines = [&](auto find, PolarPoint from, PolarPoint to) {
            const std::vector<Line> all = search(image, size, step, threshold, from, to);
            for (const int room : {1, 7, 5000}) {
                SCOPED_TRACE(testing::Message() << size.width << 'x' << size.height << ", room for " << room);
                int32_t bytes = 0, count = -1;
                ASSERT_EQ(vemiHoughLineGetSize_8u_C1R(size, step, room, &bytes), StatusOk);
                const GuardedBuffer buffer(bytes, 1);
                std::vector<PolarPoint> lines(room);
                ASSERT_EQ(find(lines.data(), room, &count, buffer.data()), StatusOk);
                ASSERT_EQ(count, std::min<int>(room, all.size()));
                for (int i = 0; i < count; ++i) EXPECT_EQ((Line{0, lines[i].rho, lines[i].theta}), all[i]) << i;
            }
        };
        const auto everywhere = [&](PolarPoint* lines, int room, int32_t* count, uint8_t* buffer) {
            return vemiHoughLine_8u32f_C1R(image.data(), image.step(), size, step, threshold, lines, room, count,
                                           buffer);
        };
        expectLines(everywhere, {-1000, 0}, {1000, 4});
        for (const PolarPoint from : {PolarPoint{-1000, 0}, {3, 0.5f}}) {
            for (const PolarPoint to : {PolarPoint{1000, 3.2f}, {14.5f, 1.9f}}) {
                const auto inRegion = [&](PolarPoint* lines, int room, int32_t* count, uint8_t* buffer) {
                    // Made anew for each call, because the library writes clamped angles back into
                    // the bounds.
                    PolarPoint bounds[] = {from, to};
                    return vemiHoughLine_Region_8u32f_C1R(image.data(), image.step(), size, lines, bounds, room, count,
                                                          step, threshold, buffer);
                };
                expectLines(inRegion, from, to);
            }
        }
    }
}

TEST(HoughLine, ClampsTheAnglesOfTheRegion) {
    const uint8_t pixel = 1;
    uint8_t buffer[10000];
    PolarPoint line;
    int32_t count;
    const auto run = [&](PolarPoint* bounds) {
        count = -1;
        return vemiHoughLine_Region_8u32f_C1R(&pixel, 1, {1, 1}, &line, bounds, 1, &count, {1, 1}, 1, buffer);
    };
    // One coordinate in the wrong order is enough to be refused: inverted has its rho reversed but
    // its theta in order. Comparisons with NAN are false, so it needs a check that doesn't take
    // "not greater" for "in order".
    PolarPoint wide[] = {{-1, -1}, {1, 5}}, inverted[] = {{1, 0}, {0, 1}}, undefined[] = {{0, NAN}, {1, 1}};
    EXPECT_EQ(run(wide), StatusOk);
    EXPECT_EQ(wide[0].theta, 0);
    EXPECT_EQ(wide[1].theta, 3.14159f);
    for (PolarPoint* bounds : {inverted, undefined}) {
        EXPECT_EQ(run(bounds), StatusInvertedRange);
        EXPECT_EQ(count, 0);
    }
}

struct Segments {
    Status status;
    std::vector<std::vector<int>> ends;
    bool operator==(const Segments&) const = default;
};

void PrintTo(const Segments& segments, std::ostream* out) {
    *out << "status " << segments.status << ", " << testing::PrintToString(segments.ends);
}

Segments findSegments(std::vector<std::string_view> rows, int threshold, int length, int gap, int room = 10,
                      PolarPoint step = {1, 0.7853982f}) {
    const ImageSize size = {int(rows[0].size()), int(rows.size())};
    const GuardedImage<uint8_t> image(size.width, size.height);
    for (int y = 0; y < size.height; ++y) {
        for (int x = 0; x < size.width; ++x) image.at(x, y) = rows[y][x] == '#';
    }
    int32_t specBytes = 0, bytes = 0, count = -1;
    EXPECT_EQ(vemiHoughProbLineGetSize_8u_C1R(size, step, &specBytes, &bytes), StatusOk);
    const GuardedBuffer memory(specBytes, 1), buffer(bytes, 1);
    const auto spec = reinterpret_cast<HoughProbLineSpec*>(memory.data());
    EXPECT_EQ(vemiHoughProbLineInit_8u32f_C1R(size, step, 0, spec), StatusOk);
    // One more than room, so that there is a valid pointer even when room is 0.
    std::vector<LineSegment> segments(room + 1);
    Segments result;
    result.status = vemiHoughProbLine_8u32f_C1R(image.data(), image.step(), size, threshold, length, gap,
                                                segments.data(), room, &count, buffer.data(), spec);
    for (int i = 0; i < count; ++i) {
        result.ends.push_back({segments[i].x1, segments[i].y1, segments[i].x2, segments[i].y2});
    }
    return result;
}

TEST(HoughProbLine, FollowsLinesAcrossGaps) {
    // The arguments after the rows are threshold, length and gap. Six pixels meet a threshold of
    // 6, whereas search() wants more votes than the threshold. A gap of 2 bridges the empty pixels
    // 5 and 6. With a gap of 1 the line ends at 4, and its length is the distance 4 - 1 = 3, not
    // the four pixels, so a minimum of 4 rejects it.
    EXPECT_EQ(findSegments({"..........", ".####..##."}, 6, 5, 2), (Segments{StatusOk, {{1, 1, 8, 1}}}));
    EXPECT_EQ(findSegments({"..........", ".####..##."}, 6, 3, 1), (Segments{StatusOk, {{1, 1, 4, 1}}}));
    EXPECT_EQ(findSegments({"..........", ".####..##."}, 6, 4, 1), (Segments{StatusOk, {}}));
    EXPECT_EQ(findSegments({"............", ".#.#.#.#.#.#"}, 6, 5, 1), (Segments{StatusOk, {{1, 1, 11, 1}}}));
    EXPECT_EQ(findSegments({".#.", ".#.", ".#.", ".#.", ".#."}, 5, 4, 0), (Segments{StatusOk, {{1, 4, 1, 0}}}));
    EXPECT_EQ(findSegments({"#.....", ".#....", "..#...", "...#..", "....#.", ".....#"}, 6, 5, 0),
              (Segments{StatusOk, {{0, 0, 5, 5}}}));
    EXPECT_EQ(findSegments({"....", "...."}, 1, 0, 0), (Segments{StatusOk, {}}));
}

TEST(HoughProbLine, DrawsPixelsInTheSameOrderEveryTime) {
    // With no gap allowed, each pixel is a segment of its own, and the order of the segments shows
    // the order of drawing: 0, 6, 3. When room runs out, those found first are kept and the status
    // says so.
    const Segments all = {StatusOk, {{0, 0, 0, 0}, {6, 0, 6, 0}, {3, 0, 3, 0}}};
    EXPECT_EQ(findSegments({"#..#..#"}, 1, 0, 0), all);
    EXPECT_EQ(findSegments({"#..#..#"}, 1, 0, 0, 2), (Segments{StatusOutputFull, {all.ends[0], all.ends[1]}}));
    EXPECT_EQ(findSegments({"#..#..#"}, 1, 0, 0, 0), (Segments{StatusOutputFull, {}}));
}

TEST(HoughProbLine, DropsVotesBesideCoarseCells) {
    // By the formula in search(), 4 by 3 pixels give 15 / 3 = 5 cells, then one, then none at all.
    // The segments are not compared; only the checks inside findSegments() apply.
    for (const float rho : {3.0f, 9.0f, 1000.0f}) findSegments({"####", "####", "####"}, 2, 0, 0, 10, {rho, 0.1f});
}

// Callers size buffers in one call and use them in another, perhaps in another rounding mode.
TEST(HoughProbLine, ReportsTheSameSizesInAnyRoundingMode) {
    // Both counts sit at the edge of a whole number: 3.14159 / 0.0314159 is about 100 and 41 / 0.1
    // about 410. Cut off to an integer, they could come out one lower in another rounding mode.
    const PolarPoint step = {0.1f, 0.0314159f};
    int32_t size = 0, bytes = 0, sameSize = 0, sameBytes = 0;
    ASSERT_EQ(vemiHoughProbLineGetSize_8u_C1R({10, 10}, step, &size, &bytes), StatusOk);
    for (const unsigned mode : {_MM_ROUND_DOWN, _MM_ROUND_UP}) {
        _MM_SET_ROUNDING_MODE(mode);
        vemiHoughProbLineGetSize_8u_C1R({10, 10}, step, &sameSize, &sameBytes);
        _MM_SET_ROUNDING_MODE(_MM_ROUND_NEAREST);
        EXPECT_EQ(sameSize, size);
        EXPECT_EQ(sameBytes, bytes);
    }
}

TEST(HoughArguments, AreCheckedInOrder) {
    const uint8_t pixel = 0;
    uint8_t buffer[5000];
    PolarPoint line;
    int32_t count;
    // Arguments are put right from left to right. For this single pixel a rho step of 2, width
    // plus height, still passes and 2.1 doesn't; the limit for theta lies between 3.1415 and
    // 3.1416.
    const struct {
        int step, width, room;
        PolarPoint delta;
        int threshold;
        Status expected;
    } cases[] = {
        {0, 0, 0, {0, 0}, 0, StatusBadStep},
        {1, 0, 0, {0, 0}, 0, StatusBadSize},
        {1, 1, 0, {0, 0}, 0, StatusBadSize},
        {1, 1, 1, {0, 1}, 1, StatusBadArgument},
        {1, 1, 1, {NAN, 1}, 1, StatusBadArgument},
        {1, 1, 1, {2.1f, 1}, 1, StatusBadArgument},
        {1, 1, 1, {2, 3.1416f}, 1, StatusBadArgument},
        {1, 1, 1, {2, 1}, 0, StatusBadArgument},
        {1, 1, 1, {0x1p-20f, 1}, 1, StatusBadArgument},  // the sums would pass 31 bits
        {1, 1, 1, {1, 1e-9f}, 1, StatusSizeAboveLimit},
        {1, 1, 1, {2, 3.1415f}, 1, StatusOk},
    };
    for (const auto& c : cases) {
        EXPECT_EQ(
            vemiHoughLine_8u32f_C1R(&pixel, c.step, {c.width, 1}, c.delta, c.threshold, &line, c.room, &count, buffer),
            c.expected);
    }
}

TEST(HoughArguments, DecideTheSizes) {
    int32_t bytes = -1, specBytes = -1;
    EXPECT_EQ(vemiHoughLineGetSize_8u_C1R({100, 50}, {1, 0.017453292f}, 10, &bytes), StatusOk);
    // 301 cells and 180 angles follow from the formulas in search(): 2 * 150 + 1, and 3.14159 /
    // 0.017453292 cut off to 179, plus 1.
    EXPECT_EQ(bytes, 16 * 301 + 160 + 256 + 8 * 180 + 448 * 50);
    EXPECT_EQ(vemiHoughLineGetSize_8u_C1R({1 << 20, 1 << 10}, {1, 1}, 10, &bytes), StatusSizeTruncated);
    EXPECT_EQ(vemiHoughProbLineGetSize_8u_C1R({100, 50}, {1, 0.017453292f}, &specBytes, &bytes), StatusOk);
    EXPECT_EQ(specBytes, 1452);
    EXPECT_EQ(bytes, 9 * 5000 + 4 * 301 * 180);
    EXPECT_EQ(vemiHoughProbLineGetSize_8u_C1R({1 << 20, 1 << 10}, {1, 1}, &specBytes, &bytes), StatusSizeAboveLimit);
    // Some 3e30 angles don't fit an int, so the limit has to be noticed before the count is
    // converted.
    EXPECT_EQ(vemiHoughProbLineGetSize_8u_C1R({9, 9}, {1, 1e-30f}, &specBytes, &bytes), StatusSizeAboveLimit);
}

}  // namespace
