/*
 * Implements a text box with one or more lines. text_ holds the characters, the cursor and the
 * selection, while LayOutText cuts the text into lines_, a table of starts and lengths that
 * painting, hit testing and cursor movement read. A key, a paste or a menu command changes text_
 * under LockForChange; the table is then rebuilt, the view scrolls to the cursor and the change is
 * posted. Cursor and scrolling code index lines_ without checks, so a change of text, width or
 * wrapping must be followed by LayOutText before they run.
 */
#include "widgets/edit.h"

#include "core/clipboard.h"
#include "core/exception.h"
#include "core/format.h"
#include "graphics/resize.h"
#include "gui/band_layouts.h"
#include "gui/control_style.h"
#include "streams/xml_item.h"
#include "widgets/button.h"
#include "widgets/control_help.h"
#include "widgets/dialog_link.h"
#include "widgets/menu.h"
#include "widgets/scroll_bar.h"

#include <algorithm>

namespace {

// Each tick flips the caret, so a full cycle of on and off takes two periods.
constexpr int BlinkPeriod = 200;

// A small keyboard.
const YBitmap& GetKeyPicture()
{
    // Built on the first call and never deleted, so the reference stays good even while other
    // statics are destroyed.
    static const YBitmap& picture = *[] {
        static constexpr const char* Rows[] = {
            "################", //
            "#..............#", //
            "#.#.#.#.#.#.##.#", //
            "#..............#", //
            "#.##.#.#.#.#.#.#", //
            "#..............#", //
            "#.#..######..#.#", //
            "#.#..######..#.#", //
            "#..............#", //
            "################",
        };
        auto* const bitmap = new YBitmap(16, 10);
        for (int y = 0; y < 10; ++y) {
            // Pixels differ only in opacity, 255 at a '#' and 0 elsewhere, because
            // UpdateKeyPicture uses the picture as a mask in the text colour.
            for (int x = 0; x < 16; ++x)
                bitmap->GetRow(y)[x] = YColor(255, 255, 255, Rows[y][x] == '#' ? 255 : 0);
        }
        return bitmap;
    }();
    return picture;
}

// HandleKeyDown reports these keys as handled although the text changes only with the Character
// event. Without that they would go on to YControl::OnEvent.
bool IsTypingKey(int key)
{
    return (key >= '0' && key <= '9') || (key >= 'A' && key <= 'Z');
}

YString UnifyLineEnds(YString text)
{
    // The pairs go first. The other way round "a\r\nb" would become "a\n\nb", with an empty line
    // too many.
    text.ReplaceAll("\r\n", "\n");
    text.ReplaceAll("\r", "\n");
    return text;
}

} // namespace

// The scroll bars must exist before LayOutText, which reaches them through UpdateScrollBars.
// keyButton_ is set only with hasKeyButton, so other methods test it before use.
YEdit::YEdit(YControl* parent, const YString& name, const YString& text, bool hasKeyButton) : YControl(parent, name)
{
    SetControlType(YControlType::Edit);
    isInteractive = true;
    keysAfterClick = PlayheadKeys::All;
    layoutRatio.y = 0;
    verticalBar_ = &Add<YScrollBar>("VScrollBar");
    horizontalBar_ = &Add<YScrollBar>("HScrollBar", YScrollBar::Horizontal);
    for (YScrollBar* const bar : {verticalBar_, horizontalBar_}) {
        bar->OnChange.AddHandler(*this, &YEdit::HearScrollBar);
        bar->SetVisible(false);
        bar->savesState = false;
    }
    AddLayout<YLayoutBottom>().AddControl(*horizontalBar_);
    AddLayout<YLayoutRight>().AddControl(*verticalBar_);
    if (hasKeyButton) {
        keyButton_ = &Add<YButton>("Key", YSharedContentData());
        keyButton_->MakePart();
        keyButton_->OnClick.AddHandler(*this, &YEdit::HearKeyButton);
        AddLayout<YLayoutRight>().AddControl(*keyButton_);
        UpdateKeyPicture();
    }
    ApplyDefaultSize();
    text_.Set(text);
    LayOutText();
}

YEdit::~YEdit() = default;

// It grows with the icons.
void YEdit::UpdateKeyPicture()
{
    const YBitmap& picture = GetKeyPicture();
    const int width = GetStyle().GetIcon(YStdIcon::Down, this, YDrawer::Enabled).GetWidth();
    // Keeps the proportions of 16 by 10: an icon width of 32 gives a height of 32 * 10 / 16 = 20.
    ResizeFrom(keyPicture_, picture, width, width * picture.GetHeight() / picture.GetWidth());
    keyButton_->SetContent(MakeTightContent(YContentData::Mask{&keyPicture_, YStdColor::Text}));
}

