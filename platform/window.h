#pragma once

#include "core/containers.h"
#include "core/rect.h"
#include "core/string.h"
#include "platform/input.h"

#include <cstdint>
#include <memory>
#include <span>

namespace platform {

class PointerShape;
class Window;

// What a window tells its owner, on the editor's thread.
class WindowClient {
public:
    // Answers whether somebody used it; a key that nobody uses goes on to the host.
    virtual bool OnInput(const InputEvent&) = 0;
    // Once a turn, when nothing else waits. The client presents the pixels before it returns.
    virtual void OnPaint(const YRect& damage) = 0;
    // The host or the window manager gave it another size.
    virtual void OnResized(int width, int height) = 0;
    // `other` is the window of ours that has the focus now, or had it before; null when it is somebody else's.
    virtual void OnFocus(bool gained, Window* other) = 0;
    virtual void OnCaptureLost() = 0;
    virtual void OnPointerLeft() = 0;
    virtual void OnCloseAsked() = 0;
    virtual void OnFilesDropped(const YPoint& point, const YStringList& paths) = 0;
    // Somebody destroyed it, or the server is gone. It can be shown again later.
    virtual void OnGone() = 0;

protected:
    ~WindowClient() = default;
};

// A window without a frame, hidden at first. The record of its place, size, visibility, focus and capture is kept here,
// and reports come from it, before the call returns that causes them; the server follows. So all of this also works
// without a server.
class Window {
public:
    enum Role { Embedded, Dialog, PopUp };

    Window(WindowClient& client, const YString& title, const YRect& rect, bool taskbar);
    ~Window();
    Window(const Window&) = delete;
    Window& operator=(const Window&) = delete;

    // While it is hidden. 0 takes it out of the host's window.
    void EmbedIn(uintptr_t hostWindow);
    // It stays above its owner.
    void SetOwner(Window* owner);
    void Show(Role role);
    void Hide();
    // Shown, and not covered by a hidden host.
    bool IsViewable() const;
    bool IsShown() const;
    void Raise();

    // On the screen; inside the host's window when it is embedded.
    void SetRect(const YRect& rect);
    YRect GetScreenRect() const;
    YSize GetSize() const;
    // The size of the host's window that directly holds this one.
    bool ResizeContainer(int width, int height);
    void Minimize();
    void Restore();
    bool IsMinimized() const;

    void SetTitle(const YString& title);
    // Empty: the whole rectangle.
    void SetShape(std::span<const YRect> rects);
    void SetPointer(const PointerShape& shape);

    void TakeKeyboard();
    static Window* GetFocused();
    // All of the pointer's input comes here until it is released; points may lie outside.
    void Capture();
    static void ReleaseCapture();
    static Window* GetCapturing();
    // OnPointerLeft comes once, when the pointer leaves next.
    void ReportLeaving();

    void Invalidate(const YRect& rect);
    void PaintNow();
    // `pixels` is the whole window's picture, `width` pixels a row; the rectangle goes to the screen.
    void Present(const uint32_t* pixels, int width, const YRect& rect);

    void AcceptFiles(bool accept);

    struct Record;

private:
    std::shared_ptr<Record> record_;
};

} // namespace platform
