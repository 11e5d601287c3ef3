#pragma once

#include "gui/window_descriptor.h"
#include "plugin/editor.h"

#include <bitset>

// The native half of a plug-in's editor: its window inside the host's. The contents are those of any window.
class YPluginWindow : public YPluginEditor {
public:
    // Both outlive it: an editor derives from its contents first.
    YPluginWindow(YWindowRoot& root, YWindowDescriptor& window);

    void Invalidate() override;
    YEditorSize GetSize() override;
    void SetSize(YEditorSize size) override;
    int GetScreenWidth() override;
    void PrepareForDisplay() override;
    void ResizeContainer(YEditorSize size) override;

    void SetNativeParent(uintptr_t parent) override;
    void CreateNativeWindows() override;
    void DestroyNativeWindows() override;

    int GetModifierKeys() override;
    bool DispatchKey(Key kind, int code) override;
    const void* GetTopWindow() const override { return &window_; }

protected:
    // For contents that have another size: asks the host for room, unless the size came from there.
    void AskForRoom(YAudioPlugin& plugin);

private:
    YWindowRoot& root_;
    YWindowDescriptor& window_;
    bool isSizedFromOutside_ = false;
    std::bitset<256> usedKeys_; // at their last press
};
