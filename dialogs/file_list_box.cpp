/*
 * Lists the files of one folder and lets people rename or delete the selected one. Fill remembers
 * the folder and the type, and both handlers use them to read the folder anew after a change on
 * disk. A handler waits in a dialog, and meanwhile the list can be filled with another folder or
 * destroyed; so it copies the names and the folder beforehand and looks at the list again
 * afterwards. Failures of the file system are shown as an error message.
 */
#include "dialogs/file_list_box.h"

#include "core/exception.h"
#include "core/format.h"
#include "core/path.h"
#include "dialogs/message_dialog.h"
#include "dialogs/text_dialog.h"
#include "gui/band_layouts.h"
#include "widgets/button.h"

YString GetOnlyExtension(const YFileType& type)
{
    return type.extensions.Count() == 1 ? type.extensions[0] : YString();
}

// With wav as the only extension, "take" becomes "take.wav" and "take.WAV" stays. An empty name
// stays empty rather than turning into a bare ".wav".
YString AddOnlyExtension(const YString& name, const YFileType& type)
{
    const YString extension = GetOnlyExtension(type);
    if (name.IsEmpty() || extension.IsEmpty() || YString::CompareNoCase(GetExtension(name), extension) == 0)
        return name;
    return name + "." + extension;
}

YFileListBox::YFileListBox(YControl* parent, const YString& name, bool showsIcons)
    : YListBox(parent, name), showsIcons_(showsIcons)
{
}

void YFileListBox::Fill(const YString& directory, const YFileType& type)
{
    directory_ = directory;
    type_ = type;
    type_.extensions.Sort();
    YFileFilterList filters;
    if (type_.extensions.Count() > 0)
        filters.Add(std::make_unique<YFileFilter>(YFileFilter{type_.description, type_.extensions}));
    FillFileList(*this, directory, filters, {.showsFolders = false, .showsIcons = showsIcons_});
    YListBox::Refresh();
}

// The folder and type of the last Fill stay, so GetDirectory still gives that folder.
void YFileListBox::Clear()
{
    RemoveAllItems();
    YListBox::Refresh();
}

void YFileListBox::AddActionButtons()
{
    YLayout& row = AddLayout<YLayoutBottom>();
    const auto add = [&](const char* name, const char* text, const char* help,
                         void (YFileListBox::*handler)(const YOnClickParams&)) {
        YButton& button = Add<YButton>(name, YSharedContentData(Translate(text), YTextLayout::OneLine));
        button.isTabStop = false;
        button.SetHelpText(Translate(help));
        button.OnClick.AddHandler(*this, handler);
        row.AddControl(button);
    };
    add("rename", "Rename", "<name>Rename</name> gives the selected file another name.", &YFileListBox::Rename);
    add("delete", "Delete", "<name>Delete</name> removes the selected file. It is gone for good.",
        &YFileListBox::DeleteSelected);
}

YString YFileListBox::GetSelectedFileName() const
{
    const YFileListBoxItem* const file = GetSelectedFile();
    return file ? file->name : YString();
}

void YFileListBox::SelectFile(const YString& name)
{
    if (const int index = IndexOfText(name); index >= 0)
        SelectItem(index);
}

void YFileListBox::Rename(const YOnClickParams&)
{
    const YFileListBoxItem* const file = GetSelectedFile();
    if (!file)
        return;
    // The item may be gone once the dialog has run, so its names are copied here and not read
    // through file later.
    const YString folder = directory_;
    const YString old = file->name;
    YString name = file->displayName;
    const YControlWatch self = this;
    if (!YEditTextDialog::Execute(this, Format(Translate("Rename file \"{0}\" to"), name), name, {}) || !self)
        return;
    name.Trim();
    if (name.IsEmpty())
        return;
    // Completed before the check, which then judges the name as it will stand on disk. A slash in
    // it would lead CombinePaths into another folder.
    name = AddOnlyExtension(name, type_);
    if (name.Find('/') >= 0 || !IsListed(name))
        return YMessageDialogWindow::Error(this, Translate("This name can't be used for a file."));
    try {
        RenameFile(CombinePaths(folder, old), CombinePaths(folder, name));
    } catch (const YException& failure) {
        return YMessageDialogWindow::Error(this, failure.message);
    }
    if (directory_ == folder)
        Fill(folder, type_);
    SelectFile(name);
}

void YFileListBox::DeleteSelected(const YOnClickParams&)
{
    const YFileListBoxItem* const file = GetSelectedFile();
    if (!file)
        return;
    const YString folder = directory_;
    const YString path = CombinePaths(folder, file->name);
    const YControlWatch self = this;
    // The order counts: self is looked at after the answer, because the list can be destroyed
    // while the question is open.
    if (!YMessageDialogWindow::Question(
            this, Format(Translate("Are you sure you want to delete file \"{0}\"?"), file->displayName), false) ||
        !self)
        return;
    try {
        YFile::Delete(path);
    } catch (const YException& failure) {
        return YMessageDialogWindow::Error(this, failure.message);
    }
    // Another folder may be listed by now; that one is left alone.
    if (directory_ == folder)
        Fill(folder, type_);
}
