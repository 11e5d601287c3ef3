/*
 * Shows directories as a tree that reads the disk as late as it can. GetChildren lists a folder at
 * the first request, IsLeaf looks for a single entry, and GetContent fetches icon and font when a
 * row is first asked for them. Each item caches these answers; Forget drops the children and the
 * leaf state. The control creates the root item and finds others by walking down the names of a
 * path.
 */
#include "widgets/directory_tree.h"

#include "core/exception.h"
#include "core/file.h"
#include "core/format.h"
#include "core/path.h"
#include "graphics/file_icon.h"
#include "gui/control_style.h"
#include "streams/xml_item.h"

#include <algorithm>

namespace {

constexpr int IconSize = 16;
constexpr int LeastHeightWithIcons = 18;

} // namespace

YDirectoryTreeItem::YDirectoryTreeItem(const YString& path, bool showsFiles, int iconSize)
    : name_(path), path_(path), showsFiles_(showsFiles), iconSize_(iconSize)
{
}

YDirectoryTreeItem::YDirectoryTreeItem(const YDirectoryTreeItem& parent, const YString& name, bool isFile)
    : name_(name), path_(CombinePaths(parent.path_, name)), isFile_(isFile), showsFiles_(parent.showsFiles_),
      iconSize_(parent.iconSize_)
{
    // Closed at first, so that a folder needn't be listed before someone opens it.
    isOpen = false;
}

// A folder may choose the font of its name.
YDirectoryTreeItem::Look YDirectoryTreeItem::ReadLook() const
{
    Look look;
    // A size of 0 means a tree without icons, which doesn't look for settings either.
    if (iconSize_ == 0)
        return look;
    GetFileTypeIcon(path_, look.icon, iconSize_);
    const YString path = CombinePaths(path_, ".dirsettings");
    if (isFile_ || !PathExists(path))
        return look;
    // The icon is in place by now; if the settings can't be read, just the font stays at its
    // default.
    Guarded("Load directory settings", [&] {
        YXMLItem settings;
        settings.LoadFromFile(path);
        if (settings.HasAttribute("font"))
            look.font = ParseFontStyleName(settings.GetCachedAttribute());
    });
    return look;
}

YSharedContentData YDirectoryTreeItem::GetContent(const YTreeControl&) const
{
    // The root shows the content that the control has given it, not the name of its directory.
    if (!GetParent())
        return content;
    if (!look_)
        look_ = ReadLook();
    YContentData shown;
    shown.SetText(name_);
    shown.textFlags = YTextLayout::OneLine;
    shown.alignment = YAlignment::Left;
    shown.font = look_->font;
    // The address points into look_, which is filled once and not replaced while the item lives.
    if (!look_->icon.IsEmpty())
        shown.image = &look_->icon;
    return shown;
}

void YDirectoryTreeItem::AddChildren(bool files)
{
    YDirectoryEnumerator entries(path_, !files, files);
    YStringList names;
    for (YDirectoryEntry entry; entries.Next(entry);)
        names.Add(entry.name);
    // Ignores case; names that differ only in case keep the order in which the directory gave
    // them.
    std::stable_sort(names.begin(), names.end(),
                     [](const YString& a, const YString& b) { return YString::CompareNoCase(a, b) < 0; });
    for (const YString& name : names)
        Add(std::make_unique<YDirectoryTreeItem>(*this, name, files));
}

const YTreeControlItem::Children& YDirectoryTreeItem::GetChildren()
{
    // Marked as read before the attempt, so a folder that fails isn't tried again at each call,
    // but after Forget. Two passes put folders before files.
    if (!std::exchange(isRead_, true) && !isFile_) {
        Guarded("List directory", [this] {
            AddChildren(false);
            if (showsFiles_)
                AddChildren(true);
        });
    }
    return GetKnownChildren();
}

