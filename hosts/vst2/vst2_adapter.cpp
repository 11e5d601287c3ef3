/*
 * Presents a YAudioPlugin to VST 2 hosts as an Effect, whose function pointers find their adapter
 * again through its object field. Create makes both, and the host's Close deletes them. Requests
 * pass from the static Dispatch to the member of that name, and what is left over goes to
 * DispatchEditor. For each block, Process reads the transport, lets the plug-in work, sends its
 * MIDI events and then reports parameter edits. For one kind of host, edits wait for that last
 * step; other hosts hear of them at once.
 */
#include "hosts/vst2/vst2_adapter.h"

#include "core/format.h"
#include "hosts/editor_view.h"
#include "hosts/transport.h"

#include <algorithm>
#include <cmath>
#include <cstring>
#include <string_view>
#include <utility>

using namespace vst2;

namespace {

constexpr int LongestText = 24; // hosts don't tell how long their buffers are
constexpr size_t LongestEventQueue = 1024;

// Hosts answer an automation with the same value, on the thread that sent it.
thread_local const YAudioPluginVSTAdapter* sender = nullptr;

void CopyText(const YString& text, void* target, int longest)
{
    if (!target)
        return;
    const YSharedBufferPtr bytes = text.Mid(0, longest).ToNarrow(true);
    std::memcpy(target, bytes.Data(), static_cast<size_t>(bytes.Size()));
}

// Runs while the adapter is still being built, so the effect isn't filled in yet. The buffer
// starts as zeros, so a host that writes nothing compares as an empty name.
bool IsArdour(HostCallback host, Effect& effect)
{
    char vendor[256] = {};
    host(&effect, HostGetVendor, 0, 0, vendor, 0);
    return std::string_view(vendor) == "Linux Audio Systems";
}

} // namespace

Effect* YAudioPluginVSTAdapter::Create(HostCallback host, const YPluginIdentity& identity)
{
    return Guarded("VST Plugin main", static_cast<Effect*>(nullptr), [&]() -> Effect* {
        // No effect exists yet, so the host is asked with a null one. Version 0 means that no
        // usable host is there.
        if (!host || host(nullptr, HostVersion, 0, 0, nullptr, 0) == 0)
            return nullptr;
        const ModuleUser module; // the plug-in needs it while it is made
        std::unique_ptr<YAudioPlugin> plugin = module ? identity.create() : nullptr;
        if (!plugin) {
            TraceMessage("Error creating Vst plugin object.");
            return nullptr;
        }
        // The host gets only the effect inside the adapter. From here on the adapter lives until
        // the host sends Close.
        return &(new YAudioPluginVSTAdapter(host, identity, std::move(plugin)))->effect_;
    });
}

// Members are initialised in the order in which the class declares them. edits_ must come before
// plugin_, which empties the pointer that the parameter count is read through.
YAudioPluginVSTAdapter::YAudioPluginVSTAdapter(HostCallback host, const YPluginIdentity& identity,
                                               std::unique_ptr<YAudioPlugin> plugin)
    : host_(host), edits_(static_cast<size_t>(plugin->GetParameterCount())),
      reportsEditsInBlocks_(IsArdour(host, effect_)), plugin_(std::move(plugin))
{
    // Both queues get their full room now, and swapping them later keeps it, so adding an event
    // while sound is processed allocates nothing.
    events_.reserve(LongestEventQueue);
    sentEvents_.reserve(LongestEventQueue);
    // Room for the list's head and a pointer to each event that the queue can hold.
    eventList_.resize(sizeof(EventList) + LongestEventQueue * sizeof(Event*));
    plugin_->SetHostAdapter(this, "VST");
    const int64_t version = CallHost(HostVersion);
    // Each group shrinks to two channels. This must happen before Describe, which tells the host
    // the channel counts.
    if (version < 2300 && plugin_->hostGroupSize > 2) {
        // Older hosts know nothing of surround.
        plugin_->inputNames.Truncate(2 * plugin_->GetInputGroupCount());
        plugin_->outputNames.Truncate(2 * plugin_->GetOutputGroupCount());
        plugin_->hostGroupSize = 2;
    }
    Describe(identity);
    // Comes last: it calls the host with the effect, which must be complete by then.
    Resume();
}

