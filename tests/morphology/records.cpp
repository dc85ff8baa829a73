/*
 * Pins the memory layout and the reported sizes of the records that binary morphology keeps. Most
 * tests ask for a size, initialise a record in memory they own and read it back as raw 32-bit
 * words with wordAt, pointerAt and maskAt, since callers may depend on the same offsets. Records
 * can nest: a pointer in one leads to another, whose first word points to the mask. Further tests
 * cover size limits, growth with region and mask, mode switching and the order of faults.
 */
#include <gtest/gtest.h>

#include <cstring>
#include <string>
#include <vector>

#include "support/guarded.h"
#include "vemcv.h"

namespace {

// Copying the bytes asks nothing of the record's alignment or declared type.
int32_t wordAt(const void* record, int word) {
    int32_t value;
    std::memcpy(&value, static_cast<const char*>(record) + 4 * word, 4);
    return value;
}

// A pointer takes one word in these records, so the tests need addresses that fit 32 bits.
const uint8_t* pointerAt(const void* record, int word) {
    return reinterpret_cast<const uint8_t*>(wordAt(record, word));
}

// Reads size elements behind the pointer in word 0, so record must be one that points to a mask
// directly. Nonzero elements count as 1.
std::string maskAt(const void* record, int size) {
    std::string elements;
    for (int i = 0; i < size; ++i) elements += pointerAt(record, 0)[i] ? '1' : '0';
    return elements;
}

TEST(MorphologyRecords, ReportTheirSizes) {
    const auto sizes = [](auto query, ImageSize roi, ImageSize mask, auto... type) {
        std::vector<int32_t> result(2);
        // Some queries return a record size and a buffer size together, others one size, with or
        // without type and channels. The signature picks the branch, and an empty type pack covers
        // queries that take neither.
        if constexpr (std::is_invocable_v<decltype(query), ImageSize, ImageSize, int32_t*, int32_t*>) {
            EXPECT_EQ(query(roi, mask, &result[0], &result[1]), StatusOk);
        } else {
            result.resize(1);
            EXPECT_EQ(query(roi, mask, type..., &result[0]), StatusOk);
        }
        return result;
    };
    using Sizes = std::vector<int32_t>;
    EXPECT_EQ(sizes(vemiMorphologyBorderGetSize_8u_C1R, {100, 100}, {3, 3}), Sizes({153, 816}));
    EXPECT_EQ(sizes(vemiMorphologyBorderGetSize_32f_C3R, {4, 100}, {6, 1}), Sizes({135, 12288}));
    EXPECT_EQ(sizes(vemiMorphologyBorderGetSize_1u_C1R, {10, 10}, {3, 3}), Sizes({112, 708}));
    EXPECT_EQ(sizes(vemiMorphAdvGetSize_8u_C1R, {10, 10}, {3, 3}), Sizes({347, 928}));
    EXPECT_EQ(sizes(vemiMorphAdvGetSize_1u_C1R, {10, 10}, {4, 2}), Sizes({271, 1244}));
    EXPECT_EQ(sizes(vemiErodeGetSpecSize_L, {100, 100}, {3, 3}), Sizes({2673}));
    EXPECT_EQ(sizes(vemiErodeGetBufferSize_L, {100, 100}, {3, 3}, DataType8u, 1), Sizes({2512}));
    EXPECT_EQ(sizes(vemiErodeGetBufferSize_L, {100, 100}, {3, 3}, DataType32f, 4), Sizes({9888}));
    EXPECT_EQ(sizes(vemiMorphGetSpecSize_L, {100, 100}, {4, 4}, DataType16u, 3), Sizes({9867}));
    EXPECT_EQ(sizes(vemiMorphGetBufferSize_L, {100, 100}, {4, 4}, DataType16u, 3), Sizes({87616}));
}

TEST(MorphologyRecords, RefuseSizesBeyond31BitsAndWriteNothing) {
    // The 7s would show a partial write. A region of 60000 x 60000 already has 3.6 billion pixels,
    // more than a signed 32-bit number holds.
    int32_t specSize = 7, bufferSize = 7;
    EXPECT_EQ(vemiMorphologyBorderGetSize_8u_C1R({70000, 70000}, {70000, 3}, &specSize, &bufferSize),
              StatusSizeAboveLimit);
    EXPECT_EQ(vemiMorphAdvGetSize_8u_C1R({60000, 60000}, {3, 3}, &specSize, &bufferSize), StatusSizeAboveLimit);
    EXPECT_EQ(vemiMorphGetBufferSize_L({INT32_MAX, INT32_MAX}, {INT32_MAX, INT32_MAX}, DataType32f, 4, &bufferSize),
              StatusSizeAboveLimit);
    EXPECT_EQ(specSize, 7);
    EXPECT_EQ(bufferSize, 7);
}

// Callers allocate once for their largest region and mask.
TEST(MorphologyRecords, NeedNoMoreForSmallerRegionsAndMasks) {
    const auto sizes = [](int width, int maskHeight) {
        const ImageSize roi = {width, 100}, mask = {3, maskHeight};
        std::vector<int32_t> result(4);
        EXPECT_EQ(vemiMorphGetSpecSize_L(roi, mask, DataType8u, 1, &result[0]), StatusOk) << width << ' ' << maskHeight;
        EXPECT_EQ(vemiErodeGetSpecSize_L(roi, mask, &result[1]), StatusOk);
        EXPECT_EQ(vemiMorphAdvGetSize_1u_C1R(roi, mask, &result[2], &result[3]), StatusOk);
        return result;
    };
    // Compares neighbouring steps: mask heights from 10 to 1000 at width 3840, then widths from 50
    // to 5000 at mask height 701. One size that drops while its mask or region grows fails the
    // test.
    for (int i = 1; i < 100; ++i) {
        const std::vector<int32_t> smaller[] = {sizes(3840, 10 * i), sizes(50 * i, 701)};
        const std::vector<int32_t> larger[] = {sizes(3840, 10 * i + 10), sizes(50 * i + 50, 701)};
        for (int k = 0; k < 2; ++k) {
            for (int j = 0; j < 4; ++j) ASSERT_LE(smaller[k][j], larger[k][j]) << i << ", size " << j;
        }
    }
}

TEST(MorphologyRecords, DescribeTheMask) {
    const struct {
        ImageSize size;
        std::vector<uint8_t> mask;
        int flags;
        std::string padded;
    } cases[] = {
        {{3, 3}, {0, 1, 0, 9, 1, 1, 0, 1, 0}, 0x130, "010111010"},
        {{3, 3}, {0, 1, 0, 0, 1, 0, 1, 1, 1}, 0x30, "010010111"},
        {{3, 3}, {1, 0, 1, 1, 1, 1, 1, 1, 1}, 0, "101111111"},
        {{2, 2}, {1, 1, 1, 0}, 0x18, "000011010"},
        {{1, 1}, {1}, 0x12, "1"},
        {{1, 1}, {0}, 0x1C, "0"},
    };
    for (const auto& one : cases) {
        int32_t specSize, bufferSize;
        ASSERT_EQ(vemiMorphologyBorderGetSize_8u_C1R({9, 9}, one.size, &specSize, &bufferSize), StatusOk);
        const GuardedBuffer memory(specSize, 1);
        uint8_t unused;
        auto* const spec = reinterpret_cast<MorphologyBorderSpec*>(memory.data());
        ASSERT_EQ(vemiMorphologyBorderInit_8u_C1R({9, 9}, one.mask.data(), one.size, spec, &unused), StatusOk);
        // An even width is made odd: 2 | 1 is 3, while 3 stays 3. The masks here are square, so
        // this serves for the height too. The 2 x 2 mask 11/10 becomes 000/011/010, with the zeros
        // added above and on the left.
        const int size = one.size.width | 1;
        EXPECT_EQ(maskAt(spec, size * size), one.padded);
        EXPECT_EQ(pointerAt(spec, 0), memory.data() + 96);
        const std::vector<int> header = {wordAt(spec, 5), wordAt(spec, 6), wordAt(spec, 7), wordAt(spec, 8)};
        EXPECT_EQ(header, std::vector<int>({size, size, size / 2, size / 2})) << one.padded;
        EXPECT_EQ(wordAt(spec, 21), one.flags) << one.padded;
    }
}

// Rows of set elements (their number and columns) and of runs (length and first column).
TEST(MorphologyRecords, ListTheRowsOfTheMask) {
    const uint8_t mask[] = {0, 1, 1, 1, 0, 1, 1, 1, 1};
    std::vector<uint16_t> memory(100, 0xEEEE);
    auto* const spec = reinterpret_cast<MorphologyBorderSpec*>(&memory[0]);
    ASSERT_EQ(vemiMorphologyBorderInit_8u_C1R({9, 9}, mask, {3, 3}, spec, reinterpret_cast<uint8_t*>(spec)), StatusOk);
    // Each row of the mask has four slots for elements: the first row 0 1 1 gives 2, 1, 2 and
    // leaves the last slot at 0xEEEE. The runs have two slots a row. The first is length 2 from
    // column 1; the middle row 1 0 1 records length 1 from column 0, and the slots of the third
    // row stay untouched.
    uint16_t elements[12], runs[6];
    std::memcpy(elements, pointerAt(spec, 18), sizeof elements);
    std::memcpy(runs, pointerAt(spec, 20), sizeof runs);
    EXPECT_EQ(std::vector<int>(elements, elements + 12),
              std::vector<int>({2, 1, 2, 0xEEEE, 2, 0, 2, 0xEEEE, 3, 0, 1, 2}));
    EXPECT_EQ(std::vector<int>(runs, runs + 6), std::vector<int>({2, 1, 1, 0, 0xEEEE, 0xEEEE}));
    EXPECT_EQ(wordAt(spec, 19), 0);
}

TEST(MorphologyRecords, HoldTheMaskAndItsRotation) {
    const uint8_t mask[] = {1, 1, 0, 0};  // 4 x 1
    int32_t specSize, bufferSize;
    ASSERT_EQ(vemiMorphAdvGetSize_8u_C1R({9, 9}, {4, 1}, &specSize, &bufferSize), StatusOk);
    const GuardedBuffer classic(specSize), buffer(bufferSize);
    auto* const pClassic = reinterpret_cast<MorphAdvSpec*>(classic.data());
    ASSERT_EQ(vemiMorphAdvInit_8u_C1R({9, 9}, mask, {4, 1}, pClassic, buffer.data()), StatusOk);
    // The mask is padded first and turned afterwards: 1100 becomes 01100, and reversed 00110.
    // Turning first would give 00011.
    EXPECT_EQ(maskAt(pointerAt(pClassic, 0), 5), "01100");
    EXPECT_EQ(maskAt(pointerAt(pClassic, 1), 5), "00110");

    ASSERT_EQ(vemiMorphGetSpecSize_L({9, 9}, {4, 1}, DataType1u, 1, &specSize), StatusOk);
    const GuardedBuffer newer(specSize, 1);
    auto* const pNewer = reinterpret_cast<MorphSpecL*>(newer.data());
    ASSERT_EQ(vemiMorphInit_L({9, 9}, mask, {4, 1}, DataType1u, 1, pNewer), StatusOk);
    // This record has one more level: each of its two pointers leads to a record with two pointers
    // of its own, and both of those reach the same pattern.
    const void *first = pointerAt(pNewer, 0), *second = pointerAt(pNewer, 1);
    EXPECT_EQ(maskAt(pointerAt(first, 0), 5), "01100");
    EXPECT_EQ(maskAt(pointerAt(second, 0), 5), "00110");
    EXPECT_EQ(maskAt(pointerAt(first, 1), 5), "01100");
    EXPECT_EQ(maskAt(pointerAt(second, 1), 5), "00110");
}

TEST(MorphologyRecords, DescribeTheMaskOfBitPackedImages) {
    const uint8_t mask[] = {0, 7, 0, 0, 1, 0, 0, 0};  // 4 x 2
    std::vector<uint8_t> memory(112);
    auto* const spec = reinterpret_cast<MorphologyBorderSpec1u*>(&memory[0]);
    const auto words = [&](const uint8_t* elements) {
        EXPECT_EQ(vemiMorphologyBorderInit_1u_C1R({17, 9}, elements, {4, 2}, spec, &memory[0]), StatusOk);
        std::vector<int> result;
        for (int word = 5; word < 18; ++word) result.push_back(wordAt(spec, word));
        return result;
    };
    // The size stays 4 x 2 here, without padding to odd, and the element 7 is stored as it is. The
    // second call reuses the memory, so its zeros prove that the words were written again.
    EXPECT_EQ(words(mask), std::vector<int>({4, 2, 1, 0, 2, 1, 32, 0, 0, 1, 17, -1, 0}));
    EXPECT_EQ(memory[97], 7);
    EXPECT_EQ(words(std::vector<uint8_t>(8).data()), std::vector<int>({4, 2, 0, 0, 0, 0, 0, 0, 0, 1, 17, -1, 3}));
}

TEST(MorphologyRecords, ChooseTheMaskOfTheSecondPass) {
    // Words 0 and 1 stand for the masks of the two passes. Choosing the same mask overwrites word
    // 1 with 1, so going back to 2 in mode 0 needs another copy, and word 5 is the one word that
    // still holds it. An unsupported mode changes neither of the words looked at.
    int32_t spec[8] = {1, 2, 0, 0, 0, 2, 0, 0};
    const auto set = [&](int mode) {
        const Status status = vemiMorphSetMode(mode, spec);
        return std::vector<int>({status, spec[1], spec[6]});
    };
    EXPECT_EQ(set(MorphModeSameMask | MorphModeKeepNegative), std::vector<int>({StatusOk, 1, 1}));
    EXPECT_EQ(set(2), std::vector<int>({StatusUnsupportedMode, 1, 1}));
    EXPECT_EQ(set(0), std::vector<int>({StatusOk, 2, 0}));
    EXPECT_EQ(vemiMorphSetMode(2, nullptr), StatusNullPointer);
}

TEST(MorphologyRecords, ReportTheFirstOfSeveralFaults) {
    int32_t size;
    uint8_t byte;
    // The record is a single byte, so the calls that take it have to fail before they write.
    auto* const spec = reinterpret_cast<MorphSpecL*>(&byte);
    EXPECT_EQ(vemiMorphologyBorderGetSize_8u_C1R({0, 1}, {1, 1}, &size, nullptr), StatusNullPointer);
    EXPECT_EQ(vemiErodeGetBufferSize_L({1, 1}, {0, 1}, 2, 2, &size), StatusBadSize);
    EXPECT_EQ(vemiErodeGetBufferSize_L({1, 1}, {1, 1}, 2, 2, &size), StatusBadDataType);
    EXPECT_EQ(vemiErodeGetBufferSize_L({1, 1}, {1, 1}, DataType1u, 2, &size), StatusBadChannelCount);
    EXPECT_EQ(vemiMorphInit_L({1, 1}, nullptr, {1, 1}, 6, 2, spec), StatusNullPointer);
    EXPECT_EQ(vemiMorphInit_L({1, 1}, &byte, {1, 1}, 6, 2, spec), StatusBadDataType);
}

}  // namespace
