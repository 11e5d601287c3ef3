#pragma once

#include "gui/system_event.h"

#include <algorithm>
#include <cstdlib>

// The second of two quick drags from one place comes as a double click. This tells them apart.
class YPressReader {
public:
    YSystemEvent Read(YSystemEvent event)
    {
        constexpr int Trembling = 2; // of a hand that clicks, all its moves together
        if (event.IsDoubleClick() && way_ > Trembling)
            event.kind = static_cast<YSystemEvent::Kind>(event.kind - YSystemEvent::LeftDoubleClick);
        if (event.IsPress() || event.IsDoubleClick()) {
            isHeld_ = true;
            way_ = 0;
            start_ = event.point;
        } else if (event.IsRelease()) {
            isHeld_ = false;
        } else if (isHeld_ && event.kind == YSystemEvent::MouseMove) {
            way_ += std::max(std::abs(event.point.x - start_.x), std::abs(event.point.y - start_.y));
        }
        return event;
    }

private:
    YPoint start_;
    int way_ = 0; // a drag that puts the pointer back each time goes far, too
    bool isHeld_ = false;
};
