/*
 * Stands between a VST 3 host and one YAudioPlugin: a single object answers as component,
 * processor, controller and MIDI mapping, so these share plugin_ and one reference count. After
 * initialize, a process call takes parameter changes first, then transport, events and audio, and
 * sends queued notes last. Values that the host sets between blocks wait in hostValues_, those
 * that the plug-in has yet to tell in sentValues_; getState applies the former before saving, and
 * setState makes both forget. Requests to the host go through a handler that is guarded by a lock.
 */
#include "hosts/vst3/vst3_adapter.h"

#include "core/format.h"
#include "hosts/transport.h"
#include "hosts/vst3/text.h"
#include "hosts/vst3/vst3_view.h"
#include "streams/memory_stream.h"

#include <algorithm>
#include <bit>
#include <cmath>

using namespace vst3;

namespace {

constexpr size_t LongestEventQueue = 1024;

int CountChannels(Arrangement arrangement)
{
    // An arrangement has one bit for each speaker: stereo, with two bits set, gives 2.
    return std::popcount(arrangement);
}

// What a group of channels can take of a wider arrangement.
Arrangement FitArrangement(Arrangement asked, int widest, int groupSize)
{
    // The widest bus of a direction decides, not only the asked one: with groups of 2, a stereo
    // main input next to a side chain of 6 channels gives Stereo, while mono next to stereo stays
    // mono.
    if (widest <= groupSize)
        return asked;
    return groupSize == 2 ? Stereo : Surround80Music;
}

} // namespace

// The counts come from the argument, which is null once plugin_ has taken it. Members are
// initialized in the order of their declaration, so plugin_ has to be declared after the other
// three.
YAudioPluginVST3Adapter::YAudioPluginVST3Adapter(std::unique_ptr<YAudioPlugin> plugin)
    : sentValues_(plugin->GetParameterCount() + 1), hostValues_(plugin->GetParameterCount() + 1),
      gestures_(static_cast<size_t>(plugin->GetParameterCount() + 1)), plugin_(std::move(plugin))
{
    // The queue is never let grow beyond this, so adding an event doesn't allocate memory.
    events_.reserve(LongestEventQueue);
}

// --- Object

Result YAudioPluginVST3Adapter::queryInterface(const uint8_t* identifier, void** object)
{
    *object = nullptr;
    // Several bases lead to FUnknown, so one of them has to be chosen, and always the same: hosts
    // may compare these pointers to tell whether two interfaces belong to one object.
    if (IsSame(identifier, FUnknown::Identifier) || IsSame(identifier, IPluginBase::Identifier) ||
        IsSame(identifier, IComponent::Identifier))
        *object = static_cast<IComponent*>(this);
    else if (IsSame(identifier, IAudioProcessor::Identifier))
        *object = static_cast<IAudioProcessor*>(this);
    else if (IsSame(identifier, IEditController::Identifier))
        *object = static_cast<IEditController*>(this);
    else if (IsSame(identifier, IMidiMapping::Identifier))
        *object = static_cast<IMidiMapping*>(this);
    else
        return NoInterface;
    // This reference belongs to the caller, who gives it back through release.
    addRef();
    return Ok;
}

uint32_t YAudioPluginVST3Adapter::release()
{
    // Kept in a local, since the member is gone after the deletion.
    const uint32_t left = --references_;
    if (left == 0)
        delete this;
    return left;
}

Result YAudioPluginVST3Adapter::initialize(FUnknown*)
{
    return Guarded("YAudioPluginVST3Adapter::initialize", Result{InternalError}, [this] {
        if (isInitialized_) // once as component, once as controller
            return Ok;
        mainThread_ = std::this_thread::get_id();
        plugin_->SetHostAdapter(this, "VST3");
        {
            // Stereo at 44100 Hz holds until the host asks for something else through
            // setBusArrangements or setupProcessing. The braces end the change before the
            // parameters are read.
            const YAudioPlugin::StateChange change(*plugin_);
            plugin_->SetChannelCounts(2, 2);
            plugin_->SetSampleRate(44100);
        }
        // Some hosts take the defaults for what there is, but people choose with what new instances begin.
        for (int i = 0; i < plugin_->GetParameterCount(); ++i) {
            // With a default of 0.5, a parameter at 0.6 is marked and waits for a block to tell
            // the host; one that differs only by rounding isn't.
            if (std::abs(plugin_->GetParameter(i) - plugin_->GetParameterDefaultValue(i)) > 1e-7)
                sentValues_.MarkWaiting(i);
        }
        // If the plug-in isn't ready this stays false, and another call goes through the whole
        // setup again.
        isInitialized_ = plugin_->IsReady();
        return isInitialized_ ? Ok : InternalError;
    });
}

