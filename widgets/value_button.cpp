#include "widgets/value_button.h"

#include "widgets/control_help.h"

YValueButton::YValueButton(YControl* parent, const YString& name, YValue* value) : YControlValue(parent, name, value)
{
    SetControlType(YControlType::Edit);
    fillAlpha = 50;
    layoutRatio.y = 0;
    ApplyDefaultSize();
}

bool YValueButton::OpensMenu() const
{
    return IsStepped() && GetValue()->GetCount() < 20;
}

bool YValueButton::OnEvent(const YSystemEvent& event)
{
    const bool asksForText = allowsTextEntry && event.Has(platform::ShiftKey);
    switch (event.kind) {
    case YSystemEvent::LeftDown:
        if (!OpensMenu() && !asksForText)
            BeginDrag(false, event.point);
        return true;
    case YSystemEvent::MiddleDown:
        BeginDrag(false, event.point);
        return true;
    case YSystemEvent::RightDown:
        Reset();
        return true;
    case YSystemEvent::LeftUp: {
        const bool wasDragging = IsDragging();
        EndDrag();
        if (!wasDragging && OpensMenu())
            ShowValueMenu();
        else if (!wasDragging && asksForText)
            EnterValueText();
        return true;
    }
    case YSystemEvent::MiddleUp:
        EndDrag();
        return true;
    case YSystemEvent::LeftDoubleClick:
        if (!allowsTextEntry)
            break;
        EnterValueText();
        return true;
    case YSystemEvent::MouseMove:
        if (!IsDragging())
            break;
        TurnUpwards(event);
        return true;
    case YSystemEvent::MouseWheel:
        StepBy(event.GetWheelSteps());
        return true;
    default:
        if (HandleValueKey(event))
            return true;
        break;
    }
    return YControlValue::OnEvent(event);
}

YStdCursor YValueButton::GetCursorAt(YPoint, const YCursor*&) const
{
    if (OpensMenu() || (allowsTextEntry && (GetModifierKeys() & platform::ShiftKey)))
        return YStdCursor::Link;
    return IsDragging() ? YStdCursor::Hollow : YStdCursor::ArrowUpDown;
}

void YValueButton::WriteHelpInfo(YXMLItem& record)
{
    YControlValue::WriteHelpInfo(record);
    WriteValueHelp(
        record, "Value button",
        "Value button is an alternative to the tracker and its main advantage is that it is very small. It may "
        "also just show a menu when clicked, while the mouse wheel and the other actions still work.",
        false);
    if (allowsTextEntry)
        AddControlHelpLine(record, "<control>Shift + left mouse button</control> or <control>double-click using left "
                                   "mouse button</control> lets you edit the value as text.");
}
