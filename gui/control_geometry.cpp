// Where controls stand, and what of them can be seen.

#include "core/sync.h"
#include "gui/control.h"
#include "gui/control_style.h"
#include "gui/layout.h"
#include "gui/window_descriptor.h"

// Keeps the place of controls and works out which part of each can be seen. The setters change a
// value through ChangePlace or Relayout, and UpdateGeometry then walks the tree under the lock.
// Each control arranges its children first and then cuts its own visible rectangle against that of
// its parent. Parents must come before children, since positionInWindow_ and visibleRect_ are
// derived from the parent's values of the same pass.
YSize YControl::GetEffectiveSize() const
{
    if (!isCollapsed_)
        return size_;
    // A zero in collapsedSize_ keeps that dimension: 200 x 100 with a collapsed size of 0 x 20
    // gives 200 x 20.
    return {collapsedSize_.width ? collapsedSize_.width : size_.width,
            collapsedSize_.height ? collapsedSize_.height : size_.height};
}

YPoint YControl::GetPositionInParent() const
{
    if (isOverlay || (isLayoutManaged_ && hasAbsolutePosition))
        return position_;
    const YPoint scrolled = {position_.x + scrollOffset.x, position_.y + scrollOffset.y};
    // PlaceInCell took the position from a cell in the parent's coordinates, so adding the corner
    // of clientRect_ would count it twice.
    if (isLayoutManaged_ || !parent_)
        return scrolled;
    return {scrolled.x + parent_->clientRect_.left, scrolled.y + parent_->clientRect_.top};
}

YRect YControl::GetRectInParent() const
{
    const YPoint position = GetPositionInParent();
    return GetPaintedRect().Moved(position.x, position.y);
}

// Right and bottom belong to the rectangle: a size of 100 x 20 gives 0, 0, 99, 19.
YRect YControl::GetPaintedRect() const
{
    const YSize size = GetEffectiveSize();
    return {0, 0, size.width - 1, size.height - 1};
}

YPoint YControl::GetScreenPosition() const
{
    const YWindowDescriptor* const descriptor = GetDescriptor();
    if (!descriptor)
        return positionInWindow_;
    const YRect window = descriptor->GetRect();
    return {window.left + positionInWindow_.x, window.top + positionInWindow_.y};
}

YRect YControl::GetClientArea() const
{
    YRect area = contentRect_;
    GetStyle().AdjustContentRect(*this, area);
    return area;
}

// An ancestor that is hidden or has no area hides what is inside it, too.
bool YControl::IsVisibleInWindow() const
{
    for (const YControl* control = this; control; control = control->parent_) {
        if (!control->IsShown())
            return false;
    }
    return true;
}

bool YControl::IsShown() const
{
    const YSize size = GetEffectiveSize();
    return isVisible_ && size.width > 0 && size.height > 0;
}

void YControl::SetPosition(YPoint position)
{
    if (descriptor_)
        descriptor_->MoveWindowTo(position);
    if (position == position_)
        return;
    ChangePlace([&] { position_ = position; });
}

void YControl::SetSize(YSize size)
{
    if (size == size_)
        return;
    // The guard ends with its block, so layout and OnWindowSizeChanged run after it is gone.
    if (!parent_) {
        {
            const YSyncGuard guard = LockForChange();
            size_ = size;
        }
        Relayout();
        if (descriptor_) {
            descriptor_->SetSize(GetEffectiveSize());
            OnWindowSizeChanged();
        }
        return;
    }
    ChangePlace([&] { size_ = size; });
}

// What the control covered before and covers now is painted again.
template<class Change>
void YControl::ChangePlace(Change change)
{
    const YSyncGuard guard = LockForChange();
    // Has to be taken before the change; afterwards the old place is no longer known.
    const YRect covered = GetRectInParent();
    change();
    // A change made while the window is being arranged only stores its value and doesn't start a
    // second pass inside the first.
    if (!IsWindowReady() || window_->isArranging_)
        return;
    // A managed control may push its neighbours about, so the parent is arranged again as a whole.
    if (isLayoutManaged_ && parent_) {
        parent_->UpdateGeometry();
        parent_->Invalidate();
        return;
    }
    UpdateGeometry();
    if (!parent_)
        return;
    parent_->InvalidateRect(covered);
    parent_->InvalidateRect(GetRectInParent());
}