Result YAudioPluginVST3Adapter::terminate()
{
    setComponentHandler(nullptr);
    return Ok;
}

// --- State

Result YAudioPluginVST3Adapter::setState(IBStream* stream)
{
    return Guarded("YAudioPluginVSTAdapter::setState", Result{False}, [&]() -> Result {
        if (!stream)
            return False;
        // Some streams answer that they failed when they are shorter than asked for. Whether everything came shows in
        // the state's own checksum.
        YMemoryStream state;
        uint8_t piece[1024];
        for (;;) {
            // Set anew in each round, so that a stream which fails without touching it ends the
            // loop.
            int32_t count = 0;
            stream->read(piece, sizeof piece, &count);
            if (count <= 0)
                break;
            // Never more than the buffer holds, whatever the stream claims. A state of 2500 bytes
            // comes as 1024, 1024 and 452.
            state.Write(piece, std::min<int>(count, sizeof piece));
        }
        state.Compact();
        const YSharedBufferPtr bytes = state.GetSharedBuffer();
        // Before loading, so that a block running meanwhile neither applies a held value nor sends
        // a waiting one that is older than the new settings.
        sentValues_.Forget();
        if (!plugin_->LoadState(bytes.Data(), bytes.Size()))
            return False;
        sentValues_.Forget(); // what blocks have kept meanwhile
        hostValues_.ForgetAll();
        settingsWatch_.OnHostKnows();
        return Ok;
    });
}

Result YAudioPluginVST3Adapter::getState(IBStream* stream)
{
    return Guarded("YAudioPluginVSTAdapter::getState", Result{False}, [&]() -> Result {
        // A value set outside of blocks may not have reached the plug-in yet and would be missing
        // from the saved state. If the host set 0.7 while the plug-in had 0.2, Get answers 0.7 and
        // it is applied; if the plug-in has moved to 0.3 since, Get answers 0.3 and nothing
        // happens.
        for (int place = 0; place <= GetBypassPlace(); ++place) {
            const double own = GetOwnValue(place);
            const double value = hostValues_.Get(place, own);
            if (value != own)
                ApplyValue(place, value);
        }
        YSharedBufferPtr bytes;
        if (!stream || !plugin_->SaveState(bytes))
            return False;
        int32_t written = 0;
        // A stream may take less than it is offered: of 1000 bytes maybe 600, then the other 400.
        // One that takes nothing counts as failed, or the loop would never end.
        for (int done = 0; done < bytes.Size(); done += written) {
            const Result result =
                stream->write(const_cast<uint8_t*>(bytes.Data()) + done, bytes.Size() - done, &written);
            if (result != Ok || written <= 0)
                return False;
        }
        return Ok;
    });
}

// --- Buses

int32_t YAudioPluginVST3Adapter::getBusCount(int32_t mediaType, int32_t direction)
{
    if (mediaType == Audio)
        return direction == Input ? plugin_->GetInputGroupCount() : plugin_->GetOutputGroupCount();
    // The flags serve as counts: one event bus or none. Other methods check their index against
    // this count, so an unknown media type, with 0, makes every index invalid.
    if (mediaType == Events)
        return direction == Input ? plugin_->takesMIDIInput : plugin_->sendsMIDI;
    return 0;
}

Result YAudioPluginVST3Adapter::getBusInfo(int32_t mediaType, int32_t direction, int32_t index, BusInfo* info)
{
    if (!info || index < 0 || index >= getBusCount(mediaType, direction))
        return InvalidArgument;
    *info = {};
    info->mediaType = mediaType;
    info->direction = direction;
    info->busType = MainBus;
    info->flags = ActiveByDefault;
    if (mediaType == Events) {
        info->channelCount = 16;
        CopyText(direction == Input ? "Midi In" : "Midi Out", info->name);
    } else if (direction == Input) {
        // The input buses share one arrangement, so the side chain shows as many channels as the
        // main input.
        info->channelCount = CountChannels(inputArrangement_);
        CopyText(index == 0 ? "Stereo In" : "Sidechain", info->name);
        if (index > 0) {
            info->busType = AuxiliaryBus;
            info->flags = 0;
        }
    } else {
        info->channelCount = CountChannels(outputArrangement_);
        YString name = "Stereo Out";
        // Numbered only if there are several: "Stereo Out 1", "Stereo Out 2".
        if (plugin_->GetOutputGroupCount() > 1)
            name += " " + YString::FromInteger(index + 1);
        CopyText(name, info->name);
    }
    return Ok;
}

