#pragma once

#include "values/parameters/parameter_info.h"

// The texts that descriptions use for their values, in both directions.

YString FormatPercentCallback(YPluginParameterInfo& info, const YString& text);
// Seconds.
YString FormatMillisecondsCallback(YPluginParameterInfo& info, const YString& text);
// The logarithm of a frequency.
YString FormatLogFrequencyCallback(YPluginParameterInfo& info, const YString& text);
// The square root of a gain.
YString FormatGainRootCallback(YPluginParameterInfo& info, const YString& text);
YString FormatGainCallback(YPluginParameterInfo& info, const YString& text);
YString FormatPanoramaCallback(YPluginParameterInfo& info, const YString& text);
// Seconds, where none at all means something else.
YString FormatMillisecondsOrPeakCallback(YPluginParameterInfo& info, const YString& text);
YString FormatMillisecondsOrDisabledCallback(YPluginParameterInfo& info, const YString& text);
YString FormatMillisecondsOrAutoCallback(YPluginParameterInfo& info, const YString& text);
// Above 1 a compression of that ratio, below an expansion of 1 to 2 minus the value.
YString FormatRatioText(YPluginParameterInfo& info, const YString& text);
