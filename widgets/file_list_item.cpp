/*
 * Reads a folder into rows for a list box, sorts them and swaps them for the old ones under one
 * lock. A row starts with its path alone and reads its icon when its content is first asked for.
 */
#include "widgets/file_list_item.h"

#include "core/path.h"
#include "graphics/file_icon.h"
#include "gui/control_style.h"

#include <algorithm>
#include <tuple>

YSharedContentData YFileListBoxItem::GetContent(const YListBox&) const
{
    YContentData shown;
    shown.SetText(displayName);
    shown.textFlags = YTextLayout::OneLine;
    if (!icon_) {
        // Filled even if no icon is read, so that a row tries only once. An empty bitmap leads to
        // the standard folder picture, or to none for a file.
        icon_.emplace();
        if (iconSize_ > 0)
            GetFileTypeIcon(path_, *icon_, iconSize_);
    }
    if (!icon_->IsEmpty()) {
        shown.image = &*icon_;
        shown.alignment = YAlignment::Left;
    } else if (isFolder) {
        shown.image = YStdIcon::Directory;
        shown.alignment = YAlignment::Left;
    }
    return shown;
}

void FillFileList(YListBox& list, const YString& folder, const YFileFilterList& filters,
                  const YFileListOptions& options)
{
    const int iconSize = list.GetStyle().ScaleY(options.iconSize);
    int extensions = 0;
    for (int i = 0; i < filters.Count(); ++i)
        extensions += filters[i]->extensions.Count();

    std::vector<std::unique_ptr<YFileListBoxItem>> items;
    YDirectoryEnumerator entries(folder, options.showsFolders, true, filters.Count() ? &filters : nullptr);
    for (YDirectoryEntry entry; entries.Next(entry);) {
        // Two filters with one extension each count as 2, so the extension stays. Where it is
        // hidden, GetText still answers the full name.
        const bool hidesExtension = !entry.isDirectory && extensions == 1;
        items.push_back(std::make_unique<YFileListBoxItem>(
            CombinePaths(folder, entry.name), entry.name, hidesExtension ? RemoveExtension(entry.name) : entry.name,
            entry.isDirectory, entry.isDirectory || options.showsIcons ? iconSize : 0));
    }
    std::stable_sort(items.begin(), items.end(), [](const auto& a, const auto& b) {
        // Names that differ only in case keep the order of the directory.
        return a->isFolder != b->isFolder ? b->isFolder : YString::CompareNoCase(a->displayName, b->displayName) < 0;
    });

    const YSyncGuard guard = list.LockForChange();
    list.RemoveAllItems();
    for (auto& item : items)
        list.AddItem(std::move(item));
}
