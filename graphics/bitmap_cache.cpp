/*
 * Finds a numbered picture by a linear search; pictures of the style are requested from the given
 * drawer at each lookup, so they follow its style, while a bitmap is returned by its stored
 * pointer.
 */
#include "graphics/bitmap_cache.h"

#include "graphics/drawer.h"

#include <algorithm>

const YBitmap* YBitmapCache::Find(int key, const YDrawer& drawer) const
{
    const auto entry = std::ranges::find(entries_, key, &Entry::key);
    if (entry == entries_.end())
        return nullptr;
    if (const auto* icon = std::get_if<YStdIcon>(&entry->picture))
        return &drawer.GetIcon(*icon);
    if (const auto* bitmap = std::get_if<YStdBitmap>(&entry->picture))
        return &drawer.GetBitmap(*bitmap);
    return std::get<const YBitmap*>(entry->picture);
}
