/*
 * Fills the plug-in's window with caption, bottom bar, meters, gains and master panel, and carries
 * settings between them and the plug-in. Several widgets edit copies such as upsampling_, slot_
 * and agc_; their handlers pass a change on, and RefreshSettings fetches the plug-in's state
 * again. A timer updates the meters and notices changes from outside. CreateContents and
 * DestroyContents enclose the life of the contents, and the raw pointers to widgets are valid just
 * between them. Menus and windows open without blocking, so members hold them; the menus and the
 * controller editor report back through OnNotified.
 */
#include "dialogs/custom_editor.h"

#include "core/data_folder.h"
#include "core/exception.h"
#include "core/format.h"
#include "core/maker.h"
#include "dialogs/channel_modes.h"
#include "dialogs/controller_editor.h"
#include "dialogs/main_menu.h"
#include "dialogs/master_panel.h"
#include "dialogs/message_dialog.h"
#include "dialogs/morph_window.h"
#include "dialogs/progress_window.h"
#include "gui/band_layouts.h"
#include "gui/grid_layout.h"
#include "gui/windows.h"
#include "plugin/configuration.h"
#include "presets/preset_gains.h"
#include "styles/style.h"
#include "values/value_list.h"
#include "widgets/button.h"
#include "widgets/menu.h"
#include "widgets/selector.h"
#include "widgets/switcher.h"

namespace {

// The lower limit for the width of the bottom bar, both when it is made and when a minimum size is
// set.
constexpr int LeastWidth = 480;
constexpr int MostUpsampling = 16;
constexpr int TickPeriod = 50;
// The index is the number of the slot: "A" is 0 and "H" is 7.
constexpr const char* SlotNames[] = {"A", "B", "C", "D", "E", "F", "G", "H"};

constexpr const char* PanicHelp =
    "<name>! button</name> resets the plugin state. You can use it to force to plugin to rereport latency to the host "
    "and to avoid any audio problems.<p>For example, some plugins having a look-ahead feature report the size of the "
    "look-ahead delay as latency, but this is unconvenient to be done everytime the look-ahead changes as it usually "
    "causes the playback to stop. So after you tweak the latency to a correct value, just click this button to make "
    "the "
    "track in time with other minimizing phasing artifacts caused by the look-ahead delay mixing with undelayed audio "
    "signal in your host.<p>Another example, if some malfunctioning plugin generates extremely high values for the "
    "input of this plugin, a potential filter in it may start generating very high values as well and as a result the "
    "playback will stop. You can just click this button to reset the plugin and the playback will start again.";

constexpr const char* FindGainHelp =
    " uses AGC (automatic gain compensation) processor to calculate ideal output gain to make the output audio {0} "
    "equal to the input level. If AGC is turned on, you can turn it off afterwards. If AGC is turned off, clicking "
    "this button will temporarily enable it. To ensure correct results, you should feed the plugin some \"universal\" "
    "signal, white noise in most cases. Note however that the resulting output gain will probably not fix all cases, "
    "and in many cases (e.g. tremolo) this is even not desired.";

constexpr const char* MetersHelp =
    "<name>Meters</name> show the level before (<reference>In</reference>) and after the processing "
    "(<reference>Out</reference>). Meter named <reference>R</reference> shows the master gain reduction. Meter named "
    "<reference>S</reference> shows the saturation reduction, the highest reduced peak. Note that the saturation may "
    "distort the sound even if no reduction as actually performed.";

// Tells how much larger the number is in a than in b: 1.5 in a and 1.2 in b give 1.25. The number
// in b must not be zero.
double GetRatio(const YXMLItem& a, const YXMLItem& b, const char* number)
{
    return a.GetAttribute(number).ToDouble() / b.GetAttribute(number).ToDouble();
}

} // namespace

// --- The window

YEditorWindow::YEditorWindow() : YWindow(nullptr, "YCrestura", "YCrestura")
{
    SetCaptionType(YCaptionType::Normal);
    savesChildrenState = false; // what they show is the plug-in's
}

