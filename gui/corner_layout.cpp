/*
 * Lays out controls in the four corners of a rectangle and along its edges, and hands back what is
 * left in the middle. Corners are plain slots for one control, while each edge is a layout of its
 * own that is measured and arranged from here. Both the size computation and the arranging start
 * from the same measured bands, so the space asked for matches the space used. A band is as thick
 * as the thickest thing in it, be it an edge or one of its two corners.
 */
#include "gui/corner_layout.h"

#include "core/exception.h"
#include "core/format.h"
#include "gui/control.h"
#include "gui/control_style.h"
#include "streams/xml_item.h"
#include "values/name_list.h"

namespace {

// The order is a contract: the first four follow Corner, the last four YLayoutSide::Side, and the
// index is cast to them directly.
constexpr const char* TargetTexts[] = {"corner0", "corner1", "corner2", "corner3", "left", "top", "right", "bottom"};
constexpr YNameList TargetNames(TargetTexts, -1);

} // namespace

void YLayoutCorner::LoadControlFromXml(YControl& control, const YXMLItem& element)
{
    const int target = TargetNames.Parse(element.GetRequiredAttribute("target"));
    // TargetNames gives -1 for a name it does not know, so this must be tested before the casts.
    if (target < 0)
        throw YException(Translate("Invalid target for corner layout."));
    if (target < 4)
        return SetCorner(static_cast<Corner>(target), control);
    // "right" has index 6 and so goes to edges_[2]. The edge layout then reads its own keys for
    // the control; a corner reads none.
    YLayoutClient& edge = edges_[static_cast<size_t>(target - 4)];
    edge.AddControl(control);
    edge.LoadControlFromXml(control, element);
}

void YLayoutCorner::SetCorner(Corner corner, YControl& control)
{
    // A slot holds one control, so the former one leaves the layout first. The pointer is stored
    // last, so nothing that happens while attaching can clear it.
    if (YControl* const previous = corners_[corner])
        ForgetControl(*previous);
    AttachControl(control);
    control.layoutPlacement = 0;
    corners_[corner] = &control;
}

void YLayoutCorner::OnControlRemoved(YControl& control)
{
    for (YControl*& corner : corners_) {
        if (corner == &control)
            corner = nullptr;
    }
}

int YLayoutCorner::GetSpacing(YControl& owner) const
{
    // layoutSpace is added to the style's default and may be negative: 4 and -6 give 0, not -2.
    return std::max(0, owner.GetStyle().GetMetric(YStyleMetric::DefLayoutSpace) + layoutSpace);
}

YLayoutCorner::Bands YLayoutCorner::MeasureBands(YControl& owner)
{
    std::array<YLayoutDemand, 4> demands;
    for (size_t side = 0; side < edges_.size(); ++side)
        edges_[side].ComputeMinimalSize(owner, demands[side]);
    // Whatever stretches across a band is as thick as the band: with that it would grow each time.
    Bands bands = {
        .left = edges_[YLayoutSide::Left].GetLeastThickness(),
        .top = edges_[YLayoutSide::Top].GetLeastThickness(),
        .right = edges_[YLayoutSide::Right].GetLeastThickness(),
        .bottom = edges_[YLayoutSide::Bottom].GetLeastThickness(),
        .inner = {std::max(demands[YLayoutSide::Top].inner.width, demands[YLayoutSide::Bottom].inner.width),
                  std::max(demands[YLayoutSide::Left].inner.height, demands[YLayoutSide::Right].inner.height)}};
    for (size_t corner = 0; corner < corners_.size(); ++corner) {
        const YControl* const control = corners_[corner];
        if (!control || !control->IsVisible())
            continue;
        // Odd corners lie at the right and the last two at the bottom, so corner 2 widens the left
        // and the bottom band. A corner 40 wide makes a left band of 25 into one of 40, for the
        // edge too.
        int& width = corner % 2 ? bands.right : bands.left;
        int& height = corner / 2 ? bands.bottom : bands.top;
        width = std::max(width, GetMinimalSizes().GetWidth(*control));
        height = std::max(height, GetMinimalSizes().GetHeight(*control));
    }
    return bands;
}

YRect YLayoutCorner::Arrange(YControl& owner, const YRect& rect)
{
    const int spacing = GetSpacing(owner);
    const Bands bands = MeasureBands(owner);
    // Between the bands.
    const YRect middle = {rect.left + bands.left, rect.top + bands.top, rect.right - bands.right,
                          rect.bottom - bands.bottom};
    // Right and bottom belong to a rectangle, hence the steps of 1. With rect.left 0 and a left
    // band of 40 the middle begins at 40 and the cell covers 0 to 39.
    const YRect cells[] = {{rect.left, rect.top, middle.left - 1, middle.top - 1},
                           {middle.right + 1, rect.top, rect.right, middle.top - 1},
                           {rect.left, middle.bottom + 1, middle.left - 1, rect.bottom},
                           {middle.right + 1, middle.bottom + 1, rect.right, rect.bottom}};
    // How far a corner pushes its neighbours away.
    int push[4];
    for (size_t corner = 0; corner < corners_.size(); ++corner) {
        // A hidden control is still given its cell but pushes nobody, so the edges beside it run
        // up to the end of the middle.
        push[corner] = corners_[corner] && corners_[corner]->IsVisible() ? spacing : 0;
        if (push[corner] || corners_[corner])
            corners_[corner]->PlaceInCell(cells[corner]);
    }
    const YRect edges[] = {
        {rect.left, middle.top + push[LeftTop], middle.left - 1, middle.bottom - push[LeftBottom]},
        {middle.left + push[LeftTop], rect.top, middle.right - push[RightTop], middle.top - 1},
        {middle.right + 1, middle.top + push[RightTop], rect.right, middle.bottom - push[RightBottom]},
        {middle.left + push[LeftBottom], middle.bottom + 1, middle.right - push[RightBottom], rect.bottom}};
    for (size_t side = 0; side < edges_.size(); ++side)
        edges_[side].Arrange(owner, edges[side]);
    // The middle keeps its distance only from bands that have a thickness; at a side without one
    // it reaches the border of rect.
    return {middle.left + (bands.left > 0 ? spacing : 0), middle.top + (bands.top > 0 ? spacing : 0),
            middle.right - (bands.right > 0 ? spacing : 0), middle.bottom - (bands.bottom > 0 ? spacing : 0)};
}

void YLayoutCorner::ComputeSizes(YControl& owner, YLayoutDemand& demand, const SizeComputer&)
{
    const int spacing = GetSpacing(owner);
    const Bands bands = MeasureBands(owner);
    // The comparisons count as 0 or 1: bands of 40 and 0 with a spacing of 5 make 45.
    const int width = bands.left + bands.right + spacing * ((bands.left > 0) + (bands.right > 0));
    const int height = bands.top + bands.bottom + spacing * ((bands.top > 0) + (bands.bottom > 0));
    demand.used.width += width;
    demand.used.height += height;
    // The bands take their part from the inner demand, but the edges run along the middle and need
    // their length there. With 100 asked, 45 taken and edges 70 long, 70 remains, not 55.
    demand.inner = YSize::Max({demand.inner.width - width, demand.inner.height - height}, bands.inner);
    demand.droppableLeft = demand.droppableTop = demand.droppableRight = demand.droppableBottom = 0;
}

int YLayoutCorner::GetResizableAxes() const
{
    // Only the edges decide; a control in a corner makes no axis resizable.
    int axes = 0;
    for (const YLayoutClient& edge : edges_)
        axes |= edge.GetResizableAxes();
    return axes;
}
