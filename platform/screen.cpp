#include "platform/screen.h"

#include "platform/window_record.h"

namespace platform {

YRect GetWorkArea(const YPoint*)
{
    return {0, 0, 1919, 1079};
}

YPoint GetPointer()
{
    return InputState::Get().pointer;
}

uint8_t GetModifiers()
{
    return InputState::Get().modifiers;
}

bool MovePointer(Window& window, YPoint point)
{
    const YRect place = window.GetScreenRect();
    InputState::Get().pointer = {place.left + point.x, place.top + point.y};
    return true;
}

} // namespace platform
