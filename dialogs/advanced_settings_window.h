#pragma once

#include "dsp/dynamics_plugin.h"
#include "gui/panel.h"

class YEnvelopeEditorControl;
class YSwitcher;

// How a band measures levels. It works on a copy of the module's settings, and hands over each change at once: Cancel
// leaves what was changed.
class YAdvancedSettingsWindow final : public YWindow {
public:
    YAdvancedSettingsWindow(YControl* owner, YDynamicsAudioEffectPlugin& module);

private:
    YPanel& AddPanel(const char* name, const char* caption);
    void AddDetector();
    void AddFollower();
    void AddShape(YPanel& panel, const char* name, const char* label, const YString& help, YShared<int>& shape);
    YEnvelopeEditorControl& AddCurve(const char* name, const char* caption, const YString& help,
                                     const YEnvelope& curve);
    void UpdateCurves();

    void HearDetector(const YOnNotifyParams&);
    void HearShape(const YOnNotifyParams&);
    void HearCurve(const YOnNotifyParams&);

    YDynamicsAudioEffectPlugin& module_;
    YShared<bool> hearing_;
    YShared<bool> smoothing_;
    YShared<int> attackShape_;
    YShared<int> releaseShape_;
    YEnvelopeEditorControl* attackCurve_ = nullptr;
    YEnvelopeEditorControl* releaseCurve_ = nullptr;
};
