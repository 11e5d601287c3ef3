#pragma once

#include "core/char_filter.h"
#include "values/unit_texts.h"
#include "values/value_number.h"

#include <cmath>

// Snaps to multiples of a step. The limits count more than the step.
class YValueStepDouble : public YValueNumber<double> {
public:
    YValueStepDouble(const YValueRef<double>& reference, double step, double min, double max);
    YValueStepDouble() = default;

    void LoadDefinition(const YXMLItem& element) override;

    double step = 0.01; // 0 and less: any value

protected:
    double Limit(double value) const override;
    bool Step(long double distance) override;
};

// A number that shows and reads a unit. Texts that the unit can't read are refused.
template<YString (*Format)(double), double (*Parse)(const YString&), class Base = YValueNumber<double>>
class YValueWithUnit : public Base {
public:
    using Base::Base;

    const YCharFilter& GetCharFilter() const override { return YCharFilter::AllFilter; }

protected:
    YString FormatNumber(double value) const override { return Format(value); }
    bool ParseNumber(const YString& text, double& value) const override
    {
        value = Parse(text);
        return !std::isnan(value);
    }
};

// 1 is 100%.
using YValuePercents = YValueWithUnit<FormatPercent, ParsePercent>;
using YValueStepPercents = YValueWithUnit<FormatPercent, ParsePercent, YValueStepDouble>;
// A fraction of a turn.
using YValueDegreesFrom01 = YValueWithUnit<FormatDegrees, ParseDegrees>;
// In Hz.
using YValueFrequencyLinear = YValueWithUnit<FormatFrequency, ParseFrequency>;
// The logarithm of the Hz, also when stored.
using YValueFrequencyLog = YValueWithUnit<FormatLogFrequency, ParseLogFrequency>;
// In seconds.
using YValueTimeMS = YValueWithUnit<FormatSecondsAsMilliseconds, ParseMilliseconds>;
// A place among the generator's shapes, from 0 to 15.
using YValueSignalGeneratorShape = YValueWithUnit<GetMixText, ParseMix>;

// In Hz, but equal ways on a control are equal intervals.
class YValueFrequency : public YValueFrequencyLinear {
public:
    YValueFrequency(const YValueRef<double>& reference, double min, double max);

    bool StepBy(int count) override;
    double GetNormalized() const override;

protected:
    double FromNormalized(double position) const override;
};

// A linear gain in decibels.
class YValueVolume : public YValueWithUnit<FormatGainDecibels, ParseGain> {
public:
    YValueVolume(const YValueRef<double>& reference, double min, double max);
};

// From -1, left, to 1, right.
class YValuePan : public YValueWithUnit<FormatPan, ParsePan> {
public:
    YValuePan(const YValueRef<double>& reference, double min, double max);
};

// A ratio.
class YValuePitch : public YValueNumber<double> {
public:
    YValuePitch(const YValueRef<double>& reference, double min, double max);
};

// The place of an equalizer band's Q between 0 and 1.
class YValueQ : public YValueWithUnit<FormatEqualizerQ, ParseEqualizerQ> {
public:
    explicit YValueQ(const YValueRef<double>& reference);
};

class YValueMIDINote : public YValueNumber<int> {
public:
    using YValueNumber::YValueNumber;

    const YCharFilter& GetCharFilter() const override { return YCharFilter::AllFilter; }
    YString GetStepContent(int index) const override;

protected:
    YString FormatNumber(int value) const override;
};