void YEdit::LoadFromXml(const YXMLItem& element)
{
    YControl::LoadFromXml(element);
    // GetCachedAttribute belongs to the HasAttribute just before it, so no other attribute may be
    // looked up between the two.
    const auto read = [&element](const char* key, auto apply) {
        if (element.HasAttribute(key))
            apply(YString(element.GetCachedAttribute()));
    };
    // Limits the number to what a non-negative int holds: "-5" becomes 0, and a number too large
    // becomes INT32_MAX.
    const auto toInt = [](const YString& text) {
        return static_cast<int>(std::clamp<int64_t>(text.ToInteger(), 0, INT32_MAX));
    };
    // The order counts. The maximum length is set before the text comes in, and the cursor and the
    // selection are places in that text, so they follow it.
    read("wraplines", [&](const YString& value) { SetWrapLines(toInt(value) != 0); });
    read("readonly", [&](const YString& value) { SetReadOnly(toInt(value) != 0); });
    read("multiline", [&](const YString& value) { SetMultiLine(toInt(value) != 0); });
    read("centertext", [&](const YString& value) { centersText = toInt(value) != 0; });
    read("maxlength", [&](const YString& value) { SetMaxLength(toInt(value)); });
    read("text", [&](const YString& value) { SetText(value); });
    read("cursorpos", [&](const YString& value) { SetCursorPosition(toInt(value)); });
    // Only the first character counts, and an empty value leaves the mask as it was.
    read("showchar", [&](const YString& value) { maskCharacter = value.IsEmpty() ? maskCharacter : value[0]; });
    // One attribute is enough: the missing one is filled from the present selection, so
    // "selectionend" alone keeps its start.
    if (element.HasAttribute("selectionstart") || element.HasAttribute("selectionend")) {
        const YEditText::Range before = GetSelection();
        SetSelection(toInt(element.GetAttribute("selectionstart", YString::FromInteger(before.first))),
                     toInt(element.GetAttribute("selectionend", YString::FromInteger(before.end))));
    }
    // Upper and lower case are the same here, and a value other than the two names chooses
    // AllFilter.
    read("filter", [&](const YString& value) {
        const auto is = [&value](const char* name) { return YString::CompareNoCase(value, name) == 0; };
        SetCharFilter(is("int")     ? YCharFilter::IntegerFilter
                      : is("float") ? YCharFilter::FloatFilter
                                    : YCharFilter::AllFilter);
    });
}

// Masked text is not written to the state. The result is then that of the base class alone.
bool YEdit::SaveState(YXMLItem& element)
{
    const bool hasState = YControl::SaveState(element);
    if (IsMasked())
        return hasState;
    element.SetAttribute("text", GetText());
    return true;
}

void YEdit::LoadState(const YXMLItem& element)
{
    // Turns false if the control is destroyed while the base class loads its state. After that no
    // member may be touched.
    const YControlWatch self = this;
    YControl::LoadState(element);
    if (!self || IsMasked() || !element.HasAttribute("text"))
        return;
    SetText(element.GetCachedAttribute());
    OnNotify();
}

// --- The text

void YEdit::SetText(const YString& text)
{
    // An equal text returns early and leaves cursor, selection and scrolling alone. SetText posts
    // nothing: LoadState and HearContextMenu report the change themselves.
    if (text == GetText())
        return;
    {
        const YSyncGuard guard = LockForChange();
        text_.Set(text);
    }
    LayOutText();
    ShowCursor();
}

void YEdit::SetMaxLength(int length)
{
    const YSyncGuard guard = LockForChange();
    text_.SetMaxLength(length);
    LayOutText();
}

void YEdit::SetCursorPosition(int position)
{
    text_.MoveCursor(position);
    ShowCursor();
}

void YEdit::SetSelection(int anchor, int end)
{
    text_.Select(anchor, end);
    Invalidate();
}

void YEdit::SelectAll()
{
    text_.SelectAll();
    Invalidate();
}

void YEdit::SetMultiLine(bool multiLine)
{
    isMultiLine_ = multiLine;
    if (keyButton_)
        keyButton_->layoutRatio.y = multiLine ? 0 : 100; // beside the first line
    LayOutText();
}

