#pragma once

#include "core/file.h"
#include "graphics/bitmap.h"
#include "widgets/list_box.h"

// A file or a folder in a list.
class YFileListBoxItem final : public YListBoxItem {
public:
    // The name that shows may lack the extension.
    YFileListBoxItem(const YString& name, const YString& displayName, bool isFolder)
        : name(name), displayName(displayName), isFolder(isFolder)
    {
    }
    YSharedContentData GetContent(const YListBox& list) const override;
    YString GetText() const override { return name; }

    YString name;
    YString displayName;
    bool isFolder;
    YBitmap icon; // empty: none of its own
};

struct YFileListOptions {
    bool showsFolders = true;
    bool showsIcons = true;
    int iconSize = 16;
};

// Files first, then folders, each by name. Everything that was in the list goes.
void FillFileList(YListBox& list, const YString& folder, const YFileFilterList& filters,
                  const YFileListOptions& options = {});