Result YAudioPluginVST3Adapter::activateBus(int32_t mediaType, int32_t direction, int32_t index, uint8_t)
{
    // Only checks that the bus exists. Whether it is on isn't kept; ProcessAudio goes by the
    // buffers that arrive.
    return index >= 0 && index < getBusCount(mediaType, direction) ? Ok : InvalidArgument;
}

Result YAudioPluginVST3Adapter::setBusArrangements(Arrangement* inputs, int32_t inputCount, Arrangement* outputs,
                                                   int32_t outputCount)
{
    return Guarded("YAudioPluginVSTAdapter::setBusArrangements", Result{False}, [&]() -> Result {
        // Gives 0 for a missing list, which fits any group, so that direction keeps its current
        // arrangement.
        const auto findWidest = [](const Arrangement* arrangements, int count) {
            int widest = 0;
            for (int i = 0; arrangements && i < count; ++i)
                widest = std::max(widest, CountChannels(arrangements[i]));
            return widest;
        };
        const int groupSize = plugin_->hostGroupSize;
        const Arrangement currentInput = inputArrangement_;
        const Arrangement currentOutput = outputArrangement_;
        const Arrangement askedInput = inputs && inputCount > 0 ? inputs[0] : currentInput;
        const Arrangement askedOutput = outputs && outputCount > 0 ? outputs[0] : currentOutput;
        const Arrangement input = FitArrangement(askedInput, findWidest(inputs, inputCount), groupSize);
        const Arrangement output = FitArrangement(askedOutput, findWidest(outputs, outputCount), groupSize);
        if (input != currentInput || output != currentOutput) {
            inputArrangement_ = input;
            outputArrangement_ = output;
            plugin_->SetChannelCounts(CountChannels(input), CountChannels(output));
        }
        // False tells the host that it got something else than it asked for. What fits is in
        // effect already, and getBusArrangement shows it: with groups of 2, asking for 6 channels
        // leaves Stereo.
        return input == askedInput && output == askedOutput ? Ok : False;
    });
}

Result YAudioPluginVST3Adapter::getBusArrangement(int32_t direction, int32_t index, Arrangement* arrangement)
{
    if (!arrangement || index < 0 || index >= getBusCount(Audio, direction))
        return InvalidArgument;
    *arrangement = direction == Input ? inputArrangement_ : outputArrangement_;
    return Ok;
}

// --- Processing

Result YAudioPluginVST3Adapter::setActive(uint8_t active)
{
    return Guarded("YAudioPluginVST3Adapter::setActive", Result{Ok}, [&] {
        if (active == 0)
            return Ok;
        // While this is set ReportLatency returns at once, so StartProcessing can't cause a
        // restart request in the middle of the host's own call.
        isActivating_ = true; // the host asks for the latency by itself
        plugin_->StartProcessing();
        isActivating_ = false;
        return Ok;
    });
}

Result YAudioPluginVST3Adapter::canProcessSampleSize(int32_t sampleSize)
{
    return sampleSize == Sample32 ? Ok : False;
}

Result YAudioPluginVST3Adapter::setupProcessing(ProcessSetup* setup)
{
    return Guarded("YAudioPluginVSTAdapter::setupProcessing", Result{False}, [&]() -> Result {
        if (!setup)
            return InvalidArgument;
        // The comparison also turns away zero, negative numbers and NaN; the former rate then
        // stays. A rate of 44099.7 becomes 44100.
        if (setup->sampleRate > 100 && std::isfinite(setup->sampleRate))
            plugin_->SetSampleRate(std::floor(setup->sampleRate + 0.5));
        return canProcessSampleSize(setup->sampleSize);
    });
}

uint32_t YAudioPluginVST3Adapter::getTailSamples()
{
    const int tail = plugin_->GetTailSamples();
    return tail < 0 ? InfiniteTail : static_cast<uint32_t>(tail);
}

Result YAudioPluginVST3Adapter::process(ProcessData* data)
{
    return Guarded("YAudioPluginVST3Adapter::process", Result{Ok}, [&] {
        if (!data)
            return Ok;
        // Set before parameter changes are read, because in an export sentValues_ takes nothing
        // for an echo.
        const bool isExporting = data->processMode == ProcessOffline;
        plugin_->SetExporting(isExporting);
        sentValues_.SetExporting(isExporting);
        hostValues_.ForgetAll();
        // Hosts flush changes through calls without samples, and forget them afterwards.
        ApplyParameterChanges(data->inputParameterChanges);
        ReportParameterChanges(data->outputParameterChanges);
        // Notes that are queued at this point stay in events_ until a block with samples sends
        // them.
        if (data->frames <= 0 || data->sampleSize != Sample32)
            return Ok;
        // Before the events, whose times are reckoned from the song position that is read here.
        if (data->context)
            ReadTransport(*data->context);
        if (data->inputEvents)
            ReadEvents(*data->inputEvents);
        ProcessAudio(*data);
        // After the audio, so that notes which the plug-in makes in this block still leave with
        // it.
        SendQueuedEvents(data->outputEvents);
        return Ok;
    });
}

