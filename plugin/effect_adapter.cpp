#include "plugin/effect_adapter.h"

#include "core/editor_link.h"
#include "core/thread.h"
#include "dsp/xml_storer.h"
#include "plugin/settings_kind.h"
#include "values/audio_names.h"

#include <algorithm>

namespace {

constexpr int CurrentVersion = 0x070A00;
constexpr int VersionOfOldDocuments = 0x050300;
constexpr int TriggerOrder = 73;

} // namespace

YAudioEffectPluginToAudioPluginAdapter::YAudioEffectPluginToAudioPluginAdapter()
    : midiControllers(*this), version_(CurrentVersion)
{
    takesMIDIInput = true;
    presetStep_.AddHandler(*this, &YAudioEffectPluginToAudioPluginAdapter::OnPresetStep);
    triggers_[0].direction = -1;
    triggers_[1].direction = 1;
    triggers_[0].info.SetBool("Preset trigger - previous", {}, {}, false);
    triggers_[1].info.SetBool("Preset trigger - next", {}, {}, false);
    for (Trigger& trigger : triggers_)
        trigger.info.randomizable = false;
}

YAudioEffectPluginToAudioPluginAdapter::~YAudioEffectPluginToAudioPluginAdapter()
{
    StopWorker();
    Disconnect();
}

void YAudioEffectPluginToAudioPluginAdapter::OpenPresets(const YString& name)
{
    if (const YPluginPresetsMaker maker = GetPluginPresetsMaker())
        presets_ = maker(*this, name);
}

void YAudioEffectPluginToAudioPluginAdapter::CreateCustomFloatParameter(YPluginParameterInfo& info)
{
    CreateCustomParameter(*this, info, {}, info.order);
}

void YAudioEffectPluginToAudioPluginAdapter::CreateModuleParameters(YAudioEffectPluginHost& host, const YString& prefix)
{
    CreateParameters(*this, parameterLock, host.GetEffect(), host.parameters, &host.panel, prefix);
}

void YAudioEffectPluginToAudioPluginAdapter::CreatePresetTriggers()
{
    for (Trigger& trigger : triggers_)
        CreateCustomParameter(*this, trigger.info, {}, TriggerOrder);
}

void YAudioEffectPluginToAudioPluginAdapter::RebuildParameterIndex()
{
    YAudioPlugin::RebuildParameterIndex();
    parameterNames_.Clear();
    for (int i = 0; i < GetParameterCount(); ++i)
        parameterNames_.Add(GetParameterID(i));
    parameterNames_.Sort();
    ResolveMIDIParameters();
}

void YAudioEffectPluginToAudioPluginAdapter::ResolveMIDIParameters()
{
    midiControllers.ResolveParameters([this](const YString& name) { return FindParameter(name); });
}

// --- Settings

void YAudioEffectPluginToAudioPluginAdapter::Store(bool saving, YXMLItem& item)
{
    StoreLayer("YAudioEffectPluginToAudioPluginAdapter::Store", saving, [&] {
        const YXMLStorer storer{saving, item};
        int mode = GetChannelMode();
        if (saving) {
            item.SetAttributeInt("Version", version_);
            item.SetAttribute("ChannelMode", GetChannelModeName(mode));
            if (mode == Surround) {
                YString enables;
                for (const auto& enabled : surroundEnables)
                    enables.Append(enabled ? u'1' : u'0');
                item.SetAttribute("SurroundChannelsEnable", enables);
            }
        } else {
            version_ =
                item.HasAttribute("Version") ? YXMLStorer::ToInt(item.GetCachedAttribute()) : VersionOfOldDocuments;
            if (item.HasAttribute("ChannelMode"))
                mode = ParseChannelModeName(item.GetCachedAttribute());
            if (item.HasAttribute("EnableSurroundProcessing"))
                mode = item.GetCachedAttribute().ToInteger() != 0 ? Surround : LeftRight;
            const YString enables = item.GetAttribute("SurroundChannelsEnable");
            for (int i = 0; mode == Surround && i < std::min<int>(enables.Length(), GroupStride); ++i)
                surroundEnables[i] = enables[i] == u'1';
            SetChannelMode(mode == Surround && hostGroupSize <= 2 ? static_cast<int>(LeftRight) : mode);
        }
        storer.Store("ControllersEnabled", midiControllers.controllersEnabled, false);
        storer.Store("NoteControllersEnabled", midiControllers.notesEnabled, false);
        presetController.Store(saving, item.GetOrCreateSubItem("PreviousNextPresetController"));
        storer.Store("Bypass", bypass, false);
        storer.Store("MaxLFOBlockSize", rampStep, 256, 1, 2048);
    });
    StoreSettings(saving, item);
    if (!saving)
        RestorePresetIndex(item);
}

