/*
 * Lets several pages share one cell. ShowControl changes only their visibility, and Arrange then
 * places the first visible page it finds. ComputeSizes counts hidden pages too, which keeps the
 * demand the same whichever page shows.
 */
#include "gui/switch_layout.h"

#include "gui/control.h"

void YLayoutSwitch::ShowControl(YControl* page, bool relayout)
{
    if (controls_.IsEmpty())
        return;
    // Handlers that run during SetVisible may destroy the owner, so it is watched and tested again
    // before the relayout.
    const YControlWatch owner = controls_[0]->GetParent();
    {
        const YWindowUpdateGuard guard(*controls_[0]);
        // Handlers may change the pages.
        const YArray<YControl*> pages = controls_;
        YArray<YControlWatch> watches;
        for (YControl* control : pages)
            watches.Add(control);
        // With a null page no living control equals it, and all get hidden.
        const YControlWatch shown = page;
        for (const YControlWatch& control : watches) {
            if (control)
                control->SetVisible(control == shown);
        }
    }
    if (relayout && owner)
        owner->Relayout();
}

YRect YLayoutSwitch::Arrange(YControl&, const YRect& rect)
{
    const auto page =
        std::find_if(controls_.begin(), controls_.end(), [](const YControl* control) { return control->IsVisible(); });
    if (page == controls_.end())
        return rect;
    YControl& control = **page;
    const YSize size = control.GetEffectiveSize();
    YRect cell = rect;
    YRect rest = rect;
    if (control.layoutRatio.x <= 0) {
        // The right edge belongs to the cell: from left 0, a width of 100 with border 5 ends at
        // 109. A page wider than the room is cut off at the rectangle.
        cell.right = std::min(rect.right, rect.left + size.width + 2 * control.layoutBorder.x - 1);
        rest.left = std::min(rect.right, cell.right + GetSpacing());
    }
    if (control.layoutRatio.y <= 0) {
        cell.bottom = std::min(rect.bottom, rect.top + size.height + 2 * control.layoutBorder.y - 1);
        rest.top = std::min(rect.bottom, cell.bottom + GetSpacing());
    }
    control.PlaceInCell(cell);
    // A page that stretches both ways takes everything, and the empty rectangle tells later
    // layouts so.
    return control.layoutRatio.x > 0 && control.layoutRatio.y > 0 ? YRect() : rest;
}

void YLayoutSwitch::ComputeSizes(YControl&, YLayoutDemand& demand, const SizeComputer& sizes)
{
    if (controls_.IsEmpty())
        return;
    YSize largest;
    // Heights come first, because the width of a plastic page is asked for at the largest height.
    for (const YControl* control : controls_)
        largest.height = std::max(largest.height, sizes.GetHeight(*control));
    for (YControl* control : controls_) {
        const int width = control->isPlastic ? control->GetPlasticExtent(YControl::Vertical, largest.height)
                                             : sizes.GetWidth(*control);
        largest.width = std::max(largest.width, width);
    }
    demand.inner = YSize::Max(demand.inner, largest);
    // Pages stand inside now, so the spaces next to the earlier bands must stay.
    demand.droppableLeft = demand.droppableTop = demand.droppableRight = demand.droppableBottom = 0;
}

int YLayoutSwitch::GetResizableAxes() const
{
    int axes = 0;
    for (const YControl* control : controls_)
        axes |= control->GetResizableAxes();
    return axes;
}