void YEditorWindow::OnWindowSizeChanged()
{
    // Calling an empty std::function throws, and this one is empty until YCustomEditor's
    // constructor has set it. The same holds for onTick.
    if (onResize)
        onResize();
}

void YEditorWindow::OnTimer()
{
    if (onTick)
        onTick();
}

YCustomEditor::YCustomEditor(YArbenloAudioEffectPlugin& plugin)
    : YPluginWindow(control_, *control_.GetDescriptor()), plugin_(plugin)
{
    // The window knows neither plug-in nor host. These callbacks connect it: a new size becomes a
    // request for room, a timer event becomes a Tick.
    control_.onResize = [this] { AskForRoom(plugin_); };
    control_.onTick = [this] { Tick(); };
}

YCustomEditor::~YCustomEditor()
{
    // Makes the plug-in let go of meters_ while they still exist. Hence the plug-in has to outlive
    // its editor.
    DestroyContents();
}

void YCustomEditor::Relayout()
{
    RefreshSettings();
    // Either may be empty. Both have the same pointer type, so one loop can refresh them.
    for (const auto* const window : {&openWindow_, &controllerEditor_}) {
        if (*window)
            (*window)->Refresh();
    }
    control_.Relayout();
}

YEditorSize YCustomEditor::GetMinimumSize()
{
    const YSize size = control_.GetMinimalSize();
    return {size.width, size.height};
}

// Height and width go to different controls. The width never falls below LeastWidth: 300 becomes
// 480, while 700 stays. Without contents there is no bar, and the width is dropped.
void YCustomEditor::SetMinimumSize(YEditorSize size)
{
    control_.minimalClientSize.height = size.height;
    // The bar has the whole width; the window's own client area ends at the meters.
    if (bottomBar_)
        bottomBar_->minimalClientSize.width = std::max(size.width, LeastWidth);
}

// --- Contents

void YCustomEditor::CreateContents()
{
    const YWindowUpdateGuard guard(control_);
    // Read before anything is built, because the gains and the master panel are made for this kind
    // of control.
    kind_ = static_cast<YValueControlKind>(YPluginConfiguration::GetEditorMode(plugin_.defaultEditorMode));
    control_.SetHelpText(LoadDocumentation("YCrestura"));
    AddCaption();
    // The order decides who gets which room. The bar comes before the meters, so it runs below
    // them across the whole window; gains and master panel share what is left.
    AddBottomBar();
    AddMeters();
    AddGains();
    AddMasterPanel();
    // Replaces the provisional contents of the widgets, such as the text of the channel mode
    // button, so it has to follow all the Add methods.
    RefreshSettings();
    // The plug-in gets the meters when all of them have been added, and the timer starts after
    // that, so that the first Tick finds everything in place.
    plugin_.SetMeters(&meters_);
    control_.SetTimer(TickPeriod);
    control_.ResetSizeCache(); // these may be other controls than the last ones
}

void YCustomEditor::DestroyContents()
{
    // First the plug-in forgets the meters and the timer stops. Otherwise either could reach for
    // controls that are deleted below.
    plugin_.SetMeters(nullptr);
    control_.StopTimer();
    const YWindowUpdateGuard guard(control_);
    // These objects work with the window or its children, so they go before DeleteChildren.
    openWindow_.reset();
    controllerEditor_.reset();
    mainMenu_.reset();
    channelModeMenu_.reset();
    presetBar_.reset();
    gains_.reset();
    // RefreshSettings and SetMinimumSize test these pointers and may be called without contents.
    // Left as they are, they would point to deleted controls.
    bottomBar_ = nullptr;
    masterPanel_ = nullptr;
    upsamplingSwitcher_ = nullptr;
    slotSelector_ = nullptr;
    channelModeButton_ = nullptr;
    control_.DeleteChildren();
    control_.DeleteLayouts();
    captionButtons_.reset();
}

// --- The caption

