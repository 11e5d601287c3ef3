#pragma once

#include "core/rect.h"

#include <cstdint>

namespace platform {

// Digits and letters stand for themselves: '0' to '9' and 'A' to 'Z'. All other keys only bring their character.
enum Key {
    KeyBackspace = 8,
    KeyTab,
    KeyReturn = 13,
    KeyEscape = 27,
    KeySpace = 32,
    KeyPageUp,
    KeyPageDown,
    KeyEnd,
    KeyHome,
    KeyLeft,
    KeyUp,
    KeyRight,
    KeyDown,
    KeyInsert = 45,
    KeyDelete,
    KeyF1 = 112,
};

enum Modifier : uint8_t {
    LeftButton = 0x01,
    MiddleButton = 0x02,
    RightButton = 0x04,
    AnyButton = LeftButton | MiddleButton | RightButton,
    ControlKey = 0x10,
    AltKey = 0x20,
    ShiftKey = 0x40,
};

// What a person did. The numbers are those of YSystemEvent, which has some more kinds in between.
struct InputEvent {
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
        KeyDown = 13,
        KeyUp,
        Character,
    };

    Kind kind = MouseMove;
    YPoint point = {}; // in the window
    uint8_t modifiers = 0;
    int key = 0;            // KeyDown, KeyUp
    char16_t character = 0; // Character: one UTF-16 unit
    int wheel = 0;          // MouseWheel: 120 a notch, positive away from the person
};

} // namespace platform
