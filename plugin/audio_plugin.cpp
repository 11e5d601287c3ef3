/*
 * Keeps the format of the processing and rebuilds it when a setting changes. Setters go through a
 * StateChange, which fades the sound out, takes the three locks in their order and, when the
 * outermost one ends, runs Rebuild. That derives channels and rates, prepares upsampling, effect
 * and delays, takes the latency from them and starts the sound afresh. The matched gain needs no
 * rebuild, only the parameter lock. The host hears of a new latency after the locks are released,
 * or from the worker, which also looks for changes that an open editor has to show.
 */
#include "plugin/audio_plugin.h"

#include "core/editor_link.h"
#include "core/module.h"
#include "core/module_user.h"
#include "core/thread.h"
#include "plugin/blocks.h"
#include "plugin/configuration.h"

#include <algorithm>
#include <utility>

namespace {

// Left, for example, works with two channels of a group but gives the effect only one.
struct ModeFormat {
    int processedChannels;
    int channelsPerGroup;
};
// In the order of ChannelMode, which is the index. A mode added there without an entry here would
// have zero channels.
constexpr ModeFormat modeFormats[YAudioPlugin::ChannelModeCount] = {{2, 2}, {1, 2}, {1, 2}, {1, 2},
                                                                    {1, 2}, {2, 2}, {2, 2}, {8, 8}};

} // namespace

// Does for the audio thread what takes long or calls the host, and refreshes the editor.
class YAudioPlugin::Worker : public YEventTarget, public YThread {
public:
    explicit Worker(YAudioPlugin& plugin) : plugin_(plugin) { refresh_.AddHandler(*this, &Worker::OnRefresh); }
    ~Worker() override { End(); }

    void End()
    {
        // The thread stops first, since it could post another refresh while it runs. StopWorker
        // and the destructor both come here, so a second call must do no harm.
        Stop();
        Disconnect();
    }

    void RequestRefresh()
    {
        // However often it is asked, only one refresh waits in the queue.
        if (isRefreshQueued_.exchange(true))
            return;
        refresh_.Post(YEventProcessor::Global(), {&plugin_});
    }

private:
    int Thread() override
    {
        while (!IsStopRequested()) {
            // A failure counts as waiting, so the work is tried again after 100 milliseconds.
            // Otherwise the thread sleeps until Wake.
            const bool isWaiting = Guarded("YAudioPlugin::DoWork", true, [this] { return plugin_.DoWork(); });
            Sleep(isWaiting ? 100 : -1);
        }
        return 0;
    }

    void OnRefresh(const YOnNotifyParams&)
    {
        // Cleared before the update: what changes during it can then queue another refresh instead
        // of getting lost.
        isRefreshQueued_ = false;
        plugin_.OnAutomationUpdateRequest();
    }

    YAudioPlugin& plugin_;
    YEvent<YOnNotifyParams> refresh_;
    std::atomic<bool> isRefreshQueued_ = false;
};

YAudioPlugin::StateChange::StateChange(YAudioPlugin& plugin) : plugin_(plugin)
{
    plugin_.editorLock.Enter(-1);
    // The fade-out has to begin before the processing lock is taken, because from then on the
    // audio thread gives only silence. Nested changes find the count above 0 and don't fade again.
    if (plugin_.changes_++ == 0)
        plugin_.blocks_->pause.Begin();
    plugin_.processingLock.Enter(-1);
    plugin_.parameterLock.Enter(-1);
}

YAudioPlugin::StateChange::~StateChange()
{
    // The count stays at 1 during the rebuild, so a StateChange made inside it is a nested one and
    // doesn't rebuild again.
    const bool isLast = plugin_.changes_ == 1;
    if (isLast) {
        // No exception may leave a destructor. A failed rebuild leaves isReady_ false, and the
        // pause ends all the same.
        plugin_.isReady_ = Guarded("YAudioPlugin::InitProcessing", false, [this] {
            plugin_.Rebuild();
            return true;
        });
        plugin_.blocks_->pause.End(plugin_.hostSampleRate_);
        plugin_.needsRelayout_ = true;
    }
    --plugin_.changes_;
    plugin_.parameterLock.Leave();
    plugin_.processingLock.Leave();
    // Read while the lock is still ours. A depth above 1 means that a caller on this thread keeps
    // it, and the host must not be called under it; then the worker reports the latency.
    const bool isStillLocked = plugin_.editorLock.GetDepth() > 1;
    plugin_.editorLock.Leave();
    if (isLast && !plugin_.latency_.UpdateAfterRebuild(!isStillLocked))
        plugin_.WakeWorker();
}

YAudioPlugin::YAudioPlugin()
    : latency_([this] {
          // Read once, as it may change meanwhile; before SetHostAdapter it is null and nothing is
          // reported.
          if (YAudioPluginAdapter* host = hostAdapter_)
              Guarded("YAudioPlugin::UpdateLatency", [host] { host->ReportLatency(); });
      }),
      blocks_(std::make_unique<Blocks>()), worker_(std::make_unique<Worker>(*this))
{
    Guarded("YAudioPlugin::YAudioPlugin", [this] {
        const YModule* const module = ModuleInstance();
        if (!module || !module->GetResources().HasResource("ypresets"))
            return;
        module->GetResources().GetResource("ypresets").Read([this](YStream& stream) { factoryPresets_.Load(stream); });
    });
}

