/*
 * Tests when buttons and check boxes react and how groups of them stay consistent. Real widgets
 * sit in a test window that feeds them mouse and key events, while a listener or the window counts
 * what they report. The cases concentrate on interrupted presses and on group members or whole
 * groups that are destroyed while others live on.
 */
#include "tests/support/styled_window.h"
#include "widgets/button.h"
#include "widgets/check_box.h"

using platform::InputEvent;

namespace {

// Counts the clicks of one button through its event, as an owner of the button would hear them.
struct Clicks : YEventTarget {
    explicit Clicks(YButton& button) { button.OnClick.AddHandler(*this, &Clicks::Hear); }
    void Hear(const YOnClickParams&) { ++count; }
    // Returns the count and sets it back to zero, so each case starts afresh.
    int Take() { return std::exchange(count, 0); }

    int count = 0;
};

TEST(Button, ClicksWhenBothHalvesOfAPressAreItsOwn)
{
    WidgetWindow<YButton> window({80, 24}, YSharedContentData("Reset"));
    Clicks clicks(window.widget);
    // Keys go to the focused widget, so the key cases depend on this.
    window.widget.SetFocus();
    using Action = void (*)(WidgetWindow<YButton>&);
    const auto key = [](WidgetWindow<YButton>& button, InputEvent::Kind kind) {
        button.Do({.kind = kind, .key = platform::KeyReturn});
    };
    // A static variable can be used in the lambdas below without a capture. With a capture they
    // would no longer convert to the plain function pointers of the table.
    static const auto Key = key;
    const struct {
        const char* name;
        Action act;
        int clicks;
    } cases[] = {
        {"click",
         [](auto& button) {
             button.ClickAt({10, 10});
         },
         1},
        {"released outside",
         [](auto& button) {
             // The button is 24 pixels high, so the release at 200 lies outside it.
             button.Drag({10, 10}, {10, 200});
         },
         0},
        {"Return", [](auto& button) { Key(button, InputEvent::KeyDown), Key(button, InputEvent::KeyUp); }, 1},
        {"Return that went down elsewhere", [](auto& button) { Key(button, InputEvent::KeyUp); }, 0},
        {"capture lost",
         [](auto& button) {
             button.Send(InputEvent::LeftDown, {10, 10});
             // The button is told that the press is over, so the release that follows over it must
             // not count.
             platform::Window::ReleaseCapture();
             button.Send(InputEvent::LeftUp, {10, 10});
         },
         0},
        {"keyboard lost",
         [](auto& button) {
             Key(button, InputEvent::KeyDown);
             // The key goes down here but its press is broken off by the loss of the keyboard. The
             // later release must not complete it.
             platform::SimulatePressElsewhere();
             button.ActivateWindow();
             Key(button, InputEvent::KeyUp);
         },
         0},
    };
    for (const auto& [name, act, expected] : cases) {
        act(window);
        EXPECT_EQ(clicks.Take(), expected) << name;
        // All cases share one button, so a press left behind by one would spoil the next.
        EXPECT_FALSE(window.widget.GetVisualState() & YDrawer::Pressed) << name;
    }
}

TEST(RepeaterButton, ClicksOnceForAHeldKeysRepetitions)
{
    WidgetWindow<YRepeaterButton> window({80, 24}, YSharedContentData("More"));
    Clicks clicks(window.widget);
    window.widget.SetFocus();
    // A held key sends key-downs without a key-up between them; the first one clicks and the rest
    // must be ignored.
    for (int i = 0; i < 5; ++i)
        window.Do({.kind = InputEvent::KeyDown, .key = platform::KeyReturn});
    EXPECT_EQ(clicks.Take(), 1);
}

TEST(Button, OfAGroupMayDie)
{
    PlainWindow window;
    int chosen = 0;
    YButton* buttons[4];
    for (int i = 0; i < 4; ++i) {
        buttons[i] = &window.Add<YButton>("", YSharedContentData("A"));
        // Later buttons join through the first one, which has nobody to join and passes null.
        buttons[i]->JoinGroup(&chosen, i, i ? buttons[0] : nullptr);
    }
    // The first to die is the button through which the others joined, then ones from the middle.
    // The survivors must not reach for the dead when the choice changes.
    for (const int dying : {0, 2, 1}) {
        delete buttons[dying];
        buttons[3]->SetSwitched(true);
        buttons[3]->Click({});
    }
    EXPECT_EQ(chosen, 3);
}

TEST(Button, OfAGroupTellsOnlyOfAnotherChoice)
{
    int chosen = 0;
    WidgetWindow<YButton> window({80, 24}, YSharedContentData("A"));
    window.widget.JoinGroup(&chosen, 1);
    // The first click changes the choice from 0 to 1. The second finds it made already and must
    // not report a change.
    window.ClickAt({5, 10});
    window.ClickAt({5, 10});
    EXPECT_EQ(chosen, 1);
    EXPECT_EQ(window.TakeChanges(), 1);
}

TEST(CheckBox, OutlivesItsGroup)
{
    WidgetWindow<YCheckBox> window({80, 24}, YSharedContentData("One of"));
    YCheckBox& other = window.Add<YCheckBox>("", YSharedContentData("Another"));
    // Moves the second box out of the way, so that clicks at {5, 10} reach the first one.
    other.SetPosition({0, 40});
    auto group = std::make_unique<YCheckBoxGroup>();
    group->Add(window.widget);
    group->Add(other);
    other.SetChecked(true);
    for (int i = 0; i < 2; ++i) {
        window.ClickAt({5, 10}); // the second one lets it checked
        EXPECT_TRUE(window.widget.IsChecked());
        EXPECT_FALSE(other.IsChecked());
    }
    // The boxes must forget the group when it dies. On its own, the first box can be unchecked by
    // a click again.
    group.reset();
    window.ClickAt({5, 10});
    EXPECT_FALSE(window.widget.IsChecked());
}

TEST(CheckBox, LosesItsMarkInAGroupThatHasOne)
{
    PlainWindow window;
    YCheckBoxGroup group;
    YCheckBox* boxes[3];
    for (YCheckBox*& box : boxes) {
        box = &window.Add<YCheckBox>("", YSharedContentData("One of"));
        // The first round has just stored boxes[0], so the comparison leaves that box unchecked
        // and checks the two others.
        box->SetChecked(box != boxes[0]);
        group.Add(*box);
    }
    // The second box brings the group its mark; the third is checked as well, but joins too late
    // and loses its own.
    EXPECT_FALSE(boxes[0]->IsChecked());
    EXPECT_TRUE(boxes[1]->IsChecked());
    EXPECT_FALSE(boxes[2]->IsChecked());
}

TEST(CheckBox, ReadsStoredStatesWithinItsOwn)
{
    bool flag = false;
    WidgetWindow<YCheckBox> window({80, 24}, YSharedContentData("Bypass"), &flag);
    YXMLItem state("state");
    // 7 is no state of a check box; it must be cut to a valid one before it reaches the bound
    // flag.
    state.SetAttributeInt("check", 7);
    window.widget.LoadState(state);
    EXPECT_TRUE(flag);
    EXPECT_EQ(window.widget.GetState(), YCheckBoxState::On);
    window.ClickAt({5, 10});
    EXPECT_FALSE(flag);
    // The click is the one change reported; loading the state isn't counted.
    EXPECT_EQ(window.TakeChanges(), 1);
}

} // namespace
