/*
 * Checks copyWithBorder() on pictures made of letters, where each border type has its expected
 * frame written out as a string. Each case runs twice, from a separate image and from an image
 * that already lies inside the destination.
 */
#include <gtest/gtest.h>

#include <string>

#include "image/border.h"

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
        // The offset is the frame's top left corner as seen from the image: 2 + 3 + 1 columns by 1
        // + 2 + 2 rows.
        copyWithBorder(letters(image, 3), x, y, {-2, -1}, &value, letters(framed, 6), {6, 5});
        EXPECT_EQ(framed, one.framed) << one.border;

        std::string grown = "????????abc???def?????????????";
        const Image<Letter> buffer = letters(grown, 6);
        // Byte 8 is column 2 of row 1 at 6 letters a row, just where the frame expects the image,
        // so the source pixels may not be spoiled while the border is written.
        copyWithBorder(Image<const Letter>{buffer.data + 8, 6}, x, y, {-2, -1}, &value, buffer, {6, 5});
        EXPECT_EQ(grown, one.framed) << one.border;
    }
}

}  // namespace
