/*
 * Holds the words for the parts of the user interface and builds from each table a YNameList to
 * search in. The place of a word is the value of its enumerator, and nothing checks this when
 * compiling, so a table and its enum must be extended and reordered together. The lists keep only
 * a pointer to their table, which has static storage and so lives as long as the program. As
 * `constinit` demands initialization at compile time, the lists are ready before constructors of
 * global objects run.
 */
#include "values/gui_names.h"

namespace {

// Matched with YStdIcon by place, not by spelling: "mul" is at place 14 like YStdIcon::Multiply,
// and "www" at 50 like YStdIcon::Web.
constexpr const char* StandardIcons[] = {
    "left",          "right",          "up",        "down",        "add",     "delete",
    "moveup",        "movedown",       "duplicate", "report",      "list",    "eye",
    "plus",          "minus",          "mul",       "div",         "close",   "maximize",
    "unmaximize",    "minimize",       "help",      "collapse",    "load",    "save",
    "saveas",        "deletefile",     "directory", "directoryup", "cancel",  "ok",
    "default",       "enable",         "pencil",    "selector",    "eraser",  "arrow",
    "clipboardcopy", "clipboardpaste", "process",   "play",        "pause",   "zoomin",
    "zoomout",       "zoomdefault",    "bullet1",   "bullet2",     "bullet3", "checkboxoff",
    "checkboxon",    "checkboxgrayed", "www",       "mail",        "phone"};
// The same word has another number in other tables: "no" is 1 here, 5 in Cursors and 4 in
// ModalValues. A number has a meaning only together with its own list.
constexpr const char* MessageBitmaps[] = {"yes", "no", "notice", "question", "exclamation"};
constexpr const char* Cursors[] = {"arrow",  "wait",      "cross", "ibeam", "link",    "no",      "pen",
                                   "eraser", "selection", "move",  "size",  "arrowud", "arrowlr", "hollow"};
constexpr const char* FontStyles[] = {"normal", "bold", "italic", "small", "large1", "large2", "large3", "large4"};
constexpr const char* Colors[] = {"text", "shape", "highlight", "light", "dark", "red", "green", "blue"};
// Left is 0 and Center 1 here, while in Alignments the center comes first, so numbers of the two
// can't be exchanged.
constexpr const char* HorizontalPlaces[] = {"Left", "Center", "Right"};
constexpr const char* VerticalPlaces[] = {"Top", "Center", "Bottom"};
constexpr const char* ControlTypes[] = {
    "empty",       "nobackground", "window",      "panel",  "control",    "static",     "button", "captionbutton",
    "checkbox",    "tracker",      "rotator",     "knob",   "hscrollbar", "vscrollbar", "edit",   "switcher",
    "progressbar", "listbox",      "treecontrol", "tabset", "menu",       "menubar"};
constexpr const char* CaptionTypes[] = {"none", "small", "normal", "large"};
constexpr const char* ModalValues[] = {"none", "ok", "cancel", "yes", "no"};
constexpr const char* CheckBoxStates[] = {"off", "on", "grayed"};
// The order has to follow the numbering of YColorOp, which comes from graphics/color_op.h.
constexpr const char* ColorOps[] = {"None",
                                    "Alphablend",
                                    "Modulate",
                                    "Copy",
                                    "Overlay",
                                    "Color",
                                    "Invert",
                                    "Add",
                                    "Subtract",
                                    "Lighten",
                                    "Darken",
                                    "Difference",
                                    "IncContrast",
                                    "DecContrast",
                                    "LightenByContrast",
                                    "DarkenByContrast",
                                    "AddAndOverflow"};
constexpr const char* BitmapFills[] = {"Stretch", "HPattern", "VPattern", "Pattern"};
// Each row is one vertical place and takes four entries, though there are only three horizontal
// places. That keeps the sum of horizontal place and 4 times the vertical one valid:
// "right,bottom" is found at 2 + 4 * 2 = 10. Taking out an entry would shift all that follow
// against YAlignment.
constexpr const char* Alignments[] = {"center,center", "left,center", "right,center", "yyy",
                                      "center,top",    "left,top",    "right,top",    "xxx",
                                      "center,bottom", "left,bottom", "right,bottom"};
// Texts must spell the metrics as they are here, which can differ from the enumerators:
// "xspaceinycontent" is at place 2 and so gives YStyleMetric::XSpaceInContent.
constexpr const char* StyleMetrics[] = {"deflayoutspace",
                                        "scrollerlayoutspace",
                                        "xspaceinycontent",
                                        "yspaceinycontent",
                                        "xborderinycontent",
                                        "yborderinycontent",
                                        "defaultlistboxitemheight",
                                        "listboxitemcheckboxsize",
                                        "defaulttreeitemheight",
                                        "treeitemcheckboxsize",
                                        "alphaenabled",
                                        "alphadisabled",
                                        "tabsetleftsize",
                                        "tabsetrightsize",
                                        "tabsetoverlapsize",
                                        "menubarleftsize",
                                        "menubarrightsize",
                                        "menubaroverlapsize",
                                        "checkboxiconsize",
                                        "maxstdiconsizex",
                                        "maxstdiconsizey",
                                        "maxstdbitmapsizex",
                                        "maxstdbitmapsizey",
                                        "hsplittersize",
                                        "vsplittersize",
                                        "windowbordersizex",
                                        "windowbordersizey"};

} // namespace

// Without a second argument the fallback is 0, the first word of the table, here "left".
constinit const YNameList StdIconNames(StandardIcons);
constinit const YNameList MessageTypeNames(MessageBitmaps);
constinit const YNameList StdCursorNames(Cursors);
constinit const YNameList FontStyleNames(FontStyles);
constinit const YNameList StdColorNames(Colors);
constinit const YNameList HorizontalAlignmentNames(HorizontalPlaces);
constinit const YNameList VerticalAlignmentNames(VerticalPlaces);
constinit const YNameList ControlTypeNames(ControlTypes);
constinit const YNameList CaptionTypeNames(CaptionTypes);
constinit const YNameList ModalValueNames(ModalValues);
constinit const YNameList CheckBoxStateNames(CheckBoxStates);
// The fallback is place 1, "Alphablend", because place 0 is "None".
constinit const YNameList ColorOpNames(ColorOps, 1);
constinit const YNameList BitmapFillNames(BitmapFills);
constinit const YNameList AlignmentNames(Alignments);
constinit const YNameList StyleMetricNames(StyleMetrics);
