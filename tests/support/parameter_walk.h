/*
 * Walks parameters through their whole range and compares positions, values and texts with each
 * other. CheckParameters picks the descriptions that have a parameter, and CheckParameter wraps
 * each in a Parameter and moves it. After each position inside the range CheckText reads the shown
 * text back, with MoveLastDigit telling how exact that text can be. Parameter and description
 * share one value, so each step changes the description, until the old value is put back at the
 * end.
 */
#pragma once

#include "values/parameters/parameters.h"

#include <algorithm>
#include <cmath>
#include <gtest/gtest.h>
#include <limits>
#include <string>

// What every parameter that a host sees must do, whatever its range, curve and texts.

namespace parameter_walk {

// A parameter without a plug-in.
class Parameter : public ParameterMainBase {
public:
    explicit Parameter(YPluginParameterInfo& info) : ParameterMainBase(nullptr, info, {}) {}

private:
    void OnStored(bool) override {}
};

// The text with the last digit of its number one higher or lower; empty when there is no number. A number with a
// decimal point goes before one without.
inline std::string MoveLastDigit(std::string text, int by)
{
    const size_t point = text.find('.');
    // Starting at the point keeps other numbers out of it: in "Osc 2: 0.75" the 5 is moved, not
    // the 2.
    size_t place = text.find_first_of("0123456789", point == std::string::npos ? 0 : point);
    if (place == std::string::npos)
        return {};
    while (place + 1 < text.size() && std::isdigit(text[place + 1]))
        ++place;
    // Carries like adding by hand, and steps over the point: "1.99" goes by "1.90" and "1.00" to
    // "2.00". The sign isn't looked at, so "-0.5" moved by 1 becomes "-0.6".
    for (;; --place) {
        text[place] = static_cast<char>(text[place] + by);
        if (text[place] >= '0' && text[place] <= '9')
            return text;
        text[place] = by > 0 ? '0' : '9';
        if (place > 0 && text[place - 1] == '.')
            --place;
        // The digits have run out. Upwards a new 1 goes in front, "9.9" to "10.0"; downwards from
        // zero there is nothing, so the text is empty.
        if (place == 0 || !std::isdigit(text[place - 1]))
            return by > 0 ? text.insert(place, 1, '1') : std::string();
    }
}

// The shown text must read back to the value, as exactly as its digits say.
inline void CheckText(Parameter& parameter, const YPluginParameterInfo& info)
{
    const double value = info.GetValue();
    const YString text = parameter.GetParameterValueName(0);
    // From text to position to value, without storing anything, which the first check below makes
    // sure of.
    const auto read = [&](const YString& typed) {
        return info.FromPosition(parameter.ParseParameterValueName(0, typed));
    };
    const double readBack = read(text);
    EXPECT_EQ(info.GetValue(), value) << "reading " << text.ToStdString() << " changed the value";

    const std::string higher = MoveLastDigit(text.ToStdString(), 1);
    // Without a digit to move there is no measure of exactness, so the value read must show the
    // same text again.
    if (info.kind != YPluginParameterInfo::Number || higher.empty()) {
        EXPECT_EQ(info.GetText(readBack).ToStdString(), text.ToStdString());
        return;
    }
    const std::string lower = MoveLastDigit(text.ToStdString(), -1);
    // What one step of the last digit is worth as a value, the larger of both directions, since
    // they can differ. "0.50" is compared with "0.51" and "0.49", which gives 0.01.
    const double digit =
        std::max(std::abs(info.ParseText(YString::FromUTF8(higher)) - info.ParseText(text)),
                 lower.empty() ? 0 : std::abs(info.ParseText(YString::FromUTF8(lower)) - info.ParseText(text)));
    // Panorama texts are cut instead of rounded.
    const bool cut = text.FindNoCase("left") >= 0 || text.FindNoCase("right") >= 0;
    // A rounded text may be off by half a digit, a cut one by a whole digit. The rest leaves room
    // for floating point: 0.01 allows 0.00505.
    EXPECT_NEAR(readBack, value, digit * (cut ? 1 : 0.5) * 1.01 + 1e-12) << text.ToStdString();
}

inline void CheckParameter(YPluginParameterInfo& info)
{
    SCOPED_TRACE(info.name.ToStdString());
    Parameter parameter(info);
    const double before = info.GetValue();
    const auto set = [&](double position) {
        parameter.SetParameter(0, position, false);
        return info.GetValue();
    };

    for (const double position : {0.0, 0.01, 0.1, 0.25, 1 / 3.0, 0.5, 0.7321, 0.9, 1.0}) {
        SCOPED_TRACE(position);
        const double value = set(position);
        const double back = parameter.GetParameter(0);
        EXPECT_TRUE(back >= 0 && back <= 1) << back;
        // Only numbers must give back the very position. For the other kinds it is enough that the
        // position read sets the same value again, as checked next.
        if (info.kind == YPluginParameterInfo::Number) {
            EXPECT_NEAR(back, position, 1e-9);
        }
        EXPECT_NEAR(set(back), value, std::abs(value) * 1e-9 + 1e-12);
        // The text for a position that isn't set must be the one shown once it is set.
        EXPECT_EQ(parameter.GetParameterValueNameFrom01(0, position).ToStdString(),
                  parameter.GetParameterValueName(0).ToStdString());
        CheckText(parameter, info);
    }

    const double lowest = set(0);
    EXPECT_EQ(set(-0.5), lowest);
    EXPECT_EQ(set(-std::numeric_limits<double>::infinity()), lowest);
    const double highest = set(1);
    EXPECT_EQ(set(1.03), highest);
    // The parameter already stands at the highest value here, so this also holds if NaN is ignored
    // and the old value stays.
    EXPECT_EQ(set(std::nan("")), highest);
    if (info.kind == YPluginParameterInfo::Number) {
        EXPECT_EQ(lowest, info.number.minimum);
        EXPECT_EQ(highest, info.number.maximum);
    }
    // For a text, however, NaN counts as position 0.
    EXPECT_EQ(parameter.GetParameterValueNameFrom01(0, std::nan("")).ToStdString(),
              parameter.GetParameterValueNameFrom01(0, 0).ToStdString());

    const double start = parameter.GetParameterDefaultValue(0);
    EXPECT_TRUE(start >= 0 && start <= 1) << start;
    for (const char* text : {"1e300", "-1e300", "-5", "0", "abc"}) {
        const double position = parameter.ParseParameterValueName(0, text);
        // Put as a negation so that NaN passes too, as every comparison with it is false.
        EXPECT_FALSE(position < 0 || position > 1) << text << " reads as " << position;
    }
    info.SetValue(before);
}

} // namespace parameter_walk

// Any list of pointers to descriptions. Descriptions that no parameter is made from are passed over.
template<class List>
void CheckParameters(const List& infos)
{
    for (YPluginParameterInfo* info : infos) {
        // Relies on the order of the kinds: everything from Number to Group counts, and a group
        // only if it is enabled.
        const bool isParameter =
            info->kind >= YPluginParameterInfo::Number && info->kind <= YPluginParameterInfo::Group;
        if (isParameter && (info->kind != YPluginParameterInfo::Group || info->group.enabled))
            parameter_walk::CheckParameter(*info);
    }
}
