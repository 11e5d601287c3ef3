/*
 * Numbers the parts of the user interface and converts between these numbers and the words of
 * descriptions. A get function casts the enumerator to a place in a YNameList and reads the word
 * there; a parse function finds the place of a word and casts it back, so enumerators must keep
 * the order of the words. Parsing color operations, bitmap fills and alignments throws for an
 * unknown word, the other parse functions quietly give the enumerator with value 0. For those
 * three and the style metrics there is only the way from text to value.
 */
#pragma once

#include "graphics/color_op.h"
#include "values/name_list.h"

// What descriptions of windows, styles and help texts call the parts of the user interface.

enum class YStdIcon {
    Left,
    Right,
    Up,
    Down,
    Add,
    Delete,
    MoveUp,
    MoveDown,
    Duplicate,
    Report,
    List,
    Eye,
    Plus,
    Minus,
    Multiply,
    Divide,
    Close,
    Maximize,
    Unmaximize,
    Minimize,
    Help,
    Collapse,
    Load,
    Save,
    SaveAs,
    DeleteFile,
    Directory,
    DirectoryUp,
    Cancel,
    OK,
    Default,
    Enable,
    Pencil,
    Selector,
    Eraser,
    Arrow,
    ClipboardCopy,
    ClipboardPaste,
    Process,
    Play,
    Pause,
    ZoomIn,
    ZoomOut,
    ZoomDefault,
    Bullet1,
    Bullet2,
    Bullet3,
    CheckBoxOff,
    CheckBoxOn,
    CheckBoxGrayed,
    Web,
    Mail,
    Phone,
    // One past the last icon, so it grows by itself when icons are added before it. It has no
    // word: GetStdIconName gives an empty text for it.
    Count
};
// Not numbered like YModalValue, where Yes is 3 and No is 4, so the two can't be cast into each
// other.
enum class YStdBitmap { Yes, No, Notice, Question, Exclamation, Count };
enum class YStdCursor {
    Arrow,
    Wait,
    Cross,
    IBeam,
    Link,
    No,
    Pen,
    Eraser,
    Selection,
    Move,
    Size,
    ArrowUpDown,
    ArrowLeftRight,
    Hollow,
    Count
};
enum class YStdFont { Normal, Bold, Italic, Small, Large1, Large2, Large3, Large4, Count };
enum class YStdColor { Text, Shape, Highlight, Light, Dark, Red, Green, Blue, Count };
// Left is 0 and Center 1, the other way round than in YAlignment; a value must be translated, not
// cast, to build an alignment.
enum class YHorizontalObjectLayout { Left, Center, Right };
enum class YVerticalObjectLayout { Top, Center, Bottom };
enum class YControlType {
    Empty,
    NoBackground,
    Window,
    Panel,
    Control,
    Static,
    Button,
    CaptionButton,
    CheckBox,
    Tracker,
    Rotator,
    Knob,
    HScrollBar,
    VScrollBar,
    Edit,
    Switcher,
    ProgressBar,
    ListBox,
    TreeControl,
    TabSet,
    Menu,
    MenuBar,
    Count
};
enum class YCaptionType { None, Small, Normal, Large };
// None is 0, so a text that names no answer is parsed to None and can't pass for OK.
enum class YModalValue { None, OK, Cancel, Yes, No };
enum class YCheckBoxState { Off, On, Grayed };
enum class YBitmapFill { Stretch, HPattern, VPattern, Pattern };
// A new metric needs its word at the same place in the table of StyleMetricNames. Put into the
// middle of only one of them, it would shift the later metrics to wrong words.
enum class YStyleMetric {
    DefLayoutSpace,
    ScrollerLayoutSpace,
    XSpaceInContent,
    YSpaceInContent,
    XBorderInContent,
    YBorderInContent,
    DefaultListBoxItemHeight,
    ListBoxItemCheckBoxSize,
    DefaultTreeItemHeight,
    TreeItemCheckBoxSize,
    AlphaEnabled,
    AlphaDisabled,
    TabSetLeftSize,
    TabSetRightSize,
    TabSetOverlapSize,
    MenuBarLeftSize,
    MenuBarRightSize,
    MenuBarOverlapSize,
    CheckBoxIconSize,
    MaxStdIconSizeX,
    MaxStdIconSizeY,
    MaxStdBitmapSizeX,
    MaxStdBitmapSizeY,
    HSplitterSize,
    VSplitterSize,
    WindowBorderSizeX,
    WindowBorderSizeY,
    Count
};

// The horizontal place plus 4 times the vertical one.
enum class YAlignment {
    // The remainder of a division by 4 is the horizontal place, the quotient the vertical one: for
    // LeftBottom 9 % 4 = 1 is left and 9 / 4 = 2 is bottom. With three horizontal places, 3 and 7
    // have no enumerator.
    Center = 0,
    Left = 1,
    Right = 2,
    Top = 4,
    LeftTop = 5,
    RightTop = 6,
    Bottom = 8,
    LeftBottom = 9,
    RightBottom = 10,
};

