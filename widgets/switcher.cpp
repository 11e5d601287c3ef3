/*
 * Steps a bound value up or down and lets the user pick an entry from a menu. The two repeater
 * buttons and the arrow keys go through StepOnce, which changes the value, redraws and then
 * reports the change, while the wheel uses the inherited StepBy. The menu opens on a left release
 * or Return, provided that IsStepped holds. Events that are not used here go on to YControlValue.
 */
#include "widgets/switcher.h"

#include "gui/band_layouts.h"
#include "widgets/button.h"
#include "widgets/control_help.h"

YSwitcher::YSwitcher(YControl* parent, const YString& name, YValue* value) : YControlValue(parent, name, value)
{
    SetControlType(YControlType::Switcher);
    keysAfterClick = PlayheadKeys::None;
    AddStepButton("Up", YStdIcon::Right, &YSwitcher::StepUp);
    AddStepButton("Down", YStdIcon::Left, &YSwitcher::StepDown);
    layoutRatio.y = 0;
    ApplyDefaultSize();
}

void YSwitcher::AddStepButton(const char* name, YStdIcon icon, void (YSwitcher::*handler)(const YOnClickParams&))
{
    YRepeaterButton& button = Add<YRepeaterButton>(name, MakeTightContent(icon));
    button.MakePart();
    button.savesState = false;
    button.layoutRatio.x = 0;
    button.OnClick.AddHandler(*this, handler);
    AddLayout<YLayoutRight>().AddControl(button);
}

void YSwitcher::StepOnce(int direction)
{
    // Without a value, or when StepByScaled returns false, nothing is redrawn and no change is
    // posted. The direction is 1 or -1.
    if (!GetValue() || !GetValue()->StepByScaled(direction, 0))
        return;
    Refresh();
    PostChanged();
}

bool YSwitcher::OnEvent(const YSystemEvent& event)
{
    switch (event.kind) {
    case YSystemEvent::LeftUp:
        // The menu waits for the release, so a press that is dragged out of the client area before
        // letting go does not open it.
        if (!IsStepped() || !GetClientRect().Contains(event.point.x, event.point.y))
            break;
        ShowValueMenu();
        return true;
    case YSystemEvent::MouseWheel:
        StepBy(event.GetWheelSteps());
        return true;
    case YSystemEvent::KeyDown:
        if (event.key == platform::KeyReturn && IsStepped()) {
            ShowValueMenu();
            return true;
        }
        if ((event.key != platform::KeyUp && event.key != platform::KeyDown) ||
            event.Has(platform::ControlKey | platform::AltKey)) // the host's or the desktop's
            break;
        StepOnce(event.key == platform::KeyUp ? 1 : -1);
        return true;
    case YSystemEvent::KeyUp:
        // The release is taken along with the press that was handled above, so it does not reach
        // the base class on its own.
        if (event.key == platform::KeyUp || event.key == platform::KeyDown ||
            (event.key == platform::KeyReturn && IsStepped()))
            return true;
        break;
    default:
        break;
    }
    return YControlValue::OnEvent(event);
}

YStdCursor YSwitcher::GetCursorAt(YPoint point, const YCursor*& custom) const
{
    return IsStepped() ? YStdCursor::Link : YControlValue::GetCursorAt(point, custom);
}

void YSwitcher::WriteHelpInfo(YXMLItem& record)
{
    YControlValue::WriteHelpInfo(record);
    WriteControlHelp(
        record, "Switcher",
        "Switcher is an alternative to tracker or knob controls, but it has only a limited set of values.",
        {"<control>Left mouse button</control> shows a menu with list of all possible values. This may be unavailable "
         "when there are too many values.",
         "<control>Up</control> and <control>down</control> arrow keys, <control>buttons</control> in the control and "
         "<control>mouse-wheel</control> increase or decrease the value."});
    AddHostKeysHelpLine(*this, record);
}
