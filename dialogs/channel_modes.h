#pragma once

#include "core/string.h"

// How the editor names the channel modes, by their numbers in the plug-in.
struct YChannelModeText {
    const char* name;
    const char* shortName;
    const char* description;
};
const YChannelModeText& GetChannelModeText(int mode);
// Name and description, as markup.
YString GetChannelModeHelpText(int mode);
