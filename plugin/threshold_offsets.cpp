/*
 * Computes how far each band's threshold moves, from the number of bands, the middle of each band
 * and the tilt.
 */
#include "plugin/threshold_offsets.h"

#include <algorithm>

namespace {

// For no band, one band, two and so on.
constexpr double OffsetsByCount[] = {0, 0, -3, -5, -6, -6.7};
static_assert(std::size(OffsetsByCount) == YBandProcessing::MaximumBands + 1);

} // namespace

std::array<double, YBandProcessing::MaximumBands> GetThresholdOffsets(int bands, const YBandLimits& limits, double tilt)
{
    std::array<double, YBandProcessing::MaximumBands> offsets = {};
    // A negative tilt is taken off here, so the tilt's share runs from -tilt down to 0 and is not
    // below 0.
    const double base = OffsetsByCount[bands] - std::min(tilt, 0.0);
    double low = LowestBandLimit;
    for (int i = 0; i < bands; ++i) {
        const double high = i + 1 < bands ? limits[i] : HighestBandLimit;
        // The band's middle as a share of the three decades: two bands that meet at 2.301 get
        // about 0.17 and 0.67.
        const double place = ((low + high) / 2 - LowestBandLimit) / 3;
        low = high;
        offsets[i] = base + tilt * place;
    }
    return offsets;
}
