#pragma once

#include "core/rect.h"

// Which of several things the pointer means: the nearest, and of those in one place the first that was offered.
class YGraphHit {
public:
    YGraphHit(YPoint pointer, int reachX, int reachY) : pointer_(pointer), reachX_(reachX), reachY_(reachY) {}

    void Offer(int index, YPointF place) { Offer(index, place, reachX_, reachY_); }
    void Offer(int index, YPointF place, int reachX, int reachY)
    {
        const double x = place.x - pointer_.x;
        const double y = place.y - pointer_.y;
        if (x < -reachX - 0.5 || x > reachX + 0.5 || y < -reachY - 0.5 || y > reachY + 0.5)
            return;
        const double distance = x * x + y * y;
        if (index_ >= 0 && distance >= distance_)
            return;
        index_ = index;
        distance_ = distance;
    }
    int GetIndex() const { return index_; } // -1: nothing is near

private:
    YPoint pointer_;
    int reachX_;
    int reachY_;
    int index_ = -1;
    double distance_ = 0;
};
