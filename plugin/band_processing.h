#pragma once

#include "dsp/delay.h"
#include "dsp/dynamics_plugin.h"
#include "dsp/fading_value.h"
#include "dsp/linear_phase_crossover.h"
#include "dsp/movable_crossover.h"

#include <vector>

// Splits the sound into bands, runs a module over each, and adds them up again, in line with each other.
class YBandProcessing {
public:
    static constexpr int MaximumBands = YCrossover::MaximumBands;
    static constexpr int MaximumChannels = YMovableCrossover::MaximumChannels;

    struct Band {
        YDynamicsAudioEffectPlugin* module = nullptr;
        YShared<double> gain = 1;
        YShared<double> panorama = 0;  // -1 to 1
        YShared<bool> isMuted = false; // without effect on a single band
        YShared<bool> isBypassed = false;
    };
    struct Crossover {
        int bands = 0;
        double frequencies[MaximumBands - 1] = {};
        double sampleRate = 0;
        int slope = 1;
        bool isLinearPhase = false;
        bool hasFixedQ = false;
        bool operator==(const Crossover&) const = default;
    };

    // Forgets the past. Designs only what has changed.
    void Prepare(const Crossover& crossover, int channels, int longestBlock);
    const Crossover& GetCrossover() const { return crossover_; }
    void Reset();
    // Takes over other frequencies between two blocks, and the sound goes on. A linear-phase crossover needs Prepare.
    void MoveBorders(const Crossover& crossover);

    // From the split to the sum: that of the slowest module.
    int GetModuleLatency() const;
    int GetLatency() const;
    // At the start of each block, which may be processed in several steps.
    void BeginBlock() { split_.BeginBlock(); }
    // The input has the gain; `gains`, when there are any, come on top. The outputs may not be the inputs.
    void Process(const float* const* inputs, float* const* outputs, int count, YLine gain, const float* gains);
    // That of the band that was turned down most, as a gain.
    double GetStrongestReduction(int channel) const;
    // Gives a channel that passes beside the bands the phase of their sum.
    void ApplyPhase(float* samples, int count, int channel);

    Band bands[MaximumBands];

private:
    // What a band keeps for itself.
    struct Track {
        std::vector<float> buffers[MaximumChannels];
        float* channels[MaximumChannels];
        YAudioFilters::Delay<float> delays[MaximumChannels];       // up to the slowest band
        YAudioFilters::Delay<float> bypassDelays[MaximumChannels]; // in place of the module's own latency
        YGlide gain;
        YGlide panorama;
        YGlide weight; // in the sum
        YGlide bypass;
        int64_t samplesPast = 0; // the module, since its bypass was asked for
    };

    void Split(const float* const* inputs, int count);
    void MovePanorama(Track& track, double target, int count) const;
    void RunBand(const Band& band, Track& track, int slowest, int count);
    bool IsHeard(const Band& band) const { return !band.isMuted || crossover_.bands < 2; }

    Crossover crossover_;
    YMovableCrossover split_;
    YLinearPhaseCrossover linearSplit_;
    YLinearPhaseCrossover::State linearState_;
    Track tracks_[MaximumBands];
    std::vector<float> unprocessed_[MaximumChannels]; // of a bypassed band
    int channels_ = 0;
};
