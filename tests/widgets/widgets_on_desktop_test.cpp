/*
 * Runs widgets in a real window on a desktop with a window manager, where the pointer, buttons and
 * keys come from outside the program as a person's would. A test adds its widgets, calls Show and
 * then turns points within a widget into desktop coordinates to act on them. After each action it
 * serves the message queue for a while, since the events arrive through the system and not by a
 * direct call. Where the time is uncertain it waits for a condition instead. Results are read from
 * the variables behind the widgets or from the widgets themselves.
 */
#include "core/clipboard.h"
#include "core/editor_link.h"
#include "tests/support/styled_window.h"
#include "tests/support/windows_on_desktop.h"
#include "values/unit_values.h"
#include "values/value_list.h"
#include "widgets/button.h"
#include "widgets/check_box.h"
#include "widgets/combo_edit.h"
#include "widgets/knob.h"
#include "widgets/list_box.h"
#include "widgets/menu_bar.h"
#include "widgets/scroll_bar.h"
#include "widgets/selector.h"
#include "widgets/splitter.h"
#include "widgets/switcher.h"
#include "widgets/tab_set.h"
#include "widgets/tracker.h"
#include "widgets/tree_control.h"
#include "widgets/value_button.h"

namespace {

// A window inside a host's, as editors are, with a person's hands on mouse and keyboard.
class WidgetsOnDesktop : public testing::Test, protected WindowsOnDesktop {
protected:
    // The host reaches to 899, 699 on the desktop, so that 850, 650 is a place in it that the
    // widgets leave free.
    WidgetsOnDesktop() : WindowsOnDesktop(Desktop::Manager::Openbox), host({100, 100, 899, 699}) {}

    // Makes a widget in the window and places it, in the window's own coordinates. The further
    // arguments go to the widget's constructor. Widgets are added before Show, so that they are
    // there when the window opens.
    template<class Widget, class... Args>
    Widget& Add(YPoint position, YSize size, Args&&... args)
    {
        Widget& widget = window.Add<Widget>("", std::forward<Args>(args)...);
        YControl& control = widget;
        control.SetPosition(position);
        control.SetSize(size);
        return widget;
    }
    void Show()
    {
        // The parent has to be known before the window opens, or it would open as a window of its
        // own.
        window.GetDescriptor()->SetNativeParent(host.GetNumber());
        window.GetDescriptor()->Open();
        Serve(50);
    }
    // Valid only after Show, when the window has its place on the desktop.
    static YPoint At(const YControl& control, YPoint point)
    {
        const YPoint corner = control.GetScreenPosition();
        return {corner.x + point.x, corner.y + point.y};
    }
    void ClickOn(const YControl& control, YPoint point)
    {
        const YPoint place = At(control, point);
        desktop.MoveTo(place.x, place.y);
        Serve(60); // clicks are dropped for a moment after a window was hidden
        desktop.Press();
        // Press and release are served apart, so the widget handles the press before the button
        // comes up.
        Serve(3);
        desktop.Release();
        Serve(10);
    }
    // Types one key by its X11 name, with the modifier held around it and let go again before the
    // events are served.
    void Type(const char* name, const char* modifier = nullptr)
    {
        if (modifier)
            desktop.HoldKey(modifier);
        desktop.Type(name);
        if (modifier)
            desktop.ReleaseKey(modifier);
        Serve(10);
    }
    // Away and back: after a click alone the host has most keys.
    void TakeAllKeys()
    {
        Type("Tab");
        Type("Tab", "Shift_L");
    }
    // X11 reports the wheel as buttons: 4 is a step up and 5 a step down. Other numbers click as
    // usual, so 3 gives a right click.
    void TurnWheelOver(const YControl& control, int button)
    {
        const YPoint place = At(control, {5, 5});
        desktop.MoveTo(place.x, place.y);
        Serve(60);
        desktop.Click(place.x, place.y, button);
        Serve(10);
    }

