#pragma once

#include "core/rect.h"

// Without any, a rectangle stands in the middle.
enum YAlignment { AlignLeft = 1, AlignRight = 2, AlignTop = 4, AlignBottom = 8 };

// A rectangle of that size inside the area.
constexpr YRect AlignRect(int alignment, const YRect& area, int width, int height)
{
    const auto place = [](int first, int last, int size, bool atFirst, bool atLast) {
        return atFirst ? first : atLast ? last - size + 1 : first + (last - size - first + 1) / 2;
    };
    const int left = place(area.left, area.right, width, alignment & AlignLeft, alignment & AlignRight);
    const int top = place(area.top, area.bottom, height, alignment & AlignTop, alignment & AlignBottom);
    return {left, top, left + width - 1, top + height - 1};
}

// Left-aligned rectangles take the area's whole width, top-aligned ones its whole height.
constexpr YRect AlignRectFill(int alignment, const YRect& area, int width, int height)
{
    YRect rect = AlignRect(alignment, area, width, height);
    if (alignment & AlignLeft)
        rect.right = area.right;
    if (alignment & AlignTop)
        rect.bottom = area.bottom;
    return rect;
}
