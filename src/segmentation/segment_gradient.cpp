/*
 * Grows labelled markers over the unlabelled pixels of an 8-bit image, continuing where the
 * waiting step to a neighbour is smallest. It works on a copy of the markers whose outermost
 * pixels are walls, so neighbours need no range check. Pixels beside a marker are queued by their
 * difference; a pixel taken from the queue gets the label of its closest neighbour, or becomes
 * boundary, and queues its unlabelled neighbours. The copy then replaces the markers, walls
 * included.
 */
#include <cstdlib>

#include "image/rect.h"
#include "segmentation/buffer_size.h"
#include "segmentation/level_queues.h"

namespace {

constexpr uint8_t boundary = 254, taken = 255;  // a pixel that waits, and a wall

bool isLabelOrBoundary(uint8_t value) { return value != 0 && value != taken; }

// The greatest difference over the channels, from 0 to 255, which is also a valid queue level:
// (10, 20, 30) and (12, 15, 30) differ by 5.
template <int channels>
int difference(const uint8_t* a, const uint8_t* b) {
    int greatest = 0;
    for (int c = 0; c < channels; ++c) greatest = std::max(greatest, std::abs(a[c] - b[c]));
    return greatest;
}

// Grows the markers by the smallest difference to a neighbour, whatever lies on the way there.
template <int channels>
void growMarkers(Image<const uint8_t> src, Image<uint8_t> marker, ImageSize size, int reach, int compared,
                 uint8_t* pBuffer) {
    if (size.width < 3 || size.height < 3) return;
    const ptrdiff_t width = size.width, pixels = width * size.height;
    LevelQueues queues(pBuffer);
    // The queue's entries come first, one for each pixel. That is enough, since push marks a pixel
    // as taken and so none is queued twice.
    const Image<uint8_t> labels = {pBuffer + sizeof(WaitingPixel) * pixels, width};
    copy<uint8_t>(size, labels, {marker.data, marker.step});
    std::fill_n(labels.row(0), width, taken);
    std::fill_n(labels.row(size.height - 1), width, taken);
    for (int y = 0; y < size.height; ++y) labels.row(y)[0] = labels.row(y)[width - 1] = taken;

    const Neighbours toLabel(1, width), toSource(channels, src.step);
    const auto push = [&](int level, uint8_t* label, const uint8_t* source) {
        queues.push(level, label - labels.data, source - src.data);
        *label = taken;
    };
    for (int y = 1; y < size.height - 1; ++y) {
        for (int x = 1; x < width - 1; ++x) {
            uint8_t* const label = labels.row(y) + x;
            if (*label != 0) continue;
            const uint8_t* const source = src.row(y) + x * channels;
            // 256 lies above the greatest difference and means that no neighbour has a label.
            int least = 256;
            for (int i = 0; i < reach; ++i) {
                // Pixels queued earlier in this scan count as taken, so only the given markers
                // matter here.
                if (!isLabelOrBoundary(label[toLabel[i]])) continue;
                least = std::min(least, difference<channels>(source, source + toSource[i]));
            }
            if (least < 256) push(least, label, source);
        }
    }

    bool any = false;
    while (const WaitingPixel* pixel = queues.pop()) {
        any = true;
        uint8_t* const label = labels.data + pixel->marker;
        const uint8_t* const source = src.data + pixel->source;
        int least = 256;
        uint8_t own = taken;
        for (int i = 0; i < reach; ++i) {
            const uint8_t other = label[toLabel[i]];
            if (other == 0) {
                // The level is this step alone, not the highest on the way, so the queue can fall
                // back: from a pixel at level 40, a neighbour that differs by 3 waits at level 3.
                push(difference<channels>(source, source + toSource[i]), label + toLabel[i], source + toSource[i]);
            } else if (other != taken) {
                const int step = difference<channels>(source, source + toSource[i]);
                // On a tie the later label wins, but a boundary displaces nothing. Some neighbour
                // always qualifies, since a pixel is queued from one that has its value before the
                // next pop.
                if (step < least || (step == least && other != boundary)) {
                    least = step;
                    own = other;
                }
            }
        }
        // Only the new pixel can become boundary, the older ones keep their labels. With
        // `compared` at 0 no line is drawn between segments.
        for (int i = 0; i < compared; ++i) {
            const uint8_t other = label[toLabel[i]];
            if (isLabelOrBoundary(other) && other != boundary && other != own) {
                own = boundary;
                break;
            }
        }
        *label = own;
    }
    // Without a queued pixel the markers stay untouched; otherwise their outermost pixels become
    // 255.
    if (any) copy<uint8_t>(size, marker, {labels.data, labels.step});
}

template <int channels>
Status segment(const uint8_t* pSrc, int32_t srcStep, uint8_t* pMarker, int32_t markerStep, ImageSize size, int32_t norm,
               int32_t flag, uint8_t* pBuffer) {
    if (Status status = firstOf({nonNull(pSrc, pMarker, pBuffer), positive(size),
                                 holdRow<uint8_t>(int64_t{channels} * size.width, srcStep),
                                 holdRow<uint8_t>(size.width, markerStep),
                                 failIf(norm != DistanceNormInf && norm != DistanceNormL1, StatusBadArgument)})) {
        return status;
    }
    // With both flags set, 8 neighbours are compared.
    growMarkers<channels>({pSrc, srcStep}, {pMarker, markerStep}, size, norm == DistanceNormL1 ? 4 : 8,
                          flag & SegmentBounds8   ? 8
                          : flag & SegmentBounds4 ? 4
                                                  : 0,
                          pBuffer);
    return StatusOk;
}

}  // namespace

// Twelve bytes per pixel go to the queue and one to the copy of the labels; the rest is reserve.
#define SEGMENT_GRADIENT(channels)                                                                              \
    VEMCV_STATUS vemiSegmentGradient_8u_C##channels##IR(const uint8_t* pSrc, int32_t srcStep, uint8_t* pMarker, \
                                                        int32_t markerStep, ImageSize roiSize, int32_t norm,    \
                                                        int32_t flag, uint8_t* pBuffer) {                       \
        return segment<channels>(pSrc, srcStep, pMarker, markerStep, roiSize, norm, flag, pBuffer);             \
    }                                                                                                           \
    VEMCV_STATUS vemiSegmentGradientGetBufferSize_8u_C##channels##R(ImageSize roiSize, int32_t* pBufferSize) {  \
        return reportBufferSize(roiSize, pBufferSize,                                                           \
                                [](int64_t width, int64_t height) { return 13 * width * height + 103; });       \
    }
SEGMENT_GRADIENT(1)
SEGMENT_GRADIENT(3)
