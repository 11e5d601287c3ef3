/*
 * Measures and paints content that is a paint function, a custom document, or text and an image
 * together. The paint function goes before the document, and the document before text and image;
 * the measuring methods and Paint keep to this same order. They also share the helpers for
 * borders, image size and spacing, so a change to the arrangement must be made in measuring and
 * painting alike. Shared handles hold the content by a counted pointer, and MakeUnique separates
 * one from the others before a change.
 */
#include "gui/content.h"

#include "graphics/align_rect.h"
#include "gui/text_measure.h"
#include "gui/xml_loader.h"
#include "streams/xml_item.h"

namespace {

YPoint GetBorders(const YContentData& content, YDrawer& drawer)
{
    // Own borders replace both values of the style, never just one.
    if (content.borders)
        return *content.borders;
    return {drawer.GetMetric(YStyleMetric::XBorderInContent), drawer.GetMetric(YStyleMetric::YBorderInContent)};
}

bool ShowsImage(const YContentData& content, YDrawer& drawer)
{
    // Only a standard icon beside text can be left out for lack of room. An icon alone and other
    // images are shown regardless.
    if (content.hasText && std::holds_alternative<YStdIcon>(content.image))
        return drawer.HasRoomForIcons();
    return !std::holds_alternative<std::monostate>(content.image);
}

YSize GetImageSize(const YContentData& content, YDrawer& drawer)
{
    // Without a shown image the size is 0 by 0, so callers can add it without a test.
    const YBitmap* const image = content.GetImage(drawer);
    return image ? YSize{image->GetWidth(), image->GetHeight()} : YSize{};
}

// False when the image isn't shown, even if its position is above or below; the text is then
// measured as if it stood alone.
bool IsStacked(const YContentData& content, YDrawer& drawer)
{
    return ShowsImage(content, drawer) &&
           (content.imagePosition == YContentData::ImageBelow || content.imagePosition == YContentData::ImageAbove);
}

// Between image and text.
int GetSpace(const YContentData& content, YDrawer& drawer)
{
    if (!ShowsImage(content, drawer))
        return 0;
    const YStyleMetric metric =
        IsStacked(content, drawer) ? YStyleMetric::YSpaceInContent : YStyleMetric::XSpaceInContent;
    // The content can widen the style's space but not narrow it: 4 by style and 10 here make 10,
    // while 4 and 2 make 4.
    return std::max(drawer.GetMetric(metric), content.spaceBetween);
}

void DrawImage(const YContentData& content, YDrawer& drawer, const YRect& rect, const YBitmap& image)
{
    // The added 1 makes a state metric of 255 leave the alpha unchanged, as 256 * 200 >> 8 is 200.
    // A metric of 127 halves it to 100.
    const auto alpha = static_cast<uint8_t>((drawer.GetStateMetric() + 1) * content.imageAlpha >> 8);
    const auto* const mask = std::get_if<YContentData::Mask>(&content.image);
    if (!mask) {
        drawer.StretchBltProportional(rect, image, image.GetBounds(), content.imagePlacement, alpha,
                                      YColorOp::Alphablend);
        return;
    }
    YBitmap colored;
    // The alpha goes into the color here, so the drawing below uses 255; otherwise the image would
    // be faded twice.
    colored.SetColoredCopy(image, drawer.GetStyleColor(mask->color).Faded(alpha));
    drawer.StretchBltProportional(rect, colored, colored.GetBounds(), content.imagePlacement, 255,
                                  YColorOp::Alphablend);
}

} // namespace

// Written out because the custom document has a single owner and must be cloned. A new field has
// to be added here too, or copies silently get its default. Bitmaps are copied as pointers, so
// both contents refer to the same one.
YContentData::YContentData(const YContentData& other)
    : hasText(other.hasText), text(other.text), textFunction(other.textFunction), textFlags(other.textFlags),
      textAlpha(other.textAlpha), textColor(other.textColor), ownTextColor(other.ownTextColor), font(other.font),
      image(other.image), imagePlacement(other.imagePlacement), imageAlpha(other.imageAlpha),
      imagePosition(other.imagePosition), spaceBetween(other.spaceBetween),
      custom(other.custom ? other.custom->Clone() : nullptr), paintFunction(other.paintFunction),
      borders(other.borders), alignment(other.alignment)
{
}

YContentData& YContentData::operator=(const YContentData& other)
{
    // The copy is complete before anything is replaced, so assigning to itself works and a failing
    // copy leaves the old content. The temporary selects the move assignment; without one this
    // line would call itself.
    return *this = YContentData(other);
}

