/*
 * Turns the index of a package into arrays that are looked up by the number of an enum value:
 * sizes, metrics, pictures, fonts, cursors and colours. The constructor does all the reading,
 * group by group from one source, and the names of the enum values serve as keys in the XML.
 * Scales are applied while reading, so that painting finds pixels ready for use. After that,
 * GetStateFactor combines the opacity factors for a state, and RaiseSizes lifts the sizes of one
 * type.
 */
#include "core/exception.h"
#include "core/format.h"
#include "graphics/drawer.h"
#include "styles/base_style.h"

#include <algorithm>

namespace {

constexpr int FirstType = static_cast<int>(YControlType::Panel); // the types before it have no sizes

// A font's height falls until it can be had.
void SetFontSize(YFont& font, double height, double width)
{
    // Each failure takes a tenth off the height and leaves the width alone: 12 is followed by 10.8
    // and 9.72. A height below 1 is not tried at all and goes straight to the exception.
    for (; height >= 1; height *= 0.9) {
        try {
            return font.SetSize(height, width);
        } catch (const YException&) {
        }
    }
    throw YException(Translate("The font has no size."));
}

// An installed font that the definition would rather have.
bool OpenFace(YFont& font, const YXMLItem& face, double scale, double& height, double& width)
{
    // A face without a name, or one that can't be opened, leaves height and width untouched, so
    // the next attempt starts from the same values.
    const YString name = face.GetAttribute("name");
    if (name.IsEmpty())
        return false;
    try {
        font.Open(name, ReadStyleNumber(face, "bold", 0) != 0, ReadStyleNumber(face, "italic", 0) != 0, true);
    } catch (const YException&) {
        // A font that isn't installed is no error here: ReadFont goes on to the next face and at
        // last to the font in the package.
        return false;
    }
    height = ReadStyleReal(face, "height", height, 0, 1000) * scale;
    width = ReadStyleReal(face, "width", width, 0, 1000) * scale;
    return true;
}

// Letters keep their proportions when X and Y differ.
void ReadFont(YFont& font, const YXMLItem& element, double factor, const YStyleSource& source)
{
    const double scale = factor * source.scaleY;
    double height = ReadStyleReal(element, "height", 12 * factor, 0, 1000) * scale;
    double width = ReadStyleReal(element, "width", 0, 0, 1000) * scale;
    bool isOpen = false;
    // Faces are tried in the order of the definition, and the first that opens ends the search.
    // The name is compared first, so other sub-items never reach OpenFace.
    for (int i = 0; i < element.GetSubItemCount() && !isOpen; ++i) {
        const YXMLItem& item = element.GetSubItem(i);
        isOpen = YString::CompareNoCase(item.GetName(), "face") == 0 && OpenFace(font, item, scale, height, width);
    }
    if (!isOpen) {
        // The id is required only when no face could be opened. The package goes along with the
        // bytes because the font holds on to it.
        font.OpenMemory(source.GetResource(element.GetRequiredAttribute("id")).GetBytes(), source.package);
        font.SetStyle(ReadStyleNumber(element, "bold", 0) != 0, ReadStyleNumber(element, "italic", 0) != 0);
    }
    SetFontSize(font, height, width);
    // Unlike height and width, the spacing isn't multiplied by the scale.
    font.SetSpacing(ReadStyleNumber(element, "spacebetweenchars", 0, -100, 100));
}

} // namespace

// ReadSizes has to run before ReadMetrics, which raises the sizes of the check box. The other way
// round, the raised values would be overwritten.
YStyleTables::YStyleTables(const YStyleSource& source)
    : iconColor(ParseHexColor(source.root.GetRequiredAttribute("iconcolor")))
{
    ReadSizes(source);
    ReadMetrics(source);
    ReadPictures(source);
    ReadFonts(source);
    ReadCursors(source);
    ReadColors(source.root);
}

