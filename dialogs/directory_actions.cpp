/*
 * Puts buttons below a folder tree and carries out what they ask. The handlers that change folders
 * follow one path: copy the paths they need out of the tree, ask the user in a modal dialog, check
 * that the tree still exists, change the disk, and let ReadAgain bring the tree up to date. The
 * handlers for places change no folder and just give the tree another root. The list of drives and
 * its menu are members because the menu answers after ShowDrives has returned.
 */
#include "dialogs/directory_actions.h"

#include "core/exception.h"
#include "core/file.h"
#include "core/format.h"
#include "core/path.h"
#include "dialogs/message_dialog.h"
#include "dialogs/text_dialog.h"
#include "gui/band_layouts.h"
#include "streams/markup_parser.h"
#include "widgets/button.h"
#include "widgets/menu.h"

YDirectoryActions::YDirectoryActions(YDirectoryTreeControl& tree) : tree_(tree)
{
}

// Defined here because the header only declares YMenu, and the unique_ptr needs the whole type to
// delete it.
YDirectoryActions::~YDirectoryActions() = default;

void YDirectoryActions::AddButton(YLayout& row, const char* name, const char* text, const char* help, Handler handler)
{
    YButton& button = tree_.Add<YButton>(name, YSharedContentData(Translate(text), YTextLayout::OneLine));
    button.isTabStop = false;
    button.SetHelpText(Translate(help));
    button.OnClick.AddHandler(*this, handler);
    row.AddControl(button);
}

void YDirectoryActions::AddButtons()
{
    YLayout& row = tree_.AddLayout<YLayoutBottom>();
    AddButton(row, "create", "Create", "<name>Create</name> makes a new folder in the selected one.",
              &YDirectoryActions::Create);
    AddButton(row, "rename", "Rename", "<name>Rename</name> gives the selected folder another name.",
              &YDirectoryActions::Rename);
    AddButton(
        row, "delete", "Delete",
        "<name>Delete</name> removes the selected folder with all files and folders in it. They are gone for good.",
        &YDirectoryActions::Delete);
    // A tree that is limited to a part of the file system gets no buttons that lead out of it. The
    // root is looked at just once, so it must be set before AddButtons is called.
    if (!(tree_.GetRootPath() == "/"))
        return;
    YLayout& places = tree_.AddLayout<YLayoutBottom>();
    AddButton(places, "0", "Root", "<name>Root</name> begins the tree at the top of the file system.",
              &YDirectoryActions::GoToRoot);
    AddButton(places, "1", "Documents", "<name>Documents</name> begins the tree at your documents.",
              &YDirectoryActions::GoToDocuments);
    AddButton(places, "2", "Home", "<name>Home</name> begins the tree at your home folder.",
              &YDirectoryActions::GoToHome);
    AddButton(places, "3", "Desktop", "<name>Desktop</name> begins the tree at your desktop.",
              &YDirectoryActions::GoToDesktop);
    AddButton(places, "Drives", "Drives",
              "<name>Drives</name> lists the disks and sticks that are connected. The tree begins at the one that you "
              "choose.",
              &YDirectoryActions::ShowDrives);
}

// --- Places

void YDirectoryActions::GoToRoot(const YOnClickParams&)
{
    tree_.SetRootPath({}, true);
}

void YDirectoryActions::GoToDocuments(const YOnClickParams&)
{
    tree_.SetRootPath(GetSystemPath(YSystemFolder::UserDocuments), true);
}

void YDirectoryActions::GoToHome(const YOnClickParams&)
{
    tree_.SetRootPath(GetSystemPath(YSystemFolder::User), true);
}

void YDirectoryActions::GoToDesktop(const YOnClickParams&)
{
    tree_.SetRootPath(GetSystemPath(YSystemFolder::UserDesktop), true);
}

void YDirectoryActions::ShowDrives(const YOnClickParams&)
{
    drives_.clear();
    drivesMenu_ = std::make_unique<YMenu>(&tree_);
    YDirectoryEnumerator roots({}, true, false);
    for (YDirectoryEntry entry; roots.Next(entry);) {
        // The id is the index that the name is about to get in drives_: the first drive is 0,
        // taken while the list is still empty. The name is encoded because the menu reads its text
        // as markup, where a "&" or "<" would not show as itself.
        drivesMenu_->Append<YMenuItem>(EncodeEntities(entry.name), YStdIcon::Directory,
                                       static_cast<int>(drives_.size()));
        drives_.push_back(entry.name);
    }
    drivesMenu_->OnNotified.AddHandler(*this, &YDirectoryActions::HearDrive);
    drivesMenu_->ShowModeless(&tree_);
}

void YDirectoryActions::HearDrive(const YOnNotifyParams&)
{
    // A negative id means that the menu closed without a choice.
    if (const int chosen = drivesMenu_->chosenId; chosen >= 0)
        tree_.SetRootPath(drives_[static_cast<size_t>(chosen)], true);
}

