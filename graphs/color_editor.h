#pragma once

#include "graphs/color_field.h"
#include "gui/caption_button.h"
#include "gui/panel.h"
#include "gui/preset_link.h"
#include "plugin/plugin_presets.h"
#include "widgets/check_box.h"

#include <memory>
#include <vector>

class YControlValue;
class YEdit;

// Edits one colour in several ways at once: fields, sliders, digits, quick colours and presets.
class YColorEditor final : public YPanel, public YPresetTarget {
public:
    explicit YColorEditor(YControl* parent, const YString& name = {}, YColor color = YColor(255, 255, 255));
    ~YColorEditor() override;

    YColor GetEditedColor() const;
    // Black keeps hue and saturation as they were, and grey keeps the hue.
    void SetColor(YColor color);
    // Those that were typed count, also without Return.
    void TakeDigits();

    void LoadFromXml(const YXMLItem& element) override;
    bool SaveState(YXMLItem& element) override;
    void LoadState(const YXMLItem& element) override;
    void Paint(YDrawer& drawer) override;

    bool StorePresetData(YXMLItem& item) override;
    bool LoadPresetData(const YXMLItem& item) override;
    bool IsOwnPreset(const YXMLItem& settings) const override;
    bool HasNamedPresets() const override { return false; }
    bool DrawPresetPicture(const YXMLItem& preset, YBitmap& picture) const override;

private:
    using Handler = void (YColorEditor::*)(const YOnNotifyParams&);
    void AddQuickColors();
    void AddCaptionButtons();
    void AddSlider(YLayout& grid, const char* name, YShared<int>& channel, Handler handler);
    YColor::HSV GetHSV() const { return {hue_, saturation_, value_}; }
    void TakeHSV(const YColor::HSV& hsv);
    // All controls show the colour; whoever listens hears of it.
    void Show();
    void Tell();

    void HearChannel(const YOnNotifyParams&);
    void HearHSV(const YOnNotifyParams&);
    void HearField(const YOnNotifyParams&);
    void HearQuickColor(const YOnClickParams& params);
    void HearDigits(const YOnNotifyParams&);
    void HearChoice(const YOnNotifyParams&);
    void HearCopy(const YOnItemParams<YCaptionButton*>&);
    void HearPaste(const YOnItemParams<YCaptionButton*>&);

    YShared<int> red_ = 255;
    YShared<int> green_ = 255;
    YShared<int> blue_ = 255;
    YShared<int> alpha_ = 255;
    // What was chosen by these stays as it was chosen: not every colour leads back to them.
    YShared<int> hue_ = 0;
    YShared<int> saturation_ = 0;
    YShared<int> value_ = 255;

    YCaptionButtons captionButtons_ = YCaptionButtons(*this);
    std::unique_ptr<YPresetLink> presets_;
    YColorEditorField* field_ = nullptr;
    YEdit* digits_ = nullptr;
    std::vector<YControl*> sliders_;
    std::vector<YCheckBox*> choices_;
    YCheckBoxGroup choice_;
};