// Matters only with several lines, since LayOutText makes one line of a single-line text in either
// case.
void YEdit::SetWrapLines(bool wraps)
{
    wrapsLines_ = wraps;
    LayOutText();
}

// The flag is tested where keys, characters and menu commands come in. SetText and InsertText do
// not look at it, so the program can still change a read-only text.
void YEdit::SetReadOnly(bool readOnly)
{
    isReadOnly_ = readOnly;
    if (keyButton_)
        keyButton_->SetVisible(!readOnly);
}

// The layout comes first, because ShowCursor looks the cursor up in lines_. The post comes last,
// when text, lines and scrolling agree again.
void YEdit::OnTextChanged()
{
    LayOutText();
    ShowCursor();
    PostChanged();
}

// Runs one of the editing methods of YEditText, whose result tells whether the text changed. The
// guard's block ends before OnTextChanged, so layout and posting do not run under this lock.
void YEdit::Apply(Change change)
{
    bool isChanged = false;
    {
        const YSyncGuard guard = LockForChange();
        isChanged = (text_.*change)();
    }
    if (isChanged)
        OnTextChanged();
}

void YEdit::InsertText(const YString& text)
{
    bool isChanged = false;
    {
        const YSyncGuard guard = LockForChange();
        isChanged = text_.Insert(text);
    }
    if (isChanged)
        OnTextChanged();
}

// Copies the text as well as the settings, but not isReadOnly_. The flags are set directly rather
// than by their setters, so that one LayOutText at the end serves them together.
void YEdit::CopySettingsTo(YEdit& other) const
{
    other.SetFont(GetFont());
    other.charFilter_ = charFilter_;
    other.maskCharacter = maskCharacter;
    other.placeholder = placeholder;
    other.preferredLines = preferredLines;
    other.centersText = centersText;
    other.allowsClipboard = allowsClipboard;
    other.layoutBorder = layoutBorder;
    other.isMultiLine_ = isMultiLine_;
    other.wrapsLines_ = wrapsLines_;
    {
        const YSyncGuard guard = other.LockForChange();
        other.text_ = text_;
    }
    other.LayOutText();
    other.ShowCursor();
}

// --- Lines

YFont& YEdit::GetTextFont() const
{
    return GetStyle().GetFont(GetFont(), this, GetVisualState());
}

// A mask gives one character for each hidden one, so places in the shown string and in the text
// are the same. With '*' three characters become "***", and a count past the end is cut to what is
// left.
YString YEdit::GetShown(int first, int count) const
{
    if (!IsMasked())
        return GetText().Mid(first, count);
    YString shown;
    shown.AppendRepeated(maskCharacter, std::min(count, text_.Length() - first));
    return shown;
}

// Measures what is shown, not what is stored; otherwise caret, selection and hits would not fit
// the masked characters on the screen.
int YEdit::GetWidth(int first, int count) const
{
    return GetTextFont().GetTextWidth(GetShown(first, count));
}

// Leaves at least one entry in lines_, even for an empty text, and other methods rely on that.
// While there is no width to wrap to, the text is cut at its line feeds only.
void YEdit::LayOutText()
{
    lines_.clear();
    const int width = GetTextRect().Width();
    if (!isMultiLine_) {
        lines_.push_back({0, text_.Length()});
    } else if (wrapsLines_ && width > 0) {
        AddWrappedLines(width);
    } else {
        // A line does not include its line feed. "ab\n\ncd\n" gives {0, 2}, {3, 0} and {4, 2}
        // here, and the final line feed adds {7, 0} below.
        for (int start = 0; start < text_.Length();) {
            const int found = GetText().Find('\n', start);
            const int end = found < 0 ? text_.Length() : found;
            lines_.push_back({start, end - start});
            start = end + 1;
        }
    }
    // Behind a final line feed the cursor stands in a line of its own.
    if (lines_.empty() || (isMultiLine_ && text_.Length() > 0 && GetText()[text_.Length() - 1] == '\n'))
        lines_.push_back({text_.Length(), 0});
    // Only the horizontal scroll bar needs this width, so the lines are not measured when it is
    // hidden.
    widestLine_ = 0;
    if (isMultiLine_ && !wrapsLines_) {
        for (const Line& line : lines_)
            widestLine_ = std::max(widestLine_, GetWidth(line.start, line.length));
    }
    UpdateScrollBars();
    Invalidate();
}

