/*
 * Moves a desktop pointer over equalizer, crossover and envelope graphs and checks that values and
 * pointer end up where they should. The fixture shows an equalizer with its bands switched on.
 * Tests ask for the screen point of a value, move or click there, serve events and read the
 * settings back. Crossovers and envelopes get a GraphWindow of their own beside the equalizer.
 */
#include "graphs/crossover_graph.h"
#include "graphs/envelope_graph.h"
#include "graphs/envelope_graph_menu.h"
#include "graphs/equalizer_band_window.h"
#include "graphs/equalizer_editor.h"
#include "tests/graphs/graph_window.h"
#include "tests/support/windows_on_desktop.h"

#include <cmath>

namespace {

// A shown window with an equalizer, and a person with a real mouse.
class GraphsOnDesktop : public testing::Test, protected WindowsOnDesktop {
protected:
    GraphsOnDesktop()
    {
        window.SetClientControl(&editor);
        window.SetSize({600, 400});
        window.ShowModeless(nullptr);
        YEqualizerBase settings;
        // Switched on here, so that a band found disabled later was switched off by the test's own
        // double click.
        for (YEqualizerBase::BandPoint& band : settings.bands)
            band.enabled = true;
        editor.Show(settings, 48000);
        Serve(50);
        WaitUntilPressesCount();
    }
    const YEqualizerBase::BandPoint& Band(int index) const { return editor.GetSettings().bands[index]; }
    // Works for any graph editor on the screen and rounds to whole pixels, so that results can be
    // compared exactly with pointer positions.
    static YPoint GetScreenPoint(const YGraphEditor& graph, YPointF place)
    {
        const YPointF pixel = graph.MakeMapping(graph.range).GetPixel(place);
        const YPoint position = graph.GetScreenPosition();
        return {position.x + int(std::lround(pixel.x)), position.y + int(std::lround(pixel.y))};
    }
    YPoint GetScreenPoint(int band) const
    {
        // Reads the band's present settings, so a call after a drag gives the new place.
        return GetScreenPoint(static_cast<const YGraphEditor&>(*editor.GetClientControl()),
                              {Band(band).x, Band(band).gain});
    }

    PlainWindow window;
    YEqualizerEditor& editor = window.Add<YEqualizerEditor>("Equalizer");
};

} // namespace

TEST_F(GraphsOnDesktop, HandlesHoldThePointerWhileTheyAreDragged)
{
    const double width = Band(2).width;
    const YPoint point = GetScreenPoint(2);
    // The handle for the width is gripped 20 pixels to the right of the band's point.
    desktop.MoveTo(point.x + 20, point.y);
    Serve(5);
    for (int drag = 1; drag <= 2; ++drag) { // the second one at once: it isn't a double click
        desktop.Press();
        for (int i = 0; i < 10; ++i) {
            desktop.MoveBy(-3, 0);
            Serve(3);
        }
        desktop.Release();
        Serve(5);
        // The pointer returns to where it gripped the handle, which is why the second drag can
        // begin without moving there.
        EXPECT_EQ(desktop.GetPointer(), (YPoint{point.x + 20, point.y}));
        // Each drag covers 30 pixels at 0.005, so the width is 0.15 smaller after the first and
        // 0.3 after the second.
        EXPECT_NEAR(Band(2).width, width - drag * 30 * 0.005, 1e-9);
    }
}

TEST_F(GraphsOnDesktop, BandsFollowTheMouse)
{
    const YPoint point = GetScreenPoint(3);
    desktop.MoveTo(point.x, point.y);
    Serve(5);
    desktop.Press();
    for (int i = 1; i <= 20; ++i) {
        // Absolute places this time, ending 100 pixels to the left and 80 up. The band has to lie
        // on exactly that pixel afterwards.
        desktop.MoveTo(point.x - 5 * i, point.y - 4 * i);
        loop.Serve();
    }
    desktop.Release();
    Serve(10);
    EXPECT_EQ(GetScreenPoint(3), (YPoint{point.x - 100, point.y - 80}));
    // The wheel, and a double click that switches it off.
    const double width = Band(3).width;
    // Button 4 is the wheel turned up, as X11 numbers its buttons. One notch adds 0.025 to the
    // width.
    desktop.Click(point.x - 100, point.y - 80, 4);
    Serve(10);
    EXPECT_NEAR(Band(3).width, width + 0.025, 1e-9);
    // Nothing is served between the two clicks, so they follow each other quickly enough for a
    // double click.
    desktop.Click(point.x - 100, point.y - 80);
    desktop.Click(point.x - 100, point.y - 80);
    Serve(10);
    EXPECT_FALSE(Band(3).enabled);
}

