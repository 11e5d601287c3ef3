/*
 * Builds axes from a label renderer and a text function, and formats the numbers for them. The
 * step between neighbouring values decides the decimals, so texts get longer as the view gets
 * closer; a step of 0 asks for the usual form.
 */
#include "graphs/graph_axes.h"

#include "values/rounding.h"
#include "values/unit_texts.h"
#include "widgets/axis_renderer.h"

#include <cmath>

namespace {

YString FormatAxisFrequency(double logarithm, double step)
{
    if (step == 0)
        return FormatLogFrequency(logarithm);
    const double hertz = std::pow(10, logarithm);
    // The step is one of logarithms, so its width in hertz is taken towards the lower neighbour:
    // at 1000 Hz, 0.01 makes about 23 Hz.
    const double distance = hertz * (1 - std::pow(10, -step));
    return hertz < 10000 ? FormatAxisNumber(hertz, distance, 0) + " Hz"
                         : FormatAxisNumber(hertz / 1000, distance / 1000, 0) + " kHz";
}

YString FormatAxisDecibels(double gain, double step)
{
    const YString number = FormatAxisNumber(gain, step, 2);
    // The sign follows the rounded text: 0.001 with two decimals reads as 0 and gets no plus.
    return (number.ToDouble() > 0 ? "+" : "") + number + " dB";
}

} // namespace

YGraphAxis MakePercentAxis(double minimum, double maximum)
{
    constexpr int MostLabels = 50;
    constexpr double Furthest = 1e7; // more percents than anybody reads
    // The limit keeps both ends within a billion, so their difference still fits an int of 32
    // bits.
    const int first = ToInteger<int>(RoundHalfUp(std::clamp(minimum, -Furthest, Furthest) * 100));
    const int last = ToInteger<int>(RoundHalfUp(std::clamp(maximum, -Furthest, Furthest) * 100));
    int step = 20;
    // From 0 to 100 (10000%), the step doubles from 20 to 320, which leaves 31 labels.
    while ((last - first) / step > MostLabels)
        step *= 2;
    if (last <= first)
        return {nullptr, FormatAxisPercent};
    return {std::make_shared<YAxisRendererPercents>(first, last, step), FormatAxisPercent};
}

YGraphAxis MakeFrequencyAxis(double lowest, double highest)
{
    return {std::make_shared<YAxisRendererFrequencyLog>(lowest, highest), FormatAxisFrequency};
}

YGraphAxis MakeDecibelAxis(double lowest, double highest)
{
    return {std::make_shared<YAxisRendererVolumedBValues>(lowest, highest, 12, true), FormatAxisDecibels};
}

YString FormatAxisNumber(double number, double step, int usualDecimals)
{
    constexpr double Tolerance = 1e-6; // so that neighbours halfway between two texts go the same way
    // A step of 0.25 gives one decimal, 0.05 gives two.
    const int decimals =
        step > 0 ? static_cast<int>(std::clamp(std::ceil(-std::log10(step) - Tolerance), 0.0, 9.0)) : usualDecimals;
    const double unit = std::pow(10, decimals);
    const double rounded = std::floor(number * unit + 0.5 + Tolerance) / unit;
    return YString::FromDouble(rounded == 0 ? 0 : rounded, decimals);
}

YString FormatAxisPercent(double fraction, double step)
{
    return FormatAxisNumber(fraction * 100, step * 100, std::abs(fraction) < 0.01 ? 2 : 1) + "%";
}
