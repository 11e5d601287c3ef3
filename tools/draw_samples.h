/*
 * Makes a font, two small pictures and two compound drawings from fixed recipes, so that repeated
 * runs paint the same things. The makers return bitmaps of their own, which a caller can hand to
 * the nine-piece drawing or straight to a drawer. The drawing helpers break their work into simple
 * calls on the drawer they are given, so its target and clipping apply to them. They keep no state
 * between calls, except that a curve moves the drawer's current position.
 */
#pragma once

#include "graphics/bitmap.h"
#include "graphics/bitmap_drawer.h"
#include "graphics/font.h"

#include <cmath>

// What draw_sheet shows and draw_bench measures.

inline void OpenSampleFont(YFont& font, int size)
{
    // The path is relative, so the program has to be started in the folder that holds resources.
    font.OpenFile({"resources/fonts/DejaVuSans.ttf", "", false, false});
    font.SetSize(-size, -size);
}

// A button: opaque inside, with a bright edge and soft round corners.
inline YBitmap MakeButton(int size)
{
    YBitmap button(size, size);
    YDrawerToYBitmap drawer(button);
    // A size of 20 gives a corner radius of 5, which fits inside the corner of 6 that callers cut
    // off in DrawNinePieces.
    drawer.FillRoundRectangle(button.GetBounds(), size / 4, YColor(70, 90, 120), YColorOp::Overlay);
    drawer.RoundRectangle(button.GetBounds(), size / 4, YColor(160, 190, 230), YColorOp::Overlay);
    return button;
}

// Brushed metal.
inline YBitmap MakeTexture(int size)
{
    YBitmap texture(size, size, true);
    // A fixed seed gives the same grain in each run.
    uint32_t random = 1;
    for (int y = 0; y < size; ++y) {
        for (int x = 0; x < size; ++x) {
            // Unsigned arithmetic wraps at 32 bits, which this generator counts on.
            random = random * 214013 + 2531011;
            // The top three bits add 0 to 7 and the row adds 0 to 2, so grey stays within 52 to 61
            // and blue, 4 higher, cannot overflow a byte.
            const auto grey = static_cast<uint8_t>(52 + (random >> 29) + y % 3);
            texture.GetRow(y)[x] = YColor(grey, grey, static_cast<uint8_t>(grey + 4));
        }
    }
    return texture;
}

// The corners as they are, the edges stretched along their length, the middle in both directions.
inline void DrawNinePieces(YDrawer& drawer, const YRect& rect, const YBitmap& picture, int corner, YColorOp op)
{
    // Right and bottom are inclusive: a picture of 20 x 20 ends at 19, and with a corner of 6 its
    // middle is 6 to 13.
    const YRect source = picture.GetBounds();
    // Picture and rect must both be wider and higher than two corners, or the middle turns inside
    // out. A rect from 0 to 73 gets a middle from 6 to 67. The nine pieces share no pixel, because
    // a blended one would show where it is laid twice.
    const YRect inner = {rect.left + corner, rect.top + corner, rect.right - corner, rect.bottom - corner};
    const YRect sourceInner = {corner, corner, source.right - corner, source.bottom - corner};
    drawer.BitBlt({rect.left, rect.top, inner.left - 1, inner.top - 1}, picture, {0, 0}, 255, op);
    drawer.BitBlt({inner.right + 1, rect.top, rect.right, inner.top - 1}, picture, {sourceInner.right + 1, 0}, 255, op);
    drawer.BitBlt({rect.left, inner.bottom + 1, inner.left - 1, rect.bottom}, picture, {0, sourceInner.bottom + 1}, 255,
                  op);
    drawer.BitBlt({inner.right + 1, inner.bottom + 1, rect.right, rect.bottom}, picture,
                  {sourceInner.right + 1, sourceInner.bottom + 1}, 255, op);
    drawer.StretchBltH({inner.left, rect.top, inner.right, inner.top - 1}, picture,
                       {corner, 0, sourceInner.right, corner - 1}, 255, op);
    drawer.StretchBltH({inner.left, inner.bottom + 1, inner.right, rect.bottom}, picture,
                       {corner, sourceInner.bottom + 1, sourceInner.right, source.bottom}, 255, op);
    drawer.StretchBltV({rect.left, inner.top, inner.left - 1, inner.bottom}, picture,
                       {0, corner, corner - 1, sourceInner.bottom}, 255, op);
    drawer.StretchBltV({inner.right + 1, inner.top, rect.right, inner.bottom}, picture,
                       {sourceInner.right + 1, corner, source.right, sourceInner.bottom}, 255, op);
    drawer.StretchBlt(inner, picture, sourceInner, 255, op);
}

inline void DrawCurve(YDrawer& drawer, YPointF start, double length, double height, int segments, YColor color)
{
    // Each LineToF goes on from where the last one ended, so the start has to be set here.
    drawer.MoveToF(start);
    for (int i = 1; i <= segments; ++i) {
        const double position = static_cast<double>(i) / segments;
        // Minus makes positive values go up. Halfway, sin(4.5) * exp(-1) is about -0.36, so a
        // height of 70 puts the point 25 pixels below the start.
        drawer.LineToF(
            {start.x + length * position, start.y - height * std::sin(position * 9) * std::exp(-position * 2)}, color,
            YColorOp::Alphablend);
    }
}
