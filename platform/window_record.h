#pragma once

#include "platform/screen.h"
#include "platform/window.h"

#include <memory>
#include <vector>

namespace platform {

// What we know of a window. The server is told, never asked.
struct Window::Record : std::enable_shared_from_this<Record> {
    Record(Window& window, WindowClient& client) : window(window), client(client) {}
    YRect GetArea() const { return {0, 0, rect.Width() - 1, rect.Height() - 1}; }

    Window& window;
    WindowClient& client;
    YString title;
    YRect rect;
    YRect damage;
    std::vector<YRect> shape;
    PointerShape pointer;
    Record* owner = nullptr;
    uintptr_t host = 0;
    Role role = Dialog;
    bool taskbar = false;
    bool shown = false;
    bool minimized = false;
    bool reportsLeaving = false;
    bool acceptsFiles = false;
};

// Handlers may delete any window: whoever goes on after one asks whether it is still there.
using WindowWatch = std::weak_ptr<Window::Record>;

// Whose input it is. Losses and gains are reported before the call returns.
struct InputState {
    static InputState& Get();

    Window::Record* Find(const Window& window) const;
    void MoveFocus(Window::Record* to);
    void MoveCapture(Window::Record* to);
    // The pointer is in this window now, or in none of ours.
    void MovePointerInto(Window::Record* to);

    std::vector<Window::Record*> windows; // all of them, the oldest first
    Window::Record* focused = nullptr;    // who was told last that it has the focus
    Window::Record* keyboard = nullptr;   // who gets the keys; the desktop may move them by itself
    Window::Record* capturing = nullptr;  // who gets all of the pointer's input
    Window::Record* entered = nullptr;    // where the pointer is
    YPoint pointer;                       // on the screen, as far as we know
    uint8_t modifiers = 0;
};

} // namespace platform