TEST_F(GraphsOnDesktop, AnotherBandOpensWhileAMenuIsOpen)
{
    YEqualizerBase settings;
    settings.bands[3].type = YAudioFilters::LowPass;
    editor.Show(settings, 48000);
    editor.OpenBandWindow(3);
    Serve(50);
    const YPoint order = FindControl(*editor.GetBandWindow(), "Order")->GetScreenPosition();
    desktop.Click(order.x + 20, order.y + 8);
    ASSERT_TRUE(Await([] { return FindOpenMenu() != nullptr; }));
    editor.OpenBandWindow(1);
    // Asked without serving any events, so the menu of the former band must be closed by the time
    // OpenBandWindow returns.
    EXPECT_FALSE(FindOpenMenu());
}

TEST_F(GraphsOnDesktop, CrossoversFollowTheMouse)
{
    YCrossoverGraph::Bands bands = {.limits = {2, 2.5, 3, 3.5}};
    // The graph changes the limits in bands itself; the checks below read them from there.
    YCrossoverGraph graph(bands);
    GraphWindow other;
    const YGraphEditor& crossover = other.editor;
    other.AddGraph(graph);
    Serve(50);
    const YPoint border = GetScreenPoint(crossover, {3, 15});
    desktop.MoveTo(border.x, border.y);
    desktop.Press();
    for (int i = 1; i <= 10; ++i) {
        // Ten moves of 2 pixels take the border from 3 to a place 20 pixels further right.
        desktop.MoveBy(2, 0);
        Serve(2);
    }
    desktop.Release();
    Serve(10);
    EXPECT_EQ(GetScreenPoint(crossover, {bands.limits[2], 15}).x, border.x + 20);

    // Finely, by the middle of a band: the pointer stays.
    const YPoint center = GetScreenPoint(crossover, {2.25, 0});
    desktop.MoveTo(center.x, center.y);
    // Held from before the press until after the release, so the whole drag is fine.
    desktop.HoldKey("Control_L");
    desktop.Press();
    for (int i = 1; i <= 10; ++i) {
        desktop.MoveBy(5, 0);
        Serve(3);
    }
    desktop.Release();
    desktop.ReleaseKey("Control_L");
    Serve(10);
    EXPECT_EQ(desktop.GetPointer(), center);
    // Ten moves of 5 pixels are 50, and 50 * 0.0002 * 3 is 0.03. The limits become 2.03 and 2.53,
    // so the band keeps its width.
    EXPECT_NEAR(bands.limits[0], 2 + 50 * 0.0002 * 3, 1e-9);
    EXPECT_NEAR(bands.limits[1], 2.5 + 50 * 0.0002 * 3, 1e-9);
}

TEST_F(GraphsOnDesktop, ThePointerTellsThatControlDraws)
{
    YEnvelope envelope;
    envelope.AddEndPoints(0, 1);
    YEnvelopeGraph graph;
    graph.Show(envelope);
    GraphWindow other;
    other.AddGraph(graph);
    Serve(50);
    const YPointF point = other.editor.MakeMapping({}).GetPixel({0, 0});
    // Asks the graph anew at the same pixel each time. The pointer doesn't move between the calls,
    // so the key alone must change the cursor.
    const auto getCursor = [&] { return graph.GetCursorType(other.editor, {int(point.x), int(point.y)}); };
    EXPECT_EQ(getCursor(), YStdCursor::Move);
    desktop.HoldKey("Control_L");
    // The key has to arrive before the graph is asked again.
    Serve(10);
    EXPECT_EQ(getCursor(), YStdCursor::Pen);
    desktop.ReleaseKey("Control_L");
}