void YAudioPluginVST3Adapter::ReadTransport(const ProcessContext& context)
{
    YTransportFlags& transport = plugin_->transport;
    transport.isKnown = true;
    if (!plugin_->wantsTransport)
        return;
    // Hosts fill in only what the state's bits announce; the rest keeps its value from earlier
    // blocks.
    if ((context.state & ProjectTimeMusicValid) != 0)
        plugin_->songPosition = context.projectTimeMusic;
    if ((context.state & TempoValid) != 0)
        SetTempo(*plugin_, context.tempo);
    if ((context.state & SignatureValid) != 0)
        SetSignature(*plugin_, context.numerator, context.denominator);
    // Has to follow the signature, as it rounds by the denominator just set.
    if ((context.state & BarPositionValid) != 0)
        plugin_->barStart = RoundBarStart(context.barPositionMusic, plugin_->denominator);
    // Start and end at the same place, say both at 4, make no cycle. Without one, both ends are
    // -1.
    const bool hasCycle = (context.state & CycleActive) != 0 && (context.state & CycleValid) != 0 &&
                          context.cycleEndMusic - 1e-20 > context.cycleStartMusic;
    plugin_->cycleStart = hasCycle ? context.cycleStartMusic : -1;
    plugin_->cycleEnd = hasCycle ? context.cycleEndMusic : -1;
    UpdatePlayState(transport, (context.state & Playing) != 0, plugin_->songPosition, lastSongPosition_);
}

void YAudioPluginVST3Adapter::ReadEvents(IEventList& events)
{
    // The host counts frames at its own rate, the plug-in at the upsampled one: with a factor of
    // 2, frame 100 becomes 200.
    const int factor = plugin_->GetUpsamplingFactor();
    const int count = events.getEventCount();
    for (int i = 0; i < count; ++i) {
        Event event{};
        if (events.getEvent(i, &event) != Ok)
            continue;
        if (event.type == DataEvent) {
            if (event.data.size == 0 || !event.data.bytes)
                continue;
            uint8_t bytes[4] = {};
            // Longer messages are cut to three bytes; shorter ones are followed by zeros.
            std::copy_n(event.data.bytes, std::min<uint32_t>(event.data.size, 3), bytes);
            plugin_->ProcessMIDIEvent(event.frame * factor, bytes);
            continue;
        }
        if (event.type != NoteOnEvent && event.type != NoteOffEvent)
            continue;
        YNoteEvent note;
        note.delta = event.frame * factor;
        // Without wantsTransport, ReadTransport leaves the song position alone, so there is
        // nothing to count on from.
        note.time = plugin_->wantsTransport ? plugin_->GetPositionAfter(note.delta) : plugin_->songPosition;
        note.on = event.type == NoteOnEvent;
        note.channel = note.on ? event.noteOn.channel : event.noteOff.channel;
        note.key = note.on ? event.noteOn.pitch : event.noteOff.pitch;
        note.velocity = static_cast<double>(note.on ? event.noteOn.velocity : event.noteOff.velocity);
        plugin_->ProcessNotePerform(note);
    }
}

void YAudioPluginVST3Adapter::ProcessAudio(const ProcessData& data)
{
    // Channel i of a bus lies at bus * GroupStride + i. Places without a buffer stay null.
    constexpr int Places = YAudioPlugin::MaximumGroups * YAudioPlugin::GroupStride;
    const float* inputs[Places] = {};
    float* outputs[Places] = {};
    const auto collect = [](auto* places, const AudioBusBuffers* buses, int busCount, int groups) {
        for (int bus = 0; buses && bus < std::min(busCount, groups); ++bus) {
            // Capped, so that a wide bus can't spill into the places of the next one. The callers
            // cap the groups likewise, to stay within the arrays.
            const int channels = buses[bus].channels ? std::min(buses[bus].channelCount, YAudioPlugin::GroupStride) : 0;
            for (int i = 0; i < channels; ++i)
                places[bus * YAudioPlugin::GroupStride + i] = buses[bus].channels[i];
        }
    };
    if (!data.inputs && !data.outputs)
        return;
    collect(inputs, data.inputs, data.inputCount, std::min(plugin_->GetInputGroupCount(), YAudioPlugin::MaximumGroups));
    collect(outputs, data.outputs, data.outputCount,
            std::min(plugin_->GetOutputGroupCount(), YAudioPlugin::MaximumGroups));
    plugin_->ProcessBuffers(inputs, outputs, data.frames, true);
    // Tells the host that no channel may be skipped as silent, also on buses that the plug-in
    // doesn't use.
    for (int bus = 0; data.outputs && bus < data.outputCount; ++bus)
        data.outputs[bus].silentChannels = 0;
}

