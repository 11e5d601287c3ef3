#include "core/placeholder.h"

#include "core/exception.h"

#include <algorithm>

bool YPlaceholder::StartsAt(const YString& text, int index)
{
    return text[index] == '{' && !(index + 1 < text.Length() && text[index + 1] == '{');
}

YPlaceholder YPlaceholder::Parse(const YString& text, int& index)
{
    const auto readNumber = [&](int digits) {
        int consumed = 0;
        const int64_t value = text.Mid(index, digits).ToInteger(10, &consumed);
        index += consumed;
        return static_cast<int>(value);
    };

    ++index;
    YPlaceholder placeholder;
    placeholder.number = readNumber(3);
    while (index < text.Length()) {
        const char16_t option = text[index++];
        if (option == '}')
            return placeholder;
        if (option == 'x') {
            placeholder.hexadecimal = true;
        } else if (option == '+') {
            placeholder.plus = true;
        } else if (option == '0' || option == ' ') {
            placeholder.fill = option;
            placeholder.width = std::clamp(readNumber(2), 0, 62);
        } else if (option == '.') {
            placeholder.precision = std::clamp(readNumber(2), 0, 99);
        }
    }
    throw YException("Formatting string ends in an argument specification.");
}
