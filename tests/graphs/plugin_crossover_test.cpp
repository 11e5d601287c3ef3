/*
 * A tone is played through the plugin while a mouse on the desktop moves the limits and gains of
 * its crossover, and the sound that comes out is the judge. Serve() lets the windows work and
 * PlayOn() sends the next blocks of sound, so a drag has to alternate between them for its changes
 * to fall between blocks. The output gathers in heard, from which GetLevel() reads the loudness
 * and GetLargestStep() looks for clicks. One test goes the other way and checks that the graph
 * shows values set in the plugin.
 */
#include "core/module.h"
#include "core/module_user.h"
#include "graphs/graph_editor.h"
#include "graphs/plugin_crossover.h"
#include "resources/built_in_package.h"
#include "tests/support/product.h"
#include "tests/support/styled_window.h"
#include "tests/support/windows_on_desktop.h"

#include <algorithm>
#include <cmath>

namespace {

// A person with a real mouse in front of the bands, while a tone of 440 Hz plays.
struct PluginCrossover : Product, protected WindowsOnDesktop {
    static void SetUpTestSuite() { RegisterGlobalResourcePackage(GetBuiltInPackage()); } // with the buttons' pictures
    PluginCrossover()
    {
        // The tone lies at log10(440) = 2.64 on the axis. A level near 0 dB means that it is in
        // band 2, and -12 that it has gone to another one.
        for (int i = 0; i < 5; ++i)
            Get().bandValues[i].gain.SetValue(i == 2 ? 0 : -12); // so that one hears where the tone is
        Get().OnGlobalChange();
        crossover = std::make_unique<YPluginCrossover>(Get());
        window.SetClientControl(&editor);
        editor.AddGraph(crossover->GetGraph(), true);
        window.SetSize({600, 400});
        window.ShowModeless(nullptr);
        Serve(50);
        WaitUntilPressesCount();
        PlayOn(9600);
    }
    // Takes a place in the graph's own units, the logarithm of the frequency and dB, and returns a
    // pixel of the screen, since the desktop's mouse knows nothing of windows.
    YPoint At(YPointF place) const
    {
        const YPointF pixel = editor.MakeMapping(editor.range).GetPixel(place);
        const YPoint position = editor.GetScreenPosition();
        return {position.x + int(std::lround(pixel.x)), position.y + int(std::lround(pixel.y))};
    }
    void DragWhilePlaying(YPoint from, YPoint to)
    {
        desktop.MoveTo(from.x, from.y);
        Serve(5);
        desktop.Press();
        // Twenty small moves with 512 samples after each let the crossover change while it sounds.
        // One jump from start to end would not show whether the changes in between are smooth.
        for (int i = 1; i <= 20; ++i) {
            desktop.MoveTo(from.x + (to.x - from.x) * i / 20, from.y + (to.y - from.y) * i / 20);
            Serve(3);
            PlayOn(512);
        }
        desktop.Release();
        Serve(10);
    }
    void Click(YPoint point, int button = 1)
    {
        WaitUntilPressesCount();
        desktop.Click(point.x, point.y, button);
        Serve(20);
    }
    void PlayOn(int count)
    {
        for (int done = 0; done < count; done += 64) {
            StereoSound sound(64);
            // The count of played samples goes on from block to block and from call to call. If it
            // started anew, the sine itself would jump and GetLargestStep() would take that for a
            // click.
            for (float& sample : sound.left)
                sample = static_cast<float>(0.05 * std::sin(2 * M_PI * 440 / 48000 * played++));
            sound.right = sound.left;
            Play(sound, sound, 0, 64);
            heard.insert(heard.end(), sound.left.begin(), sound.left.end());
        }
    }
    // Against the input in dB, a moment later.
    double GetLevel()
    {
        PlayOn(9600);
        // The peak of the last 2400 samples, 50 ms or 22 cycles, is set against the input's 0.05:
        // a peak of 0.025 gives -6 dB. The tiny addend keeps the logarithm finite in silence, at
        // -180 dB.
        return 20 * std::log10(*std::max_element(heard.end() - 2400, heard.end()) / 0.05 + 1e-9);
    }
    float GetLargestStep() const
    {
        float step = 0;
        // The first 4800 samples are left out, so the start of the sound doesn't count. The tone
        // alone has steps of up to 0.05 * 2 * pi * 440 / 48000, about 0.0029.
        for (size_t i = 4800; i < heard.size(); ++i)
            step = std::max(step, std::abs(heard[i] - heard[i - 1]));
        return step;
    }

