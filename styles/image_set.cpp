/*
 * Reads the looks of a control in its visual states from a definition, and paints them. Geometry
 * and tints pass from the set to its states and on to their pictures, and each level replaces what
 * its own attributes name. Corrections and tints are worked into bitmaps and colours while
 * reading, so painting merely chooses: GetForState finds the state, FindImage the first picture
 * that fits, and the rectangle is drawn over it.
 */
#include "styles/image_set.h"

#include <algorithm>
#include <cmath>

namespace {

// What pictures inherit from their state, and states from their set.
struct Geometry {
    int minimalWidth = 0;
    int minimalHeight = 0;
    YSize corner;
    YNinePatchFill fill;
    std::array<int, 4> tints = {}; // towards each main colour: 0 not at all, 255 fully
    bool tintsSaturation = true;
};

// The +1 makes 255 neutral: (256 * factor) >> 8 is the factor itself. 127 with 128 gives 64, and
// an alpha of 0 stays 0 for factors up to 255.
int Scale(int alpha, int factor)
{
    return ((alpha + 1) * factor) >> 8;
}

YBitmapFill ReadFill(const YXMLItem& element, const char* key, YBitmapFill missing)
{
    const YString text = element.GetAttribute(key);
    return text.IsEmpty() ? missing : ParseBitmapFillName(text);
}

// Takes the inherited values as a copy and hands each one to the reader as the default, so an
// absent attribute leaves what the outer level said.
Geometry ReadGeometry(const YXMLItem& element, Geometry geometry)
{
    geometry.minimalWidth = ReadStyleNumber(element, "minw", geometry.minimalWidth);
    geometry.minimalHeight = ReadStyleNumber(element, "minh", geometry.minimalHeight);
    geometry.corner.width = ReadStyleNumber(element, "hcorner", geometry.corner.width);
    geometry.corner.height = ReadStyleNumber(element, "vcorner", geometry.corner.height);
    geometry.fill.topAndBottom = ReadFill(element, "hfill", geometry.fill.topAndBottom);
    geometry.fill.leftAndRight = ReadFill(element, "vfill", geometry.fill.leftAndRight);
    geometry.fill.center = ReadFill(element, "fill", geometry.fill.center);
    for (size_t i = 0; i < geometry.tints.size(); ++i) {
        const YString key = "changecolortomain" + YString::FromInteger(static_cast<int>(i));
        geometry.tints[i] = ReadStyleNumber(element, key, geometry.tints[i], 0, 255);
    }
    // Both -1 and 1 mean yes; 0 alone turns it off.
    geometry.tintsSaturation = ReadStyleNumber(element, "colorizewithsaturation", geometry.tintsSaturation, -1, 1) != 0;
    return geometry;
}

YStyleState ReadShape(const YXMLItem& element, YStyleState shape)
{
    shape.size.width = ReadStyleNumber(element, "width", shape.size.width);
    shape.size.height = ReadStyleNumber(element, "height", shape.size.height);
    shape.isMinimalSizeByCorners =
        ReadStyleNumber(element, "minimalsizebycorners", shape.isMinimalSizeByCorners, -1, 1) != 0;
    shape.cornerSize = ReadStyleNumber(element, "cornersize", shape.cornerSize);
    if (const YString op = element.GetAttribute("op"); !op.IsEmpty())
        shape.op = ParseColorOpName(op);
    shape.alpha = static_cast<uint8_t>(ReadStyleNumber(element, "alpha", shape.alpha, 0, 255));
    shape.color = ReadStyleColor(element, "color", shape.color);
    shape.frameColor = ReadStyleColor(element, "rectanglecolor", shape.frameColor);
    // May be negative, and then the rectangle reaches beyond the control's: with -2, Paint moves
    // each vertical edge outwards by 2.
    shape.inset.x = ReadStyleNumber(element, "rectangleborderx", shape.inset.x, -10000);
    shape.inset.y = ReadStyleNumber(element, "rectanglebordery", shape.inset.y, -10000);
    shape.gradient = ReadStyleNumber(element, "Gradient", shape.gradient, -255, 255);
    return shape;
}

// Calls with each main colour that tints; its alpha is the strength.
template<class Apply>
void ForEachTint(const Geometry& geometry, const YStyleSource& source, Apply apply)
{
    // Several tints work one after another, each on the result of the one before, so their order
    // counts.
    for (size_t i = 0; i < geometry.tints.size(); ++i) {
        const YColor main = source.mainColors[i];
        // Leaving out zero is more than a shortcut: even at strength 0 the mix in Tint would round
        // a channel of 200 down to 199.
        if (geometry.tints[i])
            apply(main.Faded(geometry.tints[i]));
    }
}

// Takes the hue of the tint, and its saturation if wanted, but keeps the colour's own brightness
// and alpha. The result is then mixed in by the tint's alpha: from 100 towards 200 at 128 gives
// (200 * 128 + 100 * 127) >> 8 = 149.
YColor Tint(YColor color, YColor tint, bool withSaturation)
{
    YColor::HSV hsv = tint.GetHSV();
    const YColor::HSV own = color.GetHSV();
    hsv.value = own.value;
    if (!withSaturation)
        hsv.saturation = own.saturation;
    YColor full = color;
    full.SetHSV(hsv);
    const auto mix = [&tint](int from, int to) {
        return static_cast<uint8_t>((to * tint.alpha + from * (255 - tint.alpha)) >> 8);
    };
    return {mix(color.red, full.red), mix(color.green, full.green), mix(color.blue, full.blue), color.alpha};
}

YStyleImage ReadImage(const YXMLItem& element, const Geometry& inherited, const YStyleSource& source)
{
    const Geometry geometry = ReadGeometry(element, inherited);
    YStyleImage image;
    image.bitmap = source.LoadBitmap(element.GetRequiredAttribute("id"), {source.pictureScale, source.pictureScale});
    // Corners take half of the picture at most, and something must be left between them.
    image.corner = {std::min(geometry.corner.width, image.bitmap.GetWidth() / 2),
                    std::min(geometry.corner.height, image.bitmap.GetHeight() / 2)};
    // Room for both corners and one pixel between them: a corner of 10 needs at least 21.
    // FindImage passes over the picture in anything narrower.
    image.minimalWidth = std::max(geometry.minimalWidth, 2 * image.corner.width + 1);
    image.minimalHeight = std::max(geometry.minimalHeight, 2 * image.corner.height + 1);
    image.fill = geometry.fill;

    const double contrast = ReadStyleReal(element, "changecontrast", 1, 0, 100);
    const double brightness = ReadStyleReal(element, "changebrightness", 0, -1, 1);
    // Fractions become steps of 255, so a contrast of 1.5 is handed on as 382.
    if (contrast != 1 || brightness != 0)
        image.bitmap.AdjustContrastBrightness(static_cast<int>(contrast * 255), static_cast<int>(brightness * 255));
    const double saturation = ReadStyleReal(element, "changesaturation", 0, -255, 255);
    const double factor = ReadStyleReal(element, "multiplysaturation", 1, 0, 100);
    // Tested after truncation, as the call gets an int: a change of 0.4 would arrive there as 0.
    if (std::trunc(saturation) != 0 || factor != 1)
        image.bitmap.AdjustSaturation(static_cast<int>(saturation), factor);
    // Tints come last and so work on the corrected picture.
    ForEachTint(geometry, source, [&](YColor tint) {
        geometry.tintsSaturation ? image.bitmap.Colorize(tint) : image.bitmap.ReplaceHue(tint);
    });
    return image;
}

YStyleState ReadState(const YXMLItem& element, const Geometry& inherited, const YStyleState& shape,
                      const YStyleSource& source)
{
    YStyleState state = ReadShape(element, shape);
    const Geometry geometry = ReadGeometry(element, inherited);
    for (int i = 0; i < element.GetSubItemCount(); ++i) {
        // The order in the definition is kept, and FindImage searches in that order.
        const YXMLItem& item = element.GetSubItem(i);
        if (YString::CompareNoCase(item.GetName(), "image") == 0)
            state.images.push_back(ReadImage(item, geometry, source));
    }
    // The first picture overrules a width and height given as attributes.
    if (!state.images.empty())
        state.size = {state.images[0].bitmap.GetWidth(), state.images[0].bitmap.GetHeight()};
    state.isPresent = true;
    // For the state's own colours; the pictures have had their tints in ReadImage.
    ForEachTint(geometry, source, [&](YColor tint) {
        state.color = Tint(state.color, tint, geometry.tintsSaturation);
        state.frameColor = Tint(state.frameColor, tint, geometry.tintsSaturation);
    });
    return state;
}

} // namespace

