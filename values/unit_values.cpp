#include "values/unit_values.h"

#include "streams/xml_item.h"
#include "values/rounding.h"
#include "values/unit_texts.h"

#include <algorithm>
#include <cmath>

namespace {

// Small ranges get a hundredth of themselves.
void SetSteps(YValueNumber<double>& value, double inc, double maxinc)
{
    const double hundredth = (value.max - value.min) * 0.01;
    value.inc = std::min(inc, hundredth);
    value.maxinc = hundredth < inc ? 10 * hundredth : maxinc;
}

} // namespace

YString YValuePercents::FormatNumber(double value) const
{
    return FormatPercent(value);
}

bool YValuePercents::ParseNumber(const YString& text, double& value) const
{
    value = text.ToDouble() * 0.01;
    return true;
}

YValueStepDouble::YValueStepDouble(const YValueRef<double>& reference, double step, double min, double max)
    : YValueNumber(reference, min, max), step(step)
{
    SetSteps(*this, step, 10 * step);
}

void YValueStepDouble::LoadDefinition(const YXMLItem& element)
{
    YValueNumber::LoadDefinition(element);
    if (element.HasAttribute("step"))
        step = element.GetCachedAttribute().ToDouble();
}

void YValueStepDouble::Clamp()
{
    if (step > 0)
        reference.Set(RoundHalfUp(Get() / step) * step);
    YValueNumber::Clamp();
}

YString YValueStepPercents::FormatNumber(double value) const
{
    return FormatPercent(value);
}

bool YValueStepPercents::ParseNumber(const YString& text, double& value) const
{
    value = text.ToDouble() * 0.01;
    return true;
}

YString YValueDegreesFrom01::FormatNumber(double value) const
{
    return FormatDegrees(value);
}

bool YValueDegreesFrom01::ParseNumber(const YString& text, double& value) const
{
    value = text.ToDouble() / 360;
    return true;
}

YString YValueFrequencyLinear::FormatNumber(double value) const
{
    return FormatFrequency(value);
}

bool YValueFrequencyLinear::ParseNumber(const YString& text, double& value) const
{
    value = ParseFrequency(text);
    return true;
}

YValueFrequency::YValueFrequency(const YValueRef<double>& reference, double min, double max)
    : YValueFrequencyLinear(reference, min, max)
{
    SetSteps(*this, 1, 100);
}

bool YValueFrequency::StepBy(int count)
{
    return SetNormalized(std::clamp(GetNormalized() + count * 0.001, 0.0, 1.0));
}

double YValueFrequency::GetNormalized() const
{
    if (min == max)
        return 1;
    const double position = std::log10(Get() / min) / std::log10(max / min);
    return position > 0 ? std::min(position, 1.0) : 0;
}

double YValueFrequency::FromNormalized(double position) const
{
    return min * std::pow(max / min, position);
}

YString YValueFrequencyLog::FormatNumber(double value) const
{
    return FormatLogFrequency(value);
}

bool YValueFrequencyLog::ParseNumber(const YString& text, double& value) const
{
    const double frequency = ParseFrequency(text);
    value = std::log10(frequency);
    return frequency > 0;
}

YValueVolume::YValueVolume(const YValueRef<double>& reference, double min, double max)
    : YValueNumber(reference, min, max)
{
    SetSteps(*this, 0.0004, 0.1);
}

YString YValueVolume::FormatNumber(double value) const
{
    return FormatGainDecibels(value);
}

bool YValueVolume::ParseNumber(const YString& text, double& value) const
{
    value = ParseGain(text);
    return true;
}

YValuePan::YValuePan(const YValueRef<double>& reference, double min, double max) : YValueNumber(reference, min, max)
{
    SetSteps(*this, 0.01, 0.1);
}

YString YValuePan::FormatNumber(double value) const
{
    return FormatPan(value);
}

bool YValuePan::ParseNumber(const YString& text, double& value) const
{
    value = ParsePan(text);
    return true;
}

YValuePitch::YValuePitch(const YValueRef<double>& reference, double min, double max) : YValueNumber(reference, min, max)
{
    format = "{0;+.02}";
    SetSteps(*this, 0.1, 1);
}

YString YValueTimeMS::FormatNumber(double value) const
{
    return FormatSecondsAsMilliseconds(value);
}

bool YValueTimeMS::ParseNumber(const YString& text, double& value) const
{
    value = text.ToDouble() * 0.001;
    return true;
}

YString YValueMIDINote::GetStepContent(int index) const
{
    return index < 128 ? FormatNote(index) : YString();
}

YString YValueMIDINote::FormatNumber(int value) const
{
    return FormatNote(value);
}

YString YValueSignalGeneratorShape::FormatNumber(double value) const
{
    return GetMixText(value);
}

bool YValueSignalGeneratorShape::ParseNumber(const YString& text, double& value) const
{
    value = ParseMix(text);
    return true;
}

YValueQ::YValueQ(const YValueRef<double>& reference) : YValueNumber(reference, 0, 1)
{
    defaultValue = 0.8746168546108518; // shown as 0.71
}

YString YValueQ::FormatNumber(double value) const
{
    return FormatEqualizerQ(value);
}

bool YValueQ::ParseNumber(const YString& text, double& value) const
{
    value = ParseEqualizerQ(text);
    return true;
}
