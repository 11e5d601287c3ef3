#include "plugin/agc_processor.h"

#include "dsp/vector_ops.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace {

constexpr double Silence = 1e-10;
constexpr double HoldTime = 2;     // seconds after switching it on
constexpr double WaitTime = 0.015; // half a wave of a low tone; less of it may have any level
constexpr double KnownTime = 0.01; // of sound for which the gain so far counts when it is measured anew
// Of the gain, in natural logarithms a second: 40 dB, and 1000 dB down at the beginning.
constexpr double Speed = 4.6;
constexpr double FirstSpeed = 115;

} // namespace

void YAGCProcessor::Start(double sampleRate, int longestBlock, double averagingTime, int settingsLatency)
{
    using namespace YAudioFilters;
    power_.resize(static_cast<size_t>(longestBlock));
    work_.resize(static_cast<size_t>(longestBlock));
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

    sampleRate_ = sampleRate;
    settingsLatency_ = settingsLatency;
    delay_.Reserve(settingsLatency);
    samplesToFill_ = static_cast<int>(sampleRate * averagingTime);
    if (!isOn_) {
        samplesToWait_ = static_cast<int>(sampleRate * WaitTime);
        samplesToHold_ = static_cast<int>(sampleRate * HoldTime);
        std::fill_n(inputMemories_, MaximumChannels, Memory());
        std::fill_n(outputMemories_, MaximumChannels, Memory());
        inputPower_ = 0;
    }
    // Otherwise the end of a note, which comes out longer than it went in, would turn the next one down.
    const double known = inputPower_ * sampleRate * KnownTime;
    inputMean_.SetLength(sampleRate * averagingTime, known);
    outputMean_.SetLength(sampleRate * averagingTime, known / (gain_ * gain_));
    measuredGain_ = 1;
    isOn_ = true;
}

void YAGCProcessor::Stop()
{
    if (std::exchange(isOn_, false))
        GlideBack();
}

void YAGCProcessor::GlideBack()
{
    if (std::exchange(glidesBack_, true))
        return;
    measuredGain_ = 1;
    lastGain_ = static_cast<float>(std::exchange(gain_, 1));
    way_ = {};
    way_.MoveTo(0, 1, sampleRate_); // the next block goes on from there
    delay_.Reset();
}

void YAGCProcessor::BeginSound()
{
    glidesBack_ = false;
    samplesToWait_ = 0;
}

void YAGCProcessor::AddPower(YSampleAverager& mean, Memory& memory, const float* samples, int count, int channel,
                             int channels)
{
    YAudioFilters::RunFilters(weighting_, memory.sections, 2, samples, work_.data(), count);
    // What isn't finite would stay in the filters.
    if (count > 0 && !std::isfinite(work_[static_cast<size_t>(count) - 1]))
        memory = {};
    const auto writeOrAdd = channel == 0 ? MultiplyVectorsScaled : MultiplyAddVectorsScaled;
    writeOrAdd(power_.data(), work_.data(), work_.data(), count, 1.0f / static_cast<float>(channels));
    if (channel == channels - 1)
        mean.Add(power_.data(), count);
}

void YAGCProcessor::MeasureInput(const float* const* inputs, int count, int channels)
{
    if (glidesBack_)
        return;
    channels = std::min(channels, MaximumChannels);
    for (int i = 0; i < channels; ++i)
        AddPower(inputMean_, inputMemories_[i], inputs[i], count, i, channels);
    inputPower_ = inputMean_.GetMean();
}

// What is low comes out of the effect a little later than it went in. So both means don't fit together when something
// loud begins, or falls out of them: the gain that they give then would be heard as a blow or a hole.
double YAGCProcessor::MeasureGain(const float* const* outputs, int count, int channels)
{
    for (int i = 0; i < channels; ++i)
        AddPower(outputMean_, outputMemories_[i], outputs[i], count, i, channels);
    const double outputPower = outputMean_.GetMean();
    if (std::min(inputPower_, outputPower) < Silence)
        return gain_;
    samplesToWait_ = std::max(samplesToWait_ - count, 0);
    if (samplesToWait_ > 0)
        return gain_;
    const double gain = std::clamp(std::sqrt(inputPower_ / outputPower), 0.01, samplesToHold_ > 0 ? 1.0 : 100.0);
    const double seconds = count / sampleRate_;
    measuredGain_ = std::clamp(gain, gain_ * std::exp(-seconds * (samplesToFill_ > 0 ? FirstSpeed : Speed)),
                               gain_ * std::exp(seconds * Speed));
    samplesToFill_ = std::max(samplesToFill_ - count, 0);
    samplesToHold_ = std::max(samplesToHold_ - count, 0);
    return measuredGain_;
}

void YAGCProcessor::ProcessOutput(float* const* outputs, int count, int channels, bool measures)
{
    channels = std::min(channels, MaximumChannels);
    if (glidesBack_)
        return ApplyGlide(outputs, count, channels);
    const double last = gain_;
    if (measures)
        gain_ = MeasureGain(outputs, count, channels);
    const auto step = static_cast<float>((gain_ - last) / count);
    // What was raised may get loud at once. Peaks are rarely more than four times the mean.
    const auto limit = static_cast<float>(std::max(4 * std::sqrt(inputPower_), 1.0));
    for (int i = 0; i < channels; ++i) {
        ApplyGainRamp(outputs[i], outputs[i], count, static_cast<float>(last), step);
        if (last > 1)
            ClampVector(outputs[i], count, -limit, limit);
    }
}

void YAGCProcessor::ApplyGlide(float* const* outputs, int count, int channels)
{
    const YLine way = way_.MoveTo(1, count, sampleRate_);
    float* const gains = work_.data();
    for (int i = 0; i < count; ++i)
        gains[i] = static_cast<float>(way.At(i));
    delay_.Process(gains, gains, count, settingsLatency_);
    // What is divided by a straight line makes up for a setting that moves along it.
    for (int i = 0; i < count; ++i)
        gains[i] = gains[i] == 1 ? 1 : lastGain_ / (1 + (lastGain_ - 1) * gains[i]);
    for (int channel = 0; channel < channels; ++channel)
        MultiplyVectors(outputs[channel], outputs[channel], gains, count);
    glidesBack_ = gains[count - 1] != 1;
}
