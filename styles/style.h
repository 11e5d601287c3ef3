#pragma once

#include "core/string.h"
#include "gui/control_style.h"

class YStream;
class YStyledButton;
class YXMLItem;

struct YStyleInfo {
    YString className;
    YString description;
    YString notice;
};

// The style as widgets and the windows of its configuration see it: controls ask less of it (gui/control_style.h).
class YStyle : public YControlStyle {
public:
    // The style of the control's window. All styles of this program are of this kind.
    static YStyle& Of(const YControl& control);

    virtual YStyleInfo GetInfo() const = 0;

    // --- Its definition: a package with pictures, fonts and keys
    virtual void LoadResources(YStream& stream) = 0;
    virtual void SaveResources(YStream& stream) const = 0;
    virtual YString GetStyleFolder() const = 0;
    // What the person changed: colours, scale, and which definition it is.
    virtual void LoadConfiguration(const YXMLItem& item) = 0;
    virtual void SaveConfiguration(YXMLItem& item) const = 0;
    // Reads the definition. After a failure everything is as it was.
    virtual void Initialize() = 0;
    virtual bool EditConfiguration(YControl* owner) = 0;
    // Why the definition that the person chose wasn't taken; said once.
    virtual YString TakeLoadMessage() { return {}; }

    // --- Geometry of widgets
    // The position of a value under a point of a tracker; not limited to 0 to 1.
    virtual double GetTrackerValueAt(const YControl& control, int x) = 0;
    // Empty when the tracker shows no box.
    virtual YRect GetTrackerValueBox(const YControl& control) = 0;
    struct ScrollBarSizes {
        int arrowLength = 0;
        int leastThumb = 0;
    };
    virtual ScrollBarSizes GetScrollBarSizes(YControlType type) = 0;

    // --- Parts of widgets, in the drawer's present state
    enum ItemFlag { ItemEnabled = 4, ItemSelected = 8 };
    virtual void PaintCheckIcon(const YControl& control, YDrawer& drawer, YCheckBoxState state, const YRect& rect) = 0;
    // The row of a list, a tree or a menu; `isCurrent`: the keyboard is there.
    virtual void PaintItemBackground(const YControl& control, YDrawer& drawer, const YRect& rect, int flags,
                                     bool isCurrent) = 0;
    virtual void PaintTreeExpander(const YControl& control, YDrawer& drawer, const YRect& rect, bool isOpen) = 0;
    virtual void PaintTreeLine(const YControl& control, YDrawer& drawer, YPoint from, YPoint to) = 0;
    virtual void PaintTab(const YControl& control, YDrawer& drawer, const YRect& rect, bool isSelected) = 0;
    virtual void PaintMenuBarItem(const YControl& control, YDrawer& drawer, const YRect& rect, bool isSelected,
                                  bool isEnabled) = 0;
    virtual void PaintSplitter(const YControl& control, YDrawer& drawer, const YRect& rect, bool isVertical,
                               bool isPressed) = 0;
};
