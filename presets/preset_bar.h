#pragma once

#include "gui/caption_button.h"
#include "gui/control_watch.h"
#include "gui/preset_link.h"
#include "presets/preset_manager.h"

#include <functional>
#include <memory>

class YPresetMenu;

// The preset buttons in a control's caption: the window with all presets, the previous one and the next one.
class YPresetBar final : public YEventTarget, public YPresetLink, public YWatched {
public:
    // With a menu, the preset button opens that, and only "Edit" opens the window.
    enum Buttons { OnlyWindow = 0, PreviousAndNext = 1, Random = 2, Menu = 4 };

    // The manager and the control outlive it.
    YPresetBar(YControl& control, YPresetManagerBase& manager, int buttons);
    // With a manager of its own.
    YPresetBar(YControl& control, std::unique_ptr<YPresetManagerBase> manager, int buttons);
    ~YPresetBar() override;

    YCaptionButton& GetPresetButton() const { return *presetButton_; }

    void OpenWindow() override;
    void GenerateRandomPreset() override;
    int GetCurrentIndex() const override { return manager_.GetCurrentIndex(); }

private:
    void HearPresets(const YOnItemParams<YCaptionButton*>&);
    void HearPrevious(const YOnItemParams<YCaptionButton*>&)
    {
        Load([this] { return manager_.Step(-1); });
    }
    void HearNext(const YOnItemParams<YCaptionButton*>&)
    {
        Load([this] { return manager_.Step(1); });
    }
    void HearRandom(const YOnItemParams<YCaptionButton*>&) { GenerateRandomPreset(); }
    void HearClosed(const YOnNotifyParams& params);
    // Tells why there is none: the file can't be read, or else for this reason.
    void Load(const std::function<bool()>& load,
              const char* reason = "There are no presets for this part of the plugin yet.");
    void OpenMenu();
    void HearMenu(const YOnNotifyParams&);
    void LoadPreset(const YXMLItem& preset);
    void AddPreset(int number);

    std::unique_ptr<YPresetManagerBase> ownManager_;
    YPresetManagerBase& manager_;
    YControlWatch control_;
    const bool hasMenu_;
    YCaptionButtons buttons_;
    YCaptionButton* presetButton_ = nullptr;
    std::unique_ptr<YControl> window_;
    std::unique_ptr<YPresetMenu> menu_;
};
