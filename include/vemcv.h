/* vemCV: image processing for 32-bit x86.
 *
 * Every function works on images in the caller's memory and returns a Status. An image is a pointer to its first pixel
 * and a step, the distance in bytes between the starts of two rows; the region's size follows the images.
 * Names end in the element types (8u, 16s, 32f, ...), the channels (C1, C3, C4) and letters: I works in place, M takes
 * a mask whose nonzero bytes select pixels, R works on a region. A negative status means that no image was written.
 */
#ifndef VEMCV_H
#define VEMCV_H

#include <stdint.h>

#if defined(_M_IX86)
#define VEMCV_CALL __stdcall
#elif defined(__i386__)
#define VEMCV_CALL __attribute__((stdcall))
#elif defined(VEMCV_MEASURE_ANYWHERE) /* the library's own benchmarks */
#define VEMCV_CALL
#else
#error "vemCV is a library for 32-bit x86 programs: compile for that target (gcc -m32, cl from the x86 tools)."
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
    StatusBadDerivedSize          = -2,    /* a size that follows from the arguments is out of range */
    StatusBadArgument             = -5,    /* a value of the function's own is outside its range */
    StatusBadSize                 = -6,    /* a width, height, length or count below 1, or a region that does not fit */
    StatusInvertedRange           = -7,    /* a range whose maximum is below its minimum */
    StatusNullPointer             = -8,
    StatusDivideByZero            = -10,
    StatusOutOfRange              = -11,   /* a point, count or code outside its range */
    StatusBadSpecTag              = -13,   /* a specification that was not initialised */
    StatusUnsupportedMode         = -14,
    StatusBadStep                 = -16,   /* a step shorter than its row */
    StatusBadThreshold            = -19,
    StatusBadAxis                 = -22,
    StatusBadMaskSize             = -33,
    StatusBadAnchor               = -34,   /* an anchor outside the kernel or mask */
    StatusBadChannelCount         = -47,
    StatusZeroDivisor             = -51,
    StatusBadChannelOfInterest    = -52,
    StatusUnsupportedChannelCount = -53,
    StatusBadDistanceMetrics      = -56,
    StatusBadDataType             = -59,
    StatusMisalignedStep          = -108,  /* a step that is no multiple of the element size */
    StatusBadBorder               = -225,
    StatusBadNorm                 = -229,
    StatusBadFilterKind           = -230,
    StatusSizeAboveLimit          = -232,  /* a size, step or computed buffer size beyond 31 bits */
    StatusInPlaceNotSupported     = -9998,
    /* Warnings: the work has been done. */
    StatusEmptyMask               = 1,     /* the mask selects no pixel; the results are 0 */
    StatusZeroDenominator         = 2,     /* the reference norm is 0; the result is NaN or infinite */
    StatusNegativeSqrtInput       = 3,
    StatusSizeTruncated           = 12,
    StatusOutputFull              = 33,    /* more was found than the output holds */
    StatusKernelNotSymmetric      = 38,    /* the kernel's left half and centre are used */
    StatusRoiClipped              = 48     /* only the part of the region inside the image was processed */
};

typedef int32_t DataTypeCode;
enum { DataType1u = 0, DataType8u = 1, DataType16u = 5, DataType16s = 7, DataType32s = 11, DataType32f = 13, DataType64f = 19 };

/* A border is a kind, plus the sides on which real pixels lie in memory and are read. */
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

typedef int32_t GradientNorm;
enum { GradientNormL1 = 2, GradientNormL2 = 4 };

typedef int32_t ColorToGrayNorm;
enum { ColorToGrayLargest = 0, ColorToGrayMean = 1, ColorToGrayRootMeanSquare = 2 };

typedef int32_t ChannelOfInterest; /* 1, 2 or 3 */

typedef int32_t MorphMode; /* flags */
enum { MorphModeSameMask = 1, MorphModeKeepNegative = 4 };

typedef int32_t DerivFilterType;
enum { DerivFilterSobel = 2, DerivFilterScharr = 5, DerivFilterPlain = 8 };

typedef int32_t EigenKernelType;
enum { EigenKernelSobelLeftward = 0, EigenKernelScharr = 1, EigenKernelSobel = 2 };

typedef int32_t FastNOptions; /* flags */
enum { FastNOptionOrientation = 1, FastNOptionNms = 2, FastNOptionCorner = 4, FastNOptionScore = 32 };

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

/* The library's one version record. */
VEMCV_VISIBLE const VersionRecord* VEMCV_CALL vemcvGetLibVersion(void);

/* |a - b| of two images, or of an image and a value. */
VEMCV_STATUS vemiAbsDiffC_16u_C1R(const uint16_t* pSrc, int32_t srcStep, uint16_t* pDst, int32_t dstStep,
                                  ImageSize roiSize, int32_t value);
VEMCV_STATUS vemiAbsDiffC_32f_C1R(const float* pSrc, int32_t srcStep, float* pDst, int32_t dstStep, ImageSize roiSize,
                                  float value);
VEMCV_STATUS vemiAbsDiffC_8u_C1R(const uint8_t* pSrc, int32_t srcStep, uint8_t* pDst, int32_t dstStep,
                                 ImageSize roiSize, int32_t value);
VEMCV_STATUS vemiAbsDiff_16u_C1R(const uint16_t* pSrc1, int32_t src1Step, const uint16_t* pSrc2, int32_t src2Step,
                                 uint16_t* pDst, int32_t dstStep, ImageSize roiSize);
VEMCV_STATUS vemiAbsDiff_32f_C1R(const float* pSrc1, int32_t src1Step, const float* pSrc2, int32_t src2Step,
                                 float* pDst, int32_t dstStep, ImageSize roiSize);
VEMCV_STATUS vemiAbsDiff_8u_C1R(const uint8_t* pSrc1, int32_t src1Step, const uint8_t* pSrc2, int32_t src2Step,
                                uint8_t* pDst, int32_t dstStep, ImageSize roiSize);
VEMCV_STATUS vemiAbsDiff_8u_C3R(const uint8_t* pSrc1, int32_t src1Step, const uint8_t* pSrc2, int32_t src2Step,
                                uint8_t* pDst, int32_t dstStep, ImageSize roiSize);

/* Accumulation into a float image: the source, its square, the product of two sources, and the running average
 * acc + (src - acc) * alpha. */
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
VEMCV_STATUS vemiAddWeighted_32f_C1R(const float* pSrc1, int32_t src1Step, const float* pSrc2, int32_t src2Step,
                                     float* pDst, int32_t dstStep, ImageSize roiSize, float alpha);
VEMCV_STATUS vemiAddWeighted_8u32f_C1IMR(const uint8_t* pSrc, int32_t srcStep, const uint8_t* pMask, int32_t maskStep,
                                         float* pSrcDst, int32_t srcDstStep, ImageSize roiSize, float alpha);
VEMCV_STATUS vemiAddWeighted_8u32f_C1IR(const uint8_t* pSrc, int32_t srcStep, float* pSrcDst, int32_t srcDstStep,
                                        ImageSize roiSize, float alpha);

/* One gradient value from three channels: the largest (norm 0), the mean (1) or the root of the mean square (2). */
VEMCV_STATUS vemiGradientColorToGray_16u_C3C1R(const uint16_t* pSrc, int32_t srcStep, uint16_t* pDst, int32_t dstStep,
                                               ImageSize roiSize, int32_t norm);
VEMCV_STATUS vemiGradientColorToGray_32f_C3C1R(const float* pSrc, int32_t srcStep, float* pDst, int32_t dstStep,
                                               ImageSize roiSize, int32_t norm);
VEMCV_STATUS vemiGradientColorToGray_8u_C3C1R(const uint8_t* pSrc, int32_t srcStep, uint8_t* pDst, int32_t dstStep,
                                              ImageSize roiSize, int32_t norm);

/* Stamps the pixels of the silhouette with the time and clears those older than the duration. */
VEMCV_STATUS vemiUpdateMotionHistory_16u32f_C1IR(const uint16_t* pSilhouette, int32_t silhStep, float* pMHI,
                                                 int32_t mhiStep, ImageSize roiSize, float timestamp, float duration);
VEMCV_STATUS vemiUpdateMotionHistory_32f_C1IR(const float* pSilhouette, int32_t silhStep, float* pMHI, int32_t mhiStep,
                                              ImageSize roiSize, float timestamp, float duration);
VEMCV_STATUS vemiUpdateMotionHistory_8u32f_C1IR(const uint8_t* pSilhouette, int32_t silhStep, float* pMHI,
                                                int32_t mhiStep, ImageSize roiSize, float timestamp, float duration);

/* Flat erosion and dilation: the smallest or largest pixel under the mask's set elements. The caller allocates the
 * specification and the work buffer in the sizes that GetSize reports; Init fills the specification, which must stay
 * where it is. */
typedef struct MorphologyBorderSpec MorphologyBorderSpec;
typedef struct MorphologyBorderSpec1u MorphologyBorderSpec1u;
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

/* The same with one specification for all types; the border value comes through a pointer. */
typedef struct ErodeDilateSpecL ErodeDilateSpecL;
VEMCV_STATUS vemiDilateGetBufferSize_L(ImageSize roiSize, ImageSize maskSize, int32_t dataType, int32_t numChannels,
                                       int32_t* pBufferSize);
VEMCV_STATUS vemiDilateGetSpecSize_L(ImageSize roiSize, ImageSize maskSize, int32_t* pSpecSize);
VEMCV_STATUS vemiDilateInit_L(ImageSize roiSize, const uint8_t* pMask, ImageSize maskSize, ErodeDilateSpecL* pSpec);
VEMCV_STATUS vemiErodeGetBufferSize_L(ImageSize roiSize, ImageSize maskSize, int32_t dataType, int32_t numChannels,
                                      int32_t* pBufferSize);
VEMCV_STATUS vemiErodeGetSpecSize_L(ImageSize roiSize, ImageSize maskSize, int32_t* pSpecSize);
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
VEMCV_STATUS vemiDilate_1u_C1R_L(const uint8_t* pSrc, int32_t srcStep, int32_t srcBitOffset, uint8_t* pDst,
                                 int32_t dstStep, int32_t dstBitOffset, ImageSize roiSize, BorderType borderType,
                                 const uint8_t* pBorderValue, const ErodeDilateSpecL* pSpec, uint8_t* pBuffer);
VEMCV_STATUS vemiErode_1u_C1R_L(const uint8_t* pSrc, int32_t srcStep, int32_t srcBitOffset, uint8_t* pDst,
                                int32_t dstStep, int32_t dstBitOffset, ImageSize roiSize, BorderType borderType,
                                const uint8_t* pBorderValue, const ErodeDilateSpecL* pSpec, uint8_t* pBuffer);

/* Opening, closing, top-hat, black-hat and gradient. */
typedef struct MorphAdvSpec MorphAdvSpec;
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
VEMCV_STATUS vemiMorphBlackhatBorder_1u_C1R(const uint8_t* pSrc, int32_t srcStep, int32_t srcBitOffset, uint8_t* pDst,
                                            int32_t dstStep, int32_t dstBitOffset, ImageSize roiSize,
                                            BorderType borderType, uint8_t borderValue, const MorphAdvSpec* pSpec,
                                            uint8_t* pBuffer);
VEMCV_STATUS vemiMorphCloseBorder_1u_C1R(const uint8_t* pSrc, int32_t srcStep, int32_t srcBitOffset, uint8_t* pDst,
                                         int32_t dstStep, int32_t dstBitOffset, ImageSize roiSize,
                                         BorderType borderType, uint8_t borderValue, const MorphAdvSpec* pSpec,
                                         uint8_t* pBuffer);
VEMCV_STATUS vemiMorphGradientBorder_1u_C1R(const uint8_t* pSrc, int32_t srcStep, int32_t srcBitOffset, uint8_t* pDst,
                                            int32_t dstStep, int32_t dstBitOffset, ImageSize roiSize,
                                            BorderType borderType, uint8_t borderValue, const MorphAdvSpec* pSpec,
                                            uint8_t* pBuffer);
VEMCV_STATUS vemiMorphOpenBorder_1u_C1R(const uint8_t* pSrc, int32_t srcStep, int32_t srcBitOffset, uint8_t* pDst,
                                        int32_t dstStep, int32_t dstBitOffset, ImageSize roiSize, BorderType borderType,
                                        uint8_t borderValue, const MorphAdvSpec* pSpec, uint8_t* pBuffer);
