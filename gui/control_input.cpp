// How mouse and keyboard reach a control.

#include "core/editor_link.h"
#include "gui/control.h"
#include "gui/control_style.h"
#include "gui/forced_cursor.h"
#include "gui/window_descriptor.h"
#include "platform/event_loop.h"
#include "platform/screen.h"

namespace {

// How a key walks through the controls: 1 to the next, -1 to the one before, 0 for other keys. With Ctrl or Alt they
// are commands of the host or the desktop.
int GetFocusStep(const YSystemEvent& event)
{
    if (event.Has(platform::ControlKey | platform::AltKey))
        return 0;
    switch (event.key) {
    case platform::KeyTab:
        // Shift reverses Tab but makes no difference to the arrows.
        return event.Has(platform::ShiftKey) ? -1 : 1;
    case platform::KeyLeft:
    case platform::KeyUp:
        return -1;
    case platform::KeyRight:
    case platform::KeyDown:
        return 1;
    default:
        return 0;
    }
}

} // namespace

// The three stages of an event at one control: down to the one that it is for, there, and up until somebody used it.
bool YControl::RouteEvent(const YSystemEvent& event)
{
    // False leaves the key unused, so neither shortcuts nor controls here see it.
    if (event.IsKey() && IsKeyOfHost(event))
        return false;
    const YControlWatch self = this;
    // Before routing, so that the control under the press can still take the focus in HandlePress.
    // FocusLost handlers may delete this control, which then counts as a used event.
    if (event.IsPress())
        LoosenFocus(event.point);
    return !self || Route(event) != Use::None;
}

// Calls itself down the tree by way of RoutePointer or RouteKey. What comes back as None is
// offered to the shortcuts of each control on the way up, and at the window to the filters as
// well. A control that was deleted on the way reports ByControl, so that nobody goes on with the
// event.
YControl::Use YControl::Route(const YSystemEvent& event)
{
    const YControlWatch self = this;
    Use use = event.IsPointer() ? RoutePointer(event) : event.IsKey() ? RouteKey(event) : RouteNotice(event);
    if (!self)
        return Use::ByControl;
    if (use == Use::None && shortcuts.Handle(*this, event, YKeyboardShortcut::Routed))
        use = Use::ByShortcut;
    if (!parent_) {
        if (use == Use::None && OfferToFilters(event))
            use = Use::ByShortcut;
        if (!self)
            return Use::ByControl;
        // Use tells a shortcut from a control for this case: F1 opens the help even if a routed
        // shortcut took it, but not if a control did.
        if (event.kind == YSystemEvent::KeyDown && event.key == platform::KeyF1 && use != Use::ByControl) {
            ContentAt(event.point).ShowHelp();
            return Use::ByControl;
        }
    }
    // Behind a press on a child, its parents don't react to one of their own.
    const YWindowDescriptor* const descriptor = GetDescriptor();
    if (event.IsPress() && !isPassThrough && descriptor && descriptor->movesByCaptionOnly)
        return Use::ByControl;
    return use;
}

// Follows focusChild_ from the window to the focused control. Each control on the path may take
// the key in its preview, but HandleInput is called just at the end of the path; the parents get
// another chance through their routed shortcuts.
YControl::Use YControl::RouteKey(const YSystemEvent& event)
{
    const YControlWatch self = this;
    const YSystemEvent own = ToOwn(event);
    if (GetStyle().PreviewEvent(*this, own) || !self || PreviewEvent(focusChild_, own) || !self)
        return Use::ByControl;
    // MoveFocusTo(nullptr) leaves focusChild_ as it was, so the path counts only while the
    // descriptor names a focused control.
    if (GetFocusedControl() && focusChild_)
        return focusChild_->Route(event);
    return HandleInput(event) ? Use::ByControl : Use::None;
}

YControl::Use YControl::RouteNotice(const YSystemEvent& event)
{
    const YControlWatch self = this;
    if (GetStyle().PreviewEvent(*this, event) || !self)
        return Use::ByControl;
    // Who has the keyboard hears, too, that the whole window loses it.
    YControl* const focused = GetFocusedControl();
    // Goes straight to the focused control, without the controls between. When the window itself
    // has the focus, it hears of it below and must not hear twice.
    if (event.kind == YSystemEvent::WindowFocus && !parent_ && focused && focused != this)
        focused->RouteNotice(event);
    if (!self)
        return Use::ByControl;
    return HandleInput(event) ? Use::ByControl : Use::None;
}

