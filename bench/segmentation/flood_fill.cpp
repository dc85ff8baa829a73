/*
 * Times flood fills that start at the top left pixel and write in place. fill returns a callable
 * that draws the image when it finds it undrawn, picks the value to fill with and passes
 * everything on to call. The macros make that call, each dropping or repeating arguments to suit
 * one kind of function signature. The image itself carries the state from one run to the next.
 */
#include <random>

#include "support.h"

// Fills the greatest region again and again, each time with the other of two values. The region covers the image, or is
// a sponge of three pixels in four.
template <class T, int channels>
static auto fill(bool sponge, auto call) {
    return [=](ImageSize size, Plane<uint8_t, 18> buffer, Plane<T, channels> image) {
        T* const first = image;
        // A first pixel of 1 or 2 means that an earlier call has drawn the image. Drawing happens
        // inside the timed call, but measure keeps the fastest run, so one slow first run does not
        // show in the counters.
        if (first[0] != 1 && first[0] != 2) {
            std::minstd_rand random;
            // The pixels are numbered straight through, so the rows must follow each other without
            // padding.
            for (int i = 0; i < size.width * size.height; ++i) {
                // The first 1001 pixels are never holes, which keeps the seed and, at a width of
                // 1000, the whole first row in the region. The generator starts from its default
                // seed, so the sponge is the same in each run.
                const bool hole = sponge && i > 1000 && random() % 4 == 0;
                // 9 lies 8 from 1 and 7 from 2, well beyond the allowed difference of 1, so holes
                // stop the fills with a tolerance too.
                for (int c = 0; c < channels; ++c) first[i * channels + c] = hole ? 9 : 1;
            }
        }
        // The values alternate 1, 2, 1 and so on; filling with the value already there would leave
        // nothing to change.
        const T value = first[0] == 1 ? 2 : 1;
        const T values[] = {value, value, value}, differences[] = {1, 1, 1};
        FloodFillRegion region;
        return call(first, image.step, size, ImagePoint{0, 0}, values, differences, &region, buffer.data);
    };
}

// For functions that fill equal pixels: one value is passed and the differences are dropped.
#define EQUAL(function)                                                                                           \
    [](auto* image, int step, ImageSize size, ImagePoint seed, auto* values, auto*, auto* region, auto* buffer) { \
        return function(image, step, size, seed, *values, region, buffer);                                        \
    }
// The same difference is passed twice, so the tolerance is equal in both directions.
#define DIFFERENCE(function)                                                                                  \
    [](auto* image, int step, ImageSize size, ImagePoint seed, auto* values, auto* differences, auto* region, \
       auto* buffer) {                                                                                        \
        return function(image, step, size, seed, *values, *differences, *differences, region, buffer);        \
    }
// With three channels the arrays are passed whole, one entry per channel, instead of their first
// values.
#define DIFFERENCE_C3(function)                                                                               \
    [](auto* image, int step, ImageSize size, ImagePoint seed, auto* values, auto* differences, auto* region, \
       auto* buffer) { return function(image, step, size, seed, values, differences, differences, region, buffer); }

static const Measure floodFill[] = {
    {"FloodFill_4Con_8u_C1IR/whole", fill<uint8_t, 1>(false, EQUAL(vemiFloodFill_4Con_8u_C1IR))},
    {"FloodFill_4Con_8u_C1IR/sponge", fill<uint8_t, 1>(true, EQUAL(vemiFloodFill_4Con_8u_C1IR))},
    {"FloodFill_8Con_32f_C1IR/whole", fill<float, 1>(false, EQUAL(vemiFloodFill_8Con_32f_C1IR))},
    {"FloodFill_8Con_32f_C1IR/sponge", fill<float, 1>(true, EQUAL(vemiFloodFill_8Con_32f_C1IR))},
    {"FloodFill_Range4Con_8u_C3IR/whole", fill<uint8_t, 3>(false, DIFFERENCE_C3(vemiFloodFill_Range4Con_8u_C3IR))},
    {"FloodFill_Grad4Con_8u_C1IR/whole", fill<uint8_t, 1>(false, DIFFERENCE(vemiFloodFill_Grad4Con_8u_C1IR))},
    {"FloodFill_Grad4Con_8u_C1IR/sponge", fill<uint8_t, 1>(true, DIFFERENCE(vemiFloodFill_Grad4Con_8u_C1IR))},
    {"FloodFill_Grad8Con_32f_C1IR/whole", fill<float, 1>(false, DIFFERENCE(vemiFloodFill_Grad8Con_32f_C1IR))},
    {"FloodFill_Grad8Con_8u_C3IR/whole", fill<uint8_t, 3>(false, DIFFERENCE_C3(vemiFloodFill_Grad8Con_8u_C3IR))},
    {"FloodFill_Grad8Con_8u_C3IR/sponge", fill<uint8_t, 3>(true, DIFFERENCE_C3(vemiFloodFill_Grad8Con_8u_C3IR))},
};
