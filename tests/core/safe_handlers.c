// A program as Microsoft's compiler makes them: it vouches for its exception handlers, as all that it links must.
#include "vemcv.h"

__asm__(".set \"@feat.00\", 1");

int start(void) {
    const uint8_t a[2] = {1, 20}, b[2] = {4, 3};
    uint8_t difference[2];
    const ImageSize size = {2, 1};
    const Status status = vemiAbsDiff_8u_C1R(a, 2, b, 2, difference, 2, size);
    return status != 0 || difference[0] != 3 || difference[1] != 17;
}
