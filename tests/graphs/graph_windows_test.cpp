// The windows that graphs open, with the contents that they have when they are shown.

#include "dsp/signal_generator.h"
#include "graphs/advanced_shape_editor.h"
#include "graphs/color_editor.h"
#include "graphs/envelope_graph.h"
#include "graphs/envelope_graph_menu.h"
#include "graphs/equalizer_band_window.h"
#include "graphs/harmonics_generator.h"
#include "graphs/signal_generator_editor.h"
#include "graphs/step_sequencer_editor.h"
#include "tests/graphs/graph_window.h"

namespace {

void ExpectOnScreen(YControl& window, YPointF scale)
{
    YWindowDescriptor& descriptor = *window.GetDescriptor();
    descriptor.savesState = false;
    // A window may be open already, as when a test calls this again after a change of scale. It is
    // then measured as it stands.
    if (!descriptor.IsOpen())
        window.ShowModeless(nullptr);
    PlainWindow::Turn();
    const YRect rect = descriptor.GetRect();
    EXPECT_TRUE(descriptor.GetWorkArea().Contains(rect)) << window.GetID().ToStdString() << " at " << scale.x << " x "
                                                         << scale.y << ": " << rect.Width() << " x " << rect.Height();
}

} // namespace

TEST(GraphWindows, FitASmallScreenAtEachScale)
{
    const SmallScreen screen;
    for (const YPointF scale : {YPointF{1, 1}, {1.5, 1.5}, {2, 2}, {0.8, 2}, {2, 0.8}}) {
        // Set before any window of this round is made, so they are laid out at this scale from the
        // start. They are gone again before the next scale comes.
        ScaleStyle(scale);
        GraphWindow owner;
        YEnvelopeGraph graph;
        YEnvelope envelope;
        envelope.AddEndPoints(0, 1);
        graph.Show(envelope);
        owner.AddGraph(graph);
        // The menu belongs to the graph, so the graph must be shown in its owner and have its
        // envelope before the menu is opened and measured.
        graph.ShowMenu({}, graph.GetTargets(), true);
        ExpectOnScreen(*graph.GetMenu(), scale);

        YSignalGenerator generator;
        YStepSequencerEditor steps(nullptr, "steps", generator);
        ExpectOnScreen(steps, scale);
        PlainWindow holder;
        // The holder is never shown itself. It only provides the editor that the advanced window
        // and the harmonics window refer to, and is declared before them so that it outlives both.
        YSignalGeneratorEditor& editor = holder.Add<YSignalGeneratorEditor>("editor", &generator);
        YSignalGeneratorEditorAdvanced advanced(editor);
        ExpectOnScreen(advanced, scale);
        YSignalGeneratorEditorHarmonicsGenerator harmonics(editor, YValueControlKind::Tracker);
        ExpectOnScreen(harmonics, scale);
        YEqualizerBase equalizer;
        YEqualizerBandWindow band(nullptr, equalizer.bands[1], 1, YValueControlKind::Tracker);
        ExpectOnScreen(band, scale);

        // The colour itself keeps a place, too.
        PlainWindow colors;
        YColorEditor& color = colors.Add<YColorEditor>("color", YColor(200, 100, 50));
        colors.SetClientControl(&color);
        ExpectOnScreen(colors, scale);
        EXPECT_GE(color.GetClientRect().Height(), 16) << scale.x << " x " << scale.y;
    }
}

TEST(GraphWindows, FitItAlsoWhenTheScaleChangesMeanwhile)
{
    const SmallScreen screen;
    platform::screenWithoutDisplay.width = 860; // two titles are wider at 200 %
    PlainWindow holder;
    YSignalGenerator generator;
    YSignalGeneratorEditorAdvanced advanced(holder.Add<YSignalGeneratorEditor>("editor", &generator));
    ExpectOnScreen(advanced, {1, 1});
    const YSize before = advanced.GetSize();
    for (const double growth : {2.0, 0.5}) {
        // Growth is relative to the scale before, while ScaleStyle takes the absolute one. Growth
        // 2 gives scale 2, and growth 0.5 leads back to 1.
        const double scale = std::max(1.0, growth);
        ScaleStyle({scale, scale});
        YWindows::Require().RelayoutStyleUsers(advanced.GetStyle(), {growth, growth});
        ExpectOnScreen(advanced, {scale, scale});
    }
    // Having grown and shrunk again, the window must have its exact old size. Whatever was rounded
    // or cut to fit the screen at 200% must not stay.
    EXPECT_EQ(advanced.GetSize(), before);
}

TEST(GraphWindows, LookTheSameWheneverTheScaleChanges)
{
    const SmallScreen screen;
    YSignalGenerator generator;
    // Made at scale 1 and enlarged while open, to be compared with a second window that is made at
    // 1.5 from the beginning.
    YStepSequencerEditor before(nullptr, "steps", generator);
    ExpectOnScreen(before, {1, 1});
    ScaleStyle({1.5, 1.5});
    YWindows::Require().RelayoutStyleUsers(before.GetStyle(), {1.5, 1.5});
    YStepSequencerEditor later(nullptr, "steps", generator);
    ExpectOnScreen(later, {1.5, 1.5});
    EXPECT_EQ(before.GetSize(), later.GetSize());
    // The relayout must also leave the window resizable in both directions.
    EXPECT_EQ(before.GetDescriptor()->resizableAxes, YControl::BothAxes);
}
