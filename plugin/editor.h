#pragma once

#include <cstdint>
#include <memory>

class YAudioPlugin;

struct YEditorSize {
    int width = 0;
    int height = 0;
    bool operator==(const YEditorSize&) const = default;
};

// The plug-in's editor window, as the plug-in and the hosts' views see it. It outlives the host's view. Everything runs
// on the thread that serves the editor.
class YPluginEditor {
public:
    enum class Key { Character, Down, Up };

    virtual ~YPluginEditor() = default;

    // Builds the controls anew.
    virtual void CreateContents() = 0;
    virtual void DestroyContents() = 0;
    virtual void Relayout() = 0;
    virtual void Invalidate() = 0;

    virtual YEditorSize GetSize() = 0;
    // What the contents need at least, and what the product allows.
    virtual YEditorSize GetMinimumSize() = 0;
    virtual void SetMinimumSize(YEditorSize size) = 0;
    // From the plug-in, under its editor lock: calls no host.
    virtual void SetSize(YEditorSize size) = 0;
    // 0 while it isn't known.
    virtual int GetScreenWidth() { return 0; }
    virtual void PrepareForDisplay() = 0;
    // Resizes the window that directly holds the editor, for hosts that refuse to.
    virtual void ResizeContainer(YEditorSize size) = 0;

    // The parent is the number of the host's window; 0 detaches.
    virtual void SetNativeParent(uintptr_t parent) = 0;
    virtual void CreateNativeWindows() = 0;
    virtual void DestroyNativeWindows() = 0;

    // Bits 4 to 6: Control, Alt, Shift.
    enum Modifier { Control = 0x10, Alt = 0x20, Shift = 0x40 };
    virtual int GetModifierKeys() = 0;
    // Answers whether a control used it.
    virtual bool DispatchKey(Key kind, int code) = 0;
    // By which the event loop tells apart who waits for whom: the editor's dialogs and long operations name it, too.
    virtual const void* GetTopWindow() const = 0;
};

// A progress window over an action that listens to the sound for a while.
class YActionProgress {
public:
    static constexpr int StepTime = 100; // milliseconds

    // Shows how far the action is and lets the time of a step pass, in which the host goes on. False ends the action.
    virtual bool Step(int done, int steps) = 0;

protected:
    ~YActionProgress() = default;
};

// That of the product. Null while the library has no editor.
using YPluginEditorMaker = std::unique_ptr<YPluginEditor> (*)(YAudioPlugin& plugin);
void SetPluginEditorMaker(YPluginEditorMaker maker);
YPluginEditorMaker GetPluginEditorMaker();
