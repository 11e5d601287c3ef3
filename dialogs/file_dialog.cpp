/*
 * A modal window in which the user picks a file to open or names one to save. The selector holds
 * the folder that counts, while the path field may hold a text that nobody has gone to yet. OK
 * first goes to the typed folder, then checks the name, and Finish asks before an existing file is
 * overwritten; a double click on a file goes to Finish directly. The name field exists only for
 * saving and the filter button only when there are types, so their pointers are tested before use.
 * A folder or name set by the program wins over the saved state.
 */
#include "dialogs/file_dialog.h"

#include "core/file.h"
#include "core/format.h"
#include "core/path.h"
#include "dialogs/message_dialog.h"
#include "gui/band_layouts.h"
#include "gui/forced_cursor.h"
#include "gui/static.h"
#include "gui/window_descriptor.h"
#include "platform/files.h"
#include "streams/markup_parser.h"
#include "widgets/button.h"
#include "widgets/dialog_buttons.h"
#include "widgets/edit.h"
#include "widgets/menu.h"
#include "widgets/value_rows.h"

namespace {

// People keep their own files there.
YString GetFirstDirectory()
{
    // The documents folder may not exist, and then the home folder serves instead.
    const YString documents = GetSystemPath(YSystemFolder::UserDocuments);
    return DirectoryExists(documents) ? documents : GetSystemPath(YSystemFolder::User);
}

} // namespace

YFileDialog::YFileDialog(YControl* owner, Mode mode, const YString& name, const YString& caption,
                         std::vector<YFileType> types, const YString& rootPath)
    : YWindow(owner, name, caption), mode_(mode), types_(std::move(types))
{
    const YRect screen = GetWorkArea();
    // A third of the work area each way. Adding 1 rounds to the nearest whole number: a width of
    // 1001 gives 334, not 333.
    SetSize({(screen.Width() + 1) / 3, (screen.Height() + 1) / 3});
    savesChildrenState = false;
    GetDescriptor()->savesOnlyWhenAnswered = true;
    GetDescriptor()->closesOnFocusLoss = false;
    SetHelpText(Translate(
        "<p><name>File selection window</name> serves to select a file to save data to or load from. You can see a "
        "file "
        "selector in the middle of the window. File selector contains a directory tree you use to move across the file "
        "system. In many cases the range is limited to a subtree to maintain better organisation. Next to the tree you "
        "can see list of files present in selected directory. There is a splitter between both of them you can use to "
        "change size of both of the lists.</p>"));

    AddPathField();
    selector_ = &Add<YFileSelector>("fileselector", rootPath);
    selector_->OnDirectoryChange.AddHandler(*this, &YFileDialog::HearDirectory);
    selector_->GetList().OnLeftClick.AddHandler(*this, &YFileDialog::HearFileClick);
    selector_->GetList().OnLeftDoubleClick.AddHandler(*this, &YFileDialog::HearFileDoubleClick);
    SetClientControl(selector_);

    const YDialogButtons buttons = YDialogButtons::CreateOkCancel(*this);
    // The button must not end the dialog by itself. HearOk checks the input first, and Finish ends
    // the dialog with the value for OK.
    buttons.first.modalValue = 0;
    buttons.first.OnClick.AddHandler(*this, &YFileDialog::HearOk);
    if (!types_.empty())
        AddTypeButton();
    if (mode == Mode::Save)
        AddNameField();
    // Comes after AddTypeButton because it also writes the text of that button.
    ApplyType();
    // With a root path the selector stays where it began.
    selector_->SetDirectory(rootPath.IsEmpty() ? GetFirstDirectory() : selector_->GetDirectory());
    name_ ? name_->SetFocus() : selector_->GetList().SetFocus();
}

YFileDialog::~YFileDialog() = default;

void YFileDialog::AddPathField()
{
    path_ = &Add<YEdit>("path", YString(), true);
    path_->layoutBorder.y = 4;
    // The field follows the selector through HearDirectory, and the folder is saved from there.
    path_->savesState = false;
    path_->SetHelpText(
        Translate("<name>Path</name> contains current path. Write a different one and press enter to get into it."));
    path_->OnEnter.AddHandler(*this, &YFileDialog::HearPath);
    AddLabeledControl(*this, {Translate("Path"), YTextLayout::OneLine}, *path_);
}

void YFileDialog::AddNameField()
{
    YStatic& label =
        Add<YStatic>("filenamelabel", YSharedContentData(Translate("Filename"), YTextLayout::OneLine), true);
    label.layoutRatio.x = 0;
    name_ = &Add<YEdit>("filename", YString(), true);
    name_->layoutBorder = {4, 4};
    name_->SetHelpText(Translate("<name>Filename</name> contains current filename to save data to. It is modified "
                                 "automatically when you select an existing file or you can modify it manually."));
    YLayout& row = AddLayout<YLayoutBottom>();
    row.AddControl(label);
    row.AddControl(*name_);
}