// --- Editor and requests of the plug-in

Result YAudioPluginVST3Adapter::setComponentHandler(IComponentHandler* handler)
{
    // Declared before the guard and so destroyed after it: the former handler is let go when the
    // lock is open again, and host code that this may run can't block on it.
    Pointer<IComponentHandler> replaced(handler);
    const YLockGuard guard(handlerLock_);
    std::swap(handler_, replaced);
    return Ok;
}

Pointer<IComponentHandler> YAudioPluginVST3Adapter::GetHandler()
{
    const YLockGuard guard(handlerLock_);
    // The caller gets a pointer of its own and calls the host without the lock, even if another
    // thread replaces the handler meanwhile.
    return handler_;
}

IPlugView* YAudioPluginVST3Adapter::createView(const char* name)
{
    return Guarded("YAudioPluginVST3Adapter::createView", static_cast<IPlugView*>(nullptr), [&]() -> IPlugView* {
        // The name is checked for null first, as a string_view can't be made from null.
        const bool isEditor = name && std::string_view(name) == "editor" && plugin_->GetEditorMaker();
        return isEditor ? new YVST3View(*this) : nullptr;
    });
}

void YAudioPluginVST3Adapter::ReportLatency()
{
    if (isActivating_)
        return;
    if (!MayCallHandler()) {
        // Set before looking for the view, whose timer then finds it. Without a view, whoever
        // clears the flag makes the report, so it isn't made twice.
        hasLatencyToReport_ = true;
        if (attachedView_ || !hasLatencyToReport_.exchange(false))
            return; // its timer tells the host
    }
    if (const auto handler = GetHandler())
        handler->restartComponent(LatencyChanged);
}

void YAudioPluginVST3Adapter::ReportChangedSettings(bool isClosing)
{
    if (!(isClosing ? settingsWatch_.End(*plugin_) : settingsWatch_.TakeChange(*plugin_)))
        return;
    // Not every host offers this second interface; without it nothing is told.
    if (const auto handler = Pointer<IComponentHandler2>::Ask(GetHandler().get()))
        handler->setDirty(1);
}

void YAudioPluginVST3Adapter::GenerateMIDIEvent(int delta, const uint8_t* bytes)
{
    // The upper half of the first byte is the kind of message, the lower half the channel: 0x91,
    // 60, 127 is a note-on in channel 1 with pitch 60 and velocity 1.
    const int status = bytes[0] & 0xF0;
    if (status != 0x80 && status != 0x90)
        return; // the interface carries only notes
    const auto channel = static_cast<int16_t>(bytes[0] & 0x0F);
    const float velocity = static_cast<float>(bytes[2]) / 127;
    Event event{};
    event.frame = delta;
    event.type = status == 0x90 ? NoteOnEvent : NoteOffEvent;
    // The two structures order their fields differently; -1 says that the note has no identifier.
    if (status == 0x90)
        event.noteOn = {channel, bytes[1], 0, velocity, 0, -1};
    else
        event.noteOff = {channel, bytes[1], velocity, -1, 0};
    const YLockGuard guard(eventLock_);
    // When the queue is full, further events are dropped.
    if (events_.size() < LongestEventQueue)
        events_.push_back(event);
}

void YAudioPluginVST3Adapter::SendQueuedEvents(IEventList* events)
{
    const YLockGuard guard(eventLock_);
    for (Event& event : events_) {
        if (events)
            events->addEvent(&event);
    }
    // Also without a list to send to, or old notes would come out in a later block. The reserved
    // memory stays.
    events_.clear();
}

bool YAudioPluginVST3Adapter::ChangeEditorSize(int width, int height)
{
    // The host may answer a resize by changing the view at once, which can lead back here; true
    // ends that circle without asking again.
    if (isResizing_)
        return true;
    YVST3View* const view = attachedView_;
    if (!view || !plugin_->GetEditor())
        return false;
    isResizing_ = true;
    const bool isDone = view->Resize({width, height});
    isResizing_ = false;
    return isDone;
}
