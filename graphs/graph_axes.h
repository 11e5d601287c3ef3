#pragma once

#include "graphs/graph.h"

// Every 20 percent of a range in which 1 is 100%; in wide ones less often.
YGraphAxis MakePercentAxis(double minimum, double maximum);
// Between the logarithms (base 10) of two frequencies.
YGraphAxis MakeFrequencyAxis(double lowest, double highest);
YGraphAxis MakeDecibelAxis(double lowest, double highest);

// With as many decimals as tell neighbours apart that differ by the step, or with the usual ones when that is 0. What
// rounds to 0 has no sign.
YString FormatAxisNumber(double number, double step, int usualDecimals);
YString FormatAxisPercent(double fraction, double step);
