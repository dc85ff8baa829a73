// The two passes of the separable filter, from a row of floats to its weighted sums and from a window of rows to a row
// of the result. The order in which the products are added is part of the result.
#pragma once

#include <algorithm>
#include <cstring>

#include "filters/eight_floats.h"

// Sums of the products term(0) .. term(n - 1), each a float or eight of them.

// N partial sums, added in halves: for N = 8 ((s0+s4)+(s2+s6)) + ((s1+s5)+(s3+s7)). n is a multiple of N.
template <int N, int Lane = 0, int Step = 1>
auto fold(int n, auto term) {
    using Sum = decltype(term(0));
    if constexpr (Step == N) {
        Sum sum{};
        for (int j = Lane; j < n; j += N) sum = sum + term(j);
        return sum;
    } else {
        const Sum sum = fold<N, Lane, 2 * Step>(n, term);
        return sum + fold<N, Lane + Step, 2 * Step>(n, term);
    }
}

// The rest one after the other.
template <int N>
auto lanes(int n, auto term) {
    const int whole = n / N * N;
    auto sum = fold<N>(whole, term);
    for (int j = whole; j < n; ++j) sum = sum + term(j);
    return sum;
}

// In pairs, the last `tail` terms apart from those before them.
auto split(int n, int tail, auto term) {
    const int head = n - tail;
    auto sum = lanes<2>(head, term);
    if (tail >= 2) sum = sum + fold<2>(tail / 2 * 2, [&](int j) { return term(head + j); });
    if (tail % 2) sum = sum + term(n - 1);
    return sum;
}

auto inTurn(int n, auto term) {
    auto sum = term(0);
    for (int j = 1; j < n; ++j) sum = sum + term(j);
    return sum;
}

// Five terms.
enum class Pairs { Neighbours, Alternate, Inner };

auto inPairs(Pairs pairs, auto term) {
    switch (pairs) {
        case Pairs::Neighbours:
            return ((term(0) + term(1)) + (term(2) + term(3))) + term(4);
        case Pairs::Alternate:
            return ((term(0) + term(2)) + (term(1) + term(3))) + term(4);
        default:
            return ((term(1) + term(2)) + term(4)) + (term(0) + term(3));
    }
}

// Five products of bytes, rounded once: any two have an exact sum.
inline float addExactly(float a, float b, float c) {
    return static_cast<float>(static_cast<int>(a) + static_cast<int>(b) + static_cast<int>(c));
}
inline EightFloats addExactly(EightFloats a, EightFloats b, EightFloats c) {
    const auto add = [](__m128 a, __m128 b, __m128 c) {
        return _mm_add_epi32(_mm_add_epi32(_mm_cvtps_epi32(a), _mm_cvtps_epi32(b)), _mm_cvtps_epi32(c));
    };
    return toFloats(add(a.low, b.low, c.low), add(a.high, b.high, c.high));
}
auto exactSum(auto term) { return addExactly(term(0) + term(1), term(2) + term(3), term(4)); }

// Taps at any address.
template <class Tap>
struct Taps {
    const uint8_t* first;

    float operator[](int j) const {
        Tap tap;
        std::memcpy(&tap, first + j * sizeof tap, sizeof tap);
        return tap;
    }
    Taps from(int j) const { return {first + j * sizeof(Tap)}; }
};

template <int value>
constexpr std::integral_constant<int, value> constant;

// Sums of integer taps are scaled, those of float taps are not.
template <bool scaled, class Weights>
struct Kernel {
    Weights weights;
    int count;
    float scale;

    // Makes dst[i] for from <= i < to: the sum, in the given order, of the products of weight j and rows[j][i].
    template <class T>
    void sum(int, const auto& rows, T* dst, int from, int to, auto order) const {
        weigh(
            weights, [&](int j) { return rows[j]; }, dst, from, to, order);
    }

    // A count that is a constant lets the weights wait in registers.
    template <int taps, class T>
    void sum(std::integral_constant<int, taps>, const auto& rows, T* dst, int from, int to, auto order) const {
        float few[taps];
        for (int j = 0; j < taps; ++j) few[j] = weights[j];
        const FewTaps<taps, float> starts(rows);
        weigh(
            few, [&](int j) { return starts(j); }, dst, from, to, order);
    }

private:
    template <class T>
    [[gnu::flatten]] void weigh(const auto& weights, const auto& rows, T* dst, int from, int to, auto order) const {
        const float factor = scale;
        makeOutputs(rows, from, to, dst, [&](auto values) {
            auto sum = order([&](int j) { return values[j] * weights[j]; });
            if constexpr (scaled) sum = sum * factor;
            if constexpr (std::is_same_v<T, float>) {
                return sum;
            } else if constexpr (std::is_same_v<decltype(sum), float>) {
                float clamped = saturated<T>(sum);
                asm("" : "+x"(clamped));  // else the compiler converts first: beyond 32 bits that raises an exception
                return static_cast<T>(static_cast<int>(clamped));
            } else {
                return truncated<T>(sum);
            }
        });
    }
};

