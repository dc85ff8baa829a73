#include <gtest/gtest.h>

#include <cmath>
#include <limits>
#include <string>

#include "image/border.h"
#include "image/mirror.h"
#include "image/rect.h"

namespace {

// Images of letters, one string for all rows.
using Letter = Pixel<1>;
Image<const Letter> letters(const std::string& text, int step) {
    return {reinterpret_cast<const Letter*>(text.data()), step};
}
Image<Letter> letters(std::string& text, int step) { return {reinterpret_cast<Letter*>(text.data()), step}; }

TEST(CopyWithBorder, FramesAnImageAndGrowsTheSameFrameInPlace) {
    const std::string image = "abcdef";  // 3 x 2
    struct Case {
        BorderType border;
        std::string framed;  // by 2 on the left, 1 above, 1 on the right, 2 below
    };
    for (const Case& one : {Case{BorderReplicate, "aaabccaaabccdddeffdddeffdddeff"},
                            {BorderMirror, "fedefecbabcbfedefecbabcbfedefe"},
                            {BorderConstant, "........abc...def............."}}) {
        const Axis x = rowAxis(3, 0, 0, one.border), y = columnAxis(2, 0, 0, one.border);
        const Letter value{{'.'}};
        std::string framed(30, '?');
        copyWithBorder(letters(image, 3), x, y, {-2, -1}, &value, letters(framed, 6), {6, 5});
        EXPECT_EQ(framed, one.framed) << one.border;

        std::string grown = "????????abc???def?????????????";
        const Image<Letter> buffer = letters(grown, 6);
        copyWithBorder(Image<const Letter>{buffer.data + 8, 6}, x, y, {-2, -1}, &value, buffer, {6, 5});
        EXPECT_EQ(grown, one.framed) << one.border;
    }
}

TEST(Mirror, MapsEveryAxisApartAndInPlace) {
    const std::string image = "abcdef";  // 3 x 2
    const auto mirrored = [&](ImageSize size, MirrorAxis axis) {
        std::string result(6, '?');
        EXPECT_EQ(mirror(letters(image, 3), letters(result, size.width), size, axis), StatusOk);
        return result;
    };
    EXPECT_EQ(mirrored({3, 2}, MirrorAxis::Rows), "defabc");
    EXPECT_EQ(mirrored({3, 2}, MirrorAxis::Columns), "cbafed");
    EXPECT_EQ(mirrored({3, 2}, MirrorAxis::Both), "fedcba");
    EXPECT_EQ(mirrored({2, 3}, MirrorAxis::MainDiagonal), "adbecf");
    EXPECT_EQ(mirrored({2, 3}, MirrorAxis::SecondDiagonal), "fcebda");

    for (MirrorAxis axis : {MirrorAxis::Rows, MirrorAxis::Columns, MirrorAxis::Both}) {
        std::string same = image;
        const Image<Letter> dst = letters(same, 3);
        EXPECT_EQ(mirror(Image<const Letter>{dst.data, 3}, dst, {3, 2}, axis), StatusOk);
        EXPECT_EQ(same, mirrored({3, 2}, axis));
    }
    std::string same = image;
    EXPECT_EQ(mirror(letters(std::as_const(same), 3), letters(same, 2), {2, 3}, MirrorAxis::MainDiagonal),
              StatusUnsupportedMode);
}

TEST(Scaled, RoundsHalvesToEvenAndSaturates) {
    struct Case {
        int difference, scaleFactor, expected;
    };
    for (const Case& one : {Case{1, 1, 0},
                            {3, 1, 2},
                            {5, 1, 2},
                            {-3, 1, -2},
                            {65535, 1, 32767},
                            {-65535, 1, -32768},
                            {32768, 16, 0},
                            {32769, 16, 1},
                            {-32768, 16, 0},
                            {-32769, 16, -1},
                            {65535, 17, 0},
                            {1 << 30, 30, 1},
                            {1 << 30, 31, 0},
                            {1, -15, 32767},
                            {-1, -40, -32768},
                            {0, -40, 0}}) {
        EXPECT_EQ(scaled<int16_t>(one.difference, one.scaleFactor), one.expected)
            << one.difference << ' ' << one.scaleFactor;
    }
    EXPECT_EQ(scaledDifference<uint8_t>(0)(200, 100), 0) << "second minus first";
    EXPECT_EQ(scaledDifference<uint16_t>(-16)(0, 1), 65535);
    EXPECT_EQ(scaledProduct(-1, 0)(-32768), 32767);
}

TEST(Levels, TreatNaNAndZerosByTheirRules) {
    const float nan = std::numeric_limits<float>::quiet_NaN();
    EXPECT_EQ(raisedTo(0.0f)(nan), 0);
    EXPECT_FALSE(std::signbit(raisedTo(0.0f)(-0.0f)));
    EXPECT_EQ(loweredTo(1.0f)(nan), 1);
    EXPECT_TRUE(std::isnan(replaceAbove<float>({1, 9})(nan)));
    EXPECT_EQ(replaceBelow<float>({1, 9})(nan), 9);
    EXPECT_EQ(replaceBelow<float>({1, 9})(1), 1);
    // Thresholds that cross: a value beyond both takes the upper one's replacement.
    const auto outside = replaceOutside<uint8_t>({100, 1}, {50, 2});
    EXPECT_EQ(outside(75), 2);
    EXPECT_EQ(outside(30), 1);
}

TEST(MapChannels, KeepsChannelsWithoutAnOperation) {
    const uint8_t src[] = {1, 2, 3, 4, 5, 6, 7, 8};
    uint8_t dst[] = {0, 0, 0, 99, 0, 0, 0, 98};
    const std::array limits{raisedTo<uint8_t>(4), raisedTo<uint8_t>(0), raisedTo<uint8_t>(5)};
    mapChannels<4>({2, 1}, limits, Image{dst, 8}, Image{src, 8});
    EXPECT_EQ(std::vector(dst, dst + 8), (std::vector<uint8_t>{4, 2, 5, 99, 5, 6, 7, 98}));
}

}  // namespace
