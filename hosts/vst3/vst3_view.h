#pragma once

#include "platform/vst3/pointer.h"
#include "plugin/editor.h"

#include <atomic>

class YAudioPluginVST3Adapter;

// Shows the plug-in's editor in the host's window. The editor outlives it.
class YVST3View final : public vst3::IPlugView {
public:
    explicit YVST3View(YAudioPluginVST3Adapter& adapter);

    // Asks the host. Answers whether it did so.
    bool Resize(YEditorSize size);

    vst3::Result queryInterface(const uint8_t* identifier, void** object) override;
    uint32_t addRef() override { return ++references_; }
    uint32_t release() override;

    vst3::Result isPlatformTypeSupported(const char* type) override;
    vst3::Result attached(void* parent, const char* type) override;
    vst3::Result removed() override;
    vst3::Result onWheel(float) override { return vst3::False; }
    vst3::Result onKeyDown(int16_t character, int16_t keyCode, int16_t modifiers) override;
    vst3::Result onKeyUp(int16_t character, int16_t keyCode, int16_t modifiers) override;
    vst3::Result getSize(vst3::ViewRect* size) override;
    vst3::Result onSize(vst3::ViewRect* size) override;
    vst3::Result onFocus(uint8_t) override { return vst3::False; }
    vst3::Result setFrame(vst3::IPlugFrame* frame) override;
    vst3::Result canResize() override { return vst3::Ok; }
    vst3::Result checkSizeConstraint(vst3::ViewRect* size) override;

private:
    class Timer;

    ~YVST3View();
    void Detach();

    vst3::Pointer<vst3::IComponent> component_; // keeps the adapter
    YAudioPluginVST3Adapter& adapter_;
    std::atomic<uint32_t> references_ = 1;
    vst3::Pointer<vst3::IPlugFrame> frame_;
    // From attaching to removing; hosts may take the frame away first.
    vst3::Pointer<vst3::IRunLoop> runLoop_;
    vst3::Pointer<Timer> timer_;
};
