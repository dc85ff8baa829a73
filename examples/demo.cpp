// Shows what the library does: demo OUTPUT_FOLDER [PICTURE]
#define STB_IMAGE_IMPLEMENTATION
#define STB_IMAGE_WRITE_IMPLEMENTATION
#include <stb_image.h>
#include <stb_image_write.h>

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <cstdio>
#include <cstdlib>
#include <string>
#include <vector>

#include "vemcv.h"

// Rows follow each other without gaps.
template <class T>
struct Image {
    // The vector sets every element to 0. The motion history and the watershed markers depend on
    // that, as both start from an image of zeros.
    Image(int width, int height, int channels = 1)
        : size{width, height}, channels(channels), pixels(size_t(width) * height * channels) {}

    // In bytes, as the library wants it: a colour picture 480 pixels wide has a step of 1440, a
    // float image of that width 1920.
    int step() const { return size.width * channels * sizeof(T); }
    // Points to the first channel of a pixel. Nothing checks the range, so callers keep x and y
    // inside the image.
    T* at(int x, int y) { return &pixels[(size_t(y) * size.width + x) * channels]; }
    const T* at(int x, int y) const { return &pixels[(size_t(y) * size.width + x) * channels]; }

    ImageSize size;
    int channels;
    std::vector<T> pixels;
};
using Picture = Image<uint8_t>;

// Only negative statuses end the program. Warnings are positive and pass, so a step goes on when,
// for example, more lines were found than its array holds.
static void check(Status status) {
    if (status >= 0) return;
    std::fprintf(stderr, "The library answered with status %d.\n", status);
    std::exit(1);
}

// Values from 0 to `white`, as a picture.
static Picture shown(const Image<float>& image, float white) {
    Picture result(image.size.width, image.size.height);
    for (size_t i = 0; i < result.pixels.size(); ++i) {
        // Clamping comes before the conversion to a byte, which would otherwise wrap around. With
        // white at 60, a value of 30 gives 127.5 and so 128; 90 gives 255.
        result.pixels[i] = std::lround(std::fmin(std::fmax(image.pixels[i] / white, 0), 1) * 255);
    }
    return result;
}

// ---- The steps. Each makes one picture of the colour picture and its gray version. ----

constexpr int shift = 8;

// The picture against itself, some pixels to the right: a region is just a pointer and a size.
static Picture difference(const Picture& colour, const Picture&) {
    // The result is narrower by the shift, so that the second region, which starts 8 pixels
    // further right, still ends inside the picture: 480 columns give 472.
    Picture result(colour.size.width - shift, colour.size.height, 3);
    // Both sources keep the step of the whole picture although only a part of each row is read;
    // the step leads to the next row, the size limits the work.
    check(vemiAbsDiff_8u_C3R(colour.at(0, 0), colour.step(), colour.at(shift, 0), colour.step(), result.at(0, 0),
                             result.step(), result.size));
    return result;
}

// Takes the difference of each pixel and its right neighbour in every channel, then keeps the
// largest of the three. The last column has no such neighbour, so the result is one column
// narrower.
static Picture gradient(const Picture& colour, const Picture&) {
    Picture channels(colour.size.width - 1, colour.size.height, 3), result(colour.size.width - 1, colour.size.height);
    check(vemiAbsDiff_8u_C3R(colour.at(0, 0), colour.step(), colour.at(1, 0), colour.step(), channels.at(0, 0),
                             channels.step(), result.size));
    check(vemiGradientColorToGray_8u_C3C1R(channels.at(0, 0), channels.step(), result.at(0, 0), result.step(),
                                           result.size, ColorToGrayLargest));
    return result;
}

// A camera that pans over the picture sees one of these frames after the other.
constexpr int frames = 16;

// Frame i is the part of the gray picture that starts at column 2 * i. The last one starts at 30
// and is 32 columns narrower than the picture, so every frame lies inside. A picture must
// therefore be wider than 32 pixels, which loaded() enforces.
static Picture runningAverage(const Picture&, const Picture& gray) {
    Image<float> mean(gray.size.width - frames * 2, gray.size.height);
    for (int i = 0; i < frames; ++i) {
        // A weight of 1 makes the first frame the mean itself, instead of fading in from black.
        // After that each frame moves the mean by a tenth: 100 becomes 110 where the frame has
        // 200.
        check(vemiAddWeighted_8u32f_C1IR(gray.at(i * 2, 0), gray.step(), mean.at(0, 0), mean.step(), mean.size,
                                         i == 0 ? 1 : 0.1f));
    }
    return shown(mean, 255);
}

