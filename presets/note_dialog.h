#pragma once

#include "gui/panel.h"
#include "presets/note_post.h"

// A form whose contents go to the maker. Neither the texts nor anything else of it is kept on the disk.
class YNoteDialog : public YWindow {
public:
    // Above the fields stands what they are for.
    YNoteDialog(YControl* owner, const YString& name, const YString& title, const YString& info);

    // Shows it until it was cancelled or has arrived, and says so. It opens again with all that was typed when sending
    // failed or was broken off.
    void Execute(YControl& owner, const YString& thanks);

protected:
    // What to send. Throws when something is missing.
    virtual YNote WriteNote() = 0;
};
