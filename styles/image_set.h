#pragma once

#include "graphics/bitmap.h"
#include "graphics/nine_patch.h"
#include "styles/style_source.h"

#include <array>
#include <vector>

// One picture of a state: its corners keep their size.
struct YStyleImage {
    YBitmap bitmap;
    int minimalWidth = 0; // of the painted rectangle; a smaller one takes the next picture
    int minimalHeight = 0;
    YSize corner;
    YNinePatchFill fill;
};

// How something looks in one state: a picture, and over it a rectangle with its frame.
struct YStyleState {
    bool isPresent = false;
    YSize size; // of the first picture, or as stated
    bool isMinimalSizeByCorners = false;
    int cornerSize = 0; // above 0: a rounded rectangle
    YColorOp op = YColorOp::Alphablend;
    uint8_t alpha = 255;
    YColor color;
    YColor frameColor;
    YPoint inset;
    int gradient = 16;
    std::vector<YStyleImage> images;

    void Paint(YDrawer& drawer, const YRect& rect, int opacity) const;
    // The picture keeps its proportions; the placement is that of YDrawer.
    void PaintProportional(YDrawer& drawer, const YRect& rect, int placement, int opacity) const;

private:
    const YStyleImage* FindImage(const YRect& rect) const;
    void PaintRectangle(YDrawer& drawer, const YRect& rect, int opacity, bool isFlat) const;
};

// How something looks in all its states.
struct YStyleStateSet {
    enum Entry { Normal, Focused, Highlighted, FocusedHighlighted, Clicked, ClickedHighlighted, Disabled, EntryCount };

    YStyleStateSet() = default;
    // Throws when the element lacks something that it needs.
    YStyleStateSet(const YXMLItem& element, const YStyleSource& source);

    // For visual states of YDrawer.
    const YStyleState& GetForState(int state) const;
    int GetAlphaForState(int state) const;
    YSize GetMinimalSize() const;
    YSize GetFirstImageSize() const;

    void Paint(YDrawer& drawer, const YRect& rect, int state) const
    {
        GetForState(state).Paint(drawer, rect, GetAlphaForState(state));
    }
    void PaintProportional(YDrawer& drawer, const YRect& rect, int placement, int state) const
    {
        GetForState(state).PaintProportional(drawer, rect, placement, GetAlphaForState(state));
    }

    std::array<YStyleState, EntryCount> states;
    std::array<int, EntryCount> alphas = {255, 255, 255, 255, 255, 255, 255};
    YPoint border;
    YPoint contentOffset;
};
