#pragma once

#include "graphs/graph_mapping.h"

#include <cmath>

// Moves a thing with the pointer. It keeps the way between them, so that a thing grabbed at its edge doesn't jump, and
// a touch moves nothing.
class YGraphDrag {
public:
    // The thing's place is given in values.
    void Begin(const YGraphMapping& mapping, YPoint pointer, YPointF thing, bool isFine)
    {
        pointer_ = pointer;
        hasSide_ = false;
        isFine_ = isFine;
        Take(mapping, thing);
    }

    // Where the thing belongs now; `thing` is where it stands. In fine movement each pixel is worth `fineStep` of what
    // is in view.
    YPointF Move(const YGraphMapping& mapping, YPoint pointer, YPointF thing, bool isFine, YPointF fineStep)
    {
        if (isFine != isFine_) {
            isFine_ = isFine;
            Take(mapping, thing);
        }
        if (pointer == pointer_)
            return target_;
        hasSide_ |= pointer.x != pointer_.x;
        if (isFine) {
            target_ = {thing.x + (pointer.x - pointer_.x) * fineStep.x * mapping.GetView().Width(),
                       thing.y + (pointer_.y - pointer.y) * fineStep.y * mapping.GetView().Height()};
        } else {
            target_ = mapping.GetValue({pointer.x + way_.x, pointer.y + way_.y});
        }
        pointer_ = pointer;
        return target_;
    }

    // Things on top of each other come apart: the hand's first way to a side decides which of them it takes. They are
    // ordered from left to right. To be asked before each move; `isStacked` tells what lies on the held one.
    template<class IsStackedAt>
    int ChooseFromStack(YPoint pointer, int held, int count, const IsStackedAt& isStacked) const
    {
        if (hasSide_ || pointer.x == pointer_.x)
            return held;
        const int step = pointer.x < pointer_.x ? -1 : 1;
        int chosen = held;
        for (int i = held + step; i >= 0 && i < count; i += step) {
            if (isStacked(i))
                chosen = i;
        }
        return chosen;
    }
    // Nobody can aim between them.
    static bool IsStacked(YPointF pixel, YPointF other)
    {
        return std::abs(pixel.x - other.x) < 2 && std::abs(pixel.y - other.y) < 2;
    }

private:
    void Take(const YGraphMapping& mapping, YPointF thing)
    {
        const YPointF pixel = mapping.GetPixel(thing);
        way_ = {pixel.x - pointer_.x, pixel.y - pointer_.y};
        target_ = thing;
    }

    YPoint pointer_;
    YPointF way_;
    YPointF target_;
    bool isFine_ = false;
    bool hasSide_ = false; // it went to the left or to the right
};
