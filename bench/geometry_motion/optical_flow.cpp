/*
 * Measures Lucas-Kanade tracking on one pyramid level, with the same image as both first and
 * second frame.
 */
#include <vector>

#include "support.h"

// Windows of 16 x 16 pixels cover the image once; each makes up to 4 steps.
template <class T, int type>
static auto follow(decltype(vemiOpticalFlowPyrLKInit_8u_C1R)* init, decltype(vemiOpticalFlowPyrLK_8u_C1R)* function) {
    return [=](ImageSize size, Plane<T> first) {
        uint8_t* image = reinterpret_cast<uint8_t*>(first.data);
        double scale = 1;
        // The pyramid holds pointers to these locals, so they must outlive the tracking call.
        const Pyramid pyramid = {&image, &size, &scale, &first.step, nullptr, 0};
        std::vector<ImagePoint32f> points;
        // Points sit at window centres, 8, 24, 40 and so on: 640 x 480 pixels give 40 x 30 = 1200
        // points.
        for (int y = 8; y < size.height; y += 16) {
            for (int x = 8; x < size.width; x += 16) points.push_back({float(x), float(y)});
        }
        std::vector<ImagePoint32f> next = points;
        // Nothing moves between equal images, so a guess 0.3 pixels off leaves the tracker a
        // distance to correct.
        for (ImagePoint32f& point : next) point.x += 0.3f;
        std::vector<int8_t> status(points.size());
        std::vector<float> error(points.size());
        int32_t bytes;
        vemiOpticalFlowPyrLKGetSize(16, {1, 1}, type, 0, &bytes);
        OpticalFlowPyrLKState* state;
        init(&state, {1, 1}, 16, 0, scratch(bytes));
        return function(&pyramid, &pyramid, points.data(), next.data(), status.data(), error.data(), points.size(), 16,
                        0, 4, 0, state);
    };
}

static const Measure flows[] = {
    {"OpticalFlowPyrLK_8u_C1R",
     follow<uint8_t, DataType8u>(vemiOpticalFlowPyrLKInit_8u_C1R, vemiOpticalFlowPyrLK_8u_C1R)},
    {"OpticalFlowPyrLK_32f_C1R",
     follow<float, DataType32f>(vemiOpticalFlowPyrLKInit_32f_C1R, vemiOpticalFlowPyrLK_32f_C1R)},
};
