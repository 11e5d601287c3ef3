#pragma once

#include "core/event.h"
#include "plugin/audio_plugin.h"
#include "plugin/effect_host.h"
#include "plugin/midi_controllers.h"
#include "plugin/parameter_names.h"
#include "plugin/plugin_presets.h"
#include "plugin/request.h"

#include <atomic>

// Makes a plug-in of an effect module: its sound, parameters, settings, MIDI control and presets. A module alone needs
// no class of its own; derived classes put more around it. One that plays in tempo, or sends notes (GenerateNote), gets
// that from its derived class: only the plug-in knows the host.
class YAudioEffectPluginToAudioPluginAdapter : public YEventTarget, public YAudioPlugin, public YPresetTarget {
public:
    YAudioEffectPluginToAudioPluginAdapter();
    ~YAudioEffectPluginToAudioPluginAdapter() override;

    // Makes a plug-in of that name, ready to be driven by a host. Throws when the module can't be made.
    void Initialize(const YString& name, YPlugin::Interface* function);

    // Settings without the host's and the plug-in's own layer: what slots, presets and the clipboard hold.
    virtual void StoreSettings(bool saving, YXMLItem& item);
    bool StorePresetData(YXMLItem& item) override;
    bool LoadPresetData(const YXMLItem& item) override;
    bool IsOwnPreset(const YXMLItem& settings) const override { return GetModule().HasSettingsIn(settings); }

    // -1: the previous preset, 1: the next one. Any thread may ask, the audio thread too.
    void StepPreset(int direction);
    YPluginPresets* GetPresets() const { return presets_.get(); }

    // Moves every parameter by up to that part of its range.
    virtual void GenerateRandomSettings(double amount);
    // Mixes presets. Answers how many it could choose from; with 0 nothing has changed.
    virtual int GenerateRandomSettingsSmart();

    // Adds to the output gain, given as a factor. False without one, and for factors that say nothing.
    bool AddOutputGain(double factor);
    // Adds the matched gain, as far as it is known, and goes on at the same level.
    bool TakeMatchedGain();
    // Measures for four seconds while the host plays, and makes the output as loud as the input. Answers whether it has
    // moved the gain.
    bool FindOutputGain(YActionProgress& progress);

    // -1 when nothing has that identifier; older forms of it are known too.
    int FindParameter(const YString& identifier) const { return parameterNames_.Find(identifier); }
    void RebuildParameterIndex() override;
    // After the name of a record's parameter was changed, or the records were loaded alone.
    void ResolveMIDIParameters();

    YMIDIControllers midiControllers;
    YPresetController presetController;
    YEvent<YOnMIDILearnParams> OnMIDILearn;

protected:
    // The two steps of Initialize that make parameters. Hosts list them in the order in which they are made: derived
    // classes make theirs before and between these.
    void LoadModule(const YString& name, YPlugin::Interface* function);
    void Complete(const YString& name, int inputGroups);
    // Of the plug-in itself. Chance leaves it alone. RemoveParameters has to name it, too, or hosts take its automation
    // for changed settings.
    void CreateCustomFloatParameter(YPluginParameterInfo& info)
    {
        info.randomizable = false;
        CreateCustomParameter(*this, info);
    }
    void CreateModuleParameters(YAudioEffectPluginHost& host, const YString& prefix, int lowestOrder);

    YAudioEffectPlugin& GetModule() const { return moduleHost_->GetEffect(); }
    void PrepareModule(YAudioEffectPlugin& module, int longestBlock) const;
    // The one that AddOutputGain moves: the module says which; null for none.
    virtual YPluginParameterInfo* FindOutputGainParameter();

    // Replaces the settings while the sound goes on: plain values glide.
    void TakeSettings(const YXMLItem& item);
    // Whether the settings ask for another processing than there is.
    virtual bool NeedsRebuild() const { return false; }

    // The whole state has a version; the module may have nothing in it.
    bool CanLoad(const YXMLItem& item) const override
    {
        return item.HasAttribute("Version") || GetModule().HasSettingsIn(item);
    }
    void Store(bool saving, YXMLItem& item) override;
    void StoreStandardSettings(bool saving, YXMLItem& item);
    // A preset leaves the place in the list alone; host states and slots bring theirs.
    void RestorePresetIndex(const YXMLItem& item);
    // A part of the settings that fails to load leaves the others; one that fails to save fails the whole.
    template<class Body>
    static void StoreLayer(const char* operation, bool saving, Body body)
    {
        if (saving)
            body();
        else
            Guarded(operation, body);
    }

    int ProcessNote(const YNoteEvent& event) override;
    void ProcessAftertouch(int delta, double time, int channel, int key, double value) override;
    void ProcessPitchBend(int delta, double time, int channel, double value) override;
    bool ProcessMIDIController(int delta, double time, int channel, int controller, double value) override;
    bool DoWork() override;
    bool IsAwaitingSettings() const override { return requestedStep_.IsOpen(); }

    void InitEffect(int longestBlock) override;
    void ResetEffect() override { GetModule().Reset(); }
    void HearTriggers() override;
    void DoMarkedWork() override { GetModule().UpdateIfChanged(); }
    void ActualiseParameters() override { GetModule().UpdateParameters(); }
    void Process(float* const* inputs, float* const* outputs, int count) override
    {
        GetModule().Process(inputs, outputs, count);
    }
    int GetEffectLatency() const override { return GetModule().GetLatency(); }
    int GetLongestLatency() const override { return GetModule().GetLongestLatency(); }
    int GetTailSize() const override { return GetModule().GetTailSize(); }

    std::unique_ptr<YAudioEffectPluginHost> moduleHost_;

private:
    // What editors may learn, on its way to them.
    struct alignas(uint32_t) Learned {
        uint8_t channel = 0;
        uint8_t code = 0;
        int8_t note = -1;
        bool isNew = false;
    };

    void OnPresetStep(const YOnNotifyParams& params);
    void HearController(int channel, int code, double value);
    void Learn(int channel, int code, int note);

    int version_;
    YParameterNames parameterNames_;
    std::unique_ptr<YPluginPresets> presets_;
    YPresetTriggers presetTriggers_;
    YRequest requestedStep_;             // -1 or 1; whatever is loaded meanwhile takes its place
    YEvent<YOnNotifyParams> presetStep_; // while an editor is open, its thread steps
    std::atomic<bool> isStepPosted_ = false;
    std::atomic<Learned> learned_;
};
