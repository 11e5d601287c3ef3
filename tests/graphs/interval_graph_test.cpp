/*
 * Presses, drags, clicks and wheel turns go through a GraphWindow into a YGraphIntervals, and the
 * tests check the numbers that come out and the handlers that are called. The graph works on
 * pointers into the fixture's arrays, so a result can be read straight from limits and gains. What
 * the handlers hear is kept in told as coded numbers, and Take() hands these over and empties the
 * list, so that a check sees what happened since the one before. After a direct MoveLimit() the
 * message loop has to turn before the handlers are looked at. The last test does the same with a
 * YCrossoverGraph, which writes into a Bands struct.
 */
#include "graphs/crossover_graph.h"
#include "tests/graphs/graph_window.h"
#include "values/unit_values.h"

namespace {

// A crossover's owner: it writes down which limits and values it was told of.
class IntervalGraph : public YEventTarget, public testing::Test {
protected:
    // Four limits cut the range from 0 to 1 into five intervals: 0 lies below 0.2, 1 between 0.2
    // and 0.4, and 4 above 0.8. The tests name intervals by these numbers.
    IntervalGraph()
    {
        graph.referenceLevel = 0.5;
        Show({0.2, 0.4, 0.6, 0.8});
        window.AddGraph(graph);
        graph.OnLimitChanged.AddHandler(*this, &IntervalGraph::HearLimit);
        graph.OnValueChanged.AddHandler(*this, &IntervalGraph::HearValue);
        graph.OnValueDoubleClick.AddHandler(*this, &IntervalGraph::HearDoubleClick);
        graph.OnItemClick.AddHandler(*this, &IntervalGraph::HearItem);
    }
    // The values point into limits, and the assignment may move its elements, so new values are
    // made for the graph after it. There can be four limits at most, since gains and muted have
    // five places. The gains start again from 0, while muted keeps what it had.
    void Show(const std::vector<double>& positions)
    {
        limits = positions;
        std::vector<std::unique_ptr<YValue>> values;
        // This has to be a reference: the address of a copy would be the same for all limits and
        // dead after the loop.
        for (double& limit : limits)
            values.push_back(std::make_unique<YValuePercents>(&limit, 0, 1));
        // There is one interval more than limits, because the outermost ones reach to the ends of
        // the range.
        std::vector<YGraphIntervals::Interval> intervals(limits.size() + 1);
        for (size_t i = 0; i < intervals.size(); ++i) {
            gains[i] = 0;
            intervals[i].value = std::make_unique<YValueNumber<double>>(&gains[i], -24, 24);
            YContentData picture;
            picture.borders = YPoint{0, 0};
            picture.image = &bitmap;
            // Both items of an interval share one flag and one picture, so just their index tells
            // them apart.
            intervals[i].items.push_back({&muted[i], picture, picture});
            intervals[i].items.push_back({&muted[i], picture, picture});
        }
        graph.Show(std::move(values), std::move(intervals));
    }
    // The handlers write codes: 2 is limit 2, 12 the value of interval 2, 22 a double click on it,
    // and 111 is item 1 of interval 1.
    void HearLimit(const YOnItemParams<int>& params) { told.push_back(params.item); }
    void HearValue(const YOnItemParams<int>& params) { told.push_back(10 + params.item); }
    void HearDoubleClick(const YOnItemParams<int>& params) { told.push_back(20 + params.item); }
    void HearItem(const YOnItemParams<YGraphIntervals::ItemPlace>& params)
    {
        told.push_back(100 + 10 * params.item.interval + params.item.item);
    }
    std::vector<int> Take() { return std::exchange(told, {}); }

    // These arrays and the bitmap stand before graph, which holds pointers to them: members are
    // destroyed in reverse order, so they outlive it.
    std::vector<double> limits;
    double gains[5] = {};
    bool muted[5] = {};
    YBitmap bitmap{11, 11};
    YGraphIntervals graph;
    GraphWindow window;
    std::vector<int> told;
};

using Told = std::vector<int>;

} // namespace

