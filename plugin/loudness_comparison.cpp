#include "plugin/loudness_comparison.h"

#include "dsp/vector_ops.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr float SilentSample = 3e-4f;   // -70 dBFS: noise in a pause isn't changed as music is
constexpr double Silence = 1e-10;       // as a power
constexpr double ReferencePower = 0.05; // for effects without an input
constexpr float Loudest = 4;            // +12 dBFS; what is above it is broken, and would fill the mean by itself
constexpr double WaitTime = 0.015;      // seconds: half a wave of a low tone; less of it may have any level
constexpr double KnownTime = 0.01;      // of the sound before, which still counts

} // namespace

void YLoudnessComparison::Start(double sampleRate, double averagingTime, double knownGain)
{
    using namespace YAudioFilters;
    // The two stages of the loudness measurement of ITU-R BS.1770, given by their angular frequencies.
    const double shelf = 9434.20273873015 / sampleRate;
    weighting_[0] = {};
    weighting_[0].type = HighShelf;
    weighting_[0].cosine = std::cos(shelf);
    weighting_[0].alpha = std::sin(shelf) / 1.4144;
    weighting_[0].Design(std::pow(10, 0.1));
    const double highPass = 239.07520093818323 / sampleRate;
    weighting_[1] = {};
    weighting_[1].type = HighPass;
    weighting_[1].cosine = std::cos(highPass);
    weighting_[1].alpha = std::sin(highPass);
    weighting_[1].Design(1);
    const double level = std::pow(10, 0.00216);
    weighting_[1].b0 *= level;
    weighting_[1].b1 *= level;
    weighting_[1].b2 *= level;

    if (knownGain == 0) {
        input_.memories = output_.memories = {};
        inputPower_ = 0;
        samplesToWait_ = static_cast<int>(sampleRate * WaitTime);
    }
    samplesToFill_ = static_cast<int>(sampleRate * averagingTime);
    // Without what is known the end of a note, which comes out longer than it went in, would turn the next one down.
    const double known = inputPower_ * sampleRate * KnownTime;
    input_.mean.SetLength(sampleRate * averagingTime, known);
    output_.mean.SetLength(sampleRate * averagingTime, known > 0 ? known / (knownGain * knownGain) : 0);
}

double YLoudnessComparison::AddPower(Side& side, const float* const* samples, int count, int channels)
{
    float power[LongestStep] = {};
    float weighted[LongestStep];
    for (int i = 0; i < channels; ++i) {
        Memory& memory = side.memories[i];
        std::copy_n(samples[i], count, weighted);
        ClampVector(weighted, count, -Loudest, Loudest);
        YAudioFilters::RunFilters(weighting_, memory.data(), 2, weighted, weighted, count);
        // What isn't finite would stay in the filters.
        if (!std::isfinite(weighted[count - 1]))
            memory = {};
        MultiplyAddVectorsScaled(power, weighted, weighted, count, 1.0f / static_cast<float>(channels));
    }
    side.mean.Add(power, count);
    return side.mean.GetMean();
}

double YLoudnessComparison::GetInputLevel() const
{
    return std::sqrt(inputPower_);
}

double YLoudnessComparison::Compare(const float* const* inputs, const float* const* outputs, int count, int channels)
{
    // Pauses don't count: the means would hold only the end of the last sound, and then the very beginning of the next.
    const auto isSilent = [count](const float* samples) { return MaxAbsValue(samples, count) < SilentSample; };
    if (inputs && std::all_of(inputs, inputs + channels, isSilent))
        return 0;
    inputPower_ = inputs ? AddPower(input_, inputs, count, channels) : ReferencePower;
    const double outputPower = AddPower(output_, outputs, count, channels);
    if (std::min(inputPower_, outputPower) < Silence)
        return 0;
    samplesToWait_ = std::max(samplesToWait_ - count, 0);
    if (samplesToWait_ > 0)
        return 0;
    samplesToFill_ = std::max(samplesToFill_ - count, 0);
    return std::sqrt(inputPower_ / outputPower);
}
