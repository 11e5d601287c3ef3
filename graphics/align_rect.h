/*
 * Places a rectangle of a given size in an area by testing the alignment as a set of side bits,
 * one axis at a time. The fill variant starts from that result and then moves only the right or
 * bottom edge.
 */
#pragma once

#include "core/rect.h"
#include "values/gui_names.h"

constexpr bool IsAlignedTo(YAlignment alignment, YAlignment side)
{
    return (static_cast<int>(alignment) & static_cast<int>(side)) != 0;
}

// A rectangle of that size inside the area.
constexpr YRect AlignRect(YAlignment alignment, const YRect& area, int width, int height)
{
    // Without either side's bit the rectangle is centred; with both, the first side wins.
    const auto place = [alignment](int first, int last, int size, YAlignment atFirst, YAlignment atLast) {
        if (IsAlignedTo(alignment, atFirst))
            return first;
        // Edges are inclusive, hence the + 1: size 4 in 0 to 9 ends at 6 to 9, and centred it
        // starts at 0 + 6 / 2 = 3.
        const int end = last - size + 1;
        return IsAlignedTo(alignment, atLast) ? end : first + (end - first) / 2;
    };
    const int left = place(area.left, area.right, width, YAlignment::Left, YAlignment::Right);
    const int top = place(area.top, area.bottom, height, YAlignment::Top, YAlignment::Bottom);
    return {left, top, left + width - 1, top + height - 1};
}

// Left-aligned rectangles take the area's whole width, top-aligned ones its whole height.
constexpr YRect AlignRectFill(YAlignment alignment, const YRect& area, int width, int height)
{
    YRect rect = AlignRect(alignment, area, width, height);
    if (IsAlignedTo(alignment, YAlignment::Left))
        rect.right = area.right;
    if (IsAlignedTo(alignment, YAlignment::Top))
        rect.bottom = area.bottom;
    return rect;
}