// --- Folders

YDirectoryTreeItem* YDirectoryActions::GetChangeableItem() const
{
    // With nothing selected this is null and stays null through the cast, so callers have one test
    // for both "no selection" and "the root".
    YTreeControlItem* const item = tree_.GetSelectedItem();
    return item == tree_.GetRoot() ? nullptr : static_cast<YDirectoryTreeItem*>(item);
}

// The children of the folder are forgotten between the two selections, so that the second one
// looks for its target among what is on the disk now. Items below the folder don't outlive this,
// which is why callers pass paths and no items. After "b" was made in "/a", folder is "/a" and
// selected is "/a/b".
void YDirectoryActions::ReadAgain(const YString& folder, const YString& selected)
{
    tree_.SelectDirectory(folder, true);
    if (YTreeControlItem* const item = tree_.GetSelectedItem())
        tree_.ForgetChildren(*item);
    tree_.SelectDirectory(selected, true);
}

void YDirectoryActions::Create(const YOnClickParams&)
{
    const YString selected = tree_.GetSelectedPath();
    // Without a selection the new folder goes into the root of the tree.
    const YString folder = selected.IsEmpty() ? tree_.GetRootPath() : selected;
    // The tree can go away while the dialog is open. The watch is tested before tree_ is touched
    // again.
    const YControlWatch tree = &tree_;
    YString name;
    if (!YEditTextDialog::Execute(&tree_, Translate("Enter new directory name"), name, {}) || !tree)
        return;
    name.Trim();
    if (name.IsEmpty())
        return;
    if (!IsListed(name))
        return YMessageDialogWindow::Error(&tree_, Translate("This name can't be used for a directory."));
    const YString path = CombinePaths(folder, name);
    try {
        YFile::CreatePath(path);
    } catch (const YException& failure) {
        return YMessageDialogWindow::Error(&tree_, failure.message);
    }
    ReadAgain(folder, path);
}

void YDirectoryActions::Rename(const YOnClickParams&)
{
    const YDirectoryTreeItem* const item = GetChangeableItem();
    if (!item)
        return;
    // Path and text are copied before the dialog opens, since the item may be gone when it closes.
    // The copied name is also what the user starts editing.
    const YString old = item->GetPath();
    YString name = item->GetText();
    const YControlWatch tree = &tree_;
    if (!YEditTextDialog::Execute(&tree_, Format(Translate("Rename directory \"{0}\" to"), name), name, {}) || !tree)
        return;
    name.Trim();
    if (name.IsEmpty())
        return;
    // A slash would make the rename a move: "x/y" would put the folder into another one.
    if (name.Find('/') >= 0 || !IsListed(name))
        return YMessageDialogWindow::Error(&tree_, Translate("This name can't be used for a directory."));
    // Renaming "/a/b" to "c" gives the folder "/a" and the path "/a/c".
    const YString folder = ExtractFileDirectory(old);
    const YString path = CombinePaths(folder, name);
    try {
        RenameFile(old, path);
    } catch (const YException& failure) {
        return YMessageDialogWindow::Error(&tree_, failure.message);
    }
    ReadAgain(folder, path);
}

// Counts the rows from the top until it meets the item, then takes the row before. With the rows
// "/a", "/a/b" and "/a/c", the item "/a/c" is row 2 and the answer is "/a/b". The row above may
// also lie deeper, inside an open neighbour. If there is no row above, the parent folder is the
// answer.
YString YDirectoryActions::GetPathAbove(const YDirectoryTreeItem& item) const
{
    int row = 0;
    while (tree_.GetItemAt(row) && tree_.GetItemAt(row) != &item)
        ++row;
    const auto* const above = static_cast<const YDirectoryTreeItem*>(tree_.GetItemAt(row - 1));
    return above ? above->GetPath() : ExtractFileDirectory(item.GetPath());
}

void YDirectoryActions::Delete(const YOnClickParams&)
{
    const YDirectoryTreeItem* const item = GetChangeableItem();
    if (!item)
        return;
    const YString path = item->GetPath();
    // Found while the item still has its row. It becomes the selection once the folder is gone.
    const YString above = GetPathAbove(*item);
    const YControlWatch tree = &tree_;
    // The last argument makes No the default answer, because the deletion can't be undone.
    if (!YMessageDialogWindow::Question(
            &tree_,
            Format(Translate("Are you sure you want to delete directory \"{0}\" and all subdirectories?"),
                   item->GetText()),
            false) ||
        !tree)
        return;
    try {
        YFile::DeleteTree(path);
    } catch (const YException& failure) {
        return YMessageDialogWindow::Error(&tree_, failure.message);
    }
    ReadAgain(ExtractFileDirectory(path), above);
}
