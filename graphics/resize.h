#pragma once

class YBitmap;

// Makes the bitmap a copy of the source in another size.
void ResizeFrom(YBitmap& bitmap, const YBitmap& source, int width, int height);
void Resize(YBitmap& bitmap, int width, int height);
