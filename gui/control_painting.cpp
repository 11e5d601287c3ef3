// What is painted again, and in which order.

#include "gui/control.h"
#include "gui/control_style.h"
#include "gui/style_drawer.h"
#include "gui/window_descriptor.h"

namespace {

const YRenderer Renderer;

// An empty `added` changes nothing and an empty `rect` is replaced, so the coordinates of an empty
// rectangle never widen the union.
void Extend(YRect& rect, const YRect& added)
{
    if (!added.IsEmpty())
        rect = rect.IsEmpty() ? added : YRect::Unite(rect, added);
}

} // namespace

void YControl::Invalidate()
{
    InvalidateRect(visibleRect_);
}

void YControl::InvalidateRect(const YRect& rect)
{
    YWindowDescriptor* const descriptor = GetDescriptor();
    // Nothing needs to be recorded with paintsAll, because PaintInvalidated then takes the whole
    // visible rectangle.
    if (!descriptor || !IsWindowReady() || window_->paintsAll || !IsVisibleInWindow())
        return;
    // `rect` is in the control's own coordinates and is clipped there; the descriptor gets it
    // moved to those of the window.
    const YRect dirty = YRect::Intersect(rect, visibleRect_);
    if (!dirty.IsEmpty() && Renderer.ComputeVisibleRect(*this, dirty))
        descriptor->Invalidate(dirty.Moved(positionInWindow_.x, positionInWindow_.y));
}

void YControl::Repaint()
{
    Invalidate();
    UpdateWindowNow();
}

void YControl::UpdateWindowNow()
{
    if (YWindowDescriptor* const descriptor = GetDescriptor(); descriptor && IsWindowReady())
        descriptor->UpdateNow();
}

// Works in two passes over the tree. The first settles paintRect_ of each shown control, the
// second paints. They can't be merged: a control's area depends on what the controls before it
// will paint.
void YControl::PaintInvalidated(bool all)
{
    if (!IsShown())
        return;
    const ArrangingMark mark(*this);
    if (all || paintsAll)
        renderState_.dirty = visibleRect_;
    std::vector<YRect> painted;
    CollectDirtyRects({}, painted);
    PaintCollected();
}

// `painted` holds what earlier controls of the window will paint, in its coordinates: what lies over them, such as the
// overlay of a graph, must follow.
void YControl::CollectDirtyRects(const YRect& fromParent, std::vector<YRect>& painted)
{
    // The area is the control's own dirty part and what its parent repaints beneath it, clipped to
    // what is visible. The dirty part is cleared here, so later invalidations count for the next
    // painting.
    paintRect_ = renderState_.dirty;
    Extend(paintRect_, fromParent);
    paintRect_ = YRect::Intersect(paintRect_, visibleRect_);
    renderState_.dirty = {};
    if (!paintRect_.IsEmpty())
        painted.push_back(paintRect_.Moved(positionInWindow_.x, positionInWindow_.y));

    // The search below starts behind the control's own entry. That one is already in `below`, and
    // earlier entries reached this control through `fromParent`.
    const size_t firstOfChildren = painted.size();
    for (YControl* child : children_) {
        if (!child->IsShown())
            continue;
        const YPoint position = child->positionInWindow_;
        const YRect visible = child->visibleRect_.Moved(position.x, position.y);
        // If the parent paints the window's columns 0 to 49 and the child shows in 40 to 89, the
        // child must repaint 40 to 49, which are its own columns 0 to 9.
        YRect below = YRect::Intersect(paintRect_.Moved(positionInWindow_.x, positionInWindow_.y), visible);
        if (below.IsEmpty())
            below = {};
        // Entries of earlier siblings and their descendants were added by the calls below. Once
        // the whole visible part is covered, more of them can't change anything.
        for (size_t i = firstOfChildren; i < painted.size() && below != visible; ++i)
            Extend(below, YRect::Intersect(painted[i], visible));
        child->CollectDirtyRects(below.Moved(-position.x, -position.y), painted);
    }
}

// Parents paint before their children and earlier children before later ones, so the order of
// children_ decides what lies on top. afterPaint is called even if the control itself had nothing
// to paint.
void YControl::PaintCollected()
{
    if (!paintRect_.IsEmpty())
        Renderer.RenderControl(*this, paintRect_);
    for (YControl* child : children_) {
        if (child->IsShown())
            child->PaintCollected();
    }
    if (afterPaint)
        afterPaint(*this);
}

YColor YControl::GetColor(YStdColor color) const
{
    return GetStyle().GetColor(color, this, GetVisualState());
}

int YControl::GetVisualState() const
{
    int state = 0;
    if (IsEffectivelyEnabled())
        state |= YDrawer::Enabled;
    if (HasWholeKeyboard())
        state |= YDrawer::Focused;
    if (isMouseInside_ && isInteractive)
        state |= YDrawer::Highlighted;
    // Only the left button counts, though pressedButtons_ may hold others.
    if ((pressedButtons_ & platform::LeftButton) && showsPressed && !isPassive)
        state |= YDrawer::Pressed;
    return state;
}

void YControl::PaintBackground(YDrawer& drawer)
{
    // A background picture replaces the style's background altogether.
    const YBitmap* const background = descriptor_ ? descriptor_->backgroundPicture : nullptr;
    if (background)
        drawer.BitBlt(background->GetBounds(), *background, {}, 255, YColorOp::Copy);
    else
        GetStyle().PaintBackground(*this, drawer);
}

void YControl::PaintFocusFrame(YDrawer& drawer, const YRect& rect, int radius)
{
    // Asks the drawer's state, not the control's, so the frame matches the rest of what is painted
    // with this drawer.
    if (drawer.GetState() & YDrawer::Focused)
        drawer.RoundRectangle(rect, radius, drawer.GetStyleColor(YStdColor::Text).WithAlpha(215), YColorOp::Alphablend);
}

bool YControl::IsContentPainted() const
{
    return !isCollapsed_;
}

std::unique_ptr<YDrawer> YControl::CreateStyleDrawer(YBitmap* bitmap)
{
    return std::make_unique<YDrawerUsingStyle>(*this, GetStyle(), bitmap);
}

std::unique_ptr<YDrawer> YControl::CreateDrawer() const
{
    return std::make_unique<YDrawerUsingStyle>(*this, GetStyle(), nullptr);
}

YDrawer& YControl::GetWindowDrawer()
{
    // The window must have a descriptor by now.
    return GetDescriptor()->GetDrawer();
}

// Copies from the window's finished picture and paints nothing anew, so whatever lies over the
// control is in the screenshot too. The result is empty without a window, without a size or if the
// control lies outside the picture.
YBitmap YControl::SaveScreenshot() const
{
    YWindowDescriptor* const descriptor = GetDescriptor();
    const YSize size = GetEffectiveSize();
    if (!descriptor || size.width <= 0 || size.height <= 0)
        return {};
    const YBitmap& picture = descriptor->picture;
    const YRect place = GetPaintedRect().Moved(positionInWindow_.x, positionInWindow_.y);
    if (YRect::Intersect(place, picture.GetBounds()).IsEmpty())
        return {};
    YBitmap screenshot(size.width, size.height);
    // The copy may cover only a part of the bitmap; the rest keeps this colour.
    screenshot.Fill({});
    YDrawerToYBitmap(screenshot).BitBlt(GetPaintedRect(), picture, {place.left, place.top}, 255, YColorOp::Copy);
    return screenshot;
}
