/*
 * Builds a window of check boxes over the plug-in's settings and puts a change into effect as soon
 * as a box is clicked. AddBox stores a box with one function that reads its setting and one that
 * writes it. The constructor ends with Refresh, which ticks the boxes from the readers. A click
 * reaches HearBox, which calls the writer and then reads everything back, so the boxes show what
 * was really stored. The slope selector and the surround boxes instead change a variable through a
 * pointer, and their handlers then tell the plug-in.
 */
#include "dialogs/settings_window.h"

#include "core/editor_link.h"
#include "core/exception.h"
#include "core/format.h"
#include "dialogs/channel_modes.h"
#include "dialogs/custom_editor.h"
#include "dialogs/message_dialog.h"
#include "gui/band_layouts.h"
#include "gui/grid_layout.h"
#include "gui/static.h"
#include "plugin/configuration.h"
#include "presets/preset_exchange.h"
#include "presets/preset_manager.h"
#include "values/audio_names.h"
#include "values/value_list.h"
#include "widgets/button.h"
#include "widgets/dialog_link.h"
#include "widgets/scroll_bar.h"
#include "widgets/scroller.h"
#include "widgets/selector.h"

namespace {

using Kind = YAudioEffectPluginToAudioPluginMultiBandAdapter::CrossoverKind;

// Title and description are looked up separately, so each is a translation key of its own. The
// result is markup, which AddBox turns into the box's label with FromSTML and also uses as its
// help.
YString MakeText(const char* title, const char* description)
{
    return Format("<p><b>{0}</b><p>{1}", Translate(title), Translate(description));
}

// Which channels are processed, and what they are called in the usual arrangements of loudspeakers.
class SurroundWindow final : public YWindow {
public:
    SurroundWindow(YControl* owner, YAudioPlugin& plugin)
        : YWindow(owner, "SurroundSettings", Translate("Surround settings")), plugin_(plugin)
    {
        // One row for each channel, one column for each of 5.1, 6.1 and 7.1. An empty name means
        // that the arrangement has no such channel: the seventh is missing in 5.1, is "C surround"
        // in 6.1 and "L center" in 7.1.
        static constexpr const char* Names[8][3] = {{"L", "L", "L"},
                                                    {"R", "R", "R"},
                                                    {"C", "C", "C"},
                                                    {"LFe", "LFe", "LFe"},
                                                    {"L surr", "L surr", "L surr"},
                                                    {"R surr", "R surr", "R surr"},
                                                    {"", "C surround", "L center"},
                                                    {"", "", "R center"}};
        savesChildrenState = false;
        SetHelpText(Translate("<name>Surround settings</name> choose the channels that are processed. The others pass "
                              "untouched."));
        YPanel& panel = Add<YPanel>("EnabledChannels");
        SetClientControl(&panel);
        // Five columns: box, number and three names. Each row must fill all five cells, or the
        // following ones shift, so addText skips a cell for an empty text. Row 8 is box, "8", two
        // skipped cells and "R center".
        YLayoutGrid& grid = panel.AddLayout<YLayoutGrid>(5, 0);
        const auto addText = [&](const YString& text) {
            if (text.IsEmpty())
                grid.SkipCell();
            else
                grid.AddControl(panel.Add<YStatic>("", YSharedContentData(text, YTextLayout::OneLine)));
        };
        grid.SkipCell();
        for (const char* const title : {"Channel", "5.1", "6.1", "7.1"})
            addText(title);
        for (int i = 0; i < 8; ++i) {
            const YString number = YString::FromInteger(i + 1);
            // The box works on the plug-in's own flag through this pointer, so there is no getter
            // or setter as in AddBox.
            YCheckBox& box = panel.Add<YCheckBox>("check" + number, YSharedContentData("", YTextLayout::OneLine),
                                                  &plugin.surroundEnables[i]);
            box.OnChange.AddHandler(*this, &SurroundWindow::HearBox);
            grid.AddControl(box);
            addText(number);
            for (const char* const name : Names[i])
                addText(name);
        }
    }

private:
    // The flag has already been changed through the box's pointer. What is left is to have the
    // plug-in prepare its processing again.
    void HearBox(const YOnNotifyParams&) { plugin_.InitProcessing(); }

