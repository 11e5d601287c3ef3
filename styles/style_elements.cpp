/*
 * Turns the XML elements of a style definition into state sets, captions and numbers that painting
 * can use directly. The big constructor at the end reads everything in one pass: a required
 * element that is missing ends it with an exception, while the rotator and the knob are replaced
 * by empty ones. Once the members are filled, it feeds the sizes of their images into the caller's
 * tables. The lookups afterwards map a control type to one of these members and hand out pointers
 * into the object, which stay valid only as long as it lives.
 */
#include "core/exception.h"
#include "styles/textured_style.h"

#include <algorithm>

namespace {

YStyleStateSet ReadSet(const YXMLItem& element, const char* name, const YStyleSource& source)
{
    return YStyleStateSet(element.GetRequiredSubItem(name), source);
}

// An absent element gives a default set, in which no state has `isPresent` set. One that is there
// is held to the same rules as in ReadSet, so its errors still reach the caller.
YStyleStateSet ReadSetIfPresent(const YXMLItem& element, const char* name, const YStyleSource& source)
{
    const YXMLItem* const item = element.FindSubItem(name);
    return item ? YStyleStateSet(*item, source) : YStyleStateSet();
}

// Dials grow with the height alone, so that they stay round.
YStyleStateSet ReadRoundSet(const YXMLItem& element, const char* name, YStyleSource source)
{
    // `source` is a copy, so the change ends with this call. The horizontal border and offset have
    // to follow the same factor as the picture: with a scaleY of 1.5, a border.x of 5 becomes 7,
    // as the fraction is cut off.
    source.pictureScale = source.scaleY;
    YStyleStateSet set = ReadSetIfPresent(element, name, source);
    set.border.x = static_cast<int>(set.border.x * source.scaleY);
    set.contentOffset.x = static_cast<int>(set.contentOffset.x * source.scaleY);
    return set;
}

// GetIconScale gives x and y the same value, so x alone is enough. With scales of 1.25 and 1.4 the
// pictures keep a factor of 1, even though the rest of the element grows.
YStyleSource ScaleLikeIcons(YStyleSource source)
{
    source.pictureScale = source.GetIconScale().x;
    return source;
}

// These two may be missing or incomplete.
YStyleElements::Rotary ReadRotary(const YStyleSource& source, const char* name)
{
    // An error halfway drops the whole rotary, including the parts already read, so callers get
    // either a complete one or an empty one. Exceptions that aren't a YException pass through.
    try {
        return {source.root.GetRequiredSubItem(name), source};
    } catch (const YException&) {
        return {};
    }
}

// The element of its own is optional, since the check box's, which the style needs in any case,
// stands in for it.
const YXMLItem& GetRadioButton(const YXMLItem& root)
{
    const YXMLItem* const own = root.FindSubItem("radiobutton");
    return own ? *own : root.GetRequiredSubItem("checkbox");
}

} // namespace

// The image comes from the caption's own element, not from a child as in the other elements.
YStyleCaption::YStyleCaption(const YXMLItem& element, const YStyleSource& source)
    : image(element, source), textColor(ReadStyleColor(element, "captiontextcolor", YColor(255, 255, 255))),
      textOp(YColorOp::Alphablend), font(ParseFontStyleName(element.GetAttribute("captionfont")))
{
    if (const YString op = element.GetAttribute("captiontextop"); !op.IsEmpty())
        textOp = ParseColorOpName(op);
    // Called for its check alone: ReadStyleNumber would quietly take 0 for a missing height.
    element.GetRequiredAttribute("captionheight");
    height = source.ToHeight(ReadStyleNumber(element, "captionheight", 0));
    topBorder = ReadStyleNumber(element, "topborder", 0);
    imageHeight = source.ToHeight(ReadStyleNumber(element, "captionimageheight", height));
    contentTop = ReadStyleNumber(element, "contenttopborder", 0);
    contentBottom = ReadStyleNumber(element, "contentbottomborder", 0);
    contentLeft = ReadStyleNumber(element, "contentleftborder", 0);
    contentRight = ReadStyleNumber(element, "contentrightborder", 0);
    // The explicit minimum lets negative offsets through the clamping.
    textOffset = ReadStyleNumber(element, "captiontextoffset", 0, -10000);
    // Any number but 0 means yes. The minimum of -1 keeps negative ones so: -5 is clamped to -1
    // and still counts, whereas a minimum of 0 would turn it into no.
    isBodyBelow = ReadStyleNumber(element, "backgroundundercaption", 0, -1) != 0;
    isTextCentered = ReadStyleNumber(element, "centertext", 1, -1) != 0;
}

// All three captions are required, even when a control shows only one of them or none.
YStyleElements::Body::Body(const YXMLItem& element, const YStyleSource& source)
    : image(ReadSet(element, "image", source)), small(element.GetRequiredSubItem("smallcaption"), source),
      normal(element.GetRequiredSubItem("normalcaption"), source),
      large(element.GetRequiredSubItem("largecaption"), source)
{
}

