/*
 * Places a test buffer between two pages without access, so that a read or write that runs into
 * either page faults at once instead of going unnoticed.
 */
#include "support/guarded.h"

#include <cstring>

#ifdef _WIN32
#include <windows.h>
#else
#include <sys/mman.h>
#endif

static constexpr size_t page = 4096;

// A page that faults, the accessible ones, and another that faults.
GuardedMemory::GuardedMemory(size_t size, Guard guard, size_t gap) {
    const size_t bytes = (size + gap + page - 1) / page * page;
#ifdef _WIN32
    accessible = static_cast<uint8_t*>(VirtualAlloc(nullptr, bytes + 2 * page, MEM_RESERVE, PAGE_NOACCESS)) + page;
    VirtualAlloc(accessible, bytes, MEM_COMMIT, PAGE_READWRITE);
#else
    accessible = static_cast<uint8_t*>(
                     mmap(nullptr, bytes + 2 * page, PROT_NONE, MAP_PRIVATE | MAP_ANONYMOUS | MAP_NORESERVE, -1, 0)) +
                 page;
    mprotect(accessible, bytes, PROT_READ | PROT_WRITE);
#endif
    accessibleEnd = accessible + bytes;
    // The data begins gap bytes after the leading page, or ends gap bytes before the trailing one:
    // 100 bytes without a gap then start 3996 bytes into the accessible page.
    start = guard == Guard::Before ? accessible + gap : accessibleEnd - gap - size;
    std::memset(accessible, untouched, bytes);
}

GuardedMemory::~GuardedMemory() {
#ifdef _WIN32
    VirtualFree(accessible - page, 0, MEM_RELEASE);
#else
    munmap(accessible - page, accessibleEnd - accessible + 2 * page);
#endif
}
