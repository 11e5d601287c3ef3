/*
 * Keeps the points of a curve over x in order, edits them and stores them as XML. The list has to
 * stay ascending in x, because FindSegment, GetPointRange and RemoveDuplicates look only at
 * neighbours. SortPoints restores that order, and ValidatePoints also brings points into the
 * ranges and spreads the free ones. Loading an envelope ends with ValidatePoints, while
 * AddEndPoints and ScaleY leave that call to whoever uses them. Values come from a
 * YEnvelopeComputer that GetValue builds from the points.
 */
#include "dsp/envelope.h"

#include "dsp/envelope_computer.h"
#include "dsp/xml_storer.h"
#include "values/audio_names.h"

#include <algorithm>
#include <cmath>

int YEnvelopePoint::GetRepeatCount() const
{
    return static_cast<int>(std::clamp(std::floor(64 * c * c + 0.5), 1.0, 64.0));
}

int YEnvelope::FindSegment(double x) const
{
    // Zero equals the number of points here, so an empty list answers as if x lay past the last
    // point.
    if (points.IsEmpty())
        return 0;
    if (x >= points[points.Count() - 1].x)
        return points.Count();
    // With points at 0, 0.5 and 1, x = 0.5 gives 1 and x = -0.1 stays at -1. Of several points at
    // the same x, the last one is found.
    int index = -1;
    while (index + 1 < points.Count() && points[index + 1].x <= x)
        ++index;
    return index;
}

void YEnvelope::GetPointRange(int index, double& left, double& right) const
{
    // Finite because GetSmoothingRange multiplies the range by a smoothing that may be 0, and 0
    // times infinity is not a number.
    constexpr double unlimited = 1.7e308;
    const YEnvelopePoint& point = points[index];
    const bool hasLeft = index > 0;
    const bool hasRight = index + 1 < points.Count();
    // Half the distance lets the smoothed stretches of two neighbours meet midway without
    // overlapping.
    const double toLeft = hasLeft ? (point.x - points[index - 1].x) / 2 : unlimited;
    const double toRight = hasRight ? (points[index + 1].x - point.x) / 2 : unlimited;
    // For points at 0, 0.4 and 1, the middle one reaches from 0.2 to 0.6 here, but from 0.2 to 0.7
    // without the flag.
    if (point.Has(YEnvelopePoint::Proportional)) {
        left = point.x - std::min(toLeft, toRight);
        right = point.x + std::min(toLeft, toRight);
        return;
    }
    // At either end of the list the missing side mirrors the one that has a neighbour.
    left = point.x - (hasLeft ? toLeft : toRight);
    right = point.x + (hasRight ? toRight : toLeft);
}

void YEnvelope::GetSmoothingRange(int index, double& left, double& right) const
{
    double rangeLeft, rangeRight;
    GetPointRange(index, rangeLeft, rangeRight);
    const YEnvelopePoint& point = points[index];
    // Smoothing blends from the point itself at 0 to the full range at 1. At 0 the result is
    // exactly point.x, which SmoothCorners compares against.
    left = (1 - point.smoothX1) * point.x + point.smoothX1 * rangeLeft;
    right = (1 - point.RightSmoothing()) * point.x + point.RightSmoothing() * rangeRight;
}

double YEnvelope::GetValue(double x) const
{
    YEnvelopeComputer computer;
    computer.Build(*this);
    return computer.GetValue(x);
}

void YEnvelope::SortPoints()
{
    // At equal x an immovable point goes before movable ones; other ties keep their order, which
    // decides the direction of a vertical step.
    const auto isBefore = [](const YEnvelopePoint& a, const YEnvelopePoint& b) {
        return a.x != b.x ? a.x < b.x : a.IsImmovable() && !b.IsImmovable();
    };
    // Sorting allocates, and automation moves points while sound runs.
    if (!std::is_sorted(points.begin(), points.end(), isBefore))
        std::stable_sort(points.begin(), points.end(), isBefore);
}

