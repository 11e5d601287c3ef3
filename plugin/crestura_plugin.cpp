/*
 * Adds slots of settings, the threshold slope and the gain compensation to the multi-band adapter.
 * The settings in use live in the parameters and the modules; the entry of the current slot in
 * slots_ lags behind until StoreCurrentSlot runs, which OnChangePreset does before it leaves a
 * slot. RequestSlot only notes the number and wakes the worker, whose DoWork then makes the
 * change. Initialize has to follow the constructor, because it fills the slots and starts that
 * worker.
 */
#include "plugin/crestura_plugin.h"

#include "core/clipboard.h"
#include "dsp/limiter_plugin.h"
#include "dsp/vector_ops.h"
#include "dsp/xml_storer.h"
#include "values/audio_names.h"

#include <algorithm>

namespace {

const char* const SettingsFormat = "YAudioPluginSettings";

YString GetSlotItemName(int slot)
{
    // Slots count from 0, so the fourth is "Preset3". Projects hold these names, and Store finds
    // the slots by them.
    return "Preset" + YString::FromInteger(slot);
}

} // namespace

YArbenloAudioEffectPlugin::YArbenloAudioEffectPlugin()
{
    wantsTransport = false;
    minimumEditorSize = {410, 0};
    defaultEditorMode = 1; // knobs
    slope_.SetFloat("Slope", {}, {}, -12, 12, -3, "{+0.2} dB");
    slope_.order = SlopeParameter;
}

YArbenloAudioEffectPlugin::~YArbenloAudioEffectPlugin()
{
    // The base class makes the same calls, but by then the slots and the overrides of this class
    // would be gone while the worker or the editor could still use them.
    StopWorker();
    Disconnect();
    DestroyEditor();
}

void YArbenloAudioEffectPlugin::Initialize()
{
    CreateCustomFloatParameter(slope_);
    YAudioEffectPluginToAudioPluginMultiBandAdapter::Initialize(
        CresturaIdentity.name, YDynamicsAudioEffectPluginInterface, "Saturation", YLimiterAudioEffectPluginInterface);
    {
        const StateChange change(*this);
        LoadDefaultSettings();
        currentSlot_ = 0; // whichever was in use when the defaults were stored
        foreignAssignments_ = {};
        // Taken after the defaults were loaded, so that IsSlotUnused later compares with what this
        // instance really began with.
        StoreSettings(true, firstSettings_);
        YMIDIControllers::RemoveFrom(firstSettings_); // the first slot's go along to the others
        std::fill(std::begin(slots_), std::end(slots_), firstSettings_);
    }
    // Last, because DoWork may change the slot at once and needs the slots filled.
    StartWorker();
}

std::unique_ptr<YAudioPlugin> CreateCresturaPlugin()
{
    // The second argument is the answer when Initialize throws: a null pointer. The unfinished
    // plug-in is destroyed by its unique_ptr.
    return Guarded("YArbenloAudioEffectPlugin::Initialize", std::unique_ptr<YAudioPlugin>(), [] {
        auto plugin = std::make_unique<YArbenloAudioEffectPlugin>();
        plugin->Initialize();
        return std::unique_ptr<YAudioPlugin>(std::move(plugin));
    });
}

void YArbenloAudioEffectPlugin::SetGainCompensation(int mode)
{
    // Numbers outside the modes take the nearer end, which relies on ManualGain being the lowest
    // and AutomaticThreshold the highest.
    gainCompensation_ = std::clamp<int>(mode, ManualGain, AutomaticThreshold);
    OnBandParametersChanged();
}

// --- Slots

void YArbenloAudioEffectPlugin::RequestSlot(int slot)
{
    requestedSlot_.Ask(slot);
    WakeWorker();
}

void YArbenloAudioEffectPlugin::OnChangePreset(int slot)
{
    Guarded("OnChangePreset", [&] {
        // RequestSlot passes on whatever number it gets, so the range is checked here.
        if (slot < 0 || slot >= SlotCount)
            return;
        TellHostOfChanges([&] {
            const YLockGuard guard(editorLock);
            if (slot == currentSlot_)
                return;
            // The order matters. Going from slot 2 to 5, the live settings go into slots_[2] while
            // currentSlot_ is still 2; then SetCurrentSlot makes 5 current and notes the
            // assignments that slot 2 leaves behind; only then may slots_[5] replace the live
            // settings.
            StoreCurrentSlot();
            SetCurrentSlot(slot);
            TakeSettings(slots_[slot]);
            if (YMIDIControllers::AreIn(slots_[slot]))
                foreignAssignments_ = {};
            RestorePresetIndex(slots_[slot]);
            requestedSlot_.Finish();
        });
    });
}