void YCustomEditor::AddCaption()
{
    control_.SetCaptionButtons(YControl::HelpButton); // the rest is the host's
    control_.SetCaptionContent(YSharedContentData::FromSTML(
        Format("<p singleline=1>{0} <normal>({1})", CresturaIdentity.name, CresturaIdentity.version)));
    // The cast gives null for another kind of preset manager, and for none. The editor then simply
    // has no preset bar.
    if (auto* const presets = dynamic_cast<YPresetManagerBase*>(plugin_.GetPresets())) {
        presets->exchangeAddress = PresetExchangeAddress;
        presetBar_ = std::make_unique<YPresetBar>(control_, *presets, YPresetBar::PreviousAndNext);
        presetBar_->GetPresetButton().helpText = LoadDocumentation("FPresets");
    }
    captionButtons_ = std::make_unique<YCaptionButtons>(control_);
    captionButtons_->AddSwitch(
        "Bypass", {Translate("Bypass"), YTextLayout::OneLine}, &plugin_.bypass,
        Translate("<name>Bypass</name> lets the sound through untouched, in time with the processed one. Use it to "
                  "compare, at equal loudness: the louder one always seems better."),
        *this, &YCustomEditor::HearBypass);
    YContentData panic;
    panic.SetText("!");
    panic.textFlags = YTextLayout::OneLine;
    panic.font = YStdFont::Bold;
    captionButtons_->Add("Panic", std::move(panic), Translate(PanicHelp), *this, &YCustomEditor::HearPanic);
    // The text is provisional; RefreshSettings puts in the real mode. The button is remembered for
    // that purpose.
    channelModeButton_ =
        &captionButtons_->Add("ChannelMode", {"L+R", YTextLayout::OneLine}, LoadDocumentation("FChannelMode"), *this,
                              &YCustomEditor::HearChannelMode);
    captionButtons_
        ->Add("settings", {Translate("Settings"), YTextLayout::OneLine}, LoadDocumentation("FPluginSettings"), *this,
              &YCustomEditor::HearSettings)
        .hasSpaceBefore = true;
}

void YCustomEditor::HearBypass(const YOnItemParams<YCaptionButton*>&)
{
    // The switch is bound to plugin_.bypass and has already changed it, so what remains is telling
    // the host.
    plugin_.SendBypassAutomation(plugin_.bypass);
}

void YCustomEditor::HearPanic(const YOnItemParams<YCaptionButton*>&)
{
    // The reset comes first, so that the latency reported next is that of the restarted
    // processing.
    plugin_.InitProcessing();
    plugin_.ReportLatencyAgain();
}

// --- The bar at the bottom

YControl& YCustomEditor::AddButton(YControl& parent, YLayout& row, const char* name, const YSharedContentData& content,
                                   ClickHandler handler, const YString& help)
{
    YButton& button = parent.Add<YButton>(name, content);
    // Keeps the button at its own width instead of giving it a share of the spare room.
    button.layoutRatio.x = 0;
    button.SetHelpText(help);
    button.OnClick.AddHandler(*this, handler);
    row.AddControl(button);
    return button;
}

