/*
 * Runs the watershed functions on small pictures whose levels and markers are written as digits,
 * and compares the labels left in place with expected pictures. One template serves byte and float
 * sources with 8-bit or 16-bit labels: it asks for the buffer size, builds fresh markers and
 * segments once for each case. The remaining tests take up what such pictures don't reach: ties,
 * infinite levels, path costs beyond 32 bits, memory shared by source and labels, the order of the
 * argument checks and the reported buffer sizes.
 */
#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <memory>

#include "picture.h"

namespace {

// A flag joins flood or passes with optional bounds. The argument test below expects byte sources
// to refuse both methods at once, and bounds without a method.
constexpr int flood = SegmentByFlooding, passes = SegmentByPasses, mark4 = SegmentBounds4, mark8 = SegmentBounds8,
              markBoth = mark4 | mark8;

constexpr int width = 12;
constexpr std::string_view levels =
    "110222100212"
    "222222102201"
    "202002221211"
    "022020000121"
    "210220121111"
    "220122210110"
    "212100221222"
    "011010201110";
constexpr std::string_view markers =
    "040000000010"
    "000000000000"
    "000000000000"
    "000000000000"
    "000000030000"
    "000000000000"
    "000000000000"
    "000000000002";

// The expected text has one character a pixel, row after row. A '#' appears just in the cases
// whose flag asks for bounds.
struct Case {
    int norm, flag;
    std::string_view expected;
};

// The two functions must belong to the same form, because the buffer gets exactly the number of
// bytes that the first one reports for the second.
template <class T, class Label>
void expectSegments(Status(VEMCV_CALL* size)(ImageSize, int32_t*),
                    Status(VEMCV_CALL* segment)(const T*, int32_t, Label*, int32_t, ImageSize, int32_t, int32_t,
                                                uint8_t*),
                    std::initializer_list<Case> cases) {
    for (const auto& c : cases) {
        const Picture<T> src(levels, width);
        // Segmenting replaces the markers, so each case needs its own copy.
        const Picture<Label> labels(markers, width);
        int32_t bytes;
        EXPECT_EQ(size(src.size, &bytes), StatusOk);
        const GuardedBuffer buffer(bytes, 1);
        EXPECT_EQ(
            segment(src.data(), src.step(), labels.data(), labels.step(), src.size, c.norm, c.flag, buffer.data()),
            StatusOk);
        EXPECT_EQ(labels.text(), c.expected) << "norm " << c.norm << ", flag " << c.flag;
    }
}

// Ties abound in this image: another order of pixels, neighbours or passes shows.
TEST(SegmentWatershed, FollowsTheLowestPaths) {
    // Small changes count here: with DistanceNormL1 and no bounds, flood and passes differ in a
    // single pixel, the last of the seventh row, which is 2 for flood and 1 for passes.
    const auto cases = {
        Case{DistanceNormInf, flood,
             "444441111111444421111111222222111111222222211111222222231111222222222221222222222222222222222222"},
        Case{DistanceNormInf, flood | mark8,
             "4444#11111114444#1111111#######11111333333###11133333333###133333####2##33333#22222233333#222222"},
        Case{DistanceNormL1, flood,
             "444444211111444442222111444422222111444222222211442222232211442222222221442222222222422222222222"},
        Case{DistanceNormL1, flood | mark4,
             "44444#1111114444#3#11111444#333#111144#33333#1114#333333##11#33333##22##33####2222223#2222222222"},
        Case{DistanceNormInf, passes,
             "444441111111444422111111442222211111222222211111222222231111222222222221222222222222222222222222"},
        Case{DistanceNormInf, passes | markBoth,  // as with mark4
             "4444#1111111444###1111114##222#11111#222222#11112222222###112222222222#122222222222#222222222222"},
        Case{DistanceNormL1, passes,
             "444444211111444442222111444422222111444222222211442222232211442222222221442222222221422222222222"},
        Case{DistanceNormL1, passes | mark8,
             "44444####1114444##22##11444##2222#1144##22222##14##2222#22#14#22222222##4#222222222###2222222222"},
        Case{DistanceNormL2, passes | mark8,
             "4444#111111144####111111###22##11111#22222##11112222222####12222222222#12222222222##222222222222"},
        Case{DistanceNormEikonal, passes | mark4,
             "44444####1114444#2222#11444#22222#1144#2222222#1##22222#22#1#222222222#1#2222222222##22222222222"},
    };
    // The width of the labels must not change the outcome, so both forms share one list.
    expectSegments<uint8_t, uint8_t>(vemiSegmentWatershedGetBufferSize_8u_C1R, vemiSegmentWatershed_8u_C1IR, cases);
    expectSegments<uint8_t, uint16_t>(vemiSegmentWatershedGetBufferSize_8u16u_C1R, vemiSegmentWatershed_8u16u_C1IR,
                                      cases);
    // Floats have a list of their own, without flood, which this form refuses. Their results can
    // differ from those of bytes: for DistanceNormInf with passes the second row is 444441111111
    // here and 444422111111 there.
    expectSegments<float, uint16_t>(
        vemiSegmentWatershedGetBufferSize_32f16u_C1R, vemiSegmentWatershed_32f16u_C1IR,
        {
            {DistanceNormInf, passes,
             "444441111111444441111111424222111111222222211111222222231111222222222221222222222222222222222222"},
            {DistanceNormInf, passes | markBoth,  // as with mark8
             "4444#1111111######111111#2#22###11112222222#11112222222####12222222222#12222222222##222222222222"},
            {DistanceNormL1, passes | mark4,
             "44444####1114444#2222#11444#22222#1144#2222222#144#2222#22#144#22222222#44#22222222###2222222222"},
            {DistanceNormL2, passes | mark4,
             "4444#11111114#4##1111111#2#22##11111222222#111112222222###112222222222#122222222222#222222222222"},
            {DistanceNormEikonal, passes | mark8,
             "44444####1114444##22##11444##2222#114###22222##1##22222#22#1#222222222#1#222222222##222222222222"},
        });
}

// The middle pixel is two steps from either marker across equal levels. The tie must go to label
// 1.
TEST(SegmentWatershed, DividesARowInTheMiddle) {
    const Picture<float> src("00000", 5);
    const Picture<uint16_t> labels("10002", 5);
    uint8_t buffer[1000];
    EXPECT_EQ(vemiSegmentWatershed_32f16u_C1IR(src.data(), src.step(), labels.data(), labels.step(), src.size,
                                               DistanceNormL1, passes, buffer),
              StatusOk);
    EXPECT_EQ(labels.text(), "11122");
}

TEST(SegmentWatershed, EndsOnInfiniteLevels) {
    const Picture<uint16_t> labels("0000000010000000000020000000", 4);
    const Picture<float> src("0101110010110101101010110100", 4);
    // Levels become infinity or the largest finite float. Differences between them can then be
    // infinite, or NaN for infinity minus infinity, and sums can overflow, so a loop that waits
    // for costs to settle must still end.
    for (int i = 0; i < 28; ++i) {
        float& level = src.at(i % 4, i / 4);
        level = level == 1 ? HUGE_VALF : std::numeric_limits<float>::max();
    }
    uint8_t buffer[1000];
    // These are the norms 0 to 3; the argument test below expects 4 to be refused. Each run starts
    // from the markers in labels, which no call changes.
    for (int norm = 0; norm < 4; ++norm) {
        const Picture<uint16_t> result(labels.text(), 4);
        EXPECT_EQ(vemiSegmentWatershed_32f16u_C1IR(src.data(), src.step(), result.data(), result.step(), src.size, norm,
                                                   passes, buffer),
                  StatusOk);
        // Which label wins is left open; what counts is that no pixel stays without one.
        EXPECT_EQ(result.text().find('0'), std::string::npos);
    }
}

TEST(SegmentWatershed, MeasuresVeryLongPaths) {
    const int length = 17'000'000;  // such paths over the highest plateau cost more than 32 bits hold
    // The only marker sits at the far end, so the path to the first pixel crosses the whole row:
    // 17,000,000 x 255 = 4,335,000,000, while 32 bits end at 4,294,967,295.
    std::vector<uint8_t> src(length, 255), labels(length);
    labels[length - 1] = 1;
    int32_t bytes;
    vemiSegmentWatershedGetBufferSize_8u_C1R({length, 1}, &bytes);
    // A plain new[] leaves the bytes uninitialised, where a vector would write each of them first.
    const std::unique_ptr<uint8_t[]> buffer(new uint8_t[bytes]);  // most of it stays untouched
    EXPECT_EQ(vemiSegmentWatershed_8u_C1IR(src.data(), length, labels.data(), length, {length, 1}, DistanceNormEikonal,
                                           passes, buffer.get()),
              StatusOk);
    EXPECT_EQ(std::count(labels.begin(), labels.end(), 1), length);
}

TEST(SegmentWatershed, RefusesFloatsThatShareTheLabelsMemory) {
    const ImageSize size = {2, 2};
    // With a step of 12 bytes, the pixels take floats 0 and 1, then 3 and 4. Floats 2 and 5 are
    // the gaps, each with room for two 16-bit labels.
    float memory[6] = {1, 2, 0, 3, 4};  // two pixels a row, and room for two labels
    uint8_t buffer[1000];
    // The place counts 16-bit units, the step bytes.
    const auto segment = [&](int place, int step) {
        return vemiSegmentWatershed_32f16u_C1IR(memory, 12, reinterpret_cast<uint16_t*>(memory) + place, step, size,
                                                DistanceNormL1, passes, buffer);
    };
    EXPECT_EQ(segment(0, 12), StatusInPlaceNotSupported);
    // Place 3 starts at byte 6, inside the second float.
    EXPECT_EQ(segment(3, 12), StatusInPlaceNotSupported);
    // The first row of labels fits the gap at bytes 8 to 11, but a step of 4 puts the second row
    // on bytes 12 to 15, the pixel that starts the second source row.
    EXPECT_EQ(segment(4, 4), StatusInPlaceNotSupported);
    EXPECT_EQ(segment(4, 12), StatusOk);  // beside each other
}

TEST(SegmentWatershed, ChecksArgumentsInOrder) {
    const uint8_t src[8] = {};
    const float floats[8] = {};
    uint16_t labels[8] = {};
    uint8_t buffer[1000];
    // Each case mends the first fault of an earlier one and keeps later faults. Two pixels need 2
    // bytes as source bytes, 8 as floats and 4 as labels. Floats report an unsupported flood even
    // with the bad norm 9, so they look at the method before the norm.
    const struct {
        int width, srcStep, labelStep, norm, flag;
        Status bytes, floats;
    } cases[] = {
        {0, 0, 0, 9, 0, StatusBadSize, StatusBadSize},
        {2, 1, 3, 9, 0, StatusBadStep, StatusBadStep},
        {2, 8, 3, 9, 0, StatusBadStep, StatusBadStep},
        {2, 9, 5, 9, 0, StatusMisalignedStep, StatusMisalignedStep},
        {2, 8, 4, 9, flood, StatusBadArgument, StatusUnsupportedMode},
        {2, 8, 4, 2, flood | passes, StatusBadArgument, StatusUnsupportedMode},
        {2, 8, 4, 1, mark4, StatusBadArgument, StatusBadArgument},
        {2, 8, 4, 4, passes, StatusBadArgument, StatusBadArgument},
        {2, 8, 4, 3, passes, StatusOk, StatusOk},
    };
    for (const auto& c : cases) {
        EXPECT_EQ(
            vemiSegmentWatershed_8u16u_C1IR(src, c.srcStep, labels, c.labelStep, {c.width, 1}, c.norm, c.flag, buffer),
            c.bytes);
        EXPECT_EQ(vemiSegmentWatershed_32f16u_C1IR(floats, c.srcStep, labels, c.labelStep, {c.width, 1}, c.norm, c.flag,
                                                   buffer),
                  c.floats);
    }
}

TEST(SegmentWatershed, ReportsBufferSizes) {
    // Byte and 16-bit labels need equal buffers for the two small sizes, but 65340 and 70644 bytes
    // for 100 x 50.
    const struct {
        ImageSize size;
        int bytes, words, floats;
    } cases[] = {{{1, 1}, 323, 323, 103}, {{5, 2}, 516, 516, 212}, {{100, 50}, 65340, 70644, 45116}};
    for (const auto& c : cases) {
        int32_t bytes;
        EXPECT_EQ(vemiSegmentWatershedGetBufferSize_8u_C1R(c.size, &bytes), StatusOk);
        EXPECT_EQ(bytes, c.bytes);
        EXPECT_EQ(vemiSegmentWatershedGetBufferSize_8u16u_C1R(c.size, &bytes), StatusOk);
        EXPECT_EQ(bytes, c.words);
        EXPECT_EQ(vemiSegmentWatershedGetBufferSize_32f16u_C1R(c.size, &bytes), StatusOk);
        EXPECT_EQ(bytes, c.floats);
    }
    int32_t bytes;
    // 2^28 pixels at 8 bytes each would already exceed INT32_MAX by one, and the 100 x 50 sizes
    // above come to more than 8 bytes a pixel.
    EXPECT_EQ(vemiSegmentWatershedGetBufferSize_8u_C1R({1 << 14, 1 << 14}, &bytes), StatusSizeAboveLimit);
    EXPECT_EQ(vemiSegmentWatershedGetBufferSize_32f16u_C1R({1 << 14, 1 << 14}, &bytes), StatusSizeAboveLimit);
}

}  // namespace
