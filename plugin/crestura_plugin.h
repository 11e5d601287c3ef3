#pragma once

#include "plugin/multiband_adapter.h"
#include "plugin/plugin_identity.h"

// YCrestura itself: the dynamics of the bands and the saturating master, the tilt of the thresholds, and eight slots of
// settings to compare.
class YArbenloAudioEffectPlugin final : public YAudioEffectPluginToAudioPluginMultiBandAdapter {
public:
    static constexpr int SlotCount = 8;

    YArbenloAudioEffectPlugin();
    ~YArbenloAudioEffectPlugin() override;

    // Throws when a module can't be made.
    void Initialize();

    // Stores the current settings in their slot and takes up those of another. Any thread may ask for it with
    // RequestSlot, the audio thread too.
    void OnChangePreset(int slot);
    void RequestSlot(int slot);
    int GetCurrentSlot() const { return currentSlot_; }
    // The slot before this one, to go back to. After a project was loaded that may be the current one: then it is the
    // first or the second.
    int GetSlotToCompare() const
    {
        return previousSlot_ != currentSlot_ ? static_cast<int>(previousSlot_) : currentSlot_ == 1 ? 0 : 1;
    }
    // The current slot holds what it was given last, until this stores the current settings in it.
    void StoreCurrentSlot();
    YXMLItem GetSlotSettings(int slot);
    // Whether the slot still holds what all hold at first, so that nothing is lost when it is replaced.
    bool IsSlotUnused(int slot);
    // The current settings belong to that slot from now on; nothing is loaded.
    void SetCurrentSlot(int slot);
    // Gives a slot back what it held before; while it is the current one, the plug-in takes that up.
    void RestoreSlot(int slot, const YXMLItem& settings);
    // Another number after each state that a host has loaded, with all its slots.
    int GetStateNumber() const { return stateNumber_; }

    void SetGainCompensation(int mode);
    int GetGainCompensation() const override { return gainCompensation_; }
    // Balances the thresholds of the bands.
    YPluginParameterInfo& GetSlope() { return slope_; }

    // The whole settings as the clipboard holds them, shared with other instances.
    void CopySettings();
    // False when the clipboard holds those of another part of the plug-in.
    bool PasteSettings();

    void StoreSettings(bool saving, YXMLItem& item) override;
    YPluginEditorMaker GetEditorMaker() const override { return GetPluginEditorMaker(); }

private:
    YString GetAssignments();
    bool HasForeignAssignments() { return !foreignAssignments_.IsEmpty() && GetAssignments() == foreignAssignments_; }
    void Store(bool saving, YXMLItem& item) override;
    double GetThresholdTilt() const override { return slope_.GetEffectiveValue(); }
    void ProcessProgramChange(int delta, double time, int channel, int program) override;
    void Process(float* const* inputs, float* const* outputs, int count) override;
    void ProcessMaster(const float* const* sum, float* const* outputs, int count) override;
    bool DoWork() override;
    bool IsAwaitingSettings() const override;

    YPluginParameterInfo slope_;
    YShared<int> gainCompensation_ = ManualGain;
    YXMLItem firstSettings_ = YXMLItem("settings");
    YXMLItem slots_[SlotCount];
    // What MIDI moves, as the slot before left it, where the current one has no assignments. They aren't its own until
    // they are changed there.
    YString foreignAssignments_;
    YShared<int> currentSlot_ = 0;
    YShared<int> previousSlot_ = 1;
    YRequest requestedSlot_;
    std::atomic<int> stateNumber_ = 0;
};

std::unique_ptr<YAudioPlugin> CreateCresturaPlugin();

inline constexpr YPluginIdentity CresturaIdentity = {.code = "YCrs",
                                                     .name = "YCrestura",
                                                     .version = "7.10",
                                                     .categories = "Fx|Dynamics",
                                                     .create = CreateCresturaPlugin};
