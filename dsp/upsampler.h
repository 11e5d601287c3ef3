#pragma once

#include "dsp/iir.h"
#include "dsp/phase_filter.h"

#include <vector>

// Brings one channel to a multiple of the host's rate, and what the effect makes of it back.
class YUpsampler {
public:
    static constexpr int MaximumFactor = 16;

    // Room for blocks of up to this many host samples, so that nothing allocates while sound runs.
    void Reserve(int longestBlock);
    // Designs the filter and forgets the past. With factor 1 there is nothing to design.
    void Configure(double baseRate, int factor, bool highQuality);
    void Reset();

    int GetFactor() const { return factor_; }
    // Of the way up and down together, in samples of the higher rate.
    int GetLatency() const;

    // Makes the effect's input and clears its output, each count · factor samples.
    void Upsample(const float* in, int count);
    float* GetInput() { return input_.data(); }
    float* GetOutput() { return output_.data(); }
    // Uses up both.
    void Downsample(float* out, int count);

private:
    using States = YAudioFilters::IIRState[10];

    int GetFilterOrder() const;
    void FilterQuickly(States& states, float* samples, int count) const;

    double baseRate_ = 44100;
    int factor_ = 1;
    bool highQuality_ = true;
    int longestBlock_ = 0;
    std::vector<float> input_;
    std::vector<float> output_;
    YPhaseFilter exact_; // high quality
    YBiquadCascade<10> quick_;
    States up_;
    States down_;
};
