#pragma once

#include "core/buffer.h"
#include "core/sync.h"
#include "plugin/editor.h"
#include "plugin/editor_lock.h"
#include "plugin/host_adapter.h"
#include "plugin/latency_report.h"
#include "plugin/meters.h"
#include "plugin/midi_processor.h"
#include "plugin/parameter_ramps.h"
#include "plugin/transport.h"
#include "streams/xml_item.h"
#include "values/parameters/automation_adapter.h"
#include "values/value_ref.h"

#include <atomic>
#include <cmath>
#include <functional>
#include <limits>
#include <map>
#include <memory>

// The plug-in without its host: blocks of sound, channel modes, bypass, upsampling, latency, parameters, state and the
// editor's life. What sounds is the business of derived classes.
//
// Any thread may call SetParameter, GetParameter and GetLatency at any time; none of them waits for a rebuild. Blocks
// may have any length, but not before the first InitProcessing. Derived classes call StopWorker, Disconnect and
// DestroyEditor first in their destructor.
class YAudioPlugin : public YMIDIProcessor, public YAutomationOwner {
public:
    using AutomationAdapter = YAutomationAdapter;

    enum ChannelMode { LeftRight, Left, Right, Mid, Side, MidSide, LeftRightNegative, Surround, ChannelModeCount };

    // Channels come in groups: channel c of group g stands at place g * GroupStride + c of every array of channels.
    static constexpr int GroupStride = 8;
    static constexpr int MaximumGroups = 16;
    // Longer blocks are played in pieces of so many host samples.
    static constexpr int LongestPiece = 4096;

    YAudioPlugin();
    ~YAudioPlugin() override;

    // The locks, in the order in which they are taken; all are re-entrant. No host is called under any of them.
    // Held while settings are stored or replaced and while the editor is made, sized or destroyed; never by the audio
    // thread. Who holds it may make a StateChange.
    YEditorLock editorLock;
    // Held by whoever rebuilds the processing, together with the editor lock. The audio thread only tries it, and gives
    // silence while it is taken; in an export it waits.
    YLock processingLock;
    // Held by the audio thread for the whole block, and by others either for a moment, such as settings that change
    // together, or together with the processing lock. The effect modules use it as theirs.
    YLock parameterLock;

    // Lets the sound fade out, holds all three, and rebuilds the processing once, at the end of the outermost one. The
    // host hears of a changed latency after that: from the worker thread when the editor lock is still held, or when
    // the latency was moving already.
    class StateChange;

    // --- For hosts

    void SetHostAdapter(YAudioPluginAdapter* adapter, const YString& interfaceName);
    void SetSampleRate(double rate);
    void SetChannelCounts(int inputs, int outputs);
    // Rebuilds everything that depends on the rate, the channels, the mode and the latency, and forgets the past.
    void InitProcessing();
    // The same when the host starts the sound.
    void StartProcessing();
    // Whether that succeeded the last time; there is only silence otherwise.
    bool IsReady() const { return isReady_; }
    // Whether the host renders to a file, where a block may take its time but must not be missing. Hosts' adapters say
    // so before every block.
    void SetExporting(bool on) { isExporting_ = on; }
    bool IsExporting() const { return isExporting_; }
    // Plays a block, or adds it to the outputs when replace is false. Missing channels are null.
    void ProcessBuffers(const float* const* inputs, float* const* outputs, int count, bool replace);
    // In host samples.
    int GetLatency() const { return latency_.Get(); }
    int GetTailSamples() const;

    // Throws when a part of it can't be written.
    YXMLItem GetState(const YString& name = "settings");
    // The whole state as hosts keep it. False when that failed: then nothing was written or changed.
    bool SaveState(YSharedBufferPtr& bytes);
    bool LoadState(const void* bytes, int64_t size);
    // What new instances start with. Loading answers whether there was something to load.
    void SetDefaultSettingsToCurrent();
    bool LoadDefaultSettings();

    // --- Parameters, by the host's index. Values lie between 0 and 1.

