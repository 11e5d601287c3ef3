/*
 * Finds what lies under the pointer and carries out the edits that add, draw, erase and smooth
 * points. The Find methods compare pixels, which mapping_ derives from the envelope's values, and
 * FindThing puts them in order of precedence for presses, cursor and menu. Edits turn the pointer
 * back into values, snap them where the grid is on, and go through Change. Strokes also rely on
 * lastPointer_ from the previous event to cover the columns that the pointer skipped. The searches
 * and snapping use the graph's editor for scale and grid, so it must be there.
 */
#include "graphs/envelope_graph.h"
#include "graphs/graph_editor.h"
#include "graphs/graph_hit.h"
#include "graphs/step_sequencer_editor.h"
#include "values/audio_names.h"
#include "values/rounding.h"

#include <algorithm>
#include <cmath>

namespace {

// Keeps a new point at the right edge just before the one that ends the curve.
constexpr double Gap = 1e-10; // between points

int GetClasses(const YEnvelopePoint& point)
{
    return EnvelopePointTypeInfos[point.type].classes;
}

int Round(double pixel)
{
    return ToInteger<int>(RoundHalfUp(pixel));
}

// The columns that a stroke has passed since its last event.
struct Span {
    int first;
    int last;

    // The column of the last event is left out, so a stroke doesn't remove the point it has just
    // set there, and three columns ahead are included. From 100 to 110 gives 101 to 113, and back
    // again 97 to 109. At rest, before says how many columns to the left count.
    Span(int x, int lastX, int before)
        : first(lastX < x ? lastX + 1 : x - (lastX > x ? 3 : before)), last(lastX > x ? lastX - 1 : x + 3)
    {
    }
    bool Contains(double pixel) const { return Round(pixel) >= first && Round(pixel) <= last; }
};

} // namespace

// --- What lies where

YPointF YEnvelopeGraph::GetPointPixel(int index) const
{
    return mapping_.GetPixel({envelope_.points[index].x, envelope_.points[index].y});
}

bool YEnvelopeGraph::HasCurvatureHandle(int segment) const
{
    return (GetClasses(envelope_.points[segment]) & (YEnvelopePointTypeInfo::UsesC | YEnvelopePointTypeInfo::UsesCX)) !=
           0;
}

YPointF YEnvelopeGraph::GetCurvatureHandle(int segment) const
{
    const YEnvelopePoint& from = envelope_.points[segment];
    const YEnvelopePoint& to = envelope_.points[segment + 1];
    // Off the curve the handle lies in the box between both points: in the middle at 0, on the
    // first point at -1 and on the second at 1. MoveCurvature reverses this formula, so both must
    // change together.
    if (!(GetClasses(from) & YEnvelopePointTypeInfo::HasHandleOnCurve))
        return {((1 - from.cx) * from.x + (1 + from.cx) * to.x) / 2, ((1 + from.c) * to.y + (1 - from.c) * from.y) / 2};
    // In an almost upright segment one x stands for many heights, so the middle is taken from the
    // two points.
    if (std::abs(from.x - to.x) < 1e-5)
        return {from.x, (from.y + to.y) / 2};
    const double x = (from.x + to.x) / 2;
    return {x, GetValueAt(x)};
}

int YEnvelopeGraph::FindPoint(YPoint pointer, bool onlyMovable) const
{
    YGraphHit hit(pointer, GetEditor()->ScaleX(5), GetEditor()->ScaleY(5));
    for (int i = 0; i < envelope_.points.Count(); ++i) {
        const YEnvelopePoint& point = envelope_.points[i];
        if (!onlyMovable || !(point.IsImmovable() || point.Has(YEnvelopePoint::Locked)))
            hit.Offer(i, GetPointPixel(i));
    }
    return hit.GetIndex();
}

int YEnvelopeGraph::FindCurvatureHandle(YPoint pointer, bool onlyFree) const
{
    YGraphHit hit(pointer, GetEditor()->ScaleX(4), GetEditor()->ScaleY(4));
    // The last point begins no segment, and GetCurvatureHandle reads the point after the given
    // one.
    for (int i = 0; i + 1 < envelope_.points.Count(); ++i) {
        // Only the first point's lock counts, because the bend is stored there.
        if (HasCurvatureHandle(i) && !(onlyFree && envelope_.points[i].Has(YEnvelopePoint::Locked)))
            hit.Offer(i, mapping_.GetPixel(GetCurvatureHandle(i)));
    }
    return hit.GetIndex();
}

