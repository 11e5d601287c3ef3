/*
 * Translates between bytes and pairs of hexadecimal digits on the way to and from the wrapped
 * stream. Both directions work in pieces of up to 128 bytes, so a buffer of 256 digits on the
 * stack is enough for any count.
 */
#include "streams/hex_stream.h"

#include "core/characters.h"
#include "core/format.h"

#include <algorithm>

namespace {

constexpr int BlockSize = 128;

} // namespace

void YHexaStream::Write(const void* data, int count)
{
    const auto* bytes = static_cast<const uint8_t*>(data);
    while (count > 0) {
        char digits[2 * BlockSize];
        const int piece = std::min(count, BlockSize);
        for (int i = 0; i < piece; ++i) {
            // The upper half comes first: 0x42 becomes '4' and '2'.
            digits[2 * i] = HexDigit(bytes[i] >> 4);
            digits[2 * i + 1] = HexDigit(bytes[i] & 15);
        }
        wrapped_.Write(digits, 2 * piece);
        bytes += piece;
        count -= piece;
    }
}

int YHexaStream::Read(void* buffer, int count)
{
    auto* bytes = static_cast<uint8_t*>(buffer);
    int total = 0;
    while (total < count) {
        char digits[2 * BlockSize];
        const int wanted = std::min(count - total, BlockSize);
        // A negative answer from the wrapped stream counts as no digits.
        const int received = std::max(wrapped_.Read(digits, 2 * wanted), 0) / 2;
        for (int i = 0; i < received; ++i)
            bytes[total++] = static_cast<uint8_t>(ParseHexDigit(static_cast<char16_t>(digits[2 * i])) << 4 |
                                                  ParseHexDigit(static_cast<char16_t>(digits[2 * i + 1])));
        if (received < wanted)
            break;
    }
    return total;
}

int YHexaStream::ParseHexDigit(char16_t digit)
{
    const int value = DigitValue(digit);
    // When this throws during a Read, the bytes before the bad digit are already in the caller's
    // buffer.
    if (value > 15)
        throw YException(Translate("Invalid character to be converted to a number."));
    return value;
}