VEMCV_STATUS vemiMorphTophatBorder_1u_C1R(const uint8_t* pSrc, int32_t srcStep, int32_t srcBitOffset, uint8_t* pDst,
                                          int32_t dstStep, int32_t dstBitOffset, ImageSize roiSize,
                                          BorderType borderType, uint8_t borderValue, const MorphAdvSpec* pSpec,
                                          uint8_t* pBuffer);

/* The same with one specification for all types. SetMode chooses, among others, whether negative differences stay. */
typedef struct MorphSpecL MorphSpecL;
VEMCV_STATUS vemiMorphGetBufferSize_L(ImageSize roiSize, ImageSize maskSize, int32_t dataType, int32_t numChannels,
                                      int32_t* pBufferSize);
VEMCV_STATUS vemiMorphGetSpecSize_L(ImageSize roiSize, ImageSize maskSize, int32_t dataType, int32_t numChannels,
                                    int32_t* pSpecSize);
VEMCV_STATUS vemiMorphInit_L(ImageSize roiSize, const uint8_t* pMask, ImageSize maskSize, int32_t dataType,
                             int32_t numChannels, MorphSpecL* pSpec);
VEMCV_STATUS vemiMorphSetMode(int32_t mode, void* pSpec);
VEMCV_STATUS vemiMorphSetMode_L(int32_t mode, void* pSpec);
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
VEMCV_STATUS vemiMorphBlackhat_1u_C1R_L(const uint8_t* pSrc, int32_t srcStep, int32_t srcBitOffset, uint8_t* pDst,
                                        int32_t dstStep, int32_t dstBitOffset, ImageSize roiSize, BorderType borderType,
                                        const uint8_t* pBorderValue, const MorphSpecL* pSpec, uint8_t* pBuffer);
VEMCV_STATUS vemiMorphClose_1u_C1R_L(const uint8_t* pSrc, int32_t srcStep, int32_t srcBitOffset, uint8_t* pDst,
                                     int32_t dstStep, int32_t dstBitOffset, ImageSize roiSize, BorderType borderType,
                                     const uint8_t* pBorderValue, const MorphSpecL* pSpec, uint8_t* pBuffer);
VEMCV_STATUS vemiMorphGradient_1u_C1R_L(const uint8_t* pSrc, int32_t srcStep, int32_t srcBitOffset, uint8_t* pDst,
                                        int32_t dstStep, int32_t dstBitOffset, ImageSize roiSize, BorderType borderType,
                                        const uint8_t* pBorderValue, const MorphSpecL* pSpec, uint8_t* pBuffer);
VEMCV_STATUS vemiMorphOpen_1u_C1R_L(const uint8_t* pSrc, int32_t srcStep, int32_t srcBitOffset, uint8_t* pDst,
                                    int32_t dstStep, int32_t dstBitOffset, ImageSize roiSize, BorderType borderType,
                                    const uint8_t* pBorderValue, const MorphSpecL* pSpec, uint8_t* pBuffer);
VEMCV_STATUS vemiMorphTophat_1u_C1R_L(const uint8_t* pSrc, int32_t srcStep, int32_t srcBitOffset, uint8_t* pDst,
                                      int32_t dstStep, int32_t dstBitOffset, ImageSize roiSize, BorderType borderType,
                                      const uint8_t* pBorderValue, const MorphSpecL* pSpec, uint8_t* pBuffer);

/* Grayscale erosion and dilation: the mask's values are added to the pixels. */
typedef struct MorphGraySpec MorphGraySpec;
VEMCV_STATUS vemiGrayDilateBorder_32f_C1R(const float* pSrc, int32_t srcStep, float* pDst, int32_t dstStep,
                                          ImageSize roiSize, BorderType border, const MorphGraySpec* pSpec);
VEMCV_STATUS vemiGrayDilateBorder_8u_C1R(const uint8_t* pSrc, int32_t srcStep, uint8_t* pDst, int32_t dstStep,
                                         ImageSize roiSize, BorderType border, const MorphGraySpec* pSpec);
VEMCV_STATUS vemiGrayErodeBorder_32f_C1R(const float* pSrc, int32_t srcStep, float* pDst, int32_t dstStep,
                                         ImageSize roiSize, BorderType border, const MorphGraySpec* pSpec);
VEMCV_STATUS vemiGrayErodeBorder_8u_C1R(const uint8_t* pSrc, int32_t srcStep, uint8_t* pDst, int32_t dstStep,
                                        ImageSize roiSize, BorderType border, const MorphGraySpec* pSpec);
VEMCV_STATUS vemiMorphGrayGetSize_32f_C1R(ImageSize roiSize, const float* pMask, ImageSize maskSize, int32_t* pSize);
VEMCV_STATUS vemiMorphGrayGetSize_8u_C1R(ImageSize roiSize, const int32_t* pMask, ImageSize maskSize, int32_t* pSize);
VEMCV_STATUS vemiMorphGrayInit_32f_C1R(MorphGraySpec* pSpec, ImageSize roiSize, const float* pMask, ImageSize maskSize,
                                       ImagePoint anchor);
VEMCV_STATUS vemiMorphGrayInit_8u_C1R(MorphGraySpec* pSpec, ImageSize roiSize, const int32_t* pMask, ImageSize maskSize,
                                      ImagePoint anchor);

/* Reconstruction of the image in place: the marker grows (shrinks) under the mask until nothing changes. */
VEMCV_STATUS vemiMorphReconstructDilate_16u_C1IR(const uint16_t* pSrc, int32_t srcStep, uint16_t* pSrcDst,
                                                 int32_t srcDstStep, ImageSize roiSize, uint8_t* pBuffer, int32_t norm);
VEMCV_STATUS vemiMorphReconstructDilate_32f_C1IR(const float* pSrc, int32_t srcStep, float* pSrcDst, int32_t srcDstStep,
                                                 ImageSize roiSize, uint8_t* pBuffer, int32_t norm);
VEMCV_STATUS vemiMorphReconstructDilate_64f_C1IR(const double* pSrc, int32_t srcStep, double* pSrcDst,
                                                 int32_t srcDstStep, ImageSize roiSize, uint8_t* pBuffer, int32_t norm);
VEMCV_STATUS vemiMorphReconstructDilate_8u_C1IR(const uint8_t* pSrc, int32_t srcStep, uint8_t* pSrcDst,
                                                int32_t srcDstStep, ImageSize roiSize, uint8_t* pBuffer, int32_t norm);
VEMCV_STATUS vemiMorphReconstructErode_16u_C1IR(const uint16_t* pSrc, int32_t srcStep, uint16_t* pSrcDst,
                                                int32_t srcDstStep, ImageSize roiSize, uint8_t* pBuffer, int32_t norm);
VEMCV_STATUS vemiMorphReconstructErode_32f_C1IR(const float* pSrc, int32_t srcStep, float* pSrcDst, int32_t srcDstStep,
                                                ImageSize roiSize, uint8_t* pBuffer, int32_t norm);
VEMCV_STATUS vemiMorphReconstructErode_64f_C1IR(const double* pSrc, int32_t srcStep, double* pSrcDst,
                                                int32_t srcDstStep, ImageSize roiSize, uint8_t* pBuffer, int32_t norm);
VEMCV_STATUS vemiMorphReconstructErode_8u_C1IR(const uint8_t* pSrc, int32_t srcStep, uint8_t* pSrcDst,
                                               int32_t srcDstStep, ImageSize roiSize, uint8_t* pBuffer, int32_t norm);
VEMCV_STATUS vemiMorphReconstructGetBufferSize(ImageSize roiSize, int32_t dataType, int32_t numChannels,
                                               int32_t* pBufferSize);

/* The two halves of a separable filter. The row filter writes each row through the caller's pointer for it; the column
 * filter makes destination row y of the rows y .. y + kernelSize - 1 of such pointers. Low_16s computes in 16 bits. */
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

/* Gaussian smoothing. GetBufferSize reports the sizes of specification and work buffer; Init fills the specification,
 * which must stay where it is. FilterGaussianBorder takes the border type from the specification. */
typedef struct FilterGaussianSpec FilterGaussianSpec;
typedef struct FilterGaussianSpecL FilterGaussianSpecL;
VEMCV_STATUS vemiFilterGaussianGetBufferSize(ImageSize roiSize, int32_t kernelSize, int32_t dataType,
                                             int32_t numChannels, int32_t* pSpecSize, int32_t* pBufferSize);
VEMCV_STATUS vemiFilterGaussianGetBufferSize_L(ImageSize roiSize, int32_t kernelSize, int32_t dataType,
                                               int32_t borderType, int32_t numChannels, int32_t* pBufferSize);
VEMCV_STATUS vemiFilterGaussianGetSpecSize(int32_t kernelSize, int32_t dataType, int32_t numChannels,
                                           int32_t* pSpecSize, int32_t* pInitBufferSize);
VEMCV_STATUS vemiFilterGaussianGetSpecSize_L(int32_t kernelSize, int32_t dataType, int32_t numChannels,
                                             int32_t* pSpecSize, int32_t* pInitBufferSize);
VEMCV_STATUS vemiFilterGaussianInit(ImageSize roiSize, int32_t kernelSize, float sigma, int32_t borderType,
                                    int32_t dataType, int32_t numChannels, FilterGaussianSpec* pSpec, uint8_t* pBuffer);
VEMCV_STATUS vemiFilterGaussianInit_L(ImageSize roiSize, int32_t kernelSize, float sigma, int32_t borderType,
                                      int32_t dataType, int32_t numChannels, FilterGaussianSpecL* pSpec,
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
                                        ImageSize roiSize, int32_t borderType, const int16_t* pBorderValue,
                                        const FilterGaussianSpec* pSpec, uint8_t* pBuffer);
VEMCV_STATUS vemiFilterGaussian_16s_C3R(const int16_t* pSrc, int32_t srcStep, int16_t* pDst, int32_t dstStep,
                                        ImageSize roiSize, int32_t borderType, const int16_t* pBorderValue,
                                        const FilterGaussianSpec* pSpec, uint8_t* pBuffer);
VEMCV_STATUS vemiFilterGaussian_16u_C1R(const uint16_t* pSrc, int32_t srcStep, uint16_t* pDst, int32_t dstStep,
                                        ImageSize roiSize, int32_t borderType, const uint16_t* pBorderValue,
                                        const FilterGaussianSpec* pSpec, uint8_t* pBuffer);
VEMCV_STATUS vemiFilterGaussian_16u_C3R(const uint16_t* pSrc, int32_t srcStep, uint16_t* pDst, int32_t dstStep,
                                        ImageSize roiSize, int32_t borderType, const uint16_t* pBorderValue,
                                        const FilterGaussianSpec* pSpec, uint8_t* pBuffer);
VEMCV_STATUS vemiFilterGaussian_32f_C1R(const float* pSrc, int32_t srcStep, float* pDst, int32_t dstStep,
                                        ImageSize roiSize, int32_t borderType, const float* pBorderValue,
                                        const FilterGaussianSpec* pSpec, uint8_t* pBuffer);
VEMCV_STATUS vemiFilterGaussian_32f_C3R(const float* pSrc, int32_t srcStep, float* pDst, int32_t dstStep,
                                        ImageSize roiSize, int32_t borderType, const float* pBorderValue,
                                        const FilterGaussianSpec* pSpec, uint8_t* pBuffer);
VEMCV_STATUS vemiFilterGaussian_16s_C1R_L(const int16_t* pSrc, int32_t srcStep, int16_t* pDst, int32_t dstStep,
                                          ImageSize roiSize, int32_t borderType, const int16_t* pBorderValue,
                                          const FilterGaussianSpecL* pSpec, uint8_t* pBuffer);
VEMCV_STATUS vemiFilterGaussian_16u_C1R_L(const uint16_t* pSrc, int32_t srcStep, uint16_t* pDst, int32_t dstStep,
                                          ImageSize roiSize, int32_t borderType, const uint16_t* pBorderValue,
                                          const FilterGaussianSpecL* pSpec, uint8_t* pBuffer);
VEMCV_STATUS vemiFilterGaussian_32f_C1R_L(const float* pSrc, int32_t srcStep, float* pDst, int32_t dstStep,
                                          ImageSize roiSize, int32_t borderType, const float* pBorderValue,
                                          const FilterGaussianSpecL* pSpec, uint8_t* pBuffer);
