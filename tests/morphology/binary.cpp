/*
 * Tests erosion, dilation and their compositions on bit-packed images against a direct pixel by
 * pixel definition. flat() is that definition; the two-pass operations are predicted by applying
 * it twice, the second time with the rotated mask, and by difference(). forEachCase() combines
 * sizes, masks and borders with noise, and expectResult() calls a function on a region inside a
 * larger scene and compares whole bytes. Two function families are covered: one takes the border
 * value itself, the other, with names ending in _L, takes a pointer to it.
 */
#include <gtest/gtest.h>

#include <algorithm>
#include <random>
#include <string>
#include <vector>

#include "vemcv.h"

namespace {

// Any element but 0 selects a pixel. The default anchor is the centre, rounded toward the top
// left: (1, 0) for a 4 x 2 mask.
struct Mask {
    ImageSize size;
    std::vector<uint8_t> elements;
    ImagePoint anchor = {(size.width - 1) / 2, (size.height - 1) / 2};

    // Turns the mask by 180 degrees, as the second pass of an opening or closing needs it.
    // Reversing the elements does that, and the anchor turns along: in a width of 4 it moves from
    // 1 to 2.
    Mask rotated() const {
        return {size, {elements.rbegin(), elements.rend()}, {size.width - 1 - anchor.x, size.height - 1 - anchor.y}};
    }
};

// A bit-packed image in exactly the bytes that its pixels touch.
struct Bits {
    ImageSize size;
    // Bytes per row, counted from the byte that holds the first pixel. Offset 13 and width 7 give
    // (5 + 7 + 7) / 8 = 2. It is computed from the members before it, so their order matters.
    int offset, step = (offset % 8 + size.width + 7) / 8;
    // The fill mixes ones and zeros, so that a write beside the region shows in the comparison.
    std::vector<uint8_t> bytes = std::vector<uint8_t>(step * size.height, 0xA5);

