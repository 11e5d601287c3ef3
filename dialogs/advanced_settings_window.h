#pragma once

#include "dsp/dynamics_plugin.h"
#include "gui/panel.h"

#include <functional>
#include <map>

class YEnvelopeEditorControl;

// How a band measures levels. It works on a copy of the module's settings, and hands over each change at once: Cancel
// leaves what was changed.
class YAdvancedSettingsWindow final : public YWindow {
public:
    YAdvancedSettingsWindow(YControl* owner, YDynamicsAudioEffectPlugin& module);

private:
    using Settings = YDynamicsAudioEffectPlugin::Settings;

    YPanel& AddPanel(const char* name, const char* caption);
    void AddDetector();
    void AddFollower();
    void AddShape(YPanel& panel, const char* name, const char* label, const YString& help, YShared<int>& shape,
                  int Settings::*setting);
    YEnvelopeEditorControl& AddCurve(const char* name, const char* caption, const YString& help,
                                     YEnvelope Settings::*setting);
    void ListenTo(YControl& control, std::function<void(Settings&)> change);
    void UpdateCurves();
    void Hear(const YOnNotifyParams& params);

    YDynamicsAudioEffectPlugin& module_;
    // What each control hands over: its own setting alone, since a host may have loaded others meanwhile.
    std::map<const void*, std::function<void(Settings&)>> changes_;
    YShared<bool> hearing_;
    YShared<bool> smoothing_;
    YShared<int> attackShape_;
    YShared<int> releaseShape_;
    YEnvelopeEditorControl* attackCurve_ = nullptr;
    YEnvelopeEditorControl* releaseCurve_ = nullptr;
};
