/*
 * Turns blocks of sound into falling level bars. Hear keeps the highest level of a channel in an
 * atomic, which the audio thread writes and the editor empties. UpdateAll takes these peaks, moves
 * envelope and held peak by the clock, and then lets the items that still exist draw. The levels
 * belong to the meters, not to the items, so several items can show one signal. Only a window of
 * channels is kept, from firstChannel_ on, counted among the bits set in the mask.
 */
#include "widgets/peak_meter.h"

#include "core/format.h"
#include "dsp/vector_ops.h"
#include "gui/band_layouts.h"
#include "gui/control_style.h"
#include "gui/static.h"
#include "streams/markup_parser.h"
#include "widgets/menu.h"
#include "widgets/static_axis.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace {

using Seconds = std::chrono::duration<double>;

constexpr Seconds FallTime(0.3); // in which the squared level falls by e
constexpr Seconds HoldTime(2);
// Between two blocks: some are long, and some hosts play many at once. After it the host has stopped.
constexpr Seconds LongestPause(0.25);
constexpr double LoudestLevel = 1000;
// Of sound that runs: the lowest lamp tells silence from a host that has stopped.
constexpr double QuietestLevel = 3e-8;
constexpr double UpperPart = 0.9; // of the bar, in another colour
constexpr int AxisWidth = 32;
constexpr int CenteredText = YTextLayout::Center | YTextLayout::Middle | YTextLayout::SingleLine;

YStatic& AddNameLabel(YControl& panel, const YString& name)
{
    YStatic& label = panel.Add<YStatic>("name", YSharedContentData(name, CenteredText), true);
    label.usesParentHelp = true;
    panel.AddLayout<YLayoutTop>().AddControl(label);
    return label;
}

} // namespace

// --- Levels

void YPeakMeter::Level::Hear(double level)
{
    // A NaN or an infinity counts as the quietest level; clamp alone would let a NaN through. The
    // result is above 0, since Move takes 0 as "no block came".
    const double heard = std::isfinite(level) ? std::clamp(level, QuietestLevel, LoudestLevel) : QuietestLevel;
    double highest = peak;
    // A failed exchange loads the present peak into highest and the test runs again, so a lower
    // level can't replace a higher one. Several blocks between two moves leave their maximum.
    while (heard > highest && !peak.compare_exchange_weak(highest, heard)) {
    }
}

void YPeakMeter::Level::Move(Clock::time_point now)
{
    // Read and cleared in one step: a peak that arrives meanwhile counts for the next move.
    const double heard = peak.exchange(0);
    if (heard > 0)
        lastHeard = now;
    else if (now - lastHeard < LongestPause)
        return;
    // Moves that were skipped above leave lastMove alone, so the next one makes up for their time.
    // From 1, a fall of 0.3 seconds leaves 0.37 in the envelope, an amplitude of 0.61.
    const Seconds passed = now - std::exchange(lastMove, now);
    envelope = std::max(heard * heard, std::exp(-passed / FallTime) * envelope);
    // Running silence gives exactly this square and stays; without sound the envelope falls below
    // it and the bar goes out.
    if (envelope < QuietestLevel * QuietestLevel)
        envelope = 0;
    // With 0.8 held and blocks of 0.5, the mark stays at 0.8 for two seconds and then drops to
    // 0.5, the peak since the last move and not the envelope.
    if (heard <= hold && now - heldSince < HoldTime)
        return;
    hold = heard;
    heldSince = now;
}

void YPeakMeter::SetChannels(unsigned channels)
{
    channels_ = channels;
    // Fewer channels may be left now, so the window is limited again.
    SetFirstChannel(firstChannel_);
}

int YPeakMeter::GetChannelNumber(int channel) const
{
    // Mask 0b1011, channel 2: two steps clear bits 0 and 1, 0b1000 is left, and its bit 3 gives
    // number 4. The channel has to be below GetChannelCount().
    unsigned left = channels_;
    for (int i = 0; i < channel; ++i)
        left &= left - 1; // without the lowest
    return std::countr_zero(left) + 1;
}