    // Declared before the window inside it, so that it is destroyed after it.
    ForeignWindow host;
    PlainWindow window;
};

TEST_F(WidgetsOnDesktop, AKnobCountsEachPixelOfAQuickHand)
{
    double level = 0.5;
    YValueNumber<double> value(&level, 0, 1);
    value.inc = 0.0001;
    auto& knob = Add<YRotator>({20, 400}, {40, 40}, &value);
    Show();
    const YPoint place = At(knob, {20, 20});
    desktop.MoveTo(place.x, place.y);
    desktop.Press();
    Serve(5);
    std::atomic<bool> isDone = false;
    // The hand moves in a thread of its own while this one serves the queue, so moves pile up as
    // they do with a quick mouse. The knob lies roughly 520 pixels below the top of the desktop,
    // less than the 600 of this way, so the place of the pointer alone cannot give the result.
    std::thread hand([&] {
        for (int i = 0; i < 600; ++i) {
            desktop.MoveBy(0, -1);
            std::this_thread::sleep_for(std::chrono::microseconds(200));
        }
        isDone = true;
    });
    EXPECT_TRUE(Await([&] { return isDone.load(); }));
    // From here on only this thread uses the desktop again.
    hand.join();
    // Each pixel counts four increments: 600 * 4 * 0.0001 is 0.24, so the level ends at 0.74, well
    // within its range. A single lost move would show.
    EXPECT_NEAR(level, 0.5 + 600 * 4 * value.inc, 1e-9);
    // The button is still down, so Escape gives up the whole drag.
    Type("Escape");
    EXPECT_NEAR(level, 0.5, 1e-9);
    desktop.Release();
    Serve(5);
    // However far the hand went, the pointer is back where it pressed.
    EXPECT_EQ(desktop.GetPointer().y, place.y);
}

// Fingers and pens have a place of their own, wherever the pointer is put.
TEST_F(WidgetsOnDesktop, AKnobFollowsAFingerInTabletMode)
{
    double level = 0.5;
    YValueNumber<double> value(&level, 0, 1);
    value.inc = 0.001;
    auto& knob = Add<YRotator>({20, 400}, {40, 40}, &value);
    Show();
    EditorLink.tabletMode = 1;
    Drag(At(knob, {20, 30}), At(knob, {20, 10}));
    // The link is global and would change the knobs of later tests.
    EditorLink.tabletMode = 0;
    // From y 30 to y 10 are 20 pixels, which add 20 * 4 * 0.001 = 0.08.
    EXPECT_NEAR(level, 0.5 + 20 * 4 * value.inc, 1e-9);
}

TEST_F(WidgetsOnDesktop, ASwitchersMenuIsChosenByMouseAndKeys)
{
    static constexpr const char* Names[] = {"Soft", "Hard", "Clip"};
    int step = 0;
    YValueList value(&step, Names);
    auto& switcher = Add<YSwitcher>({20, 20}, {120, 22}, &value);
    auto& button = Add<YButton>({200, 20}, {80, 24}, YSharedContentData("Ok"));
    // A default button is the usual receiver of Return. It is here to show that the switcher and
    // its menu keep that key for themselves.
    button.MakeDefault();
    bool isClicked = false;
    struct Listener : YEventTarget {
        explicit Listener(bool& clicked) : clicked(clicked) {}
        void Hear(const YOnClickParams&) { clicked = true; }
        bool& clicked;
    } listener(isClicked);
    button.OnClick.AddHandler(listener, &Listener::Hear);
    Show();
    // Menus open and close some time after the click or key, so both are waited for.
    const auto opens = [this] { return Await([] { return FindOpenMenu() != nullptr; }); };
    const auto closes = [this] { return Await([] { return !FindOpenMenu(); }); };

    // The second half of a double click leaves it open.
    const YPoint place = At(switcher, {20, 10});
    desktop.Click(place.x, place.y);
    desktop.Click(place.x, place.y);
    ASSERT_TRUE(opens());
    EXPECT_EQ(step, 0);
    const YRect rect = FindOpenMenu()->GetItemRect(2);
    ClickOn(*FindOpenMenu(), {rect.left + 20, rect.top + 5});
    EXPECT_TRUE(closes());
    EXPECT_EQ(step, 2);

    TakeAllKeys();
    Type("Return");
    ASSERT_TRUE(opens());
    // Home goes to the first item whatever was selected, so one Down always leads to "Hard", index
    // 1.
    Type("Home");
    Type("Down");
    Type("Return");
    EXPECT_TRUE(closes());
    EXPECT_EQ(step, 1);
    EXPECT_FALSE(isClicked);

    ClickOn(switcher, {20, 10});
    ASSERT_TRUE(opens());
    // The click goes to a window of somebody else, yet it must close the menu and choose nothing.
    desktop.Click(850, 650); // in the host's window
    EXPECT_TRUE(closes());
    EXPECT_EQ(step, 1);
}

TEST_F(WidgetsOnDesktop, AMenuBarFollowsThePointerAndClosesBehindIt)
{
    auto& bar = Add<YMenuBar>({20, 20}, {200, 24});
    auto& edit = Add<YEdit>({20, 200}, {200, 22});
    for (const char* const name : {"File", "Edit"}) {
        auto menu = std::make_unique<YMenu>(nullptr);
        menu->Append<YMenuItem>(name, std::nullopt, 1);
        bar.AddItem(name, std::move(menu));
    }
    Show();
    ClickOn(bar, {10, 10});
    EXPECT_EQ(FindOpenMenu(), bar.GetItem(0)->menu.get());
    // With one menu open, moving to the next title is enough to change over; no button is pressed.
    const YPoint second = At(bar, {bar.GetItemRect(1).left + 10, 10});
    desktop.MoveTo(second.x, second.y);
    Serve(20);
    EXPECT_EQ(FindOpenMenu(), bar.GetItem(1)->menu.get());
    // An edit, which takes the click itself, and the bare window, whose corner at 5, 5 holds no
    // widget.
    const YControl* const places[] = {&edit, &window};
    for (const YControl* const place : places) {
        ClickOn(*place, {5, 5});
        EXPECT_EQ(FindOpenMenu(), nullptr);
        // Opens a menu again for the next round, and after the last one for the click into the
        // host.
        ClickOn(bar, {10, 10});
        EXPECT_NE(FindOpenMenu(), nullptr);
    }
    desktop.Click(850, 650);
    EXPECT_TRUE(Await([] { return !FindOpenMenu(); }));
}

TEST_F(WidgetsOnDesktop, AnEditTakesWhatIsTypedSelectedAndPasted)
{
    auto& edit = Add<YEdit>({20, 20}, {200, 22}, "Kick");
    Show();
    // Far behind the end of "Kick", so the caret goes to the end of the text.
    ClickOn(edit, {190, 10});
    for (const char* const key : {"space", "A", "b", "BackSpace", "2"})
        Type(key);
    EXPECT_EQ(edit.GetText(), "Kick A2");
    // Pulled from right to left, from behind the text to its start, which selects all of it.
    Drag(At(edit, {150, 10}), At(edit, {1, 10}));
    Type("c", "Control_L");
    // Drops the selection. Without this the pasted text would replace it and the result would
    // still be "Kick A2".
    Type("End");
    Type("v", "Control_L");
    EXPECT_EQ(edit.GetText(), "Kick A2Kick A2");
}

TEST_F(WidgetsOnDesktop, ListsSplittersAndTrackersFollowTheHand)
{
    auto& list = Add<YListBox>({20, 20}, {160, 103});
    for (int i = 0; i < 20; ++i)
        list.Append<YListBoxItem>(YSharedContentData(YString::FromInteger(i)));
    list.isReorderable = true;
    auto& splitter = Add<YSplitter>({200, 20}, {206, 100});
    splitter.SetCellCount(2, 1);
    for (int i = 0; i < 2; ++i)
        splitter.SetCellControl(i, 0, &splitter.Add<YPanel>(""));
    double level = 0;
    YValueNumber<double> value(&level, 0, 1);
    auto& tracker = Add<YTracker>({20, 200}, {202, 22}, &value);
    tracker.showsValueBox = false;
    Show();

    // The first item is dropped on the third row, so "1" and "2" move up and "0" gets index 2,
    // with the selection going along.
    Drag(At(list, {40, 10}), At(list, {40, 50}));
    EXPECT_EQ(list.GetItem(2).GetText(), "0");
    EXPECT_EQ(list.GetSelectedIndex(), 2);
    const YPoint place = At(list, {40, 50});
    for (int i = 0; i < 3; ++i)
        desktop.Click(place.x, place.y, 5);
    Serve(10);
    // Each step of the wheel scrolls by one row.
    EXPECT_EQ(list.GetTopIndex(), 3);
    Drag(At(list.GetScrollBar(), {7, 30}), At(list.GetScrollBar(), {7, 200}));
    // Pulled far below the list, which is only 103 high, the thumb stops at the end: five of the
    // 20 rows fit, so the last top row is 15.
    EXPECT_EQ(list.GetTopIndex(), 15);

    Drag(At(splitter, {102, 50}), At(splitter, {152, 50}));
    // The columns start with 100 each beside the bar between them, and the bar moves by 50.
    EXPECT_EQ(splitter.GetColumnSize(0), 150);
    Drag(At(tracker, {101, 10}), At(tracker, {151, 10}));
    // The track is 200 wide and starts at 1, so x 151 stands for 150 / 200.
    EXPECT_NEAR(level, 0.75, 0.01);
}

TEST_F(WidgetsOnDesktop, SmallWidgetsAnswerMouseWheelAndKeys)
{
    static constexpr const char* Names[] = {"Soft", "Hard", "Clip"};
    bool isOn = false;
    int step = 0;
    double level = 0.5;
    YValueList steps(&step, Names);
    YValueNumber<double> value(&level, 0, 1);
    value.defaultValue = 0.25;
    auto& box = Add<YCheckBox>({20, 20}, {100, 18}, YSharedContentData("Bypass"), &isOn);
    auto& selector = Add<YSelector>({20, 50}, {120, 24}, &steps);
    auto& button = Add<YValueButton>({20, 80}, {120, 22}, &value);
    auto& combo = Add<YComboEdit>({20, 110}, {160, 22});
    auto& tabs = Add<YTabSet>({20, 140}, {240, 24}, true);
    auto& tree = Add<YTreeControl>({300, 20}, {200, 104});
    YStringList texts;
    texts.Add("Drums");
    texts.Add("Voice");
    combo.SetItems(texts);
    for (const char* const name : Names)
        tabs.AddTab(name);
    auto root = std::make_unique<YTreeControlItem>(YSharedContentData("Presets"));
    root->Append(YSharedContentData("Drums"));
    tree.SetRoot(std::move(root));
    Show();

    ClickOn(box, {8, 8});
    EXPECT_TRUE(isOn);
    TakeAllKeys();
    Type("Return");
    EXPECT_FALSE(isOn);

    ClickOn(selector, {110, 10});
    // The three steps share a width of 120, so x 110 lies in the last one.
    EXPECT_EQ(step, 2);
    TakeAllKeys();
    Type("Left");
    EXPECT_EQ(step, 1);

    TurnWheelOver(button, 4);
    EXPECT_GT(level, 0.5);
    TurnWheelOver(button, 3); // a right click
    EXPECT_EQ(level, 0.25);
    for (int i = 0; i < 2; ++i) { // two quick drags are no double click
        const double before = level;
        // Upwards by 10 pixels. Only the direction is checked, as the gain per pixel does not
        // matter here.
        Drag(At(button, {50, 10}), At(button, {50, 0}));
        EXPECT_GT(level, before);
    }

    ClickOn(combo, {10, 10});
    // The first Down opens the list, the second one moves within it.
    Type("Down");
    ASSERT_NE(FindOpenMenu(), nullptr);
    Type("Down");
    Type("Return");
    EXPECT_EQ(combo.GetText(), "Voice");

    ClickOn(tabs, {200, 10});
    EXPECT_EQ(tabs.GetSelection(), 2);
    TakeAllKeys();
    Type("Left");
    EXPECT_EQ(tabs.GetSelection(), 1);

    ClickOn(tree, {80, 30});
    // The second of the two rows, as the root is row 0.
    EXPECT_EQ(tree.GetSelectedItem(), tree.GetItemAt(1));
    Type("Up");
    // Return closes the selected root and hides "Drums" with it.
    Type("Return");
    EXPECT_EQ(tree.GetRowCount(), 1);
    ClickOn(tree, {12, 12}); // the expander
    EXPECT_EQ(tree.GetRowCount(), 2);
}

} // namespace