void YCustomEditor::AddBottomBar()
{
    YContainer& bar = control_.Add<YContainer>("container");
    bottomBar_ = &bar;
    bar.layoutRatio.y = 0;
    bar.minimalClientSize.width = LeastWidth;
    control_.AddLayout<YLayoutBottom>().AddControl(bar);
    YLayout& row = bar.AddLayout<YLayoutTop>();

    // Edits the copy upsampling_, not the plug-in, which hears of it in HearUpsampling. The format
    // shows 4 as "4x".
    auto upsampling = std::make_unique<YValueNumber<int>>(&upsampling_, 1, MostUpsampling);
    upsampling->defaultValue = 1;
    upsampling->format = "{0}x";
    upsamplingSwitcher_ = &bar.Add<YSwitcher>("upsampling");
    upsamplingSwitcher_->TakeValue(std::move(upsampling));
    upsamplingSwitcher_->OnChange.AddHandler(*this, &YCustomEditor::HearUpsampling);
    upsamplingSwitcher_->SetHelpText(LoadDocumentation("FUpsampling"));
    AddLabeledControl(bar, {Translate("Upsampling"), YTextLayout::OneLine}, *upsamplingSwitcher_);
    upsamplingSwitcher_->layoutRatio.x = 0;
    upsamplingSwitcher_->minimalClientSize.width = 26; // beside its arrows

    // AddButton answers a YControl, but what it creates is a YButton, so the cast holds. It is
    // needed for the members that make a switch of it.
    auto& agc = static_cast<YButton&>(
        AddButton(bar, row, "AGC", {"AGC", YTextLayout::OneLine}, &YCustomEditor::HearAGC, LoadDocumentation("FAGC")));
    agc.isSwitchable = true;
    // A click flips agc_, and HearAGC hands the new state to the plug-in. RefreshSettings writes
    // the field in the other direction.
    agc.BindSwitched(&agc_);
    // Shares its handler with the Auto button of AddGains. The help texts have a common body, too,
    // with "loudness" filled in here and "level" there.
    if (plugin_.AddOutputGain(1))
        AddButton(bar, row, "SetAGC", {Translate("Set"), YTextLayout::OneLine}, &YCustomEditor::HearFindGain,
                  "<name>Set button</name>" + Format(Translate(FindGainHelp), "loudness"));
    AddSlots(bar, row);
    AddButton(bar, row, "copy", YStdIcon::ClipboardCopy, &YCustomEditor::HearCopy,
              Translate("<name><img icon=clipboardcopy> button</name> copies current settings to clipboard. Other "
                        "presets and upsampling settings are not copied."));
    AddButton(bar, row, "paste", YStdIcon::ClipboardPaste, &YCustomEditor::HearPaste,
              Translate("<name><img icon=clipboardpaste> button</name> pastes settings from clipboard into current "
                        "preset."));
}

void YCustomEditor::AddSlots(YControl& bar, YLayout& row)
{
    slotSelector_ = &bar.Add<YSelector>("presets");
    slotSelector_->SetFont(YStdFont::Bold);
    // The selector writes the index of the chosen letter into slot_, from where HearSlot reads it.
    slotSelector_->TakeValue(std::make_unique<YValueList>(&slot_, SlotNames));
    slotSelector_->OnChange.AddHandler(*this, &YCustomEditor::HearSlot);
    slotSelector_->SetHelpText(LoadDocumentation("FAHPresets"));
    row.AddControl(*slotSelector_);
    AddButton(
        bar, row, "AH", {"A/B", YTextLayout::OneLine}, &YCustomEditor::HearCompare,
        Translate("<name>A/B button</name> switches between this and previous preset. You can do the same thing by "
                  "clicking on particular preset, but this makes it easier letting you close your eyes and listen, "
                  "hence avoiding prejudice."));
    AddButton(bar, row, "Morph", YStdIcon::Arrow, &YCustomEditor::HearMorph, LoadDocumentation("FAHMorphing"));
}

void YCustomEditor::HearUpsampling(const YOnNotifyParams&)
{
    plugin_.SetUpsamplingFactor(upsampling_);
}

void YCustomEditor::HearAGC(const YOnClickParams&)
{
    plugin_.SetAGC(agc_);
}

// Listens to all presets, one after another, and stores each of them with its gain.
void YCustomEditor::ProcessPresets()
{
    auto* const presets = dynamic_cast<YPresetManagerBase*>(plugin_.GetPresets());
    // Set up before the question, because the editor may be closed while a dialog or the long work
    // is running. The watch then turns false, and nothing of this object may be touched any more.
    const YControlWatch window = &control_;
    const YString question = Translate("Are you sure you want to adjust the output gain of all presets?");
    // The order matters: without presets nobody is asked, and the window is tested after the
    // answer, since it may have gone in the meantime.
    if (!presets || !YMessageDialogWindow::Question(&control_, question, true) || !window)
        return;
    YProgressWindow progress(&control_, Translate("Processing presets"), 0, 1);
    progress.ShowModeless(&control_);
    try {
        AdjustPresetGains(plugin_, *presets, progress);
    } catch (const YException& exception) {
        // Uses the watch instead of control_, which may not exist by now. Without a window the
        // message is dropped.
        if (window)
            YMessageDialogWindow::Error(window, exception.message);
    }
}

