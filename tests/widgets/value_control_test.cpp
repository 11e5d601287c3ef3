/*
 * Sends mouse and key events to single value controls in a test window and checks the numbers
 * behind them. Each control works on a value object that points to a plain variable of the test,
 * so a result can be read straight from that variable. Notifications are either counted by the
 * window or written down as signs by a listener, and some arrive only after the message queue had
 * its turn. The text dialog is replaced by a function that keeps its handler, so a test can
 * confirm a text whenever it wants.
 */
#include "tests/support/styled_window.h"
#include "values/unit_values.h"
#include "values/value_list.h"
#include "widgets/dialog_link.h"
#include "widgets/knob.h"
#include "widgets/menu.h"
#include "widgets/switcher.h"
#include "widgets/tracker.h"

using platform::InputEvent;

namespace {

constexpr YSize Size = {200, 22};

// Where a tracker without a box shows this value.
YPoint At(const YControl& tracker, double value)
{
    // The track leaves one pixel free at each end. At a width of 200, 0.2 gives 0.2 * 198 = 39.6,
    // rounded to 40, so x is 41. A pixel is worth about 0.005, hence the tolerance in the tests.
    return {static_cast<int>(std::lround(value * (tracker.GetEffectiveSize().width - 2))) + 1, 10};
}

struct Range : testing::Test {
    // The box would take a part of the width, and At would no longer fit.
    Range() { window.widget.showsValueBox = false; }

    // The order of these members matters: the values point to the numbers and the window to the
    // values, so each is built after what it uses and destroyed before it.
    double low = 0.2;
    double high = 0.5;
    YValueNumber<double> bottom{&low, 0, 1};
    YValueNumber<double> top{&high, 0, 1};
    WidgetWindow<YTracker> window{Size, &bottom, &top};
};

TEST_F(Range, KeepsTheOtherEndWhenTheDraggedOneCrossesIt)
{
    window.Send(InputEvent::LeftDown, At(window.widget, 0.2));
    window.Send(InputEvent::MouseMove, At(window.widget, 0.7));
    // The dragged end has passed 0.5 and become the upper one, while the end that was not touched
    // is now the lower.
    EXPECT_NEAR(low, 0.5, 0.005);
    EXPECT_NEAR(high, 0.7, 0.005);
    // Going back swaps them again. This works only if the drag remembers the resting end at 0.5
    // rather than the order of the two.
    window.Send(InputEvent::MouseMove, At(window.widget, 0.3));
    window.Send(InputEvent::LeftUp, At(window.widget, 0.3));
    EXPECT_NEAR(low, 0.3, 0.005);
    EXPECT_NEAR(high, 0.5, 0.005);
}

TEST_F(Range, EscapePutsBackWhatTheDragMoves)
{
    // The right button takes the upper end and moves it at once, without a drag.
    window.Send(InputEvent::RightDown, At(window.widget, 0.9));
    EXPECT_NEAR(high, 0.9, 0.005);
    window.PressKey(platform::KeyEscape);
    window.Send(InputEvent::MouseMove, At(window.widget, 0.8)); // the hand trembles
    // The old numbers must return exactly, not just to the nearest pixel, and stay although the
    // button is still down.
    EXPECT_NEAR(low, 0.2, 1e-9);
    EXPECT_NEAR(high, 0.5, 1e-9);
}

TEST(Tracker, ARightClickOnItsNumberBringsTheDefaultBack)
{
    double level = 0.5;
    YValueNumber<double> value(&level, 0, 1);
    value.defaultValue = 0.25;
    WidgetWindow<YTracker> window(Size, &value);
    const YRect number = YStyle::Of(window.widget).GetTrackerValueBox(window.widget);
    // Without a box the clicks below would land on the track and test something else.
    ASSERT_FALSE(number.IsEmpty());
    for (const auto kind : {InputEvent::RightDown, InputEvent::RightUp})
        window.Send(kind, {number.left + 5, number.top + 5});
    EXPECT_EQ(level, 0.25);
}

// Such as the way to the start of the song.
TEST(Knob, LeavesCommandsToTheHost)
{
    double level = 0.5;
    YValueNumber<double> value(&level, 0, 1);
    WidgetWindow<YRotator> window({40, 40}, &value);
    window.widget.SetFocus();
    // A false result says that the knob did not use the key, which leaves it for others.
    for (const uint8_t modifier : {platform::ControlKey, platform::AltKey}) {
        for (const int key : {platform::KeyHome, platform::KeyRight})
            EXPECT_FALSE(window.widget.RouteEvent({.kind = YSystemEvent::KeyDown, .modifiers = modifier, .key = key}));
    }
    EXPECT_EQ(level, 0.5);
}

// Writes each notification of a control down as one sign, in the order they come: "(" for the
// begin of a gesture, "." for a change and ")" for its end. "(.)" is thus a single change within a
// complete gesture.
class Gestures : public YEventTarget {
public:
    explicit Gestures(YControlValue& control)
    {
        control.OnGestureBegin.AddHandler(*this, &Gestures::HearBegin);
        control.OnChange.AddHandler(*this, &Gestures::HearChange);
        control.OnGestureEnd.AddHandler(*this, &Gestures::HearEnd);
    }
    // Also empties the record, so that the next case starts from nothing.
    std::string Take() { return std::exchange(told_, {}); }

private:
    void HearBegin(const YOnNotifyParams&) { told_ += "("; }
    void HearChange(const YOnNotifyParams&) { told_ += "."; }
    void HearEnd(const YOnNotifyParams&) { told_ += ")"; }

