/*
 * Sizes the work memory for gradient covariances and cuts the interior of an image into tiles.
 * covarianceBufferSize() takes the largest need among the blocks an image can fall into, since
 * they are done one after another in the same memory. covarianceTile() also steers the loop of
 * forEachBlock(), so changing it moves both sizes and results.
 */
#include "features/covariance.h"

namespace {

// Sizes of huge windows pass 64 bits. A double is exact as far as a size is accepted.
using Bytes = double;

struct BlockSizes {
    int side, radius;
    DataTypeCode source;

    // Public sizes count planes for the derivatives and the products, and the work memory of the steps.
    Bytes tile(int64_t width, int64_t height) const {
        return planes(width, height) + std::max(gradient(width, height), means(width, height)) + 64;
    }
    Bytes strip(int64_t width, int64_t height) const {
        const Bytes extended = Bytes(height + side - 1) * roundUp(4 * (width + side - 1), 32);
        const Bytes framed = width == 1 || height == 1 ? Bytes(width + 2) * (height + 2) * sourceBytes() : 0;
        return planes(width, height) + std::max({extended + means(width, height), gradient(width, height), framed}) +
               64;
    }

private:
    int sourceBytes() const { return source == DataType8u ? 1 : 4; }

    Bytes planes(int64_t width, int64_t height) const {
        const int64_t length = width + side - 1;
        // Two derivative planes, 16-bit for 8-bit sources, and three of float products. An 8-bit
        // block 80 wide with side 5 has rows of 84 values: 2 * 192 + 3 * 352 = 1440 bytes.
        return Bytes(height + side - 1) *
               (2 * roundUp((source == DataType8u ? 2 : 4) * length, 32) + 3 * roundUp(4 * length, 32));
    }
    Bytes gradient(int64_t width, int64_t height) const {
        const auto [shorter, longer] = std::minmax<int64_t>({width + side - 1, height + side - 1});
        // With radius 1, a shorter side of 3 counts all 3 + 2 rows; from 4 on, 3 rows do.
        const int64_t rows = shorter < 4 * radius ? shorter + 2 * radius : 3 * radius;
        return Bytes(longer + 2 * radius) * rows * sourceBytes() +
               Bytes(width + side - 1) * (source == DataType8u ? 4 : 8);
    }
    Bytes means(int64_t width, int64_t height) const {
        const int64_t after = side / 2, lines = side - 1 + after;
        const Bytes grownWidth = width + side - 1, grownHeight = height + side - 1;
        const Bytes bands = 4 * (2 * lines + (side == 2)) * (grownWidth + grownHeight);
        const Bytes row = 4 * (width + side + 3);
        // With side 5, blocks from 10 x 10 on count five rows of sums, whatever their height.
        if (std::min(width, height) >= 2 * int64_t{side}) {
            return bands + row + 4.0 * side * roundUp(width, 4) + 64;
        }
        const int64_t above = (side - 1) / 2 + 1;
        return bands + row + std::max(4.0 * width * above + 64, 4 * grownWidth * grownHeight) + 4 * above;
    }
};

}  // namespace

// Keeps the tile, grown by side - 1, near a fixed pixel count: 8-bit with side 5 gives 96 x 84,
// grown 100 x 88 = 8800 of 8827. Large windows leave a height below zero, so `least` takes over.
ImageSize covarianceTile(ImageSize interior, int side, DataTypeCode source) {
    const int64_t pixels = source == DataType8u ? 8827 : 7111, root = source == DataType8u ? 93 : 84;
    const int64_t width = roundUp(std::max<int64_t>(root - (side - 1), 0), 16);
    const int64_t height = pixels / (width + side - 1) - (side - 1), least = int64_t{8} * side;
    return {static_cast<int>(std::min<int64_t>(std::max(width, least), interior.width)),
            static_cast<int>(std::min<int64_t>(std::max(height, least), interior.height))};
}

Status covarianceBufferSize(ImageSize size, MaskSizeCode mask, int side, DataTypeCode source, int channels,
                            int32_t* pSize) {
    if (Status status = firstOf(
            {nonNull(pSize), positive(size), failIf(mask != MaskSize3x3 && mask != MaskSize5x5, StatusBadMaskSize),
             failIf(source != DataType8u && source != DataType32f, StatusBadDataType),
             failIf(channels != 1, StatusUnsupportedChannelCount), failIf(side < 1, StatusBadSize)})) {
        return status;
    }
    const int radius = mask == MaskSize5x5 ? 2 : 1, lead = (side - 1) / 2 + radius, trail = side / 2 + radius;
    const BlockSizes bytes{side, radius, source};
    Bytes most;
    // The same test as in Strips, which must agree: strips that meet leave no interior.
    if (int64_t{lead} + trail >= std::min(size.width, size.height)) {
        most = bytes.strip(size.width, size.height);
    } else {
        // The border type is unknown here, so the tile is cut from the whole size, as if all
        // borders were in memory.
        const auto [width, height] = covarianceTile(size, side, source);
        most = std::max({bytes.tile(width, height), bytes.strip(size.width, lead), bytes.strip(lead, size.height),
                         bytes.strip(trail, size.height), bytes.strip(size.width, trail)});
    }
    // Compared as a double, because converting a value beyond 64 bits would be undefined.
    return most > INT32_MAX ? StatusSizeAboveLimit : storeSize(static_cast<int64_t>(most), pSize);
}