VEMCV_STATUS vemiFilterGaussian_16s_C3R_L(const int16_t* pSrc, int32_t srcStep, int16_t* pDst, int32_t dstStep,
                                          ImageSize roiSize, int32_t borderType, const int16_t* pBorderValue,
                                          const FilterGaussianSpecL* pSpec, uint8_t* pBuffer);
VEMCV_STATUS vemiFilterGaussian_16u_C3R_L(const uint16_t* pSrc, int32_t srcStep, uint16_t* pDst, int32_t dstStep,
                                          ImageSize roiSize, int32_t borderType, const uint16_t* pBorderValue,
                                          const FilterGaussianSpecL* pSpec, uint8_t* pBuffer);
VEMCV_STATUS vemiFilterGaussian_32f_C3R_L(const float* pSrc, int32_t srcStep, float* pDst, int32_t dstStep,
                                          ImageSize roiSize, int32_t borderType, const float* pBorderValue,
                                          const FilterGaussianSpecL* pSpec, uint8_t* pBuffer);
VEMCV_STATUS vemiFilterGaussian_8u_C1R(const uint8_t* pSrc, int32_t srcStep, uint8_t* pDst, int32_t dstStep,
                                       ImageSize roiSize, int32_t borderType, const uint8_t* pBorderValue,
                                       const FilterGaussianSpec* pSpec, uint8_t* pBuffer);
VEMCV_STATUS vemiFilterGaussian_8u_C3R(const uint8_t* pSrc, int32_t srcStep, uint8_t* pDst, int32_t dstStep,
                                       ImageSize roiSize, int32_t borderType, const uint8_t* pBorderValue,
                                       const FilterGaussianSpec* pSpec, uint8_t* pBuffer);
VEMCV_STATUS vemiFilterGaussian_8u_C1R_L(const uint8_t* pSrc, int32_t srcStep, uint8_t* pDst, int32_t dstStep,
                                         ImageSize roiSize, int32_t borderType, const uint8_t* pBorderValue,
                                         const FilterGaussianSpecL* pSpec, uint8_t* pBuffer);
VEMCV_STATUS vemiFilterGaussian_8u_C3R_L(const uint8_t* pSrc, int32_t srcStep, uint8_t* pDst, int32_t dstStep,
                                         ImageSize roiSize, int32_t borderType, const uint8_t* pBorderValue,
                                         const FilterGaussianSpecL* pSpec, uint8_t* pBuffer);

/* Laplacian, mean and mixed second derivative over 3x3 or 5x5 pixels. */
VEMCV_STATUS vemiFilterLaplacianBorder_32f_C1R(const float* pSrc, int32_t srcStep, float* pDst, int32_t dstStep,
                                               ImageSize roiSize, int32_t mask, int32_t borderType, float borderValue,
                                               uint8_t* pBuffer);
VEMCV_STATUS vemiFilterLaplacianBorder_8u16s_C1R(const uint8_t* pSrc, int32_t srcStep, int16_t* pDst, int32_t dstStep,
                                                 ImageSize roiSize, int32_t mask, int32_t borderType,
                                                 uint8_t borderValue, uint8_t* pBuffer);
VEMCV_STATUS vemiFilterLaplacianGetBufferSize_32f_C1R(ImageSize roiSize, int32_t mask, int32_t* pBufferSize);
VEMCV_STATUS vemiFilterLaplacianGetBufferSize_8u16s_C1R(ImageSize roiSize, int32_t mask, int32_t* pBufferSize);
VEMCV_STATUS vemiFilterLowpassBorder_32f_C1R(const float* pSrc, int32_t srcStep, float* pDst, int32_t dstStep,
                                             ImageSize roiSize, int32_t mask, int32_t borderType, float borderValue,
                                             uint8_t* pBuffer);
VEMCV_STATUS vemiFilterLowpassBorder_8u_C1R(const uint8_t* pSrc, int32_t srcStep, uint8_t* pDst, int32_t dstStep,
                                            ImageSize roiSize, int32_t mask, int32_t borderType, uint8_t borderValue,
                                            uint8_t* pBuffer);
VEMCV_STATUS vemiFilterLowpassGetBufferSize_32f_C1R(ImageSize roiSize, int32_t mask, int32_t* pBufferSize);
VEMCV_STATUS vemiFilterLowpassGetBufferSize_8u_C1R(ImageSize roiSize, int32_t mask, int32_t* pBufferSize);
VEMCV_STATUS vemiFilterSobelCrossGetBufferSize_8u16s_C1R(ImageSize roiSize, int32_t mask, int32_t* pBufferSize);
VEMCV_STATUS vemiFilterSobelCrossBorder_32f_C1R(const float* pSrc, int32_t srcStep, float* pDst, int32_t dstStep,
                                                ImageSize roiSize, int32_t mask, int32_t borderType, float borderValue,
                                                uint8_t* pBuffer);
VEMCV_STATUS vemiFilterSobelCrossBorder_8u16s_C1R(const uint8_t* pSrc, int32_t srcStep, int16_t* pDst, int32_t dstStep,
                                                  ImageSize roiSize, int32_t mask, int32_t borderType,
                                                  uint8_t borderValue, uint8_t* pBuffer);
VEMCV_STATUS vemiFilterSobelCrossGetBufferSize_32f_C1R(ImageSize roiSize, int32_t mask, int32_t* pBufferSize);

/* The taps of a Sobel derivative kernel. */
VEMCV_STATUS vemiGenSobelKernel_16s(int16_t* pDst, int32_t kernelSize, int32_t order, int32_t sign);
VEMCV_STATUS vemiGenSobelKernel_32f(float* pDst, int32_t kernelSize, int32_t order, int32_t sign);

/* Any separable filter in one call, with integer taps and a divisor or with float taps. */
typedef struct SeparableSpec SeparableSpec;
VEMCV_STATUS vemiFilterSeparableGetBufferSize(ImageSize roiSize, ImageSize kernelSize, int32_t dataType,
                                              int32_t kernelType, int32_t numChannels, int32_t* pBufferSize);
VEMCV_STATUS vemiFilterSeparableGetBufferSize_L(ImageSize roiSize, ImageSize kernelSize, int32_t dataType,
                                                int32_t kernelType, int32_t numChannels, int32_t* pBufferSize);
VEMCV_STATUS vemiFilterSeparableGetSpecSize(ImageSize kernelSize, int32_t kernelType, int32_t numChannels,
                                            int32_t* pSpecSize);
VEMCV_STATUS vemiFilterSeparableGetSpecSize_L(ImageSize kernelSize, int32_t kernelType, int32_t numChannels,
                                              int32_t* pSpecSize);
VEMCV_STATUS vemiFilterSeparableInit_16s(const int16_t* pRowKernel, const int16_t* pColumnKernel, ImageSize kernelSize,
                                         int32_t divisor, int32_t reserved, int32_t dataType, int32_t numChannels,
                                         SeparableSpec* pSpec);
VEMCV_STATUS vemiFilterSeparableInit_16s_L(const int16_t* pRowKernel, const int16_t* pColumnKernel,
                                           ImageSize kernelSize, int32_t divisor, int32_t reserved, int32_t dataType,
                                           int32_t numChannels, SeparableSpec* pSpec);
VEMCV_STATUS vemiFilterSeparableInit_32f(const float* pRowKernel, const float* pColumnKernel, ImageSize kernelSize,
                                         int32_t dataType, int32_t numChannels, SeparableSpec* pSpec);
VEMCV_STATUS vemiFilterSeparableInit_32f_L(const float* pRowKernel, const float* pColumnKernel, ImageSize kernelSize,
                                           int32_t dataType, int32_t numChannels, SeparableSpec* pSpec);
VEMCV_STATUS vemiFilterSeparable_16s_C1R(const int16_t* pSrc, int32_t srcStep, int16_t* pDst, int32_t dstStep,
                                         ImageSize roiSize, int32_t borderType, int16_t borderValue,
                                         const SeparableSpec* pSpec, uint8_t* pBuffer);
VEMCV_STATUS vemiFilterSeparable_16s_C1R_L(const int16_t* pSrc, int32_t srcStep, int16_t* pDst, int32_t dstStep,
                                           ImageSize roiSize, int32_t borderType, int16_t borderValue,
                                           const SeparableSpec* pSpec, uint8_t* pBuffer);
VEMCV_STATUS vemiFilterSeparable_16s_C3R(const int16_t* pSrc, int32_t srcStep, int16_t* pDst, int32_t dstStep,
                                         ImageSize roiSize, int32_t borderType, const int16_t* pBorderValue,
                                         const SeparableSpec* pSpec, uint8_t* pBuffer);
VEMCV_STATUS vemiFilterSeparable_16s_C3R_L(const int16_t* pSrc, int32_t srcStep, int16_t* pDst, int32_t dstStep,
                                           ImageSize roiSize, int32_t borderType, const int16_t* pBorderValue,
                                           const SeparableSpec* pSpec, uint8_t* pBuffer);
VEMCV_STATUS vemiFilterSeparable_16s_C4R(const int16_t* pSrc, int32_t srcStep, int16_t* pDst, int32_t dstStep,
                                         ImageSize roiSize, int32_t borderType, const int16_t* pBorderValue,
                                         const SeparableSpec* pSpec, uint8_t* pBuffer);
VEMCV_STATUS vemiFilterSeparable_16s_C4R_L(const int16_t* pSrc, int32_t srcStep, int16_t* pDst, int32_t dstStep,
                                           ImageSize roiSize, int32_t borderType, const int16_t* pBorderValue,
                                           const SeparableSpec* pSpec, uint8_t* pBuffer);
VEMCV_STATUS vemiFilterSeparable_16u_C1R(const uint16_t* pSrc, int32_t srcStep, uint16_t* pDst, int32_t dstStep,
                                         ImageSize roiSize, int32_t borderType, uint16_t borderValue,
                                         const SeparableSpec* pSpec, uint8_t* pBuffer);
VEMCV_STATUS vemiFilterSeparable_16u_C1R_L(const uint16_t* pSrc, int32_t srcStep, uint16_t* pDst, int32_t dstStep,
                                           ImageSize roiSize, int32_t borderType, uint16_t borderValue,
                                           const SeparableSpec* pSpec, uint8_t* pBuffer);
VEMCV_STATUS vemiFilterSeparable_16u_C3R(const uint16_t* pSrc, int32_t srcStep, uint16_t* pDst, int32_t dstStep,
                                         ImageSize roiSize, int32_t borderType, const uint16_t* pBorderValue,
                                         const SeparableSpec* pSpec, uint8_t* pBuffer);
VEMCV_STATUS vemiFilterSeparable_16u_C3R_L(const uint16_t* pSrc, int32_t srcStep, uint16_t* pDst, int32_t dstStep,
                                           ImageSize roiSize, int32_t borderType, const uint16_t* pBorderValue,
                                           const SeparableSpec* pSpec, uint8_t* pBuffer);
VEMCV_STATUS vemiFilterSeparable_16u_C4R(const uint16_t* pSrc, int32_t srcStep, uint16_t* pDst, int32_t dstStep,
                                         ImageSize roiSize, int32_t borderType, const uint16_t* pBorderValue,
                                         const SeparableSpec* pSpec, uint8_t* pBuffer);
VEMCV_STATUS vemiFilterSeparable_16u_C4R_L(const uint16_t* pSrc, int32_t srcStep, uint16_t* pDst, int32_t dstStep,
                                           ImageSize roiSize, int32_t borderType, const uint16_t* pBorderValue,
                                           const SeparableSpec* pSpec, uint8_t* pBuffer);
VEMCV_STATUS vemiFilterSeparable_32f_C1R(const float* pSrc, int32_t srcStep, float* pDst, int32_t dstStep,
                                         ImageSize roiSize, int32_t borderType, float borderValue,
                                         const SeparableSpec* pSpec, uint8_t* pBuffer);
VEMCV_STATUS vemiFilterSeparable_32f_C1R_L(const float* pSrc, int32_t srcStep, float* pDst, int32_t dstStep,
                                           ImageSize roiSize, int32_t borderType, float borderValue,
                                           const SeparableSpec* pSpec, uint8_t* pBuffer);
VEMCV_STATUS vemiFilterSeparable_32f_C3R(const float* pSrc, int32_t srcStep, float* pDst, int32_t dstStep,
                                         ImageSize roiSize, int32_t borderType, const float* pBorderValue,
                                         const SeparableSpec* pSpec, uint8_t* pBuffer);
