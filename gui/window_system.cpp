/*
 * Keeps the list of open windows and decides what a person's input does to them. Deliver turns
 * platform input into an event and sends it by way of DeliverKey or DeliverMouse to Route, which
 * hands it to the window's root control. A press on a blocked window goes to ClearWay instead,
 * which closes transient windows or brings the blocking one to the front. Handlers may destroy
 * windows, so watches are checked after such calls. OnWindowHidden starts a short time in which
 * presses and wheel turns at the hidden window's place are swallowed.
 */
#include "gui/window_system.h"

#include "gui/control.h"
#include "gui/window_descriptor.h"
#include "platform/screen.h"

#include <algorithm>
#include <ranges>
#include <utility>

namespace {

constexpr auto IgnoredAfterHiding = std::chrono::milliseconds(100);

YSystemEvent::Kind ToPress(YSystemEvent::Kind doubleClick)
{
    // Relies on the presses being numbered from 0 in the same order as the double clicks:
    // LeftDoubleClick becomes 0, the kind after it 1.
    return static_cast<YSystemEvent::Kind>(doubleClick - YSystemEvent::LeftDoubleClick);
}

} // namespace

void YWindowSystemX11::Add(YWindowDescriptor& window)
{
    // Only the pointer is kept, so a window has to be removed before it is destroyed.
    windows_.push_back(&window);
}

void YWindowSystemX11::Remove(YWindowDescriptor& window)
{
    std::erase(windows_, &window);
}

YWindowDescriptor* YWindowSystemX11::Find(const platform::Window* window) const
{
    const auto found = std::ranges::find_if(windows_, [=](const auto* each) { return &each->window_ == window; });
    return found == windows_.end() ? nullptr : *found;
}

YWindowDescriptor* YWindowSystemX11::GetForegroundWindow() const
{
    return Find(platform::Window::GetFocused());
}

void YWindowSystemX11::OnWindowHidden(const YRect& place)
{
    hiddenPlace_ = place;
    mouseDeadline_ = Clock::now() + IgnoredAfterHiding;
}

bool YWindowSystemX11::IsMouseInputAllowed()
{
    // A deadline that has passed is cleared here, which is why asking isn't const. After hiding at
    // 0 ms, input at 60 ms is refused and at 100 ms allowed.
    if (mouseDeadline_ && Clock::now() >= *mouseDeadline_)
        mouseDeadline_.reset();
    return !mouseDeadline_;
}

bool YWindowSystemX11::IsForHiddenWindow()
{
    const YPoint pointer = platform::GetPointer();
    return !IsMouseInputAllowed() && hiddenPlace_.Contains(pointer.x, pointer.y);
}

void YWindowSystemX11::UpdatePointer()
{
    if (YWindowDescriptor* const window = GetForegroundWindow())
        window->root_.UpdateMouseCursor();
}

bool YWindowSystemX11::Deliver(YWindowDescriptor& window, const platform::InputEvent& input)
{
    YSystemEvent event;
    // The platform's kinds and those of YSystemEvent have to be numbered alike.
    event.kind = static_cast<YSystemEvent::Kind>(input.kind);
    event.point = input.point;
    event.modifiers = input.modifiers;
    event.key = input.key;
    event.character = input.character;
    event.wheel = input.wheel;
    return event.IsKey() ? DeliverKey(window, event) : DeliverMouse(window, event);
}

bool YWindowSystemX11::DeliverKey(YWindowDescriptor& window, YSystemEvent event)
{
    // What is typed under an open dialog is the host's.
    if (!window.IsInputAllowed())
        return false;
    event.point = window.GetPointer();
    // The host goes on while a tool window is open, but not while a dialog or a menu waits.
    const YWindowDescriptor::Kind kind = window.GetKind();
    // Settled before Route, since the window may be gone once the key was handled.
    const bool isKept = kind == YWindowDescriptor::Kind::Transient || kind == YWindowDescriptor::Kind::Modal;
    return Route(window, event) || isKept;
}

