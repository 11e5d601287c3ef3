// Controls whose handlers change the tree while input goes through it.

#include "gui/band_layouts.h"
#include "gui/panel.h"
#include "gui/switch_layout.h"
#include "tests/support/dice.h"
#include "tests/support/plain_window.h"

#include <thread>

namespace {

class WildTree;

// Every handler may do anything before it goes on with what controls do by themselves.
class WildControl final : public YControl {
public:
    WildControl(YControl* parent, WildTree& tree);

    bool OnEvent(const YSystemEvent& event) override;
    bool PreviewEvent(YControl* addressee, const YSystemEvent& event) override;
    bool OnWindowMouseDown(const YSystemEvent& event) override;
    void OnMouseEnter() override;
    void OnMouseLeave() override;
    void OnCaptureLost() override;
    void OnCollapseChanged() override;
    void OnTimer() override;

private:
    // The events differ only in the type of their parameters, so one template serves clicks,
    // changes and shortcuts.
    template<class Params>
    void Hear(const Params&);
    // Whether this control is still there.
    bool Survives();

    WildTree& tree_;
};

// Owns the window with its controls and the dice that decide what happens to them. DoSomething
// sends input, the window passes it to the handlers of WildControl, and these come back through
// Meddle, so ChangeSomething may delete the very control whose handler is running.
class WildTree {
public:
    explicit WildTree(unsigned seed) : dice(seed)
    {
        window_.SetSize({400, 300});
        window_.adaptsSize = false;
        window_.hasAutomaticSize = false;
        window_.GetDescriptor()->closesOnEscape = false;
        window_.GetDescriptor()->movesByCaptionOnly = !dice.OneIn(3);
        Grow();
        window_.ShowModeless(nullptr);
        PlainWindow::Turn();
    }

    void DoSomething()
    {
        // Refills a thinned out tree first, so that the input finds controls to go to.
        Grow();
        using platform::InputEvent;
        // Kinds and keys that stand here twice come up twice as often.
        static constexpr InputEvent::Kind Kinds[] = {
            InputEvent::LeftDown,  InputEvent::LeftDown, InputEvent::LeftUp,          InputEvent::LeftUp,
            InputEvent::RightDown, InputEvent::RightUp,  InputEvent::LeftDoubleClick, InputEvent::MouseMove,
            InputEvent::MouseMove, InputEvent::KeyDown,  InputEvent::KeyUp,           InputEvent::MouseWheel};
        static constexpr int Keys[] = {platform::KeyTab,    platform::KeyTab,   platform::KeyLeft,
                                       platform::KeyReturn, platform::KeyDown,  'A',
                                       platform::KeyF1,     platform::KeyEscape};
        // The upper bound can be rolled too. Of the 13 results, 0 to 11 pick a kind, and 12 hands
        // the change to a turn of the message loop, where it doesn't start from within a handler.
        const size_t kind = static_cast<size_t>(dice(0, std::size(Kinds)));
        if (kind == std::size(Kinds))
            return PlainWindow::Turn([this] { ChangeSomething(); });
        // Negative coordinates fall outside the client area. Key and wheel are filled in whatever
        // the kind is.
        window_.Do({.kind = Kinds[kind],
                    .point = {dice(-10, 400), dice(-10, 300)},
                    .modifiers = dice.OneIn(3) ? platform::ShiftKey : platform::Modifier{},
                    .key = Keys[dice(0, std::size(Keys) - 1)],
                    .wheel = 120});
    }

    // Handlers get here through Survives. depth_ counts the changes that are under way inside each
    // other: it grows from 0 to 4, and at 4 nothing more is changed, which bounds the recursion.
    void Meddle()
    {
        // Changes call handlers, which change something.
        if (isCalm_ || depth_ > 3 || !dice.OneIn(6))
            return;
        ++depth_;
        ChangeSomething();
        --depth_;
    }

    // Without buttons held and with nobody meddling.
    void Rest()
    {
        // Set before the buttons go up, because the releases call handlers too, and a change made
        // there could capture the mouse again. Nothing sets it back, so the tree stays calm from
        // here on.
        isCalm_ = true;
        for (const auto kind :
             {platform::InputEvent::LeftUp, platform::InputEvent::RightUp, platform::InputEvent::MiddleUp})
            window_.Do({.kind = kind, .point = {200, 150}});
    }

