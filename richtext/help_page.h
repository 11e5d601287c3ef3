#pragma once

#include "core/string.h"

class YControl;
class YXMLItem;

// The tags that help texts may use: name, control, value, reference and so on.
YString GetHelpTagSets();
// The help of a control's caption buttons and of all that is in it.
YString CollectHelp(YControl& control);
// What a person reads who asks for help: what this control is for, what is in it, and how controls of its kind are
// used. Empty when there is nothing to tell.
YString MakeHelpPage(const YXMLItem& record, const YString& gathered);
// The help of the control and of those around it that share theirs. Answers the one that the help belongs to: for a
// label without help, the control that it names.
YControl& FillHelpRecord(YControl& control, YXMLItem& record);
