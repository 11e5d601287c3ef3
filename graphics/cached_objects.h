#pragma once

#include "core/tag_table.h"

// What others made of an image, such as the window layer of a mouse pointer. It stays with this one image, whatever is
// assigned to it, until the image is deleted; copies start without any.
class YCachedObjects : public YTagTable {
public:
    YCachedObjects() = default;
    YCachedObjects(const YCachedObjects&) noexcept : YTagTable() {}
    YCachedObjects& operator=(const YCachedObjects&) noexcept { return *this; }
};
