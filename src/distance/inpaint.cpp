// Inpainting: masked pixels are filled one by one, from the edge of the mask inwards, each with a weighted mean of the
// known pixels around it.
#include <emmintrin.h>

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <cstring>

#include "core/operand.h"
#include "image/rect.h"

namespace {

struct Neighbour {
    int32_t vx, vy;  // from the neighbour to the pixel
    // The part of the weight that depends on the length of the way alone. Only fillPixel<true>
    // reads it; fillPixel<false> works it out again.
    float weight;
    // Each offset counts elements of its own array: bytes, floats, int16_t values and bytes again.
    int32_t maskOffset, distanceOffset, gradientOffset, pixelOffset;  // the last one for the destination in use
};

}  // namespace

// Callers know the layout of the state and of all that follows it, so even what filling does not use, the cross and the
// distance gradients, has its place. The state may start anywhere, hence the packed structure.
struct [[gnu::packed]] InpaintState {
    // mask stays as initialize made it, 255 for a pixel to fill. unknown is scratch: each run
    // rebuilds it and clears a pixel once it is filled.
    uint8_t *mask, *unknown;
    int16_t *gradients, *distanceGradients;
    float* distances;
    uint64_t* order;
    Neighbour* neighbours;
    MorphologyBorderSpec *square, *cross;
    ImageSize image, region;
    int32_t channels, flags;
    int32_t count;    // of pixels to fill
    ImageRect place;  // of the region in the image
    float radius;
    int32_t neighbourCount;
    int32_t maskStep, distanceStep, gradientStep, distanceGradientStep;
};

namespace {

// The index always fits: a region pixel takes at least 10 bytes of the state (two masks, a float,
// two int16_t), and Plan::make refuses more than INT32_MAX bytes, so there are fewer than 215
// million pixels, below 2^28.
constexpr int indexBits = 28;  // of a pixel in the region, the low bits of its place in the order

// Bounding box and count of the nonzero pixels; right and bottom are exclusive. For an empty mask
// the box means nothing, so callers test count first.
struct MaskExtent {
    int32_t count = 0;
    int left = INT32_MAX, top = 0, right = 0, bottom = 0;  // of the nonzero pixels

    MaskExtent(Image<const uint8_t> mask, ImageSize size) {
        const auto isSet = [](uint8_t pixel) { return pixel != 0; };
        for (int y = 0; y < size.height; ++y) {
            const uint8_t* const row = mask.row(y);
            const int set = std::count_if(row, row + size.width, isSet);
            if (set == 0) continue;
            // count is still zero only at the first row that has a set pixel, so this must come
            // before the addition below.
            if (count == 0) top = y;
            count += set;
            bottom = y + 1;
            left = std::min<int>(left, std::find_if(row, row + size.width, isSet) - row);
            // The backward search needs no bound, because rows without a set pixel have been
            // skipped.
            int end = size.width;
            while (row[end - 1] == 0) --end;
            right = std::max(right, end);
        }
    }
};

// An address that turns into whatever pointer type it is assigned to, so that one allocator serves
// arrays of all types.
struct Address {
    uintptr_t value;

    template <class T>
    operator T*() const {
        return reinterpret_cast<T*>(value);
    }
};

// Lays a state out in memory, or only finds how much it needs.
struct Plan {
    InpaintState state = {};
    int diameter;  // of the square that holds all neighbours
    int64_t stateSize;
    int32_t squareBuffer, crossBuffer;

