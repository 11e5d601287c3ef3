/*
 * Joins a processing module to the plug-in that the host sees: it makes the parameters, saves and
 * loads the state, and turns MIDI and trigger parameters into parameter changes and preset steps.
 * Settings are loaded through TakeSettings, which calls StoreSettings under both locks; the same
 * methods save or load, depending on their first argument. Preset steps and controls heard for
 * learning aren't handled where they arrive. They wait in requestedStep_ and learned_ until DoWork
 * passes them to the event loop, or makes the step itself when nobody serves that loop.
 */
#include "plugin/effect_adapter.h"

#include "core/editor_link.h"
#include "dsp/decibels.h"
#include "dsp/xml_storer.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr int CurrentVersion = 0x070A00;
constexpr int VersionOfOldDocuments = 0x050300;

} // namespace

YAudioEffectPluginToAudioPluginAdapter::YAudioEffectPluginToAudioPluginAdapter()
    : midiControllers(*this), version_(CurrentVersion), learned_(Learned{})
{
    takesMIDIInput = true;
    presetStep_.AddHandler(*this, &YAudioEffectPluginToAudioPluginAdapter::OnPresetStep);
}

YAudioEffectPluginToAudioPluginAdapter::~YAudioEffectPluginToAudioPluginAdapter()
{
    StopWorker();
    Disconnect();
    DestroyEditor();
    adapters_.Clear(); // the module, which keeps those that it only lends, goes before the list
}

void YAudioEffectPluginToAudioPluginAdapter::Initialize(const YString& name, YPlugin::Interface* function)
{
    LoadModule(name, function);
    // The order is fixed: the group count comes from the loaded module, the default settings need
    // its parameters, and the worker starts when all of it is there.
    Complete(name, GetModule().GetInputGroupCount());
    {
        const StateChange change(*this);
        LoadDefaultSettings();
    }
    StartWorker();
}

void YAudioEffectPluginToAudioPluginAdapter::LoadModule(const YString& name, YPlugin::Interface* function)
{
    moduleHost_ = YPluginSystem::LoadPlugin(function, name);
    CreateModuleParameters(*moduleHost_, {}, FirstParameters);
}

void YAudioEffectPluginToAudioPluginAdapter::Complete(const YString& name, int inputGroups)
{
    pluginName = name;
    NamePins(inputGroups);
    midiControllers.CreateParameters();
    presetTriggers_.CreateParameters(*this);
    // Follows the creation of the parameters, since one made later would be missing from
    // parameterNames_ until the next rebuild.
    RebuildParameterIndex();
    triggerParameter = FindParameter("Preset trigger - next");
    // Without a maker presets_ stays null, so the methods here check it before they use it.
    if (const YPluginPresetsMaker maker = GetPluginPresetsMaker())
        presets_ = maker(*this, name);
}

void YAudioEffectPluginToAudioPluginAdapter::CreateModuleParameters(YAudioEffectPluginHost& host, const YString& prefix,
                                                                    int lowestOrder)
{
    CreateParameters(*this, parameterLock, host.GetEffect(), host.parameters, &host.panel, prefix, lowestOrder);
}

void YAudioEffectPluginToAudioPluginAdapter::RebuildParameterIndex()
{
    YAudioPlugin::RebuildParameterIndex();
    parameterNames_.Clear();
    for (int i = 0; i < GetParameterCount(); ++i)
        parameterNames_.Add(GetParameterID(i));
    parameterNames_.Sort();
    // MIDI assignments refer to parameters by name, so they are resolved again whenever the set of
    // parameters may have changed.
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
        StoreProcessing(saving, item);
        if (saving) {
            item.SetAttributeInt("Version", version_);
        } else {
            // A document without a number counts as VersionOfOldDocuments. The number read is kept
            // in version_, and Store writes that one when it saves.
            version_ =
                item.HasAttribute("Version") ? YXMLStorer::ToInt(item.GetCachedAttribute()) : VersionOfOldDocuments;
            midiControllers.Clear(); // a project has its own, or none
            presetTriggers_.Ignore();
        }
        const YXMLStorer storer{saving, item};
        storer.Store("ControllersEnabled", midiControllers.controllersEnabled, false);
        storer.Store("NoteControllersEnabled", midiControllers.notesEnabled, false);
        presetController.Store(saving, item.GetOrCreateSubItem("PreviousNextPresetController"));
    });
    StoreSettings(saving, item);
    // StoreSettings writes the index but doesn't read it. So settings taken from a preset or the
    // clipboard leave the index alone, while a whole project brings its own.
    if (!saving)
        RestorePresetIndex(item);
}

