/*
 * Stores a parameter's value and converts it between the plain number, the position from 0 to 1
 * that hosts use, and text. Every kind passes through double: GetValue and SetValue pick the field
 * that belongs to the kind, and most other methods build on them. For a ramp, numbers and integers
 * carry a second value, which GetEffectiveValue prefers while the ramp runs. Limits are not
 * checked by SetValue itself; SetLimitedValue, FromPosition and Randomize see to them.
 */
#include "values/parameters/parameter_info.h"

#include "core/format.h"
#include "core/random.h"
#include "values/parameters/parameter_texts.h"
#include "values/rounding.h"
#include "values/unit_texts.h"

#include <algorithm>
#include <cmath>
#include <limits>

namespace {

// Where the value lies between the limits, from 0 to 1.
double GetFraction(double value, double minimum, double maximum)
{
    // Written as a negation so that limits that are no numbers fail too. A list with a single name
    // has the limits 0 and 0 and gets 0 here instead of a division by zero.
    if (!(maximum > minimum) || std::isnan(value))
        return 0;
    return std::clamp((value - minimum) / (maximum - minimum), 0.0, 1.0);
}

// Gives low values more room: position 0.5 becomes 0.25 with Square and 0.0625 with FourthPower,
// so in a range from 0 to 200 it means 50 or 12.5.
double ApplyCurve(int curve, double position)
{
    if (curve == YPluginParameterInfo::Linear)
        return position;
    const double square = position * position;
    return curve == YPluginParameterInfo::Square ? square : square * square;
}

// The reverse of ApplyCurve: 0.0625 with FourthPower has the root 0.25, whose root is 0.5. The
// fraction must not be negative, which GetFraction ensures.
double RemoveCurve(int curve, double fraction)
{
    if (curve == YPluginParameterInfo::Linear)
        return fraction;
    const double root = std::sqrt(fraction);
    return curve == YPluginParameterInfo::Square ? root : std::sqrt(root);
}

void Describe(YPluginParameterInfo& info, YPluginParameterInfo::Kind kind, const YString& name, const YString& key,
              const YString& help)
{
    info.kind = kind;
    info.name = name;
    info.key = key;
    info.help = help;
}

} // namespace

void YPluginParameterInfo::SetFloat(const YString& name, const YString& key, const YString& help, double minimum,
                                    double maximum, double defaultValue, const YString& format, YParameterText text)
{
    Describe(*this, Number, name, key, help);
    // The arguments hide the members of the same name, hence `this->`.
    this->format = format;
    this->text = text;
    number.minimum = minimum;
    number.maximum = maximum;
    number.defaultValue = defaultValue;
    // The value starts at the default. The curve isn't touched and stays linear unless the caller
    // sets it.
    number.value = defaultValue;
}

void YPluginParameterInfo::SetInteger(const YString& name, const YString& key, const YString& help, int minimum,
                                      int maximum, int defaultValue, const YString& format, YParameterText text)
{
    Describe(*this, Integer, name, key, help);
    this->format = format;
    this->text = text;
    integer.minimum = minimum;
    integer.maximum = maximum;
    integer.defaultValue = defaultValue;
    integer.value = defaultValue;
}

void YPluginParameterInfo::SetList(const YString& name, const YString& key, const YString& help,
                                   std::span<const char* const> names, int defaultIndex)
{
    Describe(*this, List, name, key, help);
    // Only a view of the names: the array must live as long as the description.
    list.names = names;
    list.defaultIndex = defaultIndex;
    list.index = defaultIndex;
}

void YPluginParameterInfo::SetBool(const YString& name, const YString& key, const YString& help, bool defaultValue,
                                   bool inGroupCaption)
{
    Describe(*this, Switch, name, key, help);
    toggle.defaultValue = defaultValue;
    toggle.value = defaultValue;
    toggle.inGroupCaption = inGroupCaption;
}

void YPluginParameterInfo::SetGroupHeader(const YString& name, const YString& help, bool besidePrevious,
                                          const YString& key, bool* enabled)
{
    Describe(*this, Group, name, key, help);
    group.enabled = enabled;
    // Takes what the module's switch holds at this moment as the default, so it must have its
    // initial value before this call.
    group.defaultValue = enabled && *enabled;
    std::fill_n(this->besidePrevious, 3, besidePrevious);
    columns[0] = 1;
    columns[1] = 2;
    columns[2] = 2;
}

