#pragma once

#include "core/char_filter.h"
#include "gui/control.h"
#include "widgets/edit_text.h"

#include <memory>
#include <vector>

class YButton;
class YMenu;
class YScrollBar;

// A field for a text of one line or of several.
class YEdit : public YControl {
public:
    // The key button opens a keyboard on the screen.
    explicit YEdit(YControl* parent, const YString& name = {}, const YString& text = {}, bool hasKeyButton = false);
    ~YEdit() override;

    void LoadFromXml(const YXMLItem& element) override;
    bool SaveState(YXMLItem& element) override;
    void LoadState(const YXMLItem& element) override;

    const YString& GetText() const { return text_.Get(); }
    // By the program: nobody is told.
    void SetText(const YString& text);
    void SetCursorPosition(int position);
    int GetCursorPosition() const { return text_.GetCursor(); }
    void SetSelection(int anchor, int end);
    void SelectAll();
    YEditText::Range GetSelection() const { return text_.GetSelection(); }
    void SetMaxLength(int length);
    void SetCharFilter(const YCharFilter& filter) { charFilter_ = &filter; }
    const YCharFilter& GetCharFilter() const { return *charFilter_; }
    void SetMultiLine(bool multiLine);
    void SetWrapLines(bool wraps);
    void SetReadOnly(bool readOnly);
    bool IsMultiLine() const { return isMultiLine_; }

    // Commands of the menu and of keys.
    bool CopySelection(); // answers whether the clipboard has it
    void Paste();
    void Cut();

    // Everything but its place: the keyboard on the screen edits a copy.
    void CopySettingsTo(YEdit& other) const;
    void InsertText(const YString& text);

    bool centersText = false;
    bool allowsClipboard = true;
    char16_t maskCharacter = 0; // in place of each one, for what others shall not read; 0: none
    YString placeholder;        // in an empty edit without the focus
    int preferredLines = 1;

    YEvent<YOnNotifyParams> OnEnter; // Return in a single line

    YSize GetContentSize() override;
    int GetResizableAxes() const override { return isMultiLine_ ? BothAxes : AxisX; }
    void UpdateVisibleRect() override;
    void ForgetSizes() override;
    void Paint(YDrawer& drawer) override;
    bool OnEvent(const YSystemEvent& event) override;
    void OnTimer() override;
    YStdCursor GetCursorAt(YPoint point, const YCursor*& custom) const override;
    void WriteHelpInfo(YXMLItem& record) override;
    bool HasCustomHelp() const override { return true; }

protected:
    // The area of the text inside the client rectangle.
    virtual YRect GetTextRect() const { return GetClientRect(); }

private:
    struct Line {
        int start = 0;
        int length = 0; // without its end
    };
    using Change = bool (YEditText::*)();

    bool IsMasked() const { return maskCharacter && !isMultiLine_; }
    YFont& GetTextFont() const;
    YString GetShown(int first, int count) const;
    int GetWidth(int first, int count) const;

    void LayOutText();
    void AddWrappedLines(int width);
    void UpdateScrollBars();
    int GetCursorLine() const;
    int GetLineEnd(int index) const; // the last place that still belongs to the line
    int GetRowTop(int line) const;
    int GetLineLeft(const Line& line) const;
    int HitTest(YPoint point) const;
    void ShowCursor();
    void OnTextChanged();
    void Apply(Change change);
    void MoveCursor(int position, bool extends);

    void HandleMouse(const YSystemEvent& event);
    void DragWord(int position);
    bool HandleKeyDown(const YSystemEvent& event);
    bool HandleReturn();
    bool HandleCommandKey(const YSystemEvent& event);
    bool HandleKeyUp(const YSystemEvent& event);
    void HandleCharacter(char16_t character);
    void MoveToLine(int line, bool extends);
    void ShowCaret(bool visible);
    void ShowContextMenu();
    void HearContextMenu(const YOnNotifyParams&);
    void HearScrollBar(const YOnNotifyParams&);
    void HearKeyButton(const YOnClickParams&);
    void UpdateKeyPicture();
    void PaintLine(YDrawer& drawer, const Line& line, const YRect& row);

    YEditText text_;
    const YCharFilter* charFilter_ = &YCharFilter::AllFilter;
    bool wrapsLines_ = true;
    bool isReadOnly_ = false;
    bool isMultiLine_ = false;

    std::vector<Line> lines_; // at least one
    int firstLine_ = 0;
    int scrollX_ = 0; // pixels
    int widestLine_ = 0;
    YEditText::Range draggedWord_; // chosen by a double click whose button is still held
    bool isCaretVisible_ = false;

    YScrollBar* verticalBar_; // children
    YScrollBar* horizontalBar_;
    YButton* keyButton_ = nullptr;
    YBitmap keyPicture_;
    std::unique_ptr<YMenu> contextMenu_;
};

class YMultiLineEdit final : public YEdit {
public:
    explicit YMultiLineEdit(YControl* parent, const YString& name = {}, const YString& text = {},
                            bool hasKeyButton = false);
};
