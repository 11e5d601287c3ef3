/*
 * Fills polygons whose sides may cross each other. The corners become edges that run downwards and
 * remember which way the outline went. For each row, the edges that touch it give crossings, the
 * crossings give spans, and the pen draws the spans. The set of active edges is carried from one
 * row to the next, so rows can be skipped but not revisited.
 */
#pragma once

#include "graphics/kernels/lines.h"

#include <vector>

// Cuts a polygon into rows. A row covers everything between its outermost edges, their own pixels included; where edges
// run both ways between two corners it is what lies inside just above the row and just below it.
class YPolygonRows {
public:
    struct Span {
        int left;
        int right;
    };

    explicit YPolygonRows(const YArray<YPoint>& points)
    {
        if (points.IsEmpty())
            return;
        YPoint from = LimitPoint(points[points.Count() - 1]);
        for (const YPoint point : points) {
            const YPoint to = LimitPoint(point);
            // A level edge is left out, so At never divides by a height of zero. Points that all
            // lie on one row therefore leave no edges at all.
            if (from.y < to.y)
                edges_.push_back({from, to, 1});
            else if (to.y < from.y)
                edges_.push_back({to, from, -1});
            from = to;
        }
        std::sort(edges_.begin(), edges_.end(), [](const Edge& a, const Edge& b) { return a.top.y < b.top.y; });
        for (const Edge& edge : edges_)
            bottom_ = std::max(bottom_, edge.bottom.y);
    }

    bool IsEmpty() const { return edges_.empty(); }
    // Needs at least one edge, so ask IsEmpty first.
    int GetTop() const { return edges_.front().top.y; }
    int GetBottom() const { return bottom_; }

    // Rows are asked for from the top down. The spans don't overlap.
    const std::vector<Span>& GetRow(int y)
    {
        while (next_ < edges_.size() && edges_[next_].top.y <= y)
            active_.push_back(edges_[next_++]);
        // An edge stays active on its bottom row, where it still counts as coming from above.
        std::erase_if(active_, [y](const Edge& edge) { return edge.bottom.y < y; });

        crossings_.clear();
        for (const Edge& edge : active_)
            crossings_.push_back({edge.At(y), edge.direction, edge.top.y<y, edge.bottom.y> y});
        std::sort(crossings_.begin(), crossings_.end(), [](const auto& a, const auto& b) { return a.x < b.x; });

        spans_.clear();
        // In a square from row 0 to row 4, row 0 gets its span only from the second pass and row 4
        // only from the first. Rows between get the same span twice, which Unite reduces to one.
        AddSpans(&Crossing::comesFromAbove);
        AddSpans(&Crossing::goesOnBelow);
        Unite();
        return spans_;
    }

private:
    struct Edge {
        YPoint top;
        YPoint bottom;
        // 1 where the outline goes down along the edge, -1 where it goes up.
        int direction;

        int At(int y) const
        {
            const int64_t width = int64_t{bottom.x} - top.x;
            // The product needs 64 bits, as both factors can reach 2^30. The division drops the
            // fraction towards the top corner's x: from (0, 0) to (3, 2), row 1 is at 3 * 1 / 2 =
            // 1.
            return top.x + static_cast<int>(width * (y - top.y) / (bottom.y - top.y));
        }
    };
    struct Crossing {
        int x;
        int direction;
        bool comesFromAbove;
        bool goesOnBelow;
    };

    void AddSpans(bool Crossing::*counts)
    {
        int winding = 0;
        int left = 0;
        for (const Crossing& crossing : crossings_) {
            if (!(crossing.*counts))
                continue;
            if (winding == 0)
                left = crossing.x;
            // The outline is closed, so the directions in one pass add up to zero and the last
            // span is closed too.
            winding += crossing.direction;
            if (winding == 0)
                spans_.push_back({left, crossing.x});
        }
    }
    void Unite()
    {
        std::sort(spans_.begin(), spans_.end(), [](const Span& a, const Span& b) { return a.left < b.left; });
        size_t count = 0;
        for (const Span& span : spans_) {
            // Spans that share a pixel are joined, or a translucent colour would be blended there
            // twice: 0-4 and 3-9 become 0-9, while 10-12 stays apart.
            if (count > 0 && span.left <= spans_[count - 1].right)
                spans_[count - 1].right = std::max(spans_[count - 1].right, span.right);
            else
                spans_[count++] = span;
        }
        spans_.resize(count);
    }

    std::vector<Edge> edges_; // by their top
    size_t next_ = 0;
    int bottom_ = 0;
    std::vector<Edge> active_;
    std::vector<Crossing> crossings_;
    std::vector<Span> spans_;
};

template<class Op>
void FillPolygon(YBitmap& bitmap, const YArray<YPoint>& points, YColor color)
{
    const YPen<Op> pen(bitmap, color);
    YPolygonRows rows(points);
    if (rows.IsEmpty())
        return;
    const int bottom = std::min(rows.GetBottom(), pen.GetClip().bottom);
    for (int y = std::max(rows.GetTop(), pen.GetClip().top); y <= bottom; ++y) {
        for (const auto& span : rows.GetRow(y))
            pen.Row(span.left, span.right, y);
    }
}
