/*
 * Implements a limited number for five numeric types. Typed text becomes plain, is matched against
 * the format and goes through Change, as steps and positions do; Change limits before it writes.
 * SetString, Load and LoadDefinition write to the reference directly, without limiting. Sums and
 * differences are made in a wider type and narrowed at the end, so that integers stop at their
 * limits instead of overflowing.
 */
#include "values/value_number.h"

#include "core/char_filter.h"
#include "core/format.h"
#include "core/placeholder.h"
#include "core/scan.h"
#include "streams/xml_item.h"
#include "values/rounding.h"
#include "values/unit_texts.h"

#include <algorithm>
#include <cmath>

namespace {

// People with other keyboards type commas.
constexpr YCharFilter DecimalFilter(YCharFilter::Digits | YCharFilter::Punctuation, "+-.,");

// Whether the format shows more than the number.
bool HasUnit(const YString& format)
{
    // Text outside a placeholder counts as a unit: "{0} dB" has one, "{0;+.02}" has none. Parse
    // moves the index on, hence the loop has no step.
    for (int i = 0; i < format.Length();) {
        if (!YPlaceholder::StartsAt(format, i))
            return true;
        YPlaceholder::Parse(format, i);
    }
    return false;
}

// Holds every number of the types here, and their sums.
using Wide = long double;

template<class T>
T Narrow(Wide value)
{
    // Integers lose their fraction and saturate: 40000 becomes 32767 in 16 bits.
    if constexpr (std::is_floating_point_v<T>)
        return static_cast<T>(value);
    else
        return ToInteger<T>(value);
}

// The number at the start of the text, otherwise 0. Answers whether there was one.
template<class T>
bool ReadNumber(const YString& text, T& value, int radix = 10)
{
    int length = 0;
    if constexpr (std::is_floating_point_v<T>) {
        value = static_cast<T>(text.ToDouble(&length));
        return length > 0;
    } else {
        const int64_t whole = text.ToInteger(radix, &length);
        // More digits than 64 bits can hold have wrapped around.
        const double rough = radix == 10 && length >= 19 ? text.Mid(0, length).ToDouble() : 0;
        // Below 2^63 the exact integer is kept, since a double would lose its last digits. From
        // there on the rough number saturates: 9223372036854775808 becomes the highest value of
        // the type.
        value = std::abs(rough) < 0x1p63 ? Narrow<T>(whole) : ToInteger<T>(rough);
        // A minus alone is read as one character but is no number.
        return length > 0 && text[length - 1] != '-';
    }
}

} // namespace

template<class T>
YValueNumber<T>::YValueNumber(const YValueRef<T>& reference, T min, T max)
    : reference(reference), min(min), max(max), inc(Narrow<T>((static_cast<Wide>(max) - min) * 0.001))
{
    // Taken before limiting. Without a variable behind the reference, this is the default even
    // where the limits moved the value.
    const T given = Get();
    YValueNumber::Clamp();
    defaultValue = reference.HasVariable() ? Get() : given;
    // A range from 0 to 100 gives 0.1, which is 0 as an integer and would never step. The negation
    // also catches NaN.
    if (!(inc > 0))
        inc = 1;
    maxinc = Narrow<T>(static_cast<Wide>(inc) * 10);
}

template<class T>
YString YValueNumber<T>::GetString() const
{
    if constexpr (IsInteger)
        return YString::FromInteger(Get());
    else
        return YString::FromDouble(Get(), 6);
}

template<class T>
void YValueNumber<T>::SetString(const YString& text)
{
    T value;
    // A text without a number writes 0, whereas Load keeps the old value.
    ReadNumber(text, value);
    reference.Set(value);
}

template<class T>
bool YValueNumber<T>::Reset()
{
    return Change(defaultValue);
}

template<class T>
void YValueNumber<T>::Store(YXMLItem& item) const
{
    if constexpr (IsInteger)
        item.SetAttributeInt(attributeName, Get());
    else if constexpr (std::is_same_v<T, float>)
        item.SetAttributeFloat(attributeName, Get());
    else
        item.SetAttributeDouble(attributeName, Get());
}

template<class T>
void YValueNumber<T>::Load(const YXMLItem& item)
{
    if (!item.HasAttribute(attributeName)) {
        Reset();
        return;
    }
    const YString& text = item.GetCachedAttribute();
    // An attribute that is empty or no number leaves the value alone; just a missing one resets
    // it.
    if (T value; !text.IsEmpty() && ReadNumber(text, value))
        reference.Set(value);
}

template<class T>
void YValueNumber<T>::LoadDefinition(const YXMLItem& element)
{
    YValue::LoadDefinition(element);
    // Leaves the number as it was when the attribute is missing, so the constructor's settings
    // remain.
    const auto read = [&element](const char* name, T& number) {
        const bool found = element.HasAttribute(name);
        if (found)
            ReadNumber(element.GetCachedAttribute(), number);
        return found;
    };
    read("min", min);
    read("max", max);
    const bool hasDefault = read("default", defaultValue);
    if (hasDefault)
        reference.Set(defaultValue);
    // Read after the default, so it wins as the current value. Without a default it becomes that
    // too.
    if (T value; read("value", value)) {
        reference.Set(value);
        if (!hasDefault)
            defaultValue = value;
    }
    read("inc", inc);
    // A larger inc from the element must not exceed a maximum that it doesn't mention.
    if (!read("maxinc", maxinc))
        maxinc = std::max(maxinc, inc);
    if (element.HasAttribute("format"))
        format = element.GetCachedAttribute();
}

