/*
 * Measures column filters that read their source through a table of row pointers. Each Measure is
 * built for one type pair and one kernel length, and prepares the table and kernel on every run.
 */
#include <algorithm>
#include <numeric>

#include "support.h"

template <class S, class D>
static Measure columns(const std::string& kind, int taps, auto pipeline) {
    return {"FilterColumnPipeline_" + kind + "_C1R/" + std::to_string(taps),
            [=](ImageSize size, Plane<S> src, Plane<D> dst) {
                const auto rows = reinterpret_cast<const S**>(scratch((size.height + taps) * sizeof(S*)));
                for (int y = 0; y < size.height + taps; ++y) {
                    // Entries past the image repeat the last row: with 100 rows and 5 taps,
                    // entries 100 to 104 point to row 99. The filter can thus read below the last
                    // row.
                    rows[y] = src + ptrdiff_t{size.width} * std::min(y, size.height - 1);
                }
                // 31 is the longest kernel measured; more taps would overrun the array.
                S kernel[31];
                std::iota(kernel, kernel + taps, S{1});
                uint8_t buffer[1];
                return pipeline(rows, dst, dst.step, size, kernel, taps, 100, buffer);
            }};
}

// The float function has no integer argument before the buffer, so this adapter drops it and
// columns can call every pipeline alike.
static Status filter32f(const float* const* rows, float* dst, int step, ImageSize size, const float* kernel, int taps,
                        int, uint8_t* buffer) {
    return vemiFilterColumnPipeline_32f_C1R(rows, dst, step, size, kernel, taps, buffer);
}

static const bool measured = [] {
    for (int taps : {3, 5, 7, 31}) {
        columns<float, float>("32f", taps, filter32f);
        columns<int16_t, int16_t>("16s", taps, vemiFilterColumnPipeline_16s_C1R);
        columns<int16_t, uint8_t>("16s8u", taps, vemiFilterColumnPipeline_16s8u_C1R);
        columns<uint16_t, uint16_t>("16u", taps, vemiFilterColumnPipeline_16u_C1R);
        columns<int16_t, int16_t>("Low_16s", taps, vemiFilterColumnPipeline_Low_16s_C1R);
    }
    return true;
}();
