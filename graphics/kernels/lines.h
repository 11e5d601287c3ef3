#pragma once

#include "core/containers.h"
#include "graphics/kernels/pen.h"

#include <cmath>
#include <cstdlib>

// Far enough for every screen, and near enough for products of two distances.
inline YPoint LimitPoint(YPoint point)
{
    constexpr int Far = 1 << 29;
    return {std::clamp(point.x, -Far, Far), std::clamp(point.y, -Far, Far)};
}

// A line between two points goes one pixel at a time along its longer side. Where on the other side it is follows from
// the whole line, so that a part drawn alone looks the same.
class YLineWalk {
public:
    YLineWalk(YPoint from, YPoint to) : from_(LimitPoint(from)), to_(LimitPoint(to))
    {
        if (to_.x < from_.x)
            std::swap(from_, to_);
        const int dx = to_.x - from_.x;
        const int dy = to_.y - from_.y;
        isSteep_ = dx <= std::abs(dy);
        downwards_ = dy < 0 ? -1 : 1;
        length_ = isSteep_ ? std::abs(dy) : dx;
        across_ = isSteep_ ? dx : std::abs(dy);
    }

    // Of the steps before the end point, those whose column or row the clip rectangle has.
    void GetVisibleSteps(const YRect& clip, int64_t& first, int64_t& end) const
    {
        int64_t nearest = int64_t{clip.left} - from_.x;
        int64_t farthest = int64_t{clip.right} - from_.x;
        if (isSteep_) {
            nearest = downwards_ > 0 ? int64_t{clip.top} - from_.y : int64_t{from_.y} - clip.bottom;
            farthest = downwards_ > 0 ? int64_t{clip.bottom} - from_.y : int64_t{from_.y} - clip.top;
        }
        first = std::max<int64_t>(nearest, 0);
        end = std::min<int64_t>(farthest + 1, length_);
    }
    int64_t GetLength() const { return length_; }
    int64_t GetAcross() const { return across_; }
    YPoint GetEnd() const { return to_; }
    // The pixel so many steps along the line and so many to its side.
    template<class Pen>
    void Plot(const Pen& pen, int64_t step, int64_t side, int64_t coverage) const
    {
        const int64_t along = isSteep_ ? side : step;
        const int64_t down = (isSteep_ ? step : side) * downwards_;
        pen.Plot(from_.x + along, from_.y + down, static_cast<int>(coverage));
    }

private:
    YPoint from_;
    YPoint to_;
    bool isSteep_;
    int downwards_;
    int64_t length_;
    int64_t across_;
};

// Both ends included; each step shares its coverage between the two pixels next to the line.
template<class Op>
void Line(YBitmap& bitmap, YPoint from, YPoint to, const typename YPen<Op>::Ink& ink)
{
    const YPen<Op> pen(bitmap, ink);
    const YLineWalk walk(from, to);
    const int64_t length = walk.GetLength();
    int64_t step, end;
    walk.GetVisibleSteps(pen.GetClip(), step, end);
    for (; step < end; ++step) {
        const int64_t distance = 2 * walk.GetAcross() * step;
        const int64_t side = (distance + length) / (2 * length);
        const int64_t beside = (distance - 2 * length * side) * 256 / (2 * length);
        walk.Plot(pen, step, side, 255 - std::abs(beside));
        if (beside != 0)
            walk.Plot(pen, step, side + (beside > 0 ? 1 : -1), std::abs(beside));
    }
    pen.Plot(walk.GetEnd().x, walk.GetEnd().y, 255);
}

// From the bitmap's pen.
template<class Op>
void LineTo(YBitmap& bitmap, YPoint point, YColor color)
{
    if (point == bitmap.pen)
        return;
    Line<Op>(bitmap, bitmap.pen, point, color);
    bitmap.pen = point;
}

template<class Op>
void PolyLine(YBitmap& bitmap, const YArray<YPoint>& points, YColor color)
{
    if (points.IsEmpty())
        return;
    bitmap.pen = points[0];
    for (const YPoint point : points)
        LineTo<Op>(bitmap, point, color);
}

