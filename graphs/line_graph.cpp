/*
 * Shows a shared number as a vertical line and lets the mouse drag it. A press on the line begins
 * the drag, moves write the number and post OnChanged, and a release or a new variable ends it.
 * Drawing, hit test and dragging work with axis positions and go through ToAxis and FromAxis, so a
 * derived class changes the scale by these two alone.
 */
#include "graphs/line_graph.h"

#include "dsp/equalizer.h"
#include "graphs/graph_editor.h"
#include "values/rounding.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr double Lowest = YEqualizerBase::LowestX;
constexpr double Highest = YEqualizerBase::HighestX;

} // namespace

void YLineGraphVertical::SetValue(double* value)
{
    // Must come before the pointer is replaced: during a drag OnMouse reads value_ without a test
    // for null.
    EndDrag();
    value_ = value;
    Invalidate();
}

void YLineGraphVertical::PrepareMapping(const YGraphEditor& editor)
{
    mapping_ = editor.MakeMapping({});
}

bool YLineGraphVertical::IsOnMarker(YPoint point) const
{
    // The test for null comes first because GetPosition reads the variable. With a scaled width of
    // 4 the line can be caught up to 3 pixels to either side.
    return value_ && std::abs(static_cast<int>(mapping_.GetPixelX(GetPosition())) - point.x) < GetEditor()->ScaleX(4);
}

std::optional<YStdCursor> YLineGraphVertical::GetCursorType(const YGraphEditor& /*editor*/, YPoint point)
{
    return isDragging_ || IsOnMarker(point) ? std::optional(YStdCursor::ArrowLeftRight) : std::nullopt;
}

bool YLineGraphVertical::OnMouse(YGraphEditor& /*editor*/, const YSystemEvent& event)
{
    if (event.kind == YSystemEvent::LeftDown && IsOnMarker(event.point)) {
        isDragging_ = true;
        way_.Begin(mapping_, event.point, {GetPosition(), 0}, false);
        Invalidate();
        return true;
    }
    if (!isDragging_)
        return false;
    if (event.kind == YSystemEvent::LeftUp) {
        EndDrag();
        return true;
    }
    if (event.kind != YSystemEvent::MouseMove)
        return false;
    Invalidate(); // the hint follows the pointer
    const double position = way_.Move(mapping_, event.point, {GetPosition(), 0}, false, {}).x;
    const double value = FromAxis(std::clamp(position, 0.0, 1.0));
    // Compared after clamping, so pulling on beyond the edge posts nothing.
    if (value == LoadShared(*value_))
        return true;
    // Stored before the event is posted, as the event carries no value and its handlers have to
    // read the variable.
    StoreShared(*value_, value);
    TellGestureBegin();
    OnChanged.Post(YEventProcessor::Global(), {this});
    return true;
}

void YLineGraphVertical::EndDrag()
{
    // Without a drag this does nothing, so SetValue may call it at any time.
    if (!std::exchange(isDragging_, false))
        return;
    TellGestureEnd();
    Invalidate();
}

void YLineGraphVertical::Paint(YGraphEditor& editor, YDrawer& drawer)
{
    if (!value_)
        return;
    const YRect& graph = editor.GetGraphRect();
    const YDrawerClip clip(drawer, graph);
    YColor color = GetColor(drawer).Faded(120);
    if (isThick)
        color = color.Faded(128);
    const int x = ToInteger<int>(RoundHalfUp(mapping_.GetPixelX(GetPosition())));
    // A thick line is three columns, x - 1 to x + 1, in a fainter color.
    for (int i = isThick ? -1 : 0; i <= (isThick ? 1 : 0); ++i)
        drawer.VerticalLine(x + i, graph.top, graph.bottom, color, YColorOp::Alphablend);
    if (isDragging_)
        editor.SetHint(editor.GetXText(LoadShared(*value_)));
}

double YLineGraphVerticalLogFrequency::ToAxis(double value) const
{
    // Linear, because the value is already a logarithm: halfway between Lowest and Highest gives
    // 0.5. A value outside is shown at the nearer edge.
    return std::clamp((value - Lowest) / (Highest - Lowest), 0.0, 1.0);
}

double YLineGraphVerticalLogFrequency::FromAxis(double position) const
{
    return std::clamp(Lowest + (Highest - Lowest) * position, Lowest, Highest);
}