void YEdit::AddWrappedLines(int width)
{
    // Rectangles include their last pixel, hence width - 1. A bottom of INT32_MAX - 1 makes a
    // height of INT32_MAX, the most an int holds.
    YTextLayout layout(GetTextFont(), GetText(), {0, 0, width - 1, INT32_MAX - 1}, 0);
    YTextLayout::Line line;
    while (layout.Next(line))
        lines_.push_back({line.first, line.count});
}

void YEdit::UpdateScrollBars()
{
    const YRect area = GetTextRect();
    // Counts the rows that fit in full, but at least one: an area 50 high with lines of 16 has 3.
    // The inner max avoids a division by zero.
    const int rows = std::max(1, area.Height() / std::max(1, GetTextFont().GetLineHeight()));
    const int last = static_cast<int>(lines_.size()) - 1;
    verticalBar_->SetVisible(isMultiLine_);
    horizontalBar_->SetVisible(isMultiLine_ && !wrapsLines_);
    if (!isMultiLine_) {
        firstLine_ = 0;
        // The extra pixel is for the caret behind the last character. A text 120 wide in an area
        // of 100 scrolls by up to 21, one of 60 not at all.
        scrollX_ = std::clamp(scrollX_, 0, std::max(0, GetWidth(0, text_.Length()) + 1 - area.Width()));
        return;
    }
    verticalBar_->SetRange(0, last, firstLine_, rows);
    // The position is read back because the bar may have limited it to the new range, as when
    // lines were deleted. The clamp keeps firstLine_ a valid index.
    firstLine_ = std::clamp(verticalBar_->GetPosition(), 0, last);
    if (wrapsLines_) {
        scrollX_ = 0;
        return;
    }
    horizontalBar_->SetRange(0, widestLine_, scrollX_, std::max(1, area.Width()));
    scrollX_ = horizontalBar_->GetPosition();
}

// Where a long word is broken, the place between belongs to the later line.
int YEdit::GetCursorLine() const
{
    // Finds the first line that starts behind the cursor and steps back one. With starts 0, 3, 4
    // and 7, cursor 5 stops at the 7, which gives index 2.
    const auto next = std::ranges::upper_bound(lines_, text_.GetCursor(), {}, &Line::start);
    return std::max(0, static_cast<int>(next - lines_.begin()) - 1);
}

// The last cursor place that GetCursorLine still counts to this line.
int YEdit::GetLineEnd(int index) const
{
    const size_t next = static_cast<size_t>(index) + 1;
    if (next == lines_.size())
        return text_.Length(); // behind a last blank, too, that has no more room
    const int end = lines_[next - 1].start + lines_[next - 1].length;
    // If the next line starts right at the end, nothing lies between them and that place is the
    // next line's. {0, 10} followed by {10, 5} ends at 9, but {0, 2} followed by {3, 0} ends at 2,
    // before the line feed.
    return lines_[next].start == end ? end - 1 : end;
}

// The result may lie outside the area, for lines scrolled out of sight. A single line is centred
// in height: 16 in an area of 30 starts 7 below the top.
int YEdit::GetRowTop(int line) const
{
    const YRect area = GetTextRect();
    const int height = GetTextFont().GetLineHeight();
    return isMultiLine_ ? area.top + (line - firstLine_) * height : area.top + (area.Height() - height) / 2;
}

int YEdit::GetLineLeft(const Line& line) const
{
    const YRect area = GetTextRect();
    // A line wider than the area gets no room and starts at the left. One of 60 in an area of 100
    // has a room of 40 and is moved by 20.
    const int room = centersText ? std::max(0, area.Width() - GetWidth(line.start, line.length)) : 0;
    return area.left - scrollX_ + room / 2;
}

int YEdit::HitTest(YPoint point) const
{
    // A point above the area gives a negative row: 20 pixels above, with lines of 16, is row -1.
    // So dragging beyond the edge reaches lines out of sight, and ShowCursor then scrolls to them.
    const int row = (point.y - GetRowTop(firstLine_)) / std::max(1, GetTextFont().GetLineHeight());
    const int index = isMultiLine_ ? std::clamp(firstLine_ + row, 0, static_cast<int>(lines_.size()) - 1) : 0;
    const Line& line = lines_[static_cast<size_t>(index)];
    const int along = point.x - GetLineLeft(line);
    const int place = along < 0 ? 0 : GetTextFont().GetIndexAtWidth(GetShown(line.start, line.length), along);
    // A blank at the very end may have found no room in the last line. A hit at the end of that
    // line goes to the end of the text, behind such a blank.
    return &line == &lines_.back() && place == line.length ? GetLineEnd(index) : line.start + place;
}

