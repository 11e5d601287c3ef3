#pragma once

#include "dsp/fft.h"

#include <vector>

// A linear-phase low-pass: an odd number of taps around the middle one. With a Q frequency the window around it is as
// long as some 12.5 of its periods; the taps outside are 0.
std::vector<float> DesignLowPass(double cutoff, double sampleRate, int length, double qFrequency = 0);

// Runs a signal through long filters side by side. It transforms `block` samples at a time and so delays them by as
// many.
class YFFTConvolver {
public:
    // The memory of one signal.
    struct State {
        // For a convolver with that block and up to so many filters. Forgets the past.
        void Reset(int block, int filterCount);

        std::vector<float> input;
        std::vector<std::vector<float>> outputs; // what plays now, and what its filter still adds to the next block
        int position = 0;
    };

    // Without filters. They may have up to block + 1 taps.
    void Reset(int block);
    void AddFilter(std::vector<float> taps);
    int GetFilterCount() const { return static_cast<int>(spectra_.size()); }

    // Any of the outputs, one for each filter, may be the input.
    void Process(State& state, const float* in, float* const* outputs, int count);

private:
    void ProcessBlock(State& state);

    int block_ = 0;
    std::vector<std::vector<float>> spectra_;
    YFFT fft_;
    std::vector<float> spectrum_; // of the samples
    std::vector<float> product_;
};
