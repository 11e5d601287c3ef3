#include "platform/window_layer.h"

#include "platform/window_record.h"

namespace platform {

void WindowLayer::OnConnected(Connection&)
{
}

void WindowLayer::OnServerLost()
{
}

void WindowLayer::Handle(const xcb_generic_event_t&)
{
}

std::optional<WindowLayer::Moment>& WindowLayer::CurrentMoment()
{
    static std::optional<Moment> moment;
    return moment;
}

std::vector<Window*> WindowLayer::GetDamaged()
{
    std::vector<Window*> damaged;
    for (const Window::Record* record : InputState::Get().windows) {
        if (!record->damage.IsEmpty() && record->window.IsViewable())
            damaged.push_back(&record->window);
    }
    return damaged;
}

void WindowLayer::Paint(Window* window)
{
    if (InputState::Get().Find(*window))
        window->PaintNow();
}

void WindowLayer::OnTurnEnd()
{
}

bool WindowLayer::IsButtonHeld()
{
    return false;
}

} // namespace platform
