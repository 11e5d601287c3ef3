#pragma once

#include "platform/vst2/effect.h"

#include <functional>
#include <string>

// Loads a plug-in's library as a host does, and keeps one instance of it.
class VST2Instance {
public:
    // Throws std::runtime_error when the library can't be loaded or gives no instance.
    explicit VST2Instance(const std::string& library);
    ~VST2Instance();
    VST2Instance(const VST2Instance&) = delete;
    VST2Instance& operator=(const VST2Instance&) = delete;

    int64_t Dispatch(vst2::Opcode opcode, int32_t index = 0, int64_t value = 0, void* pointer = nullptr, float opt = 0);
    bool SetChannels(int channels);
    // Two channels.
    void Process(float** inputs, float** outputs, int count);
    int GetLatency() const { return effect_->initialDelay; }
    std::string GetText(vst2::Opcode opcode, int32_t index);
    vst2::Effect* GetEffect() { return effect_; }

    // The editor wants to be so large.
    std::function<void(int width, int height)> onResize;
    // For some hosts this is the only sign that there is something to save.
    std::function<void()> onAutomation;

private:
    static int64_t Answer(vst2::Effect* effect, int32_t opcode, int32_t index, int64_t value, void* pointer, float opt);

    void* library_;
    vst2::Effect* effect_ = nullptr;
};
