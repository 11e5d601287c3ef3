/*
 * Converts between numbers and text with its own integer loops and with to_chars and from_chars
 * for doubles. Integers are handled as unsigned magnitudes with the sign apart, in both
 * directions. Reading stops at the first character that doesn't fit and can report how far it
 * came.
 */
#include "core/characters.h"
#include "core/string.h"

#include <algorithm>
#include <charconv>
#include <limits>

// Nothing here may use the conversions of the C library: they follow the locale that the host sets.

namespace {

YString DigitsOf(uint64_t value, int radix, int width, char16_t fill, bool negative)
{
    constexpr int MaximumWidth = 62;
    // 64 binary digits and a sign are the longest case; the digits are written from the end
    // forwards.
    char16_t buffer[1 + 64];
    char16_t* const end = std::end(buffer);
    char16_t* first = end;
    const auto base = static_cast<uint64_t>(std::clamp(radix, 2, 16));
    // The body runs once even for 0, which gives "0".
    do {
        *--first = static_cast<char16_t>(HexDigit(static_cast<unsigned>(value % base)));
        value /= base;
    } while (value != 0);
    while (end - first < std::min(width, MaximumWidth))
        *--first = fill;
    // The sign goes before the fill and isn't counted in the width: -5 with width 3 and fill '0'
    // gives "-005".
    if (negative)
        *--first = '-';
    return YString::InitFromUTF16(std::u16string_view(first, static_cast<size_t>(end - first)));
}

// Of a number that no double can hold: whether it is too large, not too small.
bool IsTooLarge(std::string_view number)
{
    const size_t exponent = number.find_first_of("eE");
    if (exponent != std::string_view::npos)
        return number[exponent + 1] != '-';
    // Without an exponent, a nonzero digit before the point means too large. With no point, find
    // gives npos and any such digit counts.
    return number.find_first_of("123456789") < number.find('.');
}

} // namespace

YString YString::FromInteger(int64_t value, int radix, int width, char16_t fill)
{
    const auto bits = static_cast<uint64_t>(value);
    // Negating as unsigned also works for the smallest int64_t, which has no positive counterpart.
    return DigitsOf(value < 0 ? 0 - bits : bits, radix, width, fill, value < 0);
}

YString YString::FromUnsignedInteger(uint64_t value, int radix, int width, char16_t fill)
{
    return DigitsOf(value, radix, width, fill, false);
}

YString YString::FromDouble(double value, int decimals)
{
    char buffer[512]; // the largest double has 309 digits before its point
    const auto format = decimals < 10 ? std::chars_format::fixed : std::chars_format::general;
    const auto result = std::to_chars(buffer, std::end(buffer), value, format, std::clamp(decimals, 0, 99));
    return InitFromBytes(std::string_view(buffer, static_cast<size_t>(result.ptr - buffer)));
}

int64_t YString::ToInteger(int radix, int* consumed) const
{
    const bool negative = length_ > 0 && (*this)[0] == '-';
    const int base = std::clamp(radix, 2, 16);
    uint64_t value = 0;
    int i = negative;
    // Too many digits wrap modulo 2^64.
    for (; i < length_ && DigitValue((*this)[i]) < base; ++i)
        value = value * static_cast<uint64_t>(base) + static_cast<uint64_t>(DigitValue((*this)[i]));
    if (consumed)
        *consumed = i;
    return static_cast<int64_t>(negative ? 0 - value : value);
}

double YString::ToDouble(int* consumed) const
{
    if (consumed)
        *consumed = 0;
    const std::string text = ToStdString();
    const char* first = text.data();
    const char* const end = first + text.size();
    while (first < end && (*first == ' ' || (*first >= '\t' && *first <= '\r')))
        ++first;
    const bool negative = first < end && *first == '-';
    if (first < end && (negative || *first == '+'))
        ++first;
    // from_chars would also take a second sign, "inf" and "nan".
    if (first == end || (*first != '.' && !IsDigit(static_cast<uint8_t>(*first))))
        return 0;

    double value = 0;
    const auto result = std::from_chars(first, end, value);
    // Counted from the start of the text, with blanks and sign: " -2.5x" gives 5.
    if (consumed && result.ec != std::errc::invalid_argument)
        *consumed = static_cast<int>(result.ptr - text.data());
    // from_chars leaves value untouched here, so the digits must tell infinity from 0.
    if (result.ec == std::errc::result_out_of_range)
        value = IsTooLarge({first, result.ptr}) ? std::numeric_limits<double>::infinity() : 0;
    return negative ? -value : value;
}
