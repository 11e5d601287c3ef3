#pragma once

#include "platform/native_window.h"
#include "platform/screen.h"
#include "platform/window.h"

#include <memory>
#include <optional>
#include <vector>

namespace platform {

// What we know of a window. The server is told, and asked only for what hosts and people may change behind our back.
struct Window::Record : std::enable_shared_from_this<Record> {
    Record(Window& window, WindowClient& client) : window(window), client(client), native(*this) {}
    YRect GetArea() const { return {0, 0, rect.Width() - 1, rect.Height() - 1}; }
    bool IsEmbedded() const { return host != 0; }
    bool IsOpenPopUp() const { return shown && role == Window::PopUp; }
    // On the screen, without asking the server.
    YPoint GetKnownOrigin() const { return IsEmbedded() ? origin : YPoint{rect.left, rect.top}; }

    Window& window;
    WindowClient& client;
    YString title;
    YRect rect;    // on the screen, or in the host's window
    YPoint origin; // on the screen, when we last heard of it
    YRect damage;
    std::vector<YRect> shape;
    PointerShape pointer;
    Record* owner = nullptr;
    uintptr_t host = 0;
    Role role = Dialog;
    bool taskbar = false;
    bool shown = false;
    bool minimized = false;
    bool hiddenByHost = false; // asked once; the server tells when people see it again
    bool reportsLeaving = false;
    bool acceptsFiles = false;
    // Which window of the host hears of keys. Asked again after each click, since the host may have moved the window.
    std::optional<uint32_t> keyListener;
    NativeWindow native;
};

// Handlers may delete any window: whoever goes on after one asks whether it is still there.
using WindowWatch = std::weak_ptr<Window::Record>;

// Whose input it is. Losses and gains are reported before the call returns.
struct InputState {
    static InputState& Get();

    Window::Record* Find(const Window& window) const;
    // By the number that the server knows it by.
    Window::Record* Find(uint32_t nativeWindow) const;

    void MoveKeyboard(Window::Record* to);
    void MoveFocus(Window::Record* to);
    // Where the server has to send the keys of this window.
    static Window::Record& GetKeyWindow(Window::Record& window);
    void MoveCapture(Window::Record* to);
    // The pointer is in this window now, or in none of ours.
    void MovePointerInto(Window::Record* to);
    // Takes a window that is no longer shown off the screen. The keyboard goes back to its owner.
    void Withdraw(Window::Record& window);
    // Menus lie above everything, also where a person has gone on to another program or workspace.
    void CloseStrayPopUps(bool isSettled = false);

    std::vector<Window::Record*> windows; // all of them, the oldest first
    Window::Record* focused = nullptr;    // who was told last that it has the focus
    Window::Record* keyboard = nullptr;   // who gets the keys; the desktop may move them by itself
    Window::Record* capturing = nullptr;  // who gets all of the pointer's input
    bool captures = false;                // the server agrees
    Window::Record* entered = nullptr;    // where the pointer is
    YPoint pointer;                       // on the screen, as reported last
    uint8_t modifiers = 0;
    unsigned int keyboardRequest = 0; // the last that moved the keyboard
    uint32_t keyboardTime = 0;        // the server's, when we last heard of it since then; 0 before that
    unsigned int leavingRequest = 0;  // the last that hid the window under the pointer
};

} // namespace platform