    std::string told_;
};

TEST(Knob, TellsOfATouchOnlyWhenItChangesSomething)
{
    double level = 0.5;
    YValueNumber<double> value(&level, 0, 1);
    WidgetWindow<YRotator> window({40, 40}, &value);
    Gestures gestures(window.widget);
    using Action = void (*)(WidgetWindow<YRotator>&);
    // The cases share one knob and run in this order, so its level carries over from one to the
    // next. Only the signs are compared.
    const struct {
        const char* name;
        Action act;
        const char* told;
    } cases[] = {
        {"a press",
         [](auto& knob) {
             knob.ClickAt({20, 20});
         },
         ""},
        {"a drag",
         [](auto& knob) {
             knob.Drag({20, 20}, {20, 15});
         },
         "(.)"},
        {"a drag whose capture is lost",
         [](auto& knob) {
             knob.Send(InputEvent::LeftDown, {20, 20});
             knob.Send(InputEvent::MouseMove, {20, 16});
             // The gesture has to end here; the move and the release that follow must add no sign.
             platform::Window::ReleaseCapture();
             knob.Send(InputEvent::MouseMove, {20, 10});
             knob.Send(InputEvent::LeftUp, {20, 10});
         },
         "(.)"},
        {"a control that is disabled under the hand",
         [](auto& knob) {
             knob.Send(InputEvent::LeftDown, {20, 20});
             knob.Send(InputEvent::MouseMove, {20, 16});
             knob.widget.SetEnabled(false);
             knob.Send(InputEvent::MouseMove, {20, 10});
             knob.Send(InputEvent::LeftUp, {20, 10});
             // The next cases need a knob that answers again.
             knob.widget.SetEnabled(true);
         },
         "(.)"},
        {"the wheel", [](auto& knob) { knob.widget.StepBy(1); }, "."},
        {"a right click",
         [](auto& knob) {
             knob.Send(InputEvent::RightDown, {20, 20});
             knob.Send(InputEvent::RightUp, {20, 20});
         },
         "."},
    };
    for (const auto& [name, act, told] : cases) {
        act(window);
        // What is still queued has to be delivered before the signs are taken.
        PlainWindow::Turn();
        EXPECT_EQ(gestures.Take(), told) << name;
    }
}

YDialogLink::TextHandler confirm;
YString shownText;

// Stands in for the dialog: it keeps the text offered and the handler, and opens nothing. Calling
// confirm later acts like a person who accepts a text.
std::unique_ptr<YControl> OpenTextEntry(YControl&, const YString&, const YString& text, const YCharFilter&,
                                        YDialogLink::TextHandler handler)
{
    shownText = text;
    confirm = std::move(handler);
    return nullptr;
}

TEST(Knob, TakesATypedValueAndLeavesAnUnchangedOne)
{
    DialogLink.openTextEntry = OpenTextEntry;
    double gain = 1.4887; // 3.456 dB
    YValueVolume value(&gain, 0.01, 10);
    WidgetWindow<YRotator> window({40, 40}, &value);
    window.ClickAt({20, 20}, platform::ShiftKey);
    // The text may hold fewer digits than the gain. Confirming it unchanged must therefore not
    // read it back, or 1.4887 would be rounded.
    confirm(shownText);
    PlainWindow::Turn();
    EXPECT_EQ(gain, 1.4887);
    EXPECT_EQ(window.TakeChanges(), 0);
    confirm("-6 dB");
    PlainWindow::Turn();
    // -6 dB is 10 ^ (-6 / 20), about 0.501.
    EXPECT_NEAR(gain, 0.501, 0.001);
    EXPECT_EQ(window.TakeChanges(), 1);
    // The link is global, so other tests would open this entry too.
    DialogLink.openTextEntry = nullptr;
}

TEST(Switcher, TellsOfAStepThatIsAnotherOne)
{
    static constexpr const char* Names[] = {"Soft", "Hard", "Clip"};
    int step = 1;
    YValueList value(&step, Names);
    WidgetWindow<YSwitcher> window({120, 24}, &value);
    // The first round picks the step that is set already and must stay silent; the second goes
    // from 1 to 2 and is told once.
    for (const int chosen : {1, 2}) {
        window.ClickAt({20, 12});
        YMenu* const menu = FindOpenMenu();
        ASSERT_NE(menu, nullptr);
        EXPECT_EQ(menu->GetSelectedIndex(), step);
        menu->SetSelectedIndex(chosen);
        PlainWindow::Turn([menu] { menu->RouteEvent({.kind = YSystemEvent::KeyDown, .key = platform::KeyReturn}); });
        EXPECT_EQ(step, chosen);
        EXPECT_EQ(window.TakeChanges(), chosen == 2);
    }
}

} // namespace
