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
    };

    struct Line {
        int first = 0; // index of its first character
        int count = 0; // characters to draw; the blank or line feed that ended the line is not among them
        int x = 0;
        int y = 0;
        int width = 0;
        // For justified lines: pixels behind every character, and more that the blanks share.
        int step = 0;
        int remainder = 0;
        int blanks = 0;
    };

    YTextLayout(YFont& font, const YString& text, const YRect& rect, int flags);

    int GetHeight() const { return height_; }
    int GetWidestLine() const { return widestLine_; }
    int GetLineCount() const { return lineCount_; }
    // The next line from the top; false when there is none, or when it starts below the rectangle.
    bool Next(Line& line);

private:
    struct Measured {
        Line line;
        int consumed = 0;
        bool endsParagraph = false;
    };
    Measured Measure(int first) const;

    YFont& font_;
    const YString& text_;
    YRect rect_;
    int flags_;
    int height_ = 0;
    int widestLine_ = 0;
    int lineCount_ = 0;
    int linesDone_ = 0;
    int nextCharacter_ = 0;
    int64_t nextY_ = 0;
};