    int GetParameterCount() const { return parameterCount_; }
    virtual void SetParameter(int index, double value, bool silent = false);
    virtual void SetParameterIfChanged(int index, double value, bool silent = false);
    // In blocks, for MIDI.
    void MoveParameter(int index, double value);
    double GetParameter(int index) override;
    YString GetParameterName(int index) const;
    YString GetParameterID(int index) const;
    // What hosts show, also where there is room for so many characters only. Two parameters of the same name have that
    // part of their groups in it by which they differ.
    YString GetShortParameterID(int index, int longest = std::numeric_limits<int>::max()) const;
    YString GetParameterValueName(int index) const;
    YString GetParameterValueNameFrom01(int index, double value) const;
    // Not a number when the parameter can't have that text.
    double ParseParameterValueName(int index, const YString& text) const;
    YString GetParameterUnitsName(int index) const;
    YAutomationAdapter::Type GetParameterType(int index) const;
    double GetParameterDefaultValue(int index) const;
    virtual bool IsParameterActive(int) const { return true; }

    // Changes of the list. Once sound runs, they belong into one StateChange.
    void AddAutomationAdapter(YAutomationAdapterPtr adapter) override;
    // After adapters were added: gives them their places in the host's list.
    virtual void RebuildParameterIndex();
    void DestroyTemporaryAutomationAdapters();

    void SendAutomation(int index, double value) override;
    // On the editor's thread. Closing the editor ends what is open.
    void BeginGesture(int index) override;
    void EndGesture(int index) override;
    // How long the host takes what has changed for touched by a person: until ReleaseParameters while one drags many.
    enum class Touch { Moment, UntilRelease };
    // Tells the host which values are others after a change, and only those: hosts record and undo each one by itself.
    // The caller holds no lock.
    void TellHostOfChanges(const std::function<void()>& change, Touch touch = Touch::Moment);
    // The same for a change that has to be made between two blocks.
    void ChangeParameters(const std::function<void()>& change, Touch touch = Touch::Moment);
    void ReleaseParameters();
    void SendBypassAutomation(bool on);
    // So many samples into what Process is just playing.
    void SendMIDIEvent(int delta, const uint8_t* bytes) override;
    // Also when it hasn't changed: the host may have missed it.
    void ReportLatencyAgain() { latency_.UpdateLatency(true); }

    // --- Settings of the processing. Setters rebuild when something changed.

    void SetChannelMode(int mode);
    int GetChannelMode() const;
    void SetUpsamplingFactor(int factor);
    int GetUpsamplingFactor() const { return upsamplingFactor_; }
    void SetHighQualityUpsampling(bool on);
    bool IsHighQualityUpsampling() const { return highQualityUpsampling_; }
    void SetAGC(bool on);
    bool IsAGC() const { return agcRequested_; }
    // The same for a while, without becoming a setting: to the mean of so many seconds; 0 ends it.
    void MeasureGain(double seconds);
    bool IsMeasuringGain() const { return measuringTime_ > 0; }
    // The gain by which the output is matched to the input; 1 before anything was played.
    double GetAGCGain() const;

    YShared<bool> bypass = false;
    YShared<int> rampStep = 32; // samples between two steps of a parameter ramp
    // Counts from the next InitProcessing on.
    YShared<bool> surroundEnables[GroupStride] = {true, true, true, true, true, true, true, true};

    // Elements "preset", as the library brings them; none in most builds. No list shows them: a plug-in that has some
    // has to add them to the user's own, with MergePresetTrees.
    const YXMLItem& GetFactoryPresets() const { return factoryPresets_; }

    // --- The editor

    // Null for a plug-in without an editor: then hosts show controls of their own.
    virtual YPluginEditorMaker GetEditorMaker() const { return nullptr; }
    // Makes the editor, or builds its contents anew.
    bool CreateEditor();
    // Makes the editor when there is none, or contents that it lacks; answers whether it did.
    bool DoCreateEditor();
    YEditorSize GetEditorSize();
    bool ResizeEditor(YEditorSize size);
    void SaveCurrentSizeAsDefault();
    // Ends its dialogs, too: their callers go on as soon as no handler of theirs runs below.
    void CloseEditor();
    void DestroyEditor();
    virtual void SetEditorOpen(bool open);
    bool IsEditorOpen() const { return editorOpen_; }
    bool IsEditorSized() const { return editorSized_; }
    YPluginEditor* GetEditor() const { return editor_.get(); }
    // Null takes them away.
    void SetMeters(YPluginMeters* meters);
    // Shows what has changed since the last time, on the editor's thread. The worker asks for it while the editor is
    // open.
    void OnAutomationUpdateRequest();

