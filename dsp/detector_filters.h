#pragma once

#include "dsp/equalizer.h"
#include "dsp/fading_value.h"
#include "dsp/iir.h"

// What a band's level detector hears instead of the band itself: an approximation of human hearing, an equalizer, and a
// smoothing that adds up copies of the signal with other phases. None of it is heard, unless the user listens to the
// detector.
class YDetectorFilters {
public:
    static constexpr int LongestPiece = 256;

    // The memory of one channel.
    struct State {
        void Reset() { *this = {}; }
        YAudioFilters::IIRState hearing[4];
        YEqualizerProcessor::State equalizer;
        YEqualizerProcessor::State oldEqualizer; // from which the block fades
        YAudioFilters::IIRState smoothing[2][4];
    };

    struct Weights {
        YLine hearing;
        YLine equalizer;
        YLine smoothing;

        bool AreOff() const { return hearing.IsOff() && equalizer.IsOff() && smoothing.IsOff(); }
        Weights After(int samples) const
        {
            return {hearing.After(samples), equalizer.After(samples), smoothing.After(samples)};
        }
    };

    YDetectorFilters();
    void SetSampleRate(double sampleRate);
    void Switch(bool hearing, const YEqualizerBase& equalizer, bool smoothing);
    // Nothing was heard yet.
    void Reset();
    // At the start of each block.
    Weights TakeWeights(int count);
    // In place, at most LongestPiece samples.
    void Process(State& state, float* samples, int count, const Weights& weights) const;

private:
    void Equalize(State& state, float* samples, int count, YLine weight) const;

    bool hearing_ = false;
    bool smoothing_ = false;
    YGlide hearingWeight_;
    YGlide smoothingWeight_;
    YEqualizerProcessor newestEqualizer_;
    YFadingValue<YEqualizerProcessor> equalizer_;
    YAudioFilters::Filter<double> hearingFilters_[4];
    YAudioFilters::Filter<double> smoothingFilters_[2][4];
};