YRect YEnvelopeGraph::GetSmoothingBar(int index) const
{
    const YGraphEditor& editor = *GetEditor();
    const YPointF at = GetPointPixel(index);
    const int reach = editor.ScaleX(8);
    // At least one pixel, however small the scale.
    const int half = std::max(1, editor.ScaleX(1));
    const int tick = editor.ScaleY(5);
    double left, right;
    envelope_.GetSmoothingRange(index, left, right);
    // Reaches at least 8 scaled pixels to both sides, so that a smoothing of zero can still be
    // grabbed. At scale 1 and pixel 100 that gives 91 to 109, while edges at 60 and 150 give 59 to
    // 151.
    return {std::min(Round(mapping_.GetPixelX(left)), Round(at.x) - reach) - half, Round(at.y) - tick,
            std::max(Round(mapping_.GetPixelX(right)), Round(at.x) + reach) + half, Round(at.y) + tick};
}

YEnvelopeGraph::Hit YEnvelopeGraph::FindSmoothing(YPoint pointer, bool onlyFree) const
{
    // The bars decide what is hit. The reach is huge so that a point is not turned down for being
    // far from the pointer on a long bar.
    YGraphHit hit(pointer, 1 << 20, 1 << 20);
    for (int i = 0; i < envelope_.points.Count() && envelope_.points.Count() > 1; ++i) {
        if (GetSmoothingBar(i).Contains(pointer.x, pointer.y) &&
            !(onlyFree && envelope_.points[i].Has(YEnvelopePoint::Locked)))
            hit.Offer(i, GetPointPixel(i));
    }
    if (hit.GetIndex() < 0)
        return {};
    // The side is told from the point's pixel, and exactly on it counts as right.
    const bool isLeft = pointer.x < GetPointPixel(hit.GetIndex()).x;
    return {isLeft ? Thing::LeftSmoothing : Thing::RightSmoothing, hit.GetIndex()};
}

int YEnvelopeGraph::FindSegment(YPoint pointer, bool onlyFree) const
{
    const double x = mapping_.GetX(pointer.x);
    const int segment = envelope_.FindSegment(x);
    if (segment < 0 || segment + 1 >= envelope_.points.Count())
        return -1;
    // Measured straight up and down at the pointer's x, not as the shortest distance to the curve.
    if (std::abs(mapping_.GetPixelY(GetValueAt(x)) - pointer.y) > GetEditor()->ScaleY(2) + 0.5)
        return -1;
    // Dragging a segment moves both ends, so a lock on either one holds it.
    const bool isLocked = envelope_.points[segment].Has(YEnvelopePoint::Locked) ||
                          envelope_.points[segment + 1].Has(YEnvelopePoint::Locked);
    return onlyFree && isLocked ? -1 : segment;
}

// Small things come before those they lie on: a point sits within its own smoothing bar, and
// handles may lie on the curve, which would otherwise take the press.
YEnvelopeGraph::Hit YEnvelopeGraph::FindThing(YPoint pointer, bool onlyFree) const
{
    if (const int point = FindPoint(pointer, onlyFree); point >= 0)
        return {Thing::Point, point};
    if (const int handle = FindCurvatureHandle(pointer, onlyFree); handle >= 0)
        return {Thing::CurvatureHandle, handle};
    if (const Hit smoothing = FindSmoothing(pointer, onlyFree); smoothing.index >= 0)
        return smoothing;
    if (const int segment = FindSegment(pointer, onlyFree); segment >= 0)
        return {Thing::Segment, segment};
    return {};
}

// --- Adding and removing points

double YEnvelopeGraph::SnapX(double x) const
{
    const double width = envelope_.maxX - envelope_.minX;
    // The grid works on shares of the width. In a range of 0 to 4, an x of 1.1 is 0.275, which a
    // grid of quarters makes 0.25, so the result is 1.
    return envelope_.snapToGridX ? envelope_.minX + width * GetEditor()->SnapToGridX((x - envelope_.minX) / width) : x;
}

double YEnvelopeGraph::SnapY(double y) const
{
    const double height = envelope_.maxY - envelope_.minY;
    return envelope_.snapToGridY ? envelope_.minY + height * GetEditor()->SnapToGridY((y - envelope_.minY) / height)
                                 : y;
}

