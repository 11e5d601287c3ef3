/*
 * Places visible controls one behind the other, in a band along one side or in all the room that
 * is left, and works out how much room they need. MeasureAcross comes first, because the extent of
 * plastic controls depends on the thickness, which MeasureAlong then uses to add up lengths and
 * ratios. Distribute turns these sums into cells, while GetMinimalLength turns them into a least
 * length. Arrange passes on the rectangle that remains for others; ComputeSizes moves room from
 * the inner to the used part of the demand.
 */
#include "gui/band_layouts.h"

#include "core/exception.h"
#include "core/format.h"
#include "gui/control.h"
#include "gui/control_style.h"

namespace {

// One extent of a control or a rectangle, so that rows and columns share their code.
template<class T>
auto& Along(bool isColumn, T& value) requires requires
{
    // Keeps types without an x out of this template; a YSize goes to the overload for width and
    // height.
    value.x;
}
{
    // This is a reference, so callers can also assign through it.
    return isColumn ? value.y : value.x;
}

int& Along(bool isColumn, YSize& size)
{
    return isColumn ? size.height : size.width;
}

int GetExtent(const YLayout::SizeComputer& sizes, bool isColumn, const YControl& control)
{
    return isColumn ? sizes.GetHeight(control) : sizes.GetWidth(control);
}

// Whether the control keeps its extent along the axis. A collapsed one doesn't take a share of a column's height.
bool IsFixed(const YControl& control, bool isColumn)
{
    return Along(isColumn, control.layoutRatio) <= 0 || (isColumn && control.IsCollapsed());
}

// The size is read, changed along one axis and set as a whole, so the other extent stays as it
// was.
void SetExtent(YControl& control, bool isColumn, int extent)
{
    YSize size = control.GetSize();
    Along(isColumn, size) = extent;
    control.SetSize(size);
}

} // namespace

void YLayoutSideBase::LoadControlFromXml(YControl& control, const YXMLItem& element)
{
    ReadInteger(element, "space", control.layoutSpace);
}

// True with a thickness of 0 is possible, when the visible controls have no extent across. Callers
// therefore test both.
bool YLayoutSideBase::MeasureAcross(Stacking stacking, const SizeComputer& sizes, int& thickness) const
{
    bool isAnyVisible = false;
    thickness = 0;
    for (const YControl* control : controls_) {
        if (!control->IsVisible())
            continue;
        isAnyVisible = true;
        // Bands are as thick as their controls are, not only as thick as these must be.
        const bool isColumnAcross = stacking == InRow;
        // A control that must be 20 thick but is 30 now counts as 30.
        thickness = std::max({thickness, GetExtent(sizes, isColumnAcross, *control),
                              GetExtent(GetCurrentSizes(), isColumnAcross, *control)});
    }
    return isAnyVisible;
}

// Not only a measurement: plastic controls are resized here, so this must run before Distribute,
// which reads their sizes.
YLayoutSideBase::Lengths YLayoutSideBase::MeasureAlong(Stacking stacking, int thickness, const SizeComputer& sizes)
{
    const bool isColumn = stacking == InColumn;
    const int spacing = GetSpacing();
    Lengths lengths;
    for (YControl* control : controls_) {
        if (!control->IsVisible())
            continue;
        // A negative ratio counts as none, as it does in IsFixed.
        const int ratio = std::max(0, Along(isColumn, control->layoutRatio));
        if (control->isPlastic) {
            // The borders on both sides come off first: a thickness of 30 with a border of 3
            // leaves 24 for the control.
            const int across = thickness - 2 * Along(!isColumn, control->layoutBorder);
            const int extent = control->GetPlasticExtent(isColumn ? YControl::Horizontal : YControl::Vertical, across);
            SetExtent(*control, isColumn, extent);
            (ratio ? lengths.plasticStretching : lengths.plasticFixed) +=
                extent + 2 * Along(isColumn, control->layoutBorder);
            // A plastic control with a ratio is counted twice, by its extent and by its ratio. The
            // caller chooses whether the extent is reserved.
            lengths.ratios += ratio;
        } else if (IsFixed(*control, isColumn)) {
            lengths.fixed += GetExtent(sizes, isColumn, *control);
        } else {
            lengths.ratios += ratio;
        }
        // The last control adds a spacing too. Three of 20 with a spacing of 4 make 72;
        // GetMinimalLength takes 4 off again and Distribute adds 4 to the room.
        lengths.fixed += control->layoutSpace + spacing;
    }
    return lengths;
}

