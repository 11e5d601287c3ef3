#pragma once

#include <algorithm>
#include <cstdint>

struct YPoint {
    int x = 0;
    int y = 0;

    friend constexpr bool operator==(const YPoint&, const YPoint&) = default;
};

struct YPointF {
    double x = 0;
    double y = 0;

    friend constexpr bool operator==(const YPointF&, const YPointF&) = default;
};

struct YSize {
    int width = 0;
    int height = 0;

    // Large enough for both.
    static constexpr YSize Max(YSize a, YSize b) { return {std::max(a.width, b.width), std::max(a.height, b.height)}; }

    friend constexpr bool operator==(const YSize&, const YSize&) = default;
};

// All four edges are inclusive: (2, 3, 2, 3) is one pixel. With right < left or bottom < top it is empty.
struct YRect {
    int left = 0;
    int top = 0;
    int right = -1;
    int bottom = -1;

    constexpr bool IsEmpty() const { return right < left || bottom < top; }
    constexpr int Width() const { return right - left + 1; }
    constexpr int Height() const { return bottom - top + 1; }
    constexpr YSize GetSize() const { return {Width(), Height()}; }
    constexpr bool Contains(int x, int y) const { return x >= left && x <= right && y >= top && y <= bottom; }
    constexpr bool Contains(const YRect& other) const
    {
        return other.left >= left && other.top >= top && other.right <= right && other.bottom <= bottom;
    }
    // What both cover; empty when they don't meet.
    static constexpr YRect Intersect(const YRect& a, const YRect& b)
    {
        return {std::max(a.left, b.left), std::max(a.top, b.top), std::min(a.right, b.right),
                std::min(a.bottom, b.bottom)};
    }
    // The smallest rectangle around both.
    static constexpr YRect Unite(const YRect& a, const YRect& b)
    {
        return {std::min(a.left, b.left), std::min(a.top, b.top), std::max(a.right, b.right),
                std::max(a.bottom, b.bottom)};
    }
    // Far coordinates stop at the ends of their range instead of wrapping.
    constexpr YRect Moved(int64_t dx, int64_t dy) const
    {
        return {MoveCoordinate(left, dx), MoveCoordinate(top, dy), MoveCoordinate(right, dx),
                MoveCoordinate(bottom, dy)};
    }
    static constexpr int MoveCoordinate(int value, int64_t distance)
    {
        return static_cast<int>(std::clamp<int64_t>(value + distance, INT32_MIN, INT32_MAX));
    }

    friend constexpr bool operator==(const YRect&, const YRect&) = default;
};
