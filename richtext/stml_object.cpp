/*
 * Sizes, places and draws pictures, lines, areas and bars. Arrange tells the stack how high one of
 * them is as a block. Paint works out the final size from the stated sizes and the rectangle at
 * hand, finds its place there and passes the result to the subclass's PaintObject. A stated size
 * can enlarge an object beyond its natural size but not shrink it.
 */
#include "richtext/stml_object.h"

#include "graphics/bitmap.h"

#include <algorithm>
#include <cmath>

int YSTMLObject::Arrange(const YSTMLContext& context, int width, int, int& usedWidth)
{
    const YSize natural = GetNaturalSize(context);
    usedWidth = natural.width;
    if (widthSize.IsGiven() && widthSize.mode != YSTMLSize::Percent)
        usedWidth = std::max(usedWidth, std::min(width, widthSize.Resolve(context.drawer, false, width)));
    // The percentage refers to the rectangle that Paint gets; until then the natural height
    // counts.
    if (heightSize.mode == YSTMLSize::Percent)
        return natural.height;
    return std::max(natural.height, heightSize.Resolve(context.drawer, true, 0));
}

void YSTMLObject::Paint(const YSTMLContext& context, const YRect& rect, bool isInverted)
{
    const YSize natural = GetNaturalSize(context);
    // In a room of 200, 50 percent gives 100; a natural width of 120 would win over that, and a
    // fixed 300 ends at 200.
    const auto resolve = [&](const YSTMLSize& size, bool isVertical, int room, int own) {
        return size.IsGiven() ? std::max(own, std::min(room, size.Resolve(context.drawer, isVertical, room))) : own;
    };
    const int width = resolve(widthSize, false, rect.Width(), natural.width);
    const int height = resolve(heightSize, true, rect.Height(), natural.height);
    // Position 0 is the start, 1 the middle and others the end, so the numeric values of both
    // layout enums matter. An object of 40 in 100 pixels leaves 60: it moves by 30 to the middle,
    // by 60 to the end. One that is too long begins at the start and is cut at the far edge.
    const auto place = [](int start, int end, int length, int position) {
        const int room = end - start + 1 - length;
        return room <= 0 || position == 0 ? start : start + (position == 1 ? room / 2 : room);
    };
    const int left = place(rect.left, rect.right, width, static_cast<int>(horizontal));
    const int top = place(rect.top, rect.bottom, height, static_cast<int>(vertical));
    PaintObject(context, {left, top, std::min(left + width - 1, rect.right), std::min(top + height - 1, rect.bottom)},
                isInverted);
}

// --- Pictures

const YBitmap* YSTMLImage::Find(const YSTMLContext& context) const
{
    if (const auto* const icon = std::get_if<YStdIcon>(&source))
        return &context.drawer.GetIcon(*icon);
    if (const auto* const bitmap = std::get_if<YStdBitmap>(&source))
        return &context.drawer.GetBitmap(*bitmap);
    return context.images.Find(std::get<int>(source), context.drawer);
}

YSize YSTMLImage::GetNaturalSize(const YSTMLContext& context) const
{
    const YBitmap* const bitmap = Find(context);
    return bitmap ? YSize{bitmap->GetWidth(), bitmap->GetHeight()} : YSize{};
}

void YSTMLImage::PaintObject(const YSTMLContext& context, const YRect& rect, bool) const
{
    if (const YBitmap* const bitmap = Find(context))
        context.drawer.StretchBlt(rect, *bitmap, bitmap->GetBounds(), context.drawer.GetStateMetric(),
                                  YColorOp::Alphablend);
}

// --- Lines

YSize YSTMLLine::GetNaturalSize(const YSTMLContext&) const
{
    // Leaves one pixel of line between the spaces at its sides; the defaults make 13 by 13.
    return {2 * horizontalSpace + 1, thickness + 2 * verticalSpace};
}

void YSTMLLine::PaintObject(const YSTMLContext& context, const YRect& rect, bool isInverted) const
{
    YColor shown = context.drawer.GetStyleColor(color);
    if (isInverted)
        shown = shown.Inverted();
    const int top = (rect.top + rect.bottom - thickness) / 2;
    context.drawer.FillRectangle({rect.left + horizontalSpace, top, rect.right - horizontalSpace, top + thickness - 1},
                                 shown.Faded(alpha), YColorOp::Alphablend);
}

// --- Areas and bars

void YSTMLRectangle::PaintObject(const YSTMLContext& context, const YRect& rect, bool) const
{
    YRect inside = rect;
    if (borderColor.alpha) {
        context.drawer.Rectangle(rect, borderColor, YColorOp::Alphablend);
        // The fill comes after the frame and would otherwise cover it or blend with it.
        inside = {rect.left + 1, rect.top + 1, rect.right - 1, rect.bottom - 1};
    }
    if (color.alpha)
        context.drawer.FillRectangle(inside, color, YColorOp::Alphablend);
}

void YSTMLIndicator::PaintObject(const YSTMLContext& context, const YRect& rect, bool) const
{
    YDrawer& drawer = context.drawer;
    const double range = maximum - minimum;
    // Guards toX, which divides by the range.
    const bool hasRange = range > 0 && std::isfinite(range);
    // Inside the frame.
    const auto toX = [&](double number) {
        const double position = std::clamp((number - minimum) / range, 0.0, 1.0);
        const int x = rect.left + static_cast<int>((rect.right - rect.left) * position);
        // This order also works for a rectangle under three pixels wide, where the bounds cross
        // and std::clamp would be undefined.
        return std::min(std::max(x, rect.left + 1), rect.right - 1);
    };
    const int start = hasRange ? toX(middle) : rect.left;
    if (color.alpha && hasRange) {
        // A value below the middle makes the bar grow to the left, hence the min and max. With
        // limits 0 and 1 over x from 0 to 100, a middle of 0 and a value of 0.25 fill 1 to 25.
        const int end = toX(value);
        drawer.FillRectangleMirroredGradient(
            {std::min(start, end), rect.top + 1, std::max(start, end), rect.bottom - 1}, color, GetGradientColor(color),
            YDrawer::Vertical, YColorOp::Alphablend);
    }
    if (!borderColor.alpha)
        return;
    drawer.Rectangle({rect.left + 1, rect.top + 1, rect.right - 1, rect.bottom - 1}, borderColor, YColorOp::Alphablend);
    // Marks the middle on top of the bar, three pixels wide unless the frame cuts it: 49 to 51
    // around 50.
    if (hasRange)
        drawer.FillRectangle(
            {std::max(rect.left + 1, start - 1), rect.top + 2, std::min(rect.right - 1, start + 1), rect.bottom - 2},
            borderColor, YColorOp::Alphablend);
}
