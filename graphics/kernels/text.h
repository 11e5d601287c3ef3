/*
 * Draws laid-out text one line at a time: the layout gives each line a start and a range of
 * characters, and a pen moves along it, blending glyph masks in the given colour.
 */
#pragma once

#include "graphics/font.h"
#include "graphics/kernels/blits.h"
#include "graphics/text_layout.h"

// Only the bitmap's clip rectangle cuts letters; the rectangle says where they stand.
template<class Op>
void AlignedTextOut(YBitmap& bitmap, const YRect& rect, const YString& text, YFont& font, int flags, YColor color)
{
    YTextLayout layout(font, text, rect, flags);
    YTextLayout::Line line;
    while (layout.Next(line)) {
        int64_t x = line.x;
        int64_t y = line.y;
        for (int i = line.first; i < line.first + line.count; ++i) {
            const char16_t character = text[i];
            // These neither draw nor move the pen.
            if (YTextLayout::IsInvisible(character))
                continue;
            const YGlyph& glyph = font.GetGlyph(character);
            // An empty mask draws nothing, yet its glyph still moves the pen and takes its extra
            // space.
            if (!glyph.mask.IsEmpty()) {
                const int left = YRect::MoveCoordinate(glyph.left, x);
                const int top = YRect::MoveCoordinate(glyph.top, y);
                AlphaMaskBlt<Op>(bitmap,
                                 YRect{0, 0, glyph.mask.GetWidth() - 1, glyph.mask.GetHeight() - 1}.Moved(left, top),
                                 glyph.mask, {}, color);
            }
            x += glyph.advanceX + font.GetSpacing() + line.TakeExtraSpace(character);
            y += glyph.advanceY;
        }
    }
}