// Behind points in the same place, but before the one that ends the curve.
int YEnvelopeGraph::InsertPointAt(YEnvelope& envelope, YPointF place) const
{
    YArray<YEnvelopePoint>& points = envelope.points;
    YEnvelopePoint point;
    point.x = std::clamp(place.x, envelope.minX, envelope.maxX);
    point.y = std::clamp(place.y, envelope.minY, envelope.maxY);
    int index = 0;
    while (index < points.Count() && points[index].x <= point.x)
        ++index;
    // With points at 0, 0.5 and 1 and a place at 1, the index goes from 3 back to 2 and x becomes
    // 1 - Gap, so the old point still ends the curve.
    if (index > 0 && index == points.Count() && points[index - 1].x >= envelope.maxX)
        point.x = points[--index].x - Gap;
    if (!points.IsEmpty()) {
        // The point before serves as model, or the first one when the new point comes ahead of it.
        const YEnvelopePoint& model = points[std::max(0, index - 1)];
        const int copied = YEnvelopePoint::LockSides | YEnvelopePoint::Proportional;
        point.type = model.type;
        point.smoothingType = model.smoothingType;
        // Selection, locks and fixed directions are not taken over, so the new point can be moved.
        point.flags = static_cast<uint8_t>(model.flags & copied);
    }
    return points.Insert(index, point);
}

void YEnvelopeGraph::InsertPoint(YPoint pointer)
{
    // Checked here because InsertPointAt itself knows no limit.
    if (envelope_.points.Count() >= maxPointCount)
        return;
    const YPointF place = {SnapX(mapping_.GetX(pointer.x)), SnapY(mapping_.GetY(pointer.y))};
    Change([&](YEnvelope& envelope) { InsertPointAt(envelope, place); });
}

void YEnvelopeGraph::DrawSteps(YPoint pointer)
{
    if (steps_.count == 0) {
        steps_.count = 8;
        steps_.heights.fill(static_cast<float>(fillBase));
    }
    // The modal window handles events while it is open, and the graph may be destroyed by then.
    // After it closes, self has to be tested before a member is touched.
    const YWatch<YGraph> self = this;
    Steps steps = steps_; // the graph may go meanwhile
    YStepSequencerEditor window(GetEditor(), "EnvelopeStepSequencerEditor", &steps.count, steps.heights.data());
    window.SetRange(envelope_.minY, envelope_.maxY, fillBase);
    if (window.ShowModal(GetEditor()) != static_cast<int>(YModalValue::OK) || !self || !GetEditor())
        return;
    // Only now, so that a cancelled window leaves the remembered steps alone.
    steps_ = steps;
    Change([&](YEnvelope& envelope) {
        envelope.points.Clear();
        // When more points are required than there are steps, the last step is repeated. Four
        // steps with a minimum of six, in 0 to 1, give 0, 0.25, 0.5 and three times 0.75.
        for (int i = 0; i < std::max(minPointCount, std::min(steps.count, maxPointCount)); ++i) {
            const int step = std::min(i, steps.count - 1);
            YEnvelopePoint point;
            point.x = envelope.minX + double(step) / steps.count * (envelope.maxX - envelope.minX);
            point.y = steps.heights[static_cast<size_t>(step)];
            point.type = YEnvelopePoint::Stairs;
            envelope.points.Add(point);
        }
    });
    ShowMenu(pointer, GetTargets(), true);
}

// Straight strokes leave two points, not a hundred.
void YEnvelopeGraph::DropPointOnLine(YEnvelope& envelope, int inserted, YPoint pointer, int direction) const
{
    // Looks back against the stroke: going right, the points before the inserted one are tested,
    // going left those after it.
    const int step = direction > 0 ? -1 : 1;
    const int between = inserted + step;
    const int from = between + step;
    if (direction == 0 || from < 0 || from >= envelope.points.Count())
        return;
    const YEnvelopePoint& point = envelope.points[between];
    if (point.Has(YEnvelopePoint::FixedX | YEnvelopePoint::FixedY | YEnvelopePoint::Locked))
        return;
    const YPointF a = mapping_.GetPixel({envelope.points[from].x, envelope.points[from].y});
    const YPointF b = mapping_.GetPixel({point.x, point.y});
    // Would divide by zero below.
    if (a.x == pointer.x)
        return;
    // The height in pixels of the line from the point before to the pointer, at the tested point's
    // column. From (100, 50) to (110, 60), column 105 gives 55, so a point at 55.3 is dropped and
    // one at 56 stays.
    const double line = a.y + (pointer.y - a.y) * (b.x - a.x) / (pointer.x - a.x);
    if (std::abs(line - b.y) < 0.5)
        envelope.points.RemoveAt(between);
}

