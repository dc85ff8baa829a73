// One call for the C1 and C3C forms of a function, and images for both with a mask, right before memory that faults.
#pragma once

#include <gtest/gtest.h>

#include <cmath>
#include <limits>
#include <vector>

#include "support/guarded.h"
#include "vemcv.h"

// call(FORM(vemiMean_8u_, MR), channels, a, b)(rest...) appends the channel of interest after the image arguments.
template <class One, class Three>
struct Form {
    One one;
    Three three;
};
#define FORM(name, letters) \
    Form { name##C1##letters, name##C3C##letters }

template <class T>
struct Sample {
    int width, height, channels, coi;
    GuardedImage<T> a, b;
    GuardedImage<uint8_t> mask;

    Sample(int width, int height, int channels, int coi = 1, Layout layout = {})
        : width(width),
          height(height),
          channels(channels),
          coi(coi),
          a(width, height, channels, layout),
          b(width, height, channels, layout),
          mask(width, height, 1, layout) {
        mask.randomize(3, 0, 2);
    }

    ImageSize size() const { return {width, height}; }

    Status one(auto form, auto*... results) const {
        return channels == 1 ? form.one(a.data(), a.step(), size(), results...)
                             : form.three(a.data(), a.step(), size(), coi, results...);
    }
    Status masked(auto form, auto*... results) const {
        return channels == 1 ? form.one(a.data(), a.step(), mask.data(), mask.step(), size(), results...)
                             : form.three(a.data(), a.step(), mask.data(), mask.step(), size(), coi, results...);
    }
    Status two(auto form, auto*... results) const {
        return channels == 1
                   ? form.one(a.data(), a.step(), b.data(), b.step(), mask.data(), mask.step(), size(), results...)
                   : form.three(a.data(), a.step(), b.data(), b.step(), mask.data(), mask.step(), size(), coi,
                                results...);
    }

    void eachSelected(auto visit) const {
        for (int y = 0; y < height; ++y) {
            for (int x = 0; x < width; ++x) {
                if (mask.at(x, y)) visit(x, y, a.at(x, y, coi - 1), b.at(x, y, coi - 1));
            }
        }
    }
};

// Samples of all widths around the vector sizes and the longest run of pixels taken at once, at odd addresses too.
template <class T>
void forSamples(auto check) {
    for (int width : {1, 2, 3, 5, 8, 15, 16, 17, 31, 33, 50, 511, 513, 540}) {
        for (const Layout& layout : {Layout{}, Layout{4, Guard::After, 1}, Layout{0, Guard::Before, 3}}) {
            for (int coi = 0; coi <= 3; ++coi) {
                SCOPED_TRACE(testing::Message() << "width " << width << ", channel " << coi);
                const Sample<T> sample(width, 3, coi ? 3 : 1, coi ? coi : 1, layout);
                sample.a.randomize(1, 0, 200);
                sample.b.randomize(2, 0, 200);
                check(sample);
            }
        }
    }
}
