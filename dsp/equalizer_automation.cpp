/*
 * Shows each band of an equalizer to the host as seven positions from 0 to 1 and converts both
 * ways: positions into band settings and texts, settings and typed texts into positions. An index
 * is band · 7 + parameter, so division by ParameterCount finds the band and the remainder the
 * setting. Storing and reading positions hold the module's lock; a store that isn't silent also
 * rebuilds the filters and reports to the editor.
 */
#include "dsp/equalizer_automation.h"

#include "core/format.h"
#include "values/unit_texts.h"

#include <cmath>
#include <limits>

namespace {

// A type's position is its number divided by this. Another last type would give other meanings to
// positions that hosts have saved.
constexpr int LastType = YAudioFilters::Notch;

// In the order of Parameter, whose values index it.
constexpr const char* Names[] = {"Enable", "Frequency", "Gain", "Q", "Type", "Harmonics", "Harmonics semitones"};

YString NumberOf(int band)
{
    return YString::FromInteger(band + 1);
}

// Doesn't limit: a gain of 12 dB lies at 36 / 48 = 0.75, but a typed 30 dB at 1.125.
double ToPosition(double value, double lowest, double highest)
{
    return (value - lowest) / (highest - lowest);
}

double FromPosition(double position, double lowest, double highest)
{
    return lowest + position * (highest - lowest);
}

double GetBandPosition(const YEqualizerBase::BandPoint& band, int parameter)
{
    using Adapter = YEqualizerBase::AutomationAdapterType;
    switch (parameter) {
    case Adapter::Enable:
        return band.enabled;
    case Adapter::Frequency:
        // x is a logarithm already, so equal ratios are equal distances: 200 Hz lies a third of
        // the way from 20 Hz to 20 kHz.
        return ToPosition(band.x, YEqualizerBase::LowestX, YEqualizerBase::HighestX);
    case Adapter::Gain:
        return ToPosition(band.gain, -YEqualizerBase::MaximumGain, YEqualizerBase::MaximumGain);
    case Adapter::Q:
        return band.width;
    case Adapter::Type:
        return static_cast<double>(band.type) / LastType;
    case Adapter::Harmonics:
        return ToPosition(band.harmonicsDepth, -1, 1);
    default:
        return ToPosition(band.harmonicsSemitones, 1, 48);
    }
}

} // namespace

YEqualizerBase::AutomationAdapterType::AutomationAdapterType(YEqualizerProcessor& equalizer, YParameterModule& module)
    : equalizer_(equalizer), module_(module)
{
    count = BandCount * ParameterCount;
    owned = false;
}

YString YEqualizerBase::AutomationAdapterType::GetParameterName(int index) const
{
    // Index 15 is 2 · 7 + 1, which makes the name "Frequency 3".
    return YString(Names[index % ParameterCount]) + " " + NumberOf(index / ParameterCount);
}

YString YEqualizerBase::AutomationAdapterType::GetParameterGroup(int index) const
{
    return JoinWithDash(group, "Equalizer band " + NumberOf(index / ParameterCount));
}

YAutomationAdapter::Type YEqualizerBase::AutomationAdapterType::GetParameterType(int index) const
{
    switch (index % ParameterCount) {
    case Enable:
        return Switch;
    case Type:
        return Enumeration;
    default:
        return Continuous;
    }
}

void YEqualizerBase::AutomationAdapterType::StorePosition(int index, double position, bool silent)
{
    // Held until the filters are rebuilt, so that no block runs with half of them.
    const YLockGuard guard(module_.lock);
    BandPoint& band = equalizer_.bands[index / ParameterCount];
    switch (index % ParameterCount) {
    case Enable:
        band.enabled = position >= 0.5;
        break;
    case Frequency:
        band.x = FromPosition(position, LowestX, HighestX);
        break;
    case Gain:
        band.gain = FromPosition(position, -MaximumGain, MaximumGain);
        break;
    case Q:
        band.width = position;
        break;
    case Type:
        // Rounds, because dividing by LastType and multiplying again can end just below the whole
        // number, and a cast would pick the type before.
        band.type = static_cast<int>(std::lround(position * LastType));
        break;
    case Harmonics:
        band.harmonicsDepth = FromPosition(position, -1, 1);
        break;
    case Semitones:
        band.harmonicsSemitones = FromPosition(position, 1, 48);
        break;
    }
    // Then only the band has changed; the sound follows at the next UpdateFilters.
    if (silent)
        return;
    equalizer_.UpdateFilters();
    NeedUpdateEditor();
}

double YEqualizerBase::AutomationAdapterType::ReadPosition(int index) const
{
    const YLockGuard guard(module_.lock);
    return GetBandPosition(equalizer_.bands[index / ParameterCount], index % ParameterCount);
}

double YEqualizerBase::AutomationAdapterType::ReadDefaultPosition(int index) const
{
    // A new equalizer has its bands from ResetBands, so the defaults differ by band: only the
    // fourth is enabled, at frequency position 4/7. It lives until the call returns, and as nobody
    // shares it, no lock is needed.
    return GetBandPosition(YEqualizerBase().bands[index / ParameterCount], index % ParameterCount);
}

YString YEqualizerBase::AutomationAdapterType::GetPositionText(int index, double position) const
{
    switch (index % ParameterCount) {
    case Enable:
        return position >= 0.5 ? "On" : "Off";
    case Frequency:
        return FormatLogFrequency(FromPosition(position, LowestX, HighestX));
    case Gain:
        return Format("{+0.2} dB", FromPosition(position, -MaximumGain, MaximumGain));
    case Q:
        // The position is the width itself: 0.5 reads about 3.22, and a higher position means a
        // lower Q.
        return YString::FromDouble(GetQ(position), 6);
    case Type:
        return FormatFilterTypeText(static_cast<int>(std::lround(position * LastType)),
                                    equalizer_.bands[index / ParameterCount].order + 1, " ");
    case Harmonics:
        return FormatPercent(FromPosition(position, -1, 1));
    default:
        return Format("{0.02}", FromPosition(position, 1, 48));
    }
}

double YEqualizerBase::AutomationAdapterType::ParsePosition(int index, const YString& text) const
{
    switch (index % ParameterCount) {
    case Enable:
        // Anything but these two words is read as a number.
        return text == "On" ? 1 : text == "Off" ? 0 : ParseNumber(text);
    case Frequency:
        return ToPosition(ParseLogFrequency(text), LowestX, HighestX);
    case Gain:
        return ToPosition(ParseNumber(text), -MaximumGain, MaximumGain);
    case Q:
        return ParseEqualizerQ(text);
    case Type:
        return std::numeric_limits<double>::quiet_NaN(); // only chosen, never typed
    case Harmonics:
        return ToPosition(ParsePercent(text), -1, 1);
    default:
        return ToPosition(ParseNumber(text), 1, 48);
    }
}