YStyleStateSet::YStyleStateSet(const YXMLItem& element, const YStyleSource& source)
{
    // Both tables have to follow the order of Entry, because one index serves them, the states and
    // the alphas.
    static constexpr const char* Names[] = {"normal", "focused", "hl", "focusedhl", "clicked", "clickedhl", "disabled"};
    static constexpr const char* AlphaKeys[] = {"normalalpha",  "Focusedalpha",   "HLalpha",      "FocusedHLalpha",
                                                "Clickedalpha", "ClickedHLalpha", "Disabledalpha"};
    const Geometry geometry = ReadGeometry(element, {});
    const YStyleState shape = ReadShape(element, {});
    // Called for its check alone: the other states fall back on this one.
    element.GetRequiredSubItem("normal");
    for (size_t i = 0; i < EntryCount; ++i) {
        if (const YXMLItem* const item = element.FindSubItem(Names[i]))
            states[i] = ReadState(*item, geometry, shape, source);
        // Read for absent states too, so that a definition can fade the normal picture for a
        // disabled control without describing that state.
        alphas[i] = ReadStyleNumber(element, AlphaKeys[i], 255, 0, 255);
    }
    border = {ReadStyleNumber(element, "borderx", 0), ReadStyleNumber(element, "bordery", 0)};
    contentOffset = {ReadStyleNumber(element, "contentoffsetx", 0, -10000),
                     ReadStyleNumber(element, "contentoffsety", 0, -10000)};
}

