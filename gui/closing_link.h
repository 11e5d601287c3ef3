#pragma once

class YControl;

// Whether a window that wants to be asked may close. The dialogs set it; until then it may.
inline bool (*AskBeforeClosing)(YControl& window) = [](YControl&) { return true; };