void YAudioPluginVSTAdapter::Describe(const YPluginIdentity& identity)
{
    effect_.signature = EffectSignature;
    effect_.dispatcher = Dispatch;
    effect_.process = [](Effect* effect, float** inputs, float** outputs, int32_t count) {
        Get(effect).Process(inputs, outputs, count, false);
    };
    effect_.processReplacing = [](Effect* effect, float** inputs, float** outputs, int32_t count) {
        Get(effect).Process(inputs, outputs, count, true);
    };
    effect_.setParameter = [](Effect* effect, int32_t index, float value) { Get(effect).SetParameter(index, value); };
    effect_.getParameter = [](Effect* effect, int32_t index) { return Get(effect).GetParameter(index); };
    effect_.parameterCount = plugin_->GetParameterCount();
    effect_.inputCount = plugin_->inputNames.Count();
    effect_.outputCount = plugin_->outputNames.Count();
    effect_.flags = HasProcessReplacing | StateAsChunks | (plugin_->GetEditorMaker() ? HasEditor : 0);
    effect_.unused3 = 1;
    // Get relies on this for each call from the host.
    effect_.object = this;
    effect_.uniqueID = FourCharacters(identity.code);
    effect_.version = 1;
}

// Called after whatever may have changed the latency, in the editor's calls as well as in Process,
// so the host finds the current value in the effect.
void YAudioPluginVSTAdapter::PublishLatency()
{
    StoreShared(effect_.initialDelay, plugin_->GetLatency());
}

YAudioPluginVSTAdapter& YAudioPluginVSTAdapter::Get(Effect* effect)
{
    return *static_cast<YAudioPluginVSTAdapter*>(effect->object);
}

int64_t YAudioPluginVSTAdapter::CallHost(int32_t opcode, int32_t index, int64_t value, void* pointer, float opt)
{
    return host_(&effect_, opcode, index, value, pointer, opt);
}

int64_t YAudioPluginVSTAdapter::Dispatch(Effect* effect, int32_t opcode, int32_t index, int64_t value, void* pointer,
                                         float opt)
{
    YAudioPluginVSTAdapter& adapter = Get(effect);
    // Handled before everything else, because the common way out below would still use the deleted
    // adapter.
    if (opcode == Close) {
        Guarded("YAudioPluginVSTAdapter::close", [&] { delete &adapter; });
        return 1; // the effect is gone with it
    }
    // Everything that needs the adapter is done before the windows get their time, and the return
    // skips the PublishLatency at the end.
    if (opcode == EditorIdle) {
        adapter.PublishLatency();
        if (adapter.settingsWatch_.TakeChange(*adapter.plugin_))
            adapter.ReportChangedSettings();
        // Serves the windows of all instances. In answer to one of them the host may delete this effect.
        Guarded("YAudioPluginVSTAdapter::idle", IdleEditor);
        return 0;
    }
    const int64_t answer = Guarded("YAudioPluginVSTAdapter::dispatcher", int64_t{0},
                                   [&] { return adapter.Dispatch(opcode, index, value, pointer, opt); });
    adapter.PublishLatency();
    return answer;
}

