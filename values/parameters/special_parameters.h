#pragma once

#include "core/containers.h"
#include "values/parameters/parameters.h"

#include <cstdint>
#include <variant>

// A number inside an object that hosts may move.
struct YSpecialParameter {
    // How its range is spread over the positions, and what it is shown in.
    enum Scale {
        Fraction,       // 0 to 1, in percent
        Bipolar,        // -1 to 1, in percent
        Time,           // up to 10 s, mostly the short ones
        GeneratorShape, // 0 to 15, by name
        StepShape,      // 0 to 36, by name
        Plain           // 0 to 1
    };

    double GetValue() const;
    void SetValue(double value) const;
    double ToPosition(double value) const;
    double FromPosition(double position) const;
    YString GetText(double value) const;
    double ParseText(const YString& text) const;

    YString name;
    Scale scale;
    std::variant<double*, float*, int8_t*> variable;
};

// What all sets have in common: a name under which hosts show them, and writes that hold the module's lock, tell the
// module and mark the editor, also when they are silent.
class ParameterSpecialMainBase : public YAutomationAdapter {
public:
    ParameterSpecialMainBase(YParameterModule& module, const YString& name) : module_(module), name_(name) {}

    YString GetParameterGroup(int) const override { return JoinWithDash(group, name_); }

protected:
    void NotifyModule();

    YParameterModule& module_;

private:
    YString name_;
};

// A set over numbers that always exist.
class ParameterSpecialBase : public ParameterSpecialMainBase {
public:
    using ParameterSpecialMainBase::ParameterSpecialMainBase;

    YString GetParameterName(int index) const override;
    YString GetParameterValueName(int index) const override;

protected:
    void Add(const YString& name, YSpecialParameter::Scale scale, std::variant<double*, float*, int8_t*> variable);
    // After a number was written, still under the lock.
    virtual void OnWritten(int index) = 0;

    void StorePosition(int index, double position, bool silent) override;
    double ReadPosition(int index) const override;
    YString GetPositionText(int index, double position) const override;
    double ParsePosition(int index, const YString& text) const override;

private:
    const YSpecialParameter* Find(int index) const;

    YArray<YSpecialParameter> parameters_;
};
