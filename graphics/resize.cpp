/*
 * Scales a bitmap by stretching the whole source over a new one, which then takes the target's
 * place.
 */
#include "graphics/resize.h"

#include "graphics/kernels/stretches.h"

void ResizeFrom(YBitmap& bitmap, const YBitmap& source, int width, int height)
{
    if (width == source.GetWidth() && height == source.GetHeight()) {
        bitmap = source;
        return;
    }
    // Resize passes the same bitmap as source and target, so the source must stay whole until the
    // stretch is done.
    YBitmap resized(width, height, true);
    StretchBlt<ColorOps::Copy, YExactSampler>(resized, resized.GetBounds(), source, source.GetBounds(), 255);
    bitmap = std::move(resized);
}

void Resize(YBitmap& bitmap, int width, int height)
{
    if (width != bitmap.GetWidth() || height != bitmap.GetHeight())
        ResizeFrom(bitmap, bitmap, width, height);
}
