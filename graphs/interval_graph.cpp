/*
 * Lets a person drag the limits between intervals, the values of intervals and whole intervals by
 * their centre, and select intervals by a click. Interval i lies between limits i - 1 and i, and
 * the index arithmetic rests on that. Positions are normalized, from 0 to 1; PrepareMapping sets
 * the mapping_ that turns them into pixels for the hit tests. OnMouse starts a drag on a press,
 * feeds moves to ContinueDrag and ends the drag on the release. Changes go through SetLimits and
 * SetIntervalValue, which write the values and post the events.
 */
#include "graphs/interval_graph.h"

#include "graphs/graph_editor.h"
#include "graphs/graph_hit.h"
#include "platform/input.h"
#include "widgets/control_help.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr int Reach = 4;             // pixels around what can be grabbed
// Far less than a pixel: with the whole range on 500 pixels it is 0.005 of one.
constexpr double Gap = 0.00001;      // between limits
constexpr double FineStepX = 0.0002; // of the view, for each pixel
constexpr double FineStepY = 0.001;
constexpr double WheelStep = 0.01;

// The others make room for one that moved, so that no two change places and none is lost at an edge.
void KeepLimitsOrdered(std::vector<double>& limits, size_t moved)
{
    // Room is kept for the limits on both sides: of three, the first can go up to 0.99998. A
    // neighbour then shifts only if it is too close. With 0.2, 0.5, 0.8 and the middle one moved
    // to 0.9, the first stays and the last becomes 0.90001.
    const size_t after = limits.size() - 1 - moved;
    limits[moved] = std::clamp(limits[moved], double(moved) * Gap, 1 - double(after) * Gap);
    for (size_t i = moved; i-- > 0;)
        limits[i] = std::min(limits[i], limits[i + 1] - Gap);
    for (size_t i = moved + 1; i < limits.size(); ++i)
        limits[i] = std::max(limits[i], limits[i - 1] + Gap);
}

} // namespace

// New data may arrive in the middle of a drag. With the same counts the drag goes on; otherwise
// dragIndex_ might lie past the end, so it is ended first.
void YGraphIntervals::Show(std::vector<std::unique_ptr<YValue>> limits, std::vector<Interval> intervals)
{
    if (limits.size() != limits_.size() || intervals.size() != intervals_.size())
        EndDrag();
    limits_ = std::move(limits);
    intervals_ = std::move(intervals);
    // The next move would read the value of the dragged interval, so the drag can't outlast it.
    if (drag_ == Drag::Value && !GetInterval(dragIndex_).value)
        EndDrag();
    if (drag_ == Drag::Center)
        MeasureCenter(anchor_);
    Invalidate();
}

// --- Changes

void YGraphIntervals::MoveLimit(int index, double position)
{
    // The position may be out of range, the index may not. Neighbours can be pushed along, so all
    // positions are written back.
    std::vector<double> positions = GetLimitPositions();
    positions[static_cast<size_t>(index)] = position;
    KeepLimitsOrdered(positions, static_cast<size_t>(index));
    SetLimits(positions);
}

std::vector<double> YGraphIntervals::GetLimitPositions() const
{
    std::vector<double> positions;
    for (const auto& limit : limits_)
        positions.push_back(limit->GetNormalized());
    return positions;
}

void YGraphIntervals::SetLimits(const std::vector<double>& positions)
{
    for (int i = 0; i < GetLimitCount(); ++i) {
        const double position = positions[static_cast<size_t>(i)];
        // Positions that weren't touched are exact copies of what the limits returned, so
        // comparing for equality finds them. They cause no event.
        if (position == GetLimit(i).GetNormalized() || !GetLimit(i).SetNormalized(position))
            continue;
        // Outside a drag no gesture is begun, as no EndDrag would follow to close it.
        if (drag_ != Drag::None)
            TellGestureBegin();
        OnLimitChanged.Post(YEventProcessor::Global(), {this, i});
    }
    Invalidate();
}

void YGraphIntervals::SetIntervalValue(int interval, double position)
{
    if (!GetInterval(interval).value->SetNormalized(std::clamp(position, 0.0, 1.0)))
        return;
    if (drag_ != Drag::None)
        TellGestureBegin();
    OnValueChanged.Post(YEventProcessor::Global(), {this, interval});
    Invalidate();
}

