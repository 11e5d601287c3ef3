#pragma once

#include "platform/keyboard_layout.h"
#include "platform/window_record.h"

#include <array>
#include <optional>
#include <vector>

namespace platform {

// Keys, told to the window that has the keyboard. What it doesn't use goes on to the host, so the space bar still
// starts it.
class Keyboard {
public:
    static Keyboard& Get();

    void OnConnected(Connection& desktop);
    void OnKey(const xcb_key_press_event_t& event, bool pressed);
    // The desktop has moved the keyboard.
    void OnFocus(const xcb_focus_in_event_t& event, bool gained);
    // Which keys are down, told whenever the keyboard or the pointer comes to a window: others were released elsewhere.
    void OnKeymap(const xcb_keymap_notify_event_t& event);
    // What no other part handles: it may tell of another layout.
    void OnOther(const xcb_generic_event_t& event);
    void OnTurnEnd() { ++turn_; }
    // A dead key was for the text that has been left.
    void OnClick() { layout_.EndSequence(); }

private:
    Window::Record& FindTarget(Window::Record& keyWindow, bool sent) const;
    std::vector<InputEvent> Read(const xcb_key_press_event_t& event, bool pressed);
    // Answers whether the window used it. Nothing when it closed, or opened a dialog and waited: that is a use, too,
    // but other keys may have come meanwhile.
    std::optional<bool> Tell(const WindowWatch& watch, const xcb_key_press_event_t& event, bool pressed);
    static void HandOn(const xcb_key_press_event_t& event, Window::Record& from);

    // Where its press went; its repetitions and its release follow.
    struct Press {
        WindowWatch window;
        bool handedOn = false;
        bool isHeld = false;
    };
    std::array<Press, 256> presses_;
    KeyboardLayout layout_;
    WindowWatch writesTo_;       // had the last press
    uint8_t extensionEvent_ = 0; // 0 where the server has no extension for keyboards
    unsigned int turn_ = 0;
};

} // namespace platform