VEMCV_STATUS vemiFilterSeparable_32f_C3R_L(const float* pSrc, int32_t srcStep, float* pDst, int32_t dstStep,
                                           ImageSize roiSize, int32_t borderType, const float* pBorderValue,
                                           const SeparableSpec* pSpec, uint8_t* pBuffer);
VEMCV_STATUS vemiFilterSeparable_32f_C4R(const float* pSrc, int32_t srcStep, float* pDst, int32_t dstStep,
                                         ImageSize roiSize, int32_t borderType, const float* pBorderValue,
                                         const SeparableSpec* pSpec, uint8_t* pBuffer);
VEMCV_STATUS vemiFilterSeparable_32f_C4R_L(const float* pSrc, int32_t srcStep, float* pDst, int32_t dstStep,
                                           ImageSize roiSize, int32_t borderType, const float* pBorderValue,
                                           const SeparableSpec* pSpec, uint8_t* pBuffer);
VEMCV_STATUS vemiFilterSeparable_8u16s_C1R(const uint8_t* pSrc, int32_t srcStep, int16_t* pDst, int32_t dstStep,
                                           ImageSize roiSize, int32_t borderType, uint8_t borderValue,
                                           const SeparableSpec* pSpec, uint8_t* pBuffer);
VEMCV_STATUS vemiFilterSeparable_8u16s_C1R_L(const uint8_t* pSrc, int32_t srcStep, int16_t* pDst, int32_t dstStep,
                                             ImageSize roiSize, int32_t borderType, uint8_t borderValue,
                                             const SeparableSpec* pSpec, uint8_t* pBuffer);
VEMCV_STATUS vemiFilterSeparable_8u16s_C3R(const uint8_t* pSrc, int32_t srcStep, int16_t* pDst, int32_t dstStep,
                                           ImageSize roiSize, int32_t borderType, const uint8_t* pBorderValue,
                                           const SeparableSpec* pSpec, uint8_t* pBuffer);
VEMCV_STATUS vemiFilterSeparable_8u16s_C3R_L(const uint8_t* pSrc, int32_t srcStep, int16_t* pDst, int32_t dstStep,
                                             ImageSize roiSize, int32_t borderType, const uint8_t* pBorderValue,
                                             const SeparableSpec* pSpec, uint8_t* pBuffer);
VEMCV_STATUS vemiFilterSeparable_8u16s_C4R(const uint8_t* pSrc, int32_t srcStep, int16_t* pDst, int32_t dstStep,
                                           ImageSize roiSize, int32_t borderType, const uint8_t* pBorderValue,
                                           const SeparableSpec* pSpec, uint8_t* pBuffer);
VEMCV_STATUS vemiFilterSeparable_8u16s_C4R_L(const uint8_t* pSrc, int32_t srcStep, int16_t* pDst, int32_t dstStep,
                                             ImageSize roiSize, int32_t borderType, const uint8_t* pBorderValue,
                                             const SeparableSpec* pSpec, uint8_t* pBuffer);
VEMCV_STATUS vemiFilterSeparable_8u_C1R(const uint8_t* pSrc, int32_t srcStep, uint8_t* pDst, int32_t dstStep,
                                        ImageSize roiSize, int32_t borderType, uint8_t borderValue,
                                        const SeparableSpec* pSpec, uint8_t* pBuffer);
VEMCV_STATUS vemiFilterSeparable_8u_C1R_L(const uint8_t* pSrc, int32_t srcStep, uint8_t* pDst, int32_t dstStep,
                                          ImageSize roiSize, int32_t borderType, uint8_t borderValue,
                                          const SeparableSpec* pSpec, uint8_t* pBuffer);
VEMCV_STATUS vemiFilterSeparable_8u_C3R(const uint8_t* pSrc, int32_t srcStep, uint8_t* pDst, int32_t dstStep,
                                        ImageSize roiSize, int32_t borderType, const uint8_t* pBorderValue,
                                        const SeparableSpec* pSpec, uint8_t* pBuffer);
VEMCV_STATUS vemiFilterSeparable_8u_C3R_L(const uint8_t* pSrc, int32_t srcStep, uint8_t* pDst, int32_t dstStep,
                                          ImageSize roiSize, int32_t borderType, const uint8_t* pBorderValue,
                                          const SeparableSpec* pSpec, uint8_t* pBuffer);
VEMCV_STATUS vemiFilterSeparable_8u_C4R(const uint8_t* pSrc, int32_t srcStep, uint8_t* pDst, int32_t dstStep,
                                        ImageSize roiSize, int32_t borderType, const uint8_t* pBorderValue,
                                        const SeparableSpec* pSpec, uint8_t* pBuffer);
VEMCV_STATUS vemiFilterSeparable_8u_C4R_L(const uint8_t* pSrc, int32_t srcStep, uint8_t* pDst, int32_t dstStep,
                                          ImageSize roiSize, int32_t borderType, const uint8_t* pBorderValue,
                                          const SeparableSpec* pSpec, uint8_t* pBuffer);

/* Eigenvalues and eigenvectors of each pixel's gradient covariance (six floats a pixel), its smaller eigenvalue alone,
 * the Harris corner response, the suppression of lines, and the positions of 3x3 peaks. */
VEMCV_STATUS vemiEigenValsVecsBorder_32f_C1R(const float* pSrc, int32_t srcStep, float* pDst, int32_t dstStep,
                                             ImageSize roiSize, int32_t kernType, int32_t apertureSize,
                                             int32_t avgWindow, int32_t borderType, float borderValue,
                                             uint8_t* pBuffer);
VEMCV_STATUS vemiEigenValsVecsBorder_8u32f_C1R(const uint8_t* pSrc, int32_t srcStep, float* pDst, int32_t dstStep,
                                               ImageSize roiSize, int32_t kernType, int32_t apertureSize,
                                               int32_t avgWindow, int32_t borderType, uint8_t borderValue,
                                               uint8_t* pBuffer);
VEMCV_STATUS vemiEigenValsVecsGetBufferSize_32f_C1R(ImageSize roiSize, int32_t apertureSize, int32_t avgWindow,
                                                    int32_t* pBufferSize);
VEMCV_STATUS vemiEigenValsVecsGetBufferSize_8u32f_C1R(ImageSize roiSize, int32_t apertureSize, int32_t avgWindow,
                                                      int32_t* pBufferSize);
VEMCV_STATUS vemiEigenValsVecs_32f_C1R(const float* pSrc, int32_t srcStep, float* pDst, int32_t dstStep,
                                       ImageSize roiSize, int32_t kernType, int32_t apertureSize, int32_t avgWindow,
                                       uint8_t* pBuffer);
VEMCV_STATUS vemiEigenValsVecs_8u32f_C1R(const uint8_t* pSrc, int32_t srcStep, float* pDst, int32_t dstStep,
                                         ImageSize roiSize, int32_t kernType, int32_t apertureSize, int32_t avgWindow,
                                         uint8_t* pBuffer);
VEMCV_STATUS vemiMinEigenValBorder_32f_C1R(const float* pSrc, int32_t srcStep, float* pDst, int32_t dstStep,
                                           ImageSize roiSize, int32_t kernType, int32_t apertureSize, int32_t avgWindow,
                                           int32_t borderType, float borderValue, uint8_t* pBuffer);
VEMCV_STATUS vemiMinEigenValBorder_8u32f_C1R(const uint8_t* pSrc, int32_t srcStep, float* pDst, int32_t dstStep,
                                             ImageSize roiSize, int32_t kernType, int32_t apertureSize,
                                             int32_t avgWindow, int32_t borderType, uint8_t borderValue,
                                             uint8_t* pBuffer);
VEMCV_STATUS vemiMinEigenValGetBufferSize_32f_C1R(ImageSize roiSize, int32_t apertureSize, int32_t avgWindow,
                                                  int32_t* pBufferSize);
VEMCV_STATUS vemiMinEigenValGetBufferSize_8u32f_C1R(ImageSize roiSize, int32_t apertureSize, int32_t avgWindow,
                                                    int32_t* pBufferSize);
VEMCV_STATUS vemiMinEigenVal_32f_C1R(const float* pSrc, int32_t srcStep, float* pDst, int32_t dstStep,
                                     ImageSize roiSize, int32_t kernType, int32_t apertureSize, int32_t avgWindow,
                                     uint8_t* pBuffer);
VEMCV_STATUS vemiMinEigenVal_8u32f_C1R(const uint8_t* pSrc, int32_t srcStep, float* pDst, int32_t dstStep,
                                       ImageSize roiSize, int32_t kernType, int32_t apertureSize, int32_t avgWindow,
                                       uint8_t* pBuffer);
VEMCV_STATUS vemiHarrisCornerGetBufferSize(ImageSize roiSize, int32_t filterMask, int32_t avgWndSize, int32_t dataType,
                                           int32_t numChannels, int32_t* pBufferSize);
VEMCV_STATUS vemiHarrisCorner_32f_C1R(const float* pSrc, int32_t srcStep, float* pDst, int32_t dstStep,
                                      ImageSize roiSize, int32_t filterType, int32_t filterMask, int32_t avgWndSize,
                                      float k, float scale, int32_t borderType, float borderValue, uint8_t* pBuffer);
VEMCV_STATUS vemiHarrisCorner_8u32f_C1R(const uint8_t* pSrc, int32_t srcStep, float* pDst, int32_t dstStep,
                                        ImageSize roiSize, int32_t filterType, int32_t filterMask, int32_t avgWndSize,
                                        float k, float scale, int32_t borderType, uint8_t borderValue,
                                        uint8_t* pBuffer);
VEMCV_STATUS vemiLineSuppressionGetBufferSize(ImageSize roiSize, int32_t filterMask, int32_t avgWndSize,
                                              int32_t dataType, int32_t numChannels, int32_t* pBufferSize);
VEMCV_STATUS vemiLineSuppression_8u_C1R(const uint8_t* pSrc, int32_t srcStep, const uint8_t* pFeature,
                                        int32_t featureStep, uint8_t* pDst, int32_t dstStep, ImageSize roiSize,
                                        int32_t filterType, int32_t filterMask, int32_t avgWndSize, float threshold,
                                        int32_t borderType, uint8_t borderValue, uint8_t* pBuffer);
VEMCV_STATUS vemiFindPeaks3x3GetBufferSize_32f_C1R(int32_t roiWidth, int32_t* pBufferSize);
VEMCV_STATUS vemiFindPeaks3x3GetBufferSize_32s_C1R(int32_t roiWidth, int32_t* pBufferSize);
VEMCV_STATUS vemiFindPeaks3x3_32f_C1R(const float* pSrc, int32_t srcStep, ImageSize roiSize, float threshold,
                                      ImagePoint* pPeak, int32_t maxPeakCount, int32_t* pPeakCount, int32_t norm,
                                      int32_t borderWidth, uint8_t* pBuffer);
VEMCV_STATUS vemiFindPeaks3x3_32s_C1R(const int32_t* pSrc, int32_t srcStep, ImageSize roiSize, int32_t threshold,
                                      ImagePoint* pPeak, int32_t maxPeakCount, int32_t* pPeakCount, int32_t norm,
                                      int32_t borderWidth, uint8_t* pBuffer);

/* Canny edges, from given derivatives or from the image itself: 255 on an edge, else 0. */
VEMCV_STATUS vemiCannyGetSize(ImageSize roi, int32_t* pBufferSize);
VEMCV_STATUS vemiCannyGetSize_L(ImageSize roi, int32_t* pBufferSize);
VEMCV_STATUS vemiCanny_16s8u_C1R(const int16_t* pSrcDx, int32_t srcDxStep, const int16_t* pSrcDy, int32_t srcDyStep,
                                 uint8_t* pDstEdges, int32_t dstEdgeStep, ImageSize roi, float lowThreshold,
                                 float highThreshold, uint8_t* pBuffer);
VEMCV_STATUS vemiCanny_16s8u_C1R_L(const int16_t* pSrcDx, int32_t srcDxStep, const int16_t* pSrcDy, int32_t srcDyStep,
                                   uint8_t* pDstEdges, int32_t dstEdgeStep, ImageSize roi, float lowThreshold,
                                   float highThreshold, int32_t norm, uint8_t* pBuffer);
VEMCV_STATUS vemiCanny_32f8u_C1R(const float* pSrcDx, int32_t srcDxStep, const float* pSrcDy, int32_t srcDyStep,
                                 uint8_t* pDstEdges, int32_t dstEdgeStep, ImageSize roi, float lowThreshold,
                                 float highThreshold, uint8_t* pBuffer);