void YEnvelope::ValidatePoints()
{
    constexpr double gap = 1e-10;
    const auto isFree = [](const YEnvelopePoint& point) {
        return !point.Has(YEnvelopePoint::FixedX | YEnvelopePoint::Locked);
    };
    // The upper bound must not fall below the lower one, or std::clamp has undefined behaviour.
    const double end = std::max(minX, maxX);
    // A free point at the same x as a fixed end point could be sorted behind it, so free points
    // are then held one gap short of the end.
    const bool isEndTaken = std::any_of(points.begin(), points.end(),
                                        [&](const YEnvelopePoint& point) { return !isFree(point) && point.x >= end; });
    for (YEnvelopePoint& point : points) {
        point.x = std::clamp(point.x, minX, isEndTaken && isFree(point) ? std::max(minX, end - gap) : end);
        point.y = std::clamp(point.y, minY, std::max(minY, maxY));
    }
    SortPoints();
    // Going backwards, each free point gives way to its right neighbour: three at 0.5 become 0.5 -
    // 2e-10, 0.5 - 1e-10 and 0.5.
    for (int i = points.Count() - 2; i >= 0; --i) {
        if (isFree(points[i]))
            points[i].x = std::max(std::min(points[i].x, points[i + 1].x - gap), minX);
    }
    // Points that the first pass piled up at minX are spread to the right again.
    for (int i = 1; i < points.Count(); ++i) {
        if (isFree(points[i]))
            points[i].x = std::max(points[i].x, points[i - 1].x + gap);
    }
    SortPoints(); // some may have had no room between two that are fixed
}

void YEnvelope::RemoveDuplicates()
{
    // The index stays put after a removal, so a whole run shrinks to its first point, whose
    // curvature and type survive. Only positions are compared.
    for (int i = 1; i < points.Count();) {
        const bool isSame =
            std::abs(points[i].x - points[i - 1].x) < 1e-50 && std::abs(points[i].y - points[i - 1].y) < 1e-50;
        if (isSame)
            points.RemoveAt(i);
        else
            ++i;
    }
}

int YEnvelope::CountSelected() const
{
    return static_cast<int>(std::count_if(points.begin(), points.end(),
                                          [](const auto& point) { return point.Has(YEnvelopePoint::Selected); }));
}

void YEnvelope::SelectAll()
{
    for (YEnvelopePoint& point : points)
        point.flags |= YEnvelopePoint::Selected;
}

void YEnvelope::DeselectAll()
{
    for (YEnvelopePoint& point : points)
        point.flags &= ~YEnvelopePoint::Selected;
}

void YEnvelope::DeleteSelected()
{
    // Backwards, so that a removal does not shift the points still to be visited. Being fixed on
    // either axis protects a point; Locked alone does not.
    for (int i = points.Count() - 1; i >= 0; --i) {
        if (points[i].Has(YEnvelopePoint::Selected) && !points[i].Has(YEnvelopePoint::FixedX | YEnvelopePoint::FixedY))
            points.RemoveAt(i);
    }
}

void YEnvelope::AddEndPoints(double yLeft, double yRight)
{
    // Both points are appended behind any existing ones, so a list that was not empty needs
    // sorting afterwards. Only x is fixed; y can still be moved.
    YEnvelopePoint point;
    point.flags |= YEnvelopePoint::FixedX;
    point.x = minX;
    point.y = yLeft;
    points.Add(point);
    point.x = maxX;
    point.y = yRight;
    points.Add(point);
}

void YEnvelope::ScaleY(double factor, bool alsoRange)
{
    for (YEnvelopePoint& point : points)
        point.y *= factor;
    // Without this, scaled points may lie outside the range until ValidatePoints clamps them.
    if (alsoRange) {
        minY *= factor;
        maxY *= factor;
    }
}