// Where the panned picture changed: white just now, darker the longer ago.
static Picture motionHistory(const Picture&, const Picture& gray) {
    Image<float> history(gray.size.width - frames * 2, gray.size.height);
    Picture changed(history.size.width, history.size.height);
    // Starts at 1 because each frame is compared with the one before it. The loop index also
    // serves as the timestamp.
    for (int i = 1; i < frames; ++i) {
        check(vemiAbsDiff_8u_C1R(gray.at(i * 2, 0), gray.step(), gray.at(i * 2 - 2, 0), gray.step(), changed.at(0, 0),
                                 changed.step(), changed.size));
        // Turns differences into a silhouette of 0 and 1. A difference of exactly 40 still counts
        // as unchanged, which keeps slight changes of brightness out of the history.
        for (uint8_t& value : changed.pixels) value = value > 40;
        // With a duration of 16 and timestamps up to 15, the limit for old entries stays below 0,
        // so no change is forgotten. Each pixel ends with the number of the last frame that
        // changed it.
        check(vemiUpdateMotionHistory_8u32f_C1IR(changed.at(0, 0), changed.step(), history.at(0, 0), history.step(),
                                                 history.size, i, frames));
    }
    // The newest timestamp, 15, becomes white, and a pixel that last changed in frame 1 becomes
    // 17.
    return shown(history, frames - 1);
}

// Specifications and work buffers: the library says how large, the caller allocates.
using Memory = std::vector<uint8_t>;

constexpr ImageSize mask = {9, 9};
// Nonzero elements lie less than 4.6 from the centre (4, 4). In the top row, column 2 is in at a
// distance of 4.47 and column 1 is out at 5, which rounds the corners. dilated() and composed()
// share this mask.
static const Memory disc = [] {
    Memory disc(mask.width * mask.height);
    for (int i = 0; i < int(disc.size()); ++i) disc[i] = std::hypot(i % mask.width - 4, i / mask.width - 4) < 4.6;
    return disc;
}();

// Shows the pattern that many steps follow: ask for the sizes, allocate, initialise the
// specification, then filter. The sizes must be asked for with the same region and mask that Init
// gets.
static Picture dilated(const Picture&, const Picture& gray) {
    Picture result(gray.size.width, gray.size.height);
    int32_t specSize, bufferSize;
    check(vemiMorphologyBorderGetSize_8u_C1R(gray.size, mask, &specSize, &bufferSize));
    Memory specMemory(specSize), buffer(bufferSize);
    // The specification lives inside the vector's bytes, so specMemory must neither be resized nor
    // go out of scope while spec is in use.
    const auto spec = reinterpret_cast<MorphologyBorderSpec*>(specMemory.data());
    check(vemiMorphologyBorderInit_8u_C1R(gray.size, disc.data(), mask, spec, buffer.data()));
    check(vemiDilateBorder_8u_C1R(gray.at(0, 0), gray.step(), result.at(0, 0), result.step(), gray.size,
                                  BorderReplicate, 0, spec, buffer.data()));
    return result;
}

// Opening, top-hat and gradient take the same arguments.
template <auto function>
static Picture composed(const Picture&, const Picture& gray) {
    // The operation is a template argument, so one body serves several table entries. It may be
    // any function with this signature that works with a MorphAdvSpec.
    Picture result(gray.size.width, gray.size.height);
    int32_t specSize, bufferSize;
    check(vemiMorphAdvGetSize_8u_C1R(gray.size, mask, &specSize, &bufferSize));
    Memory specMemory(specSize), buffer(bufferSize);
    const auto spec = reinterpret_cast<MorphAdvSpec*>(specMemory.data());
    check(vemiMorphAdvInit_8u_C1R(gray.size, disc.data(), mask, spec, buffer.data()));
    check(function(gray.at(0, 0), gray.step(), result.at(0, 0), result.step(), gray.size, BorderReplicate, 0, spec,
                   buffer.data()));
    return result;
}

