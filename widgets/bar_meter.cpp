/*
 * Draws levels as lit lamps over a dim row and repaints little when they change. GetLamps turns
 * values into lamp numbers and GetLampRect turns a number into a rectangle. SetRange and
 * PaintLamps both rely on these two, so the areas invalidated match the lamps painted. The colours
 * of a range are split by value, and Paint draws its parts from low to high.
 */
#include "widgets/bar_meter.h"

#include "gui/band_layouts.h"
#include "widgets/button.h"

#include <algorithm>
#include <cmath>
#include <limits>

namespace {

// As the limit of the last part, it takes in levels of any height.
constexpr double End = std::numeric_limits<double>::infinity();

// A lighter edge for dark lamps, a darker one for light lamps.
YColor GetEdgeColor(YColor color)
{
    const int most = std::max({color.red, color.green, color.blue});
    const int target = most < 128 ? most + 64 : most - 64;
    // Scaling all channels by one factor keeps the hue: 200 and 100 become 136 and 68. Black has
    // no ratio to keep and gets 64 in every channel.
    for (uint8_t* const channel : {&color.red, &color.green, &color.blue})
        *channel = static_cast<uint8_t>(most ? *channel * target / most : target);
    return color;
}

} // namespace

YBarMeter::Range YBarMeter::Range::WithColor(const Color& color)
{
    return {.parts = {{End, color}}};
}

YBarMeter::Range YBarMeter::Range::With2Colors(double split, const Color& lower, const Color& upper)
{
    return {.parts = {{split, lower}, {End, upper}}};
}

YBarMeter::Range YBarMeter::Range::With3Colors(double split1, double split2, const Color& low, const Color& middle,
                                               const Color& high)
{
    return {.parts = {{split1, low}, {split2, middle}, {End, high}}};
}

YBarMeter::YBarMeter(YControl* parent, const YString& name, double minimum, double maximum)
    : YControl(parent, name), minimum_(minimum), maximum_(maximum)
{
    isTabStop = false;
    SetControlType(YControlType::NoBackground);
    minimalClientSize = {10, 10};
    ApplyDefaultSize();
}

void YBarMeter::AddRange(const Range& range)
{
    ranges_.push_back(range);
    Invalidate();
}

YButton& YBarMeter::AddTextButton(YStdFont font, bool isHorizontal, YSize size)
{
    YButton& button = Add<YButton>("text", YSharedContentData(""));
    button.SetControlType(YControlType::NoBackground);
    button.SetFont(font);
    button.layoutBorder = {0, 0};
    button.minimalClientSize = isHorizontal ? YSize{size.width, 0} : YSize{0, size.height};
    if (isHorizontal)
        AddLayout<YLayoutRight>().AddControl(button);
    else
        AddLayout<YLayoutBottom>().AddControl(button);
    return button;
}

// Worked out from the present size, so resizing can turn the row. A square counts as vertical.
bool YBarMeter::IsHorizontal() const
{
    const YRect client = GetClientRect();
    return client.Height() < client.Width();
}

YBarMeter::Lamps YBarMeter::GetLamps(double from, double to) const
{
    const double first = (from - minimum_) / (maximum_ - minimum_);
    const double last = (to - minimum_) / (maximum_ - minimum_);
    // The negated comparisons also catch NaN, which must not reach the cast to int. A range that
    // ends at the minimum lights nothing.
    if (!(from <= to) || first - 1e-20 > 1 || !(last > 1e-50))
        return {};
    const YRect client = GetClientRect();
    const int length = IsHorizontal() ? client.right - client.left : client.bottom - client.top;
    // This is the number of the last lamp, as they count from 0: length 99 and pitch 2 give 49,
    // and position 0.5 is lamp 25. The lower bound of 2 must be the same in GetLampRect.
    const int count = std::max(0, length) / std::max(2, segmentPitch);
    const auto toLamp = [count](double position) {
        return static_cast<int>(std::floor(std::clamp(position, 0.0, 1.0) * count + 0.5));
    };
    return {toLamp(first), toLamp(last)};
}

