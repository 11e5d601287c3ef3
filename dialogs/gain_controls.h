#pragma once

#include "core/event.h"
#include "widgets/value_rows.h"

#include <vector>

class YArbenloAudioEffectPlugin;
class YControl;
class YLayoutGrid;
struct YPluginParameterInfo;

// The gains of the whole plug-in and the slope, as controls in the editor, kept in step with the plug-in from both
// sides.
class YGainControls final : public YEventTarget {
public:
    // The controls belong to the parent.
    YGainControls(YArbenloAudioEffectPlugin& plugin, YControl& parent, YValueControlKind kind);

    // In a grid of four columns. The second row of labelled controls leaves room for a button.
    void AddInputAndOutput(YLayoutGrid& grid);
    void AddTemporaryAndSlope(YLayoutGrid& grid);
    void Refresh() const;

private:
    struct Gain {
        YPluginParameterInfo* info;
        YControl* control;
    };
    struct Look;

    void Add(YLayoutGrid& grid, const Look& look, YPluginParameterInfo& info);
    const Gain* Find(const void* sender) const;
    void HearControl(const YOnNotifyParams& params);
    void HearGestureBegin(const YOnNotifyParams& params);
    void HearGestureEnd(const YOnNotifyParams& params);
    void HearHost(const YOnNotifyParams& params);

    YArbenloAudioEffectPlugin& plugin_;
    YControl& parent_;
    const YValueControlKind kind_;
    std::vector<Gain> gains_;
};