    // With null memory the pointers in the state are meaningless and only the sizes count. The
    // size query and the initialization both come through here, so they agree as long as they get
    // the same mask, image size, radius, flags and channels.
    Status make(uint8_t* memory, const MaskExtent& mask, ImageSize image, float radius, InpaintMode flags,
                int32_t channels) {
        const int reach = static_cast<int>(std::min(radius, 1e5f));  // no memory holds the table for more
        diameter = 2 * reach + 1;
        // The region is the box of the mask widened by the reach and one more pixel, which gives
        // the outermost neighbours a neighbour of their own for their gradients. With mask.left 10
        // and reach 3 it starts at column 6. Clipping to the image is what later sends masked
        // pixels to fillPixel<false>.
        const int left = std::max(mask.left - reach - 1, 0), top = std::max(mask.top - reach - 1, 0);
        // Summed in 64 bits, as a box near INT32_MAX plus the reach would overflow an int.
        const int right = std::min<int64_t>(int64_t{mask.right} + reach + 1, image.width);
        const int bottom = std::min<int64_t>(int64_t{mask.bottom} + reach + 1, image.height);
        const ImageSize region = {right - left, bottom - top};
        int32_t squareSize, crossSize;
        const ImageSize square = {diameter, diameter}, cross = {3, 3};
        if (Status status = firstOf({vemiMorphologyBorderGetSize_8u_C1R(region, square, &squareSize, &squareBuffer),
                                     vemiMorphologyBorderGetSize_8u_C1R(region, cross, &crossSize, &crossBuffer)})) {
            return status;
        }

        const auto padded = [](int64_t bytes) { return roundUp(bytes, 64); };
        // The head holds the state, the square's specification and the cross's, in this order. The
        // arrays follow it, each padded to a multiple of 64 bytes.
        const int64_t squareEnd = int64_t{sizeof state} + roundUp(squareSize, 16);
        const int64_t head = padded(squareEnd + roundUp(crossSize, 16));
        const int64_t maskStep = padded(region.width), step = padded(int64_t{4} * region.width);
        const int64_t gradientStep = padded(int64_t{4} * channels * region.width);
        const int64_t distanceGradientStep = flags == InpaintAlongDistance ? step : 0;

        const uintptr_t start = reinterpret_cast<uintptr_t>(memory);
        // The arrays start at a multiple of 64 wherever the memory begins. If it begins 16 bytes
        // past one, 48 bytes are skipped; the 64 added to stateSize below cover the worst case, so
        // the size doesn't depend on the address.
        uintptr_t free = roundUp(start + head, 64);
        stateSize = head + 64;
        const auto take = [&](int64_t bytes) {
            const Address place = {free};
            free += bytes;
            stateSize += bytes;
            return place;
        };
        const int64_t height = region.height;
        // Room for the full square, though listNeighbours keeps only the circle. Radius 3 gives 49
        // entries of 28 bytes, 1372 padded to 1408, of which 28 entries are used.
        state.neighbours = take(padded(int64_t{sizeof(Neighbour)} * diameter * diameter));
        state.order = take(padded(int64_t{sizeof(uint64_t)} * mask.count));
        state.mask = take(maskStep * height);
        state.unknown = take(maskStep * height);
        state.distances = take(step * height);
        state.gradients = take(gradientStep * height);
        state.distanceGradients = take(distanceGradientStep * height);
        // This has to come before the steps are narrowed: each step times a height of at least 1
        // is part of stateSize, so past this check they all fit into int32_t.
        if (stateSize > INT32_MAX) return StatusSizeAboveLimit;

        state.square = Address{start + sizeof state};
        state.cross = Address{start + static_cast<uintptr_t>(squareEnd)};
        state.image = image;
        state.region = region;
        state.channels = channels;
        state.flags = flags;
        state.place = {left, top, region.width, region.height};
        state.radius = radius;
        state.maskStep = maskStep;
        state.distanceStep = step;
        state.gradientStep = gradientStep;
        state.distanceGradientStep = distanceGradientStep;
        return StatusOk;
    }
};

Status checkMode(float radius, InpaintMode flags) {
    // Written as a negation so that a NaN radius is refused too.
    return failIf(!(radius >= 1) || (flags != InpaintAlongDistance && flags != InpaintAlongEdges), StatusBadArgument);
}

// Fills the table row by row and counts its entries in neighbourCount, which must be zero at the
// start. Its offsets rest on the steps, so Plan::make has to run first.
void listNeighbours(InpaintState& state) {
    // The cast can't overflow: for a radius of 1e5 or more the table alone exceeds the limit, and
    // Plan::make has failed.
    const int reach = static_cast<int>(state.radius);
    for (int dy = -reach; dy <= reach; ++dy) {
        for (int dx = -reach; dx <= reach; ++dx) {
            const float square = static_cast<float>(dx * dx + dy * dy), distance = std::sqrt(square);
            // The square of offsets is cut to a circle. Radius 1 drops the diagonals, whose square
            // is 2, while radius 1.5 keeps them, as 2 is below 2.25. The pixel itself goes too, as
            // its distance of 0 would be a divisor.
            if (square > state.radius * state.radius || square == 0) continue;
            state.neighbours[state.neighbourCount++] = {
                .vx = -dx,
                .vy = -dy,
                .weight = 1 / (distance * (state.flags == InpaintAlongDistance ? square : square * square + 1)),
                .maskOffset = dy * state.maskStep + dx,
                .distanceOffset = dy * (state.distanceStep / 4) + dx,
                .gradientOffset = dy * (state.gradientStep / 2) + 2 * state.channels * dx,
                .pixelOffset = 0};
        }
    }
}

// Sorts the pixels with a distance, equal ones from top to bottom and left to right.
void listOrder(InpaintState& state, int32_t most) {
    const Image distances = {state.distances, state.distanceStep};
    // Counts the skipped pixels as well, so that run can recover the place from it: in a region
    // 100 wide, 205 is column 5 of row 2.
    uint32_t index = 0;
    for (int y = 0; y < state.region.height; ++y) {
        for (int x = 0; x < state.region.width; ++x, ++index) {
            const double distance = distances.row(y)[x];
            // The negation drops NaN along with zero and negative distances. The array has room
            // for as many entries as the mask has pixels, so once it is full the remaining pixels
            // in scan order are left out, however near they are.
            if (!(distance > 0) || state.count == most) continue;
            uint64_t key;
            memcpy(&key, &distance, sizeof key);
            // The bits of positive doubles sort as integers just as the numbers do. A float
            // widened to double leaves the low 29 bits zero, so the index takes 28 of them without
            // loss and settles ties.
            state.order[state.count++] = key >> indexBits << indexBits | index;
        }
    }
    std::sort(state.order, state.order + state.count);  // as positive doubles would be
}

Status initialize(InpaintState** ppState, const float* pDist, int32_t distStep, const uint8_t* pMask, int32_t maskStep,
                  ImageSize size, float radius, InpaintMode flags, uint8_t* pStateMem, uint8_t* pBuffer, int channels) {
    if (Status status =
            firstOf({nonNull(pMask), positive(size), holdRow<uint8_t>(size.width, maskStep), nonNull(pDist, ppState),
                     holdRow<float>(size.width, distStep), wholeElements<float>(distStep), nonNull(pStateMem)})) {
        return status;
    }
    const Image mask = {pMask, maskStep};
    const MaskExtent extent(mask, size);
    // The work buffer is required only if there is something to fill, which is why the mask is
    // scanned before this check.
    if (Status status = firstOf({failIf(extent.count > 0 && !pBuffer, StatusNullPointer), checkMode(radius, flags)})) {
        return status;
    }
    InpaintState* const pState = reinterpret_cast<InpaintState*>(pStateMem);
    // The state is built in a local and copied to the caller's memory at the end, so ppState is
    // not set when a step fails.
    Plan plan;
    InpaintState& state = plan.state;
    // With nothing to fill, count stays 0 and the pointers null; inpaint then returns right after
    // copying the image.
    if (extent.count == 0) {
        state.image = size;
        state.channels = channels;
        state.flags = flags;
        state.radius = radius;
    } else {
        if (Status status = plan.make(pStateMem, extent, size, radius, flags, channels)) return status;
        const ImageSize region = state.region, square = {plan.diameter, plan.diameter};
        // The buffer holds the work space for the square, then that for the cross, then the
        // square's ones. vemiInpaintGetSize adds up the same three parts, so a change here must be
        // made there too.
        uint8_t* const ones = pBuffer + plan.squareBuffer + plan.crossBuffer;
        memset(ones, 1, size_t(plan.diameter) * plan.diameter);
        constexpr uint8_t cross[] = {0, 1, 0, 1, 1, 1, 0, 1, 0};
        vemiMorphologyBorderInit_8u_C1R(region, ones, square, state.square, pBuffer);
        vemiMorphologyBorderInit_8u_C1R(region, cross, {3, 3}, state.cross, pBuffer + plan.squareBuffer);

        const Image<const uint8_t> maskPart = {mask.row(state.place.y) + state.place.x, maskStep};
        map(
            region, [](uint8_t pixel) -> uint8_t { return pixel ? 255 : 0; }, Image{state.mask, state.maskStep},
            maskPart);
        // The state gets its own copies of mask and distances, so filling reads neither pMask nor
        // pDist.
        const Image<const float> distances = {Image{pDist, distStep}.row(state.place.y) + state.place.x, distStep};
        copy(region, Image{state.distances, state.distanceStep}, distances);
        listNeighbours(state);
        listOrder(state, extent.count);
    }
    *pState = state;
    *ppState = pState;
    return StatusOk;
}

// The weight of a neighbour grows with how well the way from it follows the gradient of the distances or, along edges,
// how well it follows lines of equal brightness.
template <int channels, bool alongEdges>
struct Filling {
    // A copy, but its pointers still lead to the caller's memory. Each run rewrites unknown, the
    // gradients and the pixel offsets there, so two runs must not use one state at the same time.
    const InpaintState state;
    uint8_t* pixels;  // the region in the destination
    ptrdiff_t step;

