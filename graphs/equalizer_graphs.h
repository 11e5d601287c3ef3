#pragma once

#include "dsp/equalizer.h"
#include "graphs/pull_point_graph.h"

// What all filters of an equalizer do together, up to half the sample rate.
class YEqualizerResponseGraph final : public YGraph {
public:
    // It stays the caller's, who updates its filters.
    explicit YEqualizerResponseGraph(const YEqualizerProcessor& equalizer) : equalizer_(equalizer) {}

    double baseLevel = 0; // dB, from which the curve is filled
    bool drawsLine = true;
    bool isFilled = true;
    bool isThick = false;
    uint8_t fillOpacity = 100;

    YGraphRange GetDefaultRange() const override;
    void Paint(YGraphEditor& editor, YDrawer& drawer) override;

private:
    const YEqualizerProcessor& equalizer_;
};

// Lets people listen to the frequency under the pointer: with Shift everywhere, with the equalizer's switch where there
// is no band, which would be listened to itself.
class YAutoListenGraph final : public YGraph {
public:
    YAutoListenGraph(YEqualizerBase& equalizer, const YPullPointGraph& bands) : equalizer_(equalizer), bands_(bands) {}

    YEvent<YOnNotifyParams> OnChanged; // posted

    void Paint(YGraphEditor& editor, YDrawer& drawer) override;
    bool OnMouse(YGraphEditor& editor, const YSystemEvent& event) override;
    void EndDrag() override;

private:
    void ListenAt(const YGraphEditor& editor, YPoint point);
    void Tell();

    YEqualizerBase& equalizer_;
    const YPullPointGraph& bands_;
};
