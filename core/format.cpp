#include "core/format.h"

#include "core/exception.h"

#include <algorithm>

YString Translate(const YString& text, const YString&)
{
    return text;
}

struct YTextFormatPtr::Formatter {
    struct Placeholder {
        int position = -1; // in the result
        int order = 0;     // placeholders before it at the same position
        bool hexadecimal = false;
        bool plus = false;
        int width = 0;
        char16_t fill = ' ';
        int precision = 4;
    };

    static constexpr int MaximumCount = 32;
    Placeholder placeholders[MaximumCount];
    YString result;
    int index = 0; // the placeholder that the next argument fills

    void Parse(const YString& text);
    int ParsePlaceholder(const YString& text, int start);
    void Fill(const YString& value);
    const Placeholder& Next() const { return placeholders[std::min(index, MaximumCount - 1)]; }
};

void YTextFormatPtr::Formatter::Parse(const YString& text)
{
    for (int i = 0; i < text.Length(); ++i) {
        const bool hasNext = i + 1 < text.Length();
        if (text[i] == '{' && !(hasNext && text[i + 1] == '{')) {
            i = ParsePlaceholder(text, i + 1);
            continue;
        }
        if ((text[i] == '{' || text[i] == '}') && hasNext)
            ++i;
        result.Append(text[i]);
    }
}

// Returns the place of the closing brace.
int YTextFormatPtr::Formatter::ParsePlaceholder(const YString& text, int start)
{
    int i = start;
    const auto number = [&](int digits) {
        int consumed = 0;
        const int64_t value = text.Mid(i, digits).ToInteger(10, &consumed);
        i += consumed;
        return static_cast<int>(value);
    };

    const int slot = number(3);
    Placeholder ignored;
    Placeholder& placeholder = slot >= 0 && slot < MaximumCount ? placeholders[slot] : ignored;
    placeholder.position = result.Length();
    for (const Placeholder& other : placeholders) {
        if (&other != &placeholder && other.position == placeholder.position)
            ++placeholder.order;
    }

    while (i < text.Length()) {
        const char16_t option = text[i++];
        if (option == '}')
            return i - 1;
        if (option == 'x') {
            placeholder.hexadecimal = true;
        } else if (option == '+') {
            placeholder.plus = true;
        } else if (option == '0' || option == ' ') {
            placeholder.fill = option;
            placeholder.width = std::clamp(number(2), 0, 62);
        } else if (option == '.') {
            placeholder.precision = std::clamp(number(2), 0, 99);
        }
    }
    throw YException("Formatting string ends in an argument specification.");
}

void YTextFormatPtr::Formatter::Fill(const YString& value)
{
    if (index >= MaximumCount)
        return;
    const Placeholder& filled = placeholders[index++];
    if (filled.position < 0)
        return;
    result.Insert(filled.position, value);
    for (int i = index; i < MaximumCount; ++i) {
        Placeholder& other = placeholders[i];
        if (other.position > filled.position || (other.position == filled.position && other.order > filled.order))
            other.position += value.Length();
    }
}

YTextFormatPtr::YTextFormatPtr(const YString& text) : formatter_(std::make_unique<Formatter>())
{
    formatter_->Parse(text);
}

YTextFormatPtr::~YTextFormatPtr() = default;

YTextFormatPtr& YTextFormatPtr::ArgString(const YString& value)
{
    formatter_->Fill(value);
    return *this;
}

YTextFormatPtr& YTextFormatPtr::ArgCString(const char* value)
{
    return ArgString(value);
}

YTextFormatPtr& YTextFormatPtr::ArgInt64(int64_t value)
{
    const auto& place = formatter_->Next();
    const YString text = YString::FromInteger(value, place.hexadecimal ? 16 : 10, place.width, place.fill);
    return ArgString(place.plus && value > 0 ? "+" + text : text);
}

YTextFormatPtr& YTextFormatPtr::ArgUInt64(uint64_t value)
{
    const auto& place = formatter_->Next();
    const YString text = YString::FromUnsignedInteger(value, place.hexadecimal ? 16 : 10, place.width, place.fill);
    return ArgString(place.plus && value > 0 ? "+" + text : text);
}

YTextFormatPtr& YTextFormatPtr::ArgDouble(double value)
{
    const auto& place = formatter_->Next();
    const YString text = YString::FromDouble(value, place.precision);
    return ArgString(place.plus && value > 1e-20 ? "+" + text : text);
}

YString YTextFormatPtr::GetText() const
{
    return formatter_->result;
}
