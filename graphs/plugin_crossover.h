/*
 * Joins a plug-in to a crossover graph: events of either side arrive at the Hear methods, which
 * update the other.
 */
#pragma once

#include "graphs/crossover_graph.h"
#include "plugin/multiband_adapter.h"
#include "widgets/menu.h"

// The bands of a plug-in, to see and to change by hand while it sounds.
class YPluginCrossover final : public YEventTarget {
public:
    using Plugin = YAudioEffectPluginToAudioPluginMultiBandAdapter;
    using Switch = YShared<bool> Plugin::BandValues::*;

    // The plug-in stays the caller's.
    explicit YPluginCrossover(Plugin& plugin);
    // Runs before the members are destroyed, so that no event reaches a handler whose graph or
    // menu is gone.
    ~YPluginCrossover() override { Disconnect(); }

    YCrossoverGraph& GetGraph() { return graph_; }

private:
    void ReadBands();
    void Toggle(int band, Switch state);

    void HearLimit(const YOnItemParams<int>& params);
    // Doesn't ask what was dragged, so the end of a gain gesture comes here, too.
    void HearRelease(const YOnNotifyParams&) { plugin_.FinishBandLimits(); }
    void HearGain(const YOnItemParams<int>& params);
    void HearButton(const YOnItemParams<YGraphIntervals::ItemPlace>& params);
    void HearRightClick(const YOnItemParams<YPoint>& params);
    void HearMenu(const YOnNotifyParams&);
    void HearPlugin(const YOnNotifyParams&) { ReadBands(); }

    Plugin& plugin_;
    // Must stay declared before graph_, which is constructed with it and so is also destroyed
    // before it.
    YCrossoverGraph::Bands bands_ = {};
    YCrossoverGraph graph_;
    std::unique_ptr<YMenu> menu_;
    int menuBand_ = 0;
};
