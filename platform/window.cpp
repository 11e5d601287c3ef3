/*
 * Keeps a window's state in its record and passes changes on to the native part, while focus,
 * capture and the list of windows are shared through InputState. The constructor only fills the
 * record and lists it; Show brings up the native part, Hide withdraws it, and the destructor takes
 * the record out of the shared state.
 */
#include "platform/window.h"

#include "platform/window_layer.h"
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
    // These places and the owners below are plain pointers, which would outlast the window if they
    // weren't cleared.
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
    // The same host again keeps the native window, the key listener and the keyboard.
    if (record_->host == hostWindow)
        return;
    record_->host = hostWindow;
    record_->keyListener.reset();
    record_->native.Destroy(); // some hosts remember by its number whether they have shown it, and where
    if (InputState& state = InputState::Get(); state.keyboard == record_.get())
        state.MoveKeyboard(nullptr); // no event tells it any more
}

void Window::SetOwner(Window* owner)
{
    record_->owner = owner ? owner->record_.get() : nullptr;
    record_->native.UpdateOwner();
}

void Window::Show(Role role)
{
    // A second Show changes nothing, not even the role.
    if (std::exchange(record_->shown, true))
        return;
    record_->role = role;
    // Left from an earlier showing, either flag would make IsViewable answer false at once.
    record_->minimized = record_->hiddenByHost = false;
    record_->native.Show();
    Invalidate(record_->GetArea());
}

void Window::Hide()
{
    if (std::exchange(record_->shown, false))
        InputState::Get().Withdraw(*record_);
}

bool Window::IsShown() const
{
    return record_->shown;
}

bool Window::IsViewable() const
{
    // Once hiddenByHost is set, the host isn't asked again here; Show clears it.
    if (!record_->shown || record_->minimized || record_->hiddenByHost)
        return false;
    record_->hiddenByHost = record_->IsEmbedded() && !record_->native.HasViewableHost();
    return !record_->hiddenByHost;
}

void Window::Raise()
{
    record_->native.Raise();
}

void Window::SetRect(const YRect& rect)
{
    // Compared before the record changes; a mere move causes no repainting.
    const bool resized = rect.GetSize() != record_->rect.GetSize();
    record_->rect = rect;
    record_->native.Place();
    if (resized)
        Invalidate(record_->GetArea());
}

YRect Window::GetScreenRect() const
{
    if (!record_->IsEmbedded())
        return record_->rect;
    // The origin is fetched anew unless the current moment belongs to this window; then the
    // recorded one serves.
    const auto& moment = WindowLayer::CurrentMoment();
    if (!moment || moment->window != this)
        record_->origin = record_->native.GetOrigin();
    return record_->GetArea().Moved(record_->origin.x, record_->origin.y);
}

YSize Window::GetSize() const
{
    return record_->rect.GetSize();
}

bool Window::ResizeContainer(int width, int height)
{
    return record_->native.ResizeHost(width, height);
}

void Window::Minimize()
{
    record_->minimized = true;
    record_->native.Minimize();
}

void Window::Restore()
{
    // The flag is cleared for a hidden window too, but only a shown one comes back.
    if (std::exchange(record_->minimized, false) && record_->shown)
        record_->native.Show();
}

bool Window::IsMinimized() const
{
    return record_->minimized;
}

void Window::SetTitle(const YString& title)
{
    record_->title = title;
    record_->native.UpdateTitle();
}

void Window::SetShape(std::span<const YRect> rects)
{
    // Copied, so the caller's rectangles need to last only for this call.
    record_->shape.assign(rects.begin(), rects.end());
    record_->native.UpdateShape();
}

void Window::SetPointer(const PointerShape& shape)
{
    if (record_->pointer == shape)
        return;
    record_->pointer = shape;
    record_->native.UpdatePointer();
}

void Window::TakeKeyboard()
{
    if (record_->shown)
        InputState::Get().MoveFocus(record_.get());
}

Window* Window::GetFocused()
{
    // Reads `keyboard` and not `focused`, which is a separate place in the shared state.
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
    // Ends the capture of whichever window has it, as no window is named.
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

void Window::AcceptFiles(bool accept)
{
    // The native part hears only of real changes.
    if (accept == record_->acceptsFiles)
        return;
    record_->acceptsFiles = accept;
    record_->native.UpdateDropping();
}

} // namespace platform
