#pragma once

#include "core/string.h"

class YBitmap;

// The picture of a file, folder or drive in a list. A folder, and all below it, may have one of its own in the PNG file
// ".directoryicon", scaled down when it is larger. For a path that doesn't exist the bitmap stays as it is.
void GetFileTypeIcon(const YString& path, YBitmap& bitmap, int size);