VEMCV_STATUS vemiCanny_32f8u_C1R_L(const float* pSrcDx, int32_t srcDxStep, const float* pSrcDy, int32_t srcDyStep,
                                   uint8_t* pDstEdges, int32_t dstEdgeStep, ImageSize roi, float lowThreshold,
                                   float highThreshold, int32_t norm, uint8_t* pBuffer);
VEMCV_STATUS vemiCannyBorderGetSize(ImageSize roiSize, int32_t unused1, int32_t mask, int32_t unused2,
                                    int32_t* pBufferSize);
VEMCV_STATUS vemiCannyBorder_8u_C1R(const uint8_t* pSrc, int32_t srcStep, uint8_t* pDst, int32_t dstStep,
                                    ImageSize roiSize, int32_t filterType, int32_t mask, int32_t borderType,
                                    uint8_t borderValue, float lowThresh, float highThresh, int32_t norm,
                                    uint8_t* pBuffer);

/* FAST corners: a map, and the list made of it. */
typedef struct FastNSpec FastNSpec;
typedef struct {
    int32_t x, y;
    int32_t darker; /* 1 when the arc is darker than the centre */
    int32_t bin;    /* of the orientation, or -1 */
    float angle;    /* where the bin begins, in degrees, or -1 */
    float score;    /* or -1 */
} FastNCornerRecord;
VEMCV_STATUS vemiFastNGetSize(ImageSize srcSize, int32_t circleRadius, int32_t N, int32_t orientationBins,
                              int32_t option, int32_t dataType, int32_t nChannels, int32_t* pSpecSize);
VEMCV_STATUS vemiFastNInit(ImageSize srcSize, int32_t circleRadius, int32_t N, int32_t orientationBins, int32_t option,
                           float threshold, int32_t dataType, int32_t nChannels, FastNSpec* pSpec);
VEMCV_STATUS vemiFastNGetBufferSize(const FastNSpec* pSpec, ImageSize roiSize, int32_t* pBufferSize);
VEMCV_STATUS vemiFastN_8u_C1R(const uint8_t* pSrc, int32_t srcStep, uint8_t* pDstCorner, int32_t dstCornerStep,
                              uint8_t* pDstScore, int32_t dstScoreStep, int32_t* pNumCorner, ImagePoint srcRoiOffset,
                              ImageSize roiSize, const FastNSpec* pSpec, uint8_t* pBuffer);
VEMCV_STATUS vemiFastN2DToVec_8u(const uint8_t* pSrcCorner, int32_t srcCornerStep, const uint8_t* pSrcScore,
                                 int32_t srcScoreStep, FastNCornerRecord* pDst, ImageSize roiSize, int32_t maxLen,
                                 int32_t* pNumCorner, const FastNSpec* pSpec);

/* Lines by the Hough transform: infinite ones, those of a region of the parameters, and segments. */
typedef struct HoughProbLineSpec HoughProbLineSpec;
VEMCV_STATUS vemiHoughLineGetSize_8u_C1R(ImageSize roiSize, PolarPoint delta, int32_t maxLineCount, int32_t* pBufSize);
VEMCV_STATUS vemiHoughLine_8u32f_C1R(const uint8_t* pSrc, int32_t srcStep, ImageSize roiSize, PolarPoint delta,
                                     int32_t threshold, PolarPoint* pLine, int32_t maxLineCount, int32_t* pLineCount,
                                     uint8_t* pBuffer);
VEMCV_STATUS vemiHoughLine_Region_8u32f_C1R(const uint8_t* pSrc, int32_t srcStep, ImageSize roiSize, PolarPoint* pLine,
                                            PolarPoint* dstRoi, int32_t maxLineCount, int32_t* pLineCount,
                                            PolarPoint delta, int32_t threshold, uint8_t* pBuffer);
VEMCV_STATUS vemiHoughProbLineGetSize_8u_C1R(ImageSize roiSize, PolarPoint delta, int32_t* pSpecSize,
                                             int32_t* pBufSize);
VEMCV_STATUS vemiHoughProbLineInit_8u32f_C1R(ImageSize roiSize, PolarPoint delta, int32_t hint,
                                             HoughProbLineSpec* pSpec);
VEMCV_STATUS vemiHoughProbLine_8u32f_C1R(const uint8_t* pSrc, int32_t srcStep, ImageSize roiSize, int32_t threshold,
                                         int32_t lineLength, int32_t lineGap, LineSegment* pLine, int32_t maxLineCount,
                                         int32_t* pLineCount, uint8_t* pBuffer, const HoughProbLineSpec* pSpec);

/* Mean and standard deviation, smallest and largest value with their places. C3C looks at one channel of three. */
VEMCV_STATUS vemiMean_StdDev_16u_C1MR(const uint16_t* pSrc, int32_t srcStep, const uint8_t* pMask, int32_t maskStep,
                                      ImageSize roiSize, double* pMean, double* pStdDev);
VEMCV_STATUS vemiMean_StdDev_16u_C1R(const uint16_t* pSrc, int32_t srcStep, ImageSize roiSize, double* pMean,
                                     double* pStdDev);
VEMCV_STATUS vemiMean_StdDev_16u_C3CMR(const uint16_t* pSrc, int32_t srcStep, const uint8_t* pMask, int32_t maskStep,
                                       ImageSize roiSize, int32_t coi, double* pMean, double* pStdDev);
VEMCV_STATUS vemiMean_StdDev_16u_C3CR(const uint16_t* pSrc, int32_t srcStep, ImageSize roiSize, int32_t coi,
                                      double* pMean, double* pStdDev);
VEMCV_STATUS vemiMean_StdDev_32f_C1MR(const float* pSrc, int32_t srcStep, const uint8_t* pMask, int32_t maskStep,
                                      ImageSize roiSize, double* pMean, double* pStdDev);
VEMCV_STATUS vemiMean_StdDev_32f_C1R(const float* pSrc, int32_t srcStep, ImageSize roiSize, double* pMean,
                                     double* pStdDev);
VEMCV_STATUS vemiMean_StdDev_32f_C3CMR(const float* pSrc, int32_t srcStep, const uint8_t* pMask, int32_t maskStep,
                                       ImageSize roiSize, int32_t coi, double* pMean, double* pStdDev);
VEMCV_STATUS vemiMean_StdDev_32f_C3CR(const float* pSrc, int32_t srcStep, ImageSize roiSize, int32_t coi, double* pMean,
                                      double* pStdDev);
VEMCV_STATUS vemiMean_StdDev_8u_C1MR(const uint8_t* pSrc, int32_t srcStep, const uint8_t* pMask, int32_t maskStep,
                                     ImageSize roiSize, double* pMean, double* pStdDev);
VEMCV_STATUS vemiMean_StdDev_8u_C1R(const uint8_t* pSrc, int32_t srcStep, ImageSize roiSize, double* pMean,
                                    double* pStdDev);
VEMCV_STATUS vemiMean_StdDev_8u_C3CMR(const uint8_t* pSrc, int32_t srcStep, const uint8_t* pMask, int32_t maskStep,
                                      ImageSize roiSize, int32_t coi, double* pMean, double* pStdDev);
VEMCV_STATUS vemiMean_StdDev_8u_C3CR(const uint8_t* pSrc, int32_t srcStep, ImageSize roiSize, int32_t coi,
                                     double* pMean, double* pStdDev);
VEMCV_STATUS vemiMean_16u_C1MR(const uint16_t* pSrc, int32_t srcStep, const uint8_t* pMask, int32_t maskStep,
                               ImageSize roiSize, double* pMean);
VEMCV_STATUS vemiMean_16u_C3CMR(const uint16_t* pSrc, int32_t srcStep, const uint8_t* pMask, int32_t maskStep,
                                ImageSize roiSize, int32_t coi, double* pMean);
VEMCV_STATUS vemiMean_32f_C1MR(const float* pSrc, int32_t srcStep, const uint8_t* pMask, int32_t maskStep,
                               ImageSize roiSize, double* pMean);
VEMCV_STATUS vemiMean_32f_C3CMR(const float* pSrc, int32_t srcStep, const uint8_t* pMask, int32_t maskStep,
                                ImageSize roiSize, int32_t coi, double* pMean);
VEMCV_STATUS vemiMean_8u_C1MR(const uint8_t* pSrc, int32_t srcStep, const uint8_t* pMask, int32_t maskStep,
                              ImageSize roiSize, double* pMean);
VEMCV_STATUS vemiMean_8u_C3CMR(const uint8_t* pSrc, int32_t srcStep, const uint8_t* pMask, int32_t maskStep,
                               ImageSize roiSize, int32_t coi, double* pMean);
VEMCV_STATUS vemiMinMaxIndx_16u_C1MR(const uint16_t* pSrc, int32_t srcStep, const uint8_t* pMask, int32_t maskStep,
                                     ImageSize roiSize, float* pMinVal, float* pMaxVal, ImagePoint* pMinIndex,
                                     ImagePoint* pMaxIndex);
VEMCV_STATUS vemiMinMaxIndx_16u_C1R(const uint16_t* pSrc, int32_t srcStep, ImageSize roiSize, float* pMinVal,
                                    float* pMaxVal, ImagePoint* pMinIndex, ImagePoint* pMaxIndex);
VEMCV_STATUS vemiMinMaxIndx_16u_C3CMR(const uint16_t* pSrc, int32_t srcStep, const uint8_t* pMask, int32_t maskStep,
                                      ImageSize roiSize, int32_t coi, float* pMinVal, float* pMaxVal,
                                      ImagePoint* pMinIndex, ImagePoint* pMaxIndex);
VEMCV_STATUS vemiMinMaxIndx_16u_C3CR(const uint16_t* pSrc, int32_t srcStep, ImageSize roiSize, int32_t coi,
                                     float* pMinVal, float* pMaxVal, ImagePoint* pMinIndex, ImagePoint* pMaxIndex);
VEMCV_STATUS vemiMinMaxIndx_32f_C1MR(const float* pSrc, int32_t srcStep, const uint8_t* pMask, int32_t maskStep,
                                     ImageSize roiSize, float* pMinVal, float* pMaxVal, ImagePoint* pMinIndex,
                                     ImagePoint* pMaxIndex);
VEMCV_STATUS vemiMinMaxIndx_32f_C1R(const float* pSrc, int32_t srcStep, ImageSize roiSize, float* pMinVal,
                                    float* pMaxVal, ImagePoint* pMinIndex, ImagePoint* pMaxIndex);
VEMCV_STATUS vemiMinMaxIndx_32f_C3CMR(const float* pSrc, int32_t srcStep, const uint8_t* pMask, int32_t maskStep,
                                      ImageSize roiSize, int32_t coi, float* pMinVal, float* pMaxVal,
                                      ImagePoint* pMinIndex, ImagePoint* pMaxIndex);
VEMCV_STATUS vemiMinMaxIndx_32f_C3CR(const float* pSrc, int32_t srcStep, ImageSize roiSize, int32_t coi, float* pMinVal,
                                     float* pMaxVal, ImagePoint* pMinIndex, ImagePoint* pMaxIndex);
VEMCV_STATUS vemiMinMaxIndx_8u_C1MR(const uint8_t* pSrc, int32_t srcStep, const uint8_t* pMask, int32_t maskStep,
                                    ImageSize roiSize, float* pMinVal, float* pMaxVal, ImagePoint* pMinIndex,
                                    ImagePoint* pMaxIndex);
VEMCV_STATUS vemiMinMaxIndx_8u_C1R(const uint8_t* pSrc, int32_t srcStep, ImageSize roiSize, float* pMinVal,
                                   float* pMaxVal, ImagePoint* pMinIndex, ImagePoint* pMaxIndex);
VEMCV_STATUS vemiMinMaxIndx_8u_C3CMR(const uint8_t* pSrc, int32_t srcStep, const uint8_t* pMask, int32_t maskStep,
                                     ImageSize roiSize, int32_t coi, float* pMinVal, float* pMaxVal,
                                     ImagePoint* pMinIndex, ImagePoint* pMaxIndex);
VEMCV_STATUS vemiMinMaxIndx_8u_C3CR(const uint8_t* pSrc, int32_t srcStep, ImageSize roiSize, int32_t coi,
                                    float* pMinVal, float* pMaxVal, ImagePoint* pMinIndex, ImagePoint* pMaxIndex);

