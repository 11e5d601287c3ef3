/*
 * Plays mouse, wheel, keyboard and menu input to an envelope graph and checks where its points end
 * up and whom it tells. Positions are given in the graph's own units and turned into window pixels
 * by GraphWindow, which is why many comparisons allow about a pixel. Two longer tests edit at
 * random: one while another thread plays the curve, one while the envelope is replaced from
 * outside. Across them the points have to stay in order and the ends in place.
 */
#include "dsp/dynamics_plugin.h"
#include "graphs/envelope_graph.h"
#include "graphs/envelope_graph_menu.h"
#include "tests/graphs/graph_window.h"
#include "tests/support/real_clicks.h"
#include "widgets/button.h"
#include "widgets/selector.h"

#include <atomic>
#include <chrono>
#include <thread>

namespace {

// The points are added as given, without sorting, so the places have to rise.
YEnvelope MakeEnvelope(std::initializer_list<double> places)
{
    YEnvelope envelope;
    for (const double x : places) {
        YEnvelopePoint point;
        point.x = x;
        point.y = 0.5;
        envelope.points.Add(point);
    }
    return envelope;
}

class EnvelopeGraph : public YEventTarget, public testing::Test {
protected:
    EnvelopeGraph()
    {
        graph.Show(MakeEnvelope({0, 0.3, 0.5, 0.7, 1}));
        window.AddGraph(graph);
        graph.OnChanged.AddHandler(*this, &EnvelopeGraph::HearChange);
    }
    void HearChange(const YOnNotifyParams&) { ++changes; }
    const YEnvelopePoint& Point(int index) const { return graph.GetEnvelope().points[index]; }
    // Opens the menu over the graph's present targets, clicks the named button and lets the window
    // handle what follows. A name that isn't in the menu is passed over in silence.
    void ChooseInMenu(const char* name)
    {
        graph.ShowMenu(window.At({0.1, 0.1}), graph.GetTargets(), true);
        if (YControl* const button = FindControl(*graph.GetMenu(), name))
            static_cast<YButton&>(*button).Click({});
        PlainWindow::Turn();
    }

    // Declared before the window that refers to it, so it is destroyed after that window.
    YEnvelopeGraph graph;
    GraphWindow window;
    int changes = 0;
};

using EnvelopeGraphThreads = EnvelopeGraph;

} // namespace

TEST_F(EnvelopeGraph, DraggedPointsStopBeforeOthersAndComeBack)
{
    window.Press(window.At({0.7, 0.5}));
    window.Move(window.At({0.1, 0.5}));
    // The dragged point comes to rest right beside its neighbour instead of passing or pushing it.
    // The drag goes on from there, so returning the pointer to 0.7 restores the old place.
    EXPECT_NEAR(Point(3).x, 0.5, 1e-9);
    EXPECT_EQ(Point(2).x, 0.5);
    window.Move(window.At({0.7, 0.5}));
    window.Release(window.At({0.7, 0.5}));
    EXPECT_NEAR(Point(3).x, 0.7, 1e-12);
    EXPECT_EQ(Point(2).x, 0.5);
}

TEST_F(EnvelopeGraph, PointsOnTopOfEachOtherComeApart)
{
    for (const double side : {-0.2, 0.2}) {
        graph.Show(MakeEnvelope({0, 0.3, 0.5, 1}));
        // Dragging the second point to 0.6 stops it at 0.5, which leaves two points on top of each
        // other there.
        window.Drag({0.3, 0.5}, {0.6, 0.5});
        ASSERT_NEAR(Point(1).x, 0.5, 1e-9);
        const YPoint start = window.At({0.5, 0.5});
        window.Press(start);
        // This first step is purely vertical and can't tell which of the two points is meant. The
        // choice has to wait until the pointer goes sideways.
        window.Move({start.x, start.y - 2}); // hands don't go straight
        window.Move(window.At({0.5 + side, 0.7}));
        window.Release(window.At({0.5 + side, 0.7}));
        // To the left the front point (1) must come along, to the right the rear one (2). The
        // other index is 3 - moved, and that point stays where it was.
        const int moved = side < 0 ? 1 : 2;
        EXPECT_NEAR(Point(moved).x, 0.5 + side, 0.005);
        EXPECT_NEAR(Point(moved).y, 0.7, 0.005);
        EXPECT_NEAR(Point(3 - moved).x, 0.5, 1e-9);
        EXPECT_EQ(Point(3 - moved).y, 0.5);
    }
}