    const ModuleUser module;
    PlainWindow window;
    YGraphEditor& editor = window.Add<YGraphEditor>("Bands");
    std::unique_ptr<YPluginCrossover> crossover;
    std::vector<float> heard;
    int played = 0;
};

} // namespace

TEST_F(PluginCrossover, IsHeardWhileHandsMoveIt)
{
    const double before = GetLevel();
    EXPECT_NEAR(before, 0, 1);
    const float own = GetLargestStep();
    // The tone goes from the third band to the second.
    DragWhilePlaying(At({Get().bandLimits[1].GetValue(), 20}), At({3.05, 20}));
    // 3.05 is about 1120 Hz, so the limit has passed over the tone at 440 Hz.
    EXPECT_NEAR(Get().bandLimits[1].GetValue(), 3.05, 0.02);
    EXPECT_NEAR(GetLevel(), -12, 2);
    DragWhilePlaying(At({2.2, -12}), At({2.2, -6}));
    EXPECT_NEAR(GetLevel(), -6, 2);

    const auto& buttons = crossover->GetGraph().GetInterval(1).items;
    const YRect solo = buttons[YCrossoverGraph::Solo].rect;
    const YPoint position = editor.GetScreenPosition();
    const YPoint soloButton = {position.x + (solo.left + solo.right) / 2, position.y + (solo.top + solo.bottom) / 2};
    // The tone is in the band that is played solo, so its level stays. The second click takes the
    // solo back before the band is muted.
    Click(soloButton);
    EXPECT_NEAR(GetLevel(), -6, 2);
    EXPECT_TRUE(buttons[YCrossoverGraph::Solo].state.Get());
    Click(soloButton);

    // "Mute", the first entry of the menu of the band below.
    Click(At({2.2, 10}), 3);
    ASSERT_TRUE(FindOpenMenu());
    desktop.Type("Home");
    desktop.Type("Return");
    Serve(20);
    EXPECT_TRUE(Get().bandValues[1].isMuted);
    EXPECT_LT(GetLevel(), -25);
    // This covers the drags, the solo and the muting together: a gain that changed at once would
    // leave a step far larger than those of the tone.
    EXPECT_LE(GetLargestStep(), 1.5f * own);
}

TEST_F(PluginCrossover, ShowsWhatChangedElsewhere)
{
    Get().bandLimits[3].SetValue(4);
    Get().bandValues[0].gain.SetValue(3);
    Get().OnGlobalChange();
    Serve(2);
    // Limits are kept as logarithms, so 4 stands for 10000 Hz.
    EXPECT_EQ(crossover->GetGraph().GetLimit(3).FormatValue(), "10.0 kHz");
    EXPECT_EQ(crossover->GetGraph().GetInterval(0).value->FormatValue(), "+3.00 dB");
}

TEST_F(PluginCrossover, RebuildsALinearPhaseCrossoverWhenTheHandLetsGo)
{
    Get().SetCrossoverKind(YArbenloAudioEffectPlugin::CrossoverKind::LinearPhase);
    EXPECT_NEAR(GetLevel(), 0, 1);
    // The same limit passes the tone as in the first test, but the level is measured after the
    // release, over sound played since then.
    DragWhilePlaying(At({Get().bandLimits[1].GetValue(), 20}), At({3.05, 20}));
    EXPECT_NEAR(GetLevel(), -12, 2);
}
