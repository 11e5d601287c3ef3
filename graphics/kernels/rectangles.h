/*
 * Fills rectangles, plain or with a gradient, and draws level and upright lines and outlines.
 * Right and bottom edges belong to the shape. Clipping is done by the pen or by intersecting with
 * the drawable rectangle beforehand, which also keeps the loops off rows that can't be seen.
 */
#pragma once

#include "graphics/kernels/pen.h"

template<class Op>
void FillRectangle(YBitmap& bitmap, const YRect& rect, YColor color)
{
    const YPen<Op> pen(bitmap, color);
    const YRect visible = YRect::Intersect(rect, pen.GetClip());
    for (int y = visible.top; y <= visible.bottom; ++y)
        pen.Row(visible.left, visible.right, y);
}

template<class Op>
void HorizontalLine(YBitmap& bitmap, int x1, int y, int x2, YColor color)
{
    // Row draws nothing when its ends are reversed, so they are put in order first.
    YPen<Op>(bitmap, color).Row(std::min(x1, x2), std::max(x1, x2), y);
}

template<class Op>
void VerticalLine(YBitmap& bitmap, int x, int y1, int y2, YColor color)
{
    YPen<Op>(bitmap, color).Column(x, std::min(y1, y2), std::max(y1, y2));
}

// The outline. One that is a single row high draws it as top and as bottom edge.
template<class Op>
void Rectangle(YBitmap& bitmap, const YRect& rect, YColor color)
{
    if (rect.IsEmpty())
        return;
    const YPen<Op> pen(bitmap, color);
    pen.Row(rect.left, rect.right, rect.top);
    pen.Row(rect.left, rect.right, rect.bottom);
    // The columns leave out the corners, which the rows have already blended. At a height of one
    // or two rows they are empty. An outline one pixel wide draws its inner column twice.
    pen.Column(rect.left, int64_t{rect.top} + 1, int64_t{rect.bottom} - 1);
    pen.Column(rect.right, int64_t{rect.top} + 1, int64_t{rect.bottom} - 1);
}

// From the first colour at the left or top edge to the second one at the other.
template<class Op>
void FillRectangleGradient(YBitmap& bitmap, const YRect& rect, YColor from, YColor to, bool horizontal)
{
    const YRect visible = YRect::Intersect(rect, GetDrawableRect(bitmap));
    if (rect.IsEmpty() || visible.IsEmpty())
        return;
    // Measured on the whole rectangle, not its visible part, so clipping doesn't shift the
    // colours. A length of at least 1 avoids a division by zero, and a single row or column gets
    // the first colour.
    const int64_t start = horizontal ? rect.left : rect.top;
    const int64_t length = std::max<int64_t>((horizontal ? rect.right : rect.bottom) - start, 1);
    const YChannels first(from.Value());
    const YChannels last(to.Value());
    const auto colorAt = [=](int64_t position) {
        // From 10 to 14, position 12 has the weight 255 * 2 / 4 = 127. Alphas of 0 and 255 then
        // give 255 * 127 >> 8 = 126.
        const int weight = static_cast<int>(255 * (position - start) / length);
        const int alpha = (last.GetAlpha() * weight + first.GetAlpha() * (255 - weight)) >> 8;
        return YColor(first.MixedWith(last, weight).WithAlpha(alpha).Value());
    };
    // Filled graphs are painted column by column.
    if (!horizontal && visible.left == visible.right) {
        // Full coverage comes out as exactly the colour's alpha, for example 255 * 128 >> 8 = 127
        // for 127, so this column looks like one filled by rows.
        for (int y = visible.top; y <= visible.bottom; ++y)
            YPen<Op>(bitmap, colorAt(y)).Plot(visible.left, y, 255);
        return;
    }
    if (!horizontal) {
        for (int y = visible.top; y <= visible.bottom; ++y)
            FillRectangle<Op>(bitmap, {visible.left, y, visible.right, y}, colorAt(y));
        return;
    }
    constexpr int PieceWidth = 256;
    // Colours change only from column to column, so each piece is worked out once and blended into
    // every visible row. Pieces keep the array at a fixed size.
    for (int left = visible.left; left <= visible.right; left += PieceWidth) {
        const int count = std::min(PieceWidth, visible.right - left + 1);
        YColor colors[PieceWidth];
        for (int i = 0; i < count; ++i)
            colors[i] = colorAt(left + i);
        for (int y = visible.top; y <= visible.bottom; ++y)
            BlendRow<Op>(bitmap.GetRow(y) + left, colors, count, 255);
    }
}
