/* vemCV: image processing for 32-bit x86 with SSE4.1. After this comment and the codes: arithmetic; morphology;
 * filters; corners, edges and lines; statistics; pyramids; geometry and motion; distances and inpainting; segmentation.
 *
 * IMAGES   An image is a pointer to the first pixel of the region to work on, and a step: the distance in bytes between
 * the starts of two rows, at least a row long (not every function refuses less) and a multiple of the element size; an
 * element is one channel's value. The region's size (roiSize, in pixels) follows. Channels lie side by side in a pixel.
 * Images, specifications and buffers may start at any address; some float results change in their last bits with it.
 *
 * NAMES    vemiErodeBorder_8u_C3R: elements of 8 bits, unsigned (s is signed, f float), and 3 channels. A second type
 * is the destination's. C3C works on one channel of three, `coi`. R works on a region, I in place, M with a mask: an
 * image of bytes whose nonzero ones select pixels. Sfs results are multiplied by 2^-scaleFactor. _L marks a second form
 * of a function; the comment says where its results differ.
 *
 * MEMORY   The library allocates nothing. Where a function takes a specification (pSpec, pState) or a work buffer, ask
 * for the sizes in bytes, allocate, initialise, and call as often as you like:
 *
 *     int32_t specSize, bufferSize;
 *     vemiFilterGaussianGetBufferSize(size, 5, DataType8u, 1, &specSize, &bufferSize);
 *     FilterGaussianSpec* spec = malloc(specSize);
 *     uint8_t* buffer = malloc(bufferSize);
 *     vemiFilterGaussianInit(size, 5, 1.2f, BorderReplicate, DataType8u, 1, spec, buffer);
 *     vemiFilterGaussianBorder_8u_C1R(src, srcStep, dst, dstStep, size, 0, spec, buffer);
 *
 * Sizes and specifications hold for the region that you named and for smaller ones. Larger regions may overrun the
 * memory: few functions can tell. Init copies the masks, taps and other data that it is given. Don't move or copy an
 * initialised specification. A work buffer carries nothing from call to call.
 *
 * BORDERS  Filters need pixels beyond the region. A BorderType says what stands there; not every function takes every
 * kind. Where the region is part of a larger image, add BorderInMemoryLeft, ...Top and so on for the sides on which its
 * real pixels continue; those are read, as far as the filter reaches. BorderInMemory, all four sides, needs no kind.
 * The border value counts with BorderConstant alone. pBorderValue points to one value a channel; with other borders it
 * may be null, unless the comment says never.
 *
 * IN PLACE Only functions with an I in their letters, and those that say so, may write to their source, with the same
 * pointer and step. All others need a destination that doesn't overlap it.
 *
 * THREADS  Any thread may call any function at any time, as long as no two calls at once share a work buffer, a state
 * that isn't const, or an image that one of them writes.
 *
 * RESULTS  Functions return a Status: 0, a negative error (nothing was done) or a positive warning (the work was
 * done). Integer pixels beyond their type's range become its nearest end. They are rounded to the nearest unless the
 * comment says otherwise; leave the processor's rounding mode alone. Extreme floats (NaN, infinities, huge values) may
 * raise floating-point exceptions: keep them masked, as C programs do by default.
 */
#ifndef VEMCV_H
#define VEMCV_H

#include <stdint.h>

#if defined(_M_IX86)
#define VEMCV_CALL __stdcall
#elif defined(__i386__)
#define VEMCV_CALL __attribute__((stdcall))
#else
#ifndef VEMCV_MEASURE_ANYWHERE /* the library's own benchmarks */
#error "vemCV is a library for 32-bit x86 programs: compile for that target (gcc -m32, cl from the x86 tools)."
#endif
#define VEMCV_CALL /* so that the message stands alone */
#endif

#ifndef VEMCV_VISIBLE /* set while the library itself is built */
#define VEMCV_VISIBLE
#endif
#define VEMCV_STATUS VEMCV_VISIBLE Status VEMCV_CALL

