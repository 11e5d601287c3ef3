#pragma once

#include "graphics/bitmap.h"
#include "graphics/value_scale.h"
#include "graphs/audio_overview.h"
#include "graphs/graph.h"
#include "streams/audio_sample.h"

#include <algorithm>

// The waveform of a sound, its channels one over the other. It is drawn once for each view and then only copied.
class YAudioImageGraph final : public YGraph {
public:
    // Null: nothing is shown. The sound stays the caller's, who sets it again whenever it has changed.
    void SetSource(const YAudioSampleData* source);
    // How high a sample stands. All but ValueLinear leave out its sign.
    void SetScale(YValueScale scale);
    void SetVertical(bool isVertical); // the samples from the bottom up

    void Paint(YGraphEditor& editor, YDrawer& drawer) override;
    void PrepareMapping(const YGraphEditor& editor) override;

private:
    struct View;

    void Render(const YGraphEditor& editor, YDrawer& drawer);
    void RenderRanges(const View& view, int channel, YColor color) const;
    void RenderSamples(const View& view, int channel, YColor color) const;
    double ToHeight(double sample) const { return scale_(std::clamp(sample, -1.0, 1.0)); }

    const YAudioSampleData* source_ = nullptr;
    std::unique_ptr<YAudioOverview> overview_;
    YValueScale scale_ = ValueLinear;
    bool isVertical_ = false;
    YBitmap image_; // empty: to be drawn
};