    YAudioPlugin& plugin_;
};

} // namespace

YSettingsWindow::YSettingsWindow(YCustomEditor& editor)
    : YWindow(&editor.GetWindow(), "Settings", Translate("Settings")), editor_(editor)
{
    savesChildrenState = false;
    YScroller& scroller = Add<YScroller>("scroller", YScroller::NoBars);
    SetClientControl(&scroller);
    YControl& page = scroller.GetContainer();
    YLayoutGrid& grid = page.AddLayout<YLayoutGrid>(2, 0);
    AddGeneral(AddPanel(page, grid, "general", "General settings"));
    AddCrossover(AddPanel(page, grid, "Crossover", "Crossover"));
    AddChannels(AddPanel(page, grid, "Channel", "Channel mode"));
    AddProtection(AddPanel(page, grid, "Modulator", "Automation protection"));
    scroller.FitScreen();
    // The first FitScreen tries two columns. If that still needs a horizontal bar, the panels are
    // too wide side by side.
    if (scroller.GetHorizontalBar().IsVisible()) { // rather one below the other
        page.DeleteLayouts();
        // Only the layouts were deleted. The panels are still children of the page, in the order
        // they were added, and go into a single column, which has to be fitted anew.
        YLayout& column = page.AddLayout<YLayoutGrid>(1, 0);
        for (YControl* const panel : page.GetChildren())
            column.AddControl(*panel);
        scroller.FitScreen();
    }
    // Must come after all the Add methods: the boxes get their first ticks here, from the getters
    // gathered in settings_.
    Refresh();
}

YPanel& YSettingsWindow::AddPanel(YControl& page, YLayout& grid, const char* name, const char* caption)
{
    YPanel& panel = page.Add<YPanel>(name);
    panel.SetCaption(Translate(caption), YCaptionType::Normal);
    panel.isContainer = true;
    grid.AddControl(panel);
    return panel;
}

// Gives the box a row of its own at the top of the panel, which a caller can extend through
// GetLastLayout. HearBox later finds the setting by the box's address, so names need not differ.
// With a group, the box becomes one choice among several, and its setter should act only when it
// is switched on.
YCheckBox& YSettingsWindow::AddBox(YPanel& panel, const char* name, const YString& text, std::function<bool()> get,
                                   std::function<void(bool)> set, YCheckBoxGroup* group)
{
    YCheckBox& box = panel.Add<YCheckBox>(name, YSharedContentData::FromSTML(text));
    box.SetHelpText(text);
    box.OnChange.AddHandler(*this, &YSettingsWindow::HearBox);
    if (group)
        group->Add(box);
    panel.AddLayout<YLayoutTop>().AddControl(box);
    settings_.push_back({&box, std::move(get), std::move(set)});
    return box;
}

// Asks every getter, so the boxes of a group follow the plug-in and not the last click. If no
// getter of a group is true, none of its boxes is ticked: a rampStep of 64, for example, matches
// no protection level.
void YSettingsWindow::Refresh()
{
    slope_ = editor_.GetPlugin().GetCrossoverSlope();
    for (const Setting& setting : settings_)
        setting.box->SetChecked(setting.get());
    Invalidate();
}

void YSettingsWindow::HearBox(const YOnNotifyParams& params)
{
    for (const Setting& setting : settings_) {
        if (setting.box != params.sender)
            continue;
        // A setter may open a message, as the one for surround does, and this window may be gone
        // when it returns. Then no member may be touched any more.
        const YControlWatch self = this;
        YMessageDialogWindow::Try(*this, [&] { setting.set(setting.box->IsChecked()); });
        if (!self)
            return;
        Refresh(); // it may not have been stored
        // Leaves the loop as well, since a box has just one setting. The editor is told last,
        // after this window is up to date.
        return editor_.RefreshSettings();
    }
}

