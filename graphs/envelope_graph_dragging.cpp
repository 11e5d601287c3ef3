/*
 * Turns mouse and key events into changes of the envelope. A press looks up the thing under the
 * pointer, and BeginDrag notes it together with a copy of the points as they stand. Moves then go
 * through ContinueDrag to the handler for the running drag, which edits by way of Change. Moving
 * points starts from that copy at every event, while bends, smoothing and strokes build on the
 * current envelope. EndDrag closes the gesture and tells a change that is still pending, so paths
 * that end a drag must go through it.
 */
#include "graphs/envelope_graph.h"
#include "graphs/envelope_graph_menu.h"
#include "graphs/graph_editor.h"
#include "platform/input.h"
#include "values/audio_names.h"

#include <algorithm>
#include <cmath>

namespace {

// Without it a moved point could land on the x of a neighbour that stays, and their order would be
// open.
constexpr double Gap = 1e-10;      // between points
constexpr double FineStep = 1e-4;  // of the view, for each pixel
// From a straight 0 to a full bend of 1 or -1 takes 200 pixels.
constexpr double BendStep = 0.005; // for each pixel

} // namespace

// The result says whether the event was used here. Presses choose what begins, moves carry it on,
// and releases end it.
bool YEnvelopeGraph::OnMouse(YGraphEditor& /*editor*/, const YSystemEvent& event)
{
    switch (event.kind) {
    case YSystemEvent::LeftDown:
    case YSystemEvent::LeftDoubleClick:
        // Tested before the two kinds of press are told apart, so that a second quick press while
        // drawing goes on drawing and doesn't remove or insert a point.
        if (envelope_.drawingMode || event.Has(platform::ControlKey))
            return BeginStroke(Drag::Drawing, event.point);
        return event.kind == YSystemEvent::LeftDown ? PressLeft(event) : DoubleClick(event);
    case YSystemEvent::MiddleDown:
    case YSystemEvent::MiddleDoubleClick:
        return BeginStroke(Drag::Drawing, event.point);
    case YSystemEvent::RightDown:
    case YSystemEvent::RightDoubleClick:
        // A plain right press is left alone; its menu opens on the release.
        return event.Has(platform::ControlKey) && BeginStroke(Drag::Erasing, event.point);
    case YSystemEvent::MouseMove:
        return ContinueDrag(event);
    case YSystemEvent::LeftUp:
        // The rectangle has to be applied while drag_ still says Selection, because EndDrag below
        // resets it.
        if (drag_ == Drag::Selection)
            SelectInRectangle(event.Has(platform::ShiftKey));
        [[fallthrough]];
    case YSystemEvent::MiddleUp: {
        // Read before EndDrag, which sets drag_ to None.
        const bool wasDragging = drag_ != Drag::None;
        EndDrag();
        return wasDragging;
    }
    case YSystemEvent::RightUp:
        // The release that ends an erasing stroke must not open the menu as well, and neither does
        // one with Ctrl or Shift held.
        if (drag_ != Drag::None || event.Has(platform::ControlKey | platform::ShiftKey)) {
            EndDrag();
            return true;
        }
        return OpenMenuAt(event.point);
    case YSystemEvent::MouseWheel:
        return !envelope_.drawingMode && ChangeSmoothing(event);
    case YSystemEvent::KeyDown:
        return PressKey(event);
    case YSystemEvent::KeyUp:
        // A release is taken when the press of the same key was. The exchange forgets the key at
        // the first release, whichever key that is.
        return takenKey_ && std::exchange(takenKey_, 0) == event.key;
    default:
        return false;
    }
}

std::optional<YStdCursor> YEnvelopeGraph::GetCursorType(const YGraphEditor& /*editor*/, YPoint point)
{
    // Indexed by Thing, so the entries must keep the order of that enum.
    static constexpr YStdCursor ByThing[] = {YStdCursor::Arrow,          YStdCursor::Move,
                                             YStdCursor::Link,           YStdCursor::ArrowLeftRight,
                                             YStdCursor::ArrowLeftRight, YStdCursor::ArrowUpDown};
    // During a drag the cursor belongs to the drag, even when the pointer has moved off the thing
    // or over another.
    switch (drag_) {
    case Drag::None:
        break;
    case Drag::Selection:
        return YStdCursor::Arrow;
    case Drag::Points:
        return YStdCursor::Move;
    case Drag::Curvature:
        return YStdCursor::Link;
    case Drag::Segment:
        return YStdCursor::ArrowUpDown;
    case Drag::LeftSmoothing:
    case Drag::RightSmoothing:
        return YStdCursor::ArrowLeftRight;
    case Drag::Drawing:
        return YStdCursor::Pen;
    case Drag::Erasing:
        return YStdCursor::Eraser;
    }
    if (envelope_.drawingMode || YControl::GetModifierKeys() & platform::ControlKey)
        return YStdCursor::Pen; // also over points: a press draws there
    // Looks for free things only, as PressLeft does, so the cursor doesn't promise a drag that a
    // press would refuse.
    return ByThing[static_cast<size_t>(FindThing(point, true).thing)];
}