    // Coordinates here and below are those of the region, not of the image.
    bool inside(int x, int y) const { return x >= 0 && x < state.region.width && y >= 0 && y < state.region.height; }
    uint8_t* unknown(int x, int y) const { return state.unknown + ptrdiff_t{y} * state.maskStep + x; }
    uint8_t* pixel(int x, int y) const { return pixels + y * step + ptrdiff_t{x} * channels; }
    // Each pixel has two values for every channel, the horizontal gradient before the vertical
    // one.
    int16_t* gradient(int x, int y) const {
        return state.gradients + ptrdiff_t{y} * (state.gradientStep / 2) + ptrdiff_t{x} * 2 * channels;
    }

    // Finds the brightness gradient in one direction, from known neighbours only.
    template <bool vertical>
    void findGradient(int x, int y, const uint8_t* unknownPixels) const {
        const int place = vertical ? y : x, last = (vertical ? state.region.height : state.region.width) - 1;
        const ptrdiff_t next = vertical ? state.maskStep : 1, nextPixel = vertical ? step : channels;
        const uint8_t* const unknownHere = unknownPixels + ptrdiff_t{y} * state.maskStep + x;
        // A neighbour counts if it lies in the region and is known, that is, zero in the map
        // passed in.
        const bool before = place > 0 && !unknownHere[-next], after = place < last && !unknownHere[next];
        const uint8_t* const here = pixel(x, y);
        for (int c = 0; c < channels; ++c) {
            const int a = before ? here[c - nextPixel] : here[c], b = after ? here[c + nextPixel] : here[c];
            // A missing side was replaced by the pixel itself and adds nothing. Take 4, 10, 13:
            // along edges this gives 6 + 3 = 9, along distances 13 - 4 = 9, doubled to 18 below.
            // If only the 13 is known, the results are 2 * 3 = 6 and 3.
            const int difference = alongEdges ? std::abs(here[c] - a) + std::abs(b - here[c]) : b - a;
            gradient(x, y)[2 * c + vertical] = (before && after) == alongEdges ? difference : 2 * difference;
        }
    }