void YContentData::Clear()
{
    // Borders and alignment belong to the place rather than to what is shown there, so they
    // outlast the reset. All else, the font and text flags included, returns to its default.
    const std::optional<YPoint> keptBorders = borders;
    const YAlignment keptAlignment = alignment;
    *this = YContentData();
    borders = keptBorders;
    alignment = keptAlignment;
}

void YContentData::SetText(const YString& newText)
{
    // An empty text counts as text too, so the flag alone doesn't mean that there is something to
    // see.
    hasText = true;
    text = newText;
    textFunction = nullptr;
}

void YContentData::SetSTMLText(const YString& markup, std::span<const YBitmap* const> pictures)
{
    // Read before Clear, which resets the text flags.
    const bool isSingleLine = (textFlags & YTextLayout::SingleLine) != 0;
    Clear();
    // Without a reader the markup is shown as plain text, tags and all.
    if (ReadMarkup)
        custom = ReadMarkup(markup, isSingleLine, pictures);
    else
        SetText(markup);
}

void YContentData::SetSTML(std::unique_ptr<YCustomContent> document)
{
    // Clear drops an earlier document too, so the new one must be moved in afterwards.
    Clear();
    custom = std::move(document);
}

void YContentData::LoadFromXml(const YXMLItem& element)
{
    // Markup excludes text, icon and bitmap. It is handled before the font because SetSTMLText
    // resets that. GetCachedAttribute takes no name and relies on the HasAttribute just before it,
    // so the two must stay together.
    if (element.HasAttribute("stml")) {
        SetSTMLText(element.GetCachedAttribute());
    } else {
        if (element.HasAttribute("text"))
            SetText(element.GetCachedAttribute());
        if (element.HasAttribute("icon"))
            image = ParseStdIconName(element.GetCachedAttribute());
        else if (element.HasAttribute("bitmap"))
            image = ParseMessageTypeName(element.GetCachedAttribute());
    }
    if (element.HasAttribute("font"))
        font = ParseFontStyleName(element.GetCachedAttribute());
    if (element.HasAttribute("alignment"))
        alignment = ParseAlignmentName(element.GetCachedAttribute());
    // With no borders set yet, the other value becomes 0 and not that of the style, since
    // GetBorders takes both from here.
    if (element.HasAttribute("borderx"))
        borders = {YXmlLoader::ParseExtent(element.GetCachedAttribute()), borders.value_or(YPoint()).y};
    if (element.HasAttribute("bordery"))
        borders = {borders.value_or(YPoint()).x, YXmlLoader::ParseExtent(element.GetCachedAttribute())};
    if (element.HasAttribute("spacebetweentextandbitmap"))
        spaceBetween = YXmlLoader::ParseExtent(element.GetCachedAttribute());
}

bool YContentData::IsEmpty() const
{
    // Doesn't ask whether the image can be shown: an icon without room, or an image function that
    // returns null, still counts as content.
    return !custom && !paintFunction && std::holds_alternative<std::monostate>(image) &&
           (!hasText || GetText().IsEmpty());
}

const YBitmap* YContentData::GetImage(YDrawer& drawer) const
{
    // One overload for each kind of image. Standard icons and bitmaps are looked up in the drawer
    // at every call, so the same content can look different in another drawer.
    struct Visitor {
        YDrawer& drawer;
        const YBitmap* operator()(std::monostate) const { return nullptr; }
        const YBitmap* operator()(const YBitmap* bitmap) const { return bitmap; }
        const YBitmap* operator()(const Mask& mask) const { return mask.bitmap; }
        const YBitmap* operator()(YStdIcon icon) const { return &drawer.GetIcon(icon); }
        const YBitmap* operator()(YStdBitmap bitmap) const { return &drawer.GetBitmap(bitmap); }
        const YBitmap* operator()(const ImageFunction& function) const { return function(); }
    };
    return ShowsImage(*this, drawer) ? std::visit(Visitor{drawer}, image) : nullptr;
}

