/*
 * Measures inpainting of striped damage for one and three channels. Each run draws the mask, lets
 * fast marching turn it into distances, builds a state from both, and then fills the image. The
 * steps must keep this order, since each one reads what the one before it wrote.
 */
#include "support.h"

// Scratches, 5 pixels wide, over a twelfth of the image. The times include all that precedes the filling.
template <int channels>
static auto inpaint(Status(VEMCV_CALL* init)(InpaintState**, const float*, int32_t, const uint8_t*, int32_t, ImageSize,
                                             float, int32_t, uint8_t*, uint8_t*),
                    Status(VEMCV_CALL* function)(const uint8_t*, int32_t, uint8_t*, int32_t, ImageSize, InpaintState*,
                                                 uint8_t*),
                    int32_t flags) {
    return [=](ImageSize size, Plane<uint8_t> mask, Plane<float> distances, Plane<uint8_t, channels> src,
               Plane<uint8_t, channels> dst) {
        for (int y = 0; y < size.height; ++y) {
            // Diagonal stripes: 5 of every 60 pixels along a row are set, and each row shifts them
            // left by one.
            for (int x = 0; x < size.width; ++x) mask[y * mask.step + x] = (x + y) % 60 < 5;
        }
        // Marching, size query and init share this radius, so that distances, memory and state
        // agree.
        constexpr float radius = 3;
        int32_t marchingBytes, stateBytes, bufferBytes;
        vemiFastMarchingGetBufferSize_8u32f_C1R(size, &marchingBytes);
        vemiFastMarching_8u32f_C1R(mask, mask.step, distances, distances.step, size, radius, scratch(marchingBytes));
        if (Status status =
                vemiInpaintGetSize(mask, mask.step, size, radius, flags, channels, &stateBytes, &bufferBytes)) {
            return status;
        }
        // State and work buffer share one block, as both are in use during init and filling. The
        // cast makes the sum in size_t, so it can't overflow 32 bits.
        uint8_t* const memory = scratch(size_t(stateBytes) + bufferBytes);
        uint8_t* const buffer = memory + stateBytes;
        InpaintState* state;
        init(&state, distances, distances.step, mask, mask.step, size, radius, flags, memory, buffer);
        return function(src, src.step, dst, dst.step, size, state, buffer);
    };
}

static const Measure inpainting[] = {
    {"Inpaint_8u_C1R/distance", inpaint<1>(vemiInpaintInit_8u_C1R, vemiInpaint_8u_C1R, 0)},
    {"Inpaint_8u_C1R/edges", inpaint<1>(vemiInpaintInit_8u_C1R, vemiInpaint_8u_C1R, 1)},
    {"Inpaint_8u_C3R/distance", inpaint<3>(vemiInpaintInit_8u_C3R, vemiInpaint_8u_C3R, 0)},
};
