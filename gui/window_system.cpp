#include "gui/window_system.h"

#include "gui/window_descriptor.h"

#include <algorithm>

namespace {

constexpr auto IgnoredAfterHiding = std::chrono::milliseconds(100);

} // namespace

void YWindowSystemX11::Add(YWindowDescriptor& window)
{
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

void YWindowSystemX11::OnWindowHidden()
{
    mouseDeadline_ = Clock::now() + IgnoredAfterHiding;
}

bool YWindowSystemX11::IsMouseInputAllowed()
{
    if (mouseDeadline_ && Clock::now() >= *mouseDeadline_)
        mouseDeadline_.reset();
    return !mouseDeadline_;
}

void YWindowSystemX11::UpdatePointer()
{
    if (YWindowDescriptor* const window = GetForegroundWindow())
        window->root_.UpdateMouseCursor();
}
