#include "platform/clipboard.h"
#include "platform/connection.h"
#include "platform/event_loop.h"
#include "platform/pointer_input.h"
#include "platform/window_record.h"

#include <algorithm>
#include <ranges>
#include <utility>

namespace platform {
namespace {

constexpr int SettlingTime = 200;

WindowWatch Watch(Window::Record* window)
{
    return window ? window->weak_from_this() : WindowWatch();
}

void ReportLeaving(Window::Record& from)
{
    if (std::exchange(from.reportsLeaving, false))
        from.client.OnPointerLeft();
}

} // namespace

InputState& InputState::Get()
{
    static InputState* const state = new InputState;
    return *state;
}

Window::Record* InputState::Find(const Window& window) const
{
    const auto found =
        std::ranges::find(windows, &window, [](const Window::Record* record) { return &record->window; });
    return found == windows.end() ? nullptr : *found;
}

Window::Record* InputState::Find(uint32_t nativeWindow) const
{
    const auto found =
        std::ranges::find(windows, nativeWindow, [](const Window::Record* record) { return record->native.Id(); });
    return found == windows.end() || nativeWindow == 0 ? nullptr : *found;
}

void InputState::MoveKeyboard(Window::Record* to)
{
    if (!std::exchange(keyboard, to) && to)
        FetchClipboard(); // whoever comes from another program may want to paste
}

void InputState::MoveFocus(Window::Record* to)
{
    MoveKeyboard(to);
    if (to)
        GetKeyWindow(*to).native.TakeKeyboard();
    Window::Record* const from = std::exchange(focused, to);
    if (from == to)
        return;
    const WindowWatch left = Watch(from);
    const WindowWatch reached = Watch(to);
    if (from)
        from->client.OnFocus(false, to ? &to->window : nullptr);
    // The handler may have closed one of them, or moved the focus on.
    if (focused == to && !reached.expired())
        to->client.OnFocus(true, left.expired() ? nullptr : &from->window);
}

// A menu leaves the keyboard where the server has it, in the window below: the host's caption would look inactive
// otherwise.
Window::Record& InputState::GetKeyWindow(Window::Record& window)
{
    Window::Record* keys = &window;
    while (keys->role == Window::PopUp && !keys->IsEmbedded() && keys->owner && keys->owner->shown)
        keys = keys->owner;
    return *keys;
}

void InputState::MoveCapture(Window::Record* to)
{
    Window::Record* const from = std::exchange(capturing, to);
    captures = to && to->native.Capture();
    if (Connection* const desktop = Connection::Get(); desktop && !to)
        PointerInput::Get().mover.BringBack(*desktop);
    if (!to && from)
        from->native.ReleaseCapture();
    if (!from || from == to)
        return;
    const WindowWatch left = Watch(from);
    from->client.OnCaptureLost();
    if (!left.expired() && from != entered && from != capturing)
        ReportLeaving(*from);
}

void InputState::MovePointerInto(Window::Record* to)
{
    Window::Record* const from = std::exchange(entered, to);
    // While it captures the pointer, the pointer hasn't left it.
    if (from && from != to && from != capturing)
        ReportLeaving(*from);
}

void InputState::Withdraw(Window::Record& window)
{
    const WindowWatch watch = Watch(&window);
    // While the window is still there: the window manager gives the keyboard of one that vanishes to the host, maybe
    // after we gave it to the owner.
    if (focused == &window) {
        const bool returns = keyboard == &window && window.owner && window.owner->shown;
        // Of a click in the host we may hear only later. With menus it means nothing: some window managers give the
        // host the keyboard at each press in them.
        const bool isInHost = returns && window.role == Window::Dialog && window.owner->native.HostHasKeyboard();
        MoveFocus(returns && !isInHost ? window.owner : nullptr);
    }
    if (watch.expired() || window.shown)
        return;
    window.native.Hide();
    if (entered == &window) {
        leavingRequest = window.native.Hiding();
        MovePointerInto(nullptr);
    }
    if (!watch.expired() && capturing == &window)
        MoveCapture(nullptr);
}

void InputState::CloseStrayPopUps(bool isSettled)
{
    // For a moment there is no active window also when the focus moves within the host.
    EventLoop::Get().SetTimer(this, isSettled ? 0 : SettlingTime, [this] { CloseStrayPopUps(true); });
    if (PointerInput::Get().IsPressComing())
        return; // it closes them, and does nothing else
    std::vector<WindowWatch> popUps;
    for (Window::Record* const window : std::views::reverse(windows)) {
        if (window->IsOpenPopUp())
            popUps.push_back(Watch(window));
    }
    for (const WindowWatch& watch : popUps) {
        Window::Record* const window = watch.expired() ? nullptr : watch.lock().get();
        if (window && window->IsOpenPopUp() && window->native.IsStray(isSettled))
            window->client.OnCloseAsked();
    }
}

} // namespace platform
