/*
 * Throws random input at a window full of widgets while their event handlers change, refill or
 * delete those widgets, and then checks that nothing stays pressed or captured. The constructor
 * builds and shows the window, DoSomething sends one event to an open window, and Rest releases
 * everything before FindHeld looks for leftovers. Meddle links the two sides: widgets report
 * events to it, and now and then it calls ChangeSomething from within the event. Choices come from
 * one generator, so a seed fixes the sequence of draws.
 */
#include "gui/grid_layout.h"
#include "tests/support/styled_window.h"
#include "values/unit_values.h"
#include "values/value_list.h"
#include "widgets/button.h"
#include "widgets/check_box.h"
#include "widgets/combo_edit.h"
#include "widgets/dialog_link.h"
#include "widgets/knob.h"
#include "widgets/menu_bar.h"
#include "widgets/peak_meter.h"
#include "widgets/progress_bar.h"
#include "widgets/scroller.h"
#include "widgets/selector.h"
#include "widgets/splitter.h"
#include "widgets/switcher.h"
#include "widgets/tab_set.h"
#include "widgets/tracker.h"
#include "widgets/tree_control.h"
#include "widgets/value_button.h"
#include "widgets/zoomer.h"

#include <random>

namespace {

constexpr const char* Steps[] = {"Soft", "Hard", "Clip"};
// So many of one kind open a menu made of buttons, which waits for its answer.
constexpr const char* ManySteps[] = {
    "Band 1",  "Band 2",  "Band 3",  "Band 4",  "Band 5",  "Band 6",  "Band 7",  "Band 8",
    "Band 9",  "Band 10", "Band 11", "Band 12", "Band 13", "Band 14", "Band 15", "Band 16",
    "Band 17", "Band 18", "Band 19", "Band 20", "Band 21", "Off",
};

// A window with every widget, hands that do anything in it, and handlers that change it at any time.
class RandomHands : public YEventTarget {
public:
    // The controls are built first, and their contents already draw from random_. Escape is among
    // the random keys, so it must not close the window.
    explicit RandomHands(unsigned seed) : random_(seed)
    {
        AddControls();
        window_->GetDescriptor()->closesOnEscape = false;
        window_->ShowModeless(nullptr);
        PlainWindow::Turn();
    }

    // Sends one event. Three times in four it goes to the last visible window of the list,
    // otherwise to a random one, so that menus get input as well as the window below them.
    void DoSomething()
    {
        const std::vector<YWindowDescriptor*>& all = YWindows::Require().windowSystem.GetWindows();
        std::vector<YWindowDescriptor*> shown;
        std::ranges::copy_if(all, std::back_inserter(shown), [](const auto* each) { return each->IsVisible(); });
        // Input may have closed the window. Showing it again is then the whole step, since there
        // is nothing to send an event to.
        if (shown.empty())
            return window_->ShowModeless(nullptr);
        YWindowDescriptor& window = Choose(4) ? *shown.back() : *shown[static_cast<size_t>(Choose(int(shown.size())))];
        const platform::InputEvent event = MakeInput(window.GetRect().GetSize());
        // Relies on the order of the kinds: the presses stand before LeftUp.
        if (event.kind < platform::InputEvent::LeftUp)
            WaitUntilPressesCount();
        // The lambda holds window and event by reference, so it must have run before this method
        // returns.
        platform::EventLoop::Get().Serve([&] { platform::SimulateInput(window.GetNativeWindow(), event); });
    }

    // Lets go of all buttons, and takes the keyboard away.
    void Rest()
    {
        // Has to come first: the releases below raise events too, and their handlers could
        // otherwise change the window again.
        meddles_ = false;
        for (const auto kind :
             {platform::InputEvent::LeftUp, platform::InputEvent::RightUp, platform::InputEvent::MiddleUp})
            window_->Do({.kind = kind, .point = {0, 0}});
        platform::SimulatePressElsewhere();
        PlainWindow::Turn();
    }
    // Returns the ID paths of held controls, each followed by a space, from this control and all
    // below it. An empty string means that nothing is held. Besides pressed mouse buttons and the
    // capture, it counts a button that is merely drawn as pressed.
    std::string FindHeld(const YControl& control) const
    {
        const auto* const button = dynamic_cast<const YButton*>(&control);
        // A button that is switched on is left out, because its look does not tell whether
        // somebody holds it.
        const bool looksPressed = button && !button->IsSwitched() && (button->GetVisualState() & YDrawer::Pressed);
        std::string held = control.GetPressedButtons() || looksPressed || control.HasCapture()
                               ? control.GetIDPath().ToStdString() + " "
                               : "";
        for (const YControl* const child : control.GetChildren())
            held += FindHeld(*child);
        return held;
    }
    std::string FindHeld() const { return FindHeld(*window_); }
    int CountControls() const { return window_->GetChildren().Count(); }

private:
    // Gives 0 to count - 1, so Choose(3) is 0, 1 or 2. A count of 0 or less counts as 1 and gives
    // 0, which is no valid index into an empty list: callers have to check for that.
    int Choose(int count) { return static_cast<int>(random_() % static_cast<unsigned>(std::max(1, count))); }