int64_t YAudioPluginVSTAdapter::Dispatch(int32_t opcode, int32_t index, int64_t value, void* pointer, float opt)
{
    // Serves both texts that the plug-in gives by index alone. An unknown index yields an empty
    // text, so the host's buffer doesn't keep old content.
    const auto copyParameterText = [&](YString (YAudioPlugin::*getText)(int) const) {
        CopyText(IsParameter(index) ? ((*plugin_).*getText)(index) : YString(), pointer, LongestText);
        return 0;
    };
    switch (opcode) {
    // The programs have no names.
    case GetProgramName:
    case GetProgramNameIndexed:
        CopyText({}, pointer, LongestText);
        return 0;
    case GetParameterUnit:
        return copyParameterText(&YAudioPlugin::GetParameterUnitsName);
    case GetParameterText:
        return copyParameterText(&YAudioPlugin::GetParameterValueName);
    case GetParameterName:
        CopyText(IsParameter(index) ? plugin_->GetShortParameterID(index, LongestText) : YString(), pointer,
                 LongestText);
        return 0;
    case SetSampleRate:
        // Rates of 100 Hz and less, infinity and NaN leave the earlier rate standing.
        if (opt > 100 && std::isfinite(opt))
            plugin_->SetSampleRate(opt);
        return 0;
    case SetActive:
        // SetParameter looks at this, too: only an active plug-in prefers its own waiting edits to
        // the host's values.
        isActive_ = value != 0;
        if (isActive_)
            Resume();
        return 0;
    case Identify:
        return IdentifyAnswer;
    case vst2::GetChunk:
        return GetChunk(static_cast<void**>(pointer));
    case vst2::SetChunk:
        return SetChunk(pointer, value);
    case vst2::ProcessEvents:
        return ProcessEvents(static_cast<const EventList*>(pointer));
    case CanBeAutomated:
        return 1;
    case GetInputProperties:
        return pointer && DescribePin(plugin_->inputNames, index, *static_cast<PinProperties*>(pointer));
    case GetOutputProperties:
        return pointer && DescribePin(plugin_->outputNames, index, *static_cast<PinProperties*>(pointer));
    case vst2::SetSpeakerArrangement:
        // The input arrangement's address arrives as a number, the output's as a pointer. Either
        // may be null.
        return SetSpeakerArrangement(reinterpret_cast<const SpeakerArrangement*>(value),
                                     static_cast<const SpeakerArrangement*>(pointer));
    case GetSpeakerArrangement:
        // The host gets null for both arrangements, and 0 says that there is no answer.
        if (value)
            *reinterpret_cast<void**>(value) = nullptr;
        if (pointer)
            *static_cast<void**>(pointer) = nullptr;
        return 0;
    case GetEffectName:
        CopyText(plugin_->pluginName, pointer, 31);
        return 1;
    case GetProductName:
        CopyText(plugin_->pluginName, pointer, 63);
        return 1;
    case GetVendorName:
        CopyText(plugin_->makerName, pointer, 63);
        return 1;
    case GetVendorVersion:
        return 1;
    case vst2::CanDo:
        return pointer ? CanDo(static_cast<const char*>(pointer)) : 0;
    case GetInterfaceVersion:
        return InterfaceVersion;
    default:
        return DispatchEditor(opcode, index, value, pointer);
    }
}

int64_t YAudioPluginVSTAdapter::DispatchEditor(int32_t opcode, int32_t index, int64_t value, void* pointer)
{
    switch (opcode) {
    case GetEditorRectangle: {
        // Hosts ask for the size before they open the editor, so the editor is made here already.
        if (!pointer || !PrepareEditor(*plugin_))
            return 0;
        const YEditorSize size = GetViewSize(*plugin_);
        // The order is top, left, bottom, right. The host gets a pointer to this member, which
        // stays valid after the call.
        editorRectangle_ = {0, 0, static_cast<int16_t>(size.height), static_cast<int16_t>(size.width)};
        *static_cast<EditorRectangle**>(pointer) = &editorRectangle_;
        return 1;
    }
    case vst2::OpenEditor:
        // The interface's opcodes have the same names as the functions for the view, so the
        // leading colons are needed here and below.
        return ::OpenEditor(*plugin_, reinterpret_cast<uintptr_t>(pointer));
    case vst2::CloseEditor: {
        // Asked before the editor closes, since the comparison needs an open one. The host hears
        // of the change only after the closing.
        const bool hasChanged = settingsWatch_.End(*plugin_);
        ::CloseEditor(*plugin_);
        if (hasChanged)
            ReportChangedSettings();
        return 0;
    }
    case KeyDown:
    case KeyUp:
        // The virtual key comes in value and the character in index.
        return ProcessVSTKeyDown(*plugin_, opcode == KeyDown, static_cast<int>(value), index);
    default:
        return 0;
    }
}

