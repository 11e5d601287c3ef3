/*
 * Fills the levels and phases of the generator's harmonics from one period of a loaded sample,
 * from seeded random numbers or from a blend of both. The reading step looks for a period, has its
 * spectrum taken and returns the share of the harmonics to make up, which is 1 when the sample
 * gives nothing. Synthesis, normalization and refinement then change the same arrays in that
 * order, with one random stream running through them. The cycle that sounds doesn't have the
 * result yet; a Compute has to follow.
 */
#include "core/format.h"
#include "dsp/delay.h"
#include "dsp/pitch_detector.h"
#include "dsp/signal_generator.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr int HarmonicCount = YSignalGenerator::HarmonicCount;
constexpr int LongestPeriod = YSignalGenerator::CycleLength;

// A linear congruential generator whose 64-bit state wraps around. The same seed gives the same
// draws, so an analysis can be repeated; a draw added, removed or moved changes what existing
// seeds produce.
class Random {
public:
    explicit Random(int64_t seed)
        : state_(static_cast<uint64_t>(seed) * 2882400018u * (static_cast<uint64_t>(seed) + 1))
    {
    }
    // From 0 to 1.
    double Draw()
    {
        state_ = state_ * 214013 + 2531011;
        return static_cast<double>(state_) / 18446744073709551616.0;
    }

private:
    uint64_t state_;
};

// The first place from `first` to before `last` where the signal rises to 0 or above, or -1.
int FindRise(const float* samples, int first, int last)
{
    // Starts at 1 at the earliest, because the sample before is read too. That one must be
    // negative: a rise out of exact 0 doesn't count.
    for (int i = std::max(first, 1); i < last; ++i) {
        if (samples[i - 1] < 0 && samples[i] >= 0)
            return i;
    }
    return -1;
}

// How well a harmonic fits the fundamental, from 0 to 1: by the interval between them, in semitones within an octave.
double GetConsonance(int harmonic)
{
    constexpr double intervals[] = {1, 0.1, 0.6, 0.3, 0.3, 0.5, 0.15, 0.8, 0.15, 0.4, 0.45, 0.2};
    const double semitones = 12 * std::log2(harmonic);
    const double nearest = std::round(semitones);
    // Harmonic 3 lies 19.02 semitones up, so entry 7 gives 0.8 and hardly anything is taken off.
    // Harmonic 7, at 33.69, is nearest to 34, entry 10: 0.45 less the square of 2 · 0.31 leaves
    // about 0.06. Harmonic 11, almost halfway between two semitones, ends at 0.
    return std::max(intervals[static_cast<int>(nearest) % 12] - std::pow(2 * (semitones - nearest), 2), 0.0);
}

// Positive harmonicity prefers what fits, negative what doesn't.
double GetHarmonicityGain(double consonance, double harmonicity)
{
    const double fit = harmonicity >= 0 ? consonance : 1 - consonance;
    const double strength = std::abs(harmonicity);
    // Both formulas give the fit itself at a strength of 0.5, so nothing jumps there. Below, the
    // gain approaches 1 whatever the fit; above, the exponent grows to 5 at full strength.
    if (strength >= 0.5)
        return std::pow(fit, (strength - 0.5) * 8 + 1);
    return 1 - 2 * strength + 2 * strength * fit;
}

// Makes up that share of the harmonics.
void Synthesize(YSignalGenerator::Analysis& analysis, double share, Random& random)
{
    double magnitudes[HarmonicCount];
    magnitudes[0] = analysis.fundamentalMinimum + random.Draw() * (1 - analysis.fundamentalMinimum);
    analysis.phases[0] *= static_cast<float>(1 - share);
    const double emptiness = std::pow(1 - analysis.fullness, 10);
    // With fullness 0 the level before the clamp is -1000 + 1201 · draw: draws below about 0.833
    // silence the harmonic, and those just above already reach 1. With fullness 1 the level is the
    // draw itself.
    const double lowest = -1000 * emptiness;
    const double highest = 200 * emptiness + 1;
    const double exponent = 10 * analysis.slope * analysis.slope;
    for (int j = 1; j < HarmonicCount; ++j) {
        analysis.phases[j] = static_cast<float>(share * random.Draw() + (1 - share) * analysis.phases[j]);
        const double draw = random.Draw();
        const double level = std::clamp((1 - draw) * lowest + draw * highest, 0.0, 1.0);
        const double place = static_cast<double>(j) / HarmonicCount;
        const double slope = std::pow(analysis.slope >= 0 ? place : 1 - place, exponent);
        magnitudes[j] = slope * level * GetHarmonicityGain(GetConsonance(j + 1), analysis.harmonicity);
    }
    for (int j = 0; j < HarmonicCount; ++j)
        analysis.magnitudes[j] = static_cast<float>(analysis.magnitudes[j] * (1 - share) + magnitudes[j] * share);
}

void Normalize(float* magnitudes)
{
    const float peak = *std::max_element(magnitudes, magnitudes + HarmonicCount);
    if (peak > 1e-10f)
        std::transform(magnitudes, magnitudes + HarmonicCount, magnitudes, [&](float x) { return x / peak; });
}

