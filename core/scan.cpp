/*
 * Walks a template and a text side by side once, in the constructor, and stores what stands at the
 * placeholders under their numbers. The first mismatch stops the walk and keeps the pieces found
 * so far. The reads then take the pieces in the order of their numbers, through a shared position.
 */
#include "core/scan.h"

#include "core/characters.h"

namespace {

int SkipBlanks(const YString& text, int index)
{
    while (index < text.Length() && IsBlank(text[index]))
        ++index;
    return index;
}

// A piece ends where the template goes on, or at a blank.
int FindPieceEnd(const YString& text, int start, char16_t following)
{
    int end = start;
    // Before a comma, "a b,c" gives the piece "a b", blank included. If following doesn't occur,
    // the piece runs to the end.
    while (end < text.Length() && (IsBlank(following) ? !IsBlank(text[end]) : text[end] != following))
        ++end;
    return end;
}

} // namespace

YTextScanPtr::YTextScanPtr(const YString& pattern, const YString& text)
{
    Match(pattern, text);
}

void YTextScanPtr::Match(const YString& pattern, const YString& text)
{
    int j = 0;
    int i = 0;
    while (j < pattern.Length() && i < text.Length()) {
        if (YPlaceholder::StartsAt(pattern, j)) {
            const YPlaceholder placeholder = YPlaceholder::Parse(pattern, j);
            // Parse has moved j behind the placeholder. At the template's end a blank stands in
            // for the next character.
            const int end = FindPieceEnd(text, i, j < pattern.Length() ? pattern[j] : u' ');
            if (placeholder.IsNumberValid()) {
                pieces_[placeholder.number] = {text.Mid(i, end - i), placeholder.hexadecimal};
                count_ = std::min(count_ + 1, YPlaceholder::MaximumCount);
            }
            i = end;
            continue;
        }
        // A brace that starts no placeholder is written twice, so "{{" matches one "{".
        if ((pattern[j] == '{' || pattern[j] == '}') && j + 1 < pattern.Length())
            ++j;
        if (IsBlank(pattern[j])) {
            // A run of blanks matches a run of another length, but not none.
            if (!IsBlank(text[i]))
                return;
            j = SkipBlanks(pattern, j);
            i = SkipBlanks(text, i);
        } else if (pattern[j++] != text[i++]) {
            return;
        }
    }
}

YTextScanPtr& YTextScanPtr::ReadInt64(int64_t& value)
{
    if (next_ < count_)
        value = pieces_[next_++].ToInteger(nullptr);
    return *this;
}

YTextScanPtr& YTextScanPtr::ReadDouble(double& value)
{
    if (next_ < count_)
        value = pieces_[next_++].text.ToDouble();
    return *this;
}

bool YTextScanPtr::ReadNumber(int64_t& value)
{
    if (next_ >= count_)
        return false;
    int consumed = 0;
    value = pieces_[next_].ToInteger(&consumed);
    if (consumed > 0)
        ++next_;
    else
        count_ = next_;
    return true;
}
