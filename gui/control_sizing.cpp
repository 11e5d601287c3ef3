// How much room controls need.

#include "core/exception.h"
#include "core/format.h"
#include "core/sync.h"
#include "graphics/alpha_mask.h"
#include "gui/control.h"
#include "gui/control_style.h"
#include "gui/layout.h"
#include "gui/window_descriptor.h"
#include "platform/screen.h"

#include <cmath>

int YControl::GetResizableAxes() const
{
    // A hidden client control adds no axis. The axes of the layouts are joined to its own until
    // both are found.
    int axes = clientControl_ && clientControl_->isVisible_ ? clientControl_->GetResizableAxes() : NoAxis;
    for (size_t i = 0; i < layouts_.size() && axes != BothAxes; ++i)
        axes |= layouts_[i]->GetResizableAxes();
    return axes;
}

int YControl::ComputePlasticSize(Axis, int)
{
    // Controls that set isPlastic or adaptsPlasticSize must override this, since measuring them
    // calls it.
    throw YException(Format(Translate("Service \"{0}\" is not implemented."), "compute plastic control size"),
                     YException::NotImplemented);
}

// Takes an outer extent in one direction and returns the outer extent needed in the other. If the
// frame takes 6 each way, a height of 40 leaves 34 for the content; if that needs a width of 100,
// the result is 106.
int YControl::GetPlasticExtent(Axis given, int extent)
{
    YControlStyle& style = GetStyle();
    const int content = style.RemoveFrameSize(*this, given == Vertical, extent);
    return style.AddFrameSize(*this, given != Vertical, ComputePlasticSize(given, content));
}

// What the client control needs, in the way that grows the client area least.
YSize YControl::FitPlasticClient(YSize client)
{
    YControl& control = *clientControl_;
    // Two candidates: keep the height and ask for the width, or keep the width and ask for the
    // height. Neither is below the client area or the control's minimal size in the direction that
    // is kept.
    const int height = std::max(control.minimalSize_.height, client.height);
    const YSize fromHeight = {std::max(control.GetPlasticExtent(Vertical, height), client.width), height};
    const int width = std::max(control.minimalSize_.width, client.width);
    const YSize fromWidth = {width, std::max(control.GetPlasticExtent(Horizontal, width), client.height)};
    // Growth is the sum of added lengths, not the added area. From 100 x 50, a candidate of 140 x
    // 50 grows by 40 and one of 100 x 80 by 30, so the second wins. On a tie the width is kept.
    const auto growth = [client](YSize size) {
        return int64_t(std::max(0, size.width - client.width)) + std::max(0, size.height - client.height);
    };
    return growth(fromHeight) < growth(fromWidth) ? fromHeight : fromWidth;
}

YSize YControl::GetWantedClientSize() const
{
    YControlStyle& style = GetStyle();
    YSize wanted = {style.ScaleX(minimalClientSize.width), style.ScaleY(minimalClientSize.height)};
    // The width takes the larger of the horizontal and the vertical scale.
    if (isAsWideAsText)
        wanted.width = std::max(wanted.width, style.ScaleY(minimalClientSize.width));
    const YPointF share = GetRoomShare();
    if (wanted == YSize() || (share.x == 1 && share.y == 1))
        return wanted;
    // The share shortens only axes that can be resized, and fractions are cut off: 200 at a share
    // of 0.85 becomes 170. The other axis keeps its full wish.
    const int axes = GetResizableAxes();
    return {axes & AxisX ? static_cast<int>(wanted.width * share.x) : wanted.width,
            axes & AxisY ? static_cast<int>(wanted.height * share.y) : wanted.height};
}

