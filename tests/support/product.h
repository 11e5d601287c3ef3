/*
 * Runs a complete plug-in inside a test fixture and plays the host's part: it loads states, looks
 * parameters up and processes sound block by block. The member order matters: the folder exists
 * before XDG_DATA_HOME points to it, and the constructor body creates the plug-in after both. On
 * destruction the plug-in goes first and the folder last.
 */
#pragma once

#include "plugin/crestura_plugin.h"
#include "tests/support/environment.h"
#include "tests/support/temporary_folder.h"

#include <atomic>
#include <functional>
#include <gtest/gtest.h>
#include <thread>
#include <vector>

// Two channels of sound.
struct StereoSound {
    explicit StereoSound(int length) : left(static_cast<size_t>(length)), right(static_cast<size_t>(length)) {}
    int Length() const { return static_cast<int>(left.size()); }

    std::vector<float> left;
    std::vector<float> right;
};

// The whole product without a host, its files in a folder of the test's own.
struct Product : testing::Test {
    Product() { Renew(); }

    void Renew()
    {
        // The new plug-in is created before the assignment destroys the previous one, so for a
        // moment both exist.
        plugin = CreateCresturaPlugin();
        ASSERT_TRUE(plugin);
        plugin->SetSampleRate(48000);
    }
    YArbenloAudioEffectPlugin& Get() const { return static_cast<YArbenloAudioEffectPlugin&>(*plugin); }
    int Find(const char* identifier) const
    {
        // A miss fails the test but doesn't stop it, so the caller still gets the negative index.
        const int index = Get().FindParameter(identifier);
        EXPECT_GE(index, 0) << identifier;
        return index;
    }
    bool Load(const std::string& state) const
    {
        return plugin->LoadState(state.data(), static_cast<int64_t>(state.size()));
    }
    // Again and again on another thread, as hosts do, while this one goes on with its turns.
    void LoadWhile(const std::function<void()>& turn) const
    {
        YSharedBufferPtr state;
        ASSERT_TRUE(plugin->SaveState(state));
        std::atomic<bool> isDone = false;
        // The jthread joins in its destructor. Declared after the state and the flag, it is
        // finished before they go away.
        const std::jthread host([&] {
            for (int i = 0; i < 10; ++i)
                plugin->LoadState(state.Bytes().data(), static_cast<int64_t>(state.Bytes().size()));
            isDone = true;
        });
        while (!isDone)
            turn();
    }
    void Play(const StereoSound& in, StereoSound& out, int start, int count) const
    {
        const float* inputs[] = {in.left.data() + start, in.right.data() + start};
        float* outputs[] = {out.left.data() + start, out.right.data() + start};
        plugin->ProcessBuffers(inputs, outputs, count, true);
    }
    StereoSound Play(const StereoSound& in, int block = 256) const
    {
        StereoSound out(in.Length());
        // The last block may be shorter: 600 samples in blocks of 256 are played as 256, 256 and
        // 88.
        for (int start = 0; start < in.Length(); start += block)
            Play(in, out, start, std::min(block, in.Length() - start));
        return out;
    }

    TemporaryFolder folder;
    ChangedVariable data{"XDG_DATA_HOME", folder.path.string()};
    std::unique_ptr<YAudioPlugin> plugin;
};
