#pragma once

#include "dsp/iir.h"

#include <vector>

// Splits a signal into up to five bands without latency. Their sum has the magnitude of the input, and the phase that
// ProcessAllPass gives.
//
// The design holds no memory of the sound: it can be copied, designed anew and exchanged between two blocks while the
// channels keep their states.
class YCrossover {
public:
    static constexpr int MaxBands = 5;

    // The memory of all channels of one signal.
    class State {
    public:
        // For all channels and the longest block, so that Process needn't allocate.
        void Reserve(int channels);
        void Reset();

    private:
        friend YCrossover;
        struct Pair;
        std::vector<Pair> pairs_;
    };

    // The memory of one channel on its way through ProcessAllPass.
    struct AllPassState {
        void Reset() { *this = {}; }
        YAudioFilters::IIRState sections[MaxBands - 1][5];
    };

    // bands - 1 ascending frequencies. Kind 0 to 5: 12, 24, 48, 72, 96 or 120 dB per octave.
    void Design(int bands, const double* frequencies, double sampleRate, int kind);
    // outputs[band][channel] receives the bands; band 0 may be the inputs themselves.
    void Process(State& state, const float* const* inputs, float* const* const* outputs, int channels, int count) const;
    void ProcessAllPass(AllPassState& state, const float* in, float* out, int count) const;
};
