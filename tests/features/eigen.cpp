/*
 * Checks the eigenvalues and eigenvectors of the windowed gradient covariance against a
 * double-precision reference. For each setting, one buffer serves both the function that writes
 * full records and the one that writes only the smaller eigenvalue, and both are held to the same
 * closed formula. Records near a decision limit are skipped there, so diagonal and flat cases have
 * tests of their own. The rest covers the default border, buffer sizes and the order of argument
 * checks.
 */
#include <gtest/gtest.h>
#include <xmmintrin.h>

#include <cmath>

#include "covariance_reference.h"
#include "vemcv.h"

namespace {

// The layout of one output record, which is read through a cast: the order and the absence of
// padding matter. The vector (x1, y1) belongs to the larger eigenvalue.
struct Eigen {
    float larger, smaller, x1, y1, x2, y2;
};

template <class T>
struct Functions {
    // The size functions share this type, so either one can stand here; its answer has to be
    // enough for both calls below.
    decltype(&vemiEigenValsVecsGetBufferSize_32f_C1R) size;
    Status(VEMCV_CALL* vectors)(const T*, int32_t, float*, int32_t, ImageSize, int32_t, int32_t, int32_t, int32_t, T,
                                uint8_t*);
    Status(VEMCV_CALL* smaller)(const T*, int32_t, float*, int32_t, ImageSize, int32_t, int32_t, int32_t, int32_t, T,
                                uint8_t*);
};

template <class T>
void expectEigenvalues(const Functions<T>& functions, ImageSize size, int border, int kernel, int aperture,
                       int window) {
    const Region<T> region(size, border, aperture / 2, aperture / 2, 20);
    const GuardedImage<float> records(size.width, size.height, 6), smaller(size.width, size.height);
    int32_t bytes = 0;
    ASSERT_EQ(functions.size(size, aperture, window, &bytes), StatusOk);
    const GuardedBuffer work(bytes, 5);
    ASSERT_EQ(functions.vectors(region.data(), region.image.step(), records.data(), records.step(), size, kernel,
                                aperture, window, border, region.value, work.data()),
              StatusOk);
    ASSERT_EQ(functions.smaller(region.data(), region.image.step(), smaller.data(), smaller.step(), size, kernel,
                                aperture, window, border, region.value, work.data()),
              StatusOk);
    EXPECT_TRUE(records.paddingIntact() && smaller.paddingIntact());

    const GradientMask& mask = kernel == EigenKernelScharr ? scharr : aperture == 3 ? sobel3 : sobel5;
    // Each product holds two derivatives, so the smoothing gain counts squared: 4 * 4 for aperture
    // 3 and 16 * 16 for aperture 5, the shifts by 4 and 8. Aperture 3 with window 3 gives 1 / 4080
    // / 9.
    const double scale = (kernel == EigenKernelScharr ? 0.6125 : 1) / (255 << (2 * aperture - 2)) / (window * window);
    // Products exist only inside the region, even where pixels beyond it are in memory. The side
    // bits are therefore dropped and the kind kept, so 0x51 becomes 1; BorderInMemory alone
    // mirrors the products.
    const int repeat = border == BorderInMemory ? BorderMirror : border & 15;
    // Outside, all three products are the border value; the leftward x derivative changes sign.
    const double value = region.value;
    const CovarianceAt outside{value, kernel == EigenKernelSobelLeftward ? -value : value, value};
    for (int y = 0; y < size.height; ++y) {
        for (int x = 0; x < size.width; ++x) {
            const CovarianceAt sum = region.covariance(x, y, window, mask, repeat, outside);
            const double a = sum.xx * scale, b = sum.xy * scale, c = sum.yy * scale;
            // For the matrix with rows (a, b) and (b, c) the eigenvalues are (a + c + root) / 2
            // and (a + c - root) / 2.
            const double root = std::sqrt((a - c) * (a - c) + 4 * b * b), tolerance = 1e-5 * (a + c) + 1e-6;
            EXPECT_NEAR(smaller.at(x, y), (a + c - root) / 2, tolerance);

            const Eigen& found = *reinterpret_cast<const Eigen*>(&records.at(x, y));
            const double tiny = std::max(a, c) * 0.001, flat = std::min(std::min(a, c), a * c - b * b);
            // So close to a limit, single precision may decide either way, so the record is not
            // checked. This also skips all-zero covariances.
            if (std::abs(flat - tiny) < tolerance || std::abs(std::abs(b) - tiny) < tolerance) continue;
            // With a = 0.5 and b = c = 0, flat is 0 and tiny 0.0005: the record must be zero,
            // although the larger eigenvalue would be 0.5.
            if (flat < tiny) {
                EXPECT_EQ(found.larger, 0) << "no second direction";
                EXPECT_EQ(found.x1, 0);
                continue;
            }
            EXPECT_NEAR(found.larger, (a + c + root) / 2, tolerance);
            EXPECT_NEAR(found.smaller, (a + c - root) / 2, tolerance);
            // Without b the direction cannot be taken from the formula below: for b = 0 and a > c
            // the length is 0.
            if (std::abs(b) < tiny) continue;
            // the other two give the vectors the same way round
            const double turn = kernel == EigenKernelSobel ? -1 : 1, length = std::hypot(b, found.larger - a);
            // The vector (b, larger - a) solves the equations for the larger eigenvalue: a = c = 2
            // and b = 1 give 3 and the direction (1, 1). Its y is never negative, so only x needs
            // turning.
            EXPECT_NEAR(found.x1, turn * b / length, 1e-2);
            EXPECT_NEAR(found.y1, (found.larger - a) / length, 1e-2);
            // The second vector is only required to be perpendicular; its sign is left open.
            EXPECT_NEAR(found.x1 * found.x2 + found.y1 * found.y2, 0, 1e-2);
        }
    }
}

TEST(Eigenvalues, AreThoseOfTheGradientCovariance) {
    const Functions<uint8_t> bytes{vemiEigenValsVecsGetBufferSize_8u32f_C1R, vemiEigenValsVecsBorder_8u32f_C1R,
                                   vemiMinEigenValBorder_8u32f_C1R};
    const Functions<float> floats{vemiMinEigenValGetBufferSize_32f_C1R, vemiEigenValsVecsBorder_32f_C1R,
                                  vemiMinEigenValBorder_32f_C1R};
    for (ImageSize size : {ImageSize{1, 1}, {3, 2}, {2, 7}, {270, 2}}) {
        for (int border : {0x01, 0x03, 0x06, 0x51, 0xA3, 0x36, 0xF1, 0xF0}) {
            for (auto [kernel, aperture, window] :
                 {std::tuple<EigenKernelType, int, int>{EigenKernelSobelLeftward, 3, 3},
                  {EigenKernelSobelLeftward, 5, 3},
                  {EigenKernelScharr, 3, 5},
                  {EigenKernelSobel, 5, 5}}) {
                SCOPED_TRACE(testing::Message() << size.width << 'x' << size.height << " border " << border
                                                << " kernel " << kernel << ' ' << aperture);
                expectEigenvalues(bytes, size, border, kernel, aperture, window);
                expectEigenvalues(floats, size, border, kernel, aperture, window);
                // A failed ASSERT leaves only the helper, so without this the loops would go on
                // and repeat the failure for other settings.
                if (HasFailure()) return;
            }
        }
    }
}

TEST(Eigenvalues, ReplicateWithoutABorder) {
    const GuardedImage<float> src(9, 4), plain(9, 4, 6), replicated(9, 4, 6);
    src.randomize(1);
    int32_t bytes = 0;
    vemiEigenValsVecsGetBufferSize_32f_C1R({9, 4}, 5, 3, &bytes);
    const GuardedBuffer work(bytes);
    ASSERT_EQ(
        vemiEigenValsVecs_32f_C1R(src.data(), src.step(), plain.data(), plain.step(), {9, 4}, 0, 5, 3, work.data()),
        StatusOk);
    // The border value 7 must have no influence when the border is replicated.
    ASSERT_EQ(vemiEigenValsVecsBorder_32f_C1R(src.data(), src.step(), replicated.data(), replicated.step(), {9, 4}, 0,
                                              5, 3, BorderReplicate, 7, work.data()),
              StatusOk);
    EXPECT_EQ(plain.values(), replicated.values());
}

TEST(Eigenvalues, TakeTheAxesWhereTheCovarianceIsDiagonal) {
    // A dark quarter: across and down are alike, and a pixel of the border value tips the scales.
    float src[5][5] = {}, records[5][5][6];
    // Around this pixel the squares of dx and of dy both add up to 120000, and the mixed products
    // of the four corners cancel. The eigenvalues are equal and any direction would do, so the
    // test fixes which one is reported.
    src[2][2] = 100;
    uint8_t work[6000];
    int32_t bytes = 0;
    vemiEigenValsVecsGetBufferSize_32f_C1R({5, 5}, 3, 3, &bytes);
    // The array is fixed, so the reported size is checked before the call uses it.
    ASSERT_LE(bytes, 6000);
    vemiEigenValsVecs_32f_C1R(src[0], 20, records[0][0], 120, {5, 5}, 0, 3, 3, work);
    const float* const centre = records[2][2];
    EXPECT_EQ(centre[0], centre[1]);
    EXPECT_GT(centre[0], 0);
    EXPECT_EQ(std::vector<float>(centre + 2, centre + 6), (std::vector<float>{0, 1, 1, 0}));
}

TEST(Eigenvalues, AreZeroInFlatAreasWithoutAnyTrap) {
    const std::vector<uint8_t> src(64, 100);
    std::vector<float> records(64 * 6, 7);
    int32_t bytes = 0;
    vemiEigenValsVecsGetBufferSize_8u32f_C1R({8, 8}, 3, 3, &bytes);
    const GuardedBuffer work(bytes);
    const unsigned usual = _mm_getcsr();
    // Clearing these bits makes an invalid operation, a division by zero or an overflow raise a
    // trap instead of quietly giving NaN or infinity. The usual state is restored before the
    // comparison.
    _mm_setcsr(usual & ~(_MM_MASK_INVALID | _MM_MASK_DIV_ZERO | _MM_MASK_OVERFLOW));
    vemiEigenValsVecs_8u32f_C1R(src.data(), 8, records.data(), 8 * 24, {8, 8}, EigenKernelSobel, 3, 3, work.data());
    _mm_setcsr(usual);
    EXPECT_EQ(records, std::vector<float>(64 * 6, 0));
}

TEST(Eigenvalues, ReportBufferSizes) {
    int32_t size = 0;
    EXPECT_EQ(vemiEigenValsVecsGetBufferSize_32f_C1R({1000, 1000}, 3, 3, &size), StatusOk);
    int32_t smoothing = 0;
    vemiFilterLowpassGetBufferSize_32f_C1R({1000, 1000}, 33, &smoothing);
    // Widths count as multiples of 16 here, 1000 as 1008 and 10 as 16 below. A pixel takes 20
    // bytes with vectors and 16 for the smaller eigenvalue alone.
    EXPECT_EQ(size, 20 * 1000 * 1008 + 224 + smoothing);
    EXPECT_EQ(vemiMinEigenValGetBufferSize_8u32f_C1R({10, 20000}, 5, 3, &size), StatusOk);
    EXPECT_EQ(size, 16 * 20000 * 16 + 224 + 7 * 20004 + 4 + 32) << "the derivatives need more than the smoothing";
    EXPECT_EQ(vemiMinEigenValGetBufferSize_8u32f_C1R({20000, 20000}, 3, 3, &size), StatusSizeAboveLimit);
    EXPECT_EQ(vemiMinEigenValGetBufferSize_8u32f_C1R({0, 1}, 3, 3, nullptr), StatusNullPointer);
    EXPECT_EQ(vemiMinEigenValGetBufferSize_8u32f_C1R({9, 9}, 3, 4, &size), StatusBadSize);
}

TEST(Eigenvalues, CheckTheirArgumentsInOrder) {
    float src[4] = {}, dst[24];
    uint8_t work[4000];
    const auto call = [&](int srcStep, int dstStep, int width, int kernel, int aperture, int window, int border) {
        return vemiEigenValsVecsBorder_32f_C1R(src, srcStep, dst, dstStep, {width, 1}, kernel, aperture, window, border,
                                               0, work);
    };
    // The null buffer is reported first, although the size, steps and kernel are wrong too.
    EXPECT_EQ(vemiEigenValsVecsBorder_32f_C1R(src, 0, dst, 0, {0, 0}, 9, 0, 0, 0, 0, nullptr), StatusNullPointer);
    EXPECT_EQ(call(0, 0, 0, 9, 0, 0, 0), StatusBadSize);
    EXPECT_EQ(call(18, 95, 4, 9, 0, 0, 0), StatusBadStep) << "six floats a pixel";
    // Four floats need 16 bytes and four records 96, so both steps are long enough now, but 18 is
    // no multiple of 4.
    EXPECT_EQ(call(18, 96, 4, 9, 0, 0, 0), StatusMisalignedStep);
    EXPECT_EQ(call(16, 96, 4, 3, 0, 0, 0), StatusBadArgument);
    EXPECT_EQ(call(16, 96, 4, 1, 5, 0, 0), StatusBadSize) << "Scharr's mask has one size";
    EXPECT_EQ(call(16, 96, 4, 0, 5, 4, 0), StatusBadSize);
    // Zero is refused because it names neither a kind nor a side in memory; 0xF0 passes in the
    // test above.
    for (int border : {0, 5, 0xF5, 0x101, -1}) EXPECT_EQ(call(16, 96, 4, 0, 5, 3, border), StatusBadBorder);
    EXPECT_EQ(call(16, 96, 4, 0, 5, 3, BorderConstant), StatusOk);
}

}  // namespace
