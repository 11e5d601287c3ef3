#include "styles/style_source.h"

#include "core/exception.h"
#include "graphics/bitmap.h"
#include "graphics/resize.h"

#include <algorithm>
#include <cmath>

const YResourceEntry& YStyleSource::GetResource(const YString& id) const
{
    return !package->HasResource(id) && fallback ? fallback->GetResource(id) : package->GetResource(id);
}

YBitmap YStyleSource::LoadBitmap(const YString& id, bool scaled) const
{
    YBitmap bitmap;
    if (package->HasResource(id) || (fallback && fallback->HasResource(id))) {
        LoadBitmapResource(bitmap, GetResource(id), false);
    } else {
        bitmap.SetSize(1, 1);
        bitmap.Fill({});
    }
    const double smaller = std::min(scaleX, scaleY);
    const double larger = std::max(scaleX, scaleY);
    if (scaled && !(smaller >= 1 && larger < 1.5))
        Resize(bitmap, std::max(1, ToWidth(bitmap.GetWidth())), std::max(1, ToHeight(bitmap.GetHeight())));
    return bitmap;
}

int ReadStyleNumber(const YXMLItem& element, const YString& key, int missing, int minimum, int maximum)
{
    if (!element.HasAttribute(key))
        return missing;
    return static_cast<int>(std::clamp<int64_t>(element.GetCachedAttribute().ToInteger(), minimum, maximum));
}

double ReadStyleReal(const YXMLItem& element, const YString& key, double missing, double minimum, double maximum)
{
    if (!element.HasAttribute(key))
        return missing;
    const double value = element.GetCachedAttribute().ToDouble();
    return std::isfinite(value) ? std::clamp(value, minimum, maximum) : missing;
}

YColor ReadStyleColor(const YXMLItem& element, const YString& key, YColor missing)
{
    const YString text = element.GetAttribute(key);
    return text.IsEmpty() ? missing : ParseHexColor(text);
}
