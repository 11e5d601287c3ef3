#pragma once

#include "graphs/graph_mapping.h"

// Moves a thing with the pointer. It keeps the way between them, so that a thing grabbed at its edge doesn't jump, and
// a touch moves nothing.
class YGraphDrag {
public:
    // The thing's place is given in values.
    void Begin(const YGraphMapping& mapping, YPoint pointer, YPointF thing, bool isFine)
    {
        pointer_ = pointer;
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
        if (isFine) {
            target_ = {thing.x + (pointer.x - pointer_.x) * fineStep.x * mapping.GetView().Width(),
                       thing.y + (pointer_.y - pointer.y) * fineStep.y * mapping.GetView().Height()};
        } else {
            target_ = mapping.GetValue({pointer.x + way_.x, pointer.y + way_.y});
        }
        pointer_ = pointer;
        return target_;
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
};