void YContentData::Paint(YDrawer& drawer, const YRect& rect) const
{
    YRect inside = rect;
    if (alignment != YAlignment::LeftTop) {
        // The height is found for the full width first, then the width needed at that height, so
        // wrapped text is aligned by the room it really takes.
        const int height = MeasureHeightForWidth(drawer, rect.Width());
        const int width = MeasureWidthForHeight(drawer, height);
        inside = AlignRectFill(alignment, rect, std::min(width, rect.Width()), std::min(height, rect.Height()));
    }
    const YPoint border = GetBorders(*this, drawer);
    // The borders come off after aligning, because the measured sizes include them.
    inside = {inside.left + border.x, inside.top + border.y, inside.right - border.x, inside.bottom - border.y};
    // Clips to the whole rectangle, borders included, until the method returns by whichever way.
    const YDrawerClip clip(drawer, rect);
    if (paintFunction)
        return paintFunction(drawer, inside);
    if (custom)
        return custom->Paint(*this, drawer, inside);

    YRect textRect = inside;
    if (const YBitmap* const picture = GetImage(drawer)) {
        YRect imageRect = inside;
        // Without text the image gets all the room. With text it gets a strip at its side: from 0
        // to 99, an image 16 wide on the left with a space of 4 takes 0 to 15 and the text begins
        // at 20. On the right the image takes 84 to 99 and the text ends at 79.
        if (hasText) {
            const int space = GetSpace(*this, drawer);
            switch (imagePosition) {
            case ImageRight:
                imageRect.left = inside.right - picture->GetWidth() + 1;
                textRect.right = inside.right - space - picture->GetWidth();
                break;
            case ImageLeft:
                imageRect.right = inside.left + picture->GetWidth() - 1;
                textRect.left = inside.left + space + picture->GetWidth();
                break;
            case ImageBelow:
                imageRect.top = inside.bottom - picture->GetHeight() + 1;
                textRect.bottom = inside.bottom - space - picture->GetHeight();
                break;
            case ImageAbove:
                imageRect.bottom = inside.top + picture->GetHeight() - 1;
                textRect.top = inside.top + space + picture->GetHeight();
                break;
            }
        }
        DrawImage(*this, drawer, imageRect, *picture);
    }
    if (!hasText)
        return;
    // An own color goes before the style's, and the text alpha fades either.
    const YColor color = ownTextColor ? *ownTextColor : drawer.GetStyleColor(textColor);
    drawer.AlignedTextOut(drawer.GetFont(font), textRect, GetText(), textFlags, color.Faded(textAlpha),
                          YColorOp::Alphablend);
}

bool YContentData::CanWrap(YDrawer& drawer) const
{
    if (paintFunction)
        return false;
    // A custom document decides for itself; the single-line flag matters only for plain text.
    return custom ? custom->CanWrap(drawer) : hasText && !(textFlags & YTextLayout::SingleLine);
}

YSize YContentData::Measure(YDrawer& drawer) const
{
    const YPoint border = GetBorders(*this, drawer);
    YSize size;
    // A paint function tells no size, so nothing is added to the borders.
    if (paintFunction) {
    } else if (custom) {
        size = custom->Measure(*this, drawer);
    } else {
        size = GetImageSize(*this, drawer);
        if (hasText) {
            // Measured without a width to wrap at, so this is the size the text would like to
            // have.
            const YSize textSize = MeasureText(drawer.GetFont(font), GetText());
            const int space = GetSpace(*this, drawer);
            if (IsStacked(*this, drawer))
                size = {std::max(size.width, textSize.width), size.height + space + textSize.height};
            else
                size = {size.width + space + textSize.width, std::max(size.height, textSize.height)};
        }
    }
    // Content without width takes no side borders either, but the height keeps its own: borders of
    // 3 and 2 around nothing give 0 by 4.
    return {size.width > 0 ? size.width + 2 * border.x : 0, size.height + 2 * border.y};
}

int YContentData::MeasureWidthForHeight(YDrawer& drawer, int height) const
{
    if (paintFunction)
        return 0;
    const YPoint border = GetBorders(*this, drawer);
    height -= 2 * border.y;
    if (custom)
        return custom->MeasureWidthForHeight(*this, drawer, height) + 2 * border.x;
    const YSize imageSize = GetImageSize(*this, drawer);
    int width = imageSize.width;
    if (hasText) {
        const int space = GetSpace(*this, drawer);
        const bool isStacked = IsStacked(*this, drawer);
        // Text above or below an image has only the remaining height. Of 60 with borders of 2, an
        // image of 16 and a space of 4, it gets 36 and may need more width for that.
        const int textWidth = GetWidthForHeight(drawer.GetFont(font), GetText(),
                                                isStacked ? height - imageSize.height - space : height, textFlags);
        width = isStacked ? std::max(width, textWidth) : width + space + textWidth;
    }
    return width + 2 * border.x;
}

