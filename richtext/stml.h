#pragma once

#include "gui/custom_content.h"
#include "richtext/stml_item.h"

#include <span>

class YAttributeList;

// A text with markup: captions, entries of menus and help are such documents.
//
// Font tags: b i s l1 l2 l3 l4 normal. Colours: cd clight cdark cred cgreen cblue, inverted: ci, opacity: alpha.
// Paragraphs: p left center right justify. Blocks: tr td li hline rectangle indicator, pictures: img. A tagset gives
// several tags one name.
class YSTML final : public YCustomContent {
public:
    YSTML() = default;

    // Begins anew. A text that can't be read as markup is shown as it is written.
    void SetText(const YString& text);
    const YSTMLContainer& GetContent() const { return content_; }

    YBitmapCache images;
    bool isSingleLine = false;

    std::unique_ptr<YCustomContent> Clone() const override;
    void Paint(const YContentData& content, YDrawer& drawer, const YRect& rect) override;
    bool CanWrap(YDrawer&) override { return content_.IsMultiLine(); }
    YSize Measure(const YContentData& content, YDrawer& drawer) override;
    int MeasureWidthForHeight(const YContentData& content, YDrawer& drawer, int height) override;
    int MeasureHeightForWidth(const YContentData& content, YDrawer& drawer, int width, int& usedWidth) override;
    int MeasureMinimalWidth(const YContentData& content, YDrawer& drawer) override;
    int MeasureMinimalHeight(const YContentData& content, YDrawer& drawer) override;

private:
    YSTMLContext MakeContext(const YContentData& content, YDrawer& drawer) const;

    struct Content final : YSTMLContainer {
        Content() = default;
        Content(const Content&) = default;
    };
    Content content_;
};

// Lets all contents show markup. The library's start calls it.
void AddRichText();