    // Fills in all fields whatever the kind. Entries that stand several times in a table are drawn
    // more often: mouse moves are 3 of the 16 kinds, and half of the modifiers are none.
    platform::InputEvent MakeInput(YSize size)
    {
        using platform::InputEvent;
        static constexpr int Keys[] = {platform::KeyBackspace,
                                       platform::KeyTab,
                                       platform::KeyReturn,
                                       platform::KeyReturn,
                                       platform::KeySpace,
                                       platform::KeyHome,
                                       platform::KeyEnd,
                                       platform::KeyLeft,
                                       platform::KeyRight,
                                       platform::KeyUp,
                                       platform::KeyDown,
                                       platform::KeyPageUp,
                                       platform::KeyPageDown,
                                       platform::KeyDelete,
                                       'A',
                                       'C',
                                       'V',
                                       platform::KeyEscape};
        static constexpr InputEvent::Kind Kinds[] = {
            InputEvent::LeftDown,  InputEvent::LeftUp,    InputEvent::LeftDown,   InputEvent::LeftUp,
            InputEvent::RightDown, InputEvent::RightUp,   InputEvent::MiddleDown, InputEvent::MiddleUp,
            InputEvent::MouseMove, InputEvent::MouseMove, InputEvent::MouseMove,  InputEvent::LeftDoubleClick,
            InputEvent::KeyDown,   InputEvent::KeyUp,     InputEvent::Character,  InputEvent::MouseWheel};
        static constexpr uint8_t Modifiers[] = {0, 0, 0, platform::ShiftKey, platform::ControlKey, platform::AltKey};
        // One time in three the last point stays, so that a press and its release can meet on the
        // same spot. It may come from a larger window and then lies outside this one.
        if (Choose(3))
            point_ = {Choose(size.width), Choose(size.height)};
        // Braces evaluate their entries from left to right, so the order of the draws is fixed.
        // The wheel turns by -300 to 299.
        return {.kind = Kinds[Choose(std::size(Kinds))],
                .point = point_,
                .modifiers = Modifiers[Choose(std::size(Modifiers))],
                .key = Keys[Choose(std::size(Keys))],
                .character = static_cast<char16_t>(Choose(0x10000)),
                .wheel = Choose(600) - 300};
    }

    // Answers about one event in six with a change. It runs while the widget is still raising the
    // event, so that very widget may be hidden, refilled or deleted before its own call returns.
    // With meddles_ off, no number is drawn.
    template<class Params>
    void Meddle(const Params&)
    {
        if (meddles_ && !Choose(6))
            ChangeSomething();
    }
    // Creates one Meddle for each type of parameters, so that events of different types can share
    // the same answer.
    template<class Params>
    void Listen(YEvent<Params>& event)
    {
        event.AddHandler(*this, &RandomHands::Meddle<Params>);
    }

    void ChangeSomething()
    {
        const YArray<YControl*>& controls = window_->GetChildren();
        // Choose would return 0 here and index into an empty array.
        if (controls.IsEmpty())
            return;
        YControl& control = *controls[Choose(controls.Count())];
        // Of the 24 outcomes, 9 to 23 refill, 1 to 4 switch visibility or enabling, and the others
        // have one each. Deleting is rare, so the window lives long enough to be tested.
        switch (Choose(24)) {
        case 0:
            // Nothing puts a control back, so the window empties over time. The test stops once
            // few are left.
            delete &control;
            break;
        case 1:
        case 2:
            control.SetVisible(!control.IsVisible());
            break;
        case 3:
        case 4:
            control.SetEnabled(!control.IsEnabled());
            break;
        case 5:
            window_->Relayout();
            break;
        case 6:
            for (YControl* const each : controls)
                each->Refresh();
            break;
        // Loads what was saved a moment ago, which sets the state of the controls in the middle of
        // an event.
        case 7: {
            YXMLItem state("state");
            window_->SaveState(state);
            window_->LoadState(state);
            break;
        }
        case 8:
            control.SetFocus();
            break;
        default:
            Refill(control);
            break;
        }
    }