double YPluginParameterInfo::GetValue() const
{
    switch (kind) {
    case Number:
        return number.value;
    case Integer:
        return integer.value;
    case List:
        return list.index;
    case Switch:
        return toggle.value;
    case Group:
        // The switch belongs to the module, so it is read through the pointer each time. A group
        // without one counts as off.
        return group.enabled && LoadShared(*group.enabled);
    default:
        return 0;
    }
}

double YPluginParameterInfo::GetDefault() const
{
    switch (kind) {
    case Number:
        return number.defaultValue;
    case Integer:
        return integer.defaultValue;
    case List:
        return list.defaultIndex;
    case Switch:
        return toggle.defaultValue;
    case Group:
        return group.defaultValue;
    default:
        return 0;
    }
}

// Stores without looking at the limits. A number even takes NaN, on which ParseText relies; a
// switch or group is on from 0.5.
void YPluginParameterInfo::SetValue(double value)
{
    switch (kind) {
    case Number:
        number.value = value;
        break;
    case Integer:
        integer.value = ToInteger<int>(value);
        break;
    case List:
        list.index = ToInteger<int>(value);
        break;
    case Switch:
        toggle.value = value >= 0.5;
        break;
    case Group:
        if (group.enabled)
            StoreShared(*group.enabled, value >= 0.5);
        break;
    default:
        break;
    }
}

void YPluginParameterInfo::SetLimitedValue(double value)
{
    // Has to come first, since std::clamp would let NaN pass.
    if (std::isnan(value))
        value = GetDefault();
    // Integers are limited while still a double, so huge values don't reach the conversion. For
    // lists the lower limit is applied last: an empty list has the upper limit -1 and ends at 0.
    // Switches and groups need no limits, as SetValue only compares with 0.5.
    if (kind == Number)
        value = std::clamp(value, number.minimum, number.maximum);
    else if (kind == Integer)
        value = std::clamp<double>(value, integer.minimum, integer.maximum);
    else if (kind == List)
        value = std::max(std::min(value, static_cast<double>(list.names.size()) - 1), 0.0);
    SetValue(value);
}

void YPluginParameterInfo::SetInterpolating(bool on)
{
    // Before the flag, so that GetEffectiveValue doesn't meet a stale second value once the ramp
    // counts as running.
    SetInterpolatedValue(GetValue());
    interpolating = on && (kind == Number || kind == Integer);
}

void YPluginParameterInfo::SetInterpolatedValue(double value)
{
    if (kind == Number)
        number.interpolated = value;
    else if (kind == Integer)
        integer.interpolated = ToInteger<int>(value);
}

double YPluginParameterInfo::GetEffectiveValue() const
{
    if (!interpolating)
        return GetValue();
    // SetInterpolating raises the flag for these two kinds only, so what isn't a number is an
    // integer.
    return kind == Number ? number.interpolated : integer.interpolated;
}

double YPluginParameterInfo::ToPosition(double value) const
{
    switch (kind) {
    case Number:
        return RemoveCurve(number.curve, GetFraction(value, number.minimum, number.maximum));
    case Integer:
        return GetFraction(value, integer.minimum, integer.maximum);
    case List:
        // Spreads the names evenly over the positions with the first at 0 and the last at 1: index
        // 2 of five names is 2 / 4 = 0.5.
        return GetFraction(value, 0, static_cast<double>(list.names.size()) - 1);
    default:
        return GetFraction(value, 0, 1);
    }
}

double YPluginParameterInfo::FromPosition(double position) const
{
    const auto between = [](double minimum, double maximum, double fraction) {
        return minimum + (maximum - minimum) * fraction;
    };
    switch (kind) {
    case Number:
        // Rounding in the sum could end a hair above the maximum, hence the upper limit.
        return std::min(between(number.minimum, number.maximum, ApplyCurve(number.curve, position)), number.maximum);
    case Integer:
        // Rounds to the nearest whole number, so the two ends get half the width of the others:
        // from 0 to 3, position 0.5 gives 1.5 and thus 2.
        return RoundHalfUp(between(integer.minimum, integer.maximum, position));
    case List: {
        const double count = static_cast<double>(list.names.size());
        // Here every name gets an equal share. With four names, position 0.3 gives 0.7 and thus
        // index 1; position 1 gives 3.5, rounds to 4 and is limited to 3.
        return std::max(std::min(RoundHalfUp(count * position - 0.5), count - 1), 0.0);
    }
    default:
        return position >= 0.5;
    }
}