void YPeakMeter::Hear(Signal signal, int channel, double level)
{
    // The slots belong to places on the screen, not to channels: after a change of the window the
    // old level falls away in the same slot.
    const int shown = channel - firstChannel_;
    if (shown >= 0 && shown < GetShownChannelCount())
        levels_[signal][static_cast<size_t>(shown)].Hear(level);
}

void YPeakMeter::Measure(Signal signal, const float* const* channels, int channelCount, int count)
{
    for (int channel = 0; channel < channelCount; ++channel)
        Hear(signal, channel, MaxAbsValue(channels[channel], count));
}

void YPeakMeter::MeasureInput(const float* const* channels, int channelCount, int count)
{
    Measure(Input, channels, channelCount, count);
}

void YPeakMeter::MeasureOutput(const float* const* channels, int channelCount, int count)
{
    Measure(Output, channels, channelCount, count);
}

void YPeakMeter::ShowReduction(int channel, double gain)
{
    Hear(Reduction, channel, 1 - gain);
}

void YPeakMeter::ShowSaturation(int channel, double gain)
{
    Hear(Saturation, channel, 1 - gain);
}

// --- The meters of an editor

YPeakMeter::Item& YPeakMeter::AddItem(YControl& parent, Signal signal, const YString& name, bool isReduction,
                                      const YBarMeter::Range& range)
{
    Item& item = parent.Add<Item>(name, *this, signal, isReduction, range);
    items_.push_back(&item);
    item.UpdateDisplay();
    return item;
}

YPeakMeter::Item& YPeakMeter::AddPeakMeter(YControl& parent, Signal signal, const YString& name)
{
    return AddItem(parent, signal, name, false, YBarMeter::Range::With2Colors(UpperPart));
}

YPeakMeter::Item& YPeakMeter::AddGainReductionMeter(YControl& parent, Signal signal, const YString& name,
                                                    const YBarMeter::Color& color)
{
    return AddItem(parent, signal, name, true, YBarMeter::Range::WithColor(color));
}

YPeakMeter::AxisdB& YPeakMeter::AddAxisdB(YControl& parent, bool isFlipped, bool hasTicks)
{
    return *new AxisdB(&parent, isFlipped, hasTicks);
}

void YPeakMeter::UpdateAll(Clock::time_point now)
{
    // The levels move once, before an item draws. If items moved them, a second one with the same
    // signal would find the peak already taken.
    for (auto& signal : levels_) {
        for (Level& level : signal)
            level.Move(now);
    }
    for (const YWatch<Item>& item : items_) {
        if (item)
            item->UpdateDisplay();
    }
}

void YPeakMeter::SetFirstChannel(int channel)
{
    // Six channels allow 0 to 4; with two or fewer it is 0.
    firstChannel_ = std::clamp<int>(channel, 0, std::max(0, GetChannelCount() - ShownChannels));
}

YPeakMeter::Item::Item(YControl* parent, const YString& name, YPeakMeter& meters, Signal signal, bool isReduction,
                       const YBarMeter::Range& range)
    : YContainer(parent, name), meters_(meters), signal_(signal), isReduction_(isReduction)
{
    usesParentHelp = true;
    layoutRatio.x = 0;
    if (!name.IsEmpty())
        AddNameLabel(*this, name);
    YLayout& row = AddLayout<YLayoutHorizontal>();
    for (size_t i = 0; i < bars_.size(); ++i) {
        YBarMeter& bar = Add<YBarMeter>("Channel" + YString::FromInteger(static_cast<int>(i)));
        bar.usesParentHelp = true;
        bar.OnRightClick.AddHandler(*this, &Item::ShowChannelMenu);
        bar.AddRange(range); // the level
        bar.AddRange(range); // the held peak
        row.AddControl(bar);
        bars_[i] = &bar;
    }
}

// Here and not in the header, where YMenu is just declared and unique_ptr couldn't delete it.
YPeakMeter::Item::~Item() = default;

