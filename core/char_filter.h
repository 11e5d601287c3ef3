#pragma once

#include <cstdint>

// Which characters may stand in a text, each judged by itself: whether the whole is a number is decided by its reader.
class YCharFilter {
public:
    enum Classes : uint8_t { Letters = 1, Digits = 2, Punctuation = 4, HexadecimalLetters = 8, Others = 16 };

    static const YCharFilter AllFilter;
    static const YCharFilter LettersFilter;
    static const YCharFilter AlphaFilter;
    static const YCharFilter AlphaStrictFilter;
    static const YCharFilter IntegerFilter;
    static const YCharFilter IntegerHexaFilter;
    static const YCharFilter FloatFilter;

    constexpr YCharFilter(int classes, const char* punctuation)
        : classes_(static_cast<uint8_t>(classes)), punctuation_(punctuation)
    {
    }
    bool Accept(char16_t ch) const;
    uint8_t GetClasses() const { return classes_; }

private:
    uint8_t classes_;
    const char* punctuation_;
};
