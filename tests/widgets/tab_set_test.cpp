/*
 * Clicks, keys and stored states drive a tab set and a selector, and the tests check which page or
 * step is chosen and how many changes are reported. The fixture ties three panels to three tabs
 * and names the visible ones, so that a page left open by mistake shows up in the text. A second
 * fixture makes the same tabs too wide for their row, to test scrolling and the menu. The selector
 * works on a bound value instead of pages.
 */
#include "tests/support/styled_window.h"
#include "values/value_list.h"
#include "widgets/selector.h"
#include "widgets/tab_set.h"

using platform::InputEvent;

namespace {

constexpr const char* Names[] = {"Soft", "Hard", "Clip"};

struct Tabs : YEventTarget, testing::Test {
    explicit Tabs(int width = 300, bool fitsAll = true) : window({width, 24}, fitsAll)
    {
        for (size_t i = 0; i < 3; ++i) {
            pages[i] = &window.Add<YPanel>("");
            // Tabs that need not fit get 80 each: 240 pixels in a row of 180, so it has to scroll.
            tabs.AddTab(Names[i], pages[i], fitsAll ? 0 : 80);
        }
        tabs.OnSwitch.AddHandler(*this, &Tabs::HearSwitch);
        static_cast<YControl&>(tabs).SetSize({width, 24});
        PlainWindow::Turn();
    }
    // Adds up indexes instead of counting, so one switch of tab 1 gives 1, while tab 0 would leave
    // no trace.
    void HearSwitch(const YOnItemParams<int>& params) { switched += params.item; }
    std::string GetShownPages() const
    {
        std::string shown;
        for (size_t i = 0; i < 3; ++i)
            shown += pages[i]->IsVisible() ? Names[i] : "";
        return shown;
    }
    YPoint At(int index) const { return {tabs.GetTabRect(index).left + 5, 10}; }

    WidgetWindow<YTabSet> window;
    YTabSet& tabs = window.widget;
    YPanel* pages[3];
    int switched = 0;
};
struct ScrollingTabs : Tabs {
    ScrollingTabs() : Tabs(180, false) {}
};

TEST_F(Tabs, FillTheRow)
{
    const YRect client = tabs.GetClientRect();
    ASSERT_EQ(client.Width(), 300);
    // The tabs share 299 pixels: a third is 99.67 and two thirds are 199.33, both rounded down.
    // The last tab ends at 299.
    const int lefts[] = {0, 99, 199};
    for (int i = 0; i < 3; ++i)
        EXPECT_EQ(tabs.GetTabRect(i).left, lefts[i]);
    EXPECT_EQ(tabs.GetTabRect(2).right, 299);
}

TEST_F(Tabs, ShowThePageOfTheSelectedOne)
{
    EXPECT_EQ(GetShownPages(), "Soft");
    window.ClickAt(At(2));
    EXPECT_EQ(GetShownPages(), "Clip");
    EXPECT_EQ(window.TakeChanges(), 1);
    // A click on the selected tab and a step to the right of the last one change nothing, so no
    // change may be reported.
    window.ClickAt(At(2));
    tabs.SetFocus();
    window.PressKey(platform::KeyRight);
    EXPECT_EQ(window.TakeChanges(), 0);
    window.PressKey(platform::KeyLeft);
    EXPECT_EQ(GetShownPages(), "Hard");
    YXMLItem state("state");
    // Beyond the three tabs, the selection goes to the last one.
    state.SetAttributeInt("selected", 7);
    tabs.LoadState(state);
    EXPECT_EQ(GetShownPages(), "Clip");
    int stored = -5;
    tabs.BindSelection(&stored);
    // The binding also corrects the variable: -5 becomes 0, and the first page shows.
    EXPECT_EQ(stored, 0);
    EXPECT_EQ(GetShownPages(), "Soft");
}

TEST_F(Tabs, SwitchAMarkWithoutBeingSelected)
{
    bool isOn = false;
    tabs.GetTab(1).isOn = &isOn;
    tabs.GetTab(1).hasSwitch = true;
    // 15 pixels from the right edge lies the mark, not the text. Pressing it must flip the
    // variable and leave the selection alone.
    window.ClickAt({tabs.GetTabRect(1).right - 15, 10});
    EXPECT_TRUE(isOn);
    EXPECT_EQ(switched, 1);
    EXPECT_EQ(tabs.GetSelection(), 0);
}

TEST_F(ScrollingTabs, AlsoStandInAMenuThatBeginsAtTheSelectedOne)
{
    tabs.SetSelection(1);
    window.Send(InputEvent::RightDown, At(1));
    window.Send(InputEvent::RightUp, At(1));
    YMenu* const menu = FindOpenMenu();
    ASSERT_NE(menu, nullptr);
    EXPECT_EQ(menu->GetSelectedIndex(), 1);
    // The menu is still open and has to be closed before the fixture goes.
    PlainWindow::Turn([menu] { menu->Cancel(); });
}

TEST_F(ScrollingTabs, BringTheSelectedOneIntoSight)
{
    // This order scrolls to the end, back to the start and then to the middle. A tab that equals
    // its part inside the client area is wholly visible.
    for (const int selected : {2, 0, 1}) {
        tabs.SetSelection(selected);
        const YRect tab = tabs.GetTabRect(selected);
        EXPECT_EQ(YRect::Intersect(tab, tabs.GetClientRect()), tab) << selected;
    }
    tabs.SetSelection(2);
    EXPECT_EQ(tabs.GetTabRect(2).right, tabs.GetClientRect().right);
}

// Whoever enlarges the editor does so while it is open.
TEST_F(ScrollingTabs, GrowWithTheStyle)
{
    // Has no width of its own, unlike the others with 80, so it must follow the scale of the text.
    tabs.AddTab("As wide as its text");
    tabs.SetSelection(3);
    const int before = tabs.GetTabRect(3).Width();
    for (const double scale : {2.0, 1.0}) {
        ScaleStyle({scale, scale});
        YWindows::Require().RelayoutStyleUsers(tabs.GetStyle(), {1, 1});
        // Half as much again lies between the two scales: the doubled tab must exceed it, and the
        // tab back at scale 1 must not.
        EXPECT_EQ(tabs.GetTabRect(3).Width() > before * 3 / 2, scale == 2) << scale;
    }
}

TEST(Selector, SetsTheStepOfItsValue)
{
    int step = 1;
    YValueList value(&step, Names);
    WidgetWindow<YSelector> window({100, 24}, &value);
    YSelector& selector = window.widget;
    // 100 pixels for three steps: the left edges are thirds, rounded down.
    const int lefts[] = {0, 33, 66};
    for (int i = 0; i < 3; ++i)
        EXPECT_EQ(selector.GetItemRect(i).left - selector.GetClientRect().left, lefts[i]);
    window.ClickAt({90, 10});
    EXPECT_EQ(step, 2);
    // Step 2 is already set and is the last, so neither this click nor the right key counts. Only
    // the first click does.
    window.ClickAt({90, 10});
    selector.SetFocus();
    window.PressKey(platform::KeyRight);
    EXPECT_EQ(window.TakeChanges(), 1);
    window.PressKey(platform::KeyLeft);
    EXPECT_EQ(step, 1);
    step = 0; // by automation
    // The selector learns of a value changed from outside only when it is refreshed.
    selector.Refresh();
    EXPECT_EQ(selector.GetSelection(), 0);
    YXMLItem state("state");
    state.SetAttributeInt("selected", 7);
    selector.LoadState(state);
    // A stored 7 ends at the last step and is written through to the value.
    EXPECT_EQ(step, 2);
}

} // namespace