// Builds the size from the inside out: the demands of the layouts, the client control, children
// placed by hand, the content, then the frame and the caption. Sizes of children are read as they
// stand, so they must be measured first.
YSize YControl::MeasureOuterSize(bool byMinimalSizes)
{
    YControlStyle& style = GetStyle();
    YLayoutDemand demand;
    for (size_t i = 0; i < layouts_.size(); ++i) {
        if (!byMinimalSizes)
            layouts_[i]->ComputeCurrentSize(*this, demand);
        else if (countsLayouts)
            layouts_[i]->ComputeMinimalSize(*this, demand);
    }
    YSize client = YSize::Max(demand.inner, GetWantedClientSize());

    bool isEmpty = true;
    if (clientControl_ && clientControl_->isVisible_) {
        const YLayout::SizeComputer& sizes = byMinimalSizes ? YLayout::GetMinimalSizes() : YLayout::GetCurrentSizes();
        const YPoint border = clientControl_->layoutBorder;
        const YSize fitted = clientControl_->isPlastic ? FitPlasticClient(client) : client;
        client = {fitted.width + 2 * border.x, fitted.height + 2 * border.y};
        // A plastic client control was fitted above and its minimal size is already in there.
        if (!clientControl_->isPlastic)
            client = YSize::Max(client, {sizes.GetWidth(*clientControl_), sizes.GetHeight(*clientControl_)});
        isEmpty = false;
    }
    for (int i = 0; countsChildren && i < children_.Count(); ++i) {
        const YControl& child = *children_[i];
        if (!child.isVisible_ || child.isLayoutManaged_ || child.isOverlay)
            continue;
        const YSize size = child.GetEffectiveSize();
        // A child placed by hand needs room up to its far edge: at x 10 with a width of 50, the
        // client must be 60 wide.
        client = YSize::Max(client, {child.position_.x + size.width, child.position_.y + size.height});
        isEmpty = false;
    }
    if (adaptsPlasticSize)
        client = AdaptPlasticSize(client);
    // With neither a client control nor a counted child, the droppable parts of the layouts'
    // demand are taken back.
    if (isEmpty) {
        demand.used.width -= demand.droppableLeft + demand.droppableRight;
        demand.used.height -= demand.droppableTop + demand.droppableBottom;
    }
    if (!adaptsPlasticSize)
        client = YSize::Max(client, byMinimalSizes ? GetContentSize() : GetMinimalContentSize());

    const YSize inside = {demand.used.width + client.width, demand.used.height + client.height};
    const YSize outer = style.GetOuterSize(*this, YSize::Max(inside, style.GetMinimalClientSize(*this)));
    // The caption can widen the control but never makes it higher.
    return {std::max(outer.width, style.GetCaptionWidth(*this)), outer.height};
}

void YControl::ComputeMinimalSize()
{
    const YSize outer = MeasureOuterSize(false);
    // The size only grows here; one that was larger than needed stays.
    StoreSize(YSize::Max(outer, size_));
    minimalSize_ = outer;
}

void YControl::ComputeMinimalSizes()
{
    // Children come first, because the measuring of the parent reads their sizes.
    for (int i = 0; i < children_.Count(); ++i)
        children_[i]->ComputeMinimalSizes();
    if (adaptsSize)
        ComputeMinimalSize();
}

void YControl::ApplyDefaultSize()
{
    StoreSize(GetStyle().GetDefaultSize(*this));
    minimalSize_ = {};
}

void YControl::ApplyDefaultSizes()
{
    if (isLayoutManaged_ && hasAutomaticSize)
        StoreSize(GetStyle().GetDefaultSize(*this));
    for (YControl* child : children_)
        child->ApplyDefaultSizes();
}

void YControl::UpdateLayoutSizes()
{
    for (int i = 0; i < children_.Count(); ++i)
        children_[i]->UpdateLayoutSizes();

    // This is measured even with a fixed minimal size, which then replaces the result.
    YSize outer = MeasureOuterSize(true);
    if (detectsMinimalSize && hasFixedMinimalSize)
        outer = minimalSize_;
    else if (detectsMinimalSize)
        minimalSize_ = outer;
    if (takesRatioFromMinimalSize)
        layoutRatio = {minimalSize_.width, minimalSize_.height};
    if (!hasAutomaticSize || isOverlay)
        return;

    // Without hasExactSize an earlier, larger size survives, so repeated calls can only grow the
    // control.
    YSize size = hasExactSize ? outer : YSize::Max(outer, size_);
    // A top window keeps extra room only where it can be resized. With 300 x 200 needed, a size of
    // 500 x 400 and only AxisX resizable, it becomes 500 x 200.
    if (!parent_ && !hasFixedAxes) {
        const int axes = GetResizableAxes();
        if (!(axes & AxisX))
            size.width = outer.width;
        if (!(axes & AxisY))
            size.height = outer.height;
    }
    StoreSize(size);
}

// While everything is measured, nobody is told.
void YControl::StoreSize(YSize size)
{
    if (window_->isArranging_)
        size_ = size;
    else
        SetSize(size);
}

// Looks for the proportions of the screen between one line and the width of the screen, in four steps.
YSize YControl::AdaptPlasticSize(YSize client)
{
    // The measuring below runs with isPlastic set; the former value comes back before the return.
    const bool wasPlastic = isPlastic;
    isPlastic = true;
    const auto heightFor = [this](int width) { return ComputePlasticSize(Horizontal, width); };
    const auto widthFor = [this](int height) { return ComputePlasticSize(Vertical, height); };

    YSize low;
    low.width = GetContentSize().width;
    low.height = heightFor(low.width);
    const YRect area = GetWorkArea();
    const double ratio = double(area.Width()) / area.Height() * plasticRatio;
    YSize high;
    high.height = heightFor(GetStyle().RemoveFrameSize(*this, false, area.Width()));
    high.width = widthFor(high.height);
    for (int step = 0; step < 4; ++step) {
        // The next width is the mean of both heights times the ratio. At a ratio of 1.6 and
        // heights of 100 and 20, that is 192 / 2 = 96.
        const int width = static_cast<int>(std::floor(ratio * (high.height + low.height) + 0.5)) / 2;
        YSize middle;
        middle.height = heightFor(width);
        middle.width = widthFor(middle.height);
        // The try has hit one of the ends and would bring nothing new, so the middle of both
        // widths is tried instead.
        if (middle.width == low.width || middle.width == high.width) {
            middle.height = heightFor((high.width + low.width) / 2);
            middle.width = widthFor(middle.height);
        }
        // 1 is a perfect fit, and too wide counts like too narrow: at a ratio of 1.6, 160 x 100
        // gives 1, while 320 x 100 and 80 x 100 both give 2. The end that is further off is
        // replaced by the middle.
        const auto distance = [ratio](YSize size) {
            const double error = ratio * size.height / std::max(size.width, 1);
            return error < 1 ? 1 / error : error;
        };
        (distance(low) > distance(high) ? low : high) = middle;
    }
    // A word that is wider than the proportions allow widens the text again.
    high.height = std::min(high.height, heightFor(high.width));
    isPlastic = wasPlastic;
    return YSize::Max(client, high);
}

