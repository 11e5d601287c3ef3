#pragma once

#include "values/value_number.h"

// Numbers that show and read a unit.

// 1 is 100%.
class YValuePercents : public YValueNumber<double> {
public:
    using YValueNumber::YValueNumber;

protected:
    YString FormatNumber(double value) const override;
    bool ParseNumber(const YString& text, double& value) const override;
};

// Snaps to multiples of a step. The limits count more than the step.
class YValueStepDouble : public YValueNumber<double> {
public:
    YValueStepDouble(const YValueRef<double>& reference, double step, double min, double max);
    YValueStepDouble() = default;

    void LoadDefinition(const YXMLItem& element) override;
    void Clamp() override;

    double step = 0.01; // 0 and less: any value
};

class YValueStepPercents : public YValueStepDouble {
public:
    using YValueStepDouble::YValueStepDouble;

protected:
    YString FormatNumber(double value) const override;
    bool ParseNumber(const YString& text, double& value) const override;
};

// A fraction of a turn.
class YValueDegreesFrom01 : public YValueNumber<double> {
public:
    using YValueNumber::YValueNumber;

protected:
    YString FormatNumber(double value) const override;
    bool ParseNumber(const YString& text, double& value) const override;
};

// In Hz.
class YValueFrequencyLinear : public YValueNumber<double> {
public:
    using YValueNumber::YValueNumber;

protected:
    YString FormatNumber(double value) const override;
    bool ParseNumber(const YString& text, double& value) const override;
};

// In Hz too, but equal ways on a control are equal intervals.
class YValueFrequency : public YValueFrequencyLinear {
public:
    YValueFrequency(const YValueRef<double>& reference, double min, double max);

    bool StepBy(int count) override;
    double GetNormalized() const override;

protected:
    double FromNormalized(double position) const override;
};

// The logarithm of the Hz, also when stored.
class YValueFrequencyLog : public YValueNumber<double> {
public:
    using YValueNumber::YValueNumber;

protected:
    YString FormatNumber(double value) const override;
    bool ParseNumber(const YString& text, double& value) const override;
};

// A linear gain in decibels.
class YValueVolume : public YValueNumber<double> {
public:
    YValueVolume(const YValueRef<double>& reference, double min, double max);

protected:
    YString FormatNumber(double value) const override;
    bool ParseNumber(const YString& text, double& value) const override;
};

// From -1, left, to 1, right.
class YValuePan : public YValueNumber<double> {
public:
    YValuePan(const YValueRef<double>& reference, double min, double max);

protected:
    YString FormatNumber(double value) const override;
    bool ParseNumber(const YString& text, double& value) const override;
};

// A ratio.
class YValuePitch : public YValueNumber<double> {
public:
    YValuePitch(const YValueRef<double>& reference, double min, double max);
};

// Seconds, in milliseconds.
class YValueTimeMS : public YValueNumber<double> {
public:
    using YValueNumber::YValueNumber;

protected:
    YString FormatNumber(double value) const override;
    bool ParseNumber(const YString& text, double& value) const override;
};

class YValueMIDINote : public YValueNumber<int> {
public:
    using YValueNumber::YValueNumber;

    YString GetStepContent(int index) const override;

protected:
    YString FormatNumber(int value) const override;
};

// A place among the generator's shapes, from 0 to 15.
class YValueSignalGeneratorShape : public YValueNumber<double> {
public:
    using YValueNumber::YValueNumber;

protected:
    YString FormatNumber(double value) const override;
    bool ParseNumber(const YString& text, double& value) const override;
};

// The place of an equalizer band's Q between 0 and 1.
class YValueQ : public YValueNumber<double> {
public:
    explicit YValueQ(const YValueRef<double>& reference);

protected:
    YString FormatNumber(double value) const override;
    bool ParseNumber(const YString& text, double& value) const override;
};