// Scrolls to the cursor, and repaints.
void YEdit::ShowCursor()
{
    const int index = GetCursorLine();
    const YRect area = GetTextRect();
    const int rows = std::max(1, area.Height() / std::max(1, GetTextFont().GetLineHeight()));
    if (isMultiLine_)
        firstLine_ = std::clamp(firstLine_, std::max(0, index - rows + 1), index);
    // Without a width the lower limit below would be x + 1, above the upper limit x, which
    // std::clamp does not allow.
    if ((!isMultiLine_ || !wrapsLines_) && area.Width() > 0) {
        const Line& line = lines_[static_cast<size_t>(index)];
        const int x = GetWidth(line.start, text_.GetCursor() - line.start);
        // Keeps the caret's own pixel inside: at x = 150 in an area of 100, scrollX_ is at least
        // 51 and at most 150.
        scrollX_ = std::clamp(scrollX_, std::max(0, x + 1 - area.Width()), x);
    }
    // Comes after the new positions are set, since it hands them to the scroll bars.
    UpdateScrollBars();
    Invalidate();
}

// Moves only the view. The cursor may be out of sight until something calls ShowCursor.
void YEdit::HearScrollBar(const YOnNotifyParams&)
{
    firstLine_ = verticalBar_->GetPosition();
    if (!wrapsLines_)
        scrollX_ = horizontalBar_->GetPosition();
    Invalidate();
}

// Asks for a height only: 3 preferred lines of 16 make 48.
YSize YEdit::GetContentSize()
{
    return {0, preferredLines * GetTextFont().GetLineHeight()};
}

void YEdit::UpdateVisibleRect()
{
    // The base class goes first, so that the text is laid out for the new rectangle. Wrapping,
    // rows and scroll limits depend on it.
    YControl::UpdateVisibleRect();
    LayOutText();
}

void YEdit::ForgetSizes()
{
    if (keyButton_)
        UpdateKeyPicture();
}

// --- Painting

void YEdit::Paint(YDrawer& drawer)
{
    const YRect area = GetTextRect();
    const YDrawerClip clip(drawer, area);
    if (text_.Length() == 0 && !HasFocus()) {
        drawer.AlignedTextOut(drawer.GetFont(YStdFont::Italic), area, placeholder,
                              YTextLayout::SingleLine | (isMultiLine_ ? 0 : YTextLayout::Middle),
                              drawer.GetStyleColor(YStdColor::Text), YColorOp::Alphablend);
        return;
    }
    const int height = drawer.GetFont(YDrawer::ControlFont).GetLineHeight();
    for (int i = firstLine_; i < static_cast<int>(lines_.size()); ++i) {
        const int top = GetRowTop(i);
        // A row that starts on the last pixel still shows in part, so it is painted and the clip
        // cuts it.
        if (top > area.bottom)
            break;
        PaintLine(drawer, lines_[static_cast<size_t>(i)], {area.left, top, area.right, top + height - 1});
    }
}

// The text is painted first, then the selection and the caret invert what is there. A caret within
// a selection thus inverts it back and can still be seen. The line must be an element of lines_,
// not a copy, as its address is compared below.
void YEdit::PaintLine(YDrawer& drawer, const Line& line, const YRect& row)
{
    constexpr YColor InFull = {255, 255, 255}; // only its opacity counts where colours are inverted
    const int left = GetLineLeft(line);
    const YString shown = GetShown(line.start, line.length);
    // The right end is far off, so the row does not limit the text; the clip does. Half of
    // INT32_MAX leaves space for a negative left after scrolling, where right - left could
    // otherwise overflow.
    drawer.AlignedTextOut(drawer.GetFont(YDrawer::ControlFont), {left, row.top, INT32_MAX / 2, row.bottom}, shown,
                          YTextLayout::SingleLine, drawer.GetStyleColor(YStdColor::Text), YColorOp::Alphablend);
    const YEditText::Range selection = GetSelection();
    // Takes the part of the selection within this line. For 2 to 8 and the line {4, 3} that is 4
    // to 7; for {0, 2} it is empty.
    const int first = std::max(selection.first, line.start);
    const int end = std::min(selection.end, line.start + line.length);
    if (first < end) {
        const int start = left + GetWidth(line.start, first - line.start);
        drawer.FillRectangle({start, row.top, start + GetWidth(first, end - first) - 1, row.bottom}, InFull,
                             YColorOp::Invert);
    }
    const bool hasCursor = &line == &lines_[static_cast<size_t>(GetCursorLine())];
    if (!isCaretVisible_ || !hasCursor)
        return;
    const int x = left + GetWidth(line.start, text_.GetCursor() - line.start);
    // Behind a line that fills the whole width the caret would stand one pixel outside, so it is
    // moved back to the last one.
    drawer.VerticalLine(std::min(x, row.right), row.top, row.bottom, InFull, YColorOp::Invert);
}