template<class T>
const YCharFilter& YValueNumber<T>::GetCharFilter() const
{
    // Texts of a callback and units contain letters that the number filters would keep out.
    if (textCallback || HasUnit(format))
        return YCharFilter::AllFilter;
    return IsInteger ? YCharFilter::IntegerFilter : DecimalFilter;
}

template<class T>
bool YValueNumber<T>::SetFromDisplayString(const YString& text)
{
    // Done before the callback too, so it receives points and plain minus signs.
    return YValue::SetFromDisplayString(ToPlainNumbers(text));
}

template<class T>
YString YValueNumber<T>::FormatValue() const
{
    return FormatNumber(Get());
}

template<class T>
bool YValueNumber<T>::ParseText(const YString& text)
{
    const T before = Get();
    if (T value; ParseNumber(text, value))
        Change(value);
    // Compares after limiting: typing 150 at a maximum of 100 that is already set answers false.
    return Get() != before;
}

template<class T>
T YValueNumber<T>::Limit(T value) const
{
    // What is no number fails the second test too. The minimum wins when the limits are the wrong way round.
    const T limited = value > max ? max : value;
    // With minimum 10 and maximum 5, a 7 first becomes 5 and then 10.
    return limited >= min ? limited : min;
}

template<class T>
void YValueNumber<T>::Clamp()
{
    // A host may have moved the variable meanwhile, so it is only written when it has to be.
    const T value = Get();
    // NaN differs from everything, so it is replaced by the minimum.
    if (const T limited = Limit(value); limited != value)
        reference.Set(limited);
}

template<class T>
bool YValueNumber<T>::StepByScaled(int count, int exponent)
{
    const Wide factor = std::exp2(static_cast<Wide>(exponent));
    // With inc 1 and maxinc 10, exponent 3 steps by 8 and exponent 4 by 10. Integers cut the
    // factor, so a negative exponent gives no step.
    const Wide step = std::min<Wide>(inc * (IsInteger ? std::trunc(factor) : factor), maxinc);
    return Step(count * step);
}

template<class T>
bool YValueNumber<T>::StepBy(int count)
{
    Wide steps = count;
    // The wheel turns four counts for each whole number.
    if (IsInteger && count != 0)
        steps = std::copysign(std::max<Wide>(std::trunc(std::abs(steps) / 4), 1), steps);
    return Step(steps * inc);
}

template<class T>
double YValueNumber<T>::GetNormalized() const
{
    // Equal limits would divide by zero.
    if (min == max)
        return 0;
    const double position = static_cast<double>((static_cast<Wide>(Get()) - min) / (static_cast<Wide>(max) - min));
    return position > 0 ? std::min(position, 1.0) : 0;
}

template<class T>
bool YValueNumber<T>::SetNormalized(double position)
{
    return !std::isnan(position) && Change(FromNormalized(position));
}

template<class T>
YString YValueNumber<T>::GetNormalizedContent(double position) const
{
    return FormatNumber(FromNormalized(position));
}

template<class T>
int YValueNumber<T>::GetCount() const
{
    // Unsigned, so that the difference can't overflow: 0 to 100 gives 101. The full range of 32
    // bits wraps to 0, which reads as continuous.
    if constexpr (IsInteger)
        return static_cast<int>(static_cast<uint32_t>(max) - static_cast<uint32_t>(min) + 1);
    else
        return 0;
}

template<class T>
bool YValueNumber<T>::Change(T value)
{
    const bool changed = Get() != value;
    // Never unlimited in between: the sound may read the variable at any time.
    reference.Set(Limit(value));
    return changed;
}

template<class T>
bool YValueNumber<T>::Step(long double distance)
{
    const T before = Get();
    Change(Narrow<T>(before + distance));
    // Change answers for the number asked for, so the comparison is repeated with the limited one.
    return Get() != before;
}

template<class T>
T YValueNumber<T>::FromNormalized(double position) const
{
    const double distance = static_cast<double>(static_cast<Wide>(max) - min) * position;
    // Rounds the distance before adding the minimum, as cutting a negative sum would go towards
    // zero: from -10 to 10, position 0.23 gives 4.6, so 5, and ends at -5.
    return Narrow<T>(static_cast<Wide>(min) + (IsInteger ? std::trunc(distance + 0.5) : distance));
}

template<class T>
YString YValueNumber<T>::FormatNumber(T value) const
{
    return Format(format, value);
}

template<class T>
bool YValueNumber<T>::ParseNumber(const YString& text, T& value) const
{
    YString typed = text;
    typed.Trim();
    const YTextScanPtr scan(format, typed);
    // The text has to fit the format with exactly one number in it. A hexadecimal placeholder
    // reads it back in base 16.
    return scan.Count() == 1 && ReadNumber(scan.GetPiece(0), value, scan.IsHexadecimal(0) ? 16 : 10);
}

// The method bodies are in this source alone, so another number type needs a line here before it
// can be linked.
template class YValueNumber<double>;
template class YValueNumber<float>;
template class YValueNumber<int>;
template class YValueNumber<int16_t>;
template class YValueNumber<int64_t>;
