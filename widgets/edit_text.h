#pragma once

#include "core/string.h"

#include <limits>

// The text of an edit with its cursor and selection. Positions lie before characters. None lies inside a surrogate
// pair: such a character is typed, deleted and refused as a whole.
class YEditText {
public:
    struct Range {
        int first = 0;
        int end = 0; // behind the last character
        int Length() const { return end - first; }
        bool IsEmpty() const { return end <= first; }
    };

    const YString& Get() const { return text_; }
    int Length() const { return text_.Length(); }
    // The cursor goes to the end.
    void Set(const YString& text);
    // A longer text is cut.
    void SetMaxLength(int length);

    int GetCursor() const { return cursor_; }
    // Limited to the text. With `extends`, the selection reaches to there, otherwise there is none.
    void MoveCursor(int position, bool extends = false);
    // By one character; without `extends`, to that end of the selection if there is one.
    void StepCursor(int direction, bool extends);

    Range GetSelection() const;
    YString GetSelectedText() const;
    void Select(int anchor, int end);
    void SelectAll();
    // The word around the cursor, which stays.
    void SelectWord();
    void ClearSelection();

    // These answer whether the text changed.
    bool DeleteSelection();
    bool DeleteBefore(); // the cursor, or the selection
    bool DeleteBehind();
    // In place of the selection, as much as there is room for.
    bool Insert(const YString& text);
    // One character of a keyboard; the halves of a pair come one by one.
    bool Type(char16_t character);

private:
    bool Delete(Range range);
    int Snap(int position) const;

    YString text_;
    int maxLength_ = std::numeric_limits<int>::max();
    int cursor_ = 0;
    int anchor_ = 0;
    int selectionEnd_ = -1; // none
    char16_t firstHalf_ = 0;
};