TEST_F(EnvelopeGraph, QuickStrokesAreStraight)
{
    YEnvelope envelope = MakeEnvelope({0, 0.1, 0.2, 0.3, 0.4, 0.5, 0.6, 0.7, 0.8, 0.9, 1});
    envelope.drawingMode = envelope.snapToGridX = true;
    graph.Show(envelope);
    PlainWindow::Turn([&] { window.editor.Repaint(); }); // which places the grid
    window.Press(window.At({0.1, 0.1}));
    // Moves are two grid steps apart, so every other point is passed without an event of its own.
    // Point 2 at 0.2, for example, has to get its height from the line between 0.1 and 0.3.
    for (const double place : {0.3, 0.5, 0.7, 0.9})
        window.Move(window.At({place, place}));
    window.Release(window.At({0.9, 0.9}));
    for (int i = 1; i < 10; ++i)
        EXPECT_NEAR(Point(i).y, i / 10.0, 0.01) << i;
}

TEST_F(EnvelopeGraph, ASecondQuickStrokeDrawsToo)
{
    using Input = platform::InputEvent;
    // Two quick strokes make the second press arrive as a double click. It must draw in each way
    // that drawing is possible: in drawing mode, with Ctrl, and with the middle button.
    const struct {
        Input::Kind press, release;
        uint8_t modifiers;
        bool drawingMode;
    } ways[] = {{Input::LeftDoubleClick, Input::LeftUp, 0, true},
                {Input::LeftDoubleClick, Input::LeftUp, platform::ControlKey, false},
                {Input::MiddleDoubleClick, Input::MiddleUp, 0, false}};
    for (const auto& way : ways) {
        YEnvelope envelope = MakeEnvelope({0, 0.4, 1});
        envelope.drawingMode = way.drawingMode;
        graph.Show(envelope);
        window.Do({.kind = way.press, .point = window.At({0.4, 0.5}), .modifiers = way.modifiers});
        window.Do({.point = window.At({0.7, 0.2}), .modifiers = way.modifiers});
        window.Do({.kind = way.release, .point = window.At({0.7, 0.2}), .modifiers = way.modifiers});
        // The stroke puts points at 0.4 and 0.7 between the two ends. The old point at 0.4 gives
        // way to the new one, so there are four and not five.
        ASSERT_EQ(graph.GetEnvelope().points.Count(), 4) << way.press;
        EXPECT_NEAR(Point(1).x, 0.4, 0.005);
        EXPECT_NEAR(Point(2).y, 0.2, 0.005);
    }
}

TEST_F(EnvelopeGraph, StrokesBesideTheCurveMoveItsEnd)
{
    YEnvelope envelope = MakeEnvelope({0, 0.5, 1});
    envelope.drawingMode = true;
    graph.Show(envelope);
    const YPoint edge = window.At({1, 0.5});
    window.Press(edge);
    // The pointer moves on to the right of the graph while its height changes in steps of 20
    // pixels.
    for (int i = 1; i <= 10; ++i)
        window.Move({edge.x + i * 4, edge.y + i % 3 * 20});
    window.Release({edge.x + 40, edge.y});
    ASSERT_EQ(graph.GetEnvelope().points.Count(), 3);
    // The last move has i = 10, and 10 % 3 * 20 = 20 pixels below the edge, which is what the end
    // must show. The release at another height doesn't count. The mapping works in the editor's
    // pixels, so the editor's place in the window is taken off.
    EXPECT_NEAR(Point(2).y, window.editor.MakeMapping({}).GetY(edge.y + 20 - window.editor.GetPositionInWindow().y),
                0.01);
}

