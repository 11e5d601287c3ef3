#pragma once

// What a single character is. Only ASCII letters have a case here.

constexpr bool IsBlank(char16_t ch)
{
    return ch <= ' ';
}

constexpr bool IsDigit(char16_t ch)
{
    return ch >= '0' && ch <= '9';
}

// The minus of web pages and text programs.
constexpr char16_t TypographicMinus = u'\u2212';

constexpr char16_t LowerCase(char16_t ch)
{
    return ch >= 'A' && ch <= 'Z' ? static_cast<char16_t>(ch + 32) : ch;
}

constexpr char16_t UpperCase(char16_t ch)
{
    return ch >= 'a' && ch <= 'z' ? static_cast<char16_t>(ch - 32) : ch;
}

// For values from 0 to 15.
constexpr char HexDigit(unsigned value)
{
    return "0123456789ABCDEF"[value];
}

// Of a hexadecimal digit; 16 for everything else.
constexpr int DigitValue(char16_t ch)
{
    const char16_t letter = LowerCase(ch);
    return IsDigit(ch) ? ch - '0' : letter >= 'a' && letter <= 'f' ? letter - 'a' + 10 : 16;
}
