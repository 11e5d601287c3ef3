/*
 * Keeps a list of files in step with the folder selected in a tree. A change in the tree runs
 * HearDirectory, which refills the list and then tells the listeners. GetDirectory is where the
 * other methods learn the current folder, and type_ is applied at each refill. Loading takes two
 * passes, because the list can restore its selection only once it holds the files of the restored
 * folder.
 */
#include "dialogs/file_selector.h"

#include "core/exception.h"
#include "core/file.h"
#include "platform/files.h"
#include "widgets/control_help.h"

namespace {

constexpr int LeastRows = 16;
constexpr int NameWidth = 220; // or its buttons alone would decide, and most names were cut

// As the system names it: typed paths are compared with it.
YString PrepareRoot(const YString& path)
{
    if (path.IsEmpty())
        return path;
    Guarded("YFileSelector::YFileSelector", [&path] { YFile::CreatePath(path); });
    return platform::ResolvePath(path);
}

} // namespace

// Members are initialized in the order of their declaration: splitter_ must stay ahead of tree_
// and list_, which are made inside it, and tree_ ahead of actions_.
YFileSelector::YFileSelector(YControl* parent, const YString& name, const YString& rootPath)
    : YPanel(parent, name, false), splitter_(Add<YSplitter>("splitter")),
      tree_(splitter_.Add<YDirectoryTreeControl>("DirectoryTree", PrepareRoot(rootPath))),
      list_(splitter_.Add<YFileListBox>("FileList")), actions_(tree_), hasRoot_(!rootPath.IsEmpty())
{
    splitter_.SetCellCount(2, 1);
    splitter_.SetCellControl(0, 0, &tree_);
    splitter_.SetCellControl(1, 0, &list_);
    SetClientControl(&splitter_);
    splitter_.usesParentHelp = tree_.usesParentHelp = list_.usesParentHelp = true;
    tree_.minimalRows = list_.minimalRows = LeastRows;
    tree_.OnSelectionChanged.AddHandler(*this, &YFileSelector::HearDirectory);
    list_.OnSelectionChange.AddHandler(*this, &YFileSelector::HearFile);
    list_.minimalClientSize.width = NameWidth;
    actions_.AddButtons();
    list_.AddActionButtons();
}

void YFileSelector::HearDirectory(const YOnNotifyParams&)
{
    // The list is refilled first, so that listeners find the new folder's files. One of them may
    // destroy the selector, hence the watch before SendChanged.
    Refresh();
    const YControlWatch self = this;
    OnDirectoryChange.Send({this});
    if (self)
        SendChanged();
}

YString YFileSelector::GetDirectory() const
{
    const YString selected = tree_.GetSelectedPath();
    return selected.IsEmpty() ? tree_.GetRootPath() : selected;
}

void YFileSelector::Refresh()
{
    const YString directory = GetDirectory();
    const bool exists = DirectoryExists(directory);
    list_.SetEnabled(exists);
    exists ? list_.Fill(directory, type_) : list_.Clear();
}

void YFileSelector::SetFileType(const YFileType& type)
{
    type_ = type;
    // Read before the refill, which replaces the items; the file is selected again if the new type
    // still lists it.
    const YString selected = list_.GetSelectedFileName();
    Refresh();
    list_.SelectFile(selected);
}

void YFileSelector::SetDirectory(const YString& path)
{
    const YString& root = tree_.GetRootPath();
    // The added slash keeps siblings out: for the root /data/a, /data/a/b lies inside and /data/ab
    // does not. The root / is tested by itself, as adding a slash would give //.
    const bool isInside = root == "/" || path == root || path.ToStdString().starts_with(root.ToStdString() + "/");
    if (!isInside && hasRoot_)
        return;
    if (!isInside)
        tree_.SetRootPath({});
    tree_.SelectDirectory(path, true);
    if (GetDirectory() == path || !DirectoryExists(path))
        return;
    tree_.ForgetChildren(*tree_.GetSelectedItem()); // other programs have made it since the tree was read
    tree_.SelectDirectory(path, true);
}

// The list's selection belongs to the folder, which the tree's state brings.
void YFileSelector::LoadState(const YXMLItem& element)
{
    list_.savesState = false;
    YPanel::LoadState(element);
    list_.savesState = true;
    Refresh();
    tree_.savesState = false;
    YPanel::LoadState(element);
    tree_.savesState = true;
}

void YFileSelector::WriteHelpInfo(YXMLItem& record)
{
    YPanel::WriteHelpInfo(record);
    WriteControlHelp(record, "File selector",
                     "File selector contains a directory tree you use to move across the file system. In many cases it "
                     "is limited to a subtree. Beside it are the files of the selected directory; drag the splitter "
                     "between the two to give one of them more room.");
}
