/*
 * Builds files into the library and finds them by name. The list is expanded twice: first to place
 * the bytes between two labels, then to fill a table of names and labels.
 */
#include "lang/EmbeddedFiles.h"

// The list is made by the build: EMBEDDED(number, name, path) for each file.
#define EMBEDDED(number, name, path)                                                                 \
    asm(".pushsection .rodata\nembedded_" #number "_begin:\n.incbin \"" path "\"\nembedded_" #number \
        "_end:\n.byte 0\n.popsection\n");                                                            \
    extern const char begin##number[] asm("embedded_" #number "_begin");                             \
    extern const char end##number[] asm("embedded_" #number "_end");
namespace {
#include "EmbeddedFiles.inc"
}
#undef EMBEDDED

std::string_view EmbeddedFile(std::string_view name) {
    struct File {
        std::string_view name;
        const char* begin;
        const char* end;
    };
#define EMBEDDED(number, name, path) {name, begin##number, end##number},
    static const File files[] = {
#include "EmbeddedFiles.inc"
    };
#undef EMBEDDED
    for (const File& file : files) {
        // Names must match exactly. The zero byte after each file lies behind its end label, so
        // the view's size leaves it out.
        if (file.name == name)
            return std::string_view(file.begin, file.end - file.begin);
    }
    return {};
}
