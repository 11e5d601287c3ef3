/*
 * Keeps the tree of controls and the state that each one shows: visibility, enabling, collapsing,
 * caption and help. A child enters its parent's list when it is built and leaves it when it dies,
 * both under the guard of LockForChange, and a dying parent deletes the children it still has. The
 * setters for visibility, enabling and collapsing change their flag under that guard, release it,
 * and only then notify, pass the change on and move the focus. Between these steps they ask a
 * YControlWatch, as a handler may have deleted the control.
 */
#include "gui/control.h"

#include "core/sync.h"
#include "gui/control_style.h"
#include "gui/help_link.h"
#include "gui/hint_source.h"
#include "gui/layout.h"
#include "gui/window_descriptor.h"
#include "gui/windows.h"
#include "streams/xml_item.h"

#include <algorithm>
#include <atomic>
#include <cassert>

namespace {

YString MakeNumberedName()
{
    // Starting at -1 makes the first unnamed control "0". Being atomic, the counter can't hand the
    // same number to two threads at once.
    static std::atomic<int> lastNumber = -1;
    return YString::FromInteger(++lastNumber);
}

} // namespace

YControl::YControl(YControl* parent, const YString& name)
    : id_(name.IsEmpty() ? MakeNumberedName() : name), isUnnamed_(name.IsEmpty()), parent_(parent),
      window_(parent ? parent->window_ : this)
{
    if (!parent)
        return;
    const YSyncGuard guard = LockForChange();
    parent->children_.Add(this);
}

YControl::~YControl()
{
    assert(!window_->isArranging_);
    if (parent_ && isVisible_)
        parent_->InvalidateRect(GetRectInParent());
    ForgetWatches();
    StopTimer();
    if (descriptor_) {
        descriptor_->CloseWindow();
        // Must come before the descriptor goes: DetachStyle finds the style through GetStyle,
        // which asks the descriptor. The whole subtree is detached here, so the children's own
        // destructors find nothing left to detach.
        ReleaseStyle();
        descriptor_.reset();
    }
    if (managingLayout_)
        managingLayout_->ForgetControl(*this);
    DeleteLayouts();
    DetachStyle();
    // Each child takes itself off children_ in its destructor, and this is what ends the loop.
    while (!children_.IsEmpty())
        delete children_[children_.Count() - 1];
    if (!parent_)
        return;
    const YSyncGuard guard = LockForChange();
    parent_->children_.Remove(this);
}

YSyncGuard YControl::LockForChange() const
{
    // A tree that isn't a window has no descriptor and so no lock; the guard then gets null.
    YWindowDescriptor* const descriptor = GetDescriptor();
    return YSyncGuard(descriptor ? &descriptor->lock : nullptr, YSynchronizationObject::Exclusive);
}

YString YControl::GetIDPath(int cut) const
{
    const YString own = cut < 0 ? id_ : id_.Mid(0, cut);
    if (!parent_)
        return own;
    const YString path = parent_->GetIDPath(cut);
    // With cut 3, "panel" inside "main" gives "mai_pan". An empty part on either side also drops
    // the "_".
    return path.IsEmpty() || own.IsEmpty() ? path + own : path + "_" + own;
}

bool YControl::IsInside(const YControl& ancestor) const
{
    const YControl* control = this;
    while (control && control != &ancestor)
        control = control->parent_;
    return control != nullptr;
}

bool YControl::DeleteChildren(int from)
{
    // The watch turns null when its control dies, so the answer is true only if something had the
    // focus and died during this call.
    const YControlWatch focused = GetFocusedControl();
    const bool hadFocus = focused != nullptr;
    clientControl_ = nullptr;
    DeleteLayouts();
    if (from == 0)
        DetachStyle(); // its caption's buttons are children too
    // Going down keeps the indices still to visit valid after a removal. With five children and
    // from 2 it visits 4, 3 and 2, and spares those with isKept.
    for (int i = children_.Count() - 1; i >= from; --i) {
        // Deleting one may take others with it.
        if (i < children_.Count() && (from == 0 || !children_[i]->isKept))
            delete children_[i];
    }
    scrollOffset = {};
    return hadFocus && !focused;
}