// --- What lies where

void YGraphIntervals::PrepareMapping(const YGraphEditor& editor)
{
    mapping_ = editor.MakeMapping({});
    // The distances were measured in pixels of the former mapping, so a zoom during the drag makes
    // them stale.
    if (drag_ == Drag::Center)
        MeasureCenter(anchor_);
}

// Limits are offered at the pointer's own height, so they can be grabbed anywhere along it. Of
// several at the same distance the lowest index wins; ContinueDrag may exchange it later.
int YGraphIntervals::FindLimitAt(YPoint point) const
{
    YGraphHit hit(point, GetEditor()->ScaleX(Reach), 0);
    for (int i = 0; i < GetLimitCount(); ++i)
        hit.Offer(i, {mapping_.GetPixelX(GetLimit(i).GetNormalized()), double(point.y)});
    return hit.GetIndex();
}

// Counts the limits at or left of the pointer, relying on their order. With limits at pixels 100
// and 200, 150 gives interval 1, and so does 100 itself. Without intervals the result is -1, so
// OnMouse and GetCursorType leave before calling it.
int YGraphIntervals::FindIntervalAt(YPoint point) const
{
    int index = 0;
    while (index < GetLimitCount() && mapping_.GetPixelX(GetLimit(index).GetNormalized()) <= point.x)
        ++index;
    return std::min(index, GetIntervalCount() - 1);
}

int YGraphIntervals::FindItemAt(int interval, YPoint point) const
{
    const std::vector<IntervalItem>& items = GetInterval(interval).items;
    for (size_t i = 0; i < items.size(); ++i) {
        if (items[i].rect.Contains(point.x, point.y))
            return static_cast<int>(i);
    }
    return -1;
}

bool YGraphIntervals::IsOnValueLine(int interval, YPoint point) const
{
    const YValue* const value = GetInterval(interval).value.get();
    return value && std::abs(mapping_.GetPixelY(value->GetNormalized()) - point.y) < GetEditor()->ScaleY(Reach);
}

// Needs a limit on both sides, so IsOnCenterPoint asks HasCenterPoint first.
YPointF YGraphIntervals::GetCenter(int interval) const
{
    const double left = mapping_.GetPixelX(GetLimit(interval - 1).GetNormalized());
    const double right = mapping_.GetPixelX(GetLimit(interval).GetNormalized());
    return {(left + right) / 2, mapping_.GetPixelY(referenceLevel)};
}

bool YGraphIntervals::IsOnCenterPoint(int interval, YPoint point) const
{
    if (!HasCenterPoint(interval))
        return false;
    const YPointF center = GetCenter(interval);
    return std::abs(center.x - point.x) < GetEditor()->ScaleX(Reach) &&
           std::abs(center.y - point.y) < GetEditor()->ScaleY(Reach);
}

std::optional<YStdCursor> YGraphIntervals::GetCursorType(const YGraphEditor& /*editor*/, YPoint point)
{
    // During a drag the cursor stays, even if the pointer leaves what it grabbed.
    switch (drag_) {
    case Drag::Value:
        return YStdCursor::ArrowUpDown;
    case Drag::Limit:
        return YStdCursor::ArrowLeftRight;
    case Drag::Center:
        return YStdCursor::Hollow;
    case Drag::None:
        break;
    }
    if (intervals_.empty())
        return {};
    // The order of these tests matches PressLeft, so the cursor shows what a press would grab.
    if (FindLimitAt(point) >= 0)
        return YStdCursor::ArrowLeftRight;
    const int interval = FindIntervalAt(point);
    if (FindItemAt(interval, point) >= 0 || IsOnCenterPoint(interval, point))
        return YStdCursor::Link;
    if (IsOnValueLine(interval, point))
        return YStdCursor::ArrowUpDown;
    return isSelectable ? std::optional(YStdCursor::Arrow) : std::nullopt;
}

// --- Input

