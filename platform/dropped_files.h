#pragma once

#include "platform/window_record.h"

#include <string_view>
#include <xcb/xcb.h>

namespace platform {

// Files that somebody drags from another program into a window of ours.
class DroppedFiles {
public:
    static DroppedFiles& Get();

    // False when the message is about something else.
    bool OnMessage(const xcb_client_message_event_t& event, Window::Record& window);
    void OnData(const xcb_selection_notify_event_t& event);

    // From a list of addresses, one a line; what isn't a file is left out.
    static YStringList ParseAddresses(std::string_view list);

private:
    void OnEnter(const xcb_client_message_event_t& event);
    void OnPosition(const xcb_client_message_event_t& event, const Window::Record& window);
    void OnDrop(const xcb_client_message_event_t& event, const Window::Record& window);
    void Answer(const char* message, uint32_t window, bool accepted, uint32_t value4 = 0) const;

    xcb_window_t source_ = XCB_WINDOW_NONE;
    bool hasFiles_ = false;
    YPoint place_; // on the screen
};

} // namespace platform