void Refine(YSignalGenerator::Analysis& analysis, Random& random)
{
    using Generator = YSignalGenerator;
    constexpr double off = 0.00001;
    float* magnitudes = analysis.magnitudes;
    const auto apply = [&](int first, auto&& change) {
        std::transform(magnitudes + first, magnitudes + HarmonicCount, magnitudes + first,
                       [&](double x) { return static_cast<float>(change(x)); });
    };
    if (const double amount = analysis.postProcess[Generator::Sharpen]; std::abs(amount) >= 1e-50)
        apply(0, [power = std::pow(4, amount)](double x) { return std::pow(x, power); });
    if (const double amount = analysis.postProcess[Generator::Noise]; amount > off)
        apply(1, [&](double x) { return std::clamp(x + amount * (2 * random.Draw() - 1), 0.0, 1.0); });
    // The ramp meets both neighbours: with an amount of 0.5, a level of 0.45 gives 0, 0.475 gives
    // 0.25 and 0.5 stays.
    if (const double amount = analysis.postProcess[Generator::Clean]; amount > off)
        apply(0, [&](double x) { return x >= amount ? x : std::max(10 * (x - 0.9 * amount), 0.0); });
    if (const double amount = analysis.postProcess[Generator::Compress]; amount > off)
        apply(0, [knee = 0.5 - 0.499 * amount](double x) {
            // Two straight lines that meet at the knee and end at 1: with an amount of 0.5 the
            // knee is 0.2505 and is lifted to 0.7495.
            return x < knee ? x * (1 - knee) / knee : 1 - knee + knee / (1 - knee) * (x - knee);
        });
    if (const double amount = analysis.postProcess[Generator::Harmonize]; amount > off) {
        // Every harmonic passes some of its level on to its octaves.
        for (int harmonic = HarmonicCount / 2; harmonic >= 1; --harmonic) {
            // Going from high to low, this level has received nothing from below yet, so the
            // additions don't cascade. With an amount of 0.5, a fundamental of 1 adds 0.5 to
            // harmonic 2, 0.25 to 4 and 0.125 to 8.
            double level = magnitudes[harmonic - 1];
            for (int octave = 2 * harmonic; octave <= HarmonicCount && level >= off; octave *= 2) {
                level *= amount;
                magnitudes[octave - 1] += static_cast<float>(level);
            }
        }
    }
    apply(0, [](double x) { return std::clamp(x, 0.0, 1.0); });
}

} // namespace

void YSignalGenerator::AnalyzeSample()
{
    const YLockGuard guard(lock);
    // Takes the lock again further in, as does the Compute it leads to, so the lock has to let the
    // same thread nest it.
    const double share = ReadHarmonicsFromSample();
    Random random(analysis.seed);
    if (std::abs(share) >= 1e-50)
        Synthesize(analysis, share, random);
    Normalize(analysis.magnitudes);
    Refine(analysis, random);
}

double YSignalGenerator::ReadHarmonicsFromSample()
{
    const YAudioSampleData& sample = analysis.sample;
    const int sampleLength = sample.GetLength();
    if (sampleLength < LongestPeriod) {
        analysis.message = Translate("Sample not loaded or too short.");
        return 1;
    }
    const double rate = sample.GetSampleRate();
    // Where the sample is long enough, two longest periods remain after the start: one to find the
    // first rise in, one for the period behind it. At least LongestPeriod samples remain in any
    // case.
    const int latest = std::max(sampleLength - 2 * LongestPeriod, 0);
    const int start = static_cast<int>(std::clamp(analysis.samplePosition * sampleLength, 0.0, double(latest)));
    const float* samples = sample.GetChannel(0) + start;
    const int available = sampleLength - start;

    YPitchDetectorFFT detector;
    detector.lowestPitch = 20;
    detector.SetSampleRate(rate);
    detector.Write(samples, static_cast<int>(std::clamp(rate, double(LongestPeriod), double(available))));
    const double pitch = detector.GetPitch();

    int periodStart = -1;
    int periodEnd = -1;
    if (pitch > 10) {
        const int period = static_cast<int>(std::min(rate / pitch, double(LongestPeriod)));
        // At a rate of 44100 and a pitch of 441 the period is 100 samples. The search for its end
        // begins 98 samples after the first rise, so that an estimate slightly too long still
        // meets the right one, and stops at LongestPeriod, which keeps the copy below within the
        // cycle.
        periodStart = FindRise(samples, 0, std::min(LongestPeriod, available));
        if (periodStart >= 0)
            periodEnd = FindRise(samples, periodStart + std::max(period - 2, 2),
                                 std::min(periodStart + LongestPeriod, available - 1) + 1);
    }
    if (periodEnd < 0) {
        analysis.message = Translate("Unable to detect sample pitch.");
        return 1;
    }

    const int periodLength = periodEnd - periodStart;
    analysis.period.SetFormat(1, rate, CycleLength, false);
    float* cycle = analysis.period.GetChannel(0);
    std::copy_n(samples + periodStart, periodLength, cycle);
    StretchLinear(cycle, periodLength, CycleLength);
    SetHarmonicsFromWaveform(cycle);
    analysis.message =
        Format(Translate("Sample analyzed successfuly.\nDetected pitch {0}Hz, length of a period {1} samples"), pitch,
               periodLength);
    return 1 - analysis.sampleRatio;
}
