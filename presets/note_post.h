#pragma once

#include "core/string.h"
#include "values/value_ref.h"

// The server takes only notes that are signed with this year's number.
YString MakeFormHash();

// What people send to the maker through his web server.
struct YNote {
    YString address; // of the server's form
    YString check = MakeFormHash();
    YString subject;
    YString text;
    YString email;               // empty: they don't tell
    YString attachmentName = {}; // empty: there is none
    YString attachment = {};
    bool isAttachmentHex = false;
};

// Connects, sends, and waits for the answer. Throws when the server can't be reached or doesn't take the note.
void PostNoteForm(const YNote& note, YShared<int>& step);
constexpr int NotePostSteps = 2;
