#pragma once

#include <cmath>

// How a graph shows the values of a sound.
using YValueScale = double (*)(double);

inline double ValueLinear(double value)
{
    return value;
}

inline double ValueAbs(double value)
{
    return std::abs(value);
}

inline double ValueSquare(double value)
{
    return value * value;
}

// The last 90 decibels below 1, from 0 to 1.
inline double ValueDecibel90(double value)
{
    value = std::abs(value);
    return value < 3.16227766e-05 ? 0 : 20 * std::log10(value) / 90 + 1;
}

inline double ValueDecibel120(double value)
{
    value = std::abs(value);
    return value < 1e-6 ? 0 : 20 * std::log10(value) / 120 + 1;
}
