#pragma once

#include "core/rect.h"
#include "graphics/color.h"

#include <vector>

class YDrawer;

// Paints a curve with one value for each column of pixels. What is painted in parts looks as if painted at once: the
// columns reach beyond the part, and each has the value of its own place.
class YCurvePainter {
public:
    struct Look {
        YColor line;
        YColor fillTop; // transparent: not filled
        YColor fillBottom;
        double base = 0; // the row from which it is filled
        bool isThick = false;
    };

    // The rectangle is the graph's; only what the drawer repaints of it counts. The drawer stays the caller's.
    YCurvePainter(YDrawer& drawer, const YRect& rect);

    bool IsEmpty() const { return clip_.IsEmpty(); }
    int GetFirstColumn() const { return first_; }
    int GetColumnCount() const { return static_cast<int>(rows.size()); }

    // Where the curve stands in each column; no number where there is none.
    std::vector<double> rows;
    // Places between the columns that the line goes through, in ascending order.
    std::vector<YPointF> corners;

    void Paint(const Look& look) const;

private:
    void Fill(const Look& look) const;
    void DrawLine(YColor color, YPointF offset) const;

    YDrawer& drawer_;
    YRect rect_;
    YRect clip_;
    int first_;
};
