// The smoothing of a layer before it is made smaller, as rows and columns of sums. Sums are floats even where pixels
// are integers: nearly all are whole numbers that floats hold. Smoothed integers are 8 times the pixel. The order of
// the additions depends on the kernel, the channels and the place in the row, and is part of the result.
#pragma once

#include <cmath>

#include "filters/eight_floats.h"
#include "pyramid/layer_state.h"

// A symmetric kernel of which only the centre and one side are read. In the formulas, at[i] is the
// value under tap i of the full kernel, so at[radius] is the centre.
struct HalfKernel {
    const float* taps;  // the centre first
    int radius;

    auto centre(auto at) const { return at[radius] * taps[0]; }
    // Adds the two mirrored values before the one multiplication, which for floats can round
    // differently from two products. With radius 2, pair 1 is (at[1] + at[3]) * taps[1].
    auto pair(auto at, int j) const { return (at[radius - j] + at[radius + j]) * taps[j]; }

    // Both ends are included, and from > to adds nothing: the float column with radius 3 asks for
    // 4 to 3.
    auto outward(auto sum, auto at, int from, int to) const {
        for (int j = from; j <= to; ++j) sum = sum + pair(at, j);
        return sum;
    }
    auto inward(auto sum, auto at, int from, int to) const {
        for (int j = from; j >= to; --j) sum = sum + pair(at, j);
        return sum;
    }
};

// Keeps the pointer to the window, not its rows, so the window must stay unchanged while a formula
// runs.
constexpr auto columnTaps(const float* const* window) {
    return [=](int j) { return window[j]; };
}

template <class T, int channels>
struct Smoothing;

template <int channels>
struct Smoothing<float, channels> {
    using Sum = float;
    HalfKernel kernel;
    int width;

    // Points into the caller's taps, which must outlive this object. The last parameter only
    // matches the integer version, which needs room for converted taps.
    Smoothing(const float* taps, int radius, int width, float*) : kernel{taps + radius, radius}, width(width) {}

