/*
 * Answers what drawing code asks about icons, fonts, colours and measures from a control's style,
 * passing the control and its state along. The state is read once at construction, so a later
 * change of the control shows only through SetState. Control and style are held by reference and
 * must outlive the drawer.
 */
#include "gui/style_drawer.h"

#include "gui/control.h"
#include "gui/control_style.h"

YDrawerUsingStyle::YDrawerUsingStyle(const YControl& control, YControlStyle& style, YBitmap* bitmap)
    : control_(control), style_(style), state_(control.GetVisualState())
{
    SetBitmap(bitmap);
    SetTextShadow(control.hasTextShadow ? style.GetTextShadowAlpha(control) : 0);
}

const YBitmap& YDrawerUsingStyle::GetIcon(YStdIcon icon) const
{
    return style_.GetIcon(icon, &control_, state_);
}

const YBitmap& YDrawerUsingStyle::GetBitmap(YStdBitmap bitmap) const
{
    return style_.GetStdBitmap(bitmap, &control_, state_);
}

YFont& YDrawerUsingStyle::GetFont(YStdFont font) const
{
    // ControlFont stands for whichever font the control names; other fonts go to the style
    // unchanged.
    return style_.GetFont(font == ControlFont ? control_.GetFont() : font, &control_, state_);
}

YColor YDrawerUsingStyle::GetStyleColor(YStdColor color) const
{
    return style_.GetColor(color, &control_, state_);
}

int YDrawerUsingStyle::GetMetric(YStyleMetric metric) const
{
    return style_.GetMetric(metric);
}

int YDrawerUsingStyle::GetStateMetric() const
{
    return style_.GetMetric(state_ & Enabled ? YStyleMetric::AlphaEnabled : YStyleMetric::AlphaDisabled);
}

bool YDrawerUsingStyle::HasRoomForIcons() const
{
    return !control_.IsCramped();
}

int YDrawerUsingStyle::ScaleX(int value) const
{
    return style_.ScaleX(value);
}

int YDrawerUsingStyle::ScaleY(int value) const
{
    return style_.ScaleY(value);
}
