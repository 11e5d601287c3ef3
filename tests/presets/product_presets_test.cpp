/*
 * Loads presets from a file in the product's folder into a running plugin, asked for by host
 * triggers, MIDI or direct calls, and looks at the input gain to see which one arrived. The flag
 * isLoopServed plays the part of an editor's message loop: while it is true, steps wait for this
 * thread to process events, which HearsGain does; while it is false, they are loaded without it.
 * Tests that need the loop set the flag before they ask for a step. The last test measures
 * loudness and writes output gains into the presets.
 */
#include "core/editor_link.h"
#include "presets/preset_gains.h"
#include "presets/preset_manager.h"
#include "tests/support/product.h"

#include <cmath>
#include <thread>

namespace {

// Stands first among the bases of ProductPresetsThreads, so it is constructed before Product and
// destroyed after it: the maker of presets is there for the product's whole life. The destructor
// takes back both global hooks, which later tests would otherwise inherit.
struct PresetsConnected {
    PresetsConnected()
    {
        SetPluginPresetsMaker(MakePluginPresets);
        // The flag is static and keeps its value from one test to the next, so it starts anew
        // here.
        isLoopServed = false;
        EditorLink.isLoopServed = [] { return isLoopServed.load(); };
    }
    ~PresetsConnected()
    {
        SetPluginPresetsMaker(nullptr);
        EditorLink = {};
    }

    // Atomic because the export test changes it from a thread of its own.
    static inline std::atomic<bool> isLoopServed;
};

// The product with presets whose input gains are 6 and 12 dB.
struct ProductPresetsThreads : PresetsConnected, Product {
    ProductPresetsThreads()
    {
        // The presets are numbered from 0 in the order of the file, with those in directories
        // included: 2 is the one with 6 dB and 4 the one with 12 dB. Stepping forward from -1
        // passes over 0 and 1, then over 3, which are the band's, the damaged and the empty one.
        std::filesystem::create_directories(folder.path / "Arbenlo");
        folder.Write("Arbenlo/YCresturapresets.xml", R"(<YCresturapresets>
            <preset name="band" parameterkneesize1="1" parameterthreshold="6"/>
            <preset name="damaged" compressed="1">78DA00</preset>
            <preset name="6" Version="1" InputGain="6" CurrentPresetIndex="99"/>
            <preset name="empty"/>
            <Directory Name="Loud"><preset name="12" Version="1" InputGain="12" OutputGain="9"/></Directory>
        </YCresturapresets>)");
    }
    // Parameter 0 spans 48 dB from -24, so 6 dB stands at 0.625: 0.625 * 48 - 24 = 6. Polls for
    // about 5 seconds at least (1000 times 5 ms) and processes events on the way, so a step that
    // waits for this thread is carried out in here.
    bool HearsGain(double decibels) const
    {
        const auto isThere = [&] { return std::abs(plugin->GetParameter(0) * 48 - 24 - decibels) < 1e-9; };
        for (int i = 0; i < 1000 && !isThere(); ++i) {
            YEventProcessor::Global().ProcessPendingEvents();
            std::this_thread::sleep_for(std::chrono::milliseconds(5));
        }
        const YAudioPlugin::StateChange change(*plugin); // waits for the rest of the preset
        return isThere();
    }
    // The new value is followed by a block of 64 samples, in which the plugin can notice it.
    void Trigger(const char* name, double value) const
    {
        plugin->SetParameter(Find(name), value);
        Play(StereoSound(64));
    }
};

} // namespace

TEST_F(ProductPresetsThreads, AreSteppedThroughByHostsAndMIDI)
{
    // A trigger counts when it rises. The first block already sees 1, so nothing moves until a 0
    // and another 1 have been played.
    Trigger("Preset trigger - next", 1);
    EXPECT_EQ(Get().GetPresets()->GetCurrentIndex(), -1) << "held since the project was opened";
    Trigger("Preset trigger - next", 0);
    Trigger("Preset trigger - next", 1);
    EXPECT_TRUE(HearsGain(6));
    Get().presetController.enabled = true;
    Get().presetController.controller = 9;
    // A control change on the first channel: controller 9 with its full value, 127.
    const uint8_t next[] = {0xB0, 9, 127};
    plugin->ProcessMIDIEvent(0, next);
    EXPECT_TRUE(HearsGain(12));
    EXPECT_EQ(Get().GetBandCount(), 5);
    Trigger("Preset trigger - previous", 1);
    EXPECT_TRUE(HearsGain(6));
}

TEST_F(ProductPresetsThreads, ChangeOnTheEditorsThread)
{
    isLoopServed = true;
    Get().StepPreset(1);
    std::this_thread::sleep_for(std::chrono::milliseconds(50));
    // Nobody has processed events yet, so the gain is still 0 dB: 0.5 * 48 - 24.
    EXPECT_EQ(plugin->GetParameter(0), 0.5) << "waits for this thread";
    EXPECT_TRUE(HearsGain(6));
}

