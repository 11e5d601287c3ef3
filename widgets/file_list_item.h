#pragma once

#include "core/file.h"
#include "graphics/bitmap.h"
#include "widgets/list_box.h"

#include <optional>

// A file or a folder in a list.
class YFileListBoxItem final : public YListBoxItem {
public:
    // The name that shows may lack the extension. Without an icon of its own the size is 0.
    YFileListBoxItem(const YString& path, const YString& name, const YString& displayName, bool isFolder, int iconSize)
        : name(name), displayName(displayName), isFolder(isFolder), path_(path), iconSize_(iconSize)
    {
    }
    YSharedContentData GetContent(const YListBox& list) const override;
    YString GetText() const override { return name; }

    YString name;
    YString displayName;
    bool isFolder;

private:
    YString path_;
    int iconSize_;
    mutable std::optional<YBitmap> icon_; // read when it first shows: a slow disk takes long for thousands
};

struct YFileListOptions {
    bool showsFolders = true;
    bool showsIcons = true;
    int iconSize = 16;
};

// Files first, then folders, each by name. Everything that was in the list goes.
void FillFileList(YListBox& list, const YString& folder, const YFileFilterList& filters,
                  const YFileListOptions& options = {});