void YAudioEffectPluginToAudioPluginAdapter::RestorePresetIndex(const YXMLItem& item)
{
    if (presets_ && item.HasAttribute("CurrentPresetIndex"))
        presets_->SetCurrentIndex(YXMLStorer::ToInt(item.GetCachedAttribute()));
}

void YAudioEffectPluginToAudioPluginAdapter::StoreStandardSettings(bool saving, YXMLItem& item)
{
    if (!saving)
        pendingStep_ = 0; // asked for before, it would replace what is loaded now
    StoreLayer("YAudioEffectPluginToAudioPluginAdapter::StoreStandardSettings", saving, [&] {
        midiControllers.Store(saving, item);
        if (saving) {
            item.SetAttributeInt("CurrentPresetIndex", presets_ ? presets_->GetCurrentIndex() : 0);
        } else {
            ResolveMIDIParameters();
            ignoresTriggers_ = true;
        }
    });
}

bool YAudioEffectPluginToAudioPluginAdapter::StorePresetData(YXMLItem& item)
{
    const YLockGuard guard(editorLock);
    StoreSettings(true, item);
    return true;
}

bool YAudioEffectPluginToAudioPluginAdapter::LoadPresetData(const YXMLItem& item)
{
    if (!IsOwnPreset(item))
        return false;
    TellHostOfChanges([&] { TakeSettings(item); });
    return true;
}

bool YAudioEffectPluginToAudioPluginAdapter::IsOwnPreset(const YXMLItem& settings) const
{
    return GetSettingsKind(settings) == YSettingsKind::Plugin;
}

void YAudioEffectPluginToAudioPluginAdapter::TakeSettings(const YXMLItem& item)
{
    YXMLItem copy = item; // loading completes it with what is missing
    const YLockGuard guard(editorLock);
    {
        const YLockGuard soundGuard(parameterLock); // no block plays half of them
        StoreSettings(false, copy);
    }
    if (NeedsRebuild())
        InitProcessing();
    else
        MatchGain();
}

void YAudioEffectPluginToAudioPluginAdapter::GenerateRandomSettings(double amount)
{
    ChangeParameters([&] {
        for (const auto& adapter : adapters_) {
            if (adapter->CanRandomize())
                adapter->Randomize(amount);
        }
    });
}

bool YAudioEffectPluginToAudioPluginAdapter::TakeMatchedGain()
{
    const YLockGuard guard(parameterLock); // both in the same block
    const bool isTaken = AddOutputGain(GetAGCGain());
    GiveBackGain();
    return isTaken;
}

void YAudioEffectPluginToAudioPluginAdapter::FindOutputGain(YActionProgress* progress)
{
    if (IsMeasuringGain() || IsAGC()) {
        TakeMatchedGain();
        return;
    }
    struct Measurement {
        explicit Measurement(YAudioPlugin& plugin) : plugin(plugin) { plugin.SetMeasuringGain(true); }
        ~Measurement() { plugin.SetMeasuringGain(false); }
        YAudioPlugin& plugin;
    };
    const Measurement measurement(*this);
    constexpr int Steps = 40;
    for (int i = 1; i <= Steps; ++i) {
        if (!progress)
            YSleep(YActionProgress::StepTime);
        else if (!progress->Step(i, Steps))
            return;
    }
    TakeMatchedGain();
}

// --- MIDI and presets

int YAudioEffectPluginToAudioPluginAdapter::ProcessNote(const YNoteEvent& event)
{
    return Guarded("YAudioEffectPluginToAudioPluginAdapter::ProcessNote", 0, [&] {
        YAudioPlugin::ProcessNote(event);
        const int channel = event.channel + 1;
        if (presetController.IsStepNote(channel, event.on))
            StepPreset(1);
        midiControllers.ProcessNote(event, pitchBend_);
        Learn(channel, NoteOnCode, event.key);
        return 0;
    });
}

