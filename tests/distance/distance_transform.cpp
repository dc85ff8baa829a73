#include <gtest/gtest.h>
#include <xmmintrin.h>

#include <algorithm>
#include <cstdlib>
#include <limits>
#include <vector>

#include "support/guarded.h"
#include "vemcv.h"

namespace {

template <class T>
struct Functions;
#define FUNCTIONS(type, T, Metric)                                            \
    template <>                                                               \
    struct Functions<T> {                                                     \
        using Cost = Metric;                                                  \
        static constexpr auto by3x3 = vemiDistanceTransform_3x3_##type##_C1R; \
        static constexpr auto by5x5 = vemiDistanceTransform_5x5_##type##_C1R; \
    };
FUNCTIONS(8u, uint8_t, int32_t)
FUNCTIONS(8u16u, uint16_t, int32_t)
FUNCTIONS(8u32f, float, float)

template <class T>
using Costs = std::vector<typename Functions<T>::Cost>;

// Two costs are for 3x3 masks, three for 5x5.
template <class T>
std::vector<T> transform(const GuardedImage<uint8_t>& src, ImageSize size, const Costs<T>& costs) {
    const GuardedImage<T> dst(size.width, size.height, 1, {.padding = 2 * sizeof(T), .gap = 1});
    const auto function = costs.size() == 2 ? Functions<T>::by3x3 : Functions<T>::by5x5;
    EXPECT_EQ(function(src.data(), src.step(), dst.data(), dst.step(), size, costs.data()), StatusOk);
    EXPECT_TRUE(dst.paddingIntact());
    return dst.values();
}

// The cheapest way inside the image.
template <class T>
std::vector<T> shortest(const GuardedImage<uint8_t>& src, ImageSize size, const Costs<T>& costs) {
    constexpr int64_t most = sizeof(T) < 4 ? std::numeric_limits<T>::max() : 1 << 24;
    std::vector<int64_t> distances(size.width * size.height);
    for (int i = 0; i < size.width * size.height; ++i) distances[i] = src.at(i % size.width, i / size.width) ? most : 0;
    for (std::vector<int64_t> before; before != distances;) {
        before = distances;
        for (int i = 0; i < size.width * size.height; ++i) {
            for (int dy = -2; dy <= 2; ++dy) {
                for (int dx = -2; dx <= 2; ++dx) {
                    const int x = i % size.width + dx, y = i / size.width + dy, moves = dx * dx + dy * dy;
                    if (x < 0 || x >= size.width || y < 0 || y >= size.height || moves % 4 == 0) continue;
                    const size_t kind = moves == 5 ? 2 : moves - 1;
                    if (kind >= costs.size()) continue;
                    distances[i] = std::min<int64_t>(distances[i], distances[y * size.width + x] + costs[kind]);
                }
            }
        }
    }
    std::vector<T> result;
    for (int64_t d : distances) result.push_back(d == most ? std::numeric_limits<T>::max() : d);
    return result;
}

template <class T>
class DistanceTransform : public testing::Test {};
using Types = testing::Types<uint8_t, uint16_t, float>;
TYPED_TEST_SUITE(DistanceTransform, Types);

TYPED_TEST(DistanceTransform, FindsTheShortestWayToAZeroPixel) {
    using T = TypeParam;
    for (const Costs<T>& costs : {Costs<T>{1, 1},
                                  {1, 2},
                                  {2, 3},
                                  {40, 55},
                                  {1, 1, 2},
                                  {1, 2, 3},
                                  {5, 7, 11},
                                  {40, 56, 88},
                                  {4, 6, 9},
                                  {2, 2, 3}}) {
        for (const ImageSize size :
             {ImageSize{1, 1}, {1, 9}, {9, 1}, {2, 3}, {3, 7}, {7, 3}, {4, 4}, {5, 6}, {17, 9}, {36, 11}, {53, 20}}) {
            const GuardedImage<uint8_t> src(size.width, size.height, 1, {.gap = 1});
            for (const int rarity : {4, 60, 10000}) {
                SCOPED_TRACE(testing::Message() << size.width << "x" << size.height << ", " << costs.size()
                                                << " costs from " << costs[0] << ", zeros 1/" << rarity);
                for (int y = 0; y < size.height; ++y) {
                    for (int x = 0; x < size.width; ++x) src.at(x, y) = (x * 7919 + y * 4729 + 13) % 10007 % rarity;
                }
                EXPECT_EQ(transform<T>(src, size, costs), shortest<T>(src, size, costs));
            }
        }
    }
}

// Moves may pass outside the image, and only at some places: callers know these results.
TYPED_TEST(DistanceTransform, KeepsItsHabitsWithUnusualCosts) {
    using T = TypeParam;
    const struct {
        ImageSize size;
        std::vector<ImagePoint> zeros;
        Costs<T> costs;
        std::vector<T> first;  // results
    } cases[] = {
        {{3, 2}, {{0, 1}}, {3, 2}, {3, 2, 5}},
        {{3, 1}, {{0, 0}}, {3, 1}, {0, 3, 6}},
        {{12, 2}, {{11, 1}}, {3, 2}, {22, 21, 18, 17, 14, 13, 10, 9, 6, 5, 2, 3}},
        {{12, 4}, {{0, 3}, {11, 3}}, {100, 106, 50}, {150, 100, 150, 100, 150, 150, 150, 150, 100, 150, 100, 150}},
        {{12, 5}, {{0, 4}, {11, 4}}, {100, 106, 50}, {100, 150, 100, 150, 200, 150, 150, 200, 150, 100, 150, 100}},
        {{4, 4}, {{0, 0}, {3, 3}}, {2, 3, 1}, {0, 2, 2, 3, 2, 2, 1, 2, 2, 1, 3, 2, 3, 2, 2, 0}},
        {{4, 4}, {{3, 0}, {0, 3}}, {2, 3, 1}, {3, 2, 2, 0, 2, 1, 3, 2, 2, 3, 1, 2, 0, 2, 2, 4}},
    };
    for (const auto& c : cases) {
        const GuardedImage<uint8_t> src(c.size.width, c.size.height);
        src.randomize(1, 1, 255);
        for (const ImagePoint zero : c.zeros) src.at(zero.x, zero.y) = 0;
        std::vector<T> result = transform<T>(src, c.size, c.costs);
        result.resize(c.first.size());
        EXPECT_EQ(result, c.first) << c.size.width << "x" << c.size.height;
    }
}

TYPED_TEST(DistanceTransform, SaturatesWithTheLargestCosts) {
    using T = TypeParam;
    using Cost = typename Functions<T>::Cost;
    constexpr Cost most = std::numeric_limits<Cost>::max();
    const ImageSize size = {24, 5};
    const GuardedImage<uint8_t> src(size.width, size.height);
    src.randomize(1, 0, 5);
    std::vector<T> expected;
    for (uint8_t pixel : src.values()) expected.push_back(pixel ? std::numeric_limits<T>::max() : 0);
    EXPECT_EQ(transform<T>(src, size, {most, most}), expected);
    EXPECT_EQ(transform<T>(src, size, {most, most, most}), expected);
}

TYPED_TEST(DistanceTransform, ChecksItsArgumentsInOrder) {
    using T = TypeParam;
    using Cost = typename Functions<T>::Cost;
    const GuardedImage<uint8_t> src(4, 4);
    const GuardedImage<T> dst(4, 4);
    const Cost good[] = {5, 7, 11}, bad[] = {5, 7, 0};
    const int width = 4 * sizeof(T);
    const struct {
        int srcStep, dstStep;
        ImageSize size;
        const Cost* costs;
        Status expected;
    } cases[] = {
        {4, width, {0, 4}, nullptr, StatusNullPointer},
        {3, width, {4, 0}, bad, StatusBadSize},
        {3, width, {4, 4}, bad, StatusBadStep},
        {4, width - 1, {4, 4}, bad, StatusBadStep},
        {4, width, {4, 4}, bad, StatusBadDistanceMetrics},
        {4, width + 1, {4, 4}, good, sizeof(T) == 1 ? StatusOk : StatusMisalignedStep},
    };
    for (const auto& c : cases) {
        EXPECT_EQ(Functions<T>::by5x5(src.data(), c.srcStep, dst.data(), c.dstStep, c.size, c.costs), c.expected);
    }
    EXPECT_EQ(Functions<T>::by3x3(src.data(), 4, dst.data(), width, {4, 4}, bad), StatusOk);
    EXPECT_EQ(Functions<T>::by3x3(src.data(), 4, dst.data(), width, {4, 4}, bad + 1), StatusBadDistanceMetrics);
}

TEST(DistanceTransformFloat, AddsGroupsOfFourToThePixelBeforeThem) {
    const ImageSize size = {10, 4};
    const GuardedImage<uint8_t> src(size.width, size.height);
    src.randomize(1, 1, 255);
    src.at(0, 3) = 0;
    const float a = 0.3f;
    std::vector<float> expected = {0}, singly = {0};
    for (int x = 1; x < size.width; ++x) singly.push_back(singly.back() + a);
    for (int x = 1; x < 4; ++x) expected.push_back(expected.back() + a);
    for (const float ramp : {a, a + a, a + a + a, a + a + a + a}) expected.push_back(expected[3] + ramp);
    for (int x = 8; x < size.width; ++x) expected.push_back(expected.back() + a);
    ASSERT_NE(expected, singly);
    std::vector<float> result = transform<float>(src, size, {a, 0.42f, 0.66f});
    result.erase(result.begin(), result.end() - size.width);
    EXPECT_EQ(result, expected);
}

TEST(DistanceTransformFloat, AddsPixelByPixelOnTheWayBack) {
    const int width = 15;
    const GuardedImage<uint8_t> src(width, 1);
    src.randomize(1, 1, 255);
    src.at(width - 1, 0) = 0;
    std::vector<float> expected(width);
    for (int x = width - 1; x > 0; --x) expected[x - 1] = expected[x] + 0.3f;
    EXPECT_EQ(transform<float>(src, {width, 1}, {0.3f, 0.42f}), expected);
}

TEST(DistanceTransformFloat, StopsNoProgramThatTrapsOverflow) {
    const ImageSize size = {20, 9};
    const GuardedImage<uint8_t> src(size.width, size.height);
    src.randomize(1, 1, 255);
    const unsigned caller = _mm_getcsr();
    _mm_setcsr(0x1900);
    const std::vector<float> by3x3 = transform<float>(src, size, {1, 1.4f});
    const std::vector<float> by5x5 = transform<float>(src, size, {1, 1.4f, 2.2f});
    _mm_setcsr(caller);
    EXPECT_EQ(by3x3, std::vector<float>(size.width * size.height, std::numeric_limits<float>::max()));
    EXPECT_EQ(by5x5, by3x3);
}

TEST(DistanceTransformInPlace, EqualsTheOther) {
    const ImageSize size = {37, 12};
    for (const Costs<uint8_t>& costs : {Costs<uint8_t>{2, 3}, {5, 7, 11}, {4, 6, 9}}) {
        const GuardedImage<uint8_t> image(size.width, size.height);
        image.randomize(1, 0, 30);
        const auto expected = transform<uint8_t>(image, size, costs);
        const auto function = costs.size() == 2 ? vemiDistanceTransform_3x3_8u_C1IR : vemiDistanceTransform_5x5_8u_C1IR;
        EXPECT_EQ(function(image.data(), image.step(), size, costs.data()), StatusOk);
        EXPECT_EQ(image.values(), expected);
    }
}

TEST(GetDistanceTransformMask, KnowsTheUsualCosts) {
    const struct {
        int code;
        Status status;
        std::vector<float> costs;
        std::vector<int32_t> integers;
    } cases[] = {
        {DistanceMask3x3Inf, StatusOk, {1, 1, -1}, {1, 1, -1}},
        {DistanceMask3x3L1, StatusOk, {1, 2, -1}, {1, 2, -1}},
        {DistanceMask3x3L2, StatusOk, {0.955f, 1.3693f, -1}, {2, 3, -1}},
        {DistanceMask5x5Inf, StatusOk, {1, 1, 2}, {1, 1, 2}},
        {DistanceMask5x5L1, StatusOk, {1, 2, 3}, {1, 2, 3}},
        {DistanceMask5x5L2, StatusOk, {1, 1.4f, 2.1969f}, {5, 7, 11}},
        {40, StatusBadSize, {-1, -1, -1}, {-1, -1, -1}},
        {33, StatusBadArgument, {-1, -1, -1}, {-1, -1, -1}},
    };
    for (const auto& c : cases) {
        std::vector<float> costs(3, -1), same(3, -1);
        std::vector<int32_t> integers(3, -1);
        EXPECT_EQ(vemiGetDistanceTransformMask(c.code, costs.data()), c.status);
        EXPECT_EQ(vemiGetDistanceTransformMask_32f(c.code / 10, c.code % 10, same.data()), c.status);
        EXPECT_EQ(vemiGetDistanceTransformMask_32s(c.code / 10, c.code % 10, integers.data()), c.status);
        EXPECT_EQ(costs, c.costs);
        EXPECT_EQ(same, c.costs);
        EXPECT_EQ(integers, c.integers);
    }
    EXPECT_EQ(vemiGetDistanceTransformMask(-31, nullptr), StatusBadArgument);
    EXPECT_EQ(vemiGetDistanceTransformMask(-30, nullptr), StatusNullPointer);
}

}  // namespace
