#pragma once

#include "core/string.h"

// A numbered place in a template, such as "{0}", "{+0.2}" or "{1x;04}".
struct YPlaceholder {
    static constexpr int MaximumCount = 32;

    int number = 0;
    bool hexadecimal = false;
    bool plus = false; // before positive numbers
    int width = 0;
    char16_t fill = ' ';
    int precision = 4;

    bool IsNumberValid() const { return number >= 0 && number < MaximumCount; }
    static bool StartsAt(const YString& text, int index);
    // Reads the one whose brace stands at the index, and moves the index behind its end.
    static YPlaceholder Parse(const YString& text, int& index);
};