// --- Presses and keys

bool YEnvelopeGraph::BeginStroke(Drag drag, YPoint pointer)
{
    // Sets lastPointer_ to the pointer, so the call below sees a stroke without length and already
    // works at the place of the press.
    BeginDrag(drag, -1, pointer, false);
    drag == Drag::Drawing ? DrawPoints(pointer) : ErasePoints(pointer);
    return true;
}

bool YEnvelopeGraph::PressLeft(const YSystemEvent& event)
{
    const Hit hit = FindThing(event.point, true);
    const bool isFine = event.Has(platform::ShiftKey);
    switch (hit.thing) {
    case Thing::Point: {
        const bool isSelected = envelope_.points[hit.index].Has(YEnvelopePoint::Selected);
        // GetTargets gives the selected points here, as at least this one is selected. An
        // unselected point moves alone and leaves the selection as it is.
        movedPoints_ = isSelected ? GetTargets() : std::vector<int>{hit.index};
        BeginDrag(Drag::Points, hit.index, event.point, isFine);
        break;
    }
    case Thing::CurvatureHandle:
        BeginDrag(Drag::Curvature, hit.index, event.point, false);
        break;
    case Thing::LeftSmoothing:
        BeginDrag(Drag::LeftSmoothing, hit.index, event.point, false);
        break;
    case Thing::RightSmoothing:
        BeginDrag(Drag::RightSmoothing, hit.index, event.point, false);
        break;
    case Thing::Segment:
        // A segment is moved by its two end points.
        movedPoints_ = {hit.index, hit.index + 1};
        BeginDrag(Drag::Segment, hit.index, event.point, isFine);
        break;
    case Thing::None:
        BeginDrag(Drag::Selection, -1, event.point, false);
        // The corners are kept as values, not pixels, so they can be compared with points
        // directly.
        selectionStart_ = selectionEnd_ = mapping_.GetValue({double(event.point.x), double(event.point.y)});
        if (!isFine) // with Shift, more are added
            envelope_.DeselectAll();
        break;
    }
    Invalidate();
    return true;
}

// Tries the things from small to large: a point is removed, a bend or a smoothing goes back to
// zero, and elsewhere a new point is inserted.
bool YEnvelopeGraph::DoubleClick(const YSystemEvent& event)
{
    EndDrag();
    const int point = FindPoint(event.point, true);
    // Only a removal that Change reports as made ends the double click here. Otherwise the search
    // goes on with the handles.
    if (point >= 0 && Change([&](YEnvelope& envelope) { RemovePoints(envelope, {point}, false); }))
        return true;
    if (const int segment = FindCurvatureHandle(event.point, true); segment >= 0) {
        Change([&](YEnvelope& envelope) { envelope.points[segment].c = envelope.points[segment].cx = 0; });
        return true;
    }
    if (const Hit smoothing = FindSmoothing(event.point, true); smoothing.index >= 0) {
        Change([&](YEnvelope& envelope) {
            envelope.points[smoothing.index].smoothX1 = envelope.points[smoothing.index].smoothX2 = 0;
        });
        return true;
    }
    if (envelope_.points.Count() >= maxPointCount)
        return true;
    // The new point follows the pointer until the release.
    envelope_.DeselectAll();
    // Set before the insertion, so that Change already runs as part of the drag that follows.
    drag_ = Drag::Points;
    const YPointF place = {SnapX(mapping_.GetX(event.point.x)), SnapY(mapping_.GetY(event.point.y))};
    int inserted = 0;
    Change([&](YEnvelope& envelope) { inserted = InsertPointAt(envelope, place); });
    movedPoints_ = {inserted};
    // Comes after the insertion because it copies the points: the copy must contain the new one
    // for the index to fit.
    BeginDrag(Drag::Points, inserted, event.point, event.Has(platform::ShiftKey));
    return true;
}

