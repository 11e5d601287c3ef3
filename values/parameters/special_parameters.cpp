/*
 * Maps numbers inside an object to host positions and texts, and groups them into sets addressed
 * by index. YSpecialParameter does the conversions according to its scale, and
 * ParameterSpecialBase looks up the parameter for an index and applies them. A write holds the
 * module's lock through both the store and OnWritten, where the derived set reacts. An index
 * outside the set is ignored on writing and gives an empty text or 0 on reading.
 */
#include "values/parameters/special_parameters.h"

#include "values/audio_names.h"
#include "values/parameters/parameter_module.h"
#include "values/rounding.h"
#include "values/unit_texts.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr double LongestTime = 10;
constexpr double LastGeneratorShape = 15;

} // namespace

double YSpecialParameter::GetValue() const
{
    return std::visit([](const auto* number) { return static_cast<double>(LoadShared(*number)); }, variable);
}

// Const because only the number pointed at changes. For an int8_t the cast drops any fraction.
void YSpecialParameter::SetValue(double value) const
{
    std::visit([value](auto* number) { StoreShared(*number, static_cast<std::decay_t<decltype(*number)>>(value)); },
               variable);
}

double YSpecialParameter::ToPosition(double value) const
{
    switch (scale) {
    case Bipolar:
        return (value + 1) / 2;
    case Time:
        // The fourth root gives short times most of the range: 0.625 s, a sixteenth of the
        // longest, already lies at position 0.5. Negative times are raised to 0, since their root
        // would be NaN.
        return std::pow(std::max(value, 0.0) / LongestTime, 0.25);
    case GeneratorShape:
        return value / LastGeneratorShape;
    case StepShape:
        return value / StepShapeNames.Count();
    default:
        return value;
    }
}

double YSpecialParameter::FromPosition(double position) const
{
    switch (scale) {
    case Bipolar:
        return 2 * position - 1;
    case Time:
        return LongestTime * std::pow(position, 4);
    case GeneratorShape:
        return LastGeneratorShape * position;
    case StepShape:
        // Position 1 would round to the count itself, one past the last name, hence the upper
        // limit.
        return std::min<double>(RoundHalfUp(StepShapeNames.Count() * position), StepShapeNames.Count() - 1);
    default:
        return position;
    }
}

YString YSpecialParameter::GetText(double value) const
{
    switch (scale) {
    case Time:
        return FormatSecondsAsMilliseconds(value);
    case GeneratorShape:
        return GetMixText(value);
    case StepShape:
        return StepShapeNames.GetName(ToInteger<int>(value));
    case Plain:
        return YString::FromDouble(value, 6);
    default:
        return FormatPercent(value);
    }
}

double YSpecialParameter::ParseText(const YString& text) const
{
    switch (scale) {
    case Time:
        return ParseMilliseconds(text);
    case GeneratorShape:
        return ParseMix(text);
    case StepShape: {
        const int shape = StepShapeNames.Parse(text);
        // Names come first; other text is read as the number of a shape without its fraction, so
        // 3.7 means 3.
        return shape >= 0 ? shape : std::trunc(ParseNumber(text));
    }
    case Plain:
        return ParseNumber(text);
    default:
        return ParsePercent(text);
    }
}

// Covers a whole set at once: the -1 doesn't tell the module which number changed.
void ParameterSpecialMainBase::NotifyModule()
{
    module_.OnParameterChange(-1);
    NeedUpdateEditor();
}

// The order of these calls defines the indices, which derived sets also calculate with. The
// inherited count has to follow the list.
void ParameterSpecialBase::Add(const YString& name, YSpecialParameter::Scale scale,
                               std::variant<double*, float*, int8_t*> variable)
{
    parameters_.Add({name, scale, variable});
    count = parameters_.Count();
}

// The pointer leads into the list, so it mustn't be kept across a later Add.
const YSpecialParameter* ParameterSpecialBase::Find(int index) const
{
    return index >= 0 && index < parameters_.Count() ? &parameters_[index] : nullptr;
}

YString ParameterSpecialBase::GetParameterName(int index) const
{
    const YSpecialParameter* parameter = Find(index);
    return parameter ? parameter->name : YString();
}

YString ParameterSpecialBase::GetParameterValueName(int index) const
{
    const YSpecialParameter* parameter = Find(index);
    return parameter ? parameter->GetText(parameter->GetValue()) : YString();
}

// The silent flag is ignored, so automation from the host reaches the module and the editor like
// any other change. OnWritten runs under the guard and must not count on taking the lock itself.
void ParameterSpecialBase::StorePosition(int index, double position, bool)
{
    const YSpecialParameter* parameter = Find(index);
    if (!parameter)
        return;
    const YLockGuard guard(module_.lock);
    parameter->SetValue(parameter->FromPosition(position));
    OnWritten(index);
}

double ParameterSpecialBase::ReadPosition(int index) const
{
    const YSpecialParameter* parameter = Find(index);
    return parameter ? parameter->ToPosition(parameter->GetValue()) : 0;
}

YString ParameterSpecialBase::GetPositionText(int index, double position) const
{
    const YSpecialParameter* parameter = Find(index);
    return parameter ? parameter->GetText(parameter->FromPosition(position)) : YString();
}

double ParameterSpecialBase::ParsePosition(int index, const YString& text) const
{
    const YSpecialParameter* parameter = Find(index);
    return parameter ? parameter->ToPosition(parameter->ParseText(text)) : 0;
}