TEST_F(IntervalGraph, LimitsStayInOrderWhereverTheyAreDragged)
{
    // Two limits lie below limit 2 and neighbours keep 0.00001 apart, so it stops at 0.00002,
    // having pushed limit 1 to 0.00001 and limit 0 to 0.
    graph.MoveLimit(2, 0);
    EXPECT_NEAR(limits[1], 0.00001, 1e-12);
    EXPECT_NEAR(limits[2], 0.00002, 1e-12);
    EXPECT_EQ(limits[3], 0.8);
    PlainWindow::Turn();
    EXPECT_EQ(Take(), (Told{0, 1, 2})) << "whoever was pushed is told of, too";
    for (int i = 0; i < 100000; ++i) {
        // The targets run from -0.1 to 1.1 in steps of 0.1, so they also lie beyond both ends and
        // often on another limit. The gap is checked against 0.000009, a little less than 0.00001,
        // to leave room for rounding.
        graph.MoveLimit(DrawRandomIndex(4), DrawRandomIndex(13) / 10.0 - 0.1);
        ASSERT_GE(limits[0], 0);
        ASSERT_LE(limits[3], 1);
        for (size_t k = 1; k < 4; ++k)
            ASSERT_GT(limits[k], limits[k - 1] + 0.000009);
    }
}

TEST_F(IntervalGraph, DragsKeepTheirDistanceAndTouchesChangeNothing)
{
    const YPoint border = window.At({0.4, 0.9});
    // The press is near enough to take hold of the limit at 0.4, but without a move nothing may
    // change, be told of or be selected.
    window.Click({border.x - 4, border.y});
    EXPECT_EQ(Take(), Told());
    EXPECT_EQ(graph.selection.Get(), -1);

    window.Press({border.x - 4, border.y});
    window.Move({border.x - 3, border.y});
    // The mouse is still 3 pixels left of the border, so a limit that jumped to it would be below
    // 0.4. It moves by the one pixel the mouse went instead.
    EXPECT_GT(limits[1], 0.4);
    EXPECT_LT(limits[1], 0.403);
    // Finely, and back to coarse: it doesn't jump.
    const double before = limits[1];
    window.Do({.kind = platform::InputEvent::MouseMove,
               .point = {border.x + 7, border.y},
               .modifiers = platform::ControlKey});
    // With Control a pixel counts for 0.0002 of the visible width, and from -3 to +7 it is ten
    // pixels. Letting go of Control at the same point must add nothing.
    EXPECT_NEAR(limits[1], before + 10 * 0.0002, 1e-9);
    window.Move({border.x + 7, border.y});
    EXPECT_NEAR(limits[1], before + 10 * 0.0002, 1e-9);
    EXPECT_EQ(window.begins, 1);
    EXPECT_EQ(window.ends, 0);
    // Losing the capture ends the edit just as a release would, so the move further down finds
    // nothing to drag.
    window.editor.OnCaptureLost();
    PlainWindow::Turn();
    EXPECT_EQ(window.ends, 1);
    const double end = limits[1];
    window.Move({border.x + 90, border.y});
    EXPECT_EQ(limits[1], end);
}

TEST_F(IntervalGraph, LimitsOnTopOfEachOtherComeApart)
{
    Show({0.2, 0.5, 0.50001, 0.8});
    const YPoint border = window.At({0.5, 0.9});
    // Both limits are within reach of this press. The direction of the move decides: to the right
    // limit 2 is taken, to the left limit 1, and so neither has to push the other.
    window.Press({border.x + 2, border.y});
    window.Move({border.x + 60, border.y});
    window.Release({border.x + 60, border.y});
    EXPECT_EQ(limits[1], 0.5);
    EXPECT_GT(limits[2], 0.6);

    Show({0.2, 0.5, 0.50001, 0.8});
    window.Press({border.x + 2, border.y});
    window.Move({border.x - 60, border.y});
    window.Release({border.x - 60, border.y});
    EXPECT_LT(limits[1], 0.4);
    EXPECT_EQ(limits[2], 0.50001);
}

TEST_F(IntervalGraph, ValuesAreDraggedTurnedAndDoubleClicked)
{
    window.Drag({0.25, 0.5}, {0.25, 0.75});
    // The range from -24 to 24 is 48 wide, and a quarter of the height is 12 of it.
    EXPECT_NEAR(gains[1], 12, 0.2);
    EXPECT_EQ(Take(), Told{11});
    const YPoint at = window.At({0.9, 0.2});
    window.Do({.kind = platform::InputEvent::MouseWheel, .point = at, .wheel = 60});
    window.Do({.kind = platform::InputEvent::MouseWheel, .point = at, .wheel = 240});
    // A step is 0.48, a hundredth of the range. With 120 to a notch, 240 makes two steps, and the
    // half notch of 60 counts as a whole one.
    EXPECT_NEAR(gains[4], 3 * 0.48, 1e-9);
    EXPECT_EQ(Take(), (Told{14, 14}));
    window.DoubleClick({0.25, 0.75});
    EXPECT_EQ(Take(), Told{21});
    EXPECT_EQ(graph.selection.Get(), -1);
}

