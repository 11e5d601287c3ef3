#pragma once

class YButton;
class YControl;
class YLayout;

// The row of buttons at the bottom of a window.
struct YDialogButtons {
    // OK takes Return from anywhere in the window.
    static YDialogButtons CreateOkCancel(YControl& window, bool withCancel = true);
    static YDialogButtons CreateClose(YControl& window);

    YLayout& layout;
    YButton& first;
    YButton* second = nullptr;
};