    // Gradients of all known pixels within reach of an unknown one. The others count as flat: they matter only where
    // the distances take in more than the mask.
    void findGradients(uint8_t* pBuffer) const {
        const int32_t maskStep = state.maskStep;
        memset(state.gradients, 0, size_t(state.gradientStep) * state.region.height);
        // Borrows unknown for the mask grown by the reach, so run must restore it afterwards.
        // Until then the gradients have to consult state.mask to tell which pixels are known.
        vemiDilateBorder_8u_C1R(state.mask, maskStep, state.unknown, maskStep, state.region, BorderReplicate, 0,
                                state.square, pBuffer);
        for (int y = 0; y < state.region.height; ++y) {
            const uint8_t *const near = unknown(0, y), *const masked = state.mask + ptrdiff_t{y} * maskStep;
            for (int x = 0; x < state.region.width; ++x) {
                if (!near[x] || masked[x]) continue;
                findGradient<false>(x, y, state.mask);
                findGradient<true>(x, y, state.mask);
            }
        }
    }

    // 4096 times the gradient of the distances.
    template <bool vertical>
    int distanceGradient(int x, int y) const {
        const int place = vertical ? y : x, last = (vertical ? state.region.height : state.region.width) - 1;
        const ptrdiff_t next = vertical ? state.distanceStep / 4 : 1;
        const float* const here = state.distances + ptrdiff_t{y} * (state.distanceStep / 4) + x;
        const bool before = place > 0, after = place < last;
        // At the region's border the pixel itself stands in for the missing side. Two sides span
        // two pixels, hence half the factor: distances 1 and 3 give 2 * 2048 = 4096, a slope of 1.
        const float difference = here[after ? next : 0] - here[before ? -next : 0];
        // Truncates towards zero. For NaN or a value beyond int32_t the instruction returns
        // 0x80000000, whose low 16 bits make the result 0.
        return static_cast<int16_t>(_mm_cvttss_si32(_mm_set_ss(difference * (before && after ? 2048 : 4096))));
    }

