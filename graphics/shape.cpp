/*
 * Shapes are functions that tell whether a point lies inside, and painting turns these yes-or-no
 * answers into smooth edges. For each pixel the shape is asked at 64 places, and the share of hits
 * decides how strongly the colour covers what the picture shows there. Arcs and curves become
 * short straight pieces first, so the distance test of strokes serves them too. A shape holds
 * copies of what it was made from and may outlive its arguments.
 */
#include "graphics/shape.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace {

// Distance to the nearest point of the piece between both ends, not of the endless line. From (0,
// 0) to (10, 0), the place (13, 4) gives along = 1.3, clamped to 1, and so the distance 5 to the
// end point.
double GetDistance(YPointF from, YPointF to, double x, double y)
{
    const double dx = to.x - from.x;
    const double dy = to.y - from.y;
    // This is the square of the length. It is 0 when both ends coincide; along then stays 0 and
    // the distance to that one point is left.
    const double length = dx * dx + dy * dy;
    const double along = length > 0 ? std::clamp(((x - from.x) * dx + (y - from.y) * dy) / length, 0.0, 1.0) : 0;
    return std::hypot(x - from.x - along * dx, y - from.y - along * dy);
}

// Asks at the centres of 8 by 8 cells, from 0.0625 to 0.9375 within the pixel. 16 hits make a
// coverage of 0.25.
double GetCoverage(const YShape& shape, int x, int y)
{
    constexpr int Steps = 8;
    int hits = 0;
    for (int i = 0; i < Steps * Steps; ++i)
        hits += shape(x + (i % Steps + 0.5) / Steps, y + (i / Steps + 0.5) / Steps);
    return static_cast<double>(hits) / (Steps * Steps);
}

// Colours are not premultiplied, so the sum is divided by the resulting alpha. Opaque black at
// coverage 0.5 over opaque white: upper and lower are 0.5, each channel becomes 128 and alpha
// stays 255.
YColor PutOver(YColor below, YColor above, double coverage)
{
    const double upper = coverage * above.alpha / 255;
    const double lower = below.alpha / 255.0 * (1 - upper);
    const double alpha = upper + lower;
    // Nothing visible in either colour; the division in mix would be by zero.
    if (alpha <= 0)
        return {};
    const auto mix = [&](uint8_t a, uint8_t b) {
        return static_cast<uint8_t>(std::lround((a * upper + b * lower) / alpha));
    };
    return {mix(above.red, below.red), mix(above.green, below.green), mix(above.blue, below.blue),
            static_cast<uint8_t>(std::lround(255 * alpha))};
}

} // namespace

// Since distance is measured to the ends as well, ends and joints come out round. A path with
// fewer than two points draws nothing.
YShape MakeStroke(const YPath& path, double width)
{
    return [=](double x, double y) {
        for (size_t i = 1; i < path.size(); ++i) {
            if (GetDistance(path[i - 1], path[i], x, y) <= width / 2)
                return true;
        }
        return false;
    };
}

YShape MakeDisc(YPointF center, double radius)
{
    return [=](double x, double y) { return std::hypot(x - center.x, y - center.y) <= radius; };
}

// Measures how far the place is from the inner box that lies radius inside the edges. The radius
// must not exceed half the width or height, or the limits of std::clamp would cross.
YShape MakeRoundedBox(double left, double top, double right, double bottom, double radius)
{
    return [=](double x, double y) {
        const double dx = x - std::clamp(x, left + radius, right - radius);
        const double dy = y - std::clamp(y, top + radius, bottom - radius);
        return std::hypot(dx, dy) <= radius;
    };
}

YShape MakeRoundedFrame(double left, double top, double right, double bottom, double radius, double width)
{
    const double half = width / 2;
    const YShape outside = MakeRoundedBox(left - half, top - half, right + half, bottom + half, radius + half);
    // The inner edge is bent less than the outer one; where the line is wider than twice the
    // radius, its corners are sharp.
    const YShape inside =
        MakeRoundedBox(left + half, top + half, right - half, bottom - half, std::max(0.0, radius - half));
    return [=](double x, double y) { return outside(x, y) && !inside(x, y); };
}

// Counts the edges to the right of the place: an odd number means inside. Where a polygon overlaps
// itself twice, there is a hole.
YShape MakePolygon(const YPath& corners)
{
    return [=](double x, double y) {
        bool isInside = false;
        for (size_t i = 0, j = corners.size() - 1; i < corners.size(); j = i++) {
            const YPointF& a = corners[i];
            const YPointF& b = corners[j];
            // An edge counts only if its ends lie on different sides of y. That leaves out level
            // edges, which would divide by zero, and counts a corner shared by two passing edges
            // once.
            if ((a.y > y) != (b.y > y) && x < (b.x - a.x) * (y - a.y) / (b.y - a.y) + a.x)
                isInside = !isInside;
        }
        return isInside;
    };
}

YShape MakeArc(YPointF center, double radius, double from, double to, double width)
{
    YPath path;
    // About one piece for every 6 degrees: 0 to 90 gives 15 pieces and 16 points.
    const int steps = std::max(2, static_cast<int>((to - from) / 6));
    for (int i = 0; i <= steps; ++i) {
        const double angle = (from + (to - from) * i / steps) * std::numbers::pi / 180;
        path.push_back({center.x + radius * std::cos(angle), center.y + radius * std::sin(angle)});
    }
    return MakeStroke(path, width);
}

YPath MakeCubicCurve(YPointF start, YPointF control1, YPointF control2, YPointF end)
{
    constexpr int Steps = 16;
    YPath path;
    // Both ends are included, which makes 17 points; at t = 0 and t = 1 the weights leave exactly
    // start and end.
    for (int i = 0; i <= Steps; ++i) {
        const double t = double(i) / Steps;
        const double u = 1 - t;
        const double a = u * u * u;
        const double b = 3 * u * u * t;
        const double c = 3 * u * t * t;
        const double d = t * t * t;
        path.push_back({a * start.x + b * control1.x + c * control2.x + d * end.x,
                        a * start.y + b * control1.y + c * control2.y + d * end.y});
    }
    return path;
}

void Paint(YBitmap& picture, const YShape& shape, YColor color)
{
    PaintRows(picture, shape, [color](int) { return color; });
}

void PaintRows(YBitmap& picture, const YShape& shape, const std::function<YColor(int row)>& color)
{
    for (int y = 0; y < picture.GetHeight(); ++y) {
        // Asked once per row, from the top down, before the pixels of that row.
        const YColor rowColor = color(y);
        for (int x = 0; x < picture.GetWidth(); ++x) {
            YColor& pixel = picture.GetRow(y)[x];
            pixel = PutOver(pixel, rowColor, GetCoverage(shape, x, y));
        }
    }
}
