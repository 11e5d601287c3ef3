/*
 * Several threads save, load, automate and change the plug-in at once while another one plays
 * sound through it; a second test sends MIDI programs and waits for the slots they select. The
 * threads assert nothing themselves: they add what goes wrong to one atomic counter, which the
 * main thread checks after joining them all.
 */
#include "tests/support/product.h"

#include <atomic>
#include <cmath>
#include <thread>

using ProductThreads = Product;

TEST_F(ProductThreads, SaveLoadAutomateAndPlayAtOnce)
{
    constexpr int Steps = 40;
    YSharedBufferPtr original;
    ASSERT_TRUE(plugin->SaveState(original));
    std::atomic<int> failures = 0;
    std::atomic<bool> isPlaying = true;

    // Plays until isPlaying is cleared, which happens only once the other threads are joined, so
    // the sound goes on for as long as they work.
    std::thread sound([&] {
        const StereoSound in(4800);
        StereoSound out(4800);
        for (int block = 0; isPlaying; ++block) {
            const uint8_t program[] = {0xC0, static_cast<uint8_t>(block % 8), 0};
            const uint8_t bend[] = {0xE0, 0, static_cast<uint8_t>(block % 128)};
            if (block % 50 == 0)
                plugin->ProcessMIDIEvent(0, program);
            plugin->ProcessMIDIEvent(0, bend);
            // The length differs from block to block and begins with an empty one: 0, 37, 74 and
            // so on up to 4773, then 10.
            Play(in, out, 0, block * 37 % 4800);
            for (const float sample : out.left)
                failures += !std::isfinite(sample);
        }
    });
    const auto repeat = [&](auto step) {
        // Copies step, as the parameter may be gone when the thread runs; what step itself refers
        // to lives until the join.
        return std::thread([=] {
            for (int i = 0; i < Steps; ++i)
                step(i);
        });
    };
    std::thread threads[] = {
        repeat([&](int) {
            YSharedBufferPtr state;
            failures += !plugin->SaveState(state);
        }),
        repeat([&](int) { failures += !plugin->LoadState(original.Data(), original.Size()); }),
        repeat([&](int i) {
            // The values lie between 0 and 1 in tenths, e.g. (3 * 7 + 5) % 11 / 10.0 = 0.4.
            for (int index = 0; index < 312; ++index)
                plugin->SetParameter(index, (i * 7 + index) % 11 / 10.0);
            failures += plugin->GetLatency() < 0 || plugin->GetParameter(i) > 1;
        }),
        repeat([&](int i) {
            plugin->SetChannelMode(i % 7);
            Get().SetCrossoverKind(static_cast<YArbenloAudioEffectPlugin::CrossoverKind>(i % 3));
            plugin->bypass = i % 2 == 0;
        }),
        repeat([&](int i) {
            Get().bandLimits[i % 4].SetValue(2 + i % 3);
            Get().bandValues[i % 5].isSolo = i % 2 == 0;
            Get().OnGlobalChange();
            Get().FinishBandLimits();
        }),
    };
    for (std::thread& thread : threads)
        thread.join();
    isPlaying = false;
    sound.join();
    EXPECT_EQ(failures, 0);
}

TEST_F(ProductThreads, ChangesProgramsWithoutAnEditor)
{
    plugin->SetParameter(0, 0.25);
    // Program 10 has to end in slot 2, which is 10 % 8.
    for (const auto& [program, slot] : {std::pair(10, 2), {7, 7}, {0, 0}}) {
        const uint8_t bytes[] = {0xC0, static_cast<uint8_t>(program), 0};
        plugin->ProcessMIDIEvent(0, bytes);
        // The slot changes on another thread, which gets up to 1000 * 5 ms = 5 s for it.
        for (int i = 0; i < 1000 && Get().GetCurrentSlot() != slot; ++i)
            std::this_thread::sleep_for(std::chrono::milliseconds(5));
        EXPECT_EQ(Get().GetCurrentSlot(), slot);
    }
    const YAudioPlugin::StateChange change(*plugin); // waits for the rest of it
    EXPECT_EQ(plugin->GetParameter(0), 0.25);
}