/* Norms (Inf, L1, L2) of the selected pixels of an image, of a difference, and of a difference relative to the second
 * image. */
VEMCV_STATUS vemiNormDiff_Inf_16u_C1MR(const uint16_t* pSrc1, int32_t src1Step, const uint16_t* pSrc2, int32_t src2Step,
                                       const uint8_t* pMask, int32_t maskStep, ImageSize roiSize, double* pNorm);
VEMCV_STATUS vemiNormDiff_Inf_16u_C3CMR(const uint16_t* pSrc1, int32_t src1Step, const uint16_t* pSrc2,
                                        int32_t src2Step, const uint8_t* pMask, int32_t maskStep, ImageSize roiSize,
                                        int32_t coi, double* pNorm);
VEMCV_STATUS vemiNormDiff_Inf_32f_C1MR(const float* pSrc1, int32_t src1Step, const float* pSrc2, int32_t src2Step,
                                       const uint8_t* pMask, int32_t maskStep, ImageSize roiSize, double* pNorm);
VEMCV_STATUS vemiNormDiff_Inf_32f_C3CMR(const float* pSrc1, int32_t src1Step, const float* pSrc2, int32_t src2Step,
                                        const uint8_t* pMask, int32_t maskStep, ImageSize roiSize, int32_t coi,
                                        double* pNorm);
VEMCV_STATUS vemiNormDiff_Inf_8u_C1MR(const uint8_t* pSrc1, int32_t src1Step, const uint8_t* pSrc2, int32_t src2Step,
                                      const uint8_t* pMask, int32_t maskStep, ImageSize roiSize, double* pNorm);
VEMCV_STATUS vemiNormDiff_Inf_8u_C3CMR(const uint8_t* pSrc1, int32_t src1Step, const uint8_t* pSrc2, int32_t src2Step,
                                       const uint8_t* pMask, int32_t maskStep, ImageSize roiSize, int32_t coi,
                                       double* pNorm);
VEMCV_STATUS vemiNormDiff_L1_16u_C1MR(const uint16_t* pSrc1, int32_t src1Step, const uint16_t* pSrc2, int32_t src2Step,
                                      const uint8_t* pMask, int32_t maskStep, ImageSize roiSize, double* pNorm);
VEMCV_STATUS vemiNormDiff_L1_16u_C3CMR(const uint16_t* pSrc1, int32_t src1Step, const uint16_t* pSrc2, int32_t src2Step,
                                       const uint8_t* pMask, int32_t maskStep, ImageSize roiSize, int32_t coi,
                                       double* pNorm);
VEMCV_STATUS vemiNormDiff_L1_32f_C1MR(const float* pSrc1, int32_t src1Step, const float* pSrc2, int32_t src2Step,
                                      const uint8_t* pMask, int32_t maskStep, ImageSize roiSize, double* pNorm);
VEMCV_STATUS vemiNormDiff_L1_32f_C3CMR(const float* pSrc1, int32_t src1Step, const float* pSrc2, int32_t src2Step,
                                       const uint8_t* pMask, int32_t maskStep, ImageSize roiSize, int32_t coi,
                                       double* pNorm);
VEMCV_STATUS vemiNormDiff_L1_8u_C1MR(const uint8_t* pSrc1, int32_t src1Step, const uint8_t* pSrc2, int32_t src2Step,
                                     const uint8_t* pMask, int32_t maskStep, ImageSize roiSize, double* pNorm);
VEMCV_STATUS vemiNormDiff_L1_8u_C3CMR(const uint8_t* pSrc1, int32_t src1Step, const uint8_t* pSrc2, int32_t src2Step,
                                      const uint8_t* pMask, int32_t maskStep, ImageSize roiSize, int32_t coi,
                                      double* pNorm);
VEMCV_STATUS vemiNormDiff_L2_16u_C1MR(const uint16_t* pSrc1, int32_t src1Step, const uint16_t* pSrc2, int32_t src2Step,
                                      const uint8_t* pMask, int32_t maskStep, ImageSize roiSize, double* pNorm);
VEMCV_STATUS vemiNormDiff_L2_16u_C3CMR(const uint16_t* pSrc1, int32_t src1Step, const uint16_t* pSrc2, int32_t src2Step,
                                       const uint8_t* pMask, int32_t maskStep, ImageSize roiSize, int32_t coi,
                                       double* pNorm);
VEMCV_STATUS vemiNormDiff_L2_32f_C1MR(const float* pSrc1, int32_t src1Step, const float* pSrc2, int32_t src2Step,
                                      const uint8_t* pMask, int32_t maskStep, ImageSize roiSize, double* pNorm);
VEMCV_STATUS vemiNormDiff_L2_32f_C3CMR(const float* pSrc1, int32_t src1Step, const float* pSrc2, int32_t src2Step,
                                       const uint8_t* pMask, int32_t maskStep, ImageSize roiSize, int32_t coi,
                                       double* pNorm);
VEMCV_STATUS vemiNormDiff_L2_8u_C1MR(const uint8_t* pSrc1, int32_t src1Step, const uint8_t* pSrc2, int32_t src2Step,
                                     const uint8_t* pMask, int32_t maskStep, ImageSize roiSize, double* pNorm);
VEMCV_STATUS vemiNormDiff_L2_8u_C3CMR(const uint8_t* pSrc1, int32_t src1Step, const uint8_t* pSrc2, int32_t src2Step,
                                      const uint8_t* pMask, int32_t maskStep, ImageSize roiSize, int32_t coi,
                                      double* pNorm);
VEMCV_STATUS vemiNormRel_Inf_16u_C1MR(const uint16_t* pSrc1, int32_t src1Step, const uint16_t* pSrc2, int32_t src2Step,
                                      const uint8_t* pMask, int32_t maskStep, ImageSize roiSize, double* pNorm);
VEMCV_STATUS vemiNormRel_Inf_16u_C3CMR(const uint16_t* pSrc1, int32_t src1Step, const uint16_t* pSrc2, int32_t src2Step,
                                       const uint8_t* pMask, int32_t maskStep, ImageSize roiSize, int32_t coi,
                                       double* pNorm);
VEMCV_STATUS vemiNormRel_Inf_32f_C1MR(const float* pSrc1, int32_t src1Step, const float* pSrc2, int32_t src2Step,
                                      const uint8_t* pMask, int32_t maskStep, ImageSize roiSize, double* pNorm);
VEMCV_STATUS vemiNormRel_Inf_32f_C3CMR(const float* pSrc1, int32_t src1Step, const float* pSrc2, int32_t src2Step,
                                       const uint8_t* pMask, int32_t maskStep, ImageSize roiSize, int32_t coi,
                                       double* pNorm);
VEMCV_STATUS vemiNormRel_Inf_8u_C1MR(const uint8_t* pSrc1, int32_t src1Step, const uint8_t* pSrc2, int32_t src2Step,
                                     const uint8_t* pMask, int32_t maskStep, ImageSize roiSize, double* pNorm);
VEMCV_STATUS vemiNormRel_Inf_8u_C3CMR(const uint8_t* pSrc1, int32_t src1Step, const uint8_t* pSrc2, int32_t src2Step,
                                      const uint8_t* pMask, int32_t maskStep, ImageSize roiSize, int32_t coi,
                                      double* pNorm);
VEMCV_STATUS vemiNormRel_L1_16u_C1MR(const uint16_t* pSrc1, int32_t src1Step, const uint16_t* pSrc2, int32_t src2Step,
                                     const uint8_t* pMask, int32_t maskStep, ImageSize roiSize, double* pNorm);
VEMCV_STATUS vemiNormRel_L1_16u_C3CMR(const uint16_t* pSrc1, int32_t src1Step, const uint16_t* pSrc2, int32_t src2Step,
                                      const uint8_t* pMask, int32_t maskStep, ImageSize roiSize, int32_t coi,
                                      double* pNorm);
VEMCV_STATUS vemiNormRel_L1_32f_C1MR(const float* pSrc1, int32_t src1Step, const float* pSrc2, int32_t src2Step,
                                     const uint8_t* pMask, int32_t maskStep, ImageSize roiSize, double* pNorm);
VEMCV_STATUS vemiNormRel_L1_32f_C3CMR(const float* pSrc1, int32_t src1Step, const float* pSrc2, int32_t src2Step,
                                      const uint8_t* pMask, int32_t maskStep, ImageSize roiSize, int32_t coi,
                                      double* pNorm);
VEMCV_STATUS vemiNormRel_L1_8u_C1MR(const uint8_t* pSrc1, int32_t src1Step, const uint8_t* pSrc2, int32_t src2Step,
                                    const uint8_t* pMask, int32_t maskStep, ImageSize roiSize, double* pNorm);
VEMCV_STATUS vemiNormRel_L1_8u_C3CMR(const uint8_t* pSrc1, int32_t src1Step, const uint8_t* pSrc2, int32_t src2Step,
                                     const uint8_t* pMask, int32_t maskStep, ImageSize roiSize, int32_t coi,
                                     double* pNorm);
VEMCV_STATUS vemiNormRel_L2_16u_C1MR(const uint16_t* pSrc1, int32_t src1Step, const uint16_t* pSrc2, int32_t src2Step,
                                     const uint8_t* pMask, int32_t maskStep, ImageSize roiSize, double* pNorm);
VEMCV_STATUS vemiNormRel_L2_16u_C3CMR(const uint16_t* pSrc1, int32_t src1Step, const uint16_t* pSrc2, int32_t src2Step,
                                      const uint8_t* pMask, int32_t maskStep, ImageSize roiSize, int32_t coi,
                                      double* pNorm);
VEMCV_STATUS vemiNormRel_L2_32f_C1MR(const float* pSrc1, int32_t src1Step, const float* pSrc2, int32_t src2Step,
                                     const uint8_t* pMask, int32_t maskStep, ImageSize roiSize, double* pNorm);
VEMCV_STATUS vemiNormRel_L2_32f_C3CMR(const float* pSrc1, int32_t src1Step, const float* pSrc2, int32_t src2Step,
                                      const uint8_t* pMask, int32_t maskStep, ImageSize roiSize, int32_t coi,
                                      double* pNorm);
VEMCV_STATUS vemiNormRel_L2_8u_C1MR(const uint8_t* pSrc1, int32_t src1Step, const uint8_t* pSrc2, int32_t src2Step,
                                    const uint8_t* pMask, int32_t maskStep, ImageSize roiSize, double* pNorm);
VEMCV_STATUS vemiNormRel_L2_8u_C3CMR(const uint8_t* pSrc1, int32_t src1Step, const uint8_t* pSrc2, int32_t src2Step,
                                     const uint8_t* pMask, int32_t maskStep, ImageSize roiSize, int32_t coi,
                                     double* pNorm);
VEMCV_STATUS vemiNorm_Inf_16u_C1MR(const uint16_t* pSrc, int32_t srcStep, const uint8_t* pMask, int32_t maskStep,
                                   ImageSize roiSize, double* pNorm);
VEMCV_STATUS vemiNorm_Inf_16u_C3CMR(const uint16_t* pSrc, int32_t srcStep, const uint8_t* pMask, int32_t maskStep,
                                    ImageSize roiSize, int32_t coi, double* pNorm);
VEMCV_STATUS vemiNorm_Inf_32f_C1MR(const float* pSrc, int32_t srcStep, const uint8_t* pMask, int32_t maskStep,
                                   ImageSize roiSize, double* pNorm);
VEMCV_STATUS vemiNorm_Inf_32f_C3CMR(const float* pSrc, int32_t srcStep, const uint8_t* pMask, int32_t maskStep,
                                    ImageSize roiSize, int32_t coi, double* pNorm);
VEMCV_STATUS vemiNorm_Inf_8u_C1MR(const uint8_t* pSrc, int32_t srcStep, const uint8_t* pMask, int32_t maskStep,
                                  ImageSize roiSize, double* pNorm);
VEMCV_STATUS vemiNorm_Inf_8u_C3CMR(const uint8_t* pSrc, int32_t srcStep, const uint8_t* pMask, int32_t maskStep,
                                   ImageSize roiSize, int32_t coi, double* pNorm);
VEMCV_STATUS vemiNorm_L1_16u_C1MR(const uint16_t* pSrc, int32_t srcStep, const uint8_t* pMask, int32_t maskStep,
                                  ImageSize roiSize, double* pNorm);
