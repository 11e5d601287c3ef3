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

// Without its fraction. What doesn't fit becomes the nearest that does, what is no number becomes 0.
template<std::integral T, std::floating_point F>
T ToInteger(F value)
{
    // The highest number of 64 bits is rounded up here and no longer fits, hence the equality.
    if (value >= static_cast<F>(std::numeric_limits<T>::max()))
        return std::numeric_limits<T>::max();
    if (value <= static_cast<F>(std::numeric_limits<T>::min()))
        return std::numeric_limits<T>::min();
    return std::isnan(value) ? T(0) : static_cast<T>(value);
}
