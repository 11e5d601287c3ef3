/*
 * Keeps a view, given by position and size, inside a continuous range and shows it on a scroll bar
 * with zoom buttons. Changes of the view write the plain fields and then run Update, which limits
 * them, copies the result to the owner's variables and brings the bar and buttons into line. Moves
 * of the bar and clicks come back through the Hear methods and are told to listeners; calls from
 * code are silent unless they ask for it.
 */
#include "widgets/zoomer.h"

#include "gui/band_layouts.h"
#include "streams/xml_item.h"
#include "widgets/button.h"
#include "widgets/control_help.h"

#include <algorithm>
#include <cmath>

namespace {

// The length of the bar that stands for the whole range, whatever its size. It fits an int with
// room to spare.
constexpr int BarUnits = 1'073'741'823;

} // namespace

// The parts are missing until LoadFromXml, so Update and GetResizableAxes have to cope with a null
// scroll bar.
YZoomer::YZoomer(YControl* parent, const YString& name) : YControl(parent, name)
{
    isTabStop = false;
    SetControlType(YControlType::Empty);
    ApplyDefaultSize();
}

YZoomer::YZoomer(YControl* parent, const YString& name, YScrollBar::Orientation orientation, double rangeMinimum,
                 double rangeMaximum, int buttons, double minPageSize)
    : YControl(parent, name), rangeMinimum_(rangeMinimum), rangeMaximum_(rangeMaximum), minPageSize_(minPageSize),
      pagePosition_(rangeMinimum), pageSize_(rangeMaximum - rangeMinimum)
{
    isTabStop = false;
    SetControlType(YControlType::Empty);
    MakeParts(orientation, buttons);
}

void YZoomer::MakeParts(YScrollBar::Orientation orientation, int buttons)
{
    // The bar comes first because MakeButton asks it for the direction.
    scrollBar_ = &Add<YScrollBar>("ScrollBar", orientation);
    SetClientControl(scrollBar_);
    scrollBar_->OnChange.AddHandler(*this, &YZoomer::HearScrollBar);
    layoutRatio = scrollBar_->layoutRatio;
    if (buttons & ZoomDefaultButton)
        zoomDefaultButton_ = &MakeButton("ZoomDefault", YStdIcon::ZoomDefault, &YZoomer::HearZoomDefault);
    if (buttons & ZoomOutButton)
        zoomOutButton_ = &MakeButton("ZoomOut", YStdIcon::ZoomOut, &YZoomer::HearZoomOut);
    if (buttons & ZoomInButton)
        zoomInButton_ = &MakeButton("ZoomIn", YStdIcon::ZoomIn, &YZoomer::HearZoomIn);
    Update(false);
}

YButton& YZoomer::MakeButton(const char* name, YStdIcon icon, void (YZoomer::*handler)(const YOnClickParams&))
{
    YButton& button = Add<YButton>(name, YSharedContentData(icon));
    button.MakePart();
    button.OnClick.AddHandler(*this, handler);
    if (scrollBar_->GetControlType() == YControlType::HScrollBar)
        AddLayout<YLayoutRight>().AddControl(button);
    else
        AddLayout<YLayoutBottom>().AddControl(button);
    return button;
}

void YZoomer::LoadFromXml(const YXMLItem& element)
{
    YControl::LoadFromXml(element);
    // A missing attribute leaves the number as it was. The fields are limited after the last one
    // is read, since limiting against a half-read range would spoil the view.
    const auto read = [&element](const char* key, double& number) {
        if (element.HasAttribute(key))
            number = element.GetCachedAttribute().ToDouble();
    };
    read("mmin", rangeMinimum_);
    read("mmax", rangeMaximum_);
    read("minpagesize", minPageSize_);
    read("pagesize", pageSize_);
    read("position", pagePosition_);
    const bool isVertical = element.GetAttribute("vertical", "1").ToInteger() != 0;
    // Loading again keeps the existing parts and their direction. Without the attribute the zoomer
    // is vertical.
    if (!scrollBar_)
        MakeParts(isVertical ? YScrollBar::Vertical : YScrollBar::Horizontal, AllButtons);
    Update(false);
}

bool YZoomer::SaveState(YXMLItem& element)
{
    YControl::SaveState(element);
    element.SetAttributeDouble("mmin", rangeMinimum_);
    element.SetAttributeDouble("mmax", rangeMaximum_);
    // The state calls the position "pos", while descriptions call it "position".
    element.SetAttributeDouble("pos", pagePosition_);
    element.SetAttributeDouble("pagesize", pageSize_);
    return true;
}

void YZoomer::LoadState(const YXMLItem& element)
{
    YControl::LoadState(element);
    const auto read = [&element](const char* key, double missing) {
        const double number = element.HasAttribute(key) ? element.GetCachedAttribute().ToDouble() : missing;
        // Infinite numbers and NaN count as missing, so the current value stays.
        return std::isfinite(number) ? number : missing;
    };
    SetRange(read("mmin", rangeMinimum_), read("mmax", rangeMaximum_), read("pos", pagePosition_),
             read("pagesize", pageSize_));
}

// --- The view