// The caret shows at once on gaining the focus, not after the first tick. The timer must stop when
// it is hidden, because OnTimer would turn it on again.
void YEdit::ShowCaret(bool visible)
{
    isCaretVisible_ = visible;
    Invalidate();
    SetTimer(visible ? BlinkPeriod : 0);
}

void YEdit::OnTimer()
{
    isCaretVisible_ = !isCaretVisible_;
    const int top = GetRowTop(GetCursorLine());
    const YRect area = GetTextRect();
    InvalidateRect({area.left, top, area.right, top + GetTextFont().GetLineHeight() - 1});
}

// --- Mouse

void YEdit::MoveCursor(int position, bool extends)
{
    text_.MoveCursor(position, extends);
    ShowCursor();
}

void YEdit::HandleMouse(const YSystemEvent& event)
{
    const bool isMove = event.kind == YSystemEvent::MouseMove;
    // In a centred single line the mouse does not place the cursor: its present place stands in
    // for the hit. A double click still selects the word there.
    const int position = centersText && !isMultiLine_ ? text_.GetCursor() : HitTest(event.point);
    // draggedWord_ is filled by a double click and emptied by the next press. As long as it is
    // filled, a move extends the selection from that whole word.
    if (isMove && !draggedWord_.IsEmpty()) {
        DragWord(position);
    } else {
        text_.MoveCursor(position, isMove || event.Has(platform::ShiftKey));
        draggedWord_ = {};
    }
    if (event.kind == YSystemEvent::LeftDoubleClick) {
        text_.SelectWord();
        draggedWord_ = GetSelection();
    }
    // The lowest row may be cut. If it moved up under the hand, the next pixel would select a line.
    const YRect area = GetTextRect();
    // Wrapped lines do not scroll sideways, so for them only the height of the point decides
    // whether it is inside. Outside the area the view follows the cursor.
    if (isMultiLine_ && area.Contains(wrapsLines_ ? area.left : event.point.x, event.point.y))
        Invalidate();
    else
        ShowCursor();
}

// Keeps the word selected whichever way the mouse goes. For a word from 10 to 15, position 4
// selects 4 to 15, position 12 selects 10 to 15, and position 20 selects 10 to 20.
void YEdit::DragWord(int position)
{
    const bool isBefore = position < draggedWord_.first;
    text_.MoveCursor(isBefore ? draggedWord_.end : draggedWord_.first);
    text_.MoveCursor(isBefore ? position : std::max(position, draggedWord_.end), true);
}

bool YEdit::OnEvent(const YSystemEvent& event)
{
    switch (event.kind) {
    case YSystemEvent::LeftDown:
    case YSystemEvent::LeftDoubleClick:
        HandleMouse(event);
        return true;
    case YSystemEvent::MouseMove:
        if (!(GetPressedButtons() & platform::LeftButton))
            break;
        HandleMouse(event);
        return true;
    case YSystemEvent::RightDown:
        return true;
    case YSystemEvent::RightUp:
        ShowContextMenu();
        return true;
    case YSystemEvent::MouseWheel:
        if (!isMultiLine_)
            break;
        return verticalBar_->OnEvent(event);
    case YSystemEvent::KeyDown:
        return HandleKeyDown(event) || YControl::OnEvent(event);
    case YSystemEvent::KeyUp:
        return HandleKeyUp(event) || YControl::OnEvent(event);
    case YSystemEvent::Character:
        HandleCharacter(event.character);
        return true;
    // Breaks instead of returning, so that the base class gets the focus events too.
    case YSystemEvent::FocusGained:
    case YSystemEvent::FocusLost:
        ShowCaret(event.kind == YSystemEvent::FocusGained);
        break;
    case YSystemEvent::Hiding:
        ShowCaret(false);
        break;
    default:
        break;
    }
    return YControl::OnEvent(event);
}

// --- Keys

