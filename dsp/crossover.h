#pragma once

#include "dsp/iir.h"

#include <vector>

// Splits a signal into bands without latency. Their sum has the magnitude of the input, and the phase that
// ProcessAllPass gives.
//
// The design holds no memory of the sound: it can be copied, and serve several signals at once.
class YCrossover {
public:
    // The product has so many. All that knows the bands follows from it, or doesn't compile until its tables do. Only
    // the help and the README say the number, too.
    static constexpr int MaximumBands = 5;

private:
    static constexpr int MaximumSplits = MaximumBands - 1;
    static constexpr int MaximumSections = 5; // of one filter

    // Both channels. Where the processor has no wider registers, compilers make slow code of wider vectors.
    using Pair [[gnu::vector_size(16)]] = double;

    // What the poles of a section gave for the last two samples.
    struct Memory {
        Pair newer = {};
        Pair older = {};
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
            // The low-pass runs twice, the all-pass for each band above the split.
            Memory sections[MaximumSplits][MaximumSections][2 + MaximumSplits];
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
    using Piece = Pair[128]; // short, so that those of all bands stay in the fastest cache
    template<int Order>
    struct Section;

    template<int Order, int BandsAbove = 1>
    void Split(State::ChannelPair& state, Piece* upTo, int count) const;
    template<int Order, int BandsAbove, bool IsFirst>
    static void RunSection(const YAudioFilters::Filter<double>* allPass, Memory* memories, Piece* upTo, int count);
    static void WriteBand(const Pair* upTo, const Pair* below, float* left, float* right, int count);

    int bands_ = 1;
    int order_ = 2; // of the sections
    YBiquadCascade<MaximumSections> allPasses_[MaximumSplits];
};
