/*
 * Measures text line by line and places each line in the rectangle. The constructor measures ahead
 * to learn the number of lines, the greatest width and the height, because the height decides
 * where the first line starts when text is centred vertically or set at the bottom. Next then
 * hands out one line per call and measures the following one, moving first_ and y_ on, so a layout
 * serves for a single pass.
 */
#include "graphics/text_layout.h"

#include "graphics/font.h"

#include <algorithm>

// Dividing what is left by the blanks that are left spends the remainder to the last pixel: 5
// pixels for 2 blanks give 2, then 3.
int YTextLayout::Line::TakeExtraSpace(char16_t character)
{
    if (character > 32 || blanks <= 0)
        return step;
    const int share = remainder / blanks;
    remainder -= share;
    --blanks;
    return step + share;
}

// measured_ is declared last, so font, text, rectangle and flags are set when Measure(0) uses
// them.
YTextLayout::YTextLayout(YFont& font, const YString& text, const YRect& rect, int flags)
    : font_(font), text_(text), rect_(rect), flags_(flags), measured_(Measure(0))
{
    if (Has(SingleLine)) {
        lineCount_ = 1;
        widestLine_ = measured_.width;
    } else {
        // The loop works on a copy, since measured_ must still hold the first line when Next is
        // called. It ends where nothing more is consumed; a line feed at the very end therefore
        // adds no empty line.
        Measured line = measured_;
        for (int first = 0; line.consumed > 0; line = Measure(first)) {
            first += line.consumed;
            widestLine_ = std::max(widestLine_, line.width);
            ++lineCount_;
        }
    }
    if (!text.IsEmpty())
        height_ = int64_t{lineCount_} * font.GetLineHeight();

    const int64_t room = int64_t{rect.bottom} - rect.top + 1 - height_;
    y_ = rect.top;
    // Text higher than the rectangle starts at its top either way.
    if (Has(Middle))
        y_ += std::max<int64_t>(room / 2, 0);
    else if (Has(Bottom))
        y_ += std::max<int64_t>(room, 0);
}

YTextLayout::Measured YTextLayout::Measure(int first) const
{
    return Has(SingleLine) ? MeasureSingleLine() : MeasureWrapped(first);
}

YTextLayout::Measured YTextLayout::MeasureSingleLine() const
{
    Measured line;
    for (; line.drawn < text_.Length() && text_[line.drawn] != '\n'; ++line.drawn) {
        if (!IsInvisible(text_[line.drawn]))
            line.width += font_.GetAdvance(text_[line.drawn]);
    }
    // The whole text counts as consumed, although drawing stops at the first line feed.
    line.consumed = text_.Length();
    return line;
}

// Takes characters until one does not fit, then goes back to the last blank. With advances of 10
// and room for 40, "ab cd" breaks at d: 3 characters consumed, 2 drawn, width 20, and the next
// line starts at c.
YTextLayout::Measured YTextLayout::MeasureWrapped(int first) const
{
    const int64_t room = int64_t{rect_.right} - rect_.left + 1;
    Measured line;
    Measured lastBreak;
    for (int i = first; i < text_.Length(); ++i) {
        const char16_t character = text_[i];
        if (character <= 32) {
            // Saved before the blank is added, so the blank is consumed but neither drawn nor
            // measured if the line ends here.
            lastBreak = line;
            lastBreak.consumed = line.consumed + 1;
            if (character == '\n')
                return lastBreak;
        }
        if (!IsInvisible(character)) {
            const int width = line.width + font_.GetAdvance(character);
            if (width > room) {
                // A word longer than the line has no blank to go back to and is cut before the
                // character that does not fit.
                Measured& wrapped = lastBreak.consumed > 0 ? lastBreak : line;
                wrapped.isWrapped = true;
                return wrapped;
            }
            line.width = width;
            line.blanks += character <= 32;
        }
        ++line.consumed;
        ++line.drawn;
    }
    return line;
}

bool YTextLayout::Next(Line& line)
{
    // The first line is handed out even if it starts below the rectangle.
    if (linesDone_ >= lineCount_ || (linesDone_ > 0 && y_ > rect_.bottom))
        return false;
    line = {first_, measured_.drawn, rect_.left, static_cast<int>(y_), measured_.width};
    const int64_t room = int64_t{rect_.right} - rect_.left + 1 - measured_.width;
    int64_t offset = 0;
    // Justify has the bits of both Center and Right, so the three are compared as one value rather
    // than asked for with Has.
    switch (flags_ & Justify) {
    case Center:
        offset = std::max<int64_t>(room + 1, 0) / 2; // what is too long shows its beginning
        break;
    case Right:
        // Negative for a line that is too wide, which then sticks out on the left and shows its
        // end.
        offset = room;
        break;
    case Justify:
        // Only lines broken for lack of room are stretched, not the last one or those ended by a
        // line feed. With 20 pixels of room and 7 characters consumed, step is 3 and the blanks
        // share 2.
        if (measured_.isWrapped && measured_.consumed > 1) {
            const int gaps = measured_.consumed - 1;
            line.step = static_cast<int>(room / gaps);
            line.remainder = static_cast<int>(room % gaps);
            line.blanks = measured_.blanks;
        }
        break;
    }
    line.x = YRect::MoveCoordinate(rect_.left, offset);

    ++linesDone_;
    first_ += measured_.consumed;
    y_ += font_.GetLineHeight();
    if (linesDone_ < lineCount_)
        measured_ = Measure(first_);
    return true;
}
