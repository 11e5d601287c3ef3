/*
 * Shows the master effect's parameters and lets its settings be copied, pasted, reset, switched on
 * and off, or taken from presets. Presets and the clipboard go through the same pair,
 * StorePresetData and LoadPresetData, so both carry the same XML. The panel keeps a reference to
 * the adapter and gives the switch a pointer into it, so the adapter must outlive the panel.
 */
#include "dialogs/master_panel.h"

#include "core/clipboard.h"
#include "core/format.h"
#include "dialogs/message_dialog.h"

namespace {

// Copying and pasting must register the same name, or the paste won't find what was copied.
constexpr const char* ClipboardFormat = "YAudioPluginSettings";

} // namespace

void TellOfForeignSettings(YControl& owner)
{
    YMessageDialogWindow::Information(&owner, Translate("The clipboard holds settings of another part of the plugin."));
}

YMasterPanel::YMasterPanel(YControl* parent, YAudioEffectPluginToAudioPluginMultiBandAdapter& plugin,
                           YValueControlKind kind)
    : YPluginParameters(parent, "MasterPluginParameters", true), plugin_(plugin)
{
    YPluginHost& host = plugin.GetMasterHost();
    SetCaption(host.name, YCaptionType::Normal);
    SetHelpText(Translate("<name>" + host.name +
                          "  panel</name> contains parameters of the master effect performed after the bands are "
                          "processed and the signal is mixed back together."));
    buttons_.Add(
        "copy", YStdIcon::ClipboardCopy,
        Translate("<name><img icon=clipboardcopy> button</name> copies settings of selected band or master into system "
                  "clipboard, so you can paste it somewhere."),
        *this, &YMasterPanel::HearCopy);
    buttons_.Add(
        "paste", YStdIcon::ClipboardPaste,
        Translate(
            "<name><img icon=clipboardpaste> button</name> pastes settings of selected band or master from system "
            "clipboard."),
        *this, &YMasterPanel::HearPaste);
    buttons_.Add("reset", {Translate("Reset"), YTextLayout::OneLine},
                 Translate("<name>Reset button</name> loads default settings to selected band or master."), *this,
                 &YMasterPanel::HearReset);
    presetBar_ = std::make_unique<YPresetBar>(
        *this, std::make_unique<YPresetManagerBase>(*this, plugin.pluginName, YPresetManagerBase::File::Shared),
        YPresetBar::PreviousAndNext);
    // The switch gets the address of the plug-in's flag, and HearEnable then only brings the panel
    // into line with it.
    buttons_.AddSwitch("Enable", YStdIcon::Enable, &plugin.masterEnabled,
                       Translate("<name><img icon=enable> button</name> enables or disables the effect."), *this,
                       &YMasterPanel::HearEnable);

    SetPlugin(&host, kind);
    // Parameter changes made in this panel are passed on to the adapter, whatever the index of the
    // parameter.
    onChange = [this](int) { plugin_.OnBandParametersChanged(); };
    // Takes over the present state, as no click has done so yet.
    UpdateMasterEnabled();
}

// Reads the flag afresh from the plug-in, which makes it fit for the switch as well as for changes
// from outside.
void YMasterPanel::UpdateMasterEnabled()
{
    enablesChildren = plugin_.masterEnabled;
    Invalidate();
}

// --- Its settings

bool YMasterPanel::StorePresetData(YXMLItem& item)
{
    plugin_.GetMasterHost().GetPlugin()->SaveToXML(item);
    return true;
}

// False means that the settings weren't taken; HearPaste turns that into a message.
bool YMasterPanel::LoadPresetData(const YXMLItem& item)
{
    return plugin_.LoadMasterSettings(item);
}

bool YMasterPanel::IsOwnPreset(const YXMLItem& settings) const
{
    // Settings of any other kind are refused.
    return GetSettingsKind(settings) == YSettingsKind::Master;
}

void YMasterPanel::HearCopy(const YOnItemParams<YCaptionButton*>&)
{
    YXMLItem item("Settings");
    StorePresetData(item);
    item.SaveToClipboard(YClipboard::RegisterFormat(ClipboardFormat));
}

// Tells two failures apart: a clipboard that can't be read as our format is passed over in
// silence, while settings that are readable but refused get a message.
void YMasterPanel::HearPaste(const YOnItemParams<YCaptionButton*>&)
{
    YXMLItem item;
    try {
        item.LoadFromClipboard(YClipboard::RegisterFormat(ClipboardFormat));
    } catch (const YException&) {
        return; // nothing of ours was copied
    }
    // Outside the try block, so that an exception from loading isn't mistaken for an empty
    // clipboard.
    if (!LoadPresetData(item))
        TellOfForeignSettings(*this);
}

void YMasterPanel::HearReset(const YOnItemParams<YCaptionButton*>&)
{
    // Confirm checks that the panel still exists after its question, before it runs the lambda
    // that uses it.
    YMessageDialogWindow::Confirm(*this, Translate("Are you sure you want to reset the saturation settings?"),
                                  [this] { plugin_.ResetMaster(); });
}