bool YWindowSystemX11::DeliverMouse(YWindowDescriptor& window, YSystemEvent event)
{
    const YWatch<YWindowDescriptor> watch(&window);
    const bool isPress = event.IsPress() || event.IsDoubleClick();
    const YControl* const menuBar = window.openMenuBar;
    // An open menu bar still gets the mouse while its menu blocks the window, but not when a
    // blocking window is there.
    const bool isOnMenuBar = menuBar && menuBar->HitTestContent(event.point) && !window.GetBlockingWindow();
    if (!isOnMenuBar && !window.IsInputAllowed()) {
        if (isPress)
            ClearWay(window, event.IsDoubleClick());
        else
            window.root_.UpdateMouseCursor();
        return false;
    }
    if (isPress) {
        lastEditor = window.GetEditor();
        // The exchange stands first so that each press that gets here clears the flag. If the
        // first click only closed a menu, the second arrives as a double click, but is the first
        // that the control sees: it becomes a press.
        if (std::exchange(hasClearedWay_, false) && event.IsDoubleClick())
            event.kind = ToPress(event.kind);
        if (!isOnMenuBar && !window.isActive_ && !window.HasCapture())
            window.TakeForeground();
    }
    // Taking the foreground may have destroyed the window. Moves and releases pass even at the
    // hidden window's place.
    if (!watch || ((isPress || event.kind == YSystemEvent::MouseWheel) && IsForHiddenWindow()))
        return true;
    if (Route(window, event))
        return true;
    if (!watch || !event.IsDoubleClick())
        return false;
    // A double click that nobody used is offered once more as a plain press, so that fast clicking
    // isn't lost on controls that know only presses.
    event.kind = ToPress(event.kind);
    return Route(window, event);
}

void YWindowSystemX11::ClearWay(YWindowDescriptor& window, bool isDoubleClick)
{
    const YWatch<YWindowDescriptor> watch(&window);
    hasClearedWay_ = true;
    if (!isDoubleClick)
        CloseLeftBehind(&window);
    if (!watch)
        return;
    // Searched again, because a window may still be open after its dismiss was called.
    const auto left = FindLeftBehind(&window);
    if (YWindowDescriptor* const front = left.empty() ? window.GetBlockingWindow() : left.front().Get())
        front->BringToFront();
}

std::vector<YWatch<YWindowDescriptor>> YWindowSystemX11::FindLeftBehind(const YWindowDescriptor* next) const
{
    std::vector<YWatch<YWindowDescriptor>> left;
    for (YWindowDescriptor* const window : std::views::reverse(windows_)) {
        // If B is owned by the transient A, going on in B leaves A open, while going on in A
        // leaves B behind.
        const bool isLeft = window->IsVisible() && window->GetKind() == YWindowDescriptor::Kind::Transient &&
                            !(next && next->IsOwnedBy(*window));
        if (isLeft && !window->GetModalAbove()) // which needs it
            left.emplace_back(window);
    }
    return left;
}

void YWindowSystemX11::CloseLeftBehind(const YWindowDescriptor* next)
{
    for (const auto& window : FindLeftBehind(next)) {
        // Closing one window may have closed or destroyed others in the list.
        if (!window || !window->IsVisible())
            continue;
        Guarded("YWindowProc (messages)", std::function(window->dismiss)); // a copy: the window may go
    }
}

bool YWindowSystemX11::Route(YWindowDescriptor& window, const YSystemEvent& event)
{
    const char* const operation =
        event.kind == YSystemEvent::KeyDown     ? "Processing keyboard event YSystemEvent::KeyDown"
        : event.kind == YSystemEvent::KeyUp     ? "Processing keyboard event YSystemEvent::KeyUp"
        : event.kind == YSystemEvent::Character ? "Processing keyboard event YSystemEvent::Character"
                                                : "YWindowProc (messages)";
    return Guarded(operation, false, [&] { return window.root_.RouteEvent(event); });
}
