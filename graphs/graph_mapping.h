#pragma once

#include "core/rect.h"

#include <algorithm>

// The values that a graph spans.
struct YGraphRange {
    double minX = 0;
    double maxX = 1;
    double minY = 0;
    double maxY = 1;

    double Width() const { return maxX - minX; }
    double Height() const { return maxY - minY; }
    // From fractions of this range, as views are kept, to its values.
    YGraphRange GetPart(const YGraphRange& fractions) const
    {
        return {minX + Width() * fractions.minX, minX + Width() * fractions.maxX, minY + Height() * fractions.minY,
                minY + Height() * fractions.maxY};
    }

    friend bool operator==(const YGraphRange&, const YGraphRange&) = default;
};

// Between the values of a graph and the pixels of its editor. Values grow upwards.
class YGraphMapping {
public:
    YGraphMapping() : YGraphMapping({0, 0, 1, 1}, {}) {}
    // The rectangle is at least two pixels wide and high; `view` is the part of the values that it shows.
    YGraphMapping(const YRect& rect, const YGraphRange& view)
        : view_(view), x_{view.minX, (rect.right - rect.left) / view.Width(), double(rect.left)},
          y_{view.minY, (rect.top - rect.bottom) / view.Height(), double(rect.bottom)}
    {
    }

    const YGraphRange& GetView() const { return view_; }

    double GetPixelX(double x) const { return x_.ToPixel(x); }
    double GetPixelY(double y) const { return y_.ToPixel(y); }
    YPointF GetPixel(YPointF value) const { return {GetPixelX(value.x), GetPixelY(value.y)}; }
    double GetX(double pixel) const { return x_.ToValue(pixel); }
    double GetY(double pixel) const { return y_.ToValue(pixel); }
    YPointF GetValue(YPointF pixel) const { return {GetX(pixel.x), GetY(pixel.y)}; }

private:
    struct Axis {
        double start;
        double scale;
        double origin;

        // Deep in a zoomed view, far positions would leave the range of whole numbers.
        double ToPixel(double value) const { return std::clamp((value - start) * scale + origin, -1e5, 1e5); }
        double ToValue(double pixel) const { return (pixel - origin) / scale + start; }
    };

    YGraphRange view_;
    Axis x_;
    Axis y_;
};