void YCustomEditor::HearFindGain(const YOnClickParams&)
{
    constexpr int AllPresets = platform::ControlKey | platform::AltKey | platform::ShiftKey;
    // All three keys have to be down for the long way through all presets. Two of them are not
    // enough, because the masked bits must equal the whole mask; further keys don't matter.
    if ((YControl::GetModifierKeys() & AllPresets) == AllPresets)
        return ProcessPresets();
    YProgressWindow progress(&control_, Translate("Computing optimal output gain using AGC"), 0, 1);
    progress.ShowModeless(&control_);
    if (!plugin_.FindOutputGain(progress)) // the editor may be gone, too
        return;
    // For the host it is a touch of the knob.
    if (YAutomationAdapter* const gain = plugin_.GetOutputGain().customParameter) {
        // The new gain is sent between the begin and the end of a gesture, as hosts expect of a
        // control that somebody moves by hand. A gain without a customParameter is not sent.
        gain->BeginGesture(0);
        gain->SendAllAutomation();
        gain->EndGesture(0);
    }
}

void YCustomEditor::HearSlot(const YOnNotifyParams&)
{
    // Choosing "C" arrives here as slot 2.
    plugin_.OnChangePreset(slot_);
}

void YCustomEditor::HearCompare(const YOnClickParams&)
{
    // Goes through the selector rather than straight to the plug-in, so that the letter shown and
    // the slot in use change together, by way of HearSlot.
    slotSelector_->SetSelection(plugin_.GetSlotToCompare(), true);
}

void YCustomEditor::HearPaste(const YOnClickParams&)
{
    // Clipboard contents that the plug-in doesn't take are reported to people instead of being
    // ignored.
    if (!plugin_.PasteSettings())
        TellOfForeignSettings(control_);
}

void YCustomEditor::HearMorph(const YOnClickParams&)
{
    MorphPresets(*this);
}

// --- Meters

void YCustomEditor::AddMeters()
{
    YContainer& panel = control_.Add<YContainer>("Meters");
    panel.SetHelpText(MetersHelp);
    panel.layoutRatio.x = 0;
    panel.hasExactSize = true;
    panel.AddLayout<YLayoutOccupyBorder>(0, 0, 0, 4);
    YLayout& row = panel.AddLayout<YLayoutHorizontal>();
    // The order of these calls is the order in the row, with a scale at both ends. The scales are
    // not made through meters_, for they show no level that has to be updated.
    row.AddControl(YPeakMeter::AddAxisdB(panel, false));
    row.AddControl(meters_.AddPeakMeter(panel, YPeakMeter::Input, "In"));
    row.AddControl(meters_.AddPeakMeter(panel, YPeakMeter::Output, "Out"));
    row.AddControl(meters_.AddGainReductionMeter(panel, YPeakMeter::Reduction, "R", YStdColor::Blue));
    row.AddControl(meters_.AddGainReductionMeter(panel, YPeakMeter::Saturation, "S", YStdColor::Red));
    row.AddControl(YPeakMeter::AddAxisdB(panel, true));
    control_.AddLayout<YLayoutRight>().AddControl(panel);
}

void YCustomEditor::Tick()
{
    meters_.UpdateAll();
    // These three can change without a click in this window, for instance when the host automates
    // the bypass, so they are compared at each tick.
    const std::tuple now(plugin_.bypass, plugin_.masterEnabled, plugin_.GetCurrentSlot());
    // Stores the new state and compares the old one in a single step. Going from slot 0 to 1
    // refreshes once; at the next tick both sides are equal again.
    if (std::exchange(shown_, now) != now)
        RefreshSettings();
    TellOfStyle(); // the editor may be gone behind it
}