// Runs once at the end of the constructor and again whenever the host activates the plug-in.
void YAudioPluginVSTAdapter::Resume()
{
    if (plugin_->takesMIDIInput)
        CallHost(HostWantEvents, 0, 1);
    plugin_->StartProcessing();
    PublishLatency();
}

// --- Parameters

void YAudioPluginVSTAdapter::SetParameter(int index, float value)
{
    // Drops the host's echo of a value that this adapter is just sending. As sender belongs to the
    // thread, values from other threads still get through meanwhile.
    if (!IsParameter(index) || sender == this)
        return;
    if (isActive_ && edits_[static_cast<size_t>(index)].hasNewValue)
        return; // automation from before an edit, which the host hears of after this block
    plugin_->SetParameterIfChanged(index, value, false); // hosts write back what they have read, as 32-bit numbers
    PublishLatency();
}

float YAudioPluginVSTAdapter::GetParameter(int index)
{
    return IsParameter(index) ? static_cast<float>(plugin_->GetParameter(index)) : 0.0f;
}

void YAudioPluginVSTAdapter::SendAutomation(int index, double value)
{
    if (!IsParameter(index))
        return;
    // Reports first and notes the time afterwards, so the settings watch takes the state that goes
    // with this edit as known to the host.
    ReportValue(index, value);
    settingsWatch_.OnHostKnows();
}

void YAudioPluginVSTAdapter::ReportValue(int index, double value)
{
    Edit& edit = edits_[static_cast<size_t>(index)];
    // Only a mark is left here. ReportEdit reads the value when its turn comes, so several moves
    // between two blocks become one.
    if (reportsEditsInBlocks_) {
        // The mark must come before the common flag. The other way round, ReportEdits could take
        // the flag, find no mark and leave the edit lying.
        edit.hasNewValue = true;
        hasEditsToReport_ = true;
        CallHost(HostUpdateDisplay); // there may be no block before it closes the project
        return;
    }
    const bool isHeld = edit.isHeld;
    // A held parameter already has its gesture open. A single change gets one of its own, so the
    // host sees a complete edit.
    if (!isHeld)
        BeginGesture(index);
    Automate(index, value);
    if (!isHeld)
        EndGesture(index);
}

void YAudioPluginVSTAdapter::Automate(int index, double value)
{
    // Restores the earlier sender instead of clearing it, because calls can nest: one adapter's
    // automation may make the host move another's parameter, which sends automation in turn.
    const YAudioPluginVSTAdapter* const before = std::exchange(sender, this);
    CallHost(HostAutomate, index, 0, nullptr, static_cast<float>(value));
    sender = before;
}

void YAudioPluginVSTAdapter::ReportChangedSettings()
{
    // Some hosts take only automation for a change.
    if (const int trigger = plugin_->triggerParameter; IsParameter(trigger))
        ReportValue(trigger, plugin_->GetParameter(trigger));
    // Comes last, when nothing of the adapter is needed any more.
    CallHost(HostUpdateDisplay); // some serve the editor meanwhile
}

void YAudioPluginVSTAdapter::SetHeld(int index, bool isHeld)
{
    // The exchange lets only a real change through, so a repeated call opens no second gesture and
    // closes none twice.
    if (!IsParameter(index) || edits_[static_cast<size_t>(index)].isHeld.exchange(isHeld) == isHeld)
        return;
    // ReportEdits compares the new state with wasHeld in the next block and begins or ends the
    // gesture there.
    if (reportsEditsInBlocks_)
        hasEditsToReport_ = true;
    else
        CallHost(isHeld ? HostBeginEdit : HostEndEdit, index);
}

