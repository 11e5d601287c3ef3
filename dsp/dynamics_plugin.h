#pragma once

#include "dsp/delay.h"
#include "dsp/detector_filters.h"
#include "dsp/envelope.h"
#include "dsp/envelope_computer.h"
#include "dsp/fading_value.h"
#include "dsp/gain_curve.h"
#include "dsp/level_follower.h"
#include "dsp/plugin.h"
#include "dsp/saturation_curve.h"

#include <vector>

// The module of one band: follows the level of each channel and turns down what exceeds the threshold, optionally
// before it comes.
class YDynamicsAudioEffectPlugin final : public YAudioEffectPlugin {
public:
    // In the hosts' lists a new one stands last: see YParameterOrder.
    enum Parameter {
        Threshold,
        OutputGain,
        KneeSize,
        Advanced,
        Attack,
        Release,
        LookAhead,
        Mode,
        Character,
        Saturation,
        ParameterCount
    };
    // What the module keeps besides its parameters.
    struct Settings {
        // What the detector hears; with `listen` and `sideChain` it is heard in place of the band.
        bool hearing = false;
        bool smoothing = false;
        YEqualizerBase equalizer;
        bool sideChain = false;
        bool listen = false;
        bool secondaryChannel = false; // this and the next four are only kept for the documents that have them
        bool trueRMS = true;
        int customShape = 0;
        int expander1 = 0;
        int expander2 = 0;
        int attackShape = 3;
        int releaseShape = 3;
        YEnvelope attackCurve; // of the custom shapes
        YEnvelope releaseCurve;

        Settings();
    };

    YDynamicsAudioEffectPlugin();

    void ReserveBlock(int longest) override;
    void SetFormat(int channels, double sampleRate) override;
    void Reset() override;
    void UpdateParameters() override;
    void Process(const float* const* inputs, float* const* outputs, int count) override;
    int GetLatency() const override { return lookAhead_; }
    int GetLongestLatency() const override;

    // Changes the settings while sound runs: change(settings).
    template<class Change>
    void ChangeSettings(Change&& change)
    {
        {
            const YLockGuard guard(lock);
            change(settings_);
            ApplySettings();
            UpdateParameters();
        }
        CallHost(HostSettingsChanged);
    }
    Settings GetSettings() const;
    // As the parameters are now, also while nothing plays.
    YGainCurve GetCurve() const;

    // How far the last block was turned down at its highest level, 1 = not at all; and the level at its end.
    double GetGain(int channel) const { return channelStates_[channel].gain; }
    double GetLevel(int channel) const { return channelStates_[channel].level; }

    // The plug-in's gain compensation moves the thresholds of all bands. The next update takes it over.
    YShared<double> thresholdBase = 0; // dB
    const YShared<double>* thresholdFactor = nullptr;

protected:
    void SaveSettings(YXMLItem& item) override;
    void LoadSettings(const YXMLItem& item) override;

private:
    struct Channel {
        YLevelFollower follower;
        YDetectorFilters::State filters;
        YAudioFilters::Delay<float> delay;
        std::vector<float> source; // the input, where the delayed signal overwrites it
        YShared<double> gain = 1;
        YShared<double> level = 0;

        void Reset();
        // highest is the logarithm of the block's highest level.
        void FinishBlock(const YGainCurve& curve, float highest);
    };
    // What a block needs to turn levels into sound.
    struct Sound {
        YGainCurve curve;
        double saturation = 0;
        bool operator==(const Sound&) const = default;
    };
    // Everything that an update computes from.
    struct Values {
        double sampleRate, threshold, outputGain, kneeSize, attack, release, lookAhead, saturation;
        int mode, character, attackShape, releaseShape;
        bool operator==(const Values&) const = default;
    };
    struct Block;

    void ApplySettings();
    Values ReadValues() const;
    static YGainCurve MakeCurve(const Values& values);
    void ComputeSound(const Values& values);
    void ProcessPair(const Block& block, int first, int channels);
    void TurnDown(const Block& block, float* levels, float highest, float* samples, int done, int count) const;
    void Saturate(const Block& block, float* samples, int done, int count) const;

    YPluginParameterInfo infos_[ParameterCount];
    Settings settings_;
    YDetectorFilters filters_;
    YGlide detectorWeight_;
    YEnvelopeComputer attackCurve_;
    YEnvelopeComputer releaseCurve_;
    YSaturationCurve saturationCurve_;

    Values values_{}; // of the last update
    YFollowerShapes shapes_;
    YShared<int> lookAhead_ = 0; // samples
    YFadingValue<Sound> sound_;
    bool linksChannels_ = false; // once, after loading an older document
    bool tellsHost_ = false;
    Channel channelStates_[MaximumChannels];
};

extern "C" [[gnu::visibility("default")]] intptr_t YDynamicsAudioEffectPluginInterface(void* module, int request,
                                                                                       const YCallbackArgs& arguments);