// What stands out by up to 40 from its surroundings: a darkened copy cannot grow back to the peaks.
static Picture peaks(const Picture&, const Picture& gray) {
    constexpr int height = 40;
    Picture marker = gray;
    // The subtraction is done in int and may go below 0, so it is clamped before it is stored in a
    // byte: 25 becomes 0, not 241.
    for (uint8_t& value : marker.pixels) value = std::max(value - height, 0);
    int32_t bufferSize;
    check(vemiMorphReconstructGetBufferSize(gray.size, DataType8u, 1, &bufferSize));
    Memory buffer(bufferSize);
    // The gray picture is the ceiling and the marker grows beneath it. Take a peak of 230 on a
    // plain of 200: the marker starts at 190 and 160, and the 190 spreads over the plain.
    check(vemiMorphReconstructDilate_8u_C1IR(gray.at(0, 0), gray.step(), marker.at(0, 0), marker.step(), gray.size,
                                             buffer.data(), DistanceNormL1));
    for (size_t i = 0; i < marker.pixels.size(); ++i) {
        // The marker never ends more than 40 below the picture, so the scaled difference fits a
        // byte. In the example above the peak differs by 40 and becomes 255, the plain by 10 and
        // becomes 63.
        marker.pixels[i] = (gray.pixels[i] - marker.pixels[i]) * 255 / height;
    }
    return marker;
}

static Picture gaussian(const Picture& colour, const Picture&) {
    Picture result(colour.size.width, colour.size.height, 3);
    constexpr int size = 13;
    int32_t specSize, bufferSize;
    check(vemiFilterGaussianGetBufferSize(colour.size, size, DataType8u, 3, &specSize, &bufferSize));
    Memory specMemory(specSize), buffer(bufferSize);
    const auto spec = reinterpret_cast<FilterGaussianSpec*>(specMemory.data());
    // A kernel of 13 pixels reaches 6 to each side, twice the sigma of 3.
    check(vemiFilterGaussianInit(colour.size, size, 3, BorderMirror, DataType8u, 3, spec, buffer.data()));
    // This form goes by the border type given here, not by the one given to Init. The border value
    // may be null because mirroring doesn't use it.
    check(vemiFilterGaussian_8u_C3R(colour.at(0, 0), colour.step(), result.at(0, 0), result.step(), colour.size,
                                    BorderMirror, nullptr, spec, buffer.data()));
    return result;
}

// Signed values around a middle gray.
static Picture around128(const Image<int16_t>& image, int divisor) {
    Picture result(image.size.width, image.size.height);
    for (size_t i = 0; i < result.pixels.size(); ++i) {
        // Zero becomes 128, falling values darker and rising ones lighter. With a divisor of 4,
        // 200 gives 178, while -600 gives -22 and is clamped to 0.
        result.pixels[i] = std::min(std::max(128 + image.pixels[i] / divisor, 0), 255);
    }
    return result;
}

// Serves filters whose masks are built in, so there is a work buffer but no specification. The
// size query and the filter must get the same mask code. The divisor only fits the result into the
// range that can be shown.
template <auto getBufferSize, auto function, int divisor>
static Picture fixedMask(const Picture&, const Picture& gray) {
    Image<int16_t> result(gray.size.width, gray.size.height);
    int32_t bufferSize;
    check(getBufferSize(gray.size, MaskSize5x5, &bufferSize));
    Memory buffer(bufferSize);
    check(function(gray.at(0, 0), gray.step(), result.at(0, 0), result.step(), gray.size, MaskSize5x5, BorderReplicate,
                   0, buffer.data()));
    return around128(result, divisor);
}

