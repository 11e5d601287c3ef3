#pragma once

#include "platform/window.h"

#include <utility>

namespace platform {

class Connection;

// The server's half of a window: it is told what the record says. It is made when the window is needed first, and anew
// after somebody destroyed it. Without a display nothing happens here.
class NativeWindow {
public:
    explicit NativeWindow(Window::Record& record) : record_(record) {}
    ~NativeWindow() { Destroy(); }
    NativeWindow(const NativeWindow&) = delete;
    NativeWindow& operator=(const NativeWindow&) = delete;

    uint32_t Id() const { return id_; }
    // The number of our last request for place and size.
    unsigned int Placing() const { return placing_; }
    // The same for hiding it.
    unsigned int Hiding() const { return hiding_; }
    // Whether a window manager has put it into a window of its own.
    bool HasFrame() const { return framed_; }
    void OnReparented(uint32_t parent);
    // True once after each Show, when people can see it.
    bool TakeAppearance() { return std::exchange(appears_, false); }
    // Somebody else destroyed it.
    void Forget() { id_ = 0; }

    void Destroy();
    void Show();
    void Hide();
    void Place();
    void Raise();
    void Minimize();
    // Reads whether the window manager has minimised it.
    bool IsMinimized() const;
    void UpdateTitle();
    void UpdateOwner();
    // The state of that window has changed.
    void FollowOwner(uint32_t owner);
    void UpdateShape();
    void UpdatePointer();
    void UpdateDropping();

    void TakeKeyboard();
    // The host's window, or one inside it, but not this one.
    bool HostHasKeyboard() const;
    // Which window of the host gets the keys that it shall hear of: the first that selects some, or the whole one for
    // hosts that listen through an extension. 0 when the host's is gone.
    uint32_t FindKeyListener() const;
    // False when another program has the pointer, or nobody can see the window yet.
    bool Capture();
    void ReleaseCapture();
    bool HasViewableHost() const;
    // Of a pop-up: its owner is out of sight, or the active window is another program's. Once the desktop has settled,
    // none means that, too: it may be one that doesn't know this server, or an empty workspace.
    bool IsStray(bool isSettled) const;
    YPoint GetOrigin() const;
    bool ResizeHost(int width, int height);

private:
    // Null when there is nobody to tell.
    Connection* Reach() const;
    bool Create();
    void StateRole();
    uint32_t FindOwner() const;

    Window::Record& record_;
    uint32_t id_ = 0;
    int connection_ = 0; // whose number that is
    uint32_t owner_ = 0;
    bool isHiddenWithOwner_ = false;
    unsigned int placing_ = 0;
    unsigned int hiding_ = 0;
    bool framed_ = false;
    bool appears_ = false;
};

} // namespace platform