YAudioPlugin::~YAudioPlugin()
{
    StopWorker();
}

void YAudioPlugin::NamePins(int inputGroups)
{
    const bool offersSurround = YPluginConfiguration::GetSurround();
    hostGroupSize = offersSurround ? GroupStride : 2;
    for (int i = 0; i < hostGroupSize; ++i) {
        const YString channel = offersSurround ? YString::FromInteger(i) : YString(i == 0 ? "L" : "R");
        inputNames.Add("In " + channel);
        outputNames.Add("Out " + channel);
    }
    for (int group = 1; group < inputGroups; ++group) {
        // Numbers appear only with several sidechains: two input groups give "Sidechain L", three
        // give "Sidechain L 1" and "Sidechain L 2".
        const YString number = inputGroups > 2 ? " " + YString::FromInteger(group) : YString();
        for (int i = 0; i < hostGroupSize; ++i)
            inputNames.Add(offersSurround ? "Sidechain" + number + " " + YString::FromInteger(i)
                                          : YString(i == 0 ? "Sidechain L" : "Sidechain R") + number);
    }
}

void YAudioPlugin::SetHostAdapter(YAudioPluginAdapter* adapter, const YString& interfaceName)
{
    hostInterfaceName = interfaceName;
    hostAdapter_ = adapter;
}

void YAudioPlugin::SetSampleRate(double rate)
{
    const StateChange change(*this);
    hostSampleRate_ = rate;
}

void YAudioPlugin::SetChannelCounts(int inputs, int outputs)
{
    {
        // Released before the StateChange begins. If it were still held at its end, the latency
        // would have to take the way over the worker.
        const YLockGuard guard(editorLock);
        if (inputs == connectedInputs_ && outputs == connectedOutputs_)
            return;
    }
    const StateChange change(*this);
    connectedInputs_ = inputs;
    connectedOutputs_ = outputs;
}

void YAudioPlugin::InitProcessing()
{
    // The whole work is done when this goes out of scope; inside another StateChange it is left to
    // the outer one.
    const StateChange change(*this);
}

void YAudioPlugin::StartProcessing()
{
    isNextExportNew_ = true;
    InitProcessing();
}

void YAudioPlugin::SetChannelMode(int mode)
{
    if (mode >= 0 && mode < ChannelModeCount)
        ChangeFormat(channelMode_, mode);
}

int YAudioPlugin::GetChannelMode() const
{
    // The setting itself stays a surround; only the answer changes where the host's groups have
    // just two channels.
    const int mode = channelMode_;
    return mode == Surround && hostGroupSize <= 2 ? static_cast<int>(LeftRight) : mode;
}

void YAudioPlugin::SetUpsamplingFactor(int factor)
{
    ChangeFormat(upsamplingFactor_, std::clamp(factor, 1, 16));
}

void YAudioPlugin::SetHighQualityUpsampling(bool on)
{
    ChangeFormat(highQualityUpsampling_, on);
}

void YAudioPlugin::SetAGC(bool on)
{
    if (on == agcRequested_)
        return;
    agcRequested_ = on;
    MatchGain();
}

void YAudioPlugin::MeasureGain(double seconds)
{
    measuringTime_ = seconds;
    MatchGain();
}

void YAudioPlugin::MatchGain()
{
    // The audio thread holds this lock for a whole block, so the gain never restarts in the middle
    // of one. A measurement under way goes before the AGC setting and brings its own averaging
    // time.
    const YLockGuard guard(parameterLock);
    if (!agcRequested_ && !IsMeasuringGain())
        return blocks_->agc.Stop();
    const double seconds = IsMeasuringGain() ? static_cast<double>(measuringTime_) : 0.4;
    // Half of the upsampling latency, in host samples: 256 samples at factor 4 are 64 for the
    // host, so 32.
    const int downsampling = blocks_->GetUpsamplingLatency() / blocks_->factor / 2;
    // Who listens isn't startled when it's switched on; a file would begin too quiet, and single drums be over.
    const double holdTime = isExporting_ || IsMeasuringGain() ? 0.1 : 2;
    blocks_->agc.Start(hostSampleRate_, LongestPiece, seconds, holdTime, downsampling);
}

void YAudioPlugin::GiveBackGain()
{
    const YLockGuard guard(parameterLock);
    if (!blocks_->agc.IsActive())
        return;
    // This sets the gain to 1 before MatchGain starts measuring again. The other way round, the
    // comparison would start from a gain that the settings already contain.
    blocks_->agc.GlideBack();
    MatchGain();
}

double YAudioPlugin::GetAGCGain() const
{
    return blocks_->agc.GetGain();
}

