#pragma once

#include "gui/panel.h"
#include "plugin/meters.h"
#include "values/value_ref.h"
#include "widgets/axis_renderer.h"
#include "widgets/bar_meter.h"

#include <array>
#include <atomic>
#include <bit>
#include <chrono>
#include <memory>

class YMenu;

// All level meters of an editor. The sound tells its peaks, whichever meters there are; UpdateAll shows them, and lets
// them fall by the clock, also when the host stops and no more sound comes. With more than two channels a menu chooses
// which ones.
class YPeakMeter final : public YPluginMeters {
public:
    using Clock = std::chrono::steady_clock;
    enum Signal { Input, Output, Reduction, Saturation, SignalCount };
    static constexpr int ShownChannels = 2;

    class Item;
    class AxisdB;

    // --- On the audio thread
    void SetChannels(unsigned channels) override;
    void MeasureInput(const float* const* channels, int channelCount, int count) override;
    void MeasureOutput(const float* const* channels, int channelCount, int count) override;
    void ShowReduction(int channel, double gain) override;
    void ShowSaturation(int channel, double gain) override;

    // --- In the editor
    // With a bar for each channel that shows, and its name above them.
    Item& AddPeakMeter(YControl& parent, Signal signal, const YString& name);
    // Grows down from the top.
    Item& AddGainReductionMeter(YControl& parent, Signal signal, const YString& name, const YBarMeter::Color& color);
    // Beside the bars, with the ticks towards them.
    static AxisdB& AddAxisdB(YControl& parent, bool isFlipped, bool hasTicks = true);
    void UpdateAll(Clock::time_point now = Clock::now());

    int GetChannelCount() const { return std::popcount<unsigned>(channels_); }
    int GetShownChannelCount() const { return std::min<int>(GetChannelCount(), ShownChannels); }
    // As people count them, with those that the effect leaves out.
    int GetChannelNumber(int channel) const;
    int GetFirstChannel() const { return firstChannel_; }
    void SetFirstChannel(int channel);

private:
    struct Level {
        void Hear(double level);
        // Falls slowly, and holds the peak for a while.
        void Move(Clock::time_point now);

        std::atomic<double> peak = 0; // since the last move; the only thing that the audio thread touches

        double envelope = 0; // of the squared level
        double hold = 0;
        Clock::time_point heldSince;
        Clock::time_point lastHeard;
        Clock::time_point lastMove;
    };

    void Hear(Signal signal, int channel, double level);
    void Measure(Signal signal, const float* const* channels, int channelCount, int count);
    Item& AddItem(YControl& parent, Signal signal, const YString& name, bool isReduction,
                  const YBarMeter::Range& range);

    std::array<std::array<Level, ShownChannels>, SignalCount> levels_;
    YShared<unsigned> channels_ = 3;
    YShared<int> firstChannel_ = 0;
    std::vector<YWatch<Item>> items_;
};

// One signal.
class YPeakMeter::Item final : public YContainer {
public:
    Item(YControl* parent, const YString& name, YPeakMeter& meters, Signal signal, bool isReduction,
         const YBarMeter::Range& range);
    ~Item() override;

    void UpdateDisplay();
    YBarMeter& GetBar(int channel) const { return *bars_[static_cast<size_t>(channel)]; }

private:
    void ShowChannels(int count);
    void ShowChannelMenu(const YOnClickParams&);
    void HearMenu(const YOnNotifyParams&);

    YPeakMeter& meters_;
    Signal signal_;
    bool isReduction_;
    std::array<YBarMeter*, ShownChannels> bars_;
    std::unique_ptr<YMenu> channelMenu_;
};

// The scale of the bars.
class YPeakMeter::AxisdB final : public YContainer {
public:
    AxisdB(YControl* parent, bool isFlipped, bool hasTicks);

    YSize GetContentSize() override;

private:
    YAxisRendererVolumedB renderer_{0};
};
