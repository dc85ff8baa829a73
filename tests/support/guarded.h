// Memory for tests that lies right at a page that faults, so that a byte touched outside it is caught in every build.
#pragma once

#include <cmath>
#include <cstddef>
#include <cstdint>
#include <limits>
#include <random>
#include <type_traits>
#include <vector>

enum class Guard { After, Before };

class GuardedMemory {
public:
    // `gap` bytes lie between the memory and its guard.
    GuardedMemory(size_t size, Guard guard, size_t gap);
    ~GuardedMemory();
    GuardedMemory(const GuardedMemory&) = delete;

protected:
    static constexpr uint8_t untouched = 0xA5;  // fills all accessible bytes at first
    uint8_t *accessible, *accessibleEnd, *start;
};

// Work memory for a function, `misalignment` bytes past a multiple of 64.
class GuardedBuffer : GuardedMemory {
public:
    explicit GuardedBuffer(size_t size, size_t misalignment = 0)
        : GuardedMemory(size, Guard::After, -(size + misalignment) % 64) {}

    uint8_t* data() const { return start; }
};

struct Layout {
    int padding = 8;  // bytes after each row but the last
    Guard guard = Guard::After;
    size_t gap = 0;  // 1 puts the pixels at odd addresses
};

// GuardedImage<uint8_t> src(width, height, 3, {.padding = 3});
template <class T>
class GuardedImage : GuardedMemory {
public:
    GuardedImage(int width, int height, int channels = 1, Layout layout = {})
        : GuardedMemory(height * (width * channels * sizeof(T) + layout.padding) - layout.padding, layout.guard,
                        layout.gap),
          height(height),
          channels(channels),
          rowValues(width * channels),
          padding(layout.padding) {}

    T* data() const { return reinterpret_cast<T*>(start); }
    int step() const { return rowValues * sizeof(T) + padding; }
    T& at(int x, int y, int c = 0) const { return reinterpret_cast<T*>(start + y * step())[x * channels + c]; }

    // The same on every machine. Without limits: any integer, or floats from -256 to 256.
    void randomize(unsigned seed) const {
        if constexpr (std::is_integral_v<T>) {
            randomize(seed, std::numeric_limits<T>::min(), std::numeric_limits<T>::max());
        } else {
            randomize(seed, -256, 256);
        }
    }
    void randomize(unsigned seed, double lowest, double highest) const {
        std::mt19937 random(seed);
        for (int y = 0; y < height; ++y) {
            for (int i = 0; i < rowValues; ++i) {
                const double share = random() * 0x1p-32;
                at(0, y, i) = std::is_integral_v<T> ? std::floor(lowest + share * (highest - lowest + 1))
                                                    : lowest + share * (highest - lowest);
            }
        }
    }

    // The pixels without the padding, to compare or print.
    std::vector<T> values() const {
        std::vector<T> all;
        for (int y = 0; y < height; ++y) all.insert(all.end(), &at(0, y), &at(0, y) + rowValues);
        return all;
    }

    // Whether nothing was written but pixels.
    bool paddingIntact() const {
        const uint8_t* p = accessible;
        const auto untouchedUntil = [&](const uint8_t* end) {
            while (p < end && *p == untouched) ++p;
            return p == end;
        };
        for (int y = 0; y < height; ++y) {
            if (!untouchedUntil(start + y * step())) return false;
            p += rowValues * sizeof(T);
        }
        return untouchedUntil(accessibleEnd);
    }

private:
    int height, channels, rowValues, padding;
};