void YEdit::HandleCharacter(char16_t character)
{
    // Control characters are dropped, since line feeds, tabs and deletions come in through
    // HandleKeyDown instead.
    if (isReadOnly_ || character < 32 || character == 127 || !charFilter_->Accept(character))
        return;
    bool isChanged = false;
    {
        const YSyncGuard guard = LockForChange();
        isChanged = text_.Type(character);
    }
    if (isChanged)
        OnTextChanged();
}

void YEdit::MoveToLine(int index, bool extends)
{
    const int target = std::clamp(index, 0, static_cast<int>(lines_.size()) - 1);
    const int current = GetCursorLine();
    // Up in the first line or Down in the last changes nothing, not even the selection.
    if (target == current)
        return;
    const Line& from = lines_[static_cast<size_t>(current)];
    const Line& to = lines_[static_cast<size_t>(target)];
    const int x = GetWidth(from.start, text_.GetCursor() - from.start);
    const int position = to.start + GetTextFont().GetIndexAtWidth(GetShown(to.start, to.length), x);
    // Without the limit, Up from {10, 5} to the end of {0, 10} would give 10, which still belongs
    // to the lower line, and the cursor would not leave it.
    MoveCursor(std::min(position, GetLineEnd(target)), extends);
}

bool YEdit::HandleReturn()
{
    // The result of Post decides whether the key counts as handled. If not, it goes on to
    // YControl::OnEvent.
    if (!isMultiLine_)
        return OnEnter.Post(YEventProcessor::Global(), {this});
    InsertText("\n");
    return true;
}

bool YEdit::HandleKeyDown(const YSystemEvent& event)
{
    using namespace platform;
    const bool extends = event.Has(ShiftKey);
    const int line = GetCursorLine();
    const int page = std::max(1, verticalBar_->GetPageSize());
    switch (event.key) {
    case KeyLeft:
    case KeyRight:
        text_.StepCursor(event.key == KeyLeft ? -1 : 1, extends);
        ShowCursor();
        return true;
    case KeyHome:
        MoveCursor(lines_[static_cast<size_t>(line)].start, extends);
        return true;
    case KeyEnd:
        MoveCursor(GetLineEnd(line), extends);
        return true;
    case KeyUp:
    case KeyDown:
    case KeyPageUp:
    case KeyPageDown: {
        if (!isMultiLine_)
            return false;
        const int distance = event.key == KeyUp || event.key == KeyDown ? 1 : page;
        const bool isUp = event.key == KeyUp || event.key == KeyPageUp;
        MoveToLine(line + (isUp ? -distance : distance), extends);
        return true;
    }
    default:
        break;
    }
    if (event.Has(ControlKey) && HandleCommandKey(event))
        return true;
    // Cursor keys, Ctrl+A and Ctrl+C are dealt with above, so they work in a read-only text too.
    if (isReadOnly_)
        return false;
    switch (event.key) {
    case KeyBackspace:
        Apply(&YEditText::DeleteBefore);
        return true;
    case KeyDelete:
        Apply(&YEditText::DeleteBehind);
        return true;
    case KeyReturn:
        return HandleReturn();
    case KeySpace:
        return true; // the character follows
    default:
        return IsTypingKey(event.key);
    }
}

// False is not the last word: HandleKeyDown then treats the key as if Ctrl were not held, so
// Ctrl+Backspace deletes like Backspace.
bool YEdit::HandleCommandKey(const YSystemEvent& event)
{
    switch (event.key) {
    case 'A':
        SelectAll();
        return true;
    case 'C':
        if (allowsClipboard)
            CopySelection();
        return allowsClipboard;
    case 'X':
    case 'V':
        if (!allowsClipboard || isReadOnly_)
            return false;
        event.key == 'X' ? Cut() : Paste();
        return true;
    case platform::KeyTab:
        if (!isReadOnly_)
            InsertText("\t");
        return !isReadOnly_;
    default:
        return false;
    }
}

// Takes the release of keys whose press the edit acts on. For Return in a single line it only asks
// whether there are handlers, since posting again would raise OnEnter twice.
bool YEdit::HandleKeyUp(const YSystemEvent& event)
{
    using namespace platform;
    switch (event.key) {
    case KeyReturn:
        return !isReadOnly_ && (isMultiLine_ || OnEnter.HasHandlers());
    case KeyUp:
    case KeyDown:
        return isMultiLine_;
    case KeyLeft:
    case KeyRight:
    case KeyHome:
    case KeyEnd:
        return true;
    case KeyBackspace:
    case KeyDelete:
    case KeySpace:
        return !isReadOnly_;
    default:
        return !isReadOnly_ && IsTypingKey(event.key);
    }
}