// Finds the smallest common room in which each stretching control still gets the extent it needs.
// Ratios 1 and 2 with extents 50 and 60 ask for 3 * 50 / 1 = 150 and 3 * 60 / 2 = 90, so 150 is
// taken and the shares are 50 and 100.
int YLayoutSideBase::GetMinimalLength(Stacking stacking, int64_t fixed, int64_t ratios, const SizeComputer& sizes) const
{
    const bool isColumn = stacking == InColumn;
    int64_t stretching = 0;
    for (const YControl* control : controls_) {
        if (!control->IsVisible() || control->isPlastic || IsFixed(*control, isColumn))
            continue;
        // Never 0 here, since IsFixed has sorted out such controls; the division below relies on
        // it.
        const int64_t ratio = Along(isColumn, control->layoutRatio);
        const int64_t extent = GetExtent(sizes, isColumn, *control);
        // Rounded up, or the share could end up a pixel short.
        stretching = std::max(stretching, (ratios * extent + ratio - 1) / ratio);
    }
    // With no visible control the sum would be minus one spacing, so it is held at 0 or above.
    return static_cast<int>(std::clamp<int64_t>(fixed + stretching - GetSpacing(), 0, YControl::Unlimited));
}

// The sums must come from MeasureAlong for the same stacking and controls. When fixed controls
// need more than there is, the room is 0, stretching ones get no length and the others run past
// the end of the rectangle.
void YLayoutSideBase::Distribute(Stacking stacking, const YRect& rect, int64_t fixed, int64_t ratios)
{
    const bool isColumn = stacking == InColumn;
    const int spacing = GetSpacing();
    // The space behind the last control isn't needed.
    int64_t room = std::max<int64_t>(0, (isColumn ? rect.Height() : rect.Width()) + spacing - fixed);
    int position = isColumn ? rect.top : rect.left;
    for (int i = 0; i < controls_.Count(); ++i) {
        YControl& control = *controls_[i];
        if (!control.IsVisible())
            continue;
        int length = 0;
        if (IsFixed(control, isColumn)) {
            YSize size = control.GetEffectiveSize();
            length = Along(isColumn, size) + 2 * Along(isColumn, control.layoutBorder);
        } else {
            const int ratio = Along(isColumn, control.layoutRatio);
            // Each share is taken from what is still left, so rounding loses no pixel: a room of
            // 100 for three ratios of 1 gives 33, 33 and 34.
            length = static_cast<int>(room * ratio / ratios);
            room -= length;
            ratios -= ratio;
        }
        // The cell keeps the full extent across. Edges are inclusive, so position 10 and length 20
        // give 10 to 29.
        YRect cell = rect;
        (isColumn ? cell.top : cell.left) = position;
        (isColumn ? cell.bottom : cell.right) = position + length - 1;
        control.PlaceInCell(cell);
        position += length + control.layoutSpace + spacing;
    }
}

int YLayoutSideBase::GetGrowingAxes(int axes) const
{
    int growing = 0;
    for (const YControl* control : controls_) {
        if (!control->IsVisible())
            continue;
        const int stretching =
            (control->layoutRatio.x > 0 ? YControl::AxisX : 0) | (control->layoutRatio.y > 0 ? YControl::AxisY : 0);
        // A control is asked only when it has a share along an axis that no earlier one has
        // already shown to grow.
        if ((axes & stretching & ~growing) != 0)
            growing |= axes & stretching & control->GetResizableAxes();
    }
    return growing;
}

// --- Bands

