#pragma once

#include "dsp/delay.h"
#include "dsp/fading_value.h"
#include "dsp/iir.h"
#include "values/value_ref.h"

#include <vector>

// Makes the output as loud as the input was: compares both after the ear's weighting and moves the gain over each
// block, fast at the beginning, steadily afterwards.
class YAGCProcessor {
public:
    static constexpr int MaximumChannels = 8;

    // Measures anew, for blocks of up to that many samples. The gain goes on from where it is. Settings are heard so
    // many samples after they move.
    void Start(double sampleRate, int longestBlock, double averagingTime, int settingsLatency = 0);
    // When the gain goes into the settings: back to 1 as they move there.
    void GlideBack();
    // The same for good.
    void Stop();
    // Where the sound begins anew: what glides back is there at once, and the first beat isn't kept waiting.
    void BeginSound();
    bool IsActive() const { return isOn_ || glidesBack_; }

    // The input has to be as late as the output.
    void MeasureInput(const float* const* inputs, int count, int channels);
    // For plug-ins without an input.
    void SetReferenceInput() { inputPower_ = 0.05; }
    // Without measuring, and in silence, the gain stays as it is.
    void ProcessOutput(float* const* outputs, int count, int channels, bool measures = true);

    // At the end of the last block that wasn't silent; 1 before it.
    double GetGain() const { return measuredGain_; }

private:
    struct Memory {
        YAudioFilters::IIRState sections[2];
    };

    double MeasureGain(const float* const* outputs, int count, int channels);
    void ApplyGlide(float* const* outputs, int count, int channels);
    void AddPower(YSampleAverager& mean, Memory& memory, const float* samples, int count, int channel, int channels);

    YAudioFilters::Filter<double> weighting_[2];
    YSampleAverager inputMean_;
    YSampleAverager outputMean_;
    Memory inputMemories_[MaximumChannels];
    Memory outputMemories_[MaximumChannels];
    std::vector<float> power_;
    std::vector<float> work_;
    double inputPower_ = 0;
    double sampleRate_ = 44100;
    int samplesToWait_ = 0; // after switching it on, until the means tell something; silence doesn't count
    int samplesToFill_ = 0; // until they are full
    int samplesToHold_ = 0; // until the gain may rise above 1
    YShared<double> measuredGain_ = 1;
    double gain_ = 1;    // that is heard, or will be after a glide
    float lastGain_ = 1; // from which it glides back
    YGlide way_;         // 0 to 1, before the delay
    YAudioFilters::Delay<float> delay_;
    int settingsLatency_ = 0;
    bool isOn_ = false;
    bool glidesBack_ = false; // what is measured counts again afterwards
};