VEMCV_STATUS vemiNorm_L1_16u_C3CMR(const uint16_t* pSrc, int32_t srcStep, const uint8_t* pMask, int32_t maskStep,
                                   ImageSize roiSize, int32_t coi, double* pNorm);
VEMCV_STATUS vemiNorm_L1_32f_C1MR(const float* pSrc, int32_t srcStep, const uint8_t* pMask, int32_t maskStep,
                                  ImageSize roiSize, double* pNorm);
VEMCV_STATUS vemiNorm_L1_32f_C3CMR(const float* pSrc, int32_t srcStep, const uint8_t* pMask, int32_t maskStep,
                                   ImageSize roiSize, int32_t coi, double* pNorm);
VEMCV_STATUS vemiNorm_L1_8u_C1MR(const uint8_t* pSrc, int32_t srcStep, const uint8_t* pMask, int32_t maskStep,
                                 ImageSize roiSize, double* pNorm);
VEMCV_STATUS vemiNorm_L1_8u_C3CMR(const uint8_t* pSrc, int32_t srcStep, const uint8_t* pMask, int32_t maskStep,
                                  ImageSize roiSize, int32_t coi, double* pNorm);
VEMCV_STATUS vemiNorm_L2_16u_C1MR(const uint16_t* pSrc, int32_t srcStep, const uint8_t* pMask, int32_t maskStep,
                                  ImageSize roiSize, double* pNorm);
VEMCV_STATUS vemiNorm_L2_16u_C3CMR(const uint16_t* pSrc, int32_t srcStep, const uint8_t* pMask, int32_t maskStep,
                                   ImageSize roiSize, int32_t coi, double* pNorm);
VEMCV_STATUS vemiNorm_L2_32f_C1MR(const float* pSrc, int32_t srcStep, const uint8_t* pMask, int32_t maskStep,
                                  ImageSize roiSize, double* pNorm);
VEMCV_STATUS vemiNorm_L2_32f_C3CMR(const float* pSrc, int32_t srcStep, const uint8_t* pMask, int32_t maskStep,
                                   ImageSize roiSize, int32_t coi, double* pNorm);
VEMCV_STATUS vemiNorm_L2_8u_C1MR(const uint8_t* pSrc, int32_t srcStep, const uint8_t* pMask, int32_t maskStep,
                                 ImageSize roiSize, double* pNorm);
VEMCV_STATUS vemiNorm_L2_8u_C3CMR(const uint8_t* pSrc, int32_t srcStep, const uint8_t* pMask, int32_t maskStep,
                                  ImageSize roiSize, int32_t coi, double* pNorm);

/* The layers of an image pyramid. Init fills all but the images and their steps, which are the caller's to fill. */
typedef struct {
    uint8_t** layerImages;
    ImageSize* layerSizes;
    double* layerScales; /* relative to level 0 */
    int32_t* layerSteps;
    void* layerState;
    int32_t topLevel;
} Pyramid;
VEMCV_STATUS vemiGetPyramidDownROI(ImageSize srcRoi, ImageSize* pDstRoi, float rate);
VEMCV_STATUS vemiGetPyramidDownROI_L(ImageSize srcRoi, ImageSize* pDstRoi, float rate);
VEMCV_STATUS vemiGetPyramidUpROI(ImageSize srcRoi, ImageSize* pDstRoiMin, ImageSize* pDstRoiMax, float rate);
VEMCV_STATUS vemiGetPyramidUpROI_L(ImageSize srcRoi, ImageSize* pDstRoiMin, ImageSize* pDstRoiMax, float rate);
VEMCV_STATUS vemiPyramidGetSize(int32_t* pPyramidSize, int32_t* pLevelBufferSize, int32_t maxLevel, ImageSize srcRoi,
                                float rate);
VEMCV_STATUS vemiPyramidGetSize_L(int32_t* pPyramidSize, int32_t* pLevelBufferSize, int32_t maxLevel, ImageSize srcRoi,
                                  float rate);
VEMCV_STATUS vemiPyramidInit(Pyramid** ppPyramid, int32_t maxLevel, ImageSize srcRoi, float rate,
                             uint8_t* pPyramidBuffer, uint8_t* pLevelBuffer);
VEMCV_STATUS vemiPyramidInit_L(Pyramid** ppPyramid, int32_t maxLevel, ImageSize srcRoi, float rate,
                               uint8_t* pPyramidBuffer, uint8_t* pLevelBuffer);

/* One layer smoothed and made smaller, or larger, by a rate. */
typedef struct PyramidLayerDownState PyramidLayerDownState;
typedef struct PyramidLayerUpState PyramidLayerUpState;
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
                                              const int16_t* pKernel, int32_t kernelSize, int32_t mode,
                                              uint8_t* pStateBuffer, uint8_t* pLevelBuffer);
VEMCV_STATUS vemiPyramidLayerDownInit_16u_C3R(PyramidLayerDownState** ppState, ImageSize srcRoi, float rate,
                                              const int16_t* pKernel, int32_t kernelSize, int32_t mode,
                                              uint8_t* pStateBuffer, uint8_t* pLevelBuffer);
VEMCV_STATUS vemiPyramidLayerDownInit_32f_C1R(PyramidLayerDownState** ppState, ImageSize srcRoi, float rate,
                                              const float* pKernel, int32_t kernelSize, int32_t mode,
                                              uint8_t* pStateBuffer, uint8_t* pLevelBuffer);
VEMCV_STATUS vemiPyramidLayerDownInit_32f_C1R_L(PyramidLayerDownState** ppState, ImageSize srcRoi, float rate,
                                                const float* pKernel, int32_t kernelSize, int32_t mode,
                                                uint8_t* pStateBuffer, uint8_t* pLevelBuffer);
VEMCV_STATUS vemiPyramidLayerDownInit_32f_C3R(PyramidLayerDownState** ppState, ImageSize srcRoi, float rate,
                                              const float* pKernel, int32_t kernelSize, int32_t mode,
                                              uint8_t* pStateBuffer, uint8_t* pLevelBuffer);
VEMCV_STATUS vemiPyramidLayerDownInit_8u_C1R(PyramidLayerDownState** ppState, ImageSize srcRoi, float rate,
                                             const int16_t* pKernel, int32_t kernelSize, int32_t mode,
                                             uint8_t* pStateBuffer, uint8_t* pLevelBuffer);
