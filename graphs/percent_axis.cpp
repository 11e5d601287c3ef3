/*
 * Turns a range of fractions into whole percents and chooses how far apart their labels stand.
 */
#include "graphs/percent_axis.h"

#include "values/rounding.h"
#include "values/unit_texts.h"
#include "widgets/axis_renderer.h"

YGraphAxis MakePercentAxis(double minimum, double maximum)
{
    constexpr int MostLabels = 50;
    constexpr double Furthest = 1e7; // more percents than anybody reads
    // The clamp keeps both ends within 1e9, so that even their difference of 2e9 fits into an int.
    const int first = ToInteger<int>(RoundHalfUp(std::clamp(minimum, -Furthest, Furthest) * 100));
    const int last = ToInteger<int>(RoundHalfUp(std::clamp(maximum, -Furthest, Furthest) * 100));
    int step = 20;
    // For 0 to 30, that is 3000 percent, steps of 20 and 40 would give 150 and 75 labels; 80 gives
    // 37 and stays.
    while ((last - first) / step > MostLabels)
        step *= 2;
    if (last <= first)
        return {nullptr, FormatPercent};
    return {std::make_shared<YAxisRendererPercents>(first, last, step), FormatPercent};
}