void YAudioPluginVSTAdapter::ReportEdits(int count)
{
    // Each sample played pays for edits, and the savings are capped. If SamplesPerEdit were 256, a
    // block of 512 would pay for two edits of untouched parameters.
    samplesForEdits_ = std::min(samplesForEdits_ + count, MostEditsAtOnce * SamplesPerEdit);
    // Taken before the loop, so an edit that arrives during it raises the flag again for the next
    // block.
    if (!hasEditsToReport_.exchange(false))
        return;
    const int parameterCount = plugin_->GetParameterCount();
    const int first = nextEdit_; // behind the last one, or those that move all the time would keep the others waiting
    // Goes round once, beginning at the saved place: with five parameters and a start at 3 the
    // order is 3, 4, 0, 1, 2. The start may equal the count, which the remainder turns into 0.
    // Without parameters the loop doesn't run.
    for (int i = first; i < first + parameterCount; ++i) {
        const int index = i % parameterCount;
        const Edit& edit = edits_[static_cast<size_t>(index)];
        const bool isTouched = edit.isHeld || edit.wasHeld; // then the host may record each of its moves
        // The savings are used up. The parameter keeps its mark, and the flag makes the next block
        // look again.
        if (!isTouched && samplesForEdits_ < SamplesPerEdit) {
            hasEditsToReport_ = true;
        } else if (ReportEdit(index) && !isTouched) {
            // Only a value that was really sent costs something, and held parameters go free.
            samplesForEdits_ -= SamplesPerEdit;
            nextEdit_ = index + 1;
        }
    }
}

// A single change gives begin, value and end in one block. A grabbed parameter gives begin, then
// values block by block, and end once it is let go. Answers whether a value was sent.
bool YAudioPluginVSTAdapter::ReportEdit(int index)
{
    Edit& edit = edits_[static_cast<size_t>(index)];
    const bool isHeld = edit.isHeld;
    const bool wasHeld = std::exchange(edit.wasHeld, isHeld);
    // Cleared before the value is read: a change in between marks the parameter anew and is sent
    // again, not lost.
    const bool hasNewValue = edit.hasNewValue.exchange(false);
    if (!wasHeld && (isHeld || hasNewValue))
        CallHost(HostBeginEdit, index);
    if (hasNewValue)
        Automate(index, plugin_->GetParameter(index));
    if (!isHeld && (wasHeld || hasNewValue))
        CallHost(HostEndEdit, index);
    return hasNewValue;
}

// --- Sound

void YAudioPluginVSTAdapter::Process(float** inputs, float** outputs, int count, bool replace)
{
    Guarded(replace ? "YAudioPluginVSTAdapter::processReplacing" : "YAudioPluginVSTAdapter::process", [&] {
        // Without samples or outputs nothing is done, and waiting events and edits stay for the
        // next block.
        if (count <= 0 || !outputs)
            return;
        // The plug-in works with the transport during the block, so it is read first.
        ReadTransport();
        plugin_->SetExporting(CallHost(HostGetProcessLevel) == ProcessLevelExport);
        const int groupSize = plugin_->hostGroupSize;
        const float* inputPlaces[YAudioPlugin::MaximumGroups * YAudioPlugin::GroupStride] = {};
        float* outputPlaces[YAudioPlugin::MaximumGroups * YAudioPlugin::GroupStride] = {};
        // The host numbers the channels of all groups without gaps, but the plug-in expects each
        // group at a fixed distance. With two channels a group, channel 3 goes to place 1 *
        // GroupStride + 1. Places without a channel stay null.
        const auto regroup = [groupSize](auto* places, const auto* channels, int groups) {
            for (int i = 0; channels && i < groups * groupSize; ++i)
                places[i / groupSize * YAudioPlugin::GroupStride + i % groupSize] = channels[i];
        };
        regroup(inputPlaces, inputs, plugin_->GetInputGroupCount());
        regroup(outputPlaces, outputs, plugin_->GetOutputGroupCount());
        plugin_->ProcessBuffers(inputPlaces, outputPlaces, count, replace);
        // Events that the plug-in has just made still leave with the block that they belong to.
        SendQueuedEvents();
        ReportEdits(count);
        PublishLatency();
    });
}