void YControl::DeleteLayouts()
{
    const YSyncGuard guard = LockForChange();
    layouts_.clear();
}

void YControl::TakeLayout(std::unique_ptr<YLayout> layout)
{
    const YSyncGuard guard = LockForChange();
    layouts_.push_back(std::move(layout));
}

YLayout* YControl::GetLastLayout() const
{
    return layouts_.empty() ? nullptr : layouts_.back().get();
}

void YControl::SetClientControl(YControl* child)
{
    const YSyncGuard guard = LockForChange();
    clientControl_ = child;
    if (child)
        child->isLayoutManaged_ = true;
}

YControlStyle& YControl::GetStyle() const
{
    const YWindowDescriptor* const descriptor = GetDescriptor();
    return descriptor ? descriptor->GetStyle() : YWindows::Require().GetDefaultStyle();
}

void YControl::DetachStyle()
{
    if (!isStyleAttached_)
        return;
    isStyleAttached_ = false;
    renderState_.bitmap.reset();
    GetStyle().DetachControl(*this);
}

void YControl::ReleaseStyle()
{
    DetachStyle();
    for (int i = 0; i < children_.Count(); ++i)
        children_[i]->ReleaseStyle();
}

void YControl::SetVisible(bool visible)
{
    if (visible == isVisible_)
        return;
    const YControlWatch self = this;
    // Both values must be read before the flag changes: the area is repainted once the control has
    // left it, and a hidden control would no longer count as seen.
    const YRect covered = GetRectInParent();
    const bool wasSeen = IsVisibleInWindow();
    {
        const YSyncGuard guard = LockForChange();
        isVisible_ = visible;
    }
    if (wasSeen)
        NotifyHiding();
    // A handler may have deleted the control or switched it back. In the second case the nested
    // call has already handled the newer state, and going on would pass an outdated one to the
    // linked control.
    if (!self || isVisible_ != visible)
        return;
    if (linkedControl)
        linkedControl->SetVisible(visible);
    if (self && !visible)
        MoveFocusOut();
    if (!self || !IsWindowReady())
        return;
    if (!parent_)
        Invalidate();
    else if (!parent_->IsVisibleInWindow())
        return;
    else if (isLayoutManaged_)
        parent_->Relayout();
    else {
        UpdateGeometry();
        parent_->InvalidateRect(covered);
    }
}

void YControl::SetEnabled(bool enabled)
{
    if (enabled == isEnabled_)
        return;
    const YControlWatch self = this;
    {
        const YSyncGuard guard = LockForChange();
        isEnabled_ = enabled;
    }
    Invalidate();
    if (!enabled)
        EndPresses();
    if (self && linkedControl)
        linkedControl->SetEnabled(enabled);
    if (self && !enabled)
        MoveFocusOut();
}

bool YControl::IsEffectivelyEnabled() const
{
    const YControl* control = this;
    // A disabled ancestor disables everything below it, pass-through controls too. A parent with
    // enablesChildren off blocks its children even while it is enabled itself, and isPassThrough
    // exempts a control from this second rule alone.
    while (control->isEnabled_) {
        const YControl* const parent = control->parent_;
        if (!parent)
            return true;
        if (!control->isPassThrough && !parent->enablesChildren)
            return false;
        control = parent;
    }
    return false;
}

void YControl::SetCollapsed(bool collapsed)
{
    if (collapsed == isCollapsed_)
        return;
    const YControlWatch self = this;
    {
        const YSyncGuard guard = LockForChange();
        isCollapsed_ = collapsed;
        // The other members get just the flag, with no OnCollapseChanged or event of their own
        // from here. The walk ends on coming back to this control or at an empty link.
        for (YControl* member = collapseRing; member && member != this; member = member->collapseRing)
            member->isCollapsed_ = collapsed;
    }
    OnCollapseChanged();
    if (!self || !IsWindowReady())
        return;
    RouteEvent({.kind = YSystemEvent::CollapseChanged});
    if (!self)
        return;
    if (parent_) {
        parent_->UpdateGeometry();
        parent_->Invalidate();
    } else {
        Relayout();
        OnWindowSizeChanged();
    }
    if (self && collapsed)
        MoveFocusOut();
}

