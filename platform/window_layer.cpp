#include "platform/window_layer.h"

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
    return {};
}

void WindowLayer::Paint(Window*)
{
}

void WindowLayer::OnTurnEnd()
{
}

bool WindowLayer::IsButtonHeld()
{
    return false;
}

} // namespace platform
