#pragma once

#include "graphics/bitmap.h"

#include <string>

// Draw with Copy in this colour onto clear ground: the alpha of each pixel is its coverage then.
inline constexpr YColor Ink(255, 0, 0);

// One line a row: "." for pixels that nothing touched, else their coverage.
inline std::string CoverageOf(const YBitmap& bitmap)
{
    std::string text;
    for (int y = 0; y < bitmap.GetHeight(); ++y) {
        for (int x = 0; x < bitmap.GetWidth(); ++x) {
            const YColor pixel = bitmap.GetRow(y)[x];
            text += pixel.red == 0 ? "." : std::to_string(pixel.alpha);
            text += x + 1 < bitmap.GetWidth() ? " " : "\n";
        }
    }
    return text;
}

template<class Draw>
std::string Drawn(int width, int height, const YRect& clip, Draw draw)
{
    YBitmap bitmap(width, height);
    bitmap.SetClipRect(clip);
    draw(bitmap);
    return CoverageOf(bitmap);
}

template<class Draw>
std::string Drawn(int width, int height, Draw draw)
{
    return Drawn(width, height, {0, 0, width, height}, draw);
}
