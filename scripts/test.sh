#!/bin/sh
# Builds and runs all tests: on Linux, with sanitizers, and on Windows (under Wine).
set -e
cd "$(dirname "$0")/.."
scripts/setup
for preset in linux sanitize windows; do
    echo "== $preset"
    cmake --log-level=WARNING --preset $preset >/dev/null
    cmake --build --preset $preset
    ctest --preset $preset
done

if ! /lib/ld-linux.so.2 --version >/dev/null 2>&1; then
    echo "== bench64, as the emulator knows no floating-point exceptions"
    cmake --log-level=WARNING --preset bench64 >/dev/null
    cmake --build --preset bench64 --target vemcv_exception_tests
    build/bench64/vemcv_exception_tests
fi