void YAudioEffectPluginToAudioPluginAdapter::ProcessAftertouch(int delta, double time, int channel, int key,
                                                               double value)
{
    Guarded("YAudioEffectPluginToAudioPluginAdapter::ProcessAftertouch", [&] {
        YAudioPlugin::ProcessAftertouch(delta, time, channel, key, value);
        HearController(channel + 1, AftertouchCode, value);
    });
}

void YAudioEffectPluginToAudioPluginAdapter::ProcessPitchBend(int delta, double time, int channel, double value)
{
    Guarded("YAudioEffectPluginToAudioPluginAdapter::ProcessPitchBend", [&] {
        YAudioPlugin::ProcessPitchBend(delta, time, channel, value);
        HearController(channel + 1, PitchBendCode, (value + 1) / 2);
        midiControllers.ProcessPitchBend(channel + 1, value);
    });
}

bool YAudioEffectPluginToAudioPluginAdapter::ProcessMIDIController(int delta, double time, int channel, int controller,
                                                                   double value)
{
    return Guarded("YAudioEffectPluginToAudioPluginAdapter::ProcessMIDIController", false, [&] {
        const bool isHandled = YAudioPlugin::ProcessMIDIController(delta, time, channel, controller, value);
        HearController(channel + 1, controller, value);
        return isHandled;
    });
}

void YAudioEffectPluginToAudioPluginAdapter::HearController(int channel, int code, double value)
{
    midiControllers.ProcessController(channel, code, value);
    if (const int direction = presetController.Process(channel, code, value))
        StepPreset(direction);
    Learn(channel, code, -1);
}

void YAudioEffectPluginToAudioPluginAdapter::Learn(int channel, int code, int note)
{
    if (!OnMIDILearn.HasHandlers())
        return;
    const uint32_t message = 1u << 31 | static_cast<uint32_t>(channel) << 16 | static_cast<uint32_t>(code) << 8 |
                             static_cast<uint32_t>(note & 0xFF);
    uint32_t none = 0;
    learned_.compare_exchange_strong(none, message); // keys send their pressure right behind
    WakeWorker();
}

void YAudioEffectPluginToAudioPluginAdapter::StepPreset(int direction)
{
    pendingStep_ = direction;
    WakeWorker();
}

void YAudioEffectPluginToAudioPluginAdapter::OnPresetStep(const YOnNotifyParams&)
{
    isStepPosted_ = false;
    TakePresetStep();
}

void YAudioEffectPluginToAudioPluginAdapter::TakePresetStep()
{
    const int direction = pendingStep_.exchange(0);
    if (direction != 0 && presets_)
        presets_->Step(direction);
}

void YAudioEffectPluginToAudioPluginAdapter::BeginBlock()
{
    const bool ignores = ignoresTriggers_.exchange(false);
    for (Trigger& trigger : triggers_) {
        const bool isOn = trigger.info.toggle.value;
        if (isOn && !trigger.last && !ignores)
            StepPreset(trigger.direction);
        trigger.last = isOn;
    }
}

void YAudioEffectPluginToAudioPluginAdapter::InitEffect(int)
{
    midiControllers.ForgetNotes();
}

bool YAudioEffectPluginToAudioPluginAdapter::DoWork()
{
    bool isWaiting = YAudioPlugin::DoWork();
    if (!EditorLink.isLoopServed()) {
        TakePresetStep();
    } else if (pendingStep_ != 0) {
        isWaiting = true; // the editor may close before its thread comes to it
        if (!isStepPosted_.exchange(true))
            presetStep_.Post(YEventProcessor::Global(), {this});
    }
    if (const uint32_t learned = learned_.exchange(0); learned != 0 && EditorLink.isLoopServed()) {
        YOnMIDILearnParams params;
        params.channel = static_cast<int>(learned >> 16 & 0xFF);
        params.code = static_cast<int>(learned >> 8 & 0xFF);
        params.note = static_cast<int8_t>(learned & 0xFF);
        OnMIDILearn.Post(YEventProcessor::Global(), params);
    }
    return isWaiting;
}
