// Float results as 8- and 16-bit integers, saturated; a NaN gives the lowest value.
#pragma once

#include <algorithm>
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
    constexpr float highest = std::numeric_limits<T>::max();
    constexpr int lowest = std::numeric_limits<T>::min();
    return static_cast<T>(std::max(__builtin_irintf(highest < value ? highest : value), lowest));
}

template <class T>
T truncated(float value) {
    return static_cast<T>(static_cast<int>(saturated<T>(value)));
}
