#!/bin/sh
# Writes pictures of what the library does to build/demo/: scripts/demo.sh [IMAGE]
set -e
[ -z "$1" ] || set -- "$(realpath "$1")"
cd "$(dirname "$0")/.."
scripts/setup
cmake --log-level=WARNING --preset linux >/dev/null
cmake --build --preset linux --target demo
mkdir -p build/demo
scripts/run32 build/linux/demo build/demo "$@"
