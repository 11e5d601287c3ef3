/*
 * Keeps a style's resource package and the tables read from it, and answers for colours, fonts,
 * metrics and the geometry of frames and captions. A package is loaded first, LoadConfiguration
 * then writes settings into its index, and Initialize reads the index and puts the result into
 * force. The getters look into tables_, so they show a new package or setting only after
 * Initialize. Client rectangles, outer sizes and minimal client sizes rest on the same GetFrame.
 */
#include "styles/base_style.h"

#include "core/exception.h"
#include "gui/control.h"
#include "styles/style_files.h"
#include "styles/style_link.h"

#include <algorithm>

namespace {

// Bounds for both resize factors, passed alike when a configuration is stored in the index and
// when Initialize reads it.
constexpr double SmallestScale = 0.5;
constexpr double LargestScale = 4;

// The name of the attribute for a main colour, such as maincolor0 for the first.
YString GetMainColorKey(size_t index)
{
    return "maincolor" + YString::FromInteger(static_cast<int>(index));
}

} // namespace

YStyle& YStyle::Of(const YControl& control)
{
    // The cast isn't checked at run time, so the control must have a style that derives from
    // YStyle.
    return static_cast<YStyle&>(control.GetStyle());
}

// --- The definition

YResourceContainer& YBaseStyle::GetResources() const
{
    if (!package_)
        throw YException("Style resources have not been loaded.");
    return *package_;
}

void YBaseStyle::LoadResources(YStream& stream)
{
    // Filled before it replaces package_, so a stream that can't be read leaves the old package in
    // place.
    auto package = std::make_shared<YResourceContainer>();
    package->ReadFromStream(stream);
    package_ = std::move(package);
}

void YBaseStyle::SaveResources(YStream& stream) const
{
    GetResources().Save(stream);
}

void YBaseStyle::LoadConfiguration(const YXMLItem& item)
{
    YXMLItem& root = GetResources().GetIndex();
    for (size_t i = 0; i < mainColors.size(); ++i) {
        // HasAttribute remembers what it found, and GetCachedAttribute fetches it without a second
        // search. Colours that the item lacks keep their value in the index.
        if (const YString key = GetMainColorKey(i); item.HasAttribute(key))
            root.SetAttribute(key, item.GetCachedAttribute());
    }
    // Both factors are written whether the item has them or not, in contrast to the colours above.
    root.SetAttributeDouble("ResizeX", ReadStyleReal(item, "ResizeX", 1, SmallestScale, LargestScale));
    root.SetAttributeDouble("ResizeY", ReadStyleReal(item, "ResizeY", 1, SmallestScale, LargestScale));
}

void YBaseStyle::SaveConfiguration(YXMLItem& item) const
{
    const YXMLItem& root = GetResources().GetIndex();
    // A colour that is missing in the index is saved with its value in force, so the item receives
    // every main colour.
    for (size_t i = 0; i < mainColors.size(); ++i)
        item.SetAttribute(GetMainColorKey(i), root.GetAttribute(GetMainColorKey(i), mainColors[i].ToHexString()));
    item.SetAttributeDouble("ResizeX", ResizeX);
    item.SetAttributeDouble("ResizeY", ResizeY);
}

void YBaseStyle::Initialize()
{
    // The new package is held here while package_ goes back to the one in force. If reading
    // throws, the style is left with that older package, and the assignments at the end aren't
    // reached.
    std::shared_ptr<YResourceContainer> package = package_ ? package_ : LoadDefaultStyle();
    package_ = packageInForce_; // until the new one has been read
    const YXMLItem& root = package->GetIndex();
    YStyleSource source = {.root = root, .package = package, .fallback = GetBuiltInStylePackage()};
    for (size_t i = 0; i < source.mainColors.size(); ++i)
        source.mainColors[i] = ReadStyleColor(root, GetMainColorKey(i), YColor(255, 255, 255));
    source.scaleX = ReadStyleReal(root, "ResizeX", 1, SmallestScale, LargestScale);
    source.scaleY = ReadStyleReal(root, "ResizeY", 1, SmallestScale, LargestScale);
    Read(source, std::make_unique<YStyleTables>(source));
    // These change only after Read has returned, so that colours, factors and package come from
    // the same source.
    mainColors = source.mainColors;
    ResizeX = source.scaleX;
    ResizeY = source.scaleY;
    package_ = packageInForce_ = std::move(package);
}