void YSettingsWindow::AddGeneral(YPanel& panel)
{
    // The lambdas below outlive this method. Capturing the reference is enough, because it binds
    // to the plug-in itself and not to this local name, but the plug-in has to outlive the window.
    YArbenloAudioEffectPlugin& plugin = editor_.GetPlugin();
    AddBox(panel, "enableonlinepresetexchange",
           MakeText("Enable online preset exchange",
                    "This feature shares your presets and receives presets from other users."),
           YPluginConfiguration::GetOnlinePresetExchange, YPluginConfiguration::SetOnlinePresetExchange);
    YButton& exchange =
        panel.Add<YButton>("onlinepresetexchangenow", YSharedContentData("Exchange now!", YTextLayout::OneLine));
    exchange.layoutRatio.x = 0;
    exchange.SetHelpText(
        Translate("<name>Exchange now!</name> sends your presets to the other users and fetches theirs."));
    exchange.OnClick.AddHandler(*this, &YSettingsWindow::HearExchange);
    // The last layout is the row that AddBox has just made, so the button lands beside the
    // exchange box. Another AddBox in between would move it to a different row.
    panel.GetLastLayout()->AddControl(exchange);
    AddBox(panel, "showconfirmations",
           MakeText("Show confirmations for destructive actions",
                    "Should a confirmation window be shown when reseting settings etc.?"),
           YPluginConfiguration::GetConfirmationEnabled, YPluginConfiguration::SetConfirmationEnabled);
    AddBox(
        panel, "hqupsampling",
        MakeText("High-quality upsampling",
                 "Provides maximum quality when upsampling, but requires more CPU and induces latency."),
        [&plugin] { return plugin.IsHighQualityUpsampling(); },
        [&plugin](bool on) { plugin.SetHighQualityUpsampling(on); });
    AddBox(
        panel, "TabletMode",
        MakeText("Tablet mode", "Enables better support for tablets at the expense of worse support for mouse."),
        [] { return EditorLink.tabletMode != 0; }, YPluginConfiguration::SetTabletMode);
    AddBox(panel, "SurroundActivated",
           MakeText("Activate surround",
                    "You may disable surround for some older hosts, which do not support surround compliant plugins."),
           YPluginConfiguration::GetSurround, [this](bool on) {
               // Stored before the message appears, so the choice holds whatever becomes of the
               // window meanwhile. The message comes for switching on and off alike.
               YPluginConfiguration::SetSurround(on);
               YMessageDialogWindow::Information(
                   this,
                   Translate("Please restart your host for the settings to take effect. You may also need to make "
                             "your host rescan the plugins."));
           });
}

void YSettingsWindow::AddCrossover(YPanel& panel)
{
    YArbenloAudioEffectPlugin& plugin = editor_.GetPlugin();
    // A setter called with false does nothing, because a kind is left only by choosing another.
    // Going from Analog to Hybrid, the Hybrid setter stores the new kind, and a call for the
    // cleared Analog box would change nothing. The kind is captured by value, as the parameter is
    // gone once add returns.
    const auto add = [&](const char* name, const char* title, const char* description, Kind kind) {
        AddBox(
            panel, name, MakeText(title, description), [&plugin, kind] { return plugin.GetCrossoverKind() == kind; },
            [&plugin, kind](bool on) { on ? plugin.SetCrossoverKind(kind) : void(); }, &crossover_);
    };
    add("analogcrossover", "Analog crossover", "Minimum phase, fast, provides natural results.", Kind::Analog);
    // Made between the first and second box, so that the slope stands under the analog crossover,
    // indented by the spacer.
    YLayout& row = panel.AddLayout<YLayoutTop>();
    row.AddControl(panel.Add<YSpacer>("Spacer", YSize{32, 1}));
    YSelector& slopes = panel.Add<YSelector>("CrossoverMode");
    // The selector edits the member slope_, not the plug-in. Refresh fills it from the plug-in and
    // HearSlope carries it back.
    slopes.TakeValue(std::make_unique<YValueEnum>(&slope_, CrossoverSlopeNames));
    slopes.hasGradient = true;
    slopes.SetHelpText(
        Translate("<name>Slope</name> tells how sharply the bands are split. Steep keeps them apart, gentle "
                  "sounds more natural."));
    slopes.OnChange.AddHandler(*this, &YSettingsWindow::HearSlope);
    row.AddControl(slopes);
    add("lpcrossover", "Linear-phase crossover", "Slow, steep, induces latency.", Kind::LinearPhase);
    add("hybridcrossover", "Hybrid crossover", "Slow, steepness similar to analog crossover, induces latency.",
        Kind::Hybrid);
}