TEST_F(IntervalGraph, TheCenterMovesAndResizesAnInterval)
{
    const YPoint center = window.At({0.5, 0.5});
    window.Press(center);
    const int width = window.editor.GetGraphRect().Width() - 1;
    window.Move({center.x + width / 10, center.y});
    // Interval 2 lies between limits 1 and 2. A tenth of the width to the right takes both along,
    // from 0.4 and 0.6 to 0.5 and 0.7.
    EXPECT_NEAR(limits[1], 0.5, 0.005);
    EXPECT_NEAR(limits[2], 0.7, 0.005);
    EXPECT_EQ(Take(), (Told{1, 2}));
    window.Move({center.x + width / 10, center.y - 20});
    // Twenty pixels upwards widen the interval by forty.
    EXPECT_NEAR(limits[2] - limits[1], 0.2 + 40.0 / width, 0.005);
    // It can't be narrower than nothing.
    window.Move({center.x + width / 10, center.y + 200});
    EXPECT_NEAR(limits[2] - limits[1], 0.00001, 1e-9);
    window.Release(center);

    Show({0.2, 0.4, 0.6, 0.8});
    window.editor.SetView({0.4, 0.6, 0, 1});
    const YPoint closer = window.At({0.5, 0.5});
    window.Press(closer, platform::ControlKey);
    window.Do({.point = {closer.x + 10, closer.y}, .modifiers = platform::ControlKey});
    // Fine steps are measured in the view: it is 0.2 wide, so ten pixels are 10 * 0.0002 * 0.2 =
    // 0.0004.
    EXPECT_NEAR(limits[1], 0.4 + 10 * 0.0002 * 0.2, 1e-9);
}

TEST_F(IntervalGraph, ClicksSelectAndPressItemsThatAreThere)
{
    Show({0.2, 0.4, 0.41, 0.8});
    PlainWindow::Turn();
    const YRect second = graph.GetInterval(1).items[1].rect;
    ASSERT_FALSE(second.IsEmpty());
    EXPECT_TRUE(graph.GetInterval(2).items[0].rect.IsEmpty()) << "there is no room between the limits";
    const YPoint position = window.editor.GetPositionInWindow();
    // Item rectangles are relative to the editor, so its position in the window is added. The
    // corner at left and bottom still belongs to the item.
    window.Click({position.x + second.left, position.y + second.bottom});
    EXPECT_EQ(Take(), Told{111});
    EXPECT_EQ(graph.selection.Get(), -1);

    window.Click(window.At({0.9, 0.1}));
    EXPECT_EQ(graph.selection.Get(), 4);
    // A second click on the selected interval keeps the selection, unless isUnselectable is set;
    // then it goes back to -1, which means none.
    window.Click(window.At({0.9, 0.1}));
    EXPECT_EQ(graph.selection.Get(), 4);
    graph.isUnselectable = true;
    window.Click(window.At({0.9, 0.1}));
    EXPECT_EQ(graph.selection.Get(), -1);
}

TEST_F(IntervalGraph, LooksTheSamePaintedInParts)
{
    graph.selection = 2;
    gains[1] = 9;
    window.ExpectPartsLikeWhole();
}

TEST(CrossoverGraph, ChangesTheBandsOfItsOwner)
{
    YCrossoverGraph::Bands bands = {.limits = {2, 2.5, 3, 3.5}};
    YCrossoverGraph graph(bands);
    GraphWindow window;
    window.AddGraph(graph);
    // The x axis is the logarithm of the frequency: 3 is 1000 Hz and 2000 Hz is about 3.3. That
    // stays below the next limit at 3.5, so no other limit is pushed.
    window.Drag({3, 20}, {std::log10(2000), 20});
    EXPECT_NEAR(bands.limits[2], std::log10(2000), 0.01);
    EXPECT_EQ(bands.limits[1], 2.5);
    window.Drag({1.5, 0}, {1.5, -12});
    EXPECT_NEAR(bands.inputGains[0], -12, 0.2);
    EXPECT_EQ(window.editor.GetXText(3), "1000 Hz");
}
