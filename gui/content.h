#pragma once

#include "core/rect.h"
#include "core/string.h"
#include "graphics/bitmap.h"
#include "graphics/drawer.h"
#include "graphics/text_layout.h"
#include "gui/custom_content.h"
#include "values/gui_names.h"

#include <cstdint>
#include <functional>
#include <memory>
#include <optional>
#include <variant>

class YXMLItem;

// What a control, an item or a caption shows: a text or a document, with an image beside it or alone. Rectangles are
// those of the whole content; borders are taken off inside.
class YContentData {
public:
    enum ImagePosition { ImageRight, ImageLeft, ImageBelow, ImageAbove };

    // A bitmap of the caller's that is drawn in a colour of the style, by its opacity.
    struct Mask {
        const YBitmap* bitmap;
        YStdColor color = YStdColor::Shape;
    };
    using ImageFunction = std::function<const YBitmap*()>;
    // Pointers are never null and stay the caller's.
    using Image = std::variant<std::monostate, const YBitmap*, Mask, YStdIcon, YStdBitmap, ImageFunction>;
    using PaintFunction = std::function<void(YDrawer& drawer, const YRect& rect)>;

    YContentData() = default;
    YContentData(const YContentData& other);
    YContentData& operator=(const YContentData& other);
    YContentData(YContentData&&) = default;
    YContentData& operator=(YContentData&&) = default;

    // Empties it, but for alignment and borders.
    void Clear();
    void SetText(const YString& newText);
    // Markup, as far as there is a reader for it. The pictures stay the caller's.
    void SetSTMLText(const YString& markup, std::span<const YBitmap* const> pictures = {});
    // Replaces all other content.
    void SetSTML(std::unique_ptr<YCustomContent> document);
    void SetStdIcon(YStdIcon icon) { image = icon; }
    void SetStdBitmap(YStdBitmap bitmap) { image = bitmap; }
    void LoadFromXml(const YXMLItem& element);

    bool IsEmpty() const;
    YString GetText() const { return textFunction ? textFunction() : text; }
    // Null when there is none.
    const YBitmap* GetImage(YDrawer& drawer) const;

    void Paint(YDrawer& drawer, const YRect& rect) const;

    bool CanWrap(YDrawer& drawer) const;
    YSize Measure(YDrawer& drawer) const;
    int MeasureWidthForHeight(YDrawer& drawer, int height) const;
    int MeasureHeightForWidth(YDrawer& drawer, int width, int* usedWidth = nullptr) const;
    int MeasureMinimalWidth(YDrawer& drawer) const;
    int MeasureMinimalHeight(YDrawer& drawer) const;

    bool hasText = false;
    YString text;
    std::function<YString()> textFunction; // in place of the text, asked each time
    int textFlags = YTextLayout::Middle;
    uint8_t textAlpha = 255;
    YStdColor textColor = YStdColor::Text;
    std::optional<YColor> ownTextColor;
    YStdFont font = YDrawer::ControlFont;

    Image image;
    int imagePlacement = 0; // YDrawer::Placement
    uint8_t imageAlpha = 255;
    ImagePosition imagePosition = ImageLeft;
    int spaceBetween = 0; // between text and image, at least the style's

    std::unique_ptr<YCustomContent> custom;
    PaintFunction paintFunction; // in place of all else; measures as empty

    std::optional<YPoint> borders; // none: the style's
    YAlignment alignment = YAlignment::LeftTop;
};

// Content that several items and controls show. It is copied before one of them changes it.
class YSharedContentData {
public:
    YSharedContentData() : data_(std::make_shared<YContentData>()) {}
    YSharedContentData(YContentData data) : data_(std::make_shared<YContentData>(std::move(data))) {}
    YSharedContentData(const char* text, int textFlags = YTextLayout::Middle);
    YSharedContentData(const YString& text, int textFlags = YTextLayout::Middle);
    YSharedContentData(const YString& text, YStdIcon icon,
                       YContentData::ImagePosition position = YContentData::ImageLeft);
    YSharedContentData(const YString& text, YStdBitmap bitmap,
                       YContentData::ImagePosition position = YContentData::ImageLeft);
    YSharedContentData(YStdIcon icon, int imagePlacement = 0);
    YSharedContentData(YStdBitmap bitmap, int imagePlacement = 0);
    // With markup, as far as there is a reader for it.
    static YSharedContentData FromSTML(const YString& markup, std::span<const YBitmap* const> pictures = {});

    const YContentData* operator->() const { return data_.get(); }
    const YContentData& operator*() const { return *data_; }
    // For a change: nobody else shows what comes back.
    YContentData& MakeUnique();
    bool IsSameAs(const YSharedContentData& other) const { return data_ == other.data_; }

private:
    std::shared_ptr<YContentData> data_;
};
