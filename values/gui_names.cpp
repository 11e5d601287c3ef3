#include "values/gui_names.h"

namespace {

constexpr const char* standardIcons[] = {
    "left",          "right",          "up",        "down",        "add",     "delete",
    "moveup",        "movedown",       "duplicate", "report",      "list",    "eye",
    "plus",          "minus",          "mul",       "div",         "close",   "maximize",
    "unmaximize",    "minimize",       "help",      "collapse",    "load",    "save",
    "saveas",        "deletefile",     "directory", "directoryup", "cancel",  "ok",
    "default",       "enable",         "pencil",    "selector",    "eraser",  "arrow",
    "clipboardcopy", "clipboardpaste", "process",   "play",        "pause",   "zoomin",
    "zoomout",       "zoomdefault",    "bullet1",   "bullet2",     "bullet3", "checkboxoff",
    "checkboxon",    "checkboxgrayed", "www",       "mail",        "phone"};
constexpr const char* messageBitmaps[] = {"yes", "no", "notice", "question", "exclamation"};
constexpr const char* cursors[] = {"arrow",  "wait",      "cross", "ibeam", "link",    "no",      "pen",
                                   "eraser", "selection", "move",  "size",  "arrowud", "arrowlr", "hollow"};
constexpr const char* fontStyles[] = {"normal", "bold", "italic", "small", "large1", "large2", "large3", "large4"};
constexpr const char* colors[] = {"text", "shape", "highlight", "light", "dark", "red", "green", "blue"};
constexpr const char* horizontalPlaces[] = {"Left", "Center", "Right"};
constexpr const char* verticalPlaces[] = {"Top", "Center", "Bottom"};
constexpr const char* controlTypes[] = {
    "empty",       "nobackground", "window",      "panel",  "control",    "static",     "button", "captionbutton",
    "checkbox",    "tracker",      "rotator",     "knob",   "hscrollbar", "vscrollbar", "edit",   "switcher",
    "progressbar", "listbox",      "treecontrol", "tabset", "menu",       "menubar"};
constexpr const char* captionTypes[] = {"none", "small", "normal", "large"};
constexpr const char* modalValues[] = {"none", "ok", "cancel", "yes", "no"};
constexpr const char* checkBoxStates[] = {"off", "on", "grayed"};
constexpr const char* colorOps[] = {"None",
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
constexpr const char* bitmapFills[] = {"Stretch", "HPattern", "VPattern", "Pattern"};
constexpr const char* alignments[] = {"center,center", "left,center", "right,center", "yyy",
                                      "center,top",    "left,top",    "right,top",    "xxx",
                                      "center,bottom", "left,bottom", "right,bottom"};
constexpr const char* styleMetrics[] = {"deflayoutspace",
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

constinit const YNameList StdIconNames(standardIcons);
constinit const YNameList MessageTypeNames(messageBitmaps);
constinit const YNameList StdCursorNames(cursors);
constinit const YNameList FontStyleNames(fontStyles);
constinit const YNameList StdColorNames(colors);
constinit const YNameList HorizontalAlignmentNames(horizontalPlaces);
constinit const YNameList VerticalAlignmentNames(verticalPlaces);
constinit const YNameList ControlTypeNames(controlTypes);
constinit const YNameList CaptionTypeNames(captionTypes);
constinit const YNameList ModalValueNames(modalValues);
constinit const YNameList CheckBoxStateNames(checkBoxStates);
constinit const YNameList ColorOpNames(colorOps, 1);
constinit const YNameList BitmapFillNames(bitmapFills);
constinit const YNameList AlignmentNames(alignments);
constinit const YNameList StyleMetricNames(styleMetrics);
