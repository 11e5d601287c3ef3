/*
 * Works out where the window lies and how large it is: centred, kept inside the work area, scaled
 * with the style, maximised or dragged by hand. A drag starts at a border or as a move of the
 * whole window; its first rectangle is recorded, and each step is computed from that until the
 * drag state is cleared. An embedded window isn't moved, as its place is the host's affair.
 * Rectangles include their right and bottom pixels, so conversions from sizes subtract one.
 */
#include "gui/window_descriptor.h"
#include "platform/screen.h"

#include <algorithm>
#include <cmath>
#include <numeric>
#include <utility>

namespace {

// Place {10, 20} and size {100, 50} give {10, 20, 109, 69}. A side of zero or less counts as 1.
YRect MakeRect(YPoint place, YSize size)
{
    return YRect{0, 0, std::max(size.width, 1) - 1, std::max(size.height, 1) - 1}.Moved(place.x, place.y);
}

struct Extent {
    int start;
    int length;
};

// One axis of a window whose border is dragged so far. The other border stays.
Extent DragBorder(Extent window, int distance, bool dragsStart, bool dragsEnd, int least, int most)
{
    // Computed in 64 bits so that the sum can't overflow. Pulling the start of a 300 pixel window
    // by -50 asks for 350.
    const int64_t wish = int64_t{window.length} + (dragsStart ? -distance : dragsEnd ? distance : 0);
    // The lower bound is applied last, so it wins if `most` is smaller than `least`.
    const int length = static_cast<int>(std::max<int64_t>(std::min<int64_t>(wish, most), least));
    // The start follows the length that came out, not the pointer. With start 100, length 300 and
    // least 80, dragging the start by 250 gives length 80 and start 320, and the end stays at 400.
    return {dragsStart ? window.start + window.length - length : window.start, length};
}

// What is larger than the area begins where that does.
YRect MakeRectInside(const YRect& area, YPoint place, YSize size)
{
    // With an area from 0 to 1919 and a width of 400, the place is at most 1520. The left and top
    // limits are applied last, so an oversized window keeps its upper left corner in view.
    return MakeRect({std::max(std::min(place.x, area.right - size.width + 1), area.left),
                     std::max(std::min(place.y, area.bottom - size.height + 1), area.top)},
                    size);
}

} // namespace

void YWindowDescriptor::SetSize(YSize size)
{
    // GetRect is in screen coordinates, which mean nothing inside the host's window, so an
    // embedded one takes the corner of a default rectangle.
    const YRect rect = isEmbedded_ ? YRect() : GetRect();
    SetWindowRect(MakeRect({rect.left, rect.top}, size));
}

// The root may answer with a size of its own, so it is told last.
void YWindowDescriptor::SetWindowRect(const YRect& rect)
{
    window_.SetRect(rect);
    root_.OnResize(rect.Width(), rect.Height());
}

void YWindowDescriptor::MoveWindowTo(YPoint point)
{
    if (!isEmbedded_)
        window_.SetRect(MakeRect(point, window_.GetSize()));
}

YRect YWindowDescriptor::GetWorkArea() const
{
    const YRect rect = GetRect();
    const YPoint center = {std::midpoint(rect.left, rect.right), std::midpoint(rect.top, rect.bottom)};
    return platform::GetWorkArea(&center);
}

YRect YWindowDescriptor::GetOwnersWorkArea() const
{
    return owner_ ? owner_->GetWorkArea() : platform::GetWorkArea(nullptr);
}

void YWindowDescriptor::MoveToScreenCenter()
{
    MoveToCenterOf(GetOwnersWorkArea());
}

void YWindowDescriptor::MoveToCenterOf(const YRect& area)
{
    const YSize size = window_.GetSize();
    // The maximum matters for a window larger than the area: from 0 to 799 with a width of 1000,
    // centring gives 399 - 500 = -101, and 0 is taken.
    MoveWindowTo({std::max((area.left + area.right) / 2 - size.width / 2, area.left),
                  std::max((area.top + area.bottom) / 2 - size.height / 2, area.top)});
}

void YWindowDescriptor::MoveWindowInsideScreen(YPoint point)
{
    const YRect rect = MakeRectInside(platform::GetWorkArea(&point), point, window_.GetSize());
    MoveWindowTo({rect.left, rect.top});
}

