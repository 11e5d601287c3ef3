#pragma once

#include "core/event.h"
#include "plugin/audio_plugin.h"
#include "plugin/effect_host.h"
#include "plugin/midi_controllers.h"
#include "plugin/parameter_names.h"
#include "plugin/plugin_presets.h"

#include <atomic>

// What arrived last by MIDI, for editors that learn controllers: channels count from 1.
struct YOnMIDILearnParams {
    int channel = 0;
    int code = 0; // of YMIDIControllerCode
    int note = -1;
    YEventProcessor* processor = nullptr;
};

// A progress window over an action that listens to the sound for a while.
class YActionProgress {
public:
    static constexpr int StepTime = 100; // milliseconds

    // Shows how far the action is and lets the time of a step pass, in which the host goes on. False ends the action.
    virtual bool Step(int done, int steps) = 0;

protected:
    ~YActionProgress() = default;
};

// Makes a plug-in of effect modules: their parameters, settings, MIDI control and presets.
class YAudioEffectPluginToAudioPluginAdapter : public YEventTarget, public YAudioPlugin, public YPresetTarget {
public:
    YAudioEffectPluginToAudioPluginAdapter();
    ~YAudioEffectPluginToAudioPluginAdapter() override;

    // Settings without the host's and the plug-in's own layer: what slots, presets and the clipboard hold.
    virtual void StoreSettings(bool saving, YXMLItem& item) = 0;
    bool StorePresetData(YXMLItem& item) override;
    bool LoadPresetData(const YXMLItem& item) override;
    bool IsOwnPreset(const YXMLItem& settings) const override;

    // -1: the previous preset, 1: the next one. Any thread may ask, the audio thread too.
    void StepPreset(int direction);
    YPluginPresets* GetPresets() const { return presets_.get(); }

    // Moves every parameter by up to that part of its range.
    virtual void GenerateRandomSettings(double amount);
    // Mixes presets. Answers how many it could choose from; with 0 nothing has changed.
    virtual int GenerateRandomSettingsSmart() = 0;

    // Adds to the output gain, given as a factor. Factors that say nothing are ignored.
    virtual bool AddOutputGain(double factor) = 0;
    // Adds the matched gain, as far as it is known, and goes on at the same level.
    bool TakeMatchedGain();
    // Measures for four seconds while the host plays, and makes the output as loud as the input.
    void FindOutputGain(YActionProgress* progress);

    // -1 when nothing has that identifier; older forms of it are known too.
    int FindParameter(const YString& identifier) const { return parameterNames_.Find(identifier); }
    void RebuildParameterIndex() override;
    // After the name of a record's parameter was changed, or the records were loaded alone.
    void ResolveMIDIParameters();

    YMIDIControllers midiControllers;
    YPresetController presetController;
    YEvent<YOnMIDILearnParams> OnMIDILearn;

protected:
    // Keeps the presets under that name.
    void OpenPresets(const YString& name);
    void CreateCustomFloatParameter(YPluginParameterInfo& info);
    void CreateModuleParameters(YAudioEffectPluginHost& host, const YString& prefix);
    void CreatePresetTriggers();

    // Replaces the settings while the sound goes on: plain values glide.
    void TakeSettings(const YXMLItem& item);
    // Whether the settings ask for another processing than there is.
    virtual bool NeedsRebuild() const = 0;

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
    void BeginBlock() override;
    void InitEffect(int longestBlock) override;
    bool DoWork() override;

private:
    struct Trigger {
        YPluginParameterInfo info;
        bool last = false;
        int direction;
    };

    void OnPresetStep(const YOnNotifyParams& params);
    void TakePresetStep();
    void HearController(int channel, int code, double value);
    void Learn(int channel, int code, int note);

    int version_;
    YParameterNames parameterNames_;
    std::unique_ptr<YPluginPresets> presets_;
    Trigger triggers_[2];
    std::atomic<bool> ignoresTriggers_ = true; // until a block has seen the values that were loaded
    std::atomic<int> pendingStep_ = 0;         // the newest one; whatever is loaded meanwhile takes its place
    YEvent<YOnNotifyParams> presetStep_;       // while an editor is open, its thread steps
    std::atomic<bool> isStepPosted_ = false;
    std::atomic<uint32_t> learned_ = 0; // packed, for the worker
};
