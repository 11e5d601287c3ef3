#include "platform/window.h"

#include "platform/window_record.h"

#include <utility>

namespace platform {

Window::Window(WindowClient& client, const YString& title, const YRect& rect, bool taskbar)
    : record_(std::make_shared<Record>(*this, client))
{
    record_->title = title;
    record_->rect = rect;
    record_->taskbar = taskbar;
    InputState::Get().windows.push_back(record_.get());
}

Window::~Window()
{
    InputState& state = InputState::Get();
    std::erase(state.windows, record_.get());
    for (Record** place : {&state.focused, &state.keyboard, &state.capturing, &state.entered}) {
        if (*place == record_.get())
            *place = nullptr;
    }
    for (Record* other : state.windows) {
        if (other->owner == record_.get())
            other->owner = nullptr;
    }
}

void Window::EmbedIn(uintptr_t hostWindow)
{
    record_->host = hostWindow;
}

void Window::SetOwner(Window* owner)
{
    record_->owner = owner ? owner->record_.get() : nullptr;
}

void Window::Show(Role role)
{
    record_->role = role;
    record_->minimized = false;
    if (std::exchange(record_->shown, true))
        return;
    Invalidate(record_->GetArea());
}

// Capture and focus end first, so the window hears of it while it is still there. The keyboard goes back to the owner.
void Window::Hide()
{
    if (!std::exchange(record_->shown, false))
        return;
    InputState& state = InputState::Get();
    Record* const record = record_.get();
    const WindowWatch watch = record_;
    if (state.entered == record)
        state.MovePointerInto(nullptr);
    if (!watch.expired() && state.capturing == record)
        state.MoveCapture(nullptr);
    if (!watch.expired() && state.focused == record) {
        const bool returns = state.keyboard == record && record->owner && record->owner->shown;
        state.MoveFocus(returns ? record->owner : nullptr);
    }
}

bool Window::IsShown() const
{
    return record_->shown;
}

bool Window::IsViewable() const
{
    return record_->shown && !record_->minimized;
}

void Window::Raise()
{
}

void Window::SetRect(const YRect& rect)
{
    const bool resized = rect.GetSize() != record_->rect.GetSize();
    record_->rect = rect;
    if (resized)
        Invalidate(record_->GetArea());
}

YRect Window::GetScreenRect() const
{
    return record_->rect;
}

bool Window::ResizeContainer(int, int)
{
    return record_->host != 0;
}

void Window::Minimize()
{
    record_->minimized = true;
}

void Window::Restore()
{
    record_->minimized = false;
}

bool Window::IsMinimized() const
{
    return record_->minimized;
}

void Window::SetTitle(const YString& title)
{
    record_->title = title;
}

void Window::SetShape(std::span<const YRect> rects)
{
    record_->shape.assign(rects.begin(), rects.end());
}

void Window::SetPointer(const PointerShape& shape)
{
    record_->pointer = shape;
}

void Window::TakeKeyboard()
{
    if (record_->shown)
        InputState::Get().MoveFocus(record_.get());
}

Window* Window::GetFocused()
{
    Window::Record* const keyboard = InputState::Get().keyboard;
    return keyboard ? &keyboard->window : nullptr;
}

void Window::Capture()
{
    if (record_->shown)
        InputState::Get().MoveCapture(record_.get());
}

void Window::ReleaseCapture()
{
    InputState::Get().MoveCapture(nullptr);
}

Window* Window::GetCapturing()
{
    Window::Record* const capturing = InputState::Get().capturing;
    return capturing ? &capturing->window : nullptr;
}

void Window::ReportLeaving()
{
    record_->reportsLeaving = true;
}

void Window::Invalidate(const YRect& rect)
{
    const YRect inside = YRect::Intersect(rect, record_->GetArea());
    if (!inside.IsEmpty())
        record_->damage = record_->damage.IsEmpty() ? inside : YRect::Unite(record_->damage, inside);
}

void Window::PaintNow()
{
    const YRect damage = std::exchange(record_->damage, YRect());
    if (!damage.IsEmpty())
        record_->client.OnPaint(damage);
}

void Window::Present(const uint32_t*, int, const YRect&)
{
}

void Window::AcceptFiles(bool accept)
{
    record_->acceptsFiles = accept;
}

} // namespace platform
