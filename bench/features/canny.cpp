
/*
 * Measures edge detection in two forms: from ready-made derivative planes, and straight from an
 * image with a border mode. Both work on the drawn boxes.
 */
#include "scene.h"

// The derivatives of boxes: smooth hills and valleys would be easier.
template <class T>
static auto canny(auto function, auto... norm) {
    return [=](ImageSize size, Plane<uint8_t> scene, Plane<T> dx, Plane<T> dy, Plane<uint8_t> edges) {
        if (drawScene(size, scene)) {
            // Derivatives are rebuilt just when the scene was drawn. The flat index takes rows as
            // packed without padding, so a row's first dx is the difference from the last pixel of
            // the row above.
            for (int i = 0; i < size.width * size.height; ++i) {
                dx[i] = i < 1 ? 0 : scene[i] - scene[i - 1];
                dy[i] = i < size.width ? 0 : scene[i] - scene[i - size.width];
            }
        }
        int32_t bytes;
        vemiCannyGetSize(size, &bytes);
        // norm expands to nothing for the plain functions and to one argument for those ending in
        // _L.
        return function(dx, dx.step, dy, dy.step, edges, edges.step, size, 10, 50, norm..., scratch(bytes));
    };
}

static const Measure cannyFromDerivatives[] = {
    {"Canny_16s8u_C1R", canny<int16_t>(vemiCanny_16s8u_C1R)},
    {"Canny_16s8u_C1R_L", canny<int16_t>(vemiCanny_16s8u_C1R_L, GradientNormL2)},
    {"Canny_32f8u_C1R", canny<float>(vemiCanny_32f8u_C1R)},
    {"Canny_32f8u_C1R_L", canny<float>(vemiCanny_32f8u_C1R_L, GradientNormL2)},
};

// A 5x5 Sobel mask yields larger sums than a 3x3 one, hence the higher low threshold. The upper
// one is four times it: 200 for 50, 2400 for 600.
static auto cannyBorder(int mask, float low) {
    return [=](ImageSize size, Plane<uint8_t> src, Plane<uint8_t> edges) {
        drawScene(size, src);
        int32_t bytes;
        vemiCannyBorderGetSize(size, 0, mask, 0, &bytes);
        return vemiCannyBorder_8u_C1R(src, src.step, edges, edges.step, size, DerivFilterSobel, mask, BorderReplicate,
                                      0, low, 4 * low, GradientNormL2, scratch(bytes));
    };
}

static const Measure cannyWithBorder[] = {
    {"CannyBorder_8u_C1R/3x3", cannyBorder(MaskSize3x3, 50)},
    {"CannyBorder_8u_C1R/5x5", cannyBorder(MaskSize5x5, 600)},
};
