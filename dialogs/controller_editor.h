#pragma once

#include "gui/panel.h"
#include "plugin/effect_adapter.h"
#include "presets/preset_bar.h"
#include "widgets/list_box.h"

#include <functional>
#include <memory>
#include <vector>

class YButton;
class YControlValue;
class YScroller;
class YSwitcher;

// The window "MIDI settings": which controllers and notes move which parameters, and what steps through the presets.
// Everything counts at once. It learns as long as it exists.
class YControllerEditor final : public YWindow, public YPresetTarget {
public:
    // Begins with a row of the controllers, which learns if wanted.
    YControllerEditor(YControl* owner, YAudioEffectPluginToAudioPluginAdapter& plugin, int row = 0,
                      bool learns = false);
    ~YControllerEditor() override;

    // Shows the selected assignments as they are now.
    void Refresh() override;
    void OnTimer() override;

private:
    class SwitchPanel;
    // Its check switches the assignment on.
    class Item final : public YListBoxItem {
    public:
        explicit Item(YMIDIAssignment& record) : record(record) {}
        YCheckBoxState GetCheck() const override
        {
            return record.enabled.toggle.value ? YCheckBoxState::On : YCheckBoxState::Off;
        }
        void SetCheck(YCheckBoxState state) override { record.enabled.toggle.value = state != YCheckBoxState::Off; }

        YMIDIAssignment& record;
    };
    struct Look {
        const char* name;
        const char* label;
        const char* help;
    };
    // The assignments of one kind.
    struct Section {
        YPanel* panel = nullptr;
        const YShared<bool>* isEnabled = nullptr;
        std::vector<YMIDIAssignment*> records;
        YListBox* list = nullptr;
        YButton* parameter = nullptr;
        bool learns = false; // the selected one takes what MIDI sends
    };
    // A control for a position of the selected assignment, which hosts can move, too.
    struct Position {
        const YControlValue* control;
        std::function<YPluginParameterInfo&()> info;
    };

    // --- Building
    SwitchPanel& AddSection(const char* name, const char* caption, const char* help, YShared<bool>& isEnabled);
    static SwitchPanel& AddGroup(YControl& section, const char* name);
    void AddControllers();
    void AddNotes();
    void AddPresetSwitch();
    void AddLearn(SwitchPanel& panel, bool& learns);
    // Answers the panel for the source.
    SwitchPanel& AddAssignments(Section& section, const char* listName);
    template<class Value, class Find>
    YSwitcher& AddChoice(YControl& panel, const Look& look, std::unique_ptr<Value> value, Find find);
    template<class Find>
    void AddChannel(YControl& panel, Find find);
    template<class Find>
    void AddSource(YControl& panel, Find find);
    // With a section it speaks like the parameter that is moved.
    void AddPosition(YControl& panel, const Look& look, const Section* section,
                     std::function<YPluginParameterInfo&()> info);
    void ListenToHost();

    YControllerRecord& GetController() const;
    YNoteControllerRecord& GetNote() const;
    static int GetRow(const Section& section);
    void RefreshSection(Section& section);

    // --- What people and MIDI do
    void HearRow(const YOnNotifyParams&);
    void HearCheck(const YOnItemParams<YListBoxItem*>& params);
    void HearEnable(const YOnItemParams<YCaptionButton*>&) { Refresh(); }
    void HearControllerButton(const YOnClickParams&) { ChooseParameter(controllers_); }
    void HearNoteButton(const YOnClickParams&) { ChooseParameter(notes_); }
    void ChooseParameter(const Section& section);
    // One thing learns at a time, and one sees it.
    void HearLearn(const YOnItemParams<YCaptionButton*>& params);
    void EndLearning() { controllers_.learns = notes_.learns = presetSwitchLearns_ = false; }
    void HearLearned(const YOnMIDILearnParams& params);
    void HearHost(const YOnNotifyParams&) { isOutdated_ = true; }

    // --- To the host
    YPluginParameterInfo* FindInfo(const void* control) const;
    void HearPosition(const YOnNotifyParams& params);
    void HearInvert(const YOnNotifyParams&);
    void HearGestureBegin(const YOnNotifyParams& params);
    void HearGestureEnd(const YOnNotifyParams&) { EndGesture(); }
    void EndGesture();

    bool StorePresetData(YXMLItem& item) override;
    bool LoadPresetData(const YXMLItem& item) override;
    bool IsOwnPreset(const YXMLItem& settings) const override;

    YAudioEffectPluginToAudioPluginAdapter& plugin_;
    YStringList sources_; // by YMIDIControllerCode
    YScroller& scroller_;
    YContainer& sections_;
    Section controllers_;
    Section notes_;
    YPanel* presetSwitch_ = nullptr;
    bool presetSwitchLearns_ = false;
    std::vector<std::function<void()>> bindings_; // connect the controls to the selected assignments
    std::vector<Position> positions_;
    YPluginParameterInfo* held_ = nullptr; // by a drag
    bool isOutdated_ = false;
    std::unique_ptr<YPresetBar> presetBar_;
};