void YAudioEffectPluginToAudioPluginAdapter::StoreSettings(bool saving, YXMLItem& item)
{
    StoreLayer("YAudioEffectPluginToAudioPluginAdapter::StoreSettings", saving,
               [&] { saving ? GetModule().SaveToXML(item) : GetModule().LoadFromXML(item); });
    StoreStandardSettings(saving, item);
}

void YAudioEffectPluginToAudioPluginAdapter::RestorePresetIndex(const YXMLItem& item)
{
    if (presets_ && item.HasAttribute("CurrentPresetIndex"))
        presets_->SetCurrentIndex(YXMLStorer::ToInt(item.GetCachedAttribute()));
}

void YAudioEffectPluginToAudioPluginAdapter::StoreStandardSettings(bool saving, YXMLItem& item)
{
    if (!saving)
        requestedStep_.Withdraw(); // it would replace what is loaded now
    StoreLayer("YAudioEffectPluginToAudioPluginAdapter::StoreStandardSettings", saving, [&] {
        midiControllers.Store(saving, item);
        if (saving) {
            item.SetAttributeInt("CurrentPresetIndex", presets_ ? presets_->GetCurrentIndex() : 0);
        } else {
            // The assignments were just loaded with the names of their parameters and need the
            // parameters themselves before they can move anything.
            ResolveMIDIParameters();
            RefreshAllControls();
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
    // Checked before anything changes, so a refused item leaves the settings untouched.
    if (!IsOwnPreset(item))
        return false;
    TellHostOfChanges([&] {
        TakeSettings(item);
        requestedStep_.Finish();
    });
    return true;
}

void YAudioEffectPluginToAudioPluginAdapter::TakeSettings(const YXMLItem& item)
{
    YXMLItem copy = item; // loading completes it with what is missing
    // The editor lock is taken before the parameter lock. Code that needs both has to keep to this
    // order, or two threads could wait for each other forever.
    const YLockGuard guard(editorLock);
    {
        const YLockGuard soundGuard(parameterLock); // no block plays half of them
        StoreSettings(false, copy);
    }
    // The parameter lock is released by now, so it spans only the loading itself; the editor lock
    // is still held.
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
        ActualiseParameters();
    });
}

int YAudioEffectPluginToAudioPluginAdapter::GenerateRandomSettingsSmart()
{
    return Guarded("YAudioEffectPluginToAudioPluginAdapter::GenerateRandomSettingsSmart", 0, [&] {
        YXMLItem mixed;
        // The result is the number of choices that were mixed. It is 0 without presets, when
        // nothing was mixed, when LoadPresetData refused the mixture, or after an exception.
        const int choices = presets_ ? presets_->MixRandom(YSettingsKind::Unknown, mixed) : 0;
        return choices > 0 && LoadPresetData(mixed) ? choices : 0;
    });
}

YPluginParameterInfo* YAudioEffectPluginToAudioPluginAdapter::FindOutputGainParameter()
{
    const auto& infos = GetModule().parameters;
    // Takes the first parameter marked as output gain. Null means that the module has none, and
    // the methods below then answer false.
    const auto found = std::find_if(infos.begin(), infos.end(), [](const auto* info) { return info->outputGain; });
    return found == infos.end() ? nullptr : *found;
}

bool YAudioEffectPluginToAudioPluginAdapter::AddOutputGain(double factor)
{
    YPluginParameterInfo* const gain = FindOutputGainParameter();
    // The logarithm needs a positive factor: 0 would give minus infinity and a negative one no
    // number at all.
    if (!gain || !std::isfinite(factor) || factor <= 0)
        return false;
    // The factor becomes decibels on top of the present gain: 2 adds about 6.02 dB, 0.5 takes as
    // much away and 1 changes nothing.
    gain->SetLimitedValue(gain->GetValue() + 20 * std::log10(factor));
    GetModule().parametersChanged = true;
    RefreshAllControls();
    return true;
}

bool YAudioEffectPluginToAudioPluginAdapter::TakeMatchedGain()
{
    const YLockGuard guard(parameterLock); // both in the same block
    const bool isTaken = AddOutputGain(GetAGCGain());
    GiveBackGain();
    return isTaken;
}

bool YAudioEffectPluginToAudioPluginAdapter::FindOutputGain(YActionProgress& progress)
{
    const YPluginParameterInfo* const gain = FindOutputGainParameter();
    if (!gain)
        return false;
    // A saturator behind the gain makes less of it than was measured: the second half finds the rest.
    constexpr int Half = 20;
    // Measures over the time of one half: 20 steps of 100 ms are 2 seconds. Both halves together
    // take 40 steps, or 4 seconds, and the gain is taken over at steps 20 and 40.
    const YGainMeasurement measurement(*this, Half * YActionProgress::StepTime / 1000.0);
    const double before = gain->GetValue();
    // Holds the gain that this method set last, so that a different value tells of a change from
    // elsewhere.
    double found = before;
    for (int i = 1; i <= 2 * Half; ++i) {
        if (!progress.Step(i, 2 * Half)) {
            // Ending early puts the old gain back. With 0 dB before and -4 dB found after the
            // first half, the difference of 4 dB is added again. During the first half both are
            // equal, the factor is 1 and nothing moves.
            if (gain->GetValue() == found) // else other settings were loaded
                AddOutputGain(DecibelsToGain(before - found));
            return false;
        }
        if (i % Half == 0) {
            TakeMatchedGain();
            found = gain->GetValue();
        }
    }
    // A measurement that ends at the same gain counts as no change, even though it ran to the end.
    return found != before;
}

// --- MIDI and presets

int YAudioEffectPluginToAudioPluginAdapter::ProcessNote(const YNoteEvent& event)
{
    return Guarded("YAudioEffectPluginToAudioPluginAdapter::ProcessNote", 0, [&] {
        YAudioPlugin::ProcessNote(event);
        // Events count channels from 0, while assignments, preset steps and learning count from 1.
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
        // As a controller the bend runs from 0 to 1 instead of -1 to 1: at rest, 0 becomes 0.5.
        // ProcessPitchBend below gets the value unchanged.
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
        // Only the answer of the base class counts; that an assignment or a preset step used the
        // controller isn't reported.
        return isHandled;
    });
}

void YAudioEffectPluginToAudioPluginAdapter::HearController(int channel, int code, double value)
{
    midiControllers.ProcessController(channel, code, value);
    if (const int direction = presetController.Process(channel, code, value))
        StepPreset(direction);
    // A controller has no key, which -1 stands for; ProcessNote passes the real one.
    Learn(channel, code, -1);
}

void YAudioEffectPluginToAudioPluginAdapter::Learn(int channel, int code, int note)
{
    // Nothing is kept while nobody listens, or a control moved long ago would be learned as soon
    // as a handler is added.
    if (!OnMIDILearn.HasHandlers())
        return;
    Learned none;
    const Learned heard = {static_cast<uint8_t>(channel), static_cast<uint8_t>(code), static_cast<int8_t>(note), true};
    // The exchange succeeds only while learned_ is empty. The first control heard therefore stays
    // until DoWork fetches it, and those that follow in the meantime are dropped.
    learned_.compare_exchange_strong(none, heard); // keys send their pressure right behind
    WakeWorker();
}

void YAudioEffectPluginToAudioPluginAdapter::StepPreset(int direction)
{
    requestedStep_.Ask(direction);
    WakeWorker();
}

void YAudioEffectPluginToAudioPluginAdapter::OnPresetStep(const YOnNotifyParams&)
{
    // Cleared before the request is taken, so that one arriving while the step runs can post
    // another event.
    isStepPosted_ = false;
    const auto direction = requestedStep_.Begin();
    if (direction && presets_)
        presets_->Step(*direction);
    requestedStep_.Finish(); // also when there is no such preset
}

void YAudioEffectPluginToAudioPluginAdapter::HearTriggers()
{
    if (const int direction = presetTriggers_.Process())
        StepPreset(direction);
}

void YAudioEffectPluginToAudioPluginAdapter::InitEffect(int longestBlock)
{
    midiControllers.ForgetNotes();
    PrepareModule(GetModule(), longestBlock);
}

void YAudioEffectPluginToAudioPluginAdapter::PrepareModule(YAudioEffectPlugin& module, int longestBlock) const
{
    module.ReserveBlock(longestBlock);
    module.SetFormatAndUpdate(processedChannels_, sampleRate);
}

bool YAudioEffectPluginToAudioPluginAdapter::DoWork()
{
    bool isWaiting = YAudioPlugin::DoWork();
    // Without a served loop a posted event would find nobody to handle it, so the worker makes the
    // step on its own thread.
    if (!EditorLink.isLoopServed()) {
        OnPresetStep({this});
    } else if (requestedStep_.IsNew()) {
        isWaiting = true; // the editor may close before its thread comes to it
        // The worker may come by several times before the event is handled. The exchange lets only
        // the first pass post it.
        if (!isStepPosted_.exchange(true))
            presetStep_.Post(YEventProcessor::Global(), {this});
    }
    // Taking and emptying is one operation, so a control heard at the same moment isn't wiped out
    // unseen. When the loop isn't served, what was heard is dropped.
    if (const Learned learned = learned_.exchange({}); learned.isNew && EditorLink.isLoopServed())
        OnMIDILearn.Post(YEventProcessor::Global(),
                         {.channel = learned.channel, .code = learned.code, .note = learned.note});
    return isWaiting;
}
