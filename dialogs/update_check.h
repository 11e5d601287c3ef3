#pragma once

#include "core/maker.h"
#include "core/string.h"

class YControl;

// Asks the maker's server for a newer version, and whether to go to its page.
void CheckForUpdate(YControl& owner, const YString& server = MakerWebAddress);