TEST_F(EnvelopeGraph, TouchesTellNobodyAndDragsTellTheirEnds)
{
    const YPoint edge = window.At({0.5, 0.5});
    // Pressing slightly beside a point, or on empty ground, and letting go without moving must
    // change nothing and begin no gesture.
    window.Click({edge.x + 3, edge.y - 3});
    window.Click(window.At({0.4, 0.9}));
    EXPECT_EQ(changes + window.begins + window.ends, 0);
    EXPECT_EQ(Point(2).x, 0.5);

    window.Press({edge.x + 3, edge.y - 3});
    // The pointer is now 4 pixels from where the point was but has moved by one. A point that
    // jumped to the pointer would go too far.
    window.Move({edge.x + 4, edge.y - 3});
    EXPECT_LT(Point(2).x, 0.503) << "it keeps its distance to the pointer";
    EXPECT_EQ(changes, 1);
    EXPECT_EQ(window.begins, 1);
    // Losing the capture ends the gesture like a release, so the later move has no effect.
    window.editor.OnCaptureLost();
    PlainWindow::Turn();
    EXPECT_EQ(window.ends, 1);
    const double x = Point(2).x;
    window.Move({edge.x + 80, edge.y});
    EXPECT_EQ(Point(2).x, x);
}

TEST_F(EnvelopeGraph, KeepsThePointsItNeeds)
{
    graph.minPointCount = 4;
    // Ctrl+A and Delete would remove what they can of the five points, but four have to remain.
    // The same goes for clearing by the menu.
    window.PressKey('A', platform::ControlKey);
    window.PressKey(platform::KeyDelete);
    EXPECT_EQ(graph.GetEnvelope().points.Count(), 4);
    ChooseInMenu("Clear");
    EXPECT_EQ(graph.GetEnvelope().points.Count(), 4);
    WaitUntilPressesCount();
    window.DoubleClick({Point(1).x, 0.9});
    EXPECT_EQ(graph.GetEnvelope().points.Count(), 5);
    graph.minPointCount = 5;
    window.Drag({0.02, 0.8}, {0.98, 0.8}, platform::ControlKey);
    EXPECT_GE(graph.GetEnvelope().points.Count(), 5) << "drawing replaces points";
}

TEST_F(EnvelopeGraph, CommandsLeaveFixedPointsWhereTheyAre)
{
    YEnvelope envelope = MakeEnvelope({0, 0.1, 0.2, 0.3, 1});
    envelope.points[0].flags |= YEnvelopePoint::FixedX | YEnvelopePoint::FixedY;
    envelope.points[2].flags |= YEnvelopePoint::Locked;
    graph.Show(envelope);
    // Four equal steps put the free points at 0.25 and 0.75. The one from 0.1 thus passes the
    // locked one at 0.2 and the points change their order: from here on, Point(1) is the locked
    // one.
    ChooseInMenu("Distribute");
    EXPECT_EQ(Point(1).x, 0.2) << "the locked one is in front of its new place";
    EXPECT_NEAR(Point(3).x, 0.75, 1e-9);
    // Point 0 has its height fixed and point 1 is locked, so both keep 0.5, while a free point
    // gets another height.
    ChooseInMenu("Randomize");
    EXPECT_EQ(Point(0).y, 0.5);
    EXPECT_EQ(Point(1).y, 0.5);
    EXPECT_NE(Point(3).y, 0.5);
}

TEST_F(EnvelopeGraph, TheMenuGivesAllPointsTheTypeOfTheFirst)
{
    YEnvelope envelope = MakeEnvelope({0, 0.5, 1});
    envelope.points[0].type = YEnvelopePoint::Stairs;
    graph.Show(envelope);
    graph.ShowMenu(window.At({0.1, 0.1}), graph.GetTargets(), true);
    PlainWindow::Turn();
    const auto& types = FindControl<YSelector>(*graph.GetMenu(), "Value");
    // The first point already has this type, so the selector's choice stays the same. The click
    // must reach the other points nevertheless. Items are found by the number of their type, so
    // their order has to match it.
    ClickOn(types, types.GetItemRect(YEnvelopePoint::Stairs));
    EXPECT_EQ(Point(1).type, YEnvelopePoint::Stairs);
    EXPECT_EQ(changes, 1);
}

