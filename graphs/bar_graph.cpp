/*
 * Shows an array of shared numbers as bars and lets the mouse write into it. PrepareMapping works
 * out the width and the mapping on which painting and hit testing both rest, so it has to run
 * before them. A stroke starts in OnMouse, goes through DrawTo for each movement and ends in
 * EndDrag; in between, the last pointer position links one event to the next.
 */
#include "graphs/bar_graph.h"

#include "graphics/drawer.h"
#include "graphs/graph_editor.h"
#include "values/rounding.h"
#include "values/value_ref.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr double NarrowestBar = 2;

} // namespace

int YBarGraph::GetCount() const
{
    // The owner may change the count between two calls, which is why the loops below keep one copy
    // of it and check bar numbers against that.
    return LoadShared(*count_);
}

void YBarGraph::PrepareMapping(const YGraphEditor& editor)
{
    const YRect& rect = editor.GetGraphRect();
    const YGraphRange& view = editor.GetView();
    // The view is a part of the range from 0 to 1: a quarter of it on 400 pixels makes all bars
    // together 1600 pixels wide. A width of 0 stops painting and drawing, so the old mapping is
    // not used meanwhile.
    width_ = editor.HasRoom() ? rect.Width() / view.Width() : 0;
    // Bars reach from edge to edge: the last column belongs to the last one.
    if (editor.HasRoom())
        mapping_ = {{rect.left, rect.top - 1, rect.right + 1, rect.bottom},
                    YGraphRange{0, 1, minimum, maximum}.GetPart(view)};
}

bool YBarGraph::HasRoomForBars() const
{
    const int count = GetCount();
    // The count is tested first because it is the divisor. On 1600 pixels 800 bars still show, 801
    // do not.
    return count > 0 && width_ / count >= NarrowestBar;
}

void YBarGraph::Paint(YGraphEditor& editor, YDrawer& drawer)
{
    if (!HasRoomForBars())
        return;
    const YRect& rect = editor.GetGraphRect();
    const YDrawerClip clip(drawer, rect);
    const YColor color = GetColor(drawer);
    const int count = GetCount();
    const auto getRow = [&](double value) {
        return std::clamp(ToInteger<int>(std::ceil(mapping_.GetPixelY(value))), rect.top, rect.bottom);
    };
    // A bar ends one column before the next one starts, so there are neither gaps nor overlaps:
    // edges at 10.6 and 14.2 give columns 10 to 13.
    const auto getColumn = [&](int bar) { return ToInteger<int>(std::floor(mapping_.GetPixelX(double(bar) / count))); };
    const int baseRow = getRow(base);
    // Only the bars in view are visited. FindBar may answer -1 or the count, which the limits turn
    // into real bars.
    for (int i = std::max(0, FindBar(rect.left)); i <= std::min(count - 1, FindBar(rect.right)); ++i) {
        // A value below the base makes the bar hang down from it, so the two rows have to be put
        // in order.
        const auto [top, bottom] = std::minmax({baseRow, getRow(LoadShared(values_[i]))});
        const YRect bar = {getColumn(i), top, getColumn(i + 1) - 1, bottom};
        const int opacity = i % 2 == 0 ? 100 : 80; // neighbours can be told apart
        drawer.FillRectangle(bar, color.Faded(opacity), YColorOp::Alphablend);
        if (isActive)
            drawer.Rectangle(bar, color, YColorOp::Alphablend);
    }
}

// --- Drawing by hand

int YBarGraph::FindBar(double pixel) const
{
    const int count = GetCount();
    // Limited before the conversion, as a pointer far outside could give a number too large for an
    // int. With 8 bars, 0.3 of the width is 2.4 and so bar 2.
    return ToInteger<int>(std::clamp(std::floor(mapping_.GetX(pixel) * count), -1.0, double(count)));
}

bool YBarGraph::SetBar(int index, double value)
{
    // Compared as a float because that is what is stored: a double such as 0.1 would differ from
    // its own stored value and seem to be a change each time.
    const auto stored = static_cast<float>(value);
    if (LoadShared(values_[index]) == stored)
        return false;
    StoreShared(values_[index], stored);
    return true;
}

// Bars that a quick stroke has passed take the values on the straight line.
void YBarGraph::DrawTo(YPoint pointer)
{
    const int first = FindBar(lastPointer_.x);
    const int last = FindBar(pointer.x);
    const int step = last < first ? -1 : 1;
    const int count = GetCount();
    // The bar under the last pointer was set by the event before, so a stroke from bar 3 to 6 sets
    // 4, 5 and 6, and back again 5, 4 and 3. If the pointer stays within a bar, that one is set
    // again.
    for (int bar = first == last ? first : first + step; bar != last + step; bar += step) {
        if (bar < 0 || bar >= count)
            continue;
        double row = pointer.y;
        if (bar != last) {
            const double middle = mapping_.GetPixelX((bar + 0.5) / count);
            // The two pointers are in different bars here, so their distance is not zero. From x
            // 10 to 50 and y 100 to 20, a bar with its middle at 30 gets row 60.
            const double part = (middle - lastPointer_.x) / (pointer.x - lastPointer_.x);
            row = lastPointer_.y + std::clamp(part, 0.0, 1.0) * (pointer.y - lastPointer_.y);
        }
        const double value = stroke_ == Stroke::Drawing ? mapping_.GetY(row) : base;
        // A bar that keeps its value neither begins a gesture nor posts an event.
        if (!SetBar(bar, std::clamp(value, minimum, maximum)))
            continue;
        TellGestureBegin();
        OnBarChanged.Post(YEventProcessor::Global(), {this, bar});
    }
    lastPointer_ = pointer;
    Invalidate();
}

bool YBarGraph::OnMouse(YGraphEditor& /*editor*/, const YSystemEvent& event)
{
    switch (event.kind) {
    case YSystemEvent::LeftDown:
    case YSystemEvent::LeftDoubleClick:
    case YSystemEvent::RightDown:
    case YSystemEvent::RightDoubleClick:
        if (!HasRoomForBars())
            return false;
        stroke_ = event.kind == YSystemEvent::LeftDown || event.kind == YSystemEvent::LeftDoubleClick
                      ? Stroke::Drawing
                      : Stroke::Resetting;
        // The stroke starts where the button went down. Otherwise DrawTo would draw a line from
        // the end of the previous stroke.
        lastPointer_ = event.point;
        DrawTo(event.point);
        return true;
    case YSystemEvent::MouseMove:
        if (stroke_ == Stroke::None || !HasRoomForBars())
            return false;
        DrawTo(event.point);
        return true;
    case YSystemEvent::LeftUp:
    case YSystemEvent::RightUp:
        // The release of either button ends the stroke; without a stroke the event is left to
        // others.
        if (stroke_ == Stroke::None)
            return false;
        EndDrag();
        return true;
    default:
        return false;
    }
}

void YBarGraph::EndDrag()
{
    stroke_ = Stroke::None;
    TellGestureEnd();
}