TEST_F(ProductPresetsThreads, AreThereInTheBlockOfAnExportThatAsksForThem)
{
    isLoopServed = true; // until somebody notices that the export runs on its thread
    const std::jthread notice([] {
        std::this_thread::sleep_for(std::chrono::milliseconds(100));
        isLoopServed = false;
    });
    plugin->SetExporting(true);
    Play(StereoSound(64));
    // No events are processed after this, so the preset must be in place when the block returns.
    // The block may have to wait until the other thread clears the flag.
    Trigger("Preset trigger - next", 1);
    EXPECT_NEAR(plugin->GetParameter(0) * 48 - 24, 6, 1e-9);
}

TEST_F(ProductPresetsThreads, ForgetStepsThatWereOvertaken)
{
    // Three cases follow: a loaded state overtakes a waiting step, two waiting steps end at 6 dB
    // instead of 12, and a step still waits when the loop stops being served.
    isLoopServed = true;
    const auto step = [&] {
        Get().StepPreset(1);
        std::this_thread::sleep_for(std::chrono::milliseconds(50));
    };
    step();
    ASSERT_TRUE(Load("<settings Version=\"1\" InputGain=\"-6\"/>"));
    EXPECT_TRUE(HearsGain(-6));

    step();
    step();
    EXPECT_TRUE(HearsGain(6)) << "not one for each call";

    step();
    isLoopServed = false;
    // Sleeps without processing events, unlike HearsGain, so the step has to be finished without
    // this thread.
    for (int i = 0; i < 1000 && Get().GetPresets()->GetCurrentIndex() != 4; ++i)
        std::this_thread::sleep_for(std::chrono::milliseconds(5));
    EXPECT_EQ(Get().GetPresets()->GetCurrentIndex(), 4) << "the editor closed before it came to the step";
}

TEST_F(ProductPresetsThreads, MayLoadWhileThePluginIsDeleted)
{
    struct Host final : YAudioPluginAdapter {
        void SendAutomation(int, double) override { isLoading = true; }
        void GenerateMIDIEvent(int, const uint8_t*) override {}
        std::atomic<bool> isLoading = false;
    };
    // Two moments are tried in each round: the first Renew comes once the host has heard of a
    // changed parameter, when loading is under way, the second right after a step was asked for.
    // The host lives until the end of the round, past the Renew that replaces the plugin using it.
    for (int i = 0; i < 5; ++i) {
        Host host;
        plugin->SetHostAdapter(&host, "Test");
        Get().StepPreset(1);
        while (!host.isLoading)
            std::this_thread::yield();
        Renew();
        Get().StepPreset(1);
        Renew();
    }
}

TEST_F(ProductPresetsThreads, BecomeAsLoudAsTheInput)
{
    // Plays while it is waited for.
    struct Progress final : YActionProgress {
        explicit Progress(ProductPresetsThreads& test) : test(test) {}
        bool Step(int, int) override
        {
            StereoSound sound(4800);
            for (size_t i = 0; i < sound.left.size(); ++i)
                sound.left[i] = sound.right[i] = static_cast<float>(level * std::sin(0.1 * static_cast<double>(i)));
            test.Play(sound);
            return true;
        }
        ProductPresetsThreads& test;
        double level = 0;
    } progress(*this);
    auto& manager = static_cast<YPresetManagerBase&>(*Get().GetPresets());
    manager.ReadFile(); // compresses it
    // Taken after ReadFile, whose rewriting would otherwise count as a change.
    const std::string before = folder.Read("Arbenlo/YCresturapresets.xml");
    AdjustPresetGains(Get(), manager, progress);
    EXPECT_EQ(folder.Read("Arbenlo/YCresturapresets.xml"), before) << "in silence";

    // At level 0 there was nothing to measure and the file stayed as it was. With a sound the
    // presets get their gains, while the plugin's own 0.3 and its having no current preset must
    // survive.
    progress.level = 0.5;
    plugin->SetParameter(0, 0.3);
    AdjustPresetGains(Get(), manager, progress);
    EXPECT_EQ(plugin->GetParameter(0), 0.3);
    EXPECT_EQ(manager.GetCurrentIndex(), -1);
    EXPECT_FALSE(manager.LoadPresetByIndex(0)) << "a band's";
    for (const int preset : {2, 4}) {
        ASSERT_TRUE(manager.LoadPresetByIndex(preset));
        // The input gain of 6 or 12 dB has to be taken away again, so the output gain is negative,
        // even where the file said 9. Measuring once more has to agree within 0.5 dB.
        const double gain = Get().GetOutputGain().GetValue();
        EXPECT_LT(gain, -1);
        Get().FindOutputGain(progress);
        EXPECT_NEAR(Get().GetOutputGain().GetValue(), gain, 0.5) << preset;
    }
    EXPECT_FALSE(plugin->IsMeasuringGain());
}
