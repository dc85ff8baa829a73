/*
 * Runs each benchmark and judges it against a copy and a row of multiply-adds timed at the same
 * moment. Measure::add registers a call at two sizes, and measure later fills the memory, times
 * the call and the two yardsticks in turn, and reports ratios of their fastest runs. scratch lends
 * the calls their work memory.
 */
#include "support.h"

#include <benchmark/benchmark.h>

#include <algorithm>
#include <chrono>
#include <cstring>
#include <vector>

namespace {

constexpr int width = 1000;

// Nanoseconds for one of `repeats` calls.
double time(int repeats, auto call) {
    const auto start = std::chrono::steady_clock::now();
    for (int i = 0; i < repeats; ++i) call();
    return std::chrono::duration<double, std::nano>(std::chrono::steady_clock::now() - start).count() / repeats;
}

// A row of multiply-adds. Its two rows lie half a page apart, else it would run twice as slow.
constexpr int madds = 1024;
[[gnu::noinline]] void multiplyAdd(float* dst, const float* src) {
#pragma GCC ivdep
    for (int i = 0; i < madds; ++i) dst[i] = dst[i] * 0.5f + src[i];
}

// On a busy machine only the fastest of many short runs means something, and only beside others of the same moment.
void measure(benchmark::State& state, size_t totalBytes, int repeats, int pixelBytes, int dstChannels,
             const std::function<Status(ImageSize, uint8_t*)>& call) {
    // The width is fixed and the height follows from the bytes: 96 KiB at 2 bytes per pixel gives
    // 49 rows. Very wide pixels still get one row.
    const ImageSize size = {width, std::max(1, int(totalBytes / (width * pixelBytes)))};
    const size_t bytes = size_t(width) * pixelBytes * size.height;
    // The 4096 extra words leave 16 KiB beyond the pixels. The copy gets one word more, so that
    // bytes / 2 fits even when the division rounds down.
    std::vector<uint32_t> memory(bytes / 4 + 4096), copy(bytes / 8 + 1);
    for (size_t i = 0; i < memory.size(); ++i) {
        // As a float each word lies from 32 up to just below 128, so there are no NaNs, infinities
        // or denormals to slow the arithmetic.
        memory[i] = 0x42000000 | (static_cast<uint32_t>(i) * 2654435761u >> 8);  // plain numbers also as floats
    }
    const auto data = reinterpret_cast<uint8_t*>(memory.data());
    alignas(64) static float row[3 * madds];

    double function = 1e18, copying = 1e18, adding = 1e18;
    for (auto _ : state) {
        Status status = StatusOk;
        const double now = time(repeats, [&] { status = call(size, data); });
        // Only negative statuses end the benchmark; a positive one counts as a normal run.
        if (status < 0) return state.SkipWithError(("status " + std::to_string(status)).c_str());
        function = std::min(function, now);
        // Half the bytes are copied, as if one half of the memory were source and the other
        // destination. ClobberMemory keeps the compiler from dropping the copy.
        copying = std::min(copying, time(repeats, [&] {
                               std::memcpy(copy.data(), data, bytes / 2);
                               benchmark::ClobberMemory();
                           }));
        // The rows start 1536 floats apart, which is 6144 bytes or a page and a half.
        for (int i = 0; i < 10; ++i) adding = std::min(adding, time(5, [&] { multiplyAdd(row, row + madds * 3 / 2); }));
        state.SetIterationTime(now * 1e-9);
    }
    const double values = double(width) * size.height * dstChannels;
    state.counters["ns/value"] = function / values;
    state.counters["x_copy"] = function / copying;
    // Time per value over time per multiply-add: 4900 ns for 49000 values is 0.1 ns, and a row in
    // 102.4 ns is 0.1 ns each, so the result is 1.
    state.counters["x_madd"] = function / values / (adding / madds);
}

}  // namespace

uint8_t* scratch(size_t bytes) {
    static std::vector<uint8_t> memory;
    // The memory only grows, and growing may move it, so pointers from earlier calls must not be
    // used after a new one. Old contents are not cleared.
    if (memory.size() < bytes) memory.resize(bytes);
    return memory.data();
}

void Measure::add(const std::string& name, int pixelBytes, int dstChannels, Call call) {
    const auto add = [&](const char* place, size_t totalBytes, int repeats, int iterations) {
        benchmark::RegisterBenchmark(
            (name + place).c_str(),
            [=](benchmark::State& state) { measure(state, totalBytes, repeats, pixelBytes, dstChannels, call); })
            ->Iterations(iterations)
            ->UseManualTime()
            ->Unit(benchmark::kMicrosecond);
    };
    // The small size is repeated 10 times per run, as a single call would be too short to time
    // well; the large one runs once, and only 7 times in all.
    add("/cache", 96 << 10, 10, 200);
    add("/memory", 256 << 20, 1, 7);
}
