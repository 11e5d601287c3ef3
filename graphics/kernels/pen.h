#pragma once

#include "graphics/bitmap.h"
#include "graphics/kernels/rows.h"

// Where in the bitmap may be drawn. Images with a palette are never drawn on.
inline YRect GetDrawableRect(const YBitmap& bitmap)
{
    return bitmap.HasPalette() ? YRect() : bitmap.GetClipRect();
}

// Draws in one colour, and only inside the clip rectangle: shapes may give it any coordinates.
template<class Op>
class YPen {
public:
    using Ink = YColor;

    YPen(YBitmap& bitmap, YColor color) : bitmap_(bitmap), clip_(GetDrawableRect(bitmap)), color_(color) {}

    const YRect& GetClip() const { return clip_; }

    void Plot(int64_t x, int64_t y, int coverage) const
    {
        if (x < clip_.left || x > clip_.right || y < clip_.top || y > clip_.bottom)
            return;
        YColor& pixel = bitmap_.GetRow(static_cast<int>(y))[x];
        pixel = CombinePixel<Op>(pixel, color_, (coverage * (color_.alpha + 1)) >> 8);
    }
    // From x1 to x2, both included; nothing when x2 lies before x1.
    void Row(int64_t x1, int64_t x2, int64_t y) const
    {
        if (y < clip_.top || y > clip_.bottom)
            return;
        const auto first = static_cast<int>(std::max<int64_t>(x1, clip_.left));
        const auto last = static_cast<int>(std::min<int64_t>(x2, clip_.right));
        if (first <= last)
            FillRow<Op>(bitmap_.GetRow(static_cast<int>(y)) + first, last - first + 1, color_, color_.alpha);
    }
    void Column(int64_t x, int64_t y1, int64_t y2) const
    {
        const int64_t last = std::min<int64_t>(y2, clip_.bottom);
        for (int64_t y = std::max<int64_t>(y1, clip_.top); y <= last; ++y)
            Plot(x, y, 255);
    }

private:
    YBitmap& bitmap_;
    YRect clip_;
    YColor color_;
};

template<>
class YPen<ColorOps::DotPair> {
public:
    using Ink = ColorOps::DotPair;

    YPen(YBitmap& bitmap, const Ink& ink) : bitmap_(bitmap), clip_(GetDrawableRect(bitmap)), ink_(ink) {}

    const YRect& GetClip() const { return clip_; }

    void Plot(int64_t x, int64_t y, int) const
    {
        if (x < clip_.left || x > clip_.right || y < clip_.top || y > clip_.bottom)
            return;
        const YColor color = (x + y) % 2 == 0 ? ink_.even : ink_.odd;
        YColor& pixel = bitmap_.GetRow(static_cast<int>(y))[x];
        pixel = CombinePixel<ColorOps::Alphablend>(pixel, color, color.alpha);
    }

private:
    YBitmap& bitmap_;
    YRect clip_;
    Ink ink_;
};