// People who see another style than theirs learn why, once they see it.
void YCustomEditor::TellOfStyle()
{
    // Has to be asked before the message is taken: a hidden window would use it up, and nobody
    // would have read it.
    if (!control_.GetDescriptor()->IsVisible())
        return;
    if (const YString message = YStyle::Of(control_).TakeLoadMessage(); !message.IsEmpty())
        YMessageDialogWindow::Error(&control_, message);
}

// --- Gains

void YCustomEditor::AddGains()
{
    YLayoutGrid& grid = control_.AddLayout<YLayoutGrid>(4, 0);
    gains_ = std::make_unique<YGainControls>(plugin_, control_, kind_);
    gains_->AddInputAndOutput(grid);
    // The grid is filled in the order of the calls, which places this button after input and
    // output and before the temporary gain and the slope.
    AddButton(control_, grid, "Auto", {Translate("Auto"), YTextLayout::OneLine}, &YCustomEditor::HearFindGain,
              "<name>Auto button</name>" + Format(Translate(FindGainHelp), "level"));
    gains_->AddTemporaryAndSlope(grid);
}

// --- The master

void YCustomEditor::AddMasterPanel()
{
    auto& container = control_.Add<YContainer>("PluginParametersContainer");
    control_.SetClientControl(&container);
    // Belongs to the container, its parent, and goes with it in DeleteChildren. The pointer kept
    // here doesn't own it.
    masterPanel_ = new YMasterPanel(&container, plugin_, kind_);
    container.AddLayout<YLayoutBottom>().AddControl(*masterPanel_);
}

// --- Settings

void YCustomEditor::RefreshSettings()
{
    // The fields are filled before any widget is refreshed, since upsampling_, slot_ and agc_ are
    // what the widgets show. Each widget is tested, as this may run without contents.
    upsampling_ = plugin_.GetUpsamplingFactor();
    slot_ = plugin_.GetCurrentSlot();
    agc_ = plugin_.IsAGC();
    if (upsamplingSwitcher_)
        upsamplingSwitcher_->Refresh();
    if (slotSelector_)
        slotSelector_->Refresh();
    if (gains_)
        gains_->Refresh();
    if (masterPanel_)
        masterPanel_->UpdateMasterEnabled();
    const YString mode = GetChannelModeText(plugin_.GetChannelMode()).shortName;
    // A new text may need another width, hence the new layout, but just when the text differs. It
    // is the window's Relayout on purpose: the editor's own one calls RefreshSettings again.
    if (channelModeButton_ && !(channelModeButton_->content->text == mode)) {
        channelModeButton_->content = {mode, YTextLayout::OneLine};
        control_.Relayout();
    }
    // The caption's switches are not refreshed one by one above; a bypass that the host has
    // changed appears with this redraw.
    control_.Invalidate();
}

void YCustomEditor::HearChannelMode(const YOnItemParams<YCaptionButton*>&)
{
    // The menu outlives this method, which returns before anything is chosen. Opening it again
    // replaces the last one.
    channelModeMenu_ = std::make_unique<YMenu>(&control_);
    // The items are added in the order of the modes and have the mode as their id, so position and
    // id are the same number. The two lines after the loop depend on that.
    for (int mode = 0; mode < YAudioPlugin::ChannelModeCount; ++mode)
        channelModeMenu_->Append<YMenuItem>(YSharedContentData::FromSTML(GetChannelModeHelpText(mode)), mode);
    // Surround can be chosen from three channels on; with hostGroupSize at 2 it stays visible but
    // disabled.
    channelModeMenu_->GetItem(YAudioPlugin::Surround).isEnabled = plugin_.hostGroupSize > 2;
    channelModeMenu_->SetSelectedIndex(plugin_.GetChannelMode());
    channelModeMenu_->OnNotified.AddHandler(*this, &YCustomEditor::HearChannelModeMenu);
    channelModeMenu_->ShowModeless(&control_);
}