YString YPluginParameterInfo::GetText(double value) const
{
    // Ahead of the callback, so a text callback has no say for switches and groups.
    if (kind == Switch || kind == Group)
        return value >= 0.5 ? "On" : "Off";
    if (text) {
        // The callback takes the value from the description it is given, so a copy carries the
        // requested one.
        YPluginParameterInfo copy = *this;
        copy.SetValue(value);
        return text(copy, {});
    }
    switch (kind) {
    case Number:
        return format.IsEmpty() ? YString::FromDouble(value, 6) : Format(format, value);
    case Integer: {
        const int whole = ToInteger<int>(value);
        return format.IsEmpty() ? YString::FromInteger(whole) : Format(format, whole);
    }
    case List:
        // The test precedes the cast, which is undefined for negative or huge values and NaN;
        // those get an empty text. Fractions are cut off: 2.9 shows the name at index 2.
        return value >= 0 && value < static_cast<double>(list.names.size()) ? list.names[static_cast<size_t>(value)]
                                                                            : YString();
    default:
        return {};
    }
}

double YPluginParameterInfo::ParseText(const YString& typed) const
{
    constexpr double unreadable = std::numeric_limits<double>::quiet_NaN();
    // Ignores case and takes the first match, so of two names that differ only in case the second
    // can't be typed.
    if (kind == List) {
        const auto found = std::find_if(list.names.begin(), list.names.end(),
                                        [&](const char* name) { return YString::CompareNoCase(name, typed) == 0; });
        return found == list.names.end() ? unreadable : static_cast<double>(found - list.names.begin());
    }
    if (kind == Switch || kind == Group)
        return ParseSwitch(typed);
    if (text) {
        YPluginParameterInfo copy = *this;
        copy.SetValue(unreadable); // until the text says more
        text(copy, typed);
        return copy.GetValue();
    }
    // Cuts off towards zero: 3.9 becomes 3 and -3.9 becomes -3. NaN passes through unchanged.
    return kind == Integer ? std::trunc(ParseNumber(typed)) : ParseNumber(typed);
}

void YPluginParameterInfo::Randomize(double amount, bool forced)
{
    if (!forced && !randomizable)
        return;
    // In effect only exactly 1, as doubles next to 1 differ from it by about 1e-16. Anything else
    // moves in steps from the present value.
    const bool anywhere = std::abs(amount - 1) < 1e-50;
    // A step of up to that part of the range, down or up.
    const auto drawStep = [amount](double range) { return amount * range * (2 * DrawRandomFraction() - 1); };
    switch (kind) {
    case Number: {
        // Steps are taken in positions, so the curve shapes them: with amount 0.2, a number at
        // position 0.5 lands between 0.3 and 0.7.
        const double position =
            anywhere ? DrawRandomFraction() : std::clamp(ToPosition(number.value) + drawStep(1), 0.0, 1.0);
        const double value = FromPosition(position);
        // Limited again after rounding: with a maximum of 2.6, a value of 2.55 rounds to 3 and
        // comes back to 2.6.
        number.value = std::clamp(wholeNumbers ? RoundHalfUp(value) : value, number.minimum, number.maximum);
        break;
    }
    case Integer: {
        // Calculated in double, because the difference of two extreme limits doesn't fit an int.
        const double range = static_cast<double>(integer.maximum) - integer.minimum;
        const double value = anywhere ? RoundHalfUp(integer.minimum + DrawRandomFraction() * range)
                                      : integer.value + RoundHalfUp(drawStep(range));
        SetValue(std::clamp<double>(value, integer.minimum, integer.maximum));
        break;
    }
    case List: {
        const double count = static_cast<double>(list.names.size());
        // Rounding down gives all names the same chance: 0.6 of four names is 2.4, so index 2. A
        // step with amount 0.5 goes up to two names either way.
        const double index =
            anywhere ? std::floor(DrawRandomFraction() * count) : list.index + RoundHalfUp(drawStep(count));
        SetValue(std::max(std::min(index, count - 1), 0.0));
        break;
    }
    case Switch:
    case Group:
        // Below 0.5 the switch stays as it is. From there on it is drawn afresh whatever the
        // amount, so it may also keep its state.
        if (amount >= 0.5)
            SetValue(DrawRandom() & 1);
        break;
    default:
        break;
    }
}

YPluginParameterInfoNumber::YPluginParameterInfoNumber(double value, double minimum, double maximum,
                                                       const YString& name, bool randomizable, const YString& format)
    : control(value, minimum, maximum)
{
    SetFloat(name, {}, {}, minimum, maximum, value, format, format.IsEmpty() ? FormatPercentCallback : nullptr);
    this->randomizable = randomizable;
    // Ties the control to the number inside this very object, so the two share one value and the
    // object must stay where it is.
    control.reference.Bind(&number.value);
    // Without a format the control keeps the one it already has.
    if (!format.IsEmpty())
        control.format = format;
}
