#pragma once

#include "core/rect.h"
#include "graphics/cached_objects.h"
#include "graphics/color.h"

#include <array>
#include <cstdint>
#include <span>
#include <vector>

class YAlphaMask;
class YStream;

using YPalette = std::array<YColor, 256>;

// The one raster image. Usually 32 bits a pixel; some image files give 8-bit indices into a palette, and then the
// operations on colours change the palette.
class YBitmap {
public:
    YBitmap() = default;
    explicit YBitmap(int width, int height, bool systemBitmap = false) { SetSize(width, height, systemBitmap); }
    // The copy is no system bitmap and may be drawn on everywhere.
    YBitmap(const YBitmap& other);
    YBitmap(YBitmap&& other) noexcept { Swap(other); }
    YBitmap& operator=(YBitmap other) noexcept
    {
        Swap(other);
        return *this;
    }
    ~YBitmap() = default;

    int GetWidth() const { return width_; }
    int GetHeight() const { return height_; }
    bool IsEmpty() const { return width_ == 0; }
    YRect GetBounds() const { return {0, 0, width_ - 1, height_ - 1}; }

    // The contents stay when the size does; otherwise they are undefined. A system bitmap is one that is shown as it
    // is: the drawer lays pictures over it instead of blending them by the rules of the colour operation.
    void SetSize(int width, int height, bool systemBitmap = false);
    void SetSizePalette(int width, int height, const YPalette& palette);
    void Free() { *this = YBitmap(); }
    bool IsSystemBitmap() const { return systemBitmap_; }

    // Nothing is drawn outside of it.
    const YRect& GetClipRect() const { return clip_; }
    void SetClipRect(const YRect& rect) { clip_ = YRect::Intersect(rect, GetBounds()); }
    void ResetClip() { clip_ = GetBounds(); }

    // Rows follow each other without gaps. An image with a palette has pixels only after PreparePixels.
    YColor* GetRow(int y) { return pixels_.data() + static_cast<int64_t>(y) * width_; }
    const YColor* GetRow(int y) const { return pixels_.data() + static_cast<int64_t>(y) * width_; }
    bool HasPalette() const { return !indices_.empty(); }
    uint8_t* GetIndexRow(int y) { return indices_.data() + static_cast<int64_t>(y) * width_; }
    const uint8_t* GetIndexRow(int y) const { return indices_.data() + static_cast<int64_t>(y) * width_; }
    // For whoever reads this image: gives one with a palette its 32-bit pixels. False when there is nothing to read.
    bool PreparePixels() const;

    void Fill(YColor color);
    void SetAlpha(uint8_t alpha);
    void InvertColors();
    void FlipVertical();
    // 0 (not at all) to 1: towards the average of the four neighbours.
    void Blur(double amount);
    void ReplaceHue(YColor color);
    // Hue and saturation of the colour, brightness of the pixel.
    void Colorize(YColor color);
    void AdjustSaturation(int offset, double factor);
    // Inside the clip rectangle, not in palettes. A contrast of 255 changes nothing.
    void AdjustContrastBrightness(int contrast, int brightness);
    // The source's shape in one colour.
    void SetColoredCopy(const YBitmap& source, YColor color);
    void ToAlphaMask(YAlphaMask& mask) const;

    // After a failure the image is what it was.
    void LoadPNG(YStream& stream);
    void LoadPNGFile(const YString& path);
    void SavePNG(YStream& stream) const;
    void SavePNGFile(const YString& path) const;
    void LoadTGA(YStream& stream, bool systemBitmap);

    // Where the next line starts: MoveTo and LineTo of the drawer, and the same with fractions.
    YPoint pen;
    YPointF precisePen;
    YCachedObjects cachedObjects;

private:
    void Swap(YBitmap& other) noexcept;
    // The pixels, or the palette.
    std::span<YColor> ChangeColors();

    int width_ = 0;
    int height_ = 0;
    bool systemBitmap_ = false;
    YRect clip_;
    mutable std::vector<YColor> pixels_;
    std::vector<uint8_t> indices_;
    YPalette palette_{};
};
