#include "graphics/bitmap_cache.h"

#include "graphics/drawer.h"

#include <algorithm>

const YBitmap* YBitmapCache::Find(int key, const YDrawer& drawer) const
{
    const auto entry = std::ranges::find(entries_, key, &Entry::key);
    if (entry == entries_.end())
        return nullptr;
    switch (entry->kind) {
    case Icon:
        return &drawer.GetIcon(entry->index);
    case StyleBitmap:
        return &drawer.GetBitmap(entry->index);
    default:
        return entry->bitmap;
    }
}
