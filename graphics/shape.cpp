#include "graphics/shape.h"

#include <algorithm>
#include <cmath>

namespace {

double GetDistance(YPointF from, YPointF to, double x, double y)
{
    const double dx = to.x - from.x;
    const double dy = to.y - from.y;
    const double length = dx * dx + dy * dy;
    const double along = length > 0 ? std::clamp(((x - from.x) * dx + (y - from.y) * dy) / length, 0.0, 1.0) : 0;
    return std::hypot(x - from.x - along * dx, y - from.y - along * dy);
}

double GetCoverage(const YShape& shape, int x, int y)
{
    constexpr int Steps = 8;
    int hits = 0;
    for (int i = 0; i < Steps * Steps; ++i)
        hits += shape(x + (i % Steps + 0.5) / Steps, y + (i / Steps + 0.5) / Steps);
    return static_cast<double>(hits) / (Steps * Steps);
}

YColor PutOver(YColor below, YColor above, double coverage)
{
    const double upper = coverage * above.alpha / 255;
    const double lower = below.alpha / 255.0 * (1 - upper);
    const double alpha = upper + lower;
    if (alpha <= 0)
        return {};
    const auto mix = [&](uint8_t a, uint8_t b) {
        return static_cast<uint8_t>(std::lround((a * upper + b * lower) / alpha));
    };
    return {mix(above.red, below.red), mix(above.green, below.green), mix(above.blue, below.blue),
            static_cast<uint8_t>(std::lround(255 * alpha))};
}

} // namespace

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

YShape MakeRoundedBox(double left, double top, double right, double bottom, double radius)
{
    return [=](double x, double y) {
        const double dx = x - std::clamp(x, left + radius, right - radius);
        const double dy = y - std::clamp(y, top + radius, bottom - radius);
        return std::hypot(dx, dy) <= radius;
    };
}

void Paint(YBitmap& picture, const YShape& shape, YColor color)
{
    for (int y = 0; y < picture.GetHeight(); ++y) {
        for (int x = 0; x < picture.GetWidth(); ++x) {
            YColor& pixel = picture.GetRow(y)[x];
            pixel = PutOver(pixel, color, GetCoverage(shape, x, y));
        }
    }
}
