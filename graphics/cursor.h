#pragma once

#include "core/rect.h"
#include "graphics/bitmap.h"

#include <cstdint>
#include <memory>

// A mouse pointer of a style.
struct YCursor {
    YBitmap bitmap;
    YPoint hotSpot;
    // Pixels below it are clear where the system knows no half-transparent pointers.
    uint8_t minimalAlpha = 0;
    // What the window layer made of it.
    std::shared_ptr<void> native;

    void Clear() { *this = {}; }
};