// A filter of our own: smooth along the rows, then the slope down the columns. The rows above and below the picture
// are ours to choose; here they repeat the first and the last.
static Picture slopeByPipelines(const Picture&, const Picture& gray) {
    const int16_t smooth[] = {1, 4, 6, 4, 1}, slope[] = {-1, -2, 0, 2, 1};
    constexpr int taps = 5, radius = taps / 2;
    Image<int16_t> filtered(gray.size.width, gray.size.height), result(gray.size.width, gray.size.height);
    std::vector<int16_t*> rows;
    // Builds height + 4 pointers, two extra at each end for the five taps of the column pass. For
    // 360 rows, entries 0 to 2 all point to row 0 and entries 361 to 363 to row 359.
    for (int y = -radius; y < gray.size.height + radius; ++y) {
        rows.push_back(filtered.at(0, std::min(std::max(y, 0), gray.size.height - 1)));
    }
    int32_t rowSize, columnSize;
    check(vemiFilterRowBorderPipelineGetBufferSize_8u16s_C1R(gray.size, taps, &rowSize));
    check(vemiFilterColumnPipelineGetBufferSize_16s_C1R(gray.size, taps, &columnSize));
    // One buffer of the larger size serves both passes, as they run one after the other and leave
    // nothing in it for each other.
    Memory buffer(std::max(rowSize, columnSize));
    // Skipping the first two pointers makes row y of the result land in row y of `filtered`. The
    // border entries point to the same rows and so are filled along with them. The divisor 16 is
    // the sum of the taps, which keeps the brightness.
    check(vemiFilterRowBorderPipeline_8u16s_C1R(gray.at(0, 0), gray.step(), rows.data() + radius, gray.size, smooth,
                                                taps, radius, BorderReplicate, 0, 16, buffer.data()));
    // This pass takes the list from its start: result row y uses entries y to y + 4, which are
    // centred on picture row y. It must come second, since it reads what the row pass wrote.
    check(vemiFilterColumnPipeline_16s_C1R(rows.data(), result.at(0, 0), result.step(), gray.size, slope, taps, 1,
                                           buffer.data()));
    return around128(result, 3);
}

// One filter for all: the same kernel along the rows and down the columns, or two different ones.
template <auto function, class T, int channels, size_t width, size_t height>
static Image<T> separable(const Picture& picture, const int16_t (&row)[width], const int16_t (&column)[height],
                          int divisor, auto borderValue) {
    // The lengths of the two arrays are deduced from the arguments, so the tap counts cannot
    // disagree with the kernels. Width belongs to the row kernel, height to the column kernel.
    constexpr ImageSize taps = {width, height};
    constexpr int integerTaps = DataType16s;
    Image<T> filtered(picture.size.width, picture.size.height, channels);
    int32_t specSize, bufferSize;
    check(vemiFilterSeparableGetSpecSize(taps, integerTaps, channels, &specSize));
    check(vemiFilterSeparableGetBufferSize(picture.size, taps, DataType8u, integerTaps, channels, &bufferSize));
    Memory specMemory(specSize), buffer(bufferSize);
    const auto spec = reinterpret_cast<SeparableSpec*>(specMemory.data());
    // The divisor is applied in each of the two passes, so the whole result is divided by its
    // square.
    check(vemiFilterSeparableInit_16s(row, column, taps, divisor, 0, DataType8u, channels, spec));
    // `borderValue` is declared auto because one-channel functions take a number here and those
    // with more channels take a pointer.
    check(function(picture.at(0, 0), picture.step(), filtered.at(0, 0), filtered.step(), picture.size, BorderReplicate,
                   borderValue, spec, buffer.data()));
    return filtered;
}

static Picture softened(const Picture& colour, const Picture&) {
    // The taps add up to 64, the divisor passed below, so each pass keeps the brightness.
    const int16_t hill[] = {1, 2, 3, 4, 5, 6, 7, 8, 7, 6, 5, 4, 3, 2, 1};
    // Repeated edges don't use this colour, but the function doesn't accept a null pointer in its
    // place.
    const uint8_t black[3] = {};
    return separable<vemiFilterSeparable_8u_C3R, uint8_t, 3>(colour, hill, hill, 64, black);
}

static Picture horizontalSlope(const Picture&, const Picture& gray) {
    const int16_t slope[] = {-1, -2, 0, 2, 1}, smooth[] = {1, 4, 6, 4, 1};
    // The smoothing taps add up to 16 and the two divisions by 4 also make 16, so the slope has
    // the same scale as in slopeByPipelines() and the same divisor of 3 suits it.
    return around128(separable<vemiFilterSeparable_8u16s_C1R, int16_t, 1>(gray, slope, smooth, 4, 0), 3);
}

