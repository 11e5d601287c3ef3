/*
 * Constructors for controls that hold others, keep room free or open a window; they only set
 * flags, type, size and ratios.
 */
#include "gui/panel.h"

YPanel::YPanel(YControl* parent, const YString& name, bool withBackground) : YControl(parent, name)
{
    isTabStop = false;
    isPassive = true;
    SetControlType(withBackground ? YControlType::Panel : YControlType::Empty);
    ApplyDefaultSize();
}

YContainer::YContainer(YControl* parent, const YString& name, bool withBackground)
    : YPanel(parent, name, withBackground)
{
    isContainer = true;
}

YSpacer::YSpacer(YControl* parent, const YString& name, YSize size) : YControl(parent, name)
{
    SetControlType(YControlType::Empty);
    isTabStop = false;
    minimalClientSize = size;
    // With no share in either direction, the spacer doesn't grow with the room.
    layoutRatio = {0, 0};
}

YWindow::YWindow(YControl* owner, const YString& name, const YString& title, bool taskbar) : YControl(nullptr, name)
{
    InitWindow(owner, title, taskbar, {0, 0}, {1, 1});
}
