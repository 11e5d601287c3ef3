#pragma once

#include "dialogs/level_graph.h"
#include "dialogs/parameter_panel.h"
#include "plugin/multiband_adapter.h"

class YBarMeter;
class YGraphEditor;

// One band of the plug-in by itself: its parameters, what it makes of each level, and how far it turns down now.
class YBandWindow final : public YWindow {
public:
    YBandWindow(YControl* owner, YAudioEffectPluginToAudioPluginMultiBandAdapter& plugin, int band,
                YValueControlKind kind);
    ~YBandWindow() override;

    void OnTimer() override;

private:
    static constexpr int ShownChannels = 2;

    void AddGraph();
    void AddMeters();
    void AddPanel(YValueControlKind kind);

    YAudioEffectPluginToAudioPluginMultiBandAdapter& plugin_;
    YAudioEffectPluginHost& host_;
    YDynamicsAudioEffectPlugin& module_;
    YTransferGraph transfer_;
    YLevelGraph levels_;
    YGraphEditor* graph_ = nullptr;
    YBarMeter* meters_[ShownChannels] = {};
    YPluginParameters* panel_ = nullptr;
};
