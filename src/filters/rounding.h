// Float results as 8- and 16-bit integers, saturated; a NaN gives the lowest value.
#pragma once

#include <cmath>
#include <limits>

template <class T>
float saturated(float value) {
    constexpr float lowest = std::numeric_limits<T>::min(), highest = std::numeric_limits<T>::max();
    value = value > lowest ? value : lowest;
    return value < highest ? value : highest;
}

template <class T>
T rounded(float value) {  // in the caller's rounding mode
    return static_cast<T>(lrintf(saturated<T>(value)));
}

template <class T>
T truncated(float value) {
    return static_cast<T>(static_cast<int>(saturated<T>(value)));
}
