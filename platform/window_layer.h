#pragma once

#include "core/rect.h"

#include <cstdint>
#include <optional>
#include <vector>
#include <xcb/xcb.h>

namespace platform {

class Connection;
class Window;

// What the event loop needs of the windows. All of it runs on the editor's thread. Without a display the loop calls
// only what paints.
class WindowLayer {
public:
    // A new connection: time to ask for events of the root window and of extensions.
    static void OnConnected(Connection& connection);
    // The server is gone, and with it every window.
    static void OnServerLost();

    // One event, in the server's order; never an error. May call anything and wait, so nothing of the event is used
    // after that.
    static void Handle(const xcb_generic_event_t& event);
    // After each event and all that was posted meanwhile: from now on pointer and modifiers are asked of the server.
    // The answer goes on for the event that this one was handled in.
    struct Moment {
        YPoint pointer;
        uint8_t modifiers;
        const Window* window = nullptr; // where it arrived: the server has told the place of this one
    };
    static std::optional<Moment>& CurrentMoment();

    // The windows that can be painted and need it. One that dies before its turn is left out.
    static std::vector<Window*> GetDamaged();
    static void Paint(Window* window);

    // The end of a turn, before its requests are sent.
    static void OnTurnEnd();
    // While a button is held that was pressed in a window of ours, turns last longer.
    static bool IsButtonHeld();
};

} // namespace platform
