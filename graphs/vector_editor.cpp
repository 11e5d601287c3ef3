/*
 * Shows a 2D vector as a line from the middle of a circle and lets the left button turn it. The
 * mouse goes through PointAt, which makes a vector of length 1 and posts a change; program code,
 * descriptions and saved states go through SetVector, which only repaints and accepts any length.
 */
#include "graphs/vector_editor.h"

#include "graphics/drawer.h"
#include "gui/control_style.h"
#include "platform/input.h"
#include "streams/xml_item.h"
#include "widgets/control_help.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr int Size = 64;

YPoint GetCenter(const YRect& client)
{
    return {(client.left + client.right) / 2, (client.top + client.bottom) / 2};
}

} // namespace

YVector2DEditor::YVector2DEditor(YControl* parent, const YString& name, YPointF vector)
    : YControl(parent, name), vector_(vector)
{
    SetControlType(YControlType::Control);
    layoutRatio = {0, 0};
}

void YVector2DEditor::SetVector(YPointF vector)
{
    // An equal vector causes no repaint.
    if (vector == vector_)
        return;
    vector_ = vector;
    Invalidate();
}

// A pointer in the middle has no direction.
void YVector2DEditor::PointAt(YPoint pointer)
{
    const YPoint center = GetCenter(GetClientRect());
    const double x = pointer.x - center.x;
    const double y = pointer.y - center.y;
    const double length = std::hypot(x, y);
    // A pointer 3 to the right and 4 above the middle gives (0.6, -0.8). Length 0 is caught first,
    // as it would divide by zero.
    const YPointF vector = length == 0 ? YPointF() : YPointF{x / length, y / length};
    // Checked here as well as in SetVector, so that PostChanged follows only a real change.
    if (vector == vector_)
        return;
    SetVector(vector);
    PostChanged();
}

YSize YVector2DEditor::GetContentSize()
{
    return {GetStyle().ScaleX(Size), GetStyle().ScaleY(Size)};
}

void YVector2DEditor::Paint(YDrawer& drawer)
{
    const YRect client = GetClientRect();
    const YPoint center = GetCenter(client);
    // One pixel less keeps the circle inside the client area.
    const int radius = std::min(client.Width(), client.Height()) / 2 - 1;
    const YColor color = drawer.GetStyleColor(YStdColor::Shape);
    const YColor faint = color.Faded(120);
    drawer.FillCircle(center, drawer.ScaleX(3), faint, YColorOp::Alphablend);
    drawer.Circle(center, radius, faint, YColorOp::Alphablend);
    drawer.MoveToF({double(center.x), double(center.y)});
    // A vector of length 1 ends on the circle, a shorter one inside it and a longer one beyond it.
    drawer.LineToF({center.x + radius * vector_.x, center.y + radius * vector_.y}, color, YColorOp::Alphablend);
}

bool YVector2DEditor::OnEvent(const YSystemEvent& event)
{
    // No drag state is kept; each move asks whether the left button is down.
    const bool isDragged = event.kind == YSystemEvent::MouseMove && GetPressedButtons() & platform::LeftButton;
    if (event.kind != YSystemEvent::LeftDown && !isDragged)
        return YControl::OnEvent(event);
    PointAt(event.point);
    return true;
}

void YVector2DEditor::WriteHelpInfo(YXMLItem& record)
{
    YControl::WriteHelpInfo(record);
    WriteControlHelp(record, "Vector editor", "Vector editor is a simple control used to specify a 2D vector.",
                     {"<control>Click/drag using left mouse button</control> to set the vector direction."});
}

// --- Descriptions and states

// "0.5, 0.25", or with a semicolon between them.
void YVector2DEditor::LoadFromXml(const YXMLItem& element)
{
    YControl::LoadFromXml(element);
    if (!element.HasAttribute("value"))
        return;
    const YString text = element.GetCachedAttribute();
    const int comma = text.Find(u',');
    // A comma wins over a semicolon. With neither, the vector stays as it was.
    const int separator = comma >= 0 ? comma : text.Find(u';');
    if (separator >= 0)
        SetVector({text.Mid(0, separator).ToDouble(), text.Mid(separator + 1).ToDouble()});
}

bool YVector2DEditor::SaveState(YXMLItem& element)
{
    YControl::SaveState(element);
    element.SetAttributeDouble("x", vector_.x);
    element.SetAttributeDouble("y", vector_.y);
    return true;
}

void YVector2DEditor::LoadState(const YXMLItem& element)
{
    YControl::LoadState(element);
    const auto read = [&](const char* name, double value) {
        // A missing attribute leaves its coordinate unchanged, so a partial state is accepted.
        return element.HasAttribute(name) ? element.GetCachedAttribute().ToDouble() : value;
    };
    SetVector({read("x", vector_.x), read("y", vector_.y)});
}
