/*
 * Draws a curve from one row value per pixel column, with an optional fill towards a base row. The
 * constructor sizes rows for the visible part, the caller fills rows and corners, and Paint then
 * draws the fill first and the line over it.
 */
#include "graphs/curve_painter.h"

#include "graphics/drawer.h"
#include "values/rounding.h"

#include <algorithm>
#include <cmath>

namespace {

// A smooth line touches the columns beside it, a thick one those next to them.
constexpr int Beyond = 3;

} // namespace

YCurvePainter::YCurvePainter(YDrawer& drawer, const YRect& rect)
    : drawer_(drawer), rect_(rect), clip_(YRect::Intersect(drawer.GetClipRect(), rect)), first_(clip_.left - Beyond)
{
    // A clip 10 wide that starts at 100 gives first_ = 97 and 16 rows, for columns 97 to 112. They
    // start as 0, not as gaps, so the caller has to set each one.
    if (!clip_.IsEmpty())
        rows.resize(static_cast<size_t>(clip_.Width() + 2 * Beyond));
}

void YCurvePainter::Paint(const Look& look) const
{
    if (IsEmpty())
        return;
    // The extra columns can lie outside the graph, so drawing is limited to its rectangle.
    const YDrawerClip clip(drawer_, rect_);
    if (look.fillTop.alpha)
        Fill(look);
    if (!look.line.alpha)
        return;
    DrawLine(look.line, {0, 0});
    if (look.isThick)
        DrawLine(look.line, {0, 1});
}

void YCurvePainter::Fill(const Look& look) const
{
    const int base = ToInteger<int>(RoundHalfUp(look.base));
    for (int i = 0; i < GetColumnCount(); ++i) {
        const double row = rows[static_cast<size_t>(i)];
        if (std::isnan(row))
            continue;
        // The curve may lie on either side of the base: base 100 with row 60.4 fills 60 to 100,
        // with row 130 it fills 100 to 130. The braces make minmax return values; without them it
        // would return a reference to the temporary.
        const auto [top, bottom] = std::minmax({base, ToInteger<int>(RoundHalfUp(row))});
        const YRect column = {first_ + i, top, first_ + i, bottom};
        if (look.fillTop == look.fillBottom)
            drawer_.FillRectangle(column, look.fillTop, YColorOp::Alphablend);
        else
            drawer_.FillRectangleGradient(column, look.fillTop, look.fillBottom, YDrawer::Vertical,
                                          YColorOp::Alphablend);
    }
}

void YCurvePainter::DrawLine(YColor color, YPointF offset) const
{
    bool isDown = false;
    const auto go = [&](YPointF point) {
        point = {point.x + offset.x, point.y + offset.y};
        if (isDown)
            drawer_.LineToF(point, color, YColorOp::Alphablend);
        else
            drawer_.MoveToF(point);
        isDown = true;
    };
    // Skips the corners left of the first column by binary search, which relies on their ascending
    // order.
    auto corner = std::lower_bound(corners.begin(), corners.end(), double(first_),
                                   [](const YPointF& point, double x) { return point.x < x; });
    for (int i = 0; i < GetColumnCount(); ++i) {
        const double row = rows[static_cast<size_t>(i)];
        // Corners come before the column they precede: one at 97.5 is passed between columns 97
        // and 98.
        for (; corner != corners.end() && corner->x <= first_ + i; ++corner)
            go(*corner);
        // Lifts the pen, so the next point starts a new piece instead of bridging the gap.
        if (std::isnan(row))
            isDown = false;
        else
            go({double(first_ + i), row});
    }
}
