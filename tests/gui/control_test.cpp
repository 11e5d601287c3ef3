/*
 * Drives small windows with mouse and keys and checks where clicks, focus, capture and hover end
 * up, and how controls take descriptions, saved state and refused closing. The tests with two ears
 * share one list, told: ears append what they hear, and TakeTold hands the list out and empties
 * it. The fixture clears it after showing the window, so that a test starts with its own events.
 * The other tests build a window or panel for themselves.
 */
#include "gui/band_layouts.h"
#include "gui/closing_link.h"
#include "gui/static.h"
#include "gui/switch_layout.h"
#include "gui/xml_loader.h"
#include "streams/xml_item.h"
#include "tests/support/plain_window.h"

#include <gmock/gmock.h>

using testing::ElementsAre;

namespace {

// One list for all ears, so it also shows the order between different controls. It outlives the
// single test.
std::vector<std::string> told;

std::vector<std::string> TakeTold()
{
    return std::exchange(told, {});
}

// Writes down what it hears.
class Ear : public YControl {
public:
    Ear(YControl* parent, const YString& name) : YControl(parent, name)
    {
        isInteractive = true;
        OnLeftClick.AddHandler(*this, &Ear::HearClick);
    }
    bool OnEvent(const YSystemEvent& event) override
    {
        // Written down before the base class reacts, so an event stands ahead of the click that it
        // causes, as "b 3" does before "b click". Moves are left out, so the expected lists
        // needn't name them.
        if (event.kind != YSystemEvent::MouseMove)
            Tell(std::to_string(event.kind) + " at " + std::to_string(event.point.x) + "," +
                 std::to_string(event.point.y));
        return YControl::OnEvent(event);
    }

private:
    void HearClick(const YOnClickParams&) { Tell("click"); }
    void Tell(const std::string& what) { told.push_back(GetID().ToStdString() + " " + what); }
};

// The window is declared before the references, because their initialisers add the ears to it. The
// constructor body runs after both exist, and the window owns them.
struct TwoEars : testing::Test {
    TwoEars()
    {
        YLayout& row = window.AddLayout<YLayoutLeft>();
        for (Ear* ear : {&a, &b}) {
            ear->layoutRatio.y = 0;
            row.AddControl(*ear);
        }
        window.ShowModeless(nullptr);
        PlainWindow::Turn();
        WaitUntilPressesCount();
        told.clear();
    }