    // --- Names and channels, set while the plug-in is made

    YString pluginName;
    YString makerName = "Arbenlo";
    YString hostInterfaceName;
    YArray<YString> inputNames; // one for each channel that the host can connect
    YArray<YString> outputNames;
    int hostGroupSize = 2;
    bool takesMIDIInput = false;
    bool sendsMIDI = false;
    bool wantsTransport = true;
    YEditorSize minimumEditorSize;
    int defaultEditorMode = 0; // while the user has chosen none
    int triggerParameter = -1; // at rest it does nothing, not even when a host records that; -1: there is none
    YTransportFlags transport;

    int GetInputGroupCount() const { return inputNames.Count() / hostGroupSize; }
    int GetOutputGroupCount() const { return outputNames.Count() / hostGroupSize; }

protected:
    // --- What the effect provides. What makes the sound runs under the parameter lock, the rest also without it.

    // Writes the whole state or reads it. What fails while writing is thrown.
    virtual void Store(bool saving, YXMLItem& item) = 0;
    // Whether the item holds settings for this plug-in.
    virtual bool CanLoad(const YXMLItem& item) const = 0;
    // Makes everything ready for the current format and for blocks of up to that many samples: later nothing allocates.
    virtual void InitEffect(int longestBlock) = 0;
    // Forgets the past; allocates and designs nothing.
    virtual void ResetEffect() = 0;
    // At the start of every block, also while bypassed: what changed parameters have left to compute.
    virtual void DoMarkedWork() {}
    // Before every block of the host, without a lock: what its parameters ask for beside the sound.
    virtual void HearTriggers() {}
    virtual void ActualiseParameters() {}
    virtual void Process(float* const* inputs, float* const* outputs, int count) = 0;
    // In samples at the processing rate.
    virtual int GetEffectLatency() const = 0;
    // -1: without end.
    virtual int GetTailSize() const { return -1; }
    // The longest latency that parameters can bring about while the sound runs.
    virtual int GetLongestLatency() const = 0;
    // Gives a channel that passes beside the effect the phase that the effect gives to the others.
    virtual void ApplyCrossoverPhase(float* /*samples*/, int /*count*/, int /*place*/) {}
    // What comes down from a higher rate may go over it.
    virtual double GetOutputClipLevel() const { return INFINITY; }

    // The settings of this class, as a part of the whole state.
    void StoreProcessing(bool saving, YXMLItem& item);

    // One main input, as many outputs, and the sidechains; all with as many channels as the user wants to have.
    void NamePins(int inputGroups);

    // On the worker thread, whenever it was woken. Answers whether something waits, so that it has to look again soon.
    virtual bool DoWork();
    // Whether settings that the audio thread asked for aren't in yet: an export waits for them.
    virtual bool IsAwaitingSettings() const { return false; }
    void StartWorker();
    void StopWorker();
    // Never waits, so the audio thread may ask.
    void WakeWorker();

    // Stores a setting that the processing is built from, and rebuilds it if that was another one.
    template<class Value>
    void ChangeFormat(YShared<Value>& setting, std::type_identity_t<Value> value)
    {
        {
            const YLockGuard guard(editorLock);
            if (value == setting)
                return;
            setting = value;
        }
        InitProcessing();
    }

    // Anew, after what sounds has changed at once: what was measured before would keep it too loud for a while.
    void MatchGain();
    // After the matched gain has gone into the settings.
    void GiveBackGain();

    YAutomationAdapter* FindOwner(int index) const;
    // After many parameters have changed at once.
    void RefreshAllControls();

    YArray<YAutomationAdapterPtr> adapters_;
    bool sortsAdapters_ = true;
    YPluginMeters* meters_ = nullptr; // under the parameter lock
    std::unique_ptr<YPluginEditor> editor_;

