#pragma once

#include "dsp/delay.h"
#include "dsp/fading_value.h"
#include "plugin/loudness_comparison.h"
#include "values/value_ref.h"

#include <vector>

// Makes the output as loud as the input was: moves the gain over each block, fast at the beginning, steadily
// afterwards.
class YAGCProcessor {
public:
    // Compares anew, for blocks of up to that many samples. The gain goes on from where it is. It doesn't rise above 1
    // in the hold time, which begins with the first sound: a low note comes out later than it went in, and would start
    // too loud. Settings are heard so many samples after they move.
    void Start(double sampleRate, int longestBlock, double averagingTime, double holdTime, int settingsLatency = 0);
    // When the gain goes into the settings: back to 1 as they move there.
    void GlideBack();
    // The same for good.
    void Stop();
    // Where the sound begins anew: what glides back is there at once, and the first beat isn't kept waiting.
    void BeginSound();
    // Back to the beginning at once; Start has to follow.
    void Forget();
    bool IsActive() const { return isOn_ || glidesBack_; }

    // The inputs have to be as late as the outputs; null for plug-ins without any. Without measuring, and in silence,
    // the gain stays as it is.
    void Process(const float* const* inputs, float* const* outputs, int count, int channels, bool measures = true);

    // At the end of the last block; 1 before anything was played.
    double GetGain() const { return gain_; }

private:
    void FollowLoudness(const float* const* inputs, const float* const* outputs, int count, int channels);
    void ApplyGain(float* const* outputs, int count, int channels, double last);
    void ApplyGlide(float* const* outputs, int count, int channels);

    YLoudnessComparison loudness_;
    double sampleRate_ = 44100;
    YShared<double> gain_ = 1; // that is heard, or will be after a glide
    double holdTime_ = 0;
    double playedTime_ = 0; // since the first sound
    bool isOn_ = false;

    bool glidesBack_ = false;
    float lastGain_ = 1; // from which it does
    YGlide way_;         // 0 to 1, before the delay
    YAudioFilters::Delay<float> delay_;
    int settingsLatency_ = 0;
    std::vector<float> glide_;
};