void YControl::SetCaption(const YString& caption, YCaptionType type)
{
    // Caption content takes precedence over the text in GetCaptionContent. Setting the same text
    // again must therefore still go through while there is such content, or the old content would
    // stay.
    const bool hadContent = captionContent_ != nullptr;
    if (!hadContent && type == captionType_ && caption == caption_)
        return;
    {
        const YSyncGuard guard = LockForChange();
        captionContent_.reset();
        caption_ = caption;
        captionType_ = type;
    }
    if (descriptor_)
        descriptor_->SetTitle(caption);
    Relayout();
}

void YControl::SetCaptionType(YCaptionType type)
{
    captionType_ = type;
    Relayout();
}

void YControl::SetCaptionContent(const YSharedContentData& content)
{
    captionContent_ = std::make_unique<YSharedContentData>(content);
    Invalidate();
}

YSharedContentData YControl::GetCaptionContent() const
{
    if (captionContent_)
        return *captionContent_;
    return {caption_, YTextLayout::OneLine};
}

void YControl::SetCaptionButtons(int buttons)
{
    if (buttons == captionButtons_)
        return;
    captionButtons_ = buttons;
    Relayout();
}

bool YControl::ShowsHelpButton() const
{
    if (!(captionButtons_ & HelpButton) || usesParentHelp)
        return false;
    // Help of its own decides first. Without it a pure container shows no button, while another
    // control does for a visible hint source with a text, or for a visible child that is a
    // container or has a help text.
    if (!helpText_.IsEmpty() || HasCustomHelp())
        return true;
    if (isContainer)
        return false;
    const auto hasHint = [](const YHintSource* source) {
        return source->IsVisible() && !source->GetHelpText().IsEmpty();
    };
    const auto hasHelp = [](const YControl* child) {
        return child->isVisible_ && (child->isContainer || !child->helpText_.IsEmpty());
    };
    return std::any_of(hintSources_.begin(), hintSources_.end(), hasHint) ||
           std::any_of(children_.begin(), children_.end(), hasHelp);
}

void YControl::SetHelpText(const YString& text)
{
    const YSyncGuard guard = LockForChange();
    helpText_ = text;
}

void YControl::SetFont(YStdFont font)
{
    font_ = font;
    Invalidate();
}

void YControl::SetControlType(YControlType type)
{
    controlType_ = type;
    Invalidate();
}

void YControl::AddHintSource(YHintSource& source)
{
    hintSources_.Add(&source);
}

void YControl::RemoveHintSource(YHintSource& source)
{
    hintSources_.Remove(&source);
}

void YControl::WriteHelpInfo(YXMLItem& record)
{
    if (!helpText_.IsEmpty())
        record.SetAttribute("info", helpText_);
}

void YControl::ShowHelp()
{
    HelpLink.showHelp(*this, false);
}

void YControl::PostChanged()
{
    OnChange.Post(YEventProcessor::Global(), {this});
}

void YControl::SendChanged()
{
    OnChange.Send({this});
}

void YControl::OnNotify()
{
    OnNotified.Send({this});
}

YWindowUpdateGuard::YWindowUpdateGuard(YControl& control)
    : window_(&control.GetWindow()), wasLaidOut_(control.GetWindow().isLaidOut_)
{
    // Guards can be nested: an inner one remembers false and puts false back, so the window stays
    // held until the outermost ends.
    control.GetWindow().isLaidOut_ = false;
}

YWindowUpdateGuard::~YWindowUpdateGuard()
{
    // The window may die before the guard does; the watch is then null and there is nothing to
    // restore.
    if (window_)
        window_->isLaidOut_ = wasLaidOut_;
}
