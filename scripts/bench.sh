#!/bin/sh
# Measures the functions whose names match the regular expression FILTER: scripts/bench.sh [FILTER]
# Each on images in cache and on far larger ones, the fastest of many runs:
#   x_copy  time as a multiple of a memcpy that moves as many bytes
#   x_madd  time for a result value as a multiple of one float multiply-add in cache
set -e
cd "$(dirname "$0")/.."
scripts/setup
preset=linux
if ! /lib/ld-linux.so.2 --version >/dev/null 2>&1; then
    echo "This kernel runs no 32-bit programs and an emulator's times mean nothing: measuring a 64-bit build instead."
    preset=bench64
fi
cmake --log-level=WARNING --preset $preset >/dev/null
cmake --build --preset $preset --target vemcv_bench
build/$preset/vemcv_bench --benchmark_filter="${1:-.}" --benchmark_format=csv 2>/dev/null | awk -F, '
    /^name/ { printf "%-50s %9s %7s %7s\n", "", "ns/value", "x_copy", "x_madd" }
    /^"/ { gsub(/"|\/iterations.*time"/, "", $1); found = 1
           if ($9 == "true") print $1, $10; else printf "%-50s %9.3f %7.2f %7.2f\n", $1, $11, $12, $13 }
    END { if (!found) { print "No benchmark has a name like that: see bench/"; exit 1 } }'
