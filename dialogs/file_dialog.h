#pragma once

#include "dialogs/file_selector.h"

#include <optional>

class YButton;
class YEdit;
class YMenu;

// Chooses a file to open, or a name to save to.
class YFileDialog final : public YWindow {
public:
    enum class Mode { Open, Save };

    // The name is that of its state file: each use remembers its own folder. Without types every file shows. With a
    // root folder nothing outside of it can be chosen.
    YFileDialog(YControl* owner, Mode mode, const YString& name, const YString& caption, std::vector<YFileType> types,
                const YString& rootPath = {});
    ~YFileDialog() override;

    // Empty when the person thought better of it.
    static std::optional<YString> Execute(YControl& owner, Mode mode, const YString& name, const YString& caption,
                                          const std::vector<YFileType>& types);

    YString GetSelectedPath() const;
    // What is set before the dialog is shown counts more than what it remembers.
    void SetDirectory(const YString& path);
    void SetFileName(const YString& name);

    int GetResizableAxes() const override { return BothAxes; }
    bool SaveState(YXMLItem& element) override;
    void LoadState(const YXMLItem& element) override;

private:
    void AddPathField();
    void AddNameField();
    void AddTypeButton();
    YString GetFileName() const;
    YString GetTypeText(size_t index) const;
    YFileType GetType() const;
    void ApplyType();
    void ShowFileName(const YString& name);
    void CopySelectedFileName();
    bool GoToTypedFolder(); // false, with a message: there is none

    void HearPath(const YOnNotifyParams&) { GoToTypedFolder(); }
    void HearDirectory(const YOnNotifyParams&);
    void HearFileClick(const YOnClickParams&) { CopySelectedFileName(); }
    void HearFileDoubleClick(const YOnClickParams& params);
    void HearTypeButton(const YOnClickParams&);
    void HearTypeMenu(const YOnNotifyParams&);
    void HearOk(const YOnClickParams&);
    void Finish();

    const Mode mode_;
    const std::vector<YFileType> types_;
    size_t type_ = 0;
    std::optional<YString> directory_; // that the caller wants, and the name
    std::optional<YString> fileName_;
    YEdit* path_ = nullptr;
    YEdit* name_ = nullptr; // only for saving
    YButton* typeButton_ = nullptr;
    YFileSelector* selector_ = nullptr;
    std::unique_ptr<YMenu> typeMenu_;
};