void YEnvelope::FitY()
{
    if (points.Count() < 2)
        return;
    const auto [lowest, highest] =
        std::minmax_element(points.begin(), points.end(), [](const auto& a, const auto& b) { return a.y < b.y; });
    // Copied first, since the iterators refer to points that the loop rewrites.
    const double low = lowest->y;
    const double high = highest->y;
    if (low >= high - 1e-20)
        return;
    for (int i = 1; i < points.Count(); ++i)
        points[i].y = (maxY - minY) / (high - low) * (points[i].y - low + minY);
}

void YEnvelope::Store(const YXMLStorer& storer)
{
    storer.Store("DrawingMode", drawingMode, false);
    storer.Store("SnapToGridX", snapToGridX, false);
    storer.Store("SnapToGridY", snapToGridY, false);
    storer.Store("OverrideUnitsX", overrideUnitsX, 0);
    storer.Store("OverrideUnitsY", overrideUnitsY, 0);
    // The flag itself is not stored, so it must be set the same way before reading as before
    // writing.
    if (storeRanges) {
        storer.Store("MinX", minX, 0);
        storer.Store("MinY", minY, 0);
        storer.Store("MaxX", maxX, 1);
        storer.Store("MaxY", maxY, 1);
    }
    // The points come after the ranges because ValidatePoints clamps them to the ranges just read.
    StorePointList(storer, points, "Point", true);
    if (!storer.writing)
        ValidatePoints();
}

void StorePointList(const YXMLStorer& storer, YArray<YEnvelopePoint>& points, const YString& name, bool clearFirst)
{
    if (storer.writing) {
        for (YEnvelopePoint& point : points)
            point.Store({true, storer.item.AddSubItem(name)});
        return;
    }
    // Without clearing, the points read are appended in document order; sorting is left to the
    // caller.
    if (clearFirst)
        points.Clear();
    YXMLItem::Iterator items(storer.item, name);
    while (YXMLItem* item = items.Next()) {
        YEnvelopePoint point;
        point.Store({false, *item});
        points.Add(point);
    }
}

void YEnvelopePoint::Store(const YXMLStorer& storer)
{
    YXMLItem& item = storer.item;
    storer.Store("x", x, 0);
    storer.Store("y", y, 0);
    storer.Store("c", c, 0);
    storer.Store("cx", cx, 0);
    // The default depends on c, so c is read first. A Mode3 point with c = 0.3 is written without
    // a type and read back as Mode3; changing this rule would change the meaning of such
    // documents.
    const int defaultType = std::abs(c) < 1e-50 ? Mode2 : Mode3;
    if (storer.writing) {
        if (type != defaultType)
            item.SetAttribute("Type", GetEnvelopePointTypeName(type));
        item.SetAttributeInt("Flags", flags);
        if (smoothingType != 0)
            item.SetAttribute("SmoothingType", GetEnvelopeSmoothingTypeName(smoothingType));
    } else {
        c = std::clamp(c, -1.0, 1.0);
        cx = std::clamp(cx, -1.0, 1.0);
        // GetCachedAttribute takes no name and relies on the HasAttribute call just before it, so
        // nothing may come between them.
        type = item.HasAttribute("Type") ? ParseEnvelopePointTypeName(item.GetCachedAttribute()) : defaultType;
        // Older documents know only whether a point is fixed.
        flags = static_cast<uint8_t>(item.HasAttribute("Flags")
                                         ? item.GetCachedAttribute().ToInteger()
                                         : item.GetAttribute("fixed", "0").ToInteger() | LockSides | Proportional);
        smoothingType = ParseEnvelopeSmoothingTypeName(item.GetAttribute("SmoothingType", ""));
    }
    storer.Store("SmoothX1", smoothX1, 0);
    smoothX1 = std::clamp(smoothX1, 0.0, 1.0);
    // Needs the flags read above. A locked right side is copied rather than stored.
    if (Has(LockSides))
        smoothX2 = smoothX1;
    else
        storer.Store("SmoothX2", smoothX2, 0);
    smoothX2 = std::clamp(smoothX2, 0.0, 1.0);
}