void YEnvelopeGraph::DrawPoints(YPoint pointer)
{
    // Beside the curve a stroke goes on along its end.
    const int left = Round(mapping_.GetPixelX(envelope_.minX));
    const int right = Round(mapping_.GetPixelX(envelope_.maxX));
    pointer.x = std::clamp(pointer.x, left, right);
    const YPoint last = {std::clamp(lastPointer_.x, left, right), lastPointer_.y};
    Span span(pointer.x, last.x, 3);
    // On a grid the span is moved to the lines it snaps to, with a pixel to spare for rounding, so
    // that points standing on those lines are found.
    if (envelope_.snapToGridX) {
        span.first = Round(mapping_.GetPixelX(SnapX(mapping_.GetX(span.first)))) - 1;
        span.last = Round(mapping_.GetPixelX(SnapX(mapping_.GetX(span.last)))) + 1;
    }
    span.first = std::max(span.first, left);
    span.last = std::min(span.last, right);
    const YPointF place = {SnapX(mapping_.GetX(pointer.x)), SnapY(mapping_.GetY(pointer.y))};
    // Points that stay take the heights of the straight line from the last event, and those of the same column follow
    // the pointer.
    const bool isInColumn = place.x == SnapX(mapping_.GetX(last.x));
    const auto getHeight = [&](double x) {
        // Also covers equal pixel columns, for which the division below would be by zero.
        if (isInColumn)
            return place.y;
        // From column 100 to 110, a point at 104 gets 0.4 of the way. The limit is for points in
        // the columns ahead of the pointer.
        const double part = (mapping_.GetPixelX(x) - last.x) / (pointer.x - last.x);
        return SnapY(mapping_.GetY(std::lerp(last.y, pointer.y, std::clamp(part, 0.0, 1.0))));
    };
    Change([&](YEnvelope& envelope) {
        // Points that give way are replaced by the stroke. On a grid none do: they keep their
        // places and only change height.
        const auto gives = [&](const YEnvelopePoint& point) {
            return !envelope.snapToGridX &&
                   !point.Has(YEnvelopePoint::FixedX | YEnvelopePoint::FixedY | YEnvelopePoint::Locked);
        };
        const auto isPassed = [&](const YEnvelopePoint& point) { return span.Contains(mapping_.GetPixelX(point.x)); };
        // A passed point that stays takes the height itself, so no new one is set beside it.
        const bool needsPoint =
            std::none_of(envelope.points.begin(), envelope.points.end(),
                         [&](const YEnvelopePoint& point) { return isPassed(point) && !gives(point); });
        // Backwards, because removing shifts the points behind.
        for (int i = envelope.points.Count() - 1; i >= 0; --i) {
            YEnvelopePoint& point = envelope.points[i];
            if (!isPassed(point))
                continue;
            // Counts the point still to be inserted. With a minimum of two and two points there,
            // one may go if a new one follows.
            if (gives(point) && envelope.points.Count() + needsPoint > minPointCount)
                envelope.points.RemoveAt(i);
            else if (!point.Has(YEnvelopePoint::FixedY | YEnvelopePoint::Locked))
                point.y = getHeight(point.x);
        }
        if (!needsPoint || envelope.points.Count() >= maxPointCount)
            return;
        const int inserted = InsertPointAt(envelope, place);
        // The new point may only make another one superfluous when the minimum still holds
        // afterwards.
        if (envelope.points.Count() > minPointCount)
            DropPointOnLine(envelope, inserted, pointer, pointer.x - last.x);
    });
}

void YEnvelopeGraph::ErasePoints(YPoint pointer)
{
    // With 0 before it, a press erases from its own column to three further right.
    const Span span(pointer.x, lastPointer_.x, 0);
    std::vector<int> passed;
    for (int i = 0; i < envelope_.points.Count(); ++i) {
        if (span.Contains(GetPointPixel(i).x))
            passed.push_back(i);
    }
    // Locked points stay, unlike with the Delete key.
    Change([&](YEnvelope& envelope) { RemovePoints(envelope, passed, false); });
}

// By the wheel over a point, which stands for the selection when it belongs to it.
bool YEnvelopeGraph::ChangeSmoothing(const YSystemEvent& event)
{
    const Hit hit = FindSmoothing(event.point, false);
    if (hit.index < 0)
        return false;
    const bool isSelected = envelope_.points[hit.index].Has(YEnvelopePoint::Selected);
    const std::vector<int> changed = isSelected ? GetTargets() : std::vector<int>{hit.index};
    // Twenty steps of the wheel go from none to full.
    const double change = event.GetWheelSteps() * 0.05;
    Change([&](YEnvelope& envelope) {
        for (const int index : changed) {
            YEnvelopePoint& point = envelope.points[index];
            point.smoothX1 = std::clamp(point.smoothX1 + change, 0.0, 1.0);
            // Locked sides both take the new left value, even if they differed: 0.2 and 0.6 become
            // 0.25 and 0.25 after one step.
            point.smoothX2 =
                point.Has(YEnvelopePoint::LockSides) ? point.smoothX1 : std::clamp(point.smoothX2 + change, 0.0, 1.0);
        }
    });
    // The wheel counts as used over a bar even when the values are already at their limit.
    return true;
}