void YLayoutSide::FitSinglePlastic(int length)
{
    // Hidden controls count here as well, so a visible one beside a hidden one isn't fitted.
    if (controls_.Count() != 1 || !controls_[0]->isPlastic || !controls_[0]->IsVisible())
        return;
    YControl& control = *controls_[0];
    const bool isRow = GetStacking() == InRow;
    YSize minimal = control.GetMinimalSize();
    // The extent across follows from the length: a band 200 long with a border of 5 leaves 190 for
    // the control.
    Along(isRow, minimal) = control.GetPlasticExtent(isRow ? YControl::Horizontal : YControl::Vertical,
                                                     length - 2 * Along(!isRow, control.layoutBorder));
    control.SetMinimalSize(minimal);
}

YRect YLayoutSide::Arrange(YControl&, const YRect& rect)
{
    const Stacking stacking = GetStacking();
    // This may change the control's minimal size, so it comes before any measuring.
    FitSinglePlastic(stacking == InRow ? rect.Width() : rect.Height());
    int thickness = 0;
    if (!MeasureAcross(stacking, GetCurrentSizes(), thickness))
        return rect;
    const Lengths lengths = MeasureAlong(stacking, thickness, GetCurrentSizes());
    if (thickness <= 0)
        return rect;

    YRect band = rect;
    YRect rest = rect;
    // The spacing separates the band from the rest. At left 0, with thickness 30 and spacing 4,
    // the band covers 0 to 29 and the rest begins at 34.
    const int taken = thickness + GetSpacing();
    switch (side_) {
    case Left:
        band.right = rect.left + thickness - 1;
        rest.left += taken;
        break;
    case Top:
        band.bottom = rect.top + thickness - 1;
        rest.top += taken;
        break;
    case Right:
        band.left = rect.right - thickness + 1;
        rest.right -= taken;
        break;
    case Bottom:
        band.top = rect.bottom - thickness + 1;
        rest.bottom -= taken;
        break;
    }
    // Stretching plastic controls aren't reserved, as they get their length by ratio.
    Distribute(stacking, band, lengths.fixed + lengths.plasticFixed, lengths.ratios);
    return rest;
}

void YLayoutSide::ComputeSizes(YControl&, YLayoutDemand& demand, const SizeComputer& sizes)
{
    const Stacking stacking = GetStacking();
    int thickness = 0;
    if (!MeasureAcross(stacking, sizes, thickness))
        return;
    const Lengths lengths = MeasureAlong(stacking, thickness, sizes);
    if (thickness <= 0)
        return;
    const int length = GetMinimalLength(stacking, lengths.fixed + lengths.plasticFixed, lengths.ratios, sizes);

    const bool isRow = stacking == InRow;
    const int taken = thickness + GetSpacing();
    int& innerAcross = Along(isRow, demand.inner);
    // The part of the spacing that the inner demand doesn't need, to be found before that demand
    // is lessened. With thickness 30 and spacing 4, an inner demand of 0 gives 4, 32 gives 2 and
    // 50 gives 0.
    const int droppable = std::clamp(taken - innerAcross, 0, GetSpacing());
    Along(isRow, demand.used) += taken;
    innerAcross = std::max(0, innerAcross - taken);
    int& innerAlong = Along(!isRow, demand.inner);
    // The band spans the whole length, so along it the demands aren't added; the greater one
    // counts.
    innerAlong = std::max(innerAlong, length);

    // Along the band nothing may be dropped any more, whatever earlier layouts had noted there.
    if (isRow) {
        (side_ == Top ? demand.droppableTop : demand.droppableBottom) = droppable;
        demand.droppableLeft = demand.droppableRight = 0;
    } else {
        (side_ == Left ? demand.droppableLeft : demand.droppableRight) = droppable;
        demand.droppableTop = demand.droppableBottom = 0;
    }
}

void YLayoutSide::ComputeMinimalSize(YControl& owner, YLayoutDemand& demand)
{
    const YSize client = owner.GetWantedClientSize();
    // There is no rectangle yet, so the length comes from the client area that the owner wants.
    FitSinglePlastic(GetStacking() == InRow ? client.width : client.height);
    ComputeSizes(owner, demand, GetMinimalSizes());
}

