#pragma once

#include "plugin/band_processing.h"
#include "plugin/effect_adapter.h"
#include "plugin/temporary_gain.h"
#include "plugin/threshold_offsets.h"

#include <cmath>

// Splits the sound into bands with a module each. The plug-in's own module is their master: it plays their sum.
class YAudioEffectPluginToAudioPluginMultiBandAdapter : public YAudioEffectPluginToAudioPluginAdapter {
public:
    static constexpr int MaximumBands = YBandProcessing::MaximumBands;

    enum class CrossoverKind { Analog, LinearPhase, Hybrid };

    YAudioEffectPluginToAudioPluginMultiBandAdapter();

    void SetCrossoverKind(CrossoverKind kind);
    CrossoverKind GetCrossoverKind() const;
    void SetCrossoverSlope(int slope);
    int GetCrossoverSlope() const { return crossoverSlope_; }
    int GetBandCount() const { return bandCount_; }

    YAudioEffectPluginHost& GetMasterHost() const { return *moduleHost_; }
    YAudioEffectPluginHost& GetBandHost(int band) const { return *bandHosts_[band]; }
    // Back to what a new band has.
    void ResetBand(int band) { LoadBandSettings(band, defaultBandSettings_); }
    void ResetMaster() { LoadMasterSettings(defaultMasterSettings_); }
    // False, and nothing has changed, for settings of another kind.
    bool LoadBandSettings(int band, const YXMLItem& item)
    {
        return LoadModuleSettings(GetBand(band), YSettingsKind::Band, item);
    }
    bool LoadMasterSettings(const YXMLItem& item)
    {
        return LoadModuleSettings(GetModule(), YSettingsKind::Master, item);
    }

    YPluginParameterInfo& GetInputGain() { return inputGain_; }
    YPluginParameterInfo& GetOutputGain() { return outputGain_; }
    YPluginParameterInfo& GetTemporaryGain() { return temporaryGain_; }

    // What the bands have beside their modules. It is no parameter of the host and stands in no document.
    struct BandValues {
        YPluginParameterInfo gain; // dB
        YPluginParameterInfo panorama;
        YShared<bool> isMuted = false;
        YShared<bool> isSolo = false; // while any band is solo, the others are silent
        YShared<bool> isBypassed = false;
    };
    BandValues bandValues[MaximumBands];
    // Where one band ends and the next begins, as logarithms of frequencies, in any order.
    YPluginParameterInfo bandLimits[MaximumBands - 1];
    // Brings them into the sound, which goes on.
    void OnGlobalChange();
    // When a hand lets go of a limit: for the linear-phase crossover only a rebuild moves it.
    void FinishBandLimits();
    // Posted after each change.
    YEvent<YOnNotifyParams> OnBandsChanged;

    void SetParameter(int index, double value, bool silent = false) override;
    void SendAutomation(int index, double value) override;
    // With those of linked bands. The end ends what was begun, whatever is linked then.
    void BeginGesture(int index) override;
    void EndGesture(int index) override;
    bool IsParameterActive(int index) const override;

    void GenerateRandomSettings(double amount) override;
    int GenerateRandomSettingsSmart() override;
    void StoreSettings(bool saving, YXMLItem& item) override;
    bool IsOwnPreset(const YXMLItem& settings) const override
    {
        return GetSettingsKind(settings) == YSettingsKind::Plugin;
    }

    // Anything that moves the gain compensation: the next block computes it. The audio thread may call this.
    void OnBandParametersChanged() { compensationChanged_ = true; }

    YShared<bool> masterEnabled = true;
    YShared<bool> linksBands = false; // one edit moves the parameter of all bands
    YShared<bool> dryWetAffectsInputGain = true;
    YShared<bool> dryWetAffectsInputPanorama = true;

protected:
    // How the thresholds are spread over the bands, and what makes up for them.
    enum GainCompensation { ManualGain, AutomaticOutputGain, AutomaticThreshold };

    // The bands' modules are those of YDynamicsAudioEffectPlugin; the master may be any that has no latency. Throws when
    // one can't be made.
    void Initialize(const YString& name, YPlugin::Interface* bandFunction, const YString& masterName,
                    YPlugin::Interface* masterFunction);
    virtual int GetGainCompensation() const = 0;
    virtual double GetThresholdTilt() const = 0; // dB

    YDynamicsAudioEffectPlugin& GetBand(int band) const { return *processing_.bands[band].module; }
    YPluginParameterInfo* FindOutputGainParameter() override { return &outputGain_; }

    bool CanLoad(const YXMLItem& item) const override;
    bool NeedsRebuild() const override { return processing_.GetCrossover() != GetCrossover(); }
    void InitEffect(int longestBlock) override;
    void ResetEffect() override;
    void DoMarkedWork() override;
    void ActualiseParameters() override;
    void Process(float* const* inputs, float* const* outputs, int count) override;
    // From the bands' sum to the output.
    virtual void ProcessMaster(const float* const* sum, float* const* outputs, int count);
    int GetEffectLatency() const override { return processing_.GetLatency() + GetModule().GetLatency(); }
    int GetLongestLatency() const override
    {
        return GetBand(0).GetLongestLatency() + YLinearPhaseCrossover::Latency + GetModule().GetLongestLatency();
    }
    int GetTailSize() const override;
    void ApplyCrossoverPhase(float* samples, int count, int place) override
    {
        processing_.ApplyPhase(samples, count, place);
    }
    // Without the master there is none.
    double GetOutputClipLevel() const override
    {
        return masterWeight_.Get() == 1 ? GetModule().GetCeilingGain() : INFINITY;
    }

    YBandProcessing processing_;

private:
    // The same parameter of the other bands, while an edit moves them all.
    YArray<int> FindLinkedParameters(int index) const;
    YBandLimits GetOrderedLimits() const;
    YBandProcessing::Crossover GetCrossover() const; // as the settings have it
    void UpdateGainCompensation();
    bool LoadModuleSettings(YPlugin& module, YSettingsKind kind, const YXMLItem& item);
    void SaveModules(YXMLItem& item);
    void LoadModules(const YXMLItem& item);

    // A parameter that a gesture holds, and the one that was touched for it.
    struct HeldParameter {
        int index;
        int touched;
    };

    YArray<HeldParameter> heldParameters_;
    std::unique_ptr<YAudioEffectPluginHost> bandHosts_[MaximumBands];
    YXMLItem defaultBandSettings_;
    YXMLItem defaultMasterSettings_;

    YPluginParameterInfo inputGain_;
    YPluginParameterInfo outputGain_;
    YPluginParameterInfo temporaryGain_;

    YShared<int> bandCount_ = MaximumBands;
    YShared<int> crossoverSlope_ = 1;
    YShared<bool> linearPhase_ = false;
    YShared<bool> fixedQ_ = false;

    std::vector<float> sum_[GroupStride];
    std::atomic<bool> compensationChanged_ = true;
    double outputCompensation_ = 1;
    YShared<double> thresholdCompensation_ = 1; // the bands read it
    YGlide inputGlide_;
    YGlide outputGlide_;
    YGlide temporaryGlide_; // dB
    YGlide masterWeight_;
    YTemporaryGain temporary_;
};
