/*
 * Draws circles and rounded rectangles, as outlines or filled, with smooth edges. Both outlines
 * put straight parts or single points where the curve is outermost and leave the rest to DrawArcs,
 * which mirrors one eighth around the centres in YCorners. Filled shapes go row by row:
 * GetHalfWidth gives the reach, GetDiscCoverage the strength of the edge pixels, and a solid run
 * lies between them. The parts are laid out so as not to overlap, since many operations would show
 * a pixel drawn twice.
 */
#pragma once

#include "graphics/kernels/rectangles.h"

#include <cmath>

// The square of a larger one doesn't fit 32 bits, and no window shows its curve.
inline constexpr int MaximumRadius = 46340;

// The centres of the four quarters of a circle; for a rounded rectangle they lie apart.
struct YCorners {
    // In 64 bits, because a circle's centre plus its radius may lie outside the range of int.
    int64_t left;
    int64_t top;
    int64_t right;
    int64_t bottom;

    static YCorners Of(const YRect& rect, int radius)
    {
        return {int64_t{rect.left} + radius, int64_t{rect.top} + radius, int64_t{rect.right} - radius,
                int64_t{rect.bottom} - radius};
    }
};

inline int LimitRadius(const YRect& rect, int radius)
{
    // The distance between the edge pixels, one less than the width. Halved and rounded down it
    // keeps the centres from crossing: edges 0 and 9 allow a radius of 4, with centres at 4 and 5.
    // Callers rule out empty rectangles, which would give negative distances.
    const int64_t width = int64_t{rect.right} - rect.left;
    const int64_t height = int64_t{rect.bottom} - rect.top;
    return static_cast<int>(std::min({int64_t{std::max(radius, 0)}, int64_t{MaximumRadius}, width / 2, height / 2}));
}

inline bool Meets(const YRect& clip, int64_t left, int64_t top, int64_t right, int64_t bottom)
{
    // All edges belong to their areas, so touching in one pixel is enough.
    return left <= clip.right && right >= clip.left && top <= clip.bottom && bottom >= clip.top;
}

// The curve between the four outermost points, which the caller draws. Each step along an eighth of it shares the
// coverage between two pixels, one on either side of the curve. No pixel is drawn twice.
template<class Op>
void DrawArcs(const YPen<Op>& pen, const YCorners& corners, int radius)
{
    // Called with x and y swapped as well, this covers all eight parts of the circle.
    const auto plotSides = [&](int x, int y, int coverage) {
        pen.Plot(corners.right + x, corners.bottom + y, coverage);
        pen.Plot(corners.right + x, corners.top - y, coverage);
        pen.Plot(corners.left - x, corners.bottom + y, coverage);
        pen.Plot(corners.left - x, corners.top - y, coverage);
    };
    for (int i = 1;; ++i) {
        // The exact height of the curve at column i. The product fits an int only up to
        // MaximumRadius.
        const auto edge = static_cast<float>(std::sqrt(static_cast<double>(radius * radius - i * i)));
        // The pixel just beyond the curve. For radius 5 and i = 1 the edge is 4.899, so pixel 5
        // gets a coverage of 229 and pixel 4 the remaining 26.
        const int outer = static_cast<int>(edge + 1.0);
        const float beyond = std::abs(static_cast<float>(outer) - edge);
        const int coverage = static_cast<int>(255 - 255.0 * beyond);
        const bool isLast = outer <= i + 1;
        plotSides(i, outer, coverage);
        // On the diagonal the swapped point is the same one and mustn't be drawn again.
        if (outer == i)
            return;
        plotSides(outer, i, coverage);
        if (coverage < 255) {
            plotSides(i, outer - 1, 255 - coverage);
            // In the last step outer - 1 may equal i, and the swapped pixel would be the one just
            // drawn.
            if (!isLast)
                plotSides(outer - 1, i, 255 - coverage);
        }
        if (isLast)
            return;
    }
}

template<class Op>
void DrawCircle(YBitmap& bitmap, YPoint center, int radius, YColor color)
{
    const YPen<Op> pen(bitmap, color);
    const int64_t x = center.x;
    const int64_t y = center.y;
    // A radius that is too large draws nothing; it isn't reduced as it is for rectangles.
    if (radius < 0 || radius > MaximumRadius || !Meets(pen.GetClip(), x - radius, y - radius, x + radius, y + radius))
        return;
    pen.Plot(x, y + radius, 255);
    // The four outermost points would all be this one pixel.
    if (radius == 0)
        return;
    pen.Plot(x, y - radius, 255);
    pen.Plot(x + radius, y, 255);
    pen.Plot(x - radius, y, 255);
    DrawArcs(pen, {x, y, x, y}, radius);
}

// Each pixel once.
template<class Op>
void DrawPlainOutline(const YPen<Op>& pen, const YRect& rect)
{
    pen.Row(rect.left, rect.right, rect.top);
    // A rectangle one pixel high has a single row, one that is a pixel wide a single column. The
    // columns leave out both ends, which the rows have drawn.
    if (rect.bottom > rect.top)
        pen.Row(rect.left, rect.right, rect.bottom);
    pen.Column(rect.left, int64_t{rect.top} + 1, int64_t{rect.bottom} - 1);
    if (rect.right > rect.left)
        pen.Column(rect.right, int64_t{rect.top} + 1, int64_t{rect.bottom} - 1);
}