#ifdef __cplusplus
extern "C" {
#endif

/* clang-format off */
typedef int32_t Status;
enum {
    StatusOk                      = 0,
    StatusBadDerivedSize          = -2,    /* unused */
    StatusBadArgument             = -5,    /* a mode, norm, flag or other value that the function does not take */
    StatusBadSize                 = -6,    /* a width, height, length or count below 1, or a region that does not fit */
    StatusInvertedRange           = -7,    /* a range whose maximum is below its minimum */
    StatusNullPointer             = -8,
    StatusDivideByZero            = -10,   /* unused */
    StatusOutOfRange              = -11,   /* a point or number outside its range */
    StatusBadSpecTag              = -13,   /* vemiFastN: the specification was not initialised */
    StatusUnsupportedMode         = -14,
    StatusBadStep                 = -16,   /* a step shorter than its row */
    StatusBadThreshold            = -19,
    StatusBadAxis                 = -22,   /* unused */
    StatusBadMaskSize             = -33,
    StatusBadAnchor               = -34,   /* an anchor outside the kernel or mask */
    StatusBadChannelCount         = -47,
    StatusZeroDivisor             = -51,   /* vemiFilterSeparableInit */
    StatusBadChannelOfInterest    = -52,
    StatusUnsupportedChannelCount = -53,
    StatusBadDistanceMetrics      = -56,
    StatusBadDataType             = -59,
    StatusMisalignedStep          = -108,  /* a step that is no multiple of the element size */
    StatusBadBorder               = -225,
    StatusBadNorm                 = -229,
    StatusBadFilterKind           = -230,
    StatusSizeAboveLimit          = -232,  /* a size or step that is too large, or needs too large a buffer */
    StatusInPlaceNotSupported     = -9998,
    /* Warnings */
    StatusEmptyMask               = 1,     /* the mask selects no pixel; the results are 0 */
    StatusZeroDenominator         = 2,     /* the reference norm is 0; the result is NaN or infinite */
    StatusNegativeSqrtInput       = 3,     /* unused */
    StatusSizeTruncated           = 12,    /* vemiHoughLineGetSize: beyond 31 bits; what was written is no size */
    StatusOutputFull              = 33,    /* more was found than the output holds */
    StatusKernelNotSymmetric      = 38,    /* the kernel's left half and centre are used */
    StatusRoiClipped              = 48     /* the region reaches beyond the image: only the part inside was done */
};

typedef int32_t DataTypeCode;
enum { DataType1u = 0, DataType8u = 1, DataType16u = 5, DataType16s = 7, DataType32s = 11,
       DataType32f = 13, DataType64f = 19 };

typedef int32_t BorderType;
enum {
    BorderReplicate = 1,       /* the edge pixel */
    BorderMirror    = 3,       /* mirrored about the edge pixel */
    BorderNeutral   = 5,       /* a value that cannot change the result (morphology) */
    BorderConstant  = 6,       /* the caller's border value */
    BorderInMemoryTop    = 0x10,
    BorderInMemoryBottom = 0x20,
    BorderInMemoryLeft   = 0x40,
    BorderInMemoryRight  = 0x80,
    BorderInMemory       = 0xF0
};

typedef int32_t MaskSizeCode;
enum { MaskSize3x3 = 33, MaskSize5x5 = 55 };

/* As a neighbourhood, Inf takes in all eight neighbours of a pixel and L1 the four that share an edge with it. */
typedef int32_t DistanceNorm;
enum { DistanceNormInf = 0, DistanceNormL1 = 1, DistanceNormL2 = 2, DistanceNormEikonal = 3 };

typedef int32_t GradientNorm; /* |dx| + |dy|, or the root of dx * dx + dy * dy */
enum { GradientNormL1 = 2, GradientNormL2 = 4 };

typedef int32_t ColorToGrayNorm;
enum { ColorToGrayLargest = 0, ColorToGrayMean = 1, ColorToGrayRootMeanSquare = 2 };

typedef int32_t ChannelOfInterest; /* 1, 2 or 3 */

typedef int32_t MorphMode; /* flags; 0 is the normal mode */
enum { MorphModeSameMask = 1, MorphModeKeepNegative = 4 };

typedef int32_t DerivFilterType; /* Plain is the difference of the two neighbours */
enum { DerivFilterSobel = 2, DerivFilterScharr = 5, DerivFilterPlain = 8 };

typedef int32_t EigenKernelType; /* SobelLeftward is Sobel with vectors in image coordinates; Sobel's have y upwards */
enum { EigenKernelSobelLeftward = 0, EigenKernelScharr = 1, EigenKernelSobel = 2 };

typedef int32_t FastNOptions; /* flags */
enum { FastNOptionOrientation = 1, FastNOptionNms = 2, FastNOptionCorner = 4, FastNOptionScore = 32 };

/* A pixel of a FAST corner map: 0, or what its surroundings are, plus the bin of its orientation (0 to 63). */
enum { FastNBrighterAround = 64, FastNDarkerAround = 128 };

typedef int32_t PyramidMode;
enum { PyramidModeSmooth = 2 };

typedef int32_t DistanceMaskCode; /* ten times the size plus the norm */
enum {
    DistanceMask3x3Inf = 30, DistanceMask3x3L1 = 31, DistanceMask3x3L2 = 32,
    DistanceMask5x5Inf = 50, DistanceMask5x5L1 = 51, DistanceMask5x5L2 = 52
};

typedef int32_t InpaintMode;
enum { InpaintAlongDistance = 0, InpaintAlongEdges = 1 };

typedef int32_t SegmentationFlags;
enum { SegmentByFlooding = 1, SegmentByPasses = 2, SegmentBounds4 = 64, SegmentBounds8 = 128 };

enum { OpticalFlowFound = 0 }; /* the status of a point; others are lost */

typedef int32_t AlgorithmHint; /* has no effect */
enum { AlgorithmHintNone = 0 };

typedef struct { int32_t width, height; } ImageSize;
typedef struct { int32_t x, y; } ImagePoint;
typedef struct { int32_t x, y, width, height; } ImageRect;
typedef struct { float x, y; } ImagePoint32f;
typedef struct { float rho, theta; } PolarPoint;
typedef struct { int32_t x1, y1, x2, y2; } LineSegment;

typedef struct {
    int32_t major, minor, third, build;
    char processorCode[4];
    const char* name;
    const char* version;
    const char* buildDate;
} VersionRecord;
/* clang-format on */

/* The library's one version record, valid as long as the library is loaded. */
VEMCV_VISIBLE const VersionRecord* VEMCV_CALL vemcvGetLibVersion(void);

/* ================ Arithmetic ================ */

/* |a - b| of two images, or of an image and a value, which is first clamped to the range of 8u or 16u. The destination
 * may be a source. */
VEMCV_STATUS vemiAbsDiff_16u_C1R(const uint16_t* pSrc1, int32_t src1Step, const uint16_t* pSrc2, int32_t src2Step,
                                 uint16_t* pDst, int32_t dstStep, ImageSize roiSize);
VEMCV_STATUS vemiAbsDiff_32f_C1R(const float* pSrc1, int32_t src1Step, const float* pSrc2, int32_t src2Step,
                                 float* pDst, int32_t dstStep, ImageSize roiSize);
VEMCV_STATUS vemiAbsDiff_8u_C1R(const uint8_t* pSrc1, int32_t src1Step, const uint8_t* pSrc2, int32_t src2Step,
                                uint8_t* pDst, int32_t dstStep, ImageSize roiSize);
VEMCV_STATUS vemiAbsDiff_8u_C3R(const uint8_t* pSrc1, int32_t src1Step, const uint8_t* pSrc2, int32_t src2Step,
                                uint8_t* pDst, int32_t dstStep, ImageSize roiSize);
VEMCV_STATUS vemiAbsDiffC_16u_C1R(const uint16_t* pSrc, int32_t srcStep, uint16_t* pDst, int32_t dstStep,
                                  ImageSize roiSize, int32_t value);
VEMCV_STATUS vemiAbsDiffC_32f_C1R(const float* pSrc, int32_t srcStep, float* pDst, int32_t dstStep, ImageSize roiSize,
                                  float value);
VEMCV_STATUS vemiAbsDiffC_8u_C1R(const uint8_t* pSrc, int32_t srcStep, uint8_t* pDst, int32_t dstStep,
                                 ImageSize roiSize, int32_t value);

/* Accumulation into a float image: Add adds the source, AddSquare its square, AddProduct the product of two sources,
 * and AddWeighted moves the image towards the source: acc += (src - acc) * alpha. */
VEMCV_STATUS vemiAdd_16u32f_C1IMR(const uint16_t* pSrc, int32_t srcStep, const uint8_t* pMask, int32_t maskStep,
                                  float* pSrcDst, int32_t srcDstStep, ImageSize roiSize);
VEMCV_STATUS vemiAdd_16u32f_C1IR(const uint16_t* pSrc, int32_t srcStep, float* pSrcDst, int32_t srcDstStep,
                                 ImageSize roiSize);
VEMCV_STATUS vemiAdd_32f_C1IMR(const float* pSrc, int32_t srcStep, const uint8_t* pMask, int32_t maskStep,
                               float* pSrcDst, int32_t srcDstStep, ImageSize roiSize);
VEMCV_STATUS vemiAdd_8u32f_C1IMR(const uint8_t* pSrc, int32_t srcStep, const uint8_t* pMask, int32_t maskStep,
                                 float* pSrcDst, int32_t srcDstStep, ImageSize roiSize);
VEMCV_STATUS vemiAdd_8u32f_C1IR(const uint8_t* pSrc, int32_t srcStep, float* pSrcDst, int32_t srcDstStep,
                                ImageSize roiSize);
VEMCV_STATUS vemiAddSquare_16u32f_C1IMR(const uint16_t* pSrc, int32_t srcStep, const uint8_t* pMask, int32_t maskStep,
                                        float* pSrcDst, int32_t srcDstStep, ImageSize roiSize);
VEMCV_STATUS vemiAddSquare_16u32f_C1IR(const uint16_t* pSrc, int32_t srcStep, float* pSrcDst, int32_t srcDstStep,
                                       ImageSize roiSize);
VEMCV_STATUS vemiAddSquare_32f_C1IMR(const float* pSrc, int32_t srcStep, const uint8_t* pMask, int32_t maskStep,
                                     float* pSrcDst, int32_t srcDstStep, ImageSize roiSize);
VEMCV_STATUS vemiAddSquare_32f_C1IR(const float* pSrc, int32_t srcStep, float* pSrcDst, int32_t srcDstStep,
                                    ImageSize roiSize);
VEMCV_STATUS vemiAddSquare_8u32f_C1IMR(const uint8_t* pSrc, int32_t srcStep, const uint8_t* pMask, int32_t maskStep,
                                       float* pSrcDst, int32_t srcDstStep, ImageSize roiSize);
VEMCV_STATUS vemiAddSquare_8u32f_C1IR(const uint8_t* pSrc, int32_t srcStep, float* pSrcDst, int32_t srcDstStep,
                                      ImageSize roiSize);
VEMCV_STATUS vemiAddProduct_16u32f_C1IMR(const uint16_t* pSrc1, int32_t src1Step, const uint16_t* pSrc2,
                                         int32_t src2Step, const uint8_t* pMask, int32_t maskStep, float* pSrcDst,
                                         int32_t srcDstStep, ImageSize roiSize);
VEMCV_STATUS vemiAddProduct_16u32f_C1IR(const uint16_t* pSrc1, int32_t src1Step, const uint16_t* pSrc2,
                                        int32_t src2Step, float* pSrcDst, int32_t srcDstStep, ImageSize roiSize);
VEMCV_STATUS vemiAddProduct_32f_C1IMR(const float* pSrc1, int32_t src1Step, const float* pSrc2, int32_t src2Step,
                                      const uint8_t* pMask, int32_t maskStep, float* pSrcDst, int32_t srcDstStep,
                                      ImageSize roiSize);
VEMCV_STATUS vemiAddProduct_32f_C1IR(const float* pSrc1, int32_t src1Step, const float* pSrc2, int32_t src2Step,
                                     float* pSrcDst, int32_t srcDstStep, ImageSize roiSize);
VEMCV_STATUS vemiAddProduct_8u32f_C1IMR(const uint8_t* pSrc1, int32_t src1Step, const uint8_t* pSrc2, int32_t src2Step,
                                        const uint8_t* pMask, int32_t maskStep, float* pSrcDst, int32_t srcDstStep,
                                        ImageSize roiSize);
VEMCV_STATUS vemiAddProduct_8u32f_C1IR(const uint8_t* pSrc1, int32_t src1Step, const uint8_t* pSrc2, int32_t src2Step,
                                       float* pSrcDst, int32_t srcDstStep, ImageSize roiSize);
VEMCV_STATUS vemiAddWeighted_16u32f_C1IMR(const uint16_t* pSrc, int32_t srcStep, const uint8_t* pMask, int32_t maskStep,
                                          float* pSrcDst, int32_t srcDstStep, ImageSize roiSize, float alpha);
VEMCV_STATUS vemiAddWeighted_16u32f_C1IR(const uint16_t* pSrc, int32_t srcStep, float* pSrcDst, int32_t srcDstStep,
                                         ImageSize roiSize, float alpha);
VEMCV_STATUS vemiAddWeighted_32f_C1IMR(const float* pSrc, int32_t srcStep, const uint8_t* pMask, int32_t maskStep,
                                       float* pSrcDst, int32_t srcDstStep, ImageSize roiSize, float alpha);
VEMCV_STATUS vemiAddWeighted_32f_C1IR(const float* pSrc, int32_t srcStep, float* pSrcDst, int32_t srcDstStep,
                                      ImageSize roiSize, float alpha);
VEMCV_STATUS vemiAddWeighted_8u32f_C1IMR(const uint8_t* pSrc, int32_t srcStep, const uint8_t* pMask, int32_t maskStep,
                                         float* pSrcDst, int32_t srcDstStep, ImageSize roiSize, float alpha);
VEMCV_STATUS vemiAddWeighted_8u32f_C1IR(const uint8_t* pSrc, int32_t srcStep, float* pSrcDst, int32_t srcDstStep,
                                        ImageSize roiSize, float alpha);

/* src2 + (src1 - src2) * alpha; the destination may be a source. */
VEMCV_STATUS vemiAddWeighted_32f_C1R(const float* pSrc1, int32_t src1Step, const float* pSrc2, int32_t src2Step,
                                     float* pDst, int32_t dstStep, ImageSize roiSize, float alpha);

/* One value from the three channels of a gradient, as `norm` says; 32f takes their magnitudes. ColorToGrayMean gives
 * the sum for 32f, and up to 4 less than the mean for 16u. */
VEMCV_STATUS vemiGradientColorToGray_16u_C3C1R(const uint16_t* pSrc, int32_t srcStep, uint16_t* pDst, int32_t dstStep,
                                               ImageSize roiSize, ColorToGrayNorm norm);
VEMCV_STATUS vemiGradientColorToGray_32f_C3C1R(const float* pSrc, int32_t srcStep, float* pDst, int32_t dstStep,
                                               ImageSize roiSize, ColorToGrayNorm norm);
VEMCV_STATUS vemiGradientColorToGray_8u_C3C1R(const uint8_t* pSrc, int32_t srcStep, uint8_t* pDst, int32_t dstStep,
                                              ImageSize roiSize, ColorToGrayNorm norm);

/* Where the silhouette is nonzero, the history becomes the timestamp; elsewhere, what is older than timestamp -
 * duration becomes 0. Any unit of time will do, counted from your start, as floats keep 7 digits. Begin with a history
 * of zeros, and with a timestamp of at least twice the time between frames. In a copy of the history, a Grad flood fill
 * from a pixel that has the timestamp, with both differences 1.5 times the time between frames, paints the region that
 * moved. */
VEMCV_STATUS vemiUpdateMotionHistory_16u32f_C1IR(const uint16_t* pSilhouette, int32_t silhStep, float* pMHI,
                                                 int32_t mhiStep, ImageSize roiSize, float timestamp, float duration);
VEMCV_STATUS vemiUpdateMotionHistory_32f_C1IR(const float* pSilhouette, int32_t silhStep, float* pMHI, int32_t mhiStep,
                                              ImageSize roiSize, float timestamp, float duration);
VEMCV_STATUS vemiUpdateMotionHistory_8u32f_C1IR(const uint8_t* pSilhouette, int32_t silhStep, float* pMHI,
                                                int32_t mhiStep, ImageSize roiSize, float timestamp, float duration);

/* ================ Morphology ================ */

typedef struct MorphologyBorderSpec MorphologyBorderSpec;
typedef struct MorphologyBorderSpec1u MorphologyBorderSpec1u;
typedef struct ErodeDilateSpecL ErodeDilateSpecL;
typedef struct MorphAdvSpec MorphAdvSpec;
typedef struct MorphSpecL MorphSpecL;
typedef struct MorphGraySpec MorphGraySpec;

/* Erosion and dilation: the smallest or largest pixel under the mask. The mask is maskSize.width * maskSize.height
 * bytes without gaps between its rows; nonzero ones select, and an empty mask copies. It is not mirrored; its element
 * ((width - 1) / 2, (height - 1) / 2) lies on the pixel that is written. Works in place, except for 16s and the erosion
 * of 16u. */
VEMCV_STATUS vemiMorphologyBorderGetSize_16s_C1R(ImageSize roiSize, ImageSize maskSize, int32_t* pSpecSize,
                                                 int32_t* pBufferSize);
VEMCV_STATUS vemiMorphologyBorderGetSize_16u_C1R(ImageSize roiSize, ImageSize maskSize, int32_t* pSpecSize,
                                                 int32_t* pBufferSize);
VEMCV_STATUS vemiMorphologyBorderGetSize_32f_C1R(ImageSize roiSize, ImageSize maskSize, int32_t* pSpecSize,
                                                 int32_t* pBufferSize);
VEMCV_STATUS vemiMorphologyBorderGetSize_32f_C3R(ImageSize roiSize, ImageSize maskSize, int32_t* pSpecSize,
                                                 int32_t* pBufferSize);
VEMCV_STATUS vemiMorphologyBorderGetSize_32f_C4R(ImageSize roiSize, ImageSize maskSize, int32_t* pSpecSize,
                                                 int32_t* pBufferSize);
VEMCV_STATUS vemiMorphologyBorderGetSize_8u_C1R(ImageSize roiSize, ImageSize maskSize, int32_t* pSpecSize,
                                                int32_t* pBufferSize);
VEMCV_STATUS vemiMorphologyBorderGetSize_8u_C3R(ImageSize roiSize, ImageSize maskSize, int32_t* pSpecSize,
                                                int32_t* pBufferSize);
VEMCV_STATUS vemiMorphologyBorderGetSize_8u_C4R(ImageSize roiSize, ImageSize maskSize, int32_t* pSpecSize,
                                                int32_t* pBufferSize);
VEMCV_STATUS vemiMorphologyBorderInit_16s_C1R(ImageSize roiSize, const uint8_t* pMask, ImageSize maskSize,
                                              MorphologyBorderSpec* pSpec, uint8_t* pBuffer);
VEMCV_STATUS vemiMorphologyBorderInit_16u_C1R(ImageSize roiSize, const uint8_t* pMask, ImageSize maskSize,
                                              MorphologyBorderSpec* pSpec, uint8_t* pBuffer);
VEMCV_STATUS vemiMorphologyBorderInit_32f_C1R(ImageSize roiSize, const uint8_t* pMask, ImageSize maskSize,
                                              MorphologyBorderSpec* pSpec, uint8_t* pBuffer);
VEMCV_STATUS vemiMorphologyBorderInit_32f_C3R(ImageSize roiSize, const uint8_t* pMask, ImageSize maskSize,
                                              MorphologyBorderSpec* pSpec, uint8_t* pBuffer);
VEMCV_STATUS vemiMorphologyBorderInit_32f_C4R(ImageSize roiSize, const uint8_t* pMask, ImageSize maskSize,
                                              MorphologyBorderSpec* pSpec, uint8_t* pBuffer);
VEMCV_STATUS vemiMorphologyBorderInit_8u_C1R(ImageSize roiSize, const uint8_t* pMask, ImageSize maskSize,
                                             MorphologyBorderSpec* pSpec, uint8_t* pBuffer);
VEMCV_STATUS vemiMorphologyBorderInit_8u_C3R(ImageSize roiSize, const uint8_t* pMask, ImageSize maskSize,
                                             MorphologyBorderSpec* pSpec, uint8_t* pBuffer);
VEMCV_STATUS vemiMorphologyBorderInit_8u_C4R(ImageSize roiSize, const uint8_t* pMask, ImageSize maskSize,
                                             MorphologyBorderSpec* pSpec, uint8_t* pBuffer);
VEMCV_STATUS vemiDilateBorder_16s_C1R(const int16_t* pSrc, int32_t srcStep, int16_t* pDst, int32_t dstStep,
                                      ImageSize roiSize, BorderType borderType, int16_t borderValue,
                                      const MorphologyBorderSpec* pSpec, uint8_t* pBuffer);
VEMCV_STATUS vemiDilateBorder_16u_C1R(const uint16_t* pSrc, int32_t srcStep, uint16_t* pDst, int32_t dstStep,
                                      ImageSize roiSize, BorderType borderType, uint16_t borderValue,
                                      const MorphologyBorderSpec* pSpec, uint8_t* pBuffer);
VEMCV_STATUS vemiDilateBorder_32f_C1R(const float* pSrc, int32_t srcStep, float* pDst, int32_t dstStep,
                                      ImageSize roiSize, BorderType borderType, float borderValue,
                                      const MorphologyBorderSpec* pSpec, uint8_t* pBuffer);
VEMCV_STATUS vemiDilateBorder_32f_C3R(const float* pSrc, int32_t srcStep, float* pDst, int32_t dstStep,
                                      ImageSize roiSize, BorderType borderType, const float* pBorderValue,
                                      const MorphologyBorderSpec* pSpec, uint8_t* pBuffer);
VEMCV_STATUS vemiDilateBorder_32f_C4R(const float* pSrc, int32_t srcStep, float* pDst, int32_t dstStep,
                                      ImageSize roiSize, BorderType borderType, const float* pBorderValue,
                                      const MorphologyBorderSpec* pSpec, uint8_t* pBuffer);
VEMCV_STATUS vemiDilateBorder_8u_C1R(const uint8_t* pSrc, int32_t srcStep, uint8_t* pDst, int32_t dstStep,
                                     ImageSize roiSize, BorderType borderType, uint8_t borderValue,
                                     const MorphologyBorderSpec* pSpec, uint8_t* pBuffer);
VEMCV_STATUS vemiDilateBorder_8u_C3R(const uint8_t* pSrc, int32_t srcStep, uint8_t* pDst, int32_t dstStep,
                                     ImageSize roiSize, BorderType borderType, const uint8_t* pBorderValue,
                                     const MorphologyBorderSpec* pSpec, uint8_t* pBuffer);
VEMCV_STATUS vemiDilateBorder_8u_C4R(const uint8_t* pSrc, int32_t srcStep, uint8_t* pDst, int32_t dstStep,
                                     ImageSize roiSize, BorderType borderType, const uint8_t* pBorderValue,
                                     const MorphologyBorderSpec* pSpec, uint8_t* pBuffer);
VEMCV_STATUS vemiErodeBorder_16s_C1R(const int16_t* pSrc, int32_t srcStep, int16_t* pDst, int32_t dstStep,
                                     ImageSize roiSize, BorderType borderType, int16_t borderValue,
                                     const MorphologyBorderSpec* pSpec, uint8_t* pBuffer);
VEMCV_STATUS vemiErodeBorder_16u_C1R(const uint16_t* pSrc, int32_t srcStep, uint16_t* pDst, int32_t dstStep,
                                     ImageSize roiSize, BorderType borderType, uint16_t borderValue,
                                     const MorphologyBorderSpec* pSpec, uint8_t* pBuffer);
VEMCV_STATUS vemiErodeBorder_32f_C1R(const float* pSrc, int32_t srcStep, float* pDst, int32_t dstStep,
                                     ImageSize roiSize, BorderType borderType, float borderValue,
                                     const MorphologyBorderSpec* pSpec, uint8_t* pBuffer);
VEMCV_STATUS vemiErodeBorder_32f_C3R(const float* pSrc, int32_t srcStep, float* pDst, int32_t dstStep,
                                     ImageSize roiSize, BorderType borderType, const float* pBorderValue,
                                     const MorphologyBorderSpec* pSpec, uint8_t* pBuffer);
VEMCV_STATUS vemiErodeBorder_32f_C4R(const float* pSrc, int32_t srcStep, float* pDst, int32_t dstStep,
                                     ImageSize roiSize, BorderType borderType, const float* pBorderValue,
                                     const MorphologyBorderSpec* pSpec, uint8_t* pBuffer);
VEMCV_STATUS vemiErodeBorder_8u_C1R(const uint8_t* pSrc, int32_t srcStep, uint8_t* pDst, int32_t dstStep,
                                    ImageSize roiSize, BorderType borderType, uint8_t borderValue,
                                    const MorphologyBorderSpec* pSpec, uint8_t* pBuffer);
VEMCV_STATUS vemiErodeBorder_8u_C3R(const uint8_t* pSrc, int32_t srcStep, uint8_t* pDst, int32_t dstStep,
                                    ImageSize roiSize, BorderType borderType, const uint8_t* pBorderValue,
                                    const MorphologyBorderSpec* pSpec, uint8_t* pBuffer);
VEMCV_STATUS vemiErodeBorder_8u_C4R(const uint8_t* pSrc, int32_t srcStep, uint8_t* pDst, int32_t dstStep,
                                    ImageSize roiSize, BorderType borderType, const uint8_t* pBorderValue,
                                    const MorphologyBorderSpec* pSpec, uint8_t* pBuffer);

/* The same for images of one bit a pixel. Pixel x of a row is bit (bitOffset + x) % 8, counted from the lowest, of byte
 * (bitOffset + x) / 8; bits beside the region keep their value. A nonzero border value is a set pixel. No BorderMirror;
 * not in place. */
VEMCV_STATUS vemiMorphologyBorderGetSize_1u_C1R(ImageSize roiSize, ImageSize maskSize, int32_t* pSpecSize,
                                                int32_t* pBufferSize);
VEMCV_STATUS vemiMorphologyBorderInit_1u_C1R(ImageSize roiSize, const uint8_t* pMask, ImageSize maskSize,
                                             MorphologyBorderSpec1u* pSpec, uint8_t* pBuffer);
VEMCV_STATUS vemiDilateBorder_1u_C1R(const uint8_t* pSrc, int32_t srcStep, int32_t srcBitOffset, uint8_t* pDst,
                                     int32_t dstStep, int32_t dstBitOffset, ImageSize roiSize, BorderType borderType,
                                     uint8_t borderValue, const MorphologyBorderSpec1u* pSpec, uint8_t* pBuffer);
VEMCV_STATUS vemiErodeBorder_1u_C1R(const uint8_t* pSrc, int32_t srcStep, int32_t srcBitOffset, uint8_t* pDst,
                                    int32_t dstStep, int32_t dstBitOffset, ImageSize roiSize, BorderType borderType,
                                    uint8_t borderValue, const MorphologyBorderSpec1u* pSpec, uint8_t* pBuffer);

/* The same with one specification for both and for all types, 1u included; only the buffer's size depends on type and
 * channels. */
VEMCV_STATUS vemiDilateGetSpecSize_L(ImageSize roiSize, ImageSize maskSize, int32_t* pSpecSize);
VEMCV_STATUS vemiErodeGetSpecSize_L(ImageSize roiSize, ImageSize maskSize, int32_t* pSpecSize);
VEMCV_STATUS vemiDilateGetBufferSize_L(ImageSize roiSize, ImageSize maskSize, DataTypeCode dataType,
                                       int32_t numChannels, int32_t* pBufferSize);
VEMCV_STATUS vemiErodeGetBufferSize_L(ImageSize roiSize, ImageSize maskSize, DataTypeCode dataType, int32_t numChannels,
                                      int32_t* pBufferSize);
VEMCV_STATUS vemiDilateInit_L(ImageSize roiSize, const uint8_t* pMask, ImageSize maskSize, ErodeDilateSpecL* pSpec);
VEMCV_STATUS vemiErodeInit_L(ImageSize roiSize, const uint8_t* pMask, ImageSize maskSize, ErodeDilateSpecL* pSpec);
VEMCV_STATUS vemiDilate_16s_C1R_L(const int16_t* pSrc, int32_t srcStep, int16_t* pDst, int32_t dstStep,
                                  ImageSize roiSize, BorderType borderType, const int16_t* pBorderValue,
                                  const ErodeDilateSpecL* pSpec, uint8_t* pBuffer);
VEMCV_STATUS vemiDilate_16u_C1R_L(const uint16_t* pSrc, int32_t srcStep, uint16_t* pDst, int32_t dstStep,
                                  ImageSize roiSize, BorderType borderType, const uint16_t* pBorderValue,
                                  const ErodeDilateSpecL* pSpec, uint8_t* pBuffer);
VEMCV_STATUS vemiDilate_32f_C1R_L(const float* pSrc, int32_t srcStep, float* pDst, int32_t dstStep, ImageSize roiSize,
                                  BorderType borderType, const float* pBorderValue, const ErodeDilateSpecL* pSpec,
                                  uint8_t* pBuffer);
VEMCV_STATUS vemiDilate_32f_C3R_L(const float* pSrc, int32_t srcStep, float* pDst, int32_t dstStep, ImageSize roiSize,
                                  BorderType borderType, const float* pBorderValue, const ErodeDilateSpecL* pSpec,
                                  uint8_t* pBuffer);
VEMCV_STATUS vemiDilate_32f_C4R_L(const float* pSrc, int32_t srcStep, float* pDst, int32_t dstStep, ImageSize roiSize,
                                  BorderType borderType, const float* pBorderValue, const ErodeDilateSpecL* pSpec,
                                  uint8_t* pBuffer);
VEMCV_STATUS vemiDilate_8u_C1R_L(const uint8_t* pSrc, int32_t srcStep, uint8_t* pDst, int32_t dstStep,
                                 ImageSize roiSize, BorderType borderType, const uint8_t* pBorderValue,
                                 const ErodeDilateSpecL* pSpec, uint8_t* pBuffer);
VEMCV_STATUS vemiDilate_8u_C3R_L(const uint8_t* pSrc, int32_t srcStep, uint8_t* pDst, int32_t dstStep,
                                 ImageSize roiSize, BorderType borderType, const uint8_t* pBorderValue,
                                 const ErodeDilateSpecL* pSpec, uint8_t* pBuffer);
VEMCV_STATUS vemiDilate_8u_C4R_L(const uint8_t* pSrc, int32_t srcStep, uint8_t* pDst, int32_t dstStep,
                                 ImageSize roiSize, BorderType borderType, const uint8_t* pBorderValue,
                                 const ErodeDilateSpecL* pSpec, uint8_t* pBuffer);
VEMCV_STATUS vemiDilate_1u_C1R_L(const uint8_t* pSrc, int32_t srcStep, int32_t srcBitOffset, uint8_t* pDst,
                                 int32_t dstStep, int32_t dstBitOffset, ImageSize roiSize, BorderType borderType,
                                 const uint8_t* pBorderValue, const ErodeDilateSpecL* pSpec, uint8_t* pBuffer);
VEMCV_STATUS vemiErode_16s_C1R_L(const int16_t* pSrc, int32_t srcStep, int16_t* pDst, int32_t dstStep,
                                 ImageSize roiSize, BorderType borderType, const int16_t* pBorderValue,
                                 const ErodeDilateSpecL* pSpec, uint8_t* pBuffer);
VEMCV_STATUS vemiErode_16u_C1R_L(const uint16_t* pSrc, int32_t srcStep, uint16_t* pDst, int32_t dstStep,
                                 ImageSize roiSize, BorderType borderType, const uint16_t* pBorderValue,
                                 const ErodeDilateSpecL* pSpec, uint8_t* pBuffer);
VEMCV_STATUS vemiErode_32f_C1R_L(const float* pSrc, int32_t srcStep, float* pDst, int32_t dstStep, ImageSize roiSize,
                                 BorderType borderType, const float* pBorderValue, const ErodeDilateSpecL* pSpec,
                                 uint8_t* pBuffer);
VEMCV_STATUS vemiErode_32f_C3R_L(const float* pSrc, int32_t srcStep, float* pDst, int32_t dstStep, ImageSize roiSize,
                                 BorderType borderType, const float* pBorderValue, const ErodeDilateSpecL* pSpec,
                                 uint8_t* pBuffer);
VEMCV_STATUS vemiErode_32f_C4R_L(const float* pSrc, int32_t srcStep, float* pDst, int32_t dstStep, ImageSize roiSize,
                                 BorderType borderType, const float* pBorderValue, const ErodeDilateSpecL* pSpec,
                                 uint8_t* pBuffer);
VEMCV_STATUS vemiErode_8u_C1R_L(const uint8_t* pSrc, int32_t srcStep, uint8_t* pDst, int32_t dstStep, ImageSize roiSize,
                                BorderType borderType, const uint8_t* pBorderValue, const ErodeDilateSpecL* pSpec,
                                uint8_t* pBuffer);
VEMCV_STATUS vemiErode_8u_C3R_L(const uint8_t* pSrc, int32_t srcStep, uint8_t* pDst, int32_t dstStep, ImageSize roiSize,
                                BorderType borderType, const uint8_t* pBorderValue, const ErodeDilateSpecL* pSpec,
                                uint8_t* pBuffer);
VEMCV_STATUS vemiErode_8u_C4R_L(const uint8_t* pSrc, int32_t srcStep, uint8_t* pDst, int32_t dstStep, ImageSize roiSize,
                                BorderType borderType, const uint8_t* pBorderValue, const ErodeDilateSpecL* pSpec,
                                uint8_t* pBuffer);
VEMCV_STATUS vemiErode_1u_C1R_L(const uint8_t* pSrc, int32_t srcStep, int32_t srcBitOffset, uint8_t* pDst,
                                int32_t dstStep, int32_t dstBitOffset, ImageSize roiSize, BorderType borderType,
                                const uint8_t* pBorderValue, const ErodeDilateSpecL* pSpec, uint8_t* pBuffer);

/* Opening (erosion, then dilation with the mask turned by 180 degrees), closing (the reverse order), top-hat (source
 * minus opening), black-hat (closing minus source) and gradient (dilation minus erosion). Hats stop at 0, except those
 * of 16s. Masks and 1u images are as above. Pixels in memory count in the first step only; in the second the border's
 * kind applies on all sides, so the forms with _L are better for parts of an image. The gradient takes no
 * BorderNeutral. Works in place, except for the gradients of 16s and 1u. */
VEMCV_STATUS vemiMorphAdvGetSize_16s_C1R(ImageSize roiSize, ImageSize maskSize, int32_t* pSpecSize,
                                         int32_t* pBufferSize);
VEMCV_STATUS vemiMorphAdvGetSize_16u_C1R(ImageSize roiSize, ImageSize maskSize, int32_t* pSpecSize,
                                         int32_t* pBufferSize);
VEMCV_STATUS vemiMorphAdvGetSize_1u_C1R(ImageSize roiSize, ImageSize maskSize, int32_t* pSpecSize,
                                        int32_t* pBufferSize);
VEMCV_STATUS vemiMorphAdvGetSize_32f_C1R(ImageSize roiSize, ImageSize maskSize, int32_t* pSpecSize,
                                         int32_t* pBufferSize);
VEMCV_STATUS vemiMorphAdvGetSize_32f_C3R(ImageSize roiSize, ImageSize maskSize, int32_t* pSpecSize,
                                         int32_t* pBufferSize);
VEMCV_STATUS vemiMorphAdvGetSize_32f_C4R(ImageSize roiSize, ImageSize maskSize, int32_t* pSpecSize,
                                         int32_t* pBufferSize);
VEMCV_STATUS vemiMorphAdvGetSize_8u_C1R(ImageSize roiSize, ImageSize maskSize, int32_t* pSpecSize,
                                        int32_t* pBufferSize);
VEMCV_STATUS vemiMorphAdvGetSize_8u_C3R(ImageSize roiSize, ImageSize maskSize, int32_t* pSpecSize,
                                        int32_t* pBufferSize);
VEMCV_STATUS vemiMorphAdvGetSize_8u_C4R(ImageSize roiSize, ImageSize maskSize, int32_t* pSpecSize,
                                        int32_t* pBufferSize);
VEMCV_STATUS vemiMorphAdvInit_16s_C1R(ImageSize roiSize, const uint8_t* pMask, ImageSize maskSize, MorphAdvSpec* pSpec,
                                      uint8_t* pBuffer);
VEMCV_STATUS vemiMorphAdvInit_16u_C1R(ImageSize roiSize, const uint8_t* pMask, ImageSize maskSize, MorphAdvSpec* pSpec,
                                      uint8_t* pBuffer);
VEMCV_STATUS vemiMorphAdvInit_1u_C1R(ImageSize roiSize, const uint8_t* pMask, ImageSize maskSize, MorphAdvSpec* pSpec,
                                     uint8_t* pBuffer);
VEMCV_STATUS vemiMorphAdvInit_32f_C1R(ImageSize roiSize, const uint8_t* pMask, ImageSize maskSize, MorphAdvSpec* pSpec,
                                      uint8_t* pBuffer);
VEMCV_STATUS vemiMorphAdvInit_32f_C3R(ImageSize roiSize, const uint8_t* pMask, ImageSize maskSize, MorphAdvSpec* pSpec,
                                      uint8_t* pBuffer);
VEMCV_STATUS vemiMorphAdvInit_32f_C4R(ImageSize roiSize, const uint8_t* pMask, ImageSize maskSize, MorphAdvSpec* pSpec,
                                      uint8_t* pBuffer);
VEMCV_STATUS vemiMorphAdvInit_8u_C1R(ImageSize roiSize, const uint8_t* pMask, ImageSize maskSize, MorphAdvSpec* pSpec,
                                     uint8_t* pBuffer);
VEMCV_STATUS vemiMorphAdvInit_8u_C3R(ImageSize roiSize, const uint8_t* pMask, ImageSize maskSize, MorphAdvSpec* pSpec,
                                     uint8_t* pBuffer);
VEMCV_STATUS vemiMorphAdvInit_8u_C4R(ImageSize roiSize, const uint8_t* pMask, ImageSize maskSize, MorphAdvSpec* pSpec,
                                     uint8_t* pBuffer);
VEMCV_STATUS vemiMorphOpenBorder_16s_C1R(const int16_t* pSrc, int32_t srcStep, int16_t* pDst, int32_t dstStep,
                                         ImageSize roiSize, BorderType borderType, int16_t borderValue,
                                         const MorphAdvSpec* pSpec, uint8_t* pBuffer);
VEMCV_STATUS vemiMorphOpenBorder_16u_C1R(const uint16_t* pSrc, int32_t srcStep, uint16_t* pDst, int32_t dstStep,
                                         ImageSize roiSize, BorderType borderType, uint16_t borderValue,
                                         const MorphAdvSpec* pSpec, uint8_t* pBuffer);
VEMCV_STATUS vemiMorphOpenBorder_32f_C1R(const float* pSrc, int32_t srcStep, float* pDst, int32_t dstStep,
                                         ImageSize roiSize, BorderType borderType, float borderValue,
                                         const MorphAdvSpec* pSpec, uint8_t* pBuffer);
VEMCV_STATUS vemiMorphOpenBorder_32f_C3R(const float* pSrc, int32_t srcStep, float* pDst, int32_t dstStep,
                                         ImageSize roiSize, BorderType borderType, const float* pBorderValue,
                                         const MorphAdvSpec* pSpec, uint8_t* pBuffer);
VEMCV_STATUS vemiMorphOpenBorder_32f_C4R(const float* pSrc, int32_t srcStep, float* pDst, int32_t dstStep,
                                         ImageSize roiSize, BorderType borderType, const float* pBorderValue,
                                         const MorphAdvSpec* pSpec, uint8_t* pBuffer);
VEMCV_STATUS vemiMorphOpenBorder_8u_C1R(const uint8_t* pSrc, int32_t srcStep, uint8_t* pDst, int32_t dstStep,
                                        ImageSize roiSize, BorderType borderType, uint8_t borderValue,
                                        const MorphAdvSpec* pSpec, uint8_t* pBuffer);
VEMCV_STATUS vemiMorphOpenBorder_8u_C3R(const uint8_t* pSrc, int32_t srcStep, uint8_t* pDst, int32_t dstStep,
                                        ImageSize roiSize, BorderType borderType, const uint8_t* pBorderValue,
                                        const MorphAdvSpec* pSpec, uint8_t* pBuffer);
VEMCV_STATUS vemiMorphOpenBorder_8u_C4R(const uint8_t* pSrc, int32_t srcStep, uint8_t* pDst, int32_t dstStep,
                                        ImageSize roiSize, BorderType borderType, const uint8_t* pBorderValue,
                                        const MorphAdvSpec* pSpec, uint8_t* pBuffer);
VEMCV_STATUS vemiMorphOpenBorder_1u_C1R(const uint8_t* pSrc, int32_t srcStep, int32_t srcBitOffset, uint8_t* pDst,
                                        int32_t dstStep, int32_t dstBitOffset, ImageSize roiSize, BorderType borderType,
                                        uint8_t borderValue, const MorphAdvSpec* pSpec, uint8_t* pBuffer);
VEMCV_STATUS vemiMorphCloseBorder_16s_C1R(const int16_t* pSrc, int32_t srcStep, int16_t* pDst, int32_t dstStep,
                                          ImageSize roiSize, BorderType borderType, int16_t borderValue,
                                          const MorphAdvSpec* pSpec, uint8_t* pBuffer);
VEMCV_STATUS vemiMorphCloseBorder_16u_C1R(const uint16_t* pSrc, int32_t srcStep, uint16_t* pDst, int32_t dstStep,
                                          ImageSize roiSize, BorderType borderType, uint16_t borderValue,
                                          const MorphAdvSpec* pSpec, uint8_t* pBuffer);
VEMCV_STATUS vemiMorphCloseBorder_32f_C1R(const float* pSrc, int32_t srcStep, float* pDst, int32_t dstStep,
                                          ImageSize roiSize, BorderType borderType, float borderValue,
                                          const MorphAdvSpec* pSpec, uint8_t* pBuffer);
VEMCV_STATUS vemiMorphCloseBorder_32f_C3R(const float* pSrc, int32_t srcStep, float* pDst, int32_t dstStep,
                                          ImageSize roiSize, BorderType borderType, const float* pBorderValue,
                                          const MorphAdvSpec* pSpec, uint8_t* pBuffer);
VEMCV_STATUS vemiMorphCloseBorder_32f_C4R(const float* pSrc, int32_t srcStep, float* pDst, int32_t dstStep,
                                          ImageSize roiSize, BorderType borderType, const float* pBorderValue,
                                          const MorphAdvSpec* pSpec, uint8_t* pBuffer);
VEMCV_STATUS vemiMorphCloseBorder_8u_C1R(const uint8_t* pSrc, int32_t srcStep, uint8_t* pDst, int32_t dstStep,
                                         ImageSize roiSize, BorderType borderType, uint8_t borderValue,
                                         const MorphAdvSpec* pSpec, uint8_t* pBuffer);
VEMCV_STATUS vemiMorphCloseBorder_8u_C3R(const uint8_t* pSrc, int32_t srcStep, uint8_t* pDst, int32_t dstStep,
                                         ImageSize roiSize, BorderType borderType, const uint8_t* pBorderValue,
                                         const MorphAdvSpec* pSpec, uint8_t* pBuffer);
VEMCV_STATUS vemiMorphCloseBorder_8u_C4R(const uint8_t* pSrc, int32_t srcStep, uint8_t* pDst, int32_t dstStep,
                                         ImageSize roiSize, BorderType borderType, const uint8_t* pBorderValue,
                                         const MorphAdvSpec* pSpec, uint8_t* pBuffer);
VEMCV_STATUS vemiMorphCloseBorder_1u_C1R(const uint8_t* pSrc, int32_t srcStep, int32_t srcBitOffset, uint8_t* pDst,
                                         int32_t dstStep, int32_t dstBitOffset, ImageSize roiSize,
                                         BorderType borderType, uint8_t borderValue, const MorphAdvSpec* pSpec,
                                         uint8_t* pBuffer);
VEMCV_STATUS vemiMorphTophatBorder_16s_C1R(const int16_t* pSrc, int32_t srcStep, int16_t* pDst, int32_t dstStep,
                                           ImageSize roiSize, BorderType borderType, int16_t borderValue,
                                           const MorphAdvSpec* pSpec, uint8_t* pBuffer);
VEMCV_STATUS vemiMorphTophatBorder_16u_C1R(const uint16_t* pSrc, int32_t srcStep, uint16_t* pDst, int32_t dstStep,
                                           ImageSize roiSize, BorderType borderType, uint16_t borderValue,
                                           const MorphAdvSpec* pSpec, uint8_t* pBuffer);
VEMCV_STATUS vemiMorphTophatBorder_32f_C1R(const float* pSrc, int32_t srcStep, float* pDst, int32_t dstStep,
                                           ImageSize roiSize, BorderType borderType, float borderValue,
                                           const MorphAdvSpec* pSpec, uint8_t* pBuffer);
VEMCV_STATUS vemiMorphTophatBorder_32f_C3R(const float* pSrc, int32_t srcStep, float* pDst, int32_t dstStep,
                                           ImageSize roiSize, BorderType borderType, const float* pBorderValue,
                                           const MorphAdvSpec* pSpec, uint8_t* pBuffer);
VEMCV_STATUS vemiMorphTophatBorder_32f_C4R(const float* pSrc, int32_t srcStep, float* pDst, int32_t dstStep,
                                           ImageSize roiSize, BorderType borderType, const float* pBorderValue,
                                           const MorphAdvSpec* pSpec, uint8_t* pBuffer);
VEMCV_STATUS vemiMorphTophatBorder_8u_C1R(const uint8_t* pSrc, int32_t srcStep, uint8_t* pDst, int32_t dstStep,
                                          ImageSize roiSize, BorderType borderType, uint8_t borderValue,
                                          const MorphAdvSpec* pSpec, uint8_t* pBuffer);
VEMCV_STATUS vemiMorphTophatBorder_8u_C3R(const uint8_t* pSrc, int32_t srcStep, uint8_t* pDst, int32_t dstStep,
                                          ImageSize roiSize, BorderType borderType, const uint8_t* pBorderValue,
                                          const MorphAdvSpec* pSpec, uint8_t* pBuffer);
VEMCV_STATUS vemiMorphTophatBorder_8u_C4R(const uint8_t* pSrc, int32_t srcStep, uint8_t* pDst, int32_t dstStep,
                                          ImageSize roiSize, BorderType borderType, const uint8_t* pBorderValue,
                                          const MorphAdvSpec* pSpec, uint8_t* pBuffer);
VEMCV_STATUS vemiMorphTophatBorder_1u_C1R(const uint8_t* pSrc, int32_t srcStep, int32_t srcBitOffset, uint8_t* pDst,
                                          int32_t dstStep, int32_t dstBitOffset, ImageSize roiSize,
                                          BorderType borderType, uint8_t borderValue, const MorphAdvSpec* pSpec,
                                          uint8_t* pBuffer);
VEMCV_STATUS vemiMorphBlackhatBorder_16s_C1R(const int16_t* pSrc, int32_t srcStep, int16_t* pDst, int32_t dstStep,
                                             ImageSize roiSize, BorderType borderType, int16_t borderValue,
                                             const MorphAdvSpec* pSpec, uint8_t* pBuffer);
VEMCV_STATUS vemiMorphBlackhatBorder_16u_C1R(const uint16_t* pSrc, int32_t srcStep, uint16_t* pDst, int32_t dstStep,
                                             ImageSize roiSize, BorderType borderType, uint16_t borderValue,
                                             const MorphAdvSpec* pSpec, uint8_t* pBuffer);
VEMCV_STATUS vemiMorphBlackhatBorder_32f_C1R(const float* pSrc, int32_t srcStep, float* pDst, int32_t dstStep,
                                             ImageSize roiSize, BorderType borderType, float borderValue,
                                             const MorphAdvSpec* pSpec, uint8_t* pBuffer);
VEMCV_STATUS vemiMorphBlackhatBorder_32f_C3R(const float* pSrc, int32_t srcStep, float* pDst, int32_t dstStep,
                                             ImageSize roiSize, BorderType borderType, const float* pBorderValue,
                                             const MorphAdvSpec* pSpec, uint8_t* pBuffer);
VEMCV_STATUS vemiMorphBlackhatBorder_32f_C4R(const float* pSrc, int32_t srcStep, float* pDst, int32_t dstStep,
                                             ImageSize roiSize, BorderType borderType, const float* pBorderValue,
                                             const MorphAdvSpec* pSpec, uint8_t* pBuffer);
VEMCV_STATUS vemiMorphBlackhatBorder_8u_C1R(const uint8_t* pSrc, int32_t srcStep, uint8_t* pDst, int32_t dstStep,
                                            ImageSize roiSize, BorderType borderType, uint8_t borderValue,
                                            const MorphAdvSpec* pSpec, uint8_t* pBuffer);
VEMCV_STATUS vemiMorphBlackhatBorder_8u_C3R(const uint8_t* pSrc, int32_t srcStep, uint8_t* pDst, int32_t dstStep,
                                            ImageSize roiSize, BorderType borderType, const uint8_t* pBorderValue,
                                            const MorphAdvSpec* pSpec, uint8_t* pBuffer);
VEMCV_STATUS vemiMorphBlackhatBorder_8u_C4R(const uint8_t* pSrc, int32_t srcStep, uint8_t* pDst, int32_t dstStep,
                                            ImageSize roiSize, BorderType borderType, const uint8_t* pBorderValue,
                                            const MorphAdvSpec* pSpec, uint8_t* pBuffer);
VEMCV_STATUS vemiMorphBlackhatBorder_1u_C1R(const uint8_t* pSrc, int32_t srcStep, int32_t srcBitOffset, uint8_t* pDst,
                                            int32_t dstStep, int32_t dstBitOffset, ImageSize roiSize,
                                            BorderType borderType, uint8_t borderValue, const MorphAdvSpec* pSpec,
                                            uint8_t* pBuffer);
VEMCV_STATUS vemiMorphGradientBorder_16s_C1R(const int16_t* pSrc, int32_t srcStep, int16_t* pDst, int32_t dstStep,
                                             ImageSize roiSize, BorderType borderType, int16_t borderValue,
                                             const MorphAdvSpec* pSpec, uint8_t* pBuffer);
VEMCV_STATUS vemiMorphGradientBorder_16u_C1R(const uint16_t* pSrc, int32_t srcStep, uint16_t* pDst, int32_t dstStep,
                                             ImageSize roiSize, BorderType borderType, uint16_t borderValue,
                                             const MorphAdvSpec* pSpec, uint8_t* pBuffer);
VEMCV_STATUS vemiMorphGradientBorder_32f_C1R(const float* pSrc, int32_t srcStep, float* pDst, int32_t dstStep,
                                             ImageSize roiSize, BorderType borderType, float borderValue,
                                             const MorphAdvSpec* pSpec, uint8_t* pBuffer);
VEMCV_STATUS vemiMorphGradientBorder_32f_C3R(const float* pSrc, int32_t srcStep, float* pDst, int32_t dstStep,
                                             ImageSize roiSize, BorderType borderType, const float* pBorderValue,
                                             const MorphAdvSpec* pSpec, uint8_t* pBuffer);
VEMCV_STATUS vemiMorphGradientBorder_32f_C4R(const float* pSrc, int32_t srcStep, float* pDst, int32_t dstStep,
                                             ImageSize roiSize, BorderType borderType, const float* pBorderValue,
                                             const MorphAdvSpec* pSpec, uint8_t* pBuffer);
VEMCV_STATUS vemiMorphGradientBorder_8u_C1R(const uint8_t* pSrc, int32_t srcStep, uint8_t* pDst, int32_t dstStep,
                                            ImageSize roiSize, BorderType borderType, uint8_t borderValue,
                                            const MorphAdvSpec* pSpec, uint8_t* pBuffer);
VEMCV_STATUS vemiMorphGradientBorder_8u_C3R(const uint8_t* pSrc, int32_t srcStep, uint8_t* pDst, int32_t dstStep,
                                            ImageSize roiSize, BorderType borderType, const uint8_t* pBorderValue,
                                            const MorphAdvSpec* pSpec, uint8_t* pBuffer);
VEMCV_STATUS vemiMorphGradientBorder_8u_C4R(const uint8_t* pSrc, int32_t srcStep, uint8_t* pDst, int32_t dstStep,
                                            ImageSize roiSize, BorderType borderType, const uint8_t* pBorderValue,
                                            const MorphAdvSpec* pSpec, uint8_t* pBuffer);
VEMCV_STATUS vemiMorphGradientBorder_1u_C1R(const uint8_t* pSrc, int32_t srcStep, int32_t srcBitOffset, uint8_t* pDst,
                                            int32_t dstStep, int32_t dstBitOffset, ImageSize roiSize,
                                            BorderType borderType, uint8_t borderValue, const MorphAdvSpec* pSpec,
                                            uint8_t* pBuffer);

/* The same with one specification for all types; type and channels only matter to the sizes. On sides in memory the
 * result is that of an image that goes on there, and pixels are read up to twice as far as the mask reaches. The
 * gradient takes BorderNeutral, and its erosion turns the mask. Hats stop at 0, but see vemiMorphSetMode. */
VEMCV_STATUS vemiMorphGetSpecSize_L(ImageSize roiSize, ImageSize maskSize, DataTypeCode dataType, int32_t numChannels,
                                    int32_t* pSpecSize);
VEMCV_STATUS vemiMorphGetBufferSize_L(ImageSize roiSize, ImageSize maskSize, DataTypeCode dataType, int32_t numChannels,
                                      int32_t* pBufferSize);
VEMCV_STATUS vemiMorphInit_L(ImageSize roiSize, const uint8_t* pMask, ImageSize maskSize, DataTypeCode dataType,
                             int32_t numChannels, MorphSpecL* pSpec);
VEMCV_STATUS vemiMorphOpen_16s_C1R_L(const int16_t* pSrc, int32_t srcStep, int16_t* pDst, int32_t dstStep,
                                     ImageSize roiSize, BorderType borderType, const int16_t* pBorderValue,
                                     const MorphSpecL* pSpec, uint8_t* pBuffer);
VEMCV_STATUS vemiMorphOpen_16u_C1R_L(const uint16_t* pSrc, int32_t srcStep, uint16_t* pDst, int32_t dstStep,
                                     ImageSize roiSize, BorderType borderType, const uint16_t* pBorderValue,
                                     const MorphSpecL* pSpec, uint8_t* pBuffer);
VEMCV_STATUS vemiMorphOpen_32f_C1R_L(const float* pSrc, int32_t srcStep, float* pDst, int32_t dstStep,
                                     ImageSize roiSize, BorderType borderType, const float* pBorderValue,
                                     const MorphSpecL* pSpec, uint8_t* pBuffer);
VEMCV_STATUS vemiMorphOpen_32f_C3R_L(const float* pSrc, int32_t srcStep, float* pDst, int32_t dstStep,
                                     ImageSize roiSize, BorderType borderType, const float* pBorderValue,
                                     const MorphSpecL* pSpec, uint8_t* pBuffer);
VEMCV_STATUS vemiMorphOpen_32f_C4R_L(const float* pSrc, int32_t srcStep, float* pDst, int32_t dstStep,
                                     ImageSize roiSize, BorderType borderType, const float* pBorderValue,
                                     const MorphSpecL* pSpec, uint8_t* pBuffer);
VEMCV_STATUS vemiMorphOpen_8u_C1R_L(const uint8_t* pSrc, int32_t srcStep, uint8_t* pDst, int32_t dstStep,
                                    ImageSize roiSize, BorderType borderType, const uint8_t* pBorderValue,
                                    const MorphSpecL* pSpec, uint8_t* pBuffer);
VEMCV_STATUS vemiMorphOpen_8u_C3R_L(const uint8_t* pSrc, int32_t srcStep, uint8_t* pDst, int32_t dstStep,
                                    ImageSize roiSize, BorderType borderType, const uint8_t* pBorderValue,
                                    const MorphSpecL* pSpec, uint8_t* pBuffer);
VEMCV_STATUS vemiMorphOpen_8u_C4R_L(const uint8_t* pSrc, int32_t srcStep, uint8_t* pDst, int32_t dstStep,
                                    ImageSize roiSize, BorderType borderType, const uint8_t* pBorderValue,
                                    const MorphSpecL* pSpec, uint8_t* pBuffer);
VEMCV_STATUS vemiMorphOpen_1u_C1R_L(const uint8_t* pSrc, int32_t srcStep, int32_t srcBitOffset, uint8_t* pDst,
                                    int32_t dstStep, int32_t dstBitOffset, ImageSize roiSize, BorderType borderType,
                                    const uint8_t* pBorderValue, const MorphSpecL* pSpec, uint8_t* pBuffer);
VEMCV_STATUS vemiMorphClose_16s_C1R_L(const int16_t* pSrc, int32_t srcStep, int16_t* pDst, int32_t dstStep,
                                      ImageSize roiSize, BorderType borderType, const int16_t* pBorderValue,
                                      const MorphSpecL* pSpec, uint8_t* pBuffer);
VEMCV_STATUS vemiMorphClose_16u_C1R_L(const uint16_t* pSrc, int32_t srcStep, uint16_t* pDst, int32_t dstStep,
                                      ImageSize roiSize, BorderType borderType, const uint16_t* pBorderValue,
                                      const MorphSpecL* pSpec, uint8_t* pBuffer);
VEMCV_STATUS vemiMorphClose_32f_C1R_L(const float* pSrc, int32_t srcStep, float* pDst, int32_t dstStep,
                                      ImageSize roiSize, BorderType borderType, const float* pBorderValue,
                                      const MorphSpecL* pSpec, uint8_t* pBuffer);
VEMCV_STATUS vemiMorphClose_32f_C3R_L(const float* pSrc, int32_t srcStep, float* pDst, int32_t dstStep,
                                      ImageSize roiSize, BorderType borderType, const float* pBorderValue,
                                      const MorphSpecL* pSpec, uint8_t* pBuffer);
VEMCV_STATUS vemiMorphClose_32f_C4R_L(const float* pSrc, int32_t srcStep, float* pDst, int32_t dstStep,
                                      ImageSize roiSize, BorderType borderType, const float* pBorderValue,
                                      const MorphSpecL* pSpec, uint8_t* pBuffer);
VEMCV_STATUS vemiMorphClose_8u_C1R_L(const uint8_t* pSrc, int32_t srcStep, uint8_t* pDst, int32_t dstStep,
                                     ImageSize roiSize, BorderType borderType, const uint8_t* pBorderValue,
                                     const MorphSpecL* pSpec, uint8_t* pBuffer);
VEMCV_STATUS vemiMorphClose_8u_C3R_L(const uint8_t* pSrc, int32_t srcStep, uint8_t* pDst, int32_t dstStep,
                                     ImageSize roiSize, BorderType borderType, const uint8_t* pBorderValue,
                                     const MorphSpecL* pSpec, uint8_t* pBuffer);
VEMCV_STATUS vemiMorphClose_8u_C4R_L(const uint8_t* pSrc, int32_t srcStep, uint8_t* pDst, int32_t dstStep,
                                     ImageSize roiSize, BorderType borderType, const uint8_t* pBorderValue,
                                     const MorphSpecL* pSpec, uint8_t* pBuffer);
VEMCV_STATUS vemiMorphClose_1u_C1R_L(const uint8_t* pSrc, int32_t srcStep, int32_t srcBitOffset, uint8_t* pDst,
                                     int32_t dstStep, int32_t dstBitOffset, ImageSize roiSize, BorderType borderType,
                                     const uint8_t* pBorderValue, const MorphSpecL* pSpec, uint8_t* pBuffer);
VEMCV_STATUS vemiMorphTophat_16s_C1R_L(const int16_t* pSrc, int32_t srcStep, int16_t* pDst, int32_t dstStep,
                                       ImageSize roiSize, BorderType borderType, const int16_t* pBorderValue,
                                       const MorphSpecL* pSpec, uint8_t* pBuffer);
VEMCV_STATUS vemiMorphTophat_16u_C1R_L(const uint16_t* pSrc, int32_t srcStep, uint16_t* pDst, int32_t dstStep,
                                       ImageSize roiSize, BorderType borderType, const uint16_t* pBorderValue,
                                       const MorphSpecL* pSpec, uint8_t* pBuffer);
VEMCV_STATUS vemiMorphTophat_32f_C1R_L(const float* pSrc, int32_t srcStep, float* pDst, int32_t dstStep,
                                       ImageSize roiSize, BorderType borderType, const float* pBorderValue,
                                       const MorphSpecL* pSpec, uint8_t* pBuffer);
VEMCV_STATUS vemiMorphTophat_32f_C3R_L(const float* pSrc, int32_t srcStep, float* pDst, int32_t dstStep,
                                       ImageSize roiSize, BorderType borderType, const float* pBorderValue,
                                       const MorphSpecL* pSpec, uint8_t* pBuffer);
VEMCV_STATUS vemiMorphTophat_32f_C4R_L(const float* pSrc, int32_t srcStep, float* pDst, int32_t dstStep,
                                       ImageSize roiSize, BorderType borderType, const float* pBorderValue,
                                       const MorphSpecL* pSpec, uint8_t* pBuffer);
VEMCV_STATUS vemiMorphTophat_8u_C1R_L(const uint8_t* pSrc, int32_t srcStep, uint8_t* pDst, int32_t dstStep,
                                      ImageSize roiSize, BorderType borderType, const uint8_t* pBorderValue,
                                      const MorphSpecL* pSpec, uint8_t* pBuffer);
VEMCV_STATUS vemiMorphTophat_8u_C3R_L(const uint8_t* pSrc, int32_t srcStep, uint8_t* pDst, int32_t dstStep,
                                      ImageSize roiSize, BorderType borderType, const uint8_t* pBorderValue,
                                      const MorphSpecL* pSpec, uint8_t* pBuffer);
VEMCV_STATUS vemiMorphTophat_8u_C4R_L(const uint8_t* pSrc, int32_t srcStep, uint8_t* pDst, int32_t dstStep,
                                      ImageSize roiSize, BorderType borderType, const uint8_t* pBorderValue,
                                      const MorphSpecL* pSpec, uint8_t* pBuffer);
VEMCV_STATUS vemiMorphTophat_1u_C1R_L(const uint8_t* pSrc, int32_t srcStep, int32_t srcBitOffset, uint8_t* pDst,
                                      int32_t dstStep, int32_t dstBitOffset, ImageSize roiSize, BorderType borderType,
                                      const uint8_t* pBorderValue, const MorphSpecL* pSpec, uint8_t* pBuffer);
VEMCV_STATUS vemiMorphBlackhat_16s_C1R_L(const int16_t* pSrc, int32_t srcStep, int16_t* pDst, int32_t dstStep,
                                         ImageSize roiSize, BorderType borderType, const int16_t* pBorderValue,
                                         const MorphSpecL* pSpec, uint8_t* pBuffer);
VEMCV_STATUS vemiMorphBlackhat_16u_C1R_L(const uint16_t* pSrc, int32_t srcStep, uint16_t* pDst, int32_t dstStep,
                                         ImageSize roiSize, BorderType borderType, const uint16_t* pBorderValue,
                                         const MorphSpecL* pSpec, uint8_t* pBuffer);
VEMCV_STATUS vemiMorphBlackhat_32f_C1R_L(const float* pSrc, int32_t srcStep, float* pDst, int32_t dstStep,
                                         ImageSize roiSize, BorderType borderType, const float* pBorderValue,
                                         const MorphSpecL* pSpec, uint8_t* pBuffer);
VEMCV_STATUS vemiMorphBlackhat_32f_C3R_L(const float* pSrc, int32_t srcStep, float* pDst, int32_t dstStep,
                                         ImageSize roiSize, BorderType borderType, const float* pBorderValue,
                                         const MorphSpecL* pSpec, uint8_t* pBuffer);
VEMCV_STATUS vemiMorphBlackhat_32f_C4R_L(const float* pSrc, int32_t srcStep, float* pDst, int32_t dstStep,
                                         ImageSize roiSize, BorderType borderType, const float* pBorderValue,
                                         const MorphSpecL* pSpec, uint8_t* pBuffer);
VEMCV_STATUS vemiMorphBlackhat_8u_C1R_L(const uint8_t* pSrc, int32_t srcStep, uint8_t* pDst, int32_t dstStep,
                                        ImageSize roiSize, BorderType borderType, const uint8_t* pBorderValue,
                                        const MorphSpecL* pSpec, uint8_t* pBuffer);
VEMCV_STATUS vemiMorphBlackhat_8u_C3R_L(const uint8_t* pSrc, int32_t srcStep, uint8_t* pDst, int32_t dstStep,
                                        ImageSize roiSize, BorderType borderType, const uint8_t* pBorderValue,
                                        const MorphSpecL* pSpec, uint8_t* pBuffer);
VEMCV_STATUS vemiMorphBlackhat_8u_C4R_L(const uint8_t* pSrc, int32_t srcStep, uint8_t* pDst, int32_t dstStep,
                                        ImageSize roiSize, BorderType borderType, const uint8_t* pBorderValue,
                                        const MorphSpecL* pSpec, uint8_t* pBuffer);
VEMCV_STATUS vemiMorphBlackhat_1u_C1R_L(const uint8_t* pSrc, int32_t srcStep, int32_t srcBitOffset, uint8_t* pDst,
                                        int32_t dstStep, int32_t dstBitOffset, ImageSize roiSize, BorderType borderType,
                                        const uint8_t* pBorderValue, const MorphSpecL* pSpec, uint8_t* pBuffer);
VEMCV_STATUS vemiMorphGradient_16s_C1R_L(const int16_t* pSrc, int32_t srcStep, int16_t* pDst, int32_t dstStep,
                                         ImageSize roiSize, BorderType borderType, const int16_t* pBorderValue,
                                         const MorphSpecL* pSpec, uint8_t* pBuffer);
VEMCV_STATUS vemiMorphGradient_16u_C1R_L(const uint16_t* pSrc, int32_t srcStep, uint16_t* pDst, int32_t dstStep,
                                         ImageSize roiSize, BorderType borderType, const uint16_t* pBorderValue,
                                         const MorphSpecL* pSpec, uint8_t* pBuffer);
VEMCV_STATUS vemiMorphGradient_32f_C1R_L(const float* pSrc, int32_t srcStep, float* pDst, int32_t dstStep,
                                         ImageSize roiSize, BorderType borderType, const float* pBorderValue,
                                         const MorphSpecL* pSpec, uint8_t* pBuffer);
VEMCV_STATUS vemiMorphGradient_32f_C3R_L(const float* pSrc, int32_t srcStep, float* pDst, int32_t dstStep,
                                         ImageSize roiSize, BorderType borderType, const float* pBorderValue,
                                         const MorphSpecL* pSpec, uint8_t* pBuffer);
VEMCV_STATUS vemiMorphGradient_32f_C4R_L(const float* pSrc, int32_t srcStep, float* pDst, int32_t dstStep,
                                         ImageSize roiSize, BorderType borderType, const float* pBorderValue,
                                         const MorphSpecL* pSpec, uint8_t* pBuffer);
VEMCV_STATUS vemiMorphGradient_8u_C1R_L(const uint8_t* pSrc, int32_t srcStep, uint8_t* pDst, int32_t dstStep,
                                        ImageSize roiSize, BorderType borderType, const uint8_t* pBorderValue,
                                        const MorphSpecL* pSpec, uint8_t* pBuffer);
VEMCV_STATUS vemiMorphGradient_8u_C3R_L(const uint8_t* pSrc, int32_t srcStep, uint8_t* pDst, int32_t dstStep,
                                        ImageSize roiSize, BorderType borderType, const uint8_t* pBorderValue,
                                        const MorphSpecL* pSpec, uint8_t* pBuffer);
VEMCV_STATUS vemiMorphGradient_8u_C4R_L(const uint8_t* pSrc, int32_t srcStep, uint8_t* pDst, int32_t dstStep,
                                        ImageSize roiSize, BorderType borderType, const uint8_t* pBorderValue,
                                        const MorphSpecL* pSpec, uint8_t* pBuffer);
VEMCV_STATUS vemiMorphGradient_1u_C1R_L(const uint8_t* pSrc, int32_t srcStep, int32_t srcBitOffset, uint8_t* pDst,
                                        int32_t dstStep, int32_t dstBitOffset, ImageSize roiSize, BorderType borderType,
                                        const uint8_t* pBorderValue, const MorphSpecL* pSpec, uint8_t* pBuffer);

/* Changes how an initialised MorphAdvSpec or MorphSpecL works (the two functions are one). MorphModeSameMask never
 * turns the mask. MorphModeKeepNegative lets the _L hats of 16s and 32f go below 0. */
VEMCV_STATUS vemiMorphSetMode(MorphMode mode, void* pSpec);
VEMCV_STATUS vemiMorphSetMode_L(MorphMode mode, void* pSpec);

/* Grayscale erosion and dilation: the smallest or largest sum of a pixel and its mask value (both add). The mask holds
 * maskSize.width * maskSize.height numbers without gaps and is not mirrored; `anchor` is the element that lies on the
 * pixel that is written, counted from 0. The border is BorderReplicate alone. */
VEMCV_STATUS vemiMorphGrayGetSize_32f_C1R(ImageSize roiSize, const float* pMask, ImageSize maskSize, int32_t* pSize);
VEMCV_STATUS vemiMorphGrayGetSize_8u_C1R(ImageSize roiSize, const int32_t* pMask, ImageSize maskSize, int32_t* pSize);
VEMCV_STATUS vemiMorphGrayInit_32f_C1R(MorphGraySpec* pSpec, ImageSize roiSize, const float* pMask, ImageSize maskSize,
                                       ImagePoint anchor);
VEMCV_STATUS vemiMorphGrayInit_8u_C1R(MorphGraySpec* pSpec, ImageSize roiSize, const int32_t* pMask, ImageSize maskSize,
                                      ImagePoint anchor);
VEMCV_STATUS vemiGrayDilateBorder_32f_C1R(const float* pSrc, int32_t srcStep, float* pDst, int32_t dstStep,
                                          ImageSize roiSize, BorderType border, const MorphGraySpec* pSpec);
VEMCV_STATUS vemiGrayDilateBorder_8u_C1R(const uint8_t* pSrc, int32_t srcStep, uint8_t* pDst, int32_t dstStep,
                                         ImageSize roiSize, BorderType border, const MorphGraySpec* pSpec);
VEMCV_STATUS vemiGrayErodeBorder_32f_C1R(const float* pSrc, int32_t srcStep, float* pDst, int32_t dstStep,
                                         ImageSize roiSize, BorderType border, const MorphGraySpec* pSpec);
VEMCV_STATUS vemiGrayErodeBorder_8u_C1R(const uint8_t* pSrc, int32_t srcStep, uint8_t* pDst, int32_t dstStep,
                                        ImageSize roiSize, BorderType border, const MorphGraySpec* pSpec);

/* Reconstruction: the marker image pSrcDst grows (Dilate) under the mask image pSrc, or shrinks (Erode) above it, until
 * nothing changes; where it lies beyond the mask image at first, it is clamped. `norm` is DistanceNormInf or
 * DistanceNormL1. The size query takes DataType8u, 16u, 32f or 64f and one channel. The two images must not overlap at
 * all: the call might never end. */
VEMCV_STATUS vemiMorphReconstructGetBufferSize(ImageSize roiSize, DataTypeCode dataType, int32_t numChannels,
                                               int32_t* pBufferSize);
VEMCV_STATUS vemiMorphReconstructDilate_16u_C1IR(const uint16_t* pSrc, int32_t srcStep, uint16_t* pSrcDst,
                                                 int32_t srcDstStep, ImageSize roiSize, uint8_t* pBuffer,
                                                 DistanceNorm norm);
VEMCV_STATUS vemiMorphReconstructDilate_32f_C1IR(const float* pSrc, int32_t srcStep, float* pSrcDst, int32_t srcDstStep,
                                                 ImageSize roiSize, uint8_t* pBuffer, DistanceNorm norm);
VEMCV_STATUS vemiMorphReconstructDilate_64f_C1IR(const double* pSrc, int32_t srcStep, double* pSrcDst,
                                                 int32_t srcDstStep, ImageSize roiSize, uint8_t* pBuffer,
                                                 DistanceNorm norm);
VEMCV_STATUS vemiMorphReconstructDilate_8u_C1IR(const uint8_t* pSrc, int32_t srcStep, uint8_t* pSrcDst,
                                                int32_t srcDstStep, ImageSize roiSize, uint8_t* pBuffer,
                                                DistanceNorm norm);
VEMCV_STATUS vemiMorphReconstructErode_16u_C1IR(const uint16_t* pSrc, int32_t srcStep, uint16_t* pSrcDst,
                                                int32_t srcDstStep, ImageSize roiSize, uint8_t* pBuffer,
                                                DistanceNorm norm);
VEMCV_STATUS vemiMorphReconstructErode_32f_C1IR(const float* pSrc, int32_t srcStep, float* pSrcDst, int32_t srcDstStep,
                                                ImageSize roiSize, uint8_t* pBuffer, DistanceNorm norm);
VEMCV_STATUS vemiMorphReconstructErode_64f_C1IR(const double* pSrc, int32_t srcStep, double* pSrcDst,
                                                int32_t srcDstStep, ImageSize roiSize, uint8_t* pBuffer,
                                                DistanceNorm norm);
VEMCV_STATUS vemiMorphReconstructErode_8u_C1IR(const uint8_t* pSrc, int32_t srcStep, uint8_t* pSrcDst,
                                               int32_t srcDstStep, ImageSize roiSize, uint8_t* pBuffer,
                                               DistanceNorm norm);

/* ================ Filters ================ */

typedef struct FilterGaussianSpec FilterGaussianSpec;
typedef struct FilterGaussianSpecL FilterGaussianSpecL;
typedef struct SeparableSpec SeparableSpec;

/* Gaussian smoothing over kernelSize (odd, from 3 on) x kernelSize pixels, also in place; sigma is in pixels.
 * FilterGaussianBorder takes the border type from Init, all others take their own and ignore that one. A buffer of
 * pInitBufferSize bytes is for Init alone; the filters need GetBufferSize's. */
VEMCV_STATUS vemiFilterGaussianGetBufferSize(ImageSize roiSize, int32_t kernelSize, DataTypeCode dataType,
                                             int32_t numChannels, int32_t* pSpecSize, int32_t* pBufferSize);
VEMCV_STATUS vemiFilterGaussianGetSpecSize(int32_t kernelSize, DataTypeCode dataType, int32_t numChannels,
                                           int32_t* pSpecSize, int32_t* pInitBufferSize);
VEMCV_STATUS vemiFilterGaussianInit(ImageSize roiSize, int32_t kernelSize, float sigma, BorderType borderType,
                                    DataTypeCode dataType, int32_t numChannels, FilterGaussianSpec* pSpec,
                                    uint8_t* pBuffer);
VEMCV_STATUS vemiFilterGaussianBorder_16s_C1R(const int16_t* pSrc, int32_t srcStep, int16_t* pDst, int32_t dstStep,
                                              ImageSize roiSize, int16_t borderValue, const FilterGaussianSpec* pSpec,
                                              uint8_t* pBuffer);
VEMCV_STATUS vemiFilterGaussianBorder_16s_C3R(const int16_t* pSrc, int32_t srcStep, int16_t* pDst, int32_t dstStep,
                                              ImageSize roiSize, const int16_t* pBorderValue,
                                              const FilterGaussianSpec* pSpec, uint8_t* pBuffer);
VEMCV_STATUS vemiFilterGaussianBorder_16u_C1R(const uint16_t* pSrc, int32_t srcStep, uint16_t* pDst, int32_t dstStep,
                                              ImageSize roiSize, uint16_t borderValue, const FilterGaussianSpec* pSpec,
                                              uint8_t* pBuffer);
VEMCV_STATUS vemiFilterGaussianBorder_16u_C3R(const uint16_t* pSrc, int32_t srcStep, uint16_t* pDst, int32_t dstStep,
                                              ImageSize roiSize, const uint16_t* pBorderValue,
                                              const FilterGaussianSpec* pSpec, uint8_t* pBuffer);
VEMCV_STATUS vemiFilterGaussianBorder_32f_C1R(const float* pSrc, int32_t srcStep, float* pDst, int32_t dstStep,
                                              ImageSize roiSize, float borderValue, const FilterGaussianSpec* pSpec,
                                              uint8_t* pBuffer);
VEMCV_STATUS vemiFilterGaussianBorder_32f_C3R(const float* pSrc, int32_t srcStep, float* pDst, int32_t dstStep,
                                              ImageSize roiSize, const float* pBorderValue,
                                              const FilterGaussianSpec* pSpec, uint8_t* pBuffer);
VEMCV_STATUS vemiFilterGaussianBorder_8u_C1R(const uint8_t* pSrc, int32_t srcStep, uint8_t* pDst, int32_t dstStep,
                                             ImageSize roiSize, uint8_t borderValue, const FilterGaussianSpec* pSpec,
                                             uint8_t* pBuffer);
VEMCV_STATUS vemiFilterGaussianBorder_8u_C3R(const uint8_t* pSrc, int32_t srcStep, uint8_t* pDst, int32_t dstStep,
                                             ImageSize roiSize, const uint8_t* pBorderValue,
                                             const FilterGaussianSpec* pSpec, uint8_t* pBuffer);
VEMCV_STATUS vemiFilterGaussian_16s_C1R(const int16_t* pSrc, int32_t srcStep, int16_t* pDst, int32_t dstStep,
                                        ImageSize roiSize, BorderType borderType, const int16_t* pBorderValue,
                                        const FilterGaussianSpec* pSpec, uint8_t* pBuffer);
VEMCV_STATUS vemiFilterGaussian_16s_C3R(const int16_t* pSrc, int32_t srcStep, int16_t* pDst, int32_t dstStep,
                                        ImageSize roiSize, BorderType borderType, const int16_t* pBorderValue,
                                        const FilterGaussianSpec* pSpec, uint8_t* pBuffer);
VEMCV_STATUS vemiFilterGaussian_16u_C1R(const uint16_t* pSrc, int32_t srcStep, uint16_t* pDst, int32_t dstStep,
                                        ImageSize roiSize, BorderType borderType, const uint16_t* pBorderValue,
                                        const FilterGaussianSpec* pSpec, uint8_t* pBuffer);
VEMCV_STATUS vemiFilterGaussian_16u_C3R(const uint16_t* pSrc, int32_t srcStep, uint16_t* pDst, int32_t dstStep,
                                        ImageSize roiSize, BorderType borderType, const uint16_t* pBorderValue,
                                        const FilterGaussianSpec* pSpec, uint8_t* pBuffer);
VEMCV_STATUS vemiFilterGaussian_32f_C1R(const float* pSrc, int32_t srcStep, float* pDst, int32_t dstStep,
                                        ImageSize roiSize, BorderType borderType, const float* pBorderValue,
                                        const FilterGaussianSpec* pSpec, uint8_t* pBuffer);
VEMCV_STATUS vemiFilterGaussian_32f_C3R(const float* pSrc, int32_t srcStep, float* pDst, int32_t dstStep,
                                        ImageSize roiSize, BorderType borderType, const float* pBorderValue,
                                        const FilterGaussianSpec* pSpec, uint8_t* pBuffer);
VEMCV_STATUS vemiFilterGaussian_8u_C1R(const uint8_t* pSrc, int32_t srcStep, uint8_t* pDst, int32_t dstStep,
                                       ImageSize roiSize, BorderType borderType, const uint8_t* pBorderValue,
                                       const FilterGaussianSpec* pSpec, uint8_t* pBuffer);
VEMCV_STATUS vemiFilterGaussian_8u_C3R(const uint8_t* pSrc, int32_t srcStep, uint8_t* pDst, int32_t dstStep,
                                       ImageSize roiSize, BorderType borderType, const uint8_t* pBorderValue,
                                       const FilterGaussianSpec* pSpec, uint8_t* pBuffer);
VEMCV_STATUS vemiFilterGaussianGetSpecSize_L(int32_t kernelSize, DataTypeCode dataType, int32_t numChannels,
                                             int32_t* pSpecSize, int32_t* pInitBufferSize);
VEMCV_STATUS vemiFilterGaussianGetBufferSize_L(ImageSize roiSize, int32_t kernelSize, DataTypeCode dataType,
                                               BorderType borderType, int32_t numChannels, int32_t* pBufferSize);
VEMCV_STATUS vemiFilterGaussianInit_L(ImageSize roiSize, int32_t kernelSize, float sigma, BorderType borderType,
                                      DataTypeCode dataType, int32_t numChannels, FilterGaussianSpecL* pSpec,
                                      uint8_t* pBuffer);
VEMCV_STATUS vemiFilterGaussian_16s_C1R_L(const int16_t* pSrc, int32_t srcStep, int16_t* pDst, int32_t dstStep,
                                          ImageSize roiSize, BorderType borderType, const int16_t* pBorderValue,
                                          const FilterGaussianSpecL* pSpec, uint8_t* pBuffer);
VEMCV_STATUS vemiFilterGaussian_16u_C1R_L(const uint16_t* pSrc, int32_t srcStep, uint16_t* pDst, int32_t dstStep,
                                          ImageSize roiSize, BorderType borderType, const uint16_t* pBorderValue,
                                          const FilterGaussianSpecL* pSpec, uint8_t* pBuffer);
VEMCV_STATUS vemiFilterGaussian_32f_C1R_L(const float* pSrc, int32_t srcStep, float* pDst, int32_t dstStep,
                                          ImageSize roiSize, BorderType borderType, const float* pBorderValue,
                                          const FilterGaussianSpecL* pSpec, uint8_t* pBuffer);
VEMCV_STATUS vemiFilterGaussian_16s_C3R_L(const int16_t* pSrc, int32_t srcStep, int16_t* pDst, int32_t dstStep,
                                          ImageSize roiSize, BorderType borderType, const int16_t* pBorderValue,
                                          const FilterGaussianSpecL* pSpec, uint8_t* pBuffer);
VEMCV_STATUS vemiFilterGaussian_16u_C3R_L(const uint16_t* pSrc, int32_t srcStep, uint16_t* pDst, int32_t dstStep,
                                          ImageSize roiSize, BorderType borderType, const uint16_t* pBorderValue,
                                          const FilterGaussianSpecL* pSpec, uint8_t* pBuffer);
VEMCV_STATUS vemiFilterGaussian_32f_C3R_L(const float* pSrc, int32_t srcStep, float* pDst, int32_t dstStep,
                                          ImageSize roiSize, BorderType borderType, const float* pBorderValue,
                                          const FilterGaussianSpecL* pSpec, uint8_t* pBuffer);
VEMCV_STATUS vemiFilterGaussian_8u_C1R_L(const uint8_t* pSrc, int32_t srcStep, uint8_t* pDst, int32_t dstStep,
                                         ImageSize roiSize, BorderType borderType, const uint8_t* pBorderValue,
                                         const FilterGaussianSpecL* pSpec, uint8_t* pBuffer);
VEMCV_STATUS vemiFilterGaussian_8u_C3R_L(const uint8_t* pSrc, int32_t srcStep, uint8_t* pDst, int32_t dstStep,
                                         ImageSize roiSize, BorderType borderType, const uint8_t* pBorderValue,
                                         const FilterGaussianSpecL* pSpec, uint8_t* pBuffer);

/* Filters with fixed masks of 3x3 or 5x5 pixels; take the same `mask` for the size. Works in place where source and
 * destination have the same type. Lowpass is the mean. */
VEMCV_STATUS vemiFilterLowpassGetBufferSize_32f_C1R(ImageSize roiSize, MaskSizeCode mask, int32_t* pBufferSize);
VEMCV_STATUS vemiFilterLowpassGetBufferSize_8u_C1R(ImageSize roiSize, MaskSizeCode mask, int32_t* pBufferSize);
VEMCV_STATUS vemiFilterLowpassBorder_32f_C1R(const float* pSrc, int32_t srcStep, float* pDst, int32_t dstStep,
                                             ImageSize roiSize, MaskSizeCode mask, BorderType borderType,
                                             float borderValue, uint8_t* pBuffer);
VEMCV_STATUS vemiFilterLowpassBorder_8u_C1R(const uint8_t* pSrc, int32_t srcStep, uint8_t* pDst, int32_t dstStep,
                                            ImageSize roiSize, MaskSizeCode mask, BorderType borderType,
                                            uint8_t borderValue, uint8_t* pBuffer);

/* The Laplacian:
 * 2  0 2    2  4   4  4 2
 * 0 -8 0    4  0  -8  0 4
 * 2  0 2    4 -8 -24 -8 4   and the first two rows again, upside down */
VEMCV_STATUS vemiFilterLaplacianGetBufferSize_32f_C1R(ImageSize roiSize, MaskSizeCode mask, int32_t* pBufferSize);
VEMCV_STATUS vemiFilterLaplacianGetBufferSize_8u16s_C1R(ImageSize roiSize, MaskSizeCode mask, int32_t* pBufferSize);
VEMCV_STATUS vemiFilterLaplacianBorder_32f_C1R(const float* pSrc, int32_t srcStep, float* pDst, int32_t dstStep,
                                               ImageSize roiSize, MaskSizeCode mask, BorderType borderType,
                                               float borderValue, uint8_t* pBuffer);
VEMCV_STATUS vemiFilterLaplacianBorder_8u16s_C1R(const uint8_t* pSrc, int32_t srcStep, int16_t* pDst, int32_t dstStep,
                                                 ImageSize roiSize, MaskSizeCode mask, BorderType borderType,
                                                 uint8_t borderValue, uint8_t* pBuffer);

/* The mixed second derivative:
 * -1 0  1    -1 -2 0  2  1
 *  0 0  0    -2 -4 0  4  2
 *  1 0 -1     0  0 0  0  0   and the first two rows again, upside down and negated */
VEMCV_STATUS vemiFilterSobelCrossGetBufferSize_8u16s_C1R(ImageSize roiSize, MaskSizeCode mask, int32_t* pBufferSize);
VEMCV_STATUS vemiFilterSobelCrossGetBufferSize_32f_C1R(ImageSize roiSize, MaskSizeCode mask, int32_t* pBufferSize);
VEMCV_STATUS vemiFilterSobelCrossBorder_32f_C1R(const float* pSrc, int32_t srcStep, float* pDst, int32_t dstStep,
                                                ImageSize roiSize, MaskSizeCode mask, BorderType borderType,
                                                float borderValue, uint8_t* pBuffer);
VEMCV_STATUS vemiFilterSobelCrossBorder_8u16s_C1R(const uint8_t* pSrc, int32_t srcStep, int16_t* pDst, int32_t dstStep,
                                                  ImageSize roiSize, MaskSizeCode mask, BorderType borderType,
                                                  uint8_t borderValue, uint8_t* pBuffer);

/* Any separable filter, also in place. kernelSize is {taps of a row, taps of a column}; tap 0 weighs the leftmost or
 * topmost pixel, and tap (n - 1) / 2 the pixel itself. 8u, 8u16s and 16s images take integer taps (Init_16s, kernelType
 * DataType16s), 16u and 32f images float taps (Init_32f, DataType32f). dataType is the source's; `reserved` has no
 * effect. Each of the two passes divides by the divisor: for a blur it is the sum of one kernel, not of both. Integer
 * results are cut off towards zero, so flat areas may lose 1: often with 16u unless the taps are exact binary
 * fractions, with integer taps only for some divisors from 41 on. pBorderValue may never be null. */
VEMCV_STATUS vemiFilterSeparableGetSpecSize(ImageSize kernelSize, DataTypeCode kernelType, int32_t numChannels,
                                            int32_t* pSpecSize);
VEMCV_STATUS vemiFilterSeparableGetSpecSize_L(ImageSize kernelSize, DataTypeCode kernelType, int32_t numChannels,
                                              int32_t* pSpecSize);
VEMCV_STATUS vemiFilterSeparableGetBufferSize(ImageSize roiSize, ImageSize kernelSize, DataTypeCode dataType,
                                              DataTypeCode kernelType, int32_t numChannels, int32_t* pBufferSize);
VEMCV_STATUS vemiFilterSeparableGetBufferSize_L(ImageSize roiSize, ImageSize kernelSize, DataTypeCode dataType,
                                                DataTypeCode kernelType, int32_t numChannels, int32_t* pBufferSize);
VEMCV_STATUS vemiFilterSeparableInit_16s(const int16_t* pRowKernel, const int16_t* pColumnKernel, ImageSize kernelSize,
                                         int32_t divisor, int32_t reserved, DataTypeCode dataType, int32_t numChannels,
                                         SeparableSpec* pSpec);
VEMCV_STATUS vemiFilterSeparableInit_16s_L(const int16_t* pRowKernel, const int16_t* pColumnKernel,
                                           ImageSize kernelSize, int32_t divisor, int32_t reserved,
                                           DataTypeCode dataType, int32_t numChannels, SeparableSpec* pSpec);
VEMCV_STATUS vemiFilterSeparableInit_32f(const float* pRowKernel, const float* pColumnKernel, ImageSize kernelSize,
                                         DataTypeCode dataType, int32_t numChannels, SeparableSpec* pSpec);
VEMCV_STATUS vemiFilterSeparableInit_32f_L(const float* pRowKernel, const float* pColumnKernel, ImageSize kernelSize,
                                           DataTypeCode dataType, int32_t numChannels, SeparableSpec* pSpec);
VEMCV_STATUS vemiFilterSeparable_16s_C1R(const int16_t* pSrc, int32_t srcStep, int16_t* pDst, int32_t dstStep,
                                         ImageSize roiSize, BorderType borderType, int16_t borderValue,
                                         const SeparableSpec* pSpec, uint8_t* pBuffer);
VEMCV_STATUS vemiFilterSeparable_16s_C1R_L(const int16_t* pSrc, int32_t srcStep, int16_t* pDst, int32_t dstStep,
                                           ImageSize roiSize, BorderType borderType, int16_t borderValue,
                                           const SeparableSpec* pSpec, uint8_t* pBuffer);
VEMCV_STATUS vemiFilterSeparable_16s_C3R(const int16_t* pSrc, int32_t srcStep, int16_t* pDst, int32_t dstStep,
                                         ImageSize roiSize, BorderType borderType, const int16_t* pBorderValue,
                                         const SeparableSpec* pSpec, uint8_t* pBuffer);
VEMCV_STATUS vemiFilterSeparable_16s_C3R_L(const int16_t* pSrc, int32_t srcStep, int16_t* pDst, int32_t dstStep,
                                           ImageSize roiSize, BorderType borderType, const int16_t* pBorderValue,
                                           const SeparableSpec* pSpec, uint8_t* pBuffer);
VEMCV_STATUS vemiFilterSeparable_16s_C4R(const int16_t* pSrc, int32_t srcStep, int16_t* pDst, int32_t dstStep,
                                         ImageSize roiSize, BorderType borderType, const int16_t* pBorderValue,
                                         const SeparableSpec* pSpec, uint8_t* pBuffer);
VEMCV_STATUS vemiFilterSeparable_16s_C4R_L(const int16_t* pSrc, int32_t srcStep, int16_t* pDst, int32_t dstStep,
                                           ImageSize roiSize, BorderType borderType, const int16_t* pBorderValue,
                                           const SeparableSpec* pSpec, uint8_t* pBuffer);
VEMCV_STATUS vemiFilterSeparable_16u_C1R(const uint16_t* pSrc, int32_t srcStep, uint16_t* pDst, int32_t dstStep,
                                         ImageSize roiSize, BorderType borderType, uint16_t borderValue,
                                         const SeparableSpec* pSpec, uint8_t* pBuffer);
VEMCV_STATUS vemiFilterSeparable_16u_C1R_L(const uint16_t* pSrc, int32_t srcStep, uint16_t* pDst, int32_t dstStep,
                                           ImageSize roiSize, BorderType borderType, uint16_t borderValue,
                                           const SeparableSpec* pSpec, uint8_t* pBuffer);
VEMCV_STATUS vemiFilterSeparable_16u_C3R(const uint16_t* pSrc, int32_t srcStep, uint16_t* pDst, int32_t dstStep,
                                         ImageSize roiSize, BorderType borderType, const uint16_t* pBorderValue,
                                         const SeparableSpec* pSpec, uint8_t* pBuffer);
VEMCV_STATUS vemiFilterSeparable_16u_C3R_L(const uint16_t* pSrc, int32_t srcStep, uint16_t* pDst, int32_t dstStep,
                                           ImageSize roiSize, BorderType borderType, const uint16_t* pBorderValue,
                                           const SeparableSpec* pSpec, uint8_t* pBuffer);
VEMCV_STATUS vemiFilterSeparable_16u_C4R(const uint16_t* pSrc, int32_t srcStep, uint16_t* pDst, int32_t dstStep,
                                         ImageSize roiSize, BorderType borderType, const uint16_t* pBorderValue,
                                         const SeparableSpec* pSpec, uint8_t* pBuffer);
VEMCV_STATUS vemiFilterSeparable_16u_C4R_L(const uint16_t* pSrc, int32_t srcStep, uint16_t* pDst, int32_t dstStep,
                                           ImageSize roiSize, BorderType borderType, const uint16_t* pBorderValue,
                                           const SeparableSpec* pSpec, uint8_t* pBuffer);
VEMCV_STATUS vemiFilterSeparable_32f_C1R(const float* pSrc, int32_t srcStep, float* pDst, int32_t dstStep,
                                         ImageSize roiSize, BorderType borderType, float borderValue,
                                         const SeparableSpec* pSpec, uint8_t* pBuffer);
VEMCV_STATUS vemiFilterSeparable_32f_C1R_L(const float* pSrc, int32_t srcStep, float* pDst, int32_t dstStep,
                                           ImageSize roiSize, BorderType borderType, float borderValue,
                                           const SeparableSpec* pSpec, uint8_t* pBuffer);
VEMCV_STATUS vemiFilterSeparable_32f_C3R(const float* pSrc, int32_t srcStep, float* pDst, int32_t dstStep,
                                         ImageSize roiSize, BorderType borderType, const float* pBorderValue,
                                         const SeparableSpec* pSpec, uint8_t* pBuffer);
VEMCV_STATUS vemiFilterSeparable_32f_C3R_L(const float* pSrc, int32_t srcStep, float* pDst, int32_t dstStep,
                                           ImageSize roiSize, BorderType borderType, const float* pBorderValue,
                                           const SeparableSpec* pSpec, uint8_t* pBuffer);
VEMCV_STATUS vemiFilterSeparable_32f_C4R(const float* pSrc, int32_t srcStep, float* pDst, int32_t dstStep,
                                         ImageSize roiSize, BorderType borderType, const float* pBorderValue,
                                         const SeparableSpec* pSpec, uint8_t* pBuffer);
VEMCV_STATUS vemiFilterSeparable_32f_C4R_L(const float* pSrc, int32_t srcStep, float* pDst, int32_t dstStep,
                                           ImageSize roiSize, BorderType borderType, const float* pBorderValue,
                                           const SeparableSpec* pSpec, uint8_t* pBuffer);
VEMCV_STATUS vemiFilterSeparable_8u16s_C1R(const uint8_t* pSrc, int32_t srcStep, int16_t* pDst, int32_t dstStep,
                                           ImageSize roiSize, BorderType borderType, uint8_t borderValue,
                                           const SeparableSpec* pSpec, uint8_t* pBuffer);
VEMCV_STATUS vemiFilterSeparable_8u16s_C1R_L(const uint8_t* pSrc, int32_t srcStep, int16_t* pDst, int32_t dstStep,
                                             ImageSize roiSize, BorderType borderType, uint8_t borderValue,
                                             const SeparableSpec* pSpec, uint8_t* pBuffer);
VEMCV_STATUS vemiFilterSeparable_8u16s_C3R(const uint8_t* pSrc, int32_t srcStep, int16_t* pDst, int32_t dstStep,
                                           ImageSize roiSize, BorderType borderType, const uint8_t* pBorderValue,
                                           const SeparableSpec* pSpec, uint8_t* pBuffer);
VEMCV_STATUS vemiFilterSeparable_8u16s_C3R_L(const uint8_t* pSrc, int32_t srcStep, int16_t* pDst, int32_t dstStep,
                                             ImageSize roiSize, BorderType borderType, const uint8_t* pBorderValue,
                                             const SeparableSpec* pSpec, uint8_t* pBuffer);
VEMCV_STATUS vemiFilterSeparable_8u16s_C4R(const uint8_t* pSrc, int32_t srcStep, int16_t* pDst, int32_t dstStep,
                                           ImageSize roiSize, BorderType borderType, const uint8_t* pBorderValue,
                                           const SeparableSpec* pSpec, uint8_t* pBuffer);
VEMCV_STATUS vemiFilterSeparable_8u16s_C4R_L(const uint8_t* pSrc, int32_t srcStep, int16_t* pDst, int32_t dstStep,
                                             ImageSize roiSize, BorderType borderType, const uint8_t* pBorderValue,
                                             const SeparableSpec* pSpec, uint8_t* pBuffer);
VEMCV_STATUS vemiFilterSeparable_8u_C1R(const uint8_t* pSrc, int32_t srcStep, uint8_t* pDst, int32_t dstStep,
                                        ImageSize roiSize, BorderType borderType, uint8_t borderValue,
                                        const SeparableSpec* pSpec, uint8_t* pBuffer);
VEMCV_STATUS vemiFilterSeparable_8u_C1R_L(const uint8_t* pSrc, int32_t srcStep, uint8_t* pDst, int32_t dstStep,
                                          ImageSize roiSize, BorderType borderType, uint8_t borderValue,
                                          const SeparableSpec* pSpec, uint8_t* pBuffer);
VEMCV_STATUS vemiFilterSeparable_8u_C3R(const uint8_t* pSrc, int32_t srcStep, uint8_t* pDst, int32_t dstStep,
                                        ImageSize roiSize, BorderType borderType, const uint8_t* pBorderValue,
                                        const SeparableSpec* pSpec, uint8_t* pBuffer);
VEMCV_STATUS vemiFilterSeparable_8u_C3R_L(const uint8_t* pSrc, int32_t srcStep, uint8_t* pDst, int32_t dstStep,
                                          ImageSize roiSize, BorderType borderType, const uint8_t* pBorderValue,
                                          const SeparableSpec* pSpec, uint8_t* pBuffer);
VEMCV_STATUS vemiFilterSeparable_8u_C4R(const uint8_t* pSrc, int32_t srcStep, uint8_t* pDst, int32_t dstStep,
                                        ImageSize roiSize, BorderType borderType, const uint8_t* pBorderValue,
                                        const SeparableSpec* pSpec, uint8_t* pBuffer);
VEMCV_STATUS vemiFilterSeparable_8u_C4R_L(const uint8_t* pSrc, int32_t srcStep, uint8_t* pDst, int32_t dstStep,
                                          ImageSize roiSize, BorderType borderType, const uint8_t* pBorderValue,
                                          const SeparableSpec* pSpec, uint8_t* pBuffer);

/* The kernelSize (odd) taps of a derivative of the given order, 0 (smoothing alone) to kernelSize - 1, for the
 * separable filter: order 1 of 3 taps is -1 0 1, positive where values grow to the right or downwards. A negative
 * `sign` negates the taps. From 19 taps on they may not fit 16s. */
VEMCV_STATUS vemiGenSobelKernel_16s(int16_t* pDst, int32_t kernelSize, int32_t order, int32_t sign);
VEMCV_STATUS vemiGenSobelKernel_32f(float* pDst, int32_t kernelSize, int32_t order, int32_t sign);

/* The first half of a separable filter, for callers who keep rows themselves. Row y of the result goes to ppDst[y],
 * room for width * channels elements. Tap 0 weighs the pixel xAnchor columns left of the one that is written. Sums are
 * divided by the divisor; integers are rounded in the middle of a row, but cut off towards zero near its ends, and all
 * along in short rows and those of 16u. pBorderValue may never be null. Low_16s is for small numbers, whose products
 * add up within 16 bits. It rounds down, even exact results if the divisor is no power of two (3 / 3 is 0), and gives
 * zeros for divisors above 16384. */
VEMCV_STATUS vemiFilterRowBorderPipelineGetBufferSize_16s_C1R(ImageSize roiSize, int32_t kernelSize,
                                                              int32_t* pBufferSize);
VEMCV_STATUS vemiFilterRowBorderPipelineGetBufferSize_16s_C3R(ImageSize roiSize, int32_t kernelSize,
                                                              int32_t* pBufferSize);
VEMCV_STATUS vemiFilterRowBorderPipelineGetBufferSize_16u_C1R(ImageSize roiSize, int32_t kernelSize,
                                                              int32_t* pBufferSize);
VEMCV_STATUS vemiFilterRowBorderPipelineGetBufferSize_16u_C3R(ImageSize roiSize, int32_t kernelSize,
                                                              int32_t* pBufferSize);
VEMCV_STATUS vemiFilterRowBorderPipelineGetBufferSize_32f_C1R(ImageSize roiSize, int32_t kernelSize,
                                                              int32_t* pBufferSize);
VEMCV_STATUS vemiFilterRowBorderPipelineGetBufferSize_32f_C3R(ImageSize roiSize, int32_t kernelSize,
                                                              int32_t* pBufferSize);
VEMCV_STATUS vemiFilterRowBorderPipelineGetBufferSize_8u16s_C1R(ImageSize roiSize, int32_t kernelSize,
                                                                int32_t* pBufferSize);
VEMCV_STATUS vemiFilterRowBorderPipelineGetBufferSize_8u16s_C3R(ImageSize roiSize, int32_t kernelSize,
                                                                int32_t* pBufferSize);
VEMCV_STATUS vemiFilterRowBorderPipelineGetBufferSize_Low_16s_C1R(ImageSize roiSize, int32_t kernelSize,
                                                                  int32_t* pBufferSize);
VEMCV_STATUS vemiFilterRowBorderPipelineGetBufferSize_Low_16s_C3R(ImageSize roiSize, int32_t kernelSize,
                                                                  int32_t* pBufferSize);
VEMCV_STATUS vemiFilterRowBorderPipeline_16s_C1R(const int16_t* pSrc, int32_t srcStep, int16_t* const* ppDst,
                                                 ImageSize roiSize, const int16_t* pKernel, int32_t kernelSize,
                                                 int32_t xAnchor, BorderType borderType, int16_t borderValue,
                                                 int32_t divisor, uint8_t* pBuffer);
VEMCV_STATUS vemiFilterRowBorderPipeline_16s_C3R(const int16_t* pSrc, int32_t srcStep, int16_t* const* ppDst,
                                                 ImageSize roiSize, const int16_t* pKernel, int32_t kernelSize,
                                                 int32_t xAnchor, BorderType borderType, const int16_t* pBorderValue,
                                                 int32_t divisor, uint8_t* pBuffer);
VEMCV_STATUS vemiFilterRowBorderPipeline_16u_C1R(const uint16_t* pSrc, int32_t srcStep, uint16_t* const* ppDst,
                                                 ImageSize roiSize, const uint16_t* pKernel, int32_t kernelSize,
                                                 int32_t xAnchor, BorderType borderType, uint16_t borderValue,
                                                 int32_t divisor, uint8_t* pBuffer);
VEMCV_STATUS vemiFilterRowBorderPipeline_16u_C3R(const uint16_t* pSrc, int32_t srcStep, uint16_t* const* ppDst,
                                                 ImageSize roiSize, const uint16_t* pKernel, int32_t kernelSize,
                                                 int32_t xAnchor, BorderType borderType, const uint16_t* pBorderValue,
                                                 int32_t divisor, uint8_t* pBuffer);
VEMCV_STATUS vemiFilterRowBorderPipeline_32f_C1R(const float* pSrc, int32_t srcStep, float* const* ppDst,
                                                 ImageSize roiSize, const float* pKernel, int32_t kernelSize,
                                                 int32_t xAnchor, BorderType borderType, float borderValue,
                                                 uint8_t* pBuffer);
VEMCV_STATUS vemiFilterRowBorderPipeline_32f_C3R(const float* pSrc, int32_t srcStep, float* const* ppDst,
                                                 ImageSize roiSize, const float* pKernel, int32_t kernelSize,
                                                 int32_t xAnchor, BorderType borderType, const float* pBorderValue,
                                                 uint8_t* pBuffer);
VEMCV_STATUS vemiFilterRowBorderPipeline_8u16s_C1R(const uint8_t* pSrc, int32_t srcStep, int16_t* const* ppDst,
                                                   ImageSize roiSize, const int16_t* pKernel, int32_t kernelSize,
                                                   int32_t xAnchor, BorderType borderType, uint8_t borderValue,
                                                   int32_t divisor, uint8_t* pBuffer);
VEMCV_STATUS vemiFilterRowBorderPipeline_8u16s_C3R(const uint8_t* pSrc, int32_t srcStep, int16_t* const* ppDst,
                                                   ImageSize roiSize, const int16_t* pKernel, int32_t kernelSize,
                                                   int32_t xAnchor, BorderType borderType, const uint8_t* pBorderValue,
                                                   int32_t divisor, uint8_t* pBuffer);
VEMCV_STATUS vemiFilterRowBorderPipeline_Low_16s_C1R(const int16_t* pSrc, int32_t srcStep, int16_t* const* ppDst,
                                                     ImageSize roiSize, const int16_t* pKernel, int32_t kernelSize,
                                                     int32_t xAnchor, BorderType borderType, int16_t borderValue,
                                                     int32_t divisor, uint8_t* pBuffer);
VEMCV_STATUS vemiFilterRowBorderPipeline_Low_16s_C3R(const int16_t* pSrc, int32_t srcStep, int16_t* const* ppDst,
                                                     ImageSize roiSize, const int16_t* pKernel, int32_t kernelSize,
                                                     int32_t xAnchor, BorderType borderType,
                                                     const int16_t* pBorderValue, int32_t divisor, uint8_t* pBuffer);

/* The second half. Row y of the result is the sum of ppSrc[y + j] * pKernel[j], so ppSrc holds height + kernelSize - 1
 * pointers to rows; those that stand for the border may repeat others. Sums are divided by the divisor and rounded;
 * Low_16s as above. */
VEMCV_STATUS vemiFilterColumnPipelineGetBufferSize_16s8s_C1R(ImageSize roiSize, int32_t kernelSize,
                                                             int32_t* pBufferSize);
VEMCV_STATUS vemiFilterColumnPipelineGetBufferSize_16s8s_C3R(ImageSize roiSize, int32_t kernelSize,
                                                             int32_t* pBufferSize);
VEMCV_STATUS vemiFilterColumnPipelineGetBufferSize_16s8u_C1R(ImageSize roiSize, int32_t kernelSize,
                                                             int32_t* pBufferSize);
VEMCV_STATUS vemiFilterColumnPipelineGetBufferSize_16s8u_C3R(ImageSize roiSize, int32_t kernelSize,
                                                             int32_t* pBufferSize);
VEMCV_STATUS vemiFilterColumnPipelineGetBufferSize_16s_C1R(ImageSize roiSize, int32_t kernelSize, int32_t* pBufferSize);
VEMCV_STATUS vemiFilterColumnPipelineGetBufferSize_16s_C3R(ImageSize roiSize, int32_t kernelSize, int32_t* pBufferSize);
VEMCV_STATUS vemiFilterColumnPipelineGetBufferSize_16u_C1R(ImageSize roiSize, int32_t kernelSize, int32_t* pBufferSize);
VEMCV_STATUS vemiFilterColumnPipelineGetBufferSize_16u_C3R(ImageSize roiSize, int32_t kernelSize, int32_t* pBufferSize);
VEMCV_STATUS vemiFilterColumnPipelineGetBufferSize_32f_C1R(ImageSize roiSize, int32_t kernelSize, int32_t* pBufferSize);
VEMCV_STATUS vemiFilterColumnPipelineGetBufferSize_32f_C3R(ImageSize roiSize, int32_t kernelSize, int32_t* pBufferSize);
VEMCV_STATUS vemiFilterColumnPipelineGetBufferSize_Low_16s_C1R(ImageSize roiSize, int32_t kernelSize,
                                                               int32_t* pBufferSize);
VEMCV_STATUS vemiFilterColumnPipelineGetBufferSize_Low_16s_C3R(ImageSize roiSize, int32_t kernelSize,
                                                               int32_t* pBufferSize);
VEMCV_STATUS vemiFilterColumnPipeline_16s8s_C1R(const int16_t* const* ppSrc, int8_t* pDst, int32_t dstStep,
                                                ImageSize dstRoiSize, const int16_t* pKernel, int32_t kernelSize,
                                                int32_t divisor, uint8_t* pBuffer);
VEMCV_STATUS vemiFilterColumnPipeline_16s8s_C3R(const int16_t* const* ppSrc, int8_t* pDst, int32_t dstStep,
                                                ImageSize dstRoiSize, const int16_t* pKernel, int32_t kernelSize,
                                                int32_t divisor, uint8_t* pBuffer);
VEMCV_STATUS vemiFilterColumnPipeline_16s8u_C1R(const int16_t* const* ppSrc, uint8_t* pDst, int32_t dstStep,
                                                ImageSize dstRoiSize, const int16_t* pKernel, int32_t kernelSize,
                                                int32_t divisor, uint8_t* pBuffer);
VEMCV_STATUS vemiFilterColumnPipeline_16s8u_C3R(const int16_t* const* ppSrc, uint8_t* pDst, int32_t dstStep,
                                                ImageSize dstRoiSize, const int16_t* pKernel, int32_t kernelSize,
                                                int32_t divisor, uint8_t* pBuffer);
VEMCV_STATUS vemiFilterColumnPipeline_16s_C1R(const int16_t* const* ppSrc, int16_t* pDst, int32_t dstStep,
                                              ImageSize dstRoiSize, const int16_t* pKernel, int32_t kernelSize,
                                              int32_t divisor, uint8_t* pBuffer);
VEMCV_STATUS vemiFilterColumnPipeline_16s_C3R(const int16_t* const* ppSrc, int16_t* pDst, int32_t dstStep,
                                              ImageSize dstRoiSize, const int16_t* pKernel, int32_t kernelSize,
                                              int32_t divisor, uint8_t* pBuffer);
VEMCV_STATUS vemiFilterColumnPipeline_16u_C1R(const uint16_t* const* ppSrc, uint16_t* pDst, int32_t dstStep,
                                              ImageSize dstRoiSize, const uint16_t* pKernel, int32_t kernelSize,
                                              int32_t divisor, uint8_t* pBuffer);
VEMCV_STATUS vemiFilterColumnPipeline_16u_C3R(const uint16_t* const* ppSrc, uint16_t* pDst, int32_t dstStep,
                                              ImageSize dstRoiSize, const uint16_t* pKernel, int32_t kernelSize,
                                              int32_t divisor, uint8_t* pBuffer);
VEMCV_STATUS vemiFilterColumnPipeline_32f_C1R(const float* const* ppSrc, float* pDst, int32_t dstStep,
                                              ImageSize dstRoiSize, const float* pKernel, int32_t kernelSize,
                                              uint8_t* pBuffer);
VEMCV_STATUS vemiFilterColumnPipeline_32f_C3R(const float* const* ppSrc, float* pDst, int32_t dstStep,
                                              ImageSize dstRoiSize, const float* pKernel, int32_t kernelSize,
                                              uint8_t* pBuffer);
VEMCV_STATUS vemiFilterColumnPipeline_Low_16s_C1R(const int16_t* const* ppSrc, int16_t* pDst, int32_t dstStep,
                                                  ImageSize dstRoiSize, const int16_t* pKernel, int32_t kernelSize,
                                                  int32_t divisor, uint8_t* pBuffer);
VEMCV_STATUS vemiFilterColumnPipeline_Low_16s_C3R(const int16_t* const* ppSrc, int16_t* pDst, int32_t dstStep,
                                                  ImageSize dstRoiSize, const int16_t* pKernel, int32_t kernelSize,
                                                  int32_t divisor, uint8_t* pBuffer);

/* ================ Corners, edges and lines ================ */

/* Eigenvalues of the covariance of each pixel's gradient. EigenValsVecs writes six floats a pixel: the larger value,
 * the smaller one, x and y of the larger one's unit vector, x and y of the smaller one's; all may be 0 where the
 * smaller value is below 0.001 or a thousandth of the larger (flat areas, straight edges; let 32f images go up to 255).
 * MinEigenVal writes the smaller value alone. apertureSize (of the derivatives) and avgWindow (of the mean) are 3 or 5,
 * apertureSize 3 with EigenKernelScharr. The derivatives are divided by 4, with apertureSize 5 by 16, with Scharr by
 * 5.11, and their products by 255. Sides in memory serve the derivatives alone: the mean goes by the border's kind, and
 * mirrors with BorderInMemory. Names without Border repeat the edge pixels. */
VEMCV_STATUS vemiEigenValsVecsGetBufferSize_32f_C1R(ImageSize roiSize, int32_t apertureSize, int32_t avgWindow,
                                                    int32_t* pBufferSize);
VEMCV_STATUS vemiEigenValsVecsGetBufferSize_8u32f_C1R(ImageSize roiSize, int32_t apertureSize, int32_t avgWindow,
                                                      int32_t* pBufferSize);
VEMCV_STATUS vemiEigenValsVecsBorder_32f_C1R(const float* pSrc, int32_t srcStep, float* pDst, int32_t dstStep,
                                             ImageSize roiSize, EigenKernelType kernType, int32_t apertureSize,
                                             int32_t avgWindow, BorderType borderType, float borderValue,
                                             uint8_t* pBuffer);
VEMCV_STATUS vemiEigenValsVecsBorder_8u32f_C1R(const uint8_t* pSrc, int32_t srcStep, float* pDst, int32_t dstStep,
                                               ImageSize roiSize, EigenKernelType kernType, int32_t apertureSize,
                                               int32_t avgWindow, BorderType borderType, uint8_t borderValue,
                                               uint8_t* pBuffer);
VEMCV_STATUS vemiEigenValsVecs_32f_C1R(const float* pSrc, int32_t srcStep, float* pDst, int32_t dstStep,
                                       ImageSize roiSize, EigenKernelType kernType, int32_t apertureSize,
                                       int32_t avgWindow, uint8_t* pBuffer);
VEMCV_STATUS vemiEigenValsVecs_8u32f_C1R(const uint8_t* pSrc, int32_t srcStep, float* pDst, int32_t dstStep,
                                         ImageSize roiSize, EigenKernelType kernType, int32_t apertureSize,
                                         int32_t avgWindow, uint8_t* pBuffer);
VEMCV_STATUS vemiMinEigenValGetBufferSize_32f_C1R(ImageSize roiSize, int32_t apertureSize, int32_t avgWindow,
                                                  int32_t* pBufferSize);
VEMCV_STATUS vemiMinEigenValGetBufferSize_8u32f_C1R(ImageSize roiSize, int32_t apertureSize, int32_t avgWindow,
                                                    int32_t* pBufferSize);
VEMCV_STATUS vemiMinEigenValBorder_32f_C1R(const float* pSrc, int32_t srcStep, float* pDst, int32_t dstStep,
                                           ImageSize roiSize, EigenKernelType kernType, int32_t apertureSize,
                                           int32_t avgWindow, BorderType borderType, float borderValue,
                                           uint8_t* pBuffer);
VEMCV_STATUS vemiMinEigenValBorder_8u32f_C1R(const uint8_t* pSrc, int32_t srcStep, float* pDst, int32_t dstStep,
                                             ImageSize roiSize, EigenKernelType kernType, int32_t apertureSize,
                                             int32_t avgWindow, BorderType borderType, uint8_t borderValue,
                                             uint8_t* pBuffer);
VEMCV_STATUS vemiMinEigenVal_32f_C1R(const float* pSrc, int32_t srcStep, float* pDst, int32_t dstStep,
                                     ImageSize roiSize, EigenKernelType kernType, int32_t apertureSize,
                                     int32_t avgWindow, uint8_t* pBuffer);
VEMCV_STATUS vemiMinEigenVal_8u32f_C1R(const uint8_t* pSrc, int32_t srcStep, float* pDst, int32_t dstStep,
                                       ImageSize roiSize, EigenKernelType kernType, int32_t apertureSize,
                                       int32_t avgWindow, uint8_t* pBuffer);

/* Harris corners: scale * (xx * yy - xy * xy - k * (xx + yy) * (xx + yy)) with the sums xx, xy and yy of dx * dx, dx *
 * dy and dy * dy in a square of avgWndSize pixels (an even one reaches one pixel further to the right and down). Beyond
 * the region the border type holds for the derivatives too: repeated, mirrored, or 0 with BorderConstant. k is usually
 * 0.04; 8u images and Sobel's 3x3 filter give results from -1 to 1 with the scale 1 / pow(avgWndSize * 1020.0, 4).
 * filterMask is MaskSize3x3 or, with DerivFilterSobel, MaskSize5x5. The size query takes DataType8u or DataType32f and
 * 1 channel. On sides in memory, avgWndSize / 2 + 1 pixels beyond the region are read, one more with MaskSize5x5. */
VEMCV_STATUS vemiHarrisCornerGetBufferSize(ImageSize roiSize, MaskSizeCode filterMask, int32_t avgWndSize,
                                           DataTypeCode dataType, int32_t numChannels, int32_t* pBufferSize);
VEMCV_STATUS vemiHarrisCorner_32f_C1R(const float* pSrc, int32_t srcStep, float* pDst, int32_t dstStep,
                                      ImageSize roiSize, DerivFilterType filterType, MaskSizeCode filterMask,
                                      int32_t avgWndSize, float k, float scale, BorderType borderType,
                                      float borderValue, uint8_t* pBuffer);
VEMCV_STATUS vemiHarrisCorner_8u32f_C1R(const uint8_t* pSrc, int32_t srcStep, float* pDst, int32_t dstStep,
                                        ImageSize roiSize, DerivFilterType filterType, MaskSizeCode filterMask,
                                        int32_t avgWndSize, float k, float scale, BorderType borderType,
                                        uint8_t borderValue, uint8_t* pBuffer);

/* Copies pFeature, but clears it where pSrc has only a straight edge: where (a + b) * (a + b) > threshold * a * b, a
 * and b being the eigenvalues of the gradient's covariance. The threshold (r + 1) * (r + 1) / r clears where one is
 * more than r times the other. Filter, mask, window and the pixels read beyond the region are as for HarrisCorner; the
 * size query takes DataType8u and 1 channel. No BorderMirror. */
VEMCV_STATUS vemiLineSuppressionGetBufferSize(ImageSize roiSize, MaskSizeCode filterMask, int32_t avgWndSize,
                                              DataTypeCode dataType, int32_t numChannels, int32_t* pBufferSize);
VEMCV_STATUS vemiLineSuppression_8u_C1R(const uint8_t* pSrc, int32_t srcStep, const uint8_t* pFeature,
                                        int32_t featureStep, uint8_t* pDst, int32_t dstStep, ImageSize roiSize,
                                        DerivFilterType filterType, MaskSizeCode filterMask, int32_t avgWndSize,
                                        float threshold, BorderType borderType, uint8_t borderValue, uint8_t* pBuffer);

/* Lists the pixels whose magnitude is above the threshold and that are extreme: positive ones where no neighbour is
 * higher, negative ones where none is lower. All pixels of a plateau count. `norm` is DistanceNormInf for eight
 * neighbours, DistanceNormL1 for four. borderWidth rows and columns along each side are left out: at least 1, at most
 * half of the image. The search goes row by row and ends when maxPeakCount peaks are found. */
VEMCV_STATUS vemiFindPeaks3x3GetBufferSize_32f_C1R(int32_t roiWidth, int32_t* pBufferSize);
VEMCV_STATUS vemiFindPeaks3x3GetBufferSize_32s_C1R(int32_t roiWidth, int32_t* pBufferSize);
VEMCV_STATUS vemiFindPeaks3x3_32f_C1R(const float* pSrc, int32_t srcStep, ImageSize roiSize, float threshold,
                                      ImagePoint* pPeak, int32_t maxPeakCount, int32_t* pPeakCount, DistanceNorm norm,
                                      int32_t borderWidth, uint8_t* pBuffer);
VEMCV_STATUS vemiFindPeaks3x3_32s_C1R(const int32_t* pSrc, int32_t srcStep, ImageSize roiSize, int32_t threshold,
                                      ImagePoint* pPeak, int32_t maxPeakCount, int32_t* pPeakCount, DistanceNorm norm,
                                      int32_t borderWidth, uint8_t* pBuffer);

/* Canny edges from derivatives (dx grows to the right, dy downwards): 255 on an edge, else 0. Edges are the ridges of
 * the gradient's magnitude above lowThreshold that are connected to one above highThreshold. Of two equal pixels across
 * an edge the left or upper one is on it, with a diagonal gradient neither. The functions without a norm take
 * GradientNormL1; the one for 32f also takes what equals lowThreshold. */
VEMCV_STATUS vemiCannyGetSize(ImageSize roi, int32_t* pBufferSize);
VEMCV_STATUS vemiCannyGetSize_L(ImageSize roi, int32_t* pBufferSize);
VEMCV_STATUS vemiCanny_16s8u_C1R(const int16_t* pSrcDx, int32_t srcDxStep, const int16_t* pSrcDy, int32_t srcDyStep,
                                 uint8_t* pDstEdges, int32_t dstEdgeStep, ImageSize roi, float lowThreshold,
                                 float highThreshold, uint8_t* pBuffer);
VEMCV_STATUS vemiCanny_16s8u_C1R_L(const int16_t* pSrcDx, int32_t srcDxStep, const int16_t* pSrcDy, int32_t srcDyStep,
                                   uint8_t* pDstEdges, int32_t dstEdgeStep, ImageSize roi, float lowThreshold,
                                   float highThreshold, GradientNorm norm, uint8_t* pBuffer);
VEMCV_STATUS vemiCanny_32f8u_C1R(const float* pSrcDx, int32_t srcDxStep, const float* pSrcDy, int32_t srcDyStep,
                                 uint8_t* pDstEdges, int32_t dstEdgeStep, ImageSize roi, float lowThreshold,
                                 float highThreshold, uint8_t* pBuffer);
VEMCV_STATUS vemiCanny_32f8u_C1R_L(const float* pSrcDx, int32_t srcDxStep, const float* pSrcDy, int32_t srcDyStep,
                                   uint8_t* pDstEdges, int32_t dstEdgeStep, ImageSize roi, float lowThreshold,
                                   float highThreshold, GradientNorm norm, uint8_t* pBuffer);

/* The same from the image itself. filterType is DerivFilterSobel or DerivFilterScharr, `mask` MaskSize3x3 or, for
 * Sobel, MaskSize5x5; the size query takes the same mask. Where two areas differ by d, the magnitude is 4 * d, with
 * Scharr 16 * d, with MaskSize5x5 48 * d: choose the thresholds accordingly. No BorderMirror; on sides in memory one
 * pixel beyond the region is read, with MaskSize5x5 two, but edges are followed and compared inside the region only. */
VEMCV_STATUS vemiCannyBorderGetSize(ImageSize roiSize, int32_t unused1, MaskSizeCode mask, int32_t unused2,
                                    int32_t* pBufferSize);
VEMCV_STATUS vemiCannyBorder_8u_C1R(const uint8_t* pSrc, int32_t srcStep, uint8_t* pDst, int32_t dstStep,
                                    ImageSize roiSize, DerivFilterType filterType, MaskSizeCode mask,
                                    BorderType borderType, uint8_t borderValue, float lowThresh, float highThresh,
                                    GradientNorm norm, uint8_t* pBuffer);

/* FAST corners: pixels for which N neighbours in a row, on the circle round them, are all brighter or all darker by
 * more than threshold. circleRadius is 1, 2, 3, 5, 7 or 9; its circle has 8, 12, 16, 28, 40 or 52 pixels, and N is more
 * than half of them (3 and 9 are usual). `option` is FastNOptionCorner, plus FastNOptionScore for a map of scores,
 * FastNOptionNms (with the score) to keep only corners that no neighbour outscores (equal ones all stay), and
 * FastNOptionOrientation to sort their directions into orientationBins (1 to 64, unused without it). srcSize is the
 * whole image, dataType DataType8u, nChannels 1. */
typedef struct FastNSpec FastNSpec;
VEMCV_STATUS vemiFastNGetSize(ImageSize srcSize, int32_t circleRadius, int32_t N, int32_t orientationBins,
                              FastNOptions option, DataTypeCode dataType, int32_t nChannels, int32_t* pSpecSize);
VEMCV_STATUS vemiFastNInit(ImageSize srcSize, int32_t circleRadius, int32_t N, int32_t orientationBins,
                           FastNOptions option, float threshold, DataTypeCode dataType, int32_t nChannels,
                           FastNSpec* pSpec);

/* pSrc is the first pixel of the whole image; srcRoiOffset and roiSize choose the region to search. The maps begin at
 * the first pixel of the part that lies inside the image. Pixels whose circle leaves the image are no corners. Scores
 * are 1 to 255, the least difference along the best arc of N pixels; pDstScore may be null without FastNOptionScore. */
VEMCV_STATUS vemiFastNGetBufferSize(const FastNSpec* pSpec, ImageSize roiSize, int32_t* pBufferSize);
VEMCV_STATUS vemiFastN_8u_C1R(const uint8_t* pSrc, int32_t srcStep, uint8_t* pDstCorner, int32_t dstCornerStep,
                              uint8_t* pDstScore, int32_t dstScoreStep, int32_t* pNumCorner, ImagePoint srcRoiOffset,
                              ImageSize roiSize, const FastNSpec* pSpec, uint8_t* pBuffer);

/* Lists the corners of these maps row by row. It writes at most maxLen; *pNumCorner tells how many there are. */
typedef struct {
    int32_t x, y;   /* from the maps' first pixel */
    int32_t darker; /* 1 when the surroundings are darker than the corner */
    int32_t bin;    /* of the orientation (towards the darker side), 0 to orientationBins, or -1 */
    float angle;    /* where the bin begins, in degrees from the right, counterclockwise, or -1 */
    float score;    /* or -1 */
} FastNCornerRecord;
VEMCV_STATUS vemiFastN2DToVec_8u(const uint8_t* pSrcCorner, int32_t srcCornerStep, const uint8_t* pSrcScore,
                                 int32_t srcScoreStep, FastNCornerRecord* pDst, ImageSize roiSize, int32_t maxLen,
                                 int32_t* pNumCorner, const FastNSpec* pSpec);

/* Lines through the nonzero pixels: x * cos(theta) + y * sin(theta) = rho, with rho in pixels, also negative, and theta
 * from 0 to pi. `delta` holds the steps of both: {1, 0.01745f} is a pixel and a degree. Lines with more than threshold
 * (at least 1) pixels, and more than the neighbours in rho and theta, are listed, the best maxLineCount of them, best
 * first; an upright line may come twice, with theta near 0 and near pi. rho may be off by delta.rho * (x + y) / 1024:
 * with a step of 1, row 2900 is found at 2897. The size query takes the same delta and maxLineCount. */
VEMCV_STATUS vemiHoughLineGetSize_8u_C1R(ImageSize roiSize, PolarPoint delta, int32_t maxLineCount, int32_t* pBufSize);
VEMCV_STATUS vemiHoughLine_8u32f_C1R(const uint8_t* pSrc, int32_t srcStep, ImageSize roiSize, PolarPoint delta,
                                     int32_t threshold, PolarPoint* pLine, int32_t maxLineCount, int32_t* pLineCount,
                                     uint8_t* pBuffer);

/* The same for the lines from dstRoi[0] (lowest rho and theta) to dstRoi[1] (highest), whose thetas it limits to 0 to
 * pi. Mind the other order of arguments. The buffer is that of HoughLineGetSize. With StatusInvertedRange *pLineCount
 * becomes 0. */
VEMCV_STATUS vemiHoughLine_Region_8u32f_C1R(const uint8_t* pSrc, int32_t srcStep, ImageSize roiSize, PolarPoint* pLine,
                                            PolarPoint* dstRoi, int32_t maxLineCount, int32_t* pLineCount,
                                            PolarPoint delta, int32_t threshold, uint8_t* pBuffer);

/* Segments of lines through the nonzero pixels. One is followed where a line has collected threshold pixels, across
 * gaps of up to lineGap pixels (take at least 2 for slanting lines), and listed if its ends are at least lineLength
 * apart in x or y. StatusOutputFull: there were more than maxLineCount. One delta serves the sizes and the
 * specification, which is good for images of all sizes.
 * Segments run at multiples of delta.theta, so long slanting lines come in pieces, and pieces shorter than lineLength
 * are lost. Take a small lineLength and join the pieces, or a smaller delta.theta (0.002 for example), which costs time
 * and memory. */
typedef struct HoughProbLineSpec HoughProbLineSpec;
VEMCV_STATUS vemiHoughProbLineGetSize_8u_C1R(ImageSize roiSize, PolarPoint delta, int32_t* pSpecSize,
                                             int32_t* pBufSize);
VEMCV_STATUS vemiHoughProbLineInit_8u32f_C1R(ImageSize roiSize, PolarPoint delta, AlgorithmHint hint,
                                             HoughProbLineSpec* pSpec);
VEMCV_STATUS vemiHoughProbLine_8u32f_C1R(const uint8_t* pSrc, int32_t srcStep, ImageSize roiSize, int32_t threshold,
                                         int32_t lineLength, int32_t lineGap, LineSegment* pLine, int32_t maxLineCount,
                                         int32_t* pLineCount, uint8_t* pBuffer, const HoughProbLineSpec* pSpec);

/* ================ Statistics ================ */

/* Mean and standard deviation (over n pixels, not n - 1). The outputs of Mean_StdDev may be null. Means of 32f carry 5
 * digits; those of Mean_StdDev 4, and only 2 in rows of a million pixels. A mask that selects nothing gives 0 and
 * StatusOk. */
VEMCV_STATUS vemiMean_16u_C1MR(const uint16_t* pSrc, int32_t srcStep, const uint8_t* pMask, int32_t maskStep,
                               ImageSize roiSize, double* pMean);
VEMCV_STATUS vemiMean_16u_C3CMR(const uint16_t* pSrc, int32_t srcStep, const uint8_t* pMask, int32_t maskStep,
                                ImageSize roiSize, ChannelOfInterest coi, double* pMean);
VEMCV_STATUS vemiMean_32f_C1MR(const float* pSrc, int32_t srcStep, const uint8_t* pMask, int32_t maskStep,
                               ImageSize roiSize, double* pMean);
VEMCV_STATUS vemiMean_32f_C3CMR(const float* pSrc, int32_t srcStep, const uint8_t* pMask, int32_t maskStep,
                                ImageSize roiSize, ChannelOfInterest coi, double* pMean);
VEMCV_STATUS vemiMean_8u_C1MR(const uint8_t* pSrc, int32_t srcStep, const uint8_t* pMask, int32_t maskStep,
                              ImageSize roiSize, double* pMean);
VEMCV_STATUS vemiMean_8u_C3CMR(const uint8_t* pSrc, int32_t srcStep, const uint8_t* pMask, int32_t maskStep,
                               ImageSize roiSize, ChannelOfInterest coi, double* pMean);
VEMCV_STATUS vemiMean_StdDev_16u_C1MR(const uint16_t* pSrc, int32_t srcStep, const uint8_t* pMask, int32_t maskStep,
                                      ImageSize roiSize, double* pMean, double* pStdDev);
VEMCV_STATUS vemiMean_StdDev_16u_C1R(const uint16_t* pSrc, int32_t srcStep, ImageSize roiSize, double* pMean,
                                     double* pStdDev);
VEMCV_STATUS vemiMean_StdDev_16u_C3CMR(const uint16_t* pSrc, int32_t srcStep, const uint8_t* pMask, int32_t maskStep,
                                       ImageSize roiSize, ChannelOfInterest coi, double* pMean, double* pStdDev);
VEMCV_STATUS vemiMean_StdDev_16u_C3CR(const uint16_t* pSrc, int32_t srcStep, ImageSize roiSize, ChannelOfInterest coi,
                                      double* pMean, double* pStdDev);
VEMCV_STATUS vemiMean_StdDev_32f_C1MR(const float* pSrc, int32_t srcStep, const uint8_t* pMask, int32_t maskStep,
                                      ImageSize roiSize, double* pMean, double* pStdDev);
VEMCV_STATUS vemiMean_StdDev_32f_C1R(const float* pSrc, int32_t srcStep, ImageSize roiSize, double* pMean,
                                     double* pStdDev);
VEMCV_STATUS vemiMean_StdDev_32f_C3CMR(const float* pSrc, int32_t srcStep, const uint8_t* pMask, int32_t maskStep,
                                       ImageSize roiSize, ChannelOfInterest coi, double* pMean, double* pStdDev);
VEMCV_STATUS vemiMean_StdDev_32f_C3CR(const float* pSrc, int32_t srcStep, ImageSize roiSize, ChannelOfInterest coi,
                                      double* pMean, double* pStdDev);
VEMCV_STATUS vemiMean_StdDev_8u_C1MR(const uint8_t* pSrc, int32_t srcStep, const uint8_t* pMask, int32_t maskStep,
                                     ImageSize roiSize, double* pMean, double* pStdDev);
VEMCV_STATUS vemiMean_StdDev_8u_C1R(const uint8_t* pSrc, int32_t srcStep, ImageSize roiSize, double* pMean,
                                    double* pStdDev);
VEMCV_STATUS vemiMean_StdDev_8u_C3CMR(const uint8_t* pSrc, int32_t srcStep, const uint8_t* pMask, int32_t maskStep,
                                      ImageSize roiSize, ChannelOfInterest coi, double* pMean, double* pStdDev);
VEMCV_STATUS vemiMean_StdDev_8u_C3CR(const uint8_t* pSrc, int32_t srcStep, ImageSize roiSize, ChannelOfInterest coi,
                                     double* pMean, double* pStdDev);

/* The least and the greatest value, as floats for every type, and the place of each: the first from the top, then from
 * the left, counted from the region's first pixel. Any output may be null, but without a mask a place is only sure to
 * be written along with its value. NaNs are skipped, but if the first selected pixel is one, both values are. A mask
 * that selects nothing gives zeros and StatusEmptyMask. */
VEMCV_STATUS vemiMinMaxIndx_16u_C1MR(const uint16_t* pSrc, int32_t srcStep, const uint8_t* pMask, int32_t maskStep,
                                     ImageSize roiSize, float* pMinVal, float* pMaxVal, ImagePoint* pMinIndex,
                                     ImagePoint* pMaxIndex);
VEMCV_STATUS vemiMinMaxIndx_16u_C1R(const uint16_t* pSrc, int32_t srcStep, ImageSize roiSize, float* pMinVal,
                                    float* pMaxVal, ImagePoint* pMinIndex, ImagePoint* pMaxIndex);
VEMCV_STATUS vemiMinMaxIndx_16u_C3CMR(const uint16_t* pSrc, int32_t srcStep, const uint8_t* pMask, int32_t maskStep,
                                      ImageSize roiSize, ChannelOfInterest coi, float* pMinVal, float* pMaxVal,
                                      ImagePoint* pMinIndex, ImagePoint* pMaxIndex);
VEMCV_STATUS vemiMinMaxIndx_16u_C3CR(const uint16_t* pSrc, int32_t srcStep, ImageSize roiSize, ChannelOfInterest coi,
                                     float* pMinVal, float* pMaxVal, ImagePoint* pMinIndex, ImagePoint* pMaxIndex);
VEMCV_STATUS vemiMinMaxIndx_32f_C1MR(const float* pSrc, int32_t srcStep, const uint8_t* pMask, int32_t maskStep,
                                     ImageSize roiSize, float* pMinVal, float* pMaxVal, ImagePoint* pMinIndex,
                                     ImagePoint* pMaxIndex);
VEMCV_STATUS vemiMinMaxIndx_32f_C1R(const float* pSrc, int32_t srcStep, ImageSize roiSize, float* pMinVal,
                                    float* pMaxVal, ImagePoint* pMinIndex, ImagePoint* pMaxIndex);
VEMCV_STATUS vemiMinMaxIndx_32f_C3CMR(const float* pSrc, int32_t srcStep, const uint8_t* pMask, int32_t maskStep,
                                      ImageSize roiSize, ChannelOfInterest coi, float* pMinVal, float* pMaxVal,
                                      ImagePoint* pMinIndex, ImagePoint* pMaxIndex);
VEMCV_STATUS vemiMinMaxIndx_32f_C3CR(const float* pSrc, int32_t srcStep, ImageSize roiSize, ChannelOfInterest coi,
                                     float* pMinVal, float* pMaxVal, ImagePoint* pMinIndex, ImagePoint* pMaxIndex);
VEMCV_STATUS vemiMinMaxIndx_8u_C1MR(const uint8_t* pSrc, int32_t srcStep, const uint8_t* pMask, int32_t maskStep,
                                    ImageSize roiSize, float* pMinVal, float* pMaxVal, ImagePoint* pMinIndex,
                                    ImagePoint* pMaxIndex);
VEMCV_STATUS vemiMinMaxIndx_8u_C1R(const uint8_t* pSrc, int32_t srcStep, ImageSize roiSize, float* pMinVal,
                                   float* pMaxVal, ImagePoint* pMinIndex, ImagePoint* pMaxIndex);
VEMCV_STATUS vemiMinMaxIndx_8u_C3CMR(const uint8_t* pSrc, int32_t srcStep, const uint8_t* pMask, int32_t maskStep,
                                     ImageSize roiSize, ChannelOfInterest coi, float* pMinVal, float* pMaxVal,
                                     ImagePoint* pMinIndex, ImagePoint* pMaxIndex);
VEMCV_STATUS vemiMinMaxIndx_8u_C3CR(const uint8_t* pSrc, int32_t srcStep, ImageSize roiSize, ChannelOfInterest coi,
                                    float* pMinVal, float* pMaxVal, ImagePoint* pMinIndex, ImagePoint* pMaxIndex);

/* Norms of the selected pixels: Inf is the largest magnitude, L1 the sum of magnitudes, L2 the root of the sum of
 * squares. Norm takes one image, NormDiff src1 - src2, NormRel divides the norm of src1 - src2 by that of src2; where
 * the latter is 0 it gives NaN or infinity and StatusZeroDenominator. */
VEMCV_STATUS vemiNorm_Inf_16u_C1MR(const uint16_t* pSrc, int32_t srcStep, const uint8_t* pMask, int32_t maskStep,
                                   ImageSize roiSize, double* pNorm);
VEMCV_STATUS vemiNorm_Inf_16u_C3CMR(const uint16_t* pSrc, int32_t srcStep, const uint8_t* pMask, int32_t maskStep,
                                    ImageSize roiSize, ChannelOfInterest coi, double* pNorm);
VEMCV_STATUS vemiNorm_Inf_32f_C1MR(const float* pSrc, int32_t srcStep, const uint8_t* pMask, int32_t maskStep,
                                   ImageSize roiSize, double* pNorm);
VEMCV_STATUS vemiNorm_Inf_32f_C3CMR(const float* pSrc, int32_t srcStep, const uint8_t* pMask, int32_t maskStep,
                                    ImageSize roiSize, ChannelOfInterest coi, double* pNorm);
VEMCV_STATUS vemiNorm_Inf_8u_C1MR(const uint8_t* pSrc, int32_t srcStep, const uint8_t* pMask, int32_t maskStep,
                                  ImageSize roiSize, double* pNorm);
VEMCV_STATUS vemiNorm_Inf_8u_C3CMR(const uint8_t* pSrc, int32_t srcStep, const uint8_t* pMask, int32_t maskStep,
                                   ImageSize roiSize, ChannelOfInterest coi, double* pNorm);
VEMCV_STATUS vemiNorm_L1_16u_C1MR(const uint16_t* pSrc, int32_t srcStep, const uint8_t* pMask, int32_t maskStep,
                                  ImageSize roiSize, double* pNorm);
VEMCV_STATUS vemiNorm_L1_16u_C3CMR(const uint16_t* pSrc, int32_t srcStep, const uint8_t* pMask, int32_t maskStep,
                                   ImageSize roiSize, ChannelOfInterest coi, double* pNorm);
VEMCV_STATUS vemiNorm_L1_32f_C1MR(const float* pSrc, int32_t srcStep, const uint8_t* pMask, int32_t maskStep,
                                  ImageSize roiSize, double* pNorm);
VEMCV_STATUS vemiNorm_L1_32f_C3CMR(const float* pSrc, int32_t srcStep, const uint8_t* pMask, int32_t maskStep,
                                   ImageSize roiSize, ChannelOfInterest coi, double* pNorm);
VEMCV_STATUS vemiNorm_L1_8u_C1MR(const uint8_t* pSrc, int32_t srcStep, const uint8_t* pMask, int32_t maskStep,
                                 ImageSize roiSize, double* pNorm);
VEMCV_STATUS vemiNorm_L1_8u_C3CMR(const uint8_t* pSrc, int32_t srcStep, const uint8_t* pMask, int32_t maskStep,
                                  ImageSize roiSize, ChannelOfInterest coi, double* pNorm);
VEMCV_STATUS vemiNorm_L2_16u_C1MR(const uint16_t* pSrc, int32_t srcStep, const uint8_t* pMask, int32_t maskStep,
                                  ImageSize roiSize, double* pNorm);
VEMCV_STATUS vemiNorm_L2_16u_C3CMR(const uint16_t* pSrc, int32_t srcStep, const uint8_t* pMask, int32_t maskStep,
                                   ImageSize roiSize, ChannelOfInterest coi, double* pNorm);
VEMCV_STATUS vemiNorm_L2_32f_C1MR(const float* pSrc, int32_t srcStep, const uint8_t* pMask, int32_t maskStep,
                                  ImageSize roiSize, double* pNorm);
VEMCV_STATUS vemiNorm_L2_32f_C3CMR(const float* pSrc, int32_t srcStep, const uint8_t* pMask, int32_t maskStep,
                                   ImageSize roiSize, ChannelOfInterest coi, double* pNorm);
VEMCV_STATUS vemiNorm_L2_8u_C1MR(const uint8_t* pSrc, int32_t srcStep, const uint8_t* pMask, int32_t maskStep,
                                 ImageSize roiSize, double* pNorm);
VEMCV_STATUS vemiNorm_L2_8u_C3CMR(const uint8_t* pSrc, int32_t srcStep, const uint8_t* pMask, int32_t maskStep,
                                  ImageSize roiSize, ChannelOfInterest coi, double* pNorm);
VEMCV_STATUS vemiNormDiff_Inf_16u_C1MR(const uint16_t* pSrc1, int32_t src1Step, const uint16_t* pSrc2, int32_t src2Step,
                                       const uint8_t* pMask, int32_t maskStep, ImageSize roiSize, double* pNorm);
VEMCV_STATUS vemiNormDiff_Inf_16u_C3CMR(const uint16_t* pSrc1, int32_t src1Step, const uint16_t* pSrc2,
                                        int32_t src2Step, const uint8_t* pMask, int32_t maskStep, ImageSize roiSize,
                                        ChannelOfInterest coi, double* pNorm);
VEMCV_STATUS vemiNormDiff_Inf_32f_C1MR(const float* pSrc1, int32_t src1Step, const float* pSrc2, int32_t src2Step,
                                       const uint8_t* pMask, int32_t maskStep, ImageSize roiSize, double* pNorm);
VEMCV_STATUS vemiNormDiff_Inf_32f_C3CMR(const float* pSrc1, int32_t src1Step, const float* pSrc2, int32_t src2Step,
                                        const uint8_t* pMask, int32_t maskStep, ImageSize roiSize,
                                        ChannelOfInterest coi, double* pNorm);
VEMCV_STATUS vemiNormDiff_Inf_8u_C1MR(const uint8_t* pSrc1, int32_t src1Step, const uint8_t* pSrc2, int32_t src2Step,
                                      const uint8_t* pMask, int32_t maskStep, ImageSize roiSize, double* pNorm);
VEMCV_STATUS vemiNormDiff_Inf_8u_C3CMR(const uint8_t* pSrc1, int32_t src1Step, const uint8_t* pSrc2, int32_t src2Step,
                                       const uint8_t* pMask, int32_t maskStep, ImageSize roiSize, ChannelOfInterest coi,
                                       double* pNorm);
VEMCV_STATUS vemiNormDiff_L1_16u_C1MR(const uint16_t* pSrc1, int32_t src1Step, const uint16_t* pSrc2, int32_t src2Step,
                                      const uint8_t* pMask, int32_t maskStep, ImageSize roiSize, double* pNorm);
VEMCV_STATUS vemiNormDiff_L1_16u_C3CMR(const uint16_t* pSrc1, int32_t src1Step, const uint16_t* pSrc2, int32_t src2Step,
                                       const uint8_t* pMask, int32_t maskStep, ImageSize roiSize, ChannelOfInterest coi,
                                       double* pNorm);
VEMCV_STATUS vemiNormDiff_L1_32f_C1MR(const float* pSrc1, int32_t src1Step, const float* pSrc2, int32_t src2Step,
                                      const uint8_t* pMask, int32_t maskStep, ImageSize roiSize, double* pNorm);
VEMCV_STATUS vemiNormDiff_L1_32f_C3CMR(const float* pSrc1, int32_t src1Step, const float* pSrc2, int32_t src2Step,
                                       const uint8_t* pMask, int32_t maskStep, ImageSize roiSize, ChannelOfInterest coi,
                                       double* pNorm);
VEMCV_STATUS vemiNormDiff_L1_8u_C1MR(const uint8_t* pSrc1, int32_t src1Step, const uint8_t* pSrc2, int32_t src2Step,
                                     const uint8_t* pMask, int32_t maskStep, ImageSize roiSize, double* pNorm);
VEMCV_STATUS vemiNormDiff_L1_8u_C3CMR(const uint8_t* pSrc1, int32_t src1Step, const uint8_t* pSrc2, int32_t src2Step,
                                      const uint8_t* pMask, int32_t maskStep, ImageSize roiSize, ChannelOfInterest coi,
                                      double* pNorm);
VEMCV_STATUS vemiNormDiff_L2_16u_C1MR(const uint16_t* pSrc1, int32_t src1Step, const uint16_t* pSrc2, int32_t src2Step,
                                      const uint8_t* pMask, int32_t maskStep, ImageSize roiSize, double* pNorm);
VEMCV_STATUS vemiNormDiff_L2_16u_C3CMR(const uint16_t* pSrc1, int32_t src1Step, const uint16_t* pSrc2, int32_t src2Step,
                                       const uint8_t* pMask, int32_t maskStep, ImageSize roiSize, ChannelOfInterest coi,
                                       double* pNorm);
VEMCV_STATUS vemiNormDiff_L2_32f_C1MR(const float* pSrc1, int32_t src1Step, const float* pSrc2, int32_t src2Step,
                                      const uint8_t* pMask, int32_t maskStep, ImageSize roiSize, double* pNorm);
VEMCV_STATUS vemiNormDiff_L2_32f_C3CMR(const float* pSrc1, int32_t src1Step, const float* pSrc2, int32_t src2Step,
                                       const uint8_t* pMask, int32_t maskStep, ImageSize roiSize, ChannelOfInterest coi,
                                       double* pNorm);
VEMCV_STATUS vemiNormDiff_L2_8u_C1MR(const uint8_t* pSrc1, int32_t src1Step, const uint8_t* pSrc2, int32_t src2Step,
                                     const uint8_t* pMask, int32_t maskStep, ImageSize roiSize, double* pNorm);
VEMCV_STATUS vemiNormDiff_L2_8u_C3CMR(const uint8_t* pSrc1, int32_t src1Step, const uint8_t* pSrc2, int32_t src2Step,
                                      const uint8_t* pMask, int32_t maskStep, ImageSize roiSize, ChannelOfInterest coi,
                                      double* pNorm);
VEMCV_STATUS vemiNormRel_Inf_16u_C1MR(const uint16_t* pSrc1, int32_t src1Step, const uint16_t* pSrc2, int32_t src2Step,
                                      const uint8_t* pMask, int32_t maskStep, ImageSize roiSize, double* pNorm);
VEMCV_STATUS vemiNormRel_Inf_16u_C3CMR(const uint16_t* pSrc1, int32_t src1Step, const uint16_t* pSrc2, int32_t src2Step,
                                       const uint8_t* pMask, int32_t maskStep, ImageSize roiSize, ChannelOfInterest coi,
                                       double* pNorm);
VEMCV_STATUS vemiNormRel_Inf_32f_C1MR(const float* pSrc1, int32_t src1Step, const float* pSrc2, int32_t src2Step,
                                      const uint8_t* pMask, int32_t maskStep, ImageSize roiSize, double* pNorm);
VEMCV_STATUS vemiNormRel_Inf_32f_C3CMR(const float* pSrc1, int32_t src1Step, const float* pSrc2, int32_t src2Step,
                                       const uint8_t* pMask, int32_t maskStep, ImageSize roiSize, ChannelOfInterest coi,
                                       double* pNorm);
VEMCV_STATUS vemiNormRel_Inf_8u_C1MR(const uint8_t* pSrc1, int32_t src1Step, const uint8_t* pSrc2, int32_t src2Step,
                                     const uint8_t* pMask, int32_t maskStep, ImageSize roiSize, double* pNorm);
VEMCV_STATUS vemiNormRel_Inf_8u_C3CMR(const uint8_t* pSrc1, int32_t src1Step, const uint8_t* pSrc2, int32_t src2Step,
                                      const uint8_t* pMask, int32_t maskStep, ImageSize roiSize, ChannelOfInterest coi,
                                      double* pNorm);
VEMCV_STATUS vemiNormRel_L1_16u_C1MR(const uint16_t* pSrc1, int32_t src1Step, const uint16_t* pSrc2, int32_t src2Step,
                                     const uint8_t* pMask, int32_t maskStep, ImageSize roiSize, double* pNorm);
VEMCV_STATUS vemiNormRel_L1_16u_C3CMR(const uint16_t* pSrc1, int32_t src1Step, const uint16_t* pSrc2, int32_t src2Step,
                                      const uint8_t* pMask, int32_t maskStep, ImageSize roiSize, ChannelOfInterest coi,
                                      double* pNorm);
VEMCV_STATUS vemiNormRel_L1_32f_C1MR(const float* pSrc1, int32_t src1Step, const float* pSrc2, int32_t src2Step,
                                     const uint8_t* pMask, int32_t maskStep, ImageSize roiSize, double* pNorm);
VEMCV_STATUS vemiNormRel_L1_32f_C3CMR(const float* pSrc1, int32_t src1Step, const float* pSrc2, int32_t src2Step,
                                      const uint8_t* pMask, int32_t maskStep, ImageSize roiSize, ChannelOfInterest coi,
                                      double* pNorm);
VEMCV_STATUS vemiNormRel_L1_8u_C1MR(const uint8_t* pSrc1, int32_t src1Step, const uint8_t* pSrc2, int32_t src2Step,
                                    const uint8_t* pMask, int32_t maskStep, ImageSize roiSize, double* pNorm);
VEMCV_STATUS vemiNormRel_L1_8u_C3CMR(const uint8_t* pSrc1, int32_t src1Step, const uint8_t* pSrc2, int32_t src2Step,
                                     const uint8_t* pMask, int32_t maskStep, ImageSize roiSize, ChannelOfInterest coi,
                                     double* pNorm);
VEMCV_STATUS vemiNormRel_L2_16u_C1MR(const uint16_t* pSrc1, int32_t src1Step, const uint16_t* pSrc2, int32_t src2Step,
                                     const uint8_t* pMask, int32_t maskStep, ImageSize roiSize, double* pNorm);
VEMCV_STATUS vemiNormRel_L2_16u_C3CMR(const uint16_t* pSrc1, int32_t src1Step, const uint16_t* pSrc2, int32_t src2Step,
                                      const uint8_t* pMask, int32_t maskStep, ImageSize roiSize, ChannelOfInterest coi,
                                      double* pNorm);
VEMCV_STATUS vemiNormRel_L2_32f_C1MR(const float* pSrc1, int32_t src1Step, const float* pSrc2, int32_t src2Step,
                                     const uint8_t* pMask, int32_t maskStep, ImageSize roiSize, double* pNorm);
VEMCV_STATUS vemiNormRel_L2_32f_C3CMR(const float* pSrc1, int32_t src1Step, const float* pSrc2, int32_t src2Step,
                                      const uint8_t* pMask, int32_t maskStep, ImageSize roiSize, ChannelOfInterest coi,
                                      double* pNorm);
VEMCV_STATUS vemiNormRel_L2_8u_C1MR(const uint8_t* pSrc1, int32_t src1Step, const uint8_t* pSrc2, int32_t src2Step,
                                    const uint8_t* pMask, int32_t maskStep, ImageSize roiSize, double* pNorm);
VEMCV_STATUS vemiNormRel_L2_8u_C3CMR(const uint8_t* pSrc1, int32_t src1Step, const uint8_t* pSrc2, int32_t src2Step,
                                     const uint8_t* pMask, int32_t maskStep, ImageSize roiSize, ChannelOfInterest coi,
                                     double* pNorm);

/* Integral images. For a source of w x h pixels (roiSize) pDst and pSqr have (w + 1) x (h + 1) entries. Entry [y][x] is
 * `val` (usually 0) plus the sum of all pixels above row y and left of column x; pSqr the same of their squares. So the
 * W x H pixels from (x, y) on sum to I[y + H][x + W] - I[y][x + W] - I[y + H][x] + I[y][x]. 32s entries may wrap
 * around; the sum of a rectangle is right all the same where it fits 32 bits. 32f entries are exact up to 2^24. */
VEMCV_STATUS vemiIntegral_32f_C1R(const float* pSrc, int32_t srcStep, float* pDst, int32_t dstStep, ImageSize roiSize);
VEMCV_STATUS vemiIntegral_8u32f_C1R(const uint8_t* pSrc, int32_t srcStep, float* pDst, int32_t dstStep,
                                    ImageSize roiSize, float val);
VEMCV_STATUS vemiIntegral_8u32s_C1R(const uint8_t* pSrc, int32_t srcStep, int32_t* pDst, int32_t dstStep,
                                    ImageSize roiSize, int32_t val);
VEMCV_STATUS vemiSqrIntegral_8u32f64f_C1R(const uint8_t* pSrc, int32_t srcStep, float* pDst, int32_t dstStep,
                                          double* pSqr, int32_t sqrStep, ImageSize roiSize, float val, double valSqr);
VEMCV_STATUS vemiSqrIntegral_8u32s64f_C1R(const uint8_t* pSrc, int32_t srcStep, int32_t* pDst, int32_t dstStep,
                                          double* pSqr, int32_t sqrStep, ImageSize roiSize, int32_t val, double valSqr);
VEMCV_STATUS vemiSqrIntegral_8u32s_C1R(const uint8_t* pSrc, int32_t srcStep, int32_t* pDst, int32_t dstStep,
                                       int32_t* pSqr, int32_t sqrStep, ImageSize roiSize, int32_t val, int32_t valSqr);

/* The same for rectangles turned by 45 degrees; pDst and pSqr have (w + 2) x (h + 2) entries. From the pixels x - 1 and
 * x of row y, m steps down to the right and n steps down to the left span 2 * m * n pixels, whose sum is
 *     T[y][x] - T[y + m][x + m] + T[y + m + n][x + m - n] - T[y + n][x - n].
 * They lie inside where x >= n, x + m <= w and y + m + n <= h + 1. */
VEMCV_STATUS vemiTiltedIntegral_8u32f_C1R(const uint8_t* pSrc, int32_t srcStep, float* pDst, int32_t dstStep,
                                          ImageSize roiSize, float val);
VEMCV_STATUS vemiTiltedIntegral_8u32s_C1R(const uint8_t* pSrc, int32_t srcStep, int32_t* pDst, int32_t dstStep,
                                          ImageSize roiSize, int32_t val);
VEMCV_STATUS vemiTiltedSqrIntegral_8u32f64f_C1R(const uint8_t* pSrc, int32_t srcStep, float* pDst, int32_t dstStep,
                                                double* pSqr, int32_t sqrStep, ImageSize roiSize, float val,
                                                double valSqr);
VEMCV_STATUS vemiTiltedSqrIntegral_8u32s64f_C1R(const uint8_t* pSrc, int32_t srcStep, int32_t* pDst, int32_t dstStep,
                                                double* pSqr, int32_t sqrStep, ImageSize roiSize, int32_t val,
                                                double valSqr);
VEMCV_STATUS vemiTiltedSqrIntegral_8u32s_C1R(const uint8_t* pSrc, int32_t srcStep, int32_t* pDst, int32_t dstStep,
                                             int32_t* pSqr, int32_t sqrStep, ImageSize roiSize, int32_t val,
                                             int32_t valSqr);

/* The standard deviation in a window at each pixel, from both tables of SqrIntegral: 32f takes those of 8u32f64f,
 * 32s32f of 8u32s64f, 32s of 8u32s. The window of pixel (i, j) begins at (i + rect.x, j + rect.y), so for a picture of
 * w x h pixels roiSize is at most (w - rect.x - rect.width + 1) x (h - rect.y - rect.height + 1). 32f is exact in
 * pictures up to some 256 x 256 pixels, 32s32f up to 16 x 16. In larger ones small deviations drown: a true 0.5 may
 * read 15 in one 400 wide, 54 in one 1600 wide. Take 32s there (scaleFactor -8 gives 256ths): it is right even where
 * its tables have wrapped around, in windows of up to 33000 pixels. */
VEMCV_STATUS vemiRectStdDev_32f_C1R(const float* pSrc, int32_t srcStep, const double* pSqr, int32_t sqrStep,
                                    float* pDst, int32_t dstStep, ImageSize roiSize, ImageRect rect);
VEMCV_STATUS vemiRectStdDev_32s32f_C1R(const int32_t* pSrc, int32_t srcStep, const double* pSqr, int32_t sqrStep,
                                       float* pDst, int32_t dstStep, ImageSize roiSize, ImageRect rect);
VEMCV_STATUS vemiRectStdDev_32s_C1RSfs(const int32_t* pSrc, int32_t srcStep, const int32_t* pSqr, int32_t sqrStep,
                                       int32_t* pDst, int32_t dstStep, ImageSize roiSize, ImageRect rect,
                                       int32_t scaleFactor);

/* The same from the tables of TiltedSqrIntegral. The window begins at entry x = i + rect.x - rect.y, y = j + rect.x +
 * rect.y of the tilted table, with m = rect.width and n = rect.height as above; so rect.x is at least rect.y +
 * rect.height. For a picture of w x h pixels roiSize is at most (w + 1 - rect.x + rect.y - rect.width) x (h + 2 -
 * rect.x - rect.y - rect.width - rect.height). Give the rows of both tables room for w + 2 * rect.y + rect.height + 1
 * entries, though only w + 2 are used. 32s32f keeps small deviations here. */
VEMCV_STATUS vemiTiltedRectStdDev_32f_C1R(const float* pSrc, int32_t srcStep, const double* pSqr, int32_t sqrStep,
                                          float* pDst, int32_t dstStep, ImageSize roiSize, ImageRect rect);
VEMCV_STATUS vemiTiltedRectStdDev_32s32f_C1R(const int32_t* pSrc, int32_t srcStep, const double* pSqr, int32_t sqrStep,
                                             float* pDst, int32_t dstStep, ImageSize roiSize, ImageRect rect);
VEMCV_STATUS vemiTiltedRectStdDev_32s_C1RSfs(const int32_t* pSrc, int32_t srcStep, const int32_t* pSqr, int32_t sqrStep,
                                             int32_t* pDst, int32_t dstStep, ImageSize roiSize, ImageRect rect,
                                             int32_t scaleFactor);

typedef struct HaarClassifierState_32f HaarClassifierState_32f;
typedef struct HaarClassifierState_32s HaarClassifierState_32s;

/* One stage of a cascade of Haar features. `length` features have pNum[i] rectangles each; pFeature lists the
 * rectangles of all features one after another, counted from the window's first pixel, pWeight their weights. A feature
 * is worth pVal1[i] where the weighted sum of its pixels is below pThreshold[i] times the window's norm, else pVal2[i].
 * HaarClassifierGetSize takes DataType32f or DataType32s and any roiSize from 1 x 1 on, and gives the bytes of a state;
 * GetHaarClassifierSize gives the width and height of the window that its features cover. */
VEMCV_STATUS vemiHaarClassifierGetSize(DataTypeCode dataType, ImageSize roiSize, const int32_t* pNum, int32_t length,
                                       int32_t* pSize);
VEMCV_STATUS vemiHaarClassifierInit_32f(HaarClassifierState_32f* pState, const ImageRect* pFeature,
                                        const float* pWeight, const float* pThreshold, const float* pVal1,
                                        const float* pVal2, const int32_t* pNum, int32_t length);
VEMCV_STATUS vemiHaarClassifierInit_32s(HaarClassifierState_32s* pState, const ImageRect* pFeature,
                                        const int32_t* pWeight, const int32_t* pThreshold, const int32_t* pVal1,
                                        const int32_t* pVal2, const int32_t* pNum, int32_t length);
VEMCV_STATUS vemiGetHaarClassifierSize_32f(const HaarClassifierState_32f* pState, ImageSize* pSize);
VEMCV_STATUS vemiGetHaarClassifierSize_32s(const HaarClassifierState_32s* pState, ImageSize* pSize);

/* The same with features turned by 45 degrees: a rectangle runs from its top, the pixels x and x + 1 of row y + 1,
 * `width` steps down to the right and `height` steps down to the left, with height <= x + 1. Such features reach one
 * column beyond the size that GetHaarClassifierSize gives. */
VEMCV_STATUS vemiTiltedHaarClassifierInit_32f(HaarClassifierState_32f* pState, const ImageRect* pFeature,
                                              const float* pWeight, const float* pThreshold, const float* pVal1,
                                              const float* pVal2, const int32_t* pNum, int32_t length);
VEMCV_STATUS vemiTiltedHaarClassifierInit_32s(HaarClassifierState_32s* pState, const ImageRect* pFeature,
                                              const int32_t* pWeight, const int32_t* pThreshold, const int32_t* pVal1,
                                              const int32_t* pVal2, const int32_t* pNum, int32_t length);

/* Turns the features whose byte in pMask (one a feature, in the order of Init) is nonzero, once in a state's life:
 * about their top left corner, or with flag 0 so that their bottom left corner becomes the lowest. With flag 0 the
 * sides change places: (x, y, width, height) becomes (x + width - height, y - width, height, width). 32s takes the
 * width for both sides. */
VEMCV_STATUS vemiTiltHaarFeatures_32f(const uint8_t* pMask, int32_t flag, HaarClassifierState_32f* pState);
VEMCV_STATUS vemiTiltHaarFeatures_32s(const uint8_t* pMask, int32_t flag, HaarClassifierState_32s* pState);

/* Tells which of roiSize windows pass a stage: those whose features are worth `threshold` or more in all. Window (x, y)
 * begins at pixel (x, y) of the picture whose integral image is pSrc; where one would reach beyond the picture, make
 * roiSize smaller or its byte in pMask 0. pNorm holds a value a window, usually its standard deviation. pMask (a byte a
 * window) is input and output: zero bytes are skipped, windows that fail become 0. *pPositive is how many windows are
 * left; set it to any number but 0 before the first stage, and leave both as they are for the next. Sfs takes scale
 * factors up to 0 and multiplies the weighted sums. */
VEMCV_STATUS vemiApplyHaarClassifier_32f_C1R(const float* pSrc, int32_t srcStep, const float* pNorm, int32_t normStep,
                                             uint8_t* pMask, int32_t maskStep, ImageSize roiSize, int32_t* pPositive,
                                             float threshold, HaarClassifierState_32f* pState);
VEMCV_STATUS vemiApplyHaarClassifier_32s32f_C1R(const int32_t* pSrc, int32_t srcStep, const float* pNorm,
                                                int32_t normStep, uint8_t* pMask, int32_t maskStep, ImageSize roiSize,
                                                int32_t* pPositive, float threshold, HaarClassifierState_32f* pState);
VEMCV_STATUS vemiApplyHaarClassifier_32s_C1RSfs(const int32_t* pSrc, int32_t srcStep, const int32_t* pNorm,
                                                int32_t normStep, uint8_t* pMask, int32_t maskStep, ImageSize roiSize,
                                                int32_t* pPositive, int32_t threshold, HaarClassifierState_32s* pState,
                                                int32_t scaleFactor);

/* Mixed classifiers also take the tilted integral image, for their tilted features; the functions above are for upright
 * ones only. */
VEMCV_STATUS vemiApplyMixedHaarClassifier_32f_C1R(const float* pSrc, int32_t srcStep, const float* pTilt,
                                                  int32_t tiltStep, const float* pNorm, int32_t normStep,
                                                  uint8_t* pMask, int32_t maskStep, ImageSize roiSize,
                                                  int32_t* pPositive, float threshold,
                                                  const HaarClassifierState_32f* pState);
VEMCV_STATUS vemiApplyMixedHaarClassifier_32s32f_C1R(const int32_t* pSrc, int32_t srcStep, const int32_t* pTilt,
                                                     int32_t tiltStep, const float* pNorm, int32_t normStep,
                                                     uint8_t* pMask, int32_t maskStep, ImageSize roiSize,
                                                     int32_t* pPositive, float threshold,
                                                     const HaarClassifierState_32f* pState);
VEMCV_STATUS vemiApplyMixedHaarClassifier_32s_C1RSfs(const int32_t* pSrc, int32_t srcStep, const int32_t* pTilt,
                                                     int32_t tiltStep, const int32_t* pNorm, int32_t normStep,
                                                     uint8_t* pMask, int32_t maskStep, ImageSize roiSize,
                                                     int32_t* pPositive, int32_t threshold,
                                                     const HaarClassifierState_32s* pState, int32_t scaleFactor);

/* ================ Pyramids ================ */

/* A description of an image pyramid, for vemiOpticalFlowPyrLK. Level 0 is the full image, each next level is smaller by
 * `rate`. Init fills the sizes and scales; then set layerImages[i] and layerSteps[i] to your own image of each level,
 * made with vemiPyramidLayerDown for example. */
typedef struct {
    uint8_t** layerImages; /* first pixel of each level; null after Init */
    ImageSize* layerSizes; /* [0] is srcRoi */
    double* layerScales;   /* relative to level 0: 1, 1 / rate, ... */
    int32_t* layerSteps;   /* 0 after Init */
    void* layerState;      /* not used */
    int32_t topLevel;      /* the last level: maxLevel, or less where 1 x 1 is reached before */
} Pyramid;

/* Sizes of neighbouring levels. All pyramid functions take rates above 1, up to 10; 2 halves. Down: the one size of the
 * next smaller level, (width + 1) / 2 x (height + 1) / 2 at rate 2. Up: the smallest and the largest size that the next
 * larger level may have, 2 * width - 1 and 2 * width at rate 2. */
VEMCV_STATUS vemiGetPyramidDownROI(ImageSize srcRoi, ImageSize* pDstRoi, float rate);
VEMCV_STATUS vemiGetPyramidDownROI_L(ImageSize srcRoi, ImageSize* pDstRoi, float rate);
VEMCV_STATUS vemiGetPyramidUpROI(ImageSize srcRoi, ImageSize* pDstRoiMin, ImageSize* pDstRoiMax, float rate);
VEMCV_STATUS vemiGetPyramidUpROI_L(ImageSize srcRoi, ImageSize* pDstRoiMin, ImageSize* pDstRoiMax, float rate);

/* maxLevel, at least 1, is the last level wanted. pLevelBuffer is needed during Init only; pPyramidBuffer holds the
 * Pyramid and its arrays: keep it, and don't move it. */
VEMCV_STATUS vemiPyramidGetSize(int32_t* pPyramidSize, int32_t* pLevelBufferSize, int32_t maxLevel, ImageSize srcRoi,
                                float rate);
VEMCV_STATUS vemiPyramidGetSize_L(int32_t* pPyramidSize, int32_t* pLevelBufferSize, int32_t maxLevel, ImageSize srcRoi,
                                  float rate);
VEMCV_STATUS vemiPyramidInit(Pyramid** ppPyramid, int32_t maxLevel, ImageSize srcRoi, float rate,
                             uint8_t* pPyramidBuffer, uint8_t* pLevelBuffer);
VEMCV_STATUS vemiPyramidInit_L(Pyramid** ppPyramid, int32_t maxLevel, ImageSize srcRoi, float rate,
                               uint8_t* pPyramidBuffer, uint8_t* pLevelBuffer);

typedef struct PyramidLayerDownState PyramidLayerDownState;
typedef struct PyramidLayerUpState PyramidLayerUpState;

/* Makes the next smaller level of an image: pixel x is the smoothed source at x * rate, interpolated linearly; borders
 * are mirrored. 8u results may be 1 off the nearest. Init takes PyramidModeSmooth and a symmetric kernel with an odd
 * number of taps, at least 3, int16_t for 8u and 16u, float for 32f. It is normalised, so any scale will do (1 4 6 4 1
 * for example; 16u images darken a little unless the sum is a power of two). Integer kernels with a tap beyond 4 times
 * their sum (16u: 8 times) are refused. pLevelBuffer is needed during Init only. dstRoi must be what
 * vemiGetPyramidDownROI gives. Works in place. */
VEMCV_STATUS vemiPyramidLayerDownGetSize_16u_C1R(ImageSize srcRoi, float rate, int32_t kernelSize, int32_t* pStateSize,
                                                 int32_t* pLevelBufferSize);
VEMCV_STATUS vemiPyramidLayerDownGetSize_16u_C3R(ImageSize srcRoi, float rate, int32_t kernelSize, int32_t* pStateSize,
                                                 int32_t* pLevelBufferSize);
VEMCV_STATUS vemiPyramidLayerDownGetSize_32f_C1R(ImageSize srcRoi, float rate, int32_t kernelSize, int32_t* pStateSize,
                                                 int32_t* pLevelBufferSize);
VEMCV_STATUS vemiPyramidLayerDownGetSize_32f_C1R_L(ImageSize srcRoi, float rate, int32_t kernelSize,
                                                   int32_t* pStateSize, int32_t* pLevelBufferSize);
VEMCV_STATUS vemiPyramidLayerDownGetSize_32f_C3R(ImageSize srcRoi, float rate, int32_t kernelSize, int32_t* pStateSize,
                                                 int32_t* pLevelBufferSize);
VEMCV_STATUS vemiPyramidLayerDownGetSize_8u_C1R(ImageSize srcRoi, float rate, int32_t kernelSize, int32_t* pStateSize,
                                                int32_t* pLevelBufferSize);
VEMCV_STATUS vemiPyramidLayerDownGetSize_8u_C3R(ImageSize srcRoi, float rate, int32_t kernelSize, int32_t* pStateSize,
                                                int32_t* pLevelBufferSize);
VEMCV_STATUS vemiPyramidLayerDownInit_16u_C1R(PyramidLayerDownState** ppState, ImageSize srcRoi, float rate,
                                              const int16_t* pKernel, int32_t kernelSize, PyramidMode mode,
                                              uint8_t* pStateBuffer, uint8_t* pLevelBuffer);
VEMCV_STATUS vemiPyramidLayerDownInit_16u_C3R(PyramidLayerDownState** ppState, ImageSize srcRoi, float rate,
                                              const int16_t* pKernel, int32_t kernelSize, PyramidMode mode,
                                              uint8_t* pStateBuffer, uint8_t* pLevelBuffer);
VEMCV_STATUS vemiPyramidLayerDownInit_32f_C1R(PyramidLayerDownState** ppState, ImageSize srcRoi, float rate,
                                              const float* pKernel, int32_t kernelSize, PyramidMode mode,
                                              uint8_t* pStateBuffer, uint8_t* pLevelBuffer);
VEMCV_STATUS vemiPyramidLayerDownInit_32f_C1R_L(PyramidLayerDownState** ppState, ImageSize srcRoi, float rate,
                                                const float* pKernel, int32_t kernelSize, PyramidMode mode,
                                                uint8_t* pStateBuffer, uint8_t* pLevelBuffer);
VEMCV_STATUS vemiPyramidLayerDownInit_32f_C3R(PyramidLayerDownState** ppState, ImageSize srcRoi, float rate,
                                              const float* pKernel, int32_t kernelSize, PyramidMode mode,
                                              uint8_t* pStateBuffer, uint8_t* pLevelBuffer);
VEMCV_STATUS vemiPyramidLayerDownInit_8u_C1R(PyramidLayerDownState** ppState, ImageSize srcRoi, float rate,
                                             const int16_t* pKernel, int32_t kernelSize, PyramidMode mode,
                                             uint8_t* pStateBuffer, uint8_t* pLevelBuffer);
VEMCV_STATUS vemiPyramidLayerDownInit_8u_C3R(PyramidLayerDownState** ppState, ImageSize srcRoi, float rate,
                                             const int16_t* pKernel, int32_t kernelSize, PyramidMode mode,
                                             uint8_t* pStateBuffer, uint8_t* pLevelBuffer);
VEMCV_STATUS vemiPyramidLayerDown_16u_C1R(const uint16_t* pSrc, int32_t srcStep, ImageSize srcRoi, uint16_t* pDst,
                                          int32_t dstStep, ImageSize dstRoi, PyramidLayerDownState* pState);
VEMCV_STATUS vemiPyramidLayerDown_16u_C3R(const uint16_t* pSrc, int32_t srcStep, ImageSize srcRoi, uint16_t* pDst,
                                          int32_t dstStep, ImageSize dstRoi, PyramidLayerDownState* pState);
VEMCV_STATUS vemiPyramidLayerDown_32f_C1R(const float* pSrc, int32_t srcStep, ImageSize srcRoi, float* pDst,
                                          int32_t dstStep, ImageSize dstRoi, PyramidLayerDownState* pState);
VEMCV_STATUS vemiPyramidLayerDown_32f_C1R_L(const float* pSrc, int32_t srcStep, ImageSize srcRoi, float* pDst,
                                            int32_t dstStep, ImageSize dstRoi, PyramidLayerDownState* pState);
VEMCV_STATUS vemiPyramidLayerDown_32f_C3R(const float* pSrc, int32_t srcStep, ImageSize srcRoi, float* pDst,
                                          int32_t dstStep, ImageSize dstRoi, PyramidLayerDownState* pState);
VEMCV_STATUS vemiPyramidLayerDown_8u_C1R(const uint8_t* pSrc, int32_t srcStep, ImageSize srcRoi, uint8_t* pDst,
                                         int32_t dstStep, ImageSize dstRoi, PyramidLayerDownState* pState);
VEMCV_STATUS vemiPyramidLayerDown_8u_C3R(const uint8_t* pSrc, int32_t srcStep, ImageSize srcRoi, uint8_t* pDst,
                                         int32_t dstStep, ImageSize dstRoi, PyramidLayerDownState* pState);

/* The next larger level, with a state of the same kind; srcRoi is the smaller image. dstRoi must lie between the two
 * sizes that vemiGetPyramidUpROI gives. Take at least rate + 2 taps: pixels that none reaches become 0. 8u results may
 * be 1 off the nearest, those of 16u are rounded down, and a few off unless the sum of the taps is a power of two.
 * Integer taps beyond 4 times their sum are not refused but cut to that. Borders are mirrored, but 8u_C1R with exactly
 * 1 4 6 4 1 at rate 2 repeats the last pixel. */
VEMCV_STATUS vemiPyramidLayerUpGetSize_16u_C1R(ImageSize srcRoi, float rate, int32_t kernelSize, int32_t* pStateSize);
VEMCV_STATUS vemiPyramidLayerUpGetSize_16u_C3R(ImageSize srcRoi, float rate, int32_t kernelSize, int32_t* pStateSize);
VEMCV_STATUS vemiPyramidLayerUpGetSize_32f_C1R(ImageSize srcRoi, float rate, int32_t kernelSize, int32_t* pStateSize);
VEMCV_STATUS vemiPyramidLayerUpGetSize_32f_C1R_L(ImageSize srcRoi, float rate, int32_t kernelSize, int32_t* pStateSize);
VEMCV_STATUS vemiPyramidLayerUpGetSize_32f_C3R(ImageSize srcRoi, float rate, int32_t kernelSize, int32_t* pStateSize);
VEMCV_STATUS vemiPyramidLayerUpGetSize_8u_C1R(ImageSize srcRoi, float rate, int32_t kernelSize, int32_t* pStateSize);
VEMCV_STATUS vemiPyramidLayerUpGetSize_8u_C3R(ImageSize srcRoi, float rate, int32_t kernelSize, int32_t* pStateSize);
VEMCV_STATUS vemiPyramidLayerUpInit_16u_C1R(PyramidLayerUpState** ppState, ImageSize srcRoi, float rate,
                                            const int16_t* pKernel, int32_t kernelSize, PyramidMode mode,
                                            uint8_t* pStateBuffer);
VEMCV_STATUS vemiPyramidLayerUpInit_16u_C3R(PyramidLayerUpState** ppState, ImageSize srcRoi, float rate,
                                            const int16_t* pKernel, int32_t kernelSize, PyramidMode mode,
                                            uint8_t* pStateBuffer);
VEMCV_STATUS vemiPyramidLayerUpInit_32f_C1R(PyramidLayerUpState** ppState, ImageSize srcRoi, float rate,
                                            const float* pKernel, int32_t kernelSize, PyramidMode mode,
                                            uint8_t* pStateBuffer);
VEMCV_STATUS vemiPyramidLayerUpInit_32f_C1R_L(PyramidLayerUpState** ppState, ImageSize srcRoi, float rate,
                                              const float* pKernel, int32_t kernelSize, PyramidMode mode,
                                              uint8_t* pStateBuffer);
VEMCV_STATUS vemiPyramidLayerUpInit_32f_C3R(PyramidLayerUpState** ppState, ImageSize srcRoi, float rate,
                                            const float* pKernel, int32_t kernelSize, PyramidMode mode,
                                            uint8_t* pStateBuffer);
VEMCV_STATUS vemiPyramidLayerUpInit_8u_C1R(PyramidLayerUpState** ppState, ImageSize srcRoi, float rate,
                                           const int16_t* pKernel, int32_t kernelSize, PyramidMode mode,
                                           uint8_t* pStateBuffer);
VEMCV_STATUS vemiPyramidLayerUpInit_8u_C3R(PyramidLayerUpState** ppState, ImageSize srcRoi, float rate,
                                           const int16_t* pKernel, int32_t kernelSize, PyramidMode mode,
                                           uint8_t* pStateBuffer);
VEMCV_STATUS vemiPyramidLayerUp_16u_C1R(const uint16_t* pSrc, int32_t srcStep, ImageSize srcRoi, uint16_t* pDst,
                                        int32_t dstStep, ImageSize dstRoi, PyramidLayerUpState* pState);
VEMCV_STATUS vemiPyramidLayerUp_16u_C3R(const uint16_t* pSrc, int32_t srcStep, ImageSize srcRoi, uint16_t* pDst,
                                        int32_t dstStep, ImageSize dstRoi, PyramidLayerUpState* pState);
VEMCV_STATUS vemiPyramidLayerUp_32f_C1R(const float* pSrc, int32_t srcStep, ImageSize srcRoi, float* pDst,
                                        int32_t dstStep, ImageSize dstRoi, PyramidLayerUpState* pState);
VEMCV_STATUS vemiPyramidLayerUp_32f_C1R_L(const float* pSrc, int32_t srcStep, ImageSize srcRoi, float* pDst,
                                          int32_t dstStep, ImageSize dstRoi, PyramidLayerUpState* pState);
VEMCV_STATUS vemiPyramidLayerUp_32f_C3R(const float* pSrc, int32_t srcStep, ImageSize srcRoi, float* pDst,
                                        int32_t dstStep, ImageSize dstRoi, PyramidLayerUpState* pState);
VEMCV_STATUS vemiPyramidLayerUp_8u_C1R(const uint8_t* pSrc, int32_t srcStep, ImageSize srcRoi, uint8_t* pDst,
                                       int32_t dstStep, ImageSize dstRoi, PyramidLayerUpState* pState);
VEMCV_STATUS vemiPyramidLayerUp_8u_C3R(const uint8_t* pSrc, int32_t srcStep, ImageSize srcRoi, uint8_t* pDst,
                                       int32_t dstStep, ImageSize dstRoi, PyramidLayerUpState* pState);

/* ================ Geometry and motion ================ */

/* Pixels interpolated linearly between those of an image: pixel (x, y) of pDst is that of pSrc at (x + dx - floor(dx),
 * y + dy - floor(dy)). To move by whole pixels, move pSrc. One row and one column more than roiSize are read. Scale
 * factors below -8 count as -8. */
VEMCV_STATUS vemiCopySubpix_16u32f_C1R(const uint16_t* pSrc, int32_t srcStep, float* pDst, int32_t dstStep,
                                       ImageSize roiSize, float dx, float dy);
VEMCV_STATUS vemiCopySubpix_16u_C1R(const uint16_t* pSrc, int32_t srcStep, uint16_t* pDst, int32_t dstStep,
                                    ImageSize roiSize, float dx, float dy);
VEMCV_STATUS vemiCopySubpix_32f_C1R(const float* pSrc, int32_t srcStep, float* pDst, int32_t dstStep, ImageSize roiSize,
                                    float dx, float dy);
VEMCV_STATUS vemiCopySubpix_8u16u_C1R_Sfs(const uint8_t* pSrc, int32_t srcStep, uint16_t* pDst, int32_t dstStep,
                                          ImageSize roiSize, float dx, float dy, int32_t scaleFactor);
VEMCV_STATUS vemiCopySubpix_8u32f_C1R(const uint8_t* pSrc, int32_t srcStep, float* pDst, int32_t dstStep,
                                      ImageSize roiSize, float dx, float dy);
VEMCV_STATUS vemiCopySubpix_8u_C1R(const uint8_t* pSrc, int32_t srcStep, uint8_t* pDst, int32_t dstStep,
                                   ImageSize roiSize, float dx, float dy);

/* Cuts a whole window around a point of the image (pixel centres are whole numbers); outside, the edge pixels continue.
 * pMin and pMax receive the first and the last pixel of the window that lie inside the image, in the window's
 * coordinates, where the image's last row and column count as outside; a pMax below pMin says that none does. */
VEMCV_STATUS vemiCopySubpixIntersect_16u32f_C1R(const uint16_t* pSrc, int32_t srcStep, ImageSize srcRoiSize,
                                                float* pDst, int32_t dstStep, ImageSize dstRoiSize, ImagePoint32f point,
                                                ImagePoint* pMin, ImagePoint* pMax);
VEMCV_STATUS vemiCopySubpixIntersect_16u_C1R(const uint16_t* pSrc, int32_t srcStep, ImageSize srcRoiSize,
                                             uint16_t* pDst, int32_t dstStep, ImageSize dstRoiSize, ImagePoint32f point,
                                             ImagePoint* pMin, ImagePoint* pMax);
VEMCV_STATUS vemiCopySubpixIntersect_32f_C1R(const float* pSrc, int32_t srcStep, ImageSize srcRoiSize, float* pDst,
                                             int32_t dstStep, ImageSize dstRoiSize, ImagePoint32f point,
                                             ImagePoint* pMin, ImagePoint* pMax);
VEMCV_STATUS vemiCopySubpixIntersect_8u16u_C1R_Sfs(const uint8_t* pSrc, int32_t srcStep, ImageSize srcRoiSize,
                                                   uint16_t* pDst, int32_t dstStep, ImageSize dstRoiSize,
                                                   ImagePoint32f point, ImagePoint* pMin, ImagePoint* pMax,
                                                   int32_t scaleFactor);
VEMCV_STATUS vemiCopySubpixIntersect_8u32f_C1R(const uint8_t* pSrc, int32_t srcStep, ImageSize srcRoiSize, float* pDst,
                                               int32_t dstStep, ImageSize dstRoiSize, ImagePoint32f point,
                                               ImagePoint* pMin, ImagePoint* pMax);
VEMCV_STATUS vemiCopySubpixIntersect_8u_C1R(const uint8_t* pSrc, int32_t srcStep, ImageSize srcRoiSize, uint8_t* pDst,
                                            int32_t dstStep, ImageSize dstRoiSize, ImagePoint32f point,
                                            ImagePoint* pMin, ImagePoint* pMax);

/* The pixels on the line from pt1 to pt2, both inside the region: max(|x2 - x1|, |y2 - y1|) + 1 of them. */
VEMCV_STATUS vemiSampleLine_16u_C1R(const uint16_t* pSrc, int32_t srcStep, ImageSize roiSize, uint16_t* pDst,
                                    ImagePoint pt1, ImagePoint pt2);
VEMCV_STATUS vemiSampleLine_16u_C3R(const uint16_t* pSrc, int32_t srcStep, ImageSize roiSize, uint16_t* pDst,
                                    ImagePoint pt1, ImagePoint pt2);
VEMCV_STATUS vemiSampleLine_32f_C1R(const float* pSrc, int32_t srcStep, ImageSize roiSize, float* pDst, ImagePoint pt1,
                                    ImagePoint pt2);
VEMCV_STATUS vemiSampleLine_32f_C3R(const float* pSrc, int32_t srcStep, ImageSize roiSize, float* pDst, ImagePoint pt1,
                                    ImagePoint pt2);
VEMCV_STATUS vemiSampleLine_8u_C1R(const uint8_t* pSrc, int32_t srcStep, ImageSize roiSize, uint8_t* pDst,
                                   ImagePoint pt1, ImagePoint pt2);
VEMCV_STATUS vemiSampleLine_8u_C3R(const uint8_t* pSrc, int32_t srcStep, ImageSize roiSize, uint8_t* pDst,
                                   ImagePoint pt1, ImagePoint pt2);

/* Removes the distortion of a lens with focal lengths fx, fy and centre cx, cy, in pixels of the region, and the usual
 * coefficients k1, k2 (radial) and p1, p2 (tangential). Where a pixel would come from outside the source, or exactly
 * from its last row or column, pDst keeps its old content: clear it first. pBuffer may be null: it only changes the
 * last bits of the results. CreateMap writes where each pixel lies in the distorted image instead. */
VEMCV_STATUS vemiUndistortGetSize(ImageSize roiSize, int32_t* pBufferSize);
VEMCV_STATUS vemiUndistortRadial_16u_C1R(const uint16_t* pSrc, int32_t srcStep, uint16_t* pDst, int32_t dstStep,
                                         ImageSize roiSize, float fx, float fy, float cx, float cy, float k1, float k2,
                                         uint8_t* pBuffer);
VEMCV_STATUS vemiUndistortRadial_16u_C3R(const uint16_t* pSrc, int32_t srcStep, uint16_t* pDst, int32_t dstStep,
                                         ImageSize roiSize, float fx, float fy, float cx, float cy, float k1, float k2,
                                         uint8_t* pBuffer);
VEMCV_STATUS vemiUndistortRadial_32f_C1R(const float* pSrc, int32_t srcStep, float* pDst, int32_t dstStep,
                                         ImageSize roiSize, float fx, float fy, float cx, float cy, float k1, float k2,
                                         uint8_t* pBuffer);
VEMCV_STATUS vemiUndistortRadial_32f_C3R(const float* pSrc, int32_t srcStep, float* pDst, int32_t dstStep,
                                         ImageSize roiSize, float fx, float fy, float cx, float cy, float k1, float k2,
                                         uint8_t* pBuffer);
VEMCV_STATUS vemiUndistortRadial_8u_C1R(const uint8_t* pSrc, int32_t srcStep, uint8_t* pDst, int32_t dstStep,
                                        ImageSize roiSize, float fx, float fy, float cx, float cy, float k1, float k2,
                                        uint8_t* pBuffer);
VEMCV_STATUS vemiUndistortRadial_8u_C3R(const uint8_t* pSrc, int32_t srcStep, uint8_t* pDst, int32_t dstStep,
                                        ImageSize roiSize, float fx, float fy, float cx, float cy, float k1, float k2,
                                        uint8_t* pBuffer);
VEMCV_STATUS vemiCreateMapCameraUndistort_32f_C1R(float* pxMap, int32_t xMapStep, float* pyMap, int32_t yMapStep,
                                                  ImageSize roiSize, float fx, float fy, float cx, float cy, float k1,
                                                  float k2, float p1, float p2, uint8_t* pBuffer);

/* Follows points from one image to the next. Both pyramids come from vemiPyramidInit with the same arguments; fill in
 * their images from level 0 to maxLev, which neither topLevel may be below. On entry pNext holds guesses (or a copy of
 * pPrev), afterwards the places found, all in pixels of level 0. pStatus is OpticalFlowFound, or one more than the
 * level on which it got lost; pError is the root mean square difference of the two windows, without their last row and
 * column: a wrong match usually counts as found, but shows there. winSize is the side of the window that is compared,
 * the same in all three calls (15, say; odd or even); no level should be smaller. 20 is enough for maxIter. Places
 * outside the image may count as found, even with an error of 0. roiSize is the size of the images; {1, 1} also works,
 * needs less memory and is faster for few points. threshold: the shortest step worth another try, in pixels (0.01). */
typedef struct OpticalFlowPyrLKState OpticalFlowPyrLKState;
VEMCV_STATUS vemiOpticalFlowPyrLKGetSize(int32_t winSize, ImageSize roiSize, DataTypeCode dataType, AlgorithmHint hint,
                                         int32_t* pStateSize);
VEMCV_STATUS vemiOpticalFlowPyrLKInit_16u_C1R(OpticalFlowPyrLKState** ppState, ImageSize roiSize, int32_t winSize,
                                              AlgorithmHint hint, uint8_t* pStateBuf);
VEMCV_STATUS vemiOpticalFlowPyrLKInit_32f_C1R(OpticalFlowPyrLKState** ppState, ImageSize roiSize, int32_t winSize,
                                              AlgorithmHint hint, uint8_t* pStateBuf);
VEMCV_STATUS vemiOpticalFlowPyrLKInit_8u_C1R(OpticalFlowPyrLKState** ppState, ImageSize roiSize, int32_t winSize,
                                             AlgorithmHint hint, uint8_t* pStateBuf);
VEMCV_STATUS vemiOpticalFlowPyrLK_16u_C1R(const Pyramid* pPyr1, const Pyramid* pPyr2, const ImagePoint32f* pPrev,
                                          ImagePoint32f* pNext, int8_t* pStatus, float* pError, int32_t numFeat,
                                          int32_t winSize, int32_t maxLev, int32_t maxIter, float threshold,
                                          OpticalFlowPyrLKState* pState);
VEMCV_STATUS vemiOpticalFlowPyrLK_32f_C1R(const Pyramid* pPyr1, const Pyramid* pPyr2, const ImagePoint32f* pPrev,
                                          ImagePoint32f* pNext, int8_t* pStatus, float* pError, int32_t numFeat,
                                          int32_t winSize, int32_t maxLev, int32_t maxIter, float threshold,
                                          OpticalFlowPyrLKState* pState);
VEMCV_STATUS vemiOpticalFlowPyrLK_8u_C1R(const Pyramid* pPyr1, const Pyramid* pPyr2, const ImagePoint32f* pPrev,
                                         ImagePoint32f* pNext, int8_t* pStatus, float* pError, int32_t numFeat,
                                         int32_t winSize, int32_t maxLev, int32_t maxIter, float threshold,
                                         OpticalFlowPyrLKState* pState);

/* A background model of a video: every pixel keeps up to maxNGauss colours that it often has. Foreground takes the next
 * frame in and writes a mask: 0 for background, 255 for foreground, shadowValue for shadows. New colours are shadows
 * while the rate is above 1 - bgRatio, as in the first frames. `rate` is the weight of the frame (0 to 1); a negative
 * one stands for 1 / min(2 * frames, history). pParams may change the parameters between frames; null keeps them.
 * roiSize is that of Init in every call. Something new that stays is foreground for about (1 - bgRatio) / rate frames,
 * with a negative rate only a few at first: begin with frames of the empty scene. Background renders the weighted mean
 * of a pixel's background colours. */
typedef struct {          /* good values to begin with: */
    uint32_t history;     /* 200: frames that count for a negative rate, at least 1 */
    uint32_t nGauss;      /* 3: colours a pixel uses, 1 to maxNGauss; maxNGauss until Foreground gets it */
    float varInit;        /* 15: variance of a new colour */
    float varMin, varMax; /* 4, 75: bounds of a variance */
    float Tb;             /* 16: a squared distance below Tb * variance is background */
    float bgRatio;        /* 0.9: the most frequent colours up to this share describe the background */
    float Tg;             /* 9: a squared distance below Tg * variance updates the colour */
    float CT;             /* 0.05: every colour loses this share of the rate a frame, so that rare ones go */
    uint8_t shadowValue;  /* 127: written for a shadow */
    uint8_t shadowOn;     /* 1; 0 makes shadows foreground */
    float tau;            /* 0.5: lowest relative brightness of a shadow */
} FGMMParams;
typedef struct FGMMState FGMMState;
VEMCV_STATUS vemiFGMMGetBufferSize_8u_C3R(ImageSize roiSize, int32_t maxNGauss, int32_t* pBufferSize);
VEMCV_STATUS vemiFGMMInit_8u_C3R(ImageSize roiSize, int32_t maxNGauss, const FGMMParams* pParams, FGMMState* pState);
VEMCV_STATUS vemiFGMMForeground_8u_C3R(const uint8_t* pSrc, int32_t srcStep, uint8_t* pDst, int32_t dstStep,
                                       ImageSize roiSize, FGMMState* pState, const FGMMParams* pParams, double rate);
VEMCV_STATUS vemiFGMMBackground_8u_C3R(uint8_t* pDst, int32_t dstStep, ImageSize roiSize, const FGMMState* pState);

/* ================ Distances and inpainting ================ */

/* The distance from each pixel to the nearest zero pixel of the region, as the sum of steps whose costs stand in
 * pMetrics: to the side, diagonally and, for 5x5, two pixels one way and one the other. GetDistanceTransformMask fills
 * them in: _32f and the form with a DistanceMaskCode for 8u32f (in pixels), _32s for 8u and 8u16u, where L2 counts in
 * halves of a pixel for 3x3 and in fifths for 5x5. Integers stop at 255 or 65535; pixels without a zero pixel in reach
 * get the largest value of the type. */
VEMCV_STATUS vemiGetDistanceTransformMask(DistanceMaskCode maskCode, float* pMetrics);
VEMCV_STATUS vemiGetDistanceTransformMask_32f(int32_t kerSize, DistanceNorm norm, float* pMetrics);
VEMCV_STATUS vemiGetDistanceTransformMask_32s(int32_t kerSize, DistanceNorm norm, int32_t* pMetrics);
VEMCV_STATUS vemiDistanceTransform_3x3_8u16u_C1R(const uint8_t* pSrc, int32_t srcStep, uint16_t* pDst, int32_t dstStep,
                                                 ImageSize roiSize, const int32_t* pMetrics);
VEMCV_STATUS vemiDistanceTransform_3x3_8u32f_C1R(const uint8_t* pSrc, int32_t srcStep, float* pDst, int32_t dstStep,
                                                 ImageSize roiSize, const float* pMetrics);
VEMCV_STATUS vemiDistanceTransform_3x3_8u_C1IR(uint8_t* pSrcDst, int32_t srcDstStep, ImageSize roiSize,
                                               const int32_t* pMetrics);
VEMCV_STATUS vemiDistanceTransform_3x3_8u_C1R(const uint8_t* pSrc, int32_t srcStep, uint8_t* pDst, int32_t dstStep,
                                              ImageSize roiSize, const int32_t* pMetrics);
VEMCV_STATUS vemiDistanceTransform_5x5_8u16u_C1R(const uint8_t* pSrc, int32_t srcStep, uint16_t* pDst, int32_t dstStep,
                                                 ImageSize roiSize, const int32_t* pMetrics);
VEMCV_STATUS vemiDistanceTransform_5x5_8u_C1IR(uint8_t* pSrcDst, int32_t srcDstStep, ImageSize roiSize,
                                               const int32_t* pMetrics);
VEMCV_STATUS vemiDistanceTransform_5x5_8u_C1R(const uint8_t* pSrc, int32_t srcStep, uint8_t* pDst, int32_t dstStep,
                                              ImageSize roiSize, const int32_t* pMetrics);
VEMCV_STATUS vemiDistanceTransform_5x5_8u32f_C1R(const uint8_t* pSrc, int32_t srcStep, float* pDst, int32_t dstStep,
                                                 ImageSize roiSize, const float* pMetrics);

/* The exact distance to the nearest zero pixel; without any, all pixels get 1.8e19. */
VEMCV_STATUS vemiTrueDistanceTransformGetBufferSize_8u32f_C1R(ImageSize roiSize, int32_t* pBufferSize);
VEMCV_STATUS vemiTrueDistanceTransform_8u32f_C1R(const uint8_t* pSrc, int32_t srcStep, float* pDst, int32_t dstStep,
                                                 ImageSize roiSize, uint8_t* pBuffer);

/* Approximate distances inside and around the regions of nonzero pixels, as inpainting takes them: inside positive ones
 * to the nearest zero pixel; outside -1e-10 for the pixels beside a region, then down to -radius, and 0 beyond. */
VEMCV_STATUS vemiFastMarchingGetBufferSize_8u32f_C1R(ImageSize roiSize, int32_t* pBufferSize);
VEMCV_STATUS vemiFastMarching_8u32f_C1R(const uint8_t* pSrc, int32_t srcStep, float* pDst, int32_t dstStep,
                                        ImageSize roiSize, float radius, uint8_t* pBuffer);

/* Fills the pixels whose mask is nonzero from those around them, up to `radius` (at least 1; 3, say) away. In this
 * order: FastMarching of the mask with the same radius gives pDist; GetSize, whose sizes hold for this mask only; Init,
 * with the same arguments; Inpaint for any number of images of this size, in place too. InpaintAlongEdges continues
 * lines of equal brightness and is the better choice for photographs; InpaintAlongDistance weighs most the pixels
 * straight across the edge of the mask. */
typedef struct InpaintState InpaintState;
VEMCV_STATUS vemiInpaintGetSize(const uint8_t* pMask, int32_t maskStep, ImageSize roiSize, float radius,
                                InpaintMode flags, int32_t channels, int32_t* pStateSize, int32_t* pBufferSize);
VEMCV_STATUS vemiInpaintInit_8u_C1R(InpaintState** ppState, const float* pDist, int32_t distStep, const uint8_t* pMask,
                                    int32_t maskStep, ImageSize roiSize, float radius, InpaintMode flags,
                                    uint8_t* pStateMem, uint8_t* pBuffer);
VEMCV_STATUS vemiInpaintInit_8u_C3R(InpaintState** ppState, const float* pDist, int32_t distStep, const uint8_t* pMask,
                                    int32_t maskStep, ImageSize roiSize, float radius, InpaintMode flags,
                                    uint8_t* pStateMem, uint8_t* pBuffer);
VEMCV_STATUS vemiInpaint_8u_C1R(const uint8_t* pSrc, int32_t srcStep, uint8_t* pDst, int32_t dstStep, ImageSize roiSize,
                                InpaintState* pState, uint8_t* pBuffer);
VEMCV_STATUS vemiInpaint_8u_C3R(const uint8_t* pSrc, int32_t srcStep, uint8_t* pDst, int32_t dstStep, ImageSize roiSize,
                                InpaintState* pState, uint8_t* pBuffer);

/* ================ Segmentation ================ */

/* What a flood fill painted. */
typedef struct {
    double area;     /* pixels */
    double value[3]; /* the new one */
    ImageRect rect;
} FloodFillRegion;

/* Paint the seed and all pixels connected to it, through 4 or 8 neighbours, that join by one of three rules:
 *   (plain)  equal to the seed;
 *   Range    from seed - lowerDiff to seed + upperDiff, in every channel;
 *   Grad     from n - lowerDiff to n + upperDiff in every channel, n being the neighbour that they are reached from.
 * Grad fills take their buffer's size from GetSize_Grad, all others from GetSize. The seed counts from the region's
 * first pixel. pNewVal, pLowerDiff and pUpperDiff hold three values. A plain fill whose seed already has the new value
 * paints nothing and leaves *pRegion unwritten, and so does Range8Con_8u_C1IR. */
VEMCV_STATUS vemiFloodFillGetSize(ImageSize roiSize, int32_t* pBufferSize);
VEMCV_STATUS vemiFloodFillGetSize_Grad(ImageSize roiSize, int32_t* pBufferSize);
VEMCV_STATUS vemiFloodFill_4Con_16u_C1IR(uint16_t* pSrcDst, int32_t srcDstStep, ImageSize roiSize, ImagePoint seed,
                                         uint16_t newVal, FloodFillRegion* pRegion, uint8_t* pBuffer);
VEMCV_STATUS vemiFloodFill_4Con_16u_C3IR(uint16_t* pSrcDst, int32_t srcDstStep, ImageSize roiSize, ImagePoint seed,
                                         const uint16_t* pNewVal, FloodFillRegion* pRegion, uint8_t* pBuffer);
VEMCV_STATUS vemiFloodFill_4Con_32f_C1IR(float* pSrcDst, int32_t srcDstStep, ImageSize roiSize, ImagePoint seed,
                                         float newVal, FloodFillRegion* pRegion, uint8_t* pBuffer);
VEMCV_STATUS vemiFloodFill_4Con_32f_C3IR(float* pSrcDst, int32_t srcDstStep, ImageSize roiSize, ImagePoint seed,
                                         const float* pNewVal, FloodFillRegion* pRegion, uint8_t* pBuffer);
VEMCV_STATUS vemiFloodFill_4Con_32s_C1IR(int32_t* pSrcDst, int32_t srcDstStep, ImageSize roiSize, ImagePoint seed,
                                         int32_t newVal, FloodFillRegion* pRegion, uint8_t* pBuffer);
VEMCV_STATUS vemiFloodFill_4Con_8u_C1IR(uint8_t* pSrcDst, int32_t srcDstStep, ImageSize roiSize, ImagePoint seed,
                                        uint8_t newVal, FloodFillRegion* pRegion, uint8_t* pBuffer);
VEMCV_STATUS vemiFloodFill_4Con_8u_C3IR(uint8_t* pSrcDst, int32_t srcDstStep, ImageSize roiSize, ImagePoint seed,
                                        const uint8_t* pNewVal, FloodFillRegion* pRegion, uint8_t* pBuffer);
VEMCV_STATUS vemiFloodFill_8Con_16u_C1IR(uint16_t* pSrcDst, int32_t srcDstStep, ImageSize roiSize, ImagePoint seed,
                                         uint16_t newVal, FloodFillRegion* pRegion, uint8_t* pBuffer);
VEMCV_STATUS vemiFloodFill_8Con_16u_C3IR(uint16_t* pSrcDst, int32_t srcDstStep, ImageSize roiSize, ImagePoint seed,
                                         const uint16_t* pNewVal, FloodFillRegion* pRegion, uint8_t* pBuffer);
VEMCV_STATUS vemiFloodFill_8Con_32f_C1IR(float* pSrcDst, int32_t srcDstStep, ImageSize roiSize, ImagePoint seed,
                                         float newVal, FloodFillRegion* pRegion, uint8_t* pBuffer);
VEMCV_STATUS vemiFloodFill_8Con_32f_C3IR(float* pSrcDst, int32_t srcDstStep, ImageSize roiSize, ImagePoint seed,
                                         const float* pNewVal, FloodFillRegion* pRegion, uint8_t* pBuffer);
VEMCV_STATUS vemiFloodFill_8Con_32s_C1IR(int32_t* pSrcDst, int32_t srcDstStep, ImageSize roiSize, ImagePoint seed,
                                         int32_t newVal, FloodFillRegion* pRegion, uint8_t* pBuffer);
VEMCV_STATUS vemiFloodFill_8Con_8u_C1IR(uint8_t* pSrcDst, int32_t srcDstStep, ImageSize roiSize, ImagePoint seed,
                                        uint8_t newVal, FloodFillRegion* pRegion, uint8_t* pBuffer);
VEMCV_STATUS vemiFloodFill_8Con_8u_C3IR(uint8_t* pSrcDst, int32_t srcDstStep, ImageSize roiSize, ImagePoint seed,
                                        const uint8_t* pNewVal, FloodFillRegion* pRegion, uint8_t* pBuffer);
VEMCV_STATUS vemiFloodFill_Grad4Con_16u_C1IR(uint16_t* pSrcDst, int32_t srcDstStep, ImageSize roiSize, ImagePoint seed,
                                             uint16_t newVal, uint16_t lowerDiff, uint16_t upperDiff,
                                             FloodFillRegion* pRegion, uint8_t* pBuffer);
VEMCV_STATUS vemiFloodFill_Grad4Con_16u_C3IR(uint16_t* pSrcDst, int32_t srcDstStep, ImageSize roiSize, ImagePoint seed,
                                             const uint16_t* pNewVal, const uint16_t* pLowerDiff,
                                             const uint16_t* pUpperDiff, FloodFillRegion* pRegion, uint8_t* pBuffer);
VEMCV_STATUS vemiFloodFill_Grad4Con_32f_C1IR(float* pSrcDst, int32_t srcDstStep, ImageSize roiSize, ImagePoint seed,
                                             float newVal, float lowerDiff, float upperDiff, FloodFillRegion* pRegion,
                                             uint8_t* pBuffer);
VEMCV_STATUS vemiFloodFill_Grad4Con_32f_C3IR(float* pSrcDst, int32_t srcDstStep, ImageSize roiSize, ImagePoint seed,
                                             const float* pNewVal, const float* pLowerDiff, const float* pUpperDiff,
                                             FloodFillRegion* pRegion, uint8_t* pBuffer);
VEMCV_STATUS vemiFloodFill_Grad4Con_8u_C1IR(uint8_t* pSrcDst, int32_t srcDstStep, ImageSize roiSize, ImagePoint seed,
                                            uint8_t newVal, uint8_t lowerDiff, uint8_t upperDiff,
                                            FloodFillRegion* pRegion, uint8_t* pBuffer);
VEMCV_STATUS vemiFloodFill_Grad4Con_8u_C3IR(uint8_t* pSrcDst, int32_t srcDstStep, ImageSize roiSize, ImagePoint seed,
                                            const uint8_t* pNewVal, const uint8_t* pLowerDiff,
                                            const uint8_t* pUpperDiff, FloodFillRegion* pRegion, uint8_t* pBuffer);
VEMCV_STATUS vemiFloodFill_Grad8Con_16u_C1IR(uint16_t* pSrcDst, int32_t srcDstStep, ImageSize roiSize, ImagePoint seed,
                                             uint16_t newVal, uint16_t lowerDiff, uint16_t upperDiff,
                                             FloodFillRegion* pRegion, uint8_t* pBuffer);
VEMCV_STATUS vemiFloodFill_Grad8Con_16u_C3IR(uint16_t* pSrcDst, int32_t srcDstStep, ImageSize roiSize, ImagePoint seed,
                                             const uint16_t* pNewVal, const uint16_t* pLowerDiff,
                                             const uint16_t* pUpperDiff, FloodFillRegion* pRegion, uint8_t* pBuffer);
VEMCV_STATUS vemiFloodFill_Grad8Con_32f_C1IR(float* pSrcDst, int32_t srcDstStep, ImageSize roiSize, ImagePoint seed,
                                             float newVal, float lowerDiff, float upperDiff, FloodFillRegion* pRegion,
                                             uint8_t* pBuffer);
VEMCV_STATUS vemiFloodFill_Grad8Con_32f_C3IR(float* pSrcDst, int32_t srcDstStep, ImageSize roiSize, ImagePoint seed,
                                             const float* pNewVal, const float* pLowerDiff, const float* pUpperDiff,
                                             FloodFillRegion* pRegion, uint8_t* pBuffer);
VEMCV_STATUS vemiFloodFill_Grad8Con_8u_C1IR(uint8_t* pSrcDst, int32_t srcDstStep, ImageSize roiSize, ImagePoint seed,
                                            uint8_t newVal, uint8_t lowerDiff, uint8_t upperDiff,
                                            FloodFillRegion* pRegion, uint8_t* pBuffer);
VEMCV_STATUS vemiFloodFill_Grad8Con_8u_C3IR(uint8_t* pSrcDst, int32_t srcDstStep, ImageSize roiSize, ImagePoint seed,
                                            const uint8_t* pNewVal, const uint8_t* pLowerDiff,
                                            const uint8_t* pUpperDiff, FloodFillRegion* pRegion, uint8_t* pBuffer);
VEMCV_STATUS vemiFloodFill_Range4Con_16u_C1IR(uint16_t* pSrcDst, int32_t srcDstStep, ImageSize roiSize, ImagePoint seed,
                                              uint16_t newVal, uint16_t lowerDiff, uint16_t upperDiff,
                                              FloodFillRegion* pRegion, uint8_t* pBuffer);
VEMCV_STATUS vemiFloodFill_Range4Con_16u_C3IR(uint16_t* pSrcDst, int32_t srcDstStep, ImageSize roiSize, ImagePoint seed,
                                              const uint16_t* pNewVal, const uint16_t* pLowerDiff,
                                              const uint16_t* pUpperDiff, FloodFillRegion* pRegion, uint8_t* pBuffer);
VEMCV_STATUS vemiFloodFill_Range4Con_32f_C1IR(float* pSrcDst, int32_t srcDstStep, ImageSize roiSize, ImagePoint seed,
                                              float newVal, float lowerDiff, float upperDiff, FloodFillRegion* pRegion,
                                              uint8_t* pBuffer);
VEMCV_STATUS vemiFloodFill_Range4Con_32f_C3IR(float* pSrcDst, int32_t srcDstStep, ImageSize roiSize, ImagePoint seed,
                                              const float* pNewVal, const float* pLowerDiff, const float* pUpperDiff,
                                              FloodFillRegion* pRegion, uint8_t* pBuffer);
VEMCV_STATUS vemiFloodFill_Range4Con_8u_C1IR(uint8_t* pSrcDst, int32_t srcDstStep, ImageSize roiSize, ImagePoint seed,
                                             uint8_t newVal, uint8_t lowerDiff, uint8_t upperDiff,
                                             FloodFillRegion* pRegion, uint8_t* pBuffer);
VEMCV_STATUS vemiFloodFill_Range4Con_8u_C3IR(uint8_t* pSrcDst, int32_t srcDstStep, ImageSize roiSize, ImagePoint seed,
                                             const uint8_t* pNewVal, const uint8_t* pLowerDiff,
                                             const uint8_t* pUpperDiff, FloodFillRegion* pRegion, uint8_t* pBuffer);
VEMCV_STATUS vemiFloodFill_Range8Con_16u_C1IR(uint16_t* pSrcDst, int32_t srcDstStep, ImageSize roiSize, ImagePoint seed,
                                              uint16_t newVal, uint16_t lowerDiff, uint16_t upperDiff,
                                              FloodFillRegion* pRegion, uint8_t* pBuffer);
VEMCV_STATUS vemiFloodFill_Range8Con_16u_C3IR(uint16_t* pSrcDst, int32_t srcDstStep, ImageSize roiSize, ImagePoint seed,
                                              const uint16_t* pNewVal, const uint16_t* pLowerDiff,
                                              const uint16_t* pUpperDiff, FloodFillRegion* pRegion, uint8_t* pBuffer);
VEMCV_STATUS vemiFloodFill_Range8Con_32f_C1IR(float* pSrcDst, int32_t srcDstStep, ImageSize roiSize, ImagePoint seed,
                                              float newVal, float lowerDiff, float upperDiff, FloodFillRegion* pRegion,
                                              uint8_t* pBuffer);
VEMCV_STATUS vemiFloodFill_Range8Con_32f_C3IR(float* pSrcDst, int32_t srcDstStep, ImageSize roiSize, ImagePoint seed,
                                              const float* pNewVal, const float* pLowerDiff, const float* pUpperDiff,
                                              FloodFillRegion* pRegion, uint8_t* pBuffer);
VEMCV_STATUS vemiFloodFill_Range8Con_8u_C1IR(uint8_t* pSrcDst, int32_t srcDstStep, ImageSize roiSize, ImagePoint seed,
                                             uint8_t newVal, uint8_t lowerDiff, uint8_t upperDiff,
                                             FloodFillRegion* pRegion, uint8_t* pBuffer);
VEMCV_STATUS vemiFloodFill_Range8Con_8u_C3IR(uint8_t* pSrcDst, int32_t srcDstStep, ImageSize roiSize, ImagePoint seed,
                                             const uint8_t* pNewVal, const uint8_t* pLowerDiff,
                                             const uint8_t* pUpperDiff, FloodFillRegion* pRegion, uint8_t* pBuffer);

/* Numbers the connected groups of nonzero pixels, whatever their values: each pixel becomes its group's label, zeros
 * stay. The groups, in the order of their first pixels row by row, get minLabel, minLabel + 1, ... and after maxLabel
 * begin anew with minLabel; *pNumber is how many groups there are. 1 <= minLabel <= maxLabel <= 254 (8u), 65534 (16u)
 * or 2147483646 (32s). `norm` is DistanceNormL1 or DistanceNormInf. */
VEMCV_STATUS vemiLabelMarkersGetBufferSize_16u_C1R(ImageSize roiSize, int32_t* pBufferSize);
VEMCV_STATUS vemiLabelMarkersGetBufferSize_8u32s_C1R(ImageSize roiSize, int32_t* pBufferSize);
VEMCV_STATUS vemiLabelMarkersGetBufferSize_8u_C1R(ImageSize roiSize, int32_t* pBufferSize);
VEMCV_STATUS vemiLabelMarkers_16u_C1IR(uint16_t* pSrcDst, int32_t srcDstStep, ImageSize roiSize, int32_t minLabel,
                                       int32_t maxLabel, DistanceNorm norm, int32_t* pNumber, uint8_t* pBuffer);
VEMCV_STATUS vemiLabelMarkers_8u32s_C1R(const uint8_t* pSrc, int32_t srcStep, int32_t* pDst, int32_t dstStep,
                                        ImageSize roiSize, int32_t minLabel, int32_t maxLabel, DistanceNorm norm,
                                        int32_t* pNumber, uint8_t* pBuffer);
VEMCV_STATUS vemiLabelMarkers_8u_C1IR(uint8_t* pSrcDst, int32_t srcDstStep, ImageSize roiSize, int32_t minLabel,
                                      int32_t maxLabel, DistanceNorm norm, int32_t* pNumber, uint8_t* pBuffer);

/* Paints small regions with speckleVal: those of at most maxSpeckleSize pixels. A region is connected through 4
 * neighbours that differ by at most maxPixDiff from one to the next; pixels that are speckleVal already belong to none.
 * `norm` must be DistanceNormL1, and numChannels 1. */
VEMCV_STATUS vemiMarkSpecklesGetBufferSize(ImageSize roiSize, DataTypeCode dataType, int32_t numChannels,
                                           int32_t* pBufferSize);
VEMCV_STATUS vemiMarkSpeckles_16s_C1IR(int16_t* pSrcDst, int32_t srcDstStep, ImageSize roiSize, int16_t speckleVal,
                                       int32_t maxSpeckleSize, int16_t maxPixDiff, DistanceNorm norm, uint8_t* pBuffer);
VEMCV_STATUS vemiMarkSpeckles_16u_C1IR(uint16_t* pSrcDst, int32_t srcDstStep, ImageSize roiSize, uint16_t speckleVal,
                                       int32_t maxSpeckleSize, uint16_t maxPixDiff, DistanceNorm norm,
                                       uint8_t* pBuffer);
VEMCV_STATUS vemiMarkSpeckles_32f_C1IR(float* pSrcDst, int32_t srcDstStep, ImageSize roiSize, float speckleVal,
                                       int32_t maxSpeckleSize, float maxPixDiff, DistanceNorm norm, uint8_t* pBuffer);
VEMCV_STATUS vemiMarkSpeckles_8u_C1IR(uint8_t* pSrcDst, int32_t srcDstStep, ImageSize roiSize, uint8_t speckleVal,
                                      int32_t maxSpeckleSize, uint8_t maxPixDiff, DistanceNorm norm, uint8_t* pBuffer);

/* Watersheds: the marker image's nonzero pixels are seeds, and each other pixel gets the label of the seed that reaches
 * it over the lowest pass in pSrc (its highest pixel, the seed included). pSrc is usually the gradient of a picture, by
 * vemiMorphGradientBorder for example. `flag` is SegmentByFlooding (8u sources only; `norm` is DistanceNormL1 or
 * DistanceNormInf) or SegmentByPasses, where pixels of equal height go to the nearest seed. Its norm may be any: L1 and
 * Eikonal step to 4 neighbours, Inf and L2 to 8 (but not diagonally into the first column of 8u sources). Add
 * SegmentBounds4 or SegmentBounds8 to draw bounds between segments that touch through 4 or 8 neighbours, with the
 * highest marker value (255 or 65535), which is no label then; they may cover small segments. The marker image must not
 * overlap pSrc. */
VEMCV_STATUS vemiSegmentWatershedGetBufferSize_8u16u_C1R(ImageSize roiSize, int32_t* pBufferSize);
VEMCV_STATUS vemiSegmentWatershedGetBufferSize_8u_C1R(ImageSize roiSize, int32_t* pBufferSize);
VEMCV_STATUS vemiSegmentWatershedGetBufferSize_32f16u_C1R(ImageSize roiSize, int32_t* pBufferSize);
VEMCV_STATUS vemiSegmentWatershed_8u16u_C1IR(const uint8_t* pSrc, int32_t srcStep, uint16_t* pMarker,
                                             int32_t markerStep, ImageSize roiSize, DistanceNorm norm,
                                             SegmentationFlags flag, uint8_t* pBuffer);
VEMCV_STATUS vemiSegmentWatershed_8u_C1IR(const uint8_t* pSrc, int32_t srcStep, uint8_t* pMarker, int32_t markerStep,
                                          ImageSize roiSize, DistanceNorm norm, SegmentationFlags flag,
                                          uint8_t* pBuffer);
VEMCV_STATUS vemiSegmentWatershed_32f16u_C1IR(const float* pSrc, int32_t srcStep, uint16_t* pMarker, int32_t markerStep,
                                              ImageSize roiSize, DistanceNorm norm, SegmentationFlags flag,
                                              uint8_t* pBuffer);

/* The same by gradient: the markers (1 to 253) grow over the zeros, first to where neighbouring pixels of pSrc differ
 * least. `norm` is DistanceNormL1 or DistanceNormInf. `flag`: 0, or SegmentBounds4 or SegmentBounds8 for bounds of 254.
 * 255 is a wall; the outermost rows and columns become walls too if any marker grows, and markers there don't. */
VEMCV_STATUS vemiSegmentGradientGetBufferSize_8u_C1R(ImageSize roiSize, int32_t* pBufferSize);
VEMCV_STATUS vemiSegmentGradientGetBufferSize_8u_C3R(ImageSize roiSize, int32_t* pBufferSize);
VEMCV_STATUS vemiSegmentGradient_8u_C1IR(const uint8_t* pSrc, int32_t srcStep, uint8_t* pMarker, int32_t markerStep,
                                         ImageSize roiSize, DistanceNorm norm, SegmentationFlags flag,
                                         uint8_t* pBuffer);
VEMCV_STATUS vemiSegmentGradient_8u_C3IR(const uint8_t* pSrc, int32_t srcStep, uint8_t* pMarker, int32_t markerStep,
                                         ImageSize roiSize, DistanceNorm norm, SegmentationFlags flag,
                                         uint8_t* pBuffer);

/* Draws lines one pixel wide between the segments of a finished label image: row by row, a pixel becomes val if its
 * left or upper neighbour (with DistanceNormInf also one diagonally above) has another label. Pixels that are val, even
 * those just drawn, are no labels. */
VEMCV_STATUS vemiBoundSegments_16u_C1IR(uint16_t* pMarker, int32_t markerStep, ImageSize roiSize, uint16_t val,
                                        DistanceNorm norm);
VEMCV_STATUS vemiBoundSegments_8u_C1IR(uint8_t* pMarker, int32_t markerStep, ImageSize roiSize, uint8_t val,
                                       DistanceNorm norm);

#ifdef __cplusplus
}
#endif

#endif
