/*
 * Gives the numeric values of particular units their step sizes, snapping and scales. The
 * constructors let the base set range, default and steps first and then replace what suits the
 * unit, mostly through SetSteps. Changes still run through the base class, which calls the
 * overridden Limit, Step and FromNormalized.
 */
#include "values/unit_values.h"

#include "streams/xml_item.h"
#include "values/rounding.h"

#include <algorithm>

namespace {

// Small ranges get a hundredth of themselves.
void SetSteps(YValueNumber<double>& value, double inc, double maxinc)
{
    // A range from 0 to 1 with a wished step of 1 gets steps of 0.01 and at most 0.1.
    const double hundredth = (value.max - value.min) * 0.01;
    value.inc = std::min(inc, hundredth);
    value.maxinc = hundredth < inc ? 10 * hundredth : maxinc;
}

} // namespace

YValueStepDouble::YValueStepDouble(const YValueRef<double>& reference, double step, double min, double max)
    : YValueNumber(reference, min, max), step(step)
{
    // Without a positive step the base's increments stay.
    if (step > 0)
        SetSteps(*this, step, 10 * step);
}

void YValueStepDouble::LoadDefinition(const YXMLItem& element)
{
    YValueNumber::LoadDefinition(element);
    if (element.HasAttribute("step"))
        step = element.GetCachedAttribute().ToDouble();
}

double YValueStepDouble::Limit(double value) const
{
    // Snaps first and limits afterwards, so a maximum off the grid can be reached: with step 0.3
    // and maximum 1, 1.1 snaps to 1.2 and ends at 1.
    return YValueNumber::Limit(step > 0 ? RoundHalfUp(value * (1 / step)) * step : value);
}

bool YValueStepDouble::Step(long double distance)
{
    // Less than a step would snap back.
    if (step > 0 && distance != 0)
        distance = std::copysign(std::max<long double>(std::abs(distance), step), distance);
    return YValueNumber::Step(distance);
}

YValueFrequency::YValueFrequency(const YValueRef<double>& reference, double min, double max)
    : YValueWithUnit(reference, min, max)
{
    SetSteps(*this, 1, 100);
}

bool YValueFrequency::StepBy(int count)
{
    // One count is a thousandth of the way, so it multiplies rather than adds: from 20 to 20000 Hz
    // it is a factor of about 1.007.
    return SetNormalized(std::clamp(GetNormalized() + count * 0.001, 0.0, 1.0));
}

double YValueFrequency::GetNormalized() const
{
    // Equal limits would divide by zero below.
    if (min == max)
        return 1;
    // From 20 to 20000 Hz the middle, 0.5, is about 632 Hz. FromNormalized is the inverse, and
    // both need limits above 0.
    const double position = std::log10(Get() / min) / std::log10(max / min);
    return position > 0 ? std::min(position, 1.0) : 0;
}

double YValueFrequency::FromNormalized(double position) const
{
    return min * std::pow(max / min, position);
}

YValueVolume::YValueVolume(const YValueRef<double>& reference, double min, double max)
    : YValueWithUnit(reference, min, max)
{
    SetSteps(*this, 0.0004, 0.1);
}

YValuePan::YValuePan(const YValueRef<double>& reference, double min, double max) : YValueWithUnit(reference, min, max)
{
    SetSteps(*this, 0.01, 0.1);
}

YValuePitch::YValuePitch(const YValueRef<double>& reference, double min, double max) : YValueNumber(reference, min, max)
{
    format = "{0;+.02}";
    SetSteps(*this, 0.1, 1);
}

YValueQ::YValueQ(const YValueRef<double>& reference) : YValueWithUnit(reference, 0, 1)
{
    // Replaces the default that the base took from the reference.
    defaultValue = 0.8746168546108518; // shown as 0.71
}

YString YValueMIDINote::GetStepContent(int index) const
{
    // There are 128 notes to name; a negative index comes out empty through FormatNote.
    return index < 128 ? FormatNote(index) : YString();
}

YString YValueMIDINote::FormatNumber(int value) const
{
    return FormatNote(value);
}
