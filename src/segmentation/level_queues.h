// Pixels that wait for their turn: the lowest level first, and within a level first come, first served.
#pragma once

#include <algorithm>
#include <cstddef>
#include <cstdint>

struct WaitingPixel {
    int32_t next;
    int32_t marker, source;  // where the pixel lies in two images
};

class LevelQueues {
public:
    // The memory has room for every pixel that will ever wait.
    explicit LevelQueues(uint8_t* memory) : pixels(reinterpret_cast<WaitingPixel*>(memory)) {
        std::fill_n(heads, 256, none);
    }

    void push(int level, ptrdiff_t marker, ptrdiff_t source) {
        pixels[count] = {none, static_cast<int32_t>(marker), static_cast<int32_t>(source)};
        (heads[level] == none ? heads[level] : pixels[tails[level]].next) = count;
        tails[level] = count++;
        lowest = std::min(lowest, level);
    }

    // The next pixel, or null after the last. Its level is `level()`.
    const WaitingPixel* pop() {
        while (lowest < 256 && heads[lowest] == none) ++lowest;
        if (lowest == 256) return nullptr;
        const WaitingPixel* const first = &pixels[heads[lowest]];
        heads[lowest] = first->next;
        return first;
    }

    int level() const { return lowest; }

private:
    static constexpr int32_t none = -1;

    WaitingPixel* pixels;
    int32_t count = 0;
    int lowest = 256;
    int32_t heads[256], tails[256];
};

// The neighbours of a pixel: the first four share an edge with it.
struct Neighbours {
    static constexpr int dx[] = {-1, 1, 0, 0, -1, 1, -1, 1}, dy[] = {0, 0, -1, 1, -1, -1, 1, 1};
    ptrdiff_t offsets[8];

    Neighbours(ptrdiff_t pixel, ptrdiff_t row) {
        for (int i = 0; i < 8; ++i) offsets[i] = dx[i] * pixel + dy[i] * row;
    }
    ptrdiff_t operator[](int i) const { return offsets[i]; }
};