// Gives 255 on edges and 0 elsewhere; lines() and distance() build on this picture. With this
// filter a step of d between two areas has a magnitude of 4 * d, so an edge needs a step above 30
// somewhere and is followed down to 12.5.
static Picture edges(const Picture&, const Picture& gray) {
    Picture result(gray.size.width, gray.size.height);
    int32_t bufferSize;
    check(vemiCannyBorderGetSize(gray.size, 0, MaskSize3x3, 0, &bufferSize));
    Memory buffer(bufferSize);
    check(vemiCannyBorder_8u_C1R(gray.at(0, 0), gray.step(), result.at(0, 0), result.step(), gray.size,
                                 DerivFilterSobel, MaskSize3x3, BorderReplicate, 0, 50, 120, GradientNormL2,
                                 buffer.data()));
    return result;
}

// Straight lines among the edges, in red.
static Picture lines(const Picture& colour, const Picture& gray) {
    const Picture edge = edges(colour, gray);
    // One pixel and one degree in radians. The size query and Init must get the same resolution.
    const PolarPoint resolution = {1, 0.0174533f};
    int32_t specSize, bufferSize, count;
    check(vemiHoughProbLineGetSize_8u_C1R(gray.size, resolution, &specSize, &bufferSize));
    Memory specMemory(specSize), buffer(bufferSize);
    const auto spec = reinterpret_cast<HoughProbLineSpec*>(specMemory.data());
    check(vemiHoughProbLineInit_8u32f_C1R(gray.size, resolution, AlgorithmHintNone, spec));
    LineSegment found[100];
    // A segment needs 40 collected edge pixels and a length of 35, and may jump gaps of up to 3
    // pixels.
    check(vemiHoughProbLine_8u32f_C1R(edge.at(0, 0), edge.step(), gray.size, 40, 35, 3, found, 100, &count,
                                      buffer.data(), spec));
    Picture result = colour;
    for (int i = 0; i < count; ++i) {
        const LineSegment& line = found[i];
        // Walks from one end to the other in thousandths, both ends included. For segments of up
        // to 1000 pixels neighbouring samples are at most one pixel apart, so the line has no
        // gaps.
        for (int step = 0; step <= 1000; ++step) {
            uint8_t* const pixel =
                result.at(line.x1 + (line.x2 - line.x1) * step / 1000, line.y1 + (line.y2 - line.y1) * step / 1000);
            pixel[0] = 255, pixel[1] = pixel[2] = 0;
        }
    }
    return result;
}

// FAST corners as white squares on the darkened picture.
static Picture corners(const Picture&, const Picture& gray) {
    // Keeping only the strongest corners needs their scores, which is why the score flag is set
    // and a score map is passed, though only the corner map is drawn. Without orientation the
    // number of bins is 0.
    constexpr int radius = 3, arc = 9, option = FastNOptionCorner | FastNOptionScore | FastNOptionNms;
    const ImageSize size = gray.size;
    int32_t specSize, bufferSize, count;
    check(vemiFastNGetSize(size, radius, arc, 0, option, DataType8u, 1, &specSize));
    Memory specMemory(specSize);
    const auto spec = reinterpret_cast<FastNSpec*>(specMemory.data());
    check(vemiFastNInit(size, radius, arc, 0, option, 30, DataType8u, 1, spec));
    // This query reads the specification, so it can only come after Init; the buffer is therefore
    // allocated later than in other steps.
    check(vemiFastNGetBufferSize(spec, size, &bufferSize));
    Memory buffer(bufferSize);
    Picture map(size.width, size.height), scores(size.width, size.height), result = gray;
    check(vemiFastN_8u_C1R(gray.at(0, 0), gray.step(), map.at(0, 0), map.step(), scores.at(0, 0), scores.step(), &count,
                           {0, 0}, size, spec, buffer.data()));
    for (uint8_t& value : result.pixels) value /= 3;
    // The margin of 2 keeps each 5 x 5 square inside the picture. No corner is lost by it, as the
    // circle of radius 3 already rules out pixels that close to the edge.
    for (int y = 2; y < size.height - 2; ++y) {
        for (int x = 2; x < size.width - 2; ++x) {
            // i counts through the square row by row: i % 5 is the column and i / 5 the row. Where
            // the map is 0 the loop ends at once.
            for (int i = 0; *map.at(x, y) && i < 25; ++i) *result.at(x - 2 + i % 5, y - 2 + i / 5) = 255;
        }
    }
    return result;
}

