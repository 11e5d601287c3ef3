/*
 * Declares the note form and a function that shows it.
 */
#pragma once

#include "core/maker.h"
#include "presets/note_dialog.h"

class YEdit;

// A message to the maker.
class YNoteWindow final : public YNoteDialog {
public:
    YNoteWindow(YControl* owner, const YString& address);

    YString GetEmail() const;
    YString GetNote() const;

private:
    YNote WriteNote() override;

    // A copy, so the window doesn't depend on how long the caller's string lives.
    const YString address_;
    YEdit* email_;
    YEdit* text_;
};

void ShowNoteForm(YControl& owner, const YString& address = NotePostAddress);