int YLayoutSide::GetResizableAxes() const
{
    return GetGrowingAxes(GetStacking() == InRow ? YControl::AxisX : YControl::AxisY);
}

// --- All that is left

YRect YLayoutClient::Arrange(YControl&, const YRect& rect)
{
    // The thickness is that of the rectangle, not of the thickest control, because this layout
    // fills all it gets.
    const Lengths lengths =
        MeasureAlong(stacking_, stacking_ == InColumn ? rect.Width() : rect.Height(), GetCurrentSizes());
    Distribute(stacking_, rect, lengths.fixed + lengths.plasticFixed, lengths.ratios);
    return {};
}

void YLayoutClient::ComputeSizes(YControl&, YLayoutDemand& demand, const SizeComputer& sizes)
{
    if (controls_.IsEmpty())
        return;
    int thickness = 0;
    if (MeasureAcross(stacking_, sizes, thickness)) {
        const Lengths lengths = MeasureAlong(stacking_, thickness, sizes);
        // Unlike in a side band, stretching plastic controls count with their extent, since
        // GetMinimalLength skips them.
        const int length = GetMinimalLength(stacking_, lengths.fixed + lengths.plasticFixed + lengths.plasticStretching,
                                            lengths.ratios, sizes);
        const bool isRow = stacking_ == InRow;
        const int taken = thickness + GetSpacing();
        Along(isRow, demand.used) += taken;
        int& innerAcross = Along(isRow, demand.inner);
        innerAcross = std::max(0, innerAcross - taken);
        int& innerAlong = Along(!isRow, demand.inner);
        innerAlong = std::max(innerAlong, length);
    }
    // Reached even when all controls are hidden; only a layout without controls leaves the demand
    // untouched.
    demand.droppableLeft = demand.droppableTop = demand.droppableRight = demand.droppableBottom = 0;
}

int YLayoutClient::GetResizableAxes() const
{
    return GetGrowingAxes(YControl::BothAxes);
}

// Current sizes are left out, unlike in MeasureAcross: a control that is 80 thick but needs 20
// counts as 20 plus the spacing.
int YLayoutClient::GetLeastThickness() const
{
    int thickness = 0;
    for (const YControl* control : controls_) {
        if (control->IsVisible())
            thickness = std::max(thickness, GetExtent(GetMinimalSizes(), stacking_ == InRow, *control) + GetSpacing());
    }
    return thickness;
}

// --- Borders

void YLayoutOccupyBorder::LoadFromXml(const YXMLItem& element)
{
    YLayout::LoadFromXml(element);
    ReadInteger(element, "x1", left_);
    ReadInteger(element, "y1", top_);
    ReadInteger(element, "x2", right_);
    // Must follow the reading of "y1", and replaces a bottom given to the constructor.
    bottom_ = top_; // there is no "y2"
}

void YLayoutOccupyBorder::AddControl(YControl&)
{
    throw YException(Format(Translate("Service \"{0}\" is not implemented."), "add control to occupy-space layout"),
                     YException::NotImplemented);
}

YRect YLayoutOccupyBorder::Arrange(YControl&, const YRect& rect)
{
    const int left = rect.left + left_;
    const int top = rect.top + top_;
    // The far edges never fall before the near ones: borders of 10 on 0 to 14 give 10 to 10, not
    // 10 to 4.
    return {left, top, std::max(rect.right - right_, left), std::max(rect.bottom - bottom_, top)};
}

void YLayoutOccupyBorder::ComputeSizes(YControl&, YLayoutDemand& demand, const SizeComputer&)
{
    const int width = left_ + right_;
    const int height = top_ + bottom_;
    demand.used.width += width;
    demand.used.height += height;
    // Borders cover part of the inner demand: 50 with 8 on each side leaves 34.
    demand.inner = {std::max(0, demand.inner.width - width), std::max(0, demand.inner.height - height)};
    demand.droppableLeft = demand.droppableTop = demand.droppableRight = demand.droppableBottom = 0;
}
