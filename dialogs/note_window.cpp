/*
 * Builds a form with an e-mail line and a larger text field, and turns what was typed into a note
 * for the given address. ShowNoteForm runs the form through Execute; WriteNote is the override
 * that checks the contents and packs them into a YNote.
 */
#include "dialogs/note_window.h"

#include "core/exception.h"
#include "core/format.h"
#include "gui/grid_layout.h"
#include "widgets/dialog_buttons.h"
#include "widgets/edit.h"
#include "widgets/value_rows.h"

YNoteWindow::YNoteWindow(YControl* owner, const YString& address)
    : YNoteDialog(owner, "note", Translate("Enter your note"),
                  Translate("You can use this form to contact Arbenlo directly. You can present your notes, opinions, "
                            "ideas, bugs or just anything you want our people to know. This way we would like to "
                            "improve our software as much as possible!")),
      address_(address)
{
    AddLayout<YLayoutGrid>(2, 0);
    email_ = &Add<YEdit>("email", "", true);
    AddLabeledControl(*this, {Translate("E-mail"), YTextLayout::OneLine}, *email_);
    text_ = &Add<YMultiLineEdit>("text", "", true);
    text_->minimalClientSize = {300, 300};
    SetClientControl(text_);
    YDialogButtons::CreateOkCancel(*this);
    email_->SetFocus();
}

YString YNoteWindow::GetEmail() const
{
    return email_->GetText();
}

YString YNoteWindow::GetNote() const
{
    return text_->GetText();
}

YNote YNoteWindow::WriteNote()
{
    // Only the note itself is required. An empty e-mail address goes through as it is.
    if (GetNote().IsEmpty())
        throw YException(Translate("You did not specify any note."));
    return {
        .address = address_, .subject = YString("YCrestura (prog)").ToUpper(), .text = GetNote(), .email = GetEmail()};
}

void ShowNoteForm(YControl& owner, const YString& address)
{
    // The window is a temporary that lives until Execute returns, so nothing may hold on to it
    // after that.
    YNoteWindow(&owner, address).Execute(owner, Translate("Your note has successfully been posted."));
}
