/*
 * Turns parameter values into the text shown for them and typed text back into values. The
 * callbacks share one convention, kept by Convert: empty text asks for the current value as text,
 * while other text is parsed into info.number.value and answered with an empty string.
 * FormatTimeOr puts a word in place of the shortest times and leaves the rest to the milliseconds
 * callback.
 */
#include "values/parameters/parameter_texts.h"

#include "core/format.h"
#include "values/unit_texts.h"

#include <cmath>

namespace {

constexpr double InfiniteRatio = 20;

// Texts that can't be read leave the value alone.
template<YString (*Format)(double), double (*Parse)(const YString&)>
YString Convert(YPluginParameterInfo& info, const YString& text)
{
    if (text.IsEmpty())
        return Format(info.number.value);
    if (const double value = Parse(text); !std::isnan(value))
        info.number.value = value;
    return {};
}

YString FormatGainRoot(double root)
{
    return FormatGainDecibels(root * root);
}

// A NaN from ParseGain stays NaN through the square root, so Convert still leaves the value alone.
// A gain of 4 is stored as 2.
double ParseGainRoot(const YString& text)
{
    return std::sqrt(ParseGain(text));
}

YString FormatRatio(double ratio)
{
    if (std::abs(ratio - InfiniteRatio) < 1e-50)
        return Translate("Infinity");
    return ratio + 1e-50 >= 1 ? Format("{0.2} : 1", ratio) : Format("1 : {0.2}", 2 - ratio);
}

// Undoes FormatRatio: 4 is shown as 4 : 1 and read back from its first number, while -2 is shown
// as 1 : 4 and read back as 2 - 4.
double ParseRatio(const YString& text)
{
    if (YString::CompareNoCase(text, Translate("Infinity")) == 0)
        return InfiniteRatio;
    const double first = ParseNumber(text);
    const int colon = text.Find(u':');
    return first == 1 && colon >= 0 ? 2 - ParseNumber(text.Mid(colon + 1)) : first;
}

// The shortest times show a word instead.
YString FormatTimeOr(const char* word, double shortest, YPluginParameterInfo& info, const YString& text)
{
    const YString translated = Translate(word);
    if (text.IsEmpty() && std::abs(info.number.value) <= shortest)
        return translated;
    // Empty text with a time above the limit also goes this way and is formatted as milliseconds.
    if (YString::CompareNoCase(text, translated) != 0)
        return FormatMillisecondsCallback(info, text);
    info.number.value = 0;
    return {};
}

} // namespace

YString FormatPercentCallback(YPluginParameterInfo& info, const YString& text)
{
    return Convert<FormatPercent, ParsePercent>(info, text);
}

YString FormatMillisecondsCallback(YPluginParameterInfo& info, const YString& text)
{
    return Convert<FormatSecondsAsMilliseconds, ParseMilliseconds>(info, text);
}

YString FormatLogFrequencyCallback(YPluginParameterInfo& info, const YString& text)
{
    return Convert<FormatLogFrequency, ParseLogFrequency>(info, text);
}

YString FormatGainRootCallback(YPluginParameterInfo& info, const YString& text)
{
    return Convert<FormatGainRoot, ParseGainRoot>(info, text);
}

YString FormatGainCallback(YPluginParameterInfo& info, const YString& text)
{
    return Convert<FormatGainDecibels, ParseGain>(info, text);
}

YString FormatPanoramaCallback(YPluginParameterInfo& info, const YString& text)
{
    return Convert<FormatPan, ParsePan>(info, text);
}

YString FormatMillisecondsOrPeakCallback(YPluginParameterInfo& info, const YString& text)
{
    return FormatTimeOr("Peak", 1e-5, info, text);
}

YString FormatMillisecondsOrDisabledCallback(YPluginParameterInfo& info, const YString& text)
{
    return FormatTimeOr("Disabled", 1e-5, info, text);
}

// With this limit practically only 0 itself shows the word, while Peak and Disabled also cover
// times up to 0.01 ms.
YString FormatMillisecondsOrAutoCallback(YPluginParameterInfo& info, const YString& text)
{
    return FormatTimeOr("Auto", 1e-50, info, text);
}

YString FormatRatioText(YPluginParameterInfo& info, const YString& text)
{
    return Convert<FormatRatio, ParseRatio>(info, text);
}
