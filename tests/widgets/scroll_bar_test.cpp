/*
 * Sends mouse input to a scroll bar and a scroller and checks the positions that follow. The
 * scroll bar tests share one long range, where a pixel of the thumb stands for more than a
 * thousand positions, so rounding would show. The scroller test makes sure that the wheel goes on
 * scrolling when a tracker comes under the pointer.
 */
#include "tests/support/styled_window.h"
#include "values/value_number.h"
#include "widgets/scroll_bar.h"
#include "widgets/scroller.h"
#include "widgets/tracker.h"

using platform::InputEvent;

namespace {

// 120 long: arrows of 14, a thumb of at least 24, which has 68 pixels to go.
struct LongList : testing::Test {
    LongList() { window.widget.SetRange(0, 99'999, 50'000, 5); }
    YStyledScrollBar::Thumb GetThumb() const { return window.widget.GetThumb(Arrow, 24); }

    static constexpr int Arrow = 14;
    WidgetWindow<YScrollBar> window{YSize{14, 120}};
};

TEST_F(LongList, FollowsItsThumbFromEndToEnd)
{
    YScrollBar& bar = window.widget;
    // 14 for the arrow and half of the 68 pixels make 48.
    EXPECT_EQ(GetThumb().first, 48);
    const int middle = (GetThumb().first + GetThumb().last) / 2;
    window.Send(InputEvent::LeftDown, {7, middle});
    // Holding the thumb without moving it must not round the position to that of a pixel.
    window.Send(InputEvent::MouseMove, {7, middle});
    EXPECT_EQ(bar.GetPosition(), 50'000);
    window.Send(InputEvent::MouseMove, {7, 119});
    // The last page of 5 begins at 99'999 - 5 + 1.
    EXPECT_EQ(bar.GetPosition(), 99'995);
    window.Send(InputEvent::MouseMove, {7, 0});
    EXPECT_EQ(bar.GetPosition(), 0);
    EXPECT_EQ(window.TakeChanges(), 2);
    // A window of the host comes up.
    bar.OnCaptureLost();
    window.Send(InputEvent::MouseMove, {7, 60});
    EXPECT_EQ(bar.GetPosition(), 0);
}

TEST_F(LongList, MovesOnceWithEachPress)
{
    const struct {
        int along;
        // The arrows at 2 and 118 move by 1, the track above and below the thumb by a page of 5.
        int position;
    } cases[] = {{2, 49'999}, {118, 50'001}, {20, 49'995}, {100, 50'005}};
    for (const auto& [along, position] : cases) {
        window.widget.SetPosition(50'000, false);
        window.Send(InputEvent::LeftDown, {7, along});
        window.Send(InputEvent::MouseMove, {8, along});
        window.Send(InputEvent::LeftUp, {8, along});
        EXPECT_EQ(window.widget.GetPosition(), position) << along;
        EXPECT_EQ(window.TakeChanges(), 1);
    }
}

TEST(Scroller, TurnsNoValueThatTheWheelBringsUnderThePointer)
{
    double level = 0.5;
    YValueNumber<double> value(&level, 0, 1);
    WidgetWindow<YScroller> window({200, 100}, YScroller::VerticalBar);
    YContainer& page = window.widget.GetContainer();
    page.minimalClientSize = {100, 400};
    YControl& tracker = page.Add<YTracker>("", &value);
    tracker.SetPosition({0, 100});
    tracker.SetSize({150, 200});
    window.widget.Refresh();
    for (int i = 0; i < 4; ++i)
        window.TurnWheel({50, 60}, -1);
    // Each turn scrolls by 48. After the first, the pointer is at 60 + 48 = 108 on the page, where
    // the tracker begins at 100, yet its value stays. Only a moved pointer, at 51, lets the wheel
    // turn it.
    EXPECT_EQ(window.widget.GetVerticalBar().GetPosition(), 192);
    EXPECT_EQ(level, 0.5);
    window.TurnWheel({51, 60}, -1);
    EXPECT_LT(level, 0.5);
}

} // namespace
