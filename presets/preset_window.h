#pragma once

#include "gui/background_work.h"
#include "gui/panel.h"
#include "presets/preset_manager.h"

#include <functional>
#include <optional>
#include <vector>

class YButton;
class YLayout;
class YListBox;
class YPresetFolder;
class YTreeControl;

// The presets of a manager: their folders at the left, what the selected one holds at the right, and what can be done
// with them below.
//
// The window shows the file as it last read it. Commands ask everything first, then find their place again in what the
// file holds by then; see ChangePresetsFile.
class YPresetWindow final : public YWindow {
public:
    // The manager outlives it.
    YPresetWindow(YPresetManagerBase& manager, YControl& owner);

    // Says so when the file couldn't be read.
    void ShowModeless(YControl* owner) override;
    void LoadState(const YXMLItem& element) override;
    void OnTimer() override;

private:
    using Command = void (YPresetWindow::*)();
    enum class Need { Nothing, Subfolder, Preset };
    struct ButtonLook;
    struct CommandButton {
        YButton* button;
        Command command;
        Need need;
    };

    void ReadFile();
    // With other people, without a word and without waiting.
    void BeginExchange();
    void AddFolderTree(YControl& splitter);
    void AddPresetList(YControl& splitter);
    void AddButton(YControl& parent, YLayout& row, const ButtonLook& look);

    // --- What it shows
    void ShowDocument(std::unique_ptr<YXMLItem> document, const YXMLItem* selected);
    void SelectFolder(const YXMLItem& folder);
    void SelectPreset(const YXMLItem& preset);
    YPresetFolder& GetSelectedFolder() const;
    const YXMLItem* GetSelectedPreset() const;
    void FillList();
    void EnableButtons();

    // --- Commands
    void Run(Command command);
    void HearButton(const YOnClickParams& params);
    void HearFolder(const YOnNotifyParams&) { FillList(); }
    void HearReturn(const YOnNotifyParams&) { Run(&YPresetWindow::LoadPreset); }
    void HearDoubleClick(const YOnClickParams& params);

    void LoadPreset();
    void AddPreset();
    void ReplacePreset();
    void DeletePreset();
    void AddFolder();
    void RenameFolder();
    void DeleteFolder();
    void ExportFolder();
    void ImportFolder();

    // Nothing, or no, also when the window has closed meanwhile.
    std::optional<YString> EnterText(const char* prompt, const YString& proposal);
    std::optional<YString> ChooseFile(bool saving, const char* caption);
    bool Ask(const char* question);
    // The change answers what to show afterwards; null: its place is gone. Then nothing is written, and that is said.
    const YXMLItem* Change(const std::function<const YXMLItem*(YXMLItem& root)>& change);
    // After a preset was stored: it is the current one, and the window has done its work.
    void EndWith(const YXMLItem& preset);

    YPresetManagerBase& manager_;
    std::unique_ptr<YXMLItem> document_;
    YString failure_; // of reading the file
    std::unique_ptr<YBackgroundWork> exchange_;
    std::shared_ptr<YShared<int>> fetched_; // how many presets it has brought
    YTreeControl* tree_ = nullptr;
    YListBox* list_ = nullptr;
    std::vector<CommandButton> buttons_;
    const YXMLItem* current_ = nullptr; // the manager's preset, until the stored state has been loaded
};