// Brings the view into the range, and the parts into line with it.
void YZoomer::Update(bool notify)
{
    const double range = rangeMaximum_ - rangeMinimum_;
    {
        const YSyncGuard guard = LockForChange();
        // The size is settled first because the last possible position depends on it: in a range
        // of 0 to 10, size 5 at position 8 moves to 5. If the range is smaller than the minimum
        // page, the minimum wins and the view starts at the range's beginning.
        pageSize_ = std::max(minPageSize_, std::min(range, pageSize_));
        pagePosition_ = std::max(rangeMinimum_, std::min(rangeMaximum_ - pageSize_, pagePosition_));
    }
    if (startOut)
        *startOut = pagePosition_;
    if (endOut)
        *endOut = pagePosition_ + pageSize_;
    // An almost empty range would make the division blow up.
    const double unit = std::fabs(range) < 1e-50 ? BarUnits : BarUnits / range;
    // Limited before the cast, as converting a double that doesn't fit an int is undefined.
    const auto toBar = [](double number) { return static_cast<int>(std::clamp<double>(number, 0, BarUnits)); };
    if (scrollBar_) {
        scrollBar_->increase = toBar(stepFraction * pageSize_ * unit);
        // A page of 2.5 in a range of 10 takes a quarter of the bar. The page gets at least one
        // unit, however small its share.
        scrollBar_->SetRange(0, BarUnits, toBar((pagePosition_ - rangeMinimum_) * unit),
                             toBar(std::floor(std::max(1.0, pageSize_ * unit) + 0.5)));
    }
    // Buttons are optional, so their pointers may be null.
    const auto enable = [](YButton* button, bool enabled) { button ? button->SetEnabled(enabled) : void(); };
    enable(zoomInButton_, pageSize_ > minPageSize_);
    enable(zoomOutButton_, pageSize_ < range);
    enable(zoomDefaultButton_, pageSize_ < range);
    // The owner's variables, the bar and the buttons follow silent changes too; repainting and the
    // event are for told ones.
    if (!notify)
        return;
    if (repaintedControl)
        repaintedControl->Invalidate();
    PostChanged();
}

void YZoomer::SetPagePosition(double position, bool notify)
{
    if (position == pagePosition_)
        return;
    pagePosition_ = position;
    Update(notify);
}

// The start of the view stays and its end moves, unless the range's end pushes the start back.
void YZoomer::SetPageSize(double size, bool notify)
{
    if (size == pageSize_)
        return;
    pageSize_ = size;
    Update(notify);
}

void YZoomer::SetRange(double minimum, double maximum, double position, double pageSize, bool notify)
{
    rangeMinimum_ = minimum;
    rangeMaximum_ = maximum;
    pagePosition_ = position;
    pageSize_ = pageSize;
    Update(notify);
}

void YZoomer::ZoomIn(bool notify)
{
    ZoomInAt(pagePosition_ + pageSize_ / 2, notify);
}

void YZoomer::ZoomOut(bool notify)
{
    ZoomOutAt(pagePosition_ + pageSize_ / 2, notify);
}

void YZoomer::ZoomTo(double size, double point, bool notify)
{
    // Limited before: at the end of the zoom the view stands still.
    const double limited = std::max(minPageSize_, std::min(rangeMaximum_ - rangeMinimum_, size));
    if (limited == pageSize_)
        return;
    // Keeps the point at the same share of the view, and needs the old size, so it comes before
    // the assignment. With position 2, size 4, point 3 and a new size of 2 the position becomes
    // 2.5: the point is a quarter of the way in, as before.
    pagePosition_ = point - (point - pagePosition_) * limited / pageSize_;
    pageSize_ = limited;
    Update(notify);
}

void YZoomer::ZoomInAt(double point, bool notify)
{
    ZoomTo(pageSize_ * zoomFactor, point, notify);
}

// Divides by the factor that ZoomInAt multiplies by, so a page of 10 goes to 8 and back to 10 at
// 0.8, if no limit intervenes.
void YZoomer::ZoomOutAt(double point, bool notify)
{
    ZoomTo(pageSize_ / zoomFactor, point, notify);
}

void YZoomer::ZoomDefault(bool notify)
{
    SetRange(rangeMinimum_, rangeMaximum_, rangeMinimum_, rangeMaximum_ - rangeMinimum_, notify);
}

void YZoomer::SetZoom(double fraction, bool notify)
{
    const double size = (rangeMaximum_ - rangeMinimum_) * fraction;
    // Half the difference goes to each side: a view from 4 to 6 in a range of 0 to 10, set to 0.5,
    // becomes 2.5 to 7.5 around the same middle.
    pagePosition_ += (pageSize_ - size) / 2;
    pageSize_ = size;
    Update(notify);
}

void YZoomer::HearScrollBar(const YOnNotifyParams&)
{
    // The reverse of the scaling in Update. The range is a double, so the product can't overflow
    // an int.
    pagePosition_ = rangeMinimum_ + scrollBar_->GetPosition() * (rangeMaximum_ - rangeMinimum_) / BarUnits;
    Update(true);
}

int YZoomer::GetResizableAxes() const
{
    // Without a scroll bar it counts as vertical, like a description that names no direction.
    return scrollBar_ && scrollBar_->GetControlType() == YControlType::HScrollBar ? AxisX : AxisY;
}

void YZoomer::WriteHelpInfo(YXMLItem& record)
{
    YControl::WriteHelpInfo(record);
    WriteControlHelp(
        record, "Zoomer", "Zoomer provides a simple way to zoom and move in an enlargeable view. ",
        {"<control>Plus (+) button</control> zooms-in.", "<control>Minus (-) button</control> zooms-out.",
         "<control>Slash (/) button</control> zooms to default ratio, which typically means full zoom-out."});
}