    // inner promises that the whole square of neighbours lies in the region, which spares the
    // bounds test and allows the weights from the table.
    template <bool inner>
    void fillPixel(int x, int y) const {
        const int reach = static_cast<int>(state.radius);
        uint8_t *const here = pixel(x, y), *const unknownHere = unknown(x, y);
        const float* const distance = state.distances + ptrdiff_t{y} * (state.distanceStep / 4) + x;
        const int16_t* const gradientHere = gradient(x, y);
        // A pixel outside the mask can have a distance and so be in the order. It is known
        // already, gets no slope, and then no direction is preferred.
        const bool sloped = !alongEdges && *unknownHere;
        const int tx = sloped ? distanceGradient<false>(x, y) : 0, ty = sloped ? distanceGradient<true>(x, y) : 0;

        float weights[channels], values[channels] = {}, slopesX[channels] = {}, slopesY[channels] = {};
        // Starts above zero so that the division by the weight is defined even if no neighbour
        // counts.
        std::fill_n(weights, channels, 1e-30f);
        for (int i = 0; i < state.neighbourCount; ++i) {
            const Neighbour& q = state.neighbours[i];
            const float square = static_cast<float>(q.vx * q.vx + q.vy * q.vy);
            // Here the limit is the radius without its fraction: with radius 1.5 the diagonal
            // neighbours, whose square is 2, count for inner pixels but not for these.
            if (!inner && (!inside(x - q.vx, y - q.vy) || square > static_cast<float>(reach * reach))) continue;
            // Pixels filled earlier in this run are no longer unknown, so they serve as sources
            // for those further in.
            if (unknownHere[q.maskOffset]) continue;
            const uint8_t* const value = here + q.pixelOffset;
            const int16_t* const slope = gradientHere + q.gradientOffset;
            if (alongEdges) {
                for (int c = 0; c < channels; ++c) {
                    // The cross product of way and gradient is zero if the way runs straight up
                    // the gradient. For gradient (9, 0) the way (0, 1) gives 9, which divided by
                    // the gradient's length is a fit of 1; the way (1, 0) gives 0 and falls back
                    // to 1e-6. A flat neighbour also gives 0, so the root is never a zero divisor.
                    const int gx = slope[2 * c], gy = slope[2 * c + 1], across = std::abs(q.vy * gx - q.vx * gy);
                    const float length = static_cast<float>(gx * gx + gy * gy), rest = square * square + 1;
                    const float fit =
                        across ? static_cast<float>(across) / std::sqrt(inner ? length : length * square) : 1e-6f;
                    // All three forms stand for fit / (d * (d^4 + 1)) at distance d. Without the
                    // table the factor d is already under the root above. They differ in the order
                    // of rounding, so merging them can change results.
                    const float weight = inner ? q.weight * fit : channels == 1 ? fit / rest : fit * (1 / rest);
                    weights[c] += weight;
                    values[c] += value[c] * weight;
                }
            } else {
                // The dot product of the distance gradient and the way. A zero is replaced by a
                // tiny number, so that such a neighbour still has some weight.
                const int along = tx * q.vx + ty * q.vy;
                const float fit = along ? static_cast<float>(along) : 2.5e-25f;
                // The power of two cancels the 4096 in the gradient, and neighbours at a similar
                // distance count more. One step straight along a slope of 1, with distances 1
                // apart, weighs 4096 / 4096 / 2 = 0.5.
                const float level = 0x1p-12f / (std::fabs(distance[q.distanceOffset] - distance[0]) + 1);
                // The absolute value lets neighbours ahead count like those behind.
                const float weight = std::fabs((inner ? level * q.weight : level / (std::sqrt(square) * square)) * fit);
                for (int c = 0; c < channels; ++c) {
                    weights[c] += weight;
                    values[c] += value[c] * weight;
                    slopesX[c] -= static_cast<float>(slope[2 * c] * q.vx) * weight;
                    slopesY[c] -= static_cast<float>(slope[2 * c + 1] * q.vy) * weight;
                }
            }
        }

        for (int c = 0; c < channels; ++c) {
            // If next to nothing was gathered, the correction by slopes is dropped and the
            // adjacent pixels decide.
            if (weights[c] < 1e-4f) {
                slopesX[c] = slopesY[c] = 0;
                takeNext<inner>(x, y, c, weights[c], values[c]);
            }
            const float mean = values[c] / weights[c];
            if (alongEdges) {
                here[c] = static_cast<uint8_t>(mean + 0.5f);
                continue;
            }
            const double sx = slopesX[c], sy = slopesY[c], slope = slopesX[c] + slopesY[c];
            const double length = static_cast<float>(std::sqrt(sx * sx + sy * sy));
            // The slopes shift the mean by their sum over their length, at most about 1.41 levels:
            // sums 3 and 4 give 7 / 5 = 1.4, so a mean of 100 becomes 101.9 with the rounding and
            // is stored as 101. The small constant guards against zero slopes, and the clamp is
            // needed as the shift can leave the range of a byte.
            here[c] = static_cast<uint8_t>(std::clamp(slope / (length + 1e-20) + 0.5 + mean, 0.0, 255.0));
        }
    }