    // Replaces contents while the widget may be using them. Lists, trees and tab sets get new
    // items, and whatever the control is, the level changes too.
    void Refill(YControl& control)
    {
        if (auto* const list = dynamic_cast<YListBox*>(&control)) {
            // Either empties the list or takes one item out. Up to 29 new items follow, or none.
            Choose(2) ? list->RemoveAllItems() : list->RemoveItem(Choose(list->GetItemCount()));
            for (int i = Choose(30); i > 0; --i)
                list->Append<YListBoxItem>(YSharedContentData(YString::FromInteger(i)));
        } else if (auto* const tree = dynamic_cast<YTreeControl*>(&control)) {
            // A tree without rows asks for row 0 here, hence the check for null.
            if (YTreeControlItem* const item = tree->GetItemAt(Choose(tree->GetRowCount())))
                tree->RemoveItem(*item, true);
            // The removed item may have been the root, which takes the whole tree with it.
            if (!tree->GetRoot())
                tree->SetRoot(MakeTree(3));
        } else if (auto* const tabs = dynamic_cast<YTabSet*>(&control)) {
            tabs->DeleteTabs();
            for (int i = Choose(4); i > 0; --i)
                tabs->AddTab("More");
        }
        // Writes 0 to 10 behind the back of the controls that show gain_, without telling them. 0
        // lies below the 0.01 that gain_ is built with.
        level_ = Choose(11);
    }

    // Builds an item with one to five children on each level until depth reaches 0. A depth of 3
    // gives 4 items at least and 1 + 5 + 25 + 125 = 156 at most. The caller owns the result.
    std::unique_ptr<YTreeControlItem> MakeTree(int depth)
    {
        auto item = std::make_unique<YTreeControlItem>(YSharedContentData("item " + YString::FromInteger(Choose(100))));
        item->isOpen = Choose(2);
        for (int i = depth ? Choose(5) + 1 : 0; i > 0; --i)
            item->Add(MakeTree(depth - 1));
        return item;
    }

    // Needs layout_, so the layout must exist before the first call. Widgets made without this
    // method have to be put into the layout and given handlers by themselves.
    template<class Widget, class... Args>
    Widget& Add(Args&&... args)
    {
        Widget& widget = window_->Add<Widget>("", std::forward<Args>(args)...);
        layout_->AddControl(widget);
        Listen(widget.OnChange);
        Listen(widget.OnLeftClick);
        return widget;
    }

    void AddControls()
    {
        layout_ = &window_->AddLayout<YLayoutGrid>(4);
        Listen(Add<YButton>("Plain").OnClick);
        Listen(Add<YRepeaterButton>("Repeat").OnClick);
        YButton& first = Add<YButton>("One");
        YButton& second = Add<YButton>("Two");
        // Both buttons share mode_: the first stands for 0, where it starts, and the second for 1.
        first.JoinGroup(&mode_, 0);
        second.JoinGroup(&mode_, 1, &first);
        Add<YButton>("Default").MakeDefault();
        Add<YCheckBox>("Check").hasThreeStates = true;
        for (int i = 0; i < 3; ++i)
            group_.Add(Add<YCheckBox>("Radio"));
        // Several widgets share gain_, low_ and steps_, so that moving one changes a value which
        // others show.
        Add<YTracker>(&gain_);
        Add<YTracker>(&low_, &high_);
        Add<YKnob>(&gain_);
        Add<YRotator>(&low_);
        Add<YSwitcher>(&steps_);
        Add<YSwitcher>(&manySteps_);
        Add<YValueButton>(&steps_);
        Add<YValueButton>(&gain_);
        Add<YSelector>(&steps_);
        Add<YEdit>("A text").SetMaxLength(20);
        YStringList texts;
        texts.Add("Drums");
        texts.Add("Voice");
        Add<YComboEdit>().SetItems(texts);
        Add<YMultiLineEdit>("Several lines\nof text\n");
        Add<YProgressBar>();
        Add<YScrollBar>(YScrollBar::Horizontal);
        Add<YZoomer>(YScrollBar::Horizontal, 0.0, 1.0);
        AddLists();
        AddPages();
        AddMenus(Add<YMenuBar>());
        // The meter creates this item itself, so it misses the steps of Add and goes into the
        // layout here.
        layout_->AddControl(meters_.AddPeakMeter(*window_, YPeakMeter::Output, "Out"));
        meters_.SetChannels(0b111111);
        // Only value controls have gesture events. This comes last, when the window has all its
        // children.
        for (YControl* const control : window_->GetChildren()) {
            if (auto* const value = dynamic_cast<YControlValue*>(control)) {
                Listen(value->OnGestureBegin);
                Listen(value->OnGestureEnd);
            }
        }
    }