void YSettingsWindow::HearSlope(const YOnNotifyParams&)
{
    // By now the selector has put the new choice into slope_.
    editor_.GetPlugin().SetCrossoverSlope(slope_);
}

void YSettingsWindow::AddChannels(YPanel& panel)
{
    YArbenloAudioEffectPlugin& plugin = editor_.GetPlugin();
    for (int mode = 0; mode < YAudioPlugin::ChannelModeCount; ++mode) {
        AddBox(
            panel, "", GetChannelModeHelpText(mode), [&plugin, mode] { return plugin.GetChannelMode() == mode; },
            [&plugin, mode](bool on) { on ? plugin.SetChannelMode(mode) : void(); }, &channels_);
    }
    // With one or two channels the last mode cannot be chosen and there is no surround button. The
    // back of settings_ is that mode's box only as long as nothing is added after the loop.
    if (plugin.hostGroupSize <= 2) {
        settings_.back().box->SetEnabled(false);
        return;
    }
    YButton& surround =
        panel.Add<YButton>("SurroundSettings", YSharedContentData("Surround settings", YTextLayout::OneLine));
    surround.OnClick.AddHandler(*this, &YSettingsWindow::HearSurround);
    panel.AddLayout<YLayoutTop>().AddControl(surround);
}

void YSettingsWindow::HearSurround(const YOnClickParams&)
{
    // The window is a temporary that lives until ShowModal returns. Its boxes change the plug-in
    // directly, so there is nothing to collect from it afterwards.
    SurroundWindow(this, editor_.GetPlugin()).ShowModal(this);
}

void YSettingsWindow::AddProtection(YPanel& panel)
{
    // Must be static: the getters and setters below keep references to these entries long after
    // the method has returned. A smaller step means better quality and more work, from 2048 down
    // to 1.
    static constexpr struct {
        const char* name;
        const char* description;
        int step;
    } Levels[] = {{"Minimal protection", "Minimal quality, minimal CPU hit.", 2048},
                  {"Normal protection", "Normal quality, average CPU hit, usually good enough.", 256},
                  {"High protection", "High quality, higher CPU hit.", 32},
                  {"Very high protection", "Very high quality, very high CPU hit, artifacts very rare.", 8},
                  {"Extreme protection",
                   "Maximum quality, extreme CPU hit, artifacts caused only by digital audio limitations.", 1}};
    YArbenloAudioEffectPlugin& plugin = editor_.GetPlugin();
    for (const auto& level : Levels) {
        AddBox(
            panel, "", MakeText(level.name, level.description),
            [&plugin, &level] { return plugin.rampStep == level.step; },
            [&plugin, &level](bool on) { on ? void(plugin.rampStep = level.step) : void(); }, &protection_);
    }
}

void YSettingsWindow::HearExchange(const YOnClickParams&)
{
    const auto* const presets = dynamic_cast<YPresetManagerBase*>(editor_.GetPlugin().GetPresets());
    if (!presets)
        return;
    // Path, owner and address are copied here, and the work below captures copies too. It uses
    // nothing of this window, which may close while the exchange runs.
    const YPresetExchange exchange = {presets->GetPresetsFilePath(), presets->GetOwnerName(), presets->exchangeAddress};
    // Shared between the work and this method. It stays empty if Run gives no number, which
    // differs from 0, the answer when nothing new was found.
    const auto added = std::make_shared<std::optional<int>>();
    const YControlWatch self = this;
    const YStepwiseWork work = {Translate("Searching for internet connection for online preset exchange"),
                                Translate("Performing online preset exchange"), YPresetExchange::StepCount,
                                [=](YShared<int>& step) { *added = exchange.Run(step); }};
    try {
        if (!DialogLink.waitFor(*this, work))
            return;
    } catch (const YException& failure) {
        // The wait may have outlasted the window, so without it the failure is dropped silently.
        if (self)
            YMessageDialogWindow::Error(this, failure.message);
        return;
    }
    if (!self || !*added) // another exchange is under way
        return;
    // Here the number is known: 3 reports three added presets, 0 says that there are none.
    YMessageDialogWindow::Information(
        this, **added > 0 ? Format(Translate("{0} presets have been added."), **added)
                          : Translate("There are no new presets available. Note that presets are managed by our "
                                      "administrators and this is done usually once a week."));
}
