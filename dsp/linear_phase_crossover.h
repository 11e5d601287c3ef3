#pragma once

#include "dsp/crossover.h"
#include "dsp/delay.h"
#include "dsp/fft_convolver.h"

#include <vector>

// Splits a signal into bands that have the phase of the input, Latency samples late.
//
// Designing takes long: it is done while the sound pauses.
class YLinearPhaseCrossover {
public:
    static constexpr int MaximumBands = YCrossover::MaximumBands;
    static constexpr int Latency = 3072;

    // The memory of all channels of one signal.
    class State {
    public:
        // Forgets the past. Needed before the first block.
        void Reset(int channels);

    private:
        friend YLinearPhaseCrossover;
        struct Channel {
            YFFTConvolver::State bands; // all but the last one
            YAudioFilters::Delay<float> input;
        };
        std::vector<Channel> channels_;
    };

    // bands - 1 ascending frequencies. With a fixed Q the filters of higher splits are shorter.
    void Design(int bands, const double* frequencies, double sampleRate, bool fixedQ);
    // outputs[band][channel] receives the bands; band 0 may be the inputs themselves.
    void Process(State& state, const float* const* inputs, float* const* const* outputs, int channels, int count);

private:
    YFFTConvolver convolver_;
};
