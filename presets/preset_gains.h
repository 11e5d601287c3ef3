#pragma once

class YActionProgress;
class YAudioEffectPluginToAudioPluginAdapter;
class YPresetManagerBase;

// Plays through each of the plug-in's presets for some seconds and stores it with the output gain that makes it as loud
// as what comes in. Those that the plug-in doesn't take, and those without sound, stay as they are, and so does the
// present mix.
void AdjustPresetGains(YAudioEffectPluginToAudioPluginAdapter& plugin, YPresetManagerBase& manager,
                       YActionProgress& progress);