YRect YControl::GetWorkArea() const
{
    const YWindowDescriptor* const descriptor = GetDescriptor();
    return descriptor ? descriptor->GetWorkArea() : platform::GetWorkArea(nullptr);
}

void YControl::ResetSizeCache()
{
    window_->hasValidSizes_ = false;
    window_->hasAdaptedSizes_ = false;
    window_->roomShare_ = {1, 1};
    {
        // The mark ends with this block, before Relayout starts its own work.
        const ArrangingMark mark(*window_);
        window_->ForgetSizesOfTree();
    }
    window_->Relayout();
}

void YControl::ForgetSizesOfTree()
{
    for (YControl* const child : children_)
        child->ForgetSizesOfTree();
    ForgetSizes();
}

// Measures again and again, with 15% less room for each axis that is still too large, until the
// window fits or the share has reached its limit. The limit is tested before the multiplication,
// so the last share may lie slightly below it.
void YControl::MeasureForScreen()
{
    constexpr double Step = 0.85;
    const YSize screen = GetWorkArea().GetSize();
    const YSize chosen = size_;
    roomShare_ = {1, 1};
    for (;;) {
        // Each round starts from the same sizes. As measuring mostly grows them, the larger ones
        // of the round before would otherwise remain.
        size_ = chosen;
        ApplyDefaultSizes();
        UpdateLayoutSizes();
        const bool isTooWide = minimalSize_.width > screen.width && roomShare_.x > LeastRoomShare;
        const bool isTooHigh = minimalSize_.height > screen.height && roomShare_.y > LeastRoomShare;
        if (!isTooWide && !isTooHigh)
            return;
        roomShare_.x *= isTooWide ? Step : 1;
        roomShare_.y *= isTooHigh ? Step : 1;
    }
}

void YControl::PrepareForDisplay()
{
    const YSyncGuard guard = LockForChange();
    // Stays false until all sizes are settled.
    isLaidOut_ = false;
    YControlStyle& style = GetStyle();
    {
        // Within this block StoreSize only sets the fields, so no half-measured size is announced.
        const ArrangingMark mark(*this);
        if (isCollapsed_)
            collapsedSize_ = style.GetCollapsedSize(*this);
        // Both measurings are kept until ResetSizeCache clears their flags; showing the window
        // again doesn't repeat them.
        if (!hasAdaptedSizes_) {
            hasAdaptedSizes_ = true;
            // What the parts measure before their layouts are asked would leave the window too large.
            const YSize chosen = size_;
            ComputeMinimalSizes();
            if (detectsMinimalSize && hasAutomaticSize)
                size_ = chosen;
        }
        if (detectsMinimalSize && !hasValidSizes_) {
            hasValidSizes_ = true;
            MeasureForScreen();
            if (descriptor_)
                descriptor_->resizableAxes = GetResizableAxes();
        }
    }
    isLaidOut_ = true;
    if (descriptor_) {
        descriptor_->SetSize(GetEffectiveSize());
        YAlphaMask shape;
        // With a background picture the style isn't asked, and the mask stays empty.
        if (!descriptor_->backgroundPicture)
            style.PrepareControl(*this, shape);
        if (!shape.IsEmpty())
            descriptor_->SetShape(shape);
    }
    UpdateGeometry();
    Invalidate();
}

void YControl::OnResize(int width, int height)
{
    // A report of the size that the control already has ends here.
    if (YSize{width, height} == GetEffectiveSize())
        return;
    // A collapsed window keeps size_, so its expanded size isn't lost. Otherwise the minimal size
    // is the lower bound: with 300 x 200, a request for 250 x 400 gives 300 x 400.
    if (!isCollapsed_) {
        const YSyncGuard guard = LockForChange();
        size_ = YSize::Max({width, height}, minimalSize_);
    }
    if (!IsWindowReady())
        return;
    UpdateGeometry();
    Invalidate();
}