// Disabled outweighs everything, then comes pressed, then focused, then normal. Within each of the
// last three a highlighted variant is preferred if present. A pressed, highlighted control whose
// set has no clicked states, and which has no focus, gets "hl", or else "normal".
const YStyleState& YStyleStateSet::GetForState(int state) const
{
    const auto choose = [&](Entry entry, Entry highlighted) -> const YStyleState* {
        if ((state & YDrawer::Highlighted) && states[highlighted].isPresent)
            return &states[highlighted];
        return states[entry].isPresent ? &states[entry] : nullptr;
    };
    const YStyleState* found = nullptr;
    if (!(state & YDrawer::Enabled))
        return states[states[Disabled].isPresent ? Disabled : Normal];
    if (state & YDrawer::Pressed)
        found = choose(Clicked, ClickedHighlighted);
    if (!found && (state & YDrawer::Focused))
        found = choose(Focused, FocusedHighlighted);
    if (!found)
        found = choose(Normal, Highlighted);
    return found ? *found : states[Normal]; // of a set that a definition lacks: it paints nothing
}

// Unlike GetForState, this doesn't fall back: a pressed control may be painted with the normal
// picture and still with the alpha for clicked.
int YStyleStateSet::GetAlphaForState(int state) const
{
    const bool isHighlighted = (state & YDrawer::Highlighted) != 0;
    if (!(state & YDrawer::Enabled))
        return alphas[Disabled];
    if (state & YDrawer::Pressed)
        return alphas[isHighlighted ? ClickedHighlighted : Clicked];
    if (state & YDrawer::Focused)
        return alphas[isHighlighted ? FocusedHighlighted : Focused];
    return alphas[isHighlighted ? Highlighted : Normal];
}

