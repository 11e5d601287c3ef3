#include "dialogs/master_panel.h"

#include "core/clipboard.h"
#include "core/format.h"
#include "dialogs/message_dialog.h"
#include "plugin/configuration.h"

namespace {

constexpr const char* ClipboardFormat = "YAudioPluginSettings";

} // namespace

YMasterPanel::YMasterPanel(YControl* parent, YAudioEffectPluginToAudioPluginMultiBandAdapter& plugin,
                           YValueControlKind kind)
    : YPluginParameters(parent, "MasterPluginParameters", true), plugin_(plugin)
{
    YPluginHost& host = plugin.GetMasterHost();
    SetCaption(host.name, YCaptionType::Normal);
    SetHelpText(Translate("<name>" + host.name +
                          "  panel</name> contains parameters of the master effect performed after the bands are "
                          "processed and the signal is mixed back together."));
    AddButton("copy", YStdIcon::ClipboardCopy,
              "<name><img icon=clipboardcopy> button</name> copies settings of selected band or master into system "
              "clipboard, so you can paste it somewhere.",
              &YMasterPanel::HearCopy);
    AddButton("paste", YStdIcon::ClipboardPaste,
              "<name><img icon=clipboardpaste> button</name> pastes settings of selected band or master from system "
              "clipboard.",
              &YMasterPanel::HearPaste);
    AddButton("reset", {Translate("Reset"), YTextLayout::OneLine},
              "<name>Reset button</name> loads default settings to selected band or master.", &YMasterPanel::HearReset);
    presetBar_ = std::make_unique<YPresetBar>(
        *this, std::make_unique<YPresetManagerBase>(*this, plugin.pluginName, YSettingsKind::Master),
        YPresetBar::PreviousAndNext);
    buttons_.push_back(std::make_unique<YCaptionButton>("Enable", YStdIcon::Enable, true, &plugin.masterEnabled));
    YCaptionButton& enable = *buttons_.back();
    enable.helpText = Translate("<name><img icon=enable> button</name> enables or disables the effect.");
    enable.OnClick.AddHandler(*this, &YMasterPanel::HearEnable);
    AddHintSource(enable);

    SetPlugin(&host, kind);
    onChange = [this](int) { plugin_.OnBandParametersChanged(); };
    onGesture = [&host](int index, bool begins) {
        if (YAutomationAdapter* const parameter = host.parameters.Find(index))
            begins ? parameter->BeginGesture(0) : parameter->EndGesture(0);
    };
    UpdateMasterEnabled();
}

YMasterPanel::~YMasterPanel()
{
    ClearHintSources();
}

YCaptionButton& YMasterPanel::AddButton(const char* name, const YSharedContentData& content, const char* help,
                                        void (YMasterPanel::*handler)(const YOnItemParams<YCaptionButton*>&))
{
    YCaptionButton& button = *buttons_.emplace_back(std::make_unique<YCaptionButton>(name, content));
    button.helpText = Translate(help);
    button.OnClick.AddHandler(*this, handler);
    AddHintSource(button);
    return button;
}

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

bool YMasterPanel::LoadPresetData(const YXMLItem& item)
{
    return plugin_.LoadMasterSettings(item);
}

void YMasterPanel::HearCopy(const YOnItemParams<YCaptionButton*>&)
{
    YXMLItem item("Settings");
    StorePresetData(item);
    item.SaveToClipboard(YClipboard::RegisterFormat(ClipboardFormat));
}

void YMasterPanel::HearPaste(const YOnItemParams<YCaptionButton*>&)
{
    YXMLItem item;
    try {
        item.LoadFromClipboard(YClipboard::RegisterFormat(ClipboardFormat));
    } catch (const YException&) {
        return; // nothing of ours was copied
    }
    if (!LoadPresetData(item))
        YMessageDialogWindow::Information(this,
                                          Translate("The clipboard holds settings of another part of the plugin."));
}

void YMasterPanel::HearReset(const YOnItemParams<YCaptionButton*>&)
{
    const YControlWatch self = this;
    if (YPluginConfiguration::GetConfirmationEnabled()) {
        bool neverAgain = false;
        const bool isSure = YMessageDialogWindow::Question(
            this, Translate("Are you sure you want to reset the band settings?"), neverAgain, true);
        if (!self || !isSure)
            return;
        if (neverAgain)
            YPluginConfiguration::SetConfirmationEnabled(false);
    }
    plugin_.ResetMaster();
}
