/*
 * Measures a background model on video, feeding it the same strip again and again until the rows
 * add up to 20 images.
 */
#include "support.h"

// A strip of the image stands for every frame, so that the model stays small.
static constexpr int strip = 24;

static auto video(auto frame) {
    return [=](ImageSize size, Plane<uint8_t, 3> colours, Plane<uint8_t> mask) {
        const ImageSize part = {size.width, strip};
        int32_t bytes;
        vemiFGMMGetBufferSize_8u_C3R(part, 3, &bytes);
        const FGMMParams params = {200, 3, 15, 4, 75, 16, 0.9f, 9, 0.05f, 127, 1, 0.5f};
        const auto state = reinterpret_cast<FGMMState*>(scratch(bytes));
        Status status = vemiFGMMInit_8u_C3R(part, 3, &params, state);
        // One frame goes in before the loop, so the background measure has a model to read.
        vemiFGMMForeground_8u_C3R(colours, colours.step, mask, mask.step, part, state, nullptr, -1);
        // Counts rows, not frames: a height of 1080 gives 21600 / 24 = 900 calls. A failed call
        // ends the loop, and its status is returned.
        for (int y = 0; y < size.height * 20 && status == StatusOk; y += strip) {
            status = frame(part, colours, mask, state);
        }
        return status;
    };
}

static const Measure frames[] = {
    {"FGMMForeground_8u_C3R/20frames",
     video([](ImageSize size, const Plane<uint8_t, 3>& colours, const Plane<uint8_t>& mask, FGMMState* state) {
         return vemiFGMMForeground_8u_C3R(colours, colours.step, mask, mask.step, size, state, nullptr, -1);
     })},
    {"FGMMBackground_8u_C3R/20frames",
     video([](ImageSize size, const Plane<uint8_t, 3>& colours, const Plane<uint8_t>&, FGMMState* state) {
         return vemiFGMMBackground_8u_C3R(colours, colours.step, size, state);
     })},
};