// Hover first, then the previews, then whoever holds the mouse, then the child under the pointer,
// and this control last. Any of these steps can run handlers that delete the control, hence the
// many tests of self.
YControl::Use YControl::RoutePointer(const YSystemEvent& event)
{
    const YControlWatch self = this;
    const YControlWatch target = ChildAt(event.point);
    // Relies on the order of the kinds: those up to MouseWheel move the hover.
    if (event.kind <= YSystemEvent::MouseWheel)
        UpdateHover(event.point, target);
    if (!self)
        return Use::ByControl;
    const YSystemEvent own = ToOwn(event);
    if (GetStyle().PreviewEvent(*this, own) || !self)
        return Use::ByControl;
    if (PreviewEvent(target, own))
        return self ? Use::None : Use::ByControl;
    if (!self)
        return Use::ByControl;
    // While the mouse is captured the place of the pointer doesn't matter: the event follows the
    // capture path.
    if (captureChild_)
        return captureChild_->Route(event);

    // A disabled child gets nothing, and its parent handles the event in its stead. The control at
    // the end of the capture path keeps the event even with the pointer over one of its children.
    const bool isForChild = target && target->acceptsInput && target->IsEffectivelyEnabled() && !HasCapture();
    if (isForChild) {
        const Use use = target->Route(event);
        if (use != Use::None || !self)
            return use;
    }
    // Who didn't see the button go down doesn't hear of its release.
    Use use = Use::None;
    if (!event.IsRelease() || (pressedButtons_ & event.GetButton()))
        use = HandleInput(event) ? Use::ByControl : Use::None;
    else if ((HasCapture() || !parent_) && !pressedButtons_)
        ReleaseMouse(); // the child that was pressed is gone
    // The innermost control that got the event sets the pointer; its parents must not replace it.
    if (self && !isForChild)
        UpdateCursorAt(ToOwn(event).point);
    return use;
}

// Events travel in window coordinates and are moved just for the handler. For a control at 30, 50
// the point 100, 60 becomes 70, 10. Keys are moved as well, because they carry the point of the
// pointer; notices stay as they are.
YSystemEvent YControl::ToOwn(const YSystemEvent& event) const
{
    return event.IsPointer() || event.IsKey() ? event.Moved(-positionInWindow_.x, -positionInWindow_.y) : event;
}

bool YControl::OfferToFilters(const YSystemEvent& event)
{
    const YWindowDescriptor* const descriptor = GetDescriptor();
    if (!descriptor)
        return false;
    // Handlers may add and remove filters.
    const YArray<YControlWatch> filters = descriptor->eventFilters;
    // The copy holds watches, so a filter that an earlier one deleted is null here and is skipped.
    for (const YControlWatch& filter : filters) {
        if (filter && filter->OnWindowMouseDown(filter->ToOwn(event)))
            return true;
    }
    return false;
}

// The control's own handler between what every control does by itself.
bool YControl::HandleInput(const YSystemEvent& event)
{
    const YControlWatch self = this;
    // A press that was cut short counts as used, so no parent starts one of its own.
    if (!HandlePress(event))
        return true;
    const bool isUsed = OnEvent(ToOwn(event));
    if (!self)
        return true;
    // After OnEvent, so that the handler still finds the button in pressedButtons_ and the capture
    // in place.
    HandleRelease(event);
    // Else a parent would take the mouse, and the release with it.
    const bool isAwaited = (event.kind == YSystemEvent::RightDown && self && OnRightClick.HasHandlers()) ||
                           (event.kind == YSystemEvent::MiddleDown && self && OnMiddleClick.HasHandlers());
    return isUsed || isAwaited || !self;
}

