#include "plugin/agc_processor.h"

#include "dsp/vector_ops.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace {

// Of the gain, in natural logarithms a second: 200 dB up, so that the first beat of a louder part isn't lost, 40 dB
// down, and 1000 dB down at the beginning.
constexpr double UpSpeed = 23;
constexpr double DownSpeed = 4.6;
constexpr double FirstDownSpeed = 115;

} // namespace

void YAGCProcessor::Start(double sampleRate, int longestBlock, double averagingTime, double holdTime,
                          int settingsLatency)
{
    loudness_.Start(sampleRate, averagingTime, isOn_ ? GetGain() : 0);
    sampleRate_ = sampleRate;
    settingsLatency_ = settingsLatency;
    delay_.Reserve(settingsLatency);
    glide_.resize(static_cast<size_t>(longestBlock));
    holdTime_ = holdTime;
    if (!std::exchange(isOn_, true))
        playedTime_ = 0;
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
    lastGain_ = static_cast<float>(gain_);
    gain_ = 1;
    way_ = {};
    way_.MoveTo(0, 1, sampleRate_); // the next block goes on from there
    delay_.Reset();
}

void YAGCProcessor::BeginSound()
{
    glidesBack_ = false;
    loudness_.BeginSound();
}

void YAGCProcessor::Forget()
{
    isOn_ = glidesBack_ = false;
    gain_ = 1;
}

void YAGCProcessor::Process(const float* const* inputs, float* const* outputs, int count, int channels, bool measures)
{
    channels = std::min(channels, YLoudnessComparison::MaximumChannels);
    if (glidesBack_)
        return ApplyGlide(outputs, count, channels);
    // In steps, also in long blocks: what is measured where a sound has just begun must not move the gain for long.
    constexpr int LongestStep = YLoudnessComparison::LongestStep;
    for (int done = 0; done < count; done += LongestStep) {
        const int step = std::min(count - done, LongestStep);
        const float* stepInputs[YLoudnessComparison::MaximumChannels];
        float* stepOutputs[YLoudnessComparison::MaximumChannels];
        for (int i = 0; i < channels; ++i) {
            stepInputs[i] = inputs ? inputs[i] + done : nullptr;
            stepOutputs[i] = outputs[i] + done;
        }
        const double last = gain_;
        if (measures)
            FollowLoudness(inputs ? stepInputs : nullptr, stepOutputs, step, channels);
        ApplyGain(stepOutputs, step, channels, last);
    }
}

// What is low comes out of the effect a little later than it went in. So both means don't fit together when something
// loud begins, or falls out of them: the gain that they give then would be heard as a blow or a hole.
void YAGCProcessor::FollowLoudness(const float* const* inputs, const float* const* outputs, int count, int channels)
{
    const double downSpeed = loudness_.IsFilling() ? FirstDownSpeed : DownSpeed;
    const double wanted = loudness_.Compare(inputs, outputs, count, channels);
    const double seconds = count / sampleRate_;
    if (wanted != 0 || playedTime_ > 0)
        playedTime_ += seconds;
    if (wanted == 0)
        return;
    const double highest = playedTime_ > holdTime_ ? 100 : 1;
    gain_ = std::clamp(std::clamp(wanted, 0.01, highest), gain_ * std::exp(-seconds * downSpeed),
                       gain_ * std::exp(seconds * UpSpeed));
}

void YAGCProcessor::ApplyGain(float* const* outputs, int count, int channels, double last)
{
    const auto step = static_cast<float>((gain_ - last) / count);
    // What was raised may get loud at once. Peaks are rarely more than four times the mean.
    const auto limit = static_cast<float>(std::max(4 * loudness_.GetInputLevel(), 1.0));
    for (int i = 0; i < channels; ++i) {
        ApplyGainRamp(outputs[i], outputs[i], count, static_cast<float>(last), step);
        if (last > 1)
            ClampVector(outputs[i], count, -limit, limit);
    }
}

void YAGCProcessor::ApplyGlide(float* const* outputs, int count, int channels)
{
    const YLine way = way_.MoveTo(1, count, sampleRate_);
    float* const gains = glide_.data();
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
