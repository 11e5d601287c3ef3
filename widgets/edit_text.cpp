/*
 * Keeps the text, cursor and selection of an edit as one state, counted in UTF-16 units. Positions
 * from callers pass through Snap, which limits them to the text and moves them off the middle of a
 * surrogate pair. A change uses up the selection first, then works at the cursor. A negative
 * selectionEnd_ means no selection, and GetSelection then answers an empty range at the cursor.
 */
#include "widgets/edit_text.h"

#include <algorithm>
#include <utility>

namespace {

bool IsFirstHalf(char16_t character)
{
    return character >= 0xD800 && character < 0xDC00;
}

bool IsSecondHalf(char16_t character)
{
    return character >= 0xDC00 && character < 0xE000;
}

bool IsPairAt(const YString& text, int index)
{
    return index >= 0 && index + 1 < text.Length() && IsFirstHalf(text[index]) && IsSecondHalf(text[index + 1]);
}

bool IsInWord(char16_t character)
{
    const char16_t letter = BaseLetter(character);
    return (letter >= 'A' && letter <= 'Z') || (letter >= 'a' && letter <= 'z') || (letter >= '0' && letter <= '9');
}

YString CutTo(const YString& text, int length)
{
    if (text.Length() <= length)
        return text;
    // A cut between the halves of a pair moves back by one: with a pair at 3 and 4, a length of 4
    // keeps 3 units. A negative length keeps nothing.
    return text.Mid(0, IsPairAt(text, length - 1) ? length - 1 : std::max(0, length));
}

} // namespace

int YEditText::Snap(int position) const
{
    const int limited = std::clamp(position, 0, text_.Length());
    return IsPairAt(text_, limited - 1) ? limited - 1 : limited;
}

void YEditText::Set(const YString& text)
{
    text_ = CutTo(text, maxLength_);
    cursor_ = text_.Length();
    ClearSelection();
}

void YEditText::SetMaxLength(int length)
{
    maxLength_ = std::max(0, length);
    // Set cuts the text, but also moves the cursor to the end and drops the selection, so a text
    // that fits is left alone.
    if (text_.Length() > maxLength_)
        Set(text_);
}

// --- Cursor and selection

void YEditText::MoveCursor(int position, bool extends)
{
    cursor_ = Snap(position);
    if (extends)
        selectionEnd_ = cursor_;
    else
        ClearSelection();
}

void YEditText::StepCursor(int direction, bool extends)
{
    const Range selection = GetSelection();
    // With 2 to 5 chosen, a step left goes to 2 and a step right to 5, without moving on from
    // there.
    if (!extends && !selection.IsEmpty())
        return MoveCursor(direction < 0 ? selection.first : selection.end);
    if (extends && selectionEnd_ >= 0)
        cursor_ = selectionEnd_; // that of a chosen word stands inside it
    // Looks at the character to be crossed: from 5, with a pair at 3 and 4, a step left lands on
    // 3.
    const bool skipsPair = IsPairAt(text_, direction < 0 ? cursor_ - 2 : cursor_);
    MoveCursor(cursor_ + (skipsPair ? 2 * direction : direction), extends);
}

YEditText::Range YEditText::GetSelection() const
{
    if (selectionEnd_ < 0)
        return {cursor_, cursor_};
    return {std::min(anchor_, selectionEnd_), std::max(anchor_, selectionEnd_)};
}

YString YEditText::GetSelectedText() const
{
    const Range selection = GetSelection();
    return text_.Mid(selection.first, selection.Length());
}

void YEditText::Select(int anchor, int end)
{
    anchor_ = Snap(anchor);
    selectionEnd_ = Snap(end);
}

void YEditText::SelectAll()
{
    anchor_ = 0;
    MoveCursor(text_.Length(), true);
}

void YEditText::SelectWord()
{
    Range word = {cursor_, cursor_};
    while (word.first > 0 && IsInWord(text_[word.first - 1]))
        --word.first;
    while (word.end < text_.Length() && IsInWord(text_[word.end]))
        ++word.end;
    Select(word.first, word.end);
}

void YEditText::ClearSelection()
{
    selectionEnd_ = -1;
    // The next extending move starts its selection here.
    anchor_ = cursor_;
}

// --- Changes

bool YEditText::Delete(Range range)
{
    if (range.IsEmpty())
        return false;
    text_.Delete(range.first, range.Length());
    cursor_ = range.first;
    ClearSelection();
    return true;
}

bool YEditText::DeleteSelection()
{
    return Delete(GetSelection());
}

bool YEditText::DeleteBefore()
{
    return DeleteSelection() ||
           Delete({IsPairAt(text_, cursor_ - 2) ? cursor_ - 2 : std::max(0, cursor_ - 1), cursor_});
}

bool YEditText::DeleteBehind()
{
    return DeleteSelection() ||
           Delete({cursor_, std::min(text_.Length(), cursor_ + (IsPairAt(text_, cursor_) ? 2 : 1))});
}

bool YEditText::Insert(const YString& text)
{
    // Comes before the cut, since the deleted selection makes room: a full text of 10 with 4
    // chosen takes 4 new units.
    const bool isDeleted = DeleteSelection();
    const YString inserted = CutTo(text, maxLength_ - text_.Length());
    if (inserted.IsEmpty())
        return isDeleted;
    text_.Insert(cursor_, inserted);
    cursor_ += inserted.Length();
    ClearSelection();
    return true;
}

bool YEditText::Type(char16_t character)
{
    // A first half waits for just one call, whatever that brings. U+1F600 comes as D83D, which
    // answers false, then as DE00, which inserts both.
    const char16_t before = std::exchange(firstHalf_, IsFirstHalf(character) ? character : u'\0');
    if (IsFirstHalf(character) || (IsSecondHalf(character) && !before))
        return false;
    YString typed;
    if (IsSecondHalf(character))
        typed.Append(before);
    typed.Append(character);
    // What has no room replaces nothing.
    if (text_.Length() - GetSelection().Length() + typed.Length() > maxLength_)
        return false;
    return Insert(typed);
}