bool YEnvelopeGraph::PressKey(const YSystemEvent& event)
{
    // The count matters: with nothing selected GetTargets returns all points, and Delete would be
    // aimed at the whole curve.
    if (event.key == platform::KeyDelete && envelope_.CountSelected() > 0) {
        const std::vector<int> selected = GetTargets();
        takenKey_ = event.key;
        // A drag holds indices into the points, which removing would shift, so it has to end
        // first.
        EndDrag();
        Change([&](YEnvelope& envelope) { RemovePoints(envelope, selected, true); });
        return true;
    }
    if (event.key == 'A' && event.Has(platform::ControlKey)) {
        takenKey_ = event.key;
        envelope_.SelectAll();
        Invalidate();
        return true;
    }
    return false;
}

bool YEnvelopeGraph::OpenMenuAt(YPoint pointer)
{
    // In drawing mode the things under the pointer don't count, and the menu is for the selection
    // or all points. Otherwise locked things are found too, unlike on a left press.
    const Hit hit = envelope_.drawingMode ? Hit() : FindThing(pointer, false);
    const bool isOnPoint = hit.thing == Thing::Point;
    if (hit.thing == Thing::None || (isOnPoint && envelope_.points[hit.index].Has(YEnvelopePoint::Selected)))
        ShowMenu(pointer, GetTargets(), !isOnPoint);
    else if (hit.thing == Thing::Segment)
        ShowMenu(pointer, {hit.index, hit.index + 1}, true);
    else
        ShowMenu(pointer, {hit.index}, !isOnPoint);
    return true;
}

void YEnvelopeGraph::ShowMenu(YPoint pointer, std::vector<int> targets, bool allowsInsert)
{
    // The graph owns the menu, and assigning a new one destroys the one before.
    menu_ = std::make_unique<YEnvelopeGraphMenu>(*this, pointer, std::move(targets), allowsInsert);
    menu_->Open();
}

// --- Dragging

void YEnvelopeGraph::BeginDrag(Drag drag, int index, YPoint pointer, bool isFine)
{
    // drag_ and dragIndex_ must be set before GetGrabbedPlace below, which reads both.
    drag_ = drag;
    dragIndex_ = index;
    lastPointer_ = pointer;
    // MovePoints adds the whole move to these positions, so a point pushed against a limit comes
    // back exactly when the pointer does.
    pointsAtStart_ = envelope_.points;
    moved_ = {};
    // Selections and strokes hold nothing, so they need neither way_ nor grabbed_.
    if (index < 0)
        return;
    way_ = {};
    // A segment is held where the pointer's x meets the curve. GetGrabbedPlace can't give that
    // start, since for a segment it builds on grabbed_ itself.
    grabbed_ = drag == Drag::Segment ? YPointF{mapping_.GetX(pointer.x), GetValueAt(mapping_.GetX(pointer.x))}
                                     : GetGrabbedPlace();
    way_.Begin(mapping_, pointer, grabbed_, isFine);
}

// Does nothing without a drag, so callers needn't check first.
void YEnvelopeGraph::EndDrag()
{
    if (drag_ == Drag::None)
        return;
    // Cleared before Tell, so that a call back into EndDrag from there would return at once.
    drag_ = Drag::None;
    dragIndex_ = -1;
    if (isChangePending_)
        Tell();
    TellGestureEnd();
    Invalidate();
}

// Where the held thing is now, in values. It gives the start of a drag, and bends and smoothing
// ask again at each move because their handles shift with the edit.
YPointF YEnvelopeGraph::GetGrabbedPlace() const
{
    if (dragIndex_ < 0)
        return {};
    const YEnvelopePoint& point = envelope_.points[dragIndex_];
    double left, right;
    switch (drag_) {
    case Drag::Curvature:
        return GetCurvatureHandle(dragIndex_);
    case Drag::LeftSmoothing:
    case Drag::RightSmoothing:
        envelope_.GetSmoothingRange(dragIndex_, left, right);
        return {drag_ == Drag::LeftSmoothing ? left : right, point.y};
    case Drag::Segment:
        // Only the height is added, as LimitMove allows a segment no sideways move.
        return {grabbed_.x, grabbed_.y + moved_.y};
    default:
        return {point.x, point.y};
    }
}