void YArbenloAudioEffectPlugin::StoreCurrentSlot()
{
    const YLockGuard guard(editorLock);
    YXMLItem current;
    StoreSettings(true, current);
    // Assignments that merely came along from the slot before are left out, or storing would make
    // them this slot's own.
    if (HasForeignAssignments())
        YMIDIControllers::RemoveFrom(current);
    slots_[currentSlot_] = std::move(current);
}

YString YArbenloAudioEffectPlugin::GetAssignments()
{
    // As text, so that two states can be compared. Having no assignments gives an empty string,
    // which HasForeignAssignments takes as nothing foreign.
    YXMLItem assignments("MIDI");
    midiControllers.Store(true, assignments);
    return YMIDIControllers::AreIn(assignments) ? assignments.SaveToString() : YString();
}

YXMLItem YArbenloAudioEffectPlugin::GetSlotSettings(int slot)
{
    const YLockGuard guard(editorLock);
    return slots_[slot];
}

bool YArbenloAudioEffectPlugin::IsSlotUnused(int slot)
{
    // Projects name the slots, older ones count from another preset, and what MIDI moves says nothing of the sound.
    const auto describe = [](YXMLItem settings) {
        settings.SetName("settings");
        settings.RemoveAttribute("CurrentPresetIndex");
        YMIDIControllers::RemoveFrom(settings);
        return settings.SaveToString();
    };
    const YString settings = describe(GetSlotSettings(slot));
    // In a project that began with other default settings, the slots behind it hold those.
    for (int i = slot + 1; i < SlotCount; ++i) {
        // Only later slots are compared. Of equal slots 2 and 5, slot 2 counts as unused, while
        // slot 5 does so only if 6, 7 or firstSettings_ match it.
        if (describe(GetSlotSettings(i)) == settings)
            return true;
    }
    return settings == describe(firstSettings_);
}

void YArbenloAudioEffectPlugin::SetCurrentSlot(int slot)
{
    const YLockGuard guard(editorLock);
    // Without this, naming the current slot again would set previousSlot_ to it and lose the one
    // to go back to.
    if (slot == currentSlot_)
        return;
    previousSlot_ = currentSlot_;
    currentSlot_ = slot;
    foreignAssignments_ = GetAssignments();
}

void YArbenloAudioEffectPlugin::RestoreSlot(int slot, const YXMLItem& settings)
{
    TellHostOfChanges([&] {
        const YLockGuard guard(editorLock);
        // The stored entry of the current slot may stay outdated, since OnChangePreset overwrites
        // it from the live settings before leaving.
        if (slot == currentSlot_)
            TakeSettings(settings);
        else
            slots_[slot] = settings;
    });
}

void YArbenloAudioEffectPlugin::ProcessProgramChange(int delta, double time, int channel, int program)
{
    YAudioPlugin::ProcessProgramChange(delta, time, channel, program);
    // Higher programs wrap round: with eight slots, program 10 asks for slot 2.
    RequestSlot(program % SlotCount);
}

bool YArbenloAudioEffectPlugin::DoWork()
{
    const bool isWaiting = YAudioEffectPluginToAudioPluginMultiBandAdapter::DoWork();
    if (const auto slot = requestedSlot_.Begin())
        OnChangePreset(*slot);
    requestedSlot_.Finish(); // also when it was the current one
    return isWaiting;
}

bool YArbenloAudioEffectPlugin::IsAwaitingSettings() const
{
    return requestedSlot_.IsOpen() || YAudioEffectPluginToAudioPluginMultiBandAdapter::IsAwaitingSettings();
}

// --- Settings

