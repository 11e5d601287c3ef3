#pragma once

#include "dialogs/gain_controls.h"
#include "gui/caption_button.h"
#include "gui/panel.h"
#include "gui/plugin_window.h"
#include "plugin/crestura_plugin.h"
#include "presets/preset_bar.h"
#include "widgets/peak_meter.h"

#include <functional>
#include <memory>
#include <tuple>

class YMasterPanel;
class YMenu;
class YSelector;
class YSwitcher;

// The window that holds the editor's controls.
class YEditorWindow final : public YWindow {
public:
    YEditorWindow();

    int GetResizableAxes() const override { return BothAxes; }
    void OnWindowSizeChanged() override;
    void OnTimer() override;

    std::function<void()> onResize;
    std::function<void()> onTick;
};

struct YEditorWindowHolder {
    YEditorWindow control_;
};

// The editor of the whole plug-in: the gains, the saturator, the meters, and everything that its menus open.
class YCustomEditor final : private YEditorWindowHolder, public YEventTarget, public YPluginWindow {
public:
    explicit YCustomEditor(YArbenloAudioEffectPlugin& plugin);
    ~YCustomEditor() override;

    YControl& GetWindow() { return control_; }
    YArbenloAudioEffectPlugin& GetPlugin() { return plugin_; }

    // --- For the plug-in
    void CreateContents() override;
    void DestroyContents() override;
    void Relayout() override;
    YEditorSize GetMinimumSize() override;
    void SetMinimumSize(YEditorSize size) override;

    // Everything that no parameter tells of: the processing was rebuilt, or a menu changed it.
    void RefreshSettings();
    // In place of the one that was shown last.
    void ShowWindow(std::unique_ptr<YControl> window);
    void EditStyle();
    void EditControllers();

private:
    using ClickHandler = void (YCustomEditor::*)(const YOnClickParams&);

    void AddCaption();
    void AddBottomBar();
    void AddSlots(YControl& bar, YLayout& row);
    void AddMeters();
    void AddGains();
    void AddMasterPanel();
    YControl& AddButton(YControl& parent, YLayout& row, const char* name, const YSharedContentData& content,
                        ClickHandler handler, const YString& help);

    void Tick();
    void TellOfStyle();

    void HearBypass(const YOnItemParams<YCaptionButton*>&);
    void HearPanic(const YOnItemParams<YCaptionButton*>&);
    void HearChannelMode(const YOnItemParams<YCaptionButton*>&);
    void HearChannelModeMenu(const YOnNotifyParams&);
    void HearSettings(const YOnItemParams<YCaptionButton*>&);
    void HearControllersClosed(const YOnNotifyParams& params);
    void HearMainMenu(const YOnNotifyParams&);
    void HearUpsampling(const YOnNotifyParams&);
    void HearAGC(const YOnClickParams&);
    void HearFindGain(const YOnClickParams&);
    void ProcessPresets();
    void HearSlot(const YOnNotifyParams&);
    void HearCompare(const YOnClickParams&);
    void HearMorph(const YOnClickParams&);
    void HearCopy(const YOnClickParams&) { plugin_.CopySettings(); }
    void HearPaste(const YOnClickParams&);

    YArbenloAudioEffectPlugin& plugin_;
    YValueControlKind kind_ = YValueControlKind::Knob;
    YPeakMeter meters_;
    // What the controls show of settings that have setters.
    YShared<int> upsampling_ = 1;
    YShared<int> slot_ = 0;
    YShared<bool> agc_ = false;
    std::tuple<bool, bool, int> shown_; // bypass, saturation, slot: hosts and MIDI change them without a word

    // Controls of the present contents.
    YControl* bottomBar_ = nullptr;
    YMasterPanel* masterPanel_ = nullptr;
    YSwitcher* upsamplingSwitcher_ = nullptr;
    YSelector* slotSelector_ = nullptr;

    std::unique_ptr<YCaptionButtons> captionButtons_;
    YCaptionButton* channelModeButton_ = nullptr;
    std::unique_ptr<YPresetBar> presetBar_;
    std::unique_ptr<YGainControls> gains_;
    std::unique_ptr<YMenu> channelModeMenu_;
    std::unique_ptr<YMenu> mainMenu_;
    std::unique_ptr<YControl> openWindow_;
    std::unique_ptr<YControl> controllerEditor_; // learns as long as it exists
};

// What the library gives to the product, which alone asks for it.
std::unique_ptr<YPluginEditor> MakePluginEditor(YAudioPlugin& plugin);