    void AddLists()
    {
        // The bits of i mix the options: list 1 selects several items, list 2 shows checks, and
        // list 3 does both. Their column counts are 1, 2, 3 and 1.
        for (int i = 0; i < 4; ++i) {
            auto& list = Add<YListBox>();
            list.isMultiSelection = i & 1;
            list.isReorderable = true;
            list.showsChecks = i & 2;
            list.columnCount = 1 + i % 3;
            list.itemHeight = i == 3 ? YListBox::HeightOfContent : YListBox::HeightOfStyle;
            Refill(list);
            // A braced list needs entries of one type. An event with other parameters takes its
            // own call of Listen.
            for (auto* const event : {&list.OnSelectionChange, &list.OnScroll, &list.OnItemsMoving, &list.OnItemsMoved,
                                      &list.OnItemActivate})
                Listen(*event);
            Listen(list.OnItemCheckChange);
        }
        for (const bool showsRoot : {false, true}) {
            auto& tree = Add<YTreeControl>();
            tree.showsRoot = showsRoot;
            tree.showsChecks = showsRoot;
            tree.SetRoot(MakeTree(3));
            Listen(tree.OnSelectionChanged);
            Listen(tree.OnTopItemChanged);
            Listen(tree.OnItemChecked);
            Listen(tree.OnItemOpened);
        }
    }

    void AddPages()
    {
        // Both tab sets use the same two panels, so each of them shows and hides pages of the
        // other. The panels are also children of the window, where ChangeSomething can pick them.
        YControl& first = Add<YPanel>();
        YControl& second = Add<YPanel>();
        for (const bool fits : {false, true}) {
            auto& tabs = Add<YTabSet>(fits);
            tabs.AddTab("First page", &first);
            tabs.AddTab("Second page", &second).hasSwitch = true;
            Listen(tabs.OnSwitch);
        }
        auto& splitter = Add<YSplitter>();
        splitter.SetCellCount(2, 2);
        // Column first, then row: i = 2 is column 0 of row 1.
        for (int i = 0; i < 4; ++i)
            splitter.SetCellControl(i % 2, i / 2, &splitter.Add<YPanel>(""));
        Add<YScroller>().GetContainer().minimalClientSize = {300, 300};
    }

    void AddMenus(YMenuBar& bar)
    {
        for (const char* const name : {"File", "Edit"}) {
            auto menu = std::make_unique<YMenu>(nullptr);
            for (int i = 0; i < 5; ++i) {
                YMenuItem& item = menu->Append<YMenuItem>(YString("Entry"), YStdIcon::OK, i);
                Listen(item.OnChoose);
                // Entries 0, 2 and 4 go on to get a submenu, whose item has the number 10, 12 or
                // 14.
                if (i % 2)
                    continue;
                item.subMenu = std::make_unique<YMenu>(nullptr);
                Listen(item.subMenu->Append<YMenuItem>(YString("Inside"), YStdIcon::OK, 10 + i).OnChoose);
            }
            bar.AddItem(name, std::move(menu));
        }
        bar.AddItem("Button");
        Listen(bar.OnMenuChoose);
    }

    std::mt19937 random_;
    YPoint point_;
    bool meddles_ = true;

    // The plain variables stand before the values that take their addresses, since members are
    // initialized in the order of their declaration.
    double level_ = 1;
    double bottom_ = 0.3;
    double top_ = 0.8;
    int mode_ = 0;
    int step_ = 1;
    int manyStep_ = 1;
    YValueVolume gain_{&level_, 0.01, 10};
    YValueNumber<double> low_{&bottom_, 0, 1};
    YValueNumber<double> high_{&top_, 0, 1};
    YValueList steps_{&step_, Steps};
    YValueList manySteps_{&manyStep_, ManySteps};
    YCheckBoxGroup group_;
    YPeakMeter meters_;
    // Declared after the values, the group and the meters, so it is destroyed before them: its
    // controls go while what they point to still exists.
    std::unique_ptr<PlainWindow> window_ = std::make_unique<PlainWindow>();
    YLayout* layout_ = nullptr;
};

class RandomHandsTest : public testing::TestWithParam<unsigned> {};

} // namespace

TEST_P(RandomHandsTest, LeaveNothingPressed)
{
    RandomHands hands(GetParam());
    // Ends early when deleting has left five controls or fewer.
    for (int i = 0; i < 3000 && hands.CountControls() > 5; ++i)
        hands.DoSomething();
    hands.Rest();
    EXPECT_EQ(hands.FindHeld(), "");
}
// The end is excluded: these are the seeds 1 to 6.
INSTANTIATE_TEST_SUITE_P(Seeds, RandomHandsTest, testing::Range(1U, 7U));
