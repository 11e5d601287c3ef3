#pragma once

#include "gui/caption_button.h"
#include "gui/panel.h"
#include "plugin/effect_host.h"
#include "widgets/value_rows.h"

#include <functional>
#include <memory>
#include <vector>

class YLayoutGrid;

// The parameters of an effect module as controls, kept in step with it from both sides. Advanced ones stand in a window
// of their own.
class YPluginParameters : public YPanel, public YParameterControls {
public:
    YPluginParameters(YControl* parent, const YString& name, bool withBackground);
    ~YPluginParameters() override;

    // Null takes the controls away.
    void SetPlugin(YPluginHost* host, YValueControlKind kind);
    YControl* GetControl(int index) const;
    void ShowAdvanced();

    // A person has changed a parameter, by its place in the module's list. Called last.
    std::function<void(int index)> onChange;

    // --- For the module's parameters, after changes from outside
    void RefreshBoundParameter(int index) override;
    void Relayout() override;
    void Actualise() override;

private:
    class Builder;
    friend class Builder;
    struct Group {
        YControl* panel;
        int index;
    };

    void Build(bool isAdvanced);
    void RemoveControls();
    void Tell(int index);
    void Hear(const YOnNotifyParams& params);
    void HearClick(const YOnClickParams& params);
    void HearCaption(const YOnItemParams<YCaptionButton*>& params);
    void HearGestureBegin(const YOnNotifyParams& params);
    void HearGestureEnd(const YOnNotifyParams& params);
    // For hosts that record automation.
    void TellOfTouch(int index, bool begins);
    void HearModule(const YOnNotifyParams&) { Actualise(); }
    void HearAdvanced(const YOnClickParams&) { ShowAdvanced(); }
    void AddModuleSettings();
    void HearModuleSettings(const YOnItemParams<YCaptionButton*>&);
    int IndexOf(const void* sender) const;
    void UpdateEnabled();

    YPluginHost* host_ = nullptr;
    YValueControlKind kind_ = YValueControlKind::Tracker;
    YContainer* content_;
    std::vector<YControl*> controls_;                             // by the places of their parameters; null: none
    std::vector<std::unique_ptr<YCaptionButton>> captionButtons_; // the same
    std::vector<Group> groups_;                                   // that can be switched off
    std::vector<int> touched_;
    std::unique_ptr<YPluginParameters> advanced_;
    std::unique_ptr<YCaptionButton> moduleSettings_; // of a band
};
