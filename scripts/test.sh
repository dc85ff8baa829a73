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
