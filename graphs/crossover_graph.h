#pragma once

#include "dsp/crossover.h"
#include "graphics/bitmap.h"
#include "graphs/interval_graph.h"

#include <array>

// The bands of a crossover: where they meet, their input gains, and buttons for mute and solo. Who owns them hears the
// clicks on the buttons, and opens a menu for the right button.
class YCrossoverGraph final : public YGraphIntervals {
public:
    static constexpr int BandCount = YCrossover::MaximumBands;

    struct Bands {
        double limits[BandCount - 1];      // logarithms to base 10
        double inputGains[BandCount] = {}; // dB
        bool muted[BandCount] = {};
        bool solo[BandCount] = {};
        int count = BandCount;
    };
    enum Item { Mute, Solo };

    // They stay the caller's.
    explicit YCrossoverGraph(Bands& bands);
    // After their count has changed.
    void ShowBands();

    YGraphRange GetDefaultRange() const override;
    const YGraphAxis* GetAxis(AxisEdge edge) const override;
    void AddMouseHelp(YXMLItem& record) const override;
    void PrepareMapping(const YGraphEditor& editor) override;

private:
    Bands& bands_;
    std::array<std::array<YBitmap, 2>, 2> pictures_; // by item, off and on
    YGraphAxis frequencies_;
    YGraphAxis gains_;
};
