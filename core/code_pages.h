#pragma once

#include "core/string.h"

#include <cstdint>

// A single-byte character set. Bytes below 0x80 are ASCII in all of them.
struct YCodePage {
    YString GetName() const { return names[0]; }
    bool HasName(const YString& name) const;
    char16_t Decode(uint8_t byte) const { return byte < 0x80 ? byte : upperHalf[byte - 0x80]; }
    // -1 for a character that the set lacks.
    int FindByte(char16_t ch) const;

    const char* names[7]; // its own name, then others for it, then null
    const char16_t* upperHalf;
};

constexpr int CodePageCount = 28;
const YCodePage& GetCodePage(int index);
