/*
 * Opens the window of one band and checks it against the effect behind it. The first test changes
 * settings through controls while the effect is also changed directly, the second compares drawn
 * pixels with measured levels, and the last keeps the window running during loads. The event loop
 * has to be turned after a change before the window shows it, which is why the tests do that
 * between acting and checking.
 */
#include "dialogs/advanced_settings_window.h"
#include "dialogs/band_window.h"
#include "graphs/envelope_editor.h"
#include "graphs/graph_editor.h"
#include "tests/support/product.h"
#include "tests/support/real_clicks.h"
#include "widgets/check_box.h"
#include "widgets/switcher.h"

#include <cmath>
#include <set>

namespace {

struct BandWindow : Product {
    BandWindow() { window.ShowModeless(nullptr); }
    YDynamicsAudioEffectPlugin& GetModule() const
    {
        return static_cast<YDynamicsAudioEffectPlugin&>(Get().GetBandHost(2).GetEffect());
    }

    // The same band index as in GetModule, so that the tests look at the effect this window shows.
    YBandWindow window{nullptr, Get(), 2, YValueControlKind::Knob};
};

} // namespace

TEST_F(BandWindow, SettingsCountAtOnceAndStayAfterCancel)
{
    YControl& panel = FindControl<YPluginParameters>(window, "MainPluginParameters");
    for (YHintSource* const source : panel.GetHintSources()) {
        if (auto* const button = dynamic_cast<YCaptionButton*>(source); button && button->name == "Settings")
            platform::EventLoop::Get().Enter([button] { button->OnClick.Send({button, button}); });
    }
    YWindowDescriptor* const opened = window.GetDescriptor()->GetFirstVisibleOwnedWindow();
    ASSERT_TRUE(opened);
    auto& settings = dynamic_cast<YControl&>(opened->GetRoot());
    // Changed after the settings window opened. If a control wrote back all the settings as they
    // were at opening, this one would be lost with the click below.
    GetModule().ChangeSettings([](auto& changed) { changed.hearing = true; }); // by the host
    ClickOn(FindControl<YCheckBox>(settings, "ThreePhaseFiltering"));
    EXPECT_TRUE(GetModule().GetSettings().smoothing);
    EXPECT_TRUE(GetModule().GetSettings().hearing) << "each control changes its own setting alone";

    const YControl& curve = FindControl<YEnvelopeEditorControl>(settings, "AttackShape");
    auto& shape = FindControl<YSwitcher>(settings, "AttackMode");
    // Eight shapes spread evenly over 0 to 1, so index 6 is set as 6 / 7. Only the last two use
    // the drawn curve, hence it is enabled for 7 and 6 and disabled from 5 down.
    for (int index = 7; index >= 0; --index) {
        shape.SetNormalized(index / 7.0);
        PlainWindow::Turn();
        EXPECT_EQ(GetModule().GetSettings().attackShape, index);
        EXPECT_EQ(curve.IsEnabled(), index >= 6) << index;
    }
    // The attack mode must not touch the curve of the release.
    EXPECT_FALSE(FindControl<YControl>(settings, "ReleaseShape").IsEnabled());

    ClickOn(FindControl<YControl>(settings, "cancelbutton"));
    EXPECT_FALSE(window.GetDescriptor()->GetFirstVisibleOwnedWindow());
    // Cancel closes the window but takes nothing back, as each change already reached the effect.
    EXPECT_TRUE(GetModule().GetSettings().smoothing);
}

TEST_F(BandWindow, ShowsTheLevelsOfItsChannels)
{
    auto& graph = FindControl<YGraphEditor>(window, "Levels");
    // The timer fetches the levels and the turn of the loop lets the window follow. One row of
    // pixels near the top is enough to find upright lines.
    const auto takeRow = [&] {
        window.OnTimer();
        PlainWindow::Turn();
        const YBitmap picture = graph.SaveScreenshot();
        const YColor* const row = picture.GetRow(graph.GetGraphRect().top + 3);
        return std::vector<YColor>(row, row + picture.GetWidth());
    };
    const std::vector<YColor> silent = takeRow();
    StereoSound sound(4096);
    for (size_t i = 0; i < sound.left.size(); ++i) {
        sound.left[i] = static_cast<float>(std::sin(0.08 * static_cast<double>(i)));
        // A quarter of the left channel, so that the two channels have lines at different places.
        sound.right[i] = sound.left[i] / 4;
    }
    Play(sound);
    const std::vector<YColor> loud = takeRow();
    std::set<int> lines;
    for (size_t x = 0; x < loud.size(); ++x) {
        // Columns that differ from the silent picture are those where a line appeared or went
        // away.
        if (loud[x] != silent[x])
            lines.insert(static_cast<int>(x));
    }
    std::set<int> expected = {graph.GetGraphRect().left}; // where silence was
    for (const int channel : {0, 1}) {
        // The graph shows the square root of the level, so the expected column needs the same step
        // before it is mapped and rounded to a pixel.
        const double x = graph.MakeMapping(graph.range).GetPixelX(std::sqrt(GetModule().GetLevel(channel)));
        expected.insert(static_cast<int>(std::lround(x)));
    }
    EXPECT_EQ(lines, expected);
}

using BandWindowThreads = BandWindow;

TEST_F(BandWindowThreads, ShowsWhatTheHostLoadsMeanwhile)
{
    LoadWhile([] { PlainWindow::Turn(); });
}
