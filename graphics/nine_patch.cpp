/*
 * Draws a picture so that it fills a rectangle of another size. DrawBitmapWithCorners cuts source
 * and target into three columns and three rows, copies the corners unscaled and hands the edges
 * and the middle to DrawBitmapLayout. That one picks the drawer's call for the wanted mix of
 * stretching and repeating.
 */
#include "graphics/nine_patch.h"

#include "core/exception.h"
#include "core/format.h"
#include "graphics/bitmap.h"

void DrawBitmapLayout(YDrawer& drawer, const YRect& rect, const YBitmap& bitmap, const YRect& source, YBitmapFill fill,
                      int opacity, YColorOp op)
{
    if (bitmap.IsEmpty() || rect.IsEmpty() || source.IsEmpty())
        return;
    switch (fill) {
    case YBitmapFill::Stretch:
        return drawer.StretchBlt(rect, bitmap, source, opacity, op);
    // The letter in the call names the stretched axis, that of the pattern the repeated one:
    // HPattern repeats columns and stretches rows.
    case YBitmapFill::HPattern:
        return drawer.StretchBltV(rect, bitmap, source, opacity, op);
    case YBitmapFill::VPattern:
        return drawer.StretchBltH(rect, bitmap, source, opacity, op);
    case YBitmapFill::Pattern:
        return drawer.PatBlt(rect, bitmap, source, opacity, op);
    }
    throw YException(Translate("Invalid bitmap layout flags specified for processing."));
}

void DrawBitmapWithCorners(YDrawer& drawer, const YRect& rect, const YBitmap& bitmap, const YRect& source, YSize corner,
                           const YNinePatchFill& fill, int opacity, YColorOp op)
{
    if (bitmap.IsEmpty())
        return;
    if (rect.GetSize() == source.GetSize())
        return drawer.BitBlt(rect, bitmap, {source.left, source.top}, opacity, op);
    // Corners can overshoot a small rectangle: in one from 0 to 5 with corners of 8, the left
    // column is 0 to 7 and the right one -2 to 5.
    const YDrawerClip clip(drawer, rect);
    // The three columns and rows of a rectangle.
    const auto part = [corner](const YRect& whole, int column, int row) {
        // Four borders make three parts: from 0 to 29 with corners of 8 they are 0, 8, 22 and 30,
        // which gives 0 to 7, 8 to 21 and 22 to 29.
        const int x[] = {whole.left, whole.left + corner.width, whole.right - corner.width + 1, whole.right + 1};
        const int y[] = {whole.top, whole.top + corner.height, whole.bottom - corner.height + 1, whole.bottom + 1};
        return YRect{x[column], y[row], x[column + 1] - 1, y[row + 1] - 1};
    };
    for (int row = 0; row < 3; ++row) {
        for (int column = 0; column < 3; ++column) {
            const YRect from = part(source, column, row);
            const YRect to = part(rect, column, row);
            if (from.IsEmpty() || to.IsEmpty())
                continue;
            if (row != 1 && column != 1)
                drawer.BitBlt(to, bitmap, {from.left, from.top}, opacity, op);
            else
                DrawBitmapLayout(drawer, to, bitmap, from,
                                 row != 1      ? fill.topAndBottom
                                 : column != 1 ? fill.leftAndRight
                                               : fill.center,
                                 opacity, op);
        }
    }
}
