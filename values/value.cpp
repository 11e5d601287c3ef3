/*
 * Holds what values share whatever their type: storing as an attribute, passing texts through the
 * callback, and turning step indices into positions. Derived classes supply the parsing, limits
 * and normalized place that these methods call.
 */
#include "values/value.h"

#include "core/char_filter.h"
#include "streams/xml_item.h"
#include "values/rounding.h"

void YStorable::Store(YXMLItem& item) const
{
    item.SetAttribute(attributeName, GetString());
}

void YStorable::Load(const YXMLItem& item)
{
    // The test comes first because GetCachedAttribute takes no name and answers for the attribute
    // just looked up.
    if (item.HasAttribute(attributeName))
        SetString(item.GetCachedAttribute());
    else
        Reset();
}

void YValue::LoadDefinition(const YXMLItem& element)
{
    if (element.HasAttribute("id"))
        attributeName = element.GetCachedAttribute();
}

const YCharFilter& YValue::GetCharFilter() const
{
    return YCharFilter::AllFilter;
}

YString YValue::GetDisplayString() const
{
    // The callback only reads when it gets no text.
    return textCallback ? textCallback(const_cast<YValue&>(*this), {}) : FormatValue();
}

bool YValue::SetFromDisplayString(const YString& text)
{
    // A callback doesn't tell whether it changed anything, so with one the answer is yes.
    bool changed = true;
    if (textCallback)
        textCallback(*this, text);
    else
        changed = ParseText(text);
    // The callback may have set a value outside the range.
    Clamp();
    return changed;
}

YString YValue::GetStepContent(int index) const
{
    const int count = GetCount();
    // Index 3 of 5 steps is position 0.75. A count of 0 or 1 would divide by zero or less, so it
    // gives position 0.
    return GetNormalizedContent(count > 1 ? static_cast<double>(index) / (count - 1) : 0);
}

bool YValue::SetIndex(int index)
{
    const int count = GetCount();
    return SetNormalized(count > 1 ? static_cast<double>(index) / (count - 1) : 0);
}

int YValue::GetStepIndex() const
{
    const int count = GetCount();
    // Rounds because the position may lie slightly below the step: 0.75 * 4 gives 3 again.
    return count > 1 ? static_cast<int>(RoundHalfUp(GetNormalized() * (count - 1))) : 0;
}
