// A control as a window, and what of its state is kept.

#include "gui/closing_link.h"
#include "gui/control.h"
#include "gui/control_style.h"
#include "gui/hint_source.h"
#include "gui/window_descriptor.h"
#include "streams/xml_item.h"

// The descriptor is made with a rectangle whose corners both lie on the unscaled position; the
// extent follows with SetSize, once the style has scaled it. Types other than the three replaced
// ones stay as set before.
void YControl::InitWindow(YControl* owner, const YString& title, bool taskbar, YPoint position, YSize size)
{
    YWindowDescriptor* const ownerDescriptor = owner ? owner->GetDescriptor() : nullptr;
    descriptor_ = std::make_unique<YWindowDescriptor>(*this, ownerDescriptor, title, taskbar,
                                                      YRect{position.x, position.y, position.x, position.y});
    if (controlType_ == YControlType::Empty || controlType_ == YControlType::NoBackground ||
        controlType_ == YControlType::Control)
        controlType_ = YControlType::Window;
    if (captionType_ == YCaptionType::None)
        captionType_ = YCaptionType::Large;
    isTabStop = false;
    caption_ = title;
    YControlStyle& style = GetStyle();
    // The bound of 1 by 1 comes after the scaling, so a size that shrinks to nothing still gives a
    // window with an extent.
    size_ = YSize::Max({style.ScaleX(size.width), style.ScaleY(size.height)}, {1, 1});
    descriptor_->SetSize(size_);
    AddWindowEventFilter();
}

// Goes through window_, so a control deep inside a window yields that window's descriptor. The
// result is null until InitWindow has run for the window, and most callers here use it unchecked.
YWindowDescriptor* YControl::GetDescriptor() const
{
    return window_->descriptor_.get();
}

// Both sides may be children: the window around each one counts. Without an owner the descriptor
// gets null.
int YControl::ShowModal(YControl* owner)
{
    return GetDescriptor()->ShowModal(owner ? owner->GetDescriptor() : nullptr);
}

void YControl::ShowModeless(YControl* owner)
{
    GetDescriptor()->ShowModeless(owner ? owner->GetDescriptor() : nullptr);
}

void YControl::EndModal(int result)
{
    GetDescriptor()->EndModal(result);
}

void YControl::Close()
{
    GetDescriptor()->Close();
}

void YControl::CloseWindow()
{
    GetDescriptor()->CloseWindow();
}

void YControl::MeasureWindow()
{
    window_->hasValidSizes_ = false;
    window_->PrepareForDisplay();
}

void YControl::BringToFront()
{
    GetDescriptor()->BringToFront();
}

void YControl::ActivateWindow()
{
    if (YWindowDescriptor* const descriptor = GetDescriptor())
        descriptor->Activate();
}

// Looks at the control's own descriptor_, not at GetDescriptor, so a child agrees at once. The
// question comes last and is put only if the window wants it.
bool YControl::CanClose()
{
    return !descriptor_ || !descriptor_->asksBeforeClosing || AskBeforeClosing(*this);
}

bool YControl::IsInDragArea(YPoint point)
{
    return GetStyle().IsInCaption(*this, point);
}

void YControl::EndPresses()
{
    // Each control knows only which of its children has the capture, so the holder is found by
    // following the chain down from the window.
    const YControl* captured = window_;
    while (captured->captureChild_)
        captured = captured->captureChild_;
    // A chain that ends at the window itself means that no child holds the capture. A holder
    // elsewhere in the window keeps it.
    if (captured != window_ && captured->IsInside(*this))
        GetDescriptor()->ReleaseCapture(); // it hears of the loss, as of any other
}

void YControl::NotifyHiding()
{
    // Releasing the capture and changing the hover child can run code that destroys this control,
    // so the watch is asked before members are touched again.
    const YControlWatch self = this;
    EndPresses();
    if (self && parent_ && parent_->hoverChild_ == this)
        parent_->SetHoverChild(nullptr);
    if (self)
        NotifyHidingTree();
}

void YControl::NotifyHidingTree()
{
    const YControlWatch self = this;
    renderState_.bitmap.reset();
    renderState_.dirty = {};
    RouteNotice({.kind = YSystemEvent::Hiding});
    // The watch is tested before the list is read, as a notice may have ended this control. Count
    // is asked anew each turn, for the list may change too. A hidden child is passed over with all
    // that it contains.
    for (int i = 0; self && i < children_.Count(); ++i) {
        if (children_[i]->isVisible_)
            children_[i]->NotifyHidingTree();
    }
}

// In the file an unnamed control is called by its place: its number is another one in each editor.
YString YControl::GetStateName(int index) const
{
    // The fourth child without a name is "child3", so putting a sibling before it changes the name
    // under which its state is sought.
    return isUnnamed_ ? "child" + YString::FromInteger(index) : id_;
}

bool YControl::SaveState(YXMLItem& element)
{
    bool hasState = false;
    if (isCollapsable) {
        element.SetAttributeInt("collapsed", isCollapsed_);
        hasState = true;
    }
    for (const YHintSource* source : hintSources_) {
        if (const YString* const name = source->GetSavedName())
            element.SetAttributeInt(*name, source->GetSwitch());
    }
    for (int i = 0; savesChildrenState && i < children_.Count(); ++i) {
        YControl& child = *children_[i];
        if (!child.savesState)
            continue;
        const YString name = child.GetStateName(i);
        // The element must exist before the child can write to it. If the child reports no state,
        // it is taken out again, even when it stems from an earlier saving.
        if (child.SaveState(element.GetOrCreateSubItem(name)))
            hasState = true;
        else
            element.RemoveSubItems(name);
    }
    return hasState;
}

void YControl::LoadState(const YXMLItem& element)
{
    const YControlWatch self = this;
    if (isCollapsable)
        SetCollapsed(element.GetAttribute("collapsed").ToInteger() != 0);
    if (!self || !savesChildrenState)
        return;
    for (int i = 0; i < hintSources_.Count(); ++i) {
        const YString* const name = hintSources_[i]->GetSavedName();
        if (name && element.HasAttribute(*name))
            hintSources_[i]->SetSwitch(element.GetCachedAttribute().ToInteger() != 0);
    }
    for (int i = 0; self && i < children_.Count(); ++i) {
        YControl& child = *children_[i];
        // The index has to mean the same child as in SaveState. A child without an element keeps
        // the state it has.
        const YXMLItem* const state = child.savesState ? element.FindSubItem(child.GetStateName(i)) : nullptr;
        if (state)
            child.LoadState(*state);
    }
}
