#include "platform/window_record.h"

#include <algorithm>
#include <utility>

namespace platform {
namespace {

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
        std::ranges::find_if(windows, [&](const Window::Record* record) { return &record->window == &window; });
    return found == windows.end() ? nullptr : *found;
}

void InputState::MoveFocus(Window::Record* to)
{
    keyboard = to;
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

void InputState::MoveCapture(Window::Record* to)
{
    Window::Record* const from = std::exchange(capturing, to);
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

} // namespace platform
