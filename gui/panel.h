#pragma once

#include "gui/control.h"

// Holds other controls, with the style's background of a panel or without any.
class YPanel : public YControl {
public:
    explicit YPanel(YControl* parent, const YString& name = {}, bool withBackground = true);
};

// A plain panel whose help is that of what it holds.
class YContainer : public YPanel {
public:
    explicit YContainer(YControl* parent, const YString& name = {}, bool withBackground = false);
};

// Keeps room free in a layout.
class YSpacer final : public YControl {
public:
    YSpacer(YControl* parent, const YString& name, YSize size);
};

// A control with a window of its own from the start.
class YWindow : public YControl {
public:
    YWindow(YControl* owner, const YString& name, const YString& title, bool taskbar = false);
};