void YAudioPluginVSTAdapter::ReadTransport()
{
    YTransportFlags& transport = plugin_->transport;
    // A plug-in without use for the transport saves the call to the host.
    if (!plugin_->wantsTransport) {
        transport.isKnown = true;
        return;
    }
    const auto* time = reinterpret_cast<const TimeInfo*>(CallHost(HostGetTime, 0, 0x3EC7));
    // A host without an answer leaves the earlier transport as it is.
    if (!time)
        return;
    transport.isKnown = true;
    TakeTransport(*time);
    // A cycle that ends where it starts, or before, counts as none, and -1 marks that.
    const bool hasCycle = (time->flags & CycleValid) != 0 && time->cycleEnd - 1e-20 > time->cycleStart;
    plugin_->cycleStart = hasCycle ? time->cycleStart : -1;
    plugin_->cycleEnd = hasCycle ? time->cycleEnd : -1;
    // Comes after TakeTransport, as it compares the new song position with the last one.
    UpdatePlayState(transport, (time->flags & TransportPlaying) != 0, plugin_->songPosition, lastSongPosition_);
}

void YAudioPluginVSTAdapter::TakeTransport(const TimeInfo& time)
{
    if ((time.flags & QuarterPositionValid) != 0)
        plugin_->songPosition = time.quarterPosition;
    if ((time.flags & TempoValid) != 0)
        SetTempo(*plugin_, time.tempo);
    // Must come before the bar's start, which is rounded with the new denominator.
    if ((time.flags & SignatureValid) != 0)
        SetSignature(*plugin_, time.numerator, time.denominator);
    if ((time.flags & BarStartValid) != 0)
        plugin_->barStart = RoundBarStart(time.barStart, plugin_->denominator);
}

int64_t YAudioPluginVSTAdapter::ProcessEvents(const EventList* events)
{
    if (!events || events->count <= 0)
        return 1;
    // Events arrive ahead of the block they belong to, so position and tempo are refreshed for
    // them. The play state is left to ReadTransport, which would otherwise miss a jump.
    if (const auto* time = reinterpret_cast<const TimeInfo*>(CallHost(HostGetTime, 0, 0x2E00)))
        TakeTransport(*time);
    // The host counts frames at its own rate: with a factor of 2, frame 100 becomes 200.
    const int factor = plugin_->GetUpsamplingFactor();
    Event* const* const list = events->events;
    for (int i = 0; i < events->count; ++i) {
        // Missing entries and events of other types are passed over.
        if (list[i] && list[i]->type == MIDIEventType)
            plugin_->ProcessMIDIEvent(list[i]->frame * factor, reinterpret_cast<const MIDIEvent*>(list[i])->bytes);
    }
    return 1;
}

void YAudioPluginVSTAdapter::GenerateMIDIEvent(int delta, const uint8_t* bytes)
{
    const YLockGuard guard(eventLock_);
    // A full queue drops further events, as growing it would allocate.
    if (events_.size() == LongestEventQueue)
        return; // the audio thread allocates nothing
    MIDIEvent event{};
    event.type = MIDIEventType;
    event.byteSize = sizeof(MIDIEvent);
    event.frame = delta;
    // Copies four bytes in each case, so the caller must provide that many.
    std::copy_n(bytes, 4, event.bytes);
    events_.push_back(event);
}

void YAudioPluginVSTAdapter::SendQueuedEvents()
{
    {
        const YLockGuard guard(eventLock_);
        if (events_.empty())
            return;
        // sentEvents_ is empty here, so the swap leaves an empty queue with its room intact. The
        // host is then called without the lock, and new events can be queued meanwhile.
        events_.swap(sentEvents_);
    }
    // The list is built in the storage set aside in the constructor, and its pointers run on into
    // the room behind its head.
    auto* list = new (eventList_.data()) EventList{};
    list->count = static_cast<int32_t>(sentEvents_.size());
    Event** next = list->events;
    for (MIDIEvent& event : sentEvents_)
        *next++ = reinterpret_cast<Event*>(&event);
    CallHost(HostProcessEvents, 0, 0, list);
    // The list points into this queue, so it may be emptied only after the host has returned.
    sentEvents_.clear();
}

