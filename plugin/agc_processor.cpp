#include "plugin/agc_processor.h"

#include "dsp/vector_ops.h"

#include <algorithm>
#include <cmath>

void YAGCProcessor::Reset()
{
    isOn_ = false;
    gain_ = 1;
}

void YAGCProcessor::Start(double sampleRate, int longestBlock, double averagingTime)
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

    inputMean_.SetLength(sampleRate * averagingTime);
    outputMean_.SetLength(sampleRate * averagingTime);
    for (int i = 0; i < MaximumChannels; ++i) {
        inputMemories_[i] = {};
        outputMemories_[i] = {};
    }
    samplesToHold_ = static_cast<int64_t>(2 * sampleRate);
    isOn_ = true;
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
    channels = std::min(channels, MaximumChannels);
    for (int i = 0; i < channels; ++i)
        AddPower(inputMean_, inputMemories_[i], inputs[i], count, i, channels);
    inputPower_ = inputMean_.GetMean();
}

double YAGCProcessor::MeasureGain(const float* const* outputs, int count, int channels)
{
    for (int i = 0; i < channels; ++i)
        AddPower(outputMean_, outputMemories_[i], outputs[i], count, i, channels);
    const double outputPower = outputMean_.GetMean();
    const double gain = outputPower < 1e-10 ? 1 : std::clamp(std::sqrt(inputPower_ / outputPower), 0.01, 100.0);
    if (samplesToHold_ <= 0)
        return gain;
    samplesToHold_ -= count;
    return std::min(gain, 1.0);
}

void YAGCProcessor::ProcessOutput(float* const* outputs, int count, int channels, bool measures)
{
    channels = std::min(channels, MaximumChannels);
    const double last = gain_;
    const double gain = !isOn_ ? 1 : measures ? MeasureGain(outputs, count, channels) : last;
    const auto step = static_cast<float>((gain - last) / count);
    for (int i = 0; i < channels; ++i)
        ApplyGainRamp(outputs[i], outputs[i], count, static_cast<float>(last), step);
    gain_ = gain;
}