TEST_F(EnvelopeGraph, SmoothingIsGrabbedAllOverItsMarks)
{
    YEnvelope envelope = MakeEnvelope({0, 0.5, 1});
    envelope.points[1].smoothX1 = envelope.points[1].smoothX2 = 0.4;
    double left, right;
    envelope.GetSmoothingRange(1, left, right);
    // Tries the mark's own column and the ones beside it, at both ends of the smoothing. Pulling
    // an end 20 pixels outwards has to raise the sum of both widths, which starts at 0.4 + 0.4 =
    // 0.8.
    for (const int column : {-1, 0, 1}) {
        for (const double x : {left, right}) {
            graph.Show(envelope);
            const YPoint mark = window.At({x, 0.5});
            window.Press({mark.x + column, mark.y + 5});
            window.Move({mark.x + column + (x == left ? -20 : 20), mark.y + 5});
            window.Release(mark);
            EXPECT_GT(Point(1).smoothX1 + Point(1).smoothX2, 0.85) << column;
        }
    }
}

TEST_F(EnvelopeGraph, ANewPointComesBeforeTheEnd)
{
    YEnvelope envelope = MakeEnvelope({0, 1});
    envelope.points[1].y = 0.2;
    graph.Show(envelope);
    // The double click is exactly at the end's place. The new point has to go in front of it, so
    // that the end stays last and keeps its height of 0.2.
    window.DoubleClick({1, 0.8});
    ASSERT_EQ(graph.GetEnvelope().points.Count(), 3);
    EXPECT_EQ(Point(2).y, 0.2);
    EXPECT_EQ(Point(2).x, 1);
}

TEST_F(EnvelopeGraph, LooksTheSamePaintedInParts)
{
    YEnvelope envelope = MakeEnvelope({0, 0.1, 0.2, 0.3, 0.4, 0.5, 0.6, 0.7, 0.8, 1});
    // The ten points take the types 2 to 11, so that many kinds of segments are painted, and their
    // heights alternate between 0 and 0.8. The second comparison is made in a zoomed view, where
    // the curve runs out at both sides.
    for (int i = 0; i < envelope.points.Count(); ++i) {
        envelope.points[i].type = i + 2;
        envelope.points[i].y = i % 2 * 0.8;
        envelope.points[i].c = 0.3;
    }
    graph.Show(envelope);
    window.ExpectPartsLikeWhole();
    window.editor.SetView({0.33, 0.66, 0.1, 0.8});
    window.ExpectPartsLikeWhole();
}

