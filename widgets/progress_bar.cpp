/*
 * Turns a value between two ends into a fraction, which gives both the filled part of the bar and
 * the percentage written over it. Since the text changes far less often than the bar, SetValue
 * repaints as little as it can.
 */
#include "widgets/progress_bar.h"

#include "streams/xml_item.h"
#include "widgets/control_help.h"

#include <algorithm>
#include <cmath>

namespace {

int GetPercentage(double fraction)
{
    // Rounds halves up: 0.125 reads 13%. The limits keep the cast within int, but not within 0 to
    // 100: a value of 150 in 0 to 100 reads 150% beside a full bar.
    return static_cast<int>(std::floor(std::clamp(fraction, -1e6, 1e6) * 100 + 0.5));
}

} // namespace

YProgressBar::YProgressBar(YControl* parent, const YString& name, double minimum, double maximum)
    : YControl(parent, name), minimum_(minimum), maximum_(maximum), value_(minimum)
{
    isTabStop = false;
    isPassive = true;
    SetControlType(YControlType::ProgressBar);
    layoutRatio.y = 0;
    ApplyDefaultSize();
}

void YProgressBar::LoadFromXml(const YXMLItem& element)
{
    YControl::LoadFromXml(element);
    const auto read = [&element](const char* key, double& value) {
        if (element.HasAttribute(key))
            value = element.GetCachedAttribute().ToDouble();
    };
    read("mmin", minimum_);
    read("mmax", maximum_);
    read("value", value_);
}

double YProgressBar::Normalize(double value) const
{
    // A range without length counts as full, instead of a division by zero.
    return minimum_ == maximum_ ? 1 : (value - minimum_) / (maximum_ - minimum_);
}

YStyledSlider::Range YProgressBar::GetShownRange() const
{
    return {0, std::clamp(GetFraction(), 0.0, 1.0)};
}

void YProgressBar::SetValue(double value)
{
    if (value == value_)
        return;
    const double before = GetFraction();
    value_ = value;
    const double after = GetFraction();
    // The text is centred and may lie outside the strip, so a new percentage repaints the whole
    // control.
    if (GetPercentage(before) != GetPercentage(after))
        return Invalidate();
    // Only the strip that the bar has moved over.
    const YSize size = GetEffectiveSize();
    // The value can also go back, so the two are sorted. At a width of 401, going from 0.5 to
    // 0.504 keeps 50% and repaints the columns 200 to 201.
    const auto [first, last] = std::minmax(before, after);
    InvalidateRect(
        {static_cast<int>((size.width - 1) * first), 0, static_cast<int>((size.width - 1) * last), size.height - 1});
}

void YProgressBar::Paint(YDrawer& drawer)
{
    const YString text = YString::FromInteger(GetPercentage(GetFraction())) + "%";
    drawer.AlignedTextOut(drawer.GetFont(YDrawer::ControlFont), GetClientRect(), text,
                          YTextLayout::Center | YTextLayout::Middle | YTextLayout::SingleLine,
                          drawer.GetStyleColor(YStdColor::Text), YColorOp::Alphablend);
}

void YProgressBar::WriteHelpInfo(YXMLItem& record)
{
    YControl::WriteHelpInfo(record);
    WriteControlHelp(record, "Progress-bar",
                     "Progressbar shows state during a time consuming operation. The operation shall finish when the "
                     "percentage reaches 100%.");
}
