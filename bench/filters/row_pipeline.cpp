/*
 * Measures row filters that write through a table of row pointers, for one and three channels. A
 * macro creates two lists of measures for each type combination, and each list covers four kernel
 * lengths. Nested lambdas even out the differences between the function signatures.
 */
#include <string>
#include <type_traits>
#include <vector>

#include "support.h"

// Kernels of 3, 5, 7 and 15 taps, centred.
template <int channels, class S, class T, class K>
static std::vector<Measure> rows(const std::string& name, auto filter) {
    std::vector<Measure> measures;
    for (int taps : {3, 5, 7, 15}) {
        measures.emplace_back("FilterRowBorderPipeline_" + name + "/" + std::to_string(taps),
                              [=](ImageSize size, Plane<S, channels> src, Plane<T, channels> dst) {
                                  // Shorter kernels use the first taps of this one, so 15 is the
                                  // limit.
                                  static const K kernel[] = {1, 3, 2, 5, 4, 7, 6, 9, 8, 11, 10, 13, 12, 15, 14};
                                  static const S value[channels] = {};
                                  // Static, so that later runs reuse the memory; the pointers are
                                  // set anew each time, as dst may differ.
                                  static std::vector<T*> row;
                                  row.resize(size.height);
                                  for (int y = 0; y < size.height; ++y)
                                      row[y] = dst + ptrdiff_t{y} * size.width * channels;
                                  const auto call = [&](auto... last) {
                                      // The anchor taps / 2 is the middle tap: 1 for 3 taps, 7 for
                                      // 15.
                                      return filter(src, src.step, row.data(), size, kernel, taps, taps / 2,
                                                    BorderReplicate, last..., scratch(10000));
                                  };
                                  // Functions with integer kernels take one more integer after the
                                  // border value; those with float kernels don't.
                                  const auto callWith = [&](auto borderValue) {
                                      if constexpr (std::is_same_v<K, float>)
                                          return call(borderValue);
                                      else
                                          return call(borderValue, 32);
                                  };
                                  // One channel passes the border value itself. With three, the
                                  // array decays to a pointer to its first element.
                                  if constexpr (channels == 1)
                                      return callWith(*value);
                                  else
                                      return callWith(value);
                              });
    }
    return measures;
}

// The name is both pasted into the function and turned into the label, so KIND must be spelled as
// in the library.
#define ROWS(KIND, S, T, K)                                                                                        \
    static const auto rows_##KIND##_C1 = rows<1, S, T, K>(#KIND "_C1R", vemiFilterRowBorderPipeline_##KIND##_C1R); \
    static const auto rows_##KIND##_C3 = rows<3, S, T, K>(#KIND "_C3R", vemiFilterRowBorderPipeline_##KIND##_C3R);

ROWS(16s, int16_t, int16_t, int16_t)
ROWS(16u, uint16_t, uint16_t, uint16_t)
ROWS(32f, float, float, float)
ROWS(8u16s, uint8_t, int16_t, int16_t)
ROWS(Low_16s, int16_t, int16_t, int16_t)
