/*
 * The host's side of the VST 2 interface: loads a library, calls its entry point with Answer as
 * the callback, and sends requests through the function pointers of the effect that it gets back.
 * Answer is static and finds its instance through the effect's host1. That is set only after the
 * entry point has returned, so calls during the making get just the general answers.
 */
#include "hosts/player/vst2_instance.h"

#include <algorithm>
#include <dlfcn.h>
#include <stdexcept>
#include <vector>

using namespace vst2;

VST2Instance::VST2Instance(const std::string& library) : library_(dlopen(library.c_str(), RTLD_NOW | RTLD_LOCAL))
{
    if (!library_)
        throw std::runtime_error(dlerror());
    using Entry = Effect* (*)(HostCallback);
    if (const auto entry = reinterpret_cast<Entry>(dlsym(library_, "VSTPluginMain")))
        effect_ = entry(Answer);
    if (!effect_ || effect_->signature != EffectSignature)
        throw std::runtime_error(library + " gives no plug-in");
    // Set before Open, during which the plug-in may already call back.
    effect_->host1 = this;
    Dispatch(Open);
}

VST2Instance::~VST2Instance()
{
    // The effect's code lies in the library, so the effect must be closed before that is unloaded.
    Dispatch(Close);
    dlclose(library_);
}

int64_t VST2Instance::Answer(Effect* effect, int32_t opcode, int32_t index, int64_t value, void*, float)
{
    if (opcode == HostSizeWindow && effect && effect->host1) {
        const VST2Instance& instance = *static_cast<VST2Instance*>(effect->host1);
        // 0 tells the plug-in that nobody resized the window.
        if (!instance.onResize)
            return 0;
        instance.onResize(index, static_cast<int>(value));
        return 1;
    }
    if (opcode == HostAutomate && effect && effect->host1) {
        if (const auto& onAutomation = static_cast<VST2Instance*>(effect->host1)->onAutomation)
            onAutomation();
    }
    // The version must not be 0: a plug-in may take that for a missing host.
    return opcode == HostVersion ? InterfaceVersion : 0;
}

int64_t VST2Instance::Dispatch(Opcode opcode, int32_t index, int64_t value, void* pointer, float opt)
{
    return effect_->dispatcher(effect_, opcode, index, value, pointer, opt);
}

bool VST2Instance::SetChannels(int channels)
{
    SpeakerArrangement arrangement{};
    arrangement.type = channels == 1 ? ArrangementMono : ArrangementStereo;
    arrangement.channelCount = channels;
    // The input arrangement travels as a number and the output arrangement as a pointer. Both
    // sides get the same one.
    return Dispatch(SetSpeakerArrangement, 0, reinterpret_cast<int64_t>(&arrangement), &arrangement) == 1;
}

void VST2Instance::Process(float** inputs, float** outputs, int count)
{
    // Once surround is activated it has more than two: those stay unconnected.
    std::vector<float*> allInputs(inputs, inputs + 2);
    std::vector<float*> allOutputs(outputs, outputs + 2);
    // New places are null: an effect with eight inputs gets two real ones and six nulls. The size
    // never falls below 2, so neither given pointer is cut off.
    allInputs.resize(static_cast<size_t>(std::max(effect_->inputCount, 2)));
    allOutputs.resize(static_cast<size_t>(std::max(effect_->outputCount, 2)));
    effect_->processReplacing(effect_, allInputs.data(), allOutputs.data(), count);
}

std::string VST2Instance::GetText(Opcode opcode, int32_t index)
{
    // All zeros, so the text is empty when the plug-in writes nothing.
    char text[256] = {};
    Dispatch(opcode, index, 0, text);
    return text;
}