void YFileDialog::AddTypeButton()
{
    typeButton_ = &Add<YButton>("filter", YSharedContentData(Translate("Filter"), YTextLayout::OneLine));
    // With a single type there is nothing to choose, but the button still shows which files are
    // listed.
    typeButton_->SetEnabled(types_.size() > 1);
    typeButton_->SetHelpText(
        Translate("<name>Filter button</name> changes current filter, which modifies files shown in "
                  "the file list. It may also define resulting file extension."));
    typeButton_->OnClick.AddHandler(*this, &YFileDialog::HearTypeButton);
    AddLayout<YLayoutBottom>().AddControl(*typeButton_);
}

std::optional<YString> YFileDialog::Execute(YControl& owner, Mode mode, const YString& name, const YString& caption,
                                            const std::vector<YFileType>& types)
{
    const YForcedCursor own({});
    YFileDialog dialog(&owner, mode, name, caption, types);
    // Every result but OK counts as cancelled. After OK the dialog object still exists, so the
    // path can be read from its controls.
    if (dialog.ShowModal(&owner) != static_cast<int>(YModalValue::OK))
        return std::nullopt;
    return dialog.GetSelectedPath();
}

// --- Types

YFileType YFileDialog::GetType() const
{
    // type_ stays below the number of types: the menu offers only valid indexes, and LoadState
    // checks the one it reads.
    return types_.empty() ? YFileType() : types_[type_];
}

// A type "Images" with the extensions png and jpg gives "Images (png;jpg)". Without extensions the
// description stands alone.
YString YFileDialog::GetTypeText(size_t index) const
{
    const YFileType& type = types_[index];
    if (type.extensions.Count() == 0)
        return type.description;
    YString extensions;
    for (int i = 0; i < type.extensions.Count(); ++i)
        extensions += (i > 0 ? ";" : "") + type.extensions[i];
    return Format("{0} ({1})", type.description, extensions);
}

void YFileDialog::ApplyType()
{
    if (typeButton_)
        typeButton_->SetContents({GetTypeText(type_), YTextLayout::OneLine}, nullptr);
    selector_->SetFileType(GetType());
}

void YFileDialog::HearTypeButton(const YOnClickParams&)
{
    typeMenu_ = std::make_unique<YMenu>(this);
    // The id of each entry is its index in types_, which HearTypeMenu takes over as type_.
    for (size_t i = 0; i < types_.size(); ++i)
        typeMenu_->Append<YMenuItem>(EncodeEntities(GetTypeText(i)), std::nullopt, static_cast<int>(i));
    typeMenu_->SetSelectedIndex(static_cast<int>(type_));
    typeMenu_->OnNotified.AddHandler(*this, &YFileDialog::HearTypeMenu);
    typeMenu_->ShowModeless(this);
}

void YFileDialog::HearTypeMenu(const YOnNotifyParams&)
{
    if (typeMenu_->chosenId < 0)
        return;
    type_ = static_cast<size_t>(typeMenu_->chosenId);
    ApplyType();
}

// --- Folder and name

YString YFileDialog::GetFileName() const
{
    // When opening, the name comes from the list and is empty if no file is selected.
    if (!name_)
        return selector_->GetList().GetSelectedFileName();
    YString name = name_->GetText();
    name.Trim();
    // ShowFileName may have hidden the extension. With a type whose only extension is xml, the
    // field shows "song" and the result is "song.xml".
    return AddOnlyExtension(name, GetType());
}

YString YFileDialog::GetSelectedPath() const
{
    return CombinePaths(selector_->GetDirectory(), GetFileName());
}

void YFileDialog::SetDirectory(const YString& path)
{
    // Kept as well as shown, so that LoadState, if it comes later, doesn't put the saved folder in
    // its place.
    directory_ = path;
    selector_->SetDirectory(path);
}

void YFileDialog::SetFileName(const YString& name)
{
    fileName_ = name;
    ShowFileName(name);
}

void YFileDialog::ShowFileName(const YString& name)
{
    selector_->GetList().SelectFile(name);
    if (!name_)
        return;
    // It is added again as the type spells it: "a.XML" and "a.xml" are two files.
    const bool hidesExtension = GetExtension(name) == GetOnlyExtension(GetType());
    name_->SetText(hidesExtension ? RemoveExtension(name) : name);
    // The next key that the user types replaces the whole name.
    name_->SelectAll();
}

void YFileDialog::CopySelectedFileName()
{
    // Nothing happens when opening, as there is no name field. When saving, a click that selects
    // no file leaves the typed name alone.
    if (const YString name = selector_->GetList().GetSelectedFileName(); name_ && !name.IsEmpty())
        ShowFileName(name);
}