// False when a handler has deleted, hidden or disabled the control meanwhile, or taken the mouse from it.
bool YControl::HandlePress(const YSystemEvent& event)
{
    const YControlWatch self = this;
    if (event.IsPress()) {
        // Moving the focus runs handlers, so the control is tested again before the press goes on.
        SetFocus();
        if (!self || !IsVisibleInWindow() || !IsEffectivelyEnabled())
            return false;
        if (event.kind == YSystemEvent::LeftDown && looksLikeLink)
            PostClick(OnLeftPress, event);
    }
    if (event.IsPress() || event.IsDoubleClick()) {
        // A left press takes the mouse only with capturesOnPress; other buttons and double clicks
        // take it in any case.
        if (capturesOnPress || event.kind != YSystemEvent::LeftDown) {
            CaptureMouse();
            // The window has no parent, so HasCapture is false for it even when it holds the
            // mouse.
            if (!self || (parent_ && !HasCapture()))
                return false;
        }
        // RoutePointer lets a release through only if its button is noted here. A press that ended
        // above leaves no bit, and so no click follows.
        pressedButtons_ |= event.GetButton();
        InvalidateForInput();
    }
    switch (event.kind) {
    case YSystemEvent::MouseEnter:
        InvalidateForInput();
        break;
    case YSystemEvent::FocusGained:
    case YSystemEvent::FocusLost:
        if (!isPassive)
            Invalidate();
        break;
    case YSystemEvent::WindowFocus:
        if (HasFocus())
            Invalidate();
        if (event.gained)
            UpdateMouseCursor();
        break;
    default:
        break;
    }
    return true;
}

void YControl::HandleRelease(const YSystemEvent& event)
{
    const YControlWatch self = this;
    if (event.IsRelease()) {
        pressedButtons_ &= ~event.GetButton();
        // The mouse is held until the last button is up: with left and right down, releasing left
        // keeps the capture.
        if (!pressedButtons_)
            ReleaseMouse();
        if (!self)
            return;
        InvalidateForInput();
    }
    switch (event.kind) {
    case YSystemEvent::LeftUp:
        return PostClick(OnLeftClick, event);
    case YSystemEvent::RightUp:
        return PostClick(OnRightClick, event);
    case YSystemEvent::MiddleUp:
        return PostClick(OnMiddleClick, event);
    case YSystemEvent::LeftDoubleClick:
        return PostClick(OnLeftDoubleClick, event);
    case YSystemEvent::RightDoubleClick:
        return PostClick(OnRightDoubleClick, event);
    case YSystemEvent::MiddleDoubleClick:
        return PostClick(OnMiddleDoubleClick, event);
    case YSystemEvent::MouseLeave:
        // Forgets the buttons, so a release that comes later is no click.
        pressedButtons_ = 0;
        return InvalidateForInput();
    default:
        return;
    }
}

// A release outside the content makes no click: who drags off a button before letting go has
// changed his mind. The test uses own coordinates, while the handlers get the point in those of
// the window.
void YControl::PostClick(YEvent<YOnClickParams>& click, const YSystemEvent& event)
{
    const YPoint own = ToOwn(event).point;
    if (contentRect_.Contains(own.x, own.y))
        click.Post(YEventProcessor::Global(), {this, event.point});
}

void YControl::InvalidateForInput()
{
    if (isInteractive && !isPassive)
        Invalidate();
}

bool YControl::ForwardEventTo(YControl& other, const YSystemEvent& event)
{
    if (!event.IsPointer())
        return other.RouteEvent(event);
    // Each window counts from its own corner. With this one at 100 and the other at 300 across the
    // screen, a point at 250 here is 50 there.
    const YPoint here = GetWindow().GetScreenPosition();
    const YPoint there = other.GetWindow().GetScreenPosition();
    return other.RouteEvent(event.Moved(here.x - there.x, here.y - there.y));
}

// RouteKey asks this from the window downwards, so a preview shortcut of an outer control comes
// before those inside it. In the window itself, moving and resizing come first.
bool YControl::PreviewEvent(YControl*, const YSystemEvent& event)
{
    if (!parent_ && descriptor_) {
        if (event.kind == YSystemEvent::LeftUp && descriptor_->StopMovingOrResizing(event.point))
            return true;
        if (event.kind == YSystemEvent::MouseMove && descriptor_->ContinueMovingOrResizing(event.point))
            return true;
    }
    if (event.kind != YSystemEvent::KeyDown && event.kind != YSystemEvent::KeyUp)
        return false;
    UpdateMouseCursor(); // modifiers may choose another one
    return shortcuts.Handle(*this, event, YKeyboardShortcut::Preview);
}

