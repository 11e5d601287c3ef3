#include "core/format.h"

#include "core/placeholder.h"

#include <algorithm>
#include <cmath>

YString Translate(const YString& text, const YString&)
{
    return text;
}

struct YTextFormatPtr::Formatter {
    struct Slot {
        YPlaceholder placeholder;
        int position = -1; // in the result; -1 when the template lacks this number
        int order = 0;     // slots before it at the same position
    };

    Slot slots[YPlaceholder::MaximumCount];
    YString result;
    int index = 0; // the slot that the next argument fills

    void Parse(const YString& text);
    void AddSlot(const YPlaceholder& placeholder);
    void Fill(const YString& value);
    const YPlaceholder& Next() const { return slots[std::min(index, YPlaceholder::MaximumCount - 1)].placeholder; }
};

void YTextFormatPtr::Formatter::Parse(const YString& text)
{
    int i = 0;
    while (i < text.Length()) {
        if (YPlaceholder::StartsAt(text, i)) {
            AddSlot(YPlaceholder::Parse(text, i));
            continue;
        }
        if ((text[i] == '{' || text[i] == '}') && i + 1 < text.Length())
            ++i;
        result.Append(text[i++]);
    }
}

void YTextFormatPtr::Formatter::AddSlot(const YPlaceholder& placeholder)
{
    if (!placeholder.IsNumberValid())
        return;
    Slot& added = slots[placeholder.number];
    added = {placeholder, result.Length()};
    added.order = static_cast<int>(std::count_if(std::begin(slots), std::end(slots), [&](const Slot& slot) {
        return &slot != &added && slot.position == added.position;
    }));
}

void YTextFormatPtr::Formatter::Fill(const YString& value)
{
    if (index >= YPlaceholder::MaximumCount)
        return;
    const Slot& filled = slots[index++];
    if (filled.position < 0)
        return;
    result.Insert(filled.position, value);
    for (int i = index; i < YPlaceholder::MaximumCount; ++i) {
        Slot& slot = slots[i];
        if (slot.position > filled.position || (slot.position == filled.position && slot.order > filled.order))
            slot.position += value.Length();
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
    const YPlaceholder& place = formatter_->Next();
    const YString text = YString::FromInteger(value, place.hexadecimal ? 16 : 10, place.width, place.fill);
    return ArgString(place.plus && value > 0 ? "+" + text : text);
}

YTextFormatPtr& YTextFormatPtr::ArgUInt64(uint64_t value)
{
    const YPlaceholder& place = formatter_->Next();
    const YString text = YString::FromUnsignedInteger(value, place.hexadecimal ? 16 : 10, place.width, place.fill);
    return ArgString(place.plus && value > 0 ? "+" + text : text);
}

YTextFormatPtr& YTextFormatPtr::ArgDouble(double value)
{
    const YPlaceholder& place = formatter_->Next();
    if (std::abs(value) < 1e-10)
        value = 0; // what rounding leaves of steps up and down again has no sign
    const YString text = YString::FromDouble(value, place.precision);
    return ArgString(place.plus && value > 0 ? "+" + text : text);
}

YString YTextFormatPtr::GetText() const
{
    return formatter_->result;
}