    // The mean of the pixels next to one whose neighbours have hardly any weight.
    template <bool inner>
    void takeNext(int x, int y, int c, float& weight, float& value) const {
        constexpr float share = inner ? 255 : 1;
        // An inner pixel starts its sum anew, and shares of 255 drown the weight left over; with
        // no known pixel beside it, it becomes 0. Near the border the pixels join what was
        // gathered, with a share of 1 each.
        if (inner) value = 0;
        float count = 0;
        for (const auto [nx, ny] : {ImagePoint{x, y - 1}, {x - 1, y}, {x + 1, y}, {x, y + 1}}) {
            if (!inside(nx, ny) || *unknown(nx, ny)) continue;
            value += share * pixel(nx, ny)[c];
            (inner ? count : weight) += share;
        }
        weight += count;
    }

    // The order of steps matters: findGradients overwrites unknown, the copy after it restores the
    // mask there, and only then can pixels be filled.
    void run(uint8_t* pBuffer) const {
        for (int i = 0; i < state.neighbourCount; ++i) {
            Neighbour& q = state.neighbours[i];
            // Worked out for each run because the step belongs to the destination. With a step of
            // 100 and 3 channels, the neighbour below and to the right is at 100 + 3 = 103.
            q.pixelOffset =
                static_cast<int32_t>(int64_t{-q.vy} * step - q.vx * channels);  // wraps only outside the image
        }
        findGradients(pBuffer);
        const ImageSize region = state.region;
        copy(region, Image{state.unknown, state.maskStep}, Image<const uint8_t>{state.mask, state.maskStep});
        const int reach = static_cast<int>(state.radius);
        for (int i = 0; i < state.count; ++i) {
            const uint32_t index = state.order[i] & ((1u << indexBits) - 1);
            const int x = index % region.width, y = index / region.width;
            // If two opposite corners of the square are in the region, all of it is.
            if (inside(x - reach, y - reach) && inside(x + reach, y + reach)) {
                fillPixel<true>(x, y);
            } else {
                fillPixel<false>(x, y);
            }
            *unknown(x, y) = 0;
            // The pixel is known from here on and becomes a source itself, so it needs gradients
            // of its own.
            findGradient<false>(x, y, state.unknown);
            findGradient<true>(x, y, state.unknown);
            for (const int side : {-1, 1}) {
                // Known pixels beside it have gained a known neighbour. Those to the left and
                // right change only in their horizontal gradient, those above and below only in
                // the vertical one.
                if (inside(x + side, y) && !*unknown(x + side, y)) findGradient<false>(x + side, y, state.unknown);
                if (inside(x, y + side) && !*unknown(x, y + side)) findGradient<true>(x, y + side, state.unknown);
            }
        }
    }
};

template <int channels>
Status inpaint(const uint8_t* pSrc, int32_t srcStep, uint8_t* pDst, int32_t dstStep, ImageSize size,
               InpaintState* pState, uint8_t* pBuffer) {
    if (Status status = firstOf({nonNull(pSrc, pDst, pState), positive(size)})) return status;
    const InpaintState& state = *pState;
    // In 64 bits, as three times a large width would overflow.
    const int64_t values = int64_t{size.width} * channels;
    // The state fits only the image size it was made for. The channel count matters just when
    // there are pixels to fill, since the gradient layout depends on it.
    if (Status status =
            firstOf({failIf(size.width != state.image.width || size.height != state.image.height, StatusBadSize),
                     holdRow<uint8_t>(values, srcStep, dstStep), failIf(state.count > 0 && !pBuffer, StatusNullPointer),
                     failIf(state.count > 0 && state.channels != channels, StatusBadChannelCount)})) {
        return status;
    }
    // Filling works in the destination alone, so the whole image goes there first. memmove permits
    // source and destination to be the same.
    for (int y = 0; y < size.height; ++y) memmove(pDst + ptrdiff_t{y} * dstStep, pSrc + ptrdiff_t{y} * srcStep, values);
    if (state.count == 0) return StatusOk;
    uint8_t* const region = pDst + ptrdiff_t{state.place.y} * dstStep + ptrdiff_t{state.place.x} * channels;
    if (state.flags == InpaintAlongDistance) {
        Filling<channels, false>{state, region, dstStep}.run(pBuffer);
    } else {
        Filling<channels, true>{state, region, dstStep}.run(pBuffer);
    }
    return StatusOk;
}

}  // namespace

