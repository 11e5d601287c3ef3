#pragma once

#include "dsp/delay.h"
#include "dsp/iir.h"
#include "values/value_ref.h"

#include <vector>

// Makes the output as loud as the input was: compares both after the ear's weighting and moves the gain over each
// block.
class YAGCProcessor {
public:
    static constexpr int MaximumChannels = 8;

    // For blocks of up to that many samples. The latency is what lies between input and output.
    void Reserve(int longestBlock, int longestLatency);
    void Init(double sampleRate, int channels, double averagingTime);

    void MeasureInput(const float* const* inputs, int count, int channels, int latency);
    // For plug-ins without an input.
    void SetReferenceInput() { inputPower_ = 0.05; }
    void ProcessOutput(float* const* outputs, int count, int channels);

    // At the end of the last block; 0 before the first.
    double GetGain() const { return gain_; }

private:
    struct Memory {
        YAudioFilters::IIRState sections[2];
    };

    void AddPower(YSampleAverager& mean, Memory& memory, const float* samples, int count, int channel, int channels);

    YAudioFilters::Filter<double> weighting_[2];
    YSampleAverager inputMean_;
    YSampleAverager outputMean_;
    Memory inputMemories_[MaximumChannels];
    Memory outputMemories_[MaximumChannels];
    YAudioFilters::Delay<float> delays_[MaximumChannels];
    std::vector<float> power_;
    std::vector<float> work_;
    double inputPower_ = 0;
    int64_t samplesToHold_ = 0; // while above 0 the gain only turns down
    YShared<double> gain_ = 0;
};
