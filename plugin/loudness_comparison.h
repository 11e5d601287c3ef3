#pragma once

#include "dsp/delay.h"
#include "dsp/iir.h"

#include <array>

// Answers how loud the output of an effect is beside its input: both after the ear's weighting, as a mean over a while.
class YLoudnessComparison {
public:
    static constexpr int MaximumChannels = 8;
    static constexpr int LongestStep = 256; // samples

    // Begins new means. With the gain that made up for the difference so far, the last moment still counts; without one
    // all is forgotten.
    void Start(double sampleRate, double averagingTime, double knownGain = 0);
    // The next sound begins with its first sample, not in the middle of a wave.
    void BeginSound() { samplesToWait_ = 0; }

    // Answers the gain that makes the outputs as loud as the inputs, for up to LongestStep more samples; 0 while nobody
    // can tell, as in silence. The inputs have to be as late as the outputs; null for effects without any.
    double Compare(const float* const* inputs, const float* const* outputs, int count, int channels);
    double GetInputLevel() const;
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
    double inputPower_ = 0;
    int samplesToWait_ = 0; // until the means tell something, and until they are full; silence doesn't count
    int samplesToFill_ = 0;
};
