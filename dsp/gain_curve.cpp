/*
 * Computes the gain that holds a level at a threshold, with a parabolic knee around it. Setup
 * moves the threshold to the scale of the mode and derives the knee from it once; GetGains then
 * picks the loop for the mode and the kind of knee, so that neither is tested per sample. Each
 * loop takes a level to that scale, finds the limited level and turns the two into a gain.
 */
#include "dsp/gain_curve.h"

#include "dsp/fast_math.h"
#include "dsp/vectorized.h"

#include <algorithm>
#include <cmath>

namespace {

// Silence has no logarithm, so the logarithmic scale ends at 1e-30, about -69.1.
double ToScale(int mode, double level)
{
    switch (mode) {
    case YGainCurve::Linear:
        return level;
    case YGainCurve::Squared:
        return std::sqrt(level);
    default:
        return std::log(std::max(level, 1e-30));
    }
}

double LogFromScale(int mode, double value)
{
    if (mode == YGainCurve::Logarithmic)
        return value;
    return std::log(std::max(value, 1e-30)) * (mode == YGainCurve::Squared ? 2 : 1);
}

template<int mode, bool isSymmetric>
[[gnu::always_inline]] inline void ComputeGains(const float* logLevels, float* gains, int count, YGainCurve::Knee knee,
                                                float outputGain)
{
    for (int i = 0; i < count; ++i) {
        const float log = logLevels[i];
        const float level =
            mode == YGainCurve::Logarithmic ? log : FastExp(mode == YGainCurve::Squared ? 0.5f * log : log);
        float into = level - knee.start;
        into = into > 0 ? into : 0;
        float missing; // to the straight line
        if constexpr (isSymmetric) {
            missing = knee.bend * into * into;
        } else {
            // The place on the parabola, 0 to 1: the root of skew · t² + 2 · rise · t = into. Rounding may push its
            // argument below 0 at the end of the knee.
            const float square = knee.rise * knee.rise + knee.skew * into;
            // This form of the root also holds for a small skew, as it doesn't divide by it. At
            // the end of the knee the root equals depth, so t is 1 and the limited level meets the
            // corner.
            const float t = into / (knee.rise + std::sqrt(square > 0 ? square : 0));
            missing = knee.depth * t * t;
        }
        // Without a knee start, end and corner coincide, and this alone limits the level.
        const float limited = level > knee.end ? knee.corner : level - missing;
        float gain;
        if constexpr (mode == YGainCurve::Logarithmic)
            gain = FastExp(limited - level);
        else
            gain = limited / level;
        // So far it is a ratio of roots.
        if constexpr (mode == YGainCurve::Squared)
            gain *= gain;
        gains[i] = gain * outputGain;
    }
}

template<int mode>
void Run(const float* logLevels, float* gains, int count, YGainCurve::Knee knee, float outputGain)
{
    if (knee.skew == 0)
        RunVectorized<ComputeGains<mode, true>>(logLevels, gains, count, knee, outputGain);
    else
        RunVectorized<ComputeGains<mode, false>>(logLevels, gains, count, knee, outputGain);
}

} // namespace

void YGainCurve::Setup(int mode, double threshold, double knee, bool symmetric, double outputGain)
{
    mode_ = mode;
    threshold_ = threshold;
    outputGain_ = outputGain;
    const double corner = ToScale(mode, threshold);
    const double toSilence = (corner - ToScale(mode, 0)) / 2;
    // A threshold of 1 or more leaves no room above it and so gets no knee. Linear with threshold
    // 0.25 and knee 1 reaches from 0.125 to 0.625, or to 0.375 if symmetric.
    const double toFullScale = (ToScale(mode, std::max(threshold, 1.0)) - corner) / 2;
    const bool hasKnee = knee >= 1e-5 && toFullScale > 0;
    const double left = hasKnee ? knee * (symmetric ? std::min(toSilence, toFullScale) : toSilence) : 0;
    const double right = hasKnee ? knee * (symmetric ? std::min(toSilence, toFullScale) : toFullScale) : 0;
    knee_.start = static_cast<float>(corner - left);
    knee_.end = static_cast<float>(corner + right);
    knee_.corner = static_cast<float>(corner);
    knee_.rise = left > 0 ? static_cast<float>(left) : 1;
    knee_.skew = static_cast<float>(right - left);
    knee_.depth = static_cast<float>(right);
    // Chosen so that at the end, 2 · left behind the start, exactly right is missing.
    knee_.bend = left > 0 ? static_cast<float>(right / (4 * left * left)) : 0;
    logKnee_ = static_cast<float>(LogFromScale(mode, corner - left));
}

// Runs a copy with a neutral output gain through GetGains, so that a single value agrees with the
// processed ones.
double YGainCurve::GetGain(double logLevel) const
{
    const float level = static_cast<float>(logLevel);
    float gain;
    YGainCurve curve = *this;
    curve.outputGain_ = 1;
    curve.GetGains(&level, &gain, 1);
    return gain;
}

void YGainCurve::GetGains(const float* logLevels, float* gains, int count) const
{
    const auto run = mode_ == Linear ? Run<Linear> : mode_ == Squared ? Run<Squared> : Run<Logarithmic>;
    run(logLevels, gains, count, knee_, static_cast<float>(outputGain_));
}
