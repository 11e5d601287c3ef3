#pragma once

#include <cmath>
#include <concepts>
#include <limits>

// Halves go up, also below 0.
inline double RoundHalfUp(double value)
{
    const double whole = std::floor(value);
    return value - whole >= 0.5 ? whole + 1 : whole;
}

// What doesn't fit becomes the nearest that does; what is no number becomes 0.
template<std::integral T>
T ToInteger(double value)
{
    // Limits of 64 bits round to a power of two, so the upper one is out of range itself.
    if (std::isnan(value))
        return 0;
    if (value >= static_cast<double>(std::numeric_limits<T>::max()))
        return std::numeric_limits<T>::max();
    if (value <= static_cast<double>(std::numeric_limits<T>::min()))
        return std::numeric_limits<T>::min();
    return static_cast<T>(value);
}
