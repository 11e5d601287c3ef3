#pragma once

#include "dialogs/directory_actions.h"
#include "dialogs/file_list_box.h"
#include "widgets/splitter.h"

// A tree of folders, and the files of the selected one beside it. OnChange tells of another folder or file.
class YFileSelector final : public YPanel {
public:
    // A root folder is made when there is none, and nothing outside of it can be chosen.
    explicit YFileSelector(YControl* parent, const YString& name = {}, const YString& rootPath = {});

    // Lists the folder again.
    void Refresh() override;
    void LoadState(const YXMLItem& element) override;
    void WriteHelpInfo(YXMLItem& record) override;
    bool HasCustomHelp() const override { return true; }

    void SetFileType(const YFileType& type);
    // The folder or the nearest one above it that there is. Widens a tree without a root folder when it lies outside.
    void SetDirectory(const YString& path);
    YString GetDirectory() const;
    YFileListBox& GetList() const { return list_; }

    YEvent<YOnNotifyParams> OnDirectoryChange;

private:
    void HearDirectory(const YOnNotifyParams&);
    void HearFile(const YOnNotifyParams&) { SendChanged(); }

    YSplitter& splitter_;
    YDirectoryTreeControl& tree_;
    YFileListBox& list_;
    YDirectoryActions actions_;
    YFileType type_;
    const bool hasRoot_;
};