    // What is wrong with hover, capture and focus.
    std::string FindFaults() const
    {
        // Gathers the faults of all controls instead of stopping at the first. An empty text means
        // that there are none. Call Rest before, or a button that is still held counts as a fault.
        std::string faults;
        for (const YControl* control : GetAll()) {
            const std::string name = control->GetIDPath().ToStdString();
            const YControl* const parent = control->GetParent();
            const bool isHidden = IsHidden(*control);
            if (control->HasFocus() && (isHidden || !control->IsEffectivelyEnabled()))
                faults += name + " has the focus; ";
            // The parent is never null here, as GetAll lists only what is below the window. Hover
            // has to hold for the whole chain: a control can't have the mouse inside while its
            // parent hasn't.
            if (control->IsMouseInside() && (isHidden || !parent->IsMouseInside()))
                faults += name + " has the mouse inside; ";
            if (control->HasCapture() || control->GetPressedButtons())
                faults += name + " is pressed; ";
        }
        return faults;
    }
    bool IsLocked()
    {
        int failure = 0;
        YERWLock& lock = window_.GetDescriptor()->lock;
        // Another thread does the trying, so that a hold left behind by this one counts as
        // somebody else's. The join comes before the result is read, so a plain int is enough.
        std::thread([&] {
            failure = lock.Acquire(YSynchronizationObject::Exclusive, 0);
            if (!failure)
                lock.Release(YSynchronizationObject::Exclusive);
        }).join();
        return failure != 0;
    }

    // Public because WildControl rolls it as well. It stands before window_, so it is there when
    // the first controls are made and outlives the window.
    Dice dice;

private:
    // A snapshot with parents ahead of their children and without the window itself. Its pointers
    // may dangle after the next change, so callers take a new one each time.
    std::vector<YControl*> GetAll() const
    {
        std::vector<YControl*> all;
        Collect(window_, all);
        return all;
    }
    static void Collect(const YControl& parent, std::vector<YControl*>& all)
    {
        for (YControl* child : parent.GetChildren()) {
            all.push_back(child);
            Collect(*child, all);
        }
    }
    static bool IsHidden(const YControl& control)
    {
        return !control.IsVisible() || (control.GetParent() && IsHidden(*control.GetParent()));
    }
    // Keeps new controls at most two levels below the window. With window > a > b, choosing b
    // gives a, so the new control becomes a sibling of b.
    YControl& ChooseParent()
    {
        const std::vector<YControl*> all = GetAll();
        YControl& chosen = all.empty() ? window_ : *all[static_cast<size_t>(dice(0, int(all.size()) - 1))];
        const bool isDeep = chosen.GetParent() && chosen.GetParent()->GetParent();
        return isDeep ? *chosen.GetParent() : dice.OneIn(8) ? window_ : chosen;
    }

    void Grow()
    {
        // Nothing is added until fewer than 30 are left, and then the tree grows to 50, so
        // deletions can thin it out for a while.
        if (GetAll().size() >= 30)
            return;
        // Counted anew in each round, since handlers may remove controls while others are being
        // added.
        while (GetAll().size() < 50)
            AddOne();
        window_.Relayout();
    }
    void AddOne()
    {
        YControl& parent = ChooseParent();
        // The parent owns the new control. It goes away through the tree, by deletion or together
        // with its parent.
        auto& control = *new WildControl(&parent, *this);
        if (dice.OneIn(3)) {
            control.SetPosition({dice(0, 100), dice(0, 100)});
            control.SetSize({dice(10, 90), dice(10, 60)});
        } else {
            PutIntoLayout(control);
        }
        // Taken after the new control has joined, so the choice may fall on that control itself.
        const std::vector<YControl*> all = GetAll();
        YControl& other = *all[static_cast<size_t>(dice(0, int(all.size()) - 1))];
        if (dice.OneIn(10))
            control.linkedControl = &other;
        // A ring is made of two controls that point at each other. One that has a ring already is
        // left out, since its old partner would go on pointing at it.
        if (dice.OneIn(10) && !other.collapseRing && &other != &control) {
            control.collapseRing = &other;
            other.collapseRing = &control;
        }
        if (dice.OneIn(10))
            control.AddWindowEventFilter();
    }
    void PutIntoLayout(YControl& control)
    {
        YControl& parent = *control.GetParent();
        // A parent without layouts must get one here, or there would be no last layout to add the
        // control to.
        if (!parent.GetLastLayout() || dice.OneIn(6)) {
            if (dice.OneIn(4))
                parent.AddLayout<YLayoutSwitch>();
            else
                parent.AddLayout<YLayoutSide>(static_cast<YLayoutSide::Side>(dice(0, 3)));
        }
        parent.GetLastLayout()->AddControl(control);
    }

