#pragma once

#include "core/string.h"
#include "graphics/cached_objects.h"

#include <cstdint>
#include <vector>

class YBitmap;
class YStream;
struct YColor;

// How much of each pixel a shape covers: 0 nothing, 255 all of it. Glyphs, outlines of controls and window shapes.
class YAlphaMask {
public:
    YAlphaMask() = default;
    YAlphaMask(int width, int height) { SetSize(width, height); }

    int GetWidth() const { return width_; }
    int GetHeight() const { return height_; }
    bool IsEmpty() const { return coverage_.empty(); }
    uint8_t* GetRow(int y) { return coverage_.data() + static_cast<int64_t>(y) * width_; }
    const uint8_t* GetRow(int y) const { return coverage_.data() + static_cast<int64_t>(y) * width_; }

    // All zeros, also when the size stays.
    void SetSize(int width, int height);
    void Free() { *this = {}; }

    // Glyphs leave the pixels around them alone; other masks apply the colour operation to their whole rectangle, and
    // some operations change a pixel even without any coverage.
    bool SkipsUncovered() const { return skipsUncovered_; }
    void SkipUncovered() { skipsUncovered_ = true; }

    // Makes the bitmap a picture of this shape in one colour.
    void PaintToBitmap(YBitmap& bitmap, YColor color) const;

    // After a failure the mask is what it was.
    void Load(YStream& stream);
    void LoadFromMemory(const void* data, int size);

    YCachedObjects cachedObjects;

private:
    std::vector<uint8_t> coverage_;
    int width_ = 0;
    int height_ = 0;
    bool skipsUncovered_ = false;
};
