// The version, for the code and for the resource that Windows shows.
#define MAJOR 1
#define MINOR 0
#define THIRD 0
#define BUILD 0x00000001

#define TEXT_OF(x) #x
#define TEXT(x) TEXT_OF(x)
#define LIBRARY_NAME "vemCV Tarn (k3)"
#define VERSION_TEXT TEXT(MAJOR) "." TEXT(MINOR) "." TEXT(THIRD) " (r" TEXT(BUILD) ")"
