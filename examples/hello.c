/*
 * Compares two tiny images and prints the library's name, the status and one difference: 45, from
 * 50 and 5.
 */
#include <stdio.h>
#include "vemcv.h"

int main(void) {
    const uint8_t a[2][3] = {{10, 20, 30}, {40, 50, 60}}, b[2][3] = {{12, 20, 0}, {40, 5, 60}};
    uint8_t difference[2][3];
    ImageSize size = {3, 2};
    Status status = vemiAbsDiff_8u_C1R(a[0], 3, b[0], 3, difference[0], 3, size);
    printf("%s: status %d, difference %d\n", vemcvGetLibVersion()->name, status, difference[1][1]);
    return status;
}