    // What InitProcessing derived from the settings; the sound goes by these.
    int activeMode_ = LeftRight;
    int channelsPerGroup_ = 2;  // that the mode works with
    int processedChannels_ = 2; // that the effect gets of each group

private:
    class Worker;
    struct Blocks;

    bool LoadItem(YXMLItem& item);
    void CreateEditorContents();
    void Rebuild();
    // The next block is the first one.
    void BeginSound();
    // The same as in a new instance, on the audio thread.
    void BeginExport();
    void FindShownGroups();
    void InitFormat();
    void PrepareMeters();
    void TakeLatency();
    template<class Result, class Call>
    Result AskOwner(const char* operation, int index, Result failure, Call call) const;

    void AwaitSettings(int count);
    bool EnterBlock();
    // The effect goes on so many of its samples after the start of the host's block.
    void MoveTo(int start);
    // One piece of a block, in the order of its steps.
    void ProcessPiece(const float* const* inputs, float* const* outputs, int count, bool replace);
    void FetchInputs(const float* const* inputs, int count);
    void MeasureBypass(int count);
    void PlayEffect(int count);
    void RunEffect(int count);
    void ApplyMatchedGain(int count);
    void ProcessChannelModes(float* const* inputs, float* const* outputs, int count);
    void ArrangeChannels(float** inputs, float** outputs, int count);
    void ProcessInSteps(float* const* inputs, float* const* outputs, int count);
    // Between the effect and what went past it.
    void FadeBypass(bool isBypassed, int count);
    void DeliverOutputs(float* const* outputs, int count, bool replace);
    void PassUnprocessed(float* input, float* output, int count);
    bool IsProcessed(int channel) const;
    bool IsAllProcessed(int channel) const;

    std::atomic<YAudioPluginAdapter*> hostAdapter_ = nullptr;
    int parameterCount_ = 0;
    std::map<int, YString> shownGroups_; // of parameters whose name others have, too
    YParameterRamps ramps_;

    YShared<int> channelMode_ = LeftRight; // may be a surround that this instance can't have, but other ones can
    YShared<int> upsamplingFactor_ = 1;
    YShared<bool> highQualityUpsampling_ = true;
    YShared<bool> agcRequested_ = false;
    YShared<double> measuringTime_ = 0;
    double hostSampleRate_ = 44100;
    int connectedInputs_ = -1; // of each group; -1: nobody has said yet
    int connectedOutputs_ = -1;

    YShared<bool> isExporting_ = false;
    std::atomic<bool> isNextExportNew_ = true; // not the rest of one, after its processing was rebuilt
    YShared<int> partStart_ = 0;               // of what the effect plays now, in the host's block
    double blockPosition_ = 0;                 // in the song
    int waited_ = 0;                           // milliseconds, for the settings that an export waits for
    YShared<bool> isReady_ = false;
    int changes_ = 0; // state changes under way; guarded by the editor lock
    YLatencyReport latency_;

    YXMLItem factoryPresets_;
    std::atomic<bool> editorOpen_ = false;
    std::atomic<bool> needsRelayout_ = false; // the processing was rebuilt: the editor may show other things now
    bool editorSized_ = false;
    bool lacksEditorContents_ = false; // building them failed
    std::unique_ptr<Blocks> blocks_;
    std::unique_ptr<Worker> worker_;
};

class YAudioPlugin::StateChange {
public:
    explicit StateChange(YAudioPlugin& plugin);
    ~StateChange();
    StateChange(const StateChange&) = delete;
    StateChange& operator=(const StateChange&) = delete;

private:
    YAudioPlugin& plugin_;
};

// Matches the gain as long as it lives, to the mean of so many seconds.
class YGainMeasurement {
public:
    YGainMeasurement(YAudioPlugin& plugin, double seconds) : plugin_(plugin) { plugin.MeasureGain(seconds); }
    ~YGainMeasurement() { plugin_.MeasureGain(0); }
    YGainMeasurement(const YGainMeasurement&) = delete;
    YGainMeasurement& operator=(const YGainMeasurement&) = delete;

private:
    YAudioPlugin& plugin_;
};