void YAudioPluginVSTAdapter::ReportLatency()
{
    TraceMessage(Format("Latency: {0}", plugin_->GetLatency()));
    // Must come before the call: the host may read the delay from the effect in answer to it.
    PublishLatency();
    CallHost(HostIOChanged);
}

// --- State

int64_t YAudioPluginVSTAdapter::GetChunk(void** data)
{
    // The host gets a pointer into chunk_, not a copy, so the data last until the next GetChunk or
    // the end of the adapter. 0 means that there is no state.
    if (!data || !plugin_->SaveState(chunk_))
        return 0;
    *data = const_cast<uint8_t*>(chunk_.Data());
    return chunk_.Size();
}

int64_t YAudioPluginVSTAdapter::SetChunk(const void* data, int64_t size)
{
    // What the host loads it needn't be told of, so the settings watch won't report the
    // difference.
    settingsWatch_.OnHostKnows();
    return plugin_->LoadState(data, size);
}

// --- Channels and abilities

bool YAudioPluginVSTAdapter::DescribePin(const YArray<YString>& names, int index, PinProperties& pin) const
{
    // False tells a host that counts the pins that it has passed the last one.
    if (index < 0 || index >= names.Count())
        return false;
    CopyText(names[index], pin.label, 63);
    switch (plugin_->hostGroupSize) {
    case 1:
        pin.flags = PinIsActive;
        pin.arrangement = ArrangementMono;
        break;
    case 2:
        pin.flags = PinIsActive | PinIsStereo;
        pin.arrangement = ArrangementStereo;
        break;
    default:
        pin.flags = PinIsActive | PinUsesArrangement;
        pin.arrangement = Arrangement80Music;
    }
    return true;
}

bool YAudioPluginVSTAdapter::SetSpeakerArrangement(const SpeakerArrangement* input, const SpeakerArrangement* output)
{
    const int inputs = plugin_->inputNames.Count();
    // More channels than there are pins are refused, and the earlier counts stay.
    if ((input && input->channelCount > inputs) || (output && output->channelCount > plugin_->outputNames.Count()))
        return false;
    const int groupSize = plugin_->hostGroupSize;
    // Without one full input group the count is 0, and -1 means that the host named no input
    // arrangement. Otherwise it is held to one group: with two channels a group, 6 becomes 2.
    const int connectedInputs = inputs < groupSize ? 0 : input ? std::clamp(input->channelCount, 0, groupSize) : -1;
    // The output always has at least one channel, also when the host names no arrangement.
    plugin_->SetChannelCounts(connectedInputs, output ? std::clamp(output->channelCount, 1, groupSize) : 1);
    return true;
}

// Answers 1 for yes, -1 for no and 0 for an ability that isn't known here.
int YAudioPluginVSTAdapter::CanDo(const char* text) const
{
    const std::string_view ability = text;
    const auto isAnyOf = [&](auto... names) { return ((ability == names) || ...); };
    if (isAnyOf("receiveVstEvents", "receiveVstEvent", "receiveVstMidiEvents", "receiveVstMidiEvent"))
        return plugin_->takesMIDIInput ? 1 : -1;
    if (isAnyOf("sendVstEvents", "sendVstEvent", "sendVstMidiEvents", "sendVstMidiEvent"))
        return plugin_->sendsMIDI ? 1 : -1;
    if (isAnyOf("plugAsChannelInsert", "canMono", "plugAsSend", "receiveVstTimeInfo"))
        return 1;
    return ability == "bypass" ? -1 : 0;
}

bool YAudioPluginVSTAdapter::ChangeEditorSize(int width, int height)
{
    YPluginEditor* const editor = plugin_->GetEditor();
    if (!editor || !plugin_->IsEditorOpen())
        return false;
    // The host is asked first, as the window around the editor is its own. If it answers 0, the
    // editor resizes its container itself.
    if (CallHost(HostSizeWindow, width, height) == 0)
        editor->ResizeContainer({width, height});
    return true;
}