// Looks for one entry, not for all: a row that only shows its expander isn't read yet.
bool YDirectoryTreeItem::IsLeaf()
{
    if (isRead_ || isFile_)
        return GetKnownChildren().empty();
    if (!isLeaf_) {
        // A folder that can't be read counts as a leaf. So does one that holds nothing but files,
        // if files aren't shown.
        isLeaf_ = Guarded("Look into directory", true, [this] {
            YDirectoryEntry entry;
            return !YDirectoryEnumerator(path_, true, showsFiles_).Next(entry);
        });
    }
    return *isLeaf_;
}

void YDirectoryTreeItem::Forget()
{
    // Destroys the items below, so no pointer to them may be used afterwards. look_ is kept.
    ChangeChildren().clear();
    isRead_ = false;
    isLeaf_.reset();
}

// --- The tree

YDirectoryTreeControl::YDirectoryTreeControl(YControl* parent, const YString& name, const YString& rootPath,
                                             bool showsFiles, bool showsIcons)
    : YTreeControl(parent, name), showsFiles_(showsFiles), showsIcons_(showsIcons)
{
    // Icons of 16 need rows of at least 18; a style with rows that high keeps its own height.
    if (showsIcons &&
        GetStyle().GetMetric(YStyleMetric::DefaultTreeItemHeight) < GetStyle().ScaleY(LeastHeightWithIcons))
        itemHeight = LeastHeightWithIcons;
    YContentData root;
    root.SetText(Translate("Root"));
    root.textFlags = YTextLayout::OneLine;
    root.font = YStdFont::Italic;
    // Must be set before SetRootPath, which hands it to the new root item.
    rootContent_ = std::move(root);
    SetRootPath(rootPath);
}

void YDirectoryTreeControl::SetRootPath(const YString& path, bool notify)
{
    const int iconSize = showsIcons_ ? GetStyle().ScaleY(IconSize) : 0;
    // An empty path stands for the root of the file system. The new item replaces the whole tree,
    // so pointers to former items are no longer good.
    auto root = std::make_unique<YDirectoryTreeItem>(path.IsEmpty() ? YString("/") : path, showsFiles_, iconSize);
    root->content = rootContent_;
    SetRoot(std::move(root));
    if (!notify)
        return;
    PostChanged();
    OnSelectionChanged.Send({this});
}

void YDirectoryTreeControl::SetRootContent(const YSharedContentData& content)
{
    rootContent_ = content;
    GetRootItem().content = content;
    Invalidate();
}

YDirectoryTreeItem* YDirectoryTreeControl::FindItemByPath(const YString& relativePath, bool exactly) const
{
    YStringList names;
    relativePath.Split('/', names);
    YTreeControlItem* item = GetRoot();
    for (const YString& name : names) {
        if (name.IsEmpty())
            continue;
        YTreeControlItem* const child = item->FindChildByText(name);
        // If "a/b/c" is sought and b has no c, `exactly` gives null, otherwise the result is b.
        // Empty names are skipped, so "a//b" equals "a/b" and an empty path gives the root.
        if (!child && exactly)
            return nullptr;
        if (!child)
            break;
        item = child;
    }
    return static_cast<YDirectoryTreeItem*>(item);
}

void YDirectoryTreeControl::SelectDirectory(const YString& path, bool notify)
{
    const bool isRoot = YString::CompareNoCase(path, GetRootPath()) == 0;
    YDirectoryTreeItem* const item = FindItemByPath(isRoot ? YString() : MakeRelativePath(path, GetRootPath()));
    // Making the item visible may lead to the end of the control, so this is checked before the
    // selection is set.
    const YControlWatch self = this;
    EnsureItemVisible(*item);
    if (self)
        SetSelectedItem(item, notify);
}

YString YDirectoryTreeControl::GetSelectedPath() const
{
    const auto* const item = static_cast<const YDirectoryTreeItem*>(GetSelectedItem());
    // Without a selection the path is empty.
    return item ? item->GetPath() : YString();
}
