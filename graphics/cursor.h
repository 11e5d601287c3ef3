#pragma once

#include "core/rect.h"
#include "graphics/bitmap.h"

#include <cstdint>

// A mouse pointer of a style.
struct YCursor {
    YBitmap bitmap;
    YPoint hotSpot;
    // Pixels below it are clear where the system knows no half-transparent pointers.
    uint8_t minimalAlpha = 0;
    mutable YCachedObjects cachedObjects;

    void Clear()
    {
        cachedObjects.Clear();
        *this = {};
    }
};
