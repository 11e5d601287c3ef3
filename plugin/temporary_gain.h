#pragma once

#include "dsp/delay.h"
#include "dsp/fading_value.h"

#include <vector>

// A gain in front of an effect that is taken back behind it, sample by sample, however late the effect is.
class YTemporaryGain {
public:
    void Prepare(int longestBlock, int longestLatency);

    // Answers the gain of every sample, or null when none changes anything.
    const float* Move(int count, YLine decibels);
    void TakeBack(float* const* samples, int channels, int count, int latency);

private:
    YAudioFilters::Delay<float> delay_;
    std::vector<float> gains_;
    int64_t samplesAtOne_ = 0; // since the gain last did anything
};