YStyleElements::Button::Button(const YXMLItem& element, const YStyleSource& source)
    : image(ReadSet(element, "image", source)), contentMove{ReadStyleNumber(element, "contentmovex", 0, -10000),
                                                            ReadStyleNumber(element, "contentmovey", 0, -10000)}
{
}

// The box behind takes the ordinary scale. The three marks take that of icons, so they may stay at
// their original size while the box grows.
YStyleElements::CheckBox::CheckBox(const YXMLItem& element, const YStyleSource& source)
    : image(ReadSet(element, "image", source)), on(ReadSet(element, "on", ScaleLikeIcons(source))),
      off(ReadSet(element, "off", ScaleLikeIcons(source))), grayed(ReadSet(element, "grayed", ScaleLikeIcons(source)))
{
}

YStyleElements::Slider::Slider(const YXMLItem& element, const YStyleSource& source)
    : image(ReadSet(element, "image", source)), selector(ReadSet(element, "selector", source)),
      hasValueBox(ReadStyleNumber(element, "enablevaluebutton", 0, -1) != 0),
      isSelectorOver(ReadStyleNumber(element, "selectoroverlay", 0, -1) != 0),
      borderSize(ReadStyleNumber(element, "bordersize", 0)), valueBoxWidth(0)
{
    // Without a value box its element isn't even looked for, so a definition may leave it out; the
    // width stays 0.
    if (!hasValueBox)
        return;
    valueBox = ReadSet(element, "valuebutton", source);
    // A reference, so that the change below reaches `valueBox` itself. It comes before
    // GetMinimalSize, which thereby works on the adjusted picture.
    std::vector<YStyleImage>& images = valueBox.states[YStyleStateSet::Normal].images;
    if (!images.empty())
        images[0].minimalWidth = source.ToHeight(images[0].minimalWidth); // texts grow with the height
    valueBoxWidth = valueBox.GetMinimalSize().width;
}

// The pictures are optional here, so an element without them gives a rotary with empty sets
// instead of an exception. Numbers out of range are clamped: a base angle of 5 becomes 3.2.
YStyleElements::Rotary::Rotary(const YXMLItem& element, const YStyleSource& source)
    : image(ReadRoundSet(element, "image", source)), selector(ReadRoundSet(element, "selector", source)),
      valueButton(ReadSetIfPresent(element, "valuebutton", source)),
      baseAngle(ReadStyleReal(element, "baseangle", 0.785398, 0, 3.2)),
      selectorRatio(ReadStyleReal(element, "selectorratio", 0.5, -10, 10))
{
}

// `leastThumb` is read from `thumb`, so the class must declare `thumb` first: members are
// initialized in the order of their declaration, not in that of this list.
YStyleElements::ScrollBar::ScrollBar(const YXMLItem& element, const YStyleSource& source)
    : image(ReadSet(element, "image", source)), thumb(ReadSet(element, "locator", source)),
      arrowSize(ReadStyleNumber(element, "arrowsize", 0)), leastThumb(thumb.states[YStyleStateSet::Normal].size.height)
{
    // Makes the attribute obligatory; the 0 given above for a missing one therefore never
    // survives.
    element.GetRequiredAttribute("arrowsize");
}

YStyleElements::Items::Items(const YXMLItem& element, const YStyleSource& source)
    : image(ReadSet(element, "image", source)), item(ReadSet(element, "item", source)),
      selectedItem(ReadSet(element, "selecteditem", source))
{
}

YStyleElements::Rows::Rows(const YXMLItem& element, const YStyleSource& source)
    : selector(ReadSet(element, "selector", source)), selectedItem(ReadSet(element, "selecteditem", source))
{
}

// These are plain bitmaps without states. An absent attribute is an error, but an id that no
// package holds gives a bitmap of one pixel (see YStyleSource::LoadBitmap).
YStyleElements::CheckIcons::CheckIcons(const YXMLItem& element, const YStyleSource& source)
    : on(source.LoadBitmap(element.GetRequiredAttribute("iconon"), source.GetIconScale())),
      off(source.LoadBitmap(element.GetRequiredAttribute("iconoff"), source.GetIconScale())),
      grayed(source.LoadBitmap(element.GetRequiredAttribute("icongrayed"), source.GetIconScale())),
      alpha(ReadStyleNumber(element, "alpha", 255, 0, 255))
{
}

