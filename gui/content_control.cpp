/*
 * Shows and measures a control through one shared content. Sizing and painting ask the virtual
 * GetContent, so a derived control that answers another content is measured and drawn by that one,
 * while loading and replacing work on the stored content_. A plastic control reports just its
 * minimal extents, and ComputePlasticSize then derives one extent from the other.
 */
#include "gui/content_control.h"

YControlContent::YControlContent(YControl* parent, const YString& name, const YSharedContentData& content)
    : YControl(parent, name), content_(content)
{
    isAsWideAsText = true;
}

void YControlContent::LoadFromXml(const YXMLItem& element)
{
    YControl::LoadFromXml(element);
    content_.MakeUnique().LoadFromXml(element);
}

void YControlContent::SetContent(const YSharedContentData& content)
{
    content_ = content;
    OnContentChanged();
    Invalidate();
}

YSize YControlContent::GetContentSize()
{
    const std::unique_ptr<YDrawer> drawer = CreateDrawer();
    const YSharedContentData content = GetContent();
    if (isPlastic)
        return {content->MeasureMinimalWidth(*drawer), content->MeasureMinimalHeight(*drawer)};
    const YSize size = content->Measure(*drawer);
    const double share = GetRoomShare().x;
    if (share == 1 || !content->CanWrap(*drawer))
        return size;
    // Long lines break before they push the window out of the screen.
    const int longest =
        std::max(static_cast<int>(GetWorkArea().Width() * (1 + share) / 2), content->MeasureMinimalWidth(*drawer));
    // With a room share of 0.5 and a work area 1600 wide, the limit is 1600 * 1.5 / 2 = 1200, or
    // the minimal width if that is larger.
    if (size.width <= longest)
        return size;
    return {longest, content->MeasureHeightForWidth(*drawer, longest)};
}

int YControlContent::ComputePlasticSize(Axis given, int extent)
{
    const std::unique_ptr<YDrawer> drawer = CreateDrawer();
    const YSharedContentData content = GetContent();
    return given == Vertical ? content->MeasureWidthForHeight(*drawer, extent)
                             : content->MeasureHeightForWidth(*drawer, extent);
}

void YControlContent::PaintBackground(YDrawer& drawer)
{
    if (!hasInvertedBackground)
        return YControl::PaintBackground(drawer);
    const YColor color = drawer.GetStyleColor(YStdColor::Shape).Inverted().Faded(drawer.GetStateMetric());
    drawer.FillRectangle(GetPaintedRect(), color, YColorOp::Alphablend);
}

void YControlContent::Paint(YDrawer& drawer)
{
    // This copy shares the data and keeps it alive until painting ends, even if a paint function
    // replaces the control's content.
    const YSharedContentData content = GetContent();
    content->Paint(drawer, GetClientArea());
}
