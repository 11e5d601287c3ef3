#pragma once

#include "core/rect.h"

class YFont;
class YString;

// How much room a plain text needs when it is laid out; the flags are those of YTextLayout.
YSize MeasureText(YFont& font, const YString& text);
// `usedWidth` is that of the widest line.
int MeasureTextHeight(YFont& font, const YString& text, int width, int& usedWidth, int flags);
// The longest word, or the whole text when it may not wrap.
int GetMinimalTextWidth(YFont& font, const YString& text, int flags);
// The narrowest width at which the text isn't higher.
int GetWidthForHeight(YFont& font, const YString& text, int height, int flags);
