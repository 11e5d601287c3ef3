#pragma once

#include "core/rect.h"
#include "core/string.h"

class YFont;

// Breaks a text into lines and places them in a rectangle. Drawing and measuring both ask it for the lines.
class YTextLayout {
public:
    // Without any, a text starts at the top left.
    enum Flags {
        Center = 1,
        Right = 2,
        Justify = 3,
        Bottom = 4,
        Middle = 8,
        SingleLine = 16,
        OneLine = Middle | SingleLine, // as on buttons and labels
    };

    struct Line {
        int first = 0; // index of its first character
        int count = 0; // characters to draw: the blank or line feed that ended the line is not among them
        int x = 0;
        int y = 0;
        int width = 0;
        // Only justified lines have some: pixels behind every character, and others that the blanks share.
        int step = 0;
        int remainder = 0;
        int blanks = 0;

        // Asked for character by character.
        int TakeExtraSpace(char16_t character);
    };

    YTextLayout(YFont& font, const YString& text, const YRect& rect, int flags);

    int64_t GetHeight() const { return height_; }
    int GetWidestLine() const { return widestLine_; }
    // The next line from the top; false when there is none or when it starts below the rectangle.
    bool Next(Line& line);

    // Control characters neither show nor take room; a tab is as wide as a blank.
    static bool IsInvisible(char16_t character) { return character < 32 && character != '\t'; }

private:
    struct Measured {
        int consumed = 0; // with the character that ended the line
        int drawn = 0;
        int width = 0;
        int blanks = 0;
        bool isWrapped = false;
    };
    Measured Measure(int first) const;
    Measured MeasureSingleLine() const;
    Measured MeasureWrapped(int first) const;
    bool Has(int flag) const { return (flags_ & flag) != 0; }

    YFont& font_;
    YString text_;
    YRect rect_;
    int flags_;
    int64_t height_ = 0;
    int widestLine_ = 0;
    int lineCount_ = 0;

    // The next line.
    int linesDone_ = 0;
    int first_ = 0;
    int64_t y_ = 0;
    Measured measured_;
};
