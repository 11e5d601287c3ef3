/*
 * Carries band settings both ways between the plug-in and bands_, the copy that the graph works
 * on. ReadBands fills the copy at the start and whenever the plug-in tells of a change. Limits and
 * gains changed by hand go from the copy to the plug-in, while buttons and menu switch the plug-in
 * directly; each ends with OnGlobalChange.
 */
#include "graphs/plugin_crossover.h"

#include "core/format.h"
#include "graphs/graph_editor.h"

#include <utility>

namespace {

// An entry's index is also the id of its menu item, by which HearMenu finds the switch again.
constexpr struct {
    const char* title;
    YPluginCrossover::Switch state;
} MenuItems[] = {
    {"Mute", &YPluginCrossover::Plugin::BandValues::isMuted},
    {"Solo", &YPluginCrossover::Plugin::BandValues::isSolo},
    {"Bypass", &YPluginCrossover::Plugin::BandValues::isBypassed},
};

} // namespace

YPluginCrossover::YPluginCrossover(Plugin& plugin) : plugin_(plugin), graph_(bands_)
{
    // Fills the copy before any handler is connected, as the handlers take limits and gains from
    // it.
    ReadBands();
    graph_.OnLimitChanged.AddHandler(*this, &YPluginCrossover::HearLimit);
    graph_.OnGestureEnd.AddHandler(*this, &YPluginCrossover::HearRelease);
    graph_.OnValueChanged.AddHandler(*this, &YPluginCrossover::HearGain);
    graph_.OnItemClick.AddHandler(*this, &YPluginCrossover::HearButton);
    graph_.OnContextClick.AddHandler(*this, &YPluginCrossover::HearRightClick);
    plugin.OnBandsChanged.AddHandler(*this, &YPluginCrossover::HearPlugin);
}

void YPluginCrossover::ReadBands()
{
    for (int i = 0; i < Plugin::MaximumBands; ++i) {
        const Plugin::BandValues& values = plugin_.bandValues[i];
        bands_.inputGains[i] = values.gain.GetValue();
        bands_.muted[i] = values.isMuted;
        bands_.solo[i] = values.isSolo;
        // There is one limit less than bands, as a limit lies between two of them.
        if (i + 1 < Plugin::MaximumBands)
            bands_.limits[i] = plugin_.bandLimits[i].GetValue();
    }
    if (std::exchange(bands_.count, plugin_.GetBandCount()) != bands_.count)
        graph_.ShowBands();
    graph_.Invalidate();
}

// --- What hands do

void YPluginCrossover::HearLimit(const YOnItemParams<int>& params)
{
    // The event brings only the index; the new position is already in bands_.
    plugin_.bandLimits[params.item].SetLimitedValue(bands_.limits[params.item]);
    plugin_.OnGlobalChange();
}

void YPluginCrossover::HearGain(const YOnItemParams<int>& params)
{
    plugin_.bandValues[params.item].gain.SetLimitedValue(bands_.inputGains[params.item]);
    plugin_.OnGlobalChange();
}

void YPluginCrossover::HearButton(const YOnItemParams<YGraphIntervals::ItemPlace>& params)
{
    // Whatever isn't Mute counts as Solo, so a further button in the graph would need its own case
    // here.
    const bool isMute = params.item.item == YCrossoverGraph::Mute;
    Toggle(params.item.interval, isMute ? &Plugin::BandValues::isMuted : &Plugin::BandValues::isSolo);
}

void YPluginCrossover::Toggle(int band, Switch state)
{
    // Changes only the plug-in. The copy that the graph shows follows with the next ReadBands.
    YShared<bool>& isOn = plugin_.bandValues[band].*state;
    isOn = !isOn;
    plugin_.OnGlobalChange();
}

void YPluginCrossover::HearRightClick(const YOnItemParams<YPoint>& params)
{
    // Kept in a member because the menu is modeless: the choice comes after this method has
    // returned, when the pointer is elsewhere.
    menuBand_ = graph_.FindIntervalAt(params.item);
    menu_ = std::make_unique<YMenu>(graph_.GetEditor());
    for (int i = 0; i < static_cast<int>(std::size(MenuItems)); ++i) {
        // Read from the plug-in itself, as ReadBands doesn't copy the bypass state.
        const bool isOn = plugin_.bandValues[menuBand_].*MenuItems[i].state;
        menu_->AddItem(std::make_unique<YMenuItem>(Translate(MenuItems[i].title),
                                                   isOn ? YStdIcon::CheckBoxOn : YStdIcon::CheckBoxOff, i));
    }
    menu_->OnNotified.AddHandler(*this, &YPluginCrossover::HearMenu);
    menu_->ShowModeless(graph_.GetEditor());
}

void YPluginCrossover::HearMenu(const YOnNotifyParams&)
{
    // A negative id means that no entry was chosen.
    if (menu_->chosenId >= 0)
        Toggle(menuBand_, MenuItems[menu_->chosenId].state);
}
