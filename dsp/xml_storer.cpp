/*
 * Moves arrays of numbered values between memory and an item, building each name from the prefix
 * and the index. Reading goes through one lookup for both forms of document and clamps to the
 * caller's range before storing.
 */
#include "dsp/xml_storer.h"

namespace {

// Empty when it isn't there.
YString GetIndexedText(const YXMLItem& item, const YString& name)
{
    // A child wins over an attribute of the same name.
    const YXMLItem* const child = item.FindSubItem(name);
    return child ? child->GetAttribute("value") : item.GetAttribute(name);
}

} // namespace

void StoreIndexedFloats(const YXMLStorer& storer, const YString& prefix, float* values, int count, double lowest,
                        double highest)
{
    for (int i = 0; i < count; ++i) {
        const YString name = prefix + YString::FromInteger(i);
        if (storer.writing)
            storer.item.SetAttributeFloat(name, values[i]);
        else
            values[i] = static_cast<float>(std::clamp(GetIndexedText(storer.item, name).ToDouble(), lowest, highest));
    }
}

void StoreIndexedValues(const YXMLStorer& storer, const YString& prefix, int8_t* values, int count, int highest)
{
    for (int i = 0; i < count; ++i) {
        const YString name = prefix + YString::FromInteger(i);
        int value = values[i];
        // Clamping comes before the narrowing to int8_t: with a highest of 100, a text of 300
        // gives 100 instead of wrapping to 44.
        if (storer.writing)
            storer.Store(name, value, 0);
        else
            values[i] =
                static_cast<int8_t>(std::clamp(YXMLStorer::ToInt(GetIndexedText(storer.item, name)), 0, highest));
    }
}
