#pragma once

class VST2Instance;
class YAudioSampleData;

// The plug-in's editor in a window of its own, until somebody closes that. The sound runs through the plug-in
// meanwhile, at its own pace and again and again; nobody hears it. Throws when there is no desktop.
void ShowEditor(VST2Instance& plugin, const YAudioSampleData& sound);
