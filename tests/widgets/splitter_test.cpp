/*
 * Drags the divider of a splitter and the parts of a zoomer, and checks the sizes and ranges that
 * result. The splitter tests begin with two equal panels and look at minimal sizes, a lost capture
 * and stored states. The zoomer tests call its zooming methods directly, then press its child
 * controls as a user would.
 */
#include "tests/support/styled_window.h"
#include "widgets/splitter.h"
#include "widgets/zoomer.h"

using platform::InputEvent;

namespace {

// Two columns with a divider of 6 pixels between them.
struct Splitter : testing::Test {
    // The divider takes 6 of the 306 pixels, so each panel begins with 150 and the second one
    // stands at 156.
    Splitter()
    {
        splitter.SetCellCount(2, 1);
        for (int i = 0; i < 2; ++i) {
            panels[i] = &splitter.Add<YPanel>("");
            panels[i]->minimalClientSize = {38, 10};
            splitter.SetCellControl(i, 0, panels[i]);
        }
        window.Relayout();
        static_cast<YControl&>(splitter).SetSize({306, 100});
        PlainWindow::Turn();
    }
    void Drag(int from, int to) { window.Drag({from, 50}, {to, 50}); }

    WidgetWindow<YSplitter> window{YSize{306, 100}};
    YSplitter& splitter = window.widget;
    YPanel* panels[2];
};

TEST_F(Splitter, StopsWhereANeighbourNeedsItsRoom)
{
    EXPECT_EQ(panels[1]->GetPosition().x, 156);
    Drag(152, 192);
    EXPECT_EQ(panels[0]->GetSize().width, 190);
    EXPECT_EQ(panels[1]->GetSize().width, 110);
    // Asks for 108 more pixels than the second panel can give. The divider stops one pixel before
    // its minimal width.
    Drag(192, 300);
    EXPECT_EQ(panels[1]->GetSize().width, panels[1]->GetMinimalSize().width + 1);
    // What controls need may change: with the style's scale, for one.
    panels[1]->minimalClientSize.width = 120;
    // Sizes are cached, so the new minimum takes effect only after this. The panel then has to
    // grow without a drag.
    window.ResetSizeCache();
    EXPECT_GE(panels[1]->GetSize().width, 120);
}

TEST_F(Splitter, EndsADragWithTheCapture)
{
    window.Send(InputEvent::LeftDown, {152, 50});
    // The move by 40 pixels comes after the capture is gone, so the first panel has to keep its
    // 150.
    platform::Window::ReleaseCapture();
    window.Send(InputEvent::MouseMove, {192, 50});
    window.Send(InputEvent::LeftUp, {192, 50});
    EXPECT_EQ(panels[0]->GetSize().width, 150);
}

TEST_F(Splitter, KeepsItsProportionsWhateverAStateHolds)
{
    YXMLItem state("state");
    state.SetAttribute("columns0", "200");
    state.SetAttribute("columns1", "100");
    splitter.LoadState(state);
    EXPECT_EQ(panels[0]->GetSize().width, 200);
    // At 110 the panels share 104 pixels, and 2 to 1 would leave the second about 35, less than
    // its 38. Saving in this state must still keep the proportion, so that 306 brings back 200.
    for (const int width : {110, 306}) { // windows are small before they get their stored size, and may be closed so
        static_cast<YControl&>(splitter).SetSize({width, 100});
        splitter.SaveState(state);
        splitter.LoadState(state);
    }
    EXPECT_EQ(panels[0]->GetSize().width, 200);
    // Zero, negative, not a number and huge: whatever is stored, both panels must still fill the
    // 300 pixels.
    for (const char* const size : {"0", "-1e300", "nan", "1e300"}) {
        state.SetAttribute("columns0", size);
        splitter.LoadState(state);
        EXPECT_GE(panels[0]->GetSize().width, panels[0]->GetMinimalSize().width) << size;
        EXPECT_EQ(panels[0]->GetSize().width + panels[1]->GetSize().width, 300);
    }
}

struct Zoomer : testing::Test {
    // The range is 20 to 120, and a page is never shorter than 10.
    WidgetWindow<YZoomer> window{YSize{300, 24}, YScrollBar::Horizontal, 20.0, 120.0, YZoomer::AllButtons, 10.0};
    YZoomer& zoomer = window.widget;
};

TEST_F(Zoomer, KeepsAPointInItsPlaceUntilTheEnd)
{
    double start = 0;
    zoomer.startOut = &start;
    // The page shrinks from 100 to 80. As 70 is the middle, the start moves to 70 - 40 = 30.
    zoomer.ZoomInAt(70);
    EXPECT_NEAR(start, 30, 1e-9);
    EXPECT_NEAR(zoomer.GetPageSize(), 80, 1e-9);
    for (int i = 0; i < 30; ++i) {
        zoomer.ZoomInAt(70);
        EXPECT_NEAR((70 - start) / zoomer.GetPageSize(), 0.5, 1e-9);
    }
    EXPECT_EQ(zoomer.GetPageSize(), 10);
    // The page is at its minimum of 10, from 65 to 75. Zooming in at another point must not move
    // it.
    zoomer.ZoomInAt(66);
    EXPECT_EQ(start, 65);
    for (int i = 0; i < 30; ++i)
        zoomer.ZoomOutAt(66);
    EXPECT_EQ(start, 20);
    EXPECT_EQ(zoomer.GetPageSize(), 100);
}

TEST_F(Zoomer, MovesAndZoomsByItsParts)
{
    const auto find = [this](const char* name) {
        for (YControl* const child : zoomer.GetChildren()) {
            if (child->GetID() == name)
                return child;
        }
        return static_cast<YControl*>(nullptr);
    };
    const auto click = [&](const char* name, int x) {
        const YPoint place = find(name)->GetPositionInWindow();
        // Without this wait, a click soon after the last one might not count as a press.
        WaitUntilPressesCount();
        window.Click({place.x + x, place.y + 8});
    };
    EXPECT_FALSE(find("ZoomOut")->IsEnabled());
    click("ZoomIn", 5);
    EXPECT_NEAR(zoomer.GetPageSize(), 80, 1e-9);
    EXPECT_TRUE(find("ZoomOut")->IsEnabled());
    click("ScrollBar", 2); // its arrow: 15 % of the page
    // The step is 12, and a page of 80 can begin anywhere from 20 to 40. It has to stop at the
    // lower end.
    EXPECT_NEAR(zoomer.GetPagePosition(), 20, 1e-6);
    click("ZoomDefault", 5);
    EXPECT_EQ(zoomer.GetPageSize(), 100);
    EXPECT_EQ(window.TakeChanges(), 3);
}

} // namespace
