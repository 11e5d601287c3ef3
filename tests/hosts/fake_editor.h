/*
 * Replaces the plug-in's editor in tests with one that has no windows and notes calls such as
 * showing, hiding and keys as text. The plug-in side owns the editor, so tests reach it through
 * the static pointer and log. WithEditor installs the maker and opens the loop without a display
 * for as long as it lives.
 */
#pragma once

#include "platform/event_loop.h"
#include "plugin/editor.h"

#include <string>

// Writes down what the views do with it.
class FakeEditor : public YPluginEditor {
public:
    static std::unique_ptr<YPluginEditor> Make(YAudioPlugin&)
    {
        // The log starts anew with each editor, so it tells of the latest one. The pointer in last
        // doesn't own it.
        log.clear();
        last = new FakeEditor;
        return std::unique_ptr<YPluginEditor>(last);
    }
    ~FakeEditor() override { last = nullptr; }

    void CreateContents() override {}
    void DestroyContents() override {}
    void Relayout() override {}
    void Invalidate() override {}
    YEditorSize GetSize() override { return size; }
    YEditorSize GetMinimumSize() override { return {410, 200}; }
    void SetMinimumSize(YEditorSize) override {}
    void SetSize(YEditorSize newSize) override { size = newSize; }
    void PrepareForDisplay() override
    {
        // A size that was set before display is kept; the initial 4 by 4 gives way to 500 by 300.
        if (size.width <= 4)
            size = {500, 300};
    }
    void ResizeContainer(YEditorSize newSize) override { log += "container " + std::to_string(newSize.width) + ";"; }
    void SetNativeParent(uintptr_t parent) override { log += "parent " + std::to_string(parent) + ";"; }
    void CreateNativeWindows() override { log += "show;"; }
    void DestroyNativeWindows() override { log += "hide;"; }
    int GetModifierKeys() override { return modifiers; }
    bool DispatchKey(Key kind, int code) override
    {
        // The kind picks the letter, so it must be 0 to 2: kind 1 with code 65 adds "d65;".
        log += "cdu"[static_cast<int>(kind)] + std::to_string(code) + ";";
        return true;
    }
    const void* GetTopWindow() const override { return this; }

    // The log outlives the editor.
    static inline std::string log;
    static inline FakeEditor* last = nullptr;
    YEditorSize size = {4, 4}; // that of a window before it is measured, at the largest scale
    int modifiers = 0;
};

// The library has an editor until the end of the test.
struct WithEditor {
    WithEditor()
    {
        platform::EventLoop::Get().OpenWithoutDisplay();
        SetPluginEditorMaker(FakeEditor::Make);
    }
    ~WithEditor()
    {
        SetPluginEditorMaker(nullptr);
        platform::EventLoop::Get().Close();
    }
};
