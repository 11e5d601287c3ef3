#pragma once

#include "plugin/audio_plugin.h"

// What the views of both host interfaces do with the plug-in's editor. All of it goes through the event loop: a dialog
// that opens meanwhile doesn't hold up the host.

// Makes and lays out the editor when there is none. False when there can't be one.
bool PrepareEditor(YAudioPlugin& plugin);
YEditorSize GetViewSize(YAudioPlugin& plugin);
bool OpenEditor(YAudioPlugin& plugin, uintptr_t parentWindow);
// The editor lives on, for the next opening.
void CloseEditor(YAudioPlugin& plugin);
// The host gave the view another size.
void ResizeView(YAudioPlugin& plugin, YEditorSize size);
YEditorSize GetMinimumViewSize(YAudioPlugin& plugin);
void IdleEditor();

// A key that the host caught: its character, or one of the interfaces' virtual keys. Answers whether a control used it,
// or opened a dialog for it.
bool ProcessVSTKeyDown(YAudioPlugin& plugin, bool down, int virtualKey, int character);