void YBaseStyle::Restore(std::shared_ptr<YResourceContainer> package, const YXMLItem& configuration)
{
    SetPackage(std::move(package));
    // Writes into the index of the package just set, and Initialize reads that index, so the three
    // steps can't change places. The qualified name picks this version even if a derived class has
    // its own.
    YBaseStyle::LoadConfiguration(configuration);
    Initialize();
}

bool YBaseStyle::EditConfiguration(YControl* owner)
{
    return StyleLink.editConfiguration(*this, owner);
}

// --- What it has

const YBitmap& YBaseStyle::GetIcon(YStdIcon icon, const YControl*, int)
{
    // The enumerator serves as the index, as in the getters below, so each table has to keep the
    // order of its enumeration.
    return tables_->icons[static_cast<size_t>(icon)];
}

const YBitmap& YBaseStyle::GetStdBitmap(YStdBitmap bitmap, const YControl*, int)
{
    return tables_->bitmaps[static_cast<size_t>(bitmap)];
}

YFont& YBaseStyle::GetFont(YStdFont font, const YControl*, int)
{
    return tables_->fonts[static_cast<size_t>(font)];
}

const YCursor& YBaseStyle::GetCursor(YStdCursor cursor, const YControl*, int)
{
    return tables_->cursors[static_cast<size_t>(cursor)];
}

YColor YBaseStyle::GetColor(YStdColor color, const YControl* control, int state)
{
    const size_t index = static_cast<size_t>(color);
    YColor result = tables_->colors[index];
    // State and inversion matter only together with a control; without one the colour comes
    // straight from the table.
    if (!control)
        return result;
    // The state changes nothing but the opacity: an alpha of 200 with a factor of 0.5 becomes 100.
    // Clamping keeps larger factors within a byte.
    result.alpha = static_cast<uint8_t>(std::clamp(result.alpha * tables_->GetStateFactor(state), 0.0, 255.0));
    // Two inversions cancel each other, so colours change only when exactly one flag is set.
    const bool isInverted = control->hasInvertedColors != control->hasInvertedBackground;
    YColor::HSV hsv = result.GetHSV();
    // Depends on the order of the enumeration: everything from Red on is treated as a signal
    // colour.
    if (color >= YStdColor::Red) {
        // Signal colours are as bright as the texts beside them.
        const YColor text = tables_->colors[0];
        int brightness = std::max({text.red, text.green, text.blue});
        if (isInverted)
            brightness = 255 - brightness;
        // Two thirds of its own brightness and one third of the text's: 240 beside white text
        // gives 160 + 85 = 245, and inverted 160 + 0 = 160.
        hsv.value = 2 * hsv.value / 3 + brightness / 3;
    } else if (isInverted) {
        // Turns only the brightness round, so 200 becomes 55 while hue and saturation stay.
        hsv.value = 255 - hsv.value;
    } else {
        return result;
    }
    result.SetHSV(hsv);
    return result;
}

int YBaseStyle::GetMetric(YStyleMetric metric)
{
    return tables_->metrics[static_cast<size_t>(metric)];
}

uint8_t YBaseStyle::GetTextShadowAlpha(const YControl& control)
{
    return tables_->rendering[static_cast<size_t>(control.GetControlType())].textShadowAlpha;
}

// --- Frames and captions