// The elements "menu" and "splitter" are each read twice, for different members: the menu's body
// and its rows, the vertical and the horizontal splitter.
YStyleElements::YStyleElements(const YStyleSource& source, YStyleTables& tables)
    : window(source.root.GetRequiredSubItem("window"), source), panel(source.root.GetRequiredSubItem("panel"), source),
      control(source.root.GetRequiredSubItem("control"), source), edit(source.root.GetRequiredSubItem("edit"), source),
      menu(source.root.GetRequiredSubItem("menu"), source), button(source.root.GetRequiredSubItem("button"), source),
      captionButton(source.root.GetRequiredSubItem("captionbutton"), source),
      checkBox(source.root.GetRequiredSubItem("checkbox"), source), radioButton(GetRadioButton(source.root), source),
      tracker(source.root.GetRequiredSubItem("tracker"), source),
      progressBar(source.root.GetRequiredSubItem("progressbar"), source), rotator(ReadRotary(source, "rotator")),
      knob(ReadRotary(source, "knob")), hScrollBar(source.root.GetRequiredSubItem("hscrollbar"), source),
      vScrollBar(source.root.GetRequiredSubItem("vscrollbar"), source),
      tabSet(source.root.GetRequiredSubItem("tabset"), source),
      menuBar(source.root.GetRequiredSubItem("menubar"), source),
      checkIcons(source.root.GetRequiredSubItem("controlcheckbox"), source),
      listRows(source.root.GetRequiredSubItem("listcontrol"), source),
      menuRows(source.root.GetRequiredSubItem("menu"), source),
      vSplitter(ReadSet(source.root.GetRequiredSubItem("splitter"), "vimage", source)),
      hSplitter(ReadSet(source.root.GetRequiredSubItem("splitter"), "himage", source))
{
    // The element must be there, though each attribute read from it has a default.
    const YXMLItem& tree = source.root.GetRequiredSubItem("treecontrol");
    treeLineColor = ReadStyleColor(tree, "linecolor", YColor(0, 0, 0, 0xA0));
    treeFillColor = ReadStyleColor(tree, "fillcolor", YColor(0xC0, 0xC0, 0xC0, 0xC0));
    const int inset = ReadStyleNumber(tree, "parentcrossoffset", 3);
    // One inset serves both directions, so the smaller result counts: if 3 becomes 6 in width but
    // stays 3 in height, the inset is 3.
    treeCrossInset = std::min(source.ToWidth(inset), source.ToHeight(inset));

    using enum YControlType;
    // The result of GetImage is used unchecked, so a type may join this list only if GetImage has
    // an answer for it.
    for (const YControlType type : {Panel, Control, Edit, Menu, Button, CaptionButton, Tracker, ProgressBar, HScrollBar,
                                    VScrollBar, TabSet, MenuBar})
        tables.RaiseSizes(type, GetImage(type)->GetMinimalSize());
    // For these two the single tab or item counts as well as the image of the whole bar.
    tables.RaiseSizes(TabSet, tabSet.item.GetMinimalSize());
    tables.RaiseSizes(MenuBar, menuBar.item.GetMinimalSize());
    // Here the entries are replaced, not raised, so the picture of the value button alone decides,
    // even if it is smaller than what the tables held. A style without a knob leaves them alone.
    if (source.root.FindSubItem("knob")) {
        const YSize card = knob.valueButton.GetFirstImageSize();
        const size_t index = static_cast<size_t>(Knob);
        tables.defaultSizes[index] =
            tables.minimalSizes[index] = {source.ToWidth(card.width), source.ToHeight(card.height)};
    }
}

// Some types borrow a body: list boxes and trees look like a control, switchers like an edit. Null
// is an ordinary answer, for types that have no body and hence no captions.
const YStyleElements::Body* YStyleElements::GetBody(YControlType type) const
{
    switch (type) {
    case YControlType::Window:
        return &window;
    case YControlType::Panel:
        return &panel;
    case YControlType::Control:
    case YControlType::ListBox:
    case YControlType::TreeControl:
        return &control;
    case YControlType::Edit:
    case YControlType::Switcher:
        return &edit;
    case YControlType::Menu:
        return &menu;
    default:
        return nullptr;
    }
}

// A caption that is neither None, Small nor Normal is taken as large.
const YStyleCaption* YStyleElements::GetCaption(YControlType type, YCaptionType caption) const
{
    const Body* const body = GetBody(type);
    if (!body || caption == YCaptionType::None)
        return nullptr;
    return caption == YCaptionType::Small    ? &body->small
           : caption == YCaptionType::Normal ? &body->normal
                                             : &body->large;
}

// Types with a body are settled first, so the switch lists only the others. Null when a type has
// no image here.
const YStyleStateSet* YStyleElements::GetImage(YControlType type) const
{
    if (const Body* const body = GetBody(type))
        return &body->image;
    switch (type) {
    case YControlType::Button:
        return &button.image;
    case YControlType::CaptionButton:
        return &captionButton.image;
    case YControlType::CheckBox:
        return &checkBox.image;
    case YControlType::Tracker:
        return &tracker.image;
    case YControlType::ProgressBar:
        return &progressBar.image;
    case YControlType::Rotator:
        return &rotator.image;
    case YControlType::Knob:
        return &knob.image;
    case YControlType::HScrollBar:
        return &hScrollBar.image;
    case YControlType::VScrollBar:
        return &vScrollBar.image;
    case YControlType::TabSet:
        return &tabSet.image;
    case YControlType::MenuBar:
        return &menuBar.image;
    default:
        return nullptr;
    }
}
