#pragma once

#include "graphics/bitmap.h"
#include "widgets/tree_control.h"

// A folder or a file. Its children are read when they are first needed, and forgotten when it is closed.
class YDirectoryTreeItem final : public YTreeControlItem {
public:
    // The root of a tree. Without icons their size is 0.
    YDirectoryTreeItem(const YString& path, bool showsFiles, int iconSize);
    YDirectoryTreeItem(const YDirectoryTreeItem& parent, const YString& name, bool isFile);

    YString GetText() const override { return name_; }
    YSharedContentData GetContent(const YTreeControl& tree) const override;
    const Children& GetChildren() override;
    bool IsLeaf() override;
    void Forget() override;

    const YString& GetPath() const { return path_; }
    bool IsFile() const { return isFile_; }

private:
    void AddChildren(bool files);
    struct Look {
        YBitmap icon;
        YStdFont font = YDrawer::ControlFont;
    };
    Look ReadLook() const;

    YString name_;
    YString path_;
    bool isFile_ = false;
    bool showsFiles_;
    int iconSize_;
    bool isRead_ = false;
    std::optional<bool> isLeaf_;
    mutable std::optional<Look> look_; // read when it first shows: a slow disk takes long for thousands
};

// The folders below a root folder, and on demand their files.
class YDirectoryTreeControl final : public YTreeControl {
public:
    explicit YDirectoryTreeControl(YControl* parent, const YString& name = {}, const YString& rootPath = {},
                                   bool showsFiles = false, bool showsIcons = true);

    // An empty path is "/".
    void SetRootPath(const YString& path, bool notify = false);
    const YString& GetRootPath() const { return GetRootItem().GetPath(); }
    void SetRootContent(const YSharedContentData& content);
    // The folder itself, or the nearest one above it that there is.
    void SelectDirectory(const YString& path, bool notify = false);
    // Null only with `exactly`.
    YDirectoryTreeItem* FindItemByPath(const YString& relativePath, bool exactly = false) const;
    YString GetSelectedPath() const;

protected:
    void LoadItems(const YXMLItem& /*element*/) override {} // they are on the disk

private:
    YDirectoryTreeItem& GetRootItem() const { return static_cast<YDirectoryTreeItem&>(*GetRoot()); }

    YSharedContentData rootContent_;
    bool showsFiles_;
    bool showsIcons_;
};