// The next layer of an image pyramid.
static Picture smaller(const Picture& colour, const Picture&) {
    constexpr float rate = 1.5f;
    constexpr int16_t kernel[] = {1, 4, 6, 4, 1};
    int32_t stateSize, levelsSize;
    check(vemiPyramidLayerDownGetSize_8u_C3R(colour.size, rate, 5, &stateSize, &levelsSize));
    Memory stateMemory(stateSize), levels(levelsSize);
    PyramidLayerDownState* state;
    // Init sets `state` to a place inside stateMemory, which must therefore live until the last
    // call that uses it. `levels` is only needed during this call.
    check(vemiPyramidLayerDownInit_8u_C3R(&state, colour.size, rate, kernel, 5, PyramidModeSmooth, stateMemory.data(),
                                          levels.data()));
    ImageSize size;
    // The library dictates the size of the smaller picture, so it is asked for instead of being
    // computed from the rate here.
    check(vemiGetPyramidDownROI(colour.size, &size, rate));
    Picture result(size.width, size.height, 3);
    check(vemiPyramidLayerDown_8u_C3R(colour.at(0, 0), colour.step(), colour.size, result.at(0, 0), result.step(), size,
                                      state));
    return result;
}

// How far each pixel is from the nearest edge.
static Picture distance(const Picture& colour, const Picture& gray) {
    Picture free = edges(colour, gray);
    // The transform measures the way to the nearest zero, so edges, which are 255, become 0 and
    // all else becomes 1.
    for (uint8_t& value : free.pixels) value = !value;
    Image<float> result(gray.size.width, gray.size.height);
    int32_t bufferSize;
    check(vemiTrueDistanceTransformGetBufferSize_8u32f_C1R(gray.size, &bufferSize));
    Memory buffer(bufferSize);
    check(vemiTrueDistanceTransform_8u32f_C1R(free.at(0, 0), free.step(), result.at(0, 0), result.step(), gray.size,
                                              buffer.data()));
    // Distances of 60 pixels or more are white, and 15 pixels give 64. A picture without any edge
    // comes out all white, since every distance is then huge.
    return shown(result, 60);
}

// Scratches across the picture, and the picture without them.
static bool scratched(int x, int y) { return (x + y * 2) % 90 < 5; }

static Picture damaged(const Picture& colour, const Picture&) {
    Picture result = colour;
    for (int y = 0; y < colour.size.height; ++y) {
        for (int x = 0; x < colour.size.width; ++x) {
            // The scratches are 5 pixels wide, repeat every 90 columns and move 2 columns to the
            // left with each row: columns 90 to 94 in row 0 become 88 to 92 in row 1.
            if (scratched(x, y)) std::fill_n(result.at(x, y), 3, 255);
        }
    }
    return result;
}

static Picture repaired(const Picture& colour, const Picture& gray) {
    const ImageSize size = colour.size;
    // The damage and the mask come from the same test, scratched(), so the mask covers exactly the
    // pixels that were painted white.
    const Picture source = damaged(colour, gray);
    Picture mask(size.width, size.height), result(size.width, size.height, 3);
    for (int y = 0; y < size.height; ++y) {
        for (int x = 0; x < size.width; ++x) *mask.at(x, y) = scratched(x, y);
    }
    constexpr float radius = 5;
    Image<float> distances(size.width, size.height);
    int32_t stateSize, bufferSize, marchingSize;
    check(vemiFastMarchingGetBufferSize_8u32f_C1R(size, &marchingSize));
    // This query reads the mask's content, so the mask must be filled before it and stay unchanged
    // afterwards.
    check(
        vemiInpaintGetSize(mask.at(0, 0), mask.step(), size, radius, InpaintAlongDistance, 3, &stateSize, &bufferSize));
    Memory stateMemory(stateSize), buffer(std::max(bufferSize, marchingSize));
    // Init takes these distances, so they must be computed first and with the same radius. The
    // buffer is large enough for this call and for the inpainting, which use it in turn.
    check(vemiFastMarching_8u32f_C1R(mask.at(0, 0), mask.step(), distances.at(0, 0), distances.step(), size, radius,
                                     buffer.data()));
    InpaintState* state;
    check(vemiInpaintInit_8u_C3R(&state, distances.at(0, 0), distances.step(), mask.at(0, 0), mask.step(), size, radius,
                                 InpaintAlongDistance, stateMemory.data(), buffer.data()));
    check(
        vemiInpaint_8u_C3R(source.at(0, 0), source.step(), result.at(0, 0), result.step(), size, state, buffer.data()));
    return result;
}