YSize YWindowDescriptor::GetChosenSize(YSize size) const
{
    // A side no larger than the minimum isn't taken for a choice. It becomes 0, stays 0 at every
    // scale, and so follows the contents in GrowWithStyle.
    const YSize least = root_.GetMinimalSize();
    return {size.width > least.width ? size.width : 0, size.height > least.height ? size.height : 0};
}

void YWindowDescriptor::GrowWithStyle(YPointF growth)
{
    const YWatch<YWindowDescriptor> self(this);
    const YRect area = GetWorkArea();
    const YSize before = isMaximized_ ? restoredRect_.GetSize() : root_.GetSize();
    // A size other than the last one computed here was set elsewhere and becomes the new base for
    // scaling.
    if (!(before == neededSize_)) { // somebody has chosen it since
        const YSize chosen = GetChosenSize(before);
        styledSize_ = {double(chosen.width), double(chosen.height)};
    }
    // Kept as fractions so that rounding doesn't add up: 401 grown by 1.5 is stored as 601.5 and
    // shown as 602, and scaling by 2/3 leads back to 401.
    styledSize_ = {styledSize_.x * growth.x, styledSize_.y * growth.y};
    root_.ResetSizeCache();
    if (!self)
        return;
    const YSize measured = root_.GetSize();
    neededSize_ =
        YSize::Max({static_cast<int>(std::lround(styledSize_.x)), static_cast<int>(std::lround(styledSize_.y))},
                   root_.GetMinimalSize());
    if (isMaximized_) {
        // While maximised, the window goes on filling the work area; the new size is stored for
        // Restore.
        restoredRect_ = MakeRectInside(area, {restoredRect_.left, restoredRect_.top}, neededSize_);
        return SetWindowRect(area);
    }
    root_.SetSize(neededSize_);
    if (self && measured == neededSize_ && !(measured == before))
        root_.OnWindowSizeChanged(); // nobody has said so yet
    // Growing may have pushed the right or bottom border off the screen.
    if (self && !(neededSize_ == before))
        MoveWindowInsideScreen({GetRect().left, GetRect().top});
}

void YWindowDescriptor::Maximize()
{
    if (isMaximized_ || isEmbedded_ || resizableAxes == NoAxis)
        return;
    const YWatch<YWindowDescriptor> self(this);
    // Losing the capture may reach the controls through OnCaptureLost, so the window may be gone
    // afterwards.
    ReleaseCapture();
    if (!self)
        return;
    StopDragging();
    isMaximized_ = true;
    // Has to be read before SetWindowRect replaces it with the work area.
    restoredRect_ = GetRect();
    SetWindowRect(GetWorkArea());
}

void YWindowDescriptor::Restore()
{
    const YWatch<YWindowDescriptor> self(this);
    ReleaseCapture();
    if (!self)
        return;
    StopDragging();
    // Minimising is undone first. A window that was maximised before comes back maximised, and
    // only the next Restore gives it its old rectangle.
    if (window_.IsMinimized())
        window_.Restore();
    else if (std::exchange(isMaximized_, false) && !restoredRect_.IsEmpty())
        SetWindowRect(restoredRect_);
}

// Not from inside a host's window, and not from above one.
bool YWindowDescriptor::CanMinimize() const
{
    const YWindowDescriptor* window = this;
    while (!window->isEmbedded_ && window->isShownForOwner_ && window->owner_)
        window = window->owner_;
    return !window->isEmbedded_;
}

void YWindowDescriptor::Minimize()
{
    if (!CanMinimize())
        return;
    platform::Window::ReleaseCapture();
    YWindowDescriptor* window = this;
    // Takes the whole chain down, as a dialog left standing without its editor would be of no use;
    // it ends where CanMinimize stopped climbing.
    for (;;) {
        window->StopDragging();
        window->window_.Minimize();
        if (!window->isShownForOwner_ || !window->owner_)
            return;
        window = window->owner_;
    }
}

bool YWindowDescriptor::CanResize() const
{
    return !root_.IsCollapsed() && !backgroundPicture && resizableAxes != NoAxis && !isMaximized_;
}

