#!/bin/sh
# What users get: tests/core/package.sh LIBRARY OBJDUMP
set -e
cd "$(dirname "$0")/../.."

header=$(grep -oE '\bvem\w+\(' include/vemcv.h | tr -d '(' | sort -u)
case $1 in
*.dll)
    tables=$("$2" -p "$1")
    exports=$(echo "$tables" | sed -n 's/^\t\[ *[0-9]*\] \(.*\)/\1/p' | grep -v base | sort)
    foreign=$(echo "$tables" | sed -n 's/.*DLL Name: //p' | grep -vxE 'KERNEL32.dll|msvcrt.dll') &&
        { echo "The DLL needs more than the system's own: $foreign"; exit 1; }
    program=${1%.dll}_safe_handlers
    i686-w64-mingw32-gcc -O1 -Iinclude -c tests/core/safe_handlers.c -o "$program.o"
    lld-link /safeseh /nodefaultlib /subsystem:console /entry:start "/out:$program.exe" "$program.o" "${1%.dll}.lib"
    scripts/run32 "$program.exe"
    ;;
*)
    exports=$(nm -D --defined-only "$1" | cut -d' ' -f3 | sort)
    "$2" -T "$1" | grep -E 'GLIBC_2\.[0-9]{2}' && { echo "The library needs a newer C library than old systems have"; exit 1; }
    "$2" -R "$1" | grep ' vem' && { echo "Another copy of the library could take over its own calls"; exit 1; }
    ;;
esac
if [ "$header" != "$exports" ]; then
    echo "The header's functions (-) are not what the library exports (+):"
    echo "$header" >"$1.header"
    echo "$exports" | diff -u "$1.header" -
fi

sed -n '/^```c$/,/^```$/p' README.md | grep -v '^```' | diff - examples/hello.c ||
    { echo "The README's example is not examples/hello.c"; exit 1; }