VEMCV_STATUS vemiPyramidLayerDownInit_8u_C3R(PyramidLayerDownState** ppState, ImageSize srcRoi, float rate,
                                             const int16_t* pKernel, int32_t kernelSize, int32_t mode,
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
VEMCV_STATUS vemiPyramidLayerUpGetSize_16u_C1R(ImageSize srcRoi, float rate, int32_t kernelSize, int32_t* pStateSize);
VEMCV_STATUS vemiPyramidLayerUpGetSize_16u_C3R(ImageSize srcRoi, float rate, int32_t kernelSize, int32_t* pStateSize);
VEMCV_STATUS vemiPyramidLayerUpGetSize_32f_C1R(ImageSize srcRoi, float rate, int32_t kernelSize, int32_t* pStateSize);
VEMCV_STATUS vemiPyramidLayerUpGetSize_32f_C1R_L(ImageSize srcRoi, float rate, int32_t kernelSize, int32_t* pStateSize);
VEMCV_STATUS vemiPyramidLayerUpGetSize_32f_C3R(ImageSize srcRoi, float rate, int32_t kernelSize, int32_t* pStateSize);
VEMCV_STATUS vemiPyramidLayerUpGetSize_8u_C1R(ImageSize srcRoi, float rate, int32_t kernelSize, int32_t* pStateSize);
VEMCV_STATUS vemiPyramidLayerUpGetSize_8u_C3R(ImageSize srcRoi, float rate, int32_t kernelSize, int32_t* pStateSize);
VEMCV_STATUS vemiPyramidLayerUpInit_16u_C1R(PyramidLayerUpState** ppState, ImageSize srcRoi, float rate,
                                            const int16_t* pKernel, int32_t kernelSize, int32_t mode,
                                            uint8_t* pStateBuffer);
VEMCV_STATUS vemiPyramidLayerUpInit_16u_C3R(PyramidLayerUpState** ppState, ImageSize srcRoi, float rate,
                                            const int16_t* pKernel, int32_t kernelSize, int32_t mode,
                                            uint8_t* pStateBuffer);
VEMCV_STATUS vemiPyramidLayerUpInit_32f_C1R(PyramidLayerUpState** ppState, ImageSize srcRoi, float rate,
                                            const float* pKernel, int32_t kernelSize, int32_t mode,
                                            uint8_t* pStateBuffer);
VEMCV_STATUS vemiPyramidLayerUpInit_32f_C1R_L(PyramidLayerUpState** ppState, ImageSize srcRoi, float rate,
                                              const float* pKernel, int32_t kernelSize, int32_t mode,
                                              uint8_t* pStateBuffer);
VEMCV_STATUS vemiPyramidLayerUpInit_32f_C3R(PyramidLayerUpState** ppState, ImageSize srcRoi, float rate,
                                            const float* pKernel, int32_t kernelSize, int32_t mode,
                                            uint8_t* pStateBuffer);
VEMCV_STATUS vemiPyramidLayerUpInit_8u_C1R(PyramidLayerUpState** ppState, ImageSize srcRoi, float rate,
                                           const int16_t* pKernel, int32_t kernelSize, int32_t mode,
                                           uint8_t* pStateBuffer);
VEMCV_STATUS vemiPyramidLayerUpInit_8u_C3R(PyramidLayerUpState** ppState, ImageSize srcRoi, float rate,
                                           const int16_t* pKernel, int32_t kernelSize, int32_t mode,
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

/* Sums of all pixels above and left of a place, or (tilted) above it between two diagonals. */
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

/* The standard deviation in a window around each pixel, from such sums. */
VEMCV_STATUS vemiRectStdDev_32f_C1R(const float* pSrc, int32_t srcStep, const double* pSqr, int32_t sqrStep,
                                    float* pDst, int32_t dstStep, ImageSize roiSize, ImageRect rect);
VEMCV_STATUS vemiRectStdDev_32s32f_C1R(const int32_t* pSrc, int32_t srcStep, const double* pSqr, int32_t sqrStep,
                                       float* pDst, int32_t dstStep, ImageSize roiSize, ImageRect rect);
VEMCV_STATUS vemiRectStdDev_32s_C1RSfs(const int32_t* pSrc, int32_t srcStep, const int32_t* pSqr, int32_t sqrStep,
                                       int32_t* pDst, int32_t dstStep, ImageSize roiSize, ImageRect rect,
                                       int32_t scaleFactor);
VEMCV_STATUS vemiTiltedRectStdDev_32f_C1R(const float* pSrc, int32_t srcStep, const double* pSqr, int32_t sqrStep,
                                          float* pDst, int32_t dstStep, ImageSize roiSize, ImageRect rect);
VEMCV_STATUS vemiTiltedRectStdDev_32s32f_C1R(const int32_t* pSrc, int32_t srcStep, const double* pSqr, int32_t sqrStep,
                                             float* pDst, int32_t dstStep, ImageSize roiSize, ImageRect rect);
VEMCV_STATUS vemiTiltedRectStdDev_32s_C1RSfs(const int32_t* pSrc, int32_t srcStep, const int32_t* pSqr, int32_t sqrStep,
                                             int32_t* pDst, int32_t dstStep, ImageSize roiSize, ImageRect rect,
                                             int32_t scaleFactor);

/* One stage of a cascade of Haar features. */
typedef struct HaarClassifierState_32f HaarClassifierState_32f;
typedef struct HaarClassifierState_32s HaarClassifierState_32s;
VEMCV_STATUS vemiGetHaarClassifierSize_32f(const HaarClassifierState_32f* pState, ImageSize* pSize);
VEMCV_STATUS vemiGetHaarClassifierSize_32s(const HaarClassifierState_32s* pState, ImageSize* pSize);
VEMCV_STATUS vemiHaarClassifierGetSize(int32_t dataType, ImageSize roiSize, const int32_t* pNum, int32_t length,
                                       int32_t* pSize);
VEMCV_STATUS vemiHaarClassifierInit_32f(HaarClassifierState_32f* pState, const ImageRect* pFeature,
                                        const float* pWeight, const float* pThreshold, const float* pVal1,
                                        const float* pVal2, const int32_t* pNum, int32_t length);
VEMCV_STATUS vemiHaarClassifierInit_32s(HaarClassifierState_32s* pState, const ImageRect* pFeature,
                                        const int32_t* pWeight, const int32_t* pThreshold, const int32_t* pVal1,
                                        const int32_t* pVal2, const int32_t* pNum, int32_t length);
VEMCV_STATUS vemiTiltHaarFeatures_32f(const uint8_t* pMask, int32_t flag, HaarClassifierState_32f* pState);
VEMCV_STATUS vemiTiltHaarFeatures_32s(const uint8_t* pMask, int32_t flag, HaarClassifierState_32s* pState);
VEMCV_STATUS vemiTiltedHaarClassifierInit_32f(HaarClassifierState_32f* pState, const ImageRect* pFeature,
                                              const float* pWeight, const float* pThreshold, const float* pVal1,
                                              const float* pVal2, const int32_t* pNum, int32_t length);
VEMCV_STATUS vemiTiltedHaarClassifierInit_32s(HaarClassifierState_32s* pState, const ImageRect* pFeature,
                                              const int32_t* pWeight, const int32_t* pThreshold, const int32_t* pVal1,
                                              const int32_t* pVal2, const int32_t* pNum, int32_t length);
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

/* A window around a point between pixels; CopySubpixIntersect also tells which part of it lies in the image. */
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

/* The pixels on a line. */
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

/* Removes a lens's radial (and, by map, tangential) distortion. */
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

/* Follows points from one image pyramid to the next. */
typedef struct OpticalFlowPyrLKState OpticalFlowPyrLKState;
VEMCV_STATUS vemiOpticalFlowPyrLKGetSize(int32_t winSize, ImageSize roiSize, int32_t dataType, int32_t hint,
                                         int32_t* pStateSize);
VEMCV_STATUS vemiOpticalFlowPyrLKInit_16u_C1R(OpticalFlowPyrLKState** ppState, ImageSize roiSize, int32_t winSize,
                                              int32_t hint, uint8_t* pStateBuf);
VEMCV_STATUS vemiOpticalFlowPyrLKInit_32f_C1R(OpticalFlowPyrLKState** ppState, ImageSize roiSize, int32_t winSize,
                                              int32_t hint, uint8_t* pStateBuf);
VEMCV_STATUS vemiOpticalFlowPyrLKInit_8u_C1R(OpticalFlowPyrLKState** ppState, ImageSize roiSize, int32_t winSize,
                                             int32_t hint, uint8_t* pStateBuf);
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

/* Foreground and background of a video by a mixture of Gaussians for each pixel. */
typedef struct {
    uint32_t history;     /* a learning rate derived from it is 1 / min(2 * frames, history) */
    uint32_t nGauss;      /* components a pixel uses */
    float varInit;        /* variance of a new component */
    float varMin, varMax; /* bounds of a variance */
    float Tb;             /* a squared distance below Tb * variance is background */
    float bgRatio;        /* the strongest components up to this weight describe the background */
    float Tg;             /* a squared distance below Tg * variance updates the component */
    float CT;             /* every weight loses this share of the learning rate a frame */
    uint8_t shadowValue;  /* written for a shadow */
    uint8_t shadowOn;
    float tau; /* lowest relative brightness of a shadow */
} FGMMParams;
typedef struct FGMMState FGMMState;
VEMCV_STATUS vemiFGMMGetBufferSize_8u_C3R(ImageSize roiSize, int32_t maxNGauss, int32_t* pBufferSize);
VEMCV_STATUS vemiFGMMInit_8u_C3R(ImageSize roiSize, int32_t maxNGauss, const FGMMParams* pParams, FGMMState* pState);
VEMCV_STATUS vemiFGMMForeground_8u_C3R(const uint8_t* pSrc, int32_t srcStep, uint8_t* pDst, int32_t dstStep,
                                       ImageSize roiSize, FGMMState* pState, const FGMMParams* pParams, double rate);
VEMCV_STATUS vemiFGMMBackground_8u_C3R(uint8_t* pDst, int32_t dstStep, ImageSize roiSize, const FGMMState* pState);

/* The distance from each pixel to the nearest zero: by 3x3 and 5x5 steps, exact, or by fast marching from the edge of
 * a region. */
VEMCV_STATUS vemiGetDistanceTransformMask(int32_t maskCode, float* pMetrics);
VEMCV_STATUS vemiGetDistanceTransformMask_32f(int32_t kerSize, int32_t norm, float* pMetrics);
VEMCV_STATUS vemiGetDistanceTransformMask_32s(int32_t kerSize, int32_t norm, int32_t* pMetrics);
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
VEMCV_STATUS vemiTrueDistanceTransformGetBufferSize_8u32f_C1R(ImageSize roiSize, int32_t* pBufferSize);
VEMCV_STATUS vemiTrueDistanceTransform_8u32f_C1R(const uint8_t* pSrc, int32_t srcStep, float* pDst, int32_t dstStep,
                                                 ImageSize roiSize, uint8_t* pBuffer);
VEMCV_STATUS vemiFastMarchingGetBufferSize_8u32f_C1R(ImageSize roiSize, int32_t* pBufferSize);
VEMCV_STATUS vemiFastMarching_8u32f_C1R(const uint8_t* pSrc, int32_t srcStep, float* pDst, int32_t dstStep,
                                        ImageSize roiSize, float radius, uint8_t* pBuffer);

/* Fills the masked pixels from their surroundings. */
typedef struct InpaintState InpaintState;
VEMCV_STATUS vemiInpaintGetSize(const uint8_t* pMask, int32_t maskStep, ImageSize roiSize, float radius, int32_t flags,
                                int32_t channels, int32_t* pStateSize, int32_t* pBufferSize);
VEMCV_STATUS vemiInpaintInit_8u_C1R(InpaintState** ppState, const float* pDist, int32_t distStep, const uint8_t* pMask,
                                    int32_t maskStep, ImageSize roiSize, float radius, int32_t flags,
                                    uint8_t* pStateMem, uint8_t* pBuffer);
VEMCV_STATUS vemiInpaintInit_8u_C3R(InpaintState** ppState, const float* pDist, int32_t distStep, const uint8_t* pMask,
                                    int32_t maskStep, ImageSize roiSize, float radius, int32_t flags,
                                    uint8_t* pStateMem, uint8_t* pBuffer);
VEMCV_STATUS vemiInpaint_8u_C1R(const uint8_t* pSrc, int32_t srcStep, uint8_t* pDst, int32_t dstStep, ImageSize roiSize,
                                InpaintState* pState, uint8_t* pBuffer);
VEMCV_STATUS vemiInpaint_8u_C3R(const uint8_t* pSrc, int32_t srcStep, uint8_t* pDst, int32_t dstStep, ImageSize roiSize,
                                InpaintState* pState, uint8_t* pBuffer);

/* What a flood fill painted. */
typedef struct {
    double area; /* pixels */
    double value[3];
    ImageRect rect;
} FloodFillRegion;

/* Paints the connected pixels around a seed that equal it, that differ little from their neighbours (Grad) or that lie
 * in a range around the seed (Range). */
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

/* Numbers the connected markers of an image. */
VEMCV_STATUS vemiLabelMarkersGetBufferSize_16u_C1R(ImageSize roiSize, int32_t* pBufferSize);
VEMCV_STATUS vemiLabelMarkersGetBufferSize_8u32s_C1R(ImageSize roiSize, int32_t* pBufferSize);
VEMCV_STATUS vemiLabelMarkersGetBufferSize_8u_C1R(ImageSize roiSize, int32_t* pBufferSize);
VEMCV_STATUS vemiLabelMarkers_16u_C1IR(uint16_t* pSrcDst, int32_t srcDstStep, ImageSize roiSize, int32_t minLabel,
                                       int32_t maxLabel, int32_t norm, int32_t* pNumber, uint8_t* pBuffer);
VEMCV_STATUS vemiLabelMarkers_8u32s_C1R(const uint8_t* pSrc, int32_t srcStep, int32_t* pDst, int32_t dstStep,
                                        ImageSize roiSize, int32_t minLabel, int32_t maxLabel, int32_t norm,
                                        int32_t* pNumber, uint8_t* pBuffer);
VEMCV_STATUS vemiLabelMarkers_8u_C1IR(uint8_t* pSrcDst, int32_t srcDstStep, ImageSize roiSize, int32_t minLabel,
                                      int32_t maxLabel, int32_t norm, int32_t* pNumber, uint8_t* pBuffer);

/* Paints connected regions of at most a given size. */
VEMCV_STATUS vemiMarkSpecklesGetBufferSize(ImageSize roiSize, int32_t dataType, int32_t numChannels,
                                           int32_t* pBufferSize);
VEMCV_STATUS vemiMarkSpeckles_16s_C1IR(int16_t* pSrcDst, int32_t srcDstStep, ImageSize roiSize, int16_t speckleVal,
                                       int32_t maxSpeckleSize, int16_t maxPixDiff, int32_t norm, uint8_t* pBuffer);
VEMCV_STATUS vemiMarkSpeckles_16u_C1IR(uint16_t* pSrcDst, int32_t srcDstStep, ImageSize roiSize, uint16_t speckleVal,
                                       int32_t maxSpeckleSize, uint16_t maxPixDiff, int32_t norm, uint8_t* pBuffer);
VEMCV_STATUS vemiMarkSpeckles_32f_C1IR(float* pSrcDst, int32_t srcDstStep, ImageSize roiSize, float speckleVal,
                                       int32_t maxSpeckleSize, float maxPixDiff, int32_t norm, uint8_t* pBuffer);
VEMCV_STATUS vemiMarkSpeckles_8u_C1IR(uint8_t* pSrcDst, int32_t srcDstStep, ImageSize roiSize, uint8_t speckleVal,
                                      int32_t maxSpeckleSize, uint8_t maxPixDiff, int32_t norm, uint8_t* pBuffer);

/* Grows the markers of an image over the whole of it, along watersheds or gradients, and draws the segments' bounds. */
VEMCV_STATUS vemiSegmentWatershedGetBufferSize_8u16u_C1R(ImageSize roiSize, int32_t* pBufferSize);
VEMCV_STATUS vemiSegmentWatershedGetBufferSize_8u_C1R(ImageSize roiSize, int32_t* pBufferSize);
VEMCV_STATUS vemiSegmentWatershed_8u16u_C1IR(const uint8_t* pSrc, int32_t srcStep, uint16_t* pMarker,
                                             int32_t markerStep, ImageSize roiSize, int32_t norm, int32_t flag,
                                             uint8_t* pBuffer);
VEMCV_STATUS vemiSegmentWatershed_8u_C1IR(const uint8_t* pSrc, int32_t srcStep, uint8_t* pMarker, int32_t markerStep,
                                          ImageSize roiSize, int32_t norm, int32_t flag, uint8_t* pBuffer);
VEMCV_STATUS vemiSegmentWatershedGetBufferSize_32f16u_C1R(ImageSize roiSize, int32_t* pBufferSize);
VEMCV_STATUS vemiSegmentWatershed_32f16u_C1IR(const float* pSrc, int32_t srcStep, uint16_t* pMarker, int32_t markerStep,
                                              ImageSize roiSize, int32_t norm, int32_t flag, uint8_t* pBuffer);
VEMCV_STATUS vemiSegmentGradientGetBufferSize_8u_C1R(ImageSize roiSize, int32_t* pBufferSize);
VEMCV_STATUS vemiSegmentGradientGetBufferSize_8u_C3R(ImageSize roiSize, int32_t* pBufferSize);
VEMCV_STATUS vemiSegmentGradient_8u_C1IR(const uint8_t* pSrc, int32_t srcStep, uint8_t* pMarker, int32_t markerStep,
                                         ImageSize roiSize, int32_t norm, int32_t flag, uint8_t* pBuffer);
VEMCV_STATUS vemiSegmentGradient_8u_C3IR(const uint8_t* pSrc, int32_t srcStep, uint8_t* pMarker, int32_t markerStep,
                                         ImageSize roiSize, int32_t norm, int32_t flag, uint8_t* pBuffer);
VEMCV_STATUS vemiBoundSegments_16u_C1IR(uint16_t* pMarker, int32_t markerStep, ImageSize roiSize, uint16_t val,
                                        int32_t norm);
VEMCV_STATUS vemiBoundSegments_8u_C1IR(uint8_t* pMarker, int32_t markerStep, ImageSize roiSize, uint8_t val,
                                       int32_t norm);

#ifdef __cplusplus
}
#endif

#endif
