/*
 * Stacks blocks from top to bottom and paints their backgrounds. Layout and Measure both go
 * through the virtual Arrange and store the height it returns, which PaintItems reads to place the
 * blocks; so a block must be laid out at its final width before it is painted. The inverted state
 * travels down while painting: PaintBackground takes the one around the block and answers the one
 * for its content.
 */
#include "richtext/stml_item.h"

#include <algorithm>

// Moves the largest channel by 16, down from 128 on and up below that, and scales the others along
// to keep the hue: 200, 100, 50 becomes 184, 92, 46. Black has no ratio to keep and becomes 16,
// 16, 16.
YColor GetGradientColor(YColor color)
{
    const int most = std::max({color.red, color.green, color.blue});
    const int target = most >= 128 ? most - 16 : most + 16;
    for (uint8_t* const channel : {&color.red, &color.green, &color.blue})
        *channel = static_cast<uint8_t>(most ? *channel * target / most : target);
    return color;
}

namespace {

YColor GetTextColor(const YSTMLContext& context, bool isInverted)
{
    const YColor color = context.drawer.GetStyleColor(YStdColor::Text);
    return isInverted ? color.Inverted() : color;
}

} // namespace

int YSTMLSize::Resolve(YDrawer& drawer, bool isVertical, int room) const
{
    switch (mode) {
    case Percent:
        // In 64 bits, as a large room times a percentage can overflow an int.
        return static_cast<int>(int64_t(room) * value / 100);
    case Metric:
        return drawer.GetMetric(metric);
    default:
        return isVertical ? drawer.ScaleY(value) : drawer.ScaleX(value);
    }
}

// --- Blocks

int YSTMLItem::Layout(const YSTMLContext& context, int width, int room)
{
    int usedWidth = 0;
    return height_ = Arrange(context, std::max(1, width), room, usedWidth);
}

int YSTMLItem::Measure(const YSTMLContext& context, int width, int& usedWidth)
{
    usedWidth = 0;
    return height_ = Arrange(context, std::max(1, width), Unlimited, usedWidth);
}

// An inverted block gets the text colour without frames, and the state flips for its content.
// Otherwise the frames come first, each a pixel further in, so that the fill stays inside them;
// fillAlpha goes before fill.
bool YSTMLItem::PaintBackground(const YSTMLContext& context, YRect rect, bool isInverted, int frames,
                                uint8_t frameAlpha) const
{
    YDrawer& drawer = context.drawer;
    const auto paint = [&](YColor color) {
        drawer.FillRectangleMirroredGradient(rect, color, GetGradientColor(color), YDrawer::Vertical,
                                             YColorOp::Alphablend);
    };
    const YColor text = GetTextColor(context, isInverted);
    if (invert) {
        paint(text);
        return !isInverted;
    }
    for (int i = 0; i < frames && rect.left <= rect.right && rect.top <= rect.bottom; ++i) {
        drawer.Rectangle(rect, text.Faded(frameAlpha), YColorOp::Alphablend);
        rect = {rect.left + 1, rect.top + 1, rect.right - 1, rect.bottom - 1};
    }
    if (fillAlpha > 0) {
        paint(text.Faded(fillAlpha));
        return isInverted;
    }
    if (fill.alpha == 0)
        return isInverted;
    YColor color = fill;
    if (isInverted) {
        YColor::HSV hsv = color.GetHSV();
        hsv.value = 255 - hsv.value;
        color.SetHSV(hsv);
    }
    paint(color);
    return false;
}

// --- Blocks that hold others

YSTMLContainer::YSTMLContainer(const YSTMLContainer& other) : YSTMLItem(other)
{
    for (const auto& item : other.items)
        items.push_back(item->Clone());
}

std::unique_ptr<YSTMLItem> YSTMLContainer::Clone() const
{
    return std::unique_ptr<YSTMLItem>(new YSTMLContainer(*this));
}

int YSTMLContainer::Arrange(const YSTMLContext& context, int width, int room, int& usedWidth)
{
    int64_t height = 0;
    for (const auto& item : items) {
        int used = 0;
        // With a limited room each item gets what those above it left, 70 of 100 after one of 30
        // pixels, and no less than 0. Layout reports no used width, so usedWidth then stays as it
        // was.
        if (room == Unlimited)
            height += item->Measure(context, width, used);
        else
            height += item->Layout(context, width, static_cast<int>(std::max<int64_t>(0, room - height)));
        usedWidth = std::max(usedWidth, used);
    }
    return static_cast<int>(std::min<int64_t>(height, Unlimited / 2));
}

int YSTMLContainer::GetMinimalWidth(const YSTMLContext& context)
{
    int width = 0;
    for (const auto& item : items)
        width = std::max(width, item->GetMinimalWidth(context));
    return width;
}

bool YSTMLContainer::IsMultiLine() const
{
    return std::any_of(items.begin(), items.end(), [](const auto& item) { return item->IsMultiLine(); });
}

void YSTMLContainer::Paint(const YSTMLContext& context, const YRect& rect, bool isInverted)
{
    PaintItems(context, rect, PaintBackground(context, rect, isInverted));
}

void YSTMLContainer::PaintItems(const YSTMLContext& context, const YRect& rect, bool isInverted) const
{
    const YRect clip = context.drawer.GetClipRect();
    int64_t top = rect.top;
    for (const auto& item : items) {
        // An item of 20 pixels at 10 ends at 29, and the next starts at 30. Positions only grow,
        // so the first item below the clip rectangle ends the loop.
        const int64_t bottom = top + item->GetHeight() - 1;
        if (top > clip.bottom)
            return;
        if (bottom >= clip.top)
            item->Paint(context, {rect.left, static_cast<int>(top), rect.right, static_cast<int>(bottom)}, isInverted);
        top = bottom + 1;
    }
}
