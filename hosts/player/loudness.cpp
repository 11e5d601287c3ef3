/*
 * Measures the integrated loudness and the sample peak of a whole sound. For the loudness, each
 * channel runs through two filters in a row, its power is added up in steps of 100 ms, and
 * overlapping blocks of four steps are averaged behind two gates. The powers are kept, so the
 * second gate needs no second pass over the samples.
 */
#include "hosts/player/loudness.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <vector>

namespace {

// A second-order recursive filter whose state is two delayed sums. The coefficients come already
// divided by a0, and both sums begin at zero, so each channel needs filters of its own.
struct Filter {
    double b0, b1, b2, a1, a2;
    double first = 0;
    double second = 0;

    double operator()(double in)
    {
        const double out = b0 * in + first;
        first = b1 * in - a1 * out + second;
        second = b2 * in - a2 * out;
        return out;
    }
};

Filter DesignShelf(double sampleRate)
{
    // The tangent bends the corner frequency to where the bilinear transform puts it, so the curve
    // fits other sample rates too.
    const double k = std::tan(3.141592653589793 * 1681.974450955533 / sampleRate);
    const double q = 0.7071752369554196;
    const double v = std::pow(10, 3.999843853973347 / 20);
    const double w = std::pow(v, 0.4996667741545416);
    const double a0 = 1 + k / q + k * k;
    return {(v + w * k / q + k * k) / a0, 2 * (k * k - v) / a0, (v - w * k / q + k * k) / a0, 2 * (k * k - 1) / a0,
            (1 - k / q + k * k) / a0};
}

Filter DesignHighPass(double sampleRate)
{
    const double k = std::tan(3.141592653589793 * 38.13547087602444 / sampleRate);
    const double q = 0.5003270373238773;
    const double a0 = 1 + k / q + k * k;
    return {1, -2, 1, 2 * (k * k - 1) / a0, (1 - k / q + k * k) / a0};
}

double ToLoudness(double power)
{
    // Power 0 gives minus infinity, which no gate lets through.
    return -0.691 + 10 * std::log10(power);
}

// Of the blocks above the level; 0 when there are none.
double GetMeanPower(const std::vector<double>& powers, double level)
{
    double sum = 0;
    int count = 0;
    for (const double power : powers) {
        if (ToLoudness(power) <= level)
            continue;
        sum += power;
        ++count;
    }
    return count == 0 ? 0 : sum / count;
}

} // namespace

double MeasureLoudness(const float* const* channels, int channelCount, int length, double sampleRate)
{
    // Rounded down: 11025 Hz gives 1102 samples. A rate below 10 Hz would give 0 and a division by
    // zero. Samples behind the last full step aren't counted.
    const int step = static_cast<int>(sampleRate / 10);
    std::vector<double> steps(static_cast<size_t>(length / step)); // of 100 ms, all channels added
    for (int channel = 0; channel < channelCount; ++channel) {
        Filter shelf = DesignShelf(sampleRate);
        Filter highPass = DesignHighPass(sampleRate);
        const float* sample = channels[channel];
        for (double& power : steps) {
            for (int i = 0; i < step; ++i) {
                const double weighted = highPass(shelf(static_cast<double>(*sample++)));
                power += weighted * weighted / step;
            }
        }
    }
    std::vector<double> blocks; // of 400 ms, one every 100 ms
    // Fewer than four steps make no block, and the result is minus infinity.
    for (size_t i = 3; i < steps.size(); ++i)
        blocks.push_back((steps[i - 3] + steps[i - 2] + steps[i - 1] + steps[i]) / 4);
    const double loud = GetMeanPower(blocks, -70);
    // Blocks that pass the gate have a power above zero, so 0 can only mean that none did.
    if (loud == 0)
        return -std::numeric_limits<double>::infinity();
    // The second gate lies 10 below the mean of the first, but not under -70: a mean of -20 puts
    // it at -30.
    return ToLoudness(GetMeanPower(blocks, std::max(ToLoudness(loud) - 10, -70.0)));
}

double MeasurePeak(const float* const* channels, int channelCount, int length)
{
    float peak = 0;
    for (int channel = 0; channel < channelCount; ++channel) {
        for (int i = 0; i < length; ++i)
            peak = std::max(peak, std::abs(channels[channel][i]));
    }
    // A peak of 1 gives 0 dB, 0.5 about -6 dB, and silence minus infinity.
    return 20 * std::log10(static_cast<double>(peak));
}