// Near a corner the borders are four times as wide, so that corners are easy to catch.
int YWindowDescriptor::HitTestBorder(YPoint point)
{
    if (!CanResize())
        return 0;
    const auto [width, height] = window_.GetSize();
    const int corner = 4 * resizeBorder;
    // With a resizeBorder of 6, `corner` is 24. In a window of 400 by 300 the point {395, 20} is 5
    // and 20 pixels from the nearest borders, so both count and the result is RightBorder +
    // TopBorder = 6. At {395, 150} the border is 6 wide and only the right one is hit.
    const bool isNearCorner =
        corner >= std::min(point.x, width - point.x) && corner >= std::min(point.y, height - point.y);
    const int border = isNearCorner ? corner : resizeBorder;
    int borders = 0;
    // The right and bottom borders win in a window so small that both sides match. An embedded
    // window offers only these two, since it can't move its upper left corner.
    if (resizableAxes & AxisX)
        borders |= point.x > width - border ? RightBorder : point.x < border && !isEmbedded_ ? LeftBorder : 0;
    if (resizableAxes & AxisY)
        borders |= point.y > height - border ? BottomBorder : point.y < border && !isEmbedded_ ? TopBorder : 0;
    // A control under the pointer takes precedence over the border.
    return borders != 0 && root_.HasChildAt(point) ? 0 : borders;
}

bool YWindowDescriptor::StartDragging(YPoint point)
{
    if (const int borders = HitTestBorder(point)) {
        StartResizing(point, borders);
        return true;
    }
    if (!IsMovable() || (movesByCaptionOnly && !root_.IsInDragArea(point)))
        return false;
    StartMoving(point);
    return true;
}

void YWindowDescriptor::StartMoving(YPoint point)
{
    if (isMaximized_)
        return;
    isMoving_ = true;
    BeginDrag(point);
}

void YWindowDescriptor::StartResizing(YPoint point, int borders)
{
    if (isMaximized_)
        return;
    resizedBorders_ = borders;
    BeginDrag(point);
}

// Every step is counted from here: a window manager places the window when it gets to it.
void YWindowDescriptor::BeginDrag(YPoint point)
{
    dragRect_ = GetRect();
    // Kept in screen coordinates, because a point in the window changes its meaning as soon as the
    // window moves.
    dragPoint_ = {dragRect_.left + point.x, dragRect_.top + point.y};
    Capture();
}

bool YWindowDescriptor::ContinueMovingOrResizing(YPoint point)
{
    if (!IsDragging())
        return false;
    const YRect now = GetRect();
    // The point is relative to where the window lies now, so its present corner is added first. If
    // the drag began at 510, the window is now at 120 and the point at 400, the way is 10.
    const YPoint way = {now.left + point.x - dragPoint_.x, now.top + point.y - dragPoint_.y};
    if (isMoving_)
        MoveWindowTo({dragRect_.left + way.x, dragRect_.top + way.y});
    else
        ResizeTo(ComputeResizeRect(way));
    return true;
}

bool YWindowDescriptor::StopMovingOrResizing(YPoint point)
{
    const YWatch<YWindowDescriptor> self(this);
    // The point of release counts as a last step, which may run code that deletes the window.
    if (!ContinueMovingOrResizing(point))
        return false;
    if (self) {
        // The drag is ended before the capture is released, so that OnCaptureLost finds none to
        // stop.
        StopDragging();
        ReleaseCapture();
    }
    return true;
}

void YWindowDescriptor::StopDragging()
{
    isMoving_ = false;
    resizedBorders_ = 0;
}

YRect YWindowDescriptor::ComputeResizeRect(YPoint way) const
{
    const YRect& rect = dragRect_;
    // The floor of one pixel keeps the window from vanishing or turning inside out when a border
    // is dragged past the opposite one.
    const YSize least = YSize::Max(root_.GetMinimalSize(), {1, 1});
    const YSize most = root_.GetMaximalSize();
    const Extent x =
        DragBorder({rect.left, rect.Width()}, way.x, resizedBorders_ & LeftBorder, resizedBorders_ & RightBorder,
                   least.width, resizableAxes & AxisX ? most.width : least.width);
    const Extent y =
        DragBorder({rect.top, rect.Height()}, way.y, resizedBorders_ & TopBorder, resizedBorders_ & BottomBorder,
                   least.height, resizableAxes & AxisY ? most.height : least.height);
    return MakeRect({x.start, y.start}, {x.length, y.length});
}

// An embedded window asks its host through the control.
void YWindowDescriptor::ResizeTo(const YRect& rect)
{
    if (isEmbedded_)
        root_.SetSize(rect.GetSize());
    else
        SetWindowRect(rect);
}