int YContentData::MeasureHeightForWidth(YDrawer& drawer, int width, int* usedWidth) const
{
    int ignored = 0;
    // Callers that don't want the used width get a local stand-by, so the code below can write
    // without a test.
    int& used = usedWidth ? *usedWidth : ignored;
    used = 0;
    const YPoint border = GetBorders(*this, drawer);
    if (paintFunction)
        return 2 * border.y;
    width -= 2 * border.x;
    int height = 0;
    if (custom) {
        height = custom->MeasureHeightForWidth(*this, drawer, width, used);
    } else {
        const YSize imageSize = GetImageSize(*this, drawer);
        height = imageSize.height;
        used = imageSize.width;
        if (hasText) {
            const int space = GetSpace(*this, drawer);
            const bool isStacked = IsStacked(*this, drawer);
            int textWidth = 0;
            // Beside an image the text wraps in the width that the image and the space leave;
            // above or below it has the full width.
            const int textHeight =
                MeasureTextHeight(drawer.GetFont(font), GetText(), isStacked ? width : width - imageSize.width - space,
                                  textWidth, textFlags);
            height = isStacked ? height + space + textHeight : std::max(height, textHeight);
            // What the text really took, which can be less than the width offered.
            used = isStacked ? std::max(used, textWidth) : used + space + textWidth;
        }
    }
    used += 2 * border.x;
    return height + 2 * border.y;
}

int YContentData::MeasureMinimalWidth(YDrawer& drawer) const
{
    if (paintFunction)
        return 0;
    const int borders2 = 2 * GetBorders(*this, drawer).x;
    if (custom)
        return custom->MeasureMinimalWidth(*this, drawer) + borders2;
    int width = GetImageSize(*this, drawer).width;
    const YString shown = hasText ? GetText() : YString();
    // Empty text adds neither width nor space here, whereas Measure adds the space as soon as
    // there is a text.
    if (!shown.IsEmpty()) {
        const int textWidth = GetMinimalTextWidth(drawer.GetFont(font), shown, textFlags);
        if (IsStacked(*this, drawer))
            width = std::max(width, textWidth);
        else
            width += textWidth + GetSpace(*this, drawer);
    }
    return width + borders2;
}

int YContentData::MeasureMinimalHeight(YDrawer& drawer) const
{
    // Here a paint function gives 0 without borders, while MeasureHeightForWidth gives it the
    // borders.
    if (paintFunction)
        return 0;
    const int borders2 = 2 * GetBorders(*this, drawer).y;
    if (custom)
        return custom->MeasureMinimalHeight(*this, drawer) + borders2;
    int height = GetImageSize(*this, drawer).height;
    const YString shown = hasText ? GetText() : YString();
    if (!shown.IsEmpty()) {
        // The text counts with its unwrapped height, so a narrow place may need more;
        // MeasureHeightForWidth tells how much.
        const int textHeight = MeasureText(drawer.GetFont(font), shown).height;
        if (IsStacked(*this, drawer))
            height += GetSpace(*this, drawer) + textHeight;
        else
            height = std::max(height, textHeight);
    }
    return height + borders2;
}

YSharedContentData::YSharedContentData(const char* text, int textFlags) : YSharedContentData(YString(text), textFlags)
{
}

YSharedContentData::YSharedContentData(const YString& text, int textFlags) : YSharedContentData()
{
    data_->SetText(text);
    data_->textFlags = textFlags;
}

// Because there is a text, the icon is left out where the drawer has no room for icons. The bitmap
// of the next constructor stays.
YSharedContentData::YSharedContentData(const YString& text, YStdIcon icon, YContentData::ImagePosition position)
    : YSharedContentData(text)
{
    data_->image = icon;
    data_->imagePosition = position;
}

YSharedContentData::YSharedContentData(const YString& text, YStdBitmap bitmap, YContentData::ImagePosition position)
    : YSharedContentData(text)
{
    data_->image = bitmap;
    data_->imagePosition = position;
}

// No text is set, so the icon is shown even where icons beside text are dropped.
YSharedContentData::YSharedContentData(YStdIcon icon, int imagePlacement) : YSharedContentData()
{
    data_->image = icon;
    data_->imagePlacement = imagePlacement;
}

YSharedContentData::YSharedContentData(YStdBitmap bitmap, int imagePlacement) : YSharedContentData()
{
    data_->image = bitmap;
    data_->imagePlacement = imagePlacement;
}

YSharedContentData YSharedContentData::FromSTML(const YString& markup, std::span<const YBitmap* const> pictures)
{
    YSharedContentData content;
    content.data_->SetSTMLText(markup, pictures);
    return content;
}

// To be called before changing content that other handles may share. They keep the old data, and
// this one gets a copy with its own clone of a custom document. A sole holder changes its data in
// place.
YContentData& YSharedContentData::MakeUnique()
{
    if (data_.use_count() > 1)
        data_ = std::make_shared<YContentData>(*data_);
    return *data_;
}
