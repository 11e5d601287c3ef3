#include "plugin/temporary_gain.h"

#include "dsp/decibels.h"

void YTemporaryGain::Prepare(int longestBlock, int longestLatency)
{
    gains_.assign(static_cast<size_t>(longestBlock), 1.0f);
    delay_.Reserve(longestLatency);
    delay_.Reset();
    samplesAtOne_ = 0;
}

const float* YTemporaryGain::Move(int count, YLine decibels)
{
    samplesAtOne_ = decibels.IsOff() ? samplesAtOne_ + count : 0;
    if (samplesAtOne_ > 0)
        return nullptr;
    // In equal ratios, so that both ways cancel out in between, too.
    const double ratio = DecibelsToGain(decibels.step);
    double current = DecibelsToGain(decibels.start);
    for (int i = 0; i < count; ++i) {
        gains_[static_cast<size_t>(i)] = static_cast<float>(current);
        current *= ratio;
    }
    return gains_.data();
}

void YTemporaryGain::TakeBack(float* const* samples, int channels, int count, int latency)
{
    // Only what differs from 1 is delayed: so neither a delay that starts with silence nor one that fades to another
    // length changes anything by itself. It runs on without a gain: the next one has to follow the effect's delays,
    // which may be moving.
    for (int i = 0; i < count; ++i)
        gains_[static_cast<size_t>(i)] = samplesAtOne_ > 0 ? 0 : gains_[static_cast<size_t>(i)] - 1;
    delay_.Process(gains_.data(), gains_.data(), count, latency);
    if (samplesAtOne_ > latency + count)
        return;
    for (int channel = 0; channel < channels; ++channel) {
        for (int i = 0; i < count; ++i)
            samples[channel][i] /= 1 + gains_[static_cast<size_t>(i)];
    }
}
