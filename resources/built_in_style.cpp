/*
 * The assembler places the bytes of STYLE_FILE in read-only data between two labels, and the span
 * runs from one to the other.
 */
#include "resources/built_in_style.h"

__asm__(".section .rodata\n"
        ".balign 16\n"
        "builtInStyle:\n"
        ".incbin \"" STYLE_FILE "\"\n"
        "builtInStyleEnd:\n"
        ".byte 0\n"
        ".previous\n");

extern "C" {
extern const uint8_t builtInStyle[] __attribute__((visibility("hidden")));
extern const uint8_t builtInStyleEnd[] __attribute__((visibility("hidden")));
}

std::span<const uint8_t> GetBuiltInStyle()
{
    return {builtInStyle, builtInStyleEnd};
}