template<class Op>
void RoundRectangle(YBitmap& bitmap, const YRect& rect, int radius, YColor color)
{
    const YPen<Op> pen(bitmap, color);
    if (radius < 0 || rect.IsEmpty() || !Meets(pen.GetClip(), rect.left, rect.top, rect.right, rect.bottom))
        return;
    radius = LimitRadius(rect, radius);
    // Small rectangles end here too: with only two pixels across, the limit is 0.
    if (radius == 0)
        return DrawPlainOutline(pen, rect);
    const YCorners corners = YCorners::Of(rect, radius);
    // The straight parts include the outermost points of the curves, which DrawArcs leaves out.
    pen.Row(corners.left, corners.right, rect.top);
    pen.Row(corners.left, corners.right, rect.bottom);
    pen.Column(rect.left, corners.top, corners.bottom);
    pen.Column(rect.right, corners.top, corners.bottom);
    DrawArcs(pen, corners, radius);
}

// Falls from full coverage to none over the pixel beyond the radius.
inline int GetDiscCoverage(int radius, int x, int y)
{
    // For radius 5 the pixel at (4, 4) is 5.657 away, which leaves 0.343 of the full coverage, or
    // 87.
    const auto distance = static_cast<float>(std::sqrt(static_cast<double>(x) * x + static_cast<double>(y) * y));
    const float inside = static_cast<float>(radius) - distance;
    return static_cast<int>(255 * std::clamp(inside + 1.0, 0.0, 1.0));
}

// Half the width of a disc's row. Discs round it to the nearest pixel, corners of rectangles nearly always up.
inline int GetHalfWidth(int radius, int row, float rounding)
{
    // Measured at the side of the row nearest the centre, where the disc is widest. For radius 5
    // and row 3 the root of 25 - 6.25 is 4.33: rounding by 0.5 gives 4, by 0.99 gives 5. The row
    // mustn't lie beyond the radius, or the root would be of a negative number.
    const float near = static_cast<float>(std::abs(row)) - 0.5f;
    const auto square = static_cast<float>(static_cast<double>(radius) * radius - static_cast<double>(near * near));
    return static_cast<int>(std::sqrt(square) + double{rounding});
}

template<class Op>
void FillCircle(YBitmap& bitmap, YPoint center, int radius, YColor color)
{
    const YPen<Op> pen(bitmap, color);
    const YRect& clip = pen.GetClip();
    const int64_t x = center.x;
    const int64_t y = center.y;
    if (radius <= 0 || radius > MaximumRadius || !Meets(clip, x - radius, y - radius, x + radius, y + radius))
        return;
    // Rows outside the clip are never visited, so a large circle costs no more than its visible
    // height.
    const auto first = static_cast<int>(std::max<int64_t>(-radius, clip.top - y));
    const auto last = static_cast<int>(std::min<int64_t>(radius, clip.bottom - y));
    for (int row = first; row <= last; ++row) {
        const int half = GetHalfWidth(radius, row, 0.5f);
        // The top and bottom rows are nearly flat, so each pixel gets its own coverage. In other
        // rows only the two ends do.
        if (std::abs(row) == radius) {
            for (int i = -half; i <= half; ++i)
                pen.Plot(x + i, y + row, GetDiscCoverage(radius, i, row));
            continue;
        }
        const int edge = GetDiscCoverage(radius, half, row);
        pen.Plot(x - half, y + row, edge);
        pen.Row(x - half + 1, x + half - 1, y + row);
        pen.Plot(x + half, y + row, edge);
    }
}

template<class Op>
void FillRoundRectangle(YBitmap& bitmap, const YRect& rect, int radius, YColor color)
{
    const YPen<Op> pen(bitmap, color);
    const YRect& clip = pen.GetClip();
    if (radius < 0 || rect.IsEmpty() || !Meets(clip, rect.left, rect.top, rect.right, rect.bottom))
        return;
    radius = LimitRadius(rect, radius);
    if (radius == 0)
        return FillRectangle<Op>(bitmap, rect, color);

    // The rows of the corners and this middle part meet without overlap. With rows 0 to 19 and
    // radius 5 the upper corners take 0 to 4, the middle 5 to 13 and the lower corners 14 to 19.
    const YCorners corners = YCorners::Of(rect, radius);
    FillRectangle<Op>(
        bitmap, {rect.left, static_cast<int>(corners.top), rect.right, static_cast<int>(corners.bottom - 1)}, color);
    for (int row = -radius; row <= radius; ++row) {
        const int64_t y = (row < 0 ? corners.top : corners.bottom) + row;
        if (y < clip.top || y > clip.bottom)
            continue;
        const int half = GetHalfWidth(radius, row, 0.99f);
        const bool isOuter = std::abs(row) == radius;
        // In the outermost rows every pixel of the corners has a coverage of its own.
        const int own = isOuter ? 1 : half;
        for (int i = half; i >= own; --i) {
            const int coverage = GetDiscCoverage(radius, i, row);
            pen.Plot(corners.left - i, y, coverage);
            pen.Plot(corners.right + i, y, coverage);
        }
        // Starts just inside the last pixels plotted above. In the outermost rows that is the
        // straight part from one centre to the other.
        pen.Row(corners.left - own + 1, corners.right + own - 1, y);
    }
}