void YStyleTables::ReadSizes(const YStyleSource& source)
{
    const YXMLItem& defaults = source.root.GetRequiredSubItem("defaultcontrolsizes");
    const YXMLItem& minima = source.root.GetRequiredSubItem("minimalcontrolsizes");
    const YSize generalDefault = {ReadStyleNumber(defaults, "x", 12), ReadStyleNumber(defaults, "y", 12)};
    const YSize generalMinimum = {ReadStyleNumber(minima, "x", 12), ReadStyleNumber(minima, "y", 12)};
    for (int type = FirstType; type < TypeCount; ++type) {
        const YString name = GetControlTypeName(static_cast<YControlType>(type));
        YSize& minimum = minimalSizes[static_cast<size_t>(type)];
        // A type without a size of its own takes the other table's general one.
        minimum = {ReadStyleNumber(minima, name + "x", generalDefault.width),
                   ReadStyleNumber(minima, name + "y", generalDefault.height)};
        // A default that is missing is at least as large as the type's own minimum. With a general
        // minimum of 12 and a minimal width of 40 for the type, the default width is 40, or 60 at
        // a scaleX of 1.5.
        const YSize missing = YSize::Max(generalMinimum, minimum);
        defaultSizes[static_cast<size_t>(type)] = {
            source.ToWidth(ReadStyleNumber(defaults, name + "x", missing.width)),
            source.ToHeight(ReadStyleNumber(defaults, name + "y", missing.height))};
    }
}

void YStyleTables::ReadMetrics(const YStyleSource& source)
{
    for (int i = 0; i < MetricCount; ++i)
        metrics[static_cast<size_t>(i)] = ReadStyleNumber(source.root, StyleMetricNames.GetName(i), 0);
    RaiseSizes(YControlType::CheckBox, {metrics[static_cast<size_t>(YStyleMetric::CheckBoxIconSize)], 0});

    using enum YStyleMetric;
    // Metrics are scaled in place, so each may stand in only one of the three lists, or it would
    // be scaled twice. Those in none of them stay as they were read.
    for (const YStyleMetric metric :
         {XSpaceInContent, XBorderInContent, MaxStdIconSizeX, MaxStdBitmapSizeX, VSplitterSize, WindowBorderSizeX}) {
        int& value = metrics[static_cast<size_t>(metric)];
        value = source.ToWidth(value);
    }
    for (const YStyleMetric metric :
         {DefaultListBoxItemHeight, DefaultTreeItemHeight, MaxStdIconSizeY, MaxStdBitmapSizeY, HSplitterSize}) {
        int& value = metrics[static_cast<size_t>(metric)];
        value = source.ToHeight(value);
    }
    for (const YStyleMetric metric : {CheckBoxIconSize, ListBoxItemCheckBoxSize, TreeItemCheckBoxSize}) {
        int& value = metrics[static_cast<size_t>(metric)];
        value = static_cast<int>(value * source.GetIconScale().x);
    }
}

void YStyleTables::ReadPictures(const YStyleSource& source)
{
    // The lambda is generic because it serves two arrays, whose own size sets how many names are
    // asked for.
    const auto read = [&source](auto& pictures, const char* prefix, const YNameList& names, const char* invertKey) {
        const bool isInverted = ReadStyleNumber(source.root, invertKey, 0) != 0;
        for (size_t i = 0; i < pictures.size(); ++i) {
            pictures[i] = source.LoadBitmap(prefix + names.GetName(static_cast<int>(i)), source.GetIconScale());
            if (isInverted)
                pictures[i].InvertColors();
        }
    };
    read(icons, "icon", StdIconNames, "inverticons");
    read(bitmaps, "bitmap", MessageTypeNames, "invertbitmaps");
}

