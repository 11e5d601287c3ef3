/*
 * Paints a vertical gradient with optional edge lines behind a static label. Paint draws the edges
 * first, fills what they leave and has YStatic put the content on top. The two derived panels only
 * set fixed colours, white text and borders.
 */
#include "widgets/gradient_panel.h"

#include <algorithm>

namespace {

YColor Resolve(const YDrawer& drawer, const YPanelGradient::Shade& shade)
{
    YColor color = drawer.GetStyleColor(shade.color);
    // Limited before the cast, since a brightness above 1 can pass the range of a byte: 200 * 1.5
    // gives 300 and becomes 255.
    for (uint8_t* channel : {&color.red, &color.green, &color.blue})
        *channel = static_cast<uint8_t>(std::clamp(*channel * shade.brightness, 0.0F, 255.0F));
    return color;
}

YColor Resolve(const YDrawer& drawer, const YPanelGradient::Shade& shade, const std::optional<YColor>& own)
{
    // A colour of its own ignores the shade and its brightness. The alpha of 255 keeps the
    // gradient opaque under Alphablend; the edge lines use the other overload and keep the alpha
    // of the style's colour.
    YColor color = own ? *own : Resolve(drawer, shade);
    color.alpha = 255;
    return color;
}

void ShowInWhite(YContentData& content)
{
    content.ownTextColor = YColor(255, 255, 255);
}

} // namespace

YPanelGradient::YPanelGradient(YControl* parent, const YString& name, const YSharedContentData& content)
    : YStatic(parent, name, content, true)
{
    SetControlType(YControlType::NoBackground);
}

void YPanelGradient::Paint(YDrawer& drawer)
{
    YRect rect = GetClientRect();
    // Each edge takes a pixel off its side, so that later lines and the gradient do not cover it.
    // With left and top edges, the top line starts one pixel further right.
    if (leftEdge)
        drawer.VerticalLine(rect.left++, rect.top, rect.bottom, Resolve(drawer, *leftEdge), YColorOp::Alphablend);
    if (topEdge)
        drawer.HorizontalLine(rect.left, rect.top++, rect.right, Resolve(drawer, *topEdge), YColorOp::Alphablend);
    if (rightEdge)
        drawer.VerticalLine(rect.right--, rect.top, rect.bottom, Resolve(drawer, *rightEdge), YColorOp::Alphablend);
    if (bottomEdge)
        drawer.HorizontalLine(rect.left, rect.bottom--, rect.right, Resolve(drawer, *bottomEdge), YColorOp::Alphablend);
    drawer.FillRectangleGradient(rect, Resolve(drawer, top, topColor), Resolve(drawer, bottom, bottomColor),
                                 YDrawer::Vertical, YColorOp::Alphablend);
    YStatic::Paint(drawer);
}

bool YPanelGradient::OnEvent(const YSystemEvent& event)
{
    // The press still goes on to YStatic, whose answer counts.
    if (event.kind == YSystemEvent::LeftDown)
        PostChanged();
    return YStatic::OnEvent(event);
}

YStdCursor YPanelGradient::GetCursorAt(YPoint point, const YCursor*& custom) const
{
    return isPassive ? YStatic::GetCursorAt(point, custom) : YStdCursor::Link;
}

YPanelGradientRed::YPanelGradientRed(YControl* parent, const YString& name, const YSharedContentData& content)
    : YPanelGradient(parent, name, content)
{
    topColor = YColor(0x80, 0x20, 0x20);
    bottomColor = YColor(0x40, 0, 0);
    ShowInWhite(ChangeContent());
    ChangeContent().borders = YPoint{5, 5};
}

YPanelGradientBlack::YPanelGradientBlack(YControl* parent, const YString& name, const YSharedContentData& content,
                                         bool isBordered)
    : YPanelGradient(parent, name, content)
{
    topColor = YColor(0x40, 0x40, 0x40);
    bottomColor = YColor(0, 0, 0);
    ShowInWhite(ChangeContent());
    if (isBordered)
        ChangeContent().borders = YPoint{8, 8};
}
