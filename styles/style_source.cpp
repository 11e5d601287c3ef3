/*
 * Gives the readers of styles their pictures and attributes. Resources come from the style's own
 * package or else from the fallback, and pictures are brought to the wanted scale. Absent
 * attributes yield the caller's default, which isn't clamped, while numbers that are present are
 * forced into their range.
 */
#include "styles/style_source.h"

#include "core/exception.h"
#include "core/format.h"
#include "graphics/bitmap.h"
#include "graphics/resize.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr int MostPixels = 4'000'000;
constexpr const char* LargeSuffix = "@2";

// When neither has the id, the fallback is returned if there is one, so callers can't take the
// answer as proof that the resource exists.
const YResourceContainer& FindOwner(const YStyleSource& source, const YString& id)
{
    return !source.package->HasResource(id) && source.fallback ? *source.fallback : *source.package;
}

} // namespace

const YResourceEntry& YStyleSource::GetResource(const YString& id) const
{
    return FindOwner(*this, id).GetResource(id);
}

YBitmap YStyleSource::LoadBitmap(const YString& id, YPointF scale) const
{
    const YResourceContainer& owner = FindOwner(*this, id);
    YBitmap bitmap;
    if (!owner.HasResource(id)) {
        bitmap.SetSize(1, 1);
        bitmap.Fill({});
        return bitmap;
    }
    LoadBitmapResource(bitmap, owner.GetResource(id), false);
    // Measured on the plain picture, so a large variant never changes the layout. Fractions are
    // cut off, but a pixel remains: 5 at 1.5 gives 7, 5 at 0.1 gives 1.
    const YSize size = {std::max(1, static_cast<int>(bitmap.GetWidth() * scale.x)),
                        std::max(1, static_cast<int>(bitmap.GetHeight() * scale.y))};
    // Multiplied in 64 bits, as two large sides could overflow an int, and checked before Resize
    // needs the memory.
    if (int64_t{size.width} * size.height > MostPixels)
        throw YException(Translate("A picture is too large."));
    // The large variant must come from the same package, or a style's own picture could turn into
    // the fallback's when enlarged.
    if (std::max(scale.x, scale.y) > 1 && owner.HasResource(id + LargeSuffix))
        LoadBitmapResource(bitmap, owner.GetResource(id + LargeSuffix), false);
    if (size != YSize{bitmap.GetWidth(), bitmap.GetHeight()})
        Resize(bitmap, size.width, size.height);
    return bitmap;
}

YPointF YStyleSource::GetIconScale() const
{
    const double scale = std::min(scaleX, scaleY);
    // From 1 up to 1.5 icons keep their size: 1.4 gives 1, but 1.5 gives 1.5 and 0.8 gives 0.8.
    return scale >= 1 && scale < 1.5 ? YPointF{1, 1} : YPointF{scale, scale};
}

int ReadStyleNumber(const YXMLItem& element, const YString& key, int missing, int minimum, int maximum)
{
    if (!element.HasAttribute(key))
        return missing;
    // Clamped before the cast, so a huge number becomes the maximum instead of wrapping around.
    return static_cast<int>(std::clamp<int64_t>(element.GetCachedAttribute().ToInteger(), minimum, maximum));
}

double ReadStyleReal(const YXMLItem& element, const YString& key, double missing, double minimum, double maximum)
{
    if (!element.HasAttribute(key))
        return missing;
    int consumed = 0;
    const double value = element.GetCachedAttribute().ToDouble(&consumed);
    // Text without a number, infinity and NaN count as missing; clamp would let NaN through.
    return consumed > 0 && std::isfinite(value) ? std::clamp(value, minimum, maximum) : missing;
}

YColor ReadStyleColor(const YXMLItem& element, const YString& key, YColor missing)
{
    const YString text = element.GetAttribute(key);
    return text.IsEmpty() ? missing : ParseHexColor(text);
}
