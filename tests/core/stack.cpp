#include <gtest/gtest.h>

#include "support/guarded.h"
#include "vemcv.h"

namespace {

// Calls a function of eight 4-byte arguments with the stack `offset` bytes off a multiple of 16.
Status callOffStack(const void* function, const uint32_t (&arguments)[8], uint32_t offset) {
    Status status;
    const uint32_t* from = arguments;
    uint32_t count = 8;
    asm volatile(
        "mov %%esp, %%ebx\n"
        "sub $32, %%esp\n"
        "and $-16, %%esp\n"
        "sub %%edx, %%esp\n"
        "mov %%esp, %%edi\n"
        "rep movsl\n"
        "call *%%eax\n"
        "mov %%ebx, %%esp"
        : "=a"(status), "+S"(from), "+c"(count), "+d"(offset)
        : "0"(function)
        : "ebx", "edi", "memory", "cc", "xmm0", "xmm1", "xmm2", "xmm3", "xmm4", "xmm5", "xmm6", "xmm7");
    return status;
}

TEST(Stack, MayBeAlignedToFourBytes) {
    const GuardedImage<uint8_t> colour(99, 2, 3), expected(99, 2), gray(99, 2);
    colour.randomize(1);
    ASSERT_EQ(
        vemiGradientColorToGray_8u_C3C1R(colour.data(), colour.step(), expected.data(), expected.step(), {99, 2}, 2),
        StatusOk);
    const auto word = [](const void* pointer) { return uint32_t(reinterpret_cast<uintptr_t>(pointer)); };
    const auto function = reinterpret_cast<const void*>(vemiGradientColorToGray_8u_C3C1R);
    for (int offset = 0; offset < 16; offset += 4) {
        gray.randomize(2);
        ASSERT_EQ(callOffStack(function,
                               {word(colour.data()), uint32_t(colour.step()), word(gray.data()), uint32_t(gray.step()),
                                99, 2, 2},
                               offset),
                  StatusOk);
        EXPECT_EQ(gray.values(), expected.values());
    }
}

}  // namespace