    // `pixels` begins with the first pixel of the extended row.
    [[gnu::noinline]] void row(const float* pixels, float* sums) const {
        const HalfKernel k = kernel;
        const int r = k.radius, count = width * channels;
        // Positions count values, not pixels. Ranges may overlap, and then the formula that comes
        // last gives the result, so the order of these calls matters.
        const auto sum = [&](int from, int to, auto formula) {
            makeOutputs([=](int j) { return pixels + j * channels; }, from, to, sums, formula);
        };
        // The outer r pixels on each side. Rows must be at least r pixels wide, or the second
        // range would begin before 0.
        const auto atEnds = [&](auto formula) {
            sum(0, r * channels, formula);
            sum(count - r * channels, count, formula);
        };
        const auto nearFirst = [=](auto at) { return k.centre(at) + k.pair(at, 1) + k.pair(at, 2); };
        if (r == 1) {
            sum(0, count, [=](auto at) { return k.centre(at) + k.pair(at, 1); });
            if (channels == 3 && width >= 9) {
                const float t = k.taps[1];
                // Here the side products are added one by one, not as a pair. A width of 9 has 27
                // values, so 4 to 15 are made again. The test for the width is needed: 8 pixels
                // would also yield a group of 12.
                sum(4, 4 + (count - 10) / 12 * 12, [=](auto at) { return at[0] * t + k.centre(at) + at[2] * t; });
            }
        } else if (r == 2 && channels == 1) {
            sum(2, count - 2, nearFirst);
            atEnds([=](auto at) { return k.centre(at) + k.pair(at, 2) + k.pair(at, 1); });
        } else if (r == 2) {
            sum(0, count, [=](auto at) { return k.pair(at, 1) + k.pair(at, 2) + k.centre(at); });
            // Only the second pixel, values 3 to 5, is made again in the other order.
            if (width >= 7) sum(3, 6, nearFirst);
        } else if (channels == 1) {
            // The end of the whole groups of four. With r = 3 and width 20 it is 3 + 14 / 4 * 4 =
            // 15, which leaves 15 and 16 to the loop below. It never passes width - r, because at
            // least 4 is taken off before 4 is added.
            const int grouped = r + std::max(0, (width - 2 * r - std::max(r, 4) + 4) / 4 * 4);
            // With r = 10 the pairs come as 10 down to 3, then 1 and 2; with r = 3 the first part
            // is empty and they come as 1, 2, 3.
            atEnds([=](auto at) { return k.outward(k.inward(k.centre(at), at, r, r % 8 + 1), at, 1, r % 8); });
            sum(r, grouped, [=](auto at) {
                return k.inward(k.pair(at, 1) + k.centre(at) + k.pair(at, 3) + k.pair(at, 2), at, r, 4);
            });
            for (int i = grouped; i < width - r; ++i) {
                const OneOutput at{[=](int j) { return pixels + j; }, i};
                const float centre = k.taps[0] * (at[r] + 0.0f);  // no negative zero
                sums[i] = k.inward(k.pair(at, 1) + k.pair(at, 3) + (centre + k.pair(at, 2)), at, r, 4);
            }
        } else {
            // The last two values before the right end have an order of their own. With r = 3 and
            // width 10 the first formula makes 9 to 18 and the second 19 and 20; up to width 9 the
            // second makes them all.
            const int first = 3 * r, last = 3 * (width - r), grouped = width > 3 * r ? last - 2 : first;
            atEnds([=](auto at) { return k.inward(k.centre(at), at, r, 1); });
            sum(first, grouped,
                [=](auto at) { return k.inward(k.pair(at, 1) + k.pair(at, 2) + k.centre(at), at, r, 3); });
            sum(grouped, last, [=](auto at) {
                // With r = 10 the pairs come as 1 to 8, then 10 and 9; below 8 they all come from
                // the outside in.
                const int eights = r / 8 * 8;
                return k.inward(k.outward(k.centre(at), at, 1, eights), at, r, eights + 1);
            });
        }
    }

    // Unlike along the row, the order depends on the radius alone and not on the place.
    [[gnu::noinline]] void column(const float* const* window, float* smoothed) const {
        const HalfKernel k = kernel;
        const auto sum = [&](auto formula) { makeOutputs(columnTaps(window), 0, width * channels, smoothed, formula); };
        if (k.radius == 1) return sum([=](auto at) { return k.centre(at) + k.pair(at, 1); });
        if (k.radius == 2) return sum([=](auto at) { return k.centre(at) + k.pair(at, 1) + k.pair(at, 2); });
        sum([=](auto at) {
            return k.outward(k.pair(at, 2) + k.pair(at, 3) + k.pair(at, 1) + k.centre(at), at, 4, k.radius);
        });
    }
};

template <class T>
struct FixedPoint {
    // The two shifts add up to 23 bits for bytes and 21 for wider pixels. For results of 8 times
    // the pixel, the taps must thus sum to 8192 or 4096: a byte of 255 becomes 255 * 8192 >> 8 =
    // 8160 in the row and 8160 * 8192 / 32768 = 2040 in the column.
    static constexpr bool bytes = sizeof(T) == 1;
    static constexpr int rowShift = bytes ? 8 : 10, columnShift = bytes ? 15 : 11;
    static constexpr float scale = 1.0f / (1 << columnShift);
    // Bytes are held to the range of int16_t, others to that of int32_t, where 2^31 - 128 is the
    // last float below 2^31.
    static constexpr float lowest = bytes ? -0x1p15f : -0x1p31f, highest = bytes ? 0x1p15f - 1 : 0x1p31f - 128;
};