    int bit(int x, int y) const { return y * step * 8 + offset % 8 + x; }
    // The first pixel of a byte is its lowest bit.
    bool get(int x, int y) const { return bytes[bit(x, y) / 8] >> bit(x, y) % 8 & 1; }
    void set(int x, int y, bool value) {
        uint8_t& byte = bytes[bit(x, y) / 8];
        // Clears the bit before setting it and leaves the other seven alone.
        byte = (byte & ~(1 << bit(x, y) % 8)) | value << bit(x, y) % 8;
    }
    // Steps back by the whole bytes of the offset, so the result is meant to go with the full
    // `offset`: with 13 it lies one byte earlier, and bit 13 from there is bit 5 of the first
    // stored byte.
    uint8_t* data() { return bytes.data() - offset / 8; }
};

// Three of four pixels are set on average. A fixed seed makes each case repeatable.
Bits noise(ImageSize size, int offset, int seed) {
    std::mt19937 random(seed);
    Bits bits{size, offset};
    for (int i = 0; i < size.width * size.height; ++i) bits.set(i % size.width, i / size.width, random() % 4 != 0);
    return bits;
}

// The definition. `origin` is where the region lies in the source, which continues around it.
Bits flat(bool erode, const Bits& src, ImagePoint origin, ImageSize size, BorderType border, bool value,
          const Mask& mask) {
    // The low four bits hold the border type, the higher ones tell which sides continue in memory.
    // A neutral border counts as set for erosion and as clear for dilation, so it never changes a
    // result.
    if ((border & 0xF) == BorderNeutral) value = erode;
    Bits dst{size, 0};
    for (int y = 0; y < size.height; ++y) {
        for (int x = 0; x < size.width; ++x) {
            // An empty AND is true and an empty OR is false, which is also the result of a mask
            // without elements.
            bool result = erode;
            for (int i = 0; i < mask.size.width * mask.size.height; ++i) {
                if (!mask.elements[i]) continue;
                int u = x + i % mask.size.width - mask.anchor.x, v = y + i / mask.size.width - mask.anchor.y;
                // On a side that continues in memory the coordinate stays as it is and reads the
                // real neighbour. On other sides it is clamped to the region.
                const int realU =
                    border & (u < 0 ? BorderInMemoryLeft : BorderInMemoryRight) ? u : std::clamp(u, 0, size.width - 1);
                const int realV =
                    border & (v < 0 ? BorderInMemoryTop : BorderInMemoryBottom) ? v : std::clamp(v, 0, size.height - 1);
                // A clamped coordinate means that the pixel lies outside. Replication then reads
                // the clamped pixel, other types take the border value and leave the source alone.
                const bool outside = (u != realU || v != realV) && (border & 0xF) != BorderReplicate;
                const bool pixel = outside ? value : src.get(origin.x + realU, origin.y + realV);
                result = erode ? result && pixel : result || pixel;
            }
            dst.set(x, y, result);
        }
    }
    return dst;
}

// Widths just below, at and above 8 and 32 bits, and one that spans several words.
const std::vector<ImageSize> sizes = {{1, 1}, {7, 3}, {8, 2}, {9, 9}, {31, 4}, {32, 3}, {33, 5}, {130, 4}};
// Includes elements other than 1, which count as set, even sizes with their anchor off centre, and
// long lines. The 2 x 1 mask selects only the pixel to the right of its anchor, so it is a plain
// shift.
const std::vector<Mask> masks = {{{1, 1}, {1}},
                                 {{3, 3}, {1, 1, 1, 1, 9, 1, 1, 1, 1}},
                                 {{3, 3}, {0, 1, 0, 1, 1, 1, 0, 0, 0}},
                                 {{4, 2}, {1, 0, 255, 1, 0, 0, 1, 1}},
                                 {{2, 1}, {0, 1}},
                                 {{19, 1}, std::vector<uint8_t>(19, 1)},
                                 {{1, 12}, std::vector<uint8_t>(12, 1)}};

constexpr int margin = 32;  // of real pixels around the region: two masks reach no farther

// Calls the function on a region inside `scene` and compares the whole destination, with the bits beside the region.
template <class Function, class Value, class Spec>
void expectResult(Function function, Bits& scene, ImageSize size, BorderType border, Value value, const Spec* pSpec,
                  int bufferSize, const Bits& expected, const std::string& message) {
    // Exactly as large as the function family reported for this case.
    std::vector<uint8_t> buffer(bufferSize);
    // `wanted` starts as a copy of the destination with its fill. Only the region is replaced, so
    // comparing the bytes also finds changes beside it. Offset 13 makes the region start in the
    // middle of a byte.
    Bits dst{size, 13}, wanted = dst;
    for (int y = 0; y < size.height; ++y) {
        for (int x = 0; x < size.width; ++x) wanted.set(x, y, expected.get(x, y));
    }
    // The pointer moves down by rows alone. The 32 columns to the left are skipped through the bit
    // offset.
    ASSERT_EQ(function(scene.data() + margin * scene.step, scene.step, scene.offset + margin, dst.data(), dst.step,
                       dst.offset, size, border, value, pSpec, buffer.data()),
              StatusOk)
        << message;
    ASSERT_EQ(dst.bytes, wanted.bytes) << message;
}

struct Case {
    ImageSize size;
    Mask mask;
    BorderType border;
    Bits scene;
    std::string message;
};

// Runs the test for every combination, 56 for each border type. The running number seeds the noise
// and also picks a bit offset from 0 to 10, so regions start at changing places in a byte.
void forEachCase(const std::vector<BorderType>& borders, auto test) {
    int number = 0;
    for (ImageSize size : sizes) {
        for (const Mask& mask : masks) {
            for (BorderType border : borders) {
                Case one = {size, mask, border,
                            noise({size.width + 2 * margin, size.height + 2 * margin}, number % 11, number),
                            std::to_string(size.width) + " wide, border " + std::to_string(border) + ", mask " +
                                std::to_string(mask.size.width) + " x " + std::to_string(mask.size.height)};
                test(one);
                // A failed ASSERT just leaves the function that contains it, so the loops have to
                // be stopped here.
                if (testing::Test::HasFatalFailure()) return;
                ++number;
            }
        }
    }
}

// Where the region starts in the scene.
constexpr ImagePoint inside = {margin, margin};
// The border value of the tests. It has a name since one family needs its address.
constexpr uint8_t one = 1;

// Sizes the memory and returns it as a spec. The pointer lasts until the vector is resized or
// destroyed, so the owner has to outlive the calls.
template <class Spec>
Spec* specIn(std::vector<uint8_t>& memory, int size) {
    memory.resize(size);
    return reinterpret_cast<Spec*>(memory.data());
}

TEST(BinaryMorphology, ErodesAndDilates) {
    // The combined entries let some sides continue in memory while the others keep their border
    // type.
    const std::vector<BorderType> borders = {BorderReplicate,
                                             BorderNeutral,
                                             BorderConstant,
                                             BorderInMemory,
                                             BorderReplicate | BorderInMemoryLeft,
                                             BorderConstant | BorderInMemoryTop | BorderInMemoryRight,
                                             BorderConstant | 0x100};
    forEachCase(borders, [](Case& test) {
        const auto& [size, mask, border, scene, message] = test;
        const uint8_t* elements = mask.elements.data();
        int specSize, bufferSize;
        std::vector<uint8_t> memory;
        const Bits eroded = flat(true, scene, inside, size, border, true, mask);
        const Bits dilated = flat(false, scene, inside, size, border, true, mask);

        vemiMorphologyBorderGetSize_1u_C1R(size, mask.size, &specSize, &bufferSize);
        auto* classic = specIn<MorphologyBorderSpec1u>(memory, specSize);
        std::vector<uint8_t> buffer(bufferSize);
        // The buffer has to exist before this call, because initialising takes it as well.
        vemiMorphologyBorderInit_1u_C1R(size, elements, mask.size, classic, buffer.data());
        expectResult(vemiErodeBorder_1u_C1R, test.scene, size, border, one, classic, bufferSize, eroded, message);
        expectResult(vemiDilateBorder_1u_C1R, test.scene, size, border, one, classic, bufferSize, dilated, message);

        vemiErodeGetSpecSize_L(size, mask.size, &specSize);
        vemiErodeGetBufferSize_L(size, mask.size, DataType1u, 1, &bufferSize);
        // Reuses the memory of the first spec, so `classic` may not be used from here on.
        auto* spec = specIn<ErodeDilateSpecL>(memory, specSize);
        vemiErodeInit_L(size, elements, mask.size, spec);
        expectResult(vemiErode_1u_C1R_L, test.scene, size, border, &one, spec, bufferSize, eroded, message);
        expectResult(vemiDilate_1u_C1R_L, test.scene, size, border, &one, spec, bufferSize, dilated, message);
    });
}

// Pixels set in `a` but not in `b`, where `originB` tells which pixel of `b` lies under the first
// one of `a`.
Bits difference(const Bits& a, const Bits& b, ImagePoint originB) {
    Bits result = a;
    for (int y = 0; y < a.size.height; ++y) {
        for (int x = 0; x < a.size.width; ++x) {
            result.set(x, y, a.get(x, y) && !b.get(originB.x + x, originB.y + y));
        }
    }
    return result;
}

// Specs and sizes for both families, initialised for one region and mask. The spec pointers refer
// to the vectors beside them, so a copy would still point into the original.
struct TwoPasses {
    std::vector<uint8_t> classicMemory, memory, buffer;
    MorphAdvSpec* classic;
    MorphSpecL* spec;
    int classicBufferSize, bufferSize;