bool YEnvelopeGraph::ContinueDrag(const YSystemEvent& event)
{
    if (drag_ == Drag::None)
        return false;
    if (event.point == lastPointer_)
        return true;
    switch (drag_) {
    case Drag::Selection:
        selectionEnd_ = mapping_.GetValue({double(event.point.x), double(event.point.y)});
        Invalidate();
        break;
    case Drag::Points:
    case Drag::Segment:
        MovePoints(event);
        break;
    case Drag::Curvature:
        MoveCurvature(event.point);
        break;
    case Drag::Drawing:
        DrawPoints(event.point);
        break;
    case Drag::Erasing:
        ErasePoints(event.point);
        break;
    // None has returned above, so only the two smoothing drags are left.
    default:
        MoveSmoothing(event.point);
        break;
    }
    // Must come after the handlers: bends and strokes work with the distance from the previous
    // event.
    lastPointer_ = event.point;
    return true;
}

// Of points on top of each other the one goes with the hand that can.
void YEnvelopeGraph::ChooseFromStack(YPoint pointer)
{
    const auto getPixel = [this](int index) {
        return mapping_.GetPixel({pointsAtStart_[index].x, pointsAtStart_[index].y});
    };
    // Candidates are points that may move sideways and whose starting pixels are stacked with
    // those of the held one.
    const int chosen = way_.ChooseFromStack(pointer, dragIndex_, pointsAtStart_.Count(), [&](int index) {
        return !pointsAtStart_[index].Has(YEnvelopePoint::FixedX | YEnvelopePoint::Locked) &&
               YGraphDrag::IsStacked(getPixel(index), getPixel(dragIndex_));
    });
    if (chosen == dragIndex_)
        return;
    // The point held so far goes back to its start, or it would keep the part of the move made
    // before the change of hands.
    Change([this](YEnvelope& envelope) { envelope.points[dragIndex_] = pointsAtStart_[dragIndex_]; });
    dragIndex_ = chosen;
    movedPoints_ = {chosen};
    grabbed_ = GetGrabbedPlace();
}

void YEnvelopeGraph::MovePoints(const YSystemEvent& event)
{
    if (drag_ == Drag::Points && movedPoints_.size() == 1)
        ChooseFromStack(event.point);
    const bool isFine = event.Has(platform::ShiftKey);
    // The way goes on from where the held thing is now, the start plus the limited move, not from
    // where the pointer would have taken it.
    YPointF target =
        way_.Move(mapping_, event.point, {grabbed_.x + moved_.x, grabbed_.y + moved_.y}, isFine, {FineStep, FineStep});
    // Only the held place snaps, and the other points keep their distance to it. Held at 0.3 and
    // snapped to 0.5, it moves by 0.2, and a selected point at 0.6 goes to 0.8.
    if (!isFine)
        target = {SnapX(target.x), SnapY(target.y)};
    moved_ = LimitMove({target.x - grabbed_.x, target.y - grabbed_.y});
    Change([&](YEnvelope& envelope) {
        for (const int index : movedPoints_) {
            const YEnvelopePoint& start = pointsAtStart_[index];
            YEnvelopePoint& point = envelope.points[index];
            if (point.Has(YEnvelopePoint::Locked))
                continue;
            if (!point.Has(YEnvelopePoint::FixedX))
                point.x = start.x + moved_.x;
            if (!point.Has(YEnvelopePoint::FixedY))
                point.y = start.y + moved_.y;
        }
    });
}

// The points stop before the next one that stays. Up and down, the one that is held stops at the edge.
YPointF YEnvelopeGraph::LimitMove(YPointF move) const
{
    // Whether a point takes part sideways. A selected one with a fixed x or a lock counts as an
    // obstacle, like those that aren't selected.
    const auto isMoving = [this](int index) {
        return !pointsAtStart_[index].Has(YEnvelopePoint::FixedX | YEnvelopePoint::Locked) &&
               std::find(movedPoints_.begin(), movedPoints_.end(), index) != movedPoints_.end();
    };
    if (drag_ == Drag::Segment) {
        const double low = std::min(pointsAtStart_[dragIndex_].y, pointsAtStart_[dragIndex_ + 1].y);
        const double high = std::max(pointsAtStart_[dragIndex_].y, pointsAtStart_[dragIndex_ + 1].y);
        // The segment may go on until its farther end reaches the edge. In a range of 0 to 1 with
        // ends at 0.2 and 0.6, the move can be from -0.6 to 0.8.
        return {0, std::clamp(move.y, envelope_.minY - high, envelope_.maxY - low)};
    }
    const YEnvelopePoint& held = pointsAtStart_[dragIndex_];
    move.y =
        held.Has(YEnvelopePoint::FixedY) ? 0 : std::clamp(move.y, envelope_.minY - held.y, envelope_.maxY - held.y);
    // When the held point can't go sideways, the others don't either.
    if (!isMoving(dragIndex_))
        return {0, move.y};
    // Starts with the full width both ways, which the loop narrows.
    double lowest = envelope_.minX - envelope_.maxX;
    double highest = -lowest;
    const int count = pointsAtStart_.Count();
    for (int i = 0; i < count; ++i) {
        if (!isMoving(i))
            continue;
        const double x = pointsAtStart_[i].x;
        // A neighbour that moves along sets no new limit, since the term comes out as lowest
        // again. With 0.4 and 0.5 moving between fixed 0.1 and 0.8, the move is limited to -0.3
        // and 0.3, less the gap.
        lowest = std::max(lowest, (i == 0            ? envelope_.minX
                                   : isMoving(i - 1) ? x + lowest
                                                     : pointsAtStart_[i - 1].x + Gap) -
                                      x);
        highest = std::min(highest, (i + 1 == count    ? envelope_.maxX
                                     : isMoving(i + 1) ? x + highest
                                                       : pointsAtStart_[i + 1].x - Gap) -
                                        x);
    }
    // Between neighbours in the same place lowest is Gap and highest -Gap. There is no room then,
    // and std::clamp must not be called with crossed bounds.
    move.x = lowest > highest ? 0 : std::clamp(move.x, lowest, highest);
    return move;
}

