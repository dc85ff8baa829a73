// Small one-channel images as text: a digit is its value, '#' the highest of the type, '.' the one below.
#pragma once

#include <limits>
#include <string>
#include <string_view>
#include <vector>

#include "support/guarded.h"
#include "vemcv.h"

template <class T>
struct Picture : GuardedImage<T> {
    const ImageSize size;

    Picture(std::string_view text, int width)
        : GuardedImage<T>(width, text.size() / width, 1, {.padding = 2 * sizeof(T), .gap = 1}),
          size{width, static_cast<int>(text.size()) / width} {
        for (size_t i = 0; i < text.size(); ++i) {
            this->at(i % width, i / width) = text[i] == '#' ? std::numeric_limits<T>::max() : text[i] - '0';
        }
    }

    std::string text() const {
        if (!this->paddingIntact()) return "wrote outside the image";
        std::string text;
        for (T value : this->values()) {
            text += value == std::numeric_limits<T>::max() ? '#' : static_cast<char>('0' + value);
        }
        return text;
    }
};
