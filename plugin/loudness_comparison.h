#pragma once

#include "dsp/delay.h"
#include "dsp/iir.h"

#include <array>
#include <vector>

// Answers how loud the output of an effect is beside its input: both after the ear's weighting, as a mean over a while.
class YLoudnessComparison {
public:
    static constexpr int MaximumChannels = 8;

    // Begins new means, for blocks of up to that many samples. With the gain that made up for the difference so far,
    // the last moment still counts; without one all is forgotten.
    void Start(double sampleRate, int longestBlock, double averagingTime, double knownGain = 0);
    // The next sound begins with its first sample, not in the middle of a wave.
    void BeginSound() { samplesToWait_ = 0; }

    // The input has to be as late as the output.
    void AddInput(const float* const* inputs, int count, int channels);
    // For effects without an input.
    void SetReferenceInput() { inputPower_ = 0.05; }
    double GetInputLevel() const;
    // Answers the gain that makes the output as loud as the input; 0 while nobody can tell, as in silence.
    double AddOutput(const float* const* outputs, int count, int channels);
    // Whether less sound lies behind the means than will later.
    bool IsFilling() const { return samplesToFill_ > 0; }

private:
    using Memory = std::array<YAudioFilters::IIRState, 2>;
    struct Side {
        YSampleAverager mean;
        std::array<Memory, MaximumChannels> memories;
    };

    // Answers the mean.
    double AddPower(Side& side, const float* const* samples, int count, int channels);

    YAudioFilters::Filter<double> weighting_[2];
    Side input_;
    Side output_;
    std::vector<float> power_;
    std::vector<float> weighted_;
    double inputPower_ = 0;
    int samplesToWait_ = 0; // until the means tell something, and until they are full; silence doesn't count
    int samplesToFill_ = 0;
};
