/*
 * Stands between one plug-in and a VST 3 host: the host's calls become calls on plugin_, and the
 * plug-in's own changes become edits for the host. Values are addressed by place, with the
 * parameters first and Bypass after the last of them, while the host uses IDs. A change made on a
 * thread that may not call the component handler is only marked, in sentValues_ or gestures_,
 * until a block or the view's timer takes it along. So most members may be touched by several
 * threads, which is why so many are atomic or have a lock.
 */
#pragma once

#include "core/module_user.h"
#include "core/sync.h"
#include "hosts/settings_watch.h"
#include "hosts/vst3/host_values.h"
#include "hosts/vst3/sent_values.h"
#include "platform/vst3/pointer.h"
#include "plugin/audio_plugin.h"

#include <atomic>
#include <memory>
#include <thread>
#include <vector>

class YVST3View;

// One instance as a VST 3 host sees it: component and edit controller in one object.
class YAudioPluginVST3Adapter final : public vst3::IComponent,
                                      public vst3::IAudioProcessor,
                                      public vst3::IEditController,
                                      public vst3::IMidiMapping,
                                      public YAudioPluginAdapter {
public:
    explicit YAudioPluginVST3Adapter(std::unique_ptr<YAudioPlugin> plugin);

    YAudioPlugin& GetPlugin() { return *plugin_; }
    // The view that shows the editor; null for none. One that was never attached doesn't count.
    void SetAttachedView(YVST3View* view)
    {
        attachedView_ = view;
        mainThread_ = timerThread_ = std::this_thread::get_id(); // some hosts load instances on another one
    }
    YVST3View* GetAttachedView() const { return attachedView_; }
    // Some hosts call the view's timer on a thread of its own.
    void FollowTimer() { timerThread_ = std::this_thread::get_id(); }
    // The timer tells the host what happened elsewhere: gestures that began or ended, another latency.
    void ReportWaiting();
    void ReportChangedSettings(bool isClosing);

    vst3::Result queryInterface(const uint8_t* identifier, void** object) override;
    uint32_t addRef() override { return ++references_; }
    uint32_t release() override;

    // Hosts call these for the component and for the controller.
    vst3::Result initialize(vst3::FUnknown* context) override;
    vst3::Result terminate() override;
    vst3::Result setState(vst3::IBStream* stream) override;
    vst3::Result getState(vst3::IBStream* stream) override;

    // There is no second class to name: the host is to ask this same object for the controller.
    vst3::Result getControllerClassId(uint8_t*) override { return vst3::False; }
    vst3::Result setIoMode(int32_t) override { return vst3::NotImplemented; }
    int32_t getBusCount(int32_t mediaType, int32_t direction) override;
    vst3::Result getBusInfo(int32_t mediaType, int32_t direction, int32_t index, vst3::BusInfo* info) override;
    vst3::Result getRoutingInfo(vst3::RoutingInfo*, vst3::RoutingInfo*) override { return vst3::NotImplemented; }
    vst3::Result activateBus(int32_t mediaType, int32_t direction, int32_t index, uint8_t active) override;
    vst3::Result setActive(uint8_t active) override;

    vst3::Result setBusArrangements(vst3::Arrangement* inputs, int32_t inputCount, vst3::Arrangement* outputs,
                                    int32_t outputCount) override;
    vst3::Result getBusArrangement(int32_t direction, int32_t index, vst3::Arrangement* arrangement) override;
    vst3::Result canProcessSampleSize(int32_t sampleSize) override;
    uint32_t getLatencySamples() override { return static_cast<uint32_t>(plugin_->GetLatency()); }
    vst3::Result setupProcessing(vst3::ProcessSetup* setup) override;
    vst3::Result setProcessing(uint8_t) override { return vst3::NotImplemented; }
    vst3::Result process(vst3::ProcessData* data) override;
    uint32_t getTailSamples() override;

    // Component and controller share plugin_, so a state that setState has read needn't be passed
    // on a second time.
    vst3::Result setComponentState(vst3::IBStream*) override { return vst3::NotImplemented; }
    int32_t getParameterCount() override;
    vst3::Result getParameterInfo(int32_t index, vst3::ParameterInfo* info) override;
    vst3::Result getParamStringByValue(uint32_t id, double value, char16_t* text) override;
    vst3::Result getParamValueByString(uint32_t id, char16_t* text, double* value) override;
    // Plain and normalized values are the same numbers here, so a host that converts there and
    // back gets what it put in.
    double normalizedParamToPlain(uint32_t, double value) override { return value; }
    double plainParamToNormalized(uint32_t, double value) override { return value; }
    double getParamNormalized(uint32_t id) override;
    vst3::Result setParamNormalized(uint32_t id, double value) override;
    vst3::Result setComponentHandler(vst3::IComponentHandler* handler) override;
    vst3::IPlugView* createView(const char* name) override;

    vst3::Result getMidiControllerAssignment(int32_t bus, int16_t channel, int16_t controller, uint32_t* id) override;

    void SendAutomation(int index, double value) override;
    void SendBypassAutomation(bool on) override;
    void BeginChanges() override { sentValues_.BeginChanges(); }
    void EndChanges() override { sentValues_.EndChanges(); }
    // This notes just the place. ReportParameterChanges reads the value when it sends it, so the
    // host gets the one that holds then.
    void ReportMovement(int index) override { sentValues_.MarkWaiting(index); }
    void BeginGesture(int index) override { SetTouched(index, true); }
    void EndGesture(int index) override { SetTouched(index, false); }
    void GenerateMIDIEvent(int delta, const uint8_t* bytes) override;
    void ReportLatency() override;
    bool ChangeEditorSize(int width, int height) override;

private:
    // The three ranges of IDs mustn't meet: parameters count from 0, controllers take 10000 to
    // 10129, and Bypass has 32767. So a plug-in can have at most 10000 parameters. Hosts save
    // automation by ID, and changing one of these would cut it off.
    static constexpr uint32_t BypassID = 32767;
    static constexpr uint32_t FirstControllerID = 10000;
    // The 128 controllers of MIDI and the two that VST 3 adds, aftertouch and pitch bend.
    // ApplyParameterChange relies on pitch bend being the last.
    static constexpr int ControllerCount = 130;

    // Private, so that other code can't delete the object or put it on the stack, but has to give
    // up its reference through release().
    ~YAudioPluginVST3Adapter() = default;

    // The component handler takes edits on no other threads.
    bool MayCallHandler() const
    {
        const std::thread::id own = std::this_thread::get_id();
        return own == mainThread_ || own == timerThread_;
    }
    bool IsParameter(uint32_t id) const { return id < static_cast<uint32_t>(plugin_->GetParameterCount()); }
    // One comparison checks both ends, as the subtraction is unsigned: 10129 gives 129 and passes,
    // 10130 gives 130 and fails, and 5 wraps round to 4294957301 and fails, too.
    static bool IsController(uint32_t id) { return id - FirstControllerID < static_cast<uint32_t>(ControllerCount); }
    // Parameters and Bypass have a place among the values that went to the host or came from it.
    bool HasPlace(uint32_t id) const { return IsParameter(id) || id == BypassID; }
    int GetBypassPlace() const { return plugin_->GetParameterCount(); }
    // Call it only for IDs that pass HasPlace. In a plug-in with 20 parameters ID 7 has place 7,
    // and Bypass has place 20, which GetID turns back into 32767.
    int GetPlace(uint32_t id) const { return id == BypassID ? GetBypassPlace() : static_cast<int>(id); }
    uint32_t GetID(int place) const { return place == GetBypassPlace() ? BypassID : static_cast<uint32_t>(place); }
    double GetOwnValue(int place) const;
    void SendValue(int place, double value);
    void SetTouched(int index, bool isTouched);
    void ReportGesture(int place);
    vst3::Pointer<vst3::IComponentHandler> GetHandler();
    void DescribeParameter(int index, vst3::ParameterInfo& info) const;

    void ApplyParameterChanges(vst3::IParameterChanges* changes);
    void ApplyParameterChange(uint32_t id, double value);
    void ApplyValue(int place, double value);
    void ReportParameterChanges(vst3::IParameterChanges* changes);
    void ReadTransport(const vst3::ProcessContext& context);
    void ReadEvents(vst3::IEventList& events);
    void ProcessAudio(const vst3::ProcessData& data);
    void SendQueuedEvents(vst3::IEventList* events);

    // Members end in reverse order, so this one, declared first, outlasts plugin_ and all the
    // others.
    const ModuleUser module_;
    // Starts at 1 for whoever makes the object, who must release that reference after handing out
    // others.
    std::atomic<uint32_t> references_ = 1;
    bool isInitialized_ = false;
    // Atomic, because MayCallHandler reads both on whatever thread a change comes from.
    std::atomic<std::thread::id> mainThread_;
    std::atomic<std::thread::id> timerThread_;
    // Hosts ask for the buses on the audio thread, too.
    YShared<vst3::Arrangement> inputArrangement_ = vst3::Stereo;
    YShared<vst3::Arrangement> outputArrangement_ = vst3::Stereo;
    double lastSongPosition_ = 0;
    std::atomic<bool> isActivating_ = false;
    bool isResizing_ = false;
    std::atomic<YVST3View*> attachedView_ = nullptr;

    YLock handlerLock_;
    vst3::Pointer<vst3::IComponentHandler> handler_;
    YSettingsWatch settingsWatch_;
    YSentValues sentValues_;
    YHostValues hostValues_;
    // What the plug-in's side does and what the host has heard of it. ReportGesture brings the
    // second in line with the first, so a touch that begins and ends between two reports never
    // gets to the host.
    struct Gesture {
        std::atomic<bool> isTouched = false;
        std::atomic<bool> isReported = false;
    };
    // Indexed by place. SendValue looks here for Bypass as well, so it needs one entry more than
    // there are parameters. Atomics can't be moved, so the vector can't grow later.
    std::vector<Gesture> gestures_;
    // Set where the handler may not be called, and cleared by ReportWaiting.
    std::atomic<bool> hasGesturesToReport_ = false;
    std::atomic<bool> hasLatencyToReport_ = false;

    YLock eventLock_;
    std::vector<vst3::Event> events_;

    // Ends first: until then its worker may call this object.
    const std::unique_ptr<YAudioPlugin> plugin_;
};