VEMCV_STATUS vemiInpaintGetSize(const uint8_t* pMask, int32_t maskStep, ImageSize roiSize, float radius,
                                InpaintMode flags, int32_t channels, int32_t* pStateSize, int32_t* pBufferSize) {
    if (Status status = firstOf({nonNull(pMask), holdRow<uint8_t>(roiSize.width, maskStep), positive(roiSize),
                                 nonNull(pStateSize, pBufferSize), checkMode(radius, flags),
                                 failIf(channels != 1 && channels != 3, StatusBadChannelCount)})) {
        return status;
    }
    const MaskExtent mask({pMask, maskStep}, roiSize);
    if (mask.count == 0) {
        *pStateSize = roundUp(sizeof(InpaintState), 64);
        *pBufferSize = 0;
        return StatusOk;
    }
    Plan plan;
    // Without memory nothing is written; only the sizes from the plan are used.
    if (Status status = plan.make(nullptr, mask, roiSize, radius, flags, channels)) return status;
    int32_t bufferSize;
    const int64_t buffers = int64_t{plan.squareBuffer} + plan.crossBuffer + int64_t{plan.diameter} * plan.diameter;
    // The local keeps pBufferSize unwritten if the sum is too large. The state size can't fail
    // after this, as the plan has already held it to INT32_MAX.
    if (Status status = storeSize(buffers, &bufferSize)) return status;
    *pBufferSize = bufferSize;
    return storeSize(plan.stateSize, pStateSize);
}

// Defines the initialization and the filling for one channel count, which becomes part of both
// names, an argument of initialize and the template argument of inpaint.
#define INPAINT(channels)                                                                                            \
    VEMCV_STATUS vemiInpaintInit_8u_C##channels##R(                                                                  \
        InpaintState** ppState, const float* pDist, int32_t distStep, const uint8_t* pMask, int32_t maskStep,        \
        ImageSize roiSize, float radius, InpaintMode flags, uint8_t* pStateMem, uint8_t* pBuffer) {                  \
        return initialize(ppState, pDist, distStep, pMask, maskStep, roiSize, radius, flags, pStateMem, pBuffer,     \
                          channels);                                                                                 \
    }                                                                                                                \
    VEMCV_STATUS vemiInpaint_8u_C##channels##R(const uint8_t* pSrc, int32_t srcStep, uint8_t* pDst, int32_t dstStep, \
                                               ImageSize roiSize, InpaintState* pState, uint8_t* pBuffer) {          \
        return inpaint<channels>(pSrc, srcStep, pDst, dstStep, roiSize, pState, pBuffer);                            \
    }
INPAINT(1)
INPAINT(3)