bool YGraphIntervals::OnMouse(YGraphEditor& /*editor*/, const YSystemEvent& event)
{
    if (intervals_.empty())
        return false;
    switch (event.kind) {
    case YSystemEvent::LeftDown:
        return PressLeft(event);
    case YSystemEvent::LeftDoubleClick: {
        const int interval = FindIntervalAt(event.point);
        // Only a bare value line takes the double click; elsewhere it counts as another press. On
        // the line no press is noted, so the release that follows selects nothing.
        if (FindLimitAt(event.point) >= 0 || FindItemAt(interval, event.point) >= 0 ||
            IsOnCenterPoint(interval, event.point) || !IsOnValueLine(interval, event.point))
            return PressLeft(event);
        OnValueDoubleClick.Post(YEventProcessor::Global(), {this, interval});
        return true;
    }
    case YSystemEvent::LeftUp:
        return ReleaseLeft(event);
    case YSystemEvent::RightDown:
    case YSystemEvent::RightDoubleClick:
        isRightPressed_ = true;
        return true;
    case YSystemEvent::RightUp:
        // A release counts only after a press seen here, and EndDrag forgets that press.
        if (!std::exchange(isRightPressed_, false))
            return false;
        OnContextClick.Send({this, event.point});
        return true;
    case YSystemEvent::MouseWheel:
        return TurnWheel(event);
    case YSystemEvent::MouseMove:
        if (drag_ != Drag::None)
            return ContinueDrag(event);
        [[fallthrough]];
    case YSystemEvent::MouseLeave: {
        // Repaints also when the hint has just gone, to remove it. The event stays unhandled.
        const bool hadHint = std::exchange(hasHint_, !GetHint(event.point).IsEmpty());
        if (hadHint || hasHint_)
            Invalidate();
        return false;
    }
    default:
        return false;
    }
}

// Limits come first, since they border on everything else and would otherwise be hard to grab
// beneath items or value lines.
bool YGraphIntervals::PressLeft(const YSystemEvent& event)
{
    const int interval = FindIntervalAt(event.point);
    isLeftPressed_ = true;
    if (const int limit = FindLimitAt(event.point); limit >= 0)
        BeginDrag(Drag::Limit, limit, event);
    else if (FindItemAt(interval, event.point) >= 0)
        return true; // it acts on the release
    else if (IsOnCenterPoint(interval, event.point))
        BeginDrag(Drag::Center, interval, event);
    else if (IsOnValueLine(interval, event.point))
        BeginDrag(Drag::Value, interval, event);
    else
        return isSelectable;
    return true;
}

// The events are sent last: their handlers may delete anything.
bool YGraphIntervals::ReleaseLeft(const YSystemEvent& event)
{
    // Both are read before EndDrag clears them. A press that began a drag never counts as a click.
    const bool wasDragging = drag_ != Drag::None;
    const bool wasPressed = isLeftPressed_;
    EndDrag();
    if (wasDragging || !wasPressed)
        return wasDragging;
    const int interval = FindIntervalAt(event.point);
    if (const int item = FindItemAt(interval, event.point); item >= 0) {
        OnItemClick.Send({this, {interval, item}});
        return true;
    }
    // With isUnselectable, a click on the selected interval 2 sets -1, which is no selection.
    if (isSelectable && selection.Set(isUnselectable && selection.Get() == interval ? -1 : interval)) {
        Invalidate();
        OnSelectionChanged.Send({this});
    }
    return true;
}

bool YGraphIntervals::TurnWheel(const YSystemEvent& event)
{
    const int interval = FindIntervalAt(event.point);
    const YValue* const value = GetInterval(interval).value.get();
    if (!value)
        return false;
    SetIntervalValue(interval, value->GetNormalized() + event.GetWheelSteps() * WheelStep);
    return true;
}

// --- Dragging

void YGraphIntervals::BeginDrag(Drag drag, int index, const YSystemEvent& event)
{
    // These are set first, because MeasureCenter and GetGrabbedPlace read them.
    drag_ = drag;
    dragIndex_ = index;
    anchor_ = event.point;
    isFine_ = event.Has(platform::ControlKey);
    if (drag == Drag::Center)
        MeasureCenter(event.point);
    else
        way_.Begin(mapping_, event.point, GetGrabbedPlace(), isFine_);
    Invalidate();
}

void YGraphIntervals::EndDrag()
{
    // Cleared even without a drag, so a press noted before new data arrived doesn't become a click
    // afterwards.
    isLeftPressed_ = false;
    isRightPressed_ = false;
    if (drag_ == Drag::None)
        return;
    drag_ = Drag::None;
    TellGestureEnd();
    Invalidate();
}

