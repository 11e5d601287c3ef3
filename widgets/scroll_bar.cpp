/*
 * Translates between a position in a range of whole numbers and the pixels of a thumb, in both
 * directions. The position is the first visible unit, so it ends a page before the maximum.
 * Arrows, page areas, drags, keys and the wheel all end in SetPosition, which limits the position
 * and reports real changes. GetThumb serves hit tests, dragging and the cursor alike, so they
 * agree on where the thumb is.
 */
#include "widgets/scroll_bar.h"

#include "streams/xml_item.h"
#include "styles/style.h"

#include <algorithm>
#include <cmath>

namespace {

int ToInt(const YString& text)
{
    // A number too large for int ends at its limit instead of wrapping around.
    return static_cast<int>(std::clamp<int64_t>(text.ToInteger(), INT32_MIN, INT32_MAX));
}

} // namespace

YScrollBar::YScrollBar(YControl* parent, const YString& name, Orientation orientation, int minimum, int maximum,
                       int position, int pageSize, int increase)
    : YControl(parent, name), increase(increase)
{
    isTabStop = false;
    isInteractive = true;
    SetOrientation(orientation);
    SetRange(minimum, maximum, position, pageSize);
}

void YScrollBar::SetOrientation(Orientation orientation)
{
    const bool isHorizontal = orientation == Horizontal;
    // The control type is the only record of the orientation; IsHorizontal reads it back.
    SetControlType(isHorizontal ? YControlType::HScrollBar : YControlType::VScrollBar);
    layoutRatio = isHorizontal ? YPoint{100, 0} : YPoint{0, 100};
    ApplyDefaultSize();
}

void YScrollBar::LoadFromXml(const YXMLItem& element)
{
    YControl::LoadFromXml(element);
    SetOrientation(element.GetAttribute("vertical", "1").ToInteger() != 0 ? Vertical : Horizontal);
    const auto read = [&element](const char* key, int missing) {
        return element.HasAttribute(key) ? ToInt(element.GetCachedAttribute()) : missing;
    };
    increase = read("increase", increase);
    SetRange(read("mmin", minimum_), read("mmax", maximum_), read("position", position_), read("pagesize", pageSize_));
}

bool YScrollBar::SaveState(YXMLItem& element)
{
    YControl::SaveState(element);
    element.SetAttributeInt("mmin", minimum_);
    element.SetAttributeInt("mmax", maximum_);
    // The saved state says "pos" where LoadFromXml reads "position".
    element.SetAttributeInt("pos", position_);
    element.SetAttributeInt("pagesize", pageSize_);
    return true;
}

void YScrollBar::LoadState(const YXMLItem& element)
{
    YControl::LoadState(element);
    const auto read = [&element](const char* key, int missing) {
        return element.HasAttribute(key) ? ToInt(element.GetCachedAttribute()) : missing;
    };
    // All four go in together, as the position is limited by the other three. What is missing
    // keeps its present value.
    SetRange(read("mmin", minimum_), read("mmax", maximum_), read("pos", position_), read("pagesize", pageSize_));
}

void YScrollBar::SetRange(int minimum, int maximum, int position, int pageSize, bool notify)
{
    // Both ends belong to the range: 0 to 100 has 101 units. In 64 bits, since the full range of
    // int has more units than int can hold.
    const int64_t units = std::max<int64_t>(0, int64_t(maximum) - minimum + 1);
    minimum_ = minimum;
    maximum_ = maximum;
    pageSize_ = static_cast<int>(std::clamp<int64_t>(pageSize, 0, std::min<int64_t>(units, INT32_MAX)));
    // For 0 to 100 and a page of 10 the last position is 91, which shows 91 to 100. It doesn't go
    // below the minimum, so clamp has valid limits even for an empty range.
    const int64_t last = std::max<int64_t>(minimum, int64_t(maximum) - pageSize_ + 1);
    position_ = static_cast<int>(std::clamp<int64_t>(position, minimum, last));
    SetEnabled(units > pageSize_);
    Invalidate();
    if (notify)
        PostChanged();
}

void YScrollBar::SetPosition(int64_t position, bool notify)
{
    const int64_t last = std::max<int64_t>(minimum_, int64_t(maximum_) - pageSize_ + 1);
    const int limited = static_cast<int>(std::clamp<int64_t>(position, minimum_, last));
    // At an end further steps change nothing, so the owner isn't told again.
    if (limited == position_)
        return;
    position_ = limited;
    Invalidate();
    if (notify)
        PostChanged();
}

// --- The thumb

int YScrollBar::GetLength() const
{
    const YSize size = GetEffectiveSize();
    return IsHorizontal() ? size.width : size.height;
}

int YScrollBar::GetAlong(YPoint point) const
{
    // During a drag the pointer may leave the bar; then the nearer end counts.
    return std::clamp(IsHorizontal() ? point.x : point.y, 0, std::max(0, GetLength() - 1));
}