bool YControl::OnEvent(const YSystemEvent& event)
{
    YWindowDescriptor* const descriptor = GetDescriptor();
    const bool isEscape = event.key == platform::KeyEscape && descriptor && descriptor->closesOnEscape;
    const int step = GetFocusStep(event);
    if (event.kind == YSystemEvent::KeyDown) {
        if (step != 0) {
            // The key is used even if there is nowhere to go.
            step < 0 ? FocusPrevious() : FocusNext();
            return true;
        }
        if (!isEscape)
            return false;
        const YControlWatch window = window_;
        // CanClose may take the window with it, so the watch is asked again before closing. Escape
        // counts as used even when the window refuses.
        if (window->CanClose() && window)
            window->Close();
        return true;
    }
    // A press that was used here has its release used, too; otherwise a parent or the host would
    // get half a key.
    return event.kind == YSystemEvent::KeyUp && (isEscape || step != 0);
}

bool YControl::OnWindowMouseDown(const YSystemEvent& event)
{
    // Only a window with a descriptor can be dragged. For other controls false lets the next
    // filter have its turn.
    if (event.kind != YSystemEvent::LeftDown || parent_ || !descriptor_)
        return false;
    if (!descriptor_->StartDragging(event.point)) {
        // The press may have captured the mouse before it came here as unused; without a drag
        // nothing needs it.
        ReleaseMouse();
        return false;
    }
    pressedButtons_ = 0; // from here on the descriptor follows the mouse
    return true;
}

void YControl::AddWindowEventFilter()
{
    YWindowDescriptor* const descriptor = GetDescriptor();
    if (!descriptor)
        return;
    // Those that are gone would pile up.
    while (descriptor->eventFilters.Remove(nullptr))
        continue;
    descriptor->eventFilters.Add(this);
}

void YControl::MakeDefaultButton()
{
    isDefaultButton = true;
    SetFont(YStdFont::Bold);
    // Does nothing without a descriptor, so the button has to be in its window by now.
    AddWindowEventFilter();
}

// Hands the files from parent to parent; at the window the answer is false.
bool YControl::RequestFromChild(const YStringList& droppedFiles)
{
    return parent_ && parent_->RequestFromChild(droppedFiles);
}

bool YControl::DeliverDroppedFiles(YPoint point, const YStringList& paths)
{
    for (YControl* control = &ContentAt(point); control; control = control->parent_) {
        // The innermost control that accepts files decides. If it refuses, those around it aren't
        // asked.
        if (control->acceptsFiles)
            return control->RequestFromChild(paths);
    }
    return false;
}

// Tests the visible part, so what the parent cuts off can't be hit.
bool YControl::HitTestContent(YPoint point) const
{
    return visibleRect_.Contains(point.x - positionInWindow_.x, point.y - positionInWindow_.y);
}

YControl* YControl::ChildAt(YPoint point) const
{
    // Backwards, so of two children that overlap the later one gets the pointer. A child that
    // doesn't accept input is passed over with what is inside it, but a disabled one is found.
    for (int i = children_.Count() - 1; i >= 0; --i) {
        YControl* const child = children_[i];
        if (child->isVisible_ && child->acceptsInput && child->HitTestContent(point))
            return child;
    }
    return nullptr;
}

// Goes down as far as a child is hit and answers with this control if none is, so there is always
// a result.
YControl& YControl::ContentAt(YPoint point)
{
    YControl* control = this;
    while (YControl* const child = control->ChildAt(point))
        control = child;
    return *control;
}

// --- The pointer

YPoint YControl::GetMouseWindowPosition() const
{
    const YPoint pointer = platform::GetPointer();
    const YPoint window = window_->GetScreenPosition();
    return {pointer.x - window.x, pointer.y - window.y};
}

YPoint YControl::GetMousePosition() const
{
    const YPoint point = GetMouseWindowPosition();
    return {point.x - positionInWindow_.x, point.y - positionInWindow_.y};
}

