#pragma once

#include "core/rect.h"
#include "platform/input.h"

#include <cstdint>

class YControl;
class YWindowDescriptor;

// What happened to a window or a control. Controls get it with the position in their own coordinates.
struct YSystemEvent {
    enum Kind {
        LeftDown,
        RightDown,
        MiddleDown,
        LeftUp,
        RightUp,
        MiddleUp,
        LeftDoubleClick,
        RightDoubleClick,
        MiddleDoubleClick,
        MouseMove,
        MouseWheel,
        MouseEnter,
        MouseLeave,
        KeyDown,
        KeyUp,
        Character,
        FocusGained, // of one control
        FocusLost,
        WindowFocus, // of the whole window
        CollapseChanged,
        Hiding,
        SubmenuResult,
    };

    Kind kind = MouseMove;
    YPoint point = {};
    uint8_t modifiers = 0;              // platform::Modifier
    int key = 0;                        // KeyDown, KeyUp: platform::Key
    char16_t character = 0;             // Character
    int wheel = 0;                      // MouseWheel: 120 a notch
    bool gained = false;                // WindowFocus
    YWindowDescriptor* other = nullptr; // WindowFocus: the window of ours that has the focus now
    YControl* submenu = nullptr;        // SubmenuResult
    int value = 0;                      // SubmenuResult

    // Down to MouseLeave: these have a position.
    constexpr bool IsPointer() const { return kind <= MouseLeave; }
    constexpr bool IsPress() const { return kind <= MiddleDown; }
    constexpr bool IsRelease() const { return kind >= LeftUp && kind <= MiddleUp; }
    constexpr bool IsDoubleClick() const { return kind >= LeftDoubleClick && kind <= MiddleDoubleClick; }
    // Which button a press, a double click or a release belongs to; 0 for other events.
    constexpr int GetButton() const
    {
        constexpr int buttons[] = {platform::LeftButton, platform::RightButton, platform::MiddleButton};
        return kind <= MiddleDoubleClick ? buttons[kind % 3] : 0;
    }
    constexpr bool IsKey() const { return kind >= KeyDown && kind <= Character; }
    // Fine wheels send less than a notch at a time.
    constexpr int GetWheelSteps() const
    {
        return wheel >= 120 || wheel <= -120 ? wheel / 120 : (wheel > 0) - (wheel < 0);
    }
    constexpr bool Has(uint8_t modifier) const { return (modifiers & modifier) != 0; }
    YSystemEvent Moved(int dx, int dy) const
    {
        YSystemEvent event = *this;
        event.point = {YRect::MoveCoordinate(point.x, dx), YRect::MoveCoordinate(point.y, dy)};
        return event;
    }
};
