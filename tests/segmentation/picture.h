// Small one-channel images as text: a digit is its value, '#' the highest of the type.
#pragma once

#include <limits>
#include <string>
#include <string_view>
#include <vector>

#include "support/guarded.h"

template <class T>
GuardedImage<T> picture(std::string_view text, int width) {
    const GuardedImage<T> image(width, text.size() / width, 1, {.padding = 2 * sizeof(T), .gap = 1});
    for (size_t i = 0; i < text.size(); ++i) {
        image.at(i % width, i / width) = text[i] == '#' ? std::numeric_limits<T>::max() : text[i] - '0';
    }
    return image;
}

template <class T>
std::string text(const GuardedImage<T>& image) {
    std::string text;
    for (T value : image.values()) text += value == std::numeric_limits<T>::max() ? '#' : static_cast<char>('0' + value);
    return image.paddingIntact() ? text : "wrote outside the image";
}
