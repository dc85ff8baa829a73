/*
 * Holds one constant version record, filled at compile time, and returns its address.
 */
#include "core/version.h"

#include "vemcv.h"

static constexpr VersionRecord version = {
    MAJOR, MINOR, THIRD, BUILD, {'k', '3', 0, 0}, LIBRARY_NAME, VERSION_TEXT, __DATE__,
};

const VersionRecord* VEMCV_CALL vemcvGetLibVersion() { return &version; }