YSize YStyleStateSet::GetMinimalSize() const
{
    const YStyleState& normal = states[Normal];
    if (normal.images.empty())
        return normal.size;
    // Whole pictures count by the last one, the last that FindImage would try. With
    // isMinimalSizeByCorners the largest of the minimal sizes counts instead, so that each picture
    // fits.
    const YBitmap& last = normal.images.back().bitmap;
    if (!normal.isMinimalSizeByCorners)
        return {last.GetWidth(), last.GetHeight()};
    YSize size;
    for (const YStyleImage& image : normal.images)
        size = YSize::Max(size, {image.minimalWidth, image.minimalHeight});
    return size;
}

YSize YStyleStateSet::GetFirstImageSize() const
{
    const std::vector<YStyleImage>& images = states[Normal].images;
    return images.empty() ? YSize() : YSize{images[0].bitmap.GetWidth(), images[0].bitmap.GetHeight()};
}

// --- Painting

const YStyleImage* YStyleState::FindImage(const YRect& rect) const
{
    // The first that fits wins, so larger pictures have to stand before smaller ones: with minimal
    // widths of 40 and 21, a rectangle 30 wide gets the second. If none fits, just the coloured
    // rectangle is painted.
    const auto image = std::find_if(images.begin(), images.end(), [&rect](const YStyleImage& candidate) {
        return candidate.minimalWidth <= rect.Width() && candidate.minimalHeight <= rect.Height();
    });
    return image == images.end() ? nullptr : &*image;
}

void YStyleState::Paint(YDrawer& drawer, const YRect& rect, int opacity) const
{
    if (const YStyleImage* const image = FindImage(rect))
        DrawBitmapWithCorners(drawer, rect, image->bitmap, image->bitmap.GetBounds(), image->corner, image->fill,
                              Scale(alpha, opacity), op);
    // Over the picture, and with the opacity alone: the state's alpha applies to the picture,
    // while these colours have their own.
    PaintRectangle(drawer, {rect.left + inset.x, rect.top + inset.y, rect.right - inset.x, rect.bottom - inset.y},
                   opacity, false);
}

void YStyleState::PaintProportional(YDrawer& drawer, const YRect& rect, int placement, int opacity) const
{
    if (const YStyleImage* const image = FindImage(rect))
        drawer.StretchBltProportional(rect, image->bitmap, image->bitmap.GetBounds(), placement, Scale(alpha, opacity),
                                      op);
    // Neither inset nor gradient applies here.
    PaintRectangle(drawer, rect, opacity, true);
}

void YStyleState::PaintRectangle(YDrawer& drawer, const YRect& rect, int opacity, bool isFlat) const
{
    const YColor filling = color.Faded(opacity);
    const YColor frame = frameColor.Faded(opacity);
    // Insets may have left nothing of a small rectangle.
    if (rect.IsEmpty())
        return;
    // Rounded rectangles are filled evenly, whatever the gradient says.
    if (cornerSize > 0) {
        if (color.alpha)
            drawer.FillRoundRectangle(rect, cornerSize, filling, op);
        if (frameColor.alpha)
            drawer.RoundRectangle(rect, cornerSize, frame, op);
        return;
    }
    if (color.alpha && (gradient == 0 || isFlat)) {
        drawer.FillRectangle(rect, filling, op);
    } else if (color.alpha) {
        // Towards the middle a little darker or lighter.
        const int brightest = std::max({filling.red, filling.green, filling.blue});
        // Bright colours get darker by the gradient and dark ones lighter; a negative gradient
        // turns this round. With 40, (200, 100, 50) has the target 160 and becomes (160, 80, 40),
        // so the proportions of the channels are kept.
        const int target = std::clamp(brightest >= 128 ? brightest - gradient : brightest + gradient, 0, 255);
        const auto shift = [&](int channel) {
            // Black has no proportions to keep and would mean a division by zero, so it turns into
            // a grey of the target value.
            return static_cast<uint8_t>(brightest ? channel * target / brightest : target);
        };
        const YColor middle(shift(filling.red), shift(filling.green), shift(filling.blue), filling.alpha);
        drawer.FillRectangleMirroredGradient(rect, filling, middle, YDrawer::Vertical, op);
    }
    // Last, so that the filling doesn't cover the frame.
    if (frameColor.alpha)
        drawer.Rectangle(rect, frame, op);
}
