/*
 * Measures text by laying it out in a rectangle with practically no bounds, and searches for the
 * width that suits a given height.
 */
#include "gui/text_measure.h"

#include "graphics/font.h"
#include "graphics/text_layout.h"

namespace {

constexpr int Unbounded = 2147483645;

int GetLongestWordWidth(YFont& font, const YString& text)
{
    int longest = 0;
    int width = 0;
    for (int i = 0; i < text.Length(); ++i) {
        // Spaces and control characters end a word: at 10 a character, "ab cde" gives 30.
        width = text[i] > ' ' ? width + font.GetAdvance(text[i]) : 0;
        longest = std::max(longest, width);
    }
    return longest;
}

} // namespace

YSize MeasureText(YFont& font, const YString& text)
{
    const YTextLayout layout(font, text, {0, 0, Unbounded, Unbounded}, 0);
    return {layout.GetWidestLine(), static_cast<int>(layout.GetHeight())};
}

int MeasureTextHeight(YFont& font, const YString& text, int width, int& usedWidth, int flags)
{
    const YTextLayout layout(font, text, {0, 0, width - 1, Unbounded}, flags & YTextLayout::SingleLine);
    usedWidth = layout.GetWidestLine();
    return static_cast<int>(layout.GetHeight());
}

int GetMinimalTextWidth(YFont& font, const YString& text, int flags)
{
    return flags & YTextLayout::SingleLine ? MeasureText(font, text).width : GetLongestWordWidth(font, text);
}

int GetWidthForHeight(YFont& font, const YString& text, int height, int flags)
{
    int high = MeasureText(font, text).width;
    if (flags & YTextLayout::SingleLine)
        return high;
    int low = GetLongestWordWidth(font, text);
    // Bisection between the longest word and the unwrapped text. From 40 and 100 it tries 70; if
    // that fits and uses 65, high drops straight to 65. The floor of low + 1 keeps the bounds from
    // crossing. When no tried width fits, the unwrapped width comes back.
    while (high - low > 1) {
        const int middle = low + (high - low) / 2;
        int used = 0;
        if (MeasureTextHeight(font, text, middle, used, flags) <= height)
            high = std::max(used, low + 1);
        else
            low = middle;
    }
    return high;
}
