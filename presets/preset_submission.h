#pragma once

#include "core/maker.h"
#include "presets/note_dialog.h"

class YEdit;
class YPresetTarget;
class YXMLItem;

// Asks who has made the settings that are sent to the maker.
class YNoteWindowWithAttachement final : public YNoteDialog {
public:
    YNoteWindowWithAttachement(YControl* owner, YPresetTarget& plugin, const YString& address);

private:
    YEdit& AddField(const char* name, const char* label, const char* placeholder = "");
    YNote WriteNote() override;
    // What people have told about themselves, line by line.
    YString WriteText() const;
    void FillAuthor(YXMLItem& item) const;

    YPresetTarget& plugin_;
    const YString address_;
    YEdit* name_;
    YEdit* email_;
    YEdit* website_;
    YEdit* notes_;
};

// The current settings, as a preset that the maker may give to everybody.
void SendPreset(YPresetTarget& plugin, YControl& owner, const YString& address = NotePostAddress);