// A band goes on playing, by its present curve, while another one is drawn for it.
TEST_F(EnvelopeGraphThreads, ShowsTheAttackThatABandPlays)
{
    struct Owner : YEventTarget {
        void Hear(const YOnNotifyParams&)
        {
            module.ChangeSettings([this](auto& settings) { settings.attackCurve = graph->GetEnvelope(); });
        }
        YDynamicsAudioEffectPlugin module;
        YEnvelopeGraph* graph;
    } owner;
    owner.graph = &graph;
    // Block size and format are set before the sound thread starts, which from then on processes
    // while this thread changes the settings.
    owner.module.ReserveBlock(64);
    owner.module.SetFormatAndUpdate(1, 48000);
    owner.module.ChangeSettings([](auto& settings) { settings.attackShape = 6; });
    graph.OnChanged.AddHandler(owner, &Owner::Hear);
    std::atomic<bool> ends = false;
    std::thread sound([&] {
        float block[64];
        float* buffers[] = {block};
        while (!ends) {
            std::fill_n(block, 64, static_cast<float>(DrawRandomFraction()));
            owner.module.Process(buffers, buffers, 64);
            std::this_thread::sleep_for(std::chrono::microseconds(50));
        }
    });
    for (int i = 0; i < 60; ++i)
        window.Drag({DrawRandomFraction(), DrawRandomFraction()}, {DrawRandomFraction(), DrawRandomFraction()},
                    i % 10 == 0 ? platform::ControlKey : 0);
    ends = true;
    // The thread has to be finished before the settings are read and compared.
    sound.join();

    const YEnvelope played = owner.module.GetSettings().attackCurve;
    ASSERT_EQ(played.points.Count(), graph.GetEnvelope().points.Count());
    YEnvelopeComputer computer;
    computer.Build(played);
    // The computer is set to the start once and then asked from left to right, in rising order.
    computer.Seek(0);
    graph.isActive = false; // the curve alone
    graph.isFilled = false;
    window.editor.hasFrameLines = false;
    const YRect rect = window.editor.GetGraphRect();
    YBitmap picture(600, 400);
    picture.Fill(YColor(0, 0, 0));
    YDrawerUsingStyle drawer(window.editor, window.editor.GetStyle(), &picture);
    graph.Paint(window.editor, drawer);
    const YGraphMapping mapping = window.editor.MakeMapping(window.editor.range);
    for (int x = rect.left; x <= rect.right; ++x) {
        const auto row = static_cast<int>(std::lround(mapping.GetPixelY(computer.GetValue(mapping.GetX(x)))));
        // Red above 40 counts as drawn. The row is clamped to the picture, since the neighbours of
        // the first and last row lie outside it, and one row of difference is allowed.
        const auto isDrawn = [&](int y) { return picture.GetRow(std::clamp(y, 0, 399))[x].red > 40; };
        EXPECT_TRUE(isDrawn(row - 1) || isDrawn(row) || isDrawn(row + 1)) << x;
    }
}

// Whatever hands and hosts do, points stay in order, and fixed ones in their place.
TEST_F(EnvelopeGraph, SurvivesRandomHands)
{
    using Input = platform::InputEvent;
    YEnvelope start = MakeEnvelope({0, 0.2, 0.4, 0.6, 0.8, 1});
    start.points[0].flags |= YEnvelopePoint::FixedX;
    start.points[5].flags |= YEnvelopePoint::FixedX;
    graph.Show(start);
    for (int i = 0; i < 4000; ++i) {
        static constexpr Input::Kind Kinds[] = {
            Input::LeftDown,   Input::MouseMove, Input::MouseMove, Input::MouseMove,       Input::MouseMove,
            Input::LeftUp,     Input::RightDown, Input::RightUp,   Input::MiddleDown,      Input::MiddleUp,
            Input::MouseWheel, Input::KeyDown,   Input::KeyUp,     Input::LeftDoubleClick, Input::Character};
        static constexpr uint8_t Modifiers[] = {0, 0, 0, platform::ControlKey, platform::ShiftKey, platform::AltKey};
        window.Do({.kind = Kinds[DrawRandomIndex(15)],
                   .point = {DrawRandomIndex(600), DrawRandomIndex(400)},
                   .modifiers = Modifiers[DrawRandomIndex(6)],
                   .key = DrawRandomIndex(2) ? int(platform::KeyDelete) : 'A',
                   .character = static_cast<char16_t>('0' + DrawRandomIndex(10)),
                   .wheel = DrawRandomIndex(3) * 120 - 120});
        // Every 97th step replaces the envelope as a host would, even in the middle of a drag. If
        // the step is also divisible by 5, as at 0 and 485, the first envelope returns, so that
        // the test doesn't stay with what is left of the points.
        if (i % 97 == 0) {
            YEnvelope other = graph.GetEnvelope();
            other.points[DrawRandomIndex(other.points.Count())].y = DrawRandomFraction();
            if (i % 5 == 0)
                other = start;
            graph.Show(other);
        }
        const YArray<YEnvelopePoint>& points = graph.GetEnvelope().points;
        // Two fixed ends must survive whatever was deleted or drawn, and neighbours may not share
        // a place, not even after being dragged against each other.
        ASSERT_GE(points.Count(), 2);
        ASSERT_EQ(points[0].x, 0);
        ASSERT_EQ(points[points.Count() - 1].x, 1);
        for (int k = 1; k < points.Count(); ++k)
            ASSERT_LT(points[k - 1].x, points[k].x) << "step " << i;
    }
}
