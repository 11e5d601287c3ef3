#pragma once

class YControl;

// Asks the maker's server for a newer version, and whether to go to its page.
void CheckForUpdate(YControl& owner);
