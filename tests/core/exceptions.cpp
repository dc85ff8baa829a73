// Some languages start their programs with floating-point exceptions unmasked: an invalid operation, a division by zero
// or an overflow anywhere in the library would stop them. Calls all families on plain images that way.
#include <gtest/gtest.h>
#include <xmmintrin.h>

#include <deque>
#include <utility>
#include <vector>

#include "vemcv.h"

#ifdef _WIN32
#include <windows.h>
#else
#include <signal.h>
#include <ucontext.h>
#endif

namespace {

// Values for the SSE control register. allMasked sets its six mask bits; unmasked leaves three of
// them clear, those of invalid operations, divisions by zero and overflows, so inexact results,
// underflows and denormals do not trap.
constexpr unsigned unmasked = 0x1900, allMasked = 0x1F80;
// Set by the handler in the middle of a call and read by check afterwards. volatile keeps the
// compiler from assuming that nothing changed it in between.
volatile bool trapped;

// After a trap the function goes on, with exceptions masked in the registers that wait in memory, as by fxsave.
void mask(void* registers) {
    trapped = true;
    // In the fxsave layout the control register lies at byte 24, which is element 6. Without these
    // bits the same instruction would trap again as soon as it resumed; the other bits are kept.
    static_cast<uint32_t*>(registers)[6] |= allMasked;
}
#ifdef _WIN32
LONG CALLBACK onException(EXCEPTION_POINTERS* exception) {
    const DWORD code = exception->ExceptionRecord->ExceptionCode;
    // The single float codes are consecutive, so a range covers them. The two for multiple
    // exceptions lie outside it and are named.
    const bool byFloats = code == STATUS_FLOAT_MULTIPLE_FAULTS || code == STATUS_FLOAT_MULTIPLE_TRAPS ||
                          (code >= STATUS_FLOAT_DENORMAL_OPERAND && code <= STATUS_FLOAT_UNDERFLOW);
    // Anything else, such as an access violation, goes on to the next handler, so that a real
    // crash is not hidden.
    if (!byFloats) return EXCEPTION_CONTINUE_SEARCH;
    mask(exception->ContextRecord->ExtendedRegisters);
    // Runs the interrupted instruction again, now masked, so it gives its usual NaN or infinity
    // and the function goes on to its end.
    return EXCEPTION_CONTINUE_EXECUTION;
}
// The 1 puts this handler at the front of the list.
void catchTraps() { AddVectoredExceptionHandler(1, onException); }
#else
void onSignal(int, siginfo_t*, void* context) {
    // In 32 bits these follow the older form, of x87 alone.
    constexpr int before = sizeof(void*) == 4 ? 112 : 0;
    // fpregs points to the state that is restored when the handler returns, so the change reaches
    // the interrupted function and not just the handler.
    mask(reinterpret_cast<char*>(static_cast<ucontext_t*>(context)->uc_mcontext.fpregs) + before);
}
void catchTraps() {
    struct sigaction action = {};
    action.sa_sigaction = onSignal;
    // Without this flag the handler would not be given the context that it has to change.
    action.sa_flags = SA_SIGINFO;
    sigaction(SIGFPE, &action, nullptr);
}
#endif

// 45 is no multiple of 4, 8 or 16, so vector loops leave a rest in every row, where lanes with
// stray contents could trap.
constexpr ImageSize size = {45, 35};
// In bytes. It holds 45 pixels of three floats, which take 540, and is a multiple of the size of
// every element type used here, as image and rows need for their division.
constexpr int step = 1280;  // of all images, whatever their type

// New memory may hold anything, here signalling NaNs.
struct Memory {
    void* start;
    // Converts to whatever pointer a parameter asks for, so the same value can be a spec, a buffer
    // or an image without a cast at the call.
    template <class T>
    operator T*() const {
        return static_cast<T*>(start);
    }
};
// Owns the memory that the calls of a family use. Adding at the end of a deque moves no element,
// so earlier pointers stay good until the test clears it.
std::deque<std::vector<uint32_t>> blocks;
// The + 1 rounds up, 10 bytes taking 3 words, and gives even a size of 0 one word, so the pointer
// is not null.
Memory allocate(int bytes) { return {blocks.emplace_back(bytes / 4 + 1, 0x7FA07FA0).data()}; }
// 37 rows of 1280 bytes, 47360 in all. The two extra rows leave room for outputs that are taller
// than the image.
Memory result() { return allocate(step * (size.height + 2)); }

const struct Scene {
    const char* name;
    // Gives values from 0 to 255, which fit all the pixel types here. As masks are made from
    // scenes too, black selects nothing and flat selects everything.
    int (*brightness)(int x, int y);
} scenes[] = {
    {"black", [](int, int) { return 0; }},
    {"flat", [](int, int) { return 80; }},  // rounding leaves 7 x 7 of these a variance below 0
    {"chequered", [](int x, int y) { return (x / 9 + y / 7) % 2 * 200; }},
    {"noisy", [](int x, int y) { return (x * 79 + y * 31) * 4051 >> 8 & 255; }},
};
// Read by image and by the message in check, so the test has to set it before it runs a family.
const Scene* scene;

template <class T, int channels = 1>
T* image() {
    // New memory for each image, so functions that work in place don't spoil the input of another
    // call. Behind the last pixel of a row the signalling NaNs remain, and float arithmetic that
    // strays there traps.
    T* const pixels = result();
    for (int y = 0; y < size.height; ++y) {
        // Turns bytes into elements: row 2 of a float image starts at element 640.
        T* const row = pixels + y * step / sizeof(T);
        // All channels of a pixel get the same brightness: of three channels, value 7 belongs to
        // pixel 2.
        for (int i = 0; i < size.width * channels; ++i) row[i] = scene->brightness(i / channels, y);
    }
    return pixels;
}

void check(const char* call, Status status) {
    // Masked first, so that the test framework's own code cannot trap while it reports. The last
    // line unmasks again for the next call.
    _mm_setcsr(allMasked);
    // Lets statuses above StatusOk pass, since images like the black one rightly lead to some,
    // such as StatusZeroDenominator.
    EXPECT_GE(status, StatusOk) << call;
    // Resetting the flag keeps a trap from being blamed on later calls. After the first trap the
    // handler leaves exceptions masked, so a call is reported once, however many there were.
    EXPECT_FALSE(std::exchange(trapped, false)) << call << " on a " << scene->name << " image";
    _mm_setcsr(unmasked);
}
// Arguments are evaluated before the function runs, so a memoryFor among them has already finished
// its own check and unmasked the exceptions again.
#define CALL(function, ...) check(#function, function(__VA_ARGS__))
// Expands to two arguments, a pointer and its step, and makes a new image at every use. Calls that
// must share an image need a variable instead.
#define FROM(...) image<__VA_ARGS__>(), step
#define TO result(), step

// What a size query reports, as memory.
Memory memoryFor(auto query, auto... arguments) {
    int32_t bytes = 0;
    // The query takes the pointer for its answer as the last argument. It runs unmasked and
    // checked like the functions it serves.
    check("a size query", query(arguments..., &bytes));
    return allocate(bytes);
}
// For queries that report two sizes at once. Callers unpack the pair in the order in which the
// query writes them.
std::pair<Memory, Memory> twoFor(auto query, auto... arguments) {
    int32_t first = 0, second = 0;
    check("a size query", query(arguments..., &first, &second));
    return {allocate(first), allocate(second)};
}

void core() {
#define ARITHMETIC(type, T)                                                             \
    CALL(vemiAbsDiff_##type##_C1R, FROM(T), FROM(T), TO, size);                         \
    CALL(vemiAbsDiffC_##type##_C1R, FROM(T), TO, size, 7);                              \
    for (int norm : {ColorToGrayLargest, ColorToGrayMean, ColorToGrayRootMeanSquare}) { \
        CALL(vemiGradientColorToGray_##type##_C3C1R, FROM(T, 3), TO, size, norm);       \
    }
// The accumulators are read before they are written, so they have to be images: the raw memory of
// result() would trap through no fault of the library.
#define ACCUMULATION(type, T)                                                              \
    CALL(vemiAdd_##type##_C1IMR, FROM(T), FROM(uint8_t), FROM(float), size);               \
    CALL(vemiAddSquare_##type##_C1IR, FROM(T), FROM(float), size);                         \
    CALL(vemiAddProduct_##type##_C1IR, FROM(T), FROM(T), FROM(float), size);               \
    CALL(vemiAddWeighted_##type##_C1IMR, FROM(T), FROM(uint8_t), FROM(float), size, 0.1f); \
    CALL(vemiUpdateMotionHistory_##type##_C1IR, FROM(T), FROM(float), size, 150, 100);
    ARITHMETIC(8u, uint8_t)
    ARITHMETIC(16u, uint16_t)
    ARITHMETIC(32f, float)
    ACCUMULATION(8u32f, uint8_t)
    ACCUMULATION(16u32f, uint16_t)
    ACCUMULATION(32f, float)
    CALL(vemiAddWeighted_32f_C1R, FROM(float), FROM(float), TO, size, 0.3f);
}

void morphology() {
    constexpr ImageSize maskSize = {3, 3};
    // A cross, made of the centre and its four neighbours.
    const uint8_t mask[] = {0, 1, 0, 1, 1, 1, 0, 1, 0};
// Runs two interfaces for each type: in both, the sizes are asked for, the spec is initialised and
// only then used. The first reports both sizes in one query and shares its spec between erosion
// and dilation; the second has a query for each.
#define FLAT(type, T, code)                                                                                  \
    {                                                                                                        \
        const auto [spec, buffer] = twoFor(vemiMorphologyBorderGetSize_##type##_C1R, size, maskSize);        \
        CALL(vemiMorphologyBorderInit_##type##_C1R, size, mask, maskSize, spec, buffer);                     \
        CALL(vemiErodeBorder_##type##_C1R, FROM(T), TO, size, BorderReplicate, 0, spec, buffer);             \
        CALL(vemiDilateBorder_##type##_C1R, FROM(T), TO, size, BorderReplicate, 0, spec, buffer);            \
        const Memory erodeSpec = memoryFor(vemiErodeGetSpecSize_L, size, maskSize);                          \
        const Memory erodeBuffer = memoryFor(vemiErodeGetBufferSize_L, size, maskSize, code, 1);             \
        CALL(vemiErodeInit_L, size, mask, maskSize, erodeSpec);                                              \
        CALL(vemiErode_##type##_C1R_L, FROM(T), TO, size, BorderReplicate, nullptr, erodeSpec, erodeBuffer); \
    }
// One spec and one buffer serve several operations in a row here. The functions ending in _L learn
// the pixel type from code at initialisation, the others carry it in their names.
#define COMPOSED(type, T, code)                                                                              \
    {                                                                                                        \
        const auto [spec, buffer] = twoFor(vemiMorphAdvGetSize_##type##_C1R, size, maskSize);                \
        CALL(vemiMorphAdvInit_##type##_C1R, size, mask, maskSize, spec, buffer);                             \
        CALL(vemiMorphOpenBorder_##type##_C1R, FROM(T), TO, size, BorderReplicate, 0, spec, buffer);         \
        CALL(vemiMorphBlackhatBorder_##type##_C1R, FROM(T), TO, size, BorderReplicate, 0, spec, buffer);     \
        const Memory specL = memoryFor(vemiMorphGetSpecSize_L, size, maskSize, code, 1);                     \
        const Memory bufferL = memoryFor(vemiMorphGetBufferSize_L, size, maskSize, code, 1);                 \
        CALL(vemiMorphInit_L, size, mask, maskSize, code, 1, specL);                                         \
        CALL(vemiMorphTophat_##type##_C1R_L, FROM(T), TO, size, BorderReplicate, nullptr, specL, bufferL);   \
        CALL(vemiMorphGradient_##type##_C1R_L, FROM(T), TO, size, BorderReplicate, nullptr, specL, bufferL); \
    }
// Both images show the same scene, so the one that is changed in place starts out equal to the
// other.
#define RECONSTRUCTION(type, T, code)                                                   \
    CALL(vemiMorphReconstructDilate_##type##_C1IR, FROM(T), FROM(T), size,              \
         memoryFor(vemiMorphReconstructGetBufferSize, size, code, 1), DistanceNormInf); \
    CALL(vemiMorphReconstructErode_##type##_C1IR, FROM(T), FROM(T), size,               \
         memoryFor(vemiMorphReconstructGetBufferSize, size, code, 1), DistanceNormL1);
    FLAT(8u, uint8_t, DataType8u)
    FLAT(16s, int16_t, DataType16s)
    FLAT(32f, float, DataType32f)
    COMPOSED(8u, uint8_t, DataType8u)
    COMPOSED(32f, float, DataType32f)
    RECONSTRUCTION(8u, uint8_t, DataType8u)
    RECONSTRUCTION(32f, float, DataType32f)
    RECONSTRUCTION(64f, double, DataType64f)

    const int32_t integers[9] = {1, 2, 3};
    // Only the first row is given, so the other six values are 0.
    const float floats[9] = {1, 2, 3};
    // Size, mask and values must be the same in the query and in the initialisation, which has to
    // come before the filter uses the spec.
    const Memory spec8u = memoryFor(vemiMorphGrayGetSize_8u_C1R, size, integers, maskSize);
    CALL(vemiMorphGrayInit_8u_C1R, spec8u, size, integers, maskSize, {1, 1});
    CALL(vemiGrayDilateBorder_8u_C1R, FROM(uint8_t), TO, size, BorderReplicate, spec8u);
    const Memory spec32f = memoryFor(vemiMorphGrayGetSize_32f_C1R, size, floats, maskSize);
    CALL(vemiMorphGrayInit_32f_C1R, spec32f, size, floats, maskSize, {1, 1});
    CALL(vemiGrayErodeBorder_32f_C1R, FROM(float), TO, size, BorderReplicate, spec32f);
}

void filters() {
    // The pipelines take a table of row pointers in place of one pointer and a step. The table is
    // a temporary that lives until the whole CALL is done, so its data() stays good during the
    // function.
    const auto rows = [](auto* pixels) {
        std::vector<decltype(pixels)> rows;
        for (int y = 0; y < size.height; ++y) rows.push_back(pixels + y * step / sizeof(*pixels));
        return rows;
    };
    // Three taps use up two rows: the 35 pointers of the table give 33 rows of output.
    const ImageSize inner = {size.width, size.height - 2};  // for three taps
// The integer versions take one more argument, placed before the buffer. For float __VA_OPT__
// drops it together with its comma.
#define PIPELINES(rowType, columnType, Src, T, ...)                                                                \
    {                                                                                                              \
        const T taps[] = {1, 2, 1};                                                                                \
        CALL(vemiFilterRowBorderPipeline_##rowType##_C1R, FROM(Src), rows(static_cast<T*>(result())).data(), size, \
             taps, 3, 1, BorderReplicate, 0 __VA_OPT__(, ) __VA_ARGS__,                                            \
             memoryFor(vemiFilterRowBorderPipelineGetBufferSize_##rowType##_C1R, size, 3));                        \
        CALL(vemiFilterColumnPipeline_##columnType##_C1R, rows(image<T>()).data(), TO, inner, taps,                \
             3 __VA_OPT__(, ) __VA_ARGS__,                                                                         \
             memoryFor(vemiFilterColumnPipelineGetBufferSize_##columnType##_C1R, inner, 3));                       \
    }
    PIPELINES(8u16s, 16s8u, uint8_t, int16_t, 4)
    PIPELINES(16s, 16s, int16_t, int16_t, 4)
    PIPELINES(16u, 16u, uint16_t, uint16_t, 4)
    PIPELINES(Low_16s, Low_16s, int16_t, int16_t, 4)
    PIPELINES(32f, 32f, float, float)

#define GAUSSIAN(type, T, code)                                                                   \
    for (int taps : {3, 5, 9}) {                                                                  \
        const auto [spec, buffer] = twoFor(vemiFilterGaussianGetBufferSize, size, taps, code, 1); \
        CALL(vemiFilterGaussianInit, size, taps, 1.2f, BorderReplicate, code, 1, spec, buffer);   \
        CALL(vemiFilterGaussianBorder_##type##_C1R, FROM(T), TO, size, 0, spec, buffer);          \
    }
    GAUSSIAN(8u, uint8_t, DataType8u)
    GAUSSIAN(16s, int16_t, DataType16s)
    GAUSSIAN(16u, uint16_t, DataType16u)
    GAUSSIAN(32f, float, DataType32f)

#define FIXED_MASKS(name, type, Src)                                                               \
    for (int mask : {MaskSize3x3, MaskSize5x5}) {                                                  \
        CALL(vemiFilter##name##Border_##type##_C1R, FROM(Src), TO, size, mask, BorderReplicate, 0, \
             memoryFor(vemiFilter##name##GetBufferSize_##type##_C1R, size, mask));                 \
    }
    FIXED_MASKS(Laplacian, 8u16s, uint8_t)
    FIXED_MASKS(Laplacian, 32f, float)
    FIXED_MASKS(Lowpass, 8u, uint8_t)
    FIXED_MASKS(Lowpass, 32f, float)
    FIXED_MASKS(SobelCross, 8u16s, uint8_t)
    FIXED_MASKS(SobelCross, 32f, float)
    CALL(vemiGenSobelKernel_16s, result(), 5, 1, 0);
    CALL(vemiGenSobelKernel_32f, result(), 5, 1, 0);

    // These add up to 9, the number that the initialisation below is given, and the float taps add
    // up to 1.
    const int16_t integerTaps[] = {1, 2, 3, 2, 1};
    const float floatTaps[] = {.1f, .2f, .4f, .2f, .1f};
// Uses whatever the local spec holds at that point, so the matching initialisation has to come
// before it. The float group replaces spec for this reason.
#define SEPARABLE(type, Src, code)                                                        \
    CALL(vemiFilterSeparable_##type##_C1R, FROM(Src), TO, size, BorderReplicate, 0, spec, \
         memoryFor(vemiFilterSeparableGetBufferSize, size, ImageSize{5, 5}, code, code, 1));
    Memory spec = memoryFor(vemiFilterSeparableGetSpecSize, ImageSize{5, 5}, DataType16s, 1);
    CALL(vemiFilterSeparableInit_16s, integerTaps, integerTaps, {5, 5}, 9, 0, DataType16s, 1, spec);
    SEPARABLE(8u, uint8_t, DataType16s)
    SEPARABLE(8u16s, uint8_t, DataType16s)
    SEPARABLE(16s, int16_t, DataType16s)
    spec = memoryFor(vemiFilterSeparableGetSpecSize, ImageSize{5, 5}, DataType32f, 1);
    CALL(vemiFilterSeparableInit_32f, floatTaps, floatTaps, {5, 5}, DataType32f, 1, spec);
    // 16-bit unsigned pixels go with the float taps, while the other integer pixels use the
    // integer ones.
    SEPARABLE(16u, uint16_t, DataType32f)
    SEPARABLE(32f, float, DataType32f)
}

void features() {
// The eigenvalue functions get odd windows only, the Harris corners also an even one, 4, and a
// large one, 9. The two functions for eigenvalues and vectors take turns with one buffer.
#define CORNERS(type, Src, code)                                                                                       \
    for (int window : {3, 5}) {                                                                                        \
        const Memory buffer = memoryFor(vemiEigenValsVecsGetBufferSize_##type##_C1R, size, window, window);            \
        CALL(vemiEigenValsVecs_##type##_C1R, FROM(Src), TO, size, EigenKernelSobel, window, window, buffer);           \
        CALL(vemiEigenValsVecsBorder_##type##_C1R, FROM(Src), TO, size, EigenKernelScharr, 3, window, BorderReplicate, \
             0, buffer);                                                                                               \
        CALL(vemiMinEigenVal_##type##_C1R, FROM(Src), TO, size, EigenKernelSobel, window, window,                      \
             memoryFor(vemiMinEigenValGetBufferSize_##type##_C1R, size, window, window));                              \
    }                                                                                                                  \
    for (int window : {3, 4, 9}) {                                                                                     \
        CALL(vemiHarrisCorner_##type##_C1R, FROM(Src), TO, size, DerivFilterSobel, MaskSize3x3, window, 0.04f, 1,      \
             BorderReplicate, 0, memoryFor(vemiHarrisCornerGetBufferSize, size, MaskSize3x3, window, code, 1));        \
    }
    CORNERS(8u32f, uint8_t, DataType8u)
    CORNERS(32f, float, DataType32f)
    CALL(vemiLineSuppression_8u_C1R, FROM(uint8_t), FROM(uint8_t), TO, size, DerivFilterSobel, MaskSize3x3, 3, 10,
         BorderReplicate, 0, memoryFor(vemiLineSuppressionGetBufferSize, size, MaskSize3x3, 3, DataType8u, 1));

    int32_t count;
    // Taken as output by the calls below that list points or lines, one after the other. Its 47360
    // bytes leave more than 400 for each of the 100 entries they may write.
    const Memory list = result();
    CALL(vemiFindPeaks3x3_32f_C1R, FROM(float), size, 10, list, 100, &count, DistanceNormInf, 1,
         memoryFor(vemiFindPeaks3x3GetBufferSize_32f_C1R, size.width));
    CALL(vemiFindPeaks3x3_32s_C1R, FROM(int32_t), size, 10, list, 100, &count, DistanceNormL1, 1,
         memoryFor(vemiFindPeaks3x3GetBufferSize_32s_C1R, size.width));

    // Shared by the two versions that start from gradients; the one that starts from pixels has a
    // query of its own.
    const Memory cannyBuffer = memoryFor(vemiCannyGetSize, size);
    CALL(vemiCanny_16s8u_C1R, FROM(int16_t), FROM(int16_t), TO, size, 10, 50, cannyBuffer);
    CALL(vemiCanny_32f8u_C1R_L, FROM(float), FROM(float), TO, size, 10, 50, GradientNormL2, cannyBuffer);
    for (int filter : {DerivFilterSobel, DerivFilterScharr}) {
        CALL(vemiCannyBorder_8u_C1R, FROM(uint8_t), TO, size, filter, MaskSize3x3, BorderReplicate, 0, 10, 50,
             GradientNormL2, memoryFor(vemiCannyBorderGetSize, size, 0, MaskSize3x3, 0));
    }

    // The + 0 makes an int of the single enumerator. The combined options are an int already, and
    // a braced list in a loop needs one type.
    for (int option :
         {FastNOptionCorner + 0, FastNOptionCorner | FastNOptionNms | FastNOptionOrientation | FastNOptionScore}) {
        // Bins are asked for only together with orientation; the plain corners pass 0.
        const int bins = option & FastNOptionOrientation ? 16 : 0;
        const Memory spec = memoryFor(vemiFastNGetSize, size, 3, 9, bins, option, DataType8u, 1);
        // Kept by name because the first function writes both and the conversion to a list reads
        // them. TO would give each call memory of its own.
        uint8_t *const corners = result(), *const scores = result();
        CALL(vemiFastNInit, size, 3, 9, bins, option, 20, DataType8u, 1, spec);
        CALL(vemiFastN_8u_C1R, FROM(uint8_t), corners, step, scores, step, &count, {0, 0}, size, spec,
             memoryFor(vemiFastNGetBufferSize, static_cast<FastNSpec*>(spec), size));
        CALL(vemiFastN2DToVec_8u, corners, step, scores, step, list, size, 100, &count, spec);
    }

    const PolarPoint delta = {1, 0.02f};
    PolarPoint all[] = {{-100, 0}, {100, 3}};
    // Sized for the 100 lines that both calls below allow, which use it in turn.
    const Memory houghBuffer = memoryFor(vemiHoughLineGetSize_8u_C1R, size, delta, 100);
    CALL(vemiHoughLine_8u32f_C1R, FROM(uint8_t), size, delta, 20, list, 100, &count, houghBuffer);
    CALL(vemiHoughLine_Region_8u32f_C1R, FROM(uint8_t), size, list, all, 100, &count, delta, 20, houghBuffer);
    const auto [spec, buffer] = twoFor(vemiHoughProbLineGetSize_8u_C1R, size, delta);
    // Has to come before the search, with the size and delta that the query was given.
    CALL(vemiHoughProbLineInit_8u32f_C1R, size, delta, AlgorithmHintNone, spec);
    CALL(vemiHoughProbLine_8u32f_C1R, FROM(uint8_t), size, 10, 5, 2, list, 100, &count, buffer, spec);
}

void statistics() {
    double mean, deviation;
    float least, greatest;
    ImagePoint leastAt, greatestAt;
// NORMS is defined only further down. That is enough, because its name is looked up where
// SUMMARIES is used and not here.
#define SUMMARIES(type, T)                                                                       \
    CALL(vemiMean_##type##_C1MR, FROM(T), FROM(uint8_t), size, &mean);                           \
    CALL(vemiMean_StdDev_##type##_C1R, FROM(T), size, &mean, &deviation);                        \
    CALL(vemiMean_StdDev_##type##_C3CMR, FROM(T, 3), FROM(uint8_t), size, 2, &mean, &deviation); \
    CALL(vemiMinMaxIndx_##type##_C1R, FROM(T), size, &least, &greatest, &leastAt, &greatestAt);  \
    NORMS(type, T, Inf)                                                                          \
    NORMS(type, T, L1)                                                                           \
    NORMS(type, T, L2)
// Both images show the same scene, so each difference is 0. With black ones the relative norm
// faces 0 / 0, which would trap if it were calculated. The results all go to mean, as nobody reads
// them.
#define NORMS(type, T, norm)                                                                 \
    CALL(vemiNorm_##norm##_##type##_C1MR, FROM(T), FROM(uint8_t), size, &mean);              \
    CALL(vemiNormDiff_##norm##_##type##_C1MR, FROM(T), FROM(T), FROM(uint8_t), size, &mean); \
    CALL(vemiNormRel_##norm##_##type##_C1MR, FROM(T), FROM(T), FROM(uint8_t), size, &mean);
    SUMMARIES(8u, uint8_t)
    SUMMARIES(16u, uint16_t)
    SUMMARIES(32f, float)

    const Memory sums = result(), squares = result(), integers = result(), tilted = result(), tiltedSquares = result();
    const Memory integerSquares = result(), norm = result();
    CALL(vemiIntegral_32f_C1R, FROM(float), TO, size);
    // Fills sums and squares for the deviations below; without it they would read the signalling
    // NaNs. The integer and tilted pairs after it have the same role.
    CALL(vemiSqrIntegral_8u32f64f_C1R, FROM(uint8_t), sums, step, squares, step, size, 0, 0);
    CALL(vemiSqrIntegral_8u32s_C1R, FROM(uint8_t), integers, step, integerSquares, step, size, 0, 0);
    CALL(vemiTiltedSqrIntegral_8u32f64f_C1R, FROM(uint8_t), tilted, step, tiltedSquares, step, size, 0, 0);
    // Leaves room for windows up to 8 wide: the last of the 37 places in a row is 36, so its right
    // corners lie at entry 44 at most.
    const ImageSize windows = {size.width - 8, size.height - 8};
    // Both Haar calls below read norm, so the deviations have to be ready before them. On the flat
    // scene this also meets the variances below 0, whose root would trap.
    CALL(vemiRectStdDev_32f_C1R, sums, step, squares, step, norm, step, windows, {0, 0, 7, 7});
    CALL(vemiRectStdDev_32s_C1RSfs, integers, step, integerSquares, step, TO, windows, {0, 0, 7, 5}, 0);
    // An x of 4 keeps the left corner, at 4 - 0 - 1 = 3, inside the row.
    CALL(vemiTiltedRectStdDev_32f_C1R, tilted, step, tiltedSquares, step, TO, windows, {4, 0, 3, 1});

    // With the weights below the two cancel out where the brightness is even: -1 x 64 + 2 x 32 =
    // 0.
    const ImageRect rects[] = {{0, 0, 8, 8}, {0, 0, 4, 8}};
    const float weights[] = {-1, 2}, threshold = 0.1f, below = 0, notBelow = 1;
    // Starts as the number of all places, 37 x 27 = 999. Both classifier calls take its address,
    // so the second starts from what the first left there.
    int32_t rectCount = 2, found = windows.width * windows.height;
    const Memory classifier = memoryFor(vemiHaarClassifierGetSize, DataType32f, size, &rectCount, 1);
    CALL(vemiHaarClassifierInit_32f, classifier, rects, weights, &threshold, &below, &notBelow, &rectCount, 1);
    CALL(vemiApplyHaarClassifier_32f_C1R, sums, step, norm, step, FROM(uint8_t), windows, &found, 0.5f, classifier);
    CALL(vemiApplyMixedHaarClassifier_32f_C1R, sums, step, tilted, step, norm, step, FROM(uint8_t), windows, &found,
         0.5f, classifier);
}

void pyramid(ImageSize part) {  // of the images
    for (float rate : {2.f, 1.5f}) {
        ImageSize smaller;
        CALL(vemiGetPyramidDownROI, part, &smaller, rate);
        Pyramid* layers;
        // This query wants the pointers for its two sizes first, so the lambda puts them in front
        // for twoFor, which passes them last.
        const auto [memory, levels] =
            twoFor([=](int32_t* a, int32_t* b) { return vemiPyramidGetSize(a, b, 2, part, rate); });
        CALL(vemiPyramidInit, &layers, 2, part, rate, memory, levels);
// The way down makes smaller from part, and the way up makes part from smaller, each with a state
// that its own initialisation sets. The block keeps this levels apart from that of the whole
// pyramid.
#define LAYERS(type, T, Tap)                                                                                       \
    {                                                                                                              \
        const Tap taps[] = {1, 4, 6, 4, 1};                                                                        \
        PyramidLayerDownState* down;                                                                               \
        PyramidLayerUpState* up;                                                                                   \
        const auto [state, levels] = twoFor(vemiPyramidLayerDownGetSize_##type##_C1R, part, rate, 5);              \
        CALL(vemiPyramidLayerDownInit_##type##_C1R, &down, part, rate, taps, 5, PyramidModeSmooth, state, levels); \
        CALL(vemiPyramidLayerDown_##type##_C1R, FROM(T), part, TO, smaller, down);                                 \
        CALL(vemiPyramidLayerUpInit_##type##_C1R, &up, smaller, rate, taps, 5, PyramidModeSmooth,                  \
             memoryFor(vemiPyramidLayerUpGetSize_##type##_C1R, smaller, rate, 5));                                 \
        CALL(vemiPyramidLayerUp_##type##_C1R, FROM(T), smaller, TO, part, up);                                     \
    }
        LAYERS(8u, uint8_t, int16_t)
        LAYERS(16u, uint16_t, int16_t)
        LAYERS(32f, float, float)
    }
}

void pyramids() {
    // The full size gives the layers an odd width and height.
    pyramid(size);
    pyramid({31, 2});  // whose sums end in the middle of a pair
}

void geometryAndMotion() {
    ImagePoint min, max;
    const ImageSize inner = {size.width - 1, size.height - 1};
// Tries a whole position, one halfway between pixels and one near the left edge, each with a
// square window and a wide one.
#define SAMPLES(type, T)                                                                                \
    for (float x : {20.f, 20.5f, 1.f}) {                                                                \
        CALL(vemiCopySubpix_##type##_C1R, FROM(T), TO, inner, x, 0.25f);                                \
        for (ImageSize window : {ImageSize{9, 9}, {20, 8}}) {                                           \
            CALL(vemiCopySubpixIntersect_##type##_C1R, FROM(T), size, TO, window, {x, 15}, &min, &max); \
        }                                                                                               \
    }                                                                                                   \
    CALL(vemiSampleLine_##type##_C1R, FROM(T), size, result(), {1, 2}, {30, 20});                       \
    CALL(vemiUndistortRadial_##type##_C1R, FROM(T), TO, size, 40, 40, 22, 17, 0.1f, 0.01f,              \
         memoryFor(vemiUndistortGetSize, size));
    SAMPLES(8u, uint8_t)
    SAMPLES(16u, uint16_t)
    SAMPLES(32f, float)
    CALL(vemiCreateMapCameraUndistort_32f_C1R, TO, TO, size, 40, 40, 22, 17, 0.1f, 0.01f, 0.01f, 0.01f,
         memoryFor(vemiUndistortGetSize, size));

    uint8_t* pixels;
    ImageSize layerSize = size;
    double scale = 1;
    int32_t layerStep = step;
    // A single layer that points to the locals above. FLOW therefore changes the image just by
    // assigning pixels, which it must do before the layers are used.
    const Pyramid layers = {&pixels, &layerSize, &scale, &layerStep, nullptr, 0};
    const ImagePoint32f points[] = {{20, 15}, {22.5f, 17.25f}, {1, 1}};
// next is declared inside the block, so each type starts from the same guesses whatever the call
// before wrote there. The same layers serve as both frames, so nothing really moves.
#define FLOW(type, T, code)                                                                                            \
    {                                                                                                                  \
        pixels = reinterpret_cast<uint8_t*>(image<T>());                                                               \
        ImagePoint32f next[] = {{20.5f, 15}, {22, 17}, {1, 1}};                                                        \
        OpticalFlowPyrLKState* state;                                                                                  \
        CALL(vemiOpticalFlowPyrLKInit_##type##_C1R, &state, size, 7, AlgorithmHintNone,                                \
             memoryFor(vemiOpticalFlowPyrLKGetSize, 7, size, code, AlgorithmHintNone));                                \
        CALL(vemiOpticalFlowPyrLK_##type##_C1R, &layers, &layers, points, next, result(), result(), 3, 7, 0, 5, 0.01f, \
             state);                                                                                                   \
    }
    FLOW(8u, uint8_t, DataType8u)
    FLOW(32f, float, DataType32f)

    const FGMMParams params = {200, 3, 15, 4, 75, 16, 0.9f, 9, 0.05f, 127, 1, 0.5f};
    const Memory model = memoryFor(vemiFGMMGetBufferSize_8u_C3R, size, 3);
    CALL(vemiFGMMInit_8u_C3R, size, 3, &params, model);
    // Asked for here before the first frame and once more after the last, so the model is read
    // both new and updated.
    CALL(vemiFGMMBackground_8u_C3R, TO, size, model);
    // The model carries over from frame to frame, so the order counts: a rate of 0 comes once
    // before and once after the rate of 1.
    for (double rate : {-1, 0, 1, 0}) {
        CALL(vemiFGMMForeground_8u_C3R, FROM(uint8_t, 3), TO, size, model, nullptr, rate);
    }
    CALL(vemiFGMMBackground_8u_C3R, TO, size, model);
}

void distance() {
    const int32_t integers[] = {5, 7, 11};
    float floats[3];
    // Fills floats for the call after it. The 5x5 values then overwrite them, so each pair has to
    // stay together.
    CALL(vemiGetDistanceTransformMask, DistanceMask3x3L2, floats);
    CALL(vemiDistanceTransform_3x3_8u32f_C1R, FROM(uint8_t), TO, size, floats);
    CALL(vemiGetDistanceTransformMask, DistanceMask5x5L2, floats);
    CALL(vemiDistanceTransform_5x5_8u32f_C1R, FROM(uint8_t), TO, size, floats);
    CALL(vemiDistanceTransform_3x3_8u_C1R, FROM(uint8_t), TO, size, integers);
    CALL(vemiDistanceTransform_5x5_8u16u_C1R, FROM(uint8_t), TO, size, integers);
    CALL(vemiTrueDistanceTransform_8u32f_C1R, FROM(uint8_t), TO, size,
         memoryFor(vemiTrueDistanceTransformGetBufferSize_8u32f_C1R, size));

    const float radius = 3;
    // Kept by name, since fast marching, the size query and the initialisation all take this mask
    // and FROM would make a new one for each.
    uint8_t* const mask = image<uint8_t>();
    const Memory distances = result();
    // Writes the distances that the initialisation for inpainting reads below, so it must come
    // first. Both values of flags then use the same distances.
    CALL(vemiFastMarching_8u32f_C1R, mask, step, distances, step, size, radius,
         memoryFor(vemiFastMarchingGetBufferSize_8u32f_C1R, size));
    for (int flags : {InpaintAlongDistance, InpaintAlongEdges}) {
        InpaintState* state;
        const auto [stateMemory, buffer] = twoFor(vemiInpaintGetSize, mask, step, size, radius, flags, 1);
        // Sets state, which the next call needs along with the same buffer.
        CALL(vemiInpaintInit_8u_C1R, &state, distances, step, mask, step, size, radius, flags, stateMemory, buffer);
        CALL(vemiInpaint_8u_C1R, FROM(uint8_t), TO, size, state, buffer);
    }
}

void segmentation() {
    FloodFillRegion region;
    int32_t count;
    const Memory buffer = memoryFor(vemiFloodFillGetSize_Grad, size);  // enough for all of them
// Each of these works in place, so each gets a new image; region and buffer may be overwritten, as
// no later call needs their contents.
#define REGIONS(type, T)                                                                          \
    CALL(vemiFloodFill_4Con_##type##_C1IR, FROM(T), size, {9, 9}, 7, &region, buffer);            \
    CALL(vemiFloodFill_Range8Con_##type##_C1IR, FROM(T), size, {9, 9}, 7, 3, 3, &region, buffer); \
    CALL(vemiFloodFill_Grad4Con_##type##_C1IR, FROM(T), size, {9, 9}, 7, 3, 3, &region, buffer);  \
    CALL(vemiMarkSpeckles_##type##_C1IR, FROM(T), size, 7, 20, 3, DistanceNormL1, buffer);
    REGIONS(8u, uint8_t)
    REGIONS(32f, float)
    CALL(vemiLabelMarkers_8u_C1IR, FROM(uint8_t), size, 1, 250, DistanceNormL1, &count, buffer);
    // Runs a version for 8-bit pixels and one for float pixels with 16-bit markers under each
    // norm. Both images are changed or read in place, so they are made anew.
    for (int norm : {DistanceNormL2, DistanceNormEikonal}) {
        CALL(vemiSegmentWatershed_8u_C1IR, FROM(uint8_t), FROM(uint8_t), size, norm, SegmentByPasses,
             memoryFor(vemiSegmentWatershedGetBufferSize_8u_C1R, size));
        CALL(vemiSegmentWatershed_32f16u_C1IR, FROM(float), FROM(uint16_t), size, norm, SegmentByPasses,
             memoryFor(vemiSegmentWatershedGetBufferSize_32f16u_C1R, size));
    }
    CALL(vemiSegmentGradient_8u_C1IR, FROM(uint8_t), FROM(uint8_t), size, DistanceNormL1, SegmentBounds4,
         memoryFor(vemiSegmentGradientGetBufferSize_8u_C1R, size));
    CALL(vemiBoundSegments_8u_C1IR, FROM(uint8_t), size, 0, DistanceNormL1);
}

TEST(Exceptions, StayAwayOnPlainImages) {
    // Has to come before anything is unmasked, or the trial division below would end the program.
    catchTraps();
    _mm_setcsr(unmasked);
    // Tries out whether a division by zero traps at all. volatile makes it happen at run time,
    // where the compiler could otherwise work it out beforehand.
    volatile float zero = 0;
    zero = 1 / zero;
    _mm_setcsr(allMasked);
    // Where nothing ever traps, the calls below would pass without proving anything. Taking the
    // flag back also keeps the trial from counting against the first call.
    if (!std::exchange(trapped, false)) GTEST_SKIP() << "This emulator knows no exceptions.";

    for (const Scene& next : scenes) {
        scene = &next;
        for (auto room :
             {core, morphology, filters, features, statistics, pyramids, geometryAndMotion, distance, segmentation}) {
            // Unmasked for the whole family, so the filling of images runs that way as well; check
            // masks exceptions only while it reports.
            _mm_setcsr(unmasked);
            room();
            _mm_setcsr(allMasked);
            // Must wait until the family is done, because its calls share memory through bare
            // pointers. Clearing here keeps no more than one family's images alive.
            blocks.clear();
        }
    }
}

}  // namespace