// Writes the colour itself, with an alpha from the coverage: for pictures that are drawn on clear ground.
inline void LineCopyAA(YBitmap& bitmap, YPoint from, YPoint to, YColor color, uint8_t alpha)
{
    const YPen<ColorOps::Copy> pen(bitmap, color.WithAlpha(alpha));
    const YLineWalk walk(from, to);
    int64_t step, end;
    walk.GetVisibleSteps(pen.GetClip(), step, end);
    for (; step < end; ++step) {
        const int64_t distance = walk.GetAcross() * step;
        const int64_t side = distance / walk.GetLength();
        const int64_t beside = (distance - walk.GetLength() * side) * 256 / walk.GetLength();
        if (beside < 255)
            walk.Plot(pen, step, side, 255 - beside);
        if (beside > 0)
            walk.Plot(pen, step, side + 1, beside);
    }
    pen.Plot(walk.GetEnd().x, walk.GetEnd().y, 255);
}

inline void LineToCopy(YBitmap& bitmap, YPoint point, YColor color, uint8_t alpha)
{
    if (point == bitmap.pen)
        return;
    LineCopyAA(bitmap, bitmap.pen, point, color, alpha);
    bitmap.pen = point;
}

// Shares a point between the four pixels around it.
template<class Op>
void PlotF(const YPen<Op>& pen, double x, double y)
{
    const YRect& clip = pen.GetClip();
    const double left = std::floor(x);
    const double top = std::floor(y);
    if (left < clip.left - 1.0 || left > clip.right || top < clip.top - 1.0 || top > clip.bottom)
        return;
    const int fx = static_cast<int>((x - left) * 255);
    const int fy = static_cast<int>((y - top) * 255);
    const auto column = static_cast<int64_t>(left);
    const auto row = static_cast<int64_t>(top);
    const auto plot = [&](int64_t px, int64_t py, int weight) {
        if (weight >= 256)
            pen.Plot(px, py, weight >> 8);
    };
    plot(column + 1, row + 1, (fx + 1) * fy);
    plot(column + 1, row, (fx + 1) * (255 - fy));
    plot(column, row + 1, (256 - fx) * fy);
    plot(column, row, (256 - fx) * (255 - fy));
}

// Samples the line once per pixel of its length, from its left end on (a nearly vertical one from its top). The far end
// is reached only when the length is a whole number.
template<class Op>
void LineF(YBitmap& bitmap, YPointF from, YPointF to, YColor color)
{
    const YPen<Op> pen(bitmap, color);
    const YRect& clip = pen.GetClip();
    const double length = std::hypot(to.x - from.x, to.y - from.y);
    if (!std::isfinite(length) || clip.IsEmpty())
        return;
    if (to.x < from.x)
        std::swap(from, to);
    YPointF direction = length > 0 ? YPointF{(to.x - from.x) / length, (to.y - from.y) / length} : YPointF{1, 0};
    const bool isSteep = std::abs(direction.x) < 0.001;
    if (isSteep && to.y < from.y) {
        std::swap(from, to);
        direction = {-direction.x, -direction.y};
    }

    // Only samples that can touch the clip rectangle, with one to spare on either side for rounding.
    double first = 0;
    double last = length + 1;
    const auto narrow = [&](double start, double change, int low, int high) {
        if (change == 0) {
            if (start < low - 1.0 || start > high + 1.0)
                last = -1;
            return;
        }
        const double a = (low - 1.0 - start) / change;
        const double b = (high + 1.0 - start) / change;
        first = std::max(first, std::floor(std::min(a, b)) - 1);
        last = std::min(last, std::ceil(std::max(a, b)) + 1);
    };
    narrow(from.x, direction.x, clip.left, clip.right);
    narrow(from.y, direction.y, clip.top, clip.bottom);
    if (last < first)
        return;
    const auto count = static_cast<int64_t>(last - first) + 1;
    for (int64_t i = 0; i < count; ++i) {
        const double distance = first + static_cast<double>(i);
        const double x = from.x + distance * direction.x;
        const double y = from.y + distance * direction.y;
        if (isSteep ? y > to.y : x > to.x)
            return;
        PlotF(pen, x, y);
    }
}

// From the bitmap's precise pen.
template<class Op>
void LineToF(YBitmap& bitmap, YPointF point, YColor color)
{
    const YPointF start = bitmap.precisePen;
    if (std::abs(start.x - point.x) < 1e-50 && std::abs(start.y - point.y) < 1e-50)
        return;
    LineF<Op>(bitmap, start, point, color);
    bitmap.precisePen = point;
}