extern const YNameList StdIconNames;
extern const YNameList MessageTypeNames;
extern const YNameList StdCursorNames;
extern const YNameList FontStyleNames;
extern const YNameList StdColorNames;
extern const YNameList HorizontalAlignmentNames;
extern const YNameList VerticalAlignmentNames;
extern const YNameList ControlTypeNames;
extern const YNameList CaptionTypeNames;
extern const YNameList ModalValueNames;
extern const YNameList CheckBoxStateNames;
extern const YNameList ColorOpNames;
extern const YNameList BitmapFillNames;
extern const YNameList AlignmentNames;
extern const YNameList StyleMetricNames;

inline YString GetStdIconName(YStdIcon value)
{
    return StdIconNames.GetName(static_cast<int>(value));
}
inline YStdIcon ParseStdIconName(const YString& text)
{
    return static_cast<YStdIcon>(StdIconNames.Parse(text));
}
inline YString GetMessageTypeName(YStdBitmap value)
{
    return MessageTypeNames.GetName(static_cast<int>(value));
}
inline YStdBitmap ParseMessageTypeName(const YString& text)
{
    return static_cast<YStdBitmap>(MessageTypeNames.Parse(text));
}
inline YString GetStdCursorName(YStdCursor value)
{
    return StdCursorNames.GetName(static_cast<int>(value));
}
inline YStdCursor ParseStdCursorName(const YString& text)
{
    return static_cast<YStdCursor>(StdCursorNames.Parse(text));
}
inline YString GetFontStyleName(YStdFont value)
{
    return FontStyleNames.GetName(static_cast<int>(value));
}
inline YStdFont ParseFontStyleName(const YString& text)
{
    return static_cast<YStdFont>(FontStyleNames.Parse(text));
}
inline YString GetStdColorName(YStdColor value)
{
    return StdColorNames.GetName(static_cast<int>(value));
}
inline YStdColor ParseStdColorName(const YString& text)
{
    return static_cast<YStdColor>(StdColorNames.Parse(text));
}
inline YString GetHorizontalAlignmentName(YHorizontalObjectLayout value)
{
    return HorizontalAlignmentNames.GetName(static_cast<int>(value));
}
inline YHorizontalObjectLayout ParseHorizontalAlignmentName(const YString& text)
{
    return static_cast<YHorizontalObjectLayout>(HorizontalAlignmentNames.Parse(text));
}
inline YString GetVerticalAlignmentName(YVerticalObjectLayout value)
{
    return VerticalAlignmentNames.GetName(static_cast<int>(value));
}
inline YVerticalObjectLayout ParseVerticalAlignmentName(const YString& text)
{
    // An unknown text gives Top, which is 0, and not Center; in the same way the horizontal
    // function gives Left.
    return static_cast<YVerticalObjectLayout>(VerticalAlignmentNames.Parse(text));
}
inline YString GetControlTypeName(YControlType value)
{
    return ControlTypeNames.GetName(static_cast<int>(value));
}
inline YControlType ParseControlTypeName(const YString& text)
{
    return static_cast<YControlType>(ControlTypeNames.Parse(text));
}
inline YString GetCaptionTypeName(YCaptionType value)
{
    return CaptionTypeNames.GetName(static_cast<int>(value));
}
inline YCaptionType ParseCaptionTypeName(const YString& text)
{
    return static_cast<YCaptionType>(CaptionTypeNames.Parse(text));
}
inline YString GetModalValueName(YModalValue value)
{
    return ModalValueNames.GetName(static_cast<int>(value));
}
inline YModalValue ParseModalValueName(const YString& text)
{
    return static_cast<YModalValue>(ModalValueNames.Parse(text));
}
inline YString GetCheckBoxStateName(YCheckBoxState value)
{
    return CheckBoxStateNames.GetName(static_cast<int>(value));
}
inline YCheckBoxState ParseCheckBoxStateName(const YString& text)
{
    return static_cast<YCheckBoxState>(CheckBoxStateNames.Parse(text));
}
inline YStyleMetric ParseStyleMetricName(const YString& text)
{
    // An unknown text gives DefLayoutSpace, so the result alone doesn't tell whether the text
    // named a metric.
    return static_cast<YStyleMetric>(StyleMetricNames.Parse(text));
}

// These throw when the text is neither empty nor in the list.
inline YColorOp ParseColorOpName(const YString& text)
{
    // An empty text gives place 1, "Alphablend", the fallback that ColorOpNames is built with. The
    // second argument only appears in the message of the exception.
    return static_cast<YColorOp>(ColorOpNames.ParseStrictly(text, "YColorOp"));
}
inline YBitmapFill ParseBitmapFillName(const YString& text)
{
    // An empty text gives Stretch, the value 0.
    return static_cast<YBitmapFill>(BitmapFillNames.ParseStrictly(text, "YBitmapFill"));
}
inline YAlignment ParseAlignmentName(const YString& text)
{
    // An empty text gives Center. The text is compared as a whole, horizontal place first:
    // "left,top" gives 5, while "top,left" or "left" alone throws.
    return static_cast<YAlignment>(AlignmentNames.ParseStrictly(text, "YAlignment"));
}
