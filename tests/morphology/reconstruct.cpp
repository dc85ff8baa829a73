/*
 * Checks morphological reconstruction, which spreads a marker image under a mask image and works
 * in place on the marker. reconstruct runs the library on guarded images; settle computes the same
 * result by plain repetition, and complement turns a dilation problem into the matching erosion.
 * expectBits writes images as text so that the sign of a zero and a NaN can be compared, which
 * settle is not used for. The last tests pin the order of argument checks and the buffer sizes.
 */
#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "support/guarded.h"
#include "vemcv.h"

namespace {

template <class T>
struct Functions;
#define FUNCTIONS(type, T)                                                       \
    template <>                                                                  \
    struct Functions<T> {                                                        \
        static constexpr auto dilate = vemiMorphReconstructDilate_##type##_C1IR; \
        static constexpr auto erode = vemiMorphReconstructErode_##type##_C1IR;   \
        static constexpr auto code = DataType##type;                             \
    };
FUNCTIONS(8u, uint8_t)
FUNCTIONS(16u, uint16_t)
FUNCTIONS(32f, float)
FUNCTIONS(64f, double)

template <class T>
using Pixels = std::vector<T>;

// dst starts as a copy of the marker and ends as the result, because the library overwrites it.
// The work buffer gets the size that the library asks for, and the padding of dst is checked for
// stray writes.
template <class T>
Pixels<T> reconstruct(decltype(Functions<T>::dilate) function, ImageSize size, int norm, const Pixels<T>& mask,
                      const Pixels<T>& marker) {
    const Layout layout = {.padding = 2 * sizeof(T), .gap = 1};
    const GuardedImage<T> src(size.width, size.height, 1, layout), dst(size.width, size.height, 1, layout);
    for (int y = 0; y < size.height; ++y) {
        std::copy_n(&mask[y * size.width], size.width, &src.at(0, y));
        std::copy_n(&marker[y * size.width], size.width, &dst.at(0, y));
    }
    int32_t bytes = 0;
    EXPECT_EQ(vemiMorphReconstructGetBufferSize(size, Functions<T>::code, 1, &bytes), StatusOk);
    const GuardedBuffer buffer(bytes, 1);
    EXPECT_EQ(function(src.data(), src.step(), dst.data(), dst.step(), size, buffer.data(), norm), StatusOk);
    EXPECT_TRUE(dst.paddingIntact());
    return dst.values();
}

// Lowered to the mask, every pixel rises to its highest neighbour as far as the mask allows, until nothing moves.
template <class T>
Pixels<T> settle(ImageSize size, int norm, const Pixels<T>& mask, Pixels<T> marker) {
    const auto lower = [](T a, T b) { return std::min(a, b); };
    std::transform(mask.begin(), mask.end(), marker.begin(), marker.begin(), lower);
    // before starts empty, so at least one sweep runs. Sweeping in place is allowed: values only
    // grow and stay below the mask, so the order changes the number of sweeps but not the end. A
    // NaN in the mask would keep this loop running, as NaN differs from itself.
    for (Pixels<T> before; before != marker;) {
        before = marker;
        for (int i = 0; i < size.width * size.height; ++i) {
            const int x = i % size.width, y = i / size.width;
            for (int ny = std::max(y - 1, 0); ny <= std::min(y + 1, size.height - 1); ++ny) {
                for (int nx = std::max(x - 1, 0); nx <= std::min(x + 1, size.width - 1); ++nx) {
                    // The L1 norm joins a pixel to its four straight neighbours; the other norm
                    // adds the diagonal ones.
                    if (norm == DistanceNormL1 && nx != x && ny != y) continue;
                    marker[i] = std::max(marker[i], marker[ny * size.width + nx]);
                }
            }
            marker[i] = std::min(marker[i], mask[i]);
        }
    }
    return marker;
}

// Reverses the order of values, so the largest neighbour becomes the smallest. Pixels must lie in
// 0 to 255, or the small unsigned types would wrap.
template <class T>
Pixels<T> complement(Pixels<T> pixels) {
    for (T& value : pixels) value = 255 - value;
    return pixels;
}

template <class T>
class MorphReconstruct : public testing::Test {};
using Types = testing::Types<uint8_t, uint16_t, float, double>;
TYPED_TEST_SUITE(MorphReconstruct, Types);

TYPED_TEST(MorphReconstruct, SpreadsUntilNothingMoves) {
    using T = TypeParam;
    for (const ImageSize size : {ImageSize{1, 1}, {1, 9}, {2, 5}, {3, 4}, {16, 1}, {17, 13}, {37, 20}, {61, 21}}) {
        const GuardedImage<T> high(size.width, size.height), low(size.width, size.height);
        high.randomize(1, 0, 255);
        low.randomize(2, 0, 200);
        // A light in a maze.
        Pixels<T> maze = high.values(), light(maze.size());
        // Corridors allow 200 and walls 10. A light of 180 in a corridor fills what is connected
        // to it with 180, while 10 passes over the walls and reaches everything else. If the
        // middle is a wall, the light is cut to 10 at once.
        for (T& value : maze) value = value < 160 ? 200 : 10;
        light[light.size() / 2] = 180;
        for (const int norm : {DistanceNormInf, DistanceNormL1}) {
            for (const auto& [mask, marker] : {std::pair(high.values(), low.values()), {maze, light}}) {
                SCOPED_TRACE(testing::Message() << size.width << "x" << size.height << ", norm " << norm);
                const auto expected = settle(size, norm, mask, marker);
                EXPECT_EQ(reconstruct<T>(Functions<T>::dilate, size, norm, mask, marker), expected);
                EXPECT_EQ(reconstruct<T>(Functions<T>::erode, size, norm, complement(mask), complement(marker)),
                          complement(expected));
            }
        }
    }
}

// One character a pixel: the zeros by their signs, m for -1, w for -infinity, n for a NaN.
constexpr std::string_view symbols = "+-m12wn";
constexpr double symbolValues[] = {0, -0.0, -1, 1, 2, -HUGE_VAL, NAN};

template <class T>
void expectBits(ImageSize size, std::string_view mask, std::string_view marker, std::string_view expected) {
    for (const T sign : {1, -1}) {  // eroding is dilating the negated images, also for the zeros
        const auto pixels = [sign](std::string_view text) {
            Pixels<T> values;
            for (char c : text) values.push_back(sign * T(symbolValues[symbols.find(c)]));
            return values;
        };
        std::string result;
        for (T value : reconstruct<T>(sign > 0 ? Functions<T>::dilate : Functions<T>::erode, size, DistanceNormInf,
                                      pixels(mask), pixels(marker))) {
            value *= sign;
            // The search leaves out the last symbol and returns its position when nothing matches,
            // so NaN comes out as n, and so would a value not in the table. Zeros compare equal,
            // hence the test of the sign bit.
            const auto symbol = std::find_if(symbols.begin(), symbols.end() - 1, [value](char c) {
                const double known = symbolValues[symbols.find(c)];
                return known == value && std::signbit(known) == std::signbit(value);
            });
            result += *symbol;
        }
        EXPECT_EQ(result, expected) << (sign > 0 ? "dilation" : "erosion");
    }
}

// Any other order of operands, of runs or of passes leaves another zero in one of these.
TEST(MorphReconstructFloat, SettlesZerosByTheOrderOfOperands) {
    // Texts list the pixels row by row. Zeros of either sign are equal, so the operand that a
    // maximum or minimum returns decides the sign. In the first case the third row starts with
    // five -0 for float and five +0 for double.
    const struct {
        ImageSize size;
        std::string_view mask, marker, floats, doubles;
    } cases[] = {
        {{6, 4},
         "1-+m1---12m+21221m+-1+1+",
         "--+mm+n-mm-+-+mmm--mmmmm",
         "+-+m------m+-----m+-++++",
         "+-+m------m++++++m+-++++"},
        {{4, 4}, "1+m11+m1-m+--2m2", "mm+mmmmmmmmm+mmm", "++m-++m--m----m+", "++m-++m--m----m-"},
        {{5, 4}, "2-m-+-2m21m1m2m2-2+1", "+m1m+m+mmm++mm+1mmmm", "1-m++-1m11m1m1m1-1+1", "1-m++-1m11m1m1m1-1+1"},
    };
    for (const auto& c : cases) {
        expectBits<float>(c.size, c.mask, c.marker, c.floats);
        expectBits<double>(c.size, c.mask, c.marker, c.doubles);
    }
}

TEST(MorphReconstructFloat, TakesTheMaskForANaN) {
    // The NaN in the middle is replaced by its mask value 1, which then spreads to both neighbours
    // under their limit of 2.
    expectBits<float>({3, 1}, "212", "+n+", "111");
    expectBits<double>({3, 1}, "212", "+n+", "111");
}

TEST(MorphReconstructFloat, TreatsANaNInTheMaskAsAWall) {
    // The marker's 2 under the NaN is dropped and -infinity stands there. The 1 on the left
    // reaches the second pixel but does not cross, so the right side keeps its zeros.
    expectBits<float>({6, 1}, "22n222", "1+2+++", "11w+++");
    expectBits<double>({6, 1}, "22n222", "1+2+++", "11w+++");
}

TEST(MorphReconstructArguments, AreCheckedInOrder) {
    uint16_t mask[10] = {}, marker[10] = {};
    uint8_t buffer[1000];
    // The failing rows above the last hold later faults too, so each shows which check comes
    // first. Ten pixels take 20 bytes: a step of 19 is too short, 21 is misaligned. The last width
    // needs 2^31 bytes a row, which must not wrap to a negative number and let a step of 20 pass.
    const struct {
        const uint16_t* mask;
        int width, maskStep, markerStep, norm;
        Status expected;
    } cases[] = {
        {nullptr, 0, 0, 0, 2, StatusNullPointer},  {mask, 0, 0, 0, 2, StatusBadSize},
        {mask, 10, 21, 19, 2, StatusBadStep},      {mask, 10, 20, 21, 2, StatusMisalignedStep},
        {mask, 10, 20, 20, 2, StatusBadArgument},  {mask, 10, 20, 20, 1, StatusOk},
        {mask, 1 << 30, 20, 20, 1, StatusBadStep},
    };
    for (const auto& c : cases) {
        EXPECT_EQ(
            vemiMorphReconstructDilate_16u_C1IR(c.mask, c.maskStep, marker, c.markerStep, {c.width, 1}, buffer, c.norm),
            c.expected);
    }
}

TEST(MorphReconstructArguments, DecideTheBufferSize) {
    // Size is checked before type and type before channels, and a failing call leaves the -1 in
    // place. The last call below is wrong throughout and reports the null pointer.
    const struct {
        ImageSize size;
        int type, channels;
        Status expected;
        int bytes;
    } cases[] = {
        {{100, 50}, DataType8u, 1, StatusOk, 611},
        {{100, 50}, DataType16u, 1, StatusOk, 1222},
        {{100, 50}, DataType32f, 1, StatusOk, 1814},
        {{100, 50}, DataType64f, 1, StatusOk, 3418},
        {{0, 50}, DataType16s, 3, StatusBadSize, -1},
        {{100, 50}, DataType16s, 3, StatusBadDataType, -1},
        {{100, 50}, DataType8u, 3, StatusUnsupportedChannelCount, -1},
        {{1 << 29, 1}, DataType8u, 1, StatusSizeAboveLimit, -1},
    };
    for (const auto& c : cases) {
        int32_t bytes = -1;
        EXPECT_EQ(vemiMorphReconstructGetBufferSize(c.size, c.type, c.channels, &bytes), c.expected);
        EXPECT_EQ(bytes, c.bytes);
    }
    EXPECT_EQ(vemiMorphReconstructGetBufferSize({}, -1, 0, nullptr), StatusNullPointer);
}

}  // namespace
