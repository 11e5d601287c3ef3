#include "core/char_filter.h"

#include "core/characters.h"

constexpr YCharFilter YCharFilter::AllFilter{Letters | Digits | Punctuation | Others, ""};
constexpr YCharFilter YCharFilter::LettersFilter{Letters, ""};
constexpr YCharFilter YCharFilter::AlphaFilter{Letters | Digits | Punctuation, " -."};
constexpr YCharFilter YCharFilter::AlphaStrictFilter{Letters | Digits, ""};
constexpr YCharFilter YCharFilter::IntegerFilter{Digits, "-"};
constexpr YCharFilter YCharFilter::IntegerHexaFilter{Digits | HexadecimalLetters, ""};
constexpr YCharFilter YCharFilter::FloatFilter{Digits | Punctuation, "-."};

bool YCharFilter::Accept(char16_t ch) const
{
    if (classes_ & Others)
        return true;
    if (ch == TypographicMinus)
        ch = '-';
    const bool hexadecimal = (ch >= 'A' && ch <= 'F') || (ch >= 'a' && ch <= 'f');
    if (hexadecimal && (classes_ & HexadecimalLetters))
        return true;
    if ((ch >= 'A' && ch <= 'Z') || (ch >= 'a' && ch <= 'z'))
        return classes_ & Letters;
    if (ch >= '0' && ch <= '9')
        return classes_ & Digits;
    for (const char* allowed = punctuation_; *allowed; ++allowed) {
        if (ch == static_cast<char16_t>(*allowed))
            return true;
    }
    return false;
}