// How many partial sums a row has with any other number of taps than 3 and 5.
template <class T, int channels>
constexpr int rowLanes = std::is_same_v<T, float> || std::is_same_v<T, uint16_t> || channels > 1 ? 4 : 8;

// Filters a row of pixels of type T that lies extended in floats, in place.
template <class T, int channels>
void filterRow(const auto& kernel, float* row, int width) {
    struct Pixels {
        float* first;
        const float* operator[](int j) const { return first + j * channels; }
    };
    constexpr bool one = channels == 1, bytes = sizeof(T) == 1, shorts = std::is_same_v<T, int16_t>;
    const int count = width * channels, taps = kernel.count;
    const auto sum = [&](auto taps, int from, int to, auto order) {
        kernel.sum(taps, Pixels{row}, row, from, to, order);
    };

    int done = 0;
    if ((taps != 3 && taps != 5) || (channels == 4 && !bytes)) {
        if constexpr (shorts && channels == 3) {
            done = std::min((taps - 1) / 2, width) / 8 * 8 * channels;
            sum(taps, 0, done, [=](auto term) { return lanes<16>(taps, term); });
        }
        const auto rest = [&](auto taps) {
            sum(taps, done, count, [=](auto term) { return lanes<rowLanes<T, channels>>(taps, term); });
        };
        taps == 7 ? rest(constant<7>) : rest(taps);
    } else if (taps == 3) {
        if constexpr (shorts && channels == 3) {
            const auto outerFirst = [](auto term) { return (term(0) + term(2)) + term(1); };
            sum(constant<3>, 0, 1, outerFirst);
            sum(constant<3>, 1, 2, [](auto term) { return term(0) + (term(1) + term(2)); });
            sum(constant<3>, 2, 3, outerFirst);
            done = 3;
        }
        sum(constant<3>, done, count, [](auto term) { return inTurn(3, term); });
    } else if constexpr (bytes) {
        sum(constant<5>, 0, count, [](auto term) { return exactSum(term); });
    } else {
        const auto upTo = [&](int to, Pairs pairs) {
            sum(constant<5>, done, to, [=](auto term) { return inPairs(pairs, term); });
            done = to;
        };
        // The first two pixels, whole groups of four floats, what is left of the middle, the last two pixels.
        const int middle = std::min(width, 2) * channels, rest = std::max(width - 4, 0) * channels;
        const int first = width > 1 ? (one ? 2 : shorts ? 6 : 4) : (shorts && !one ? 2 : 0);
        upTo(first, (one ? std::is_same_v<T, float> : shorts) ? Pairs::Inner : Pairs::Neighbours);
        upTo(middle, Pairs::Alternate);
        upTo(middle + rest / 4 * 4, Pairs::Neighbours);
        upTo(middle + rest, Pairs::Alternate);
        upTo(count, one ? Pairs::Alternate : Pairs::Neighbours);
    }
}

// Calls use(i) with i, 0 <= i < end, as a constant.
template <int end>
void withConstant(int i, auto use) {
    if constexpr (end > 1) {
        if (i < end - 1) return withConstant<end - 1>(i, use);
    }
    use(constant<end - 1>);
}

// Makes a row of the result from a window of rows. `tail` of them have come round to the front of the ring.
template <class T, bool scaled, class Weights>
void filterColumns(const Kernel<scaled, Weights>& kernel, const float* const* window, int tail, T* dst, int count) {
    const auto filter = [&](auto taps, auto tail) {
        const auto sum = [&](int from, int to, auto order) { kernel.sum(taps, window, dst, from, to, order); };
        const auto sequence = [=](auto term) { return inTurn(taps, term); };
        int done = 0;
        if constexpr (!scaled) {
            if (taps == 3 || (taps == 5 && tail > 1)) return sum(0, count, sequence);
        }
        if constexpr (std::is_same_v<T, uint16_t>) {
            if (taps == 5 && tail == 1) {
                done = count / 4 * 4;
                sum(0, done, [](auto term) { return inPairs(Pairs::Neighbours, term); });
            } else {
                done = count / 8 * 8;
                sum(0, done, sequence);
            }
        }
        sum(done, count, [=](auto term) { return split(taps, tail, term); });
    };
    if (kernel.count == 3) return withConstant<3>(tail, [&](auto tail) { filter(constant<3>, tail); });
    if (kernel.count == 5) return withConstant<5>(tail, [&](auto tail) { filter(constant<5>, tail); });
    if (kernel.count == 7) return withConstant<7>(tail, [&](auto tail) { filter(constant<7>, tail); });
    filter(kernel.count, tail);
}