// Rows are summed in integers and columns in floats, so the taps are kept in both forms. The
// caller provides radius + 1 floats for the copy, which must live as long as this object.
template <class T, int channels>
struct Smoothing {
    using Sum = float;
    using Format = FixedPoint<T>;
    const int16_t* taps;  // the centre first
    HalfKernel kernel;
    // Values in a row, and how many of them column() rounds as whole groups of eight.
    int count, grouped;

    Smoothing(const int16_t* allTaps, int radius, int width, float* floatTaps)
        : taps(allTaps + radius), kernel{floatTaps, radius}, count(width * channels), grouped(count & ~7) {
        std::copy_n(taps, radius + 1, floatTaps);
    }

    // Sums are made up to here, 24 for a count of 21, so the pixels under every tap must be
    // readable that far as well.
    int padded() const { return (count + 7) & ~7; }  // rows have room for whole groups

    void row(const T* pixels, float* sums) const {
        sumRow([=](int j) { return pixels + j * channels; }, sums);
    }

    // under(j) is where the pixels under tap j begin.
    [[gnu::noinline]] void sumRow(auto under, float* sums) const {
        constexpr int block = 256;
        const int r = kernel.radius;
        for (int from = 0; from < padded(); from += block) {
            const int n = std::min(block, padded() - from);
            const T* const centre = under(r) + from;
            uint32_t whole[block];  // kernels with large negative taps may wrap
            // Negative taps work through wrapping: 10 * -2 is stored as 2^32 - 20, and adding 50
            // gives 30. Only the total is read as signed.
            for (int i = 0; i < n; ++i) whole[i] = uint32_t{centre[i]} * taps[0];
            for (int j = 1; j <= r; ++j) addPair(n, under(r - j) + from, under(r + j) + from, taps[j], whole);
            const auto scaled = [](uint32_t sum) {
                // Rounds down, also below zero: for bytes 300 gives 1 and -300 gives -2. After the
                // shift at most 24 bits with the sign remain, so the float is exact.
                return static_cast<float>(static_cast<int32_t>(sum) >> Format::rowShift);
            };
            mapRow(n, scaled, sums + from, whole);
        }
    }

    // On its own, or the compiler merges rounds of the loop around it and loses the vectors.
    [[gnu::noinline]] static void addPair(int n, const T* left, const T* right, int tap, uint32_t* sums) {
        mapRow(
            n, [=](uint32_t sum, uint32_t a, uint32_t b) { return sum + (a + b) * tap; }, sums, sums, left, right);
    }

    // Whole groups of eight round in the caller's mode, the values after them half up.
    [[gnu::noinline]] void column(const float* const* window, float* smoothed) const {
        const HalfKernel k = kernel;
        const auto sum = [&](auto formula) { makeOutputs(columnTaps(window), 0, padded(), smoothed, formula); };
        if (k.radius == 1) {
            sum([=](auto at) { return k.pair(at, 1) + k.centre(at); });
        } else if (k.radius == 2) {
            sum([=](auto at) { return k.pair(at, 1) + k.pair(at, 2) + k.centre(at); });
        } else {
            sum([=](auto at) { return k.outward(k.centre(at), at, 1, k.radius); });
        }
        const auto limited = [](auto value) {
            value = value < Format::highest ? value : Format::highest;
            return value > Format::lowest ? value : Format::lowest;
        };
        // The limits are whole numbers, so rounding after them cannot leave the range. Values from
        // count on stay raw sums and are no results.
        for (int i = 0; i < grouped; ++i) smoothed[i] = __builtin_rintf(limited(smoothed[i] * Format::scale));
        for (int i = grouped; i < count; ++i) {
            double exact = smoothed[i];
            // Larger kernels are summed again in doubles, which hold these whole products and
            // their sum exactly, so the order of the float additions has no effect here.
            if (k.radius > 2) {
                exact = 0;
                for (int j = -k.radius; j <= k.radius; ++j) {
                    exact += static_cast<double>(window[k.radius + j][i]) * k.taps[std::abs(j)];
                }
            }
            // Differs from the groups on ties: 2.5 becomes 3 here, but 2 above when the mode is to
            // nearest even.
            smoothed[i] = static_cast<float>(limited(std::floor(exact * Format::scale + 0.5)));
        }
    }
};

