/*
 * Compares lens undistortion with a reference computed in double. distorted() tells where an
 * output pixel lies in the distorted picture, and expectUndistorted() uses it to predict the
 * samples of a picture that is a plane, with and without a work buffer. exactPixel() goes further
 * and reproduces the float results bit by bit under the rounding mode that they need. The
 * remaining tests cover saturated pictures, extreme coefficients, coordinate maps, buffer sizes
 * and argument checks.
 */
#include <gtest/gtest.h>
#include <xmmintrin.h>

#include <algorithm>

#include "support/guarded.h"
#include "vemcv.h"

namespace {

// Focal lengths and centre in pixels, then two radial and two tangential coefficients.
struct Lens {
    float fx, fy, cx, cy, k1, k2, p1, p2;
};
// The second lens has a negative focal length. The third is the first with a tangential part,
// which matters to the coordinate maps alone, since the radial functions don't take one.
const Lens lenses[] = {
    {20, 25, 14.5f, 9.25f, 0.2f, -0.1f, 0, 0},
    {-30, 18, 3, 12, -0.3f, 0.05f, 0.02f, -0.01f},
    {20, 25, 14.5f, 9.25f, 0.2f, -0.1f, 0, 0.02f},
};

struct Position {
    double x, y;
};
// Goes to lens units, applies the radial factor and the tangential terms, and returns to pixels.
// For the first lens pixel (4, 9) has u = -0.525, v = -0.01 and a radial factor of about 1.0475,
// so it reads near (3.50, 8.99).
Position distorted(const Lens& lens, int x, int y) {
    const double u = (x - lens.cx) / lens.fx, v = (y - lens.cy) / lens.fy, r2 = u * u + v * v;
    const double radial = 1 + lens.k1 * r2 + lens.k2 * r2 * r2;
    return {lens.fx * (u * radial + 2 * lens.p1 * u * v + lens.p2 * (r2 + 2 * u * u)) + lens.cx,
            lens.fy * (v * radial + lens.p1 * (r2 + 2 * v * v) + 2 * lens.p2 * u * v) + lens.cy};
}

template <class T, int channels>
void expectUndistorted(auto undistort, Lens lens, bool buffered) {
    const ImageSize size = {31, 18};
    const GuardedImage<T> src(size.width, size.height, channels, {.gap = 1}), dst(size.width, size.height, channels);
    int32_t bytes;
    ASSERT_EQ(vemiUndistortGetSize(size, &bytes), StatusOk);
    const GuardedBuffer buffer(bytes, 3);
    // Lifts 16-bit values above 32767, where a signed type would fail. The largest is 60000 + 90 +
    // 85 + 20 = 60195. Without the base it is 195, which fits 8 bits.
    const int base = std::is_same_v<T, uint16_t> ? 60000 : 0;
    for (int y = 0; y < size.height; ++y) {  // a plane, so that small errors of the position don't grow
        for (int x = 0; x < size.width; ++x) {
            for (int c = 0; c < channels; ++c) src.at(x, y, c) = base + 3 * x + 5 * y + 10 * c;
        }
    }
    // Taken before the call and compared with every pixel that must stay untouched, so it relies
    // on a fresh destination being uniform.
    const T before = dst.at(0, 0);
    ASSERT_EQ(undistort(src.data(), src.step(), dst.data(), dst.step(), size, lens.fx, lens.fy, lens.cx, lens.cy,
                        lens.k1, lens.k2, buffered ? buffer.data() : nullptr),
              StatusOk);
    // The radial functions know no tangential part, so the reference must leave it out too.
    lens.p1 = lens.p2 = 0;
    int inside = 0;
    for (int y = 0; y < size.height; ++y) {
        for (int x = 0; x < size.width; ++x) {
            const Position p = distorted(lens, x, y);
            // Distance to the nearest edge of the source, negative outside. Within a thousandth of
            // the edge rounding decides whether a pixel is written, so those pixels are skipped.
            const double margin = std::min({p.x, p.y, size.width - 1 - p.x, size.height - 1 - p.y});
            if (std::abs(margin) < 1e-3) continue;
            inside += margin > 0;
            for (int c = 0; c < channels; ++c) {
                if (margin < 0) {
                    ASSERT_EQ(dst.at(x, y, c), before) << "pixels from outside keep their value";
                } else {
                    // Linear interpolation reproduces a plane, so the expected value follows from
                    // the position directly. Integers may be off by half a step from rounding,
                    // plus a little.
                    ASSERT_NEAR(dst.at(x, y, c), base + 3 * p.x + 5 * p.y + 10 * c, std::is_integral_v<T> ? 0.51 : 1e-3)
                        << x << ", " << y;
                }
            }
        }
    }
    // Of 558 pixels enough must really be sampled, or the loop would prove nothing.
    EXPECT_GT(inside, 200);
    EXPECT_TRUE(dst.paddingIntact());
}

TEST(UndistortRadial, SamplesTheDistortedPicture) {
    // The mask drops the six lowest bits, the exception flags that arithmetic may raise. What
    // remains, such as the rounding mode, has to be the same after the calls.
    const unsigned control = _mm_getcsr() & 0xFFC0;
    for (const Lens& lens : lenses) {
        for (bool buffered : {false, true}) {
            SCOPED_TRACE(testing::Message() << "fx " << lens.fx << " buffered " << buffered);
            expectUndistorted<uint8_t, 1>(vemiUndistortRadial_8u_C1R, lens, buffered);
            expectUndistorted<uint8_t, 3>(vemiUndistortRadial_8u_C3R, lens, buffered);
            expectUndistorted<uint16_t, 1>(vemiUndistortRadial_16u_C1R, lens, buffered);
            expectUndistorted<uint16_t, 3>(vemiUndistortRadial_16u_C3R, lens, buffered);
            expectUndistorted<float, 1>(vemiUndistortRadial_32f_C1R, lens, buffered);
            expectUndistorted<float, 3>(vemiUndistortRadial_32f_C3R, lens, buffered);
        }
    }
    EXPECT_EQ(_mm_getcsr() & 0xFFC0, control);
}

TEST(UndistortRadial, KeepsWhiteWhite) {  // weights that sum to more than 1 would turn it black
    const ImageSize size = {200, 100};
    const GuardedImage<uint16_t> src(size.width, size.height), dst(size.width, size.height);
    src.randomize(0, 65535, 65535);
    // Zero keeps each position, negative values pull it toward the centre, so the compared pixels
    // are sampled from inside the white picture.
    for (float k : {0.f, -0.01f, -0.1f}) {
        vemiUndistortRadial_16u_C1R(src.data(), src.step(), dst.data(), dst.step(), size, 100, 100, 90, 50, k, k,
                                    nullptr);
        for (int y = 0; y < size.height - 2; ++y) {
            for (int x = 0; x < size.width - 2; ++x) ASSERT_EQ(dst.at(x, y), 65535) << k << ": " << x << ", " << y;
        }
    }
}

TEST(UndistortRadial, TakesNothingFromFarOutside) {
    for (float k : {1e30f, -1e30f, NAN}) {
        const uint8_t src[4] = {};
        uint8_t dst[4] = {7, 7, 7, 7};
        // The centre at (-1, -1) keeps every pixel away from it, with squared radii from 2 to 8.
        // Each position thus becomes huge or NaN, and all four pixels have to stay 7.
        ASSERT_EQ(vemiUndistortRadial_8u_C1R(src, 2, dst, 2, {2, 2}, 1, 1, -1, -1, k, 0, nullptr), StatusOk);
        EXPECT_EQ(std::count(dst, dst + 4, 7), 4) << k;
    }
}

// One pixel in the order of operations that callers know. Not inlined, so that it runs under their rounding mode.
[[gnu::noinline]] float exactPixel(const GuardedImage<float>& src, const Lens& lens, float qx, float qy, int x, int y,
                                   int c, bool buffered, bool last) {
    const float dx = x - lens.cx, dy = y - lens.cy, k1 = lens.k1, k2 = lens.k2;
    // Float products and sums depend on their order in the last bits, and the two modes use
    // different orders. Regrouping a term here breaks the exact comparison.
    const float x2 = buffered ? dx * dx * qx : qx * dx * dx, y2 = buffered ? dy * dy * qy : qy * dy * dy;
    // The squared radius is x2 + y2, so k1 * r2 + k2 * r2 * r2 splits into a part of x, a part of
    // y and the mixed term 2 * k2 * x2 * y2.
    const float ofX = (k2 * x2 + k1) * x2, ofY = (k2 * y2 + k1) * y2, ofBoth = (k2 + k2) * y2 * x2;
    const float p = buffered ? ofBoth + (ofX + ofY) : ofX + (ofBoth + ofY);
    // `p` is the radial factor without its 1, so adding the pixel's own coordinate completes the
    // position.
    const float xs = dx * p + x, ys = dy * p + y;
    const int left = xs, top = ys;
    const float a = xs - left, b = ys - top;
    const float p00 = src.at(left, top, c) * ((1 - a) * (1 - b)), p01 = src.at(left + 1, top, c) * (a * (1 - b));
    const float p10 = src.at(left, top + 1, c) * ((1 - a) * b), p11 = src.at(left + 1, top + 1, c) * (a * b);
    // With a buffer the last pixels of a row are summed one after the other, the rest in pairs.
    return buffered && last ? p00 + p01 + p10 + p11 : p00 + p01 + (p10 + p11);
}

TEST(UndistortRadial, RoundsTowardZeroInAFixedOrder) {
    const ImageSize size = {203, 40};
    const Lens lens = {211, 190, 97.3f, 21.7f, -0.31f, 0.07f, 0, 0};
    const float qx = 1 / (lens.fx * lens.fx), qy = 1 / (lens.fy * lens.fy);
    const GuardedImage<float> src(size.width, size.height, 3), dst(size.width, size.height, 3);
    src.randomize(1);
    uint8_t buffer[6000];
    for (bool buffered : {false, true}) {
        ASSERT_EQ(vemiUndistortRadial_32f_C3R(src.data(), src.step(), dst.data(), dst.step(), size, lens.fx, lens.fy,
                                              lens.cx, lens.cy, lens.k1, lens.k2, buffered ? buffer : nullptr),
                  StatusOk);
        int different = 0;
        const unsigned control = _mm_getcsr();
        // Sets both rounding bits, which means toward zero. This happens after the call, so the
        // tested function has to choose its rounding by itself, while the reference gets it from
        // here.
        _mm_setcsr(control | 0x6000);
        for (int y = 1; y < size.height - 2; ++y) {
            for (int x = 1; x < size.width - 2; ++x) {
                for (int c = 0; c < 3; ++c) {
                    // Counts instead of asserting, so that no early return leaves the changed
                    // rounding mode behind. Of the 203 columns those from 200 on are the rest
                    // after full groups of eight.
                    different += dst.at(x, y, c) != exactPixel(src, lens, qx, qy, x, y, c, buffered, x >= 200);
                }
            }
        }
        _mm_setcsr(control);
        EXPECT_EQ(different, 0) << "buffered " << buffered;
    }
}

// Unlike the sampling functions, the map takes the tangential coefficients and writes each
// position, even one outside the picture.
TEST(CreateMapCameraUndistort, WritesAllPositions) {
    for (const Lens& lens : lenses) {
        const GuardedImage<float> xs(23, 9, 1, {.padding = 4, .gap = 1}), ys(23, 9);
        ASSERT_EQ(
            vemiCreateMapCameraUndistort_32f_C1R(xs.data(), xs.step(), ys.data(), ys.step(), {23, 9}, lens.fx, lens.fy,
                                                 lens.cx, lens.cy, lens.k1, lens.k2, lens.p1, lens.p2, nullptr),
            StatusOk);
        for (int y = 0; y < 9; ++y) {
            for (int x = 0; x < 23; ++x) {
                const Position p = distorted(lens, x, y);
                ASSERT_NEAR(xs.at(x, y), p.x, 1e-4);
                ASSERT_NEAR(ys.at(x, y), p.y, 1e-4);
            }
        }
        EXPECT_TRUE(xs.paddingIntact() && ys.paddingIntact());
    }
}

TEST(Undistort, ReportsBufferSizesAndChecksArguments) {
    int32_t size = 0;
    EXPECT_EQ(vemiUndistortGetSize({4, 9}, &size), StatusOk);
    // A fifth pixel of width raises the size from 128 to 224 bytes, so the size has to be asked
    // for with the real width.
    EXPECT_EQ(size, 128);
    EXPECT_EQ(vemiUndistortGetSize({5, 1}, &size), StatusOk);
    EXPECT_EQ(size, 224);
    EXPECT_EQ(vemiUndistortGetSize({0, 1}, nullptr), StatusNullPointer);
    EXPECT_EQ(vemiUndistortGetSize({1, 0}, &size), StatusBadSize);
    EXPECT_EQ(vemiUndistortGetSize({INT32_MAX, 1}, &size), StatusSizeAboveLimit);

    float a[4] = {}, b[4];
    const auto undistort = [&](int srcStep, int dstStep, int width, float fy, float* dst) {
        return vemiUndistortRadial_32f_C1R(a, srcStep, dst, dstStep, {width, 1}, 1, fy, 0, 0, 0, 0, nullptr);
    };
    EXPECT_EQ(undistort(7, 7, 0, 0, nullptr), StatusNullPointer);
    EXPECT_EQ(undistort(7, 7, 0, 0, b), StatusBadSize);
    // A row needs 8 bytes. Both steps are checked for length before either is checked for
    // alignment: here and in the next call one step is too short and the other is no multiple of
    // 4.
    EXPECT_EQ(undistort(7, 9, 2, 0, b), StatusBadStep);
    EXPECT_EQ(undistort(9, 7, 2, 0, b), StatusBadStep);
    EXPECT_EQ(undistort(9, 8, 2, 0, b), StatusMisalignedStep);
    EXPECT_EQ(undistort(8, 9, 2, 0, b), StatusMisalignedStep);
    // Negative zero counts as zero, too. A focal length is divided by, so neither is allowed.
    EXPECT_EQ(undistort(8, 8, 2, -0.f, b), StatusBadArgument);
    EXPECT_EQ(vemiCreateMapCameraUndistort_32f_C1R(a, 16, b, 16, {4, 1}, 0, 1, 0, 0, 0, 0, 0, 0, nullptr),
              StatusBadArgument);
}

}  // namespace
