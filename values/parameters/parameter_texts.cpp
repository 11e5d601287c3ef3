#include "values/parameters/parameter_texts.h"

#include "core/format.h"
#include "values/unit_texts.h"

#include <cmath>

namespace {

constexpr double infiniteRatio = 20;

// Times up to a hundredth of a millisecond show a word instead.
YString FormatTimeOr(const char* word, double shortest, YPluginParameterInfo& info, const YString& text)
{
    const bool isWord = text.IsEmpty() && std::abs(info.number.value) <= shortest;
    return isWord ? Translate(word) : FormatMillisecondsCallback(info, text);
}

} // namespace

YString FormatPercentCallback(YPluginParameterInfo& info, const YString& text)
{
    if (text.IsEmpty())
        return FormatPercent(info.number.value);
    info.number.value = text.ToDouble() * 0.01;
    return {};
}

YString FormatMillisecondsCallback(YPluginParameterInfo& info, const YString& text)
{
    if (text.IsEmpty())
        return FormatSecondsAsMilliseconds(info.number.value);
    info.number.value = text.ToDouble() * 0.001;
    return {};
}

YString FormatLogFrequencyCallback(YPluginParameterInfo& info, const YString& text)
{
    if (text.IsEmpty())
        return FormatLogFrequency(info.number.value);
    if (const double frequency = ParseFrequency(text); frequency > 0)
        info.number.value = std::log10(frequency);
    return {};
}

YString FormatGainRootCallback(YPluginParameterInfo& info, const YString& text)
{
    if (text.IsEmpty())
        return FormatGainDecibels(info.number.value * info.number.value);
    info.number.value = std::sqrt(ParseGain(text));
    return {};
}

YString FormatGainCallback(YPluginParameterInfo& info, const YString& text)
{
    if (text.IsEmpty())
        return FormatGainDecibels(info.number.value);
    info.number.value = ParseGain(text);
    return {};
}

YString FormatPanoramaCallback(YPluginParameterInfo& info, const YString& text)
{
    if (text.IsEmpty())
        return FormatPan(info.number.value);
    info.number.value = ParsePan(text);
    return {};
}

YString FormatMillisecondsOrPeakCallback(YPluginParameterInfo& info, const YString& text)
{
    return FormatTimeOr("Peak", 1e-5, info, text);
}

YString FormatMillisecondsOrDisabledCallback(YPluginParameterInfo& info, const YString& text)
{
    return FormatTimeOr("Disabled", 1e-5, info, text);
}

YString FormatMillisecondsOrAutoCallback(YPluginParameterInfo& info, const YString& text)
{
    return FormatTimeOr("Auto", 1e-50, info, text);
}

YString FormatRatioText(YPluginParameterInfo& info, const YString& text)
{
    if (text.IsEmpty()) {
        const double ratio = info.number.value;
        if (std::abs(ratio - infiniteRatio) < 1e-50)
            return Translate("Infinity");
        return ratio + 1e-50 >= 1 ? Format("{0.2} : 1", ratio) : Format("1 : {0.2}", 2 - ratio);
    }
    const int colon = text.Find(u':');
    if (YString::CompareNoCase(text, Translate("Infinity")) == 0)
        info.number.value = infiniteRatio;
    else if (colon >= 0 && text.ToDouble() == 1)
        info.number.value = 2 - text.Mid(colon + 1).ToDouble();
    else
        info.number.value = text.ToDouble();
    return {};
}