void YStyleTables::ReadFonts(const YStyleSource& source)
{
    const YXMLItem& elements = source.root.GetRequiredSubItem("fonts");
    for (int i = 0; i < FontCount; ++i) {
        const YString name = FontStyleNames.GetName(i);
        // Only Large4 may be absent. Then the element of large3 stands in with a factor of 3, so a
        // height of 20 there gives 60 at a scaleY of 1.
        const bool isEnlarged = static_cast<YStdFont>(i) == YStdFont::Large4 && !elements.HasSubItem(name);
        const YXMLItem& element = elements.GetRequiredSubItem(isEnlarged ? YString("large3") : name);
        ReadFont(fonts[static_cast<size_t>(i)], element, isEnlarged ? 3 : 1, source);
    }
}

void YStyleTables::ReadCursors(const YStyleSource& source)
{
    for (int i = 0; i < CursorCount; ++i) {
        // A missing cursor throws, whereas a missing picture is replaced by a clear pixel.
        const YResourceEntry& entry = source.GetResource("cursor" + StdCursorNames.GetName(i));
        YCursor& cursor = cursors[static_cast<size_t>(i)];
        LoadBitmapResource(cursor.bitmap, entry, true);
        const YXMLItem& element = entry.GetItem();
        // The bitmap is loaded first because its size limits the hot spot: 32 pixels allow 0 to
        // 31. An empty bitmap leaves 0 as the only value instead of a range that ends at -1.
        cursor.hotSpot = {ReadStyleNumber(element, "hotx", 0, 0, std::max(0, cursor.bitmap.GetWidth() - 1)),
                          ReadStyleNumber(element, "hoty", 0, 0, std::max(0, cursor.bitmap.GetHeight() - 1))};
        cursor.minimalAlpha = static_cast<uint8_t>(ReadStyleNumber(element, "minalpha", 50, 0, 255));
    }
}

void YStyleTables::ReadColors(const YXMLItem& root)
{
    const YXMLItem& element = root.GetRequiredSubItem("colors");
    for (int i = 0; i < ColorCount; ++i)
        colors[static_cast<size_t>(i)] = ParseHexColor(element.GetRequiredAttribute(StdColorNames.GetName(i)));
    // These are factors and not opacities: 1 changes nothing, and values above 1 strengthen.
    disabledAlpha = ReadStyleReal(element, "disabledalpha", 1, 0, 255);
    focusedAlpha = ReadStyleReal(element, "focusedalpha", 1, 0, 255);
    highlightedAlpha = ReadStyleReal(element, "highlightedalpha", 1, 0, 255);
    clickedAlpha = ReadStyleReal(element, "clickedalpha", 1, 0, 255);

    // The element is optional: without it the loop ends at once, and a type that it doesn't
    // mention keeps its initial entry. A missing "invert" gives -1, which stays distinct from an
    // explicit 0 or 1.
    const YXMLItem* const contents = root.FindSubItem("contentrendering");
    for (int i = 0; contents && i < TypeCount; ++i) {
        const YXMLItem* const type = contents->FindSubItem(GetControlTypeName(static_cast<YControlType>(i)));
        if (!type)
            continue;
        rendering[static_cast<size_t>(i)] = {
            ReadStyleNumber(*type, "invert", -1, -1, 1),
            static_cast<uint8_t>(ReadStyleNumber(*type, "textshadowalpha", 100, 0, 255))};
    }
}

// The factors multiply: with 0.5 for disabled and 1.2 for highlighted, a control that is both gets
// 0.6. The result may exceed 1, so whoever turns it into an opacity has to limit it.
double YStyleTables::GetStateFactor(int state) const
{
    double factor = state & YDrawer::Enabled ? 1 : disabledAlpha;
    if (state & YDrawer::Focused)
        factor *= focusedAlpha;
    if (state & YDrawer::Highlighted)
        factor *= highlightedAlpha;
    if (state & YDrawer::Pressed)
        factor *= clickedAlpha;
    return factor;
}

// Sizes that are already larger stay as they are.
void YStyleTables::RaiseSizes(YControlType type, YSize size)
{
    const size_t index = static_cast<size_t>(type);
    defaultSizes[index] = YSize::Max(defaultSizes[index], size);
    minimalSizes[index] = YSize::Max(minimalSizes[index], size);
}