    TwoPasses(ImageSize roi, const Mask& mask) {
        const uint8_t* elements = mask.elements.data();
        int size;
        vemiMorphAdvGetSize_1u_C1R(roi, mask.size, &size, &classicBufferSize);
        classic = specIn<MorphAdvSpec>(classicMemory, size);
        vemiMorphGetSpecSize_L(roi, mask.size, DataType1u, 1, &size);
        vemiMorphGetBufferSize_L(roi, mask.size, DataType1u, 1, &bufferSize);
        spec = specIn<MorphSpecL>(memory, size);
        // One buffer serves both families and has to be sized before the initialisation below uses
        // it.
        buffer.resize(std::max(bufferSize, classicBufferSize));
        vemiMorphAdvInit_1u_C1R(roi, elements, mask.size, classic, buffer.data());
        vemiMorphInit_L(roi, elements, mask.size, DataType1u, 1, spec);
    }
};

TEST(BinaryMorphology, ComposesTwoPasses) {
    forEachCase({BorderReplicate, BorderConstant, BorderInMemory}, [](Case& test) {
        const auto& [size, mask, border, scene, message] = test;
        TwoPasses passes(size, mask);
        const Bits eroded = flat(true, scene, inside, size, border, true, mask);
        const Bits dilated = flat(false, scene, inside, size, border, true, mask);
        // The result of the first pass has no neighbours in memory, so this family treats its
        // surroundings as neutral in the second pass.
        const BorderType second = border == BorderInMemory ? BorderType{BorderNeutral} : border;

        const auto classicResult = [&](auto function, const Bits& expected) {
            expectResult(function, test.scene, size, border, one, passes.classic, passes.classicBufferSize, expected,
                         message);
        };
        // Opening erodes, then dilates with the rotated mask. Closing does it the other way round.
        const Bits opened = flat(false, eroded, {}, size, second, true, mask.rotated());
        const Bits closed = flat(true, dilated, {}, size, second, true, mask.rotated());
        classicResult(vemiMorphOpenBorder_1u_C1R, opened);
        classicResult(vemiMorphCloseBorder_1u_C1R, closed);
        // The black hat is what closing added to the source. The gradient is what dilation has and
        // erosion lacks.
        classicResult(vemiMorphBlackhatBorder_1u_C1R, difference(closed, scene, inside));
        classicResult(vemiMorphGradientBorder_1u_C1R, difference(dilated, eroded, {}));

        const auto result = [&](auto function, const Bits& expected) {
            expectResult(function, test.scene, size, border, &one, passes.spec, passes.bufferSize, expected, message);
        };
        if (border == BorderInMemory) {
            // The second pass, too, sees an image that continues around the region.
            const ImagePoint reach = {mask.size.width, mask.size.height};
            const ImageSize larger = {size.width + 2 * reach.x, size.height + 2 * reach.y};
            // The first pass is made larger by a whole mask on each side. The 19 wide mask starts
            // it 19 pixels outside the region and reaches 9 more, 28 of the 32 in the margin.
            const Bits first = flat(true, scene, {margin - reach.x, margin - reach.y}, larger, border, true, mask);
            // The region starts at `reach` within the larger first result, so the second pass
            // reads computed pixels around it instead of a border.
            result(vemiMorphOpen_1u_C1R_L, flat(false, first, reach, size, border, true, mask.rotated()));
        } else {
            result(vemiMorphOpen_1u_C1R_L, opened);
            result(vemiMorphClose_1u_C1R_L, closed);
        }
        // This family erodes with the rotated mask in its gradient, unlike the one above, which
        // uses the mask as given. For symmetric masks both agree.
        result(vemiMorphGradient_1u_C1R_L,
               difference(dilated, flat(true, scene, inside, size, border, true, mask.rotated()), {}));
    });
}

// The specs are made for a width of 100 but used with 101 and 893, with buffers of the size
// reported for 100. What limits a call is whether its region fits the buffer.
TEST(BinaryMorphology, TakesWiderRegionsThatFitTheBuffer) {
    const ImageSize initialised = {100, 9};
    const Mask& mask = masks[3];
    TwoPasses passes(initialised, mask);
    int specSize, bufferSize;
    std::vector<uint8_t> memory;
    vemiErodeGetSpecSize_L(initialised, mask.size, &specSize);
    vemiErodeGetBufferSize_L(initialised, mask.size, DataType1u, 1, &bufferSize);
    auto* spec = specIn<ErodeDilateSpecL>(memory, specSize);
    vemiErodeInit_L(initialised, mask.elements.data(), mask.size, spec);

    for (const int width : {101, 893}) {
        const ImageSize size = {width, 9};
        Bits scene = noise({width + 2 * margin, 9 + 2 * margin}, 3, width);
        const Bits eroded = flat(true, scene, inside, size, BorderReplicate, true, mask);
        const Bits opened = flat(false, eroded, {}, size, BorderReplicate, true, mask.rotated());
        const auto expect = [&](auto function, auto value, auto* pSpec, int bytes, const Bits& expected) {
            expectResult(function, scene, size, BorderReplicate, value, pSpec, bytes, expected, std::to_string(width));
        };
        expect(vemiErode_1u_C1R_L, &one, spec, bufferSize, eroded);
        expect(vemiMorphOpenBorder_1u_C1R, one, passes.classic, passes.classicBufferSize, opened);
        expect(vemiMorphOpen_1u_C1R_L, &one, passes.spec, passes.bufferSize, opened);
    }

    // 8000 pixels are 1000 bytes a row, so the step is right and the width alone is refused.
    std::vector<uint8_t> src(9 * 1000), dst(src), buffer(passes.buffer.size());
    const auto tooWide = [&](auto function, auto value, auto* pSpec) {
        return function(src.data(), 1000, 0, dst.data(), 1000, 0, {8000, 9}, BorderReplicate, value, pSpec,
                        buffer.data());
    };
    EXPECT_EQ(tooWide(vemiErode_1u_C1R_L, &one, spec), StatusBadSize);
    EXPECT_EQ(tooWide(vemiMorphOpenBorder_1u_C1R, one, passes.classic), StatusBadSize);
    EXPECT_EQ(tooWide(vemiMorphGradient_1u_C1R_L, &one, passes.spec), StatusBadSize);
}

TEST(BinaryMorphology, MakesHatsInPlace) {
    const ImageSize size = {40, 6};
    TwoPasses passes(size, masks[1]);
    for (auto hat : {vemiMorphTophatBorder_1u_C1R, vemiMorphBlackhatBorder_1u_C1R}) {
        Bits image = noise(size, 3, 1), expected = image;
        const auto run = [&](Bits& dst) {
            return hat(image.data(), image.step, 3, dst.data(), dst.step, 3, size, BorderReplicate, 0, passes.classic,
                       passes.buffer.data());
        };
        // The run into another image has to come first, since the second run overwrites its own
        // source.
        ASSERT_EQ(run(expected), StatusOk);
        ASSERT_EQ(run(image), StatusOk);
        EXPECT_EQ(image.bytes, expected.bytes);
        // Makes sure that the hat changed something, or two idle runs would pass as equal.
        EXPECT_NE(image.bytes, noise(size, 3, 1).bytes);
    }
}

TEST(BinaryMorphology, ReadsOnlyWhatTheMaskSelects) {
    // Under the 4 x 4 mask one pass reaches 1 pixel up and 2 down, the other one the opposite. There are no more.
    const ImageSize size = {10, 5};
    const Mask mask = {{4, 4}, std::vector<uint8_t>(16, 1)};
    TwoPasses passes(size, mask);
    // The reaches add up to 3 on each side, so 10 x 5 pixels need exactly 16 x 11, and the region
    // starts at (3, 3).
    Bits scene = noise({16, 11}, 0, 1), dst{size, 0};
    std::fill(scene.bytes.begin(), scene.bytes.end(), 0xFF);
    // With each side in memory no border value is needed, so its pointer may be null.
    ASSERT_EQ(vemiMorphOpen_1u_C1R_L(scene.data() + 3 * scene.step, scene.step, 3, dst.data(), dst.step, 0, size,
                                     BorderInMemory, nullptr, passes.spec, passes.buffer.data()),
              StatusOk);
    // Opening a picture of ones gives ones. A clear bit would mean that something other than the
    // picture was read.
    for (int i = 0; i < 50; ++i) EXPECT_TRUE(dst.get(i % 10, i / 10));
}

TEST(BinaryMorphology, ReportsTheFirstFault) {
    const ImageSize size = {16, 2};
    TwoPasses passes(size, masks[1]);
    uint8_t memory[100] = {}, dst[100] = {}, *src = memory + 50;
    // The defaults are valid, so each call below names just the faults it is about.
    struct Arguments {
        int step = 4, srcOffset = 0, dstOffset = 0;
        ImageSize size = {16, 2};
        BorderType border = BorderReplicate;
        bool inPlace = false;
    };
    const auto classic = [&](auto function, Arguments a) {
        return function(src, a.step, a.srcOffset, a.inPlace ? src : dst, a.step, a.dstOffset, a.size, a.border, 0,
                        passes.classic, passes.buffer.data());
    };
    const auto later = [&](auto function, Arguments a) {
        return function(src, a.step, a.srcOffset, a.inPlace ? src : dst, a.step, a.dstOffset, a.size, a.border, &one,
                        passes.spec, passes.buffer.data());
    };
    // Two faults at once show which one is looked for first: opening reports the negative offset,
    // closing the short step.
    const Arguments shortAndNegative = {.step = 1, .srcOffset = -1};
    EXPECT_EQ(classic(vemiMorphOpenBorder_1u_C1R, shortAndNegative), StatusBadSize);
    EXPECT_EQ(classic(vemiMorphCloseBorder_1u_C1R, shortAndNegative), StatusBadStep);
    EXPECT_EQ(classic(vemiMorphCloseBorder_1u_C1R, {.border = BorderMirror}), StatusBadBorder);
    EXPECT_EQ(classic(vemiMorphCloseBorder_1u_C1R, {.border = 0x1F0}), StatusBadBorder);
    EXPECT_EQ(classic(vemiMorphGradientBorder_1u_C1R, {.border = BorderNeutral}), StatusBadBorder);
    EXPECT_EQ(classic(vemiMorphGradientBorder_1u_C1R, {.inPlace = true}), StatusInPlaceNotSupported);
    EXPECT_EQ(classic(vemiMorphOpenBorder_1u_C1R, {.size = {INT32_MAX, 2}}), StatusBadStep);

    // The families differ in the border bits they accept, and so do functions within one: opening
    // takes 0x1F0, the gradient refuses it.
    EXPECT_EQ(later(vemiMorphOpen_1u_C1R_L, {.border = 0x1F0}), StatusOk);
    EXPECT_EQ(later(vemiMorphGradient_1u_C1R_L, {.border = 0x1F0}), StatusBadBorder);
    EXPECT_EQ(later(vemiMorphGradient_1u_C1R_L, {.border = BorderNeutral}), StatusOk);
    // The source offset is checked before the border type, the destination offset after it.
    EXPECT_EQ(later(vemiMorphOpen_1u_C1R_L, {.srcOffset = -1, .border = BorderMirror}), StatusBadSize);
    EXPECT_EQ(later(vemiMorphOpen_1u_C1R_L, {.dstOffset = -1, .border = BorderMirror}), StatusBadBorder);
    // 16 pixels fit 2 bytes, so this step is just long enough.
    EXPECT_EQ(later(vemiMorphOpen_1u_C1R_L, {.step = 2}), StatusOk);
    EXPECT_EQ(later(vemiMorphOpen_1u_C1R_L, {.step = 2, .border = BorderInMemory}), StatusBadStep)
        << "the first pass is wider than the region";
    EXPECT_EQ(later(vemiMorphTophat_1u_C1R_L, {.step = 1, .size = {INT32_MAX, 2}}), StatusSizeAboveLimit);

    std::vector<uint8_t> specMemory;
    int specSize;
    vemiErodeGetSpecSize_L(size, {1, 1}, &specSize);
    auto* spec = specIn<ErodeDilateSpecL>(specMemory, specSize);
    vemiErodeInit_L(size, &one, {1, 1}, spec);
    const auto flat = [&](auto function) {
        // Carries two faults: source and destination are the same, and a constant border has no
        // value. Erosion reports the missing value, dilation the shared image.
        return function(src, 4, 0, src, 4, 0, size, BorderConstant, nullptr, spec, passes.buffer.data());
    };
    EXPECT_EQ(flat(vemiErode_1u_C1R_L), StatusNullPointer);
    EXPECT_EQ(flat(vemiDilate_1u_C1R_L), StatusInPlaceNotSupported);
}

}  // namespace