// Goes to the folder in the path field and returns whether the selector now shows it. Callers must
// stop on false, since the user has already been told.
bool YFileDialog::GoToTypedFolder()
{
    const YString& text = path_->GetText();
    const YString shown = selector_->GetDirectory();
    // Even an unchanged path is checked on the disk, because the folder may have vanished since it
    // was shown.
    if (text == shown && DirectoryExists(shown))
        return true;
    // A text without a leading slash starts from the folder shown: "music" in "/home" means
    // "/home/music". The result is a separate string because SetDirectory can change the path
    // field through HearDirectory.
    const YString path = platform::ResolvePath(!text.IsEmpty() && text[0] == '/' ? text : CombinePaths(shown, text));
    const bool exists = DirectoryExists(path);
    if (exists)
        selector_->SetDirectory(path);
    // Some drives ignore the case of letters.
    if (!exists || platform::GetIdentity(selector_->GetDirectory()) != platform::GetIdentity(path)) {
        // Also reached when the folder exists but the selector ended up in another one.
        YMessageDialogWindow::Error(this, Translate("Sorry, this directory is not accessible."));
        return false;
    }
    // Puts the full path in place of what was typed, which may have been relative or spelled
    // differently.
    path_->SetText(selector_->GetDirectory());
    return true;
}

void YFileDialog::HearDirectory(const YOnNotifyParams&)
{
    path_->SetText(selector_->GetDirectory());
}

void YFileDialog::HearFileDoubleClick(const YOnClickParams& params)
{
    // A double click beside the selected file must not end the dialog.
    if (!selector_->GetList().IsOnSelectedItem(params))
        return;
    CopySelectedFileName();
    Finish();
}

// --- The end

void YFileDialog::HearOk(const YOnClickParams&)
{
    // Remembered before GoToTypedFolder can change it, for the comparison below.
    const YString shown = selector_->GetDirectory();
    if (!GoToTypedFolder())
        return;
    if (mode_ == Mode::Open && selector_->GetDirectory() != shown)
        return; // its files are to be seen first
    const YString path = GetSelectedPath();
    // The file need not exist yet, as saving may create it. An empty name is tested too, because
    // the path would then be the folder itself.
    const bool isFile = !GetFileName().IsEmpty() && !DirectoryExists(path);
    if (!isFile || (mode_ == Mode::Open && !PathExists(path)))
        return YMessageDialogWindow::Information(this, Translate("You have to select a file."));
    if (!IsListed(GetFileName()))
        return YMessageDialogWindow::Error(this, Translate("This name can't be used for a file."));
    // The converted name is measured, with its extension, because its length can differ from the
    // number of letters in the text.
    if (platform::ToFileName(GetFileName()).size() > platform::LongestFileName)
        return YMessageDialogWindow::Error(this, Translate("This name is too long for a file."));
    Finish();
}

void YFileDialog::Finish()
{
    // The question is modal, and the window can be destroyed before it is answered.
    const YControlWatch self = this;
    const YString path = GetSelectedPath();
    // Opening skips the question. The default answer is No, so that a hasty Enter overwrites
    // nothing.
    if (mode_ == Mode::Save && PathExists(path) &&
        !YMessageDialogWindow::Question(this, Format(Translate("Are you sure you want to rewrite file \"{0}\"?"), path),
                                        false))
        return;
    if (self)
        EndModal(static_cast<int>(YModalValue::OK));
}

bool YFileDialog::SaveState(YXMLItem& element)
{
    YWindow::SaveState(element);
    selector_->SaveState(element.GetOrCreateSubItem("Selector"));
    // The index is worth keeping only if there was a choice.
    if (types_.size() > 1)
        element.SetAttributeInt("filterindex", static_cast<int>(type_));
    element.SetAttribute("Path", selector_->GetDirectory());
    element.SetAttribute("FileName", GetFileName());
    return true;
}

// A folder that is gone, on a stick that was taken out, leads to the nearest one above it, without a word.
void YFileDialog::LoadState(const YXMLItem& element)
{
    YWindow::LoadState(element);
    if (const YXMLItem* const selector = element.FindSubItem("Selector"))
        selector_->LoadState(*selector);
    if (element.HasAttribute("filterindex")) {
        const int64_t index = element.GetCachedAttribute().ToInteger();
        // The index may have been saved with a longer list of types. With two types, an index of 2
        // is ignored and the present type stays.
        if (index >= 0 && index < static_cast<int64_t>(types_.size())) {
            type_ = static_cast<size_t>(index);
            ApplyType();
        }
    }
    // HasAttribute also fetches the value that GetCachedAttribute returns, so no other attribute
    // may be looked up between the two. If directory_ is set, neither is called.
    if (directory_ || element.HasAttribute("Path"))
        selector_->SetDirectory(directory_ ? *directory_ : element.GetCachedAttribute());
    // The name comes last, because selecting it needs the list of the right folder and type, and
    // hiding its extension depends on the type.
    if (fileName_ || element.HasAttribute("FileName"))
        ShowFileName(fileName_ ? *fileName_ : element.GetCachedAttribute());
}
