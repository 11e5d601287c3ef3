#pragma once

#include "dsp/crossover.h"

#include <array>

// A crossover whose borders can be moved while it sounds. A filter that becomes another one in the middle of a wave
// clicks; so new ones run unheard until they have settled, and then the sound fades to them.
class YMovableCrossover {
public:
    static constexpr int MaximumChannels = 8;

    // As YCrossover does. Forgets the past.
    void Design(int bands, const double* frequencies, double sampleRate, int kind);
    // So that nothing has to allocate.
    void Reserve(int channels);
    void Reset();
    // Between two blocks. The last place counts; the way to each takes 40 ms.
    void MoveTo(const double* frequencies);

    // At the start of each block, which may be processed in several steps.
    void BeginBlock();
    void Process(const float* const* inputs, float* const* const* outputs, int channels, int count);
    // The whole block at once, after it was processed.
    void ProcessAllPass(float* samples, int count, int channel);

private:
    using Frequencies = std::array<double, YCrossover::MaximumBands - 1>;

    struct Filters {
        void Reset();

        YCrossover design;
        YCrossover::State state;
        YCrossover::AllPassState phases[MaximumChannels];
    };

    void DesignNext();
    // From the heard samples to those of the next filters; the position is that of the first one.
    void FadeToNext(float* samples, const float* next, int count, int position) const;

    int bands_ = 1;
    double sampleRate_ = 0;
    int kind_ = 1;
    Frequencies frequencies_ = {}; // of the newest filters
    Frequencies wanted_ = {};

    Filters filters_[2];
    int heard_ = 0;
    bool isMoving_ = false;
    int position_ = 0;   // samples since the next filters began
    int blockStart_ = 0; // the position there
    int fadeLength_ = 1; // they settle as long
};