    void ChangeSomething()
    {
        const std::vector<YControl*> all = GetAll();
        if (all.empty())
            return AddOne();
        YControl& control = *all[static_cast<size_t>(dice(0, int(all.size()) - 1))];
        // Cases that share a body make it more likely: out of 25 results, three switch visibility
        // and two delete. Closing the window hides behind a second roll, 1 in 25 times 1 in 5, so
        // about once in 125 changes.
        switch (dice(0, 24)) {
        case 0:
        case 1:
            // The control is gone after this, and its children with it, so nothing may follow but
            // the return.
            delete &control;
            return;
        case 2:
            control.DeleteChildren(dice(0, 1));
            return;
        case 3:
            if (dice.OneIn(10))
                window_.DeleteChildren();
            return;
        case 4:
        case 5:
            return AddOne();
        case 6:
            PutIntoLayout(control);
            return control.GetParent()->Relayout();
        case 7:
            return control.SetPosition({dice(0, 100), dice(0, 100)});
        case 8:
            return control.SetSize({dice(1, 90), dice(1, 60)});
        case 9:
        case 10:
        case 11:
            return control.SetVisible(!control.IsVisible());
        case 12:
        case 13:
            return control.SetEnabled(!control.IsEnabled());
        case 14:
        case 15:
            return control.SetCollapsed(!control.IsCollapsed());
        case 16:
            return control.SetFocus();
        case 17:
            return control.CaptureMouse();
        case 18:
            return control.ReleaseMouse();
        case 19:
            return control.SetTimer(1);
        case 20:
            return control.PostChanged();
        case 21:
            return control.SendChanged();
        case 22:
            return control.GetParent()->SetClientControl(&control);
        case 23:
            if (auto* const pages = dynamic_cast<YLayoutSwitch*>(control.GetLastLayout()))
                pages->ShowControl(pages->GetControls().IsEmpty() ? nullptr : pages->GetControls()[0]);
            return;
        default:
            if (dice.OneIn(5)) {
                window_.CloseWindow();
                window_.ShowModeless(nullptr);
            }
            return;
        }
    }

    PlainWindow window_;
    int depth_ = 0;
    bool isCalm_ = false;
};

WildControl::WildControl(YControl* parent, WildTree& tree) : YControl(parent), tree_(tree)
{
    isInteractive = true;
    isCollapsable = true;
    isPassThrough = tree.dice.OneIn(8);
    ApplyDefaultSize();
    OnLeftClick.AddHandler(*this, &WildControl::Hear<YOnClickParams>);
    OnRightClick.AddHandler(*this, &WildControl::Hear<YOnClickParams>);
    OnChange.AddHandler(*this, &WildControl::Hear<YOnNotifyParams>);
    // The same key is among those that DoSomething presses, so the shortcut does get called.
    shortcuts.Add({.key = 'A'}).AddHandler(*this, &WildControl::Hear<YOnKeyboardShortcutParams>);
}

bool WildControl::Survives()
{
    // The watch turns null when the control is deleted during Meddle. It lives on the stack, so it
    // can be asked even then. After false, the caller must not touch a member, not even tree_.
    const YControlWatch self = this;
    tree_.Meddle();
    return self != nullptr;
}

template<class Params>
void WildControl::Hear(const Params&)
{
    Survives();
}

bool WildControl::OnEvent(const YSystemEvent& event)
{
    // The order matters: the dice are reached through tree_, which may be read only once the
    // control has survived. A deleted control answers true without calling the base class, and so
    // does about every second press.
    return !Survives() || (event.IsPress() && tree_.dice.OneIn(2)) || YControl::OnEvent(event);
}

bool WildControl::PreviewEvent(YControl* addressee, const YSystemEvent& event)
{
    // The addressee may be deleted by the same change while this control stays. The watch then
    // passes on null instead of a dangling pointer.
    const YControlWatch target = addressee;
    return !Survives() || YControl::PreviewEvent(target, event);
}

bool WildControl::OnWindowMouseDown(const YSystemEvent& event)
{
    return !Survives() || YControl::OnWindowMouseDown(event);
}

void WildControl::OnMouseEnter()
{
    if (Survives())
        YControl::OnMouseEnter();
}

void WildControl::OnMouseLeave()
{
    if (Survives())
        YControl::OnMouseLeave();
}

void WildControl::OnCaptureLost()
{
    if (Survives())
        YControl::OnCaptureLost();
}

void WildControl::OnCollapseChanged()
{
    Survives();
}

void WildControl::OnTimer()
{
    // Stopped first, because the control may not exist after Survives. Each SetTimer thus leads to
    // a single tick.
    StopTimer();
    if (Survives())
        YControl::OnTimer();
}

TEST(ChangingTree, StaysSoundUnderRandomHandlers)
{
    // Each seed gets a tree of its own and 100 steps. The assertions end the test at the first bad
    // seed and print it, so that it can be tried alone.
    for (unsigned seed = 0; seed < 200; ++seed) {
        WildTree tree(seed);
        for (int step = 0; step < 100; ++step)
            tree.DoSomething();
        tree.Rest();
        ASSERT_EQ(tree.FindFaults(), "") << "seed " << seed;
        ASSERT_FALSE(tree.IsLocked()) << "seed " << seed;
    }
}

} // namespace
