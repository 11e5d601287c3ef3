#pragma once

#include "gui/panel.h"
#include "gui/preset_link.h"
#include "plugin/plugin_presets.h"
#include "streams/xml_item.h"
#include "values/value_ref.h"

#include <functional>
#include <memory>

class YBaseStyle;
class YListBox;
class YResourceContainer;
class YTexturedStyle;

// Changes the look of a style: its main colours, with presets of them, and the definition that it paints with. What is
// changed shows at once in all windows; only "OK" keeps it.
class YBaseStyleConfiguration : public YWindow, public YPresetTarget {
public:
    YBaseStyleConfiguration(YControl* owner, YBaseStyle& style, bool withOwnControls = true);
    ~YBaseStyleConfiguration() override;

    int ShowModal(YControl* owner) override;
    bool HasChanged() const { return hasChanged_; }

    bool StorePresetData(YXMLItem& item) override;
    bool LoadPresetData(const YXMLItem& item) override;
    bool IsOwnPreset(const YXMLItem& settings) const override;
    bool HasNamedPresets() const override { return false; }
    bool DrawPresetPicture(const YXMLItem& preset, YBitmap& picture) const override;

protected:
    // With the presets in the panel's caption.
    void AddColors(YControl& panel, int colorsInRow);
    // The present definition with these colours and this scale.
    void Apply(const YXMLItem& configuration);
    // The style is another one now. The sizes of windows grow and shrink with its scale.
    void ShowStyle();

private:
    void ApplyMainColors();
    void HearColor(const YOnNotifyParams&);
    void HearLoadDefinition(const YOnClickParams&);
    void HearSaveDefinition(const YOnClickParams&);

    YBaseStyle& style_;
    bool hasChanged_ = false;
    YPointF shownScale_;
    std::unique_ptr<YPresetLink> presets_;
    // What the window found.
    YXMLItem configuration_;
    std::shared_ptr<YResourceContainer> package_;
};

// Chooses among the styles that there are, and how large everything is.
class YTexturedStyleConfiguration final : public YBaseStyleConfiguration {
public:
    YTexturedStyleConfiguration(YControl* owner, YTexturedStyle& style);

private:
    void AddStyles();
    void AddSize();
    void SelectPresentStyle();
    void ApplySize();
    // Changes the style, unless this window wouldn't fit the screen any more.
    void Try(const std::function<void(YXMLItem&)>& change);
    bool FitsScreen();
    void HearStyle(const YOnNotifyParams&);
    void HearDragBegin(const YOnNotifyParams&) { isDragged_ = true; }
    void HearDragEnd(const YOnNotifyParams&);
    void HearSize(const YOnNotifyParams&);

    YTexturedStyle& style_;
    YListBox* styles_ = nullptr;
    YShared<double> scaleX_;
    YShared<double> scaleY_;
    bool isDragged_ = false;
};

// Lets people change the editor's style.
void AddStyleWindow();
