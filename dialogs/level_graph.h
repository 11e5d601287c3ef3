#pragma once

#include "dsp/dynamics_plugin.h"
#include "graphs/graph.h"

// Both graphs stand over the square roots of amplitudes, like the meters: half way is a quarter of full scale.

// What a band makes of each level.
class YTransferGraph final : public YGraph {
public:
    explicit YTransferGraph(const YDynamicsAudioEffectPlugin& module) : module_(module) {}

    void Paint(YGraphEditor& editor, YDrawer& drawer) override;

private:
    const YDynamicsAudioEffectPlugin& module_;
};

// Where the levels of its channels are now: a vertical line for each.
class YLevelGraph final : public YGraph {
public:
    YLevelGraph(const YDynamicsAudioEffectPlugin& module, int channelCount)
        : module_(module), channelCount_(channelCount)
    {
    }

    void Paint(YGraphEditor& editor, YDrawer& drawer) override;

private:
    const YDynamicsAudioEffectPlugin& module_;
    int channelCount_;
};