void YArbenloAudioEffectPlugin::Store(bool saving, YXMLItem& item)
{
    StoreLayer("Store", saving, [&] {
        if (saving) {
            item.SetAttributeInt("PresetIndex", currentSlot_);
        } else {
            if (item.HasAttribute("PresetIndex")) {
                // A number out of range takes the nearest slot, 12 becoming 7, because it is used
                // as an index into slots_.
                const int slot = std::clamp(YXMLStorer::ToInt(item.GetCachedAttribute()), 0, SlotCount - 1);
                if (slot != currentSlot_)
                    previousSlot_ = slot; // there is none before it in another project
                currentSlot_ = slot;
            }
            requestedSlot_.Withdraw(); // was meant for the settings before
            ++stateNumber_;
        }
        for (int i = 0; i < SlotCount; ++i) {
            // The settings of the current slot are stored in the item itself by the base class
            // below. On loading, currentSlot_ must therefore be set before this loop.
            if (i == currentSlot_)
                continue;
            const YString name = GetSlotItemName(i);
            if (saving) {
                YXMLItem& child = item.GetOrCreateSubItem(name);
                child = slots_[i];
                child.SetName(name);
            } else if (const YXMLItem* child = item.FindSubItem(name); child && CanLoad(*child)) {
                slots_[i] = *child;
            }
        }
    });
    YAudioEffectPluginToAudioPluginMultiBandAdapter::Store(saving, item);
    // A second layer after the base class, because on loading GetAssignments must describe the
    // assignments of this project and not those before it.
    StoreLayer("Store", saving, [&] {
        if (!saving)
            foreignAssignments_ = item.HasAttribute("ForeignAssignments") ? GetAssignments() : YString();
        else if (HasForeignAssignments())
            item.SetAttributeInt("ForeignAssignments", 1);
    });
}

void YArbenloAudioEffectPlugin::StoreSettings(bool saving, YXMLItem& item)
{
    StoreLayer("YAudioEffectPluginToAudioPluginAdapter::StoreSettings", saving, [&] {
        if (saving) {
            item.SetAttributeDouble("LimiterSlope", slope_.GetValue());
            item.SetAttribute("LimiterMode", GetGainCompensationModeName(gainCompensation_));
            return;
        }
        // Missing attributes leave the slope and the mode as they are.
        if (item.HasAttribute("LimiterSlope"))
            slope_.SetLimitedValue(item.GetCachedAttribute().ToDouble());
        if (item.HasAttribute("LimiterMode"))
            gainCompensation_ = ParseGainCompensationModeName(item.GetCachedAttribute());
    });
    YAudioEffectPluginToAudioPluginMultiBandAdapter::StoreSettings(saving, item);
}

void YArbenloAudioEffectPlugin::CopySettings()
{
    Guarded("YArbenloAudioEffectPlugin::CopySettings", [this] {
        YXMLItem item(SettingsFormat);
        StorePresetData(item);
        item.SaveToClipboard(YClipboard::RegisterFormat(SettingsFormat));
    });
}

bool YArbenloAudioEffectPlugin::PasteSettings()
{
    // True is also the answer when reading the clipboard throws; false is left for settings that
    // LoadPresetData turns down.
    return Guarded("YArbenloAudioEffectPlugin::PasteSettings", true, [this] {
        YXMLItem item;
        item.LoadFromClipboard(YClipboard::RegisterFormat(SettingsFormat)); // throws when nothing of ours was copied
        return LoadPresetData(item);
    });
}

// --- Sound

void YArbenloAudioEffectPlugin::Process(float* const* inputs, float* const* outputs, int count)
{
    YAudioEffectPluginToAudioPluginMultiBandAdapter::Process(inputs, outputs, count);
    if (!meters_)
        return;
    for (int channel = 0; channel < processedChannels_; ++channel)
        meters_->ShowReduction(channel, processing_.GetStrongestReduction(channel));
}

void YArbenloAudioEffectPlugin::ProcessMaster(const float* const* sum, float* const* outputs, int count)
{
    // Shown as a gain factor: a peak of 2 gives 0.5, and peaks up to 1 give 1. The lower limit of
    // 1 also prevents a division by zero in silence.
    for (int channel = 0; meters_ && channel < processedChannels_; ++channel)
        meters_->ShowSaturation(channel, 1 / std::max(1.0f, MaxAbsValue(sum[channel], count)));
    YAudioEffectPluginToAudioPluginMultiBandAdapter::ProcessMaster(sum, outputs, count);
}
