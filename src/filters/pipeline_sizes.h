// The work-buffer sizes of the row and column pipelines. Other filters add them up in their own.
#pragma once

#include "core/operand.h"

// `type` is that of the source rows.
inline int64_t rowPipelineSize(DataTypeCode type, int channels, int64_t taps) {
    const bool one = channels == 1;
    switch (type) {
        case DataType8u:
            return (one ? 36 : 60) * taps + 144;
        case DataType16u:
            return (one ? 48 : 112) * taps + 80;
        case DataType16s:
            return one ? 48 * taps + 112 : 40 * taps + 96;
        default:  // 32f
            return one ? 64 * taps + 96 : 192 * taps + 64;
    }
}

inline int64_t lowRowPipelineSize(int channels, int64_t taps) { return (channels == 1 ? 24 : 208) * taps + 96; }

inline int64_t columnPipelineSize(DataTypeCode type, int channels, int64_t width) {
    return type == DataType16s ? 12 * channels * ((width + 3) & ~3) + 64 : 32;
}

inline int64_t lowColumnPipelineSize(int channels, int64_t width) { return 12 * channels * ((width + 7) & ~7) + 64; }

// What the pipelines' own size queries do.
inline Status reportSize(ImageSize size, int32_t taps, int64_t bytes, int32_t* pBufferSize) {
    if (Status status = firstOf({nonNull(pBufferSize), positive(size), failIf(taps < 1, StatusBadSize)})) return status;
    return storeSize(bytes, pBufferSize);
}
