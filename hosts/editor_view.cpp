/*
 * Connects a host's calls to the plug-in's editor: creating, opening, sizing and closing it, and
 * passing on keys. All but the look at the editor in ProcessVSTKeyDown goes through the event
 * loop. EnterToEnd is used where a result is needed on return, Enter where the work may be
 * finished later. That is why the lambdas given to Enter copy their values, while those given to
 * EnterToEnd may refer to locals.
 */
#include "hosts/editor_view.h"

#include "core/event.h"
#include "platform/event_loop.h"

#include <algorithm>
#include <memory>

namespace {

// From the hosts' virtual keys, which both interfaces number alike, to the editor's key codes.
int TranslateKey(int virtualKey)
{
    switch (virtualKey) {
    case 1:
        return 8;
    case 2:
        return 9;
    case 4:
    case 19:
        return 13;
    case 6:
        return 27;
    case 7:
        return 32;
    case 8:
    case 16:
        return 34;
    case 9:
        return 35;
    case 10:
        return 36;
    case 11:
        return 37;
    case 12:
        return 38;
    case 13:
        return 39;
    case 14:
        return 40;
    case 15:
        return 33;
    case 18:
        return 42;
    case 21:
        return 45;
    case 22:
        return 46;
    case 23:
        return 47;
    default:
        return 0;
    }
}

int ApplyShift(int character)
{
    if (character >= 'a' && character <= 'z')
        return character - 'a' + 'A';
    // The digit is the index into the string: '0' gives ')', '3' gives '#'. Other characters stay
    // as they are.
    return character >= '0' && character <= '9' ? ")!@#$%^&*("[character - '0'] : character;
}

// 0 for characters that no key stands for.
int GetKeyCode(int character)
{
    if (character >= 'a' && character <= 'z')
        return character - 'a' + 'A';
    const bool isKey = (character >= 'A' && character <= 'Z') || (character >= '0' && character <= '9');
    return isKey ? character : 0;
}

using platform::EventLoop;

// The plug-in outlives what waits: before its editor goes, the loop ends all that.
bool SendKey(YAudioPlugin& plugin, YPluginEditor::Key kind, int code)
{
    EventLoop::Get().NoteAction();
    // Shared, because the lambda may still be waiting when this function has returned, and would
    // write into a dead local.
    const auto isUsed = std::make_shared<bool>(false);
    const bool isDone = EventLoop::Get().Enter([&plugin, kind, code, isUsed] {
        // Looked up only when it runs, as the editor may have gone while the key waited.
        if (YPluginEditor* const editor = plugin.GetEditor())
            *isUsed = editor->DispatchKey(kind, code);
    });
    // A key that still waits counts as used, since the host needs its answer now.
    return !isDone || *isUsed;
}

} // namespace

bool PrepareEditor(YAudioPlugin& plugin)
{
    if (!plugin.GetEditorMaker())
        return false;
    EventLoop::Get().EnterToEnd([&] {
        EventLoop::Get().Open(); // the editor wants to know how large the screen is
        // GetEditorSize is called for its effect on an editor that is new or not yet sized; its
        // result isn't needed here.
        if (plugin.DoCreateEditor() || (plugin.GetEditor() && !plugin.IsEditorSized()))
            plugin.GetEditorSize();
    });
    return plugin.GetEditor() != nullptr;
}

YEditorSize GetViewSize(YAudioPlugin& plugin)
{
    YEditorSize size;
    EventLoop::Get().EnterToEnd([&] {
        if (YPluginEditor* const editor = plugin.GetEditor())
            size = editor->GetSize();
    });
    return size;
}

bool OpenEditor(YAudioPlugin& plugin, uintptr_t parentWindow)
{
    if (plugin.IsEditorOpen()) // some hosts open it elsewhere without closing it
        CloseEditor(plugin);
    bool isOpen = false;
    EventLoop::Get().EnterToEnd([&] {
        if (!PrepareEditor(plugin) || !EventLoop::Get().Open())
            return;
        YPluginEditor& editor = *plugin.GetEditor();
        // The parent has to be known before the native windows are created in it.
        editor.SetNativeParent(parentWindow);
        plugin.SetEditorOpen(true);
        editor.CreateNativeWindows();
        isOpen = true;
    });
    return isOpen;
}

void CloseEditor(YAudioPlugin& plugin)
{
    EventLoop::Get().Enter([&plugin] { plugin.CloseEditor(); });
}

void ResizeView(YAudioPlugin& plugin, YEditorSize size)
{
    EventLoop::Get().Enter([&plugin, size] {
        YPluginEditor* const editor = plugin.GetEditor();
        if (!editor)
            return;
        const YEditorSize least = editor->GetMinimumSize(); // while they lay out their windows, hosts send tiny ones
        // If a host sends 10 by 10 and the minimum is 400 by 300, the editor gets 400 by 300.
        editor->SetSize({std::max(size.width, least.width), std::max(size.height, least.height)});
        editor->Invalidate();
    });
}

YEditorSize GetMinimumViewSize(YAudioPlugin& plugin)
{
    YEditorSize size;
    EventLoop::Get().EnterToEnd([&] {
        if (YPluginEditor* const editor = plugin.GetEditor())
            size = editor->GetMinimumSize();
    });
    return size;
}

void IdleEditor()
{
    EventLoop::Get().Serve([] { YEventProcessor::Global().ProcessPendingEvents(); });
}

bool ProcessVSTKeyDown(YAudioPlugin& plugin, bool down, int virtualKey, int character)
{
    using Key = YPluginEditor::Key;
    YPluginEditor* const editor = plugin.GetEditor();
    if (!editor)
        return false;
    int key = 0;
    bool isUsed = false;
    if (character == 0) {
        key = TranslateKey(virtualKey);
        // Virtual key 7 becomes 32, a space, and goes on as a character.
        if (key == ' ')
            character = key;
    }
    // A character takes precedence over the virtual key. Pressing 'a' with Shift sends Character
    // 65 and then Down 65, releasing it only Up 65. A space has no key code and sends just the
    // Character.
    if (character != 0) {
        if ((editor->GetModifierKeys() & YPluginEditor::Shift) != 0)
            character = ApplyShift(character);
        if (down)
            isUsed = SendKey(plugin, Key::Character, character);
        key = GetKeyCode(character);
    }
    // Sent even if the character was used already; either one being used makes the answer true.
    if (key != 0 && SendKey(plugin, down ? Key::Down : Key::Up, key))
        isUsed = true;
    return isUsed;
}
