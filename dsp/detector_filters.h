#pragma once

#include "dsp/equalizer.h"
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
        YAudioFilters::IIRState smoothing[2][4];
    };

    bool hearing = false;
    bool smoothing = false;
    YEqualizerProcessor equalizer;

    bool IsActive() const { return hearing || smoothing || equalizer.enabled; }
    void SetSampleRate(double sampleRate);
    // In place, at most LongestPiece samples.
    void Process(State& state, float* samples, int count) const;

private:
    YAudioFilters::Filter<double> hearingFilters_[4];
    YAudioFilters::Filter<double> smoothingFilters_[2][4];
};