// Only the coordinate that the drag changes is filled in; ContinueDrag ignores the other. A centre
// drag doesn't come here.
YPointF YGraphIntervals::GetGrabbedPlace() const
{
    if (drag_ == Drag::Limit)
        return {GetLimit(dragIndex_).GetNormalized(), 0};
    return {0, GetInterval(dragIndex_).value->GetNormalized()};
}

bool YGraphIntervals::ContinueDrag(const YSystemEvent& event)
{
    const bool isFine = event.Has(platform::ControlKey);
    if (drag_ == Drag::Center) {
        DragCenter(event.point, isFine);
        return true;
    }
    if (drag_ == Drag::Limit) {
        const auto getPixel = [this](int limit) { return mapping_.GetPixel({GetLimit(limit).GetNormalized(), 0}); };
        // Limits can share a pixel, and the one first grabbed may not be the one meant. The choice
        // comes before GetGrabbedPlace, which depends on dragIndex_.
        dragIndex_ = way_.ChooseFromStack(event.point, dragIndex_, GetLimitCount(), [&](int limit) {
            return YGraphDrag::IsStacked(getPixel(limit), getPixel(dragIndex_));
        });
    }
    const YPointF target = way_.Move(mapping_, event.point, GetGrabbedPlace(), isFine, {FineStepX, FineStepY});
    if (drag_ == Drag::Limit)
        MoveLimit(dragIndex_, target.x);
    else
        SetIntervalValue(dragIndex_, target.y);
    Invalidate(); // the hint follows the pointer
    return true;
}

void YGraphIntervals::MeasureCenter(YPoint pointer)
{
    wayToLeft_ = pointer.x - mapping_.GetPixelX(GetLimit(dragIndex_ - 1).GetNormalized());
    wayToRight_ = mapping_.GetPixelX(GetLimit(dragIndex_).GetNormalized()) - pointer.x;
}

// Sideways the interval moves, up and down it changes its width.
void YGraphIntervals::DragCenter(YPoint pointer, bool isFine)
{
    // Fine steps don't update the pixel distances, so they are measured anew from the last place
    // when the mode changes.
    if (std::exchange(isFine_, isFine) != isFine)
        MeasureCenter(anchor_);
    const YPoint way = {pointer.x - anchor_.x, pointer.y - anchor_.y};
    // Also ends the move event that may come from putting the pointer back on the anchor.
    if (way == YPoint{})
        return;
    std::vector<double> positions = GetLimitPositions();
    double& left = positions[static_cast<size_t>(dragIndex_ - 1)];
    double& right = positions[static_cast<size_t>(dragIndex_)];
    if (isFine) {
        // The step shrinks with the view: when half the range is visible, it is 0.0001 for each
        // pixel.
        const double step = FineStepX * mapping_.GetView().Width();
        left += (way.x - way.y) * step;
        right += (way.x + way.y) * step;
        if (left > right)
            left = right = (left + right) / 2;
        // The pointer returns to the anchor so that it doesn't run out of screen; if that fails,
        // the anchor follows it.
        if (!GetEditor()->MoveMouseTo(anchor_))
            anchor_ = pointer;
    } else {
        wayToLeft_ = std::max(0.0, wayToLeft_ - way.y);
        wayToRight_ = std::max(0.0, wayToRight_ - way.y);
        left = mapping_.GetX(pointer.x - wayToLeft_);
        right = mapping_.GetX(pointer.x + wayToRight_);
        anchor_ = pointer;
    }
    // Each call pushes neighbours away from one of the two limits. The second also separates the
    // pair if they met.
    KeepLimitsOrdered(positions, static_cast<size_t>(dragIndex_ - 1));
    KeepLimitsOrdered(positions, static_cast<size_t>(dragIndex_));
    SetLimits(positions);
}

void YGraphIntervals::AddMouseHelp(YXMLItem& record) const
{
    AddControlHelpLine(record, "<control>Left mouse button</control> can be used to select an interval. You can also "
                               "drag interval limits and vertical values. Drag the band centre point to move or resize "
                               "the whole interval. Hold <control>Ctrl</control> to get more precision.");
    // Shown only where ReleaseLeft can deselect.
    if (isUnselectable)
        AddControlHelpLine(record,
                           "<control>Left mouse button click on a selected interval</control> deselects the interval.");
    AddControlHelpLine(record, "<control>Mouse wheel</control> modifies intercal vertical value.");
}
