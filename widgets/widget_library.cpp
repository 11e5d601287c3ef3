/*
 * Registers a maker for each element name in a table, through which the loader of window
 * descriptions creates widgets, and gives styles a function that makes caption buttons.
 */
#include "widgets/widget_library.h"

#include "gui/xml_loader.h"
#include "styles/style_link.h"
#include "widgets/button.h"
#include "widgets/check_box.h"
#include "widgets/combo_edit.h"
#include "widgets/directory_tree.h"
#include "widgets/knob.h"
#include "widgets/menu_bar.h"
#include "widgets/progress_bar.h"
#include "widgets/scroll_bar.h"
#include "widgets/splitter.h"
#include "widgets/switcher.h"
#include "widgets/tab_set.h"
#include "widgets/tracker.h"
#include "widgets/zoomer.h"

namespace {

// Each instance is a plain function with the same signature, so its address fits the table. T must
// be constructible from a parent and a name alone.
template<class T>
YControl& Make(YControl& parent)
{
    return parent.Add<T>("");
}

// For widgets whose constructor also wants content: they start with an empty text on one line.
template<class T>
YControl& MakeWithText(YControl& parent)
{
    return parent.Add<T>("", YSharedContentData("", YTextLayout::OneLine));
}

YStyledButton* MakeCaptionButton(YControl& captionPanel, const char* name)
{
    return &captionPanel.Add<YButton>(YString::InitFromCString(name), YSharedContentData());
}

} // namespace

void AddWidgets()
{
    // A new element needs one line here, with the maker that suits its constructor. The table is
    // static and built at compile time, so the names stay valid after the call.
    static constexpr struct {
        const char* name;
        YXmlLoader::ControlMaker make;
    } Elements[] = {
        {"button", MakeWithText<YButton>},
        {"repeaterbutton", MakeWithText<YRepeaterButton>},
        {"checkbox", MakeWithText<YCheckBox>},
        {"comboedit", Make<YComboEdit>},
        {"edit", Make<YEdit>},
        {"multilineedit", Make<YMultiLineEdit>},
        {"tabset", Make<YTabSet>},
        {"listbox", Make<YListBox>},
        {"treecontrol", Make<YTreeControl>},
        {"menubar", Make<YMenuBar>},
        {"progressbar", Make<YProgressBar>},
        {"scrollbar", Make<YScrollBar>},
        {"tracker", Make<YTracker>},
        {"rotator", Make<YRotator>},
        {"knob", Make<YKnob>},
        {"zoomer", Make<YZoomer>},
        {"splitter", Make<YSplitter>},
        {"switcher", Make<YSwitcher>},
        {"directorytree", Make<YDirectoryTreeControl>},
    };
    for (const auto& [name, make] : Elements)
        YXmlLoader::AddControl(name, make);
    StyleLink.makeCaptionButton = MakeCaptionButton;
}
