/*
 * Checks flood fills that join pixels equal to the seed, within a range around the seed, or within
 * a step from their neighbour, for three pixel types. The typed suite runs each fill on generated
 * images and compares pixels, area and bounding box with a simple reference that grows the region
 * pixel by pixel. Adapters bring the differing signatures into one form, so that a single check
 * serves them all. The remaining tests fix bounds at the limits of a type, NaN, the order of
 * argument checks and buffer sizes.
 */
#include <gtest/gtest.h>

#include <algorithm>
#include <functional>
#include <vector>

#include "support/guarded.h"
#include "vemcv.h"

namespace {

template <class T>
struct Fills;
// Maps a pixel type to its functions, so that typed tests can name them by kind; the type suffix
// is pasted into each function name. Only two one-channel variants are listed, one for each kind
// of bound.
#define FILLS(type, T)                                                          \
    template <>                                                                 \
    struct Fills<T> {                                                           \
        static constexpr auto equal4 = vemiFloodFill_4Con_##type##_C3IR;        \
        static constexpr auto equal8 = vemiFloodFill_8Con_##type##_C3IR;        \
        static constexpr auto range4 = vemiFloodFill_Range4Con_##type##_C3IR;   \
        static constexpr auto range8 = vemiFloodFill_Range8Con_##type##_C3IR;   \
        static constexpr auto grad4 = vemiFloodFill_Grad4Con_##type##_C3IR;     \
        static constexpr auto grad8 = vemiFloodFill_Grad8Con_##type##_C3IR;     \
        static constexpr auto grad8C1 = vemiFloodFill_Grad8Con_##type##_C1IR;   \
        static constexpr auto range4C1 = vemiFloodFill_Range4Con_##type##_C1IR; \
    };
FILLS(8u, uint8_t)
FILLS(16u, uint16_t)
FILLS(32f, float)

// Whether a pixel joins from a neighbour; both have up to three values.
template <class T>
using Joins = std::function<bool(const T* from, const T* to, const T* seed)>;

// The bounds differ on purpose of the comparison: swapped bounds, or a step measured from the
// wrong pixel, change the region. From 0 a step reaches 2, but from 2 it goes down only to 1.
constexpr int lower = 1, upper = 2;

template <class T>
class FloodFill : public testing::Test {
protected:
    // Fills a random image and compares with pixel-by-pixel growth on a copy.
    template <int channels, class Fill>
    void check(ImageSize size, bool diagonals, bool gradient, T newValue, Joins<T> joins, Fill fill) {
        const GuardedImage<T> image(size.width, size.height, channels, {.padding = 2 * sizeof(T), .gap = 1});
        image.randomize(size.width, 0, channels == 1 ? 4 : 2);
        const ImagePoint seed = {size.width / 2, size.height / 3};
        // The teeth are columns of 0 between columns of 9, joined by the middle row of zeros. 9 is
        // beyond the upper bound of 2, so the teeth can't merge sideways, not even diagonally. The
        // seed, at y = 3 / 3 = 1, lies in the joining row.
        if (size.height == 3) {  // a comb, on which more runs wait at a time than on any other image
            for (int i = 0; i < size.width * channels; ++i) {
                image.at(0, 1, i) = 0;
                image.at(0, 0, i) = image.at(0, 2, i) = i / channels % 2 * 9;
            }
        }
        std::vector<T> expected = image.values();
        // Joining is decided on the original values. Reading from the painted copy would let the
        // new value attract or stop neighbours.
        const std::vector<T> before = expected;
        const auto pixel = [&](int x, int y) { return &before[(y * size.width + x) * channels]; };
        // Set when a pixel is queued, not when it is visited, so that none enters the region twice
        // and the region's length is the area.
        std::vector<bool> found(size.width * size.height);
        std::vector<ImagePoint> region = {seed};
        found[seed.y * size.width + seed.x] = true;
        // The region is both the queue and the result. It grows inside the loop, so it is walked
        // by index, and the point is copied out of it: a reference would dangle once push_back
        // reallocates.
        for (size_t i = 0; i < region.size(); ++i) {
            const auto [x, y] = region[i];
            std::fill_n(&expected[(y * size.width + x) * channels], channels, newValue);
            for (int ny = std::max(y - 1, 0); ny <= std::min(y + 1, size.height - 1); ++ny) {
                for (int nx = std::max(x - 1, 0); nx <= std::min(x + 1, size.width - 1); ++nx) {
                    // Without diagonals, a neighbour must share the row or the column. The centre
                    // pixel needs no test of its own, as it is already marked.
                    if ((!diagonals && nx != x && ny != y) || found[ny * size.width + nx]) continue;
                    if (!joins(pixel(x, y), pixel(nx, ny), pixel(seed.x, seed.y))) continue;
                    found[ny * size.width + nx] = true;
                    region.push_back({nx, ny});
                }
            }
        }

        int32_t bytes;
        (gradient ? vemiFloodFillGetSize_Grad : vemiFloodFillGetSize)(size, &bytes);
        const GuardedBuffer buffer(bytes, 1);
        const T values[] = {newValue, newValue, newValue}, lowers[] = {lower, lower, lower},
                uppers[] = {upper, upper, upper};
        FloodFillRegion result;
        EXPECT_EQ(fill(image.data(), image.step(), size, seed, values, lowers, uppers, &result, buffer.data()),
                  StatusOk);
        EXPECT_EQ(image.values(), expected);
        EXPECT_TRUE(image.paddingIntact());
        EXPECT_EQ(result.area, region.size());
        // The last channel in use is compared, the one a fill that stops early would miss.
        EXPECT_EQ(result.value[channels - 1], newValue);
        const auto byX = [](ImagePoint a, ImagePoint b) { return a.x < b.x; };
        const auto byY = [](ImagePoint a, ImagePoint b) { return a.y < b.y; };
        const auto [left, right] = std::minmax_element(region.begin(), region.end(), byX);
        const auto [top, bottom] = std::minmax_element(region.begin(), region.end(), byY);
        EXPECT_EQ(result.rect.x, left->x);
        EXPECT_EQ(result.rect.y, top->y);
        // Both ends belong to the region, so columns 3 to 5 make a width of 3.
        EXPECT_EQ(result.rect.width, right->x - left->x + 1);
        EXPECT_EQ(result.rect.height, bottom->y - top->y + 1);
    }
};
using Types = testing::Types<uint8_t, uint16_t, float>;
TYPED_TEST_SUITE(FloodFill, Types);

TYPED_TEST(FloodFill, PaintsAllThatIsConnected) {
    using T = TypeParam;
    using F = Fills<T>;
    // Turns a test on single values into one on pixels: every channel must pass. It captures by
    // copy, because the returned function outlives the parameters.
    const auto all = [](int channels, auto test) {
        return Joins<T>([=](const T* from, const T* to, const T* seed) {
            bool joins = true;
            for (int c = 0; c < channels; ++c) joins &= test(from[c], to[c], seed[c]);
            return joins;
        });
    };
    const auto equal = [](T, T to, T seed) { return to == seed; };
    // Small integer types are promoted to int here, so 0 - 1 is -1 and doesn't wrap to the top of
    // the type.
    const auto range = [](T, T to, T seed) { return to >= seed - lower && to <= seed + upper; };
    const auto step = [](T from, T to, T) { return to >= from - lower && to <= from + upper; };
    // Exact fills take no bounds; this adapter drops them to match the common call.
    const auto plain = [](auto fill) {
        return [=](T* data, int bytes, ImageSize size, ImagePoint seed, const T* value, const T*, const T*,
                   FloodFillRegion* region,
                   uint8_t* buffer) { return fill(data, bytes, size, seed, value, region, buffer); };
    };
    // One-channel fills take values where the three-channel ones take pointers.
    const auto oneChannel = [](auto fill) {
        return [=](T* data, int bytes, ImageSize size, ImagePoint seed, const T* value, const T* low, const T* high,
                   FloodFillRegion* region,
                   uint8_t* buffer) { return fill(data, bytes, size, seed, *value, *low, *high, region, buffer); };
    };
    for (const ImageSize size : {ImageSize{1, 1}, {1, 60}, {2, 9}, {3, 90}, {7, 1}, {12, 11}, {99, 3}, {100, 40}}) {
        // 50 lies outside all bounds; 1 within most, where painted pixels can't be told by their value.
        for (const T value : {50, 1}) {
            SCOPED_TRACE(testing::Message() << size.width << "x" << size.height << ", new value " << value);
            // An exact fill with the seed's own value leaves the region record untouched, which
            // check would report as a wrong area. 50 never occurs in the image, 1 may.
            if (value == 50) {
                this->template check<3>(size, false, false, value, all(3, equal), plain(F::equal4));
                this->template check<3>(size, true, false, value, all(3, equal), plain(F::equal8));
            }
            this->template check<3>(size, false, false, value, all(3, range), F::range4);
            this->template check<3>(size, true, false, value, all(3, range), F::range8);
            this->template check<3>(size, false, true, value, all(3, step), F::grad4);
            this->template check<3>(size, true, true, value, all(3, step), F::grad8);
            this->template check<1>(size, false, false, value, all(1, range), oneChannel(F::range4C1));
            this->template check<1>(size, true, true, value, all(1, step), oneChannel(F::grad8C1));
        }
    }
}

// With both bounds 0, range and step fills must behave like exact ones: from the first 4 only the
// second 4 joins, not the 3 or 5 beside them.
TYPED_TEST(FloodFill, JoinsOnlyEqualPixelsWithoutADifference) {
    using T = TypeParam;
    uint8_t buffer[1000];
    FloodFillRegion region;
    for (const auto fill : {Fills<T>::grad8C1, Fills<T>::range4C1}) {
        T row[] = {3, 4, 4, 5};
        EXPECT_EQ(fill(row, sizeof row, {4, 1}, {1, 0}, 9, 0, 0, &region, buffer), StatusOk);
        EXPECT_EQ(std::vector<T>(row, row + 4), (std::vector<T>{3, 9, 9, 5}));
    }
}

TEST(FloodFillBounds, EndWithTheType) {
    uint8_t row[] = {4, 250, 255, 239, 3, 0}, buffer[1000];
    FloodFillRegion region;
    // 250 ± 10 is 240 to 260, cut off at 255: 255 joins and 239 doesn't. An upper bound wrapped to
    // 4 would leave 255 out.
    EXPECT_EQ(vemiFloodFill_Range4Con_8u_C1IR(row, 6, {6, 1}, {1, 0}, 1, 10, 10, &region, buffer), StatusOk);
    // 3 - 10 is below zero and ends at 0, so the neighbouring 0 joins while 239 stays.
    EXPECT_EQ(vemiFloodFill_Grad4Con_8u_C1IR(row, 6, {6, 1}, {4, 0}, 2, 10, 10, &region, buffer), StatusOk);
    EXPECT_EQ(std::vector(row, row + 6), (std::vector<uint8_t>{4, 1, 1, 239, 2, 2}));
}

TEST(FloodFillFloat, TakesNoNaN) {
    float row[] = {0, NAN, -0.0f, 0};
    uint8_t buffer[1000];
    FloodFillRegion region;
    // NaN equals nothing, itself included, yet the seed always belongs to its region: the area is
    // 1.
    EXPECT_EQ(vemiFloodFill_4Con_32f_C1IR(row, 16, {4, 1}, {1, 0}, 5, &region, buffer), StatusOk);
    EXPECT_EQ(region.area, 1);
    // The first fill has painted the seed, so the NaN is put back. From the right end, 0 joins
    // -0.0 and then stops at the NaN, which gives an area of 2.
    row[1] = NAN;
    EXPECT_EQ(vemiFloodFill_Grad4Con_32f_C1IR(row, 16, {4, 1}, {3, 0}, 5, 1, 1, &region, buffer), StatusOk);
    EXPECT_EQ(region.area, 2);
}

TEST(FloodFillArguments, AreCheckedInOrder) {
    uint16_t image[40] = {};
    uint8_t buffer[1000];
    FloodFillRegion region;
    // A marker that shows whether a call wrote the region.
    region.area = -1;
    const struct {
        uint16_t* image;
        int width, step;
        ImagePoint seed;
        Status expected;
    } cases[] = {
        {nullptr, 0, 0, {9, 9}, StatusNullPointer},
        {image, 0, 0, {9, 9}, StatusBadSize},
        {image, 4, 7, {9, 9}, StatusBadStep},
        {image, 4, 9, {9, 9}, StatusMisalignedStep},
        {image, 4, 8, {4, 0}, StatusOutOfRange},
        {image, 4, 8, {0, -1}, StatusOutOfRange},
        {image, 4, 8, {3, 1}, StatusOk},
    };
    // The rows cure one fault after another. Four 16-bit pixels need 8 bytes, so a step of 7 is
    // too short and 9 is not a multiple of the pixel size; x = 4 is just past the row, and {3, 1}
    // is the last pixel.
    for (const auto& c : cases) {
        // The new value is the old one: nothing to do.
        EXPECT_EQ(vemiFloodFill_8Con_16u_C1IR(c.image, c.step, {c.width, 2}, c.seed, 0, &region, buffer), c.expected);
    }
    EXPECT_EQ(region.area, -1);
    float pixel = 1;
    // The upper difference is negative, which is refused although the lower one is valid.
    EXPECT_EQ(vemiFloodFill_Grad8Con_32f_C1IR(&pixel, 4, {1, 1}, {0, 0}, 0, 1, -0.5f, &region, buffer),
              StatusOutOfRange);
}

// The plain sizes are 6 bytes per pixel plus 32: 6 * 4 + 32 = 56 and 6 * 300 + 32 = 1832. For 2^29
// pixels that is over 3.2e9 bytes, more than the 32-bit result can hold.
TEST(FloodFillArguments, DecideTheBufferSize) {
    const struct {
        ImageSize size;
        int plain, gradient;
    } cases[] = {{{1, 1}, 38, 89}, {{2, 2}, 56, 144}, {{100, 3}, 1832, 5374}};
    int32_t bytes;
    for (const auto& c : cases) {
        EXPECT_EQ(vemiFloodFillGetSize(c.size, &bytes), StatusOk);
        EXPECT_EQ(bytes, c.plain);
        EXPECT_EQ(vemiFloodFillGetSize_Grad(c.size, &bytes), StatusOk);
        EXPECT_EQ(bytes, c.gradient);
    }
    EXPECT_EQ(vemiFloodFillGetSize({1 << 15, 1 << 14}, &bytes), StatusSizeAboveLimit);
    EXPECT_EQ(vemiFloodFillGetSize_Grad({1 << 15, 1 << 14}, &bytes), StatusSizeAboveLimit);
}

}  // namespace
