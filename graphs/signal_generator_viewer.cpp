/*
 * Draws one cycle of a signal generator as a filled curve and, where the owner has set
 * draggedValue, lets the mouse move that number between -1 and 1. Paint works from a copy of the
 * samples taken under the generator's lock. OnEvent turns drags, double clicks and wheel steps
 * into calls of MoveTo, which stores the number and posts the change.
 */
#include "graphs/signal_generator_viewer.h"

#include "dsp/signal_generator.h"
#include "graphics/drawer.h"
#include "graphs/curve_painter.h"
#include "gui/control_style.h"
#include "values/value_ref.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr int Height = 92;
constexpr int Border = 5;
constexpr double WheelStep = 0.01;

} // namespace

YSignalGeneratorViewer::YSignalGeneratorViewer(YControl* parent, const YString& name, const YSignalGenerator& generator)
    : YControl(parent, name), generator_(generator)
{
    SetControlType(YControlType::NoBackground);
    isTabStop = false;
}

YSize YSignalGeneratorViewer::GetContentSize()
{
    return {1, GetStyle().ScaleY(Height)};
}

void YSignalGeneratorViewer::Paint(YDrawer& drawer)
{
    const YRect client = GetClientRect();
    if (client.IsEmpty())
        return;
    const YColor color = drawer.GetStyleColor(YStdColor::Shape);
    const YRect area = {client.left + Border, client.top + Border, client.right - Border, client.bottom - Border};
    const int middle = (client.top + client.bottom) / 2;
    drawer.HorizontalLine(area.left, middle, area.right, color.Faded(80), YColorOp::Alphablend);
    const int half = (area.bottom - area.top + 1) / 2;
    if (area.Width() < 1 || half < 1)
        return;

    // One sample more than the cycle is copied, so that interpolation at index length - 1 still
    // has a right-hand neighbour.
    constexpr int length = YSignalGenerator::CycleLength;
    float cycle[length + 1];
    {
        // The lock is held for the copy alone; the slower drawing below runs without it.
        const YLockGuard guard(generator_.lock);
        std::copy_n(generator_.GetCycle(), length + 1, cycle);
    }
    YCurvePainter painter(drawer, {area.left, client.top, area.right, client.bottom});
    for (int i = 0; i < painter.GetColumnCount(); ++i) {
        // The painter may ask for columns beyond the area; clamping repeats the edge value there.
        const int column = std::clamp(painter.GetFirstColumn() + i, area.left, area.right) - area.left;
        const double place = double(column) * length / area.Width();
        const int index = static_cast<int>(place);
        const double value = std::lerp(double(cycle[index]), double(cycle[index + 1]), place - index);
        // With area rows 5 to 86, half is 41: a value of 1 lands on row 4, 0 on 45 and -1 on 86.
        painter.rows[static_cast<size_t>(i)] = area.bottom - half * (1 + value);
    }
    painter.Paint({color.Faded(200), color.Faded(100), color.Faded(100), double(middle)});
}

void YSignalGeneratorViewer::MoveTo(double value)
{
    // Needs a draggedValue that is not null, which OnEvent checks first. A drag against either end
    // changes nothing after clamping and so posts nothing.
    value = std::clamp(value, -1.0, 1.0);
    if (value == LoadShared(*draggedValue))
        return;
    StoreShared(*draggedValue, value);
    PostChanged();
}

bool YSignalGeneratorViewer::OnEvent(const YSystemEvent& event)
{
    if (!draggedValue)
        return YControl::OnEvent(event);
    const double value = LoadShared(*draggedValue);
    switch (event.kind) {
    case YSystemEvent::LeftDown:
        isDragging_ = true;
        anchor_ = event.point;
        return true;
    case YSystemEvent::LeftUp:
        isDragging_ = false;
        return true;
    case YSystemEvent::LeftDoubleClick:
        MoveTo(0);
        return true;
    case YSystemEvent::MouseMove:
        if (!isDragging_ || event.point == anchor_)
            break;
        // Dragging across the full width adds 1, half of the range; 20 pixels in a control 200
        // wide add 0.1.
        MoveTo(value + double(event.point.x - anchor_.x) / GetClientRect().Width());
        // The pointer goes back to the anchor, so a drag isn't stopped by the screen edge, and the
        // move event this may cause is ignored above. If it can't be moved, the anchor follows it
        // instead, or the same distance would count twice.
        if (!MoveMouseTo(anchor_))
            anchor_ = event.point;
        return true;
    case YSystemEvent::MouseWheel:
        MoveTo(value + WheelStep * event.GetWheelSteps());
        return true;
    case YSystemEvent::Hiding:
        isDragging_ = false;
        break;
    default:
        break;
    }
    return YControl::OnEvent(event);
}

void YSignalGeneratorViewer::OnCaptureLost()
{
    isDragging_ = false;
    YControl::OnCaptureLost();
}

YStdCursor YSignalGeneratorViewer::GetCursorAt(YPoint point, const YCursor*& custom) const
{
    if (isDragging_)
        return YStdCursor::Hollow;
    return draggedValue ? YStdCursor::ArrowLeftRight : YControl::GetCursorAt(point, custom);
}
