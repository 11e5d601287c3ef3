#pragma once

class YControl;

// What controls ask of the help, which lies in later folders. They set these functions; until then nothing happens.
struct YHelpLink {
    // Shows the help of the control. With nothing to show it says so, or does nothing.
    void (*showHelp)(YControl& control, bool sayWhenNone) = [](YControl&, bool) {};
    void (*saveDocumentation)(YControl& window) = [](YControl&) {};
    void (*saveScreenshot)(YControl& window) = [](YControl&) {};
};

inline YHelpLink HelpLink;
