#pragma once

#include "dsp/iir.h"

#include <vector>

// Splits a signal into bands without latency. Their sum has the magnitude of the input, and the phase that
// ProcessAllPass gives.
//
// The design holds no memory of the sound: it can be copied, designed anew and exchanged between two blocks while the
// channels keep their states.
class YCrossover {
public:
    // The product has so many. All that knows the bands follows from it, or doesn't compile until its tables do. Only
    // the help and the README say the number, too.
    static constexpr int MaximumBands = 5;

private:
    static constexpr int MaximumSplits = MaximumBands - 1;
    static constexpr int MaximumSections = 5; // of one filter
    static constexpr int MaximumPhasePasses = ((MaximumBands - 1) * (MaximumBands - 2) / 2 + 1) / 2;

    // Both channels of two filters, which run side by side in one register. Memory is aligned to 16 bytes: left to the
    // compiler, the copies of a loop for wide registers would expect 32.
    using Lanes [[gnu::vector_size(32), gnu::aligned(16)]] = double;

    struct SectionState {
        Lanes first;
        Lanes second;
    };
    struct Section {
        Section() = default;
        Section(const YAudioFilters::Filter<double>& a, const YAudioFilters::Filter<double>& b);

        Lanes b0;
        Lanes toFirst;
        Lanes toSecond;
        Lanes feedback1;
        Lanes feedback2;
    };
    // Filters that run together: what two bands hold goes through them into two bands.
    struct Pass {
        int inputs[2];
        int outputs[2];
        int count = 0;
        Section sections[2 * MaximumSections];
    };

public:
    // The memory of all channels of one signal.
    class State {
    public:
        // So that Process needn't allocate.
        void Reserve(int channels) { pairs_.reserve((channels + 1) / 2); }
        void Reset() { pairs_.clear(); }

    private:
        friend YCrossover;
        struct ChannelPair {
            SectionState sections[MaximumSplits + MaximumPhasePasses][2 * MaximumSections] = {};
        };
        std::vector<ChannelPair> pairs_;
    };

    // The memory of one channel on its way through ProcessAllPass.
    struct AllPassState {
        void Reset() { *this = {}; }
        YAudioFilters::IIRState sections[MaximumSplits][MaximumSections];
    };

    // bands - 1 ascending frequencies. Kind 0 to 5: 12, 24, 48, 72, 96 or 120 dB per octave.
    void Design(int bands, const double* frequencies, double sampleRate, int kind);
    // outputs[band][channel] receives the bands; band 0 may be the inputs themselves.
    void Process(State& state, const float* const* inputs, float* const* const* outputs, int channels, int count) const;
    void ProcessAllPass(AllPassState& state, const float* in, float* out, int count) const;

private:
    using Pair [[gnu::vector_size(16)]] = double;

    void AddPhasePasses();
    static void RunPass(const Pass* pass, SectionState* states, Pair* const* bands, int count);
    template<int Sections>
    static void RunSections(const Section* sections, SectionState* states, const Pair* const* inputs,
                            Pair* const* outputs, int count);

    int bands_ = 1;
    bool invertsOddBands_ = false;
    Pass passes_[MaximumSplits + MaximumPhasePasses];
    int passCount_ = 0;
    YBiquadCascade<MaximumSections> allPasses_[MaximumSplits];
};
