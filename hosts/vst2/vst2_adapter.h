#pragma once

#include "core/buffer.h"
#include "core/module_user.h"
#include "core/sync.h"
#include "hosts/settings_watch.h"
#include "platform/vst2/effect.h"
#include "plugin/audio_plugin.h"
#include "plugin/plugin_identity.h"

#include <atomic>
#include <memory>
#include <vector>

// One instance as a VST 2 host sees it. The host closes it through the dispatcher, which deletes it.
class YAudioPluginVSTAdapter final : public YAudioPluginAdapter {
public:
    // Null when the library or the plug-in can't be made ready.
    static vst2::Effect* Create(vst2::HostCallback host, const YPluginIdentity& identity);

    YAudioPluginVSTAdapter(vst2::HostCallback host, const YPluginIdentity& identity,
                           std::unique_ptr<YAudioPlugin> plugin);
    YAudioPluginVSTAdapter(const YAudioPluginVSTAdapter&) = delete;
    YAudioPluginVSTAdapter& operator=(const YAudioPluginVSTAdapter&) = delete;

    YAudioPlugin& GetPlugin() { return *plugin_; }

    void SendAutomation(int index, double value) override;
    void BeginGesture(int index) override { SetHeld(index, true); }
    void EndGesture(int index) override { SetHeld(index, false); }
    void GenerateMIDIEvent(int delta, const uint8_t* bytes) override;
    void ReportLatency() override;
    bool ChangeEditorSize(int width, int height) override;

private:
    // What the host's functions find their instance by.
    static YAudioPluginVSTAdapter& Get(vst2::Effect* effect);
    static int64_t Dispatch(vst2::Effect* effect, int32_t opcode, int32_t index, int64_t value, void* pointer,
                            float opt);

    int64_t Dispatch(int32_t opcode, int32_t index, int64_t value, void* pointer, float opt);
    int64_t DispatchEditor(int32_t opcode, int32_t index, int64_t value, void* pointer);
    int64_t CallHost(int32_t opcode, int32_t index = 0, int64_t value = 0, void* pointer = nullptr, float opt = 0);

    void Describe(const YPluginIdentity& identity);
    // Hosts read it in the effect, whenever they like.
    void PublishLatency();
    void Resume();
    bool IsParameter(int index) const { return index >= 0 && index < plugin_->GetParameterCount(); }
    void SetParameter(int index, float value);
    float GetParameter(int index);
    void ReportChangedSettings();
    void SetHeld(int index, bool isHeld);
    void ReportValue(int index, double value);
    void Automate(int index, double value);
    void ReportEdits(int count);
    // Answers whether the value was a new one.
    bool ReportEdit(int index);
    void Process(float** inputs, float** outputs, int count, bool replace);
    void ReadTransport();
    void TakeTransport(const vst2::TimeInfo& time);
    int64_t ProcessEvents(const vst2::EventList* events);
    void SendQueuedEvents();
    int64_t GetChunk(void** data);
    int64_t SetChunk(const void* data, int64_t size);
    bool DescribePin(const YArray<YString>& names, int index, vst2::PinProperties& pin) const;
    bool SetSpeakerArrangement(const vst2::SpeakerArrangement* input, const vst2::SpeakerArrangement* output);
    int CanDo(const char* text) const;

    const ModuleUser module_;
    const vst2::HostCallback host_;
    vst2::Effect effect_{};
    vst2::EditorRectangle editorRectangle_{};
    YSharedBufferPtr chunk_; // the host reads the last one until it asks for another
    double lastSongPosition_ = 0;
    YSettingsWatch settingsWatch_;

    struct Edit {
        std::atomic<bool> isHeld = false;
        std::atomic<bool> hasNewValue = false;
        bool wasHeld = false; // when the last block reported it
    };
    std::vector<Edit> edits_;
    // Ardour 7, and what is built on it, crashes when the editor's thread tells it of a parameter that has automation.
    // It hears of them in blocks.
    const bool reportsEditsInBlocks_;
    std::atomic<bool> hasEditsToReport_ = false;
    // Ardour's own controls, and the latency that it shows, miss some of those that come faster.
    static constexpr int SamplesPerEdit = 250;
    static constexpr int MostEditsAtOnce = 4;
    int samplesForEdits_ = MostEditsAtOnce * SamplesPerEdit;
    int nextEdit_ = 0;
    std::atomic<bool> isActive_ = false; // so that blocks come

    YLock eventLock_;
    std::vector<vst2::MIDIEvent> events_;
    std::vector<vst2::MIDIEvent> sentEvents_;
    std::vector<std::byte> eventList_;

    // Ends first: until then its worker may call this object.
    const std::unique_ptr<YAudioPlugin> plugin_;
};
