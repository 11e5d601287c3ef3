/*
 * Draws the intervals from left to right, each from the pixel where the one before it ended: first
 * the tint of a selected one, then its inside, then the line of the limit on its left. All places
 * come from mapping_, which must fit the current view before Paint runs. Painting also decides
 * where the items lie and leaves that in their rect, so it changes state that outlives it. The
 * hint comes last and depends on a drag or on what is under the pointer.
 */
#include "core/format.h"
#include "graphics/align_rect.h"
#include "graphs/graph_editor.h"
#include "graphs/interval_graph.h"

#include <algorithm>

void YGraphIntervals::Paint(YGraphEditor& editor, YDrawer& drawer)
{
    if (intervals_.empty())
        return;
    const YRect& graph = editor.GetGraphRect();
    const YDrawerClip clip(drawer, graph);
    const int lineWidth = drawer.ScaleX(2);
    int left = static_cast<int>(mapping_.GetPixelX(0));
    for (int i = 0; i < GetIntervalCount(); ++i) {
        const bool isLast = i >= GetLimitCount();
        // The last interval has no limit on its right and ends at axis position 1. If the axis
        // covers pixels 0 to 400, limits at 0.25 and 0.5 give the extents 0 to 99, 100 to 199 and
        // 200 to 400.
        const int end = static_cast<int>(mapping_.GetPixelX(isLast ? 1 : GetLimit(i).GetNormalized()));
        // Both edges belong to an extent, so it stops one pixel before the next one begins.
        // Otherwise the blended fills would overlap in a column.
        const Extent extent = {left, isLast ? end : end - 1};
        const YColor color = GetInterval(i).color.value_or(GetColor(drawer));
        const bool isSelected = selection.Get() == i;
        if (isSelected) {
            drawer.FillRectangle({extent.left, graph.top, extent.right, graph.bottom}, color.Faded(40),
                                 YColorOp::Alphablend);
        }
        PaintInterval(editor, drawer, color, i, extent, isSelected);
        // Drawn after the inside, so that the bar doesn't cover it. The first interval has no
        // limit on its left.
        if (i > 0)
            drawer.FillRectangle({left, graph.top, left + lineWidth - 1, graph.bottom}, color, YColorOp::Alphablend);
        left = end;
    }
    if (const YString hint = GetHint(editor.GetMousePosition()); !hint.IsEmpty())
        editor.SetHint(hint);
}

void YGraphIntervals::PaintInterval(YGraphEditor& editor, YDrawer& drawer, YColor color, int index, Extent extent,
                                    bool isSelected)
{
    Interval& interval = intervals_[static_cast<size_t>(index)];
    if (interval.value) {
        // A value may lie on either side of the reference level, so the two pixels are sorted: a
        // reference at 50 with a value at 20 fills 20 to 50, with a value at 80 it fills 50 to 80.
        const auto [top, bottom] = std::minmax({static_cast<int>(mapping_.GetPixelY(referenceLevel)),
                                                static_cast<int>(mapping_.GetPixelY(interval.value->GetNormalized()))});
        drawer.FillRectangle({extent.left, top, extent.right, bottom}, color.Faded(isSelected ? 200 : 60),
                             YColorOp::Alphablend);
    }
    if (HasCenterPoint(index)) {
        const YPointF center = GetCenter(index);
        drawer.FillCircle({static_cast<int>(center.x), static_cast<int>(center.y)}, drawer.ScaleX(2),
                          drawer.GetStyleColor(YStdColor::Shape), YColorOp::Alphablend);
    }
    const YRect& graph = editor.GetGraphRect();
    const int borderX = drawer.ScaleX(3);
    const int borderY = drawer.ScaleY(3);
    // In a zoomed view an extent can reach beyond the graph; the box is cut to the visible part to
    // keep the items in view. This has to run before the loop below, which paints by the new
    // rects.
    PlaceItems(drawer, interval,
               {std::max(graph.left, extent.left) + borderX, graph.top + borderY,
                std::min(graph.right, extent.right) - borderX, graph.bottom - borderY});
    for (const IntervalItem& item : interval.items) {
        if (!item.rect.IsEmpty())
            (item.state.Get() ? item.onContent : item.offContent)->Paint(drawer, item.rect);
    }
}

// In two stacks, which may grow from the top and from the bottom. What has no room isn't there for clicks either.
void YGraphIntervals::PlaceItems(YDrawer& drawer, Interval& interval, const YRect& box)
{
    // Only the off contents are measured; an on content is painted into the same size.
    YSize size;
    for (const IntervalItem& item : interval.items)
        size = YSize::Max(size, item.offContent->Measure(drawer));
    const int gap = drawer.ScaleY(3);
    // Index 0 is the left stack, 1 the right one. Both start with the whole box, so in a narrow
    // interval they can meet; hence the test for overlap below.
    YRect stacks[] = {box, box};
    for (size_t i = 0; i < interval.items.size(); ++i) {
        IntervalItem& item = interval.items[i];
        YRect& stack = stacks[IsAlignedTo(item.placement, YAlignment::Right)];
        // Cleared first, so that a skipped item doesn't keep its place from an earlier painting.
        item.rect = {};
        if (stack.Width() < size.width || stack.Height() < size.height)
            continue;
        const YRect rect = AlignRect(item.placement, stack, size.width, size.height);
        if (std::any_of(interval.items.begin(), interval.items.begin() + static_cast<ptrdiff_t>(i),
                        [&](const IntervalItem& other) { return !YRect::Intersect(other.rect, rect).IsEmpty(); }))
            continue;
        item.rect = rect;
        // The used height is taken from the side where the item lies. One that covers 3 to 18 with
        // a gap of 3 lets the next begin at 22.
        if (IsAlignedTo(item.placement, YAlignment::Top))
            stack.top = rect.bottom + 1 + gap;
        else
            stack.bottom = rect.top - 1 - gap;
    }
}

YString YGraphIntervals::GetHint(YPoint pointer) const
{
    switch (drag_) {
    case Drag::Value:
        return GetInterval(dragIndex_).value->GetDisplayString();
    case Drag::Limit:
        return GetLimit(dragIndex_).GetDisplayString();
    case Drag::Center:
        // The center of interval i moves limits i - 1 and i, so both are shown.
        return Format("{0} .. {1}", GetLimit(dragIndex_ - 1).GetDisplayString(),
                      GetLimit(dragIndex_).GetDisplayString());
    case Drag::None:
        break;
    }
    if (!GetEditor()->GetGraphRect().Contains(pointer.x, pointer.y))
        return {};
    if (const int interval = FindIntervalAt(pointer); IsOnValueLine(interval, pointer))
        return GetInterval(interval).value->GetDisplayString();
    const int limit = FindLimitAt(pointer);
    return limit >= 0 ? GetLimit(limit).GetDisplayString() : YString();
}
