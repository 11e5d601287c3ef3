#pragma once

#include "core/rect.h"
#include "core/string.h"
#include "values/gui_names.h"

#include <memory>
#include <span>

class YBitmap;
class YContentData;
class YDrawer;

// Content that is neither a plain text nor a picture: it measures and paints itself. Extents are without borders.
class YCustomContent {
public:
    virtual ~YCustomContent() = default;

    virtual std::unique_ptr<YCustomContent> Clone() const = 0;
    // With the font and the colour of the content that holds it.
    virtual void Paint(const YContentData& content, YDrawer& drawer, const YRect& rect) = 0;
    // Whether less width can mean more height.
    virtual bool CanWrap(YDrawer& drawer) = 0;

    virtual YSize Measure(const YContentData& content, YDrawer& drawer) = 0;
    virtual int MeasureWidthForHeight(const YContentData& content, YDrawer& drawer, int height) = 0;
    // `usedWidth` may come out smaller than the given one.
    virtual int MeasureHeightForWidth(const YContentData& content, YDrawer& drawer, int width, int& usedWidth) = 0;
    virtual int MeasureMinimalWidth(const YContentData& content, YDrawer& drawer) = 0;
    virtual int MeasureMinimalHeight(const YContentData& content, YDrawer& drawer) = 0;
};

// Makes the document of a text with markup, which names the caller's pictures by their numbers. Rich text sets it;
// until then such texts are shown as they are written.
using YMarkupReader = std::unique_ptr<YCustomContent> (*)(const YString& text, bool singleLine,
                                                          std::span<const YBitmap* const> pictures);
inline YMarkupReader ReadMarkup = nullptr;
