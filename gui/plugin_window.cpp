#include "gui/plugin_window.h"

#include "gui/control.h"
#include "gui/windows.h"
#include "platform/screen.h"
#include "plugin/audio_plugin.h"

#include <utility>

YPluginWindow::YPluginWindow(YWindowRoot& root, YWindowDescriptor& window) : root_(root), window_(window)
{
    // The host decides over its place and its life.
    window.savesState = false;
    window.movesToScreenCenter = false;
    window.closesOnEscape = false;
}

void YPluginWindow::Invalidate()
{
    const YSize size = root_.GetSize();
    window_.Invalidate({0, 0, size.width - 1, size.height - 1});
}

YEditorSize YPluginWindow::GetSize()
{
    const YSize size = root_.GetSize();
    return {size.width, size.height};
}

void YPluginWindow::SetSize(YEditorSize size)
{
    const bool wasSizedFromOutside = std::exchange(isSizedFromOutside_, true);
    root_.SetSize({size.width, size.height});
    isSizedFromOutside_ = wasSizedFromOutside;
}

void YPluginWindow::AskForRoom(YAudioPlugin& plugin)
{
    if (!isSizedFromOutside_ && plugin.IsEditorOpen())
        plugin.ResizeEditor(GetSize());
}

int YPluginWindow::GetScreenWidth()
{
    return window_.GetWorkArea().Width();
}

void YPluginWindow::PrepareForDisplay()
{
    root_.PrepareForDisplay();
}

void YPluginWindow::ResizeContainer(YEditorSize size)
{
    window_.ResizeContainer({size.width, size.height});
}

void YPluginWindow::SetNativeParent(uintptr_t parent)
{
    window_.SetNativeParent(parent);
}

void YPluginWindow::CreateNativeWindows()
{
    window_.Open();
}

// What was open above it comes back with it.
void YPluginWindow::DestroyNativeWindows()
{
    window_.Hide();
}

int YPluginWindow::GetModifierKeys()
{
    return platform::GetModifiers();
}

// The host offers all its keys. Those that mean the editor go where the person has clicked last.
bool YPluginWindow::DispatchKey(Key kind, int code)
{
    if (!window_.IsActive())
        return false;
    platform::InputEvent event;
    event.point = window_.GetPointer();
    event.modifiers = platform::GetModifiers();
    if (kind == Key::Character) {
        event.kind = platform::InputEvent::Character;
        event.character = static_cast<char16_t>(code);
    } else {
        event.kind = kind == Key::Down ? platform::InputEvent::KeyDown : platform::InputEvent::KeyUp;
        event.key = code;
    }
    const bool isUsed = YWindows::Require().windowSystem.Deliver(window_, event);
    if (kind == Key::Character)
        return isUsed;
    // A release is for whoever had the press, wherever the pointer is by now.
    const auto key = static_cast<uint8_t>(code);
    if (kind == Key::Down)
        usedKeys_[key] = isUsed;
    return usedKeys_[key];
}