bool YControl::MoveMouseTo(YPoint point)
{
    YWindowDescriptor* const descriptor = GetDescriptor();
    return descriptor && !EditorLink.tabletMode &&
           descriptor->MovePointer({point.x + positionInWindow_.x, point.y + positionInWindow_.y});
}

uint8_t YControl::GetModifierKeys()
{
    return platform::GetModifiers();
}

YStdCursor YControl::GetCursorAt(YPoint point, const YCursor*& custom) const
{
    if (!parent_) {
        const int border = descriptor_ ? descriptor_->HitTestBorder(point) : 0;
        // Bits 1 and 2 of the border are the sides, 4 and 8 top and bottom. A value of 5 has one
        // of each and is a corner, 8 alone gives the vertical arrows.
        const bool isHorizontal = (border & 3) != 0;
        const bool isVertical = (border & 12) != 0;
        if (isHorizontal && isVertical)
            return YStdCursor::Size;
        if (isVertical)
            return YStdCursor::ArrowUpDown;
        return isHorizontal ? YStdCursor::ArrowLeftRight : YStdCursor::Arrow;
    }
    if (looksLikeLink)
        return YStdCursor::Link;
    if (!isPassive)
        return YStdCursor::Arrow;
    // A passive control leaves the choice to its parent, with the point moved to the parent's
    // coordinates.
    const YPoint position = GetPositionInParent();
    return parent_->GetCursorAt({point.x + position.x, point.y + position.y}, custom);
}

void YControl::UpdateCursorAt(YPoint point)
{
    YWindowDescriptor* const descriptor = GetDescriptor();
    if (!descriptor)
        return;
    const YCursor* custom = nullptr;
    YStdCursor cursor = YStdCursor::Arrow;
    // A forced pointer beats what the control wants. Where input isn't allowed the plain arrow
    // remains.
    if (const std::optional<YStdCursor> forced = YForcedCursor::GetCurrent())
        cursor = *forced;
    else if (descriptor->IsInputAllowed())
        cursor = GetCursorAt(point, custom);
    descriptor->SetPointer(custom ? *custom : GetStyle().GetCursor(cursor, this, GetVisualState()));
}

void YControl::UpdateMouseCursor()
{
    const YPoint point = GetMouseWindowPosition();
    if (!HitTestContent(point))
        return;
    YControl& control = ContentAt(point);
    control.UpdateCursorAt({point.x - control.positionInWindow_.x, point.y - control.positionInWindow_.y});
}

// --- Capture: a path of children from the window down to the control that holds the mouse

// Who had the mouse before isn't pressed any more. Answers whether this control is still there.
bool YControl::TakeMouseFromOthers()
{
    const YControlWatch self = this;
    YControl* before = window_;
    // The end of the path holds the mouse. Without a capture that is the window itself.
    while (before->captureChild_)
        before = before->captureChild_;
    if (before != this && before->pressedButtons_)
        before->OnCaptureLost();
    return self != nullptr;
}

void YControl::CaptureMouse()
{
    // A press that its control doesn't use goes on to the parents.
    if (!IsVisibleInWindow() || !TakeMouseFromOthers())
        return;
    // Clears the old path from the window down; the exchange empties each link while it hands over
    // the next one.
    for (YControl* control = window_; control;)
        control = std::exchange(control->captureChild_, YControlWatch());
    for (YControl* child = this; child->parent_; child = child->parent_)
        child->parent_->captureChild_ = child;
    if (YWindowDescriptor* const descriptor = GetDescriptor())
        descriptor->Capture();
    // Handlers hear of it only now.
    for (YControlWatch child = this; child && child->parent_;) {
        const YControlWatch parent = child->parent_;
        parent->SetHoverChild(child);
        child = parent;
    }
}

void YControl::ReleaseMouse()
{
    if (!TakeMouseFromOthers())
        return;
    for (YControl* parent = parent_; parent; parent = parent->parent_)
        parent->captureChild_ = nullptr;
    if (YWindowDescriptor* const descriptor = GetDescriptor())
        descriptor->ReleaseCapture();
}

// True only for the end of the path, and not for the window, which has no parent to point at it.
// Callers that mean the window, too, ask for parent_ besides.
bool YControl::HasCapture() const
{
    return parent_ && parent_->captureChild_ == this && !captureChild_;
}