// With a ratio or isPlastic the control fills the cell less its borders, else it keeps its size
// and is aligned. In a cell from 10 to 109 with border 5 and extent 40, filling gives 15 and 90,
// the start gives 15 and 40, the centre 40 and 40. The start wins if both sides are set, and
// centring ignores the border.
void YControl::PlaceInCell(const YRect& cell)
{
    const YSize size = GetEffectiveSize();
    const auto place = [this](int start, int end, int ratio, int border, int extent, bool toStart, bool toEnd) {
        const int length = end - start + 1;
        if (ratio != 0 || isPlastic)
            return std::pair(start + border, length - 2 * border);
        if (toStart)
            return std::pair(start + border, extent);
        if (toEnd)
            return std::pair(end - extent - border, extent);
        return std::pair(start + (length - extent) / 2, extent);
    };
    const auto [x, width] = place(cell.left, cell.right, layoutRatio.x, layoutBorder.x, size.width,
                                  (layoutPlacement & PlaceLeft) != 0, (layoutPlacement & PlaceRight) != 0);
    const auto [y, height] = place(cell.top, cell.bottom, layoutRatio.y, layoutBorder.y, size.height,
                                   (layoutPlacement & PlaceTop) != 0, (layoutPlacement & PlaceBottom) != 0);
    position_ = {x, y};
    size_.width = width;
    if (!isCollapsed_) // it comes back with the height that it had
        size_.height = height;
}

void YControl::Relayout()
{
    if (!IsWindowReady())
        return;
    if (!parent_) {
        PrepareForDisplay();
        return;
    }
    if (!isVisible_)
        return;
    // Painted before and after, since the visible part may differ between the two.
    Invalidate();
    UpdateGeometry();
    Invalidate();
}

void YControl::UpdateGeometry()
{
    if (!IsWindowReady())
        return;
    const YSyncGuard guard = LockForChange();
    const ArrangingMark mark(*window_);
    UpdateGeometryOfTree();
}

void YControl::UpdateGeometryOfTree()
{
    if (acceptsFiles && GetDescriptor())
        GetDescriptor()->AcceptFiles(true); // the window asks its controls when something is dropped
    UpdateVisibleRect();
    // The style may add buttons of captions meanwhile.
    for (int i = 0; i < children_.Count(); ++i) {
        // A hidden child keeps positionInWindow_ and visibleRect_ from its last pass, as does what
        // is inside it.
        if (children_[i]->isVisible_)
            children_[i]->UpdateGeometryOfTree();
    }
}

void YControl::UpdateVisibleRect()
{
    isStyleAttached_ = true;
    GetStyle().AttachControl(*this);
    ArrangeChildren();

    visibleRect_ = GetPaintedRect();
    if (!parent_)
        return;
    YRect visible = YRect::Intersect(GetRectInParent(), parent_->visibleRect_);
    // An overlay may cover the parent's frame. Managed controls are cut by the area before the
    // layouts used it up, because clientRect_ is by now just the rest.
    if (!isOverlay)
        visible = YRect::Intersect(visible, isLayoutManaged_ ? parent_->fullClientRect_ : parent_->clientRect_);
    const YPoint position = GetPositionInParent();
    // Back to own coordinates: a control 50 wide at -10 covers -10 to 39, of which 0 to 39 is
    // seen, so its own visible part is 10 to 49.
    visibleRect_ = visible.IsEmpty() ? YRect() : visible.Moved(-position.x, -position.y);
}

void YControl::ArrangeChildren()
{
    YControlStyle& style = GetStyle();
    style.ComputeClientRects(*this, contentRect_, clientRect_);
    AddDecorationSize(contentRect_, clientRect_);
    // Saved before the layouts below shrink clientRect_.
    fullClientRect_ = clientRect_;
    positionInWindow_ = {};
    if (parent_) {
        const YPoint position = GetPositionInParent();
        positionInWindow_ = {parent_->positionInWindow_.x + position.x, parent_->positionInWindow_.y + position.y};
    }
    // Before the layouts, because PlaceInCell asks for the effective size, which is the collapsed
    // one here.
    for (YControl* child : children_) {
        if (child->isCollapsed_)
            child->collapsedSize_ = style.GetCollapsedSize(*child);
    }
    // Each layout gets what the one before left over, so their order matters; clientControl_ gets
    // the final rest.
    for (size_t i = 0; i < layouts_.size(); ++i)
        clientRect_ = layouts_[i]->Arrange(*this, clientRect_);
    contentRect_ = YRect::Intersect(contentRect_, clientRect_);
    if (clientControl_)
        clientControl_->PlaceInCell(clientRect_);
}