// Smoothes every second pixel only. The rows come as two: the even pixels and the odd ones.
template <class T, int channels>
struct HalfSmoothing : Smoothing<T, channels> {
    HalfSmoothing(const int16_t* taps, int radius, int width, float* floatTaps)
        : Smoothing<T, channels>(taps, radius, width, floatTaps) {
        constexpr int pair = 2 * channels;
        this->count = (width + 1) / 2 * channels;
        // Counts the kept values that lie within the whole groups of the full row, so that each
        // rounds as it would there. Three channels and width 7 give 21 values, 16 of them grouped:
        // 16 / 6 * 3 + min(4, 3) = 9, which are pixels 0, 2 and 4.
        this->grouped = this->grouped / pair * channels + std::min(this->grouped % pair, channels);
    }

    // `between` is the distance from the even pixels to the odd ones.
    void row(const T* even, int between, float* sums) const {
        // Output x has pixel 2x + j of the extended row under tap j. For j = 3 that is the odd
        // pixel x + 1, hence one `between` and one pixel further.
        this->sumRow([=](int j) { return even + j % 2 * between + j / 2 * channels; }, sums);
    }
};

// For images no larger than the kernel: the products along a row are rounded down one by one.
template <class T, int channels>
struct SmallSmoothing {
    static constexpr bool isFloat = std::is_same_v<T, float>;
    using Sum = std::conditional_t<isFloat, float, uint32_t>;  // wraps
    using Format = FixedPoint<T>;
    // The full kernel from its first tap on; each tap is applied on its own, so it need not be
    // symmetric.
    const TapOf<T>* taps;
    int radius, width;

    SmallSmoothing(const TapOf<T>* taps, int radius, int width, float*) : taps(taps), radius(radius), width(width) {}

    [[gnu::noinline]] void row(const T* pixels, Sum* sums) const {
        std::fill_n(sums, width * channels, Sum{});
        for (int j = 0; j <= 2 * radius; ++j) {
            const auto product = [tap = taps[j]](T pixel) {
                if constexpr (isFloat) {
                    return pixel * tap;
                } else {
                    // Dropping the fraction of each product changes results: for bytes, two
                    // products of 200 add 0 + 0, while sumRow would turn their sum of 400 into 1.
                    return pixel * tap >> Format::rowShift;
                }
            };
            for (int i = 0; i < width * channels; ++i) sums[i] += product(pixels[j * channels + i]);
        }
    }

    [[gnu::noinline]] void column(const Sum* const* window, float* smoothed) const {
        constexpr int block = 256;
        // Works in blocks so that the sums fit in a small local array; nothing is padded, and the
        // last block may have any length.
        for (int from = 0; from < width * channels; from += block) {
            const int count = std::min(block, width * channels - from);
            Sum sums[block] = {};
            for (int j = 0; j <= 2 * radius; ++j) {
                const Sum* const row = window[j] + from;
                for (int i = 0; i < count; ++i) sums[i] += row[i] * taps[j];
            }
            mapRow(count, settled, smoothed + from, sums);
        }
    }

    static float settled(Sum sum) {
        if constexpr (isFloat) {
            return sum;
        } else {
            // Only a single channel rounds to nearest, three round down: for bytes a sum of 49152,
            // which is 1.5, gives 2 or 1.
            constexpr int half = channels == 1 ? 1 << (Format::columnShift - 1) : 0;
            const float value = static_cast<float>(static_cast<int32_t>(sum + half) >> Format::columnShift);
            // Takes effect for bytes only: wider pixels are within 2^20 after their shift.
            return std::clamp(value, Format::lowest, Format::highest);
        }
    }
};
