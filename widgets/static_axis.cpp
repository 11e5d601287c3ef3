/*
 * Draws the labels of an axis through a renderer that it only points to, so the renderer must
 * outlive it.
 */
#include "widgets/static_axis.h"

YStaticAxis::YStaticAxis(YControl* parent, const YString& name, const YAxisRenderer* renderer)
    : YControl(parent, name), renderer_(renderer)
{
    isTabStop = false;
    isPassive = true;
    SetControlType(YControlType::Static);
    SetFont(YStdFont::Small);
    minimalClientSize = {12, 12};
    ApplyDefaultSize();
}

void YStaticAxis::Paint(YDrawer& drawer)
{
    const YRect rect = GetContentRect();
    // A square area counts as vertical.
    if (renderer_)
        renderer_->Draw(drawer, rect,
                        rect.Height() < rect.Width() ? YAxisRenderer::Horizontal : YAxisRenderer::Vertical, params);
}
