/*
 * Keeps a choice among names as an index, with the names coming either from a span or from a
 * string list. Typed or stored names are searched for, while steps and positions pass through
 * Change, which limits them to the list. SetIndex writes the index as it is, so Load calls Clamp
 * afterwards. YValueEnum adds the names that descriptions use.
 */
#include "values/value_list.h"

#include "core/containers.h"
#include "streams/xml_item.h"
#include "values/name_list.h"
#include "values/rounding.h"

#include <algorithm>
#include <cmath>

YValueList::YValueList(const YValueRef<int>& reference, std::span<const char* const> names)
    : reference(reference), names_(names)
{
    // Named with its class because overrides of derived classes aren't reached during
    // construction. It comes before the default is taken, so the default is within the list.
    YValueList::Clamp();
    defaultIndex = Get();
}

YValueList::YValueList(const YValueRef<int>& reference, const YStringList& names) : reference(reference), list_(&names)
{
    YValueList::Clamp();
    defaultIndex = Get();
}

void YValueList::Load(const YXMLItem& item)
{
    YValue::Load(item);
    // An unknown name leaves the old index, which may lie outside the present list.
    Clamp();
}

bool YValueList::ParseText(const YString& text)
{
    for (int i = 0; i < GetCount(); ++i) {
        // With equal names the first one is chosen, whatever the case of the letters.
        if (YString::CompareNoCase(GetStepContent(i), text) == 0)
            return SetIndex(i);
    }
    return false;
}

int YValueList::Limit(int index) const
{
    // The 0 is applied last, so an empty list gives 0 and not -1.
    return std::max(std::min(index, GetCount() - 1), 0);
}

void YValueList::Clamp()
{
    const int index = Get();
    if (const int limited = Limit(index); limited != index)
        reference.Set(limited);
}

bool YValueList::StepBy(int count)
{
    const int before = Get();
    // Adds as double, because the sum of two ints could overflow.
    Change(ToInteger<int>(static_cast<double>(before) + count));
    // Compares again after limiting: a step beyond the last name changes nothing and answers
    // false.
    return Get() != before;
}

double YValueList::GetNormalized() const
{
    return GetCount() > 1 ? static_cast<double>(Get()) / (GetCount() - 1) : 0;
}

bool YValueList::SetNormalized(double position)
{
    return !std::isnan(position) && Change(FromNormalized(position));
}

YString YValueList::GetNormalizedContent(double position) const
{
    return GetStepContent(FromNormalized(position));
}

int YValueList::GetCount() const
{
    return list_ ? list_->Count() : static_cast<int>(names_.size());
}

YString YValueList::GetStepContent(int index) const
{
    if (index < 0 || index >= GetCount())
        return {};
    return list_ ? (*list_)[index] : YString(names_[static_cast<size_t>(index)]);
}

bool YValueList::SetIndex(int index)
{
    return reference.Set(index);
}

bool YValueList::Change(int index)
{
    const bool changed = index != Get();
    reference.Set(Limit(index));
    return changed;
}

int YValueList::FromNormalized(double position) const
{
    // The half makes the cut a rounding: with five names, 0.7 gives 2.8 + 0.5 and so index 3.
    return ToInteger<int>((GetCount() - 1) * position + 0.5);
}

YValueEnum::YValueEnum(const YValueRef<int>& reference, const YNameList& names)
    : YValueList(reference, names.GetNames()), nameList_(names)
{
}

void YValueEnum::LoadDefinition(const YXMLItem& element)
{
    YValue::LoadDefinition(element);
    const bool hasDefault = element.HasAttribute("default");
    if (hasDefault) {
        defaultIndex = nameList_.Parse(element.GetCachedAttribute());
        // Comes before "value", which therefore wins for the current index.
        SetIndex(defaultIndex);
    }
    if (element.HasAttribute("value")) {
        SetIndex(nameList_.Parse(element.GetCachedAttribute()));
        // Without a default of its own, the element's value is what Reset goes back to.
        if (!hasDefault)
            defaultIndex = Get();
    }
}
