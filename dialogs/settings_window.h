#pragma once

#include "gui/panel.h"
#include "widgets/check_box.h"

#include <functional>

class YCustomEditor;

// What people rarely change: quality, crossover, channels. Everything counts at once.
class YSettingsWindow final : public YWindow {
public:
    explicit YSettingsWindow(YCustomEditor& editor);

    // The plug-in's settings have changed elsewhere.
    void Refresh() override;

private:
    // A box over a setting that has functions of its own.
    struct Setting {
        YCheckBox* box;
        std::function<bool()> get;
        std::function<void(bool)> set;
    };

    YPanel& AddPanel(YControl& page, YLayout& grid, const char* name, const char* caption);
    YCheckBox& AddBox(YPanel& panel, const char* name, const YString& text, std::function<bool()> get,
                      std::function<void(bool)> set, YCheckBoxGroup* group = nullptr);
    void AddGeneral(YPanel& panel);
    void AddCrossover(YPanel& panel);
    void AddChannels(YPanel& panel);
    void AddProtection(YPanel& panel);
    void HearBox(const YOnNotifyParams& params);
    void HearExchange(const YOnClickParams&);
    void HearSlope(const YOnNotifyParams&);
    void HearSurround(const YOnClickParams&);

    YCustomEditor& editor_;
    std::vector<Setting> settings_;
    YCheckBoxGroup crossover_;
    YCheckBoxGroup channels_;
    YCheckBoxGroup protection_;
    YShared<int> slope_ = 0;
};