void YControl::OnCaptureLost()
{
    // Released, not taken away: nobody is told, but the pointer may be over another control now.
    if (!parent_ && !captureChild_ && !pressedButtons_) {
        const YPoint point = GetMouseWindowPosition();
        // Down the hover path from the window; a handler may delete a control on it, which ends
        // the walk.
        for (YControlWatch control = this; control;) {
            control->UpdateHover(point, nullptr);
            if (control)
                control = control->hoverChild_;
        }
        return;
    }
    const YControlWatch self = this;
    // The innermost control hears of it first.
    if (captureChild_)
        captureChild_->OnCaptureLost();
    if (!self)
        return;
    // Has to be cleared before the last step, as UpdateHover does nothing while there is a
    // captured child.
    captureChild_ = nullptr;
    isMouseInside_ = false;
    SetHoverChild(nullptr);
    // HandleRelease clears pressedButtons_ when it gets this event.
    if (self)
        NotifyMouse(YSystemEvent::MouseLeave);
    if (self)
        UpdateHover(GetMouseWindowPosition(), nullptr);
}

// --- Hover: a path to the control under the pointer

void YControl::SetHoverChild(YControl* child)
{
    if (hoverChild_ == child)
        return;
    const YControlWatch previous = hoverChild_;
    hoverChild_ = child; // first: handlers may move it on
    if (previous)
        previous->OnMouseLeave();
}

// Stands still during a capture or a drag of the window. Without a target the child under the
// point is looked up. The old child hears that the pointer left before this control hears that it
// came.
void YControl::UpdateHover(YPoint point, YControl* target)
{
    const YWindowDescriptor* const descriptor = GetDescriptor();
    if (captureChild_ || HasCapture() || (!parent_ && descriptor && descriptor->IsDragging()))
        return;
    const YControlWatch self = this;
    SetHoverChild(target ? target : ChildAt(point));
    if (self && !isMouseInside_)
        OnMouseEnter();
}

void YControl::OnMouseEnter()
{
    // Handlers on the way here may have hidden it, or sent the pointer away.
    if (!IsVisibleInWindow() || (parent_ && !parent_->isMouseInside_))
        return;
    const YControlWatch self = this;
    // Set before the handlers run, so that they find the new state and a second call isn't made
    // for the same entry.
    isMouseInside_ = true;
    if (parent_)
        parent_->SetHoverChild(this);
    else if (descriptor_)
        descriptor_->ReportLeaving();
    // SetHoverChild may have run handlers that sent the pointer away again; then there is nothing
    // to report.
    if (self && isMouseInside_)
        NotifyMouse(YSystemEvent::MouseEnter);
}

void YControl::OnMouseLeave()
{
    const YControlWatch self = this;
    isMouseInside_ = false;
    captureChild_ = nullptr;
    // Otherwise the parent would take this control for hovered still, and its next SetHoverChild
    // would return at once.
    if (parent_ && parent_->hoverChild_ == this)
        parent_->hoverChild_ = nullptr;
    // Leaves the children first, so inner controls hear of it before outer ones.
    SetHoverChild(nullptr);
    if (self && !isMouseInside_)
        NotifyMouse(YSystemEvent::MouseLeave);
}

// Goes to this control alone, past Route: no shortcuts, no filters and no parents. The style may
// keep it from the control.
void YControl::NotifyMouse(YSystemEvent::Kind kind)
{
    const YControlWatch self = this;
    const YSystemEvent event = {.kind = kind, .point = GetMouseWindowPosition(), .modifiers = GetModifierKeys()};
    if (!GetStyle().PreviewEvent(*this, ToOwn(event)) && self)
        HandleInput(event);
}

// --- Timer

void YControl::SetTimer(int milliseconds)
{
    hasTimer_ = true;
    // The callback holds a plain pointer to the control, so the timer has to end before the
    // control does.
    platform::EventLoop::Get().SetTimer(this, milliseconds, [this] { OnTimer(); });
}

void YControl::StopTimer()
{
    if (!hasTimer_)
        return;
    hasTimer_ = false;
    // An interval of 0 without a callback ends the timer that belongs to this control.
    platform::EventLoop::Get().SetTimer(this, 0);
}
