#include "vemcv.h"

#define MAJOR 1
#define MINOR 0
#define THIRD 0
#define BUILD 0x00000001

#define TEXT_OF(x) #x
#define TEXT(x) TEXT_OF(x)

static constexpr VersionRecord version = {
    MAJOR,
    MINOR,
    THIRD,
    BUILD,
    {'k', '3', 0, 0},
    "vemCV Tarn (k3)",
    TEXT(MAJOR) "." TEXT(MINOR) "." TEXT(THIRD) " (r" TEXT(BUILD) ")",
    __DATE__,
};

const VersionRecord* VEMCV_CALL vemcvGetLibVersion() { return &version; }