// --- Clipboard

bool YEdit::CopySelection()
{
    if (GetSelection().IsEmpty() || IsMasked())
        return false;
    try {
        YClipboard::SetText(text_.GetSelectedText());
        return true;
    } catch (const YException& exception) {
        if (DialogLink.showError)
            DialogLink.showError(*this, exception.message);
        return false;
    }
}

void YEdit::Cut()
{
    // Deletes only what has reached the clipboard. If copying fails or the text is masked, it
    // stays.
    if (CopySelection())
        Apply(&YEditText::DeleteSelection);
}

void YEdit::Paste()
{
    YString text;
    try {
        text = UnifyLineEnds(YClipboard::GetText());
    } catch (const YException& exception) {
        if (DialogLink.showError)
            DialogLink.showError(*this, exception.message);
        return;
    }
    // The line ends are already unified, so "a\r\nb" becomes "a b" with one space, not two. The
    // filter comes afterwards and judges those spaces as well.
    if (!isMultiLine_)
        text.ControlCharactersToSpaces();
    text.ApplyFilter(*charFilter_);
    InsertText(text);
}

void YEdit::ShowContextMenu()
{
    enum Condition { Selected = 1, Editable = 2, Filled = 4, Clipboard = 8 };
    static constexpr struct {
        const char* text;
        YStdIcon icon;
        int conditions;
    } Commands[] = {{"Copy", YStdIcon::ClipboardCopy, Selected | Clipboard},
                    {"Paste", YStdIcon::ClipboardPaste, Editable | Clipboard},
                    {"Cut", YStdIcon::Delete, Selected | Editable | Clipboard},
                    {"Clear", YStdIcon::Cancel, Editable | Filled}};
    // A command is enabled when none of its bits is missing. In a read-only text with a selection,
    // met is 1 + 4 + 8 = 13; Cut needs 11 and lacks 2, while Copy needs 9 and lacks nothing.
    const int met = (GetSelection().IsEmpty() || IsMasked() ? 0 : Selected) | (isReadOnly_ ? 0 : Editable) |
                    (text_.Length() == 0 ? 0 : Filled) | (allowsClipboard ? Clipboard : 0);
    // A member holds the menu, because it is shown modeless and must outlive this call.
    contextMenu_ = std::make_unique<YMenu>(this);
    // The ids count the rows of Commands, and HearContextMenu switches on the same numbers, so the
    // two must be changed together.
    int id = 0;
    for (const auto& [text, icon, conditions] : Commands)
        contextMenu_->Append<YMenuItem>(Translate(text), icon, id++).isEnabled = (conditions & ~met) == 0;
    contextMenu_->OnNotified.AddHandler(*this, &YEdit::HearContextMenu);
    contextMenu_->ShowModeless(this);
}

void YEdit::HearContextMenu(const YOnNotifyParams&)
{
    switch (contextMenu_->chosenId) {
    case 0:
        CopySelection();
        break;
    case 1:
        return Paste();
    case 2:
        return Cut();
    case 3:
        SetText("");
        return PostChanged();
    default:
        break;
    }
}

void YEdit::HearKeyButton(const YOnClickParams&)
{
    if (DialogLink.openKeyboard)
        DialogLink.openKeyboard(*this);
}

YStdCursor YEdit::GetCursorAt(YPoint, const YCursor*&) const
{
    return YStdCursor::IBeam;
}

void YEdit::WriteHelpInfo(YXMLItem& record)
{
    YControl::WriteHelpInfo(record);
    WriteControlHelp(
        record, "Edit",
        "Edit control provides standard way to specify any kind of text string. It can have limited length "
        "or limited set of allowed characters. ",
        {"<control>Shift+arrows/home/end</control> modifies selection.",
         "<control>Ctrl+C</control> copies selected text to clipboard.",
         "<control>Ctrl+V</control> pastes text from clipboard replacing selected text or inserting it into "
         "current cursor position.",
         "<control>Ctrl+A</control> selects the whole text.",
         "<control>Ctrl+Tab</control> inserts a tabulator character. Tab alone moves the keyboard focus to "
         "the next control."});
}

YMultiLineEdit::YMultiLineEdit(YControl* parent, const YString& name, const YString& text, bool hasKeyButton)
    : YEdit(parent, name, text, hasKeyButton)
{
    // Lays out again the text that the constructor of YEdit has already laid out. The
    // layoutRatio.y set below replaces the 0 from there.
    SetMultiLine(true);
    layoutRatio.y = 100;
}