// Paints what resembles the middle of the upper edge and hangs together with it.
static Picture filled(const Picture& colour, const Picture&) {
    Picture result = colour;
    const uint8_t pink[3] = {255, 120, 200}, difference[3] = {40, 40, 60};
    int32_t bufferSize;
    check(vemiFloodFillGetSize(colour.size, &bufferSize));
    Memory buffer(bufferSize);
    FloodFillRegion region;
    // Colours are compared with the seed's, not with those of neighbours, so the fill can't creep
    // along a slow gradient. In the drawn picture the seed is (60, 110, 200), so red may reach
    // 100, and the fill stops in the sky after row 163.
    check(vemiFloodFill_Range4Con_8u_C3IR(result.at(0, 0), result.step(), result.size, {colour.size.width / 2, 0}, pink,
                                          difference, difference, &region, buffer.data()));
    return result;
}

// Water rises in the picture's gradient from markers on a grid; where two lakes meet is a bound.
static Picture watersheds(const Picture& colour, const Picture& gray) {
    const Picture slope = composed<vemiMorphGradientBorder_8u_C1R>(colour, gray);
    Picture segments(gray.size.width, gray.size.height), result = colour;
    constexpr int spacing = 40, bound = 255;
    int label = 0;
    for (int y = spacing / 2; y < gray.size.height; y += spacing) {
        // Labels run from 1 to 250 and then start again, so they never become 0, which means
        // unlabelled, or 255, which marks bounds. A picture of 480 x 360 gets 12 x 9 = 108
        // markers.
        for (int x = spacing / 2; x < gray.size.width; x += spacing) *segments.at(x, y) = 1 + label++ % 250;
    }
    int32_t bufferSize;
    check(vemiSegmentWatershedGetBufferSize_8u_C1R(gray.size, &bufferSize));
    Memory buffer(bufferSize);
    check(vemiSegmentWatershed_8u_C1IR(slope.at(0, 0), slope.step(), segments.at(0, 0), segments.step(), gray.size,
                                       DistanceNormL1, SegmentByFlooding | SegmentBounds4, buffer.data()));
    for (size_t i = 0; i < segments.pixels.size(); ++i) {
        // `segments` has one channel and `result` three, so pixel i starts at element 3 * i.
        if (segments.pixels[i] == bound) std::fill_n(&result.pixels[3 * i], 3, 255);
    }
    return result;
}

// The table drives main(): each entry's position and name make up its file name, so an entry
// inserted in the middle renumbers those after it. All functions share one signature, which is why
// some ignore a parameter. Each works from the two input pictures alone, so the order is free.
static const struct {
    const char* name;
    Picture (*make)(const Picture& colour, const Picture& gray);
} steps[] = {
    {"difference", difference},
    {"gradient", gradient},
    {"running-average", runningAverage},
    {"motion-history", motionHistory},
    {"dilated", dilated},
    {"opened", composed<vemiMorphOpenBorder_8u_C1R>},
    {"top-hat", composed<vemiMorphTophatBorder_8u_C1R>},
    {"morphological-gradient", composed<vemiMorphGradientBorder_8u_C1R>},
    {"peaks", peaks},
    {"gaussian", gaussian},
    {"laplacian", fixedMask<vemiFilterLaplacianGetBufferSize_8u16s_C1R, vemiFilterLaplacianBorder_8u16s_C1R, 16>},
    {"sobel-cross", fixedMask<vemiFilterSobelCrossGetBufferSize_8u16s_C1R, vemiFilterSobelCrossBorder_8u16s_C1R, 4>},
    {"slope-by-pipelines", slopeByPipelines},
    {"softened", softened},
    {"horizontal-slope", horizontalSlope},
    {"edges", edges},
    {"lines", lines},
    {"corners", corners},
    {"smaller", smaller},
    {"distance", distance},
    {"damaged", damaged},
    {"repaired", repaired},
    {"filled", filled},
    {"watersheds", watersheds},
};

// ---- The pictures. ----

