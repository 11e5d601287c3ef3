/*
 * Acts as a VST 2 host around one plug-in instance, as a fixture for tests. Start creates, opens
 * and activates the plug-in, Call and Play drive it, and Stop closes it. Its requests come back
 * through Answer, a static function that finds the fixture through current, so one host at a time
 * can be served. What Answer hears is kept in members for the tests to read.
 */
#pragma once

#include "hosts/vst2/vst2_adapter.h"
#include "plugin/crestura_plugin.h"
#include "tests/support/environment.h"
#include "tests/support/temporary_folder.h"

#include <atomic>
#include <cstring>
#include <functional>
#include <gtest/gtest.h>

namespace vst2 {

// A VST 2 host with one instance.
struct VST2Host : testing::Test {
    explicit VST2Host(const YPluginIdentity& plugin = CresturaIdentity) : identity(plugin) { Start(); }
    ~VST2Host() override { Stop(); }

    void Start()
    {
        // Set before Create, which is handed Answer and may lead to calls of it.
        current = this;
        effect = YAudioPluginVSTAdapter::Create(Answer, identity);
        ASSERT_TRUE(effect);
        Call(Open);
        Call(SetSampleRate, 0, 0, nullptr, 48000);
        Call(SetActive, 0, 1);
        // The plug-in is already active here, so it has to bear being activated twice.
        Call(SetActive, 0, 1);
    }
    void Stop()
    {
        // Lets the destructor follow an explicit Stop, or a Start that failed to create the
        // effect.
        if (!effect)
            return;
        EXPECT_EQ(Call(Close), 1);
        effect = nullptr;
    }
    int64_t Call(int32_t opcode, int32_t index = 0, int64_t value = 0, void* pointer = nullptr, float opt = 0)
    {
        return effect->dispatcher(effect, opcode, index, value, pointer, opt);
    }
    std::string GetText(int32_t opcode, int32_t index = 0)
    {
        char text[256];
        // Leaves no zero in the buffer, so the end of the text must come from the plug-in.
        std::memset(text, 'x', sizeof text);
        Call(opcode, index, 0, text);
        return text;
    }
    float Play(float level, int count = 256)
    {
        std::vector<float> samples(static_cast<size_t>(count), level);
        std::vector<float> other = samples;
        // The same buffers serve as input and output, so the plug-in has to work in place.
        float* channels[] = {samples.data(), other.data()};
        effect->processReplacing(effect, channels, channels, count);
        return samples.back();
    }

    static int64_t Answer(Effect* effect, int32_t opcode, int32_t index, int64_t, void* pointer, float opt)
    {
        if (opcode == HostVersion)
            return current->version;
        if (opcode == HostBeginEdit || opcode == HostAutomate || opcode == HostEndEdit || opcode == HostUpdateDisplay)
            current->edits.push_back({opcode, index});
        if (opcode == HostAutomate) { // hosts send the value right back
            // Half the value goes back, so the host's write can be told from the plug-in's own:
            // 0.5 is noted in automated, but the parameter becomes 0.25.
            effect->setParameter(effect, index, opt / 2);
            current->automated = Automation{index, opt};
            current->onAutomate();
        }
        if (opcode == HostIOChanged)
            current->heardLatency = LoadShared(effect->initialDelay);
        if (opcode == HostGetTime)
            return reinterpret_cast<int64_t>(&current->time);
        if (opcode == HostGetProcessLevel)
            return current->processLevel;
        if (opcode == HostGetVendor)
            std::strcpy(static_cast<char*>(pointer), current->vendor);
        // Requests not handled above get 0; resizing is granted as long as takesSize is set.
        return opcode == HostSizeWindow && current->takesSize;
    }

    static inline VST2Host* current = nullptr;
    const YPluginIdentity& identity;
    TemporaryFolder folder;
    // Needs the folder above it to exist first. Both are ready before the constructor's body
    // starts the plug-in.
    ChangedVariable data{"XDG_DATA_HOME", folder.path.string()};
    int version = 2400;
    bool takesSize = true;
    int processLevel = 2;
    const char* vendor = "Test";
    TimeInfo time{};
    struct Automation {
        int index;
        float value;
    };
    // Atomic, since automation may be sent from a thread other than the one that reads this.
    std::atomic<Automation> automated{};
    std::atomic<int> heardLatency = 0;
    std::vector<std::pair<int, int>> edits; // opcode and parameter
    std::function<void()> onAutomate = [] {};
    Effect* effect = nullptr;
};

} // namespace vst2