YRect YBarMeter::GetLampRect(int lamp) const
{
    const YRect client = GetClientRect();
    const int pitch = std::max(2, segmentPitch);
    if (IsHorizontal()) {
        const int left = client.left + pitch * lamp;
        // With pitch 4, lamp 3 goes from 12 to 14 and lamp 4 starts at 16.
        return {left, client.top, left + pitch - 2, client.bottom};
    }
    const int bottom = client.bottom - pitch * lamp;
    return {client.left, bottom - pitch + 2, client.right, bottom};
}

void YBarMeter::SetRange(size_t index, double from, double to)
{
    Range& range = ranges_[index];
    // Must be taken before the range is overwritten.
    const Lamps before = GetLamps(range.from, range.to);
    range.from = from;
    const double toBefore = std::exchange(range.to, to);
    const Lamps now = GetLamps(from, to);
    // Paint skips disabled ranges, so the new limits are stored without a repaint.
    if (!range.isEnabled)
        return;
    // The lamp between two colours has the upper one while anything is above the limit.
    for (const Range::Part& part : range.parts) {
        // The lamp numbers alone don't show this: if the last lamp is 50 and the split 0.5 on a
        // scale from 0 to 1, a move from 0.495 to 0.505 stays on lamp 25 but changes its colour.
        if ((toBefore > part.limit) != (to > part.limit))
            InvalidateRect(GetLampRect(GetLamps(part.limit, part.limit).first));
    }
    // Only where something changed: levels mostly move at one end.
    const auto invalidate = [this](int first, int last) {
        if (last >= first)
            InvalidateRect(YRect::Unite(GetLampRect(first), GetLampRect(last)));
    };
    // If one of them is empty, the whole other one changes. If both are, invalidate gets an empty
    // span and does nothing.
    if (before.IsEmpty() || now.IsEmpty()) {
        const Lamps& lit = now.IsEmpty() ? before : now;
        return invalidate(lit.first, lit.last);
    }
    // From lamps 0 to 10 to lamps 0 to 14, the first call has nothing to do and the second
    // repaints 11 to 14.
    invalidate(std::min(before.first, now.first), std::max(before.first, now.first) - 1);
    invalidate(std::min(before.last, now.last) + 1, std::max(before.last, now.last));
}

void YBarMeter::PaintLamps(YDrawer& drawer, double from, double to, const Color& color, int opacity) const
{
    const Lamps lamps = GetLamps(from, to);
    const YColor shown = (color.own ? *color.own : drawer.GetStyleColor(color.color)).Faded(opacity);
    const YColor edge = GetEdgeColor(shown);
    const bool isHorizontal = IsHorizontal();
    const YRect clip = drawer.GetClipRect();
    for (int i = lamps.first; i <= lamps.last; ++i) {
        const YRect rect = GetLampRect(i);
        // After SetRange the clip may hold just a few lamps, so the others are skipped.
        if (YRect::Intersect(rect, clip).IsEmpty())
            continue;
        // At this pitch a lamp is one pixel thick and has no room for an edge.
        if (segmentPitch <= 2) {
            drawer.FillRectangle(rect, shown, YColorOp::Alphablend);
        } else if (segmentPitch == 4 && !isHorizontal) {
            drawer.FillRectangle(rect, edge, YColorOp::Alphablend);
            // Three pixels high: the middle line has the lamp's colour, with the edge colour above
            // and below.
            drawer.HorizontalLine(rect.left, rect.top + 1, rect.right, shown, YColorOp::Alphablend);
        } else {
            drawer.FillRectangleGradient(rect, shown, edge, isHorizontal ? YDrawer::Horizontal : YDrawer::Vertical,
                                         YColorOp::Alphablend);
        }
    }
}

void YBarMeter::Paint(YDrawer& drawer)
{
    // The unlit row, faint and over the full scale; lit lamps go on top.
    PaintLamps(drawer, minimum_, maximum_, {}, 32);
    for (const Range& range : ranges_) {
        double split = -End;
        for (const Range::Part& part : range.parts) {
            // With splits at 0.3 and 0.6 and a level from 0 to 0.5, the parts drawn are 0 to 0.3
            // and 0.3 to 0.5. The strict comparison with the upper end matches the one in
            // SetRange.
            if (range.isEnabled && split < range.to && range.from <= part.limit)
                PaintLamps(drawer, std::max(split, range.from), std::min(range.to, part.limit), part.color);
            split = part.limit;
        }
    }
}