// Discs, a box, bars, a ring and coarse cloth before a sky that darkens.
static Picture drawn() {
    Picture picture(480, 360, 3);
    // The colours are narrowed to bytes without clamping, so the formulas below must stay within 0
    // to 255.
    const auto paint = [&](int x, int y, int r, int g, int b) {
        uint8_t* pixel = picture.at(x, y);
        pixel[0] = r, pixel[1] = g, pixel[2] = b;
    };
    for (int y = 0; y < 360; ++y) {
        for (int x = 0; x < 480; ++x) {
            const auto from = [&](int cx, int cy) { return std::hypot(x - cx, y - cy); };
            // Every pixel starts as sky, and the shapes below paint over it in turn, so a later
            // shape lies in front of an earlier one.
            paint(x, y, 60 + y / 4, 110 + y / 4, 200 - y / 4);
            if (y > 250) {
                // The random generator is never seeded, so the same C library draws the same cloth
                // in every run.
                const int cloth = int(30 * std::sin(x * 0.35) * std::cos(y * 0.3)) + std::rand() % 24;
                paint(x, y, 130 + cloth, 100 + cloth, 60 + cloth);
            }
            // The disc's centre is (110, 110), but its shade is measured from (90, 90), which puts
            // the brightest spot at the upper left like a highlight.
            if (from(110, 110) < 60) paint(x, y, 250 - int(from(90, 90)), 70, 50);
            if (from(165, 150) < 35) paint(x, y, 240, 200, 60);
            if (std::abs(x - 290) < 45 && std::abs(y - 150) < 70) paint(x, y, 40, 120 + (x + y) % 60, 70);
            if (std::abs(from(400, 110) - 45) < 8) paint(x, y, 240, 240, 240);
            // The stripes widen from 3 pixels at the top to 11 at the bottom, and every second one
            // is painted. They offer the filters details of several sizes.
            if (x > 360 && x < 450 && y > 190 && y < 290 && (x - 360) / (3 + (y - 190) / 12) % 2)
                paint(x, y, 20, 20, 30);
            if (std::abs(y - 300 - (x - 40) / 4) < 3 && x > 40 && x < 200) paint(x, y, 250, 250, 250);
        }
    }
    return picture;
}

static Picture loaded(const char* path) {
    int width, height;
    // Asks for three channels whatever the file holds, as the steps treat the colour picture as
    // three channels wide.
    uint8_t* pixels = stbi_load(path, &width, &height, nullptr, 3);
    // The null test comes first, because width is only set when loading succeeds. The least width
    // accepted is 33, which leaves one column for the steps with a moving camera.
    if (!pixels || width <= 2 * frames) {
        std::fprintf(stderr, "%s: %s\n", path, pixels ? "too narrow" : stbi_failure_reason());
        std::exit(1);
    }
    Picture picture(width, height, 3);
    // Copies the pixels into the picture's own memory, so the loader's block can be freed right
    // after.
    picture.pixels.assign(pixels, pixels + picture.pixels.size());
    stbi_image_free(pixels);
    return picture;
}

// Writes gray and colour pictures alike, as the channel count and step come from the picture. The
// folder must already exist; otherwise writing fails and the program ends.
static void save(const Picture& picture, const std::string& path) {
    if (!stbi_write_png(path.c_str(), picture.size.width, picture.size.height, picture.channels, picture.at(0, 0),
                        picture.step())) {
        std::fprintf(stderr, "Cannot write %s\n", path.c_str());
        std::exit(1);
    }
    std::puts(path.c_str());
}

int main(int count, char** arguments) {
    // The comma operator prints the usage and then returns 1.
    if (count < 2) return std::puts("demo OUTPUT_FOLDER [PICTURE]"), 1;
    const std::string folder = std::string(arguments[1]) + "/";
    const Picture colour = count > 2 ? loaded(arguments[2]) : drawn();
    Picture gray(colour.size.width, colour.size.height);
    for (size_t i = 0; i < gray.pixels.size(); ++i) {
        const uint8_t* pixel = &colour.pixels[3 * i];
        // The weights add up to 256, so the shift by 8 divides by their sum and white stays 255.
        // The sky colour (60, 110, 200) gives 26920 >> 8 = 105.
        gray.pixels[i] = (pixel[0] * 77 + pixel[1] * 150 + pixel[2] * 29) >> 8;
    }
    save(colour, folder + "0-original.png");
    int number = 0;
    for (const auto& step : steps) {
        // The number grows before it is used, so the first step is saved as 1-difference.png,
        // after the original's 0.
        save(step.make(colour, gray), folder + std::to_string(++number) + "-" + step.name + ".png");
    }
}
