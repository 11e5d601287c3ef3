/*
 * Tests how dragging turns pixels into values and how the graph editor shares the mouse between
 * its view and its graphs. The drag test works on a bare mapping without a window. The others use
 * a fixture that shows an editor and clicks it once, then send events at places given as values
 * and read the view back. CountingGraph stands in for a real graph and records which events get
 * through to it.
 */
#include "graphs/graph_drag.h"
#include "graphs/graph_editor.h"
#include "tests/support/styled_window.h"

namespace {

class GraphEditorTest : public testing::Test {
protected:
    GraphEditorTest() : editor(window.Add<YGraphEditor>("graph"))
    {
        window.SetClientControl(&editor);
        window.SetSize({500, 300});
        window.ShowModeless(nullptr);
        PlainWindow::Turn();
        WaitUntilPressesCount();
        window.Click(At(0.5, 0.5)); // wheels count in active windows only
    }
    // Goes through the current view, so the same value lies at another pixel after zooming. The
    // cast drops fractions of a pixel, which is one reason why the tests allow 0.01.
    YPoint At(double x, double y) const
    {
        const YPoint position = editor.GetPositionInWindow();
        const YPointF pixel = editor.MakeMapping({}).GetPixel({x, y});
        return {position.x + int(pixel.x), position.y + int(pixel.y)};
    }

    PlainWindow window;
    YGraphEditor& editor;
};

struct CountingGraph : YGraph {
    bool OnMouse(YGraphEditor&, const YSystemEvent& event) override
    {
        // Adds one at most per event and ignores moves, so a count of zero means that neither a
        // press nor a release came through.
        presses += event.IsPress() || event.IsDoubleClick() || event.IsRelease();
        return false;
    }
    void EndDrag() override { ++ends; }
    int presses = 0;
    int ends = 0;
};

} // namespace

TEST(GraphDrag, KeepsTheWayToThePointer)
{
    const YGraphMapping mapping({0, 0, 100, 100}, {});
    YGraphDrag drag;
    YPointF thing = {0.5, 0.5};
    const auto move = [&](YPoint pointer, bool isFine) {
        thing = drag.Move(mapping, pointer, thing, isFine, {0.001, 0.001});
    };
    // The thing lies at pixel 50, 50 and is grabbed 4 pixels beside and 3 above it. That distance
    // has to last, or the first move would pull it to 0.54.
    drag.Begin(mapping, {54, 47}, thing, false);
    move({54, 47}, false);
    EXPECT_EQ(thing, (YPointF{0.5, 0.5}));
    move({64, 47}, false);
    EXPECT_NEAR(thing.x, 0.6, 1e-12);
    // Turning fine mode on without moving starts a new reckoning at 0.6. From there 10 pixels at
    // 0.001 give 0.61, and 20 pixels upwards give 0.52.
    move({64, 47}, true);
    move({74, 27}, true);
    EXPECT_NEAR(thing.x, 0.61, 1e-12);
    EXPECT_NEAR(thing.y, 0.52, 1e-12);
    move({74, 27}, false);
    EXPECT_NEAR(thing.x, 0.61, 1e-12) << "letting go of the key moves nothing";
    // Coarse again, one pixel is worth 0.01, counted from where the fine movement ended.
    move({75, 27}, false);
    EXPECT_NEAR(thing.x, 0.62, 1e-12);
    // Who looks closer moves more finely.
    const YGraphMapping closer({0, 0, 100, 100}, {0.6, 0.7, 0.4, 0.6});
    drag.Begin(closer, {0, 0}, thing, true);
    const YPointF moved = drag.Move(closer, {10, -10}, thing, true, {0.001, 0.001});
    // The fine step shrinks with the view, which is 0.1 wide and 0.2 high: 10 pixels move 0.001
    // across and 0.002 up.
    EXPECT_NEAR(moved.x - thing.x, 10 * 0.001 * 0.1, 1e-12);
    EXPECT_NEAR(moved.y - thing.y, 10 * 0.001 * 0.2, 1e-12);
}

TEST_F(GraphEditorTest, AltBelongsToTheView)
{
    CountingGraph graph;
    editor.AddGraph(graph);
    window.Press(At(0.25, 0.75), platform::AltKey);
    window.Move(At(0.75, 0.25));
    // Comes without Alt and still completes the rectangle, so the press decides whom the gesture
    // belongs to.
    window.Release(At(0.75, 0.25));
    EXPECT_EQ(graph.presses, 0);
    EXPECT_NEAR(editor.GetView().minX, 0.25, 0.01);
    EXPECT_NEAR(editor.GetView().maxX, 0.75, 0.01);
    EXPECT_NEAR(editor.GetView().minY, 0.25, 0.01);
    EXPECT_NEAR(editor.GetView().maxY, 0.75, 0.01);

    const double width = editor.GetView().Width();
    window.Do({.kind = platform::InputEvent::RightDoubleClick, .point = At(0.5, 0.5), .modifiers = platform::AltKey});
    window.Do({.kind = platform::InputEvent::RightUp, .point = At(0.5, 0.5)});
    EXPECT_EQ(graph.presses, 0);
    EXPECT_LT(editor.GetView().Width(), width);
}

TEST_F(GraphEditorTest, ShowsThePartOfTheRectangleThatLiesInTheGraph)
{
    const YPoint middle = At(0.5, 0.5);
    window.Press(middle, platform::AltKey);
    // One pixel across and three up are too little for a rectangle, so the view stays whole.
    window.Move({middle.x + 1, middle.y - 3});
    window.Release({middle.x + 1, middle.y - 3});
    EXPECT_EQ(editor.GetView(), YGraphRange()) << "a hand that trembles in a click";

    const YPoint corner = At(0, 0);
    window.Press(middle, platform::AltKey);
    // Ends 10 pixels outside the lower left corner. The rectangle is cut at the graph, so the view
    // begins at 0 instead of below it.
    window.Move({corner.x - 10, corner.y + 10});
    window.Release({corner.x - 10, corner.y + 10});
    EXPECT_EQ(editor.GetView().minX, 0);
    EXPECT_NEAR(editor.GetView().maxX, 0.5, 0.01);
    EXPECT_NEAR(editor.GetView().minY, 0, 1e-12);
    EXPECT_NEAR(editor.GetView().maxY, 0.5, 0.01);
}

TEST_F(GraphEditorTest, StaysExactAfterManyNotches)
{
    // The place is computed anew for each notch, so the wheel keeps turning over the value 0.3.
    // Zooming must stop by itself before the graph gets wider than the limit below.
    for (int i = 0; i < 100; ++i)
        window.Do({.kind = platform::InputEvent::MouseWheel, .point = At(0.3, 0.5), .wheel = 120});
    const YGraphMapping mapping = editor.MakeMapping({});
    EXPECT_GT(mapping.GetPixelX(1), 10000);
    EXPECT_LE(mapping.GetPixelX(1), 100000);
    EXPECT_LT(mapping.GetPixelX(0), 0);
}

TEST_F(GraphEditorTest, LosesGraphsThatDieAndEndsTheirDrags)
{
    auto graph = std::make_unique<CountingGraph>();
    graph->hasOverlay = true;
    editor.AddGraph(*graph);
    window.Press(At(0.5, 0.5));
    editor.OnCaptureLost();
    EXPECT_GT(graph->ends, 0);
    // Dies while the editor still lists it. The release, the move and the repaint that follow must
    // not reach it; the test passes if they do no harm.
    graph.reset();
    window.Release(At(0.5, 0.5));
    window.Move(At(0.2, 0.5));
    PlainWindow::Turn([&] { editor.Repaint(); });
}
