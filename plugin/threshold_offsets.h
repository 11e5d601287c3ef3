#pragma once

#include "plugin/band_processing.h"

#include <array>

// Where the bands meet, as logarithms of frequencies: from 20 Hz to 20 kHz, from low to high.
using YBandLimits = std::array<double, YBandProcessing::MaximumBands - 1>;
constexpr double LowestBandLimit = 1.3010299956639813;
constexpr double HighestBandLimit = 4.301029995663981;

// The decibels by which the threshold of each band moves: lower the more bands add up, and along the tilt from the
// lowest frequency to the highest.
std::array<double, YBandProcessing::MaximumBands> GetThresholdOffsets(int bands, const YBandLimits& limits,
                                                                      double tilt);
