/*
 * Holds a marked-up text as a stack of blocks and lets it serve as a control's content. SetText
 * fills the stack through YSTMLReader; the measuring methods and Paint then pass it a new
 * YSTMLContext with the control's font and colour. Paint lays the blocks out before it draws them,
 * since they are placed by the heights that the last layout stored. AddRichText installs the
 * function that builds such documents.
 */
#include "richtext/stml.h"

#include "core/exception.h"
#include "gui/content.h"
#include "richtext/stml_paragraph.h"
#include "richtext/stml_reader.h"

#include <algorithm>
#include <atomic>

void YSTML::SetText(const YString& text)
{
    content_.items.clear();
    try {
        YSTMLReader(content_, isSingleLine).Read(text);
    } catch (const YException&) {
        // The reader may have added blocks before it threw; they would stand above the plain text.
        content_.items.clear();
        YSTMLParagraph& paragraph = content_.Add(std::make_unique<YSTMLParagraph>());
        paragraph.isSingleLine = isSingleLine;
        paragraph.runs.emplace_back().text = text;
    }
}

std::unique_ptr<YCustomContent> YSTML::Clone() const
{
    return std::make_unique<YSTML>(*this);
}

YSTMLContext YSTML::MakeContext(const YContentData& content, YDrawer& drawer) const
{
    // Shared by the documents, so that each context made here gets a number of its own.
    static std::atomic<uint64_t> lastOperation = 0;
    const YColor color = content.ownTextColor ? *content.ownTextColor : drawer.GetStyleColor(content.textColor);
    return {images, drawer, content.font, color.Faded(content.textAlpha), ++lastOperation};
}

void YSTML::Paint(const YContentData& content, YDrawer& drawer, const YRect& rect)
{
    const YSTMLContext context = MakeContext(content, drawer);
    content_.Layout(context, rect.Width(), rect.Height());
    content_.Paint(context, rect, false);
}

int YSTML::MeasureHeightForWidth(const YContentData& content, YDrawer& drawer, int width, int& usedWidth)
{
    return content_.Measure(MakeContext(content, drawer), width, usedWidth);
}

// In one line.
YSize YSTML::Measure(const YContentData& content, YDrawer& drawer)
{
    const YSTMLContext context = MakeContext(content, drawer);
    int width = 0;
    content_.Measure(context, YSTMLItem::Unlimited / 2, width);
    int unused = 0;
    return {width, content_.Measure(context, width, unused)};
}

int YSTML::MeasureMinimalWidth(const YContentData& content, YDrawer& drawer)
{
    return content_.GetMinimalWidth(MakeContext(content, drawer));
}

int YSTML::MeasureMinimalHeight(const YContentData& content, YDrawer& drawer)
{
    return Measure(content, drawer).height;
}

// Bisects between the minimal width and that of the unwrapped text. The upper end is the unwrapped
// width or one that was found to fit; the lower end moves up when the text gets too high. From 40
// and 100 the first try is 70, then 85 if 70 is too narrow.
int YSTML::MeasureWidthForHeight(const YContentData& content, YDrawer& drawer, int height)
{
    const YSTMLContext context = MakeContext(content, drawer);
    int wide = 0;
    int used = 0;
    content_.Measure(context, YSTMLItem::Unlimited / 2, wide);
    int narrow = content_.GetMinimalWidth(context);
    while (wide - narrow > 1) {
        const int middle = narrow + (wide - narrow) / 2;
        (content_.Measure(context, middle, used) > height ? narrow : wide) = middle;
    }
    return wide;
}

void AddRichText()
{
    ReadMarkup = [](const YString& text, bool singleLine,
                    std::span<const YBitmap* const> pictures) -> std::unique_ptr<YCustomContent> {
        auto document = std::make_unique<YSTML>();
        // SetText hands this to the reader, so it must be set first.
        document->isSingleLine = singleLine;
        for (size_t i = 0; i < pictures.size(); ++i)
            document->images.Insert(static_cast<int>(i), pictures[i]);
        document->SetText(text);
        return document;
    };
}
