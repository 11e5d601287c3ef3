/*
 * Manages the storage of raster images and changes their colours in place. An image holds either
 * 32-bit pixels or indices with a palette; for the latter, pixels_ is only a cache that
 * PreparePixels fills from the indices on demand. Colour operations go through ChangeColors, which
 * drops that cache and hands out the palette, so they work on both kinds. Operations that depend
 * on a pixel's position leave palette images alone. Each change of size ends by resetting the clip
 * rectangle to the new bounds.
 */
#include "graphics/bitmap.h"

#include "core/exception.h"
#include "graphics/alpha_mask.h"
#include "graphics/channels.h"

#include <algorithm>
#include <cmath>
#include <new>
#include <utility>

namespace {

// Callers pass positive sizes. The limit and a failed allocation end in the same exception, so
// they need to handle only one.
template<class T>
void Allocate(std::vector<T>& memory, int width, int height)
{
    const int64_t pixels = int64_t{width} * height;
    if (pixels >= 0x40000000)
        ThrowOutOfMemory();
    try {
        memory.resize(static_cast<size_t>(pixels));
    } catch (const std::bad_alloc&) {
        ThrowOutOfMemory();
    }
}

// Not-a-number, from a damaged style file, counts as 0.
uint8_t ToByte(double value)
{
    // The cap comes before the cast because converting a double beyond the byte's range is
    // undefined. Fractions are dropped: 127.5 gives 127.
    return value > 0 ? static_cast<uint8_t>(std::min(value, 255.0)) : uint8_t{0};
}

void MixHue(YColor& pixel, const YColor::HSV& hsv, int weight)
{
    // The new hue takes the pixel's own alpha, so both colours being mixed have the same one. The
    // weight comes from the alpha of the caller's colour.
    const YChannels old(pixel.Value());
    pixel = YColor(old.MixedWith(YChannels::FromHSV(hsv, old.GetAlpha()), weight).Value());
}

} // namespace

YBitmap::YBitmap(const YBitmap& other)
{
    if (other.IsEmpty())
        return;
    // Only the indices and palette are copied; the copy makes its own 32-bit pixels when
    // PreparePixels is called.
    if (other.HasPalette()) {
        Allocate(indices_, other.width_, other.height_);
        std::copy(other.indices_.begin(), other.indices_.end(), indices_.begin());
        palette_ = other.palette_;
    } else {
        Allocate(pixels_, other.width_, other.height_);
        std::copy(other.pixels_.begin(), other.pixels_.end(), pixels_.begin());
    }
    width_ = other.width_;
    height_ = other.height_;
    // The clip rectangle isn't copied. It is derived from the size, so this has to follow the two
    // assignments above.
    ResetClip();
}

// Moving, assignment and Free all work through this. The temporary on the other side leaves with
// the old vectors and releases their memory.
void YBitmap::Swap(YBitmap& other) noexcept
{
    std::swap(pen, other.pen);
    std::swap(precisePen, other.precisePen);
    std::swap(width_, other.width_);
    std::swap(height_, other.height_);
    std::swap(systemBitmap_, other.systemBitmap_);
    std::swap(clip_, other.clip_);
    pixels_.swap(other.pixels_);
    indices_.swap(other.indices_);
    palette_.swap(other.palette_);
}

void YBitmap::SetSize(int width, int height, bool systemBitmap)
{
    // An image with a palette is replaced even at the same size, since the caller expects 32-bit
    // pixels.
    if (width == width_ && height == height_ && !HasPalette())
        return;
    // The old pixels go first: two large pictures may not fit.
    Free();
    if (width <= 0 || height <= 0)
        return;
    // The size is set only after this succeeds: if it throws, the image is empty and not one with
    // a size but no pixels.
    Allocate(pixels_, width, height);
    width_ = width;
    height_ = height;
    systemBitmap_ = systemBitmap;
    ResetClip();
}

void YBitmap::SetSizePalette(int width, int height, const YPalette& palette)
{
    if (width == width_ && height == height_ && HasPalette())
        return;
    Free();
    if (width <= 0 || height <= 0)
        return;
    Allocate(indices_, width, height);
    palette_ = palette;
    width_ = width;
    height_ = height;
    ResetClip();
}

bool YBitmap::PreparePixels() const
{
    if (IsEmpty())
        return false;
    // An image without a palette never gets here with empty pixels, so the indices exist. The
    // cache is mutable, which lets a const source be prepared for reading.
    if (pixels_.empty()) {
        Allocate(pixels_, width_, height_);
        std::transform(indices_.begin(), indices_.end(), pixels_.begin(),
                       [this](uint8_t index) { return palette_[index]; });
    }
    return true;
}

std::span<YColor> YBitmap::ChangeColors()
{
    if (!HasPalette())
        return pixels_;
    // The cached pixels would show the old palette. Once they are cleared, the next PreparePixels
    // builds them again.
    pixels_.clear();
    return palette_;
}

void YBitmap::Fill(YColor color)
{
    // With a palette, all 256 entries get the colour and the indices stay.
    std::ranges::fill(ChangeColors(), color);
}

void YBitmap::SetAlpha(uint8_t alpha)
{
    for (YColor& pixel : ChangeColors())
        pixel.alpha = alpha;
}