void YCustomEditor::HearChannelModeMenu(const YOnNotifyParams&)
{
    // A negative id means that the menu was closed without a choice. Zero is a mode like the
    // others.
    if (channelModeMenu_->chosenId < 0)
        return;
    plugin_.SetChannelMode(channelModeMenu_->chosenId);
    // Tick doesn't watch the channel mode, so the button gets its new text from here.
    RefreshSettings();
}

void YCustomEditor::HearSettings(const YOnItemParams<YCaptionButton*>&)
{
    mainMenu_ = MakeMainMenu(*this);
    mainMenu_->OnNotified.AddHandler(*this, &YCustomEditor::HearMainMenu);
    mainMenu_->ShowModeless(&control_);
}

void YCustomEditor::HearMainMenu(const YOnNotifyParams&)
{
    RunMainMenuCommand(*this, mainMenu_->chosenId);
}

void YCustomEditor::ShowWindow(std::unique_ptr<YControl> window)
{
    // The assignment destroys the window shown before, so there is one of this kind at a time. The
    // controller editor has its own member and may stay open beside it.
    openWindow_ = std::move(window);
    openWindow_->ShowModeless(&control_);
}

void YCustomEditor::EditControllers()
{
    auto window = std::make_unique<YControllerEditor>(&control_, plugin_);
    // Connected while the pointer still has the concrete type, before it goes into the member.
    window->OnNotified.AddHandler(*this, &YCustomEditor::HearControllersClosed);
    controllerEditor_ = std::move(window);
    controllerEditor_->ShowModeless(&control_);
}

// Or replaced by the next one.
void YCustomEditor::HearControllersClosed(const YOnNotifyParams& params)
{
    // When a new editor replaces an old one, unique_ptr stores the new pointer before it deletes
    // the old object. A late notification from the old one therefore doesn't match, and the new
    // editor stays. The closed one is destroyed and not just hidden, because it learns as long as
    // it exists.
    if (params.sender == controllerEditor_.get())
        controllerEditor_.reset();
}

// All editors of this process share the style, and each asks its host for the size that it needs now. They go back to
// the stored one when the new one can't be stored.
void YCustomEditor::EditStyle()
{
    // The dialog may outlast this editor. After it, the rest works with the shared style and local
    // objects, and the one line that needs a member tests the watch first.
    const YControlWatch window = &control_;
    YStyle& style = YStyle::Of(control_);
    // Taken before the dialog opens. It serves to find out whether anything changed, and as the
    // state to go back to.
    YXMLItem before("StyleConfiguration");
    style.SaveConfiguration(before);
    style.EditConfiguration(&control_);
    if (window)
        AskForRoom(plugin_);
    YXMLItem configuration("StyleConfiguration");
    style.SaveConfiguration(configuration);
    // Unchanged, it stays as it is: people may have reset it for the next start.
    if (configuration.SaveToString() == before.SaveToString())
        return;
    try {
        configuration.SaveToFile(GetDataFilePath("Style.cfg"));
    } catch (const YException&) {
        // The old style is loaded first, then its users are laid out by old size over new: if
        // ResizeX went from 1 to 1.25, the factor is 0.8 and the windows shrink back. Throwing
        // again leaves the message to the caller.
        style.LoadConfiguration(before);
        YWindows::Require().RelayoutStyleUsers(
            style, {GetRatio(before, configuration, "ResizeX"), GetRatio(before, configuration, "ResizeY")});
        throw;
    }
}

std::unique_ptr<YPluginEditor> MakePluginEditor(YAudioPlugin& plugin)
{
    // The cast is not checked, so plugin must really be a YArbenloAudioEffectPlugin. The caller
    // owns the editor and has to destroy it before the plug-in.
    return std::make_unique<YCustomEditor>(static_cast<YArbenloAudioEffectPlugin&>(plugin));
}
