// Which control gets the keys.

#include "gui/control.h"
#include "gui/window_descriptor.h"

YControl* YControl::GetFocusedControl() const
{
    const YWindowDescriptor* const descriptor = GetDescriptor();
    return descriptor ? descriptor->focusedControl.Get() : nullptr;
}

void YControl::SetFocus()
{
    const YControlWatch self = this;
    if (!parent_)
        ActivateWindow();
    if (self && GetDescriptor() && !HasFocus() && CanFocus())
        MoveFocusTo(this);
}

// Under a press nothing moves.
void YControl::SetFocusByKey()
{
    const YControlWatch self = this;
    SetFocus();
    if (self && HasFocus())
        GetDescriptor()->isFocusedByKey = true;
    YControlWatch parent = self ? parent_ : nullptr;
    while (self && parent) {
        parent->BringIntoView(*this);
        parent = parent ? parent->parent_ : nullptr;
    }
}

void YControl::MoveFocusTo(YControl* control)
{
    const YControlWatch next = control;
    const YControlWatch previous = GetFocusedControl();
    const YControlWatch window = window_;
    GetDescriptor()->focusedControl = control;
    if (control)
        control->focusChild_ = nullptr;
    for (YControl* child = control; child && child->parent_; child = child->parent_)
        child->parent_->focusChild_ = child;

    if (previous)
        previous->RouteNotice({.kind = YSystemEvent::FocusLost});
    // The handler may have moved it on.
    if (next && window && next->HasFocus())
        next->RouteNotice({.kind = YSystemEvent::FocusGained});
}

// After a change that took the focused control out of sight or out of use.
void YControl::MoveFocusOut()
{
    YControl* const focused = GetFocusedControl();
    if (focused && focused->IsInside(*this) && !focused->CanFocus())
        MoveFocusTo(focused->GetNextFocusable());
}

// In a host's window. Who turned a knob and then clicks elsewhere means the host with the keys, not the knob.
void YControl::LoosenFocus(YPoint press)
{
    YWindowDescriptor* const descriptor = GetDescriptor();
    YControl* const focused = GetFocusedControl();
    if (!focused || !descriptor->IsEmbedded() || descriptor->HasCapture())
        return;
    descriptor->isFocusedByKey = false;
    if (ContentAt(press).IsInside(*focused))
        focused->Invalidate();
    else
        MoveFocusTo(nullptr);
}

// In a host's window. Who clicks and goes on listening moves the playhead with these keys, and would change the mix.
// Without a control that has the focus only the help is ours.
bool YControl::IsKeyOfHost(const YSystemEvent& event)
{
    const YWindowDescriptor* const descriptor = GetDescriptor();
    if (parent_ || !descriptor || !descriptor->IsEmbedded())
        return false;
    const YControl* const focused = descriptor->focusedControl;
    if (!focused)
        return event.key != platform::KeyF1;
    const bool isArrow = event.key >= platform::KeyLeft && event.key <= platform::KeyDown;
    const bool movesPlayhead =
        (event.key >= platform::KeyPageUp && event.key <= platform::KeyDown) || event.key == platform::KeyReturn;
    const bool turnsKnob =
        isArrow && focused->keysAfterClick == PlayheadKeys::Arrows && ContentAt(event.point).IsInside(*focused);
    return movesPlayhead && !turnsKnob && !focused->HasWholeKeyboard();
}

void YControl::FocusNext()
{
    const YControl* const focused = GetFocusedControl();
    if (YControl* const next = GetNextFocusable())
        next->SetFocusByKey();
    else if (focused && !focused->CanFocus())
        MoveFocusTo(nullptr);
}

void YControl::FocusPrevious()
{
    if (YControl* const previous = GetPreviousFocusable())
        previous->SetFocusByKey();
}

bool YControl::HasFocus() const
{
    return GetFocusedControl() == this;
}

bool YControl::HasWholeKeyboard() const
{
    if (!HasFocus())
        return false;
    const YWindowDescriptor& window = *GetDescriptor();
    return !window.IsEmbedded() ||
           (window.IsActive() && (window.isFocusedByKey || keysAfterClick == PlayheadKeys::All));
}

bool YControl::IsOnFocusPath() const
{
    const YControl* const focused = GetFocusedControl();
    return focused && focused->IsInside(*this);
}

bool YControl::CanFocus() const
{
    if (!isTabStop || !acceptsInput || !IsEffectivelyEnabled())
        return false;
    const YWindowDescriptor* const descriptor = GetDescriptor();
    if (!descriptor || !descriptor->IsVisible())
        return true; // while the window is built, everything counts
    if (!IsVisibleInWindow())
        return false;
    // Of a collapsed panel only the caption can be reached.
    for (const YControl* parent = parent_; parent; parent = parent->parent_) {
        if (parent->isCollapsed_ && visibleRect_.IsEmpty())
            return false;
    }
    return true;
}

void YControl::AppendTree(std::vector<YControl*>& controls)
{
    controls.push_back(this);
    for (YControl* child : children_)
        child->AppendTree(controls);
}

// The order of the tabs is that of the tree: a control, then what is inside it, then its neighbours.
YControl* YControl::FindFocusable(int direction) const
{
    std::vector<YControl*> controls;
    window_->AppendTree(controls);
    const int count = static_cast<int>(controls.size());
    const int own = static_cast<int>(std::find(controls.begin(), controls.end(), this) - controls.begin());
    for (int step = 1; step < count; ++step) {
        YControl* const control = controls[static_cast<size_t>((own + step * direction + count * step) % count)];
        if (control->CanFocus())
            return control;
    }
    return nullptr;
}

YControl* YControl::GetNextFocusable() const
{
    return FindFocusable(1);
}

YControl* YControl::GetPreviousFocusable() const
{
    return FindFocusable(-1);
}
