// Answers the size queries of this room.
#pragma once

#include "core/operand.h"

// `bytes` tells the size for a width and a height. Every pixel needs a byte at least, so that images of more than 31
// bits of them are refused before any product could leave 64 bits.
inline Status reportBufferSize(ImageSize size, int32_t* pBufferSize, auto bytes) {
    if (Status status = firstOf({nonNull(pBufferSize), positive(size)})) return status;
    const int64_t width = size.width, height = size.height;
    return width * height > INT32_MAX ? StatusSizeAboveLimit : storeSize(bytes(width, height), pBufferSize);
}