YPoint YBaseStyle::GetFrame(const YControl& control) const
{
    using enum YStyleMetric;
    // A window frame takes precedence over the frame that belongs to the control's type.
    if (control.hasWindowFrame)
        return {tables_->metrics[static_cast<size_t>(WindowBorderSizeX)],
                tables_->metrics[static_cast<size_t>(WindowBorderSizeY)]};
    return GetFrameSize(control.GetControlType());
}

// 0 without a caption.
int YBaseStyle::GetCaption(const YControl& control) const
{
    if (control.GetCaptionType() == YCaptionType::None)
        return 0;
    return GetCaptionHeight(control.GetControlType(), control.GetCaptionType());
}

int YBaseStyle::AddFrameSize(const YControl& control, bool vertical, int size)
{
    const YPoint frame = GetFrame(control);
    // The frame counts on both sides: 100 with a frame of 4 becomes 108. RemoveFrameSize is the
    // reverse.
    return size + 2 * (vertical ? frame.y : frame.x);
}

int YBaseStyle::RemoveFrameSize(const YControl& control, bool vertical, int size)
{
    const YPoint frame = GetFrame(control);
    return size - 2 * (vertical ? frame.y : frame.x);
}

void YBaseStyle::ComputeClientRects(const YControl& control, YRect& content, YRect& client)
{
    const YPoint frame = GetFrame(control);
    const YSize size = control.GetEffectiveSize();
    // Right and bottom name the last pixel inside, hence the 1. A width of 100 with a frame of 3
    // gives 3 to 96, which is 94 pixels.
    content = {frame.x, frame.y, size.width - 1 - frame.x, size.height - 1 - frame.y};
    if (control.GetCaptionType() != YCaptionType::None)
        content.top = GetCaption(control); // in place of the upper frame
    client = content;
}

YSize YBaseStyle::GetOuterSize(const YControl& control, YSize client)
{
    const YPoint frame = GetFrame(control);
    const bool hasCaption = control.GetCaptionType() != YCaptionType::None;
    // The caption replaces the upper frame here as well: a client height of 100 with a frame of 4
    // gives 124 with a caption of 20, and 108 without.
    return {client.width + 2 * frame.x, client.height + frame.y + (hasCaption ? GetCaption(control) : frame.y)};
}

YSize YBaseStyle::GetMinimalClientSize(const YControl& control)
{
    const YPoint frame = GetFrame(control);
    const YSize size = tables_->minimalSizes[static_cast<size_t>(control.GetControlType())];
    return {size.width - 2 * frame.x, size.height - 2 * frame.y};
}

YSize YBaseStyle::GetDefaultSize(const YControl& control)
{
    const size_t type = static_cast<size_t>(control.GetControlType());
    // A default in the tables that is below the minimum gives way to it.
    return YSize::Max(tables_->defaultSizes[type], tables_->minimalSizes[type]);
}

YSize YBaseStyle::GetCollapsedSize(const YControl& control)
{
    const int frame = GetFrameSize(control.GetControlType()).y;
    const int caption = GetCaption(control);
    // A caption of 20 with a frame of 4 leaves a height of 24; without a caption the two frames
    // remain, 8.
    return {0, caption ? caption + frame : 2 * frame};
}

bool YBaseStyle::IsInCaption(const YControl& control, YPoint point)
{
    const int caption = GetCaption(control);
    // Without a caption the strip of the upper frame counts instead. Only the vertical position is
    // looked at.
    return point.y < (caption ? caption : GetFrameSize(control.GetControlType()).y);
}

void YBaseStyle::AttachControl(YControl& control)
{
    control.hasInvertedColors = false;
    // Starts at the control itself and goes up; the nearest type with a value that isn't negative
    // decides, and 1 means inverted. If none decides, the flag stays false. The parent must be set
    // before this runs, since the result is stored in the control.
    for (const YControl* parent = &control; parent; parent = parent->GetParent()) {
        const int invert = tables_->rendering[static_cast<size_t>(parent->GetControlType())].invert;
        if (invert < 0)
            continue;
        control.hasInvertedColors = invert == 1;
        return;
    }
}