YStyledScrollBar::Thumb YScrollBar::GetThumb(int arrow, int least) const
{
    const double units = double(maximum_) - minimum_ + 1;
    const int track = std::max(0, GetLength() - 2 * arrow);
    // Everything fits and the thumb fills the track. This also keeps the divisor below above zero.
    if (units <= pageSize_)
        return {arrow, arrow + track - 1};
    // With a length of 200, arrows of 16, 101 units and a page of 10, the track is 168 and the
    // thumb 17, if the least length allows it. At position 91 it begins at 16 + 151 = 167 and ends
    // at 183, right before the arrow.
    const int length =
        std::min(track, std::max(least, static_cast<int>(std::lround(double(track) * pageSize_ / units))));
    // So the thumb reaches both ends, however short it would be.
    const int first =
        arrow + static_cast<int>(std::lround((double(position_) - minimum_) * (track - length) / (units - pageSize_)));
    return {first, first + length - 1};
}

YStyledScrollBar::Thumb YScrollBar::GetThumb() const
{
    const YStyle::ScrollBarSizes sizes = YStyle::Of(*this).GetScrollBarSizes(GetControlType());
    return GetThumb(sizes.arrowLength, sizes.leastThumb);
}

void YScrollBar::Press(int along)
{
    const int arrow = YStyle::Of(*this).GetScrollBarSizes(GetControlType()).arrowLength;
    const Thumb thumb = GetThumb();
    if (along < arrow)
        return StepBackward();
    if (along >= GetLength() - arrow)
        return StepForward();
    if (along < thumb.first)
        return PageBackward();
    if (along > thumb.last)
        return PageForward();
    // Where the drag began is kept, and Drag counts from there instead of from the last move:
    // rounding doesn't add up, and going back to the start restores the position.
    isDragged_ = true;
    dragStart_ = along;
    positionAtStart_ = position_;
}

void YScrollBar::Drag(int along)
{
    const int arrow = YStyle::Of(*this).GetScrollBarSizes(GetControlType()).arrowLength;
    const Thumb thumb = GetThumb();
    // The pixels that the thumb can travel. With 151 of them and 91 steps of position, 50 pixels
    // move it by 30.
    const int room = GetLength() - 2 * arrow - (thumb.last - thumb.first + 1);
    if (room <= 0)
        return;
    const double units = double(maximum_) - minimum_ + 1 - pageSize_;
    SetPosition(positionAtStart_ + std::llround((along - dragStart_) * units / room));
}

bool YScrollBar::OnEvent(const YSystemEvent& event)
{
    switch (event.kind) {
    case YSystemEvent::LeftDown:
        Press(GetAlong(event.point));
        return true;
    case YSystemEvent::MouseMove:
        if (!isDragged_)
            break;
        Drag(GetAlong(event.point));
        return true;
    case YSystemEvent::LeftUp:
        isDragged_ = false;
        return true;
    case YSystemEvent::MouseWheel: {
        const int amount = event.GetWheelSteps() * increase;
        SetPosition(int64_t(position_) + (IsHorizontal() ? amount : -amount));
        return true;
    }
    // The release of the button may not reach a hidden control, so the drag ends here.
    case YSystemEvent::Hiding:
        isDragged_ = false;
        break;
    case YSystemEvent::KeyDown:
    case YSystemEvent::KeyUp: {
        using namespace platform;
        static constexpr struct {
            int key;
            void (YScrollBar::*move)();
        } Moves[] = {{KeyPageUp, &YScrollBar::PageBackward}, {KeyPageDown, &YScrollBar::PageForward},
                     {KeyHome, &YScrollBar::ScrollToStart},  {KeyEnd, &YScrollBar::ScrollToEnd},
                     {KeyLeft, &YScrollBar::StepForward},    {KeyDown, &YScrollBar::StepForward},
                     {KeyUp, &YScrollBar::StepBackward},     {KeyRight, &YScrollBar::StepBackward}};
        for (const auto& [key, move] : Moves) {
            if (event.key != key)
                continue;
            if (event.kind == YSystemEvent::KeyDown)
                (this->*move)();
            // The release of such a key is taken too, without a move, so the base class doesn't
            // get half of a key press.
            return true;
        }
        break;
    }
    default:
        break;
    }
    return YControl::OnEvent(event);
}

void YScrollBar::OnCaptureLost()
{
    isDragged_ = false;
    YControl::OnCaptureLost();
}

YStdCursor YScrollBar::GetCursorAt(YPoint point, const YCursor*&) const
{
    const int along = GetAlong(point);
    const int arrow = YStyle::Of(*this).GetScrollBarSizes(GetControlType()).arrowLength;
    const Thumb thumb = GetThumb();
    // A drag keeps its cursor even when the pointer has left the thumb.
    if (isDragged_ || (along >= thumb.first && along <= thumb.last))
        return YStdCursor::Move;
    return along < arrow || along >= GetLength() - arrow ? YStdCursor::Link : YStdCursor::Arrow;
}
