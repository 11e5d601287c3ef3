#pragma once

#include "widgets/directory_tree.h"

#include <memory>

class YMenu;

// The buttons below a tree of folders: for the folders themselves and, when the whole file system shows, for going to
// places that people use often.
class YDirectoryActions final : public YEventTarget {
public:
    explicit YDirectoryActions(YDirectoryTreeControl& tree);
    ~YDirectoryActions() override;

    void AddButtons();

private:
    using Handler = void (YDirectoryActions::*)(const YOnClickParams&);
    void AddButton(YLayout& row, const char* name, const char* text, const char* help, Handler handler);
    void Create(const YOnClickParams&);
    void Rename(const YOnClickParams&);
    void Delete(const YOnClickParams&);
    void GoToRoot(const YOnClickParams&);
    void GoToDocuments(const YOnClickParams&);
    void GoToHome(const YOnClickParams&);
    void GoToDesktop(const YOnClickParams&);
    void ShowDrives(const YOnClickParams&);
    void HearDrive(const YOnNotifyParams&);
    // The selected folder, unless it is the tree's root: that one is not for changing.
    YDirectoryTreeItem* GetChangeableItem() const;
    // Of the folder that shows above it.
    YString GetPathAbove(const YDirectoryTreeItem& item) const;
    void ReadAgain(const YString& folder, const YString& selected);

    YDirectoryTreeControl& tree_;
    std::vector<YString> drives_;
    std::unique_ptr<YMenu> drivesMenu_;
};
