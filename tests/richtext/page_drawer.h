/*
 * Stands in for the screen when pages are laid out: real fonts give real measures, while the two
 * drawing methods record places instead of setting pixels. Tests reset the public counters before
 * painting and read them afterwards.
 */
#pragma once

#include "graphics/alpha_mask.h"
#include "graphics/bitmap.h"
#include "graphics/bitmap_drawer.h"
#include "graphics/font.h"

#include <algorithm>
#include <array>

// Draws nothing and remembers where letters went. Every font of the style has a height of its own.
class PageDrawer final : public YDrawerToYBitmap {
public:
    PageDrawer()
    {
        constexpr std::array<int, 8> Pixels = {11, 12, 11, 9, 14, 16, 18, 24};
        for (size_t i = 0; i < fonts_.size(); ++i) {
            // The path is relative, so the tests have to run where resources/fonts can be found.
            fonts_[i].OpenFile(*YFont::ReadDescriptor("resources/fonts/DejaVuSans.ttf"));
            fonts_[i].SetSize(-Pixels[i], -Pixels[i]);
        }
        icon_.SetSize(20, 16);
        bitmap_.SetSize(48, 40);
    }

    // Values below zero share the first font. Others have to stay below 8, the size of the array.
    YFont& GetFont(YStdFont font) const override { return fonts_[std::max(0, static_cast<int>(font))]; }
    const YBitmap& GetIcon(YStdIcon) const override { return icon_; }
    const YBitmap& GetBitmap(YStdBitmap) const override { return bitmap_; }
    YColor GetStyleColor(YStdColor) const override { return {0, 0, 0}; }
    int GetMetric(YStyleMetric) const override { return 20; }
    // Large enough that even very long pages are not skipped as invisible.
    YRect GetClipRect() const override { return {-100'000, -100'000, 1'000'000, 100'000'000}; }

    void AlphaMaskBlt(const YRect& rect, const YAlphaMask&, YPoint, YColor, YColorOp) override
    {
        // The first letter replaces ink instead of joining it, so setting letters to 0 is enough
        // to start anew.
        ink = letters++ ? YRect::Unite(ink, rect) : rect;
    }
    void StretchBlt(const YRect& rect, const YBitmap&, const YRect&, int, YColorOp) override
    {
        ++pictures;
        lowestPicture = std::max(lowestPicture, rect.bottom);
    }

    int letters = 0;
    YRect ink; // around all of them
    int pictures = 0;
    int lowestPicture = -1;

private:
    // Mutable because GetFont is const but hands out fonts that can be changed.
    mutable std::array<YFont, 8> fonts_;
    YBitmap icon_;
    YBitmap bitmap_;
};