void YAudioPlugin::Rebuild()
{
    // The order matters: the effect needs the format, the latency needs the effect and the
    // upsampling, and the matched gain and the meters read what came before.
    InitFormat();
    const int factor = upsamplingFactor_;
    blocks_->PrepareUpsampling(hostSampleRate_, factor, highQualityUpsampling_);
    // In samples at the processing rate: 4096 at factor 4 are 16384.
    InitEffect(LongestPiece * factor);
    blocks_->PrepareDelays(hostSampleRate_, GetLongestLatency());
    TakeLatency();
    BeginSound();
    PrepareMeters();
}

void YAudioPlugin::BeginSound()
{
    blocks_->Reset();
    // The sound starts in the state that bypass asks for, without a fade.
    blocks_->effectRests = bypass;
    blocks_->effectShare = bypass ? 0 : 1;
    blocks_->samplesToStart = 0;
    MatchGain();
    // After MatchGain, which may have begun a glide back to 1: before a new sound that glide is
    // dropped.
    blocks_->agc.BeginSound();
}

void YAudioPlugin::BeginExport()
{
    ResetEffect();
    blocks_->pause.SkipFadeIn();
    // Forget needs a Start after it, which BeginSound brings through MatchGain if the gain is
    // wanted. The hold time then counts from the beginning.
    blocks_->agc.Forget();
    BeginSound();
}

void YAudioPlugin::InitFormat()
{
    sampleRate = hostSampleRate_ * upsamplingFactor_;
    blocks_->PrepareChannels(GetInputGroupCount(), GetOutputGroupCount(), hostGroupSize);
    activeMode_ = GetChannelMode();
    const ModeFormat format = modeFormats[activeMode_];
    const int connected = std::max(connectedInputs_, connectedOutputs_);
    // Until the host has named its channels, the count is -1 and the whole group is taken. A count
    // of 0 still gives one channel.
    const int channels = std::max(connected < 0 ? hostGroupSize : std::min(connected, hostGroupSize), 1);
    channelsPerGroup_ = std::min(channels, format.channelsPerGroup);
    processedChannels_ = std::min(channels, format.processedChannels);
    if (activeMode_ == Surround) {
        blocks_->SetSurround(surroundEnables, channelsPerGroup_);
        processedChannels_ = blocks_->surroundCount;
    }
}

void YAudioPlugin::TakeLatency()
{
    Blocks& blocks = *blocks_;
    blocks.effectLatency = GetEffectLatency();
    const int samples = blocks.effectLatency + blocks.GetUpsamplingLatency();
    // Rounded up to whole host samples: 163 samples at factor 4 give 41, and the rest is 41 * 4 -
    // 163 = 1.
    blocks.latency = (samples + blocks.factor - 1) / blocks.factor;
    blocks.restOfLatency = blocks.latency * blocks.factor - samples;
    // The host gets a multiple of Step, again rounded up, while blocks.latency keeps the exact
    // number.
    latency_.Set((blocks.latency + YLatencyReport::Step - 1) / YLatencyReport::Step * YLatencyReport::Step);
}

int YAudioPlugin::GetTailSamples() const
{
    const int factor = upsamplingFactor_;
    int tail = GetTailSize();
    // Must not be divided: -1 / 4 is 0, and an endless tail would become none.
    if (tail < 0)
        return tail;
    tail /= factor;
    return factor > 1 ? tail + 16384 : tail;
}

void YAudioPlugin::SetMeters(YPluginMeters* meters)
{
    YLockGuard guard(parameterLock);
    meters_ = meters;
    PrepareMeters();
}

void YAudioPlugin::PrepareMeters()
{
    if (!meters_)
        return;
    unsigned channels = 0;
    // One bit for each channel: plain stereo gives 3, a surround with channels 0, 1 and 5 gives
    // 35.
    for (int i = 0; i < GroupStride; ++i)
        channels |= unsigned{activeMode_ == Surround ? blocks_->surroundEnabled[i] : i < processedChannels_} << i;
    meters_->SetChannels(channels);
}

void YAudioPlugin::StartWorker()
{
    worker_->Start();
}

void YAudioPlugin::StopWorker()
{
    worker_->End();
}

void YAudioPlugin::WakeWorker()
{
    worker_->Wake();
}

bool YAudioPlugin::DoWork()
{
    // Comes before the look at the editor, since a latency has to settle without one, too.
    const bool isLatencyMoving = latency_.UpdateAtRest();
    if (!editorOpen_ || !EditorLink.isLoopServed())
        return editorOpen_ || isLatencyMoving;
    YLockGuard guard(editorLock); // the list of parameters stays as it is
    const bool isStale = needsRelayout_ || std::any_of(adapters_.begin(), adapters_.end(),
                                                       [](const auto& adapter) { return adapter->NeedsUpdate(); });
    // The lock was needed only for reading the list. While the editor is open the answer is true,
    // so the worker looks again soon.
    guard.Release();
    if (isStale)
        worker_->RequestRefresh();
    return true;
}
