#pragma once

#include "platform/input.h"
#include "platform/window_record.h"

#include <deque>
#include <optional>
#include <xcb/xcb.h>

namespace platform {

class Connection;

// The server's buttons and modifier keys as platform::Modifier.
uint8_t ToModifiers(uint16_t state);

// Lets a control put the pointer back after each step of a drag. Motions that the server sent before it obeyed still
// lie in the queue with their old positions; these are moved by as much as the pointer will be.
//
// The server forgets parts of a pixel when it puts the pointer somewhere, and a slow hand moves by nothing else. So
// during a drag, in which nobody sees the pointer, it may stray, and is only said to be where the control has put it.
class PointerMover {
public:
    // From where the last motion was reported.
    void Move(YPoint from, YPoint to);
    // The drag has ended: where the hand went since the last turn, the pointer stays.
    void GiveUp();
    // When the drag ends, also because its window closes, and before the control shows the pointer again: some desktops
    // move it only while nobody sees it. By the way it has strayed, not to a place, since the hand may have gone on.
    void BringBack(Connection& desktop);
    // One request for all moves of a turn.
    void Send(Connection& desktop, bool isDragging);
    // The place that the event is to be reported at.
    YPoint Correct(const xcb_generic_event_t& event, YPoint place);
    // The same for a place that the server was just asked for: it has obeyed by then.
    YPoint Correct(YPoint place) const;
    // Where the hand has dragged to, had nobody put the pointer back.
    YPoint GetHand(YPoint place) const { return {place.x + way_.x, place.y + way_.y}; }

private:
    bool MayStray();

    YPoint target_;
    YPoint shift_; // from where the pointer is to where it is said to be
    YPoint stray_; // what earlier turns have left of that, or asked the server for
    YPoint way_;   // that was taken back in this drag
    bool moved_ = false;
    std::optional<YRect> room_;         // to stray in, once a drag has begun
    std::deque<unsigned int> requests_; // sent, and not yet seen in an event
};

// What the mouse does, told to the windows.
class PointerInput {
public:
    static PointerInput& Get();

    void OnConnected(Connection& desktop);
    void OnButton(const xcb_button_press_event_t& event, bool pressed);
    void OnMotion(const xcb_motion_notify_event_t& event);
    void OnCrossing(const xcb_enter_notify_event_t& event, bool entered);
    // Of extensions: the buttons and fingers of the whole desktop.
    void OnRawButton(const xcb_ge_generic_event_t& event);
    // False when the message isn't for it.
    bool OnMessage(const xcb_client_message_event_t& event, Connection& desktop);
    bool IsButtonHeld() const { return held_ != 0; }
    // The desktop activates the window that was pressed, and only then hands on the press.
    bool IsPressComing() const { return isPressComing_; }

    PointerMover mover;

private:
    // Sets the moment that the event belongs to.
    YPoint Locate(const xcb_button_press_event_t& event, Window::Record& window, uint8_t modifiers);
    // To the window, or to the one that captures the pointer.
    void Send(Window::Record& window, InputEvent event, YPoint place);
    void OnPress(const xcb_button_press_event_t& event, Window::Record& window, YPoint place);
    void LosePresses();

    struct Press {
        // In time and place of a double click.
        bool IsNear(const Press& first) const;

        xcb_window_t window = 0;
        uint8_t button = 0;
        xcb_timestamp_t time = 0;
        YPoint place;
    };
    Press last_;
    uint8_t held_ = 0;    // buttons that went down in a window of ours
    uint8_t awaited_ = 0; // those whose release it hasn't heard of
    uint8_t extension_ = 0;
    bool isPressComing_ = false;
};

} // namespace platform