// Bars show the square root of the amplitude: half height is a quarter of full scale.
void YPeakMeter::Item::UpdateDisplay()
{
    const int count = meters_.GetShownChannelCount();
    ShowChannels(count);
    for (int i = 0; i < count; ++i) {
        const Level& level = meters_.levels_[signal_][static_cast<size_t>(i)];
        const double amplitude = std::sqrt(level.envelope);
        const double held = std::min<double>(level.hold, 1); // what was over the top stays on the top lamp
        if (isReduction_) {
            // Reduction hangs from the top: a gain of 0.25 was heard as 0.75, 1 - 0.75 gives 0.25
            // again, and the bar covers 0.5 to 1.
            const double mark = std::sqrt(std::max(0.0, 1 - held));
            GetBar(i).SetRange(0, std::sqrt(std::max(0.0, 1 - amplitude)), 1);
            GetBar(i).SetRange(1, mark, mark);
        } else {
            GetBar(i).SetRange(0, 0, std::sqrt(amplitude));
            GetBar(i).SetRange(1, std::sqrt(held), std::sqrt(held));
        }
    }
}

void YPeakMeter::Item::ShowChannels(int count)
{
    for (int i = 0; i < ShownChannels; ++i)
        GetBar(i).SetVisible(i < count);
}

void YPeakMeter::Item::ShowChannelMenu(const YOnClickParams&)
{
    const int shown = meters_.GetShownChannelCount();
    const int total = meters_.GetChannelCount();
    if (shown >= total)
        return;
    // A member, as HearMenu still reads the menu after this method has returned.
    channelMenu_ = std::make_unique<YMenu>(this);
    // The windows overlap: three channels with the mask 0b1011 give the entries 1 & 2 and 2 & 4.
    // An entry's id is its first channel, and so also its index.
    for (int first = 0; first + shown <= total; ++first) {
        YString text = Translate("Show channels ") + YString::FromInteger(meters_.GetChannelNumber(first));
        for (int i = 1; i < shown; ++i)
            text += " & " + YString::FromInteger(meters_.GetChannelNumber(first + i));
        const bool isChosen = first == meters_.GetFirstChannel();
        // A bare & would begin an entity in markup.
        channelMenu_->Append<YMenuItem>(EncodeEntities(text), isChosen ? YStdIcon::CheckBoxOn : YStdIcon::CheckBoxOff,
                                        first);
    }
    channelMenu_->SetSelectedIndex(meters_.GetFirstChannel());
    channelMenu_->OnNotified.AddHandler(*this, &Item::HearMenu);
    channelMenu_->ShowModeless(this);
}

void YPeakMeter::Item::HearMenu(const YOnNotifyParams&)
{
    // SetFirstChannel limits the id again, in case the channels changed while the menu was open.
    if (channelMenu_->chosenId >= 0)
        meters_.SetFirstChannel(channelMenu_->chosenId);
}

// --- Their scale

YPeakMeter::AxisdB::AxisdB(YControl* parent, bool isFlipped, bool hasTicks) : YContainer(parent)
{
    usesParentHelp = true;
    layoutRatio.x = 0;
    SetFont(YStdFont::Small);
    // Empty: the scale begins where the bars do.
    AddNameLabel(*this, "");
    // The axis gets a pointer to a member, so the renderer has to stay in place as long as the
    // axis uses it.
    YStaticAxis& axis = Add<YStaticAxis>("dB", &renderer_);
    axis.usesParentHelp = true;
    axis.params.isFlipped = isFlipped;
    axis.params.hasTicks = hasTicks;
    axis.params.gap = 8; // just enough for each sixth decibel down to -30
    SetClientControl(&axis);
}

// Texts grow with the height, but small ones are wider than it says. Their border at the outer side isn't needed.
YSize YPeakMeter::AxisdB::GetContentSize()
{
    const std::unique_ptr<YDrawer> drawer = CreateDrawer();
    const int longest = renderer_.GetLabels().front().content->Measure(*drawer).width;
    return {std::max(GetStyle().ScaleY(AxisWidth), longest - drawer->GetMetric(YStyleMetric::XBorderInContent)), 0};
}