    PlainWindow window;
    Ear& a = window.Add<Ear>("a");
    Ear& b = window.Add<Ear>("b");
};

TEST_F(TwoEars, HearAPressAndItsClick)
{
    window.Move(MiddleOf(b));
    EXPECT_THAT(TakeTold(), ElementsAre("b 11 at 30,10"));
    window.Press(MiddleOf(b));
    EXPECT_TRUE(b.HasFocus());
    window.Release(MiddleOf(b));
    EXPECT_THAT(TakeTold(), ElementsAre("a 17 at 0,0", "b 16 at 0,0", "b 0 at 30,10", "b 3 at 30,10", "b click"));
}

TEST_F(TwoEars, HearARightClickThroughWhichPressesPass)
{
    struct Listener : YEventTarget {
        void Hear(const YOnClickParams&) { ++count; }
        int count = 0;
    } listener;
    b.OnRightClick.AddHandler(listener, &Listener::Hear);
    b.isPassThrough = true;
    window.Do({.kind = platform::InputEvent::RightDown, .point = MiddleOf(b)});
    window.Do({.kind = platform::InputEvent::RightUp, .point = MiddleOf(b)});
    // Exactly one: the press that passes through b must neither lose the click nor count it twice.
    EXPECT_EQ(listener.count, 1);
}

TEST_F(TwoEars, KnowWhoIsUnderThePointerAfterADrag)
{
    window.Click(MiddleOf(b));
    EXPECT_TRUE(b.IsMouseInside());
    window.Press(MiddleOf(b));
    window.Move(MiddleOf(a));
    // While the button is held, b keeps the mouse although the pointer is over a. The release
    // alone has to correct the hover, as no further move follows.
    EXPECT_TRUE(b.IsMouseInside());
    window.Release(MiddleOf(a));
    EXPECT_FALSE(b.IsMouseInside());
    EXPECT_TRUE(a.IsMouseInside());
}

TEST_F(TwoEars, HoldTheMouseUntilTheLastButtonIsUp)
{
    window.Press(MiddleOf(b));
    window.Do({.kind = platform::InputEvent::RightDown, .point = MiddleOf(b)});
    window.Do({.kind = platform::InputEvent::RightUp, .point = MiddleOf(a)});
    // The right button went up over a, yet the left one is still held, so the capture must stay
    // with b until the second release.
    EXPECT_EQ(b.GetPressedButtons(), platform::LeftButton);
    EXPECT_TRUE(b.HasCapture());
    window.Release(MiddleOf(a));
    EXPECT_EQ(b.GetPressedButtons(), 0);
    EXPECT_FALSE(b.HasCapture());
}

TEST_F(TwoEars, LetGoOfTheMouseWhenTheyAreHidden)
{
    window.Press(MiddleOf(b));
    b.SetVisible(false);
    EXPECT_EQ(platform::Window::GetCapturing(), nullptr);
    // Drops what was heard during the press and the hiding. Only the last entry is compared below,
    // because other events come before the click.
    told.clear();
    window.Click(MiddleOf(a));
    EXPECT_EQ(told.back(), "a click");
}

TEST_F(TwoEars, LetGoOfTheMouseAlsoWhenTheyAreDeleted)
{
    // Has to be found before b is deleted. The reference b of the fixture must not be used after
    // that.
    const YPoint place = MiddleOf(b);
    window.Press(place);
    delete &b;
    window.Release(place);
    EXPECT_EQ(platform::Window::GetCapturing(), nullptr);
}

// The press on b takes the focus from the leaver, which disables b as it hears of the loss. So b
// changes in the middle of its own press, and the release must not make a click of it.
TEST_F(TwoEars, ArentClickedWhenThePressDisablesThem)
{
    struct Leaver final : Ear {
        using Ear::Ear;
        bool OnEvent(const YSystemEvent& event) override
        {
            if (event.kind == YSystemEvent::FocusLost)
                other->SetEnabled(false);
            return Ear::OnEvent(event);
        }
        YControl* other = nullptr;
    };
    auto& leaver = window.Add<Leaver>("leaver");
    leaver.other = &b;
    leaver.layoutRatio.y = 0;
    window.GetLastLayout()->AddControl(leaver);
    // The row was measured for two ears when the window was shown, so the old sizes have to go
    // before the third counts.
    window.ResetSizeCache();
    leaver.SetFocus();
    told.clear();
    window.Click(MiddleOf(b));
    EXPECT_FALSE(b.IsEnabled());
    EXPECT_THAT(TakeTold(), testing::Not(testing::Contains("b click")));
}

TEST(Control, MayHideItselfWhileItIsHidden)
{
    struct Shy final : YControl {
        using YControl::YControl;
        bool OnEvent(const YSystemEvent& event) override
        {
            // Heard from within SetVisible(false), so the calls nest. The test ends only if the
            // inner call doesn't send the same event again.
            if (event.kind == YSystemEvent::Hiding)
                SetVisible(false);
            return YControl::OnEvent(event);
        }
    };
    PlainWindow window;
    YControl& shy = window.Add<Shy>("shy");
    window.AddLayout<YLayoutTop>().AddControl(shy);
    window.ShowModeless(nullptr);
    shy.SetVisible(false);
    EXPECT_FALSE(shy.IsVisible());
}

TEST(Window, HasThePlaceAndTheLimitsOfItsDescription)
{
    YXMLItem element("window");
    element.SetAttributeInt("posx", 100);
    element.SetAttributeInt("posy", 50);
    element.SetAttributeInt("minclientsizex", INT32_MAX);
    PlainWindow window;
    window.LoadFromXml(element);
    // The description asks for INT32_MAX, which is cut to 10,000. The limit is then taken away
    // before the window is shown, or it would force the window to that size.
    EXPECT_EQ(window.minimalClientSize.width, 10'000);
    window.minimalClientSize = {};
    window.ShowModeless(nullptr);
    EXPECT_EQ(window.GetScreenPosition(), (YPoint{100, 50}));
}

// Whatever puts a control out of reach moves the focus on.
TEST(Focus, LeavesWhatCannotBeReached)
{
    // Lambdas without captures turn into plain function pointers, so each way out of reach fits in
    // one table. Every entry runs in a fresh window, as the last one deletes the panel.
    const struct {
        const char* name;
        void (*change)(YControl& panel);
    } changes[] = {{"hidden", [](YControl& panel) { panel.SetVisible(false); }},
                   {"disabled", [](YControl& panel) { panel.SetEnabled(false); }},
                   {"collapsed", [](YControl& panel) { panel.SetCollapsed(true); }},
                   {"another page",
                    [](YControl& panel) {
                        auto& pages = static_cast<YLayoutSwitch&>(*panel.GetParent()->GetLastLayout());
                        pages.ShowControl(pages.GetControls()[1]);
                    }},
                   {"deleted", [](YControl& panel) { delete &panel; }}};
    for (const auto& [name, change] : changes) {
        PlainWindow window;
        YControl& outside = window.Add<YControl>("outside");
        window.AddLayout<YLayoutTop>().AddControl(outside);
        YLayout& pages = window.AddLayout<YLayoutSwitch>();
        YPanel& panel = window.Add<YPanel>("panel");
        panel.SetCaptionType(YCaptionType::Small);
        panel.AddLayout<YLayoutTop>().AddControl(panel.Add<YControl>("inside"));
        pages.AddControl(panel);
        pages.AddControl(window.Add<YPanel>("other"));
        // Begins with the first page shown, so that "another page" has something to switch to.
        pages.GetControls()[1]->SetVisible(false);
        window.ShowModeless(nullptr);
        panel.GetChildren()[0]->SetFocus();
        ASSERT_TRUE(panel.GetChildren()[0]->HasFocus()) << name;
        change(panel);
        // It doesn't matter whether the change has already moved the focus or the key does it:
        // afterwards it must be outside.
        window.PressKey(platform::KeyTab);
        EXPECT_TRUE(outside.HasFocus()) << name;
    }
}

TEST(Focus, BeginsWithTheFirstControlThatShows)
{
    PlainWindow window;
    YLayout& row = window.AddLayout<YLayoutTop>();
    for (const char* const name : {"hidden", "shown"})
        row.AddControl(window.Add<YControl>(name));
    window.GetChildren()[0]->SetFocus(); // it may still be shown
    // The control that was given the focus is out of reach now, so showing the window has to pass
    // on to the next.
    window.GetChildren()[0]->SetVisible(false);
    window.ShowModeless(nullptr);
    EXPECT_TRUE(window.GetChildren()[1]->HasFocus());
}

TEST(ControlState, IsFoundWithoutNames)
{
    YXMLItem state("state");
    // The first round saves a collapsed panel, and the second loads that state into a new window
    // whose panel starts expanded. The panel has no name, so the state must be found in another
    // way.
    for (const bool isSaving : {true, false}) {
        PlainWindow window;
        YPanel& panel = window.Add<YPanel>("");
        panel.isCollapsable = true;
        panel.SetCollapsed(isSaving);
        isSaving ? static_cast<void>(window.SaveState(state)) : window.LoadState(state);
        EXPECT_TRUE(panel.IsCollapsed());
    }
}

TEST(HelpButton, ComesWithTheTextUnlessItIsUnwanted)
{
    YPanel panel(nullptr);
    EXPECT_FALSE(panel.ShowsHelpButton());
    panel.SetHelpText("Keeps the peaks down.");
    EXPECT_TRUE(panel.ShowsHelpButton());
    YXMLItem element("panel");
    // The help text is still set, so this shows that the attribute outweighs it.
    element.SetAttribute("showhelp", "0");
    panel.LoadFromXml(element);
    EXPECT_FALSE(panel.ShowsHelpButton());
}

TEST(Description, IsArrangedOnceInAnOpenWindow)
{
    YXmlLoader::AddGuiElements();
    PlainWindow window;
    window.ShowModeless(nullptr);
    YXMLItem element("window");
    YXMLItem& column = element.AddSubItem("vertical");
    for (int i = 0; i < 100; ++i)
        column.AddSubItem("control").SetAttribute("visible", i % 2 ? "0" : "1");
    int& attached = static_cast<PlainStyle&>(window.GetStyle()).attached;
    // Showing the window may have counted already. The limit below is one for each of the 100
    // controls and one for the window, so arranging again after every added control would exceed
    // it.
    attached = 0;
    window.LoadFromXml(element);
    EXPECT_EQ(window.GetChildren().Count(), 100);
    EXPECT_LE(attached, 101);
}

TEST_F(TwoEars, StayWhenClosingIsRefused)
{
    // Static, so that the lambda can read it without a capture. It is set apart from its
    // declaration because a static is initialised only once.
    static bool answer;
    answer = false;
    const auto before = std::exchange(AskBeforeClosing, [](YControl&) { return answer; });
    window.GetDescriptor()->asksBeforeClosing = true;
    b.SetFocus();
    EXPECT_TRUE(window.PressKey(platform::KeyEscape));
    EXPECT_TRUE(window.GetDescriptor()->IsVisible());
    answer = true;
    window.PressKey(platform::KeyEscape);
    EXPECT_FALSE(window.GetDescriptor()->IsVisible());
    // The question is shared by all windows, so the tests after this one need the former one back.
    AskBeforeClosing = before;
}

TEST(StyledWindow, TellsWhenItsPartsNeedMoreRoom)
{
    struct Window final : PlainWindow {
        void OnWindowSizeChanged() override { ++changes; }
        int changes = 0;
    } window;
    YControl& part = window.Add<YControl>("part");
    window.AddLayout<YLayoutLeft>().AddControl(part);
    window.ShowModeless(nullptr);
    PlainWindow::Turn();
    window.changes = 0;
    // Needs 100 pixels more than the window has, so the first relayout must enlarge it. The second
    // finds enough room and must not report a change, hence 1 and not 2.
    part.minimalClientSize.width = window.GetSize().width + 100; // as a style with larger pictures would
    for (int i = 0; i < 2; ++i)
        YWindows::Require().RelayoutStyleUsers(window.GetStyle());
    EXPECT_EQ(window.changes, 1);
}

} // namespace
