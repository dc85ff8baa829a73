/*
 * Compares the Canny functions, pixel for pixel, with a plain reference that thins the gradient
 * magnitude to ridges and then spreads edges along them. The reference takes the gradient as a
 * callable, so the same code serves derivatives given as images and derivatives computed here from
 * an image with a border. Random images use thresholds that no magnitude can equal; separate tests
 * with a lone gradient or two pixels settle what happens at equality. The remaining tests fix the
 * order of the argument checks and the buffer sizes.
 */
#include <gtest/gtest.h>

#include <cmath>
#include <string>
#include <vector>

#include "support/border_rule.h"
#include "support/guarded.h"
#include "vemcv.h"

namespace {

template <class T>
constexpr auto canny = vemiCanny_32f8u_C1R;
template <>
constexpr auto canny<int16_t> = vemiCanny_16s8u_C1R;
// These take the norm as an extra argument before the buffer; the ones above have none and are
// expected to use L1.
template <class T>
constexpr auto cannyL = vemiCanny_32f8u_C1R_L;
template <>
constexpr auto cannyL<int16_t> = vemiCanny_16s8u_C1R_L;

struct Gradient {
    int dx, dy;
};

// The ridges of the magnitude that touch, through other ridges, one above the high threshold.
std::vector<uint8_t> findEdges(ImageSize size, double low, double high, int norm, auto gradient) {
    const auto inside = [&](int x, int y) { return x >= 0 && y >= 0 && x < size.width && y < size.height; };
    // Pixels outside the image, and those at or below the low threshold, count as 0, so they can
    // neither be ridges nor suppress a neighbour. The result is narrowed to float before it is
    // compared.
    const auto magnitude = [&](int x, int y) -> float {
        if (!inside(x, y)) return 0;
        const auto [dx, dy] = gradient(x, y);
        const float m = norm == GradientNormL1 ? std::abs(dx) + std::abs(dy) : std::hypot(dx, dy);
        return m > low ? m : 0;
    };
    enum { Ridge = 1, Edge = 255 };
    std::vector<uint8_t> pixels(size.width * size.height);
    for (int y = 0; y < size.height; ++y) {
        for (int x = 0; x < size.width; ++x) {
            const auto [dx, dy] = gradient(x, y);
            // With dx = 0 this is infinite, or NaN when dy is 0 too. Both fail the comparisons
            // below and select the vertical neighbours; a zero gradient is then dropped because
            // its magnitude does not exceed anything.
            const double steepness = std::abs(double(dy) / dx);
            // The limits are the tangents of 67.5 and 22.5 degrees, which round the direction to
            // one of four. Gradient (10, -8) has steepness 0.8 and opposite signs, so u = 1 and v
            // = -1: it is compared with (x - 1, y + 1) and (x + 1, y - 1).
            const int u = steepness < 2.41421356, v = steepness < 0.41421356 ? 0 : u && dx * dy < 0 ? -1 : 1;
            const float m = magnitude(x, y), before = magnitude(x - u, y - v), after = magnitude(x + u, y + v);
            // Ties are resolved by position. Of two equal neighbours along a row or column the
            // first stays and the second goes, which keeps the ridge one pixel wide; on a diagonal
            // an equal neighbour on either side removes the pixel.
            const bool kept = m > before && (m > after || (m == after && u * v == 0));
            pixels[y * size.width + x] = !kept ? 0 : m > high ? Edge : Ridge;
        }
    }
    // Repeats until a whole pass changes nothing. Updating in place carries an edge far to the
    // right and down in one pass, but a chain leading up or left may need a pass for each pixel.
    for (std::vector<uint8_t> old; old != pixels;) {
        old = pixels;
        for (int i = 0; i < size.width * size.height; ++i) {
            const int x = i % size.width, y = i / size.width;
            for (int j = 0; j < 9; ++j) {
                const int nx = x + j % 3 - 1, ny = y + j / 3 - 1;
                if (pixels[i] && inside(nx, ny) && pixels[ny * size.width + nx] == Edge) pixels[i] = Edge;
            }
        }
    }
    // Ridges that no edge reached are still 1 here and are dropped.
    for (uint8_t& pixel : pixels) pixel = pixel == Edge ? 255 : 0;
    return pixels;
}

template <class T>
class CannyFromDerivatives : public testing::Test {};
using Types = testing::Types<int16_t, float>;
TYPED_TEST_SUITE(CannyFromDerivatives, Types);

TYPED_TEST(CannyFromDerivatives, FindsConnectedRidges) {
    using T = TypeParam;
    for (const ImageSize size : {ImageSize{1, 1}, {1, 7}, {3, 2}, {5, 1}, {7, 3}, {9, 4}, {39, 25}, {64, 9}}) {
        const Layout odd = {.padding = 2 * sizeof(T), .gap = 1};
        const GuardedImage<T> dx(size.width, size.height, 1, odd), dy(size.width, size.height, 1, odd);
        const GuardedImage<int16_t> x(size.width, size.height), y(size.width, size.height);
        x.randomize(1, -20, 20);
        y.randomize(2, -20, 20);
        // Both pixel types get the same whole numbers, so the reference can read the integer
        // images for either.
        for (int i = 0; i < size.height; ++i) {
            std::copy_n(&x.at(0, i), size.width, &dx.at(0, i));
            std::copy_n(&y.at(0, i), size.width, &dy.at(0, i));
        }
        const auto gradient = [&](int i, int j) { return Gradient{x.at(i, j), y.at(i, j)}; };
        int32_t bytes = 0;
        ASSERT_EQ(vemiCannyGetSize_L(size, &bytes), StatusOk);
        const GuardedBuffer buffer(bytes, 1);
        // Norm 0 is not passed on: it selects the function without a norm argument.
        for (const int norm : {0, int{GradientNormL1}, int{GradientNormL2}}) {
            SCOPED_TRACE(testing::Message() << size.width << 'x' << size.height << ", norm " << norm);
            const GuardedImage<uint8_t> edges(size.width, size.height);
            // Whole-number gradients cannot hit these limits: L1 sums are whole, and 9.5 and 20.5
            // squared are 90.25 and 420.25, not whole sums of squares. Equality with the low
            // threshold must stay out because the two functions treat it differently.
            const float low = 9.5f, high = norm == GradientNormL2 ? 20.5f : 29.5f;
            const auto run = [&](auto function, auto... norm) {
                return function(dx.data(), dx.step(), dy.data(), dy.step(), edges.data(), edges.step(), size, low, high,
                                norm..., buffer.data());
            };
            ASSERT_EQ(norm ? run(cannyL<T>, norm) : run(canny<T>), StatusOk);
            EXPECT_EQ(edges.values(), findEdges(size, low, high, norm ? norm : int{GradientNormL1}, gradient));
            EXPECT_TRUE(edges.paddingIntact());
        }
    }
}

// Where in a row of 13 pixels a lone gradient is an edge; the rows below are empty.
template <class T>
std::string edgesOfOne(Gradient gradient, float low, float high, int norm) {
    std::string result;
    uint8_t buffer[2000];
    for (int x = 0; x < 13; ++x) {
        // Fresh zeros for each position, so the gradient has no rival and only the high threshold
        // decides. Three rows of 13 make 39.
        T dx[39] = {}, dy[39] = {};
        uint8_t edges[39];
        dx[x] = gradient.dx;
        dy[x] = gradient.dy;
        const int step = 13 * sizeof(T);
        const Status status = norm ? cannyL<T>(dx, step, dy, step, edges, 13, {13, 3}, low, high, norm, buffer)
                                   : canny<T>(dx, step, dy, step, edges, 13, {13, 3}, low, high, buffer);
        EXPECT_EQ(status, StatusOk);
        result += edges[x] ? '#' : '.';
    }
    return result;
}

TEST(Canny, ComparesWithTheThresholds) {
    const std::string all(13, '#'), no(13, '.');
    const int low = -32768;
    EXPECT_EQ(edgesOfOne<int16_t>({100, 100}, 50, 200, 0), no);
    // The L1 magnitude is 200, and it must exceed the high threshold, not just reach it.
    EXPECT_EQ(edgesOfOne<int16_t>({100, 100}, 50, 199, 0), all);
    EXPECT_EQ(edgesOfOne<float>({100, 100}, 50, 200, 0), no);
    EXPECT_EQ(edgesOfOne<int16_t>({100, 100}, 50, NAN, 0), no);
    // The magnitude is about 46341, although the absolute value of -32768 does not fit in 16 bits.
    EXPECT_EQ(edgesOfOne<int16_t>({low, low}, 100, 46000, GradientNormL2), all);
    EXPECT_EQ(edgesOfOne<int16_t>({low, low}, 100, 50000, GradientNormL2), no);
    // Whole groups of pixels are compared in another way.
    EXPECT_EQ(edgesOfOne<int16_t>({low, low}, 100, 65535, 0), "........#####");
    // The squares are 16777217 and 16777216, a difference that a float's 24 bits cannot hold. The
    // first twelve positions still tell them apart, the last one does not.
    EXPECT_EQ(edgesOfOne<int16_t>({4096, 1}, 100, 4096, GradientNormL2), "############.");

    // A weak pixel beside a strong one.
    for (const int norm : {0, int{GradientNormL1}}) {
        const float dx[] = {10, 5}, dy[] = {0, 0};
        uint8_t edges[2], buffer[1000];
        // The second pixel's magnitude is 5, just the low threshold. Without a norm argument it
        // counts as weak and joins the edge above it; with one it is dropped.
        const Status status = norm ? vemiCanny_32f8u_C1R_L(dx, 4, dy, 4, edges, 1, {1, 2}, 5, 9, norm, buffer)
                                   : vemiCanny_32f8u_C1R(dx, 4, dy, 4, edges, 1, {1, 2}, 5, 9, buffer);
        ASSERT_EQ(status, StatusOk);
        EXPECT_EQ(edges[0], 255);
        EXPECT_EQ(edges[1], norm ? 0 : 255) << "equal to the low threshold";
    }
}

TEST(CannyArguments, AreCheckedInOrder) {
    const float dx[2] = {};
    uint8_t edges[2], buffer[1000];
    // Most rows break several rules at once, so the expected status shows which check comes first.
    // Two floats need a step of 8, hence 7 is too short, while 9 is long enough but no multiple of
    // 4. Equal thresholds are accepted. In the last row the width in bytes is 2^32, which would
    // become 0 in 32 bits and let a step of 8 pass.
    const struct {
        int width, step, dstStep;
        float low, high;
        int norm;
        Status expected;
    } cases[] = {
        {0, 3, 0, -1, 0, 0, StatusBadSize},      {2, 7, 1, -1, 0, 0, StatusBadStep},
        {2, 8, 1, -1, 0, 0, StatusBadStep},      {2, 9, 2, -1, 0, 0, StatusMisalignedStep},
        {2, 8, 2, -1, 0, 0, StatusBadArgument},  {2, 8, 2, 3, 2, 0, StatusBadArgument},
        {2, 8, 2, 3, 3, 3, StatusBadNorm},       {2, 8, 2, 3, 3, GradientNormL2, StatusOk},
        {1 << 30, 8, 2, 3, 3, 2, StatusBadStep},
    };
    for (const auto& c : cases) {
        EXPECT_EQ(vemiCanny_32f8u_C1R_L(dx, c.step, dx, c.step, edges, c.dstStep, {c.width, 1}, c.low, c.high, c.norm,
                                        buffer),
                  c.expected);
    }
}

TEST(CannyBorder, FindsTheEdgesOfTheExtendedImage) {
    const struct {
        int filter, mask;
        std::vector<int> smooth, difference;
    } masks[] = {{DerivFilterSobel, MaskSize3x3, {1, 2, 1}, {-1, 0, 1}},
                 {DerivFilterScharr, MaskSize3x3, {3, 10, 3}, {-1, 0, 1}},
                 {DerivFilterSobel, MaskSize5x5, {1, 4, 6, 4, 1}, {-1, -2, 0, 2, 1}}};
    for (const ImageSize size : {ImageSize{1, 1}, {1, 4}, {2, 3}, {20, 2}, {30, 3}, {4, 4}, {6, 9}, {37, 12}}) {
        // The four high bits declare, side by side, whether pixels beyond the region are in
        // memory, so this runs through all 16 combinations.
        for (int border = 0; border < 0x100; border += 0x10) {
            for (const int kind : {BorderReplicate, BorderConstant}) {
                for (const auto& [filter, mask, smooth, difference] : masks) {
                    const int taps = smooth.size(), radius = taps / 2;
                    const bool top = border & 0x10, bottom = border & 0x20, left = border & 0x40, right = border & 0x80;
                    // Only the sides declared to be in memory get extra pixels, as many as the
                    // mask reaches; the function receives a pointer past them.
                    const GuardedImage<uint8_t> src(size.width + (left + right) * radius,
                                                    size.height + (top + bottom) * radius);
                    src.randomize(border + taps);
                    const auto pixel = [&](int x, int y) -> int {
                        const int column = place(x, size.width, left, right, kind);
                        const int row = place(y, size.height, top, bottom, kind);
                        if (column == none || row == none) return 77;
                        return src.at(column + left * radius, row + top * radius);
                    };
                    const auto gradient = [&](int x, int y) {
                        Gradient sum = {};
                        for (int i = 0; i < taps * taps; ++i) {
                            const int column = i % taps, row = i / taps;
                            const int value = pixel(x + column - radius, y + row - radius);
                            // The mask is separable: differences along x weighted by smoothing
                            // along y, and the reverse for dy.
                            sum.dx += value * difference[column] * smooth[row];
                            sum.dy += value * difference[row] * smooth[column];
                        }
                        return sum;
                    };
                    SCOPED_TRACE(testing::Message() << size.width << 'x' << size.height << ", border "
                                                    << (border | kind) << ", mask " << mask << ", filter " << filter);
                    int32_t bytes = 0;
                    ASSERT_EQ(vemiCannyBorderGetSize(size, 0, mask, 0, &bytes), StatusOk);
                    const GuardedBuffer buffer(bytes, 1);
                    const GuardedImage<uint8_t> edges(size.width, size.height);
                    const int norm = border & 0x20 ? GradientNormL1 : GradientNormL2;
                    const bool scharr = filter == DerivFilterScharr;
                    // Keeps the thresholds in proportion to the masks. For a unit step the 3x3
                    // Sobel mask answers 1 * 4, Scharr 1 * 16 and the 5x5 mask 3 * 16, which is 1,
                    // 4 and 12 times as much.
                    const float unit = taps == 5 ? 12 : scharr ? 4 : 1, low = 300 * unit, high = 600 * unit;
                    ASSERT_EQ(vemiCannyBorder_8u_C1R(&src.at(left * radius, top * radius), src.step(), edges.data(),
                                                     edges.step(), size, filter, mask, border | kind, 77, low, high,
                                                     norm, buffer.data()),
                              StatusOk);
                    ASSERT_EQ(edges.values(), findEdges(size, low, high, norm, gradient));
                    ASSERT_TRUE(edges.paddingIntact());
                }
            }
        }
    }
}

TEST(CannyBorderArguments, AreCheckedInOrder) {
    uint8_t pixel = 0, buffer[500];
    // Each group of rows repairs what the one before was refused for: mask, pointer, size,
    // thresholds and norm, then border. An unknown norm gives StatusBadArgument here, not
    // StatusBadNorm as in the function on derivatives.
    const struct {
        uint8_t* image;
        int width, filter, mask, border;
        float low;
        int norm;
        Status expected;
    } cases[] = {
        {nullptr, 0, 5, 55, 3, -1, 0, StatusBadMaskSize}, {nullptr, 0, 1, 44, 3, -1, 0, StatusBadMaskSize},
        {nullptr, 0, 1, 33, 3, -1, 0, StatusNullPointer}, {&pixel, 0, 1, 33, 3, -1, 0, StatusBadSize},
        {&pixel, 1, 1, 33, 3, -1, 2, StatusBadArgument},  {&pixel, 1, 2, 33, 3, 0, 3, StatusBadArgument},
        {&pixel, 1, 2, 33, 3, 10, 2, StatusBadArgument},  {&pixel, 1, 2, 33, 3, 9, 2, StatusBadBorder},
        {&pixel, 1, 2, 33, 0x101, 9, 2, StatusBadBorder}, {&pixel, 1, 2, 33, -1, 9, 2, StatusBadBorder},
        {&pixel, 1, 2, 33, 0, 9, 2, StatusBadBorder},     {&pixel, 1, 2, 33, 1, 9, 2, StatusOk},
    };
    for (const auto& c : cases) {
        EXPECT_EQ(vemiCannyBorder_8u_C1R(c.image, 1, c.image, 1, {c.width, 1}, c.filter, c.mask, c.border, 0, c.low, 9,
                                         c.norm, buffer),
                  c.expected);
    }
}

TEST(CannyArguments, DecideTheBufferSizes) {
    int32_t bytes = 0;
    // Both helpers write to the same variable, so each size has to be checked before the next
    // call.
    const auto fromDerivatives = [&](ImageSize size) { return vemiCannyGetSize(size, &bytes); };
    const auto withBorder = [&](ImageSize size, int mask) { return vemiCannyBorderGetSize(size, 0, mask, 0, &bytes); };
    EXPECT_EQ(fromDerivatives({10, 10}), StatusOk);
    EXPECT_EQ(bytes, 5 * 144 + 16 * 12 + 128);
    EXPECT_EQ(fromDerivatives({1, 65533}), StatusOk);
    // Both sides grow by 2, giving 3 * 65535 here and 12 * 12 above, but each pixel now takes 9
    // bytes instead of 5.
    EXPECT_EQ(bytes, 9 * 3 * 65535 + 16 * 3 + 128);
    EXPECT_EQ(fromDerivatives({30000, 30000}), StatusSizeAboveLimit);
    EXPECT_EQ(fromDerivatives({INT32_MAX, INT32_MAX}), StatusSizeAboveLimit);
    EXPECT_EQ(withBorder({10, 10}, 33), StatusOk);
    EXPECT_EQ(bytes, 992);
    EXPECT_EQ(withBorder({3, 100}, 55), StatusOk);
    EXPECT_EQ(bytes, 4576);
    EXPECT_EQ(withBorder({30000, 30000}, 33), StatusSizeAboveLimit);
}

}  // namespace
