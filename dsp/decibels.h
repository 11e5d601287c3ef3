/*
 * Turns decibels into an amplitude factor: 20 gives 10.
 */
#pragma once

#include <cmath>

inline double DecibelsToGain(double decibels)
{
    return std::pow(10, 0.05 * decibels);
}