void YEnvelopeGraph::MoveCurvature(YPoint pointer)
{
    const YPointF target = way_.Move(mapping_, pointer, GetGrabbedPlace(), false, {});
    Change([&](YEnvelope& envelope) {
        YEnvelopePoint& point = envelope.points[dragIndex_];
        const YEnvelopePoint& next = envelope.points[dragIndex_ + 1];
        const int classes = EnvelopePointTypeInfos[point.type].classes;
        // A handle off the curve follows the pointer, by the reverse of the formula in
        // GetCurvatureHandle. One on the curve bends it by the pixels moved.
        const bool isPulled = !(classes & YEnvelopePointTypeInfo::HasHandleOnCurve);
        // In a flat segment the handle can't show where it is pulled.
        if (classes & YEnvelopePointTypeInfo::UsesCX && next.x > point.x)
            point.cx = std::clamp(2 * (target.x - point.x) / (next.x - point.x) - 1, -1.0, 1.0);
        // Heights 0.2 and 0.6 with the pointer at 0.5 give 2 * 0.3 / 0.4 - 1 = 0.5. Nearly equal
        // heights would make the division useless.
        if (isPulled && std::abs(next.y - point.y) > 1e-9) {
            point.c = std::clamp(2 * (target.y - point.y) / (next.y - point.y) - 1, -1.0, 1.0);
            return;
        }
        // Pixels count downwards, so this is positive when the pointer goes up.
        const int up = lastPointer_.y - pointer.y;
        // Adds to the current bend. Ten pixels up give 0.05 more, or 0.05 less for a handle on the
        // curve of a rising segment.
        point.c = std::clamp(point.c + BendStep * (!isPulled && next.y > point.y ? -up : up), -1.0, 1.0);
    });
}

void YEnvelopeGraph::MoveSmoothing(YPoint pointer)
{
    const double x = way_.Move(mapping_, pointer, GetGrabbedPlace(), false, {}).x;
    double left, right;
    envelope_.GetPointRange(dragIndex_, left, right);
    const bool isLeft = drag_ == Drag::LeftSmoothing;
    const double from = envelope_.points[dragIndex_].x;
    // Negative on the left side, as is x - from there, so the quotient is a positive share on
    // both. A point at 0.5 with its limit at 0.1, pulled to 0.4, gets 0.25.
    const double length = (isLeft ? left : right) - from;
    // No room on this side, and nothing to divide by.
    if (length == 0)
        return;
    const double size = std::clamp((x - from) / length, 0.0, 1.0);
    Change([&](YEnvelope& envelope) {
        YEnvelopePoint& point = envelope.points[dragIndex_];
        const bool isBoth = point.Has(YEnvelopePoint::LockSides);
        if (isLeft || isBoth)
            point.smoothX1 = size;
        if (!isLeft || isBoth)
            point.smoothX2 = size;
    });
}

// Shift at the release decides here, but a press without Shift has already cleared the earlier
// selection. Flags are set directly, not through Change, as a selection is no edit to tell.
void YEnvelopeGraph::SelectInRectangle(bool keepsOthers)
{
    if (!keepsOthers)
        envelope_.DeselectAll();
    for (YEnvelopePoint& point : envelope_.points) {
        if (IsInSelectionRect(point))
            point.flags |= YEnvelopePoint::Selected;
    }
}
