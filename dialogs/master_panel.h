#pragma once

#include "dialogs/parameter_panel.h"
#include "plugin/multiband_adapter.h"
#include "plugin/plugin_presets.h"
#include "presets/preset_bar.h"

// The clipboard is shared: what was copied may not fit where it is pasted.
void TellOfForeignSettings(YControl& owner);

// The panel of the master's parameters, with buttons for its settings.
class YMasterPanel final : public YPluginParameters, public YPresetTarget {
public:
    YMasterPanel(YControl* parent, YAudioEffectPluginToAudioPluginMultiBandAdapter& plugin, YValueControlKind kind);

    // After a change from outside.
    void UpdateMasterEnabled();

private:
    bool StorePresetData(YXMLItem& item) override;
    bool LoadPresetData(const YXMLItem& item) override;
    bool IsOwnPreset(const YXMLItem& settings) const override;

    void HearCopy(const YOnItemParams<YCaptionButton*>&);
    void HearPaste(const YOnItemParams<YCaptionButton*>&);
    void HearReset(const YOnItemParams<YCaptionButton*>&);
    void HearEnable(const YOnItemParams<YCaptionButton*>&) { UpdateMasterEnabled(); }

    YAudioEffectPluginToAudioPluginMultiBandAdapter& plugin_;
    YCaptionButtons buttons_ = YCaptionButtons(*this);
    std::unique_ptr<YPresetBar> presetBar_;
};