void YBitmap::InvertColors()
{
    for (YColor& pixel : ChangeColors())
        pixel = pixel.Inverted();
}

void YBitmap::FlipVertical()
{
    // Cached pixels of a palette image are flipped along with its indices, so they still match.
    // For an odd height the middle row stays: with 5 rows, 0 swaps with 4 and 1 with 3.
    const auto flip = [this](auto& pixels) {
        if (pixels.empty())
            return;
        for (int y = 0; y < height_ / 2; ++y) {
            const auto row = pixels.begin() + int64_t{y} * width_;
            std::swap_ranges(row, row + width_, pixels.begin() + int64_t{height_ - 1 - y} * width_);
        }
    };
    flip(pixels_);
    flip(indices_);
}

void YBitmap::Blur(double amount)
{
    if (HasPalette())
        return;
    const int weight = ToByte(amount * 255);
    // With an amount of 0.5 the weight is 127: an old value of 100 among neighbours of 200 becomes
    // (100 * 128 + 200 * 127) >> 8 = 149.
    const auto blurred = [weight](int old, int above, int below, int left, int right) {
        const int average = (above >> 2) + (below >> 2) + (left >> 2) + (right >> 2);
        return static_cast<uint8_t>((old * (255 - weight) + average * weight) >> 8);
    };
    // The outermost pixels lack a neighbour and stay as they are. The work is done in place, so
    // the values above and to the left are already blurred while those below and to the right are
    // not.
    for (int y = 1; y < height_ - 1; ++y) {
        const YColor* above = GetRow(y - 1);
        YColor* row = GetRow(y);
        const YColor* below = GetRow(y + 1);
        for (int x = 1; x < width_ - 1; ++x) {
            const auto channel = [&](uint8_t YColor::*c) {
                return blurred(row[x].*c, above[x].*c, below[x].*c, row[x - 1].*c, row[x + 1].*c);
            };
            row[x] = {channel(&YColor::red), channel(&YColor::green), channel(&YColor::blue), channel(&YColor::alpha)};
        }
    }
}

void YBitmap::ReplaceHue(YColor color)
{
    // Only the hue and the alpha of the colour matter here; the alpha is how strongly the new hue
    // replaces the old.
    const int hue = color.GetHSV().hue;
    for (YColor& pixel : ChangeColors()) {
        const YColor::HSV hsv = pixel.GetHSV();
        MixHue(pixel, {hue, hsv.saturation, hsv.value}, color.alpha);
    }
}

void YBitmap::Colorize(YColor color)
{
    const YColor::HSV hsv = color.GetHSV();
    for (YColor& pixel : ChangeColors())
        MixHue(pixel, {hsv.hue, hsv.saturation, pixel.GetHSV().value}, color.alpha);
}

void YBitmap::AdjustSaturation(int offset, double factor)
{
    for (YColor& pixel : ChangeColors()) {
        YColor::HSV hsv = pixel.GetHSV();
        // The factor applies before the offset, and the result is limited to a byte: 100 * 1.5 -
        // 20 gives 130.
        hsv.saturation = ToByte(std::trunc(hsv.saturation * factor) + offset);
        pixel.SetHSV(hsv);
    }
}

void YBitmap::AdjustContrastBrightness(int contrast, int brightness)
{
    if (HasPalette())
        return;
    // The result depends only on the channel's value, so 256 entries are computed once and then
    // looked up for each pixel.
    std::array<uint8_t, 256> adjusted;
    for (int value = 0; value < 256; ++value) {
        // Contrast scales the distance from 127, which itself moves only with the brightness. A
        // value of 200 at contrast 510 gives 510 * 73 / 255 + 127 = 273, limited to 255.
        const int64_t result = int64_t{contrast} * (value - 127) / 255 + brightness + 127;
        adjusted[static_cast<size_t>(value)] = static_cast<uint8_t>(std::clamp<int64_t>(result, 0, 255));
    }
    for (int y = clip_.top; y <= clip_.bottom; ++y) {
        YColor* row = GetRow(y);
        for (int x = clip_.left; x <= clip_.right; ++x)
            row[x] = {adjusted[row[x].red], adjusted[row[x].green], adjusted[row[x].blue], row[x].alpha};
    }
}

void YBitmap::SetColoredCopy(const YBitmap& source, YColor color)
{
    // Built aside, so the source may be this bitmap itself. An empty source makes this one empty.
    YBitmap colored;
    if (source.PreparePixels()) {
        colored.SetSize(source.width_, source.height_);
        std::ranges::transform(source.pixels_, colored.pixels_.begin(),
                               [color](YColor pixel) { return color.Faded(pixel.alpha); });
    }
    *this = std::move(colored);
}

void YBitmap::ToAlphaMask(YAlphaMask& mask) const
{
    mask.SetSize(width_, height_);
    for (int y = 0; y < height_; ++y) {
        uint8_t* coverage = mask.GetRow(y);
        // Palette images are read through their indices, which saves building 32-bit pixels for
        // them.
        if (HasPalette())
            std::transform(GetIndexRow(y), GetIndexRow(y) + width_, coverage,
                           [this](uint8_t index) { return palette_[index].alpha; });
        else
            std::transform(GetRow(y), GetRow(y) + width_, coverage, [](YColor pixel) { return pixel.alpha; });
    }
}
