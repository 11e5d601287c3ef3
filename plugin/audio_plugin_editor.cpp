/*
 * Builds, sizes, closes and destroys the plugin's editor, and passes parameter changes on to its
 * controls. Creation and destruction run inside the event loop and then take the editor lock.
 * Closing removes only the native windows and keeps the editor object, while destroying closes it
 * first if it is open and then deletes contents and object.
 */
#include "platform/event_loop.h"
#include "plugin/audio_plugin.h"
#include "plugin/configuration.h"

#include <algorithm>

namespace {

// The editor's thread and the one that makes and deletes instances may differ. Both take the loop first, then the
// editor lock.
template<class Body>
bool RunInLoop(const char* operation, Body body)
{
    bool answer = false;
    platform::EventLoop::Get().EnterToEnd([&] { answer = Guarded(operation, false, body); });
    return answer;
}

} // namespace

// Keeps an existing editor and rebuilds only its contents. DoCreateEditor and GetEditorSize take
// editorLock again while it is held here, so it has to be re-entrant.
bool YAudioPlugin::CreateEditor()
{
    return RunInLoop("YAudioPlugin::CreateEditor", [this] {
        YLockGuard guard(editorLock);
        if (!editor_)
            return DoCreateEditor();
        // Taken before the contents go, so that the host is asked for a resize only if the size
        // really changes.
        const YEditorSize before = editor_->GetSize();
        editor_->DestroyContents();
        CreateEditorContents();
        editor_->SetSize({}); // what these need, not what the last ones had
        const YEditorSize size = GetEditorSize();
        guard.Release(); // hosts answer from other threads, too
        if (editorOpen_ && !(size == before))
            ResizeEditor(size);
        return true;
    });
}

bool YAudioPlugin::DoCreateEditor()
{
    return RunInLoop("YAudioPlugin::CreateEditor", [this] {
        const YLockGuard guard(editorLock);
        const YPluginEditorMaker maker = GetEditorMaker();
        // An existing editor gets through only if an earlier attempt left it without contents.
        if (!maker || (editor_ && !lacksEditorContents_))
            return false;
        YPluginConfiguration::LoadTabletMode();
        const bool isNew = !editor_;
        if (isNew)
            editor_ = maker(*this);
        if (!editor_)
            return false;
        try {
            CreateEditorContents();
        } catch (...) {
            // Only an editor made in this call is dropped; an older one stays, marked as lacking
            // contents, for another try.
            if (isNew)
                editor_.reset();
            throw;
        }
        return true;
    });
}

void YAudioPlugin::CreateEditorContents()
{
    lacksEditorContents_ = false; // they ask for the editor while they are built
    try {
        editor_->CreateContents();
    } catch (...) {
        // Lets a later DoCreateEditor try again instead of taking the empty editor for a finished
        // one.
        lacksEditorContents_ = true;
        editor_->DestroyContents();
        throw;
    }
    // Reached only when the contents are complete, so no adapter connects to a half-built editor.
    for (const auto& adapter : adapters_)
        adapter->ConnectEditor();
}

YEditorSize YAudioPlugin::GetEditorSize()
{
    const YLockGuard guard(editorLock);
    if (!editor_)
        return {};
    editorSized_ = true;
    editor_->SetMinimumSize(minimumEditorSize);
    YEditorSize stored = YPluginConfiguration::GetDefaultSize(pluginName);
    // A screen 1920 wide allows 1888. An unknown width, 0 or less, sets no limit.
    if (const int screenWidth = editor_->GetScreenWidth(); screenWidth > 0)
        stored.width = std::min(stored.width, screenWidth - 32);
    if (stored.width > 0) {
        const YEditorSize least = editor_->GetMinimumSize();
        // The minimum wins over the screen: 768 allowed but 900 needed gives 900.
        editor_->SetSize({std::max(stored.width, least.width), std::max(stored.height, least.height)});
    }
    editor_->PrepareForDisplay();
    return editor_->GetSize();
}

bool YAudioPlugin::ResizeEditor(YEditorSize size)
{
    // Copied once, so that the test and the call use the same adapter.
    YAudioPluginAdapter* const host = hostAdapter_;
    if (!editor_ || !host || !host->ChangeEditorSize(size.width, size.height))
        return false;
    // Only after the host has agreed, so that the editor doesn't outgrow its window.
    editor_->SetSize(size);
    return true;
}

void YAudioPlugin::SaveCurrentSizeAsDefault()
{
    if (editor_)
        YPluginConfiguration::SaveDefaultSize(pluginName, editor_->GetSize());
}

void YAudioPlugin::CloseEditor()
{
    if (!editor_)
        return;
    SetEditorOpen(false);
    platform::EventLoop::Get().BreakOff(editor_->GetTopWindow());
    editor_->DestroyNativeWindows();
    editor_->SetNativeParent(0);
    // A control still held at closing would otherwise leave its gesture open.
    for (int i = 0; i < parameterCount_; ++i)
        EndGesture(i);
}

void YAudioPlugin::DestroyEditor()
{
    if (!editor_)
        return;
    RunInLoop("YAudioPlugin::DestroyEditor", [this] {
        if (editorOpen_)
            CloseEditor();
        // Before the lock, and before anything waits for a handler to end: it may be a caller that waits here.
        platform::EventLoop::Get().BreakOffNow(editor_->GetTopWindow());
        const YLockGuard guard(editorLock);
        // The contents go while editor_ still points to their owner.
        editor_->DestroyContents();
        editor_.reset();
        editorSized_ = false;
        return true;
    });
}

void YAudioPlugin::SetEditorOpen(bool open)
{
    editorOpen_ = open;
    WakeWorker(); // its rhythm follows the editor
}

void YAudioPlugin::RefreshAllControls()
{
    // Only leaves marks; OnAutomationUpdateRequest does the updating.
    for (const auto& adapter : adapters_)
        adapter->NeedUpdateEditor();
}

void YAudioPlugin::OnAutomationUpdateRequest()
{
    for (const auto& adapter : adapters_) {
        if (adapter->TakeNeedUpdate())
            adapter->UpdateControls();
    }
    // The request is taken even without an editor, and is then dropped.
    if (needsRelayout_.exchange(false) && editor_)
        editor_->Relayout();
}
